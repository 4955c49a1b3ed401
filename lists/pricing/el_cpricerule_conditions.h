// The conditions under which a price rule applies, and the prices that it has for single items.
// Entries are known by an index and come into being when it is first used, also by a getter; so
// callers write 0, 1, 2 and so on. A copy numbers its entries from 0, without gaps.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/basekit/baltype.h"
#include "platform/rollbook/types.h"

class CItem;

// What a condition is about, and which of its columns; or the position of the custom field.
namespace PriceCondition {
enum Type : std::int16_t {
    items = 1,
    customers = 2,
    site = 3,
    salesRep = 4,
    jobType = 5,
    classOfLine = 7,
    customerCustomField = 98,
    itemCustomField = 99,
};
enum Column : std::int16_t {
    chosen = 1,  // the ids are those of the elements themselves
    kind = 2,    // the item type or the customer type
    preferredVendor = 5,
    category = 6,
};
inline constexpr std::int16_t isEqual = 6;
// The list that the ids of a condition are of.
enum IdKind {
    ofNoList,  // such as a type of items
    ofItem,
    ofName,
    ofCategory,
    ofCustomerType,
    ofSite,
    ofSalesRep,
    ofJobType,
    ofClass,
    idKinds,
};
}  // namespace PriceCondition

// One value of a condition: an id, or the text of a custom field.
struct CEntity {
    static constexpr std::size_t longestValue = 3999;

    // The id stands in one of these, and so in a column that says which list it is of.
    std::int32_t ids[PriceCondition::idKinds] = {};
    std::string value;

    int GetId() const;
    void SetId(int id, PriceCondition::IdKind kind);
    bool operator==(const CEntity& other) const {
        return GetId() == other.GetId() && value == other.value;
    }
};

class CEntityCollection {
  public:
    CEntityCollection() = default;
    CEntityCollection(const CEntityCollection& other);
    CEntityCollection& operator=(const CEntityCollection& other);
    virtual ~CEntityCollection() = default;
    // Empty entries at the end don't count.
    bool operator==(const CEntityCollection& other) const;

    void Clear() { m_entities.clear(); }
    int GetEntityCount() const { return static_cast<int>(m_entities.size()); }
    // Up to the last one that has an id or a text.
    int GetLastValidEntityCount() const;
    CEntity* GetEntity(int index) { return &m_entities[index]; }

    int GetEntityId(int index) { return GetEntity(index)->GetId(); }
    void SetEntityId(int index, int id) { GetEntity(index)->SetId(id, GetIdKind()); }
    const char* GetEntityValue(int index) { return GetEntity(index)->value.c_str(); }
    // A text that is too long is cut.
    void SetEntityValue(int index, const char* text);
    virtual PriceCondition::IdKind GetIdKind() const { return PriceCondition::ofNoList; }
    // Drops the first id if the other one is there too. The other entries close up.
    bool DropMerged(int merged, int survivor);

    std::map<int, CEntity> m_entities;
};

// One condition.
class CEntitiesMgr : public CEntityCollection {
  public:
    // The two flags don't count.
    bool operator==(const CEntitiesMgr& other) const;

    short GetEntityTypeId() const { return m_type; }
    void SetEntityTypeId(short type) { SetSubject(type, m_column); }
    short GetEntityColumnId() const { return m_column; }
    void SetEntityColumnId(short column) { SetSubject(m_type, column); }
    short GetOperator() const { return m_operator; }
    void SetOperator(short operation) { m_operator = operation; }
    bool GetHasSubItems() const { return m_hasSubItems; }
    void SetHasSubItems(bool has) { m_hasSubItems = has; }
    bool GetIncludeInactive() const { return m_includeInactive; }
    void SetIncludeInactive(bool includes) { m_includeInactive = includes; }
    bool IsCustomField() const {
        return m_type == PriceCondition::customerCustomField ||
               m_type == PriceCondition::itemCustomField;
    }
    PriceCondition::IdKind GetIdKind() const override;

    std::int16_t m_type = 0;
    std::int16_t m_column = 0;
    std::int16_t m_operator = PriceCondition::isEqual;
    std::uint8_t m_hasSubItems = 0;
    std::uint8_t m_includeInactive = 0;

  private:
    // The values keep their ids, which may be of another list now.
    void SetSubject(short type, short column);
};

// All conditions of a rule. `at` is the index of a condition, `value` that of one of its values.
class CEntityMgrCollection {
  public:
    CEntityMgrCollection() = default;
    CEntityMgrCollection(const CEntityMgrCollection& other);
    CEntityMgrCollection& operator=(const CEntityMgrCollection& other);
    bool operator==(const CEntityMgrCollection& other) const;

    void Clear() { m_conditions.clear(); }
    int GetMgrCount() const { return static_cast<int>(m_conditions.size()); }
    CEntitiesMgr* GetEntitiesMgr(int at) { return &m_conditions[at]; }

    short GetEntityTypeId(int at) { return m_conditions[at].GetEntityTypeId(); }
    void SetEntityTypeId(int at, short type) { m_conditions[at].SetEntityTypeId(type); }
    short GetEntityColumnId(int at) { return m_conditions[at].GetEntityColumnId(); }
    void SetEntityColumnId(int at, short column) { m_conditions[at].SetEntityColumnId(column); }
    short GetOperator(int at) { return m_conditions[at].GetOperator(); }
    void SetOperator(int at, short operation) { m_conditions[at].SetOperator(operation); }
    bool GetHasSubItems(int at) { return m_conditions[at].GetHasSubItems(); }
    void SetHasSubItems(int at, bool has) { m_conditions[at].SetHasSubItems(has); }
    bool GetIncludeInactive(int at) { return m_conditions[at].GetIncludeInactive(); }
    void SetIncludeInactive(int at, bool does) { m_conditions[at].SetIncludeInactive(does); }
    bool IsCustomField(int at) { return m_conditions[at].IsCustomField(); }

    int GetEntityCount(int at) { return m_conditions[at].GetEntityCount(); }
    int GetEntityId(int at, int value) { return m_conditions[at].GetEntityId(value); }
    void SetEntityId(int at, int value, int id) { m_conditions[at].SetEntityId(value, id); }
    const char* GetEntityValue(int at, int value) { return m_conditions[at].GetEntityValue(value); }
    void SetEntityValue(int at, int value, const char* text) {
        m_conditions[at].SetEntityValue(value, text);
    }

    std::map<int, CEntitiesMgr> m_conditions;
};

struct CPerItem {
    std::int32_t recNum = 0;
    BalType customPrice;

    bool operator==(const CPerItem&) const = default;
};

class CPerItemManager {
  public:
    CPerItemManager() = default;
    CPerItemManager(const CPerItemManager& other);
    CPerItemManager& operator=(const CPerItemManager& other);
    bool operator==(const CPerItemManager& other) const;

    void Clear() { m_items.clear(); }
    int GetPerItemsCount() const { return static_cast<int>(m_items.size()); }
    CPerItem* GetPerItem(int index) { return &m_items[index]; }

    CItem GetItem(int index, FeatureType feature);
    void SetItem(int index, const CItem& item);
    int GetRecNum(int index) { return GetPerItem(index)->recNum; }
    void SetRecNum(int index, int item) { GetPerItem(index)->recNum = item; }
    BalType GetCustomPrice(int index) { return GetPerItem(index)->customPrice; }
    void SetCustomPrice(int index, const BalType& price) { GetPerItem(index)->customPrice = price; }
    // Drops the price for the first item if there is one for the other too. The rest closes up.
    bool DropMerged(int merged, int survivor);

    std::map<int, CPerItem> m_items;
};
