// Exchange rates: which one applies on a date, and how they are saved.
#include "lists/currency/exchange_rate_saving.h"
#include "platform/rollbook/undo.h"
#include "tests/currency/currencies.h"

// Checks which saved rate a look-up finds for a currency and a date, which values a rate record
// refuses, and what becomes of its currency when it is copied, edited or saved under locks.
// AddRate puts records in place and returns their numbers; the tests then work through record
// objects or SaveNewExchangeRateForCurrency. Several compare the whole table as the text from
// Rates(), where a hidden rate stands in parentheses.
class ExchangeRateTest : public CurrenciesTest {
  protected:
    // The arguments are day, month, year, while names print the month first: {1, 3, 2024} becomes
    // 03/01/2024.
    const DateType32 march{1, 3, 2024}, may{1, 5, 2024};
};

TEST_F(ExchangeRateTest, TheLatestOneOnADateApplies) {
    const int yen = AddCurrency("Yen", "JPY");
    AddRate(yen, march, 0.007f);
    const int first = AddRate(euro, march, 1.08f), second = AddRate(euro, may, 1.1f);
    // This one is hidden, so a search for 2 June has to find the May rate and not this 9.
    AddRate(euro, {1, 6, 2024}, 9, true);
    const struct {
        DateType32 date;
        bool exact;
        // 0 means none was found: 15 February lies before the first rate, and an exact search for
        // 15 April must not fall back to March.
        int found;
    } cases[] = {
        {{15, 4, 2024}, false, first}, {{15, 4, 2024}, true, 0},  {may, true, second},
        {may, false, second},          {{15, 2, 2024}, false, 0}, {{2, 6, 2024}, false, second},
    };
    for (auto [date, exact, found] : cases) {
        EXPECT_EQ(SearchForLatestExchangeRate(euro, date, exact, false), found);
        if (exact) continue;
        EXPECT_EQ(GetLatestExchangeRateForCurrency(euro, date, true), found);
    }
    // With an unset date the result is 1.1, the newest rate that isn't hidden, and the call fills
    // the date in.
    DateType32 none;
    EXPECT_EQ(GetLatestNumericExchangeRateForCurrency(euro, none), 1.1f);
    EXPECT_TRUE(none.IsSet());
    EXPECT_EQ(GetLatestNumericExchangeRateForCurrency(home, none), 1);
    EXPECT_EQ(GetLatestExchangeRateForCurrency(0, none, true), 0);
    EXPECT_EQ(GetExchangeRatesPerCurrencyElflist(0, true), nullptr);

    CCurrency currency(euro, featurePlain);
    currency.SetIsHidden(true, CBFunctor0());
    ASSERT_TRUE(currency.WriteToDisk());
    // For a hidden currency the look-up with false finds no record, but the numeric one still
    // gives the rate.
    EXPECT_EQ(GetLatestExchangeRateForCurrency(euro, none, false), 0);
    EXPECT_EQ(GetLatestNumericExchangeRateForCurrency(euro, none), 1.1f);
}

// A name is made of the currency's code and the date, so a second record for the same pair fails
// as a duplicate name. One new record is filled step by step, which shows the order of the
// complaints: first the date, then the rate, then the name.
TEST_F(ExchangeRateTest, OneForEachCurrencyAndDate) {
    CExchangeRateHistory first(AddRate(euro, march, 1.08f), featurePlain);
    EXPECT_STREQ(first.GetName(), "EUR-03/01/2024");
    EXPECT_EQ(first.SetAsOfDate(march, CBFunctor0()), ExchangeRateResult::dateIsFixed);

    CExchangeRateHistory other(0, featurePlain);
    EXPECT_EQ(other.SetAsOfDate({31, 4, 2024}, CBFunctor0()), ExchangeRateResult::dateNotLegal);
    other.SetCurrencyId(euro, CBFunctor0());
    EXPECT_EQ(other.Save(), ExchangeRateResult::dateNotLegal);
    other.SetAsOfDate(march, CBFunctor0());
    EXPECT_EQ(other.Save(), ExchangeRateResult::rateNotPositive) << "it has none yet";
    // NaN compares false with everything, so a test like rate <= 0 would let it through, and
    // infinity is above 0. Both need to be refused as well.
    for (const float rate : {0.f, -1.5f, std::numeric_limits<float>::quiet_NaN(),
                             std::numeric_limits<float>::infinity()}) {
        EXPECT_EQ(other.SetExchangeRate(rate, CBFunctor0()), ExchangeRateResult::rateNotPositive);
    }
    EXPECT_EQ(other.SetExchangeRate(0.0001f, CBFunctor0()), Result::ok);
    EXPECT_EQ(other.Save(), ListResult::nameExists);
    char text[CCurrency::resultTextSize];
    Util::TString help;
    short focus = 7;
    EXPECT_FALSE(other.GetErrorStringForResult(ListResult::nameExists, text, help, focus));
    EXPECT_EQ(focus, 7);
    other.SetCurrencyId(0, CBFunctor0());
    EXPECT_EQ(other.Save(), ExchangeRateResult::noCurrency);
    // Another currency is enough to make Save succeed, because the name becomes USD-03/01/2024,
    // which is free.
    other.SetCurrencyId(home, CBFunctor0());
    EXPECT_EQ(other.Save(), Result::ok);
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 USD-03/01/2024=0.0001 ");
}

TEST_F(ExchangeRateTest, ACopyBelongsToTheSameCurrency) {
    CExchangeRateHistory rate(AddRate(euro, march, 1.08f), featurePlain);
    ASSERT_TRUE(rate.ReadFromDisk());
    CExchangeRateHistory copy = rate;
    EXPECT_EQ(copy.SetExchangeRate(2, CBFunctor0()), Result::ok);
    EXPECT_EQ(rate.GetExchangeRate(), 1.08f);
    EXPECT_EQ(copy.GetCurrencyId(), euro);
    EXPECT_TRUE(copy.WriteToDisk());
    const CExchangeRateHistory edited(rate.GetRecNum(), featureSeparateEdit);
    EXPECT_EQ(edited.GetCurrencyId(), euro);
    EXPECT_EQ(static_cast<const CExchangeRateHistory*>(edited.GetOldEditData())->GetCurrencyId(),
              euro);

    CExchangeRateHistory duplicate(0, featurePlain);
    EXPECT_EQ(duplicate.DuplicateItself(rate), Result::ok);
    duplicate.SetAsOfDate(may);
    EXPECT_EQ(duplicate.Save(), Result::ok);
    EXPECT_STREQ(duplicate.GetName(), "EUR-05/01/2024");

    // What a record copies over another one leaves that one's currency.
    CExchangeRateHistory dollars(AddRate(home, may, 1), featurePlain);
    dollars.CopyUserFields(dollars.WritableRecord(), rate.GetDiskDataPtr());
    EXPECT_EQ(dollars.GetCurrencyId(), home);
    EdListCopyDiskBuffer(dollars.GetList(), 0, dollars.WritableRecord(), rate.GetDiskDataPtr());
    EXPECT_EQ(dollars.GetCurrencyId(), home);
    // The date did change from May to March, so the copy took place and left out just the
    // currency.
    EXPECT_EQ(dollars.GetAsOfDate(), march);
}

TEST_F(ExchangeRateTest, ItsNewCurrencyOutlivesAFailedSave) {
    CExchangeRateHistory rate(AddRate(euro, march, 1.08f), featurePlain);
    EXPECT_EQ(rate.SetCurrencyId(home), Result::ok);
    {
        // Commits fail while this object lives. The braces end it before the second Save, which
        // has to write the new currency although nobody sets it again.
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(rate.Save()));
    }
    ASSERT_EQ(rate.Save(), Result::ok);
    EXPECT_EQ(CExchangeRateHistory(rate.GetRecNum(), featureFreshCopy).GetCurrencyId(), home);
}

// Two objects edit one record. In the first pass mine hasn't read it when theirs moves it from
// euro to home; in the second mine has read it in home, and theirs moves it back to euro. Saving a
// new rate through mine must not bring the earlier currency back.
TEST_F(ExchangeRateTest, AnEditKeepsTheCurrencyThatOthersHaveGivenIt) {
    const int recNum = AddRate(euro, march, 1.08f);
    for (const bool isKept : {false, true}) {
        CExchangeRateHistory mine(recNum, featurePlain), theirs(recNum, featurePlain);
        ASSERT_TRUE(!isKept || mine.ReadFromDisk());
        const int currency = isKept ? euro : home;
        EXPECT_EQ(theirs.SetCurrencyId(currency), Result::ok);
        ASSERT_EQ(theirs.Save(), Result::ok);
        if (Result::Failed(mine.SetExchangeRate(2))) mine.SetExchangeRate(2);
        ASSERT_EQ(mine.Save(), Result::ok);
        EXPECT_EQ(CExchangeRateHistory(recNum, featureFreshCopy).GetCurrencyId(), currency);
    }
}

TEST_F(ExchangeRateTest, ACopyOfOneThatIsNotSavedHasItsValues) {
    CExchangeRateHistory draft(0, featurePlain);
    draft.SetCurrencyId(euro);
    draft.SetAsOfDate(march);
    draft.SetExchangeRate(1.08f);
    CExchangeRateHistory copy = draft, assigned;
    assigned = draft;
    // It needs another date, since copy is saved as EUR-03/01/2024. The 9 set in draft afterwards
    // must reach neither of them.
    assigned.SetAsOfDate(may);
    draft.SetExchangeRate(9);
    EXPECT_EQ(copy.Save(), Result::ok);
    EXPECT_EQ(assigned.Save(), Result::ok);
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 EUR-05/01/2024=1.08 ");
}

TEST_F(ExchangeRateTest, CountsAsSavedAlthoughItsCurrencyIsNotWrittenAnew) {
    CCurrency currency(euro, featurePlain);
    ASSERT_TRUE(LockCurrencyForExchangeRate(&currency));
    // From here on SQLite aborts an UPDATE of this table. The rate must be saved all the same, and
    // the result stays ok.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER refuse BEFORE UPDATE ON currencies "
                     "BEGIN SELECT RAISE(ABORT, 'no room'); END"));
    EXPECT_EQ(SaveNewExchangeRateForCurrency(&currency, may, 1.1f), Result::ok);
    ReleaseCurrencyLockForExchangeRate(&currency);
    EXPECT_EQ(Rates(), "EUR-05/01/2024=1.1 ");
}

TEST_F(ExchangeRateTest, IsSavedUnderTheLockOfItsCurrency) {
    // These checks belong to the three calls below that return invalidArgument. A rate of 0 passes
    // the check for >= 0 and is refused later, as rateNotPositive.
    failedChecks.Expect("pCurrency != 0");
    failedChecks.Expect("newExchangeRate >= 0");
    failedChecks.Expect("LegalDate(date, FALSE, TRUE)");
    const int hidden = AddRate(euro, march, 1.08f, true);
    CCurrency currency(euro, featurePlain);
    EXPECT_EQ(SaveNewExchangeRateForCurrency(&currency, may, 1.1f), CurrencyResult::notLocked);
    ASSERT_TRUE(LockCurrencyForExchangeRate(&currency));
    const auto save = [&](DateType32 date, float rate) {
        return SaveNewExchangeRateForCurrency(&currency, date, rate);
    };
    EXPECT_EQ(save(may, 1.1f), Result::ok);
    // March already has a hidden record. Saving reuses it and makes it visible, so the exact
    // search below returns the same record number.
    EXPECT_EQ(save(march, 1.09f), Result::ok);
    EXPECT_EQ(save(may, 0), ExchangeRateResult::rateNotPositive);
    EXPECT_EQ(save({1, 7, 2024}, 0), ExchangeRateResult::rateNotPositive);
    EXPECT_EQ(save(may, -1), Result::invalidArgument);
    EXPECT_EQ(save({31, 4, 2024}, 1), Result::invalidArgument);
    EXPECT_EQ(SaveNewExchangeRateForCurrency(nullptr, may, 1), Result::invalidArgument);
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.09 EUR-05/01/2024=1.1 ");
    DateType32 date = march;
    EXPECT_EQ(SearchForLatestExchangeRate(euro, date, true, false), hidden);

    OtherUser ben(path);
    // Ben locks just the March record, yet that stops a new rate for 1 July too.
    const DBMgr::LockKey lock{DBMgr::LockKind::write, OvEnumerations::EL_EXCHANGE_RATE_HISTORY,
                              hidden};
    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    EXPECT_EQ(save(march, 2), ListResult::noWriteLock);
    EXPECT_EQ(save({1, 7, 2024}, 2), ListResult::noWriteLock) << "the whole list is needed";
    ben.locks->Release(lock);
    ReleaseCurrencyLockForExchangeRate(&currency);
    EXPECT_FALSE(currency.IsWriteLocked());

    ASSERT_TRUE(
        ben.locks->Acquire({DBMgr::LockKind::write, OvEnumerations::EL_CURRENCY, euro}, nullptr));
    EXPECT_FALSE(LockCurrencyForExchangeRate(&currency));
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.09 EUR-05/01/2024=1.1 ");
}

// The code is part of each rate's name, so a new code must reach the hidden rates too, from a
// separate edit as well as from a plain object. Deleting the currency takes its rates along and
// leaves the dollar's.
TEST_F(ExchangeRateTest, FollowsItsCurrency) {
    AddRate(euro, march, 1.08f);
    AddRate(euro, may, 1.1f, true);
    AddRate(home, may, 1);
    CCurrency edited(euro, featureSeparateEdit);
    edited.SetCode("EUX", CBFunctor0());
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(Rates(), "EUX-03/01/2024=1.08 (EUX-05/01/2024=1.1) USD-05/01/2024=1 ");
    CCurrency plain(euro, featurePlain);
    plain.SetCode("EUY");
    ASSERT_EQ(plain.Save(), Result::ok);
    EXPECT_EQ(Rates(), "EUY-03/01/2024=1.08 (EUY-05/01/2024=1.1) USD-05/01/2024=1 ");
    EXPECT_TRUE(CCurrency(euro, featurePlain).DeleteElement());
    EXPECT_EQ(Rates(), "USD-05/01/2024=1 ");
}

// Locking works for a currency without a record; it is the save that refuses.
TEST_F(ExchangeRateTest, NeedsACurrencyThatIsSaved) {
    CCurrency pound(newRecNum, featurePlain);
    ASSERT_TRUE(LockCurrencyForExchangeRate(&pound));
    EXPECT_EQ(SaveNewExchangeRateForCurrency(&pound, may, 1.3f), ExchangeRateResult::noCurrency);
    ReleaseCurrencyLockForExchangeRate(&pound);
    EXPECT_EQ(Rates(), "");
}
