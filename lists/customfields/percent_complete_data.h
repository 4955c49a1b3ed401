// What the percent-complete editor shows: a row for each customer or job that has items on its
// estimates, and below it one for each of these items. The rows follow the estimates for as long as
// the data lives; their values are stored by PercentCompleteMgr.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "lists/customfields/ctxlist.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/status.h"
#include "platform/basekit/tstring.h"
#include "platform/rollbook/notifications.h"

class PercentCompleteUI;

// The percentages have been saved.
struct CNotifyPercentComplete {};

// False for items that only sum up, group, pay or tax other lines.
bool IsPercentCompleteItem(int item);

struct PercentCompleteTableRow {
    // The full name that the job, or indented the item, has now.
    const Util::TString& GetName();

    Util::TString name = {};
    int item = 0;  // 0 in the job's own row
    int job = 0;
    BalType value = {};
    int useCount = 0;  // how many lines of estimates keep the row
};

// By jobs; a job's own row, and then its items. Negative, zero or positive.
int ComparePercentCompleteRows(const PercentCompleteTableRow& a, const PercentCompleteTableRow& b);

// A filtered table shares its rows with the whole one; a row goes with the last table that has it.
class PercentCompleteTable : public std::vector<std::shared_ptr<PercentCompleteTableRow>> {
  public:
    using Row = PercentCompleteTableRow;

    // These count one more use of the row, which they make if need be. An item that isn't eligible
    // gets none.
    Row* AddJobRow(int job) { return AddRow(job, 0); }
    Row* AddItemRow(int job, int item);
    Row* FindJobRow(int job) const { return FindRow(job, 0); }
    Row* FindRow(int job, int item) const;
    // True when that was the row's last use, and the row is gone.
    bool ReleaseJobRow(int job) { return ReleaseRow(job, 0); }
    bool ReleaseRow(int job, int item);

    Row& RowAt(int index) const { return *at(index); }
    void Sort();
    // Adds a row for each percentage that the company file has.
    Util::Status LoadStoredPairs();

  private:
    Row* AddRow(int job, int item);
};

inline constexpr unsigned allJobs = 0xFFFFFFFF;
// Stores the values of the item rows of one job, or of all: all of them or none. The rows of a job
// stand together.
Util::Status SavePercentCompleteRows(unsigned jobFilter, const PercentCompleteTable& rows);

class PercentCompleteData : CNotify<CNotifyDataEdListElement> {
  public:
    class PercentCompleteTxList final : public CTxList {
      public:
        explicit PercentCompleteTxList(PercentCompleteData& data) : m_data(data) {}

        // Values that were entered and not saved stay.
        bool OnReload() override;
        void OnTargetAdded(const TxListChange& change) override { Follow(change); }
        void OnTargetChanged(const TxListChange& change) override { Follow(change); }
        void OnTargetRemoved(const TxListChange& change) override { Follow(change); }
        bool OnMsg266(const TxListChange&) override { return OnReload(); }
        bool OnMsg265(const TxListChange&) override { return OnReload(); }

      private:
        void Follow(const TxListChange& change);

        PercentCompleteData& m_data;
    };

    PercentCompleteTable& GetTable() { return m_table; }
    // It is refreshed after each change of the estimates.
    void SetEditor(PercentCompleteUI* editor) { m_editor = editor; }

    // Makes the rows anew, and removes the stored percentages that no estimate has a line for.
    // After a failure there are no rows.
    ResultCode Rebuild();
    Util::Status Save();
    // The rows of the job and of all jobs below it; of all for 0.
    void FilterByJob(int job, PercentCompleteTable& shown) const;
    // Those for which that gives any rows.
    std::set<int> GetJobsWithRows() const;

  private:
    using ListType = OvEnumerations::EdListTypeType;

    void OnNotify(const CNotifyDataEdListElement* change) override;
    // The element that has taken the place of this one, if it has been merged away.
    int FindSurvivor(ListType list, int recNum) const;
    // The rows of what has been merged away become the survivor's, with what was entered in them. A
    // percentage that the survivor has itself stays.
    void FollowMerges();
    // Counts the line in its two rows and answers the item's; null for a line that has none.
    PercentCompleteTableRow* AddLine(const ItemInTxListTag& line);
    void RefreshEditor();

    PercentCompleteTable m_table;
    // The survivors of the merges that have been begun; not all of them have succeeded.
    std::map<std::pair<ListType, int>, int> m_survivors;
    bool m_rowsMayBeMerged = false;
    PercentCompleteTxList m_lines{*this};
    PercentCompleteUI* m_editor = nullptr;
};
