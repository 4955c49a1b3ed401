// A row as a query of the data layer hands it to a list.
#pragma once

#include <cstdlib>
#include <map>
#include <string>

#include "platform/queryforge/result_row.h"

// Columns that aren't given are empty.
struct QueryRow : DQE::IDBResultSetRow {
    QueryRow() = default;
    QueryRow(std::initializer_list<std::pair<const int, std::string>> given) : values(given) {}
    int GetInteger(int column) const override { return std::atoi(GetText(column).c_str()); }
    std::string GetText(int column) const override {
        return values.contains(column) ? values.at(column) : "";
    }
    std::string GetDecryptedText(int column, int) const override { return GetText(column); }
    std::map<int, std::string> values;
};
