// One way to round prices, see rounding.h, and the ready-made ones that forms offer.
#pragma once

#include "lists/pricing/rounding.h"

class BalTypeRounder {
  public:
    BalTypeRounder() = default;
    BalTypeRounder(OvEnumerations::RoundingMethodType method, BalType roundTo, BalType offset);

    bool operator==(const BalTypeRounder& other) const {
        return m_method == other.m_method && m_roundTo == other.m_roundTo &&
               m_offset == other.m_offset;
    }

    bool IsRounding() const {
        return m_method != OvEnumerations::ROUND_NONE && m_roundTo.GetUnits() > 0;
    }
    // Beyond the amount that is rounded to. Such an offset could make things free.
    bool IsOffsetTooLarge() const;
    // What code may store for an element that has `old` until now. That stays as it is.
    bool CanFollow(const BalTypeRounder& old) const {
        return *this == old || !IsRounding() || !IsOffsetTooLarge();
    }
    // A price that is a percentage stays as it is.
    BalType Round(const BalType& price) const;

    // The setters refuse what a price level refuses.
    OvEnumerations::RoundingMethodType GetRoundingMethod() const { return m_method; }
    ResultCode SetRoundingMethod(OvEnumerations::RoundingMethodType method);
    BalType GetRoundToAmount() const { return m_roundTo; }
    ResultCode SetRoundToAmount(const BalType& amount);
    // With its sign. A sign can be chosen while there is no offset yet.
    BalType GetRoundOffset() const { return m_offset; }
    ResultCode SetRoundOffset(const BalType& offset);
    OvEnumerations::OffsetSignType GetOffsetSign() const { return m_sign; }
    ResultCode SetOffsetSign(OvEnumerations::OffsetSignType sign);

  private:
    OvEnumerations::RoundingMethodType m_method = OvEnumerations::ROUND_NONE;
    BalType m_roundTo = DefaultRoundToAmount();
    BalType m_offset;
    OvEnumerations::OffsetSignType m_sign = OvEnumerations::OFFSET_MINUS;
};

// "User defined" for a rounding that is none of the ready-made ones.
OvEnumerations::PriceRoundChoiceType FindRoundChoice(const BalTypeRounder& rounder);
// "User defined" leaves the rounder as it is; a choice that stands for no rounding is refused.
ResultCode ApplyRoundChoice(BalTypeRounder& rounder, OvEnumerations::PriceRoundChoiceType choice);
