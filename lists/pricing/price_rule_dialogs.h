// The dialogs in which a person picks the items and customers of a price rule, and gives items
// prices of their own. Elements go by their record numbers.
#pragma once

#include <functional>
#include <map>
#include <set>

#include "frame/element_reference.h"
#include "platform/basekit/baltype.h"

DECLARE_ELEMENT_CLASS(CCurrency);
class CItem;
class FormWinTag;

// Nothing changes when the person cancels.
void PickItems(FormWinTag* parent, std::set<int>& marks, bool& withSubItems, bool& withInactive);
void PickCustomers(FormWinTag* parent, std::set<int>& marks);

struct PriceOverridesForm {
    // Answers the button that closed it.
    short Run(FormWinTag* parent, const char* ruleName, const CCurrency& currency);

    std::function<bool(const CItem&)> admits;
    // In the currency of the rule, as are the prices below.
    std::function<BalType(const CItem&)> priceByRule;
    // Afterwards a price that was removed is blank.
    std::map<int, BalType> prices;
    bool includesInactive = false;
};
