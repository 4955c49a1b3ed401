// How an item's quantity discounts reach the list of price rules.
#include "lists/items/el_citem_pending.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/units/el_cunit.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/session.h"

namespace {

using Converter = QtyDiscountDataConverter;

// Does the work on the item's rules under the lock of their list: all of it, or nothing.
bool WithRulesOf(const CItem& item, bool evenIfNone,
                 const std::function<bool(const std::vector<int>& rules)>& work) {
    std::vector<int> rules;
    // Runs twice: first without the lock, to see whether there is any work, then under it, since
    // the rules may have changed meanwhile. Clearing first keeps the earlier result out of the
    // second one.
    const auto fetch = [&] {
        rules.clear();
        return !Result::Failed(GetStoredQtyDiscountRules(item.GetRecNum(), rules));
    };
    if (!fetch()) return false;
    // Nothing stored counts as done, and the lock isn't asked for. A caller that has rules to add
    // passes evenIfNone to get past this.
    if (rules.empty() && !evenIfNone) return true;
    if (!EdListLockList(nullptr, GetPriceRuleListPtr())) {
        return CItem::Succeeded(ExplainRefusedLock());
    }
    DBMgr::DMTransactionHelper transaction;
    // The chain stops at the first failure, so the commit is reached only when the second fetch
    // and the work have both succeeded.
    const bool done = CItem::Succeeded(transaction.GetStatus()) && fetch() && work(rules) &&
                      CItem::Succeeded(transaction.Commit());
    EdListReleaseLockList(GetPriceRuleListPtr());
    // The index is saved only once the changes are committed and the lock is released.
    if (done) EdListSaveIndex(GetPriceRuleListPtr(), true);
    return done;
}

bool DeleteRules(const std::vector<int>& rules) {
    // Stops at the first rule that can't be deleted; the transaction of WithRulesOf covers those
    // before it. No rules at all give true, so that adding can follow.
    return std::ranges::all_of(
        rules, [](int recNum) { return CPriceRule(recNum, featurePlain).DeleteElement(); });
}

bool AddRule(ItemQtyDiscountData entry, int item) {
    CPriceRule rule(newRecNum, featurePlain);
    if (const ResultCode result = Converter::InitRule(rule, entry, item); Result::Failed(result)) {
        return CItem::Succeeded({result, "A quantity discount of this item can't be saved."});
    }
    return rule.WriteToDisk();
}

}  // namespace

std::vector<ItemQtyDiscountData>& CItem::GetQtyDiscounts() { return Pending().discounts; }

bool CItem::GetAreQtyDiscountsEdited() const { return Pending().areDiscountsEdited; }

void CItem::SetAreQtyDiscountsEdited(bool edited) { Pending().areDiscountsEdited = edited; }

void CItem::SetIsQtyDiscountUnitChanged(bool changed) { Pending().isDiscountUnitChanged = changed; }

int CItem::ItemHasQtyDiscountRecords() const {
    // Unsaved edits answer 1, whatever their number: with three stored rules and an edit the
    // result is 1, not 3. Use it as yes or no.
    if (GetAreQtyDiscountsEdited()) return 1;
    std::vector<int> rules;
    QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(GetRecNum(), rules);
    return static_cast<int>(rules.size());
}

unsigned char CItem::DeleteExistingQtyDiscountPriceRules() {
    return WithRulesOf(*this, false, DeleteRules);
}

bool CItem::SaveQtyDiscountPriceRules(std::vector<ItemQtyDiscountData>& entries) {
    // The dialog leaves one empty entry when all were removed.
    const bool hasSome = !entries.empty() && entries.front().GetQtyLow().IsNonZero();
    // The old rules are replaced as a whole, not compared with the entries. With neither old rules
    // nor new entries, this succeeds without a lock.
    const bool saved = WithRulesOf(*this, hasSome, [&](const std::vector<int>& rules) {
        const auto add = [&](const auto& entry) { return AddRule(entry, GetRecNum()); };
        return DeleteRules(rules) && (!hasSome || std::ranges::all_of(entries, add));
    });
    // After a failure the entries are left to the caller.
    if (saved && hasSome) Converter::DiscardQtyDiscountDataRecords(entries);
    return saved;
}

bool CItem::UpdateQtyDiscountUOMOnDisk(int unitRecNum) {
    return WithRulesOf(*this, false, [&](const std::vector<int>& rules) {
        return std::ranges::all_of(rules, [&](int recNum) {
            CPriceRule rule(recNum, featurePlain);
            return !Result::Failed(rule.SetUnitId(unitRecNum)) && rule.WriteToDisk();
        });
    });
}

bool CItem::WriteQtyDiscounts(bool isNew) {
    ItemPendingWork& pending = Pending();
    if (!isNew && HasBecomeUnpriced()) {
        return DeleteExistingQtyDiscountPriceRules() &&
               ItemPriceMgr(OvEnumerations::EL_PRICE_LEVEL).RemoveFromDisk(GetRecNum());
    }
    // A new item that follows a saved one takes over the discounts which ForgetSavedQtyDiscounts
    // kept, and from here on they count as edited, so they are written.
    if (isNew && !pending.areDiscountsEdited && !pending.savedDiscounts.empty()) {
        pending.discounts = pending.savedDiscounts;
        pending.areDiscountsEdited = true;
    }
    const CItem* before = isNew ? nullptr : GetStoredItem();
    const bool hasOtherUnits =
        pending.isDiscountUnitChanged || (before && before->GetUnitSet() != GetUnitSet());
    if (!pending.areDiscountsEdited && !hasOtherUnits) return true;
    // Also while units are turned off, for the item keeps its set.
    const int unit = GetUnitSet().GetBaseRecNum();
    // A copy, because saving discards its entries, while ForgetSavedQtyDiscounts still needs the
    // pending ones.
    Converter::Entries entries = pending.discounts;
    Converter::UpdateQtyDiscountUOM(entries, unit);
    // Edited entries replace the stored rules and carry the new unit with them; otherwise only the
    // unit of the stored rules is changed.
    const bool written = pending.areDiscountsEdited ? SaveQtyDiscountPriceRules(entries)
                                                    : UpdateQtyDiscountUOMOnDisk(unit);
    if (written) pending.discountsWritten.emplace();
    return written;
}

void CItem::ForgetSavedQtyDiscounts() {
    ItemPendingWork& pending = Pending();
    // After a rollback the edits stay pending, so that the next save writes them again. The mark
    // itself is dropped in either case.
    if (pending.discountsWritten && !pending.discountsWritten->HasRolledBack()) {
        if (pending.areDiscountsEdited) pending.savedDiscounts = pending.discounts;
        Converter::DiscardQtyDiscountDataRecords(pending.discounts);
        pending.areDiscountsEdited = pending.isDiscountUnitChanged = false;
    }
    pending.discountsWritten.reset();
}
