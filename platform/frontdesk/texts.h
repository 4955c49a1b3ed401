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
inline constexpr int memos = 600;
inline constexpr int listTitles = 800;
inline constexpr int shortListTitles = 850;
inline constexpr int itemTypes = 1200;
inline constexpr int accountTypes = 1250;
inline constexpr int nameTypes = 1300;
inline constexpr int nameTypesInPlural = 1310;
inline constexpr int itemFormFaults = 1367;
inline constexpr int formTitles = 1550;
// Why something can't be saved or done.
inline constexpr int refusals = 2000;
inline constexpr int moreRefusals = 2001;
inline constexpr int furtherRefusals = 2003;
inline constexpr int payroll = 2500;
// What long work is about, for DoWorking.
inline constexpr int working = 2800;
inline constexpr int phrases = 2950;
inline constexpr int engine = 3100;
inline constexpr int specialAccounts = 3200;
inline constexpr int columnTitles = 4025;
inline constexpr int transactionTypes = 4300;
// What forms and dialogs put into their objects.
inline constexpr int captions = 4500;
inline constexpr int listReview = 4702;
// Questions with their titles: of forms, and of elements that are saved.
inline constexpr int formQuestions = 4900;
inline constexpr int saveQuestions = 4950;
inline constexpr int moreSaveQuestions = 4951;
inline constexpr int memorizedReports = 5600;
inline constexpr int itemForm = 7100;
inline constexpr int reports = 7200;
inline constexpr int priceLevels = 7500;
inline constexpr int billingRateLevels = 7550;
// Questions with their titles and buttons.
inline constexpr int questions = 12100;
inline constexpr int templates = 14304;
inline constexpr int fieldLabels = 14351;
inline constexpr int employees = 14440;
inline constexpr int quantityDiscounts = 14596;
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
