// The edit-list side of exchange rates. They have no edit form: people enter them in the form of
// their currency.
#include "lists/currency/el_cexchange_rate_history.h"

const SmallListInfo CExchangeRateHistory::info = {
    .form = 0,
    .nameField = 0,
    .hiddenField = 2407,
    .shift = {},
    .listTitle = 34,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {},
    .width = 150,
    .columnFields = {1, 0, 6, 9},
    .menu = 0,
    .listWindow = 15187,
    .filterChoices = 0,
    .dictionary = 36,
    .component = 11,
    .elementLabel = 206,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
};

std::int64_t ExchangeRateHistoryProc(EdListTag* list, short view, EdProcMsgType message,
                                     std::int64_t lData1, std::int64_t lData2,
                                     std::int64_t lData3) {
    return SmallListProcedure<CExchangeRateHistory>(list, view, message, lData1, lData2, lData3);
}
