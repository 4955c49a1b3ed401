// The command "new", alone or with the kind of entry that is wanted. A kind is a type, which the
// form of a new entry asks for, or it has an item of its own in the list's menu, such as Add Job.
#include <algorithm>

#include <toml++/toml.h>

#include "host/entering.h"
#include "host/list_commands.h"
#include "host/list_reading.h"
#include "host/words.h"
#include "platform/basekit/resources.h"
#include "platform/commandhub/menu.h"
#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"

namespace {

constexpr char typeCaption[] = "Type";

struct Kind {
    std::string name;
    int command;
};

std::vector<Kind> KindsInMenu(const MenuInfo& menu) {
    std::vector<Kind> kinds;
    for (const MenuInfo::Item& item : menu.m_items) {
        const Split text = SplitFirstWord(Plain(item.text));
        if ((text.first == "New" || text.first == "Add") && !text.rest.empty()) {
            kinds.push_back({text.rest, item.command});
        }
    }
    return kinds;
}

// The definition of a window says `typed = true` when the form of a new entry has a field for its
// type. Other lists have types that follow from the entry, or that a form of its own asks for.
bool AsksForType(const EdListWindow& window) {
    const EdListHelpInfo& help = window.m_list->GetHelp(window.m_view);
    const toml::table* definition =
        help.module ? help.module->Find("listwindow", help.window) : nullptr;
    return definition && (*definition)["typed"].value_or(false);
}

std::vector<std::string> TypesOf(const EdListWindow& window) {
    std::vector<std::string> types;
    CElComponent* fields = ElDictGetComponent(window.m_list, window.m_view);
    if (!fields || !AsksForType(window)) return types;
    for (const DictEntryTag& field : fields->GetEntries()) {
        if (!IsSame(fields->GetLabel(field.field), typeCaption)) continue;
        // A list may offer none to filters, and yet have names for them.
        const auto values = fields->CElComponent::GetPickList(field.field);
        if (!values) continue;
        for (const auto& type : values->entries) types.push_back(type.text);
    }
    return types;
}

std::vector<std::string> NamesOf(const std::vector<Kind>& kinds) {
    std::vector<std::string> names;
    for (const Kind& kind : kinds) names.push_back(kind.name);
    return names;
}

// Those that "new" alone doesn't mean.
std::vector<Kind> Further(std::vector<Kind> kinds) {
    std::erase_if(kinds, [](const Kind& kind) { return kind.command == menuNew; });
    return kinds;
}

// The field "Type" or, say, "Account Type".
std::optional<Control> FindTypeField(const FormWinTag& form) {
    for (const Control& field : FormReading(form).GetTextFields()) {
        const std::size_t blank = field.caption.rfind(' ') + 1;
        if (IsSame(field.caption.substr(blank), typeCaption)) return field;
    }
    return {};
}

bool CreateOfType(Session& session, const EdListWindow& window, const std::string& type) {
    FormWinTag* form = EdListDoEdit(window.m_list, window.m_view, 0);
    if (!form) return session.FailUntold("Nothing was done.");
    const auto field = FindTypeField(*form);
    const auto enter = [&](const FormValue& value) {
        return form->Enter(field->object->id, value);
    };
    if (!field) session.Fail("Type new alone, and choose the type there.");
    if (field && EnterTyped(session, *field, type, enter)) return session.ShowAfterwards();
    FormWinClose(form, saveNothing, 0);
    return false;
}

// What opens a list also names its entries: "open Customer" and there "new Customer".
bool Opens(const std::string& name, const EdListWindow& window) {
    const std::optional<ListView> view = FindView(name);
    return view ? view->list == window.m_list && view->view == window.m_view
                : FindLists(name) == std::vector{window.m_list};
}

}  // namespace

bool CreateEntry(Session& session, const std::string& kind) {
    EdListWindow* window = NeedWindow(session);
    const MenuInfo* menu = window ? NeedMenu(session, *window) : nullptr;
    if (!menu) return false;
    const std::vector<Kind> ownItems = KindsInMenu(*menu);
    const bool hasUsual = std::ranges::count(menu->m_items, menuNew, &MenuInfo::Item::command) != 0;
    if (kind.empty() && !hasUsual && !ownItems.empty()) {
        return session.Fail("Type new " + OneOf(NamesOf(ownItems)) + ".");
    }
    if (kind.empty()) return RunMenuCommand(session, *window, menuNew);

    const std::vector<std::string> types = TypesOf(*window);
    const std::vector<std::size_t> type = Match(types, kind);
    if (type.size() == 1) return CreateOfType(session, *window, types[type.front()]);
    const std::vector<std::size_t> own = Match(NamesOf(ownItems), kind);
    if (own.size() == 1) return RunMenuCommand(session, *window, ownItems[own.front()].command);
    if (hasUsual && Opens(kind, *window)) return RunMenuCommand(session, *window, menuNew);

    const std::vector<std::string> names = types.empty() ? NamesOf(Further(ownItems)) : types;
    return session.Fail(names.empty() ? "No type can be named in this list. Type new alone."
                                      : "There is no type " + Quoted(kind) + " here. Type new " +
                                            (types.empty() ? "alone, or new and " : "and ") +
                                            OneOf(names) + ".");
}

Offers OfferKinds(Session&, const std::string& typed) {
    EdListWindow* window = Session::GetWindow();
    const MenuInfo* menu = window ? window->GetMenu() : nullptr;
    if (!menu) return {typed};
    Offers offers{typed, TypesOf(*window)};
    for (const Kind& kind : KindsInMenu(*menu)) offers.words.push_back(kind.name);
    return offers;
}
