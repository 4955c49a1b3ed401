// Payment templates: to which agency a payroll liability is paid, under which number, and when. The
// schedule is either one that the payment rules offer, or the user's own. Each payroll item with a
// liability names one.
#pragma once

#include <map>

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/payroll/el_cpaymenttemplate_codes.h"
#include "lists/payroll/el_cpaymenttemplate_record.h"

DECLARE_ELEMENT_CLASS(CName);
class CCPayItem;

// How often the tax return sums up the payments.
enum ReconciliationFrequencyType : std::int32_t { reconciledAnnually = 0, reconciledQuarterly = 1 };

// A text that is cut to its width, and whose validator tells a null pointer from an empty text.
#define TEMPLATE_TEXT(Name, member, Binder)                 \
    static constexpr auto placeOf##Name = PLACE_OF(member); \
    using Name##Given = const char*;                        \
    FIELD_GETTER(Name);                                     \
    FIELD_SETTER(Name);                                     \
    FIELD_LISTENERS(Name);                                  \
    FIELD_BINDER(Name, Binder, Validate##Name);             \
    virtual ResultCode Validate##Name(const char* text)

class CPaymentTemplate : public SmallListElement<CPaymentTemplate, PaymentTemplateType,
                                                 PaymentTemplateRow, GetPaymentTemplateListPtr> {
  public:
    using SmallListElement::SmallListElement;
    static constexpr char holderCheck[] = "m_pPaymentTemplate != 0";
    static const SmallListInfo info;
    // The list is younger than the files whose records lack something.
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;

    LIST_FIELD(PaymentTemplateType, type, PaymentTemplateTypeBinder, IsType);
    LIST_REFERENCE(Vendor, CName, vendor, VendorBinder, IsAgency);
    TEMPLATE_TEXT(AgencyAccountNumber, agencyAccountNumber, AgencyAccountNumberBinder);

    TEMPLATE_TEXT(RulesPaymentTemplateID, rulesTemplateID, RulesPaymentTemplateIDBinder);
    TEMPLATE_TEXT(RulesFrequencyID, rulesFrequencyID, RulesFrequencyIDBinder);
    TEMPLATE_TEXT(RulesSubmitMethodID, rulesSubmitMethodID, RulesSubmitMethodIDBinder);
    LIST_FIELD(IsRulesFrequencyOverridden, isFrequencyOverridden, IsRulesFrequencyOverriddenBinder,
               AnyValue);

    LIST_FIELD(UserFrequencyType, userFrequency, UserFrequencyTypeBinder, IsFrequency);
    LIST_FIELD(UserScheduleNum, userScheduleNum, UserScheduleNumBinder, IsScheduleNum);
    LIST_FIELD(UserScheduleDate, userScheduleDate, UserScheduleDateBinder, IsScheduleDate);

    // The record number of the item's template, which is made where the list lacks it; 0 when that
    // fails, or the item needs none.
    static int CreatePaymentTemplate(const CCPayItem& item, unsigned char& isNew);

    virtual bool HasSchedule() const;
    virtual Util::TString GetOVSubmitMethodID() const { return GetRulesSubmitMethodID(); }
    // Where payments can't be sent electronically, those without a method are printed.
    virtual Util::TString GetOVSubmitMethodIDWithFeatureStatus(bool isAvailable) const;
    // A template of the user's own needs none beside its schedule.
    virtual bool HasSubmitMethod(Util::TString id) const;
    virtual bool HasValidSubmitMethod() const { return HasSubmitMethod(GetRulesSubmitMethodID()); }
    virtual bool HasValidOVSubmitMethod() const { return HasSubmitMethod(GetOVSubmitMethodID()); }
    virtual ReconciliationFrequencyType GetReconciliationFrequency() const;
    virtual bool CanPaymentSpanReconciliationPeriods() const;
    virtual Util::TString GetDepositFrequencyDescription() const;
    // What the rules call it, or else the name of that payroll item; 0 stands for its first one.
    virtual Util::TString GetDisplayName(int payItem = 0) const;

    // The first payroll item of the list that names the template; 0 when there is none.
    virtual int GetFirstAssociatedPayItemRecNum() const;

    ResultCode ValidateName(const char* name) override {
        return name ? Result::ok : Result::invalidArgument;
    }
    // What the rules call it as far as its own record tells, also when that is damaged; empty for a
    // template of the company's own.
    std::string GetLikelyRulesID() const;
    virtual ResultCode ValidateRulesCustomFrequency(bool custom);
    virtual ResultCode ValidateUserOverriddenPaymentTemplate();
    ResultCode ValidateNameUniqueness() const;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void WriteExtraData() override;
    bool InUse(unsigned char showMessages) override;
    void DumpData(const char* file) override;

    std::vector<FormBinding> GetBindings() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    static ElfListSubformHandler* NewSearchHandler() { return nullptr; }

    // The payroll items still know whom they pay, and by which rules.
    void InitRebuildRecord() override;
    bool ListNeedsToBeVerified() const override { return true; }
    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void VerifyStop() override;
    // Whether its type and what the rules call it are known, and it isn't confused with another
    // one.
    ResultCode ValidateRules(const CCPayItem& user);
    // Makes it the template that the payroll item needs, and keeps its schedule.
    bool MendRules(const CCPayItem& user);
    // False for an identifier that the rules don't know, whether it is mended or not.
    virtual bool VerifyRulesPaymentTemplateID(unsigned char* fixed, unsigned char fix);
    virtual bool VerifyRulesFrequencyID(unsigned char* fixed, unsigned char fix);
    virtual bool VerifyRulesSubmitMethodID(unsigned char* fixed, unsigned char fix);

  private:
    static ResultCode IsType(PaymentTemplateTypeType type);
    static ResultCode IsAgency(const CName& vendor);
    static ResultCode IsFrequency(LiabilityPayment::PaymentScheduleType frequency);
    static ResultCode IsScheduleNum(std::int32_t number);
    static ResultCode IsScheduleDate(DateType32 date);
    bool IsRulesDefined() const { return GetPaymentTemplateType() == templateRulesDefined; }
    ResultCode ValidateRulesPaymentTemplateIDUniqueness() const;
    // Whether its name is the identifier of another template of the rules.
    bool IsNamedLikeAnother() const;
    // Whether another template has the identifier.
    bool IsTaken(const char* rulesID) const;
    void Mend(unsigned char* fixed, const std::function<void(Record&)>& mend);

    // While the list is verified: for each template that is used, a payroll item that uses it.
    std::map<int, int> m_verifyMap;
};

#undef TEMPLATE_TEXT

using CPaymentTemplateUpdateManager = SmallListUpdateManager<CPaymentTemplate>;
using RefCountedPaymentTemplateType = RefCountedRecord<PaymentTemplateType>;

inline constexpr ListOrder PaymentTemplateCompare = CompareByName;
ListProcedure PaymentTemplateProc;

extern template class RefCountedRecord<PaymentTemplateType>;
extern template class ListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                                  GetPaymentTemplateListPtr>;
extern template class SmallListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                                       GetPaymentTemplateListPtr>;
