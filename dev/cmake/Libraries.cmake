# Libraries that others wrote. These ship no CMake package, or one that asks for tools that nobody
# here needs.
find_library(OPENIMAGEIO OpenImageIO REQUIRED)
find_library(OPENIMAGEIO_UTIL OpenImageIO_Util REQUIRED)
add_library(tessaro_openimageio INTERFACE)
target_include_directories(tessaro_openimageio SYSTEM INTERFACE /usr/include/Imath)
target_link_libraries(tessaro_openimageio INTERFACE ${OPENIMAGEIO} ${OPENIMAGEIO_UTIL})

find_library(LIBHEIF heif REQUIRED)
find_library(GIFLIB gif REQUIRED)
find_library(ZLIB z REQUIRED)
find_library(LIBDEFLATE deflate REQUIRED)
find_library(LIBPNG png REQUIRED)
find_library(LIBJPEG jpeg REQUIRED)
find_library(LIBWEBP webp REQUIRED)
find_library(LIBXCB xcb REQUIRED)

find_library(OPENCV_CORE opencv_core REQUIRED)
find_library(OPENCV_IMGPROC opencv_imgproc REQUIRED)
add_library(tessaro_opencv INTERFACE)
target_include_directories(tessaro_opencv SYSTEM INTERFACE /usr/include/opencv4)
target_link_libraries(tessaro_opencv INTERFACE ${OPENCV_IMGPROC} ${OPENCV_CORE})

find_library(ANGELSCRIPT angelscript REQUIRED)
find_library(ANGELSCRIPT_ADDON angelscript-addon REQUIRED)
add_library(tessaro_angelscript INTERFACE)
target_compile_definitions(tessaro_angelscript INTERFACE AS_USE_NAMESPACE)
target_link_libraries(tessaro_angelscript INTERFACE ${ANGELSCRIPT_ADDON} ${ANGELSCRIPT})
if(TESSARO_SANITIZE)
  # The language keeps texts on its stack at multiples of 4.
  file(GLOB script_sources ${CMAKE_SOURCE_DIR}/src/scripts/*.cpp)
  set_source_files_properties(${script_sources} PROPERTIES COMPILE_OPTIONS -fno-sanitize=alignment)
endif()
