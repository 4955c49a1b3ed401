# Turns the *.toml files below a folder into one source file that holds their texts, so that a
# library carries its forms, string lists and menus with it. The table it defines is
# `embeddedFiles_<folder>` (see platform/basekit/resources.h).
function(embed_resources out folder)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.toml)
    list(SORT files)
    set(generated ${PROJECT_BINARY_DIR}/resources_${folder}.cpp)
    add_custom_command(
        OUTPUT ${generated}
        COMMAND ${CMAKE_COMMAND} -DOUT=${generated} -DNAME=${folder} "-DFILES=${files}"
                -DROOT=${PROJECT_SOURCE_DIR} -P ${PROJECT_SOURCE_DIR}/cmake/WriteResources.cmake
        DEPENDS ${files} ${PROJECT_SOURCE_DIR}/cmake/WriteResources.cmake
        VERBATIM)
    set(${out} ${generated} PARENT_SCOPE)
endfunction()
