#include "lists/pricing/bal_type_rounder.h"

#include "lists/pricing/el_cpricelevel_codes.h"
#include "lists/pricing/round_choices.h"
#include "platform/basekit/bal_math.h"

using namespace OvEnumerations;

BalTypeRounder::BalTypeRounder(RoundingMethodType method, BalType roundTo, BalType offset)
    : m_method(method),
      m_roundTo(roundTo),
      m_offset(offset),
      m_sign(offset.GetUnits() > 0 ? OFFSET_PLUS : OFFSET_MINUS) {}

bool BalTypeRounder::IsOffsetTooLarge() const { return BalAbs(m_offset) > m_roundTo; }

BalType BalTypeRounder::Round(const BalType& price) const {
    if (!IsRounding() || !ValidateAmount(price) || price.IsPercentage()) return price;
    const std::int64_t units = price.GetUnits(), step = m_roundTo.GetUnits();
    const std::int64_t above = (units % step + step) % step;
    const bool goesUp =
        m_method == ROUND_UP ? above > 0 : m_method == ROUND_NEAREST && above >= step - above;
    const BalType multiple = BalType::FromUnits(units - above, m_roundTo.flags & BalType::quantity);
    const BalType rounded = BalAdd(goesUp ? BalAdd(multiple, m_roundTo) : multiple, m_offset);
    // An offset doesn't turn what is free, or nearly so, into a credit.
    return rounded.IsNegative() && units >= 0 ? BalType::FromUnits(0, 0) : rounded;
}

ResultCode BalTypeRounder::SetRoundingMethod(RoundingMethodType method) {
    const ResultCode verdict = priceLevelRounding.CheckMethod(method);
    if (!Result::Failed(verdict)) m_method = method;
    return verdict;
}

ResultCode BalTypeRounder::SetRoundToAmount(const BalType& amount) {
    const ResultCode verdict = priceLevelRounding.CheckRoundTo(amount);
    if (!Result::Failed(verdict)) m_roundTo = amount;
    return verdict;
}

ResultCode BalTypeRounder::SetRoundOffset(const BalType& offset) {
    const ResultCode verdict = priceLevelRounding.CheckOffset(offset);
    if (Result::Failed(verdict)) return verdict;
    m_offset = offset;
    if (offset.IsNonZero()) m_sign = offset.IsNegative() ? OFFSET_MINUS : OFFSET_PLUS;
    return verdict;
}

ResultCode BalTypeRounder::SetOffsetSign(OffsetSignType sign) {
    if (sign != OFFSET_PLUS && sign != OFFSET_MINUS) return Result::invalidArgument;
    if (sign != m_sign && m_offset.IsNonZero()) m_offset = BalNegate(m_offset);
    m_sign = sign;
    return Result::ok;
}

PriceRoundChoiceType FindRoundChoice(const BalTypeRounder& rounder) {
    if (rounder.GetRoundingMethod() == ROUND_NONE) return ROUNDCHOICE_NONE;
    const BalType roundTo = rounder.GetRoundToAmount(), offset = rounder.GetRoundOffset();
    if (rounder.GetRoundingMethod() != ROUND_UP ||
        (roundTo.flags | offset.flags) & BalType::quantity) {
        return ROUNDCHOICE_USER_DEFINED;
    }
    for (int choice = ROUNDCHOICE_1; const RoundChoice* each = RoundChoice::Find(choice);
         ++choice) {
        if (roundTo == each->GetRoundTo() && offset == each->GetOffset()) {
            return static_cast<PriceRoundChoiceType>(choice);
        }
    }
    return ROUNDCHOICE_USER_DEFINED;
}

ResultCode ApplyRoundChoice(BalTypeRounder& rounder, PriceRoundChoiceType choice) {
    if (choice == ROUNDCHOICE_USER_DEFINED) return Result::ok;
    const RoundChoice* chosen = RoundChoice::Find(choice);
    if (!chosen) return Result::invalidArgument;
    rounder = {chosen->method, chosen->GetRoundTo(), chosen->GetOffset()};
    return Result::ok;
}
