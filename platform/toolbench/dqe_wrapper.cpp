/*
 * Builds one SELECT from columns named by catalogue number, runs it on the active company file and
 * hands out its rows. The setters collect pieces of SQL and the values for their question marks,
 * so they have to come before DoQuery. What they refuse is kept in m_status and stops DoQuery.
 * DoQuery only finds out whether there is a row; First runs the same statement again and reads all
 * rows into memory, where Next and Prev move.
 */
#include "platform/toolbench/dqe_wrapper.h"

#include "platform/filewarden/company_file.h"
#include "platform/queryforge/catalogue.h"

namespace {

// Null for an operation that compares nothing.
const char* SqlOfComparison(DQE::SelectOp operation) {
    // In the order of the enum, as the operation gives the index: atLeast is 10, minus 6 for equal
    // makes 4, which is " >= ".
    constexpr const char* comparisons[] = {" = ", " <> ", " > ", " < ", " >= ", " <= "};
    return operation >= DQE::equal && operation <= DQE::atMost ? comparisons[operation - DQE::equal]
                                                               : nullptr;
}

}  // namespace

void DQEWrapper::Refuse(const std::string& reason) {
    // The first reason stays, and a query once refused remains refused.
    if (m_status.Succeeded()) m_status = Util::Status(Result::invalidArgument, reason);
}

std::string DQEWrapper::SqlOf(long id) {
    const DQE::Column* column = DQE::FindColumn(static_cast<int>(id));
    if (!column) {
        Refuse("There is no column " + std::to_string(id) + " to query.");
        return {};
    }
    // The first known column settles the source for all others, since DoQuery writes a single
    // FROM.
    if (!m_source) m_source = column->source;
    if (m_source != column->source)
        Refuse("Column " + std::to_string(id) + " can't be queried with the others.");
    return column->sql;
}

void DQEWrapper::SetSelect(long column) { m_columns.push_back(SqlOf(column)); }

long DQEWrapper::SetStatement(long left, DQE::SelectOp operation, long right) {
    Condition condition;
    if (const char* compared = SqlOfComparison(operation)) {
        condition = {SqlOf(left) + compared + "?", {right}};
    } else if (const long count = static_cast<long>(m_conditions.size());
               (operation == DQE::both || operation == DQE::either) && left >= 0 && left < count &&
               right >= 0 && right < count) {
        // The values of a come before those of b, like their question marks. The brackets keep an
        // OR apart from the ANDs around it. Both parts are marked as joined, so that DoQuery
        // doesn't require them a second time on their own.
        Condition &a = m_conditions[left], &b = m_conditions[right];
        const char* word = operation == DQE::both ? " AND " : " OR ";
        condition = {"(" + a.sql + word + b.sql + ")", a.values};
        condition.values.insert(condition.values.end(), b.values.begin(), b.values.end());
        a.joined = b.joined = true;
    } else {
        Refuse("Operation " + std::to_string(operation) + " can't be queried with these values.");
    }
    // Added even after a refusal, so that the answer is a valid index. Joining conditions 0 and 1
    // as the third call answers 2.
    m_conditions.push_back(std::move(condition));
    return static_cast<long>(m_conditions.size()) - 1;
}

long DQEWrapper::SetStatement(long column, DQE::SelectOp operation, DateType32 date) {
    const char* compared = SqlOfComparison(operation);
    if (!compared) {
        Refuse("Operation " + std::to_string(operation) + " can't be queried with a date.");
        // A null pointer can't be added to a string; after the refusal this SQL is never run.
        compared = " = ";
    }
    // 5 March 2024 becomes 2024-03-05; with the zeros, such texts sort as their dates do.
    m_conditions.push_back({SqlOf(column) + compared + "printf('%04d-%02d-%02d', ?, ?, ?)",
                            {long{date.year}, long{date.month}, long{date.day}}});
    return static_cast<long>(m_conditions.size()) - 1;
}

// As a range, which an index can answer: no text has the last character of Unicode.
long DQEWrapper::SetBeginsWith(long column, std::string text) {
    m_conditions.push_back(
        {"(" + SqlOf(column) + " COLLATE NOCASE BETWEEN ? AND ? || char(1114111))", {text, text}});
    return static_cast<long>(m_conditions.size()) - 1;
}

Util::Status DQEWrapper::DoQuery() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) Refuse(DBMgr::RefuseWithoutFile().GetMessage());
    if (m_columns.empty()) Refuse("The query selects no column.");
    // After this a column was selected and found, so m_source isn't null.
    if (m_status.Failed()) return m_status;

    std::string sql = "SELECT ";
    for (const std::string& column : m_columns)
        sql += (&column == &m_columns[0] ? "" : ", ") + column;
    sql += " FROM " + m_source->from;
    const char* word = " WHERE ";
    const auto require = [&](const std::string& condition) {
        sql += word + condition;
        word = " AND ";
    };
    if (!m_allRows && !m_source->usual.empty()) require(m_source->usual);
    for (const Condition& condition : m_conditions)
        if (!condition.joined) require(condition.sql);
    if (!m_order.empty()) sql += " ORDER BY " + m_order;

    m_statement = file->GetDatabase().Prepare(sql);
    int parameter = 0;
    // Goes through the same conditions in the same order as the SQL above; otherwise values would
    // land at the wrong question marks.
    for (const Condition& condition : m_conditions)
        if (!condition.joined)
            for (const auto& value : condition.values) {
                if (const long* number = std::get_if<long>(&value)) {
                    m_statement.Bind(++parameter, std::int64_t{*number});
                } else {
                    m_statement.BindText(++parameter, std::get<std::string>(value));
                }
            }
    m_found = m_statement.Next();
    m_statement.Reset();
    return m_status = m_statement.GetStatus();
}

bool DQEWrapper::First() {
    m_values.clear();
    m_row = 0;
    if (m_exists || !m_found) return false;
    // Rows lie end to end in one list: with 3 columns the third row starts at 6.
    while (m_statement.Next())
        for (int column = 0; column < static_cast<int>(m_columns.size()); ++column)
            m_values.push_back(m_statement.IsNull(column) ? Value()
                                                          : Value(m_statement.GetInt(column)));
    m_statement.Reset();
    m_status = m_statement.GetStatus();
    if (m_status.Failed()) m_values.clear();
    return !m_values.empty();
}

bool DQEWrapper::Next() {
    // May stop just behind the last row, where At has no value and from where Prev leads back to
    // the last row.
    if (m_row < m_values.size()) m_row += m_columns.size();
    return m_row < m_values.size();
}

bool DQEWrapper::Prev() {
    if (m_row == 0) return false;
    m_row -= m_columns.size();
    return true;
}

DQEWrapper::Value DQEWrapper::At(int position) const {
    const std::size_t at = m_row + position;
    return position >= 0 && position < static_cast<int>(m_columns.size()) && at < m_values.size()
               ? m_values[at]
               : Value();
}
