// What the payroll service demands of employees. The application says it when it learns what the
// company has subscribed to; without a service nothing is demanded. A function that restricts
// answers true when it forbids.
#pragma once

#include <map>
#include <set>
#include <string>

#include "platform/wageworks/payroll_employee.h"

struct PayrollServiceRules {
    static PayrollServiceRules& Get();

    // What the service calls the company.
    std::string psid;
    // Once the service has reported them, only it can change them.
    bool keepsNames = false;
    bool keepsSSNs = false;
    bool needsAddress = false;
    bool needsSSN = false;
    // The service finds out itself where an employee works.
    bool setsStateWorked = false;
    // Those in which it files taxes; empty for all.
    std::set<OvEnumerations::StateType> states;
    // The forms of each state that ask for an employee's job title.
    std::map<OvEnumerations::StateType, std::string> formsWithJobTitle;
};

bool PSRestrictEmployeeNameChange(bool isChanged);
// A number that is only applied for, or missing, can always be filled in.
bool PSRestrictEmployeeSSNChange(bool isChanged, const char* before);
bool PSRestrictEmployeeSSNNotEmpty(const char* number);
bool PSRestrictEmployeeAddress(const char* street, const char* city, const char* state,
                               const char* zip);
// Tells the person.
bool PSRestrictEmployeeHireReleaseDates(DateType32 hired, DateType32 released);
// No taxes are filed for an owner.
bool PSRestrictEmployeeState(int employeeType, OvEnumerations::StateType state);

class EmployeeJobTitleFieldMandateHelper {
  public:
    bool IsJobTitleMandateEnabled() const;
    bool IsEmployeeWorkStateInDCEAndMissingJobTitle(const CPayrollEmployee& employee) const;
    std::string GetStateFormListAsString(OvEnumerations::StateType state) const;
    // 0 when the person wants to enter the title now.
    int ShowPopup(const char* state, const std::string& forms) const;
};

class EmployeeMandatoryFieldHelper {
  public:
    static EmployeeMandatoryFieldHelper& GetInstance();

    const EmployeeJobTitleFieldMandateHelper& GetJobTitleHelper() const { return m_jobTitles; }
    // Tells the tracking service, where there is one, what became of a reminder.
    void TrackEmployeeRequiredInfo(const char* event, const char* place, int recNum, bool isHidden,
                                   const char* text) const;

  private:
    EmployeeJobTitleFieldMandateHelper m_jobTitles;
};
