/*
 * Fills a drop-down of names with a query for each of the four name types that the served element
 * wants. The constants below first describe every type to the query layer as a table of its own,
 * with ids for its columns. A fill then goes through the views, finds the mapping of each and has
 * its filters made into a statement, field by field in ProcessOneFilter. The first failure ends
 * the fill.
 */
#include "lists/names/namesqlelflist.h"

#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "platform/queryforge/catalogue.h"

namespace {

// To queries, the names of each type are a table of their own.
class NamesOfType {
  public:
    NamesOfType(NameView view, int table)
        : m_source{"names", "names.type = " + std::to_string(view - 1)} {
        constexpr const char* columns[] = {"deleted", "inactive", "recnum", "name"};
        constexpr int numbers[] = {0x2D5, 0x2FA, 0x379, 0x400};
        std::array<long, 4> ids;
        for (std::size_t at = 0; at < ids.size(); ++at) {
            // The table goes above the low 16 bits and the column into them: customers have 0x46,
            // so their recnum is 0x460379. The ids written out below follow the same rule, 4589146
            // being 0x46065A.
            ids[at] = table << 16 | numbers[at];
            DQE::ColumnDefinition(static_cast<int>(ids[at]), m_source,
                                  std::string("names.") + columns[at]);
        }
        SQLElfMapping(OvEnumerations::EL_NAME, view, ids);
    }

    const DQE::Source m_source;
};

const NamesOfType customers(customerView, 0x46), vendors(vendorView, 0xD6),
    employees(employeeView, 0x4D), otherNames(otherNameView, 0x89);
// These use the source of customers and must stay below it, since constants of one file are
// initialized in their order.
const DQE::ColumnDefinition subLevel(4589146, customers.m_source, "names.sub_level"),
    parent(4588631, customers.m_source, "names.parent");

bool Fail(const char* function, const char* reason) {
    Util::Ops::MessageFunctor(5, 0, std::string("namesqlelflist: ") + function + ": " + reason);
    return false;
}

}  // namespace

bool NameSQLElfList::PopulateRowsForDropDown() {
    if (!m_served->GetList()) return false;
    for (short view = customerView; view <= otherNameView; ++view) {
        const auto offersThem = [=](short served) {
            return served == allNames ||
                   DoNameTypesMatch(static_cast<short>(view - 1), static_cast<short>(served - 1));
        };
        // An element without views gets every type.
        if (!m_served->GetViews().empty() &&
            std::ranges::none_of(m_served->GetViews(), offersThem)) {
            continue;
        }
        const int index = FindDQEMappingIndex(m_served->GetList(), view);
        if (index < 0) {
            return Fail(__func__,
                        "Unexpected code execution path when populating drop-down columns");
        }
        DQEWrapper query;
        query.SetSelect(GetDQEColumnID(index, recNumColumn));
        long statement = noStatement;
        if (!BuildStatementForFilterBag(index, statement, query) || !GetRowsForDropDown(query)) {
            return false;
        }
    }
    return true;
}

// An unknown field is a failure, because a filter left out would let more names through.
// combinedField succeeds without adding anything to the query.
bool NameSQLElfList::ProcessOneFilter(CFilter* filter, int index, long& statement,
                                      DQEWrapper& query) {
    enum Field { hidden = 1, name = 3 };
    if (!filter) return Fail(__func__, "filter data must be provided");
    switch (filter->GetFieldID()) {
        case hidden:
            return BuildHiddenFilter(filter, index, statement, query);
        case name:
            return BuildNameFilter(filter, index, statement, query);
        case combinedField:
            return true;
        default:
            return Fail(__func__, "unknown filter type");
    }
}
