#include "platform/wagetools/payment_rules.h"

#include <algorithm>
#include <string_view>

#include "platform/toolbench/notify.h"

namespace {

struct Frequency {
    std::string_view id;
    const char* description;
};

// From the rarest on.
constexpr Frequency frequencies[] = {
    {"ANNUAL", "Annually"}, {"QUARTERLY", "Quarterly"},   {"MONTHLY", "Monthly"},
    {"WEEKLY", "Weekly"},   {"SEMIWEEKLY", "Semiweekly"}, {"NEXTBANKINGDAY", "Next banking day"},
};

struct RulesTemplate {
    IRulesPaymentTemplateAdapter payment;
    IRulesPaymentTemplate3Adapter reconciliation;
};

// Null when there is none.
const RulesTemplate* FindTemplate(const char* id) {
    static const RulesTemplate templates[] = {
        {{.id = "US_941",
          .name = "Federal 941/944",
          .allowsCustomFrequency = true,
          .frequencies = {"ANNUAL", "QUARTERLY", "MONTHLY", "SEMIWEEKLY", "NEXTBANKINGDAY"},
          .submitMethods = {"PRINT", "EPAY"}},
         {.reconciliationFrequency = "QUARTERLY", .canSpanReconciliationPeriods = false}},
        {{.id = "US_940",
          .name = "Federal 940",
          .allowsCustomFrequency = false,
          .frequencies = {"ANNUAL", "QUARTERLY"},
          .submitMethods = {"PRINT", "EPAY"}},
         {.reconciliationFrequency = "ANNUAL", .canSpanReconciliationPeriods = false}},
    };
    const auto found =
        std::ranges::find_if(templates, [&](const auto& known) { return known.payment.id == id; });
    return found == std::end(templates) ? nullptr : found;
}

const Frequency* FindFrequency(const char* id) {
    return std::ranges::find(frequencies, std::string_view(id), &Frequency::id);
}

template <class Part>
const Part* TheOne() {
    static const Part part;
    return &part;
}

}  // namespace

ResultCode IRulesPaymentTemplateAdapter::GetActivePaymentFrequencyIDList(IDList& ids) const {
    ids = frequencies;
    return Result::ok;
}

ResultCode IRulesPaymentTemplateAdapter::GetActiveSubmitMethodIDList(IDList& ids) const {
    ids = submitMethods;
    return Result::ok;
}

ResultCode IRulesPaymentTemplateAdapter::GetPaymentFrequency(
    const char* frequencyID, IPaymentFrequencyAdapter& frequency) const {
    const Frequency* found = FindFrequency(frequencyID);
    if (found == std::end(::frequencies) ||
        std::ranges::count(frequencies, Util::TString(frequencyID)) == 0) {
        return Result::invalidArgument;
    }
    frequency.description = found->description;
    return Result::ok;
}

ResultCode IRulesInfoAdapter::GetPaymentTemplate(const char* id,
                                                 IRulesPaymentTemplateAdapter& found) const {
    const RulesTemplate* known = FindTemplate(id);
    found = known ? known->payment : IRulesPaymentTemplateAdapter();
    return Result::ok;
}

// While no frequency is chosen, any is more than that.
ResultCode IPaymentRulesInfo2Adapter::GetMoreFrequentFrequencies(
    const char* templateID, const char* frequencyID, std::vector<Util::TString>& ids) const {
    ids.clear();
    const RulesTemplate* known = FindTemplate(templateID);
    if (!known) return Result::invalidArgument;
    if (!known->payment.allowsCustomFrequency) return Result::ok;
    const Frequency* chosen = FindFrequency(frequencyID);
    for (const Frequency& frequency : frequencies) {
        if (!*frequencyID || &frequency > chosen) ids.emplace_back(frequency.id.data());
    }
    return Result::ok;
}

ResultCode IPaymentRulesInfo6Adapter::GetPaymentTemplate3(
    const char* id, IRulesPaymentTemplate3Adapter& found) const {
    const RulesTemplate* known = FindTemplate(id);
    if (known) found = known->reconciliation;
    return known ? Result::ok : Result::invalidArgument;
}

const IRulesInfoAdapter* FileAndPayComFacade::RulesInfoAdapterInstance() {
    return TheOne<IRulesInfoAdapter>();
}

const IPaymentRulesInfo2Adapter* FileAndPayComFacade::PaymentRulesInfo2AdapterInstance() {
    return TheOne<IPaymentRulesInfo2Adapter>();
}

const IPaymentRulesInfo6Adapter* FileAndPayComFacade::PaymentRulesInfo6AdapterInstance() {
    return TheOne<IPaymentRulesInfo6Adapter>();
}

const FileAndPayVersionManager* FileAndPayVersionManager::GetInstance() {
    return TheOne<FileAndPayVersionManager>();
}

const FileAndPayRulesDataSync* FileAndPayRulesDataSync::GetInstance() {
    return TheOne<FileAndPayRulesDataSync>();
}

void FileAndPayRulesDataSync::Synchronize() const {
    CNotify<CNotifyDataPaymentRulesNeeded>::NotifyAll({});
}
