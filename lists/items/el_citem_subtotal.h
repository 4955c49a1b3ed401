// The columns that a subtotal item can add up: the amount, the quantity, the price, the cost and
// each custom field of items that holds numbers. The item keeps what is chosen in two masks, see
// SubTotalField; the id of an entry is the number of its bit.
#pragma once

#include <cstdint>
#include <vector>

struct CSubTotalEntryType {
    CSubTotalEntryType() = default;
    CSubTotalEntryType(const CSubTotalEntryType&) = default;
    // An entry stays the column that it is.
    CSubTotalEntryType& operator=(const CSubTotalEntryType& other);
    void Clear() { isOn = isMultiplied = 0; }

    std::uint8_t isOn = 0;
    char name[100] = {};
    std::uint8_t isMultiplied = 0;  // by the quantity
    short id = -1;
};

class CSubTotalFieldsMgr {
  public:
    enum Id : short { amountId, quantityId, priceId, costId, firstCustomId };

    // With the amount alone.
    CSubTotalFieldsMgr();
    // `orAmount`: the amount is added up where the mask leaves nothing else.
    CSubTotalFieldsMgr(std::uint32_t fields, bool orAmount)
        : CSubTotalFieldsMgr(fields, 0, orAmount) {}
    CSubTotalFieldsMgr(std::uint32_t fields, std::uint32_t multiplied, bool orAmount);
    CSubTotalFieldsMgr(const CSubTotalFieldsMgr&) = default;
    CSubTotalFieldsMgr& operator=(const CSubTotalFieldsMgr& other);

    static std::uint32_t GetDefaultFields() { return 1u << amountId; }
    short GetCount() const { return static_cast<short>(m_entries.size()); }
    // Null when there is no such entry.
    CSubTotalEntryType* GetEntryByIndex(short index);
    CSubTotalEntryType* GetEntryById(short id);

    // A custom field counts only while it is used and holds numbers.
    std::uint32_t GetFields() const;
    // Amount, quantity and price are never multiplied.
    std::uint32_t GetFieldsMultiplier() const;
    void SetFieldsAndFieldsMultiplier(std::uint32_t fields, std::uint32_t multiplied) {
        SetFieldsHelper(fields, multiplied, true);
    }

    bool SubTotalAmountOn() const { return GetFields() >> amountId & 1; }
    bool SubTotalQuantityOn() const { return GetFields() >> quantityId & 1; }
    bool SubTotalPriceOn() const { return GetFields() >> priceId & 1; }
    bool SubTotalCostOn() const { return GetFields() >> costId & 1; }
    bool SubTotalCostMultWithQtyOn() const { return GetFieldsMultiplier() >> costId & 1; }
    bool SubTotalCustomFieldOn(short index) const;
    bool SubTotalCustomFieldMultWithQtyOn(short index) const;

  private:
    void SetFieldsHelper(std::uint32_t fields, std::uint32_t multiplied, bool orAmount);

    std::vector<CSubTotalEntryType> m_entries;
};
