// The string lists and pick lists of the payroll's module. They are read with Text, as those of the
// main window are.
#pragma once

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/wagedepot/module.h"

namespace Strings {
inline constexpr int payrollLabels = 10100;
inline constexpr int payrollWorking = 10130;
inline constexpr int payrollNames = 10140;
inline constexpr int payrollNotes = 10175;
inline constexpr int payrollRefusals = 10200;
}  // namespace Strings

// The states by their two letters.
inline constexpr short statePickList = 1650;

inline void WarnOfPayroll(short entry) {
    OVWarnMsgO(Text(Strings::payrollRefusals, entry).c_str());
}
