// What all tables of the item form do alike: a change locks the item, and their rows are made,
// cleared and freed in the same way.
#pragma once

#include "lists/items/el_item_form.h"
#include "lists/items/el_item_tables.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/list_locks.h"

namespace ItemTable {

// The item form, also for a table in the full view over it.
inline FormWinTag* ItemFormOf(TeskTableTag* table) {
    FormWinTag* window = FormWinGetHandleFromTable(table);
    return window->id == ItemForm::formId ? window : window->parent;
}

inline bool Lock(TeskTableTag* table) {
    FormWinTag* form = ItemFormOf(table);
    CItem& item = ItemForm::ItemOf(form);
    return item.IsWriteLocked() ||
           EdListElementAcquireLock(&item, lockWrite, form, item.GetAbstractType(), nullptr);
}

template <class Row>
std::int64_t AnswerAlike(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                         std::int64_t lData2) {
    auto* row = ListData::Pointer<Row>(lData2);
    switch (static_cast<std::int32_t>(message)) {
        case tableEditStarts:
            return !Lock(table);
        case tableNewRow:
            return ListData(new Row);
        case tableClearRow:
            if (row) row->Clear();
            return 1;
        case tableFreeRow:
            delete row;
            return 0;
        default:
            return table->Answer(message, lData1, lData2);
    }
}

template <class Source>
std::int64_t Procedure(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                       std::int64_t lData2) {
    auto* source = static_cast<Source*>(table->GetSource());
    if (source && message != tableInitialize) return source->Answer(message, lData1, lData2);
    return TableSourceProcedure<Source>(table, message, lData1, lData2);
}

}  // namespace ItemTable
