// The edit-list side of to-dos. The application opens their edit form itself.
#include "lists/small/el_ctodo.h"
#include "platform/basekit/text.h"

namespace {

// Commands of the list's menu.
constexpr int printNote = 1633, changeDone = 5011, printList = 595;
// Options of the list window that don't suit notes.
constexpr std::uint32_t unwantedOptions = 0x1E1;

class ElToDoComponent : public SmallListComponent<CToDo> {
  public:
    explicit ElToDoComponent(EdListTag* list) : SmallListComponent(list, 4) {}

    bool InitEntries() override {
        return InitHidden(1) && InitElement(2) &&
               InitBitFieldEntry(3, dictBit, dictRowAndRecord, offsetof(ToDoRow, done),
                                 offsetof(ToDoType, done), 1, 1, 7, 65535, 65535, 0, 15122, 0, 14,
                                 HostLabel(103), "") &&
               InitEntry(4, dictDate, dictRowAndRecord, offsetof(ToDoRow, remindDate),
                         offsetof(ToDoType, remindDate), 4, 2, 0, 0, 0, 14, HostLabel(104), "") &&
               InitLongText(5, offsetof(ToDoRow, name), offsetof(ToDoType, name), 4095, 15,
                            HostLabel(8), "") &&
               InitCreated(6) &&
               InitLongText(9, offsetof(ToDoRow, priority), offsetof(ToDoType, priority), 10, 14,
                            "Priority", "Priority") &&
               InitLongText(10, offsetof(ToDoRow, type), offsetof(ToDoType, type), 20, 14, "Type",
                            "Type") &&
               InitLongText(11, offsetof(ToDoRow, with), offsetof(ToDoType, with), 256, 14, "With",
                            "With") &&
               InitId(12, offsetof(ToDoRow, entityTypeId), offsetof(ToDoType, entityTypeId),
                      "EntityType") &&
               InitId(13, offsetof(ToDoRow, alternateId), offsetof(ToDoType, alternateId),
                      "AlternateId") &&
               InitModified(7) && InitToBeDeleted(8);
    }

  private:
    bool InitLongText(short field, short row, std::uint64_t record, short width, short usage,
                      const char* label, const char* secondLabel) {
        return InitEntry(field, dictText, dictRowText, row, record, width, 2, 0, 0, 0, usage, label,
                         secondLabel);
    }
    bool InitId(short field, short row, std::uint64_t record, const char* label) {
        return InitEntry(field, dictLong, dictRowAndRecord, row, record, 4, 2, 0, 0, 0, 4, label,
                         "");
    }
};

constexpr ListResultText results[] = {
    {static_cast<ResultCode>(0x80040700), 2000, 747},
    {ListResult::nameEmpty, 2000, 497, ToDoForm::noteField},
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
    .offers = {.use = false, .reports = false, .own = printNote},
    .helpFlags = 0,
    .results = results,
};

std::int64_t ToDoProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const auto usual = [&] {
        return SmallListProcedure<CToDo, ElToDoComponent>(list, view, message, lData1, lData2,
                                                          lData3);
    };
    auto* toDo = ListData::Pointer<CToDo>(lData1);
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return 0;
        case ELMSG_LIST_COMMAND: {
            auto* selected = ListData::Pointer<CToDo>(lData2);
            const int command = ListData::Pointer<EdListCommand>(lData1)->id;
            if (command == printNote) PrintToDoNote(selected);
            if (command != changeDone || !selected) return 0;
            selected->UserAction(CToDo::toggleDone, nullptr);
            return 1;
        }
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *ListData::Pointer<std::uint32_t>(lData1) &= ~unwantedOptions;
            return 0;
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(CatStrings({toDo->GetIsDone() ? "Done " : "",
                                        GetRemindText(*toDo).c_str(), " ", toDo->GetDesc()}));
        case ELMSG_COPY_ELEMENT_NAME:
            toDo->GetDesc(ListData::Pointer<char>(lData2));
            return 0;
        case ELMSG_COPY_QUALIFIED_NAME:
            std::strcpy(ListData::Pointer<char>(lData2), GetRemindText(*toDo).c_str());
            return 0;
        case ELMSG_SET_FORM_TITLE: {
            auto* form = ListData::Pointer<FormWinTag>(lData1);
            const CAbstractEdListElement* edited = EdListGetFormElement(form);
            if (!edited) return 0;
            constexpr int titles = 6150;
            const short entry = edited->IsNew() ? CToDo::info.newTitle : CToDo::info.editTitle;
            FormWinSetTitle(form, Util::TString(GetOVWinInstance(), titles, entry).c_str());
            if (edited->IsNew()) FormWinHideObj(form, ToDoForm::printButton);
            return 0;
        }
        case ELMSG_PURGE_DELETE_UNUSED: {
            // What is still to be done stays, and so does what lies ahead.
            const DateType32 before = *ListData::Pointer<DateType32>(lData2);
            SmallList::DeleteUnused(list, lData1, [=](const CAbstractEdListElement& element) {
                const auto& unused = static_cast<const CToDo&>(element);
                return unused.GetIsDone() && unused.GetRemindDate() <= before;
            });
            return 0;
        }
        case ELMSG_ENABLE_MENU: {
            usual();
            const auto* state = ListData::Pointer<SetMenuStateTag>(lData1);
            if (state->m_menuId == CToDo::info.menu) GlueEnableMenuItem(state->m_menu, printList);
            return 0;
        }
        case ELMSG_FILL_HELP_INFO:
            usual();
            list->m_help.topic = 15553;
            return 0;
        default:
            return usual();
    }
}
