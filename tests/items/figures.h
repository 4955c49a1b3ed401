// A company with items that may be saved, and transactions that name them.
#pragma once

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "platform/basekit/bal_math.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entryline/transaction.h"
#include "platform/rollbook/actions.h"
#include "platform/toolbench/currency_format.h"
#include "tests/lists/lists.h"

namespace ItemFigures {

using namespace OvEnumerations;

inline BalType Money(double amount) { return Double2Bal(amount); }
inline BalType Quantity(double amount) { return Double2Bal(amount, BalType::quantity); }
// Bal2Percent changes its argument in place, hence the local variable.
inline BalType Rate(double rate) {
    BalType amount = Quantity(rate);
    Bal2Percent(amount);
    return amount;
}

// Day, month, year. Begin dates the opening quantity in february, so january and march give tests
// a transaction before it and one after.
inline constexpr DateType32 january{15, 1, 2026}, february{15, 2, 2026}, march{15, 3, 2026};

// Helpers that save real records and hand back items read anew by record number. They are static
// and keep nothing between calls; what a test needs later it must hold itself.
class Fixture : public ListTest {
  protected:
    using Fill = std::function<void(CItem&)>;
    using Lines = std::vector<std::pair<CItem, BalType>>;

    static CAccnt Special(SpecialAccountTypeType kind) {
        return CAccnt(kind, specialCreate, true, featurePlain);
    }
    static bool Saved(CItem& item, CItemEditStateType* state = nullptr) {
        return !Result::Failed(item.Save(nullptr, 0, state));
    }
    // Both items are taken by value, so the caller's objects are not the ones merged and should be
    // read again with Stored. The default answer has to be set before the merge starts, as nobody
    // is there to confirm it.
    static bool Merged(CItem source, CItem survivor) {
        source.GetEdListConfirm()->SetDefaultMerge(confirmYes);
        return !Result::Failed(EdListDoMerge(source.GetList(), 0, &source, &survivor, 21));
    }
    // Built from the record number alone, so unsaved changes in the given object don't show up.
    static CItem Stored(const CItem& item) { return CItem(item.GetRecNum(), featureReadOnlyDisk); }

    // The type is set early because later steps, such as the question about assemblies, depend on
    // it.
    static void Begin(CItem& item, const char* name, ItemTypeType type) {
        item.SetName(name);
        item.SetType(type);
        item.InitializeListData();
        item.SetOpeningQtyDate(february);
        if (item.IsValidComponentTypeForAssembly())
            item.SetPostAccnt(Special(SPECIAL_OPENING_INCOME));
    }
    static CItem AddItem(const char* name, ItemTypeType type, const Fill& fill = {}) {
        CItem item(newRecNum, featurePlain);
        Begin(item, name, type);
        // Runs after Begin and before Save, so a test can replace any default set there.
        if (fill) fill(item);
        const ResultCode result = item.Save();
        // A failed save is reported but doesn't stop the test, which goes on with whatever the
        // record number yields.
        EXPECT_FALSE(Result::Failed(result)) << name << ' ' << std::hex << result;
        return CItem(item.GetRecNum(), featurePlain);
    }
    static CItem AddPart(const char* name, double cost) {
        return AddItem(name, ITEM_INVENTORY,
                       [&](CItem& item) { item.SetProperUnitCost(Money(cost)); });
    }
    static void SetLines(CItem& item, const Lines& lines) {
        item.SetSubCount(lines.size());
        for (std::size_t line = 0; line < lines.size(); ++line) {
            item.SetSubItem(line, lines[line].first);
            item.SetGroupQty(line, lines[line].second);
        }
    }
    // Its cost follows its components.
    static CItem AddAssembly(const char* name, const Lines& lines, const Fill& fill = {}) {
        return AddItem(name, ITEM_ASSEMBLY, [&](CItem& item) {
            item.SetPrefCostOverride(assemblyCostOfComponents);
            SetLines(item, lines);
            // Comes last, so it can override the cost setting and the lines.
            if (fill) fill(item);
        });
    }

    // One line of the item, on its inventory account if it has one. Answers the transaction.
    static MasterType Post(TViewType kind, DateType32 date, const CItem& item, BalType quantity,
                           double value, const std::function<void(CTarget&)>& more = {}) {
        // Quantity and value go in with the signs given; nothing here turns them round for a sale.
        // The header stands on the opening balances account.
        CTransaction transaction(kind, nullptr);
        transaction.SetDate(date);
        transaction.GetHeader().SetAccnt(Special(SPECIAL_OPENING_BALANCES));
        CTarget& line = transaction.AddLine();
        line.SetItem(item);
        // Items without an inventory account fall back on their posting account.
        line.SetAccnt(item.GetInvAccnt().IsValid() ? item.GetInvAccnt() : item.GetPostAccnt());
        line.SetQuantity(quantity);
        line.SetAmount(Money(value));
        if (more) more(line);
        // Has to follow the last change to the line, including those of more, so that the saved
        // totals agree with it.
        transaction.Recalculate();
        EXPECT_OK(transaction.Save());
        return transaction.GetMaster();
    }

    // Taken through the other user's locks, so that the program under test meets it as a foreign
    // one.
    static bool Lock(OtherUser& user, EdListTypeType list, int recNum) {
        return user.locks->Acquire({DBMgr::LockKind::write, list, recNum}, nullptr);
    }
};

}  // namespace ItemFigures
