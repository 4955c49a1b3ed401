// The edit-list side of to-dos. The application opens their edit form itself.
#include "lists/small/el_ctodo.h"
#include "platform/basekit/text.h"
#include "platform/rollbook/list_window.h"

namespace {

// Nothing else suits notes.
constexpr std::uint32_t wantedOptions = EdListWindow::offersNew | EdListWindow::offersEditing;
// The object of the window that applies only while no note is selected.
constexpr short withoutNoteObject = 7;

// Describes the fields of a note by number. The numbers don't follow the order of the entries: 9
// to 13 stand between Created, which is 6, and Modified, which is 7. There is no Name entry, since
// the text of the note sits in the name member and is declared as field 5; columnFields in
// CToDo::info has -1 where the lists with a Name entry have 3. ToBeDeleted is 8 in both places.
class ElToDoComponent : public ListComponent<CToDo> {
  public:
    explicit ElToDoComponent(EdListTag* list) : ListComponent(list, 4) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            {.field = 3,
             .type = dictBit,
             .at = DICT_MEMBER(done),
             .pickList = marked,
             .label = 103},
            {.field = 4, .type = dictDate, .at = DICT_MEMBER(remindDate), .label = 104},
            {.field = 5,
             .type = dictText,
             .at = DICT_MEMBER(name),
             .width = 4095,
             .usage = 15,
             .label = 8},
            Created(6),
            {.field = 9,
             .type = dictText,
             .at = DICT_MEMBER(priority),
             .width = 10,
             .label = "Priority",
             .secondLabel = "Priority"},
            {.field = 10,
             .type = dictText,
             .at = DICT_MEMBER(type),
             .width = 20,
             .label = "Type",
             .secondLabel = "Type"},
            {.field = 11,
             .type = dictText,
             .at = DICT_MEMBER(with),
             .width = 256,
             .label = "With",
             .secondLabel = "With"},
            {.field = 12,
             .type = dictLong,
             .at = DICT_MEMBER(entityTypeId),
             .usage = 4,
             .label = "EntityType"},
            {.field = 13,
             .type = dictLong,
             .at = DICT_MEMBER(alternateId),
             .usage = 4,
             .label = "AlternateId"},
            Modified(7),
            ToBeDeleted(8),
        });
    }
};

// The second entry also names the object of the form that the refusal is about, the note itself.
constexpr ListResultText results[] = {
    {ForeignResult(0x80040700), Strings::refusals, 747},
    {ListResult::nameEmpty, Strings::refusals, 497, ToDoForm::noteField},
};

std::string GetRemindText(const CToDo& toDo) { return DateToString(toDo.GetRemindDate()); }

}  // namespace

const SmallListInfo CToDo::info = {
    .form = 14300,
    .nameField = ToDoForm::noteField,
    .hiddenField = ToDoForm::inactiveBox,
    .shift = {},
    .listTitle = 18,
    .newTitle = 1,
    .editTitle = 2,
    .columnTitles = {25, 26},
    .width = 0,
    .columnFields = {1, 0, -1, 8},
    .menu = 116,
    .listWindow = 15020,
    .filterChoices = 3013,
    .dictionary = 21,
    .component = 13,
    .elementLabel = 117,
    .dumpTag = "ToDoObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = false,
    .offers = {.use = false, .reports = false, .own = menuPrintNote},
    .helpFlags = 0,
    .results = results,
};

// Answers the messages where notes differ from the other small lists and leaves the rest to
// SmallListProcedure. Cases that call usual() first add to its result, so their order matters; the
// others replace it altogether.
std::int64_t ToDoProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CToDo> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CToDo, ElToDoComponent>(call); };
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return 0;
        // Printing may be asked for with nothing selected, because PrintToDoNote returns at once
        // on null. Changing the done mark needs a selected note. The answer is 1 for that change
        // alone; after printing it is still 0.
        case ELMSG_LIST_COMMAND: {
            auto* selected = call.Element();
            const int command = call.Command()->id;
            if (command == menuPrintNote) PrintToDoNote(selected);
            if (command != menuChangeDone || !selected) return 0;
            selected->UserAction(CToDo::toggleDone, nullptr);
            return 1;
        }
        // The window may be absent, and then only the flags are set. Otherwise the object is
        // enabled when there is no element or the element isn't valid. The case runs on into the
        // next one because the options have to be narrowed here too.
        case ELMSG_GET_ELEMENT_FLAGS:
            if (EdListWindow* window = call.Window()) {
                window->m_objectsEnabled[withoutNoteObject] =
                    !call.Element() || call.Element()->IsNotValid();
            }
            [[fallthrough]];
        // Of the usual options just the wanted ones survive, and bits outside them are left alone.
        // If the usual options were 01111 and the wanted ones 00011, flags of 10110 would become
        // 10010.
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() &= wantedOptions | ~EdListWindow::usualOptions;
            return 0;
        // Gives the remind date, a blank and the text, with "Done " in front for a finished note.
        // It needs an element, as do the two cases below.
        case ELMSG_GET_ELEMENT_TEXT: {
            const CToDo& toDo = *call.Element();
            return ListData(CatStrings({toDo.GetIsDone() ? "Done " : "",
                                        GetRemindText(toDo).c_str(), " ", toDo.GetDesc()}));
        }
        case ELMSG_COPY_ELEMENT_NAME:
            call.Element()->GetDesc(call.Buffer());
            return 0;
        // The qualified name is the remind date alone, while the plain name above is the text of
        // the note.
        case ELMSG_COPY_QUALIFIED_NAME:
            return call.AnswerText(GetRemindText(*call.Element()));
        case ELMSG_SET_FORM_TITLE: {
            auto* form = call.Form();
            const CAbstractEdListElement* edited = call.Edited();
            // Without an edited note the title stays as it is.
            if (!edited) return 0;
            constexpr int titles = 6150;
            const ListText& title = edited->IsNew() ? CToDo::info.newTitle : CToDo::info.editTitle;
            FormWinSetTitle(form, title.Get(titles).c_str());
            // The print button is hidden while the note is still new.
            if (edited->IsNew()) FormWinHideObj(form, ToDoForm::printButton);
            return 0;
        }
        case ELMSG_PURGE_DELETE_UNUSED: {
            // What is still to be done stays, and so does what lies ahead.
            const DateType32 before = *call.Date();
            // Both conditions must hold, and the limit itself counts. With a limit of the 10th, a
            // done note for the 10th goes, a done one for the 11th stays, and an open one for the
            // 3rd stays. The limit is captured by value, and the cast relies on the list holding
            // nothing but CToDo elements.
            SmallList::DeleteUnused(call, [=](const CAbstractEdListElement& element) {
                const auto& unused = static_cast<const CToDo&>(element);
                return unused.GetIsDone() && unused.GetRemindDate() <= before;
            });
            return 0;
        }
        case ELMSG_ENABLE_MENU: {
            usual();
            const auto* state = call.Menu();
            // Other menus can arrive with this message, so the item is enabled just in the list's
            // own menu, and after the usual handling so that this has the last word.
            if (state->m_menuId == CToDo::info.menu)
                GlueEnableMenuItem(state->m_menu, menuPrintList);
            return 0;
        }
        case ELMSG_FILL_HELP_INFO:
            usual();
            // Set after the usual handling, which could otherwise replace the topic.
            list->m_help.topic = 15553;
            return 0;
        default:
            return usual();
    }
}
