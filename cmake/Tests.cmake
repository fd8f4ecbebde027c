# Tests: every folder below tests/ with sources is one program. tests/platform/core becomes test-platform-core, and
# its tests are known to ctest as "platform/core/Suite.Name". Tests of the library in a folder "host" load it as hosts
# do; the others can call its classes.
#
# Beside its sources such a folder may hold resource scripts (see add_resources) and a folder "library", which
# becomes the shared object <program>-library.dll, for tests that load one.

function(add_all_tests)
    find_package(GTest REQUIRED)
    include(GoogleTest)
    if(LUMERIC_SANITIZE)
        add_library(SanitizerOptions OBJECT cmake/SanitizerOptions.cpp)
    endif()
    add_library(FreshMachine OBJECT tests/FreshMachine.cpp)
    target_link_libraries(FreshMachine PRIVATE GTest::gtest)
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/tests ${CMAKE_BINARY_DIR}/bin/fixtures SYMBOLIC) # see tests/Fixture.h
    link_installed(tessdata /usr/share/tesseract-ocr/*/tessdata/eng.traineddata /usr/share/tessdata/eng.traineddata)
    link_installed(hunspell /usr/share/hunspell/en_US.aff /usr/share/hunspell/en_US.dic)

    find_sources(sources tests)
    list(TRANSFORM sources REPLACE "/[^/]*$" "" OUTPUT_VARIABLE folders)
    list(REMOVE_DUPLICATES folders)
    list(FILTER folders EXCLUDE REGEX "/(library|tests)$")
    if(NOT DESKTOP_FOUND)
        list(FILTER folders EXCLUDE REGEX "/tests/(desktop|sample)$")
    endif()
    if(NOT SCANNER_FOUND)
        list(FILTER folders EXCLUDE REGEX "/tests/toolkit/host/sane$")
    endif()
    foreach(folder IN LISTS folders)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_SOURCE_DIR}/tests)
        add_test_folder(${folder})
    endforeach()
endfunction()

# What tests may see of the machine's languages, see tests/FreshMachine.cpp.
function(link_installed folder)
    file(GLOB files ${ARGN})
    file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/bin/installed/${folder})
    foreach(file IN LISTS files)
        cmake_path(GET file FILENAME name)
        file(CREATE_LINK ${file} ${CMAKE_BINARY_DIR}/bin/installed/${folder}/${name} SYMBOLIC)
    endforeach()
endfunction()

function(add_test_folder folder)
    string(REPLACE "/" "-" program test-${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
    add_executable(${program} ${sources})
    target_link_libraries(${program} PRIVATE ground PkgConfig::DRAWING GTest::gtest_main FreshMachine
                          $<TARGET_NAME_IF_EXISTS:SanitizerOptions>)

    if(folder MATCHES "^(platform|toolkit)/")
        use_precompiled_header(${program} PrecompiledTests)
    elseif(folder STREQUAL resources)
        use_precompiled_header(${program} PrecompiledTests)
        add_dependencies(${program} Lumeric-languages)
    elseif(folder STREQUAL desktop)
        target_link_libraries(${program} PRIVATE desktop PkgConfig::DESKTOP)
    elseif(folder STREQUAL sample)
        target_link_libraries(${program} PRIVATE SampleObjects)
        loads_library(${program})
    elseif(folder MATCHES "/host$")
        use_precompiled_header(${program} PrecompiledTests)
        loads_library(${program})
        target_link_options(${program} PRIVATE -rdynamic)
    else()
        use_precompiled_header(${program} PrecompiledLibraryTests)
        links_library(${program})
    endif()
    if(folder STREQUAL platform/rc)
        add_dependencies(${program} rc)
    elseif(folder STREQUAL toolkit/host/sane) # with a SANE of its own, see FakeSane.h
        find_sources(sources toolkit/host/sane)
        list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
        target_sources(${program} PRIVATE ${sources})
        target_include_directories(${program} PRIVATE ${SCANNER_INCLUDE_DIRS})
    endif()
    add_resources(${program} tests/${folder})

    find_sources(sources tests/${folder}/library)
    if(sources)
        add_dll(${program}-library ${sources})
        use_precompiled_header(${program}-library Precompiled)
        add_dependencies(${program} ${program}-library)
    endif()

    set(seconds 180)
    if(folder STREQUAL random)
        set(seconds 900) # these notice a hang themselves, by processor time
    endif()
    get_target_property(place ${program} RUNTIME_OUTPUT_DIRECTORY)
    gtest_discover_tests(${program}
        TEST_PREFIX ${folder}/
        WORKING_DIRECTORY ${place}
        DISCOVERY_MODE PRE_TEST
        DISCOVERY_TIMEOUT 60
        PROPERTIES TIMEOUT ${seconds} ENVIRONMENT OMP_THREAD_LIMIT=1)
endfunction()
