// Writing a payroll item: the locks that it takes, and its payment template, which keeps the
// agency and the company's number there.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/payment_template_builder.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;

namespace {

// For the steps of a write that can't answer a failure themselves.
void FailTheWriteOn(ResultCode result, CCPayItem& item) {
    if (!Result::Failed(result)) return;
    ActiveDatabase().Doom(result == Result::fail ? item.GetLastFailure(Refusal::restNotSaved)
                                                 : Refuse(result, item));
}

std::string RulesIDOf(const CPaymentTemplate& paidBy) {
    return paidBy.IsValid() ? paidBy.GetRulesPaymentTemplateID() : "";
}

}  // namespace

bool CCPayItem::TemplateLock::Take(int recNum, LockReturnInfoType* lockInfo) {
    if (m_template && m_template->GetRecNum() == recNum) return true;
    Release();
    if (recNum == 0) return true;
    auto wanted = std::make_unique<CPaymentTemplate>(recNum, featurePlain);
    if (!wanted->AcquireWriteLock(lockInfo)) return false;
    m_template = std::move(wanted);
    return true;
}

void CCPayItem::TemplateLock::Release() {
    if (m_template) m_template->ReleaseWriteLock();
    m_template.reset();
}

CPaymentTemplate* CCPayItem::TemplateLock::Get() const {
    return static_cast<CPaymentTemplate*>(m_template.get());
}

// One that was made for the item and rolled back since. Another one may have its number by now.
bool CCPayItem::DropLostTemplate() {
    if (!m_templateMade || m_templateMade->state != WriteFate::lost) return false;
    m_templateMade = nullptr;
    if (!Writable() || !IsNewToTemplate()) return false;
    m_templateLock.Release();
    return !Result::Failed(SetPaymentTemplate(CPaymentTemplate()));
}

bool CCPayItem::LockPaymentTemplate(LockReturnInfoType* lockInfo) {
    if (DropLostTemplate() && Result::Failed(SetupPaymentTemplate())) return false;
    // A template that is gone is the verifier's business.
    const CPaymentTemplate& paidBy = GetPaymentTemplate();
    if (!m_templateLock.Take(paidBy.IsGone() ? 0 : paidBy.GetRecNum(), lockInfo)) return false;
    // With the lock comes what others have written there.
    FollowPaymentTemplate();
    return true;
}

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

bool CCPayItem::IsPaymentTemplateApplicable() const {
    return GetTypeInfo().NeedsLiability() && GetLiabilityAccount().IsValid();
}

ResultCode CCPayItem::SetPaymentTemplate(const CPaymentTemplate& chosen, CBFunctor0 sender) {
    const int former = ReadRecNum(placeOfPaymentTemplate);
    m_templateMade = nullptr;
    const ResultCode result = Write(placeOfPaymentTemplate, chosen, sender);
    if (Result::Failed(result)) return result;
    if (chosen.GetRecNum() != former) ChangePaymentTemplate(former);
    if (!m_templateLock.Get()) return result;
    return LockPaymentTemplate() ? result : ListResult::noWriteLock;
}

ResultCode CCPayItem::SetupPaymentTemplate() {
    DropLostTemplate();
    if (!IsLiabilityItem() || !IsPaymentTemplateApplicable()) {
        return SetPaymentTemplate(CPaymentTemplate());
    }
    const auto builder = PaymentTemplateAbstractBuilder::GetInstance(*this);
    if (!builder) return SetPaymentTemplate(CPaymentTemplate());
    ResultCode result = PaymentTemplateDirector().BuildPaymentTemplate(*builder);
    if (!Result::Failed(result) && builder->GetPaymentTemplate() != GetPaymentTemplate()) {
        result = SetPaymentTemplate(builder->GetPaymentTemplate());
        m_templateMade = GetPaymentTemplateListPtr()->GetCache()->GetFateOfAdded(
            builder->GetPaymentTemplate().GetRecNum());
        // All that such a one has came from the item.
        if (builder->IsPaymentTemplateNew()) Loaded()->taken = Record::Payee::Nobody();
    }
    if (Result::Failed(result) || IsNotNew()) return result;
    return LockPaymentTemplate() ? result : ListResult::noWriteLock;
}

bool CCPayItem::DiffersFromPaymentTemplate() const {
    const Record* record = ReadFromDisk() ? Loaded() : nullptr;
    if (!record) return false;
    const auto there = record->FindPayeeOfTemplate();
    return there && (there->agency != record->taxAuthority ||
                     std::strcmp(there->number, record->stateID) != 0);
}

bool CCPayItem::IsPaymentTemplateUpdateNeeded() const {
    return m_templateLock.Get() && DiffersFromPaymentTemplate();
}

ResultCode CCPayItem::UpdateTemplateDetails(const char* agencyId, const CName& agency) {
    CPaymentTemplate* paidBy = m_templateLock.Get();
    if (!paidBy) return Result::ok;
    ResultCode result = paidBy->SetAgencyAccountNumber(agencyId);
    if (!Result::Failed(result)) result = paidBy->SetVendor(agency);
    if (!Result::Failed(result) && !paidBy->WriteToDisk()) result = Result::fail;
    if (Result::Failed(result)) {
        paidBy->DropChanges();
        Util::Ops::Log(
            Util::Ops::hardError,
            "CCPayItem::UpdateTemplateDetails - Not able to update PayItem template Details");
    }
    return result;
}

bool CCPayItem::UsesFederal94XPaymentTemplate() const {
    std::string id = RulesIDOf(GetPaymentTemplate());
    if (GetPaymentTemplate().IsNotValid()) {
        const auto builder = PaymentTemplateAbstractBuilder::GetInstance(*this);
        if (builder) id = builder->GetRulesPaymentTemplateID();
    }
    const auto isThatOf = [&](SpecialPayItemType kind) {
        CCPayItem federal;
        federal.FindSpecialPayItem(kind);
        return Util::EqualIgnoringCase(RulesIDOf(federal.GetPaymentTemplate()).c_str(), id.c_str());
    };
    return !id.empty() && (isThatOf(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) ||
                           isThatOf(SPECIAL_PAY_FEDERAL_WITHHOLDING));
}

bool CCPayItem::IsNewToTemplate() const {
    const auto* unchanged = static_cast<const Record*>(GetUnchangedRecord());
    return unchanged ? unchanged->paymentTemplate != Loaded()->paymentTemplate : IsNew();
}

// What was entered for the item since it was read differs from its unchanged record; for one that
// is new, or new to its template, from what it has taken there so far.
void CCPayItem::FollowPaymentTemplate() {
    // What an edit gave the template goes back with it. With a deletion it had kept everything.
    const bool isRestored = EdListIsRestored(*this);
    Record* record = isRestored && IsNotNew() ? nullptr : Writable();
    if (!record) return;
    if (IsNewToTemplate() && !isRestored) return record->FollowPaymentTemplate(record->taken);
    auto* unchanged = static_cast<Record*>(GetUnchangedRecord());
    Record::Payee before = unchanged ? unchanged->GetPayee() : record->GetPayee();
    record->FollowPaymentTemplate(before);
    if (unchanged) unchanged->SetPayee(before);
}

void CCPayItem::ChangePaymentTemplate(int former) {
    Record& record = *Loaded();
    const auto* unchanged = static_cast<const Record*>(GetUnchangedRecord());
    const Record::Payee stored = unchanged ? unchanged->GetPayee() : Record::Payee();
    if (record.paymentTemplate == 0) {
        // Without one, the item has them for itself.
        record.taken = record.GetPayee();
    } else if (former == 0) {
        // It gives the template what that lacks.
        if (unchanged && unchanged->paymentTemplate == 0) record.taken = stored;
        const Record::Payee there = record.FindPayeeOfTemplate().value_or(Record::Payee());
        if (there.agency == 0) record.taken.agency = 0;
        if (!*there.number) *record.taken.number = 0;
    } else {
        // What came from the former one stays there.
        if (unchanged && unchanged->paymentTemplate == former) record.taken = stored;
        record.ReplacePayee(record.taken, stored);
    }
    FollowPaymentTemplate();
}

void CCPayItem::UpdatePaymentTemplate() {
    if (!IsPaymentTemplateUpdateNeeded()) return;
    FailTheWriteOn(UpdateTemplateDetails(GetStateID(), GetTaxAuthority()), *this);
}

void CCPayItem::CopyUserFields(void* to, const void* from) {
    ListElement::CopyUserFields(to, from);
    static_cast<Record*>(to)->taken = static_cast<const Record*>(from)->taken;
}

bool CCPayItem::WriteToDisk(int writeFlags) {
    if (DropLostTemplate() && Result::Failed(SetupPaymentTemplate())) return false;
    EdListRefreshList(GetPaymentTemplateListPtr()).LogFailure();
    // Without the lock, a change by others has to be told first.
    if (IsWriteLocked()) CatchUpWithFile();
    FollowPaymentTemplate();
    // Only what was entered for the item still differs.
    if (DiffersFromPaymentTemplate() && !LockPaymentTemplate()) {
        return Succeeded(ExplainRefusedLock());
    }
    const bool isWritten = ListElement::WriteToDisk(writeFlags);
    // Only with the other locks does it outlive the write.
    if (!m_payrollFeature.IsLocked()) m_templateLock.Release();
    return isWritten;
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

void CCPayItem::FinishSeparateEdit(FormWinTag*, bool, void*) {
    m_hadServiceID.Add(GetPayrollServiceID() != 0);
    FailTheWriteOn(MarkToSendToPayrollService(), *this);
}

// The number that it took at the payroll service is free again, and goes to the next item.
void CCPayItem::UndoFinish() {
    m_hadServiceID.Undo([this](bool hadOne) {
        if (!hadOne) SetPayrollServiceID(0);
    });
}
