# What `cmake --install` puts down: the library, its header, and how pkg-config and CMake find both. A library that exports
# its classes brings their headers in a folder of their own, from which they include each other as they do here.

include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

if(TARNWELD_EXPORT_CLASSES)
    set(classes ${CMAKE_INSTALL_INCLUDEDIR}/tarnweld)
    set(classes_flag " -I\${includedir}/tarnweld")
    target_compile_features(tarnweld INTERFACE cxx_std_20)
    install(DIRECTORY fbxsdk components cache DESTINATION ${classes} FILES_MATCHING PATTERN *.h PATTERN *.inc)
endif()
install(TARGETS tarnweld EXPORT tarnweld-targets INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR} ${classes})
install(FILES interface/Tarnweld.h DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})

# The folder may be moved after the installation: both files find the rest from where they lie.
file(RELATIVE_PATH prefix /${CMAKE_INSTALL_LIBDIR}/pkgconfig /)
configure_file(cmake/tarnweld.pc.in ${PROJECT_BINARY_DIR}/tarnweld.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/tarnweld.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)

set(package ${CMAKE_INSTALL_LIBDIR}/cmake/tarnweld)
install(EXPORT tarnweld-targets FILE tarnweld-config.cmake NAMESPACE tarnweld:: DESTINATION ${package})
write_basic_package_version_file(tarnweld-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/tarnweld-config-version.cmake DESTINATION ${package})
