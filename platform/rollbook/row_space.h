// Address space for every row that a list can ever have, so that no row moves. Pages that nobody
// writes to cost nothing; all are empty at first.
#pragma once

#include <cstddef>
#include <map>

class RowSpace {
  public:
    explicit RowSpace(std::size_t size);
    ~RowSpace();
    RowSpace(const RowSpace&) = delete;
    RowSpace& operator=(const RowSpace&) = delete;

    unsigned char* GetStart() const { return m_start; }
    // Before anything is written: gets memory for the first `size` bytes at once, which is faster
    // than page by page.
    void Populate(std::size_t size);
    // Instead of that, for a few rows that lie far apart.
    void Scatter();
    // The next list may have it, if it isn't large. Nothing was written after the first `used`
    // bytes.
    void GiveBack(std::size_t used);

  private:
    struct Mapped {
        void* place = nullptr;
        bool hasLargePages = false;
    };
    static std::multimap<std::size_t, Mapped>& Idle();

    std::size_t m_size;
    Mapped m_mapped;  // of that size; null once it was given back
    unsigned char* m_start;
};
