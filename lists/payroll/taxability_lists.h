// Which items affect which taxes, as check lists that a person edits. The same facts are seen from
// two sides: the non-gross list of an item has an entry for every tax, and the gross list of a tax
// has one for every item that can affect wages.
#pragma once

#include <algorithm>
#include <vector>

#include "lists/payroll/el_cpitm.h"

struct PayItemDepType {
    CCPayItem item;
    char name[42] = {};
    bool affectsTax = false;
    bool isEditable = false;
    bool isChanged = false;

    // One of the entry's item and the other one is a tax. Answers how the entry differs from what
    // the tax tables say; what the payroll service insists on is put right.
    ResultCode VerifyItemTaxability(const CCPayItem& other);
};

class CTaxabilityList {
  public:
    CTaxabilityList() = default;
    CTaxabilityList(const CTaxabilityList&) = default;
    CTaxabilityList& operator=(const CTaxabilityList&) = default;
    virtual ~CTaxabilityList() = default;

    // Verifies the entries that aren't of the type `excluded` and are of the type `only`; either
    // may be PAYITEM_ANY. The names of those that differ are added to the buffer for their finding,
    // if there is one.
    virtual ResultCode Validate(PayItemTypeType excluded, PayItemTypeType only, char* missing,
                                char* tooMuch, char* added, char* removed, std::size_t size,
                                const CCPayItem& other);
    // All of it, or nothing and Result::fail, with the reason in CCPayItem::LastFailure.
    [[nodiscard]] virtual ResultCode Save(const CCPayItem& owner) = 0;
    virtual void ClearList() { m_entries.clear(); }

    short GetNumItems() const { return static_cast<short>(m_entries.size()); }
    // An index that no entry has stands for the first one, or without any for an empty one.
    PayItemDepType GetItem(short index) const { return At(index); }
    const CCPayItem& GetPayItem(short index) const { return At(index).item; }
    void SetItem(short index, const PayItemDepType& entry);
    ResultCode GetAffectsTax(short index, bool& affects) const;
    ResultCode GetAffectsTax(const CCPayItem& item, bool& affects) const {
        return GetAffectsTax(IndexOf(item), affects);
    }
    ResultCode SetIsChanged(short index, bool isChanged);
    bool HasChanges() const { return std::ranges::any_of(m_entries, &PayItemDepType::isChanged); }
    bool IsAnythingChecked() const;

  protected:
    bool Has(short index) const { return index >= 0 && index < GetNumItems(); }
    const PayItemDepType& At(short index) const;
    // -1 without such an entry.
    short IndexOf(const CCPayItem& item) const;
    PayItemDepType& Add(const CCPayItem& item);

    std::vector<PayItemDepType> m_entries;
    PayItemDepType m_none;
};

class CGrossTaxabilityList : public CTaxabilityList {
  public:
    // That of a new tax always starts with the defaults.
    virtual ResultCode Load(bool useDefaults, const CCPayItem& tax);
    ResultCode Save(const CCPayItem& tax) override;
    ResultCode SetAffectsTax(short index, bool affects);

    // Deductions lower the wages; all other items raise them.
    short GetNumGrossDeductItems() const;
    short GetNumGrossAddItems() const {
        return static_cast<short>(GetNumItems() - GetNumGrossDeductItems());
    }
};

enum NonGrossTaxabilityListSortBy : std::int32_t { sortByList = 0, sortByPayrollService = 1 };

// The earned income credit follows the federal withholding. Its entry stands behind the visible
// ones.
class CNonGrossTaxabilityList : public CTaxabilityList {
  public:
    virtual ResultCode Load(const CCPayItem* item, NonGrossTaxabilityListSortBy order);
    // With either flag, the entries become what the tax tables say for the tracking.
    virtual ResultCode Init(bool useDefaults, bool reset, W2TrackingTypeType tracking);
    ResultCode Save(const CCPayItem& item) override;
    void ClearList() override;
    short GetNumVisibleItems() const { return m_visible; }

    // The payroll service is asked if `edited` is given. With `paired` the other part of the same
    // tax follows, and its index, or -1, is written there.
    ResultCode SetAffectsTax(short index, bool affects, const CCPayItem* edited, short* paired);
    ResultCode SetAffectsTax(const CCPayItem& tax, bool affects, const CCPayItem* edited,
                             short* paired) {
        return SetAffectsTax(IndexOf(tax), affects, edited, paired);
    }
    // The first finding, and in `name`, which may be null, the tax that it is about.
    ResultCode ValidateItem(char* name, std::size_t size, const CCPayItem& item);
    // Puts right what isn't the user's to choose, and answers whether there was any. `report` has
    // room for 1024 characters with commas, which `count` counts, and otherwise for 512.
    bool Fix(W2TrackingTypeType tracking, char* report, short& count, bool withCommas);

  private:
    short m_visible = 0;
};

// A CTaxTrackInfo::Effect: what an item of that tracking does to the tax.
int GetEffectOn(const CCPayItem& tax, W2TrackingTypeType tracking);
// Whether the entry of the item's non-gross list has that value by default.
bool IsTaxabilitySetToDefault(const CCPayItem& item, short index, bool affects);
