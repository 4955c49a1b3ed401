// When a name or an item is chosen, the form of a transaction fills in what that has: an address,
// terms, taxes. A memorized transaction keeps it, and so it follows here when the record changes.
#include <algorithm>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/memorized/el_mtran_lines.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/rollbook/list_cache.h"

using namespace OvEnumerations;

namespace {

// Holds what forms take over from one name, copied out of the record, so that the states before
// and after a change can be compared as wholes and then followed field by field.
struct OfName {
    explicit OfName(const CName& name)
        : rep(name.GetRep()),
          paymentMethod(name.GetPaymentMethod()),
          terms(name.GetParentRoot().GetTerms()),
          taxCode(name.GetParentRoot().GetSalesTaxCode()),
          taxItem(name.GetParentRoot().GetTaxItem()) {
        for (std::size_t line = 0; line < address.size(); ++line) {
            address[line] = name.GetAddr(line);
            shipTo[line] = name.GetDefaultShipTo(line);
        }
    }
    bool operator==(const OfName&) const = default;
    // What the survivor of a merge lacks stays in the transactions as it is.
    void FillGaps(const OfName& merged) {
        // An address counts as lacking only if it equals an empty one as a whole. A survivor with
        // a single filled line keeps its own, and the lines of two names are not mixed.
        for (AddressLines OfName::*lines : {&OfName::address, &OfName::shipTo})
            if (this->*lines == AddressLines()) this->*lines = merged.*lines;
        // A filled gap makes the former and the present value equal, and for equal values Follow
        // and FollowTax do nothing.
        for (ElementRef OfName::*named : {&OfName::rep, &OfName::paymentMethod, &OfName::terms,
                                          &OfName::taxCode, &OfName::taxItem})
            if (!(this->*named).IsValid()) this->*named = merged.*named;
    }

    AddressLines address, shipTo;
    ElementRef rep, paymentMethod;
    // A job has those of its customer.
    ElementRef terms, taxCode, taxItem;
};

// The texts and tax codes for selling and for buying are separate fields of an item, so a caller
// makes one of these for each side and picks by the transaction's view.
struct OfItem {
    OfItem(const CItem& item, bool isSold)
        : taxCode(isSold ? item.GetSalesTaxCode() : item.GetPurchTaxCode()),
          description(isSold ? item.GetLongDesc() : item.GetPurchaseDesc()) {}
    bool operator==(const OfItem&) const = default;

    ElementRef taxCode;
    std::string description;
};

// Puts `now` in the place of `before`, and answers whether that was there.
template <class Record, class Getter, class Value>
bool Follow(Record& record, Getter get, void (Record::*set)(const Value&), const Value& before,
            const Value& now) {
    // A value that differs from `before` was chosen for this template and is kept: when a
    // description goes from "Rent" to "Office rent", a line with "Rent" follows and one with
    // "Rent, May" doesn't. An empty `before` matches too, so a line without a text gets the item's
    // first description.
    if (before == now || !((record.*get)() == before)) return false;
    (record.*set)(now);
    return true;
}

// The members of a former group go, and those of a new one come when it is entered. Until then the
// line has their amounts.
bool FollowTax(std::vector<TargType>& lines, const ElementRef& before, const ElementRef& now) {
    // Only the item of an existing tax line is replaced. A name that gains its first tax item, or
    // loses the one it had, changes no lines, because none are added or taken away here.
    if (before == now || !before.IsValid() || !now.IsValid()) return false;
    bool hasChanged = false;
    for (std::size_t at = 1; at < lines.size(); ++at) {
        TargType& tax = lines[at];
        const std::size_t count = CountMembersBehind(lines, at);
        if (!(tax.GetItem() == before)) {
            at += count;
            continue;
        }
        const auto behind = lines.begin() + at + 1, end = behind + count;
        // The sum keeps the transaction's total as it was: a group line of 0 with members of 5 and
        // 3 ends up with 8. Without members the amounts stay the same.
        BalType amount = tax.GetAmount(), foreignAmount = tax.GetForeignAmount();
        for (auto member = behind; member != end; ++member) {
            BalAddPtr(&amount, member->GetAmount());
            BalAddPtr(&foreignAmount, member->GetForeignAmount());
        }
        tax.SetItem(now);
        tax.SetAmount(amount);
        tax.SetForeignAmount(foreignAmount);
        // `tax` stays valid, since only lines behind it go. What followed the group now stands at
        // `at + 1`, where the loop continues.
        lines.erase(behind, end);
        hasChanged = true;
    }
    return hasChanged;
}

// Saves the header, then the lines, and at last deletes those that are in `former` but no longer
// in the transaction. After the first failure nothing more is written, and the caller gets that
// status.
Util::Status Rewrite(TransTag& trans, std::vector<TargType> former) {
    Util::Status status = trans.master.Save();
    for (TargType& line : trans.lines)
        if (status.Succeeded()) status = line.Save();
    for (TargType& line : former) {
        // Lines are matched by record number, not by position, because positions shift when the
        // members of a tax group are erased.
        const bool stays =
            std::ranges::count(trans.lines, line.GetRecNum(), &TargType::GetRecNum) != 0;
        if (status.Succeeded() && !stays) status = line.Delete();
    }
    return status;
}

// Hands all memorized transactions to `change`, and writes those for which it answers true.
Util::Status ChangeTemplates(const std::function<bool(TransTag&)>& change) {
    // One database transaction spans all the templates, and Commit is reached only if no write has
    // failed.
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    AnyElement<CMTrans>(0, [&](const CMTrans& memorized) {
        TransTag trans;
        if (memorized.GetIsGroup() ||
            trans.ReadMemorized(memorized.GetMasterRec(), memorized.GetTView()).Failed()) {
            return false;
        }
        // This must be copied before `change` runs, which may erase lines. Rewrite finds the
        // records to delete by comparing with it.
        const std::vector<TargType> former = trans.lines;
        if (change(trans)) status = Rewrite(trans, former);
        // True ends the walk, so no further template is touched after a failed write.
        return status.Failed();
    });
    return status.Succeeded() ? transaction.Commit() : status;
}

bool HasTemplates() { return EdListGetTot(GetMTransListPtr(), 0) != 0; }

}  // namespace

Util::Status MTransFollowName(const CName& before, const CName& now) {
    if (!HasTemplates()) return {};
    const OfName former(before);
    OfName present(now);
    // Different record numbers mean that `before` is being merged into `now`. After a plain edit
    // they are the same, and then a field that was emptied is followed as empty.
    if (before.GetRecNum() != now.GetRecNum()) present.FillGaps(former);
    if (former == present) return {};
    constexpr TViewBitset paidLater{TVIEW_INVOICE,  TVIEW_STATEMENT,  TVIEW_BILL,
                                    TVIEW_ESTIMATE, TVIEW_SALESORDER, TVIEW_PURCHORD};
    // Terms and taxes are read from the root of a name, so a change of them concerns the templates
    // for its jobs as well.
    const std::vector<int> jobs = now.GetList()->GetCache()->GetDescendants(before.GetRecNum());
    return ChangeTemplates([&](TransTag& trans) {
        const TViewType view = trans.GetViewType();
        const bool isSale = salesViews.Test(view);
        MasterType& master = trans.master;
        TargType& first = trans.GetFirstTarg();
        const bool isForName = first.GetName() == before;
        if (!isForName && std::ranges::count(jobs, first.GetName().GetRecNum()) == 0) return false;
        bool hasChanged = false;
        const auto follow = [&](auto& record, auto get, auto set, const auto& from,
                                const auto& to) {
            // Follow stands on the right of `|=`, which doesn't short-circuit, so it runs even
            // when an earlier field has already changed.
            hasChanged |= Follow(record, get, set, from, to);
        };
        // Addresses, rep and payment method are a name's own. A new rep of a customer leaves the
        // invoice template of its job alone, while new terms reach it.
        if (isForName) {
            follow(first, &TargType::GetAddress, &TargType::SetAddress, former.address,
                   present.address);
        }
        if (isForName && isSale) {
            follow(master, &MasterType::GetAddress, &MasterType::SetAddress, former.shipTo,
                   present.shipTo);
            follow(master, &MasterType::GetRepName, &MasterType::SetRepName, former.rep,
                   present.rep);
        }
        if (isForName && view == TVIEW_SALESRECEIPT) {
            follow(first, &TargType::GetPayMeth, &TargType::SetPayMeth, former.paymentMethod,
                   present.paymentMethod);
        }
        if (paidLater.Test(view)) {
            follow(master, &MasterType::GetTerms, &MasterType::SetTerms, former.terms,
                   present.terms);
        }
        if (isSale) {
            follow(master, &MasterType::GetSalesTaxCode, &MasterType::SetSalesTaxCode,
                   former.taxCode, present.taxCode);
            hasChanged |= FollowTax(trans.lines, former.taxItem, present.taxItem);
        }
        return hasChanged;
    });
}

Util::Status MTransFollowItem(const CItem& before, const CItem& now) {
    if (!HasTemplates()) return {};
    const OfItem soldBefore(before, true), soldNow(now, true);
    const OfItem boughtBefore(before, false), boughtNow(now, false);
    // Both sides are compared before the walk, so an edit of, say, only the item's price reads no
    // templates.
    if (soldBefore == soldNow && boughtBefore == boughtNow) return {};
    return ChangeTemplates([&](TransTag& trans) {
        const bool isSale = salesViews.Test(trans.GetViewType());
        if (!isSale && !purchaseViews.Test(trans.GetViewType())) return false;
        const OfItem &from = isSale ? soldBefore : boughtBefore, &to = isSale ? soldNow : boughtNow;
        bool hasChanged = false;
        for (TargType& line : trans.lines) {
            // The side is chosen by the view, but a sale may also have lines for stock or cost
            // that name the same item. They don't take the selling text or tax code.
            if (!(line.GetItem() == before) || (isSale && IsStockOrCost(line))) continue;
            // The two fields follow independently: a line with a retyped description still gets
            // the new tax code.
            hasChanged |= Follow(line, &TargType::GetSalesTaxCode, &TargType::SetSalesTaxCode,
                                 from.taxCode, to.taxCode);
            hasChanged |= Follow(line, &TargType::GetStrMemo, &TargType::SetStrMemo,
                                 from.description, to.description);
        }
        return hasChanged;
    });
}
