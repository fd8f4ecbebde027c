# Precompiled headers. CMake's own are made once a target and name their build folder, which keeps the compiler cache
# from sharing objects; these are made once a build folder and known to the cache by a checksum of their text.

# The rule for cmake/<name>.h, which runs again whenever a header that it includes has changed.
function(add_precompiled_header name)
    get_directory_property(options COMPILE_OPTIONS)
    get_directory_property(definitions COMPILE_DEFINITIONS)
    list(TRANSFORM definitions PREPEND -D)
    string(TOUPPER "CMAKE_CXX_FLAGS_${CMAKE_BUILD_TYPE}" flagsOfBuildType)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${${flagsOfBuildType}}") # such as a distribution's
    set(compiler ${CMAKE_CXX_COMPILER} -std=gnu++20 ${flags} ${options} ${definitions} -x c++-header)

    set(header ${CMAKE_BINARY_DIR}/headers/${name}.h)
    file(CONFIGURE OUTPUT ${header} CONTENT "#include \"cmake/${name}.h\"\n")
    if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
        set(output ${header}.pch)
        set(use "SHELL:-include-pch \"${output}\"")
        set(extras -Xclang -fno-pch-timestamp -fpch-instantiate-templates)
    else()
        set(output ${header}.gch)
        set(use "SHELL:-include \"${header}\"" -fpch-preprocess -fpch-deps)
    endif()

    add_custom_command(OUTPUT ${output}
        COMMAND ${compiler} ${extras} -I${CMAKE_SOURCE_DIR} -MD -MF ${output}.d ${header} -o ${output}
        COMMAND ${compiler} -I. -E -dD - < ${header} | sha256sum > ${output}.sum
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        DEPFILE ${output}.d
        COMMENT "Precompiling ${name}.h"
        VERBATIM)
    add_custom_target(${name} DEPENDS ${output})
    set_target_properties(${name} PROPERTIES FILE ${output} USE "${use}")
endfunction()

function(use_precompiled_header target name)
    get_target_property(file ${name} FILE)
    get_target_property(use ${name} USE)
    get_target_property(sources ${target} SOURCES)
    target_compile_options(${target} PRIVATE ${use})
    set_source_files_properties(${sources} PROPERTIES OBJECT_DEPENDS ${file})
    add_dependencies(${target} ${name})
endfunction()

foreach(name Precompiled PrecompiledLibrary PrecompiledTests PrecompiledLibraryTests)
    add_precompiled_header(${name})
endforeach()
