// What the engine says when it refuses a change, whatever the list.
#pragma once

#include <string>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

class CAbstractEdListElement;
class EdListTag;

// Entries of the engine's texts. Some have places for a name and for the title of a list.
enum class Refusal : int {
    locked = 1,
    unknownCode = 4,
    hasParts = 16,
    changedMeanwhile = 22,
    deletedMeanwhile = 23,
    needsFileAlone = 24,
    namesDeleted = 40,
    inUse = 41,
    namedElsewhere = 42,
    mustStay = 43,
    unreadable = 44,
    byOtherModule = 45,
    survivorIsGone = 46,
    notMerged = 47,
    notDeleted = 48,
    notPurged = 49,
    placeIsDamaged = 50,
    restNotSaved = 51,
    rivalChange = 52,
    mergeNeedsFileAlone = 55,
    mergeHasParts = 56,
    fileWasClosed = 57,
};

// A failed status with that text.
Util::Status Refuse(Refusal why, const char* name = "", EdListTag* list = nullptr);
// A failed status with that code, and the text for a person whom the list itself tells nothing.
Util::Status Refuse(ResultCode code);
// The same with the text that the element's list has for the code.
Util::Status Refuse(ResultCode code, CAbstractEdListElement& element);
