/*
 * Keeps dated rates in order of their dates and answers which one holds on a day. Nearly every
 * look-up goes through FirstAfter, a binary search, and takes the entry just before its result, so
 * SetEntries and Add must keep the order. Where dates are equal, the later entry in the list is in
 * force. The iterator walks over its own copy, so changes to the history don't disturb it.
 */
#include "lists/payroll/ratehistory.h"

#include <algorithm>
#include <memory>

#include "platform/basekit/ops.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/date_bounds.h"

namespace {

// A rate ends the day before the next one starts: with entries for 1 January and 1 July, the first
// ends on 30 June. The last one has no end and gets HighDate.
DateType32 LastDayOf(const std::vector<EffectiveRate>& entries, std::size_t index) {
    return index + 1 < entries.size() ? DateAdd(entries[index + 1].effectiveDate, -1) : HighDate;
}

}  // namespace

void RateHistory::SetEntries(std::vector<EffectiveRate> entries) {
    m_entries = std::move(entries);
    // The sort must be stable: entries of the same date keep their order, and the last of them is
    // the one in force.
    std::ranges::stable_sort(m_entries, {}, &EffectiveRate::effectiveDate);
}

EffectiveRate* RateHistory::AllocArray(int count) {
    return count > 0 ? new EffectiveRate[count] : nullptr;
}

EffectiveRate* RateHistory::AutoAllocArray(int count, void* old) {
    // The old array is freed even when the count is 0 and null comes back. It must be an array of
    // EffectiveRate made with new[], or null, since the cast can't check that.
    delete[] static_cast<EffectiveRate*>(old);
    return AllocArray(count);
}

short RateHistory::DupRateHistory(EffectiveRate*& copy) const {
    const auto count = static_cast<short>(m_entries.size());
    copy = AllocArray(count);
    std::copy_n(m_entries.begin(), count, copy);
    return count;
}

void RateHistory::CopyRateHistory(short count, EffectiveRate* entries) {
    // Owning the array from the start frees it on every way out, also when the count is 0 or less
    // and the history ends up empty.
    const std::unique_ptr<EffectiveRate[]> owned(entries);
    SetEntries({entries, entries + (entries && count > 0 ? count : 0)});
}

RateHistory::Entry RateHistory::FirstAfter(DateType32 date) const {
    // This is the entry behind all those of the date itself, so the one before it is the last
    // entry dated on or before that day. The first position means that no rate has begun yet.
    return std::ranges::upper_bound(m_entries, date, {}, &EffectiveRate::effectiveDate);
}

ResultCode RateHistory::Answer(const EffectiveRate* found, BalType& rate,
                               DateType32& effective) const {
    // The blank rate carries the quantity flag for histories that aren't money, so that it still
    // shows which kind of value is missing.
    BalType noRate = noMoneyRate;
    if (!m_isMoney) noRate.flags |= BalType::quantity;
    rate = found ? found->rate : noRate;
    effective = found ? found->effectiveDate : NullDate;
    return found ? Result::ok : none;
}

ResultCode RateHistory::Get(DateType32 date, BalType& rate, DateType32& effective) const {
    const Entry later = FirstAfter(date);
    return later == m_entries.begin() ? Result::fail : Answer(&later[-1], rate, effective);
}

BalType RateHistory::GetRate(DateType32 date) const {
    BalType rate;
    DateType32 effective;
    // A failed Get has left both outputs unset, so the blank rate is filled in before it is
    // returned.
    if (Result::Failed(Get(date, rate, effective))) Answer(nullptr, rate, effective);
    return rate;
}

ResultCode RateHistory::GetCurrentRate(BalType& rate, DateType32& effective) const {
    const Entry later = FirstAfter(GetSystemDate());
    return Answer(later == m_entries.begin() ? nullptr : &later[-1], rate, effective);
}

ResultCode RateHistory::GetNextRate(BalType& rate, DateType32& effective) const {
    const Entry later = FirstAfter(GetSystemDate());
    return Answer(later == m_entries.end() ? nullptr : &*later, rate, effective);
}

bool RateHistory::Contains(DateType32 date) const {
    return std::ranges::binary_search(m_entries, date, {}, &EffectiveRate::effectiveDate);
}

short RateHistory::GetRateHistory(DateType32 from, DateType32 to, DateType32** starts,
                                  DateType32** ends, BalType** rates) const {
    const Entry first =
        std::ranges::lower_bound(m_entries, from, {}, &EffectiveRate::effectiveDate);
    // If the dates are given in reverse, the end could lie before the first entry; the maximum
    // turns that into a count of 0. A rate that began before the range is left out even if it is
    // still in force there.
    const auto count = static_cast<short>(std::max(first, FirstAfter(to)) - first);
    const auto list = [&]<class Value>(Value** values, auto valueOf) {
        if (!values) return;
        *values = count ? new Value[count] : nullptr;
        // The index counts from the start of the whole history, so the last day of the final rate
        // listed can come from an entry beyond the range.
        for (short i = 0; i < count; ++i) (*values)[i] = valueOf(first - m_entries.begin() + i);
    };
    list(starts, [&](std::size_t index) { return m_entries[index].effectiveDate; });
    list(ends, [&](std::size_t index) { return LastDayOf(m_entries, index); });
    list(rates, [&](std::size_t index) { return m_entries[index].rate; });
    return count;
}

short RateHistory::GetRateHistory(DateType32** starts, DateType32** ends, BalType** rates) const {
    return GetRateHistory(LowDate, HighDate, starts, ends, rates);
}

ResultCode RateHistory::Add(const EffectiveRate& entry) {
    // Going behind entries of the same date keeps the order and makes the new one the rate in
    // force.
    m_entries.insert(FirstAfter(entry.effectiveDate), entry);
    return Result::ok;
}

// Of several entries with the date, the last one is in force.
ResultCode RateHistory::Set(DateType32 date, const BalType& rate) {
    if (!Contains(date)) return Add({date, rate});
    // Contains has made sure that the entry before this position has the date; it is the last such
    // entry and so the one in force.
    m_entries[FirstAfter(date) - m_entries.begin() - 1].rate = rate;
    return Result::ok;
}

ResultCode RateHistory::Remove(DateType32 date) {
    const auto found = std::ranges::find(m_entries, date, &EffectiveRate::effectiveDate);
    if (found == m_entries.end()) return Result::fail;
    m_entries.erase(found);
    return Result::ok;
}

void RateHistory::DumpData() const {
    using namespace Util::Ops;
    Log(trace, "\nDumping Rate History Data for " + std::to_string(m_owner));
    for (const EffectiveRate& entry : m_entries) {
        Log(trace,
            "\tRate " + Money2Str(entry.rate) + " starts on " + DateToString(entry.effectiveDate));
    }
}

RateHistoryIterator::RateHistoryIterator(const RateHistory* history) {
    if (history) m_entries = history->GetEntries();
}

void RateHistoryIterator::GetFirstRate(DateType32& start, DateType32& end, BalType& rate) {
    m_next = 0;
    m_isBegun = true;
    GetNextRate(start, end, rate);
}

void RateHistoryIterator::GetNextRate(DateType32& start, DateType32& end, BalType& rate) {
    start = end = NullDate;
    // Before GetFirstRate and behind the last entry, the dates stay null and the rate is left as
    // the caller had it.
    if (!m_isBegun || m_next == m_entries.size()) return;
    start = m_entries[m_next].effectiveDate;
    end = LastDayOf(m_entries, m_next);
    rate = m_entries[m_next++].rate;
}
