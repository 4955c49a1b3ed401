// Which serial and lot numbers of an item are in stock, and in which bins the item lies. Both
// follow from the lines of the transactions that post.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

struct SNForSale {
    std::string number;
    BalType quantity;
};

struct QntyInRsbType {
    int bin;  // a record number of the site list
    BalType quantity;
};

// The rows come in the order of the numbers, or of the bins.
namespace SerialNumberQueries {

// Those that have been sold too.
Util::Status GetAllSNList(const ElementRef& item, std::vector<SNForSale>& rows);
// Those of which some is left, at all sites or in one site or bin. In the pattern, % stands for any
// text and _ for any character.
Util::Status GetAvailableSNList(const ElementRef& item, const std::string& pattern,
                                std::vector<SNForSale>& rows);
Util::Status GetAvailableSNList(const ElementRef& item, const ElementRef& site, bool isBin,
                                const std::string& pattern, std::vector<SNForSale>& rows);

// Every bin that has held the item; its quantity may be zero or negative.
Util::Status GetRSBGivenItem(const ElementRef& item, std::vector<QntyInRsbType>& bins);
Util::Status GetRSBGivenItemAndSite(const ElementRef& item, const ElementRef& site,
                                    std::vector<QntyInRsbType>& bins);

}  // namespace SerialNumberQueries
