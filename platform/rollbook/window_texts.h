// A list window as texts, for whoever can't draw it.
#pragma once

#include <string>
#include <vector>

class EdListWindow;

// The titles of the columns that have any text, and below them a record's cells, with blanks for
// its level and the names of pictures. While inactive elements are shown, the last cell marks them.
std::vector<std::string> EdListGetTitles(const EdListWindow& window);
std::vector<std::string> EdListGetTexts(const EdListWindow& window, int recNum);
