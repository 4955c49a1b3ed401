#include "platform/toolbench/exchange_rate.h"

#include <cstdio>

std::string RateToString(float rate) {
    if (IsNoRate(rate)) return {};
    char text[64];
    return {text, static_cast<std::size_t>(
                      std::snprintf(text, sizeof text, "%.6f", static_cast<double>(rate)))};
}
