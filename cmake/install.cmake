include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

# With CMake: find_package(ppl) and the target ppl::ppl.
install(TARGETS ppl EXPORT ppl INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(FILES include/ppl.h TYPE INCLUDE)
install(EXPORT ppl NAMESPACE ppl:: FILE ppl-config.cmake DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/ppl)
write_basic_package_version_file(ppl-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/ppl-config-version.cmake DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/ppl)

# With pkg-config: the module ppl. Its paths start from its own place, so that the installed folder can be moved.
file(RELATIVE_PATH prefix_from_pc ${CMAKE_INSTALL_FULL_LIBDIR}/pkgconfig ${CMAKE_INSTALL_PREFIX})
configure_file(cmake/ppl.pc.in ppl.pc @ONLY)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/ppl.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
