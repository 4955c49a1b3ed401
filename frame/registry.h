// The lists of the library. Each is described once, in its own folder, and registered when the
// library is loaded; code reaches a list through its accessors, which never answer null.
#pragma once

#include "platform/rollbook/list.h"
#include "platform/toolbench/list_orders.h"

// In the order of their registration, with the name that their accessors bear.
// clang-format off
#define FOR_EACH_LIST(LIST) \
    LIST(Accnt, accntList) \
    LIST(Name, nameList) \
    LIST(Item, itemList) \
    LIST(Proj, projList) \
    LIST(Term, termList) \
    LIST(Ship, shipList) \
    LIST(CType, cTypeList) \
    LIST(VType, vTypeList) \
    LIST(Memo, memoList) \
    LIST(PayMeth, payMethList) \
    LIST(MTrans, mTransList) \
    LIST(MemRpt, memRptList) \
    LIST(CustomStyle, customStyleList) \
    LIST(PayItem, payItemList) \
    LIST(ToDo, toDoList) \
    LIST(SalesRep, salesRepList) \
    LIST(PriceLevel, priceLevelList) \
    LIST(SalesTaxCode, salesTaxCodeList) \
    LIST(AttributeDef, attributeDefList) \
    LIST(Vehicle, vehicleList) \
    LIST(WorkersCompCode, workersCompCodeList) \
    LIST(BillingRateLevel, billingRateLevelList) \
    LIST(PaymentTemplate, paymentTemplateList) \
    LIST(Unit, unitList) \
    LIST(PaySchedule, payScheduleList) \
    LIST(Currency, currencyList) \
    LIST(ExchangeRateHistory, exchangeRateHistoryList) \
    LIST(ListReview, listReviewList) \
    LIST(Site, siteList) \
    LIST(ItemSite, itemSiteList) \
    LIST(PriceRule, priceRuleList) \
    LIST(Category, categoryList)
// clang-format on

#define DECLARE_LIST(Name, description)       \
    extern const ListDescription description; \
    EdListTag* Get##Name##ListPtr();          \
    EdListTag& Get##Name##ListRef();
FOR_EACH_LIST(DECLARE_LIST)
#undef DECLARE_LIST
