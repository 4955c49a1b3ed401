// What the records of several lists do alike. Such a record is a plain part and what can't be in
// one, and other libraries copy, compare and clear it without an element:
//
//     struct TermType : ListRecord<TermType, TermFields, GetTermListPtr> {
//         using ListRecord::ListRecord;
//         CAttributeContainer attributes;
//     };
#pragma once

#include "platform/rollbook/list.h"
#include "platform/toolbench/record_layout.h"

template <class Record, class Fields, EdListTag* (*list)()>
struct ListRecord : Fields {
    using Plain = Fields;

    ListRecord() = default;
    explicit ListRecord(FeatureType) {}
    ListRecord(const ListRecord&) = default;
    // As the record is copied between elements: the transaction count stays.
    ListRecord& operator=(const ListRecord& other) {
        const auto count = this->transactionCount;
        static_cast<Fields&>(*this) = other;
        this->transactionCount = count;
        return *this;
    }
    friend bool operator==(const Record& a, const Record& b) {
        return list()->m_info->AreEqual(&a, &b);
    }
    // Like a copy, it leaves the transaction count.
    void Clear() { static_cast<Record&>(*this) = Record(); }
};
