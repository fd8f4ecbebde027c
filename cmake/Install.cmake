# What `cmake --install` gives a host programmer:
#
#   lib/lumeric          the ground, the library and its language modules, side by side as they expect
#   lib/cmake/Lumeric    the package for find_package(Lumeric), with the target Lumeric::Host
#   include/lumeric      Lumeric.h, and the other headers that a host needs
include(GNUInstallDirs)

set(libraries ${CMAKE_INSTALL_LIBDIR}/lumeric)
set(headers ${CMAKE_INSTALL_INCLUDEDIR}/lumeric)

# A host links the ground alone, and loads the library at run time.
set_target_properties(ground PROPERTIES EXPORT_NAME Host)
target_compile_features(ground INTERFACE cxx_std_20)
install(TARGETS ground EXPORT Lumeric LIBRARY DESTINATION ${libraries} INCLUDES DESTINATION ${headers})
install(EXPORT Lumeric FILE LumericConfig.cmake NAMESPACE Lumeric:: DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/Lumeric)

set_target_properties(Lumeric PROPERTIES INSTALL_RPATH $ORIGIN)
install(TARGETS Lumeric LIBRARY DESTINATION ${libraries})
install(DIRECTORY ${CMAKE_BINARY_DIR}/bin/ DESTINATION ${libraries}
    FILES_MATCHING PATTERN LmRes*.dll PATTERN Lumeric.res.dll PATTERN inside EXCLUDE PATTERN fixtures EXCLUDE)

install(FILES module/Lumeric.h DESTINATION ${headers})
install(CODE "set(source \"${CMAKE_SOURCE_DIR}\")\nset(headers \"${headers}\")")
install(SCRIPT cmake/InstallHeaders.cmake)
