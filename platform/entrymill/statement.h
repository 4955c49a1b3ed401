// For this folder alone.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/filewarden/company_file.h"

// A statement of the open company file with its values; a failed one when none is open.
inline DBMgr::Statement PrepareWith(std::string_view sql, const std::vector<int>& values) {
    DBMgr::Statement statement = DBMgr::Prepare(sql);
    int parameter = 0;
    for (const int value : values) statement.Bind(++parameter, std::int64_t{value});
    return statement;
}

// Most commits change no line, and asking this costs far less than grouping no rows. False also
// when the table can't be read, which `status` then says.
inline bool HasRows(std::string_view table, Util::Status& status) {
    DBMgr::Statement any = DBMgr::Prepare("SELECT 1 FROM " + std::string(table) + " LIMIT 1");
    if (any.Next()) return true;
    status = any.GetStatus();
    return false;
}
