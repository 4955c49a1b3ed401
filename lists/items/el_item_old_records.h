// Items as older company files hold them. Up to version 52 the record had another form than today;
// since then it has been today's, with fewer fields. One table tells the fields of both and the
// file versions that have them.
#pragma once

#include <vector>

#include "lists/items/el_citem.h"

namespace OldItems {

inline constexpr int lastOldForm = 52;
inline constexpr int mostMembers = 20;

struct OldRecord {
    enum Flag : std::uint32_t {
        type = 0xF,
        taxKind = 0x1C00,
        defaultTax = 0x800,  // one of the kinds
        group = 0x2000,
        taxable = 0x4000,
        deleted = 0x8000,
        hidden = 0x20000,
    };
    // A description was three lines, which began at these places.
    static constexpr int lineSize = 66, lineStarts[] = {0, 68, 136};

    char name[32];
    char longDesc[4096];
    BalType salesPrice, unitCost;
    std::int16_t subCount, delCount;
    std::uint16_t histDiskSize;
    char purchaseDesc[4096];
    std::int32_t parent, postAccnt, invAccnt, cogsAccnt, prefVendor, taxAgency, paymentMethod;
    std::int32_t members[mostMembers];
    DateType32 latestTargDate;
    std::uint32_t latestTargNum;
    std::int32_t depositType, reserved;
    BalType qtyOnHand, valOnHand, avgCost, reorderPoint, qtyOnOrder;
    std::uint8_t wasImported;
    char custFieldData[5][31];
    char unused[295];
    BalType quantities[mostMembers];
    std::uint32_t flags, unusedFlags;
    std::int32_t timeStamp, modTimeStamp;
};
static_assert(sizeof(OldRecord) == 9064 && offsetof(OldRecord, purchaseDesc) == 4152 &&
              offsetof(OldRecord, quantities) == 8868 && offsetof(OldRecord, flags) == 9048 &&
              offsetof(OldRecord, timeStamp) == 9056);

// Today's record with what only older files have in it.
struct Record {
    ItemType item;
    std::int32_t members[mostMembers] = {};
    BalType quantities[mostMembers];
    std::int16_t unusedBits = 0;
};

// Each ends with an entry of kind 0.
using Layout = std::vector<OVDataDict>;
// Of an OldRecord in a file of that version.
Layout OldLayoutOf(int version);
// Packs an OldRecord, with its descriptions as one text each, as version 53 did a Record.
Layout ConversionLayout();
// Of a Record; empty for the versions that packed it by the list's own layout.
Layout LayoutOf(int version);

}  // namespace OldItems
