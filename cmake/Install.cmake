# What the libraries load when the program runs stands in the folder "tamso" beside them: desktops, texts, icons.
set(loaded $<TARGET_FILE_DIR:tmsplatform>/tamso)
add_custom_command(TARGET tmsplatform POST_BUILD
  COMMAND ${CMAKE_COMMAND} -E make_directory ${loaded}
  COMMAND ${CMAKE_COMMAND} -E create_symlink ${PROJECT_SOURCE_DIR}/platform/resources/data ${loaded}/resources)

# Installed, the data is where data belongs, and a link leads there. All paths are relative: the folder may be moved.
file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/installed)
set(loaded_dir ${CMAKE_INSTALL_LIBDIR}/tamso)
set(data_dir ${CMAKE_INSTALL_DATADIR}/tamso)
file(RELATIVE_PATH way_to_data /${loaded_dir} /${data_dir})
file(CREATE_LINK ${way_to_data} ${PROJECT_BINARY_DIR}/installed/resources SYMBOLIC)
get_property(parts GLOBAL PROPERTY TMS_PARTS)
install(TARGETS ${parts} LIBRARY DESTINATION ${loaded_dir})
install(DIRECTORY platform/resources/data/ DESTINATION ${data_dir})
install(FILES ${PROJECT_BINARY_DIR}/installed/resources DESTINATION ${loaded_dir})

install(TARGETS tmsplatform tmsfrmwk EXPORT tamso LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
if(NOT TMS_INSTALL_PACKAGE)
  return()  # a program installs what it runs with
endif()

# find_package(tamso)
set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/tamso)
install(EXPORT tamso NAMESPACE tamso:: FILE targets.cmake DESTINATION ${package_dir})
install(FILES cmake/tamsoConfig.cmake cmake/Skia.cmake DESTINATION ${package_dir})
foreach(folder platform core uiconfig binding items frames containers commandbars buttons datasources xplatform controls
        include)
  install(DIRECTORY ${folder} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/tamso
          FILES_MATCHING PATTERN *.h PATTERN tests EXCLUDE PATTERN data EXCLUDE)
endforeach()
install(DIRECTORY docs DESTINATION ${CMAKE_INSTALL_DOCDIR})  # the log names its pages
