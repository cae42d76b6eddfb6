# Gives programs tamso::framework.
include(${CMAKE_CURRENT_LIST_DIR}/Skia.cmake)
if(NOT TARGET tamso::skia)
  return()
endif()
include(${CMAKE_CURRENT_LIST_DIR}/targets.cmake)
