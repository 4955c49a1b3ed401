/*
 * Turns what an element is sorted by into a string of bytes, so that plain string comparison gives
 * the order of the list. A ListOrder lets its key function fill a SortKey and compares the
 * results, for a tree along the whole path from the top.
 */
#include "platform/toolbench/list_orders.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/rollbook/element.h"

SortKey& SortKey::Add(std::int32_t number) {
    // Negative numbers come first.
    const std::uint32_t bits = static_cast<std::uint32_t>(number) ^ 0x8000'0000;
    // Highest byte first, because strings compare from the front: -1 gives 7FFFFFFF, which sorts
    // before 80000000 for 0.
    for (const int shift : {24, 16, 8, 0}) m_bytes += static_cast<char>(bits >> shift);
    return *this;
}

SortKey& SortKey::Add(const char* text) {
    // A text comes before those that begin with it: both marks sort before any character.
    constexpr char end = 0, accentsFollow = 1;
    const std::string_view letters(text);
    CodePage::AppendBaseLetters(letters, m_bytes);
    // Accents only decide between texts with the same base letters, and the one without any comes
    // first, as 0 is less than 1.
    if (!CodePage::IsAscii(letters)) {
        m_bytes += accentsFollow;
        std::ranges::transform(letters, std::back_inserter(m_bytes), CodePage::ToLower);
    }
    m_bytes += end;
    return *this;
}

std::string ListOrder::GetKey(const CAbstractEdListElement& element) const {
    SortKey key;
    addKey(element, key);
    return std::move(key).GetBytes();
}

int ListOrder::operator()(const CAbstractEdListElement* a, const CAbstractEdListElement* b) const {
    if (a->GetDeleted() != b->GetDeleted()) return a->GetDeleted() ? 1 : -1;
    if (shape == flat) return GetKey(*a).compare(GetKey(*b));
    // From the top down to the element.
    const auto getPath = [this](const CAbstractEdListElement* element) {
        std::vector<std::pair<std::string, int>> path;
        for (; element; element = element->UseAbstractParent()) {
            // The record number keeps siblings with equal keys apart; otherwise their parts would
            // be mixed.
            path.emplace(path.begin(), GetKey(*element), element->GetRecNum());
        }
        return path;
    };
    // A path that is the beginning of another is less, which puts an element before its parts.
    const auto order = getPath(a) <=> getPath(b);
    return order < 0 ? -1 : order > 0;
}

void NameKey(const CAbstractEdListElement& element, SortKey& key) { key.Add(element.GetName()); }

void TypeAndNameKey(const CAbstractEdListElement& element, SortKey& key) {
    key.Add(element.GetAbstractType()).Add(element.GetName());
}
