// What is measured of assemblies: that a walk through components meets each once, however often it
// is named, and that finding an item's uses doesn't depend on how many other assemblies there are.
#pragma once

#include <string>

void MeasureAssemblies(const std::string& folder);
