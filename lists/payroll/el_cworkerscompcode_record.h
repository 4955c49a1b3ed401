// The record of a workers' compensation code, and its row in the list cache. Only the history of
// rates is stored: which of them is the current and which the next one changes from day to day, and
// is worked out when somebody asks.
#pragma once

#include "frame/registry.h"
#include "lists/payroll/ratehistory.h"
#include "platform/rollbook/list_record.h"
#include "platform/traitbox/attribute_container.h"

struct WorkersCompCodeFields {
    char name[14] = {};
    char description[32] = {};
    DateType32 currentRateDate;
    DateType32 nextRateDate;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;

    std::int32_t transactionCount = 0;
    BalType currentRate;
    BalType nextRate;
    DateType32 ratesDate;  // the day for which the two rates and their dates were worked out
};
static_assert(offsetof(WorkersCompCodeFields, delCount) == 58 &&
              offsetof(WorkersCompCodeFields, transactionCount) == 68);

struct WorkersCompCodeType
    : ListRecord<WorkersCompCodeType, WorkersCompCodeFields, GetWorkersCompCodeListPtr> {
    using ListRecord::ListRecord;
    // Also the transaction count.
    void Clear() { GetWorkersCompCodeListPtr()->m_info->Clear(this); }
    // Around the members that come before the transaction count.
    const char* FirstChar() const { return name; }
    const char* LastChar() const { return reinterpret_cast<const char*>(&transactionCount); }

    RateHistory GetHistory() const;
    void SetHistory(const RateHistory& history);
    // Works out the current and the next rate for today.
    WorkersCompCodeType& UpdateRates();

    BalType GetRate(DateType32 date) const { return GetHistory().GetRate(date); }
    BalType GetCurrentRate() { return UpdateRates().currentRate; }
    DateType32 GetCurrentRateEffectiveDate() { return UpdateRates().currentRateDate; }
    BalType GetNextRate() { return UpdateRates().nextRate; }
    DateType32 GetNextRateEffectiveDate() { return UpdateRates().nextRateDate; }
    // One rate at most lies ahead: another one replaces it, and what is no rate cancels it.
    ResultCode SetRate(DateType32 date, const BalType& rate);

    std::vector<EffectiveRate> rates;
    CAttributeContainer attributes;
};

struct WorkersCompCodeRow {
    EdListItemHdrTag header;
    char name[14];
    char description[32];
    BalType currentRate;
    DateType32 currentRateDate;
    BalType nextRate;
    DateType32 nextRateDate;
    // The day, and the state of the record, for which these four hold.
    DateType32 ratesDate;
    std::int64_t ratesChange;
};
