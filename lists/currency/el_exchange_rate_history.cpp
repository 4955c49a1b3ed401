// The edit-list side of exchange rates. They have no edit form: people enter them in the form of
// their currency.
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/toolbench/bit_map.h"

namespace {

constexpr ListResultText results[] = {
    {CurrencyResult::inReviewCopy, 2001, 1826, 0, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
};

class ElExchangeRateHistoryComponent final : public SmallListComponent<CExchangeRateHistory> {
  public:
    explicit ElExchangeRateHistoryComponent(EdListTag* list) : SmallListComponent(list, 1) {}

    bool InitEntries() override {
        using Record = ExchangeRateHistoryType;
        using Row = ExchangeRateHistoryRow;
        const short currencies = CCurrency::info.dictionary;
        return InitHidden(1) && InitElement(10) &&
               InitEntry(2, dictElement, dictRowAndRecord, offsetof(Row, currency),
                         offsetof(Record, currency), 4, 6, currencies, 0, 0, 6, HostLabel(205),
                         "") &&
               InitEntry(3, dictDate, dictRowAndRecord, offsetof(Row, asOfDate),
                         offsetof(Record, asOfDate), 4, 2, 0, 0, 0, 12, HostLabel(204), "") &&
               InitEntry(4, dictRate, dictRowAndRecord, offsetof(Row, exchangeRate),
                         offsetof(Record, exchangeRate), 21, 9, 0, 0, 0, 14, HostLabel(203), "") &&
               InitBitFieldEntry(5, dictBit, dictRowAndRecord, offsetof(Row, isAutoRate),
                                 offsetof(Record, isAutoRate), 1, 1, 7, 1, 0xFFFF, 0, 15120, 0, 4,
                                 "", "") &&
               InitName(6, HostLabel(3)) && InitCreated(7) && InitModified(8) && InitToBeDeleted(9);
    }
};

// A clean-up leaves the rates of all currencies that there are.
void MarkRatesOfCurrencies(EdListTag* list, OVBitMapTag* used) {
    CExchangeRateHistory rate;
    for (int recNum = 1; used && recNum <= list->GetFileCount(); ++recNum) {
        rate.SetRecNum(recNum);
        if (!CCurrency(rate.GetCurrencyId(), featurePlain).GetDeleted()) SetBitN(used, recNum);
    }
}

}  // namespace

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
};

std::int64_t ExchangeRateHistoryProc(EdListTag* list, short view, EdProcMsgType message,
                                     std::int64_t lData1, std::int64_t lData2,
                                     std::int64_t lData3) {
    const auto usual = [&] {
        return SmallListProcedure<CExchangeRateHistory, ElExchangeRateHistoryComponent>(
            list, view, message, lData1, lData2, lData3);
    };
    switch (message) {
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *ListData::Pointer<std::uint32_t>(lData1) |= 0x20A;
            return 0;
        case ELMSG_PURGE_MARK_REFERENCES:
            MarkRatesOfCurrencies(
                list,
                ListData::Pointer<EdListPurgeTag>(lData1)[EdListListGetIDFromList(list)].used);
            return 0;
        case ELMSG_QUERY_SUPPORTED_2:
            return 1;
        case ELMSG_OPEN_EDIT_FORM:
        case ELMSG_GET_COLUMN_TITLE:
        case ELMSG_LIST_COMMAND:
        case ELMSG_CREATE_MENU:
        case ELMSG_ENABLE_MENU:
        case ELMSG_REPOSITION_FORM:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        default:
            return usual();
    }
}
