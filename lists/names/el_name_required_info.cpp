/*
 * Runs the employee form that asks for required information, from creating and filling it to
 * tracking what was saved. Its events reach EditRequiredInfoEmployeeProc first, which may turn
 * down an entry or a click before CommonEmployeeProc sees it. To judge the data, GetRequiredInfo
 * gathers them from the name and its edit state, and the shared helper service says what is
 * missing or invalid. Whether something was missing when the form opened is remembered in the
 * name, and the tracking after a save compares that with the state by then.
 */
#include "lists/names/el_name_required_info.h"

#include "frame/refused_setters.h"
#include "lists/names/contact_labels.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_employee_form.h"
#include "lists/names/el_name_employment.h"
#include "lists/names/el_name_form.h"
#include "lists/names/employee_form_objects.h"
#include "platform/basekit/configuration.h"
#include "platform/commandhub/command_and_args.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/tax_numbers.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/employee_binders.h"

using namespace NameForm;
using namespace EmployeeForm;

namespace {

constexpr short buttonHelp = 53, itinLink = 1228, requiredContacts = 1474, otherContacts = 1473;

// These are numbers of texts in Strings::questions, but invalidSSN and takenSSN are also the error
// codes that the check of a tax number reports. ShowFieldValidationErrorMessage uses such a code
// directly as the number of its text, so the values must stay in step.
enum Entry {
    enterNow = 7000,
    saveAnyway = 7001,
    invalidFields = 7002,
    requiredFields = 7003,
    missingFields = 7004,
    goBack = 7005,
    invalidSSN = 7010,
    invalidSSNTitle = 7011,
    takenSSNTitle = 7012,
    takenSSN = 7013,
    birthDateTitle = 7014,
    missingTitle = 7017,
    invalidTitle = 7018,
    cancelTitle = 7019,
    keepEditing = 7020,
    discard = 7021,
    cancelQuestion = 7022,
};

using Helper = EmployeeMandatoryFieldHelper;
const Helper& Service() { return Helper::GetInstance(); }

// Returns false so that a caller can log and give up in one statement.
bool Fail(const std::string& what) {
    Util::Ops::Log(Util::Ops::error, what + " for PSID=" + GetPsid());
    return false;
}

void Track(const char* event, const CName& name, const std::string& parameters = "") {
    Service().TrackEmployeeRequiredInfo(event, "EMPLOYEE_CENTER", name.GetRecNum(),
                                        name.GetIsHidden(), parameters.c_str());
}

// Street and state come from the edit state, the other values from the name. The tax number is
// checked again here, so the result doesn't depend on whether the field was left before.
EmployeeRequiredInfo GetRequiredInfo(const FormWinTag* form) {
    const CName& name = *CName::GetNameFromFormWin(form);
    const CNameEditStateType::OfName& edited = CName::GetNameEditStateFromFormWin(form)->edited;
    long error = 0;
    Util::TString holder;
    // A number that belongs to someone else is refused as well, but it isn't an invalid one. Error
    // 7013 leaves isSSNInvalid false, while any other refusal, such as 7010, sets it.
    const bool isRefused =
        Result::Failed(name.IsTaxIDValidAndUnique(name.GetTaxID(), error, holder));
    return {.employee = CPayrollEmployee::DownCast(name),
            .isNew = name.IsNew(),
            .first = name.GetFirst(),
            .last = name.GetLast(),
            .ssn = name.GetTaxID(),
            .street = edited.street1,
            .city = name.GetListCity(),
            .zip = name.GetListZip(),
            .state = edited.state,
            .born = name.GetDob(),
            .isSSNInvalid = isRefused && error != takenSSN,
            .ssnHolder = holder.c_str()};
}

bool LacksRequiredInfo(const FormWinTag* form) {
    return !Service().GetRequiredFieldsMissingListForEmployee(GetRequiredInfo(form)).empty();
}

// True for any button but the first, which is also the answer of who puts the message away.
bool Ask(Entry title, const std::string& text, std::initializer_list<Entry> buttons) {
    ScreenMessage message{
        ScreenMessage::question, Text(Strings::questions, title), text, {}, 0, {}};
    // The order of the buttons matters, since the answer is the position of the one pressed and 0
    // counts as no. The choice that keeps the form open therefore goes first, as enterNow does
    // before saveAnyway.
    for (const Entry button : buttons) message.buttons.push_back(Text(Strings::questions, button));
    return ShowMessage(message) != 0;
}

// True lets the save go on. Any answer but 0 from the popup does so at once. After 0 the
// employment tab is brought forward and the save stops, but if that tab can't be reached, the save
// goes on. It also does when the employee's data can't be read.
bool MayGoWithoutJobTitle(FormWinTag* form, const CName& name) {
    if (!name.ReadEmployeeData()) {
        Util::Ops::Log(Util::Ops::hardError, "EditRequiredInfoEmployeeProc: cEmp is null.");
        return true;
    }
    const auto& mandate = Service().GetJobTitleHelper();
    const auto worked = CPayrollEmployee::DownCast(name).GetStateWorked();
    return mandate.ShowPopup(true, StateNameFromStateType(worked),
                             mandate.GetStateFormListAsString(worked)) != 0 ||
           !ActivateEmploymentInfoTab(form);
}

// Only complete data, the answer saveAnyway and MayGoWithoutJobTitle can let the save through. The
// messages with a single button leave no choice, so their answer isn't looked at.
bool MaySave(FormWinTag* form, const CName& name) {
    std::string what;
    switch (Service().GetEmpFieldsValidationStatus(GetRequiredInfo(form), what)) {
        case Helper::complete:
            return true;
        case Helper::jobTitleMissing:
            return MayGoWithoutJobTitle(form, name);
        case Helper::invalidValues:
            Ask(invalidTitle, Text(Strings::questions, invalidFields, what), {goBack});
            break;
        case Helper::ssnIsTaken:
            Ask(takenSSNTitle, Text(Strings::questions, takenSSN, what), {goBack});
            break;
        case Helper::valuesRequired:
            Ask(missingTitle, Text(Strings::questions, requiredFields, what), {enterNow});
            break;
        case Helper::valuesMissing:
            if (Ask(missingTitle, Text(Strings::questions, missingFields, what),
                    {enterNow, saveAnyway})) {
                return true;
            }
            break;
    }
    // Each case that breaks out of the switch ends here, on the page where the values can be put
    // right. A missing job title doesn't, because it belongs to another tab.
    FOTabSetActiveTab(form->Find(employeeTabs), requiredInfoPage, 1);
    return false;
}

// A form without changes closes with no question and isn't tracked. Only a confirmed discard
// counts as a cancel.
bool MayCancel(FormWinTag* form, CName& name) {
    if (!name.IsEditDataDirty(CName::GetNameEditStateFromFormWin(form))) return true;
    if (!Ask(cancelTitle, Text(Strings::questions, cancelQuestion), {keepEditing, discard}))
        return false;
    Track("CANCEL_BUTTON_CLICKED", name);
    return true;
}

void OpenArticleAboutITIN() {
    std::string address = FileSystem::DCE::GetValue2("Help", "RedirectAddress");
    // The configured address wins, and the built-in one serves when it is empty. The article is
    // appended as a query, so a configured address mustn't have a query of its own.
    if (address.empty()) address = "https://help.orvanta.example/redirect";
    CCommandAndArgs browser{"ovw:ovbrowser"};
    browser.arguments.PutString("url", address + "?OVURL_ID=article000210");
    browser.arguments.PutString("external", "y");
    ExecuteCommand(browser);
}

// False when the button isn't to do what it stands for.
bool OnClicked(FormWinTag* form, CName& name, short button) {
    switch (button) {
        case buttonOK:
        case buttonNext:
            return MaySave(form, name);
        case buttonCancel:
            return MayCancel(form, name);
        // Help and the link below answer true after their own work, so CommonEmployeeProc gets
        // these clicks too.
        case buttonHelp: {
            Track("HELP_BUTTON_CLICKED", name);
            LaunchNameFormHelp(form->help.c_str());
            return true;
        }
        case itinLink:
            Track("ITIN_LINK_CLICKED", name);
            OpenArticleAboutITIN();
            return true;
        default:
            return true;
    }
}

// What value points to depends on the field: characters for the tax number, a DateType32 for the
// dates and a StateType for the state. A new case must read it as the type that its field sends.
// Fields without a case are accepted unread.
bool MayEnter(FormWinTag* form, CName& name, short field, const void* value) {
    // A function rather than a value, so that the pointer is read as a date only in the cases
    // where it is one.
    const auto date = [=] { return *static_cast<const DateType32*>(value); };
    long error = 0;
    Util::TString holder;
    ResultCode result = Result::ok;
    switch (field) {
        case ssnField:
            result = name.IsTaxIDValidAndUnique(static_cast<const char*>(value), error, holder);
            break;
        case birthDate:
            // A null date isn't checked, which lets the user clear the field.
            if (date() != NullDate) result = name.ValidateDobAndCheckIfInFuture(date(), error);
            break;
        case hireDate:
            // A result other than zero from ValidateHireDate refuses the date. This returns
            // directly and so passes by the message below.
            return !name.ValidateHireDate(date());
        case homeState:
            // Unlike the other cases, this one already sets the state in the name, and TakenOrTold
            // turns the setter's result into the answer.
            return TakenOrTold(
                name, {name.SetState(*static_cast<const OvEnumerations::StateType*>(value))}, form);
    }
    if (!Result::Failed(result)) return true;
    ShowFieldValidationErrorMessage(field, error, holder);
    // The field is selected again with its whole content, so that typing replaces the refused
    // value.
    FormWinSelectObj(form, field, selectAll);
    return false;
}

}  // namespace

// Only eligibility decides which form is used. If the preference can't be stored, that is logged
// and the form is still chosen.
bool ChooseRequiredInfoEmployeeForm() {
    if (!Service().IsCompanyEligibleForEmployeeRequiredInfo()) return false;
    if (Service().SetCompanyPrefForEmployeeRequiredInfo().Failed()) {
        Util::Ops::Log(Util::Ops::warning,
                       "Failed to set company preference for employee required info");
    }
    return true;
}

// The element must be a CName and the edit state a CNameEditStateType, as both are cast unchecked.
// The three sub-forms get the same edit data as the form, so they all work on one element and one
// state. The result is null if the window can't be created.
FormWinTag* CreateRequiredInfoEmployeeForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    constexpr FormColor lightGrey = 0xF4F4F4;
    auto& name = static_cast<CName&>(*edit->element);
    auto& state = *static_cast<CNameEditStateType*>(edit->editState);
    std::vector<FormBinding> bindings = GetCommonEmployeeBindings(name, state);
    bindings.insert(
        bindings.end(),
        {{employeeTabs, EmpEditTabRequiredInfoProc},
         {hireDate, EmployeeBinders(CPayrollEmployee::DownCast(name))(&EmpType::hireDate)},
         {requiredContacts, RequiredInfoContactSubFormProc, edit},
         {otherContacts, AdditionalInfoContactSubFormProc, edit},
         {requiredInfoEmploymentHost, EmploymentRequiredInfoMainSubFormProc, edit}});
    FormWinTag* form = FormWinCreate(
        GetOVListsInstance(), requiredInfoForm, EditRequiredInfoEmployeeProc, name.GetDiskDataPtr(),
        name.GetRecNum(), parent, 0, 0, edit, modal, nullptr, bindings);
    if (!form) return nullptr;

    FormColor fields = 0, background = 0;
    GetDefaultFormColours(fields, background);
    FormMgrSetColors(form, fields, background);
    FormMgrSetObjColor(form, employeeTabs, lightGrey);
    return form;
}

// The hints are only switched on here. Their texts come from GetRequiredInfoFieldCueText when the
// form asks with formGetHint.
void RequiredInfoEmployeeOnFormCreate(CName* name, FormWinTag* form) {
    NameFormSteps(*name).EmployeeOnFormCreate(form);
    FOTabSetTextColor(form->Find(employeeTabs), requiredInfoPage, colorText);
    FormWinEnableObjHint(form, streetField);
    FormWinEnableObjHint(form, secondStreet);
}

void InitRequiredInfoEmployeeForm(CName* name, FormWinTag* form, short view) {
    NameFormSteps(*name).BeginEditForm(form, view);
    if (name->IsNew()) {
        Track("ADD_EMPLOYEE_INITIATED", *name);
    } else {
        // Taken while the form is being opened, before the user can change anything, because it is
        // the starting point for the comparison after a save.
        const bool isMissing = LacksRequiredInfo(form);
        Track("EDIT_EMPLOYEE_INITIATED", *name,
              std::string("OLDMANDATORYINFOMISSING=") + (isMissing ? "Yes" : "No") + "; ");
        // TrackRequiredInfoEmployeeSaved reads this mark under the same condition, so the two must
        // be changed together.
        if (!Service().IsCompanyNTTFForEmployeeRequiredInfo()) {
            name->SetRequiredInfoWasMissing(isMissing);
        }
    }
    FormWinSetObjTitle(form, employeeNameText, name->GetName());
    SetupRequiredInfoEmployeeFields(name, form);
    NameFormSteps(*name).InitMainTabset(form);
    // Only a new employee is sent to the required page. For an existing one the tab stays as
    // InitMainTabset left it.
    if (name->IsNew()) name->ChooseEmployeeFormTab(form, requiredInfoPage, 0);
    Show(form, true, billingRateLabel, billingRateField);
    NameFormSteps(*name).FinishEditForm(form, view);
}

void SetupRequiredInfoEmployeeFields(CName* name, FormWinTag* form) {
    constexpr int buttons = 32500, saveAndClose = 32501;
    NameFormSteps(*name).EmployeeInitEditForm(form);
    // The hire date is set up in the sub-form of the employment page, which has a form manager of
    // its own. Without a handle this step is left out. The date is only shown there, since it is
    // entered on the required page.
    if (FormMgrTag* details = SubFormGetFormMgrHandle(form->Find(employmentPage))) {
        FormWinSetObjFormat(details, hireDate, longYearFormat, 1);
        FormWinDisableObj(details, hireDate);
    }
    const Util::TString title(GetOVListsInstance(), buttons, saveAndClose);
    FormWinSetObjTitle(form, buttonOK, title.c_str());
}

// Handles its own events first and passes on whatever it hasn't answered. The meaning of the data
// varies with the event: lData2 points to the value entered, and lData1 to the buffer for a hint.
// A 1 ends an entry as refused or a hint as supplied, and clickStay holds back the button's
// action.
std::int64_t EditRequiredInfoEmployeeProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                          short objectId, std::int64_t lData1,
                                          std::int64_t lData2) {
    CName& name = *CName::GetNameFromFormWin(form);
    // Read before the event is handled, because a save can turn a new name into an existing one
    // and the tracking needs to know which it was.
    const bool wasNew = name.IsNew();
    switch (event) {
        case formCreated:
            if (EmployeeManagement::SubscriptionDrivenBehaviors().HasActivatedWorkersComp()) {
                TrackWorkersCompLink("EMPEDIT_WC_GROWDATA");
            }
            break;
        case formFieldEntered:
            if (!MayEnter(form, name, objectId, reinterpret_cast<const void*>(lData2))) return 1;
            break;
        case formClicked:
            if (!OnClicked(form, name, objectId)) return clickStay;
            break;
        case formGetHint:
            if (GetRequiredInfoFieldCueText(reinterpret_cast<char*>(lData1), objectId)) return 1;
            break;
        default:
            break;
    }
    const std::int64_t answer = CommonEmployeeProc(form, event, object, objectId, lData1, lData2);
    // An answer of 0 means that the common code didn't object to the save, so only then is it
    // tracked.
    if (event == formSave && answer == 0) TrackRequiredInfoEmployeeSaved(&name, form, wasNew);
    return answer;
}

// Coming to the employment page refreshes the asterisk, as the work state or the title may have
// changed meanwhile. The answer is 1 only if the mandate is enabled and the refresh failed. With
// the mandate disabled, the refresh isn't even tried and the answer is 0.
std::int64_t EmpEditTabRequiredInfoProc(FormWinTag* form, TabMsgType message, short tab) {
    if (message == tabActivates && tab == employmentInfoPage) {
        return Service().GetJobTitleHelper().IsJobTitleMandateEnabled() &&
               !HideShowJobTitleAsterisk(form);
    }
    return EmpEditTabProc(form, message, tab);
}

// The outer tab is switched before the inner one, and the inner one only if the outer came to the
// front. A missing inner set is reported after that switch, so false can still leave the outer tab
// changed.
bool ActivateEmploymentInfoTab(FormWinTag* form) {
    const std::string noHandle = "ActivateEmploymentInfoTab: Could not get handle for ";
    FormObjTag *tabs = form->Find(employeeTabs), *inner = form->Find(employmentTabs);
    if (!tabs) return Fail(noHandle + "NE_EMPCARDS");
    const bool isInFront = FOTabSetActiveTab(tabs, employmentInfoPage, 1);
    if (!inner) return Fail(noHandle + "NE_EMPLOYMAIN_SUBTABSET");
    return isInFront && FOSubTabSetActiveTab(inner, employmentPage, 0);
}

// The result says whether the asterisk could be updated, not whether it is visible. Each handle is
// checked in turn and a missing one is logged by its own text.
bool HideShowJobTitleAsterisk(FormWinTag* form) {
    if (!form) return Fail("HideShowJobTitleAsterisk: hFormWin is null");
    const FormObjTag* page = form->Find(employmentPage);
    if (!page) return Fail("HideShowJobTitleAsterisk: hSubForm is null");
    FormMgrTag* details = SubFormGetFormMgrHandle(page);
    if (!details) return Fail("HideShowJobTitleAsterisk: hSubFormMgr is null");
    const CName* name = CName::GetNameFromFormWin(form);
    if (!name) return Fail("HideShowJobTitleAsterisk: pcName is null");
    const auto& mandate = Service().GetJobTitleHelper();
    // The employee's data are read before the cast that uses them. If that fails, the asterisk is
    // hidden and the result is still true.
    Show(details,
         name->ReadEmployeeData() && mandate.IsEmployeeWorkStateInDCEAndMissingJobTitle(
                                         CPayrollEmployee::DownCast(*name), mandate.forMarking),
         jobTitleAsterisk);
    return true;
}

// The text must have room for hintSize characters. False leaves it untouched, and the caller then
// lets the common code answer.
bool GetRequiredInfoFieldCueText(char* text, short field) {
    static constexpr std::pair<short, const char*> cues[] = {
        {streetField, "Address line 1"}, {secondStreet, "Address line 2"},
        {firstNameField, "First"},       {middleNameField, "M.I"},
        {lastNameField, "Last"},         {salutationField, "Title"}};
    for (const auto& [id, cue] : cues) {
        if (id != field) continue;
        StoreText(text, hintSize, cue);
        return true;
    }
    return false;
}

// The error is itself the number of the text, with the holder filled in. For a tax number with
// error 7013, the title is 7012 and the text 7013.
void ShowFieldValidationErrorMessage(short field, long error, const Util::TString& holder) {
    constexpr int nineDigits = 386;
    // This code belongs to the tax number check and isn't a number in Strings::questions, so it
    // needs its own text before the general way below.
    if (error == TaxNumberResult::ssnDigits) {
        return OVWarnMsgWithHelpO("Warning", Text(Strings::refusals, nineDigits).c_str(), "");
    }
    // The birth date is tested first, because its title doesn't depend on the error. An error that
    // fits none of the cases gets an empty title.
    const std::string title = field == birthDate    ? Text(Strings::questions, birthDateTitle)
                              : error == invalidSSN ? Text(Strings::questions, invalidSSNTitle)
                              : error == takenSSN   ? Text(Strings::questions, takenSSNTitle)
                                                    : "";
    OVWarnMsgWithHelpO(title.c_str(),
                       Text(Strings::questions, static_cast<int>(error), holder.c_str()).c_str(),
                       "");
}

// Called only after a successful save. Nothing is tracked if the name is gone or its employee data
// can't be read.
void TrackRequiredInfoEmployeeSaved(CName* name, FormWinTag* form, bool wasNew) {
    if (name->IsGone() || !name->ReadEmployeeData()) return;
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*name);
    const bool isMissing = LacksRequiredInfo(form);
    std::string parameters;
    // Each call appends one pair, such as "PHONETRACKING=PHONE_ADDED; ".
    const auto add = [&](const char* key, bool holds, const char* yes, const char* no) {
        parameters += std::string(key) + "=" + (holds ? yes : no) + "; ";
    };
    // Looking at the first character is enough: an empty text starts with the terminating zero and
    // counts as not added.
    add("PHONETRACKING", *name->GetTel1(), "PHONE_ADDED", "NO_PHONE_ADDED");
    add("EMAILTRACKING", *name->GetEmail(), "EMAIL_ADDED", "NO_EMAIL_ADDED");
    add("RELEASEDATE", employee.GetReleaseDate().IsSet(), "RELEASE_DATE_ADDED",
        "NO_RELEASE_DATE_ADDED");
    add("LASTDATEWORKED", employee.HR().lastDateWorked.IsSet(), "ADDED", "NOT_ADDED");
    add("LASTDATEONBENEFITS", employee.HR().lastDateOnBenefits.IsSet(), "ADDED", "NOT_ADDED");
    add("MANDATORYINFOMISSING", isMissing, "Yes", "No");
    Track(wasNew ? "EMP_ADD_SAVED" : "EMP_EDIT_SAVED", *name, parameters);

    if (wasNew || Service().IsCompanyNTTFForEmployeeRequiredInfo()) return;
    // Completed means missing at opening and no longer missing now. The event is sent in either
    // case, with FALSE when nothing was missing before or something still is.
    const bool isCompleted = name->WasRequiredInfoMissing() && !isMissing;
    Track("EXISTING_EMP_EDIT_COMPLETE", *name,
          std::string("INCOMPLETETOCOMPLETE=") + (isCompleted ? "TRUE" : "FALSE") + ";");
}
