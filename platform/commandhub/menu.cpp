/*
 * Builds menus from resources and changes their items by command number. A constructed menu has
 * its items disabled; enabling them is left to later calls, which treat a null menu as the one
 * shared Edit menu. Lists and elements first ask FindMenu which menu to work on, then enable or
 * reword what applies.
 */
#include "platform/commandhub/menu.h"

#include <algorithm>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

namespace {}

MenuInfo::MenuInfo(short id, HINSTANCE module, bool, bool ownMenu) : m_id(id), m_ownMenu(ownMenu) {
    const toml::table* resource = module ? module->Find("menu", id) : nullptr;
    const toml::array* items = resource ? (*resource)["items"].as_array() : nullptr;
    // Without a module or a matching resource the menu is simply empty.
    if (!items) return;
    for (const toml::node& item : *items) {
        const toml::node_view entry(item);
        std::string text;
        CodePage::FromUtf8(entry[1].value_or(std::string_view()), text);
        m_items.push_back({entry[0].value_or(0), text, false, entry[2].value_or("")});
    }
}

MenuInfo::Item* MenuInfo::Find(int command) {
    const auto found = std::ranges::find(m_items, command, &Item::command);
    // The pointer leads into the vector, so inserting or removing items makes it invalid.
    return found == m_items.end() ? nullptr : &*found;
}

void MenuInfo::Remove(int command) {
    // Takes out every item of that number; 0 would remove all the parting lines.
    std::erase_if(m_items, [=](const Item& item) { return item.command == command; });
}

void MenuInfo::InsertMenuItemA(int reference, int command, const char* text, InsertType where) {
    auto place = std::ranges::find(m_items, reference, &Item::command);
    // The end can't be stepped over, so a missing reference puts the item last for either
    // position.
    if (place != m_items.end() && where == after) ++place;
    m_items.insert(place, {command, text ? text : "", false, {}});
}

bool SetMenuStateTag::FindMenu(bool own, HMENU& menu) const {
    const bool popup =
        m_context == editPopup || m_context == reportsPopup || m_context == activitiesPopup;
    menu = own || popup ? m_menu : nullptr;
    // With `own` false, a Reports popup that isn't the Edit menu gets false, though `menu` is set.
    // In the menu bar with the Edit menu's number, the answer is true and `menu` is null.
    return !m_menu || m_menuId == MenuGetEditOffset() || m_context == editPopup || own;
}

short MenuGetEditOffset() { return 1; }

MenuInfo& MenuGetEditMenu() {
    // Made once, at the first call, so changes to its items last from one opening to the next.
    static MenuInfo menu(MenuGetEditOffset(), GetOVWinInstance(), false, false);
    return menu;
}

void GlueEnableMenuItem(HMENU menu, int command, bool enabled) {
    if (MenuInfo::Item* item = (menu ? *menu : MenuGetEditMenu()).Find(command))
        item->enabled = enabled;
}

void MenuReplaceItem(HMENU menu, int command, HINSTANCE module, int text, bool enabled) {
    MenuInfo::Item* item = (menu ? *menu : MenuGetEditMenu()).Find(command);
    const toml::table* resource = module ? module->Find("menuitem", text) : nullptr;
    // If the item or the text is missing nothing changes, not even whether the item is enabled.
    if (!item || !resource) return;
    CodePage::FromUtf8((*resource)["text"].value_or(std::string_view()), item->text);
    item->enabled = enabled;
}

void SetPopElfReportsMenuState(SetMenuStateTag* state, const ElementRef& element, bool hasReports) {
    if (hasReports && element.IsValid()) GlueEnableMenuItem(state->m_menu, menuReport);
}
