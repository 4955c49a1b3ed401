/*
 * Makes five values of an employee's payroll data readable as fields of the employees' dictionary.
 * PayrollRegisterComponent hands one PayrollComponent to the registry; InitEntries declares its
 * fields as computed, and GetString finds a value by instantiating the name and reading it through
 * CPayrollEmployee. No value is kept here, so a new field needs a number in PayrollField, an entry
 * in InitEntries and a case in GetString.
 */
#include "platform/wageworks/payroll_fields.h"

#include "platform/hostframe/rights.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/wagedepot/module.h"
#include "platform/wageworks/payroll_employee.h"

using namespace PayrollField;

namespace {

class PayrollComponent final : public CElComponent {
  public:
    explicit PayrollComponent(EdListTag* names)
        : CElComponent(dictionary, component, stateWorked, GetOVPInstance(), names, 3) {}

    bool InitEntries() override {
        return Declare({
            {.field = hireDate, .type = dictDate, .at = computed, .label = "Hire Date"},
            {.field = releaseDate, .type = dictDate, .at = computed, .label = "Release Date"},
            {.field = salary, .type = dictAmount, .at = computed, .label = "Salary"},
            {.field = stateLived, .type = dictText, .at = computed, .label = "State Lived"},
            {.field = stateWorked, .type = dictText, .at = computed, .label = "State Worked"},
        });
    }

    using CElComponent::GetString;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        // The view below only points to this element, so `name` has to live until the value has
        // been appended.
        const auto name = EdListInstantiateClass(m_list, recNum, featurePlain);
        const auto* holder = dynamic_cast<const EmployeeHolder*>(name.get());
        // In both cases the bucket is left as it was: the field comes out empty, not as an error.
        if (!holder || !PasswordShowPayrollData()) return;
        const CPayrollEmployee employee = CPayrollEmployee::DownCast(*holder);
        switch (field) {
            case hireDate:
                return Append(employee.GetHireDate(), flags, format, bucket);
            case releaseDate:
                return Append(employee.GetReleaseDate(), flags, format, bucket);
            case salary:
                return Append(employee.GetSalary(), flags, format, bucket);
            case stateLived:
                // The state is held as a number and appended by its name, so `flags` and `format`
                // have no effect on it.
                return bucket->AppendText(StateNameFromStateType(employee.GetStateLived()));
            case stateWorked:
                return bucket->AppendText(StateNameFromStateType(employee.GetStateWorked()));
        }
    }
};

}  // namespace

void PayrollRegisterComponent(EdListTag* names) {
    if (ComponentIsRegistered(dictionary, component)) return;
    ElDictRegisterComponent(new PayrollComponent(names));
}
