// A text of several lines as a field of a form holds it, and the same lines as a record holds them:
// `count` arrays of `width` bytes, one after the other.
#pragma once

#include "platform/basekit/tstring.h"

// Empty lines at the end are left out.
Util::TString GlueTELinesToString(const void* lines, int width, int count);
// False, and the lines stay as they were, when the text has too many lines or one that is too long.
bool GlueTEStringToLines(const Util::TString& text, void* lines, int width, int count);
