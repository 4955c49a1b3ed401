// The payment template of a payroll item, which keeps the agency and the company's number there.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/payment_template_builder.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;

namespace {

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

PayeeEdit CCPayItem::GetPayeeEdit(int shownTemplate) const {
    const Record& record = *Loaded();
    PayeeEdit edit = record.payeeEdit;
    const auto* unchanged = static_cast<const Record*>(GetUnchangedRecord());
    // The copy of an edited element has no unchanged record.
    const bool isCopy = !unchanged && (edit.entersAgency || edit.entersNumber);
    if (IsNew() || isCopy) return edit;
    const Record& stored = unchanged ? *unchanged : record;
    edit.before = stored.GetPayee();
    edit.templateBefore = stored.paymentTemplate;
    if (edit.templateBefore == shownTemplate) edit.CompareWithBefore(record.GetPayee());
    return edit;
}

void CCPayItem::FollowPaymentTemplate() {
    // What an edit gave the template goes back with it. With a deletion it had kept everything.
    if (EdListIsRestored(*this) && IsNotNew()) return;
    Record* record = Writable();
    const auto there = record ? record->FindPayeeOfTemplate() : std::nullopt;
    if (!there) return;
    PayeeEdit& edit = record->payeeEdit = GetPayeeEdit(record->paymentTemplate);
    edit.unentered = *there;
    if (edit.templateBefore == record->paymentTemplate) {
        edit.before = *there;
        if (auto* unchanged = static_cast<Record*>(GetUnchangedRecord()))
            unchanged->SetPayee(*there);
    }
    // What an item without a template has for itself, it gives to one that lacks it.
    if (edit.templateBefore == 0) edit.unentered.FillGaps(edit.before);
    record->SetPayee(edit.Get());
}

void CCPayItem::ChangePaymentTemplate(int former) {
    Record& record = *Loaded();
    PayeeEdit& edit = record.payeeEdit = GetPayeeEdit(former);
    if (IsNew()) edit.ForgetEmptied();
    edit.unentered = edit.before;
    record.SetPayee(edit.Get());
    FollowPaymentTemplate();
}
