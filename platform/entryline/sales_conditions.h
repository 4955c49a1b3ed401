// On which conditions a customer is sold something: what code that makes a sale doesn't say itself.
// The lists know that and lie above the transactions, so their one object of this class is asked.
#pragma once

#include <vector>

#include "platform/entryline/sales_transaction.h"

class SalesConditions {
  public:
    struct GroupLine {
        ElementRef item;
        BalType quantity;  // of base units in one group; without a value, that of the line stays
        ElementRef unit;
    };

    // No sale is made without the lists.
    static const SalesConditions& Get() { return *s_asked; }

    virtual CustomerConditions OfCustomer(const ElementRef& customer) const = 0;
    virtual DateType32 GetDueDate(const ElementRef& terms, DateType32 date) const = 0;
    // What one piece costs the customer of the sale, in its currency and before price rules.
    virtual BalType GetPrice(const ElementRef& item, const CTransaction& sale) const = 0;
    // The lines that stand behind that of a group, the one that ends them included; none behind
    // any other item.
    virtual std::vector<GroupLine> GetLinesOfGroup(const ElementRef& item) const = 0;

    // Price rules act on the lines that have the price of their items. A sale that is saved has
    // notes of them.
    virtual Util::Status ApplyPriceRules(CSalesTransaction& sale) const = 0;
    virtual Util::Status NotePriceRules(CSalesTransaction& sale) const = 0;

  protected:
    SalesConditions() { s_asked = this; }
    ~SalesConditions() = default;

  private:
    static const SalesConditions* s_asked;
};
