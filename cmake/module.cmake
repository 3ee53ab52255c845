include(GoogleTest)
enable_testing()

# The tests' own code is not optimised and looks for no undefined behaviour: that compiles three
# times as fast, and what they test is a library.
set(test_options -O0 -fno-sanitize=undefined)

# Headers that are compiled once for all: NAME_headers for modules, NAME_test_headers for tests.
function(shared_headers name)
  foreach(target ${name}_headers ${name}_test_headers)
    add_library(${target} OBJECT EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/cmake/headers.cpp)
    target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/src)
    target_precompile_headers(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/${name}.h)
  endforeach()
  target_precompile_headers(${name}_test_headers PRIVATE <gmock/gmock.h>)
  target_compile_options(${name}_test_headers PRIVATE ${test_options})
  target_link_libraries(${name}_test_headers PRIVATE GTest::gmock)
endfunction()
shared_headers(standard)
shared_headers(scene)

# Which of the two is for somebody who uses these modules: "scene" only if he may see the scene.
function(headers_for result)
  set(${result} standard PARENT_SCOPE)
  get_property(with_scene GLOBAL PROPERTY modules_with_scene)
  foreach(used ${ARGN})
    if(used STREQUAL engine_scene OR used IN_LIST with_scene)
      set(${result} scene PARENT_SCOPE)
    endif()
  endforeach()
endfunction()

# Most of the time that a source takes goes into headers and templates that its neighbours need as
# well, so several are compiled as one. What two sources of a folder keep to themselves must
# therefore differ in name.
option(BATCHES "Off, compile_commands.json has a line for each source, as editors want it" ON)
function(compile_in_batches target size)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ${BATCHES} UNITY_BUILD_BATCH_SIZE ${size})
endfunction()

function(compile_alone source)
  set_source_files_properties(${CMAKE_SOURCE_DIR}/src/${source} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
endfunction()

# module(engine/core USES ... LIBS ... TEST_USES ...)
#   A folder under src/ becomes the library engine_core, and its tests/ the program
#   engine_core_test. Only headers of the modules that it uses can be found: each module is seen
#   through a folder of its own that holds nothing but a link to it.
function(module path)
  cmake_parse_arguments(ARG "" "" "USES;LIBS;TEST_USES" ${ARGN})
  string(REPLACE "/" "_" name ${path})
  set(view ${CMAKE_BINARY_DIR}/modules/${name})
  cmake_path(GET path PARENT_PATH parent)
  file(MAKE_DIRECTORY ${view}/${parent})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/${path} ${view}/${path} SYMBOLIC)

  list(TRANSFORM ARG_USES REPLACE "/" "_")
  headers_for(headers ${ARG_USES})
  if(headers STREQUAL scene)
    set_property(GLOBAL APPEND PROPERTY modules_with_scene ${name})
  endif()

  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${path}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")  # see program()
  if(sources)
    add_library(${name} ${module_kind} ${sources})
    set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")  # or no precompiled headers
    compile_in_batches(${name} ${sources_in_batch})
    set(scope PUBLIC)
    target_precompile_headers(${name} REUSE_FROM ${headers}_headers)
    if(CMAKE_BUILD_TYPE STREQUAL Test)  # they take long, and nobody should wait for them in a batch
      list(FILTER sources INCLUDE REGEX "Types\\.cpp$")
      set_source_files_properties(${sources} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
    endif()
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${view})
  list(TRANSFORM ARG_LIBS PREPEND lib_)
  target_link_libraries(${name} ${scope} ${ARG_USES} ${ARG_LIBS})

  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${path}/tests/*.cpp)
  if(tests)
    list(TRANSFORM ARG_TEST_USES REPLACE "/" "_")
    add_executable(${name}_test ${tests})
    compile_in_batches(${name}_test ${tests_in_batch})
    headers_for(headers ${name} ${ARG_TEST_USES})
    target_precompile_headers(${name}_test REUSE_FROM ${headers}_test_headers)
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
    # For ./test FOLDER: other test programs may not have been built for the modules as they are now.
    get_directory_property(lists_of_tests TEST_INCLUDE_FILES)
    list(GET lists_of_tests -1 own_list)
    file(WRITE ${CMAKE_BINARY_DIR}/only/${name}_test/CTestTestfile.cmake "include(\"${own_list}\")\n")
  endif()
endfunction()

# program(zevrin app): the module's main.cpp becomes a program.
function(program name path)
  string(REPLACE "/" "_" module ${path})
  add_executable(${name} ${CMAKE_SOURCE_DIR}/src/${path}/main.cpp)
  target_precompile_headers(${name} REUSE_FROM standard_headers)
  target_compile_definitions(${name} PRIVATE
      ASSETS="${CMAKE_SOURCE_DIR}/assets" VERSION="${PROJECT_VERSION}")
  target_link_libraries(${name} PRIVATE ${module})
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
