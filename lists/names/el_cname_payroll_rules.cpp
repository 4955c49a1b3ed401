// What payroll and the payroll service ask of an employee who is saved, and where the employee's
// form leads a person who has to mend it.
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_name.h"
#include "lists/names/name_form_objects.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/tax_numbers.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/employee_editors.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

bool IsEmployeeForm(const FormWinTag* form) { return form && form->id == employeeForm; }

bool Differ(const char* a, const char* b) { return std::strcmp(a, b) != 0; }

bool HaveOtherNameParts(const CName& name, const CName& old) {
    return Differ(name.GetFirst(), old.GetFirst()) || Differ(name.GetMi(), old.GetMi()) ||
           Differ(name.GetLast(), old.GetLast());
}

ResultCode CheckRestrictedChanges(const CName& name, const CName& old) {
    if (PSRestrictEmployeeNameChange(HaveOtherNameParts(name, old))) {
        return NameResult::serviceKeepsName;
    }
    return PSRestrictEmployeeSSNChange(Differ(name.GetTaxID(), old.GetTaxID()), old.GetTaxID())
               ? NameResult::serviceKeepsSSN
               : Result::ok;
}

// Without a street, the line below the employee's name is that of the city.
bool IsAddressRefused(const CName& name, const std::string& state) {
    const std::string city = name.GetListCity(), zip = name.GetListZip();
    AddressLine street, second;
    GetFormalStreetAddr(name.GetAddr(1), name.GetAddr(2), name.GetAddr(3), city.c_str(),
                        state.c_str(), zip.c_str(), street, second);
    return PSRestrictEmployeeAddress(street, city.c_str(), state.c_str(), zip.c_str());
}

// False when another employee has the number, and the person doesn't want that.
bool AcceptsDuplicateSSN(const CName& name) {
    constexpr int question = 2104, title = 2105;
    const SSNType number(name.GetTaxID());
    if (!*name.GetTaxID() || number.IsAppliedFor()) return true;
    char own[sizeof(NameFields::taxID)], others[sizeof own];
    name.GetDigitsOnly(name.GetTaxID(), own);
    std::string holder;
    const bool isTaken = AnyElement<CName>(name.GetView(), [&](const CName& other) {
        holder = other.GetName();
        return other != name && !Differ(name.GetDigitsOnly(other.GetTaxID(), others), own);
    });
    return !isTaken || OVConfirmMsgO(Text(Strings::furtherRefusals, title).c_str(),
                                     Text(Strings::furtherRefusals, question, holder).c_str());
}

bool IsInRefusedState(const CPayrollEmployee& employee) {
    const DateType32 released = employee.GetReleaseDate();
    if (released != NullDate && released.year < GetSystemDate().year &&
        PSTestServiceStatus(PayrollService::assisted, PayrollService::checksEmployees)) {
        return false;
    }
    return PSRestrictEmployeeState(employee.GetEmployeeType(), employee.GetStateLived()) ||
           PSRestrictEmployeeState(employee.GetEmployeeType(), employee.GetStateWorked());
}

ResultCode CheckDirectDeposits(const CPayrollEmployee& employee) {
    const int count = employee.GetUseDirDep() ? employee.GetNumDirDep() : 0;
    for (int index = 0; index < count; ++index) {
        const ResultCode result = employee.ValidateDirDepAccnt(employee.GetDirDepAcct(index));
        const bool takesTheRest = result == EmployeeResult::depositWithoutAmount &&
                                  index == count - 1 && count <= EmpType::mostDirectDeposits;
        if (Result::Failed(result) && !takesTheRest) return result;
    }
    return Result::ok;
}

// The entry of a local tax says which law its item follows.
ResultCode UpdateLocalities(CPayrollEmployee& employee) {
    std::vector<CEmpLocalPayItem> taxes = employee.Payroll().localItems;
    for (CEmpLocalPayItem& tax : taxes) {
        const CCPayItem item(tax.payItem, featurePlain);
        if (item.IsValid()) tax.locality = item.GetLocality();
    }
    if (taxes == employee.Payroll().localItems) return Result::ok;
    return employee.EditPayroll([&](EmpType& payroll) { payroll.localItems = taxes; });
}

// The lists of payroll show the amount of the first salary among the earnings.
void UpdateSalary(CPayrollEmployee& employee) {
    employee.CleanTable();
    BalType salary = noAmount;
    for (const CEmpPayItem& earnings : employee.Payroll().earnings) {
        const CCPayItem item(earnings.payItem, featurePlain);
        if (item.IsNotValid() || item.GetPayItemType() != PAYITEM_SALARY) continue;
        salary = earnings.amount;
        break;
    }
    if (BalPickyCompare(salary, employee.GetSalary()) != 0) employee.SetSalary(salary);
}

// Whether the person wants to enter now what a new employee's payroll lacks.
bool WantsToSetUp(int title, const std::string& text) {
    constexpr int now = 529, later = 530;
    return ShowMessage({ScreenMessage::question,
                        Text(Strings::payroll, title),
                        text,
                        {Text(Strings::payroll, now), Text(Strings::payroll, later)},
                        1,
                        {}}) == 0;
}

// True when the person has been led to the steps of the set-up that are still open.
bool LeadsToOpenSteps(FormWinTag* form, CNameEditStateType::OfName& edited) {
    constexpr int title = 531, intro = 532, question = 533, firstStep = 534, sickAndVacation = 3;
    auto& isDone = edited.payrollStepsDone;
    std::string steps;
    for (int step = 0; step < std::ssize(isDone); ++step) {
        isDone[step] |= step == sickAndVacation ? edited.sickAndVacationEdited : edited.taxesEdited;
        if (!isDone[step]) steps += "\n" + Text(Strings::payroll, firstStep + step);
    }
    if (steps.empty() ||
        !WantsToSetUp(title, Text(Strings::payroll, intro) + steps + "\n" +
                                 Text(Strings::payroll, question)) ||
        !EdListUILock(form)) {
        return false;
    }
    if (std::ranges::find(isDone, false) == &isDone[sickAndVacation]) {
        OVPEditEmpSickVac(form);
    } else {
        OVPEditEmpTaxes(form, federalTaxesPage);
    }
    std::ranges::fill(isDone, true);
    return true;
}

// What the insurer of workers' compensation has to know.
bool HasWorkersCompData(FormWinTag* form, CName& name) {
    constexpr int noStateWorked = 2905, noFirstName = 2906, noLastName = 2907;
    if (const bool hasFirst = *name.GetFirst(); !hasFirst || !*name.GetLast()) {
        OVWarnMsgO(Text(Strings::payroll, hasFirst ? noLastName : noFirstName).c_str());
        name.ChooseEmployeeFormTab(form, personalPage, hasFirst ? lastNameField : firstNameField);
        return false;
    }
    if (CPayrollEmployee::DownCast(name).GetStateWorked() != STATE_NONE ||
        DoRestrictionsApply(serviceSetsStateWorked) || !EdListUILock(form)) {
        return true;
    }
    OVWarnMsgO(Text(Strings::payroll, noStateWorked).c_str());
    OVPEditEmpTaxes(form, stateTaxesPage);
    name.ChooseEmployeeFormTab(form, payrollPage, 0);
    return false;
}

// Offers to send a changed employee to the provider of the retirement plan.
struct SendPayrollDataPrompt final : Dialog {
    static constexpr short form = 10614, notAgainBox = 10617;

    void OnReady() override { Show(m_form, offersNotAgain, notAgainBox); }
    FormClickReturnType OnClicked(short object) override {
        if (object != buttonOK && object != buttonCancel) return clickGoOn;
        const bool sends = object == buttonOK;
        if (sends) ExecuteCommandDelayed("ovw:send_payroll_data");
        HcmHelper::TrackingForRetirePlan(sends ? "EE_SEND_TO_VELMOR" : "EE_SKIP_SEND_TO_VELMOR",
                                         "EE_CENTER", "");
        return sends ? clickSaveAndClose : clickClose;
    }

    bool offersNotAgain = false;
    unsigned char notAgain = 0;
};

}  // namespace

ResultCode CName::ValidateEmployee(FormWinTag* form, CNameEditStateType* state) {
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    const auto leadTo = [&](short page, short field, ResultCode refusal) {
        if (IsEmployeeForm(form)) ChooseEmployeeFormTab(form, page, field);
        return refusal;
    };
    ResultCode refusal = Result::ok;
    const auto refuses = [&](ResultCode verdict) { return Result::Failed(refusal = verdict); };

    if (form && state) SetState(state->edited.state);
    const CName* old = GetOldName();
    // A stored name may have been put together by an earlier rule.
    const bool isRenamed =
        !old || Differ(GetName(), old->GetName()) || HaveOtherNameParts(*this, *old);
    if (!form && isRenamed && !PayrollServiceDownloadingData() &&
        ComposeEmployeeName(*this) != GetName()) {
        return NameResult::nameDiffersFromParts;
    }
    if (old && state && refuses(CheckRestrictedChanges(*this, *old))) return refusal;
    if (IsAddressRefused(*this, Read(PLACE_OF(state)))) {
        return leadTo(addressPage, streetField, NameResult::serviceRefusesAddress);
    }

    const SSNType number(GetTaxID());
    if (const bool isMissed = PSRestrictEmployeeSSNNotEmpty(GetTaxID());
        isMissed || !number.Verify(true)) {
        if (form) ChooseEmployeeFormTab(form, personalPage, ssnField);
        return isMissed ? NameResult::serviceRefusesSSN : NameResult::ssnMalformed;
    }
    if (const std::string usual = number.Format(); usual != GetTaxID()) {
        Write(placeOfTaxID, usual.c_str());
    }
    if (form && !AcceptsDuplicateSSN(*this)) return Result::fail;

    // Elsewhere than in the form, taxes that aren't set up don't hold up the save.
    if (IsNotNew() && !PayrollServiceDownloadingData() && IsEmployeeForm(form) &&
        refuses(employee.ValidateTaxSetup())) {
        return leadTo(payrollPage, 0, refusal);
    }
    if (IsInRefusedState(employee)) {
        if (IsEmployeeForm(form) && EdListUILock(form)) {
            OVPEditEmpTaxes(form, federalTaxesPage);
            if (state) state->edited.taxesEdited = true;
        }
        return leadTo(payrollPage, 0, NameResult::serviceRefusesState);
    }
    if (refuses(PSRestrictExcludedStates(employee.GetStateLived())) ||
        refuses(PSRestrictExcludedStates(employee.GetStateWorked())) ||
        refuses(CheckDirectDeposits(employee)) || (form && refuses(UpdateLocalities(employee))) ||
        refuses(employee.ValidateLocalItems(employee.Payroll().localItems)) ||
        refuses(employee.ValidateFederalTaxes(employee.Payroll()))) {
        return refusal;
    }
    UpdateSalary(employee);
    if (IsNew() && IsEmployeeForm(form)) new DelayedInProductMessage("NewEmployee", 0, "XSell");
    return Result::ok;
}

bool ValidateEmployeePayroll(FormWinTag* form, CName* name, CNameEditStateType* state) {
    constexpr int payrollFeature = 41, setUpTitle = 520, setUpQuestion = 521, taxesMissing = 15070;
    if (ApproveLaunchFeature{payrollFeature, 0, false}.ApproveAll().Failed()) return true;
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*name);
    if (employee.ShouldWCRestrictionApply() && !HasWorkersCompData(form, *name)) return false;

    CNameEditStateType::OfName& edited = state->edited;
    if (PayrollIsIntegrated() && name->IsNew() &&
        ListPermissionAvailable(EL_NAME, name->GetView(), ApproveListAction::add, name, true, 0)) {
        if (employee.GetEmployeeType() == CPayrollEmployee::owner) return true;
        if (edited.payrollSeen || edited.payrollPrompted) {
            if (LeadsToOpenSteps(form, edited)) return false;
        } else {
            edited.payrollPrompted = true;
            if (WantsToSetUp(setUpTitle, Text(Strings::payroll, setUpQuestion))) {
                name->ChooseEmployeeFormTab(form, payrollPage, 0);
                return false;
            }
        }
    }
    if (employee.ValidateHasRequiredTaxes()) return true;
    OVActionMessageO(GetOVWinInstance(), taxesMissing);
    if (EdListUILock(form)) OVPEditEmpTaxes(form, federalTaxesPage);
    return false;
}

void CName::ChooseEmployeeFormTab(FormWinTag* form, short tab, short object) {
    FormObjTag* tabs = form->Find(employeeTabs);
    if (!IsEmployee() || !tabs) return;
    // The form for required information has the address, and some personal data, on its first page.
    if (const FormObjTag* first = form->Find(requiredInfoPage);
        first && (tab == addressPage || (tab == personalPage && first->content->Find(object)))) {
        tab = requiredInfoPage;
    }
    const bool isOfEmployment = tab == employmentPage || tab == leavePage || tab == terminationPage;
    FOTabSetActiveTab(tabs, isOfEmployment ? employmentInfoPage : tab, 1);
    if (isOfEmployment) {
        FormObjTag* inner = form->Find(employmentTabs);
        if (Util::Ops::Verify(inner, "hSubTabset != NULL")) FOSubTabSetActiveTab(inner, tab, 0);
    }
    if (object > 0) FormWinSelectObj(form, object, selectAll);
}

// The employee is saved all the same.
void CName::ReportMissingJobTitle(FormWinTag* form) {
    const auto& mandate = EmployeeMandatoryFieldHelper::GetInstance().GetJobTitleHelper();
    if (!mandate.IsJobTitleMandateEnabled() ||
        !PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive)) {
        return;
    }
    ResultCode answer = Result::ok;
    ValidateIfJobTitleMissing(form, &answer);
}

void CName::ValidateIfJobTitleMissing(FormWinTag* form, ResultCode* status) {
    const auto fail = [&](const std::string& what) {
        Util::Ops::Log(Util::Ops::error,
                       "CName::ValidateIfJobTitleMissing: " + what + " for PSID=" + GetPsid());
        *status = Result::fail;
    };
    CName* name = GetNameFromFormWin(form);
    if (!name) return fail("JobTitleMandate: pcName is null");
    if (!name->IsEmployee()) return fail("JobTitleMandate: cEmp is null");
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*name);
    const auto& mandate = EmployeeMandatoryFieldHelper::GetInstance().GetJobTitleHelper();
    if (!mandate.IsEmployeeWorkStateInDCEAndMissingJobTitle(employee, mandate.forSaving)) return;

    *status = Result::fail;
    const StateType worked = employee.GetStateWorked();
    if (mandate.ShowPopup(false, StateNameFromStateType(worked),
                          mandate.GetStateFormListAsString(worked)) != 0) {
        return;
    }
    FormObjTag* tabs = form->Find(employeeTabs);
    if (!tabs) return fail("Could not get handle for NE_EMPCARDS");
    FOTabSetActiveTab(tabs, employmentInfoPage, 1);
    FormObjTag* inner = form->Find(employmentTabs);
    if (!inner) return fail("Could not get handle for NE_EMPLOYMAIN_SUBTABSET");
    if (!FOSubTabSetActiveTab(inner, employmentPage, 0)) {
        Util::Ops::Log(Util::Ops::error, "CName::ValidateIfJobTitleMissing : hSubTab is null.");
    }
}

void CName::OfferToSendPayrollData(FormWinTag* form) {
    constexpr int oneTimeMessage = 2669;
    SendPayrollDataPrompt prompt;
    prompt.offersNotAgain = !HcmHelper::IsRetirePlanIntegrated();
    if (prompt.offersNotAgain &&
        (!HcmHelper::IsRetirePlanIntegrationInProgress() || OneTimeMessageAsked(oneTimeMessage))) {
        return;
    }
    prompt.RunModal(GetOVListsInstance(), prompt.form, form,
                    {{prompt.notAgainBox, &prompt.notAgain}});
    if (prompt.offersNotAgain && prompt.notAgain) SetOneTimeMessageAsked(oneTimeMessage);
}
