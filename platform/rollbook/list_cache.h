// What is kept of a list in memory while a company file is open: a row for each record, and the
// orders in which the list is walked. The cache follows this program's own writes at once and
// those of other programs when it is refreshed.
#pragma once

#include <array>
#include <memory>
#include <set>
#include <vector>

#include "platform/rollbook/list.h"
#include "platform/rollbook/record_table.h"
#include "platform/toolbench/notify.h"

class ListCache : private CNotify<DBMgr::CNotifyDataRolledBack> {
  public:
    // `table` is null for a list that keeps no records in the company file.
    ListCache(EdListTag& list, IDBManager& file, const char* table);
    ~ListCache() override;

    Util::Status Load();
    // Takes over what other programs have changed.
    Util::Status Refresh();

    int GetFileCount() const { return m_fileCount; }
    int GetTotUsed() const { return m_used; }
    unsigned char* GetRow(int recNum) const {
        return m_rows + static_cast<std::size_t>(recNum) * m_rowSize;
    }
    ListIndex GetIndex(EdListIndexKind kind);
    // Whether other elements lie below this one.
    bool HasChildren(int recNum) const;

    // The orders have changed for another reason than a record.
    void ForgetOrders() {
        for (Order& order : m_orders) order.reset();
    }

    // Null for a list without records.
    RecordTable* GetTable() { return m_table.get(); }
    // Before a record is written: when that fails or is rolled back, its row is read again.
    void RecordChanges(int recNum) { m_written.insert(recNum); }
    // After a record was written inside the current transaction: `fill` writes its row anew, and
    // the orders follow.
    template <class Fill>
    void RecordWritten(int recNum, Fill fill) {
        m_written.insert(recNum);
        ChangeRow(recNum, fill);
    }

  private:
    using Order = std::shared_ptr<std::vector<int>>;

    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override;
    template <class Fill>
    void ChangeRow(int recNum, Fill fill) {
        // Some elements change their row before they are written, so it can't tell any more.
        const bool wasListed = GetHeader(recNum)->listed;
        if (recNum > m_fileCount) m_fileCount = recNum;
        fill();
        RowChanged(recNum, wasListed);
    }
    void FreeTexts(int recNum);
    // Takes over the rows that the statement selects.
    template <class Take>
    Util::Status TakeRows(DBMgr::Statement rows, Take take);
    void TakeRow(const DBMgr::Statement& selected);
    void RowChanged(int recNum, bool wasListed);
    EdListItemHdrTag* GetHeader(int recNum) const {
        return reinterpret_cast<EdListItemHdrTag*>(GetRow(recNum));
    }
    // Whether there is such a record, not a deleted one.
    bool IsUsed(int recNum) const {
        const EdListItemHdrTag* header = GetHeader(recNum);
        return header->change != 0 && !header->GetDeleted();
    }
    auto SortsBefore(int kind);

    EdListTag& m_list;
    IDBManager& m_file;
    std::unique_ptr<RecordTable> m_table;
    std::size_t m_rowSize;
    unsigned char* m_space = nullptr;
    std::size_t m_spaceSize = 0;
    unsigned char* m_rows = nullptr;  // in that space
    std::vector<int> m_texts;         // where rows point to texts that lie beside them
    int m_fileCount = 0;
    int m_used = 0;
    bool m_isTree = false;  // some element lies below another
    std::int64_t m_lastChange = 0;
    std::int64_t m_foreignChanges = 0;
    std::array<Order, 5> m_orders;
    // Elements that stand for the two records that are compared.
    std::array<std::unique_ptr<CAbstractEdListElement>, 2> m_compared;
    // What was written since the outermost transaction began.
    std::set<int> m_written;
};
