// Changes one stored line. Nobody else writes to the company file between StartExclusiveMode and
// End, and without End the line stays as it was. Changes that are open together end in the opposite
// order, and amounts must add up when the outermost one ends.
#pragma once

#include <optional>

#include "platform/basekit/result.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

class CTargChange : public TargType {
  public:
    // False when the line can't be read or the file can't be written.
    bool StartExclusiveMode(int line) {
        if (m_transaction.emplace().GetStatus().Succeeded() && Read(line)) return true;
        Destroy();
        return false;
    }
    // The line that stands for the header.
    bool StartExclusiveModeFromMaster(int master) {
        MasterType header;
        const std::vector<int> lines = header.Read(master) ? header.GetLines() : std::vector<int>();
        return !lines.empty() && StartExclusiveMode(lines.front());
    }

    Util::Status End() {
        if (!m_transaction) return Util::Status(Result::fail, "No line is being changed.");
        Util::Status status = Save();
        if (status.Succeeded()) status = m_transaction->Commit();
        Destroy();
        return status;
    }
    // For a change of neither account nor amount, which leaves the balances as they are anyway.
    Util::Status EndWithoutRippleOnAccnts() { return End(); }
    void Destroy() { m_transaction.reset(); }

  private:
    std::optional<DBMgr::DMTransactionHelper> m_transaction;
};
