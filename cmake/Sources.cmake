# Finding the sources of a target by folder, and the kinds of target that are made more than once.

# All C++ sources in and below the given folders. New files are noticed by the next build.
function(find_sources result)
    list(TRANSFORM ARGN PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE patterns)
    list(TRANSFORM patterns APPEND /*.cpp)
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${patterns})
    set(${result} ${found} PARENT_SCOPE)
endfunction()

# A shared object that programs link: lib<lumeric-target>.so.<major version>.
function(name_library target)
    set_target_properties(${target} PROPERTIES OUTPUT_NAME lumeric-${target} DEFINE_SYMBOL ""
        VERSION ${PROJECT_VERSION} SOVERSION ${PROJECT_VERSION_MAJOR})
endfunction()

# A shared object on top of the ground, with exactly the name <name>.dll.
function(add_dll name)
    add_library(${name} SHARED ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .dll DEFINE_SYMBOL "")
    target_link_libraries(${name} PRIVATE ground)
endfunction()

# The program loads the library that ships, as any host does.
function(loads_library program)
    add_dependencies(${program} Lumeric)
endfunction()

# The program calls the library's own classes: it lies beside the copy that exports them.
function(links_library program)
    target_link_libraries(${program} PRIVATE LumericInside)
    set_target_properties(${program} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${INSIDE_FOLDER})
endfunction()
