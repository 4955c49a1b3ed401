// What stops people in their first days, and how the terminal helps them on.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_ctodo.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/list_search.h"
#include "tests/host/typist.h"

namespace {

using namespace OvEnumerations;

// Adds nothing to TerminalTest. The typist, Type, Has and After all come from there, so each test
// is a script of typed lines followed by checks on what the screen showed.
class FirstSteps : public TerminalTest {};

// The agency is named in the tax item before any such vendor exists. Orva Add answers the question
// this raises, and edit State works later only because the vendor was made then. The script does
// not mark the vendor as an agency itself, so the crossed box shows that the item's form did so.
TEST_F(FirstSteps, SalesTaxIsOwedToAnAgencyThatIsAddedOnTheWay) {
    ASSERT_TRUE(
        Type("prefer SalesTaxEnabled on; prefer ExtendedTaxModel on; open Item List; "
             "new Sales Tax Item; set 2 State tax; set Tax Rate 6; "
             "set 5 State; Orva Add; ok; details State tax; "
             "open Vendors; edit State; tab Tax Settings; set REPORTING PERIOD Annual; "
             "choices PERIOD ENDS IN; ok"))
        << typist.seen;
    EXPECT_TRUE(Has(After("details State tax"), "6"));
    EXPECT_TRUE(Has(After("tab Tax Settings"), "[X] Vendor is a tax agency"));
    EXPECT_TRUE(Has(After("choices PERIOD ENDS IN"), "January"));
}

TEST_F(FirstSteps, WhatWasEnteredBeforeSalesTaxBecomesTaxableWithAYes) {
    const CItem work(Add<CItem>("Work"), featurePlain);
    const CName cora(Add<CName>("Cora"), featurePlain);
    // The preference is switched off first so that switching it on is a real change each time,
    // even when an earlier call left it on. The answer is appended as the next typed line, and an
    // empty one leaves the script to end there.
    const auto turnOn = [&](const std::string& answer) {
        return Type("prefer SalesTaxEnabled off; prefer SalesTaxEnabled on" + answer);
    };
    EXPECT_TRUE(turnOn(""));
    EXPECT_TRUE(Has(typist.seen, "1 item and 1 customer have no tax code yet"));
    EXPECT_FALSE(work.GetTaxable() || cora.GetTaxable());
    SitDown();
    turnOn("; No");
    EXPECT_FALSE(work.GetTaxable() || cora.GetTaxable());
    turnOn("; Yes");
    EXPECT_TRUE(work.GetTaxable() && cora.GetTaxable()) << typist.seen;
    turnOn("");
    // Earlier runs did show these words, so the check relies on the text seen starting afresh with
    // each Type. By now both records have a tax code and nothing is left to ask about.
    EXPECT_FALSE(Has(typist.seen, "no tax code"));

    const auto chooseTax = [&](const std::string& answer) {
        Type("prefer DefaultTaxItem State tax" + answer);
        return cora.GetTaxItem().IsValid();
    };
    ASSERT_TRUE(
        Type("open Item List; new Sales Tax Item; set 2 State tax; set Tax Rate 8; set 5 State; "
             "Orva Add; ok"))
        << typist.seen;
    // The same command behaves in two ways. With nobody to ask, it reports that one customer stays
    // untaxed and changes nothing. With a person there, it puts a question, and Cora gets the tax
    // item only after Yes.
    typist.isPerson = false;
    EXPECT_FALSE(chooseTax(""));
    EXPECT_TRUE(Has(typist.seen, "no tax item yet for 1 taxable customer, so they aren't taxed"));
    typist.isPerson = true;
    EXPECT_FALSE(chooseTax("; No"));
    EXPECT_TRUE(Has(typist.seen, "no tax item yet for 1 taxable customer. Shall they pay State"));
    EXPECT_TRUE(chooseTax("; Yes")) << typist.seen;
    chooseTax("");
    EXPECT_FALSE(Has(typist.seen, "no tax item"));
}

// The column command works as a switch: the first column Type takes the column away and the second
// brings it back. Each choice has to outlast closing the list. The two spaces before Type look for
// a heading set apart from its neighbour, not for the word inside a sentence.
TEST_F(FirstSteps, TheColumnsOfAListAreThoseThatTheUserLeft) {
    ASSERT_TRUE(Type("open 1; column Description; column Type; close; open Chart of Accounts"))
        << typist.seen;
    const std::string shown = After("open Chart of Accounts");
    EXPECT_TRUE(Has(shown, "Description"));
    EXPECT_FALSE(Has(shown, "  Type"));
    ASSERT_TRUE(Type("column Type; close; open 1")) << typist.seen;
    EXPECT_TRUE(Has(After("open 1"), "  Type"));
}

TEST_F(FirstSteps, NewKnowsTheKindsOfEntriesAndNoOthers) {
    for (const char* wrong : {"Expences", "Loan", "Other"}) {
        EXPECT_FALSE(Type(std::string("open 1; new ") + wrong));
        EXPECT_TRUE(Has(typist.seen, "Long Term Liability")) << "it names the types";
        EXPECT_EQ(Session::GetForm(), nullptr);
    }
    // The tab completes Expen, and the braces in the text seen hold the line as completed. The new
    // job belongs to Cora because she is selected when it is made, which the lookup of Cora:Roof
    // confirms further down.
    ASSERT_TRUE(
        Type("new Expen\t; new expense; set Account Name Rent; ok; "
             "open Customers; new Customer; set 1 Cora; ok; select Cora; new job; set 1 Roof; ok; "
             "open Memorized Transaction List; new group; set 1 Monthly; ok; "
             "open Item List; new service; cancel"))
        << typist.seen;
    EXPECT_TRUE(Has(typist.seen, "{new Expense}"));
    EXPECT_EQ(CAccnt(EdListStringToItem(GetAccntListPtr(), "Rent", 0, searchExact), featurePlain)
                  .GetType(),
              ACCNT_EXPENSE);
    EXPECT_NE(EdListStringToItem(GetNameListPtr(), "Cora:Roof", 0, searchExact), 0);
}

TEST_F(FirstSteps, ARefusalNamesThePreferenceAndAFormWaitsForIt) {
    // The order matters, because a refused line leaves its list open for the next case. The last
    // case, for example, needs the Item List that the case before it opened, and so do the lines
    // after the loop.
    const std::pair<const char*, const char*> cases[] = {
        {"open Customers; new Vendor", "Type new alone, or new and Job."},
        {"prefer UoMFeature on", "2 several"},
        {"open Templates; new Statement", "Type new alone."},
        {"open Terms; new Standard", "Type new alone."},
        {"open 30; new", "Type prefer UoMFeature to see its values."},
        {"open Item Category List; new", "Type prefer ActivateCategories on."},
        {"open Item List; site Van", "Type prefer MultiSite on."},
        {"new Inventory Part", "Type prefer Inventory on."},
    };
    for (const auto& [lines, advice] : cases) {
        EXPECT_FALSE(Type(lines));
        EXPECT_TRUE(Has(typist.seen, advice));
    }
    // The refusal must leave the new item's form open. The second script goes straight on in it:
    // the preference is switched on, and the same set line then succeeds.
    EXPECT_FALSE(Type("new; set Type Inventory Part"));
    EXPECT_TRUE(Type("prefer Inventory on; set Type Inventory Part; cancel")) << typist.seen;
    EXPECT_TRUE(Type("prefer UoMFeature")) << typist.seen;
    EXPECT_TRUE(Has(typist.seen, "2 several"));
}

TEST_F(FirstSteps, ACleanUpSaysWhatItDeletesAndIsFinal) {
    typist.isPatient = true;
    // This renames Till to Desk and is run twice. The first change can still be undone after a
    // clean-up that was declined, which gives the account back the name that the second run needs.
    // After the confirmed clean-up, undo finds nothing, although the second rename came just
    // before it.
    const std::string rename = "edit Till; set Account Name Desk; ok; ";
    ASSERT_TRUE(
        Type("open Class; new; set 1 East; next; set 1 West; ok; open 1; new Bank; "
             "set Account Name Till; ok; " +
             rename + "cleanup Chart of Accounts; No; undo; " + rename + "cleanup Class List; Yes"))
        << typist.seen;
    EXPECT_TRUE(
        Has(After("cleanup Class List"), "these 2 entries, which nothing uses: East, West?"));
    EXPECT_TRUE(Has(After("undo"), "The last change of \"Till\" is taken back."));
    EXPECT_TRUE(Has(After("Yes"), "Entries deleted: 2"));
    EXPECT_FALSE(Type("undo"));
    EXPECT_TRUE(Has(typist.seen, "nothing to take back"));
    CToDo note(0, featurePlain);
    note.SetName("Call Dora");
    note.SetIsDone(true);
    ASSERT_EQ(note.Save(), Result::ok);
    Type("cleanup To Do List; No");
    EXPECT_TRUE(Has(After("cleanup To Do List"), "which nothing uses: Call Dora?"));
}

TEST_F(FirstSteps, ThePayrollWizardBeginsWithWhatItCanDo) {
    ASSERT_TRUE(
        Type("prefer UsePayroll on; open Payroll Item List; new; next; check Deduction; "
             "cancel"))
        << typist.seen;
    EXPECT_TRUE(Has(After("new"), "Guided Setup isn't available here."));
}

TEST_F(FirstSteps, AnOpeningBalanceFarAheadIsAskedAbout) {
    // The balance has a small form of its own, which is why ok comes twice: once for that form and
    // once for the account. After No the account's form is still open, and its own balance and
    // date fields take new values.
    const std::string opening =
        "open 1; new Bank; set Account Name Till; press Enter Opening Balance; set 1 5; "
        "set 2 12/31/2062; ok; ok; ";
    EXPECT_FALSE(Type(opening + "No; set Opening Balance 7; set as of 1/31/2026; cancel"));
    EXPECT_TRUE(Has(typist.seen, "dated 12/31/2062"));
    EXPECT_FALSE(Has(After("set Opening Balance 7"), "can't")) << "it is entered here too";
}

}  // namespace
