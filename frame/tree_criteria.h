// The criteria of a list with levels that knows no others than "all" and "this one with its parts".
#pragma once

#include "platform/rollbook/list_call.h"

namespace TreeList {

// The number of the criterion that lets all pass; that of an element is its record number more.
inline constexpr int everyElement = 3;

// Answers ELMSG_AND_CRITERIA.
std::int64_t CombineNumberedCriteria(const ListMessage& call);

}  // namespace TreeList
