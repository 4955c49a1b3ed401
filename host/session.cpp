#include "host/session.h"

#include <algorithm>

#include "host/form_reading.h"
#include "host/form_text.h"
#include "host/list_reading.h"
#include "host/preferences.h"
#include "host/words.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/look_at_file.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"

namespace {

bool Applies(const Command& command) {
    return command.place == Command::anywhere ||
           (command.place == Command::inForms) == (Session::GetForm() != nullptr);
}

// Whether the line does without the company file: it shows what is known, or ends something.
bool NeedsNoFile(const std::string& line) {
    constexpr const char* commands[] = {"show", "down", "up", "help", "cancel", "quit", "exit"};
    const std::string name = SplitFirstWord(line).first;
    return std::ranges::any_of(commands, [&](const char* each) { return IsSame(each, name); });
}

bool IsOpen(const FormWinTag* form) { return std::ranges::count(FormWinGetOpen(), form) != 0; }

bool IsOpen(const EdListWindow* window) {
    return std::ranges::count(EdListGetWindows(), window, &std::unique_ptr<EdListWindow>::get) != 0;
}

const void* GetFront() {
    return Session::GetForm() ? static_cast<const void*>(Session::GetForm()) : Session::GetWindow();
}

}  // namespace

void RunDelayedWork() {
    while (AppMsg::ProcessAll()) {
    }
}

std::vector<const Command*> AllCommands() {
    std::vector<const Command*> all;
    for (const Commands topic :
         {ListCommands(), FormCommands(), TableCommands(), CompanyCommands(), QuestionCommands()}) {
        for (const Command& command : topic) all.push_back(&command);
    }
    return all;
}

const Command* FindCommand(const std::string& name) {
    const Command* found = nullptr;
    for (const Command* command : AllCommands()) {
        if (IsSame(command->name, name) && (!found || Applies(*command))) found = command;
    }
    return found;
}

Session::Session(Terminal& screen) : terminal(screen) {
    terminal.SetFormLoop([this](FormWinTag& form) { RunForm(form); });
}

FormWinTag* Session::GetForm() {
    return FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
}

EdListWindow* Session::GetWindow() {
    return EdListGetWindows().empty() ? nullptr : EdListGetWindows().back().get();
}

bool Session::Run() {
    terminal.Hint(
        "Type lists to see the lists of this company, open and the name of one to open it, and "
        "help for all that you can type. The Tab key completes what you have begun.");
    while (!m_quits) RunLine();
    m_keepUnsaved.reset();
    return !m_lostChanges && (m_succeeded || terminal.IsPerson());
}

void Session::RunForm(FormWinTag& form) {
    ShowAfterwards(usual);
    while (form.IsOpen() && !m_quits) RunLine();
}

// A form that closes is followed by what its caller does with the outcome. So nothing is shown
// until the next line is wanted.
void Session::RunLine() {
    std::erase_if(m_entered, [](const FormWinTag* form) { return !IsOpen(form); });
    if (!IsOpen(m_tableForm)) m_tableForm = nullptr;
    if (!IsOpen(m_shownWindow)) m_shownWindow = nullptr;
    if (!IsOpen(m_linesOf)) m_linesOf = nullptr;
    if (m_viewedIn != GetFront()) ViewSelected();
    if (m_toShow) Show();
    const auto line =
        terminal.ReadLine("> ", [&](const std::string& begun) { return Offer(begun); });
    NameRefusal();
    // The command may run further lines, in a modal form.
    if (!(line ? Execute(*line) : Quit())) terminal.Refuse();
    RunDelayedWork();
    NameRefusal();
}

void Session::NameRefusal() {
    const auto refused = terminal.TakeRefusal();
    if (!refused) return;
    m_succeeded = false;
    if (!terminal.IsPerson() && !m_quits) Say("  (" + *refused + ")");
}

bool Session::Execute(const std::string& line) {
    const Util::Status file = NeedsNoFile(line) ? Util::Status() : DBMgr::LookAtFile();
    if (file.Failed()) return Fail(file.GetMessage());
    constexpr char finishFirst[] = "Finish this form first, with ok or cancel.";
    if (line.starts_with("ovw:")) {
        const OVCommand* command = OVCommands.Command(line.substr(0, line.find('?')));
        const bool runsInForms = command && command->IsExecutableFromModalState();
        if (InModalState() && !runsInForms) return Fail(finishFirst);
        const Util::Status status = ExecuteCommandInCurrentContext(line);
        return status.Failed() ? Fail(status.GetMessage()) : ShowAfterwards(usual);
    }
    const auto [name, argument] = SplitFirstWord(line);
    const Command* command = FindCommand(name);
    if (!command) {
        return Fail("There is no command " + Quoted(name) + ". Type help to see what there is.");
    }
    if (!Applies(*command)) {
        return Fail(GetForm() ? finishFirst
                              : "In a form, " + name + " " + command->help +
                                    ". None is open; open one with new or edit.");
    }
    if (!argument.empty() && !*command->arguments) {
        return Fail("Nothing was done. Type " + Quoted(command->name) + " alone for that.");
    }
    return command->run(*this, argument);
}

Offers Session::Offer(const std::string& line) {
    const auto [name, argument] = SplitFirstWord(line);
    if (!argument.empty() || (line.ends_with(' ') && !name.empty())) {
        const Command* command = FindCommand(name);
        const bool offers = command && command->offer && Applies(*command);
        return offers ? command->offer(*this, argument) : Offers();
    }
    Offers offers{name};
    for (const Command* command : AllCommands()) {
        if (Applies(*command)) {
            offers.words.push_back(command->name + std::string(*command->arguments ? " " : ""));
        }
    }
    return offers;
}

bool Session::Say(const std::string& line) {
    terminal.Write(line);
    return true;
}

bool Session::Fail(const std::string& line) {
    // Whoever refused may be waiting to say why.
    RunDelayedWork();
    // Nobody can follow advice any more.
    return !m_quits && !Say(line + AdviceOnPreferences(line));
}

bool Session::FailUntold(const std::string& line) {
    RunDelayedWork();
    return !terminal.HasRefused() && Fail(line);
}

bool Session::ShowAfterwards(Extent extent) {
    m_toShow = extent;
    return true;
}

void Session::View(ViewedRow row) {
    m_viewed = row;
    m_viewedIn = GetFront();
}

std::size_t Session::GetPageSize() const {
    constexpr std::size_t usualHeight = 30, fewestRows = 5;
    constexpr std::size_t aroundRows = 7;  // title, headings, notes and the prompt
    const std::size_t height = terminal.GetHeight() ? terminal.GetHeight() : usualHeight;
    const std::size_t rows = height - std::min(height, aroundRows);
    // A table shares the screen with the rest of its form.
    return std::max(GetForm() ? rows / 2 : rows, fewestRows);
}

std::vector<int> Session::GetEntries(EdListWindow& window) const {
    return &window == m_shownWindow ? m_shownEntries : window.GetRecords();
}

void Session::Show() {
    const Extent extent = *std::exchange(m_toShow, std::nullopt);
    const bool isWhole = extent == whole || (extent == usual && terminal.GetHeight() == 0);
    // What is known is shown also when the file can't be read any more. The reason stands below it,
    // where a long list doesn't push it off the screen.
    const Util::Status file = DBMgr::LookAtFile();
    if (file.Succeeded()) EdListRefreshLists();
    RunDelayedWork();
    terminal.CloseReport();
    if (const FormWinTag* form = GetForm()) {
        ShowForm(*form, isWhole || terminal.GetHeight() == 0 ? 0 : GetPageSize());
    } else if (EdListWindow* window = GetWindow()) {
        ShowList(*window, isWhole ? 0 : GetPageSize());
    }
    if (file.Failed() && !Fail(file.GetMessage())) terminal.Refuse();
}

void Session::ShowList(EdListWindow& window, std::size_t rows) {
    const std::vector<int> records = window.GetRecords();
    const auto selected = std::ranges::find(records, window.m_selected);
    const std::size_t selectedRow = selected == records.end() ? 0 : selected - records.begin();
    const ViewedRow viewed = m_viewed.value_or(ViewedRow{selectedRow});
    Excerpt shown = Excerpt::Around(viewed, rows, records.size());
    std::string table = WriteRows(window, records, shown, terminal.GetWidth());
    // Rows that wrap take more than a line.
    const auto isTooHigh = [&] {
        return std::cmp_greater(std::ranges::count(table, '\n'), rows + 2);
    };
    for (std::size_t fewer = rows; terminal.GetWidth() != 0 && fewer > 1 && isTooHigh();) {
        shown = Excerpt::Around(viewed, --fewer, records.size());
        table = WriteRows(window, records, shown, terminal.GetWidth());
    }
    m_shownRows = shown;
    m_shownEntries = records;
    m_shownWindow = &window;
    std::string text = Styled(window.m_title, {.bold = true}) + "\n" + table + shown.Describe();
    // What the list says of the selected entry may have changed. One that has left the list, by a
    // search or as inactive, must not be what the next command means.
    window.Select(selected == records.end() ? 0 : window.m_selected);
    const ElfListSubformHandler* search = window.GetSearch();
    if (search && !search->GetNote().empty()) text += "  " + search->GetNote() + "\n";
    if (search && search->HasFindText()) {
        text += records.empty() ? "  No entry has the text that you looked for."
                                : "  These are the entries with the text that you looked for.";
        text += " Type find alone for all.\n";
    } else if (records.empty()) {
        const bool hidesSome =
            !window.m_showsInactive && EdListGetTot(window.m_list, window.m_view) > 0;
        text += hidesSome ? "  Nothing to show. Type hidden to see inactive entries.\n"
                          : "  There is nothing in this list.\n";
    }
    if (!HasWindow(*window.m_list)) {
        text += "  This list has no window or form, so it can only be read here.\n";
    }
    terminal.Write(text);
    if (window.GetMenu()) {
        terminal.Hint("Type new to add an entry, or edit, delete or inactive and its row or name.");
    }
    if (selected != records.end()) {
        terminal.Hint("* marks the selected entry, which is meant when you name none.");
    }
}

void Session::ShowForm(const FormWinTag& form, std::size_t rows) {
    const std::size_t width = terminal.GetWidth();
    const auto excerptOf = [&](TeskTableTag& table) {
        const bool isAtWork = &table == GetTable();
        const ViewedRow current{static_cast<std::size_t>(std::max(table.current, 0))};
        const Excerpt shown = Excerpt::Around(isAtWork ? m_viewed.value_or(current) : current, rows,
                                              table.GetRowCount());
        if (isAtWork) m_shownRows = shown;
        return shown;
    };
    const FormReading reading(form);
    const FormObjTag* ok = form.Find(buttonOK);
    std::vector<std::string> hints{
        "Type set, a field's name or number and its value; check for a box, press for a button."};
    if (ok && ok->IsUsable()) hints.emplace_back("Then ok saves, and cancel changes nothing.");
    if (!reading.tabs.empty()) {
        hints.emplace_back("Type tab and the name of a tab to turn to it.");
    }
    if (!reading.tables.empty()) {
        hints.emplace_back(
            "In a table, type select and a row, or cell, a row, a column and its value.");
    }
    std::size_t hintLines = 0;
    for (const std::string& hint : hints) {
        if (terminal.IsNewHint(hint)) hintLines += Wrap(hint, width).size();
    }

    if (std::exchange(m_linesOf, &form) != &form) ViewTop();
    const WrittenForm written = WriteForm(form, width, excerptOf);
    std::string text = written.text;
    if (rows != 0 && CutToScreen(written, hintLines) != text) {
        text = CutToScreen(WriteForm(form, width, excerptOf, true), hintLines);
    }
    terminal.Write(text);
    for (const std::string& hint : hints) terminal.Hint(hint);
}

void Session::ViewTop() {
    m_shownLines = {};
    m_viewsTable = false;
}

void Session::ViewTable() {
    ViewSelected();
    m_viewsTable = true;
}

std::string Session::CutToScreen(const WrittenForm& form, std::size_t others) {
    constexpr std::size_t promptLines = 2, fewestLines = 5;
    const std::vector<std::string> lines = Wrap(form.text, 0);
    const std::size_t taken = others + promptLines, height = terminal.GetHeight();
    if (lines.size() + taken <= height) {
        m_shownLines = {0, lines.size(), lines.size()};
        return form.text;
    }
    const std::size_t page = std::max(height - std::min(height, taken + 1), fewestLines);
    const auto table = form.tableEnds.find(GetTable());
    if (m_viewsTable && table != form.tableEnds.end()) {
        m_shownLines.begin = table->second - std::min(table->second, page);
    }
    m_shownLines = Excerpt::Around({m_shownLines.begin, ViewedRow::atTop}, page, lines.size());
    std::string cut;
    for (std::size_t i = m_shownLines.begin; i < m_shownLines.end; ++i) cut += lines[i] + "\n";
    return cut + "  Lines " + std::to_string(m_shownLines.begin + 1) + " to " +
           std::to_string(m_shownLines.end) + " of " + std::to_string(lines.size()) +
           ". Type down or up for the others.\n";
}

bool Session::ViewNextLines(bool isDown) {
    const Excerpt& shown = m_shownLines;
    if (!GetForm() || (isDown ? shown.end >= shown.total : shown.begin == 0)) return false;
    const std::size_t page = shown.end - shown.begin;
    m_viewsTable = false;
    m_shownLines.begin = isDown ? shown.end : shown.begin - std::min(shown.begin, page);
    return true;
}

TeskTableTag* Session::GetTable() const {
    if (!GetForm()) return nullptr;
    const Controls tables = FormReading(*GetForm()).tables;
    for (const Control& table : tables) {
        const bool isChosen = GetForm() == m_tableForm && table.object->id == m_table;
        if (isChosen || tables.size() == 1) return table.object->rows.get();
    }
    return nullptr;
}

void Session::ChooseTable(const FormObjTag& table) {
    m_tableForm = &table.manager.window;
    m_table = table.id;
    ViewSelected();
}

void Session::NoteEntry() { m_entered.insert(FormWinGetOpen().begin(), FormWinGetOpen().end()); }

void Session::KeepUnsaved::OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (file && commit->m_database == &file->GetDatabase()) {
        status = {Result::fail, "The program ends without saving this."};
    }
}

bool Session::IsUnsaved(FormWinTag& form) const {
    if (!m_entered.contains(&form)) return false;
    // Only the form of an element knows whether what was entered has been saved since.
    if (EdListIsEditForm(&form)) return form.Send(formIsDirty) != 0;
    // A window without OK, such as that of an item's availability, only answers questions.
    const FormObjTag* ok = form.Find(buttonOK);
    return form.modal || (ok && ok->IsShown());
}

bool Session::MayLose(const FormWinTag& form, const char* goOn) {
    const std::string entry = "What was entered in " + Quoted(form.title);
    if (!terminal.IsPerson()) {
        m_lostChanges = true;
        return Say(entry + " wasn't saved. End a form with ok, or with cancel to drop it.");
    }
    enum Answer { goBack, drop };
    const std::size_t answer = terminal.Show(
        {ScreenMessage::question, "", entry + " isn't saved yet.", {"Go back", goOn}, goBack, ""});
    // At the end of the input nobody is left to go back.
    m_lostChanges = terminal.HasEnded();
    if (answer == goBack && !m_lostChanges) return false;
    return Say("Nothing was saved.");
}

bool Session::Quit() {
    const auto& open = FormWinGetOpen();
    const auto unsaved =
        std::ranges::find_if(open, [&](FormWinTag* form) { return IsUnsaved(*form); });
    if (unsaved != open.end()) {
        if (!MayLose(**unsaved, "Quit without saving")) return ShowAfterwards();
        m_keepUnsaved.emplace();
    }
    return m_quits = true;
}
