// How an element leaves its list. Whatever was asked before, it is the transaction that deletes the
// element which makes sure that nothing uses it: no other user can come between the two.
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_parts.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

Util::Status CAbstractEdListElement::CheckMayBeDeleted(bool inUseChecked) {
    // Any list and any preference may have come to name the element.
    if (const Util::Status status = EdListTakeOverChanges(); status.Failed()) return status;
    if (IsGone()) return Refuse(Refusal::deletedMeanwhile);
    if (!inUseChecked && InUse(false)) return Refuse(Refusal::inUse, GetName());
    if (!IsOKToDelete() || (GetMarkedForDeletion() && Result::Failed(IsDeferredDeleteOK()))) {
        return Refuse(Refusal::mustStay, GetName());
    }
    return HasChildren() ? RefuseForParts(*this) : Util::Status();
}

Util::Status RefuseForParts(CAbstractEdListElement& element) {
    char text[CAbstractEdListElement::resultTextSize] = "";
    Util::TString help;
    short focus = 0;
    return element.GetErrorStringForResult(elementHasParts, text, help, focus)
               ? Util::Status(Result::fail, text)
               : Refuse(Refusal::hasParts);
}

bool CAbstractEdListElement::DeleteElement(bool inUseChecked, bool, DeleteState) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    LastFailure().clear();
    if (IsNew() || !file) return false;
    const ElementWriteLock lock(*this);
    if (!lock) return Succeeded(ExplainRefusedLock());
    // The lock has found that its record was rolled back.
    if (IsNew()) return Succeeded(Refuse(Refusal::deletedMeanwhile));
    // What the caller found out before the transaction may no longer be true.
    inUseChecked = inUseChecked && file->GetDatabase().InTransaction();
    {
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = CheckMayBeDeleted(inUseChecked);
        if (status.Failed()) {
            // Nothing is written that a rollback would have to take back.
            if (transaction.GetStatus().Succeeded()) transaction.Commit().LogFailure();
            return Succeeded(status);
        }
        // What was entered and not saved is no part of the record that goes.
        DropChanges();
        if (ReadFromDisk() && Delete()) {
            CNotifyDataEdListElement{elementDeleted, m_list, this}.NotifyAll();
            // By now what can't be without the element has gone with it.
            status = CheckNotNamedInLists(*this);
        } else {
            status = GetLastFailure(Refusal::notDeleted);
        }
        if (status.Succeeded()) status = transaction.Commit();
        if (!Succeeded(status)) {
            DropChanges();
            SetRefDataPtr(nullptr);
            return false;
        }
    }
    DeleteFromDocMan(false);
    return true;
}

bool CAbstractEdListElement::Delete() {
    const ResultCode result = SetDeleted(true);
    return Succeeded(Result::Failed(result) ? Refuse(result) : StoreRecord());
}
