// A table in a form. It keeps no rows: it asks its procedure for them, one by one, through a row
// object that the procedure makes for it and binds to the row that is wanted. What a person changes
// goes through the binders of that row object.
//
// In the form's definition a table is an object with columns:
//
//     {id = 2476, kind = "table", columns = [{id = 2478, caption = "Date"}, ...]}
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/formsmith/form_binding.h"

// A procedure answers 0 to each message that it doesn't handle.
enum PopMsgTag : std::int32_t {
    tableGetRowCount = 10,
    tableBindRow = 13,       // bind the row object lData2 to row lData1
    tableUserInserts = 23,   // as tableInsertRows; 0 refuses
    tableRowEntered = 27,    // row lData1 is the current one now
    tableValidateRow = 29,   // before row lData1 is left; 1 refuses
    tableCellChanged = 33,   // in row lData1, column lData2 from 1 on
    tableDeleteRows = 40,    // lData2 rows from row lData1 on; 0 refuses
    tableInitialize = 46,    // declare the columns with TableSetOffsets; 1 when that succeeded
    tableBeforeKey = 48,     // in column lData1, the KeyEvenInfoTag lData2; 1 when it was handled
    tableInsertRows = 77,    // lData2 rows before row lData1; 0 refuses
    tableIsReadOnly = 95,    // 1 when nothing may be changed now
    tableNewRowObject = 98,  // the answer is the row object
    tableFreeRowObject = 100,
    tableCellRefused = 118,  // lData1 is the result code, lData2 the column's number
};

// Says where the row object keeps the binder of a column.
class TableColumn {
  public:
    // `binder` is a pointer, smart or not.
    template <class Row, class Binder>
    TableColumn(Binder Row::*binder)
        : m_bind([=](void* row) {
              return MakeField(std::to_address(static_cast<Row*>(row)->*binder));
          }) {}

    std::shared_ptr<FormField> Bind(void* row) const { return m_bind(row); }

  private:
    template <class T, class G, class S>
    static std::shared_ptr<FormField> MakeField(FOBinderBase<T, G, S>* binder) {
        return std::make_shared<BoundField<T, G, S>>(binder);
    }

    std::function<std::shared_ptr<FormField>(void* row)> m_bind;
};

class TeskTableTag {
  public:
    struct Column {
        short id;
        std::string caption;
        bool enabled = true;
    };

    explicit TeskTableTag(FormObjTag& place) : object(place) {}
    ~TeskTableTag();
    TeskTableTag(const TeskTableTag&) = delete;
    TeskTableTag& operator=(const TeskTableTag&) = delete;
    // False when the procedure has no rows to show.
    bool Initialize(TableProcedure procedure);

    FormObjTag& object;
    std::vector<Column> columns;
    int current = -1;  // the row in which a person works, -1 for none
    short column = 0;  // the number of the column with the keyboard

    int GetRowCount();
    std::string GetCell(int row, const Column& column);

    // A person goes to a row; the one before has to be valid.
    bool Select(int row);
    // A person enters a value. A refused one leaves the old one and answers a failure.
    ResultCode Enter(int row, short column, const std::string& text);
    // A person adds a row before `row`, or deletes it.
    bool Insert(int row);
    bool Delete(int row);
    // A person presses a key.
    bool Press(KeyEvenInfoTag::Code key);
    // False when the current row isn't as it should be.
    bool Validate();

  private:
    friend bool TableSetOffsets(TeskTableTag*, std::int64_t, std::vector<TableColumn>);
    friend bool TableInsertRows(TeskTableTag*, int, int);
    friend bool TableDeleteRows(TeskTableTag*, int, int);
    friend bool TableSelectRow(TeskTableTag*, int, bool, int, bool);

    std::int64_t Tell(PopMsgTag message, std::int64_t lData1 = 0, std::int64_t lData2 = 0) {
        return m_procedure(this, message, lData1, lData2);
    }
    // Keeps to the same rows when `count` rows were added before `row`, or removed from there on.
    void Follow(int row, int count);
    std::shared_ptr<FormField> Bind(int row, std::size_t column);

    TableProcedure m_procedure = nullptr;
    std::vector<TableColumn> m_fields;
    void* m_rowObject = nullptr;
    int m_wanted = -1;  // the row to which a person is on the way
    bool m_validates = false;
};

// Called by the table's procedure on tableInitialize, with the columns in the definition's order.
bool TableSetOffsets(TeskTableTag* table, std::int64_t lData, std::vector<TableColumn> columns);
// The form that the table is in, a sub-form perhaps.
FormMgrTag* TableGetFormMgr(TeskTableTag* table);

bool TableInsertRows(TeskTableTag* table, int row, int count);
bool TableDeleteRows(TeskTableTag* table, int row, int count);
inline int TableGetTotRows(TeskTableTag* table) { return table->GetRowCount(); }
inline int TableGetLastActiveRow(const TeskTableTag* table) { return table->current; }
inline short TableGetCurrentFieldId(const TeskTableTag* table) { return table->column; }
inline bool TableValidateRow(TeskTableTag* table, bool, bool) { return table->Validate(); }
// Goes to a row, -1 for the current one, and to a column by its place, -1 for the same as before.
// `leaves` says that the row before has to be valid.
bool TableSelectRow(TeskTableTag* table, int row, bool leaves, int column, bool);
void TableEnableColumn(TeskTableTag* table, short column);
void TableDisableColumn(TeskTableTag* table, short column, bool);
