/*
 * Reads and changes an employee's pay, personnel data and histories through the name record that
 * holds them. Reading goes through Data, which gives an empty record where there is none; changes
 * are passed as functions to EditEmployeeData, whose result is returned. History entries are known
 * by identifiers, which are turned into an index just before use. NoteEarnings differs in that it
 * works directly on the data handed to it, and the last function looks through the list of names
 * instead of one employee.
 */
#include "platform/wageworks/payroll_employee.h"

#include <algorithm>
#include <string>

#include "platform/choicebook/prefs.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// One more than the highest identifier, so 3 and 7 give 8, and an empty history gives
// firstHistoryID. If the 7 is deleted, the next one is 4: the number of a deleted last entry can
// return.
template <class Entry>
long NextID(const std::vector<Entry>& history) {
    long next = firstHistoryID;
    for (const Entry& entry : history) next = std::max<long>(next, entry.id + 1L);
    return next;
}

}  // namespace

const EmployeeData& CPayrollEmployee::Data() const {
    // Stands in for a name without employee data. Its payroll and HR parts are filled, because
    // Payroll and HR dereference them without a test.
    static const EmployeeData none{EmpType(), HREmpType(), {}, {}};
    const EmployeeData* data = m_name->ReadEmployeeData();
    return data ? *data : none;
}

const EmpType& CPayrollEmployee::Payroll() const { return *Data().payroll; }
const HREmpType& CPayrollEmployee::HR() const { return *Data().hr; }

ResultCode CPayrollEmployee::EditPayroll(const std::function<void(EmpType&)>& edit) {
    return m_name->EditEmployeeData([&](EmployeeData& data) { edit(*data.payroll); });
}

ResultCode CPayrollEmployee::EditHR(const std::function<void(HREmpType&)>& edit) {
    return m_name->EditEmployeeData([&](EmployeeData& data) { edit(*data.hr); });
}

// Without preferences it fails before anything is edited. Otherwise the copy and its clean-up
// happen within one edit.
ResultCode CPayrollEmployee::FillFromEmpTemplate() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!preferences) return Result::fail;
    return EditPayroll([&](EmpType& payroll) {
        preferences->CopyFromEmpTemplate(payroll);
        // The template may name list elements that are gone; such references become 0. This has to
        // follow the copy, which brings them in.
        payroll.ForEachReference([](EdListTypeType list, std::int32_t& recNum) {
            if (!EdListHasElement(EdListTypeToList(list), recNum)) recNum = 0;
        });
        InitEmpDataAfterRead(&payroll);
    });
}

// A state that is known would overrule the flag when the record is read.
ResultCode CPayrollEmployee::SetTimeCardEmployee(bool usesTimeCards) {
    return EditPayroll([&](EmpType& payroll) {
        payroll.timeCardEmployee = usesTimeCards;
        // An unknown state stays unknown and only the flag is set; a known state has to change
        // along with it.
        if (payroll.timeCardState == EmpType::timeCardsUnknown) return;
        payroll.timeCardState = usesTimeCards ? EmpType::usesTimeCards : EmpType::noTimeCards;
    });
}

// An index outside the earnings gives a reference to record 0 instead of reading past the end.
ElementRef CPayrollEmployee::GetEarningsPayItem(int index) const {
    const bool exists = index >= 0 && index < GetNumEarnings();
    return ElementRef(OvEnumerations::EL_PAYITEM, exists ? Payroll().earnings[index].payItem : 0);
}

BalType CPayrollEmployee::GetEarningsAmount(int index) const {
    return index >= 0 && index < GetNumEarnings() ? Payroll().earnings[index].amount : BalType();
}

DirDepAcctTag CPayrollEmployee::GetDirDepAcct(int index) const {
    const auto& accounts = Payroll().directDeposits;
    // Accounts are looked up by their key, and find leaves the map as it is when there is none.
    // The caller then gets an empty account.
    const auto found = accounts.find(index);
    return found == accounts.end() ? DirDepAcctTag() : found->second;
}

// The entry is taken by value because its identifier is set here; one that the caller has filled
// in is overwritten.
ResultCode CPayrollEmployee::AddHistComp(HRHistCompType entry) {
    if (GetHistComps().size() >= HRHistCompType::most) return HRHistCompType::full;
    entry.id = static_cast<std::int32_t>(NextID(GetHistComps()));
    return m_name->EditEmployeeData([&](EmployeeData& data) { data.histComp.push_back(entry); });
}

// What was earned until now ended yesterday, unless it began only today.
void NoteEarnings(EmployeeData& data) {
    const DateType32 today = GetSystemDate();
    std::vector<HRHistCompType>& history = data.histComp;
    // Makes a second call on the same day replace the entries of the first. It has to come before
    // the loop below, which would otherwise let today's open entries end the day before they
    // began.
    std::erase_if(history, [=](const auto& entry) { return entry.effectiveDate == today; });
    for (HRHistCompType& entry : history) {
        // Only open entries are closed: on 10 May, one that began on 1 March ends on 9 May, while
        // one that already has an end keeps it.
        if (entry.endDate == NullDate) entry.endDate = DateAdd(today, -1);
    }
    for (const CEmpPayItem& earnings : data.payroll->earnings) {
        // Checked for each row, as the earnings can fill the history midway. Rows that no longer
        // fit are logged and left out, but the older entries stay closed and the effective date is
        // still set.
        if (history.size() >= HRHistCompType::most) {
            Util::Ops::Log(Util::Ops::error, "An employee's compensation history is full.");
            break;
        }
        HRHistCompType entry;
        // Worked out inside the loop, so that it counts the entries just added and each row gets
        // its own number.
        entry.id = static_cast<std::int32_t>(NextID(history));
        entry.effectiveDate = today;
        std::ranges::copy(data.hr->jobTitle, entry.jobTitle);
        entry.payItem = earnings.payItem;
        entry.amount = earnings.amount;
        history.push_back(entry);
    }
    data.hr->compEffectiveDate = today;
}

ResultCode CPayrollEmployee::SetHistCompEndDate(DateType32 date, long id) {
    // The index is found in the data as they are now and used inside the edit, so nothing may
    // change the history in between. An unknown identifier ends here without an edit.
    const long index = FindInHistory(GetHistComps(), id);
    if (index < 0) return EmployeeResult::noSuchEntry;
    return m_name->EditEmployeeData(
        [&](EmployeeData& data) { data.histComp[index].endDate = date; });
}

ResultCode CPayrollEmployee::DeleteHistComp(long id) {
    const long index = FindInHistory(GetHistComps(), id);
    if (index < 0) return EmployeeResult::noSuchEntry;
    return m_name->EditEmployeeData(
        [&](EmployeeData& data) { data.histComp.erase(data.histComp.begin() + index); });
}

// The return value is either the new entry's identifier or a result code, so a caller has to test
// it before using it as an identifier.
long CPayrollEmployee::AddHistLeave() {
    if (Data().histLeave.size() >= HRHistLeaveType::most) return HRHistLeaveType::full;
    HRHistLeaveType leave;
    leave.id = static_cast<std::int32_t>(NextID(Data().histLeave));
    // Identifiers rise, and with equally many digits they do so as texts too.
    const std::string digits = std::to_string(leave.id);
    // Zeros in front bring all keys to the same length. With five characters, 42 becomes 00042 and
    // sorts before 00100; as plain texts, 100 would come before 42.
    Put(leave.orderingKey,
        (std::string(sizeof leave.orderingKey - 1 - digits.size(), '0') + digits).c_str());
    const ResultCode result =
        m_name->EditEmployeeData([&](EmployeeData& data) { data.histLeave.push_back(leave); });
    return Result::Failed(result) ? result : leave.id;
}

long CPayrollEmployee::GetMostCurrentHistLeave() const {
    const HRHistLeaveType* latest = FindLatestLeave(Data().histLeave);
    // 0 means that there is no leave.
    return latest ? latest->id : 0;
}

const HRHistLeaveType& CPayrollEmployee::Leave(long id) const {
    // Returned for an unknown identifier, so callers can read the fields without a test but can't
    // tell a missing leave from an empty one by this alone.
    static const HRHistLeaveType none;
    const long index = FindInHistory(Data().histLeave, id);
    return index < 0 ? none : Data().histLeave[index];
}

// Unlike Leave, this reports an unknown identifier, and the function passed in isn't called then.
ResultCode CPayrollEmployee::EditLeave(long id, const std::function<void(HRHistLeaveType&)>& edit) {
    const long index = FindInHistory(Data().histLeave, id);
    if (index < 0) return EmployeeResult::noSuchEntry;
    return m_name->EditEmployeeData([&](EmployeeData& data) { edit(data.histLeave[index]); });
}

bool OVPClassUsedInEmployee(const CAbstractEdListElement& payClass) {
    EdListTag* names = EdListTypeToList(EL_NAME);
    std::vector<int> naming;
    // If the search fails, the class counts as used, since nobody can tell that it isn't.
    if (GetNaming(*names, payClass, naming).Failed()) return true;
    // That a name refers to the class isn't enough: each one found is loaded, and only a match
    // with the employee's own class counts. The first match ends the search.
    return std::ranges::any_of(naming, [&](int recNum) {
        const auto name = EdListInstantiateClass(names, recNum, featurePlain);
        return CPayrollEmployee::DownCast(dynamic_cast<const EmployeeHolder&>(*name)).GetClass() ==
               ElementRef(payClass);
    });
}
