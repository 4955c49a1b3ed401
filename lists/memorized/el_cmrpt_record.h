// What is kept of a memorized report, or of a group of them.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/rollbook/list.h"

// MemRptELType adds the group; see el_cmrpt.h.
struct MemRptFields {
    char name[80] = {};
    // The report's definition, which the reports library stores: its bytes and its record number.
    // A group has none.
    std::uint16_t diskSize = 0;
    std::uint16_t reserved = 0;
    std::uint32_t memRptRecNum = 0;
    std::int16_t delCount = 0;
    std::int16_t reservedToo = 0;
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t unused = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::int16_t subLevel = 0;
    std::uint8_t isGroup = 0;
    std::uint8_t isShare = 0;  // others may have the report as a template
};
static_assert(offsetof(MemRptFields, modTimeStamp) == 100 && sizeof(MemRptFields) == 112);

struct MemRptRow {
    // The word with the bit-fields.
    static constexpr std::size_t bits = 120;

    EdListItemHdrTag header;
    char name[80];
    std::uint16_t diskSize;
    std::uint32_t memRptRecNum;
    std::uint32_t isGroup : 1, isShare : 1;
};
static_assert(offsetof(MemRptRow, memRptRecNum) + 4 == MemRptRow::bits && sizeof(MemRptRow) == 128);
