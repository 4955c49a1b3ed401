// A field is known by its place in the record. The place says as well where the list cache's row
// keeps the field, if it does, and in what a change of it differs from the usual one. It also names
// the field's listeners, so no list numbers them, and each entry of an array has its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

#include "frame/field_text.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/row_text.h"

// Where a row keeps a field.
struct RowPlace {
    static constexpr std::int32_t nowhere = -1;

    // As the record does,
    std::int32_t offset = nowhere;
    std::int32_t size = 0;
    bool isRowText = false;
    // or in some bits of its header,
    std::uint32_t headerBits = 0;
    // or in a bit-field or as another type. `value` has the record's type.
    void (*load)(const void* row, void* value) = nullptr;
    void (*store)(void* row, const void* value) = nullptr;

    constexpr bool Exists() const { return offset != nowhere || headerBits || load; }
};

struct FieldPlace {
    enum Manner : std::uint8_t {
        // Users don't edit the field: it follows the transactions, also while somebody edits the
        // record. It is read afresh, and changed without lock and listeners.
        internal = 1,
        // A change isn't a reason to write the record.
        unmarked = 2,
        // A change doesn't ask for the write lock.
        unlocked = 4,
        // The listeners are those that the engine keeps for the name, or for the inactive flag.
        tellsOfName = 8,
        tellsOfHidden = 16,
        // Nobody is told.
        silent = 32,
    };
    // The offset of an entry that an array doesn't have.
    static constexpr std::int32_t outside = -1;

    std::int32_t offset;
    std::int32_t size;
    bool isText;
    RowPlace row = {};
    // Of a record number that the record holds as an element: finds that element at its place.
    CAbstractEdListElement& (*embedded)(void* place) = nullptr;
    std::uint8_t manners = 0;

    FieldPlace GetEntry(long index, std::int32_t count, bool ofTexts) const;
};

// What a getter answers and what a setter takes.
template <class T>
struct FieldTypes {
    static_assert(std::is_trivially_copyable_v<T>);
    using Got = T;
    using Given = T;
};
template <std::size_t width>
struct FieldTypes<char[width]> {
    using Got = const char (&)[width];
    using Given = const FieldText<width>&;
};
// An array has accessors for its entries only.
template <class Entry, std::size_t count>
struct FieldTypes<Entry[count]> : FieldTypes<Entry> {};

template <class T>
inline constexpr bool isFieldText = std::is_array_v<T> &&
                                    (std::is_same_v<std::remove_extent_t<T>, char>);

// The place of a value of that type.
template <class T>
struct PlaceOf : FieldPlace, FieldTypes<T> {
    using Entry = std::remove_extent_t<T>;

    constexpr PlaceOf With(Manner manner) const {
        PlaceOf place = *this;
        place.manners |= manner;
        return place;
    }
    PlaceOf<Entry> At(long index) const {
        static_assert(std::is_array_v<T> && !isFieldText<T>, "The member has no entries.");
        return {GetEntry(index, std::extent_v<T>, isFieldText<Entry>), {}};
    }
};

// A place that is found when it is needed: a record that embeds elements of its own list is
// complete only after the list's class.
template <class T>
struct LatePlaceOf : FieldTypes<T> {
    constexpr explicit LatePlaceOf(PlaceOf<T> (*finder)()) : find(finder) {}
    operator FieldPlace() const { return find(); }

    PlaceOf<T> (*find)();
};

// A field that isn't kept in the record has listeners all the same.
struct UnstoredPlace {
    const char* name;
    long index = 0;

    constexpr UnstoredPlace At(long entry) const { return {name, entry}; }
};

namespace FieldPlaces {

// An element that a record embeds counts as its record number.
template <class Member>
using Value =
    std::conditional_t<std::is_base_of_v<CAbstractEdListElement, Member>, std::int32_t, Member>;

// Whether a row's member holds the same bytes as the record's, or a text with room for them.
template <class InRecord, class InRow>
inline constexpr bool isAlike = std::is_same_v<InRecord, InRow>;
template <std::size_t width, std::size_t room>
inline constexpr bool isAlike<char[width], char[room]> = width <= room;
template <std::size_t width>
inline constexpr bool isAlike<char[width], RowText<width>> = true;
template <std::size_t count, std::size_t width>
inline constexpr bool isAlike<char[count][width], RowText<width>[count]> = true;

template <class T>
inline constexpr bool isRowText = false;
template <std::size_t width>
inline constexpr bool isRowText<RowText<width>> = true;

template <class InRow>
constexpr RowPlace InRowAt(std::size_t offset) {
    return {static_cast<std::int32_t>(offset), sizeof(InRow),
            isRowText<std::remove_extent_t<InRow>>};
}

template <class Member>
CAbstractEdListElement& Embedded(void* place) {
    return *static_cast<Member*>(place);
}

template <class Member>
constexpr PlaceOf<Value<Member>> Make(std::size_t offset, const RowPlace& row) {
    FieldPlace place{static_cast<std::int32_t>(offset), sizeof(Value<Member>), isFieldText<Member>,
                     row};
    if constexpr (!std::is_same_v<Value<Member>, Member>) place.embedded = Embedded<Member>;
    return {place, {}};
}

}  // namespace FieldPlaces

#define TYPE_OF_MEMBER(Whole, member) decltype(std::declval<Whole&>().member)

// The place of a member of the record, and of the row's member of the same name if it has one. A
// row's member that can't hold the record's value doesn't compile.
#define PLACE_OF(member) PLACE_IN(Fields, member)
#define PLACE_IN(Whole, member)                                                              \
    FieldPlaces::Make<TYPE_OF_MEMBER(Whole, member)>(                                        \
        offsetof(Whole, member), []<class R, class M>(R*, M*) -> RowPlace {                  \
            using T = FieldPlaces::Value<M>;                                                 \
            if constexpr (requires(R row) {                                                  \
                              &row.member;                                                   \
                              requires FieldPlaces::isAlike<T, decltype(row.member)>;        \
                          }) {                                                               \
                return FieldPlaces::InRowAt<TYPE_OF_MEMBER(R, member)>(offsetof(R, member)); \
            } else if constexpr (requires(R row) { row.member; }) {                          \
                return {.load =                                                              \
                            [](const void* row, void* value) {                               \
                                *static_cast<T*>(value) =                                    \
                                    static_cast<T>(static_cast<const R*>(row)->member);      \
                            },                                                               \
                        .store =                                                             \
                            [](void* row, const void* value) {                               \
                                static_cast<R*>(row)->member =                               \
                                    static_cast<TYPE_OF_MEMBER(R, member)>(                  \
                                        *static_cast<const T*>(value));                      \
                            }};                                                              \
            } else {                                                                         \
                return {};                                                                   \
            }                                                                                \
        }(static_cast<Row*>(nullptr), static_cast<TYPE_OF_MEMBER(Whole, member)*>(nullptr)))

// The place of a member that the row keeps in these bits of its header.
#define PLACE_IN_HEADER(member, bits)                                           \
    FieldPlaces::Make<TYPE_OF_MEMBER(Record, member)>(offsetof(Record, member), \
                                                      {.headerBits = EdListItemHdrTag::bits})
