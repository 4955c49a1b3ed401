// The texts that records of older company files are given where they lack one.
#pragma once

#include "platform/frontdesk/texts.h"

inline std::string GetEmployeeConversionText(int entry) {
    constexpr int conversionTexts = 200;
    return Text(conversionTexts, entry);
}
