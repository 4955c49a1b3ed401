#include "lists/names/ship_to_addresses.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <set>

namespace {

bool AreSame(const char* a, const char* b) { return std::strcmp(a, b) == 0; }

// Two elements may both have changed the address.
void ChangeTexts(Address& address, const ShipToChange& change) {
    const auto &before = change.before, &now = change.now;
    if (!AreSame(before.GetName(), now.GetName())) address.SetName(now.GetName());
    for (unsigned short line = 0; line < addressLines; ++line) {
        const char* text = now.GetLine(line);
        if (!AreSame(before.GetLine(line), text)) address.SetLine(line, text);
    }
}

void FindFreeName(Address& address, const std::map<int, Address>& all) {
    constexpr std::size_t longest = 20;
    const std::string name = address.GetName();
    const auto isTaken = [&](const Address& other) {
        return &other != &address && AreAlike(other.GetName(), address.GetName());
    };
    for (int count = 2; std::ranges::any_of(all | std::views::values, isTaken); ++count) {
        const std::string number = " " + std::to_string(count);
        address.SetName((name.substr(0, longest - number.size()) + number).c_str());
    }
}

}  // namespace

bool ShipToChange::ChangesTexts() const {
    return !AreSame(before.GetName(), now.GetName()) ||
           !std::ranges::equal(before.GetLines(), now.GetLines(), AreSame);
}

const Address* ShipToAddresses::Find(long number) const {
    const auto found = list.find(static_cast<int>(number));
    return found == list.end() ? nullptr : &found->second;
}

int ShipToAddresses::FindFreeNumber() const {
    int number = 1;
    while (list.contains(number)) ++number;
    return number;
}

int ShipToAddresses::FindSame(const Address& address) const {
    auto found = std::ranges::find_if(
        list, [&](const auto& entry) { return address.IsCopyOf(entry.second); });
    if (found == list.end()) {
        found = std::ranges::find(list, address, &decltype(list)::value_type::second);
    }
    return found == list.end() ? 0 : found->first;
}

// New addresses come last: one of them may be like another that was changed.
ShipToAddresses::Changes ShipToAddresses::GetChanges() const {
    Changes changes, additions;
    auto removed = read;
    for (const auto& [number, address] : list) {
        ShipToChange change{.now = address, .isDefault = number == defaultNumber};
        if (const auto before = removed.extract(address.GetAbmId())) {
            change.before = before.mapped();
            change.wasDefault = change.before.GetRecNum() == readDefault;
        }
        if (change.Adds()) {
            additions.push_back(change);
        } else if (change.ChangesTexts() || change.wasDefault != change.isDefault) {
            changes.push_back(change);
        }
    }
    for (const auto& [id, address] : removed) changes.push_back({.before = address});
    changes.insert(changes.end(), additions.begin(), additions.end());
    return changes;
}

void ShipToAddresses::Apply(const Changes& changes) {
    std::set<int> named;
    for (const ShipToChange& change : changes) {
        const Address& sought = change.Adds() ? change.now : change.before;
        const char* id = sought.GetAbmId();
        auto found = std::ranges::find_if(
            list, [&](const auto& entry) { return *id && AreSame(entry.second.GetAbmId(), id); });
        if (found == list.end() && !change.Removes()) found = list.find(FindSame(sought));
        if (found != list.end() && change.Removes()) {
            if (defaultNumber == found->first) defaultNumber = 0;
            list.erase(found);
        } else if (found != list.end() && !change.Adds()) {
            ChangeTexts(found->second, change);
            const bool isRenamed = !AreAlike(change.before.GetName(), change.now.GetName());
            if (isRenamed) named.insert(found->first);
        } else if (found == list.end() && !change.Removes() &&
                   // One of another customer, which has no row here, was chosen there.
                   (change.ChangesTexts() || (change.isDefault && !*id))) {
            Address address = change.now;
            if (Find(address.GetRecNum())) address.SetRecNum(FindFreeNumber());
            found = list.emplace(address.GetRecNum(), address).first;
            named.insert(found->first);
        }
        if (change.Removes() || found == list.end() || change.wasDefault == change.isDefault) {
            continue;
        }
        if (change.isDefault) {
            defaultNumber = found->first;
        } else if (defaultNumber == found->first) {
            defaultNumber = 0;
        }
    }
    // By now all have given up their former names.
    for (const int number : named) FindFreeName(list.at(number), list);
}

bool ShipToAddresses::HasLostChanges() const {
    return std::ranges::any_of(
        written, [](const Written& each) { return each.fate->state == WriteFate::lost; });
}

void ShipToAddresses::CarryOver(const ShipToAddresses& former) {
    for (const Written& each : former.written) {
        if (each.fate->state == WriteFate::open) written.push_back(each);
        if (each.fate->state == WriteFate::lost) Apply(each.changes);
    }
    if (former.needsWriting) Apply(former.GetChanges());
    needsWriting = former.MustBeWritten();
}

void ShipToAddresses::TakeOver(const ShipToAddresses&, const ShipToAddresses& newest) {
    // Those of `newest` were written before, if it has any.
    std::vector<Written> all = newest.written;
    for (const Written& each : written) {
        if (std::ranges::find(all, each) == all.end()) all.push_back(each);
    }
    if (!needsWriting) *this = newest;
    written = std::move(all);
}

bool ShipToAddresses::operator==(const ShipToAddresses& other) const {
    return needsWriting == other.needsWriting && written == other.written && IsLike(other);
}

bool ShipToAddresses::IsLike(const ShipToAddresses& other) const {
    return defaultNumber == other.defaultNumber &&
           std::ranges::equal(list | std::views::values, other.list | std::views::values);
}
