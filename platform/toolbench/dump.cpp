#include "platform/toolbench/dump.h"

#include <fstream>

void DumpToFile(const char* file, const char* text) { std::ofstream(file, std::ios::app) << text; }
