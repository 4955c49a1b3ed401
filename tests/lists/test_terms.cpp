// Payment terms: due and discount dates, right to the day.
#include "lists/names/el_cname.h"
#include "lists/small/el_cterm.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

// Checks CTerm, which turns a date into a due date and a discount date, and which stores, guards
// and upgrades the settings behind them. The date tests fill a CTerm made for record 0, work out
// the due date first and hand it to the discount calculation. Other tests save or store records,
// call Reopen and read them back through a fresh CTerm. Date and Percent turn the text of the
// cases into values and report text that can't be read without ending the test.
class TermTest : public ListTest {
  protected:
    static DateType32 Date(const char* text) {
        DateType32 date;
        EXPECT_TRUE(StringToDate(text, date)) << text;
        return date;
    }
    static BalType Percent(const char* text) {
        BalType percentage;
        EXPECT_TRUE(String2Bal(text, BalType::percentage, percentage)) << text;
        return percentage;
    }
};

// The expected dates count real calendar days. 30 days from 01/31/2027 pass the 28 days of
// February and end on 03/02, while in 2028 the 29th makes it 03/01. Negative days count backwards:
// -1 from 03/01/2028 is 02/29.
TEST_F(TermTest, StandardTermsCountDays) {
    // A percentage of 0 doesn't take the discount date away here: the case with 60 and 10 days
    // still expects 12/25/2027. Date-driven terms differ, as the end of the next test shows.
    const struct {
        short dueDays, discountDays;
        const char *percent, *date, *due, *discount;
    } cases[] = {
        {30, 10, "2", "01/31/2027", "03/02/2027", "02/10/2027"},
        {30, 10, "2", "01/31/2028", "03/01/2028", "02/10/2028"},
        {0, 0, "2", "02/28/2027", "02/28/2027", "02/28/2027"},
        {-1, 0, "", "03/01/2028", "02/29/2028", ""},
        {60, 10, "0", "12/15/2027", "02/13/2028", "12/25/2027"},
        {30, 10, "2", "", "", ""},
    };
    for (const auto& c : cases) {
        CTerm terms(0, featurePlain);
        terms.SetStdDueDays(c.dueDays, CBFunctor0());
        terms.SetStdDiscDays(c.discountDays, CBFunctor0());
        terms.SetDiscPerc(Percent(c.percent), CBFunctor0());
        DateType32 due, discount;
        terms.CalculateDueDate(&due, Date(c.date));
        // Needs the due date from the call above, so the two calculations can't change places.
        terms.CalculateDiscountDate(&discount, Date(c.date), due);
        EXPECT_EQ(DateToString(due), c.due) << c.date;
        EXPECT_EQ(DateToString(discount), c.discount) << c.date;
    }
}

// The due date is the first due day that is at least the minimum days away. With day 10 and 5
// days, 03/05 reaches 03/10 and stays in March, but 03/07 reaches 03/12 and moves on to 04/10. A
// day the month lacks becomes its last one, so 31 gives 04/30.
TEST_F(TermTest, DateDrivenTermsNameDaysOfTheMonth) {
    // The discount dates fit the latest discount day that isn't after the due date. For 05/12 with
    // a due date of 06/10, day 20 would be 06/20, which is too late, so it is 05/20. It can even
    // lie before the starting date: 12/08 gives 12/01.
    const struct {
        short dueDay, minimumDays, discountDay;
        const char *date, *due, *discount;
    } cases[] = {
        {31, 0, 31, "04/10/2027", "04/30/2027", "04/30/2027"},
        {31, 0, 10, "02/10/2027", "02/28/2027", "02/10/2027"},
        {31, 0, 10, "02/10/2028", "02/29/2028", "02/10/2028"},
        {10, 5, 20, "05/12/2027", "06/10/2027", "05/20/2027"},
        {10, 5, 10, "03/03/2027", "03/10/2027", "03/10/2027"},
        {10, 5, 10, "03/05/2027", "03/10/2027", "03/10/2027"},
        {10, 5, 10, "03/07/2027", "04/10/2027", "04/10/2027"},
        {15, 0, 31, "05/20/2027", "06/15/2027", "05/31/2027"},
        {15, 0, 31, "02/20/2027", "03/15/2027", "02/28/2027"},
        // After a short month the due day is what it was.
        {31, 30, 1, "02/15/2027", "03/31/2027", "03/01/2027"},
        {31, 60, 1, "01/31/2027", "04/30/2027", "04/01/2027"},
        {5, -3, 1, "12/08/2027", "12/05/2027", "12/01/2027"},
        {5, -3, 1, "12/09/2027", "01/05/2028", "01/01/2028"},
        {5, 0, 1, "", "", ""},
    };
    for (const auto& c : cases) {
        CTerm terms(0, featurePlain);
        terms.SetTermsType(TERMS_DATE_DRIVEN, CBFunctor0());
        terms.SetDayOfMonthDue(c.dueDay, CBFunctor0());
        // May be negative: with -3, 12/08 counts as 12/05 and is still due that day, while 12/09
        // counts as 12/06 and is due on 01/05.
        terms.SetDateMinDays(c.minimumDays, CBFunctor0());
        terms.SetDiscDayOfMonth(c.discountDay, CBFunctor0());
        terms.SetDiscPerc(Percent("1.5"), CBFunctor0());
        DateType32 due, discount;
        terms.CalculateDueDate(&due, Date(c.date));
        terms.CalculateDiscountDate(&discount, Date(c.date), due);
        EXPECT_EQ(DateToString(due), c.due) << c.date;
        EXPECT_EQ(DateToString(discount), c.discount) << c.date;
        // Without a percentage, date-driven terms have no discount date. The variable still holds
        // the earlier result, so the calculation has to clear it and not just leave it alone.
        terms.SetDiscPerc(Percent("0"), CBFunctor0());
        terms.CalculateDiscountDate(&discount, Date(c.date), due);
        EXPECT_FALSE(discount.IsSet());
    }
}

// The first argument is the day asked about, the second the day the terms count from. Ten days
// from 03/05 make 03/15 the last day with a discount, and 03/16 is too late.
TEST_F(TermTest, ADiscountLastsUntilItsDay) {
    CTerm terms(Add<CTerm>("2% 10 Net 30"), featurePlain);
    terms.SetStdDueDays(30, CBFunctor0());
    terms.SetStdDiscDays(10, CBFunctor0());
    // The percentage in the name sets nothing: until SetDiscPerc is called there is no discount,
    // even on the first day.
    EXPECT_FALSE(terms.IsDiscountAvailable(Date("03/05/2027"), Date("03/05/2027")));
    terms.SetDiscPerc(Percent("2%"), CBFunctor0());
    EXPECT_TRUE(terms.IsDiscountAvailable(Date("03/15/2027"), Date("03/05/2027")));
    EXPECT_FALSE(terms.IsDiscountAvailable(Date("03/16/2027"), Date("03/05/2027")));
}

TEST_F(TermTest, RefusesWhatNoCalendarHas) {
    CTerm terms(0, featurePlain);
    const CBFunctor0 nobody;
    // The nearest values outside 1 to 31, for both days of the month.
    for (const short day : {0, 32}) {
        EXPECT_EQ(terms.SetDayOfMonthDue(day, nobody), TermResult::wrongDayOfMonth);
        EXPECT_EQ(terms.SetDiscDayOfMonth(day, nobody), TermResult::wrongDayOfMonth);
    }
    // One step beyond each end of the range -99 to 999, whose ends are accepted below.
    for (const short days : {-100, 1000}) {
        EXPECT_EQ(terms.SetStdDiscDays(days, nobody), TermResult::wrongDiscountDays);
        EXPECT_EQ(terms.SetDateMinDays(days, nobody), TermResult::wrongMinimumDays);
    }
    for (const short days : {-99, 999}) EXPECT_EQ(terms.SetStdDiscDays(days, nobody), Result::ok);
    // Both ends of 0 to 100 are guarded, and 100 itself is still allowed.
    EXPECT_EQ(terms.SetDiscPerc(Percent("100.1"), nobody), TermResult::wrongPercentage);
    EXPECT_EQ(terms.SetDiscPerc(Percent("-1"), nobody), TermResult::wrongPercentage);
    EXPECT_EQ(terms.SetDiscPerc(Percent("100"), nobody), Result::ok);
}

// Clicking 3803 makes the terms date-driven, which turns 3805 off and 3814 on. What is entered in
// 3814 and 3817 comes back as the due day and the percentage.
TEST_F(TermTest, TheFormOffersTheFieldsOfTheChosenType) {
    FormWinTag* form = EdListDoEdit(GetTermListPtr(), 0, 0);
    ASSERT_NE(form, nullptr);
    // Looks the object up anew at each call, so it sees the state after the latest click.
    const auto isOn = [&](short object) { return FormWinGetObjHandle(form, object)->enabled; };
    EXPECT_TRUE(isOn(3805));
    EXPECT_FALSE(isOn(3814));
    EXPECT_EQ(form->Enter(3801, "Fifteenth"), Result::ok);
    EXPECT_TRUE(form->Click(3803));
    EXPECT_FALSE(isOn(3805));
    EXPECT_TRUE(isOn(3814));
    EXPECT_EQ(form->Enter(3814, "15"), Result::ok);
    // A refused entry gives its reason and a message with the allowed range, but doesn't keep OK
    // from storing the rest.
    EXPECT_EQ(form->Enter(3820, "40"), TermResult::wrongDayOfMonth);
    EXPECT_NE(LastMessage().find("1 to 31"), std::string::npos);
    EXPECT_EQ(form->Enter(3817, "1.5"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));
    Reopen();
    const CTerm terms(1, featurePlain);
    EXPECT_EQ(terms.GetTermsType(), TERMS_DATE_DRIVEN);
    EXPECT_EQ(terms.GetDayOfMonthDue(), 15);
    EXPECT_EQ(terms.GetDiscPerc(), Percent("1.5"));
}

// Terms that a name uses can't be deleted, but can be made inactive instead. The name has to be on
// disk before the terms count as used.
TEST_F(TermTest, TermsOfANameStay) {
    CTerm terms(Add<CTerm>("Net 30"), featurePlain);
    EXPECT_FALSE(terms.InUse(true));
    CName name(0, featurePlain);
    name.SetName("Ann", CBFunctor0());
    name.SetTerms(terms, CBFunctor0());
    ASSERT_TRUE(name.WriteToDisk());
    // The answer is laid out before the call that asks for it. The delete then returns false and
    // hides the terms, which shows in the same object because its address was passed.
    person.clicks = {"Make &Inactive"};
    EXPECT_FALSE(EdListDoDelete(GetTermListPtr(), 0, &terms, true, deleteNow));
    EXPECT_TRUE(terms.GetIsHidden());
    person.clicks = {"&Hide Inactive"};
    EXPECT_TRUE(terms.InUse(true));
}

TEST_F(TermTest, OlderFilesKeptTheDaysOfTheMonthElsewhere) {
    // Version 40 knew whole percentages only.
    const auto old = [](const char* name, TermsTypeType type, short percent) {
        TermType terms;
        std::strcpy(terms.name, name);
        terms.termsType = type;
        terms.stdDueDays = 15;
        terms.stdDiscDays = 5;
        // The old layout holds a short where the percentage now stands, so its bytes are copied in
        // raw. Assigning a BalType would put the newer form there.
        std::memcpy(static_cast<void*>(&terms.discPerc), &percent, sizeof percent);
        return terms;
    };
    TermType driven = old("Fifteenth", TERMS_DATE_DRIVEN, 2), standard = old("Net 15", {}, 0);
    // The version and the old rows must be in place before Reopen, which is when they are
    // upgraded.
    SetVersion(40);
    StoreOld(OvEnumerations::EL_TERM, 1, CTerm::GetOldLayout(40), driven);
    StoreOld(OvEnumerations::EL_TERM, 2, CTerm::GetOldLayout(40), standard);
    Reopen();
    const CTerm fifteenth(1, featurePlain), net15(2, featurePlain);
    // Date-driven terms once kept their days of the month in the standard fields: 15 and 5 move to
    // the due and discount day, and the standard due days go back to 0.
    EXPECT_EQ(fifteenth.GetDayOfMonthDue(), 15);
    EXPECT_EQ(fifteenth.GetDiscDayOfMonth(), 5);
    EXPECT_EQ(fifteenth.GetStdDueDays(), 0);
    EXPECT_EQ(fifteenth.GetDiscPerc(), Percent("2"));
    // Standard terms keep their 15 days, and their date-driven fields end up as 31 and 5.
    EXPECT_EQ(net15.GetStdDueDays(), 15);
    EXPECT_EQ(net15.GetDayOfMonthDue(), 31);
    EXPECT_EQ(net15.GetDateMinDays(), 5);

    TermType newer = driven;
    // Replaces the raw short with a real BalType, since version 70 already stores fractions such
    // as 1.5.
    newer.discPerc = Percent("1.5");
    SetVersion(70);
    // Empties the table so that record 1 can be stored a second time.
    EXPECT_OK(Db().Execute("DELETE FROM terms"));
    StoreOld(OvEnumerations::EL_TERM, 1, CTerm::GetOldLayout(70), newer);
    Reopen();
    EXPECT_EQ(CTerm(1, featurePlain).GetDiscPerc(), Percent("1.5"));
}

TEST_F(TermTest, TheDictionaryHandsOutThePercentage) {
    const BalType discount = BalType::FromUnits(2 * BalType::unitsPerWhole, BalType::percentage);
    CTerm terms(0, featurePlain);
    terms.SetName("2% 10", CBFunctor0());
    terms.SetDiscPerc(discount, CBFunctor0());
    ASSERT_EQ(terms.Save(), Result::ok);
    CElComponent& fields = *ElDictGetComponent(terms.GetList());
    EXPECT_EQ(fields.GetText(5, terms.GetRecNum()), Money2Str(discount));
    // Asked for as a raw amount, the field gives the very BalType that was set, not the text made
    // from it.
    EXPECT_EQ(fields.GetValue(5, terms.GetRecNum(), dictRawAmount).Get<BalType>(), discount);
    const auto types = fields.GetPickList(4);
    ASSERT_TRUE(types);
    EXPECT_EQ(types->entries.size(), 2u);
}

// The due day returns to 1 and not to 0, which SetDayOfMonthDue would refuse.
TEST_F(TermTest, AClearedRecordKeepsOnlyItsTransactionCount) {
    TermType terms(featurePlain);
    terms.dayOfMonthDue = 15;
    terms.discPerc = Percent("2");
    terms.transactionCount = 3;
    terms.Clear();
    EXPECT_EQ(terms.dayOfMonthDue, 1);
    EXPECT_TRUE(terms.discPerc.IsZero());
    EXPECT_EQ(terms.transactionCount, 3);
}
