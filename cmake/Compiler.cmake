# Language, warnings, optimisation, sanitizers, linker and compiler cache: the same for every target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Programs, shared objects and language modules lie side by side, where they look for each other.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

include_directories(${CMAKE_SOURCE_DIR})

# -fPIC also for programs, so that they can use the precompiled headers of the shared objects.
add_compile_options(-fPIC -fno-strict-aliasing -g1 -Wall -Wextra -Werror
    -Wno-unused-parameter -Wno-missing-field-initializers -Wno-cast-function-type -Wno-unused-private-field
    -Wno-overloaded-virtual -Wno-inconsistent-missing-override -Wno-ambiguous-reversed-operator
    -Wno-delete-non-abstract-non-virtual-dtor)

if(LUMERIC_SANITIZE)
    # Without "vptr": it would tie every caller of a class to the shared object that holds the class.
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=vptr -fno-sanitize-recover=all)
    add_compile_options(-O0 -fno-omit-frame-pointer ${sanitizers})
    add_compile_definitions(_GLIBCXX_ASSERTIONS)
    add_link_options(${sanitizers})
else()
    add_compile_options(-O2)
endif()

# Whatever is called must be there. Sanitized shared objects find the sanitizers only in the program, so what else they
# miss shows when they are loaded, at once. A build of some folders may lack what the others define.
if(LUMERIC_FOLDERS)
    add_link_options(-Wl,--allow-shlib-undefined -Wl,-z,lazy)
elseif(LUMERIC_SANITIZE)
    add_link_options(-Wl,-z,now)
else()
    add_link_options(-Wl,--no-undefined)
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Build folders share objects; the cache needs exactly these settings for it.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()

# Compiles a header once for all build folders with the same options: an object compiled with the same file is the same
# everywhere. Answers the option that uses it.
function(precompile result header)
    get_directory_property(options COMPILE_OPTIONS)
    get_directory_property(definitions COMPILE_DEFINITIONS)
    list(TRANSFORM definitions PREPEND -D)
    set(flags -std=gnu++20 -I${CMAKE_SOURCE_DIR} ${options} ${definitions})
    file(READ ${CMAKE_SOURCE_DIR}/${header} text)
    string(MD5 name "${CMAKE_CXX_COMPILER_VERSION} ${flags} ${text}")
    set(output ${CMAKE_SOURCE_DIR}/build/headers/${name}.pch)
    if(NOT EXISTS ${output})
        file(MAKE_DIRECTORY ${CMAKE_SOURCE_DIR}/build/headers)
        execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -Xclang -fno-pch-timestamp -x c++-header
            ${CMAKE_SOURCE_DIR}/${header} -o ${output}.${name} COMMAND_ERROR_IS_FATAL ANY)
        file(RENAME ${output}.${name} ${output})
    endif()
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${header})
    set(${result} "SHELL:-include-pch ${output}" PARENT_SCOPE)
endfunction()
precompile(PRECOMPILED cmake/Precompiled.h)
