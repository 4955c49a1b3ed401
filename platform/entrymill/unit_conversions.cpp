#include "platform/entrymill/unit_conversions.h"

#include <cstring>
#include <string_view>

#include "platform/basekit/bal_math.h"
#include "platform/toolbench/record_layout.h"

namespace {

// How many base units the unit holds; 1 for none, and for a set.
BalType RatioOf(const ElementRef& unit) {
    BalType ratio;
    EdListTag* list = EdListTypeToList(OvEnumerations::EL_UNIT);
    if (list && EdListGetElementHeader(list, unit.GetRecNum())) {
        for (const OVDataDict& field : *list->m_info) {
            if (!field.column || field.column != std::string_view("ratio")) continue;
            std::memcpy(&ratio, list->GetRow(unit.GetRecNum()) + field.row, sizeof ratio);
            break;
        }
    }
    return ratio > BalType() ? ratio : QntyCreate(BalType::positive, 1, 0);
}

BalType Convert(const BalType& amount, const ElementRef& times, const ElementRef& dividedBy) {
    const BalType factor = RatioOf(times), divisor = RatioOf(dividedBy);
    if (amount.IsBlank() || factor == divisor) return amount;
    return BalScale(Bal2Qnty(amount), factor, divisor);
}

ElementRef BaseUnit() { return ElementRef(OvEnumerations::EL_UNIT); }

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
    if (rate.IsPercentage()) return rate;
    const BalType converted = Convert(rate, unit, BaseUnit());
    // Fractions of a cent are kept, for the rate is still to be multiplied.
    const bool staysMoney = !(rate.flags & BalType::quantity) && Qnty2Bal(converted) == converted;
    return staysMoney ? Qnty2Bal(converted) : converted;
}

ResultCode GetQtyError(const BalType& quantity, const ElementRef& unit) {
    const BalType inBaseUnits = ConvertQtyFromRelatedUnitToBaseUnit(quantity, unit);
    const bool isSound = ValidateAmount(inBaseUnits) && inBaseUnits.IsZero() == quantity.IsZero();
    return isSound ? Result::ok : quantityNotAllowed;
}
