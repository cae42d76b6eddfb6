# Skia, which draws everything, as the target tamso::skia. Debian's office suite carries it as a shared library, and
# scripts/setup keeps the headers that fit. Three variables name another build of it (milestone 103 to 130):
#   TMS_SKIA_LIBRARY      its shared library
#   TMS_SKIA_HEADERS      the folder that holds its include/core
#   TMS_SKIA_DEFINITIONS  what it was compiled with, as far as its headers ask for it
# The installed package uses this file too, on the machine of whoever builds with it.
if(TARGET tamso::skia)
  return()
endif()

if(NOT TMS_SKIA_LIBRARY)
  set(TMS_SKIA_LIBRARY /usr/lib/libreoffice/program/libskialo.so)
endif()
if(NOT TMS_SKIA_HEADERS)
  set(TMS_SKIA_HEADERS $ENV{HOME}/.cache)
  if(NOT "$ENV{XDG_CACHE_HOME}" STREQUAL "")
    set(TMS_SKIA_HEADERS $ENV{XDG_CACHE_HOME})
  endif()
  string(APPEND TMS_SKIA_HEADERS /tamso-build/skia)
endif()
if(NOT DEFINED TMS_SKIA_DEFINITIONS)
  set(TMS_SKIA_DEFINITIONS SK_RELEASE SK_R32_SHIFT=16)
endif()

if(NOT EXISTS ${TMS_SKIA_HEADERS}/include/core/SkCanvas.h OR NOT EXISTS ${TMS_SKIA_LIBRARY})
  string(CONCAT tamso_NOT_FOUND_MESSAGE
         "Skia is missing in ${TMS_SKIA_HEADERS} or ${TMS_SKIA_LIBRARY}: run scripts/setup first, "
         "or name another with TMS_SKIA_HEADERS, TMS_SKIA_LIBRARY and TMS_SKIA_DEFINITIONS")
  if(CMAKE_FIND_PACKAGE_NAME STREQUAL "tamso")  # find_package knows whether the program can do without us
    set(tamso_FOUND FALSE)
    return()
  endif()
  message(FATAL_ERROR ${tamso_NOT_FOUND_MESSAGE})
endif()
file(REAL_PATH ${TMS_SKIA_HEADERS} tamso_skia_headers)  # after an upgrade of the system it is another one
cmake_path(GET TMS_SKIA_LIBRARY PARENT_PATH tamso_skia_folder)

add_library(tamso::skia INTERFACE IMPORTED GLOBAL)
target_include_directories(tamso::skia INTERFACE ${tamso_skia_headers})
target_compile_definitions(tamso::skia INTERFACE ${TMS_SKIA_DEFINITIONS})
target_link_libraries(tamso::skia INTERFACE ${TMS_SKIA_LIBRARY})
target_link_options(tamso::skia INTERFACE -Wl,-rpath,${tamso_skia_folder} -Wl,-rpath-link,${tamso_skia_folder})
