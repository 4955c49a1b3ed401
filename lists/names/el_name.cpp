// The edit-list side of names.
#include "lists/names/el_cname.h"

std::int64_t NameProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    if (message == ELMSG_TYPES_MATCH) {
        return DoNameTypesMatch(static_cast<short>(lData2), static_cast<short>(lData1));
    }
    return WindowlessListProcedure<CName>(list, view, message, lData1, lData2, lData3);
}
