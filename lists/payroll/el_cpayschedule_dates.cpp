// The arithmetic of paydays. A schedule that pays twice a month has two pay days and, for each, the
// day on which the period ends that it pays. Older records hold only one of those end days, or
// none; what is missing follows from the dates. A day that a month lacks stands for its last one.
#include "lists/payroll/el_cpayschedule.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/business_days.h"
#include "platform/toolbench/dates.h"
#include "platform/wagelink/payroll_service.h"

using namespace OvEnumerations;

namespace {

using Schedule = PayScheduleType;
using EndDays = CPaySchedule::EndDays;

constexpr int daysOfWeek = 7;
constexpr short lastDay = CPaySchedule::lastDay;

// That day in the month of the date, or so many months later.
DateType32 DayInMonth(DateType32 date, int day, int monthsLater = 0) {
    if (!date.IsSet()) return date;
    DateType32 fitted = LastDateOfMonth(DateToMonth(date) + monthsLater);
    if (day > 0 && day < fitted.day) fitted.day = static_cast<std::uint8_t>(day);
    return fitted;
}

// The day of the month on which the date of a schedule falls. The end of a short month doesn't tell
// it, so the schedule keeps it.
short GetMonthlyDay(DateType32 date, short kept) {
    if (kept > 0 && date == DayInMonth(date, kept)) return kept;
    return date == DayInMonth(date, lastDay) ? lastDay : date.day;
}

// A schedule with periods of whole months keeps it as both of its end days.
short GetMonthlyEndDay(DateType32 end, const CPaySchedule& schedule) {
    const short kept = schedule.GetFirstPayPeriodEndDay();
    return GetMonthlyDay(end, kept == schedule.GetSecondPayPeriodEndDay() ? kept : 0);
}

DateType32 NextWithDay(DateType32 date, int day) {
    return DayInMonth(date, day, DayInMonth(date, day) > date ? 0 : 1);
}

DateType32 PreviousWithDay(DateType32 date, int day) {
    return DayInMonth(date, day, DayInMonth(date, day) < date ? 0 : -1);
}

DateType32 PreviousBusinessDay(DateType32 date) {
    do {
        date = DateAdd(date, -1);
    } while (!DateIsBusinessDay(date) && Date2JDate(date) > 1);
    return date;
}

// Equal ones are left from periods of whole months.
EndDays GetStoredEndDays(const Schedule& schedule) {
    const EndDays stored = {static_cast<short>(schedule.periodEndDays & 0xFF),
                            static_cast<short>(schedule.periodEndDays >> 8)};
    return stored.first == stored.second ? EndDays() : stored;
}

bool HasBothEndDays(const Schedule& schedule) {
    const EndDays stored = GetStoredEndDays(schedule);
    return stored.first > 0 && stored.second > 0;
}

// Where both pay days fall on the last of February, the end of the period tells which one it is.
bool IsNextPayFirstPayDay(const Schedule& schedule) {
    const DateType32 pay = schedule.nextPayDate, end = schedule.periodEndDate;
    if (schedule.day1 <= 0 || pay != DayInMonth(pay, schedule.day1)) return false;
    if (pay != DayInMonth(pay, schedule.day2)) return true;
    const EndDays days = GetStoredEndDays(schedule);
    return HasBothEndDays(schedule) && end == DayInMonth(end, days.first) &&
           end != DayInMonth(end, days.second);
}

int GetDelay(const Schedule& schedule) {
    const DateType32 end = schedule.periodEndDate;
    const int delay = schedule.nextPayDate.day - end.day;
    return delay >= 0 ? delay : delay + DaysInMonth(end.month, end.year);
}

short GetOtherEndDay(const Schedule& schedule) {
    const int otherPayDay = IsNextPayFirstPayDay(schedule) ? schedule.day2 : schedule.day1;
    const int day = otherPayDay - GetDelay(schedule);
    const DateType32 endOfLastMonth = DayInMonth(schedule.nextPayDate, lastDay, -1);
    return static_cast<short>(day >= 0 ? day : day + endOfLastMonth.day);
}

EndDays DeriveEndDays(const Schedule& schedule) {
    const bool isFirst = IsNextPayFirstPayDay(schedule);
    const DateType32 endDate = schedule.periodEndDate;
    short own = 0, other = schedule.periodEndDays;
    if (other > lastDay) {
        const EndDays stored = GetStoredEndDays(schedule);
        own = isFirst ? stored.first : stored.second;
        other = isFirst ? stored.second : stored.first;
    }
    if (own == 0) own = endDate.day;
    if (other <= 0) other = GetOtherEndDay(schedule);
    if (other <= 0) other += lastDay;
    if (schedule.isActive && endDate == DayInMonth(endDate, lastDay)) own = lastDay;
    return isFirst ? EndDays{own, other} : EndDays{other, own};
}

EndDays GetEndDays(const Schedule& schedule) {
    return HasBothEndDays(schedule) ? GetStoredEndDays(schedule) : DeriveEndDays(schedule);
}

bool PaysTwiceAMonth(const Schedule& schedule) {
    return schedule.payFrequency == PAY_TWICE_A_MONTH && schedule.nextPayDate.IsSet() &&
           schedule.periodEndDate.IsSet();
}

}  // namespace

PayScheduleType CPaySchedule::GetRecord() const { return ReadFromDisk() ? *Loaded() : Record(); }

int CPaySchedule::GetDelayPayPeriodEndToRunPayroll() const { return GetDelay(GetRecord()); }

short CPaySchedule::InitializeOtherPayPeriodEndDay() const { return GetOtherEndDay(GetRecord()); }

ResultCode CPaySchedule::SetEndDays(EndDays days) {
    const ResultCode result = SetFirstPayPeriodEndDay(days.first);
    return Result::Failed(result) ? result : SetSecondPayPeriodEndDay(days.second);
}

void CPaySchedule::InitAfterRead() {
    const bool derives = !IsReadOnlyDiskMode() && Loaded() && PaysTwiceAMonth(*Loaded());
    m_endDays = derives ? DeriveEndDays(*Loaded()) : EndDays();
}

// Without the locks the record stays as it is, and its end days go on being derived.
void CPaySchedule::CompleteEndDays() {
    if (IsNotNew() && !IsDirty() && PaysTwiceAMonth(GetRecord()) && !HasBothEndDays(GetRecord()) &&
        EdListLockElementAndList(*this, nullptr)) {
        if (Result::Failed(SetEndDays(GetEndDays(GetRecord()))) || Result::Failed(Save()))
            DropChanges();
        EdListReleaseElementAndList(*this);
        FeatureSpecialSetup();
    }
}

// A monthly schedule has its pay day as the first one, and others as the second one, once they have
// gone on by whole months. Then the end days are equal: others are left from paying twice a month.
short CPaySchedule::GetKeptPayDay() const {
    const short endDay = GetFirstPayPeriodEndDay();
    const bool hasGoneOn = endDay > 0 && endDay == GetSecondPayPeriodEndDay();
    const short kept = hasGoneOn && GetDay2() > 0 ? GetDay2() : GetDay1();
    const DateType32 pay = GetNextLogicalPayDate();
    return kept > 0 && pay == DayInMonth(pay, kept) ? kept : short{0};
}

void CPaySchedule::IncrementPayDates() {
    ReadFromDisk();  // another user may have moved them on
    DateType32 pay = GetNextLogicalPayDate(), end = GetPayPeriodEndDate();
    const auto addDays = [&](int days) {
        pay = DateAdd(pay, days);
        end = DateAdd(end, days);
    };
    switch (pay.IsSet() && end.IsSet() ? GetPayFrequency() : PAY_PERIOD_NONE) {
        case PAY_YEARLY:
        case PAY_QUARTERLY:
        case PAY_MONTHLY: {
            const bool hasPayDay = GetPayFrequency() == PAY_MONTHLY && GetDay1() > 0;
            const short payDay = hasPayDay ? GetDay1() : GetMonthlyDay(pay, GetKeptPayDay());
            const short endDay = GetMonthlyEndDay(end, *this);
            const int months = PAY_MONTHLY / GetPayFrequency();
            pay = DayInMonth(pay, payDay, months);
            end = DayInMonth(end, endDay, months);
            SetDay1(hasPayDay ? payDay : 0);
            SetDay2(hasPayDay ? 0 : payDay);
            SetEndDays({endDay, endDay});
            break;
        }
        case PAY_TWICE_A_MONTH: {
            const Schedule schedule = GetRecord();
            const EndDays days = GetEndDays(schedule);
            if (!HasBothEndDays(schedule)) SetEndDays(days);
            const bool wasFirst = IsNextPayFirstPayDay(schedule);
            pay = wasFirst ? DayInMonth(pay, GetDay2()) : DayInMonth(pay, GetDay1(), 1);
            end = NextWithDay(end, wasFirst ? days.second : days.first);
            break;
        }
        case PAY_EVERY_OTHER_WEEK:
            addDays(2 * daysOfWeek);
            break;
        case PAY_WEEKLY:
            addDays(daysOfWeek);
            break;
        case PAY_DAILY:
            addDays(1);
            break;
        default:
            break;
    }
    SetNextLogicalPayDate(pay);
    SetPayPeriodEndDate(end);
}

void CPaySchedule::GetPayPeriodBeginDate(DateType32& date) {
    switch (date.IsSet() ? GetPayFrequency() : PAY_PERIOD_NONE) {
        case PAY_YEARLY:
        case PAY_QUARTERLY:
        case PAY_MONTHLY: {
            const int months = PAY_MONTHLY / GetPayFrequency();
            date = DateAdd(DayInMonth(date, GetMonthlyEndDay(date, *this), -months), 1);
            return;
        }
        case PAY_TWICE_A_MONTH: {
            const bool isLocked =
                IsNotNew() && EdListElementAcquireLock(this, lockUse, nullptr, 0, nullptr);
            const Schedule schedule = GetRecord();
            if (isLocked) EdListElementReleaseLock(this, lockUse);
            auto [own, before] = GetEndDays(schedule);
            if (!IsNextPayFirstPayDay(schedule)) std::swap(own, before);
            // The date may end a period of the other pay day.
            const short previousEnd = date == DayInMonth(date, before) ? own : before;
            date = DateAdd(PreviousWithDay(date, previousEnd), 1);
            return;
        }
        case PAY_EVERY_OTHER_WEEK:
            date = DateAdd(date, 1 - 2 * daysOfWeek);
            return;
        case PAY_WEEKLY:
            date = DateAdd(date, 1 - daysOfWeek);
            return;
        default:
            return;
    }
}

void CPaySchedule::GetNextActualPayDate(DateType32& date, bool funding) const {
    using namespace PayrollService;
    date = GetNextLogicalPayDate();
    if (!date.IsSet()) return;
    const bool deposits = PSTestServiceStatus(directDeposit, isActive);
    if (deposits && !DateIsBusinessDay(date)) date = PreviousBusinessDay(date);
    if (!funding || !(deposits || PSTestServiceStatus(assisted, isActive))) return;
    for (int days = GetFundingModelFromDB(); days > 0; --days) date = PreviousBusinessDay(date);
}
