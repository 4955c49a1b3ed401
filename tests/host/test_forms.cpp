// Every kind of object that a form can have, at the terminal.
#include "platform/basekit/resources.h"
#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table_source.h"
#include "platform/formsmith/wizard.h"
#include "platform/webpane/browser.h"
#include "tests/host/typist.h"

namespace {

// The forms as TOML text, ended by a pair of null pointers. Tabs 21 and 22 of form 1 show forms 2
// and 3 as their pages, and next = 7 leads the wizard from form 6 to form 7. The ids must agree
// with the bindings in Fill and GetColumns. Columns 41 and 42 occur in both tables, so a column id
// need be unique only within its table.
const EmbeddedFile files[] = {{"trip.toml", R"(
[form.1]
title = "Trip"
objects = [
    {id = 10, kind = "text", caption = "&Name ", length = 5, help = "Who travels."},
    {id = 11, kind = "text", caption = "Name on Ticket"},
    {id = 12, kind = "check", caption = "Stay in"},
    {id = 13, kind = "combo", beside = true},
    {kind = "label", caption = "Back after"},
    {id = 14, kind = "number", beside = true},
    {kind = "label", caption = "days.", beside = true},
    {kind = "label", caption = 'Ask <a href="https://example.org/visa">about visas</a> early.'},
    {id = 15, kind = "button", picture = "pencil", toolTip = "Rename"},
    {id = 20, kind = "tabs"},
    {id = 21, kind = "tab", caption = "&Costs", page = 2},
    {id = 22, kind = "tab", caption = "&Packing Lists", page = 3},
]
[form.2]
objects = [{id = 30, kind = "popup", caption = "Pace", picklist = 1}]
[form.3]
objects = [
    {id = 40, kind = "table", caption = "Clothes", columns = [
        {id = 41, kind = "text", caption = "Thing"}, {id = 42, kind = "check", caption = "Packed"}]},
    {id = 45, kind = "table", caption = "Papers", columns = [
        {id = 41, kind = "text", caption = "Thing"}, {id = 42, kind = "check", caption = "Packed"}]},
]
[picklist.1]
0 = "Slow and steady"
1 = "Fast"
2 = "Faster"

[form.5]
title = "Booking"
[form.6]
title = "How far?"
next = 7
objects = [{id = 60, kind = "number", caption = "Miles"}]
[form.7]
title = "Where to stay"
objects = [{id = 70, kind = "text", caption = "Hotel"}]

[form.8]
title = "Seat"
objects = [
    {id = 80, kind = "check", caption = "Window", bold = true},
    {kind = "label", caption = "if free", dim = true, beside = true},
    {kind = "label", picture = "seat map"},
    {id = 81, kind = "button", picture = "pencil", bold = true},
]
)"},
                              {nullptr, nullptr}};
// Must stay below the array it reads, since objects in one source file are initialised in the
// order in which they are defined.
ResourceModule module{files};

struct Thing {
    std::string name;
    int isPacked = 0;
};

// Feeds a form's table from a plain vector. Both Clothes and Papers use it, since their columns
// have the same ids, and a test can fill the rows beforehand and look at them afterwards.
struct Things final : TableSource<Thing> {
    int GetRowCount() override { return static_cast<int>(rows.size()); }
    // There is no range check here, so the caller must keep row below GetRowCount. Inserting or
    // deleting a row can invalidate a reference that was handed out earlier.
    Thing& RowAt(int row) override { return rows[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{41, Cell(&Thing::name)}, {42, Cell(&Thing::isPacked)}};
    }
    // The count is ignored: each call adds exactly one empty row in front of the given one, and a
    // row equal to the size appends. The comma drops the iterator that emplace returns and answers
    // true.
    bool OnInsertRows(int row, int) override { return rows.emplace(rows.begin() + row), true; }
    bool OnDeleteRows(int row, int) override { return rows.erase(rows.begin() + row), true; }
    void OnRowOpened(int row) override { opened = rows[row].name; }

    std::vector<Thing> rows;
    std::string opened;
};

// The dialog behind form 1. Its members are the storage that Fill binds to the form, so a test can
// preset them before the form opens and read them after it has closed.
struct Trip final : Dialog {
    static constexpr short stayBox = 12, townField = 13, renameButton = 15;

    // Applies the rule for the town field before anything has changed. Without this call the field
    // would be open at the start although Stay in is unchecked. The argument makes no difference,
    // because OnChanged looks at stays and not at the object.
    void OnReady() override { OnChanged(stayBox); }
    void OnChanged(short) override { Enable(m_form, stays != 0, townField); }
    FormClickReturnType OnClicked(short object) override {
        // The comparison is worked out first and adds 1 or 0, so this counts the presses of button
        // 15. Every button gets clickGoOn, so the dialog itself holds none of them back.
        renamed += object == renameButton;
        return clickGoOn;
    }

    std::string name, ticket, town;
    int stays = 0, days = 0, pace = 0, renamed = 0;
    ComboBox towns;
    Things clothes, papers;
};

class TerminalForms : public TerminalTest {
  protected:
    TerminalForms() {
        trip.towns.AddItem(1, "Lisbon");
        trip.towns.AddItem(2, "Lima");
    }
    // Answers the button that closed the form.
    short Fill(const std::string& lines) {
        Prepare(lines);
        const Session session(terminal);
        // The session has to exist while the form runs, and it ends when this function returns.
        // The bindings also cover ids 30, 40 and 45, which lie on the pages of the two tabs. The
        // town has two targets, the text and the combo box that offers the choices.
        return trip.RunModal(&module, 1, nullptr,
                             {{10, &trip.name},
                              {11, &trip.ticket},
                              {12, &trip.stays},
                              {13, &trip.town, &trip.towns},
                              {14, &trip.days},
                              {30, &trip.pace},
                              {40, &trip.clothes},
                              {45, &trip.papers}});
    }
    Trip trip;
};

TEST_F(TerminalForms, ShowsEveryObjectWithinTheWidth) {
    typist.size = {40, 24};
    trip.ticket = "A name that is far too long for one line";
    Fill("cancel");
    EXPECT_EQ(typist.seen,
              "Trip\n"
              "   1  Name:\n"
              "   2  Name on Ticket: A name that is far\n"
              "      too long for one line\n"
              "   3  [ ] Stay in\n"
              "   4  Stay in: (can't be changed)\n"
              "   5  Back after [0] days.\n"
              "      Ask about visas early.\n"
              "Tabs: [Costs]  Packing Lists\n"
              "   6  Pace: Slow and steady\n"
              "Buttons: [7] about visas  [8] Rename\n"
              "         [9] OK  [10] Cancel\n"
              "> cancel\n");
}

// The codes are the usual terminal sequences: 1 for bold, 2 for dim, and an empty one to end the
// style. A picture that can't be pressed stands in round brackets. The pencil button has no
// toolTip here, so the picture's name serves as its caption, whereas in form 1 the same picture
// reads Rename.
TEST_F(TerminalForms, ShowsStylesAndTheNamesOfPictures) {
    typist.hasStyles = true;
    Prepare("cancel");
    const Session session(terminal);
    int window = 0;
    Dialog().RunModal(&module, 8, nullptr, {{80, &window}});
    for (const char* seen : {"\033[1m[ ] Window\033[m \033[2mif free\033[m\n", "      (seat map)\n",
                             "[2] \033[1mpencil\033[m"}) {
        EXPECT_TRUE(Has(typist.seen, seen));
    }
}

TEST_F(TerminalForms, TakesNamesAndNumbersLoosely) {
    std::string page;
    // Takes the place of a browser: the lambda stores the address and then answers ok.
    SetBrowserWindow([&](const std::string& address) { return page = address, Result::ok; });
    // Stay in must be checked before the town can be set. The longer caption wins, so Name on
    // ticket goes to field 2 and is not taken as a value for Name. Both press ren and press 8 mean
    // the Rename button, hence the count of 2, and 9 is OK.
    EXPECT_EQ(Fill("set name: Ann; set Name on ticket Ann Lee; check stay; set Stay in Lima; "
                   "set Back 12; set Pace fast; press ren; press 8; press about visas; press 9"),
              buttonOK);
    // The lambda holds a reference to the local string, so it must be taken out before the string
    // goes out of scope.
    SetBrowserWindow({});
    EXPECT_EQ(trip.name + "|" + trip.ticket + "|" + trip.town, "Ann|Ann Lee|Lima");
    EXPECT_EQ(trip.towns.GetCurrentSelectionId(), 2);
    EXPECT_EQ(trip.days, 12);
    EXPECT_EQ(trip.pace, 1);
    EXPECT_EQ(trip.renamed, 2);
    EXPECT_EQ(page, "https://example.org/visa");
}

// Each case fills a new form and cancels it, so a refused line has to leave the form open for the
// cancel. Annabel has 7 letters where length allows 5. The letters fa begin both Fast and Faster,
// so all the choices are listed, and Na begins two captions, so the question names both fields.
TEST_F(TerminalForms, SaysWhatWouldWork) {
    const std::pair<std::string, std::string> cases[] = {
        {"set Name Annabel", "At most 5 characters fit here; this text has 7."},
        {"set Stay in Lima", "Type check Stay in first."},
        {"set Pace fa", "  Slow and steady  Fast             Faster"},
        {"set Nome x", "1 (Name), 2 (Name on Ticket)"},
        {"set 3 x", "Type check Stay in."},
        {"press 1", "8 (Rename)"},
        {"back", "This form has no Back. Type press and"},
        {"tab Food", "Costs or Packing Lists"},
        {"cell 1 1 x", "no table"},
        {"new", "Finish this form first"},
        {"ovw:display_edlist?ListType=7", "Finish this form first"},
        {"explain Name", "Who travels. It takes 5 characters."},
        {"set Na x", "Which field do you mean: 1 (Name) or 2 (Name on Ticket)?"},
        {"help explain", "explain FIELD"},
        {"help cell", "For example: cell new Item Hinge\n"},
        {"help fly", "There is no command \"fly\""},
    };
    SitDown();
    for (const auto& [line, answer] : cases) {
        Fill(line + "; cancel");
        EXPECT_TRUE(Has(After(line), answer));
    }
}

// Unlike the list address among the cases above, this one may run while a form is open. The first
// cancel closes the window it opened, show then finds Trip underneath, and the second cancel
// closes that.
TEST_F(TerminalForms, RunsTheCommandsThatAreMadeForModalForms) {
    Fill("ovw:item_availability_dialog; cancel; show; cancel");
    EXPECT_TRUE(Has(After("ovw:item_availability_dialog"), "Current Availability"));
    EXPECT_TRUE(Has(After("show"), "Trip\n"));
}

TEST_F(TerminalForms, WorksInEachOfSeveralTables) {
    // Only the names are given, so isPacked keeps its default of 0 in both rows.
    trip.clothes.rows = {{"Hat"}, {"Rain coat"}};
    // The first remove is refused because the page has two tables and none is chosen yet. In
    // Papers, Visa is entered as a new row, and insert 1 then pushes it down to make room for
    // Passport. Back in Clothes, a row can be named by its text and a column by the beginning of
    // its title.
    Fill(
        "tab pack; remove 1; table Papers; cell new Thing Visa; cell 1 Packed yes; insert 1; "
        "cell 1 1 Passport; table 1; remove Hat; "
        "cell Rain coat Pack yes; edit Rain coat; ok");
    EXPECT_TRUE(Has(After("remove 1"), "Type table and Clothes or Papers first."));
    EXPECT_TRUE(Has(After("edit Rain coat"),
                    "      Table 2: Papers\n"
                    "        Thing     Packed\n"
                    "     1 *Passport  No\n"
                    "     2  Visa      Yes\n"));
    EXPECT_EQ(trip.clothes.rows.size(), 1u);
    EXPECT_EQ(trip.clothes.opened, "Rain coat");
    EXPECT_TRUE(trip.clothes.rows.front().isPacked);
}

// One step down shows rows 9 to 16, so a page holds eight rows on this screen. Selecting row 30
// must bring it into view without any further paging.
TEST_F(TerminalForms, TurnsThePagesOfALongTable) {
    SitDown();
    for (int i = 1; i <= 30; ++i) trip.papers.rows.push_back({"Form " + std::to_string(i)});
    Fill("tab Packing Lists; table 2; down; select 30; cancel");
    EXPECT_TRUE(Has(After("down"), "Rows 9 to 16 of 30."));
    EXPECT_TRUE(Has(After("select 30"), "30 *Form 30"));
}

// Each pair of braces holds the line as it stands after the tab key. Slow and steady is the one
// choice with s, so it is completed whole. Fast is a choice already but also begins Faster, so
// both are listed. Lisbon and Lima share no more than li, so nothing is added until lis decides.
// Checking field 3 first opens field 4.
TEST_F(TerminalForms, CompletesFieldsButtonsAndChoices) {
    SitDown();
    Fill(
        "se\t; set pa\t; set Pace s\t; set Pace Fast\t; check 3; set Stay in li\t; set 4 lis\t; "
        "set Name o\t; press r\t; tab p\t; cancel");
    for (const char* seen :
         {"{se}\n  set      select", "{set Pace }", "{set Pace Slow and steady}",
          "{set Pace Fast}\n  Fast    Faster", "{set Stay in li}\n  Lisbon  Lima", "{set 4 Lisbon}",
          "{set Name on Ticket }", "{press Rename}", "{tab Packing Lists}"}) {
        EXPECT_TRUE(Has(typist.seen, seen));
    }
}

TEST_F(TerminalForms, AsksToTryAgainWhatAnotherFormHasCompleted) {
    struct Booking final : Dialog {
        FormClickReturnType OnClicked(short button) override {
            // OK is refused until the window box has been checked, and other buttons pass. After
            // form 8 closes the answer is clickStay in any case, so OK has to be pressed again
            // even when the form has just supplied what was missing.
            if (button != buttonOK || hasWindow) return clickGoOn;
            OVWarnMsgO("Choose a seat first.");
            Dialog().RunModal(&module, 8, nullptr, {{80, &hasWindow}});
            return clickStay;
        }
        int hasWindow = 0;
    } booking;
    // The first ok brings the warning and form 8, the second closes form 8 with the box checked,
    // and the third closes the booking. As the other form has put things right, the advice is to
    // try again and not to change a field here.
    Prepare("ok; check Window; ok; ok");
    const Session session(terminal);
    EXPECT_EQ(booking.RunModal(&module, 5, nullptr, {}), buttonOK);
    EXPECT_TRUE(Has(typist.seen, "Choose a seat first."));
    EXPECT_TRUE(Has(typist.seen, "and try again"));
    EXPECT_FALSE(Has(typist.seen, "Change what it objects to"));
}

TEST_F(TerminalForms, WalksThroughAWizard) {
    struct Booking final : CWizardIF {
        short GetFirstPane() override { return 6; }
        // The reply to the question isn't used: whether the pane may be left depends on miles
        // alone. With 0 miles Next is refused, with 40 it passes silently, and with 50 it passes
        // after asking.
        bool OnValidatePane(short pane) override {
            if (pane == 6 && miles == 50) OVConfirmMsgO("Booking", "Go by train?");
            return miles > 0;
        }
        int miles = 0;
        std::string hotel;
    } booking;
    Prepare(
        "ok; next; set Miles 40; press Next; set Hotel Ritz; back; set 1 50; press 3; press "
        "Finish");
    const Session session(terminal);
    EXPECT_TRUE(
        Wizard(&module, 5, nullptr, &booking, {{60, &booking.miles}, {70, &booking.hotel}}));
    EXPECT_EQ(booking.miles, 50);
    EXPECT_EQ(booking.hotel, "Ritz");
    EXPECT_TRUE(Has(After("press Finish"), "\"No\".\n  (line 8: press 3)\nBooking\n"));
    EXPECT_TRUE(Has(After("ok"), "Type press and \"Next\" or \"Cancel\"."));
    EXPECT_TRUE(Has(After("next"), "The form stays open."));
    EXPECT_TRUE(Has(After("press Next"), "Where to stay\n   1  Hotel:"));
    EXPECT_TRUE(
        Has(After("back"), "How far?\n   1  Miles: 40\nButtons: [2] Back (not now)  [3] Next"));
}

// With 14 rows the form doesn't fit on the screen at once. A newly opened form must begin with its
// title, while a change in the table must show the changed row, wherever in the form it lies.
TEST_F(TerminalForms, ShowsWhereSomethingHasChangedInALongForm) {
    SitDown(80, 14);
    Type(
        "open Items; new Subtotal; set Item Name Sum; ok; new Group; set 2 Kit; down; cancel; "
        "new Group; cell new Item Sum; cancel");
    EXPECT_TRUE(After("new Group").starts_with("New Item\n")) << After("new Group");
    EXPECT_TRUE(Has(After("cell new Item Sum"), "1 *Sum"));
}

// Whoever takes the text may be slow, and the company file would be read all that time.
TEST_F(TerminalForms, ReadsAReportToItsEndBeforeItWritesAny) {
    terminal.ShowReport({"Trips", [&](std::size_t, std::size_t, const ScreenReport::Take& take) {
                             take("Oslo\n", 1);
                             // If rows were passed on as they came, Oslo would already be on the
                             // screen here.
                             EXPECT_EQ(typist.seen, "");
                             take("Rome\n", 2);
                         }});
    EXPECT_EQ(typist.seen, "Trips:\nOslo\nRome\n");
}

// Two of eight steps make 25%. The three equal calls leave a single entry, so an unchanged text
// isn't written again. Once canStop is set the text changes and the call returns false, which
// tells the worker to stop. The null pointer clears the line, seen as the empty brackets.
TEST_F(TerminalForms, ShowsProgressAndPassesOnTheWishToStop) {
    ScreenProgress progress{"Sorting", 8, 2};
    for (int step = 0; step < 3; ++step) EXPECT_TRUE(terminal.ShowProgress(&progress));
    progress.canStop = true;
    EXPECT_FALSE(terminal.ShowProgress(&progress));
    terminal.ShowProgress(nullptr);
    EXPECT_EQ(typist.seen, "(Sorting 25%)(Sorting 25% (Ctrl-C stops))()");
}

}  // namespace
