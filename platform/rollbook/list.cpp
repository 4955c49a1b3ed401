/*
 * Keeps a register of the lists that exist and leads each to its cache of records. A list enters
 * the register when constructed and leaves it when destroyed. It has a cache from LoadCache until
 * DropCache; at other times questions about its records get zeros, an empty row, an empty order or
 * -1.
 */
#include "platform/rollbook/list.h"

#include <algorithm>
#include <cstring>

#include "platform/rollbook/list_cache.h"

namespace {

std::vector<EdListTag*>& Lists() {
    // Made at the first call, so lists that are themselves static objects can register in whatever
    // order they are constructed.
    static std::vector<EdListTag*> lists;
    return lists;
}

}  // namespace

EdListTag::EdListTag(const ListDescription& description)
    : m_description(description),
      m_type(description.type),
      m_rowSize(description.rowSize),
      m_nameLength(description.nameLength),
      m_info(description.layout),
      m_orders{{},
               description.orders.view,
               description.orders.name,
               description.orders.number,
               description.orders.qualified},
      m_procedure(description.procedure) {
    Lists().push_back(this);
}

// The lists behind it move up: when the second of three goes, the third becomes number 2.
EdListTag::~EdListTag() { std::erase(Lists(), this); }

Util::Status EdListTag::LoadCache(IDBManager& file, bool mayHaveRecords) {
    m_cache = std::make_unique<ListCache>(*this, file, m_info ? m_description.table : nullptr);
    return m_cache->Load(mayHaveRecords);
}

void EdListTag::DropCache() { m_cache.reset(); }

void EdListTag::UnLoad() {
    if (m_cache) m_cache->ForgetOrders();
}

Util::Status EdListTag::InitCacheBuffer() {
    const Util::Status status = m_cache ? m_cache->Refresh() : Util::Status();
    // The result is dropped; the call is there to have the cache provide the order already now.
    if (status.Succeeded()) GetIndex();
    return status;
}

int EdListTag::GetFileCount() { return m_cache ? m_cache->GetFileCount() : 0; }
int EdListTag::GetTotUsed() { return m_cache ? m_cache->GetTotUsed() : 0; }

// Numbers from 1 to the file count have their own row and others get row 0: with a count of 5,
// both 6 and -1 do.
unsigned char* EdListTag::GetRow(int recNum) {
    if (m_cache) {
        return m_cache->GetRow(recNum > 0 && recNum <= m_cache->GetFileCount() ? recNum : 0);
    }
    // Without a company file every element is an empty one.
    alignas(8) static unsigned char noRow[8192];
    return noRow;
}

ListIndex EdListTag::GetIndex(EdListIndexKind kind) {
    return {m_cache ? m_cache->GetSorted(GetOrder(kind)).GetOrder()
                    : std::make_shared<const std::vector<int>>()};
}

// Places in the cache count from 0 and positions from 1, so place 0 becomes 1; -1 means absent.
int EdListTag::GetIndexPosition(int recNum, EdListIndexKind kind) {
    const int place = m_cache ? m_cache->GetSorted(GetOrder(kind)).GetPlace(recNum) : -1;
    return place < 0 ? -1 : place + 1;
}

int EdListListHowMany() { return static_cast<int>(Lists().size()); }

EdListTag* EdListListGetEdList(int number) {
    return number >= 1 && number <= EdListListHowMany() ? Lists()[number - 1] : nullptr;
}

EdListTag* EdListTypeToList(int type) {
    for (EdListTag* list : Lists()) {
        if (list->m_type == type) return list;
    }
    return nullptr;
}

int EdListListGetID(const char* name) {
    for (const EdListTag* list : Lists()) {
        if (std::strcmp(list->m_description.name, name) == 0) return EdListListGetIDFromList(list);
    }
    return 0;
}

// Compares addresses alone, so null or a list that isn't registered gives 0.
int EdListListGetIDFromList(const EdListTag* list) {
    const auto found = std::find(Lists().begin(), Lists().end(), list);
    return found == Lists().end() ? 0 : static_cast<int>(found - Lists().begin()) + 1;
}
