// The wizard in which people add and change payroll items. It keeps what they choose, and writes
// nothing of the item before Finish.
//
// One tax can be two records, the employee's part and the company's. The wizard edits one or both:
// one of them is the element that it was opened on, the other one is its own.
//
//     el_pitem_wizard.cpp          opening, locks, and what the objects are bound to
//     el_pitem_wizard_flow.cpp     which pane comes next, and what Next does
//     el_pitem_wizard_panes.cpp    what a pane shows
//     el_pitem_wizard_rates.cpp    the panes of rates and limits
//     el_pitem_wizard_tables.cpp   the check lists of taxability
//     el_pitem_wizard_checks.cpp   what is refused
//     el_pitem_wizard_finish.cpp   writing
#pragma once

#include <optional>

#include "lists/payroll/el_pitem_accounts.h"
#include "lists/payroll/el_pitem_objects.h"
#include "lists/payroll/taxability_lists.h"
#include "platform/formsmith/wizard.h"
#include "platform/wagelink/payroll_setup.h"

class ElementUndo;

enum FixedRatePickListValueType : std::int32_t { enteredRate = 0, zeroRate = 1, fixedRate = 2 };

// Where the law has a fixed rate, the choice is between that and none; otherwise it is enteredRate.
void InitializeUserFixedRateInfo(BalType& fixed, FixedRatePickListValueType& choice, short law,
                                 DateType32 date, const BalType& current);
BalType SetFixedRateFromPickList(FixedRatePickListValueType choice, const BalType& fixed,
                                 const BalType& entered);
// Null for a rate that is blank or zero.
std::unique_ptr<PickListTag> BuildFixedRatePickList(const BalType& rate);
// Whether the tax tables say that there is no tax.
inline bool DisableRateEditBox(const BalType& rate) { return rate.IsZero() && !rate.IsNeverSet(); }
// Whether all four quarters have a fixed rate.
bool UsePickListPane(const FixedRatePickListValueType choices[4]);
// Formats into the object's text: in the place of its %1, or of all of it.
[[gnu::format(printf, 3, 4)]] void InsertStrings(FormMgrTag* form, short object, const char* format,
                                                 ...);

std::int64_t NonGrossListTableProc(TeskTableTag*, PopMsgTag, std::int64_t, std::int64_t);
std::int64_t GrossListTableProc(TeskTableTag*, PopMsgTag, std::int64_t, std::int64_t);
std::int64_t GrossDeductListTableProc(TeskTableTag*, PopMsgTag, std::int64_t, std::int64_t);

class CCPayItemEditStateType : public CWizardIF {
  public:
    // The element outlives the state. The type field of a new one that has a name or a state holds
    // the view of the type that it is to get.
    explicit CCPayItemEditStateType(CCPayItem* item);
    // A copy is good for as long as its source lives.
    CCPayItemEditStateType(const CCPayItemEditStateType&) = default;
    CCPayItemEditStateType& operator=(const CCPayItemEditStateType&) = default;
    ~CCPayItemEditStateType() override;

    // Returns when the wizard is closed. `view` is that of a new item's type, or 0.
    void CreateWizard(short view);
    // What follows when the element is saved with this state, inside that transaction.
    ResultCode OnItemWritten(const CCPayItem& item);
    // Has the transactions follow changed accounts as the person says. Of two calls in a row the
    // second one does nothing.
    Util::Status CheckAccountChange();
    static Util::Status ChangeAccountWithDQE(const ChangedAccntTag& company, bool updateCompany,
                                             const ChangedAccntTag& employee, bool updateEmployee);

    short GetFirstPane() override;
    const char* GetFirstPaneTitle(short pane, char (&)[256]) override;
    void SetPrevNextAndHapID(short pane, short& previous, short& next,
                             Util::TString& help) override;
    void OnPaneCreated(FormMgrTag* form, short pane) override;
    bool OnValidateField(short pane, short objectId, FormObjTag* object, void* value,
                         bool isComplete, bool tell) override;
    void OnDataChanged(FormMgrTag* form, short object) override;
    void OnButtonClick(FormMgrTag* form, short pane, short object) override;
    bool OnValidatePane(short pane) override;
    bool OnNext(short pane, short& next) override;
    bool OnPrev(short pane, short& previous) override;
    bool OnFinish(short pane) override;
    bool OnCancel(short pane) override;
    bool Editable() override;
    void Unlock() override;

    // The employee's record if it takes part, else the company's.
    CCPayItem& GetRecord() const { return hasEmployeeItem ? *pEmployeeItem : *pCompanyItem; }

    // -- The records

    CCPayItem* pEditItem;
    CCPayItem cSecondPayItem{newRecNum, featureSeparateEdit};
    CCPayItem *pEmployeeItem = nullptr, *pCompanyItem = nullptr;
    bool hasEmployeeItem = false, hasCompanyItem = false, bothRecords = false;
    CNonGrossTaxabilityList cNonGrossTaxabilityList;
    CGrossTaxabilityList cGrossTaxabilityList;

    // -- How it was opened, and how far it has come

    bool isNew;
    bool presetByCaller = false;  // with a type or a name
    FormWinTag* parentWindow = nullptr;
    std::string startName, title;
    std::vector<short> paneHistory;
    FormMgrTag* currentPane = nullptr;
    OVPLock cPayrollLock;
    bool mergeWithDuplicate = false;
    bool taxabilityEdited = false;
    bool accountChangeHandled = false;
    bool pastQuarterRateEdited = false, currentQuarterRateEdited = false;
    bool finished = false;

    // -- What was chosen

    short setupMode = PayrollSetupOV::IsAvailable() ? PayItemWizard::easySetupButton
                                                    : PayItemWizard::customSetupButton;
    short easySetupCategory = PayItemWizard::firstCategoryButton;
    short typeChoice = PAYITEM_DEDUCTION, previousTypeChoice = PAYITEM_ANY;
    short wageKind = 0, wageSubKind = 0, stateTaxKind = 0, localTaxPaidByCompany = 0;
    PayItemTypeType payItemType = PAYITEM_ANY;
    OvEnumerations::SpecialPayItemType specialKind{};
    OvEnumerations::StateType state{};
    std::string stateAbbrev;
    short locality = 0;
    std::shared_ptr<PickListTag> localityPickList;
    bool inactive = false, wasInactive = false;
    W2TrackingTypeType w2Tracking = W2_NONE;
    bool adjustGross = true;
    enum Quantity : std::uint8_t { noQuantity, perQuantity, perHour } basedOnQuantity = noQuantity;
    QtyHrsWorked quantityIsHours = quantityIsNoHours;
    BalType defaultAmount, limit, otMultiplier;
    LimitType limitType = limitNotSet;
    enum Multiplier : short {
        timeAndAHalf,
        doubleTime,
        otherMultiplier
    } otChoice = otherMultiplier;
    bool futaRewrite = false;

    // -- The rates of a tax. Those of the employee are negative.

    struct Rates {
        bool isEditable = false;
        BalType fixed;
        FixedRatePickListValueType choice = enteredRate;
        BalType quarters[PayItemWizard::rateQuarters] = {noMultiplier, noMultiplier, noMultiplier,
                                                         noMultiplier, noMultiplier};
        BalType quarterFixed[PayItemWizard::rateQuarters];
        FixedRatePickListValueType quarterChoices[PayItemWizard::rateQuarters] = {};
    } companyRates, employeeRates;
    bool taxTableMode = false, quarterlyMode = false;
    short rateYear;
    DateType32 quarterEndDates[4], nextYearStart;

  private:
    // The employee's part or the company's.
    struct Side {
        CCPayItem& item;
        Rates& rates;
        const PayItemWizard::RateObjects& objects;
        bool isEmployees;
    };
    Side GetSide(bool ofEmployee);
    // Those that take part, the company's first.
    std::vector<Side> GetSides();
    void MarkSides(bool employee, bool company);

    // Opening.
    void OpenExisting();
    void TakePreset(PayItemTypeType type);
    void CheckTaxTable();
    void GetSecondPayItem();
    void GetSecondPayItemEmpOrCo(OvEnumerations::SpecialPayItemType partner, bool ofEmployee);
    void LoadNonGrossList(bool useDefaults, W2TrackingTypeType tracking);
    std::vector<FormBinding> GetBindings();
    static Multiplier ChoiceFor(const BalType& multiplier);
    static BalType MultiplierOf(Multiplier choice);

    // The way through the panes. A step answers whether Next may go on.
    short GetNamePane() const;
    short GetNextByType();
    short GetNextByPane(short pane);
    short SetNextTaxRatePane();
    void StartAnew(CCPayItem& item, bool isEmployees, const char* name);
    bool ChooseSetup(short pane, short& next);
    bool StartEasySetup(short pane, short& next);
    bool ChooseType(short pane, short& next);
    bool ChooseStateTax(short pane, short& next);
    bool ChooseOtherTax(short pane, short& next);
    bool ChooseCompensation(short pane, short& next);
    bool ChooseTimeOff(short pane, short& next);
    bool TakeNames(short pane, short& next);
    bool TakeTracking(short pane, short& next);
    bool TakeRates(short pane);
    void ShareAgency();
    bool CheckAccounts(short pane);

    // What the panes show.
    void ResetTitle(short pane);
    void WarnOfSample();
    void SetUpNames(short pane);
    void SetUpLiability(bool ofEmployee);
    void SetUpExpense();
    void SetUpTracking();
    void SetUpTaxability(short table, short titleObject, short titleEntry);
    void SetUpAmountAndLimit();
    void SetUpQuantity();
    void SetUpFutaCredit();
    void SetUpOvertime();
    void ShowPaidBy(bool isShown);
    void SetGrossNetDescription();
    void SetTaxTrackDescription();
    void UpdateStateTaxPane(OvEnumerations::StateType chosen);
    static void AdjustCurrencyFilterOnAccounts(FormMgrTag* form, short object);

    // Rates and limits.
    DateType32 GetRateDate(int quarter) const;
    void InitializeTaxRatePickListsInfo();
    void InitializeRate(const Side& side);
    void InitializeTaxRatesByQtr(const Side& side);
    void SetUpQuarters(short pane);
    void ManageFutureYearUIFeature(short pane, bool isNewItem);
    void OnRateChanged(short object);
    void OnItemRateChanged();
    void OnItemLimitChanged();
    void PromptUserToApplyNewRateToEmployees();
    void PromptUserToApplyNewLimitToEmployees();
    void OnMultiplierChanged();

    // Checks.
    bool CheckLocality(short& chosen);
    bool CheckName(CCPayItem& item, const CCPayItem& other, char* name);
    void FollowFutaCredit(bool credit);
    bool CheckMultiplier();
    // Gives the record what was chosen on a pane that has no binding to it.
    ResultCode TakeChoices(short pane);
    bool ValidateTaxability(CTaxabilityList& list, PayItemTypeType excluded, PayItemTypeType only);
    bool FieldValidateTaxRate(short object, const BalType& rate, bool tell);
    bool PaneValidateTaxRate(short pane);

    // Writing.
    struct AccountChanges {
        ChangedAccntTag company, employee;
    };
    // The item that it is to be merged into; 0 for none.
    int FindSurvivor(const CCPayItem& item) const;
    Util::Status AskAboutAccounts();
    bool WriteOrRestore();
    // Both answer with what takes the change back.
    ResultCode WriteAll(std::unique_ptr<ElementUndo>& undo);
    ResultCode WriteRecord(CCPayItem& item, std::unique_ptr<ElementUndo>& undo);
    ResultCode ShareFederalAgency(CCPayItem& item);
    Util::Status UpdateEmployees();
    ResultCode RewriteFutaIfAsked();
    void RemindOfSchedule() const;

    // The answers, from when they are given until the transactions have followed.
    std::optional<AccountChanges> m_accountChanges;
    // What all employees are to get with the item, because the person has said so.
    struct {
        bool rate = false, limit = false, multiplier = false;
        bool IsAnything() const { return rate || limit || multiplier; }
    } m_forEmployees;
    CCPayItem* m_lastSaved = nullptr;
    bool m_hasPresetType = false;
};
