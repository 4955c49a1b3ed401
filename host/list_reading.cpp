/*
 * Finds lists and their views by what a person types, and writes their rows and single entries as
 * text. The titles come from the lists themselves, and the searches for lists and views share one
 * test for a full name, so that the two agree on who owns it. Rows are written from the columns of
 * a window, while the details of an entry come from its dictionary, field by field. Nothing is
 * kept between calls: lists, views and titles are read anew each time.
 */
#include "host/list_reading.h"

#include <algorithm>
#include <set>

#include "host/words.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/window_texts.h"

namespace {

constexpr std::size_t longestName = 4096;

// The values go to the list as the last argument of its message, so they can't be renumbered
// freely.
enum TitleKind { longTitle = 0, shortTitle = 1 };
std::string TitleOf(EdListTag& list, TitleKind kind, short view = 0) {
    // Empty at first, so that a list which writes nothing has an empty title.
    char title[256] = "";
    list.Send(ELMSG_GET_LIST_TITLE, view, title, kind);
    return title;
}

// By its number, or one of its titles in full.
bool IsNameOf(EdListTag& list, const std::string& name) {
    const std::string title = TitleOf(list, longTitle), other = TitleOf(list, shortTitle);
    // The number is compared as text, so 7 fits and 07 doesn't. The last two tests let "Customer"
    // stand for a title "Customer List".
    return name == std::to_string(list.m_type) || IsSame(name, title) || IsSame(name, other) ||
           IsSame(name + " List", title) || IsSame(name + " List", other);
}

// A view for which its list has no title of its own goes by that of its window.
std::string TitleOf(const ListView& view, TitleKind kind) {
    // A list that ignores the view answers with its ordinary title. Two equal titles therefore
    // mean that the view has none.
    const std::string title = TitleOf(*view.list, kind, view.view);
    return title != TitleOf(*view.list, kind) ? title : EdListGetWindowTitle(view.list, view.view);
}

}  // namespace

std::vector<EdListTag*> AllLists() {
    std::vector<EdListTag*> lists;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        lists.push_back(EdListListGetEdList(number));
    }
    return lists;
}

std::string TitleOf(EdListTag& list) { return TitleOf(list, longTitle); }

std::vector<ListView> ViewsOf(EdListTag& list) {
    std::vector<ListView> views;
    // Views count from 1, as 0 is the list itself. One that shares the help window of its list is
    // left out.
    for (short view = 1; view <= std::ssize(list.m_helpOfViews); ++view) {
        if (list.GetHelp(view).window != list.m_help.window) views.push_back({&list, view});
    }
    return views;
}

std::string TitleOf(const ListView& view) { return TitleOf(view, shortTitle); }

std::optional<ListView> FindView(const std::string& name) {
    std::optional<ListView> beginning;
    for (EdListTag* list : AllLists()) {
        for (const ListView& view : ViewsOf(*list)) {
            for (const std::string& title : {TitleOf(view, longTitle), TitleOf(view, shortTitle),
                                             EdListGetWindowTitle(list, view.view)}) {
                // A full title wins at once. A beginning is only remembered, the first one found,
                // because a later view may still fit in full. An empty name would be the beginning
                // of every title and is kept out.
                if (IsSame(name, title) || IsSame(name, title + " List")) return view;
                if (!beginning && !name.empty() && BeginsWith(title, name)) beginning = view;
            }
        }
    }
    const auto isNamed = [&](EdListTag* list) { return IsNameOf(*list, name); };
    // The full name of a list goes before the beginning of a view's title. With a list "Price" and
    // a view "Price Rules", "price" answers nothing here, and the caller goes on to the list.
    return std::ranges::any_of(AllLists(), isNamed) ? std::nullopt : beginning;
}

bool HasWindow(const EdListTag& list) {
    const EdListHelpInfo& help = list.m_help;
    return help.module && help.module->Find("listwindow", help.window);
}

std::vector<EdListTag*> FindLists(const std::string& name) {
    std::vector<EdListTag*> same, beginning;
    for (EdListTag* list : AllLists()) {
        const std::string title = TitleOf(*list), other = TitleOf(*list, shortTitle);
        if (IsNameOf(*list, name)) {
            same.push_back(list);
        } else if (!name.empty() && (BeginsWith(title, name) || BeginsWith(other, name))) {
            beginning.push_back(list);
        }
    }
    // Beginnings count only if no list fits in full. Otherwise a list whose title begins another's
    // could never be named alone.
    return same.empty() ? beginning : same;
}

std::string FullNameOf(EdListTag& list, int recNum) {
    char name[longestName];
    const auto element = EdListInstantiateClass(&list, recNum, featurePlain);
    // Where people enter no names, they may be keys.
    return HasWindow(list) ? element->GetQualifiedName(name)
                           : element->GetQualifiedNameForAuditTrail(name);
}

std::string WriteRows(const EdListWindow& window, const std::vector<int>& records,
                      const Excerpt& excerpt, std::size_t width) {
    // The table gets the place of its first row among all, so that the numbers go on: an excerpt
    // from 20 starts with row 21. Those are the numbers that people type.
    TextTable table{.columns = EdListGetTextColumns(window), .first = excerpt.begin};
    // A list without a window shows its names.
    const bool hasOnlyNames = window.m_columns.empty();
    // This column and the cell put in front of each row below belong together; one without the
    // other would shift the values.
    if (hasOnlyNames) table.columns.insert(table.columns.begin(), {"Name"});
    for (std::size_t place = excerpt.begin; place < excerpt.end; ++place) {
        // The excerpt must have been made for these records, as its end is taken as the limit
        // without a further check.
        const int recNum = records[place];
        const bool isInactive = window.m_list->GetHeader(recNum)->GetIsHidden();
        auto& cells =
            table.rows.emplace_back(EdListGetTexts(window, recNum), FormFont{.dim = isInactive})
                .cells;
        if (hasOnlyNames) cells.insert(cells.begin(), FullNameOf(*window.m_list, recNum));
        // The place among all rows, not within the excerpt. If the selected entry lies outside,
        // nothing is marked.
        if (recNum == window.m_selected) table.marked = place;
    }
    // Must come before the table is written, since it takes the columns out of it.
    const std::vector<std::string> left = LeaveOutWhatDoesNotFit(table, width);
    std::string text = WriteTable(table, width);
    if (!left.empty()) {
        text += WriteAfter("  ",
                           "No room for " + AllOf(left) +
                               ". Type details and a row to see all of it, or column and a title "
                               "to take that one away.",
                           width);
    }
    return text;
}

static std::string NameOfParent(EdListTag& list, int recNum) {
    const int parent = list.GetHeader(recNum)->GetParent();
    // 0 is an entry at the top level. The empty text makes WriteDetails leave the line out.
    return parent ? EdListInstantiateClass(&list, parent, featurePlain)->GetName() : "";
}

std::string WriteDetails(EdListTag& list, int recNum, std::size_t width) {
    std::string text = Styled(FullNameOf(list, recNum), {.bold = true}) + "\n";
    const auto element = EdListInstantiateClass(&list, recNum, featurePlain);
    CElComponent* fields = ElDictGetComponent(&list, element ? element->GetView() : 0);
    if (!fields) return text;
    // Of two fields with one label, the second is the same value without the user's limits.
    std::set<std::string> labels;
    for (const DictEntryTag& entry : fields->GetEntries()) {
        const bool isParent = entry.at.source == dictItself && element && element->GetMaxSubLevel();
        const std::string label = isParent ? "Part of" : fields->GetLabel(entry.field);
        // Only fields that ask their component can be switched off in this way; the others don't
        // depend on its answer.
        const bool isOff =
            entry.usage & dictAskComponent && !ElDictFieldIsUsed(*fields, entry, dictInFilters);
        // The label is entered last, so a field that is skipped as unused or off doesn't claim it,
        // and a later one with the same label can still be shown. A field with an empty value does
        // claim it.
        if (entry.isNotInUse || isOff || !labels.insert(label).second) continue;
        const std::string value =
            isParent ? NameOfParent(list, recNum) : fields->GetText(entry.field, recNum);
        if (!label.empty() && !value.empty()) text += WriteAfter("  " + label + ": ", value, width);
    }
    // What the company has defined itself: custom fields, and the prices under its levels.
    CElDictionary& dictionary = *GetElDictionary(fields->GetDictId());
    for (const auto [type, field] : dictionary.GetCritEntries()) {
        CElComponent& more = *dictionary.GetComponent(type);
        // Custom fields count in any case, other kinds only once their field has been given a
        // name.
        const bool isDefined =
            type == CElComponent::customFields || !more.Find(field)->fieldName.empty();
        // The component written above is passed over, or its fields would appear twice.
        if (&more == fields || !isDefined) continue;
        const std::string value = more.GetText(field, recNum);
        if (!value.empty()) text += WriteAfter("  " + more.GetLabel(field) + ": ", value, width);
    }
    return text;
}
