# What other projects get: the target Orvanta::lists, from find_package(Orvanta) after
# `cmake --install`, or from add_subdirectory. Both ways our headers are system headers to them, so
# that their choice of warnings doesn't apply to our code.
include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

set(headers ${CMAKE_INSTALL_INCLUDEDIR}/orvanta)
set(package ${CMAKE_INSTALL_LIBDIR}/cmake/Orvanta)

add_library(Orvanta::lists ALIAS orvanta-lists)
target_compile_features(orvanta-platform INTERFACE cxx_std_20)
if(NOT PROJECT_IS_TOP_LEVEL)
    target_include_directories(orvanta-platform SYSTEM
                               INTERFACE $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}>)
endif()
set_target_properties(orvanta-platform PROPERTIES EXPORT_NAME platform)
set_target_properties(orvanta-lists PROPERTIES EXPORT_NAME lists INSTALL_RPATH "$ORIGIN")

install(TARGETS orvanta-lists orvanta-platform EXPORT Orvanta INCLUDES DESTINATION ${headers})
install(DIRECTORY ${PROJECT_BINARY_DIR}/orvanta-data DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(DIRECTORY frame lists platform DESTINATION ${headers}
        FILES_MATCHING PATTERN "*.h" PATTERN "*.def")
install(FILES examples/till.cpp DESTINATION ${CMAKE_INSTALL_DATADIR}/orvanta)
install(EXPORT Orvanta NAMESPACE Orvanta:: FILE OrvantaTargets.cmake DESTINATION ${package})
write_basic_package_version_file(OrvantaConfigVersion.cmake COMPATIBILITY SameMinorVersion)
install(FILES cmake/OrvantaConfig.cmake ${PROJECT_BINARY_DIR}/OrvantaConfigVersion.cmake
        DESTINATION ${package})
