# Defines the target tamso::skia, the library that draws everything. Programs must run with the same version of Skia
# that they were compiled with. So it is copied next to our libraries and installed with them. scripts/setup downloads
# Skia and its headers. To use another build of Skia (milestone 103 to 130), set these variables:
#   TMS_SKIA_LIBRARY      its shared library, followed by other libraries that must be installed with it
#   TMS_SKIA_HEADERS      the folder that contains its include/core
#   TMS_SKIA_DEFINITIONS  the preprocessor definitions it was compiled with, if its headers use them
set(cache $ENV{HOME}/.cache)
if(NOT "$ENV{XDG_CACHE_HOME}" STREQUAL "")
  set(cache $ENV{XDG_CACHE_HOME})
endif()
string(APPEND cache /tamso-build/skia)
if(NOT TMS_SKIA_LIBRARY)
  set(TMS_SKIA_LIBRARY ${cache}/lib/libskialo.so ${cache}/lib/libuno_sal.so.3)
endif()
if(NOT TMS_SKIA_HEADERS)
  set(TMS_SKIA_HEADERS ${cache})
endif()
if(NOT DEFINED TMS_SKIA_DEFINITIONS)
  set(TMS_SKIA_DEFINITIONS SK_RELEASE SK_R32_SHIFT=16)
endif()
foreach(file IN LISTS TMS_SKIA_LIBRARY ITEMS ${TMS_SKIA_HEADERS}/include/core/SkCanvas.h)
  if(NOT EXISTS ${file})
    message(FATAL_ERROR "${file} is missing. Run scripts/setup, or set TMS_SKIA_HEADERS, TMS_SKIA_LIBRARY and "
                        "TMS_SKIA_DEFINITIONS to use another build of Skia (see cmake/Skia.cmake).")
  endif()
endforeach()
# By default, the folder is a link, which scripts/setup changes after a system upgrade. Its real path then
# changes, too, so that CMake compiles the sources again.
file(REAL_PATH ${TMS_SKIA_HEADERS} TMS_SKIA_HEADERS)

set(names "")
foreach(library IN LISTS TMS_SKIA_LIBRARY)
  cmake_path(GET library FILENAME name)
  configure_file(${library} ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${name} COPYONLY)
  list(APPEND names ${name})
endforeach()
list(GET names 0 name)
add_library(tamso_skia INTERFACE)
add_library(tamso::skia ALIAS tamso_skia)
set_target_properties(tamso_skia PROPERTIES EXPORT_NAME skia SKIA_FILES "${names}" EXPORT_PROPERTIES SKIA_FILES)
target_include_directories(tamso_skia SYSTEM INTERFACE
  $<BUILD_INTERFACE:${TMS_SKIA_HEADERS}> $<INSTALL_INTERFACE:$<INSTALL_PREFIX>/${CMAKE_INSTALL_INCLUDEDIR}/tamso/skia>)
target_compile_definitions(tamso_skia INTERFACE ${TMS_SKIA_DEFINITIONS})
target_link_libraries(tamso_skia INTERFACE
  $<BUILD_INTERFACE:${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${name}>
  $<INSTALL_INTERFACE:$<INSTALL_PREFIX>/${CMAKE_INSTALL_LIBDIR}/${name}>)
