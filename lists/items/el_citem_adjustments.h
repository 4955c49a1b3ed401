// The inventory adjustments by which an item's transactions come to explain its stock.
#pragma once

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"

class CItem;

// By how much an adjustment changes what lies in one bin.
struct rsbLine {
    int bin;
    BalType quantity;
    BalType value;
};

// While an item isn't kept in stock, its sales take nothing from its value. Once it is, those of
// the days after `after` and up to `upTo` take their share.
Util::Status PostCostsOfSales(const CItem& item, DateType32 after, DateType32 upTo);

// After a merge an adjustment may have two lines of the item. Makes them one, where they are about
// the same account, site, bin and serial numbers.
Util::Status CompressInvAdjTargets(int master, const CItem& item);
