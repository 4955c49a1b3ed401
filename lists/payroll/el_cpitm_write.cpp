// Writing a payroll item: the locks that it takes, and what is written with it.
#include <optional>

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;

namespace {

// For the steps of a write that can't answer a failure themselves.
void FailTheWriteOn(ResultCode result, CCPayItem& item) {
    if (!Result::Failed(result)) return;
    ActiveDatabase().Doom(result == Result::fail ? item.GetLastFailure(Refusal::restNotSaved)
                                                 : Refuse(result, item));
}

}  // namespace

bool CCPayItem::AcquireAdditionalWriteLocks(LockReturnInfoType* lockInfo) {
    if (!m_payrollFeature.LockFeature(lockInfo, true)) return false;
    if (LockPaymentTemplate(lockInfo)) return true;
    m_payrollFeature.UnlockFeature();
    return false;
}

bool CCPayItem::ApplyAdditionalWriteLocks(CAbstractEdListElement& other) {
    return Util::Ops::Verify(static_cast<CCPayItem&>(other).m_payrollFeature.IsLocked(),
                             "pPayItem->m_payrollFeature.IsLocked()") &&
           m_payrollFeature.LockFeature(nullptr, true);
}

void CCPayItem::ReleaseAdditionalWriteLocks() {
    m_payrollFeature.UnlockFeature();
    m_templateLock.Release();
}

bool CCPayItem::CheckForPayrollLock() const {
    return CheckForWriteLock() &&
           (m_payrollFeature.IsLocked() || OVPLock().LockFeature(nullptr, true));
}

void CCPayItem::UpdatePaymentTemplate() {
    if (!IsPaymentTemplateUpdateNeeded()) return;
    FailTheWriteOn(UpdateTemplateDetails(GetStateID(), GetTaxAuthority()), *this);
}

void CCPayItem::CopyUserFields(void* to, const void* from) {
    ListElement::CopyUserFields(to, from);
    static_cast<Record*>(to)->edit = static_cast<const Record*>(from)->edit;
}

ResultCode CCPayItem::DuplicateItself(const CAbstractEdListElement& source) {
    // The payroll service knows each item by a number of its own.
    const std::uint16_t serviceID = GetPayrollServiceID();
    const ResultCode result = ListElement::DuplicateItself(source);
    if (Result::Failed(result)) return result;
    Loaded()->payrollServiceID = serviceID;
    // What the source has from its payment template, the copy has from there too.
    const auto& item = static_cast<const CCPayItem&>(source);
    Loaded()->edit.payee = item.GetPayeeEdit(item.ReadRecNum(placeOfPaymentTemplate));
    return result;
}

bool CCPayItem::WriteToDisk(int writeFlags) {
    ReplaceLostAccounts();
    // A template that is made for it goes when it can't be written.
    std::optional<DBMgr::DMTransactionHelper> withTemplate;
    if (DropLostTemplate()) {
        withTemplate.emplace();
        if (Result::Failed(SetupPaymentTemplate())) return false;
    }
    EdListRefreshList(GetPaymentTemplateListPtr()).LogFailure();
    // Without the lock, a change by others has to be told first.
    if (IsWriteLocked()) CatchUpWithFile();
    FollowPaymentTemplate();
    // Only what was entered for the item still differs.
    if (DiffersFromPaymentTemplate() && !LockPaymentTemplate()) {
        return Succeeded(ExplainRefusedLock());
    }
    const bool isWritten = ListElement::WriteToDisk(writeFlags);
    if (isWritten) {
        NoteSavedPayee(ActiveDatabase().InTransaction() ? GetList()->GetCache()->Watch(GetRecNum())
                                                        : nullptr);
    }
    // Only with the other locks does it outlive the write.
    if (!m_payrollFeature.IsLocked()) m_templateLock.Release();
    return isWritten && (!withTemplate || Succeeded(withTemplate->Commit()));
}

CCPayItem::KeptEdit CCPayItem::KeepEdit() const {
    const Record* record = ReadFromDisk() ? Loaded() : nullptr;
    if (!record) return {};
    const auto* before = static_cast<const Record*>(GetUnchangedRecord());
    return {IsNew() ? Record() : before ? *before : *record, *record, IsDirty()};
}

void CCPayItem::RepeatEdit(KeptEdit edit) {
    KeepUnchangedRecord();
    Record* record = Writable();
    if (!record) return;
    GetList()->m_info->TakeOver(&edit.after, &edit.before, record);
    CopyUserFields(record, &edit.after);
    if (edit.isDirty) SetDirty(userFieldsDirty, recordDataDirty);
}

void CCPayItem::FillListRecord() const {
    Record* record = IsValid() ? const_cast<CCPayItem*>(this)->Writable() : nullptr;
    if (!record) return;
    const Record stored = *record;
    record->Normalize(false, false, false, true);
    m_wasNormalized = !GetLayout().AreEqual(&stored, record);
    // What the row remembers of the item's law holds as long as that is the same one.
    Row& row = *const_cast<Row*>(GetRow());
    if (row.type != record->type || row.state != record->state ||
        row.locality != record->locality || row.special != record->special ||
        row.isEmployeeRec != record->isEmployeeRec || row.futaCredit != record->futaCredit) {
        row.isOnServiceKnown = false;
    }
    ListElement::FillListRecord();
}

void CCPayItem::WriteExtraData() {
    // The file gets what the row has.
    if (std::exchange(m_wasNormalized, false)) SetDirty(userFieldsDirty, rowDataDirty);
    // A save comes to it in ElementWritten.
    if (!IsBeingSaved()) UpdatePaymentTemplate();
}

void CCPayItem::ElementWritten(bool, void* editState) {
    UpdatePaymentTemplate();
    if (auto* state = static_cast<CCPayItemEditStateType*>(editState)) {
        FailTheWriteOn(state->OnItemWritten(*this), *this);
    }
}

struct CCPayItem::Finished {
    bool hadServiceID;
    Record entered, completed;
    int serviceID = 0;
};

// What code has made another item gets what that needs. What it has entered for that stays.
void CCPayItem::BecomeOtherKind() {
    const auto* before = static_cast<const CCPayItem*>(GetStoredData());
    Record& record = *Writable();
    if (!record.edit.hasQuantity) record.basedOnQuantity = GetTypeInfo().GetBasedOnQuantity();
    const auto offered = CPayItemTaxTrackingList::Instance().GetPickList(record.type);
    if (record.type != before->GetPayItemType() &&
        !(record.edit.hasTracking && offered && offered->Find(record.w2Tracking))) {
        record.w2Tracking = record.type == PAYITEM_ADDITION ? W2_COMPENSATION : W2_NONE;
    }
    // The law has the last word.
    FixDiskRecord();
}

void CCPayItem::FinishSeparateEdit(FormWinTag*, bool, void*) {
    Record* record = Writable();
    if (!record) return;
    auto finished = std::make_shared<Finished>(Finished{GetPayrollServiceID() != 0, *record, {}});
    if (IsNew()) {
        FixDiskRecord();
        // Another user may be working on an account.
        if (record->LacksAccount()) FailTheWriteOn(Result::fail, *this);
    } else if (IsOfOtherKind() && !EdListIsRestored(*this)) {
        BecomeOtherKind();
    } else {
        // What an undo brings back was complete.
        record->Normalize(false, false, false, true);
    }
    record->edit.hasTracking = record->edit.hasQuantity = false;
    // The wizard has seen to the template before; code may leave it to the save.
    if (NeedsOtherPaymentTemplate()) {
        const ResultCode result = SetupPaymentTemplate();
        const bool isRefused = !Result::Failed(result) && !LockPaymentTemplate();
        FailTheWriteOn(isRefused ? ListResult::noWriteLock : result, *this);
    }
    finished->completed = *Loaded();
    m_finished.Add(finished);
    FailTheWriteOn(MarkToSendToPayrollService(), *this);
    finished->serviceID = GetPayrollServiceID();
}

void CCPayItem::NoteSaved(OwnWrites::Fate fate) {
    NoteSavedPayee(fate);
    m_finished.NoteSaved(std::move(fate));
}

void CCPayItem::NoteSavedPayee(const OwnWrites::Fate& fate) {
    Loaded()->edit.payee.Each([&](auto& field, auto) { field.NoteSaved(fate); });
}

// The number that it took at the payroll service is free again, and goes to the next item.
void CCPayItem::UndoFinish() {
    m_finished.Undo([this](const std::shared_ptr<const Finished>& finished) {
        // What was changed since then stays.
        if (Record* record = Writable()) {
            Record completed = finished->completed;
            if (record->edit == completed.edit) record->edit = finished->entered.edit;
            GetLayout().TakeOver(record, &completed, &finished->entered);
        }
        if (!finished->hadServiceID && GetPayrollServiceID() == finished->serviceID) {
            SetPayrollServiceID(0);
        }
    });
}
