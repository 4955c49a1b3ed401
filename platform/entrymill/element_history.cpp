/*
 * Builds one SQL query that lists the transactions naming any of a set of elements, newest first
 * and with a running balance, and hands out its rows one at a time. The constructor turns the
 * question into SQL, prepares it and binds the elements as a JSON array; Next then steps the
 * statement and converts one row for each call. Accounts and the view are written into the text as
 * numbers, so that the array stays the only parameter. The order of the outer SELECT's columns and
 * the indexes in Next have to agree.
 */
#include "platform/entrymill/element_history.h"

#include "platform/entrymill/naming_columns.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/toolbench/stored_values.h"

namespace {

// With 3 and 7 for account_id this gives "account_id IN (3, 7)". An empty list gives "IN ()",
// which SQLite accepts and takes as false, so that a sum over it is 0.
std::string IsAmong(const std::string& column, const std::vector<int>& numbers) {
    std::string list;
    for (const int number : numbers) list += (list.empty() ? "" : ", ") + std::to_string(number);
    return column + " IN (" + list + ")";
}

// The elements are the first parameter: there may be more of them than a statement has room for.
std::string IsOfElements(const std::string& column) {
    return column + " IN (SELECT value FROM json_each(?1))";
}
std::string WriteElements(const std::vector<int>& elements) {
    std::string text;
    for (const int element : elements) text += (text.empty() ? "[" : ",") + std::to_string(element);
    return text.empty() ? "[]" : text + "]";
}

// Selects `field` of the rows that name one of the elements, by the index of each column.
std::string SelectNaming(const std::string& field, const std::string& table,
                         const std::vector<std::string>& columns) {
    std::string sql;
    for (const std::string& column : columns) {
        // UNION drops the ids that several columns find. Without columns the text stays empty, and
        // Select has to leave this part out.
        sql += (sql.empty() ? "" : " UNION ") + ("SELECT " + field) + " FROM " + table + " WHERE " +
               IsOfElements(column);
    }
    return sql;
}

std::string Sum(const std::string& condition, const std::string& value) {
    return "COALESCE(SUM(CASE WHEN " + condition + " THEN " + value + " END), 0)";
}

std::string Select(const ElementHistory::Question& question) {
    const NamingColumns columns = GetNamingColumns(question.list);
    const std::string headers = SelectNaming("id", "transactions", columns.ofHeaders);
    const std::string lines = SelectNaming("transaction_id", "transaction_lines", columns.ofLines);
    const std::string both = headers.empty() || lines.empty() ? "" : " UNION ";

    // The 0 keeps the expression valid when no line column names the list. COALESCE is needed
    // because NULL IN (...) is NULL, and MAX(...) = 0 would then not hold for a transaction whose
    // lines name nothing.
    std::string isNamed = "(0";
    for (const std::string& column : columns.ofLines) {
        isNamed += " OR COALESCE(" + IsOfElements("transaction_lines." + column) + ", 0)";
    }
    isNamed += ")";
    // A line of an account is a posting, also that which stands for the header.
    const std::string isWhole =
        question.list == OvEnumerations::EL_ACCNT
            ? "0"
            : "(MAX(" + isNamed + ") = 0 OR MAX(" + isNamed + " AND is_header))";
    // With a header of 100 and two naming lines of -30 and -20, the entry shows 100 if the header
    // names the element too, and -50 if only those lines do.
    const auto amount = [&](const std::string& value) {
        return "CASE WHEN " + isWhole + " THEN " + Sum("is_header", value) + " ELSE " +
               Sum(isNamed, value) + " END";
    };
    const std::string isDebt = isNamed + " AND " + IsPosting() + " AND ";
    // Lines that add 100 to a receivable and 40 to a payable change the balance by 60.
    const std::string added =
        question.onlyOpenOrders
            ? "ABS(" + amount("amount") + ")"
            : Sum(isDebt + IsAmong("account_id", question.receivables), "amount") + " - " +
                  Sum(isDebt + IsAmong("account_id", question.payables), "amount");
    std::string chosen = "memorized = 0 AND transactions.id IN (" + headers + both + lines + ")";
    if (question.onlyView != TVIEW_NONE) {
        chosen += " AND view_type = " + std::to_string(question.onlyView);
    }
    // One open line is enough for the group. ABS lets quantities of either sign be compared.
    const std::string open =
        "MAX(manually_closed = 0 AND ABS(quantity) > ABS(COALESCE(delivered_quantity, 0)))";
    // The window adds from the oldest to the newest, whatever the order of output: additions of
    // 10, 5 and -3 are read as balances 12, 15 and 10. The id settles the order within a day, and
    // must do so in both ORDER BY clauses.
    return "SELECT id, date, view_type, number, currency_id, amount, foreign_amount,"
           " SUM(added) OVER (ORDER BY date, id ROWS UNBOUNDED PRECEDING)"
           " FROM (SELECT transactions.id AS id, date, view_type, number, currency_id, " +
           amount("amount") + " AS amount, " + amount("foreign_amount") + " AS foreign_amount, " +
           added + " AS added FROM " + transactionsWithLines + " WHERE " + chosen +
           " GROUP BY transactions.id" + (question.onlyOpenOrders ? " HAVING " + open : "") +
           ") ORDER BY date DESC, id DESC";
}

}  // namespace

bool ElementHistory::MayName(OvEnumerations::EdListTypeType list) {
    const NamingColumns columns = GetNamingColumns(list);
    return !columns.ofHeaders.empty() || !columns.ofLines.empty();
}

ElementHistory::ElementHistory(const Question& question)
    : m_rows(PrepareWith(Select(question), {})) {
    m_rows.BindText(1, WriteElements(question.elements));
}

bool ElementHistory::Next(Entry& entry) {
    // The entry keeps its former content here; GetStatus tells the end from a failure.
    if (!m_rows.Next()) return false;
    const auto number = [&](int column) { return static_cast<int>(m_rows.GetInt(column)); };
    const auto amount = [&](int column) { return BalType::FromUnits(m_rows.GetInt(column), 0); };
    entry = {number(0),         GetDate(m_rows, 1), static_cast<TViewType>(number(2)),
             m_rows.GetText(3), number(4),          amount(5),
             amount(6),         amount(7)};
    return true;
}
