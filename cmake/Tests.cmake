# Tests: every folder below tests/ with sources is one program. tests/platform/core becomes test-platform-core, and
# its tests are known to ctest as "platform/core/Suite.Name".
#
# Beside its sources such a folder may hold resource scripts (see add_resources) and a folder "library", which
# becomes the shared object <program>-library.dll, for tests that load one.

function(add_all_tests)
    find_chosen_sources(sources tests)
    if(NOT sources)
        return()
    endif()
    find_package(GTest REQUIRED)
    include(GoogleTest)

    precompile(PRECOMPILED_TESTS cmake/PrecompiledTests.h)

    list(TRANSFORM sources REPLACE "/[^/]*$" "" OUTPUT_VARIABLE folders)
    list(REMOVE_DUPLICATES folders)
    list(FILTER folders EXCLUDE REGEX "/library$")
    foreach(folder IN LISTS folders)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_SOURCE_DIR}/tests)
        add_test_folder(${folder})
    endforeach()
endfunction()

function(add_test_folder folder)
    string(REPLACE "/" "-" program test-${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
    add_executable(${program} ${sources})
    target_link_libraries(${program} PRIVATE ground GTest::gtest_main)
    target_compile_options(${program} PRIVATE ${PRECOMPILED_TESTS})
    add_resources(${program} tests/${folder})

    if(folder MATCHES "^platform/rc")
        add_dependencies(${program} rc)
    elseif(NOT folder MATCHES "^(platform|toolkit)/")
        needs_library(${program})
        if(TARGET Lumeric AND NOT folder MATCHES "/host$") # tests in a folder "host" load it as hosts do
            target_link_libraries(${program} PRIVATE -Wl,--as-needed Lumeric)
        endif()
    endif()

    find_sources(sources tests/${folder}/library)
    if(sources)
        add_dll(${program}-library ${sources})
        add_dependencies(${program} ${program}-library)
    endif()

    gtest_discover_tests(${program}
        TEST_PREFIX ${folder}/
        WORKING_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}
        DISCOVERY_MODE PRE_TEST
        DISCOVERY_TIMEOUT 60
        PROPERTIES TIMEOUT 60
            ENVIRONMENT UBSAN_OPTIONS=print_stacktrace=1
            ENVIRONMENT_MODIFICATION OMP_THREAD_LIMIT=set:1) # a list of both would lose its second entry
endfunction()
