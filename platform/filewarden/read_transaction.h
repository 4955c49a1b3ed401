// While the object lives, all queries see the company file in the same state. Whoever wants to save
// something waits for it, this program included, so it must be short.
#pragma once

#include "platform/filewarden/company_file.h"

namespace DBMgr {

class ReadTransaction {
  public:
    // A query whose rows haven't all been read holds on to the state in which it began.
    ReadTransaction() : m_query(Prepare("SELECT 1 FROM sqlite_master")) { m_query.Next(); }

  private:
    Statement m_query;
};

}  // namespace DBMgr
