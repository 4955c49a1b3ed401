// The edit-list side of classes.
#include "lists/small/el_cproj.h"

const SmallListInfo CClass::info = {
    .form = 400,
    .nameField = 401,
    .hiddenField = 404,
    .shift = {.forNew = false, .offset = -17, .objects = {404}},
    .listTitle = 5,
    .newTitle = 2,
    .editTitle = 26,
    .columnTitles = {3, 4},
    .width = 120,
    .columnFields = {1, 12, 3, 7},
    .menu = 120,
    .listWindow = 15006,
    .filterChoices = 3002,
    .dictionary = 8,
    .component = 7,
    .elementLabel = 93,
    .dumpTag = "ClassObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
};

ElfListSubformHandler* CClass::NewSearchHandler() {
    return new AcctListSearchSubformHandler(4, 30359);
}

std::int64_t ClassProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    return TreeListProcedure<CClass, &PrefsTag::GetProjList, &PrefsTag::SetProjList>(
        list, view, message, lData1, lData2, lData3);
}
