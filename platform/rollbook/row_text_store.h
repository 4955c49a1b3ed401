// Where the texts beside the rows of all lists lie (row_text.h). A text takes little more room than
// it is long, and moves when it outgrows that; the old one can be read as long as the new one. What
// can be read behind its end means nothing.
#pragma once

#include "platform/rollbook/row_text.h"

// Null is allowed.
void ElFreeVariableCacheBuf(char* place);
// The bytes that all texts take.
std::size_t ElGetVariableCacheSize();
