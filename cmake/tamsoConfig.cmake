# Defines the target tamso::framework for programs.
include(${CMAKE_CURRENT_LIST_DIR}/targets.cmake)

# Installs the library together with the program, to CMAKE_INSTALL_LIBDIR or, if that is not set, to "lib".
function(tamso_install)
  if(NOT CMAKE_INSTALL_LIBDIR)
    set(CMAKE_INSTALL_LIBDIR lib)
  endif()
  set(folder $<TARGET_FILE_DIR:tamso::platform>)
  get_target_property(skia tamso::skia SKIA_FILES)
  list(TRANSFORM skia PREPEND ${folder}/)
  install(FILES $<TARGET_FILE:tamso::framework> $<TARGET_FILE:tamso::platform> ${skia} DESTINATION ${CMAKE_INSTALL_LIBDIR})
  install(DIRECTORY ${folder}/tamso DESTINATION ${CMAKE_INSTALL_LIBDIR} USE_SOURCE_PERMISSIONS)
endfunction()
