/*
 * Turns state numbers into postal codes and whole names and finds the number for a typed text, by
 * way of one constant table. A number is the place of a row plus one, which leaves 0 for no state,
 * and both directions depend on that offset. Lookups by number check the range first; the lookup
 * by text compares it with the code and the name of one row after another.
 */
#include "platform/toolbench/states.h"

#include <iterator>
#include <string>
#include <string_view>

#include "platform/basekit/text.h"

using namespace OvEnumerations;

namespace {

// A state's number is its place here: new ones go to the end.
constexpr struct {
    const char *code, *name;
} states[] = {
    {"AK", "Alaska"},
    {"AL", "Alabama"},
    {"AR", "Arkansas"},
    {"AZ", "Arizona"},
    {"CA", "California"},
    {"CO", "Colorado"},
    {"CT", "Connecticut"},
    {"DC", "District of Columbia"},
    {"DE", "Delaware"},
    {"FL", "Florida"},
    {"GA", "Georgia"},
    {"HI", "Hawaii"},
    {"IA", "Iowa"},
    {"ID", "Idaho"},
    {"IL", "Illinois"},
    {"IN", "Indiana"},
    {"KS", "Kansas"},
    {"KY", "Kentucky"},
    {"LA", "Louisiana"},
    {"MA", "Massachusetts"},
    {"MD", "Maryland"},
    {"ME", "Maine"},
    {"MI", "Michigan"},
    {"MN", "Minnesota"},
    {"MO", "Missouri"},
    {"MS", "Mississippi"},
    {"MT", "Montana"},
    {"NC", "North Carolina"},
    {"ND", "North Dakota"},
    {"NE", "Nebraska"},
    {"NH", "New Hampshire"},
    {"NJ", "New Jersey"},
    {"NM", "New Mexico"},
    {"NV", "Nevada"},
    {"NY", "New York"},
    {"OH", "Ohio"},
    {"OK", "Oklahoma"},
    {"OR", "Oregon"},
    {"PA", "Pennsylvania"},
    {"PR", "Puerto Rico"},
    {"RI", "Rhode Island"},
    {"SC", "South Carolina"},
    {"SD", "South Dakota"},
    {"TN", "Tennessee"},
    {"TX", "Texas"},
    {"UT", "Utah"},
    {"VA", "Virginia"},
    {"VT", "Vermont"},
    {"WA", "Washington"},
    {"WI", "Wisconsin"},
    {"WV", "West Virginia"},
    {"WY", "Wyoming"},
    {"AS", "American Samoa"},
    {"GU", "Guam"},
    {"MP", "Northern Mariana Islands"},
    {"VI", "Virgin Islands"},
};

}  // namespace

// Yields the postal code, not the name. With 56 rows, 1 gives "AK", 56 gives "VI", and 0, 57 or a
// negative number gives an empty text.
const char* StateNameFromStateType(StateType state) {
    return state > STATE_NONE && state <= std::ssize(states) ? states[state - 1].code : "";
}

const char* GetWholeNameOfState(StateType state) {
    // An empty code means that the number is out of range, so the table is indexed only when it
    // isn't. This needs a code in every row.
    return *StateNameFromStateType(state) ? states[state - 1].name : "";
}

StateType GetStateTypeFromString(const char* text) {
    std::string name(text ? text : "");
    constexpr std::string_view dotted = "N.Y.";
    // "N.Y." becomes "NY". The length is compared first, so that places 1 and 3 exist when they
    // are looked at.
    if (name.size() == dotted.size() && name[1] == '.' && name[3] == '.') std::erase(name, '.');
    for (int i = 0; i < std::ssize(states); ++i) {
        for (const char* known : {states[i].code, states[i].name}) {
            if (Util::EqualIgnoringCase(name, known)) {
                return StateType(i + 1);
            }
        }
    }
    return STATE_NONE;
}
