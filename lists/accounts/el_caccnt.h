// Accounts: the chart of accounts, in which every amount of the books has its place. An account can
// be part of another one of the same type.
//
// Users edit an account in its form. Its balances and what is remembered between reconciliations
// are internal fields: they follow the transactions, also while somebody edits the account, and are
// changed by the InternalSet functions, which ask nobody.
#pragma once

#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/accounts/el_caccnt_codes.h"
#include "lists/accounts/el_caccnt_record.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"

class CAccnt;
namespace RecommendedAccountList {
class FilteredRecommendedAccounts;
}

// Fields with listeners; the first two are the tree's.
enum AccntListeners {
    onIsSubAccnt,
    onParent,
    onType,
    onNumber,
    onClass,
    onDesc,
    onBankNum,
    onWorkPaperRef,
    onTaxLineID,
    onBalance,
    onBalDate,
    onIsReimb,
    onReimbAccnt,
    onOnlineBankID,
    onOnlineRoutingNum,
    onOnlineAccntNum,
    onOnlineAccntType,
    onOnlineSSN,
    onOnlineBanking,
    onOnlineBillPmt,
    onCheckReorder,
    onTaxCode,
    onCurrency,
    onCheckOrderFlag,
    accntListeners,
};

// What the application sets of an account's online services at once.
class COnlineData {
  public:
    std::uint32_t m_bankID = 0xFFFFFFFF;
    OVBAccountType m_accntType = onlineOther;
    std::uint8_t m_banking = 0;
    std::uint8_t m_billPmt = 0;
    Util::TString m_bankName;
    Util::TString m_routingNum;
    Util::TString m_accntNum;
    Util::TString m_taxID;
    std::uint16_t m_code = 0;
    Util::TString m_text;
};

template <std::size_t size>
using Chars = char[size];

// The setter, listeners and binder of a setting that the bank connection keeps. `check` is the rule
// of its form field.
#define ONLINE_FIELD(Name, BinderName, Passed, check)                                        \
    ResultCode Set##Name(Passed value, CBFunctor0 sender);                                   \
    ResultCode Validate##Name(Passed value);                                                 \
    void Advise##Name(CBFunctor0 listener) { GetListeners(on##Name)->Advise(listener); }     \
    void Unadvise##Name(CBFunctor0 listener) { GetListeners(on##Name)->Unadvise(listener); } \
    auto* BinderName##Binder() {                                                             \
        using Value = std::remove_cvref_t<Passed>;                                           \
        using Got = std::conditional_t<std::is_array_v<Value>, const Value&, Value>;         \
        return new FOBinder<Value, Got, const Value&>(                                       \
            {this, &CAccnt::Set##Name}, {this, &CAccnt::Get##Name}, {this, &CAccnt::check},  \
            {this, &CAccnt::Advise##Name}, {this, &CAccnt::Unadvise##Name});                 \
    }

class CAccnt : public TreeElement<
                   ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr, accntListeners>> {
  public:
    using TreeElement::TreeElement;
    // The account that plays the role. It is created when it is missing and the action says so.
    CAccnt(SpecialAccountTypeType kind, OvEnumerations::SpecialActionType action,
           unsigned char adopts, FeatureType feature);
    CAccnt(SpecialAccountTypeType kind, OvEnumerations::SpecialActionType action,
           const CCurrency* currency, unsigned char adopts, FeatureType feature);

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = 137,
                                   .parentField = 138,
                                   .tooDeepWarning = 156,
                                   .tooDeep = AccntResult::tooDeep,
                                   .parentIsBelow = AccntResult::parentIsBelow};
    static constexpr char holderCheck[] = "m_pAccnt != 0";
    static constexpr int attributesOf = 32;

    // -- Fields that users edit

    AccntTypeType GetType() const {
        return Get([](const auto& place) { return static_cast<AccntTypeType>(place.type); });
    }
    ResultCode SetType(AccntTypeType type, CBFunctor0 sender);
    // Whether an account in the file may get that type.
    ResultCode ValidateType(AccntTypeType type);
    ResultCode OnValidateType(AccntTypeType type);
    // For accounts that are taken over from another product: moves between all types.
    ResultCode SetPennaroAccntType(AccntTypeType type, CBFunctor0 sender);
    virtual void AdviseType(CBFunctor0 listener) { GetListeners(onType)->Advise(listener); }
    virtual void UnadviseType(CBFunctor0 listener) { GetListeners(onType)->Unadvise(listener); }
    FOBinder<AccntTypeType, AccntTypeType, const AccntTypeType&>* AccountTypeBinder();

    LIST_TEXT(Number, number, onNumber) {
        return Fits(value) ? Result::ok : AccntResult::numberTooLong;
    }
    LIST_PARENT(IsSubAccnt)
    LIST_ELEMENT(Class, ClassField, CClass, classField, onClass) { return MustBeWritten(value); }
    LIST_TEXT(Desc, desc, onDesc) { return Fits(value) ? Result::ok : AccntResult::descTooLong; }
    LIST_TEXT(BankNum, bankNum, onBankNum) {
        return Fits(value) ? Result::ok : AccntResult::bankNumTooLong;
    }
    LIST_FIELD(TaxLineID, taxLineID, onTaxLineID);
    LIST_FIELD(Balance, balance, onBalance);
    LIST_FIELD(BalDate, balDate, onBalDate) { return Result::ok; }
    LIST_ELEMENT(ReimbAccnt, ReimbAccnt, CAccnt, reimbAccnt, onReimbAccnt);
    LIST_ELEMENT(TaxCode, TaxCode, CSalesTaxCode, taxCode, onTaxCode) {
        return CanHaveTaxCodes() ? Result::ok : AccntResult::noTaxCode;
    }
    LIST_ELEMENT(Currency, Currency, CCurrency, currency, onCurrency);
    LIST_TEXT(WorkPaperRef, workPaperRef, onWorkPaperRef) {
        return Fits(value) ? Result::ok : AccntResult::workPaperRefTooLong;
    }

    unsigned char GetIsReimb() const {
        return Get([](const auto& place) -> unsigned char { return place.isReimb; });
    }
    ResultCode SetIsReimb(unsigned char isReimb, CBFunctor0 sender);
    ResultCode ValidateIsReimb(unsigned char isReimb);
    void AdviseIsReimb(CBFunctor0 listener) { GetListeners(onIsReimb)->Advise(listener); }
    void UnadviseIsReimb(CBFunctor0 listener) { GetListeners(onIsReimb)->Unadvise(listener); }
    FOBinder<unsigned char, unsigned char, const unsigned char&>* IsReimbBinder();

    const char (&GetRoutingNumber() const)[10];
    ResultCode SetRoutingNumber(const char (&number)[10], CBFunctor0 = {});
    ResultCode ValidateRoutingNumber(const char (&number)[10]);
    virtual void AdviseRoutingNumber(CBFunctor0) {}
    virtual void UnadviseRoutingNumber(CBFunctor0) {}
    FOBinder<char[10], const char (&)[10], const char (&)[10]>* RoutingNumberBinder();

    const char (&GetLastPrintDoc() const)[21];
    ResultCode SetLastPrintDoc(const char (&document)[21]);
    LIST_PLAIN(LastStmtDate, lastStmtDate)
    LIST_PLAIN(Color, color)  // of the account's register
    LIST_PLAIN(PayrollEFPBankAccountType, payrollEFPBankAccountType)

    // Binders by the names that the edit form knows.
    auto* AccountNumberBinder() { return MakeNumberBinder(); }
    auto* BalanceBinder() { return MakeBalanceBinder(); }
    auto* BalanceDateBinder() { return MakeBalDateBinder(); }
    auto* BankNumBinder() { return MakeBankNumBinder(); }
    auto* ClassBinder() { return MakeClassBinder(); }
    auto* CurrencyBinder() { return MakeCurrencyBinder(); }
    auto* DescriptionBinder() { return MakeDescBinder(); }
    auto* IsSubAccountBinder() { return MakeIsSubBinder(); }
    auto* ReimbAccountBinder() { return MakeReimbAccntBinder(); }
    auto* TaxCodeBinder() { return MakeTaxCodeBinder(); }
    auto* TaxLineIDBinder() { return MakeTaxLineIDBinder(); }
    auto* WorkPaperRefBinder() { return MakeWorkPaperRefBinder(); }
    FOBinder<char*, char*, char*>* SubAccountParentNameBinder();

    // -- Internal fields

    unsigned char GetCheckToSend() const {
        return Get([](const auto& place) -> unsigned char { return place.checkToSend; });
    }
    void InternalSetCheckToSend(bool has) {
        ChangeInternally(
            [&](auto& place) -> decltype(void(place.checkToSend = 1)) { place.checkToSend = has; });
    }
    BalType GetEndingBal() const;
    BalType GetEndingBalHome() const;
    // With those of all sub-accounts.
    BalType GetTotalEndingBal() const;
    BalType GetTotalEndingBalHome() const;
    // The balance in the home currency, and in the account's own, which counts only when that is
    // another one.
    void InternalSetEndingBal(const BalType& home, const BalType& own);
    void InternalSetDeltaEndingBal(const BalType& home, const BalType& own);

    LIST_INTERNAL(ReconStmtAmount, reconStmtAmount)
    LIST_INTERNAL(ReconStmtDate, reconStmtDate)
    LIST_INTERNAL(ServiceChargeAmount, serviceChargeAmount)
    LIST_INTERNAL(ServiceChargeDate, serviceChargeDate)
    LIST_INTERNAL(ServiceChargeExchRate, serviceChargeExchRate)
    LIST_INTERNAL_ELEMENT(ServiceChargeAccnt, CAccnt, serviceChargeAccnt)
    LIST_INTERNAL_ELEMENT(ServiceChargeClass, CClass, serviceChargeClass)
    LIST_INTERNAL(InterestAmount, interestAmount)
    LIST_INTERNAL(InterestDate, interestDate)
    LIST_INTERNAL(InterestExchRate, interestExchRate)
    LIST_INTERNAL_ELEMENT(InterestAccnt, CAccnt, interestAccnt)
    LIST_INTERNAL_ELEMENT(InterestClass, CClass, interestClass)
    LIST_INTERNAL(AdjustmentExchRate, adjustmentExchRate)
    LIST_INTERNAL_ELEMENT(CcPmtAccnt, CAccnt, ccPmtAccnt)
    LIST_INTERNAL_ELEMENT(CcPayee, CName, ccPayee)
    LIST_INTERNAL_TEXT(CcMemo, ccMemo)
    LIST_INTERNAL(LastMatchedTx, lastMatchedTx)
    LIST_INTERNAL_TEXT(LastHandDoc, lastHandDoc)
    LIST_INTERNAL_ELEMENT(TaxAgency, CName, taxAgency)

    // -- Online banking: the bank connection keeps these fields, which the record holds once
    // somebody has asked for one of them

    void ReadOnlineInfo() const;
    void WriteOnlineInfo();
    std::uint32_t GetOnlineBankID() const;
    const char (&GetOnlineBankName() const)[65];
    const char (&GetOnlineRoutingNum() const)[10];
    const char (&GetOnlineAccntNum() const)[33];
    OVBAccountType GetOnlineAccntType() const;
    const char (&GetOnlineSSN() const)[33];
    unsigned char GetOnlineBanking() const;
    unsigned char GetOnlineBillPmt() const;
    bool IsNotValidOnlineBankID() const { return GetOnlineBankID() == 0; }
    // Banks whose statements aren't downloaded.
    bool IsSpecialOnlineBank() const;

    // The first change is refused with onlineLockTaken. Each Validate function accepts the value
    // that is stored; the OnValidate functions of form fields also ask what the bank takes.
    ONLINE_FIELD(OnlineBankID, OnlineBankID, std::uint32_t, ValidateOnlineBankID)
    ONLINE_FIELD(OnlineRoutingNum, OnlineRoutingNumber, const Chars<10>&,
                 OnValidateOnlineRoutingNum)
    ONLINE_FIELD(OnlineAccntNum, OnlineAccountNumber, const Chars<33>&, OnValidateOnlineAccntNum)
    ONLINE_FIELD(OnlineSSN, OnlineSSN, const Chars<33>&, OnValidateOnlineSSN)
    ONLINE_FIELD(OnlineBanking, OnlineBanking, unsigned char, ValidateOnlineBanking)
    ONLINE_FIELD(OnlineBillPmt, OnlineBillPayment, unsigned char, ValidateOnlineBillPmt)
    ResultCode SetOnlineAccntType(OVBAccountType type, CBFunctor0 sender);
    ResultCode ValidateOnlineAccntType(OVBAccountType type);
    // Whether online settings may be changed now.
    ResultCode ValidateOnlineInfoForAccount() const;
    ResultCode ValidateOnlineAccntNumWithBankID(const char (&number)[33]) const;
    ResultCode ValidateOnlineRoutingNumWithBankID(const char (&number)[10]) const;
    // `asks` whether the id shall be changed for all accounts at the bank.
    ResultCode ValidateOnlineSSNWithBankID(const char (&id)[33], bool asks) const;
    ResultCode OnValidateOnlineAccntNum(const char (&number)[33]);
    ResultCode OnValidateOnlineRoutingNum(const char (&number)[10]);
    ResultCode OnValidateOnlineSSN(const char (&id)[33]);

    // All settings at once, without rules and listeners. -1 when one of the texts is too long.
    ResultCode SetOnlineData(const COnlineData& data);
    void UpdateTPAccountId(const char* text);
    // Online services are on and can be used, here or in a sub-account.
    bool GetOnlineEnabled(bool withSubAccounts) const;
    unsigned char GetOnlineEnabledQualified() const;
    ResultCode SetOnlineEnabled(bool enabled);
    LIST_PLAIN(ShowOnlineTab, showOnlineTab)
    bool IsAccountTypeOnlineCapable() const { return IsAccountTypeOnlineCapable(GetType()); }
    static bool IsAccountTypeOnlineCapable(AccntTypeType type);

    // -- Ordering printed checks: attributes of the account, and what its edit form is asked for

    enum CheckOrderInfoType { orderNothing = 0, orderForNewAccount = 1, orderForAccount = 2 };
    const Util::TString& GetCheckReorderNumber() const;
    // Decimal digits only.
    ResultCode SetCheckReorderNumber(const Util::TString& number, CBFunctor0 sender);
    ResultCode ValidateCheckReorderNumber(const Util::TString& number);
    void AdviseCheckReorderNumber(CBFunctor0 listener) {
        GetListeners(onCheckReorder)->Advise(listener);
    }
    void UnadviseCheckReorderNumber(CBFunctor0 listener) {
        GetListeners(onCheckReorder)->Unadvise(listener);
    }
    FOBinder<Util::TString, const Util::TString&, const Util::TString&>* CheckReorderNumberBinder();
    bool IsCheckReorderNumberSet() const { return !GetCheckReorderNumber().IsEmpty(); }
    // The ids at the store where checks are ordered. An empty text changes nothing.
    const Util::TString& GetZMAccountId() const;
    const Util::TString& GetZMOrderId() const;
    ResultCode SetZMAccountId(const Util::TString& id);
    ResultCode SetZMOrderId(const Util::TString& id);
    bool IsZMCheckReorderFieldsSet() const;
    // Make sure that the account has these attributes, empty ones if need be.
    ResultCode CreateCheckReorderField();
    ResultCode CreateZMCheckReorderFields();
    unsigned char GetCheckOrderFlag() const { return m_checkOrderFlag; }
    ResultCode SetCheckOrderFlag(unsigned char orders, CBFunctor0) {
        m_checkOrderFlag = orders;
        return Result::ok;
    }
    ResultCode ValidateCheckOrderFlag(unsigned char) { return Result::ok; }
    void AdviseCheckOrderFlag(CBFunctor0 listener) {
        GetListeners(onCheckOrderFlag)->Advise(listener);
    }
    void UnadviseCheckOrderFlag(CBFunctor0 listener) {
        GetListeners(onCheckOrderFlag)->Unadvise(listener);
    }
    FOBinder<unsigned char, unsigned char, const unsigned char&>* CheckOrderFlagBinder();
    // Whether this company has ever ordered checks from here.
    static bool IsOrderFromProduct();
    static ResultCode SetOrderFromProduct();
    static bool GetCheckOrderMenuState();
    static void SetCheckOrderMenuState(bool on);
    void CheckOrderingInfo(CheckOrderInfoType kind);
    // The edit form is closed: goes on to the order that was asked for in it.
    void FinishCheckOrder();

    // -- The right to see a bank account's register, named by the account's full path

    Util::TString GetEntitlementFullAccountName() const;
    static Util::TString GetEntitlementFullAccountName(const CAccnt& parent,
                                                       const Util::TString& name);

    // -- Special accounts

    enum FindSpecialAccountReturnCode {
        specialNotFound = 0,
        specialNotAvailable = 1,
        specialFound = 2,
        specialCreated = 3,
        specialAdopted = 4,
        specialCurrencyRefused = 5,
    };
    // Binds the element to the account that plays the role, one for each currency where the role
    // asks for it. When `adopts` is set, an ordinary account of the usual name takes the role over.
    FindSpecialAccountReturnCode FindSpecial(SpecialAccountTypeType kind,
                                             OvEnumerations::SpecialActionType action,
                                             unsigned char adopts, const CCurrency* currency);
    void InternalSetSpecial(SpecialAccountTypeType kind);
    SpecialAccountTypeType GetSpecial() const;
    // Not for a deleted account.
    bool IsSpecial(SpecialAccountTypeType kind) const;

    // -- What an account is and what it may have

    // Of the balance sheet, but neither receivable nor payable.
    unsigned char IsBalSheet() const { return IsBalSheet(GetType()); }
    static bool IsBalSheet(AccntTypeType type);
    unsigned char InvertBal() const;
    bool IsAccountTypeMultiCurrencyCapable() const {
        return IsAccountTypeMultiCurrencyCapable(GetType());
    }
    static bool IsAccountTypeMultiCurrencyCapable(AccntTypeType type);
    virtual unsigned char IsUSDCurrency() const;
    virtual unsigned char IsForeignCurrency() const;
    // The home currency, when there is one.
    void SetDefaultCurrency();
    // The home currency and its rate.
    void ResetCurrency();
    // Of the opening balance. It belongs to the element and isn't kept.
    virtual float GetExchangeRate() const { return m_exchangeRate; }
    virtual void SetExchangeRate(float rate) { m_exchangeRate = rate; }

    bool CanHaveTaxCodes() const;
    bool GetIsTaxAccount() const { return GetTaxAgency().IsValid(); }
    bool IsSalesTaxAccount() const;
    bool AccntUsedIn1099() const;
    // Tells the user which sub-account it is when `showMessage` is set.
    bool SubAccntUsedIn1099(unsigned char showMessage) const;
    unsigned char Get1099CategoryName(char* buffer) const;
    ResultCode IsTaxLineIDExisting(short line) const;
    virtual ResultCode GetTaxLineNameString(Util::TString& text) const;
    void SetTaxLineID_PostValidation(short line);

    // -- Names

    // With nameWithNumber the number stands before the name, when the company uses numbers.
    const char* GetName(char* buffer = nullptr, NameModType mode = nameAsIs) const override;
    void GetDescName(EdlistShowNameTag show, char* buffer) const override;
    char* GetQualifiedNameNoANum(char* buffer) const;
    char* GetForcedQualifiedNameNoANum(char* buffer) const;
    char* GetParentName() const;
    void BuildAccntString(char* buffer, unsigned char withNumber, unsigned char withDot) const;

    // -- In use, merged, deleted

    // Whether a transaction line refers to the account.
    unsigned char AccntHasTargets() const;
    void SetHiddenField(FormWinTag* form);
    // Merges this account into the target and saves: the way for programs that are served, where a
    // name that exists doesn't do it.
    ResultCode MergeAndSave(const CAccnt& target);
    // A following save doesn't ask about tax lines.
    ResultCode OverrideRetEarningsWarning();

    // The edit form offers no other type.
    void SetLimitListToSizeOfOne(bool limited) { m_limitListToSizeOfOne = limited; }
    bool IsLimitListToSizeOfOne() const { return m_limitListToSizeOfOne; }
    static int GetMaxNumOfRecs(const CAbstractEdListElement* element);
    virtual short GetCustomDictRelativeIndex(long index) const { return static_cast<short>(index); }

    // Usual accounts that the company doesn't have yet.
    RecommendedAccountList::FilteredRecommendedAccounts* GetFilteredRecommendedAccounts() const;

    // -- What the engine asks of every element

    void SetHasAttachments(bool has) override;
    bool GetHasAttachments() const override;
    // Writes the record into a company file for an older version.
    bool ReverseMigrateElement(IDBManager* target, IDBManager* source) override;
    static void CopyIntFields(void* to, const void* from);
    void CopyInternalFieldsFromList(void* to) override;
    void PostInit(const CAbstractEdListElement* other) override;
    ResultCode InitializeListData() override;
    void InitRebuildRecord() override;
    bool HasAParent() const { return GetParent().IsValid(); }
    ResultCode SetSearchKey(const char* text) override;
    ResultCode SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender) override;

    short GetView() const override { return static_cast<short>(GetType() + 1); }
    bool CompareView(short view) const override;
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<AccntTypeType>(type), CBFunctor0());
    }
    void SetTypeFromView(short view) override;
    bool StringToItemNoANum(const char* text, short unused, SearchModeType mode) override;
    ResultCode ValidateName(const char*) override { return Result::ok; }
    bool CanAddThisItem(const CAbstractEdListElement& parent) override;
    bool IsOkDuplicate() override { return false; }
    ResultCode DuplicateFinish(const CAbstractEdListElement& source) override;

    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char* record, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void DumpData(const char* file) override;

    bool InUse(unsigned char showMessages) override;
    bool Delete() override;
    bool CanHide() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    ResultCode FormButtonClick(FormWinTag* form, short button, short) override;
    bool IsEditDataDirty(void* editState) override;
    void* InitEditState(std::int64_t) override;
    void DestroyEditState(void* editState) override;
    void ReinitEditState(void* editState, std::int64_t) override;
    void PrepareForNext(FormWinTag* form, int savedRecNum, short view) override;
    bool SetupOrvaAdd(char* text, short view, std::int64_t parent,
                      EdListAddNewMiscData* extra) override;
    short DoubleClick(void* window, FOListColIdType* column) override;
    void UserAction(short action, FormWinTag* form) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    bool ElementHasTargets() override { return AccntHasTargets(); }
    bool UsedInTarg(TargType* line) override;
    bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) override;
    bool Merge(CAbstractEdListElement& target) override;

    bool NeedInternalLocks4ElementWritten(void* editState) override;
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) override;
    void ReleaseInternalLocks4ElementWritten() override;
    void ElementWritten(bool isNew, void* editState) override;
    void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) override;
    void ElementPostProcess(void* editState) override;

  private:
    // What happens to the reconciliation data of two accounts that become one.
    enum AccountMergeReconInfoAction { reconNone = 0, reconCleared = 1, reconMerged = 2 };

    AccountMergeReconInfoAction GetAccountMergeReconInfoAction(const CAccnt& target) const;
    // Moves all that refers to this account to the target, or only the lines of reimbursed
    // expenses. All or nothing: a failure leaves everything as it was.
    Util::Status MoveReferences(CAccnt& target, bool onlyReimbursements);
    bool GetDefaultTaxLineAssignment(short& line) const;
    // Drops what the account's type can't have.
    ResultCode ClearDataForType();
    void FollowTypeOnline();
    // The rules of a save, in their order.
    ResultCode CheckStoredAccount(AccntTypeType oldType, const CAccnt& parent, FormWinTag* form);
    ResultCode CheckDuplicates(const CAccnt& parent, FormWinTag* form, bool& hasDuplicate);
    ResultCode CheckReimbursement();
    ResultCode CheckTaxLine();
    ResultCode CheckOnlineInfo(FormWinTag* form, void* editState);
    ResultCode MergeInto(CAccnt& other, int question, int questionAboutCleared);

    template <class Member>
    const Member& Online(Member AccntFields::*member) const;
    template <class Value>
    ResultCode CheckOnlineChange(const Value& value, const Value& stored) const;
    bool UsesFileLink() const;
    bool VerifyOnlineAccntInfo() const;

    const Util::TString& GetAttribute(const char* name) const;
    ResultCode SetAttribute(const char* name, const Util::TString& value);
    static void DeleteEntitlement(const CAccnt& account);
    static void DeleteEntitlement(const Util::TString& name);
    // Before a save and after it: the right to see the register follows the account.
    void RememberEntitlement();
    void FollowWithEntitlement();
    // Turns the opening balance into a transaction.
    void CreateOpeningBalance();
    CAccnt& GetOpeningBalanceAccount();

    const CAccnt* GetOldAccnt() const { return static_cast<const CAccnt*>(GetOldEditData()); }

    OwnedElement<CAccnt> m_openingBalanceAccount;
    mutable std::shared_ptr<RecommendedAccountList::FilteredRecommendedAccounts>
        m_recommendedAccounts;
    Util::TString m_entitlement;  // while the account is saved, the one that it had before
    float m_exchangeRate = 1;
    unsigned char m_checkOrderFlag = 0;
    CheckOrderInfoType m_checkOrderOutcome = orderNothing;
    bool m_limitListToSizeOfOne = false;
    bool m_mayMerge = false;
};

// The record as a whole. The elements that it names are embedded and bound to their record numbers.
struct AccntType : AccntFields {
    using Plain = AccntFields;

    explicit AccntType(FeatureType feature = featurePlain);
    AccntType(const AccntType& other);
    AccntType& operator=(const AccntType& other);
    // What belongs to the state of one loaded record doesn't count.
    bool operator==(const AccntType& other) const;

    void Clear();
    void memset0();
    void SetOnlineFields(const OVBAccntTag& from);
    static constexpr short Size() { return offsetof(AccntFields, balance); }
    static constexpr short SizeMinusOnlineFields() { return offsetof(AccntFields, onlineInfoRead); }
    void* BeginOnlineInfo() { return &onlineInfoRead; }
    void* EndOnlineInfo() { return &balance; }

    CAccnt reimbAccnt;
    CAccnt parent;
    CClass classField;
    CAccnt ccPmtAccnt;
    CName ccPayee;
    CAccnt serviceChargeAccnt;
    CAccnt interestAccnt;
    CClass serviceChargeClass;
    CClass interestClass;
    CSalesTaxCode taxCode;
    CName taxAgency;
    CCurrency currency;
    CAttributeContainer attributes;
};

#undef ONLINE_FIELD

// An account as texts show it, from a record that isn't loaded into an element.
void BuildAccntStringFromDisk(char* buffer, unsigned char withNumber, const AccntFields& record);
// Where the number ends in a text of number and name, and where the name begins; null when the text
// has no separator.
const char* FindAccntSep(const char* text);
const char* SkipAccntSep(const char* text);

// Binds the account to the one that plays the role and answers whether there is one.
bool LocateSpecial(CAccnt* account, SpecialAccountTypeType kind, const CCurrency& currency);
// Puts asterisks before the name until no account has it.
void MakeSpecialNameUnique(char* name, short limit);

// The place of the first account with that number in the order of numbers, from 1 on; 0 for none.
int AccountSearchIndex(const char* number);
bool ElementOrSubsHaveTargets(const CAccnt& account);

// The line of the company's income-tax form for the subject that a starter account names.
int GetTaxLineForAccount(short form, short number);
bool checkIfOldPrepaymentAccount(unsigned long recNum);

void AddNewDynamicEntitlement(const Util::TString& name, const Util::TString& parentName);
// Before the account moves below another parent, null for none.
void UpdateBankAccntEntitlementAfterMove(const CAccnt* account, const CAccnt* newParent);
// Gives every bank account its right, in a company file where none has it yet.
bool SetBankAccntEntitlement();

// Other modules can let a change through that the rules of accounts refuse: by refusing the
// broadcast.
struct ApproveAccountTypeChangeRestriction {
    Util::Status ApproveAll() const {
        return Approve<ApproveAccountTypeChangeRestriction>::ApproveAll(this);
    }
};
struct ApproveIncompatibleTaxLineCheck {
    Util::Status ApproveAll() const {
        return Approve<ApproveIncompatibleTaxLineCheck>::ApproveAll(this);
    }
};

ListOrder::Key AccntViewKey, AccntNumberKey;
inline constexpr ListOrder AViewCompare{AccntViewKey, ListOrder::tree};
inline constexpr ListOrder ANameCompare = CompareByName;
inline constexpr ListOrder ANumCompare{AccntNumberKey};
inline constexpr ListOrder QualifiedAccntCompare = CompareInTreeByName;
ListProcedure AccntProc;

extern template class RefCountedRecord<AccntType>;
extern template class ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr, accntListeners>;
extern template class TreeElement<
    ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr, accntListeners>>;
