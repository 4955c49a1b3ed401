#include "host/session.h"

#include <algorithm>
#include <charconv>

#include "platform/basekit/text.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/form.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/undo.h"

namespace {

constexpr short nameField = 3;  // of every list's field dictionary

bool IsSame(const std::string& a, const std::string& b) {
    return Util::CompareStrings(a.c_str(), b.c_str(), Util::LetterCase::ignore) == 0;
}

std::string Plain(std::string caption) {
    std::erase(caption, '&');
    return caption;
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
        if (IsSame(name, Titled(*list, true)) || IsSame(name, Titled(*list, false))) return list;
    }
    return nullptr;
}

EdListWindow* FrontWindow() {
    return EdListGetWindows().empty() ? nullptr : EdListGetWindows().back().get();
}

FormWinTag* FrontForm() { return FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back(); }

// A field by its number in the form or its caption.
FormObjTag* FindField(const FormWinTag& form, const std::string& name) {
    int number = 0;
    for (const auto& object : form.objects) {
        if (object->kind == FormObjTag::label || object->kind == FormObjTag::button) continue;
        if (++number == NumberOf(name) || IsSame(Plain(object->caption), name)) {
            return object.get();
        }
    }
    return nullptr;
}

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
    return 0;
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
    {"find", "TEXT", "shows only entries with this text; without one, all", &Session::Find},
    {"report", "[ROW]", "reports on an entry", &Session::Report},
    {"menu", "[NUMBER]", "shows the list's menu, or runs one of its commands", &Session::Menu},
    {"close", "", "closes the open form or list without saving", &Session::Close, true},
    {"set", "FIELD VALUE", "enters a value in a field of the form", &Session::Set, true},
    {"check", "FIELD", "ticks a check box, or clears it", &Session::Check, true},
    {"ok", "", "saves the form and closes it", &Session::Ok, true},
    {"next", "", "saves the form and starts a new entry in it", &Session::Next, true},
    {"cancel", "", "closes the form without saving", &Session::Cancel, true},
    {"undo", "", "takes back the last change of an entry", &Session::Undo},
    {"cleanup", "LIST", "deletes the entries of a list that nothing uses", &Session::CleanUp},
    {"quit", "", "ends the program", &Session::Quit, true},
};

Session::Session(Terminal& terminal) : m_terminal(terminal) {
    terminal.SetFormLoop([this](FormWinTag& form) { RunForm(form); });
}

bool Session::Run() {
    while (!m_quits && RunLine()) {
    }
    return m_succeeded;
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
    const bool isModal = FrontForm() && FrontForm()->modal;
    if (line.starts_with("ovw:") && !isModal) {
        const Util::Status status = OVCommands.Execute(line);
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
        if (isModal && !command.isForForms) break;
        return (this->*command.run)(argument == std::string::npos ? "" : line.substr(argument));
    }
    if (isModal) return Fail("Finish this form first, with ok or cancel.");
    return Fail("There is no command \"" + name + "\". Type help to see what there is.");
}

bool Session::Fail(const std::string& text) {
    m_terminal.Write(text + "\n");
    return false;
}

bool Session::Help(const std::string&) {
    for (const Command& command : commands) {
        std::string usage = std::string(command.name) + " " + command.arguments;
        usage.resize(std::max<std::size_t>(usage.size(), 20), ' ');
        m_terminal.Write("  " + usage + command.help + "\n");
    }
    m_terminal.Write("  ovw:...             runs a command of the application\n");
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
    const std::vector<int> records = window.GetRecords();
    for (const int recNum : records) {
        rows.emplace_back();
        for (const auto& column : window.m_columns) {
            const int level =
                column.field == nameField ? window.m_list->GetHeader(recNum)->GetSublevel() : 0;
            rows.back().push_back(std::string(2 * level, ' ') + window.GetCell(recNum, column));
        }
    }
    std::string text = window.m_title + "\n";
    for (std::size_t row = 0; row < rows.size(); ++row) {
        const std::string number = row == 0 ? "" : std::to_string(row);
        const bool selected = row > 0 && records[row - 1] == window.m_selected;
        text += std::string(6 - std::min<std::size_t>(number.size(), 5), ' ') + number +
                (selected ? " *" : "  ");
        for (std::size_t column = 0; column < rows[row].size(); ++column) {
            std::size_t width = 0;
            for (const auto& other : rows) width = std::max(width, other[column].size());
            text += rows[row][column] + std::string(width - rows[row][column].size() + 2, ' ');
        }
        text.erase(text.find_last_not_of(' ') + 1);
        text += "\n";
    }
    if (records.empty()) text += "  There is nothing in this list. Type new to add an entry.\n";
    m_terminal.Write(text);
}

void Session::ShowForm(const FormWinTag& form) {
    std::string text = form.title + "\n";
    int number = 0;
    for (const auto& object : form.objects) {
        if (object->kind == FormObjTag::button) continue;
        if (object->kind != FormObjTag::label) ++number;
        if (!object->shown) continue;
        text += object->kind == FormObjTag::label ? "      " : "  " + std::to_string(number) + "  ";
        if (object->kind == FormObjTag::checkBox) {
            text += std::get<std::int64_t>(object->value) ? "[X] " : "[ ] ";
        }
        text += Plain(object->caption);
        if (object->kind != FormObjTag::label && object->kind != FormObjTag::checkBox) {
            text += ": " + object->GetText();
        }
        text += object->enabled ? "\n" : " (can't be changed)\n";
    }
    m_terminal.Write(text + "Type set, ok or cancel.\n");
}

bool Session::Select(const std::string& row) {
    EdListWindow* window = FrontWindow();
    if (!window) return Fail("Open a list first.");
    const int recNum = FindRow(*window, row);
    if (recNum == 0) return Fail("There is no entry \"" + row + "\" in this list.");
    window->m_selected = recNum;
    return true;
}

bool Session::MenuCommand(int command, const std::string& row) {
    EdListWindow* window = FrontWindow();
    if (!window) return Fail("Open a list first.");
    if (!row.empty() && !Select(row)) return false;
    const std::size_t forms = FormWinGetOpen().size();
    if (!window->DoCommand(command)) {
        while (AppMsg::ProcessAll()) {
        }
        return Fail(window->m_selected == 0 && command != EdListWindow::create
                        ? "Nothing was done. Select an entry first."
                        : "Nothing was done.");
    }
    if (FormWinGetOpen().size() > forms || command != EdListWindow::report) return Show("");
    return true;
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
    if (FormWinTag* form = FrontForm()) return FormWinClose(form, saveNothing, 0);
    if (EdListWindow* window = FrontWindow()) {
        EdListCloseWindow(window);
        return true;
    }
    return Fail("Nothing is open.");
}

bool Session::Set(const std::string& fieldAndValue) {
    FormWinTag* form = FrontForm();
    if (!form) return Fail("Open a form first, with new or edit.");
    // The longest caption that the line begins with, or the first word.
    std::size_t end = std::min(fieldAndValue.find(' '), fieldAndValue.size());
    for (const auto& object : form->objects) {
        const std::string caption = Plain(object->caption);
        if (object->kind != FormObjTag::button && caption.size() > end &&
            IsSame(fieldAndValue.substr(0, caption.size()), caption)) {
            end = caption.size();
        }
    }
    const std::string name = fieldAndValue.substr(0, end);
    const FormObjTag* field = FindField(*form, name);
    if (!field) return Fail("The form has no field \"" + name + "\".");
    const std::size_t start = fieldAndValue.find_first_not_of(' ', end);
    const ResultCode result = form->Enter(
        field->id, start == std::string::npos ? std::string() : fieldAndValue.substr(start));
    if (!Result::Failed(result)) return true;
    while (AppMsg::ProcessAll()) {
    }
    return Fail(result == Result::invalidArgument ? "This field doesn't take that."
                                                  : "The field was left as it was.");
}

bool Session::Check(const std::string& name) {
    FormWinTag* form = FrontForm();
    const FormObjTag* field = form ? FindField(*form, name) : nullptr;
    if (!field || field->kind != FormObjTag::checkBox) return Fail("There is no such check box.");
    const FormValue before = field->value;
    form->Click(field->id);
    return field->value != before || Fail("The check box was left as it was.");
}

bool Session::Button(short button) {
    FormWinTag* form = FrontForm();
    if (!form) return Fail("No form is open.");
    const bool open = form->Click(button);
    if (open && button != buttonNext) return Fail("The form stays open.");
    if (m_terminal.TakeRefusal()) return false;
    m_terminal.Write(button == buttonCancel ? "Nothing was saved.\n" : "Saved.\n");
    return FrontForm() || FrontWindow() ? Show("") : true;
}

bool Session::Undo(const std::string&) {
    return EdListUndoLastEdit() || Fail("There is nothing to take back.");
}

bool Session::CleanUp(const std::string& name) {
    const EdListTag* list = FindList(name);
    if (!list) return Fail("There is no list \"" + name + "\".");
    return EdListPurge({list->m_type}) || Fail("Nothing was deleted.");
}

bool Session::Quit(const std::string&) {
    m_quits = true;
    return true;
}
