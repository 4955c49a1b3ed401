// The edit-list side of payment terms.
#include "lists/small/el_cterm.h"

const SmallListInfo CTerm::info = {
    .form = 3800,
    .nameField = 3801,
    .hiddenField = 3826,
    .shift = {.forNew = false, .offset = -17, .objects = {3826}},
    .listTitle = 6,
    .newTitle = 3,
    .editTitle = 27,
    .columnTitles = {9, 10},
    .width = 128,
    .columnFields = {1, 0, 3, 13},
    .menu = 121,
    .listWindow = 15010,
    .filterChoices = 3012,
    .dictionary = 9,
    .component = 13,
    .elementLabel = 96,
    .dumpTag = "TermObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
};

ElfListSubformHandler* CTerm::NewSearchHandler() {
    return new AcctListSearchSubformHandler(6, 30359);
}

std::int64_t TermsProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    return SmallListProcedure<CTerm>(list, view, message, lData1, lData2, lData3);
}
