// The binders of an item that only show a value, or that read a field in another way than its usual
// getter does.
#include "lists/items/el_citem.h"

// Ties single values of an item to binders, through which they are read, and in part written,
// checked and watched. MakeBinder is given the item, then a setter, a getter, a validator and a
// pair of methods that subscribe and unsubscribe listeners, in that order. A null or left-out
// argument stands for a part that the value does not have. Apart from the unit set's setter, the
// work is done by the CItem methods named here, so a rule for a value belongs in those.
BinderOf<BalType>* CItem::SalesPriceBinder() const {
    return MakeBinder(this, &CItem::SetProperSalesPrice, &CItem::GetProperSalesPrice,
                      &CItem::OnValidateSalesPrice, &CItem::AdviseSalesPrice,
                      &CItem::UnadviseSalesPrice);
}

BinderOf<BalType>* CItem::UnitCostBinder() const {
    return MakeBinder(this, &CItem::SetProperUnitCost, &CItem::GetProperUnitCost,
                      &CItem::ValidateUnitCost, &CItem::AdviseUnitCost, &CItem::UnadviseUnitCost);
}

BinderOf<const Util::TString&>* CItem::UnitSetBinder() const {
    // The field's combo box has given the item its set by then; the text only follows from that.
    const auto accept = +[](const Util::TString&, CBFunctor0) { return Result::ok; };
    // Built by hand, since the setter is no method of CItem. The plus sign turns the lambda into a
    // plain function pointer; it drops the text it is given and reports success. The three empty
    // places are those of the validator and of the two listener methods.
    return new BinderOf<const Util::TString&>(accept, {this, &CItem::GetUnitSetString}, {}, {}, {});
}

// The null stands in the setter's place, so the text can be shown but not changed through this
// binder.
BinderOf<const Util::TString&>* CItem::SaleUnitStringBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetSaleUnitString);
}

BinderOf<const Util::TString&>* CItem::CostUnitStringBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetCostUnitString);
}

BinderOf<const Util::TString&>* CItem::LandedCostUnitStringBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetLandedCostUnitString);
}

BinderOf<BalType>* CItem::MarkupBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetMarkup);
}

BinderOf<BalType>* CItem::LandedCostValueBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetLandedCost);
}

BinderOf<BalType>* CItem::AvgCostBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetAverageCost);
}

BinderOf<BalType>* CItem::QtyOnHandBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetQtyOnHand);
}

BinderOf<BalType>* CItem::QtyOnOrderBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetQtyOnOrder);
}

BinderOf<BalType>* CItem::QtyOnSalesOrderBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetQtyOnSalesOrder);
}

BinderOf<BalType>* CItem::QtyAvailableBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetQtyAvailable);
}

BinderOf<BalType>* CItem::ReservedForAssembliesBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetQtyRequiredByPendingBuildTxns);
}

// The total is worked out from the component lines, so there is no setter. The second null keeps
// the validator's place; without it the subscribing method would be taken for the validator.
BinderOf<BalType>* CItem::GetBomTotalCostBinder() const {
    return MakeBinder(this, nullptr, &CItem::GetBomTotalCost, nullptr, &CItem::AdviseBomTotalCost,
                      &CItem::UnadviseBomTotalCost);
}

BinderOf<ItemSerialNumberWarningType>* CItem::SerialNumberDuplicateWarnTypeBinder() const {
    return MakeBinder(
        this, &CItem::SetSerialNumberDuplicateWarn, &CItem::GetSerialNumberDuplicateWarnType,
        &CItem::ValidateSerialNumberDuplicateWarn, &CItem::AdviseSerialNumberDuplicateWarn,
        &CItem::UnadviseSerialNumberDuplicateWarn);
}

BinderOf<ItemSerialNumberWarningType>* CItem::SerialNumberNotExistWarnTypeBinder() const {
    return MakeBinder(
        this, &CItem::SetSerialNumberNotExistWarn, &CItem::GetSerialNumberNotExistWarnType,
        &CItem::ValidateSerialNumberNotExistWarn, &CItem::AdviseSerialNumberNotExistWarn,
        &CItem::UnadviseSerialNumberNotExistWarn);
}

// Neither a validator nor listener methods are given: a value set here is checked, if at all, by
// the setter itself.
BinderOf<ItemSerialNumberMandatoryType>* CItem::SerialLotNumberMandatoryBinder() const {
    return MakeBinder(this, &CItem::SetSerialLotNumberMandatory,
                      &CItem::GetSerialLotNumberMandatory);
}

BinderOf<ItemSerialNumberValueType>* CItem::SerialNumberValueTypeBinder() const {
    return MakeBinder(this, &CItem::SetSerialNumberValueType, &CItem::GetSerialNumberValueType);
}

// The null keeps the validator's place, as the listener methods have to come fifth and sixth.
BinderOf<ItemSnLotNumberEnabledType>* CItem::IsSerialLotNumberEnabledBinder() const {
    return MakeBinder(this, &CItem::SetSerialLotNumberEnabled, &CItem::GetSerialLotNumberEnabled,
                      nullptr, &CItem::AdviseSnLotNumEnabled, &CItem::UnadviseSnLotNumEnabled);
}

// Shares its setter and its listener methods with ExpDateBlankWarnBinder. The two differ in the
// getter alone, so a change to the setter reaches both.
BinderOf<ItemExpirationDateStateType>* CItem::ExpirationDateStateBinder() const {
    return MakeBinder(this, &CItem::SetExpirationDateState, &CItem::GetExpirationDateState, nullptr,
                      &CItem::AdviseExpDateBlankWarn, &CItem::UnadviseExpDateBlankWarn);
}

// Writes through SetExpirationDateState but reads through GetExpDateBlankWarn, so what it shows
// need not be the very value that was set.
BinderOf<ItemExpirationDateStateType>* CItem::ExpDateBlankWarnBinder() const {
    return MakeBinder(this, &CItem::SetExpirationDateState, &CItem::GetExpDateBlankWarn, nullptr,
                      &CItem::AdviseExpDateBlankWarn, &CItem::UnadviseExpDateBlankWarn);
}
