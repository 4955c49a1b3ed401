#include "platform/formsmith/table.h"

#include <algorithm>
#include <utility>

#include "platform/formsmith/table_source.h"
#include "platform/frontdesk/main_window.h"

TeskTableTag::TeskTableTag(FormObjTag& place)
    : FormMgrTag(place.manager.window, &place, nullptr, place.manager.refCon) {}

TeskTableTag::~TeskTableTag() {
    Unbind();
    if (!m_source || m_source->m_table != this) return;
    m_source->m_table = nullptr;
    m_source->OnDetached();
}

void TeskTableTag::SetSource(std::shared_ptr<TableSourceBase> source) {
    if (!m_source) m_source = std::move(source);
}

void TeskTableTag::Start() {
    m_source->m_table = this;
    m_source->OnAttached();
}

int TeskTableTag::GetRowCount() { return m_source->GetRowCount(); }

std::string TeskTableTag::GetCell(int row, short columnId) {
    FormObjTag* cell = Find(columnId);
    if (!cell || !HasRow(row)) return {};
    // A screen may read cells while a value is being entered in another row.
    const std::optional<int> read = std::exchange(m_read, row);
    FormValue value = std::move(cell->value);
    FormWinRefreshObj(this, columnId);
    std::string text = cell->GetText();
    cell->value = std::move(value);
    m_read = read;
    return text;
}

FormLook TeskTableTag::GetRowLook(int row) {
    return HasRow(row) ? m_source->GetRowLook(row) : FormLook();
}

bool TeskTableTag::Validate() {
    if (m_validates || !HasRow(current)) return true;
    m_validates = true;
    const bool valid = m_source->OnValidateRow(current);
    m_validates = false;
    return valid;
}

bool TeskTableTag::Select(int row) {
    FormWinTag::Hold hold(window);
    return holder->IsUsable() && HasRow(row) && window.GoTo(*holder) &&
           TableSelectRow(this, row, true, -1, false);
}

bool TeskTableTag::Open(int row) {
    FormWinTag::Hold hold(window);
    if (!Select(row)) return false;
    m_source->OnRowOpened(current);
    return true;
}

ResultCode TeskTableTag::Enter(int row, short columnId, const FormValue& value) {
    FormWinTag::Hold hold(window);
    FormObjTag* cell = Find(columnId);
    if (!cell || !HasRow(row) || !holder->IsUsable()) return Result::invalidArgument;
    if (!Select(row)) return Result::fail;
    column = columnId;
    if (!cell->IsUsable() || !m_source->CanChange(current, column)) return Result::fail;
    FormWinRefreshObj(this, column);
    return window.Put(*cell, value);
}

std::int64_t TeskTableTag::Send(FormEventType event, FormObjTag* cell, std::int64_t lData1,
                                std::int64_t lData2) {
    if (!cell || !HasRow(current)) return 0;
    switch (event) {
        case formFieldEntered:
            return !m_source->OnCellEntered(current, cell->id,
                                            reinterpret_cast<const void*>(lData2));
        case formFieldRefused:
            m_source->OnCellRefused(current, cell->id, static_cast<ResultCode>(lData1));
            return 0;
        case formDataChanged:
            m_source->OnCellChanged(current, cell->id);
            return 0;
        default:
            return 0;
    }
}

bool TeskTableTag::Insert(int row) {
    FormWinTag::Hold hold(window);
    if (row < 0 || !holder->IsUsable() || !window.GoTo(*holder) || !Validate()) return false;
    // Validation may have moved or removed rows.
    row = std::min(row, GetRowCount());
    return m_source->CanInsert(row) && window.Send(formEditStarts, holder) == 0 &&
           TableInsertRows(this, row, 1) && TableSelectRow(this, row, false, 0, false);
}

bool TeskTableTag::Delete(int row) {
    FormWinTag::Hold hold(window);
    return holder->IsUsable() && HasRow(row) && window.Send(formEditStarts, holder) == 0 &&
           TableDeleteRows(this, row, 1);
}

bool TeskTableTag::Press(KeyEvenInfoTag::Code key) { return m_source->OnBeforeKey({key}); }

std::int64_t TeskTableTag::Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2) {
    if (!m_source) return 0;
    const int row = static_cast<int>(lData1), count = static_cast<int>(lData2);
    switch (message) {
        case tableGetRowCount:
            return GetRowCount();
        case tableValidateRow:
            return HasRow(row) && !m_source->OnValidateRow(row);
        case tableUserInserts:
            return Insert(row);
        case tableInsertRows:
            return TableInsertRows(this, row, count);
        case tableDeleteRows:
            return TableDeleteRows(this, row, count);
        case tableClearRow:
            return 1;
        case tableGetStyle:
            return style;
        default:
            return 0;
    }
}

bool TableInsertRows(TeskTableTag* table, int row, int count) {
    if (row < 0 || row > table->GetRowCount() || count < 1 ||
        !table->m_source->OnInsertRows(row, count)) {
        return false;
    }
    table->Follow(row, count);
    return true;
}

bool TableDeleteRows(TeskTableTag* table, int row, int count) {
    if (row < 0 || count < 1 || count > table->GetRowCount() - row ||
        !table->m_source->OnDeleteRows(row, count)) {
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
        if (!table->HasRow(row)) return false;
        table->current = row;
        FormMgrRefresh(table, 1);
        table->m_source->OnRowEntered(row);
    }
    if (column >= 0 && column < std::ssize(table->objects)) {
        table->column = table->objects[column]->id;
    }
    return true;
}

void TableSetColumnTitleIcon(TeskTableTag* table, short column, HINSTANCE module, int icon) {
    const Bitmap picture = LoadIconA(module, icon);
    FormMgrSetObjPicture(table, column, &picture);
}
