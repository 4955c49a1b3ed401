// The commands for those who build on the library: what a list tells a screen that can draw more
// than a terminal, and its answers to the questions that carry only numbers.
#include <algorithm>
#include <iterator>
#include <sstream>

#include "host/list_commands.h"
#include "host/words.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/form_questions.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/record_table.h"

namespace {

// Any other message would take a number for an address, or change something.
constexpr int questions[] = {7,  21,  25,  26,  27,  33,  44,  47,  56,  57,  80,  89,  91,
                             94, 105, 113, 116, 118, 119, 121, 128, 132, 133, 134, 135, 136};

std::string WriteWidths(const EdListDropDownWidths& widths) {
    std::string text = std::to_string(widths.whole) + " wide";
    for (const int stop : widths.stops) text += ", a cell at " + std::to_string(stop);
    return text + ", option " + std::to_string(widths.option);
}

using Lines = std::vector<std::pair<const char*, std::string>>;

bool SayLines(Session& session, const Lines& lines) {
    std::string text;
    for (const auto& [label, value] : lines) {
        text += WriteAfter(std::string("  ") + label + ": ", value, session.terminal.GetWidth());
    }
    return session.Say(text);
}

std::string WritePopup(const EdListPopupLook& look) {
    return "menus " + std::to_string(look.menu) + " and " + std::to_string(look.menuOfParts) +
           ", warning " + std::to_string(look.levelWarning) + ", option " +
           std::to_string(look.option);
}

std::string Untabbed(std::string text) {
    std::ranges::replace(text, '\t', ' ');
    return text;
}

std::string WriteCells(const std::vector<std::string>& cells) {
    std::string text;
    for (const std::string& cell : cells) text += (text.empty() ? "" : " | ") + cell;
    return text;
}

std::string WritePlace(const CAbstractEdListElement& element) {
    const void* record = element.GetDiskDataPtr();
    if (!record) return "";
    const EdListRecordPlace place = EdListGetRecordPlace(element.GetList(), record);
    return "view " + std::to_string(place.view) + ", level " + std::to_string(place.subLevel) +
           ", parent " + std::to_string(place.parent) + (place.isHidden ? ", inactive" : "") +
           (place.isToBeDeleted ? ", to be deleted" : "");
}

bool About(Session& session, const std::string&) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    EdListTag* list = window->m_list;
    const short view = window->m_view;
    const EdListWindow::Look look = window->GetLook();
    const auto filters = CreateMemFilterBag(list, view, false);
    Lines lines{
        {"Help topic", std::to_string(EdListGetHelpId(list, view))},
        {"Help window", std::to_string(EdListGetHelpWindow(list, view))},
        {"Description", std::to_string(look.description)},
        {"Payroll option", std::to_string(look.payrollOption)},
        {"Search field", look.offersSearch ? "yes" : "no"},
        {"Drop-down of a field", WriteWidths(EdListGetDropDownWidths(list, view))},
        {"Drop-down of a cell", WriteWidths(EdListGetDropDownWidths(list, view, DropDownOf::cell))},
        {"Own report filters", std::to_string(filters ? filters->GetCount() : 0)},
        {"Pop-up list", WritePopup(EdListGetPopupLook(list, view))},
    };
    if (const int count = EdListGetOwnCount(list, view); count >= 0) {
        lines.emplace_back("Own count", std::to_string(count));
    }
    if (window->m_selected != 0) {
        const auto element = EdListInstantiateClass(list, window->m_selected, featurePlain);
        const bool isOffered =
            EdListNewPopupFilters(list, view, false, nullptr)->Passes(window->m_selected);
        const auto context = EdListNewContextInfo(*element);
        lines.insert(lines.end(),
                     {{"Selected entry", EdListGetOwnName(*element)},
                      {"Full name", EdListGetFullName(*element)},
                      {"Its place", WritePlace(*element)},
                      {"Found by", Untabbed(EdListGetElementText(*element))},
                      {"In drop-downs", WriteCells(EdListGetDropDownCells(*element))},
                      {"For other windows", context ? context->fullName : ""},
                      {"In reports", EdListGetReportName(*element, showName)},
                      {"By description", EdListGetReportName(*element, showDescription)},
                      {"By both", EdListGetReportName(*element, showBoth)},
                      {"First line", EdListGetLineText(*element, 0)},
                      {"In pop-up lists", isOffered ? "yes" : "no"}});
    }
    return SayLines(session, lines);
}

// With a number, also of the object and of the area that have it.
bool AboutForm(Session& session, const std::string& typed) {
    FormWinTag* form = Session::GetForm();
    if (!form) return session.Fail("Open a form first.");
    EdListFitForm(form);
    const EdListFormLook look = EdListGetFormLook(form);
    Lines lines{{"Help anchor", EdListGetFormHelp(form)},
                {"The list's own question", look.isSub ? "yes" : "no"},
                {"Helper window", look.showsHelperWindow ? "yes" : "no"},
                {"Kind of areas", std::to_string(look.kindOfAreas)}};
    if (const auto number = static_cast<short>(NumberOf(typed))) {
        const EdListObjectLook object = EdListGetObjectLook(form, number);
        lines.emplace_back("Drop-down", WriteWidths({object.dropWidth, {object.dropColumn}}));
        lines.emplace_back("Tool tip", object.toolTip);
        if (const auto area = EdListGetFormArea(form, number)) {
            lines.emplace_back("Area at",
                               std::to_string(area->left) + ", " + std::to_string(area->top));
        }
    }
    return SayLines(session, lines);
}

bool Type(Session& session, const std::string& name) {
    const EdListWindow* window = NeedWindow(session);
    return window && session.Say(std::to_string(EdListFindType(window->m_list, name)));
}

bool RowLines(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    std::istringstream numbers(typed);
    int height = 0;
    numbers >> height;
    if (height <= 0) return session.Fail("Type the height of a line, and the numbers of fields.");
    const std::vector<std::int32_t> fields(std::istream_iterator<std::int32_t>(numbers), {});
    return session.Say(
        std::to_string(EdListCountRowLines(window->m_list, window->m_view, fields, height)));
}

bool Usable(Session& session, const std::string& action) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    const auto selected = EdListInstantiateClass(window->m_list, window->m_selected, featurePlain);
    const bool isDisabled = EdListIsActionDisabled(
        window->m_list, window->m_view, static_cast<int>(NumberOf(action)), selected.get());
    return session.Say(isDisabled ? "no" : "yes");
}

bool Ask(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    int message = 0, first = 0, second = 0;
    std::istringstream(typed) >> message >> first >> second;
    if (std::ranges::count(questions, message) == 0) {
        std::vector<std::string> numbers;
        for (const int question : questions) numbers.push_back(std::to_string(question));
        return session.Fail("A list can be asked " + OneOf(numbers) + ".");
    }
    return session.Say(std::to_string(window->m_list->SendUnchecked(
        static_cast<EdProcMsgType>(message), window->m_view, first, second)));
}

bool Criteria(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    EdListCritTag first, second, both;
    std::istringstream(typed) >> first.code >> second.code;
    // After a few choices of its own, a list has a criterion for each record.
    if (std::min(first.code, second.code) < 1 ||
        std::max(first.code, second.code) > 2 * mostRecords) {
        return session.Fail("Type the numbers of two criteria.");
    }
    const bool canMeet = EdListCritAnd(window->m_list, window->m_view, &both, &first, &second);
    return session.Say(canMeet ? std::to_string(both.code) : "They exclude each other.");
}

const Command commands[] = {
    {Command::inLists, "criteria", "N N", "shows what the list makes of two criteria of filters",
     Criteria},
    {Command::inLists, "about", "", "shows what the list tells other screens of itself", About},
    {Command::inLists, "ask", "MESSAGE [N [N]]", "shows the list's answer to a numbered question",
     Ask},
    {Command::inLists, "usable", "ACTION",
     "tells whether a numbered action fits the selected entry", Usable},
    {Command::inLists, "typeof", "NAME", "shows the list's number for the name of a type", Type},
    {Command::inLists, "rowlines", "HEIGHT FIELD...", "tells how many lines such a row takes",
     RowLines},
    {Command::inForms, "about", "[N]", "shows what the list tells other screens of the form",
     AboutForm},
};

}  // namespace

Commands QuestionCommands() { return commands; }
