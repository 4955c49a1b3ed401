// A bit for each record number of a list. Bit maps are freed through the memory manager.
#pragma once

#include <cstddef>

#include "platform/basekit/memory_manager.h"

struct OVBitMapTag {
    std::size_t bits;
    unsigned char bytes[1];
};

// Null when there is no memory.
inline OVBitMapTag* InitBitMap(std::size_t bits) {
    void* block = Util::GetMemoryManager().Allocate(sizeof(OVBitMapTag) + bits / 8);
    auto* map = static_cast<OVBitMapTag*>(block);
    if (map) map->bits = bits;
    return map;
}
// Bits beyond the map are ignored, and clear.
inline void SetBitN(OVBitMapTag* map, std::size_t bit) {
    if (bit < map->bits) map->bytes[bit / 8] |= 1 << (bit % 8);
}
inline bool GetBitN(const OVBitMapTag* map, std::size_t bit) {
    return bit < map->bits && (map->bytes[bit / 8] >> (bit % 8) & 1);
}
