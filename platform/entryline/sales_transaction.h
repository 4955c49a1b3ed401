// Transactions that sell items to a customer. As on all lines, what goes out is negative: selling
// three at 2.00 is quantity -3 and amount -6.00.
//
// What their form would fill in is there unless the caller says otherwise: with the customer his
// terms and the due date, his sales rep and custom fields, with an item its account, sales tax code
// and his price for it, and behind a group the lines of its members. What the caller sets stays.
// Recalculate also follows a customer or a date that was set later. Once a sale is saved, its lines
// keep their prices until they get another item, or the sale another customer or exchange rate;
// price rules act anew on a line whose quantity changes.
//
// His currency isn't taken over: GetCurrencyHelper()->SetCurrency comes before the lines.
//
// Lines for sales taxes, discounts and shipping are items too, and the caller adds them: sales
// taxes at the end, a discount behind what it is taken off. README.md says what a sale doesn't
// post.
#pragma once

#include "platform/entryline/item_target.h"

class CSalesTransaction;

// The amount of a line follows from its quantity and its price. That of a percentage depends on
// other lines, see CTransaction::Recalculate.
class CSalesItemTarget : public CItemTarget {
  public:
    using CItemTarget::CItemTarget;

    // The line takes over the item's account, sales tax code and price, in the currency of the
    // sale, and for a sales tax its agency. Under the extended tax model the customer's sales tax
    // code counts instead, but for what isn't taxable, unless it is the one that all new customers
    // get. What was set here stays when another item comes; that one has no price rules yet. A
    // group is added with AddItemLine and not set: the lines behind this one stay as they are.
    void SetItem(const ElementRef& item);
    // That of a group sets those of the lines behind it.
    void SetQuantity(const BalType& quantity);
    void SetQty(const BalType& quantity, CBFunctor0 = {}) override { SetQuantity(quantity); }
    void SetUnit(const ElementRef& unit, CBFunctor0 sender = {}) override;
    // The line holds no price rules then.
    void SetPrice(const BalType& price);
    // Nobody has given the line another price or amount than price rules have, and it isn't
    // recorded with the quantity that it has.
    bool FollowsPriceRules() const { return (!m_hasOwnPrice || m_isUnderRules) && !m_keepsRules; }
    // An amount that is set stays, and the line no longer has the item's price.
    void SetAmount(const BalType& amount) override;
    // What price rules have made of the price. The one before them is kept.
    void SetPriceUnderRules(const BalType& price);
    BalType GetPriceBeforeRules() const;
    bool GetExcludeFromPriceRules() const { return m_isExcluded; }
    void SetExcludeFromPriceRules(bool isExcluded) { m_isExcluded = isExcluded; }

  private:
    friend CSalesTransaction;
    CSalesTransaction& GetSale() const;
    // That of the item, unless it gives way to the one that the whole sale has.
    static ElementRef FindSalesTaxCode(const ElementRef& item, const ElementRef& ofSale);
    void FollowSalesTaxCode(const ElementRef& before, const ElementRef& now);
    void TakePrice(const BalType& price);
    void TakePriceOfItem();
    void FollowPrice();
    void KeepPrice(bool keeps) { m_keepsPrice = m_keepsRules = keeps; }
    BalType GetQuantityOrOne() const;

    bool m_isExcluded = false;
    bool m_hasOwnPrice = false;  // not that of the item
    bool m_isUnderRules = false;
    bool m_keepsPrice = false;  // the recorded one, whatever the item costs by now
    bool m_keepsRules = false;  // what price rules made of that, until the quantity changes
    // Behind the line of a group, with how much of each is in that many groups.
    std::vector<std::pair<CSalesItemTarget*, BalType>> m_members;
    BalType m_groups = BalType_ONE_QUANTITY;
};

// What a sale has from its customer.
struct CustomerConditions {
    ElementRef terms{OvEnumerations::EL_TERM};
    ElementRef salesRep{OvEnumerations::EL_SALES_REP};
    ElementRef salesTaxCode{OvEnumerations::EL_SALES_TAX_CODE};
    NameCustomFields customFields;
};

class CSalesTransaction : public CTransaction {
  public:
    using CTransaction::CTransaction;

    ElementRef GetCustomer() const { return GetHeader().GetName(); }
    ElementRef GetSalesRep() const { return GetMaster().GetRepName(); }

    // The lines of a group's members, and the one that ends them, stand behind the answered one.
    CSalesItemTarget& AddItemLine(const ElementRef& item);
    std::vector<CSalesItemTarget*> GetItemLines();

    // While this is on, Recalculate doesn't run the price rules.
    bool GetSkipOnlyPriceRules() const { return m_skipsPriceRules; }
    void SetSkipOnlyPriceRules(bool skips) { m_skipsPriceRules = skips; }
    // Where price rules conflict, the line keeps its base price. Who asks a person then turns it
    // off, and the line has none.
    bool GetUseBasePriceForConflictPriceRules() const { return m_usesBasePrice; }
    void SetUseBasePriceForConflictPriceRules(bool uses) { m_usesBasePrice = uses; }

    // Takes over what comes with the customer, the terms and the date that it has by now.
    void FollowCustomer();
    // Refuses also a sale that names no customer or job, unless it is paid at once and names
    // nobody, or whose line lacks its item: neither may be in the company file yet. A group needs
    // the lines of its members.
    Util::Status Save() override;

  private:
    friend CSalesItemTarget;
    CTarget& AddLineFor(const TargType& stored) override;
    void KeepWhatWasTaken() override;
    void FollowExchangeRate() override;
    void FollowNames() override;
    void KeepPrices(bool keeps);
    void FindMembers();
    ElementRef FindSalesTaxCode() const;
    Util::Status CheckNames();
    Util::Status CheckTotal() const;

    ElementRef m_customer{OvEnumerations::EL_NAME};  // whose conditions these are
    CustomerConditions m_conditions;
    ElementRef m_salesTaxCode{OvEnumerations::EL_SALES_TAX_CODE};  // of the sale, else the customer
    DateType32 m_dueDate;                                          // that follows from the terms
    bool m_isWorkedOut = false;                                    // by Recalculate
    bool m_skipsPriceRules = false;
    bool m_usesBasePrice = true;
    bool m_hasNewRules = false;  // of which there are no notes yet
    Util::Status m_rulesApplied;
};

using CInvoice = TransactionKind<TVIEW_INVOICE, CSalesTransaction>;
using CCashSale = TransactionKind<TVIEW_SALESRECEIPT, CSalesTransaction>;
using CCreditMemo = TransactionKind<TVIEW_CREDITMEMO, CSalesTransaction>;
using CEstimate = TransactionKind<TVIEW_ESTIMATE, CSalesTransaction>;
using CStmtCharge = TransactionKind<TVIEW_STATEMENT, CSalesTransaction>;
using CSalesOrder = TransactionKind<TVIEW_SALESORDER, CSalesTransaction>;
