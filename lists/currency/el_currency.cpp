// The edit-list side of currencies.
#include "lists/currency/el_ccurrency.h"

const SmallListInfo CCurrency::info = {
    .form = 2400,
    .nameField = 2403,
    .hiddenField = 2407,
    .shift = {},
    .listTitle = 33,
    .newTitle = 135,
    .editTitle = 136,
    .columnTitles = {154, 155},
    .width = 200,
    .columnFields = {1, 0, 3, 14},
    .menu = 297,
    .listWindow = 15186,
    .filterChoices = 3036,
    .dictionary = 35,
    .component = 17,
    .elementLabel = 194,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
};

ElfListSubformHandler* CCurrency::NewSearchHandler() { return nullptr; }

std::int64_t CurrencyProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    return SmallListProcedure<CCurrency>(list, view, message, lData1, lData2, lData3);
}
