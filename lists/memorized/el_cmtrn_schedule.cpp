// When a memorized transaction is due.
#include <utility>

#include "lists/memorized/el_cmtrn.h"
#include "platform/toolbench/date_steps.h"

namespace {

// The date some months later: on that day, where the month has it.
DateType32 Step(DateType32 date, void (*step)(DateType32&), char day) {
    step(date);
    DateType32 onDay = date;
    onDay.day = static_cast<std::uint8_t>(day);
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

void CMTrans::CalcNextDate(MTransFreqType frequency) {
    DateType32 next = GetNextDate(), subsequent = GetSubseqDate();
    char day = GetOrigDay(), subsequentDay = GetSubseqOrigDay();
    if (frequency == MTRANS_TWICE_A_MONTH) {
        // Two monthly schedules that take turns.
        next = std::exchange(subsequent, GetDateAfter(next, MTRANS_MONTHLY, day));
        std::swap(day, subsequentDay);
    } else {
        next = GetDateAfter(next, frequency, day);
    }
    SetNextDate(next);
    SetSubseqDate(subsequent);
    SetOrigDay(day);
    SetSubseqOrigDay(subsequentDay);
}

ResultCode CMTrans::SetDefaultEnterType() {
    return SetEnterType(GetIsSub() ? MTRANS_WITH_GROUP : MTRANS_REMIND);
}

ResultCode CMTrans::CheckSchedule() const {
    const bool followsGroup = !GetIsGroup() && GetEnterType() == MTRANS_WITH_GROUP;
    if (followsGroup || GetFreq() == MTRANS_NEVER) return Result::ok;
    if (!GetNextDate().IsSet()) return MTransResult::noNextDate;
    if (GetFreq() != MTRANS_TWICE_A_MONTH) return Result::ok;
    if (!GetSubseqDate().IsSet()) return MTransResult::noSubseqDate;
    return GetSubseqDate() < GetNextDate() ? MTransResult::subseqDateTooEarly : Result::ok;
}
