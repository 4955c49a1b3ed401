// Which preferences there are, for whoever lists them or checks what somebody has typed. The table
// itself is preferences.def.
#pragma once

#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

struct Preference {
    // The file holds each as a text: 0 or 1; 17; any text; 12.5 or 12.5%; 20240531; and the record
    // number of an element. An empty text is off, 0, blank, no date and no element.
    enum Kind { flag, number, text, amount, date, element };

    Kind kind;
    std::string_view name;
    std::string_view initial = "";                                  // in a new company
    OvEnumerations::EdListTypeType list = OvEnumerations::EL_NONE;  // of an element
    int highest = std::numeric_limits<int>::max();                  // of a number
    int slots = 0;          // how many values it has, when it has several
    bool isSecret = false;  // encrypted in the file

    int CountValues() const { return slots ? slots : 1; }
    // In the file, and for PrefsTag::GetText and SetText.
    std::string GetNameOfValue(int slot) const;
    // Says what is wrong with a text as its value. Whether an element exists, its list knows.
    Util::Status Check(std::string_view value) const;
};

std::span<const Preference> GetPreferences();
// By the name of one of its values; null when there is none.
const Preference* FindPreference(std::string_view name);
