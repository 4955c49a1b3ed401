// Payroll items: what a paycheck is made of, from the salary to the taxes. What follows from an
// item's type stands in pay_item_types.h. The list has no window and no wizard yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"
#include "lists/payroll/el_cpitm_codes.h"
#include "lists/payroll/el_cpitm_record.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CName);
DECLARE_ELEMENT_CLASS(CPaymentTemplate);

class CCPayItem : public WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pPayItem != 0";

    // -- What kind of item it is

    LIST_FIELD(PayItemType, type, PayItemTypeBinder, AnyValue);
    LIST_FIELD(Special, special, SpecialBinder, AnyValue);
    LIST_FIELD(State, state, StateBinder, AnyValue);
    LIST_FIELD(Locality, locality, LocalityBinder, AnyValue);
    LIST_FIELD(IsEmployeeRec, isEmployeeRec, IsEmployeeRecBinder, AnyValue);
    LIST_FIELD(W2Tracking, w2Tracking, W2TrackingBinder, AnyValue);
    // That of a tax follows from its law instead.
    FIELD_PLACE(DetailType, detailType);
    ResultCode SetDetailType(std::int32_t type) { return Write(placeOfDetailType, type); }
    std::int32_t GetStoredDetailType() const { return Read(placeOfDetailType); }

    CPayItemTypeType GetTypeInfo() const { return {GetPayItemType(), GetSpecial()}; }
    bool IsSpecial(OvEnumerations::SpecialPayItemType kind) const { return GetSpecial() == kind; }
    // Whether a company has one item of the kind at most.
    static bool IsSpecialUnique(OvEnumerations::SpecialPayItemType kind);
    bool IsTax() const { return GetTypeInfo().IsTax(); }
    bool GetIsStateRec() const { return GetTypeInfo().IsStateRec(); }
    bool IsDirDep() const { return GetTypeInfo().IsDirDep(); }
    bool HasTaxList() const;
    bool IsTaxableItem() const { return GetAdjustGross() && !IsTax(); }
    bool IsUserDefinedTax() const;
    bool IsTaxUniqueForPlace() const { return IsTax() && !IsUserDefinedTax(); }
    bool IsEmployeeItem() const;
    bool PayItemIsOvertime() const;
    bool PayItemIsSick() const;
    bool PayItemIsVacation() const;
    bool PayItemIsRegular() const;

    // -- How it is calculated

    LIST_FIELD(AdjustGross, adjustGross, AdjustGrossBinder, AnyValue);
    LIST_FIELD(FUTA_Credit, futaCredit, FUTA_CreditBinder, AnyValue);
    LIST_FIELD(BasedOnQuantity, basedOnQuantity, BasedOnQuantityBinder, AnyValue);
    LIST_FIELD(QuantityIsHrs, quantityIsHrs, QuantityIsHrsBinder, AnyValue);
    LIST_FIELD(OTMultiplier, overtimeMultiplier, OTMultiplierBinder, AnyValue);
    LIST_FIELD(LimitType, limitType, LimitTypeBinder, AnyValue);
    bool IsNonAnnualLimit() const { return GetLimitType() != limitAnnual; }
    ResultCode SetIsNonAnnualLimit(bool isNonAnnual) {
        return SetLimitType(isNonAnnual ? limitNonAnnual : limitAnnual);
    }
    // Takes the limit type from the flag that older files have for it.
    ResultCode UpgradePayrollItemLimitType();

    // As they were entered. Those of a tax are overruled by the tax tables.
    BalType GetStoredDefaultAmount() const;
    BalType GetStoredLimit() const;
    ResultCode SetDefaultAmount(const BalType& amount);
    ResultCode SetLimit(const BalType& limit);

    short GetNumHistoricalRates() const;
    // The newest is 0; any index behind the last one stands for that one.
    RateChangeTag GetHistoricalRate(short index) const;
    // Rates that held until a later date are dropped. Those from before 1997 aren't kept.
    ResultCode AddHistoricalRate(const RateChangeTag& ended);
    ResultCode ClearHistoricalRates() { return AddHistoricalRate({}); }

    // The record numbers of the taxes whose wages the item raises or lowers. They change with the
    // taxes too, whoever edits the item meanwhile; the caller writes the item.
    std::vector<int> GetAffectedTaxes() const;
    ResultCode InternalSetAffectedTaxes(const std::vector<int>& taxes);
    bool AffectsTaxes() const;

    // -- Where its amounts go

    LIST_REFERENCE(ExpenseAccount, CAccnt, expenseAccount, ExpenseAccountBinder, AnyValue);
    LIST_REFERENCE(LiabilityAccount, CAccnt, liabilityAccount, LiabilityAccountBinder, AnyValue);
    LIST_FIELD(AllocateCost, allocateCost, AllocateCostBinder, AnyValue);
    LIST_FIELD(Balance, balance, BalanceBinder, AnyValue);
    bool PrintVoucher() const { return GetIsEmployeeRec(); }
    bool PrintPaystub(bool withContributions) const;

    // -- How its liability is paid

    LIST_REFERENCE(TaxAuthority, CName, taxAuthority, TaxAuthorityBinder, AnyValue);
    LIST_FIELD(StateID, stateID, StateIDBinder, AnyValue);
    LIST_REFERENCE(PaymentTemplate, CPaymentTemplate, paymentTemplate, PaymentTemplateBinder,
                   AnyValue);
    LIST_FIELD(DepositFrequency, depositFrequency, DepositFrequencyBinder,
               FitsOr<Result::invalidArgument>);
    LIST_FIELD(PaymentSchedule, paymentSchedule, PaymentScheduleBinder, AnyValue);
    LIST_FIELD(PaymentScheduleNum, paymentScheduleNum, PaymentScheduleNumBinder, AnyValue);
    LIST_FIELD(PaymentScheduleDate, paymentScheduleDate, PaymentScheduleDateBinder, AnyValue);

    // -- At the payroll service

    LIST_FIELD(PayrollServiceID, payrollServiceID, PayrollServiceIDBinder, AnyValue);
    LIST_FIELD(ToSend, toSend, ToSendBinder, AnyValue);

    // -- For the engine

    // Special items don't count against the list's limit: 0. `item` may be null.
    static int GetMaxNumOfRecs(const CAbstractEdListElement* item);

    short GetAbstractType() const override { return static_cast<short>(GetPayItemType()); }
    ResultCode SetAbstractType(short type) override {
        return SetPayItemType(static_cast<PayItemTypeType>(type));
    }
    // View 0 shows all items, the next ones each a type, and those after them a group of types.
    short GetView() const override { return static_cast<short>(GetPayItemType() + 1); }
    bool CompareView(short view) const override;
    // A name that is too long is cut.
    ResultCode ValidateName(const char*) override { return Result::ok; }
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    bool SetupOrvaAdd(char* text, short type, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    void PrepareForNext(FormWinTag* form, int savedRecNum, short view) override;
    bool ShouldUseEditStateForCOM() const override { return false; }
    bool IsSpecialRecord() const override { return !IsSpecial(OvEnumerations::SPECIAL_PAY_NONE); }
    bool InUse(unsigned char showMessages) override;
    bool Delete() override;
    bool ListNeedsToBeVerified() const override { return true; }
    void DumpData(const char* file) override;
};

// Whether a payroll item uses the account. Without integrated payroll it says so itself when
// `showMessages` is set, and clears it.
bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages);

using RefCountedPayItemType = RefCountedRecord<PayItemType>;

ListOrder::Key PayItemViewKey;
inline constexpr ListOrder PayItemViewCompare{PayItemViewKey};
inline constexpr ListOrder PayItemNameCompare = CompareByName;
ListProcedure PayItemProc;

extern template class RefCountedRecord<PayItemType>;
extern template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
extern template class WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
