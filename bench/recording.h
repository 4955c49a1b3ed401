// What is measured of recording transactions: that a sale costs the same after few and after many
// former sales of its item.
#pragma once

#include <string>

void MeasureRecording(const std::string& folder);
