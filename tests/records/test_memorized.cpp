// What is particular to memorized transactions and memorized reports.
#include <fstream>
#include <iterator>

#include "lists/currency/el_ccurrency.h"
#include "lists/memorized/el_cmrpt.h"
#include "lists/memorized/el_cmtrn.h"
#include "platform/hostframe/modes.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

namespace {

// Empty text has to parse too: the tables below write it for a date that is not set, and such a
// date prints back as empty text.
DateType32 Date(const char* text) {
    DateType32 date;
    EXPECT_TRUE(StringToDate(text, date)) << text;
    return date;
}

class MemorizedTest : public ListTest {
  protected:
    // Hands the group back after it is saved, so that it can serve as a parent at once; SetParent
    // turns down a parent that is new. The check is an EXPECT because an ASSERT leaves the
    // function without a value, which does not compile in one that returns something.
    template <class Element>
    static Element AddGroup(const char* name) {
        Element group(0, featurePlain);
        group.SetName(name);
        group.SetIsGroup(true);
        EXPECT_EQ(group.Save(), Result::ok);
        return group;
    }
    // Reads the file through stream buffer iterators, which keep spaces and line breaks, since the
    // callers compare whole runs of lines.
    std::string Dump(CAbstractEdListElement& element) {
        const std::string file = folder / "dump.txt";
        element.DumpData(file.c_str());
        std::ifstream in(file);
        return {std::istreambuf_iterator<char>(in), {}};
    }
};

}  // namespace

// Each case takes two steps, because a single one can't show whether the wanted day survives a
// short month. From 1/31 with day 31, monthly gives 2/28 and then 3/31; with day 0 the 28 is
// carried on and the second step gives 3/28.
TEST_F(MemorizedTest, TheScheduleGoesOnByItsFrequency) {
    const struct {
        MTransFreqType frequency;
        // The day of the month to come back to, or 0 for none. A daily step pays no attention to
        // it: that case has 5 here and still goes from 12/31 to 01/01 and 01/02.
        char day;
        // A space follows each of the two dates, so two spaces alone mean that both steps left the
        // date unset. That is expected for the frequency never, for the number 11, and for a
        // monthly step with no date to start from.
        const char *from, *then;
    } cases[] = {
        {MTRANS_NEVER, 0, "1/31/2027", "  "},
        {MTransFreqType{11}, 0, "1/31/2027", "  "},
        {MTRANS_DAILY, 5, "12/31/2026", "01/01/2027 01/02/2027 "},
        {MTRANS_WEEKLY, 0, "2/25/2028", "03/03/2028 03/10/2028 "},
        {MTRANS_EVERY_TWO_WEEKS, 0, "1/20/2027", "02/03/2027 02/17/2027 "},
        {MTRANS_EVERY_FOUR_WEEKS, 0, "1/20/2027", "02/17/2027 03/17/2027 "},
        {MTRANS_MONTHLY, 31, "1/31/2027", "02/28/2027 03/31/2027 "},
        {MTRANS_MONTHLY, 0, "1/31/2027", "02/28/2027 03/28/2027 "},
        {MTRANS_MONTHLY, 31, "", "  "},
        {MTRANS_EVERY_TWO_MONTHS, 31, "12/31/2026", "02/28/2027 04/30/2027 "},
        {MTRANS_EVERY_TWO_MONTHS, 30, "12/30/2026", "02/28/2027 04/30/2027 "},
        {MTRANS_QUARTERLY, 30, "11/30/2026", "02/28/2027 05/30/2027 "},
        {MTRANS_TWICE_A_YEAR, 31, "8/31/2026", "02/28/2027 08/31/2027 "},
        {MTRANS_YEARLY, 29, "2/28/2027", "02/29/2028 02/28/2029 "},
    };
    for (const auto& c : cases) {
        CMTrans rent(0, featurePlain);
        rent.SetNextDate(Date(c.from));
        // Set after the date, so that the day from the table is the one in force when the steps
        // begin.
        rent.SetOrigDay(c.day);
        std::string dates;
        for (int step = 0; step < 2; ++step) {
            // Leap years count. Yearly with day 29 goes from 2/28/2027 to 2/29/2028 and back to
            // 2/28/2029, and a week after 2/25/2028 is 3/3, as that February has 29 days.
            rent.CalcNextDate(c.frequency);
            dates += DateToString(rent.GetNextDate()) + " ";
        }
        EXPECT_EQ(dates, c.then) << "frequency " << c.frequency;
    }
}

// The day follows the date instead of sticking to the saved one: after a save with the 15th, a new
// date of 1/20 makes the monthly step 2/20. The weekly step moves the day as well, to 2/27, so the
// last monthly step gives 3/27 and not 3/20.
TEST_F(MemorizedTest, ANewDateMovesTheDayOfTheMonth) {
    CMTrans rent(Add<CMTrans>("Rent"), featurePlain);
    rent.SetNextDate(Date("1/15/2027"));
    ASSERT_EQ(rent.Save(), Result::ok);
    rent.SetNextDate(Date("1/20/2027"));
    rent.CalcNextDate(MTRANS_MONTHLY);
    EXPECT_EQ(rent.GetNextDate(), Date("2/20/2027"));
    rent.CalcNextDate(MTRANS_WEEKLY);
    rent.CalcNextDate(MTRANS_MONTHLY);
    EXPECT_EQ(rent.GetNextDate(), Date("3/27/2027"));
}

// The first step takes over the subsequent date, and from then on the 15th and the 31st alternate.
// A day is cut to the length of its month only for that month: 31 becomes 2/28 and is 3/31 again
// afterwards, so the original days have to be kept apart from the dates.
TEST_F(MemorizedTest, TwiceAMonthTwoDaysTakeTurns) {
    CMTrans wages(0, featurePlain);
    wages.SetNextDate(Date("1/15/2027"));
    wages.SetSubseqDate(Date("1/31/2027"));
    wages.SetOrigDay(15);
    wages.SetSubseqOrigDay(31);
    for (const char* due : {"1/31/2027", "2/15/2027", "2/28/2027", "3/15/2027", "3/31/2027"}) {
        wages.CalcNextDate(MTRANS_TWICE_A_MONTH);
        EXPECT_EQ(wages.GetNextDate(), Date(due)) << due;
    }
}

// A transaction entered with its group needs no date of its own, but a group with the same
// settings does. For twice a month the subsequent date may fall on the next date but not before
// it, and 2/6 is too late after 1/5, being more than a month away.
TEST_F(MemorizedTest, AScheduleNeedsItsDates) {
    const struct {
        bool isGroup;
        MTransEnterType enter;
        MTransFreqType frequency;
        const char *next, *subsequent;
        ResultCode result;
        // What GetErrorStringForResult reports as focus: 4804 when the next date is missing, 4807
        // for trouble with the subsequent date, 0 when the save succeeds.
        short focus;
    } cases[] = {
        {false, MTRANS_REMIND, MTRANS_NEVER, "", "", Result::ok, 0},
        {false, MTRANS_REMIND, MTRANS_DAILY, "", "", MTransResult::noNextDate, 4804},
        {false, MTRANS_WITH_GROUP, MTRANS_DAILY, "", "", Result::ok, 0},
        {true, MTRANS_WITH_GROUP, MTRANS_DAILY, "", "", MTransResult::noNextDate, 4804},
        {false, MTRANS_AUTOMATIC, MTRANS_TWICE_A_MONTH, "1/5/27", "", MTransResult::noSubseqDate,
         4807},
        {false, MTRANS_AUTOMATIC, MTRANS_TWICE_A_MONTH, "1/5/27", "1/4/27",
         MTransResult::subseqDateTooEarly, 4807},
        {false, MTRANS_AUTOMATIC, MTRANS_TWICE_A_MONTH, "1/5/27", "2/6/27",
         MTransResult::subseqDateTooLate, 4807},
        {false, MTRANS_AUTOMATIC, MTRANS_TWICE_A_MONTH, "1/5/27", "1/5/27", Result::ok, 0},
    };
    for (const auto& c : cases) {
        CMTrans rent(0, featurePlain);
        rent.SetName("Rent");
        rent.SetIsGroup(c.isGroup);
        rent.SetEnterType(c.enter);
        rent.SetFreq(c.frequency);
        rent.SetNextDate(Date(c.next));
        rent.SetSubseqDate(Date(c.subsequent));
        EXPECT_EQ(rent.Save(), c.result);
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        rent.GetErrorStringForResult(c.result, text, help, focus);
        EXPECT_EQ(focus, c.focus);
        // The buffer starts out empty, so text in it can only come from the call; a good result
        // must leave it empty.
        EXPECT_EQ(*text != 0, c.result != Result::ok);
    }
    // Three of the eight cases save, and a refused one leaves no row behind. The three share a
    // name, which reports in one place may not do.
    EXPECT_EQ(Names(GetMTransListPtr()), "Rent Rent Rent");
}

TEST_F(MemorizedTest, OnlyTimeUsesUpASchedule) {
    CMTrans rent(0, featurePlain);
    rent.SetName("Rent");
    rent.SetEnterType(MTRANS_AUTOMATIC);
    rent.SetFreq(MTRANS_MONTHLY);
    rent.SetNextDate(Date("1/5/27"));
    rent.SetNumLeft(0);
    // A schedule can't be saved for the first time with nothing left to enter.
    EXPECT_EQ(rent.Save(), MTransResult::noneLeft);
    rent.SetNumLeft(1);
    EXPECT_EQ(rent.Save(), Result::ok);
    rent.SetNumLeft(0);
    // WriteToDisk does not apply the check that Save has just made, so the count can run down to
    // 0. Once that 0 is stored, Save accepts it, and a used-up transaction can still be renamed.
    EXPECT_TRUE(rent.WriteToDisk()) << "as automatic entry does";
    rent.SetName("Last year's rent");
    EXPECT_EQ(rent.Save(), Result::ok);
}

// Joining a group takes the schedule away: the member reads back as entered with its group, never
// due, and without a date or an original day.
TEST_F(MemorizedTest, ATransactionInAGroupIsReadWithoutASchedule) {
    CMTrans rent(Add<CMTrans>("Rent"), featurePlain);
    Add<CMTrans>("Phone");
    rent.SetEnterType(MTRANS_AUTOMATIC);
    rent.SetFreq(MTRANS_EVERY_TWO_MONTHS);
    rent.SetNextDate(Date("1/31/2027"));
    rent.SetOrigDay(31);
    ASSERT_EQ(rent.Save(), Result::ok);
    Reopen();
    const CMTrans alone(rent.GetRecNum(), featurePlain);
    EXPECT_EQ(alone.GetFreq(), MTRANS_EVERY_TWO_MONTHS);
    EXPECT_EQ(alone.GetEnterType(), MTRANS_AUTOMATIC);
    // Reading the frequency and the enter type above must not have loaded the disk data.
    EXPECT_FALSE(alone.GetIsGroup() || alone.HasDiskData());

    CMTrans moved(rent.GetRecNum(), featurePlain);
    ASSERT_EQ(moved.SetParent(AddGroup<CMTrans>("Monthly")), Result::ok);
    ASSERT_EQ(moved.Save(), Result::ok);
    EXPECT_EQ(Names(GetMTransListPtr()), "Monthly Rent Phone");
    const auto expectNoSchedule = [&](FeatureType feature) {
        const CMTrans member(rent.GetRecNum(), feature);
        EXPECT_STREQ(member.GetParent().GetName(), "Monthly");
        EXPECT_EQ(member.GetEnterType(), MTRANS_WITH_GROUP);
        EXPECT_EQ(member.GetFreq(), MTRANS_NEVER);
        EXPECT_EQ(member.GetNextDate(), NullDate);
        EXPECT_EQ(member.GetOrigDay(), 0);
    };
    // From the row, and then from a record that another program has given a schedule.
    expectNoSchedule(featurePlain);
    Reopen();
    expectNoSchedule(featurePlain);
    // There is no WHERE, so the group and Phone get the schedule too. Rent is the one looked at:
    // it is in a group, so the stored values must not show.
    EXPECT_OK(Db().Execute("UPDATE memorized_transactions SET frequency = 6, enter_type = 2"));
    expectNoSchedule(featureSeparateEdit);
}

// SetParent itself turns down a parent that is new, while depth and loops are found out by Save.
// Phone under Rent would be a third level, since Rent is already in Monthly, and so would Rent
// once Monthly went into All.
TEST_F(MemorizedTest, GroupsHaveOneLevel) {
    CMTrans monthly = AddGroup<CMTrans>("Monthly"), rent(Add<CMTrans>("Rent"), featurePlain);
    rent.SetParent(monthly);
    ASSERT_EQ(rent.Save(), Result::ok);
    CMTrans deeper(Add<CMTrans>("Phone"), featurePlain);
    EXPECT_EQ(deeper.SetParent(CMTrans(newRecNum, featurePlain)), ListResult::parentIsNew);
    deeper.SetParent(rent);
    EXPECT_EQ(deeper.Save(), ListResult::tooDeep);
    monthly.SetParent(AddGroup<CMTrans>("All"));
    EXPECT_EQ(monthly.Save(), ListResult::tooDeep);
    monthly.SetParent(monthly);
    // A group under itself has its own result, which must win over tooDeep.
    EXPECT_EQ(monthly.Save(), ListResult::parentIsBelow);
}

TEST_F(MemorizedTest, CodePutsThingsOnlyIntoGroups) {
    CMTrans first(Add<CMTrans>("Rent"), featurePlain), second(Add<CMTrans>("Phone"), featurePlain);
    EXPECT_EQ(first.GetNumLeft(), mTransNoLimit);
    second.SetParent(first);
    // A parent that is no group gets the general failure along with a message, not one of the list
    // results used for depth.
    EXPECT_EQ(second.Save(), Result::fail);
    EXPECT_EQ(LastMessage(), "A memorized transaction can only be put into a group.");

    CMemRpt group = AddGroup<CMemRpt>("Mine"), report(Add<CMemRpt>("Balance"), featurePlain);
    report.SetParent(group);
    EXPECT_EQ(report.Save(), Result::ok);
    group.SetParent(AddGroup<CMemRpt>("Ours"));
    EXPECT_TRUE(Result::Failed(group.Save()));
    // A group without members is refused inside another one as well, so being a group is what
    // counts, not having something in it.
    CMemRpt empty = AddGroup<CMemRpt>("Empty");
    empty.SetParent(group);
    EXPECT_EQ(empty.Save(), Result::fail);
    // The rule also holds when the element changes instead of its parent: a report in a group
    // can't become a group, and further down a group with a transaction in it can't stop being
    // one.
    report.SetIsGroup(true);
    EXPECT_EQ(report.Save(), Result::fail);
    CMTrans monthly = AddGroup<CMTrans>("Monthly");
    second.SetParent(monthly);
    EXPECT_EQ(second.Save(), Result::ok);
    monthly.SetIsGroup(false);
    EXPECT_EQ(monthly.Save(), Result::fail);

    CMTrans used(newRecNum, featurePlain);
    EXPECT_EQ(used.GetNumLeft(), mTransNoLimit);
    used.SetName("Used");
    // Zero left is accepted here because no schedule has been set; with a frequency and automatic
    // entry the same value is refused.
    used.SetNumLeft(0);
    EXPECT_EQ(used.Save(), Result::ok);
    EXPECT_EQ(used.GetNumLeft(), 0);
}

// Setting no currency leaves 0 while multi-currency is off. Once it is on, the same call stores
// the home currency, 7, in a transaction, but still 0 in a group. The 7 is read from the disk
// data, as no currency with that number is added here.
TEST_F(MemorizedTest, AmongCurrenciesATransactionHasTheHomeCurrencyAndAGroupNone) {
    CMTrans rent(0, featurePlain), group = AddGroup<CMTrans>("Monthly");
    const CCurrency none(0, featurePlain);
    PrefsTag* preferences = PrefGetPrefHandleRef();
    preferences->SetHomeCurrency(ElementRef(OvEnumerations::EL_CURRENCY, 7));
    rent.SetCurrency(none);
    EXPECT_EQ(rent.GetCurrency().GetRecNum(), 0);
    preferences->SetUseMultiCurrency(true);
    rent.SetCurrency(none);
    group.SetCurrency(none);
    EXPECT_EQ(static_cast<const MTransType*>(rent.GetDiskDataPtr())->currency, 7);
    EXPECT_EQ(group.GetCurrency().GetRecNum(), 0);
}

TEST_F(MemorizedTest, ANewTransactionHasNoLimitAndIsDumped) {
    CMTrans rent(0, featureSeparateEdit);
    ASSERT_EQ(rent.InitializeListData(), Result::ok);
    // The copy kept for comparison has to hold the default count too, not just the data being
    // edited.
    EXPECT_EQ(static_cast<const CMTrans*>(rent.GetOldEditData())->GetNumLeft(), 32766);
    rent.SetName("  Rent");
    rent.SetTView(TVIEW_CHECK);
    rent.SetAmount(BalCreate(BalType::positive, 950, 50));
    ASSERT_EQ(rent.Save(), Result::ok);
    const std::string dump = Dump(rent);
    // The dump is checked in three pieces, leaving out the parent and the time stamps between
    // them. The name loses its leading spaces, and 950 with 50 is written as 950.50.
    for (const char* part :
         {"\n<MemTxnObject>\n<Name>Rent</Name>\n<RecNum>1</RecNum>\n<ParentRef>",
          "</ModTimeStamp>\n<TransactionType>Check</TransactionType>\n<amount>950.50</amount>\n"
          "<frequency>Never</frequency>\n",
          "<numLeft>32766</numLeft>\n<daysInAdvance>0</daysInAdvance>\n</MemTxnObject>\n"}) {
        EXPECT_NE(dump.find(part), dump.npos) << dump;
    }
}

TEST_F(MemorizedTest, AFileFromBeforeTheSchedulesKeepsItsTransactions) {
    const int rent = Add<CMTrans>("Rent");
    // Rebuilds the table with just the columns named here, so that the amount and the schedule
    // have no place in it. Reopening must bring the missing columns back: the amount then reads as
    // blank, and a new count can be saved.
    EXPECT_OK(Db().Execute(
        "CREATE TABLE former AS SELECT recnum, change, name, delete_count, deleted, inactive,"
        " to_be_deleted, created, modified, source_account_id FROM memorized_transactions;"
        "DROP TABLE memorized_transactions; ALTER TABLE former RENAME TO memorized_transactions"));
    Reopen();
    CMTrans kept(rent, featureSeparateEdit);
    EXPECT_STREQ(kept.GetName(), "Rent");
    EXPECT_TRUE(kept.GetAmount().IsBlank());
    kept.SetNumLeft(3);
    EXPECT_EQ(kept.Save(), Result::ok);
}

// A name has to be unique only within its group or outside the groups: the same one is accepted
// once in each place and refused the second time. Names are cut to 79 characters without an error,
// so two long ones that differ only after that would clash.
TEST_F(MemorizedTest, ReportsOfOneGroupHaveDifferentNames) {
    const CMemRpt group = AddGroup<CMemRpt>("Savings");
    const std::string name(90, 'x');
    const auto save = [&](bool inGroup) {
        CMemRpt report(0, featurePlain);
        EXPECT_EQ(report.SetName(name.c_str()), Result::ok);
        EXPECT_EQ(report.GetName(), name.substr(0, 79));
        if (inGroup) report.SetParent(group);
        return report.Save();
    };
    EXPECT_EQ(save(false), Result::ok);
    EXPECT_EQ(save(true), Result::ok);
    EXPECT_EQ(save(false), ListResult::nameExists);
    EXPECT_EQ(save(true), ListResult::nameExists);
    EXPECT_EQ(CMemRpt(0, featurePlain).Save(), ListResult::nameEmpty);
}

TEST_F(MemorizedTest, AReportIsMadeFromAnotherAndSharedWithoutALock) {
    CMemRpt given(0, featurePlain), report(0, featurePlain);
    given.SetName("Sales");
    given.SetSize(40000);
    given.SetMemRptRecNum(12);
    EdListAddNewMiscData extra(&given);
    // The new report takes over the name, size and report number of the given one, which is itself
    // never saved, so the name is still free.
    ASSERT_TRUE(report.SetupOrvaAdd(nullptr, 0, 0, &extra));
    ASSERT_EQ(report.Save(), Result::ok);

    SetServerMode(true);
    // In server mode changing the kind of a report needs a write lock, while sharing it does not.
    EXPECT_EQ(report.SetIsGroup(true), ListResult::noWriteLock);
    EXPECT_EQ(report.SetIsShare(true), Result::ok);
    SetServerMode(false);
    // A second object for the record sees the change before WriteToDisk, while the first object
    // still holds it. The change made on the temporary below is never written and goes away with
    // it.
    EXPECT_TRUE(CMemRpt(report.GetRecNum(), featurePlain).GetIsShare());
    ASSERT_TRUE(report.WriteToDisk());
    CMemRpt(report.GetRecNum(), featurePlain).SetIsShare(false);
    EXPECT_TRUE(CMemRpt(report.GetRecNum(), featurePlain).GetIsShare()) << "that was dropped";
    Reopen();
    CMemRpt read(report.GetRecNum(), featurePlain);
    EXPECT_TRUE(read.GetIsShare());
    EXPECT_TRUE(Dump(read).ends_with(
        "<IsGroup>0</IsGroup>\n<MemRptRecNum>12</MemRptRecNum>\n<DiskSize>40000</DiskSize>\n"
        "</MemorizedReportObject>\n"));
}

// This number gives an object with an empty name whichever feature it is opened with, and without
// loading disk data, though nothing was saved under it.
TEST_F(MemorizedTest, TheUnstoredGroupHasNoRecord) {
    for (const FeatureType feature : {featurePlain, featureSeparateEdit, featureReadOnlyDisk}) {
        const CMemRpt group(CMemRpt::unstoredGroup, feature);
        EXPECT_EQ(group.GetRecNum(), 0x7FFFFC19);
        EXPECT_EQ(group.GetPopupStringsFormat(), 1);
        EXPECT_STREQ(group.GetName(), "");
        EXPECT_FALSE(group.HasDiskData());
    }
}
