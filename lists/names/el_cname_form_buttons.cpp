// The buttons of a name's form. Most of them open what belongs to somebody else: the name takes the
// locks that this needs, and shows afterwards what has changed. A lock that is refused says so
// itself.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_type_change.h"
#include "lists/names/employee_form_objects.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "lists/names/vendor_direct_deposit_form.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/rules_of_element.h"
#include "lists/small/el_cproj.h"
#include "platform/bankwire/aliases.h"
#include "platform/commandhub/command.h"
#include "platform/extrapack/customer_service.h"
#include "platform/formsmith/screen.h"
#include "platform/hostframe/application_cds.h"
#include "platform/hostframe/global_values.h"
#include "platform/notedesk/customer_notes.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/single_user.h"
#include "platform/voucherforms/transaction_forms.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wageworks/employee_editors.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

enum : short {
    employeeNotesText = 1333,
    employeeTaxesButton = 30966,
    employeeDepositButton = 30967,
    sickAndVacationButton = 30968,
};

void Run(std::string command, const CArguments& arguments = {}) {
    // The arguments are joined to the command with a question mark, so a command that already
    // carries one of its own has to come without arguments. A failure is logged and not reported
    // to the caller.
    if (const std::string text = arguments.GetText(); !text.empty()) command += "?" + text;
    ExecuteCommandInCurrentContext(command).LogFailure();
}

// Null for an object that isn't there to explain another.
const char* FindHelp(short object, NameTypeType type) {
    constexpr short taxCodeHelp = 636, cardHelp = 2305, payScheduleHelp = 23361;
    switch (object) {
        case taxCodeHelp:
            return "HAP_SALES_TAX_CHOOSE_TAX_CODE";
        case form1099Link:
            return "HAP_PAY_ADD_INDEP_CONTRACTOR_UPS_TO_OV_2";
        case levelHelp:
            return type == NAME_CUSTOMER ? "HAP_PRICING_CHOOSE_PL"
                   : type == NAME_VENDOR ? "HAP_BILLRATELEVEL_USING_BRLS"
                                         : nullptr;
        case paymentLinkHelp:
            return "HAP_KWY_LINK_SETTINGS_EXPLAIN";
        case cardHelp:
            return "HAP_SAVE_CSC";
        case currencyNotice:
            return "HAP_EDIT_CURRENCY_CUSTOMER_VENDOR";
        case payScheduleHelp:
            return "HAP_PAYROLL_PAY_EMP_PAYSCHED_EMP_EDIT";
        default:
            return nullptr;
    }
}

// Opens the online service that keeps customers, once the click is over.
class DelayedTBOCommandMsg final : public AppMsg {
    void ProcessMsg() override {
        // Asked again when the message runs, because the answer may have changed since the button
        // was shown.
        if (!CanOpenCustomerService()) return;
        CArguments arguments;
        arguments.PutString("source", "NewEditCustomerForm");
        Run(CBMStatusMgr::OVCOMMAND_ACCESSTBOCENTERS, arguments);
    }
};

void OfferDefaultShipTo(CName& name, FormWinTag* form) {
    constexpr int title = 103, question = 104;
    const long chosen = name.GetSelectedShipTo();
    // The order matters. The question comes up just for a name without a default that has an
    // address chosen, and the lock is requested after a yes, so that a no locks nothing.
    if (name.GetDefaultShipToAddress() == 0 && chosen > 0 &&
        OVConfirmMsgO(
            Text(Strings::questions, title).c_str(),
            Text(Strings::questions, question, name.GetComboBoxString().c_str()).c_str()) &&
        EdListUILock(form)) {
        name.SetDefaultShipToAddress(chosen);
        name.UpdateShipToDefaultCheckboxUI(form);
    }
}

// A leave that was added for a save which was then refused is still being entered.
ResultCode StoreLeave(CName& name, CNameEditStateType::OfName& edited) {
    NameType& record = *name.GetNameDataPtr();
    if (!record.leaveEdited) return Result::ok;
    // The leave from the earlier try is taken out before it is stored again, and the exchange
    // clears the id so that it isn't deleted a second time.
    if (edited.addedLeave != 0) {
        record.DeleteHistLeaveElement(
            record.GetHistLeaveIndex(std::exchange(edited.addedLeave, 0)));
    }
    // Growth of the history shows whether the update added a leave. With 2 before and 3 after, the
    // new id is kept in addedLeave; if the save is then refused, the next try deletes that leave,
    // is back at 2 and adds it anew.
    const std::size_t before = record.employee.histLeave.size();
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    const ResultCode result = record.UpdateEmployeeLeaveHistory(&employee);
    if (name.GetNameDataPtr()->employee.histLeave.size() > before) {
        edited.addedLeave = employee.GetMostCurrentHistLeave();
    }
    return result;
}

bool GetReadyToSave(CName& name, FormWinTag* form) {
    constexpr int inNameForm = 4;
    if (name.GetType() == NAME_EMPLOYEE) {
        if (CGlobalValueCache* values = CGlobalValueCache::GetCache()) {
            const DateType32 today = GetSystemDate();
            // Year, month and day take four, two and two digits of one number, so a later day
            // gives a larger number.
            values->Set("XSell.EmpInfoChanged",
                        std::int32_t{today.year * 10000 + today.month * 100 + today.day});
        }
        const ResultCode result =
            StoreLeave(name, CName::GetNameEditStateFromFormWin(form)->edited);
        if (Result::Failed(result)) EdListHandleReturn(result, &name, form);
        return !Result::Failed(result);
    }
    if (!name.IsMultiCurrencySupported()) return true;
    // The outcome of the offer doesn't hold up the save: a no or a refused lock leaves the name
    // without a default.
    OfferDefaultShipTo(name, form);
    // A missing class is asked about when names have classes and the preference for prompting is
    // set; then the answer decides whether the save goes on.
    const bool lacksClass = NamesHaveClasses() && PrefGetPrefHandle()->GetPromptClasses() &&
                            name.GetClassField().IsNotValid();
    return !lacksClass || TxnDisplayClassMissingPrompt(inNameForm);
}

bool MayDropShipToChanges(CName& name) {
    constexpr int title = 244, question = 245;
    const auto* before = static_cast<const CName*>(name.GetOldEditData());
    // Without an edit it is others who have changed them.
    if (!name.IsDirty() || !name.IsMultiCurrencySupported() ||
        !IsApproved(name, approveShipToEdit)) {
        return true;
    }
    const NameType *now = name.GetNameDataPtr(), *old = before ? before->GetNameDataPtr() : nullptr;
    // With nothing to compare, or when CompareShipToAddresses returns true, the question is left
    // out and the form may close.
    return !now || !old || now->CompareShipToAddresses(*old) ||
           OVConfirmMsgO(Text(Strings::formQuestions, title).c_str(),
                         Text(Strings::formQuestions, question).c_str());
}

void ClearPrefillAccounts(CName& vendor) {
    // Record number 0 stands for no account. After this UpdateClearAllButtonUI finds none of the
    // three valid and disables the button.
    const CAccnt none(0, featurePlain);
    vendor.SetPrefillAccount1(none);
    vendor.SetPrefillAccount2(none);
    vendor.SetPrefillAccount3(none);
}

// Those that change the name, which the caller has locked.
void ClickLocked(CName& name, FormWinTag* form, short button) {
    auto& edited = CName::GetNameEditStateFromFormWin(form)->edited;
    switch (button) {
        case notesButton:
            name.HandleNotepad(form);
            if (name.GetType() != NAME_EMPLOYEE) return;
            return FormWinSetObjTitle(form, employeeNotesText,
                                      name.GetHasNotes() ? "Note Present" : "");
        case billToButton:
            if (name.ProcessBillToAddressDetails(form, true)) Refresh(form, billToLines);
            return;
        case clearAccountsButton:
            ClearPrefillAccounts(name);
            Refresh(form, prefillFields);
            return NameFormSteps(name).UpdateClearAllButtonUI(form);
        case employeeTaxesButton:
            OVPEditEmpTaxes(form, federalTaxesPage);
            edited.taxesEdited = true;
            return;
        case sickAndVacationButton:
            OVPEditEmpSickVac(form);
            edited.sickAndVacationEdited = true;
            return;
        // Unlike the taxes and the sick and vacation editors, this one leaves no mark in the edit
        // state.
        case employeeDepositButton:
            return OVPEditEmpDirectDeposit(form);
        case vendorDepositButton:
            EditVendorDirectDeposit(&name);
            return;
    }
}

// NAME_NONE when the person, or a rule, wants no change.
NameTypeType AskForNewType(const CName& name, FormWinTag* form) {
    constexpr int repIsNoCustomer = 1020, levelTitle = 189, levelQuestion = 190;
    constexpr int title = 134, question = 135;
    // The loop goes round again in one case, when customer is chosen for a name that is a sales
    // rep; each other path returns.
    for (;;) {
        const int answer = NameChangeTypeDialog(form, name.GetView(), {name.GetType()}, false);
        if (answer > NAME_OTHER) return NAME_NONE;
        if (answer == NAME_CUSTOMER && name.FindAssociatedSalesRep(nullptr)) {
            OVWarnMsgO(repIsNoCustomer);
            continue;
        }
        // The checks run from left to right and stop at the first refusal. A name with a billing
        // rate level that becomes a customer gets two questions, the second being the general one.
        const bool isRefused = (answer == NAME_CUSTOMER && name.GetBillingRateLevel().IsValid() &&
                                !OVConfirmMsgO(levelTitle, levelQuestion)) ||
                               (answer == NAME_EMPLOYEE && PSRestrictEditBeforeChangeNameType()) ||
                               !OVConfirmMsgO(title, question);
        return isRefused ? NAME_NONE : static_cast<NameTypeType>(answer);
    }
}

// Marks the names that have notes.
class NotesMarker final : Approve<ApproveDataNotes> {
    void OnApprove(Util::Status& status, const ApproveDataNotes* notes) override {
        if (notes->m_element.GetEdListType() != EL_NAME) return;
        const int recNum = notes->m_element.GetRecNum();
        if (CName(recNum, featurePlain).GetHasNotes() == notes->m_hasNotes) return;
        // Others may have changed what the first one has answered.
        CName name(recNum, featurePlain);
        // A failure of either step is handed back through status, so that whoever asked for
        // approval learns that the mark wasn't stored.
        if (Result::Failed(name.SetHasNotes(notes->m_hasNotes)) || !name.WriteToDisk()) {
            status = {Result::fail, CName::LastFailure()};
        }
    }
} notesMarker;

}  // namespace

void LaunchNameFormHelp(const char* helpId) {
    CArguments arguments;
    arguments.PutString("hapid", helpId);
    arguments.PutString("scope", "topic");
    arguments.PutString("mode", "default");
    Run("ovw:ovhelp", arguments);
}

ResultCode CName::FormButtonClick(FormWinTag* form, short object, short tab) {
    switch (object) {
        case buttonOK:
        case buttonNext:
            // Here clickStay leaves at once and keeps the form open; a click that isn't held back
            // goes on to the tab handling below.
            if (!GetReadyToSave(*this, form)) return clickStay;
            break;
        case buttonCancel:
            if (!MayDropShipToChanges(*this)) return clickStay;
            break;
        case notesButton:
        case billToButton:
        case clearAccountsButton:
        case employeeTaxesButton:
        case sickAndVacationButton:
        case employeeDepositButton:
        case vendorDepositButton:
            // One lock serves all seven buttons. When it is refused nothing is opened, and the
            // click still goes on to the end.
            if (EdListUILock(form)) ClickLocked(*this, form, object);
            break;
        case ShipToForm::detailsButton:
        case ShipToForm::deleteButton:
        case addShipToButton:
            if (LockShipToAddresses(form)) NameFormSteps(*this).OnShipToButton(form, object);
            break;
        case copyAddressButton:
            CopyBillingToShipping(form, nullptr);
            break;
        case changeTypeButton:
            NameFormSteps(*this).ChangeTypeInForm(form);
            break;
        case scanButton:
            ScanCard(form);
            break;
        case defineFieldsButton:
            LaunchDefineCustomFields(form);
            break;
        case priceRulesButton:
            CPriceRuleForEdlistDlg(*this).DoModal();
            break;
        case aliasesButton:
            DisplayOLBManageAliases(form);
            break;
        case serviceButton:
            new DelayedTBOCommandMsg;
            break;
        case EmployeeForm::payrollLink: {
            const std::string command = GetPayrollLinkCommand();
            // Empty when ConfigureEmployeePayrollLink found no offer; then the general landing
            // command is run.
            Run(command.empty() ? "ovw:PayrollOnlineOfflineLanding?Action=OrderPayrollDirect"
                                : command);
            break;
        }
        case recurringPaymentButton:
            Run("ovw:manage_accb?createrebill=True&rebillaccesscode=custpaymentsettings");
            break;
        case cardConsentButton: {
            CArguments arguments;
            arguments.PutString("url", GetDownloadAuthorizationURL());
            arguments.PutString("external", "y");
            Run("ovw:ovbrowser", arguments);
            break;
        }
        default:
            if (const char* help = FindHelp(object, GetType())) LaunchNameFormHelp(help);
    }
    if (tab == vendorTaxPage && ApplicationCDS::GetInstance().GetLocale() == "US") {
        Show(form, true, form1099Box, form1099Link);
        Update1099UI(form);
    }
    if (IsEmployee() && (tab == payrollPage || tab == EmployeeForm::compensationPage)) {
        // Repeats the set-up from InitMainTabset at each click on either page. The mark below then
        // records that one of them was opened.
        NameFormSteps(*this).InitPayrollTabs(form);
        if (CNameEditStateType* state = GetNameEditStateFromFormWin(form)) {
            state->edited.payrollSeen = true;
        }
    }
    return clickGoOn;
}

void NameFormSteps::OnShipToButton(FormWinTag* form, short button) {
    if (button == ShipToForm::deleteButton) return DeleteChosenShipTo(form);
    // The button for adding starts from no address, the one for details from the chosen one. Both
    // end in the same dialog, which gets a copy, so that the name's stored address isn't written
    // to directly.
    const Address* chosen =
        button == addShipToButton ? nullptr : m_name.GetShipToAddress(m_name.GetSelectedShipTo());
    Address address = chosen ? *chosen : Address();
    m_name.AddShipToThroughDialog(form, address);
}

void NameFormSteps::DeleteChosenShipTo(FormWinTag* form) {
    constexpr int ofDefault = 99, ofOther = 101, remove = 96, cancel = 13;
    const long chosen = m_name.GetSelectedShipTo();
    // The text of the question follows that of its title: 99 and 100 for the default address, 101
    // and 102 for another.
    const int title = m_name.IsShipToDefaultAt(chosen) ? ofDefault : ofOther;
    const std::string question =
        Text(Strings::questions, title + 1, m_name.GetComboBoxString().c_str(),
             m_name.GetWholeShipToOnUI().c_str());
    // The order of the two labels fixes the answer: 0 is removal, the first of them, and whatever
    // else leaves the address in place.
    const std::size_t answer =
        ShowMessage({ScreenMessage::question,
                     Text(Strings::questions, title),
                     question,
                     {Text(Strings::questions, remove), Text(Strings::questions, cancel)},
                     1,
                     {}});
    // A default address that is deleted leaves the name without one.
    if (answer != 0 || Result::Failed(m_name.DeleteShipToAddress(chosen))) return;
    // The form still shows the deleted address. The box is set up anew from the name, and
    // FollowShipToSelection runs last, when the text in the box is already empty.
    m_name.SetWholeShipToOnUI("");
    m_name.GetShipToComboBox().Init(m_name, nullptr);
    m_name.SetComboBoxString("");
    m_name.FollowShipToSelection(form);
}

// The name keeps its new type and its locks for the save with which the form closes.
void NameFormSteps::ChangeTypeInForm(FormWinTag* form) {
    ASingleUserOnlyFeature alone;
    // Both locks are taken before the person is asked, so that no question is answered in vain.
    if (!alone.AcquireLock(ASingleUserOnlyFeature::changeNameType) || !EdListUILock(form)) return;
    const NameTypeType type = AskForNewType(m_name, form);
    if (type == NAME_NONE) return;

    // The whole record is kept, so that a refused lock can put back the type and all else in one
    // assignment.
    const NameType before = *m_name.Loaded();
    // These locks depend on the type: they are given back under the old type and requested under
    // the new one, so SetType has to stand between the two.
    m_name.ReleaseAdditionalWriteLocks();
    m_name.SetType(type);
    if (LockReturnInfoType lockInfo;
        !Util::Ops::Verify(m_name.AcquireAdditionalWriteLocks(&lockInfo),
                           "AcquireAdditionalWriteLocks (&lockInfo)")) {
        *m_name.Loaded() = before;
        EdListTellWhyLocked(lockInfo, m_name.GetList(), form);
        // Without the locks of its old type it can't be saved either.
        if (!m_name.AcquireAdditionalWriteLocks(&lockInfo))
            DelayedFormWinClose(form, saveNothing, 0);
        return;
    }
    if (type == NAME_EMPLOYEE) {
        m_name.ConvertOtherNameStringToEmployeeNameString();
        FillEmpCityStateZipFromAddr(m_name);
        // Read after the record was filled from the address, so that the edit state agrees with
        // what the record now holds.
        CName::GetNameEditStateFromFormWin(form)->edited.state = m_name.GetStateType();
        CPayrollEmployee employee = CPayrollEmployee::DownCast(m_name);
        employee.FillFromEmpTemplate();
        // Comes after the template, which could otherwise replace the date.
        employee.SetHireDate(GetSystemDate());
    } else {
        DefaultNameOnCheckFromAddr(m_name);
    }
    // Until the form closes, the write lock makes InitializeEditForm leave it open, though the
    // type of the name no longer fits it.
    DelayedFormWinClose(form, saveAsk, 0);
}

// Notes are written at once, and so is the mark that the name has some: here it is no edit.
void CName::HandleNotepad(FormWinTag* form) {
    // This reads the stored record, apart from the one being edited: the mark may be written there
    // while the notepad is open, and is compared with the edited name's below.
    const CName stored(GetRecNum(), featurePlain);
    char text[noteTextSize];
    int noteId = -1;
    DBCustomerNotes::DBCustomerNotesMgmt::LoadPreferred(text, GetRecNum(), noteId);
    Notepad(form, stored, noteId);

    // The notes button comes here with the lock already held, and that lock must outlast this
    // call. Just a lock taken here is released at the end.
    const bool wasLocked = IsWriteLocked();
    if (!wasLocked &&
        !EdListElementAcquireLock(this, lockWrite, form, GetAbstractType(), nullptr)) {
        return;
    }
    if (const unsigned char hasNotes = stored.GetHasNotes(); hasNotes != GetHasNotes()) {
        SetHasNotes(hasNotes);
        // The old edit data gets the same mark, so that a comparison with it finds no change in
        // the notes. When there is none, there is nothing to adjust.
        if (auto* before = static_cast<CName*>(GetWritableOldEditData())) {
            before->InitializeHasNotesFlag(hasNotes);
        }
    }
    if (!wasLocked) ReleaseWriteLock();
}
