# What `cmake --install` gives a host programmer:
#
#   lib/lumeric          the ground, the library, its language modules and the spellings that reading knows, side by
#                        side as they expect; the desktop; scanners; speech, which is a component and may be left out
#   lib/cmake/Lumeric    the package for find_package(Lumeric), with the targets Lumeric::Host and Lumeric::Desktop
#   include/lumeric      Lumeric.h, and the other headers that a host needs
include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

set(libraries ${CMAKE_INSTALL_LIBDIR}/lumeric)
set(headers ${CMAKE_INSTALL_INCLUDEDIR}/lumeric)
set(package ${CMAKE_INSTALL_LIBDIR}/cmake/Lumeric)

# A host links the ground, and the desktop if it wants to be seen; it loads the library at run time.
set_target_properties(ground PROPERTIES EXPORT_NAME Host)
target_compile_features(ground INTERFACE cxx_std_20)
set(linked ground)
if(TARGET desktop)
    set_target_properties(desktop PROPERTIES EXPORT_NAME Desktop INSTALL_RPATH $ORIGIN)
    list(APPEND linked desktop)
endif()
install(TARGETS ${linked} EXPORT Lumeric LIBRARY DESTINATION ${libraries} INCLUDES DESTINATION ${headers})
install(EXPORT Lumeric FILE LumericConfig.cmake NAMESPACE Lumeric:: DESTINATION ${package})
write_basic_package_version_file(LumericConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/LumericConfigVersion.cmake DESTINATION ${package})

if(TARGET scanner)
    install(TARGETS scanner RUNTIME DESTINATION ${libraries})
endif()
if(TARGET speech)
    install(TARGETS speech LIBRARY DESTINATION ${libraries} COMPONENT speech)
endif()

set_target_properties(Lumeric PROPERTIES INSTALL_RPATH $ORIGIN)
install(TARGETS Lumeric LIBRARY DESTINATION ${libraries})
install(DIRECTORY ${CMAKE_BINARY_DIR}/bin/ DESTINATION ${libraries}
    FILES_MATCHING PATTERN LmRes*.dll PATTERN Lumeric.res.dll PATTERN *.words
    PATTERN inside EXCLUDE PATTERN fixtures EXCLUDE PATTERN installed EXCLUDE)

install(FILES module/Lumeric.h DESTINATION ${headers})
install(CODE "set(source \"${CMAKE_SOURCE_DIR}\")\nset(headers \"${headers}\")")
install(SCRIPT cmake/InstallHeaders.cmake)
