# The loader fills 70,000 places in the tables of virtual functions at each start. Their list in short form takes 12 KB
# in place of 1.6 MB. The loader refuses it from linkers that write it without its mark, as mold does in Debian 12.
set(TMS_SHORT_RELOCATIONS "")
if(NOT CMAKE_BUILD_TYPE MATCHES "^(Release|RelWithDebInfo|MinSizeRel)$" OR CMAKE_CROSSCOMPILING)
  return()
endif()
include(CheckCXXSourceRuns)
set(CMAKE_REQUIRED_FLAGS -fPIE)
foreach(linker mold bfd)
  set(CMAKE_REQUIRED_LINK_OPTIONS -pie -fuse-ld=${linker} -Wl,-z,pack-relative-relocs)
  check_cxx_source_runs("int value; int* places[] = {&value, &value}; int main() { return *places[1]; }"
                        TMS_SHORT_RELOCATIONS_BY_${linker})
  if(TMS_SHORT_RELOCATIONS_BY_${linker})
    set(TMS_SHORT_RELOCATIONS -fuse-ld=${linker} -Wl,-z,pack-relative-relocs)
    break()
  endif()
endforeach()
unset(CMAKE_REQUIRED_FLAGS)
unset(CMAKE_REQUIRED_LINK_OPTIONS)
