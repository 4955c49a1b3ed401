/*
 * Writes a menu out for reading and finds which item a typed number or words mean. Matching relies
 * on TextsOf keeping one text for each item in menu order, those with command 0 included, so that
 * a place in the texts is also a place in the items.
 */
#include "host/menu_text.h"

#include "host/words.h"

std::vector<std::string> TextsOf(const MenuInfo& menu) {
    std::vector<std::string> texts;
    for (const MenuInfo::Item& item : menu.m_items) texts.push_back(Plain(item.text));
    return texts;
}

std::string WriteMenu(const MenuInfo& menu) {
    std::string text;
    for (const MenuInfo::Item& item : menu.m_items) {
        // Command 0 belongs to no choice, so such an item only leaves an empty line.
        if (item.command == 0) {
            text += "\n";
            continue;
        }
        const std::string line = Padded(item.command, 6) + "  " + Plain(item.text);
        text += (item.enabled ? line : Styled(line + " (not now)", {.dim = true})) + "\n";
    }
    return text;
}

const MenuInfo::Item* NeedMenuItem(Session& session, const MenuInfo& menu,
                                   const std::string& typed) {
    for (const MenuInfo::Item& item : menu.m_items) {
        // Compared as text, so 7 finds command 7 but 07 doesn't.
        if (item.command != 0 && std::to_string(item.command) == typed) return &item;
    }
    const std::vector<std::string> texts = TextsOf(menu);
    const std::vector<std::size_t> found = Match(texts, typed);
    if (found.size() == 1) return &menu.m_items[found.front()];
    std::vector<std::string> meant;
    for (const std::size_t place : found) meant.push_back(texts[place]);
    session.Fail(found.empty()
                     ? "The menu has no item " + Quoted(typed) + ". Type menu to see what it has."
                     : "Which one do you mean: " + OneOf(meant) + "?");
    return nullptr;
}
