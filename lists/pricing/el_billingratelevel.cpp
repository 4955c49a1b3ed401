// The edit-list side of billing rate levels: their window, its menu and its fields.
#include "lists/pricing/el_billingratelevel_form.h"
#include "lists/pricing/level_procedure.h"
#include "platform/basekit/column_texts.h"
#include "platform/rollbook/list_window.h"

namespace {

using namespace BillingRateLevelForm;

constexpr short detailsColumn = 5;
constexpr int menuDuplicateLevel = 5097, isBeingEdited = 1533;

constexpr ListResultText results[] = {
    {BillingRateLevelResult::changeInReviewCopy, Strings::moreRefusals, 1820, 0, reviewCopyHelp},
    {BillingRateLevelResult::actionInReviewCopy, Strings::moreRefusals, 1833, 0, reviewCopyHelp},
    {ListResult::listFull, Strings::furtherRefusals, 1534},
    {ListResult::editionListFull, Strings::furtherRefusals, 1534},
    {BillingRateLevelResult::fixedRateMissing, Strings::furtherRefusals, 1537, buttonOK},
};

class ElBillingRateLevelComponent final : public LevelComponent<CBillingRateLevel> {
  public:
    using LevelComponent::LevelComponent;

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 4,
             .type = dictLong,
             .at = DICT_MEMBER(type),
             .presentation = presentChoice,
             .pickList = 1606,
             .usage = 15,
             .label = 4},
            {.field = detailsColumn, .type = dictText, .at = computed, .width = 50, .label = 157},
            Created(6),
            Modified(7),
            ToBeDeleted(8),
        });
    }

  private:
    std::optional<std::string> GetText(short field, const Record& level) const override {
        if (field != detailsColumn) return std::nullopt;
        if (level.deleted) return "";
        return CBillingRateLevel::GetDetailsStr(level.type, level.value).c_str();
    }
};

}  // namespace

const SmallListInfo CBillingRateLevel::info = {
    .form = 2050,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {inactiveBox}},
    .listTitle = 28,
    .newTitle = 112,
    .editTitle = 113,
    .columnTitles = {146, 147},
    .width = 128,
    .columnFields = {1, 75, 3, 8},
    .menu = 251,
    .listWindow = 15029,
    .filterChoices = 0,
    .dictionary = 31,
    .component = 8,
    .elementLabel = 156,
    .dumpTag = "BillingRateLevelObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .offers = {.own = menuDuplicateLevel},
    .helpFlags = 0,
    .results = results,
    .explainsReviewCopy = false,
};

ElfListSubformHandler* CBillingRateLevel::NewSearchHandler() {
    return new ListSearchSubformHandler(SearchField::billingRateLevels);
}

std::int64_t BillingRateLevelProc(EdListTag* list, short view, EdProcMsgType message,
                                  std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CBillingRateLevel> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_GET_ELEMENT_TEXT: {
            const CBillingRateLevel* level = call.Element();
            return ListData(CatColumns(
                {level->GetName(), level->GetTypeStr().c_str(), level->GetDetailsStr().c_str()}));
        }
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() &= ~EdListWindow::tenthOption;
            return 0;
        case ELMSG_ORVA_REPORT:
            return 0;
        case ELMSG_QUERY_SUPPORTED_4:
            return 1;
        default:
            return LevelProcedure<CBillingRateLevel, ElBillingRateLevelComponent>(call,
                                                                                  isBeingEdited);
    }
}
