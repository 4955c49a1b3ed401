/*
 * Runs the wizards and the editing form for unit sets the way a person would, by entering values
 * and clicking objects by their numbers. Forms that hold up their caller are worked by the
 * function in person.use, which runs while the form is open; the editing form is returned and
 * worked directly. A click on OK or Finish gives true while the form stays open and false once it
 * has closed, so many tests read success from it. What was stored is then compared through
 * UnitsOf, which writes a set as its names and ratios.
 */
#include "lists/units/uomenablewizard.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/rollbook/verify.h"
#include "tests/units/units.h"

using namespace UOMWizards;

namespace {

// Clicks the objects one after the other.
void Click(FormWinTag& form, std::initializer_list<short> objects) {
    // The results are dropped. Where a test has to know whether the form is still open, it calls
    // form.Click itself.
    for (const short object : objects) form.Click(object);
}

}  // namespace

TEST_F(UnitSetTest, TheWizardMakesASetOfStandardAndOwnUnits) {
    person.use = [&](FormWinTag& form) {
        // The same function also gets the form that asks for the ratio of the person's own unit,
        // so it has to tell the two apart by id.
        if (form.id == 10510) {
            EXPECT_EQ(form.Find(100)->caption, "You must enter the number of inch per roll.");
            form.Enter(101, "600");
            form.Click(buttonOK);
            return;
        }
        form.Click(buttonNext);
        EXPECT_TRUE(Said("specify a type"));
        Click(form, {101, buttonNext});
        EXPECT_EQ(form.Find(firstBaseButton)->caption, "Inch (in)");
        EXPECT_EQ(form.Find(lastBaseButton)->caption, "Other");
        Click(form, {firstBaseButton, buttonNext});

        TeskTableTag& table = TableOf(form, relatedTable);
        ASSERT_EQ(table.GetRowCount(), 3) << "Neither smaller units nor the mile are offered.";
        table.Enter(0, 1, 1);
        table.Enter(2, 1, 1);
        // The row after the three offered ones is for a unit of the person's own. Its "ft"
        // collides with the foot chosen in row 0.
        table.Insert(3);
        table.Enter(3, 2, "roll");
        table.Enter(3, 3, "ft");
        form.Click(buttonNext);
        EXPECT_TRUE(Said("The abbreviation ft"));
        table.Enter(3, 3, "rl");
        Click(form, {buttonNext, buttonNext});
        // Sales is left alone, so the set answers with its base unit, the inch, for that area
        // below.
        form.Enter(purchaseField, "roll");
        form.Enter(shippingField, "foot");
        form.Click(buttonNext);
        EXPECT_EQ(form.Find(setNameField)->GetText(), "Length by the inch");
        // Set names are compared without case, so "count" meets the fixture's "Count".
        form.Enter(setNameField, "count");
        EXPECT_TRUE(form.Click(buttonFinish));
        EXPECT_TRUE(Said("already used"));
        form.Enter(setNameField, "Cloth");

        // Makes the write of one unit fail. The wizard must stay open with its entries, and
        // "Cloth" must still be free for the next try.
        BreakUnit("roll");
        EXPECT_TRUE(form.Click(buttonFinish));
        EXPECT_TRUE(Said("The disk is full."));
        EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
        {
            OtherUser ben(path);
            // Another user's lock on the whole list stops Finish as well. It ends with the block,
            // and the same click then succeeds.
            ASSERT_TRUE(
                ben.locks->Acquire({DBMgr::LockKind::list, OvEnumerations::EL_UNIT}, nullptr));
            EXPECT_TRUE(form.Click(buttonFinish));
            EXPECT_TRUE(Said("Click Finish to try again."));
        }
        EXPECT_FALSE(form.Click(buttonFinish));
    };
    // Record 0 asks for a new set. The wizard has done all the work by the time the call returns,
    // so there is no form to hand back.
    EXPECT_EQ(EdListDoEdit(GetUnitListPtr(), 0, 0), nullptr);
    const CUnit cloth = Unit(Find("Cloth"));
    // The meter is 1 / 0.0254 inches, rounded to five places.
    EXPECT_EQ(UnitsOf(cloth.GetRecNum()), "foot=12 inch=1 meter=39.37008 roll=600");
    EXPECT_EQ(cloth.GetUnitType(), UOM_TYPE_LENGTH);
    EXPECT_EQ(cloth.GetAreaUnit(UOM_AREA_PURCHASE), Find("Cloth:roll"));
    EXPECT_EQ(cloth.GetAreaUnit(UOM_AREA_SALES), Find("Cloth:inch"));
    EXPECT_EQ(cloth.GetAreaUnit(UOM_AREA_SHIPPING), Find("Cloth:foot"));
}

TEST_F(UnitSetTest, TheEnableWizardSavesTheModeUnlessItIsOnlyAsked) {
    SetMode(UOM_OFF);
    person.use = [&](FormWinTag& form) {
        form.Click(buttonFinish);
        EXPECT_TRUE(Said("You must specify a mode."));
        EXPECT_FALSE(form.Find(createSetBox)->shown);
        Click(form, {advancedModeButton, buttonFinish});
    };
    UOMEnableWizard asked;
    // In this context the wizard only reports the chosen mode; the preference checked below is
    // still off.
    asked.SetContext(contextModeOnly);
    EXPECT_TRUE(asked.RunWizard());
    EXPECT_EQ(asked.GetEnablePrefMode(), UOM_ADVANCED);
    EXPECT_EQ(CUnit::GetUOMFeatureType(), UOM_OFF);

    person.use = [&](FormWinTag& form) {
        // Here the wizard goes on to a first set: the third base button for time is the hour.
        Click(form, {simpleModeButton, buttonNext, timeButton, buttonNext, firstBaseButton + 2});
        EXPECT_EQ(form.Find(wizardPaneTitle)->caption, "Select a Unit of Measure");
        EXPECT_FALSE(form.Click(buttonFinish));
    };
    EXPECT_OK(OVCommands.Execute("ovw:uom_enable_wizard?Context=2"));
    EXPECT_EQ(CUnit::GetUOMFeatureType(), UOM_SIMPLE);
    EXPECT_EQ(UnitsOf(Find("By the hour")), "hour=1");
}

// The table has the rows "box" and "dozen".
class UnitEditorTest : public UnitSetTest {
  protected:
    // Columns of the table count from 1, while its rows count from 0.
    enum Column : short { name = 1, abbreviation, ratio };

    // Accepts the number of a set or of a unit in it; both open the form of the set. The two
    // notices are marked as asked so that they don't come up first.
    FormWinTag* Edit(int recNum) {
        for (const int notice : {2283, 2288}) SetOneTimeMessageAsked(notice);
        return EdListDoEdit(GetUnitListPtr(), 0, recNum);
    }
    void AddRow(int row, std::initializer_list<const char*> cells) {
        // A failed ASSERT leaves only this function, not the test that called it.
        ASSERT_TRUE(table.Insert(row));
        short column = name;
        for (const char* cell : cells) table.Enter(row, column++, cell);
    }

    // Must stand before table, which is looked up in the open form.
    FormWinTag& form = *Edit(box);
    TeskTableTag& table = TableOf(form, UnitForm::unitsTable);
};

TEST_F(UnitEditorTest, AnotherRatioMakesAnotherUnitAndARemovedOneStaysAsItWas) {
    EXPECT_EQ(Edit(dozen), nullptr);
    EXPECT_TRUE(Said("in another window"));
    form.Enter(UnitForm::purchasesField, "box (bx)");
    form.Enter(UnitForm::shippingField, "dozen (dz)");
    EXPECT_TRUE(form.Send(formIsDirty));
    // The new first row moves box to row 1 and dozen to row 2. The empty row 3 is passed over when
    // saving.
    AddRow(0, {"pair", "pr", "2"});
    AddRow(3, {});
    table.Enter(1, ratio, "8");
    table.Enter(2, ratio, "13");
    table.Delete(2);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    // The old box keeps its ratio of 6 in an inactive record, and a new one gets the 8. The dozen
    // was deleted, so the 13 typed before is lost and it stays at 12.
    EXPECT_EQ(UnitsOf(set), "box=8 -box[1]=6 -dozen[1]=12 each=1 pair=2");
    EXPECT_STREQ(Unit(box).AdornName(1).c_str(), "box");
    EXPECT_EQ(Unit(set).GetAreaUnit(UOM_AREA_PURCHASE), Find("Count:box"));
    // The default for purchases follows to the new box, but the one for shipping pointed at the
    // removed dozen and is gone.
    EXPECT_EQ(Unit(set).GetAreaUnit(UOM_AREA_SHIPPING), 0);
}

TEST_F(UnitEditorTest, SaysWhatIsWrongWithARow) {
    AddRow(2, {"", "", "3"});
    // The cases work on the same row one after the other, so their order counts: "tin" must be
    // there before its missing abbreviation can be the complaint.
    for (const auto& [column, value, said] :
         {std::tuple{ratio, "4", "a name and an abbreviation"},
          {name, "tin", "must enter an abbreviation"},
          {abbreviation, "b:", "are not allowed"},
          {ratio, "", "\"# of\" value"},
          {abbreviation, "dz", "abbreviation \"dz\" is already"},
          {name, "Box", "name \"box\" is already"}}) {
        table.Enter(2, column, value);
        ASSERT_TRUE(form.Click(buttonOK));
        EXPECT_TRUE(Said(said)) << LastMessage();
        // The form goes to the faulty row.
        EXPECT_EQ(table.current, 2);
    }
    EXPECT_NE(table.Enter(2, ratio, "10000.5"), Result::ok);
    EXPECT_TRUE(Said("\"# of ea\" must be"));
    // A ratio below 1 is possible but has to be confirmed; without a yes the entry fails.
    EXPECT_NE(table.Enter(2, ratio, "0.5"), Result::ok);
    person.clicks = {"&Yes"};
    EXPECT_EQ(table.Enter(2, ratio, "0.5"), Result::ok);

    form.Enter(UnitForm::baseNameField, "piece");
    EXPECT_EQ(form.Find(UnitForm::baseNameField)->GetText(), "each") << "The answer was no.";
    form.Click(buttonCancel);
    EXPECT_EQ(UnitsOf(set), "box=6 dozen=12 each=1");
}

TEST_F(UnitEditorTest, AFailedSaveIsToldAndLosesNothing) {
    form.Enter(UnitForm::setNameField, "Eggs");
    table.Enter(0, name, "carton");
    AddRow(2, {"pair", "pr", "2"});
    AddRow(3, {"gross", "gr", "144"});
    form.Enter(UnitForm::salesField, "pair (pr)");
    BreakUnit("gross");
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Said("The disk is full."));
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    {
        // The second failure comes at the commit, after the single writes have gone through.
        // Neither try may leave a trace in the list, and the third click saves everything without
        // a new entry.
        FailingCommits diskFull;
        ASSERT_TRUE(form.Click(buttonOK));
    }
    EXPECT_EQ(Names(GetUnitListPtr()), "Count box dozen each");

    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(UnitsOf(set), "carton=6 dozen=12 each=1 gross=144 pair=2");
    EXPECT_EQ(Unit(set).GetAreaUnit(UOM_AREA_SALES), Find("Eggs:pair"));
}

TEST_F(UnitEditorTest, LocksTheUnitsWithTheirSet) {
    OtherUser ben(path);
    const DBMgr::LockKey unitLock{DBMgr::LockKind::write, OvEnumerations::EL_UNIT, dozen};
    table.Enter(0, name, "carton");
    // The change was made to the box, yet the dozen is locked too: the whole set is held until the
    // form closes.
    EXPECT_FALSE(ben.locks->Acquire(unitLock, nullptr));
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_TRUE(ben.locks->Acquire(unitLock, nullptr));
}

TEST_F(UnitEditorTest, TheFormForOneUnitKeepsTheDefaultsThatItDoesNotShow) {
    form.Enter(UnitForm::shippingField, "dozen (dz)");
    ASSERT_FALSE(form.Click(buttonOK));
    SetMode(UOM_SIMPLE);
    FormWinTag& simple = *Edit(set);
    simple.Enter(UnitForm::baseNameField, "box");
    simple.Click(UnitForm::setInactiveBox);
    ASSERT_FALSE(simple.Click(buttonOK)) << LastMessage();
    // The base unit is renamed to "box" in its own record. The old box has to give up the name and
    // becomes inactive, while the dozen isn't touched.
    EXPECT_EQ(UnitsOf(set), "box=1 -box[1]=6 dozen=12");
    EXPECT_TRUE(Unit(set).GetIsHidden());
    // This form has no field for the default, and must not clear it for that reason.
    EXPECT_EQ(Unit(set).GetAreaUnit(UOM_AREA_SHIPPING), dozen);
}

TEST_F(UnitEditorTest, UnitsMayExchangeTheirNames) {
    table.Enter(0, name, "dozen");
    table.Enter(1, name, "box");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    // Each name is still taken by the other unit when the first of the two is saved, so the form
    // can't simply store row after row. The ratios stay with their records.
    EXPECT_EQ(UnitsOf(set), "box=12 dozen=6 each=1");
}

TEST_F(UnitEditorTest, ASetGetsUnitsAsItBecomesInactive) {
    table.Enter(0, ratio, "8");
    AddRow(2, {"pair", "pr", "2"});
    form.Click(UnitForm::setInactiveBox);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    // Units can't be saved in an inactive set, as the lone save below shows, so the form has to
    // get its new ones in although the same OK makes the set inactive.
    EXPECT_EQ(UnitsOf(set), "box=8 -box[1]=6 dozen=12 each=1 pair=2");

    CUnit alone(dozen, featureSeparateEdit);
    alone.SetAbbv("doz");
    EXPECT_EQ(alone.Save(), ListResult::parentIsInactive);
}

TEST_F(UnitEditorTest, NextGoesOnWithANewSet) {
    person.clicks = {"&Yes"};
    form.Enter(UnitForm::baseNameField, "piece");
    person.use = [&](FormWinTag& wizard) {
        Click(wizard,
              {countButton, buttonNext, firstBaseButton, buttonNext, buttonNext, buttonFinish});
    };
    // Saves this set and runs the wizard for another, which the same form then shows.
    form.Click(buttonNext);
    EXPECT_EQ(form.Find(UnitForm::setNameField)->GetText(), "Count in each");
    person.use = nullptr;
    // The yes given for the first set doesn't hold for the new one: the question comes again, and
    // without an answer the name stays.
    form.Enter(UnitForm::baseNameField, "thing");
    EXPECT_EQ(form.Find(UnitForm::baseNameField)->GetText(), "each") << "Another set, unasked.";
    // With nobody to work the wizard no new set comes of it, and the form closes.
    form.Click(buttonNext);
    WhatWasSaid();
    EXPECT_TRUE(FormWinGetOpen().empty());
}

TEST_F(UnitSetTest, ASetForOneUnitIsRenamedWithIt) {
    SetMode(UOM_SIMPLE);
    SetOneTimeMessageAsked(2283);
    // Gives the set for one unit, making it if there is none. That is why "tray" leads to the
    // renamed set below, while "flat" is free again and gets a new one.
    const auto findSet = [](const char* unit) {
        CUnit found;
        EXPECT_EQ(CUnit::CreateUnitSetSimple(found, unit, "fl", UOM_CREATE_VISIBLE), Result::ok);
        return found.GetRecNum();
    };
    const int flat = findSet("flat");
    FormWinTag& form = *EdListDoEdit(GetUnitListPtr(), 0, flat);
    form.Enter(UnitForm::baseNameField, "tray");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(Unit(flat).GetName(), "By the tray");
    EXPECT_EQ(findSet("tray"), flat);
    EXPECT_NE(findSet("flat"), flat);
}

TEST_F(UnitSetTest, AnOpenFormStaysWhatItIsWhenThePreferenceChanges) {
    for (const UomFeatureType later : {UOM_ADVANCED, UOM_OFF}) {
        SetMode(UOM_SIMPLE);
        SetOneTimeMessageAsked(2283);
        CUnit set;
        // The mode's number keeps the names of the two passes apart; otherwise the second would
        // find the set of the first.
        const std::string unit = "flat" + std::to_string(later),
                          next = "tray" + std::to_string(later);
        ASSERT_EQ(CUnit::CreateUnitSetSimple(set, unit.c_str(), unit.c_str(), UOM_CREATE_VISIBLE),
                  Result::ok);
        FormWinTag& form = *EdListDoEdit(GetUnitListPtr(), 0, set.GetRecNum());
        SetMode(later);
        form.Enter(UnitForm::baseNameField, next.c_str());
        EXPECT_TRUE(person.messages.empty()) << LastMessage();
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        // The set's name still follows its unit, as it does in the simple mode in which the form
        // was opened.
        EXPECT_EQ(Unit(set.GetRecNum()).GetName(), "By the " + next);
    }
}

TEST_F(UnitSetTest, ABaseUnitNeedsNoRatio) {
    const int heap = Add<CUnit>("Heap");
    CUnit lump(newRecNum, featureSeparateEdit);
    lump.SetName("lump");
    lump.SetAbbv("lp");
    lump.SetParent(Unit(heap));
    // Saved without a ratio, which a unit may lack when it becomes the base of its set.
    ASSERT_EQ(lump.Save(), Result::ok);
    CUnit edited(heap, featurePlain);
    edited.SetBaseRecNum(lump.GetRecNum());
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(EdListVerify(GetUnitListPtr(), false), 0);

    SetOneTimeMessageAsked(2288);
    FormWinTag& form = *EdListDoEdit(GetUnitListPtr(), 0, heap);
    form.Enter(UnitForm::setNameField, "Pile");
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
}

TEST_F(UnitSetTest, AUnitThatARepairBroughtBackIsCompletedOrRemovedInTheForm) {
    SetOneTimeMessageAsked(2288);
    for (const bool isRemoved : {true, false}) {
        CUnit count(set, featurePlain);
        // The default has to name the dozen before its record is deleted: from that the repair
        // knows which set it belongs to, but not its ratio.
        count.SetAreaUnit(UOM_AREA_PURCHASE, dozen);
        ASSERT_EQ(count.Save(), Result::ok);
        EXPECT_OK(Db().Execute("DELETE FROM units WHERE recnum = " + std::to_string(dozen)));
        Reopen();
        EXPECT_EQ(EdListVerify(GetUnitListPtr(), true), 0);
        EXPECT_TRUE(Unit(dozen).GetRatio().IsNeverSet()) << "Nobody knows it.";

        FormWinTag& form = *EdListDoEdit(GetUnitListPtr(), 0, set);
        TeskTableTag& table = TableOf(form, UnitForm::unitsTable);
        short column = 1;
        // Row 1 is the dozen that came back, after the box in row 0. Both passes fill it in; when
        // it is then deleted, the entries are thrown away and its ratio remains unset.
        for (const char* cell : {"dozen", "dz", "12"}) table.Enter(1, column++, cell);
        if (isRemoved) table.Delete(1);
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(Unit(dozen).GetRatio().IsNeverSet(), isRemoved);
        EXPECT_EQ(Unit(set).GetAreaUnit(UOM_AREA_PURCHASE) == dozen, !isRemoved);
    }
    EXPECT_EQ(UnitsOf(set), "box=6 dozen=12 each=1");
    EXPECT_EQ(Find("Count:dozen"), dozen);
}
