// Payment templates: to which agency a payroll liability is paid, under which number, and when. The
// schedule is either one that the payment rules offer, or the user's own. Each payroll item with a
// liability names one. The list has no window yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"
#include "lists/payroll/el_cpaymenttemplate_codes.h"
#include "lists/payroll/el_cpaymenttemplate_record.h"

DECLARE_ELEMENT_CLASS(CName);

// A text that is cut to its width, and whose validator tells a null pointer from an empty text.
#define TEMPLATE_TEXT(Name, member, Binder)                 \
    static constexpr auto placeOf##Name = PLACE_OF(member); \
    using Name##Given = const char*;                        \
    FIELD_GETTER(Name);                                     \
    FIELD_SETTER(Name);                                     \
    FIELD_LISTENERS(Name);                                  \
    FIELD_BINDER(Name, Binder, Validate##Name);             \
    virtual ResultCode Validate##Name(const char* text)

class CPaymentTemplate : public WindowlessElement<CPaymentTemplate, PaymentTemplateType,
                                                  PaymentTemplateRow, GetPaymentTemplateListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pPaymentTemplate != 0";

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

    // The first payroll item of the list that names the template; 0 when there is none.
    virtual int GetFirstAssociatedPayItemRecNum() const;

    ResultCode ValidateName(const char* name) override {
        return name ? Result::ok : Result::invalidArgument;
    }
    virtual ResultCode ValidateUserOverriddenPaymentTemplate();
    ResultCode ValidateNameUniqueness() const;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    bool InUse(unsigned char showMessages) override;
    bool ListNeedsToBeVerified() const override { return true; }
    void DumpData(const char* file) override;

  private:
    static ResultCode IsType(PaymentTemplateTypeType type);
    static ResultCode IsAgency(const CName& vendor);
    static ResultCode IsFrequency(LiabilityPayment::PaymentScheduleType frequency);
    static ResultCode IsScheduleNum(std::int32_t number);
    static ResultCode IsScheduleDate(DateType32 date);
    ResultCode IsRulesID(const char* id, ResultCode ofUserDefined) const;
    ResultCode ValidateRulesPaymentTemplateIDUniqueness() const;
};

#undef TEMPLATE_TEXT

using RefCountedPaymentTemplateType = RefCountedRecord<PaymentTemplateType>;

inline constexpr ListOrder PaymentTemplateCompare = CompareByName;
ListProcedure PaymentTemplateProc;

extern template class RefCountedRecord<PaymentTemplateType>;
extern template class ListElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                                  GetPaymentTemplateListPtr>;
extern template class WindowlessElement<CPaymentTemplate, PaymentTemplateType, PaymentTemplateRow,
                                        GetPaymentTemplateListPtr>;
