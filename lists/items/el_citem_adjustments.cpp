// They are written in the transaction that saves the item, which fails when they do.
#include "lists/items/el_citem_adjustments.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_citem_pending.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "platform/basekit/bal_math.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/item_history.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;

namespace {

// Writes inventory adjustments so that an item's history agrees with the stock and value entered
// for it. ItemNewBal reads the history up to the opening date, works out the difference for each
// place and sends it by way of CreateItemAdjustRSB to WriteAdjustment. PostCostsOfSales uses the
// same writer to move the cost of earlier sales out of the stock value, and AddZeroAdjustment
// calls it after lifting negative stock to zero. Methods without a result report failure through
// FailSaveUnless. CompressInvAdjTargets works on an adjustment that exists already and joins its
// lines of one item.
constexpr int openingBalance = 4;
constexpr int adjustmentMemos = 6450, bringsToZero = 2, costsOfEarlierSales = 3;
constexpr int addingUp = 9;
constexpr int quantityAndValue = 2;  // the mode of an adjustment's line

// Holds what is wanted at a place when it leaves ShareOut, and what must be added there once
// Deduct has run.
struct Change {
    StockPlace place;
    BalType quantity;
    BalType value;
};

// What the rows want at each place. The last takes the cents that the others leave over.
std::vector<Change> ShareOut(const ItemPendingWork& pending, const BalType& quantity,
                             const BalType& value, bool hasBins) {
    std::vector<Change> shares;
    BalType left = value;
    for (const auto& row : pending.siteRows) {
        if (row->GetQOH().IsZero() || row->IsDeleted()) continue;
        const CSite site(row->GetSiteRecNum(), featurePlain);
        // A bin is a site that has a parent. With bins in use the parent becomes the site of the
        // place and the row's own site its bin.
        const StockPlace place = hasBins && site.HasAParent()
                                     ? StockPlace{site.GetParent().GetRecNum(), site.GetRecNum()}
                                     : StockPlace{site.GetRecNum()};
        // Rows of 2 and -2 make a quantity of zero, which can't be divided by. Their shares are
        // then blank, and the whole value falls to the last row.
        const BalType share =
            quantity.IsZero() ? BalType() : BalScale(value, row->GetQOH(), quantity);
        shares.push_back({place, row->GetQOH(), share});
        left = BalSubtract(left, share);
    }
    // A value of 100.00 over three rows of 1 gives 33.33 each; the 0.01 left makes the last 33.34,
    // so the shares add up to what was entered.
    if (!shares.empty()) BalAddPtr(&shares.back().value, left);
    return shares;
}

// A site may be deleted while its row waits. What was entered for it can't be part of `quantity`.
Util::Status CheckSitesOfRows(const ItemPendingWork& pending, const BalType& quantity) {
    BalType placed = ItemAmounts::zeroQuantity;
    int gone = 0;
    for (const auto& row : pending.siteRows) {
        if (row->GetQOH().IsZero()) continue;
        if (row->IsDeleted()) {
            gone = row->GetSiteRecNum();
        } else {
            BalAddPtr(&placed, row->GetQOH());
        }
    }
    // With 10 entered, 6 in a row that remains and 4 in a deleted one, `placed` is 6 and the save
    // is refused. Had the remaining rows made 10 by themselves, the deleted row would do no harm,
    // as ShareOut passes it by.
    if (gone == 0 || placed == quantity) return {};
    return Refuse(Refusal::namesDeleted, CSite(gone, featurePlain).GetName(), GetSiteListPtr());
}

// Takes what is there from what is wanted. Where no row wants anything, nothing stays.
void Deduct(std::vector<Change>& changes, const StockByPlace& history, bool hasBins) {
    for (const auto& [where, stock] : history) {
        // Without bins, history from several bins of a site falls together on bin 0 and is taken
        // from the same change, one entry after another.
        const StockPlace place{where.site, hasBins ? where.bin : 0};
        auto change = std::ranges::find(changes, place, &Change::place);
        // A place that no row mentions starts from nothing wanted, so 5 on hand there becomes a
        // change of -5.
        if (change == changes.end()) change = changes.insert(change, {place, {}, {}});
        change->quantity = BalSubtract(change->quantity, stock.onHand);
        change->value = BalSubtract(change->value, stock.value);
    }
    // Waits until the whole history is deducted, because a change that is zero halfway may still
    // move. One with a value but no quantity stays.
    std::erase_if(changes, [](const Change& c) { return c.quantity.IsZero() && c.value.IsZero(); });
}

// The item isn't compared here, so the caller must pass lines of the same item.
bool AreAboutTheSame(const TargType& a, const TargType& b) {
    return a.GetAccnt() == b.GetAccnt() && a.GetSite() == b.GetSite() && a.GetBin() == b.GetBin() &&
           a.GetSerialLotNumber() == b.GetSerialLotNumber();
}

// What one line loses the other gains, so the sum of the adjustment stays as it was.
void MoveAmounts(TargType& from, TargType& to) {
    to.SetAmount(BalAdd(to.GetAmount(), from.GetAmount()));
    to.SetForeignAmount(BalAdd(to.GetForeignAmount(), from.GetForeignAmount()));
    from.SetAmount({});
    from.SetForeignAmount({});
}

ResultCode WriteAdjustment(const CItem& item, const CAccnt& offset, DateType32 date,
                           const char* memo, const CSite& site, const std::vector<rsbLine>& lines) {
    std::unique_ptr<CTransaction> adjustment;
    const ResultCode created = CInventoryAdjust::Create(new TXNConfirm, adjustment, featurePlain);
    if (Result::Failed(created)) return created;
    // Without an account to stand against the stock there is nothing to balance the lines, so this
    // ends before anything is saved.
    if (offset.IsNotValid()) return Result::fail;

    // The header and the lines share memo, mode and site but not the account: the header gets the
    // offset, the lines the item's inventory account.
    const auto fill = [&](CTarget& line, const CAccnt& account) {
        line.SetAccnt(account);
        line.SetStrMemo(memo);
        line.SetAdjustMode(quantityAndValue);
        line.SetSite(site);
    };
    adjustment->SetDate(date);
    adjustment->GetMaster().SetAdjustsValue(true);
    fill(adjustment->GetHeader(), offset);
    for (const rsbLine& change : lines) {
        CTarget& line = adjustment->AddLine();
        fill(line, item.GetInvAccnt());
        line.SetItem(item);
        line.SetBin(ElementRef(EL_SITE, change.bin));
        line.SetQuantity(Bal2Qnty(change.quantity));
        line.SetAmount(Qnty2Bal(change.value));
    }
    // Has to follow the last line, since the header was given no amount of its own above.
    adjustment->Recalculate();
    const Util::Status saved = adjustment->Save();
    return CItem::Succeeded(saved) ? Result::ok : saved.GetCode();
}

}  // namespace

ResultCode CItem::CreateItemAdjust(DateType32 date, BalType quantity, BalType value,
                                   const char* memo, const CSite& site) {
    return CreateItemAdjustRSB(date, memo, site, {{0, quantity, value}});
}

ResultCode CItem::CreateItemAdjustRSB(DateType32 date, const char* memo, const CSite& site,
                                      const std::vector<rsbLine>& lines) {
    // The account for opening balances is asked for with specialCreate, so that a company without
    // one can still be given opening stock.
    const CAccnt offset(SPECIAL_OPENING_BALANCES, specialCreate, true, featurePlain);
    return WriteAdjustment(*this, offset, date, memo, site, lines);
}

void CItem::ItemNewBal(CItemEditStateType* state) {
    if (!state) return;
    const DateType32 date = GetOpeningQtyDate();
    const BalType quantity = state->GetQtyOnHand(), value = Qnty2Bal(state->totalValue);
    StockByPlace history;
    if (!FailSaveUnless(ItemHistRead(*this, date, history))) return;
    ItemHistEntryType before;
    for (const auto& [place, stock] : history) before.Add(stock);
    if (!ItemAmounts::IsEntered(quantity)) return;
    // A value of zero counts as not entered while the quantity agrees: with 10 worth 50 in the
    // history, entering 10 and no value writes nothing.
    if (quantity == before.onHand && (value.IsZero() || value == before.value)) return;

    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    std::vector<Change> changes;
    if (preferences.GetMultiSite()) {
        // The list of sites is refreshed first, so that the check of the rows sees sites that were
        // deleted in the meantime.
        if (!FailSaveUnless(EdListRefreshList(GetSiteListPtr())) ||
            !FailSaveUnless(CheckSitesOfRows(Pending(), quantity))) {
            return;
        }
        changes = ShareOut(Pending(), quantity, value, preferences.GetRSB());
    }
    bool written = true;
    // No row holds a quantity, so the whole difference goes to one place: from 10 worth 50 to 12
    // worth 66 is 2 and 16. With several sites that is the default site, and if it can't be had,
    // `written` turns false and the loop below doesn't start.
    if (changes.empty()) {
        CSite site(featurePlain);
        written = !preferences.GetMultiSite() ||
                  site.FindSpecial(SPECIAL_SITE_DEFAULT, specialCreate) != CSite::noSpecialSite;
        changes = {{{site.GetRecNum()},
                    BalSubtract(quantity, before.onHand),
                    BalSubtract(value, before.value)}};
    } else {
        // Only shares need this. They are totals, while the other branch has already subtracted
        // the history.
        Deduct(changes, history, preferences.GetRSB());
    }

    // One adjustment for the bins of a site that follow each other.
    const std::string memo = GetName() + (" " + Text(Strings::memos, openingBalance));
    // The inner loop moves the iterator, so the outer one has no step of its own. Places in sites
    // 3, 3, 5 and 3 give three adjustments, and the first failure ends the loop.
    for (auto change = changes.begin(); written && change != changes.end();) {
        const CSite site(change->place.site, featurePlain);
        std::vector<rsbLine> lines;
        for (; change != changes.end() && change->place.site == site.GetRecNum(); ++change) {
            lines.push_back({change->place.bin, change->quantity, change->value});
        }
        written = !Result::Failed(CreateItemAdjustRSB(date, memo.c_str(), site, lines));
    }
    if (!written) FailSaveUnless(LastWriteFailure());
}

BalType CItem::GetTotalPartSales(DateType32 date) const {
    BalType total = ItemAmounts::zeroQuantity;
    DoWorking(GetOVWinInstance(), CDynamicPrefs::GetTotTargets(), Strings::working, addingUp, 1);
    // The quantities are added with their signs, so the total can be negative; AddZeroAdjustment
    // relies on that.
    FailSaveUnless(ItemHistForEachQuantity(*this, date, [&](const BalType& quantity) {
        BalAddPtr(&total, quantity);
        Percent(1);
    }));
    EndWorking();
    return total;
}

void CItem::AddZeroAdjustment() {
    const DateType32 date = GetOpeningQtyDate();
    const BalType missing = BalNegate(GetTotalPartSales(date));
    // A total of -5 makes 5 missing, which at a unit cost of 2 is added with a value of 10. Where
    // the total is zero or more, nothing is written.
    if (missing > BalType()) {
        const ResultCode result =
            CreateItemAdjust(date, missing, BalMultiply(missing, GetUnitCost()),
                             Text(adjustmentMemos, bringsToZero).c_str(), CSite(featurePlain));
        if (Result::Failed(result)) FailSaveUnless(LastWriteFailure());
    }
    // Comes after the adjustment above, because it reads the history again and shares out the
    // value that it finds there.
    FailSaveUnless(PostCostsOfSales(*this, NullDate, date));
}

Util::Status PostCostsOfSales(const CItem& item, DateType32 after, DateType32 upTo) {
    ItemHistEntryType stock;
    BalType sold;
    Util::Status status = ItemHistRead(item, upTo, stock);
    if (status.Succeeded()) status = ItemHistReadSoldWithoutCost(item, after, upTo, sold);
    const BalType both = BalAdd(stock.onHand, sold);
    // Also keeps the division below from meeting a divisor of zero.
    if (status.Failed() || both <= BalType()) return status;
    // With 6 on hand worth 100 and 4 sold without cost, the sold ones bear 4 of 10 parts, which is
    // 40, and 60 stays with the stock.
    const BalType cost = BalScale(stock.value, sold, both);
    if (cost.IsZero()) return status;
    // The line has no quantity, only the negative cost, and stands against the item's cost
    // account. When the period is open-ended there is no day to post on, so the latest date in the
    // stock's history serves.
    const ResultCode result =
        WriteAdjustment(item, item.GetCogsAccnt(), upTo == endOfHistory ? stock.latestDate : upTo,
                        Text(adjustmentMemos, costsOfEarlierSales).c_str(), CSite(featurePlain),
                        {{0, ItemAmounts::zeroQuantity, BalNegate(cost)}});
    return Result::Failed(result) ? LastWriteFailure() : status;
}

void CItem::InvItemChangeAccnt(const CAccnt& account) {
    FailSaveUnless(ChangeTargs(*this, [&](TargType& line) {
        // Purchase lines alone get the new account; for others the function answers false and
        // leaves them as they are.
        if (!line.IsPurchase()) return false;
        line.SetAccnt(account);
        return true;
    }));
}

Util::Status CompressInvAdjTargets(int recNum, const CItem& item) {
    if (recNum == 0) return {};
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    MasterType master;
    // A record that is gone counts as nothing to do: it is logged and the empty transaction is
    // committed.
    if (!master.Read(recNum)) {
        Util::Ops::Log(Util::Ops::warning, "MasterType RetrieveModTime: Master record " +
                                               std::to_string(recNum) +
                                               " could not be found.  Deleted by another user?");
        return transaction.Commit();
    }
    TargType header;
    std::vector<TargType> kept;
    // What can't be read or written has doomed the transaction, or is refused here.
    for (const int number : master.GetLines()) {
        TargType line;
        if (!line.Read(number)) continue;
        // The header must come before the item's lines in the master, since value may be moved to
        // it as soon as two lines are joined.
        if (line.IsHeader()) header = line;
        if (line.IsHeader() || !(line.GetItem() == item)) continue;
        const auto first = std::ranges::find_if(
            kept, [&](const TargType& earlier) { return AreAboutTheSame(earlier, line); });
        if (first == kept.end()) {
            kept.push_back(line);
            continue;
        }
        // The entry in `kept` carries the running sum, so a third line like it joins the result of
        // the first two.
        MoveAmounts(line, *first);
        first->SetQuantity(BalAdd(first->GetQuantity(), line.GetQuantity()));
        // No value stays without a quantity.
        if (first->GetQuantity().IsZero()) MoveAmounts(*first, header);
        // All three calls are made, in this order, before the first status is looked at.
        for (const Util::Status& status : {line.Delete(), first->Save(), header.Save()}) {
            if (status.Failed()) return status;
        }
    }
    return transaction.Commit();
}
