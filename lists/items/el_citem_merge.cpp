// How two items become one. All that names the first one moves to the survivor, in one transaction
// of the company file; the engine then deletes the first one.
#include <set>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_adjustments.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/sites/el_citem_site.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/attachdesk/attachments.h"
#include "platform/basekit/text.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/references.h"
#include "platform/entrymill/stock_checks.h"
#include "platform/extrapack/trip_query.h"
#include "platform/hostframe/closed_books.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/date_bounds.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

// A date of 1 January in 1901 or earlier stands for no condensing, as does an unset one. So
// 1/1/1901 gives false, while 1/2/1901 or 1/1/1902 gives true.
bool WasEverCondensed(DateType32 latest) {
    constexpr int noYear = 1901;
    return latest.IsSet() && !(latest.day == 1 && latest.month == 1 && latest.year <= noYear);
}

// Quantities are kept in base units, and would be added up as they are. Each set has a base unit of
// its own, which others may have too by its name.
bool AreInSameUnit(const CItem& source, const CItem& target) {
    // An item without a unit set fits any other. Two different sets fit if their base units have
    // the same name regardless of case: "Each" goes with "each", but not with "Box".
    const CUnit &own = source.GetUnitSet(), &others = target.GetUnitSet();
    return own.IsNotValid() || others.IsNotValid() || own == others ||
           Util::EqualIgnoringCase(CUnit(own.GetBaseRecNum(), featurePlain).GetName(),
                                   CUnit(others.GetBaseRecNum(), featurePlain).GetName());
}

// Where sales and purchases have taxes of their own, the two must be taxed alike.
CanMergeTag CompareTaxes(const CItem& source, const CItem& target, long& reason) {
    // Sets the reason and gives the answer in one step, so that a refusal for taxes does not reach
    // the user unexplained.
    const auto refuse = [&](ResultCode code) {
        reason = code;
        return mergeRefused;
    };
    switch (source.GetType()) {
        case ITEM_SERVICE:
        case ITEM_INVENTORY: {
            CSalesTaxCode own(source.GetSalesTaxCode()), other(target.GetSalesTaxCode());
            long ofCodes = 0;
            const CanMergeTag answer = own == other ? mergeAllowed : own.CanMerge(other, ofCodes);
            // A negative value from the comparison of the codes is a failure and refuses the merge
            // whatever the answer was. Otherwise that answer stands, provided the purchase codes
            // match too.
            if (ofCodes < 0) return refuse(static_cast<ResultCode>(ofCodes));
            // Stricter than for sales: different sales tax codes may pass if they could be merged
            // themselves, but purchase tax codes have to be equal.
            return source.GetPurchTaxCode() == target.GetPurchTaxCode()
                       ? answer
                       : refuse(ItemResult::mergeOfOtherTaxSettings);
        }
        case ITEM_SALES_TAX:
            // The negations compare the two as yes or no, so different nonzero values still count
            // as the same side.
            if (!source.GetIsUsedOnPurchTrans() != !target.GetIsUsedOnPurchTrans()) {
                return refuse(ItemResult::mergeOfOtherTaxSide);
            }
            return source.GetTaxAgency() == target.GetTaxAgency() &&
                           source.GetSalesPrice() == target.GetSalesPrice() &&
                           source.GetSalesTaxReturnLine() == target.GetSalesTaxReturnLine()
                       ? mergeAllowed
                       : refuse(ItemResult::mergeOfOtherTaxSettings);
        case ITEM_SALES_TAX_GROUP:
            return refuse(ItemResult::mergeOfTaxGroup);
        default:
            return mergeAllowed;
    }
}

// The source's lines come to be posted as the survivor's are. Only payments stay where they were
// deposited.
std::vector<ItemAccntChange> FindAccountChanges(const CItem& source, const CItem& target) {
    // Each entry holds the kind of change, the survivor's account and then the source's. Both the
    // question about closed books and the actual move use this list, so they cannot disagree about
    // which accounts change.
    std::vector<ItemAccntChange> changes;
    if (source.GetType() == ITEM_PAYMENT) return changes;
    const auto move = [&](ItemAccntChangedTag change, const CAccnt& own, const CAccnt& other) {
        // If the survivor has no such account, there is nothing to move to, and the source's lines
        // keep the account they have.
        if (!(own == other) && other.IsValid()) changes.push_back({change, other, own});
    };
    move(itemAssetChanged, source.GetInvAccnt(), target.GetInvAccnt());
    // For an item that isn't stock, the cost account is changed under the asset tag; the cost tag
    // is for stock, whose asset account is already handled above.
    move(source.Has(ItemKind::stock) ? itemCostChanged : itemAssetChanged, GetCostAccnt(source),
         GetCostAccnt(target));
    move(itemIncomeChanged, source.GetPostAccnt(), target.GetPostAccnt());
    return changes;
}

// Whether sales and purchases of closed years would come to other accounts, and nobody agrees.
bool AreClosedBooksAgainst(const CItem& source, const CItem& target) {
    // A change matters here if a closed line has both the source and its old account. Without such
    // a line nobody is asked, because the question is behind the && below.
    const bool changesThem =
        std::ranges::any_of(FindAccountChanges(source, target), [&](const auto& change) {
            return HasClosedLines({{QueryColumn::lineItem, source.GetRecNum()},
                                   {QueryColumn::lineAccount, change.oldAccnt.GetRecNum()}});
        });
    return changesThem && !CItem::Succeeded(AskToChangeClosedBooks(true));
}

Util::Status MoveTransactionLines(const CItem& source, CItem& target) {
    // Gathered before the lines move: afterwards the query by source would no longer find them.
    // The set keeps an adjustment with several lines of the source from being handled twice.
    std::set<int> adjustments;
    DQEWrapper query;
    query.SetSelect(QueryColumn::lineTransaction);
    query.SetStatement(QueryColumn::lineItem, DQE::equal, source.GetRecNum());
    query.SetStatement(QueryColumn::lineViewType, DQE::equal, TVIEW_INVENTORYADJUST);
    Util::Status status = query.DoQuery();
    for (bool more = query.First(); more; more = query.Next()) {
        adjustments.insert(query.GetInteger(0));
    }
    // The loop ends in the same way at the last row and at a failed read; the status tells them
    // apart, so that an incomplete set is not acted on.
    if (status.Succeeded()) status = query.GetStatus();
    // Memorized transactions are left out here; MergeReferences has them follow in steps of their
    // own.
    if (status.Succeeded()) status = ReplaceInTransactions(source, target, Among::notMemorized);
    // An adjustment names an item only once.
    for (const int master : adjustments) {
        // An adjustment that named both items now names the survivor on two lines, which have to
        // become one.
        if (status.Succeeded()) status = CompressInvAdjTargets(master, target);
    }
    return status;
}

// What one item has sold may leave a build of the other without its components. Such a build
// becomes pending, and so a person is asked.
Util::Status UpdateHistory(const CItem& source, const CItem& target) {
    using namespace Util::Ops;
    constexpr int mergeItems = 242, buildsBecomePending = 243;
    // Without stock on either side there is no quantity history to work out again.
    if (!source.IsInventoryOrAssembly() && !target.IsInventoryOrAssembly()) return {};
    if (static_cast<FileKind>(DBMgr::DBManager::GetActiveFileMgr()->GetKind()) ==
        FileKind::records) {
        Log(error,
            "Unexpectedly merging items while database mode is RecordFile.  This is unexpected, "
            "but probably harmless.");
        return {};
    }
    if (source.IsInventoryOrAssembly() != target.IsInventoryOrAssembly()) {
        Log(cannotContinue,
            "Attempted to merge incompatible type items " + std::to_string(source.GetRecNum()) +
                " into " + std::to_string(target.GetRecNum()) + ", one is inventory, one is not.");
    }
    ItemHistRegen(source);
    ItemHistRegen(target);
    // Both histories are worked out from the lowest date, since the lines that changed hands can
    // have any date.
    const auto history = ItemHistoryUpdateEngine::FactoryCreate(
        {{source.GetRecNum(), LowDate}, {target.GetRecNum(), LowDate}});
    if (const Util::Status status = history->Update(); status.Failed()) {
        Log(error, "Unable to update item history as part of merge. Error code msg " +
                       std::string(status.GetMessage()));
        return status;
    }
    // The question comes after the update, as only its result shows whether a build became
    // pending. Refusing returns a failure, which keeps MergeReferences from committing.
    const bool isWanted = !history->WasBuildMadePending() ||
                          OVConfirmMsgO(Text(Strings::formQuestions, mergeItems).c_str(),
                                        Text(Strings::formQuestions, buildsBecomePending).c_str());
    return isWanted ? Util::Status() : Refuse(Refusal::notMerged);
}

// The survivor keeps its own prices under the levels, and gets those that only the source has.
Util::Status MovePrices(const CItem& source, const CItem& target, EdListTypeType levels) {
    const auto isPercentage = [](const CItem& item) { return item.GetSalesPrice().IsPercentage(); };
    // A percentage and an amount can't stand in for each other, so the source's level prices are
    // then not carried over. This is no failure, and the merge goes on.
    if (isPercentage(source) != isPercentage(target)) return {};
    ItemPriceMgr own(levels), kept(levels);
    if (const Util::Status read = own.Read(source.GetRecNum()); read.Failed()) return read;
    if (const Util::Status read = kept.Read(target.GetRecNum()); read.Failed()) return read;
    for (const int level : *EdListTypeToList(levels)->GetIndex()) {
        BalType price;
        // A failed Get is taken as no price at this level. If the source has 8 at one level and 9
        // at another, and the survivor 7 at the first, the survivor keeps 7 and gains 9.
        if (kept.Contains(level) || Result::Failed(own.Get(level, price))) continue;
        const Util::Status status = kept.ChangeOnDisk(target.GetRecNum(), level, price);
        if (status.Failed()) return status;
    }
    return {};
}

// Two sets of quantity discounts would contradict each other: a survivor that has its own keeps
// those.
bool MoveQtyDiscounts(CItem& source, CItem& target) {
    // The order matters: the source's discounts are read before its rules are deleted, and they
    // are deleted even if the survivor keeps its own and the ones read are dropped.
    std::vector<int> rules, kept;
    QtyDiscountDataConverter::Entries discounts;
    if (Result::Failed(GetStoredQtyDiscountRules(source.GetRecNum(), rules)) ||
        Result::Failed(GetStoredQtyDiscountRules(target.GetRecNum(), kept)) ||
        !ReadQtyDiscounts(rules, discounts) || !source.DeleteExistingQtyDiscountPriceRules()) {
        return false;
    }
    // The discounts were kept in a unit of the source's set, so they get the survivor's base unit
    // before they are saved under it.
    QtyDiscountDataConverter::UpdateQtyDiscountUOM(discounts, target.GetUnitSet().GetBaseRecNum());
    return discounts.empty() || !kept.empty() || target.SaveQtyDiscountPriceRules(discounts);
}

}  // namespace

CanMergeTag CItem::CanMerge(CAbstractEdListElement& other, long& reason) const {
    // Refuses without setting a reason. The check of the list also has to come before the cast of
    // other to CItem further down.
    if (other.GetList() != GetList() || other == *this) return mergeRefused;
    const PrefsTag& preferences = Preferences();
    const DateType32 condensed = preferences.GetLatestInvCondenseDate();
    // The cheap checks come first; the search for transactions before the condensing date runs
    // just for stock in a file that was condensed.
    if (Has(ItemKind::stock) && WasEverCondensed(condensed) &&
        HasTargetsBeforeDate(*this, condensed)) {
        reason = ItemResult::mergeOfCondensed;
        return mergeRefused;
    }
    if (preferences.IsSerialLotNumberEnabled() && HasSerialNumbers()) {
        reason = ItemResult::mergeOfSerialNumbers;
        return mergeRefused;
    }
    // What is stored is what would be merged.
    const CItem source = IsNew() ? *this : CItem(GetRecNum(), featurePlain);
    const auto& target = static_cast<const CItem&>(other);
    if (!AreInSameUnit(source, target)) {
        reason = ItemResult::mergeOfOtherUnits;
        return mergeRefused;
    }
    return SeedbankCachedValues::UsingExtendedTaxModel() ? CompareTaxes(source, target, reason)
                                                         : mergeAllowed;
}

// Asks and checks before anything is written, then leaves the work to MergeReferences. A new item
// has no record that others could name, so there is nothing to move and the merge counts as done.
bool CItem::Merge(CAbstractEdListElement& survivor) {
    constexpr int mergingItems = 10;
    if (!AnnounceMerge(survivor)) return false;
    if (IsNew()) return true;
    // Both are built anew from their record numbers, so that unsaved edits in the objects at hand
    // don't take part.
    CItem source(GetRecNum(), featurePlain), target(survivor.GetRecNum(), featurePlain);
    // Asked before the transaction starts, so a refusal here leaves nothing to undo.
    if (AreClosedBooksAgainst(source, target)) return false;
    // This and the next object last until the return, and so cover the whole of MergeReferences.
    const BlockedCloudUpdates blocked;
    const Working working(Strings::working, mergingItems);
    return Succeeded(source.MergeReferences(target));
}

// Runs the steps as a chain: each one needs the success of those before it, and the first failure
// is what the caller gets. Commit is reached only if all of them succeeded, so a new step must
// pass on its status in the same way.
Util::Status CItem::MergeReferences(CItem& target) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Failed()) return status;
    // History is switched off while accounts and lines change, and on again even after a failure.
    // Don't return early between the two calls, or it would stay off.
    ItemHistDisable();
    // Accounts go first, while the lines still name the source. Once moved, they could not be told
    // from the survivor's own lines.
    status = ItemReplaceAccnts(*this, FindAccountChanges(*this, target));
    if (status.Succeeded()) status = MoveTransactionLines(*this, target);
    ItemHistEnable();
    if (status.Succeeded()) status = UpdateHistory(*this, target);

    std::vector<int> wholes;
    // Finds the items of this list that name the source in their lines; each is then changed and
    // written by ReplaceInLines.
    if (status.Succeeded()) status = GetNaming(*GetList(), *this, wholes);
    for (const int whole : wholes) {
        if (status.Succeeded()) status = CItem(whole, featurePlain).ReplaceInLines(*this, target);
    }
    // The preferences are written just when they name the source, for example as the default tax
    // item.
    if (status.Succeeded() && PrefGetPrefHandleRef()->Names(*this)) {
        status = PrefsChange([&](PrefsTag& preferences) { preferences.Replace(*this, target); });
    }
    if (status.Succeeded()) status = MTransFollowItem(*this, target);
    if (status.Succeeded()) status = MTransUpdateItemInTargs(*this, target);
    if (status.Succeeded()) status = CTripQuery::ReplaceReferences(*this, target);
    if (status.Succeeded() && !CItemSite::MergeItemAcrossSites(*this, target)) {
        status = GetLastFailure(Refusal::notMerged);
    }
    if (status.Succeeded()) status = UpdateCustomerSalesTax(target);
    if (status.Succeeded()) status = MovePrices(*this, target, EL_PRICE_LEVEL);
    if (status.Succeeded()) status = MovePrices(*this, target, EL_BILLING_RATE_LEVEL);
    if (status.Succeeded() && !MoveQtyDiscounts(*this, target)) {
        status = GetLastFailure(Refusal::notMerged);
    }
    // Comes after MergeItemAcrossSites, which needs the source's site records that are deleted
    // here.
    if (status.Succeeded()) status = DeleteItemSitesForItem(*this);
    if (status.Succeeded()) status = ReplaceInLists(*this, target);
    if (status.Succeeded()) UpdateDocManForMerge(target);
    return status.Succeeded() ? transaction.Commit() : status;
}

// Of a group or an assembly, which is then written with what follows its rate or its cost. No tax
// is twice in a sales tax group.
Util::Status CItem::ReplaceInLines(const CItem& source, const CItem& target) {
    // Held until the return, because the item and what follows its cost are written at the end
    // under this lock.
    const ElementWriteLock lock(*this);
    if (!lock) return ExplainRefusedLock();
    const bool isTaxGroup = GetType() == ITEM_SALES_TAX_GROUP;
    // An assembly has to accept the survivor as a component before any line changes; a refusal
    // here skips the loop below.
    ResultCode result = GetType() == ITEM_ASSEMBLY ? ValidateComponent(target) : Result::ok;
    bool hasTarget = false;
    // Looks through all lines first, since the survivor may stand behind the source's line.
    for (short line = 0; line < GetSubCount(); ++line) hasTarget |= GetSubItem(line) == target;
    for (short line = 0; line < GetSubCount() && !Result::Failed(result); ++line) {
        if (!(GetSubItem(line) == source)) continue;
        // In a tax group with lines source, survivor, the first is emptied. With source twice and
        // no survivor, the first becomes the survivor and the second is emptied. Other groups and
        // assemblies keep both lines, with their own quantities.
        result = SetSubItem(line, isTaxGroup && hasTarget ? CItem() : target);
        hasTarget = true;
        // The line's unit is one of the source's.
        if (source.GetUnitSet() != target.GetUnitSet()) {
            result = FirstRefusal({result, SetSubUnit(line, CUnit(featurePlain))});
        }
    }
    if (Result::Failed(result)) return Refuse(Refusal::notMerged);
    if (isTaxGroup) {
        // Tidied before the rate is worked out, so that the rate comes from the final lines.
        TidyTaxGroup();
        RecalcSalesPrices();
    }
    // Remembered before the total is updated, as the comparison below decides whether prices and
    // other followers of the cost have to change.
    const BalType cost = GetUnitCost();
    UpdateTotalBOMCost();
    // With an overridden cost, the new total of the components still has to be acceptable;
    // otherwise the whole merge stops with a message that names this item.
    if (IsCostOverridden() && Result::Failed(ValidateUnitCost(GetBomTotalCost()))) {
        return {Result::fail,
                "The cost of \"" + std::string(GetName()) + "\" would become negative."};
    }
    const bool hasNewCost = GetUnitCost() != cost;
    if (hasNewCost && Result::Failed(FollowNewCost())) return Refuse(Refusal::notMerged);

    // An unchanged item is not written. The followers of a new cost are written after the item
    // itself, and not at all if that write failed.
    const bool written =
        (!IsDirty() || WriteToDisk()) && (!hasNewCost || WriteCostFollowersUnderLock());
    return written ? Util::Status() : GetLastFailure(Refusal::notMerged);
}
