// What two users have changed of one record at the same time.
#pragma once

#include "platform/toolbench/record_layout.h"

// Whether `record` and `newest` have both changed the same rows of `before`, each in its own way.
// Lines may have been added, removed or moved, so no result would be right for both. A table with a
// single row is like more fields of the record, and has no rivals.
bool HaveRivalRows(const DataListInfo& layout, const void* record, const void* before,
                   const void* newest);

// Whether they differ in a stored field of these groups. The time of the last write doesn't count.
bool HaveDifferentFields(const DataListInfo& layout, const void* a, const void* b,
                         FieldGroups groups);

// As DataListInfo::TakeOver, for the internal fields. A value of these is computed from the one
// before it, so where both have changed a field, even alike, nothing is done and the answer is
// false.
[[nodiscard]] bool TakeOverInternalFields(const DataListInfo& layout, void* record, void* before,
                                          const void* newest);

// Gives `record`, which was changed from `before`, the internal fields of `newest` that it hasn't
// changed itself.
void PutBackInternalFields(const DataListInfo& layout, void* record, const void* before,
                           const void* newest);
