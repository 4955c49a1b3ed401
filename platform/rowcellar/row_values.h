// What the rows of this library have in common: texts of a fixed width, and ids that no other row
// ever had.
#pragma once

#include <cstring>
#include <string>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/list_ident.h"

namespace Rowcellar {

inline constexpr int noSuchRow = -6018;
inline Util::Status NoSuchRow() { return Util::Status(noSuchRow, "There is no such row."); }

// False, and the place stays as it was, when the text doesn't fit.
template <std::size_t width>
bool CopyText(char (&place)[width], const char* text) {
    const std::size_t length = strnlen(text, width);
    if (length == width) return false;
    std::memmove(place, text, length + 1);
    return true;
}

// Sixteen random characters. Not being counted, an id stays good when its row is rolled back and
// written again.
template <std::size_t width>
Util::Status MakeRowId(char (&id)[width]) {
    char ident[37] = "";
    const Util::Status status = GenerateListIdent(ident);
    if (status.Succeeded()) CopyText(id, (std::string(ident, 4) + (ident + 24)).c_str());
    return status;
}

}  // namespace Rowcellar
