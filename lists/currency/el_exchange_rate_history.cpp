// The edit-list side of exchange rates. They have no edit form: people enter them in the form of
// their currency.
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/bit_map.h"

namespace {

constexpr ListResultText results[] = {
    {CurrencyResult::inReviewCopy, Strings::moreRefusals, 1826, 0, reviewCopyHelp},
};

class ElExchangeRateHistoryComponent final : public ListComponent<CExchangeRateHistory> {
  public:
    explicit ElExchangeRateHistoryComponent(EdListTag* list) : ListComponent(list, 1) {}

    // The currency field refers to its list by the dictionary number in CCurrency::info, so a new
    // number there takes effect here without a change.
    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(10),
            {.field = 2,
             .type = dictElement,
             .at = DICT_MEMBER(currency),
             .dictionary = CCurrency::info.dictionary,
             .usage = 6,
             .label = 205},
            {.field = 3, .type = dictDate, .at = DICT_MEMBER(asOfDate), .usage = 12, .label = 204},
            {.field = 4,
             .type = dictRate,
             .at = DICT_MEMBER(exchangeRate),
             .width = 21,
             .presentation = presentRate,
             .label = 203},
            {.field = 5,
             .type = dictBit,
             .at = DICT_MEMBER(isAutoRate),
             .pickList = yesOrNo,
             .usage = 4},
            {.field = 6, .type = dictText, .at = DICT_MEMBER(name), .width = 31, .label = 3},
            Created(7),
            Modified(8),
            ToBeDeleted(9),
        });
    }
};

// A clean-up leaves the rates of all currencies that there are.
void MarkRatesOfCurrencies(EdListTag* list, OVBitMapTag* used) {
    CExchangeRateHistory rate;
    // Without a bit map the loop ends before the first record. Record numbers begin at 1, so the
    // file count itself is the last one visited.
    for (int recNum = 1; used && recNum <= list->GetFileCount(); ++recNum) {
        rate.SetRecNum(recNum);
        // A rate keeps its record if its currency isn't deleted, and inactive currencies count as
        // well. The rate of a deleted currency stays unmarked.
        if (!CCurrency(rate.GetCurrencyId(), featurePlain).GetDeleted()) SetBitN(used, recNum);
    }
}

}  // namespace

// The zeros for form, titles and menu go with the messages that the procedure below answers with
// 0. In columnFields, 1, 6 and 9 are the numbers of the Hidden, name and ToBeDeleted entries of
// the component, so renumbering those means changing them here too.
const SmallListInfo CExchangeRateHistory::info = {
    .form = 0,
    .nameField = 0,
    .hiddenField = CurrencyForm::inactiveBox,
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
    .helpFlags = 0,
    .results = results,
    .explainsReviewCopy = false,
};

// Answers by itself what differs for a list without an edit form, and leaves the remaining
// messages to the shared procedure.
std::int64_t ExchangeRateHistoryProc(EdListTag* list, short view, EdProcMsgType message,
                                     std::int64_t lData1, std::int64_t lData2,
                                     std::int64_t lData3) {
    const ListCall<CExchangeRateHistory> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_COPY_RECORD_DATA:
            // The record built here with number 0 only lends its method. The fields go from the
            // sender's source to the sender's record.
            CExchangeRateHistory(0, featurePlain).CopyUserFields(call.Record(), call.Source());
            return 1;
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *call.Flags() |= EdListWindow::ofLaterLists;
            return 0;
        // The marking is done entirely here. The shared procedure isn't asked, so nothing else in
        // this procedure marks a rate as used.
        case ELMSG_PURGE_MARK_REFERENCES:
            MarkRatesOfCurrencies(list, call.OwnPurge().used);
            return 0;
        case ELMSG_QUERY_SUPPORTED_2:
            return 1;
        // These concern forms, column titles and menus, none of which this list has, so they end
        // here and don't reach the shared procedure.
        case ELMSG_OPEN_EDIT_FORM:
        case ELMSG_GET_COLUMN_TITLE:
        case ELMSG_LIST_COMMAND:
        case ELMSG_CREATE_MENU:
        case ELMSG_ENABLE_MENU:
        case ELMSG_REPOSITION_FORM:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        default:
            return SmallListProcedure<CExchangeRateHistory, ElExchangeRateHistoryComponent>(call);
    }
}
