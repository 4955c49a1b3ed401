// Accounts that payroll items and memorized transactions name.
#include "lists/memorized/el_cmtrn.h"
#include "lists/payroll/el_cpitm.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

// One account is named as the item's expense account and the other as its liability account, so
// both kinds of use are covered.
TEST_F(AccountTest, StaysWhileAPayrollItemUsesIt) {
    CAccnt wages(AddAccount(ACCNT_EXPENSE, "Wages"), featurePlain);
    CAccnt taxes(AddAccount(ACCNT_OTHER_CURRENT_LIABILITY, "Taxes"), featurePlain);
    // The same account is free before the item exists, so what InUse gives further down comes from
    // the item.
    EXPECT_FALSE(wages.InUse(false));
    CCPayItem item(Add<CCPayItem>("Salary"), featurePlain);
    item.SetPayItemType(PAYITEM_COMPANY_CONTRIBUTION);
    item.SetExpenseAccount(wages, nobody);
    item.SetLiabilityAccount(taxes, nobody);
    EXPECT_TRUE(item.WriteToDisk());

    // Two settings of the payroll preference and two accounts make four rounds. The messages are
    // cleared before each question, so the size of 1 is that of a single call.
    for (const bool payroll : {false, true}) {
        PrefGetPrefHandleRef()->SetUsePayroll(payroll);
        for (CAccnt* account : {&wages, &taxes}) {
            person.messages.clear();
            EXPECT_TRUE(account->InUse(true));
            WhatWasSaid();
            EXPECT_EQ(person.messages.size(), 1u) << "said once, by the payroll or by the account";
        }
    }
}

// The account to be merged away is named twice, as the expense account of a payroll item and as
// the source account of a memorized transaction.
TEST_F(AccountTest, GivesItsPlaceInPayrollItemsAndTemplatesToAnother) {
    CAccnt old(AddAccount(ACCNT_EXPENSE, "Wages"), featurePlain);
    CAccnt staying(AddAccount(ACCNT_EXPENSE, "Salaries"), featurePlain);
    CCPayItem item(Add<CCPayItem>("Salary"), featurePlain);
    item.SetExpenseAccount(old, nobody);
    EXPECT_TRUE(item.WriteToDisk());
    CMTrans rent(Add<CMTrans>("Rent"), featurePlain);
    rent.SetSourceAccnt(old, nobody);
    EXPECT_TRUE(rent.WriteToDisk());

    // The click is laid ready before the merge, which needs its question answered while it runs.
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMerge(GetAccntListPtr(), 0, &old, &staying, 21), Result::ok);
    // Both records are read anew by their record numbers after the file is reopened, so the
    // survivor has to stand in the file and not just in the objects above.
    Reopen();
    EXPECT_EQ(CCPayItem(item.GetRecNum(), featurePlain).GetExpenseAccount(), staying);
    EXPECT_EQ(CMTrans(rent.GetRecNum(), featurePlain).GetSourceAccnt(), staying);
}

// The names are added as Tax, Gift, Uniform, Share, Pay. Neither that order, nor its reverse, nor
// the alphabet gives the expected one, so only sorting by type passes.
TEST_F(AccountTest, PayrollItemsStandInTheOrderOfTheirTypes) {
    for (const auto& [name, type] : {std::pair{"Tax", PAYITEM_FEDERAL_TAX},
                                     {"Gift", PAYITEM_BONUS},
                                     {"Uniform", PAYITEM_DEDUCTION},
                                     {"Share", PAYITEM_COMMISSION},
                                     {"Pay", PAYITEM_SALARY}}) {
        CCPayItem item(Add<CCPayItem>(name), featurePlain);
        item.SetPayItemType(type, nobody);
        EXPECT_TRUE(item.WriteToDisk());
    }
    EXPECT_EQ(Names(GetPayItemListPtr()), "Pay Share Gift Uniform Tax");
}
