// The orders in which lists stand. An order says what an element is sorted by, its key; from that
// follow the comparison of two elements and the sorting of a whole list, which asks each element
// only once. Each list says in its description which of the orders here it has, or brings its own.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

class CAbstractEdListElement;

// Numbers and texts, the most important first, as bytes that sort as they do.
class SortKey {
  public:
    SortKey& Add(std::int32_t number);
    // Letters sort alike whether capital or small.
    SortKey& Add(const char* text);

    std::string GetBytes() && { return std::move(m_bytes); }

  private:
    std::string m_bytes;
};

struct ListOrder {
    using Key = void(const CAbstractEdListElement& element, SortKey& key);
    // In a tree an element comes before its parts, and these before its next sibling; the keys
    // order siblings.
    enum Shape { flat, tree };

    Key* addKey = nullptr;  // none for an order that the list doesn't have
    Shape shape = flat;

    explicit operator bool() const { return addKey != nullptr; }
    bool operator==(const ListOrder&) const = default;
    std::string GetKey(const CAbstractEdListElement& element) const;
    // Negative, zero or positive as the first element sorts before, with or after the second.
    // Deleted elements come last.
    int operator()(const CAbstractEdListElement* a, const CAbstractEdListElement* b) const;
};

ListOrder::Key NameKey, TypeAndNameKey;

inline constexpr ListOrder CompareByName{NameKey};
inline constexpr ListOrder CompareByTypeAndName{TypeAndNameKey};
inline constexpr ListOrder CompareInTreeByName{NameKey, ListOrder::tree};
