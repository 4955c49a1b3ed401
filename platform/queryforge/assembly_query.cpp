// What assemblies and groups consist of: a row for each of their lines, and one for an item that
// has none. Amounts are answered in hundred-thousandths, and as an empty text where there is none.
#include "platform/entrymill/item_types.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/canned_query.h"

namespace {

using DQE::CannedQuery;

constexpr int columnCount = 8;

// `table` has the lines of the items of those types, and names their items in `column`. The forms
// of amounts are flags: 1 for a quantity, and 16 for one that nobody has entered.
std::string LinesOf(const std::string& types, const std::string& table, const std::string& column) {
    return "SELECT whole.recnum, whole.type,"
           " CASE WHEN line.quantity_form & 16 = 0 THEN COALESCE(line.quantity, 0) END,"
           " COALESCE(part.recnum, 0), part.type, part.assembly_cost,"
           " CASE WHEN part.unit_cost_form & 1 = 0 THEN part.unit_cost END,"
           " CASE WHEN part.unit_cost_form & 1 <> 0 THEN part.unit_cost END, line.place"
           " FROM items whole LEFT JOIN " +
           table + " line ON line.item_id = whole.recnum AND line.place < whole.line_count" +
           " LEFT JOIN items part ON part.recnum = line." + column + " WHERE whole.type IN (" +
           types + ") AND whole.deleted = 0";
}

const DQE::CannedDefinition components("GetAssemblyComponents", [](const CannedQuery&,
                                                                   CannedQuery::Rows& rows) {
    using namespace OvEnumerations;
    const std::string assemblies = std::to_string(ITEM_ASSEMBLY),
                      groups =
                          std::to_string(ITEM_GROUP) + ", " + std::to_string(ITEM_SALES_TAX_GROUP);
    DBMgr::Statement lines =
        DBMgr::Prepare(LinesOf(assemblies, "item_components", "component_id") + " UNION ALL " +
                       LinesOf(groups, "item_members", "member_id") + " ORDER BY 1, 9");
    while (lines.Next()) {
        CannedQuery::Row& row = rows.emplace_back();
        for (int column = 0; column < columnCount; ++column) row.push_back(lines.GetText(column));
    }
    return lines.GetStatus();
});

}  // namespace
