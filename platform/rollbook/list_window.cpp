/*
 * Keeps the open list windows and does what the user asks of them. A window is built from a TOML
 * definition, the user's stored column choices and the list's answers to messages; ReadColumns
 * brings the columns up to date whenever one of these changes. GetRecords gives the rows and
 * GetCell their texts, while DoCommand checks that a command is enabled before it is carried out.
 * The windows share one vector, whose last entry is the front window.
 */
#include "platform/rollbook/list_window.h"

#include <algorithm>
#include <functional>

#include <toml++/toml.h>

#include "platform/basekit/resources.h"
#include "platform/choicebook/prefs.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/look_at_file.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/app_msg.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/activate_children.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/own_editor.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/search_messages.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/window_texts.h"
#include "platform/toolbench/notify.h"

namespace {

// The bit of the kept view choice that stands for a tree.
constexpr unsigned char asTree = 1;

bool IsKeptFlat(EdListTag* list, short view) {
    // Set beforehand, so a list that leaves the message unanswered is shown as a tree.
    unsigned char choice = asTree;
    list->Send(ELMSG_LOAD_VIEW_PREF, view, &choice);
    return !(choice & asTree);
}

// Owns the windows: taking one out of the vector destroys it. The vector is made on the first
// call, so it is there whoever asks first.
std::vector<std::unique_ptr<EdListWindow>>& Windows() {
    static std::vector<std::unique_ptr<EdListWindow>> windows;
    return windows;
}

// Compares addresses without looking into `window`, so it may be asked about a window that has
// been closed meanwhile.
auto Find(const EdListWindow* window) {
    return std::find_if(Windows().begin(), Windows().end(),
                        [=](const auto& open) { return open.get() == window; });
}

// Of the application's command that an item stands for, without its arguments.
std::string_view CommandOf(const MenuInfo::Item& item) {
    // Without a question mark `find` gives npos, and the whole text remains; "show?id=5" gives
    // "show".
    return std::string_view(item.run).substr(0, item.run.find('?'));
}

// The menu bar and the menus of buttons have numbers of their own for some commands.
int UsualNumber(int command) {
    constexpr int printFromButton = 107, showAllFromButton = 515;
    // GetButtons and DoCommand both translate by this, so a button's item is enabled by the same
    // entry of the menu bar as the one it then runs.
    if (command == menuUse) return menuUseFromPopup;
    if (command == printFromButton) return menuPrintList;
    return command == showAllFromButton ? int{menuShowInactive} : command;
}

const toml::table* FindDefinition(const EdListTag& list, short view = 0) {
    const EdListHelpInfo& help = list.GetHelp(view);
    // Callers take null as "nothing defined" and fall back on what the list itself says, or on no
    // columns and buttons.
    return help.module ? help.module->Find("listwindow", help.window) : nullptr;
}

// The field of the list's dictionary that is the name, unless its window says `name = field`.
short GetNameField(const EdListTag& list) {
    constexpr short usual = 3;
    const toml::table* definition = FindDefinition(list);
    return definition ? (*definition)["name"].value_or(short{usual}) : usual;
}

// A column with `preference = "Name"` is there only while that preference is on.
bool IsPreferred(const toml::table& column) {
    const auto name = column["preference"].value<std::string_view>();
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // A column that names no preference is there. One that does is left out when no preferences
    // are open, or when the stored text isn't a number.
    return !name ||
           (preferences && StoredText::ReadNumber(preferences->GetText(*name)).value_or(0) != 0);
}

// Null when the user has neither added nor taken away such a column.
const EdListAuxData::Column* FindChosen(const EdListWindow& window,
                                        const EdListWindow::Column& column) {
    for (const EdListAuxData::Column& chosen : window.GetChosenColumns().columns) {
        if (column.IsFor(chosen)) return &chosen;
    }
    return nullptr;
}

bool IsTakenAway(const EdListWindow& window, const EdListWindow::Column& column) {
    const EdListAuxData::Column* chosen = FindChosen(window, column);
    // No entry means that the user has no say in it, so the definition decides.
    return chosen && !chosen->isShown;
}

// Those that the user has added, where there still is such a field.
void AddChosenColumns(EdListWindow& window) {
    const auto isAdded = [&](const EdListWindow::Column& spare) {
        const EdListAuxData::Column* chosen = FindChosen(window, spare);
        return chosen && chosen->isShown;
    };
    // Gathering the spare columns asks the list about many fields, which is needless when nothing
    // was chosen.
    if (window.GetChosenColumns().columns.empty()) return;
    // GetSpareColumns returns a vector of its own, so m_columns can grow during the copying. It
    // leaves out what m_columns has already, so a second call adds nothing twice.
    std::ranges::copy_if(window.GetSpareColumns(), std::back_inserter(window.m_columns), isAdded);
}

bool HoldsFigures(const DictEntryTag* field) {
    if (!field) return false;
    // A whole number counts as a figure when it is shown as it is. One with another presentation,
    // or one that holds a time, isn't aligned like an amount.
    const bool isNumber =
        field->type == dictByte || field->type == dictShort || field->type == dictLong;
    return field->type == dictAmount || field->type == dictRate ||
           (isNumber && field->presentation == presentAsItIs && !field->isTime);
}

// The columns of the window's definition that the list doesn't hide now. `meet` hears of the fields
// of all.
std::vector<EdListWindow::Column> GetDefinedColumns(
    const EdListWindow& window, const std::function<void(short field)>& meet = [](short) {}) {
    EdListTag* list = window.m_list;
    const short view = window.m_view;
    const toml::table* definition = FindDefinition(*list, view);
    const toml::array* defined = definition ? (*definition)["columns"].as_array() : nullptr;
    if (!defined) return {};
    const CElComponent* fields = ElDictGetComponent(list, view);
    std::vector<EdListWindow::Column> columns;
    for (const toml::node& column : *defined) {
        const toml::table& place = *column.as_table();
        // The definition names the field itself or gives a column number, which the list
        // translates into a field.
        const auto field = static_cast<short>(place["field"].value_or(
            list->Send(ELMSG_MAP_COLUMN_TO_FIELD, view, 0, place["column"].value_or(0))));
        const DictEntryTag* entry = fields ? fields->Find(field) : nullptr;
        if (!entry) {
            ReportResourceFault(&column, "The list has no field " + std::to_string(field) + ".");
            continue;
        }
        // Comes before the tests for hiding, so that ReadColumns also drops the old column of a
        // field that has just become hidden.
        meet(field);
        if (list->Send(ELMSG_QUERY_FIELD_HIDDEN, view, field) || !IsPreferred(place)) continue;
        if (window.m_hiddenFields.contains(field)) continue;
        char text[256] = "";
        // A number is a title that the list supplies, a string is the title itself. The buffer
        // starts out as zeros and `copy` leaves the last byte alone, so the text stays terminated.
        // If it is empty, the field's label takes its place.
        if (const auto title = place["title"].value<int>()) {
            list->Send(ELMSG_GET_COLUMN_TITLE, view, *title, text);
        } else {
            place["title"].value_or(std::string()).copy(text, sizeof text - 1);
        }
        columns.push_back({*text ? text : fields->GetLabel(field), field});
        columns.back().width = place["width"].value_or(0);
        // What the definition says about alignment goes before what the field's type suggests.
        columns.back().isRightAligned = place["right"].value_or(HoldsFigures(entry));
    }
    return columns;
}

// Gives the window those columns of its definition that neither the list hides now nor the user has
// taken away. Columns that were added to it stay, behind them.
void ReadColumns(EdListWindow& window) {
    // If the definition has fields 3 and 5, the user has added 9, and 5 is now hidden, 3 and 5 are
    // both removed first. Then 3 is put in front, which leaves 3 and 9. Without the removal, each
    // call would double the defined columns.
    const std::vector<EdListWindow::Column> columns = GetDefinedColumns(window, [&](short field) {
        std::erase_if(window.m_columns, [=](const auto& old) { return old.Shows(field); });
    });
    window.m_columns.insert(window.m_columns.begin(), columns.begin(), columns.end());
    std::erase_if(window.m_columns,
                  [&](const auto& column) { return IsTakenAway(window, column); });
    AddChosenColumns(window);
}

// Null when the list has no such component.
CElComponent* GetComponent(const EdListWindow& window, int type) {
    CElComponent* own = ElDictGetComponent(window.m_list, window.m_view);
    // The view's component leads to its dictionary, in which the other types are looked up.
    return own && type != EdListWindow::Column::ownFields
               ? ElDictGetComponent(own->GetDictId(), type)
               : own;
}

// A field that the company has defined gives its column its new name, and takes it along when it
// goes.
void FollowDefinedFields(EdListWindow& window) {
    for (auto column = window.m_columns.begin(); column != window.m_columns.end();) {
        if (column->component != EdListWindow::Column::ownFields) {
            CElComponent* fields = GetComponent(window, column->component);
            const DictEntryTag* entry = fields ? fields->Find(column->field) : nullptr;
            if (!entry || !ElDictFieldIsUsed(*fields, *entry, dictInColumns)) {
                // `erase` gives the column that follows, so the step at the end of the loop must
                // be left out or that one would be passed over.
                column = window.m_columns.erase(column);
                continue;
            }
            column->title = fields->GetLabel(column->field);
        }
        ++column;
    }
}

std::vector<EdListWindow::Button> ReadButtons(const EdListTag& list, short view) {
    std::vector<EdListWindow::Button> buttons;
    const toml::table* definition = FindDefinition(list, view);
    const toml::array* defined = definition ? (*definition)["buttons"].as_array() : nullptr;
    if (!defined) return buttons;
    for (const toml::node& each : *defined) {
        const toml::node_view button(each);
        // A button is either a plain string or a table with `text` and perhaps `menu`. One without
        // a menu keeps a null pointer, which GetButtons and FindEnabled test for.
        buttons.push_back({button["text"].value_or(button.value_or(std::string())), nullptr});
        if (const auto menu = button["menu"].value<short>()) {
            buttons.back().menu =
                std::make_unique<MenuInfo>(*menu, list.m_help.module, false, true);
        }
    }
    return buttons;
}

// Which columns a list has, their titles, and what is said of the selected element may depend on
// the preferences.
class PrefsSubscriber final : CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged*) override {
        for (const auto& window : Windows()) {
            ReadColumns(*window);
            // Selecting the same record again makes the list give its flags for that element anew.
            window->Select(window->m_selected);
            PopupInval(window.get(), 0);
        }
    }
} prefsSubscriber;

class PostedMessage : public AppMsg {
  public:
    PostedMessage(EdListWindow* window, int message) : m_window(window), m_message(message) {}
    void ProcessMsg() override {
        // The window may have been closed between posting and now, so the pointer is looked up
        // before it is used.
        if (Find(m_window) != Windows().end()) m_window->OnMessage(m_message);
    }

  private:
    EdListWindow* m_window;
    int m_message;
};

}  // namespace

std::string EdListGetWindowTitle(EdListTag* list, short view) {
    char text[256] = "";
    list->Send(ELMSG_GET_LIST_TITLE, view, text);
    const toml::table* window = FindDefinition(*list, view);
    // The title of a definition counts only for a view that has one of its own. Where the view
    // shares the definition of view 0, the list's answer stands.
    if (!window || window == FindDefinition(*list)) return text;
    return (*window)["title"].value_or(std::string(text));
}

EdListWindow::EdListWindow(EdListTag* list, short view, ElfListSubformHandler* search)
    : m_list(list), m_view(view), m_title(EdListGetWindowTitle(list, view)), m_search(search) {
    if (const toml::table* window = FindDefinition(*list, view)) {
        m_help = (*window)["help"].value_or("");
    }
    // The user's choices must be read before ReadColumns, which applies them. Likewise m_hasLevels
    // is set before m_isFlat, as a list without levels is never flat. The list hears of the window
    // last, when its columns, buttons and menu are there.
    EdListUIReadAuxDataForUser(list, view, GetCurrentUserID(), m_chosen);
    ReadColumns(*this);
    m_definedButtons = ReadButtons(*list, view);
    const auto element = GetSelected();
    m_hasLevels = element && element->GetMaxSubLevel() > 0;
    m_isFlat = IsKeptFlat(list, view) && m_hasLevels;
    list->Send(ELMSG_GET_LIST_FLAGS, view, &m_options);
    m_menu.reset(ListData::Pointer<MenuInfo>(list->Send(ELMSG_CREATE_MENU, view)));
    list->Send(ELMSG_ADD_CONTEXT_COMMANDS, view, &m_commands);
    list->Send(ELMSG_LIST_WINDOW_OPENED, view, this);
}

EdListWindow::~EdListWindow() {
    m_list->Send(ELMSG_LIST_WINDOW_CLOSED, m_view, this);
    // The restriction lies in the list's dictionary, not in the window, so it would outlive the
    // window if it weren't lifted here.
    if (!m_plainTitle.empty()) Restrict(0, "");
}

std::vector<EdListWindow::Column> EdListWindow::GetSpareColumns() const {
    // Those of the definition that the user has taken away.
    std::vector<Column> spare = GetDefinedColumns(*this);
    std::erase_if(spare, [&](const Column& column) { return !IsTakenAway(*this, column); });
    // The columns taken away are in `spare` already, with the titles and widths of their
    // definition. The test against `spare` below keeps the same fields from being offered once
    // more.
    for (short type = Column::ownFields; type <= CElDictionary::lastComponentType; ++type) {
        CElComponent* fields = GetComponent(*this, type);
        // The list's own fields have a number of their own in its dictionary, too.
        if (!fields ||
            (type != Column::ownFields && fields == GetComponent(*this, Column::ownFields))) {
            continue;
        }
        for (const DictEntryTag& entry : fields->GetEntries()) {
            const auto isIt = [&](const Column& column) {
                return column.component == type && column.field == entry.field;
            };
            if (std::ranges::any_of(m_columns, isIt) || std::ranges::any_of(spare, isIt) ||
                !ElDictFieldIsUsed(*fields, entry, dictInColumns) ||
                (type == Column::ownFields && m_hiddenFields.contains(entry.field)) ||
                (type == Column::ownFields &&
                 m_list->Send(ELMSG_QUERY_FIELD_HIDDEN, m_view, entry.field, int{dictInColumns}))) {
                continue;
            }
            const std::string label = fields->GetLabel(entry.field);
            // A field without a label would give the user nothing to choose by.
            if (label.empty()) continue;
            spare.push_back({label, entry.field, type});
            spare.back().isRightAligned = HoldsFigures(&entry);
        }
    }
    return spare;
}

bool EdListWindow::ChooseColumn(const Column& column, bool isShown) {
    // Drops the earlier choice for this column first, so that it has one entry and FindChosen
    // can't meet an outdated one.
    std::erase_if(m_chosen.columns, [&](const auto& chosen) { return column.IsFor(chosen); });
    m_chosen.columns.push_back(
        {column.field, static_cast<short>(column.width), isShown, column.component});
    // May remove the very column that `column` refers to if the caller passed one from m_columns,
    // so `column` must not be read after this.
    ReadColumns(*this);
    PopupInval(this, 0);
    // The window shows the change already; the result tells whether it was also stored for the
    // user.
    return WriteEdListAuxDataForUser(m_list, m_view, GetCurrentUserID(), m_chosen);
}

void EdListWindow::Restrict(int code, const std::string& name) {
    const CElComponent* fields = GetComponent(*this, Column::ownFields);
    if (!fields) return;
    GetElDictionary(fields->GetDictId())->SetEdListCrit({.code = code, .records = {}});
    // The plain title comes back before a new addition is made, so additions don't pile up.
    // "Items" restricted to "Open" becomes "Items (Open)"; restricted next to "Late" it becomes
    // "Items (Late)", and with code 0 it is "Items" again.
    if (!m_plainTitle.empty()) m_title = std::exchange(m_plainTitle, "");
    if (code != 0) m_plainTitle = std::exchange(m_title, m_title + " (" + name + ")");
    PopupInval(this, 0);
}

EdListWindow::Look EdListWindow::GetLook() const {
    constexpr int inListWindow = 1;
    return {static_cast<int>(m_list->Send(ELMSG_QUERY_LIST_EMPTY, m_view)),
            static_cast<int>(m_list->Send(ELMSG_GET_PAYROLL_OPTION, m_view)),
            m_list->Send(ELMSG_QUERY_SEARCH_ENABLED, m_view, inListWindow) != 0};
}

bool EdListWindow::SetFlat(bool flat) {
    const auto keep = [&](PrefsTag&) {
        m_list->Send(ELMSG_SAVE_VIEW_PREF, m_view, flat ? 0 : asTree);
    };
    if (!m_hasLevels) return false;
    // Stored first: if that fails, the user is told why and the window stays as it was.
    if (const Util::Status kept = PrefsChange(keep); kept.Failed()) {
        OVWarnMsgO(kept.GetMessage().c_str());
        return false;
    }
    m_isFlat = flat;
    // The help block has the choice too.
    m_list->Send(ELMSG_FILL_HELP_INFO);
    PopupInval(this, 0);
    // A list may keep one choice for several views.
    for (const auto& window : Windows()) {
        if (window.get() == this || window->m_list != m_list || !window->m_hasLevels) continue;
        // Read back from the list rather than copied from `flat`, since a list may also keep a
        // choice for each view, and then the other windows must not change.
        window->m_isFlat = IsKeptFlat(m_list, window->m_view);
        PopupInval(window.get(), 0);
    }
    return true;
}

// Null when the window has a column for it already, or the list no such field.
static const DictEntryTag* FindWithoutColumn(const EdListWindow& window, short field) {
    const CElComponent* fields = ElDictGetComponent(window.m_list, window.m_view);
    const auto showsIt = [=](const auto& column) { return column.Shows(field); };
    return fields && std::ranges::none_of(window.m_columns, showsIt) ? fields->Find(field)
                                                                     : nullptr;
}

void PopupAddColumn(EdListWindow* window, short field) {
    // The title can stay empty, because a choice keeps just field, width, visibility and
    // component. The column itself comes from GetSpareColumns, by way of ReadColumns.
    if (FindWithoutColumn(*window, field)) window->ChooseColumn({"", field}, true);
}

void PopupHideColumn(EdListWindow* window, short field) {
    // Holds for this window alone and isn't stored as a choice of the user. While the field is in
    // the set, neither the defined nor the spare columns include it.
    window->m_hiddenFields.insert(field);
    std::erase_if(window->m_columns, [=](const auto& column) { return column.Shows(field); });
    PopupInval(window, 0);
}

void PopupShowColumn(EdListWindow* window, short field) {
    window->m_hiddenFields.erase(field);
    ReadColumns(*window);
    // ReadColumns brings the field back if the definition has it or the user has added it. Any
    // other field gets its column here, unless the user has taken it away.
    if (FindWithoutColumn(*window, field) && !IsTakenAway(*window, {"", field})) {
        const CElComponent* fields = ElDictGetComponent(window->m_list, window->m_view);
        window->m_columns.push_back({fields->GetLabel(field), field});
        window->m_columns.back().isRightAligned = HoldsFigures(fields->Find(field));
    }
    PopupInval(window, 0);
}

// A clean-up or another user may have deleted what is selected.
static void DeselectDeleted(EdListWindow& window) {
    // Sets the number directly instead of calling Select, so the list isn't told of a change.
    if (window.m_list->GetHeader(window.m_selected)->GetDeleted()) window.m_selected = 0;
}

std::vector<int> EdListWindow::GetRecords() {
    std::vector<int> records;
    // What is known is shown also when the file can't be read any more.
    if (DBMgr::LookAtFile().Succeeded()) EdListRefreshList(m_list).LogFailure();
    // Changes m_columns, as DeselectDeleted below changes m_selected. Whoever draws or prints the
    // rows should therefore ask for the columns after the records.
    FollowDefinedFields(*this);
    const auto element = EdListInstantiateClass(m_list, 0, featurePlain);
    if (!element) return records;
    DeselectDeleted(*this);
    EdListViewIter elements(m_list, m_view, m_showsInactive ? withHidden : withoutHidden,
                            element.get());
    // What the list keeps out of reports and choices, its window doesn't show either.
    const bool hasFields = ElDictGetComponent(m_list) != nullptr;
    // The filters are applied only where the list has a dictionary component; without one, the
    // view and the hide type alone decide.
    const CFilterBag filters = GetDefaultFilterBag(m_view, m_list, true);
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (hasFields && !filters.Passes(element->GetRecNum())) continue;
        if (!m_search || IsFound(*element)) records.push_back(element->GetRecNum());
    }
    return records;
}

bool EdListWindow::IsFound(const CAbstractEdListElement& element) const {
    char name[elementLineSize];
    const auto matches = [&](const std::string& text) { return m_search->Matches(text); };
    // The handler must allow the element at all; then a match in its name with number, or in one
    // of the window's texts for it, is enough.
    return m_search->Shows(element) &&
           (matches(element.GetName(name, nameWithNumber)) ||
            std::ranges::any_of(EdListGetTexts(*this, element.GetRecNum()), matches));
}

std::string EdListWindow::GetCell(int recNum, const Column& column) const {
    CElComponent* fields = GetComponent(*this, column.component);
    std::string cell = fields ? fields->GetText(column.field, recNum, formatMark) : "";
    // A flat window has no indentation to show what an element belongs to, so the name column
    // gives the qualified name instead. GetIndent does the opposite and indents that column in a
    // tree alone.
    if (m_isFlat && column.Shows(GetNameField(*m_list))) {
        char name[1024];
        cell = EdListInstantiateClass(m_list, recNum, featurePlain)->GetQualifiedName(name);
    }
    MakeListRowPrintable(cell.data(), cell.size());
    return cell;
}

int EdListWindow::GetIndent(int recNum, const Column& column) const {
    return !m_isFlat && column.Shows(GetNameField(*m_list))
               ? m_list->GetHeader(recNum)->GetSublevel()
               : 0;
}

const Bitmap* EdListWindow::GetPicture(int recNum, const Column& column) const {
    CElComponent* fields = ElDictGetComponent(m_list, m_view);
    const DictEntryTag* field = fields ? fields->Find(column.field) : nullptr;
    // The number was looked up among the list's own fields, so the column must also be asked
    // whether it shows that field. Only fields of type dictBit have pictures.
    if (!field || !column.Shows(field->field) || field->type != dictBit) return nullptr;
    return ListData::Pointer<const Bitmap>(m_list->Send(ELMSG_GET_ROW_BITMAP, m_view, column.field,
                                                        fields->GetNumber(column.field, recNum),
                                                        recNum == m_selected));
}

void MakeListRowPrintable(char* text, std::size_t length) {
    std::replace_if(
        text, text + length, [](unsigned char letter) { return letter < ' '; }, ' ');
}

void EdListWindow::Select(int recNum) {
    m_selected = recNum;
    if (const auto element = GetSelected()) {
        m_list->Send(ELMSG_CURRENT_ELEMENT_CHANGED, m_view, element.get(), this);
        // Of an element a list says with the bit for editing that its form can't be opened now.
        m_elementOptions = m_options & ~offersEditing;
        m_list->Send(ELMSG_GET_ELEMENT_FLAGS, m_view, &m_elementOptions, element.get(), this);
        // Turns the list's "can't be edited" into "can be edited". The bit was cleared above: if
        // the list sets it, the flip gives 0, and if the list leaves it, the flip gives 1. A
        // window that doesn't offer editing skips the flip.
        if (m_options & offersEditing) m_elementOptions ^= offersEditing;
    }
}

bool EdListWindow::Search(const char* text) {
    if (!m_search) return false;
    // The text must be in the handler before the list hears of the change, as the list is handed
    // that same handler.
    m_search->SetFindText(text);
    m_list->SendUnchecked(ELMSG_SEARCH_CHANGED, m_view, m_search.get());
    return true;
}

std::unique_ptr<CAbstractEdListElement> EdListWindow::GetSelected() const {
    // With nothing selected this is an element bound to record 0, not null. Null means that the
    // list has no element class.
    return EdListInstantiateClass(m_list, m_selected, featurePlain);
}

void EdListWindow::EnableItems(MenuInfo& menu) {
    // The order matters: everything is off at first, then the list and the selected element turn
    // on what they allow, and last the items go off whose command the application doesn't have.
    for (MenuInfo::Item& item : menu.m_items) item.enabled = false;
    SetMenuStateTag state;
    state.m_menu = state.m_info = &menu;
    state.m_menuId = menu.m_id;
    state.m_context = SetMenuStateTag::editPopup;
    m_list->Send(ELMSG_ENABLE_MENU, m_view, &state);
    if (const auto element = GetSelected()) {
        element->SetPopMenuState(&state, m_view);
        if (element->IsValid()) GlueEnableMenuItem(&menu, menuMakeInactive);
    }
    // What the application can't do isn't offered.
    for (MenuInfo::Item& item : menu.m_items) {
        if (!item.run.empty() && !OVCommands.Exists(CommandOf(item))) item.enabled = false;
    }
}

const MenuInfo* EdListWindow::GetMenu() {
    // A deleted element must be deselected before the items are enabled, or they would be judged
    // by it.
    DeselectDeleted(*this);
    if (m_menu) EnableItems(*m_menu);
    return m_menu.get();
}

const std::vector<EdListWindow::Button>& EdListWindow::GetButtons() {
    // Brings the items of m_menu up to date, whose state is copied below.
    GetMenu();
    for (const Button& button : m_definedButtons) {
        if (!button.menu) continue;
        EnableItems(*button.menu);
        for (MenuInfo::Item& item : button.menu->m_items) {
            const MenuInfo::Item* usual =
                m_menu ? m_menu->Find(UsualNumber(item.command)) : nullptr;
            // An item that the window's menu also has takes its state from there. The others keep
            // what EnableItems has just given them.
            if (usual) item.enabled = usual->enabled;
        }
    }
    return m_definedButtons;
}

const MenuInfo::Item* EdListWindow::FindEnabled(int command) {
    const std::vector<Button>& buttons = GetButtons();
    const MenuInfo::Item* item = m_menu ? m_menu->Find(command) : nullptr;
    for (const Button& button : buttons) {
        // The window's menu goes first, then the buttons in their order. The first item found
        // decides, even if it is disabled.
        if (!item && button.menu) item = button.menu->Find(command);
    }
    return item && item->enabled ? item : nullptr;
}

bool EdListWindow::DoCommand(int command) {
    command = UsualNumber(command);
    const MenuInfo::Item* item = FindEnabled(command);
    if (!item) return false;
    FormWinTag* front = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    // A modal form in front hears of the command first, and any answer but 0 ends it here.
    if (front && front->modal && front->Send(formCommand, nullptr, command) != 0) return false;
    if (!item->run.empty()) {
        // The list notes the account that the report is then about.
        if (command == menuMissingChecks) SendCommand(command, GetSelected().get());
        // Commands that the list has added to this window go before those of the application. The
        // map gets the whole text, with its arguments.
        OVCommandMap& commands = m_commands.Exists(CommandOf(*item)) ? m_commands : OVCommands;
        return commands.Execute(item->run).Succeeded();
    }
    // The list may make the new element itself; Create follows only when it answers 0.
    if (command == menuNew) return SendCommand(command, GetSelected().get()) || Create();
    if (command == menuShowInactive) {
        // Takes effect when GetRecords is next called, which picks the hide type by this flag.
        m_showsInactive = !m_showsInactive;
        return true;
    }
    const auto element = GetSelected();
    switch (command) {
        case menuEdit:
            // From here on the list is mostly asked first, through SendCommand, but what its
            // answer means differs by command. For using and duplicating, an answer other than 0
            // means that the list has done it.
            return EditSelected();
        case menuUseFromPopup:
            return SendCommand(command, element.get()) || (element->IsValid() && element->Use());
        case menuDuplicate:
            return SendCommand(command, element.get()) || EdListDoDuplicate(*element);
        // What a list has against it, it has said. It may also have deleted the element itself.
        case menuDelete:
            if (SendCommand(command, element.get())) {
                // The list took the command, so whether the element is still there tells what came
                // of it: if it is, nothing was deleted and the selection stays.
                if (m_selected == 0 || EdListHasElement(m_list, m_selected)) return false;
            } else if (!EdListDoDelete(m_list, m_view, element.get(), true, deleteNow)) {
                return false;
            }
            m_selected = 0;
            return true;
        case menuMakeInactive: {
            // Here an answer other than 0 means that the list won't have the change, so nothing is
            // done.
            if (SendCommand(command, element.get())) return false;
            const bool wasInactive = element->GetIsHidden();
            // Made before the status changes, but remembered only after success. On failure it is
            // dropped, and there is nothing to undo.
            auto undo = std::make_unique<ElementUndo>(m_list, m_view, element->GetRecNum());
            if (!EdListChangeActiveStatus(m_view, element.get(), 0,
                                          wasInactive ? setActive : setInactive)) {
                return false;
            }
            ElementUndo::Remember(std::move(undo));
            // Asked only when an element becomes active again, not when it is made inactive.
            if (wasInactive) AskToActivateChildren(*element);
            return true;
        }
        case menuPrintList:
            // A list that answers has seen to the printing itself.
            if (!SendCommand(command, element.get())) Print();
            return true;
        case menuPrintNote:
        case menuAttach:
        case menuImportItems:
        case menuExportItems:
        case menuEditManyItems:
        case menuWhereUsed:
            // Lists do these without an answer.
            SendCommand(command, element.get());
            return true;
        default:
            return SendCommand(command, element.get());
    }
}

bool EdListWindow::Create() {
    if (!m_list->Send(ELMSG_EDITS_ITSELF, m_view, newElementIsMade)) {
        // A list may add the element in a wizard, which leaves no form open.
        const int before = m_list->GetFileCount();
        // No form need be open for this to have worked: a greater count than before also shows
        // that an element was added.
        return EdListEditInAnyWay(m_list, m_view, 0) || m_list->GetFileCount() > before;
    }
    // A view of one kind of elements leaves nothing to ask.
    if (m_view == 0) {
        m_list->Send(ELMSG_EDIT_ELEMENT, m_view);
    } else {
        m_list->Send(ELMSG_ADD_ELEMENT, m_view);
    }
    // What the list answered isn't looked at, so this says that the request was passed on, not
    // that an element exists.
    return true;
}

bool EdListWindow::EditSelected() {
    if (!m_list->Send(ELMSG_EDITS_ITSELF, m_view)) {
        return EdListEditInAnyWay(m_list, m_view, m_selected);
    }
    // The element is destroyed once Send returns, so the list may use the pointer during the
    // message only.
    m_list->Send(ELMSG_EDIT_ELEMENT, m_view, nullptr, GetSelected().get());
    return true;
}

void EdListWindow::Print() {
    std::vector<std::vector<std::string>> rows;
    // GetRecords runs once, before the first row is read, so the columns have settled by the time
    // the texts and the headings are taken from them.
    for (const int recNum : GetRecords()) rows.push_back(EdListGetTexts(*this, recNum));
    PListPrintRows(m_title, EdListGetTextColumns(*this), rows);
}

bool EdListWindow::DoubleClick(const Column* column) {
    const auto element = GetSelected();
    if (!element || element->IsNotValid()) return false;
    FOListColIdType clicked{0};
    if (column) clicked = {column->field, column->component};
    // The element may deal with the double click itself, and then no form is opened.
    if (element->DoubleClick(this, column ? &clicked : nullptr) != 0) return true;
    if (!DoCommand(menuEdit)) return false;
    for (FormWinTag* form : EdListGetEditForms(m_list)) {
        CAbstractEdListElement* edited = EdListGetFormElement(form);
        // Several forms of the list may be open; those that edit this very element are told which
        // column was clicked.
        if (!column || !(*edited == *element)) continue;
        edited->EdlistCustomizeEditUI(m_list, &clicked, m_view);
        if (column->component != Column::ownFields) continue;
        const auto object = m_list->Send(ELMSG_GET_OBJECT_OF_FIELD, m_view, edited, column->field);
        // Puts the user at the form's object for the clicked field. Columns of other components
        // were passed over above, and a number that isn't positive means that the field has no
        // such object.
        if (object > 0) FormWinSelectObj(form, static_cast<short>(object), 0);
    }
    return true;
}

bool EdListWindow::SendCommand(int command, CAbstractEdListElement* element) {
    EdListCommand chosen{command, EdListCommand::chosen};
    // The selected element may be bound to record 0 here, so a list has to expect a command
    // without a real element.
    return m_list->Send(ELMSG_LIST_COMMAND, m_view, &chosen, element, this) != 0;
}

void EdListGetClassFromWindow(const EdListWindow* window, CAbstractEdListElement& element) {
    // Without a window the element is bound to record 0, just as with a window in which nothing is
    // selected.
    element.SetRecNum(window ? window->m_selected : 0);
}

void EdListWindow::OnMessage(int message) {
    if (message != bringListToFront) return;
    const auto found = Find(this);
    // Moves the window to the end and keeps the others in order: A, B, C with A brought to the
    // front becomes B, C, A. The window must be in the vector, which PostedMessage makes sure of
    // before it calls.
    std::rotate(found, found + 1, Windows().end());
}

EdListWindow* EdListPopup::CreateEdListPopup(int recNum, ElfListSubformHandler* search) {
    // Takes over the handler at once, so it is freed on every way out. Only a new window receives
    // it; if one is open for this list and view, that one keeps its own.
    std::unique_ptr<ElfListSubformHandler> owned(search);
    if (!DBMgr::DBManager::GetActiveFileMgr()) return nullptr;
    m_list->Send(ELMSG_FILL_HELP_INFO);
    EdListWindow* window = EdListFindWindow(m_list, m_view);
    if (!window) {
        window = Windows()
                     .emplace_back(std::make_unique<EdListWindow>(m_list, m_view, owned.release()))
                     .get();
    }
    // Zero or less leaves the selection of an open window as it is.
    if (recNum > 0) window->Select(recNum);
    return window;
}

const std::vector<std::unique_ptr<EdListWindow>>& EdListGetWindows() { return Windows(); }

EdListWindow* EdListFindWindow(const EdListTag* list, short view) {
    for (const auto& open : Windows()) {
        if (open->m_list == list && open->m_view == view) return open.get();
    }
    return nullptr;
}

void EdListCloseWindow(EdListWindow* window) {
    // Destroys the window, so pointers to it are invalid afterwards. One that isn't open any more
    // is ignored.
    if (const auto found = Find(window); found != Windows().end()) Windows().erase(found);
}

void GluePostMessage(EdListWindow* window, int message, std::int64_t, std::int64_t) {
    // Keeps the window's address and the message; the two further numbers aren't passed on.
    new PostedMessage(window, message);
}

void CAbstractEdListElement::UserActionHideInactive() {
    for (const auto& window : Windows()) {
        // Covers the windows of all views of the list, not just the one in front.
        if (window->m_list == m_list) window->m_showsInactive = false;
    }
}

Util::Status ExecuteCommandInCurrentContext(std::string_view text) {
    const std::string_view name = text.substr(0, text.find('?'));
    // The front window's own commands go first, so a list can give a name a meaning of its own
    // while its window is in front.
    if (!Windows().empty() && Windows().back()->m_commands.Command(name)) {
        return Windows().back()->m_commands.Execute(text);
    }
    return OVCommands.Execute(text);
}
