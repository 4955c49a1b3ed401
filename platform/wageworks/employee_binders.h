// Binds the fields of a form to an employee's data. What is entered there is an edit of the name.
#pragma once

#include "platform/formsmith/function_binders.h"
#include "platform/formsmith/pick_list.h"
#include "platform/wageworks/payroll_employee.h"

template <class T>
void AssignMember(T& member, const T& value) {
    if constexpr (std::is_array_v<T>) {
        std::memcpy(member, value, sizeof(T));
    } else {
        member = value;
    }
}

class EmployeeBinders {
  public:
    explicit EmployeeBinders(CPayrollEmployee employee) : m_employee(employee) {}

    // A member of either block.
    template <class T, class Block>
    FunctionBinder<T>* operator()(T Block::*member) const {
        return Bind<T, Block>([=](auto& block) -> auto& { return block.*member; });
    }
    // An entry of one that is an array.
    template <class T, std::size_t count, class Block>
    FunctionBinder<T>* operator()(T (Block::*member)[count], int index) const {
        return Bind<T, Block>([=](auto& block) -> auto& { return (block.*member)[index]; });
    }
    // One that names an element of the list.
    template <class Block>
    AnyElementBinder* Naming(OvEnumerations::EdListTypeType list,
                             std::int32_t Block::*member) const {
        const std::shared_ptr<FunctionBinder<std::int32_t>> number((*this)(member));
        return NewRecNumBinder(
            list, [=] { return number->Get(); },
            [=](int recNum) { return number->Set(recNum, {}); });
    }

  private:
    template <class T, class Block, class Find>
    FunctionBinder<T>* Bind(Find find) const {
        return new FunctionBinder<T>(
            [find, employee = m_employee]() -> const T& {
                if constexpr (std::is_same_v<Block, EmpType>) {
                    return find(employee.Payroll());
                } else {
                    return find(employee.HR());
                }
            },
            [find, employee = m_employee](const T& value) mutable {
                const auto edit = [&](Block& block) { AssignMember(find(block), value); };
                if constexpr (std::is_same_v<Block, EmpType>) {
                    return employee.EditPayroll(edit);
                } else {
                    return employee.EditHR(edit);
                }
            });
    }

    CPayrollEmployee m_employee;
};

// The states by their two letters, and the pay periods; each after an empty entry for none.
std::unique_ptr<PickListTag> NewStateChoices();
std::unique_ptr<PickListTag> NewPayPeriodChoices();
