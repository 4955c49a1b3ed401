// Entering the memorized transactions that are due, beside plain SQLite writing the same rows.
#pragma once

#include <string>

void MeasureStandingOrders(const std::string& folder);
