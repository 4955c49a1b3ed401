// The commands for the tables of the form in front. Where it shows several, one is chosen first.
#include <algorithm>
#include <cctype>
#include <set>

#include "host/entering.h"
#include "host/menu_text.h"
#include "host/words.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/window_events.h"

namespace {

// Carries out typed commands on one table of the form in front. A command first gets its table
// from NeedTable, then finds its row or column in the rest of the line, has the table or its form
// do the work, and asks the session to show the result once the command is over. A helper that
// finds nothing has already told the user, so its caller just returns false. The form is
// dereferenced here without a check, so one must be open when a command runs.
Controls Tables() { return FormReading(*Session::GetForm()).tables; }

// Null after saying what is missing.
TeskTableTag* NeedTable(Session& session) {
    // The session answers null both when the form has no table and when it has several with none
    // chosen, so the message is picked by asking the form again.
    if (TeskTableTag* table = session.GetTable()) return table;
    session.Fail(Tables().empty() ? "This form shows no table. Finish it first, with ok or cancel."
                                  : "This form has several tables. Type table and " +
                                        OneOf(CaptionsOf(Tables())) + " first.");
    return nullptr;
}

// The texts in a row by which a person may call it. A figure is none: it could be a row's number.
std::vector<std::string> NamesOf(TeskTableTag& table, int row) {
    // One letter is enough: a cell with "M8" names its row, a cell with "12" does not. That letter
    // also guarantees that the search for the first non-blank finds something. The parameter is an
    // unsigned char because isalpha is undefined for negative values.
    std::vector<std::string> names;
    for (const Control& column : ColumnsOf(table)) {
        const std::string text = table.GetCell(row, column.object->id);
        if (std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); })) {
            names.push_back(text.substr(text.find_first_not_of(' ')));
        }
    }
    return names;
}

// The row with which a line begins, by its number or a name in it, and what follows. -1 when there
// is none, or several.
int FindRow(TeskTableTag& table, const std::string& line, std::string& rest) {
    // A valid row number wins over any name: "2 Item Hinge" gives row 1, counted from 0, and
    // leaves "Item Hinge". Until a name matches, rest is what follows the first word, even when
    // the result is -1.
    const Split split = SplitFirstWord(line);
    rest = split.rest;
    const auto number = static_cast<int>(NumberOf(split.first));
    if (number >= 1 && number <= table.GetRowCount()) return number - 1;
    // The name that uses up most of the line wins. With rows Steel and Steel Bolt, the line "Steel
    // Bolt Price 5" leaves "Bolt Price 5" for the first and the shorter "Price 5" for the second,
    // so the second replaces it. Rows that leave equally much are collected, and two of them make
    // the line ambiguous. As this is a set, a row that matches through two of its cells still
    // counts once.
    std::set<int> found;
    for (int row = 0; row < table.GetRowCount(); ++row) {
        for (const std::string& name : NamesOf(table, row)) {
            const auto after = AfterCaption(line, name);
            if (!after || (!found.empty() && after->size() > rest.size())) continue;
            if (after->size() < rest.size()) found.clear();
            found.insert(row);
            rest = *after;
        }
    }
    return found.size() == 1 ? *found.begin() : -1;
}

// The result is -1 in each case, so that callers can pass it on as their own "no row".
int RefuseRow(Session& session, TeskTableTag& table) {
    const int count = table.GetRowCount();
    session.Fail(count == 0 ? "The table has no rows yet. Type cell new, a column and its value."
                            : "Type the number of a row, from 1 to " + std::to_string(count) +
                                  ", or a name that only one row has.");
    return -1;
}

// By its number or its name; the current one without either. -1 after saying what is wrong.
int NeedRow(Session& session, TeskTableTag& table, const std::string& typed) {
    // Without a current row, an empty line goes on to the search and ends in the refusal. Text
    // left over behind the row is refused too, since these commands take nothing else.
    if (typed.empty() && table.current >= 0) return table.current;
    std::string rest;
    const int row = FindRow(table, typed, rest);
    return row >= 0 && rest.empty() ? row : RefuseRow(session, table);
}

// Does something with a row, and shows the table around the current one afterwards.
bool WithRow(Session& session, const std::string& typed, bool (TeskTableTag::*act)(int),
             const char* refusal) {
    // Rows count from 0 here, and -1 stands for both a missing table and a missing row; either has
    // been reported by then. Only a refusal by the table itself still needs the caller's text.
    TeskTableTag* table = NeedTable(session);
    const int row = table ? NeedRow(session, *table, typed) : -1;
    if (row < 0) return false;
    session.ViewTable();
    return (table->*act)(row) ? session.ShowAfterwards() : session.Fail(refusal);
}

// Answers false, as a command does.
bool RefuseNewRow(Session& session, const TeskTableTag& table, int before) {
    // The form may have said why.
    if (session.terminal.HasRefused()) return false;
    // The row above the new one is at index before - 1, so its number for a person is just before:
    // with before at 3, the message names row 3. At 0 there is no row above to name.
    if (!table.holder->IsUsable()) return session.Fail("This table can't be changed now.");
    if (before == 0) return session.Fail("The table takes no new row here.");
    return session.Fail("Row " + std::to_string(before) +
                        " isn't complete yet. Fill it in before you add another one.");
}

bool Select(Session& session, const std::string& row) {
    return WithRow(session, row, &TeskTableTag::Select, staysOnRow);
}

bool Edit(Session& session, const std::string& row) {
    return WithRow(session, row, &TeskTableTag::Open, staysOnRow);
}

bool Insert(Session& session, const std::string& row) {
    TeskTableTag* table = NeedTable(session);
    if (!table) return false;
    // Unlike the other row commands, an empty argument means the end of the table and not the
    // current row. "insert 2" gives 1, so the new row takes the place of the second.
    const int before = row.empty() ? table->GetRowCount() : NeedRow(session, *table, row);
    if (before < 0) return false;
    if (!table->Insert(before)) return RefuseNewRow(session, *table, before);
    session.NoteEntry();
    session.ViewTable();
    return session.ShowAfterwards();
}

bool Remove(Session& session, const std::string& row) {
    if (!WithRow(session, row, &TeskTableTag::Delete, "This row can't be removed.")) return false;
    // Noted only after the table has let the row go, since a refused removal leaves nothing that
    // could be lost.
    session.NoteEntry();
    return true;
}

bool Cell(Session& session, const std::string& line) {
    TeskTableTag* table = NeedTable(session);
    if (!table) return false;
    std::string rest = SplitFirstWord(line).rest;
    const bool isNew = IsSame(SplitFirstWord(line).first, "new");
    // A new row gets the index behind the last one, and its column and value follow the first
    // word. Otherwise FindRow replaces rest with what follows the row: "cell 2 Item Hinge" gives
    // row 1 and "Item Hinge", which then splits into the column Item and the value Hinge.
    int row = isNew ? table->GetRowCount() : FindRow(*table, line, rest);
    if (row < 0) row = RefuseRow(session, *table);
    if (row < 0) return false;
    const Controls columns = ColumnsOf(*table);
    std::string value;
    const auto column =
        NeedOne(session, FindAtBeginning(columns, rest, value), columns, "column", rest);
    if (!column) return false;
    // The row is added only after the column has been found, so a mistyped column leaves no empty
    // row behind.
    if (isNew && !table->Insert(row)) return RefuseNewRow(session, *table, row);
    session.ViewTable();
    // After an insertion the table's own current row is used, not the index that was asked for.
    const bool entered = EnterInRow(session, *column, isNew ? table->current : row, value);
    // The new row is there in any case.
    if (entered || isNew) session.ShowAfterwards();
    // A new row whose value was refused is shown, yet the command still counts as failed.
    return entered;
}

bool Sort(Session& session, const std::string& name) {
    TeskTableTag* table = NeedTable(session);
    if (!table) return false;
    const auto column = NeedNamed(session, ColumnsOf(*table), "column", name);
    if (!column) return false;
    // The form wants the position among all of the table's objects, counted from 1, and not the
    // one among its columns. A column that is third in objects is sent as 3.
    const auto place = std::ranges::find(table->objects, column->object,
                                         [](const auto& each) { return each.get(); });
    const bool sorts = TableGetFormMgr(table)->Send(formColumnClicked, table->holder,
                                                    place - table->objects.begin() + 1);
    if (sorts) session.ViewTable();
    return sorts ? session.ShowAfterwards() : session.Fail("This table keeps its order.");
}

bool Table(Session& session, const std::string& name) {
    const auto table = NeedNamed(session, Tables(), "table", name);
    if (table) session.ChooseTable(*table->object);
    return table && session.ShowAfterwards();
}

// The menu that the form or sub-form around a table has for it. Empty where there is none.
std::optional<MenuInfo> MenuOf(TeskTableTag& table) {
    FormMgrTag& around = *TableGetFormMgr(&table);
    // The menu comes as an address in an integer and is only lent. It is copied before
    // formFreeMenu gives it back, and from there on only the copy is used.
    const std::int64_t lent = around.Send(formGetMenu);
    if (lent == 0) return {};
    MenuInfo menu = *reinterpret_cast<const MenuInfo*>(lent);
    around.Send(formFreeMenu, nullptr, lent);
    // These are starting values: new is possible, delete needs a current row, and an item with a
    // named command needs that command to exist. The form gets the state afterwards and can still
    // change it, so this order matters.
    for (MenuInfo::Item& item : menu.m_items) {
        item.enabled = item.command == menuNew || OVCommands.Exists(item.run) ||
                       (item.command == menuDelete && table.current >= 0);
    }
    SetMenuStateTag state{.m_menu = &menu, .m_menuId = menu.m_id};
    around.Send(formSetMenuState, nullptr, reinterpret_cast<std::int64_t>(&state));
    return menu;
}

bool Menu(Session& session, const std::string& typed) {
    TeskTableTag* table = NeedTable(session);
    if (!table) return false;
    const auto menu = MenuOf(*table);
    if (!menu) return session.Fail("This table has no menu.");
    if (typed.empty()) return session.Say(WriteMenu(*menu));
    const MenuInfo::Item* item = NeedMenuItem(session, *menu, typed);
    if (!item) return false;
    if (!item->enabled) return session.Fail("This can't be done now. Select a row first.");
    // Delete and new take the way of the typed commands, so that they note the entry and explain
    // refusals alike. Remove takes "" for the current row.
    if (item->command == menuDelete) return Remove(session, "");
    if (item->command == menuNew) {
        // Insert expects a number as typed, counted from 1: current 2 becomes "3", which NeedRow
        // turns back into 2. Without a current row, the new one goes to the end.
        return Insert(session, table->current < 0 ? "" : std::to_string(table->current + 1));
    }
    // An item without a named command is known only to the form, which gets its number.
    if (item->run.empty()) {
        TableGetFormMgr(table)->Send(formCommand, nullptr, item->command);
        return session.ShowAfterwards();
    }
    const Util::Status status = OVCommands.Execute(item->run);
    return status.Failed() ? session.Fail(status.GetMessage()) : session.ShowAfterwards();
}

Offers OfferTables(Session&, const std::string& typed) { return {typed, CaptionsOf(Tables())}; }

Offers OfferRows(Session& session, const std::string& typed) {
    Offers offers{typed};
    TeskTableTag* table = session.GetTable();
    // The condition also covers a missing table. Only the first name of each row is offered, and a
    // row without letters offers nothing.
    for (int row = 0; table && row < table->GetRowCount(); ++row) {
        const std::vector<std::string> names = NamesOf(*table, row);
        if (!names.empty()) offers.words.push_back(names.front());
    }
    return offers;
}

Offers OfferColumns(Session& session, const std::string& typed) {
    return session.GetTable() ? Offers{typed, CaptionsOf(ColumnsOf(*session.GetTable()))}
                              : Offers();
}

Offers OfferCells(Session& session, const std::string& typed) {
    if (!session.GetTable() || typed.find(' ') == typed.npos) return {typed, {"new "}};
    std::string rest;
    // The result is ignored on purpose: when no row matches, as with "new", rest still holds what
    // follows the first word, and that is where the column begins.
    FindRow(*session.GetTable(), typed, rest);
    return OfferFieldAndValue(ColumnsOf(*session.GetTable()), rest);
}

Offers OfferMenu(Session& session, const std::string& typed) {
    // Completion asks the form for its menu just as the command does, so the form's handlers for
    // it must bear being called while a line is still being typed.
    const auto menu = session.GetTable() ? MenuOf(*session.GetTable()) : std::nullopt;
    return menu ? Offers{typed, TextsOf(*menu)} : Offers();
}

using enum Command::Place;
// An entry added here has to be for inForms, since the code behind it counts on an open form.
const Command commands[] = {
    {inForms, "table", "NAME", "chooses the table that the next commands mean", "table Items",
     Table, OfferTables},
    {inForms, "select", "ROW", "goes to a row of the table, and marks it with *", "select 2",
     Select, OfferRows},
    {inForms, "edit", "[ROW]", "opens a row, as a double click does", "edit 2", Edit, OfferRows},
    {inForms, "cell", "ROW COLUMN VALUE", "enters a value in a cell; the row new is added",
     "cell new Item Hinge", Cell, OfferCells},
    {inForms, "insert", "[ROW]", "adds a row before this one, or at the end", "insert 2", Insert,
     OfferRows},
    {inForms, "remove", "[ROW]", "removes a row", "remove 2", Remove, OfferRows},
    {inForms, "sort", "COLUMN", "sorts the table by a column, or the other way round", "sort Name",
     Sort, OfferColumns},
    {inForms, "menu", "[ITEM]", "shows the table's menu, or runs one of its items",
     "menu Delete Rate", Menu, OfferMenu},
};

}  // namespace

// The span points into a static array, so it stays valid for the whole run.
Commands TableCommands() { return commands; }
