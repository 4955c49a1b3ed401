// Pieces of SQL for those who add up the lines of transactions.
#pragma once

#include <string>

#include "platform/entrymill/view_types.h"

// Headers, each with each of its lines.
inline constexpr char transactionsWithLines[] =
    "transactions JOIN transaction_lines ON transaction_id = transactions.id";

// The condition that a transaction changes balances and stock.
inline std::string IsPosting() {
    return "memorized = 0 AND pending = 0 AND (" + std::to_string(nonPostingViews.GetBits()) +
           " >> view_type) & 1 = 0";
}
