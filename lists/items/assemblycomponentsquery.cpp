#include "lists/items/assemblycomponentsquery.h"

#include <algorithm>
#include <cstdlib>

#include "lists/items/el_citem.h"
#include "platform/basekit/bal_math.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/amount_forms.h"

using namespace OvEnumerations;

namespace {

// The columns of the canned query.
enum ComponentColumn {
    parentRecNum,
    parentType,
    quantity,
    componentRecNum,  // 0 for a parent without components
    componentType,
    costPreference,
    costAsMoney,
    costAsQuantity,
};

AssemblyComponentsQuery::Component ReadComponent(const DQE::CannedQuery::Row& row) {
    const auto number = [&](ComponentColumn column) { return std::atoi(row[column].c_str()); };
    const bool isMoney = row[costAsQuantity].empty();
    return {number(componentRecNum), AmountOfUnits(row[quantity].c_str(), BalType::quantity),
            static_cast<ItemTypeType>(number(componentType)),
            static_cast<AssemblyItemCostType>(number(costPreference)),
            isMoney ? AmountOfUnits(row[costAsMoney].c_str(), 0)
                    : AmountOfUnits(row[costAsQuantity].c_str(), BalType::quantity)};
}

}  // namespace

bool AssemblyComponentsQuery::DoQuery() {
    const auto pDQE = DQE::DQEFactory::GetDQECannedObject(nullptr, "GetAssemblyComponents");
    if (!Util::Ops::Verify(pDQE != nullptr, "pDQE")) return false;
    if (!Util::Ops::Verify(pDQE->ExecuteQuery().Succeeded(), "pDQE->ExecuteQuery().Succeeded()")) {
        return false;
    }
    m_components.clear();
    m_parents.clear();
    for (const DQE::CannedQuery::Row& row : pDQE->GetResultSet()) {
        const auto type = static_cast<ItemTypeType>(std::atoi(row[parentType].c_str()));
        if (!m_types.contains(type)) continue;
        const int parent = std::atoi(row[parentRecNum].c_str());
        const auto [entry, isFirst] = m_components.try_emplace(parent);
        if (isFirst) m_parents.push_back(parent);
        const Component component = ReadComponent(row);
        if (component.recNum != 0) entry->second.push_back(component);
    }
    // Callers make elements of what was found, which another user may just have added.
    if (!m_parents.empty() && std::ranges::max(m_parents) > GetItemListPtr()->GetFileCount()) {
        EdListRefreshList(GetItemListPtr()).LogFailure();
    }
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
