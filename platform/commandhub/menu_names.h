// Items of menus that bear the name of what they act on.
#pragma once

#include <string>

#include "platform/commandhub/menu.h"

// At most `longest` characters of the name, in which no "&" chooses a key.
inline std::string MenuMakeStringDisplayable(std::string name, std::size_t longest) {
    const std::string more = "...";
    if (name.size() > longest) name = name.substr(0, longest - more.size()) + more;
    for (std::size_t at = 0; (at = name.find('&', at)) != std::string::npos; at += 2)
        name.insert(at, "&");
    return name;
}

// Gives an item another text, with the name in the place of %1.
inline void MenuReplaceItem(HMENU menu, int command, HINSTANCE module, int text,
                            const std::string& name, bool enabled) {
    MenuReplaceItem(menu, command, module, text, enabled);
    MenuInfo::Item* item = (menu ? *menu : MenuGetEditMenu()).Find(command);
    const std::size_t mark = item ? item->text.find("%1") : std::string::npos;
    if (mark != std::string::npos) item->text.replace(mark, 2, name);
}
