// The edit-list side of items.
#include "frame/empty_list.h"
#include "lists/items/el_citem.h"

std::int64_t ItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CItem>(list, view, message, lData1, lData2, lData3);
}
