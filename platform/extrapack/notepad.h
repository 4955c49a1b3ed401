// The free notes that people keep about an element of a list.
#pragma once

#include "platform/rollbook/element_ref.h"
#include "platform/toolbench/db_record.h"

// Each list has a file of its own for them.
inline DBRecord NotepadRecord(const ElementRef& element) {
    constexpr int firstFile = 0x10000;
    return DBRecord(firstFile + element.GetEdListType(), element.GetRecNum());
}
inline Util::Status NotepadDelete(const ElementRef& element) {
    return NotepadRecord(element).Delete();
}
