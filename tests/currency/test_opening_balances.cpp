// An opening balance is worth what its currency was worth on its day, whoever enters it.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "platform/basekit/bal_math.h"
#include "platform/entryline/transaction.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "tests/currency/currencies.h"

using namespace AccntForm;
using namespace OvEnumerations;

namespace {

// Item numbers inside the dialog that openingButton brings up. nameField, currencyField and
// dateField are used on the account form around it, so the two sets must not be mixed.
constexpr short openingDate = 302, openingAmount = 303, openingRate = 331;

// Euro has rates from two days only and yen has none, so a test picks a known, an older or a
// missing rate just by choosing currency and date.
class OpeningBalanceTest : public CurrenciesTest {
  protected:
    // A day takes the latest rate on or before it. March 31 falls under 0.729, June 30 under
    // 0.7345, and December 31, 2025 lies before both and has no rate.
    OpeningBalanceTest() {
        AddRate(euro, {15, 1, 2026}, 0.729F);
        AddRate(euro, {1, 6, 2026}, 0.7345F);
    }

    // The account isn't saved yet; the caller sets its balance and saves it. The check is an
    // EXPECT because googletest's ASSERT macros can't be used in a function that returns a value.
    CAccnt MakeBank(int currency) {
        CAccnt bank(0, featurePlain);
        bank.SetType(ACCNT_BANK);
        bank.SetName(NextName().c_str());
        EXPECT_EQ(bank.SetCurrency(CCurrency(currency, featurePlain)), Result::ok);
        return bank;
    }
    // The form is still open on return. The caller has to end it, by OK or by FormWinClose.
    FormWinTag& OpenNewBank(int currency) {
        FormWinTag& form = *EdListDoEdit(GetAccntListPtr(), ACCNT_BANK + 1, 0);
        EXPECT_EQ(form.Enter(nameField, NextName()), Result::ok);
        EXPECT_EQ(form.Enter(currencyField, std::int64_t{currency}), Result::ok);
        return form;
    }
    // What the newest account or name is worth at home.
    template <class Element>
    static std::string Worth(EdListTag* list) {
        // The file count serves as the record number of the newest element, so call this right
        // after the save, before anything else is added to the list.
        return Money2Str(Element(list->GetFileCount(), featurePlain).GetEndingBalHome());
    }
    // Counts up so that no two accounts or customers of a test share a name.
    std::string NextName() { return "Abroad " + std::to_string(++m_names); }

    const int yen = AddCurrency("Yen", "JPY");

  private:
    int m_names = 0;
};

}  // namespace

TEST_F(OpeningBalanceTest, IsWorthTheRateOfItsDayOnAllRoads) {
    // The amount is 1000 throughout, so euro gives 1000 x 0.729 = 729.00 or 1000 x 0.7345 =
    // 734.50. Home money needs no rate, not even on the day for which euro has none.
    const struct {
        int currency;
        DateType32 date;
        const char* worth;  // empty where nobody can know
    } cases[] = {
        {euro, {31, 3, 2026}, "729.00"},    {euro, {30, 6, 2026}, "734.50"},
        {euro, {31, 12, 2025}, ""},         {yen, {31, 3, 2026}, ""},
        {home, {31, 12, 2025}, "1,000.00"},
    };
    const BalType thousand = BalCreate(BalType::positive, 1000, 0);
    // person.use plays the user in the dialog. It has to be set before openingButton is clicked,
    // because it runs during that click and leaves its answer in isRefused.
    const auto byForm = [&](int currency, DateType32 date) -> std::string {
        FormWinTag& form = OpenNewBank(currency);
        bool isRefused = false;
        person.use = [&](FormWinTag& dialog) {
            dialog.Enter(openingAmount, "1000");
            dialog.Enter(openingDate, DateToString(date));
            isRefused = dialog.Click(buttonOK);
            if (isRefused) {
                // A missing rate has to show as an empty field, not as a zero or a rate from
                // another day.
                EXPECT_EQ(dialog.Find(openingRate)->GetText(), "");
                EXPECT_TRUE(Said("Enter an exchange rate"));
            }
            // After a refusal the dialog is still up; this ends it, so that the click on
            // openingButton can return.
            dialog.Click(buttonCancel);
        };
        form.Click(openingButton);
        // The refused case ends without an account, so the form is given up unsaved and nothing of
        // it is left for the next case.
        if (isRefused) FormWinClose(&form, saveNothing, 0);
        if (isRefused) return "";
        EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
        return Worth<CAccnt>(GetAccntListPtr());
    };
    // No rate is set here, so Save has to find it by the balance date. The worth is read through a
    // new object, which shows what was stored and not what bank still holds.
    const auto byAccount = [&](int currency, DateType32 date) -> std::string {
        CAccnt bank = MakeBank(currency);
        bank.SetBalance(thousand);
        bank.SetBalDate(date);
        const ResultCode result = bank.Save();
        if (result == ExchangeRateResult::rateUnknown) return "";
        EXPECT_EQ(result, Result::ok);
        return Money2Str(CAccnt(bank.GetRecNum(), featurePlain).GetEndingBalHome());
    };
    const auto byCustomer = [&](int currency, DateType32 date) -> std::string {
        CName customer(0, featurePlain);
        customer.SetType(NAME_CUSTOMER);
        customer.SetName(NextName().c_str());
        EXPECT_EQ(customer.SetCurrency(CCurrency(currency, featurePlain)), Result::ok);
        customer.SetBalDate(date);
        // Both amounts are 1000, yet 729.00 is expected for euro on March 31. Simply handing back
        // one of these numbers would fail the test.
        customer.InternalSetEndingBal(thousand, thousand);
        const ResultCode result = customer.Save();
        if (result == ExchangeRateResult::rateUnknown) return "";
        EXPECT_EQ(result, Result::ok);
        return Money2Str(CName(customer.GetRecNum(), featurePlain).GetEndingBalHome());
    };
    for (const auto& [currency, date, worth] : cases) {
        SCOPED_TRACE(DateToString(date) + " " + CCurrency(currency, featurePlain).GetCode());
        // The left side is a std::string, so the texts are compared and not the pointers.
        EXPECT_EQ(byForm(currency, date), worth);
        EXPECT_EQ(byAccount(currency, date), worth);
        EXPECT_EQ(byCustomer(currency, date), worth);
    }
}

// Dates are typed month first. February 1 and March 1 fall under 0.729, July 1 under 0.7345, so an
// untouched rate ends at 734.50 while a typed 0.8 stays and gives 800.00.
TEST_F(OpeningBalanceTest, TheRateFollowsTheDateUnlessItWasTyped) {
    for (const auto& [typed, worth] : {std::pair{"", "734.50"}, {"0.8", "800.00"}}) {
        SCOPED_TRACE(typed);
        FormWinTag& form = OpenNewBank(euro);
        person.use = [&](FormWinTag& dialog) {
            dialog.Enter(openingAmount, "1000");
            dialog.Enter(openingDate, "02/01/2026");
            EXPECT_EQ(dialog.Find(openingRate)->GetText(), "0.729");
            if (*typed) dialog.Enter(openingRate, typed);
            // Comes after the typing, so a typed rate has to outlast a change of date in the
            // dialog as well as the later one in the form.
            dialog.Enter(openingDate, "03/01/2026");
            EXPECT_FALSE(dialog.Click(buttonOK)) << LastMessage();
        };
        form.Click(openingButton);
        // The form shows the date, too.
        ASSERT_EQ(form.Enter(dateField, "07/01/2026"), Result::ok);
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(Worth<CAccnt>(GetAccntListPtr()), worth);
    }
}

// Once there are amounts in a currency, it can't become the home currency any more.
TEST_F(OpeningBalanceTest, ForeignAmountsWaitForTheHomeCurrency) {
    // Passing 0 leaves the company without a home currency.
    const auto chooseHome = [](int currency) {
        return PrefsChange([=](PrefsTag& preferences) {
            preferences.SetHomeCurrency(CCurrency(currency, featurePlain));
        });
    };
    ASSERT_OK(chooseHome(0));
    CAccnt paris = MakeBank(euro);
    paris.SetBalance(BalCreate(BalType::positive, 1000, 0));
    // Even a given rate doesn't help while there is no home currency to convert into.
    paris.SetExchangeRate(1.25F);
    ASSERT_EQ(paris.Save(), ExchangeRateResult::homeCurrencyUnknown);
    EXPECT_NE(Refuse(ExchangeRateResult::homeCurrencyUnknown, paris).GetMessage().find("Choose"),
              std::string::npos);
    CTransaction entry(TVIEW_GENERALJOURNAL, new TXNConfirm);
    entry.SetDate({1, 6, 2026});
    entry.GetCurrencyHelper()->SetCurrency(CCurrency(euro, featurePlain));
    // An entry in euro may be saved as long as it has no amounts; the same entry is refused once
    // it has some.
    EXPECT_OK(entry.Save());
    const CAccnt offset(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain);
    // Both lines use the same account, and 7 and -7 balance, so the currency is the only thing
    // left to refuse.
    for (CTarget* line : {&entry.GetHeader(), &entry.GetFirstLine()}) line->SetAccnt(offset);
    entry.GetHeader().SetAmount(BalCreate(BalType::positive, 7, 0));
    entry.GetFirstLine().SetAmount(BalCreate(BalType::negative, 7, 0));
    EXPECT_EQ(entry.Save().GetCode(), ExchangeRateResult::homeCurrencyUnknown);
    entry.GetCurrencyHelper()->SetCurrency(CCurrency(0, featurePlain));
    EXPECT_OK(entry.Save()) << "in the company's own money";

    // Euro can still be chosen because no euro amount was ever stored: paris was refused, and the
    // entry went over to the company's own money.
    ASSERT_OK(chooseHome(euro));
    ASSERT_EQ(paris.Save(), Result::ok);
    // The 1.25 from before no longer counts. Euro is now the home currency, so 1000 stays 1,000.00
    // and doesn't become 1,250.00.
    EXPECT_EQ(Money2Str(CAccnt(paris.GetRecNum(), featurePlain).GetEndingBalHome()), "1,000.00");
}
