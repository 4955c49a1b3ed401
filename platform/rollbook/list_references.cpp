#include "platform/rollbook/list_references.h"

#include <vector>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"

namespace {

// The fields of a list that hold elements of the other one, except what an element is part of.
std::vector<const OVDataDict*> FieldsFor(const EdListTag& list, const EdListTag& named) {
    std::vector<const OVDataDict*> fields;
    if (!list.m_info) return fields;
    for (const OVDataDict& field : *list.m_info) {
        const bool holdsElement =
            field.kind == OVDataDict::element || field.kind == OVDataDict::integer32;
        const bool isParent = field.row == offsetof(EdListItemHdrTag, parent);
        if (holdsElement && field.size == named.m_type && !isParent) fields.push_back(&field);
    }
    return fields;
}

std::vector<int> FindNaming(EdListTag& list, const CAbstractEdListElement& element,
                            Util::Status& status) {
    std::vector<int> found;
    const auto fields = FieldsFor(list, *element.GetList());
    // The number of a new element stands for none.
    if (fields.empty() || !list.GetCache() || element.IsNew()) return found;
    DBMgr::Statement records =
        list.GetCache()->GetTable()->SelectHolding(fields, element.GetRecNum());
    while (records.Next()) {
        const int recNum = RecordTable::GetRecNum(records);
        if (!list.GetHeader(recNum)->GetDeleted()) found.push_back(recNum);
    }
    status = records.GetStatus();
    return found;
}

bool Replace(EdListTag& list, int recNum, const CAbstractEdListElement& merged,
             const CAbstractEdListElement& survivor) {
    const auto element = EdListInstantiateClass(&list, recNum, featureSingleUser);
    void* record = element->WritableRecord();
    if (!record) return false;
    for (const OVDataDict* field : FieldsFor(list, *merged.GetList())) {
        if (GetRecordNumber(*field, record) == merged.GetRecNum()) {
            SetRecordNumber(*field, record, survivor.GetRecNum());
        }
    }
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
