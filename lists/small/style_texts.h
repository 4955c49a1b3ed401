// The texts and warnings about form templates.
#pragma once

namespace StyleText {

// A string list: the kinds of form, by their number.
inline constexpr int formKinds = 14100;

inline constexpr int words = 14300;
enum Word { openForm = 1, copyPrefix = 2 };

// Entries of the application's refusals.
enum Refusal { nameIsTaken = 691 };
enum Warning { isPredefined = 697, noNameForCopy = 714, isOnlyOne = 1691, noneOfKind = 1692 };

}  // namespace StyleText
