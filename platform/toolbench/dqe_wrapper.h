// Asks the company file for the rows that fulfil some conditions. Columns are named by the numbers
// of the query catalogue:
//
//     DQEWrapper query;
//     query.SetSelect(line);
//     query.SetStatement(query.SetStatement(memorized, DQE::equal, true), DQE::both,
//                        query.SetStatement(shipMethod, DQE::equal, recNum));
//     query.SetTrans(DQE::withMemorized);
//     query.SetExists(true);
//     const bool inUse = query.DoQuery().Succeeded() && query.ResultExists();
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/filewarden/database.h"

namespace DQE {

struct Source;

enum SelectOp : int {
    both = 2,    // both conditions must hold
    either = 3,  // one of them is enough
    equal = 6,
    unequal = 7,
    more = 8,
    less = 9,
    atLeast = 10,
    atMost = 11,
};
enum SpecialTransactionTypes : int {
    withMemorized = -9993,  // memorized transactions too, which a query leaves out otherwise
};

}  // namespace DQE

class DQEWrapper {
  public:
    // Columns are read by position, which is the order of these calls, from 0.
    void SetSelect(long column);
    // Compares a column with a value, or joins the conditions of two earlier answers. Answers the
    // number of the new condition. Conditions that nobody joins must all hold.
    long SetStatement(long left, DQE::SelectOp operation, long right);
    long SetStatement(long column, DQE::SelectOp operation, DateType32 date);
    // A text that begins so, where the letters A to Z count as their small ones.
    long SetBeginsWith(long column, std::string text);
    // The rows come in the rising order of this column.
    void SetSort(long column) { m_order = SqlOf(column); }
    void SetTrans(DQE::SpecialTransactionTypes) { m_allRows = true; }
    // Only whether there is a row matters: none can be read.
    void SetExists(bool exists) { m_exists = exists; }

    // Fails on a column that the catalogue doesn't know, on columns that can't be read together and
    // when the file can't be read. Holds no lock on the file afterwards.
    Util::Status DoQuery();
    bool ResultExists() const { return m_found; }

    // First reads all rows of the query, as the file is at that moment. All answer false when
    // there is no such row; when First failed to read them, GetStatus tells.
    bool First();
    bool Next();
    bool Prev();
    const Util::Status& GetStatus() const { return m_status; }

    // The current row. A column without a value reads as 0.
    bool GetIsValid(int position) const { return At(position).has_value(); }
    int GetInteger(int position) const { return static_cast<int>(At(position).value_or(0)); }
    bool GetBoolean(int position) const { return At(position).value_or(0) != 0; }

  private:
    using Value = std::optional<std::int64_t>;
    struct Condition {
        std::string sql;
        std::vector<std::variant<long, std::string>> values;
        bool joined = false;
    };

    std::string SqlOf(long column);
    void Refuse(const std::string& reason);
    Value At(int position) const;

    std::vector<std::string> m_columns;
    std::vector<Condition> m_conditions;
    std::string m_order;
    const DQE::Source* m_source = nullptr;
    bool m_allRows = false;
    bool m_exists = false;

    DBMgr::Statement m_statement;
    Util::Status m_status;
    bool m_found = false;
    std::vector<Value> m_values;  // row after row
    std::size_t m_row = 0;        // where the current one starts
};
