/*
 * Fills a list's rows from the company file and keeps them, their count, the tree of parents and
 * the sorted orders in step with it. Load reads the whole table once; Refresh then selects what
 * has changed since, and this program's own writes come in through ChangeRow. All these paths end
 * in Enlist, and after loading RowChanged also carries the change into the orders made so far.
 * Records written inside a transaction stay in m_written until a commit or a rollback settles
 * them.
 */
#include "platform/rollbook/list_cache.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/name_index.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/row_text_store.h"
#include "platform/toolbench/rival_rows.h"

namespace {

// Rows have the places of their record numbers. From this size on, a list of which hardly any
// number is in use has memory only where there are rows.
constexpr std::size_t longList = 8 * 1024 * 1024;
// With a last number of 160,000, a long list counts as sparse when it has fewer than 10,000
// records.
constexpr int mostNumbersPerRecord = 16;
// Files of older versions may lack the numbers of records that were purged, but never so many.
constexpr int mostMissing = mostRecords / 2;

Util::Status HasImpossibleNumber() {
    return Util::Status(Result::fail,
                        "The company file is damaged: it has a record with an impossible number."
                        " Open your latest backup copy instead.");
}

}  // namespace

// Space for mostRecords rows is set aside at once, so m_rows can be const and pointers to rows
// stay good while the list grows.
ListCache::ListCache(EdListTag& list, IDBManager& file, const char* table)
    : m_list(list), m_file(file), m_rowSize(list.m_rowSize), m_space(m_rowSize * mostRecords) {
    if (!table) return;
    m_table = std::make_unique<RecordTable>(file, table, *list.m_info);
    for (const OVDataDict& field : *list.m_info) {
        if (field.IsBesideRow()) m_texts.push_back(field.row);
    }
}

ListCache::~ListCache() {
    m_keyed.reset();
    // A rollback can lower m_fileCount, but the rows above it still own text buffers, so the
    // larger of the two counts decides.
    const int last = std::max(m_fileCount, m_mostCounted);
    for (int recNum = 0; recNum <= last; ++recNum) FreeTexts(recNum);
    m_space.GiveBack((last + 1) * m_rowSize);
}

Util::Status ListCache::Load(bool mayHaveRecords) {
    if (!m_table) return {};
    if (const auto find = m_list.m_description.findEditsBesideRecords) {
        // With null for the edited elements this only sets the starting point, so that the first
        // Refresh reports later edits alone.
        const Util::Status found = find(m_file, m_lastBesideRecords, nullptr);
        if (found.Failed()) return found;
    }
    if (!mayHaveRecords) {
        m_foreignChanges = m_file.GetDatabase().ForeignChanges();
        return {};
    }
    // While the statement is open, all that is read shows the same state of the file.
    DBMgr::Statement last = m_file.GetDatabase().Prepare(std::string("SELECT MAX(recnum) FROM ") +
                                                         m_list.m_description.table);
    if (!last.Next()) return last.GetStatus();
    // Read while the statement is open, so the count belongs to the state that is loaded. A later
    // write by another program makes it differ, and Refresh takes that write over.
    m_foreignChanges = m_file.GetDatabase().ForeignChanges();
    // MAX over an empty table is null: there are no rows to take.
    if (last.IsNull(0)) return {};
    const int lastRecNum = RecordTable::GetRecNum(last);
    if (lastRecNum == 0) return HasImpossibleNumber();
    // One more than the last number because of row 0: a last number of 99 needs 100 rows.
    const std::size_t size = m_rowSize * (1 + lastRecNum);
    bool isSparse = false;
    if (size > longList) {
        DBMgr::Statement count = m_file.GetDatabase().Prepare(std::string("SELECT COUNT(*) FROM ") +
                                                              m_list.m_description.table);
        if (!count.Next()) return count.GetStatus();
        if (lastRecNum - count.GetInt(0) > mostMissing) return HasImpossibleNumber();
        isSparse = count.GetInt(0) < lastRecNum / mostNumbersPerRecord;
    }
    if (isSparse) {
        m_space.Scatter();
    } else {
        m_space.Populate(size);
    }
    return TakeRows(m_table->SelectAll(), [&](int recNum, const DBMgr::Statement& row) {
        // In a damaged table the numbers may not rise, and two records may have the same.
        if (GetHeader(recNum)->change != 0) m_twins.push_back(recNum);
        // Enlist adds the row again below. Of two records with number 7 the first has already been
        // counted, so its share goes before the second overwrites the row.
        m_used -= GetHeader(recNum)->listed;
        TakeRow(row);
        m_fileCount = std::max(m_fileCount, recNum);
        Enlist(recNum);
    });
}

template <class Take>
Util::Status ListCache::TakeRows(DBMgr::Statement rows, Take take) {
    // The loop ends at the last row as well as on an error; only the status returned below tells
    // which. Rows taken before an error stay taken.
    while (rows.Next()) {
        const int recNum = RecordTable::GetRecNum(rows);
        if (recNum == 0) return HasImpossibleNumber();
        take(recNum, rows);
    }
    return rows.GetStatus();
}

Util::Status ListCache::Refresh() {
    if (!m_table) return {};
    DBMgr::Database& database = m_file.GetDatabase();
    // Read before the rows are selected and stored only on success. A write that slips in between,
    // or a failure halfway, leaves the counts different, and the next Refresh selects again.
    const std::int64_t foreignChanges = database.ForeignChanges();
    if (foreignChanges == m_foreignChanges) return {};
    const auto take = [&](int recNum, const DBMgr::Statement& row) {
        // A copy, because TakeRow overwrites the header in place.
        const EdListItemHdrTag before = *GetHeader(recNum);
        ChangeRow(recNum, [&] { TakeRow(row); });
        NoteForeignChange(recNum, before);
    };
    Util::Status status = TakeRows(m_table->SelectChangedAfter(m_lastChange), take);
    // Comes after the rows, since it walks down the tree and needs the parents as they are now.
    if (status.Succeeded()) status = NoteEditsBesideRecords();
    if (status.Succeeded()) m_foreignChanges = foreignChanges;
    return status;
}

// What this program has written itself is selected and read again, too.
void ListCache::NoteForeignChange(int recNum, const EdListItemHdrTag& before) {
    // A record that was not there before is no edit, and a row read again after this program's own
    // write shows the same change number as before.
    const bool isForeign = before.change != 0 && before.change != GetHeader(recNum)->change;
    if (isForeign && m_table->GetLastEdit(recNum) > before.change) NoteForeignEdit(recNum);
    EdListNoteForeignChange(m_list, recNum, before);
}

// The count starts at 1, so the first edit gets 2. Somebody who noted 1 earlier then learns from
// WasEditedAfter that 2 is greater.
void ListCache::NoteForeignEdit(int recNum) { m_lastForeignEdits[recNum] = ++m_foreignEdits; }

Util::Status ListCache::NoteEditsBesideRecords() {
    const auto find = m_list.m_description.findEditsBesideRecords;
    std::vector<int> edited;
    Util::Status status = find ? find(m_file, m_lastBesideRecords, &edited) : Util::Status();
    for (const int whole : edited) {
        NoteForeignEdit(whole);
        for (const int part : GetDescendants(whole)) NoteForeignEdit(part);
    }
    return status;
}

bool ListCache::WasEditedAfter(std::uint32_t foreignEdits, int recNum) const {
    const auto last = m_lastForeignEdits.find(recNum);
    return last != m_lastForeignEdits.end() && last->second > foreignEdits;
}

void ListCache::FreeTexts(int recNum) {
    for (const int place : m_texts) {
        ElFreeVariableCacheBuf(*reinterpret_cast<char**>(GetRow(recNum) + place));
    }
}

// Its texts get empty where they lie, because somebody may be reading them.
void ListCache::ClearRow(int recNum) {
    unsigned char* row = GetRow(recNum);
    std::vector<char*> texts;
    for (const int place : m_texts) {
        texts.push_back(*reinterpret_cast<char**>(row + place));
        ElCopyStrToVariableCacheBuf(texts.back(), "", 1);
    }
    // The pointers to the texts lie inside the row and are wiped with it, so they are put back
    // below; otherwise their buffers would be lost.
    std::memset(row, 0, m_rowSize);
    for (std::size_t i = 0; i < texts.size(); ++i) {
        std::memcpy(row + m_texts[i], &texts[i], sizeof texts[i]);
    }
}

void ListCache::TakeRow(const DBMgr::Statement& selected) {
    unsigned char* row = GetRow(RecordTable::GetRecNum(selected));
    m_table->FillRow(selected, row);
    const auto* header = reinterpret_cast<EdListItemHdrTag*>(row);
    // ReadRowAgain doesn't raise this. If it moved from 40 to 45 for one record read out of turn,
    // Refresh would skip another record changed at 43.
    m_lastChange = std::max(m_lastChange, header->change);
}

void ListCache::OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) {
    DBMgr::Database& database = m_file.GetDatabase();
    if (rolledBack->m_database != &database) return;
    // When only a part is rolled back, the transaction goes on and m_written must be kept for its
    // end.
    const bool isOver = !database.InTransaction();
    // What was written before a part of the transaction that is rolled back stays.
    const std::int64_t newest = isOver || m_written.empty() ? 0 : m_table->GetLastChange();
    for (auto& [recNum, written] : m_written) {
        const std::int64_t change = GetHeader(recNum)->change;
        // If the newest change left in the file is 50, a row at 48 stands and one at 52 is read
        // again. When the transaction is over, newest is 0 and every written row is read again.
        if (change != 0 && change <= newest && !written.isUnread) continue;
        ReadRowAgain(recNum);
        // At the end of the transaction the row may already show another user's newer write, whose
        // number would make lost states look kept. The state from before the transaction is the
        // right measure then.
        const std::int64_t now = isOver ? written.before.change : GetHeader(recNum)->change;
        // They are in the order in which they were written.
        const auto isKept = [&](const auto& fate) { return fate->written <= now; };
        const auto firstLost = std::ranges::partition_point(written.watched, isKept);
        std::vector<std::shared_ptr<WriteFate>> lost(firstLost, written.watched.end());
        written.watched.erase(firstLost, written.watched.end());
        // A fate that only this vector still holds interests nobody, and without any others the
        // record needn't be read.
        std::erase_if(lost, [](const auto& fate) { return fate.use_count() == 1; });
        OwnWrites::Record restored = lost.empty() ? nullptr : ReadRecord(recNum);
        // Another user may have written it since.
        if (restored && restored->GetState().change != now) restored = nullptr;
        for (const auto& fate : lost) {
            fate->state = WriteFate::lost;
            fate->restored = restored;
        }
        if (isOver) NoteForeignChange(recNum, written.before);
    }
    if (isOver) m_written.clear();
    // If records 9 and 10 were added and rolled back, the count returns to 8 below, while this
    // keeps 10 for the destructor.
    m_mostCounted = std::max(m_mostCounted, m_fileCount);
    while (m_fileCount > 0 && GetHeader(m_fileCount)->change == 0) --m_fileCount;
}

void ListCache::OnNotify(const DBMgr::CNotifyDataCommitted* committed) {
    if (committed->m_database != &m_file.GetDatabase()) return;
    for (const auto& [recNum, written] : m_written) {
        for (const auto& fate : written.watched) {
            if (fate->state == WriteFate::open) fate->state = WriteFate::stored;
        }
    }
    // The rows already show what was written, so a commit changes none of them.
    m_written.clear();
}

OwnWrites::Fate ListCache::Watch(int recNum) {
    const auto written = m_written.find(recNum);
    if (written == m_written.end()) return nullptr;
    auto& watched = written->second.watched;
    const std::int64_t change = GetHeader(recNum)->change;
    // Readers of the same state share one fate, and a new one is added only once the change number
    // has moved on. This keeps the vector in the order that the search in the rollback needs.
    if (watched.empty() || watched.back()->written != change) {
        watched.push_back(std::make_shared<WriteFate>(WriteFate{change}));
    }
    return watched.back();
}

Util::Status ListCache::Read(int recNum, ELRefCountedData& data) {
    std::int64_t change = 0;
    const Util::Status status = m_table->Read(recNum, data.GetDataPtr(), change);
    data.Become(RecordState::read,
                change == 0 ? RecordState() : RecordState{change, Watch(recNum)});
    return status;
}

OwnWrites::Record ListCache::ReadRecord(int recNum) {
    const OwnWrites::Record data(GetKeyed().CreateNewRefData(nullptr, 0));
    if (!data) return nullptr;
    return Read(recNum, *data).Succeeded() && !data->GetState().IsNew() ? data : nullptr;
}

bool ListCache::WasOnlyPutBack(int recNum, const ELRefCountedData& seen) {
    const OwnWrites::Record restored = seen.FindRestored();
    const OwnWrites::Record stored = restored ? ReadRecord(recNum) : nullptr;
    // Only users' fields count: a record that was written again without a change to them still
    // passes as put back.
    return stored && !HaveDifferentFields(*m_list.m_info, restored->GetDataPtr(),
                                          stored->GetDataPtr(), userFields);
}

void ListCache::ReadRowAgain(int recNum) {
    DBMgr::Statement row = m_table->SelectOne(recNum);
    const bool exists = row.Next();
    // The transaction has failed; when it is rolled back the row can be read.
    if (row.GetStatus().Failed()) {
        // Makes sure that there is an entry to mark. The mark has the rollback read the row even
        // if its change number looks as if it had survived.
        RecordChanges(recNum);
        m_written.at(recNum).isUnread = true;
        return;
    }
    const EdListItemHdrTag before = *GetHeader(recNum);
    ChangeRow(recNum, [&] {
        ClearRow(recNum);
        if (exists) m_table->FillRow(row, GetRow(recNum));
    });
    // Somebody else may have written it.
    if (!m_written.contains(recNum)) NoteForeignChange(recNum, before);
}

void ListCache::Enlist(int recNum) {
    EdListItemHdrTag* header = GetHeader(recNum);
    // Only adds to the count, so callers must subtract the old value before the row is
    // overwritten.
    header->listed = IsUsed(recNum);
    m_used += header->listed;
    // Deleted records and those with a parent number out of range hang below no element, so they
    // never show up as children.
    const bool isPart = header->listed && header->parent > 0 && header->parent < mostRecords;
    m_family.SetParent(recNum, isPart ? header->parent : 0);
}

void ListCache::RowChanged(int recNum) {
    // Must come first: the entries made below depend on the listed mark and the parent that it
    // sets.
    Enlist(recNum);
    if (m_names) m_names->Change(recNum, MakeEntry(CompareInTreeByName, recNum));
    // What can't follow is made anew when it is next asked for.
    m_indexes.remove_if(
        [&](auto& index) { return !index.second.Change(recNum, MakeEntry(index.first, recNum)); });
}

CAbstractEdListElement& ListCache::GetKeyed() {
    if (!m_keyed) m_keyed = EdListInstantiateClass(&m_list, 0, featurePlain);
    return *m_keyed;
}

SortedIndex::Entry ListCache::MakeEntry(const ListOrder& order, int recNum) {
    // The empty entry is what keeps deleted and absent records out of an order.
    if (!GetHeader(recNum)->listed) return {};
    GetKeyed().SetRecNum(recNum);
    return {order.GetKey(*m_keyed), order.shape == ListOrder::tree ? m_family.GetParent(recNum) : 0,
            true};
}

std::vector<SortedIndex::Entry> ListCache::MakeEntries(const ListOrder& order) {
    // Entries stand at their record numbers, with an empty one at 0: three records give four
    // entries.
    std::vector<SortedIndex::Entry> entries(m_fileCount + 1);
    for (int recNum = 1; recNum <= m_fileCount; ++recNum)
        entries[recNum] = MakeEntry(order, recNum);
    return entries;
}

const SortedIndex& ListCache::GetSorted(const ListOrder& order) {
    for (const auto& [known, index] : m_indexes) {
        if (known == order) return index;
    }
    // A std::list keeps its elements in place, so making another order doesn't disturb references
    // to those handed out before.
    return m_indexes.emplace_back(order, SortedIndex(MakeEntries(order))).second;
}

void ListCache::ForgetOrders() {
    m_indexes.clear();
    m_names.reset();
}

int ListCache::FindByName(const char* name, int parent, int except) {
    if (!m_names) m_names = std::make_unique<NameIndex>(MakeEntries(CompareInTreeByName));
    // The index holds sort keys, not names, so the name sought has to become key bytes too.
    return m_names->Find(std::move(SortKey().Add(name)).GetBytes(), parent, except);
}
