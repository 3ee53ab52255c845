# How everything is compiled. Two build types matter: Test (sanitizers, quick to build) and Release.
# Fuzz is for tools/fuzz alone.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "Release or Test" FORCE)
endif()
set(CMAKE_CXX_FLAGS_TEST "-Og -g1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")
set(CMAKE_CXX_FLAGS_FUZZ "-O1 -g1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-sanitize=nonnull-attribute -fsanitize-coverage=trace-pc,trace-cmp")

if(CMAKE_BUILD_TYPE STREQUAL Test)
  # A hundred test programs share one copy of each module, and a changed source links only that.
  set(module_kind SHARED)
  set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
  # What a test calls is looked up before, and not in each test's process anew.
  set(CMAKE_SHARED_LINKER_FLAGS_TEST "-Wl,--no-undefined -Wl,-z,now")
  set(CMAKE_OPTIMIZE_DEPENDENCIES ON)
  set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
  add_compile_options(-fPIC -fno-semantic-interposition)
  set(CMAKE_CXX_COMPILE_OPTIONS_PIC "")
  set(module_batch 25000)  # octets: a few seconds' work
else()
  set(module_kind STATIC)
  set(module_batch 1000000)  # whole folders
endif()
set(test_batch 16000)

# Replicated values must come out alike on every machine: no fused multiply-add, no fast-math.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -ffp-contract=off)
# This one takes the sources in a batch for headers.
add_compile_options(-Wno-subobject-linkage)

# Batches and precompiled headers name what they include from the top folder.
add_compile_options(-iquote${CMAKE_SOURCE_DIR})

# A module's library names its objects instead of holding copies of them.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <LINK_FLAGS> <OBJECTS>")

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/cached)
  add_compile_options(-fpch-preprocess)
endif()
