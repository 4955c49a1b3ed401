/*
 * Maps the record of a payment template to its columns, checks its values and writes it to dumps.
 * The static checks judge a single field, while Validate judges the template as a whole and has to
 * pass before the list asks to save. Payroll items name a template by its record number, so
 * Validate asks through InUse whether any do before the template becomes another one, and
 * WriteExtraData hands the agency on to them. Both lean on the stored state: Validate compares
 * with it, and WriteExtraData reads the agency from the table.
 */
#include "lists/payroll/el_cpaymenttemplate.h"

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/payroll_use.h"
#include "platform/basekit/text.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/dates.h"

template class RefCountedRecord<PaymentTemplateType>;
template class ListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                           GetPaymentTemplateListPtr>;
template class SmallListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                                GetPaymentTemplateListPtr>;
template struct ElementClass<CPaymentTemplate>;

namespace {

using namespace PaymentTemplateResult;
using Record = PaymentTemplateType;
using Row = PaymentTemplateRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted(), Engine::Created(), Engine::Modified(),
    COLUMN(type, "type"),
    COLUMN(vendor, "vendor_id").Names(OvEnumerations::EL_NAME),
    COLUMN(agencyAccountNumber, "agency_account_number").Secret(),
    COLUMN(rulesTemplateID, "rules_template"),
    COLUMN(rulesFrequencyID, "rules_frequency"),
    COLUMN(rulesSubmitMethodID, "rules_submit_method"),
    COLUMN(isFrequencyOverridden, "frequency_overridden"),
    COLUMN(userFrequency, "user_frequency"),
    COLUMN(userScheduleNum, "user_schedule_number"),
    COLUMN(userScheduleDate, "user_schedule_date"));
// clang-format on

ResultCode IsUpTo(std::int32_t number, std::int32_t most) {
    // Both ends are allowed: with a most of 31, 0 and 31 pass while -1 and 32 fail.
    return number >= 0 && number <= most ? Result::ok : Result::fail;
}

std::string Escaped(std::string_view text) {
    std::string escaped;
    // Going character by character keeps an ampersand that was just written from being escaped
    // again: R&D becomes R&amp;D, and no more.
    for (const char c : text) {
        escaped += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '>' ? "&gt;" : std::string{c};
    }
    return escaped;
}

}  // namespace

constinit const DataListInfo paymentTemplateInfo(layout);

ResultCode CPaymentTemplate::IsType(PaymentTemplateTypeType type) {
    // templateTypeNone passes as a field value here, but Validate refuses to save it.
    return IsUpTo(type, templateUserDefined);
}

ResultCode CPaymentTemplate::IsFrequency(LiabilityPayment::PaymentScheduleType frequency) {
    // The bound holds as long as otherNextBankingDay is the highest schedule type; one numbered
    // above it would be refused.
    return IsUpTo(frequency, LiabilityPayment::otherNextBankingDay);
}

ResultCode CPaymentTemplate::IsScheduleNum(std::int32_t number) {
    constexpr int longestMonth = 31, ownTexts = 4950, notInMonth = 1;
    const ResultCode result = IsUpTo(number, longestMonth);
    if (Result::Failed(result)) {
        Succeeded({result, Util::TString(GetOVListsInstance(), ownTexts, notInMonth).c_str()});
    }
    return result;
}

// Most schedules need no date.
ResultCode CPaymentTemplate::IsScheduleDate(DateType32 date) {
    return date == NullDate || LegalDate(date) ? Result::ok : dateNotLegal;
}

ResultCode CPaymentTemplate::IsAgency(const CName& vendor) {
    if (vendor.IsNew()) return MustBeWritten(vendor);
    if (vendor.GetType() != OvEnumerations::NAME_VENDOR) return notAVendor;
    return vendor.GetIsTaxAgency() ? PayItemResult::salesTaxAgency : Result::ok;
}

ResultCode CPaymentTemplate::ValidateAgencyAccountNumber(const char* text) {
    return text ? Result::ok : Result::invalidArgument;
}

ResultCode CPaymentTemplate::ValidateNameUniqueness() const {
    // VerifyData renames a template on nameExists alone, so a missing name has to keep a result of
    // its own.
    if (!*GetName()) return nameMissing;
    CPaymentTemplate other(featurePlain);
    return EdListFindDuplicate(this, &other, 0, GetName(), nullptr) ? ListResult::nameExists
                                                                    : Result::ok;
}

// The rules tell their templates apart by the identifier, people theirs by the name.
ResultCode CPaymentTemplate::Validate(FormWinTag*, void*) {
    // The type comes first because the identifier checks below let everything but null pass while
    // it is templateTypeNone.
    if (GetPaymentTemplateType() == templateTypeNone) return typeMissing;
    const bool isOfRules = IsRulesDefined();
    // The braces run all the checks before the loop starts, so their order decides which failure
    // is reported, not which checks run. An override without a frequency hides an identifier that
    // is also taken.
    for (const ResultCode result : {
             isOfRules ? ValidateUserOverriddenPaymentTemplate() : Result::ok,
             ValidateRulesPaymentTemplateID(GetRulesPaymentTemplateID()),
             isOfRules ? ValidateRulesPaymentTemplateIDUniqueness() : Result::ok,
             ValidateRulesFrequencyID(GetRulesFrequencyID()),
             ValidateRulesSubmitMethodID(GetRulesSubmitMethodID()),
             isOfRules ? Result::ok : ValidateNameUniqueness(),
         }) {
        if (Result::Failed(result)) return result;
    }
    // The rules say which template pays a payroll item, so that one stays what it is.
    const auto* before = IsNew() ? nullptr : static_cast<const CPaymentTemplate*>(GetStoredData());
    // The comparison is exact, so even a change of case counts as another template. A new template
    // has nothing stored and can't become another.
    const bool becomesAnother = before && std::string_view(before->GetRulesPaymentTemplateID()) !=
                                              GetRulesPaymentTemplateID();
    if (becomesAnother && InUse(false)) return paysItems;
    return SmallList::AskToSave(*this, nullptr);
}

// The payroll items keep a copy of the agency, which reading them replaces with this one. Left as
// it was, it would only keep the former agency from being deleted.
void CPaymentTemplate::WriteExtraData() {
    // The agency comes from the table and not from memory, so the template's row must hold the new
    // vendor before this runs.
    DBMgr::Prepare(
        "UPDATE payroll_items SET agency_id = (SELECT vendor_id FROM payment_templates WHERE"
        " recnum = payment_template_id) WHERE payment_template_id = ?",
        {GetRecNum()})
        .RunInTransaction();
}

int CPaymentTemplate::GetFirstAssociatedPayItemRecNum() const {
    std::vector<int> items;
    // A failed read is only logged, so a caller can't tell it from a template without items when 0
    // comes back.
    if (IsNotNew()) GetNaming(*GetPayItemListPtr(), *this, items).LogFailure();
    return items.empty() ? 0 : items.front();
}

bool CPaymentTemplate::InUse(unsigned char showMessages) {
    constexpr short usedByItem = 489;
    if (IsNew() || !AnyNaming<CCPayItem>(*this, [](const CCPayItem&) { return true; }))
        return false;
    if (showMessages) WarnOfPayroll(usedByItem);
    return true;
}

void CPaymentTemplate::DumpData(const char* file) {
    char vendor[1024] = "";
    if (GetVendor().IsValid()) GetVendor().GetQualifiedName(vendor);
    // Names are free text and get escaped. A template of type templateTypeNone is also written as
    // User Defined.
    ElementDump(info.dumpTag)
        .Tag("Name", Escaped(GetDisplayName().c_str()))
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .Tag("paymentTemplateType", IsRulesDefined() ? "Rules Defined" : "User Defined")
        .Tag("rulesPaymentTemplateID", GetRulesPaymentTemplateID())
        .Tag("rulesSubmitMethodID", GetRulesSubmitMethodID())
        .Secret("agencyAccountNumber", GetAgencyAccountNumber())
        .Tag("userFrequencyType", GetUserFrequencyType())
        .Tag("userScheduleNum", GetUserScheduleNum())
        .Tag("userScheduleDate", GetUserScheduleDate())
        .Reference("VendorRef", GetVendor(), Escaped(vendor))
        .Tag("isRulesFrequencyOverridden", GetIsRulesFrequencyOverridden())
        .AppendTo(file);
}

// The name length is one less than the 51 bytes of the record's name, which leaves room for the
// closing zero.
constinit const ListDescription paymentTemplateList{
    .type = OvEnumerations::EL_PAYMENT_TEMPLATE,
    .name = "PaymentTemplates",
    .table = "payment_templates",
    .id = 63,
    .rowSize = sizeof(PaymentTemplateRow),
    .nameLength = 50,
    .records = 25,
    .layout = &paymentTemplateInfo,
    .orders = {.view = PaymentTemplateCompare, .qualified = PaymentTemplateCompare},
    .procedure = PaymentTemplateProc,
};
