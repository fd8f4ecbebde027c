# Compiling resource scripts (*.rc) with the project's own resource compiler.

# Makes bin/<file> from the scripts, as target <name>. The compiler itself reports what the scripts include,
# so a change in a header or picture rebuilds the file as well.
function(add_resource_file name file)
    set(output ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${file})
    set(dependencies ${CMAKE_BINARY_DIR}/${file}.d)
    add_custom_command(OUTPUT ${output}
        COMMAND rc -I ${CMAKE_SOURCE_DIR} -d ${dependencies} -o ${output} ${ARGN}
        DEPENDS rc ${ARGN}
        DEPFILE ${dependencies}
        COMMENT "Compiling resources ${file}"
        VERBATIM)
    add_custom_target(${name} DEPENDS ${output})
endfunction()

# LmRes<short>.dll: what is the same in all languages, and the texts of one. A file that a language lacks is taken from
# English, so that its users get dialogs and menus all the same.
function(add_language_module short folder)
    file(GLOB common CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/common/*.rc)
    file(GLOB texts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/${folder}/*.rc)
    file(GLOB english CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/english/*.rc)
    foreach(script IN LISTS english)
        cmake_path(GET script FILENAME name)
        if(texts AND NOT EXISTS ${CMAKE_SOURCE_DIR}/resources/${folder}/${name})
            list(APPEND texts ${script})
        endif()
    endforeach()
    is_chosen(chosen resources/${folder})
    if(texts AND chosen)
        add_resource_file(LmRes${short} LmRes${short}.dll ${common} ${texts})
        add_dependencies(languages LmRes${short})
    endif()
endfunction()

# Each <name>.rc in the folder becomes <name>.res.dll beside the program.
function(add_resources program folder)
    file(GLOB scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.rc)
    foreach(script IN LISTS scripts)
        cmake_path(GET script STEM name)
        add_resource_file(${program}-${name}-resources ${name}.res.dll ${script})
        add_dependencies(${program} ${program}-${name}-resources)
    endforeach()
endfunction()

# The program loads the library and its texts while it runs.
function(needs_library program)
    add_dependencies(${program} languages)
    if(TARGET Lumeric)
        add_dependencies(${program} Lumeric)
    endif()
endfunction()
