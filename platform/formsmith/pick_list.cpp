#include "platform/formsmith/pick_list.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string_view>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"

const PickListTag::Entry* PickListTag::Find(std::int64_t id) const {
    auto found = std::find_if(entries.begin(), entries.end(),
                              [&](const Entry& entry) { return entry.id == id; });
    return found == entries.end() ? nullptr : &*found;
}

const PickListTag::Entry* PickListTag::Find(const std::string& text) const {
    auto found = std::find_if(entries.begin(), entries.end(),
                              [&](const Entry& entry) { return entry.text == text; });
    return found == entries.end() ? nullptr : &*found;
}

PickListTag PickListTag::GetOffered(const FormValue&) const {
    PickListTag offered = *this;
    std::erase_if(offered.entries, [](const Entry& entry) { return entry.hidden; });
    return offered;
}

std::string PickListTag::GetText(const FormValue& value) const {
    return PickListGetText(this, std::get<std::int64_t>(value));
}

bool PickListTag::Resolve(FormValue& entered) const {
    const Entry* chosen = std::visit([&](const auto& sought) { return Find(sought); }, entered);
    if (!chosen || chosen->text == separator) return false;
    entered = chosen->id;
    return true;
}

std::unique_ptr<PickListTag> PickListLoadResource(HINSTANCE module, short id) {
    const toml::table* resource = module ? module->Find("picklist", id) : nullptr;
    if (!resource) {
        ReportResourceFault(nullptr, "There is no pick list " + std::to_string(id) + ".");
        return nullptr;
    }
    auto list = std::make_unique<PickListTag>();
    for (const auto& [key, node] : *resource) {
        const std::string_view digits = key.str();
        PickListTag::Entry entry{};
        const auto text = node.value<std::string_view>();
        if (!text || std::from_chars(digits.data(), digits.data() + digits.size(), entry.id).ec !=
                         std::errc()) {
            continue;
        }
        CodePage::FromUtf8(*text, entry.text);
        list->entries.push_back(entry);
    }
    std::vector<std::int64_t> order;
    if (const toml::array* numbers = (*resource)["order"].as_array()) {
        for (const toml::node& number : *numbers)
            order.push_back(number.value_or<std::int64_t>(-1));
    }
    // What the order doesn't name comes last, by number.
    std::sort(list->entries.begin(), list->entries.end(), [&](const auto& a, const auto& b) {
        const auto placeOfA = std::find(order.begin(), order.end(), a.id);
        const auto placeOfB = std::find(order.begin(), order.end(), b.id);
        return placeOfA != placeOfB ? placeOfA < placeOfB : a.id < b.id;
    });
    return list;
}

bool PickListAddItem(PickListTag* list, std::int64_t id, const char* text) {
    if (list) list->entries.push_back({id, text ? text : ""});
    return list != nullptr;
}

void PickListDeleteItemID(PickListTag* list, std::int64_t id) {
    if (list) std::erase_if(list->entries, [=](const auto& entry) { return entry.id == id; });
}

void PickListSetItemText(PickListTag* list, std::int64_t id, const char* text) {
    if (!list) return;
    const auto found = std::ranges::find(list->entries, id, &PickListTag::Entry::id);
    if (found != list->entries.end()) found->text = text;
}

std::string PickListGetText(const PickListTag* list, std::int64_t id) {
    const PickListTag::Entry* entry = list ? list->Find(id) : nullptr;
    return entry ? entry->text : std::string();
}

void PickListClear(PickListTag* list) {
    if (list) list->entries.clear();
}

void PickListSort(PickListTag* list, Util::LetterCase letterCase) {
    if (!list) return;
    std::ranges::stable_sort(list->entries, [=](const auto& a, const auto& b) {
        return Util::CompareStrings(a.text.c_str(), b.text.c_str(), letterCase) < 0;
    });
}

long PickListSearch(const PickListTag* list, const char* text, SearchModeType mode) {
    if (!list || !*text) return PickListTag::none;
    const auto find = [&](const auto& fits) {
        return std::ranges::find_if(list->entries, [&](const PickListTag::Entry& entry) {
            return entry.text != PickListTag::separator && fits(entry.text);
        });
    };
    const auto end = list->entries.end();
    auto found = find([=](const std::string& entry) { return entry == text; });
    if (found == end && mode != searchCase) {
        found = find([=](auto& entry) { return Util::EqualIgnoringCase(entry.c_str(), text); });
    }
    if (found == end && mode == searchPrefix) {
        const std::string beginning = CodePage::ToBaseLetters(text);
        found = find(
            [&](auto& entry) { return CodePage::ToBaseLetters(entry).starts_with(beginning); });
    }
    return found == end ? PickListTag::none : found->id;
}

long PickListComboSearchSubString(const char* text, PickListTag* list, SearchModeType mode) {
    if (!list || !*text) return PickListTag::none;
    const auto read = [=](const std::string& letters) {
        return mode == searchCase ? letters : CodePage::ToBaseLetters(letters);
    };
    const std::string sought = read(text);
    long found = PickListSearch(list, text, mode);
    for (PickListTag::Entry& entry : list->entries) {
        entry.hidden = read(entry.text).find(sought) == std::string::npos;
        if (found == PickListTag::none && mode == searchPrefix && !entry.hidden) found = entry.id;
    }
    return found;
}

void PickListResetIsItemHidden(PickListTag* list) {
    if (!list) return;
    for (PickListTag::Entry& entry : list->entries) entry.hidden = false;
}
