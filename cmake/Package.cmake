# The game's package is `assets` of the build folder: what the build generates, and the sources' `assets` laid over it.

# generate_for_package(NAME COMMAND ... DEPENDS ...), from any folder. The command is given one more argument, an empty
# folder, and fills it with files at the paths that they are to have in the package. `generate-NAME` runs it alone.
function(generate_for_package name)
  cmake_parse_arguments(PARSE_ARGV 1 given "" "COMMENT" "COMMAND;DEPENDS")
  set(layer ${PROJECT_BINARY_DIR}/generated/${name})
  # A source that is taken away changes nothing but this list.
  file(CONFIGURE OUTPUT ${layer}.sources CONTENT "${given_DEPENDS}")
  set(renew ${PROJECT_SOURCE_DIR}/tools/renew-layer)
  add_custom_command(
    OUTPUT ${layer}.made
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${layer}.new
    COMMAND ${CMAKE_COMMAND} -E make_directory ${layer}.new
    COMMAND ${given_COMMAND} ${layer}.new
    COMMAND ${renew} ${layer}
    DEPENDS ${given_DEPENDS} ${layer}.sources ${renew}
    COMMENT "${given_COMMENT}")
  add_custom_target(generate-${name} DEPENDS ${layer}.made)
  set_property(GLOBAL APPEND PROPERTY PACKAGE_LAYERS ${name})
endfunction()

# The target `game-package`. Called once, after every generator is known.
function(join_package)
  set(generated ${PROJECT_BINARY_DIR}/generated)
  get_property(names GLOBAL PROPERTY PACKAGE_LAYERS)
  list(TRANSFORM names PREPEND ${generated}/ OUTPUT_VARIABLE layers)
  list(TRANSFORM layers APPEND .made OUTPUT_VARIABLE stamps)
  list(TRANSFORM names PREPEND generate- OUTPUT_VARIABLE generators)
  file(GLOB_RECURSE written CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/*)
  file(CONFIGURE OUTPUT ${generated}/package.sources CONTENT "${written}")
  add_custom_command(
    OUTPUT ${generated}/package.made
    COMMAND ${PROJECT_SOURCE_DIR}/tools/join-package ${PROJECT_BINARY_DIR}/assets ${layers} ${PROJECT_SOURCE_DIR}/assets
    COMMAND ${CMAKE_COMMAND} -E touch ${generated}/package.made
    DEPENDS ${generators} ${stamps} ${written} ${generated}/package.sources ${PROJECT_SOURCE_DIR}/tools/join-package
    COMMENT "Joining the game's package")
  add_custom_target(game-package ALL DEPENDS ${generated}/package.made)
endfunction()
