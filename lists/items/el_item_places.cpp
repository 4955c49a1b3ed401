// Where an item stands: moves within the list, what a clean-up has to keep, and how filters on
// items combine.
#include "frame/move_checks.h"
#include "frame/purge.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_types.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cpmet.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/actions.h"

using namespace OvEnumerations;

// -- Moves

namespace {

// Warnings, by their numbers.
constexpr int sameNameOtherType = 247, ofOtherType = 316, amongOtherTypes = 317,
              financeChargeStays = 342, cantBeSub = 359, assembliesStay = 1354,
              fixedAssetsStay = 1464;

// The last step of both: the place is free, or the item there may become one with this one.
bool IsPlaceFree(EdListTag* list, short view, CItem* item, const CItem* parent) {
    // Receives the item that already has the name in that place, if there is one.
    CItem other(featurePlain);
    if (!EdListFindDuplicate(item, &other, view, nullptr, parent)) return true;
    if (other.GetType() != item->GetType()) return RefuseMove(sameNameOtherType);
    // It is enough that one of the two is the finance charge item. The types are known to be equal
    // by now, so the checks after this need to look at one item only.
    if (item->IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE) ||
        other.IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE)) {
        return RefuseMove(financeChargeStays);
    }
    if (item->GetType() == ITEM_ASSEMBLY) return RefuseMove(assembliesStay);
    if (item->GetType() == ITEM_FIXED_ASSET) return RefuseMove(fixedAssetsStay);
    OnEdListDoMerge(list, view, item, &other, mergeSameName);
    // The merge takes the place of the move, so the caller is told not to go on with it.
    return false;
}

}  // namespace

short ItemValidateMove(EdListTag* list, short view, CItem* moved, const CItem* target,
                       const CItem* parent) {
    // The checks that only look come first. IsPlaceFree has to be last, because it can merge the
    // two items.
    if (!IsMoveApproved(*moved)) return false;
    const ItemTypeType type = moved->GetType(), lower = target->GetType();
    // Positions count from 1, so the target's own is the place of the item behind it.
    CItem next(featurePlain);
    const int position = target->GetIndexPosition();
    // Behind the last item there is no next one, and then only the target sets a limit.
    const bool hasNext =
        position >= 0 && EdListViewIter(list, allItems, withHidden, &next).Nth(position);
    if (moved->GetSubLevel() != 0 && type != lower) return RefuseMove(ofOtherType);
    // Items stand in ascending order of type, so the moved one has to fit between its new
    // neighbours. Between types 3 and 5, an item of type 3, 4 or 5 may stand, but not one of type
    // 2 or 6. A subitem had to match the target exactly already.
    if (type < lower || (hasNext && type > next.GetType())) return RefuseMove(amongOtherTypes);
    if (moved->CheckPlace(parent) == ListResult::tooDeep) {
        return RefuseMove(CItem::tree.moveTooDeepWarning);
    }
    return IsPlaceFree(list, view, moved, parent);
}

unsigned char ItemValidateSubLevel(EdListTag* list, short view, CItem* item, const CItem* parent,
                                   short subLevel) {
    if (!IsMoveApproved(*item)) return false;
    if (item->IsSubLevelTooDeep(subLevel)) return RefuseMove(CItem::tree.moveTooDeepWarning);
    // Level 0 is open to every kind of item; below it, only the kinds that nest may go.
    if (subLevel != 0 && !item->Has(ItemKind::nests)) return RefuseMove(cantBeSub);
    // Without a valid parent there is no type to match.
    if (parent && parent->IsValid() && parent->GetType() != item->GetType()) {
        return RefuseMove(ofOtherType);
    }
    return IsPlaceFree(list, view, item, parent);
}

// -- Clean-up

bool ItemMarkItemUsed(const CItem& item, EdListPurgeTag* purge) {
    // An item for which NoteFirstUse answers no counts as a success and isn't followed further.
    // That ends the recursion with ItemMarkReferencesUsed when several items lead to the same one.
    if (!ListPurge::NoteFirstUse(item, purge, "Item")) return true;
    // Marking a parent marks its own parent in turn, so the whole chain up to the top is kept. The
    // first failure ends the walk.
    return (!item.HasAParent() || ItemMarkItemUsed(item.GetParent(), purge)) &&
           ItemMarkReferencesUsed(item, purge);
}

bool ItemMarkReferencesUsed(const CItem& item, EdListPurgeTag* purge) {
    const bool isAssembly = item.GetType() == ITEM_ASSEMBLY;
    // Items of a kind without lines skip the loop. Assemblies keep their lines as components, the
    // others as subitems.
    for (short line = 0; item.Has(ItemKind::lines) && line < item.GetSubCount(); ++line) {
        if (!ItemMarkItemUsed(isAssembly ? item.GetComponentItem(line) : item.GetSubItem(line),
                              purge)) {
            return false;
        }
    }
    // The accounts for stock and its cost are marked only for saved items that have stock; the
    // references at the end are marked for every item.
    const bool hasStock = item.IsNotNew() && item.IsInventoryOrAssembly();
    if (hasStock && !ListPurge::MarkAllUsed(purge, item.GetInvAccnt(), item.GetCogsAccnt())) {
        return false;
    }
    return ListPurge::MarkAllUsed(purge, item.GetPostAccnt(), item.GetPaymentMethod(),
                                  item.GetTaxAgency(), item.GetCategory());
}

bool ItemMarkFixedAssetsUsed(EdListTag* list, EdListPurgeTag* purge) {
    CItem asset(featurePlain);
    EdListViewIter assets(list, fixedAssetView, withHidden, &asset);
    bool areMarked = true;
    for (bool more = assets.First(); more; more = assets.Next()) {
        // The plain "and" doesn't cut short, so the assets after a failed one are still marked,
        // and one failure is enough to make the result false.
        areMarked &= ItemMarkItemUsed(asset, purge);
    }
    return areMarked;
}

bool ItemMarkReferencedListsUsed(EdListTag* list, EdListPurgeTag* purge) {
    // The items that stay have marked theirs then.
    if (purge[EdListListGetIDFromList(list)].takesPart) return true;
    // The lambda is true for a failure, so the answer is true when no item failed. Only the
    // references are marked here, not the items themselves.
    return !AnyElement<CItem>(
        allItems, [=](const CItem& item) { return !ItemMarkReferencesUsed(item, purge); });
}

// -- Filters

namespace {

// The choices of types come first, and then each item by its record number.
constexpr int firstChoice = 3, itemOffset = 15;

// Codes 3 to 15 are choices 0 to 12, and 16 is the item with record number 1. ItemOf and ChoiceOf
// don't check which kind they get, so this has to be asked first.
bool IsItem(int code) { return code > itemOffset; }
CItem ItemOf(int code) { return CItem(code - itemOffset, featurePlain); }
ItemCritType ChoiceOf(int code) { return static_cast<ItemCritType>(code - firstChoice); }

// Whether all that the first lets pass, the second does too.
bool LiesWithin(int code, int choice) {
    // Nothing lies within a single item; Combine has dealt with equal codes before.
    if (IsItem(choice)) return false;
    if (IsItem(code)) return ItemTypeEqualsItemCrit(ItemOf(code).GetType(), ChoiceOf(choice));
    // Among the choices of types, only the one for sales takes in others: those before it in the
    // enumeration, and assemblies. A new choice placed before it would count as part of it.
    return ChoiceOf(choice) == ITEM_CRIT_SALES &&
           (ChoiceOf(code) < ITEM_CRIT_SALES || ChoiceOf(code) == ITEM_CRIT_ASSEMBLIES);
}

// The narrower of two filters stands for both: an item together with the choice that has its type
// gives the item's code. There is no result for an item and a choice without its type, or for two
// choices that don't contain each other. Two different items are left to the tree's rule, where 0
// means none.
std::optional<int> Combine(const EdListCritTag& a, const EdListCritTag& b) {
    if (a.code == b.code || LiesWithin(a.code, b.code)) return a.code;
    if (LiesWithin(b.code, a.code)) return b.code;
    if (!IsItem(a.code) || !IsItem(b.code)) return {};
    const int narrower = TreeList::CombineCriteria(a, ItemOf(a.code), b, ItemOf(b.code));
    return narrower != 0 ? std::optional(narrower) : std::nullopt;
}

}  // namespace

std::int64_t AnswerItemCriteria(const ItemCall& call) {
    if (call.message == ELMSG_AND_CRITERIA) {
        const std::optional<int> code = Combine(*call.Criterion(), *call.SecondCriterion());
        if (code) call.CombinedCriterion()->code = *code;
        // The answer is 1 when the two can't be combined, and the combined criterion then stays as
        // it was.
        return !code;
    }
    CItem item(featurePlain);
    EdListViewIter items(call.list, allItems, withHidden, &item);
    for (bool more = items.First(); more; more = items.Next()) {
        // The code is read as a choice of types here, without asking IsItem. Bits are only set, by
        // record number, and hidden items count as well.
        if (ItemTypeEqualsItemCrit(item.GetType(), ChoiceOf(call.Criterion()->code))) {
            SetBitN(call.Bits(), item.GetRecNum());
        }
    }
    return 0;
}
