// Identifiers by which other programs know an element, whichever company file it is copied to.
#pragma once

#include "platform/basekit/status.h"

// A random UUID of 36 characters.
Util::Status GenerateListIdent(char (&ident)[37]);
