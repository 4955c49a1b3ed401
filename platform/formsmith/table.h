// A table in a form. It keeps no rows: it asks its source (table_source.h) whenever a cell is read,
// so nothing ever has to be redrawn. Its columns are objects like those of a form, of the same
// kinds, and stand on the current row; the object services of form.h take the table and the id of
// a column.
//
//     {id = 2476, kind = "table", caption = "Rates", columns = [
//         {id = 2478, kind = "date", caption = "As of Date"},
//         {id = 2479, kind = "amount", caption = "Exchange Rate"}]}
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "platform/formsmith/form.h"

// What a table's procedure is asked, see TableSourceProcedure. It answers 0 to all else.
enum PopMsgTag : std::int32_t {
    tableGetRowCount = 10,
    tableUserInserts = 23,  // as tableInsertRows, for a person
    tableValidateRow = 29,  // row lData1; 1 refuses
    tableDeleteRows = 40,   // lData2 rows from row lData1 on; 0 refuses
    tableInitialize = 46,   // give the table its source; 1 when that succeeded
    tableInsertRows = 77,   // lData2 rows before row lData1; 0 refuses
    tableClearRow = 99,     // 1: the columns keep nothing of the row that they stood on
    tableGetStyle = 134,    // see `style`
};

class TeskTableTag final : public FormMgrTag {
  public:
    explicit TeskTableTag(FormObjTag& place);
    ~TeskTableTag() override;

    int current = -1;  // the row in which a person works, -1 for none
    short column = 0;  // the id of the column with the keyboard
    bool marksCurrentRow = true;
    std::uint32_t style = 0;  // its guide lines, as bits for a screen that knows them

    int GetRowCount();
    // As a person reads it; empty for a column that the table doesn't have.
    std::string GetCell(int row, short column);
    FormLook GetRowLook(int row);

    // A person goes to a row; the one before has to be valid.
    bool Select(int row);
    // ... and opens it, with a double click.
    bool Open(int row);
    // A person enters a value, as in a form. A refused one leaves the old one and answers a
    // failure.
    ResultCode Enter(int row, short column, const FormValue& value);
    // A person adds a row before `row`, or deletes it.
    bool Insert(int row);
    bool Delete(int row);
    // A person presses a key. True when the source has handled it.
    bool Press(KeyEvenInfoTag::Code key);
    // False when the current row isn't as it should be.
    bool Validate();

    // For whoever binds the table. Start comes when the columns of the source are bound.
    void SetSource(std::shared_ptr<TableSourceBase> source);
    TableSourceBase* GetSource() const { return m_source.get(); }
    void Start();
    // The row on which the columns stand: the current one, unless a cell is being read.
    int GetBoundRow() const { return m_read.value_or(current); }
    std::int64_t Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2);

    std::int64_t Send(FormEventType event, FormObjTag* object, std::int64_t lData1,
                      std::int64_t lData2) override;

  private:
    friend bool TableInsertRows(TeskTableTag*, int, int);
    friend bool TableDeleteRows(TeskTableTag*, int, int);
    friend bool TableSelectRow(TeskTableTag*, int, bool, int, bool);

    bool HasRow(int row) { return row >= 0 && row < GetRowCount(); }
    // Keeps to the same rows when `count` rows were added before `row`, or removed from there on.
    void Follow(int row, int count);

    std::shared_ptr<TableSourceBase> m_source;
    std::optional<int> m_read;
    int m_wanted = -1;  // the row to which a person is on the way
    bool m_validates = false;
};

// The form that the table is in, a sub-form perhaps, and its window.
inline FormMgrTag* TableGetFormMgr(TeskTableTag* table) { return &table->holder->manager; }
inline FormWinTag* FormWinGetHandleFromTable(TeskTableTag* table) { return &table->window; }

bool TableInsertRows(TeskTableTag* table, int row, int count);
bool TableDeleteRows(TeskTableTag* table, int row, int count);
// The source has other rows now, and none is the current one.
inline void TableReinit(TeskTableTag* table, bool) { table->current = -1; }
// The source has changed the current row, and the column shows its new value.
inline void TableDataChanged(TeskTableTag* table, short column) {
    FormWinRefreshObj(table, column);
}
inline int TableGetTotRows(TeskTableTag* table) { return table->GetRowCount(); }
inline int TableGetLastActiveRow(const TeskTableTag* table) { return table->current; }
inline short TableGetCurrentFieldId(const TeskTableTag* table) { return table->column; }
inline bool TableValidateRow(TeskTableTag* table, bool, bool) { return table->Validate(); }
// Goes to a row, -1 for the current one, and to a column by its place, -1 for the same as before.
// `leaves` says that the row before has to be valid.
bool TableSelectRow(TeskTableTag* table, int row, bool leaves, int column, bool);
inline void TableSetHiliteCurrentRow(TeskTableTag* table, bool marks, bool) {
    table->marksCurrentRow = marks;
}

inline FormObjTag* TableGetObjHandle(TeskTableTag* table, short column) {
    return table->Find(column);
}
inline void TableEnableColumn(TeskTableTag* table, short column) {
    FormWinEnableObj(table, column);
}
inline void TableDisableColumn(TeskTableTag* table, short column, bool) {
    FormWinDisableObj(table, column);
}
inline void TableHideColumn(TeskTableTag* table, short column) { FormWinHideObj(table, column); }
inline void TableSetColumnTitle(TeskTableTag* table, short column, const char* title) {
    FormWinSetObjTitle(table, column, title);
}
void TableSetColumnTitleIcon(TeskTableTag* table, short column, HINSTANCE module, int icon);
inline void TableSetFieldFormat(TeskTableTag* table, short column, int format) {
    FormWinSetObjFormat(table, column, format, 0);
}
