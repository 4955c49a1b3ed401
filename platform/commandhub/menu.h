// Menus as plain models: commands with a text, of which some can be chosen. A menu is described by
// a resource and starts with everything disabled; before it opens, the list and the selected
// element enable what applies:
//
//     [menu.123]
//     items = [[133, "&New Vehicle"], [1867, "Enter &Mileage...", "ovw:vehicle_mileage"]]
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/commandhub/menu_commands.h"
#include "platform/rollbook/element_ref.h"
#include "platform/windows/handles.h"

class MenuInfo {
  public:
    struct Item {
        int command;       // 0 for a line that parts the others
        std::string text;  // "&" stands before the key that chooses the item
        bool enabled = false;
        std::string run;  // the command of the application that it stands for, if any
    };

    // `ownMenu` says that the menu belongs to a list window, whose elements enable its items
    // wherever it is shown.
    MenuInfo(short id, HINSTANCE module, bool, bool ownMenu);

    // Null when the menu has no such command.
    Item* Find(int command);
    void Remove(int command);
    enum InsertType : int { before = 0, after = 1 };
    // At the end when the menu lacks the item `reference`.
    void InsertMenuItemA(int reference, int command, const char* text, InsertType where);

    const short m_id;
    const bool m_ownMenu;
    std::vector<Item> m_items;
};
using HMENU = MenuInfo*;

// The menu that is about to open, as elements and lists are told.
class SetMenuStateTag {
  public:
    // Where the menu was opened.
    enum Context : std::uint16_t {
        editPopup = 100,
        reportsPopup = 101,
        activitiesPopup = 102,
        menuBar = 0xFFFF,
    };

    // The menu in which elements of a list may enable items; null stands for the Edit menu. False
    // for one that isn't theirs. `own` says that it belongs to their list's window.
    bool FindMenu(bool own, HMENU& menu) const;

    HMENU m_menu = nullptr;  // null: the application's Edit menu
    std::int16_t m_menuId = 0;
    std::uint16_t m_context = menuBar;
    bool m_skip = false;         // nothing is to be changed
    MenuInfo* m_info = nullptr;  // of the list window, when there is one
};

// The number of the application's Edit menu, and that menu.
short MenuGetEditOffset();
MenuInfo& MenuGetEditMenu();

// A menu of null stands for the Edit menu. A command that the menu lacks is no error.
void GlueEnableMenuItem(HMENU menu, int command, bool enabled = true);
// Gives an item another text, which is a resource of its own: [menuitem.5507] text = "...".
void MenuReplaceItem(HMENU menu, int command, HINSTANCE module, int text, bool enabled);

// Enables the report on the selected element.
void SetPopElfReportsMenuState(SetMenuStateTag* state, const ElementRef& element, bool hasReports);
