#include "platform/rollbook/own_writes.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "platform/rollbook/ref_counted_data.h"
#include "platform/toolbench/rival_rows.h"

namespace {

bool HaveDifferentAttributes(const DataListInfo& layout, const void* a, const void* b) {
    return std::ranges::any_of(layout, [&](const OVDataDict& field) {
        return field.kind == OVDataDict::attributes &&
               !AreMembersEqual(field, field.In(a), field.In(b));
    });
}

}  // namespace

void OwnWrites::NoteUserFields(Record former) {
    if (std::exchange(m_haveUserFields, true) || !former || former->m_change == m_before) return;
    m_others.push_back({nullptr, std::move(former)});
}

void OwnWrites::NoteOthers(const DataListInfo& layout, Record own, Record seen) {
    const void *before = own->GetDataPtr(), *after = seen->GetDataPtr();
    if (HaveDifferentFields(layout, before, after, userFields) ||
        HaveDifferentAttributes(layout, before, after)) {
        m_others.push_back({std::move(own), std::move(seen)});
    }
}

void OwnWrites::TakeBackOthers(const DataListInfo& layout, void* record, const void* stored) {
    for (const Others& others : m_others | std::views::reverse) {
        const void* own = others.own ? others.own->GetDataPtr() : stored;
        void* seen = others.seen->GetDataPtr();
        if (own && !HaveRivalRows(layout, record, seen, own)) layout.TakeOver(record, seen, own);
    }
    m_others.clear();
}
