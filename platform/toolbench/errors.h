// Failures that shouldn't happen: they go into the log, and the user is told that something went
// wrong.
#pragma once

// The text is an entry of a string list of the main window module; `value` helps who reads the log.
void ErrorHandler(int list, int entry, long value = 0);
void FatalErrorHandler(int list, int entry);
