// A menu as text, and the item that a person means by its number or its words.
#pragma once

#include <string>
#include <vector>

#include "host/session.h"
#include "platform/commandhub/menu.h"

std::vector<std::string> TextsOf(const MenuInfo& menu);
std::string WriteMenu(const MenuInfo& menu);
// Null after saying what is wrong.
const MenuInfo::Item* NeedMenuItem(Session& session, const MenuInfo& menu,
                                   const std::string& typed);
