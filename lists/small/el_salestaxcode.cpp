// The edit-list side of sales tax codes.
#include "lists/small/el_csalestaxcode.h"

const SmallListInfo CSalesTaxCode::info = {
    .form = 2100,
    .nameField = 2101,
    .hiddenField = 2105,
    .shift = {.forNew = false, .offset = -17, .objects = {2105}},
    .listTitle = 24,
    .newTitle = 93,
    .editTitle = 94,
    .columnTitles = {138, 139},
    .width = 250,
    .columnFields = {1, 67, 3, 8},
    .menu = 170,
    .listWindow = 15025,
    .filterChoices = 3025,
    .dictionary = 27,
    .component = 8,
    .elementLabel = 114,
    .dumpTag = "SalesTaxCodeObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
};

std::int64_t SalesTaxCodeProc(EdListTag* list, short view, EdProcMsgType message,
                              std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    return SmallListProcedure<CSalesTaxCode>(list, view, message, lData1, lData2, lData3);
}
