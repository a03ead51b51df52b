# Compiler, linker and cache settings for everything in the tree.
# Newer builds of Qt refuse objects made with -fPIE. As nobody replaces our functions at run time,
# -fPIC makes them no slower. Only .ci/run takes warnings for errors: newer compilers find more.
add_compile_options(-Wall -Wextra -ffp-contract=off -fPIC -fno-semantic-interposition
  -ffile-prefix-map=${CMAKE_SOURCE_DIR}=. -fdiagnostics-color=auto)
add_compile_definitions(QT_DISABLE_DEPRECATED_BEFORE=0x060400)

find_program(LLD ld.lld)
if(LLD)
  add_link_options(-fuse-ld=lld)
endif()

if(TESSARO_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined
    -fno-omit-frame-pointer -O1)
  add_link_options(-fsanitize=address,undefined)
endif()

# A compiler cache that all checkouts of one machine share.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
    CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
    CCACHE_PCH_EXTSUM=1 CCACHE_MAXSIZE=10G ${CCACHE})
endif()
