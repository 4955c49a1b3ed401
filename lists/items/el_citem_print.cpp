// What is printed of an assembly and of each of its components: a block of texts with tabs between
// them.
#include <algorithm>
#include <sstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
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
    void AddFirstLines(const char* description) {
        constexpr int printed = 3;
        std::istringstream lines(description);
        for (int count = 0; count < printed; ++count) {
            std::string line;
            std::getline(lines, line);
            std::erase(line, '\r');
            AddOne(line);
        }
    }
    char* Join() const { return CatStrings({m_texts.c_str() + 1}); }

  private:
    void AddOne(std::string text) {
        std::ranges::replace(text, '\t', ' ');
        m_texts += '\t' + text;
    }
    void AddOne(const BalType& amount) { AddOne(Money2Str(amount)); }

    std::string m_texts;
};

int UnitMode() {
    const int mode = PrefGetPrefHandleRef()->GetUoMFeature();
    if (mode >= noUnits && mode <= severalUnits) return mode;
    Util::Ops::Log(Util::Ops::hardError,
                   "Invalid mode of Unit of Measure: " + std::to_string(mode));
    return noUnits;
}

}  // namespace

char* CItem::GetAssemblyStrings() const {
    TextBlock block;
    block.Add(*GetManPartNum() ? +GetManPartNum() : "  ",
              GetTaxable() ? Text(taxMarks, taxable) : "", GetIsPassedThru() ? "Yes" : "No",
              GetPrefVendor().GetName());
    block.AddFirstLines(GetPurchaseDesc());
    block.AddFirstLines(GetLongDesc());
    block.Add(GetSalesPrice(), GetPostAccnt().GetName(), GetUnitCost(), GetCogsAccnt().GetName(),
              Qnty2Bal(BalMultiply(GetAvgCost(), GetQtyOnHand())), GetInvAccnt().GetName(),
              GetQtyOnHand(), GetAverageCost(), GetQtyOnOrder(), GetQtyOnSalesOrder(),
              GetAssemblyBuildPoint(), GetReorderAssemblyQnty(),
              GetQtyToBeBuiltByPendingBuildTxns());

    const int mode = UnitMode();
    const CUnit base(GetUnitSet().GetBaseRecNum(), featurePlain);
    block.Add(mode == noUnits ? "" : base.GetAbbv(),
              mode == severalUnits ? GetUnitSet().GetName() : "");

    const CCustomFieldDefs definitions;
    for (const short field : EdListGetCustomFieldSlots(GetList())) {
        const char* value = field == CustomFieldSlots::unused ? "" : +GetCustFieldData(field);
        block.Add(*value ? definitions.GetItemCustomDictLabel(field) : "", value);
    }
    block.Add(" ");
    return block.Join();
}

char* CItem::GetSubAssemblyStrings(short line) const {
    if (line < 0 || line >= GetComponentCount()) return nullptr;
    const CItem& component = GetComponentItem(line);
    const CUnit& unit = GetComponentUnit(line);
    const BalType rate = ConvertRateFromBaseUnitToRelatedUnit(component.GetUnitCost(), unit);
    char name[1024];
    TextBlock block;
    block.Add(component.GetQualifiedName(name), +component.GetLongDesc(),
              component.GetTypeAbbreviation(), rate,
              ConvertQtyFromBaseUnitToRelatedUnit(GetComponentQty(line), unit));
    if (UnitMode() != noUnits) {
        CUnit::Adornment adornment;
        const CUnit shown = unit.CalcDisplayUnitForItem(component, adornment, onComponentLine);
        block.Add(shown.AdornAbbreviation(adornment).c_str());
    }
    // As the line counts in the cost of the assembly, whatever its unit rounds away.
    block.Add(Qnty2Bal(ItemAmounts::Times(component.GetUnitCost(), GetComponentQty(line))));
    return block.Join();
}
