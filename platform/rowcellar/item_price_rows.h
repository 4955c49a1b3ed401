// The tables of the company file that hold what an item costs under a level: one for price levels
// and one for billing rate levels, each with a row for an item and a level. Other libraries read
// the first through the canned queries "GetPriceLevelItem...".
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

class ItemPriceRows {
  public:
    struct Row {
        int item;
        int level;
        BalType price;
    };

    // Any other list than that of the price levels counts as the billing rate levels.
    explicit ItemPriceRows(OvEnumerations::EdListTypeType levels);

    // In the order in which they were added. No rows are no failure, here or below.
    Util::Status SelectByItem(int item, std::vector<Row>& rows) const;
    Util::Status SelectByLevel(int level, std::vector<Row>& rows) const;

    // In place of the row that there is for the item and the level.
    Util::Status Put(const Row& row) const;
    Util::Status Delete(int item, int level) const;
    Util::Status DeleteByItem(int item) const;
    Util::Status DeleteByLevel(int level) const;

  private:
    Util::Status Select(const char* column, int recNum, std::vector<Row>& rows) const;

    const std::string m_table;
};
