// Rows of the list cache that a list fills itself, from the answer to a query of the application.
#pragma once

#include <functional>

#include "platform/queryforge/result_row.h"
#include "platform/rollbook/list.h"

// The columns of the answer that go to the header of the row.
struct HeaderColumns {
    int recNum, parent, subLevel, deleted, toBeDeleted, hidden, created, modified;
};

// Fills the header, and lets `fill` do the rest of the row. Fails for a record that the list
// doesn't have.
Util::Status EdListFillRowFrom(EdListTag* list, const DQE::IDBResultSetRow& from,
                               const HeaderColumns& columns,
                               const std::function<void(int recNum)>& fill);
