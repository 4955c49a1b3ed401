// Documents that are attached to an element follow it: its name, its place, a merge, its deletion.
#include <memory>
#include <optional>

#include "platform/attachdesk/attachments.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"

namespace {

// The elements below this one that have documents; they show the names of all their parents.
template <class Visit>
void ForEachPartWithDocuments(const CAbstractEdListElement& element, Visit visit) {
    if (!element.HasChildren()) return;
    const std::unique_ptr<CAbstractEdListElement> part(element.AllocOne(featurePlain));
    for (const int recNum : element.GetList()->GetCache()->GetDescendants(element.GetRecNum())) {
        part->SetRecNum(recNum);
        if (part->GetHasAttachments()) visit(*part);
    }
}

// Writes nothing else that the caller may have changed in the element.
Util::Status MarkAsHavingDocuments(const CAbstractEdListElement& element) {
    const auto stored =
        EdListInstantiateClass(element.GetList(), element.GetRecNum(), featurePlain);
    if (stored->GetHasAttachments()) return {};
    const ElementWriteLock lock(*stored);
    if (!lock) return ExplainRefusedLock();
    stored->SetHasAttachments(true);
    return stored->WriteToDisk() ? Util::Status() : stored->GetLastFailure(Refusal::notMerged);
}

}  // namespace

void CAbstractEdListElement::UpdateDocManIfNeeded() const {
    if (!GetHasAttachments() && !HasChildren()) return;
    if (!DocManStatusMgr::GetDocManActivatedState()) return;
    const CAbstractEdListElement* old = GetOldEditData();
    const EdListAttachmentContext now(*this);
    std::optional<EdListAttachmentContext> before;
    if (old && old->IsNotNew()) before.emplace(*old);
    if (GetHasAttachments()) now.PersistChangesIfNeeded(before ? &*before : nullptr);
    if (!before || now.ContextInheritedDataChanged(*before)) UpdateDocManForPositionChange();
}

void CAbstractEdListElement::UpdateDocManForPositionChange() const {
    if (!DocManStatusMgr::GetDocManActivatedState()) return;
    if (GetHasAttachments()) EdListAttachmentContext(*this).PersistChangesIfNeeded(nullptr);
    ForEachPartWithDocuments(*this, [](const CAbstractEdListElement& part) {
        EdListAttachmentContext(part).PersistChangesIfNeeded(nullptr);
    });
}

void CAbstractEdListElement::UpdateDocManForMerge(CAbstractEdListElement& target,
                                                  bool force) const {
    if (!force && !GetHasAttachments()) return;
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded() && EdListAttachmentContext(*this).ReflectOVMerge(target)) {
        status = MarkAsHavingDocuments(target);
    }
    if (status.Succeeded()) status = transaction.Commit();
    // A merge that would lose documents doesn't take place.
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (status.Failed() && file) file->GetDatabase().Doom(status);
    status.LogFailure();
}

void CAbstractEdListElement::DeleteFromDocMan(bool) const {
    if (GetHasAttachments()) EdListAttachmentContext(*this).ReflectOVDelete();
}

void CAbstractEdListElement::LockAndChangeAttachmentStatus(bool has) {
    if (!AcquireWriteLock()) return;
    SetHasAttachments(has);
    if (!WriteToDisk()) EdListHandleReturn(ListResult::fail, this, nullptr);
    ReleaseWriteLock();
}
