// The figures that lists keep, each beside what it follows from. That is told in plain SQL by the
// names of the columns, so that it shares no mistake with the library.
#pragma once

#include <string>
#include <vector>

struct KeptFigure {
    std::string table, column;
    std::string follows;      // what a row, called `kept`, has to have there
    std::string whose = "1";  // the rows that keep it
    int rounding = 0;         // by how many of its smallest units it may differ
};

// Those of the open company file.
std::vector<KeptFigure> GetKeptFigures();

// A line for each figure that is wrong; empty for sound books.
std::string FindWrongFigures();

// A condition's list of the accounts where customers owe and vendors are owed.
std::string AccountsForDebts();

// The first column of each row. A query that fails is a finding too.
std::vector<std::string> AskBooks(const std::string& sql);
