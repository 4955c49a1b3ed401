// What it costs to price a sale among many rules, of which few match.
#pragma once

#include <string>

void MeasurePriceRules(const std::string& folder);
