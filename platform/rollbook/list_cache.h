// What is kept of a list in memory while a company file is open: a row for each record, and the
// orders in which the list is walked. The cache follows this program's own writes at once and
// those of other programs when it is refreshed.
#pragma once

#include <list>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/filewarden/committed.h"
#include "platform/rollbook/family.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/record_table.h"
#include "platform/rollbook/ref_counted_data.h"
#include "platform/rollbook/row_space.h"
#include "platform/rollbook/sorted_index.h"
#include "platform/toolbench/notify.h"

class NameIndex;

class ListCache : private CNotify<DBMgr::CNotifyDataRolledBack>,
                  private CNotify<DBMgr::CNotifyDataCommitted> {
  public:
    // `table` is null for a list that keeps no records in the company file.
    ListCache(EdListTag& list, IDBManager& file, const char* table);
    ~ListCache() override;

    Util::Status Load(bool mayHaveRecords);
    // Takes over what other programs have changed.
    Util::Status Refresh();

    // How many edits by other users it has taken over, from 1 on.
    std::uint32_t GetForeignEdits() const { return m_foreignEdits; }
    // Whether that record was among them since then.
    bool WasEditedAfter(std::uint32_t foreignEdits, int recNum) const;

    int GetFileCount() const { return m_fileCount; }
    int GetTotUsed() const { return m_used; }
    unsigned char* GetRow(int recNum) const {
        return m_rows + static_cast<std::size_t>(recNum) * m_rowSize;
    }

    // An order is made when it is first asked for. The answer lives until a record changes.
    const SortedIndex& GetSorted(const ListOrder& order);
    // The orders have changed for another reason than a record.
    void ForgetOrders();
    // The first record of that name directly below the parent, `except` apart; 0 when there is
    // none.
    int FindByName(const char* name, int parent, int except = 0);

    // What lies below an element, as far as it isn't deleted; see family.h.
    bool HasChildren(int recNum) const { return m_family.CountChildren(recNum) > 0; }
    std::vector<int> GetChildren(int recNum) const { return m_family.GetChildren(recNum); }
    std::vector<int> GetDescendants(int recNum) const { return m_family.GetDescendants(recNum); }

    // The numbers that two records had when the list was loaded, of which only one is shown.
    const std::vector<int>& GetTwins() const { return m_twins; }
    // Null for a list without records.
    RecordTable* GetTable() { return m_table.get(); }
    // Its state is new when there is no such record.
    Util::Status Read(int recNum, ELRefCountedData& data);
    // Makes the row what the file has.
    void ReadRowAgain(int recNum);
    // Before a record is written: when that fails or is rolled back, its row is read again.
    void RecordChanges(int recNum) {
        m_written.try_emplace(recNum, Written{*GetHeader(recNum), {}, {}});
    }
    // After a record was written inside the current transaction: `fill` writes its row anew, and
    // the orders follow.
    template <class Fill>
    void RecordWritten(int recNum, Fill fill) {
        RecordChanges(recNum);
        ChangeRow(recNum, fill);
    }
    // What becomes of the state that the record has now; null unless it was written inside the
    // current transaction.
    OwnWrites::Fate Watch(int recNum);
    // The same after it was added. Once a rollback has taken it away, another record may get its
    // number.
    OwnWrites::Fate WatchAdded(int recNum) { return m_written.at(recNum).added = Watch(recNum); }
    // What WatchAdded has answered, if the current transaction has added the record.
    OwnWrites::Fate GetFateOfAdded(int recNum) const {
        const auto written = m_written.find(recNum);
        return written == m_written.end() ? nullptr : written->second.added;
    }
    // Whether a rollback has taken away the state of the record that was `seen`, and nobody has
    // changed users' fields since then.
    bool WasOnlyPutBack(int recNum, const ELRefCountedData& seen);

  private:
    struct Written {
        EdListItemHdrTag before;
        OwnWrites::Fate added;
        std::vector<std::shared_ptr<WriteFate>> watched;
        bool isUnread = false;  // see ReadRowAgain
    };

    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override;
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override;
    template <class Fill>
    void ChangeRow(int recNum, Fill fill) {
        // Some elements change their row before they are written, so it can't tell any more.
        m_used -= GetHeader(recNum)->listed;
        if (recNum > m_fileCount) m_fileCount = recNum;
        fill();
        RowChanged(recNum);
    }
    void FreeTexts(int recNum);
    void ClearRow(int recNum);
    // Takes over the rows that the statement selects.
    template <class Take>
    Util::Status TakeRows(DBMgr::Statement rows, Take take);
    void TakeRow(const DBMgr::Statement& selected);
    // The row has shown the state `before` and now shows a newer one.
    void NoteForeignChange(int recNum, const EdListItemHdrTag& before);
    void NoteForeignEdit(int recNum);
    Util::Status NoteEditsBesideRecords();
    // Counts the row and notes its parent.
    void Enlist(int recNum);
    void RowChanged(int recNum);
    EdListItemHdrTag* GetHeader(int recNum) const {
        return reinterpret_cast<EdListItemHdrTag*>(GetRow(recNum));
    }
    // Whether there is such a record, not a deleted one.
    bool IsUsed(int recNum) const {
        const EdListItemHdrTag* header = GetHeader(recNum);
        return header->change != 0 && !header->GetDeleted();
    }
    // Null when there is no such record or it can't be read.
    OwnWrites::Record ReadRecord(int recNum);
    CAbstractEdListElement& GetKeyed();
    SortedIndex::Entry MakeEntry(const ListOrder& order, int recNum);
    std::vector<SortedIndex::Entry> MakeEntries(const ListOrder& order);

    EdListTag& m_list;
    IDBManager& m_file;
    std::unique_ptr<RecordTable> m_table;
    std::size_t m_rowSize;
    RowSpace m_space;
    unsigned char* const m_rows = m_space.GetStart();
    std::vector<int> m_texts;  // where rows point to texts that lie beside them
    int m_fileCount = 0;
    int m_mostCounted = 0;  // before a rollback: those rows still have their empty texts
    int m_used = 0;
    std::vector<int> m_twins;
    Family m_family;
    std::int64_t m_lastChange = 0;
    std::int64_t m_foreignChanges = 0;
    std::int64_t m_lastBesideRecords = 0;  // see ListDescription::findEditsBesideRecords
    std::uint32_t m_foreignEdits = 1;
    std::unordered_map<int, std::uint32_t> m_lastForeignEdits;  // by record number
    std::list<std::pair<ListOrder, SortedIndex>> m_indexes;
    std::unique_ptr<NameIndex> m_names;  // made when a name is first sought
    // Stands for the record whose key is made.
    std::unique_ptr<CAbstractEdListElement> m_keyed;
    // What was written since the outermost transaction began.
    std::map<int, Written> m_written;
};
