/*
 * Checks the dated rates of workers' compensation codes, from the bare history up to the stored
 * code. A history holds entries of an effective date and a rate, and the rate of a day is that of
 * the latest entry on or before it. The first tests use histories in memory; the later ones write
 * them for a record, reopen the file and read them back through CWorkersCompCode. Save is where a
 * code's rules on negative rates and on the exempt code are enforced, so those tests look at its
 * result.
 */
#include <memory>

#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/actions.h"
#include "platform/toolbench/date_bounds.h"
#include "tests/payroll/payroll.h"

namespace {

// Counts from today, since what is the current and what the next rate depends on the system date.
// Fixed dates would pass from one to the other in time.
DateType32 Day(int fromToday) { return DateAdd(GetSystemDate(), fromToday); }

// A file number other than that of the workers' compensation codes, to show that a history isn't
// tied to them.
constexpr long otherFile = 56;

}  // namespace

TEST(RateHistory, KnowsTheRateOfEachDay) {
    RateHistory history(otherFile, true, 0);
    BalType rate;
    DateType32 date;
    EXPECT_EQ(history.Get(Day(0), rate, date), Result::fail);
    EXPECT_EQ(history.GetNextRate(rate, date), RateHistory::none);
    EXPECT_EQ(rate.flags, '0');
    // The only entry lies 30 days ahead, so there is still no current rate.
    history.Add({Day(30), Cents(200)});
    EXPECT_EQ(history.GetCurrentRate(rate, date), RateHistory::none);
    history.Add({Day(-30), Cents(100)});
    history.Add({Day(-30), Cents(140)});
    history.Set(Day(-30), Cents(150));

    // Four calls leave three entries on two dates, so one day can hold two of them. From that day
    // on, the rate is the 150 that Set gave last.
    EXPECT_EQ(history.GetEntries().size(), 3u);
    // The day before the first entry has no rate. Day 29 still has the 150, and day 30 is the
    // first with 200.
    EXPECT_TRUE(IsNoRate(history.GetRate(Day(-31))));
    EXPECT_EQ(history.GetRate(Day(29)), Cents(150));
    EXPECT_EQ(history.GetRate(Day(30)), Cents(200));
    EXPECT_EQ(history.GetNextRate(rate, date), Result::ok);
    EXPECT_EQ(date, Day(30));
    // Today has a rate, but no entry begins today. Remove wants the exact date of an entry.
    EXPECT_EQ(history.Remove(Day(0)), Result::fail);
}

TEST(RateHistory, ListsEachRateWithItsLastDay) {
    RateHistory history(otherFile, true, 0);
    // Given out of order, and dates are written as day, month, year. The iterator below must still
    // return the rates as 1, 2, 3.
    history.SetEntries(
        {{{1, 7, 2024}, Cents(3)}, {{1, 1, 2023}, Cents(1)}, {{1, 1, 2024}, Cents(2)}});
    DateType32* ends = nullptr;
    // The range ends before it begins, so it holds nothing.
    EXPECT_EQ(history.GetRateHistory({2, 1, 2024}, {1, 1, 2023}, nullptr, &ends, nullptr), 0);
    // Both bounds count. The entry of 1 January 2024 lasts until 30 June, the day before the next
    // one begins, and the last entry has no successor and lasts until HighDate.
    ASSERT_EQ(history.GetRateHistory({1, 1, 2024}, {1, 7, 2024}, nullptr, &ends, nullptr), 2);
    // The array belongs to the caller, who has to free it with delete[].
    const std::unique_ptr<DateType32[]> owned(ends);
    EXPECT_EQ(ends[0], (DateType32{30, 6, 2024}));
    EXPECT_EQ(ends[1], HighDate);

    RateHistoryIterator lines(&history);
    DateType32 start, end;
    BalType rate;
    int count = 0;
    // An unset start date is the sign that the rates are used up.
    for (lines.GetFirstRate(start, end, rate); start.IsSet(); lines.GetNextRate(start, end, rate)) {
        EXPECT_EQ(rate, Cents(++count));
    }
    EXPECT_EQ(count, 3);
}

TEST_F(PayrollTest, StoredHistoriesLoseTheRatesOfADay) {
    const int first = Add<CWorkersCompCode>("8810"), second = Add<CWorkersCompCode>("5403");
    for (const long file : {RateHistory::workersCompFile, otherFile}) {
        RateHistory both(file, true, 0), one(file, true, 0);
        both.SetEntries({{Day(-9), Cents(1)}, {Day(-2), Cents(2)}});
        one.Add({Day(-2), Cents(3)});
        ASSERT_TRUE(both.WriteToDisk(first) && one.WriteToDisk(second));
        // Called on an empty history, because it works on the whole file: it takes the entries of
        // that day from each record. The first code keeps its older rate, and the second, which
        // had no other, is left without a history.
        ASSERT_TRUE(RateHistory(file, true, 0).RemoveRateHistoryData(Day(-2)));
        Reopen();
        ASSERT_TRUE(both.ReadFromDisk(first));
        EXPECT_EQ(both.GetEntries(), std::vector{EffectiveRate(Day(-9), Cents(1))});
        EXPECT_FALSE(one.ItemHasRateHistoryData(second));
    }
    // With the entry of two days ago gone, the one of nine days ago is in effect again.
    EXPECT_EQ(CWorkersCompCode(first, featurePlain).GetCurrentRate(), Cents(1));
}

TEST_F(PayrollTest, ACodeHasOneRateAheadAtMost) {
    CWorkersCompCode code(0, featurePlain);
    code.SetName("8810 Clerical work");
    // A long name is cut, while a description of 32 characters is refused.
    EXPECT_STREQ(code.GetName(), "8810 Clerical");
    EXPECT_EQ(code.SetDescription(std::string(32, 'x')), WorkersCompResult::descriptionTooLong);
    EXPECT_TRUE(IsNoRate(code.GetCurrentRate()));
    code.SetRateAndEffectiveDate(Day(-5), Cents(150));
    code.SetRateAndEffectiveDate(Day(10), Cents(200));
    // Takes the place of the rate for day 10. That is why day 15 has 150 below and not 200.
    code.SetRateAndEffectiveDate(Day(20), Cents(250));
    ASSERT_EQ(code.Save(), Result::ok);

    Reopen();
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        CWorkersCompCode stored(code.GetRecNum(), feature);
        EXPECT_EQ(stored.GetCurrentRate(), Cents(150));
        EXPECT_EQ(stored.GetEffectiveDateOfNextRate(), Day(20));
        EXPECT_EQ(stored.GetRateInEffect(Day(15)), Cents(150));
    }
    const CWorkersCompCode listed(code.GetRecNum(), featurePlain);
    EXPECT_EQ(listed.GetNextRate(), Cents(250));
    EXPECT_FALSE(listed.HasDiskData()) << "the row knows it by now";

    CWorkersCompCode edited(code.GetRecNum(), featurePlain);
    // A null date without a rate takes away the rate ahead. The current rate stays, and the object
    // that was made before this edit sees the change, too.
    edited.SetRateAndEffectiveDate(NullDate, noMoneyRate);
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_TRUE(IsNoRate(listed.GetNextRate()));
    EXPECT_EQ(listed.GetEffectiveDateOfCurrentRate(), Day(-5));
}

TEST_F(PayrollTest, CodeStoresNoNegativeRate) {
    CWorkersCompCode code(Add<CWorkersCompCode>("8810"), featurePlain);
    code.SetRateAndEffectiveDate(Day(-5), Cents(-150));
    EXPECT_EQ(code.Save(), WorkersCompResult::rateNegative);
    // Writes the code without the check that Save has just made, which puts a negative rate into
    // the file for the tests below.
    ASSERT_TRUE(code.WriteToDisk());
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        CWorkersCompCode stored(code.GetRecNum(), feature);
        // The texts differ so that each round has something to save. A code with a stored negative
        // rate can still be edited, but a new negative rate is refused.
        stored.SetDescription(feature == featurePlain ? "Clerks" : "Clerical work");
        EXPECT_EQ(stored.Save(), Result::ok);
        stored.AddNewRate(Cents(-1), Day(9));
        EXPECT_EQ(stored.Save(), WorkersCompResult::rateNegative);
    }
}

TEST_F(PayrollTest, TheExemptCodeIsMadeOnceAndStays) {
    CWorkersCompCode other(Add<CWorkersCompCode>("8810"), featurePlain), exempt, again;
    CWorkersCompCode rated(newRecNum, featurePlain);
    EXPECT_EQ(rated.SetName("Exempt"), Result::ok);
    EXPECT_EQ(rated.SetRateAndEffectiveDate(GetSystemDate(), Cents(150)), Result::ok);
    // Nobody can make a code called Exempt that has a rate.
    EXPECT_EQ(rated.Save(), Result::fail);
    ASSERT_EQ(CWorkersCompCode::GetExemptCode(exempt), Result::ok);
    // The second call must find the code of the first, so the list holds one Exempt.
    ASSERT_EQ(CWorkersCompCode::GetExemptCode(again), Result::ok);
    EXPECT_EQ(Names(GetWorkersCompCodeListPtr()), "8810 Exempt");
    EXPECT_EQ(again, exempt);
    EXPECT_EQ(exempt.GetRateHistory(nullptr, nullptr, nullptr), 2);
    EXPECT_FALSE(IsNoRate(exempt.GetRateInEffect(LowDate)));
    EXPECT_TRUE(exempt.InUse(true));
    EXPECT_NE(LastMessage().find("Exempt can't be deleted"), std::string::npos);
    EXPECT_FALSE(exempt.DeleteElement());
    exempt.SetName("8811");
    EXPECT_EQ(exempt.Save(), Result::fail);
    // Drops the refused name, so that the merge below is tried with the code as it is stored.
    exempt.DropChanges();
    long reason = 0;
    EXPECT_EQ(other.CanMerge(exempt, reason), mergeRefused);
    const std::size_t told = person.messages.size();
    EXPECT_FALSE(OnEdListDoMerge(other.GetList(), 0, &other, &exempt, 21));
    EXPECT_GT(person.messages.size(), told);
    // The other code is still there to be deleted, so the refused merge hasn't used it up.
    EXPECT_TRUE(other.DeleteElement());
}

// A typed code with this name, in whatever case, is taken over instead of getting a double. Its
// name is put right, its rate becomes zero and the rate ahead goes.
TEST_F(PayrollTest, ACodeThatWasTypedAsExemptBecomesTheExemptOne) {
    CWorkersCompCode typed(Add<CWorkersCompCode>("exempt"), featurePlain), exempt;
    EXPECT_EQ(typed.SetRateAndEffectiveDate(GetSystemDate(), Cents(150)), Result::ok);
    EXPECT_EQ(typed.SetRateAndEffectiveDate(Day(10), Cents(200)), Result::ok);
    ASSERT_EQ(typed.Save(), Result::ok);
    SetServerMode(true);
    EXPECT_EQ(CWorkersCompCode::GetExemptCode(exempt), Result::ok);
    // The mode outlives the test, so it has to be set back. The check before it is an EXPECT,
    // which goes on after a failure and doesn't skip this line.
    SetServerMode(false);
    EXPECT_EQ(exempt, typed);
    EXPECT_EQ(Names(GetWorkersCompCodeListPtr()), "Exempt");
    EXPECT_TRUE(exempt.GetCurrentRate().IsZero());
    EXPECT_TRUE(IsNoRate(exempt.GetNextRate()));
}
