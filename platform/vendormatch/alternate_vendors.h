// The vendors from whom an item can be had, and on what terms. The application keeps them; they
// follow here when a vendor or an item is merged or gone.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "platform/basekit/status.h"

namespace DMNamelistItemRelation {

// An item has one for each vendor and unit.
struct DBNamelistItemRelation {
    std::int32_t vendor = 0;
    char reserved[6] = {};
    char description[4096] = {};
    char partNumber[32] = {};  // the vendor's
    char price[22] = {};       // a decimal number
    char leadTime[44] = {};
    std::int16_t unit = 0;  // that the price is for
    char notes[4096] = {};
    std::uint16_t isAlternate = 0;
    char importDate[20] = {};  // YYYYMMDD
};
static_assert(sizeof(DBNamelistItemRelation) == 8324 &&
              offsetof(DBNamelistItemRelation, partNumber) == 4106 &&
              offsetof(DBNamelistItemRelation, unit) == 4204 &&
              offsetof(DBNamelistItemRelation, importDate) == 8304);

struct IDBNamelistItemRelation {
    // In place of the one with the same vendor and unit.
    static Util::Status Save(int item, const DBNamelistItemRelation& relation);
    // In the order in which they were first saved; none after a failure.
    static Util::Status BatchLoadVendorListAgainstItem(
        int item, std::vector<DBNamelistItemRelation>& relations);
    // The items of a vendor, each with its relation.
    static Util::Status LoadItemsOfVendor(
        int vendor, std::vector<std::pair<int, DBNamelistItemRelation>>& items);
};

}  // namespace DMNamelistItemRelation

// Those beside the item's preferred vendor. The canned query "FindAltVendorsByItem" has their
// record numbers for the item "ParamItemId".
namespace AlternateVendors {

Util::Status Add(int item, int vendor);
// The record numbers of the items that have the vendor.
Util::Status IfAlternateVendor(int vendor, std::vector<int>& items);
// Whether a vendor's price is for the unit; true as well when the file can't be read.
bool AnyPriceFor(int unit);

}  // namespace AlternateVendors
