// Address space for every row that a list can ever have, so that no row moves. Pages that nobody
// writes to cost nothing; all are empty at first.
#pragma once

#include <cstddef>

class RowSpace {
  public:
    explicit RowSpace(std::size_t size);
    ~RowSpace();
    RowSpace(const RowSpace&) = delete;
    RowSpace& operator=(const RowSpace&) = delete;

    unsigned char* GetStart() const { return m_start; }
    // Gets memory for the first `size` bytes at once, which is faster than page by page.
    void Populate(std::size_t size);
    // The next list may have it, if it isn't large. Nothing was written after the first `used`
    // bytes.
    void GiveBack(std::size_t used);

  private:
    std::size_t m_size;       // of what was mapped
    unsigned char* m_mapped;  // null once it was given back
    unsigned char* m_start;
};
