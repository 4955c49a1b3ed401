// Quantities and rates are kept in the base unit of their item and shown in any unit of its set,
// which holds some number of base units. A conversion is decimal and rounds once, to five decimals.
// What is blank stays so, and without a unit nothing changes. A unit counts as the list has it.
#pragma once

#include <string>

#include "platform/basekit/baltype.h"
#include "platform/rollbook/element_ref.h"

BalType ConvertQtyFromBaseUnitToRelatedUnit(const BalType& quantity, const ElementRef& unit);
BalType ConvertQtyFromRelatedUnitToBaseUnit(const BalType& quantity, const ElementRef& unit);
// The quantity in base units that shows the same number in `to` as the given one did in `from`.
BalType ScaleQtyBetweenRelatedUnits(const BalType& quantity, const ElementRef& from,
                                    const ElementRef& to);

// What one of the unit costs: money if that is whole cents. A percentage is the same in every unit.
BalType ConvertRateFromBaseUnitToRelatedUnit(const BalType& rate, const ElementRef& unit);
BalType ConvertRateFromRelatedUnitToBaseUnit(const BalType& rate, const ElementRef& unit);

// What a line without a quantity is about: one of its unit, in base units.
BalType OneOf(const ElementRef& unit);
// The same in SQL, for a row of the lines.
const std::string& OneOfLinesUnit();

// Negative when no amount can hold the quantity, which is one of the unit, in base units, or when
// nothing would be left of it there.
ResultCode GetQtyError(const BalType& quantity, const ElementRef& unit);
inline constexpr ResultCode quantityNotAllowed = Result::Code(0x80040944);
