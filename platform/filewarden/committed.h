#pragma once

namespace DBMgr {

class Database;

// The outermost transaction has reached the file: nothing that was written in it can be rolled back
// any more.
struct CNotifyDataCommitted {
    const Database* m_database;
};

}  // namespace DBMgr
