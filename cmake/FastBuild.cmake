# What makes building fast: a compiler cache that all checkouts share, precompiled standard headers,
# a quick linker, and compiling files in groups. The first and the third are used only where the
# machine has them.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fpch-preprocess>)
endif()

find_program(LLD ld.lld)
if(LLD)
    add_link_options(-fuse-ld=lld)
endif()

# None of our own headers belongs here: a change of it would compile everything anew. Further
# arguments are headers that only this target needs.
function(precompile_standard_headers target)
    target_precompile_headers(${target} PRIVATE
        <algorithm> <array> <charconv> <cstdint> <cstring> <functional> <map> <memory> <optional>
        <set> <span> <string> <string_view> <tuple> <utility> <variant> <vector> ${ARGN})
endfunction()

# Compiles the files of a target in groups, in a third of the time, because each header is read once
# for a whole group. Whoever works on single files builds them alone: -DCMAKE_UNITY_BUILD=OFF.
function(compile_in_groups target)
    if(NOT CMAKE_UNITY_BUILD)
        return()
    endif()
    get_target_property(sources ${target} SOURCES)
    list(FILTER sources INCLUDE REGEX "[.]cpp$")
    list(FILTER sources EXCLUDE REGEX "^${PROJECT_BINARY_DIR}/")
    execute_process(COMMAND awk -v largest=12 -f ${PROJECT_SOURCE_DIR}/cmake/groups.awk ${sources}
                    OUTPUT_VARIABLE groups COMMAND_ERROR_IS_FATAL ANY)
    string(REGEX MATCHALL "[^\n]+" groups "${groups}")
    foreach(line IN LISTS groups)
        string(REGEX MATCH "^([^ ]+) (.*)" line "${line}")
        set_property(SOURCE ${CMAKE_MATCH_2} PROPERTY UNITY_GROUP ${CMAKE_MATCH_1})
    endforeach()
    set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
    # GCC takes a type in one of the files for one in a header.
    target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
    # The names in a file decide its group.
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sources})
endfunction()
