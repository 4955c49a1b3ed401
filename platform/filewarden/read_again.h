#pragma once

namespace DBMgr {

class Database;

// Follows CNotifyDataRolledBack, when everybody has read again what was rolled back. Who writes on
// a rollback waits for this.
struct CNotifyDataReadAgain {
    const Database* m_database;
};

}  // namespace DBMgr
