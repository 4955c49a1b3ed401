/*
 * Carries values between a record in memory and the columns of one SQL table, as the layout's
 * fields direct. The constructor keeps the fields that have a column and lists their columns in
 * the same order; List, Load and Bind all follow that order, so a statement built from List fits
 * the column and parameter counting of the other two. Secret texts pass through the vault together
 * with a place made of table, column and key, so a row must be loaded and bound with the same key.
 */
#include "platform/rollbook/stored_columns.h"

#include <cstring>

#include "platform/filewarden/indexes.h"
#include "platform/toolbench/stored_values.h"

namespace {

// Copies bytes because `place` is an untyped address inside a record; Value must be trivially
// copyable.
template <class Value>
Value Get(const void* place) {
    Value value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

template <class Value>
void Put(void* place, const Value& value) {
    std::memcpy(place, &value, sizeof value);
}

// Decides by exclusion: a kind not named here counts as a whole number, so a new kind of another
// sort must be added to the list.
bool IsWholeNumber(const OVDataDict& field) {
    return !field.IsText() && !field.IsAmount() && field.kind != OVDataDict::longText &&
           field.kind != OVDataDict::date && field.kind != OVDataDict::real32 &&
           field.kind != OVDataDict::real64;
}

// The view points into the record and lasts only as long as that text does. A fixed buffer is read
// up to its size at most, even if no terminator is found.
std::string_view GetText(const OVDataDict& field, const void* place) {
    if (field.kind == OVDataDict::longText) return *static_cast<const std::string*>(place);
    const char* text = static_cast<const char*>(place);
    return {text, strnlen(text, field.size)};
}

const char* GetSqlType(const OVDataDict& field) {
    if (field.kind == OVDataDict::date) return dateSqlType;
    if (field.kind == OVDataDict::real32) return fractionSqlType;
    if (field.kind == OVDataDict::real64) return longFractionSqlType;
    if (!IsWholeNumber(field)) return textSqlType;
    return field.GetWidth() == 8 ? longNumberSqlType : numberSqlType;
}

// The order here fixes the order of the columns everywhere. An amount "price" gives "price" and
// then "price_form", and only the second gets the value from inOlderRows.
void AddSqlColumns(const OVDataDict& field, std::vector<DBMgr::TableColumn>& columns) {
    const char* older = field.inOlderRows ? field.inOlderRows : "";
    if (field.IsAmount()) {
        columns.push_back({GetColumnName(field), amountSqlType});
        columns.push_back({GetColumnName(field) + "_form", amountFormSqlType, older});
    } else {
        columns.push_back({GetColumnName(field), GetSqlType(field), older});
    }
}

}  // namespace

std::string GetColumnName(const OVDataDict& field) {
    // Number 0 adds no suffix: "line" stays "line", while number 3 makes it "line_3".
    return field.number ? field.column + ("_" + std::to_string(field.number)) : field.column;
}

std::vector<DBMgr::TableColumn> GetSqlColumns(const OVDataDict& field) {
    std::vector<DBMgr::TableColumn> columns;
    AddSqlColumns(field, columns);
    return columns;
}

int BindKey(DBMgr::Statement& statement, int parameter, StoredColumns::Key key) {
    // A key of two values bound from parameter 1 takes 1 and 2, and 3 is returned.
    for (const int value : key) statement.Bind(parameter++, std::int64_t{value});
    return parameter;
}

StoredColumns::StoredColumns(IDBManager& file, std::string table,
                             std::vector<std::string> keyColumns,
                             std::span<const OVDataDict> fields)
    : m_file(file), m_table(std::move(table)), m_keyColumns(std::move(keyColumns)) {
    m_fields.reserve(fields.size());
    m_columns.reserve(2 * fields.size());
    for (const OVDataDict& field : fields) {
        // A field without a column enters neither list, so Load and Bind pass it by. The others
        // are kept as pointers, so the caller's fields must outlive this object.
        if (!field.column) continue;
        m_fields.push_back(&field);
        AddSqlColumns(field, m_columns);
    }
}

// With the column "rate", "# = excluded.#" gives ", rate = excluded.rate", and "?" gives ", ?".
// The leading comma lets the list follow key columns directly; without columns the result is
// empty.
std::string StoredColumns::List(std::string_view pattern) const {
    std::string list;
    for (const DBMgr::TableColumn& column : m_columns) {
        list += ", ";
        std::string_view rest = pattern;
        for (std::size_t mark; (mark = rest.find('#')) != rest.npos; rest.remove_prefix(mark + 1)) {
            list.append(rest.substr(0, mark)).append(column.name);
        }
        list += rest;
    }
    return list;
}

std::string StoredColumns::MatchKey(std::size_t count) const {
    std::string condition;
    // `count` may not exceed the number of key columns. For the columns item_id and place, 1 gives
    // "item_id = ?" and 2 gives "item_id = ? AND place = ?".
    for (const std::string& column : std::span(m_keyColumns).first(count)) {
        condition += (condition.empty() ? "" : " AND ") + column + " = ?";
    }
    return condition;
}

void StoredColumns::Load(const DBMgr::Statement& selected, int column, Key key,
                         void* record) const {
    for (const OVDataDict* field : m_fields) {
        // SetRecordNumber needs the whole record, which LoadField doesn't have; that is why
        // LoadField has a branch of its own for whole numbers.
        if (IsWholeNumber(*field)) {
            SetRecordNumber(*field, record, selected.GetInt(column++));
        } else {
            LoadField(selected, column, key, *field, field->In(record));
        }
    }
}

void StoredColumns::LoadField(const DBMgr::Statement& selected, int& next, Key key,
                              const OVDataDict& field, void* place) const {
    const int column = next++;
    if (field.IsText()) {
        char* text = static_cast<char*>(place);
        if (field.isSecret) {
            // Leaves room for the terminator: with size 8, at most 7 characters are copied and the
            // 0 lands right behind them.
            text[Open(selected.GetText(column), field, key).copy(text, field.size - 1)] = 0;
        } else {
            selected.GetText(column, text, field.size);
        }
    } else if (field.kind == OVDataDict::longText) {
        std::string& text = *static_cast<std::string*>(place);
        text = selected.GetText(column);
        if (field.isSecret) text = Open(text, field, key);
    } else if (field.IsAmount()) {
        // The flags stand in the column after the amount, so `next` moves on by two here and by
        // one for other kinds.
        Put(place, GetAmount(selected, column, next++));
    } else if (field.kind == OVDataDict::date) {
        Put(place, GetDate(selected, column));
    } else if (field.kind == OVDataDict::real32) {
        Put(place, static_cast<float>(selected.GetDouble(column)));
    } else if (field.kind == OVDataDict::real64) {
        Put(place, selected.GetDouble(column));
    } else {
        const std::int64_t number = field.Fit(selected.GetInt(column));
        // Copies the first bytes of the 64-bit number, which are its low ones in little-endian
        // order: 513 in a field of width 2 becomes the bytes 1 and 2.
        std::memcpy(place, &number, field.GetWidth());
    }
}

Util::Status StoredColumns::Bind(DBMgr::Statement& statement, int& next, Key key,
                                 const void* record, Secrets secrets) const {
    // Secret fields whose text is empty in the record, with their parameters. What they get
    // depends on the stored row, which is read once for all of them after the loop.
    std::vector<std::pair<const OVDataDict*, int>> without;
    for (const OVDataDict* field : m_fields) {
        const int parameter = next++;
        const void* place = field->In(record);
        // Comes before the test for an empty text, since otherwise a secret that is to be dropped
        // could be taken over from the stored row.
        if (field->isSecret && secrets == emptySecrets) {
            statement.BindText(parameter, "");
        } else if (field->isSecret && GetText(*field, place).empty()) {
            without.emplace_back(field, parameter);
        } else if (field->isSecret) {
            std::string sealed;
            const Util::Status status = Seal(GetText(*field, place), *field, key, sealed);
            // Later parameters are still unbound at this point, so the caller must not run the
            // statement after a failure.
            if (status.Failed()) return status;
            statement.BindText(parameter, sealed);
        } else if (IsWholeNumber(*field)) {
            statement.Bind(parameter, GetRecordNumber(*field, record));
        } else if (field->IsAmount()) {
            BindAmount(statement, parameter, next++, Get<BalType>(place));
        } else if (field->kind == OVDataDict::date) {
            BindDate(statement, parameter, Get<DateType32>(place));
        } else if (field->kind == OVDataDict::real32) {
            statement.Bind(parameter, double{Get<float>(place)});
        } else if (field->kind == OVDataDict::real64) {
            statement.Bind(parameter, Get<double>(place));
        } else {
            statement.BindText(parameter, GetText(*field, place));
        }
    }
    if (without.empty()) return {};

    // Who lacks the key sees no text, and doesn't mean to delete what is there.
    std::string select = "SELECT 0";
    // The constant 0 takes column 0, so each name can be added with a comma before it and the
    // secrets begin at column 1.
    for (const auto& [field, parameter] : without) select += ", " + GetColumnName(*field);
    DBMgr::Statement stored = m_file.GetDatabase().Prepare(select + " FROM " + m_table + " WHERE " +
                                                           MatchKey(key.size()));
    BindKey(stored, 1, key);
    const bool exists = stored.Next();
    int column = 0;
    for (const auto& [field, parameter] : without) {
        std::string sealed = exists ? stored.GetText(++column) : "", opened;
        // A stored text that opens was readable, so the empty one in the record is a deletion and
        // is bound as such. One that doesn't open is bound again as it was, still sealed for the
        // same place.
        if (!sealed.empty() && m_file.GetVault().Open(sealed, GetPlace(*field, key), opened)) {
            sealed.clear();
        }
        statement.BindText(parameter, sealed);
    }
    // A failed read looks like a missing row above and binds empty texts, so the caller must heed
    // this status before it writes.
    return stored.GetStatus();
}

// Most fields name nothing, and take no room in their index then.
Util::Status StoredColumns::MakeIndexes() const {
    for (const OVDataDict* field : m_fields) {
        // FindNaming passes over parent fields too, so the columns it searches for a list are
        // those indexed here.
        if (field->GetNamedList() == OvEnumerations::EL_NONE || field->IsParent()) continue;
        const std::string column = GetColumnName(*field);
        const Util::Status made =
            DBMgr::MakeIndex(m_file.GetDatabase(), m_table + "_by_" + column,
                             m_table + " (" + column + ") WHERE " + column + " <> 0");
        if (made.Failed()) return made;
    }
    return {};
}

Util::Status StoredColumns::FindNaming(OvEnumerations::EdListTypeType list, int recNum,
                                       std::set<int>& found) const {
    for (const OVDataDict* field : m_fields) {
        if (field->GetNamedList() != list || field->IsParent()) continue;
        const std::string column = GetColumnName(*field);
        // The second condition repeats that of the partial index, because the database can't tell
        // from "= ?" alone that the value isn't 0. Number 0 therefore finds nothing.
        DBMgr::Statement rows =
            m_file.GetDatabase().Prepare("SELECT " + m_keyColumns[0] + " FROM " + m_table +
                                         " WHERE " + column + " = ? AND " + column + " <> 0");
        rows.Bind(1, std::int64_t{recNum});
        while (rows.Next()) found.insert(static_cast<int>(rows.GetInt(0)));
        if (rows.GetStatus().Failed()) return rows.GetStatus();
    }
    return {};
}

// For table "t", column "c" and key 7, 2 this is "t.c 7 2". Seal and Open must get the same string
// for a text, so a new table name, column name or key no longer fits what was sealed before.
std::string StoredColumns::GetPlace(const OVDataDict& field, Key key) const {
    std::string place = m_table + "." + GetColumnName(field);
    for (const int value : key) place += " " + std::to_string(value);
    return place;
}

std::string StoredColumns::Open(const std::string& sealed, const OVDataDict& field, Key key) const {
    std::string text;
    // An empty column skips the vault and gives an empty text. The vault's answer isn't passed on,
    // which is why Bind asks the vault itself.
    if (!sealed.empty()) m_file.GetVault().Open(sealed, GetPlace(field, key), text);
    return text;
}

Util::Status StoredColumns::Seal(std::string_view text, const OVDataDict& field, Key key,
                                 std::string& sealed) const {
    return m_file.GetVault().Seal(text, GetPlace(field, key), sealed);
}
