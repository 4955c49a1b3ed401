// One way to round prices, see rounding.h.
#pragma once

#include "lists/pricing/rounding.h"

class BalTypeRounder {
  public:
    BalTypeRounder() = default;
    BalTypeRounder(OvEnumerations::RoundingMethodType method, BalType roundTo, BalType offset)
        : m_method(method), m_roundTo(roundTo), m_offset(offset) {}

    bool IsRounding() const {
        return m_method != OvEnumerations::ROUND_NONE && m_roundTo.GetUnits() > 0;
    }
    // The price as it is when this rounds nothing.
    BalType Round(const BalType& price) const;

  private:
    OvEnumerations::RoundingMethodType m_method = OvEnumerations::ROUND_NONE;
    BalType m_roundTo = DefaultRoundToAmount();
    BalType m_offset;
};
