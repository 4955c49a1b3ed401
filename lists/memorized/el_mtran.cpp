/*
 * Connects memorized transactions to the edit list that shows them. MTransProc receives the
 * messages of the list: it answers some itself, passes others to the shared small-list code, and
 * leaves the remainder to MemorizedListProcedure, which is given ElMTransComponent as the type
 * that describes the columns. That component turns either a record or a row of the list into text
 * or raw values through one template, AppendField. Between ELMSG_LIST_INIT and ELMSG_LIST_TERM an
 * observer also removes the date instances of deleted entries.
 */
#include "lists/memorized/el_mtran.h"

#include "frame/proxies.h"
#include "lists/currency/currency_column.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/memorized_list.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/eventtally/functions.h"
#include "platform/recurdates/date_instances.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;
using Rules = GroupRules<CMTrans>;

namespace {

// GetPickList, AppendField and ELMSG_QUERY_FIELD_HIDDEN tell columns apart by these numbers, while
// InitEntries lists them in another order. A new computed column needs a case in AppendField too,
// or nothing is appended for it.
enum Field : short {
    itselfField = 1,
    nameField,
    typeField,
    accountField,
    storedAmountField,
    amountField,
    frequencyField,
    automaticField,
    nextDateField,
    numLeftField,
    daysInAdvanceField,
    groupField,
    createdField,
    modifiedField,
    hiddenField,
    toBeDeletedField,
    currencyField,
};

class ElMTransComponent final : public ListComponent<CMTrans> {
  public:
    explicit ElMTransComponent(EdListTag* list) : ListComponent(list, 8) {}

    // Two entries share the member `amount`: amountField is computed and goes through AppendField,
    // which drops the sign, formats by currency and leaves groups blank, while storedAmountField
    // names the member itself.
    bool InitEntries() override {
        constexpr short accounts = 1, currencies = 35;
        DictEntryTag name = Name(nameField);
        name.usage = 37;
        DictEntryTag hidden = Hidden(hiddenField);
        hidden.usage = 12;
        // clang-format off
        return Declare({
            Itself(itselfField),
            name,
            {.field = typeField, .type = dictShort, .at = computed, .width = 18, .presentation = presentChoice, .usage = 6, .label = 4},
            {.field = accountField, .type = dictElement, .at = DICT_MEMBER(sourceAccnt), .dictionary = accounts, .usage = 6, .label = 38},
            {.field = currencyField, .type = dictText, .at = DICT_MEMBER(currency).Computed(), .width = 16, .dictionary = currencies, .usage = 6, .label = 209},
            {.field = amountField, .type = dictAmount, .at = DICT_MEMBER(amount).Computed(), .usage = 6, .label = 39},
            {.field = storedAmountField, .type = dictAmount, .at = DICT_MEMBER(amount), .usage = 8, .label = 39},
            {.field = frequencyField, .type = dictShort, .at = computed, .presentation = presentNamedValue, .label = 40},
            {.field = automaticField, .type = dictShort, .at = computed, .presentation = presentNamedValue, .usage = 6, .label = 41},
            {.field = nextDateField, .type = dictDate, .at = computed, .usage = 6, .label = 42},
            {.field = numLeftField, .type = dictShort, .at = computed, .label = 43},
            {.field = daysInAdvanceField, .type = dictShort, .at = DICT_MEMBER(daysInAdvance), .usage = 6, .label = 44},
            {.field = groupField, .type = dictShort, .at = computed, .width = 18, .presentation = presentChoice, .usage = 6, .label = 45},
            Created(createdField),
            Modified(modifiedField),
            hidden,
            ToBeDeleted(toBeDeletedField),
        });
        // clang-format on
    }

    std::unique_ptr<PickListTag> GetPickList(short field) override {
        constexpr short frequencies = 1529;
        switch (field) {
            case typeField: {
                auto types = PickListNew();
                // Zero is left out and TVIEW_NONE ends the range, so a type numbered behind it
                // would not be offered. Each item carries the view's own number, the same that
                // AppendField gives as the raw type.
                for (int number = 1; number < TVIEW_NONE; ++number) {
                    const auto view = static_cast<TViewType>(number);
                    if (TEditCanBeMemorized(view))
                        PickListAddItem(types.get(), view, GetTransactionTypeName(view).c_str());
                }
                return types;
            }
            case frequencyField:
                return PickListIDLoadResource(GetOVListsInstance(), frequencies);
            case automaticField:
                return PickListLoadResource(GetOVWinInstance(), noOrYes);
            case groupField:
                return MTransBuildGroupPick();
            default:
                return nullptr;
        }
    }

    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override {
        // Without a record, the overload below finds the row by `recNum`. With one, its own values
        // and parent count, which may differ from what the list holds.
        if (!record) return GetString(field, flags, format, recNum, bucket);
        const auto& given = *static_cast<const MTransType*>(record);
        AppendField(field, flags, format, given, given.parent, bucket);
    }

    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        const CMTrans memorized(recNum, featurePlain);
        const bool isRaw = flags & (dictRawAmount | dictRawNumber) || format == formatRaw;
        if (field == amountField && !isRaw && !memorized.MayShowAmount())
            return bucket->AppendText("");
        // The bytes of the row must be laid out as MTransRow. Since AppendField also takes
        // MTransType, both types need the same names for the members it reads.
        const auto& row = *reinterpret_cast<const MTransRow*>(m_list->GetRow(recNum));
        AppendField(field, flags, format, row, memorized.GetParent(), bucket);
    }

  private:
    static constexpr short noOrYes = 15112;

    // `data` is a record or a row.
    template <class Data>
    void AppendField(short field, long flags, DictDefFormatType format, const Data& data,
                     const CMTrans& group, Bucket* bucket) const {
        // Narrower than the test in GetString: formatRaw doesn't count here, so a choice or a
        // number asked for with that format alone still comes as text. Amounts and dates test the
        // format themselves.
        const bool isRaw = flags & dictRawNumber, isMember = group.IsValid();
        // The text is passed as a function, so it is built only when it is wanted. A raw number is
        // cut to 16 bits, so the 32-bit record number of groupField must not go through here.
        const auto either = [&](int number, const auto& text) {
            const auto small = static_cast<std::int16_t>(number);
            isRaw ? bucket->AppendObject(FIELD_SHORT, &small) : bucket->AppendText(text());
        };
        switch (field) {
            case typeField:
                return either(data.tView, [&] {
                    constexpr int isGroup = 2;
                    return data.isGroup ? Text(MTransTexts::groups, isGroup)
                                        : GetTransactionTypeName(data.tView);
                });
            case amountField:
                // The raw amount keeps its sign: -50.00 is appended as it is, but its text is that
                // of 50.00 in the currency of the entry.
                if (isRaw || flags & dictRawAmount || format == formatRaw)
                    return bucket->AppendObject(FIELD_AMOUNT, &data.amount);
                return bucket->AppendText(
                    data.isGroup ? ""
                                 : AmountFormats::Of(data.currency).GetText(BalAbs(data.amount)));
            case frequencyField: {
                // A member that is entered with its group has the group's frequency as its raw
                // value. The text is blank for every member, even one with another enterType,
                // whose raw value is its own frequency.
                const bool follows = isMember && data.enterType == MTRANS_WITH_GROUP;
                return either(follows ? int{group.GetFreq()} : int(data.freq), [&] {
                    return isMember ? "" : Text(MTransTexts::frequencies, data.freq);
                });
            }
            case automaticField: {
                const bool isAutomatic = data.enterType == MTRANS_AUTOMATIC;
                // The raw value is 1 for a member of an automatic group, whatever its own
                // enterType says. Its text stays blank all the same.
                const bool follows = isMember && group.GetEnterType() == MTRANS_AUTOMATIC;
                return either(isAutomatic || follows, [&]() -> std::string {
                    if (isMember) return "";
                    if (format == formatMark) return !isAutomatic ? "" : data.isGroup ? "XX" : "X";
                    return isAutomatic ? "Yes" : "No";
                });
            }
            case nextDateField:
                // The raw date is given even for members and for MTRANS_NEVER, where the text is
                // blank, so by itself it doesn't tell that something will be entered on that day.
                if (isRaw || flags & dictRawDate || format == formatRaw)
                    return bucket->AppendObject(FIELD_DATE, &data.nextDate);
                return bucket->AppendText(
                    isMember || data.freq == MTRANS_NEVER ? "" : DateToString(data.nextDate));
            case numLeftField:
                // mTransNoLimit is a marker and no count: as text it is left blank, but a raw
                // request gets the marker itself.
                return either(data.numLeft, [&] {
                    return data.numLeft == mTransNoLimit ? "" : std::to_string(data.numLeft);
                });
            case daysInAdvanceField:
                return either(data.daysInAdvance,
                              [&] { return std::to_string(data.daysInAdvance); });
            case groupField: {
                const std::int32_t recNum = group.GetRecNum();
                return isRaw ? bucket->AppendObject(FIELD_LONG, &recNum)
                             : bucket->AppendText(isMember ? group.GetName() : "");
            }
            case currencyField: {
                const CCurrency currency(data.currency, featurePlain);
                return bucket->AppendText(currency.IsValid() ? currency.GetCode() : "");
            }
        }
    }
};

// What was put off of a memorized transaction goes with it.
class MTransDateInstanceEdListNotification final : public CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // Deletions in other lists and foreign ones are passed over. The element is tested for
        // null here because its record number is needed below.
        if (change->m_kind != elementDeleted || change->m_list != GetMTransListPtr() ||
            !change->m_element || change->m_isForeign) {
            return;
        }
        // A failure has doomed the deletion.
        DBDateInstances::DeleteMtransdateInstances(change->m_element->GetRecNum()).LogFailure();
    }
};

// Set on ELMSG_LIST_INIT and reset on ELMSG_LIST_TERM, so deletions are followed up only between
// these two messages.
std::unique_ptr<MTransDateInstanceEdListNotification> dateInstances;

// ShowCurrencyColumn is called whether or not the column was hidden just before.
// ELMSG_QUERY_FIELD_HIDDEN in MTransProc uses the same test of UsesCurrencies, so the two have to
// change together.
void SetUpCurrencyColumn(EdListWindow* window) {
    constexpr int wasAdded = 2335;
    if (!UsesCurrencies()) PopupHideColumn(window, currencyField);
    ShowCurrencyColumn(window, currencyField, wasAdded);
}

// Returns 1 for a command that is dealt with here, even when no valid element is selected and
// nothing is entered, and 0 for one it doesn't know. Editing without an element passes record
// number 0.
std::int64_t RunCommand(const ListCall<CMTrans>& call) {
    switch (call.Command()->id) {
        case menuEditEntry:
            EdListDoEdit(call.list, call.view, call.Element() ? call.Element()->GetRecNum() : 0);
            return 1;
        case menuEnterMemorized:
            if (call.Element() && call.Element()->IsValid()) call.Element()->Use();
            return 1;
        default:
            return 0;
    }
}

}  // namespace

FormWinTag* MTransMemorize(TEditTag buffer, const char* name) {
    EdListTag* list = GetMTransListPtr();
    FormWinTag* form = EdListDoEditFrom(list, 0, 0, &buffer);
    // Cuts the name to what the list can hold: with a length of 5, "Monthly" becomes "Month".
    // strnlen reads no further than that length, but `name` must not be null.
    const std::string fitting(name, strnlen(name, list->m_nameLength));
    if (form) form->Enter(MTransForm::nameField, fitting);
    return form;
}

unsigned char MTransValidMove(const CMTrans* moved, const CMTrans* target) {
    return Rules::MayMove(*moved, target);
}

// Level 0 needs no more than the approval of the move. Any deeper level also needs an element that
// may be indented and has no rate, since one with a rate can't be a member of a group.
unsigned char MTransValidSubChange(EdListTag*, const CMTrans* element, short level) {
    return Rules::IsApproved(*element, ApproveDataEdListElement::move) &&
           (level == 0 || (Rules::MayIndent(*element) && !element->HasRate()));
}

// Stops at the first template or line that can't be read, and what was marked until then stays
// marked. The result must therefore be heeded: after false, the marks are incomplete.
unsigned char MTransMarkUsedListItems(EdListPurgeTag* purge) {
    std::vector<int> templates;
    if (GetMemorizedMasters(templates).Failed()) return false;
    for (const int recNum : templates) {
        MasterType master;
        if (!master.Read(recNum)) return false;
        TEditMarkMasterPartsUsed(master, purge);
        // A master holds only the record numbers of its lines, so each line is read by itself to
        // mark what it names.
        for (const int recNumOfLine : master.GetLines()) {
            TargType line;
            if (!line.Read(recNumOfLine)) return false;
            TEditMarkTargetPartsUsed(line, purge);
        }
    }
    return true;
}

std::int64_t MTransProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                        std::int64_t lData2, std::int64_t lData3) {
    constexpr EdProcMsgType queryHasSchedules{33};
    const ListCall<CMTrans> call{list, view, message, lData1, lData2, lData3};
    if (message == queryHasSchedules) return 1;
    // Only sets the state of the button, which is enabled while no edit form of the list is open.
    // The message isn't answered by this and goes on through the switch to the shared procedure.
    if (message == ELMSG_GET_ELEMENT_FLAGS && call.Window() && call.Element()->IsNotNew())
        call.Window()->m_isUserButtonEnabled = EdListGetEditForms(list).empty();
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(MTransOpenEditForm(call.EditData(), call.ParentForm(), call.Number()));
        case ELMSG_VALIDATE_MOVE: {
            // No parent, or an invalid one, means the top level, where an element with a rate may
            // stand. MTransValidMove doesn't look at the rate, so it is tested here; for a change
            // of level MTransValidSubChange does that.
            const bool joins = call.Parent() && call.Parent()->IsValid();
            return MTransValidMove(call.Element(), call.Target()) &&
                   Rules::MayLieIn(*call.Element(), call.Parent()) &&
                   (!joins || !call.Element()->HasRate());
        }
        case ELMSG_VALIDATE_SUB_LEVEL:
            return MTransValidSubChange(list, call.Element(), static_cast<short>(call.Number())) &&
                   Rules::MayLieIn(*call.Element(), call.Parent());
        case ELMSG_QUERY_LIST_EMPTY:
        case ELMSG_GET_COLUMN_TITLE:
        case ELMSG_COPY_ELEMENT_NAME:
            return SmallList::Answer(CMTrans::info, call);
        case ELMSG_LIST_COMMAND:
            return RunCommand(call);
        case ELMSG_LIST_WINDOW_OPENED:
            SetUpCurrencyColumn(call.Window());
            return 0;
        case ELMSG_QUERY_FIELD_HIDDEN:
            return lData1 == currencyField && !UsesCurrencies();
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(call.Element()->GetPrintStrings());
        case ELMSG_GET_COLUMN_OPTION:
            *call.Shorts() = 0;
            return 0;
        // The sense is turned round: MTransMarkUsedListItems returns true on success, while this
        // message is answered with 1 on failure.
        case ELMSG_PURGE_MARK_REFERENCES:
            return !MTransMarkUsedListItems(call.Purge());
        case ELMSG_LIST_INIT:
            dateInstances = std::make_unique<MTransDateInstanceEdListNotification>();
            return 0;
        case ELMSG_LIST_TERM:
            dateInstances.reset();
            return 0;
        case ELMSG_UPDATE_DATA:
            return UpdateMTransRecords(call);
        case ELMSG_POST_LOAD_UPDATE:
            return SmallListPostLoadManager(list, call.Update(), CMTrans::info).UpdateData();
        case ELMSG_NEW_SEARCH_HANDLER:
            LogTrackingEvent(TrackingServiceInterface::usage,
                             "OpenedMemorizedTransactionsItemList");
            return ListData(new ListSearchSubformHandler(SearchField::memorizedTransactions));
        default:
            // Messages without a case above end here, among them those for which only the button
            // was set. The getter and setter tell the shared procedure which preference belongs to
            // this list.
            constexpr std::uint32_t notOffered =
                EdListWindow::offersReports | EdListWindow::offersNew | EdListWindow::tenthOption;
            return MemorizedListProcedure<CMTrans, ElMTransComponent, &PrefsTag::GetMTransList,
                                          &PrefsTag::SetMTransList>(call, notOffered);
    }
}
