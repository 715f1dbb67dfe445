# What `cmake --install` puts down: the library, its header, and how pkg-config and CMake find both.

include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

install(TARGETS tarnweld EXPORT tarnweld-targets INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(FILES interface/Tarnweld.h DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})

# The folder may be moved after the installation: both files find the rest from where they lie.
file(RELATIVE_PATH prefix /${CMAKE_INSTALL_LIBDIR}/pkgconfig /)
configure_file(cmake/tarnweld.pc.in ${PROJECT_BINARY_DIR}/tarnweld.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/tarnweld.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)

set(package ${CMAKE_INSTALL_LIBDIR}/cmake/tarnweld)
install(EXPORT tarnweld-targets FILE tarnweld-config.cmake NAMESPACE tarnweld:: DESTINATION ${package})
write_basic_package_version_file(tarnweld-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/tarnweld-config-version.cmake DESTINATION ${package})
