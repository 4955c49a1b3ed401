/*
 * Works out from an item's stock lines which serial and lot numbers are left and how much lies in
 * each bin. Numbers are split and added up in CountNumbers, while the query itself sums the bins.
 * Both get their lines from Select, which limits them to one site or bin, or to no place for
 * `anywhere`.
 */
#include "platform/entryline/serial_numbers.h"

#include <map>
#include <sstream>

#include "platform/entrymill/item_history.h"
#include "platform/filewarden/company_file.h"

namespace SerialNumberQueries {
namespace {

const ElementRef anywhere(OvEnumerations::EL_SITE);

// Selects from the item's lines that change its stock at that place: `stock` has what they bring or
// take, and `line` all else.
DBMgr::Statement Select(const std::string& what, const ElementRef& item, const ElementRef& place,
                        bool isBin, const std::string& rest) {
    // The place is a parameter only when it is valid, so this condition and the second Bind go
    // together. ItemHistSelectLines has to end in a WHERE clause that AND can extend, and `what`
    // must bring no parameters, or the numbers below would shift.
    const char* here = !place.IsValid() ? "" : isBin ? " AND bin_id = ?" : " AND site_id = ?";
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT " + what + " FROM (" + ItemHistSelectLines() + " AND item_id = ?" +
                       here + ") stock JOIN transaction_lines line ON line.id = stock.line_id" +
                       " WHERE stock.on_hand <> 0" + rest);
    rows.Bind(1, std::int64_t{item.GetRecNum()});
    if (place.IsValid()) rows.Bind(2, std::int64_t{place.GetRecNum()});
    return rows;
}

BalType Quantity(std::int64_t units) { return BalType::FromUnits(units, BalType::quantity); }

// Spaces around a number and empty entries are dropped, but spaces inside stay: "A1, B 2 ,,C3"
// gives "A1", "B 2" and "C3".
std::vector<std::string> SplitAtCommas(const std::string& text) {
    std::vector<std::string> numbers;
    std::istringstream rest(text);
    for (std::string number; std::getline(rest >> std::ws, number, ',');) {
        number.erase(number.find_last_not_of(' ') + 1);
        if (!number.empty()) numbers.push_back(number);
    }
    return numbers;
}

Util::Status CountNumbers(const ElementRef& item, const ElementRef& place, bool isBin,
                          std::vector<SNForSale>& rows) {
    std::map<std::string, std::int64_t> units;
    DBMgr::Statement lines = Select("line.serial_or_lot_number, stock.on_hand", item, place, isBin,
                                    " AND line.serial_or_lot_number <> ''");
    while (lines.Next()) {
        const std::vector<std::string> numbers = SplitAtCommas(lines.GetText(0));
        const std::int64_t quantity = lines.GetInt(1);
        // A single number takes the line's whole quantity, as a lot may cover many pieces: 50 of
        // one lot count as 50. Several numbers stand for one piece each, with the sign of the
        // line: -3 with three numbers is -1 for each.
        const std::int64_t one = quantity < 0 ? -BalType::unitsPerWhole : BalType::unitsPerWhole;
        for (const std::string& number : numbers)
            units[number] += numbers.size() == 1 ? quantity : one;
    }
    rows.clear();
    for (const auto& [number, sum] : units) rows.push_back({number, Quantity(sum)});
    // After a failure the rows hold only what was read until then, so the status has to be looked
    // at.
    return lines.GetStatus();
}

}  // namespace

Util::Status GetAllSNList(const ElementRef& item, std::vector<SNForSale>& rows) {
    return CountNumbers(item, anywhere, false, rows);
}

Util::Status GetAvailableSNList(const ElementRef& item, const std::string& pattern,
                                std::vector<SNForSale>& rows) {
    return GetAvailableSNList(item, anywhere, false, pattern, rows);
}

Util::Status GetAvailableSNList(const ElementRef& item, const ElementRef& site, bool isBin,
                                const std::string& pattern, std::vector<SNForSale>& rows) {
    if (const auto status = CountNumbers(item, site, isBin, rows); status.Failed()) return status;
    DBMgr::Statement matches = DBMgr::Prepare("SELECT 1 WHERE ? LIKE ?");
    // The database does the matching, so the pattern follows its rules for LIKE. One statement
    // serves all rows and is reset before each.
    std::erase_if(rows, [&](const SNForSale& row) {
        if (row.quantity.GetUnits() <= 0) return true;
        matches.Reset();
        matches.BindText(1, row.number);
        matches.BindText(2, pattern);
        return !matches.Next();
    });
    return matches.GetStatus();
}

Util::Status GetRSBGivenItem(const ElementRef& item, std::vector<QntyInRsbType>& bins) {
    return GetRSBGivenItemAndSite(item, anywhere, bins);
}

Util::Status GetRSBGivenItemAndSite(const ElementRef& item, const ElementRef& site,
                                    std::vector<QntyInRsbType>& bins) {
    bins.clear();
    // Only single lines of zero are left out, not sums: 5 in and 5 out still give a row with 0.
    // Stock that has no bin appears in no row.
    DBMgr::Statement sums =
        Select("stock.bin_id, SUM(stock.on_hand)", item, site, false,
               " AND stock.bin_id IS NOT NULL GROUP BY stock.bin_id ORDER BY stock.bin_id");
    while (sums.Next())
        bins.push_back({static_cast<int>(sums.GetInt(0)), Quantity(sums.GetInt(1))});
    return sums.GetStatus();
}

}  // namespace SerialNumberQueries
