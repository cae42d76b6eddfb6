# What the libraries load when the program runs stands in the folder "tamso" beside them: desktops, texts, icons.
set(data ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/tamso/resources)
file(MAKE_DIRECTORY ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/tamso ${PROJECT_BINARY_DIR}/installed)
file(CREATE_LINK ${PROJECT_SOURCE_DIR}/platform/resources/data ${data} SYMBOLIC)

# Installed, the data is where data belongs, and a link leads there. All paths are relative: the folder may be moved.
set(loaded_dir ${CMAKE_INSTALL_LIBDIR}/tamso)
set(data_dir ${CMAKE_INSTALL_DATADIR}/tamso)
file(RELATIVE_PATH way_to_data /${loaded_dir} /${data_dir})
file(CREATE_LINK ${way_to_data} ${PROJECT_BINARY_DIR}/installed/resources SYMBOLIC)
install(TARGETS tmsx11 tmswayland tmsportal LIBRARY DESTINATION ${loaded_dir})
install(DIRECTORY platform/resources/data/ DESTINATION ${data_dir})
install(FILES ${PROJECT_BINARY_DIR}/installed/resources DESTINATION ${loaded_dir})

# find_package(tamso)
set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/tamso)
install(TARGETS tmsplatform tmsfrmwk EXPORT tamso LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(EXPORT tamso NAMESPACE tamso:: FILE targets.cmake DESTINATION ${package_dir})
install(FILES cmake/tamsoConfig.cmake cmake/Skia.cmake DESTINATION ${package_dir})
foreach(folder platform core uiconfig binding items frames containers commandbars buttons datasources xplatform controls
        include)
  install(DIRECTORY ${folder} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/tamso
          FILES_MATCHING PATTERN *.h PATTERN tests EXCLUDE PATTERN data EXCLUDE)
endforeach()
