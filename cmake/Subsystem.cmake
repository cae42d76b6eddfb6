set_property(GLOBAL PROPERTY TMS_TESTED "")  # the folders with tests, as FOLDER|LIBRARY

# tms_unity(RESULT NAME SMALL_BATCH source...)
# Writes files that each include several sources, and returns them in RESULT. They compile much faster than
# single sources, but names in unnamed namespaces must then be unique within a folder. With TMS_SMALL_STEPS,
# each file includes at most SMALL_BATCH sources. Sources are included by their path in the project, so that
# all work trees can share the compiler cache.
function(tms_unity result name small_batch)
  set(batch_size 24)
  if(TMS_ALONE)
    set(batch_size 1)
  elseif(TMS_SMALL_STEPS)
    set(batch_size ${small_batch})
  elseif(name STREQUAL binding)  # slow to compile: instantiates its templates for many types
    set(batch_size 12)
  endif()
  if(batch_size EQUAL 1)
    set(${result} ${ARGN} PARENT_SCOPE)
    return()
  endif()
  list(LENGTH ARGN count)
  math(EXPR files "(${count} + ${batch_size} - 1) / ${batch_size}")
  math(EXPR batch_size "(${count} + ${files} - 1) / ${files}")  # distributes the sources evenly
  set(generated "")
  set(batch "")
  set(number 0)
  foreach(source IN LISTS ARGN ITEMS end)
    if(NOT source STREQUAL end)
      cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
      string(APPEND batch "#include \"${source}\"\n")
      math(EXPR number "${number} + 1")
      math(EXPR rest "${number} % ${batch_size}")
    endif()
    if(batch AND (source STREQUAL end OR rest EQUAL 0))
      set(file ${PROJECT_BINARY_DIR}/unity/${name}_${number}.cpp)
      file(CONFIGURE OUTPUT ${file} CONTENT "${batch}" @ONLY)  # does not touch the file if it stays the same
      list(APPEND generated ${file})
      set(batch "")
    endif()
  endforeach()
  set(${result} ${generated} PARENT_SCOPE)
endfunction()

# tms_library(NAME FOLDERS folder... LIBRARIES library... [INTERNAL library...])
# Adds a shared library. The sources of each folder become an object library, and the tests in FOLDER/tests
# become one program for each folder. INTERNAL libraries are not needed to compile programs with the installed
# library.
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
            -Wl,-Bsymbolic-functions  # starts faster: the library's own functions are not looked up by name
            ${TMS_LOADING}
    INTERFACE -Wl,--no-as-needed)  # links the library even if a program only needs its static registrations
  set_target_properties(${name} PROPERTIES BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH \$ORIGIN)

  foreach(folder IN LISTS arg_FOLDERS)
    string(REPLACE "/" "_" target ${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(sources)
      tms_unity(sources ${target} 12 ${sources})
      string(PREPEND target tamso_)  # a program that builds the library may have targets with the same names
      add_library(${target} OBJECT ${sources})
      target_precompile_headers(${target} REUSE_FROM ${name}_pch)
      target_include_directories(${target} PUBLIC ${PROJECT_SOURCE_DIR})
      target_link_libraries(${target} PUBLIC ${arg_LIBRARIES} ${arg_INTERNAL})
      target_sources(${name} PRIVATE $<TARGET_OBJECTS:${target}>)
    endif()
    tms_register_tests(${folder} ${name})
  endforeach()
endfunction()

# Registers the folder if it contains tests. tms_tests creates a test program for each registered folder.
function(tms_register_tests folder library)
  file(GLOB tests CONFIGURE_DEPENDS ${folder}/tests/*.cpp)
  if(tests)
    set_property(GLOBAL APPEND PROPERTY TMS_TESTED "${folder}|${library}")
  endif()
endfunction()

# tms_part(NAME FOLDER LIBRARY...): makes the folder a separate library, which is only loaded when it is needed.
function(tms_part name folder)
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  tms_unity(sources tms${name} 1 ${sources})
  add_library(tms${name} SHARED ${sources})
  target_include_directories(tms${name} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(tms${name} PRIVATE tmsplatform ${ARGN})
  set_target_properties(tms${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY $<TARGET_FILE_DIR:tmsplatform>/tamso
                                              BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH \$ORIGIN/..)
  set_property(GLOBAL APPEND PROPERTY TMS_PARTS tms${name})
  tms_register_tests(${folder} tms${name})
endfunction()

# Adds a test program for each registered folder.
function(tms_tests)
  file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
  add_library(test_support OBJECT ${support})
  target_precompile_headers(test_support PRIVATE cmake/test-pch.h)
  target_link_libraries(test_support PUBLIC tmsplatform GTest::gmock)
  if(NOT TMS_SMALL_STEPS)
    target_compile_options(test_support PUBLIC -O0)  # compiles faster; only the tested code needs to be optimized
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
    # Executables are compiled with -fPIE, libraries with -fPIC. So an executable cannot reuse the precompiled
    # header of test_support, but an object library can.
    add_library(${name}_objects OBJECT ${sources})
    target_precompile_headers(${name}_objects REUSE_FROM test_support)
    target_include_directories(${name}_objects PRIVATE ${PROJECT_SOURCE_DIR})
    target_compile_options(${name}_objects PRIVATE $<TARGET_PROPERTY:test_support,INTERFACE_COMPILE_OPTIONS>)
    target_link_libraries(${name}_objects PRIVATE ${library} tmsplatform GTest::gmock)
    add_executable(${name} $<TARGET_OBJECTS:${name}_objects> $<TARGET_OBJECTS:test_support>)
    target_link_libraries(${name} PRIVATE ${library} tmsplatform GTest::gmock)
    add_dependencies(${name} ${parts})  # loaded at run time
    # Splits the longest tests into parts that run in parallel.
    set(parts_count 1)
    if(name STREQUAL test_controls)
      set(parts_count 16)
    elseif(name STREQUAL test_frames)
      set(parts_count 8)
    elseif(name STREQUAL test_platform_pages)
      set(parts_count 4)
    endif()
    foreach(part RANGE 1 ${parts_count})
      math(EXPR index "${part} - 1")
      add_test(NAME ${name}.${part} COMMAND ${name} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
      # Ends tests that hang. On an idle machine, each part takes less than two minutes.
      set_tests_properties(${name}.${part} PROPERTIES TIMEOUT 1200
        ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts_count};GTEST_SHARD_INDEX=${index}")
    endforeach()
  endforeach()
endfunction()

# tms_headers(LIBRARY...): compiles each header by itself and without the precompiled header, as programs do.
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
