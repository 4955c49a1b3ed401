// The commands by which other parts of the application open the form of a new customer, and that of
// an employee who lacks what the payroll service needs. Both always answer success.
#include <cerrno>

#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/name_form_objects.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/wagelink/employee_rules.h"

using namespace OvEnumerations;

namespace {

// Both commands ask this before they make a CName.
bool SystemIsOpen() { return DBMgr::DBManager::GetActiveFileMgr() != nullptr; }

class NewCustomerCommand final : public OVCommand {
  public:
    NewCustomerCommand() : OVCommand("ovw:new_customer", "New Customer Form", "") {}

    ResultCode Execute(CArguments&, OVCommandMap&) override {
        if (!SystemIsOpen()) {
            OVWarnMsgWithHelpO("Show new customer form", "Need to open a datafile!", "");
            return Result::ok;
        }
        // There is no saved customer yet, so the record number is 0 both here and in the call that
        // opens the form.
        const CName customer(0, featurePlain);
        CNameEditStateType state(customer);
        // Set before the form opens, since the state is handed over with that call.
        state.edited.fromNewCustomerCommand = true;
        // The list is given the type plus one, not the type itself; the employee command does the
        // same.
        EdListDoEditFrom(GetNameListPtr(), NAME_CUSTOMER + 1, 0, &state);
        return Result::ok;
    }
};

class OpenEditEmpOVCommand final : public OVCommand {
  public:
    OpenEditEmpOVCommand() : OVCommand("ovw:OpenEditEmpOVCommand", "Open Edit Employee Form", "") {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        using namespace NameForm;
        // Without an open file this command ends silently, while the one for a new customer warns.
        if (!SystemIsOpen()) return Result::ok;
        long number = 0;
        // The range check keeps the cast to int below from turning a number that is too large into
        // that of another record.
        if (!arguments.GetLong("recNum", number) || !std::in_range<int>(number)) {
            Util::Ops::Log(Util::Ops::error,
                           "Failed to call Add now click, GetLastError - " + std::to_string(errno));
            return Result::ok;
        }
        const CName employee(static_cast<int>(number), featurePlain);
        // The number comes from the caller and may belong to no usable record or to a name of
        // another type. Nothing is opened or tracked then.
        if (employee.IsNew() || employee.IsGone() || employee.GetType() != NAME_EMPLOYEE) {
            return Result::ok;
        }
        EmployeeMandatoryFieldHelper::GetInstance().TrackEmployeeRequiredInfo(
            "VISUAL_CUES_UPDATE_NOW_CLICKED", "EMPLOYEE_CENTER", employee.GetRecNum(),
            employee.GetIsHidden(), "");
        // There may be no form, or one of another kind. The tab is chosen only in the form that
        // has the page for the required information.
        FormWinTag* form = EdListDoEdit(GetNameListPtr(), NAME_EMPLOYEE + 1, employee.GetRecNum());
        if (form && form->id == requiredInfoForm) {
            ChooseWindow(form);
            FOTabSetActiveTab(form->Find(employeeTabs), requiredInfoPage, false);
        }
        return Result::ok;
    }
};

// The commands are added when the notice arrives, not in a constructor of a static object, because
// C++ leaves the order of static initialization across source files open.
class CNameInitMod final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        OVCommands.Add(new NewCustomerCommand);
        OVCommands.Add(new OpenEditEmpOVCommand);
    }
} initMod;

}  // namespace
