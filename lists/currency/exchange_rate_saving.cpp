/*
 * Writes exchange rates, either one for a given date or all those of a currency in turn. To save
 * one, the caller first locks the currency; the record for the date is then found or begun,
 * locked, given its values, validated and written. The currency is written again only after its
 * rate, so a failure there leaves the rate saved. Deleting the rates and renaming them after a new
 * code share one loop that locks each rate and stops at the first failure. A rate that fails
 * validation or writing is logged and loses its pending changes.
 */
#include "lists/currency/exchange_rate_saving.h"

#include <cmath>
#include <cstdio>

#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/dates.h"

namespace {

// WriteToDisk says only that it failed, so this code stands for it. DropRate also chooses its text
// by it.
constexpr auto notWritten = static_cast<ResultCode>(0x80040505);

// Logs why a rate can't be saved and forgets what was changed in it.
ResultCode DropRate(CExchangeRateHistory& rate, DateType32 asOfDate, ResultCode result) {
    const std::string date = DateToString(asOfDate);
    char text[160];
    if (result == notWritten) {
        std::snprintf(text, sizeof text, "Could not save exchange rate history record for %s.",
                      date.c_str());
    } else {
        // The cast to 32 bits comes first because a negative result would otherwise be widened
        // with its sign: 0x80040505 would print as 0xFFFFFFFF80040505 where a long has 64 bits.
        std::snprintf(text, sizeof text,
                      "Failed validation of exchange rate history record for %s.  HRESULT = 0x%lX",
                      date.c_str(), static_cast<unsigned long>(static_cast<std::uint32_t>(result)));
    }
    Util::Ops::Log(Util::Ops::error, text);
    rate.ClearNeedsToBeWritten();
    return result;
}

// On success the caller gets what Validate returned, not a fixed ok.
ResultCode WriteUsualRate(CExchangeRateHistory& rate) {
    const ResultCode result = rate.Validate(nullptr, nullptr);
    if (Result::Failed(result)) return DropRate(rate, rate.GetAsOfDate(), result);
    return rate.WriteToDisk() ? result : DropRate(rate, rate.GetAsOfDate(), notWritten);
}

// Whether `change` succeeds for each rate of the currency, under the rate's write lock.
template <class Change>
bool ChangeRatesOf(const CCurrency& currency, Change change) {
    // A currency that was never stored has no rates, which counts as success.
    if (currency.IsNew()) return true;
    const std::unique_ptr<ElfListType> rates(
        GetExchangeRatesPerCurrencyElflist(currency.GetRecNum(), true));
    if (!Util::Ops::Verify(rates != nullptr, "pElfList != NULL")) return false;
    CExchangeRateHistory rate;
    ElfListIter iter(rates.get(), &rate);
    for (iter.InitLast(); iter.HasPrev();) {
        if (!rate.Succeeded(iter.Prev())) return false;
        // The lock lasts for one turn of the loop. When a later rate fails, the loop doesn't undo
        // the changes made to earlier ones.
        const ElementWriteLock lock(rate);
        if (!lock) return rate.Succeeded(ExplainRefusedLock());
        if (!change(rate)) return false;
    }
    return true;
}

}  // namespace

ResultCode WriteExchangeRate(CExchangeRateHistory& record, int currency, DateType32 date,
                             float rate) {
    const CBFunctor0 nobody;
    ResultCode result = record.SetCurrencyId(currency, nobody);
    // Runs a step only while none has failed, so `result` keeps the first failure and later values
    // aren't set.
    const auto then = [&](auto set) {
        if (!Result::Failed(result)) result = set();
    };
    // A stored record was looked up by its date and keeps it. Only a new one needs to be given the
    // date.
    if (record.IsNew()) then([&] { return record.SetAsOfDate(date, nobody); });
    then([&] { return record.SetMarkedForDeletion(false); });
    then([&] { return record.SetIsHidden(false, nobody); });
    then([&] { return record.SetIsAutoRate(false, nobody); });
    then([&] { return record.SetExchangeRate(rate, nobody); });
    // The log gets the date that was passed in, since a new record may have failed before its own
    // was set.
    return Result::Failed(result) ? DropRate(record, date, result) : WriteUsualRate(record);
}

unsigned char LockCurrencyForExchangeRate(CCurrency* currency) {
    if (!Util::Ops::Verify(currency, "pCurrency != 0")) return false;
    LockReturnInfoType info;
    // A second attempt is made only if the first was refused because the currency had changed.
    // Other refusals are final.
    return currency->AcquireWriteLock(&info) ||
           (info.status == LockReturnInfoType::changed && currency->AcquireWriteLock(&info));
}

void ReleaseCurrencyLockForExchangeRate(CCurrency* currency) {
    if (Util::Ops::Verify(currency, "pCurrency != 0")) currency->ReleaseWriteLock();
}

ResultCode SaveNewExchangeRateForCurrency(CCurrency* currency, DateType32 date,
                                          float newExchangeRate) {
    using Util::Ops::Verify;
    // A rate of 0 is accepted. A rate that is not a number fails the comparison and is turned away
    // like a negative one.
    if (!Verify(currency, "pCurrency != 0") ||
        !Verify(newExchangeRate >= 0, "newExchangeRate >= 0") ||
        !Verify(LegalDate(date), "LegalDate(date, FALSE, TRUE)")) {
        return Result::invalidArgument;
    }
    if (!currency->IsWriteLocked()) return CurrencyResult::notLocked;

    const int found = SearchForLatestExchangeRate(currency->GetRecNum(), date, true, true);
    // A found number reopens that record, so its rate is replaced. With 0 a new record is begun.
    CExchangeRateHistory rate(found ? found : newRecNum, featurePlain);
    LockReturnInfoType info;
    if (!rate.AcquireLocks4BothRateElementAndList(&info)) {
        return DropRate(rate, date, ListResult::noWriteLock);
    }
    const ResultCode result = WriteExchangeRate(rate, currency->GetRecNum(), date, newExchangeRate);
    // If the list can't be locked, only the rewriting of the currency is skipped. The rate is
    // already stored, and the result still reports success.
    if (!Result::Failed(result) && EdListLockList(&info, currency->GetList())) {
        // Written anew, the currency shows its rate wherever it is shown.
        currency->SetDeleted(currency->GetDeleted());
        if (!currency->WriteToDisk()) {
            // The rate is in the file all the same.
            Util::Ops::Log(Util::Ops::error, CCurrency::LastFailure().c_str());
        }
        EdListReleaseLockList(currency->GetList());
    }
    rate.ReleaseLocks4BothRateElementAndList();
    return result;
}

bool CCurrency::DeleteExchangeRateRecords() {
    return ChangeRatesOf(*this, [](CExchangeRateHistory& rate) {
        return EdListDoDelete(rate.GetList(), rate.GetView(), &rate, false, deleteNow);
    });
}

bool CCurrency::UpdateExchangeRateRecordsWithNewCurrencyCode() {
    EdListTag* list = GetExchangeRateHistoryListPtr();
    // The list stays locked for the whole loop, and is released whether or not every rate could be
    // written.
    if (!EdListLockList(nullptr, list)) return Succeeded(ExplainRefusedLock());
    // Validation names the rate after its currency.
    const bool renamed = ChangeRatesOf(
        *this, [](CExchangeRateHistory& rate) { return !Result::Failed(WriteUsualRate(rate)); });
    EdListReleaseLockList(list);
    return renamed;
}
