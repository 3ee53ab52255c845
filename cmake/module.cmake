enable_testing()

# The tests' own code is not optimised and looks for no undefined behaviour: that compiles three
# times as fast, and what they test is a library.
set(test_options -O0 -fno-sanitize=undefined)

# Headers that are compiled once for all: NAME_headers for modules, NAME_test_headers for tests.
function(shared_headers name)
  foreach(target ${name}_headers ${name}_test_headers)
    add_library(${target} OBJECT EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/cmake/headers.cpp)
    target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/src)
    target_precompile_headers(${target} PRIVATE "\"cmake/${name}.h\"")
  endforeach()
  target_precompile_headers(${name}_test_headers PRIVATE <gmock/gmock.h>)
  target_compile_options(${name}_test_headers PRIVATE ${test_options})
  target_link_libraries(${name}_test_headers PRIVATE GTest::gmock)
endfunction()
shared_headers(standard)
shared_headers(scene)

add_library(test_main OBJECT ${CMAKE_SOURCE_DIR}/src/engine/testing/main.cpp)
target_link_libraries(test_main PUBLIC GTest::gmock)
foreach(folder assets src)  # tests find their files there, wherever the checkout is
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${folder} ${CMAKE_BINARY_DIR}/${folder} SYMBOLIC)
endforeach()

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
function(in_batches result name octets_in_batch)
  if(NOT BATCHES OR NOT ARGN)
    set(${result} ${ARGN} PARENT_SCOPE)
    return()
  endif()
  set(number 0)
  set(size 0)
  set(files)
  foreach(source ${ARGN})
    file(SIZE ${source} octets)
    math(EXPR size "${size} + ${octets}")
    if(size GREATER octets AND size GREATER octets_in_batch)
      math(EXPR number "${number} + 1")
      set(size ${octets})
    endif()
    string(REPLACE "${CMAKE_SOURCE_DIR}/" "" source ${source})
    string(APPEND batch_${number} "#include \"${source}\"\n")
  endforeach()
  foreach(each RANGE ${number})
    set(file ${CMAKE_BINARY_DIR}/batches/${name}_${each}.cpp)
    file(CONFIGURE OUTPUT ${file} CONTENT "${batch_${each}}")
    list(APPEND files ${file})
  endforeach()
  set(${result} ${files} PARENT_SCOPE)
endfunction()

# module(engine/core USES ... LIBS ... TEST_USES ... ALONE ...)
#   A folder under src/ becomes the library engine_core, and its tests/ the program
#   engine_core_test. Only headers of the modules that it uses can be found: each module is seen
#   through a folder of its own that holds nothing but a link to it. ALONE are sources that can't be
#   compiled with others.
function(module path)
  cmake_parse_arguments(ARG "" "" "USES;LIBS;TEST_USES;ALONE" ${ARGN})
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
    set(alone ${ARG_ALONE})
    list(TRANSFORM alone PREPEND ${CMAKE_SOURCE_DIR}/src/${path}/)
    if(CMAKE_BUILD_TYPE STREQUAL Test)  # they take long, and nobody should wait for them in a batch
      set(types ${sources})
      list(FILTER types INCLUDE REGEX "Types\\.cpp$")
      list(APPEND alone ${types})
    endif()
    list(REMOVE_ITEM sources ${alone})
    in_batches(sources ${name} ${module_batch} ${sources})
    add_library(${name} ${module_kind} ${sources} ${alone})
    set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")  # or no precompiled headers
    set(scope PUBLIC)
    target_precompile_headers(${name} REUSE_FROM ${headers}_headers)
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
    list(LENGTH tests cost)
    in_batches(tests ${name}_test ${test_batch} ${tests})
    add_executable(${name}_test ${tests})
    headers_for(headers ${name} ${ARG_TEST_USES})
    target_precompile_headers(${name}_test REUSE_FROM ${headers}_test_headers)
    target_compile_options(${name}_test PRIVATE ${test_options})
    target_link_libraries(${name}_test PRIVATE test_main ${name} ${ARG_TEST_USES})
    target_compile_definitions(${name}_test PRIVATE
        ASSETS="assets"  # the program's
        TEST_ASSETS="src/${path}/tests/assets")
    # Each test has a time limit of its own. Who has most to do begins first.
    add_test(NAME ${path} COMMAND ${name}_test)
    set_tests_properties(${path} PROPERTIES COST ${cost} TIMEOUT 7200)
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

# bench(scene USES engine/scene): bench/scene.cpp becomes the program scene_bench. ./test builds it,
# too, so that it stays whole; to measure: ninja -C build/release scene_bench
function(bench name)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  list(TRANSFORM ARG_USES REPLACE "/" "_")
  add_executable(${name}_bench ${CMAKE_SOURCE_DIR}/bench/${name}.cpp)
  target_compile_definitions(${name}_bench PRIVATE ASSETS="${CMAKE_SOURCE_DIR}/assets")
  target_link_libraries(${name}_bench PRIVATE ${ARG_USES} benchmark::benchmark_main)
endfunction()
