/*
 * Checks how units of measure are converted, grouped into sets, edited, locked, shown, purged and
 * repaired. The tests start from the fixture's "Count" set (each 1, box 6, dozen 12) and from one
 * item counted in it, and add further sets where they need them. Changes go through CUnit setters
 * and a save, and the outcome is mostly read back by record number, so that unsaved state in an
 * edited object cannot pass for stored data. Failures are provoked with a database trigger,
 * another user's locks or unsuitable input, and the stored units are then compared with what they
 * were before.
 */
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/verify.h"
#include "platform/rollbook/window_texts.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "tests/units/units.h"

TEST_F(UnitSetTest, ConvertsInDecimalAndRoundsOnce) {
    // A base quantity is divided by the ratio: -8 / 12 is -0.666666..., kept as -0.66667. The
    // other direction multiplies, so 0.1 dozen is exactly 1.2.
    EXPECT_EQ(ConvertQtyFromBaseUnitToRelatedUnit(Qty("-8"), Unit(dozen)), Qty("-0.66667"));
    EXPECT_EQ(ConvertQtyFromRelatedUnitToBaseUnit(Qty("0.1"), Unit(dozen)), Qty("1.2"));
    // Record 0 leaves the quantity unscaled, and a blank quantity stays blank instead of turning
    // into zero.
    EXPECT_EQ(ConvertQtyFromRelatedUnitToBaseUnit(Qty("3"), Unit(0)), Qty("3"));
    EXPECT_TRUE(ConvertQtyFromBaseUnitToRelatedUnit(refBalEmptyQty, Unit(dozen)).IsBlank());
    // The factor is the second unit's ratio over the first's, 12 / 6, so 1 becomes 2. Swapping the
    // two units would give 0.5.
    EXPECT_EQ(ScaleQtyBetweenRelatedUnits(Qty("1"), Unit(box), Unit(dozen)), Qty("2"));
    EXPECT_EQ(ConvertRateFromBaseUnitToRelatedUnit(Qty("0.10001"), Unit(box)), Qty("0.60006"));
    // 0.83333 * 12 is 9.99996, which must come out as 10, while the 0.60006 above has to keep its
    // five decimals. Plain rounding to cents would turn that one into 0.6.
    EXPECT_EQ(ConvertRateFromBaseUnitToRelatedUnit(Qty("0.83333"), Unit(dozen)), Qty("10"))
        << "a price in cents stays one";
    AddSet("Cartons", {Data("carton", "ct"), Data("can", "cn", "0.08333")});
    // A ratio may be below 1: 0.83413 / 0.08333 is about 10.00996 and is brought to 10.01.
    EXPECT_EQ(ConvertRateFromRelatedUnitToBaseUnit(Qty("0.83413"), Unit(Find("Cartons:can"))),
              Qty("10.01"));
    // A percentage does not depend on the unit, so it is not multiplied by 6.
    EXPECT_EQ(ConvertRateFromBaseUnitToRelatedUnit(BalType_HUNDRED_PCT, Unit(box)),
              BalType_HUNDRED_PCT);
    CSalesTransaction sale(TVIEW_INVOICE, new TXNConfirm);
    CSalesItemTarget& line = sale.AddItemLine(CItem(item, featurePlain));
    line.SetPrice(Qty("0.83333"));
    line.SetQuantity(Qty("-12000"));
    EXPECT_EQ(line.GetForeignAmount(), Qty("-9999.96"));
    // The quantity stays in base units when the unit changes: -12000 is -1000 dozen, at a price
    // per dozen of 10 and not 9.99996. The amount therefore moves from -9999.96 to -10000.
    line.SetUnit(Unit(dozen));
    EXPECT_EQ(line.GetForeignAmount(), Qty("-10000"));
    line.SetPrice(Qty("1000"));
    // One piece is 0.08333 dozen when rounded, and 0.08333 * 12000 would give -999.96. Expecting
    // -1000 rules out an amount computed from the rounded quantity.
    line.SetQuantity(Qty("-1"));
    EXPECT_EQ(line.GetForeignAmount(), Qty("-1000")) << "one of a dozen at 12,000.00";
    EXPECT_EQ(GetQtyError(Qty("99999999999"), Unit(dozen)), quantityNotAllowed);
    // The related units come first, 18 / 6 and 18 / 12, and the base unit last.
    EXPECT_STREQ(Unit(set).GetToolTipText(Qty("18")).c_str(), "3\tbx\r\n1.5\tdz\r\n18\tea");
}

TEST_F(UnitSetTest, ALineWithoutAQuantitySellsOneOfItsUnit) {
    using namespace OvEnumerations;
    const CAccnt account(SPECIAL_OPENING_BALANCES, specialCreate, true, featurePlain);
    CSalesTransaction sale(TVIEW_SALESRECEIPT, new TXNConfirm);
    CSalesItemTarget& line = sale.AddItemLine(CItem(item, featurePlain));
    line.SetUnit(Unit(dozen));
    line.SetPrice(Qty("2"));
    // With no quantity set the line counts as one dozen. The price of 2 is per base unit, so the
    // amount is -(2 * 12).
    EXPECT_EQ(line.GetForeignAmount(), Qty("-24"));
    // The fixture's item is created without accounts, so the line is given one here before the
    // save.
    line.SetAccnt(account);
    sale.GetHeader().SetAccnt(account);
    sale.SetDate(GetSystemDate());
    sale.Recalculate();
    ASSERT_OK(sale.Save());
    ItemHistEntryType total;
    ASSERT_OK(ItemHistRead(line.GetItem(), GetSystemDate(), total));
    // Stock is kept in base units, so the one dozen sold appears as -12 and not as -1.
    EXPECT_EQ(total.onHand, Qty("-12"));
}

TEST_F(UnitSetTest, ASetIsMadeWholeOrNotAtAll) {
    const std::string before = Names(GetUnitListPtr());
    // Starts at -1 so that the 0 checked below shows that a refused creation resets the number.
    int made = -1;
    const auto create = [&](UnitData second) {
        return Create(made, "Length", {Data("inch", "in"), Data("foot", "ft", "12"), second});
    };
    // Names within a set clash regardless of case, here "Foot" against "foot".
    EXPECT_EQ(create(Data("Foot", "f", "12")), ListResult::nameExists);
    EXPECT_EQ(create(Data("mile", "mi", "63360")), UnitResult::ratioOutOfRange);
    // The trigger blocks just the insert of "yard". Whatever was inserted before it has to be
    // rolled back, which the comparison of names below checks.
    BreakUnit("yard");
    EXPECT_EQ(create(Data("yard", "yd", "36")), UnitResult::listIsBusy);
    {
        FailingCommits diskFull;
        // Another name is used because the trigger on "yard" is still in place and would fail the
        // creation before the commit.
        EXPECT_EQ(create(Data("rod", "rd", "198")), UnitResult::listIsBusy);
    }
    {
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::list, OvEnumerations::EL_UNIT}, nullptr));
        EXPECT_EQ(create(Data("rod", "rd", "198")), UnitResult::listIsBusy);
    }
    EXPECT_EQ(made, 0);
    EXPECT_EQ(Names(GetUnitListPtr()), before);

    // The leading false leaves the unit out of the set. The trigger would still refuse a "yard",
    // so success also shows that no insert was tried.
    EXPECT_EQ(create({false, "yard", "yd", Qty("36")}), Result::ok);
    EXPECT_EQ(UnitsOf(made), "foot=12 inch=1");
}

TEST_F(UnitSetTest, ASingleUnitFindsItsSetAgain) {
    const auto simple = [](const std::string& name, const char* abbreviation) {
        CUnit found;
        EXPECT_EQ(CUnit::CreateUnitSetSimple(found, name.c_str(), abbreviation, UOM_CREATE_VISIBLE),
                  Result::ok);
        return found.GetRecNum();
    };
    const std::string longName(40, 'x');
    // A long unit name is cut at its front so that the set name has 31 characters: "By the " takes
    // 7, which leaves 24 of the 40, so 16 are cut. With the suffix " 1" only 22 remain and 18 are
    // cut. The suffix appears when the same name comes with another abbreviation.
    for (const auto& [name, abbreviation, setName] :
         {std::tuple<std::string, const char*, std::string>{"each", "ea", "By the each"},
          {"each", "e", "By the each 1"},
          {longName, "x", "By the " + longName.substr(16)},
          {longName, "y", "By the " + longName.substr(18) + " 1"}}) {
        const int made = simple(name, abbreviation);
        EXPECT_EQ(Unit(made).GetName(), setName);
        // Asking again with the same name and abbreviation must return the set just made, not one
        // with a further number.
        EXPECT_EQ(simple(name, abbreviation), made) << setName;
    }
    EXPECT_TRUE(Unit(simple(longName, "y")).IsSimpleSet());
    CUnit each(simple("each", "ea"), featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &each, 0, setInactive));
    // A request that matches a set made inactive must still hand out a visible one.
    EXPECT_FALSE(Unit(simple("each", "ea")).GetIsHidden());
    EXPECT_FALSE(Unit(set).IsSimpleSet());
}

TEST_F(UnitSetTest, KeepsTheChangesOfItsUnitsUntilAllAreSaved) {
    CUnit count(set, featureSeparateEdit);
    // First and next share a position kept in the object; they pass over the base unit and end
    // with null.
    EXPECT_STREQ(count.GetFirstRelatedConvUnit()->GetName(), "box");
    EXPECT_STREQ(count.GetNextRelatedConvUnit()->GetName(), "dozen");
    EXPECT_FALSE(count.GetNextRelatedConvUnit());
    for (const char* name : {"pair", "never", "gross"}) {
        // -1 appends, so with the stored units at positions 0 to 2 the new ones sit at 3, 4 and 5.
        const auto added = count.AddNewConvUnit(-1);
        added->SetName(name);
        added->SetRatio(Qty("2"));
    }
    // The std::size_t argument selects removal by position, here "never", while the call below
    // takes a record number. Without the explicit type, 4 would mean record 4.
    count.RemoveConvUnit(std::size_t{4});
    count.RemoveConvUnit(box);
    BreakUnit("gross");
    EXPECT_FALSE(count.SaveConvUnits());
    EXPECT_NE(CUnit::LastFailure().find("disk is full"), std::string::npos) << CUnit::LastFailure();
    // The failed save must leave nothing half done: box is still active and "pair" is absent.
    EXPECT_EQ(UnitsOf(set), "box=6 dozen=12 each=1");
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    // The pending changes stayed in the object, so saving again needs no edit to be repeated.
    EXPECT_TRUE(count.SaveConvUnits()) << CUnit::LastFailure();
    // A stored unit that is removed becomes inactive, whereas "never" was dropped before its first
    // save and leaves no record.
    EXPECT_EQ(UnitsOf(set), "-box=6 dozen=12 each=1 gross=2 pair=2");

    CUnit::ConvUnit unit;
    EXPECT_EQ(count.GetValidUnit("DOZEN", unit), Result::ok);
    EXPECT_EQ(count.GetValidUnit("ream", unit), UnitResult::notInSet);
    // In simple mode only the base unit is valid, though "dozen" is still in the set.
    SetMode(UOM_SIMPLE);
    EXPECT_EQ(count.GetValidUnit("dozen", unit), UnitResult::notBaseUnit);
}

TEST_F(UnitSetTest, DoesNotSaveTwoUnitsOfOneName) {
    CUnit count(set, featureSeparateEdit);
    count.GetConvUnit(box)->SetName("Dozen");
    EXPECT_FALSE(count.SaveConvUnits());
    EXPECT_EQ(UnitsOf(set), "box=6 dozen=12 each=1");
    count.GetConvUnit(dozen)->SetName("twelve");
    // The box may take "Dozen" now because the stored holder of that name is renamed in the same
    // save. Uniqueness is judged on the edited names, and the first edit has survived the failed
    // attempt.
    EXPECT_TRUE(count.SaveConvUnits()) << CUnit::LastFailure();
    EXPECT_EQ(UnitsOf(set), "Dozen=6 each=1 twelve=12");
}

TEST_F(UnitSetTest, IsLockedWithItsLoadedUnitsOrNotAtAll) {
    OtherUser ben(path);
    const auto lockOf = [](int recNum) {
        return DBMgr::LockKey{DBMgr::LockKind::write, OvEnumerations::EL_UNIT, recNum};
    };
    CUnit count(set, featureSeparateEdit);
    ASSERT_EQ(count.GetConvUnitCount(), 3u);
    ASSERT_TRUE(count.AcquireWriteLock());
    // The lock on the set extends to its units, so the other user cannot take dozen.
    EXPECT_FALSE(ben.locks->Acquire(lockOf(dozen), nullptr));
    count.ReleaseWriteLock();

    ASSERT_TRUE(ben.locks->Acquire(lockOf(dozen), nullptr));
    EXPECT_FALSE(count.AcquireWriteLock());
    // Locks taken on the way to the conflict over dozen must have been given back, or these calls
    // would fail.
    for (const int free : {set, box}) EXPECT_TRUE(ben.locks->Acquire(lockOf(free), nullptr));
}

TEST_F(UnitSetTest, WalksItsDefaultUnits) {
    CUnit count(set, featureSeparateEdit);
    count.SetAreaUnit(UOM_AREA_SHIPPING, box);
    // This unit is not saved and must not displace the base unit in the walk below.
    count.AddNewConvUnit(0)->SetName("pair");
    UomUnitAreaType area = UOM_AREA_NONE;
    Util::TString name;
    std::string walked;
    count.GetFirstDefaultUnit(area, name);
    // Areas 1 and 2 have no unit of their own and fall back to the base unit. The fourth step goes
    // past the last area and leaves both outputs as they were, hence the repeated "3box".
    for (int step = 0; step < 4; ++step, count.GetNextDefaultUnit(area, name)) {
        walked += std::to_string(area) + name.c_str() + " ";
    }
    EXPECT_EQ(walked, "1each 2each 3box 3box ");
}

TEST_F(UnitSetTest, CodeKeepsTheUnitsOfTwoSetsApart) {
    const int weight = AddSet("Weight", {Data("pound", "lb"), Data("ton", "t", "2000")});
    const int pound = Find("Weight:pound");
    const auto moveTo = [&](int recNum, int parent) {
        CUnit unit = Unit(recNum);
        // The setter accepts both parents tried here; the check comes in Save, whose result is
        // returned.
        EXPECT_EQ(unit.SetParent(Unit(parent)), Result::ok);
        return unit.Save();
    };
    EXPECT_TRUE(Result::Failed(moveTo(dozen, weight)));
    EXPECT_TRUE(Result::Failed(moveTo(dozen, 0)));
    // Refused as base unit are a unit of another set, a related unit of the same set, a set, and
    // none. The object is loaded anew each time, so no rejected value carries over.
    for (const int base : {pound, dozen, weight, 0}) {
        CUnit counted = Unit(set);
        EXPECT_EQ(counted.SetBaseRecNum(base), Result::ok);
        EXPECT_EQ(counted.Save(), Result::fail) << base;
    }
    for (const int unit : {pound, weight}) {
        CUnit shipped = Unit(set);
        EXPECT_EQ(shipped.SetAreaUnit(UOM_AREA_SHIPPING, unit), Result::ok);
        EXPECT_EQ(shipped.Save(), Result::fail) << unit;
        // Removing the area unit is enough to make the same object savable after the refusal.
        EXPECT_EQ(shipped.DeleteAreaUnit(UOM_AREA_SHIPPING), Result::ok);
        EXPECT_EQ(shipped.Save(), Result::ok) << CUnit::LastFailure();
    }
    CUnit own = Unit(set);
    EXPECT_EQ(own.SetAreaUnit(UOM_AREA_SHIPPING, dozen), Result::ok);
    EXPECT_EQ(own.Save(), Result::ok) << CUnit::LastFailure();
}

TEST_F(UnitSetTest, CombinesTwoSelections) {
    // A code is 3 for no restriction, or 3 plus a record number for one entry; 0 reports that the
    // two selections have nothing in common.
    constexpr int any = 3, excluded = 0;
    constexpr std::uint32_t alone = EdListCritTag::withoutParts;
    // The narrower side wins in either order, so a set combined with its box gives the box. With
    // the flag the set stands for itself without its units, which leaves that pair empty, like the
    // siblings dozen and box.
    for (const auto& [first, flags, second, expected] : {std::tuple{any, 0u, any + box, any + box},
                                                         {any + box, 0u, any, any + box},
                                                         {any + set, 0u, any + box, any + box},
                                                         {any + box, 0u, any + set, any + box},
                                                         {any + set, alone, any + box, excluded},
                                                         {any + dozen, 0u, any + box, excluded}}) {
        const EdListCritTag a{first, flags, {}}, b{second, 0, {}};
        EdListCritTag both;
        EXPECT_EQ(EdListCritAnd(GetUnitListPtr(), 0, &both, &a, &b), expected != excluded);
        EXPECT_EQ(both.code, expected) << first << " and " << second;
    }
}

TEST_F(UnitSetTest, AnInactiveSetLeavesItsUnitsAsTheyAre) {
    CUnit count = Unit(set);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &count, 0, setInactive));
    EXPECT_EQ(UnitsOf(set), "box=6 dozen=12 each=1");
    // The unit's own record is still active; the list calls it inactive because its set is.
    EXPECT_EQ(ElDictGetComponent(GetUnitListPtr())->GetText(18, box), "Inactive");
}

TEST_F(UnitSetTest, ShowsAUnitAsTheModeAndTheItemWantIt) {
    AddSet("Weight", {Data("pound", "lb")});
    const CUnit pound = Unit(Find("Weight:pound"));
    const CItem eggs(item, featurePlain);
    EXPECT_STREQ(Unit(dozen).AdornNameAndAbbreviation(eggs, 1).c_str(), "dozen (dz)");
    // The pound belongs to another set than the item's, which the square brackets mark. The
    // printed context leaves them out.
    EXPECT_STREQ(pound.AdornNameAndAbbreviation(eggs, 1).c_str(), "pound ([lb])");
    EXPECT_STREQ(pound.AdornAbbreviation(eggs, CUnit::contextPrinted).c_str(), "lb");

    CUnit::UnitTotal total, other;
    total.AddUnit(Unit(dozen), eggs, 1);
    EXPECT_EQ(total.ConvertQty(Qty("24")), Qty("2"));
    // Two different units of one set fall back to their base unit, so 24 is no longer divided by
    // 12. Adding a unit of another set leaves no common unit and gives "Mixed".
    total.AddUnit(Unit(box), eggs, 1);
    EXPECT_STREQ(total.AsString().c_str(), "ea");
    EXPECT_EQ(total.ConvertQty(Qty("24")), Qty("24"));
    other.AddUnit(pound, eggs, 1);
    total.AddTotal(other);
    EXPECT_STREQ(total.AsString().c_str(), "Mixed");
    AddSet("Pieces", {Data("Each", "EA"), Data("pair", "pr", "2")});
    // The sets differ, but their base units match except for case, which is enough to make pair
    // and dozen compatible.
    EXPECT_TRUE(CUnit::IsCompatible(Find("Pieces:pair"), dozen));

    SetMode(UOM_SIMPLE);
    EXPECT_STREQ(Unit(dozen).AdornAbbreviation(eggs, 1).c_str(), "ea");
    SetMode(UOM_OFF);
    EXPECT_STREQ(Unit(dozen).AdornName(eggs, 1).c_str(), "");

    CElComponent& fields = *ElDictGetComponent(GetUnitListPtr());
    // The mode is still off here, and the list's texts show the units regardless.
    EXPECT_EQ(fields.GetText(16, dozen), "12 ea");
    EXPECT_EQ(fields.GetText(10, set), "each (ea)");
    EXPECT_EQ(fields.GetText(17, set) + fields.GetText(17, box), "YESNO");
}

TEST_F(UnitSetTest, APurgeKeepsWhatIsUsedAndTheBaseUnitOfItsSet) {
    AddSet("Unused", {Data("inch", "in"), Data("foot", "ft", "12")});
    const int weight = AddSet(
        "Weight", {Data("ounce", "oz"), Data("pound", "lb", "16"), Data("stone", "st", "224")});
    CTransaction order(TVIEW_PURCHORD, new TXNConfirm);
    order.SetDate({15, 6, 2026});
    order.AddItemTarget(CItem(item, featurePlain)).SetUnit(Unit(Find("Weight:pound")));
    ASSERT_TRUE(order.Save().Succeeded());
    // The order names only the pound, yet the whole set counts as used through it.
    EXPECT_TRUE(Unit(weight).InUse(true));
    EXPECT_TRUE(Said("one of its units"));
    CUnit pound = Unit(Find("Weight:pound"));
    EXPECT_EQ(pound.SetRatio(Qty("12")), Result::ok);
    // A ratio used in an order is fixed, since a pound of 16 would become one of 12. The setter
    // takes the value and the save refuses it.
    EXPECT_EQ(pound.Save(), ListResult::fail) << "the order would be for less";
    AddSet("Area", {Data("tile", "tl"), Data("field", "fd", "9"), Data("wall", "wl", "90")});
    const DMNamelistItemRelation::DBNamelistItemRelation price{
        .unit = static_cast<std::int16_t>(Find("Area:field"))};
    // This price is the only reference to "field"; it must protect that unit and its base "tile",
    // but not "wall".
    ASSERT_OK(DMNamelistItemRelation::IDBNamelistItemRelation::Save(item, price));

    ASSERT_TRUE(EdListPurge({OvEnumerations::EL_UNIT})) << LastMessage();
    // Used units keep their base unit: pound keeps ounce, field keeps tile. The unused box, dozen,
    // stone and wall go although their sets stay, and "each" remains because the item is counted
    // in Count.
    EXPECT_EQ(Names(GetUnitListPtr()), "Area field tile Count each Weight ounce pound");
}

TEST_F(UnitSetTest, ARepairFindsTheSetOfALostUnitByWhatWasCountedInIt) {
    CTransaction order(TVIEW_PURCHORD, new TXNConfirm);
    order.SetDate({15, 6, 2026});
    // The order ties dozen to the item, and the kit below ties box to it. As the item is counted
    // in Count, the repair can tell from either where the unit belongs.
    order.AddItemTarget(CItem(item, featurePlain)).SetUnit(Unit(dozen));
    ASSERT_TRUE(order.Save().Succeeded());
    const int box = Find("Count:box");
    CItem kit(0, featurePlain);
    EXPECT_TRUE(
        AllTaken({kit.SetName("Kit"), kit.SetType(OvEnumerations::ITEM_GROUP), kit.SetSubCount(1),
                  kit.SetSubItem(0, CItem(item, featurePlain)), kit.SetSubUnit(0, Unit(box))}));
    ASSERT_EQ(kit.Save(), Result::ok) << CItem::LastFailure();
    // Deleting the rows directly bypasses the list's own checks and leaves the order and the kit
    // with record numbers that lead nowhere.
    EXPECT_OK(Db().Execute("DELETE FROM units WHERE name IN ('dozen', 'box')"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 0);
    for (const int lost : {dozen, box}) {
        // The units must come back under their old record numbers, which the order and the kit
        // still hold.
        EXPECT_EQ(Unit(lost).GetParent(), Unit(set));
        EXPECT_FALSE(Unit(lost).GetIsHidden());
    }
}

TEST_F(UnitSetTest, APurgeLeavesASetInUseWholeAlsoWhenNothingWasMarked) {
    const int weight = AddSet("Weight", {Data("ounce", "oz"), Data("pound", "lb", "16")});
    CTransaction order(TVIEW_PURCHORD, new TXNConfirm);
    order.SetDate({15, 6, 2026});
    order.AddItemTarget(CItem(item, featurePlain)).SetUnit(Unit(Find("Weight:pound")));
    ASSERT_TRUE(order.Save().Succeeded());

    // Indexed by list ID; the extra element makes an ID equal to the number of lists a valid
    // index.
    std::vector<EdListPurgeTag> purge(EdListListHowMany() + 1);
    purge[EdListListGetIDFromList(GetUnitListPtr())].takesPart = true;
    // The messages go straight to the list with no marking step between them, so it must find out
    // by itself what is in use.
    for (const auto message : {ELMSG_PURGE_BEGIN, ELMSG_PURGE_DELETE_UNUSED, ELMSG_PURGE_END}) {
        GetUnitListPtr()->SendUnchecked(message, 0, purge.data());
    }
    // The order does not name the ounce, yet it has to stay or the set would lose its base unit.
    EXPECT_EQ(UnitsOf(weight), "ounce=1 pound=16");
    EXPECT_EQ(Unit(weight).GetBaseRecNum(), Find("Weight:ounce"));
}

TEST_F(UnitSetTest, TheListHasTheColumnsOfWholeSets) {
    std::string titles;
    // Each title is closed by "; ", so a missing, extra or reordered column changes the string.
    for (const auto& column : EdListGetTextColumns(EdListWindow(GetUnitListPtr(), 0, nullptr))) {
        titles += column.title + "; ";
    }
    EXPECT_EQ(titles, "Name; Base Unit; Purchases; Sales; Shipping; ");
}
