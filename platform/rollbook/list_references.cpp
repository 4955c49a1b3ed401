#include "platform/rollbook/list_references.h"

#include <set>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"

namespace {

std::set<int> FindNaming(EdListTag& list, const CAbstractEdListElement& element,
                         Util::Status& status) {
    std::set<int> found;
    RecordTable* table = list.GetCache() ? list.GetCache()->GetTable() : nullptr;
    // The number of a new element stands for none.
    if (!table || element.IsNew()) return found;
    status = table->FindNaming(element.GetList()->m_type, element.GetRecNum(), found);
    std::erase_if(found, [&](int recNum) { return list.GetHeader(recNum)->GetDeleted(); });
    return found;
}

bool Replace(EdListTag& list, int recNum, const CAbstractEdListElement& merged,
             const CAbstractEdListElement& survivor) {
    const auto element = EdListInstantiateClass(&list, recNum, featureSingleUser);
    void* record = element->WritableRecord();
    if (!record) return false;
    list.m_info->ForEachReference(record, [&](const OVDataDict& field, void* holder) {
        if (field.GetNamedList() == merged.GetList()->m_type && !field.IsParent() &&
            GetRecordNumber(field, holder) == merged.GetRecNum()) {
            SetRecordNumber(field, holder, survivor.GetRecNum());
        }
    });
    element->SetDirty(userFieldsDirty, rowDataDirty);
    return element->WriteToDisk();
}

}  // namespace

bool IsNamedInLists(const CAbstractEdListElement& element) {
    Util::Status status;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        if (!FindNaming(*EdListListGetEdList(number), element, status).empty()) return true;
        if (status.Failed()) return true;
    }
    return false;
}

Util::Status ReplaceInLists(const CAbstractEdListElement& merged,
                            const CAbstractEdListElement& survivor) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (int number = 1; number <= EdListListHowMany() && status.Succeeded(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        for (const int recNum : FindNaming(list, merged, status)) {
            if (!Replace(list, recNum, merged, survivor)) {
                return Util::Status(Result::fail, CAbstractEdListElement::LastFailure());
            }
        }
    }
    return status.Succeeded() ? transaction.Commit() : status;
}
