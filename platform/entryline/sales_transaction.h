// Transactions that sell items to a customer, with what the price rules need to know of them. As on
// all lines, what goes out is negative: selling three at 2.00 is quantity -3 and amount -6.00.
#pragma once

#include "platform/entryline/item_target.h"

class CSalesTransaction;

// The amount of a line follows from its quantity and its price. That of a percentage depends on
// other lines, see CTransaction::Recalculate.
class CSalesItemTarget : public CItemTarget {
  public:
    using CItemTarget::CItemTarget;

    // The line takes over the item's account, sales tax code and price, in the currency of the
    // sale, and for a sales tax its agency. What was set here stays when another item comes; that
    // one has no price rules yet.
    void SetItem(const ElementRef& item);
    void SetQuantity(const BalType& quantity);
    void SetQty(const BalType& quantity, CBFunctor0 = {}) override { SetQuantity(quantity); }
    void SetUnit(const ElementRef& unit, CBFunctor0 sender = {}) override;
    void SetPrice(const BalType& price);
    // An amount that is set stays, and the line no longer has the item's price.
    void SetAmount(const BalType& amount) override;
    // What price rules have made of the price. The one before them is kept.
    void SetPriceUnderRules(const BalType& price);
    BalType GetPriceBeforeRules() const;
    bool GetExcludeFromPriceRules() const { return m_isExcluded; }
    void SetExcludeFromPriceRules(bool isExcluded) { m_isExcluded = isExcluded; }

  private:
    friend CSalesTransaction;
    void TakePrice(const BalType& price);
    void TakePriceOfItem();
    void FollowPrice();

    bool m_isExcluded = false;
    bool m_hasOwnPrice = false;  // not that of the item
    bool m_isUnderRules = false;
};

class CSalesTransaction : public CTransaction {
  public:
    using CTransaction::CTransaction;

    ElementRef GetCustomer() const { return GetHeader().GetName(); }
    ElementRef GetSalesRep() const { return GetMaster().GetRepName(); }

    CSalesItemTarget& AddItemLine(const ElementRef& item);
    std::vector<CSalesItemTarget*> GetItemLines();

    // While this is on, changes of the transaction don't run the price rules.
    bool GetSkipOnlyPriceRules() const { return m_skipsPriceRules; }
    void SetSkipOnlyPriceRules(bool skips) { m_skipsPriceRules = skips; }
    // Where price rules conflict, the line keeps its base price and nobody is asked.
    bool GetUseBasePriceForConflictPriceRules() const { return m_usesBasePrice; }
    void SetUseBasePriceForConflictPriceRules(bool uses) { m_usesBasePrice = uses; }

  private:
    CTarget& AddLineFor(const TargType& stored) override;
    void FollowExchangeRate() override;

    bool m_skipsPriceRules = false;
    bool m_usesBasePrice = false;
};

using CInvoice = TransactionKind<TVIEW_INVOICE, CSalesTransaction>;
using CCashSale = TransactionKind<TVIEW_SALESRECEIPT, CSalesTransaction>;
using CCreditMemo = TransactionKind<TVIEW_CREDITMEMO, CSalesTransaction>;
using CEstimate = TransactionKind<TVIEW_ESTIMATE, CSalesTransaction>;
using CStmtCharge = TransactionKind<TVIEW_STATEMENT, CSalesTransaction>;
using CSalesOrder = TransactionKind<TVIEW_SALESORDER, CSalesTransaction>;
