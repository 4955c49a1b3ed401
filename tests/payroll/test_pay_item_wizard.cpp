// The payroll item wizard as a person uses it.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/pay_item_employees.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/own_editor.h"
#include "platform/rollbook/undo.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;
using namespace PayItemWizard;

namespace {

// These must match the numbers of the buttons in the wizard's panes. A number that isn't on the
// shown pane makes Choose fail with the pane's title.
constexpr short customSetupButton = 18101, wageButton = 18044, additionButton = 18050,
                contributionButton = 18052, stateTaxButton = 18055, otherTaxButton = 18056,
                salaryButton = 18040, commissionButton = 18053, bonusButton = 18114,
                sickButton = 18035;

// Use opens the wizard on an item, and the steps run as a callback while it is shown. The steps
// work through m_window and look things up on the current pane, so a test reads as a row of
// entries and clicks. Results are checked afterwards by looking the item up anew.
class PayItemWizardTest : public PayrollTest {
  protected:
    // The start-up items include the federal taxes that Special and many of the tests look up.
    PayItemWizardTest() { EXPECT_OK(SetStartupPayItem(true)); }

    // `steps` ends with the wizard closed.
    void Use(int recNum, const std::function<void()>& steps) {
        bool hasRun = false;
        // The callback is called for each dialog that is shown. The exchange yields false only the
        // first time, which is the wizard; later dialogs get an OK, so that steps doesn't run
        // twice.
        person.use = [&](FormWinTag& shown) {
            // Any other dialog is answered as it proposes.
            if (std::exchange(hasRun, true)) return void(shown.Click(buttonOK));
            m_window = &shown;
            steps();
        };
        EXPECT_TRUE(EdListEditInAnyWay(GetPayItemListPtr(), 0, recNum));
        EXPECT_TRUE(hasRun);
        // The callback refers to locals of this call and must not outlive it.
        person.use = nullptr;
    }
    // Record number 0 asks for a new item. The steps begin on the pane that follows the choice of
    // the type.
    void UseForNew(short typeButton, const std::function<void()>& steps) {
        Use(0, [&] {
            Choose(customSetupButton);
            Choose(typeButton);
            steps();
        });
    }

    // The content changes with every move between panes, so it is fetched anew for each question
    // and a reference to it shouldn't be kept across Next or Back.
    FormMgrTag& Shown() const { return *m_window->Find(wizardPane)->content; }
    bool Has(short object) const { return Shown().Find(object); }
    void Enter(short object, FormValue value) {
        // A failed assertion leaves only this helper; the steps of the caller go on.
        ASSERT_TRUE(Has(object)) << object << " in " << Shown().Find(wizardPaneTitle)->caption;
        EXPECT_FALSE(Result::Failed(m_window->Enter(object, value))) << object << Said();
    }
    // A pane may refuse to be left. The click itself reports nothing here, so tests that care look
    // at what is shown or said afterwards.
    void Next() { m_window->Click(buttonNext); }
    void Back() { m_window->Click(buttonBack); }
    void Choose(short button) {
        ASSERT_TRUE(Has(button)) << button << " in " << Shown().Find(wizardPaneTitle)->caption;
        m_window->Click(button);
        Next();
    }
    // Goes on until the object is shown, or to the last pane.
    void GoTo(short object) {
        // The count bounds the search, because a pane that can't be left would otherwise hold it
        // forever. Running out is no failure here; the helpers that need the object check for it
        // themselves. The search goes forward only.
        for (int panes = 0; panes < 12 && !Has(object); ++panes) {
            if (m_window->Find(buttonNext)->IsUsable()) Next();
        }
    }
    bool Finish() {
        // No object has the number -1, so this goes on to the last pane, passing each pane's own
        // checks on the way.
        GoTo(-1);
        // The result is negated: true means that the item was saved and the wizard closed. After
        // false it is still open, and the steps can correct something and try again.
        return !m_window->Click(buttonFinish);
    }
    std::string Said() const { return person.messages.empty() ? "" : person.messages.back().text; }

    // An item that isn't found comes back as not valid, which tests use to show that a name is
    // absent.
    static CCPayItem Named(const char* name) {
        CCPayItem item;
        item.StringToItem(name, searchExact, 0);
        return item;
    }
    static CCPayItem OfState(PayItemTypeType type, const char* state, StateMemberType member) {
        CCPayItem item;
        item.FindStatePayItem(type, GetStateTypeFromString(state), member);
        return item;
    }
    // `more` runs on the pane after the kind of tax was chosen and must leave the wizard open,
    // since Finish comes after it.
    void AddStateTax(
        const char* state, short kindButton, const std::function<void()>& more = [] {}) {
        UseForNew(stateTaxButton, [&] {
            Enter(stateField, std::int64_t{GetStateTypeFromString(state)});
            Choose(kindButton);
            more();
            EXPECT_TRUE(Finish()) << Said();
        });
    }

    static int AddVendor(const char* name) {
        CName vendor(0, featurePlain);
        vendor.SetType(NAME_VENDOR);
        vendor.SetName(name);
        EXPECT_TRUE(vendor.WriteToDisk());
        return vendor.GetRecNum();
    }
    static CCPayItem Special(SpecialPayItemType kind) {
        CCPayItem item;
        item.FindSpecialPayItem(kind);
        return item;
    }
    static bool Affects(const char* item, const CCPayItem& tax) {
        return std::ranges::count(Named(item).GetAffectedTaxes(), tax.GetRecNum()) > 0;
    }
    // Whether the table has taken it.
    bool Tick(short table, const std::string& name, bool isChecked) {
        GoTo(table);
        if (!Has(table)) return ADD_FAILURE() << table << Said(), false;
        TeskTableTag& rows = *Shown().Find(table)->rows;
        for (int row = 0; row < rows.GetRowCount(); ++row) {
            if (rows.GetCell(row, nameColumn) != name) continue;
            return !Result::Failed(rows.Enter(row, checkColumn, std::int64_t{isChecked}));
        }
        return ADD_FAILURE() << name, false;
    }
    // An object that isn't on the pane gives false, so expecting true demands both that it is
    // shown and that it turns the value down.
    bool Refuses(short object, FormValue value) {
        return Has(object) && Result::Failed(m_window->Enter(object, value));
    }
    // It has been sent the items that there are.
    static void StartService() {
        EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
        int last = 0;
        ForEachPayItem(0, [&](CCPayItem& item) {
            EXPECT_EQ(item.SetPayrollServiceID(), Result::ok);
            item.SetToSend(false);
            EXPECT_TRUE(item.WriteToDisk());
            last = std::max<int>(last, item.GetPayrollServiceID());
        });
        EXPECT_OK(PayrollService::SetLastItemSent(last));
    }

    FormWinTag* m_window = nullptr;
};

TEST_F(PayItemWizardTest, MakesEachKindOfWage) {
    // The buttons are chosen one after another, each followed by Next. The last one decides what
    // kind of wage it is, and the check for overtime relies on that.
    const struct {
        const char* name;
        std::vector<short> buttons;
        PayItemTypeType type;
        SpecialPayItemType special;
    } cases[] = {
        {"Hours", {wageKindButtons, wageSubKindButtons}, PAYITEM_HOURLY_WAGE, SPECIAL_PAY_NONE},
        {"Overtime", {wageKindButtons, overtimeButton}, PAYITEM_HOURLY_WAGE, SPECIAL_PAY_NONE},
        {"Sick", {salaryButton, sickButton}, PAYITEM_SALARY, SPECIAL_PAY_SICK_SALARY},
        {"Share", {commissionButton}, PAYITEM_COMMISSION, SPECIAL_PAY_NONE},
        {"Gift", {bonusButton}, PAYITEM_BONUS, SPECIAL_PAY_NONE},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        UseForNew(wageButton, [&] {
            for (const short button : each.buttons) Choose(button);
            Enter(companyNameField, each.name);
            EXPECT_TRUE(Finish()) << Said();
        });
    }
    // From here on the items come from the file and not from what the wizard left in memory.
    Reopen();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const CCPayItem item = Named(each.name);
        ASSERT_TRUE(item.IsValid());
        EXPECT_EQ(item.GetPayItemType(), each.type);
        EXPECT_EQ(item.GetSpecial(), each.special);
        EXPECT_EQ(item.PayItemIsOvertime(), each.buttons.back() == overtimeButton);
        EXPECT_TRUE(item.GetExpenseAccount().IsValid());
        // Wages are paid to the employee and to no agency, so no payment template may have been
        // made for them.
        EXPECT_TRUE(item.GetPaymentTemplate().IsNotValid());
    }
}

TEST_F(PayItemWizardTest, AnotherMultiplierOutlivesALookBack) {
    UseForNew(wageButton, [&] {
        Choose(wageKindButtons);
        Choose(overtimeButton);
        Enter(companyNameField, "Overtime");
        Next();
        // It is taken as proposed, and then doubled after all.
        Next();
        Back();
        m_window->Click(doubleTimeButton);
        // The pane is left backwards right after the click, so the choice has to be kept on Back
        // just as on Next.
        Back();
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_EQ(Named("Overtime").GetOTMultiplier().GetUnits(), 2 * BalType::unitsPerWhole);
}

// Three times something is entered for one kind of item and then another kind is chosen in the
// same wizard: a contribution becomes a deduction, California becomes New Jersey, and a commission
// becomes a bonus. What belonged to the first choice must not reach the saved item.
TEST_F(PayItemWizardTest, AnAbandonedItemLeavesNothingToTheNext) {
    AddVendor("Fund");
    UseForNew(contributionButton, [&] {
        Enter(companyNameField, "Own");
        GoTo(agencyField);
        Enter(agencyField, "Fund");
        Enter(stateIDField, "A-17");
        Next();
        while (!Has(typeButtons)) Back();
        // This makes it a deduction, which asks for the employee's name where the contribution
        // asked for the company's.
        Choose(typeButtons);
        Enter(employeeNameField, "Dues");
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_TRUE(Named("Dues").GetTaxAuthority().IsNotValid());
    EXPECT_STREQ(Named("Dues").GetStateID(), "");

    UseForNew(stateTaxButton, [&] {
        Enter(stateField, std::int64_t{GetStateTypeFromString("CA")});
        Choose(withholdingButton);
        GoTo(agencyField);
        Enter(agencyField, "Fund");
        Enter(stateIDField, "CA-1");
        Next();
        while (!Has(stateField)) Back();
        Enter(stateField, std::int64_t{GetStateTypeFromString("NJ")});
        Choose(withholdingButton);
        EXPECT_TRUE(Finish()) << Said();
    });
    const CCPayItem ofNewJersey = OfState(PAYITEM_STATE_WITHHOLDING, "NJ", employeeMember);
    EXPECT_TRUE(ofNewJersey.IsValid() && ofNewJersey.GetTaxAuthority().IsNotValid());
    EXPECT_STREQ(ofNewJersey.GetStateID(), "");

    UseForNew(wageButton, [&] {
        Choose(commissionButton);
        Enter(companyNameField, "Gift");
        GoTo(companyRateObjects.rate);
        Enter(companyRateObjects.rate, "2%");
        while (!Has(bonusButton)) Back();
        Choose(bonusButton);
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_EQ(Named("Gift").GetPayItemType(), PAYITEM_BONUS);
    // The 2% belonged to the commission. The bonus must start without an amount.
    EXPECT_FALSE(Named("Gift").GetDefaultAmount(GetSystemDate()).IsNonZero());
}

TEST_F(PayItemWizardTest, AnEditCanBeTakenBack) {
    const int wage = AddItem("Wage", PAYITEM_HOURLY_WAGE);
    const int car = AddItem("Car", PAYITEM_ADDITION);
    CCPayItem counted(car, featurePlain);
    EXPECT_EQ(counted.SetAdjustGross(true), Result::ok);
    EXPECT_TRUE(counted.WriteToDisk());
    CCPayItem loan(0, featurePlain);
    EXPECT_EQ(loan.Initialize(initDeduction), Result::ok);
    loan.SetName("Loan");
    // The limit is 900.00. The later check shows that a limit set this way counts as one that
    // doesn't start anew each year.
    loan.SetLimit(Cents(90000));
    ASSERT_EQ(loan.Save(), Result::ok);
    const CCPayItem tax = Special(SPECIAL_PAY_FEDERAL_WITHHOLDING);
    AddVendor("Treasury");
    Use(tax.GetRecNum(), [&] {
        GoTo(agencyField);
        Enter(agencyField, "Treasury");
        EXPECT_TRUE(Finish()) << Said();
    });
    Use(car, [&] {
        Enter(companyNameField, "Van");
        EXPECT_TRUE(Finish()) << Said();
    });
    // Who only looks at it, or at another item, leaves that as it is.
    for (const int looked : {car, wage, loan.GetRecNum()}) {
        // Finishing without a change must not count as an edit, or the undo below would take back
        // one of these instead of the renaming to Van.
        Use(looked, [&] { EXPECT_TRUE(Finish()) << Said(); });
    }
    EXPECT_TRUE(Named("Loan").IsNonAnnualLimit());
    // The renamed item keeps its record number, by which other records refer to it.
    EXPECT_EQ(Named("Van").GetRecNum(), car);
    ASSERT_TRUE(EdListUndoLastEdit()) << Said();
    EXPECT_EQ(Named("Car").GetRecNum(), car);

    Use(loan.GetRecNum(), [&] {
        GoTo(limitTypeField);
        // The type goes to non-annual and then to annual; the last choice is the one that must be
        // saved.
        for (const int type : {limitNonAnnual, limitAnnual}) Enter(limitTypeField, type);
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_FALSE(Named("Loan").IsNonAnnualLimit());

    // A tax that is reckoned from it since would lose that.
    Use(car, [&] {
        Enter(companyNameField, "Van");
        EXPECT_TRUE(Finish()) << Said();
    });
    Use(tax.GetRecNum(), [&] {
        EXPECT_TRUE(Tick(taxedItemsTable, "Van", true));
        // The answer is laid ready for the question that Finish asks; clicks are used up as
        // questions come.
        person.clicks = {"&Yes"};
        EXPECT_TRUE(Finish()) << Said();
    });
    // The undo has to be refused as a whole, so the item keeps its new name and its tie to the
    // tax.
    EXPECT_FALSE(EdListUndoLastEdit());
    EXPECT_TRUE(Affects("Van", tax));
}

TEST_F(PayItemWizardTest, ADeletedTaxIsReckonedFromTheSameItemsAgain) {
    const CCPayItem car(AddItem("Car", PAYITEM_ADDITION), featurePlain);
    CCPayItem tax(AddItem("SIT", PAYITEM_STATE_WITHHOLDING), featurePlain);
    ASSERT_TRUE(PayItemTaxListHdrType(car).SetInList(tax, true)) << CCPayItem::LastFailure();
    ASSERT_TRUE(EdListDoDelete(tax.GetList(), 0, &tax, false, deleteNow)) << Said();
    // The tax was the only one on this list, so deleting it has to leave the list empty. The undo
    // must then restore the tie as well as the tax.
    EXPECT_TRUE(Named("Car").GetAffectedTaxes().empty());
    ASSERT_TRUE(EdListUndoLastEdit()) << Said();
    EXPECT_TRUE(Affects("Car", Named("SIT")));
}

TEST_F(PayItemWizardTest, ADeductionGetsItsAgencyTaxesAndAmount) {
    const int fund = AddVendor("Fund");
    UseForNew(additionButton, [&] {
        // Another type is chosen after all.
        Back();
        Choose(typeButtons);
        // The leading blanks must be dropped, since the item is looked up below by the bare name.
        Enter(employeeNameField, "  Pension");
        Next();
        Enter(agencyField, "Fund");
        Enter(stateIDField, "A-17");
        Next();
        // This tracking decides the proposed taxes: the pension lowers the federal withholding but
        // not Medicare, as the last two checks show.
        Enter(trackingField, std::int64_t{11});
        GoTo(amountField);
        Enter(amountField, "3%");
        Enter(limitField, "500");
        // What a pane has got outlives a look at the one before.
        Back();
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    const CCPayItem item = Named("Pension");
    ASSERT_TRUE(item.IsValid());
    EXPECT_EQ(item.GetPayItemType(), PAYITEM_DEDUCTION);
    // What is taken from an employee is stored as negative, so the 500 that was entered becomes
    // -500.00.
    EXPECT_EQ(item.GetLimit(), Cents(-50'000));
    // The agency is kept in the payment template, which the wizard has to make along with the
    // item.
    EXPECT_EQ(item.GetPaymentTemplate().GetVendor().GetRecNum(), fund);
    EXPECT_STREQ(item.GetStateID(), "A-17");
    EXPECT_TRUE(Affects("Pension", Special(SPECIAL_PAY_FEDERAL_WITHHOLDING)));
    EXPECT_FALSE(Affects("Pension", Special(SPECIAL_PAY_MEDICARE_EMPLOYEE)));
}

// One pass through the wizard makes a record for the company and one for the employee. The limit
// of 30,000.00 isn't entered anywhere here and must be there for both, with a negative sign for
// the employee.
TEST_F(PayItemWizardTest, AStateTaxOfBothSidesIsTwoItemsAndExistsOnce) {
    AddStateTax("NJ", disabilityButton, [&] {
        GoTo(companyRateObjects.rate);
        Enter(companyRateObjects.rate, "1.5%");
    });
    Reopen();
    const CCPayItem company = OfState(PAYITEM_STATE_DISABILITY, "NJ", companyMember),
                    employee = OfState(PAYITEM_STATE_DISABILITY, "NJ", employeeMember);
    ASSERT_TRUE(company.IsValid() && employee.IsValid());
    // A percent is 100,000 units, so 1.5% is 150,000.
    EXPECT_EQ(company.GetFlatTaxRate().GetUnits(), 150'000);
    EXPECT_EQ(company.GetLimit(GetSystemDate()), Cents(3'000'000));
    EXPECT_EQ(employee.GetLimit(GetSystemDate()), Cents(-3'000'000));

    UseForNew(stateTaxButton, [&] {
        Enter(stateField, std::int64_t{GetStateTypeFromString("NJ")});
        Choose(disabilityButton);
        // Choose has pressed Next, and the pane with the state is still there: a second tax of the
        // same kind and state is turned down at once.
        EXPECT_TRUE(Has(stateField));
        m_window->Click(buttonCancel);
    });
}

TEST_F(PayItemWizardTest, MakesTheOtherTaxes) {
    AddStateTax("CA", withholdingButton);
    EXPECT_TRUE(OfState(PAYITEM_STATE_WITHHOLDING, "CA", employeeMember).IsValid());

    AddStateTax("CA", unemploymentButton, [&] {
        GoTo(companyRateObjects.quarterRates[0]);
        for (int quarter = 0; quarter < 4; ++quarter) {
            // Quarters 0 and 1 get 2%, quarters 2 and 3 get 4%. The checks on rates[1] and
            // rates[2] lie on both sides of the change, so a shift by one quarter would show.
            Enter(companyRateObjects.quarterRates[quarter], quarter < 2 ? "2%" : "4%");
        }
    });
    BalType rates[4];
    OfState(PAYITEM_STATE_UNEMPLOYMENT, "CA", companyMember)
        .GetQuarterlyTaxRates(static_cast<short>(GetSystemDate().year), rates);
    EXPECT_EQ(rates[1].GetUnits(), 200'000);
    EXPECT_EQ(rates[2].GetUnits(), 400'000);

    // Unlike a tax of a state, a user-defined tax can exist more than once, told apart by its
    // name.
    for (const char* name : {"City", "County"}) {
        UseForNew(otherTaxButton, [&] {
            Enter(localityField, std::int64_t{userDefinedLocality});
            Next();
            Enter(employeeNameField, name);
            EXPECT_TRUE(Finish()) << Said();
        });
        EXPECT_TRUE(Named(name).IsUserDefinedTax());
    }
}

TEST_F(PayItemWizardTest, AFailedFinishWritesNothingAndCanBeTriedAgain) {
    // Finish makes a payment template too. The list is remembered to show that the failed try
    // leaves no template behind without its item.
    const std::string templates = Names(GetPaymentTemplateListPtr());
    UseForNew(contributionButton, [&] {
        Enter(companyNameField, "Insurance");
        {
            const FailingCommits failing;
            EXPECT_FALSE(Finish());
        }
        EXPECT_NE(Said().find("The disk is full."), std::string::npos);
        EXPECT_TRUE(Named("Insurance").IsNotValid());
        EXPECT_EQ(Names(GetPaymentTemplateListPtr()), templates);
        // The same wizard is still open with its entries, and no step has to be repeated.
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    EXPECT_TRUE(Named("Insurance").GetPaymentTemplate().IsValid());
}

TEST_F(PayItemWizardTest, ThisYearsPaychecksFollowAnotherAccount) {
    const CCPayItem item(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    const int before = item.GetExpenseAccount().GetRecNum(), after = Add<CAccnt>("Gratuities");
    TargType lines[2];
    for (int yearsAgo = 0; yearsAgo < 2; ++yearsAgo) {
        MasterType paycheck;
        paycheck.SetViewType(TVIEW_PAYCHECK);
        // 400 days are more than any year has, so the second paycheck lies in an earlier year
        // whatever today's date is.
        paycheck.SetDate(DateAdd(GetSystemDate(), -400 * yearsAgo));
        ASSERT_TRUE(paycheck.Write());
        lines[yearsAgo].SetPayItem(item);
        lines[yearsAgo].SetAccnt(item.GetExpenseAccount());
        lines[yearsAgo].SetMaster(paycheck);
        ASSERT_TRUE(lines[yearsAgo].Write());
    }
    Use(item.GetRecNum(), [&] {
        GoTo(expenseField);
        Enter(expenseField, "Gratuities");
        EXPECT_TRUE(Finish()) << Said();
    });
    // Finish has changed the lines in the file, not these objects.
    for (TargType& line : lines) ASSERT_TRUE(line.Read(line.GetRecNum()));
    EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), after);
    EXPECT_EQ(lines[1].GetAccnt().GetRecNum(), before);
    EXPECT_TRUE(Named("Tips").InUse(false));
    // The undo has to move the paycheck line back too, and not only the account of the item.
    ASSERT_TRUE(EdListUndoLastEdit()) << Said();
    ASSERT_TRUE(lines[0].Read(lines[0].GetRecNum()));
    EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), before);
    Use(item.GetRecNum(), [&] {
        GoTo(expenseField);
        Enter(expenseField, "Gratuities");
        EXPECT_TRUE(Finish()) << Said();
    });

    // With today as the closing date, this year's paycheck lies in the closed period, so moving
    // its line needs a confirmation.
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate(GetSystemDate()); });
    const int later = Add<CAccnt>("Later");
    Use(item.GetRecNum(), [&] {
        GoTo(expenseField);
        Enter(expenseField, "Later");
        EXPECT_FALSE(Finish());
        EXPECT_NE(Said().find("books are closed"), std::string::npos);
        // Without the confirmation neither the line nor the item may have changed. The item alone
        // would otherwise point to another account than its paychecks.
        ASSERT_TRUE(lines[0].Read(lines[0].GetRecNum()));
        EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), after);
        EXPECT_EQ(Named("Tips").GetExpenseAccount().GetRecNum(), after);
        person.clicks = {"&Yes"};
        EXPECT_TRUE(Finish()) << Said();
    });
    ASSERT_TRUE(lines[0].Read(lines[0].GetRecNum()));
    EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), later);
}

// Employees hold their own copies of rates and limits. A change to an item is offered to them, is
// written with the item at Finish, and is taken back with it by an undo.
TEST_F(PayItemWizardTest, EmployeesGetANewRateWithTheItemAndLoseItWithAnUndo) {
    const int wage = AddItem("Wage", PAYITEM_HOURLY_WAGE),
              training = AddItem("Training", PAYITEM_HOURLY_WAGE),
              twice = AddItem("Double time", PAYITEM_HOURLY_WAGE),
              share = AddItem("Share", PAYITEM_COMMISSION),
              dues = AddItem("Dues", PAYITEM_DEDUCTION), city = AddItem("City", PAYITEM_OTHER_TAX);
    CCPayItem overtime(twice, featurePlain);
    // The multiplier is 1.5, which fits the rates below: 20.00 gives 30.00 and 15.00 gives 22.50.
    overtime.SetOTMultiplier(QntyCreate(BalType::positive, 1, 50'000));
    ASSERT_TRUE(overtime.WriteToDisk());
    AddEmployeeWith(dues);
    const BalType cityRate = BalType::FromUnits(70'000, BalType::percentage);
    EXPECT_OK(ChangeEmployees([&](EmpType& pay) {
        // The new rate of one is the former rate of the other.
        pay.earnings = {{wage, Cents(2000), {}},     {twice, Cents(3000), {}},
                        {training, Cents(1500), {}}, {twice, Cents(2250), {}},
                        {share, Cents(500), {}},     {share, Cents(600), {}}};
        pay.localItems = {{.payItem = city}};
        SetLocalItemRate(pay, city, cityRate);
    }));
    // Puts the two overtime rates, the deduction's amount and limit, the local rate and the two
    // commissions into one text. True ends the search at the first employee, the only one needed.
    const auto describe = [] {
        std::string text;
        AnyEmployee([&](const EmpType& pay) {
            for (const BalType& amount :
                 {pay.earnings[1].amount, pay.earnings[3].amount, pay.customItems[0].amount,
                  pay.customItems[0].limit, GetLocalItemRate(pay.localItems[0]),
                  pay.earnings[4].amount, pay.earnings[5].amount}) {
                text += Money2Str(amount) + " ";
            }
            return true;
        });
        return text;
    };
    // The two blanks after -5.00 are the deduction's limit, which is empty.
    const std::string before = "30.00 22.50 -5.00  0.7% 5.00 6.00 ";
    const struct {
        int item;
        short field;
        FormValue value;
        const char* after;
    } cases[] = {
        {twice, doubleTimeButton, "", "40.00 30.00 -5.00  0.7% 5.00 6.00 "},
        {dues, amountField, "1300", "30.00 22.50 -1,300.00  0.7% 5.00 6.00 "},
        {dues, limitField, "20", "30.00 22.50 -5.00 -20.00 0.7% 5.00 6.00 "},
        {city, amountField, "0.6%", "30.00 22.50 -5.00  0.6% 5.00 6.00 "},
        {share, companyRateObjects.rate, "7%", "30.00 22.50 -5.00  0.7% 7% 7% "},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.after);
        // The first round cancels on the last pane and the second one finishes, so both start from
        // the same state.
        for (const bool isFinished : {false, true}) {
            Use(each.item, [&] {
                GoTo(each.field);
                // The answer has to be ready before the change, which may bring up the question
                // about the employees.
                person.clicks = {"&Yes"};
                each.item == twice ? void(m_window->Click(each.field))
                                   : Enter(each.field, each.value);
                GoTo(-1);
                // The person has agreed by now, yet nothing may reach the employees before Finish.
                EXPECT_EQ(describe(), before);
                if (isFinished) {
                    EXPECT_TRUE(Finish()) << Said();
                } else {
                    m_window->Click(buttonCancel);
                }
            });
            EXPECT_EQ(describe(), isFinished ? each.after : before);
        }
        // Each undo must restore the state that the next case starts from.
        ASSERT_TRUE(EdListUndoLastEdit()) << Said();
        EXPECT_EQ(describe(), before);
    }

    Use(share, [&] {
        GoTo(companyRateObjects.rate);
        person.clicks = {"&Yes"};
        Enter(companyRateObjects.rate, "7%");
        EXPECT_TRUE(Finish()) << Said();
    });
    // One of the two lines that got 7% is changed by hand after the edit. The undo may put back
    // only the untouched one, to 6.00, and must leave the 8.00 alone.
    EXPECT_OK(ChangeEmployees([](EmpType& pay) { pay.earnings[4].amount = Cents(800); }));
    ASSERT_TRUE(EdListUndoLastEdit()) << Said();
    EXPECT_EQ(describe(), "30.00 22.50 -5.00  0.7% 8.00 6.00 ") << "what somebody entered since";
}

TEST_F(PayItemWizardTest, FinishWaitsForAnEmployeeWhoIsToGetTheNewRate) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    AddEmployeeWith(dues);
    const auto pays = [](int cents) {
        return AnyEmployee(
            [=](const EmpType& pay) { return pay.customItems[0].amount == Cents(cents); });
    };
    Use(dues, [&] {
        GoTo(amountField);
        person.clicks = {"&Yes"};
        Enter(amountField, "20");
        {
            // The other user and the lock last for this block, so the second Finish finds the
            // employee free.
            OtherUser ben(path);
            ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, 1}, nullptr));
            EXPECT_FALSE(Finish());
            EXPECT_NE(Said().find("Ann"), std::string::npos) << Said();
            EXPECT_TRUE(pays(-500));
            // The employee can't be written, so the item mustn't be either: both keep their former
            // amounts until Finish succeeds.
            EXPECT_TRUE(CCPayItem(dues, featurePlain).GetFlatTaxRate().IsZero());
        }
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_TRUE(pays(-2000));
}

TEST_F(PayItemWizardTest, AStateWithoutTaxTablesIsNamed) {
    UseForNew(stateTaxButton, [&] {
        Enter(stateField, std::int64_t{GetStateTypeFromString("OH")});
        Next();
        // Next has left the wizard where it was, so another state can be entered right away.
        EXPECT_NE(Said().find("no tax tables for Ohio"), std::string::npos) << Said();
        Enter(stateField, std::int64_t{GetStateTypeFromString("CA")});
        Next();
        // A valid state alone isn't enough to go on, because no kind of tax has been chosen yet.
        EXPECT_NE(Said().find("kind of tax"), std::string::npos) << Said();
        m_window->Click(buttonCancel);
    });
}

TEST_F(PayItemWizardTest, CancelKeepsTheItemAndATakenNameMerges) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION), fees = AddItem("Fees", PAYITEM_DEDUCTION);
    Use(dues, [&] {
        Enter(employeeNameField, "Other");
        Next();
        m_window->Click(buttonCancel);
    });
    EXPECT_EQ(Named("Dues").GetRecNum(), dues);

    Use(dues, [&] {
        // Merging can't be done without consent, so the answers are laid ready before the taken
        // name is entered.
        person.clicks = {"&Yes", "&Yes", "&Yes"};
        Enter(employeeNameField, "Fees");
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    // The merged item disappears, and the one that had the name first survives with its record
    // number.
    EXPECT_TRUE(Named("Dues").IsNotValid());
    EXPECT_EQ(Named("Fees").GetRecNum(), fees);
}

TEST_F(PayItemWizardTest, EveryItemComesThroughAnEditAsItWas) {
    EXPECT_OK(SetStartupDDItem());
    AddStateTax("NJ", disabilityButton);
    AddStateTax("NJ", unemploymentButton);
    for (const short law : {short{59}, short{60}}) {
        UseForNew(otherTaxButton, [&] {
            Enter(localityField, std::int64_t{law});
            EXPECT_TRUE(Finish()) << Said();
        });
        EXPECT_TRUE(CCPayItem::ExistsLocalTaxPayItem(law));
    }
    for (const auto type :
         {PAYITEM_SALARY, PAYITEM_COMMISSION, PAYITEM_ADDITION, PAYITEM_DEDUCTION,
          PAYITEM_COMPANY_CONTRIBUTION, PAYITEM_STATE_WITHHOLDING, PAYITEM_OTHER_TAX}) {
        // The number of the type serves as the name, which keeps the names distinct.
        AddItem(std::to_string(type).c_str(), type);
    }
    // Maps each record number to a text of the fields that an edit could disturb, so one
    // comparison finds changed, added and lost items alike.
    const auto describe = [] {
        std::map<int, std::string> texts;
        ForEachPayItem(0, [&](const CCPayItem& item) {
            // Output into a temporary stream gives back the stream itself, so str() can follow the
            // chain of insertions.
            texts[item.GetRecNum()] =
                (std::ostringstream()
                 << item.GetName() << ' ' << item.GetFlatTaxRate().GetUnits() << ' '
                 << item.GetLimit().GetUnits() << ' ' << item.GetW2Tracking() << ' '
                 << item.GetAdjustGross() << item.GetBasedOnQuantity() << item.GetFUTA_Credit()
                 << item.GetIsEmployeeRec() << item.GetAffectedTaxes().size())
                    .str();
        });
        return texts;
    };
    const auto before = describe();
    // This makes sure that the setup has produced all the kinds that the loop should cover. It has
    // to be adjusted when the start-up items or the additions above change.
    EXPECT_EQ(before.size(), 21u);
    for (const auto& [recNum, text] : before) {
        SCOPED_TRACE(text);
        Use(recNum, [&] { EXPECT_TRUE(Finish()) << Said(); });
    }
    Reopen();
    EXPECT_EQ(describe(), before);
}

TEST_F(PayItemWizardTest, BothPartsOfATaxAreChangedTogetherOrNotAtAll) {
    const int treasury = AddVendor("Treasury");
    AddStateTax("NJ", disabilityButton);
    const auto part = [](StateMemberType member) {
        return OfState(PAYITEM_STATE_DISABILITY, "NJ", member);
    };
    // The wizard is opened on the employee's record, but it has to edit the company's as well.
    Use(part(employeeMember).GetRecNum(), [&] {
        Enter(companyNameField, "Ours");
        // The two names have to differ by more than upper and lower case.
        EXPECT_TRUE(Refuses(employeeNameField, "ours"));
        // A tax of a state is merged with nothing.
        EXPECT_TRUE(Refuses(employeeNameField, "Medicare Employee"));
        Enter(employeeNameField, "Theirs");
        Next();
        Enter(agencyField, "Treasury");
        Enter(stateIDField, "NJ-1");
        GoTo(employeeRateObjects.pick);
        Enter(companyRateObjects.rate, "1%");
        // The employee's rate is picked as zero while the company's is typed in, so a mix-up of
        // the two parts would show in the checks below.
        Enter(employeeRateObjects.pick, std::int64_t{zeroRate});
        {
            const FailingCommits failing;
            EXPECT_FALSE(Finish());
        }
        // One failed commit must hold back both records; a tax with only one half renamed would be
        // left otherwise.
        EXPECT_TRUE(Named("Ours").IsNotValid() && Named("Theirs").IsNotValid());
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    EXPECT_STREQ(part(companyMember).GetName(), "Ours");
    EXPECT_STREQ(part(employeeMember).GetName(), "Theirs");
    EXPECT_EQ(part(companyMember).GetFlatTaxRate().GetUnits(), 100'000);
    EXPECT_TRUE(part(employeeMember).GetFlatTaxRate().IsZero());
    for (const auto member : {companyMember, employeeMember}) {
        // Agency and number were entered once and have to arrive in both records.
        EXPECT_EQ(part(member).GetTaxAuthority().GetRecNum(), treasury);
        EXPECT_STREQ(part(member).GetStateID(), "NJ-1");
    }
}

// No pane leads here, since the taxes that have two records refuse every merge.
TEST_F(PayItemWizardTest, AfterOneRecordIsMergedTheOtherIsStillWritten) {
    const int kept = AddItem("Insurance", PAYITEM_COMPANY_CONTRIBUTION),
              dues = AddItem("Dues", PAYITEM_DEDUCTION);
    {
        CCPayItem merged(AddItem("Cover", PAYITEM_COMPANY_CONTRIBUTION), featureSeparateEdit);
        CCPayItemEditStateType state(&merged);
        state.cSecondPayItem.SetRecNum(dues);
        // These are set by hand to reach a state that the panes don't lead to: two records in the
        // edit, of which the first takes a name that already exists.
        state.hasEmployeeItem = state.bothRecords = state.mergeWithDuplicate = true;
        ASSERT_TRUE(state.Editable());
        merged.SetName("Insurance");
        state.cSecondPayItem.SetLimit(Cents(-900));
        // Others can save while the question is open.
        struct FreePerson : Person {
            std::size_t Show(const ScreenMessage& message) override {
                // An open transaction would keep others from saving for as long as the person
                // thinks about the answer.
                EXPECT_FALSE(ActiveDatabase().InTransaction()) << message.text;
                return Person::Show(message);
            }
        } ann;
        ann.clicks = {"&Yes"};
        EXPECT_TRUE(state.OnFinish(amountAndLimit)) << Said();
        // The answer has been used up, which proves that the question about the merge was really
        // asked.
        EXPECT_TRUE(ann.clicks.empty());
    }
    Reopen();
    EXPECT_TRUE(Named("Cover").IsNotValid());
    EXPECT_EQ(Named("Insurance").GetRecNum(), kept);
    EXPECT_EQ(Named("Dues").GetLimit(), Cents(-900));
}

// Withholding and credit are bound together, and so are the two Medicare taxes: a tick for one has
// to reach its partner, in both directions, and an agency given to the withholding passes to the
// credit.
TEST_F(PayItemWizardTest, TheCreditFollowsTheFederalWithholding) {
    const CCPayItem withholding = Special(SPECIAL_PAY_FEDERAL_WITHHOLDING),
                    credit = Special(SPECIAL_PAY_EARNED_INCOME_CREDIT);
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    for (const bool affects : {true, false}) {
        Use(dues, [&] {
            EXPECT_TRUE(Tick(affectedTaxesTable, "Federal Withholding", affects));
            EXPECT_TRUE(Tick(affectedTaxesTable, "Medicare Employee", affects));
            GoTo(noQuantityButton);
            Next();
            // Only what affects no tax can be taken from the net pay.
            EXPECT_EQ(Has(netButton), !affects);
            EXPECT_TRUE(Finish()) << Said();
        });
        EXPECT_EQ(Affects("Dues", withholding), affects);
        // Neither the credit nor the company's Medicare was ticked; both have to follow the tax
        // that was.
        EXPECT_EQ(Affects("Dues", credit), affects);
        EXPECT_EQ(Affects("Dues", Special(SPECIAL_PAY_MEDICARE_COMPANY)), affects);
    }

    const int treasury = AddVendor("Treasury");
    CCPayItem abandoned(withholding.GetRecNum(), featurePlain);
    EXPECT_EQ(abandoned.SetTaxAuthority(CName(treasury, featurePlain)), Result::ok);
    // Changes that are dropped must not remain in memory, where a partner such as the company's
    // Medicare could still pick up the agency.
    abandoned.DropChanges();
    EXPECT_FALSE(Special(SPECIAL_PAY_MEDICARE_COMPANY).GetTaxAuthority().IsValid());
    AddItem("Wage", PAYITEM_HOURLY_WAGE);
    Use(withholding.GetRecNum(), [&] {
        GoTo(agencyField);
        Enter(agencyField, "Treasury");
        // The withholding can't be freed from an ordinary wage, so the table has to refuse this.
        EXPECT_FALSE(Tick(taxedItemsTable, "Wage", false));
        EXPECT_TRUE(Tick(reducingItemsTable, "Dues", true));
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    EXPECT_TRUE(Affects("Dues", Special(SPECIAL_PAY_EARNED_INCOME_CREDIT)));
    EXPECT_EQ(Special(SPECIAL_PAY_EARNED_INCOME_CREDIT).GetTaxAuthority().GetRecNum(), treasury);

    AddVendor("Bank");
    Use(withholding.GetRecNum(), [&] {
        GoTo(agencyField);
        Enter(agencyField, "Bank");
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_NE(Special(SPECIAL_PAY_EARNED_INCOME_CREDIT).GetTaxAuthority().GetRecNum(), treasury);
    // The undo must reach the partner too, although only the withholding was edited.
    ASSERT_TRUE(EdListUndoLastEdit()) << Said();
    EXPECT_EQ(Special(SPECIAL_PAY_EARNED_INCOME_CREDIT).GetTaxAuthority().GetRecNum(), treasury);
}

TEST_F(PayItemWizardTest, ATrackingThatIsLeftWithBackStaysWithItsTaxes) {
    Use(AddItem("Dues", PAYITEM_DEDUCTION), [&] {
        GoTo(trackingField);
        Enter(trackingField, std::int64_t{11});
        // Tracking and proposed taxes belong together. Leaving the pane backwards must keep both,
        // not the tracking alone.
        Back();
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_EQ(Named("Dues").GetW2Tracking(), 11);
    EXPECT_TRUE(Affects("Dues", Special(SPECIAL_PAY_FEDERAL_WITHHOLDING)));
}

TEST_F(PayItemWizardTest, FinishWaitsForTheLocksOfOthers) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    OtherUser ben(path);
    // The first key locks one record against writing, the second the whole list of items, which
    // adding an item needs.
    const DBMgr::LockKey item{DBMgr::LockKind::write, EL_PAYITEM, dues},
        list{DBMgr::LockKind::list, EL_PAYITEM};
    ASSERT_TRUE(ben.locks->Acquire(item, nullptr));
    Use(dues, [&] {
        EXPECT_FALSE(Finish());
        ben.locks->Release(item);
        m_window->Click(buttonCancel);
    });
    // The message has to name the person who holds the lock, so that one knows whom to ask.
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);

    UseForNew(additionButton, [&] {
        Enter(companyNameField, "Tips");
        GoTo(-1);
        // The lock is taken only on the last pane, so it is Finish itself that runs into it.
        ASSERT_TRUE(ben.locks->Acquire(list, nullptr));
        EXPECT_FALSE(Finish());
        ben.locks->Release(list);
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_TRUE(Named("Tips").IsValid());
}

// The first Finish fails on a lock while another user gives the template a new agency. The second
// one must start from the template as it is then, and change only the number that was entered
// here.
TEST_F(PayItemWizardTest, ATemplateKeepsTheAgencyThatItGotBeforeTheSecondFinish) {
    const int former = AddVendor("Former"), present = AddVendor("Present");
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    EXPECT_EQ(dues.SetupPaymentTemplate(), Result::ok);
    dues.SetTaxAuthority(CName(former, featurePlain));
    dues.SetStateID("1");
    ASSERT_EQ(dues.Save(), Result::ok);
    const int paidBy = dues.GetPaymentTemplate().GetRecNum();
    const DBMgr::LockKey lock{DBMgr::LockKind::write, EL_PAYMENT_TEMPLATE, paidBy};
    OtherUser ben(path);
    Use(dues.GetRecNum(), [&] {
        GoTo(stateIDField);
        Enter(stateIDField, "3");
        // Ben locks the template after the wizard has read it, so the wizard's copy is out of date
        // from the update on.
        ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
        EXPECT_OK(ben.database->Execute(
            "UPDATE payment_templates SET change = change + 1, vendor_id = " +
            std::to_string(present) + " WHERE recnum = " + std::to_string(paidBy)));
        EXPECT_FALSE(Finish());
        ben.locks->Release(lock);
        EXPECT_TRUE(Finish()) << Said();
    });
    const CPaymentTemplate now(paidBy, featurePlain);
    // The agency comes from Ben and the number from this wizard; writing the whole old copy would
    // have lost the first.
    EXPECT_EQ(now.GetVendor().GetRecNum(), present);
    EXPECT_STREQ(now.GetAgencyAccountNumber(), "3");
}

TEST_F(PayItemWizardTest, WhatIsEmptiedAfterAFailedFinishStaysEmpty) {
    AddVendor("Agency");
    UseForNew(contributionButton, [&] {
        Enter(companyNameField, "Pension");
        GoTo(agencyField);
        Enter(agencyField, "Agency");
        Enter(stateIDField, "9");
        {
            const FailingCommits failing;
            // The failed try has already carried the agency and number over to the payment
            // template, so emptying the fields has to clear them there again.
            EXPECT_FALSE(Finish());
        }
        while (!Has(agencyField)) Back();
        Enter(agencyField, "");
        Enter(stateIDField, "");
        EXPECT_TRUE(Finish()) << Said();
    });
    const CPaymentTemplate paidBy = Named("Pension").GetPaymentTemplate();
    // The template itself stays, only without an agency.
    EXPECT_TRUE(paidBy.IsValid() && paidBy.GetVendor().IsNotValid());
    EXPECT_STREQ(paidBy.GetAgencyAccountNumber(), "");
}

TEST_F(PayItemWizardTest, AStateUnemploymentTaxBringsBackTheFederalCredit) {
    const auto futa = [] { return Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT); };
    Use(futa().GetRecNum(), [&] {
        GoTo(withoutCreditButton);
        Choose(withoutCreditButton);
        EXPECT_TRUE(Finish()) << Said();
    });
    // Without the credit the rate is 4%. The state's unemployment tax then offers to restore the
    // credit, which brings it down to 0.5%.
    EXPECT_EQ(futa().GetFlatTaxRate().GetUnits(), 400'000);
    AddStateTax("CA", unemploymentButton, [&] {
        GoTo(rewriteFutaButtons);
        m_window->Click(rewriteFutaButtons);
    });
    EXPECT_EQ(futa().GetFlatTaxRate().GetUnits(), 50'000);
    // The column is read directly, because the item's own method could get the rate from the tax
    // tables and hide a stale stored one.
    DBMgr::Statement stored = DBMgr::Prepare(
        "SELECT default_amount FROM payroll_items WHERE recnum = ?", {futa().GetRecNum()});
    // Next has to succeed before a column can be read, which the order of the two conditions
    // ensures.
    EXPECT_TRUE(stored.Next() && stored.GetInt(0) == 50'000) << "who lacks the tables needs it";
}

TEST_F(PayItemWizardTest, AMissingStateTaxIsAddedOnRequest) {
    const StateType state = GetStateTypeFromString("NJ");
    // The wizard isn't opened from the list here but by OVPMaybeAddNewItem, so the callback is set
    // directly. It finishes with whatever is proposed.
    person.use = [&](FormWinTag& shown) {
        m_window = &shown;
        EXPECT_TRUE(Finish()) << Said();
    };
    for (const auto type : {PAYITEM_STATE_WITHHOLDING, PAYITEM_STATE_UNEMPLOYMENT}) {
        // With false the function only reports whether the tax exists; with true it asks and,
        // after a Yes, opens the wizard.
        EXPECT_FALSE(OVPMaybeAddNewItem(false, type, &state, "NJ"));
        person.clicks = {"&Yes"};
        EXPECT_TRUE(OVPMaybeAddNewItem(true, type, &state, "NJ"));
        EXPECT_TRUE(OVPMaybeAddNewItem(false, type, &state, "NJ"));
    }
    EXPECT_EQ(FindPayItemFromLaw(23).GetRecNum(),
              OfState(PAYITEM_STATE_UNEMPLOYMENT, "NJ", companyMember).GetRecNum());
    // The negative rate marks the employee's side of the tax.
    EXPECT_LT(FindPayItemFromLaw(24).GetFlatTaxRate().GetUnits(), 0);
}

TEST_F(PayItemWizardTest, TheServiceKeepsWhatItHasBeenSent) {
    AddStateTax("CA", withholdingButton, [&] {
        GoTo(stateIDField);
        Enter(stateIDField, "CA-1");
    });
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    AddItem("Fees", PAYITEM_DEDUCTION);
    // It has to start after the items are made, so that they count as already sent.
    StartService();
    Use(dues, [&] {
        // The name belongs to another item, and a merge would take away one that the service
        // knows.
        EXPECT_TRUE(Refuses(employeeNameField, "Fees"));
        GoTo(trackingField);
        EXPECT_TRUE(Refuses(trackingField, std::int64_t{11}));
        EXPECT_FALSE(Tick(affectedTaxesTable, "Medicare Employee", true));
        EXPECT_FALSE(Shown().Find(defaultsButton)->IsUsable());
        GoTo(grossButton);
        Choose(grossButton);
        Enter(limitField, "10");
        Enter(limitTypeField, std::int64_t{limitMonthly});
        EXPECT_TRUE(Finish()) << Said();
    });
    // The monthly limit was accepted by the field, yet the saved item has to keep an annual one.
    EXPECT_EQ(Named("Dues").GetLimitType(), limitAnnual);
    EXPECT_FALSE(Named("Dues").AffectsTaxes());
    // The mark was cleared when the service started, so the changed item has to be sent again.
    EXPECT_TRUE(Named("Dues").GetToSend());

    Use(OfState(PAYITEM_STATE_WITHHOLDING, "CA", employeeMember).GetRecNum(), [&] {
        GoTo(stateIDField);
        EXPECT_TRUE(Refuses(stateIDField, "CA-2"));
        // The tick would change Dues, which has been sent, even though it is made from the side of
        // the tax.
        EXPECT_FALSE(Tick(reducingItemsTable, "Dues", true));
        m_window->Click(buttonCancel);
    });
}

TEST_F(PayItemWizardTest, TheServiceChecksNewItems) {
    StartService();
    UseForNew(stateTaxButton, [&] {
        EXPECT_TRUE(Refuses(stateField, std::int64_t{GetStateTypeFromString("PR")}));
        Enter(stateField, std::int64_t{GetStateTypeFromString("CA")});
        Choose(unemploymentButton);
        GoTo(stateIDField);
        Next();
        // It stays until the company's number is there.
        Enter(stateIDField, "CA-1");
        GoTo(companyRateObjects.quarterRates[0]);
        EXPECT_TRUE(Refuses(companyRateObjects.quarterRates[0], "10%"));
        EXPECT_TRUE(Finish()) << Said();
    });
    UseForNew(contributionButton, [&] {
        Enter(companyNameField, "Match");
        GoTo(trackingField);
        // The field takes this tracking, but Next doesn't leave the pane with it, so the next
        // entry still finds the field.
        Enter(trackingField, std::int64_t{65});
        Next();
        // It stays with a tracking that the service doesn't offer.
        Enter(trackingField, std::int64_t{W2_COMPENSATION});
        // The table takes the change, and the pane objects only when it is to be left. By the time
        // Finish succeeds the tax is ticked again, as the check after the wizard shows.
        EXPECT_TRUE(Tick(affectedTaxesTable, "Medicare Company", false));
        Next();
        EXPECT_TRUE(Has(affectedTaxesTable));
        EXPECT_NE(Said().find("Medicare Company"), std::string::npos);
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_TRUE(Affects("Match", Special(SPECIAL_PAY_MEDICARE_COMPANY)));
    // A number above the last one sent marks the item as new to the service.
    EXPECT_GT(Named("Match").GetPayrollServiceID(), PayrollService::GetLastItemSent());
}

}  // namespace
