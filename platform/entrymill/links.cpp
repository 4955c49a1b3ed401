/*
 * Keeps the links between pairs of transactions in the table transaction_links. The columns array
 * ties the fields of a TransactionLink to the table's columns, and both Save and ReadLinks go
 * through the TransactionTable built on it. A link has a direction, from transaction to
 * linkedTransaction, so the functions that look for links search from both ends. The canned query
 * answers by its registered name whether an account holds a prepayment.
 */
#include "platform/entrymill/links.h"

#include "platform/entrymill/transaction_table.h"
#include "platform/entrymill/transactions.h"
#include "platform/queryforge/canned_query.h"
#include "platform/queryforge/columns.h"

namespace {

using Link = TransactionLink;
using LinkColumn = Column<Link>;

constexpr LinkColumn columns[] = {
    LinkColumn::Of<&Link::kind>("kind", {QueryColumn::linkKind}),
    LinkColumn::Of<&Link::transaction>("transaction_id", {QueryColumn::linkTransaction}),
    LinkColumn::Of<&Link::line>("line_id"),
    LinkColumn::Of<&Link::linkedTransaction>("linked_transaction_id",
                                             {QueryColumn::linkedTransaction}),
    LinkColumn::Of<&Link::linkedLine>("linked_line_id", {QueryColumn::linkedLine}),
    LinkColumn::Of<&Link::amount, Money>("amount"),
    LinkColumn::Of<&Link::quantity>("quantity"),
};
const DQE::Source source{"transaction_links", ""};
const TransactionTable<Link> links("transaction_links", columns, source);

// A payment that was taken into the account in advance, for a sales order or an invoice.
Util::Status FindPrepayment(const DQE::CannedQuery& asked, DQE::CannedQuery::Rows& rows) {
    // The payment is the linked end, and one of its lines has to be on the account. One hit
    // answers the question, so there is at most one row, and none if there is no such payment.
    DBMgr::Statement payment = DBMgr::Prepare(
        "SELECT linked_transaction_id FROM transaction_lines JOIN transaction_links"
        " ON linked_transaction_id = transaction_lines.transaction_id"
        " WHERE account_id = ? AND transaction_links.kind IN (?, ?) LIMIT 1",
        {asked.GetNumber("AccountId"), asked.GetNumber("SalesToPayment"),
         asked.GetNumber("InvoiceToPayment")});
    if (payment.Next()) rows.push_back({payment.GetText(0)});
    return payment.GetStatus();
}
const DQE::CannedDefinition prepayment("OldPrepaymentAccountCheck", FindPrepayment);

}  // namespace

Util::Status TransactionLink::Save() {
    if (!ValidateAmount(amount) || !ValidateAmount(quantity)) return AmountTooLarge();
    // The check of both ends and the write share one database transaction, so that neither
    // transaction can disappear in between.
    DBMgr::DMTransactionHelper together;
    if (together.GetStatus().Failed()) return together.GetStatus();
    // What is read is thrown away; it only matters that both ends still exist.
    if (!MasterType().Read(transaction) || !MasterType().Read(linkedTransaction))
        return TransactionDeleted();
    // The number goes through a copy and reaches the object only after the commit. After a failure
    // an unsaved link thus doesn't carry the number of a row that was never kept.
    int written = recNum;
    Util::Status status = links.Write(written, *this);
    if (status.Succeeded()) status = together.Commit();
    if (status.Succeeded()) recNum = written;
    return status;
}

Util::Status TransactionLink::Delete() const {
    return PrepareWith("DELETE FROM transaction_links WHERE id = ?", {recNum}).Run();
}

Util::Status ReadLinks(int transaction, std::vector<TransactionLink>& found) {
    found.clear();
    DBMgr::Statement rows = PrepareWith(
        "SELECT id FROM transaction_links WHERE transaction_id = ? OR linked_transaction_id = ?"
        " ORDER BY id",
        {transaction, transaction});
    while (rows.Next()) {
        // The link joins the list before it is read, so after a failure the list is incomplete and
        // only the status counts.
        TransactionLink& link = found.emplace_back();
        link.recNum = static_cast<int>(rows.GetInt(0));
        if (!links.Read(link.recNum, link)) return {Result::fail, "A link can't be read."};
    }
    return rows.GetStatus();
}

Util::Status ReadLinkedNames(int name, std::vector<int>& found) {
    // Own is the side of the given name and other the opposite one. Only header lines are
    // compared, and a link between two transactions of the same name yields nothing.
    const auto select = [](const std::string& own, const std::string& other) {
        return "SELECT other.name_id FROM transaction_lines own JOIN transaction_links link ON"
               " link." +
               own +
               " = own.transaction_id JOIN transaction_lines other ON"
               " other.transaction_id = link." +
               other +
               " WHERE own.name_id = ? AND other.name_id <> own.name_id"
               " AND own.is_header <> 0 AND other.is_header <> 0";
    };
    // The name may be at either end, so the second half swaps the columns. A link from a
    // transaction of name 4 to one of name 9 gives 9 when asked for 4, and 4 when asked for 9.
    // UNION reports a name once, however many links lead to it.
    static const std::string sql = select("transaction_id", "linked_transaction_id") + " UNION " +
                                   select("linked_transaction_id", "transaction_id");
    found.clear();
    DBMgr::Statement rows = PrepareWith(sql, {name, name});
    while (rows.Next()) found.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}
