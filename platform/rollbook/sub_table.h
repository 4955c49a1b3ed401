// Rows that belong to a record, such as the members of a group, in a table of their own:
//
//     constexpr SubTable members("item_members", "item_id",
//                                SUB_COLUMN(GroupMember, item, "member_id").Names(EL_ITEM));
//     constexpr auto layout = RecordLayout(..., SUB_ROWS(subItems, members));
//
// They are read, copied, compared and written with their owner, in its transaction, and leave the
// file when it is deleted. What they name is in use, and follows a merge.
//
// The table's key is the owner's record number and the row's `place`. The record holds them in a
//  - std::map<int, Row>, whose key is the place: it stays while other rows come and go;
//  - std::vector<Row>, whose index is the place;
//  - std::optional<Row>, for a block that only some records have.
//
// Rows can have rows of their own, by SUB_ROWS_OF. The owner column of that inner table holds the
// place of the outer row.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "platform/rollbook/columns.h"

// As COLUMN. A row is copied as a whole, but compared only in what has a line.
#define SUB_COLUMN(SubRowType, member, column) LAYOUT_LINE(SubRowType, void, member, column)

#define SUB_ROWS(member, table) SUB_ROWS_OF(Record, member, table)
#define SUB_ROWS_OF(Owner, member, table) \
    Layout::SubRowsOf<Owner, decltype(Owner::member)>(offsetof(Owner, member), table)

template <class Row, std::size_t count>
class SubTable : public SubTableInfo {
  public:
    template <std::size_t... counts>
    constexpr SubTable(const char* table, const char* owner,
                       const LayoutLines<Row, counts>&... lines)
        : SubTableInfo{table, owner, {}}, m_fields(JoinLines(lines...).fields) {
        for (const OVDataDict& field : m_fields) {
            RequireOfLayout(field.kind != OVDataDict::element,
                            "A sub-row names an element by its record number.");
            RequireOfLayout(field.group == userFields, "Sub-rows are copied as a whole.");
        }
        Layout::CheckColumns(m_fields);
        fields = m_fields;
    }
    SubTable(const SubTable&) = delete;
    SubTable& operator=(const SubTable&) = delete;

  private:
    std::array<OVDataDict, count> m_fields;
};
template <class Row, std::size_t... counts>
SubTable(const char*, const char*, const LayoutLines<Row, counts>&...)
    -> SubTable<Row, (counts + ...)>;

namespace Layout {

template <class Row, class Rows>
std::vector<SubRow> GetRows(const void* member) {
    Rows& rows = *const_cast<Rows*>(static_cast<const Rows*>(member));
    std::vector<SubRow> found;
    if constexpr (std::is_same_v<Rows, std::map<int, Row>>) {
        for (auto& [place, row] : rows) found.push_back({place, &row});
    } else if constexpr (std::is_same_v<Rows, std::vector<Row>>) {
        for (Row& row : rows) found.push_back({static_cast<int>(found.size()), &row});
    } else if (rows) {
        found.push_back({0, &*rows});
    }
    return found;
}

template <class Row, class Rows>
void* AddRow(void* member, int place) {
    Rows& rows = *static_cast<Rows*>(member);
    if constexpr (std::is_same_v<Rows, std::map<int, Row>>) {
        return &rows[place];
    } else if constexpr (std::is_same_v<Rows, std::vector<Row>>) {
        return &rows.emplace_back();
    } else {
        return &rows.emplace();
    }
}

template <class Row, class Rows>
inline constexpr MemberOperations operationsOfRows{.copy = Assign<Rows>,
                                                   .clear = Empty<Rows>,
                                                   .getRows = GetRows<Row, Rows>,
                                                   .addRow = AddRow<Row, Rows>,
                                                   .duplicate = Duplicate<Rows>,
                                                   .exchange = Exchange<Rows>};

constexpr bool HasSecrets(const SubTableInfo& table) {
    return std::ranges::any_of(table.fields, [](const OVDataDict& field) {
        return field.isSecret || (field.kind == OVDataDict::subRows && HasSecrets(*field.subTable));
    });
}

template <class Owner, class Rows, class Row, std::size_t count>
constexpr LayoutLines<Owner, 1> SubRowsOf(std::size_t offset, const SubTable<Row, count>& table) {
    constexpr bool isVector = std::is_same_v<Rows, std::vector<Row>>;
    static_assert(isVector || std::is_same_v<Rows, std::map<int, Row>> ||
                      std::is_same_v<Rows, std::optional<Row>>,
                  "The member is no map, vector or optional of the table's rows.");
    // Who lacks the key leaves a secret at its place, which must stay that of its row.
    RequireOfLayout(!isVector || !HasSecrets(table), "Rows with secrets stand in a map.");
    return {{OVDataDict{.kind = OVDataDict::subRows,
                        .offset = static_cast<std::int32_t>(offset),
                        .memberSize = sizeof(Rows),
                        .operations = &operationsOfRows<Row, Rows>,
                        .subTable = &table}},
            {alignof(Rows)}};
}

}  // namespace Layout
