#include "platform/entrymill/transactions.h"

#include "platform/entrymill/balances.h"
#include "platform/entrymill/record_table.h"
#include "platform/entrymill/references.h"
#include "platform/queryforge/columns.h"

struct TransactionColumns {
    static constexpr Column<MasterType> masters[] = {
        {"view_type", &MasterType::m_viewType, {QueryColumn::viewType, QueryColumn::lineViewType}},
        {"memorized",
         &MasterType::m_memorized,
         {QueryColumn::memorized, QueryColumn::lineMemorized}},
        {"date", &MasterType::m_date},
        {"number", &MasterType::m_number},
        {"currency_id", &MasterType::m_currency, {QueryColumn::currency}},
        {"exchange_rate", &MasterType::m_exchangeRate},
        {"ship_method_id", &MasterType::m_shipVia, {QueryColumn::shipMethod}},
        {"terms_id", &MasterType::m_terms, {QueryColumn::terms}},
        {"customer_message_id", &MasterType::m_memo, {QueryColumn::customerMessage}},
        {"sales_rep_id", &MasterType::m_rep, {QueryColumn::salesRep}},
        {"sales_tax_code_id",
         &MasterType::m_salesTaxCode,
         {QueryColumn::salesTaxCode, QueryColumn::taxCode}},
        {"template_id", &MasterType::m_customStyle, {QueryColumn::formTemplate}},
    };
    static constexpr Column<TargType> lines[] = {
        {"transaction_id", &TargType::m_master, {QueryColumn::transaction}},
        {"is_header", &TargType::m_isHeader, {QueryColumn::lineIsHeader}},
        {"account_id", &TargType::m_accnt, {QueryColumn::lineAccount}},
        {"amount", &TargType::m_amount},
        {"foreign_amount", &TargType::m_foreignAmount},
        // As a customer, vendor, employee and other name.
        {"name_id",
         &TargType::m_name,
         {QueryColumn::lineCustomer, QueryColumn::lineVendor, QueryColumn::lineEmployee,
          QueryColumn::lineOtherName}},
        {"memo", &TargType::m_memo},
        {"cleared", &TargType::m_cleared},
        {"reconcile_date", &TargType::m_reconcileDate},
        {"reimbursable", &TargType::m_isReimb},
        {"payment_method_id", &TargType::m_payMeth, {QueryColumn::linePaymentMethod}},
        {"class_id", &TargType::m_class, {QueryColumn::lineClass}},
        {"item_id", &TargType::m_item, {QueryColumn::lineItem}},
        {"sales_tax_code_id",
         &TargType::m_salesTaxCode,
         {QueryColumn::lineSalesTaxCode, QueryColumn::lineTaxCode}},
    };
};

namespace {

using OvEnumerations::EdListTypeType;

// Each transaction has a line, so that this finds every header too.
const DQE::Source source{"transactions JOIN transaction_lines ON transaction_id = transactions.id",
                         "memorized = 0"};
const DQE::ColumnDefinition line(QueryColumn::line, source, "transaction_lines.id");
const RecordTable<MasterType> masters("transactions", TransactionColumns::masters, source);
const RecordTable<TargType> lines("transaction_lines", TransactionColumns::lines, source);

template <class Record>
Util::Status Change(const RecordTable<Record>& table, const ElementRef& named,
                    const std::function<bool(Record&)>& change) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int columns = 0;
    const std::string select = table.SelectNaming(named.GetEdListType(), "id", columns);
    std::vector<int> found;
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

}  // namespace

bool MasterType::Read(int recNum) {
    const bool read = masters.Read(recNum, *this);
    if (read) m_recNum = recNum;
    return read;
}

Util::Status MasterType::Save() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int recNum = m_recNum;
    MasterType before;
    const bool changesKind = before.Read(recNum) &&
                             (before.m_viewType != m_viewType || before.m_memorized != m_memorized);
    if (changesKind) CountLines(-1, "transaction_id", recNum);
    if (const auto status = masters.Write(recNum, *this); status.Failed()) return status;
    if (changesKind) CountLines(1, "transaction_id", recNum);
    if (m_recNum == 0) {
        TargType line;
        line.m_master = recNum;
        line.m_isHeader = true;
        if (const auto status = line.Save(); status.Failed()) return status;
    }
    const Util::Status status = transaction.Commit();
    if (status.Succeeded()) m_recNum = recNum;
    return status;
}

Util::Status MasterType::Delete() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CountLines(-1, "transaction_id", m_recNum);
    PrepareWith("DELETE FROM transaction_lines WHERE transaction_id = ?", {m_recNum})
        .RunInTransaction();
    PrepareWith("DELETE FROM transactions WHERE id = ?", {m_recNum}).RunInTransaction();
    return transaction.Commit();
}

std::vector<int> MasterType::GetLines() const {
    std::vector<int> found;
    DBMgr::Statement rows = PrepareWith(
        "SELECT id FROM transaction_lines WHERE transaction_id = ? ORDER BY id", {m_recNum});
    while (rows.Next()) found.push_back(static_cast<int>(rows.GetInt(0)));
    return found;
}

bool TargType::Read(int recNum) {
    const bool read = lines.Read(recNum, *this);
    if (read) m_recNum = recNum;
    return read;
}

void TargType::SetHeader(const MasterType& master) {
    SetMaster(master);
    m_isHeader = true;
    m_recNum = master.GetLines().front();
}

Util::Status TargType::Save() {
    if (m_master == 0) return Util::Status(Result::fail, "This line belongs to no transaction.");
    if (!ValidateAmount(m_amount) || !ValidateAmount(m_foreignAmount))
        return Util::Status(Result::fail, "This amount is too large.");
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    int recNum = m_recNum;
    CountLines(-1, "transaction_lines.id", recNum);
    if (const auto written = lines.Write(recNum, *this); written.Failed()) return written;
    CountLines(1, "transaction_lines.id", recNum);
    const Util::Status status = transaction.Commit();
    if (status.Succeeded()) m_recNum = recNum;
    return status;
}

Util::Status TargType::Delete() {
    if (m_isHeader)
        return Util::Status(Result::fail, "A transaction can't do without its first line.");
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CountLines(-1, "transaction_lines.id", m_recNum);
    PrepareWith("DELETE FROM transaction_lines WHERE id = ?", {m_recNum}).RunInTransaction();
    return transaction.Commit();
}

MasterType TargType::GetMaster() const {
    MasterType master;
    master.Read(m_master);
    return master;
}

TargType TargType::GetSibling() const {
    DBMgr::Statement others = PrepareWith(
        "SELECT id FROM transaction_lines WHERE transaction_id = ? AND is_header = ? LIMIT 2",
        {m_master, !m_isHeader});
    TargType sibling;
    const int recNum = others.Next() ? static_cast<int>(others.GetInt(0)) : 0;
    if (recNum != 0 && !others.Next()) sibling.Read(recNum);
    return sibling;
}

Util::Status ChangeMasters(const ElementRef& named,
                           const std::function<bool(MasterType&)>& change) {
    return Change(masters, named, change);
}

Util::Status ChangeTargs(const ElementRef& named, const std::function<bool(TargType&)>& change) {
    return Change(lines, named, change);
}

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
