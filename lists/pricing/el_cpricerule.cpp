// Price rules. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"
#include "platform/voucherforms/price_rule_dialog.h"

constinit const ListDescription priceRuleList{
    .type = OvEnumerations::EL_PRICE_RULE,
    .name = "PriceRules",
    .table = "price_rules",
    .id = 73,
    .rowSize = 264,
    .nameLength = 63,
    .records = 50,
    .procedure = EmptyListProc,
    .startUp = CApplyPriceRuleDlg::LoadPriceRuleButton,
    .shutDown = CApplyPriceRuleDlg::FreePriceRuleButton,
};
