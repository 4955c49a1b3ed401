/*
 * Builds the table of preferences from preferences.def at compile time and answers questions about
 * it. FindPreference leads from the name of a value to its entry, and that entry's Check then
 * judges a text by its kind.
 */
#include "platform/choicebook/preference_table.h"

#include <unordered_map>

#include "platform/basekit/result.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/toolbench/dates.h"

namespace {

using namespace OvEnumerations;

// Each entry of the list becomes an initializer, with its name turned into a text. The options
// after the name must follow the order of the members in Preference, as designated initializers
// require.
constexpr Preference preferences[] = {
#define PREFERENCE(Kind, Name, ...) {.kind = Preference::Kind, .name = #Name, __VA_ARGS__},
#define PREFERENCES PREFERENCE
#include "platform/choicebook/preferences.def"
    // Known by its key alone; see PrefsTag::ReadDBPreferences.
    {.kind = Preference::text, .name = "KWY.CREDITCARD.COMPLIANCE.STATUS"},
};

}  // namespace

std::string Preference::GetNameOfValue(int slot) const {
    // With three slots the names end in 0, 1 and 2; without slots the number passed in is ignored.
    return std::string(name) + (slots ? std::to_string(slot) : "");
}

Util::Status Preference::Check(std::string_view value) const {
    // A text that is no number becomes -1, which each of the numeric kinds below refuses.
    const int read = StoredText::ReadNumber(value).value_or(-1);
    const auto need = [&](bool isMet, const std::string& what) {
        return isMet ? Util::Status()
                     : Util::Status(Result::invalidArgument,
                                    std::string(name) + " must be " + what + ".");
    };
    switch (kind) {
        case flag:
            return need(read == 0 || read == 1, "0 or 1");
        case number:
            return need(read >= 0 && read <= highest,
                        "a number from 0 to " + std::to_string(highest));
        case amount:
            return need(StoredText::ReadAmount(value).has_value(), "an amount or a percentage");
        case date:
            // The range is tested before ToDate gets the number. 20240231 lies within it, so it is
            // left to LegalDate to refuse that day.
            return need(read == 0 || (read > 0 && read <= StoredText::lastDate &&
                                      LegalDate(StoredText::ToDate(read))),
                        "a date such as 20240531, or 0 for none");
        case element:
            return need(read >= 0, "a record number, or 0 for none");
        case text:
            break;
    }
    return {};
}

std::span<const Preference> GetPreferences() { return preferences; }

const Preference* FindPreference(std::string_view name) {
    // Built at the first call and never destroyed, so it can still be asked while static objects
    // are being destroyed at exit. The pointers lead into the constant table and stay valid.
    static const auto& byName = *[] {
        auto* all = new std::unordered_map<std::string, const Preference*>;
        for (const Preference& preference : preferences)
            for (int slot = 0; slot < preference.CountValues(); ++slot)
                all->emplace(preference.GetNameOfValue(slot), &preference);
        return all;
    }();
    const auto found = byName.find(std::string(name));
    return found == byName.end() ? nullptr : found->second;
}
