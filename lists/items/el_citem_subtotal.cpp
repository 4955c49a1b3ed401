/*
 * Translates between a subtotal item's two bit masks and a list of entries that can be shown and
 * switched. The constructors first list the columns, the four fixed ones and then the custom
 * fields that hold numbers, and SetFieldsHelper afterwards spreads the masks over them. GetFields
 * and GetFieldsMultiplier gather the masks again. The custom field definitions are read anew both
 * when masks are set and when GetFields is called, so a column that is no longer possible drops
 * out even if its entry is still in the list.
 */
#include "lists/items/el_citem_subtotal.h"

#include <algorithm>
#include <cstring>

#include "frame/field_text.h"
#include "frame/module.h"
#include "lists/customfields/cfformatmodels.h"
#include "lists/items/el_citem_custom_fields.h"
#include "platform/basekit/ops.h"

namespace {

constexpr short firstCustomId = CSubTotalFieldsMgr::firstCustomId;

bool HoldsNumbers(const CustItemFieldElementTag& field) {
    return field.inUse && CFFormatModelList::IsNumberFormat(field.dataType.GetTypeId());
}

// The bits of the columns that there are now.
std::uint32_t GetPossibleFields() {
    CustItemFieldDfnTag definitions;
    GetCustomItemFields(&definitions);
    std::uint32_t mask = (1u << firstCustomId) - 1;
    for (int index = 0; index < CustomField::ofItems; ++index) {
        if (HoldsNumbers(definitions.fields[index])) mask |= 1u << (firstCustomId + index);
    }
    return mask;
}

// The index counts custom fields from zero, not bits or entries. One out of range gives false
// before the shift is made.
bool HasCustomField(std::uint32_t mask, short index) {
    return Util::Ops::Verify(0 <= index && index < CustomField::ofItems,
                             "0 <= index && index < TOT_ITEM_CUSTOM_FIELDS") &&
           mask >> (firstCustomId + index) & 1;
}

}  // namespace

CSubTotalEntryType& CSubTotalEntryType::operator=(const CSubTotalEntryType& other) {
    isOn = other.isOn;
    isMultiplied = other.isMultiplied;
    std::memmove(name, other.name, sizeof name);
    return *this;
}

CSubTotalFieldsMgr::CSubTotalFieldsMgr() {
    constexpr int names = 14709;
    const auto add = [&](int id, const char* name) {
        CSubTotalEntryType& entry = m_entries.emplace_back();
        entry.id = static_cast<short>(id);
        entry.isOn = id == amountId;
        StoreText(entry.name, name);
    };
    for (int id = amountId; id < firstCustomId; ++id) {
        // The strings are numbered from one and the ids from zero, hence the one added.
        add(id, Util::TString(GetOVListsInstance(), names, id + 1).c_str());
    }
    CustItemFieldDfnTag definitions;
    GetCustomItemFields(&definitions);
    // Custom fields that don't hold numbers leave a gap in the ids but not in the list. With only
    // the fields 0 and 2 in use, the ids 4 and 6 stand at the positions 4 and 5, so a position
    // can't serve as a bit number.
    for (int index = 0; index < CustomField::ofItems; ++index) {
        const CustItemFieldElementTag& field = definitions.fields[index];
        if (HoldsNumbers(field)) add(firstCustomId + index, field.label);
    }
}

CSubTotalFieldsMgr::CSubTotalFieldsMgr(std::uint32_t fields, std::uint32_t multiplied,
                                       bool orAmount)
    : CSubTotalFieldsMgr() {
    SetFieldsHelper(fields, multiplied, orAmount);
}

// Assigning the entries one by one would leave their ids.
CSubTotalFieldsMgr& CSubTotalFieldsMgr::operator=(const CSubTotalFieldsMgr& other) {
    std::vector<CSubTotalEntryType>(other.m_entries).swap(m_entries);
    return *this;
}

// Takes a position in the list, unlike GetEntryById. The pointers that both return end with the
// next assignment to this object, which replaces the list.
CSubTotalEntryType* CSubTotalFieldsMgr::GetEntryByIndex(short index) {
    return Util::Ops::Verify(index >= 0 && index < GetCount(), "index < this->GetCount()")
               ? &m_entries[index]
               : nullptr;
}

CSubTotalEntryType* CSubTotalFieldsMgr::GetEntryById(short id) {
    const auto found = std::ranges::find(m_entries, id, &CSubTotalEntryType::id);
    return found == m_entries.end() ? nullptr : &*found;
}

std::uint32_t CSubTotalFieldsMgr::GetFields() const {
    std::uint32_t mask = 0;
    for (const CSubTotalEntryType& entry : m_entries) mask |= entry.isOn ? 1u << entry.id : 0;
    return mask & GetPossibleFields();
}

std::uint32_t CSubTotalFieldsMgr::GetFieldsMultiplier() const {
    std::uint32_t mask = 0;
    for (const CSubTotalEntryType& entry : m_entries) {
        // Flags below the cost may be set in the entries but don't get into the mask: multiplied
        // bits 1 and 3, which is 10, come back as 8.
        if (entry.isMultiplied && entry.id >= costId) mask |= 1u << entry.id;
    }
    return mask;
}

void CSubTotalFieldsMgr::SetFieldsHelper(std::uint32_t fields, std::uint32_t multiplied,
                                         bool orAmount) {
    const std::uint32_t possible = GetPossibleFields();
    // Drops the bits of entries whose column is no longer possible. This has to precede the test
    // for zero: if only bit 4 was chosen and its field is out of use, 16 becomes 0, and with
    // `orAmount` then 1.
    for (const CSubTotalEntryType& entry : m_entries) fields &= possible | ~(1u << entry.id);
    if (orAmount && fields == 0) fields = 1u << amountId;
    for (CSubTotalEntryType& entry : m_entries) {
        entry.isOn = fields >> entry.id & 1;
        entry.isMultiplied = multiplied >> entry.id & 1;
    }
}

bool CSubTotalFieldsMgr::SubTotalCustomFieldOn(short index) const {
    return HasCustomField(GetFields(), index);
}

bool CSubTotalFieldsMgr::SubTotalCustomFieldMultWithQtyOn(short index) const {
    return HasCustomField(GetFieldsMultiplier(), index);
}
