// The edit-list side of form templates.
#include "lists/small/el_style.h"

#include "frame/proxies.h"
#include "lists/small/style_texts.h"
#include "platform/commandhub/command.h"
#include "platform/eventtally/functions.h"
#include "platform/hostframe/rights.h"
#include "platform/layoutsmith/customization_objects.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"

namespace {

// Answers the messages of the list engine for the list of form templates. The procedure wraps its
// raw arguments in a typed call, deals with what is particular to templates, and passes the shared
// questions on together with the description in `info`. Menu commands go to a second dispatcher,
// which asks for the launch right before some of them and records their use. A view number is one
// above the kind of form it stands for, so the procedure takes one off before it starts design
// work.
constexpr int useTemplates = 163;  // a feature of the application

bool MayLaunch(int feature) { return ApproveLaunchFeature{feature}.ApproveAll().Succeeded(); }

void Track(const char* event) {
    LogTrackingEvent(TrackingServiceInterface::usage,
                     (std::string("TemplateList ") + event).c_str());
}

// Answers 0 for an unknown command, for a missing template, and when the right to open a form or
// to download is refused. A refused copy still answers 1, as the command counts as dealt with.
// `style` may be an empty element, since the caller passes one when nothing is chosen.
std::int64_t DoCommand(int command, CCustomStyle& style) {
    const auto form = static_cast<short>(style.GetStyleView());
    const bool isAboutStyle = command == menuDuplicateTemplate || command == menuExportTemplate ||
                              command == menuOpenForm;
    // These three work on the chosen template, so without a valid one they end here, before
    // copying, exporting or opening touches the record. The other commands go on with an empty
    // element.
    if (isAboutStyle && style.IsNotValid()) return 0;
    switch (command) {
        case menuCreateFormDesign:
            Track("CreateFormDesign");
            return HandedToApplication(
                ExecuteCommandInCurrentContext("ovw:FormCustZMLaunchFromTempl").Succeeded());
        case menuUploadTemplates:
            UploadTemplates(nullptr, "", "");
            Track("UploadTemplate");
            return 1;
        case menuDuplicateTemplate:
            if (MayLaunch(useTemplates)) DuplicateStyle(&style, form, styleAsksForType);
            return 1;
        case menuImportTemplate:
            ImportStyle();
            TrackStyleEvent("Import", "IMPORT", form);
            return 1;
        case menuExportTemplate:
            ExportStyle(&style, form);
            return 1;
        case menuOpenForm: {
            if (!MayLaunch(useTemplates)) return 0;
            // The answer of the opening goes back to the list unchanged, and the event is recorded
            // whatever that answer was.
            const long opened = style.OpenForm();
            TrackStyleEvent("OpenForm", "OPEN_FORM", form);
            return opened;
        }
        case menuDownloadTemplates:
            if (!MayLaunch(useTemplates)) return 0;
            ELLaunchTemplatesPage(styleDownloads);
            Track("Download_Template");
            return 1;
        default:
            return 0;
    }
}

// Declares the template's fields under the numbers 1 to 7. Field 4 is the one spelled out in full:
// a short taken from `styleView` and presented as a named value from pick list 15115, so that the
// kind of form doesn't appear as a bare number.
class ElCustomStyleComponent : public ListComponent<CCustomStyle> {
  public:
    explicit ElCustomStyleComponent(EdListTag* list) : ListComponent(list, 2) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 4,
             .type = dictShort,
             .at = DICT_MEMBER(styleView),
             .presentation = presentNamedValue,
             .pickList = 15115,
             .label = 4},
            Created(5),
            Modified(6),
            ToBeDeleted(7),
        });
    }
};

// Questions of the application's engine that ours has no use for.
std::int64_t AnswerRareQuestion(int message) {
    // The procedure's default case ends here, so a message it doesn't know gets 0 unless it is one
    // of these numbers: 33 and 116 give 1, and 57 gives 3070.
    constexpr int querySupported7 = 33, querySupported8 = 116, getWindowResource = 57;
    constexpr int windowResource = 3070;
    if (message == getWindowResource) return windowResource;
    return message == querySupported7 || message == querySupported8;
}

}  // namespace

// There are four column fields but just two column titles. The procedure therefore answers a title
// number above 1 itself and leaves the first two to the shared code that reads this table.
const SmallListInfo CCustomStyle::info = {
    // The form belongs to layoutsmith.
    .form = 0,
    .nameField = TemplateForm::nameField,
    .hiddenField = TemplateForm::inactiveBox,
    .shift = {},
    .listTitle = 19,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {130, 131},
    .width = 150,
    .columnFields = {1, 29, 3, 7},
    .menu = 115,
    .listWindow = 15021,
    .filterChoices = 3016,
    .dictionary = 19,
    .component = 7,
    .elementLabel = 95,
    .dumpTag = "CustomStyleObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .helpFlags = 0,
};

// What the answer means depends on the message: a flag, a number, or a pointer wrapped by
// `ListData`. The three data arguments change their meaning in the same way, which is why the
// cases read them through `call`.
std::int64_t CustomStyleProc(EdListTag* list, short view, EdProcMsgType message,
                             std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CCustomStyle> call{list, view, message, lData1, lData2, lData3};
    // View 3 gives kind 2. View 0 gives -1, which the design code takes as a sign to ask for the
    // kind.
    const auto form = static_cast<short>(view - 1);
    switch (message) {
        case ELMSG_ORVA_REPORT:
            if (CCustomStyle* style = call.Element(); style && style->IsValid()) {
                DuplicateStyle(style, static_cast<short>(style->GetStyleView()), styleAsksForType);
            }
            return 0;
        case ELMSG_QUERY_LIST_EMPTY:
            return SmallListInfo::usualDescription + 1;
        case ELMSG_LIST_COMMAND: {
            // Importing and downloading need no template.
            CCustomStyle none(0, featurePlain);
            return DoCommand(call.Command()->id, call.Element() ? *call.Element() : none);
        }
        case ELMSG_GET_ELEMENT_VIEW:
            return call.Shorts() ? *call.Shorts() : view;
        case ELMSG_LIST_WINDOW_OPENED: {
            constexpr short openFormButton = 18;
            call.Window()->m_buttons[openFormButton] =
                Text(StyleText::words, StyleText::openForm).c_str();
            return 0;
        }
        case ELMSG_GET_ELEMENT_TEXT: {
            const CCustomStyle* style = call.Element();
            const std::string type = Text(StyleText::formKinds, style->GetStyleView());
            return ListData(CatStrings({style->GetName(), " ", type.c_str()}));
        }
        case ELMSG_EDIT_ELEMENT:
            // A valid element decides the kind by itself. `form` and the final `true` count just
            // when the element is missing or not valid, because a new template is made then.
            LaunchEnhancedWorkflow(form, call.ParentForm(), call.Element(), nullptr, true);
            return 0;
        case ELMSG_ADD_ELEMENT:
            // The typed text becomes the name of the new template. When it is empty, the design
            // code picks a name that isn't in use.
            LaunchEnhancedWorkflow(form, call.ParentForm(), nullptr, call.TypedText(), false);
            return 0;
        case ELMSG_EDITS_ITSELF:
        case ELMSG_QUERY_SUPPORTED:
        case ELMSG_QUERY_SUPPORTED_6:
            return 1;
        case ELMSG_UPDATE_DATA:
            return UpdateStyles(list, call.Update(), call.File(), call.Transaction());
        case ELMSG_POST_LOAD_UPDATE:
            return SmallListPostLoadManager(list, call.Update(), CCustomStyle::info).UpdateData();
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure<CCustomStyle>({list, view, message, lData1, lData2, 0});
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView(
                [](const auto& place) -> std::int64_t { return place.styleView; });
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            StyleCreateStandard(false);
            return 0;
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(new ListSearchSubformHandler(SearchField::templates));
        case ELMSG_REGISTER_COMPONENT:
            // Answers 0 when the component is registered already, and `&&` then keeps a second one
            // from being created. Otherwise the answer is 1 exactly when the registration returns
            // 0.
            return !ComponentIsRegistered(CCustomStyle::info.dictionary, 1) &&
                   !ElDictRegisterComponent(new ElCustomStyleComponent(list));
        case ELMSG_REFUSE_CHANGE:
            return call.Element() && EdListKeepsActive(*call.Element());
        case ELMSG_GET_COLUMN_TITLE:
            // Titles 0 and 1 come from the table in `info`, so they fall through to the shared
            // answer. Number 2 and above get a dash.
            if (call.Number() > 1) return call.AnswerText("-");
            [[fallthrough]];
        case ELMSG_GET_LIST_TITLE:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
        case ELMSG_MAP_COLUMN_TO_FIELD:
        case ELMSG_CREATE_MENU:
        case ELMSG_ENABLE_MENU:
        case ELMSG_FILL_HELP_INFO:
            return SmallList::Answer(CCustomStyle::info, call);
        default:
            return AnswerRareQuestion(message);
    }
}
