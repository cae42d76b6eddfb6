# Skia, which draws everything, as the target tamso::skia. The build has its own copy, which stands beside our libraries
# and is installed with them: it must be the one that they were compiled for, whatever else the machine has. scripts/setup
# keeps one with its headers. Three variables name another build of it (milestone 103 to 130):
#   TMS_SKIA_LIBRARY      its shared library, followed by those that it brings along
#   TMS_SKIA_HEADERS      the folder that holds its include/core
#   TMS_SKIA_DEFINITIONS  what it was compiled with, as far as its headers ask for it
set(kept $ENV{HOME}/.cache)
if(NOT "$ENV{XDG_CACHE_HOME}" STREQUAL "")
  set(kept $ENV{XDG_CACHE_HOME})
endif()
string(APPEND kept /tamso-build/skia)
if(NOT TMS_SKIA_LIBRARY)
  set(TMS_SKIA_LIBRARY ${kept}/lib/libskialo.so ${kept}/lib/libuno_sal.so.3)
endif()
if(NOT TMS_SKIA_HEADERS)
  set(TMS_SKIA_HEADERS ${kept})
endif()
if(NOT DEFINED TMS_SKIA_DEFINITIONS)
  set(TMS_SKIA_DEFINITIONS SK_RELEASE SK_R32_SHIFT=16)
endif()
foreach(file IN LISTS TMS_SKIA_LIBRARY ITEMS ${TMS_SKIA_HEADERS}/include/core/SkCanvas.h)
  if(NOT EXISTS ${file})
    message(FATAL_ERROR "${file} is missing: run scripts/setup first, "
                        "or name another Skia with TMS_SKIA_HEADERS, TMS_SKIA_LIBRARY and TMS_SKIA_DEFINITIONS")
  endif()
endforeach()
file(REAL_PATH ${TMS_SKIA_HEADERS} TMS_SKIA_HEADERS)  # after an upgrade of the system it is another one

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
