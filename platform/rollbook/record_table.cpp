#include "platform/rollbook/record_table.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>

#include "platform/rollbook/list.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/stored_values.h"

namespace {

// How many programs can have a company file open at a time and still issue different numbers.
constexpr std::int64_t changeStep = 4096;

std::vector<DBMgr::TableColumn> GetColumns(const OVDataDict& field) {
    const std::string name = field.column;
    if (field.IsAmount()) return {{name, amountSqlType}, {name + "_form", amountFormSqlType}};
    if (field.kind == OVDataDict::date) return {{name, dateSqlType}};
    if (field.kind == OVDataDict::real32) return {{name, fractionSqlType}};
    return {{name, field.IsText() ? textSqlType : numberSqlType}};
}

// Both go on to the column or parameter of the next field. What is neither a text, an
// amount, a date nor a fraction is a whole number, which `load` puts into its place.
template <class LoadNumber>
void Load(const DBMgr::Statement& selected, int& column, const OVDataDict& field, void* place,
          LoadNumber load) {
    const int first = column++;
    if (field.IsText()) {
        selected.GetText(first, static_cast<char*>(place), field.size);
    } else if (field.IsAmount()) {
        const BalType amount = GetAmount(selected, first, column++);
        std::memcpy(place, &amount, sizeof amount);
    } else if (field.kind == OVDataDict::date) {
        const DateType32 date = GetDate(selected, first);
        std::memcpy(place, &date, sizeof date);
    } else if (field.kind == OVDataDict::real32) {
        const auto number = static_cast<float>(selected.GetDouble(first));
        std::memcpy(place, &number, sizeof number);
    } else {
        load(static_cast<std::int32_t>(selected.GetInt(first)));
    }
}

void Bind(DBMgr::Statement& statement, int& next, const OVDataDict& field, const void* record) {
    const int parameter = next++;
    const unsigned char* place = static_cast<const unsigned char*>(record) + field.offset;
    if (field.IsText()) {
        const char* text = reinterpret_cast<const char*>(place);
        statement.BindText(parameter, {text, strnlen(text, field.size)});
    } else if (field.IsAmount()) {
        BindAmount(statement, parameter, next++, *reinterpret_cast<const BalType*>(place));
    } else if (field.kind == OVDataDict::date) {
        DateType32 date;
        std::memcpy(&date, place, sizeof date);
        BindDate(statement, parameter, date);
    } else if (field.kind == OVDataDict::real32) {
        float number;
        std::memcpy(&number, place, sizeof number);
        statement.Bind(parameter, double{number});
    } else {
        statement.Bind(parameter, std::int64_t{GetRecordNumber(field, record)});
    }
}

}  // namespace

void SetRowBits(unsigned char* row, const OVDataDict& field, std::int32_t number) {
    auto& word = field.row ? *reinterpret_cast<std::uint32_t*>(row + field.row)
                           : reinterpret_cast<EdListItemHdrTag*>(row)->flags;
    const std::uint32_t bits = static_cast<std::uint32_t>(number)
                               << std::countr_zero(field.rowFlag);
    word = (word & ~field.rowFlag) | (bits & field.rowFlag);
}

RecordTable::RecordTable(IDBManager& file, const char* name, const DataListInfo& layout)
    : m_file(file), m_name(name), m_soughtBy(layout.GetSoughtBy()) {
    std::string columns, rowColumns, parameters, assignments;
    for (const OVDataDict& field : layout) {
        if (!field.column) continue;
        const bool inRow = field.row != OVDataDict::notInRow;
        m_columns.push_back(&field);
        if (inRow) m_rowColumns.push_back(&field);
        for (const DBMgr::TableColumn& sqlColumn : GetColumns(field)) {
            const std::string& column = m_sqlColumns.emplace_back(sqlColumn).name;
            columns += ", " + column;
            parameters += ", ?";
            assignments += ", " + column + " = ?";
            if (inRow) rowColumns += ", " + column;
        }
    }
    m_read = "SELECT change" + columns + " FROM " + m_name + " WHERE recnum = ?";
    m_lastNumber = "SELECT MAX(recnum) FROM " + m_name;
    m_lastChange = "SELECT MAX(change) FROM " + m_name;
    m_insert = "INSERT INTO " + m_name + " (change" + columns + ", recnum) VALUES (?" + parameters +
               ", ?)";
    m_update = "UPDATE " + m_name + " SET change = ?" + assignments + " WHERE recnum = ?";
    m_rows = "SELECT recnum, change" + rowColumns + " FROM " + m_name;
}

Util::Status RecordTable::Create() {
    DBMgr::Database& database = m_file.GetDatabase();
    const Util::Status made = database.MakeTable(
        m_name, "recnum INTEGER PRIMARY KEY, change BIGINT NOT NULL", m_sqlColumns);
    if (made.Failed()) return made;
    std::string indexes =
        "CREATE INDEX IF NOT EXISTS " + m_name + "_change ON " + m_name + " (change)";
    if (m_soughtBy) {
        indexes += "; CREATE INDEX IF NOT EXISTS " + m_name + "_sought ON " + m_name + " (" +
                   m_soughtBy + ")";
    }
    return database.Execute(indexes);
}

Util::Status RecordTable::Read(int recNum, void* record, std::int64_t& change) {
    change = 0;
    DBMgr::Statement select = m_file.GetDatabase().Prepare(m_read);
    select.Bind(1, std::int64_t{recNum});
    if (!select.Next()) return select.GetStatus();
    change = select.GetInt(0);
    int column = 1;
    for (const OVDataDict* field : m_columns) {
        if (field->isSecret) {
            GetSecret(select, column++, *field, recNum, static_cast<char*>(record) + field->offset);
            continue;
        }
        Load(select, column, *field, static_cast<unsigned char*>(record) + field->offset,
             [&](std::int32_t number) { SetRecordNumber(*field, record, number); });
    }
    return {};
}

// Larger than any change in the table, and never issued by another program that is running, even
// when one of the two is rolled back.
Util::Status RecordTable::IssueChange() {
    DBMgr::Statement last = m_file.GetDatabase().Prepare(m_lastChange);
    const std::int64_t newest = std::max(last.Next() ? last.GetInt(0) : 0, m_issued);
    if (last.GetStatus().Failed()) return last.GetStatus();
    if (newest > std::numeric_limits<std::int64_t>::max() - 2 * changeStep) {
        return Util::Status(Result::fail,
                            "The company file is damaged: it has a record with an impossible"
                            " change number. Open your latest backup copy instead.");
    }
    m_issued =
        (newest / changeStep + 1) * changeStep + m_file.GetLocks().GetUserNumber() % changeStep;
    return {};
}

Util::Status RecordTable::Insert(int& recNum, const void* record, std::int64_t& change) {
    DBMgr::Statement last = m_file.GetDatabase().Prepare(m_lastNumber);
    const int added = static_cast<int>(last.Next() ? last.GetInt(0) : 0) + 1;
    if (last.GetStatus().Failed()) return last.GetStatus();
    if (added >= mostRecords) return Util::Status(Result::fail, "This list is full.");
    const Util::Status status = Write(m_insert, added, record, change);
    if (status.Succeeded()) recNum = added;
    return status;
}

Util::Status RecordTable::Update(int recNum, const void* record, std::int64_t& change) {
    return Write(m_update, recNum, record, change);
}

Util::Status RecordTable::Write(const std::string& sql, int recNum, const void* record,
                                std::int64_t& change) {
    if (const Util::Status issued = IssueChange(); issued.Failed()) return issued;
    const std::int64_t next = m_issued;
    DBMgr::Statement write = m_file.GetDatabase().Prepare(sql);
    int parameter = 1;
    write.Bind(parameter++, next);
    for (const OVDataDict* field : m_columns) {
        if (!field->isSecret) {
            Bind(write, parameter, *field, record);
            continue;
        }
        const char* text = static_cast<const char*>(record) + field->offset;
        std::string sealed;
        const Util::Status status =
            Seal(*field, recNum, {text, strnlen(text, field->size)}, sealed);
        if (status.Failed()) return status;
        write.BindText(parameter++, sealed);
    }
    write.Bind(parameter, std::int64_t{recNum});
    const Util::Status status = write.Run();
    if (status.Succeeded()) change = next;
    return status;
}

std::string RecordTable::GetPlace(const OVDataDict& field, int recNum) const {
    return m_name + "." + field.column + " " + std::to_string(recNum);
}

void RecordTable::GetSecret(const DBMgr::Statement& selected, int column, const OVDataDict& field,
                            int recNum, char* text) const {
    std::string opened;
    m_file.GetVault().Open(selected.GetText(column), GetPlace(field, recNum), opened);
    text[opened.copy(text, static_cast<std::size_t>(field.size) - 1)] = 0;
}

Util::Status RecordTable::Seal(const OVDataDict& field, int recNum, std::string_view text,
                               std::string& sealed) const {
    if (!text.empty()) return m_file.GetVault().Seal(text, GetPlace(field, recNum), sealed);
    // Who lacks the key sees no text, and doesn't mean to delete what is there.
    DBMgr::Statement stored = m_file.GetDatabase().Prepare("SELECT " + std::string(field.column) +
                                                           " FROM " + m_name + " WHERE recnum = ?");
    stored.Bind(1, std::int64_t{recNum});
    if (stored.Next()) sealed = stored.GetText(0);
    if (std::string opened; m_file.GetVault().Open(sealed, GetPlace(field, recNum), opened)) {
        sealed.clear();
    }
    return stored.GetStatus();
}

DBMgr::Statement RecordTable::SelectAll() {
    return m_file.GetDatabase().Prepare(m_rows + " ORDER BY recnum");
}

DBMgr::Statement RecordTable::SelectChangedAfter(std::int64_t change) {
    DBMgr::Statement select =
        m_file.GetDatabase().Prepare(m_rows + " WHERE change > ? ORDER BY change");
    select.Bind(1, change);
    return select;
}

DBMgr::Statement RecordTable::SelectOne(int recNum) {
    DBMgr::Statement select = m_file.GetDatabase().Prepare(m_rows + " WHERE recnum = ?");
    select.Bind(1, std::int64_t{recNum});
    return select;
}

DBMgr::Statement RecordTable::SelectHolding(const std::vector<const OVDataDict*>& fields,
                                            int value) {
    std::string conditions;
    for (const OVDataDict* field : fields) {
        conditions +=
            (conditions.empty() ? " WHERE " : " OR ") + std::string(field->column) + " = ?";
    }
    DBMgr::Statement select =
        m_file.GetDatabase().Prepare("SELECT recnum FROM " + m_name + conditions);
    for (std::size_t i = 0; i < fields.size(); ++i) {
        select.Bind(static_cast<int>(i) + 1, std::int64_t{value});
    }
    return select;
}

int RecordTable::GetRecNum(const DBMgr::Statement& selected) {
    const std::int64_t recNum = selected.GetInt(0);
    return recNum > 0 && recNum < mostRecords ? static_cast<int>(recNum) : 0;
}

void RecordTable::FillRow(const DBMgr::Statement& selected, unsigned char* row) const {
    auto* header = reinterpret_cast<EdListItemHdrTag*>(row);
    header->flags = EdListItemHdrTag::complete;
    header->change = selected.GetInt(1);
    int column = 2;
    for (const OVDataDict* field : m_rowColumns) {
        unsigned char* place = row + field->row;
        if (field->IsBesideRow()) {
            char text[longestRowText];
            if (field->isSecret) {
                GetSecret(selected, column++, *field, GetRecNum(selected), text);
            } else {
                selected.GetText(column++, text, field->size);
            }
            ElCopyStrToVariableCacheBuf(*reinterpret_cast<char**>(place), text, field->size);
            continue;
        }
        Load(selected, column, *field, place, [&](std::int32_t number) {
            if (field->rowFlag) {
                SetRowBits(row, *field, number);
            } else {
                std::memcpy(place, &number, field->GetWidth());
            }
        });
    }
}
