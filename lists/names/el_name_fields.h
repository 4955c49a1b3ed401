// The field dictionaries of names: one for all names and one for each type, beside which customers,
// vendors and employees have their custom fields. The tables are in el_name_fields.cpp.
#pragma once

// Their numbers among the dictionaries. Each describes the view with its number less two.
namespace NameDictionary {
inline constexpr short names = 2, customers = 3, vendors = 4, employees = 5, others = 6;
}

// These register what isn't registered yet. False when the engine refuses a component.
void NameRegisterComponent();
unsigned char CustRegisterComponent();
unsigned char VendRegisterComponent();
unsigned char EmpRegisterComponent();
