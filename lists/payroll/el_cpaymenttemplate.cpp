#include "lists/payroll/el_cpaymenttemplate.h"

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/payroll_use.h"
#include "platform/basekit/text.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/dates.h"

template class RefCountedRecord<PaymentTemplateType>;
template class ListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                           GetPaymentTemplateListPtr>;
template class WindowlessElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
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

// Of the edit form.
enum Object : short {
    nameField = 4951,
    rulesTemplateField = 4952,
    rulesFrequencyField = 4953,
    rulesSubmitMethodField = 4954,
    typeButtons = 4956,
    userFrequencyField = 4958,
    scheduleNumField = 4959,
};

constexpr ListResultText results[] = {
    {ListResult::nameExists, Strings::refusals, 81, nameField},
    {rulesTemplateMissing, Strings::currencyRefusals, 1677, rulesTemplateField},
    {frequencyMissing, Strings::currencyRefusals, 1678, userFrequencyField},
    {scheduleNumMissing, Strings::currencyRefusals, 1679, scheduleNumField},
    {nameMissing, Strings::currencyRefusals, 1680, nameField},
    {hasRulesTemplate, Strings::currencyRefusals, 1681, rulesTemplateField},
    {hasRulesFrequency, Strings::currencyRefusals, 1682, rulesFrequencyField},
    {hasRulesSubmitMethod, Strings::currencyRefusals, 1683, rulesSubmitMethodField},
    {typeMissing, Strings::currencyRefusals, 1684, typeButtons},
    {rulesTemplateTaken, Strings::currencyRefusals, 1685, rulesTemplateField},
    {rulesTemplateUnknown, Strings::currencyRefusals, 1729, rulesTemplateField},
    {rulesFrequencyUnknown, Strings::currencyRefusals, 1730, rulesFrequencyField},
    {rulesSubmitMethodUnknown, Strings::currencyRefusals, 1731, rulesSubmitMethodField},
};

ResultCode IsUpTo(std::int32_t number, std::int32_t most) {
    return number >= 0 && number <= most ? Result::ok : Result::fail;
}

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        escaped += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '>' ? "&gt;" : std::string{c};
    }
    return escaped;
}

}  // namespace

constinit const DataListInfo paymentTemplateInfo(layout);

ResultCode CPaymentTemplate::IsType(PaymentTemplateTypeType type) {
    return IsUpTo(type, templateUserDefined);
}

ResultCode CPaymentTemplate::IsFrequency(LiabilityPayment::PaymentScheduleType frequency) {
    return IsUpTo(frequency, LiabilityPayment::otherNextBankingDay);
}

ResultCode CPaymentTemplate::IsScheduleNum(std::int32_t number) {
    constexpr int longestMonth = 31;
    return IsUpTo(number, longestMonth);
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

ResultCode CPaymentTemplate::IsRulesID(const char* id, ResultCode ofUserDefined) const {
    if (!id) return Result::invalidArgument;
    return *id && GetPaymentTemplateType() == templateUserDefined ? ofUserDefined : Result::ok;
}
ResultCode CPaymentTemplate::ValidateRulesPaymentTemplateID(const char* text) {
    return IsRulesID(text, hasRulesTemplate);
}
ResultCode CPaymentTemplate::ValidateRulesFrequencyID(const char* text) {
    return IsRulesID(text, hasRulesFrequency);
}
ResultCode CPaymentTemplate::ValidateRulesSubmitMethodID(const char* text) {
    return IsRulesID(text, hasRulesSubmitMethod);
}

ResultCode CPaymentTemplate::ValidateUserOverriddenPaymentTemplate() {
    using namespace LiabilityPayment;
    constexpr int mostBankingDays = 6;
    if (!GetIsRulesFrequencyOverridden()) return Result::ok;
    const PaymentScheduleType frequency = GetUserFrequencyType();
    if (frequency == noSchedule) return overrideMissing;
    const bool countsDays = frequency == nextBankingDay || frequency == otherNextBankingDay;
    return countsDays && GetUserScheduleNum() > mostBankingDays ? overrideTooManyDays : Result::ok;
}

ResultCode CPaymentTemplate::ValidateRulesPaymentTemplateIDUniqueness() const {
    const char* id = GetRulesPaymentTemplateID();
    if (!*id) return rulesTemplateMissing;
    const auto hasIt = [&](const CPaymentTemplate& other) {
        return other != *this && Util::CompareStrings(other.GetRulesPaymentTemplateID(), id,
                                                      Util::LetterCase::ignore) == 0;
    };
    return AnyElement<CPaymentTemplate>(0, hasIt) ? rulesTemplateTaken : Result::ok;
}

ResultCode CPaymentTemplate::ValidateNameUniqueness() const {
    if (!*GetName()) return nameMissing;
    CPaymentTemplate other(featurePlain);
    return EdListFindDuplicate(this, &other, 0, GetName(), nullptr) ? ListResult::nameExists
                                                                    : Result::ok;
}

// The rules tell their templates apart by the identifier, people theirs by the name.
ResultCode CPaymentTemplate::Validate(FormWinTag*, void*) {
    if (GetPaymentTemplateType() == templateTypeNone) return typeMissing;
    const bool isOfRules = GetPaymentTemplateType() == templateRulesDefined;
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
    return SmallList::AskToSave(*this, nullptr);
}

bool CPaymentTemplate::GetErrorStringForResult(ResultCode code, char* text,
                                               Util::TString& helpAnchor, short& focusObject) {
    return WindowlessElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
           FindResultText(results, code, text, helpAnchor, focusObject);
}

int CPaymentTemplate::GetFirstAssociatedPayItemRecNum() const {
    std::vector<int> items;
    if (IsNotNew()) GetNaming(*GetPayItemListPtr(), *this, items).LogFailure();
    return items.empty() ? 0 : items.front();
}

bool CPaymentTemplate::InUse(unsigned char showMessages) {
    constexpr short usedByItem = 489;
    if (GetFirstAssociatedPayItemRecNum() == 0) return false;
    if (showMessages) WarnOfPayroll(usedByItem);
    return true;
}

// People know a template of their own by its payroll item.
void CPaymentTemplate::DumpData(const char* file) {
    const bool isOfRules = GetPaymentTemplateType() == templateRulesDefined;
    const CCPayItem item(GetFirstAssociatedPayItemRecNum(), featurePlain);
    char vendor[1024] = "";
    if (GetVendor().IsValid()) GetVendor().GetQualifiedName(vendor);
    ElementDump("PaymentTemplateObject")
        .Tag("Name", Escaped(isOfRules ? GetName() : item.GetName()))
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .Tag("paymentTemplateType", isOfRules ? "Rules Defined" : "User Defined")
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

std::int64_t PaymentTemplateProc(EdListTag* list, short view, EdProcMsgType message,
                                 std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CPaymentTemplate>({list, view, message, lData1, lData2, lData3});
}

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
