#include "host/session.h"

#include <algorithm>
#include <charconv>

#include "host/form_text.h"
#include "host/text_table.h"
#include "platform/basekit/text.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"

namespace {

bool IsSame(const std::string& a, const std::string& b) {
    return Util::CompareStrings(a.c_str(), b.c_str(), Util::LetterCase::ignore) == 0;
}

// 0 when the text is no number.
int NumberOf(const std::string& text) {
    int number = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    return end.ptr == text.data() + text.size() ? number : 0;
}

std::string Titled(EdListTag& list, bool longTitle) {
    char title[256] = "";
    list.Send(ELMSG_GET_LIST_TITLE, 0, title, longTitle ? 0 : 1);
    return title;
}

EdListTag* FindList(const std::string& name) {
    if (const int type = NumberOf(name)) return EdListTypeToList(type);
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        const std::string title = Titled(*list, false);
        if (IsSame(name, Titled(*list, true)) || IsSame(name, title) ||
            IsSame(name + " List", title)) {
            return list;
        }
    }
    return nullptr;
}

EdListWindow* FrontWindow() {
    return EdListGetWindows().empty() ? nullptr : EdListGetWindows().back().get();
}

FormWinTag* FrontForm() { return FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back(); }

// The record that a row number or a name stands for; 0 when there is none.
int FindRow(EdListWindow& window, const std::string& row) {
    const std::vector<int> records = window.GetRecords();
    const int number = NumberOf(row);
    if (number > 0) return number <= std::ssize(records) ? records[number - 1] : 0;
    for (const int recNum : records) {
        for (const EdListWindow::Column& column : window.m_columns) {
            if (IsSame(window.GetCell(recNum, column), row)) return recNum;
        }
    }
    const int named = EdListStringToItem(window.m_list, row.c_str(), 0, searchExact);
    return std::ranges::count(records, named) != 0 ? named : 0;
}

}  // namespace

const std::vector<Session::Command> Session::commands = {
    {"help", "", "shows these commands", &Session::Help, true},
    {"lists", "", "shows the lists of the company file", &Session::Lists},
    {"open", "LIST", "opens a list by its name or number", &Session::Open},
    {"show", "", "shows the open form or list again", &Session::Show, true},
    {"select", "ROW", "selects an entry by its row or name", &Session::Select},
    {"new", "", "opens the form of a new entry", &Session::Create},
    {"edit", "[ROW]", "opens the form of an entry", &Session::Edit},
    {"delete", "[ROW]", "deletes an entry", &Session::Delete},
    {"inactive", "[ROW]", "makes an entry inactive, or active again", &Session::Inactive},
    {"hidden", "", "shows inactive entries too, or hides them", &Session::Hidden},
    {"move", "ROW [under ROW]", "puts an entry below another, or at the top level", &Session::Move},
    {"indent", "[ROW]", "puts an entry below the one before it", &Session::Indent},
    {"outdent", "[ROW]", "puts an entry one level up", &Session::Outdent},
    {"view", "flat|tree", "shows a list with levels by full names, or indented", &Session::View},
    {"use", "[ROW]", "enters an entry of the open list in the form", &Session::Use, true},
    {"find", "TEXT", "shows only entries with this text; without one, all", &Session::Find},
    {"report", "[ROW]", "reports on an entry", &Session::Report},
    {"menu", "[NUMBER]", "shows the list's menu, or runs one of its commands", &Session::Menu},
    {"close", "", "closes the open form or list without saving", &Session::Close, true},
    {"set", "FIELD VALUE", "enters a value in a field of the form", &Session::Set, true},
    {"check", "FIELD", "ticks or clears a check box, or chooses a round button", &Session::Check,
     true},
    {"choices", "FIELD", "shows what a field offers", &Session::Choices, true},
    {"tab", "NAME", "turns to a tab of the form", &Session::Tab, true},
    {"cell", "ROW COLUMN VALUE", "enters a value in a table; new adds a row", &Session::Cell, true},
    {"row", "ROW", "goes to a row of a table", &Session::Row, true},
    {"remove", "ROW", "removes a row of a table", &Session::Remove, true},
    {"press", "BUTTON", "presses a button of the form", &Session::Press, true},
    {"ok", "", "saves the form and closes it", &Session::Ok, true},
    {"next", "", "saves the form and starts a new entry in it", &Session::Next, true},
    {"cancel", "", "closes the form without saving", &Session::Cancel, true},
    {"undo", "", "takes back the last edit, move or deletion of an account", &Session::Undo},
    {"cleanup", "LIST", "deletes the entries of a list that nothing uses", &Session::CleanUp},
    {"verify", "LIST", "looks for damaged entries in a list", &Session::Verify},
    {"repair", "LIST", "does the same, and mends what can be mended", &Session::Repair},
    {"prefer", "NAME VALUE", "sets a preference, such as UseMultiCurrency 1", &Session::Prefer},
    {"quit", "", "ends the program", &Session::Quit, true},
};

Session::Session(Terminal& terminal) : m_terminal(terminal) {
    terminal.SetFormLoop([this](FormWinTag& form) { RunForm(form); });
}

bool Session::Run() {
    m_terminal.Hint(
        "Type lists to see the lists of this company, open and the name of one to open it,\n"
        "and help for all that you can type.\n");
    while (!m_quits && RunLine()) {
    }
    return m_succeeded || m_terminal.IsPerson();
}

void Session::RunForm(FormWinTag& form) {
    ShowForm(form);
    while (form.IsOpen() && !m_quits && RunLine()) {
    }
}

bool Session::RunLine() {
    const auto line = m_terminal.ReadLine("> ");
    m_succeeded &= !m_terminal.TakeRefusal();
    if (!line) return false;
    m_succeeded &= Execute(*line);
    while (AppMsg::ProcessAll()) {
    }
    m_succeeded &= !m_terminal.TakeRefusal();
    return true;
}

bool Session::Execute(const std::string& line) {
    if (line.starts_with("ovw:") && !(FrontForm() && FrontForm()->modal)) {
        const Util::Status status = ExecuteCommandInCurrentContext(line);
        if (status.Failed()) return Fail(status.GetMessage());
        while (AppMsg::ProcessAll()) {
        }
        return Show("");
    }
    const std::size_t blank = std::min(line.find(' '), line.size());
    const std::string name = line.substr(0, blank);
    const std::size_t argument = line.find_first_not_of(' ', blank);
    for (const Command& command : commands) {
        if (!IsSame(command.name, name)) continue;
        if (FrontForm() && !command.isForForms)
            return Fail("Finish this form first, with ok or cancel.");
        return (this->*command.run)(argument == std::string::npos ? "" : line.substr(argument));
    }
    return Fail("There is no command \"" + name + "\". Type help to see what there is.");
}

bool Session::Fail(const std::string& text) {
    m_terminal.Write(text + "\n");
    return false;
}

bool Session::Help(const std::string&) {
    for (const Command& command : commands) {
        std::string usage = std::string(command.name) + " " + command.arguments;
        usage.resize(std::max<std::size_t>(usage.size(), 23), ' ');
        m_terminal.Write("  " + usage + command.help + "\n");
    }
    m_terminal.Write("  ovw:...                runs a command of the application\n");
    return true;
}

bool Session::Lists(const std::string&) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        const std::string type = std::to_string(list.m_type);
        m_terminal.Write(std::string(4 - type.size(), ' ') + type + "  " + Titled(list, true) +
                         " (" + std::to_string(list.GetTotUsed()) + ")\n");
    }
    return true;
}

bool Session::Open(const std::string& name) {
    const EdListTag* list = FindList(name);
    if (!list) return Fail("There is no list \"" + name + "\". Type lists to see them.");
    return Execute("ovw:display_edlist?ListType=" + std::to_string(list->m_type));
}

bool Session::Show(const std::string&) {
    EdListRefreshLists();
    if (const FormWinTag* form = FrontForm()) {
        ShowForm(*form);
    } else if (EdListWindow* window = FrontWindow()) {
        ShowList(*window);
    } else {
        return Fail("Nothing is open. Type lists, and open one of them.");
    }
    return true;
}

void Session::ShowList(EdListWindow& window) {
    std::vector<std::vector<std::string>> rows(1);
    for (const auto& column : window.m_columns) rows[0].push_back(column.title);
    // A list whose window isn't built yet shows its names.
    const bool hasColumns = !window.m_columns.empty();
    if (!hasColumns) rows[0].push_back("Name");
    const std::vector<int> records = window.GetRecords();
    for (const int recNum : records) {
        rows.emplace_back();
        for (const auto& column : window.m_columns) {
            const int level = window.GetIndent(recNum, column);
            rows.back().push_back(std::string(2 * level, ' ') + window.GetCell(recNum, column));
        }
        if (!hasColumns) {
            rows.back().push_back(
                EdListInstantiateClass(window.m_list, recNum, featurePlain)->GetName());
        }
    }
    const auto selected = std::find(records.begin(), records.end(), window.m_selected);
    const auto marked = selected == records.end() ? -1 : selected - records.begin();
    std::string text = window.m_title + "\n" + WriteTable(rows, static_cast<int>(marked));
    // What the list says of the selected entry may have changed.
    window.Select(window.m_selected);
    if (const ElfListSubformHandler* search = window.GetSearch();
        search && !search->GetNote().empty()) {
        text += "  " + search->GetNote() + "\n";
    }
    if (records.empty()) text += "  There is nothing in this list.\n";
    m_terminal.Write(text);
    if (window.GetMenu()) {
        m_terminal.Hint(
            "Type new to add an entry; edit, delete or inactive and the row or name of one to\n"
            "change it.\n");
    }
}

void Session::ShowForm(const FormWinTag& form) {
    m_terminal.Write(WriteForm(form));
    m_terminal.Hint(
        "Type set, a field's number and its value; check and its number for a box. Then ok\n"
        "saves, cancel changes nothing.\n");
}

bool Session::Select(const std::string& row) {
    EdListWindow* window = FrontWindow();
    if (!window) return Fail("Open a list first.");
    const int recNum = FindRow(*window, row);
    if (recNum == 0) return Fail("There is no entry \"" + row + "\" in this list.");
    window->Select(recNum);
    return true;
}

bool Session::MenuCommand(int command, const std::string& row) {
    EdListWindow* window = FrontWindow();
    if (!window) return Fail("Open a list first.");
    if (!window->GetMenu()) return Fail("This list can't be edited here yet.");
    if (!row.empty() && !Select(row)) return false;
    const std::size_t forms = FormWinGetOpen().size();
    if (!window->DoCommand(command)) {
        while (AppMsg::ProcessAll()) {
        }
        return Fail(window->m_selected == 0 && command != menuNew
                        ? "Nothing was done. Select an entry first."
                        : "Nothing was done.");
    }
    if (FormWinGetOpen().size() > forms || command != menuReport) return Show("");
    return true;
}

EdListWindow* Session::WindowWithEntry(const std::string& row) {
    EdListWindow* window = FrontWindow();
    if (window && row.empty() && window->m_selected != 0) return window;
    if (window && row.empty()) {
        Fail("Select an entry first.");
        return nullptr;
    }
    return Select(row) ? window : nullptr;
}

bool Session::ShowOutcome(bool done) {
    while (AppMsg::ProcessAll()) {
    }
    return done ? !(FrontForm() || FrontWindow()) || Show("") : Fail("Nothing was done.");
}

bool Session::Move(const std::string& rows) {
    constexpr std::string_view under = " under ";
    const std::size_t split = rows.find(under);
    EdListWindow* window = WindowWithEntry(rows.substr(0, split));
    if (!window) return false;
    int parent = 0;
    if (split != std::string::npos) {
        const std::string row = rows.substr(split + under.size());
        parent = FindRow(*window, row);
        if (parent == 0) return Fail("There is no entry \"" + row + "\" in this list.");
    }
    return ShowOutcome(EdListDoMove(window->m_list, window->m_view, window->m_selected, parent));
}

bool Session::Indent(const std::string& row) {
    const EdListWindow* window = WindowWithEntry(row);
    return window &&
           ShowOutcome(EdListDoIndent(window->m_list, window->m_view, window->m_selected,
                                      window->m_showsInactive ? withHidden : withoutHidden));
}

bool Session::Outdent(const std::string& row) {
    const EdListWindow* window = WindowWithEntry(row);
    return window &&
           ShowOutcome(EdListDoOutdent(window->m_list, window->m_view, window->m_selected));
}

bool Session::View(const std::string& kind) {
    EdListWindow* window = FrontWindow();
    if (!window || !window->HasLevels()) return Fail("Open a list with levels first.");
    if (!IsSame(kind, "flat") && !IsSame(kind, "tree")) return Fail("Type view flat or view tree.");
    return ShowOutcome(window->SetFlat(IsSame(kind, "flat")));
}

// The lists lie behind the form; the first of them that has the entry is meant.
bool Session::Use(const std::string& row) {
    const auto& windows = EdListGetWindows();
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        const int recNum = row.empty() ? (*window)->m_selected : FindRow(**window, row);
        if (recNum == 0) continue;
        (*window)->Select(recNum);
        return ShowOutcome((*window)->DoCommand(menuUseFromPopup));
    }
    return Fail("No open list has this entry.");
}

bool Session::Find(const std::string& text) {
    EdListWindow* window = FrontWindow();
    if (!window || !window->Search(text.c_str())) return Fail("There is nothing to search here.");
    ShowList(*window);
    return true;
}

bool Session::Menu(const std::string& command) {
    EdListWindow* window = FrontWindow();
    const MenuInfo* menu = window ? window->GetMenu() : nullptr;
    if (!menu) return Fail("There is no menu here.");
    if (!command.empty()) return MenuCommand(NumberOf(command), "");
    for (const MenuInfo::Item& item : menu->m_items) {
        const std::string number = std::to_string(item.command);
        m_terminal.Write(std::string(6 - std::min<std::size_t>(number.size(), 5), ' ') + number +
                         "  " + Plain(item.text) + (item.enabled ? "\n" : " (not now)\n"));
    }
    return true;
}

bool Session::Close(const std::string&) {
    if (FormWinTag* form = FrontForm()) {
        FormWinClose(form, saveNothing, 0);
    } else if (EdListWindow* window = FrontWindow()) {
        EdListCloseWindow(window);
    } else {
        return Fail("Nothing is open.");
    }
    return FrontForm() || FrontWindow() ? Show("") : true;
}

bool Session::Set(const std::string& fieldAndValue) {
    FormWinTag* form = FrontForm();
    if (!form) return Fail("Open a form first, with new or edit.");
    std::string value;
    const FormObjTag* field = TakeField(*form, fieldAndValue, value);
    if (!field) return Fail("The form has no field \"" + fieldAndValue + "\".");
    // A line break is typed as \n.
    for (std::size_t end; field->multiLine && (end = value.find("\\n")) != std::string::npos;) {
        value.replace(end, 2, "\n");
    }
    const ResultCode result = form->Enter(field->id, value);
    if (!Result::Failed(result)) return true;
    while (AppMsg::ProcessAll()) {
    }
    if (result == Result::invalidArgument && field->GetPickList())
        return Choices(fieldAndValue) && false;
    return Fail(result == Result::invalidArgument ? "This field doesn't take that."
                                                  : "The field was left as it was.");
}

bool Session::Choices(const std::string& name) {
    const FormWinTag* form = FrontForm();
    std::string rest;
    const FormObjTag* field = form ? TakeField(*form, name, rest) : nullptr;
    if (!field || !field->choices) return Fail("There is nothing to choose here.");
    m_terminal.Write("Choose one of these:\n");
    for (const auto& entry : field->GetChoices().entries)
        m_terminal.Write("  " + entry.text + "\n");
    return true;
}

bool Session::Check(const std::string& name) {
    FormWinTag* form = FrontForm();
    const FormObjTag* field = form ? FindObject(*form, name,
                                                [](const FormObjTag& object) {
                                                    return object.kind == FormObjTag::checkBox ||
                                                           object.kind == FormObjTag::radio;
                                                })
                                   : nullptr;
    if (!field) return Fail("There is no such check box.");
    if (field->kind == FormObjTag::radio && field->value == FormValue(field->choice)) return true;
    const FormValue before = field->value;
    form->Click(field->id);
    return field->value != before || Fail("The check box was left as it was.");
}

bool Session::Tab(const std::string& name) {
    FormWinTag* form = FrontForm();
    const FormObjTag* tab =
        form ? FindObject(*form, name,
                          [](const FormObjTag& object) { return object.kind == FormObjTag::tab; })
             : nullptr;
    if (!tab) return Fail("There is no tab \"" + name + "\".");
    if (!tab->enabled) return Fail("This tab can't be used now.");
    form->Click(tab->id);
    return Show("");
}

bool Session::Cell(const std::string& rowColumnAndValue) {
    const FormWinTag* form = FrontForm();
    TeskTableTag* table = form ? FindTable(*form) : nullptr;
    if (!table) return Fail("There is no table here.");
    const std::size_t end = std::min(rowColumnAndValue.find(' '), rowColumnAndValue.size());
    const std::string row = rowColumnAndValue.substr(0, end);
    const bool isNew = IsSame(row, "new");
    std::string value;
    const short column = TakeColumn(
        *table, rowColumnAndValue.substr(std::min(end + 1, rowColumnAndValue.size())), value);
    if (column == 0 || (!isNew && (NumberOf(row) < 1 || NumberOf(row) > table->GetRowCount()))) {
        return Fail("Type the number of a row, or new, then a column and its value.");
    }
    FormValue entered = value;
    if (table->Find(column)->kind == FormObjTag::checkBox) {
        if (!IsSame(value, "yes") && !IsSame(value, "no")) return Fail("Type Yes or No.");
        entered = std::int64_t{IsSame(value, "yes")};
    }
    if ((isNew && !table->Insert(table->GetRowCount())) ||
        Result::Failed(table->Enter(isNew ? table->current : NumberOf(row) - 1, column, entered))) {
        return Fail("The table was left as it was.");
    }
    return Show("");
}

bool Session::Row(const std::string& row) {
    const FormWinTag* form = FrontForm();
    TeskTableTag* table = form ? FindTable(*form) : nullptr;
    if (!table || !table->Select(NumberOf(row) - 1)) {
        return Fail("You can't go to row \"" + row + "\".");
    }
    return Show("");
}

bool Session::Remove(const std::string& row) {
    const FormWinTag* form = FrontForm();
    TeskTableTag* table = form ? FindTable(*form) : nullptr;
    if (!table || !table->Delete(NumberOf(row) - 1))
        return Fail("There is no row \"" + row + "\".");
    return Show("");
}

bool Session::Press(const std::string& name) {
    FormWinTag* form = FrontForm();
    const FormObjTag* button =
        form
            ? FindObject(*form, name,
                         [](const FormObjTag& object) { return object.kind == FormObjTag::button; })
            : nullptr;
    if (!button) return Fail("There is no button \"" + name + "\".");
    if (!button->enabled) return Fail("This button can't be used now.");
    const short id = button->id;
    if (id == buttonOK || id == buttonCancel || id == buttonNext) return Button(id);
    form->Click(id);
    return FrontForm() || FrontWindow() ? Show("") : true;
}

bool Session::Button(short button) {
    FormWinTag* form = FrontForm();
    if (!form) return Fail("No form is open.");
    const bool edits = EdListIsEditForm(form), open = form->Click(button);
    if (open && button != buttonNext) return Fail("The form stays open.");
    if (m_terminal.TakeRefusal()) return false;
    if (edits) m_terminal.Write(button == buttonCancel ? "Nothing was saved.\n" : "Saved.\n");
    return FrontForm() || FrontWindow() ? Show("") : true;
}

bool Session::Undo(const std::string&) {
    if (!EdListCanUndo()) return Fail("There is nothing to take back.");
    return ShowOutcome(EdListUndoLastEdit());
}

bool Session::VerifyList(const std::string& name, bool fix) {
    EdListTag* list = FindList(name);
    if (!list) return Fail("There is no list \"" + name + "\".");
    const int problems = EdListVerify(list, fix);
    m_terminal.Write("Entries with a problem: " + std::to_string(problems) + "\n");
    return problems == 0;
}

bool Session::CleanUp(const std::string& name) {
    EdListTag* list = FindList(name);
    if (!list) return Fail("There is no list \"" + name + "\".");
    const std::string question =
        "Delete all entries of the " + Titled(*list, true) + " that nothing uses?";
    if (!OVConfirmMsgO("Clean Up", question.c_str())) return true;
    const int before = list->GetTotUsed();
    if (!EdListPurge({list->m_type})) return Fail("Nothing was deleted.");
    m_terminal.Write("Entries deleted: " + std::to_string(before - list->GetTotUsed()) + "\n");
    return true;
}

bool Session::Prefer(const std::string& preference) {
    const std::size_t blank = preference.find(' ');
    if (blank == std::string::npos) return Fail("Type the name of a preference and its value.");
    const Util::Status changed = PrefsChange([&](PrefsTag& preferences) {
        preferences.SetText(preference.substr(0, blank), preference.substr(blank + 1));
    });
    return changed.Succeeded() || Fail(changed.GetMessage());
}

bool Session::Quit(const std::string&) {
    m_quits = true;
    return true;
}
