// A company with the accounts that items need, and with transactions that name them.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/names/el_cname.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/modes.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

// Works on single records and on the edit state that forms use, where ItemFigures::Fixture saves
// whole transactions. Complete relies on the accounts and the vendor at the end of the class, so
// the helpers that call it can't be static.
class ItemBooksTest : public AccountTest {
  protected:
    using Fill = std::function<void(CItem&)>;
    using FillState = std::function<void(CItem&, CItemEditStateType&)>;

    // The mode belongs to the process, not to the fixture; left on by one test, it would carry
    // over into the next.
    ~ItemBooksTest() override { SetServerMode(false); }

    static CAccnt Account(AccntTypeType type, const char* name) {
        return CAccnt(AddAccount(type, name), featurePlain);
    }
    // Bal2Qnty returns the converted amount, whereas Bal2Percent below alters its argument.
    static BalType Units(std::int64_t count) { return Bal2Qnty(Dollars(count)); }
    static BalType Percent(std::int64_t rate) {
        BalType amount = Dollars(rate);
        Bal2Percent(amount);
        return amount;
    }
    static CName AddName(NameTypeType type, const char* text) {
        CName name(0, featurePlain);
        name.SetType(type);
        name.SetName(text);
        EXPECT_EQ(name.Save(), Result::ok) << text;
        return CName(name.GetRecNum(), featurePlain);
    }

    // Gives a new item all that one of its type needs.
    void Complete(CItem& item, const char* name, ItemTypeType type) {
        item.SetName(name);
        // The view's numbers lie one above those of the types.
        item.SetTypeFromView(type + 1);
        if (item.Has(ItemKind::taxCode)) item.SetPostAccnt(sales);
        if (type == ITEM_FIXED_ASSET) {
            item.SetPurchaseDesc("A van");
            item.SetPurchaseDate({1, 3, 2024});
        }
        if (type == ITEM_SALES_TAX) {
            item.SetSalesPrice(Percent(5));
            item.SetTaxAgency(state);
        }
        if (type == ITEM_SALES_TAX_GROUP) {
            // AddItem calls Complete again, this time for a plain sales tax, so the recursion ends
            // after one step. A group named "Both" thus also leaves an item "Both tax" in the
            // list.
            SetLines(item, {AddItem((name + std::string(" tax")).c_str(), ITEM_SALES_TAX)});
        }
    }
    CItem AddItem(const char* name, ItemTypeType type = ITEM_SERVICE, const Fill& fill = {}) {
        CItem item(0, featurePlain);
        Complete(item, name, type);
        // Follows Complete, so it can replace what that filled in.
        if (fill) fill(item);
        const ResultCode result = item.Save();
        EXPECT_EQ(result, Result::ok) << name << std::hex << result << CItem::LastFailure();
        return Stored(item);
    }
    // Quantity and value go into the edit state rather than the item, so this takes the path of a
    // form. The value is the total: 10 and 50 mean ten units worth 50 dollars together, not 50
    // each.
    CItem AddStock(const char* name, std::int64_t quantity, std::int64_t value) {
        CItem item(0, featureSeparateEdit);
        Complete(item, name, ITEM_INVENTORY);
        EXPECT_EQ(SaveEdited(item,
                             [&](CItem&, CItemEditStateType& edit) {
                                 edit.qtyOnHand = Units(quantity);
                                 edit.totalValue = Dollars(value);
                             }),
                  Result::ok)
            << CItem::LastFailure();
        return Stored(item);
    }
    // Sets no quantities, unlike its namesake in ItemFigures.
    static void SetLines(CItem& item, const std::vector<CItem>& lines) {
        item.SetSubCount(static_cast<short>(lines.size()));
        for (long line = 0; line < std::ssize(lines); ++line) {
            EXPECT_EQ(item.SetSubItem(line, lines[line]), Result::ok);
        }
    }
    static CItem Stored(const CItem& item) { return CItem(item.GetRecNum(), featurePlain); }

    // As a form does it, with the state of the edit.
    static ResultCode SaveEdited(CItem& item, const FillState& fill, FormWinTag* form = nullptr) {
        // The state comes untyped from the item and goes back to it for destruction, after Save
        // has read it. The pointer that fill receives must not be kept beyond this call.
        void* edit = item.InitEditState(0);
        fill(item, *static_cast<CItemEditStateType*>(edit));
        const ResultCode result = item.Save(form, 0, edit);
        item.DestroyEditState(edit);
        return result;
    }
    static ResultCode Change(const CItem& stored, const Fill& fill) {
        // Edits a fresh copy of the record, so the caller's object keeps its old values even on
        // success; Stored gets the new ones.
        CItem item(stored.GetRecNum(), featureSeparateEdit);
        return SaveEdited(item, [&](CItem&, CItemEditStateType&) { fill(item); });
    }
    // Merges by renaming: the source takes the target's name, and the preset yes answers the
    // question this raises. The answer must be in place before the save.
    static ResultCode Merge(const CItem& source, const CItem& target) {
        return Change(source, [&](CItem& item) {
            item.GetEdListConfirm()->SetDefaultMerge(confirmYes);
            item.SetName(target.GetName());
        });
    }

    // One of the item for ten dollars, against the bank. Answers the item's line.
    int Enter(TViewType view, const CItem& item, const CAccnt& account, bool isMemorized = false) {
        MasterType master;
        master.SetViewType(view);
        master.SetDate({15, 6, 2026});
        master.SetMemorized(isMemorized);
        // Holds the master and both lines together until Commit. The master is written first
        // because the lines refer to it.
        DBMgr::DMTransactionHelper transaction;
        EXPECT_TRUE(master.Write());
        // A purchase adds one unit and 10 dollars to the given account and takes 10 from the bank;
        // other views do the reverse, with -1, -10 and +10. Either way the two lines sum to zero.
        const int sign = TEditViewIsPurchase(view) ? 1 : -1;
        TargType line, other;
        line.SetMaster(master);
        line.SetItem(item);
        line.SetName(item.GetTaxAgency());
        line.SetAccnt(account);
        line.SetQuantity(Units(sign));
        line.SetAmount(Dollars(10 * sign));
        other.SetMaster(master);
        other.SetAccnt(bank);
        other.SetAmount(Dollars(-10 * sign));
        EXPECT_NE(other.Write(), 0);
        // Write answers the record number, with 0 for failure. Callers pass it to Line or
        // AccountOfLine.
        const int recNum = line.Write();
        EXPECT_OK(transaction.Commit());
        return recNum;
    }
    static TargType Line(int recNum) {
        TargType line;
        EXPECT_TRUE(line.Read(recNum));
        return line;
    }
    static int AccountOfLine(int line) { return Line(line).GetAccnt().GetRecNum(); }
    // Whether this program has left any lock on an item or an account.
    bool HoldsLocks() const {
        using DBMgr::LockKind;
        // Asks as a second user of the same company, to whom this program's locks are those of
        // another. Each of the three lists is tried with each of the three kinds, and one hit is
        // enough.
        const OtherUser ben(path);
        for (const int list : {EL_ITEM, EL_ACCNT, EL_ITEM_SITE}) {
            for (const LockKind kind : {LockKind::write, LockKind::internal, LockKind::list}) {
                if (!ben.locks->HeldByOther({kind, list, DBMgr::LockKey::anyRecord}).empty()) {
                    return true;
                }
            }
        }
        return false;
    }

    // Created anew for each test, while the fixture is constructed and before SetUp runs. The
    // company must therefore be usable once the AccountTest part exists.
    const CAccnt bank = Account(ACCNT_BANK, "Checking"), sales = Account(ACCNT_INCOME, "Sales"),
                 fees = Account(ACCNT_INCOME, "Fees"),
                 supplies = Account(ACCNT_EXPENSE, "Supplies");
    const CName state = AddName(NAME_VENDOR, "State");
};
