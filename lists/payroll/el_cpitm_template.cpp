// The payment template of a payroll item, which keeps the agency and the company's number there.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/payment_template_builder.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;

namespace {

// No valid template gives an empty string, which UsesFederal94XPaymentTemplate must rule out
// before it compares.
std::string RulesIDOf(const CPaymentTemplate& paidBy) {
    return paidBy.IsValid() ? paidBy.GetRulesPaymentTemplateID() : "";
}

}  // namespace

// Asking again for the template already held keeps its lock. For another number the held lock is
// given up first, so after a refusal none is held and Get() gives null. Zero succeeds with nothing
// held.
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

bool CCPayItem::DropLostTemplate() {
    const Record* record = Loaded();
    const bool isLost = record && record->edit.paymentTemplate.IsLost(record->paymentTemplate);
    if (!isLost || !Writable() || !IsNewToTemplate()) return false;
    // With a lock still held, SetPaymentTemplate would go on to LockPaymentTemplate, which calls
    // this method again.
    m_templateLock.Release();
    // The item goes on with what it has.
    const Payee shown = Loaded()->GetPayee();
    if (Result::Failed(SetPaymentTemplate(CPaymentTemplate()))) return false;
    // SetPaymentTemplate may have replaced agency and number through ChangePaymentTemplate, so the
    // copy taken before it is needed here.
    Loaded()->SetPayee(shown);
    Loaded()->edit.payee.Each(
        [&](auto& field, auto part) { field.before = field.unentered = shown.*part; });
    return true;
}

bool CCPayItem::LockPaymentTemplate(LockReturnInfoType* lockInfo) {
    // The next save makes another.
    DropLostTemplate();
    // A template that is gone is the verifier's business.
    const CPaymentTemplate& paidBy = GetPaymentTemplate();
    // For a template that is gone Take() gets 0 and succeeds without a lock, so true from here
    // doesn't mean that one is held.
    if (!m_templateLock.Take(paidBy.IsGone() ? 0 : paidBy.GetRecNum(), lockInfo)) return false;
    // With the lock comes what others have written there.
    FollowPaymentTemplate();
    return true;
}

bool CCPayItem::FollowGivenTemplate() {
    EdListTakeOverChanges().LogFailure();
    if (IsNew() || !GetPaymentTemplate().IsGone()) return true;
    // Without the lock, a change by others has to be told first.
    const ElementWriteLock lock(*this);
    if (!lock) return false;
    // The item catches up before its template is locked, since the file may name another one by
    // now.
    CatchUpWithFile();
    return LockPaymentTemplate();
}

bool CCPayItem::IsPaymentTemplateApplicable() const {
    return GetTypeInfo().NeedsLiability() && GetLiabilityAccount().IsValid();
}

bool CCPayItem::NeedsOtherPaymentTemplate() const {
    const CPaymentTemplate& paidBy = GetPaymentTemplate();
    // What an undo brings back was complete, but others may have deleted its template.
    const bool isComplete = EdListIsRestored(*this) && paidBy.IsValid();
    if (isComplete || !Result::Failed(ValidatePaymentTemplate(paidBy))) return false;
    if (IsNew() || paidBy.IsNotValid()) return true;
    // What was wrong before is left to the verifier, which keeps the schedule.
    const auto* before = static_cast<const CCPayItem*>(GetStoredData());
    // True only if the stored item passed the check, so that this edit is what broke it; without
    // stored data the answer is no.
    return before && !Result::Failed(before->ValidatePaymentTemplate(before->GetPaymentTemplate()));
}

ResultCode CCPayItem::SetPaymentTemplate(const CPaymentTemplate& chosen, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Read before Write overwrites it: ChangePaymentTemplate needs the template to which the shown
    // agency and number belong.
    const int former = ReadRecNum(placeOfPaymentTemplate);
    const ResultCode result = Write(placeOfPaymentTemplate, chosen, sender);
    if (Result::Failed(result)) return result;
    Loaded()->edit.paymentTemplate.Name(chosen);
    if (chosen.GetRecNum() != former) ChangePaymentTemplate(former);
    // The lock moves along only if the item held one already. If the new template can't be locked,
    // the caller gets noWriteLock with the new reference already in the record.
    if (!m_templateLock.Get()) return result;
    return LockPaymentTemplate() ? result : ListResult::noWriteLock;
}

ResultCode CCPayItem::SetupPaymentTemplate() {
    if (!MayChange()) return ListResult::noWriteLock;
    DropLostTemplate();
    if (GetPaymentTemplate().IsGone() && !FollowGivenTemplate()) return ListResult::noWriteLock;
    if (!IsLiabilityItem() || !IsPaymentTemplateApplicable()) {
        return SetPaymentTemplate(CPaymentTemplate());
    }
    const auto builder = PaymentTemplateAbstractBuilder::GetInstance(*this);
    if (!builder) return SetPaymentTemplate(CPaymentTemplate());
    ResultCode result = PaymentTemplateDirector().BuildPaymentTemplate(*builder);
    if (!Result::Failed(result) && builder->GetPaymentTemplate() != GetPaymentTemplate()) {
        result = SetPaymentTemplate(builder->GetPaymentTemplate());
    }
    // A new item takes the lock here. For a stored one SetPaymentTemplate has moved a lock that
    // was held, and none is taken anew.
    if (Result::Failed(result) || IsNotNew()) return result;
    return LockPaymentTemplate() ? result : ListResult::noWriteLock;
}

bool CCPayItem::DiffersFromPaymentTemplate() const {
    const Record* record = ReadFromDisk() ? Loaded() : nullptr;
    if (!record) return false;
    const auto there = record->FindPayeeOfTemplate();
    return there && (there->agency != record->taxAuthority || there->number != record->stateID);
}

bool CCPayItem::IsPaymentTemplateUpdateNeeded() const {
    return m_templateLock.Get() && DiffersFromPaymentTemplate();
}

// Writes to the template that LockPaymentTemplate has locked; without one there is nothing to do,
// and that counts as success. Each step runs only if the one before it worked.
ResultCode CCPayItem::UpdateTemplateDetails(const char* agencyId, const CName& agency) {
    CPaymentTemplate* paidBy = m_templateLock.Get();
    if (!paidBy) return Result::ok;
    ResultCode result = paidBy->SetAgencyAccountNumber(agencyId);
    if (!Result::Failed(result)) result = paidBy->SetVendor(agency);
    if (!Result::Failed(result) && !paidBy->WriteToDisk()) result = Result::fail;
    if (Result::Failed(result)) {
        // A vendor that is refused after the number was accepted must not leave a half-changed
        // template in the lock.
        paidBy->DropChanges();
        Util::Ops::Log(
            Util::Ops::hardError,
            "CCPayItem::UpdateTemplateDetails - Not able to update PayItem template Details");
    }
    return result;
}

// An item without a valid template is judged by the one that its builder would choose.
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
    // Without the test for an empty id, an item with no template would match a federal item that
    // has none either, as both give an empty string.
    return !id.empty() && (isThatOf(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) ||
                           isThatOf(SPECIAL_PAY_FEDERAL_WITHHOLDING));
}

bool CCPayItem::IsNewToTemplate() const {
    const auto* unchanged = static_cast<const Record*>(GetUnchangedRecord());
    return unchanged ? unchanged->paymentTemplate != Loaded()->paymentTemplate : IsNew();
}

PayeeEdit CCPayItem::GetPayeeEdit(int shownTemplate) const {
    const Record& record = *Loaded();
    PayeeEdit edit = record.edit.payee;
    const auto* unchanged = static_cast<const Record*>(GetUnchangedRecord());
    // The copy of an edited element has no unchanged record.
    if (IsNew() || (!unchanged && edit.HasEntries())) return edit;
    const Record& stored = unchanged ? *unchanged : record;
    edit.templateBefore = stored.paymentTemplate;
    const Payee before = stored.GetPayee(), now = record.GetPayee();
    edit.Each([&](auto& field, auto part) {
        field.before = before.*part;
        // Shown values of another template than the stored one differ for that reason alone, and
        // comparing them would take the difference for an entry.
        if (edit.templateBefore == shownTemplate) field.CompareWithBefore(now.*part);
    });
    return edit;
}

void CCPayItem::FollowPaymentTemplate() {
    // What an edit gave the template goes back with it. With a deletion it had kept everything.
    if (EdListIsRestored(*this) && IsNotNew()) return;
    Record* record = Writable();
    const auto there = record ? record->FindPayeeOfTemplate() : std::nullopt;
    if (!there) return;
    PayeeEdit& edit = record->edit.payee = GetPayeeEdit(record->paymentTemplate);
    const bool isBack = edit.templateBefore == record->paymentTemplate;
    edit.Each([&](auto& field, auto part) {
        field.unentered = (*there).*part;
        if (isBack) field.before = field.unentered;
        // What an item without a template has for itself, it gives to one that lacks it.
        const bool lacksIt = field.unentered == decltype(field.unentered)();
        // An item stored without a template but with the number 123 keeps 123 when the chosen
        // template has no number, and takes 456 from one that has 456, unless another was entered.
        if (lacksIt && edit.templateBefore == 0) field.unentered = field.before;
    });
    auto* unchanged = static_cast<Record*>(GetUnchangedRecord());
    // The unchanged record gets the template's values too, or they would look like an edit of this
    // item.
    if (isBack && unchanged) unchanged->SetPayee(*there);
    record->SetPayee(edit.Get());
}

void CCPayItem::ChangePaymentTemplate(int former) {
    Record& record = *Loaded();
    PayeeEdit& edit = record.edit.payee = GetPayeeEdit(former);
    edit.Each([&](auto& field, auto) {
        if (IsNew()) field.ForgetEmptied();
        // Falls back to the values from before the edit, which stay if the new template has no
        // payee of its own; otherwise FollowPaymentTemplate replaces them. They go into the record
        // first because that method may return early.
        field.unentered = field.before;
    });
    record.SetPayee(edit.Get());
    FollowPaymentTemplate();
}
