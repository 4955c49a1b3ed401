/*
 * Builds and runs the query that fills a drop-down of items. PopulateRowsForDropDown selects the
 * record number, adds the conditions of the filters and of the views, and then fetches the rows.
 * Conditions are passed around as numbers that belong to one DQEWrapper, and noStatement stands
 * for none. A filter or view that can't be expressed is logged and answered with false.
 */
#include "lists/items/itemsqlelflist.h"

#include "lists/items/el_item_fields.h"
#include "lists/items/item_columns.h"
#include "platform/basekit/ops.h"
#include "platform/entrymill/item_types.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

const SQLElfMapping mapping(EL_ITEM, 0,
                            {ItemColumn::deleted, ItemColumn::hidden, ItemColumn::recNum,
                             ItemColumn::name});

bool Fail(const char* why) {
    Util::Ops::Log(Util::Ops::hardError, std::string("itemsqlelflist: ") + why);
    return false;
}

// DoItemTypesMatch as a condition. None for what is neither a type nor such a group.
long BuildStatementForTypes(ItemTypeType types, DQEWrapper& query) {
    const auto compare = [&](DQE::SelectOp how, ItemTypeType type) {
        return query.SetStatement(ItemColumn::type, how, type);
    };
    const auto orType = [&](long statement, ItemTypeType type) {
        return query.SetStatement(statement, DQE::either, compare(DQE::equal, type));
    };
    // The groups rest on the numeric order of the types: atMost and less take in whatever has a
    // lower number. A type inserted into the enumeration would therefore join some of these groups
    // by its place alone.
    switch (types) {
        case ITEM_ANY_GOODS:
            return compare(DQE::atMost, ITEM_OTHER_CHARGE);
        case ITEM_ANY_ON_PURCHASES:
            // Under the extended tax model the case runs on into the next one, which adds
            // ITEM_SALES_TAX to the types up to ITEM_GROUP.
            if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
                return compare(DQE::atMost, ITEM_GROUP);
            }
            [[fallthrough]];
        case ITEM_ANY_ON_TAXED_PURCHASES:
            return orType(compare(DQE::atMost, ITEM_GROUP), ITEM_SALES_TAX);
        case ITEM_ANY_BUT_TAX_GROUP:
            return compare(DQE::less, ITEM_SALES_TAX_GROUP);
        case ITEM_ANY_SALES_TAX:
            return orType(compare(DQE::equal, ITEM_SALES_TAX_GROUP), ITEM_SALES_TAX);
        case ITEM_ANY_BUT_SALES_TAX:
            return compare(DQE::less, ITEM_SALES_TAX);
        case ITEM_ANY_WORK:
            return orType(compare(DQE::equal, ITEM_SERVICE), ITEM_OTHER_CHARGE);
        default:
            const bool isType = types >= ITEM_SERVICE && types <= ITEM_SALES_TAX_GROUP;
            return isType ? compare(DQE::equal, types) : SQLElfList::noStatement;
    }
}

}  // namespace

bool ItemSQLElfList::PopulateRowsForDropDown() {
    const int index = FindDQEMappingIndex(m_served->GetList(), 0);
    if (index < 0) {
        Fail("Unexpected code execution path when populating drop-down columns");
        return true;
    }
    // Conditions that nobody joins must all hold.
    DQEWrapper query;
    query.SetSelect(ItemColumn::recNum);
    long filters = noStatement, views = noStatement;
    // The chain stops at the first part that fails, so a query that lacks one of its conditions
    // isn't run and can't offer too many items.
    return BuildStatementForFilterBag(index, filters, query) &&
           BuildStatementForViews(views, query) && GetRowsForDropDown(query);
}

bool ItemSQLElfList::BuildStatementForViews(long& statement, DQEWrapper& query) const {
    // A view is an item type plus one, which leaves 0 free to end the list: type 3 would be view
    // 4. The first view alone decides whether everything is shown.
    const short first = m_served->GetView();
    if (first == 0 || first == ITEM_ANY + 1) return true;
    bool areKnown = true;
    for (const short view : m_served->GetViews()) {
        if (view == 0) break;
        const long own = BuildStatementForTypes(static_cast<ItemTypeType>(view - 1), query);
        if (own == noStatement) {
            // The loop goes on, so that further unknown views are logged too; the answer stays
            // false.
            areKnown = Fail("unknown item type");
        } else {
            // Joined by either, because an item has a single type and could never meet two of
            // these conditions at once.
            statement =
                statement == noStatement ? own : query.SetStatement(statement, DQE::either, own);
        }
    }
    return areKnown;
}

bool ItemSQLElfList::ProcessOneFilter(CFilter* filter, int index, long& statement,
                                      DQEWrapper& query) {
    if (!filter) return Fail("filter data must be provided");
    switch (filter->GetFieldID()) {
        case ItemField::hidden:
            return BuildHiddenFilter(filter, index, statement, query);
        case ItemField::name:
            return BuildNameFilter(filter, index, statement, query);
        case ItemField::type: {
            const auto* type = dynamic_cast<const CLongFilter*>(filter);
            if (!type) return Fail("filter problem");
            // A type filter can only leave one type out; another operator is refused rather than
            // ignored.
            if (type->GetCompareOperator() != CLongFilter::unequal) {
                return Fail("unknown filter operator");
            }
            statement = query.SetStatement(ItemColumn::type, DQE::unequal, type->GetLongData());
            return true;
        }
        case combinedField:
            // Counts as handled, with the statement untouched.
            return true;
        default:
            return Fail("unknown filter type");
    }
}
