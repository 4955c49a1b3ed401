// The edit-list side of sales reps.
#include "lists/small/el_csrep.h"

const SmallListInfo CSalesRep::info = {
    .form = 1900,
    .nameField = 1902,
    .hiddenField = 1903,
    .shift = {.forNew = false, .offset = -17, .objects = {1905, 1903}},
    .listTitle = 20,
    .newTitle = 67,
    .editTitle = 68,
    .columnTitles = {132, 133},
    .width = 232,
    .columnFields = {1, 25, 3, 8},
    .menu = 148,
    .listWindow = 15022,
    .filterChoices = 3020,
    .dictionary = 23,
    .component = 8,
    .elementLabel = 113,
    .dumpTag = "SalesRepObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
};

std::int64_t SalesRepProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    return SmallListProcedure<CSalesRep>(list, view, message, lData1, lData2, lData3);
}
