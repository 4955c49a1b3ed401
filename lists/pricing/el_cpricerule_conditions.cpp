/*
 * Copies, compares and merges the maps in which a price rule keeps its conditions, their values
 * and its custom prices. The three containers share the same helpers: a copy is renumbered from 0,
 * a comparison goes by order and not by index, and a merge removes an entry only where both ids
 * occur. A condition also decides in which column of an entity an id stands, so a change of its
 * type or column moves the ids of the values that it already has.
 */
#include "lists/pricing/el_cpricerule_conditions.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "lists/items/el_citem.h"

namespace {

template <class Entry>
std::map<int, Entry> Renumbered(const std::map<int, Entry>& entries) {
    // Entries at 0, 2 and 5 end up at 0, 1 and 2, since the size before each insertion is the next
    // free index.
    std::map<int, Entry> copy;
    for (const auto& [index, entry] : entries) {
        copy.emplace_hint(copy.end(), static_cast<int>(copy.size()), entry);
    }
    return copy;
}

// Whether both begin with the same `count` entries, whatever their indexes.
template <class Entry>
bool BeginAlike(const std::map<int, Entry>& a, const std::map<int, Entry>& b, int count) {
    // Both maps must hold at least `count` entries, as nothing here stops at their ends.
    return std::equal(a.begin(), std::next(a.begin(), count), b.begin(),
                      [](const auto& x, const auto& y) { return x.second == y.second; });
}

// Drops the entry of one id if there is one of the other too.
template <class Entry>
bool DropFirst(std::map<int, Entry>& entries, int merged, int survivor, auto getId) {
    const auto has = [&](int id) {
        return std::ranges::any_of(entries, [&](const auto& e) { return getId(e.second) == id; });
    };
    if (!has(merged) || !has(survivor)) return false;
    // With ids 7, 9, 7 and 7 merged into 9, both entries of 7 go and 9 moves from index 1 to 0.
    std::erase_if(entries, [&](const auto& entry) { return getId(entry.second) == merged; });
    entries = Renumbered(entries);
    return true;
}

}  // namespace

int CEntity::GetId() const {
    // SetId leaves at most one column filled, so the first that isn't 0 holds the id.
    const auto found = std::ranges::find_if(ids, [](int id) { return id != 0; });
    return found == std::end(ids) ? 0 : *found;
}

void CEntity::SetId(int id, PriceCondition::IdKind kind) {
    // Without this, an id moved to another list would also stay in its old column, where GetId
    // might find it first.
    std::ranges::fill(ids, 0);
    ids[kind] = id;
}

CEntityCollection::CEntityCollection(const CEntityCollection& other)
    : m_entities(Renumbered(other.m_entities)) {}

CEntityCollection& CEntityCollection::operator=(const CEntityCollection& other) {
    m_entities = Renumbered(other.m_entities);
    return *this;
}

bool CEntityCollection::operator==(const CEntityCollection& other) const {
    const int count = GetLastValidEntityCount();
    return count == other.GetLastValidEntityCount() &&
           BeginAlike(m_entities, other.m_entities, count);
}

int CEntityCollection::GetLastValidEntityCount() const {
    // Searches from the back. Ids 5, 0, 8, 0 without texts give 3: the gap in the middle counts,
    // the empty end doesn't.
    const auto last = std::find_if(m_entities.rbegin(), m_entities.rend(),
                                   [](const auto& entry) { return entry.second != CEntity(); });
    return static_cast<int>(std::distance(last, m_entities.rend()));
}

bool CEntityCollection::DropMerged(int merged, int survivor) {
    return DropFirst(m_entities, merged, survivor, std::mem_fn(&CEntity::GetId));
}

void CEntityCollection::SetEntityValue(int index, const char* text) {
    // The text must not be null. At most 3999 bytes of it are read and kept.
    GetEntity(index)->value = std::string(text, strnlen(text, CEntity::longestValue));
}

bool CEntitiesMgr::operator==(const CEntitiesMgr& other) const {
    return m_type == other.m_type && m_column == other.m_column && m_operator == other.m_operator &&
           CEntityCollection::operator==(other);
}

PriceCondition::IdKind CEntitiesMgr::GetIdKind() const {
    using namespace PriceCondition;
    constexpr struct {
        Type type;
        Column column;
        IdKind ids;
    } subjects[] = {
        {items, chosen, ofItem},           {items, preferredVendor, ofName},
        {items, category, ofCategory},     {customers, chosen, ofName},
        {customers, kind, ofCustomerType}, {site, chosen, ofSite},
        {salesRep, chosen, ofSalesRep},    {jobType, chosen, ofJobType},
        {classOfLine, chosen, ofClass},
    };
    for (const auto& subject : subjects) {
        if (subject.type == m_type && subject.column == m_column) return subject.ids;
    }
    // Pairs outside the table, such as items by kind or a custom field, end here.
    return ofNoList;
}

void CEntitiesMgr::SetSubject(short type, short column) {
    m_type = type;
    m_column = column;
    // Type and column must be set before this, as GetIdKind reads them. An id survives a pair that
    // has no list, because ofNoList has a column too.
    for (auto& [index, entity] : m_entities) entity.SetId(entity.GetId(), GetIdKind());
}

CEntityMgrCollection::CEntityMgrCollection(const CEntityMgrCollection& other)
    : m_conditions(Renumbered(other.m_conditions)) {}

CEntityMgrCollection& CEntityMgrCollection::operator=(const CEntityMgrCollection& other) {
    m_conditions = Renumbered(other.m_conditions);
    return *this;
}

bool CEntityMgrCollection::operator==(const CEntityMgrCollection& other) const {
    // The equal counts are what BeginAlike relies on. Unlike empty values, empty conditions at the
    // end do count.
    return GetMgrCount() == other.GetMgrCount() &&
           BeginAlike(m_conditions, other.m_conditions, GetMgrCount());
}

CPerItemManager::CPerItemManager(const CPerItemManager& other)
    : m_items(Renumbered(other.m_items)) {}

CPerItemManager& CPerItemManager::operator=(const CPerItemManager& other) {
    m_items = Renumbered(other.m_items);
    return *this;
}

bool CPerItemManager::operator==(const CPerItemManager& other) const {
    return GetPerItemsCount() == other.GetPerItemsCount() &&
           BeginAlike(m_items, other.m_items, GetPerItemsCount());
}

bool CPerItemManager::DropMerged(int merged, int survivor) {
    // The survivor keeps its own custom price; that of the merged item is lost.
    return DropFirst(m_items, merged, survivor, std::mem_fn(&CPerItem::recNum));
}

CItem CPerItemManager::GetItem(int index, FeatureType feature) {
    return CItem(GetRecNum(index), feature);
}

void CPerItemManager::SetItem(int index, const CItem& item) { SetRecNum(index, item.GetRecNum()); }
