// How a name sets up its edit form: what it begins with, and which objects are shown and can be
// used for its type and the company's preferences.
#include "lists/names/el_cname_form.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/currency/home_currency.h"
#include "lists/names/contact_labels.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_form_sections.h"
#include "lists/names/el_name_required_info.h"
#include "lists/names/name_copies.h"
#include "lists/names/name_form_objects.h"
#include "lists/pricing/price_level_filter.h"
#include "lists/small/tax_code_filters.h"
#include "platform/bankwire/banks.h"
#include "platform/bankwire/payee_cache.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/extrapack/customer_service.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/tabs.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/voucherforms/online_payments.h"
#include "platform/wagetools/payroll_dates.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

constexpr char customerServiceName[] = "Tallbook Online";
constexpr int dateFormat = 1;

// The form must have an edit state already, because the pointer is dereferenced as it comes.
CNameEditStateType& StateOf(const FormWinTag* form) {
    return *CName::GetNameEditStateFromFormWin(form);
}

// Goes by the form's id and not by the name in it, so that InitializeEditForm can hold the answer
// against IsJob() and find a form that no longer fits its name.
bool IsJobForm(const FormWinTag* form) { return form->id == jobForm || form->id == oldJobForm; }

// A form may be set up again at any time, and then leaves what the person has entered.
bool HoldsEdits(const FormWinTag* form) {
    // Both conditions are needed. Until OnFormCreate has set isFormCreated, a write lock on the
    // name doesn't count as a person's edit; afterwards it does.
    return StateOf(form).isFormCreated && CName::GetNameFromFormWin(form)->IsWriteLocked();
}

void FormatJobDates(FormWinTag* form) {
    for (const short date : {jobStartField, jobProjectedEndField, jobEndField}) {
        FormWinSetObjFormat(form, date, dateFormat, 0);
    }
}

// BeginEditForm calls this for new names. With a single payment account the company's card and
// bank settings are copied, otherwise the name starts with empty payment options.
void TakePaymentDefaults(CName& name) {
    const PrefsTag& preferences = *PrefGetPrefHandle();
    if (CEInvoiceManager::IsSinglePaymentAccount()) {
        name.SetEInvoicePaymentCCardBinder(preferences.GetEInvoicePaymentCCard());
        name.SetEInvoicePaymentBankBinder(preferences.GetEInvoicePaymentBank());
    } else {
        name.SetEInvoicePaymentOptions({});
    }
    name.SetPreferredSendMethod(static_cast<EPreferredSendMethod>(preferences.GetDeliveryMethod()));
}

}  // namespace

// All three preferences have to agree: with classes in use and assigned, a spec of 1 still gives
// false. HideShowClassUI shows the field by this answer and GetReadyToSave prompts for a missing
// class by it, so the two must stay in step.
bool NamesHaveClasses() {
    constexpr int toNames = 2;
    const PrefsTag& preferences = *PrefGetPrefHandle();
    return preferences.GetUseClasses() && preferences.GetAssignClasses() &&
           preferences.GetAssignClassesSpec() == toNames;
}

void Update1099UI(FormWinTag* form) {
    const bool isOn = PrefGetPrefHandle()->GetUse1099();
    Enable(form, isOn, form1099Box);
    FormWinSetObjTitle(form, form1099Link,
                       isOn ? "<a href=\"ovks2://ovw:preferences?tab=1099\">Disable</a>"
                            : "<a href=\"ovks2://ovw:preferences?tab=1099\">Enable</a>");
    Refresh(form, form1099Box);
}

bool CanOpenCustomerService() {
    const OVCommand* command = OVCommands.Command(CBMStatusMgr::OVCOMMAND_ACCESSTBOCENTERS);
    return command && !command->IsConstricted();
}

TreeFormObjects CName::GetFormObjects() const { return {hiddenBox, 0, parentField}; }

// Setting it up.

void CName::InitializeEditForm(FormWinTag* form, short view) {
    // This form has a set-up of its own and takes none of the steps below.
    if (form->id == requiredInfoForm) return InitRequiredInfoEmployeeForm(this, form, view);
    if (form->id == otherNameForm && GetType() != NAME_OTHER) {
        // Unless its type is being changed right here, the name has another form now.
        if (HoldsEdits(form)) return;
        // The close is delayed, so the button could be clicked once more before the form goes.
        Enable(form, false, changeTypeButton);
        return DelayedFormWinClose(form, saveNothing, 0);
    }
    // When a customer has been turned into a job elsewhere, IsJob() is true while the form is
    // still that of a customer, and the two sides differ. A new name is exempt, and so is a form
    // with edits, which closing with saveNothing would lose.
    if (GetType() == NAME_CUSTOMER && IsNotNew() && IsJobForm(form) != IsJob() &&
        !HoldsEdits(form)) {
        new DelayedWarnMsg(("\"" + std::string(GetName()) + "\" has become " +
                            (IsJob() ? "a job" : "a customer of its own") +
                            " meanwhile. Open it again to edit it.")
                               .c_str());
        return DelayedFormWinClose(form, saveNothing, 0);
    }
    // A form that starts anew stays on its page.
    FormObjTag* tabs = form->Find(GetType() == NAME_VENDOR ? vendorTabs : customerTabs);
    // Read before the steps run, because those for customers and vendors activate the address
    // page. With page 2 active it is 2 here, and the line after the switch goes back to it. 0
    // restores nothing: that is so for a new name, a form without these tabs, or one that is just
    // being made.
    const short page =
        tabs && StateOf(form).isFormCreated && IsNotNew() ? FOTabGetActiveTab(tabs) : short{0};
    NameFormSteps steps(*this);
    steps.BeginEditForm(form, view);
    switch (GetType()) {
        case NAME_CUSTOMER:
            steps.InitCustomerForm(form);
            break;
        case NAME_VENDOR:
            steps.InitVendorForm(form);
            break;
        case NAME_EMPLOYEE:
            FormWinSetObjTitle(form, employeeNameText, GetName());
            steps.EmployeeInitEditForm(form);
            steps.InitMainTabset(form);
            if (IsNew()) ChooseEmployeeFormTab(form, personalPage, 0);
            steps.HideShowBillingRateLevelUI(form);
            break;
        default:
            steps.HideShowBillingRateLevelUI(form);
    }
    if (page != 0) FOTabSetActiveTab(tabs, page, 0);
    // The form can be set up many times but must subscribe once. The exchange sets the flag and
    // returns its former value, so a second set-up finds true and passes on. For a type without
    // currencies the flag isn't touched. OnFormDestroy withdraws the subscription.
    if (IsMultiCurrencySupported() && !std::exchange(StateOf(form).listensToCurrency, true)) {
        AdviseCurrency({this, &CName::HandleCurrencyNotification});
    }
    // The handler can clear an opening balance. A job with edits is therefore left out unless its
    // currency is foreign.
    if (IsJob() && (!HoldsEdits(form) || HasForeignCurrency())) HandleCurrencyNotification();
    steps.FinishEditForm(form, view);
}

void NameFormSteps::BeginEditForm(FormWinTag* form, short view) {
    CNameEditStateType& state = StateOf(form);
    // Both conditions keep InitializeListData away from a name that is already filled, be it by
    // PrepareForNext from the saved job or by the person.
    if (!state.edited.followsSavedJob && !HoldsEdits(form)) {
        if (m_name.IsNew()) {
            TakePaymentDefaults(m_name);
            m_name.SetTypeFromView(view);
        }
        m_name.InitializeListData();
    }
    state.form = form;
    // Set before the steps for a type, since HandleCurrencyNotification and UpdatePriceLevelFilter
    // look for the form through GetEditForm and return at once without it.
    m_name.SetEditForm(form);
    state.edited.isNew = m_name.IsNew() && m_name.IsMultiCurrencySupported();
    form->MoveData(form->data, m_name.GetDiskDataPtr());
    RefillContactLabelPickLists(m_name, form);
    FormMgrRefresh(form, 1);
    SetEditFormTitle(form);
}

void NameFormSteps::InitCustomerForm(FormWinTag* form) {
    HideShowClassUI(form);
    Show(form, CanOpenCustomerService(), serviceButton);
    FormWinSetObjTitle(form, serviceButton, customerServiceName);
    Enable(form, !FormWinIsModal(form), serviceButton);
    InitNameBalanceFields(form);
    InitNameCurrencyFields(form);
    if (form->id == customerForm) MaybeDisplayJobInfoTab(form);
    if (form->id == jobForm) FormatJobDates(form);
    if (form->id != oldJobForm) {
        HideShowPriceLevelUI(form);
        ShowCreditCardConsentUI(form);
    }
    m_name.ChangeHiddenFieldUI(form);
    if (IsJobForm(form)) {
        FOTabSetActiveTab(form->Find(customerTabs), customerAddressPage, 0);
        m_name.SetVariableFieldsUpdated(true);
    }
    // Has to precede InitShipToData, so that the ship-to objects are set up with the addresses
    // filled in here.
    if (StateOf(form).edited.fromNewCustomerCommand && !HoldsEdits(form)) {
        m_name.FillShipToAddressesForTesting();
    }
    m_name.InitShipToData(form);
}

void NameFormSteps::InitVendorForm(FormWinTag* form) {
    constexpr short insuranceLabels[] = {1448, 1450}, expenseAccountsView = 13;
    HideShowClassUI(form);
    InitNameBalanceFields(form);
    InitNameCurrencyFields(form);
    Show(form, true, insuranceLabels, workCompField, liabilityField, vendorDepositButton);
    FormWinSetObjFormat(form, workCompField, dateFormat, 1);
    FormWinSetObjFormat(form, liabilityField, dateFormat, 1);
    // Comes after Show, which has put the button on the form: a refused approval leaves it visible
    // but disabled.
    if (!IsApproved(m_name, approveVendorDeposit)) Enable(form, false, vendorDepositButton);
    FormWinSetObjFormat(form, creditLimitField, negatedFormat, 1);
    if (FormObjTag* tabs = form->Find(vendorTabs)) {
        HideShowBillingRateLevelUI(form);
        // Whoever opens the form may ask for the page with the additional information.
        void*& wish = static_cast<EdListEditData*>(FormWinGetRefCon(form))->reserved[1];
        const bool wantsMore = reinterpret_cast<std::intptr_t>(wish) == 1;
        // This refers to the slot in the form's own data, so the stored 1 itself is cleared. The
        // next set-up finds null and chooses the address page.
        if (wantsMore) wish = nullptr;
        FOTabSetActiveTab(tabs, wantsMore ? vendorMorePage : vendorAddressPage, 0);
        InitializeVendorTaxFields(form);
        m_name.InitShipToData(form);
        for (const short account : prefillFields) {
            FOEditSetDefaultView(form->Find(account), expenseAccountsView);
        }
    }
    // Unless they are marked as changed, the accounts are those in the file.
    if (!HoldsEdits(form)) m_name.SetPrefillAccountsChanged(false);
    Refresh(form, prefillFields);
    UpdateClearAllButtonUI(form);
}

void NameFormSteps::InitMainTabset(FormWinTag* form) {
    Enable(form, true, employeeTabs);
    FormObjTag* tabs = form->Find(employeeTabs);
    FOTabSetActiveTab(tabs, FOTabGetActiveTab(tabs), 1);
    InitPayrollTabs(form);
    InitWorkersCompTab(form);
}

// Runs after all other steps of InitializeEditForm. They may put defaults into the name, and
// StartEditHere at the end makes those the starting point, so that they don't count as changes. A
// name that is write-locked already keeps its earlier starting point.
void NameFormSteps::FinishEditForm(FormWinTag* form, short view) {
    constexpr int withAliases = 1;
    // The application sets it for a view while it wants a single new name.
    Show(form,
         m_name.IsNew() && !(m_name.GetList()->GetHelp(view).flags & EdListHelpInfo::addsOnlyOne),
         buttonNext);
    Show(form, m_name.IsNotNew(), notesButton);
    if (m_name.GetType() == NAME_OTHER) Show(form, m_name.IsNotNew(), changeTypeButton);
    CustomFieldsSetLabels(m_name.GetList(), m_name.GetView(), form, &m_name);
    if (PrefGetPrefHandle()->GetBankFeedsMode() == withAliases) HideShowOLBAliasUI(form);
    SubscribeNameForm(form, StateOf(form));
    if (m_name.InactiveEditCheckboxNotAllowed(m_name.GetView())) Enable(form, false, hiddenBox);

    // What the form begins with is no edit. What a person has changed in it stays one.
    if (!m_name.IsWriteLocked()) m_name.StartEditHere();
}

void CName::OnFormCreate(FormWinTag* form) {
    // The payee cache is refreshed before the marker below is decided from it. Without multi-user
    // mode the cache is used as it stands.
    if (MultiUserMode()) RefreshZazudPayeeCache();
    Show(form, IsCachedAsPayee(*this), payeeMarker);
    // What stands above runs on each call, what follows once for each form: a second call finds
    // the flag set. From here on HoldsEdits can be true.
    if (std::exchange(StateOf(form).isFormCreated, true)) return;
    if (IsEmployee()) {
        if (IsNotNew()) CPayrollEmployee::DownCast(*this).WarnIfTaxSetupIsInvalid();
        for (const short id : payItemTables) {
            const FormObjTag* table = form->Find(id);
            if (table && table->rows) TableSetHiliteCurrentRow(table->rows.get(), false, false);
        }
        if (form->id == requiredInfoForm) {
            RequiredInfoEmployeeOnFormCreate(this, form);
        } else {
            NameFormSteps(*this).EmployeeOnFormCreate(form);
        }
    }
    if (SeedbankCachedValues::UsingExtendedTaxModel()) {
        // These stand behind the check for a first call, so that no filter is added twice.
        FOEditAddFilter(form->Find(taxCodeField), new TaxCodeForSalesCustomFilter);
        FOEditAddFilter(form->Find(vendorTaxCodeField), new TaxCodeForPurchasesCustomFilter);
    }
    LoadCardReader(form);
    AdviseVendType({this, &CName::OnVendorTypeChanged});
}

// Undoes what OnFormCreate and InitializeEditForm have set up. With the form pointer null,
// HandleCurrencyNotification and UpdatePriceLevelFilter return without doing anything if they are
// called later.
void CName::OnFormDestroy(FormWinTag* form) {
    m_cardReader.Delete();
    UnadviseVendType({this, &CName::OnVendorTypeChanged});
    UnadviseCurrency({this, &CName::HandleCurrencyNotification});
    SetEditForm(nullptr);
    if (CPayrollDates* dates = CPayrollDates::GetPayrollDates()) dates->Refresh();
}

// After a job comes another one of the same customer, which begins like it.
void CName::PrepareForNext(FormWinTag* form, int savedRecNum, short) {
    if (savedRecNum == 0) return;
    const CName saved(savedRecNum, featureReadOnlyDisk);
    // The addresses are read here, because CopyShipToAddresses below takes them from the saved
    // record. If one of the three conditions fails, the next name starts without a copy.
    if (saved.IsJob() && saved.ReadShipToAddresses() && Writable()) {
        NameType& record = *Loaded();
        // The fields are copied as a whole first, and what belongs to one job is taken out
        // afterwards. A zero as first character makes the name an empty string.
        CopyUserFields(&record, saved.Loaded());
        record.CopyShipToAddresses(*saved.Loaded());
        // These are the saved job's own.
        *record.name = 0;
        DropWhatIsOfOneName(record);
        // Tells BeginEditForm to leave out InitializeListData for this name.
        StateOf(form).edited.followsSavedJob = true;
        InitShipToData(form);
    }
    SetPrefillAccountsChanged(false);
}

void CName::EdlistCustomizeEditUI(EdListTag* list, FOListColIdType* column, short) {
    constexpr short jobFields = 3, jobColumn = 6;
    FormWinTag* form = GetEditForm();
    // Field 6 of component 3 brings the job page to the front; field 5 of the same component
    // leaves the page as it is.
    if (form && column && GetType() == NAME_CUSTOMER && column->m_component == jobFields &&
        column->m_field == jobColumn) {
        FOTabSetActiveTab(form->Find(customerTabs), jobPage, 1);
    }
}

// Single objects.

void NameFormSteps::SetEditFormTitle(FormWinTag* form) {
    // A job has the type of a customer, so its own title can't come from GetType(). A new job
    // takes text 4 of group 1330, a stored one text 4 of 1320.
    constexpr int editTitles = 1320, newTitles = 1330, job = 4;
    FormWinSetTitle(form, Text(m_name.IsNew() ? newTitles : editTitles,
                               IsJobForm(form) ? job : m_name.GetType())
                              .c_str());
}

// A customer is its own job until it has others, or is about to get one.
void NameFormSteps::MaybeDisplayJobInfoTab(FormWinTag* form) {
    FormObjTag* tabs = form->Find(customerTabs);
    FOTabSetTextColor(tabs, customerAddressPage, colorText);
    FOTabSetTextColor(tabs, customerMorePage, colorText);
    // The ids of the open forms are what counts, not whose jobs they show: one open job form of
    // this list is enough to disable the page.
    if (m_name.HasChildren() ||
        std::ranges::any_of(EdListGetEditForms(m_name.GetList()), IsJobForm)) {
        FOTabDisableTab(tabs, jobPage);
    } else {
        FOTabSetTextColor(tabs, jobPage, colorText);
        FOTabEnableTab(tabs, jobPage);
        FormatJobDates(form);
    }
    FOTabSetActiveTab(tabs, customerAddressPage, 0);
}

void NameFormSteps::HideShowBillingRateLevelUI(FormWinTag* form) {
    if (m_name.GetType() != NAME_CUSTOMER) Show(form, true, billingRateLabel, billingRateField);
}

void NameFormSteps::HideShowClassUI(FormWinTag* form) {
    if (m_name.IsMultiCurrencySupported()) Show(form, NamesHaveClasses(), classLabel, classField);
}

void NameFormSteps::HideShowOLBAliasUI(FormWinTag* form) {
    constexpr short aliasObjects[] = {1374, 1375, aliasesButton};
    // One of these is enough to leave the alias objects as they are: a new name, aliasing turned
    // off, or no bank with online accounts.
    if (m_name.IsNew() || PrefGetPrefHandle()->GetOlbDisableAliasing() ||
        GetNumBanksWithOnlineAccnts() < 1) {
        return;
    }
    Show(form, true, aliasObjects);
    if (m_name.GetType() == NAME_OTHER) FormMgrSetWindowSize(form);
}

void NameFormSteps::HideShowPriceLevelUI(FormWinTag* form) {
    if (m_name.GetType() != NAME_CUSTOMER) return;
    const bool hasLevels = PrefGetPrefHandle()->GetPriceLevelActive();
    const bool hasRules = PrefGetPrefHandle()->GetEnhancedPricing();
    // With levels active the field is shown and enabled. With neither levels nor rules it is shown
    // but disabled, and with rules alone it is hidden.
    Show(form, hasLevels || !hasRules, priceLevelLabel, priceLevelField, levelHelp);
    Enable(form, hasLevels, priceLevelLabel, priceLevelField);
    Show(form, hasRules && m_name.IsNotNew(), priceRulesButton);
}

void NameFormSteps::UpdateClearAllButtonUI(FormWinTag* form) {
    if (m_name.GetType() != NAME_VENDOR) return;
    Enable(form,
           m_name.GetPrefillAccount1().IsValid() || m_name.GetPrefillAccount2().IsValid() ||
               m_name.GetPrefillAccount3().IsValid(),
           clearAccountsButton);
}

void NameFormSteps::UpdatePriceLevelFilter() {
    FormWinTag* form = m_name.GetEditForm();
    if (!form || !UsesCurrencies() || m_name.GetType() != NAME_CUSTOMER) return;
    FormObjTag* field = form->Find(priceLevelField);
    // Each change of currency comes here, so the former filter goes first; otherwise the filters
    // would pile up and the old currency would still limit the list.
    FOEditRemoveFilter(field, PriceLevelCurrencyFilter::filterClass, 0, 0);
    FOEditAddFilter(field,
                    new PriceLevelCurrencyFilter(OrHomeCurrency(m_name.GetCurrency().GetRecNum())));
}

// An opening balance stays when the name gets the home currency because nobody has chosen any.
void CName::HandleCurrencyNotification() {
    constexpr int balanceCleared = 2090;
    FormWinTag* form = GetEditForm();
    if (!form || !UsesCurrencies()) return;
    auto& edited = StateOf(form).edited;
    // Taken before the balance is cleared, since the warning below still needs it. Unless the name
    // is just getting its default currency, an opening balance of 500 is set to noAmount, and with
    // a foreign currency message 2090 comes up.
    const bool hadBalance = edited.openingBalance.IsNonZero();
    if (!m_setsDefaultCurrency) edited.openingBalance = edited.openingBalanceHome = noAmount;
    Refresh(form, openingBalanceField, creditLimitField);
    InitNameBalanceFields(form);
    if (HasForeignCurrency() && hadBalance) OVWarnMsgO3(balanceCleared);
    FormWinSetObjTitle(form, currencyCodeText, GetCurrency().GetCode());
    NameFormSteps(*this).UpdatePriceLevelFilter();
}

// These wrappers make a NameFormSteps for one call. It holds just a reference to the name, so
// nothing is lost when it goes.
void CName::InitMainTabset(FormWinTag* form) { NameFormSteps(*this).InitMainTabset(form); }
void CName::MaybeDisplayJobInfoTab(FormWinTag* form) {
    NameFormSteps(*this).MaybeDisplayJobInfoTab(form);
}
void CName::MaybeDisplayPayrollTab(FormWinTag* form) {
    NameFormSteps(*this).MaybeDisplayPayrollTab(form);
}
void CName::SetEditFormTitle(FormWinTag* form) { NameFormSteps(*this).SetEditFormTitle(form); }
void CName::HideShowBillingRateLevelUI(FormWinTag* form) {
    NameFormSteps(*this).HideShowBillingRateLevelUI(form);
}
void CName::HideShowClassUI(FormWinTag* form) { NameFormSteps(*this).HideShowClassUI(form); }
void CName::HideShowOLBAliasUI(FormWinTag* form) { NameFormSteps(*this).HideShowOLBAliasUI(form); }
void CName::HideShowPriceLevelUI(FormWinTag* form) {
    NameFormSteps(*this).HideShowPriceLevelUI(form);
}
void CName::UpdateClearAllButtonUI(FormWinTag* form) {
    NameFormSteps(*this).UpdateClearAllButtonUI(form);
}
void CName::UpdatePriceLevelFilter() { NameFormSteps(*this).UpdatePriceLevelFilter(); }
