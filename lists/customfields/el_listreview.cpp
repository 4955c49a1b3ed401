// The edit-list side of the list review. It has no form: the screens of a review belong to the
// application, and read it through its dictionary.
#include "lists/customfields/el_listreview.h"

#include "lists/customfields/el_clistreview.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_window.h"
#include "platform/wagedepot/module.h"

namespace {

// Pick lists that GetTypeName loads from the OVWin instance; the one for payroll items comes from
// the OVP instance.
constexpr short accountTypes = 1503, itemTypes = 15113;

// Loads the list anew at each call, and the caller owns it.
std::unique_ptr<PickListTag> PayrollItemTypes() {
    constexpr short pickList = 1661;
    return PickListLoadResource(GetOVPInstance(), pickList);
}

// The dictionary of the list. InitEntries declares the fields, and GetString makes the text of
// those that can't be shown straight from a member.
class ElListReviewComponent final : public ListComponent<CListReview> {
  public:
    explicit ElListReviewComponent(EdListTag* list) : ListComponent(list, 1) {}

    // Only the payroll types need this, as the other two type fields give the number of their pick
    // list in InitEntries.
    std::unique_ptr<PickListTag> GetPickList(short field) override {
        return field == payrollItemType ? PayrollItemTypes() : nullptr;
    }

    void GetString(short field, long flags, DictDefFormatType format, const void* hData, int recNum,
                   Bucket* bucket) override {
        // The data is only tested for null. The values come from the record with the given number,
        // so what hData holds has no effect on the text.
        Util::Ops::Verify(hData, "hData != NULL");
        if (hData) GetString(field, flags, format, recNum, bucket);
    }

    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        // These names are the field numbers of the enum below, not members of the record. For any
        // other field the bucket is left as it was.
        const bool isType = field == ownType || field == itemType || field == payrollItemType;
        if (!isType && field != reviewMark) return;
        const CListReview review(recNum, featurePlain);
        const std::int16_t value =
            isType ? review.GetListElementType() : review.GetAccountantReviewedType();
        // A raw request gets the stored number as a short, before any look at the list, so even a
        // type that would show as empty text yields its number.
        if (flags & dictRawNumber || format == formatRaw) {
            bucket->AppendObject(OvEnumerations::FIELD_SHORT, &value);
        } else if (isType) {
            bucket->AppendText(GetTypeName(field, review.GetEdlistType(), value));
        } else {
            // A value of 99 gives "R", and 1 gives an empty text.
            bucket->AppendText(value == reviewed ? "R" : "");
        }
    }

    bool InitEntries() override {
        // Takes the entry by value, so only the copy gets the other usage.
        const auto used = [](short usage, DictEntryTag entry) {
            entry.usage = usage;
            return entry;
        };
        const auto entry = [](short field, DictDataTypeType type, DictPlace at, short width,
                              short usage, int label) {
            return DictEntryTag{field, type, at, width, presentAsItIs, 0, 0, 0, usage, label};
        };
        // The three type fields share member, width and label; what differs is the field, its
        // presentation and its pick list. The payroll one is declared as computed and doesn't pass
        // through here.
        const auto type = [&](short field, DictDataPresentType presentation, short pickList) {
            DictEntryTag named = entry(field, dictShort, DICT_MEMBER(listElementType), 4, 6, 217);
            named.presentation = presentation;
            named.pickList = pickList;
            return named;
        };
        // The review state appears twice: field 17 is computed and shows the mark, while 16 gives
        // the number itself. The widths of 63 follow from the char[64] members less the closing
        // zero.
        return Declare({
            used(6, Hidden(1)),
            used(6, Itself(6)),
            used(7, Name(2)),
            entry(8, dictText, DICT_MEMBER(elementName), 63, 6, 215),
            entry(15, dictText, DICT_MEMBER(mergedToName), 63, 6, 219),
            entry(reviewMark, dictShort, computed, 4, 6, 216),
            entry(16, dictShort, DICT_MEMBER(accountantReviewedType), 2, 6, 216),
            entry(13, dictShort, DICT_MEMBER(edlistType), 2, 6, 214),
            entry(12, dictLong, DICT_MEMBER(edlistId), 4, 4, 218),
            entry(14, dictShort, DICT_MEMBER(actionPerformedType), 2, 4, 213),
            type(ownType, presentNamedValue, accountTypes),
            entry(payrollItemType, dictShort, computed, 4, 6, 217),
            type(itemType, presentChoice, itemTypes),
            Created(3),
            Modified(4),
            ToBeDeleted(5),
        });
    }

  private:
    // The three types have one label. The first is what a column shows, and so knows all lists; the
    // others are for filters.
    enum Field : short { ownType = 9, itemType = 10, payrollItemType = 11, reviewMark = 17 };

    // Gives an empty text where the field doesn't suit the list. An item's type shows under
    // ownType and itemType but is empty under payrollItemType, so a filter on one list doesn't
    // name the types of another.
    static std::string GetTypeName(short field, int list, int type) {
        const auto read = [=](short pickList) {
            return PickListGetText(PickListLoadResource(GetOVWinInstance(), pickList).get(), type);
        };
        switch (list) {
            case OvEnumerations::EL_ACCNT:
                return field == ownType ? read(accountTypes) : "";
            case OvEnumerations::EL_ITEM:
                return field != payrollItemType ? read(itemTypes) : "";
            case OvEnumerations::EL_PAYITEM:
                return field != itemType ? PayrollItemTypeName(type) : "";
            default:
                return "";
        }
    }
};

}  // namespace

// Outside the unnamed namespace because the details of a review use it too. The loaded list lives
// until the text has been fetched.
std::string PayrollItemTypeName(int type) {
    return PickListGetText(PayrollItemTypes().get(), type);
}

const SmallListInfo CListReview::info = {
    .form = 0,
    .nameField = 0,
    .hiddenField = 0,
    .shift = {},
    .listTitle = 35,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {},
    .width = 150,
    .columnFields = {1, 0, 2, 5},
    .menu = 0,
    .listWindow = 15188,
    .filterChoices = 0,
    .dictionary = 37,
    .component = 17,
    .elementLabel = 210,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .helpFlags = 0,
};

// Messages go one of three ways: a few are answered here, a fixed group goes to SmallList::Answer
// with the info above, and the rest fall to the procedure for lists without windows.
std::int64_t ListReviewProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                            std::int64_t lData2, std::int64_t lData3) {
    constexpr short objectOfAnyField = 1105;  // for the application's screen
    const ListCall<CListReview> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        // The bit is added to the caller's flags, which keeps those already set.
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *call.Flags() |= EdListWindow::ofLaterLists;
            return 0;
        case ELMSG_GET_OBJECT_OF_FIELD:
            return objectOfAnyField;
        case ELMSG_REGISTER_COMPONENT:
            // The message may come again, and the test keeps a second component from being made.
            // The pointer is handed over; nothing here keeps or deletes it.
            if (!ComponentIsRegistered(CListReview::info.dictionary, 1)) {
                ElDictRegisterComponent(new ElListReviewComponent(list));
            }
            return 0;
        case ELMSG_ORVA_REPORT:
        case ELMSG_QUERY_LIST_EMPTY:
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
        case ELMSG_PURGE_DELETE_UNUSED:
        case ELMSG_MAP_COLUMN_TO_FIELD:
        case ELMSG_FILL_HELP_INFO:
            return SmallList::Answer(CListReview::info, call);
        default:
            return WindowlessListProcedure(CListReview::info.listTitle, call);
    }
}
