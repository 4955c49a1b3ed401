// What a person at the terminal can do with the open company file. The session reads lines, runs
// the command that each begins with, and shows afterwards what is in front. The commands stand in
// files by their topic.
#pragma once

#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "host/layout.h"
#include "host/terminal.h"
#include "platform/filewarden/database.h"
#include "platform/toolbench/approve.h"

class EdListWindow;
class FormObjTag;
class Session;
class TeskTableTag;
struct WrittenForm;

struct Command {
    // While a form is open, the commands for lists have to wait. Two commands may have one name.
    enum Place { inLists, inForms, anywhere };

    Place place;
    const char* name;
    const char* arguments;
    const char* help;
    const char* example;  // empty for one without arguments
    // False when it failed, after saying why and what would work.
    bool (*run)(Session& session, const std::string& argument);
    Offers (*offer)(Session& session, const std::string& argument) = nullptr;
};
using Commands = std::span<const Command>;

Commands ListCommands();
Commands FormCommands();
Commands TableCommands();
Commands CompanyCommands();
Commands QuestionCommands();

class Session {
  public:
    explicit Session(Terminal& screen);
    ~Session() { terminal.SetFormLoop({}); }

    // Reads and runs commands until "quit" or the end of the input. False when changes were lost,
    // or when one of a script's commands failed; a person has seen that.
    bool Run();

    Terminal& terminal;

    // Null where none is open.
    static FormWinTag* GetForm();
    static EdListWindow* GetWindow();

    // Says a line and answers true, or false.
    bool Say(const std::string& line);
    bool Fail(const std::string& line);
    // The same for a command that has done nothing, unless whoever refused has said why.
    bool FailUntold(const std::string& line);

    // How much of a long list or table is shown.
    enum Extent {
        excerpt,  // a screenful
        usual,    // the same for a person, and all of it for a script
        whole,
    };
    // Has what is in front shown once the command is over. True, as a command answers.
    bool ShowAfterwards(Extent extent = excerpt);
    // Keeps a row of the front list, or of the table at work, in view while that is in front.
    // Otherwise it is the selected row.
    void View(ViewedRow row);
    void ViewSelected() { m_viewed.reset(); }
    // Shows a form that is higher than the screen from its beginning, or up to the end of the table
    // at work with its selected row, or from where the lines end that were shown last. That is
    // false when there are no more.
    void ViewTop();
    void ViewTable();
    bool ViewNextLines(bool isDown);
    // The rows of it that were shown last.
    const Excerpt& GetShownRows() const { return m_shownRows; }
    // The entries of a list as its rows were last shown. A number that a person types means one of
    // them, whatever others have added or deleted since.
    std::vector<int> GetEntries(EdListWindow& window) const;

    // The table of the front form that commands mean: the only one, or the one that was chosen.
    TeskTableTag* GetTable() const;
    void ChooseTable(const FormObjTag& table);

    // Something was entered in the front form, which would be lost with it.
    void NoteEntry();

    // Whether something that was entered in the form would be lost with it.
    bool IsUnsaved(FormWinTag& form) const;
    // Tells that it will be, or asks a person, who may rather go back to it.
    bool MayLose(const FormWinTag& form, const char* goOn);

    // Ends the session, unless a person would rather go back to what isn't saved.
    bool Quit();

  private:
    // Lets nothing reach the company file any more. A dialog that quitting has ended counts as
    // cancelled, and the save that had opened it may go on after that.
    class KeepUnsaved final : Approve<DBMgr::ApproveDataCommit> {
        void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override;
    };

    // Reads and runs one line.
    void RunLine();
    // Notes what has been refused, and tells a script at which of its lines.
    void NameRefusal();
    void RunForm(FormWinTag& form);
    bool Execute(const std::string& line);
    Offers Offer(const std::string& line);
    // How many rows make a screenful of what is in front.
    std::size_t GetPageSize() const;
    void Show();
    void ShowList(EdListWindow& window, std::size_t rows);
    void ShowForm(const FormWinTag& form, std::size_t rows);
    // The lines of it that fit on the screen above so many others.
    std::string CutToScreen(const WrittenForm& form, std::size_t others);

    bool m_quits = false;
    bool m_succeeded = true;
    bool m_lostChanges = false;
    std::optional<KeepUnsaved> m_keepUnsaved;  // from quitting until all commands have ended
    std::optional<Extent> m_toShow;
    std::optional<ViewedRow> m_viewed;
    const void* m_viewedIn = nullptr;  // the form or window that was in front then
    Excerpt m_shownRows{};
    // Of the form in front.
    const FormWinTag* m_linesOf = nullptr;
    Excerpt m_shownLines{};
    bool m_viewsTable = false;
    std::vector<int> m_shownEntries;
    const EdListWindow* m_shownWindow = nullptr;  // which has these entries
    std::set<const FormWinTag*> m_entered;
    const FormWinTag* m_tableForm = nullptr;
    short m_table = 0;
};

// Runs the work that waits for the end of an operation.
void RunDelayedWork();

// All commands, and the one of that name for what is in front now, or else for the other place.
std::vector<const Command*> AllCommands();
const Command* FindCommand(const std::string& name);
