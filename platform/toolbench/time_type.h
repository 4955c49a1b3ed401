// A length of time, such as the hours of vacation that somebody has left.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <string>

struct TimeType {
    int minutes = 0;

    // As 7:05, or -0:30.
    std::string GetDisplayableTime() const {
        const long whole = std::labs(minutes);
        char text[32];
        std::snprintf(text, sizeof text, "%s%ld:%02ld", minutes < 0 ? "-" : "", whole / 60,
                      whole % 60);
        return text;
    }
};
