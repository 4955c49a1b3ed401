// The rules by which payroll taxes are paid. A rules template stands for one tax return: how often
// its taxes may have to be paid, and in which ways they can be handed in. The application brings a
// small catalogue, the federal returns US_941 and US_940. Identifiers count letter by letter.
#pragma once

#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"

struct IPaymentFrequencyAdapter {
    Util::TString description;
};

// Empty for an identifier that the rules don't know, which is no failure.
struct IRulesPaymentTemplateAdapter {
    using IDList = std::vector<Util::TString>;

    ResultCode GetActivePaymentFrequencyIDList(IDList& ids) const;
    ResultCode GetActiveSubmitMethodIDList(IDList& ids) const;
    // Fails for one that the template doesn't offer.
    ResultCode GetPaymentFrequency(const char* id, IPaymentFrequencyAdapter& frequency) const;

    Util::TString id, name;
    // Whether a company may choose to pay more often than it has to.
    bool allowsCustomFrequency = false;
    IDList frequencies, submitMethods;
};

// How often the return sums up the payments, and whether one may be for more than one such period.
struct IRulesPaymentTemplate3Adapter {
    Util::TString reconciliationFrequency;
    bool canSpanReconciliationPeriods = false;
};

class IRulesInfoAdapter {
  public:
    ResultCode GetPaymentTemplate(const char* id, IRulesPaymentTemplateAdapter& found) const;
};

// These two fail for a template that the rules don't know.
class IPaymentRulesInfo2Adapter {
  public:
    ResultCode GetMoreFrequentFrequencies(const char* templateID, const char* frequencyID,
                                          std::vector<Util::TString>& ids) const;
};
class IPaymentRulesInfo6Adapter {
  public:
    ResultCode GetPaymentTemplate3(const char* id, IRulesPaymentTemplate3Adapter& found) const;
};

// Each is null where the rules aren't installed.
class FileAndPayComFacade {
  public:
    static const IRulesInfoAdapter* RulesInfoAdapterInstance();
    static const IPaymentRulesInfo2Adapter* PaymentRulesInfo2AdapterInstance();
    static const IPaymentRulesInfo6Adapter* PaymentRulesInfo6AdapterInstance();
};

class FileAndPayVersionManager {
  public:
    static const FileAndPayVersionManager* GetInstance();
    bool IsReconciliationInfoAvailable() const {
        return FileAndPayComFacade::PaymentRulesInfo6AdapterInstance() != nullptr;
    }
};

// A list that depends on the rules is about to be shown: whoever fetches newer rules does it now.
struct CNotifyDataPaymentRulesNeeded {};

class FileAndPayRulesDataSync {
  public:
    static const FileAndPayRulesDataSync* GetInstance();
    void Synchronize() const;
};
