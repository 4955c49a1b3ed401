// Fills a drop-down of items by a query of the company file: the views of the drop-down stand for
// types, and its filters become further conditions.
#pragma once

#include "platform/rollbook/sql_elf_list.h"

class ItemSQLElfList final : public SQLElfList {
  public:
    using SQLElfList::SQLElfList;

    bool PopulateRowsForDropDown() override;
    bool ProcessOneFilter(CFilter* filter, int index, long& statement, DQEWrapper& query) override;
    // Leaves the statement alone where the views show all items. False for a view that there isn't.
    bool BuildStatementForViews(long& statement, DQEWrapper& query) const;
};
