// Fills a drop-down of names by queries, one for each type that it offers.
#pragma once

#include "platform/rollbook/sql_elf_list.h"

class NameSQLElfList final : public SQLElfList {
  public:
    using SQLElfList::SQLElfList;

    bool PopulateRowsForDropDown() override;
    bool ProcessOneFilter(CFilter* filter, int index, long& statement, DQEWrapper& query) override;
};
