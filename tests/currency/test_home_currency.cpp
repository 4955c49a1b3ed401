// What follows another home currency besides what is in the file: forms, and the last change.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/names/name_form_objects.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "lists/pricing/price_rule_form.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/undo.h"
#include "tests/currency/currencies.h"

using namespace OvEnumerations;

class HomeCurrencyTest : public CurrenciesTest {
  protected:
    static void ChangeHome(int currency) {
        Prefer([=](PrefsTag& preferences) {
            preferences.SetHomeCurrency(CCurrency(currency, featurePlain));
        });
    }
    static FormWinTag& OpenNew(EdListTag* list, int type) {
        return *EdListDoEdit(list, static_cast<short>(type + 1), 0);
    }
};

TEST_F(HomeCurrencyTest, WhatIsBeingAddedFollowsItUnlessItWasGivenAnother) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    const int yen = AddCurrency("Yen", "JPY");
    const struct {
        EdListTag* list;
        int type;
        short name, currency;
        const char* stored;
    } cases[] = {
        {GetNameListPtr(), NAME_CUSTOMER, NameForm::nameField, NameForm::currencyField,
         "currency_id FROM names"},
        {GetAccntListPtr(), ACCNT_BANK, AccntForm::nameField, AccntForm::currencyField,
         "currency FROM accounts"},
        {GetPriceLevelListPtr(), CPriceLevel::perItem, PriceLevelForm::nameField,
         PriceLevelForm::currencyField, "currency_id FROM price_levels"},
        {GetPriceRuleListPtr(), -1, PriceRuleForm::nameField, PriceRuleForm::currencyField,
         "currency_id FROM price_rules"},
    };
    for (const auto& [list, type, name, currency, stored] : cases) {
        const auto saveAfterChange = [&](const char* text, int chosen, int home) {
            FormWinTag& form = OpenNew(list, type);
            EXPECT_EQ(form.Enter(name, text), Result::ok);
            if (list == GetPriceRuleListPtr()) form.Enter(PriceRuleForm::valueField, "5");
            if (chosen) form.Enter(currency, chosen);
            ChangeHome(home);
            EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
            DBMgr::Statement found =
                Db().Prepare("SELECT " + std::string(stored) + " WHERE name = '" + text + "'");
            return found.Next() ? found.GetInt(0) : -1;
        };
        EXPECT_EQ(saveAfterChange("Preset", 0, euro), euro) << stored;
        EXPECT_EQ(saveAfterChange("Chosen", yen, home), yen) << stored;
    }
}

TEST_F(HomeCurrencyTest, AFormThatFollowsItKeepsTheOpeningBalanceAndIsNotEdited) {
    FormWinTag& untouched = OpenNew(GetAccntListPtr(), ACCNT_BANK);
    FormWinTag& form = OpenNew(GetNameListPtr(), NAME_CUSTOMER);
    EXPECT_EQ(form.Enter(NameForm::nameField, "Ann"), Result::ok);
    EXPECT_EQ(form.Enter(NameForm::openingBalanceField, "10"), Result::ok);
    ChangeHome(euro);
    EXPECT_FALSE(untouched.Send(formIsDirty));
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
    CName ann(featurePlain);
    ASSERT_TRUE(ann.StringToItem("Ann", searchExact, 0));
    EXPECT_EQ(Money2Str(ann.GetEndingBal()), "10.00");
    EXPECT_EQ(ann.GetCurrency().GetRecNum(), euro);
}

// It was entered as a foreign amount, at the rate of its day.
TEST_F(HomeCurrencyTest, AnOpeningBalanceThatIsInItByNowHasNoRate) {
    CAccnt paris(0, featurePlain);
    paris.SetType(ACCNT_BANK);
    paris.SetName("Paris");
    EXPECT_EQ(paris.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    paris.SetExchangeRate(1.25F);
    paris.SetBalance(BalCreate(BalType::positive, 100, 0));
    ChangeHome(euro);
    ASSERT_EQ(paris.Save(), Result::ok);
    EXPECT_EQ(Money2Str(paris.GetEndingBal()), "100.00");
}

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
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_FALSE(CCurrency(euro, featurePlain).GetIsHidden());
}
