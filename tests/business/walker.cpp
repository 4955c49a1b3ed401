/*
 * Picks at random each line that a make-believe user types, and keeps the latest part of the talk.
 * ReadLine looks at what is in front: a question gets a number, a form a command from InForm, and
 * a list one from InList. Some choices span several lines, so members carry them over: PlanMerge
 * leaves a name for the next form, and Write notes that a date is wanted. All chance comes from
 * one seeded generator, so the same seed repeats a walk as long as the program answers the same.
 */
#include "tests/business/walker.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <utility>

#include "host/list_reading.h"
#include "host/session.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_window.h"

namespace {

constexpr const char* words[] = {"Alder", "Birch", "Cedar", "Elm",   "Fir",      "Oak",
                                 "Pine",  "Yew",   "EUR",   "Sales", "Oak:Leaf", "12"};
constexpr const char* numbers[] = {"0", "1", "2.5", "10", "19.99", "250", "-4", "15%"};
constexpr const char* dates[] = {"1/1/2024", "2/29/2024", "6/15/2025", "12/31/2025"};
// Entries that are repeated are drawn more often: "edit" comes up 4 times in 12, "delete" 2 times.
constexpr const char* rowCommands[] = {"edit",    "edit",    "edit",     "edit",
                                       "delete",  "delete",  "inactive", "indent",
                                       "outdent", "details", "click",    "report"};
constexpr const char* listCommands[] = {"new", "new", "new", "new", "new", "undo", "hidden"};

// After so many lines he tries to get out of the forms, and after that he gives up.
constexpr int patience = 40, mostLinesInForms = 400;

std::string Number(std::size_t number) { return std::to_string(number); }

}  // namespace

std::optional<std::string> Walker::ReadLine(const char* prompt, const Completer&) {
    if (beforeLine) beforeLine();
    const FormWinTag* form = Session::GetForm();
    // Counts all lines since a list was in front, also over several forms in a row, and starts
    // again at 0 when no form is open.
    m_linesInForms = form ? m_linesInForms + 1 : 0;
    // No line at all stands for the end of the input.
    if (m_linesInForms > mostLinesInForms) return {};
    std::string line;
    // Comes before the form, as a question can be asked while one is open. The answer is 1 in 7 of
    // 9 cases, and 2 or 3 in one each.
    if (*prompt == '?') {
        line = Number(OneIn(3) ? 1 + Below(3) : 1);
    } else if (form) {
        const bool leaves = m_linesLeft <= 0 || m_linesInForms > patience;
        line = !leaves ? InForm(*form) : OneIn(2) ? "cancel" : "close";
    } else {
        // Back at a list, a name that was never typed is dropped, or it would end up in some later
        // form.
        m_takenName.clear();
        line = m_linesLeft > 0 ? InList(Session::GetWindow()) : "quit";
    }
    // Goes below 0 while he is still leaving forms, so the checks ask for more than 0 and not for
    // 0 itself.
    --m_linesLeft;
    Note("> " + line + "\n");
    return line;
}

void Walker::Write(const std::string& text) {
    constexpr std::size_t longest = 160;
    // Every refusal says what is wrong.
    EXPECT_EQ(text.find("given only the number"), text.npos) << text;
    // The space in front keeps words like "update" from counting. The wish stays until ValueFor
    // uses it.
    m_wantsDate |= text.find(" date") != text.npos;
    Note(text.substr(0, std::min(text.find('\n'), longest)) + "\n");
}

// A crash leaves no trail, so WALK_ALOUD has him say all at once.
void Walker::Note(const std::string& text) {
    constexpr std::size_t remembered = 150;
    if (std::getenv("WALK_ALOUD")) std::cerr << text;
    m_trail.push_back(text);
    if (m_trail.size() > remembered) m_trail.pop_front();
}

std::string Walker::GetTrail() const {
    std::string trail;
    for (const std::string& text : m_trail) trail += text;
    return trail;
}

std::string Walker::InList(EdListWindow* window) {
    // The lists that hold the books together get more of his visits.
    constexpr const char* large[] = {"Chart of Accounts", "Item List", "Item List", "Name List",
                                     "Customers",         "Vendors",   "Employees", "Other Names"};
    const auto anyList = [&] { return Number(AnyOf(AllLists())->m_type); };
    // Each chance from here on applies only to what the ones before have left: a cleanup comes in
    // 6/7 * 1/40, or about 2 percent of the lines.
    if (!window || !HasWindow(*window->m_list) || OneIn(7)) {
        if (!m_haunts.empty()) return "open " + AnyOf(m_haunts);
        return "open " + (OneIn(2) ? AnyOf(large) : anyList());
    }
    if (OneIn(40)) return "cleanup " + (OneIn(2) ? Number(window->m_list->m_type) : anyList());
    if (window->m_list->m_type == OvEnumerations::EL_NAME && OneIn(10)) return "menu Add Job";
    const MenuInfo* menu = window->GetMenu();
    if (menu && !menu->m_items.empty() && OneIn(6)) {
        return "menu " + Number(AnyOf(menu->m_items).command);
    }
    const std::size_t rows = window->GetRecords().size();
    // Without rows he must not get further, because Below cannot divide by 0.
    if (rows == 0 || OneIn(3)) return AnyOf(listCommands);
    if (rows > 1 && OneIn(6)) return PlanMerge(*window);
    const std::string row = " #" + Number(1 + Below(rows));
    if (OneIn(10)) return "move" + row + " under #" + Number(1 + Below(rows));
    return AnyOf(rowCommands) + row;
}

// Only entries of one type can become one.
std::string Walker::PlanMerge(EdListWindow& window) {
    // Merging is done by renaming: this opens one entry and leaves the name of another for InForm
    // to type. Without another of its type it is a plain edit. Needs at least one row.
    const std::vector<int> records = window.GetRecords();
    const std::size_t row = Below(records.size());
    const auto typeOf = [&](int recNum) {
        return EdListInstantiateClass(window.m_list, recNum, featurePlain)->GetAbstractType();
    };
    std::vector<int> others = records;
    // The type of the chosen entry is looked up once, in the capture, and not again for each
    // record.
    std::erase_if(others, [&, type = typeOf(records[row])](int recNum) {
        return recNum == records[row] || typeOf(recNum) != type;
    });
    if (!others.empty()) {
        m_takenName = EdListInstantiateClass(window.m_list, AnyOf(others), featurePlain)->GetName();
    }
    return "edit #" + Number(row + 1);
}

std::string Walker::InForm(const FormWinTag& form) {
    // The second half of a merge: the taken name was typed in the line before and is now saved,
    // before anything else can change it.
    if (std::exchange(m_savesNext, false)) return "ok";
    const FormReading reading(form);
    Controls fields = reading.fields;
    std::erase_if(fields, [](const Control& field) { return !field.object->IsUsable(); });
    // The first field for words is the name.
    const auto name = std::ranges::find_if(fields, [](const Control& field) {
        return field.object->kind == FormObjTag::text && field.object->length > 0;
    });
    // The name is taken out even if the form has no field for it, so it is tried only once.
    if (const std::string taken = std::exchange(m_takenName, "");
        !taken.empty() && name != fields.end()) {
        m_savesNext = true;
        return "set " + Number(name->number) + " " + taken;
    }
    if (name != fields.end() && m_linesInForms == 1 && OneIn(2)) return Fill(*name);
    // What a form misses, it selects.
    const auto selected =
        std::ranges::find(fields, form.focus, [](auto& at) { return at.object->id; });
    // If the form is still there after he tried to finish, OneIn(1) makes him fill the selected
    // field for certain; otherwise it is one chance in 4.
    if (selected != fields.end() && OneIn(std::exchange(m_hasFinished, false) ? 1 : 4))
        return Fill(*selected);
    // What has little to fill in is soon done.
    const bool isShort = fields.size() < 3 && reading.tables.empty();
    if (OneIn(isShort ? 2 : 4)) return Finish(form);
    if (!reading.tabs.empty() && OneIn(m_favourite.empty() ? 8 : 4)) {
        return "tab " + AnyOf(reading.tabs).caption;
    }
    const auto favourite = std::ranges::find_if(reading.buttons, [&](const Control& button) {
        return !m_favourite.empty() && button.object->IsUsable() &&
               button.caption.find(m_favourite) != std::string::npos;
    });
    if (favourite != reading.buttons.end() && OneIn(3)) {
        return "press " + Number(favourite->number);
    }
    if (!reading.buttons.empty() && OneIn(6))
        return "press " + Number(AnyOf(reading.buttons).number);
    if (!reading.tables.empty() && OneIn(3)) return InTable(AnyOf(reading.tables));
    return fields.empty() ? Finish(form) : Fill(AnyOf(fields));
}

// In an assistant OK has to wait for the last step.
std::string Walker::Finish(const FormWinTag& form) {
    m_hasFinished = true;
    const auto isUsable = [&](short button) {
        const FormObjTag* object = form.Find(button);
        return object && object->IsUsable();
    };
    // "next" needs a usable button, and is taken if OK is not usable or else once in 3 times. In
    // all other cases it is "ok", even if that button cannot be used.
    return isUsable(buttonNext) && (OneIn(3) || !isUsable(buttonOK)) ? "next" : "ok";
}

std::string Walker::InTable(const Control& table) {
    TeskTableTag& rows = *table.object->rows;
    const Controls columns = ColumnsOf(rows);
    if (columns.empty() || OneIn(6)) return "table " + Number(table.number);
    // One more than there are rows: 0 stands for a new row, 1 and up for those that exist.
    std::size_t row = Below(rows.GetRowCount() + 1);
    const Control* column = &AnyOf(columns);
    if (rows.current >= 0 && !OneIn(3)) {
        // He goes on with what the row at work has nothing in.
        const auto isEmpty = [&](const Control& each) {
            return each.object->IsUsable() && rows.GetCell(rows.current, each.object->id).empty();
        };
        // `current` counts from 0, but commands count rows from 1. If nothing is empty, the column
        // drawn above stays.
        row = rows.current + 1;
        if (const auto empty = std::ranges::find_if(columns, isEmpty); empty != columns.end()) {
            column = &*empty;
        }
    } else if (row != 0 && OneIn(6)) {
        return "remove " + Number(row);
    }
    return "cell " + (row == 0 ? "new" : Number(row)) + " " + Number(column->number) + " " +
           ValueFor(*column->object);
}

std::string Walker::Fill(const Control& field) {
    if (IsBox(*field.object)) return "check " + Number(field.number);
    return "set " + Number(field.number) + " " + ValueFor(*field.object);
}

std::string Walker::ValueFor(const FormObjTag& field) {
    if (IsBox(field)) return OneIn(2) ? "yes" : "no";
    if (OneIn(15)) return "";
    if (field.kind == FormObjTag::text) {
        // Only a field for words has a length.
        if (field.length > 0) return OneIn(4) ? AnyOf(numbers) : AnyOf(words);
        if (std::exchange(m_wantsDate, false)) return AnyOf(dates);
        // Makes a word in 1 of 4 cases, a date in 3/4 * 1/3 = 1/4 and a number in the remaining
        // half.
        return OneIn(4) ? AnyOf(words) : OneIn(3) ? AnyOf(dates) : AnyOf(numbers);
    }
    const PickListTag offered = field.choices ? field.GetChoices() : PickListTag();
    // Now and then he types a word that may not be on offer, and he has to if nothing is.
    return offered.entries.empty() || OneIn(8) ? AnyOf(words) : AnyOf(offered.entries).text;
}
