// The commands for the company file as a whole, and for the session itself.
#include <algorithm>
#include <string_view>

#include "host/list_commands.h"
#include "host/list_reading.h"
#include "host/preferences.h"
#include "host/words.h"
#include "platform/filewarden/look_at_file.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/verify.h"

namespace {

// Behind both verify and repair, which differ only in what `mends` passes to EdListVerify. The
// result is true only if no list reported a problem.
template <bool mends>
bool Verify(Session& session, const std::string& name) {
    const std::vector<EdListTag*> lists =
        name.empty() ? AllLists() : std::vector{NeedList(session, name)};
    // Without a list of that name, the vector holds a single null, and the command ends here.
    if (!lists.front()) return false;
    int problems = 0;
    for (EdListTag* list : lists) {
        const int found = EdListVerify(list, mends);
        // verifyStopped is a signal and not a count, so it is tested before anything is added up.
        // The total is not told then.
        if (found == verifyStopped) return session.Fail("Stopped before all entries were seen.");
        // With one named list, the total below says it all. Over all lists, counts of 0, 2 and 3
        // give two lines with titles and a total of 5.
        if (found != 0 && name.empty()) {
            session.Say(TitleOf(*list) + ": " + std::to_string(found));
        }
        problems += found;
    }
    session.Say("Entries with a problem: " + std::to_string(problems));
    return problems == 0;
}

// Names at most 20 entries and counts the rest: 23 names give "Delete these 23 entries", the first
// 20 names and " and 3 more". The caller must see to it that `names` isn't empty.
std::string AskToDelete(const std::vector<std::string>& names) {
    constexpr std::size_t mostNames = 20;
    std::string question = names.size() == 1 ? "Delete this entry, which nothing uses: "
                                             : "Delete these " + std::to_string(names.size()) +
                                                   " entries, which nothing uses: ";
    for (std::size_t i = 0; i < std::min(names.size(), mostNames); ++i) {
        question += (i == 0 ? "" : ", ") + names[i];
    }
    if (names.size() > mostNames) {
        question += " and " + std::to_string(names.size() - mostNames) + " more";
    }
    return question + "? That can't be taken back.";
}

// Finds the unused entries, asks about them by name, and purges only after a yes. Nothing is
// changed before the question is answered.
bool CleanUp(Session& session, const std::string& name) {
    EdListTag* list = NeedList(session, name);
    if (!list) return false;
    if (!HasWindow(*list)) {
        return session.Fail(Quoted(TitleOf(*list)) +
                            " has no window, so its entries can only be read here.");
    }
    const auto unused = EdListFindPurgeable({list->m_type});
    // No result at all is a failure, while an empty result below is a success with nothing to
    // delete.
    if (!unused) return false;
    if (unused->empty()) {
        return session.Say("The " + TitleOf(*list) +
                           " has nothing to delete. What is in use stays, and so does what the "
                           "program needs.");
    }
    // A no is a valid answer, so the command still counts as successful.
    if (!OVConfirmMsgO("Clean Up", AskToDelete(*unused).c_str())) return true;
    // The list is refreshed before its entries are counted, so that the difference below comes
    // from the purge. A failed refresh doesn't stop the command.
    EdListRefreshList(list).LogFailure();
    const int before = list->GetTotUsed();
    if (!EdListPurge({list->m_type})) return session.Fail("Nothing was deleted.");
    // The number is taken from the list itself and not from the names in the question: 120 entries
    // before and 113 after give 7.
    return session.Say("Entries deleted: " + std::to_string(before - list->GetTotUsed()));
}

// Either a form or a window is enough. Fail is reached only when both are null, and its result
// becomes the answer.
bool NeedAnythingOpen(Session& session) {
    return Session::GetForm() || Session::GetWindow() ||
           session.Fail("Nothing is open. Type lists, and open one of them.");
}

// A wrong word is refused before it matters whether anything is open. No word shows the usual
// extent, and "all" the whole.
bool ShowFront(Session& session, const std::string& extent) {
    if (!extent.empty() && !IsSame(extent, "all")) return session.Fail("Type show or show all.");
    return NeedAnythingOpen(session) &&
           session.ShowAfterwards(extent.empty() ? Session::usual : Session::whole);
}

// Down goes through the lines of the form first and then through the rows of its table. Up takes
// the opposite way, rows first and then lines, so that it retraces the same path.
template <bool isDown>
bool Turn(Session& session, const std::string&) {
    // A report at the terminal takes the turn before any form or list, so this works with nothing
    // open. The command then succeeds or fails with the look at the file.
    if (session.terminal.TurnReport(isDown)) {
        const Util::Status file = DBMgr::LookAtFile();
        return file.Succeeded() || session.FailUntold(file.GetMessage());
    }
    if (!NeedAnythingOpen(session)) return false;
    const Excerpt& shown = session.GetShownRows();
    // An open form has rows to turn only if it has a table; without a form, the rows are those of
    // the window.
    const bool hasRows = !Session::GetForm() || session.GetTable();
    // `end` is the row after the last one shown. With rows 20 to 39 of 50 on view, `begin` is 20
    // and `end` is 40, so there is more both ways.
    const bool hasMore = hasRows && (isDown ? shown.end < shown.total : shown.begin > 0);
    // A long table in a long form has its turn where the form ends.
    if ((isDown || !hasMore) && session.ViewNextLines(isDown)) return session.ShowAfterwards();
    if (!hasMore) return session.Say(isDown ? "This is the end." : "This is the beginning.");
    // In that example, down puts row 40 at the top and up puts row 19 at the bottom, so no row is
    // skipped or repeated. Since hasMore holds, `begin` is at least 1 when going up.
    session.View(isDown ? ViewedRow{shown.end, ViewedRow::atTop}
                        : ViewedRow{shown.begin - 1, ViewedRow::atBottom});
    return session.ShowAfterwards();
}

// What a person needs every day. The others are only named, so that help fits on a screen.
constexpr std::string_view everyday[] = {
    "lists",  "open", "details", "new",     "edit", "delete", "inactive", "find",
    "prefer", "set",  "check",   "choices", "tab",  "press",  "ok",       "next",
    "cancel", "cell", "remove",  "show",    "down", "help",   "quit"};

// Pads the usage to 25 characters so that the help texts line up. A usage of 25 or more gets one
// space instead: 30 characters become 31.
std::string Describe(const Command& command, std::size_t width) {
    constexpr std::size_t usageWidth = 25;
    std::string usage = std::string("  ") + command.name + " " + command.arguments;
    usage.resize(std::max(usage.size() + 1, usageWidth), ' ');
    return WriteAfter(usage, command.help, width);
}

bool HelpWithCommand(Session& session, const std::string& name) {
    std::string text;
    // The search goes on after a match, because a name can stand for one command in lists and
    // another in forms. Each match is added under its own place.
    for (const Command* command : AllCommands()) {
        if (!IsSame(command->name, name)) continue;
        const char* place = command->place == Command::inLists   ? "In lists:\n"
                            : command->place == Command::inForms ? "In a form:\n"
                                                                 : "";
        text += place + Describe(*command, session.terminal.GetWidth());
        // A command without an example has an empty string here. A null would break this test.
        if (*command->example) text += std::string("  For example: ") + command->example + "\n";
    }
    return text.empty() ? session.Fail("There is no command " + Quoted(name) +
                                       ". Type help to see what there is.")
                        : session.Say(text);
}

bool Help(Session& session, const std::string& argument) {
    if (!argument.empty() && !IsSame(argument, "all")) return HelpWithCommand(session, argument);
    constexpr struct {
        Command::Place place;
        const char* title;
    } places[] = {{Command::inLists, "In lists"},
                  {Command::inForms, "In a form"},
                  {Command::anywhere, "Anywhere"}};
    // A script gets the full help even without "all", whatever is open.
    const bool isWhole = !argument.empty() || !session.terminal.IsPerson();
    // A person is told what works where they are.
    const Command::Place other = Session::GetForm() ? Command::inLists : Command::inForms;
    const std::size_t width = session.terminal.GetWidth();
    // Commands are compared by address, so both collections must refer to the same objects. The
    // lambda takes `c` by reference because a copy would never match.
    const auto isForDiagnosis = [](const Command* command) {
        return std::ranges::any_of(QuestionCommands(),
                                   [=](const Command& c) { return &c == command; });
    };
    std::string text;
    std::vector<std::string> further;
    for (const auto& [place, title] : places) {
        if (place == other && !isWhole) continue;
        text += Styled(title, {.bold = true}) + "\n";
        for (const Command* command : AllCommands()) {
            if (command->place != place) continue;
            // In the short help, "down" is an everyday word and gets a full line, while "up" is
            // not and can only be named after "Also:". Commands for diagnosis are left out there
            // and appear only in the full help.
            if (isWhole || std::ranges::count(everyday, std::string_view(command->name)) != 0) {
                text += Describe(*command, width);
            } else if (!isForDiagnosis(command)) {
                further.emplace_back(command->name);
            }
        }
    }
    text += isWhole ? "  ovw:...                runs a command of the application\n"
                    : WriteFlow("Also: ", further, width) +
                          "Type help and a command to learn more of it, or help all.\n";
    // The closing hint follows what is open, not how much help was asked for.
    return session.Say(text +
                       (Session::GetForm()
                            ? "A field or a button goes by its name or its number."
                            : "A ROW is a number or a name, such as East:Shop; #12 is always "
                              "the number and \"12\" the name."));
}

bool Quit(Session& session, const std::string&) { return session.Quit(); }

Offers OfferAll(Session&, const std::string& typed) { return {typed, {"all"}}; }

// Offers "all" besides the names of the commands, since Help takes both.
Offers OfferCommands(Session&, const std::string& typed) {
    Offers offers{typed, {"all"}};
    for (const Command* command : AllCommands()) offers.words.emplace_back(command->name);
    return offers;
}

using enum Command::Place;
// Each entry gives place, name, arguments, help, example, the function to run and, where there are
// words to offer, the function that offers them. Arguments and example are empty strings where
// there are none, never null, since Describe and HelpWithCommand read them unchecked.
const Command commands[] = {
    {inLists, "cleanup", "LIST", "deletes the entries of a list that nothing uses",
     "cleanup Class List", CleanUp, OfferLists},
    {inLists, "verify", "[LIST]", "looks for damaged entries in a list, or in all",
     "verify Item List", Verify<false>, OfferLists},
    {inLists, "repair", "[LIST]", "does the same, and mends what can be mended", "repair Item List",
     Verify<true>, OfferLists},
    {anywhere, "prefer", "[NAME [VALUE]]", "shows the preferences, or sets one",
     "prefer Inventory on", Prefer, OfferPreferences},
    {anywhere, "show", "[all]", "shows the form or list again, or all its rows", "show all",
     ShowFront, OfferAll},
    {anywhere, "down", "", "shows what comes next of a long list or form", "", Turn<true>},
    {anywhere, "up", "", "shows what comes before", "", Turn<false>},
    {anywhere, "help", "[COMMAND|all]", "tells what you can type", "help prefer", Help,
     OfferCommands},
    {anywhere, "quit", "", "ends the program", "", Quit},
    {anywhere, "exit", "", "the same", "", Quit},
};

}  // namespace

Commands CompanyCommands() { return commands; }
