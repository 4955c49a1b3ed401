// Accounts: the chart of accounts, in which every amount of the books has its place. An account can
// be part of another one of the same type.
//
// Users edit an account in its form. Its balances and what is remembered between reconciliations
// are internal fields: they follow the transactions, also while somebody edits the account, and are
// changed by the InternalSet functions, which ask nobody.
#pragma once

#include <optional>

#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/accounts/el_caccnt_codes.h"
#include "lists/accounts/el_caccnt_record.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/queryforge/result_row.h"
#include "platform/rollbook/element_options.h"

class CAccnt;
DECLARE_ELEMENT_CLASS(CName);
namespace RecommendedAccountList {
class FilteredRecommendedAccounts;
}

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

// A setting that the bank connection keeps. `FormValidator` is the rule of its form field.
#define ONLINE_FIELD(Name, member, Binder, FormValidator)                            \
    FIELD_PLACE(Name, member);                                                       \
    decltype(placeOf##Name)::Got Get##Name() const { return Online(placeOf##Name); } \
    virtual ResultCode Set##Name(Name##Given value, CBFunctor0 sender = {});         \
    ResultCode Validate##Name(Name##Given value);                                    \
    FIELD_LISTENERS(Name);                                                           \
    FIELD_BINDER(Name, Binder, FormValidator)

class CAccnt : public TreeElement<ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr>>,
               public MissedWhenDeleted {
  public:
    using TreeElement::TreeElement;
    CAccnt() = default;
    // A copy stands for the same record. What was set in the element itself stays there.
    CAccnt(const CAccnt& other) : TreeElement(other) {}
    CAccnt& operator=(const CAccnt& other);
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

    FIELD_PLACE(Type, type);
    FIELD_GETTER(Type);
    FIELD_OWN_SETTER(Type);
    // Whether an account in the file may get that type.
    ResultCode ValidateType(AccntTypeType type);
    ResultCode OnValidateType(AccntTypeType type);
    // For accounts that are taken over from another product: moves between all types.
    ResultCode SetPennaroAccntType(AccntTypeType type, CBFunctor0 sender);
    FIELD_LISTENERS(Type);
    LISTENERS_ALSO_NAMED(Type, AccntType);
    FIELD_BINDER(Type, AccountTypeBinder, OnValidateType);

    LIST_FIELD(Number, number, AccountNumberBinder, FitsOr<AccntResult::numberTooLong>);
    LISTENERS_ALSO_NAMED(Number, AccntNum);
    LIST_PARENT(IsSubAccnt, IsSubAccountBinder);
    FOBinder<char*, char*, char*>* SubAccountParentNameBinder() const;
    LIST_REFERENCE(Class, CClass, classField, ClassBinder, AnyValue);
    FIELD_ALSO_NAMED(Class, ClassField);
    LIST_FIELD(Desc, desc, DescriptionBinder, FitsOr<AccntResult::descTooLong>);
    LISTENERS_ALSO_NAMED(Desc, Description);
    LIST_FIELD(BankNum, bankNum, BankNumBinder, FitsOr<AccntResult::bankNumTooLong>);
    LIST_FIELD_WITH_OWN_SETTER(TaxLineID, taxLineID, TaxLineIDBinder, CheckTaxLineID);
    LIST_FIELD(Balance, balance, BalanceBinder, CheckBalance);
    LIST_FIELD(BalDate, balDate, BalanceDateBinder, AnyValue);
    LIST_FIELD_WITH_OWN_SETTER(IsReimb, isReimb, IsReimbBinder, CheckIsReimb);
    LIST_REFERENCE(ReimbAccnt, CAccnt, reimbAccnt, ReimbAccountBinder, CheckReimbAccnt);
    LIST_REFERENCE(TaxCode, CSalesTaxCode, taxCode, TaxCodeBinder, CheckTaxCode);
    REFERENCE_PLACE(Currency, CCurrency, currency);
    FIELD_ALL_BUT_SETTER(Currency, CurrencyBinder, CheckCurrency);
    FIELD_OWN_SETTER(Currency);
    LIST_FIELD(WorkPaperRef, workPaperRef, WorkPaperRefBinder,
               FitsOr<AccntResult::workPaperRefTooLong>);
    LIST_FIELD(LastPrintDoc, lastPrintDoc, LastPrintDocBinder, AnyValue);
    LIST_FIELD(LastStmtDate, lastStmtDate, LastStmtDateBinder, AnyValue);
    LIST_FIELD(Color, color, ColorBinder, AnyValue);  // of the account's register
    LIST_FIELD(PayrollEFPBankAccountType, payrollEFPBankAccountType,
               PayrollEFPBankAccountTypeBinder, AnyValue);

    FIELD_PLACE(RoutingNumber, routingNumber);
    FIELD_GETTER(RoutingNumber);
    FIELD_SETTER(RoutingNumber);
    FIELD_VALIDATOR(RoutingNumber, CheckRoutingNumber);
    // Nobody is told of a new routing number.
    virtual void AdviseRoutingNumber(CBFunctor0) {}
    virtual void UnadviseRoutingNumber(CBFunctor0) {}
    FIELD_BINDER(RoutingNumber, RoutingNumberBinder, ValidateRoutingNumber);

    // -- Internal fields

    LIST_INTERNAL_FIELD(CheckToSend, checkToSend);
    FIELD_PLACE(EndingBal, endingBal, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBal);
    FIELD_PLACE(EndingBalHome, endingBalHome, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBalHome);
    // With those of all sub-accounts.
    BalType GetTotalEndingBal() const;
    BalType GetTotalEndingBalHome() const;
    // The balance in the home currency, and in the account's own, which counts only when that is
    // another one. Once the account is saved, it follows from the transactions, and these refuse.
    ResultCode InternalSetEndingBal(const BalType& home, const BalType& own);
    ResultCode InternalSetDeltaEndingBal(const BalType& home, const BalType& own);
    // For those who keep it in step with the transactions; they write the account.
    void KeepEndingBal(const BalType& home, const BalType& own);
    void AddToEndingBal(const BalType& home, const BalType& own);

    LIST_INTERNAL_FIELD(ReconStmtAmount, reconStmtAmount);
    LIST_INTERNAL_FIELD(ReconStmtDate, reconStmtDate);
    LIST_INTERNAL_FIELD(ServiceChargeAmount, serviceChargeAmount);
    LIST_INTERNAL_FIELD(ServiceChargeDate, serviceChargeDate);
    LIST_INTERNAL_FIELD(ServiceChargeExchRate, serviceChargeExchRate);
    LIST_INTERNAL_REFERENCE(ServiceChargeAccnt, CAccnt, serviceChargeAccnt);
    LIST_INTERNAL_REFERENCE(ServiceChargeClass, CClass, serviceChargeClass);
    LIST_INTERNAL_FIELD(InterestAmount, interestAmount);
    LIST_INTERNAL_FIELD(InterestDate, interestDate);
    LIST_INTERNAL_FIELD(InterestExchRate, interestExchRate);
    LIST_INTERNAL_REFERENCE(InterestAccnt, CAccnt, interestAccnt);
    LIST_INTERNAL_REFERENCE(InterestClass, CClass, interestClass);
    LIST_INTERNAL_FIELD(AdjustmentExchRate, adjustmentExchRate);
    LIST_INTERNAL_REFERENCE(CcPmtAccnt, CAccnt, ccPmtAccnt);
    LIST_INTERNAL_REFERENCE(CcPayee, CName, ccPayee);
    LIST_INTERNAL_FIELD(CcMemo, ccMemo);
    LIST_INTERNAL_FIELD(LastMatchedTx, lastMatchedTx);
    LIST_INTERNAL_FIELD(LastHandDoc, lastHandDoc);
    LIST_INTERNAL_REFERENCE(TaxAgency, CName, taxAgency);

    // -- Online banking: the bank connection keeps these fields, which the record holds once
    // somebody has asked for one of them

    void ReadOnlineInfo() const;
    // Makes the record's online fields those that a save writes. False when there are stored ones
    // that can't be read, and that a save would overwrite.
    bool TakeOverOnlineInfo();
    void WriteOnlineInfo();
    const char (&GetOnlineBankName() const)[65];
    bool IsNotValidOnlineBankID() const { return GetOnlineBankID() == 0; }
    // Banks whose statements aren't downloaded.
    bool IsSpecialOnlineBank() const;

    // The first change is refused with onlineLockTaken. Each Validate function accepts the value
    // that is stored; the OnValidate functions of form fields also ask what the bank takes.
    ONLINE_FIELD(OnlineBankID, onlineBankID, OnlineBankIDBinder, ValidateOnlineBankID);
    ONLINE_FIELD(OnlineRoutingNum, onlineRoutingNum, OnlineRoutingNumberBinder,
                 OnValidateOnlineRoutingNum);
    ONLINE_FIELD(OnlineAccntNum, onlineAccntNum, OnlineAccountNumberBinder,
                 OnValidateOnlineAccntNum);
    ONLINE_FIELD(OnlineAccntType, onlineAccntType, OnlineAccntTypeBinder, ValidateOnlineAccntType);
    ONLINE_FIELD(OnlineSSN, onlineSSN, OnlineSSNBinder, OnValidateOnlineSSN);
    ONLINE_FIELD(OnlineBanking, onlineBanking, OnlineBankingBinder, ValidateOnlineBanking);
    ONLINE_FIELD(OnlineBillPmt, onlineBillPmt, OnlineBillPaymentBinder, ValidateOnlineBillPmt);
    LISTENERS_ALSO_NAMED(OnlineBillPmt, OnlineBillPay);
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
    LIST_FIELD(ShowOnlineTab, showOnlineTab, ShowOnlineTabBinder, AnyValue);
    bool IsAccountTypeOnlineCapable() const { return IsAccountTypeOnlineCapable(GetType()); }
    static bool IsAccountTypeOnlineCapable(AccntTypeType type);

    // -- Ordering printed checks: attributes of the account, and what its edit form is asked for

    enum CheckOrderInfoType { orderNothing = 0, orderForNewAccount = 1, orderForAccount = 2 };
    const Util::TString& GetCheckReorderNumber() const;
    // Decimal digits only.
    ResultCode SetCheckReorderNumber(const Util::TString& number, CBFunctor0 sender = {});
    ResultCode ValidateCheckReorderNumber(const Util::TString& number);
    UNSTORED_PLACE(CheckReorderNumber);
    FIELD_LISTENERS(CheckReorderNumber);
    LISTENERS_ALSO_NAMED(CheckReorderNumber, CheckReorder);
    FIELD_BINDER(CheckReorderNumber, CheckReorderNumberBinder, ValidateCheckReorderNumber);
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
    ResultCode SetCheckOrderFlag(unsigned char orders, CBFunctor0 = {}) {
        m_checkOrderFlag = orders;
        return Result::ok;
    }
    ResultCode ValidateCheckOrderFlag(unsigned char) { return Result::ok; }
    UNSTORED_PLACE(CheckOrderFlag);
    FIELD_LISTENERS(CheckOrderFlag);
    FIELD_BINDER(CheckOrderFlag, CheckOrderFlagBinder, ValidateCheckOrderFlag);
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
    // Whoever may not see a register sees none of those below it either, whatever their types.
    bool MayCurrentUserSeeRegister() const;
    // Users who may not see the register of the account that the save brings back.
    void SetDeniedUsers(std::vector<int> users) { m_deniedUsers = std::move(users); }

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
    // An account without a currency is kept in the home currency.
    bool HasSameCurrency(const CAccnt& other) const;
    // The home currency, when there is one.
    void SetDefaultCurrency();
    // The home currency and its rate.
    void ResetCurrency();
    // Of the opening balance. It belongs to the element and isn't kept.
    // That of the day where nobody has given one.
    virtual float GetExchangeRate() const;
    virtual void SetExchangeRate(float rate) { m_exchangeRate = rate; }

    bool CanHaveTaxCodes() const;
    bool GetIsTaxAccount() const { return ReadRecNum(placeOfTaxAgency) > 0; }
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

    const CAccnt* GetOldEditData() const override {
        return static_cast<const CAccnt*>(TreeElement::GetOldEditData());
    }
    void SetHasAttachments(bool has) override;
    bool GetHasAttachments() const override;
    // Writes the record into a company file for an older version.
    bool ReverseMigrateElement(IDBManager* target, IDBManager* source) override;
    static void CopyIntFields(void* to, const void* from);
    void CopyInternalFieldsFromList(void* to) override;
    void Init() override;
    void PostInit(const CAbstractEdListElement* other) override;
    ResultCode InitializeListData() override;
    void InitRebuildRecord() override;
    bool HasAParent() const { return GetParent().IsValid(); }
    ResultCode SetSearchKey(const char* text) override;
    ResultCode SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender = {}) override;

    short GetView() const override { return static_cast<short>(GetType() + 1); }
    bool CompareView(short view) const override;
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<AccntTypeType>(type), CBFunctor0());
    }
    void SetTypeFromView(short view) override;
    // Where the company uses numbers, also by its number, alone or before the name.
    bool StringToItem(const char* text, SearchModeType mode, short view) override;
    bool StringToItemNoANum(const char* text, short unused, SearchModeType mode) override;
    bool CanAddThisItem(const CAbstractEdListElement& parent) override;
    bool IsOkDuplicate() override { return false; }
    ResultCode DuplicateFinish(const CAbstractEdListElement& source) override;

    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    // Fills the account's row of the list cache from a row of the data layer's own query.
    static Util::Status PopulateCacheForRecord(const DQE::IDBResultSetRow& from);
    // When the company file last wrote the account, for whatever reason. Rows follow by themselves;
    // the other two ask the file anew, and answer whether they could.
    std::int64_t GetInternalDbModTimeStamp() const override { return GetRow()->dbModified; }
    bool UpdateListElementWithInternalDbModTime(int recNum, short view = 0) override;
    static bool UpdateListWithInternalDbModTime();
    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char* record, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void DumpData(const char* file) override;

    bool InUse(unsigned char showMessages) override;
    bool Delete() override;
    ResultCode SetDeleted(unsigned char deleted) override;
    // An account that other companies share stays active.
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    bool CanHide() const override;
    // Vendors whose bills begin with it or with one of its parts.
    std::string GetWhoMissesIt() const override;
    bool IsSpecialRecord() const override { return GetSpecial() != OvEnumerations::SPECIAL_NONE; }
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
    bool ElementHasTargets() const override { return AccntHasTargets(); }
    bool UsedInTarg(TargType* line) const override;
    bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    _BOConfirmType ConfirmMerge(const CAbstractEdListElement& target,
                                _BOEDLConfirmMergeType kind) override;
    bool Merge(CAbstractEdListElement& target) override;

    bool NeedInternalLocks4ElementWritten(void* editState) override;
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) override;
    void ReleaseInternalLocks4ElementWritten() override;
    void ElementWritten(bool isNew, void* editState) override;
    void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) override;
    void ElementPostProcess(void* editState) override;

    // What happens to the reconciliation data of two accounts that become one.
    enum AccountMergeReconInfoAction { reconNone = 0, reconCleared = 1, reconMerged = 2 };

    AccountMergeReconInfoAction GetAccountMergeReconInfoAction(const CAccnt& target) const;

  private:
    // Moves all that refers to this account to the target, or only the lines of reimbursed
    // expenses. All or nothing: a failure leaves everything as it was.
    virtual Util::Status _Merge(const CAccnt& target, unsigned char onlyReimbursements);
    // Whether other accounts send their reimbursed expenses to this one.
    bool ReceivesReimbursements() const;
    // Where a change of the account sends its reimbursed expenses elsewhere, the old ones follow.
    Util::Status MoveReimbursements(const CAccnt& before);
    bool MovesClosedReimbursements(const CAccnt& before) const;
    bool GetDefaultTaxLineAssignment(short& line) const;
    // Whether it is about to get another currency although it, or a part that would follow, has
    // transactions.
    bool ChangesCurrencyInUse(const CAccnt* before) const;
    // Drops what the account's type can't have.
    ResultCode ClearDataForType();
    void FollowTypeOnline();
    // The rules of single fields.
    ResultCode CheckTaxLineID(short line) const;
    ResultCode CheckBalance(const BalType& value) const;
    ResultCode CheckIsReimb(unsigned char isReimb) const;
    ResultCode CheckReimbAccnt(const CAccnt& account) const;
    ResultCode CheckTaxCode(const CSalesTaxCode&) const {
        return CanHaveTaxCodes() ? Result::ok : AccntResult::noTaxCode;
    }
    ResultCode CheckCurrency(const CCurrency& currency) const;
    static ResultCode CheckRoutingNumber(const char* number);
    // The rules of a save, in their order.
    ResultCode TakeBackType(const CAccnt& old, ResultCode refusal);
    ResultCode CheckStoredAccount(const CAccnt& old, const CAccnt& parent, FormWinTag* form);
    ResultCode CheckDuplicates(const CAccnt& parent, FormWinTag* form, bool& hasDuplicate);
    ResultCode AskAboutStatements(OvEnumerations::AccntTypeType oldType, FormWinTag* form);
    ResultCode CheckReimbursement(FormWinTag* form);
    ResultCode CheckTaxLine();
    ResultCode CheckOnline(FormWinTag* form, void* editState) const;
    ResultCode ValidateOnlineInfo(FormWinTag* form, void* editState) const;
    ResultCode MergeInto(CAccnt& other, _BOEDLConfirmMergeType question,
                         _BOEDLConfirmMergeType questionAboutCleared);

    template <class T>
    typename PlaceOf<T>::Got Online(const PlaceOf<T>& place) const {
        ReadOnlineInfoOnce();
        return Read(place);
    }
    // `validate` is null where anything goes.
    template <class T>
    ResultCode SetOnline(const PlaceOf<T>& place, typename PlaceOf<T>::Given value,
                         CBFunctor0 sender,
                         ResultCode (CAccnt::*validate)(typename PlaceOf<T>::Given),
                         const Also& also = nothingElse);
    void ReadOnlineInfoOnce() const;
    void FollowWithOnlineInfo();
    void DeleteOnlineInfo();
    ResultCode CheckOnlineChange(bool changes) const {
        return changes ? ValidateOnlineInfoForAccount() : Result::ok;
    }
    bool UsesFileLink() const;
    bool VerifyOnlineAccntInfo() const;

    // `text` keeps the value for the caller.
    const Util::TString& GetAttribute(const char* name, Util::TString& text) const;
    ResultCode CreateAttribute(const char* name);
    ResultCode SetAttribute(const char* name, const Util::TString& value);
    // The form was saved as that account: the order for checks, if any, begins when it is closed.
    void NoteCheckOrder(const CAccnt& saved);
    static void DeleteEntitlement(const CAccnt& account);
    static void DeleteEntitlement(const Util::TString& name);
    // Before a save and after it: the right to see the register follows the account.
    void RememberEntitlement();
    void FollowWithEntitlement();
    // Turns the opening balance into a transaction.
    void CreateOpeningBalance();
    CAccnt& GetOpeningBalanceAccount();

    const CAccnt* GetOldAccnt() const { return static_cast<const CAccnt*>(GetStoredData()); }

    OwnedElement<CAccnt> m_openingBalanceAccount;
    mutable std::shared_ptr<RecommendedAccountList::FilteredRecommendedAccounts>
        m_recommendedAccounts;
    std::vector<int> m_deniedUsers;
    Util::TString m_entitlement;  // while the account is saved, the one that it had before
    mutable Util::TString m_checkReorderNumber, m_zmAccountId, m_zmOrderId;
    std::optional<float> m_exchangeRate;
    // That a new account has got without being asked.
    int m_defaultCurrency = 0;
    unsigned char m_checkOrderFlag = 0;
    CheckOrderInfoType m_checkOrderOutcome = orderNothing;
    int m_checkOrderAccount = 0;  // its record number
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
    char* FirstChar() { return reinterpret_cast<char*>(&type); }
    void* BeginOnlineInfo() { return &onlineInfoRead; }
    void* EndOnlineInfo() { return &balance; }

    CAccnt reimbAccnt;
    CAccnt parent;
    CClass classField;
    CAccnt ccPmtAccnt;
    std::int32_t ccPayee = 0;  // the record number of a name
    CAccnt serviceChargeAccnt;
    CAccnt interestAccnt;
    CClass serviceChargeClass;
    CClass interestClass;
    CSalesTaxCode taxCode;
    std::int32_t taxAgency = 0;  // likewise
    CCurrency currency;
    CAttributeContainer attributes;
};

#undef ONLINE_FIELD

const DataListInfo& GetAccntDataListInfo();

// An account as texts show it, from a record that isn't loaded into an element.
void BuildAccntStringFromDisk(char* buffer, unsigned char withNumber, const AccntFields& record);
// Where the number ends in a text of number and name, and where the name begins; null when the text
// has no separator.
const char* FindAccntSep(const char* text);
const char* SkipAccntSep(const char* text);

// Of a special account that an element makes for its own use.
constexpr FeatureType FeatureTypeForSpecialAccnt(FeatureType owner) {
    return FeatureOfOwned(owner);
}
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
extern template class ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr>;
extern template class TreeElement<ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr>>;
