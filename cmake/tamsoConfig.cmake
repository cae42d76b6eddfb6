# Gives programs tamso::framework.
include(${CMAKE_CURRENT_LIST_DIR}/Skia.cmake)
include(${CMAKE_CURRENT_LIST_DIR}/targets.cmake)
