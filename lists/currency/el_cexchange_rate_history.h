// Exchange rates: what one unit of a foreign currency is worth in the home currency from a date on.
// There is one for each currency and date, and it bears the name of both: "EUR-03/15/2027".
#pragma once

#include "frame/field_by_reference.h"
#include "lists/currency/el_ccurrency.h"
#include "platform/rollbook/elf_list.h"

namespace ExchangeRateResult {
inline constexpr std::int32_t dateNotLegal = static_cast<std::int32_t>(0x8004080F);
inline constexpr std::int32_t dateIsFixed = static_cast<std::int32_t>(0x80041400);
inline constexpr std::int32_t noCurrency = static_cast<std::int32_t>(0x80041401);
inline constexpr std::int32_t rateNotPositive = static_cast<std::int32_t>(0x80041402);
inline constexpr std::int32_t rateUnknown = static_cast<std::int32_t>(0x80041403);
inline constexpr std::int32_t homeCurrencyUnknown = static_cast<std::int32_t>(0x80041404);
}  // namespace ExchangeRateResult

struct ExchangeRateHistoryFields {
    DateType32 asOfDate;
    float exchangeRate = 0;
    std::uint8_t isAutoRate = 0;
    char name[32] = {};
    std::uint8_t reserved = 0;
    std::uint8_t deleted = 0;
    std::uint8_t reservedToo = 0;
    std::uint8_t hidden = 0;
    std::uint8_t reservedFlag = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reservedFlagToo = 0;
    std::int32_t timeStamp = 0;
    std::int32_t reservedTime = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t reservedTimeToo = 0;
};

struct ExchangeRateHistoryType : ExchangeRateHistoryFields {
    using Plain = ExchangeRateHistoryFields;
    CCurrency currency;
    std::int32_t transactionCount = 0;

    // Leaves the count of transactions.
    void Clear();
};
using RefCountedExchangeRateHistoryType = RefCountedRecord<ExchangeRateHistoryType>;
static_assert(offsetof(ExchangeRateHistoryType, deleted) == 42 &&
              offsetof(ExchangeRateHistoryType, modTimeStamp) == 56 &&
              offsetof(ExchangeRateHistoryType, currency) == 64);

struct ExchangeRateHistoryRow {
    EdListItemHdrTag header;
    std::int32_t currency;
    DateType32 asOfDate;
    float exchangeRate;
    std::uint8_t isAutoRate;
    char name[32];
    char reserved[3];
};
static_assert(sizeof(ExchangeRateHistoryRow) == 80);

class CExchangeRateHistory
    : public SmallListElement<CExchangeRateHistory, ExchangeRateHistoryType, ExchangeRateHistoryRow,
                              GetExchangeRateHistoryListPtr> {
  public:
    using SmallListElement::SmallListElement;
    void CopyUserFields(void* to, const void* from) override;

    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pExchangeRateHistory != 0";
    static constexpr bool mendsOldRecords = false;
    static ElfListSubformHandler* NewSearchHandler() { return nullptr; }

    LIST_FIELD(CurrencyId, currency, CurrencyIdBinder, AnyValue);
    // The date of a rate that is in the file can't be changed.
    LIST_FIELD_BY_REFERENCE(AsOfDate, asOfDate, AsOfDateBinder, CheckAsOfDate);
    LIST_FIELD(ExchangeRate, exchangeRate, ExchangeRateBinder, CheckExchangeRate);
    LIST_FIELD(IsAutoRate, isAutoRate, IsAutoRateBinder, AnyValue);
    // The element's write lock and that of the whole list, both or none.
    virtual bool AcquireLocks4BothRateElementAndList(LockReturnInfoType* info);
    virtual void ReleaseLocks4BothRateElementAndList();

    ResultCode ValidateName(const char* name) override;
    // Names the rate after its currency and date.
    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    bool SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) override;
    // The duplicate is a rate of the same currency.
    ResultCode DuplicateItself(const CAbstractEdListElement& source) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    void SetPopMenuState(SetMenuStateTag* state, short) override;
    void DumpData(const char*) override {}

  private:
    ResultCode CheckAsOfDate(DateType32 date) const;
    static ResultCode CheckExchangeRate(float rate);
};

// The rates of a currency, the newest first; the caller deletes the list. Without `includeHidden`
// those that are inactive or marked for deletion are left out. Null for currency 0.
ElfListType* GetExchangeRatesPerCurrencyElflist(const int& currencyId, unsigned char includeHidden);

// The record of the rate that applies on a date, 0 without one. A date that no calendar has is
// replaced by today's, for the caller too. Inactive currencies have no rate unless they are
// included.
int GetLatestExchangeRateForCurrency(const int& currencyId, DateType32& date,
                                     unsigned char includeHiddenCurrency);
// The rate itself, 1 without one.
float GetLatestNumericExchangeRateForCurrency(const int& currencyId, DateType32& date);
// The same among the rates of GetExchangeRatesPerCurrencyElflist. With `exactDate` only the rate of
// that very day counts.
int SearchForLatestExchangeRate(const int& currencyId, DateType32& date, unsigned char exactDate,
                                unsigned char includeHidden);

// What one of the currency is worth at home on a date, or today without one; 0 as long as nobody
// has entered that. Amounts are booked at this rate, never at one that stands for an unknown one.
float FindExchangeRate(const CCurrency& currency, DateType32 date);
// Whether an amount in the currency can be booked at that rate.
ResultCode CheckForeignAmount(const CCurrency& currency, float rate);

inline constexpr ListOrder ExchangeRateHistoryCompare = CompareByName;
ListProcedure ExchangeRateHistoryProc;

extern template class RefCountedRecord<ExchangeRateHistoryType>;
extern template class ListElement<CExchangeRateHistory, ExchangeRateHistoryType,
                                  ExchangeRateHistoryRow, GetExchangeRateHistoryListPtr>;
extern template class SmallListElement<CExchangeRateHistory, ExchangeRateHistoryType,
                                       ExchangeRateHistoryRow, GetExchangeRateHistoryListPtr>;
