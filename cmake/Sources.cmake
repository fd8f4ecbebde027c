# Finding the sources of a target by folder, and the kind of target that is made more than once.

# All C++ sources in and below the given folders. New files are noticed by the next build.
function(find_sources result)
    list(TRANSFORM ARGN PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE patterns)
    list(TRANSFORM patterns APPEND /*.cpp)
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${patterns})
    set(${result} ${found} PARENT_SCOPE)
endfunction()

# Is this folder (relative to the repository) part of the build, by LUMERIC_FOLDERS?
function(is_chosen result folder)
    set(chosen TRUE)
    if(LUMERIC_FOLDERS)
        string(REPLACE "/" ";" names ${folder})
        set(chosen FALSE)
        foreach(name IN LISTS names)
            if(name IN_LIST LUMERIC_FOLDERS)
                set(chosen TRUE)
            endif()
        endforeach()
    endif()
    set(${result} ${chosen} PARENT_SCOPE)
endfunction()

# As find_sources, without the folders that LUMERIC_FOLDERS leaves out.
function(find_chosen_sources result)
    find_sources(found ${ARGN})
    set(kept)
    foreach(source IN LISTS found)
        cmake_path(GET source PARENT_PATH folder)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
        is_chosen(chosen ${folder})
        if(chosen)
            list(APPEND kept ${source})
        endif()
    endforeach()
    set(${result} ${kept} PARENT_SCOPE)
endfunction()

# A shared object on top of the ground, with exactly the name <name>.dll.
function(add_dll name)
    add_library(${name} SHARED ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .dll DEFINE_SYMBOL "")
    target_link_libraries(${name} PRIVATE ground)
    target_compile_options(${name} PRIVATE ${PRECOMPILED})
endfunction()
