/*
 * Finds, checks and rewrites the record numbers by which elements name elements of other lists,
 * guided by the lists' layout tables. FindNaming searches a list's cache table for those that name
 * an element, NamedBy collects what one record names, and NameInstead overwrites matching fields.
 * Changes to naming elements take the write lock first, then the writable record, and end with
 * SetDirty and WriteToDisk. ForgetDeletedElements changes only the record in memory and leaves
 * writing to its caller.
 */
#include "platform/rollbook/list_references.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"

namespace {

// An empty set has two meanings, that nothing names the element or that the list couldn't be read,
// so callers must look at the status as well. Where there is nothing to search, the status stays
// as it came in.
std::set<int> FindNaming(EdListTag& list, const CAbstractEdListElement& element,
                         Util::Status& status) {
    std::set<int> found;
    ListCache* cache = list.GetCache();
    // The number of a new element stands for none.
    if (!cache || !cache->GetTable() || element.IsNew()) return found;
    // The rows must be as new as what is found.
    status = cache->Refresh();
    if (status.Failed()) return found;
    status = cache->GetTable()->FindNaming(element.GetList()->m_type, element.GetRecNum(), found);
    // The table may still have rows of deleted elements, and what these name must not count.
    std::erase_if(found, [&](int recNum) { return list.GetHeader(recNum)->GetDeleted(); });
    return found;
}

// A list, and a record number in it.
using Named = std::pair<int, std::int64_t>;

// What a record is part of stays.
void NameInstead(EdListTag& list, void* record, const Named& former, int recNum) {
    list.m_info->ForEachReference(record, [&](const OVDataDict& field, void* holder) {
        // The list is compared as well as the number, because record 12 of one list has nothing to
        // do with record 12 of another.
        if (field.GetNamedList() == former.first && !field.IsParent() &&
            GetRecordNumber(field, holder) == former.second) {
            SetRecordNumber(field, holder, recNum);
        }
    });
}

bool Replace(EdListTag& list, int recNum, const CAbstractEdListElement& merged,
             const CAbstractEdListElement& survivor,
             const std::function<bool(const CAbstractEdListElement&)>& test) {
    const auto element = EdListInstantiateClass(&list, recNum, featurePlain);
    // An element that the test turns down counts as done; false is kept for failures, whose reason
    // ReplaceInLists reads from LastFailure.
    if (test && !test(*element)) return true;
    // The lock lives until the function returns, so it covers reading the record, changing it and
    // writing it.
    const ElementWriteLock lock(*element);
    if (!lock) return element->Succeeded(ExplainRefusedLock());
    void* record = element->WritableRecord();
    if (!record) return element->Succeeded(Refuse(Refusal::unreadable));
    // The survivor has named the other one, not itself.
    const bool isSurvivor = &list == survivor.GetList() && recNum == survivor.GetRecNum();
    // When 12 takes the place of 7, a record that names 7 gets 12. Record 12 itself, if it names
    // 7, gets 0, or else it would name itself.
    const int named = isSurvivor ? 0 : survivor.GetRecNum();
    NameInstead(list, record, {merged.GetList()->m_type, merged.GetRecNum()}, named);
    // The fields were changed through a bare pointer, so the element has to be told before it is
    // written.
    element->SetDirty(userFieldsDirty, rowDataDirty);
    return element->WriteToDisk();
}

// The elements that the record names; what it is part of is none of them.
std::set<Named> NamedBy(const CAbstractEdListElement& element) {
    std::set<Named> named;
    const void* record = element.GetDiskDataPtr();
    if (!record) return named;
    element.GetList()->m_info->ForEachReference(
        record, [&](const OVDataDict& field, const void* holder) {
            const std::int64_t recNum = GetRecordNumber(field, holder);
            // A 0 is an empty field. As the answer is a set, two fields that name the same element
            // give one entry.
            if (recNum != 0 && !field.IsParent()) named.emplace(field.GetNamedList(), recNum);
        });
    return named;
}

}  // namespace

bool IsNamedInLists(const CAbstractEdListElement& element) {
    return CheckNotNamedInLists(element).Failed();
}

Util::Status CheckNotNamedInLists(const CAbstractEdListElement& element) {
    Util::Status status;
    // Null for an element without this interface, and then no list is passed over.
    const auto* lenient = dynamic_cast<const MayStayNamed*>(&element);
    for (int number = 1; number <= EdListListHowMany() && status.Succeeded(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        if (lenient && lenient->MayStayNamedIn(*list)) continue;
        const std::set<int> naming = FindNaming(*list, element, status);
        // If the search failed with nothing found, the loop's condition ends the walk and the
        // failure is returned below, so an unreadable list doesn't pass for one without names.
        if (naming.empty()) continue;
        // The set is sorted, so the refusal tells of the naming element with the lowest record
        // number in the first list that has one.
        return Refuse(Refusal::namedElsewhere,
                      EdListInstantiateClass(list, *naming.begin(), featurePlain)->GetName(), list);
    }
    return status;
}

Util::Status CheckNamedElements(const CAbstractEdListElement& element) {
    for (const auto& named : NamedBy(element)) {
        EdListTag* list = EdListTypeToList(named.first);
        if (!list || !list->GetCache()) continue;
        if (const Util::Status status = list->GetCache()->Refresh(); status.Failed()) return status;
        // A number too large for a record becomes 0 before it is narrowed, so that the cast can't
        // turn it into the number of some other element.
        const int recNum = named.second < mostRecords ? static_cast<int>(named.second) : 0;
        if (EdListHasElement(list, recNum)) continue;
        // What a damaged file has had all along keeps nobody from changing other fields.
        if (element.IsNotNew() &&
            NamedBy(*EdListInstantiateClass(element.GetList(), element.GetRecNum(), featurePlain))
                .contains(named)) {
            // The element made anew from the list shows the stored record. A name that is in both
            // is let through; one that has only now been put into the record is refused below.
            continue;
        }
        const auto gone = EdListInstantiateClass(list, recNum, featurePlain);
        return Refuse(Refusal::namesDeleted, gone ? gone->GetName() : "", list);
    }
    return {};
}

std::vector<std::string> ForgetDeletedElements(CAbstractEdListElement& element) {
    std::vector<std::string> forgotten;
    for (const Named& named : NamedBy(element)) {
        EdListTag* list = EdListTypeToList(named.first);
        const int recNum = static_cast<int>(named.second);
        // A field is emptied only when the list could be consulted and doesn't have the element.
        // If the list is unknown, has no cache or can't be refreshed, the name stays.
        if (!list || !list->GetCache() || list->GetCache()->Refresh().Failed() ||
            EdListHasElement(list, recNum)) {
            continue;
        }
        forgotten.push_back(EdListInstantiateClass(list, recNum, featurePlain)->GetName());
        // All fields that hold this pair are emptied at once. The pairs were collected before the
        // loop, so changing the record doesn't disturb it.
        NameInstead(*element.GetList(), element.WritableRecord(), named, 0);
    }
    return forgotten;
}

int GetParentOfRecord(const CAbstractEdListElement& element) {
    const void* record = element.GetDiskDataPtr();
    for (const OVDataDict& field : *element.GetList()->m_info) {
        // The first parent field in the layout table decides. Without a record or such a field the
        // answer is 0.
        if (record && field.IsParent()) return static_cast<int>(GetRecordNumber(field, record));
    }
    return 0;
}

Util::Status GetNaming(EdListTag& list, const CAbstractEdListElement& named,
                       std::vector<int>& found) {
    Util::Status status;
    // FindNaming sorts by record number, and this map sorts by place in the list: record 4 at
    // position 9 and record 7 at position 2 come out as 7, 4. It relies on each record having a
    // position of its own. The result is added to what the caller's vector already has.
    std::map<int, int> byPosition;
    for (const int recNum : FindNaming(list, named, status)) {
        byPosition[list.GetIndexPosition(recNum)] = recNum;
    }
    for (const auto& [position, recNum] : byPosition) found.push_back(recNum);
    return status;
}

std::string NameOfFirstNaming(EdListTag& list, const CAbstractEdListElement& named) {
    std::vector<int> found;
    if (GetNaming(list, named, found).Failed() || found.empty()) return "";
    return EdListInstantiateClass(&list, found.front(), featurePlain)->GetName();
}

Util::Status ReplaceInLists(const CAbstractEdListElement& merged,
                            const CAbstractEdListElement& survivor,
                            const std::function<bool(const CAbstractEdListElement&)>& test) {
    // Commit is reached only after every list was read and every element written or passed over.
    // Each failure leaves before it, which is what makes the replacement all or none.
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (int number = 1; number <= EdListListHowMany() && status.Succeeded(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        for (const int recNum : FindNaming(list, merged, status)) {
            if (!Replace(list, recNum, merged, survivor, test)) {
                return Util::Status(Result::fail, CAbstractEdListElement::LastFailure());
            }
        }
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

template <class Visit>
void NamingFields::ForEachPlace(EdListTag& list, void* record, Visit visit) {
    std::map<const OVDataDict*, int> counts;
    // A field that occurs several times in a record is told apart by a count from 0: three
    // occurrences give the places 0, 1 and 2. A place is found again only while the record keeps
    // their order.
    list.m_info->ForEachReference(record, [&](const OVDataDict& field, void* holder) {
        visit(Place(&field, counts[&field]++), holder);
    });
}

// Has to be built while the fields still name the element, before a deletion empties them. The
// writable records are only read here, so no lock is taken and nothing is written.
NamingFields::NamingFields(const CAbstractEdListElement& named) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        Util::Status status;
        for (const int recNum : FindNaming(*list, named, status)) {
            const auto element = EdListInstantiateClass(list, recNum, featurePlain);
            void* record = element->WritableRecord();
            if (!record) continue;
            Naming& naming = m_all.emplace_back(Naming{list, recNum, {}});
            ForEachPlace(*list, record, [&](const Place& place, void* holder) {
                const OVDataDict& field = *place.first;
                if (field.GetNamedList() == named.GetList()->m_type && !field.IsParent() &&
                    GetRecordNumber(field, holder) == named.GetRecNum()) {
                    naming.places.push_back(place);
                }
            });
        }
        // A failure in one list is logged and the walk goes on, so the fields of the other lists
        // are still remembered.
        status.LogFailure();
    }
}

bool NamingFields::Give(const Naming& naming, const CAbstractEdListElement& restored) {
    const auto element = EdListInstantiateClass(naming.list, naming.recNum, featurePlain);
    // An element that has gone since has no field to fill, which is no refusal.
    if (element->IsGone()) return true;
    const ElementWriteLock lock(*element);
    void* record = lock ? element->WritableRecord() : nullptr;
    if (!record) return false;
    bool isChanged = false;
    ForEachPlace(*naming.list, record, [&](const Place& place, void* holder) {
        // Only a remembered place that is empty now gets the element back. If places 0 and 2 were
        // remembered and 2 has been given another element since, only 0 is filled.
        if (std::ranges::count(naming.places, place) == 0 ||
            GetRecordNumber(*place.first, holder) != 0) {
            return;
        }
        // The number is that of the restored element, which needn't be the one it had before.
        SetRecordNumber(*place.first, holder, restored.GetRecNum());
        isChanged = true;
    });
    if (!isChanged) return true;
    element->SetDirty(userFieldsDirty, rowDataDirty);
    return element->WriteToDisk();
}

std::vector<std::string> NamingFields::GiveTo(const CAbstractEdListElement& restored) const {
    std::vector<std::string> refused;
    for (const Naming& naming : m_all) {
        // Each element is written by itself, without a common transaction: a refused one is
        // reported by name and the others still get their fields back.
        if (Give(naming, restored)) continue;
        refused.push_back(
            EdListInstantiateClass(naming.list, naming.recNum, featurePlain)->GetName());
    }
    return refused;
}
