// Where a table gets its rows, and whom it tells what a person does there. A source says how many
// rows there are and where each lies, and binds the columns as a form binds its fields:
//
//     class Steps final : public TableSource<Step> {
//         int GetRowCount() override { return std::ssize(m_steps); }
//         Step& RowAt(int row) override { return m_steps[row]; }
//         std::vector<FormBinding> GetColumns() override {
//             return {{dayColumn, Cell(&Step::day)},
//                     {textColumn, Cell(&Step::GetText, &Step::SetText)}};
//         }
//         ...
//
// A form is given its address, `{stepsTable, &m_steps}`, or with a std::unique_ptr the source
// itself.
#pragma once

#include <cstring>
#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/formsmith/table.h"

// Rows are counted from 0; columns go by their ids.
class TableSourceBase {
  public:
    TableSourceBase() = default;
    TableSourceBase(const TableSourceBase&) = delete;
    TableSourceBase& operator=(const TableSourceBase&) = delete;
    virtual ~TableSourceBase() = default;

    virtual int GetRowCount() = 0;
    virtual std::vector<FormBinding> GetColumns() = 0;
    virtual FormLook GetRowLook(int row) { return {}; }

    // The columns are bound; the table goes with its form.
    virtual void OnAttached() {}
    virtual void OnDetached() {}

    // Adds rows before `row`, or removes them from there on. False refuses.
    virtual bool OnInsertRows(int row, int count) { return false; }
    virtual bool OnDeleteRows(int row, int count) { return false; }
    // Asked first where it is a person who adds one.
    virtual bool CanInsert(int row) { return true; }

    // The row is the current one now.
    virtual void OnRowEntered(int row) {}
    // Before the row is left or saved. False keeps a person there.
    virtual bool OnValidateRow(int row) { return true; }
    // With a double click.
    virtual void OnRowOpened(int row) {}

    // The form is asked too (formEditStarts).
    virtual bool CanChange(int row, short column) { return true; }
    // Whether a cell may take a value, which is of its property's type.
    virtual bool OnCellEntered(int row, short column, const void* value) { return true; }
    // The property didn't take it.
    virtual void OnCellRefused(int row, short column, ResultCode result) {}
    virtual void OnCellChanged(int row, short column) {}
    // True when the key was handled.
    virtual bool OnBeforeKey(const KeyEvenInfoTag& key) { return false; }

  protected:
    // Null while no form shows the rows.
    TeskTableTag* m_table = nullptr;

  private:
    friend class TeskTableTag;
};

template <class Row>
class TableSource : public TableSourceBase {
  public:
    // The columns stand on `blank` while there is no current row.
    explicit TableSource(Row blank = Row()) : m_blank(std::move(blank)) {}

    // Only rows that exist are asked for.
    virtual Row& RowAt(int row) = 0;

  protected:
    // The binder of a column over a member of the row, or over its getter, setter and validator.
    // Functions that take the row first do as well. Without a setter nothing can be entered.
    template <class Get, class Set = std::nullptr_t, class Validate = std::nullptr_t>
    auto* Cell(Get get, Set set = nullptr, Validate validate = nullptr) {
        return new CellBinder<Get, Set, Validate>(*this, get, set, validate);
    }

  private:
    template <class Getter, class Setter, class Validator,
              class G = std::invoke_result_t<Getter, Row&>, class T = std::remove_cvref_t<G>>
    class CellBinder final : public FOBinderBase<T, G, const T&> {
      public:
        CellBinder(TableSource& source, Getter get, Setter set, Validator validate)
            : m_source(source), m_get(get), m_set(set), m_validate(validate) {}

        std::size_t GetSize() override { return sizeof(T); }
        G Get() override { return std::invoke(m_get, m_source.GetShownRow()); }
        ResultCode Validate(const T& value) override {
            if constexpr (std::is_null_pointer_v<Validator>) {
                return Result::ok;
            } else {
                return std::invoke(m_validate, m_source.GetShownRow(), value);
            }
        }
        ResultCode Set(const T& value, CBFunctor0) override {
            Row& row = m_source.GetShownRow();
            if constexpr (std::is_invocable_v<Setter, Row&, const T&, CBFunctor0>) {
                return std::invoke(m_set, row, value, CBFunctor0());
            } else if constexpr (!std::is_null_pointer_v<Setter>) {
                return std::invoke(m_set, row, value);
            } else if constexpr (!std::is_member_object_pointer_v<Getter>) {
                return Result::fail;
            } else if constexpr (std::is_array_v<T>) {
                std::memcpy(row.*m_get, value, sizeof(T));
            } else {
                row.*m_get = value;
            }
            return Result::ok;
        }
        // Cells are read whenever they are shown.
        void Advise(CBFunctor0) override {}
        void Unadvise(CBFunctor0) override {}

      private:
        TableSource& m_source;
        const Getter m_get;
        const Setter m_set;
        const Validator m_validate;
    };

    Row& GetShownRow() {
        const int row = m_table ? m_table->GetBoundRow() : -1;
        return row >= 0 && row < GetRowCount() ? RowAt(row) : m_blank;
    }

    Row m_blank{};
};

// A source as the procedure that the forms of other libraries are given for their table. It is made
// from that table, and goes with it.
template <class Source>
std::int64_t TableSourceProcedure(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                  std::int64_t lData2) {
    if (message != tableInitialize) return table->Answer(message, lData1, lData2);
    table->SetSource(std::make_shared<Source>(*table));
    return 1;
}
