// Rows of texts as a table.
#pragma once

#include <string>
#include <vector>

// The first row holds the titles; the others are numbered from 1 on. `marked` is the place of the
// row with a mark, from 0 on, or -1.
std::string WriteTable(const std::vector<std::vector<std::string>>& rows, int marked);
