// The accessors of all preferences, and the questions that walk them.
#include "platform/basekit/ops.h"
#include "platform/choicebook/employee_template.h"
#include "platform/choicebook/preference_table.h"
#include "platform/choicebook/prefs.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/hostframe/users.h"

namespace {

// What can't be read counts as never set.
int GetNumber(const PrefsTag& preferences, const Preference& which, int slot) {
    // GetText already supplies the initial value of a preference that was never set, so this fails
    // only for text that is no number. An empty stored text reads as 0 and doesn't lead to the
    // initial value.
    const std::optional<int> number =
        StoredText::ReadNumber(preferences.GetText(which.GetNameOfValue(slot)));
    return number ? *number : StoredText::ReadNumber(which.initial).value_or(0);
}

// Flags and numbers share the last branch. For a flag the getter's return type turns the int into
// a bool, so a stored "2" is true.
template <Preference::Kind kind>
auto Get(const PrefsTag& preferences, const Preference& which, int slot) {
    if constexpr (kind == Preference::text) {
        return preferences.GetText(which.GetNameOfValue(slot));
    } else if constexpr (kind == Preference::amount) {
        return StoredText::ReadAmount(preferences.GetText(which.GetNameOfValue(slot)))
            .value_or(BalType());
    } else if constexpr (kind == Preference::date) {
        return StoredText::ToDate(GetNumber(preferences, which, slot));
    } else if constexpr (kind == Preference::element) {
        // The file holds only the record number; the list comes from the preference's definition.
        return ElementRef(which.list, GetNumber(preferences, which, slot));
    } else {
        return GetNumber(preferences, which, slot);
    }
}

using StoredText::Write;
// Flags come here too, by promotion to int, and are stored as "1" or "0".
std::string Write(int number) { return std::to_string(number); }
std::string Write(std::string_view text) { return std::string(text); }
std::string Write(const ElementRef& element) { return Write(element.GetRecNum()); }

// A slot outside 0 to CountValues() - 1 is not stored and marks nothing as changed.
template <class Value>
void Set(PrefsTag& preferences, const Preference& which, int slot, const Value& value) {
    if (Util::Ops::Verify(slot >= 0 && slot < which.CountValues(), "the preference has the slot"))
        preferences.SetText(which.GetNameOfValue(slot), Write(value));
}

}  // namespace

// The preference is looked up by its own spelling and the result is dereferenced, so
// FindPreference must know each name in preferences.def.
#define PREFERENCE(Kind, Name, ...)                                     \
    PrefValue::Kind PrefsTag::Get##Name() const {                       \
        return Get<Preference::Kind>(*this, *FindPreference(#Name), 0); \
    }                                                                   \
    void PrefsTag::Set##Name(PrefArgument::Kind value) {                \
        Set(*this, *FindPreference(#Name), 0, value);                   \
    }
// A numbered preference is found by the name of its first value, the name with "0" appended;
// GetNameOfValue then gives the name for the slot.
#define PREFERENCES(Kind, Name, ...)                                           \
    PrefValue::Kind PrefsTag::Get##Name(int slot) const {                      \
        return Get<Preference::Kind>(*this, *FindPreference(#Name "0"), slot); \
    }                                                                          \
    void PrefsTag::Set##Name(int slot, PrefArgument::Kind value) {             \
        Set(*this, *FindPreference(#Name "0"), slot, value);                   \
    }
#include "platform/choicebook/preferences.def"

std::string PrefsTag::GetText(std::string_view name) const {
    // An entry with an empty text counts as found, so the initial value isn't used for it.
    if (const auto found = m_values.find(name); found != m_values.end()) return found->second;
    const Preference* preference = FindPreference(name);
    return std::string(preference ? preference->initial : "");
}

void PrefsTag::SetText(std::string_view name, const std::string& value) {
    m_values.insert_or_assign(std::string(name), value);
    // PrefsWriteAll writes only the names in this set and fetches each with at(), so a name may
    // enter it only together with a value.
    m_changed.emplace(name);
    // GetRSB reads the value stored just above. SetWasRSBOn comes back through SetText under
    // another name, so this goes one level deep. Turning RSB off leaves the other preference as it
    // is.
    if (name == "RSB" && GetRSB()) SetWasRSBOn(true);
}

std::vector<std::string> PrefsTag::FindNaming(const ElementRef& element) const {
    std::vector<std::string> names;
    for (const Preference& preference : GetPreferences()) {
        // The list must match as well, because record 5 of one list has nothing to do with record
        // 5 of another.
        if (!element.IsValid() || preference.list != element.GetEdListType()) continue;
        for (int slot = 0; slot < preference.CountValues(); ++slot) {
            if (GetNumber(*this, preference, slot) == element.GetRecNum())
                names.push_back(preference.GetNameOfValue(slot));
        }
    }
    // The template answers for itself, and its preference is added once however often it names the
    // element.
    if (EmpTemplate::Names(*this, element)) names.push_back(EmpTemplate::preference);
    return names;
}

void PrefsTag::Replace(const ElementRef& element, const ElementRef& replacement) {
    // The names are gathered before the first change, so writing doesn't disturb the search. Only
    // the replacement's record number is stored, so it has to belong to the same list as the
    // element.
    for (const std::string& name : FindNaming(element)) {
        // The template's text must not be overwritten with a bare record number, as the other
        // branch would do.
        if (name == EmpTemplate::preference) {
            EmpTemplate::Replace(*this, element, replacement);
        } else {
            SetText(name, Write(replacement));
        }
    }
}

bool PrefsTag::IsAnyAdvancedInventoryFeatureTurnedOn() const {
    return GetMultiSite() || GetRSB() || GetFIFO() || IsSerialLotNumberEnabled() ||
           GetLandedCostFeature();
}

bool PrefsTag::IsItemCategorisationFeatureEnabled(std::string_view offSwitch) const {
    // A switch that is missing, empty, unreadable or "0" leaves the feature on; "1" turns it off.
    return StoredText::ReadNumber(GetText(offSwitch)).value_or(0) == 0;
}

// The lowest user ID counts as the first. With users 3, 5 and 8, user 3 gets true, and user 5 gets
// false as soon as 3 is met. An ID of 0 is never the administrator.
bool PrefsTag::CurrentUserIsAdminUser() {
    const int current = GetCurrentUserID();
    for (const CUser& user : CUserIterator())
        if (user.GetUserID() < current) return false;
    return current != 0;
}
