// The lines of a sale that nobody types, since they follow from others.
#pragma once

#include <cstddef>
#include <vector>

class TargType;

// Whether the line is what a sale takes from the stock, or what that costs. These have neither
// price nor quantity.
bool IsStockOrCost(const TargType& line);
bool IsSalesTax(const TargType& line);
// How many lines behind this one are those of its members, where it is that of a sales tax group.
std::size_t CountMembersBehind(const std::vector<TargType>& lines, std::size_t line);
