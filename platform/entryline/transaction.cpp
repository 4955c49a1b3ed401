#include "platform/entryline/transaction.h"

#include "platform/entrymill/balances.h"

CTransaction::CTransaction(TViewType type, TXNConfirm* confirm) : m_confirm(confirm), m_lines(2) {
    m_master.SetViewType(type);
}

Util::Status CTransaction::Save() {
    DBMgr::DMTransactionHelper transaction;
    MasterType master = m_master;
    if (const auto status = master.Save(); status.Failed()) return status;

    // The header takes the cents that rounding leaves over.
    std::deque<CTarget> lines = m_lines;
    BalType total, homeTotal;
    for (CTarget& line : lines) {
        BalAddPtr(&total, line.GetForeignAmount());
        if (&line == &lines[0]) continue;
        line.TargType::SetAmount(CCurrencyHelper::GetForeignToHomeAmount(line.GetForeignAmount(),
                                                                         master.GetExchangeRate()));
        BalAddPtr(&homeTotal, line.GetAmount());
    }
    if (total.IsNonZero()) return UnequalAmounts();
    lines[0].TargType::SetAmount(BalNegate(homeTotal));

    for (CTarget& line : lines) {
        &line == &lines[0] ? line.SetHeader(master) : line.SetMaster(master);
        if (const auto status = line.Save(); status.Failed()) return status;
    }
    const Util::Status status = transaction.Commit();
    if (status.Failed()) return status;
    m_master = master;
    m_lines = lines;
    return status;
}
