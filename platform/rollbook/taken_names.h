// A name that is taken may be that of an inactive element, which nobody sees in the list.
#pragma once

#include <string>

#include "platform/basekit/result.h"

class CAbstractEdListElement;

// That it is so, to add to a refusal. Empty for an active one.
std::string RemarkOnInactive(const CAbstractEdListElement& namesake);
// The same for the lists' own texts. Empty for any other code.
std::string RemarkOnTakenName(ResultCode code, const CAbstractEdListElement& element);
