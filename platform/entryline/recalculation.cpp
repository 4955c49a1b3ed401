// What the lines of a sale make of those above them, in their order.
//
// Each line has an amount, and of that a part that is taxable. What is sold is taxable under its
// own sales tax code, and not without one. A price in per cent and a subtotal take over the taxable
// part of what they are worked out from, unless their own code isn't taxable. A sales tax is
// charged on the taxable parts above it.
#include <map>

#include "platform/basekit/bal_math.h"
#include "platform/entryline/element_type.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/item_types.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_value.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

// Of one line, or of several together.
struct Sold {
    void Add(const Sold& other) {
        BalAddPtr(&amount, other.amount);
        for (const auto& [due, part] : other.taxable) BalAddPtr(&taxable[due], part);
    }
    Sold Times(const BalType& rate) const {
        Sold product{BalMultiply(amount, rate), taxable};
        for (auto& [due, part] : product.taxable) part = BalMultiply(part, rate);
        return product;
    }

    BalType amount;
    // By the tax, or group of taxes, that is due under the code. Only the extended tax model tells
    // them apart.
    std::map<int, BalType> taxable;
};

bool IsTax(short type) { return type == ITEM_SALES_TAX || type == ITEM_SALES_TAX_GROUP; }

// Whether a percentage below the line can be charged on it. It passes over mere texts, and over
// what a sale takes from the stock and what that costs, which have neither price nor quantity.
bool IsCharged(const TargType& line, short type) {
    const BalType amount = line.GetForeignAmount();
    if (!line.GetItem().IsValid()) return amount.IsNonZero();
    const bool isFromStock = type == ITEM_INVENTORY || type == ITEM_ASSEMBLY;
    return !amount.IsBlank() &&
           !(isFromStock && line.GetUnitPrice().IsZero() && line.GetQuantityHeuristic().IsZero());
}

bool IsTaxable(const ElementRef& code) { return GetRowValue<std::uint8_t>(code, "taxable") != 0; }

bool HasMember(int group, const ElementRef& item) {
    DBMgr::Statement member =
        DBMgr::Prepare("SELECT 1 FROM item_members WHERE item_id = ? AND member_id = ?");
    member.Bind(1, std::int64_t{group});
    member.Bind(2, std::int64_t{item.GetRecNum()});
    return member.Next();
}

bool IsPartOf(int due, const ElementRef& tax) {
    return !SeedbankCachedValues::UsingExtendedTaxModel() || due == tax.GetRecNum() ||
           HasMember(due, tax);
}

bool IsOnTopOfOthers(const ElementRef& tax) {
    const ElementRef agency(EL_NAME, GetRowValue<int>(tax, "tax_agency_id"));
    return GetRowValue<std::uint8_t>(agency, "is_tax_on_tax") != 0;
}

class SaleLines {
  public:
    explicit SaleLines(CTransaction& sale) : m_sale(sale), m_isExempt(IsExempt(sale)) {}

    void Recalculate() {
        for (int index = 0; index < m_sale.GetLineCount(); ++index) {
            CTarget& line = m_sale.GetLine(index);
            // What is no item counts as a service.
            const short type = GetTypeOf(line.GetItem());
            const bool isPercentage = line.GetUnitPrice().IsPercentage();
            const Sold own = IsTax(type) ? ChargeTax(index) : WorkOut(line, type);
            m_total.Add(own);
            m_group.Add(own);
            if (type == ITEM_GROUP) m_group = {};
            if (type == ITEM_SUBTOTAL) {
                m_base = m_total;
            } else if (type == ITEM_GROUP_END) {
                m_base = m_group;
            } else if (isPercentage || IsTax(type)) {
                m_base.Add(own);
            } else if (IsCharged(line, type)) {
                m_base = own;
            }
        }
    }

  private:
    // The customer's code counts unless the sale has one of its own. That of a job is as old as the
    // job.
    static bool IsExempt(const CTransaction& sale) {
        ElementRef code = sale.GetMaster().GetSalesTaxCode();
        EdListTag* names = EdListTypeToList(EL_NAME);
        if (!code.IsValid() && names) {
            const auto name =
                EdListInstantiateClass(names, sale.GetHeader().GetName().GetRecNum(), featurePlain);
            const CAbstractEdListElement* customer = name.get();
            while (const auto* above = customer->UseAbstractParent()) customer = above;
            code = ElementRef(EL_SALES_TAX_CODE, GetRowValue<int>(*customer, "sales_tax_code_id"));
        }
        return code.IsValid() && !IsTaxable(code);
    }

    Sold WorkOut(CTarget& line, short type) const {
        BalType price = line.GetUnitPrice();
        const ElementRef code = line.GetSalesTaxCode();
        if (type == ITEM_SUBTOTAL) {
            // What it adds up is posted by the lines above.
            line.SetAmount(BalType());
        } else if (price.IsPercentage()) {
            // A discount is taken off, whichever sign it was typed with.
            if (type == ITEM_DISCOUNT) price = BalNegate(BalAbs(price));
            Sold charged = m_base.Times(price);
            line.SetAmount(charged.amount);
            // Such a code says that a discount is applied after taxes.
            if (code.IsValid() && !IsTaxable(code)) charged.taxable.clear();
            return charged;
        }
        const BalType amount = line.GetForeignAmount();
        if (type == ITEM_PAYMENT || !IsTaxable(code)) return {amount, {}};
        return {amount, {{GetRowValue<int>(code, "sales_tax_item_id"), amount}}};
    }

    // A tax is not taxable itself, except for the next one where that is charged on top of it.
    Sold ChargeTax(int index) {
        CTarget& line = m_sale.GetLine(index);
        const ElementRef& tax = line.GetItem();
        const BalType rate = line.GetUnitPrice().IsBlank()
                                 ? GetRowValue<BalType>(tax, "sales_price")
                                 : line.GetUnitPrice();
        if (!rate.IsPercentage()) return {line.GetForeignAmount(), {}};

        Sold base;
        if (!m_isExempt && !AreMembersBehind(index)) {
            base.taxable = m_total.taxable;
            if (IsOnTopOfOthers(tax)) base.Add({{}, m_tax.taxable});
            std::erase_if(base.taxable,
                          [&](const auto& part) { return !IsPartOf(part.first, tax); });
            for (const auto& [due, part] : base.taxable) BalAddPtr(&base.amount, part);
        }
        m_tax = base.Times(rate);
        line.SetAmount(m_tax.amount);
        return {m_tax.amount, {}};
    }

    // The members of a group charge its taxes where they have lines of their own.
    bool AreMembersBehind(int index) const {
        return index + 1 < m_sale.GetLineCount() &&
               HasMember(m_sale.GetLine(index).GetItem().GetRecNum(),
                         m_sale.GetLine(index + 1).GetItem());
    }

    CTransaction& m_sale;
    const bool m_isExempt;
    Sold m_total, m_group;
    Sold m_base;  // of a percentage on the next line
    Sold m_tax;   // the latest one
};

}  // namespace

void CTransaction::Recalculate() {
    m_currency.FollowDate();
    FollowNames();
    if (salesViews.Test(GetTxnType())) SaleLines(*this).Recalculate();
    BalType total, homeTotal;
    for (int index = 0; index < GetLineCount(); ++index) {
        TargType& line = GetLine(index);
        BalAddPtr(&total, line.GetForeignAmount());
        if (!line.GetIsGainLoss())
            line.SetAmount(BalAtRate(line.GetForeignAmount(), m_master.GetExchangeRate()));
        BalAddPtr(&homeTotal, line.GetAmount());
    }
    GetHeader().SetAmount(BalNegate(total));
    GetHeader().TargType::SetAmount(BalNegate(homeTotal));
}
