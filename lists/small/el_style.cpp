// The edit-list side of form templates.
#include "frame/empty_list.h"
#include "lists/small/el_cstyl.h"

std::int64_t CustomStyleProc(EdListTag* list, short view, EdProcMsgType message,
                             std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    if (message != ELMSG_NEW_ELEMENT) {
        return EmptyListProc(list, view, message, lData1, lData2, lData3);
    }
    return ListData(static_cast<CAbstractEdListElement*>(
        new CCustomStyle(static_cast<int>(lData1), static_cast<FeatureType>(lData2))));
}
