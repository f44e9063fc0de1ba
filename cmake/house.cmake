# How rooms are built, and the floors that they stand on.
#
# A folder uses the folders below it, never one above and never a neighbour on its own floor.
# This list is the only place that says so; cmake/check_floors.cmake holds every #include against it.
set(PLAZIO_FLOORS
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
# These serve programs without a window as well, so they use nothing of engine/ but its lists of handlers.
set(PLAZIO_WITHOUT_ENGINE "protocol net" CACHE INTERNAL "")
# Rules know cards, not widgets: these files include protocol/ and each other only.
set(PLAZIO_RULES "table/cards table/poker games/[a-z]+/rules" CACHE INTERNAL "")

set_property(GLOBAL PROPERTY PLAZIO_PROGRAMS "")

# room(NAME [FILES pattern…] [ROOMS room…] [TEST_ROOMS room…] [LIBRARIES target…])
#   A library of this folder: an OBJECT library, because a static one drops the components that only their file knows.
#   FILES    which sources, tests included; default: all below this folder that no earlier room has taken.
#            *_test.cpp become the program NAME_test; *_bench.cpp and main.cpp belong to other programs.
#            A room that takes its whole folder gets a test of all templates, scenes and clips in its content/
#   ROOMS    the rooms that it uses; what those use comes along. TEST_ROOMS: what its tests use beside it
function(room name)
  cmake_parse_arguments(R "" "" "FILES;ROOMS;TEST_ROOMS;LIBRARIES" ${ARGN})
  set(content "")
  if(NOT R_FILES)
    set(R_FILES *.cpp)
    file(GLOB content CONFIGURE_DEPENDS content/templates/*.xml content/scenes/*.xml content/clips/*.xml)
  endif()
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS ${R_FILES})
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
    list(APPEND R_TEST_ROOMS testing)
  endif()

  if(NOT sources)  # a room may begin with its content and a test
    set(sources ${CMAKE_BINARY_DIR}/nothing.cpp)
    file(TOUCH ${sources})
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC ${R_ROOMS} ${R_LIBRARIES})
  set_target_properties(${name} PROPERTIES PLAZIO_ROOMS "${R_ROOMS}")

  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS *.h *.cpp)
  list(APPEND files ${content})
  set(stamp ${CMAKE_CURRENT_BINARY_DIR}/floors-${name}.stamp)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${files} ${CMAKE_SOURCE_DIR}/cmake/house.cmake ${CMAKE_SOURCE_DIR}/cmake/check_floors.cmake
    COMMAND ${CMAKE_COMMAND} "-DFLOORS=${PLAZIO_FLOORS}" "-DWITHOUT_ENGINE=${PLAZIO_WITHOUT_ENGINE}" "-DRULES=${PLAZIO_RULES}"
            -DROOT=${CMAKE_SOURCE_DIR} -DFOLDER=${folder} -DSTAMP=${stamp} -P ${CMAKE_SOURCE_DIR}/cmake/check_floors.cmake
    COMMENT "Floors of ${folder}" VERBATIM)
  add_custom_target(floors-${name} DEPENDS ${stamp})
  add_dependencies(${name} floors-${name})

  set_property(GLOBAL APPEND PROPERTY PLAZIO_ROOM_LIST ${name})

  if(tests)
    program(${name}_test SOURCES ${tests} ROOMS ${name} ${R_TEST_ROOMS} LIBRARIES GTest::gmock GTest::gtest_main)
    set_property(GLOBAL APPEND PROPERTY PLAZIO_TESTS ${name}_test)
  endif()
endfunction()

# schema_library(NAME): protoc's class for every message of this folder's schema files; include them as
# "protocol/NAME.pb.h", after the folder.
function(schema_library name)
  pkg_check_modules(PROTOBUF REQUIRED IMPORTED_TARGET protobuf)
  file(RELATIVE_PATH place ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  file(GLOB schemas CONFIGURE_DEPENDS *.proto)
  set(out ${CMAKE_BINARY_DIR}/generated/${place})
  file(MAKE_DIRECTORY ${out})
  foreach(schema ${schemas})
    get_filename_component(file ${schema} NAME_WE)
    add_custom_command(OUTPUT ${out}/${file}.pb.cc ${out}/${file}.pb.h DEPENDS ${schema} DEPFILE ${out}/${file}.d
      COMMAND protoc --proto_path=${CMAKE_CURRENT_SOURCE_DIR} --cpp_out=${out} --dependency_out=${out}/${file}.d ${schema}
      VERBATIM)
    list(APPEND written ${out}/${file}.pb.cc)
  endforeach()
  # Checks of undefined behaviour would double the time and quadruple the size of code that nobody here wrote.
  set_source_files_properties(${written} PROPERTIES COMPILE_OPTIONS "-w;-fno-sanitize=undefined")
  add_library(${name} OBJECT ${written})
  target_link_libraries(${name} PUBLIC PkgConfig::PROTOBUF)
  target_include_directories(${name} SYSTEM PUBLIC ${out} ${CMAKE_BINARY_DIR}/generated)
endfunction()

# program(NAME SOURCES file… ROOMS room… [LIBRARIES target…]): an executable of these rooms and all that they use.
function(program name)
  cmake_parse_arguments(P "" "" "SOURCES;ROOMS;LIBRARIES" ${ARGN})
  add_executable(${name} ${P_SOURCES})
  set_target_properties(${name} PROPERTIES UNITY_BUILD OFF)
  target_link_libraries(${name} PRIVATE ${P_LIBRARIES} Threads::Threads)
  set_target_properties(${name} PROPERTIES PLAZIO_ROOMS "${P_ROOMS}")
  set_property(GLOBAL APPEND PROPERTY PLAZIO_PROGRAMS ${name})
endfunction()

# All rooms that these use, themselves included.
function(all_rooms result)
  set(todo ${ARGN})
  set(all "")
  while(todo)
    list(POP_FRONT todo room)
    if(NOT room IN_LIST all)
      list(APPEND all ${room})
      get_target_property(more ${room} PLAZIO_ROOMS)
      if(more)
        list(APPEND todo ${more})
      endif()
    endif()
  endwhile()
  set(${result} ${all} PARENT_SCOPE)
endfunction()

# Rooms may be named before they are built, so programs are put together at the end.
function(finish_house)
  get_property(rooms GLOBAL PROPERTY PLAZIO_ROOM_LIST)
  get_property(programs GLOBAL PROPERTY PLAZIO_PROGRAMS)
  foreach(name ${rooms} ${programs})
    get_target_property(own ${name} PLAZIO_ROOMS)
    if(NOT own)
      continue()
    endif()
    all_rooms(all ${own})
    if(name IN_LIST programs)
      target_link_libraries(${name} PRIVATE ${all})
      if("engine" IN_LIST all)
        add_dependencies(${name} packages)  # content/ lays them out
      endif()
    endif()
    # What nearly every source includes is read once for everybody.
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
