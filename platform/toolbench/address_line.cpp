#include "platform/toolbench/address_line.h"

#include <algorithm>
#include <cctype>
#include <initializer_list>
#include <string>

#include "platform/basekit/text.h"
#include "platform/toolbench/states.h"

using std::string_view;

namespace AddressText {
namespace {

constexpr char separators[] = " ,";

// Takes so many words from the end of the text if they pass the test.
template <class Test>
string_view TakeLast(string_view& text, int words, Test passes) {
    string_view rest = text;
    std::size_t start = text.size();
    for (int word = 0; word < words; ++word) {
        if (rest.empty()) return {};
        start = rest.find_last_of(separators) + 1;
        rest = Trimmed(rest.substr(0, start));
    }
    const string_view taken = text.substr(start);
    if (!passes(taken)) return {};
    text = rest;
    return taken;
}

// The longest such end of up to so many words.
template <class Test>
string_view TakeLongest(string_view& text, int words, Test passes) {
    string_view taken;
    for (; words > 0 && taken.empty(); --words) taken = TakeLast(text, words, passes);
    return taken;
}

// In the pattern 9 stands for a digit, A for a letter and a for a small one.
bool Matches(string_view text, string_view pattern) {
    return std::ranges::equal(text, pattern, [](unsigned char c, char kind) -> bool {
        return kind == '9'   ? std::isdigit(c)
               : kind == 'A' ? std::isalpha(c)
               : kind == 'a' ? std::islower(c)
                             : c == kind;
    });
}

bool MatchesAny(string_view text, std::initializer_list<string_view> patterns) {
    return std::ranges::any_of(patterns, [&](string_view each) { return Matches(text, each); });
}

bool IsZip(string_view text) {
    return IsBritishPostcode(text) ||
           MatchesAny(text, {"99999", "99999-9999", "999999999", "A9A9A9", "A9A 9A9"});
}

OvEnumerations::StateType StateOf(string_view text) {
    return GetStateTypeFromString(std::string(text).c_str());
}

bool IsState(string_view text) { return StateOf(text) != OvEnumerations::STATE_NONE; }

// By the first digit of their ZIP codes, with those of the army, as "APO AE 09001".
constexpr string_view statesByZip[] = {
    "AE CT MA ME NH NJ NY PR RI VI VT",
    "DE NY PA",
    "DC MD NC SC VA WV",
    "AA AL FL GA MS TN",
    "IN KY MI OH",
    "IA MN MT ND SD WI",
    "IL KS MO NE",
    "AR LA OK TX",
    "AZ CO NM NV TX UT WY",
    "AK AP AS CA FM GU HI MH MP OR PW WA",
};

// Those of Canada; the payroll of the application knows only American states.
constexpr string_view provinces[][2] = {
    {"AB", "Alberta"},
    {"BC", "British Columbia"},
    {"MB", "Manitoba"},
    {"NB", "New Brunswick"},
    {"NL", "Newfoundland and Labrador"},
    {"NL", "Newfoundland"},
    {"NS", "Nova Scotia"},
    {"NT", "Northwest Territories"},
    {"NU", "Nunavut"},
    {"ON", "Ontario"},
    {"PE", "Prince Edward Island"},
    {"QC", "Quebec"},
    {"QC",
     "Qu\xE9"
     "bec"},
    {"SK", "Saskatchewan"},
    {"YT", "Yukon"},
};

// Its code, or nothing.
string_view ProvinceOf(string_view text) {
    for (const auto& [code, name] : provinces) {
        if (Util::EqualIgnoringCase(text, code) || Util::EqualIgnoringCase(text, name)) return code;
    }
    return {};
}

}  // namespace

bool IsCodeOfState(string_view text, string_view zip) {
    if (!Matches(text, "AA") || !HasDigit(zip.substr(0, 1))) return false;
    std::string code(text);
    std::ranges::transform(code, code.begin(), [](unsigned char c) { return std::toupper(c); });
    // "Tax ID 812345678" has nothing to do with Idaho.
    if (code == "ID") return MatchesAny(zip, {"83999", "83999-9999"});
    return statesByZip[zip.front() - '0'].find(code) != string_view::npos;
}

string_view Trimmed(string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(separators), text.size()));
    return text.substr(0, text.find_last_not_of(separators) + 1);
}

bool IsCity(string_view state, string_view zip) {
    constexpr struct {
        string_view name, zips;
    } cities[] = {{"New York", "10"}, {"Washington", "20"}, {"Quebec", "G"}};
    return std::ranges::any_of(cities, [&](const auto& city) {
        return Util::EqualIgnoringCase(state, city.name) && zip.starts_with(city.zips);
    });
}

bool IsProvince(string_view text) { return !ProvinceOf(text).empty(); }

bool HasDigit(string_view text) { return text.find_first_of("0123456789") != text.npos; }

bool IsBritishPostcode(string_view text) {
    if (MatchesAny(text, {"A9 9AA", "A99 9AA", "A9A 9AA", "AA9 9AA", "AA99 9AA", "AA9A 9AA"})) {
        return true;
    }
    // "123 W42nd" is a street.
    return std::ranges::none_of(text, [](unsigned char c) { return std::islower(c); }) &&
           MatchesAny(text, {"A99AA", "A999AA", "A9A9AA", "AA99AA", "AA999AA", "AA9A9AA"});
}

bool IsSameState(string_view a, string_view b) {
    a = Trimmed(a);
    b = Trimmed(b);
    const string_view province = ProvinceOf(a);
    return Util::EqualIgnoringCase(a, b) || (IsState(a) && StateOf(a) == StateOf(b)) ||
           (!province.empty() && province == ProvinceOf(b));
}

bool IsSameZip(string_view a, string_view b) {
    const auto read = [](string_view text) {
        std::string compact(text);
        std::erase_if(compact, [](char c) { return c == ' ' || c == '-'; });
        return compact;
    };
    const std::string first = read(a), second = read(b);
    const std::size_t length = std::min(first.size(), second.size());
    return Util::EqualIgnoringCase(first.substr(0, length), second.substr(0, length));
}

Ending ReadEnding(string_view line, string_view knownState) {
    constexpr int wordsOfZip = 2, wordsOfState = 3;
    Ending ending{Trimmed(line), {}, {}};
    ending.zip = TakeLongest(ending.rest, wordsOfZip, IsZip);
    const bool hasComma = line.find(',') != line.npos, hasZip = !ending.zip.empty();
    const auto takeState = [&](auto isState) {
        ending.state = TakeLongest(ending.rest, wordsOfState, [&](string_view text) {
            // "12 Elm Ct" is a street.
            return isState(text) && (hasZip || hasComma || !Matches(text, "Aa"));
        });
    };
    takeState([&](string_view text) { return IsSameState(text, knownState); });
    // What comes before a British postcode may have the name of a state.
    if (!ending.state.empty() || IsBritishPostcode(ending.zip)) return ending;
    const bool isCanadian = hasZip && std::isalpha(ending.zip.front());
    const auto isBehindComma = [&](string_view text) {
        const string_view before = line.substr(0, text.data() - line.data());
        return before.substr(0, before.find_last_not_of(' ') + 1).ends_with(',');
    };
    takeState([&](string_view text) {
        // "Attn: AP, Vendor ID 44123" has nothing to do with Idaho.
        const bool isOther = hasZip && !isBehindComma(text) && Matches(text, "AA");
        return IsCodeOfState(text, ending.zip) || (IsState(text) && !isOther) ||
               (isCanadian && IsProvince(text));
    });
    // "Paris, XX 75001" and "Toronto ON M5V 2T6", but not "1 Elm St, Co Rd 12345".
    if (ending.state.empty() && hasZip) {
        ending.state = TakeLast(ending.rest, 1, [&](string_view text) {
            return Matches(text, "AA") && !Matches(text, "Aa") &&
                   (isBehindComma(text) || !std::isdigit(ending.zip.front()));
        });
    }
    return ending;
}

}  // namespace AddressText
