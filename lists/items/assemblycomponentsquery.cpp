#include "lists/items/assemblycomponentsquery.h"

#include <algorithm>

#include "lists/items/el_citem.h"
#include "platform/basekit/bal_math.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/stored_values.h"

using namespace OvEnumerations;

namespace {

// A row for each line of the items of a type, and one for an item that has none.
DBMgr::Statement SelectLines(ItemTypeType type) {
    const bool isAssembly = type == ITEM_ASSEMBLY;
    return DBMgr::Prepare(
        std::string(
            "SELECT whole.recnum, part.recnum, line.quantity, line.quantity_form, part.type,"
            " part.assembly_cost, part.unit_cost, part.unit_cost_form FROM items whole"
            " LEFT JOIN ") +
            (isAssembly ? "item_components" : "item_members") +
            " line ON line.item_id = whole.recnum AND line.place < whole.line_count"
            " LEFT JOIN items part ON part.recnum = line." +
            (isAssembly ? "component_id" : "member_id") +
            " WHERE whole.type = ? AND whole.deleted = 0 ORDER BY whole.recnum, line.place",
        {type});
}

}  // namespace

bool AssemblyComponentsQuery::DoQuery() {
    std::unordered_map<int, std::vector<Component>> found;
    std::vector<int> parents;
    for (const ItemTypeType type : m_types) {
        if (CItem::GetMaxSubItemsOrComponents(type) == 0) continue;
        DBMgr::Statement rows = SelectLines(type);
        while (rows.Next()) {
            const auto [entry, isFirst] = found.try_emplace(static_cast<int>(rows.GetInt(0)));
            if (isFirst) parents.push_back(entry->first);
            if (rows.IsNull(1)) continue;
            entry->second.push_back({static_cast<int>(rows.GetInt(1)), GetAmount(rows, 2, 3),
                                     static_cast<ItemTypeType>(rows.GetInt(4)),
                                     static_cast<AssemblyItemCostType>(rows.GetInt(5)),
                                     GetAmount(rows, 6, 7)});
        }
        if (rows.GetStatus().Failed()) {
            Util::Ops::Verify(false, "pDQE->ExecuteQuery().Succeeded()");
            return false;
        }
    }
    // Callers make elements of what was found, which another user may just have added.
    if (!parents.empty() && std::ranges::max(parents) > GetItemListPtr()->GetFileCount()) {
        EdListRefreshList(GetItemListPtr()).LogFailure();
    }
    m_components = std::move(found);
    m_parents = std::move(parents);
    return true;
}

const std::vector<AssemblyComponentsQuery::Component>* AssemblyComponentsQuery::GetComponents(
    int recNum) const {
    const auto found = m_components.find(recNum);
    return found == m_components.end() ? nullptr : &found->second;
}

bool AssemblyComponentsQuery::DoesFirstAssemblyContainSecondAssembly(int first, int second) const {
    std::unordered_set<int> met{first};
    std::vector<int> waiting{first};
    while (!waiting.empty() && !met.contains(second)) {
        const auto* components = GetComponents(waiting.back());
        waiting.pop_back();
        if (!components) continue;
        for (const Component& component : *components) {
            if (component.type == ITEM_ASSEMBLY && met.insert(component.recNum).second) {
                waiting.push_back(component.recNum);
            }
        }
    }
    return met.contains(second);
}

BalType AssemblyComponentsQuery::GetRecursiveBomTotalCost(int recNum) const {
    std::unordered_map<int, BalType> known;
    return SumCosts(recNum, known);
}

// An assembly that is met again on its own way down costs nothing there.
BalType AssemblyComponentsQuery::SumCosts(int recNum,
                                          std::unordered_map<int, BalType>& known) const {
    const auto [entry, isFirst] = known.try_emplace(recNum);
    const auto* components = GetComponents(recNum);
    if (!isFirst || !components) return entry->second;
    BalType total;
    for (const Component& line : *components) {
        const bool follows = line.type == ITEM_ASSEMBLY && CItem::FollowsBom(line.costPreference);
        const BalType cost = follows ? SumCosts(line.recNum, known) : line.unitCost;
        BalAddPtr(&total, BalRound(ItemAmounts::Times(cost, line.quantity), 2));
    }
    return known[recNum] = Qnty2Bal(total);
}

Util::Status GetAssembliesUsing(int item, std::vector<int>& assemblies) {
    assemblies.clear();
    EdListTag* list = GetItemListPtr();
    if (const Util::Status status = EdListRefreshList(list); status.Failed()) return status;
    DBMgr::Statement lines =
        DBMgr::Prepare("SELECT item_id, place FROM item_components WHERE component_id = ?", {item});
    std::vector<std::pair<int, int>> byPosition;
    CItem assembly;
    while (lines.Next()) {
        const int recNum = static_cast<int>(lines.GetInt(0));
        const int position = list->GetIndexPosition(recNum);
        if (position < 0) continue;
        assembly.SetRecNum(recNum);
        if (lines.GetInt(1) < assembly.GetComponentCount())
            byPosition.emplace_back(position, recNum);
    }
    std::ranges::sort(byPosition);
    for (const auto& [position, recNum] : byPosition) {
        if (assemblies.empty() || assemblies.back() != recNum) assemblies.push_back(recNum);
    }
    return lines.GetStatus();
}
