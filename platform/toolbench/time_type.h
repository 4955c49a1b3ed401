// A length of time, such as the hours of vacation that somebody has left.
#pragma once

#include <cmath>
#include <cstdio>
#include <string>

struct TimeType {
    double minutes = 0;

    // As 7:05 or -0:30, and as 0.0385 hours where whole minutes would round it.
    std::string GetDisplayableTime() const {
        constexpr double lastDigit = 60 / 100'000.0;
        const long whole = std::lround(std::abs(minutes));
        const char* sign = minutes < 0 ? "-" : "";
        char text[32];
        if (std::abs(std::abs(minutes) - static_cast<double>(whole)) < lastDigit / 2) {
            std::snprintf(text, sizeof text, "%s%ld:%02ld", sign, whole / 60, whole % 60);
            return text;
        }
        std::snprintf(text, sizeof text, "%.5f", minutes / 60);
        const std::string hours = text;
        return hours.substr(0, hours.find_last_not_of('0') + 1);
    }
};
