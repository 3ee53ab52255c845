# How everything is compiled. Two build types matter: Test (sanitizers, quick to build) and Release.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "Release or Test" FORCE)
endif()
set(CMAKE_CXX_FLAGS_TEST "-O1 -g1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined")
# The sanitizers' tables are most of a test program. At a fixed address they need no relocations,
# which saves a quarter of its size and of the time that it takes to start.
set(CMAKE_EXE_LINKER_FLAGS_TEST "-no-pie -Wl,--compress-debug-sections=zlib")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")

# Replicated values must come out alike on every machine: no fused multiply-add, no fast-math.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -ffp-contract=off)

# A room's library names its objects instead of holding copies of them.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <LINK_FLAGS> <OBJECTS>")

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Checkouts in different folders share one cache.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
      CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()
