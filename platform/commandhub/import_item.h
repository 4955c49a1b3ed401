// The item of a list's menu that imports its elements from a spreadsheet.
#pragma once

#include <algorithm>

#include "platform/commandhub/menu.h"

enum ImportType { importNames = 1, importAccounts = 4 };

// Enables it, having put it behind "Use" if the menu lacks it.
inline void OfferImport(MenuInfo& menu, int importType) {
    if (!menu.Find(menuImport)) {
        const auto use =
            std::ranges::find(menu.m_items, menuUseFromPopup, &MenuInfo::Item::command);
        menu.m_items.insert(use == menu.m_items.end() ? use : use + 1,
                            {menuImport, "Import from E&xcel ...", false,
                             "ovw:import_excel?importType=" + std::to_string(importType) +
                                 "&showAdvancedImport=1"});
    }
    GlueEnableMenuItem(&menu, menuImport);
}
