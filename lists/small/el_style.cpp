// The edit-list side of form templates.
#include "lists/small/el_style.h"

#include <cstring>

#include "frame/proxies.h"
#include "platform/commandhub/command.h"
#include "platform/eventtally/functions.h"
#include "platform/hostframe/approvals.h"
#include "platform/layoutsmith/customization_objects.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/list_window.h"

namespace {

constexpr int useTemplates = 163;  // a feature of the application

bool MayLaunch(int feature) { return ApproveLaunchFeature{feature}.ApproveAll().Succeeded(); }

void Track(const char* event) {
    constexpr int templateEvent = 242;
    if (TrackingServiceInterface* service = GetTrackingService()) {
        service->LogEvent(templateEvent, (std::string("TemplateList ") + event).c_str(), 0);
    }
}

std::int64_t DoCommand(int command, CCustomStyle& style) {
    const auto form = static_cast<short>(style.GetStyleView());
    const bool isAboutStyle =
        command == styleDuplicate || command == styleExport || command == styleOpenForm;
    if (isAboutStyle && style.IsNotValid()) return 0;
    switch (command) {
        case styleCreateDesign:
            Track("CreateFormDesign");
            return ExecuteCommandInCurrentContext("ovw:FormCustZMLaunchFromTempl").Succeeded();
        case styleUpload:
            UploadTemplates(nullptr, "", "");
            Track("UploadTemplate");
            return 1;
        case styleDuplicate:
            if (MayLaunch(useTemplates)) DuplicateStyle(&style, form, styleAsksForType);
            return 1;
        case styleImport:
            ImportStyle();
            TrackStyleEvent("Import", "IMPORT", form);
            return 1;
        case styleExport:
            ExportStyle(&style, form);
            return 1;
        case styleOpenForm: {
            if (!MayLaunch(useTemplates)) return 0;
            const long opened = style.OpenForm();
            TrackStyleEvent("OpenForm", "OPEN_FORM", form);
            return opened;
        }
        case styleDownload:
            if (!MayLaunch(useTemplates)) return 0;
            ELLaunchTemplatesPage(styleDownloads);
            Track("Download_Template");
            return 1;
        case EdListWindow::makeInactive:
            return !style.GetIsHidden() &&
                   style.GetList()->Send(ELMSG_REFUSE_CHANGE, 0, &style) != 0;
        default:
            return 0;
    }
}

class ElCustomStyleComponent : public SmallListComponent<CCustomStyle> {
  public:
    explicit ElCustomStyleComponent(EdListTag* list) : SmallListComponent(list, 2) {}

    bool InitEntries() override {
        return InitHidden(1) && InitElement(2) && InitName(3, HostLabel(3)) &&
               InitEntry(4, dictShort, dictRowAndRecord, offsetof(CustomStyleRow, styleView),
                         offsetof(CustomStyleType, styleView), 2, 4, 0, 15115, 0, 14, HostLabel(4),
                         "") &&
               InitCreated(5) && InitModified(6) && InitToBeDeleted(7);
    }
};

// The view of a stored row or record.
std::int64_t GetViewOfRecord(std::int64_t kind, std::int64_t data) {
    switch (kind) {
        case 1:
            return ListData::Pointer<const CustomStyleRow>(data)->styleView + 1;
        case 2:
            return ListData::Pointer<const CustomStyleType>(data)->styleView + 1;
        default:
            return 0;
    }
}

// What the engine asks by these numbers has no name.
std::int64_t AnswerUnnamed(int message) {
    switch (message) {
        case 33:
        case 116:
        case 121:
            return 1;
        case 57:
            return 3070;
        default:
            return 0;
    }
}

}  // namespace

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

std::int64_t CustomStyleProc(EdListTag* list, short view, EdProcMsgType message,
                             std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    auto* style = ListData::Pointer<CCustomStyle>(lData1);
    auto* window = ListData::Pointer<FormWinTag>(lData1);
    const auto form = static_cast<short>(view - 1);
    switch (message) {
        case ELMSG_ORVA_REPORT:
            if (style && style->IsValid()) {
                DuplicateStyle(style, static_cast<short>(style->GetStyleView()), styleAsksForType);
            }
            return 0;
        case ELMSG_QUERY_LIST_EMPTY:
            return 3;
        case ELMSG_LIST_COMMAND:
            return DoCommand(ListData::Pointer<EdListCommand>(lData1)->id,
                             *ListData::Pointer<CCustomStyle>(lData2));
        case ELMSG_GET_ELEMENT_VIEW:
            return lData3 ? *ListData::Pointer<const short>(lData3) : view;
        case ELMSG_LIST_WINDOW_OPENED: {
            constexpr short openFormButton = 18;
            ListData::Pointer<EdListWindow>(lData1)->m_buttons[openFormButton] =
                Util::TString(GetOVWinInstance(), 14300, 1).c_str();
            return 0;
        }
        case ELMSG_GET_ELEMENT_TEXT: {
            char type[64];
            GetIndStringC(GetOVWinInstance(), 14100, style->GetStyleView(), type, sizeof type);
            return ListData(CatStrings({style->GetName(), " ", type}));
        }
        case ELMSG_EDIT_ELEMENT:
            LaunchEnhancedWorkflow(form, window, ListData::Pointer<CCustomStyle>(lData2), nullptr,
                                   true);
            return 0;
        case ELMSG_ADD_ELEMENT:
            LaunchEnhancedWorkflow(form, window, nullptr, ListData::Pointer<char>(lData3), false);
            return 0;
        case ELMSG_EDITS_ITSELF:
        case ELMSG_QUERY_SUPPORTED:
            return 1;
        case ELMSG_UPDATE_DATA:
            return UpdateStyles(list, ListData::Pointer<UpdateInfoTag>(lData1),
                                ListData::Pointer<IDBManager>(lData2),
                                ListData::Pointer<DBMgr::DMTransaction>(lData3));
        case ELMSG_POST_LOAD_UPDATE:
            return SmallListPostLoadManager(list, ListData::Pointer<UpdateInfoTag>(lData1),
                                            CCustomStyle::info)
                .UpdateData();
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure<CCustomStyle>(message, lData1, lData2, 0);
        case ELMSG_GET_RECORD_KEY:
            return GetViewOfRecord(lData1, lData2);
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            StyleCreateStandard(false);
            return 0;
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(new ListSearchSubformHandler(42, 30350));
        case ELMSG_REGISTER_COMPONENT:
            return !ComponentIsRegistered(CCustomStyle::info.dictionary, 1) &&
                   !ElDictRegisterComponent(new ElCustomStyleComponent(list));
        case ELMSG_REFUSE_CHANGE:
            return style && style->IsValid() && style->IsUsedByForms({2954, 2972}, true);
        case ELMSG_GET_COLUMN_TITLE:
            if (lData1 > 1) {
                std::strcpy(ListData::Pointer<char>(lData2), "-");
                return 0;
            }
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
            return SmallList::Answer(CCustomStyle::info, list, view, message, lData1, lData2,
                                     lData3);
        default:
            return AnswerUnnamed(message);
    }
}
