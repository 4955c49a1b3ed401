// How the record of a list element is made, copied, cleared and compared, and the holder through
// which copies of an element share one record.
#pragma once

#include <cstddef>
#include <cstring>
#include <functional>
#include <tuple>
#include <type_traits>

#include "platform/basekit/baltype.h"
#include "platform/rollbook/element.h"

// A record embeds the element that it names, or has its record number, as a row does.
inline void StoreElement(CAbstractEdListElement& place, int recNum) { place.SetRecNum(recNum); }
inline void StoreElement(std::int32_t& place, int recNum) { place = recNum; }
template <class Place>
void StoreElement(Place& place, const CAbstractEdListElement& named) {
    StoreElement(place, named.GetRecNum());
}

// A record begins with the part that users edit, ended by the transaction count, which the engine
// keeps, or where the record's `userPart` says. Elements of other lists, and custom attributes,
// follow where a list has them. A record with elements names them in `elements`, a tuple of member
// pointers, and is made with the feature type that they get. Where two lists refer to each other,
// one of them has only record numbers. Amounts that users edit may follow too, in `amounts`.
template <class Record>
struct RecordOperations {
    static constexpr std::size_t userPart = [] {
        if constexpr (requires { Record::userPart; }) return Record::userPart;
        return offsetof(Record, transactionCount);
    }();
    static constexpr bool hasAttributes = requires(Record record) { record.attributes; };

    static void Copy(Record& to, const Record& from) {
        std::memcpy(static_cast<void*>(&to), &from, userPart);
        ForEachElement([&](auto member) { StoreElement(to.*member, from.*member); });
        ForEachAmount([&](auto member) { to.*member = from.*member; });
        if constexpr (hasAttributes) to.attributes = from.attributes;
    }
    static void Clear(Record& record) {
        std::memset(static_cast<void*>(&record), 0, userPart);
        if constexpr (requires { record.SetDefaults(); }) record.SetDefaults();
        ForEachElement([&](auto member) { StoreElement(record.*member, 0); });
        ForEachAmount([&](auto member) { record.*member = BalType(); });
        if constexpr (hasAttributes) record.attributes.ClearAttributes();
    }
    static bool AreEqual(const Record& a, const Record& b) {
        bool equal = std::memcmp(&a, &b, userPart) == 0;
        ForEachElement([&](auto member) { equal = equal && a.*member == b.*member; });
        ForEachAmount(
            [&](auto member) { equal = equal && BalPickyCompare(a.*member, b.*member) == 0; });
        if constexpr (hasAttributes) equal = equal && a.attributes == b.attributes;
        return equal;
    }

    template <class Visit>
    static void ForEachElement(Visit visit) {
        if constexpr (requires { Record::elements; }) {
            std::apply([&](auto... members) { (visit(members), ...); }, Record::elements);
        }
    }
    template <class Visit>
    static void ForEachAmount(Visit visit) {
        if constexpr (requires { Record::amounts; }) {
            std::apply([&](auto... members) { (visit(members), ...); }, Record::amounts);
        }
    }
    static Record Make(FeatureType owner) {
        if constexpr (std::is_constructible_v<Record, FeatureType>) {
            return Record(FeatureOfOwned(owner));
        } else {
            return Record{};
        }
    }
};

// The fields of a record that are no elements. A record that embeds elements of its own class is
// complete only after that class, and so derives from a part with its other fields.
template <class Record>
struct PlainPart {
    using Type = Record;
};

template <class Record>
class RefCountedRecord final : public ELRefCountedData {
  public:
    explicit RefCountedRecord(ELRefCountedData** owner, FeatureType feature)
        : ELRefCountedData(owner), m_record(RecordOperations<Record>::Make(feature)) {}

    void* GetDataPtr() override { return &m_record; }
    void Clear() override { RecordOperations<Record>::Clear(m_record); }
    bool operator==(const ELRefCountedData& other) const override {
        return RecordOperations<Record>::AreEqual(
            m_record, static_cast<const RefCountedRecord&>(other).m_record);
    }
    void ReleaseEmbeddedRef(CAbstractEdListElement* element) override {
        const void* place = element;
        if (std::less_equal<>{}(static_cast<const void*>(this), place) &&
            std::less<>{}(place, static_cast<const void*>(this + 1))) {
            return;
        }
        RecordOperations<Record>::ForEachElement([&](auto member) {
            if constexpr (requires { (m_record.*member).SetRefDataPtr(nullptr); }) {
                (m_record.*member).SetRefDataPtr(nullptr);
            }
        });
    }

    Record m_record;
};
