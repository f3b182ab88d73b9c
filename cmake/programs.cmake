# The programs, each from one source and all libraries or those named here, and the demo that they pack.
set(all_debugger ${all_devtools_remote})

function(add_program source)  # EXCLUDE_FROM_ALL may follow
  get_filename_component(name ${source} NAME_WE)
  add_executable(${name} ${ARGN} ${source})
  if(DEFINED all_${name})
    target_link_libraries(${name} PRIVATE ${all_${name}})
  else()
    target_link_libraries(${name} PRIVATE ${libraries})
  endif()
  set(program ${name} PARENT_SCOPE)
endfunction()

# The game itself, and the commands for people.
add_custom_target(programs)
file(GLOB tools CONFIGURE_DEPENDS tools/*.cpp)
foreach(source IN LISTS tools ITEMS src/client.cpp)
  add_program(${source})
  add_dependencies(programs ${program})
endforeach()

# The programs that made the demo's pictures, models and sounds. They are always compiled, so that they stay
# whole, but linked only on request: ninja NAME.
file(GLOB makers CONFIGURE_DEPENDS demo/makers/*.cpp)
list(FILTER makers EXCLUDE REGEX "/map_files.cpp$")
pkg_check_modules(vorbisenc ${needed} IMPORTED_TARGET vorbisenc vorbis theoraenc ogg)
set(encoder $<TARGET_NAME_IF_EXISTS:PkgConfig::vorbisenc>)
add_library(makers OBJECT ${makers})
target_link_libraries(makers PRIVATE ${libraries} ${encoder})
foreach(source IN LISTS makers)
  add_program(${source} EXCLUDE_FROM_ALL)
  target_link_libraries(${program} PRIVATE ${encoder})
endforeach()

# The demo's land is too large for the repository. As it has millions of tiles, its maker is optimised in
# every kind of build.
set(made ${CMAKE_BINARY_DIR}/made)
set(land ${made}/Map/Land/tiles.bytes ${made}/Map/Land/areas.bytes)
add_executable(map_files demo/makers/map_files.cpp)
target_link_libraries(map_files PRIVATE ${all_worldmap})
target_compile_options(map_files PRIVATE -O2)
add_custom_command(OUTPUT ${land} COMMAND map_files ${made} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                   DEPENDS map_files demo/makers/Assets/TxtConfig/Game/Map/MapDrawResConfig.txt VERBATIM)

# The demo as a player's phone has it, beside the program; and as the update and package servers have it.
add_custom_target(demo COMMAND pack demo ${CMAKE_BINARY_DIR}/game --made ${made} --update demo/update
                               --publish ${CMAKE_BINARY_DIR}/update_server
                               --remote ${CMAKE_BINARY_DIR}/remote
                  DEPENDS ${land} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM)
add_dependencies(client demo)
