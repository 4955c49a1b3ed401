// Sub-rows that two users have changed at the same time.
#pragma once

class DataListInfo;

// Whether `record` and `newest` have both changed the same rows of `before`, each in its own way.
// Lines may have been added, removed or moved, so no result would be right for both. A table with a
// single row is like more fields of the record, and has no rivals.
bool HaveRivalRows(const DataListInfo& layout, const void* record, const void* before,
                   const void* newest);
