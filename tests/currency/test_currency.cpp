// Currencies: their names and codes, what uses them, the home currency, and how they write amounts.

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/currency_format_dialog.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/exchange_rate.h"
#include "tests/currency/currencies.h"

using namespace OvEnumerations;

// Checks what a currency accepts, when it can be deleted, merged or hidden, and what becomes of
// accounts, names, price levels and transactions when several currencies are turned on or off or
// the home currency changes. Most tests save elements, change a preference through PrefsChange or
// Prefer, and then ask the same elements again. Refusals show in a returned result or status, or
// in the messages that person collects. OtherUser opens the same company a second time, and SQL is
// used where the file has to change without the elements knowing.
class CurrencyTest : public CurrenciesTest {};

TEST_F(CurrencyTest, TakesCodesOfThreeLetters) {
    const struct {
        const char* code;
        ResultCode result;
        const char* text;
    } cases[] = {
        {"GBP", Result::ok, ""},
        {"gb", Result::ok, ""},
        {"", ListResult::nameEmpty, "Enter a name and a code for the currency."},
        {"GB1", CurrencyResult::codeNeedsLetters,
         "A currency code can have letters only, such as CAD."},
        {"EURO", CurrencyResult::codeTooLong,
         "A currency code has no more than three letters, such as CAD."},
    };
    // Each code goes to a new element, so that nothing is left over from the code before.
    for (const auto& [code, result, text] : cases) {
        CCurrency pound(0, featurePlain);
        EXPECT_EQ(pound.SetCode(code, CBFunctor0()), result) << code;
        // A refused code leaves the element without one. An accepted code is kept as typed: "gb"
        // has only two letters and stays in lower case.
        EXPECT_STREQ(pound.GetCode(), Result::Failed(result) ? "" : code);
        // Starts empty because accepted codes ask for no message and are compared with "".
        char told[256] = "";
        Util::TString help;
        short focus = 0;
        if (Result::Failed(result)) pound.GetErrorStringForResult(result, told, help, focus);
        EXPECT_STREQ(told, text);
    }
}

TEST_F(CurrencyTest, OnlyWhatPeopleAddedCanBeRenamed) {
    CCurrency dollar(home, featurePlain), own(euro, featurePlain);
    EXPECT_EQ(dollar.SetName("Dollar", CBFunctor0()), CurrencyResult::nameIsPredefined);
    // Setting the name that a predefined currency has already is not a change, so it is accepted.
    EXPECT_EQ(dollar.SetName("US Dollar", CBFunctor0()), Result::ok);
    EXPECT_EQ(dollar.SetCode("USA", CBFunctor0()), CurrencyResult::codeIsPredefined);
    EXPECT_EQ(own.SetName("Euros", CBFunctor0()), Result::ok);
    EXPECT_EQ(own.SetCode("EUX", CBFunctor0()), Result::ok);

    // A name that is too long is cut instead of refused: of 65 characters 64 are kept, and the
    // result is still ok.
    EXPECT_EQ(own.SetName(std::string(65, 'x').c_str()), Result::ok);
    EXPECT_EQ(own.GetName(), std::string(64, 'x'));
    own.SetSymbol("a symbol that is too long for its place", CBFunctor0());
    // The symbol is cut to its first 16 characters without a result that tells so. The code that
    // was set before it must come through unharmed.
    EXPECT_STREQ(own.GetSymbol(), "a symbol that is");
    EXPECT_STREQ(own.GetCode(), "EUX");
}

TEST_F(CurrencyTest, NoTwoHaveTheSameNameOrCode) {
    // The results of the setters are left aside, because a name or code that is taken is found out
    // by Save, which compares with the other records.
    const auto save = [](const char* name, const char* code) {
        CCurrency added(0, featurePlain);
        added.SetName(name, CBFunctor0());
        added.SetCode(code, CBFunctor0());
        return added.Save();
    };
    // Upper and lower case count as the same. Here both the name and the code are taken, and the
    // name is what gets reported.
    EXPECT_EQ(save("EURO", "EUR"), CurrencyResult::nameInUse);
    EXPECT_EQ(save("Other", "eur"), CurrencyResult::codeInUse);
    // Up to here the conflict is told by the result alone, without a message to the person.
    EXPECT_TRUE(person.messages.empty());

    // An inactive one can be used again instead.
    CCurrency inactive(euro, featurePlain);
    inactive.SetIsHidden(true, CBFunctor0());
    ASSERT_TRUE(inactive.WriteToDisk());
    // No click is prepared for the question here, so the euro stays inactive and the new currency
    // isn't saved.
    EXPECT_EQ(save("Euro", "EUX"), Result::fail);
    EXPECT_TRUE(inactive.GetIsHidden());
    person.clicks = {"&Use Again"};
    // Using the old one again also ends in fail, since the new element was not saved. The list
    // still has two currencies, and the element opened earlier sees that its record is active
    // again.
    EXPECT_EQ(save("Euro", "EUX"), Result::fail);
    EXPECT_FALSE(inactive.GetIsHidden());
    EXPECT_EQ(Names(GetCurrencyListPtr()), "Euro US Dollar");
}

TEST_F(CurrencyTest, StaysWhileAnythingIsKeptInIt) {
    // Opens the currency anew for each question, so that the answer comes from what is saved at
    // that moment.
    const auto isUsed = [&] { return CCurrency(euro, featurePlain).InUse(false); };
    EXPECT_FALSE(isUsed());
    // Takes a vendor as well as a price level through the same steps: once the element is written
    // the euro is in use, and once it is deleted the euro is free again. That also leaves a clean
    // start for the next element.
    const auto expectUsedBy = [&](auto& element) {
        element.SetName("In euros", CBFunctor0());
        element.SetCurrency(CCurrency(euro, featurePlain), CBFunctor0());
        // A vendor's save would make an account in that currency too.
        ASSERT_TRUE(element.WriteToDisk());
        EXPECT_TRUE(isUsed());
        ASSERT_TRUE(element.DeleteElement(true));
        EXPECT_FALSE(isUsed());
    };
    CName vendor(0, featurePlain);
    vendor.SetType(NAME_VENDOR);
    expectUsedBy(vendor);
    CPriceLevel level(0, featurePlain);
    level.SetType(PRICELEVEL_PER_ITEM, CBFunctor0());
    expectUsedBy(level);

    MasterType invoice;
    invoice.SetCurrency(CCurrency(euro, featurePlain));
    ASSERT_TRUE(invoice.Write());
    // The click has to be prepared before the deletion asks. The currency is then hidden instead
    // of deleted, which is why EdListDoDelete returns false although something has changed.
    person.clicks = {"Make &Inactive"};
    CCurrency used(euro, featurePlain), dollar(home, featurePlain);
    EXPECT_FALSE(EdListDoDelete(used.GetList(), 0, &used, true, deleteNow));
    EXPECT_TRUE(used.GetIsHidden());
    long reason = 0;
    // Merging would take the euro away from the invoice just as deleting would, so it is refused
    // too.
    EXPECT_EQ(used.CanMerge(dollar, reason), mergeRefused);
}

// Ten euros off would become ten dollars off.
TEST_F(CurrencyTest, SeveralStayInUseWhilePricesAreInOneOfThem) {
    // Runs once for a price level and once for a price rule. Each must be enough by itself to keep
    // several currencies on and to prevent a merge into another currency.
    const auto expectKeptBy = [&](auto& priced) {
        priced.SetName("In euros");
        priced.SetCurrencyId(euro);
        ASSERT_TRUE(priced.WriteToDisk());
        const Util::Status status =
            PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); });
        EXPECT_EQ(status.GetMessage(), "Several currencies stay turned on while Euro is in use.");
        // The yen is added just to have a currency that is neither home nor euro to merge into.
        CCurrency used(euro, featurePlain), other(AddCurrency("Yen", "JPY"), featurePlain);
        long reason = 0;
        EXPECT_EQ(used.CanMerge(other, reason), mergeRefused);
        // Both must be gone before the next call: a second yen would be refused for its name, and
        // the first element would still keep the euro in use.
        ASSERT_TRUE(other.DeleteElement() && priced.DeleteElement());
    };
    CPriceLevel level(0, featurePlain);
    level.SetType(CPriceLevel::perItem);
    expectKeptBy(level);
    CPriceRule rule(0, featurePlain);
    expectKeptBy(rule);
    // With the level and the rule deleted nothing has a price in euros any more, and the same
    // change goes through.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); }));
}

// A form, also one of another user, or an undo could still bring euros into a company that has only
// dollars.
TEST_F(CurrencyTest, SeveralAreTurnedOffOnlyForEverybodyAndForGood) {
    const auto turnOff = [] {
        return PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); });
    };
    CAccnt account(0, featurePlain);
    account.SetType(ACCNT_BANK);
    account.SetName("Paris");
    ASSERT_EQ(account.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    ASSERT_EQ(account.Save(), Result::ok);
    // Leaves no account in euros but a deletion that could be undone, which would bring the
    // account back.
    ASSERT_TRUE(EdListDoDelete(account.GetList(), 0, &account, false, deleteNow));
    {
        // Ben is in the company until the end of this block. The change is refused while he is,
        // since it has to hold for everybody.
        const OtherUser ben(path);
        EXPECT_NE(turnOff().GetMessage().find("for you alone"), std::string::npos);
    }
    // A form that is merely open is enough for a refusal, even with nothing entered in it. It is
    // closed without saving before the next attempt.
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, 0);
    EXPECT_NE(turnOff().GetMessage().find("Close the forms"), std::string::npos);
    FormWinClose(form, saveNothing, 0);
    EXPECT_OK(turnOff());
    // Turning several currencies off also gives up the undo, so the deleted account in euros can't
    // return.
    EXPECT_FALSE(EdListUndoLastEdit());
}

// Code may choose currencies before they are turned on. What is entered until then is in dollars.
TEST_F(CurrencyTest, WhatHasAmountsFromBeforeSeveralIsKeptInTheHomeCurrency) {
    // The test turns several currencies off, gives elements the euro all the same, and turns them
    // on again. What has an amount by then must end up in dollars; what has none may keep the
    // euro.
    const auto useSeveral = [](bool on) {
        return PrefsChange([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(on); });
    };
    const CCurrency dollars(home, featurePlain), euros(euro, featurePlain);
    const BalType hundred = BalCreate(BalType::positive, 100, 0);
    const auto save = [](auto& element) {
        ASSERT_EQ(element.Save(), Result::ok) << element.GetName() << CName::LastFailure();
    };
    const auto addBank = [&](const char* name, const BalType& balance) {
        CAccnt account(0, featurePlain);
        account.SetType(ACCNT_BANK);
        account.SetName(name);
        EXPECT_EQ(account.SetCurrency(euros), Result::ok);
        // The rate matters for an account with a balance: it is what turns the 100.00 euros of
        // Paris into 125.00 dollars below.
        account.SetExchangeRate(1.25F);
        account.SetBalance(balance);
        save(account);
        return account;
    };
    const auto addCustomer = [&](const char* name, const BalType& balance, const CName& parent) {
        CName customer(0, featurePlain);
        customer.SetName(name);
        customer.SetParent(parent);
        // Puts the balance on the customer directly, so that no transaction is needed to give one
        // an amount.
        customer.InternalSetEndingBal(balance, balance);
        save(customer);
        return customer;
    };
    ASSERT_OK(useSeveral(false));
    const CName none(featurePlain);
    CAccnt rent(0, featurePlain);
    rent.SetType(ACCNT_EXPENSE);
    rent.SetName("Rent");
    EXPECT_EQ(rent.SetCurrency(euros), Result::ok);
    save(rent);
    const CAccnt used = addBank("Paris", hundred);
    CAccnt unused = addBank("Rome", noAmount);
    // Two families: Ann with Roof, which has 100.00, and Wall, which has nothing; Ben with Door,
    // where nobody has an amount.
    CName ann = addCustomer("Ann", noAmount, none), ben = addCustomer("Ben", noAmount, none),
          roof = addCustomer("Roof", hundred, ann), wall = addCustomer("Wall", noAmount, ann),
          door = addCustomer("Door", noAmount, ben);
    for (CName* customer : {&ann, &ben}) {
        EXPECT_EQ(customer->SetCurrency(euros), Result::ok);
        save(*customer);
    }
    // Only Ann was given the euro. Wall is below her and follows.
    EXPECT_EQ(wall.GetCurrency(), euros);
    CPriceLevel level(0, featurePlain);
    level.SetName("For friends");
    level.SetType(CPriceLevel::perItem);
    level.SetCurrencyId(euro);
    save(level);
    // Ann and Ben both get the level in euros, so that it can be seen to stay with the one who
    // keeps the euro and to leave the other.
    for (CName* customer : {&ann, &ben}) {
        EXPECT_EQ(customer->SetPriceLevel(level), Result::ok);
        save(*customer);
    }

    // The agency has no balance. It is moved to the dollar for another reason: a sales tax item
    // names it as the one to whom the tax is paid.
    CName agency(0, featurePlain);
    agency.SetType(NAME_VENDOR);
    agency.SetName("Agency");
    EXPECT_EQ(agency.SetCurrency(euros), Result::ok);
    save(agency);
    CItem tax(0, featurePlain);
    tax.SetName("Tax");
    tax.SetType(ITEM_SALES_TAX);
    EXPECT_EQ(tax.SetTaxAgency(agency), Result::ok);
    ASSERT_TRUE(tax.WriteToDisk());

    ASSERT_OK(useSeveral(true));
    EXPECT_EQ(used.GetCurrency(), dollars);
    EXPECT_EQ(agency.GetCurrency(), dollars) << "taxes are paid in that";
    // The balance is converted with the account's own rate: 100.00 times 1.25 is 125.00.
    EXPECT_EQ(Money2Str(used.GetEndingBal()), "125.00");
    EXPECT_EQ(unused.GetCurrency(), euros);
    EXPECT_EQ(rent.GetCurrency(), dollars) << "an expense can't be kept in another one";
    // The amount of Roof alone decides for the whole family, so Ann and Wall change to dollars
    // with it.
    for (CName* name : {&ann, &roof, &wall}) EXPECT_EQ(name->GetCurrency(), dollars);
    for (CName* name : {&ben, &door}) EXPECT_EQ(name->GetCurrency(), euros);
    // A customer's balance keeps its figure, unlike that of the bank account with its rate.
    EXPECT_EQ(Money2Str(roof.GetEndingBal()), "100.00");
    // A level in euros doesn't fit a customer in dollars, so it is taken from her. Ben stays in
    // euros and keeps it.
    EXPECT_TRUE(ann.GetPriceLevel().IsNotValid()) << "she could be saved no more";
    EXPECT_EQ(ben.GetPriceLevel(), level);
    // Nothing else keeps the euro in use.
    EXPECT_TRUE(door.DeleteElement() && ben.DeleteElement() && unused.DeleteElement() &&
                level.DeleteElement());
    EXPECT_OK(useSeveral(false));
}

TEST_F(CurrencyTest, IsNotDeletedWhenNobodyCanTellWhetherItIsUsed) {
    CCurrency currency(euro, featurePlain);
    // Makes the search for transactions fail. A search that fails must not be taken for one that
    // found nothing, so the deletion is refused and the currency stays in the list.
    ASSERT_TRUE(Db().Execute("ALTER TABLE transaction_lines RENAME TO lost").Succeeded());
    EXPECT_FALSE(currency.DeleteElement());
    EXPECT_EQ(Names(GetCurrencyListPtr()), "Euro US Dollar");
}

TEST_F(CurrencyTest, TheHomeCurrencyIsWhatAllOthersAreComparedWith) {
    AddRate(euro, {1, 3, 2024}, 1.08f);
    const CCurrency none(featurePlain);
    CCurrency dollar(home, featurePlain), other(euro, featurePlain);
    // An element without a record counts as the home currency, and here also as the US dollar.
    EXPECT_TRUE(dollar.IsHomeCurrency() && none.IsHomeCurrency() && !other.IsHomeCurrency());
    EXPECT_TRUE(dollar.IsUSDCurrency() && none.IsUSDCurrency() && !other.IsUSDCurrency());
    EXPECT_EQ(other.GetCurrentRate(), 1.08f);
    EXPECT_EQ(other.GetCurrentRateDate(), (DateType32{1, 3, 2024}));
    AddRate(euro, {1, 4, 2024}, 1.1f);
    // The latest rate is looked up when it is asked for, not kept from the time when the element
    // was opened.
    EXPECT_EQ(other.GetCurrentRate(), 1.1f) << "the element is older than the rate";
    // The home currency is worth 1 of itself, without any rate in the file.
    EXPECT_EQ(dollar.GetCurrentRate(), 1);
    EXPECT_EQ(dollar.SetIsHidden(true, CBFunctor0()), CurrencyResult::homeStaysActive);
    EXPECT_EQ(LastMessage(), "This is your home currency. It can't be made inactive.");
    CCurrency added(0, featurePlain);
    // A new currency is not the home currency, so it can be hidden. Only the answer of the setter
    // matters here; the element isn't saved.
    EXPECT_EQ(added.SetIsHidden(true), Result::ok);
    added.ClearNeedsToBeWritten();
    EXPECT_TRUE(std::as_const(dollar).InUse(false));
    // The euro has two rates by now. Rates alone don't count as use, or no currency with rates
    // could be deleted.
    EXPECT_FALSE(std::as_const(other).InUse(false));

    // An element that is bound to another currency knows its rate and format.
    const CurrencyFormat& kept = other.GetForeignCurrencyFormat();
    EXPECT_EQ(kept.GetText(BalCreate(BalType::positive, 1, 0)), "EUR 1.00");
    other.SetRecNum(AddCurrency("Yen", "JPY"));
    // Binding the element to another record makes the format stale. The next call of
    // GetForeignCurrencyFormat brings it up to date in the same object, so references to it stay
    // valid but need that call first.
    EXPECT_FALSE(kept.GetIsFormatDataIsCurrent());
    EXPECT_EQ(&other.GetForeignCurrencyFormat(), &kept);
    // The yen has no rate in the file and is taken as 1.
    EXPECT_EQ(other.GetCurrentRate(), 1);
    EXPECT_EQ(other.GetForeignCurrencyFormat().GetText(BalCreate(BalType::positive, 1, 0)),
              "JPY 1.00");

    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); }));
    other.SetRecNum(euro);
    // With several currencies off there is nothing to compare, so even the euro answers as the
    // home currency with a rate of 1, although its rates are still in the file.
    EXPECT_TRUE(other.IsHomeCurrency() && other.IsUSDCurrency());
    EXPECT_EQ(other.GetCurrentRate(), 1);
}

TEST_F(CurrencyTest, WhoTurnsOnSeveralAfterAnotherUserChangesNothing) {
    const auto useSeveral = [](bool on) {
        Prefer([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(on); });
    };
    useSeveral(false);
    // A copy of the preferences as they were before, to make this session believe later that
    // several currencies are still off.
    const PrefsTag before = *PrefGetPrefHandle();
    useSeveral(true);
    CAccnt bank(0, featurePlain);
    bank.SetType(ACCNT_BANK);
    bank.SetName("Paris");
    EXPECT_EQ(bank.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    bank.SetExchangeRate(1.25F);
    bank.SetBalance(BalCreate(BalType::positive, 100, 0));
    ASSERT_EQ(bank.Save(), Result::ok);

    // As if Ben had done it.
    *PrefGetPrefHandleRef() = before;
    const OtherUser ben(path);
    // Writes over Ben's own connection, so that the preferences have a change from outside this
    // session.
    EXPECT_OK(ben.database->Execute("INSERT INTO preferences VALUES ('ChangedByBen', '1')"));
    useSeveral(true);
    // Had this counted as turning several currencies on for the first time, the account would have
    // been moved to dollars for its balance of 100.00, as Paris is in the test above.
    EXPECT_EQ(bank.GetCurrency().GetRecNum(), euro);
}

// Somebody has chosen the wrong one, and notices before there are transactions.
TEST_F(CurrencyTest, WhatIsKeptInTheHomeCurrencyFollowsIt) {
    CAccnt rent(0, featurePlain);
    rent.SetType(ACCNT_EXPENSE);
    rent.SetName("Rent");
    CPriceLevel level(0, featurePlain);
    level.SetName("For friends");
    level.SetType(CPriceLevel::perItem);
    ASSERT_TRUE(rent.Save() == Result::ok && level.Save() == Result::ok);
    CName ann(Add<CName>("Ann"), featurePlain);
    EXPECT_EQ(ann.SetPriceLevel(level), Result::ok);
    ASSERT_EQ(ann.Save(), Result::ok);
    MasterType memorized;
    memorized.SetMemorized(true);
    // A memorized transaction doesn't stand in the way of a new home currency. It changes along
    // with the lists.
    memorized.SetCurrency(CCurrency(home, featurePlain));
    ASSERT_TRUE(memorized.Write());
    AddRate(euro, {1, 3, 2024}, 1.08F);
    const int gone = Add<CName>("Zoe");
    const OtherUser ben(path);
    // Zoe is deleted over Ben's connection with a higher change number, so this session still
    // knows her when it moves all names to the euro. The change must get past her.
    EXPECT_OK(
        ben.database->Execute("UPDATE names SET deleted = 1, change = change + 1 WHERE recnum = " +
                              std::to_string(gone)));

    const CCurrency euros(euro, featurePlain);
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.SetHomeCurrency(euros); }));
    EXPECT_EQ(rent.GetCurrency(), euros);
    EXPECT_EQ(ann.GetCurrency(), euros);
    EXPECT_EQ(level.GetCurrencyId(), euro);
    // Ann and her price level have moved together. If one had stayed in dollars they would no
    // longer fit each other and she couldn't be saved.
    EXPECT_TRUE(ann.SetCompanyName("Ann & Co.") == Result::ok && ann.Save() == Result::ok);
    EXPECT_TRUE(memorized.Read(memorized.GetRecNum()));
    EXPECT_EQ(memorized.GetCurrency(), ElementRef(euros));
    // The rate of the euro stays in the file, but as the home currency the euro is now worth 1.
    EXPECT_EQ(Rates(), "EUR-03/01/2024=1.08 ");
    DateType32 today;
    EXPECT_EQ(GetLatestNumericExchangeRateForCurrency(euro, today), 1);
}

TEST_F(CurrencyTest, AnInactiveOneDoesNotBecomeTheHomeCurrency) {
    const auto hide = [](int recNum) {
        CCurrency currency(recNum, featurePlain);
        ASSERT_EQ(currency.SetIsHidden(true), Result::ok);
        ASSERT_EQ(currency.Save(), Result::ok);
    };
    hide(euro);
    const Util::Status status = PrefsChange(
        [&](PrefsTag& preferences) { preferences.SetHomeCurrency(CCurrency(euro, featurePlain)); });
    EXPECT_EQ(status.GetMessage(),
              "Euro is inactive. Make it active before it becomes the home currency.");

    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); }));
    // While several currencies are off, the home currency can be hidden. Turning them on is then
    // refused, because the home currency has to be active.
    hide(home);
    EXPECT_TRUE(
        PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }).Failed());
}

TEST_F(CurrencyTest, SomeRefusalsAreWordedElsewhere) {
    CCurrency dollar(home, featurePlain);
    for (const ResultCode code : {CurrencyResult::homeStaysActive, CurrencyResult::nameIsPredefined,
                                  ListResult::inReviewCopy}) {
        char text[CCurrency::resultTextSize];
        Util::TString help;
        short focus = 0;
        // False tells the caller that this method has no text for the code, and the text has to
        // come from elsewhere.
        EXPECT_FALSE(dollar.GetErrorStringForResult(code, text, help, focus)) << code;
    }
    EXPECT_FALSE(EdListChangeActiveStatus(0, &dollar, 0, setInactive));
    EXPECT_EQ(LastMessage(), "This is your home currency. It can't be made inactive.");
    // The one message is from the attempt to hide the dollar. The three questions above showed
    // nothing to the person.
    EXPECT_EQ(person.messages.size(), 1u);
    EdListHandleReturn(dollar.SetName("Buck"), &dollar, nullptr);
    EXPECT_EQ(LastMessage(),
              "The name of a currency that comes with the company file can't be changed.");
}

TEST_F(CurrencyTest, ServesTheMenusOfTheApplication) {
    MenuInfo menu(CCurrency::info.menu, GetOVWinInstance(), false, false);
    SetMenuStateTag state;
    state.m_menu = &menu;
    CCurrency currency(euro, featurePlain);
    // Edit is off after 299 and on after 298. In this order the second pass shows that the item is
    // turned on again and doesn't just stay as it was.
    for (const short id : {299, 298}) {
        state.m_menuId = id;
        currency.SetPopMenuState(&state, 0);
        EXPECT_EQ(menu.Find(menuEdit)->enabled, id == 298);
    }
    // Enabled by hand first, so that finding it disabled afterwards must be the work of
    // ELMSG_ENABLE_MENU.
    GlueEnableMenuItem(&menu, menuDownloadRates);
    currency.GetList()->Send(ELMSG_ENABLE_MENU, 0, &state);
    EXPECT_FALSE(menu.Find(menuDownloadRates)->enabled) << "the feature is off";

    // Has to be announced before the call: without a window there is no subform, and the
    // procedure's check for it fails.
    failedChecks.Expect("currencySubForm != NULL");
    EXPECT_EQ(CurrencyProc(currency.GetList(), 0, ELMSG_CURRENT_ELEMENT_CHANGED,
                           ListData(&currency), 0, 0),
              0)
        << "without a window";
}

// What is shown can be typed back, whatever the format.
TEST_F(CurrencyTest, OfTheBooksGivesAllFiguresItsFormat) {
    CCurrency dollar(home, featurePlain);
    dollar.SetSeparator(separatorPeriod, CBFunctor0());
    dollar.SetDecimalSeparator(decimalComma, CBFunctor0());
    ASSERT_EQ(dollar.Save(), Result::ok);
    // The format of the home currency must hold in both modes, with several currencies and with
    // one.
    for (const bool hasSeveral : {true, false}) {
        Prefer([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(hasSeveral); });
        BalType amount;
        // The period separates thousands here, so this is one thousand five hundred and not one
        // and a half.
        EXPECT_TRUE(String2Bal("1.500", 0, amount));
        EXPECT_EQ(Money2Str(amount), "1.500,00");
        const CCurrency none(featurePlain);
        EXPECT_EQ(none.GetNumberFormat().GetText(amount), "1.500,00") << "of a name without one";
        const std::pair<const char*, float> rates[] = {
            {"4000", 4000.F}, {"1234,5", 1234.5F}, {"0,85", 0.85F}, {"0,0000206", 0.0000206F}};
        for (const auto& [typed, expected] : rates) {
            float rate = noRate;
            EXPECT_TRUE(ReadRate(typed, rate)) << typed;
            EXPECT_EQ(rate, expected);
            // A rate is written without separators between thousands, without zeros at the end
            // and, even when as small as 0,0000206, without an exponent, so that it can be typed
            // back as it stands.
            EXPECT_EQ(WriteRate(rate), typed);
        }
        float rate = noRate;
        // Read strictly, the period makes this 1083, but in a rate it could also be meant as a
        // decimal sign. ReadRate refuses it instead of choosing.
        EXPECT_FALSE(ReadRate("1.083", rate)) << "not nearly a thousand";
        // Reading accepts a negative rate. That a rate must be above 0 is for others to check,
        // such as the edit form.
        EXPECT_TRUE(ReadRate("-0,85", rate));
        EXPECT_EQ(rate, -0.85F);
        // RateToString differs from WriteRate: it has six decimals, whatever the rate.
        EXPECT_EQ(RateToString(4000), "4000,000000");
    }
}

TEST_F(CurrencyTest, WritesAmountsInItsOwnFormat) {
    // Opens the currency anew, so it writes in the format that was saved last. An amount has 1000
    // units to the cent: 1'234'567'890 cents are 12,345,678.90.
    const auto write = [&](std::int64_t cents) {
        const CCurrency currency(euro, featurePlain);
        const BalType amount = BalType::FromUnits(cents * 1000, 0);
        char text[100];
        // Compares pointers: the function returns the buffer that it was given.
        EXPECT_EQ(Money2Str_s(text, sizeof text, amount, 0, currency), text);
        BalType read;
        EXPECT_TRUE(currency.GetForeignCurrencyFormat().ReadText(text, 0, read)) << text;
        // Without decimal places the text is rounded, 12 345 679 for 12,345,678.90, so the amount
        // read back can't be the same and is not compared.
        EXPECT_TRUE(currency.GetDecimalPlaces() == 0 || BalPickyCompare(read, amount) == 0) << text;
        return std::string(text);
    };
    // With groupsOfThreeAndTwo the last group has three digits and those before it two:
    // 1,23,45,678. Without decimals -1,234.50 becomes -1 235, so halves are rounded away from
    // zero.
    const struct {
        CurrencySeparatorType separator;
        CurrencyDecimalSeparatorType decimal;
        CurrencySeparatorGroupingType grouping;
        int places;
        const char* positive;
        const char* negative;
    } cases[] = {
        {separatorComma, decimalPeriod, groupsOfThree, 2, "EUR 12,345,678.90", "EUR -1,234.50"},
        {separatorComma, decimalPeriod, groupsOfThreeAndTwo, 2, "EUR 1,23,45,678.90",
         "EUR -1,234.50"},
        {separatorPeriod, decimalComma, groupsOfThree, 2, "EUR 12.345.678,90", "EUR -1.234,50"},
        {separatorSpace, decimalComma, groupsOfThree, 0, "EUR 12 345 679", "EUR -1 235"},
        {separatorApostrophe, decimalPeriod, groupsOfThree, 2, "EUR 12'345'678.90",
         "EUR -1'234.50"},
    };
    for (const auto& c : cases) {
        CCurrency currency(euro, featurePlain);
        currency.SetSeparator(c.separator, CBFunctor0());
        currency.SetDecimalSeparator(c.decimal, CBFunctor0());
        currency.SetSeparatorGrouping(c.grouping, CBFunctor0());
        currency.SetDecimalPlaces(CurrencyDecimalPlacesType{c.places}, CBFunctor0());
        // Must be saved before write is called, because write uses an element of its own.
        ASSERT_EQ(currency.Save(), Result::ok);
        EXPECT_EQ(currency.GetSeparator(), c.separator);
        EXPECT_EQ(currency.GetDecimalSeparator(), c.decimal);
        EXPECT_EQ(currency.GetSeparatorGrouping(), c.grouping);
        EXPECT_EQ(write(1'234'567'890), c.positive);
        EXPECT_EQ(write(-123'450), c.negative);
    }
    CCurrency currency(euro, featurePlain);
    currency.SetSeparator(CurrencySeparatorType{7}, CBFunctor0());
    // A separator that isn't among the known ones is written as a comma.
    EXPECT_STREQ(currency.GetSeparatorStr(), ",");

    // One element writes all its amounts alike.
    const auto digits = [&] {
        return currency.GetForeignCurrencyFormat().GetText(BalCreate(BalType::positive, 1, 0));
    };
    EXPECT_EQ(digits(), "EUR 1.00");
    // The format was made when digits was first called and is kept with the element. A setter
    // alone doesn't renew it, so amounts written before and after it look the same.
    currency.SetDecimalPlaces(CurrencyDecimalPlacesType{0}, CBFunctor0());
    EXPECT_EQ(digits(), "EUR 1.00");
}

TEST(CurrencyFormatHelper, ReadsPatternsAndWords) {
    const std::pair<const char*, const char*> patterns[] = {
        {"##,###,###", "3"},    {"#,##,##,###", "32"}, {"#,###", "3"}, {"#,##,###", "32"},
        {"#,##,##,####", "42"}, {"###", ""},           {"", ""},
    };
    // The sizes are read from the right, and the last one is repeated: "#,##,##,####" has four
    // digits and then pairs, so "42". A pattern without a comma gives no sizes, which means no
    // groups.
    for (const auto& [pattern, sizes] : patterns) {
        EXPECT_STREQ(CCurrencyFormatHelper::GroupingPositionFromPattern(pattern).c_str(), sizes);
    }
    // A word that isn't known, such as Dash, gives a comma.
    const std::pair<const char*, const char*> words[] = {
        {"Comma", ","}, {"Period", "."}, {"Space", " "}, {"Apostrophe", "'"}, {"Dash", ","}};
    for (const auto& [word, character] : words) {
        EXPECT_STREQ(CCurrencyFormatHelper::SeparatorCharFromWord(word).c_str(), character);
    }
}

TEST_F(CurrencyTest, ALostHomeCurrencyWithRatesComesBackActive) {
    // The rate refers to the dollar, so after the deletion below it points to a record that is
    // gone.
    AddRate(home, {1, 3, 2024}, 1);
    EXPECT_OK(Db().Execute("DELETE FROM currencies WHERE recnum = " + std::to_string(home)));
    // The row was deleted past the lists, so they have to be read again before the check can miss
    // it.
    Reopen();
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), true), 0);
    const CCurrency dollar(home, featurePlain);
    EXPECT_EQ(dollar.GetDisplayName(), "US Dollar (USD)");
    EXPECT_FALSE(dollar.GetIsHidden());
    EXPECT_EQ(LastMessage(), "");
}

TEST_F(CurrencyTest, ARepairBringsBackLostCurrencies) {
    AddRate(euro, {1, 3, 2024}, 1.08F);
    EXPECT_OK(Db().Execute("DELETE FROM currencies"));
    Reopen();
    // With false the check counts what is wrong and leaves it: both currencies are missing. With
    // true it repairs them, and 0 means that nothing is left over.
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), false), 2);
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), true), 0);
    // Opened once more to see that the repair is in the file and not just in memory.
    Reopen();
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), false), 0);
    const CCurrency known(euro, featurePlain);
    // The euro has a rate, whose name begins with EUR. The dollar has none here.
    EXPECT_EQ(known.GetDisplayName(), "Euro (EUR)");
    EXPECT_FALSE(known.GetIsHidden());
    // Nothing tells what this one was.
    CCurrency unknown(home, featurePlain);
    // The record is back under its old number and lets its name and code be entered, after which
    // it can be saved.
    EXPECT_TRUE(AllTaken({unknown.SetName("US Dollar"), unknown.SetCode("USD")}));
    EXPECT_EQ(unknown.Save(), Result::ok) << CCurrency::LastFailure();
}
