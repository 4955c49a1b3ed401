// What lines make of those above them, in their order: a price in per cent is charged on the line
// above it, a subtotal adds up, and a sales tax is charged on what is taxable.
#include "platform/basekit/bal_math.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/item_types.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_value.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

// What is no item counts as a service.
short TypeOf(const ElementRef& item) {
    EdListTag* items = item.IsValid() ? EdListTypeToList(EL_ITEM) : nullptr;
    if (!items) return ITEM_SERVICE;
    return EdListInstantiateClass(items, item.GetRecNum(), featurePlain)->GetAbstractType();
}

// What a sale takes from the stock, and what that costs, stand below it without price or quantity.
bool IsStockOrCost(const TargType& line, short type) {
    return (type == ITEM_INVENTORY || type == ITEM_ASSEMBLY) && line.GetUnitPrice().IsZero() &&
           line.GetQuantityHeuristic().IsZero();
}

bool IsTax(short type) { return type == ITEM_SALES_TAX || type == ITEM_SALES_TAX_GROUP; }

// The percentage that the line charges, or else no percentage.
BalType RateOf(const TargType& line, short type) {
    const BalType price = line.GetUnitPrice();
    // A discount is taken off, whichever sign it was typed with.
    if (type == ITEM_DISCOUNT && price.IsPercentage()) return BalNegate(BalAbs(price));
    return IsTax(type) && price.IsBlank() ? GetRowValue<BalType>(line.GetItem(), "sales_price")
                                          : price;
}

// Whether the tax is due on what is sold, or bought, under the code. Without one it is.
bool IsDueUnder(const ElementRef& code, const ElementRef& tax, bool isPurchase) {
    if (!code.IsValid()) return true;
    if (GetRowValue<std::uint8_t>(code, "taxable") == 0) return false;
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) return true;
    const int due =
        GetRowValue<int>(code, isPurchase ? "purchase_tax_item_id" : "sales_tax_item_id");
    if (due == tax.GetRecNum()) return true;
    DBMgr::Statement member =
        DBMgr::Prepare("SELECT 1 FROM item_members WHERE item_id = ? AND member_id = ?");
    member.Bind(1, std::int64_t{due});
    member.Bind(2, std::int64_t{tax.GetRecNum()});
    return member.Next();
}

}  // namespace

BalType CTransaction::GetTaxableAbove(int tax) const {
    const bool isPurchase = TEditViewIsPurchase(GetTxnType());
    const ElementRef item = m_lines[tax + 1]->GetItem();
    BalType sum;
    // The header's code is the customer's.
    if (!IsDueUnder(m_master.GetSalesTaxCode(), item, isPurchase)) return sum;
    for (int index = 0; index < tax; ++index) {
        const CTarget& line = *m_lines[index + 1];
        const short type = TypeOf(line.GetItem());
        if (!IsTax(type) && type != ITEM_PAYMENT &&
            IsDueUnder(line.GetSalesTaxCode(), item, isPurchase)) {
            BalAddPtr(&sum, line.GetForeignAmount());
        }
    }
    return sum;
}

void CTransaction::Recalculate() {
    BalType total, aboveGroup;
    BalType base;  // of a percentage on the next line
    for (int index = 0; index < GetLineCount(); ++index) {
        CTarget& line = GetLine(index);
        const short type = TypeOf(line.GetItem());
        const BalType rate = RateOf(line, type);
        if (rate.IsPercentage())
            line.SetAmount(BalMultiply(IsTax(type) ? GetTaxableAbove(index) : base, rate));
        // What it adds up is posted by the lines above.
        if (type == ITEM_SUBTOTAL) line.SetAmount(BalType());
        const BalType amount = line.GetForeignAmount();
        BalAddPtr(&total, amount);
        if (type == ITEM_GROUP) aboveGroup = total;
        if (type == ITEM_SUBTOTAL) {
            base = total;
        } else if (type == ITEM_GROUP_END) {
            base = BalSubtract(total, aboveGroup);
        } else if (rate.IsPercentage()) {
            BalAddPtr(&base, amount);
        } else if (!amount.IsBlank() && !IsStockOrCost(line, type)) {
            base = amount;
        }
    }
    GetHeader().SetAmount(BalNegate(total));
}
