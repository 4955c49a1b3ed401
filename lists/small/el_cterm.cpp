#include "lists/small/el_cterm.h"

#include "frame/list_parts.h"

namespace {

using Field = OVDataDict;

constexpr auto fields = SmallRecordFields<TermType, TermRow>(
    Field{Field::integer16, 0, offsetof(TermType, stdDueDays), "due_days",
          offsetof(TermRow, stdDueDays)},
    Field{Field::attributes, 0, offsetof(TermType, attributes)});

}  // namespace

constinit const DataListInfo termInfo(fields.data(), sizeof(TermType));

const DataListInfo& CTerm::GetOldLayout(int) { return termInfo; }
