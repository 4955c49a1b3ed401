/*
 * Lays out rows as lines of text, each cell padded to its column's longest text plus two blanks.
 * All rows must have the same number of cells.
 */
#include "host/text_table.h"

#include <algorithm>

std::string WriteTable(const std::vector<std::vector<std::string>>& rows, int marked) {
    std::string text;
    for (std::size_t row = 0; row < rows.size(); ++row) {
        const std::string number = row == 0 ? "" : std::to_string(row);
        // Row 12 gets four blanks before its number, so that numbers of up to five digits end in
        // the same place.
        text += std::string(6 - std::min<std::size_t>(number.size(), 5), ' ') + number +
                (row > 0 && marked == static_cast<int>(row) - 1 ? " *" : "  ");
        for (std::size_t column = 0; column < rows[row].size(); ++column) {
            std::size_t width = 0;
            for (const auto& other : rows) width = std::max(width, other[column].size());
            text += rows[row][column] + std::string(width - rows[row][column].size() + 2, ' ');
        }
        text.erase(text.find_last_not_of(' ') + 1);
        text += "\n";
    }
    return text;
}
