// The order of names in lists: letters sort alike whether capital or small.
#pragma once

#include "platform/basekit/text.h"

// `mode` is the engine's search mode; no list needs more than the usual one yet.
inline int StrCompare(const char* a, const char* b, int mode = 0) {
    return Util::CompareStrings(a, b,
                                mode == 1 ? Util::LetterCase::exact : Util::LetterCase::ignore);
}
