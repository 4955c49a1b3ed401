// Rows of the list cache that a list fills itself, from the answer to a query of the application.
#pragma once

#include <functional>

#include "platform/queryforge/result_row.h"
#include "platform/rollbook/list.h"

// The columns of the answer that go to the header of the row.
struct HeaderColumns {
    // In place of the column of the parent or the sub-level: it is 0, or stays as it is.
    static constexpr int none = -1, asItIs = -2;

    int recNum, parent, subLevel, deleted, toBeDeleted, hidden, created, modified;
};

// Fills the header, and lets `fill` do the rest of the row. Fails for a record that the list
// doesn't have.
Util::Status EdListFillRowFrom(EdListTag* list, const DQE::IDBResultSetRow& from,
                               const HeaderColumns& columns,
                               const std::function<void(int recNum)>& fill);
