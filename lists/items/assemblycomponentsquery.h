// Questions about the components of many items at once. One query reads them all, and the answers
// come from memory. None of them looks at an item twice, so a damaged file in which assemblies
// contain each other has answers too.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "lists/items/el_citem_record.h"
#include "platform/basekit/status.h"

class AssemblyComponentsQuery {
  public:
    struct Component {
        int recNum;
        BalType quantity;
        OvEnumerations::ItemTypeType type;
        AssemblyItemCostType costPreference;
        BalType unitCost;
    };

    // Of the items whose components, or members, are wanted.
    void IncludeType(OvEnumerations::ItemTypeType type) { m_types.insert(type); }
    // After a failure the results are those from before.
    bool DoQuery();

    // The items that were found, in no particular order. A copy begins with First too.
    int GetSize() const { return static_cast<int>(m_parents.size()); }
    void First() { m_current = 0; }
    void Next() { ++m_current; }
    bool IterValid() const { return m_current < m_parents.size(); }
    int GetCurrentRecNum() const { return m_parents[m_current]; }

    // Null for an item that wasn't found.
    const std::vector<Component>* GetComponents(int recNum) const;
    // At any depth; every item contains itself.
    bool DoesFirstAssemblyContainSecondAssembly(int first, int second) const;
    // The sum of the lines, each rounded to cents. An assembly among them whose cost follows its
    // components counts with that sum, whatever cost it has stored.
    BalType GetRecursiveBomTotalCost(int recNum) const;

  private:
    BalType SumCosts(int recNum, std::unordered_map<int, BalType>& known) const;

    std::unordered_set<OvEnumerations::ItemTypeType> m_types;
    std::unordered_map<int, std::vector<Component>> m_components;
    std::vector<int> m_parents;
    std::size_t m_current = 0;
};

// The assemblies that have the item among their own components, in the list's order. It takes as
// long as there are such assemblies, however long the list is.
Util::Status GetAssembliesUsing(int item, std::vector<int>& assemblies);
