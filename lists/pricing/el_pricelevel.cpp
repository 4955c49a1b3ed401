// The edit-list side of price levels: their window, its menu and its fields.
#include "lists/currency/currency_column.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "lists/pricing/level_procedure.h"
#include "platform/basekit/column_texts.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/rollbook/list_window.h"

using namespace OvEnumerations;

namespace {

using namespace PriceLevelForm;

// These are field numbers of the entries in InitEntries, and GetText and PriceLevelProc go by
// them, so both must agree.
constexpr short valueColumn = 6, currencyColumn = 12;
constexpr int menuLevelReport = 5083, menuDuplicateLevel = 5085, menuLevelPriceList = 5115;
constexpr StandardReportType pricesOfLevel{221};
constexpr int noCurrencyText = 11, anyCurrencyText = 12;
constexpr int currencyColumnWasAdded = 2332, isBeingEdited = 1403;
constexpr short nameWidth = 128, widthWithCurrency = 200;

// Ties each refusal to its text and, where there is one, to the field concerned. A missing and a
// negative round-to amount share text 30.
constexpr ListResultText results[] = {
    {PriceLevelResult::offsetTooLarge, Strings::refusals, 1631, offsetField},
    {PriceLevelResult::lowersTooMuch, Strings::furtherRefusals, lowersTooMuchText, fixedPercent},
    {PriceLevelResult::roundToMissing, Strings::priceLevels, 30, roundToField},
    {PriceLevelResult::roundToNegative, Strings::priceLevels, 30, roundToField},
    {PriceLevelResult::currencyInUse, Strings::priceLevels, 31},
};

// Empty for a level with prices of its own that has no currency.
std::string GetCurrencyText(PriceLevelTypeType type, int recNum) {
    // Only a level with prices of its own is tied to a currency; the others get the text for any
    // currency, whatever `recNum` is.
    if (type != CPriceLevel::perItem) return Text(Strings::priceLevels, anyCurrencyText);
    const CCurrency currency(recNum, featurePlain);
    return currency.IsValid() ? currency.GetCode() : "";
}

// Describes the fields of a price level to the list. Those marked `computed` have no member behind
// them, so GetText has to supply their text.
class ElPriceLevelComponent final : public LevelComponent<CPriceLevel> {
  public:
    using LevelComponent::LevelComponent;

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = valueColumn, .type = dictText, .at = computed, .width = 29, .label = 134},
            {.field = 7,
             .type = dictLong,
             .at = DICT_MEMBER(type),
             .presentation = presentNamedValue,
             .pickList = 1601,
             .usage = 15,
             .label = 4},
            Created(4),
            Modified(5),
            ToBeDeleted(8),
            {.field = 9,
             .type = dictAmount,
             .at = DICT_MEMBER(roundToAmount),
             .width = 29,
             .usage = 4,
             .label = "Round To Amount"},
            {.field = 10,
             .type = dictAmount,
             .at = DICT_MEMBER(roundingOffset),
             .width = 29,
             .usage = 4,
             .label = "Rounding Offset"},
            {.field = 11,
             .type = dictLong,
             .at = DICT_MEMBER(roundingMethod),
             .usage = 4,
             .label = "Rounding Method"},
            {.field = currencyColumn,
             .type = dictText,
             .at = computed,
             .width = 65,
             .usage = 6,
             .label = "Currency"},
        });
    }

  private:
    // Answers for the two computed fields only; nullopt says that this class has no text for the
    // field.
    std::optional<std::string> GetText(short field, const PriceLevelType& level) const override {
        if (field == valueColumn) {
            // A deleted level shows no value, though its currency is still given.
            if (level.deleted) return "";
            return CPriceLevel::FormatValueStr(level.type, level.value).c_str();
        }
        if (field != currencyColumn) return std::nullopt;
        const std::string text = GetCurrencyText(level.type, level.currency);
        // The column shows a text of its own for a missing currency, whereas copying the name
        // leaves that part empty.
        return text.empty() ? Text(Strings::priceLevels, noCurrencyText) : text;
    }
};

}  // namespace

// Of the commands in the menu, only duplicating is named here; SetPopMenuState deals with the
// report and the price list.
const SmallListInfo CPriceLevel::info = {
    .form = 2000,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {inactiveBox}},
    .listTitle = 23,
    .newTitle = 88,
    .editTitle = 89,
    .columnTitles = {136, 137},
    .width = nameWidth,
    .columnFields = {1, 58, 3, 8},
    .menu = 140,
    .listWindow = 15024,
    .filterChoices = 3024,
    .dictionary = 26,
    .component = 12,
    .elementLabel = 133,
    .dumpTag = "PriceLevelObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .offers = {.own = menuDuplicateLevel},
    .extraWidths = {nameWidth},
    .helpFlags = 0,
    .results = results,
};

ElfListSubformHandler* CPriceLevel::NewSearchHandler() {
    return new ListSearchSubformHandler(SearchField::priceLevels);
}

void CPriceLevel::SetPopMenuState(SetMenuStateTag* state, short view) {
    LevelElement::SetPopMenuState(state, view);
    // Looked at only after the base class has been given the state, so that a skip it asks for is
    // heeded as well.
    if (state->m_skip) return;
    HMENU menu = nullptr;
    // The price list needs just a valid level. The report below also needs one that is neither
    // deleted nor hidden, and its menu item is set either way.
    if (state->FindMenu(state->m_menuId == info.menu, menu) && IsValid()) {
        GlueEnableMenuItem(menu, menuLevelPriceList);
    }
    GlueEnableMenuItem(state->m_menu, menuLevelReport,
                       IsValid() && !GetDeleted() && !GetIsHidden());
}

// Answers the messages in which price levels differ from other lists. The rest, and the cases
// below that turn out not to concern them, go to LevelProcedure through `usual`.
std::int64_t PriceLevelProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                            std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CPriceLevel> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] {
        return LevelProcedure<CPriceLevel, ElPriceLevelComponent>(call, isBeingEdited);
    };
    switch (message) {
        case ELMSG_LIST_COMMAND: {
            const int command = call.Command()->id;
            // Both commands open the same standard report for the level; other commands take the
            // usual way.
            if (command != menuLevelReport && command != menuLevelPriceList) return usual();
            const CPriceLevel* level = call.Element();
            // Without a usable level there is no record number to report on, so the command counts
            // as not handled.
            if (!level || level->IsNotValid()) return 0;
            RptShowStdReport(pricesOfLevel, level->GetRecNum());
            return 1;
        }
        case ELMSG_LIST_WINDOW_OPENED:
            ShowCurrencyColumn(call.Window(), currencyColumn, currencyColumnWasAdded);
            return 0;
        case ELMSG_GET_ELEMENT_TEXT: {
            const CPriceLevel* level = call.Element();
            return ListData(CatColumns(
                {level->GetName(), level->GetTypeStr().c_str(), level->GetValueStr().c_str()}));
        }
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME: {
            // With currencies, a tab and the currency follow the name, so a level "Export" in EUR
            // is copied as "Export", tab, "EUR". Nothing follows the tab if a level with prices of
            // its own has no currency.
            if (!UsesCurrencies()) return usual();
            const CPriceLevel* level = call.Element();
            return call.AnswerText(std::string(level->GetName()) + "\t" +
                                   GetCurrencyText(level->GetType(), level->GetCurrencyId()));
        }
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
            // The wider 200 makes room for the currency column. It is in form units and has to be
            // turned into pixels, as the answer doesn't pass through `usual`.
            return UsesCurrencies() ? FormPosition2PixelH(widthWithCurrency, false) : usual();
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2:
            // Without currencies the extra column takes no width, in keeping with the field being
            // hidden below.
            return UsesCurrencies() ? usual() : 0;
        // The preference goes into the byte of the message. The result is 1 even if price levels
        // are turned off, so callers must read the byte.
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = PrefGetPrefHandle()->GetPriceLevelActive();
            return 1;
        case ELMSG_QUERY_FIELD_HIDDEN:
            // `lData1` is the field asked about. Only the currency column is ever hidden, and only
            // while currencies aren't used.
            return lData1 == currencyColumn && !UsesCurrencies();
        default:
            return usual();
    }
}
