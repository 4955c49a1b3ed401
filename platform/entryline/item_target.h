// A line with an item, as a transaction's form works on it. Its quantity is kept in base units and
// shown in the line's unit; the fields that show the unit listen for its changes.
#pragma once

#include "platform/basekit/tstring.h"
#include "platform/entryline/transaction.h"
#include "platform/toolbench/advisor_site.h"

namespace TxnResult {
// Of an order.
inline constexpr ResultCode lessThanDelivered = Result::Code(0x80040945);
}  // namespace TxnResult

class CItemTarget : public CTarget {
  public:
    using CTarget::CTarget;

    // For CTransaction::CheckItemQty: how much the line has delivered so far.
    virtual std::int64_t GetQtyCheckContext() const { return GetDeliveredQty().GetUnits(); }

    // Tells all listeners but `sender`. The quantity of base units stays.
    virtual void SetUnit(const ElementRef& unit, CBFunctor0 sender = {});
    virtual void AdviseUnit(CBFunctor0 listener) { m_unitListeners.Advise(listener); }
    virtual void UnadviseUnit(CBFunctor0 listener) { m_unitListeners.Unadvise(listener); }
    // The abbreviation of the unit.
    virtual Util::TString GetUnitText() const;

    // In base units.
    virtual void SetQty(const BalType& quantity, CBFunctor0 = {}) { SetQuantity(quantity); }
    virtual BalType GetQty() const { return GetQuantity(); }
    virtual BalType GetDisplayQty() const;

  private:
    CSimpleAdvisorSite m_unitListeners;
};
