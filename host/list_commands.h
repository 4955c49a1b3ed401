// What the commands for lists share with the others.
#pragma once

#include "host/session.h"

class EdListTag;

// The list that was named. Null after saying what is wrong.
EdListTag* NeedList(Session& session, const std::string& name);
Offers OfferLists(Session& session, const std::string& typed);

// Brings an entry into view, if its list is in front.
void ViewEntry(Session& session, EdListTag& list, const std::string& fullName);
// The front window; null after saying that there is none.
EdListWindow* NeedWindow(Session& session);
