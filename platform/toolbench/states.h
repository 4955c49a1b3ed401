// The states and territories that addresses and payroll taxes know, by number and by postal code.
#pragma once

#include <cstdint>

namespace OvEnumerations {
// From 1 on, in the order of the table in states.cpp. Company files hold these numbers.
enum StateType : std::int32_t { STATE_NONE = 0 };
}  // namespace OvEnumerations

// The two letters of a state, and what it is called; an empty text for a number that is none.
const char* StateNameFromStateType(OvEnumerations::StateType state);
const char* GetWholeNameOfState(OvEnumerations::StateType state);
// Takes the two letters, also as "N.Y.", or the whole name, whether capital or small.
OvEnumerations::StateType GetStateTypeFromString(const char* text);
