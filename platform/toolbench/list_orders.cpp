#include "platform/toolbench/list_orders.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/rollbook/element.h"

SortKey& SortKey::Add(std::int32_t number) {
    // Negative numbers come first.
    const std::uint32_t bits = static_cast<std::uint32_t>(number) ^ 0x8000'0000;
    for (const int shift : {24, 16, 8, 0}) m_bytes += static_cast<char>(bits >> shift);
    return *this;
}

SortKey& SortKey::Add(const char* text) {
    const std::size_t start = m_bytes.size();
    // With its terminator, so that it comes before the texts that begin with it.
    m_bytes.append(text, std::char_traits<char>::length(text) + 1);
    std::transform(m_bytes.begin() + start, m_bytes.end(), m_bytes.begin() + start,
                   CodePage::ToLower);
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
            path.emplace(path.begin(), GetKey(*element), element->GetRecNum());
        }
        return path;
    };
    const auto order = getPath(a) <=> getPath(b);
    return order < 0 ? -1 : order > 0;
}

void NameKey(const CAbstractEdListElement& element, SortKey& key) { key.Add(element.GetName()); }

void TypeAndNameKey(const CAbstractEdListElement& element, SortKey& key) {
    key.Add(element.GetAbstractType()).Add(element.GetName());
}
