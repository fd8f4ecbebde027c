# Compiling resource scripts (*.rc) with the project's own resource compiler.

# Makes the file as target <name>, from the compiler's arguments that follow. The compiler itself reports what it
# has read, so a change in a header, picture or catalogue rebuilds the file as well.
function(add_resource_file name output)
    set(dependencies ${CMAKE_BINARY_DIR}/${name}.d)
    add_custom_command(OUTPUT ${output}
        COMMAND rc -I ${CMAKE_SOURCE_DIR} -d ${dependencies} -o ${output} ${ARGN}
        DEPENDS rc
        DEPFILE ${dependencies}
        COMMENT "Compiling resources ${name}"
        VERBATIM)
    add_custom_target(${name} DEPENDS ${output})
endfunction()

# Each <name>.rc in the folder becomes <name>.res.dll beside the target's own file.
function(add_resources target folder)
    get_target_property(place ${target} RUNTIME_OUTPUT_DIRECTORY)
    file(GLOB scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.rc)
    foreach(script IN LISTS scripts)
        cmake_path(GET script STEM name)
        add_resource_file(${target}-${name} ${place}/${name}.res.dll ${script})
        add_dependencies(${target} ${target}-${name})
    endforeach()
endfunction()

# The texts that are marked in the sources outside the library.
set(SOURCE_TEXTS ${CMAKE_BINARY_DIR}/Sources.pot)
file(GLOB_RECURSE marked CONFIGURE_DEPENDS platform/*.cpp platform/*.h toolkit/*.cpp toolkit/*.h desktop/*.cpp
    sample/*.cpp sample/*.h)
add_custom_command(OUTPUT ${SOURCE_TEXTS}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/list-texts ${SOURCE_TEXTS}
    DEPENDS tools/list-texts ${marked}
    COMMENT "Listing the texts in the sources"
    VERBATIM)
add_custom_target(SourceTexts DEPENDS ${SOURCE_TEXTS})

# The language modules beside the library, one for each row of the list in UILanguageTypes.h: the same scripts, each
# through its language's catalogue. English also leaves the list of all texts, from which the catalogues are brought up
# to date.
function(add_language_modules library)
    get_target_property(place ${library} RUNTIME_OUTPUT_DIRECTORY)
    file(GLOB scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*/*.rc)
    set(list ${CMAKE_SOURCE_DIR}/frame/control/UILanguageTypes.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
    file(STRINGS ${list} rows REGEX "LmRes.*dll")
    add_custom_target(${library}-languages)
    add_dependencies(${library} ${library}-languages)
    foreach(row IN LISTS rows)
        string(REGEX MATCH "\"([A-Za-z_]+)\", u\"LmRes([A-Za-z]+)" matched "${row}")
        set(language ${CMAKE_MATCH_1})
        set(module ${CMAKE_MATCH_2})
        set(option -t ${CMAKE_SOURCE_DIR}/resources/translations/${language}.po)
        if(language STREQUAL en)
            set(option -x ${CMAKE_BINARY_DIR}/${library}.pot)
        endif()
        add_resource_file(${library}-${module} ${place}/LmRes${module}.dll ${option} ${scripts} ${SOURCE_TEXTS})
        add_custom_command(OUTPUT ${place}/LmRes${module}.dll APPEND DEPENDS ${SOURCE_TEXTS})
        add_dependencies(${library}-${module} SourceTexts)
        add_dependencies(${library}-languages ${library}-${module})
    endforeach()
endfunction()
