// What follows when a person has changed a field of a name's form, and the texts that fields show
// beside their values. A setter that refuses leaves its field as it was.
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name.h"
#include "lists/names/employee_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/tabs.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/id_texts.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/toolbench/tax_numbers.h"
#include "platform/voucherforms/online_payments.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

// The parts are merged in a local buffer with room for LN_NAME characters and the closing null. It
// is handed back as a string, so callers can cut it or keep it.
std::string MergedName(const CName& name) {
    char merged[LN_NAME + 1];
    NameMerge(merged, name.GetFirst(), name.GetMi(), name.GetLast(), false);
    return merged;
}

// What stands in braces tells two employees of one name apart, and isn't printed.
void PrintMergedName(CName& employee, FormWinTag* form) {
    const std::string merged = MergedName(employee);
    // Without a brace find gives npos and substr keeps the whole text. "Ann Lee {2}" is cut to
    // "Ann Lee ", with the blank before the brace still there.
    employee.SetAddr(0, merged.substr(0, merged.find('{')).c_str());
    Refresh(form, printedNameField);
}

// The title is read back from the name instead of taking the composed text, so when SetName
// refuses, the title goes on showing the name that the record really has.
void RenameEmployee(CName& employee, FormWinTag* form) {
    employee.SetName(ComposeEmployeeName(employee).c_str());
    FormWinSetObjTitle(form, employeeNameText, employee.GetName());
}

// Rebuilds the address lines from two sources: the streets and the state come from the edit state,
// the city and the zip from the record. The caller must therefore have a real edit state to pass.
void ComposeEmployeeAddress(CName& employee, const CNameEditStateType::OfName& edited) {
    // A text that the form doesn't know as a state stays until another one is chosen.
    char kept[sizeof(AddressDetailType::state)];
    // Equal types mean that no other state has been chosen, and then the record's own text is
    // used. Only a differing type is turned into a state's name.
    const char* state = edited.state == employee.GetStateType()
                            ? employee.GetState(kept)
                            : StateNameFromStateType(edited.state);
    AddressBlock block = {};
    ComposeAddrBlockFromAddrFields(block, edited.street1, edited.street2, employee.GetListCity(),
                                   state, employee.GetListZip());
    for (int line = 1; line < addressLines; ++line) employee.SetAddr(line, block[line]);
}

// Only empty fields are filled, so what was typed or filled before is never overwritten. With
// "Oak" as the company an empty vendor gets it in all three places; changing the company to "Oak
// Ltd" later leaves them at "Oak".
void FillFromCompanyName(CName& name, FormWinTag* form) {
    const std::string company = name.GetCompanyName();
    if (!*name.GetAddr(0)) name.SetAddr(0, company.c_str());
    if (!*name.GetName()) name.SetName(company.c_str());
    if (name.GetType() == NAME_VENDOR && !*name.GetNameOnCheck()) {
        name.SetNameOnCheck(company.c_str());
    }
    Refresh(form, billToField, nameField, nameOnCheckField);
}

// A customer's lines are those of the chosen address, a vendor's those of its default one.
void StoreShipToLines(CName& name, FormWinTag* form) {
    constexpr int words = 1000, sameAsBillTo = 175;
    // The words of this text in the first line ask for the billing address. This has to come
    // before the loop below, which reads the lines from the form and would otherwise store the
    // words themselves.
    if (const std::string same = Text(words, sameAsBillTo); same == name.GetShipToOnUI(0)) {
        name.CopyBillingToShipping(form, same.c_str());
    }
    const bool isVendor = name.GetType() == NAME_VENDOR;
    const Address* held =
        name.GetShipToAddress(isVendor ? name.GetDefaultShipToAddress() : name.GetSelectedShipTo());
    // Starting from a copy of the held address keeps what isn't a line, such as its record number
    // and its name. With nothing held the copy starts out blank.
    Address address = held ? *held : Address();
    for (unsigned short line = 0; line < addressLines; ++line) {
        address.SetLine(line, name.GetShipToOnUI(line));
    }
    if (held) {
        // A customer with no address chosen gets into neither branch, and the lines then stay on
        // the form without being stored here.
        name.ModShipToAddress(address);
    } else if (isVendor) {
        // The new address needs its name and number before it is added, and the combo box is then
        // given both. If adding it fails, the box is left as it was.
        name.SuggestNewShipToAddressNameAndRecNumInternal(address, true, true);
        if (Result::Failed(name.AddShipToAddressAsDefault(address))) return;
        name.UpdateShipToComboBoxUI(form, address.GetRecNum(), address.GetName());
    }
}

// A number that doesn't verify stays as it was typed, and so does any in countries that don't write
// it as the US does.
void FormatTaxID(CName& name, FormWinTag* form, short object) {
    // Two fields lead here. Under the extended model a change of either has the tax ID checked
    // against the tax country. Otherwise only vendorTaxIDField counts, and only with US
    // preferences, so a changed resale number alters nothing.
    if (SeedbankCachedValues::UsingExtendedTaxModel()) {
        const BusinessNumberType number(name.GetTaxID());
        const short country = name.GetTaxCountry();
        if (number.Verify(country, true)) name.SetTaxID(number.Format(country).c_str());
    } else if (FederalIDOrSSNType number(name.GetTaxID());
               object == vendorTaxIDField && Preferences().GetCountry() == countryUS &&
               number.Verify(true)) {
        name.SetTaxID(number.c_str());
    }
    Refresh(form, vendorTaxIDField);
}

void FormatSSN(CName& employee, FormWinTag* form) {
    constexpr int appliedFor = 94;
    // The number is taken before the field is overwritten, so the question whether it is only
    // applied for is put to what was typed. There is no check before formatting here, unlike in
    // FormatTaxID.
    const SSNType number(employee.GetTaxID());
    employee.SetTaxID(number.Format().c_str());
    Refresh(form, ssnField);
    if (number.IsAppliedFor()) OVInfoMsgO(appliedFor);
}

// Each case returns by itself, after bringing the controls that depend on the changed field into
// line with its new value.
void FollowTaxAgencyField(CName& vendor, FormWinTag* form, short object) {
    FormObjTag* tabs = form->Find(vendorTabs);
    switch (object) {
        case periodField:
            NameFormSteps(vendor).LoadReportingPeriodEndsPickListUI(form);
            vendor.SetReportingPeriodEnds(vendor.GetReportingPeriod());
            // The label and its field go together: both are enabled for any period but the monthly
            // one.
            return Enable(form, vendor.GetReportingPeriod() != REPORTING_MONTHLY, periodEndsLabel,
                          periodEndsField);
        case purchasesTaxBox:
            return Enable(form, vendor.GetTrackTaxOnPurchases(), purchasesAccountField);
        case salesTaxBox:
            return Enable(form, vendor.GetTrackTaxOnSales(), salesAccountField);
        case taxAgencyBox:
            // If the box has been cleared while its own page is in front, another page is brought
            // forward first, so that the person isn't left on a page that no longer applies.
            if (!vendor.GetIsTaxAgency() && FOTabGetActiveTab(tabs) == taxAgencyPage) {
                FOTabSetActiveTab(tabs, vendorMorePage, 1);
            }
            return FOTabDisableTab(tabs, taxAgencyPage);
    }
}

// Without an account all payment options are cleared, not just the box that was ticked. That is
// why all four boxes are refreshed, those of the customer as well as those of the job.
void RefuseOnlinePaymentsWithoutAccount(CName& customer, FormWinTag* form) {
    if (CEInvoiceManager::IsSinglePaymentAccount()) return;
    customer.SetEInvoicePaymentOptions({});
    Refresh(form, customerCardBox, customerBankBox, jobCardBox, jobBankBox);
    CEInvoiceManager::CheckandShowPAUStatus();
}

}  // namespace

// Called with the object whose value has changed. A case may adjust other fields of the name,
// leave marks in the edit state or redraw parts of the form. Objects without a case need nothing
// more, and the result is ok whatever happens inside.
ResultCode CName::FieldDataChanged(FormWinTag* form, short object) {
    CNameEditStateType* state = GetNameEditStateFromFormWin(form);
    // A card may be scanned into a form that isn't the engine's.
    CNameEditStateType::OfName unkept;
    // Without an edit state the marks go into a local that is gone on return, so the cases can set
    // them without asking. A case that reads from the edit state has to test the pointer itself.
    auto& edited = state ? state->edited : unkept;
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    NameFormSteps steps(*this);
    switch (object) {
        case billToLines[0]:
        case billToLines[1]:
        case billToLines[2]:
        case billToLines[3]:
        case billToLines[4]:
        case EmployeeForm::city:
        case EmployeeForm::homeState:
        case EmployeeForm::zip:
            // The test for a state matters: the stand-by local has no streets that anyone entered,
            // and composing from it would replace good address lines.
            if (IsEmployee() && state) ComposeEmployeeAddress(*this, edited);
            edited.billTo.isChanged = edited.addressToBeParsed = true;
            break;
        case ShipToForm::lines[0]:
            // This stores the whole block of lines, not the first alone, and then falls through to
            // the marks that the other four lines set too.
            if (IsMultiCurrencySupported()) StoreShipToLines(*this, form);
            [[fallthrough]];
        case ShipToForm::lines[1]:
        case ShipToForm::lines[2]:
        case ShipToForm::lines[3]:
        case ShipToForm::lines[4]:
            edited.shipTo.isChanged = edited.addressToBeParsed = true;
            break;
        case ShipToForm::comboBox:
            steps.OnShipToChosen(form);
            break;
        case ShipToForm::defaultBox:
            // Clearing the box stores 0, which stands for no default address.
            SetDefaultShipToAddress(GetDefaultShipToCheckBox() ? GetSelectedShipTo() : 0);
            break;

        case firstNameField:
        case middleNameField:
            // For other kinds of names a first or middle name changes nothing yet;
            // OnLastNameChanged merges them in once there is a last name.
            if (!IsEmployee()) break;
            RenameEmployee(*this, form);
            PrintMergedName(*this, form);
            if (*GetFirst() || *GetMi()) steps.InitPayrollTabs(form);
            break;
        case lastNameField:
            steps.OnLastNameChanged(form);
            break;
        case companyField:
            FillFromCompanyName(*this, form);
            break;
        case printedNameField:
            // An employee's printed name can't stay empty: clearing it brings back the merged one.
            if (IsEmployee() && !*GetAddr(0)) PrintMergedName(*this, form);
            break;
        case hiddenBox:
            // The tick is taken back for a name that is already in the file and may not be hidden.
            // A new name keeps it.
            if (GetIsHidden() && IsNotNew() && !CanHide()) SetIsHidden(false);
            Refresh(form, hiddenBox);
            break;

        case openingBalanceField:
            edited.openingBalanceEntered = true;
            break;
        case currencyField:
        case currencyLabel:
            edited.currencyChanged = true;
            DoCurrencyMismatchCheck();
            break;
        case cardExpirationField:
        case cardYearField:
            // A card with one of them gets the other of today.
            Refresh(form, cardExpirationField, cardYearField);
            edited.cardDataChanged = true;
            break;
        case cardNumberField:
            // A changed number sets both marks, whereas the name, address and zip of the card set
            // only the second.
            edited.cardNumberEdited = true;
            [[fallthrough]];
        case cardNameField:
        case cardAddressField:
        case cardZipField:
            edited.cardDataChanged = true;
            break;
        case paymentLinkField:
            if (CCreditCardLicenseAgreement terms;
                GetKwySettingsInfo() == KWY_BANK_OR_CARD && !terms.GetIsAccepted()) {
                terms.DoModal();
            }
            break;
        case customerCardBox:
        case customerBankBox:
        case jobCardBox:
        case jobBankBox:
            RefuseOnlinePaymentsWithoutAccount(*this, form);
            break;
        case jobStatusField:
            TEJJobStatusChanged();
            break;

        case resaleNumberField:
        case vendorTaxIDField:
            FormatTaxID(*this, form, object);
            break;
        case periodField:
        case purchasesTaxBox:
        case salesTaxBox:
        case taxAgencyBox:
            FollowTaxAgencyField(*this, form, object);
            break;
        case prefillFields[0]:
        case prefillFields[1]:
        case prefillFields[2]:
            SetPrefillAccountsChanged(true);
            steps.UpdateClearAllButtonUI(form);
            Refresh(form, prefillFields);
            break;

        case ssnField:
            FormatSSN(*this, form);
            break;
        case EmployeeForm::ethnicity:
            // The choice is looked up in a list that belongs to the edit state, so without one
            // there is no text to store.
            if (!state) break;
            employee.SetHrEthnicity(
                PickListGetText(state->ethnicities.get(), edited.ethnicity).c_str());
            break;
        case EmployeeForm::usesTimeData:
            employee.SetTimeCardState(employee.GetTimeCardEmployee() ? EmpType::usesTimeCards
                                                                     : EmpType::noTimeCards);
            break;
    }
    return Result::ok;
}

// The person's name fills what is still empty, and is all that an employee is called.
void NameFormSteps::OnLastNameChanged(FormWinTag* form) {
    if (m_name.IsEmployee()) {
        // With the last name cleared, the printed name and the tabs stay as they are, but the
        // employee is still renamed from the parts that are left.
        if (*m_name.GetLast()) {
            InitPayrollTabs(form);
            PrintMergedName(m_name, form);
        }
        return RenameEmployee(m_name, form);
    }
    if (!*m_name.GetLast()) return;
    const std::string merged = MergedName(m_name);
    if (!*m_name.GetAddr(0)) {
        m_name.SetAddr(0, merged.c_str());
    } else if (!*m_name.GetAddr(1) && *m_name.GetCompanyName()) {
        m_name.SetAddr(1, merged.c_str());
    }
    if (m_name.GetType() == NAME_OTHER && !*m_name.GetContact1())
        m_name.SetContact1(merged.c_str());
    if (!*m_name.GetName()) m_name.SetName(merged.c_str());
    Refresh(form, billToLines, contactField, nameField);
}

void NameFormSteps::OnShipToChosen(FormWinTag* form) {
    if (const Address* chosen = m_name.GetShipToAddress(m_name.GetSelectedShipTo())) {
        // The pointer came from the name that the loop is about to change, so the lines are read
        // from a copy. With no address found the lines on the form stay, but the selection is
        // followed all the same.
        const Address address = *chosen;
        for (unsigned short line = 0; line < addressLines; ++line) {
            m_name.SetShipToOnUI(line, address.GetLine(line));
        }
    }
    m_name.FollowShipToSelection(form);
}

void CName::OnValidateFieldFailed(short object, FormObjTag* field, ResultCode result,
                                  FormWinTag* form) {
    constexpr short lastCustomField = 14715;
    // Both ends belong to the range: 14715 is still a custom field, 14716 goes to the base class.
    // A failure in the ship-to combo box is passed over without any message.
    if (object >= firstCustomField && object <= lastCustomField) {
        EdListHandleReturn(result, this, form);
    } else if (object != ShipToForm::comboBox) {
        TreeElement::OnValidateFieldFailed(object, field, result, form);
    }
}

// The map gives the place of each hint in the text list, so middleNameField yields entry 4. For
// other objects the buffer isn't touched. No length is passed on, so the caller's buffer must have
// room for the text.
bool CName::OnGetHintText(char* buffer, short object) {
    constexpr int texts = 282;
    static const std::map<short, int> entries{{firstNameField, 3},
                                              {middleNameField, 4},
                                              {lastNameField, 5},
                                              {salutationField, 6},
                                              {EmployeeForm::emergencyNames[0], 8},
                                              {EmployeeForm::emergencyNames[1], 9}};
    const auto entry = entries.find(object);
    if (entry == entries.end()) return false;
    GetIndStringC(GetOVListsInstance(), texts, entry->second, buffer);
    return true;
}

bool CName::OnFieldHasCustomStaticText(short object) {
    return object == creditLimitField && UsesCurrencies();
}

bool CName::OnGetFieldCustomStaticText(short object, Util::TString& text) {
    // Asking the same question as the method above keeps the two answers alike. The text is left
    // alone when the answer is no.
    if (!OnFieldHasCustomStaticText(object)) return false;
    text = GetCurrency().GetCode();
    return true;
}
