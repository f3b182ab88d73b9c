# Builds what src/folders.txt lists: an object library for each folder (a static one would drop files that
# only describe classes), its tests, and its benches. Sources are found by themselves.

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)

# Packages that a folder calls; nobody else links them.
set(packages_base fmt libdeflate libcrypto)
set(packages_platform/script lua5.4-c++)
set(packages_platform/device libcurl libcrypto libzip libwebsockets)
set(packages_platform/gpu sdl2 glesv2 freetype2 libpng libjpeg)
set(packages_platform/facts sdl2 glesv2)
set(packages_platform/input sdl2)
set(packages_platform/audio sdl2 vorbisfile)
set(packages_application libpcre2-16)
set(packages_platform/video theoradec ogg)
set(packages_standins libmicrohttpd)

# GCC's libbacktrace, for call stacks. The compiler finds the library by itself, but not its header, and must not find
# the other headers there.
find_path(backtrace_headers backtrace.h PATHS ${CMAKE_CXX_IMPLICIT_LINK_DIRECTORIES} PATH_SUFFIXES include REQUIRED)
set_source_files_properties(src/core/call_stack.cpp PROPERTIES COMPILE_OPTIONS "-idirafter;${backtrace_headers}")

if(NOT CMAKE_CROSSCOMPILING)  # there, only what is built needs its packages
  set(needed REQUIRED)
endif()

enable_testing()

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

# add_trial(NAME USES SOURCE...): a program that tests or measures the libraries of the list USES.
# Whatever can boot the game needs the packed demo.
function(add_trial name uses)
  add_executable(${name} ${ARGN})
  target_include_directories(${name} PRIVATE tests)
  if("game" IN_LIST uses OR "demo" IN_LIST uses)
    add_dependencies(${name} demo)
  endif()
  list(REMOVE_ITEM uses demo)
  list(REMOVE_DUPLICATES uses)
  target_link_libraries(${name} PRIVATE ${uses})
endfunction()

# add_tests(FOLDER USES SOURCE...)
function(add_tests folder uses)
  string(REPLACE "/" "_" name ${folder}_tests)
  add_trial(${name} "${uses};GTest::gtest_main" ${ARGN})
  add_test(NAME ${folder} COMMAND ${name} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
endfunction()

# The libraries. `all_LIBRARY` lists those that a program with this one must link, `libraries` every one.
foreach(line IN LISTS lines)
  string(REGEX MATCH "^([a-z/]+): *([^|]*)[|]?(.*)$" _ "${line}")
  set(folder ${CMAKE_MATCH_1})
  string(REPLACE "/" "_" library ${folder})
  string(REPLACE "/" "_" uses "${CMAKE_MATCH_2}")
  string(REPLACE "/" "_" tests_use_${library} "${CMAKE_MATCH_3}")
  separate_arguments(uses)
  separate_arguments(tests_use_${library})

  find_sources(sources src ${folder})
  if(sources)
    add_library(${library} OBJECT ${sources})
    target_include_directories(${library} PUBLIC src)
    target_link_libraries(${library} PUBLIC Threads::Threads)
    foreach(package IN LISTS packages_${folder})
      pkg_check_modules(${package} ${needed} IMPORTED_TARGET ${package})
      target_link_libraries(${library} PUBLIC $<TARGET_NAME_IF_EXISTS:PkgConfig::${package}>)
    endforeach()
    set(all_${library} ${library})
    list(APPEND libraries ${library})
  endif()
  foreach(used IN LISTS uses)
    list(APPEND all_${library} ${all_${used}})
  endforeach()
  list(REMOVE_DUPLICATES all_${library})
endforeach()

target_link_libraries(core PUBLIC backtrace)

# Tests, benches and fuzzers, which may use folders of later lines. FOLDER_tests and FOLDER_bench exist for
# each folder, even if they do nothing.
set(all_demo demo)
foreach(folder IN LISTS folders)
  string(REPLACE "/" "_" library ${folder})
  set(tested ${all_${library}})
  foreach(used IN LISTS tests_use_${library})
    list(APPEND tested ${all_${used}})
  endforeach()

  find_sources(tests tests ${folder})
  if(tests)
    add_tests(${folder} "${tested}" ${tests})
  else()
    add_custom_target(${library}_tests)
  endif()

  find_sources(figures benches ${folder})
  if(figures)
    add_trial(${library}_bench "${tested}" ${figures} benches/bench.cpp benches/row.cpp)
    target_include_directories(${library}_bench BEFORE PRIVATE .)
  else()
    add_custom_target(${library}_bench)
  endif()

  # cmake -DSANITIZE=ON -DCMAKE_CXX_FLAGS=-fsanitize=fuzzer-no-link, then ninja FOLDER_fuzz
  file(GLOB fuzzers CONFIGURE_DEPENDS tests/${folder}/fuzz/*.cpp)
  if(fuzzers)
    add_trial(${library}_fuzz "${tested}" EXCLUDE_FROM_ALL ${fuzzers})
    target_link_options(${library}_fuzz PRIVATE -fsanitize=fuzzer)
  endif()
endforeach()
target_sources(battleview_tests PRIVATE tests/battle/arena.cpp)  # battles from rows that a test writes

# A source in a folder without a line would never be built.
file(GLOB_RECURSE homeless CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} src/*/*.cpp tests/*/*.cpp benches/*/*.cpp)
list(JOIN folders "|" listed)
list(FILTER homeless EXCLUDE REGEX "^[a-z]+/(${listed})/")
if(homeless)
  message(FATAL_ERROR "src/folders.txt has no line for the folder of ${homeless}")
endif()

# Tests that need all folders, such as those of every described class.
file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp)
add_tests(whole "${libraries}" ${tests})
target_link_options(whole_tests PRIVATE LINKER:-z,now)  # or each process that it starts binds all symbols anew
add_test(NAME house COMMAND tests/house_test.sh WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
add_test(NAME names COMMAND tests/names_test.sh $<TARGET_FILE:classes> WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})

# All headers must compile in one file, so that no name means two things.
file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/src src/*.h)
list(TRANSFORM headers REPLACE ".+" "#include \"\\0\"")
list(JOIN headers "\n" headers)
file(CONFIGURE OUTPUT all_headers.cpp CONTENT "${headers}\n")
add_library(all_headers OBJECT ${CMAKE_BINARY_DIR}/all_headers.cpp)
target_link_libraries(all_headers PRIVATE ${libraries})
