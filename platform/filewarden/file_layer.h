// How SQLite opens and deletes the files of our databases, which colleagues share. Other databases
// of the application are left alone.
#pragma once

namespace DBMgr {

// For sqlite3_open_v2.
const char* GetFileLayer();

}  // namespace DBMgr
