// One business from end to end: the program enters it, changes it and cleans it up.
#include "host/list_reading.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_mtran.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_cterm.h"
#include "platform/rollbook/actions.h"
#include "platform/voucherforms/edit_buffer.h"
#include "tests/business/business.h"

namespace {

using namespace OvEnumerations;

// Gives the first column of the first row. Without a row it gives the status message, so a
// comparison that fails because of bad SQL shows the reason.
std::string Ask(const std::string& sql) {
    DBMgr::Statement query = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(sql);
    return query.Next() ? query.GetText(0) : query.GetStatus().GetMessage();
}

// Adds to the sample what the scripts can't enter: a memorized bill, sales in a foreign currency,
// open orders and a pending build. The tests then start with the company closed and open it
// themselves.
class WholeBusinessTest : public BusinessTest {
  protected:
    // Memorizing starts in a form of the application, so the program can't.
    void MemorizeTheRentAndInvoice() {
        const Person person;
        ASSERT_OK(OpenCompany(path, "Ann"));
        TEditTag bill;
        bill.trans.master.SetViewType(TVIEW_BILL);
        bill.trans.master.SetDate({1, 1, 2026});
        bill.trans.master.SetTerms(CTerm(Find(EL_TERM, "2% 10 Net 30"), featurePlain));
        bill.trans.lines.resize(2);
        for (const bool isExpense : {false, true}) {
            TargType& line = bill.trans.lines[isExpense];
            line.SetAccnt(
                CAccnt(Find(EL_ACCNT, isExpense ? "Rent" : "Accounts Payable"), featurePlain));
            line.SetName(CName(Find(EL_NAME, "Reno Timber Supply"), featurePlain));
            line.SetClass(CClass(Find(EL_CLASS, isExpense ? "West" : "East:Shop"), featurePlain));
            line.SetForeignAmount(
                BalCreate(isExpense ? BalType::positive : BalType::negative, 900, 0));
            line.SetAmount(line.GetForeignAmount());
        }
        FormWinTag* form = MTransMemorize(bill, "Rent of the yard");
        ASSERT_TRUE(form);
        ASSERT_FALSE(form->Click(buttonOK));
        SellInCanadianDollars();
        OrderAndPlanABuild();
        // The program runs as a process of its own and opens the same file next, so it is closed
        // here first.
        CloseCompany();
    }
    void SetUp() override {
        BusinessTest::SetUp();
        // A failed assertion in the inherited SetUp only leaves that function. Without this check,
        // the rest would run on a company that wasn't made.
        if (!HasFailure()) MemorizeTheRentAndInvoice();
    }
};

// Each script continues from what the one before has left, so their order matters. The audit comes
// after each, which shows at what stage the books went wrong. The balances and names further down
// belong to the state after all three.
TEST_F(WholeBusinessTest, StaysSoundThroughRenamesMergesDeletionsAndAPurge) {
    for (const char* script :
         {"tests/business/bins", "tests/business/a-year-later", "tests/business/clean-up"}) {
        ASSERT_TRUE(RunProgram(path, script));
        ASSERT_OK(OpenCompany(path, "Ann"));
        EXPECT_EQ(AuditBooks(), "") << "after " << script;
        CloseCompany();
    }
    ASSERT_OK(OpenCompany(path, "Ann"));
    const auto money = [](int whole, int cents) {
        return BalCreate(BalType::positive, whole, cents);
    };
    // Sound books could still have lost a transaction on both sides, so some balances are compared
    // with fixed amounts as well.
    EXPECT_EQ(CAccnt(Find(EL_ACCNT, "Business Checking"), featurePlain).GetEndingBal(),
              money(42'500, 75));
    EXPECT_EQ(CName(Find(EL_NAME, "Timber Yard"), featurePlain).GetEndingBal(),
              BalNegate(money(1'000, 0)));
    EXPECT_EQ(CName(Find(EL_NAME, "Harbor Bakery and Cafe"), featurePlain).GetTotalEndingBal(),
              money(1'800, 0));
    EXPECT_EQ(CName(Find(EL_NAME, "Chalet Nordique"), featurePlain).GetEndingBal(), money(200, 0));

    // Whatever named an element that was merged names the survivor.
    const std::string ofTheBill =
        " FROM transaction_lines JOIN transactions ON transaction_id = transactions.id AND"
        " memorized AND amount > 0";
    const struct {
        std::string question;
        EdListTypeType list;
        const char* survivor;
    } followers[] = {
        {"SELECT account_id" + ofTheBill, EL_ACCNT, "Payroll Expenses"},
        {"SELECT name_id" + ofTheBill, EL_NAME, "Timber Yard"},
        {"SELECT class_id" + ofTheBill, EL_CLASS, "East"},
        {"SELECT class_id FROM employee_payroll WHERE class_id", EL_CLASS, "East"},
        {"SELECT preferred_vendor_id FROM items WHERE name = 'Oak board'", EL_NAME, "Timber Yard"},
    };
    for (const auto& [question, list, survivor] : followers) {
        // The column holds a record number as text, so the survivor's number is looked up by name
        // and turned into text for the comparison.
        EXPECT_EQ(Ask(question), std::to_string(Find(list, survivor))) << question;
    }
    // 126 boards, 7 saws and 15 beams, in the units of BalType.
    EXPECT_EQ(Ask("SELECT quantity_on_hand FROM items WHERE name = 'Oak board'"), "14800000");
    // Only sites without a parent are summed. A bin's stock is contained in that of its site, so
    // adding the bins would count it twice.
    EXPECT_EQ(Ask("SELECT SUM(on_hand) FROM item_sites JOIN sites ON site_id = sites.recnum AND "
                  "sites.parent = 0 WHERE NOT item_sites.deleted AND item_id = " +
                  std::to_string(Find(EL_ITEM, "Oak board"))),
              "14800000");
    // The purge has taken what nothing used.
    EXPECT_EQ(
        Find(EL_ACCNT, "Utilities") + Find(EL_NAME, "Corner Hardware") + Find(EL_ITEM, "Loyalty"),
        0);
}

// For each element, deleting has to be refused, and a purge of its list has to succeed and still
// leave it in place.
TEST_F(WholeBusinessTest, WhatALaterListUsesIsNeitherDeletedNorPurged) {
    const std::pair<EdListTypeType, const char*> used[] = {
        {EL_ACCNT, "Sales"},                // by items
        {EL_ACCNT, "Payroll Liabilities"},  // by a payroll item
        {EL_ACCNT, "Rent"},                 // by the memorized bill
        {EL_CLASS, "East:Shop"},            // likewise
        {EL_CLASS, "West"},                 // by the employee too
        {EL_TERM, "Net 30"},                // by a customer
        {EL_SALES_TAX_CODE, "Non"},         // by items
        {EL_SALES_REP, "AW"},               // by a customer
        {EL_CURRENCY, "Canadian Dollar"},   // likewise
        {EL_CUSTOMER_TYPE, "Business"},     // by the price rule too
        {EL_PAYITEM, "Union dues"},         // by the employee
        {EL_PAY_SCHEDULE, "Every other Friday"},
    };
    const Person person;
    ASSERT_OK(OpenCompany(path, "Ann"));
    for (const auto& [type, name] : used) {
        SCOPED_TRACE(name);
        const int recNum = Find(type, name);
        // An element that isn't there would make the rest of the round meaningless, so a missing
        // one ends the test.
        ASSERT_GT(recNum, 0);
        EXPECT_FALSE(
            EdListInstantiateClass(EdListTypeToList(type), recNum, featurePlain)->DeleteElement());
        EXPECT_TRUE(EdListPurge({type}));
        // The same number has to come back; an element of that name under another number would not
        // do.
        EXPECT_EQ(Find(type, name), recNum);
    }
    // After these attempts the books have to be sound too, so a refused deletion may not leave
    // half its work behind.
    EXPECT_EQ(AuditBooks(), "");
}

// One account can take an item's stock, its income and its costs. Only what belongs to the changed
// one of them moves.
TEST_F(BusinessTest, StockStaysInItsAccountWhenAnotherOneOfTheItemChanges) {
    // The costs go to the inventory account and back, then the income goes there with the question
    // answered No. The last edit gives the item the name of another one and answers Yes, which
    // merges the two. The stream is a temporary that is closed at the end of the statement, so the
    // script is complete before the program reads it.
    std::ofstream("script") << "open 3\n"
                               "edit Hinge\nset COGS Account Inventory Asset\nok\n"
                               "edit Hinge\nset COGS Account Cost of Goods Sold\nok\n"
                               "edit Hinge\nset Income Account Inventory Asset\nok\nNo\n"
                               "edit Hinge\nset Item Name Hand saw\nok\nYes\n";
    ASSERT_TRUE(RunProgram(path, folder / "script"));
    ASSERT_OK(OpenCompany(path, "Ann"));
    EXPECT_EQ(AuditBooks(), "");
    // Name and quantity are asked in one condition, so the count is 1 only when a single item has
    // that name with 87 pieces in units of BalType.
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM items WHERE name = 'Hand saw' AND quantity_on_hand = " +
                  std::to_string(87 * BalType::unitsPerWhole)),
              "1");
}

// Needs the larger fixture, because the bill that it memorizes can't come from the program's
// script.
TEST_F(WholeBusinessTest, TheSampleHasSomethingInEveryListThatPeopleFill) {
    ASSERT_OK(OpenCompany(path, "Ann"));
    for (EdListTag* list : AllLists()) {
        // A list without a window passes even when it is empty. The name of the table tells which
        // list failed.
        EXPECT_TRUE(!HasWindow(*list) || list->GetTotUsed() > 0) << list->m_description.table;
    }
}

}  // namespace
