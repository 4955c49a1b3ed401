// To-dos: notes with a day and a mark, their clean-up, and printing them.
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "lists/small/el_ctodo.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "tests/lists/lists.h"

// Checks to-do notes from storing and sorting to searching, cleaning up, marking, editing,
// upgrading and printing. Most tests store notes through Add with a day in May 2026 and a done
// mark, then look at the list, at a fresh CToDo or at what was printed. Tests of the list window
// send the list ELMSG_FILL_HELP_INFO before they build the window. PrinterTest builds on the same
// helpers and puts its own lp command first in PATH, so printed text lands in a file that the
// tests read.
class ToDoTest : public ListTest {
  protected:
    // Hides the Add of ListTest, which is why tests that need just a note with default values call
    // ListTest::Add by its full name.
    static int Add(const char* note, DateType32 remindDate, bool done) {
        CToDo toDo(0, featurePlain);
        toDo.SetName(note, CBFunctor0());
        toDo.SetRemindDate(remindDate, CBFunctor0());
        toDo.SetIsDone(done, CBFunctor0());
        EXPECT_EQ(toDo.Save(), Result::ok);
        return toDo.GetRecNum();
    }
    static constexpr DateType32 Day(int day) { return {static_cast<std::uint8_t>(day), 5, 2026}; }
};

// The note has 5000 characters, of which 4095 are kept, leading spaces included. GetName fills the
// buffer of 132 with 131 characters and the terminator, yet returns the longer text.
TEST_F(ToDoTest, KeepsLongNotes) {
    EXPECT_EQ(CToDo(newRecNum, featurePlain).GetRemindDate(), GetSystemDate());
    const std::string note = "  " + std::string(4998, 'x');
    const int toDo = ListTest::Add<CToDo>(note.c_str());
    Reopen();
    const CToDo stored(toDo, featurePlain);
    char name[132], whole[4096];
    EXPECT_EQ(stored.GetName(name), note.substr(0, 4095));
    EXPECT_EQ(name, note.substr(0, 131));
    stored.GetDesc(whole);
    EXPECT_EQ(whole, note.substr(0, 4095));
    EXPECT_EQ(stored.GetRemindDate(), GetSystemDate());
    EXPECT_EQ(ListTest::Add<CToDo>(note.c_str()), toDo + 1) << "two notes may say the same";
    // Deleting by record works although another note has the same text.
    EXPECT_TRUE(CToDo(toDo, featurePlain).DeleteElement());
}

// Notes are sorted by day, and those of the same day by text: Again comes before later though it
// was added after it. A done mark doesn't move a note, and the order is the same after reopening.
TEST_F(ToDoTest, StandsInTheOrderOfTheDays) {
    Add("later", Day(20), false);
    Add("first", Day(10), true);
    Add("Again", Day(20), false);
    EXPECT_EQ(Names(GetToDoListPtr()), "first Again later");
    Reopen();
    EXPECT_EQ(Names(GetToDoListPtr()), "first Again later");
}

TEST_F(ToDoTest, IsFoundByItsNoteWhateverItsDay) {
    // Sorted by day, these texts are out of alphabetical order, so a search that took the list to
    // be sorted by text would miss some.
    const char* notes[] = {"e", "c", "a", "d", "b"};
    for (int day = 1; day <= 5; ++day) Add(notes[day - 1], Day(day), false);
    for (int day = 1; day <= 5; ++day) {
        CToDo found(featurePlain);
        ASSERT_TRUE(found.StringToItem(notes[day - 1], searchExact, 0));
        // Points into found, so it is good just as long as found lives.
        const DateType32* remindDate = &found.GetRemindDate();
        EXPECT_EQ(*remindDate, Day(day));
    }
}

TEST_F(ToDoTest, AnObjectOfTheWindowAppliesOnlyWithoutANote) {
    GetToDoListPtr()->Send(ELMSG_FILL_HELP_INFO);
    EdListWindow window(GetToDoListPtr(), 0, nullptr);
    window.Select(Add("bank", Day(1), false));
    EXPECT_FALSE(window.m_objectsEnabled.at(7));
    window.Select(0);
    EXPECT_TRUE(window.m_objectsEnabled.at(7));
}

// The search date is shared by all to-dos and is read when SetSearchKey is called, not when the
// object is made. Both objects exist before the date is dropped, yet plain gets today's date and
// no mark.
TEST_F(ToDoTest, BeginsWithWhatWasSoughtFor) {
    CToDo::SetSearchDate(Day(3), true);
    CToDo found(0, featurePlain), plain(0, featurePlain);
    found.SetSearchKey("bank");
    // Without this, the date and mark would also go to plain and stay set for later searches.
    CToDo::SetNoSearchDate();
    plain.SetSearchKey("bank");
    EXPECT_STREQ(found.GetName(), "bank");
    EXPECT_EQ(found.GetRemindDate(), Day(3));
    EXPECT_TRUE(found.GetIsDone());
    EXPECT_EQ(plain.GetRemindDate(), GetSystemDate());
    EXPECT_FALSE(plain.GetIsDone());
}

// A note goes if it is done and its day isn't after the given one. With the 15th as the limit,
// past and today go, ahead stays for its date and open for its missing mark.
TEST_F(ToDoTest, ACleanUpTakesWhatIsDoneAndPast) {
    Add("open", Day(1), false);
    Add("past", Day(14), true);
    Add("today", Day(15), true);
    Add("ahead", Day(16), true);
    // A purge that names another list leaves all four notes alone.
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_SHIP}, Day(15)));
    EXPECT_EQ(GetToDoListPtr()->GetTotUsed(), 4);
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_TODO}, Day(15)));
    EXPECT_EQ(Names(GetToDoListPtr()), "open ahead");
}

// The command flips the mark. Three attempts are then refused, for another user's lock, a missing
// folder and an approver's veto, and the mark must stay as it was through all of them.
TEST_F(ToDoTest, IsMarkedAsDoneFromTheList) {
    constexpr int changeDone = 5011;
    const int bank = Add("bank", Day(1), false);
    GetToDoListPtr()->Send(ELMSG_FILL_HELP_INFO);
    EdListWindow window(GetToDoListPtr(), 0, nullptr);
    window.m_selected = bank;
    EXPECT_TRUE(window.DoCommand(changeDone));
    EXPECT_TRUE(CToDo(bank, featurePlain).GetIsDone());

    // Another user edits some to-do: the list can't be locked.
    const int other = Add("other", Day(1), false);
    OtherUser ben(path);
    // The lock is on another note than the selected one, and still stops the change.
    const DBMgr::LockKey lock{DBMgr::LockKind::write, OvEnumerations::EL_TODO, other};
    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    window.DoCommand(changeDone);
    EXPECT_TRUE(CToDo(bank, featurePlain).GetIsDone());
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
    // Has to go before the next step, or Ben's lock could be the reason for that refusal too.
    ben.locks->Release(lock);

    // Nor can it be where the others couldn't see the lock, which is no other user's fault.
    std::filesystem::rename(path + "-users", path + "-away");
    window.DoCommand(changeDone);
    EXPECT_NE(LastMessage().find("was moved"), std::string::npos);
    // Put back so that the commands below can lock again and fail or succeed for their own
    // reasons.
    std::filesystem::rename(path + "-away", path + "-users");

    struct Refusal : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            // Vetoes this one action and leaves the status of others untouched.
            if (asked->m_action == ApproveDataEdListElement::changeDone)
                status = Util::Status(-1, "");
        }
    };
    {
        // The veto lasts as long as this object, so the block ends before the command is tried
        // again.
        const Refusal refusal;
        window.DoCommand(changeDone);
        EXPECT_TRUE(CToDo(bank, featurePlain).GetIsDone());
    }
    // The mark is still set from the first command, so this one clears it.
    EXPECT_TRUE(window.DoCommand(changeDone));
    EXPECT_FALSE(CToDo(bank, featurePlain).GetIsDone());
}

TEST_F(ToDoTest, IsEditedInTheFormThatTheApplicationOpens) {
    // Without a form opener there is no form to edit in.
    EXPECT_EQ(EdListDoEdit(GetToDoListPtr(), 0, 0), nullptr);
    EdListSetFormOpener(GetToDoListPtr(), CreateEditForm<CToDo>);
    FormWinTag* form = EdListDoEdit(GetToDoListPtr(), 0, 0);
    ASSERT_TRUE(form);
    EXPECT_FALSE(form->Find(ToDoForm::printButton)->shown);
    // A click that returns true here stored nothing: the message asks for the text and the focus
    // goes to its field. Once the text is entered, OK returns false and record 1 exists.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "Enter the text of the note.");
    EXPECT_EQ(form->focus, 14301);
    EXPECT_EQ(form->Enter(14301, "bank"), Result::ok);
    EXPECT_EQ(form->Enter(14303, "05/12/2026"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(CToDo(1, featurePlain).GetRemindDate(), Day(12));
    // The opener belongs to the list and not to the form, so it is taken off again for whatever
    // uses the list next.
    EdListSetFormOpener(GetToDoListPtr(), nullptr);
}

TEST_F(ToDoTest, UpgradesTheNotesOfOlderFiles) {
    // Taken before the upgrade, so the time stamp the upgrade gives can't be earlier.
    const std::int32_t now = GetOVSystemTime();
    ToDoType note;
    std::strcpy(note.name, "bank");
    note.remindDate = Day(7);
    note.hidden = 1;
    SetVersion(30);
    StoreOld(OvEnumerations::EL_TODO, 1, CToDo::oldLayout, note);
    Reopen();
    CToDo oldest(1, featurePlain);
    EXPECT_STREQ(oldest.GetName(), "bank");
    EXPECT_EQ(oldest.GetRemindDate(), Day(7));
    // The same layout serves both versions, but the hidden mark is dropped from version 30 and
    // kept from version 109.
    EXPECT_FALSE(oldest.GetIsHidden());
    EXPECT_GE(oldest.GetTimeStamp(), now);

    SetVersion(109);
    StoreOld(OvEnumerations::EL_TODO, 2, CToDo::oldLayout, note);
    Reopen();
    EXPECT_TRUE(CToDo(2, featurePlain).GetIsHidden());
}

// A printer that keeps what it gets.
class PrinterTest : public ToDoTest {
  protected:
    // The script copies its input to the paper file, needs execute permission to be run, and is
    // found first because its folder leads PATH.
    PrinterTest() {
        const std::string command = folder / "lp";
        std::ofstream(command) << "#!/bin/sh\ncat >'" << paper << "'\n";
        std::filesystem::permissions(command, std::filesystem::perms::owner_all);
        setenv("PATH", ((folder / ".") + ":" + m_before).c_str(), true);
    }
    // PATH belongs to the whole process, so later tests would otherwise look in this folder too.
    ~PrinterTest() override { setenv("PATH", m_before.c_str(), true); }

    // What is printed below title and header.
    std::string Print(const std::string& note) {
        CToDo toDo(Add(note.c_str(), Day(7), true), featurePlain);
        // The script overwrites the file each time, so one case never sees the text of another.
        // Reading it right away relies on lp having finished when this returns.
        toDo.UserAction(CToDo::print, nullptr);
        std::stringstream printed;
        printed << std::ifstream(paper).rdbuf();
        const std::string header =
            "To Do Note\n\nRemind me on: 05/07/2026\nDone: Yes\nInactive: No\n\n";
        EXPECT_TRUE(printed.str().starts_with(header)) << printed.str();
        // The smaller length keeps substr from throwing when less than the header was printed, so
        // the test fails with a readable comparison.
        return printed.str().substr(std::min(header.size(), printed.str().size()));
    }

    const std::string paper = folder / "paper";

  private:
    // Read while the members are set up, before the constructor's body changes PATH.
    const std::string m_before = std::getenv("PATH");
};

// A line holds 76 characters. The three kinds of line break each count as one, and a break at the
// end adds no empty line. Spaces where a line is broken are dropped, so 4095 spaces print as one
// line of 76.
TEST_F(PrinterTest, BreaksTheNoteIntoLines) {
    // One short of a full line: with one more letter it still fits, but after "a " it would need
    // 77 and moves to the next line. Two of them joined make a word of 150, which is cut after 75.
    const std::string word(75, 'w');
    const struct {
        std::string note, printed;
    } cases[] = {
        {"one\r\n\r\ntwo\nthree", "one\n\ntwo\nthree\n"},
        {"ends with a break\r\n", "ends with a break\n"},
        {"a\rb", "a\nb\n"},
        {std::string(76, 'w'), std::string(76, 'w') + "\n"},
        {word + "w  next", word + "w\nnext\n"},
        {"a " + word + " next", "a\n" + word + "\nnext\n"},
        {word + word, word + "\n" + word + "\n"},
        {std::string(4095, ' '), std::string(76, ' ') + "\n"},
    };
    for (const auto& c : cases) EXPECT_EQ(Print(c.note), c.printed) << c.note;
}

TEST_F(PrinterTest, PrintsTheListAsItsWindowShowsIt) {
    Add("taxes", Day(9), false);
    // Added last but printed first, for its earlier day. The line break becomes a space so that
    // the note stays on one row.
    Add("call\nthe bank", Day(7), false);
    GetToDoListPtr()->Send(ELMSG_FILL_HELP_INFO);
    EXPECT_TRUE(EdListWindow(GetToDoListPtr(), 0, nullptr).DoCommand(menuPrintList));
    std::stringstream printed;
    printed << std::ifstream(paper).rdbuf();
    const std::string text = printed.str();
    EXPECT_TRUE(text.starts_with("To Do List\n\n")) << text;
    EXPECT_NE(text.find("05/07/2026   call the bank\n"), std::string::npos) << text;
    EXPECT_TRUE(text.ends_with("05/09/2026   taxes\n")) << text;
}

TEST_F(PrinterTest, SaysSoWithoutAPrinter) {
    // Takes away the script that the constructor made, so that printing has to end in a message.
    std::filesystem::remove(folder / "lp");
    CToDo toDo(Add("bank", Day(7), true), featurePlain);
    PrintToDoNote(&toDo);
    EXPECT_NE(LastMessage().find("can't be printed"), std::string::npos);
}
