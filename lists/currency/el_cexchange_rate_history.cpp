/*
 * Keeps the dated exchange rates of currencies, checks them before they are saved and finds the
 * one that applies on a day. Validate first names a rate after its currency and date and then
 * looks for a namesake, which is how a second rate for the same day is noticed. Lookups turn a
 * currency and a date into a record number, where 0 means no rate, and the functions that return a
 * number then read the rate from that record. They differ in what they give for a missing rate:
 * one returns 1 for calculations that must go on, the other 0 so that bookings can be refused.
 */
#include "lists/currency/el_cexchange_rate_history.h"

#include <cmath>

#include "frame/refused_setters.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/exchange_rates.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/places.h"
#include "platform/toolbench/date_texts.h"

// The header declares these instantiations extern, so other units rely on finding them here.
// Without them the program wouldn't link.
template class RefCountedRecord<ExchangeRateHistoryType>;
template class ListElement<CExchangeRateHistory, ExchangeRateHistoryType, ExchangeRateHistoryRow,
                           GetExchangeRateHistoryListPtr>;
template class SmallListElement<CExchangeRateHistory, ExchangeRateHistoryType,
                                ExchangeRateHistoryRow, GetExchangeRateHistoryListPtr>;

namespace {

using Record = ExchangeRateHistoryType;
using Row = ExchangeRateHistoryRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(currency, "currency_id").Names(OvEnumerations::EL_CURRENCY).Uncompared(),
    COLUMN(asOfDate, "as_of_date"),
    COLUMN(exchangeRate, "rate"),
    COLUMN(isAutoRate, "is_automatic"),
    COLUMN(name, "name"),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo), MEMBER(reservedFlag),
                MEMBER(reservedFlagToo), MEMBER(reservedTime), MEMBER(reservedTimeToo)));
// clang-format on

// Today in place of a date that no calendar has.
void MakeLegal(DateType32& date) {
    if (!LegalDate(date)) date = GetSystemDate();
}

}  // namespace

constinit const DataListInfo exchangeRateInfo(layout, "currency_id, as_of_date");

// The assignment covers only the plain fields. The currency is an element of its own outside them
// and would keep its old record without the second step.
void ExchangeRateHistoryType::Clear() {
    static_cast<Plain&>(*this) = {};
    currency.SetRecNum(0);
}

// What is copied over a rate leaves its currency, unless it has none yet.
void CExchangeRateHistory::CopyUserFields(void* to, const void* from) {
    auto& currency = static_cast<Record*>(to)->currency;
    // Must be read before the copy, which may overwrite it. A rate of currency 3 stays with 3 when
    // one of currency 7 is copied over it.
    const int own = currency.GetRecNum();
    SmallListElement::CopyUserFields(to, from);
    if (own != 0) currency.SetRecNum(own);
}

// Even an empty name passes, since SetDataBeforeValidate puts the real one in its place.
ResultCode CExchangeRateHistory::ValidateName(const char* name) {
    return name ? Result::ok : Result::invalidArgument;
}
ResultCode CExchangeRateHistory::CheckAsOfDate(DateType32 date) const {
    // Comes before the look at the date, so a stored rate refuses every date, a legal one too.
    if (IsNotNew()) return ExchangeRateResult::dateIsFixed;
    return LegalDate(date) ? Result::ok : ExchangeRateResult::dateNotLegal;
}
ResultCode CExchangeRateHistory::CheckExchangeRate(float rate) {
    // Infinity is greater than 0 and would pass the second test alone. NaN fails both.
    return std::isfinite(rate) && rate > 0 ? Result::ok : ExchangeRateResult::rateNotPositive;
}

// The date is checked first because the name is made from it. The currency is not checked here;
// Validate does that right afterwards, so a name may be set on a rate that is then refused.
ResultCode CExchangeRateHistory::SetDataBeforeValidate() {
    if (!LegalDate(GetAsOfDate())) return ExchangeRateResult::dateNotLegal;
    const CCurrency currency(GetCurrencyId(), featurePlain);
    const std::string name = std::string(currency.GetCode()) + "-" + DateToKeptText(GetAsOfDate());
    return SetName(name.c_str(), CBFunctor0());
}

// The order matters: the name must be set before the search for a namesake at the end. The first
// failure is returned and the later checks are left out.
ResultCode CExchangeRateHistory::Validate(FormWinTag* form, void*) {
    if (const ResultCode refusal = SmallList::AskToSave(*this, nullptr); Result::Failed(refusal)) {
        return refusal;
    }
    const ResultCode result = SetDataBeforeValidate();
    if (Result::Failed(result)) return result;
    if (!EdListHasElement(GetCurrencyListPtr(), GetCurrencyId())) {
        return ExchangeRateResult::noCurrency;
    }
    if (const ResultCode rate = CheckExchangeRate(GetExchangeRate()); Result::Failed(rate)) {
        return rate;
    }
    const ResultCode limit = ValidateEdListWithinListLimit(GetList(), this);
    // A full list stops only new rates; those already in it can still be changed.
    if (IsNew() && Result::Failed(limit)) return limit;
    return SmallList::CheckNamesake(*this, form, result);
}

bool CExchangeRateHistory::SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) {
    // Takes at most 31 characters, which leaves room in the field for the closing zero.
    return TakeTypedName(*this, text, sizeof(Record::name) - 1);
}

// The cast is not checked, so the source must be an exchange rate. If the base class fails, the
// currency isn't touched.
ResultCode CExchangeRateHistory::DuplicateItself(const CAbstractEdListElement& source) {
    const ResultCode result = SmallListElement::DuplicateItself(source);
    if (Result::Failed(result)) return result;
    return SetCurrencyId(static_cast<const CExchangeRateHistory&>(source).GetCurrencyId());
}

// Nobody types the name of a rate, so the usual texts about names don't fit.
bool CExchangeRateHistory::GetErrorStringForResult(ResultCode code, char* text,
                                                   Util::TString& helpAnchor, short& focusObject) {
    if (code == ListResult::nameEmpty || code == ListResult::nameExists) return false;
    // The base class gets a copy, so whatever object it picks, the caller's focus stays where it
    // was.
    short noObject = focusObject;
    return SmallListElement::GetErrorStringForResult(code, text, helpAnchor, noObject);
}

void CExchangeRateHistory::SetPopMenuState(SetMenuStateTag* state, short) {
    if (!state->m_skip) SetPopElfReportsMenuState(state, *this, true);
}

bool CExchangeRateHistory::AcquireLocks4BothRateElementAndList(LockReturnInfoType* info) {
    return EdListLockElementAndList(*this, info);
}
void CExchangeRateHistory::ReleaseLocks4BothRateElementAndList() {
    EdListReleaseElementAndList(*this);
}

// Null also stands for a failed read, while a currency that merely has no rates gives an empty
// list.
ElfListType* GetExchangeRatesPerCurrencyElflist(const int& currencyId,
                                                unsigned char includeHidden) {
    std::vector<int> rates;
    if (currencyId == 0 || LoadExchangeRatesOfCurrency(rates, currencyId, includeHidden).Failed()) {
        return nullptr;
    }
    return new ElfListType(std::move(rates));
}

int GetLatestExchangeRateForCurrency(const int& currencyId, DateType32& date,
                                     unsigned char includeHiddenCurrency) {
    // Done before any return, so the caller's date is legal even when the answer is 0.
    MakeLegal(date);
    if (currencyId == 0) return 0;
    if (!includeHiddenCurrency && CCurrency(currencyId, featurePlain).GetIsHidden()) return 0;
    int rate = 0;
    const Util::Status status = LoadLatestExchangeRateByCurrencyAndDate(rate, currencyId, date);
    // Callers go on with a rate of 1, which nobody must take for the real one.
    if (status.Failed()) {
        new DelayedWarnMsg(("The exchange rate can't be read. " + status.GetMessage()).c_str());
    }
    return rate;
}

// Hidden currencies count here, so their amounts can still be converted. The home currency gives 1
// even if a rate of 1.25 is on record for it.
float GetLatestNumericExchangeRateForCurrency(const int& currencyId, DateType32& date) {
    const int rate = GetLatestExchangeRateForCurrency(currencyId, date, true);
    // The home currency may have got rates while it was a foreign one.
    const bool isOne = rate == 0 || currencyId == HomeCurrencyId();
    return isOne ? 1 : CExchangeRateHistory(rate, featurePlain).GetExchangeRate();
}

// The date is passed by value, so one that gets replaced by today's is not changed for the caller.
float FindExchangeRate(const CCurrency& currency, DateType32 date) {
    if (currency.IsHomeCurrency()) return 1;
    const int rate = GetLatestExchangeRateForCurrency(currency.GetRecNum(), date, true);
    return rate == 0 ? 0 : CExchangeRateHistory(rate, featurePlain).GetExchangeRate();
}

// The home currency passes whatever the rate. For others, the 0 that FindExchangeRate gives for a
// missing rate ends as rateUnknown.
ResultCode CheckForeignAmount(const CCurrency& currency, float rate) {
    if (currency.IsHomeCurrency()) return Result::ok;
    if (HomeCurrencyId() == 0) return ExchangeRateResult::homeCurrencyUnknown;
    return rate > 0 ? Result::ok : ExchangeRateResult::rateUnknown;
}

int SearchForLatestExchangeRate(const int& currencyId, DateType32& date, unsigned char exactDate,
                                unsigned char includeHidden) {
    MakeLegal(date);
    const std::unique_ptr<ElfListType> rates(
        GetExchangeRatesPerCurrencyElflist(currencyId, includeHidden));
    if (!rates) return 0;
    CExchangeRateHistory rate;
    // Relies on the newest rate coming first: the first one not after the date is the latest that
    // applies. With rates of March 10, 5 and 1 and a search for March 7, the first is skipped and
    // that of March 5 is found. With exactDate the answer is then 0, as all that follow are older
    // still.
    for (const int recNum : rates->m_elements) {
        rate.SetRecNum(recNum);
        if (rate.GetAsOfDate() > date) continue;
        return exactDate && rate.GetAsOfDate() != date ? 0 : recNum;
    }
    return 0;
}

// Both orders go by name, and names begin with the currency's code, so the rates of one currency
// stand together.
constinit const ListDescription exchangeRateHistoryList{
    .type = OvEnumerations::EL_EXCHANGE_RATE_HISTORY,
    .name = "ExchangeRates",
    .table = "exchange_rates",
    .id = 69,
    .rowSize = sizeof(ExchangeRateHistoryRow),
    .nameLength = 21,
    .records = 200,
    .layout = &exchangeRateInfo,
    .orders = {.view = ExchangeRateHistoryCompare, .qualified = ExchangeRateHistoryCompare},
    .procedure = ExchangeRateHistoryProc,
};
