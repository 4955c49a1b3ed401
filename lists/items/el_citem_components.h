// What an assembly is built from: lines of an item, a quantity and a unit, counted from 0. A line
// that was never set is an empty one, and empty lines take no room.
#pragma once

#include <map>

#include "frame/list_element.h"
#include "lists/items/el_citem_record.h"

class CItem;
class CUnit;

// An assembly can hold more lines than it may be saved with.
inline constexpr long ASSEMBLY_ITEM_RECORD_SIZE = 1499;

struct CComponent {
    std::int32_t item = 0;
    BalType quantity = ItemAmounts::noQuantity;  // in the item's base unit
    std::int32_t unit = 0;                       // in which the quantity is shown
};

class CComponentsCollection {
  public:
    using Lines = std::map<int, CComponent>;

    CComponentsCollection() = default;
    CComponentsCollection(const CComponentsCollection&) = default;
    virtual ~CComponentsCollection() = default;

    virtual void Clear() { m_lines.clear(); }
    // An element is good until the next one of its kind is asked for.
    virtual const CItem& GetItem(long index, FeatureType feature) const;
    virtual void SetItem(long index, const CItem& item);
    virtual const BalType& GetQty(long index) const { return GetComponent(index).quantity; }
    virtual void SetQty(long index, const BalType& quantity);
    virtual const CUnit& GetUnit(long index, FeatureType feature) const;
    virtual void SetUnit(long index, const CUnit& unit);
    virtual int GetRecNum(long index) const { return GetComponent(index).item; }
    virtual void SetRecNum(long index, const int& recNum);
    virtual CComponentsCollection& operator=(const CComponentsCollection&) = default;
    // What follows the last item doesn't count.
    virtual bool operator==(const CComponentsCollection& other) const;

    const CComponent& GetComponent(long index) const;
    // The number of lines up to the last one with an item.
    long GetLastValidCompCount() const;

  protected:
    void SwapLines(CComponentsCollection& other) {
        m_lines.swap(other.m_lines);
        m_item.swap(other.m_item);
        m_unit.swap(other.m_unit);
    }

    Lines m_lines;

  private:
    mutable OwnedElement<CItem> m_item;
    mutable OwnedElement<CUnit> m_unit;
};

// The collection in an item's record. Its lines are read and written with the record.
class CComponentsMgr : public CComponentsCollection {
  public:
    bool HasLinesFrom(long index) const { return m_lines.lower_bound(index) != m_lines.end(); }
    void DropLinesFrom(long index) { m_lines.erase(m_lines.lower_bound(index), m_lines.end()); }

    void Clear() override {
        CComponentsCollection::Clear();
        m_isLoaded = false;
    }
    // Takes the lines of an assembly from a file of an older version, unless it has done so before.
    bool ReadLastShortEdList(int recNum, long count, IDBManager* file);

    // Whoever has got a line, its item or its unit from one of the two can go on with that.
    void swap(CComponentsMgr& other) {
        SwapLines(other);
        std::swap(m_isLoaded, other.m_isLoaded);
    }

    // How the layout table reaches the lines.
    static const MemberOperations operations;

  private:
    bool m_isLoaded = false;
};

// Changes a component or a member.
template <class Line, class Change>
void ChangeItemLine(std::map<int, Line>& lines, long index, Change change) {
    Line& line = lines[index];
    change(line);
    if (!line.item && !line.unit && BalPickyCompare(line.quantity, Line().quantity) == 0) {
        lines.erase(index);
    }
}
