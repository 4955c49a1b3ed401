// The commands for list windows: opening a list, finding an entry, and what its menu offers.
#include <algorithm>
#include <tuple>

#include "host/list_commands.h"
#include "host/list_reading.h"
#include "host/menu_text.h"
#include "host/preferences.h"
#include "host/words.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/rollbook/barcode_scans.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/typed_names.h"
#include "platform/rollbook/undo.h"

namespace {

// The blanks are part of each separator, so that "Thunder Bay" isn't cut at its "under". A command
// line is cut at the first separator that it has.
constexpr std::string_view under = " under ", inColumn = " in ";

// A row is a number or a name. Where it could be either, #2026 is the number and "2026" the name.
struct RowName {
    // Starts with both readings at once: for 12 the number is 12 and the name "12" too. The two
    // branches then take one of them away or replace it.
    explicit RowName(const std::string& typed) : number(NumberOf(typed)), name(typed) {
        if (typed.size() > 2 && typed.front() == '"' && typed.back() == '"') {
            // With more than two characters there is something between the quotes. "2026" in
            // quotes has six, and the four from the second on are the name. Two quotes alone, or a
            // single one, stay as they were typed.
            name = typed.substr(1, typed.size() - 2);
        } else if (typed.starts_with('#') && NumberOf(typed.substr(1)) != 0) {
            // For #7 the number becomes 7 and the name is emptied, so that only the row is meant.
            // Where NumberOf answers 0 for what follows the #, as in #0, the whole text stays a
            // name.
            number = NumberOf(typed.substr(1));
            name.clear();
        }
    }

    // Counted from 1, as the rows are shown. 0 means that no number was typed.
    std::size_t number;
    std::string name;
};

// 0 for a row that the person hasn't seen.
int EntryOfRow(const Session& session, EdListWindow& window, std::size_t number) {
    // The number is looked up in the entries as the session last showed them, not in the window's
    // records of this moment, because the person read it there. If records 40, 12 and 7 were
    // shown, 2 stands for record 12, while 0 and 4 stand for nothing.
    const std::vector<int> entries = session.GetEntries(window);
    return number != 0 && number <= entries.size() ? entries[number - 1] : 0;
}

// The records that a row may stand for. A name means the same entry whether it is shown now or not:
// one that is out of sight must not give its name to another, which would be deleted in its place.
std::vector<int> FindRows(const Session& session, EdListWindow& window, const std::string& typed) {
    const RowName row(typed);
    // The first are those that the window shows, the second those of its whole view. The name is
    // sought in the second and the result is then held against the first.
    const std::vector<int> records = window.GetRecords(),
                           all = EdListGetRecords(window.m_list, window.m_view);
    // The order matters: the search must see the entries that are out of sight to settle on the
    // one meant, and only afterwards are those dropped. Searching just the shown ones could settle
    // on a similar name instead.
    std::vector<int> found = EdListFindTyped(window.m_list, all, row.name).records;
    std::erase_if(found, [&](int recNum) { return std::ranges::count(records, recNum) == 0; });
    const int numbered = EntryOfRow(session, window, row.number);
    // A numbered row counts only while its record is still in the window. It isn't added twice
    // when name and number lead to the same record, or one entry would look like two. If row 3 is
    // record 12 and an entry named "3" is record 40, both are found and NeedRow has to ask.
    if (std::ranges::count(records, numbered) != 0 && std::ranges::count(found, numbered) == 0) {
        found.push_back(numbered);
    }
    return found;
}

// 0 after saying what is wrong.
int NeedRow(Session& session, EdListWindow& window, const std::string& typed) {
    // Limits how many candidates the question lists, so that a short text which fits hundreds of
    // entries still gets a readable answer.
    constexpr std::size_t mostListed = 8;
    const std::vector<int> found = FindRows(session, window, typed);
    // Only a single match is taken. With none or several the command ends here, because what
    // follows may delete or move the entry.
    if (found.size() == 1) return found.front();
    EdListTag& list = *window.m_list;
    if (!found.empty()) {
        const std::vector<int> records = window.GetRecords();
        std::vector<std::string> rows;
        for (const int recNum : std::span(found).first(std::min(found.size(), mostListed))) {
            // FindRows has kept only records of this window, so the search doesn't run past the
            // end. The place counts from 0 and is written from 1 on: place 4 becomes #5.
            const auto place = std::ranges::find(records, recNum) - records.begin();
            rows.push_back("#" + std::to_string(place + 1) + " for " +
                           Quoted(FullNameOf(list, recNum)));
        }
        // The candidates are offered with a # because RowName then drops the reading as a name,
        // which is what made the text ambiguous.
        session.Fail(Quoted(typed) + " can mean several entries. Type " + OneOf(rows) + ".");
        // These are the numbers that the rows have now.
        if (records != session.GetEntries(window)) session.ShowAfterwards();
    } else if (EntryOfRow(session, window, RowName(typed).number) != 0) {
        // Reached when the number was among the rows last shown, but its record is no longer in
        // the window. The number mustn't pass to the entry that has moved up to that row.
        session.Fail(
            "This entry has left the list in the meantime. You now see the list as it is.");
        session.ShowAfterwards();
    } else if (!EdListFindTyped(&list, EdListGetRecords(&list), RowName(typed).name)
                    .records.empty()) {
        // Here the name is sought in the list's records rather than in the window's. A match means
        // that the entry exists and that the window leaves it out.
        session.Fail(Quoted(typed) +
                     " isn't shown now. Type hidden for inactive entries, or find "
                     "alone to end a search.");
    } else {
        session.Fail("There is no entry " + Quoted(typed) +
                     " in this list. Type the number of a row, or a name.");
    }
    return 0;
}

// The front window, with the row selected or, without one, what is selected already. Null after
// saying what is missing.
EdListWindow* NeedEntry(Session& session, const std::string& row) {
    EdListWindow* window = NeedWindow(session);
    if (!window) return nullptr;
    if (row.empty()) {
        // Without a row the selection of an earlier command counts, so "select" and then "edit"
        // work on the same entry. 0 is no selection.
        if (window->m_selected != 0) return window;
        session.Fail("Name an entry by its row or its name, or select one first.");
        return nullptr;
    }
    const int recNum = NeedRow(session, *window, row);
    if (recNum == 0) return nullptr;
    // The selection is how the entry gets to the callers: they read m_selected and are given no
    // record of their own. It stays for the next command too.
    window->Select(recNum);
    session.ViewSelected();
    return window;
}

// The same, for an entry that is to be given another place.
EdListWindow* NeedMovable(Session& session, const std::string& row) {
    // Moving runs no menu command, so the menu is asked for here: a list without one can only be
    // read. The row is selected first, and stays so even if the list then turns out to have no
    // menu.
    EdListWindow* window = NeedEntry(session, row);
    return window && NeedMenu(session, *window) ? window : nullptr;
}

bool ShowOutcome(Session& session, bool done) {
    return done ? session.ShowAfterwards() : session.FailUntold("Nothing was done.");
}

// The command is a template argument so that each instance has the plain signature that the table
// of commands takes, a session and a text.
template <int command>
bool ForEntry(Session& session, const std::string& row) {
    EdListWindow* window = NeedEntry(session, row);
    if (!window) return false;
    if (command == menuDelete || command == menuMakeInactive) {
        // The place stays in view when the entry goes.
        const std::vector<int> records = window->GetRecords();
        // The place is worked out before the command runs, since afterwards the record may be gone
        // from the window. With records 40, 12 and 7 and 12 selected it is 1, where 7 will be once
        // 12 is deleted.
        session.View({static_cast<std::size_t>(std::ranges::find(records, window->m_selected) -
                                               records.begin())});
    }
    // Kept apart, as the command may change the selection while the message below still needs this
    // entry.
    const int recNum = window->m_selected;
    if (!RunMenuCommand(session, *window, command)) return false;
    // The same command makes an entry active again, so the flag is read after it has run. The
    // message is for an entry that has just vanished from the window. Whether the record still
    // exists is asked before its header is read.
    const bool isOutOfSight = command == menuMakeInactive && !window->m_showsInactive &&
                              EdListHasElement(window->m_list, recNum) &&
                              window->m_list->GetHeader(recNum)->GetIsHidden();
    return !isOutOfSight || session.Say(Quoted(FullNameOf(*window->m_list, recNum)) +
                                        " is inactive now. Type hidden to see it.");
}

// What a list shows of an entry at once: a report, or for some the register.
bool ShowAtOnce(Session& session, const std::string& row) {
    const EdListWindow* window = NeedEntry(session, row);
    if (!window) return false;
    const auto element = EdListInstantiateClass(window->m_list, window->m_selected, featurePlain);
    EdListShowReport(*element);
    // If a form is in front after this, it is shown. Otherwise the command ends without showing
    // the list again.
    return !Session::GetForm() || session.ShowAfterwards();
}

bool Lists(Session& session, const std::string&) {
    // Comes before the counts are read, so that they are those of the refreshed lists.
    EdListRefreshLists();
    std::vector<std::string> withWindow, without;
    for (EdListTag* list : AllLists()) {
        (HasWindow(*list) ? withWindow : without)
            .push_back(Padded(list->m_type, 2) + "  " + TitleOf(*list) + " (" +
                       std::to_string(list->GetTotUsed()) + ")");
        for (const ListView& view : ViewsOf(*list)) {
            // The four blanks put a view's title below that of its list, which comes after a
            // number of two places and two blanks.
            withWindow.push_back("    " + TitleOf(view) + " (" +
                                 std::to_string(EdListGetTot(list, view.view)) + ")");
        }
    }
    const std::size_t width = session.terminal.GetWidth();
    std::string text = WriteColumns(withWindow, width);
    if (!without.empty()) {
        text += "These have no window or form; open shows only their names:\n" +
                WriteColumns(without, width);
    }
    return session.Say(text);
}

bool Open(Session& session, const std::string& name) {
    // Views are tried first, because NeedList refuses the title of a view. It is called only when
    // no view was found, and has then already said what is wrong if it answers null.
    const std::optional<ListView> view = FindView(name);
    EdListTag* list = view ? view->list : NeedList(session, name);
    if (!list) return false;
    // The window is opened by a command text. A list of type 7 without a view gives
    // ListType=7&View=0, where 0 stands for the list itself.
    const Util::Status status = ExecuteCommandInCurrentContext(
        "ovw:display_edlist?ListType=" + std::to_string(list->m_type) +
        "&View=" + std::to_string(view ? view->view : 0));
    return status.Failed() ? session.Fail(status.GetMessage())
                           : session.ShowAfterwards(Session::usual);
}

bool Scan(Session& session, const std::string& barcode) {
    return EdListScanBarcode(barcode)
               ? session.ShowAfterwards()
               : session.Fail(
                     "Nothing was found for this barcode. The item list and the item form look for "
                     "one when barcodes were turned on before they were opened: else close and "
                     "open "
                     "them.");
}

bool Select(Session& session, const std::string& row) {
    // Selecting changes nothing else in the list. It is shown again only when a person sits at the
    // terminal; otherwise success is silent.
    return NeedEntry(session, row) && (!session.terminal.IsPerson() || session.ShowAfterwards());
}

bool Details(Session& session, const std::string& row) {
    const EdListWindow* window = NeedEntry(session, row);
    return window && session.Say(WriteDetails(*window->m_list, window->m_selected,
                                              session.terminal.GetWidth()));
}

std::vector<std::string> TitlesOf(const std::vector<EdListWindow::Column>& columns) {
    std::vector<std::string> titles;
    for (const auto& column : columns) titles.push_back(column.title);
    return titles;
}

// Those that it has, and then those that it could have.
std::vector<EdListWindow::Column> AllColumnsOf(const EdListWindow& window) {
    // The window's own columns must come first: ChooseColumn tells from the index alone whether a
    // column is there already.
    std::vector<EdListWindow::Column> columns = window.GetSpareColumns();
    columns.insert(columns.begin(), window.m_columns.begin(), window.m_columns.end());
    return columns;
}

bool ChooseColumn(Session& session, const std::string& title) {
    EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    if (title.empty()) {
        return session.Say(
            WriteColumns(TitlesOf(window->GetSpareColumns()), session.terminal.GetWidth()));
    }
    const std::vector<EdListWindow::Column> columns = AllColumnsOf(*window);
    // These are indexes into the joined columns, so their titles must be taken in the same order.
    const std::vector<std::size_t> found = Match(TitlesOf(columns), title);
    // Several fields may bear one label.
    const auto isOther = [&](std::size_t at) {
        // Matches that share one title count as one, and the first is taken. With Name and Type in
        // the window and a further Type to spare, matches 1 and 2 are accepted as the single
        // column "Type".
        return columns[at].title != columns[found.front()].title;
    };
    // Asked for in any case, but told only if no column fits. A title that fits several different
    // columns gets the general message.
    const std::string advice = AdviceOnColumn(*window, title);
    if (found.empty() && !advice.empty()) return session.Fail(advice);
    if (found.empty() || std::ranges::any_of(found, isOther)) {
        return session.Fail("Name one column by its title. Type column alone to see further ones.");
    }
    // An index below the number of the window's columns is one that it has, and choosing that
    // takes it away. With two columns, index 1 is removed and index 2 is added.
    const bool isAdded = found.front() >= window->m_columns.size();
    // Asked for before the change, so that the list is shown even when the choice can't be kept:
    // it has still been made for this window.
    session.ShowAfterwards(Session::usual);
    return window->ChooseColumn(columns[found.front()], isAdded) ||
           session.Fail("This can't be kept for the next time that the list is opened.");
}

// The sites, if the window's list can be filtered by them now; else null.
EdListTag* SitesOf(const EdListWindow* window) {
    EdListTag* sites = EdListTypeToList(OvEnumerations::EL_SITE);
    CElComponent* fields = window ? ElDictGetComponent(window->m_list, window->m_view) : nullptr;
    const CElComponent* ofSites = ElDictGetComponent(sites);
    if (!fields || !ofSites) return nullptr;
    // A list can be filtered by site if it has a computed field that refers to the dictionary of
    // the sites and is in use for filters at present. The same list can therefore pass at one time
    // and not at another.
    const auto namesSite = [&](const DictEntryTag& entry) {
        return entry.dictionary == ofSites->GetDictId() && entry.at.source == dictComputed &&
               ElDictFieldIsUsed(*fields, entry, dictInFilters);
    };
    return std::ranges::any_of(fields->GetEntries(), namesSite) ? sites : nullptr;
}

bool ChooseSite(Session& session, const std::string& name) {
    EdListWindow* window = Session::GetWindow();
    EdListTag* sites = SitesOf(window);
    if (!sites) {
        // Tells the two causes apart: with the preference on, it is the window in front that
        // doesn't fit; with it off, no list would.
        const bool hasSites = PrefGetPrefHandle()->GetMultiSite();
        return session.Fail(hasSites ? "Open the item list first."
                                     : "There are several sites only with the preference "
                                       "\"MultiSite\".");
    }
    // Stays 0 when no site is named, which takes the restriction to one site away.
    int site = 0;
    if (!name.empty()) {
        const std::vector<int> found =
            EdListFindTyped(sites, EdListGetRecords(sites), name).records;
        // A name that fits two sites is refused like one that fits none, so that no quantities are
        // shown for a site that wasn't meant.
        if (found.size() != 1) return session.Fail("Name one of the company's sites.");
        site = found.front();
    }
    window->Restrict(site, FullNameOf(*sites, site));
    return session.ShowAfterwards(Session::usual);
}

// A double click.
bool Click(Session& session, const std::string& place) {
    const std::size_t split = place.find(inColumn);
    // Without " in " the split is npos, and substr then takes the whole text, so one line serves
    // both forms.
    EdListWindow* window = NeedEntry(session, place.substr(0, split));
    if (!window || !NeedMenu(session, *window)) return false;
    if (split == std::string::npos) return ShowOutcome(session, window->DoubleClick());
    // Only the columns in the window count here, not the spare ones, as nobody can click what
    // isn't shown.
    const std::vector<std::size_t> found =
        Match(TitlesOf(window->m_columns), place.substr(split + inColumn.size()));
    if (found.size() != 1) return session.Fail("Name one of the list's columns by its title.");
    // A copy, so that the pointer handed on stays valid even if the click changes the window's
    // columns.
    const EdListWindow::Column column = window->m_columns[found.front()];
    return ShowOutcome(session, window->DoubleClick(&column));
}

bool Hidden(Session& session, const std::string&) {
    EdListWindow* window = NeedWindow(session);
    // Comes before the command, since the rows move when inactive entries are put between them or
    // taken out.
    session.ViewSelected();
    return window && RunMenuCommand(session, *window, menuShowInactive) &&
           session.ShowAfterwards(Session::usual);
}

bool Move(Session& session, const std::string& rows) {
    const std::size_t split = rows.find(under);
    // "Shop under East" is cut at 4, and "Shop" becomes the selected entry. The parent is sought
    // afterwards by NeedRow, which selects nothing, so the selection is still the entry to be
    // moved.
    EdListWindow* window = NeedMovable(session, rows.substr(0, split));
    if (!window) return false;
    // 0 is the top level, which is meant when no "under" is typed.
    int parent = 0;
    if (split != std::string::npos) {
        parent = NeedRow(session, *window, rows.substr(split + under.size()));
        // NeedRow's 0 is a failure and the parent's 0 is the top level. Without this return, a
        // mistyped parent would move the entry to the top.
        if (parent == 0) return false;
    }
    return ShowOutcome(session,
                       EdListDoMove(window->m_list, window->m_view, window->m_selected, parent));
}

// Which entry is the one before depends on what is visible, so the call is told whether the window
// shows inactive ones. Otherwise the entry could end up below one that the person doesn't see.
bool Indent(Session& session, const std::string& row) {
    const EdListWindow* window = NeedMovable(session, row);
    return window &&
           ShowOutcome(session,
                       EdListDoIndent(window->m_list, window->m_view, window->m_selected,
                                      window->m_showsInactive ? withHidden : withoutHidden));
}

bool Outdent(Session& session, const std::string& row) {
    const EdListWindow* window = NeedMovable(session, row);
    return window && ShowOutcome(session, EdListDoOutdent(window->m_list, window->m_view,
                                                          window->m_selected));
}

bool View(Session& session, const std::string& kind) {
    EdListWindow* window = Session::GetWindow();
    if (!window || !window->HasLevels()) return session.Fail("Open a list with levels first.");
    // Checked before the change, because SetFlat is told only whether it is "flat": any other word
    // would count as "tree".
    if (!IsSame(kind, "flat") && !IsSame(kind, "tree")) {
        return session.Fail("Type view flat or view tree.");
    }
    return ShowOutcome(session, window->SetFlat(IsSame(kind, "flat"))) &&
           session.ShowAfterwards(Session::usual);
}

// The lists lie behind the form; the first of them that has the entry is meant.
bool Use(Session& session, const std::string& row) {
    const auto& windows = EdListGetWindows();
    // Goes from the last window to the first and stops at the first that has the entry.
    for (auto each = windows.rbegin(); each != windows.rend(); ++each) {
        EdListWindow& window = **each;
        // Windows that don't fit are passed over with FindRows, which says nothing. NeedRow would
        // report a failure for each of them.
        if (row.empty() ? window.m_selected == 0 : FindRows(session, window, row).empty()) continue;
        // By now the window has at least one match, so a 0 from NeedRow means that there are
        // several. The search ends there and doesn't go on to another list.
        const int recNum = row.empty() ? window.m_selected : NeedRow(session, window, row);
        if (recNum == 0) return false;
        window.Select(recNum);
        session.NoteEntry();
        return RunMenuCommand(session, window, menuUseFromPopup);
    }
    return session.Fail("No open list has this entry. Open its list before the form.");
}

bool Find(Session& session, const std::string& text) {
    EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    // Without a text the search is an empty one, which brings all entries back.
    if (!window->Search(text.c_str())) {
        return session.Fail(
            "This list can't be searched. Type select and a name to go to an entry.");
    }
    session.ViewSelected();
    return session.ShowAfterwards(Session::usual);
}

bool Menu(Session& session, const std::string& typed) {
    EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    const MenuInfo* menu = NeedMenu(session, *window);
    if (!menu) return false;
    if (typed.empty()) return session.Say(WriteMenu(*menu));
    // Only turns the typed text into an item. Whether that can be done now is checked by
    // RunMenuCommand, as for the other commands.
    const MenuInfo::Item* item = NeedMenuItem(session, *menu, typed);
    return item && RunMenuCommand(session, *window, item->command);
}

bool Close(Session& session, const std::string&) {
    if (!Session::GetWindow()) return session.Fail("Nothing is open.");
    EdListCloseWindow(Session::GetWindow());
    return session.ShowAfterwards(Session::usual);
}

bool Undo(Session& session, const std::string&) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    // The check is given the window, but the undoing itself is not: it takes back the last edit
    // wherever that was made. This order keeps it from touching another list than the one in
    // front.
    const Util::Status status = EdListCheckUndo(*window);
    if (status.Failed()) return session.Fail(status.GetMessage());
    std::string told;
    const bool isDone = EdListUndoLastEdit(&told);
    if (isDone) session.Say(told);
    return ShowOutcome(session, isDone);
}

Offers OfferRows(Session&, const std::string& typed) {
    Offers offers{typed};
    // Asks the session itself instead of NeedWindow, which would report a failure while the person
    // is still typing.
    if (EdListWindow* window = Session::GetWindow()) {
        for (const int recNum : window->GetRecords()) {
            offers.words.push_back(FullNameOf(*window->m_list, recNum));
        }
    }
    return offers;
}

Offers OfferMoves(Session& session, const std::string& typed) {
    const std::size_t split = typed.find(under);
    // Offers words for the part being typed. In "Shop under Ea" the separator begins at 4 and has
    // seven characters, so the offers are for "Ea" from 11 on.
    return OfferRows(session, typed.substr(split == typed.npos ? 0 : split + under.size()));
}

Offers OfferColumns(Session&, const std::string& typed) {
    const EdListWindow* window = Session::GetWindow();
    return {typed, window ? TitlesOf(AllColumnsOf(*window)) : std::vector<std::string>()};
}

Offers OfferSites(Session&, const std::string& typed) {
    Offers offers{typed};
    // The same test as in ChooseSite, so sites are offered only where the command would take them.
    if (EdListTag* sites = SitesOf(Session::GetWindow())) {
        for (const int site : EdListGetRecords(sites))
            offers.words.push_back(FullNameOf(*sites, site));
    }
    return offers;
}

Offers OfferViews(Session&, const std::string& typed) { return {typed, {"flat", "tree"}}; }

Offers OfferMenu(Session&, const std::string& typed) {
    const MenuInfo* menu = Session::GetWindow() ? Session::GetWindow()->GetMenu() : nullptr;
    return {typed, menu ? TextsOf(*menu) : std::vector<std::string>()};
}

using enum Command::Place;
// In order: where the command can be used, its name, its arguments, what it does, an example, its
// function and what completes its argument. The last is left out where nothing is offered. An
// argument in brackets may be missing, and the function then gets an empty text and must deal with
// it.
const Command commands[] = {
    {inLists, "lists", "", "shows the lists of the company file", "", Lists},
    {inLists, "open", "LIST", "opens a list by its name or number", "open Customers", Open,
     OfferLists},
    {inLists, "select", "ROW", "selects an entry, and marks it with *", "select Harbor Bakery",
     Select, OfferRows},
    {inLists, "details", "[ROW]", "shows all that the list tells of an entry",
     "details Harbor Bakery", Details, OfferRows},
    {inLists, "new", "[TYPE]", "opens the form of a new entry", "new Expense", CreateEntry,
     OfferKinds},
    {inLists, "click", "ROW [in COLUMN]", "does what a double click does", "click Checking in Type",
     Click, OfferRows},
    {inLists, "edit", "[ROW]", "opens the form of an entry", "edit Harbor Bakery",
     ForEntry<menuEdit>, OfferRows},
    {inLists, "delete", "[ROW]", "deletes an entry", "delete UPS Ground", ForEntry<menuDelete>,
     OfferRows},
    {inLists, "inactive", "[ROW]", "makes an entry inactive, or active again",
     "inactive UPS Ground", ForEntry<menuMakeInactive>, OfferRows},
    {inLists, "hidden", "", "shows inactive entries too, or hides them", "", Hidden},
    {inLists, "move", "ROW [under ROW]", "puts an entry below another, or at the top level",
     "move Shop under East", Move, OfferMoves},
    {inLists, "indent", "[ROW]", "puts an entry below the one before it", "indent Shop", Indent,
     OfferRows},
    {inLists, "outdent", "[ROW]", "puts an entry one level up", "outdent East:Shop", Outdent,
     OfferRows},
    {inLists, "view", "flat|tree", "shows levels by full names, or indented", "view flat", View,
     OfferViews},
    {inLists, "column", "[TITLE]", "adds a column or takes it away", "column Description",
     ChooseColumn, OfferColumns},
    {inLists, "site", "[SITE]", "shows the quantities at a site, or at all", "site Main Warehouse",
     ChooseSite, OfferSites},
    {inLists, "find", "[TEXT]", "shows only entries with this text, or all again", "find bakery",
     Find},
    {inLists, "report", "[ROW]", "shows the transactions of an entry", "report Checking",
     ForEntry<menuReport>, OfferRows},
    {inLists, "quick", "[ROW]", "shows the quick report or the register of an entry",
     "quick Checking", ShowAtOnce, OfferRows},
    {inLists, "menu", "[ITEM]", "shows the list's menu, or runs one of its items",
     "menu Quick Report", Menu, OfferMenu},
    {inLists, "undo", "", "takes back the last change of the open list, if it can", "", Undo},
    {inLists, "close", "", "closes the list", "", Close},
    {anywhere, "scan", "BARCODE", "gives a barcode to the form or list in front",
     "scan 4006381333931", Scan},
    {anywhere, "use", "[ROW]", "enters an entry of the open list in the form", "use Harbor Bakery",
     Use, OfferRows},
};

}  // namespace

Commands ListCommands() { return commands; }

EdListWindow* NeedWindow(Session& session) {
    if (!Session::GetWindow()) session.Fail("Open a list first. Type lists to see them.");
    return Session::GetWindow();
}

EdListTag* NeedList(Session& session, const std::string& name) {
    // A view isn't a list of its own, so the message names the list that it belongs to. Open looks
    // for views itself before it comes here.
    if (const std::optional<ListView> view = FindView(name)) {
        session.Fail(TitleOf(*view) + " are part of the " + TitleOf(*view->list) + ". Name that.");
        return nullptr;
    }
    const std::vector<EdListTag*> found = FindLists(name);
    if (found.size() == 1) return found.front();
    std::vector<std::string> titles;
    for (EdListTag* list : found) titles.push_back(TitleOf(*list));
    session.Fail(found.empty() ? "There is no list " + Quoted(name) + ". Type lists to see them."
                               : "Which one do you mean: " + OneOf(titles) + "?");
    return nullptr;
}

Offers OfferLists(Session&, const std::string& typed) {
    Offers offers{typed};
    for (EdListTag* list : AllLists()) {
        offers.words.push_back(TitleOf(*list));
        // Views are offered as well, since Open takes their titles.
        for (const ListView& view : ViewsOf(*list)) offers.words.push_back(TitleOf(view));
    }
    return offers;
}

void ViewEntry(Session& session, EdListTag& list, const std::string& fullName) {
    EdListWindow* window = Session::GetWindow();
    // Does nothing, and says nothing, when a form is in front or another list is. Callers needn't
    // check this first.
    if (Session::GetForm() || !window || window->m_list != &list) return;
    const std::vector<int> records = window->GetRecords();
    const auto found =
        std::ranges::find(records, EdListStringToItem(&list, fullName.c_str(), 0, searchExact));
    // An entry that the window leaves out isn't found among its records, and the view then stays
    // where it was.
    if (found != records.end()) session.View({static_cast<std::size_t>(found - records.begin())});
}

const MenuInfo* NeedMenu(Session& session, EdListWindow& window) {
    const MenuInfo* menu = window.GetMenu();
    if (!menu) session.Fail("This list can only be read here. Type lists to see the others.");
    return menu;
}

bool RunMenuCommand(Session& session, EdListWindow& window, int command) {
    const MenuInfo* menu = NeedMenu(session, window);
    if (!menu) return false;
    // The menu decides what a list can do, so a command that isn't in it never reaches the window.
    const auto item = std::ranges::find(menu->m_items, command, &MenuInfo::Item::command);
    if (item == menu->m_items.end()) {
        return session.Fail("This list has no such command. Type menu to see what it has.");
    }
    if (!item->enabled) {
        // The reason depends on the case: a new entry needs no selection, so the advice to select
        // one is given only for the other commands, and only when nothing is selected.
        const char* why = command == menuNew ? " can't be done in this list now. Type"
                          : window.m_selected == 0
                              ? " can't be done now. Select an entry first, or type"
                              : " can't be done with this entry. Type";
        return session.Fail(Quoted(Plain(item->text)) + why + " menu to see what can.");
    }
    // A list that answers no may still have opened a form. Or it can't delete an entry, and the
    // person has agreed to make it inactive instead, or to hide those that are.
    const auto look = [entry = window.m_list->GetHeader(window.m_selected)] {
        // The front window is asked for anew at each look, since the command may have opened or
        // closed one.
        const EdListWindow* shown = Session::GetWindow();
        return std::tuple(Session::GetForm(), shown && shown->m_showsInactive,
                          entry->GetIsHidden());
    };
    const auto before = look();
    // Noted before the command, which may change the selection.
    const bool hasSelection = window.m_selected != 0;
    // The second look is taken only if the command answered no, so the header isn't read again
    // after a successful delete. If the person agreed to make the entry inactive instead, its flag
    // goes from false to true, the looks differ, and it counts as done.
    const bool done = window.DoCommand(command) || look() != before;
    if (!done && !hasSelection && command != menuNew) {
        return session.FailUntold("Nothing was done. If this is about an entry, select it first.");
    }
    // A report that leaves no form in front is a success as it stands, and the list isn't shown
    // after it. Everything else ends as ShowOutcome decides.
    return (done && command == menuReport && !Session::GetForm()) || ShowOutcome(session, done);
}
