# Generates C code for the Wayland protocols that the library uses.
pkg_check_modules(TMS_WAYLAND REQUIRED IMPORTED_TARGET wayland-client wayland-cursor)
pkg_get_variable(wayland_scanner wayland-scanner wayland_scanner)
pkg_get_variable(wayland_protocols wayland-protocols pkgdatadir)
if(NOT wayland_scanner OR NOT wayland_protocols)
  message(FATAL_ERROR "wayland-scanner or wayland-protocols is not installed. Run scripts/setup.")
endif()

set(wayland_headers ${PROJECT_BINARY_DIR}/wayland)
file(MAKE_DIRECTORY ${wayland_headers})
foreach(protocol stable/xdg-shell/xdg-shell unstable/xdg-output/xdg-output-unstable-v1
        unstable/xdg-foreign/xdg-foreign-unstable-v2 unstable/text-input/text-input-unstable-v3
        unstable/pointer-constraints/pointer-constraints-unstable-v1
        unstable/pointer-gestures/pointer-gestures-unstable-v1 unstable/tablet/tablet-unstable-v2
        staging/xdg-activation/xdg-activation-v1)
  cmake_path(GET protocol FILENAME name)
  foreach(kind client-header private-code)
    set(header ${wayland_headers}/${name}-${kind}.h)
    if(NOT EXISTS ${header})
      execute_process(COMMAND ${wayland_scanner} ${kind} ${wayland_protocols}/${protocol}.xml ${header}
                      COMMAND_ERROR_IS_FATAL ANY)
    endif()
  endforeach()
endforeach()

add_library(tamso_wayland INTERFACE)
target_include_directories(tamso_wayland SYSTEM INTERFACE ${wayland_headers})
target_link_libraries(tamso_wayland INTERFACE PkgConfig::TMS_WAYLAND)
