// What the tests of pricing have in common.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/units/el_cunit.h"
#include "lists/units/uomunitdata.h"
#include "platform/choicebook/prefs.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// Amounts are kept in thousandths of a cent: Money(100), which is 1.00, makes 100,000 units. The
// product is an int, so amounts must stay below about 21,474.
inline BalType Money(int cents) { return BalType::FromUnits(cents * 1000, 0); }
// The percentage flag is what tells 10% from an amount of 10.00.
inline BalType Percentage(int percent) {
    return BalType::FromUnits(percent * BalType::unitsPerWhole, BalType::percentage);
}

template <class Level>
Level AddPerItem(const char* name) {
    Level level(0, featurePlain);
    level.SetName(name);
    level.SetType(Level::perItem);
    EXPECT_EQ(level.Save(), Result::ok);
    return level;
}

// An item with no more than pricing asks of it.
inline int AddItem(const char* name, ItemTypeType type = ITEM_SERVICE, BalType price = Money(100)) {
    CItem item(0, featurePlain);
    item.SetName(name, {});
    auto& record = *static_cast<CItem::Record*>(item.WritableRecord());
    record.type = type;
    record.salesPrice = price;
    EXPECT_TRUE(item.WriteToDisk()) << CItem::LastFailure();
    return item.GetRecNum();
}

// A set of units, and how a price of 10.00 a gross is kept.
inline int AddPiecesSoldByTheGross() {
    using UOMWizards::UOMUnitData;
    const UOMUnitData piece{true, "piece", "pc", QntyCreate(BalType::positive, 1, 0)};
    UOMUnitData gross{true, "gross", "gr", QntyCreate(BalType::positive, 144, 0)};
    int recNum = 0;
    EXPECT_EQ(CUnit::CreateNewUnitSet(recNum, "Count", UOM_TYPE_COUNT, piece, {&gross},
                                      UOM_CREATE_VISIBLE),
              Result::ok);
    CUnit set(recNum, featurePlain);
    // The set has to exist before its unit can be found as "set:unit", and it is saved again once
    // that unit is chosen for sales.
    const int sold = EdListStringToItem(GetUnitListPtr(), "Count:gross", 0, searchExact);
    EXPECT_EQ(set.SetAreaUnit(UOM_AREA_SALES, sold), Result::ok);
    EXPECT_EQ(set.Save(), Result::ok);
    return recNum;
}
// 10.00 / 144 is 0.069444..., kept as 0.06944 a piece. Times 144 that gives 9.99936, so a test
// with this price shows whether the lost fraction is made good.
inline const BalType tenAGross = BalType::FromUnits(6'944, BalType::quantity);

inline int AddRule(const char* name, const BalType& value,
                   const std::function<void(CPriceRule&)>& fill = {}) {
    CPriceRule rule(0, featurePlain);
    rule.SetName(name);
    rule.SetPRValue(value);
    // fill runs after the name and value are set and before saving, so it can add conditions or
    // replace either of them.
    if (fill) fill(rule);
    EXPECT_EQ(rule.Save(), Result::ok);
    return rule.GetRecNum();
}
