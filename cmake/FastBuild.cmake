# What makes building fast: a compiler cache that all checkouts share, precompiled standard headers
# and a quick linker. Each is used only where the machine has it.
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
