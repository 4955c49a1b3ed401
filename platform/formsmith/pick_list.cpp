#include "platform/formsmith/pick_list.h"

#include <algorithm>
#include <charconv>
#include <string_view>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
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

std::unique_ptr<PickListTag> PickListLoadResource(HINSTANCE module, short id) {
    const toml::table* resource = module ? module->Find("picklist", id) : nullptr;
    if (!resource) {
        Util::Ops::MessageFunctor(5, 0, "There is no pick list " + std::to_string(id) + ".");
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
