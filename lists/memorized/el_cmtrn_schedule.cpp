/*
 * Steps a memorized transaction from one due date to the next and guards the schedule fields of
 * its element. GetSchedule copies the fields into a value, MoveOn advances that value, and
 * SetSchedule writes it back. The date setters also reset the remembered day of the month, so
 * SetSchedule has to store the days after the dates. CheckSchedule uses the same stepping to judge
 * the two dates of a month.
 */
#include "lists/memorized/el_cmtrn_schedule.h"

#include <algorithm>
#include <utility>

#include "frame/refused_setters.h"
#include "lists/memorized/el_cmtrn.h"
#include "platform/toolbench/date_steps.h"

namespace {

// The date some months later: on that day, or on the last one of a month that is too short.
DateType32 Step(DateType32 date, void (*step)(DateType32&), char day) {
    step(date);
    DateType32 onDay = date;
    // From 28 February with day 31, the step leads into March and the minimum gives the 31st
    // again; in April it would give 30. Where this makes no legal date, the stepped one stands.
    onDay.day = static_cast<std::uint8_t>(std::min<int>(day, DaysInMonth(date.month, date.year)));
    return LegalDate(onDay) ? onDay : date;
}

// Of the frequencies that have one date.
DateType32 GetDateAfter(DateType32 date, MTransFreqType frequency, char day) {
    switch (frequency) {
        case MTRANS_DAILY:
            IncDate(date);
            return date;
        case MTRANS_WEEKLY:
            return DateAdd(date, 7);
        case MTRANS_EVERY_TWO_WEEKS:
            return DateAdd(date, 14);
        case MTRANS_EVERY_FOUR_WEEKS:
            return DateAdd(date, 28);
        case MTRANS_MONTHLY:
            return Step(date, SameDayNextMonth, day);
        case MTRANS_EVERY_TWO_MONTHS:
            // Only the second step restores the day: 31 August passes through September and comes
            // out at 31 October.
            SameDayNextMonth(date);
            return Step(date, SameDayNextMonth, day);
        case MTRANS_QUARTERLY:
            return Step(date, SameDayNextQuarter, day);
        case MTRANS_TWICE_A_YEAR:
            return Step(date, SameDayNextHalfYear, day);
        case MTRANS_YEARLY:
            return Step(date, SameDayNextYear, day);
        default:
            return NullDate;
    }
}

}  // namespace

bool MTransSchedule::IsDue(DateType32 horizon) const {
    return frequency != MTRANS_NEVER && numLeft >= 1 && next.IsSet() && next <= horizon;
}

void MTransSchedule::MoveOn() {
    // With 1 and 15 March, next becomes 15 March and subsequent 1 April. The days must swap as
    // well, since each belongs to its date.
    if (frequency == MTRANS_TWICE_A_MONTH) {
        // Two monthly schedules that take turns.
        next = std::exchange(subsequent, GetDateAfter(next, MTRANS_MONTHLY, day));
        std::swap(day, subsequentDay);
    } else {
        next = GetDateAfter(next, frequency, day);
        // It may be counted in months later on.
        if (frequency >= MTRANS_DAILY && frequency <= MTRANS_EVERY_FOUR_WEEKS) {
            // Weekly from 28 January leads to 4 February, so the day becomes 4. Frequencies
            // counted in months leave it alone, or a 31 would be lost after April.
            day = static_cast<char>(next.day);
        }
    }
}

void MTransSchedule::UseOne() {
    MoveOn();
    // Lowering the mark for no limit would turn it into an ordinary count of 32765.
    if (numLeft != mTransNoLimit) --numLeft;
}

MTransSchedule CMTrans::GetSchedule() const {
    return {GetFreq(),    GetNextDate(),      GetSubseqDate(),
            GetOrigDay(), GetSubseqOrigDay(), GetNumLeft()};
}

// A new date says to which day the schedule returns after a short month.
ResultCode CMTrans::SetNextDate(DateType32 date, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Compared before the write, which changes what GetNextDate returns. Saving an unchanged 30
    // April keeps a remembered 31.
    const bool isNew = date != GetNextDate();
    const ResultCode result = WriteNextDate(date, sender);
    return isNew && !Result::Failed(result) ? SetOrigDay(static_cast<char>(date.day)) : result;
}

ResultCode CMTrans::SetSubseqDate(DateType32 date, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const bool isNew = date != GetSubseqDate();
    const ResultCode result = WriteSubseqDate(date, sender);
    return isNew && !Result::Failed(result) ? SetSubseqOrigDay(static_cast<char>(date.day))
                                            : result;
}

void CMTrans::SetSchedule(const MTransSchedule& schedule) {
    // The braces are evaluated from left to right, so the days given here replace those that the
    // date setters have just derived. The frequency is not written.
    FailSaveOnRefusal(
        {SetNextDate(schedule.next), SetSubseqDate(schedule.subsequent), SetOrigDay(schedule.day),
         SetSubseqOrigDay(schedule.subsequentDay),
         GetNumLeft() != schedule.numLeft ? SetNumLeft(schedule.numLeft) : Result::ok});
}

void CMTrans::CalcNextDate(MTransFreqType frequency) {
    MTransSchedule schedule = GetSchedule();
    schedule.frequency = frequency;
    schedule.MoveOn();
    SetSchedule(schedule);
}

ResultCode CMTrans::SetDefaultEnterType() {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetEnterType(GetIsSub() ? MTRANS_WITH_GROUP : MTRANS_REMIND);
}

ResultCode CMTrans::CheckSchedule() const {
    const bool followsGroup = !GetIsGroup() && GetEnterType() == MTRANS_WITH_GROUP;
    if (followsGroup || GetFreq() == MTRANS_NEVER) return Result::ok;
    if (!GetNextDate().IsSet()) return MTransResult::noNextDate;
    // One that was entered as often as it should be can still be edited.
    const auto* before = static_cast<const CMTrans*>(GetStoredData());
    // A new element has no stored data and so doesn't count as used up: automatic entry with 0
    // left is refused.
    const bool wasUsedUp = before && before->GetNumLeft() == 0;
    if (GetEnterType() == MTRANS_AUTOMATIC && GetNumLeft() == 0 && !wasUsedUp)
        return MTransResult::noneLeft;
    if (GetFreq() != MTRANS_TWICE_A_MONTH) return Result::ok;
    if (!GetSubseqDate().IsSet()) return MTransResult::noSubseqDate;
    if (GetSubseqDate() < GetNextDate()) return MTransResult::subseqDateTooEarly;
    // The second date may lie at most a month after the first. With 1 March and 5 April, moving on
    // gives 5 April and then 1 April, which is too late.
    MTransSchedule afterwards = GetSchedule();
    afterwards.MoveOn();
    return afterwards.subsequent < afterwards.next ? MTransResult::subseqDateTooLate : Result::ok;
}
