// The edit-list side of customer messages.
#include <cstring>

#include "lists/small/el_ccmsg.h"
#include "platform/rollbook/list_window.h"

namespace {

constexpr ListResultText results[] = {
    {ListResult::nameEmpty, Strings::refusals, 384, MemoForm::messageField}};

class ElMemoComponent final : public ListComponent<CMemo> {
  public:
    explicit ElMemoComponent(EdListTag* list) : ListComponent(list, 2) {}
};

}  // namespace

const SmallListInfo CMemo::info = {
    .form = 1690,
    .nameField = MemoForm::messageField,
    .hiddenField = MemoForm::inactiveBox,
    .shift = {},
    .listTitle = 9,
    .newTitle = 6,
    .editTitle = 30,
    .columnTitles = {15, 16},
    .width = 400,
    .columnFields = {1, 0, 3, 6},
    .menu = 117,
    .listWindow = 15013,
    .filterChoices = 0,
    .dictionary = 13,
    .component = 6,
    .elementLabel = 18,
    .dumpTag = "CustomerMsgObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = false,
    .offers = {.reports = false},
    .warnsAtOnce = true,
    .results = results,
};

ElfListSubformHandler* CMemo::NewSearchHandler() {
    return new AcctListSearchSubformHandler(OvEnumerations::EL_MEMO);
}

std::int64_t MemoProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CMemo> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CMemo, ElMemoComponent>(call); };
    switch (message) {
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() &= ~EdListWindow::offersReports;
            return 0;
        case ELMSG_COPY_ELEMENT_NAME:
            usual();
            MakeListRowPrintable(call.Buffer(), std::strlen(call.Buffer()));
            return 0;
        // There are no reports on messages.
        case ELMSG_ORVA_REPORT:
        case ELMSG_LIST_COMMAND:
            return 0;
        default:
            return usual();
    }
}
