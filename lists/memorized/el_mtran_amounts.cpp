// What a transaction that is made from a template comes to on its day. Somebody who typed it then
// would choose the items, and the rest would follow from them: where they are posted, what goods
// cost, and in a sale the prices under price rules and the sales taxes.
#include <algorithm>
#include <map>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/el_mtran_lines.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/level_prices.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/item_history.h"

using namespace OvEnumerations;

namespace {

CItem ItemOf(const TargType& line) { return CItem(line.GetItem().GetRecNum(), featurePlain); }

// Adds up what pieces cost on the day of the transaction, in its currency. Those of one item are
// counted on, so that all of them together cost what they are worth, to the cent.
class Costs {
  public:
    explicit Costs(const MasterType& master) : m_master(master) {}

    // Negative for what goes out, as the quantity.
    BalType Of(const CItem& item, const BalType& quantity) {
        const auto [found, isNew] = m_items.try_emplace(item.GetRecNum());
        Pieces& pieces = found->second;
        if (isNew) ItemHistRead(item, m_master.GetDate(), pieces.stock).LogFailure();
        const BalType before = pieces.cost;
        BalAddPtr(&pieces.quantity, quantity);
        // Without any on hand, what one has cost last is still of use.
        const BalType cost =
            pieces.stock.onHand > BalType()
                ? BalScale(pieces.stock.value, pieces.quantity, pieces.stock.onHand)
                : Qnty2Bal(BalMultiply(pieces.quantity, item.GetAvgCost()));
        pieces.cost = Qnty2Bal(LevelPrices::InForeignCurrency(cost, m_master.GetExchangeRate()));
        return BalSubtract(pieces.cost, before);
    }

  private:
    struct Pieces {
        ItemHistEntryType stock;
        BalType quantity, cost;
    };

    const MasterType& m_master;
    std::map<int, Pieces> m_items;
};

void PostWhereItemsAre(TransTag& trans) {
    const TViewType view = trans.GetViewType();
    const bool isSale = salesViews.Test(view);
    // Then goods come with an item receipt, and the bill for them is posted elsewhere.
    const bool bringsNoGoods = view == TVIEW_BILL && Preferences().GetEnhancedInventoryReceiving();
    for (TargType& line : trans.lines) {
        const CItem item = ItemOf(line);
        if (item.IsNotValid() || &line == &trans.GetFirstTarg()) continue;
        const bool isStock = item.IsInventoryOrAssembly();
        if (isStock && (isSale ? IsStockOrCost(line) : bringsNoGoods)) continue;
        const CAccnt& account = isSale    ? item.GetPostAccnt()
                                : isStock ? item.GetInvAccnt()
                                          : GetCostAccnt(item);
        if (account.IsValid()) line.SetAccnt(account);
    }
}

// A build takes the difference in the assembly, and an adjustment in the header's account.
void RenewCosts(TransTag& trans) {
    // Somebody has typed the values.
    if (trans.master.GetAdjustsValue()) return;
    auto takes = trans.lines.begin();
    if (trans.GetViewType() == TVIEW_BUILDASSEMBLY) {
        takes = std::ranges::find_if(
            trans.lines, [](const TargType& line) { return line.GetQuantity() > BalType(); });
    }
    if (takes == trans.lines.end()) return;
    Costs costs(trans.master);
    BalType total = takes->GetForeignAmount();
    for (TargType& line : trans.lines) {
        const CItem item = ItemOf(line);
        const BalType quantity = line.GetQuantityHeuristic();
        if (&line == &*takes || item.IsNotValid() || !item.IsInventoryOrAssembly() ||
            quantity.IsZero()) {
            continue;
        }
        BalAddPtr(&total, line.GetForeignAmount());
        line.SetForeignAmount(costs.Of(item, quantity));
        total = BalSubtract(total, line.GetForeignAmount());
    }
    takes->SetForeignAmount(total);
}

// Behind each line that sells from stock stand two that cancel each other out: what the stock
// loses, and what that costs.
void RenewCostsOfSale(TransTag& sale) {
    if (nonPostingViews.Test(sale.GetViewType())) return;
    std::map<int, BalType> left;
    for (const TargType& line : sale.lines)
        if (IsStockOrCost(line))
            BalAddPtr(&left[line.GetItem().GetRecNum()], line.GetForeignAmount());
    // Where they don't cancel out, somebody has entered something else.
    const auto areWhole = [&](const TargType& line) {
        const auto found = left.find(line.GetItem().GetRecNum());
        return found == left.end() || found->second.IsZero();
    };
    std::vector<TargType> lines;
    Costs costs(sale.master);
    for (const TargType& line : sale.lines) {
        const bool isStockOrCost = IsStockOrCost(line);
        // Without an amount it may be an item whose quantity and price are still to be typed.
        if (!isStockOrCost || line.GetForeignAmount().IsZero() || !areWhole(line))
            lines.push_back(line);
        const CItem item = ItemOf(line);
        if (isStockOrCost || item.IsNotValid() || !item.IsInventoryOrAssembly() || !areWhole(line))
            continue;
        const BalType cost = costs.Of(item, line.GetQuantityHeuristic());
        if (cost.IsZero()) continue;
        for (const auto& [account, amount] :
             {std::pair{&item.GetInvAccnt(), cost}, {&item.GetCogsAccnt(), BalNegate(cost)}}) {
            TargType& added = lines.emplace_back();
            added.SetItem(item);
            added.SetAccnt(*account);
            added.SetForeignAmount(amount);
            added.SetName(line.GetName());
            added.SetClass(line.GetClass());
            added.SetSite(line.GetSite());
            added.SetBin(line.GetBin());
        }
    }
    sale.lines = std::move(lines);
}

// A tax is charged at its rate, and owed to its agency. Behind a group stand its members.
void RenewTaxes(TransTag& sale) {
    std::vector<TargType>& lines = sale.lines;
    if (!Preferences().GetSalesTaxEnabled()) {
        std::erase_if(lines, IsSalesTax);
        return;
    }
    for (std::size_t at = 1; at < lines.size(); ++at) {
        const CItem tax = ItemOf(lines[at]);
        if (!IsSalesTax(lines[at])) continue;
        if (lines[at].GetUnitPrice().IsPercentage()) {
            lines[at].SetUnitPrice(tax.GetSalesPrice());
            // It is worked out anew, but not for a rate of zero that is no percentage.
            lines[at].SetForeignAmount(BalType());
        }
        if (tax.GetTaxAgency().IsValid()) lines[at].SetName(tax.GetTaxAgency());
        if (tax.GetType() != ITEM_SALES_TAX_GROUP) continue;
        const std::size_t count = CountMembersBehind(lines, at);
        const TargType model = lines[count > 0 ? at + 1 : at];
        const auto behind = lines.begin() + at + 1;
        auto next = lines.erase(behind, behind + count);
        for (short member = 0; member < tax.GetSubCount(); ++member) {
            const CItem& item = tax.GetSubItem(member);
            if (item.IsNotValid()) continue;
            TargType line = model;
            line.SetItem(item);
            line.SetStrMemo(item.GetLongDesc());
            line.SetUnitPrice(item.GetSalesPrice());
            line.SetForeignAmount(BalType());
            next = lines.insert(next, line) + 1;
        }
    }
}

// Under price rules. Others stay as they were memorized.
Util::Status RenewPrices(TransTag& trans) {
    std::unique_ptr<CTransaction> made;
    CTransaction::Create(trans, new CStandingOrdersConfirm, made);
    auto& sale = static_cast<CSalesTransaction&>(*made);
    // Nobody may be there to give a price to a line whose rules conflict.
    sale.SetUseBasePriceForConflictPriceRules(true);
    for (CSalesItemTarget* line : sale.GetItemLines())
        line->SetExcludeFromPriceRules(IsStockOrCost(*line));
    const ResultCode priced =
        PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, false, nullptr);
    sale.Recalculate();
    trans.lines = sale.GetWhole().lines;
    return Result::Failed(priced)
               ? Util::Status(Result::fail, "The price rules couldn't be applied.")
               : Util::Status();
}

}  // namespace

Util::Status RenewAmounts(TransTag& trans) {
    // One that has lost a line is refused when it is recorded.
    if (trans.Balance().Failed()) return {};
    const TViewType view = trans.GetViewType();
    const bool isSale = salesViews.Test(view);
    if (isSale) RenewTaxes(trans);
    PostWhereItemsAre(trans);
    Util::Status status;
    if (isSale) {
        status = RenewPrices(trans);
        RenewCostsOfSale(trans);
    } else if (view == TVIEW_BUILDASSEMBLY || view == TVIEW_INVENTORYADJUST) {
        RenewCosts(trans);
    }
    // The amounts in the home currency follow.
    const Util::Status balanced = trans.Balance();
    return status.Succeeded() ? balanced : status;
}

Util::Status WritePriceRuleNotes(TransTag& trans) {
    if (!salesViews.Test(trans.GetViewType())) return {};
    std::unique_ptr<CTransaction> made;
    CTransaction::Create(trans, nullptr, made);
    auto& sale = static_cast<CSalesTransaction&>(*made);
    if (Result::Failed(PriceRuleExecuter().GetPriceRuleNoteIdForSalesTransaction(sale))) {
        return {Result::fail, "What the price rules have done couldn't be noted."};
    }
    trans.lines = sale.GetWhole().lines;
    return {};
}
