// Changes one stored transaction line:
//
//     CTargChange line;
//     if (!line.StartExclusiveMode(recNum)) return;  // deleted, or another user is writing
//     line.SetAccnt(target);
//     if (const auto written = line.End(); written.Failed()) ...
//
// From Start to End nobody else can write into the company file, so be quick. Lines that must
// change together, because the amounts of a transaction add up to zero, need a database transaction
// around their changes.
#pragma once

#include <optional>

#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

class CTargChange : public TargType {
  public:
    ~CTargChange() { Destroy(); }

    bool StartExclusiveMode(int line) {
        Destroy();
        m_transaction.emplace();
        if (m_transaction->GetStatus().Succeeded() && Read(line)) return true;
        Destroy();
        return false;
    }
    // The line that stands for the header of that record number.
    bool StartExclusiveModeFromMaster(int master) {
        MasterType header;
        return header.Read(master) && StartExclusiveMode(header.GetLines().front());
    }
    Util::Status End() {
        if (!m_transaction) return Util::Status(Result::fail, "No line is being changed.");
        Util::Status status = Save();
        if (status.Succeeded()) status = m_transaction->Commit();
        m_transaction.reset();
        return status;
    }
    // Gives the change up.
    void Destroy() {
        // Nothing was written; undoing it would make everybody read their data again.
        if (m_transaction) m_transaction->Commit();
        m_transaction.reset();
    }

  private:
    std::optional<DBMgr::DMTransactionHelper> m_transaction;
};
