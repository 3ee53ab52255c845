include(GoogleTest)
enable_testing()

# Standard headers, compiled once for all rooms.
add_library(standard_headers OBJECT ${CMAKE_SOURCE_DIR}/cmake/standard.cpp)
target_precompile_headers(standard_headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/standard.h)

# The same for tests. Their own code is not optimised and looks for no undefined behaviour: that
# compiles three times as fast, and what they test is a library.
set(test_options -O0 -fno-sanitize=undefined)
add_library(test_headers OBJECT ${CMAKE_SOURCE_DIR}/cmake/standard.cpp)
target_precompile_headers(test_headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/standard.h <gmock/gmock.h>)
target_compile_options(test_headers PRIVATE ${test_options})
target_link_libraries(test_headers PRIVATE GTest::gmock)

# room(engine/core USES ... LIBS ... TEST_USES ...)
#   A folder under src/ becomes the static library engine_core, and its tests/ the program
#   engine_core_test. Only headers of the rooms that it uses can be found: each room is seen
#   through a folder of its own that holds nothing but a link to it.
function(room path)
  cmake_parse_arguments(ARG "" "" "USES;LIBS;TEST_USES" ${ARGN})
  string(REPLACE "/" "_" name ${path})
  set(view ${CMAKE_BINARY_DIR}/rooms/${name})
  cmake_path(GET path PARENT_PATH parent)
  file(MAKE_DIRECTORY ${view}/${parent})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/${path} ${view}/${path} SYMBOLIC)

  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${path}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")  # see program()
  if(sources)
    add_library(${name} STATIC ${sources})
    set(scope PUBLIC)
    target_precompile_headers(${name} REUSE_FROM standard_headers)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${view})
  list(TRANSFORM ARG_USES REPLACE "/" "_")
  list(TRANSFORM ARG_LIBS PREPEND lib_)
  target_link_libraries(${name} ${scope} ${ARG_USES} ${ARG_LIBS})

  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${path}/tests/*.cpp)
  if(tests)
    list(TRANSFORM ARG_TEST_USES REPLACE "/" "_")
    add_executable(${name}_test ${tests})
    target_precompile_headers(${name}_test REUSE_FROM test_headers)
    target_compile_options(${name}_test PRIVATE ${test_options})
    target_link_libraries(${name}_test PRIVATE ${name} ${ARG_TEST_USES} GTest::gmock_main)
    target_compile_definitions(${name}_test PRIVATE
        ASSETS="${CMAKE_SOURCE_DIR}/assets"                   # the program's
        TEST_ASSETS="${CMAKE_SOURCE_DIR}/src/${path}/tests/assets")
    # The time limits end what hangs, not what runs on a busy machine. Left to itself, the check for
    # leaks guesses where the graphics driver's threads keep their variables, and crashes when it is
    # wrong.
    gtest_discover_tests(${name}_test TEST_PREFIX "${path}: " DISCOVERY_MODE PRE_TEST
                         DISCOVERY_TIMEOUT 60
                         PROPERTIES TIMEOUT 240 ENVIRONMENT ASAN_OPTIONS=intercept_tls_get_addr=0)
  endif()
endfunction()

# program(zevrin app): the room's main.cpp becomes a program.
function(program name path)
  string(REPLACE "/" "_" room ${path})
  add_executable(${name} ${CMAKE_SOURCE_DIR}/src/${path}/main.cpp)
  target_precompile_headers(${name} REUSE_FROM standard_headers)
  target_compile_definitions(${name} PRIVATE ASSETS="${CMAKE_SOURCE_DIR}/assets")
  target_link_libraries(${name} PRIVATE ${room})
endfunction()

# bench(scene USES engine/scene): bench/scene.cpp becomes the program scene_bench. Built on request,
# best in the release tree: ninja -C build/release scene_bench
function(bench name)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  list(TRANSFORM ARG_USES REPLACE "/" "_")
  add_executable(${name}_bench EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/bench/${name}.cpp)
  target_compile_definitions(${name}_bench PRIVATE ASSETS="${CMAKE_SOURCE_DIR}/assets")
  target_link_libraries(${name}_bench PRIVATE ${ARG_USES} benchmark::benchmark_main)
endfunction()
