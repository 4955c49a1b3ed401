// A name that is taken may be that of an inactive element, which nobody sees in the list.
#pragma once

#include <string>

#include "platform/basekit/result.h"

class CAbstractEdListElement;

// What the lists' own texts for the code leave out: that it is so. Empty in any other case.
std::string RemarkOnTakenName(ResultCode code, const CAbstractEdListElement& element);
