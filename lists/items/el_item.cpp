// The item list as the edit-list engine asks for it. Its window and its form have files of their
// own; here stands what is asked about the list as a whole, about one item, and about its records.
#include "lists/items/el_item.h"

#include "frame/lookups.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_print.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_notifications.h"
#include "lists/items/el_item_types.h"
#include "lists/items/itemsqlelflist.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/rollbook/dictionary_cache.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/rare_messages.h"

using namespace OvEnumerations;

// Answers the engine's messages about the item list. ItemProc packs the message and its arguments
// into an ItemCall and picks the answer in one switch, with small helpers for the texts, filters
// and questions that need more than a line. What the switch doesn't know goes to the window, then
// to the form, and last to the procedure shared by tree lists. The table here gives the shared
// list code this list's form, fields, titles and widths. A view number is an item type plus one
// throughout, and several answers rest on that.
constinit const SmallListInfo CItem::info = {
    .form = ItemForm::formId,
    .nameField = ItemForm::nameField,
    .hiddenField = ItemForm::inactiveBox,
    .shift = {},
    .listTitle = 3,
    .newTitle = 1,
    .editTitle = 25,
    .columnTitles = {1, 2},
    .width = 400,
    .columnFields = {1, 15, 3, 35},
    .menu = 111,
    .listWindow = 15005,
    .filterChoices = 3009,
    .dictionary = ItemField::dictionary,
    .component = 60,
    .elementLabel = 36,
    .dumpTag = "ItemObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .description = 15,
    .helpFlags = 0,
};

// The item is loaded for this one statement and lives until the copy is done, so the text it hands
// out is still there to be read.
void CopyItemDescription(int recNum, char* buffer) {
    std::strcpy(buffer, CItem(recNum, featurePlain).GetLongDesc());
}

void CopyItemShortDescription(int recNum, char* buffer) {
    std::strcpy(buffer, CItem(recNum, featurePlain).GetShortDesc());
}

namespace {

// The shift by one is undone in ELMSG_SET_ROW_VIEW: type 4 is shown in view 5, and view 5 gives
// type 4 again. Change both together.
constexpr short ViewOf(ItemTypeType types) { return static_cast<short>(types + 1); }

// Four fields with three tabs between them, to match the three stops that ItemProc gives for the
// extra columns. A change to the fields needs a change there.
std::string GetDropDownLine(const CItem& item) {
    const std::string line = std::string(item.GetName()) + '\t' + item.GetManPartNum() + '\t' +
                             Text(Strings::itemTypes, item.GetType()) + '\t' + item.GetLongDesc();
    // Keeps one character free for the closing zero. The cut is made at the end, so a long
    // description is shortened before the name or type suffers.
    return line.substr(0, elementLineSize - 1);
}

char* GetComponentText(const CItem& assembly, std::int64_t line) {
    if (line < 0 || line >= assembly.GetComponentCount()) return nullptr;
    return BuildAssemblyComponentPrintStrings(assembly.GetComponentItem(line),
                                              assembly.GetComponentQty(line));
}

// Fixed assets have a list of their own, and only what is bought or sold mixes them with others.
void AddReportFilters(CMemorizableFilterBag& filters, short view) {
    constexpr int ofList = 1;
    // Relies on the order of the type values, as each view from ITEM_ANY_GOODS up to ITEM_ANY is
    // left without a filter.
    if (view >= ViewOf(ITEM_ANY_GOODS) && view <= ViewOf(ITEM_ANY)) return;
    // The same filter serves both ways: the fixed asset view keeps only that type, and the
    // remaining views keep all but that type.
    filters.Add(std::make_unique<CLongMemorizableFilter>(
        ofList, ItemField::type, ITEM_FIXED_ASSET,
        view == fixedAssetView ? CLongFilter::equal : CLongFilter::unequal));
}

// Answers false to leave the question to the engine. True means that the person has been asked
// here and that the choice, add or cancel, stands where lData2 points.
bool AskToAdd(const ItemCall& call) {
    constexpr int title = 89, noItem = 90, noSalesTax = 91;
    const auto& typed = *ListData::Pointer<const EdListNotFound>(call.lData1);
    // For a part of another item the engine asks in its own words.
    if (typed.above) return false;
    // Both the view of single sales taxes and the one that takes any of them get the wording for
    // taxes.
    const bool isTax =
        call.view == ViewOf(ITEM_SALES_TAX) || call.view == ViewOf(ITEM_ANY_SALES_TAX);
    Util::TString question;
    question.Format(Text(Strings::questions, isTax ? noSalesTax : noItem).c_str(), typed.text);
    *ListData::Pointer<std::int32_t>(call.lData2) =
        OVConfirmMsgO(Text(Strings::questions, title).c_str(), question.c_str())
            ? EdListNotFound::add
            : EdListNotFound::cancel;
    return true;
}

// The sales taxes can't be named so.
ItemTypeType FindType(char* name) {
    // Changes the caller's own text, so that A_B is compared as A B and stays that way afterwards.
    std::replace(name, name + std::strlen(name), '_', ' ');
    for (int type = ITEM_SERVICE; type <= ITEM_PAYMENT; ++type) {
        // Letter case has to match as well, and the names come from the string table, so what is
        // accepted follows its wording.
        if (Util::CompareStrings(name, Text(Strings::itemTypes, type).c_str(),
                                 Util::LetterCase::exact) == 0) {
            return static_cast<ItemTypeType>(type);
        }
    }
    // A name that matches nothing becomes a service. The caller can't tell this from a service
    // that was asked for by name.
    return ITEM_SERVICE;
}

}  // namespace

std::int64_t ItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const ItemCall call{list, view, message, lData1, lData2, lData3};
    // Wrapped up so that the shared procedure runs only where it is called: as the last resort
    // below, and where its result is built upon.
    const auto usual = [&] {
        return TreeListProcedure<CItem, &PrefsTag::GetItemList, &PrefsTag::SetItemList,
                                 CommonListProcedure<CItem>>(call);
    };
    switch (static_cast<int>(message)) {
        // The list.
        case ELMSG_REGISTER_COMPONENT:
            RegisterItemDictionaryComponents();
            return 0;
        case ELMSG_LIST_INIT:
            // Registered here as well as for ELMSG_REGISTER_COMPONENT. The subscription made next
            // is ended by ELMSG_LIST_TERM, so the two have to stay a pair.
            RegisterItemDictionaryComponents();
            SubscribeItemList();
            return 0;
        case ELMSG_LIST_TERM:
            UnsubscribeItemList();
            DictionaryCache::ManageCache::DeleteCaches(list);
            return 0;
        case ELMSG_FILL_HELP_INFO:
            // Has to come first, since it fills in the help that is then copied for each view.
            usual();
            // Views count from 1, so view n has its entry at n - 1 and the last entry belongs to
            // the fixed asset view. That one alone gets another window.
            list->m_helpOfViews.assign(fixedAssetView, list->m_help);
            list->m_helpOfViews.back().window =
                static_cast<short>(list->Send(ELMSG_GET_VIEW_WINDOW, fixedAssetView));
            return 0;
        case ELMSG_QUERY_SUPPORTED_5:
        case ELMSG_QUERY_SUPPORTED_6:
            return 1;
        case ELMSG_UPDATE_DATA:
        case ELMSG_POST_LOAD_UPDATE:
            return UpdateItemRecords(call);

        // Records and rows.
        case ELMSG_COPY_RECORD_DATA:
            // With lData3 at 0 the whole record is copied, otherwise only what CopyIntFields
            // takes.
            if (lData3 == 0) {
                *call.Record() = *call.Source();
            } else {
                CItem::CopyIntFields(call.Record(), call.Source());
            }
            return 1;
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView([](const auto& place) -> std::int64_t { return place.type; });
        case ELMSG_SET_ROW_VIEW:
            // Back from view to type, the reverse of ViewOf.
            ListData::Pointer<ItemListTag>(lData2)->type = static_cast<std::uint32_t>(lData1 - 1);
            return 0;

        // One item.
        case ELMSG_GET_ELEMENT_VIEW:
            // The item itself decides if there is one, then the number handed over, and only
            // without either the view of the call.
            return call.Element()  ? call.Element()->GetView()
                   : call.Shorts() ? *call.Shorts()
                                   : view;
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(BuildItemPrintStrings(*call.Element()));
        case ELMSG_GET_LINE_TEXT:
            // The pointer arrives as one to the base class and is taken back as such before the
            // cast to CItem. lData2 is the line, counted from 0.
            return ListData(GetComponentText(
                static_cast<const CItem&>(*ListData::Pointer<CAbstractEdListElement>(lData1)),
                lData2));
        case ELMSG_NEW_CONTEXT_INFO:
            // Created for the engine and not kept here, so it passes to whoever sent the message.
            return ListData(new ContextItemInfo(*call.Element()));
        case ELMSG_TYPES_MATCH:
            // The two types are handed on in reverse order, lData2 before lData1.
            return DoItemTypesMatch(static_cast<ItemTypeType>(lData2),
                                    static_cast<ItemTypeType>(lData1));
        case ELMSG_FIND_TYPE:
            return FindType(ListData::Pointer<char>(lData2));

        // Drop-downs and reports.
        case ELMSG_COPY_ELEMENT_NAME:
            return call.AnswerText(GetDropDownLine(*call.Element()));
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2:
            // Form positions turned into pixels, one stop for each tab of the drop-down line. The
            // caller's array needs room for three numbers.
            std::ranges::transform(std::array{132, 220, 308}, call.Shorts(), [](int stop) {
                return static_cast<short>(FormPosition2PixelH(stop, false));
            });
            return 0;
        case ELMSG_NEW_SQL_ELF_LIST:
            if (!call.FilteredList()) return 0;
            // Cast to the base class before the pointer becomes a number, because the receiver
            // sees only a number and must get the address of the SQLElfList part.
            return ListData(static_cast<SQLElfList*>(new ItemSQLElfList(call.FilteredList())));
        case ELMSG_ASK_TO_ADD:
            return AskToAdd(call);
        case ELMSG_ADD_REPORT_FILTERS:
            AddReportFilters(*call.Filters(), view);
            return 0;
        case ELMSG_AND_CRITERIA:
        case ELMSG_FILL_CRITERIA_BITS:
            return AnswerItemCriteria(call);

        // Moves, undo and purge.
        case ELMSG_VALIDATE_MOVE:
            return ItemValidateMove(list, view, call.Element(), call.Target(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return ItemValidateSubLevel(list, view, call.Element(), call.Parent(),
                                        static_cast<short>(call.Number()));
        case ELMSG_GET_UNDO_INFO:
        case ELMSG_FREE_UNDO_INFO:
        case ELMSG_APPLY_UNDO:
            return AnswerItemUndo(call);
        case ELMSG_PURGE_MARK_USED:
            return ItemMarkItemUsed(*call.Element(), call.Purge());
        case ELMSG_PURGE_MARK_REFERENCES:
            // Turned round: the answer is 0 when both steps succeed and 1 when either fails. After
            // a failure with the fixed assets, the referenced lists are no longer marked.
            return !ItemMarkFixedAssetsUsed(list, call.Purge()) ||
                   !ItemMarkReferencedListsUsed(list, call.Purge());

        default:
            // An empty result means that the message wasn't for the window, and the form is tried
            // next. An answer of 0 is still an answer and ends the search.
            if (const auto answer = AnswerItemWindow(call)) return *answer;
            if (const auto answer = AnswerItemForm(call)) return *answer;
            return usual();
    }
}
