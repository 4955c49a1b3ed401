// What a person at the terminal can do with the open company file.
#pragma once

#include <string>
#include <vector>

#include "host/terminal.h"
#include "platform/formsmith/form.h"
#include "platform/rollbook/list_window.h"

class Session {
  public:
    explicit Session(Terminal& terminal);
    ~Session() { m_terminal.SetFormLoop({}); }

    // Reads and runs commands until "quit" or the end of the input. False when one of a script's
    // failed; a person has seen it.
    bool Run();

  private:
    struct Command {
        const char* name;
        const char* arguments;
        const char* help;
        bool (Session::*run)(const std::string& argument);
        bool isForForms = false;  // the others have to wait while a form is open
    };
    static const std::vector<Command> commands;

    // Reads and runs one line. False at the end of the input.
    bool RunLine();
    void RunForm(FormWinTag& form);
    bool Execute(const std::string& line);
    bool Fail(const std::string& text);

    bool Help(const std::string&);
    bool Lists(const std::string&);
    bool Open(const std::string& list);
    bool Show(const std::string&);
    bool Select(const std::string& row);
    bool Create(const std::string&) { return MenuCommand(menuNew, ""); }
    bool Edit(const std::string& row) { return MenuCommand(menuEdit, row); }
    bool Delete(const std::string& row) { return MenuCommand(menuDelete, row); }
    bool Inactive(const std::string& row) { return MenuCommand(menuMakeInactive, row); }
    bool Report(const std::string& row) { return MenuCommand(menuReport, row); }
    bool Hidden(const std::string&) { return MenuCommand(menuShowInactive, ""); }
    bool Move(const std::string& rows);
    bool Indent(const std::string& row);
    bool Outdent(const std::string& row);
    bool View(const std::string& kind);
    bool Use(const std::string& row);
    bool Find(const std::string& text);
    bool Menu(const std::string& command);
    bool Close(const std::string&);
    bool Set(const std::string& fieldAndValue);
    bool Check(const std::string& field);
    bool Choices(const std::string& field);
    bool Tab(const std::string& name);
    bool Cell(const std::string& rowColumnAndValue);
    bool Row(const std::string& row);
    bool Remove(const std::string& row);
    bool Press(const std::string& name);
    bool Ok(const std::string&) { return Button(buttonOK); }
    bool Next(const std::string&) { return Button(buttonNext); }
    bool Cancel(const std::string&) { return Button(buttonCancel); }
    bool Undo(const std::string&);
    bool CleanUp(const std::string& list);
    bool Verify(const std::string& list) { return VerifyList(list, false); }
    bool Repair(const std::string& list) { return VerifyList(list, true); }
    bool Prefer(const std::string& preference);
    bool Quit(const std::string&);

    bool MenuCommand(int command, const std::string& row);
    // The front window, with the row selected or, without one, what is selected already. Null after
    // saying what is missing.
    EdListWindow* WindowWithEntry(const std::string& row);
    bool VerifyList(const std::string& name, bool fix);
    bool ShowOutcome(bool done);
    bool Button(short button);
    void ShowList(EdListWindow& window);
    void ShowForm(const FormWinTag& form);

    Terminal& m_terminal;
    bool m_quits = false;
    bool m_succeeded = true;
};
