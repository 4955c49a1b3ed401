// What is measured of merging accounts with the transactions of many years: each line costs the
// same, however many there are, and not much more than it does in plain SQL.
#pragma once

#include <string>

void MeasureMerging(const std::string& folder);
