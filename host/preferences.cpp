/*
 * Shows the preferences of the open company as text and stores what is typed for them. A Setting
 * names one value and holds no copy of it: GetText turns the stored text into words, and Read
 * turns typed words into text to store. Prefer shows what fits when no value is given; otherwise
 * it runs Read, then Store, and then asks about taxes if the change calls for it. The advice
 * functions tell which preference stands in the way of something, and OfferPreferences lists words
 * that could complete what is typed.
 */
#include "host/preferences.h"

#include <algorithm>

#include "host/list_reading.h"
#include "host/words.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/untaxed.h"
#include "lists/names/el_name.h"
#include "platform/basekit/result.h"
#include "platform/basekit/text.h"
#include "platform/choicebook/preference_table.h"
#include "platform/choicebook/prefs.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/typed_names.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/date_texts.h"

namespace {

// Typed as a value, "none" empties a setting, though a flag refuses it. GetText also shows it for
// a date, entry, amount or text that isn't set.
constexpr char nothing[] = "none", all[] = "all";

// Those that most companies want to know of. The others are shown when they are asked for.
constexpr std::string_view everyday[] = {"Country",
                                         "UseANumbers",
                                         "SalesTaxEnabled",
                                         "Inventory",
                                         "UoMFeature",
                                         "MultiSite",
                                         "UsePayroll",
                                         "PriceLevelActive",
                                         "EnhancedPricing",
                                         "ActivateCategories",
                                         "BarcodesAreOn",
                                         "UseClasses",
                                         "Use1099",
                                         "UseMultiCurrency",
                                         "HomeCurrency",
                                         "ExtendedTaxModel",
                                         "CurrentClosingDate",
                                         "IncomeTaxForm"};

// One value of a preference; most have just one.
struct Setting {
    // Points into what GetPreferences() returns, which therefore has to outlast the Setting.
    const Preference* preference;
    // The key under which this value is stored. With several values it can differ from
    // preference->name, which finds the description.
    std::string name;

    // Only for preferences of the kind element, as the result is dereferenced unchecked. Callers
    // test the kind first.
    EdListTag& GetList() const { return *EdListTypeToList(preference->list); }
    // The names by which people know its numbers, from 0 on; mostly none.
    std::vector<std::string> GetNames() const {
        // Read stores the place of a name in this list as the number, so the order of countryNames
        // must agree with the numbers in the file.
        const bool isCountry = preference->name == "Country" || preference->name == "LegalCountry";
        return isCountry
                   ? std::vector<std::string>(std::begin(countryNames), std::end(countryNames))
                   : std::vector<std::string>();
    }
    // Read anew at each call, so a Setting that was made before a change shows the new value after
    // it.
    std::string GetStored() const { return PrefGetPrefHandle()->GetText(name); }
    std::string GetText() const;
    // Turns what a person typed into the text that the file holds.
    Util::Status Read(const std::string& typed, std::string& stored) const;
};

std::vector<Setting> AllSettings() {
    std::vector<Setting> settings;
    for (const Preference& preference : GetPreferences()) {
        for (int slot = 0; slot < preference.CountValues(); ++slot) {
            settings.push_back({&preference, preference.GetNameOfValue(slot)});
        }
    }
    return settings;
}

std::optional<Setting> FindSetting(const std::string& name) {
    for (const Setting& setting : AllSettings()) {
        if (IsSame(setting.name, name)) return setting;
    }
    return {};
}

std::string Setting::GetText() const {
    const std::string stored = GetStored();
    // Text that can't be read as a number counts as 0, which shows as off for a flag and as none
    // for a date or an entry.
    const int number = StoredText::ReadNumber(stored).value_or(0);
    switch (preference->kind) {
        case Preference::flag:
            return number != 0 ? "on" : "off";
        case Preference::number:
            return GetNames().empty() ? std::to_string(number)
                                      : CountryNameFromCountryType(number).c_str();
        case Preference::date:
            return number != 0 ? DateToString(StoredText::ToDate(number)) : nothing;
        case Preference::element:
            return number != 0 ? FullNameOf(GetList(), number) : nothing;
        case Preference::amount:
            // Only empty text is none here. A stored zero is shown as an amount, and so is text
            // that can't be read, with the default BalType.
            return stored.empty() ? nothing
                                  : Money2Str(StoredText::ReadAmount(stored).value_or(BalType()));
        default:
            return stored.empty() ? nothing : stored;
    }
}

Util::Status Setting::Read(const std::string& typed, std::string& stored) const {
    const auto refuse = [&](const std::string& what) {
        return Util::Status(Result::invalidArgument, name + " must be " + what + ".");
    };
    const auto isOneOf = [&](std::initializer_list<const char*> words) {
        return std::ranges::any_of(words, [&](const char* word) { return IsSame(word, typed); });
    };
    // Plain texts and numbers without names keep this as it is, and Check alone judges them. After
    // a refusal the text may still be here, so callers may use it only when the status succeeded.
    stored = typed;
    // Flags come before the test for "none", so that they can't be emptied: "yes" becomes 1, "no"
    // becomes 0, and "none" is refused.
    if (preference->kind == Preference::flag) {
        const bool isOn = isOneOf({"on", "yes", "1"});
        if (!isOn && !isOneOf({"off", "no", "0"})) return refuse("on or off");
        stored = isOn ? "1" : "0";
    } else if (IsSame(typed, nothing)) {
        stored.clear();
    } else if (preference->kind == Preference::date) {
        DateType32 date;
        if (!StringToDate(typed.c_str(), date)) {
            return refuse("a date such as " + ExampleDate() + ", or none");
        }
        stored = StoredText::Write(date);
    } else if (preference->kind == Preference::element) {
        const std::vector<int> records = EdListGetRecords(&GetList());
        std::vector<int> found = EdListFindTyped(&GetList(), records, typed).records;
        // Scripts may know the record number.
        const auto recNum = static_cast<int>(NumberOf(typed));
        // Names go first: 12 means record 12 only if the search finds no entry for that text, and
        // only if the list has such a record. Several finds are refused just like none, since the
        // choice would be a guess.
        if (found.empty() && std::ranges::count(records, recNum) != 0) found = {recNum};
        if (found.size() != 1) {
            return refuse("the full name of an entry in the " + TitleOf(GetList()) + ", or none");
        }
        stored = std::to_string(found.front());
    } else if (preference->kind == Preference::amount) {
        BalType amount;
        if (!ReadField(typed, rateFormat, amount)) return refuse("an amount or a percentage");
        stored = StoredText::Write(amount);
    } else if (const std::vector<std::string> names = GetNames(); !names.empty()) {
        const std::vector<std::size_t> found = Match(names, typed);
        // A single match is stored as its place, so the third name becomes 2. Otherwise a typed
        // number stays as it was typed, and anything else is refused with the names to choose
        // from.
        if (found.size() == 1) {
            stored = std::to_string(found.front());
        } else if (!StoredText::ReadNumber(typed)) {  // which scripts may know
            return refuse(OneOf(names));
        }
    }
    // Emptied values pass through here as well, so a preference can still refuse to have none.
    return preference->Check(stored);
}

// Each with what it does.
std::string Write(const std::vector<Setting>& settings, std::size_t width) {
    constexpr std::size_t usualWidth = 28;
    std::string text;
    for (const Setting& setting : settings) {
        std::string value = setting.name + ": " + setting.GetText() + "  ";
        // Descriptions start in one column: "UsePayroll: on" and its two blanks take 16 places and
        // get 12 more to reach 28. The max keeps a longer value from being cut, and its two blanks
        // still set it apart.
        value.resize(std::max(value.size(), usualWidth), ' ');
        text += WriteAfter(value, AboutPreference(setting.preference->name), width);
    }
    return text;
}

bool ShowEveryday(Session& session) {
    std::vector<Setting> settings;
    // The result is dereferenced unchecked, so each name in everyday must be that of an existing
    // setting.
    for (const std::string_view name : everyday)
        settings.push_back(*FindSetting(std::string(name)));
    return session.Say(Write(settings, session.terminal.GetWidth()) +
                       "Type prefer, a name and a value to set one. Type prefer all for the "
                       "others, or prefer and a word about them.");
}

// Of a preference with many values, only those that are set.
bool ShowSettings(Session& session, const std::string& word) {
    std::vector<Setting> found;
    const auto isIn = [&](const std::string& text) {
        return Util::FindString(text.c_str(), word.c_str(), 0, Util::LetterCase::ignore) !=
               Util::notFound;
    };
    for (const Setting& setting : AllSettings()) {
        // The first value is never spare, so a preference whose values are all empty still shows
        // up once. If only the second of three is set, a search lists the first two and leaves out
        // the third.
        const bool isSpare = setting.preference->slots != 0 && setting.GetStored().empty() &&
                             setting.name != setting.preference->GetNameOfValue(0);
        const bool matches = IsSame(word, all) || isIn(setting.name) ||
                             isIn(AboutPreference(setting.preference->name));
        // The exact name of a value shows it even when it is spare.
        if (IsSame(setting.name, word) || (matches && !isSpare)) found.push_back(setting);
    }
    // Finding nothing is false without a message, and Prefer then goes on to say that there is no
    // such preference.
    return !found.empty() && session.Say(Write(found, session.terminal.GetWidth()));
}

// Employees' names follow the order that is preferred for their parts; it changes with them, or not
// at all.
Util::Status Store(const Setting& setting, const std::string& stored) {
    const auto change = [&](PrefsTag& all) { all.SetText(setting.name, stored); };
    // The change is tried on a copy first, which tells whether it affects the order of employees'
    // names without knowing here which settings do.
    PrefsTag wanted = *PrefGetPrefHandle();
    change(wanted);
    // Taken before the change, as it is needed to go back if the renaming fails.
    const auto wasByLastName = PrefGetPrefHandle()->GetSortEmpByLastName();
    if (wanted.GetSortEmpByLastName() == wasByLastName) return PrefsChange(change);
    // Checked before anything is stored, so this refusal leaves the preference as it was.
    if (MultiUserMode()) {
        return {Result::fail,
                "Employees can't be renamed while others have the company file open."};
    }
    Util::Status status = PrefsChange(change);
    if (status.Failed()) return status;
    status = EmpNameRemerge();
    if (status.Failed()) {
        // Puts the old order back, so that the preference doesn't promise an order that the names
        // lack. If that fails too, it is only logged, and the caller gets the failure of the
        // renaming.
        PrefsChange([&](PrefsTag& all) { all.SetSortEmpByLastName(wasByLastName); }).LogFailure();
    }
    return status;
}

std::string WriteCount(std::size_t count, const std::string& what) {
    // Only 1 goes without the s: "0 items", "1 item", "2 items".
    return std::to_string(count) + " " + what + (count == 1 ? "" : "s");
}

// Only a person can say what of it shall be taxed.
bool OfferTaxes(Session& session, const Untaxed& untaxed, const std::string& found,
                const std::string& question) {
    // The preference is already stored by now. So having nothing to tax, or a person saying no,
    // counts as success, and only a failing MakeTaxable makes the command fail.
    if (untaxed.items.empty() && untaxed.customers.empty()) return true;
    if (!session.terminal.IsPerson()) return session.Say(found + ", so they aren't taxed.");
    if (!OVConfirmMsgO("Sales Tax", (found + ". " + question).c_str())) return true;
    const Util::Status status = MakeTaxable(untaxed);
    return status.Succeeded() || session.Fail(status.GetMessage());
}

bool OfferTaxCodes(Session& session) {
    const Untaxed untaxed = FindUntaxed();
    // With two items and one customer this reads "2 items and 1 customer have no tax code yet".
    return OfferTaxes(session, untaxed,
                      WriteCount(untaxed.items.size(), "item") + " and " +
                          WriteCount(untaxed.customers.size(), "customer") +
                          " have no tax code yet",
                      "Shall they be taxable?");
}

// The item's name serves only the question. MakeTaxable gets just the entries that were found.
bool OfferTaxItem(Session& session, const std::string& item) {
    const Untaxed untaxed = FindWithoutTaxItem();
    return OfferTaxes(
        session, untaxed,
        "There is no tax item yet for " + WriteCount(untaxed.customers.size(), "taxable customer"),
        "Shall they pay " + item + "?");
}

}  // namespace

bool Prefer(Session& session, const std::string& argument) {
    EdListRefreshLists();
    const auto [name, value] = SplitFirstWord(argument);
    if (name.empty()) return ShowEveryday(session);
    // A name without a value is a search. If it finds something the command is done; if not,
    // FindSetting below fails as well and leads to the message.
    if (value.empty() && ShowSettings(session, name)) return true;
    const auto setting = FindSetting(name);
    if (!setting) {
        return session.Fail("There is no preference " + Quoted(name) +
                            ". Type prefer alone to see them, or with a word about them.");
    }
    std::string stored;
    // Must be read before Store, since only turning the sales tax on, not setting it to on again,
    // leads to the question about tax codes.
    const bool hadSalesTax = PrefGetPrefHandle()->GetSalesTaxEnabled();
    Util::Status status = setting->Read(value, stored);
    if (status.Succeeded()) status = Store(*setting, stored);
    if (status.Failed()) {
        // Adds the setting with the value it has now, so that the person sees what still holds and
        // what it is about.
        return session.Fail(status.GetMessage() + "\n" +
                            Write({*setting}, session.terminal.GetWidth()));
    }
    // Shows what was stored rather than what was typed, so "yes" is confirmed as "on".
    session.Say(setting->name + ": " + setting->GetText());
    const PrefsTag& preferences = *PrefGetPrefHandle();
    if (!hadSalesTax && preferences.GetSalesTaxEnabled()) return OfferTaxCodes(session);
    // Asks only once a valid item is the default, as the question names it.
    const bool choosesTax =
        setting->name == "DefaultTaxItem" && preferences.GetDefaultTaxItem().IsValid();
    return !choosesTax || OfferTaxItem(session, setting->GetText());
}

std::string AdviceOnPreferences(const std::string& text) {
    std::string advice;
    for (const Preference& preference : GetPreferences()) {
        const std::string name(preference.name);
        // The name has to follow the word "preference" and be written as Quoted does, so a text
        // that merely contains the same word gets no advice. For a flag Inventory the result is "
        // Type prefer Inventory on.", with a leading blank to go after the text.
        if (text.find("preference " + Quoted(name)) == text.npos) continue;
        advice += " Type prefer " + name +
                  (preference.kind == Preference::flag ? " on." : " to see its values.");
    }
    return advice;
}

std::string AdviceOnColumn(const EdListWindow& window, const std::string& title) {
    const CElComponent* own = ElDictGetComponent(window.m_list, window.m_view);
    // Null when the window has no dictionary or its dictionary has none for price levels; then
    // there is no advice.
    const CElComponent* prices =
        own ? ElDictGetComponent(own->GetDictId(), ItemField::priceLevels) : nullptr;
    const auto isMeant = [&](const DictEntryTag& price) {
        return IsSame(prices->GetLabel(price.field), title);
    };
    // The test of prices has to come first, because isMeant dereferences it.
    const bool needsLevels = prices && !PrefGetPrefHandle()->GetPriceLevelActive() &&
                             std::ranges::any_of(prices->GetEntries(), isMeant);
    return needsLevels ? Quoted(title) + " needs the preference \"PriceLevelActive\"." : "";
}

std::string AdviceOnChoice(const std::string& typed) {
    constexpr struct {
        const char *choice, *preference;
    } needed[] = {{"Inventory Part", "Inventory"},
                  {"Inventory Assembly", "Inventory"},
                  {"Sales Tax Item", "SalesTaxEnabled"},
                  {"Sales Tax Group", "SalesTaxEnabled"}};
    for (const auto& [choice, preference] : needed) {
        // Each preference in the table must exist, as the result isn't checked, and must be a
        // flag, since no other kind shows "off" for being disabled. The sentence is worded so that
        // AdviceOnPreferences can find the name in it.
        if (IsSame(typed, choice) && FindSetting(preference)->GetText() == "off") {
            return Quoted(choice) + " needs the preference " + Quoted(preference) + ".";
        }
    }
    return {};
}

Offers OfferPreferences(Session&, const std::string& typed) {
    const auto [name, value] = SplitFirstWord(typed);
    // Until a blank is typed the name itself is being completed. Each name offered ends in a
    // blank, so taking one leads straight on to the values.
    if (typed.find(' ') == typed.npos) {
        Offers names{typed};
        for (const Setting& setting : AllSettings()) names.words.push_back(setting.name + " ");
        return names;
    }
    const auto setting = FindSetting(name);
    if (!setting) return {};
    // From here on only the value is completed, so it goes in as the typed part instead of the
    // whole text.
    if (setting->preference->kind == Preference::flag) return {value, {"on", "off"}};
    if (const auto names = setting->GetNames(); !names.empty()) return {value, names};
    Offers values{value, {nothing}};
    // Other kinds have no list to choose from, so their present value is offered as something to
    // start from. GetList is called only past this line, where the kind is element.
    if (setting->preference->kind != Preference::element) return {value, {setting->GetText()}};
    for (const int recNum : EdListGetRecords(&setting->GetList())) {
        values.words.push_back(FullNameOf(setting->GetList(), recNum));
    }
    return values;
}
