// Amounts that belong to a pair of elements, stored by the first of the two: how much of an item of
// a job's estimates is complete. A manager holds the pairs of one record while they are changed.
#pragma once

#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

namespace DBMgr {
class Statement;
}

struct EdListPairValue {
    int first = 0, second = 0;  // record numbers
    BalType value;
};

class EdListPairValueMgr {
  public:
    virtual ~EdListPairValueMgr() = default;
    // Tells the kinds of pairs apart in the company file.
    virtual int GetFileNumber() const = 0;

    // Get and Remove fail for a pair that isn't there.
    ResultCode GetValue(int first, int second, BalType& value) const;
    ResultCode SetValue(int first, int second, const BalType& value);
    ResultCode RemovePair(int first, int second);
    void ClearEntries() { m_entries.clear(); }
    const std::vector<EdListPairValue>& GetEntries() const { return m_entries; }

    // False, and no pairs, when the record has none or can't be read.
    bool ReadRecord(int recNum);
    // The pairs of all records together; none after a failure.
    Util::Status ReadAllRecords();
    // The manager's pairs become all that the record has.
    Util::Status WriteRecord(int recNum) const;
    Util::Status RemoveRecord(int recNum) const;
    Util::Status RemovePairsWithSecondId(int second);

    // The two steps by which the records of older files reach today's layout. Each stops at the
    // first record that it can't read or write.
    bool UpgradeWideIds();
    bool UpgradeValueKind();

  private:
    Util::Status Read(DBMgr::Statement pairs);

    std::vector<EdListPairValue> m_entries;
};

class PercentCompleteMgr final : public EdListPairValueMgr {
  public:
    static constexpr int fileNumber = 346;
    int GetFileNumber() const override { return fileNumber; }

    // Zero percent where nothing was entered.
    static BalType GetPercentComplete(int job, int item);
    static bool RecordExists(int job) { return PercentCompleteMgr().ReadRecord(job); }
    // Brings the percentages of a file of that version up to date.
    static unsigned char UpdatePercentCompleteMgr(unsigned long fileVersion);
};
