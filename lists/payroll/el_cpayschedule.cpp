/*
 * Maps the pay schedule's record to its columns and list, and adds what is particular to
 * schedules: two end days packed in one number, a payroll feature lock beside the element's own
 * write locks, and the checks in Validate. The layout goes into payScheduleInfo, which
 * payScheduleList passes on with the orders and the procedure. Both end day setters rewrite the
 * same packed field.
 */
#include "lists/payroll/el_cpayschedule.h"

#include "platform/rollbook/columns.h"

template class RefCountedRecord<PayScheduleType>;
template class ListElement<CPaySchedule, PayScheduleType, PayScheduleRow, GetPayScheduleListPtr>;
template class SmallListElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                GetPayScheduleListPtr>;
template struct ElementClass<CPaySchedule>;

namespace {

using Record = PayScheduleType;
using Row = PayScheduleRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted(), Engine::Created(), Engine::Modified(),
    COLUMN(payFrequency, "periods_a_year"),
    COLUMN(nextPayDate, "next_pay_date"),
    COLUMN(periodEndDate, "period_end_date"),
    COLUMN(day1, "day_1"),
    COLUMN(day2, "day_2"),
    COLUMN(isActive, "is_active"),
    COLUMN(periodEndDays, "period_end_days"),
    NeverStored(MEMBER(reserved)));
// clang-format on

short BothDays(short first, short second) { return static_cast<short>(second * 256 + first); }

}  // namespace

constinit const DataListInfo payScheduleInfo(layout);

CPaySchedule* CPaySchedule::s_stored = nullptr;

BinderOf<OvEnumerations::OVPPayPeriod>* CPaySchedule::PayFrequencyBinder() const {
    return MakeBinder(this, &CPaySchedule::BinderSetPayFrequency,
                      &CPaySchedule::BinderGetPayFrequency);
}

// The first day is the low byte and the second the high byte: 15 and 31 are kept as 31 * 256 + 15
// = 7951, where 7951 & 0xFF gives 15 and 7951 >> 8 gives 31.
short CPaySchedule::GetFirstPayPeriodEndDay() const { return GetOtherPayPeriodEndDay() & 0xFF; }
short CPaySchedule::GetSecondPayPeriodEndDay() const { return GetOtherPayPeriodEndDay() >> 8; }

// Packs the second day in again unchanged: setting 10 over 7951 gives 7946. The day has to fit in
// one byte, or it would carry into the second.
ResultCode CPaySchedule::SetFirstPayPeriodEndDay(short day, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetOtherPayPeriodEndDay(BothDays(day, GetSecondPayPeriodEndDay()), sender);
}

ResultCode CPaySchedule::SetSecondPayPeriodEndDay(short day, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetOtherPayPeriodEndDay(BothDays(GetFirstPayPeriodEndDay(), day), sender);
}

bool CPaySchedule::AcquireAdditionalWriteLocks(LockReturnInfoType* info) {
    return m_payrollFeature.LockFeature(info, true);
}

// The other element must be a schedule that already holds the payroll feature lock; if it doesn't,
// this one takes no lock either.
bool CPaySchedule::ApplyAdditionalWriteLocks(CAbstractEdListElement& other) {
    if (!Util::Ops::Verify(static_cast<CPaySchedule&>(other).m_payrollFeature.IsLocked(),
                           "pPaySchedule->m_payrollFeature.IsLocked()")) {
        return false;
    }
    m_payrollFeature.LockFeature(nullptr, true);
    return true;
}

ResultCode CPaySchedule::Validate(FormWinTag* form, void*) {
    ResultCode result = SmallList::AskToSave(*this, nullptr);
    if (!Result::Failed(result)) result = SetDataBeforeValidate();
    if (!Result::Failed(result)) result = SmallList::CheckNameAndRoom(*this);
    if (Result::Failed(result)) return result;
    // IncrementPayDates moves neither date while one of them is unset, so a schedule needs both.
    if (GetNextLogicalPayDate() == NullDate || GetPayPeriodEndDate() == NullDate) {
        return PayScheduleResult::dateMissing;
    }
    return SmallList::CheckNamesake(*this, form);
}

constinit const ListDescription payScheduleList{
    .type = OvEnumerations::EL_PAY_SCHEDULE,
    .name = "PaySchedules",
    .table = "pay_schedules",
    .id = 66,
    .rowSize = sizeof(PayScheduleRow),
    .nameLength = 31,
    .records = 10,
    .layout = &payScheduleInfo,
    .orders = {.view = PayScheduleCompare,
               .name = PayScheduleNameCompare,
               .qualified = PayScheduleCompare},
    .procedure = PayScheduleProc,
};
