// The payroll item wizard as a person uses it.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/own_editor.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;
using namespace PayItemWizard;

namespace {

constexpr short customSetupButton = 18101, wageButton = 18044, additionButton = 18050,
                contributionButton = 18052, stateTaxButton = 18055, otherTaxButton = 18056,
                salaryButton = 18040, commissionButton = 18053, bonusButton = 18114,
                sickButton = 18035;

class PayItemWizardTest : public PayrollTest {
  protected:
    PayItemWizardTest() { EXPECT_OK(SetStartupPayItem(true)); }

    // `steps` ends with the wizard closed.
    void Use(int recNum, const std::function<void()>& steps) {
        bool hasRun = false;
        person.use = [&](FormWinTag& shown) {
            // Any other dialog is answered as it proposes.
            if (std::exchange(hasRun, true)) return void(shown.Click(buttonOK));
            m_window = &shown;
            steps();
        };
        EXPECT_TRUE(EdListEditInAnyWay(GetPayItemListPtr(), 0, recNum));
        EXPECT_TRUE(hasRun);
        person.use = nullptr;
    }
    void UseForNew(short typeButton, const std::function<void()>& steps) {
        Use(0, [&] {
            Choose(customSetupButton);
            Choose(typeButton);
            steps();
        });
    }

    FormMgrTag& Shown() const { return *m_window->Find(wizardPane)->content; }
    bool Has(short object) const { return Shown().Find(object); }
    void Enter(short object, FormValue value) {
        ASSERT_TRUE(Has(object)) << object << " in " << Shown().Find(wizardPaneTitle)->caption;
        EXPECT_FALSE(Result::Failed(m_window->Enter(object, value))) << object << Said();
    }
    void Next() { m_window->Click(buttonNext); }
    void Back() { m_window->Click(buttonBack); }
    void Choose(short button) {
        ASSERT_TRUE(Has(button)) << button << " in " << Shown().Find(wizardPaneTitle)->caption;
        m_window->Click(button);
        Next();
    }
    // Goes on until the object is shown, or to the last pane.
    void GoTo(short object) {
        for (int panes = 0; panes < 12 && !Has(object); ++panes) {
            if (m_window->Find(buttonNext)->IsUsable()) Next();
        }
    }
    bool Finish() {
        GoTo(-1);
        return !m_window->Click(buttonFinish);
    }
    std::string Said() const { return person.messages.empty() ? "" : person.messages.back().text; }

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
    void AddStateTax(
        const char* state, short kindButton, const std::function<void()>& more = [] {}) {
        UseForNew(stateTaxButton, [&] {
            Enter(stateField, std::int64_t{GetStateTypeFromString(state)});
            Choose(kindButton);
            more();
            EXPECT_TRUE(Finish()) << Said();
        });
    }

    FormWinTag* m_window = nullptr;
};

TEST_F(PayItemWizardTest, MakesEachKindOfWage) {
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
    Reopen();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const CCPayItem item = Named(each.name);
        ASSERT_TRUE(item.IsValid());
        EXPECT_EQ(item.GetPayItemType(), each.type);
        EXPECT_EQ(item.GetSpecial(), each.special);
        EXPECT_EQ(item.PayItemIsOvertime(), each.buttons.back() == overtimeButton);
        EXPECT_TRUE(item.GetExpenseAccount().IsValid());
        EXPECT_TRUE(item.GetPaymentTemplate().IsNotValid());
    }
}

TEST_F(PayItemWizardTest, ADeductionGetsItsAgencyTaxesAndAmount) {
    CName fund(0, featurePlain);
    fund.SetType(NAME_VENDOR);
    fund.SetName("Fund");
    ASSERT_TRUE(fund.WriteToDisk());
    UseForNew(additionButton, [&] {
        // Another type is chosen after all.
        Back();
        Choose(typeButtons);
        Enter(employeeNameField, "  Pension");
        Next();
        Enter(agencyField, "Fund");
        Enter(stateIDField, "A-17");
        Next();
        Enter(trackingField, std::int64_t{11});
        GoTo(amountField);
        Enter(amountField, "3%");
        Enter(limitField, "500");
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    const CCPayItem item = Named("Pension");
    ASSERT_TRUE(item.IsValid());
    EXPECT_EQ(item.GetPayItemType(), PAYITEM_DEDUCTION);
    EXPECT_EQ(item.GetLimit(), Cents(-50'000));
    EXPECT_EQ(item.GetPaymentTemplate().GetVendor().GetRecNum(), fund.GetRecNum());
    EXPECT_STREQ(item.GetStateID(), "A-17");
    CCPayItem withholding, medicare;
    withholding.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_WITHHOLDING);
    medicare.FindSpecialPayItem(SPECIAL_PAY_MEDICARE_EMPLOYEE);
    EXPECT_EQ(std::ranges::count(item.GetAffectedTaxes(), withholding.GetRecNum()), 1);
    EXPECT_EQ(std::ranges::count(item.GetAffectedTaxes(), medicare.GetRecNum()), 0);
}

TEST_F(PayItemWizardTest, AStateTaxOfBothSidesIsTwoItemsAndExistsOnce) {
    AddStateTax("NJ", disabilityButton, [&] {
        GoTo(companyRateObjects.rate);
        Enter(companyRateObjects.rate, "1.5%");
    });
    Reopen();
    const CCPayItem company = OfState(PAYITEM_STATE_DISABILITY, "NJ", companyMember),
                    employee = OfState(PAYITEM_STATE_DISABILITY, "NJ", employeeMember);
    ASSERT_TRUE(company.IsValid() && employee.IsValid());
    EXPECT_EQ(company.GetFlatTaxRate().GetUnits(), 150'000);
    EXPECT_EQ(company.GetLimit(GetSystemDate()), Cents(3'000'000));
    EXPECT_EQ(employee.GetLimit(GetSystemDate()), Cents(-3'000'000));

    UseForNew(stateTaxButton, [&] {
        Enter(stateField, std::int64_t{GetStateTypeFromString("NJ")});
        Choose(disabilityButton);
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
            Enter(companyRateObjects.quarterRates[quarter], quarter < 2 ? "2%" : "4%");
        }
    });
    BalType rates[4];
    OfState(PAYITEM_STATE_UNEMPLOYMENT, "CA", companyMember)
        .GetQuarterlyTaxRates(static_cast<short>(GetSystemDate().year), rates);
    EXPECT_EQ(rates[1].GetUnits(), 200'000);
    EXPECT_EQ(rates[2].GetUnits(), 400'000);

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
    for (TargType& line : lines) ASSERT_TRUE(line.Read(line.GetRecNum()));
    EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), after);
    EXPECT_EQ(lines[1].GetAccnt().GetRecNum(), before);
    EXPECT_TRUE(Named("Tips").InUse(false));
}

TEST_F(PayItemWizardTest, ANewLimitReachesEmployeesUnlessTheirListIsLocked) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    AddEmployeeWith(dues);
    const auto hasLimit = [](int cents) {
        return AnyEmployee(
            [=](const EmpType& pay) { return pay.customItems[0].limit == Cents(cents); });
    };
    Use(dues, [&] {
        GoTo(limitField);
        {
            OtherUser ben(path);
            const DBMgr::LockKey names{DBMgr::LockKind::list, EL_NAME};
            ASSERT_TRUE(ben.locks->Acquire(names, nullptr));
            person.clicks = {"&Yes"};
            Enter(limitField, "10");
            EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
            EXPECT_FALSE(hasLimit(-1000));
        }
        person.clicks = {"&Yes"};
        Enter(limitField, "20");
        EXPECT_TRUE(Finish()) << Said();
    });
    EXPECT_TRUE(hasLimit(-2000));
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
        person.clicks = {"&Yes", "&Yes", "&Yes"};
        Enter(employeeNameField, "Fees");
        EXPECT_TRUE(Finish()) << Said();
    });
    Reopen();
    EXPECT_TRUE(Named("Dues").IsNotValid());
    EXPECT_EQ(Named("Fees").GetRecNum(), fees);
}

}  // namespace
