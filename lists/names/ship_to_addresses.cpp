/*
 * Keeps the ship-to addresses of a name and works out what was changed in them. The list is built
 * from the rows with Bring and Apply, then NoteMade takes a snapshot; whatever differs from that
 * later is a change by the owner of the record. GetStays puts these changes behind the older ones
 * that aren't stored yet, and Apply repeats them in a newer list, perhaps that of another
 * customer. Apply must therefore get the stays in their order, and NoteMade must come after it, or
 * repeated changes would be taken for new ones.
 */
#include "lists/names/ship_to_addresses.h"

#include <algorithm>
#include <cstring>
#include <iterator>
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

// The address must be the element of the map itself, since it is told from the others by its place
// in memory. The number is put after the first name each time, cut to fit 20 characters:
// "Warehouse North Gate" becomes "Warehouse North Ga 2", and at 10 "Warehouse North G 10". A name
// that is free stays as it is.
void FindFreeName(Address& address, const std::map<int, Address>& all) {
    constexpr std::size_t longest = 20;
    const std::string name = address.GetName();
    const auto isTaken = [&](const Address& other) {
        return &other != &address && other.HasNameOf(address);
    };
    for (int count = 2; std::ranges::any_of(all | std::views::values, isTaken); ++count) {
        const std::string number = " " + std::to_string(count);
        address.SetName((name.substr(0, longest - number.size()) + number).c_str());
    }
}

}  // namespace

bool ShipToChange::ChangesLines() const {
    return !std::ranges::equal(before.GetLines(), now.GetLines(), AreSame);
}

bool ShipToChange::ChangesTexts() const {
    return ChangesLines() || !AreSame(before.GetName(), now.GetName());
}

const Address* ShipToAddresses::Find(long number) const {
    const auto found = list.find(static_cast<int>(number));
    return found == list.end() ? nullptr : &found->second;
}

bool ShipToAddresses::Contains(const std::string& key) const {
    return std::ranges::any_of(list,
                               [&](const auto& entry) { return key == entry.second.GetKey(); });
}

// Fills gaps: with 1, 2 and 4 in use it gives 3. It starts at 1 because 0 stands for no address.
int ShipToAddresses::FindFreeNumber() const {
    int number = 1;
    while (list.contains(number)) ++number;
    return number;
}

// Two passes, so that a copy is preferred to an address that is merely alike but has a lower
// number.
int ShipToAddresses::FindSame(const Address& address) const {
    auto found = std::ranges::find_if(
        list, [&](const auto& entry) { return address.IsCopyOf(entry.second); });
    if (found == list.end()) {
        found = std::ranges::find(list, address, &decltype(list)::value_type::second);
    }
    return found == list.end() ? 0 : found->first;
}

// New addresses come last: one of them may be like another that was changed.
ShipToAddresses::Changes ShipToAddresses::CompareWith(const Keys& all) const {
    Changes changes, additions;
    // An address that is still in the list is taken out of here, so what remains was removed. With
    // A and B before, and a changed A and a new C now, the answer is A, the removal of B, then C.
    auto removed = all;
    for (const auto& [number, address] : list) {
        ShipToChange change{.now = address, .isDefault = number == defaultNumber};
        if (const auto before = removed.extract(address.GetKey())) {
            change.before = before.mapped();
            change.wasDefault = change.before.GetRecNum() == madeDefault;
        }
        if (change.Adds()) {
            additions.push_back(change);
        } else if (change.ChangesTexts() || change.wasDefault != change.isDefault) {
            changes.push_back(change);
        }
    }
    for (const auto& [key, address] : removed) {
        changes.push_back({.before = address, .wasDefault = address.GetRecNum() == madeDefault});
    }
    changes.insert(changes.end(), additions.begin(), additions.end());
    return changes;
}

ShipToAddresses::Changes ShipToAddresses::GetRowChanges() const {
    Changes changes = CompareWith(read);
    std::erase_if(changes, [](const ShipToChange& change) { return !change.ChangesTexts(); });
    return changes;
}

std::vector<ShipToStay> ShipToAddresses::GetStays() const {
    std::vector<ShipToStay> all;
    for (const ShipToStay& stay : stays) {
        // What is stored is in the rows already and would be made twice. A lost stay loses its
        // fate below and so counts as unwritten again.
        if (stay.fate && stay.fate->state == WriteFate::stored) continue;
        all.push_back(stay);
        if (stay.IsLost()) all.back().fate = nullptr;
    }
    Changes changes = GetChanges();
    if (!needsWriting || changes.empty()) return all;
    // A copy that is deleted now goes as it came along. What was changed in it isn't for the
    // address that others have.
    for (ShipToStay& stay : all | std::views::reverse) {
        std::erase_if(stay.changes, [&](const ShipToChange& change) {
            if (change.Adds() || change.IsOfRow()) return false;
            const auto removal = std::ranges::find_if(changes, [&](const ShipToChange& later) {
                return later.Removes() && !later.IsOfRow() && later.before.IsCopyOf(change.now);
            });
            if (removal == changes.end()) return false;
            // The removal steps back to the state before the dropped change. If a copy went from A
            // to B in one stay and from B to C in the next, going backwards turns the removal of C
            // into one of B and then of A, which is how the copy came along.
            removal->before = change.before;
            return true;
        });
    }
    // What was chosen before and is given up now doesn't come along to another customer.
    const auto unchosen = std::ranges::find_if(changes, &ShipToChange::Unchooses);
    for (ShipToStay& stay : all) {
        for (ShipToChange& change : stay.changes) {
            const bool isVoid = unchosen != changes.end() && change.Chooses() &&
                                AreSame(change.now.GetKey(), unchosen->before.GetKey());
            if (isVoid) change.isDefault = false;
        }
    }
    // Last, because Apply makes the changes in this order.
    all.push_back({owner, isAtHome, changes});
    return all;
}

bool ShipToAddresses::HasLostChanges() const {
    return std::ranges::any_of(stays, &ShipToStay::IsLost);
}

// The id is read before the address becomes a copy, and the name is given before it enters the
// list, where it would meet itself. An address that has its like here adds nothing to the list,
// but is still noted in brought.
int ShipToAddresses::Bring(Address address, const GiveName& giveName) {
    const std::string id = address.GetKey();
    int number = FindSame(address);
    if (number == 0) {
        address.BecomeCopy();
        giveName(*this, address);
        number = FindFreeNumber();
        address.SetRecNum(number);
        list.emplace(number, address);
    }
    brought[id] = list.at(number).GetKey();
    return number;
}

// What was changed with another customer is a copy here, or isn't here.
int ShipToAddresses::FindChanged(const ShipToChange& change, bool isHere) const {
    const Address& sought = change.Adds() ? change.now : change.before;
    const auto find = [&](const auto& isSought) {
        const auto found =
            std::ranges::find_if(list, [&](const auto& entry) { return isSought(entry.second); });
        return found == list.end() ? 0 : found->first;
    };
    if (const int number = find(
            [&](const Address& address) { return AreSame(address.GetKey(), sought.GetKey()); })) {
        return number;
    }
    const int same = isHere || change.Adds()
                         ? FindSame(sought)
                         : find([&](const Address& address) { return address.IsCopyOf(sought); });
    // The last search is for a copy whose lines weren't changed here. With changed lines the
    // answer stays 0, and Apply puts it into the list as an address of its own.
    if (same != 0 || !isHere || change.Adds() || change.IsOfRow() || change.ChangesLines()) {
        return same;
    }
    // Others may have changed the lines of the one that it was a copy of.
    return find([&](const Address& address) { return address.HasOriginOf(sought); });
}

void ShipToAddresses::Apply(const ShipToStay& stay, const GiveName& giveName) {
    const bool isHere = stay.owner == owner;
    // Names are compared after the loop. If two addresses swap "A" and "B", the first would
    // otherwise meet the old "B" of the second and become "B 2".
    std::set<int> named;
    // Applied after the loop as well: giving up one default and choosing another are two changes,
    // and their order mustn't matter.
    int chosen = 0, unchosen = 0;
    bool isChoiceElsewhere = false;
    for (const ShipToChange& change : stay.changes) {
        if (!isHere && !stay.isAtHome && change.IsOfRow()) {
            // It stays with a customer that the name never had in the file.
            if (change.Chooses()) isChoiceElsewhere = true;
            continue;
        }
        if (change.Removes()) {
            // The row, and a copy that has come along. Its like stays for others, but the name has
            // given it up.
            std::erase_if(list, [&](const auto& entry) {
                const Address& address = entry.second;
                return AreSame(address.GetKey(), change.before.GetKey()) ||
                       (!*address.GetAbmId() && address.IsCopyOf(change.before));
            });
            const Address* held = Find(defaultNumber);
            // The default goes if it was just erased, or if it comes from the same origin as the
            // removed address that was the default.
            if (!held || (change.wasDefault && held->HasOriginOf(change.before))) defaultNumber = 0;
            continue;
        }
        int number = FindChanged(change, isHere);
        bool isBack = false;
        if (number != 0 && !change.Adds()) {
            ChangeTexts(list.at(number), change);
            if (!isHere) brought[change.before.GetKey()] = list.at(number).GetKey();
            if (!change.before.HasNameOf(change.now)) named.insert(number);
        } else if (number == 0 && isHere && change.ChangesTexts()) {
            Address address = change.now;
            // It keeps its former number unless another address has that by now.
            if (Find(address.GetRecNum())) address.SetRecNum(FindFreeNumber());
            number = static_cast<int>(address.GetRecNum());
            list.emplace(number, address);
            named.insert(number);
            isBack = !change.Adds();
        } else if (number == 0 && !isHere &&
                   (change.ChangesLines() || change.Adds() || change.Chooses())) {
            number = Bring(change.now, giveName);
            isBack = true;
        }
        // Others may have chosen another one meanwhile.
        const Address* held = Find(defaultNumber);
        if (change.Chooses() || (isBack && change.isDefault && (!held || *held == change.before))) {
            chosen = number;
        } else if (change.Unchooses()) {
            unchosen = number;
        }
    }
    if (chosen != 0) {
        defaultNumber = chosen;
    } else if (defaultNumber == unchosen && !isChoiceElsewhere) {
        defaultNumber = 0;
    }
    // By now all have given up their former names.
    for (const int number : named) FindFreeName(list.at(number), list);
}

// Right after this, GetChanges is empty.
void ShipToAddresses::NoteMade() {
    made.clear();
    for (const auto& [number, address] : list) made[address.GetKey()] = address;
    madeDefault = defaultNumber;
}

void ShipToAddresses::BecomeCopy() {
    for (auto& [number, address] : list) {
        if (!*address.GetAbmId()) address.BecomeCopy();
    }
    // The stays can go, since their effect is in the list and now shows as a difference from the
    // rows.
    made = read;
    stays.clear();
}

void ShipToAddresses::TakeOver(const ShipToAddresses&, const ShipToAddresses& newest) {
    // Those of `newest` were written before, if it has any.
    std::vector<ShipToStay> all = newest.stays;
    std::ranges::copy_if(stays, std::back_inserter(all), [&](const ShipToStay& stay) {
        // Stays are equal when their fates are, so two unwritten ones would pass for the same;
        // those without a fate are therefore kept before the comparison.
        return !stay.fate || std::ranges::find(newest.stays, stay) == newest.stays.end();
    });
    const bool wasMoving = isMoving;
    // A record with changes to write keeps its own list. Otherwise the assignment replaces
    // everything, which is why the stays and isMoving are put aside first.
    if (!needsWriting) *this = newest;
    isMoving = wasMoving;
    stays = std::move(all);
}

bool ShipToAddresses::operator==(const ShipToAddresses& other) const {
    return needsWriting == other.needsWriting && isMoving == other.isMoving &&
           stays == other.stays && IsLike(other);
}

// Addresses are compared in the order of their numbers, but a different number alone doesn't
// count, except for the default.
bool ShipToAddresses::IsLike(const ShipToAddresses& other) const {
    // An address is equal to one in other capitals, but who corrects them changes it.
    const auto isSame = [](const Address& one, const Address& another) {
        return !ShipToChange{.before = one, .now = another}.ChangesTexts();
    };
    return defaultNumber == other.defaultNumber &&
           std::ranges::equal(list | std::views::values, other.list | std::views::values, isSame);
}
