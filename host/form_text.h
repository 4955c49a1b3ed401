// A form as text: numbered fields below each other, the tabs by name, tables as tables, and at the
// end the buttons and links.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "host/layout.h"
#include "platform/formsmith/form.h"

// Which rows of a table are shown.
using ExcerptOfTable = std::function<Excerpt(TeskTableTag& table)>;

struct WrittenForm {
    std::string text;
    std::map<const TeskTableTag*, std::size_t> tableEnds;  // how many lines lead up to there
};
// A dense form puts two short fields on a line.
WrittenForm WriteForm(const FormWinTag& form, std::size_t width, const ExcerptOfTable& excerptOf,
                      bool isDense = false);
// One field as the form shows it; nothing when it has none of that id.
std::string WriteField(const FormWinTag& form, short id, std::size_t width);
