// The company's own lists and preferences, at the terminal.
#include <fstream>
#include <sstream>

#include "host/preferences.h"
#include "host/words.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/jobs/job_type_list.h"
#include "lists/small/el_ctodo.h"
#include "platform/choicebook/preference_table.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_search.h"
#include "platform/toolbench/notify.h"
#include "tests/host/typist.h"

namespace {

// The helpers return typed lines that end in a semicolon and a space, so that they can be strung
// together. NewAccount leaves the account's form open, and the ok in Opening closes just the small
// balance form, so the caller still has to save the account.
class TerminalLists : public TerminalTest {
  protected:
    static std::string NewAccount(const std::string& type, const std::string& name) {
        return "open 1; new; check " + type + "; press Continue; set Account Name " + name + "; ";
    }
    static std::string Opening(const std::string& amount) {
        return "press Enter Opening Balance; set Statement Ending Balance " + amount +
               "; set Statement Ending Date 1/31/2026; ok; ";
    }
    static void AddShippingMethods(int count) {
        // Counting from 100 gives every name three digits, so sorting by text keeps the order of
        // the numbers: row 1 is Van 100 and row 100 is Van 199.
        for (int i = 0; i < count; ++i) Add(("Van " + std::to_string(100 + i)).c_str());
    }
    // Leaves the currency list open with the US dollar as home currency, so a test can go straight
    // on with a line such as edit Euro.
    const std::string currencies =
        "open Currencies; prefer UseMultiCurrency on; prefer HomeCurrency usd; ";
};

TEST_F(TerminalLists, NeverTakesAnotherEntryThanTheOneNamed) {
    // The second Shop can be entered at the top level because the first has already moved under
    // East. The rows are then 2026, 3, East, East:Shop, West and West:Shop, which mixes names that
    // look like row numbers with names that occur twice.
    ASSERT_TRUE(
        Type("open Class; new; set 1 East; next; set 1 West; next; set 1 2026; next; set 1 3; "
             "next; set 1 Shop; ok; move Shop under East; new; set 1 Shop; ok; "
             "move Shop under West"))
        << typist.seen;
    const std::pair<std::string, std::string> cases[] = {
        {"Shop", "Type #4 for \"East:Shop\" or #6 for \"West:Shop\"."},
        {"west:shop", "Class List"},
        {"2026", "Class List"},
        {"3", "Type #2 for \"3\" or #3 for \"East\"."},
        {"\"3\"", "Class List"},
        {"#3", "Class List"},
        {"7", "There is no entry \"7\""},
    };
    SitDown();
    std::string selected;
    for (const auto& [row, answer] : cases) {
        Type("select " + row);
        EXPECT_TRUE(Has(After("select " + row), answer));
        // The star follows the row number, so the character before it is the number's last digit,
        // which is enough for six rows. Refused lines show no star and add nothing. What remains
        // is west:shop at 6, 2026 at 1, the quoted 3 at 2 and #3 at 3.
        if (const std::size_t mark = typist.seen.find(" *"); mark != std::string::npos) {
            selected += typist.seen[mark - 1];
        }
    }
    EXPECT_EQ(selected, "6123");

    // Bank is the type of the account and not its name, so it must not be taken for an entry. Once
    // Checking is inactive it is out of the list, and the refusal to edit it points to hidden.
    Type(NewAccount("Bank", "Checking") +
         "ok; inactive Bank; inactive Checking; edit Checking; hidden");
    EXPECT_TRUE(Has(After("inactive Bank"), "There is no entry \"Bank\""));
    EXPECT_TRUE(Has(After("edit Checking"), "Type hidden"));
    EXPECT_TRUE(Has(After("hidden"), "inactive\n"));
}

// Searching for 101 hides the selected Van 100, so a bare inactive must not act on it. In the
// second script Van 101 leaves the list by becoming inactive, and the menu then has no entry to
// delete.
TEST_F(TerminalLists, MeansNoSelectedEntryThatIsOutOfSight) {
    AddShippingMethods(2);
    EXPECT_FALSE(Type("open 7; select Van 100; find 101; inactive; find"));
    EXPECT_TRUE(Has(After("inactive"), "select one first"));
    EXPECT_TRUE(Has(After("find"), "Van 100\n"));
    EXPECT_FALSE(Type("inactive Van 101; menu Delete"));
    EXPECT_TRUE(Has(After("menu Delete"), "Select an entry first"));
}

TEST_F(TerminalLists, TakesBackOnlyWhatItShows) {
    ASSERT_TRUE(
        Type("open Vendors; new; set VENDOR NAME Mill; ok; edit Mill; set VENDOR NAME Oak; ok"))
        << typist.seen;
    // The change was made in the vendor list, so undo in any other list refuses and names the
    // place. The change isn't lost by that: back in the vendor list, the same command still works.
    for (const char* other : {"open 7; undo", "open Customers; undo"}) {
        EXPECT_FALSE(Type(other));
        EXPECT_TRUE(Has(After("undo"), "The last change was made in \"Vendor"));
    }
    EXPECT_TRUE(Type("open Vendors; undo"));
    EXPECT_TRUE(Has(After("undo"), "Mill"));
    // A deletion can be taken back as well, but there is just one step. The rename before it has
    // already been undone, so the second undo finds nothing.
    EXPECT_TRUE(Type("delete Mill; Yes; undo"));
    EXPECT_TRUE(Has(After("undo"), "Mill"));
    EXPECT_FALSE(Type("undo"));
    EXPECT_TRUE(Has(After("undo"), "There is nothing to take back"));
    // It has left the list in which it was changed.
    EXPECT_FALSE(
        Type("open Other Names; new; set Name Otto; ok; edit Otto; press Change Type; check "
             "Vendor; ok; Yes; Save; undo"));
    EXPECT_TRUE(Has(After("undo"), "change of a name's type can't be taken back"));
}

TEST_F(TerminalLists, OpensTheNamesOfEachType) {
    // Neither person is known yet, and Orva Add enters each as a new name. Both end up under Other
    // Names, which is why that list and the Name List count 2 while the customers show neither.
    ASSERT_TRUE(
        Type("open Sales Rep; new; set 1 Ann Lee; Orva Add; next; set 1 Bob Ray; Orva Add; ok"))
        << typist.seen;
    EXPECT_TRUE(Type("lists; open Other Names; open Customer"));
    EXPECT_TRUE(Has(After("lists"), "Name List (2)"));
    EXPECT_TRUE(Has(After("lists"), "Other Names (2)"));
    EXPECT_TRUE(Has(After("open Other Names"), "Bob Ray"));
    EXPECT_TRUE(Has(After("open Customer"), "Customer:Job List"));
    EXPECT_FALSE(Has(After("open Customer"), "Bob Ray"));
}

TEST_F(TerminalLists, OnlyReadsAListThatHasNoWindow) {
    for (const char* name : {"Repair", "Roofing"}) {
        // This list has no window in which to type an entry, so the records are made through the
        // list's own factory, with 0 for a new one.
        const auto type = EdListInstantiateClass(GetJobTypeListPtr(), 0, featurePlain);
        ASSERT_EQ(type->SetName(name, {}), Result::ok);
        ASSERT_EQ(type->Save(), Result::ok);
    }
    EXPECT_TRUE(Type("lists; open Job Type"));
    const std::string lists = After("lists");
    const std::size_t heading = lists.find("These have no window");
    // Has to stop the test, because substr would throw if the heading were not found.
    ASSERT_NE(heading, lists.npos);
    EXPECT_TRUE(Has(lists.substr(0, heading), "Sales Rep List (0)"));
    EXPECT_TRUE(Has(lists.substr(heading), "Job Type List (2)"));
    EXPECT_TRUE(Has(After("open Job Type"), "2  Roofing\n  This list has no window"));
    for (const char* change :
         {"new", "delete 1", "move 2 under 1", "indent 2", "outdent 2", "cleanup Job Type"}) {
        EXPECT_FALSE(Type(change));
        EXPECT_TRUE(Has(After(change), "can only be read"));
    }
    // Repair is still allowed in a list that can only be read, unlike the clean-up refused just
    // above.
    EXPECT_TRUE(Type("repair Job Type"));
}

TEST_F(TerminalLists, ReachesWhatOnlyOtherScreensWouldAsk) {
    ASSERT_TRUE(Type("open 1; ask 7; new expense; set Account Name Rent; ok; about; ask 56 0 0"))
        << typist.seen;
    EXPECT_TRUE(Has(After("ask 7"), "40"));
    EXPECT_TRUE(Has(After("ok"), "Expense"));
    EXPECT_TRUE(Has(After("about"), "Description: 41"));
    EXPECT_TRUE(Has(After("ask 56 0 0"), "1"));
    EXPECT_FALSE(Type("open 7; new; set 1 Van; ok; click Van; do Notepad; cancel"));
    EXPECT_TRUE(Has(After("click Van"), "Edit Shipping Method"));
    EXPECT_TRUE(Has(After("do Notepad"), "can't be done in this form"));
    EXPECT_FALSE(Type("ask 61 1"));
    // The command about is typed twice, once in the open form and once for the selected row, so
    // the checks search all that was seen and not the text after one of them.
    ASSERT_TRUE(Type("open 1; edit Rent; set Description Shop; about; ok; select Rent; about"));
    EXPECT_TRUE(Has(typist.seen, "Help anchor: "));
    EXPECT_TRUE(Has(typist.seen, "Major change: no"));
    EXPECT_TRUE(Has(typist.seen, "By both: Rent (Shop)"));
    ASSERT_TRUE(Type("open 14; usable 1; open 7"));
    EXPECT_TRUE(Has(After("usable 1"), "no"));
    EXPECT_FALSE(Type("open 14; action 114"));
    EXPECT_FALSE(Type("new Bank"));
}

TEST_F(TerminalLists, ReachesWhatAnEntryDoesForItsListAlone) {
    // The second target is the company file itself, and writing a dump there has to be refused.
    const std::string dump = "dump " + (folder / "entries.txt"), intoBooks = "dump " + path;
    Add<CToDo>("Call");
    // The action needs a selected entry. It fails here on the bare list and works in the next
    // script once Call is selected.
    EXPECT_FALSE(Type("open 19; action 0"));
    ASSERT_TRUE(Type("select Call; action 0; fields; " + dump)) << typist.seen;
    EXPECT_TRUE(Has(After("action 0"), "X"));
    EXPECT_TRUE(Has(After("fields"), "5 Description: \"Call\""));
    std::stringstream text;
    // Copies the whole file into the string stream. If the dump had not been written, the text
    // would stay empty and the check would fail.
    text << std::ifstream(folder / "entries.txt").rdbuf();
    EXPECT_TRUE(Has(text.str(), "Call"));
    EXPECT_FALSE(Type("open 19; select Call; " + intoBooks));
    ASSERT_TRUE(Type("open 1; new expense; set Account Name Rent; ok; quick Rent")) << typist.seen;
    EXPECT_TRUE(Has(After("quick Rent"), "Rent"));
}

// Of the ten characters in 12-3456789 the last four stay readable, and the six before them, hyphen
// included, become stars. That has to hold for both commands that print a record's contents.
TEST_F(TerminalLists, WritesNoWholeTaxNumberIntoDiagnostics) {
    ASSERT_TRUE(
        Type("open Vendors; new; set 1 Acme; tab Tax Settings; set VENDOR TAX ID 12-3456789; ok"))
        << typist.seen;
    ASSERT_TRUE(Type("select Acme; fields; about")) << typist.seen;
    EXPECT_TRUE(Has(After("fields"), "Tax ID: \"******6789\""));
    EXPECT_TRUE(Has(After("about"), "******6789"));
    EXPECT_FALSE(Has(After("fields"), "12-3456789"));
}

TEST_F(TerminalLists, DoesSomethingWhenAnEntryBecomesInactiveInsteadOfBeingDeleted) {
    // The opening balance gives Till a transaction, so the offer is to make it inactive. Accepting
    // that counts as done and the script succeeds, with Till gone from the rows shown. Cancelling
    // the same question means that nothing was done, and the script fails.
    ASSERT_TRUE(
        Type("open 1; new bank; set Account Name Till; press Enter Opening Balance...; set 1 5; "
             "set 2 1/31/2020; ok; ok; delete Till; Make Inactive; Yes"))
        << typist.seen;
    EXPECT_TRUE(Has(After("Yes"), "Opening Balance Equity"));
    EXPECT_FALSE(Has(After("Yes"), "     1  Till"));
    EXPECT_FALSE(Type("hidden; delete Till; Cancel"));
}

TEST_F(TerminalLists, SavesCorrectedCapitalsAndSaysSoOnlyThen) {
    // The doubled backslash sends the two characters \n to the terminal, which takes them as a
    // line break within the address. The first edit changes nothing but capitals and must still be
    // stored. The last ok follows an edit without changes, and the check looks at that one.
    ASSERT_TRUE(
        Type("open Vendors; new; set Vendor Name Vera; set Main Phone 614-555-0100; "
             "set Shipped From 1 elm st\\nsalem, OR 97301; ok; "
             "edit Vera; set Shipped From 1 Elm St\\nSalem, OR 97301; ok; edit Vera; ok"))
        << typist.seen;
    EXPECT_FALSE(Has(After("ok"), "Saved.")) << "nothing was changed";
    ASSERT_TRUE(Type("details Vera")) << typist.seen;
    EXPECT_TRUE(Has(typist.seen, "614-555-0100"));
    EXPECT_TRUE(Has(typist.seen, "1 Elm St"));
}

TEST_F(TerminalLists, PutsAQuestionAwayWithoutAnAnswer) {
    Add("Van");
    SitDown();
    // The second line is the character that Ctrl-C sends. Either way the question is dropped and
    // Van must still be there.
    for (const char* line : {"cancel", "\003"}) {
        Type(std::string("open 7; delete Van; ") + line);
        EXPECT_EQ(Names(GetShipListPtr()), "Van") << line;
    }
}

TEST_F(TerminalLists, TellsWhatIsMissingWhenNothingIsDone) {
    EXPECT_FALSE(Type("open Templates; menu Duplicate Template"));
    EXPECT_TRUE(Has(typist.seen, "select it first"));
    EXPECT_FALSE(Type("open 7; new; set 1 Van; ok; use Van"));
    EXPECT_TRUE(Has(After("use Van"), "Open a form with a field for this entry first"));
    EXPECT_FALSE(Type("open Name List; new"));
    EXPECT_TRUE(Has(typist.seen, "in this list now"));
    EXPECT_FALSE(Type("open 30; new"));
    EXPECT_TRUE(Has(typist.seen, "preference \"UoMFeature\""));
}

TEST_F(TerminalLists, ReachesWhatNamesTellOtherScreens) {
    ASSERT_TRUE(Type("open Vendors; new; set 1 Acme; ok; select Acme; about")) << typist.seen;
    EXPECT_TRUE(Has(After("about"), "Its place: view 2, level 0, parent 0"));
    EXPECT_TRUE(Has(After("about"), "In drop-downs: Acme | Vendor"));
    EXPECT_TRUE(Has(After("about"), "For other windows: Acme"));
    // All vendors, or all customers, and the first record.
    ASSERT_TRUE(Type("open 2; criteria 4 8; criteria 3 8; criteria 4; criteria 3")) << typist.seen;
    EXPECT_TRUE(Has(After("criteria 4 8"), "8"));
    EXPECT_TRUE(Has(After("criteria 3 8"), "exclude"));
    EXPECT_TRUE(Has(After("criteria 4"), "Acme"));
    EXPECT_FALSE(Has(After("criteria 3"), "Acme"));
}

TEST_F(TerminalLists, ShowsTheProgressOfAMerge) {
    // Giving West the name of an existing class leads to the question whether to merge, and Yes
    // answers it. The empty brackets show the progress line being cleared before Saved is written.
    ASSERT_TRUE(
        Type("open Class; new; set 1 East; next; set 1 West; ok; edit West; set 1 East; "
             "ok; Yes"))
        << typist.seen;
    EXPECT_TRUE(Has(After("Yes"), "(Moving the transactions to the other class...)()Saved."));
}

TEST_F(TerminalLists, ShowsTheNumbersOfAccountsWhileTheyAreUsed) {
    // The number is stored with the account, but it is shown only while the preference is on, so
    // the same row loses it after the switch.
    ASSERT_TRUE(Type("prefer UseANumbers on; " + NewAccount("Bank", "Till") +
                     "set Number 1200; ok; prefer UseANumbers off; show"))
        << typist.seen;
    EXPECT_TRUE(Has(After("ok"), "1200    Till"));
    EXPECT_FALSE(Has(After("show"), "1200"));
}

TEST_F(TerminalLists, ShowsAPersonAScreenfulAndAScriptEverything) {
    AddShippingMethods(100);
    // A script gets all 100 rows on opening, but after a change just the neighbourhood. Van 1505
    // sorts right after Van 150 and so becomes row 52, with 11 rows shown on either side, 41 to
    // 63.
    EXPECT_TRUE(Type("open Ship Via; new; set 1 Van 1505; ok"));
    EXPECT_TRUE(Has(After("open Ship Via"), "     1  Van 100\n"));
    EXPECT_TRUE(Has(After("open Ship Via"), "   100  Van 199\n"));
    EXPECT_TRUE(Has(After("ok"), "Rows 41 to 63 of 101."));

    // A person gets pages of 17 rows. Selecting the last entry shows the final 17, 85 to 101.
    // After row 40 is deleted the page runs from 32 to 48, so the user stays at the same place.
    SitDown();
    Type("show; down; up; select Van 199; delete 40; Yes; find lorry; find; show all");
    const std::pair<std::string, std::string> pages[] = {
        {"show", "Rows 1 to 17 of 101."},  {"down", "Rows 18 to 34 of 101."},
        {"up", "Rows 1 to 17 of 101."},    {"select Van 199", "101 *Van 199\n  Rows 85 to 101"},
        {"Yes", "Rows 32 to 48 of 100."},  {"find lorry", "No entry has the text"},
        {"show all", "     1  Van 100\n"}, {"show all", "   100  Van 199\n"},
    };
    for (const auto& [line, answer] : pages) EXPECT_TRUE(Has(After(line), answer));
    // The report fits on one page, so down turns the list that was shown before it.
    Type("show; report Van 100; down");
    EXPECT_TRUE(Has(After("down"), "Rows 18 to 34 of 100.")) << "the report has one page";
}

TEST_F(TerminalLists, ShowsAPersonTheLatestTransactionsFirstAndAScriptAll) {
    const int van = Add("Van");
    // One invoice for each day from June 1 to June 30, all with the same shipping method. They are
    // written in one transaction, which is committed before the first line is typed.
    DBMgr::DMTransactionHelper transaction;
    for (std::uint8_t day = 1; day <= 30; ++day) {
        MasterType invoice;
        invoice.SetViewType(TVIEW_INVOICE);
        invoice.SetDate({day, 6, 2026});
        invoice.SetShipVia(ElementRef(OvEnumerations::EL_SHIP, van));
        ASSERT_TRUE(invoice.Write());
    }
    ASSERT_OK(transaction.Commit());
    EXPECT_TRUE(Type("open Ship Via; report Van; down"));
    EXPECT_TRUE(Has(After("report Van"), "with Van:\n06/30/2026  Invoice  0.00\n"));
    EXPECT_TRUE(Has(After("report Van"), "\n06/01/2026  Invoice  0.00\n"));

    SitDown();
    // The first page holds the 19 invoices from June 30 back to June 12, the second the other 11,
    // and another down reports the end. After show, down belongs to the list again, which has a
    // single entry and ends at once.
    Type("report Van; down; down; up; show; down");
    EXPECT_TRUE(Has(After("report Van"), "06/12/2026  Invoice  0.00\n  There is more."));
    EXPECT_FALSE(Has(After("report Van"), "06/11/2026"));
    EXPECT_TRUE(Has(typist.seen, "> down\nTransactions with Van:\n06/11/2026"));
    EXPECT_TRUE(Has(typist.seen, "> down\nThis is the end.\n> up\nTransactions with Van:\n06/30"));
    // The line down occurs three times, and After gives the text that follows the last of them.
    EXPECT_TRUE(After("down").starts_with("This is the end.")) << "of the list that was shown";

    Type("report Van");
    // The copy has the same contents but is a different file under the old name, so the
    // replacement can't be noticed from the contents. The report can still be paged to its end
    // before the notice appears.
    std::filesystem::copy(path, path + ".copy");
    std::filesystem::rename(path + ".copy", path);
    Type("down; down");
    EXPECT_TRUE(Has(typist.seen, "> down\nThis is the end.\nbooks.orv has been replaced"));
}

TEST_F(TerminalLists, DropsNoEntryWithoutAWord) {
    // A script can leave an unsaved form behind by quitting or simply by ending. Both count as
    // failures and name the form. It stays open meanwhile, and the cancel below closes it so that
    // the next round begins without one.
    for (const char* end : {"quit", ""}) {
        EXPECT_FALSE(Type(std::string("open 7; new; set 1 Lost; ") + end));
        EXPECT_TRUE(Has(typist.seen, "\"New Shipping Method\" wasn't saved"));
        EXPECT_TRUE(Type("cancel"));
    }
    // Here next saves Kept and opens an empty form, which may be left without complaint. That form
    // is still open for the lines that follow.
    EXPECT_TRUE(Type("new; set 1 Kept; next; quit")) << typist.seen;
    SitDown();
    // Go back, cancel and Ctrl-C each return to the form with its text intact, and next or ok then
    // saves it. Choosing 2 leaves without saving: Lost is missing from the list, and a further set
    // finds no form.
    EXPECT_TRUE(
        Type("set 1 Late; quit; Go back; next; set 1 Later; quit; cancel; next; "
             "set 1 Latest; quit; \003; ok; new; set 1 Lost; quit; 2"));
    EXPECT_FALSE(Type("set 1 Unasked"));
    EXPECT_EQ(Names(GetShipListPtr()), "Kept Late Later Latest");
}

TEST_F(TerminalLists, ShowsAnOpeningBalanceAsItWasEntered) {
    ASSERT_TRUE(Type(NewAccount("Credit Card", "Visa") + Opening("1,250.75") +
                     "press Save & Close; "
                     "report Visa"))
        << typist.seen;
    const std::string form = After("ok");
    EXPECT_TRUE(Has(form, "Opening Balance: 1,250.75"));
    // The first and the last place of the heading agree when it stands there once, so the form was
    // drawn a single time after the small one closed.
    EXPECT_EQ(form.find("Buttons:"), form.rfind("Buttons:")) << "shown once";
    EXPECT_TRUE(Has(After("report Visa"), "01/31/2026  Credit Card Charge  1,250.75\n"));
}

TEST_F(TerminalLists, SaysWhyACommandCantBeRun) {
    // The cases share one terminal. The bare menu Delete, for instance, works on the list 7 that
    // the case before it opened. The last line is what an arrow key sends, and it must not be
    // taken for a command.
    const std::pair<std::string, std::string> cases[] = {
        {"open Lorries", "Type lists"},
        {"open Pay", "Which one do you mean"},
        {"open 7; menu 99999", "Type menu to see what it has."},
        {"menu Delete", "Select an entry first"},
        {"open 1; new; check Bank; ok", "\"Continue\""},
        {"\033[A", "control characters"},
    };
    for (const auto& [lines, answer] : cases) {
        EXPECT_FALSE(Type(lines));
        EXPECT_TRUE(Has(typist.seen, answer));
    }
}

TEST_F(TerminalLists, TakesOnlyPreferencesThatAreSomething) {
    ASSERT_TRUE(Type(currencies + "prefer CurrentClosingDate 12/31/2025")) << typist.seen;
    // A copy of all preferences and not a pointer to them, so that the comparison after the
    // refused lines would notice a change in any of them.
    const PrefsTag before = *PrefGetPrefHandle();
    for (const char* wrong : {"Nonsense 1", "HomeCurrency 999", "UseMultiCurrency banana",
                              "UoMFeature 3", "CurrentClosingDate 2/30/2025"}) {
        EXPECT_FALSE(Type(std::string("prefer ") + wrong)) << wrong;
    }
    EXPECT_EQ(*PrefGetPrefHandle(), before);
    EXPECT_TRUE(Type("prefer; prefer all; prefer year"));
    // The word year isn't part of this preference's name, so the search must also look at the
    // words that describe it.
    EXPECT_TRUE(Has(After("prefer year"), "CurrentClosingDate: 12/31/2025  "));
    for (const char* line : {"UseMultiCurrency: on  ", "HomeCurrency: US Dollar  "}) {
        EXPECT_TRUE(Has(After("prefer"), line));
    }
    for (const char* line :
         {"RequireAccnts: on  ", "CurrentClosingDate: 12/31/2025  ", "DefaultShipMeth: none  "}) {
        EXPECT_TRUE(Has(After("prefer all"), line));
    }
    // Every preference without a dot in its name needs a description, so one that is added without
    // any fails here.
    for (const Preference& preference : GetPreferences()) {
        if (preference.name.find('.') != preference.name.npos) continue;
        EXPECT_NE(AboutPreference(preference.name), "") << preference.name;
    }
}

TEST_F(TerminalLists, ReadsPreferencesAsPeopleWriteThem) {
    ASSERT_TRUE(Type(currencies + "prefer HomeCurrency Euro")) << typist.seen;
    // From here on the home currency writes a comma for decimals and a space between thousands. So
    // 33,333% is read as 33.333 percent and stored with a period, whatever the format of the
    // currency.
    CCurrency euro = GetHomeCurrency();
    euro.SetDecimalSeparator(OvEnumerations::decimalComma, {});
    euro.SetSeparator(OvEnumerations::separatorSpace, {});
    ASSERT_EQ(euro.Save(), Result::ok);
    const struct {
        const char *typed, *answer, *stored;
    } cases[] = {
        {"DefaultMarkup 33,333%", "DefaultMarkup: 33,333%", "33.333%"},
        {"DefaultMarkup 1 250,50 \u20AC", "DefaultMarkup: 1 250,50", "1250.50"},
        {"DefaultMarkup 12.5", "an amount or a percentage", "1250.50"},
        {"Country Other", "Country: Other", "3"},
        {"Country 1", "Country: Canada", "1"},
        {"Country France", "Country must be US, Canada, UK or Other.", "1"},
    };
    for (const auto& [typed, answer, stored] : cases) {
        Type(std::string("prefer ") + typed);
        EXPECT_TRUE(Has(typist.seen, answer));
        // A refused value must leave the earlier one in place: 12.5 doesn't fit the currency's
        // format and 1250.50 stays, and after France the country is still 1, Canada.
        EXPECT_EQ(PrefGetPrefHandle()->GetText(SplitFirstWord(typed).first), stored);
    }
}

TEST_F(TerminalLists, KeepsTheCurrenciesThatTheBooksAreKeptIn) {
    // The home currency may change back and forth while no account uses another one. The rate
    // entered for January 2 applies to the balance of January 31, so 1,000.00 euros become
    // 1,250.00 in the report.
    ASSERT_TRUE(Type("open 1; " + currencies +
                     "prefer HomeCurrency Euro; prefer HomeCurrency USD; " +
                     "edit EUR; cell new 1 1/2/2026; cell 1 2 1.25; ok; close; show"))
        << typist.seen;
    EXPECT_TRUE(Has(After("show"), "Currency")) << "the chart was open all along";
    // From the moment an account is kept in euros, neither switching currencies off nor changing
    // the home currency is allowed, since its amounts depend on both.
    ASSERT_TRUE(Type(NewAccount("Bank", "Paris") + "set Currency EUR; ok")) << typist.seen;
    EXPECT_FALSE(Type("prefer UseMultiCurrency off"));
    EXPECT_TRUE(Has(typist.seen, "while Euro is in use"));

    ASSERT_TRUE(Type("edit Paris; " + Opening("1000") + "ok; report Paris")) << typist.seen;
    EXPECT_TRUE(Has(After("report Paris"), "Deposit  1,250.00  EUR 1,000.00\n"));
    EXPECT_FALSE(Type("prefer HomeCurrency EUR"));
    EXPECT_FALSE(Type("prefer HomeCurrency none"));
    // The preferences have to come from the file after this, not from memory.
    Reopen();
    EXPECT_TRUE(Type("prefer Currency"));
    EXPECT_TRUE(Has(typist.seen, "UseMultiCurrency: on"));
    EXPECT_TRUE(Has(typist.seen, "HomeCurrency: US Dollar"));
}

TEST_F(TerminalLists, TakesAndShowsAmountsInTheFormatOfTheirCurrency) {
    // With a period between thousands, 1.234,50 means one thousand two hundred thirty-four and a
    // half. At a rate of 2 that is 2,469.00, and the home amount keeps its own format beside the
    // foreign one.
    ASSERT_TRUE(Type(currencies +
                     "edit Euro; cell new 1 1/2/2026; cell 1 2 2; press Change Format; "
                     "set Thousands separator Period; ok; ok; open 1; " +
                     NewAccount("Bank", "Paris") + "set Currency EUR; " + Opening("1.234,50") +
                     "ok; details Paris; report Paris"))
        << typist.seen;
    EXPECT_TRUE(Has(typist.seen, "Opening Balance: 1.234,50\n")) << "in the form";
    EXPECT_TRUE(Has(After("details Paris"), "1.234,50")) << typist.seen;
    EXPECT_TRUE(Has(After("details Paris"), "2,469.00")) << "in the home currency";
    EXPECT_TRUE(Has(After("report Paris"), "2,469.00  EUR 1.234,50\n")) << typist.seen;
}

TEST_F(TerminalLists, FindsAccountsByTheirNumbers) {
    // Once accounts have numbers, 2000 is looked up as one and not as a row. The search must also
    // leave out the opening balance account that is in the same list.
    ASSERT_TRUE(Type("prefer UseANumbers on; " + NewAccount("Bank", "Savings") +
                     "set Number 2000; ok; find 2000; edit 2000; cancel"))
        << typist.seen;
    EXPECT_TRUE(Has(After("find 2000"), "Savings"));
    EXPECT_FALSE(Has(After("find 2000"), "Opening"));
    EXPECT_TRUE(Has(After("edit 2000"), "Savings"));
}

TEST_F(TerminalLists, TheItemListHasAllTypesAndFixedAssetsOpenApart) {
    typist.isPatient = true;
    ASSERT_TRUE(
        Type("open 3; new; set Type Subtotal; set Item Name Sum; ok; close; lists; "
             "open Items; close; open Fixed Asset Item List; verify Item List; verify"))
        << typist.seen;
    // The fixed assets stand indented under the item list without a number of their own. The
    // subtotal counts in the main list alone. The word Items must open that one although both
    // titles contain Item.
    EXPECT_TRUE(Has(After("lists"), "Item List (1)\n      Fixed Asset Item List (0)\n   4"));
    EXPECT_TRUE(Has(After("open Items"), "Sum"));
    EXPECT_TRUE(After("open Fixed Asset Item List").starts_with("Fixed Asset Item List"));
}

TEST_F(TerminalLists, OffersTheMenuOfATableInAForm) {
    // Insert Rate adds the empty row that the two cell lines then fill. The star shows that this
    // row is selected, and so it is the one that Delete takes away.
    ASSERT_TRUE(Type(currencies + "edit Euro; menu Insert Rate; cell 1 1 1/2/2026; cell 1 2 1.5; "
                                  "menu; menu Delete; cancel"))
        << typist.seen;
    EXPECT_TRUE(Has(After("cell 1 2 1.5"), "1 *01/02/2026"));
    EXPECT_TRUE(Has(After("menu"), "Delete Rate\n"));
    EXPECT_FALSE(Has(After("menu Delete"), "1 *01/02/2026"));
}

}  // namespace
