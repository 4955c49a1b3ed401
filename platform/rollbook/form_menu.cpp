/*
 * Works out afresh, for each request, which commands of the menu apply to a form, and passes a
 * chosen command to the form's element.
 */
#include "platform/rollbook/form_menu.h"

#include "platform/commandhub/menu.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"

namespace {

constexpr short formMenu = 4;

MenuInfo& Prepare(FormWinTag* form) {
    // One menu serves all calls, so a result that was handed out earlier changes with the next
    // call.
    static MenuInfo menu(formMenu, GetOVWinInstance(), false, false);
    const bool edits = EdListIsEditForm(form);
    // Elements only take away what can't be done now.
    for (MenuInfo::Item& item : menu.m_items) item.enabled = edits;
    if (edits) {
        SetMenuStateTag state{.m_menu = &menu, .m_menuId = formMenu};
        EdListGetFormElement(form)->FormSetMenuState(&state);
    }
    return menu;
}

}  // namespace

const MenuInfo& EdListGetFormMenu(FormWinTag* form) { return Prepare(form); }

bool EdListDoFormCommand(FormWinTag* form, int command) {
    const MenuInfo::Item* item = Prepare(form).Find(command);
    // For a form that edits nothing every item is disabled, so no element is looked up there.
    return item && item->enabled && EdListGetFormElement(form)->FormDoMenuCommand(form, command);
}
