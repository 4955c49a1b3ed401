/*
 * Tests the records of units and unit sets: the limits on their fields, their place in a set, the
 * default units of a set, and the repair of a damaged list. The fixture makes the set "Count" with
 * the base unit each and a dozen. Most repair tests damage the table with SQL behind the list's
 * back, reopen the file so that the damage is read, and then run EdListVerify, which reports what
 * is wrong or, with true, repairs it and returns what is left. The checks then read the records
 * anew by number, because a repair has to keep the numbers that other records refer to.
 */
#include "lists/units/el_cunit.h"
#include "platform/rollbook/verify.h"
#include "tests/lists/lists.h"

namespace {

BalType Quantity(std::int64_t whole, int fraction = 0) {
    return QntyCreate(BalType::positive, whole, fraction);
}

}  // namespace

// A set with its base unit and one more.
class UnitTest : public ListTest {
  protected:
    // The members below are made first, so the set and its units already have record numbers here.
    // The base unit can only be named now, since a unit needs its saved set as parent before it
    // has a number itself.
    UnitTest() {
        CUnit count(set, featurePlain);
        count.SetBaseRecNum(each);
        EXPECT_EQ(count.Save(), Result::ok);
    }

    static CUnit Get(int recNum) { return CUnit(recNum, featurePlain); }
    // Takes damage through its whole course: it must be noticed without a repair, be gone after
    // one, and still be gone once the file is read again. The first Reopen is needed because the
    // SQL goes past the list in memory; the last shows that the repair was stored.
    void DamageAndRepair(const std::string& damage) {
        EXPECT_OK(Db().Execute(damage));
        Reopen();
        EXPECT_GE(EdListVerify(GetUnitListPtr(), false), 1);
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
        Reopen();
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), false), 0);
    }
    // Saves a unit below the given set and returns its new number. The abbreviation is the first
    // two letters of the name, "do" for dozen, so names need at least two letters and units of one
    // set must not begin alike.
    static int AddUnit(int parent, const char* name, int ratio) {
        CUnit unit(newRecNum, featureSeparateEdit);
        unit.SetName(name);
        unit.SetAbbv(std::string(name, 2));
        EXPECT_EQ(unit.SetRatio(Quantity(ratio)), Result::ok);
        EXPECT_EQ(unit.SetParent(Get(parent)), Result::ok);
        EXPECT_EQ(unit.Save(), Result::ok);
        return unit.GetRecNum();
    }

    // Initialized from top to bottom: the set must exist before AddUnit can name it as parent.
    const int set = Add<CUnit>("Count");
    const int each = AddUnit(set, "each", 1);
    const int dozen = AddUnit(set, "dozen", 12);
};

TEST_F(UnitTest, IsAnsweredByTheListCacheAfterReopening) {
    Reopen();
    EXPECT_EQ(Names(GetUnitListPtr()), "Count dozen each");
    const CUnit unit(dozen, featurePlain);
    char text[32];
    EXPECT_STREQ(unit.GetQualifiedNameForAuditTrail(text), "do");
    EXPECT_EQ(unit.GetRatio(), Quantity(12));
    EXPECT_TRUE(unit.GetIsSubUnit() && !unit.IsUnitSet());
    EXPECT_TRUE(unit.GetParent().IsUnitSet());
    EXPECT_EQ(unit.GetParent().GetBaseRecNum(), each);
    // Nothing asked above made the unit read its record from disk, so the answers came from the
    // list's cache.
    EXPECT_FALSE(unit.HasDiskData());
}

TEST_F(UnitTest, RatioAndAbbreviationHaveLimits) {
    CUnit unit(dozen, featureSeparateEdit);
    // Both ends of the range are allowed. The loop below takes the nearest value beyond each end,
    // then a negative and an empty one.
    for (const BalType& ratio : {Quantity(0, 100), Quantity(10'000)}) {
        EXPECT_EQ(unit.SetRatio(ratio), Result::ok);
    }
    for (const BalType& ratio :
         {Quantity(0, 99), Quantity(10'000, 1), BalNegate(Quantity(2)), refBalEmptyQty}) {
        EXPECT_EQ(unit.SetRatio(ratio), UnitResult::ratioOutOfRange);
    }
    // A refused ratio leaves the last accepted one in place, as a refused abbreviation does below.
    EXPECT_EQ(unit.GetRatio(), Quantity(10'000));
    EXPECT_EQ(unit.SetAbbv(std::string(31, 'a')), Result::ok);
    EXPECT_EQ(unit.SetAbbv(std::string(32, 'b')), UnitResult::abbreviationTooLong);
    EXPECT_EQ(unit.GetAbbv(), std::string(31, 'a'));

    CUnit base(each, featureSeparateEdit);
    // The call succeeds but changes nothing: the ratio of a base unit stays 1.
    EXPECT_EQ(base.SetRatio(Quantity(5)), Result::ok);
    EXPECT_EQ(base.GetRatio(), Quantity(1));
}

TEST_F(UnitTest, HasNoBracketsInItsTextsButThoseOfOldFiles) {
    CUnit unit(dozen, featureSeparateEdit);
    unit.SetName("box (big)");
    // The setters take the brackets; Save is what refuses them.
    EXPECT_EQ(unit.Save(), ListResult::fail);
    EXPECT_NE(CUnit::LastFailure().find("characters [](): are not allowed"), std::string::npos);
    unit.SetName("dozen");
    unit.SetAbbv("[dz]");
    EXPECT_EQ(unit.Save(), ListResult::fail);
    // WriteToDisk goes past the checks of Save and so makes a record such as an old file may hold.
    // Save then accepts a new name, although the unchanged abbreviation still has its brackets.
    ASSERT_TRUE(unit.WriteToDisk());
    CUnit stored(dozen, featurePlain);
    stored.SetName("twelve");
    EXPECT_EQ(stored.Save(), Result::ok);
}

TEST_F(UnitTest, DefaultUnitsFallBackToTheBaseUnitAndGoWhenTheSetIsWritten) {
    {
        CUnit count(set, featurePlain);
        // Without a default of its own, sales answers with the base unit, while shipping answers 0
        // for none.
        EXPECT_EQ(count.GetAreaUnit(UOM_AREA_SALES), each);
        EXPECT_EQ(count.GetAreaUnit(UOM_AREA_SHIPPING), 0);
        for (const auto area : {UOM_AREA_PURCHASE, UOM_AREA_SALES, UOM_AREA_SHIPPING}) {
            EXPECT_EQ(count.SetAreaUnit(area, Get(dozen)), Result::ok);
        }
        // The areas are numbered from 0, so unitAreas is the first value past the end.
        EXPECT_EQ(count.SetAreaUnit(UomUnitAreaType{unitAreas}, dozen), Result::invalidArgument);
        ASSERT_EQ(count.Save(), Result::ok);

        count.DeleteAreaUnit(UOM_AREA_SALES);
        count.DeleteAreaUnit(UOM_AREA_SHIPPING);
        count.SetAreaUnit(UOM_AREA_SHIPPING, each);
        // A deleted default still answers until the set is written. After that sales falls back to
        // each, and shipping has each because it was set again after its deletion.
        EXPECT_EQ(count.GetAreaUnit(UOM_AREA_SALES), dozen);
        ASSERT_TRUE(count.WriteToDisk());
    }
    Reopen();
    EXPECT_EQ(Get(set).GetAreaUnit(UOM_AREA_PURCHASE), dozen);
    EXPECT_EQ(Get(set).GetAreaUnit(UOM_AREA_SALES), each);
    EXPECT_EQ(Get(set).GetAreaUnit(UOM_AREA_SHIPPING), each);
}

TEST_F(UnitTest, HasAPlaceInOneSetAndStaysThere) {
    // A second "each" is no conflict here, as names need to differ only within a set. In "Count"
    // even "Each" collides, since case doesn't count.
    const int other = Add<CUnit>("Boxes");
    AddUnit(other, "each", 1);

    CUnit unit(dozen, featureSeparateEdit);
    unit.SetName("Each");
    EXPECT_EQ(unit.Save(), ListResult::nameExists);
    unit.SetName("gross");
    EXPECT_EQ(unit.SetParent(Get(newRecNum)), ListResult::parentIsNew);
    // A unit can't be the parent of another unit: there are only sets and the units directly below
    // them.
    unit.SetParent(Get(each));
    EXPECT_EQ(unit.Save(), ListResult::tooDeep);
    unit.SetParent(Get(0));
    unit.SetIsSubUnit(true);
    EXPECT_EQ(unit.Save(), ListResult::noParent);

    EXPECT_FALSE(Get(dozen).DeleteElement());
}

TEST_F(UnitTest, ARepairBringsBackALostSetAndALostBaseUnit) {
    // Both passes use the same file, so the second starts from what the first repaired. A lost set
    // is made again under the number its units name as parent; a lost base unit under the number
    // its set names.
    for (const int lost : {set, each}) {
        SCOPED_TRACE(lost);
        EXPECT_OK(Db().Execute("DELETE FROM units WHERE recnum = " + std::to_string(lost)));
        Reopen();
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
        EXPECT_EQ(Get(set).GetBaseRecNum(), each);
        EXPECT_EQ(Get(each).GetParent(), Get(set));
        EXPECT_EQ(Get(each).GetRatio(), Quantity(1));
        EXPECT_FALSE(Get(each).GetIsHidden());
    }
}

TEST_F(UnitTest, ARepairBringsBackALostDefaultUnitInItsSet) {
    CUnit changed(set, featurePlain);
    EXPECT_EQ(changed.SetAreaUnit(UOM_AREA_PURCHASE, dozen), Result::ok);
    ASSERT_EQ(changed.Save(), Result::ok) << CUnit::LastFailure();
    // The set still names the dozen for purchases, and that is the one trace from which the repair
    // can tell where it belonged.
    EXPECT_OK(Db().Execute("DELETE FROM units WHERE recnum = " + std::to_string(dozen)));
    Reopen();
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
    EXPECT_EQ(Get(dozen).GetParent(), Get(set));
    EXPECT_EQ(Get(set).GetBaseRecNum(), each);
    EXPECT_FALSE(Get(dozen).GetIsHidden()) << "Its set's form couldn't complete it.";
    Reopen();
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), false), 0);
}

TEST_F(UnitTest, ARepairFindsTheSetThatNamesAUnitWithALostPlace) {
    CUnit changed(set, featurePlain);
    EXPECT_EQ(changed.SetAreaUnit(UOM_AREA_PURCHASE, dozen), Result::ok);
    ASSERT_EQ(changed.Save(), Result::ok) << CUnit::LastFailure();
    // Each unit becomes its own parent, so only the numbers in the set's record still tell where
    // they belong: each as base unit, dozen for purchases. The set is made inactive too, which
    // must not keep the repair from finding it.
    EXPECT_OK(
        Db().Execute("UPDATE units SET parent = recnum WHERE parent;"
                     "UPDATE units SET inactive = 1 WHERE recnum = " +
                     std::to_string(set)));
    Reopen();
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
    EXPECT_EQ(Get(set).GetBaseRecNum(), each);
    for (const auto& [unit, ratio] : {std::pair{each, 1}, {dozen, 12}}) {
        EXPECT_EQ(Get(unit).GetParent(), Get(set));
        EXPECT_EQ(Get(unit).GetRatio(), Quantity(ratio));
    }
}

TEST_F(UnitTest, ARepairReturnsABaseUnitThatLiesInAnotherSet) {
    const int other = Add<CUnit>("Boxes");
    const std::string eachUnit = " WHERE recnum = " + std::to_string(each);
    const std::string itsSet = " WHERE recnum = " + std::to_string(set);
    // Each damage starts from the state the previous repair left. The base unit lies in another
    // set, below another unit, nowhere, or below a number without a record; its set's base_unit_id
    // has to bring it back each time.
    for (const std::string& damage :
         {"UPDATE units SET parent = " + std::to_string(other) + eachUnit,
          "UPDATE units SET parent = " + std::to_string(dozen) + eachUnit,
          "UPDATE units SET parent = 0" + eachUnit, "UPDATE units SET parent = 999" + eachUnit,
          // What has come below it with a level that tells nothing doesn't take it along.
          "UPDATE units SET sub_level = 4, parent = " + std::to_string(each) +
              " WHERE recnum = " + std::to_string(other),
          // A lost unit is put back into a set that has lost its place too.
          "DELETE FROM units" + eachUnit + "; UPDATE units SET parent = recnum" + itsSet}) {
        SCOPED_TRACE(damage);
        DamageAndRepair(damage);
        EXPECT_EQ(Get(each).GetParent(), Get(set));
        EXPECT_EQ(Get(dozen).GetParent(), Get(set));
        EXPECT_EQ(Get(set).GetBaseRecNum(), each);
    }
}

TEST_F(UnitTest, ARepairFindsTheBaseUnitOfASet) {
    EdListTag* list = GetUnitListPtr();
    const int empty = Add<CUnit>("Boxes");
    // Stands for no unit, a unit with another ratio, the set itself, another set, and numbers
    // without a record. The repair has to settle on each, the unit of "Count" with the ratio 1.
    for (const int wrong : {0, dozen, set, empty, 500, 99'999, -1}) {
        SCOPED_TRACE(wrong);
        DamageAndRepair("UPDATE units SET base_unit_id = " + std::to_string(wrong) +
                        " WHERE recnum = " + std::to_string(set));
        EXPECT_EQ(Get(set).GetBaseRecNum(), each);
        EXPECT_TRUE(Get(empty).IsUnitSet());
    }
    // Two sets now claim the same base unit. The one it lies in keeps it, and "Boxes" ends up with
    // none.
    EXPECT_OK(Db().Execute("UPDATE units SET base_unit_id = " + std::to_string(each) +
                           " WHERE recnum = " + std::to_string(empty)));
    Reopen();
    EXPECT_EQ(EdListVerify(list, true), 0);
    EXPECT_EQ(Get(empty).GetBaseRecNum(), 0);
    EXPECT_EQ(Get(set).GetBaseRecNum(), each);
    // The column holds a ratio of 1 as 100000, so each becomes 5. No unit of the set has the ratio
    // 1 now, and one problem remains even after a repair.
    EXPECT_OK(Db().Execute("UPDATE units SET ratio = 500000 WHERE ratio = 100000"));
    Reopen();
    EXPECT_EQ(EdListVerify(list, true), 1) << "no unit can be the base unit";
}

TEST_F(UnitTest, ARepairLeavesUnitsInTheirSetWhenAnotherRecordHasAWrongNumber) {
    const int empty = Add<CUnit>("Boxes");
    const auto change = [](const char* column, int recNum, int number) {
        return "UPDATE units SET " + std::string(column) + " = " + std::to_string(number) +
               " WHERE recnum = " + std::to_string(recNum);
    };
    // The first two put a number in a column that means something only for sets; the third lets an
    // empty set claim the dozen of another. None of these may draw a unit out of "Count".
    for (const std::string& damage :
         {change("base_unit_id", each, 500), change("purchase_unit_id", dozen, 600),
          change("base_unit_id", empty, dozen)}) {
        SCOPED_TRACE(damage);
        EXPECT_OK(Db().Execute(damage));
        Reopen();
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
        Reopen();
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), false), 0);
        EXPECT_EQ(Get(each).GetParent(), Get(set));
        EXPECT_EQ(Get(dozen).GetParent(), Get(set));
    }
}

TEST_F(UnitTest, ARepairPutsWhatASetNamesInOrder) {
    const int empty = Add<CUnit>("Boxes");
    const int other = Add<CUnit>("Weight");
    const int gram = AddUnit(other, "gram", 1);
    // The column may bring another assignment along: "in_set = 0, sub_level" with 0 clears both
    // columns in one statement.
    const auto change = [](const char* column, int recNum, int number) {
        return "UPDATE units SET " + std::string(column) + " = " + std::to_string(number) +
               " WHERE recnum = " + std::to_string(recNum);
    };
    // Code saves a base unit without its ratio.
    const int heap = Add<CUnit>("Heap");
    CUnit lump(newRecNum, featureSeparateEdit), edited(heap, featurePlain);
    lump.SetName("lump");
    lump.SetAbbv("lp");
    lump.SetParent(edited);
    ASSERT_EQ(lump.Save(), Result::ok);
    edited.SetBaseRecNum(lump.GetRecNum());
    ASSERT_EQ(edited.Save(), Result::ok);
    for (const std::string& damage :
         {change("parent", lump.GetRecNum(), 0), change("parent", empty, set),
          change("in_set = 0, sub_level", dozen, 0),
          change("in_set = 0, sub_level", lump.GetRecNum(), 0),
          change("purchase_unit_id", set, gram), change("sales_unit_id", set, 99'999),
          change("shipping_unit_id", empty, gram), change("default_5_unit_id", empty, -1),
          change("shipping_unit_id", empty, lump.GetRecNum() + 1)}) {
        SCOPED_TRACE(damage);
        DamageAndRepair(damage);
        // A default from another set is dropped, so purchases fall back to the base unit instead
        // of the gram.
        EXPECT_EQ(Get(set).GetAreaUnit(UOM_AREA_PURCHASE), each);
        EXPECT_EQ(Get(lump.GetRecNum()).GetParent(), edited);
        EXPECT_EQ(Get(heap).GetBaseRecNum(), lump.GetRecNum());
        EXPECT_EQ(Get(gram).GetParent(), Get(other));
        EXPECT_EQ(Get(dozen).GetParent(), Get(set));
        EXPECT_TRUE(Get(empty).GetParent().IsNotValid());
    }
    // It has come back, as the only one.
    EXPECT_EQ(Get(empty).GetBaseRecNum(), lump.GetRecNum() + 1);
}

TEST_F(UnitTest, ARepairSaysWhatItLeavesUntilItHasTheFileAlone) {
    const int empty = Add<CUnit>("Boxes");
    EXPECT_OK(Db().Execute("UPDATE units SET base_unit_id = " + std::to_string(each) +
                           ", sales_unit_id = " + std::to_string(each) +
                           " WHERE recnum = " + std::to_string(empty)));
    Reopen();
    std::string log;
    // The handler writes to the local log, so the former one is put back before the test can end.
    // The check in between is an EXPECT, which doesn't leave the test early.
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line + "\n"; });
    {
        // As long as the second user has the file open the repair leaves the problem; the same
        // call succeeds once the block has ended.
        OtherUser ben(path);
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 1);
    }
    Util::Ops::SetLogHandler(handler);
    for (const char* problem : {"Problem 344", "Problem 345"}) {
        const std::size_t at = log.find(problem);
        ASSERT_NE(at, log.npos) << log;
        // Cuts out the one line of the problem, so that the reason must stand there and not just
        // somewhere in the log.
        const std::string line = log.substr(at, log.find('\n', at) - at);
        EXPECT_NE(line.find("needs the company file for you alone"), line.npos) << line;
    }
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), false), 0);
}

TEST_F(UnitTest, RecordsDifferInTheirDefaultsOnlyAsSets) {
    UnitType original(featurePlain), copy(featurePlain);
    original.parent.SetRecNum(set);
    original.ratio = Quantity(3);
    original.transactionCount = 5;
    original.defaults[UOM_AREA_SALES].unit = dozen;
    copy = original;
    EXPECT_TRUE(copy == original);
    EXPECT_EQ(copy.parent.GetRecNum(), set);
    // The count of transactions isn't copied, and the comparison above shows that it isn't
    // compared either.
    EXPECT_EQ(copy.transactionCount, 0);

    copy.defaults[UOM_AREA_SALES].marks.changed = 1;
    EXPECT_TRUE(copy == original);
    copy.defaults[UOM_AREA_SALES].unit = each;
    EXPECT_FALSE(copy == original);
    // With a level of 1 both are units, not sets, so their different defaults no longer count.
    copy.subLevel = original.subLevel = 1;
    EXPECT_TRUE(copy == original);
    copy.Clear();
    EXPECT_TRUE(copy == UnitType(featurePlain));
}
