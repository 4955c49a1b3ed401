#include "platform/rollbook/row_space.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstring>
#include <map>
#include <new>

namespace {

constexpr std::size_t largePage = 2 * 1024 * 1024;
// The most bytes of rows that aren't worth a large page. In a virtual machine a few small ones take
// as long to get.
constexpr std::size_t shortList = 32 * 1024;
constexpr std::size_t mostKept = 512 * 1024;

// What the lists of a closed company have left, by its size. To get new memory for those of the
// next one would take a tenth of the time in which that is opened.
auto& Idle() {
    static auto& idle = *new std::multimap<std::size_t, void*>;  // outlives the last list
    return idle;
}

void* Map(std::size_t size) {
    if (const auto kept = Idle().extract(size)) return kept.mapped();
    void* mapped = mmap(nullptr, size, PROT_READ | PROT_WRITE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (mapped == MAP_FAILED) throw std::bad_alloc();
    return mapped;
}

}  // namespace

RowSpace::RowSpace(std::size_t size)
    : m_size(size + largePage),
      m_mapped(static_cast<unsigned char*>(Map(m_size))),
      m_start(m_mapped + largePage - reinterpret_cast<std::uintptr_t>(m_mapped) % largePage) {}

RowSpace::~RowSpace() {
    if (m_mapped) munmap(m_mapped, m_size);
}

void RowSpace::GiveBack(std::size_t used) {
    if (used > mostKept) return;
    std::memset(m_start, 0, used);
    Idle().emplace(m_size, m_mapped);
    m_mapped = nullptr;
}

void RowSpace::Populate(std::size_t size) {
    if (size > shortList) madvise(m_start, m_size - largePage, MADV_HUGEPAGE);
    madvise(m_start, size, MADV_POPULATE_WRITE);
}
