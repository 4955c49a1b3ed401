// A list window as texts, for whoever can't draw it.
#pragma once

#include <string>
#include <vector>

#include "platform/commandhub/print_list.h"

class EdListWindow;

// The columns that have any text, and below them a record's cells, with blanks for its level and
// the names of pictures. While inactive elements are shown, the last cell marks them.
std::vector<PListColumn> EdListGetTextColumns(const EdListWindow& window);
std::vector<std::string> EdListGetTexts(const EdListWindow& window, int recNum);
