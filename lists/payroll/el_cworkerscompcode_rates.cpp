// The rates of a workers' compensation code. A list window shows those of today from the row, where
// they are worked out once a day and after each change.
#include <cstdio>

#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/toolbench/currency_format.h"

// Keeps the dated rates of a code and derives from them the current and the next rate. Record
// methods work on copies: a history is built from the stored entries, changed, and put back
// through SetHistory, which derives the two rates again. The element's getters first bring either
// the loaded record or, when none is loaded, the list row up to today, and then read the field.
// Both carry the day of their last derivation in ratesDate, so repeated calls on one day cost
// little. Changes to the history run inside Edit.
RateHistory WorkersCompCodeType::GetHistory() const {
    RateHistory history(RateHistory::workersCompFile, true, 0);
    history.SetEntries(rates);
    return history;
}

void WorkersCompCodeType::SetHistory(const RateHistory& history) {
    rates = history.GetEntries();
    UpdateRates();
}

WorkersCompCodeType& WorkersCompCodeType::UpdateRates() {
    const RateHistory history = GetHistory();
    history.GetCurrentRate(currentRate, currentRateDate);
    history.GetNextRate(nextRate, nextRateDate);
    ratesDate = GetSystemDate();
    return *this;
}

// With today at 10 March and a rate waiting for 1 April, a new one for 1 May removes the April
// entry first. One dated 1 March leaves April standing, since it isn't ahead of today.
ResultCode WorkersCompCodeType::SetRate(DateType32 date, const BalType& rate) {
    const DateType32 today = GetSystemDate();
    if (IsNoRate(rate) || date > today) {
        std::erase_if(rates,
                      [&](const EffectiveRate& entry) { return entry.effectiveDate > today; });
    }
    // Taken only after the erase, because the history holds its own copy of the entries and
    // SetHistory would bring the removed ones back.
    RateHistory history = GetHistory();
    const ResultCode result = IsNoRate(rate) ? Result::ok : history.Set(date, rate);
    SetHistory(history);
    return result;
}

RateHistory CWorkersCompCode::GetHistory() const {
    return ReadFromDisk() ? Loaded()->GetHistory() : Record().GetHistory();
}

void CWorkersCompCode::UpdateRates() const {
    const DateType32 today = GetSystemDate();
    ReadFromDiskIfNecessary();
    // An element known only by its row gets its rates there, so that drawing a list needn't load
    // each record again. The row holds while both the day and the change number agree; the disk is
    // read only when one of them doesn't.
    if (!Loaded() && IsNotNew()) {
        Row& row = const_cast<Row&>(*GetRow());
        if ((row.ratesDate == today && row.ratesChange == row.header.change) || !ReadFromDisk()) {
            return;
        }
        const Record& record = Loaded()->UpdateRates();
        row.currentRate = record.currentRate;
        row.currentRateDate = record.currentRateDate;
        row.nextRate = record.nextRate;
        row.nextRateDate = record.nextRateDate;
        // A window shows what was true on another day.
        if (std::exchange(row.ratesDate, today).IsSet()) InvalClient();
        row.ratesChange = row.header.change;
    }
    // Covers a record that stayed loaded past midnight.
    if (Loaded() && Loaded()->ratesDate != today) Loaded()->UpdateRates();
}

BalType CWorkersCompCode::GetCurrentRate() const {
    UpdateRates();
    return Read(PLACE_OF(currentRate));
}

DateType32 CWorkersCompCode::GetEffectiveDateOfCurrentRate() const {
    UpdateRates();
    return Read(PLACE_OF(currentRateDate));
}

BalType CWorkersCompCode::GetNextRate() const {
    UpdateRates();
    return Read(PLACE_OF(nextRate));
}

DateType32 CWorkersCompCode::GetEffectiveDateOfNextRate() const {
    UpdateRates();
    return Read(PLACE_OF(nextRateDate));
}

ResultCode CWorkersCompCode::SetCurrentRate(const BalType& rate, CBFunctor0) {
    // Today's rates come first: with an older ratesDate the next getter would derive them again
    // and overwrite the value written here.
    if (ReadFromDisk()) UpdateRates();
    return Write(PLACE_OF(currentRate), rate);
}

ResultCode CWorkersCompCode::SetEffectiveDateOfCurrentRate(const DateType32& date, CBFunctor0) {
    if (ReadFromDisk()) UpdateRates();
    return Write(PLACE_OF(currentRateDate), date);
}

ResultCode CWorkersCompCode::AddNewRate(const BalType& rate, const DateType32& date) {
    return Edit([&](Record& record) {
        RateHistory history = record.GetHistory();
        history.Add({date, rate});
        record.SetHistory(history);
    });
}

ResultCode CWorkersCompCode::SetRateAndEffectiveDate(DateType32 date, const BalType& rate) {
    return Edit([&](Record& record) { record.SetRate(date, rate); });
}

ResultCode CWorkersCompCode::SetRateHistory(const RateHistory& history) {
    return Edit([&](Record& record) { record.SetHistory(history); });
}

short CWorkersCompCode::CopyRateHistory(RateHistory* target) const {
    if (!target) return 0;
    target->SetEntries(GetHistory().GetEntries());
    return static_cast<short>(target->GetEntries().size());
}

ResultCode CWorkersCompCode::GetFirstRateHistory(BalType& rate, DateType32& start,
                                                 DateType32& end) {
    const RateHistory history = GetHistory();
    m_iterator.emplace(&history).GetFirstRate(start, end, rate);
    return Result::ok;
}

ResultCode CWorkersCompCode::GetNextRateHistory(BalType& rate, DateType32& start, DateType32& end) {
    if (!m_iterator) return Result::fail;
    m_iterator->GetNextRate(start, end, rate);
    return Result::ok;
}

void CWorkersCompCode::DumpRateHistory() const {
    using namespace Util::Ops;
    char line[128];
    const std::string title = std::string(GetName()) + " - " + GetDescription();
    // Pads or cuts the title to 30 characters, so that the columns line up.
    std::snprintf(line, sizeof line, "%30.30s\t\tRate\t\tStart Date\tEnd Date", title.c_str());
    Log(trace, line);
    const RateHistory history = GetHistory();
    RateHistoryIterator lines(&history);
    DateType32 start, end;
    BalType rate;
    // An end date that isn't set ends the walk.
    for (lines.GetFirstRate(start, end, rate); end.IsSet(); lines.GetNextRate(start, end, rate)) {
        std::snprintf(line, sizeof line, "\t\t\t\t\t%13.13s\t\t%s\t%s", Money2Str(rate).c_str(),
                      DateToString(start).c_str(), DateToString(end).c_str());
        Log(trace, line);
    }
    Log(trace, "\n");
}
