#include "platform/entrymill/unit_conversions.h"

#include "platform/basekit/bal_math.h"
#include "platform/rollbook/row_value.h"

namespace {

// How many base units the unit holds; 1 for none, and for a set.
BalType RatioOf(const ElementRef& unit) {
    const auto ratio = GetRowValue<BalType>(unit, "ratio");
    return ratio > BalType() ? ratio : QntyCreate(BalType::positive, 1, 0);
}

BalType Convert(const BalType& amount, const ElementRef& times, const ElementRef& dividedBy) {
    const BalType factor = RatioOf(times), divisor = RatioOf(dividedBy);
    if (amount.IsBlank() || factor == divisor) return amount;
    return BalScale(Bal2Qnty(amount), factor, divisor);
}

ElementRef BaseUnit() { return ElementRef(OvEnumerations::EL_UNIT); }

BalType ConvertRate(const BalType& rate, const ElementRef& from, const ElementRef& to) {
    if (rate.IsPercentage()) return rate;
    const BalType converted = Convert(rate, to, from);
    const BalType inCents = Qnty2Bal(converted);
    const bool isLarger = RatioOf(to) > RatioOf(from);
    // 10.00 a gross is kept as 0.06944 each, which would come to 9.99936.
    const bool wasInCents = isLarger && Convert(inCents, from, to) == rate;
    // Other fractions of a cent stay, for the rate is still to be multiplied.
    const bool staysMoney = !(rate.flags & BalType::quantity) && inCents == converted;
    return wasInCents || staysMoney ? inCents : converted;
}

}  // namespace

BalType ConvertQtyFromBaseUnitToRelatedUnit(const BalType& quantity, const ElementRef& unit) {
    return Convert(quantity, BaseUnit(), unit);
}

BalType ConvertQtyFromRelatedUnitToBaseUnit(const BalType& quantity, const ElementRef& unit) {
    return Convert(quantity, unit, BaseUnit());
}

BalType ScaleQtyBetweenRelatedUnits(const BalType& quantity, const ElementRef& from,
                                    const ElementRef& to) {
    return Convert(quantity, to, from);
}

BalType ConvertRateFromBaseUnitToRelatedUnit(const BalType& rate, const ElementRef& unit) {
    return ConvertRate(rate, BaseUnit(), unit);
}

BalType ConvertRateFromRelatedUnitToBaseUnit(const BalType& rate, const ElementRef& unit) {
    return ConvertRate(rate, unit, BaseUnit());
}

BalType OneOf(const ElementRef& unit) { return RatioOf(unit); }

const std::string& OneOfLinesUnit() {
    static const std::string sql =
        "COALESCE((SELECT ratio FROM units WHERE units.recnum = unit_id AND ratio > 0), " +
        std::to_string(BalType::unitsPerWhole) + ")";
    return sql;
}

ResultCode GetQtyError(const BalType& quantity, const ElementRef& unit) {
    const BalType inBaseUnits = ConvertQtyFromRelatedUnitToBaseUnit(quantity, unit);
    const bool isSound = ValidateAmount(inBaseUnits) && inBaseUnits.IsZero() == quantity.IsZero();
    return isSound ? Result::ok : quantityNotAllowed;
}
