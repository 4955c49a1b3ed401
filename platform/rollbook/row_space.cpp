#include "platform/rollbook/row_space.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstring>
#include <new>
#include <utility>

namespace {

constexpr std::size_t largePage = 2 * 1024 * 1024;
// The most bytes of rows that aren't worth a large page. In a virtual machine a few small ones take
// as long to get.
constexpr std::size_t shortList = 32 * 1024;
constexpr std::size_t mostKept = 512 * 1024;

void* Map(std::size_t size, void* place = nullptr) {
    void* mapped =
        mmap(place, size, PROT_READ | PROT_WRITE,
             MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | (place ? MAP_FIXED : 0), -1, 0);
    if (mapped == MAP_FAILED) throw std::bad_alloc();
    return mapped;
}

}  // namespace

// What the lists of a closed company have left, by its size. To get new memory for those of the
// next one would take a tenth of the time in which that is opened.
std::multimap<std::size_t, RowSpace::Mapped>& RowSpace::Idle() {
    static auto& idle = *new std::multimap<std::size_t, Mapped>;  // outlives the last list
    return idle;
}

RowSpace::RowSpace(std::size_t size) : m_size(size + largePage) {
    if (const auto kept = Idle().extract(m_size)) {
        m_mapped = kept.mapped();
    } else {
        m_mapped.place = Map(m_size);
    }
    const auto place = reinterpret_cast<std::uintptr_t>(m_mapped.place);
    m_start = static_cast<unsigned char*>(m_mapped.place) + largePage - place % largePage;
}

RowSpace::~RowSpace() {
    if (m_mapped.place) munmap(m_mapped.place, m_size);
}

void RowSpace::GiveBack(std::size_t used) {
    if (used > mostKept) return;
    std::memset(m_start, 0, used);
    Idle().emplace(m_size, std::exchange(m_mapped, {}));
}

void RowSpace::Populate(std::size_t size) {
    if (size > shortList && !m_mapped.hasLargePages) {
        // There is no room for them where small ones are left from before.
        Map(m_size, m_mapped.place);
        madvise(m_start, m_size - largePage, MADV_HUGEPAGE);
        m_mapped.hasLargePages = true;
    }
    madvise(m_start, size, MADV_POPULATE_WRITE);
}

void RowSpace::Scatter() {
    madvise(m_start, m_size - largePage, MADV_NOHUGEPAGE);
    m_mapped.hasLargePages = false;
}
