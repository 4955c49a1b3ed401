// The edit-list side of pay schedules.
#include "lists/payroll/el_payschedule.h"

#include "lists/payroll/el_cpayschedule.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"

namespace {

// Where the refusals of a name lead.
constexpr short nameFocus = 1681;
// Joins refusals to their texts. The two about the name lead to its field; the missing date names
// no field, which leaves the focus at 0. That employees are on the schedule has no row, because
// its text lies in another table and GetErrorStringForResult supplies it.
constexpr ListResultText results[] = {
    {PayScheduleResult::inReviewCopy, Strings::moreRefusals, 1826, 0, reviewCopyHelp},
    {ListResult::nameEmpty, Strings::refusals, 72, nameFocus},
    {ListResult::nameExists, Strings::refusals, 81, nameFocus},
    {PayScheduleResult::dateMissing, Strings::furtherRefusals, 1720},
};

class ElPayScheduleComponent final : public ListComponent<CPaySchedule> {
  public:
    explicit ElPayScheduleComponent(EdListTag* list) : ListComponent(list, 1) {}

    // Publishes the record's fields under fixed numbers. The two day fields carry no label, while
    // the frequency is shown by name through the pick list that the header shares with the form.
    bool InitEntries() override {
        DictEntryTag self = Itself(2);
        self.label = "Pay Schedule Ref";
        return Declare({
            Hidden(1),
            self,
            Name(3),
            {.field = 4,
             .type = dictShort,
             .at = DICT_MEMBER(payFrequency),
             .width = 4,
             .presentation = presentChoice,
             .pickList = payFrequencyPickList,
             .component = 6,
             .label = "Pay Frequency"},
            {.field = 5,
             .type = dictDate,
             .at = DICT_MEMBER(nextPayDate),
             .label = "Next Pay Date"},
            {.field = 6,
             .type = dictDate,
             .at = DICT_MEMBER(periodEndDate),
             .label = "Pay Period End Date"},
            {.field = 7, .type = dictShort, .at = DICT_MEMBER(day1)},
            {.field = 8, .type = dictShort, .at = DICT_MEMBER(day2)},
            {.field = 9,
             .type = dictShort,
             .at = DICT_MEMBER(isActive),
             .width = 1,
             .label = "Schedule Is Active"},
            Created(10),
            Modified(11),
            ToBeDeleted(12),
        });
    }
};

// A schedule stays while anybody is on it.
bool IsRefused(int command, CPaySchedule* schedule) {
    // Making inactive is left to the shared check, which returns before the question about
    // employees is asked.
    if (schedule && command == menuMakeInactive) return EdListKeepsActive(*schedule);
    // Hidden employees count too, since a deleted schedule would leave their records pointing at
    // nothing. Without a schedule nothing is refused, and the search runs for the delete command
    // only.
    const bool isRefused = schedule && command == menuDelete && schedule->HasEmployees(withHidden);
    if (isRefused) OVInfoMsgO(Text(PayScheduleText::hasEmployees).c_str());
    return isRefused;
}

}  // namespace

// What the shared list code needs to know of this list. The menu number is also the one that
// SetPopMenuState puts in place of the payroll window's.
const SmallListInfo CPaySchedule::info = {
    .form = 1740,
    .nameField = PayScheduleForm::nameField,
    .hiddenField = PayScheduleForm::inactiveBox,
    .shift = {},
    .listTitle = 29,
    .newTitle = 133,
    .editTitle = 134,
    .columnTitles = {},
    .width = 128,
    .columnFields = {1, 0, 3, 12},
    .menu = 150,
    .listWindow = 15059,
    .filterChoices = 3032,
    .dictionary = 34,
    .component = 12,
    .elementLabel = 0,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .helpFlags = 0,
    .results = results,
};

// The enumerators are themselves the entry numbers in the text table, so their values can't be
// changed without the table.
std::string Text(PayScheduleText entry) {
    constexpr int texts = 1766;
    return Util::TString(GetOVListsInstance(), texts, static_cast<int>(entry)).c_str();
}

ElfListSubformHandler* CPaySchedule::NewSearchHandler() {
    return new ListSearchSubformHandler(SearchField::paySchedules);
}

bool CPaySchedule::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                           short& focusObject) {
    // Only this one result is answered here; the others find their texts through the results
    // table.
    if (code != PayScheduleResult::hasEmployees) {
        return SmallListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject);
    }
    // Copies at most one character less than the buffer holds. The copy returns how many it wrote,
    // which is just where the closing zero belongs: a text of 40 characters puts it at index 40.
    text[Text(PayScheduleText::hasEmployees).copy(text, resultTextSize - 1)] = 0;
    return true;
}

// The payroll's own window shows the schedules too, with a menu of its own.
void CPaySchedule::SetPopMenuState(SetMenuStateTag* state, short view) {
    constexpr short payrollMenu = 152;
    // Works on a copy, so the caller's state keeps the payroll menu's number while the shared code
    // sees the one it knows.
    SetMenuStateTag own = *state;
    if (own.m_menuId == payrollMenu) own.m_menuId = info.menu;
    SmallListElement::SetPopMenuState(&own, view);
}

std::int64_t PayScheduleProc(EdListTag* list, short view, EdProcMsgType message,
                             std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CPaySchedule> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] {
        return SmallListProcedure<CPaySchedule, ElPayScheduleComponent>(call);
    };
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenPayScheduleForm(call.EditData(), call.ParentForm(), call.Number()));
        case ELMSG_LIST_COMMAND:
            // 1 tells the sender that the command is dealt with, which keeps the shared procedure
            // from deleting or hiding the schedule.
            return IsRefused(call.Command()->id, call.Element()) ? 1 : usual();
        case ELMSG_EDIT_FORM_DESTROYED:
            // The form has left its schedule behind for this moment. Employees are offered it
            // first, and only then is the stored pointer cleared; otherwise the next form to close
            // could find an old schedule.
            if (CPaySchedule* schedule = CPaySchedule::RetrievePaySchedule()) {
                AutomaticPayrollAssignment(*schedule);
            }
            CPaySchedule::StorePaySchedule(nullptr);
            return 0;
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *call.Flags() |= EdListWindow::ofLaterLists;
            return 0;
        case ELMSG_ENABLE_MENU:
            // The centre's menu gets these two items enabled first, and the shared procedure then
            // runs for it as for the others.
            if (constexpr short centerMenu = 2120; call.Menu()->m_menuId == centerMenu) {
                GlueEnableMenuItem(call.Menu()->m_menu, menuShowInactive);
                GlueEnableMenuItem(call.Menu()->m_menu, menuNew);
            }
            return usual();
        case ELMSG_ADJUST_FORM_FOR_EDIT:
            return 1;
        case ELMSG_GET_COLUMN_TITLE:
        // The list has no column titles, as its empty columnTitles show, and so gives none out.
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        default:
            return usual();
    }
}
