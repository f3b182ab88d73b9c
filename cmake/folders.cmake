# Makes what src/folders.txt lists: each folder an object library (a static one would drop files that only describe
# classes), its tests, and its figures. Sources are found by themselves.

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)

# Packages that a folder calls; nobody else links them.
set(packages_base fmt libdeflate)
set(packages_core libcrypto)
set(packages_platform/script lua5.4-c++)
set(packages_platform/device libcurl libcrypto libzip libwebsockets)
set(packages_platform/gpu sdl2 glesv2 freetype2 libpng libjpeg)
set(packages_platform/facts sdl2 glesv2)
set(packages_platform/input sdl2)
set(packages_platform/audio sdl2 vorbisfile)
set(packages_shell libpcre2-16)
set(packages_platform/video theoradec ogg)
set(packages_standins libmicrohttpd)

if(NOT CMAKE_CROSSCOMPILING)  # there, only what is built needs its packages
  set(needed REQUIRED)
endif()

enable_testing()
add_custom_target(figures)  # all programs that measure
add_custom_target(programs)  # the game, and the commands for people
file(READ src/folders.txt table)
string(REGEX REPLACE " *#[^\n]*" "" table "${table}")
string(REGEX MATCHALL "[^\n]+" lines "${table}")
list(TRANSFORM lines REPLACE ":.*" "" OUTPUT_VARIABLE folders)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS src/folders.txt)

# The sources in TOP/FOLDER and in those of its subfolders that have no line of their own.
function(find_sources result top folder)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${top}/${folder}/*.cpp)
  foreach(other IN LISTS folders ITEMS ${folder}/fuzz)
    if(other MATCHES "^${folder}/")
      list(FILTER found EXCLUDE REGEX "^${top}/${other}/")
    endif()
  endforeach()
  set(${result} ${found} PARENT_SCOPE)
endfunction()

# First what each folder needs, since the tests of one may use a folder that stands below it.
foreach(line IN LISTS lines)
  string(REGEX MATCH "^([a-z/]+): *([^|]*)[|]?(.*)$" _ "${line}")
  set(folder ${CMAKE_MATCH_1})
  string(REPLACE "/" "_" library ${folder})
  string(REPLACE "/" "_" uses "${CMAKE_MATCH_2}")
  string(REPLACE "/" "_" tests_use_${library} "${CMAKE_MATCH_3}")
  separate_arguments(uses)
  separate_arguments(tests_use_${library})

  # All folders that an executable with this one needs.
  find_sources(sources_${library} src ${folder})
  if(sources_${library})
    set(all_${library} ${library})
  endif()
  foreach(used IN LISTS uses)
    list(APPEND all_${library} ${all_${used}})
  endforeach()
  list(REMOVE_DUPLICATES all_${library})
endforeach()

foreach(folder IN LISTS folders)
  string(REPLACE "/" "_" library ${folder})
  set(sources ${sources_${library}})
  if(NOT sources)
    continue()
  endif()
  set(tested ${all_${library}})
  foreach(used IN LISTS tests_use_${library})
    list(APPEND tested ${all_${used}})
  endforeach()
  list(REMOVE_DUPLICATES tested)

  add_library(${library} OBJECT ${sources})
  target_include_directories(${library} PUBLIC src)
  target_link_libraries(${library} PUBLIC Threads::Threads)
  foreach(package IN LISTS packages_${folder})
    pkg_check_modules(${package} ${needed} IMPORTED_TARGET ${package})
    target_link_libraries(${library} PUBLIC $<TARGET_NAME_IF_EXISTS:PkgConfig::${package}>)
  endforeach()

  find_sources(tests tests ${folder})
  if(tests)
    add_executable(${library}_tests ${tests})
    target_include_directories(${library}_tests PRIVATE tests)
    target_link_libraries(${library}_tests PRIVATE ${tested} GTest::gtest_main)
    add_test(NAME ${folder} COMMAND ${library}_tests --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
  endif()

  find_sources(figures benches ${folder})
  if(figures)
    add_executable(${library}_bench ${figures} benches/bench.cpp benches/row.cpp)
    target_include_directories(${library}_bench PRIVATE . tests)
    target_link_libraries(${library}_bench PRIVATE ${tested})
    add_dependencies(figures ${library}_bench)
  endif()

  # cmake -DSANITIZE=ON -DCMAKE_CXX_FLAGS=-fsanitize=fuzzer-no-link, then ninja FOLDER_fuzz
  file(GLOB fuzzers CONFIGURE_DEPENDS tests/${folder}/fuzz/*.cpp)
  if(fuzzers)
    add_executable(${library}_fuzz EXCLUDE_FROM_ALL ${fuzzers})
    target_include_directories(${library}_fuzz PRIVATE tests)
    target_link_libraries(${library}_fuzz PRIVATE ${tested})
    target_link_options(${library}_fuzz PRIVATE -fsanitize=fuzzer)
  endif()
endforeach()

# The programs, from every folder: the game itself, and the commands for people in tools/.
get_property(libraries DIRECTORY PROPERTY BUILDSYSTEM_TARGETS)
list(FILTER libraries EXCLUDE REGEX "_(tests|bench|fuzz)$|^(figures|programs)$")
file(GLOB tools CONFIGURE_DEPENDS tools/*.cpp)
list(APPEND tools src/client.cpp)
foreach(source IN LISTS tools)
  get_filename_component(program ${source} NAME_WE)
  add_executable(${program} ${source})
  target_link_libraries(${program} PRIVATE ${libraries})
  add_dependencies(programs ${program})
endforeach()

# What makes the demo's pictures, for whoever wants them anew: ninja NAME.
file(GLOB makers CONFIGURE_DEPENDS demo/makers/*.cpp)
foreach(source IN LISTS makers)
  get_filename_component(program ${source} NAME_WE)
  add_executable(${program} ${source})
  target_link_libraries(${program} PRIVATE ${libraries})
endforeach()
pkg_check_modules(vorbisenc ${needed} IMPORTED_TARGET vorbisenc vorbis ogg)
foreach(program music battle_sounds)
  target_link_libraries(${program} PRIVATE $<TARGET_NAME_IF_EXISTS:PkgConfig::vorbisenc>)
endforeach()

# The demo's land is too large to keep. Its millions of tiles are made quickly whatever the rest is built for.
set(made ${CMAKE_BINARY_DIR}/made)
set(land ${made}/Map/Land/tiles.bytes ${made}/Map/Land/areas.bytes)
set_target_properties(map_files PROPERTIES LINK_LIBRARIES "${all_worldmap}" DISABLE_PRECOMPILE_HEADERS ON)
target_compile_options(map_files PRIVATE -O2)
add_custom_command(OUTPUT ${land} COMMAND map_files ${made} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                   DEPENDS map_files demo/makers/Assets/TxtConfig/Game/Map/MapDrawResConfig.txt)

# The demo as a player's phone has it, beside the program, and its next version as the update server has it.
add_custom_target(game COMMAND pack demo ${CMAKE_BINARY_DIR}/game --made ${made} --update demo/update
                               --publish ${CMAKE_BINARY_DIR}/update_server
                               --remote ${CMAKE_BINARY_DIR}/remote
                  DEPENDS ${land} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
foreach(player client app_tests app_bench battleview_tests battleview_bench update_hotupdate_tests
               update_hotupdate_bench devtools_window_tests program_tests)
  add_dependencies(${player} game)
endforeach()

target_sources(battleview_tests PRIVATE tests/battle/arena.cpp)  # battles from rows that a test writes

# Tests of the whole: every class that any folder describes.
file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp)
add_executable(whole_tests ${tests})
target_include_directories(whole_tests PRIVATE tests)
target_link_libraries(whole_tests PRIVATE ${libraries} GTest::gtest_main)
target_link_options(whole_tests PRIVATE LINKER:-z,now)  # or each process that it starts binds anew
add_test(NAME whole COMMAND whole_tests --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
add_test(NAME house COMMAND tests/house_test.sh WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})

# All headers compile in one file: no name means two things.
file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/src src/*.h)
list(TRANSFORM headers REPLACE ".+" "#include \"\\0\"")
list(JOIN headers "\n" headers)
file(CONFIGURE OUTPUT all_headers.cpp CONTENT "${headers}\n")
add_library(all_headers OBJECT ${CMAKE_BINARY_DIR}/all_headers.cpp)
target_link_libraries(all_headers PRIVATE ${libraries})
