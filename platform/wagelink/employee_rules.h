// What the payroll service demands of employees. Whoever talks to the service writes it into the
// company file; a new file demands nothing. A function that restricts answers true when it forbids.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/wageworks/payroll_employee.h"

struct PayrollServiceRules {
    // As the file has them. While it can't be read, nothing that the service may keep is changed.
    static PayrollServiceRules Get();
    static Util::Status Change(const std::function<void(PayrollServiceRules&)>& change);

    // What the service calls the company.
    std::string psid;
    // Once the service has reported them, only it can change them.
    bool keepsNames = false;
    bool keepsSSNs = false;
    bool needsAddress = false;
    bool needsSSN = false;
    // The service finds out itself where an employee works.
    bool setsStateWorked = false;
    // Employees are edited in the form that gathers what the service requires; and that form has
    // been opened.
    bool asksForRequiredInfo = false;
    bool usesRequiredInfo = false;
    // The company has had that form from its start, so that no employee may lack anything.
    bool isNewCompany = false;
    // Those in which it files taxes; empty for all.
    std::set<OvEnumerations::StateType> states;
    // The forms of each state that ask for an employee's job title.
    std::map<OvEnumerations::StateType, std::string> formsWithJobTitle;
};

std::string GetPsid();
enum PayrollRestriction : int { serviceSetsStateWorked = 3 };
bool DoRestrictionsApply(PayrollRestriction restriction);
// Whether the service hasn't been sent the employee yet.
bool WagelinkEmployeeIsNew(const CPayrollEmployee& employee);

// Tells the person. What the service needs of an employee is gathered in the form of a new one.
bool PSRestrictEditBeforeChangeNameType();
bool PSRestrictEmployeeNameChange(bool isChanged);
// A number that is only applied for, or missing, can always be filled in.
bool PSRestrictEmployeeSSNChange(bool isChanged, const char* before);
bool PSRestrictEmployeeSSNNotEmpty(const char* number);
bool PSRestrictEmployeeAddress(const char* street, const char* city, const char* state,
                               const char* zip);
// Where more than a name is needed, an employee can't be added from a field.
bool PSRestrictOrvaAddEmployee();
// Tells the person.
bool PSRestrictEmployeeHireReleaseDates(DateType32 hired, DateType32 released);
// No taxes are filed for an owner.
bool PSRestrictEmployeeState(int employeeType, OvEnumerations::StateType state);

// These warn of two dates that are in the wrong order, unless one of them isn't set.
void HrWarnEmployeeHireOrigHireDates(DateType32 hired, DateType32 firstHired);
void HrWarnEmployeeLeaveDates(DateType32 start, DateType32 back);

class EmployeeJobTitleFieldMandateHelper {
  public:
    // The field of a title that is required is marked as that also once it is filled in.
    enum Feature : int { forSaving = 1, forMarking = 2 };

    bool IsJobTitleMandateEnabled() const;
    bool IsEmployeeWorkStateInDCEAndMissingJobTitle(const CPayrollEmployee& employee,
                                                    Feature feature) const;
    std::string GetStateFormListAsString(OvEnumerations::StateType state) const;
    // 0 when the person wants to enter the title now, or is only told that it is missing.
    int ShowPopup(bool asks, const char* state, const std::string& forms) const;
};

// An employee as the rules of required information need to know it, with what lies in its name.
struct EmployeeRequiredInfo {
    CPayrollEmployee employee;
    bool isNew = false;
    std::string first, last, ssn, street, city, zip;
    OvEnumerations::StateType state{};
    DateType32 born;
    bool isSSNInvalid = false;
    // Another employee with the same number.
    std::string ssnHolder;
};

class EmployeeMandatoryFieldHelper {
  public:
    enum ValidationStatus : int {
        complete = 1,
        invalidValues = 2,
        ssnIsTaken = 3,
        valuesRequired = 4,
        valuesMissing = 5,  // and may be entered later
        jobTitleMissing = 6,
    };

    static EmployeeMandatoryFieldHelper& GetInstance();

    bool IsCompanyEligibleForEmployeeRequiredInfo() const;
    Util::Status SetCompanyPrefForEmployeeRequiredInfo() const;
    // Whether it has been asked for this information since its file was new.
    bool IsCompanyNTTFForEmployeeRequiredInfo() const;
    // The names of the fields; none for an employee that is complete.
    std::vector<std::string> GetRequiredFieldsMissingListForEmployee(
        const EmployeeRequiredInfo& info) const;
    // `what` names the fields concerned, or who has the same number.
    ValidationStatus GetEmpFieldsValidationStatus(const EmployeeRequiredInfo& info,
                                                  std::string& what) const;

    const EmployeeJobTitleFieldMandateHelper& GetJobTitleHelper() const { return m_jobTitles; }
    // Tells the tracking service, where there is one, what became of a reminder.
    void TrackEmployeeRequiredInfo(const char* event, const char* place, int recNum, bool isHidden,
                                   const char* text) const;

  private:
    EmployeeJobTitleFieldMandateHelper m_jobTitles;
};
