# Language, warnings, optimisation, sanitizers, linker and compiler cache: the same for every target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Programs, shared objects and language modules lie side by side, where they look for each other.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

include_directories(${CMAKE_SOURCE_DIR})

# Warnings are errors, but not those of compilers newer than the ones that were tried: these may know more of them.
if((CMAKE_CXX_COMPILER_ID STREQUAL Clang AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 22) OR
   (CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 16))
    set(warningsAreErrors -Werror)
endif()

# -fPIC also for programs, so that they can use the precompiled headers of the shared objects.
add_compile_options(-fPIC -fno-strict-aliasing -g1 -Wall -Wextra ${warningsAreErrors}
    -Wno-unused-parameter -Wno-missing-field-initializers -Wno-cast-function-type -Wno-overloaded-virtual)
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    add_compile_options(-Wno-unused-private-field -Wno-delete-non-abstract-non-virtual-dtor)
else()
    # "Unique" symbols would keep the library in memory after it is unloaded.
    add_compile_options(-fno-gnu-unique -Wno-delete-non-virtual-dtor)
    add_compile_options(-Wno-dangling-else) # every GoogleTest assertion under an `if` would need braces
    add_compile_options(-Wno-clobbered)     # it means the insides of a std::vector, see Png.cpp
endif()

if(LUMERIC_SANITIZE)
    # Without "vptr": it would tie every caller of a class to the shared object that holds the class.
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=vptr -fno-sanitize-recover=all)
    add_compile_options(-O0 -fno-omit-frame-pointer ${sanitizers})
    add_compile_definitions(_GLIBCXX_ASSERTIONS)
    add_link_options(${sanitizers})
else()
    # The library reads files from anywhere. A distribution's flags may set a level of their own; its compiler may, too,
    # which -U undoes.
    add_compile_options(-O2 -fstack-protector-strong)
    if(NOT CMAKE_CXX_FLAGS MATCHES _FORTIFY_SOURCE)
        add_compile_options(-U_FORTIFY_SOURCE -D_FORTIFY_SOURCE=3)
    endif()
    # What ships doesn't name the folder it was built in. A debugger that runs in the repository finds the sources.
    add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}=. -ffile-prefix-map=${CMAKE_BINARY_DIR}=.)
    # --no-undefined only here: sanitized shared objects find the sanitizers in the program that loads them.
    add_link_options(-Wl,--no-undefined -Wl,-z,relro,-z,now)
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Build folders share objects; the cache needs exactly these settings for it.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
        CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
