// The text of an element whose columns callers count: a tab stands between them, also around an
// empty one. Within a column a tab becomes a blank.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "platform/basekit/text.h"

inline constexpr char columnSeparator = '\t';

// The caller frees the text through the memory manager.
inline char* CatColumns(std::vector<std::string> columns) {
    std::string joined;
    for (std::string& column : columns) {
        std::ranges::replace(column, columnSeparator, ' ');
        if (&column != &columns.front()) joined += columnSeparator;
        joined += column;
    }
    return CatStrings({joined.c_str()});
}
