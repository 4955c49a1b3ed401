/*
 * Builds the lists of fields that describe a stored item in each file version, either in its old
 * form or in that of Record. Both forms share one set of tables, whose rows hold the place in each
 * form and the versions that have the field. OldLayoutOf and LayoutOf begin with their own
 * description of the flags, and Complete adds the name, the descriptions and the remaining fields.
 * The order of the rows becomes the order of the layout, so a row can't be moved without changing
 * how records are described.
 */
#include "lists/items/el_item_old_records.h"

#include <limits>

namespace OldItems {
namespace {

using Field = OVDataDict;
using OvEnumerations::EL_ITEM;

// Add doesn't test for this and would use -1 as an offset, so the versions of a row must keep it
// out of the form that lacks the field.
constexpr int nowhere = -1;

struct StoredField {
    Field::Kind kind;
    int size;
    int inOld, inRecord;  // the places in both forms
    int memberSize;       // in a Record
    // The first version that has the field. Two rows can share a member: delCount is a text up to
    // version 11 and an integer16 from 12 on.
    int since = 0;
    int until = std::numeric_limits<int>::max();  // the first version without it
    int count = 1;                                // of an array
};

// These fill inOld, inRecord and memberSize in that order. The size is taken from the new form but
// serves the old layout too.
#define IN_ITEM(member) offsetof(Record, item.member), sizeof(ItemType::member)
#define IN_BOTH(member) offsetof(OldRecord, member), IN_ITEM(member)
#define ONLY_NEW(member) nowhere, IN_ITEM(member)
// Spells out the default of until for rows that have to go on to give a count.
constexpr int always = StoredField{}.until;

// What the old form has in one word, from its lowest bit on.
constexpr StoredField flags[] = {
    {Field::beginFlags, 0, nowhere, 0, 0},
    {Field::bits, 4, ONLY_NEW(type)},
    {Field::bits, 3, ONLY_NEW(special)},
    {Field::bits, 3, ONLY_NEW(subLevel)},
    {Field::bits, 3, nowhere, offsetof(Record, unusedBits), 2},
    {Field::flag, 1, ONLY_NEW(isGroup)},
    {Field::flag, 1, ONLY_NEW(legacyTaxable)},
    {Field::flag, 1, ONLY_NEW(deleted)},
    {Field::flag, 1, ONLY_NEW(printSubs)},
    {Field::flag, 1, ONLY_NEW(hidden)},
    {Field::flag, 1, ONLY_NEW(isPassedThru)},
    {Field::bits, 13, nowhere, offsetof(Record, unusedBits), 2},
    {Field::endFlags, 0, nowhere, 0, 0},
};

// They follow the flags, the name and the descriptions.
constexpr StoredField fields[] = {
    {Field::amount, 0, IN_BOTH(salesPrice)},
    {Field::amount, 0, IN_BOTH(unitCost)},
    {Field::integer16, 0, IN_BOTH(subCount)},
    {Field::text, 1, IN_BOTH(delCount), 0, 12},
    {Field::integer16, 0, IN_BOTH(delCount), 12},
    {Field::integer16, 0, IN_BOTH(histDiskSize)},
    {Field::element, EL_ITEM, IN_BOTH(parent)},
    {Field::integer32, 0, IN_BOTH(postAccnt)},
    {Field::integer32, 0, IN_BOTH(invAccnt)},
    {Field::integer32, 0, IN_BOTH(cogsAccnt)},
    {Field::integer32, 0, IN_BOTH(prefVendor)},
    {Field::integer32, 0, IN_BOTH(taxAgency)},
    {Field::integer32, 0, IN_BOTH(paymentMethod)},
    {Field::integer32, 0, offsetof(OldRecord, members), offsetof(Record, members), 4, 0, always,
     mostMembers},
    {Field::date, 0, IN_BOTH(latestTargDate)},
    {Field::integer32, 0, IN_BOTH(latestTargNum)},
    {Field::integer32, 0, IN_BOTH(depositType)},
    {Field::integer32, 0, offsetof(OldRecord, reserved), nowhere, 4, 0, 50},
    {Field::amount, 0, IN_BOTH(qtyOnHand)},
    {Field::amount, 0, IN_BOTH(valOnHand)},
    {Field::amount, 0, IN_BOTH(avgCost)},
    {Field::amount, 0, IN_BOTH(reorderPoint)},
    {Field::amount, 0, IN_BOTH(qtyOnOrder)},
    {Field::flag, 1, IN_BOTH(wasImported)},
    {Field::text, 31, offsetof(OldRecord, custFieldData), offsetof(Record, item.custFieldData), 31,
     19, always, 5},
    {Field::amount, 0, offsetof(OldRecord, quantities), offsetof(Record, quantities),
     sizeof(BalType), 19, always, mostMembers},
    {Field::integer32, 0, ONLY_NEW(salesTaxCode), 119},
    {Field::amount, 0, ONLY_NEW(assemblyBuildPoint), 119},
    {Field::text, 32, ONLY_NEW(manPartNum), 119},
    {Field::date, 0, ONLY_NEW(purchaseDate), 119},
    {Field::text, 11, ONLY_NEW(assetNum), 119},
    {Field::created, 0, IN_BOTH(timeStamp), 19},
    {Field::modified, 0, IN_BOTH(modTimeStamp), 19},
    {Field::amount, 0, ONLY_NEW(qtyOnSalesOrder), 177},
};

constexpr StoredField name{Field::text, 32, IN_BOTH(name)};
constexpr StoredField descriptions[] = {{Field::text, 4096, IN_BOTH(longDesc)},
                                        {Field::text, 4096, IN_BOTH(purchaseDesc)}};

// An array becomes one entry for each member: the 5 texts of custFieldData, 31 bytes each, lie 0,
// 31, 62, 93 and 124 bytes after its start.
void Add(Layout& layout, const StoredField& stored, bool isOld) {
    for (int index = 0; index < stored.count; ++index) {
        Field& field = layout.emplace_back();
        // The old form has the bare number of an element.
        const bool isNumber = isOld && stored.kind == Field::element;
        field.kind = isNumber ? Field::integer32 : stored.kind;
        field.size = static_cast<std::int16_t>(stored.size);
        field.offset = (isOld ? stored.inOld : stored.inRecord) + index * stored.memberSize;
        field.memberSize = stored.kind == Field::element ? 0 : stored.memberSize;
    }
}

Layout Complete(Layout layout, int version, bool isOld) {
    Add(layout, name, isOld);
    for (const StoredField& description : descriptions) {
        // Later versions have each description as one text. Up to lastOldForm it is a series of
        // lines, each with its own entry at a fixed distance from the start of the description.
        if (version > lastOldForm) {
            Add(layout, description, isOld);
            continue;
        }
        for (const int start : OldRecord::lineStarts) {
            layout.push_back({Field::text, OldRecord::lineSize, description.inOld + start});
        }
    }
    for (const StoredField& field : fields) {
        if (version >= field.since && version < field.until) Add(layout, field, isOld);
    }
    // An empty field closes the layout, so nothing may be added after it.
    layout.emplace_back();
    return layout;
}

}  // namespace

Layout OldLayoutOf(int version) {
    // The oldest files have only its lower half.
    Field word{version <= 6 ? Field::integer16 : Field::integer32, 0, offsetof(OldRecord, flags)};
    // The size in memory stays that of the whole word, even where only 16 bits are stored.
    word.memberSize = sizeof(OldRecord::flags);
    return Complete({word}, version, true);
}

// One version past the last old form makes Complete describe whole descriptions instead of lines,
// while all places are still those of OldRecord.
Layout ConversionLayout() { return OldLayoutOf(lastOldForm + 1); }

Layout LayoutOf(int version) {
    // Versions 329 to 395 and those from 408 on get an empty layout. Any other has at least its
    // closing entry, so a caller can tell them apart.
    if ((version >= 329 && version <= 395) || version >= 408) return {};
    Layout layout;
    // The widths add up to one word of 32 bits: 4 + 3 + 3 + 3, six single flags and 13 unused. A
    // new flag has to take its bit from the unused ones.
    for (const StoredField& flag : flags) Add(layout, flag, false);
    return Complete(std::move(layout), version, false);
}

}  // namespace OldItems
