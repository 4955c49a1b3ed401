#include "platform/formsmith/table.h"

#include <algorithm>
#include <utility>

#include "platform/formsmith/form.h"

TeskTableTag::~TeskTableTag() {
    if (m_rowObject) Tell(tableFreeRowObject, reinterpret_cast<std::int64_t>(m_rowObject));
}

bool TeskTableTag::Initialize(TableProcedure procedure) {
    m_procedure = procedure;
    if (Tell(tableInitialize) == 0) return false;
    m_rowObject = reinterpret_cast<void*>(Tell(tableNewRowObject));
    return m_rowObject != nullptr;
}

int TeskTableTag::GetRowCount() { return static_cast<int>(Tell(tableGetRowCount)); }

std::shared_ptr<FormField> TeskTableTag::Bind(int row, std::size_t place) {
    Tell(tableBindRow, row, reinterpret_cast<std::int64_t>(m_rowObject));
    return m_fields[place].Bind(m_rowObject);
}

std::string TeskTableTag::GetCell(int row, const Column& cell) {
    const FormValue value = Bind(row, &cell - columns.data())->Get();
    const std::int64_t* number = std::get_if<std::int64_t>(&value);
    return number ? std::to_string(*number) : std::get<std::string>(value);
}

bool TeskTableTag::Validate() {
    if (m_validates || current < 0 || current >= GetRowCount()) return true;
    m_validates = true;
    const bool valid = Tell(tableValidateRow, current) == 0;
    m_validates = false;
    return valid;
}

bool TeskTableTag::Select(int row) { return TableSelectRow(this, row, true, -1, false); }

ResultCode TeskTableTag::Enter(int row, short columnId, const std::string& text) {
    const auto found = std::find_if(columns.begin(), columns.end(),
                                    [=](const Column& each) { return each.id == columnId; });
    if (found == columns.end() || row < 0 || row >= GetRowCount() || !object.IsUsable()) {
        return Result::invalidArgument;
    }
    if (row != current && !Select(row)) return Result::fail;
    row = current;
    column = columnId;
    if (!found->enabled || Tell(tableIsReadOnly) != 0) return Result::fail;

    const std::size_t place = found - columns.begin();
    const std::shared_ptr<FormField> field = Bind(row, place);
    const FormValue value = field->Read(text);
    if (!field->CanHold(value)) {
        TellWhatAFieldTakes(*field);
        return Result::fail;
    }
    const ResultCode result = field->Set(
        value, [](const void*) { return true; }, CBFunctor0());
    if (Result::Failed(result)) {
        Tell(tableCellRefused, result, columnId);
    } else {
        Tell(tableCellChanged, row, static_cast<std::int64_t>(place) + 1);
    }
    return result;
}

bool TeskTableTag::Insert(int row) {
    if (!object.IsUsable() || !Validate()) return false;
    // Validation may have moved or removed rows.
    row = std::min(row, GetRowCount());
    if (Tell(tableUserInserts, row, 1) == 0) return false;
    Follow(row, 1);
    return TableSelectRow(this, row, false, 0, false);
}

bool TeskTableTag::Delete(int row) {
    return object.IsUsable() && row >= 0 && row < GetRowCount() && TableDeleteRows(this, row, 1);
}

bool TeskTableTag::Press(KeyEvenInfoTag::Code key) {
    KeyEvenInfoTag event{key};
    return Tell(tableBeforeKey, column, reinterpret_cast<std::int64_t>(&event)) != 0;
}

bool TableSetOffsets(TeskTableTag* table, std::int64_t, std::vector<TableColumn> columns) {
    if (columns.size() != table->columns.size()) return false;
    table->m_fields = std::move(columns);
    return true;
}

FormMgrTag* TableGetFormMgr(TeskTableTag* table) { return &table->object.manager; }

bool TableInsertRows(TeskTableTag* table, int row, int count) {
    if (table->Tell(tableInsertRows, row, count) == 0) return false;
    table->Follow(row, count);
    return true;
}

bool TableDeleteRows(TeskTableTag* table, int row, int count) {
    const int before = table->GetRowCount();
    if (table->Tell(tableDeleteRows, row, count) == 0 || table->GetRowCount() == before) {
        return false;
    }
    table->Follow(row, -count);
    return true;
}

void TeskTableTag::Follow(int row, int count) {
    for (int* followed : {&current, &m_wanted}) {
        if (*followed < row) continue;
        *followed = count < 0 && *followed < row - count ? -1 : *followed + count;
    }
}

bool TableSelectRow(TeskTableTag* table, int row, bool leaves, int column, bool) {
    if (row >= 0 && row != table->current) {
        // Validation may move rows, and select one of them.
        if (leaves && !table->m_validates) {
            table->m_wanted = row;
            const bool valid = table->Validate();
            row = std::exchange(table->m_wanted, -1);
            if (!valid) return false;
        }
        if (row < 0 || row >= table->GetRowCount()) return false;
        table->current = row;
        table->Tell(tableRowEntered, row);
    }
    if (column >= 0 && column < std::ssize(table->columns)) {
        table->column = table->columns[column].id;
    }
    return true;
}

void TableEnableColumn(TeskTableTag* table, short column) {
    for (TeskTableTag::Column& each : table->columns) {
        if (each.id == column) each.enabled = true;
    }
}

void TableDisableColumn(TeskTableTag* table, short column, bool) {
    for (TeskTableTag::Column& each : table->columns) {
        if (each.id == column) each.enabled = false;
    }
}
