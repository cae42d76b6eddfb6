# tamso::contained is for programs that hold both libraries in themselves: the linker fills their tables of virtual
# functions and finds their names, not the loader at each start. In a build for development it is tamso::framework.
add_library(tmscontained INTERFACE)
add_library(tamso::contained ALIAS tmscontained)
if(NOT TMS_LOADING)
  target_link_libraries(tmscontained INTERFACE tmsfrmwk)
  return()
endif()

foreach(library tmsplatform tmsfrmwk)  # in this order their static objects begin
  get_target_property(objects ${library} SOURCES)
  list(FILTER objects INCLUDE REGEX TARGET_OBJECTS)
  target_sources(tmscontained INTERFACE ${objects})
endforeach()
target_compile_options(tmscontained INTERFACE -fno-pie)  # else each type asks the loader for what its kind can do
# The parts that are loaded later ask for the platform's library. The program bears its name, so that they get the
# program, and is linked with it, so that it exports the same names. That must not depend on --as-needed.
target_link_libraries(tmscontained INTERFACE tmsplatform)
target_link_options(tmscontained INTERFACE
  -no-pie -fuse-ld=bfd -Wl,-T,${CMAKE_CURRENT_LIST_DIR}/start.ld
  -Wl,-soname,$<TARGET_SONAME_FILE_NAME:tmsplatform> -Wl,--no-as-needed $<TARGET_FILE:tmsplatform>)
set_target_properties(tmscontained PROPERTIES INTERFACE_LINK_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/start.ld)
add_dependencies(tmscontained ${parts})
