#include "platform/entrymill/transactions.h"

#include "platform/entrymill/record_table.h"
#include "platform/entrymill/references.h"

struct TransactionColumns {
    static constexpr Column<MasterType> masters[] = {
        {"view_type", &MasterType::m_viewType, {0x10709, 0x20709}},
        {"memorized", &MasterType::m_memorized, {0x10315, 0x20315}},
        {"date", &MasterType::m_date},
        {"number", &MasterType::m_number},
        {"ship_method_id", &MasterType::m_shipVia, {0x105BF}},
        {"terms_id", &MasterType::m_terms, {0x106C9}},
        {"customer_message_id", &MasterType::m_memo, {0x10164}},
        {"sales_rep_id", &MasterType::m_rep, {0x10579}},
        {"template_id", &MasterType::m_customStyle, {0x1015D}},
        {"currency_id", &MasterType::m_currency, {0x10154}},
    };
    static constexpr Column<TargType> lines[] = {
        {"transaction_id", &TargType::m_master, {0x106FA}},
        {"is_header", &TargType::m_isHeader, {0x20349}},
        {"payment_method_id", &TargType::m_payMeth, {0x20473}},
        {"class_id", &TargType::m_class, {0x200FC}},
        {"item_id", &TargType::m_item, {0x20379}},
        {"account_id", &TargType::m_accnt, {0x20025}},
    };
};

namespace {

using OvEnumerations::EdListTypeType;

// Each transaction has a line, so that this finds every header too.
const DQE::Source source{"transactions JOIN transaction_lines ON transaction_id = transactions.id",
                         "memorized = 0"};
const DQE::ColumnDefinition line(0x2068D, source, "transaction_lines.id");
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
        if (const auto status = table.Write(recNum, record); status.Failed()) return status;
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

bool MasterType::Write() {
    DBMgr::DMTransactionHelper transaction;
    int recNum = m_recNum;
    if (transaction.GetStatus().Failed() || masters.Write(recNum, *this).Failed()) return false;
    if (m_recNum == 0) {
        TargType line;
        line.m_master = recNum;
        line.m_isHeader = true;
        if (!line.Write()) return false;
    }
    if (transaction.Commit().Failed()) return false;
    m_recNum = recNum;
    return true;
}

bool TargType::Read(int recNum) {
    const bool read = lines.Read(recNum, *this);
    if (read) m_recNum = recNum;
    return read;
}

int TargType::Write() {
    return m_master != 0 && lines.Write(m_recNum, *this).Succeeded() ? m_recNum : 0;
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
