// Documents that are attached to an element follow it: its name, its place, a merge, its deletion.
#include <memory>
#include <optional>

#include "platform/attachdesk/attachments.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"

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

}  // namespace

void CAbstractEdListElement::UpdateDocManIfNeeded() const {
    const CAbstractEdListElement* old = GetOldEditData();
    const AttachmentContext now(*this);
    std::optional<AttachmentContext> before;
    if (old && old->IsNotNew()) before.emplace(*old);
    if (GetHasAttachments()) now.PersistChangesIfNeeded(before ? &*before : nullptr);
    if (!before || now.ContextInheritedDataChanged(*before)) UpdateDocManForPositionChange();
}

void CAbstractEdListElement::UpdateDocManForPositionChange() const {
    if (GetHasAttachments()) AttachmentContext(*this).PersistChangesIfNeeded(nullptr);
    ForEachPartWithDocuments(*this, [](const CAbstractEdListElement& part) {
        AttachmentContext(part).PersistChangesIfNeeded(nullptr);
    });
}

void CAbstractEdListElement::UpdateDocManForMerge(CAbstractEdListElement& target) const {
    if (GetHasAttachments()) AttachmentContext(*this).ReflectOVMerge(target);
}

void CAbstractEdListElement::DeleteFromDocMan(bool) const {
    if (GetHasAttachments()) AttachmentContext(*this).ReflectOVDelete();
}

void CAbstractEdListElement::LockAndChangeAttachmentStatus(bool has) {
    LockReturnInfoType info;
    if (!AcquireWriteLock(&info)) return;
    SetHasAttachments(has);
    if (!WriteToDisk()) EdListHandleReturn(ListResult::fail, this, nullptr);
    ReleaseWriteLock();
}
