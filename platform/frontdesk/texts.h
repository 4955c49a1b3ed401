// The texts that the main window module holds for all libraries, by string list and entry:
//
//     OVWarnMsgO(Text(Strings::refusals, isOn1099Forms, account.GetName()));
//
// A string list that only one file uses is named there. New texts go to a TOML file of their
// subject in this folder; a list may be spread over several files, but each entry is defined once.
#pragma once

#include <string>

#include "platform/basekit/tstring.h"

namespace Strings {
inline constexpr int listTitles = 800;
inline constexpr int shortListTitles = 850;
inline constexpr int accountTypes = 1250;
inline constexpr int formTitles = 1550;
// Why something can't be saved or done.
inline constexpr int refusals = 2000;
inline constexpr int moreRefusals = 2001;
inline constexpr int furtherRefusals = 2003;
// What long work is about, for DoWorking.
inline constexpr int working = 2800;
inline constexpr int engine = 3100;
inline constexpr int columnTitles = 4025;
// What forms and dialogs put into their objects.
inline constexpr int captions = 4500;
// Questions with their titles and buttons.
inline constexpr int questions = 12100;
inline constexpr int fieldLabels = 14351;
}  // namespace Strings

// A missing entry is logged, and is empty.
std::string Text(int list, int entry);

// The same with the arguments in place of %1, %2 and so on.
template <class... Arguments>
std::string Text(int list, int entry, const Arguments&... arguments) {
    Util::TString text;
    text.FormatPositional(Text(list, entry).c_str(), std::string(arguments).c_str()...);
    return text.c_str();
}
