// What is printed of an item, of an assembly and of each of its components: a block of texts with
// tabs between them.
#include "lists/items/el_citem_print.h"

#include <algorithm>
#include <sstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/basekit/column_texts.h"
#include "platform/basekit/text.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/custom_field_tables.h"
#include "platform/toolbench/currency_format.h"

namespace {

constexpr int taxMarks = 6400, taxable = 1;
constexpr int noUnits = 0, severalUnits = 2;  // for each item, by the preferences
constexpr CUnit::AdornmentContext onComponentLine = 10;

class TextBlock {
  public:
    template <class... Texts>
    void Add(const Texts&... texts) {
        (AddOne(texts), ...);
    }
    // Each text keeps its place, whether it applies or not.
    template <class... Texts>
    void AddIf(bool applies, const Texts&... texts) {
        applies ? Add(texts...) : AddEmpty(sizeof...(texts));
    }
    void AddEmpty(std::size_t count) { m_texts.resize(m_texts.size() + count); }
    void AddFirstLines(const char* text, int printed = 3) {
        std::istringstream lines(text);
        for (int count = 0; count < printed; ++count) {
            std::string line;
            std::getline(lines, line);
            std::erase(line, '\r');
            AddOne(line);
        }
    }
    char* Join() const { return CatColumns(m_texts); }

  private:
    void AddOne(std::string text) { m_texts.push_back(std::move(text)); }
    void AddOne(const BalType& amount) { AddOne(Money2Str(amount)); }
    void AddOne(DateType32 date) { AddOne(DateToString(date)); }

    std::vector<std::string> m_texts;
};

int UnitMode() {
    const int mode = PrefGetPrefHandleRef()->GetUoMFeature();
    if (mode >= noUnits && mode <= severalUnits) return mode;
    Util::Ops::Log(Util::Ops::hardError,
                   "Invalid mode of Unit of Measure: " + std::to_string(mode));
    return noUnits;
}

void AddUnits(TextBlock& block, const CItem& item) {
    const int mode = UnitMode();
    const CUnit base(item.GetUnitSet().GetBaseRecNum(), featurePlain);
    block.AddIf(mode != noUnits, base.GetAbbv());
    block.AddIf(mode == severalUnits, item.GetUnitSet().GetName());
}

// A label and a value for each slot.
void AddCustomFields(TextBlock& block, const CItem& item) {
    const CCustomFieldDefs definitions;
    for (const short field : EdListGetCustomFieldSlots(item.GetList())) {
        const char* value = field == CustomFieldSlots::unused ? "" : +item.GetCustFieldData(field);
        block.Add(*value ? definitions.GetItemCustomDictLabel(field) : "", value);
    }
}

std::string TaxMark(const CItem& item) { return item.GetTaxable() ? Text(taxMarks, taxable) : ""; }

BalType ValueAtAverageCost(const CItem& item) {
    return Qnty2Bal(BalMultiply(item.GetAvgCost(), item.GetQtyOnHand()));
}

std::string AsValue(const BalType& amount) { return Money2Str(AsMoneyIfExact(amount)); }

// The form keeps a fixed asset's account where other items have that of their sales.
const CAccnt& AssetAccount(const CItem& asset) {
    return asset.GetInvAccnt().IsValid() ? asset.GetInvAccnt() : asset.GetPostAccnt();
}

void AddFixedAsset(TextBlock& block, const CItem& item) {
    constexpr int linesOfNotes = 4;
    block.Add(+item.GetPurchaseDesc(), item.GetIsAssetNew() ? "New" : "Used",
              item.GetSaleDate() == NullDate ? "No" : "Yes", item.GetPurchaseDate());
    block.AddFirstLines(item.GetLongDesc(), 1);
    block.Add(AsValue(item.GetUnitCost()), item.GetSaleDate(), +item.GetVendorMfg(),
              AsValue(item.GetSalesPrice()), AssetAccount(item).GetName(),
              AsValue(item.GetSaleExpense()));
    block.AddFirstLines(item.GetAssetDescription(), 1);
    block.Add(+item.GetLocation(), +item.GetPONum(), +item.GetSerialNum(), item.GetWarrantyExp());
    block.AddIf(item.IsAssetRecordDataPresent(), +item.GetAssetNum(), AsValue(item.GetCostBasis()),
                AsValue(item.GetAccDepr()), AsValue(item.GetUnrecBasis()));
    block.AddFirstLines(item.GetNotes(), linesOfNotes);
}

}  // namespace

BalType AsMoneyIfExact(const BalType& amount) {
    if (amount.IsBlank() || amount.IsPercentage()) return amount;
    const BalType money = Qnty2Bal(amount);
    return money.GetUnits() == amount.GetUnits() ? money : amount;
}

char* BuildItemPrintStrings(const CItem& item) {
    constexpr int textsOfFixedAsset = 24;
    const bool isAsset = item.GetType() == OvEnumerations::ITEM_FIXED_ASSET;
    const bool isStock = item.IsInventoryOrAssembly();
    char account[1024];
    TextBlock block;
    block.Add(item.GetName(), Text(Strings::itemTypes, item.GetType()));
    block.AddFirstLines(isAsset ? "" : +item.GetLongDesc());
    block.AddIf(!isAsset, item.GetSalesPrice());
    block.Add(TaxMark(item));
    block.AddIf(!isAsset, item.GetInvAccnt().GetName());
    block.AddIf(isStock, AsValue(item.GetUnitCost()));
    block.AddIf(!isAsset, item.GetPostAccnt().GetQualifiedName(account));
    block.AddIf(isStock, AsValue(item.GetAvgCost()));
    block.Add(item.GetCogsAccnt().GetName());
    block.AddIf(isStock, AsValue(ValueAtAverageCost(item)), item.GetReorderPoint(),
                item.GetPrefVendor().GetName(), item.GetQtyOnHand(), item.GetQtyOnOrder(),
                item.GetQtyOnSalesOrder());
    AddUnits(block, item);
    isAsset ? AddFixedAsset(block, item) : block.AddEmpty(textsOfFixedAsset);
    AddCustomFields(block, item);
    block.AddEmpty(1);  // a component's quantity
    block.AddIf(isStock, +item.GetManPartNum());
    return block.Join();
}

char* BuildAssemblyComponentPrintStrings(const CItem& cItem, BalType quantity) {
    constexpr int textsOfItemsAlone = 67;
    if (!Util::Ops::Verify(cItem.IsInventoryOrAssembly(), "(cItem.IsInventoryOrAssembly())")) {
        return nullptr;
    }
    TextBlock block;
    block.Add(cItem.GetName(), Text(Strings::itemTypes, cItem.GetType()));
    block.AddFirstLines(cItem.GetLongDesc());
    block.AddEmpty(textsOfItemsAlone);
    block.Add(quantity, "");
    return block.Join();
}

char* CItem::GetAssemblyStrings() const {
    TextBlock block;
    block.Add(*GetManPartNum() ? +GetManPartNum() : "  ", TaxMark(*this),
              GetIsPassedThru() ? "Yes" : "No", GetPrefVendor().GetName());
    block.AddFirstLines(GetPurchaseDesc());
    block.AddFirstLines(GetLongDesc());
    block.Add(GetSalesPrice(), GetPostAccnt().GetName(), GetUnitCost(), GetCogsAccnt().GetName(),
              ValueAtAverageCost(*this), GetInvAccnt().GetName(), GetQtyOnHand(), GetAverageCost(),
              GetQtyOnOrder(), GetQtyOnSalesOrder(), GetAssemblyBuildPoint(),
              GetReorderAssemblyQnty(), GetQtyToBeBuiltByPendingBuildTxns());
    AddUnits(block, *this);
    AddCustomFields(block, *this);
    block.Add(" ");
    return block.Join();
}

char* CItem::GetSubAssemblyStrings(short line) const {
    if (line < 0 || line >= GetComponentCount()) return nullptr;
    const CItem& component = GetComponentItem(line);
    CUnit::Adornment adornment;
    const CUnit unit =
        GetComponentUnit(line).CalcDisplayUnitForItem(component, adornment, onComponentLine);
    const BalType rate = ConvertRateFromBaseUnitToRelatedUnit(component.GetUnitCost(), unit);
    char name[1024];
    TextBlock block;
    block.Add(component.GetQualifiedName(name), +component.GetLongDesc(),
              component.GetTypeAbbreviation(), rate,
              ConvertQtyFromBaseUnitToRelatedUnit(GetComponentQty(line), unit));
    if (UnitMode() != noUnits) block.Add(unit.AdornAbbreviation(adornment).c_str());
    // As the line counts in the cost of the assembly, whatever its unit rounds away.
    block.Add(Qnty2Bal(ItemAmounts::Times(component.GetUnitCost(), GetComponentQty(line))));
    return block.Join();
}
