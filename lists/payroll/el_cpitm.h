// Payroll items: what a paycheck is made of, from the salary to the taxes. What follows from an
// item's type stands in pay_item_types.h. People add and change items in the wizard of
// el_pitem_wizard.h.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/payroll/el_cpitm_codes.h"
#include "lists/payroll/el_cpitm_record.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_search.h"
#include "platform/wagelink/pay_item_rules.h"
#include "platform/wagetools/payroll_lock.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CName);
DECLARE_ELEMENT_CLASS(CPaymentTemplate);

struct PayItemKey;
struct TaxLaw;

// Which of the two items of a state tax is looked for.
enum StateMemberType : std::int32_t { companyMember = 1, employeeMember = 2, eitherMember = 3 };

// What other modules ask for when they make an item.
enum OVPayrollItem_InitType : std::int32_t {
    initSalary,
    initSickSalary,
    initVacationSalary,
    initHourly,
    initSickHourly,
    initVacationHourly,
    initCommission,
    initAddition,
    initDeduction,
    initContribution,
    initOtherTaxEmployee,
    initOtherTaxCompany,
    initDirectDeposit,
    initMedicareCompany,
    initMedicareEmployee,
    initSocialSecurityCompany,
    initSocialSecurityEmployee,
    initFederalWithholding,
    initFederalUnemployment,
    initEarnedIncomeCredit,
    initStateWithholding,
    initStateUnemployment,
    initStateDisability,
    initBonus,
    initContributionWithoutAmount,
};

// The detail types, and tax identifiers, of the local taxes that the tax tables don't know.
inline constexpr std::int32_t userTaxOfEmployee = 1000016, userTaxOfCompany = 1000017;

// The view of the list that shows the items of a type, or of a group of types.
constexpr short ViewOf(PayItemTypeType type) {
    return static_cast<short>(static_cast<short>(type) + 1);
}

class CCPayItem : public ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>,
                  public PayrollServiceItem,
                  public FinishedBeforeWrite {
  public:
    using ListElement::ListElement;
    using SpecialKind = OvEnumerations::SpecialPayItemType;
    using StateType = OvEnumerations::StateType;
    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pPayItem != 0";

    // -- What kind of item it is

    LIST_FIELD(PayItemType, type, PayItemTypeBinder, AnyValue);
    LIST_FIELD(Special, special, SpecialBinder, AnyValue);
    LIST_FIELD(State, state, StateBinder, AnyValue);
    LIST_FIELD(Locality, locality, LocalityBinder, AnyValue);
    LIST_FIELD(IsEmployeeRec, isEmployeeRec, IsEmployeeRecBinder, AnyValue);
    LIST_FIELD_WITH_OWN_SETTER(W2Tracking, w2Tracking, W2TrackingBinder, AnyValue);
    // That of a tax follows from its law instead.
    FIELD_PLACE(DetailType, detailType);
    ResultCode SetDetailType(std::int32_t type) { return Write(placeOfDetailType, type); }
    std::int32_t GetDetailType() const;

    CPayItemTypeType GetTypeInfo() const { return {GetPayItemType(), GetSpecial()}; }
    bool IsSpecial(SpecialKind kind) const { return GetSpecial() == kind; }
    // Whether a company has one item of the kind at most.
    static bool IsSpecialUnique(SpecialKind kind);
    bool IsTax() const { return GetTypeInfo().IsTax(); }
    bool GetIsStateRec() const { return GetTypeInfo().IsStateRec(); }
    bool IsDirDep() const { return GetTypeInfo().IsDirDep(); }
    bool HasTaxList() const;
    bool IsTaxableItem() const { return GetAdjustGross() && !IsTax(); }
    bool IsUserDefinedTax() const;
    bool IsTaxUniqueForPlace() const { return IsTax() && !IsUserDefinedTax(); }
    // Other tax tables than the present ones may know its law, and the template that pays it.
    bool IsUnknownTax() const { return IsTaxUniqueForPlace() && !FindLaw(); }
    bool IsEmployeeItem() const;
    bool PayItemIsOvertime() const;
    bool PayItemIsSick() const;
    bool PayItemIsVacation() const;
    bool PayItemIsRegular() const;
    static bool AnyOvertimeItemsExist();
    // How the pay data of employees know it.
    PayItemKey GetPayKey() const;

    // Makes the record what its type demands. `reset` starts from the type's own values, `force`
    // asks the tax tables again. Unless `noRateSetUp` says so, rate and limit are set up for today
    // and the payroll's accounts are made where the company has none.
    void FixDiskRecord(bool reset = false, bool force = false, bool noRateSetUp = false);
    // Both leave an item alone that is in the file. The identifier of a user-defined tax becomes
    // that of its locality.
    ResultCode Initialize(OVPayrollItem_InitType kind);
    ResultCode InitializeWithTaxId(std::int64_t& taxId);

    // -- Finding an item: the element is bound to it, or to none

    void FindSpecialPayItem(SpecialKind kind);
    void FindStatePayItem(PayItemTypeType type, StateType state, StateMemberType member);
    // The name, which may be null, tells user-defined taxes apart.
    void FindLocalityPayItem(short locality, const char* name = nullptr);
    // Counted from 1 on, without sick and vacation pay.
    void FindHourlyPayItem(int n);
    void FindListIDType(PayItemTypeType type);
    static bool ExistsSpecialPayItem(SpecialKind kind);
    static bool ExistsStateTaxPayItem(PayItemTypeType type, StateType state, bool isEmployeeRec);
    static bool ExistsLocalTaxPayItem(short locality);

    // -- What the tax tables say of it

    enum SelfAdjustType { notSelfAdjusting, adjustsYearly, adjustsQuarterly };
    enum FlatTaxType { noQuarterlyLimit, quarterlyLimit, quarterlyLimitWithRefund };
    // 0 and 177 say that no law of the tables applies.
    short GetTaxLaw() const;
    bool IsFitOrSitItem() const;
    bool IsFlatRateTax() const;
    SelfAdjustType GetSelfAdjustType() const;
    bool IsSelfAdjustingTax() const { return GetSelfAdjustType() != notSelfAdjusting; }
    bool IsAnnualSelfAdjustingTax() const { return GetSelfAdjustType() == adjustsYearly; }
    bool IsQuarterlySelfAdjustingTax() const { return GetSelfAdjustType() == adjustsQuarterly; }
    FlatTaxType GetFlatTaxType() const;
    bool IsQuarterlyLimitFlatRateTax() const { return GetFlatTaxType() == quarterlyLimit; }
    bool IsQuarterlyLimitFlatRateTaxWRefund() const {
        return GetFlatTaxType() == quarterlyLimitWithRefund;
    }
    // Whether a paycheck asks for a quantity; `field` is the law's field for it, or -1.
    bool NeedsQtyUI(short& field) const;
    bool GetOnPayrollService() const;

    // -- How it is calculated

    LIST_FIELD(AdjustGross, adjustGross, AdjustGrossBinder, AnyValue);
    LIST_FIELD_WITH_OWN_SETTER(FUTA_Credit, futaCredit, FUTA_CreditBinder, AnyValue);
    LIST_FIELD_WITH_OWN_SETTER(BasedOnQuantity, basedOnQuantity, BasedOnQuantityBinder, AnyValue);
    LIST_FIELD(QuantityIsHrs, quantityIsHrs, QuantityIsHrsBinder, AnyValue);
    LIST_FIELD(OTMultiplier, overtimeMultiplier, OTMultiplierBinder, AnyValue);
    LIST_FIELD(LimitType, limitType, LimitTypeBinder, AnyValue);
    bool IsNonAnnualLimit() const { return GetLimitType() != limitAnnual; }
    ResultCode SetIsNonAnnualLimit(bool isNonAnnual) {
        return SetLimitType(isNonAnnual ? limitNonAnnual : limitAnnual);
    }
    // Takes the limit type from the flag that older files have for it.
    ResultCode UpgradePayrollItemLimitType();

    ResultCode SetFUTA_CreditBasedOnRate(const BalType& rate);

    // Those of a tax are overruled by the tax tables. What the employee pays is negative. Of a tax
    // that adjusts itself each quarter they tell only the newest rate: CPayItem::GetTaxRate
    // (calc_pay_item.h) has that of a day.
    void SetupRateAndLimit(DateType32 date) const;
    BalType GetDefaultAmount(DateType32 date) const;
    BalType GetFlatTaxRate() const override;
    BalType GetLimit(DateType32 date) const;
    BalType GetLimit() const;
    ResultCode SetDefaultAmount(const BalType& amount);
    ResultCode SetLimit(const BalType& limit);

    short GetNumHistoricalRates() const;
    // The newest is 0; any index behind the last one stands for that one.
    RateChangeTag GetHistoricalRate(short index) const;
    // Rates that held until a later date are dropped. Those from before 1997 aren't kept.
    ResultCode AddHistoricalRate(const RateChangeTag& ended);
    ResultCode ClearHistoricalRates() { return AddHistoricalRate({}); }
    // The rate at the end of the year. Whether the old rates reach back as far.
    bool ComputeLastRate(short year, BalType& rate) const;
    void GetQuarterlyTaxRates(short year, BalType rates[4]) const;
    void GetNextYearFirstQrtrRate(short year, BalType& rate) const;
    // From July on.
    static bool IsReadyForNextYearRates();
    // These do nothing unless the tax adjusts itself each quarter. The fifth rate is next year's.
    ResultCode SetQuarterlyTaxRates(short year, const BalType rates[4]);
    ResultCode SetCurrentAndNextQuarterlyTaxRates(short year, const BalType rates[5]);
    // What the employee's paychecks have of it up to the day; without a day, all of them.
    BalType GetLifetimeAmount(const CName& employee, DateType32 until = NullDate) const;

    // The record numbers of the taxes whose wages the item raises or lowers. They change with the
    // taxes too, whoever edits the item meanwhile; the caller writes the item.
    std::vector<int> GetAffectedTaxes() const;
    ResultCode InternalSetAffectedTaxes(const std::vector<int>& taxes);
    bool AffectsTaxes() const;
    // These three write at once. A tax is given to all items that usually affect it; false too when
    // one had it already.
    bool TaxSetDefaultItems() const;
    bool SetDefaultTaxability() const;
    // Whether it affects the payroll service's taxes as the tax tables demand. The names of those
    // that it doesn't are added to `names`, which may be null, a line each.
    bool VerifyTaxability(DateType32 date, char* names, std::size_t namesSize, bool fix) const;

    // -- Where its amounts go

    REFERENCE_PLACE(ExpenseAccount, CAccnt, expenseAccount);
    REFERENCE_PLACE(LiabilityAccount, CAccnt, liabilityAccount);
    FIELD_GETTER(ExpenseAccount);
    FIELD_GETTER(LiabilityAccount);
    ResultCode SetExpenseAccount(const CAccnt& account, CBFunctor0 sender = {});
    ResultCode SetLiabilityAccount(const CAccnt& account, CBFunctor0 sender = {});
    LIST_FIELD(AllocateCost, allocateCost, AllocateCostBinder, AnyValue);
    LIST_FIELD(Balance, balance, BalanceBinder, AnyValue);
    bool PrintVoucher() const { return GetIsEmployeeRec(); }
    bool PrintPaystub(bool withContributions) const;

    // -- How its liability is paid

    bool IsLiabilityItem(bool never = false) const;
    // With `askService`, not what the payroll service pays.
    bool IsLiabilityItemForScheduledLiabs(DateType32 date, bool never, bool askService) const;
    // The agency and the company's number there live in the payment template: they are copied from
    // it when the item is read, and reach it when the item is written.
    REFERENCE_PLACE(TaxAuthority, CName, taxAuthority);
    FIELD_GETTER(TaxAuthority);
    // For the federal withholding: the earned income credit, if it has another agency and isn't
    // paid by the same template, so that it doesn't follow by itself.
    CCPayItem FindCreditWithout(const CName& agency) const;
    // Such a credit gets the agency at once.
    ResultCode SetTaxAuthority(const CName& agency, CBFunctor0 sender = {});
    ResultCode SetOwnTaxAuthority(const CName& agency, CBFunctor0 sender = {});
    LIST_FIELD_WITH_OWN_SETTER(StateID, stateID, StateIDBinder, AnyValue);
    REFERENCE_PLACE(PaymentTemplate, CPaymentTemplate, paymentTemplate);
    FIELD_GETTER(PaymentTemplate);
    ResultCode SetPaymentTemplate(const CPaymentTemplate& chosen, CBFunctor0 sender = {});
    // Finds the template that the item's liability is paid by, or writes a new one.
    virtual ResultCode SetupPaymentTemplate();
    virtual bool IsPaymentTemplateUpdateNeeded() const;
    // Since the item was read, its template may have got another agency or number. What wasn't
    // entered for the item becomes as it is there, and doesn't take it back.
    void FollowPaymentTemplate();
    // Writes both to the template, if the item holds its lock.
    ResultCode UpdateTemplateDetails(const char* agencyId, const CName& agency);
    virtual bool UsesFederal94XPaymentTemplate() const;
    LIST_FIELD(DepositFrequency, depositFrequency, DepositFrequencyBinder,
               FitsOr<Result::invalidArgument>);
    LIST_FIELD(PaymentSchedule, paymentSchedule, PaymentScheduleBinder, AnyValue);
    LIST_FIELD(PaymentScheduleNum, paymentScheduleNum, PaymentScheduleNumBinder, AnyValue);
    LIST_FIELD(PaymentScheduleDate, paymentScheduleDate, PaymentScheduleDateBinder, AnyValue);

    // -- At the payroll service

    LIST_FIELD(PayrollServiceID, payrollServiceID, PayrollServiceIDBinder, AnyValue);
    LIST_FIELD(ToSend, toSend, ToSendBinder, AnyValue);
    // Gives it the next free number, if it has none and the company has a service.
    ResultCode SetPayrollServiceID();
    ResultCode MarkToSendToPayrollService() override;
    Facts GetServiceFacts() const override;

    // -- Its rules

    // The answer for a name that is free, and for one with whose item this one can be merged.
    static constexpr ResultCode nameIsUsable = 1;
    using ListElement::ValidateName;
    ResultCode ValidateName(bool& merge) { return ValidateName(GetName(), merge); }
    ResultCode ValidateName(const char* name, bool& merge);
    ResultCode CheckForDuplicateName(const char* name, bool& merge);
    ResultCode ValidateUniqueType() const;
    // 1 when the state has an item of the type, else 0.
    static ResultCode ValidateStateName(PayItemTypeType type, StateType state);
    // Null stands for what the item has.
    ResultCode ValidateTaxAuthority(const CName* agency) const;
    ResultCode ValidateExpenseAccount(const CAccnt* account) const;
    ResultCode ValidateLiabilityAccount(const CAccnt* account) const;
    ResultCode ValidatePaymentTemplate(const CPaymentTemplate& chosen) const;
    ResultCode ValidateHidden(bool hide);
    // The name, with a number behind it if another item has it.
    ResultCode SetUniqueName(const char* name, CBFunctor0 sender = {});
    // Whether a problem remains.
    bool TrimSpacesAndResolveNameConflicts(bool fix, bool* changed);

    // -- Its use

    // True as well when the file can't be read.
    virtual bool HasTargets() const;
    // Lines of transactions, memorized ones too; 0 when the file can't be read.
    virtual int CountTargetsWithThisPayItem() const;
    virtual int EstimateNumTargetsWithThisPayItemAndAccount(const CAccnt& account) const;
    Util::Status CountTargets(const CAccnt* account, int& count) const;
    bool IsUsedInEmployeeTemplate() const;
    bool CheckForPayrollLock() const;
    // Lets a person make this new item in the wizard. `view` is that of its type, or 0.
    virtual void AddNewItem(short view, FormWinTag* parent);
    // By which other programs know it.
    std::string GetExportableListID() const;

    // -- The day on which the company's workers' compensation policy ends

    // The null date without one.
    static DateType32 GetPolicyExpiryDate();
    static ResultCode SetPolicyExpiryDate(DateType32 date);
    static void CreateOrUpdateAlert(DateType32 previous, DateType32 date);

    // -- The user's changes, for a caller that rolls them back and makes them again

    struct KeptEdit {
        PayItemType before, after;
        bool isDirty = false;
    };
    KeptEdit KeepEdit() const;
    // Leaves what others have changed in the meantime.
    void RepeatEdit(KeptEdit edit);

    // -- For the engine

    // Special items don't count against the list's limit: 0. `item` may be null.
    static int GetMaxNumOfRecs(const CAbstractEdListElement* item);

    short GetAbstractType() const override { return static_cast<short>(GetPayItemType()); }
    ResultCode SetAbstractType(short type) override {
        return SetPayItemType(static_cast<PayItemTypeType>(type));
    }
    // View 0 shows all items, the next ones each a type, and those after them a group of types.
    short GetView() const override { return ViewOf(GetPayItemType()); }
    bool CompareView(short view) const override;
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    bool SetupOrvaAdd(char* text, short type, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    void PrepareForNext(FormWinTag* form, int savedRecNum, short view) override;
    void InitRebuildRecord() override;
    void* InitEditState(std::int64_t) override;
    void DestroyEditState(void* editState) override;
    bool ShouldUseEditStateForCOM() const override { return false; }
    bool IsEditDataDirty(void* editState) override;
    bool DiffersFrom(const CAbstractEdListElement& other) const;
    ResultCode FormValidateField(FormWinTag* form, short object, void* value,
                                 unsigned char) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    bool IsSpecialRecord() const override { return !IsSpecial(OvEnumerations::SPECIAL_PAY_NONE); }

    void CopyUserFields(void* to, const void* from) override;
    ResultCode DuplicateItself(const CAbstractEdListElement& source) override;
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* lockInfo) override;
    bool ApplyAdditionalWriteLocks(CAbstractEdListElement& other) override;
    void ReleaseAdditionalWriteLocks() override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    [[nodiscard]] bool WriteToDisk(int writeFlags = writeUserFields) override;
    void FillListRecord() const override;
    void WriteExtraData() override;
    void ElementWritten(bool isNew, void* editState) override;
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;
    void NoteSaved(OwnWrites::Fate fate) override;
    void UndoFinish() override;

    bool ElementHasTargets() const override { return HasTargets(); }
    bool InUse(unsigned char showMessages) override;
    bool Delete() override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    bool Merge(CAbstractEdListElement& target) override;
    bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) override;

    bool ListNeedsToBeVerified() const override { return true; }
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t,
                    UList<VerifyIfcType>* clients) override;
    void DumpData(const char* file) override;

  private:
    // The write lock on a payment template. A copy starts without it.
    class TemplateLock {
      public:
        TemplateLock() = default;
        TemplateLock(const TemplateLock&) {}
        TemplateLock& operator=(const TemplateLock&) { return *this; }
        ~TemplateLock() { Release(); }
        // In place of the one that it held. For no template there is nothing to refuse.
        bool Take(int recNum, LockReturnInfoType* lockInfo = nullptr);
        void Release();
        // Null while none is locked.
        CPaymentTemplate* Get() const;

      private:
        std::unique_ptr<CAbstractEdListElement> m_template;
    };

    const TaxLaw* FindLaw() const;
    bool IsPaymentTemplateApplicable() const;
    bool DropLostTemplate();
    // Whether the edit leaves the item without the template that it has to have.
    bool NeedsOtherPaymentTemplate() const;
    // Somebody else may have just made the template that it names, or have given it another since
    // it was read, and deleted that one.
    bool FollowGivenTemplate();
    void ReplaceLostAccounts();
    bool IsNewToTemplate() const;
    // As it is while the record shows what it has from that template.
    PayeeEdit GetPayeeEdit(int shownTemplate) const;
    Also NotingEntries();
    void NoteSavedPayee(const OwnWrites::Fate& fate);
    bool LockPaymentTemplate(LockReturnInfoType* lockInfo = nullptr);
    void ChangePaymentTemplate(int former);
    bool DiffersFromPaymentTemplate() const;
    void UpdatePaymentTemplate();
    ResultCode CheckAccountsUnchanged() const;
    // Whether the edit makes it another tax, or an item of another type.
    bool IsOfOtherKind() const;
    void BecomeOtherKind();
    ResultCode ValidateAccount(const CAccnt& account, const CAccnt* before, ResultCode inUse) const;
    void MaybeGetTaxTableQuarterlyTaxRates(short year, BalType rates[4]) const;
    bool FitsType(const PayItemType& stored) const;
    bool VerifyFields();
    std::optional<PayItemType> ReadStored() const;
    bool TakeBackPayee();
    bool MendPaymentTemplate();
    bool VerifyPaymentTemplate(bool fix, unsigned char* fixed);
    Util::Status MoveEverythingTo(CCPayItem& target);

    struct Finished;  // what a save has given the item, and takes back when it fails
    GivenToSaves<std::shared_ptr<const Finished>> m_finished;
    OVPLock m_payrollFeature;
    TemplateLock m_templateLock;
    mutable bool m_wasNormalized = false;  // after its record was stored
};

// The state of a local tax's law; none for a user-defined tax.
OvEnumerations::StateType GetLocalityState(int law);

// For those who test a company file: they save an item with the value, and read it back.
bool PayrollItemDetailTypeTest(long detailType);
bool PayrollItemPaymentScheduleTest(long schedule);

// Visits the items of a view, in the list's order.
template <class Visit>
void ForEachPayItem(short view, Visit visit) {
    AnyElement<CCPayItem>(view, [&](CCPayItem& item) {
        visit(item);
        return false;
    });
}

using RefCountedPayItemType = RefCountedRecord<PayItemType>;

ListOrder::Key PayItemViewKey, PayItemNameKey;
inline constexpr ListOrder PayItemViewCompare{PayItemViewKey};
inline constexpr ListOrder PayItemNameCompare{PayItemNameKey};
ListProcedure PayItemProc;

extern template class RefCountedRecord<PayItemType>;
extern template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
