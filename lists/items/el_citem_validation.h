// The rules that an item passes before it is saved, see el_citem_validation.cpp. Those about its
// accounts stand in el_citem_account_rules.cpp.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/closed_books.h"
#include "platform/rollbook/moved_lines.h"
#include "platform/toolbench/seedbank_cached_values.h"

// Sales taxes are owed in the home currency.
ResultCode CheckCurrencyOfAgency(const CName& agency);

// One pass through the rules. Each answers 0 to go on.
class ItemValidation {
  public:
    ItemValidation(CItem& item, FormWinTag* form, void* state, CItem::PreOrPostLockValidate phase)
        : m_item(item),
          m_form(form),
          m_state(static_cast<CItemEditStateType*>(state)),
          m_asks(phase == CItem::beforeLocks) {}

    // For a pass that another one follows under the locks: that one makes the merge.
    ItemValidation& LeaveMerge() {
        m_merges = false;
        return *this;
    }
    ResultCode Run();

  private:
    ResultCode CheckSites();
    ResultCode CheckParentIsActive();
    ResultCode AskAboutPrice();
    ResultCode CheckComponents();
    ResultCode AskAboutOpeningValue();
    ResultCode CheckComponentLimit();
    ResultCode CheckSigns();
    ResultCode AskAboutPriceBelowCost();
    ResultCode CheckDuplicate();
    ResultCode MakeSpecialAccount();
    ResultCode AskAboutType();
    ResultCode CheckTypeChange();
    ResultCode CheckName();
    ResultCode CheckFixedAsset();
    ResultCode CheckOpeningStock();
    ResultCode CheckPercentages();
    ResultCode CheckTotalValue();
    ResultCode CheckPlace();
    ResultCode CheckAccountsAreThere();
    ResultCode CheckStockAccounts();
    ResultCode CheckSalesTax();
    ResultCode CheckAccountTypes();
    ResultCode AskAboutIncomeAccount();
    ResultCode AskAboutExpenseAccount();
    ResultCode CheckCostAccountChange();
    ResultCode AskAboutTaxAgency();
    ResultCode CheckRoom();
    ResultCode AskOtherModules();
    ResultCode CheckGroup();
    ResultCode CheckTaxGroup();
    ResultCode CompleteComponents();
    ResultCode CheckSubtotal();

    // What differs between the two accounts that existing transactions may follow.
    struct AccountChange {
        ItemApproval::Action action;
        const char* attribute;  // by which a module answers in place of the person
        BOConfirmType (EDLConfirm::*ask)(const Util::TString&);
        ResultCode cancelled;
        const CAccnt& former;
        bool alwaysFollows = false;
    };
    ResultCode AskWhetherTransactionsFollow(const AccountChange& change, bool& follow);
    // Whether the item's lines may leave the account or the tax agency, or without one all that
    // they have, those of closed books included.
    ResultCode CheckClosedBooks(const CAbstractEdListElement* former,
                                ResultCode refusal = ItemResult::accountChangeRefused);
    bool Is(OvEnumerations::ItemTypeType type) const { return m_item.GetType() == type; }
    bool MayChangeType() const {
        return m_old->Has(ItemKind::changes) && m_item.Has(ItemKind::component);
    }
    bool HasChanged(const CAccnt& (CItem::*account)() const) const {
        return m_old && !((m_old->*account)() == (m_item.*account)());
    }
    // Among the net amounts, and the gross ones where there are such.
    bool AnyPriceOrCost(bool (BalType::*test)() const) const {
        return (m_item.GetSalesPrice().*test)() || (m_item.GetUnitCost().*test)() ||
               (m_isExtended &&
                ((m_item.GetGrossSalesPrice().*test)() || (m_item.GetGrossUnitCost().*test)()));
    }
    // Null at the top, and while the box beside the parent isn't ticked.
    const CItem* GetParent() const {
        return m_item.GetIsSubItem() && m_item.HasAParent() ? &m_item.GetParent() : nullptr;
    }

    CItem& m_item;
    FormWinTag* const m_form;
    CItemEditStateType* const m_state;
    const bool m_asks;
    const PrefsTag& m_preferences = *PrefGetPrefHandleRef();
    const bool m_isExtended = SeedbankCachedValues::UsingExtendedTaxModel();
    const CItem* m_old = nullptr;  // of an item that is in the file
    bool m_merges = true;
    bool m_hasDuplicate = false;
    bool m_mayChangeClosedBooks = MovedLines::MayChangeClosedBooks();
};
