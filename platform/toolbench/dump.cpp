/*
 * Hands diagnostic text on to AppendToFile, which does the writing.
 */
#include "platform/toolbench/dump.h"

#include "platform/basekit/written_files.h"

void DumpToFile(const char* file, const char* text) { AppendToFile(file, text); }
