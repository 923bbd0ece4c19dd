# varn_room(name [SIMULATION] [USES rooms…] [SUBROOMS folders…] [LIBRARIES targets…])
#
# Makes the library of src/<name> from all sources below it, and its tests from tests/<name>. New files are
# picked up by themselves. SUBROOMS are folders below that are rooms of their own.
function(varn_room name)
  cmake_parse_arguments(ARG "SIMULATION" "" "USES;SUBROOMS;LIBRARIES" ${ARGN})
  string(REPLACE "/" "_" target ${name})
  set(folder ${PROJECT_SOURCE_DIR}/src/${name})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  foreach(sub IN LISTS ARG_SUBROOMS)
    file(GLOB_RECURSE theirs ${folder}/${sub}/*.cpp)
    list(REMOVE_ITEM sources ${theirs})
  endforeach()

  set(uses)
  foreach(room IN LISTS ARG_USES)
    string(REPLACE "/" "_" used ${room})
    list(APPEND uses varn_${used})
  endforeach()

  if(sources)
    add_library(varn_${target} STATIC ${sources})
    varn_batches(varn_${target} 8)
    set(scope PUBLIC)
  else()
    add_library(varn_${target} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(varn_${target} ${scope} ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(varn_${target} ${scope} ${uses} ${ARG_LIBRARIES})
  if(ARG_SIMULATION)
    target_compile_options(varn_${target} ${scope} -ffp-contract=off)
  endif()
  # Where there is something to see, tests may play it with the pilot of tests/pilot.
  set(pilot)
  if(NOT ARG_SIMULATION AND NOT name MATCHES "^(platform|context)$")
    set(pilot varn_pilot)
  endif()
  varn_tests(${target} ${PROJECT_SOURCE_DIR}/tests/${name} "${ARG_SUBROOMS}" varn_${target} ${pilot})
endfunction()

# varn_batches(target most): compiles up to so many neighbours together, if CMAKE_UNITY_BUILD says so.
function(varn_batches target most)
  if(NOT CMAKE_UNITY_BUILD)
    return()
  endif()
  set_property(TARGET ${target} PROPERTY UNITY_BUILD_MODE GROUP)
  get_target_property(sources ${target} SOURCES)
  execute_process(COMMAND ${Python3_EXECUTABLE} ${PROJECT_SOURCE_DIR}/cmake/batches.py ${most} ${sources}
                  WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} OUTPUT_VARIABLE batches COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "[^\n]+" batches "${batches}")
  foreach(batch IN LISTS batches)
    string(REPLACE "|" ";" batch "${batch}")
    list(GET batch 0 first)
    get_filename_component(name ${first} NAME_WE)
    set_source_files_properties(${batch} PROPERTIES UNITY_GROUP ${name})
  endforeach()
endfunction()

# One test program for a folder of tests. ctest runs each test by itself, so that they spread over all cores.
function(varn_tests target folder subfolders)
  if(NOT VARN_TESTS)
    return()
  endif()
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${folder}/*Test.cpp)
  foreach(sub IN LISTS subfolders)
    file(GLOB_RECURSE theirs ${folder}/${sub}/*Test.cpp)
    list(REMOVE_ITEM tests ${theirs})
  endforeach()
  if(NOT tests)
    return()
  endif()
  add_executable(${target}_tests ${tests})
  varn_batches(${target}_tests 4)
  target_include_directories(${target}_tests PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  target_link_libraries(${target}_tests PRIVATE ${ARGN} varn_source_folder GTest::gmock GTest::gtest_main)
  # Journeys take longest, so they begin first. A core for each test: software that draws would take all. Nobody
  # shall wait for ever for one that hangs.
  string(COMPARE EQUAL ${target} journey cost)
  gtest_discover_tests(${target}_tests TEST_PREFIX ${target}. WORKING_DIRECTORY ${PROJECT_BINARY_DIR}
    NO_PRETTY_VALUES EXTRA_ARGS --gtest_brief=1 DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
    PROPERTIES ENVIRONMENT LP_NUM_THREADS=0 COST ${cost} TIMEOUT 600)
endfunction()

# varn_program(name room): a program whose main() is in src/<room>/main.cc. A room outside of src/, like
# server/, has a CMakeLists.txt of its own that makes it.
function(varn_program name room)
  if(EXISTS ${PROJECT_SOURCE_DIR}/${room}/CMakeLists.txt)
    add_subdirectory(${PROJECT_SOURCE_DIR}/${room})
  elseif(EXISTS ${PROJECT_SOURCE_DIR}/src/${room}/main.cc)
    add_executable(${name} ${PROJECT_SOURCE_DIR}/src/${room}/main.cc)
    target_link_libraries(${name} PRIVATE varn_${room})
  endif()
endfunction()
