// What a payment template asks the payment rules: whether they know its identifiers, and what
// follows from them. A template that the user has defined has its own schedule instead.
#include <algorithm>

#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/wagetools/payment_rules.h"

using namespace PaymentTemplateResult;
using namespace LiabilityPayment;

namespace {

using IDList = IRulesPaymentTemplateAdapter::IDList;

// The first that has the letters decides, and has to have them in the same case.
bool Offers(const IDList& ids, const char* id) {
    // With Weekly and WEEKLY offered in that order, WEEKLY is refused, because the search stops at
    // Weekly and the exact comparison then fails.
    const auto found = std::ranges::find_if(
        ids, [&](const auto& offered) { return Util::EqualIgnoringCase(offered.c_str(), id); });
    return found != ids.end() && *found == id;
}

// `found` stays empty without rules, as for an identifier that they don't know.
ResultCode LookUp(const char* id, IRulesPaymentTemplateAdapter& found) {
    const IRulesInfoAdapter* rules = FileAndPayComFacade::RulesInfoAdapterInstance();
    // Success therefore doesn't prove that anything was found; the callers have to look into
    // found.
    return rules ? rules->GetPaymentTemplate(id, found) : Result::ok;
}

bool LookUp(const char* id, IRulesPaymentTemplate3Adapter& found) {
    const IPaymentRulesInfo6Adapter* rules =
        FileAndPayComFacade::PaymentRulesInfo6AdapterInstance();
    // Unlike the other lookup, this one answers false when there are no rules, so callers may read
    // found straight after it succeeds.
    return FileAndPayVersionManager::GetInstance()->IsReconciliationInfoAvailable() && rules &&
           !Result::Failed(rules->GetPaymentTemplate3(id, found));
}

ResultCode FindInRules(const char* id) {
    IRulesPaymentTemplateAdapter rules;
    const ResultCode result = LookUp(id, rules);
    // A failed lookup keeps its own result. One that succeeds but leaves a different identifier in
    // rules becomes rulesTemplateUnknown.
    return Result::Failed(result) || rules.id == id ? result : rulesTemplateUnknown;
}

// The empty identifier has to be ruled out first: it would equal the empty one that a fruitless
// lookup leaves behind, and so count as known.
bool IsInRules(const char* id) { return *id && !Result::Failed(FindInRules(id)); }

// A frequency or a submit method.
struct Choice {
    ResultCode (IRulesPaymentTemplateAdapter::*list)(IDList&) const;
    ResultCode ofUserDefined, unknown;
};

ResultCode ValidateChoice(const CPaymentTemplate& element, const char* id, const Choice& choice) {
    if (!id) return Result::invalidArgument;
    const PaymentTemplateTypeType type = element.GetPaymentTemplateType();
    // Nothing chosen is no error, and without a type there is nothing to judge against; Validate
    // refuses a template without a type by itself.
    if (!*id || type == templateTypeNone) return Result::ok;
    if (type == templateUserDefined) return choice.ofUserDefined;
    IRulesPaymentTemplateAdapter rules;
    IDList ids;
    // Each step needs the one before it, and a failure in any of them ends as the same unknown
    // result, so a failed lookup looks like an identifier that isn't offered.
    const bool isOffered = !Result::Failed(LookUp(element.GetRulesPaymentTemplateID(), rules)) &&
                           !Result::Failed((rules.*choice.list)(ids)) && Offers(ids, id);
    return isOffered ? Result::ok : choice.unknown;
}

}  // namespace

// -- Validation

ResultCode CPaymentTemplate::ValidateRulesPaymentTemplateID(const char* id) {
    if (!id) return Result::invalidArgument;
    // An empty identifier passes here; for a template of the rules,
    // ValidateRulesPaymentTemplateIDUniqueness refuses it on saving.
    if (!*id || GetPaymentTemplateType() == templateTypeNone) return Result::ok;
    return IsRulesDefined() ? FindInRules(id) : hasRulesTemplate;
}

std::string CPaymentTemplate::GetLikelyRulesID() const {
    const std::string id = GetRulesPaymentTemplateID(), name = GetName();
    // Those of the rules are named after their identifier, until somebody renames them.
    const bool isOwn =
        GetPaymentTemplateType() == templateUserDefined && !*GetRulesFrequencyID() && name != id;
    if (isOwn) return "";
    // The identifier wins over the name. Where the rules don't know the identifier, a name that
    // they do know is returned instead.
    if (IsInRules(id.c_str())) return id;
    return IsInRules(name.c_str()) ? name : "";
}

bool CPaymentTemplate::IsNamedLikeAnother() const {
    return IsInRules(GetName()) && std::string_view(GetName()) != GetRulesPaymentTemplateID();
}

ResultCode CPaymentTemplate::ValidateRulesFrequencyID(const char* id) {
    // The offer depends on the current template identifier, so a frequency that was sound can
    // become unknown once that identifier changes.
    return ValidateChoice(*this, id,
                          {&IRulesPaymentTemplateAdapter::GetActivePaymentFrequencyIDList,
                           hasRulesFrequency, rulesFrequencyUnknown});
}

ResultCode CPaymentTemplate::ValidateRulesSubmitMethodID(const char* id) {
    return ValidateChoice(*this, id,
                          {&IRulesPaymentTemplateAdapter::GetActiveSubmitMethodIDList,
                           hasRulesSubmitMethod, rulesSubmitMethodUnknown});
}

ResultCode CPaymentTemplate::ValidateRulesPaymentTemplateIDUniqueness() const {
    const char* id = GetRulesPaymentTemplateID();
    // Templates of the user's own have an empty identifier, so searching for an empty one would
    // find them and report it as taken.
    if (!*id) return rulesTemplateMissing;
    return IsTaken(id) ? rulesTemplateTaken : Result::ok;
}

bool CPaymentTemplate::IsTaken(const char* rulesID) const {
    return AnyElement<CPaymentTemplate>(0, [&](const CPaymentTemplate& other) {
        // The template itself is skipped, or its own identifier would count as taken. Case is
        // ignored, so two identifiers that differ only in case collide.
        return other != *this &&
               Util::EqualIgnoringCase(other.GetRulesPaymentTemplateID(), rulesID);
    });
}

ResultCode CPaymentTemplate::ValidateRulesCustomFrequency(bool custom) {
    // Switching the override off is allowed whatever the rules say, and without rules there is
    // nothing to forbid it.
    if (!custom || GetPaymentTemplateType() == templateUserDefined ||
        !FileAndPayComFacade::RulesInfoAdapterInstance()) {
        return Result::ok;
    }
    IRulesPaymentTemplateAdapter rules;
    const ResultCode result = LookUp(GetRulesPaymentTemplateID(), rules);
    return Result::Failed(result) || rules.allowsCustomFrequency ? result : overrideNotAllowed;
}

ResultCode CPaymentTemplate::ValidateUserOverriddenPaymentTemplate() {
    constexpr int mostBankingDays = 6;
    if (!GetIsRulesFrequencyOverridden()) return Result::ok;
    const PaymentScheduleType frequency = GetUserFrequencyType();
    if (frequency == noSchedule) return overrideMissing;
    ResultCode result = Result::ok;
    // Without this part of the rules, only the count of days below is still checked.
    if (const auto* rules = FileAndPayComFacade::PaymentRulesInfo2AdapterInstance()) {
        if (!*GetRulesPaymentTemplateID()) return rulesTemplateMissing;
        result = ValidateRulesPaymentTemplateID(GetRulesPaymentTemplateID());
        if (Result::Failed(result)) return result;
        IDList allowed;
        result = rules->GetMoreFrequentFrequencies(GetRulesPaymentTemplateID(),
                                                   GetRulesFrequencyID(), allowed);
        if (Result::Failed(result)) return result;
        if (!Offers(allowed, FrequencyIDForPaymentScheduleType(frequency))) return overrideTooRare;
    }
    const bool countsDays = frequency == nextBankingDay || frequency == otherNextBankingDay;
    // Six banking days pass and seven are refused; for other frequencies a number such as 15 isn't
    // limited here.
    return countsDays && GetUserScheduleNum() > mostBankingDays ? overrideTooManyDays : result;
}

// -- Schedules and submit methods

bool CPaymentTemplate::HasSchedule() const {
    if (IsNotValid()) return false;
    // A template of the rules counts by its frequency identifier, even while the user's frequency
    // overrides it.
    return IsRulesDefined() ? *GetRulesFrequencyID() != 0 : GetUserFrequencyType() != noSchedule;
}

Util::TString CPaymentTemplate::GetOVSubmitMethodIDWithFeatureStatus(bool isAvailable) const {
    const Util::TString id = GetOVSubmitMethodID();
    return id.IsEmpty() && !isAvailable ? "PRINT" : id;
}

bool CPaymentTemplate::HasSubmitMethod(Util::TString id) const {
    if (IsRulesDefined()) return !id.IsEmpty();
    return GetPaymentTemplateType() == templateUserDefined && HasSchedule();
}

ReconciliationFrequencyType CPaymentTemplate::GetReconciliationFrequency() const {
    IRulesPaymentTemplate3Adapter rules;
    // Where the lookup fails for a template of the rules, the answer is quarterly; annual needs a
    // clear ANNUAL from them.
    const bool isAnnual =
        !IsRulesDefined() ||
        (LookUp(GetRulesPaymentTemplateID(), rules) &&
         Util::EqualIgnoringCase(rules.reconciliationFrequency.c_str(), "ANNUAL"));
    return isAnnual ? reconciledAnnually : reconciledQuarterly;
}

bool CPaymentTemplate::CanPaymentSpanReconciliationPeriods() const {
    IRulesPaymentTemplate3Adapter rules;
    return !IsRulesDefined() ||
           (LookUp(GetRulesPaymentTemplateID(), rules) && rules.canSpanReconciliationPeriods);
}

// -- Texts

Util::TString CPaymentTemplate::GetDepositFrequencyDescription() const {
    if (GetPaymentTemplateType() == templateUserDefined) {
        return NameForPaymentScheduleType(GetUserFrequencyType());
    }
    if (!IsRulesDefined()) {
        Util::Ops::Log(Util::Ops::hardError,
                       "This is an invalid payment template type, there is no matching frequency "
                       "description for it.");
        return {};
    }
    IRulesPaymentTemplateAdapter rules;
    IPaymentFrequencyAdapter frequency;
    // The frequency is asked of the template that the first lookup has filled in, so the order
    // matters; either failure gives an empty text.
    const bool isFound =
        !Result::Failed(LookUp(GetRulesPaymentTemplateID(), rules)) &&
        !Result::Failed(rules.GetPaymentFrequency(GetRulesFrequencyID(), frequency));
    return isFound ? frequency.description : "";
}

Util::TString CPaymentTemplate::GetDisplayName(int payItem) const {
    if (IsRulesDefined()) {
        IRulesPaymentTemplateAdapter rules;
        return Result::Failed(LookUp(GetRulesPaymentTemplateID(), rules)) ? "" : rules.name;
    }
    if (GetPaymentTemplateType() != templateUserDefined) return {};
    if (payItem == 0) payItem = GetFirstAssociatedPayItemRecNum();
    // The text is built while the temporary item still exists; without an item the name stays
    // empty.
    return payItem == 0 ? "" : Util::TString(CCPayItem(payItem, featurePlain).GetName());
}
