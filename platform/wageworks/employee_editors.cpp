/*
 * Lets the user edit an employee's taxes, time off and bank accounts in modal windows. Each entry
 * point at the end builds a short-lived editor and runs it: the base class copies the pay data,
 * and the derived class binds form objects to that copy or to fields of its own. On saving, Finish
 * completes and checks the copy, and only then does the base class put it back into the employee.
 * Bindings refer to members of the editor, so it has to outlive its window. The functions before
 * the editors convert time fields to and from text.
 */
#include "platform/wageworks/employee_editors.h"

#include <cmath>
#include <regex>

#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/time_type.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wagelink/pay_item_rules.h"
#include "platform/wageworks/employee_binders.h"
#include "platform/wageworks/employee_pay_items.h"

// How a field shows and reads a time.
static std::string WriteField(const TimeType& time, int) { return time.GetDisplayableTime(); }
// As 7:30 or 7.5; an empty text is no time at all.
static bool ReadField(const std::string& text, int, TimeType& time) {
    // 7:30 gives 7 * 60 + 30 = 450 minutes, and 7.5 gives (7 + 5 / 10) * 60 = 450 as well. Parts
    // that are left out count as 0, so :15 is 15 minutes.
    constexpr int minutesPerHour = 60;
    static const std::regex form(R"((-?)(\d{0,6})(?::([0-5]\d)|\.(\d{1,5}))?)");
    std::smatch parts;
    // A lone minus sign would match, because each part of the pattern may be missing, so it is
    // turned down separately.
    if (text == "-" || !std::regex_match(text, parts, form)) return false;
    const auto number = [&](int part) { return std::atoi(parts.str(part).c_str()); };
    // The count of decimals sets the divisor: 25 from 7.25 becomes 25 / 100, and 05 from 7.05
    // becomes 5 / 100. Without decimals it is 0 / 1.
    const double fraction = number(4) / std::pow(10, parts.length(4));
    time.minutes = (number(2) + fraction) * minutesPerHour + number(3);
    // The sign comes last so that it covers the minutes too: -1:30 is -90, not -60 + 30.
    if (parts.length(1) > 0) time.minutes = -time.minutes;
    return true;
}
static short FieldHint(const TimeType&, int) { return 11; }

namespace {

// Works on a copy of the payroll data.
class Editor : public Dialog {
  public:
    // Does nothing when no employee is found for the form. The copy has to be filled before
    // GetBindings runs, since a derived class may read it there to set up its own fields.
    void Run(FormWinTag* parent, short formId) {
        m_employee = CPayrollEmployee::GetEmpFromFormWin(parent);
        if (!m_employee) return;
        m_parent = parent;
        m_payroll = m_employee->Payroll();
        RunModal(GetOVPInstance(), formId, parent, GetBindings());
    }

  protected:
    virtual std::vector<FormBinding> GetBindings() = 0;
    // Completes the data, or says why they can't be taken.
    virtual ResultCode Finish() { return Result::ok; }

    // Run assigns to this object and never replaces it, so a reference to one of its vectors that
    // was taken during construction still holds afterwards.
    EmpType m_payroll;

  private:
    // The employee is written to only if the copy differs from the present data, so OK without
    // changes edits nothing. A refusal by Finish or by EditPayroll is reported and makes this
    // return false.
    bool OnSave() final {
        ResultCode result = Finish();
        if (!Result::Failed(result) && m_payroll != m_employee->Payroll()) {
            result = m_employee->EditPayroll([&](EmpType& payroll) { payroll = m_payroll; });
        }
        if (Result::Failed(result)) OnRefused(0, result);
        return !Result::Failed(result);
    }
    void OnRefused(short, ResultCode result) final {
        EdListHandleReturn(result, EdListGetFormElement(m_parent), nullptr);
    }

    FormWinTag* m_parent = nullptr;
    std::optional<CPayrollEmployee> m_employee;
};

// Shows the local taxes as table rows. It works on the vector it was given, so a change in the
// table is in the editor's pay data before Finish looks at it.
class LocalTaxes final : public TableSource<CEmpLocalPayItem> {
  public:
    explicit LocalTaxes(std::vector<CEmpLocalPayItem>& entries) : m_entries(entries) {}

    int GetRowCount() override { return m_entries.GetCount(); }
    // Rows below GetRowCount are real entries. ItemAt gives null from the table's capacity on, so
    // the row must lie below that.
    CEmpLocalPayItem& RowAt(int row) override { return *m_entries.ItemAt(row); }

  private:
    enum Column : short { itemColumn = 1, rateColumn };

    std::vector<FormBinding> GetColumns() override {
        // Both functions of the item column use this binder after GetColumns has returned, so they
        // share its ownership.
        const std::shared_ptr<FOBinderBase<std::int32_t, std::int32_t&, const std::int32_t&>> item(
            Cell(&CEmpLocalPayItem::payItem));
        return {
            {itemColumn, NewRecNumBinder(
                             OvEnumerations::EL_PAYITEM, [=] { return item->Get(); },
                             [=](int recNum) { return item->Set(recNum, {}); })},
            {rateColumn, Cell(GetLocalItemRate, [](CEmpLocalPayItem& entry, const BalType& rate) {
                 // The entry holds its rate as text, so this column goes through the conversion
                 // functions instead of a member pointer.
                 PutLocalItemRate(entry, rate);
                 return Result::ok;
             })}};
    }
    void OnAttached() override {
        constexpr short otherTaxesView = 11;
        constexpr int rateFormat = 16;
        FOEditChangeView(TableGetObjHandle(m_table, itemColumn), otherTaxesView, 0);
        TableSetFieldFormat(m_table, rateColumn, rateFormat);
    }
    void OnCellChanged(int row, short column) override {
        CEmpLocalPayItem& changed = RowAt(row);
        // Only a newly chosen item brings a rate along; a change of the rate itself or an emptied
        // item leaves the row alone.
        if (column != itemColumn || changed.payItem == 0) return;
        const auto item = EdListInstantiateClass(EdListTypeToList(OvEnumerations::EL_PAYITEM),
                                                 changed.payItem, featurePlain);
        const BalType usual = dynamic_cast<const PayrollServiceItem&>(*item).GetFlatTaxRate();
        // An item whose flat rate is 0 leaves the row's rate as it was; any other flat rate
        // replaces what was typed before.
        if (usual.IsNonZero()) PutLocalItemRate(changed, usual);
        // The rate was set in the entry and not through its cell, so the table has to show it
        // anew.
        FormMgrRefresh(m_table, 1);
    }
    bool OnValidateRow(int row) override {
        constexpr int rateWithoutItem = 512;
        const CEmpLocalPayItem& left = RowAt(row);
        // A row with neither item nor rate passes, and Finish removes it. A rate alone is refused,
        // because that removal would drop it silently.
        const bool isValid = left.payItem != 0 || GetLocalItemRate(left).IsZero();
        if (!isValid) OVWarnMsgO(Text(Strings::payroll, rateWithoutItem).c_str());
        return isValid;
    }
    bool OnInsertRows(int row, int count) override {
        constexpr short tooMany = 1971;
        // Room is checked for all the rows at once, so either all are inserted or none: with 2
        // places free, a request for 3 changes nothing.
        if (!m_entries.HasRoomFor(count)) {
            WarnOfPayroll(tooMany);
            return false;
        }
        while (count-- > 0) m_entries.InsertItem(row);
        return true;
    }
    // The index stays the same because later entries move up: row 1 with a count of 2 removes what
    // were entries 1 and 2.
    bool OnDeleteRows(int row, int count) override {
        while (count-- > 0) m_entries.RemoveItem(row);
        return true;
    }

    CEmpLocalPayItemArray m_entries;
};

class TaxEditor final : public Editor {
  public:
    static constexpr short form = 29100;

    explicit TaxEditor(EmployeeTaxPage page) : m_page(page) {}

  private:
    // Numbers of the form's objects. A name without a value counts on from the one before, so
    // fedAllowances is 11 and socialSecurity 15; a name put in between would shift those after it.
    enum Object : short {
        tabs = 1,
        firstTab,
        fedStatus = 10,
        fedAllowances,
        fedExtra,
        withholding,
        medicare,
        socialSecurity,
        futa,
        credit,
        stateWorked = 20,
        sui,
        sdi,
        stateLived,
        stateStatus,
        stateAllowances,
        stateExtra,
        localTaxes = 30,
    };

    std::vector<FormBinding> GetBindings() override {
        EmpType& payroll = m_payroll;
        return {{fedStatus, &payroll.fedFilingStatus},
                {fedAllowances, &payroll.fedAllowances},
                {fedExtra, &payroll.fedExtra},
                {withholding, &payroll.subjectToFWH},
                {medicare, &payroll.subjectToMCARE},
                {socialSecurity, &payroll.subjectToSSEC},
                {futa, &payroll.subjectToFUTA},
                {credit, &payroll.subjectToAEIC},
                {stateWorked, &payroll.stateWorked, NewStateChoices()},
                {sui, &payroll.subjectToSUI},
                {sdi, &payroll.subjectToSDI},
                {stateLived, &payroll.stateLived, NewStateChoices()},
                {stateStatus, &payroll.stateFilingStatus},
                {stateAllowances, &payroll.stateAllowances},
                {stateExtra, &payroll.stateExtra},
                {localTaxes, &m_localTaxes}};
    }
    void OnReady() override {
        // Pages count from 0, so the local taxes page, 2, opens object 2 + 2 = 4.
        FOTabSetActiveTab(m_form->Find(tabs), static_cast<short>(int{firstTab} + m_page), 0);
    }
    bool OnEntered(short object, const void* value) override {
        // The value is read as a state only for these two objects; for the others the test ends
        // before the cast.
        return (object != stateWorked && object != stateLived) ||
               !Result::Failed(
                   PSRestrictExcludedStates(*static_cast<const OvEnumerations::StateType*>(value)));
    }
    ResultCode Finish() override {
        // Rows without an item go first, so that ValidateLocalItems doesn't see them. When both
        // validations would fail, the federal result is the one reported.
        std::erase_if(m_payroll.localItems, [](const auto& entry) { return entry.payItem == 0; });
        const ResultCode federal = CPayrollEmployee::ValidateFederalTaxes(m_payroll);
        return Result::Failed(federal) ? federal
                                       : CPayrollEmployee::ValidateLocalItems(m_payroll.localItems);
    }

    const EmployeeTaxPage m_page;
    // The vector exists by now, because the base class with m_payroll is built before this member.
    LocalTaxes m_localTaxes{m_payroll.localItems};
};

class TimeOffEditor final : public Editor {
  public:
    static constexpr short form = 29110;

  private:
    // The objects of each kind of time off follow its first one.
    enum Object : short { firstOfSickTime = 10, firstOfVacation = 20 };

    // Sums are kept in whole minutes; a rate has the rest beside it.
    static FunctionBinder<TimeType, TimeType>* Hours(std::int32_t& minutes,
                                                     double* rest = nullptr) {
        // A rate of 100.6 minutes is kept as 101 with a rest of -0.4, and reading adds them up to
        // 100.6 again. Without a rest only the 101 stays. The minutes are captured by reference
        // and must outlive the binder.
        return new FunctionBinder<TimeType, TimeType>(
            [&minutes, rest] { return TimeType{minutes + (rest ? *rest : 0)}; },
            [&minutes, rest](const TimeType& time) {
                minutes = static_cast<std::int32_t>(std::lround(time.minutes));
                // Needs the minutes just rounded; taken earlier, it would be the difference from
                // the old value.
                if (rest) *rest = time.minutes - minutes;
                return Result::ok;
            });
    }
    std::vector<FormBinding> GetBindings() override {
        std::vector<FormBinding> bindings;
        // Each binding takes the next number, so sick time has objects 10 to 15 and vacation 20 to
        // 25. The order of these lines therefore has to match the form.
        const auto add = [&](int object, PaidTimeOff& time, double& rateRest) {
            bindings.emplace_back(object++, Hours(time.accrued));
            bindings.emplace_back(object++, Hours(time.used));
            bindings.emplace_back(object++, &time.accrualType);
            bindings.emplace_back(object++, Hours(time.rate, &rateRest));
            bindings.emplace_back(object++, Hours(time.limit));
            bindings.emplace_back(object++, &time.clearsEachYear);
        };
        add(firstOfSickTime, m_payroll.sick, m_payroll.sickRateRest);
        add(firstOfVacation, m_payroll.vacation, m_payroll.vacationRateRest);
        return bindings;
    }
};

class DirectDepositEditor final : public Editor {
  public:
    static constexpr short form = 29120;

  private:
    // The objects of each account follow its first one.
    enum Object : short {
        useBox = 1,
        secondBox,
        firstOfFirstAccount = 10,
        firstOfSecondAccount = 20
    };
    // Offsets from an account's first object: the second routing number is 20 + 1 = 21. Only the
    // first account has its amount bound, at 10 + 4 = 14.
    enum OfAccount : short { bank, routing, number, type, amount };
    static constexpr short accountObjects[] = {firstOfFirstAccount, firstOfSecondAccount};

    std::vector<FormBinding> GetBindings() override {
        // The pay data have no field for this box. It follows from the number of accounts, and
        // Finish turns it back into one or two entries.
        m_hasSecond = m_payroll.directDeposits.size() > 1;
        std::vector<FormBinding> bindings{{useBox, &m_payroll.useDirDep},
                                          {secondBox, &m_hasSecond},
                                          {accountObjects[0] + amount, &m_accounts[0].amount}};
        for (int place = 0; place < EmpType::mostDirectDeposits; ++place) {
            DirDepAcctTag& account = m_accounts[place];
            // Asking contains first keeps operator[] from adding an empty account to the copy,
            // which would then differ from the employee's data.
            if (m_payroll.directDeposits.contains(place)) account = m_payroll.directDeposits[place];
            m_types[place] = account.accountType;
            bindings.emplace_back(accountObjects[place] + bank, &account.bankName);
            bindings.emplace_back(accountObjects[place] + routing, &account.routingNumber);
            bindings.emplace_back(accountObjects[place] + number, &account.accountNumber);
            bindings.emplace_back(accountObjects[place] + type, &m_types[place]);
        }
        return bindings;
    }
    int GetCount() const { return !m_payroll.useDirDep ? 0 : m_hasSecond ? 2 : 1; }
    void OnReady() override {
        // The share of the first account is an amount or a percentage; the second takes the rest.
        constexpr int rateFormat = 16;
        FormWinSetObjFormat(m_form, accountObjects[0] + amount, rateFormat, 0);
        OnChanged(useBox);
    }
    // Works out all the fields anew whichever object changed, as both boxes bear on several of
    // them. OnReady calls it once for the initial state.
    void OnChanged(short) override {
        Enable(m_form, GetCount() > 0, secondBox);
        Enable(m_form, GetCount() > 1, accountObjects[0] + amount);
        for (int place = 0; place < EmpType::mostDirectDeposits; ++place) {
            const int first = accountObjects[place];
            Enable(m_form, place < GetCount(), first + bank, first + routing, first + number,
                   first + type);
        }
    }
    // Who stops using direct deposit keeps the accounts.
    ResultCode Finish() override {
        // Collected apart from m_payroll, so that a refused account leaves the accounts there as
        // they were.
        std::map<int, DirDepAcctTag> accounts;
        for (int place = 0; place < GetCount(); ++place) {
            DirDepAcctTag& account = accounts[place] = m_accounts[place];
            account.accountType = m_types[place];
            const bool takesTheRest = place == GetCount() - 1;
            // Clears an amount that was entered while there was a second account, now that this
            // one is the last.
            if (takesTheRest) account.amount = BalType();
            const ResultCode result = CPayrollEmployee::ValidateDirDepAccnt(account);
            // A missing amount is expected for the last account and passes; for the first of two
            // it is a refusal.
            if (result == EmployeeResult::depositWithoutAmount && takesTheRest) continue;
            if (Result::Failed(result)) return result;
        }
        // The whole map is replaced, so going from two accounts to one drops the second.
        if (!accounts.empty()) m_payroll.directDeposits = accounts;
        return Result::ok;
    }

    DirDepAcctTag m_accounts[EmpType::mostDirectDeposits];
    // In an account they aren't aligned.
    std::int16_t m_types[EmpType::mostDirectDeposits] = {};
    unsigned char m_hasSecond = 0;
};

}  // namespace

void OVPEditEmpTaxes(FormWinTag* form, EmployeeTaxPage page) {
    TaxEditor(page).Run(form, TaxEditor::form);
}

void OVPEditEmpSickVac(FormWinTag* form) { TimeOffEditor().Run(form, TimeOffEditor::form); }

void OVPEditEmpDirectDeposit(FormWinTag* form) {
    DirectDepositEditor().Run(form, DirectDepositEditor::form);
}
