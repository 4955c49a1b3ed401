#include "platform/rollbook/list_cache.h"

#include <sys/mman.h>

#include <algorithm>
#include <cstring>
#include <new>

#include "platform/rollbook/element.h"

ListCache::ListCache(EdListTag& list, IDBManager& file, const char* table)
    : m_list(list), m_file(file), m_rowSize(list.m_rowSize) {
    // Address space for every row that there can ever be. Pages that nobody writes to cost nothing.
    // Behind the rows of a short list begin large pages, which are had faster.
    constexpr std::size_t shortList = 256 * 1024, largePage = 2 * 1024 * 1024;
    m_spaceSize = m_rowSize * mostRecords + largePage;
    void* space = mmap(nullptr, m_spaceSize, PROT_READ | PROT_WRITE,
                       MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (space == MAP_FAILED) throw std::bad_alloc();
    m_space = static_cast<unsigned char*>(space);
    m_rows =
        m_space + largePage - (reinterpret_cast<std::uintptr_t>(space) + shortList) % largePage;
    madvise(m_rows + shortList, m_rowSize * mostRecords - shortList, MADV_HUGEPAGE);
    if (!table) return;
    m_table = std::make_unique<RecordTable>(file, table, *list.m_info);
    for (const OVDataDict& field : *list.m_info) {
        if (field.IsBesideRow()) m_texts.push_back(field.row);
    }
}

ListCache::~ListCache() {
    for (auto& element : m_compared) element.reset();
    for (int recNum = 0; recNum <= m_fileCount; ++recNum) FreeTexts(recNum);
    munmap(m_space, m_spaceSize);
}

Util::Status ListCache::Load() {
    if (!m_table) return {};
    if (const Util::Status status = m_table->Create(); status.Failed()) return status;
    m_foreignChanges = m_file.GetDatabase().ForeignChanges();
    return TakeRows(m_table->SelectAll(), [&](int recNum, const DBMgr::Statement& row) {
        TakeRow(row);
        m_fileCount = recNum;
        m_used += GetHeader(recNum)->listed = IsUsed(recNum);
    });
}

template <class Take>
Util::Status ListCache::TakeRows(DBMgr::Statement rows, Take take) {
    while (rows.Next()) {
        const int recNum = RecordTable::GetRecNum(rows);
        if (recNum == 0) {
            return Util::Status(Result::fail,
                                "The company file is damaged: it has a record with an impossible"
                                " number. Open your latest backup copy instead.");
        }
        take(recNum, rows);
    }
    return rows.GetStatus();
}

Util::Status ListCache::Refresh() {
    if (!m_table) return {};
    DBMgr::Database& database = m_file.GetDatabase();
    if (!database.InTransaction()) m_written.clear();
    const std::int64_t foreignChanges = database.ForeignChanges();
    if (foreignChanges == m_foreignChanges) return {};
    Util::Status status = TakeRows(
        m_table->SelectChangedAfter(m_lastChange),
        [&](int recNum, const DBMgr::Statement& row) { ChangeRow(recNum, [&] { TakeRow(row); }); });
    if (status.Succeeded()) m_foreignChanges = foreignChanges;
    return status;
}

void ListCache::FreeTexts(int recNum) {
    for (const int place : m_texts) delete[] * reinterpret_cast<char**>(GetRow(recNum) + place);
}

void ListCache::TakeRow(const DBMgr::Statement& selected) {
    unsigned char* row = GetRow(RecordTable::GetRecNum(selected));
    m_table->FillRow(selected, row);
    const auto* header = reinterpret_cast<EdListItemHdrTag*>(row);
    m_lastChange = std::max(m_lastChange, header->change);
    m_isTree |= header->parent != 0;
}

void ListCache::OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) {
    DBMgr::Database& database = m_file.GetDatabase();
    if (rolledBack->m_database != &database) return;
    for (const int recNum : m_written) {
        DBMgr::Statement row = m_table->SelectOne(recNum);
        const bool exists = row.Next();
        ChangeRow(recNum, [&] {
            FreeTexts(recNum);
            std::memset(GetRow(recNum), 0, m_rowSize);
            if (exists) m_table->FillRow(row, GetRow(recNum));
        });
    }
    while (m_fileCount > 0 && GetHeader(m_fileCount)->change == 0) --m_fileCount;
}

auto ListCache::SortsBefore(int kind) {
    for (auto& element : m_compared) {
        if (element) continue;
        element.reset(ListData::Pointer<CAbstractEdListElement>(
            m_list.Send(ELMSG_NEW_ELEMENT, 0, 0, featurePlain)));
    }
    const EdListTag::Compare compare =
        m_list.m_orders[kind] ? m_list.m_orders[kind] : m_list.m_orders[indexView];
    return [this, compare](int a, int b) {
        m_compared[0]->SetRecNum(a);
        m_compared[1]->SetRecNum(b);
        const int order = compare(m_compared[0].get(), m_compared[1].get());
        return order != 0 ? order < 0 : a < b;
    };
}

bool ListCache::HasChildren(int recNum) const {
    if (!m_isTree) return false;
    for (int other = 1; other <= m_fileCount; ++other) {
        if (GetHeader(other)->parent == recNum && IsUsed(other)) return true;
    }
    return false;
}

void ListCache::RowChanged(int recNum, bool wasListed) {
    const bool isUsed = IsUsed(recNum);
    GetHeader(recNum)->listed = isUsed;
    m_used += isUsed - wasListed;
    m_isTree |= GetHeader(recNum)->parent != 0;
    // The parts of an element move with it.
    const bool movesOthers = HasChildren(recNum);
    for (int kind = indexView; kind <= indexQualified; ++kind) {
        Order& order = m_orders[kind];
        if (movesOthers) order.reset();
        if (!order) continue;
        // Somebody may be walking the order as it was.
        if (order.use_count() > 1) order = std::make_shared<std::vector<int>>(*order);
        if (wasListed) std::erase(*order, recNum);
        if (isUsed) {
            order->insert(std::lower_bound(order->begin(), order->end(), recNum, SortsBefore(kind)),
                          recNum);
        }
    }
}

ListIndex ListCache::GetIndex(EdListIndexKind kind) {
    Order& order = m_orders[kind];
    if (!order) {
        auto sorted = std::make_shared<std::vector<int>>();
        sorted->reserve(m_used);
        for (int recNum = 1; recNum <= m_fileCount; ++recNum) {
            if (IsUsed(recNum)) sorted->push_back(recNum);
        }
        if (sorted->size() > 1) std::sort(sorted->begin(), sorted->end(), SortsBefore(kind));
        order = std::move(sorted);
    }
    return order;
}
