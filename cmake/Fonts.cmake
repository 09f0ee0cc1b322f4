# The launcher's faces come from the machine's font packages, each with its licence.
function(package_font name family)
  set(files)
  foreach(face IN LISTS ARGN)
    find_file(FONT_${face} ${face} PATHS ${CMAKE_SYSTEM_PREFIX_PATH} PATH_SUFFIXES share/fonts/${family}/${name} REQUIRED)
    list(APPEND files ${FONT_${face}})
  endforeach()
  find_file(LICENCE_${name} copyright PATHS ${CMAKE_SYSTEM_PREFIX_PATH} PATH_SUFFIXES share/doc/fonts-${name} REQUIRED)
  list(APPEND files ${LICENCE_${name}})
  generate_for_package(font-${name} COMMAND ${PROJECT_SOURCE_DIR}/tools/copy-into assets/fonts/${name} ${files}
                       DEPENDS ${files} COMMENT "Copying the font ${name}")
endfunction()

package_font(inter opentype Inter-Regular.otf Inter-SemiBold.otf)
package_font(jetbrains-mono truetype JetBrainsMono-Regular.ttf)
