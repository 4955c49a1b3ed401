// What the commands for lists share with the others.
#pragma once

#include "host/session.h"

class EdListTag;
class MenuInfo;

// The list that was named. Null after saying what is wrong.
EdListTag* NeedList(Session& session, const std::string& name);
Offers OfferLists(Session& session, const std::string& typed);

// Brings an entry into view, if its list is in front.
void ViewEntry(Session& session, EdListTag& list, const std::string& fullName);
// The front window; null after saying that there is none.
EdListWindow* NeedWindow(Session& session);

// What a list's window can do, its menu offers. Null after saying that it has none.
const MenuInfo* NeedMenu(Session& session, EdListWindow& window);
bool RunMenuCommand(Session& session, EdListWindow& window, int command);

// The command "new".
bool CreateEntry(Session& session, const std::string& kind);
Offers OfferKinds(Session& session, const std::string& typed);
