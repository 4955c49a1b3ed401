// What follows another home currency besides what is in the file: forms, and the last change.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/home_currency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "lists/names/name_form_objects.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "lists/pricing/price_rule_form.h"
#include "platform/extrapack/currency_subform.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/undo.h"
#include "tests/currency/currencies.h"

using namespace OvEnumerations;

// Checks that open forms, unsaved objects and the undo of the last change keep up when the company
// takes another home currency or begins to use several. ChangeHome and UseSeveral change the
// preferences in the middle of an edit, after a form was opened or an object filled but before it
// is saved. The table in forms lets the same steps run for customers, bank accounts, price levels
// and price rules. What was saved is then read back with SQL or through new objects. A currency
// that somebody chose has to stay, while one that was merely preset has to follow.
class HomeCurrencyTest : public CurrenciesTest {
  protected:
    // 0 is allowed and leaves the company without a home currency until the next call.
    static void ChangeHome(int currency) {
        Prefer([=](PrefsTag& preferences) {
            preferences.SetHomeCurrency(CCurrency(currency, featurePlain));
        });
    }
    static void UseSeveral(bool on) {
        Prefer([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(on); });
    }
    // Views count from 1, so a type is passed as type + 1, and -1 becomes view 0 for lists opened
    // without a type. A recNum of 0 opens the form for a new element.
    static FormWinTag& Open(EdListTag* list, int type, int recNum = 0) {
        return *EdListDoEdit(list, static_cast<short>(type + 1), recNum);
    }

    // The forms that have a field for it.
    struct Form {
        EdListTag* list;
        int type;
        short name, currency;
        std::string table, column;

        // A price rule gets a value besides its name; the other forms are saved with the name
        // alone.
        void Fill(FormWinTag& form, const char* text) const {
            EXPECT_EQ(form.Enter(name, text), Result::ok);
            if (list == GetPriceRuleListPtr()) form.Enter(PriceRuleForm::valueField, "5");
        }
        // The field can be the currency column or recnum. The result is 0 if no row has that name,
        // which Open then takes as a request for a new element.
        int Find(const std::string& field, const std::string& text) const {
            DBMgr::Statement found =
                Db().Prepare("SELECT " + field + " FROM " + table + " WHERE name = '" + text + "'");
            return found.Next() ? static_cast<int>(found.GetInt(0)) : 0;
        }
    };
    // The order within a row matters, as the rows are initialised by position and one test unpacks
    // them in the same order.
    const std::vector<Form> forms{
        {GetNameListPtr(), NAME_CUSTOMER, NameForm::nameField, NameForm::currencyField, "names",
         "currency_id"},
        {GetAccntListPtr(), ACCNT_BANK, AccntForm::nameField, AccntForm::currencyField, "accounts",
         "currency"},
        {GetPriceLevelListPtr(), CPriceLevel::perItem, PriceLevelForm::nameField,
         PriceLevelForm::currencyField, "price_levels", "currency_id"},
        {GetPriceRuleListPtr(), -1, PriceRuleForm::nameField, PriceRuleForm::currencyField,
         "price_rules", "currency_id"},
    };
};

TEST_F(HomeCurrencyTest, WhatAFormShowsFollowsItUnlessItWasGivenAnother) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    const int yen = AddCurrency("Yen", "JPY");
    for (const Form& each : forms) {
        const auto& [list, type, name, currency, table, column] = each;
        // Inside this lambda home is the currency to change to and hides the fixture's member of
        // that name.
        const auto saveAfterChange = [&](const char* text, int chosen, int home) {
            // The first call finds no "Preset" yet and gets 0, so it adds one. The third call
            // finds that record and renames it to "Edited", which covers a form for an existing
            // element.
            const int recNum = chosen ? 0 : each.Find("recnum", "Preset");
            FormWinTag& form = Open(list, type, recNum);
            each.Fill(form, text);
            if (chosen) form.Enter(currency, chosen);
            ChangeHome(home);
            const CCurrency shown(chosen ? chosen : home, featurePlain);
            EXPECT_EQ(form.Find(currency)->GetText(), shown.GetName()) << table;
            // Click returns true when the form refuses to close, and LastMessage then tells why.
            EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
            return each.Find(column, text);
        };
        EXPECT_EQ(saveAfterChange("Preset", 0, euro), euro) << table;
        EXPECT_EQ(saveAfterChange("Chosen", yen, home), yen) << table;
        EXPECT_EQ(saveAfterChange("Edited", 0, euro), euro) << table;
        ChangeHome(home);

        FormWinTag& former = Open(list, type, each.Find("recnum", "Edited"));
        each.Fill(former, "Former");
        ChangeHome(euro);
        // By now the field has followed to the euro. Entering the former home currency is a choice
        // like any other, so dollars must be saved although the home currency is the euro.
        former.Enter(currency, home);
        EXPECT_FALSE(former.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(each.Find(column, "Former"), home) << table;
        ChangeHome(home);

        FormWinTag& emptied = Open(list, type);
        each.Fill(emptied, "Emptied");
        // An emptied field counts as the home currency and is not saved as none.
        EXPECT_EQ(emptied.Enter(currency, ""), Result::ok);
        EXPECT_FALSE(emptied.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(each.Find(column, "Emptied"), home) << table;
    }
}

TEST_F(HomeCurrencyTest, WhatAFormShowsFollowsItBackOnlyIfItHasFollowed) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    for (const Form& each : forms) {
        FormWinTag &foreign = Open(each.list, each.type), &local = Open(each.list, each.type);
        each.Fill(foreign, "Foreign");
        // The euro is chosen here before it becomes the home currency for a while. When the change
        // is rolled back, the form must not take this euro for one that it had followed, or
        // "Foreign" would end up in dollars.
        foreign.Enter(each.currency, euro);
        each.Fill(local, "Local");
        {
            // The two helpers end in reverse order: first the inner one, which began after the
            // change, then this one, which takes the change back. The end of the inner one must
            // not make the forms settle on the euro.
            const DBMgr::DMTransactionHelper rolledBack;
            ChangeHome(euro);
            const DBMgr::DMTransactionHelper part;
        }
        EXPECT_FALSE(foreign.Click(buttonOK)) << LastMessage();
        EXPECT_FALSE(local.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(each.Find(each.column, "Foreign"), euro) << each.table;
        EXPECT_EQ(each.Find(each.column, "Local"), home) << each.table;
    }
}

// Objects that were given no currency take the home currency at the time of Save, not the one at
// the time they were made. Ben has yen from a call to SetCurrency and keeps it.
TEST_F(HomeCurrencyTest, WhatCodeAddsIsInTheOneOfItsSave) {
    const CBFunctor0 nobody;
    CAccnt bank(0, featurePlain);
    bank.SetType(ACCNT_BANK, nobody);
    bank.SetName("Main", nobody);
    CName cora(0, featurePlain), ann(0, featurePlain), ben(0, featurePlain);
    cora.SetName("Cora", nobody);
    ASSERT_EQ(cora.Save(), Result::ok);
    CName job(0, featurePlain);
    job.SetName("Roof", nobody);
    // The job is attached while the dollar is still the home currency and saved after the change,
    // so it must come out in euros.
    EXPECT_EQ(job.SetParent(cora, nobody), Result::ok);
    ann.SetName("Ann", nobody);
    ben.SetName("Ben", nobody);
    const int yen = AddCurrency("Yen", "JPY");
    EXPECT_EQ(ben.SetCurrency(CCurrency(yen, featurePlain)), Result::ok);
    ChangeHome(euro);
    // The casts give the braced list a single element type; without them the loop could not deduce
    // one from three different pointers.
    for (CAbstractEdListElement* added :
         {static_cast<CAbstractEdListElement*>(&bank), static_cast<CAbstractEdListElement*>(&ann),
          static_cast<CAbstractEdListElement*>(&ben)}) {
        EXPECT_EQ(added->Save(), Result::ok) << added->GetName();
    }
    EXPECT_EQ(bank.GetCurrency().GetRecNum(), euro);
    EXPECT_EQ(ann.GetCurrency().GetRecNum(), euro);
    EXPECT_EQ(ben.GetCurrency().GetRecNum(), yen);
    EXPECT_EQ(job.Save(), Result::ok);
    EXPECT_EQ(job.GetCurrency().GetRecNum(), euro);

    // Amounts of a job don't follow its customer from yen to euros.
    CName hut(0, featurePlain);
    hut.SetName("Hut", nobody);
    EXPECT_EQ(hut.SetParent(ben, nobody), Result::ok);
    EXPECT_EQ(ben.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    ASSERT_EQ(ben.Save(), Result::ok);
    EXPECT_EQ(hut.Save(), NameResult::currencyOfParent);
    // Ben returns to yen because Bob is copied from him below and has to come out in yen.
    EXPECT_EQ(ben.SetCurrency(CCurrency(yen, featurePlain)), Result::ok);
    ASSERT_EQ(ben.Save(), Result::ok);

    // What was chosen since, or copied from another, is no default.
    CAccnt till(0, featurePlain);
    till.SetType(ACCNT_BANK, nobody);
    till.SetName("Till", nobody);
    CName bob(0, featurePlain);
    bob.SetType(NAME_CUSTOMER);
    bob.DuplicateItself(ben);
    bob.SetName("Bob", nobody);
    ChangeHome(home);
    // The account was begun while the euro was the home currency, and now the same euro is set on
    // purpose. It must stay, although the home currency has become the dollar again.
    EXPECT_EQ(till.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    EXPECT_EQ(till.Save(), Result::ok);
    EXPECT_EQ(bob.Save(), Result::ok);
    EXPECT_EQ(till.GetCurrency().GetRecNum(), euro);
    EXPECT_EQ(bob.GetCurrency().GetRecNum(), yen);
}

// Until the next one is chosen, a company may be without.
TEST_F(HomeCurrencyTest, NoFormStaysInOneThatWasGivenUp) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    for (const Form& each : forms) {
        // Both forms open in the same state. One is saved while there is no home currency, the
        // other after the euro has taken its place.
        FormWinTag &early = Open(each.list, each.type), &late = Open(each.list, each.type);
        each.Fill(early, "Early");
        each.Fill(late, "Late");
        ChangeHome(0);
        EXPECT_EQ(early.Find(each.currency)->GetText(), "") << each.table;
        EXPECT_FALSE(early.Click(buttonOK)) << LastMessage();
        ChangeHome(euro);
        EXPECT_EQ(late.Find(each.currency)->GetText(), "Euro") << each.table;
        EXPECT_FALSE(late.Click(buttonOK)) << LastMessage();
        for (const char* name : {"Early", "Late"}) {
            // The column may hold 0 for what was saved without a home currency. OrHomeCurrency
            // turns that into the present one, so both names have to give the euro.
            EXPECT_EQ(OrHomeCurrency(each.Find(each.column, name)), euro) << each.table;
        }

        FormWinTag& edited = Open(each.list, each.type, each.Find("recnum", "Late"));
        each.Fill(edited, "Later");
        ChangeHome(0);
        EXPECT_EQ(edited.Find(each.currency)->GetText(), "") << each.table;
        // The saved element was in euros, and its form went by way of an empty field, yet it has
        // to pick up the dollar. This also restores the dollar for the next round of the loop.
        ChangeHome(home);
        EXPECT_FALSE(edited.Click(buttonOK)) << LastMessage();
        EXPECT_EQ(each.Find(each.column, "Later"), home) << each.table;
    }
}

TEST_F(HomeCurrencyTest, AnOpenFormShowsItOnceThereAreSeveral) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    UseSeveral(false);
    std::vector<std::pair<FormWinTag*, short>> open;
    for (const Form& each : forms) {
        FormWinTag& form = Open(each.list, each.type);
        each.Fill(form, "Old");
        EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
        // The file count serves as the record number of the element just saved, which holds as
        // long as nothing has been deleted from the list. So each list has a form for a saved
        // element and one for a new one.
        open.emplace_back(&Open(each.list, each.type, each.list->GetFileCount()), each.currency);
        open.emplace_back(&Open(each.list, each.type), each.currency);
    }
    UseSeveral(true);
    for (const auto& [form, currency] : open) {
        EXPECT_TRUE(form->Find(currency)->shown) << form->title;
        EXPECT_EQ(form->Find(currency)->GetText(), "US Dollar") << form->title;
        // Showing the field and filling it in must not count as an edit by the person.
        EXPECT_FALSE(form->Send(formIsDirty)) << form->title;
    }
}

TEST_F(HomeCurrencyTest, ACustomersFormOffersWhatSuitsTheCurrency) {
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    for (const auto& [name, currency] : {std::pair{"Dollars", home}, {"Euros", euro}}) {
        CPriceLevel level(0, featurePlain);
        level.SetName(name);
        level.SetType(CPriceLevel::perItem);
        EXPECT_EQ(level.SetCurrencyId(currency), Result::ok);
        ASSERT_EQ(level.Save(), Result::ok);
    }
    FormWinTag& form = Open(GetNameListPtr(), NAME_CUSTOMER);
    // The choices are read anew at each call, since every change of currency can replace them.
    const auto offers = [&](const char* level) {
        return form.Find(NameForm::priceLevelField)->GetChoices().Find(level) != nullptr;
    };
    const FormObjTag& balance = *form.Find(NameForm::openingBalanceField);
    form.Enter(NameForm::currencyField, euro);
    // An opening balance can be entered only in the home currency, so the field is off for the
    // euro. It comes back when the currency is emptied, and again when the euro itself becomes the
    // home currency.
    EXPECT_TRUE(offers("Euros") && !offers("Dollars") && !balance.enabled);
    form.Enter(NameForm::currencyField, "");
    EXPECT_TRUE(offers("Dollars") && !offers("Euros") && balance.enabled);
    form.Enter(NameForm::currencyField, euro);
    ChangeHome(euro);
    EXPECT_TRUE(offers("Euros") && balance.enabled);
}

TEST_F(HomeCurrencyTest, RatesAreInIt) {
    constexpr short explanation = 2473;
    const int yen = AddCurrency("Yen", "JPY");
    AddRate(yen, {1, 3, 2024}, 0.5F);
    EdListTag* list = GetCurrencyListPtr();
    const EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(
        yen, ListData::Pointer<ElfListSubformHandler>(list->Send(ELMSG_NEW_SEARCH_HANDLER)));
    const auto ratesOf = [&](int currency) {
        return Open(list, -1, currency).Find(CurrencyForm::ratesForm);
    };
    // These forms are open before the change, so what is checked below is that they are updated in
    // place.
    const FormObjTag *ofYen = ratesOf(yen), *ofEuro = ratesOf(euro), *ofDollar = ratesOf(home);
    ChangeHome(euro);
    EXPECT_EQ(ofYen->content->Find(explanation)->caption,
              "Enter the rate in your home currency (EUR)");
    // The euro is now the home currency and needs no rates, whereas the dollar has become a
    // foreign one and does.
    EXPECT_TRUE(ofYen->shown && !ofEuro->shown && ofDollar->shown);
    // Only the currency behind the number changes; the 0.5 that was entered is not converted.
    EXPECT_EQ(window->GetSearch()->GetNote(), "1 JPY = 0.500000 EUR");
}

// Until something is posted, somebody may try what suits the company.
TEST_F(HomeCurrencyTest, CustomersHaveAnAccountInTheirCurrencyAfterItWentToAndFro) {
    const CCurrency euros(euro, featurePlain);
    for (const char* name : {"Ann", "Ben"}) {
        CName customer(0, featurePlain);
        customer.SetName(name, CBFunctor0());
        EXPECT_EQ(customer.SetCurrency(euros), Result::ok);
        ASSERT_EQ(customer.Save(), Result::ok);
        // The receivable account is looked up by its currency. Ann's pass runs before any change,
        // while Ben's runs after the home currency has been to the euro and back, and the account
        // must still be found in euros.
        const CAccnt debts(SPECIAL_RECEIVABLE, specialFind, &euros, false, featurePlain);
        EXPECT_TRUE(debts.IsValid() && debts.GetCurrency() == euros);
        ChangeHome(euro);
        ChangeHome(home);
    }
}

// Otherwise the form is refused while customers pay these prices, and no other customer can.
TEST_F(HomeCurrencyTest, PricesAreInItWhenTheFormNamesNone) {
    UseSeveral(false);
    CPriceLevel level(0, featurePlain);
    level.SetName("For friends");
    level.SetType(CPriceLevel::perItem);
    ASSERT_EQ(level.Save(), Result::ok);
    CName ann(Add<CName>("Ann"), featurePlain);
    EXPECT_EQ(ann.SetPriceLevel(level), Result::ok);
    ASSERT_EQ(ann.Save(), Result::ok);

    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(level.GetList(), 0, level.GetRecNum());
    EXPECT_EQ(form->Enter(nameField, "Friends"), Result::ok);
    // The form was opened while there was one currency, so nobody has entered any. Saving it now
    // must put the level into dollars, and Ann, who has this level, must still be accepted by
    // Save.
    UseSeveral(true);
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_EQ(level.GetCurrencyId(), home);
    EXPECT_TRUE(ann.SetCompanyName("Ann & Co.") == Result::ok && ann.Save() == Result::ok);

    FormWinTag& emptied = Open(level.GetList(), CPriceLevel::perItem);
    EXPECT_EQ(emptied.Enter(nameField, "For neighbours"), Result::ok);
    EXPECT_EQ(emptied.Enter(currencyField, ""), Result::ok);
    EXPECT_FALSE(emptied.Click(buttonOK)) << LastMessage();
    // The level from the emptied form is the second one in this list, hence record 2.
    EXPECT_EQ(CPriceLevel(2, featurePlain).GetCurrencyId(), home);
}

TEST_F(HomeCurrencyTest, AFormThatFollowsItKeepsTheOpeningBalanceAndIsNotEdited) {
    FormWinTag& untouched = Open(GetAccntListPtr(), ACCNT_BANK);
    FormWinTag& form = Open(GetNameListPtr(), NAME_CUSTOMER);
    EXPECT_EQ(form.Enter(NameForm::nameField, "Ann"), Result::ok);
    EXPECT_EQ(form.Enter(NameForm::openingBalanceField, "10"), Result::ok);
    // On its way the form has no currency, then dollars, then euros. The 10 entered above must
    // survive the stage without a currency, and the untouched form must not count as edited at the
    // end.
    for (const int next : {0, home, euro}) ChangeHome(next);
    EXPECT_FALSE(untouched.Send(formIsDirty));
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
    CName ann(featurePlain);
    ASSERT_TRUE(ann.StringToItem("Ann", searchExact, 0));
    EXPECT_EQ(Money2Str(ann.GetEndingBal()), "10.00");
    EXPECT_EQ(ann.GetCurrency().GetRecNum(), euro);
}

// The form was open before there were several, or a person has emptied the field.
TEST_F(HomeCurrencyTest, ACustomerWhoseFormNamesNoneKeepsTheOpeningBalanceAndThePrices) {
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    UseSeveral(false);
    CPriceLevel level(0, featurePlain);
    level.SetName("For friends");
    level.SetType(CPriceLevel::perItem);
    ASSERT_EQ(level.Save(), Result::ok);
    for (const char* name : {"Ann", "Ben"}) {
        FormWinTag& form = Open(GetNameListPtr(), NAME_CUSTOMER);
        EXPECT_EQ(form.Enter(NameForm::nameField, name), Result::ok);
        // This is skipped for Ann, as there is just one currency in her pass. The end of that pass
        // turns several on, so Ben's form has the field and it is emptied.
        if (UsesCurrencies()) form.Enter(NameForm::currencyField, "");
        EXPECT_EQ(form.Enter(NameForm::openingBalanceField, "10"), Result::ok);
        // The level is set on the name behind the form and not entered in a field. It has to be
        // there after the form is saved.
        EXPECT_EQ(CName::GetNameFromFormWin(&form)->SetPriceLevel(level), Result::ok);
        UseSeveral(true);
        EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
        CName saved(featurePlain);
        ASSERT_TRUE(saved.StringToItem(name, searchExact, 0));
        EXPECT_EQ(Money2Str(saved.GetEndingBal()), "10.00");
        EXPECT_EQ(saved.GetCurrency().GetRecNum(), home);
        EXPECT_EQ(saved.GetPriceLevel(), level);
    }
}

// Those from before several were turned off have one, and later ones have none.
TEST_F(HomeCurrencyTest, CustomersAreMergedWhenItIsTheOnlyOne) {
    Add<CName>("Ann");
    UseSeveral(false);
    const int ben = Add<CName>("Ben");
    FormWinTag& form = Open(GetNameListPtr(), NAME_CUSTOMER, ben);
    EXPECT_EQ(form.Enter(NameForm::nameField, "Ann"), Result::ok);
    // The answer has to be ready before the click, because the question about merging comes up
    // while Click runs. Ben's record is the one that goes.
    person.clicks = {"&Yes"};
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CName(ben, featurePlain).GetDeleted());
}

// Code can give any of them another one while the company has one.
TEST_F(HomeCurrencyTest, CustomersAndTheirJobsBeginInOne) {
    UseSeveral(false);
    const CName cora(Add<CName>("Cora"), featurePlain);
    const int roof = Add<CName>("Roof"), tiles = Add<CName>("Tiles");
    for (const int recNum : {roof, tiles}) {
        CName job(recNum, featurePlain);
        ASSERT_EQ(job.SetParent(cora), Result::ok);
        if (recNum == tiles) job.SetCurrency(CCurrency(euro, featurePlain));
        ASSERT_EQ(job.Save(), Result::ok);
    }
    // Makes sure that the job really differs from its customer; otherwise the loop at the end
    // would prove nothing for it.
    ASSERT_EQ(CName(tiles, featurePlain).GetCurrency().GetRecNum(), euro);

    // Taxes are paid in the home currency.
    const int wall = Add<CName>("Wall");
    CName carl(Add<CName>("Carl"), featurePlain), job(wall, featurePlain);
    ASSERT_EQ(job.SetParent(carl), Result::ok);
    ASSERT_EQ(job.Save(), Result::ok);
    // The customer changes after his job was saved, which is the reverse of Tiles, where the job
    // was given the euro.
    ASSERT_EQ(carl.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    ASSERT_EQ(carl.Save(), Result::ok);
    CItem tax(0, featurePlain);
    tax.SetName("Tax");
    tax.SetType(ITEM_SALES_TAX);
    EXPECT_EQ(tax.SetTaxAgency(carl), Result::ok);
    ASSERT_TRUE(tax.WriteToDisk());

    // Turning several on must bring all five back to the home currency, including those that were
    // given the euro.
    UseSeveral(true);
    for (const int recNum : {cora.GetRecNum(), roof, tiles, carl.GetRecNum(), wall}) {
        EXPECT_EQ(CName(recNum, featurePlain).GetCurrency().GetRecNum(), home);
    }
}

TEST_F(HomeCurrencyTest, ANameThatIsAddedFromAFieldFollowsItToo) {
    const int yen = AddCurrency("Yen", "JPY");
    CCurrency chosen(0, featurePlain);
    EdListNotFound typed{.parent = nullptr, .text = "Acme", .view = NAME_CUSTOMER + 1};
    // The first pass enters nothing and expects the new home currency, the euro. The second enters
    // yen and expects it to stay while the home currency returns to dollars. Within the loop home
    // is the value of the pass.
    typed.currency = &chosen;
    for (const auto& [entered, home, expected] :
         {std::tuple{0, euro, euro}, std::tuple{yen, this->home, yen}}) {
        // This runs while NameConfirmAdding waits for its dialog, so the home currency changes
        // between the opening of the dialog and OK.
        person.use = [&](FormWinTag& dialog) {
            constexpr short choice = 102;
            if (entered) dialog.Enter(choice, entered);
            ChangeHome(home);
            dialog.Click(buttonOK);
        };
        EXPECT_EQ(NameConfirmAdding(typed), EdListNotFound::addAtOnce);
        EXPECT_EQ(chosen.GetRecNum(), expected);
    }
}

// It was entered as a foreign amount, at the rate of its day.
TEST_F(HomeCurrencyTest, AnOpeningBalanceThatIsInItByNowHasNoRate) {
    CAccnt paris(0, featurePlain), rome(0, featurePlain);
    paris.SetName("Paris");
    rome.SetName("Rome");
    for (CAccnt* account : {&paris, &rome}) {
        account->SetType(ACCNT_BANK);
        EXPECT_EQ(account->SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
        // If the rate were still applied, 100 at 1.25 would be saved as 125.00. One account is
        // saved after the euro has become the home currency, the other after several have been
        // turned off as well.
        account->SetExchangeRate(1.25F);
        account->SetBalance(BalCreate(BalType::positive, 100, 0));
    }
    ChangeHome(euro);
    ASSERT_EQ(paris.Save(), Result::ok);
    EXPECT_EQ(Money2Str(paris.GetEndingBal()), "100.00");
    UseSeveral(false);
    ASSERT_EQ(rome.Save(), Result::ok);
    EXPECT_EQ(Money2Str(rome.GetEndingBal()), "100.00");
}

// Ann was deleted while the dollar was the home currency. Undo would bring her back as she was
// then, so after the change it has to refuse.
TEST_F(HomeCurrencyTest, NothingIsTakenBackIntoTheFormerOne) {
    CName ann(Add<CName>("Ann"), featurePlain);
    ASSERT_TRUE(EdListDoDelete(ann.GetList(), 0, &ann, false, deleteNow));
    ChangeHome(euro);
    EXPECT_FALSE(EdListUndoLastEdit());
}

// Nobody could make it active again.
TEST_F(HomeCurrencyTest, AFormDoesNotMakeItInactive) {
    using CurrencyForm::inactiveBox;
    FormWinTag& form = *EdListDoEdit(GetCurrencyListPtr(), 0, euro);
    EXPECT_EQ(form.Enter(inactiveBox, 1), Result::ok);
    ChangeHome(euro);
    EXPECT_TRUE(form.Click(buttonOK));
    EXPECT_EQ(LastMessage(), "This is your home currency. It can't be made inactive.");
    // The second click succeeds with nothing entered in between, so the refusal itself must have
    // dropped the tick; the currency stays active.
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_FALSE(CCurrency(euro, featurePlain).GetIsHidden());
}
