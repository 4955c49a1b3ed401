// What the cache of a list has in a column of the company file, for those who can't include the
// list's own header.
#pragma once

#include <cstring>
#include <string_view>

#include "platform/rollbook/element_ref.h"
#include "platform/rollbook/list.h"
#include "platform/toolbench/record_layout.h"

// Only for fields that have a place of their own in the row. An empty value when there is no such
// element.
template <class Value>
Value GetRowValue(const ElementRef& element, std::string_view column) {
    Value value{};
    EdListTag* list = EdListTypeToList(element.GetEdListType());
    if (!list || !EdListGetElementHeader(list, element.GetRecNum())) return value;
    for (const OVDataDict& field : *list->m_info) {
        if (!field.column || field.column != column) continue;
        std::memcpy(&value, list->GetRow(element.GetRecNum()) + field.row, sizeof value);
        break;
    }
    return value;
}
