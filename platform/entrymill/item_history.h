// The stock of an item follows from the lines that name it. Its quantities are the sums of theirs,
// and its value is the sum of the amounts of those that post to its inventory account, so that the
// account and the values of its items can't disagree.
//
// Goods can come with an item receipt, whose bill follows later. That bill isn't posted to the
// inventory account again, and so its line brings no goods either.
//
// Whoever writes lines does nothing more for it: before a database transaction reaches the file,
// those who keep such figures are told by how much it has changed them.
#pragma once

#include <compare>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"
#include "platform/toolbench/approve.h"

// No transaction lies after it.
inline constexpr DateType32 endOfHistory{31, 12, 9999};

// What the lines up to some day add up to, or what some lines add to that.
struct ItemHistEntryType {
    static constexpr BalType none{BalType::blank | BalType::quantity, {}};

    // Of one unit, with five decimals; zero while there are none.
    BalType GetAverageCost() const;
    void Add(const ItemHistEntryType& other);

    BalType onHand = none;
    BalType value;
    BalType onPurchaseOrder = none;
    BalType onSalesOrder = none;
    BalType toBeBuilt = none;         // by pending builds
    BalType requiredByBuilds = none;  // positive, like the others
    // Of the lines that post: the last day, and the record number of the newest.
    DateType32 latestDate;
    int latestLine = 0;
};

// Record numbers of the site list; 0 for lines that name no site, or no bin.
struct StockPlace {
    int site = 0;
    int bin = 0;

    auto operator<=>(const StockPlace&) const = default;
};
using StockByPlace = std::map<StockPlace, ItemHistEntryType>;

Util::Status ItemHistRead(const ElementRef& item, DateType32 date, ItemHistEntryType& total);
Util::Status ItemHistRead(const ElementRef& item, DateType32 date, StockByPlace& places);

// The quantities alone, of one item at one place, in the units of BalType.
struct PlacedQuantities {
    int item;
    StockPlace place;
    std::int64_t onHand, onPurchaseOrder, onSalesOrder, requiredByBuilds, toBeBuilt;
};
inline constexpr int everyItem = 0;
// One query. An item's places follow each other, and the items come by their record numbers.
Util::Status ItemHistForEachPlace(int item, DateType32 date,
                                  const std::function<void(const PlacedQuantities&)>& call);

// Some of the same figures; null asks for none. After a failure they are zero.
struct ItemHistOutputs {
    BalType* onPurchaseOrder;
    BalType* onSalesOrder;
    BalType* onHand;
    BalType* value;
    BalType* averageCost;
    BalType* toBeBuilt;
    BalType* requiredByBuilds;
};
Util::Status ItemHistInvDataOn(const ElementRef& item, DateType32 date,
                               const ItemHistOutputs& outputs);

// What each line up to that day adds to the quantity on hand.
Util::Status ItemHistForEachQuantity(const ElementRef& item, DateType32 date,
                                     const std::function<void(const BalType& quantity)>& call);
// How many pieces sales have taken after the one day and up to the other without taking any of the
// item's value.
Util::Status ItemHistReadSoldWithoutCost(const ElementRef& item, DateType32 after, DateType32 upTo,
                                         BalType& quantity);
// Whether a build, be it a pending one, makes or needs the item.
Util::Status ItemHistIsOnBuild(const ElementRef& item, bool& isOnBuild);

// Approvers bring what they keep of these items up to date; a refusal undoes everything.
struct ApproveDataStock {
    struct Item {
        int m_item;
        // Whether the places have all that there is, or only what is to be added to it.
        bool m_isWhole;
        StockByPlace m_places;
    };
    std::vector<Item> m_items;
};
// At the end of the current database transaction, all lines of the item are added up anew. To be
// called when its inventory account changes, or when what is kept of it may be wrong.
void ItemHistRegen(const ElementRef& item);

// Between the two, the items are only counted: their figures follow at the end. They nest.
void ItemHistDisable();
void ItemHistEnable();

// SQL that selects the lines that concern some item's stock; a further condition can be added with
// AND. Nothing else decides which lines bring or take how much. The columns are item_id, site_id,
// bin_id, line_id, transaction_id, view_type, date, posts (1 when the line changes balances and
// stock, else 0), on_hand, value, on_purchase_order, on_sales_order, to_be_built and
// required_by_builds.
const std::string& ItemHistSelectLines();

// For this folder alone: adds up anew the items among these lines whose stock is kept in one of the
// two accounts.
void RecountStockIn(const ElementRef& account, const ElementRef& other, const char* condition,
                    int recNum);
// For this folder alone, as CountLines has it.
void CountStockOfLines(int sign, const char* condition, int recNum);
