// The tables of an employee's earnings and other payroll items.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_name_pay_tables.h"
#include "platform/basekit/resources.h"
#include "platform/entrymill/transactions.h"
#include "platform/wagelink/payroll_service.h"
#include "tests/employees/employees.h"

namespace {

// Gives the tests three hourly items, of which Overtime has a multiplier, two salary items and one
// employee. The helpers work on the tables of an open form as a person would: a row is inserted,
// its item chosen, then its amount entered.
class PayTableTest : public EmployeeTest {
  protected:
    PayTableTest() {
        AddPayItem("Day", PAYITEM_HOURLY_WAGE);
        AddPayItem("Night", PAYITEM_HOURLY_WAGE);
        AddPayItem("Overtime", PAYITEM_HOURLY_WAGE, [](CCPayItem& item) {
            // The multiplier amounts to 1.5, so a regular rate of 20.00 gives 30.00 for overtime.
            item.SetOTMultiplier(QntyCreate(BalType::positive, 1, 50'000));
        });
        AddPayItem("Salary", PAYITEM_SALARY);
        AddPayItem("Holiday", PAYITEM_SALARY);
    }
    TeskTableTag& OpenTable(short table) { return *Open(emma, payrollPage).Find(table)->rows; }
    // The item has to be entered before the amount, because choosing it can bring an amount and
    // determines the sign and the checks. Inserting the row and choosing the item are expected to
    // work; the result returned is that of the amount. Without an amount the row keeps what its
    // item brought.
    static ResultCode Append(TeskTableTag& table, const char* item, const char* amount = nullptr) {
        const int row = table.GetRowCount();
        EXPECT_TRUE(table.Insert(row));
        EXPECT_EQ(table.Enter(row, payItemColumn, item), Result::ok) << item;
        return amount ? table.Enter(row, payAmountColumn, amount) : Result::ok;
    }
    // A blank follows every cell, so an empty amount still shows up as a lone blank and rows can
    // be counted in the result.
    static std::string Amounts(TeskTableTag& table) {
        std::string amounts;
        for (int row = 0; row < table.GetRowCount(); ++row) {
            amounts += table.GetCell(row, payAmountColumn) + " ";
        }
        return amounts;
    }

    // Member initializers run before the body of the constructor, so Emma exists before the
    // payroll items are added.
    const int emma = AddName("Emma", NAME_EMPLOYEE);
};

}  // namespace

// The minus of "-20" is dropped. Overtime is entered without a rate and gets 20 × 1.5 = 30.00,
// then 33.00 when the row above changes to 22.
TEST_F(PayTableTest, OvertimeFollowsTheRegularRateAboveIt) {
    TeskTableTag& table = OpenTable(earningsTable);
    Append(table, "Day", "-20");
    Append(table, "Overtime");
    EXPECT_EQ(Amounts(table), "20.00 30.00 ");
    table.Enter(0, payAmountColumn, "22");
    EXPECT_EQ(Amounts(table), "22.00 33.00 ");
    EXPECT_TRUE(WasToldNothing());

    // With a second regular rate, overtime goes by the nearest one above it: 40 × 1.5 = 60.00. As
    // there are now two to choose from, the person is told which was taken. The first overtime row
    // stays with Day.
    Append(table, "Night", "40");
    Append(table, "Overtime");
    EXPECT_TRUE(WasTold("The rate of Overtime was calculated from that of Night, which is 40.00"));
    EXPECT_EQ(Amounts(table), "22.00 33.00 40.00 60.00 ");
    // Without the row of Night, the nearest regular rate above the last row is that of Day, so it
    // falls back to 22 × 1.5 = 33.00.
    EXPECT_TRUE(table.Delete(2));
    EXPECT_EQ(Amounts(table), "22.00 33.00 33.00 ");
    // An overtime rate of 45 would mean a regular rate of 45 / 1.5 = 30.00, but the row above has
    // 22.00. The person is told, and the entered rate stays, as the saved table shows below.
    table.Enter(2, payAmountColumn, "45");
    EXPECT_TRUE(WasTold("takes 30.00 for the regular hourly rate"));

    ASSERT_FALSE(table.window.Click(buttonOK)) << LastMessage();
    // Without payroll the same earnings appear in a table of the compensation page. It shows them
    // but takes neither a changed item nor a new row.
    UsePayroll(false);
    TeskTableTag& current = *Open(emma, compensationPage).Find(currentTable)->rows;
    EXPECT_EQ(Amounts(current), "22.00 33.00 45.00 ");
    EXPECT_NE(current.Enter(0, payItemColumn, "Night"), Result::ok);
    EXPECT_FALSE(current.Insert(0));
}

TEST_F(PayTableTest, TimeOffIsPaidAtTheRegularRateUntilAnotherOneIsEntered) {
    AddPayItem("Sick", PAYITEM_HOURLY_WAGE,
               [](CCPayItem& item) { item.SetSpecial(SPECIAL_PAY_SICK_HOURLY); });
    AddPayItem("Vacation", PAYITEM_HOURLY_WAGE,
               [](CCPayItem& item) { item.SetSpecial(SPECIAL_PAY_VACATION_HOURLY); });
    TeskTableTag& table = OpenTable(earningsTable);
    Append(table, "Day", "20");
    // None of these rows gets a rate of its own. Overtime takes 1.5 times that of Day, the other
    // two take it unchanged.
    for (const char* item : {"Overtime", "Sick", "Vacation"}) Append(table, item);
    EXPECT_EQ(Amounts(table), "20.00 30.00 20.00 20.00 ");
    // 18 differs from the regular 20, so this row counts as entered and stops following. The
    // change of Day to 22 then reaches rows 1 and 2 but not row 3.
    table.Enter(3, payAmountColumn, "18");
    table.Enter(0, payAmountColumn, "22");
    EXPECT_EQ(Amounts(table), "22.00 33.00 22.00 18.00 ");

    // Without a regular row above, it follows the one below.
    ASSERT_TRUE(table.Insert(0));
    // The new row moves the others down: Day is row 1 from here on, Overtime 2, Sick 3, and the
    // Vacation with its own 18.00 is row 4.
    table.Enter(0, payItemColumn, "Vacation");
    EXPECT_EQ(Amounts(table), "22.00 22.00 33.00 22.00 18.00 ");
    // An empty rate, as in older files, follows as well; an entered 0 does not.
    for (const int row : {0, 3}) table.Enter(row, payAmountColumn, "");
    // Rows 0 and 3 have just been emptied, while this one gets a real 0. When Day becomes 24 they
    // are filled again, and this row stays at 0.00.
    table.Enter(4, payAmountColumn, "0");
    table.Enter(1, payAmountColumn, "24");
    EXPECT_EQ(Amounts(table), "24.00 24.00 36.00 24.00 0.00 ");
    // The regular rate is emptied before it becomes 26. The rows that follow it mustn't lose their
    // link in between: overtime ends at 26 × 1.5 = 39.00.
    for (const char* rate : {"", "26"}) table.Enter(1, payAmountColumn, rate);
    EXPECT_EQ(Amounts(table), "26.00 26.00 39.00 26.00 0.00 ");
}

// Saving Emma under the name of another employee merges the two, after two questions. The record
// of "Em" remains, and since it had no earnings, it takes over the row with 20.00.
TEST_F(PayTableTest, WhoHasNoPayTakesItOverInAMerge) {
    const int bare = AddName("Em", NAME_EMPLOYEE);
    TeskTableTag& table = OpenTable(earningsTable);
    Append(table, "Day", "20");
    // The row has to be saved before Emma is loaded for the merge. Click returns false when the
    // form has closed.
    ASSERT_FALSE(table.window.Click(buttonOK)) << LastMessage();
    CName merged(emma, featurePlain);
    merged.SetName("Em");
    person.clicks = {"&Yes", "&Yes"};
    ASSERT_EQ(merged.Save(), Result::ok) << CName::LastFailure();
    EXPECT_EQ(Amounts(*Open(bare, payrollPage).Find(earningsTable)->rows), "20.00 ");
}

TEST_F(PayTableTest, AnUnusualRateIsAskedAboutOnceForEachItemAndEmployee) {
    const struct {
        const char *item, *rate;
        bool isAsked;
    } cases[] = {{"Day", "499.99", false}, {"Day", "500", true},         {"Day", "600", false},
                 {"Night", "600", true},   {"Salary", "5000.01", false}, {"Salary", "5000", true},
                 {"Salary", "10", false}};
    TeskTableTag& table = OpenTable(earningsTable);
    for (const auto& c : cases) {
        // No answer is queued here, so a question ends in a refused entry. Being asked and failing
        // therefore go together.
        EXPECT_EQ(Result::Failed(Append(table, c.item, c.rate)), c.isAsked) << c.item << c.rate;
        EXPECT_EQ(WasTold("Is it right?"), c.isAsked) << c.item << c.rate;
        // Each case starts with an empty table. That the question was asked is remembered although
        // its row is gone.
        table.Delete(0);
    }
    // Day was asked about for Emma, but Olga is another employee, so the question comes again.
    // This time a Yes is queued and the rate is accepted.
    person.clicks = {"&Yes"};
    TeskTableTag& other =
        *Open(AddName("Olga", NAME_EMPLOYEE), payrollPage).Find(earningsTable)->rows;
    EXPECT_EQ(Append(other, "Day", "500"), Result::ok);
    EXPECT_TRUE(WasTold("Is it right?"));
}

TEST_F(PayTableTest, AllSalariesHaveOneRate) {
    TeskTableTag& table = OpenTable(earningsTable);
    Append(table, "Salary", "40000");
    // The second salary item gets 40,000.00 from the first without an entry.
    Append(table, "Holiday");
    // A different rate would change the other salary row too, so it needs consent. Without an
    // answer the entry fails and both rows stay as they were.
    EXPECT_NE(table.Enter(1, payAmountColumn, "50000"), Result::ok);
    EXPECT_EQ(Amounts(table), "40,000.00 40,000.00 ");
    person.clicks = {"&Yes"};
    EXPECT_EQ(table.Enter(1, payAmountColumn, "50000"), Result::ok);
    EXPECT_EQ(Amounts(table), "50,000.00 50,000.00 ");
    ASSERT_FALSE(table.window.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CPayrollEmployee::DownCast(CName(emma, featurePlain)).GetSalary(), Money(50000));
}

TEST_F(PayTableTest, ARowNeedsItsItemAndATableHasItsLimit) {
    for (const short id : {earningsTable, otherItemsTable}) {
        TeskTableTag& table = OpenTable(id);
        ASSERT_TRUE(table.Insert(0));
        // An amount without an item can be typed, but OK then keeps the form open, which Click
        // reports as true.
        table.Enter(0, payAmountColumn, "5");
        EXPECT_TRUE(table.window.Click(buttonOK));
        EXPECT_TRUE(WasTold("Choose the payroll item"));
        // The one row there plus 99 more makes 100, which is the limit. The next single row is
        // refused.
        EXPECT_TRUE(TableInsertRows(&table, 1, 99));
        EXPECT_FALSE(TableInsertRows(&table, 0, 1));
        EXPECT_TRUE(WasTold("No more payroll items"));
        // The form is cancelled so that its incomplete rows aren't saved and the next one opens
        // without them.
        table.window.Click(buttonCancel);
    }
    // Once another user holds the write lock on Emma, even the first row is refused, so the limit
    // can't be the reason here.
    TeskTableTag& table = OpenTable(earningsTable);
    const OtherUser ben(path);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, emma}, nullptr));
    EXPECT_FALSE(TableInsertRows(&table, 0, 1));
}

TEST_F(PayTableTest, OtherItemsBringTheirAmountsAndHaveTheirSigns) {
    AddPayItem("Mileage", PAYITEM_ADDITION);
    AddPayItem("Dues", PAYITEM_DEDUCTION, [](CCPayItem& item) {
        // The default and the limit of a deduction are stored as negative amounts, and the table
        // shows them that way: -7.00 and -70.00.
        item.SetDefaultAmount(BalNegate(Money(7)));
        item.SetLimit(BalNegate(Money(70)));
    });
    AddPayItem("Pension", PAYITEM_DEDUCTION,
               [](CCPayItem& item) { item.SetW2Tracking(W2TrackingTypeType{11}); });
    TeskTableTag& table = OpenTable(otherItemsTable);
    // The kind of item decides the sign, whatever is typed: "-3" for an addition becomes 3.00,
    // while "80" as a limit and "4" as an amount of deductions become -80.00 and -4.00.
    Append(table, "Mileage", "-3");
    Append(table, "Dues");
    EXPECT_EQ(table.GetCell(1, payLimitColumn), "-70.00");
    table.Enter(1, payLimitColumn, "80");
    EXPECT_EQ(table.GetCell(1, payLimitColumn), "-80.00");
    Append(table, "Pension", "4");
    EXPECT_EQ(Amounts(table), "3.00 -7.00 -4.00 ");
    EXPECT_TRUE(WasToldNothing());
    // The amount of Pension was entered a moment ago without a message. With the retirement plan
    // service running, the same entry brings the notice, so the order of the two matters.
    EXPECT_OK(PayrollService::SetState(PayrollService::retirementPlan, PayrollService::running));
    table.Enter(2, payAmountColumn, "5");
    EXPECT_TRUE(WasTold("keeps Pension up to date"));
    // Items of the earnings table aren't offered in this one.
    EXPECT_EQ(table.Find(payItemColumn)->GetChoices().Find("Day"), nullptr);
}

// Choosing another item keeps the size of the amount and adapts its sign: 12 for Dues is held as
// -12.00 and becomes 12.00 for Mileage. The last case chooses the same item again, which mustn't
// turn the sign round.
TEST_F(PayTableTest, AnAmountTakesTheSignOfItsNewItem) {
    AddPayItem("Mileage", PAYITEM_ADDITION);
    AddPayItem("Dues", PAYITEM_DEDUCTION);
    AddPayItem("Match", PAYITEM_COMPANY_CONTRIBUTION);
    const struct {
        const char *item, *amount, *next, *kept;
    } cases[] = {{"Dues", "12", "Mileage", "12.00 "},
                 {"Mileage", "45", "Dues", "-45.00 "},
                 {"Dues", "20", "Match", "20.00 "},
                 {"Match", "-20", "Match", "20.00 "}};
    TeskTableTag& table = OpenTable(otherItemsTable);
    for (const auto& c : cases) {
        Append(table, c.item, c.amount);
        EXPECT_EQ(table.Enter(0, payItemColumn, c.next), Result::ok);
        EXPECT_EQ(Amounts(table), c.kept) << c.item << " to " << c.next;
        table.Delete(0);
    }
}

// 28.50 is too low for a salary and 52,000 too high for an hourly rate, so both changes lead to
// the question. No empties the amount but still changes the item; Yes carries the rate over.
// Between two hourly items it goes over unasked.
TEST_F(PayTableTest, ARateGoesToAnotherItemOnlyAsFarAsItIsMeant) {
    const struct {
        const char *item, *rate, *next, *answer, *kept;
    } cases[] = {{"Day", "28.50", "Salary", "&No", " "},
                 {"Salary", "52000", "Day", "&Yes", "52,000.00 "},
                 {"Day", "28.50", "Night", nullptr, "28.50 "}};
    TeskTableTag& table = OpenTable(earningsTable);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.next);
        // A question comes once for each item and employee. Forgetting the earlier ones keeps the
        // cases independent of their order.
        ForgetRateWarnings();
        Append(table, c.item, c.rate);
        person.clicks = {c.answer ? c.answer : ""};
        EXPECT_EQ(table.Enter(0, payItemColumn, c.next), Result::ok);
        EXPECT_EQ(WasTold("Is it right?"), c.answer != nullptr);
        EXPECT_EQ(Amounts(table), c.kept);
        table.Delete(0);
    }
}

// The same table procedure works here without an employee: the form is built from the text below
// and edits an EmpType directly.
TEST_F(PayTableTest, TheTemplatesFormEditsPlainData) {
    static const EmbeddedFile files[] = {{"template.toml", R"(
[form.29050]
objects = [{id = 29054, kind = "table", columns = [
    {id = 1, kind = "element"}, {id = 2, kind = "amount"}]}]
)"},
                                         {nullptr, nullptr}};
    static ResourceModule module(files);
    EmpType usual;
    const auto procedure = [](FormWinTag*, FormEventType, FormObjTag*, short, std::int64_t,
                              std::int64_t) -> std::int64_t { return 0; };
    FormWinTag* form =
        FormWinCreate(&module, employeeTemplateForm, procedure, &usual, 0, nullptr, 0, 0, nullptr,
                      false, nullptr, {{29054, OVHourlyItemTableProc}});
    ASSERT_TRUE(form);
    Append(*form->Find(29054)->rows, "Day", "10");
    Append(*form->Find(29054)->rows, "Overtime");
    // OK puts the rows into the structure, where overtime has 10 × 1.5 = 15.
    form->Click(buttonOK);
    ASSERT_EQ(usual.earnings.size(), 2);
    EXPECT_EQ(usual.earnings[1].amount, Money(15));

    // The result tells whether a rate was changed. 15 fits 10 already, so it is false; after the
    // regular rate is set to 12 in the data, overtime is brought to 18 and it is true.
    EXPECT_FALSE(UpdateOvertimeLinks(&usual, nullptr, 0));
    usual.earnings[0].amount = Money(12);
    EXPECT_TRUE(UpdateOvertimeLinks(&usual, nullptr, 0));
    EXPECT_EQ(usual.earnings[1].amount, Money(18));
}

TEST_F(PayTableTest, AShareIsEnteredOnlyWhereAnItemCanBeOne) {
    AddPayItem("Sales", PAYITEM_COMMISSION, [](CCPayItem& item) {
        // 200,000 units make 2%, which is what the row shows when the item is chosen.
        item.SetDefaultAmount(BalType::FromUnits(200'000, BalType::percentage));
    });
    AddPayItem("Dues", PAYITEM_DEDUCTION);
    TeskTableTag& earnings = OpenTable(earningsTable);
    Append(earnings, "Sales");
    EXPECT_EQ(Amounts(earnings), "2% ") << "the item's own";
    EXPECT_EQ(earnings.Enter(0, payAmountColumn, "5%"), Result::ok);
    // The refused share leaves the row and its item in place, so the next entry can go to row 1.
    // An hourly rate may have three decimals.
    EXPECT_NE(Append(earnings, "Day", "5%"), Result::ok);
    EXPECT_EQ(earnings.Enter(1, payAmountColumn, "12.345"), Result::ok);
    EXPECT_EQ(Amounts(earnings), "5% 12.345 ");
    // Taken from the window that is open already, so that one click on OK saves both tables.
    TeskTableTag& others = *earnings.window.Find(otherItemsTable)->rows;
    EXPECT_EQ(Append(others, "Dues", "2%"), Result::ok);
    // The amount of a deduction may be a share, but its limit may not. The saved share has the
    // sign of a deduction, -2%.
    EXPECT_NE(others.Enter(0, payLimitColumn, "2%"), Result::ok);
    ASSERT_FALSE(earnings.window.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Amounts(OpenTable(earningsTable)), "5% 12.345 ");
    EXPECT_EQ(Amounts(OpenTable(otherItemsTable)), "-2% ");
}

TEST_F(PayTableTest, SomeItemsSayWhatHoldsForThemWhenTheyAreChosen) {
    AddPayItem("Compensation", PAYITEM_COMPANY_CONTRIBUTION,
               [](CCPayItem& item) { item.SetSpecial(SPECIAL_PAY_WITHOUT_AMOUNT); });
    // A limit that isn't annual counts what was paid in earlier years as well, which the paycheck
    // below depends on.
    const CCPayItem loan(AddPayItem("Loan", PAYITEM_DEDUCTION,
                                    [](CCPayItem& item) {
                                        item.SetLimit(BalNegate(Money(900)));
                                        item.SetIsNonAnnualLimit(true);
                                    }),
                         featurePlain);
    TeskTableTag& table = OpenTable(otherItemsTable);
    Append(table, "Loan");
    // Nothing has been paid for the loan yet, so there is nothing to tell. The row is removed so
    // that the item can be chosen anew after the paycheck exists.
    EXPECT_TRUE(WasToldNothing());
    table.Delete(0);
    {
        DBMgr::DMTransactionHelper transaction;
        MasterType paycheck;
        paycheck.SetViewType(TVIEW_PAYCHECK);
        // 400 days back is always in an earlier year, so an annual count would miss this paycheck.
        paycheck.SetDate(Today(-400));
        ASSERT_TRUE(paycheck.Write());
        // The two lines cancel out to keep the paycheck balanced: -150 carries the payroll item,
        // +150 doesn't. Both use the same account and name, so the 150.00 in the message has to
        // come from the line with the item.
        for (const int amount : {-1, 1}) {
            TargType line;
            line.SetMaster(paycheck);
            line.SetAccnt(loan.GetLiabilityAccount());
            line.SetName(CName(emma, featurePlain));
            if (amount < 0) line.SetPayItem(loan);
            line.SetAmount(amount < 0 ? BalNegate(Money(150)) : Money(150));
            ASSERT_TRUE(line.Write());
        }
        EXPECT_OK(transaction.Commit());
    }
    Append(table, "Loan");
    EXPECT_TRUE(WasTold("have 150.00 of this payroll item already"));
    Append(table, "Compensation");
    EXPECT_TRUE(WasTold("takes no amount"));
}
