// An item's cost, its price, its markup over the cost and its margin within the price. Whichever
// of them is set, the others follow: a cost, a markup and a margin move the price, and a price
// moves the markup.
#pragma once

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"
#include "platform/entrymill/item_types.h"
#include "platform/toolbench/functor.h"

namespace MarkupHelper {

class MarkupCalc {
  public:
    // Every other number counts as a percentage.
    enum MarkupTypePref : int { asPercentage = 1, asAmount = 2 };
    enum CalculateWhichValue : int { calculatePrice = 0, calculateMarkup = 1 };

    MarkupCalc() = default;
    MarkupCalc(const MarkupCalc&) = default;
    // Keeps the value to calculate.
    MarkupCalc& operator=(const MarkupCalc& other);
    virtual ~MarkupCalc() = default;

    virtual void Set_MarkupCalc_MarkupType(MarkupTypePref type);
    virtual const MarkupTypePref& Get_MarkupCalc_MarkupType() const { return m_type; }
    // What has overflowed or wasn't entered counts as blank, and so does a negative cost or price.
    virtual void Set_MarkupCalc_ItemCost(const BalType& cost);
    virtual void Set_MarkupCalc_ItemPrice(const BalType& price);
    // Its form gives the type.
    virtual void Set_MarkupCalc_ItemMarkup(const BalType& markup);
    // Is kept from 0 % to just below 100 %.
    virtual void Set_MarkupCalc_ItemMargin(const BalType& margin);
    virtual const BalType& Get_MarkupCalc_ItemCost() const { return m_cost; }
    virtual const BalType& Get_MarkupCalc_ItemPrice() const { return m_price; }
    virtual const BalType& Get_MarkupCalc_ItemMarkup() const { return m_markup; }
    virtual const BalType& Get_MarkupCalc_ItemMargin() const { return m_margin; }
    // Calculates it, and then the margin.
    virtual void Set_MarkupCalc_ValueToCalculate(CalculateWhichValue which);

  private:
    void CalcPrice();
    void CalcMarkup();
    void CalcMargin();
    void CalcResult();

    BalType m_cost, m_price, m_markup, m_margin;
    MarkupTypePref m_type = asPercentage;
    CalculateWhichValue m_which = calculateMarkup;
};

}  // namespace MarkupHelper

// The same with what is to happen when a cost changes. The item and the company each keep three
// such settings as the digits of one number, but two of them in opposite places.
class PriceMarkupHelper : public MarkupHelper::MarkupCalc {
  public:
    virtual int GetMarkupAction() const { return m_action; }
    virtual Util::TString GetItemName() const { return m_itemName; }
    virtual bool GetIsNew() const { return m_isNew; }
    virtual OvEnumerations::ItemTypeType GetItemType() const { return m_itemType; }
    virtual int GetPurchaseTransactionCostChangeAction() const { return Digit(m_action, tens); }
    virtual int GetItemChangeSalesPriceWhenCostChangeAction() const {
        return Digit(m_action, hundreds);
    }
    virtual int Get_MarkupCalc_ItemMarkupAction() const { return Digit(m_action, units); }

    // The last digit is also the type of the markup.
    virtual void SetMarkupAction(int action);
    virtual void SetItemName(const Util::TString& name) { m_itemName = name; }
    virtual void SetIsNew(bool isNew) { m_isNew = isNew; }
    virtual void SetItemType(OvEnumerations::ItemTypeType type) { m_itemType = type; }
    virtual void SetPurchaseTransactionCostChangeAction(int action) {
        SetDigit(m_action, tens, action);
    }
    virtual void SetItemChangeSalesPriceWhenCostChangeAction(int action) {
        SetDigit(m_action, hundreds, action);
    }
    virtual void Set_MarkupCalc_ItemMarkupAction(int action);

    virtual int GetGlobalMarkupAction() const { return m_global; }
    virtual int GetGlobalPurchaseTransactionCostChangeAction() const {
        return Digit(m_global, hundreds);
    }
    virtual int GetGlobalItemChangeSalesPriceWhenCostChangeAction() const {
        return Digit(m_global, tens);
    }
    virtual int GetGlobalItemMarkupAction() const { return Digit(m_global, units); }
    virtual void SetGlobalMarkupAction(int action) { m_global = action; }
    virtual void SetGlobalPurchaseTransactionCostChangeAction(int action) {
        SetDigit(m_global, hundreds, action);
    }
    virtual void SetGlobalItemChangeSalesPriceWhenCostChangeAction(int action) {
        SetDigit(m_global, tens, action);
    }
    virtual void SetGlobalItemMarkupAction(int action) { SetDigit(m_global, units, action); }

    // `place` is 1, 10 or 100.
    virtual int InsertValueIntoMarkupActionValue(int value, int digit, int place) const {
        return value + (digit % 10 - value / place % 10) * place;
    }
    virtual int ExtractValueFromMarkupActionValue(int value, int place) const {
        return value / place % 10;
    }

    virtual ResultCode SetAssemblyPricePref(int preference, CBFunctor0 = {}) {
        m_assemblyPricePref = preference;
        return Result::ok;
    }
    virtual const int& GetAssemblyPricePref() const { return m_assemblyPricePref; }

  private:
    enum Place { units = 1, tens = 10, hundreds = 100 };

    int Digit(int value, Place place) const {
        return ExtractValueFromMarkupActionValue(value, place);
    }
    void SetDigit(int& value, Place place, int digit) const {
        value = InsertValueIntoMarkupActionValue(value, digit, place);
    }

    Util::TString m_itemName;
    int m_action = 0;
    int m_global = 0;
    bool m_isNew = false;
    OvEnumerations::ItemTypeType m_itemType = OvEnumerations::ITEM_SERVICE;
    int m_assemblyPricePref = 0;
};
