# tms_library(NAME FOLDERS folder... LIBRARIES library... [INTERNAL library...])
# A shared library of one object library a folder, so that a change rebuilds one folder only. A folder without sources
# is passed over. Tests stand in FOLDER/tests and make one program a folder. Programs that use the installed library
# don't need the internal ones.
set_property(GLOBAL PROPERTY TMS_TESTED "")

# tms_unity(RESULT NAME FEW source...): makes files that compile the sources together, which takes a tenth of the time:
# so names in the unnamed namespaces of a folder must differ. FEW is how many at a time while one changes one after the
# other. The made files name them from the root, so that all work trees share what ccache keeps.
function(tms_unity result name few)
  set(at_once 24)
  if(TMS_ALONE)
    set(at_once 1)
  elseif(TMS_SMALL_STEPS)
    set(at_once ${few})
  elseif(name STREQUAL binding)  # makes each of its templates for 27 types
    set(at_once 12)
  endif()
  if(at_once EQUAL 1)
    set(${result} ${ARGN} PARENT_SCOPE)
    return()
  endif()
  list(LENGTH ARGN count)
  math(EXPR files "(${count} + ${at_once} - 1) / ${at_once}")
  math(EXPR at_once "(${count} + ${files} - 1) / ${files}")  # as many in each
  set(made "")
  set(batch "")
  set(number 0)
  foreach(source IN LISTS ARGN ITEMS end)
    if(NOT source STREQUAL end)
      cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
      string(APPEND batch "#include \"${source}\"\n")
      math(EXPR number "${number} + 1")
      math(EXPR rest "${number} % ${at_once}")
    endif()
    if(batch AND (source STREQUAL end OR rest EQUAL 0))
      set(file ${PROJECT_BINARY_DIR}/unity/${name}_${number}.cpp)
      file(CONFIGURE OUTPUT ${file} CONTENT "${batch}" @ONLY)  # left alone when it says the same
      list(APPEND made ${file})
      set(batch "")
    endif()
  endforeach()
  set(${result} ${made} PARENT_SCOPE)
endfunction()

function(tms_library name)
  cmake_parse_arguments(arg "" "" "FOLDERS;LIBRARIES;INTERNAL" ${ARGN})

  add_library(${name}_pch OBJECT cmake/pch.cpp)
  target_precompile_headers(${name}_pch PRIVATE cmake/pch.h)
  target_include_directories(${name}_pch PUBLIC ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name}_pch PUBLIC ${arg_LIBRARIES} ${arg_INTERNAL})

  add_library(${name} SHARED cmake/pch.cpp)
  target_compile_features(${name} PUBLIC cxx_std_20)
  target_include_directories(${name} PUBLIC $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}>
                                            $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}/tamso>)
  target_link_libraries(${name} PUBLIC ${arg_LIBRARIES})
  foreach(library IN LISTS arg_INTERNAL)
    target_link_libraries(${name} PUBLIC $<BUILD_INTERFACE:${library}>)
  endforeach()
  target_link_options(${name}
    PRIVATE -Wl,-z,defs  # a missing function stops the build, not the program
            -Wl,-Bsymbolic-functions  # tables of virtual functions are filled without looking each up by its name
            ${TMS_LOADING}
    INTERFACE -Wl,--no-as-needed)  # static registrations count as use: it stays although nothing may call it
  set_target_properties(${name} PROPERTIES BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH \$ORIGIN)

  foreach(folder IN LISTS arg_FOLDERS)
    string(REPLACE "/" "_" target ${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(sources)
      tms_unity(sources ${target} 12 ${sources})
      string(PREPEND target tamso_)  # the program that uses us may have targets of these names
      add_library(${target} OBJECT ${sources})
      target_precompile_headers(${target} REUSE_FROM ${name}_pch)
      target_include_directories(${target} PUBLIC ${PROJECT_SOURCE_DIR})
      target_link_libraries(${target} PUBLIC ${arg_LIBRARIES} ${arg_INTERNAL})
      target_sources(${name} PRIVATE $<TARGET_OBJECTS:${target}>)
    endif()
    tms_tested(${folder} ${name})
  endforeach()
endfunction()

function(tms_tested folder library)
  file(GLOB tests CONFIGURE_DEPENDS ${folder}/tests/*.cpp)
  if(tests)
    set_property(GLOBAL APPEND PROPERTY TMS_TESTED "${folder}|${library}")
  endif()
endfunction()

# tms_part(NAME FOLDER LIBRARY...): the folder as a library of its own, which is loaded when somebody needs it.
function(tms_part name folder)
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  tms_unity(sources tms${name} 1 ${sources})
  add_library(tms${name} SHARED ${sources})
  target_include_directories(tms${name} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(tms${name} PRIVATE tmsplatform ${ARGN})
  set_target_properties(tms${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY $<TARGET_FILE_DIR:tmsplatform>/tamso
                                              BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH \$ORIGIN/..)
  set_property(GLOBAL APPEND PROPERTY TMS_PARTS tms${name})
  tms_tested(${folder} tms${name})
endfunction()

function(tms_tests)
  file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
  add_library(test_support OBJECT ${support})
  target_precompile_headers(test_support PRIVATE cmake/test-pch.h)
  target_link_libraries(test_support PUBLIC tmsplatform GTest::gmock)
  if(NOT TMS_SMALL_STEPS)
    target_compile_options(test_support PUBLIC -O0)  # what they test is optimised
  endif()

  get_property(tested GLOBAL PROPERTY TMS_TESTED)
  get_property(parts GLOBAL PROPERTY TMS_PARTS)
  foreach(entry IN LISTS tested)
    string(REPLACE "|" ";" entry ${entry})
    list(GET entry 0 folder)
    list(GET entry 1 library)
    string(REPLACE "/" "_" name test_${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/tests/*.cpp)
    tms_unity(sources ${name} 1 ${sources})
    # Programs and libraries cannot share a precompiled header: the sources make an object library of their own.
    add_library(${name}_objects OBJECT ${sources})
    target_precompile_headers(${name}_objects REUSE_FROM test_support)
    target_include_directories(${name}_objects PRIVATE ${PROJECT_SOURCE_DIR})
    target_compile_options(${name}_objects PRIVATE $<TARGET_PROPERTY:test_support,INTERFACE_COMPILE_OPTIONS>)
    target_link_libraries(${name}_objects PRIVATE ${library} tmsplatform GTest::gmock)
    add_executable(${name} $<TARGET_OBJECTS:${name}_objects> $<TARGET_OBJECTS:test_support>)
    target_link_libraries(${name} PRIVATE ${library} tmsplatform GTest::gmock)
    add_dependencies(${name} ${parts})  # loaded when it runs
    # The longest ones run in parts beside each other.
    set(parts_count 1)
    if(name STREQUAL test_controls)
      set(parts_count 6)
    elseif(name STREQUAL test_frames OR name STREQUAL test_platform_pages)
      set(parts_count 4)
    endif()
    foreach(part RANGE 1 ${parts_count})
      math(EXPR index "${part} - 1")
      add_test(NAME ${name}.${part} COMMAND ${name} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
      set_tests_properties(${name}.${part} PROPERTIES TIMEOUT 300
        ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts_count};GTEST_SHARD_INDEX=${index}")
    endforeach()
  endforeach()
endfunction()

# tms_headers(LIBRARY...): compiles each header by itself, and as programs have them: without our precompiled one.
function(tms_headers)
  file(GLOB_RECURSE headers RELATIVE ${PROJECT_SOURCE_DIR} *.h)
  list(FILTER headers EXCLUDE REGEX ^build/)
  list(TRANSFORM headers REPLACE .+ "${PROJECT_BINARY_DIR}/headers/\\0.cpp" OUTPUT_VARIABLE sources)
  foreach(header source IN ZIP_LISTS headers sources)
    file(CONFIGURE OUTPUT ${source} CONTENT "#include \"${header}\"\n" @ONLY)
  endforeach()
  add_library(headers OBJECT ${sources})
  target_link_libraries(headers PRIVATE ${ARGN})
endfunction()
