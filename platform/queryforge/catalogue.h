// The columns that queries can ask for. Callers name a column by a number: the table's in the upper
// 16 bits, the column's own in the lower. Whoever keeps a table of the company file says once which
// SQL stands behind its numbers:
//
//     const DQE::Source sites{"sites", ""};
//     const DQE::ColumnDefinition name(0x720233, sites, "sites.name");
#pragma once

#include <string>

namespace DQE {

// Tables whose rows are read together. All columns of a query come from one source.
struct Source {
    std::string from;
    // Which rows a query sees when it doesn't ask for special ones; empty for all.
    std::string usual;
};

struct Column {
    const Source* source;
    std::string sql;
};

// Both the source and the definition live as long as the program.
class ColumnDefinition {
  public:
    ColumnDefinition(int id, const Source& source, const std::string& sql);
};

// Null for a number that stands for no column.
const Column* FindColumn(int id);

}  // namespace DQE
