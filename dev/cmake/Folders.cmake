# Targets from folders: sources are found, never listed.

function(tessaro_sources result folder)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp
    ${CMAKE_SOURCE_DIR}/src/${folder}/*.h)
  list(FILTER sources EXCLUDE REGEX "/app/main\\.cpp$")
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# tessaro_library(folder dependency...): a library of its own, usable without a window.
function(tessaro_library folder)
  tessaro_sources(sources ${folder})
  add_library(${folder} STATIC ${sources})
  set_target_properties(${folder} PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${folder} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${folder} PUBLIC ${ARGN})
endfunction()

# tessaro_registering_library(folder types dependency...): the same, with a second folder whose files
# register themselves and are named by nobody. Linkers leave such files out unless they are told to
# take the whole library.
function(tessaro_registering_library folder types)
  tessaro_sources(sources ${folder})
  tessaro_sources(registered ${types})
  add_library(${folder}_whole STATIC ${sources} ${registered})
  set_target_properties(${folder}_whole PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${folder}_whole PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${folder}_whole PUBLIC ${ARGN})
  add_library(${folder} INTERFACE)
  target_link_libraries(${folder} INTERFACE $<LINK_LIBRARY:WHOLE_ARCHIVE,${folder}_whole>)
endfunction()

# tessaro_module(folder dependency...): a library that the program loads when it needs it.
function(tessaro_module folder)
  tessaro_sources(sources ${folder})
  add_library(${folder} MODULE ${sources})
  target_include_directories(${folder} PRIVATE ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${folder} PRIVATE ${ARGN})
  # What it shares with the program stays its own copy.
  target_link_options(${folder} PRIVATE -Wl,--exclude-libs,ALL)
  set_target_properties(${folder} PROPERTIES LINKER_LANGUAGE CXX PREFIX "" OUTPUT_NAME
    tessaro_${folder} CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
    LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/plugins)
endfunction()

# tessaro_helper(folder dependency...): a program that the program starts when it needs it.
function(tessaro_helper folder)
  tessaro_sources(sources ${folder})
  add_executable(${folder} ${sources})
  target_include_directories(${folder} PRIVATE ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${folder} PRIVATE ${ARGN})
  # Fewer libraries start faster.
  target_link_options(${folder} PRIVATE -Wl,--as-needed)
  set_target_properties(${folder} PROPERTIES OUTPUT_NAME tessaro_${folder}
    RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/plugins)
endfunction()

# tessaro_gui_library(folder...): one library of all higher folders; each is compiled as a target of
# its own, so that a changed header renews only that folder's generated code.
function(tessaro_gui_library)
  set(dependencies kyx_nodes nodes imaging webapi hv_utils Qt6::Widgets Qt6::Concurrent Qt6::Help
    Qt6::DBus Qt6::OpenGLWidgets Qt6::Svg Qt6::Network ${LIBXCB})
  add_library(precompiled STATIC ${CMAKE_SOURCE_DIR}/dev/cmake/Precompiled.cpp)
  target_link_libraries(precompiled PUBLIC ${dependencies})
  target_precompile_headers(precompiled PRIVATE ${CMAKE_SOURCE_DIR}/dev/cmake/Precompiled.h)
  # ccache reads this sum instead of the whole precompiled header, at each of its calls.
  set(pch ${CMAKE_BINARY_DIR}/CMakeFiles/precompiled.dir/cmake_pch.hxx.gch)
  add_custom_command(TARGET precompiled POST_BUILD COMMAND cksum < ${pch} > ${pch}.sum VERBATIM)

  add_library(tessaro_gui STATIC ${CMAKE_SOURCE_DIR}/dev/cmake/Precompiled.cpp)
  target_include_directories(tessaro_gui PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(tessaro_gui PUBLIC ${dependencies})
  foreach(folder ${ARGN})
    tessaro_sources(sources ${folder})
    string(REPLACE "/" "_" name ${folder})
    add_library(${name} OBJECT ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries(${name} PUBLIC ${dependencies})
    target_precompile_headers(${name} REUSE_FROM precompiled)
    target_sources(tessaro_gui PRIVATE $<TARGET_OBJECTS:${name}>)
  endforeach()
endfunction()

function(tessaro_reuse_pch target)
  target_precompile_headers(${target} REUSE_FROM precompiled)
endfunction()

# CMake 3.25 with Ninja renews generated code when a known source changes, but not when a target gains
# one: forget the time of the last run then.
function(tessaro_renew_generated_code directory)
  get_property(targets DIRECTORY ${directory} PROPERTY BUILDSYSTEM_TARGETS)
  get_property(binary DIRECTORY ${directory} PROPERTY BINARY_DIR)
  foreach(target ${targets})
    get_target_property(sources ${target} SOURCES)
    if("${sources}" STREQUAL "${TESSARO_SOURCES_${target}}")
      continue()
    endif()
    set(TESSARO_SOURCES_${target} "${sources}" CACHE INTERNAL "")
    file(REMOVE ${binary}/${target}_autogen/timestamp)
  endforeach()
  get_property(folders DIRECTORY ${directory} PROPERTY SUBDIRECTORIES)
  foreach(folder ${folders})
    tessaro_renew_generated_code(${folder})
  endforeach()
endfunction()
