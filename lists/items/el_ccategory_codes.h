// The results by which the rules of item categories refuse a change, and the texts that a person is
// shown about them.
#pragma once

#include "platform/basekit/result.h"

namespace CategoryResult {
using Result::Code;
inline constexpr ResultCode descriptionTooLong = Code(0x80040501);
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
inline constexpr ResultCode defaultIsSub = Code(0x8004083A);
inline constexpr ResultCode tooDeep = Code(0x80041441);
inline constexpr ResultCode movedWhileInUse = Code(0x80041442);
inline constexpr ResultCode defaultChanged = Code(0x80041443);
inline constexpr ResultCode defaultIsParent = Code(0x80041444);
inline constexpr ResultCode defaultNotCreated = Code(0x80041445);
}  // namespace CategoryResult

// Entries of a string list of the main window module.
namespace CategoryText {
inline constexpr int list = 14719;
enum Entry : short {
    warningTitle = 1,
    nameEmpty = 2,
    nameExists = 3,
    tooDeep = 5,
    nameExistsTitle = 8,
    nameEmptyTitle = 9,
    defaultStays = 12,
    parentIsBelow = 13,
    cannotMove = 14,
    notDeletedTitle = 15,
    hasItems = 16,
    hasItemsAsHaveParts = 17,
    partsHaveItems = 18,
    askDeleteWithParts = 19,
    askDelete = 20,
    defaultIsParent = 21,
    inPriceRule = 22,
};
}  // namespace CategoryText
