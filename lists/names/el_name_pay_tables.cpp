/*
 * Drives the tables of payroll items on the forms of employees and of the employee template. A
 * table source shows the stored rows; to change them it edits a copy and stores the whole list
 * again, in the employee's payroll or directly in the template's data. A cell's new value is first
 * checked and may be refused, and what depends on it, such as overtime rates, salaries or signs,
 * is worked out once it has changed. Questions about unlikely rates are remembered outside the
 * tables, for one employee at a time.
 */
#include "lists/names/el_name_pay_tables.h"

#include <set>

#include "lists/names/el_cname.h"
#include "lists/names/employee_form_objects.h"
#include "lists/payroll/hourly_pay.h"
#include "platform/basekit/bal_math.h"
#include "platform/formsmith/function_binders.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/table_source.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wagelink/workers_comp_manager.h"
#include "platform/wageworks/employee_pay_items.h"

using namespace EmployeeForm;

namespace {

using HourlyPay::Rows;

CCPayItem ItemOf(const CEmpPayItem& row) { return CCPayItem(row.payItem, featurePlain); }

// A row without a valid item counts as PAYITEM_ANY, so it is neither a salary nor an hourly wage.
PayItemTypeType TypeOf(const CEmpPayItem& row) {
    const CCPayItem item = ItemOf(row);
    return item.IsValid() ? item.GetPayItemType() : PAYITEM_ANY;
}
bool IsSalary(const CEmpPayItem& row) { return TypeOf(row) == PAYITEM_SALARY; }
bool IsHourly(const CEmpPayItem& row) { return TypeOf(row) == PAYITEM_HOURLY_WAGE; }

// A zero that was typed counts as entered; an amount that was never set or is blank doesn't.
bool IsEntered(const BalType& amount) {
    return !(amount.flags & (BalType::neverSet | BalType::blank));
}

// Goes up from the regular row that the overtime follows and warns once, at the first regular row
// with another rate. With 18.00 and 20.00 above a followed 20.00, the upper 20.00 is passed over
// and the 18.00 brings the warning. Equal rates bring none.
void WarnOfOtherRegularRates(const Rows& rows, int regular, int overtime) {
    for (int other = HourlyPay::FindRegularAbove(rows, regular); other >= 0;
         other = HourlyPay::FindRegularAbove(rows, other)) {
        if (rows[other].amount == rows[regular].amount) continue;
        return ShowMultiOTRateWarning(rows[regular].amount, ItemOf(rows[regular]).GetName(),
                                      ItemOf(rows[overtime]).GetName());
    }
}

// Looks below the changed row for the first overtime row and lets the overtime from there on
// follow the nearest regular row above it. With a regular wage in row 0 and overtime in row 1, a
// change in row 0 starts the search at row 1. A changedRow of -1 starts it at the top. Answers
// false when no overtime row is found or none has followed; `rows` is changed in place and storing
// it is up to the caller.
bool RelinkOvertime(Rows& rows, int changedRow) {
    int first = std::max(changedRow + 1, 0);
    while (first < std::ssize(rows) && !HourlyPay::IsOvertime(rows[first])) ++first;
    if (first >= std::ssize(rows)) return false;
    const int regular = HourlyPay::FindRegularAbove(rows, first);
    const int last = HourlyPay::FollowInOvertime(rows, regular, first);
    if (last >= 0) WarnOfOtherRegularRates(rows, regular, last);
    return last >= 0;
}

// The items whose rate has been asked about.
class RateWarnings final : CNotify<CNotifyDataSystemClosed> {
  public:
    // Holds the items of one employee: asking for another one empties the set, so coming back to
    // the first starts anew.
    std::set<int>& Of(int employee) {
        if (std::exchange(m_employee, employee) != employee) m_items.clear();
        return m_items;
    }
    void Forget() { m_items.clear(); }

  private:
    // The set holds record numbers, which mean nothing once the data they come from is closed.
    void OnNotify(const CNotifyDataSystemClosed*) override { Forget(); }

    // The employee to whom m_items belongs, or -1 for the template.
    int m_employee = 0;
    std::set<int> m_items;
} rateWarnings;

// One of the two lists of payroll items of the form's employee, or of the template.
class PayTable : public TableSourceBase {
  public:
    // `rows` selects which list of EmpType the table works on, so the same code serves earnings
    // and other items.
    PayTable(TeskTableTag& table, Rows EmpType::*rows)
        : m_form(table.window),
          m_name(m_form.id == employeeTemplateForm ? nullptr : CName::GetNameFromFormWin(&m_form)),
          m_rows(rows) {}

    int GetRowCount() final { return static_cast<int>(GetRows().size()); }
    std::vector<FormBinding> GetColumns() override {
        return {
            {payItemColumn, NewRecNumBinder(
                                OvEnumerations::EL_PAYITEM, [this] { return GetShown().payItem; },
                                [this](int item) { return Set(&CEmpPayItem::payItem, item); })},
            {payAmountColumn, NewAmountBinder(&CEmpPayItem::amount)}};
    }

  protected:
    // Refers to the live list, which the next Store overwrites. Methods that change rows therefore
    // work on a copy.
    const Rows& GetRows() const {
        return (m_name ? CPayrollEmployee::DownCast(*m_name).Payroll() : GetTemplate()).*m_rows;
    }
    // Replaces the whole list. Storing to an employee can be refused, while the template's data is
    // written directly and that path can't fail.
    ResultCode Store(const Rows& rows) {
        const auto edit = [&](EmpType& payroll) { payroll.*m_rows = rows; };
        if (m_name) return CPayrollEmployee::DownCast(*m_name).EditPayroll(edit);
        edit(GetTemplate());
        return Result::ok;
    }
    // The same, and the current row shows it; a person is told when that fails.
    bool Show(const Rows& rows) {
        const ResultCode result = Store(rows);
        if (Result::Failed(result)) OnCellRefused(0, 0, result);
        // Refreshes after a failure as well, so that the table goes back to what is stored.
        FormMgrRefresh(m_table, 1);
        return !Result::Failed(result);
    }
    FunctionBinder<BalType>* NewAmountBinder(BalType CEmpPayItem::*member) {
        return new FunctionBinder<BalType>(
            [=, this]() -> const BalType& { return GetShown().*member; },
            [=, this](const BalType& amount) { return Set(member, amount); });
    }
    // An employee has to be locked through the form before rows are added or removed; the template
    // needs no lock.
    bool MayEdit() { return !m_name || EdListUILock(&m_form); }

    FormWinTag& m_form;
    // Null for the template.
    CName* const m_name;

  private:
    EmpType& GetTemplate() const { return *static_cast<EmpType*>(FormWinGetDataHandle(&m_form)); }
    const CEmpPayItem& GetShown() {
        // The binders answer references to members of the row, so the empty row has to outlive the
        // call. It stands in when no table is attached or the bound row lies outside the list.
        static const CEmpPayItem none;
        const int row = m_table ? m_table->GetBoundRow() : -1;
        return row >= 0 && row < GetRowCount() ? GetRows()[row] : none;
    }
    template <class T>
    ResultCode Set(T CEmpPayItem::*member, const T& value) {
        // Writes to the table's current row, whereas GetShown reads the bound one. The current row
        // must exist in the list.
        Rows rows = GetRows();
        rows[m_table->current].*member = value;
        return Store(rows);
    }
    void OnCellRefused(int, short, ResultCode result) final {
        if (m_name) EdListHandleReturn(result, m_name, nullptr);
    }

    Rows EmpType::*const m_rows;
};

// Adds inserting and deleting to PayTable and sets which items the item column offers.
// FollowDeletion gets the rows before they are stored, so a deletion and the rates that depend on
// it are stored together.
class EditedPayTable : public PayTable {
  public:
    EditedPayTable(TeskTableTag& table, Rows EmpType::*rows, PayItemTypeType offered)
        : PayTable(table, rows), m_offered(offered) {}

  protected:
    // The row above the deleted ones is -1 when there is none.
    virtual void FollowDeletion(Rows& rows, int rowAbove) {}

  private:
    void OnAttached() final {
        FOEditChangeView(TableGetObjHandle(m_table, payItemColumn), ViewOf(m_offered), 0);
    }
    bool OnInsertRows(int row, int count) final {
        constexpr int tooMany = 526;
        if (!MayEdit()) return false;
        Rows rows = GetRows();
        CEmpPayItemList list(rows);
        // Tests the room for all new rows at once, so either the whole number is inserted or none.
        if (!list.HasRoomFor(count)) {
            OVWarnMsgO(Text(Strings::payroll, tooMany).c_str());
            return false;
        }
        while (count-- > 0) list.InsertItem(row);
        return Show(rows);
    }
    bool OnDeleteRows(int row, int count) final {
        if (!MayEdit()) return false;
        // Each removal moves the rows below up, so the same index is removed each time: deleting
        // two rows at 3 takes row 3 and the one that was row 4.
        Rows rows = GetRows();
        while (count-- > 0) CEmpPayItemList(rows).RemoveItem(row);
        // Deleting from the top passes -1, with which RelinkOvertime searches from row 0.
        FollowDeletion(rows, row - 1);
        return Show(rows);
    }

    const PayItemTypeType m_offered;
};

// Keeps rates that depend on each other in step. For an amount, OnCellEntered asks its questions
// and may refuse; OnCellChanged then passes the accepted rate on to overtime and time off, using
// the former rate that OnCellEntered has kept.
class Earnings final : public EditedPayTable {
  public:
    explicit Earnings(TeskTableTag& table)
        : EditedPayTable(table, &EmpType::earnings, PAYITEMS_COMPENSATION) {}

  private:
    void OnRowEntered(int row) override {
        // The format depends on the item, so it is set again for each row that is entered.
        SetHourlyRateColumnFormat(ItemOf(GetRows()[row]), m_table);
    }
    bool OnValidateRow(int row) override {
        constexpr int rateWithoutItem = 512;
        // A row without an item may be left while its amount is zero; 15.00 without an item may
        // not.
        const bool isValid = GetRows()[row].payItem != 0 || GetRows()[row].amount.IsZero();
        if (!isValid) OVWarnMsgO(Text(Strings::payroll, rateWithoutItem).c_str());
        return isValid;
    }
    void FollowDeletion(Rows& rows, int rowAbove) override { RelinkOvertime(rows, rowAbove); }

    bool OnCellEntered(int row, short column, const void* value) override {
        if (column != payAmountColumn) return true;
        // By the time OnCellChanged runs, the cell has its new value, and FollowInTimeOff needs
        // the old one.
        m_former = GetRows()[row].amount;
        // The sign is dropped before the checks, as OnCellChanged does for the stored amount:
        // -20.00 is judged as 20.00.
        const BalType rate = BalAbs(*static_cast<const BalType*>(value));
        // A rate that isn't meant ends the entry here, before any other salary is touched.
        return IsMeant(GetRows()[row], rate) && GiveToAllSalaries(row, rate);
    }
    // A salary is that of a year, and a wage that of an hour: people mix them up.
    bool IsMeant(const CEmpPayItem& row, const BalType& rate) {
        constexpr int lowSalary = 1599, highWage = 1600, salaryTitle = 15163, wageTitle = 15164;
        constexpr int theTemplate = -1;
        // Both bounds are included: a salary of 5000 or less is questioned, and so is a wage of
        // 500 or more, but not one of 499.
        const bool isLow = IsSalary(row) && rate <= BalCreate(BalType::positive, 5000, 0);
        const bool isHigh = IsHourly(row) && rate >= BalCreate(BalType::positive, 500, 0);
        std::set<int>& asked = rateWarnings.Of(m_name ? m_name->GetRecNum() : theTemplate);
        // The item is entered in the set last, so a rate that raises no doubt doesn't use up its
        // question. Once asked, the item isn't asked about again for this employee, whatever the
        // answer was.
        if (!IsEntered(rate) || !(isLow || isHigh) || !asked.insert(row.payItem).second)
            return true;
        // GiveToAllSalaries can give the same low rate to the other salaries, so one question
        // covers them all.
        for (const CEmpPayItem& other : GetRows()) {
            if (isLow && IsSalary(other)) asked.insert(other.payItem);
        }
        return OVConfirmMsgO(
            isLow ? salaryTitle : wageTitle,
            Text(Strings::furtherRefusals, isLow ? lowSalary : highWage, Money2Str(rate)).c_str());
    }
    // An employee has one salary, whichever item it is paid under.
    bool GiveToAllSalaries(int row, const BalType& rate) {
        constexpr int question = 58, title = 81;
        Rows rows = GetRows();
        // Nothing has to be passed on if the rate is unchanged, the row isn't a salary or there is
        // no second salary.
        if (rate == rows[row].amount || !IsSalary(rows[row]) ||
            std::ranges::count_if(rows, IsSalary) < 2) {
            return true;
        }
        // A first amount is passed on without asking. If 52000 becomes 60000, the person has to
        // agree, and then each salary row gets 60000; a refusal keeps the former amount
        // everywhere.
        if (IsEntered(rows[row].amount) &&
            !OVConfirmMsgO(Text(Strings::saveQuestions, title).c_str(),
                           Text(Strings::saveQuestions, question).c_str())) {
            return false;
        }
        for (CEmpPayItem& each : rows) {
            if (IsSalary(each)) each.amount = rate;
        }
        return Show(rows);
    }

    void OnCellChanged(int row, short column) override {
        Rows rows = GetRows();
        // Refers to the copy, so changes made through it are stored by Show and not before.
        CEmpPayItem& changed = rows[row];
        SetHourlyRateColumnFormat(ItemOf(changed), m_table);
        changed.amount = BalAbs(changed.amount);
        const bool isNewItem = column == payItemColumn;
        // A newly chosen salary item takes the amount of a salary that is there already, ahead of
        // any usual rate of its own.
        const auto other = std::ranges::find_if(rows, [&](const CEmpPayItem& each) {
            return &each != &changed && IsSalary(each) && IsSalary(changed);
        });
        if (other != rows.end()) {
            changed.amount = other->amount;
        } else if (isNewItem) {
            TakeUsualRate(rows, row);
        }
        if (isNewItem) {
            // The new item may be a regular wage or overtime itself, so the overtime rows below
            // are linked again. An emptied item leaves them as they are.
            if (changed.payItem != 0) RelinkOvertime(rows, row);
            // A new item has no former rate to compare with, so noAmount is passed in place of
            // m_former.
            if (HourlyPay::IsRegular(changed)) HourlyPay::FollowInTimeOff(rows, row, noAmount);
        } else if (HourlyPay::IsRegular(changed)) {
            HourlyPay::FollowInOvertime(rows, row, row + 1);
            HourlyPay::FollowInTimeOff(rows, row, m_former);
        }
        // Asks after storing, because AskAboutBaseRate reads the stored row, and just for an
        // overtime rate that was typed, not for one that came with the item.
        if (Show(rows) && !isNewItem && HourlyPay::IsOvertime(changed)) AskAboutBaseRate(row);
    }
    // A new item brings its own rate, or follows the regular one. The rate of the former item goes
    // to it only when that is meant.
    void TakeUsualRate(Rows& rows, int row) {
        CEmpPayItem& changed = rows[row];
        const CCPayItem item = ItemOf(changed);
        const int regular = HourlyPay::FindFollowed(rows, row);
        // The item's own rate goes first, then the regular rate that the row follows. Failing
        // both, the amount left by the former item stays if IsMeant accepts it: 25.00 left from a
        // wage is questioned when the new item is a salary, and a refusal clears it.
        if (item.IsValid() && item.GetFlatTaxRate().IsNonZero()) {
            changed.amount = item.GetFlatTaxRate();
        } else if (regular >= 0) {
            changed.amount = HourlyPay::GetRate(rows, regular, row);
            WarnOfOtherRegularRates(rows, regular, row);
        } else if (changed.amount.IsNonZero() && !IsMeant(changed, changed.amount)) {
            changed.amount = {};
        }
    }
    // Workers' compensation is due on the regular part of overtime pay.
    void AskAboutBaseRate(int row) {
        constexpr int questions = 4800, question = 184, title = 1, amountPlace = 1;
        if (!WorkersCompManager::GetInstance()->IsEnabled()) return;
        const CEmpPayItem overtime = GetRows()[row];
        // Divides the overtime rate by the item's multiplier: 30.00 at 1.5 gives a regular rate of
        // 20.00, which the person is asked to confirm.
        const BalType base =
            Qnty2Bal(BalDivide(overtime.amount, ItemOf(overtime).GetOTMultiplier()));
        if (!OVConfirmMsgO(Text(Strings::payroll, title).c_str(),
                           Text(questions, question, Money2Str(base)).c_str())) {
            // The rate is stored already, so a refusal takes the person back to the amount to
            // correct it.
            TableSelectRow(m_table, row, true, amountPlace, true);
        }
    }

    BalType m_former;  // what stood in the cell in which an amount was entered last
};

// Adds a limit to each row and keeps the signs of amount and limit in line with the type of the
// item. Its notices about an item don't refuse the entry.
class OtherItems final : public EditedPayTable {
  public:
    explicit OtherItems(TeskTableTag& table)
        : EditedPayTable(table, &EmpType::customItems, PAYITEMS_WITH_TAX_LIST) {}

  private:
    std::vector<FormBinding> GetColumns() override {
        std::vector<FormBinding> columns = PayTable::GetColumns();
        columns.emplace_back(payLimitColumn, NewAmountBinder(&CEmpPayItem::limit));
        return columns;
    }
    void OnRowEntered(int) override { TableSetFieldFormat(m_table, payAmountColumn, rateFormat); }
    bool OnValidateRow(int row) override {
        constexpr int amountWithoutItem = 518;
        const CEmpPayItem& left = GetRows()[row];
        // Here a typed zero also needs an item, unlike in Earnings, where a zero amount may stand
        // alone.
        const bool isValid =
            left.payItem != 0 || !(IsEntered(left.amount) || IsEntered(left.limit));
        if (!isValid) OVWarnMsgO(Text(Strings::payroll, amountWithoutItem).c_str());
        return isValid;
    }

    bool OnCellEntered(int row, short column, const void* value) override {
        constexpr int takesNoAmount = 1587, keptByProvider = 1856;
        // While an item is being entered, the row still holds the former one, and both are looked
        // at below. In the other columns the two are the same item.
        const CCPayItem stored = ItemOf(GetRows()[row]);
        const CCPayItem& item =
            column == payItemColumn ? *static_cast<const CCPayItem*>(value) : stored;
        if (column == payItemColumn && item.IsValid() &&
            item.IsSpecial(OvEnumerations::SPECIAL_PAY_WITHOUT_AMOUNT)) {
            OVInfoMsgO(Text(Strings::payroll, takesNoAmount).c_str());
        }
        for (const CCPayItem* each : {&item, &stored}) {
            if (each->IsNotValid() || !HcmHelper::IsKeptByProvider(each->GetW2Tracking())) continue;
            OVInfoMsgO(Text(Strings::payrollRefusals, keptByProvider, each->GetName()).c_str());
            // One notice is enough when both the new and the former item are kept by the provider.
            break;
        }
        return true;
    }

    void OnCellChanged(int row, short column) override {
        Rows rows = GetRows();
        CEmpPayItem& changed = rows[row];
        const CCPayItem item = ItemOf(changed);
        if (item.IsNotValid()) return;
        if (column == payItemColumn) {
            // The limit of the new item replaces the old one even if it is zero, while the amount
            // is replaced just when the item has a default: 50.00 stays if the default is zero.
            changed.limit = item.GetLimit();
            const BalType usual = item.GetDefaultAmount(GetSystemDate());
            if (usual.IsNonZero()) changed.amount = usual;
        }
        const bool isDeducted = item.GetPayItemType() == PAYITEM_DEDUCTION;
        // Comes after the defaults have been taken, so that they get the right sign as well as
        // typed amounts.
        changed.amount = SignedFor(isDeducted, changed.amount);
        changed.limit = SignedFor(isDeducted, changed.limit);
        if (Show(rows) && column == payItemColumn && changed.limit.IsNonZero()) {
            TellWhatCountsAlready(item);
        }
    }
    // A limit that doesn't start anew each year.
    void TellWhatCountsAlready(const CCPayItem& item) {
        constexpr int paidAlready = 568;
        // The template and a new employee have no earlier payments that could count towards the
        // limit.
        if (!m_name || m_name->IsNew() || !item.IsNonAnnualLimit()) return;
        const BalType paid = item.GetLifetimeAmount(*m_name);
        if (paid.IsNonZero()) {
            OVInfoMsgO(Text(Strings::payroll, paidAlready, Money2Str(BalAbs(paid))).c_str());
        }
    }
};

// Shows the same earnings for reading. It builds on PayTable directly, so it has none of the
// inserting, deleting and follow-up of Earnings.
struct CurrentCompensation final : PayTable {
    explicit CurrentCompensation(TeskTableTag& table) : PayTable(table, &EmpType::earnings) {}
    bool CanChange(int, short) override { return false; }
};

}  // namespace

std::int64_t OVHourlyItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                   std::int64_t lData2) {
    return TableSourceProcedure<Earnings>(table, message, lData1, lData2);
}

std::int64_t OVPayItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                std::int64_t lData2) {
    return TableSourceProcedure<OtherItems>(table, message, lData1, lData2);
}

std::int64_t HRCurrentCompTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                    std::int64_t lData2) {
    return TableSourceProcedure<CurrentCompensation>(table, message, lData1, lData2);
}

// With `payroll` the rows are changed in place and saving is left to the caller. Otherwise a copy
// of the employee's earnings is relinked, and it is stored just when an overtime row has followed;
// true then also means that storing succeeded. If both pointers are given, `payroll` is used.
bool UpdateOvertimeLinks(EmpType* payroll, CPayrollEmployee* employee, int row) {
    if (payroll) return RelinkOvertime(payroll->earnings, row);
    if (!employee) return false;
    Rows rows = employee->Payroll().earnings;
    return RelinkOvertime(rows, row) &&
           !Result::Failed(employee->EditPayroll([&](EmpType& data) { data.earnings = rows; }));
}

void ShowMultiOTRateWarning(const BalType& rate, const char* regularItem,
                            const char* overtimeItem) {
    constexpr int takenFrom = 1530, title = 16014;
    // In server mode the warning is dropped without a trace, and the rates stay as they were
    // worked out.
    if (IsServerMode(true)) return;
    // A rate that was never entered is shown as 0.00, so the sentence still has a number.
    const std::string shown = IsEntered(rate) ? Money2Str(rate) : "0.00";
    ShowMessage({ScreenMessage::information,
                 OVMessage(title).GetText(),
                 Text(Strings::payroll, takenFrom, overtimeItem, regularItem, shown),
                 {ButtonText(buttonOK)},
                 0,
                 {}});
}

void SetHourlyRateColumnFormat(const CCPayItem& item, TeskTableTag* table) {
    constexpr int priceFormat = 32;
    // Commissions and hourly wages each add one flag to the common money format; a row without a
    // valid item keeps the plain one.
    int format = moneyFormat | fractionsFormat;
    if (item.IsValid() && item.GetPayItemType() == PAYITEM_COMMISSION) format |= rateFormat;
    if (item.IsValid() && item.GetPayItemType() == PAYITEM_HOURLY_WAGE) format |= priceFormat;
    TableSetFieldFormat(table, payAmountColumn, format);
}

void ForgetRateWarnings() { rateWarnings.Forget(); }
