// Diagnostic dumps of the company file's lists.
#pragma once

// Appends the text to the dump file.
void DumpToFile(const char* file, const char* text);
