// The lists of the library. Each is described once, when the library is loaded; code reaches a
// list through its accessors, which never answer null.
#pragma once

#include "platform/rollbook/list.h"

#define LIST_ACCESSORS(Name)         \
    EdListTag* Get##Name##ListPtr(); \
    EdListTag& Get##Name##ListRef()

LIST_ACCESSORS(Accnt);
LIST_ACCESSORS(Name);
LIST_ACCESSORS(Item);
LIST_ACCESSORS(Proj);
LIST_ACCESSORS(Term);
LIST_ACCESSORS(Ship);
LIST_ACCESSORS(CType);
LIST_ACCESSORS(VType);
LIST_ACCESSORS(Memo);
LIST_ACCESSORS(PayMeth);
LIST_ACCESSORS(MTrans);
LIST_ACCESSORS(MemRpt);
LIST_ACCESSORS(CustomStyle);
LIST_ACCESSORS(PayItem);
LIST_ACCESSORS(ToDo);
LIST_ACCESSORS(SalesRep);
LIST_ACCESSORS(PriceLevel);
LIST_ACCESSORS(SalesTaxCode);
LIST_ACCESSORS(AttributeDef);
LIST_ACCESSORS(Vehicle);
LIST_ACCESSORS(WorkersCompCode);
LIST_ACCESSORS(BillingRateLevel);
LIST_ACCESSORS(PaymentTemplate);
LIST_ACCESSORS(Unit);
LIST_ACCESSORS(PaySchedule);
LIST_ACCESSORS(Currency);
LIST_ACCESSORS(ExchangeRateHistory);
LIST_ACCESSORS(ListReview);
LIST_ACCESSORS(Site);
LIST_ACCESSORS(ItemSite);
LIST_ACCESSORS(PriceRule);
LIST_ACCESSORS(Category);

#undef LIST_ACCESSORS
