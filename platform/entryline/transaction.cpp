#include "platform/entryline/transaction.h"

#include "platform/entrymill/balances.h"
#include "platform/hostframe/users.h"
#include "platform/toolbench/system_time.h"

CTransaction::CTransaction(TViewType type, TXNConfirm* confirm) : m_confirm(confirm) {
    m_master.SetViewType(type);
    AddLine();
}

void CTransaction::Recalculate() {
    BalType total;
    for (int index = 0; index < GetLineCount(); ++index)
        BalAddPtr(&total, GetLine(index).GetForeignAmount());
    GetHeader().SetAmount(BalNegate(total));
}

Util::Status CTransaction::ReadMemorized(int recNum) {
    const Util::Status unreadable(Result::fail, "The memorized transaction can't be read.");
    MasterType master;
    if (!master.ReadMemorized(recNum) || master.GetViewType() != GetTxnType()) return unreadable;
    std::vector<TargType> lines;
    for (const int line : master.GetLines())
        if (!lines.emplace_back().Read(line)) return unreadable;
    if (lines.empty()) return unreadable;
    if (const auto status = ReadCustomFields(recNum, m_customFields); status.Failed())
        return status;

    m_master = master;
    m_master.MakeNew();
    m_master.SetMemorized(false);
    m_lines.resize(1);
    for (TargType& line : lines) {
        line.MakeNew();
        if (line.GetForeignAmount().IsBlank() && !line.GetIsGainLoss())
            line.SetForeignAmount(line.GetAmount());
        static_cast<TargType&>(&line == &lines[0] ? GetHeader() : AddLineFor(line)) = line;
    }
    return {};
}

Util::Status CTransaction::Save() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    MasterType master = m_master;
    master.SetModUser(GetCurrentUserID());
    master.SetModTime(GetOVSystemTime());
    if (const auto status = master.Save(); status.Failed()) return status;

    // The header takes the cents that rounding leaves over.
    std::vector<TargType> lines;
    for (const auto& line : m_lines) lines.push_back(*line);
    BalType total, homeTotal;
    for (TargType& line : lines) {
        BalAddPtr(&total, line.GetForeignAmount());
        if (&line == &lines[0]) continue;
        if (!line.GetIsGainLoss())
            line.SetAmount(CCurrencyHelper::GetForeignToHomeAmount(line.GetForeignAmount(),
                                                                   master.GetExchangeRate()));
        BalAddPtr(&homeTotal, line.GetAmount());
    }
    if (total.IsNonZero()) return UnequalAmounts();
    lines[0].SetAmount(BalNegate(homeTotal));

    for (TargType& line : lines) {
        &line == &lines[0] ? line.SetHeader(master) : line.SetMaster(master);
        if (const auto status = line.Save(); status.Failed()) return status;
    }
    Util::Status status = WriteCustomFields(master.GetRecNum(), m_customFields);
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) return status;
    m_master = master;
    for (std::size_t at = 0; at < lines.size(); ++at)
        static_cast<TargType&>(*m_lines[at]) = lines[at];
    return status;
}
