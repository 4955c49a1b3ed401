// The memory that the libraries of the application hand to each other: whoever receives a block
// gives it back through the manager, whichever library allocated it.
#pragma once

#include <cstddef>

namespace Util {

class MemoryManager {
  public:
    // The block is cleared. Null when there is no memory, as with Reallocate.
    void* Allocate(std::size_t size);
    // Keeps the contents up to the smaller of the two sizes; on failure the old block lives on.
    void* Reallocate(void* block, std::size_t size);
    void Free(void* block);
};

MemoryManager& GetMemoryManager();

}  // namespace Util

// Ends the program after an allocation that it can't do without has failed.
[[noreturn]] void MemFailAbort();
