// How a program that works with company files keeps its memory.
#pragma once

#include <malloc.h>

// SQLite gets and frees some memory for each query. Where that lies at the end of the heap, it
// would go back to the system and be asked for anew each time, which can take longer than the
// query.
inline void KeepFreedMemory() {
    constexpr int mostKept = 64 * 1024 * 1024;
    mallopt(M_TRIM_THRESHOLD, mostKept);
    // Setting one limit fixes the other at its smallest, so that larger blocks would come from the
    // system each time.
    mallopt(M_MMAP_THRESHOLD, mostKept / 2);
}
