/*
 * Keeps transactions and their lines in two tables, and carries changes through to the figures
 * that are derived from them. Lists of columns describe the fields, and two TransactionTable
 * objects made from them build the SQL, read and write. Saving has a fixed order within a database
 * transaction: count the stored lines out, write, count them in again, check named elements that
 * are gone, commit. Save gives a new object its record number only after the commit. The line with
 * a transaction's lowest record number is taken for its header, so a transaction always needs one.
 */
#include "platform/entrymill/transactions.h"

#include <algorithm>
#include <iterator>

#include "platform/entrymill/balances.h"
#include "platform/entrymill/custom_fields.h"
#include "platform/entrymill/direct_deposits.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/naming_columns.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/price_rule_notes.h"
#include "platform/entrymill/references.h"
#include "platform/entrymill/transaction_table.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/queryforge/columns.h"

using namespace QueryColumn;

// The .def files hold one entry for each field, and the macros turn it into a column here. A new
// field goes there; table, reading, writing and queries then follow.
struct TransactionColumns {
    using Header = Column<MasterType>;
    static constexpr Header masters[] = {
#define FIELD(Type, Name, column, ...) Header::Of<&MasterType::m_##Name>(column, {__VA_ARGS__}),
#define REFERENCE FIELD
#include "platform/entrymill/header_fields.def"
    };

    using Line = Column<TargType>;
    // The first two are written out, as they tie a line to its transaction. MONEY picks the
    // storage without a form column, while FIELD goes by the member's own type.
    static constexpr Line lines[] = {
        Line::Of<&TargType::m_master>("transaction_id", {transaction, lineTransaction}),
        Line::Of<&TargType::m_isHeader>("is_header", {lineIsHeader, itemLineIsHeader}),
#define FIELD(Type, Name, column, ...) Line::Of<&TargType::m_##Name>(column, {__VA_ARGS__}),
#define MONEY(Name, column, ...) Line::Of<&TargType::m_##Name, Money>(column, {__VA_ARGS__}),
#define REFERENCE FIELD
#include "platform/entrymill/line_fields.def"
    };

    static Util::Status Insert(MasterType& master, std::vector<TargType>& all);
};

namespace {

using OvEnumerations::EdListTypeType;

// Each transaction has a line, so that this finds every header too.
const DQE::Source source{transactionsWithLines, "memorized = 0"};
const TransactionTable<MasterType> masters("transactions", TransactionColumns::masters, source,
                                           "SELECT MAX(transaction_id) FROM transaction_lines");
const TransactionTable<TargType> lines("transaction_lines", TransactionColumns::lines, source);
// The table makes indexes by itself for fields whose names end in _id, which this one's doesn't.
// Lines with note 0 stay out of the index.
const DBMgr::TableDefinition linesWithNotes(
    "CREATE INDEX IF NOT EXISTS transaction_lines_price_rule_note ON transaction_lines"
    " (price_rule_note) WHERE price_rule_note <> 0");

// Those that a merge is changing, so that they can be counted before and afterwards.
const DBMgr::TableDefinition movedLines(
    "CREATE TEMP TABLE IF NOT EXISTS moved_lines (element_id INTEGER NOT NULL,"
    " line_id INTEGER NOT NULL, PRIMARY KEY (element_id, line_id))");
// Finds the lines of a merge by the list made beforehand. Once the merge has changed them, they no
// longer name the old element and couldn't be found by it.
constexpr char movedFrom[] =
    "transaction_lines.id IN (SELECT line_id FROM moved_lines WHERE element_id = ?)";
// `id` is the transaction's here, and `transaction_id` belongs to the line of the statement around
// it.
constexpr char isOfNoTemplate[] =
    "EXISTS (SELECT 1 FROM transactions WHERE id = transaction_id AND memorized = 0)";

// What a line adds to a figure of its item's stock: `quantity` where the condition holds, else 0.
std::string Stock(const std::string& condition, const std::string& quantity = "quantity") {
    return "CASE WHEN " + condition + " THEN COALESCE(" + quantity + ", 0) ELSE 0 END";
}
// Compares sizes without signs, because lines of sales orders are negative. With quantity -10 and
// -4 delivered, 10 > 4 keeps the line open; once all or more is delivered it drops out.
std::string IsOpen(TViewType order) {
    return "memorized = 0 AND manually_closed = 0 AND view_type = " + std::to_string(order) +
           " AND ABS(quantity) > ABS(COALESCE(delivered_quantity, 0))";
}
// The parentheses let a minus sign in front turn the whole difference round: for -10 ordered and
// -4 delivered this is -6, and on sales order it counts as 6.
const std::string openQuantity = "(quantity - COALESCE(delivered_quantity, 0))";
// As TargType::GetQuantityHeuristic has it.
const std::string quantityOrOne =
    "CASE WHEN item_id IS NULL OR quantity_form & " + std::to_string(BalType::neverSet) +
    " = 0 THEN quantity WHEN COALESCE(amount, 0) = 0 THEN 0 ELSE " + OneOfLinesUnit() +
    " * CASE WHEN (amount < 0) = (COALESCE(unit_price, 0) < 0) THEN 1 ELSE -1 END END";
// In a build, negative lines are the components it takes and positive ones what it makes; the last
// two figures below divide them by sign.
const std::string isPendingBuild =
    "memorized = 0 AND pending <> 0 AND view_type = " + std::to_string(TVIEW_BUILDASSEMBLY);
// Has to stand after the strings above and after `source`: objects in a file are initialized in
// the order in which they are defined, and these entries read them at once.
const DQE::ColumnDefinition computed[] = {
    {line, source, "transaction_lines.id"},
    {lineQuantityOnHand, source, Stock(IsPosting(), quantityOrOne)},
    {lineUnit, source, "transaction_lines.unit_id"},
    {lineQuantityOnOrder, source, Stock(IsOpen(TVIEW_PURCHORD), openQuantity)},
    {lineQuantityOnSalesOrder, source, Stock(IsOpen(TVIEW_SALESORDER), "-" + openQuantity)},
    {lineQuantityForBuilds, source, Stock(isPendingBuild + " AND quantity < 0")},
    {lineQuantityToBuild, source, Stock(isPendingBuild + " AND quantity > 0")},
};

// `which` is an SQL expression over the table, such as MIN(date). Templates are left out.
DateType32 GetTransDate(const std::string& which) {
    DBMgr::Statement found =
        PrepareWith("SELECT " + which + " FROM transactions WHERE memorized = 0", {});
    return found.Next() ? GetDate(found, 0) : NullDate;
}

// Saves each record that names the element and for which `change` returns true; others, and those
// that can't be read, are passed over. All happens in one transaction, so the first failure to
// save leaves none of the changes. A record that names the element in two columns comes up once,
// thanks to the UNION in the query.
template <class Record>
Util::Status Change(const TransactionTable<Record>& table, const ElementRef& named,
                    const std::function<bool(Record&)>& change) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int columns = 0;
    const std::string select = table.SelectNaming(named.GetEdListType(), "id", columns);
    std::vector<int> found;
    // The numbers are collected and the query is closed before the first Save, so that no rows are
    // written while they are still being read.
    if (columns > 0) {
        DBMgr::Statement rows = PrepareWith(select, std::vector(columns, named.GetRecNum()));
        while (rows.Next()) found.push_back(static_cast<int>(rows.GetInt(0)));
    }
    for (int recNum : found) {
        Record record;
        if (!record.Read(recNum) || !change(record)) continue;
        if (const auto status = record.Save(); status.Failed()) return status;
    }
    // A row that couldn't be read has doomed the transaction.
    return transaction.Commit();
}

// Insert and TargType::Save ask this before they write. The list is kept by hand: a new amount
// field isn't checked until it is added here.
bool HasValidAmounts(const TargType& line) {
    return std::ranges::all_of(
        std::array{line.GetAmount(), line.GetForeignAmount(), line.GetQuantity(),
                   line.GetDeliveredQty(), line.GetUnitPrice(), line.GetBaseUnitPrice(),
                   line.GetWageBase()},
        ValidateAmount);
}

}  // namespace

// Opens no transaction of its own. The caller has to hold one and give it up on failure, because
// header and lines may be partly written by then and the objects already have new numbers. The
// first element of `all` becomes the header line, whatever it was before.
Util::Status TransactionColumns::Insert(MasterType& master, std::vector<TargType>& all) {
    if (!std::ranges::all_of(all, HasValidAmounts)) return AmountTooLarge();
    // Must come before the loop, which replaces the lines' old numbers. If m_AssemblyLine is 57
    // and the lines are 55, 56 and 57, the place is 2; when they have been written as 90, 91 and
    // 92, the header gets 92.
    master.TakePlaceOfAssembly(all);
    master.MakeNew();
    std::vector<ElementRef> gone = ::masters.FindGone(0, master);
    Util::Status status = ::masters.Write(master.m_recNum, master);
    for (TargType& line : all) {
        if (status.Failed()) return status;
        std::ranges::copy(::lines.FindGone(0, line), std::back_inserter(gone));
        line.m_recNum = 0;
        line.m_master = master.m_recNum;
        line.m_isHeader = &line == &all.front();
        status = ::lines.Write(line.m_recNum, line);
    }
    // Place 0 means none, as the header line stands there. The header is written a second time
    // because the line's number wasn't known at the first.
    if (master.m_placeOfAssembly > 0 && master.m_placeOfAssembly < all.size()) {
        master.m_AssemblyLine = all[master.m_placeOfAssembly].m_recNum;
        if (status.Succeeded()) status = ::masters.Write(master.m_recNum, master);
    }
    if (status.Failed()) return status;
    // Without items no stock can change, so counting the amounts is enough. Nothing is counted out
    // first, since these lines are new.
    const bool hasItems =
        std::ranges::any_of(all, [](const TargType& line) { return line.GetItem().IsValid(); });
    (hasItems ? CountLines : CountAmounts)(1, ofTransaction, master.m_recNum);
    return CheckUnused(gone);
}

Util::Status InsertTransaction(MasterType& master, std::vector<TargType>& all) {
    return TransactionColumns::Insert(master, all);
}

// The number isn't among the loaded columns, so it is set here. When there is no such record, the
// object stays as it was.
bool MasterType::Read(int recNum) {
    const bool read = masters.Read(recNum, *this);
    if (read) m_recNum = recNum;
    return read;
}

// Of the header's fields, the view type, the template mark, the pending mark and the date decide
// how its lines count. Only a change of one of these has the lines counted out and in again, which
// spares the work for a new memo, say.
Util::Status MasterType::Save() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int recNum = m_recNum;
    MasterType before;
    const bool changesLines =
        before.Read(recNum) &&
        (before.m_ViewType != m_ViewType || before.m_Memorized != m_Memorized ||
         before.m_Pending != m_Pending || before.m_Date != m_Date);
    // Needs the row as it is stored, and so comes before Write; the opposite count has to follow
    // it.
    if (changesLines) CountLines(-1, ofTransaction, recNum);
    // FindGone compares with the stored row to tell new names from old ones. After Write it would
    // see no difference and report nothing.
    const std::vector<ElementRef> gone = masters.FindGone(recNum, *this);
    if (const auto status = masters.Write(recNum, *this); status.Failed()) return status;
    if (changesLines) CountLines(1, ofTransaction, recNum);
    // A new header gets its header line at once, since queries reach headers through lines and a
    // transaction without any would not be found.
    if (m_recNum == 0) {
        TargType line;
        line.m_master = recNum;
        line.m_isHeader = true;
        if (const auto status = line.Save(); status.Failed()) return status;
    }
    Util::Status status = CheckUnused(gone);
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Succeeded()) m_recNum = recNum;
    return status;
}

// Leaves a place that was set before alone when there is no assembly line to look for. A number
// that isn't among the lines gives 0, which means none.
void MasterType::TakePlaceOfAssembly(const std::vector<TargType>& lines) {
    if (m_AssemblyLine == 0) return;
    const auto found = std::ranges::find(lines, m_AssemblyLine, &TargType::GetRecNum);
    m_placeOfAssembly = found == lines.end() ? 0 : found - lines.begin();
}

// Starts with what looks at the lines, the figures and the notes, while they are still there. The
// header goes last. Links are removed from both ends, so no other transaction keeps one to this.
Util::Status MasterType::Delete() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CountLines(-1, ofTransaction, m_recNum);
    DeletePriceRuleNotes("transaction_id", m_recNum);
    PrepareWith("DELETE FROM transaction_lines WHERE transaction_id = ?", {m_recNum})
        .RunInTransaction();
    PrepareWith(
        "DELETE FROM transaction_links WHERE transaction_id = ? OR linked_transaction_id = ?",
        {m_recNum, m_recNum})
        .RunInTransaction();
    if (const auto status = WriteCustomFields(m_recNum, {}); status.Failed()) return status;
    if (const auto status = DeleteDirectDeposit(m_recNum); status.Failed()) return status;
    PrepareWith("DELETE FROM transactions WHERE id = ?", {m_recNum}).RunInTransaction();
    return transaction.Commit();
}

// The order matters: callers take the first for the header line. An empty result can also mean
// that the file couldn't be read.
std::vector<int> MasterType::GetLines() const {
    std::vector<int> found;
    DBMgr::Statement rows = PrepareWith(
        "SELECT id FROM transaction_lines WHERE transaction_id = ? ORDER BY id", {m_recNum});
    while (rows.Next()) found.push_back(static_cast<int>(rows.GetInt(0)));
    return found;
}

// Works on a copy, so that a failure returns 0 and leaves this object with its old number.
int MasterType::AssignNewRecNum() {
    MasterType another = *this;
    another.MakeNew();
    if (!another.Write()) return 0;
    *this = another;
    return m_recNum;
}

TViewType MasterType::GetViewByMasterId(int recNum) {
    DBMgr::Statement view =
        PrepareWith("SELECT view_type FROM transactions WHERE id = ?", {recNum});
    return view.Next() ? static_cast<TViewType>(view.GetInt(0)) : TVIEW_NONE;
}

bool MasterType::Names(const ElementRef& element) const {
    return !masters.FindNaming(*this, element).empty();
}

// Changes the object in memory alone; it has to be saved afterwards. False when nothing named the
// element.
bool MasterType::Replace(const ElementRef& element, const ElementRef& replacement) {
    return masters.Replace(*this, element, replacement);
}

bool TargType::Read(int recNum) {
    const bool read = lines.Read(recNum, *this);
    if (read) m_recNum = recNum;
    return read;
}

// Takes the number of the stored header line, so that Save overwrites that line and doesn't add a
// second header.
void TargType::SetHeader(const MasterType& master) {
    SetMaster(master);
    m_isHeader = true;
    const std::vector<int> stored = master.GetLines();
    // There are none when the file can't be read; a line without a header isn't saved.
    if (stored.empty()) m_master = 0;
    m_recNum = stored.empty() ? 0 : stored.front();
}

// The line's old state is counted out while it is still stored, and its new state counted in after
// Write. A new line has number 0, which no stored line has, so the first count finds nothing.
Util::Status TargType::Save() {
    if (m_master == 0) return Util::Status(Result::fail, "This line belongs to no transaction.");
    if (!HasValidAmounts(*this)) return AmountTooLarge();
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int recNum = m_recNum;
    CountLines(-1, thisLine, recNum);
    // Comes before Write, while the row still holds the number of the note it had; the line's
    // present note is passed along.
    if (recNum != 0) DeletePriceRuleNotes("id", recNum, m_PriceRuleNoteID);
    const std::vector<ElementRef> gone = lines.FindGone(recNum, *this);
    if (const auto written = lines.Write(recNum, *this); written.Failed()) return written;
    CountLines(1, thisLine, recNum);
    Util::Status status = CheckUnused(gone);
    if (status.Succeeded()) status = transaction.Commit();
    // A new line whose commit fails keeps number 0, and another Save adds it as new.
    if (status.Succeeded()) m_recNum = recNum;
    return status;
}

Util::Status TargType::Delete() {
    if (m_isHeader)
        return Util::Status(Result::fail, "A transaction can't do without its first line.");
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    // Has to come before the row is deleted, or its share would stay in the figures.
    CountLines(-1, thisLine, m_recNum);
    DeletePriceRuleNotes("id", m_recNum);
    PrepareWith("DELETE FROM transaction_lines WHERE id = ?", {m_recNum}).RunInTransaction();
    // Links between whole transactions have line 0, which is also the number of a new line.
    if (m_recNum != 0)
        PrepareWith("DELETE FROM transaction_links WHERE line_id = ? OR linked_line_id = ?",
                    {m_recNum, m_recNum})
            .RunInTransaction();
    return transaction.Commit();
}

// Returns an empty header when it can't be read; the caller isn't told.
MasterType TargType::GetMaster() const {
    MasterType master;
    master.Read(m_master);
    return master;
}

// The one line on the other side: the header for any other line, and for the header its only other
// line. Two rows are enough to see that there are several, and then, as when there is none, an
// empty line is returned. So with three lines the header has no sibling, while each of the other
// two has the header.
TargType TargType::GetSibling() const {
    DBMgr::Statement others = PrepareWith(
        "SELECT id FROM transaction_lines WHERE transaction_id = ? AND is_header = ? LIMIT 2",
        {m_master, !m_isHeader});
    TargType sibling;
    const int recNum = others.Next() ? static_cast<int>(others.GetInt(0)) : 0;
    if (recNum != 0 && !others.Next()) sibling.Read(recNum);
    return sibling;
}

bool TargType::Names(const ElementRef& element) const {
    return !lines.FindNaming(*this, element).empty();
}

bool TargType::Replace(const ElementRef& element, const ElementRef& replacement) {
    return lines.Replace(*this, element, replacement);
}

DateType32 GetEarliestTransDate() { return GetTransDate("MIN(date)"); }
DateType32 GetLatestTransDate() { return GetTransDate("MAX(date)"); }

Util::Status ChangeMasters(const ElementRef& named,
                           const std::function<bool(MasterType&)>& change) {
    return Change(masters, named, change);
}

Util::Status ChangeTargs(const ElementRef& named, const std::function<bool(TargType&)>& change) {
    return Change(lines, named, change);
}

NamingColumns GetNamingColumns(EdListTypeType list) {
    return {masters.GetNamingColumns(list), lines.GetNamingColumns(list)};
}

// Headers need a plain replacement here, while lines feed figures by account, name, site and item.
// So the lines concerned are listed first, counted out under the old element, changed, and counted
// in under the new one. A replacement with number 0 leaves the columns null.
Util::Status ReplaceInTransactions(const ElementRef& element, const ElementRef& replacement,
                                   Among which) {
    const bool all = which == Among::allTransactions;
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    Util::Status status = masters.Replace(element, replacement, all ? "TRUE" : "memorized = 0");
    if (status.Failed()) return status;

    const char* condition = all ? "TRUE" : isOfNoTemplate;
    const EdListTypeType list = element.GetEdListType();
    const int recNum = element.GetRecNum();
    // No figure depends on the other lists.
    const auto count = [&](int sign) {
        const bool haveAmounts =
            list == OvEnumerations::EL_ACCNT || list == OvEnumerations::EL_NAME;
        if (haveAmounts) CountAmounts(sign, movedFrom, recNum);
        if (list == OvEnumerations::EL_SITE) CountStockOfLines(sign, movedFrom, recNum);
    };
    int columns = 0;
    const std::string named = lines.SelectNaming(list, "id", columns);
    if (columns > 0) {
        // The first value is the element_id of the new rows, the others go to the query, one for
        // each column that can name the element: two such columns need three values.
        PrepareWith("INSERT INTO moved_lines SELECT ?, id FROM transaction_lines WHERE id IN (" +
                        named + ") AND " + condition,
                    std::vector(columns + 1, recNum))
            .RunInTransaction();
    }
    count(-1);
    status = lines.Replace(element, replacement, condition);
    if (status.Failed()) return status;
    // Finds the same lines as the first count, though they name the replacement now.
    count(1);
    // Stock by item isn't counted in steps: the history of both items is made anew from the
    // changed lines.
    if (list == OvEnumerations::EL_ITEM) {
        ItemHistRegen(element);
        ItemHistRegen(replacement);
    } else if (list == OvEnumerations::EL_ACCNT) {
        RecountStockIn(element, replacement, movedFrom, recNum);
    }
    // The table lasts as long as the connection. Rows left in it would be counted in a later merge
    // of the same element, or clash with its key.
    PrepareWith("DELETE FROM moved_lines", {}).RunInTransaction();
    if (IsGone(replacement)) status = CheckUnused({replacement});
    return status.Succeeded() ? transaction.Commit() : status;
}

// Touches only lines that have something to forget, and leaves templates as they are.
Util::Status ForgetCleared(const ElementRef& account) {
    return PrepareWith(std::string("UPDATE transaction_lines SET cleared = 0, reconcile_date = NULL"
                                   " WHERE account_id = ? AND"
                                   " (cleared <> 0 OR reconcile_date IS NOT NULL) AND ") +
                           isOfNoTemplate,
                       {account.GetRecNum()})
        .Run();
}

// Both calls add to `columns`, so the number is bound once for each question mark in the joined
// query. A transaction that names the element in its header and in three lines counts once.
int GetTransactionCount(EdListTypeType list, int recNum) {
    int columns = 0;
    const std::string inMasters = masters.SelectNaming(list, "id", columns);
    const std::string inLines = lines.SelectNaming(list, "transaction_id", columns);
    if (columns == 0) return 0;
    const char* both = inMasters.empty() || inLines.empty() ? "" : " UNION ";
    DBMgr::Statement count =
        PrepareWith("SELECT count(*) FROM transactions WHERE memorized = 0 AND id IN (" +
                        inMasters + both + inLines + ")",
                    std::vector(columns, recNum));
    return count.Next() ? static_cast<int>(count.GetInt(0)) : 0;
}

// Covers templates too, which GetTransactionCount leaves out: an element can be in this set and
// still have a count of 0.
std::set<int> GetNamedInTransactions(EdListTypeType list) {
    std::set<int> found;
    masters.AddNamed(list, found);
    lines.AddNamed(list, found);
    return found;
}
