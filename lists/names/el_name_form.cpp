/*
 * Builds the edit window of a name and ties its objects to the name's data. BuildNameEditForm
 * settles the type of a new name, notifies listeners, has BuildFormOfType pick the form, disables
 * what isn't approved and stores the form in the edit state. Bindings are gathered in layers
 * before the form is created: BindAnyName lies beneath customers, jobs, vendors and other names,
 * and the more specific functions append to it. Events of customers, jobs and vendors then pass
 * through AddressFormProc to EdListEditProc, while the tab procedures set up pages as they come
 * up.
 */
#include "lists/names/el_name_form.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/customfields/customfieldcombobox.h"
#include "lists/items/el_citem.h"
#include "lists/items/tax_items.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/contact_labels.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/names/el_name_employee_form.h"
#include "lists/names/el_name_form_sections.h"
#include "lists/names/el_name_required_info.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/layouts.h"
#include "platform/formsmith/memory_failure.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/jobclock/job_status.h"
#include "platform/rollbook/custom_field_tables.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/voucherforms/online_payments.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

using Bindings = std::vector<FormBinding>;

// The cast isn't checked, so the edit must be that of a name and its state must already be set.
CNameEditStateType& StateOf(EdListEditData* edit) {
    return *static_cast<CNameEditStateType*>(edit->editState);
}

// The procedures.

// What the forms of customers, jobs and vendors do alike.
std::int64_t AddressFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                             short objectId, std::int64_t lData1, std::int64_t lData2) {
    // The name is dereferenced for every event, so the window must lead to its name as early as
    // formCreated.
    CName& name = *CName::GetNameFromFormWin(form);
    if (event == formCreated) {
        for (const short part :
             {+salutationField, +firstNameField, +middleNameField, +lastNameField}) {
            FormWinEnableObjHint(form, part);
        }
        FormMgrSetObjToolTip(form, billToButton, "Edit");
        FormMgrSetObjToolTip(form, ShipToForm::detailsButton, "Edit");
    }
    if (event == formDataChanged && IsContactLabelField(objectId)) {
        RefillContactLabelPickLists(name, form);
    }
    // For this event lData1 is the buffer for the text and must hold hintSize bytes. An object
    // without a hint falls through to the general procedure.
    if (event == formGetHint && GetNameFieldHintText(ListData::Pointer<char>(lData1), objectId)) {
        return true;
    }
    // The general procedure has the first say. If it answers formEditStarts with anything but 0,
    // that answer stands and BeforeKey isn't asked; after a 0 the answer of BeforeKey becomes that
    // of the form.
    const std::int64_t answer = EdListEditProc(form, event, object, objectId, lData1, lData2);
    // A text that is entered whole needs the locks that its first key would have taken.
    return event == formEditStarts && answer == 0 ? name.BeforeKey(objectId, nullptr, form)
                                                  : answer;
}

// Runs for customers and jobs before AddressFormProc gets the same event. The tool tip of the
// details button is set there, because vendors need it too.
void DecorateShipToButtons(FormWinTag* form) {
    constexpr int edit = 2038, editLit = 2067, remove = 2039, removeLit = 2068;
    const auto icon = [](int id) { return LoadIconA(GetOVWinInstance(), id); };
    FormMgrSetObjToolTip(form, addShipToButton, "Add");
    FormMgrSetObjToolTip(form, ShipToForm::deleteButton, "Delete");
    ButtonSetGraphics(form->Find(ShipToForm::detailsButton), icon(edit), icon(editLit));
    ButtonSetGraphics(form->Find(ShipToForm::deleteButton), icon(remove), icon(removeLit));
}

// The consent was given for another card.
void AskForConsentAgain(FormWinTag* form) {
    CName* pEditName = CName::GetNameFromFormWin(form);
    if (!Util::Ops::Verify(pEditName, "NULL != pEditName")) return;
    // The name changes first and the box is refreshed afterwards, since the box is bound to the
    // name's consent and would otherwise go on showing the old one. Both objects are then shown so
    // that consent can be given for the new card.
    pEditName->SetCreditCardConsent(false);
    Refresh(form, cardConsentBox);
    Show(form, true, cardConsentButton, cardConsentBox);
}

// Serves the customer form and the job form. It only adds steps: whatever it does itself, the
// event still goes on to AddressFormProc.
std::int64_t CustListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                              short objectId, std::int64_t lData1, std::int64_t lData2) {
    if (event == formCreated) DecorateShipToButtons(form);
    if (event == formDataChanged && objectId == cardNumberField &&
        IsStoreCardConsentFeatureEnabled()) {
        AskForConsentAgain(form);
    }
    return AddressFormProc(form, event, object, objectId, lData1, lData2);
}

constexpr FormProcedure VendListEditProc = AddressFormProc;

void OfferOnlySalesTaxItems(FormWinTag* form) {
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) return;
    auto* filter = new ItemSalesTaxItemCustomFilter(1);
    // The page can be activated many times while the form is open, and each activation brings a
    // new filter. Removing one of the same class first keeps them from piling up on the field.
    FOEditRemoveFilter(form->Find(taxItemField), filter->GetClass(), 0, 0);
    FOEditAddFilter(form->Find(taxItemField), filter);
}

// Decides anew at each activation of the payment page what it shows. The list of online payment
// objects names those of customers and those of jobs, as one tab procedure serves both forms.
void ShowPaymentFields(FormWinTag* form) {
    enum : short {
        linkHeading = 1384,
        linkLabel = 1385,
        customerPrompt = 1762,
        customerHeading = 1763,
        jobPrompt = 1764,
        jobHeading = 1765,
    };
    constexpr short linkObjects[] = {linkHeading, linkLabel, paymentLinkField, paymentLinkHelp};
    constexpr short onlineObjects[] = {customerHeading, customerPrompt, customerCardBox,
                                       customerBankBox, jobHeading,     jobPrompt,
                                       jobCardBox,      jobBankBox};
    ShowCardNotice(form);
    // This only ever shows the button. Without a merchant account it stays as it was.
    if (CreditCardPayment::UserHasMerchantAccount()) Show(form, true, recurringPaymentButton);
    Show(form, XSellKWY::IsKWYFeatureEnabled(), linkObjects);
    const CCurrency& currency = CName::GetNameFromFormWin(form)->GetCurrency();
    // A name without a valid currency counts as one in the home currency.
    const bool isForeign = currency.IsValid() && !currency.IsHomeCurrency();
    Show(form, CEInvoiceManager::IsEInvoicingAccessible(isForeign), onlineObjects);
}

std::int64_t CustEditTabProc(FormWinTag* form, TabMsgType message, short tab) {
    // This stands before the test of the message, so the custom fields are arranged for every
    // message about the page and not just when it is activated.
    if (tab == customerMorePage) {
        CustomFieldsShowLabels(GetNameListPtr(), NAME_CUSTOMER + 1, customerTabs, tab, form,
                               customFieldsOnPage);
        FormMgrRefresh(form, 1);
    }
    if (message != tabActivates) return 0;
    if (tab == salesTaxPage && form->id == customerForm) {
        ShowNameSalesTaxFields(form, PrefGetPrefHandle()->GetSalesTaxEnabled(), true);
    }
    // The filter is set with salesTaxPage on the customer form, but with customerMorePage on the
    // job form.
    if (tab == (form->id == customerForm ? salesTaxPage : customerMorePage)) {
        OfferOnlySalesTaxItems(form);
    }
    if (tab == paymentPage) ShowPaymentFields(form);
    return 0;
}

// Unlike the procedure for customers, this one waits for tabShown and ignores activation. The name
// hears of each shown tab through FormButtonClick, after the custom fields are arranged.
std::int64_t VendEditTabProc(FormWinTag* form, TabMsgType message, short tab) {
    if (message != tabShown) return 0;
    if (tab == vendorMorePage) {
        CustomFieldsShowLabels(GetNameListPtr(), NAME_VENDOR + 1, vendorTabs, tab, form,
                               customFieldsOnPage);
    }
    CName::GetNameFromFormWin(form)->FormButtonClick(form, 0, tab);
    return 0;
}

// The bindings. Each function adds to those of the one that it calls.

Bindings operator+(Bindings bindings, const Bindings& more) {
    // The left list comes by value and grows, so a chain of sums extends it in the order written.
    // The entries of the right one are copied, so a binding must be copyable.
    bindings.insert(bindings.end(), more.begin(), more.end());
    return bindings;
}

// The base for customers, jobs, vendors and other names. The full employee form takes its bindings
// from GetEmployeeFormBindings instead.
Bindings BindAnyName(CName& name) {
    return {{nameField, name.ListNameBinder()},
            {companyField, name.CompanyNameBinder()},
            {salutationField, name.SalutationBinder()},
            {firstNameField, name.FirstNameBinder()},
            {middleNameField, name.MiddleInitialBinder()},
            {lastNameField, name.LastNameBinder()},
            {billToField, name.WholeBillToAddressBinder()},
            {accountNumberField, name.NoteOrAccntNumBinder()},
            {hiddenBox, name.IsHiddenBinder()}};
}

// Kept apart from BindCustomerOrJob because BindJob leaves these two out, while customers, vendors
// and other names have them.
Bindings BindContactPersons(CName& name) {
    return {{contactField, name.ContactOneBinder()}, {altContactField, name.ContactTwoBinder()}};
}

Bindings BindCustomerOrVendor(CName& name, CNameEditStateType& state) {
    // Passed on as a function and not as a finished format, so each call asks for the currency
    // that the name has at that moment. It refers to the name, which must outlive whatever keeps
    // the function.
    const auto format = [&name] { return name.GetCurrency().GetNumberFormat(); };
    // The opening balance is bound to a plain pointer into the edit state, not through a binder of
    // the name. The state must therefore live as long as the form uses this binding.
    return BindAnyName(name) + GetContactRowBindings(name) + GetCustomFieldBindings(name) +
           Bindings{EnterInCurrency({openingBalanceField, &state.edited.openingBalance}, format),
                    {balanceDateField, name.BalanceDateBinder()},
                    {currencyField, name.CurrencyBinder()},
                    {titleField, name.TitleBinder()},
                    {ShipToForm::firstLine, name.WholeShipToAddressBinder()},
                    EnterInCurrency({creditLimitField, name.CreditLimitBinder()}, format),
                    {classField, name.ClassBinder()}};
}

// Both forms get CustEditTabProc here, which is why that procedure compares the form's id before
// it touches a page.
Bindings BindCustomerOrJob(CName& name, CNameEditStateType& state) {
    return BindCustomerOrVendor(name, state) +
           Bindings{{customerTabs, CustEditTabProc},
                    {ShipToForm::comboBox, name.ComboBoxBinder(), &name.GetShipToComboBox()},
                    {ShipToForm::defaultBox, name.DefaultShipToCheckBoxBinder()},
                    {priceLevelField, name.PreferredPriceLevelBinder()},
                    {sendMethodField, name.PreferredSendMethodBinder()},
                    {paymentMethodField, name.PaymentMethodBinder()},
                    {cardNumberField, name.ViewableCreditCardNumberBinder()},
                    {cardExpirationField, name.ExpirationMonBinder()},
                    {cardYearField, name.ExpirationYearBinder()},
                    {cardNameField, name.NameOnCardBinder()},
                    {cardAddressField, name.CreditCardAddressBinder()},
                    {cardZipField, name.CreditCardZipBinder()},
                    {cardConsentBox, name.ViewableCreditCardConsentBinder()},
                    {typeField, name.CustomerTypeBinder()},
                    {repField, name.SalesRepBinder()},
                    {jobDescriptionField, name.JobDescriptionBinder()},
                    {jobTypeField, name.JobTypeBinder()},
                    {jobStatusField, name.JobStatusBinder(), JobStatusGetPickList()},
                    {jobStartField, name.JobStartBinder()},
                    {jobProjectedEndField, name.JobProjectedEndBinder()},
                    {jobEndField, name.JobEndBinder()}};
}

Bindings BindCustomer(CName& name, CNameEditStateType& state) {
    constexpr short countries = 1556, extendedCountries = 1626;
    // Selects the list of countries: 1626 under the extended tax model, otherwise 1556. The choice
    // is made once, while the form is being built.
    const bool isExtended = SeedbankCachedValues::UsingExtendedTaxModel();
    return BindCustomerOrJob(name, state) + BindContactPersons(name) +
           Bindings{{termsField, name.TermsBinder()},
                    {customerCardBox, name.EInvoicePaymentCCardBinder()},
                    {customerBankBox, name.EInvoicePaymentBankBinder()},
                    {taxCodeField, name.SalesTaxCodeBinder()},
                    {taxItemField, name.TaxItemBinder()},
                    {taxCountryField, name.TaxCountryBinder(),
                     PickListIDLoadResource(GetOVWinInstance(),
                                            isExtended ? extendedCountries : countries)},
                    {resaleNumberField, name.ResaleNumberBinder()}};
}

Bindings BindJob(CName& name, CNameEditStateType& state) {
    constexpr short paymentLinks = 1617;
    auto links = PickListIDLoadResource(GetOVWinInstance(), paymentLinks);
    // Only the exact text "false" takes this choice away; any other value leaves it in. It must
    // happen before the list is moved into its binding below.
    if (PrefGetPrefHandle()->ReadDBPreferences("KWY.CREDITCARD.COMPLIANCE.STATUS") == "false") {
        PickListDeleteItemID(links.get(), KWY_BANK_OR_CARD);
    }
    // The job form has payment boxes of its own, but they use the same binders as customerCardBox
    // and customerBankBox. A name opens either as a job or as a customer, so the two pairs are
    // never bound in one form.
    return BindCustomerOrJob(name, state) +
           Bindings{{parentField, name.ParentBinder()},
                    {paymentLinkField, name.KwySettingsInfoBinder(), std::move(links)},
                    {jobCardBox, name.EInvoicePaymentCCardBinder()},
                    {jobBankBox, name.EInvoicePaymentBankBinder()}};
}

// The meaning of an object number can depend on the form: typeField leads to the vendor type here
// and to the customer type in BindCustomerOrJob. Conversely, vendorTaxCodeField and the customer's
// taxCodeField are two objects with one binder.
Bindings BindVendor(CName& name, CNameEditStateType& state) {
    return BindCustomerOrVendor(name, state) + BindContactPersons(name) +
           Bindings{{vendorTabs, VendEditTabProc},
                    {termsField, name.TermsBinder()},
                    {billingRateField, name.BillingRateLevelBinder()},
                    {nameOnCheckField, name.NameOnCheckBinder()},
                    {vendorTaxIDField, name.TaxIDBinder()},
                    {form1099Box, name.Is1099VendorBinder()},
                    {vendorTaxCodeField, name.SalesTaxCodeBinder()},
                    {taxAgencyBox, name.IsTaxAgencyBinder()},
                    {agencyNumberField, name.TaxAgencyNumberBinder()},
                    {periodField, name.ReportingPeriodBinder()},
                    {periodEndsField, name.ReportingPeriodEndsBinder()},
                    {salesTaxBox, name.TrackTaxOnSalesBinder()},
                    {salesAccountField, name.TaxOnSalesAccountBinder()},
                    {purchasesTaxBox, name.TrackTaxOnPurchasesBinder()},
                    {purchasesAccountField, name.TaxOnPurchasesAccountBinder()},
                    {prefillFields[0], name.PrefillAccountBinder1()},
                    {prefillFields[1], name.PrefillAccountBinder2()},
                    {prefillFields[2], name.PrefillAccountBinder3()},
                    {typeField, name.VendorTypeBinder()},
                    {liabilityField, name.GenLiabExpirationDateBinder()},
                    {workCompField, name.WorkCompExpirationDateBinder()}};
}

// Phones, fax and email are bound one by one, since this form doesn't use the contact rows of
// BindCustomerOrVendor. With no opening balance to enter, it needs no edit state either.
Bindings BindOtherName(CName& name) {
    return BindAnyName(name) + BindContactPersons(name) +
           Bindings{{phoneField, name.TelephoneOneBinder()},
                    {faxField, name.FaxNumberBinder()},
                    {altPhoneField, name.TelephoneTwoBinder()},
                    {emailField, name.EmailBinder()},
                    {billingRateField, name.BillingRateLevelBinder()}};
}

// The forms. One whose choices can't be loaded is refused like any other that lacks a binding.

FormWinTag* CreateForm(short id, FormProcedure procedure, EdListEditData* edit, FormWinTag* parent,
                       bool modal, const Bindings& bindings) {
    // The edit must already have its element, whose disk data and record number are read here. A
    // null result is passed back to the caller.
    FormWinTag* form = FormWinMultiPosCreate(
        GetOVListsInstance(), id, id, procedure, edit->element->GetDiskDataPtr(),
        edit->element->GetRecNum(), parent, edit, modal, bindings);
    // The form for other names keeps the colours that it was created with.
    if (form && id != otherNameForm) {
        FormColor fields = 0, background = 0;
        GetDefaultFormColours(fields, background);
        FormMgrSetColors(form, fields, background);
    }
    return form;
}

FormWinTag* BuildCustomerJobEditForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    FormWinTag* form = CreateForm(jobForm, CustListEditProc, edit, parent, modal,
                                  BindJob(static_cast<CName&>(*edit->element), StateOf(edit)));
    // Sets the parent field to the view of customers, whose number is the type plus one. This
    // works on the live object, so it has to follow creation.
    if (form) FOEditChangeView(form->Find(parentField), NAME_CUSTOMER + 1, 0);
    return form;
}

// Relies on the type that BuildNameEditForm has settled. Jobs have no type of their own: they are
// customers for which IsJob is true. A type without a case, such as NAME_NONE, gives null.
FormWinTag* BuildFormOfType(EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto& name = static_cast<CName&>(*edit->element);
    const auto create = [&](short id, FormProcedure procedure, const Bindings& bindings) {
        return CreateForm(id, procedure, edit, parent, modal, bindings);
    };
    switch (name.GetType()) {
        case NAME_CUSTOMER:
            if (name.IsJob()) return BuildCustomerJobEditForm(edit, parent, modal);
            return create(customerForm, CustListEditProc, BindCustomer(name, StateOf(edit)));
        case NAME_VENDOR:
            if (std::unique_ptr<PickListTag> returns;
                Result::Failed(BuildSalesTaxReturnPickList(returns))) {
                MemFailContinue();
                return nullptr;
            }
            return create(vendorForm, VendListEditProc, BindVendor(name, StateOf(edit)));
        case NAME_EMPLOYEE:
            // The form for required information replaces the full one, so the bindings below
            // aren't gathered for it.
            if (ChooseRequiredInfoEmployeeForm()) {
                return CreateRequiredInfoEmployeeForm(edit, parent, modal);
            }
            return create(employeeForm, EmpListEditProc,
                          GetEmployeeFormBindings(name, StateOf(edit)));
        case NAME_OTHER:
            return create(otherNameForm, EdListEditProc, BindOtherName(name));
        default:
            return nullptr;
    }
}

}  // namespace

FormWinTag* BuildNameEditForm(EdListTag*, short view, EdListEditData* edit, FormWinTag* parent,
                              bool modal) {
    auto& name = static_cast<CName&>(*edit->element);
    // A view's number is its type plus one: view 1 gives type 0, and view NAME_NONE gives the type
    // just before NAME_NONE. View 0, that of all names, is out of range and gives NAME_NONE, for
    // which no form is built. A name that already exists keeps its type whatever the view.
    if (name.IsNew()) {
        name.SetType(view >= 1 && view <= NAME_NONE ? static_cast<NameTypeType>(view - 1)
                                                    : NAME_NONE);
    }
    // Listeners are told once the type is settled and before the form exists. They get a pointer
    // to the name being edited.
    CNotify<CNotifyDataEdListUI>::NotifyAll({&name});
    FormWinTag* form = BuildFormOfType(edit, parent, modal);
    // A refusal doesn't keep the form from opening; it only disables the objects concerned.
    // Without a form nobody is asked.
    if (form && !IsApproved(name, approveBillingRate)) {
        Enable(form, false, billingRateLabel, billingRateField);
    }
    if (form && !IsApproved(name, approveTypeChange)) Enable(form, false, changeTypeButton);
    // Null is stored as well, so after a failed build the state doesn't point to an earlier form.
    return StateOf(edit).form = form;
}

// Each call shows one note and hides the other, so the notice is right again if the setting has
// changed since the page was last activated.
void ShowCardNotice(FormWinTag* form) {
    constexpr short protectedNote = 1614, unprotectedNote = 1615;
    const bool bypasses = CDynamicPrefs::GetCompanyWillBypassPABP();
    Show(form, bypasses, unprotectedNote);
    Show(form, !bypasses, protectedNote);
}

// Puts the action and the name to ApproveAll as one request. Only a result that succeeded counts
// as approval.
bool IsApproved(CName& name, int action) {
    return ApproveDataEdListElement{action, &name}.ApproveAll().Succeeded();
}

bool GetNameFieldHintText(char* buffer, short object) {
    constexpr std::pair<short, const char*> hints[] = {{firstNameField, "First"},
                                                       {middleNameField, "M.I"},
                                                       {lastNameField, "Last"},
                                                       {salutationField, "Mr./Ms./.."}};
    // The search compares only the object numbers of the pairs. On a miss the buffer is left
    // untouched and false lets AddressFormProc go on with the event.
    const auto* hint = std::ranges::find(hints, object, &std::pair<short, const char*>::first);
    if (hint != std::end(hints)) StoreText(buffer, hintSize, hint->second);
    return hint != std::end(hints);
}

// Custom fields.

std::vector<FormBinding> GetCustomFieldBindings(CName& name) {
    Bindings bindings;
    // Every field is bound, used or not: field 0 to firstCustomField, field 1 to the next number
    // and so on, so these object numbers must stay consecutive. CustomFieldsShowLabels decides
    // which are seen.
    for (int field = 0; field < CName::customFieldCount; ++field) {
        bindings.emplace_back(firstCustomField + field, name.CustomFieldDataBinder(field),
                              name.GetCustomFieldCombo(field, 0));
    }
    bindings.emplace_back(customFieldTable, CFNameTableDataType::CFNameTableProc);
    return bindings;
}

void CustomFieldsSetLabels(const EdListTag* list, short, FormWinTag* form,
                           const CAbstractEdListElement*) {
    for (short field = 0; field < CName::customFieldCount; ++field) {
        Util::TString caption = EdListGetCustomFieldLabel(list, field).c_str();
        // In a Windows caption a single ampersand underlines the next letter and isn't shown
        // itself. Doubled, it appears as typed: "R&D" is set as "R&&D" and reads "R&D".
        caption.ReplaceAll("&", "&&", Util::LetterCase::exact);
        FormWinSetObjTitle(form, firstCustomField + field, caption.c_str());
    }
}

void CustomFieldsShowLabels(const EdListTag* list, short view, short, short, FormWinTag* form,
                            int count) {
    const CustomFieldSlots used = EdListGetCustomFieldSlots(list, view);
    // With 10 slots, 2 of them unused, and room for 7, the 8 used ones exceed the room and the
    // table is shown. With 3 unused, the 7 fit and appear as fields. A form without the table
    // shows its fields however many there are.
    const bool needsTable =
        std::ssize(used) - std::ranges::count(used, CustomFieldSlots::unused) > count &&
        form->Find(customFieldTable);
    Show(form, needsTable, customFieldTable);
    // Fields that the view doesn't use are hidden explicitly, so a repeated call also corrects
    // what an earlier one showed.
    for (short field = 0; field < CName::customFieldCount; ++field) {
        Show(form, !needsTable && std::ranges::count(used, field) > 0, firstCustomField + field);
    }
}

// Tabs inside a sub-form.

FormObjTag* GetSubTabHandle(FormWinTag* form, short subTabs, short subForm) {
    // The search takes two steps: the form finds the sub-form, and the manager inside that finds
    // the strip. Without such a manager there is nothing to search yet, and the answer is null.
    const FormMgrTag* inside = SubFormGetFormMgrHandle(form->Find(subForm));
    return inside ? inside->Find(subTabs) : nullptr;
}

FormMgrTag* GetSubFormHandleOfSubTab(FormWinTag* form, short subTabs, short subTab, short subForm) {
    const FormObjTag* strip = GetSubTabHandle(form, subTabs, subForm);
    // The tab is sought among all objects of the manager that holds the strip, so a number alone
    // could hit something else. The check below therefore also requires that the tab belong to
    // this very strip; a missing strip fails it too.
    const FormObjTag* tab = strip ? strip->manager.Find(subTab) : nullptr;
    if (!Util::Ops::Verify(tab && tab->GetTabs() == strip, "subTabOffset != -1")) return nullptr;
    return SubFormGetFormMgrHandle(tab);
}
