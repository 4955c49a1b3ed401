/*
 * Hands out memory of the C library through one manager that has no state of its own.
 */
#include "platform/basekit/memory_manager.h"

#include <cstdlib>

#include "platform/basekit/ops.h"

namespace Util {

void* MemoryManager::Allocate(std::size_t size) { return std::calloc(1, size); }
// Bytes gained by growing a block aren't cleared, unlike those from Allocate.
void* MemoryManager::Reallocate(void* block, std::size_t size) { return std::realloc(block, size); }
void MemoryManager::Free(void* block) { std::free(block); }

MemoryManager& GetMemoryManager() {
    static MemoryManager manager;
    return manager;
}

}  // namespace Util

void MemFailAbort() {
    Util::Ops::Log(Util::Ops::cannotContinue, "Out of memory.");
    std::abort();
}
