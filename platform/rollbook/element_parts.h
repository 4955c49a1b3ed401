// An element with others below it can't be deleted.
#pragma once

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

class CAbstractEdListElement;

// A list may have a text of its own for this.
inline constexpr ResultCode elementHasParts = Result::Code(0x8004084F);

// Refuses to delete it, in the words of its list or in those of the engine.
Util::Status RefuseForParts(CAbstractEdListElement& element);
