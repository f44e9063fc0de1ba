# Builds the modules (source folders), and defines their layers.
#
# A module may include only modules of lower layers, not of its own layer or a higher one.
# The layers are defined only here. cmake/check_layers.cmake checks every #include against this list.
set(PLAZIO_LAYERS
  "engine"                                                                # 0
  "protocol"                                                              # 1
  "net platform"                                                          # 2
  "toolkit"                                                               # 3
  "core"                                                                  # 4
  "widgets"                                                               # 5
  "session"                                                               # 6
  "table"                                                                 # 7
  "lobby"                                                                 # 8
  "games/tienlen games/xito games/maubinh games/rummy games/taixiu social shop"  # 9
  "devtools"                                                              # 10
  "app"                                                                   # 11
  CACHE INTERNAL "")
# Programs without a window also use these modules. Of engine/, they may include only engine/stage/event.h.
set(PLAZIO_WITHOUT_ENGINE "protocol net" CACHE INTERNAL "")
# Regular expressions for the paths of game rules. These files may include only protocol/ and each other.
set(PLAZIO_RULES "table/cards table/poker games/[a-z]+/rules" CACHE INTERNAL "")

set_property(GLOBAL PROPERTY PLAZIO_PROGRAMS "")

# module(NAME [FILES pattern…] [MODULES module…] [TEST_MODULES module…] [LIBRARIES target…])
#   Adds an OBJECT library with the sources of this folder. From a static library, the linker would not take
#   components that only templates use.
#   FILES         the sources, including tests. Default: all in this folder that no earlier module(...) has taken.
#                 *_test.cpp become the program NAME_test. *_bench.cpp and main.cpp belong to other programs.
#                 Without FILES, a test that loads all templates, scenes and clips of content/ is added.
#   MODULES       the modules that it uses directly
#   TEST_MODULES  further modules that only its tests use
function(module name)
  cmake_parse_arguments(M "" "" "FILES;MODULES;TEST_MODULES;LIBRARIES" ${ARGN})
  set(content "")
  if(NOT M_FILES)
    set(M_FILES *.cpp)
    file(GLOB content CONFIGURE_DEPENDS content/templates/*.xml content/scenes/*.xml content/clips/*.xml)
  endif()
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS ${M_FILES})
  get_property(taken DIRECTORY PROPERTY PLAZIO_TAKEN)
  list(REMOVE_ITEM sources ${taken} "")
  set_property(DIRECTORY APPEND PROPERTY PLAZIO_TAKEN ${sources})
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "(_test|_bench|^main|/main)\\.cpp$")
  if(content)
    get_filename_component(package ${CMAKE_CURRENT_SOURCE_DIR} NAME)
    file(CONFIGURE OUTPUT package_test.cpp CONTENT "#include \"engine/run/test_package.h\"\nPACKAGE_TEST(${package})\n")
    list(APPEND tests ${CMAKE_CURRENT_BINARY_DIR}/package_test.cpp)
    list(APPEND M_TEST_MODULES testing)
  endif()

  if(NOT sources)  # a new module may have only content and a test
    set(sources ${CMAKE_BINARY_DIR}/nothing.cpp)
    file(TOUCH ${sources})
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC ${M_MODULES} ${M_LIBRARIES})
  set_target_properties(${name} PROPERTIES PLAZIO_MODULES "${M_MODULES}")

  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS *.h *.cpp)
  list(APPEND files ${content})
  set(stamp ${CMAKE_CURRENT_BINARY_DIR}/layers-${name}.stamp)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${files} ${CMAKE_SOURCE_DIR}/cmake/layers.cmake ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
    COMMAND ${CMAKE_COMMAND} "-DLAYERS=${PLAZIO_LAYERS}" "-DWITHOUT_ENGINE=${PLAZIO_WITHOUT_ENGINE}" "-DRULES=${PLAZIO_RULES}"
            -DROOT=${CMAKE_SOURCE_DIR} -DFOLDER=${folder} -DSTAMP=${stamp} -P ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
    COMMENT "Checking the layers of ${folder}" VERBATIM)
  add_custom_target(layers-${name} DEPENDS ${stamp})
  add_dependencies(${name} layers-${name})

  set_property(GLOBAL APPEND PROPERTY PLAZIO_MODULE_LIST ${name})

  if(tests)
    program(${name}_test SOURCES ${tests} MODULES ${name} ${M_TEST_MODULES} LIBRARIES GTest::gmock GTest::gtest_main)
    set_property(GLOBAL APPEND PROPERTY PLAZIO_TESTS ${name}_test)
  endif()
endfunction()

# schema_library(NAME): a library of the classes that protoc generates from this folder's .proto files. They are included
# with the folder's name, as in "protocol/NAME.pb.h".
function(schema_library name)
  pkg_check_modules(PROTOBUF REQUIRED IMPORTED_TARGET protobuf)
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  file(GLOB schemas CONFIGURE_DEPENDS *.proto)
  set(out ${CMAKE_BINARY_DIR}/generated/${folder})
  file(MAKE_DIRECTORY ${out})
  foreach(schema ${schemas})
    get_filename_component(file ${schema} NAME_WE)
    add_custom_command(OUTPUT ${out}/${file}.pb.cc ${out}/${file}.pb.h DEPENDS ${schema} DEPFILE ${out}/${file}.d
      COMMAND protoc --proto_path=${CMAKE_CURRENT_SOURCE_DIR} --cpp_out=${out} --dependency_out=${out}/${file}.d ${schema}
      VERBATIM)
    list(APPEND generated_sources ${out}/${file}.pb.cc)
  endforeach()
  # In generated code, checks for undefined behaviour would double the compile time and quadruple the size.
  set_source_files_properties(${generated_sources} PROPERTIES COMPILE_OPTIONS "-w;-fno-sanitize=undefined")
  add_library(${name} OBJECT ${generated_sources})
  target_link_libraries(${name} PUBLIC PkgConfig::PROTOBUF)
  target_include_directories(${name} SYSTEM PUBLIC ${out} ${CMAKE_BINARY_DIR}/generated)
endfunction()

# program(NAME SOURCES file… MODULES module… [LIBRARIES target…])
#   Adds an executable that links these modules and all modules that they use.
function(program name)
  cmake_parse_arguments(P "" "" "SOURCES;MODULES;LIBRARIES" ${ARGN})
  add_executable(${name} ${P_SOURCES})
  set_target_properties(${name} PROPERTIES UNITY_BUILD OFF)
  target_link_libraries(${name} PRIVATE ${P_LIBRARIES} Threads::Threads)
  set_target_properties(${name} PROPERTIES PLAZIO_MODULES "${P_MODULES}")
  set_property(GLOBAL APPEND PROPERTY PLAZIO_PROGRAMS ${name})
endfunction()

# Sets RESULT to the given modules and all modules that they use, directly or not.
function(all_modules result)
  set(unvisited ${ARGN})
  set(all "")
  while(unvisited)
    list(POP_FRONT unvisited module)
    if(NOT module IN_LIST all)
      list(APPEND all ${module})
      get_target_property(used_modules ${module} PLAZIO_MODULES)
      if(used_modules)
        list(APPEND unvisited ${used_modules})
      endif()
    endif()
  endwhile()
  set(${result} ${all} PARENT_SCOPE)
endfunction()

# Links the programs. Call it at the end, because program(...) can name modules that are defined later.
function(finish_modules)
  get_property(modules GLOBAL PROPERTY PLAZIO_MODULE_LIST)
  get_property(programs GLOBAL PROPERTY PLAZIO_PROGRAMS)
  foreach(name ${modules} ${programs})
    get_target_property(own ${name} PLAZIO_MODULES)
    if(NOT own)
      continue()
    endif()
    all_modules(all ${own})
    if(name IN_LIST programs)
      target_link_libraries(${name} PRIVATE ${all})
      if("engine" IN_LIST all)
        add_dependencies(${name} packages)  # content/CMakeLists.txt builds them
      endif()
    endif()
    # All modules share the precompiled headers that nearly every source includes.
    if("engine" IN_LIST all AND "schemas" IN_LIST all)
      target_precompile_headers(${name} REUSE_FROM client_headers)
    elseif("engine" IN_LIST all)
      target_precompile_headers(${name} REUSE_FROM engine_headers)
    elseif("schemas" IN_LIST all)
      target_precompile_headers(${name} REUSE_FROM message_headers)
    endif()
  endforeach()
  get_property(tests GLOBAL PROPERTY PLAZIO_TESTS)
  add_custom_target(tests DEPENDS ${tests})
  list(TRANSFORM tests REPLACE "(.+)" "$<TARGET_FILE:\\1>" OUTPUT_VARIABLE programs)
  list(JOIN programs "\n" programs)
  file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/tests.txt CONTENT "${programs}\n")
  foreach(name ${tests})
    gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_BINARY_DIR} PROPERTIES TIMEOUT 120)
  endforeach()
endfunction()
