// For this folder alone.
#pragma once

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
