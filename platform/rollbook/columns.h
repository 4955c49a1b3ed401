// The lines of a list's layout table. A line names a member and its column; kind, width and places
// follow from the types `Record` and `Row` of the place where it stands:
//
//     using Record = AccntType;
//     using Row = AccntRow;
//     constexpr auto layout = RecordLayout(
//         COLUMN(name, "name"),
//         COLUMN(bankNum, "bank_number").Secret(),
//         COLUMN(endingBal, "balance").Internal(),
//         COLUMN(taxCode, "sales_tax_code").Names(EL_SALES_TAX_CODE),
//         COLUMN(color.red, "color_red"),
//         COLUMN(address, "address"));  // char[5][42]: address_1 to address_5
//
// A record is plain data, or derives first from a struct of plain data and names it `Plain`. Each
// member needs a line, COLUMN, MEMBER or SUB_ROWS; the attribute container, the transaction count
// and the two flags that tell what was updated get theirs by themselves. A mistake doesn't compile.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <type_traits>

#include "platform/basekit/datetype32.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_record.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/record_layout.h"

// A member with a column: a text in a char array or a std::string, a whole number, a float or a
// double, a date, an amount, a decimal, an embedded element, or an array of one of these.
#define COLUMN(member, column) LAYOUT_LINE(Record, Row, member, column)
// A member without one. Unless it is plain data it is assigned, compared with == and cleared by
// assigning a new one.
#define MEMBER(member) LAYOUT_LINE(Record, void, member, nullptr)

#define LAYOUT_LINE(InRecord, InRow, member, column)                                      \
    []<class R>(R*) {                                                                     \
        using Type = std::remove_reference_t<decltype(std::declval<InRecord&>().member)>; \
        auto lines = Layout::LinesOf<InRecord, Type, Layout::IsGiven(column)>(            \
            offsetof(InRecord, member), column);                                          \
        if constexpr (requires(R * row) { &row->member; }) {                              \
            using RowType = std::remove_reference_t<decltype(std::declval<R&>().member)>; \
            Layout::PlaceInRow<Type, RowType>(lines.fields, offsetof(R, member));         \
        } else if constexpr (requires(R * row) { row->member; }) {                        \
            lines.fields[0].row = Layout::unlikeInRow;                                    \
        }                                                                                 \
        return lines;                                                                     \
    }(static_cast<InRow*>(nullptr))

// Stops the compiler, which shows the rule.
constexpr void RequireOfLayout(bool holds, const char* rule) {
    if (!holds) throw rule;
}

// The entries for one member, or for several.
template <class Record, std::size_t count>
struct LayoutLines {
    std::array<OVDataDict, count> fields;
    std::array<std::uint8_t, count> alignments{};

    // Encrypted in the company file.
    constexpr LayoutLines Secret() const {
        return With([](OVDataDict& field) {
            RequireOfLayout(field.IsText() || field.kind == OVDataDict::longText,
                            "Only texts can be secret.");
            field.isSecret = true;
        });
    }
    // Users don't edit it: CopyInternalFields copies it, and CopyUserFields leaves it.
    constexpr LayoutLines Internal() const {
        return With([](OVDataDict& field) { field.group = internalFields; });
    }
    // It belongs to one loaded record: neither function copies it, and it isn't compared.
    constexpr LayoutLines State() const {
        return Uncompared().With([](OVDataDict& field) { field.group = stateFields; });
    }
    // Records that differ only in it are equal.
    constexpr LayoutLines Uncompared() const {
        return With([](OVDataDict& field) { field.isCompared = false; });
    }
    // It is an element of the list, or its record number: it keeps that element from being deleted
    // and follows when it is merged.
    constexpr LayoutLines Names(OvEnumerations::EdListTypeType list) const {
        return With([&](OVDataDict& field) {
            RequireOfLayout(
                field.kind == OVDataDict::element || field.kind == OVDataDict::integer32,
                "A record number has 32 bits.");
            field.size = list;
        });
    }
    // The row has these bits for it, in its 32-bit word at that place.
    constexpr LayoutLines InRowBits(std::size_t word, std::uint32_t bits) const
        requires(count == 1) {
        return With([&](OVDataDict& field) {
            field.row = static_cast<std::int16_t>(word);
            field.rowFlag = bits;
        });
    }
    // In a file that lacks the column, records get the value of this SQL expression instead of that
    // of a new record; an amount gets it as its flags.
    constexpr LayoutLines InOlderRows(const char* value) const {
        return With([&](OVDataDict& field) { field.inOlderRows = value; });
    }
    // Older files pack it in another way than its type suggests.
    constexpr LayoutLines PackedAs(OVDataDict::Kind kind, std::int16_t size = 0) const {
        return With([&](OVDataDict& field) {
            field.kind = kind;
            field.size = size;
        });
    }
    // All plain members from this one up to another, as one.
    constexpr LayoutLines Through(const LayoutLines& last) const requires(count == 1) {
        return With([&](OVDataDict& field) {
            RequireOfLayout(!field.column, "Each column has a line of its own.");
            field.kind = OVDataDict::bytes;
            field.memberSize = last.fields[0].offset + last.fields[0].memberSize - field.offset;
        });
    }

    template <class Change>
    constexpr LayoutLines With(Change change) const {
        LayoutLines changed = *this;
        for (OVDataDict& field : changed.fields) change(field);
        return changed;
    }
};

template <class Record, std::size_t... counts>
constexpr auto JoinLines(const LayoutLines<Record, counts>&... parts) {
    LayoutLines<Record, (counts + ... + 0)> all{};
    std::size_t next = 0;
    const auto add = [&](const auto& part) {
        for (std::size_t i = 0; i < part.fields.size(); ++i, ++next) {
            all.fields[next] = part.fields[i];
            all.alignments[next] = part.alignments[i];
        }
    };
    (add(parts), ...);
    return all;
}

// Members that no file has ever held, such as reserved places.
template <class Record, std::size_t... counts>
constexpr auto NeverStored(const LayoutLines<Record, counts>&... members) {
    return JoinLines(members...).PackedAs(OVDataDict::bytes);
}

// How lines are made of types, and a table of lines.
namespace Layout {

// As the place in the row: its member is a bit field or of another type.
inline constexpr std::int16_t unlikeInRow = -2;

constexpr bool IsGiven(const char*) { return true; }
constexpr bool IsGiven(std::nullptr_t) { return false; }

template <class T>
concept Text = std::is_same_v<T, char[sizeof(T)]>;
template <class T>
concept WholeNumber = std::is_integral_v<T> || std::is_enum_v<T>;
template <class T>
concept Element = std::is_base_of_v<CAbstractEdListElement, T>;
template <class T>
concept HoldsAttributes = requires(T value) {
    value.ClearAttributes();
};
// It has parts that are changed each by itself, or knows whether it was changed.
template <class T>
concept TakesOver = requires(T value) {
    value.TakeOver(value, value);
};
template <class T>
concept Array = std::is_array_v<T> && !Text<T>;

// `bytes`, `attributes` or `object` for a type that no column can hold.
template <class T>
constexpr OVDataDict::Kind KindOf() {
    using Field = OVDataDict;
    if (Text<T>) return Field::text;
    if (Element<T>) return Field::element;
    if (std::is_same_v<T, std::string>) return Field::longText;
    if (std::is_same_v<T, BalType>) return Field::amount;
    if (std::is_same_v<T, OVDecimal64>) return Field::decimal;
    if (std::is_same_v<T, DateType32>) return Field::date;
    if (std::is_same_v<T, float>) return Field::real32;
    if (std::is_same_v<T, double>) return Field::real64;
    if (HoldsAttributes<T>) return Field::attributes;
    if (!WholeNumber<T>) return std::is_trivially_copyable_v<T> ? Field::bytes : Field::object;
    if (sizeof(T) == 1) return Field::flag;
    if (sizeof(T) == 2) return Field::integer16;
    return sizeof(T) == 4 ? Field::integer32 : Field::integer64;
}

template <class T>
void Assign(void* to, const void* from) {
    if constexpr (Element<T>) {
        static_cast<T*>(to)->SetRecNum(static_cast<const T*>(from)->GetRecNum());
    } else {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
}
template <class T>
void Empty(void* member) {
    T& value = *static_cast<T*>(member);
    if constexpr (Element<T>) {
        value.SetRecNum(0);
    } else if constexpr (HoldsAttributes<T>) {
        value.ClearAttributes();
    } else {
        value = T();
    }
}
template <class T>
bool AreEqual(const void* a, const void* b) {
    return *static_cast<const T*>(a) == *static_cast<const T*>(b);
}
template <class T>
std::shared_ptr<void> Duplicate(const void* member) {
    return std::make_shared<T>(*static_cast<const T*>(member));
}
template <class T>
void Exchange(void* a, void* b) {
    static_cast<T*>(a)->swap(*static_cast<T*>(b));
}
template <class T>
void TakeOver(void* own, const void* before, const void* newest) {
    static_cast<T*>(own)->TakeOver(*static_cast<const T*>(before), *static_cast<const T*>(newest));
}
template <class T>
constexpr MemberOperations MakeOperations() {
    MemberOperations operations{Assign<T>, Empty<T>, AreEqual<T>};
    if constexpr (requires(T value) { value.swap(value); }) {
        operations.duplicate = Duplicate<T>;
        operations.exchange = Exchange<T>;
    }
    if constexpr (TakesOver<T>) operations.takeOver = TakeOver<T>;
    return operations;
}
template <class T>
inline constexpr MemberOperations operationsOf = MakeOperations<T>();

template <class Record, class Member, bool hasColumn>
constexpr auto LinesOf(std::size_t offset, const char* column) {
    using T = std::conditional_t<Array<Member>, std::remove_extent_t<Member>, Member>;
    constexpr OVDataDict::Kind kind = KindOf<T>();
    static_assert(!hasColumn || kind < OVDataDict::bytes,
                  "No column holds such a member: name its own members, or use SUB_ROWS.");
    static_assert(!std::is_pointer_v<T>, "Copies would share what a pointer points to.");
    LayoutLines<Record, Array<Member> ? std::extent_v<Member> : 1> lines{};
    for (std::size_t i = 0; i < lines.fields.size(); ++i) {
        OVDataDict& field = lines.fields[i];
        field.kind = kind;
        if constexpr (Text<T>) field.size = std::int16_t{sizeof(T)};
        field.offset = static_cast<std::int32_t>(offset + i * sizeof(T));
        field.column = column;
        field.number = Array<Member> ? static_cast<std::int16_t>(i + 1) : 0;
        field.memberSize = sizeof(T);
        field.isBool = std::is_same_v<T, bool>;
        if constexpr (!std::is_trivially_copyable_v<T> || TakesOver<T>) {
            field.operations =
                &operationsOf<std::conditional_t<Element<T>, CAbstractEdListElement, T>>;
        }
        lines.alignments[i] = alignof(T);
    }
    return lines;
}

template <class Member, class RowMember>
constexpr void PlaceInRow(std::span<OVDataDict> fields, std::size_t offset) {
    using T = std::conditional_t<Array<Member>, std::remove_extent_t<Member>, Member>;
    using InRow = std::conditional_t<Array<Member>, std::remove_extent_t<RowMember>, RowMember>;
    constexpr bool beside =
        Text<T> && std::is_same_v<InRow, RowText<sizeof(T)>> && sizeof(T) <= longestRowText;
    constexpr bool alike = beside ||
                           (std::is_same_v<T, InRow> && std::is_trivially_copyable_v<T>) ||
                           (Element<T> && std::is_same_v<InRow, std::int32_t>) ||
                           (WholeNumber<T> && WholeNumber<InRow> && sizeof(T) == sizeof(InRow));
    static_assert(alike || (WholeNumber<Member> && WholeNumber<RowMember>),
                  "The members of record and row don't agree.");
    static_assert(!Array<Member> || std::extent_v<Member> == std::extent_v<RowMember>,
                  "The arrays of record and row differ in length.");
    for (OVDataDict& field : fields) {
        field.row = alike ? static_cast<std::int16_t>(offset) : unlikeInRow;
        if (beside) field.rowFlag = OVDataDict::besideRow;
        offset += sizeof(InRow);
    }
}

constexpr void CheckLine(const OVDataDict& field) {
    RequireOfLayout(field.row != unlikeInRow,
                    "The row's member is a bit field or of another width: say InRowBits.");
    RequireOfLayout(field.kind != OVDataDict::element || !field.column || field.size != 0,
                    "An element's line says which list it Names.");
}

constexpr void CheckColumns(std::span<const OVDataDict> fields) {
    for (const OVDataDict& field : fields) {
        if (!field.column) continue;
        for (const OVDataDict& before : std::span(fields.data(), &field)) {
            if (!before.column || before.number != field.number) continue;
            const char *a = before.column, *b = field.column;
            while (*a && *a == *b) ++a, ++b;
            RequireOfLayout(*a != *b, "Two lines name one column.");
        }
    }
}

template <class Record>
struct PlainOf {
    using Type = Record;
};
template <class Record>
requires requires { typename Record::Plain; }
struct PlainOf<Record> {
    using Type = typename Record::Plain;
};

// The bytes of a struct up to the first member of one that derives from it.
template <class Plain>
constexpr std::size_t SizeAsBase() {
    struct Derived : Plain {
        char next;
    };
    return offsetof(Derived, next);
}

template <class Plain>
void ClearPlainPart(void* record) {
    const Plain fresh = Plain();
    std::memcpy(record, &fresh, SizeAsBase<Plain>());
}

// The lines that a record has by the names of its members.
template <class Record>
constexpr auto UsualLines() {
    constexpr LayoutLines<Record, 1> none{};
    std::array usual{none, none, none, none};
    if constexpr (requires { &Record::transactionCount; }) {
        usual[0] = MEMBER(transactionCount).State();
    }
    if constexpr (requires { &Record::variableFieldsUpdated; }) {
        usual[1] = MEMBER(variableFieldsUpdated).State();
    }
    if constexpr (requires { &Record::internalFieldsUpdated; }) {
        usual[2] = MEMBER(internalFieldsUpdated).State();
    }
    if constexpr (requires { &Record::attributes; }) usual[3] = MEMBER(attributes);
    return JoinLines(usual[0], usual[1], usual[2], usual[3]);
}

// Where a member lies.
struct Extent {
    int begin, end, alignment;
};

// Whether members take all these bytes: no constant can be made of what lies between them.
template <class Plain>
constexpr bool ReadBytes(std::size_t begin, std::size_t end) {
    using Bytes = std::array<std::byte, sizeof(Plain)>;
    const Bytes bytes = std::bit_cast<Bytes>(std::bit_cast<Plain>(Bytes()));
    int sum = 0;
    for (std::size_t i = begin; i < end; ++i) sum |= std::to_integer<int>(bytes[i]);
    return sum >= 0;
}
template <class Plain, std::size_t begin, std::size_t end>
concept Taken = requires {
    typename std::bool_constant<ReadBytes<Plain>(begin, end)>;
};

template <class Plain, std::size_t begin, std::size_t end>
constexpr void FindPadding(std::array<bool, sizeof(Plain)>& isPadding) {
    if constexpr (Taken<Plain, begin, end>) {
        return;
    } else if constexpr (end - begin == 1) {
        isPadding[begin] = true;
    } else {
        constexpr std::size_t middle = begin + (end - begin) / 2;
        FindPadding<Plain, begin, middle>(isPadding);
        FindPadding<Plain, middle, end>(isPadding);
    }
}

}  // namespace Layout

// The table of a record, for its DataListInfo.
template <class Record, std::size_t... counts>
constexpr auto RecordLayout(const LayoutLines<Record, counts>&... parts) {
    using Plain = typename Layout::PlainOf<Record>::Type;
    static_assert(std::is_trivially_copyable_v<Plain> && std::is_base_of_v<Plain, Record>,
                  "A record that isn't plain data derives from its `Plain` part.");
    static_assert(!std::is_polymorphic_v<Record>, "A record begins with its plain part.");
    constexpr int plainSize = Layout::SizeAsBase<Plain>();
    constexpr std::size_t own = (counts + ...);
    const auto lines = JoinLines(parts..., Layout::UsualLines<Record>());
    constexpr std::size_t most = std::tuple_size_v<decltype(lines.fields)>;

    Layout::CheckColumns(lines.fields);

    LayoutTable<most + 1> table{{}, sizeof(Record), Layout::ClearPlainPart<Plain>, plainSize};
    std::array<Layout::Extent, most + 1> extents{};
    std::size_t entries = 0, members = 0;
    for (std::size_t i = 0; i < most; ++i) {
        const OVDataDict& field = lines.fields[i];
        const auto isSame = [&](const Layout::Extent& other) {
            return other.begin == field.offset;
        };
        if (i >= own && (field.kind == OVDataDict::end ||
                         std::any_of(extents.begin(), extents.begin() + members, isSame))) {
            continue;
        }
        Layout::CheckLine(field);
        table.entries[entries++] = field;
        if (field.memberSize == 0) continue;
        extents[members++] = {field.offset, field.offset + field.memberSize, lines.alignments[i]};
    }

    extents[members++] = {sizeof(Record), sizeof(Record), alignof(Record)};
    std::sort(extents.begin(), extents.begin() + members,
              [](const Layout::Extent& a, const Layout::Extent& b) { return a.begin < b.begin; });
    std::array<bool, sizeof(Plain)> isPadding{};
    Layout::FindPadding<Plain, 0, sizeof(Plain)>(isPadding);
    int covered = 0;
    for (const Layout::Extent& extent : std::span(extents).first(members)) {
        RequireOfLayout(extent.begin >= covered, "A member has two lines.");
        const int endOfPlain = std::min(extent.begin, plainSize);
        while (covered < endOfPlain && isPadding[covered]) ++covered;
        RequireOfLayout(covered >= endOfPlain && extent.begin - covered < extent.alignment,
                        "A member has no line.");
        covered = extent.end;
    }
    return table;
}

// The lines for what the engine keeps of every element, mostly in the header of its row.
template <class Record>
struct EngineColumns {
    using Line = LayoutLines<Record, 1>;
    using Header = EdListItemHdrTag;
    using Row = void;

    static constexpr Line Deleted() {
        return COLUMN(deleted, "deleted").InRowBits(0, Header::deleted);
    }
    static constexpr Line Hidden() {
        return COLUMN(hidden, "inactive").InRowBits(0, Header::hidden);
    }
    static constexpr Line ToBeDeleted() {
        return COLUMN(toBeDeleted, "to_be_deleted").InRowBits(0, Header::toBeDeleted);
    }
    static constexpr Line DelCount() { return COLUMN(delCount, "delete_count"); }
    static constexpr Line Created() {
        return InHeader(COLUMN(timeStamp, "created"), offsetof(Header, created))
            .PackedAs(OVDataDict::created);
    }
    static constexpr Line Modified() {
        return InHeader(COLUMN(modTimeStamp, "modified"), offsetof(Header, modified))
            .PackedAs(OVDataDict::modified);
    }
    static constexpr Line Parent(OvEnumerations::EdListTypeType list) {
        return InHeader(COLUMN(parent, "parent"), offsetof(Header, parent)).Names(list);
    }
    static constexpr Line SubLevel() {
        return COLUMN(subLevel, "sub_level")
            .InRowBits(0, Header::subLevel)
            .PackedAs(OVDataDict::bits, 4);
    }

    // Older files keep the flags and small numbers of a record together, bit by bit.
    template <std::size_t... counts>
    static constexpr auto PackedFlags(const LayoutLines<Record, counts>&... flags) {
        return JoinLines(Mark(OVDataDict::beginFlags), flags..., Mark(OVDataDict::endFlags));
    }
    // The records of older files may end here.
    static constexpr Line MayEnd() { return Mark(OVDataDict::mayEnd); }

    // All but those of a tree, in the order in which older files pack most lists behind the name.
    static constexpr auto Usual() {
        return JoinLines(DelCount(), PackedFlags(Deleted(), Hidden(), ToBeDeleted()), Created(),
                         Modified());
    }

  private:
    static constexpr Line InHeader(const Line& line, std::size_t place) {
        return line.InRowBits(place, 0);
    }
    static constexpr Line Mark(OVDataDict::Kind kind) { return {{OVDataDict{kind}}}; }
};
