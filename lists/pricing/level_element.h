// What price levels and billing rate levels do alike. A level has one `value` for all items or, if
// it is of the type `perItem`, a price for each. These prices are no part of its record: they are
// kept by item (itempricemgr.h) and written at once. Each type is a view of the list.
#pragma once

#include "lists/pricing/itempricemgr.h"
#include "lists/pricing/pricing_element.h"

DECLARE_ELEMENT_CLASS(CItem);

template <class Derived, class RecordType, class RowType, EdListTag* (*list)()>
class LevelElement : public PricingElement<Derived, RecordType, RowType, list> {
    using Base = PricingElement<Derived, RecordType, RowType, list>;

  public:
    using Base::Base;
    using Fields = RecordType;
    using Row = RowType;

    short GetAbstractType() const override {
        return static_cast<short>(this->Read(PLACE_OF(type)));
    }
    ResultCode SetAbstractType(short type) override {
        return static_cast<Derived*>(this)->SetType(static_cast<decltype(Fields::type)>(type));
    }
    short GetView() const override { return GetAbstractType() + 1; }
    bool CompareView(short view) const override { return view == 0 || view == GetView(); }

    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override {
        if (!Base::SetupOrvaAdd(text, view, context, extra)) return false;
        SetAbstractType(view == 0 ? 0 : view - 1);
        return true;
    }
    ResultCode SetDataBeforeValidate() override {
        const ResultCode result = Base::SetDataBeforeValidate();
        if (Result::Failed(result) || !IsPerItem()) return result;
        return this->Write(PLACE_OF(value), noPrice);
    }
    // Also a level that is no longer of the type `perItem` may have prices.
    bool Delete() override {
        return Base::Delete() && NewManager().RemovePriceLevelData(this->GetRecNum());
    }

  protected:
    bool IsPerItem() const { return GetAbstractType() == Derived::perItem; }

    // Fails, and leaves `price` alone, for an item that has none.
    ResultCode GetStoredPrice(int item, BalType& price) const {
        ItemPriceMgr prices = NewManager();
        return prices.ReadFromDisk(item) ? prices.Get(this->GetRecNum(), price) : Result::fail;
    }
    bool HasStoredPrice(int item) const {
        BalType price;
        return !Result::Failed(GetStoredPrice(item, price));
    }
    // Only a level that is in the file can have prices there.
    ResultCode StorePrice(int item, const std::optional<BalType>& price) {
        if (this->IsNew() || this->IsGone()) return Result::fail;
        return this->Succeeded(NewManager().ChangeOnDisk(item, this->GetRecNum(), price))
                   ? ItemPriceResult::written
                   : Result::fail;
    }
    ResultCode RemoveStoredPrice(int item) {
        return HasStoredPrice(item) ? StorePrice(item, std::nullopt) : Result::fail;
    }
    ResultCode ReadStoredPrices(PriceLevelTable* table, const char* check) const {
        if (!Util::Ops::Verify(table != nullptr, check)) return ItemPriceResult::missingArgument;
        if (this->IsNew() || !IsPerItem()) return Result::ok;
        return NewManager().ReadPriceLevelTable(this->GetRecNum(), table) ? Result::ok
                                                                          : Result::fail;
    }
    // Appends those that have a price for the item, inactive ones too, in the order of the list.
    static void FindLevelsOf(const CItem& item, std::vector<long>& levels) {
        ItemPriceMgr prices = NewManager();
        if (!prices.ReadFromDisk(ElementClass<CItem>::ToElement(item).GetRecNum())) return;
        const ListIndex order = list()->GetIndex();
        for (const int level : *order) {
            if (prices.Contains(level)) levels.push_back(level);
        }
    }

  private:
    static ItemPriceMgr NewManager() { return ItemPriceMgr(list()->m_type); }
};
