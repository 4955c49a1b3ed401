// What the records of several lists do alike. Such a record is a plain part and what can't be in
// one, and other libraries copy, compare and clear it without an element:
//
//     struct TermType : ListRecord<TermType, TermFields, GetTermListPtr> {
//         using ListRecord::ListRecord;
//         CAttributeContainer attributes;
//     };
#pragma once

#include <cstddef>
#include <cstring>

#include "platform/rollbook/list.h"
#include "platform/toolbench/record_layout.h"

namespace Layout {
// The bytes of a struct up to the first member of one that derives from it.
template <class Plain>
constexpr std::size_t SizeAsBase() {
    struct Derived : Plain {
        char next;
    };
    return offsetof(Derived, next);
}
}  // namespace Layout

template <class Record, class Fields, EdListTag* (*list)()>
struct ListRecord : Fields {
    using Plain = Fields;

    ListRecord() = default;
    explicit ListRecord(FeatureType) {}
    ListRecord(const ListRecord&) = default;
    // As the record is copied between elements: the transaction count stays.
    ListRecord& operator=(const ListRecord& other) {
        const auto count = this->transactionCount;
        // Also the bytes between the members, which are compared.
        std::memmove(static_cast<void*>(this), &other, Layout::SizeAsBase<Plain>());
        this->transactionCount = count;
        return *this;
    }
    friend bool operator==(const Record& a, const Record& b) {
        return list()->m_info->AreEqual(&a, &b);
    }
    // Like a copy, it leaves the transaction count.
    void Clear() { static_cast<Record&>(*this) = Record(); }
};
