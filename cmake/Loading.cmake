# What makes a start of a release build quick beside its code.
set(TMS_LOADING "")
if(NOT CMAKE_BUILD_TYPE MATCHES "^(Release|RelWithDebInfo|MinSizeRel)$" OR CMAKE_CROSSCOMPILING)
  return()
endif()

# The loader fills 70,000 places in the tables of virtual functions at each start. Their list in short form takes 12 KB
# in place of 1.6 MB. It needs a linker that marks it as the loader wants it, which mold does not do in Debian 12.
include(CheckCXXSourceRuns)
set(CMAKE_REQUIRED_FLAGS -fPIE)
set(CMAKE_REQUIRED_LINK_OPTIONS -pie -fuse-ld=bfd -Wl,-z,pack-relative-relocs)
check_cxx_source_runs("int value; int* places[] = {&value, &value}; int main() { return *places[1]; }"
                      TMS_HAS_SHORT_RELOCATIONS)
unset(CMAKE_REQUIRED_FLAGS)
unset(CMAKE_REQUIRED_LINK_OPTIONS)
if(NOT TMS_HAS_SHORT_RELOCATIONS)
  return()
endif()
set(TMS_LOADING -fuse-ld=bfd -Wl,-z,pack-relative-relocs)

# The functions of a start stand together, so that it touches half of the code's memory. scripts/order-start lists them.
add_compile_options(-ffunction-sections -fno-semantic-interposition)
list(APPEND TMS_LOADING -Wl,-T,${CMAKE_CURRENT_LIST_DIR}/start.ld)

# What a library has of its own it uses at once, without the loader looking each name up. Programs get copies of the
# library's variables, which the library must use too: cmake/variables.list names them, and .ci/run checks it.
# Inline functions are everybody's own: half as many names are left to search.
add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fvisibility-inlines-hidden>)
list(APPEND TMS_LOADING -Wl,-Bsymbolic -Wl,--dynamic-list=${CMAKE_CURRENT_LIST_DIR}/variables.list)
