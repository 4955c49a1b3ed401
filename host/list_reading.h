// Lists and their entries by the names that a person types, and a list window as text.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/layout.h"
#include "platform/rollbook/list_window.h"

std::vector<EdListTag*> AllLists();
std::string TitleOf(EdListTag& list);
// A view of a list that has a window of its own, such as the customers among the names.
struct ListView {
    EdListTag* list;
    short view;
};
std::vector<ListView> ViewsOf(EdListTag& list);
std::string TitleOf(const ListView& view);
// The one that has this title, for one or for many; nothing when none has.
std::optional<ListView> FindView(const std::string& name);

// False for a list that keeps records but describes no window for them.
bool HasWindow(const EdListTag& list);
// By number, or by a title or its beginning. Several where it could be either.
std::vector<EdListTag*> FindLists(const std::string& name);

// With the names of those above it.
std::string FullNameOf(EdListTag& list, int recNum);

// `records` are the window's.
std::string WriteRows(const EdListWindow& window, const std::vector<int>& records,
                      const Excerpt& excerpt, std::size_t width);
// All fields that the list tells of an entry.
std::string WriteDetails(EdListTag& list, int recNum, std::size_t width);
