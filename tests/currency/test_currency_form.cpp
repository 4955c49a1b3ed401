// The edit form of a currency as a person uses it: its fields, its exchange rates and its format.
#include "lists/currency/currencyexchangeratesubform.h"
#include "platform/basekit/memory_manager.h"
#include "platform/extrapack/currency_subform.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/session.h"
#include "platform/wayfinder/access_points.h"
#include "tests/currency/currencies.h"

// Works the edit form of a currency the way a person does: a test opens it with Edit, types into
// fields and table rows, clicks a button, and compares Rows, which is what the table shows, with
// Rates, which is what the file has. Until the form is saved the two may differ. Click(buttonOK)
// gives false when the form has saved and closed, and true when it stays open because something
// was refused. The constants are the numbers of the form's fields and columns. Other sessions and
// direct SQL bring in changes from elsewhere while the form is open.
class CurrencyFormTest : public CurrenciesTest {
  protected:
    static constexpr short name = 2403, code = 2404, sample = 2405, changeFormat = 2406;
    static constexpr short rates = 2470, calendar = 2475, table = 2476;
    static constexpr short dateColumn = 2478, rateColumn = 2479;

    // Keeps the form in the member that Table, Rows and Type work with, so it has to be called
    // before them.
    FormWinTag* Edit(int currency) {
        return form = EdListDoEdit(GetCurrencyListPtr(), 0, currency);
    }
    TeskTableTag& Table() { return *form->Find(table)->rows; }
    // "03/01/2024=1.08 *04/01/2024= ", with a star before the row in which the person is.
    std::string Rows() {
        std::string text;
        TeskTableTag& rows = Table();
        for (int row = 0; row < rows.GetRowCount(); ++row) {
            text += (row == rows.current ? "*" : "") + rows.GetCell(row, dateColumn) + "=" +
                    rows.GetCell(row, rateColumn) + " ";
        }
        return text;
    }
    // Adds a row at the end and fills it. What Enter answers is left aside, since some tests type
    // values that are refused on purpose.
    void Type(const char* date, const char* rate) {
        const int row = Table().GetRowCount();
        ASSERT_TRUE(Table().Insert(row));
        Table().Enter(row, dateColumn, date);
        Table().Enter(row, rateColumn, rate);
    }

    FormWinTag* form = nullptr;
};

TEST_F(CurrencyFormTest, ANewCurrencyStartsWithTheHomeFormat) {
    CCurrency dollar(home, featurePlain);
    dollar.SetSeparator(OvEnumerations::separatorApostrophe, CBFunctor0());
    dollar.SetDecimalSeparator(OvEnumerations::decimalComma, CBFunctor0());
    // The form reads the home format when it opens, so the dollar must be saved before.
    ASSERT_EQ(dollar.Save(), Result::ok);

    Edit(0);
    EXPECT_EQ(form->Enter(name, "Pound"), Result::ok);
    for (const char letter : std::string("gbp")) EXPECT_EQ(form->Type(code, letter), Result::ok);
    EXPECT_EQ(form->Type(code, 'x'), Result::fail) << "a fourth letter";
    // Selects the first letter. The code is full with three, but a letter that replaces another is
    // allowed.
    FOEditSetSel(form->Find(code), 0, 1);
    EXPECT_EQ(form->Type(code, 'g'), Result::ok) << "in place of another one";
    // Typed in lower case, letter by letter, the code is shown in capitals.
    EXPECT_EQ(form->Find(code)->value, FormValue("GBP"));
    EXPECT_EQ(form->Find(sample)->caption, "GBP 99'999'999,00");
    // The decimal sign is a comma here, so 1.25 is refused with an example. The row stays and gets
    // the right rate in the next step.
    Type("03/01/2024", "1.25");
    EXPECT_NE(person.messages.back().text.find("such as 1,25"), std::string::npos);
    EXPECT_EQ(Table().Enter(0, rateColumn, "1,25"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "GBP-03/01/2024=1.25 ");

    // The dollar is predefined and the home currency: its name and code are locked, and it has no
    // table of rates.
    Edit(home);
    EXPECT_FALSE(form->Find(name)->enabled || form->Find(code)->enabled);
    EXPECT_FALSE(form->Find(rates)->IsShown());
}

TEST_F(CurrencyFormTest, RatesStandInTheOrderOfTheirDates) {
    // Saved in the wrong order on purpose; the table must sort them by date. The hidden rate of
    // January isn't shown.
    AddRate(euro, {1, 3, 2024}, 1.08f);
    AddRate(euro, {1, 2, 2024}, 1.07f);
    const int hidden = AddRate(euro, {1, 1, 2024}, 1.06f, true);
    Edit(euro);
    EXPECT_EQ(Rows(), "02/01/2024=1.07 03/01/2024=1.08 ");

    Type("01/01/2024", "1.5");
    // Leaving the new row moves it to its place by date. The row chosen here was the first and is
    // now the second, and the star goes with it.
    EXPECT_TRUE(Table().Select(0));
    EXPECT_EQ(Rows(), "01/01/2024=1.5 *02/01/2024=1.07 03/01/2024=1.08 ");
    // A rate that is saved already keeps its date. Only its rate can be changed, or the row be
    // deleted.
    EXPECT_TRUE(Result::Failed(Table().Enter(1, dateColumn, "02/02/2024")));
    // Emptying the rate of a saved row deletes that rate, just as deleting the row does. February
    // goes this way and March the other.
    EXPECT_EQ(Table().Enter(1, rateColumn, ""), Result::ok);
    EXPECT_TRUE(Table().Delete(2));
    Type("04/01/2024", "1.2");
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "EUR-01/01/2024=1.5 EUR-04/01/2024=1.2 ");
    // The hidden rate had the same currency and date as the new one. Its record is used again and
    // made active, so Rates shows January once and without parentheses.
    EXPECT_STREQ(CExchangeRateHistory(hidden, featurePlain).GetName(), "EUR-01/01/2024");
    EXPECT_TRUE(person.messages.empty());
}

TEST_F(CurrencyFormTest, RefusesRatesThatMakeNoSense) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    Edit(euro);
    // Tries one bad row: OK must keep the form open and give the message. The row is then removed,
    // so that the next case starts with a table in order.
    const auto expect = [&](const char* date, const char* rate, const char* message) {
        Type(date, rate);
        EXPECT_TRUE(form->Click(buttonOK));
        EXPECT_EQ(LastMessage(), message);
        EXPECT_TRUE(Table().Delete(Table().GetRowCount() - 1));
        person.messages.clear();
    };
    expect("03/01/2024", "2",
           "Another row has an exchange rate for this date already. Enter another date, or change "
           "the rate there.");
    expect("", "2", "Enter the date from which this exchange rate applies.");
    // A rate that isn't above 0 is refused while it is typed, before OK. Its row stays in the
    // table and is deleted further down.
    Type("04/01/2024", "-1");
    EXPECT_EQ(LastMessage(), "Enter an exchange rate above 0.");
    expect("05/01/2024", "",
           "One of the dates has no exchange rate yet. Enter it, or remove the row.");
    EXPECT_TRUE(Table().Delete(Table().GetRowCount() - 1));
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 ");
}

TEST_F(CurrencyFormTest, TheCalendarLeadsToARate) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    Edit(euro);
    ICalendar& dates = *form->Find(calendar)->dates;
    EXPECT_TRUE(dates.IsDateMarked({1, 3, 2024}));
    EXPECT_EQ(form->Enter(calendar, "02/01/2024"), Result::ok);
    // A date without a rate gets a new row in its place, and the person is put into it.
    EXPECT_EQ(Rows(), "*02/01/2024= 03/01/2024=1.08 ");
    EXPECT_EQ(form->Enter(calendar, "03/01/2024"), Result::ok);
    // A date that has a row already leads there, straight to the rate, without a second row.
    EXPECT_EQ(Rows(), "02/01/2024= *03/01/2024=1.08 ");
    EXPECT_EQ(Table().column, rateColumn);

    // Tab goes on to the next day, and so does Enter for those who prefer it.
    EXPECT_FALSE(Table().Press(KeyEvenInfoTag::enter));
    EXPECT_TRUE(Table().Press(KeyEvenInfoTag::tab));
    // The new row takes the day after the last one: 03/01 is followed by 03/02.
    EXPECT_EQ(Rows(), "02/01/2024= 03/01/2024=1.08 *03/02/2024= ");
    Table().Enter(2, rateColumn, "1.09");
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetCrIsTab(true); }));
    EXPECT_TRUE(Table().Press(KeyEvenInfoTag::enter));
    EXPECT_TRUE(dates.IsDateMarked({2, 3, 2024}));
    EXPECT_EQ(Table().current, 3);
}

TEST_F(CurrencyFormTest, ForgetsWhatWasRolledBackElsewhere) {
    CExchangeRateHistory rate(AddRate(euro, {1, 3, 2024}, 1.08f), featurePlain);
    Edit(euro);
    rate.SetExchangeRate(2, CBFunctor0());
    {
        // Commits fail until the end of this block, so the new rate of 2 is rolled back. The open
        // form must not go on showing it.
        const FailingCommits failing;
        EXPECT_NE(rate.Save(), Result::ok);
    }
    WhatWasSaid();
    EXPECT_EQ(Rows(), "03/01/2024=1.08 ");
}

TEST_F(CurrencyFormTest, FollowsWhatChangesElsewhere) {
    const int march = AddRate(euro, {1, 3, 2024}, 1.08f);
    Edit(euro);
    AddRate(euro, {1, 2, 2024}, 1.07f);
    // A rate of another currency must not turn up in this form's table.
    AddRate(home, {1, 1, 2024}, 1);
    EXPECT_EQ(Rows(), "*02/01/2024=1.07 03/01/2024=1.08 ");
    CExchangeRateHistory rate(march, featurePlain);
    rate.SetExchangeRate(2, CBFunctor0());
    ASSERT_TRUE(rate.WriteToDisk());
    // The person's place moves to the row that was changed last, from February to March.
    EXPECT_EQ(Rows(), "02/01/2024=1.07 *03/01/2024=2 ");
    ASSERT_TRUE(rate.DeleteElement());
    EXPECT_EQ(Rows(), "02/01/2024=1.07 ");
    // The change number is raised far above those that this session has seen, so that
    // EdListRefreshLists takes the rows as new changes.
    EXPECT_OK(OtherUser(path).database->Execute(
        "UPDATE exchange_rates SET deleted = 1, change = change + 1000000000 WHERE NOT deleted"));
    EdListRefreshLists();
    EXPECT_EQ(Rows(), "");
    // What comes from elsewhere is not an entry of the person, so the form has nothing to save.
    EXPECT_FALSE(form->Send(formIsDirty));
}

TEST_F(CurrencyFormTest, AScreenLearnsOfAnotherUsersRate) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    Edit(euro);
    ASSERT_TRUE(Table().Select(0));
    ICalendar& dates = *form->Find(calendar)->dates;
    // Reset by hand, to see whether the refresh sets it again.
    dates.m_needsDrawing = false;
    OtherUser ben(path);
    EXPECT_OK(
        ben.database->Execute("UPDATE exchange_rates SET rate = 2, change = change + 1000000000"));
    EdListRefreshLists();
    EXPECT_EQ(Table().Find(rateColumn)->GetText(), "2") << "in the row that the person is in";
    // Only the rate has changed. The calendar marks dates, and these are the same, so it isn't
    // drawn again.
    EXPECT_FALSE(dates.m_needsDrawing);

    // Copies the one rate to a second record with a new date and the next change number, as if
    // another user had added April.
    EXPECT_OK(ben.database->Execute(
        "INSERT INTO exchange_rates (recnum, change, currency_id, as_of_date, rate, name)"
        " SELECT 2, change + 1, currency_id, '2024-04-01', 3, 'EUR-04/01/2024'"
        " FROM exchange_rates"));
    EdListRefreshLists();
    EXPECT_EQ(Rows(), "03/01/2024=2 *04/01/2024=3 ");
    // Now a date has been added, so the calendar has to be drawn again with its mark.
    EXPECT_TRUE(dates.m_needsDrawing && dates.IsDateMarked({1, 4, 2024}));
    EXPECT_EQ(Table().Answer(tableGetStyle, 0, 0), 0xA000);
}

TEST_F(CurrencyFormTest, WhatAnotherUserLocksIsNotSaved) {
    const int march = AddRate(euro, {1, 3, 2024}, 1.08f);
    const int april = AddRate(euro, {1, 4, 2024}, 1.09f);
    Edit(euro);
    // Prepares one change and one deletion, so that the loop can lock the record of each in turn.
    Table().Enter(0, rateColumn, "5");
    Table().Delete(1);
    OtherUser ben(path);
    for (const int locked : {march, april}) {
        const DBMgr::LockKey lock{DBMgr::LockKind::write, OvEnumerations::EL_EXCHANGE_RATE_HISTORY,
                                  locked};
        ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
        EXPECT_TRUE(form->Click(buttonOK));
        // One locked record holds back everything: with April locked, the change to March isn't
        // saved either.
        EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 EUR-04/01/2024=1.09 ");
        ben.locks->Release(lock);
    }
    // Nothing of the change is lost, and no lock stays behind.
    EXPECT_TRUE(ben.locks
                    ->HeldByOther({DBMgr::LockKind::write, OvEnumerations::EL_EXCHANGE_RATE_HISTORY,
                                   DBMgr::LockKey::anyRecord})
                    .empty());
    // With both records free the form still has its changes, and the same click saves them.
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "EUR-03/01/2024=5 ");
}

TEST_F(CurrencyFormTest, ADeletedRateCanBeTypedAgain) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    // Deletes the saved rate and types the same date again before saving, so within one save the
    // date is both given up and taken.
    const auto retype = [&](const char* rate) {
        Edit(euro);
        ASSERT_TRUE(Table().Delete(0));
        Type("03/01/2024", rate);
        EXPECT_FALSE(form->Click(buttonOK));
    };
    retype("1.5");
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.5 ");
    const OtherUser ben(path);
    // The same once more with another user in the company. Again exactly one rate for the date
    // must remain.
    retype("1.6");
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.6 ");
    EXPECT_TRUE(person.messages.empty());
}

TEST_F(CurrencyFormTest, ADeletedRateStaysDeletedWhenItsRowGetsAnotherDate) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    const OtherUser ben(path);
    Edit(euro);
    ASSERT_TRUE(Table().Delete(0));
    Type("03/01/2024", "1.5");
    ASSERT_TRUE(Table().Validate());
    // The row isn't saved yet, so its date can still change. That must not bring back the rate of
    // 03/01, which was deleted before.
    ASSERT_EQ(Table().Enter(0, dateColumn, "03/02/2024"), Result::ok);

    // A row that was refused for its date takes no mark from the calendar.
    Type("03/02/2024", "2");
    EXPECT_FALSE(Table().Validate());
    ASSERT_TRUE(Table().Delete(1));
    EXPECT_TRUE(form->Find(calendar)->dates->IsDateMarked({2, 3, 2024}));
    EXPECT_FALSE(form->Find(calendar)->dates->IsDateMarked({1, 3, 2024}));

    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "EUR-03/02/2024=1.5 ");
}

TEST_F(CurrencyFormTest, AFormThatStaysOpenSavesEachChangeOnce) {
    AddRate(euro, {1, 2, 2024}, 1.07f);
    AddRate(euro, {1, 3, 2024}, 1.08f);
    Edit(euro);
    // The element behind the form is needed to save without closing, which a click on OK can't do.
    auto& currency = static_cast<CCurrency&>(*EdListGetFormElement(form));
    ASSERT_TRUE(Table().Delete(0));
    // After the deletion above the first row is March. So one save has two ways of deleting and
    // one new rate to handle.
    Table().Enter(0, rateColumn, "");
    Type("04/01/2024", "1.2");
    ASSERT_TRUE(Table().Validate());
    ASSERT_EQ(currency.Save(form), Result::ok);
    EXPECT_FALSE(currency.GetCurrencyExchangeRateSubForm()->IsDirty());
    EXPECT_EQ(Rates(), "EUR-04/01/2024=1.2 ");

    // The emptied row of March still stands first, so April is the second row. Its record was made
    // by the first save, and the second save must change that one instead of adding another.
    Table().Enter(1, rateColumn, "1.3");
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rates(), "EUR-04/01/2024=1.3 ");
    EXPECT_TRUE(person.messages.empty());
}

TEST_F(CurrencyFormTest, SavesWhatItCanAndSaysSo) {
    Edit(euro);
    for (const char* date : {"02/01/2024", "03/01/2024", "04/01/2024"}) Type(date, "1.5");
    // Another user was faster with one of them.
    OtherUser ben(path);
    // Written straight to the file with the euro's record number 2, so the form doesn't learn of
    // it before it saves.
    ASSERT_TRUE(ben.database
                    ->Execute("INSERT INTO exchange_rates (recnum, change, currency_id, as_of_date,"
                              " rate, name) VALUES (1, 1, 2, '2024-03-01', 1.25, 'EUR-03/01/2024')")
                    .Succeeded());
    // The form closes although not everything was saved; the message has to tell the person.
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(),
              "The currency was saved, but not all of its exchange rates. Please look through them "
              "and enter the missing ones again.");
    // February was saved, March is the other user's 1.25, and April, which came after the
    // conflict, is missing.
    EXPECT_EQ(Rates(), "EUR-02/01/2024=1.5 EUR-03/01/2024=1.25 ");
}

// A rate that was hidden in the currency shown before must not be taken for this one's.
TEST_F(CurrencyFormTest, TheNextCurrencyKnowsNothingOfTheOneBefore) {
    AddRate(euro, {1, 3, 2024}, 1.08f, true);
    Edit(euro);
    EXPECT_EQ(form->Enter(name, "Euros"), Result::ok);
    // Saves the euro and goes on to a new currency in the same form.
    form->Click(buttonNext);
    EXPECT_EQ(Rows(), "");
    form->Enter(name, "Pound");
    form->Enter(code, "GBP");
    Type("03/01/2024", "1.25");
    EXPECT_FALSE(form->Click(buttonOK));
    // The hidden euro rate has the same date as the one just typed. It stays hidden with its old
    // rate, and the pound gets a record of its own.
    EXPECT_EQ(Rates(), "(EUR-03/01/2024=1.08) GBP-03/01/2024=1.25 ");
}

TEST_F(CurrencyFormTest, TheFormatIsChosenInADialog) {
    static constexpr short separator = 2452, grouping = 2453, decimal = 2454, places = 2455;
    const auto choose = [&](short closes) {
        // Runs while the dialog is open, so it has to be set before the click that opens it.
        person.use = [=](FormWinTag& dialog) {
            const auto shows = [&] { return dialog.Find(sample)->caption; };
            EXPECT_EQ(dialog.title, "Euro (EUR)");
            EXPECT_EQ(shows(), "EUR 99,999,999.00");
            dialog.Enter(separator, "Period");
            // The two separators can't be the same sign: choosing the period for thousands pushes
            // the decimal sign to a comma. With the space there is no conflict, and the comma
            // stays.
            EXPECT_EQ(dialog.Find(decimal)->GetText(), "Comma");
            EXPECT_EQ(shows(), "EUR 99.999.999,00");
            dialog.Enter(separator, "Space");
            EXPECT_EQ(dialog.Find(decimal)->GetText(), "Comma");
            dialog.Enter(grouping, "#,##,##,###");
            EXPECT_EQ(shows(), "EUR 9 99 99 999,00");
            dialog.Enter(places, "0");
            // Without decimal places there is nothing for a decimal sign to separate.
            EXPECT_FALSE(dialog.Find(decimal)->enabled);
            EXPECT_EQ(shows(), "EUR 9 99 99 999");
            dialog.Click(closes);
        };
        form->Click(changeFormat);
    };
    Edit(euro);
    // After Cancel the form keeps its old format. The second round checks that too, since it
    // expects the dialog to start from the same sample.
    choose(buttonCancel);
    EXPECT_EQ(form->Find(sample)->caption, "EUR 99,999,999.00");
    choose(buttonOK);
    EXPECT_EQ(form->Find(sample)->caption, "EUR 9 99 99 999");
    // OK in the dialog only hands the format to the form. It reaches the file with the form's own
    // OK.
    form->Click(buttonOK);
    const CCurrency saved(euro, featurePlain);
    EXPECT_STREQ(saved.GetSeparatorStr(), " ");
    EXPECT_STREQ(saved.GetSeparatorGroupingStr(), "#,##,##,###");
    EXPECT_EQ(saved.GetDecimalPlaces(), 0);
}

TEST_F(CurrencyFormTest, TheDialogOffersACurrencyItsThreePlaces) {
    static constexpr short places = 2455;
    CCurrency dinar(AddCurrency("Dinar", "KWD"), featurePlain);
    dinar.SetDecimalPlaces(OvEnumerations::CurrencyDecimalPlacesType{3}, CBFunctor0());
    ASSERT_EQ(dinar.Save(), Result::ok);
    person.use = [](FormWinTag& dialog) {
        // The dialog must offer three places to this currency and still do so after two were
        // chosen, or the person couldn't go back.
        EXPECT_EQ(dialog.Find(places)->GetText(), "3");
        dialog.Enter(places, "2");
        dialog.Enter(places, "3");
        dialog.Enter(2452, "Space");
        dialog.Click(buttonOK);
    };
    Edit(dinar.GetRecNum())->Click(changeFormat);
    EXPECT_EQ(form->Find(sample)->caption, "KWD 99 999 999.000");
}

TEST_F(CurrencyFormTest, TheWindowShowsWhatCurrenciesAreWorth) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    EdListTag* list = GetCurrencyListPtr();
    // Opens the list window on the euro with the search handler that the list itself supplies.
    EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(
        euro, ListData::Pointer<ElfListSubformHandler>(list->Send(ELMSG_NEW_SEARCH_HANDLER)));
    const auto readRow = [&] {
        std::string row;
        for (const EdListWindow::Column& column : window->m_columns) {
            row += column.title + ": " + window->GetCell(euro, column) + "; ";
        }
        return row;
    };
    EXPECT_EQ(readRow(),
              "Currency (1 unit): Euro; Code: EUR; Exchange Rate: 1.080000; As of Date: "
              "03/01/2024; ");
    EXPECT_EQ(window->GetSearch()->GetNote(), "1 EUR = 1.080000 USD");

    CCurrency currency(euro, featurePlain);
    auto* text = ListData::Pointer<char>(list->Send(ELMSG_GET_ELEMENT_TEXT, 0, &currency));
    EXPECT_STREQ(text, "Euro\tEUR\t1.080000\t03/01/2024");
    // The list allocates the text for whoever asks, so it is freed here, with the same memory
    // manager.
    Util::GetMemoryManager().Free(text);

    // What every company file has can only become inactive.
    window->Select(home);
    EXPECT_FALSE(window->DoCommand(menuDelete));
    // From here on the euro is the home currency. Its rate and date are empty and the note is
    // gone, while the dollar is no longer protected as home.
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.SetHomeCurrency(currency); }));
    window->Select(euro);
    EXPECT_EQ(readRow(), "Currency (1 unit): Euro; Code: EUR; Exchange Rate: ; As of Date: ; ");
    EXPECT_EQ(window->GetSearch()->GetNote(), "") << "it isn't compared with itself";
    window->Select(home);
    person.clicks = {"Make &Inactive"};
    // The dollar is still predefined, so it isn't deleted. The prepared click hides it, and the
    // command returns false.
    EXPECT_FALSE(window->DoCommand(menuDelete));
    EXPECT_EQ(Names(list, withoutHidden), "Euro");

    const auto canDownload = [&] { return window->GetMenu()->m_items[6].enabled; };
    EXPECT_FALSE(canDownload());
    DM::Wayfinder::EnableFeatureAccessPoint("DER", true);
    EXPECT_TRUE(canDownload());
    // Switched off again, so that it doesn't stay on after this test.
    DM::Wayfinder::EnableFeatureAccessPoint("DER", false);
}

TEST_F(CurrencyFormTest, ReportsCanAskForEveryField) {
    CCurrency currency(euro, featurePlain);
    currency.SetSymbol("E", CBFunctor0());
    currency.SetSymbolPosition(1, CBFunctor0());
    currency.SetIsEMU(true, CBFunctor0());
    ASSERT_EQ(currency.Save(), Result::ok);
    const int rate = AddRate(euro, {1, 3, 2024}, 1.08f);
    // Asks the list's dictionary for each of its fields as text and joins the answers. Times are
    // checked for an answer but left out of the text, since they differ from run to run.
    const auto read = [](EdListTag* list, int recNum) {
        std::string values;
        CElComponent* fields = ElDictGetComponent(list);
        for (const DictEntryTag& field : fields->GetEntries()) {
            const auto text = fields->GetValue(field.field, recNum).Get<std::string>();
            EXPECT_TRUE(text) << field.field;
            if (!field.isTime) values += text.value_or("") + "|";
        }
        return values;
    };
    EXPECT_EQ(read(GetCurrencyListPtr(), euro),
              "No|Euro|Euro|EUR|E|1.080000|03/01/2024|Trailing|.|,|##,###,###|2|Yes|No|");
    EXPECT_EQ(read(GetExchangeRateHistoryListPtr(), rate),
              "No|EUR-03/01/2024|Euro|03/01/2024|1.080000|No|EUR-03/01/2024|No|");
}

TEST_F(CurrencyFormTest, ACleanUpLeavesTheRatesOfCurrencies) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    // The rates are not used by any transaction, and a clean-up must keep them all the same.
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_EXCHANGE_RATE_HISTORY}));
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 ");
}

TEST_F(CurrencyFormTest, TheLatestRateComesRawForThoseWhoCalculate) {
    CElComponent& fields = *ElDictGetComponent(GetCurrencyListPtr());
    // Before there is a rate, field 6 gives the value that means none, and field 17 an empty date.
    // A missing answer is replaced by 1, an ordinary rate, so it isn't mistaken for that value.
    EXPECT_TRUE(IsNoRate(fields.GetValue(6, euro, dictRawNumber).Get<float>().value_or(1)));
    EXPECT_EQ(fields.GetValue(17, euro, dictRawDate).Get<DateType32>(), DateType32());
    const DateType32 day{1, 3, 2024};
    const int rate = AddRate(euro, day, 1.08f);
    // The raw format asks for the number itself, as the flag dictRawNumber does, and gives 1.08
    // without rounding to text.
    EXPECT_EQ(fields.GetValue(6, euro, 0, formatRaw).Get<float>(), 1.08f);
    EXPECT_EQ(fields.GetValue(17, euro, 0, formatRaw).Get<DateType32>(), day);
    // The flag for raw dates has no effect on a rate, which comes as text with six decimals.
    EXPECT_EQ(fields.GetValue(6, euro, dictRawDate).Get<std::string>(), "1.080000");
    CElComponent& stored = *ElDictGetComponent(GetExchangeRateHistoryListPtr());
    EXPECT_EQ(stored.GetValue(4, rate, dictRawNumber).Get<float>(), 1.08f);
}
