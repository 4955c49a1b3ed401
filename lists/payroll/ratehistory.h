// Rates that change over time. Each holds from its effective date until the next one begins: the
// one in force today is the current rate, one whose date is still ahead the next rate.
#pragma once

#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"
#include "platform/toolbench/dates.h"

struct EffectiveRate {
    // A blank rate from today on.
    EffectiveRate() : effectiveDate(GetSystemDate()) {}
    EffectiveRate(DateType32 date, const BalType& value) : rate(value), effectiveDate(date) {}
    bool operator==(const EffectiveRate&) const = default;

    const BalType& GetRate() const { return rate; }
    const DateType32& GetEffectiveDate() const { return effectiveDate; }

    BalType rate;
    DateType32 effectiveDate;
};
static_assert(sizeof(EffectiveRate) == 14);

inline bool IsNoRate(const BalType& rate) { return rate.IsNeverSet(); }
// Such a rate, for those that are amounts of money.
inline constexpr BalType noMoneyRate{BalType::blank | BalType::neverSet, {}};

class RateHistory {
  public:
    // The histories of this file are part of the workers' compensation codes. Those of any other
    // belong to whoever stores them.
    static constexpr long workersCompFile = 57;
    // What a look-up answers that has found no rate and hasn't failed.
    static constexpr ResultCode none = 1;

    // `isMoney` says whether what stands for no rate is an amount of money or a quantity.
    RateHistory(long file, bool isMoney, int owner)
        : m_file(file), m_owner(owner), m_isMoney(isMoney) {}
    virtual ~RateHistory() = default;

    // By their dates.
    const std::vector<EffectiveRate>& GetEntries() const { return m_entries; }
    void SetEntries(std::vector<EffectiveRate> entries);

    // Arrays are null when they are empty, and are freed with delete[].
    static EffectiveRate* AllocArray(int count);
    // The same in the place of an array that is freed.
    static EffectiveRate* AutoAllocArray(int count, void* old);
    short DupRateHistory(EffectiveRate*& copy) const;
    // Takes the array over.
    void CopyRateHistory(short count, EffectiveRate* entries);

    // The rate in force on a date. Without one, Get fails and changes nothing.
    ResultCode Get(DateType32 date, BalType& rate, DateType32& effective) const;
    BalType GetRate(DateType32 date) const;
    ResultCode GetCurrentRate(BalType& rate, DateType32& effective) const;
    ResultCode GetNextRate(BalType& rate, DateType32& effective) const;
    bool Contains(DateType32 date) const;
    // The rates that begin within the dates, each with its last day, and how many they are. Any
    // of the outputs may be null.
    short GetRateHistory(DateType32 from, DateType32 to, DateType32** starts, DateType32** ends,
                         BalType** rates) const;
    short GetRateHistory(DateType32** starts, DateType32** ends, BalType** rates) const;

    // Add keeps an entry of the same date and overrules it; Set replaces it.
    ResultCode Add(const EffectiveRate& entry);
    ResultCode Set(DateType32 date, const BalType& rate);
    ResultCode Remove(DateType32 date);

    // A history without an owner takes `recNum` for it. Reading answers whether one is stored.
    bool ReadFromDisk(int recNum);
    [[nodiscard]] bool WriteToDisk(int recNum);
    [[nodiscard]] bool RemoveFromDisk(int recNum);
    bool ItemHasRateHistoryData(int recNum) { return ReadFromDisk(recNum); }
    // Takes the entry of that date out of every stored history of the file, or out of none.
    [[nodiscard]] bool RemoveRateHistoryData(DateType32 date);

    // Files before version 700 hold each history as packed bytes, with rates of six bytes. These
    // convert all histories of this file or none, and those of the codes and then of the
    // experience modifications.
    [[nodiscard]] bool UpdateKeyFromLast6ByteBalType();
    [[nodiscard]] static bool UpdateRateHistory(long version);

    // Into the log.
    void DumpData() const;

  private:
    using Entry = std::vector<EffectiveRate>::const_iterator;

    Entry FirstAfter(DateType32 date) const;
    ResultCode Answer(const EffectiveRate* found, BalType& rate, DateType32& effective) const;
    int TakeOwner(int recNum) { return m_owner ? m_owner : m_owner = recNum; }

    long m_file;
    int m_owner;
    std::vector<EffectiveRate> m_entries;
    bool m_isMoney;
};

// Hands out the rates of a history as it was when the iterator was made. Behind the last one both
// dates are null.
class RateHistoryIterator {
  public:
    explicit RateHistoryIterator(const RateHistory* history);

    void GetFirstRate(DateType32& start, DateType32& end, BalType& rate);
    void GetNextRate(DateType32& start, DateType32& end, BalType& rate);

  private:
    std::vector<EffectiveRate> m_entries;
    std::size_t m_next = 0;
    bool m_isBegun = false;
};
