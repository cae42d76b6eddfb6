# The folder "tamso" next to the libraries contains what they load at run time: texts, icons, and parts such
# as the support for X11. The libraries find the folder by a relative path, so both can be moved together.
set(loaded $<TARGET_FILE_DIR:tmsplatform>/tamso)
add_custom_command(TARGET tmsplatform POST_BUILD
  COMMAND ${CMAKE_COMMAND} -E make_directory ${loaded}
  COMMAND ${CMAKE_COMMAND} -E create_symlink ${PROJECT_SOURCE_DIR}/platform/resources/data ${loaded}/resources)

set(loaded_dir ${CMAKE_INSTALL_LIBDIR}/tamso)
get_property(parts GLOBAL PROPERTY TMS_PARTS)
install(TARGETS ${parts} DESTINATION ${loaded_dir})
install(DIRECTORY platform/resources/data/ DESTINATION ${loaded_dir}/resources)
install(TARGETS tmsplatform tmsfrmwk tamso_skia EXPORT tamso LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(FILES ${TMS_SKIA_LIBRARY} DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(FILES cmake/Skia.licence DESTINATION ${loaded_dir})
if(NOT TMS_INSTALL_PACKAGE)
  return()  # the files above are all that programs need at run time
endif()

# The CMake package, for programs that call find_package(tamso)
set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/tamso)
install(EXPORT tamso NAMESPACE tamso:: FILE targets.cmake DESTINATION ${package_dir})
include(CMakePackageConfigHelpers)
write_basic_package_version_file(${PROJECT_BINARY_DIR}/tamsoConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES cmake/tamsoConfig.cmake ${PROJECT_BINARY_DIR}/tamsoConfigVersion.cmake DESTINATION ${package_dir})
foreach(folder platform core uiconfig binding items frames containers commandbars buttons datasources xplatform controls
        include)
  install(DIRECTORY ${folder} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/tamso
          FILES_MATCHING PATTERN *.h PATTERN tests EXCLUDE PATTERN data EXCLUDE)
endforeach()
install(DIRECTORY ${TMS_SKIA_HEADERS}/ DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/tamso/skia FILES_MATCHING PATTERN *.h)
install(DIRECTORY docs DESTINATION ${CMAKE_INSTALL_DOCDIR})  # log messages refer to these pages
