// What has to be right about an item's accounts before it is saved, and whether its transactions
// follow it to other ones, or to another tax agency.
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem_validation.h"
#include "lists/items/el_item.h"
#include "lists/names/el_cname.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;
using namespace ItemResult;
using ItemFeature::IsRefused;

// So that nothing has to be made while the item is written.
ResultCode ItemValidation::MakeSpecialAccount() {
    SpecialAccountTypeType needed = SPECIAL_NONE;
    if (m_item.Has(ItemKind::stock)) needed = SPECIAL_OPENING_BALANCES;
    if (Is(ITEM_PAYMENT) && m_item.GetDepositType() != DEPOSIT_TO_ACCOUNT) {
        needed = SPECIAL_UNDEPOSITED;
    }
    if (Is(ITEM_SALES_TAX) && !m_isExtended) needed = SPECIAL_SALES_TAX;
    if (needed != SPECIAL_NONE) CAccnt(needed, specialCreate, false, featurePlain);
    return Result::ok;
}

ResultCode ItemValidation::CheckAccountsAreThere() {
    const bool areRequired = m_preferences.GetRequireAccnts();
    const bool isPassedThru = m_item.GetIsPassedThru();
    if (areRequired && isPassedThru && !m_item.Has(ItemKind::stock) &&
        m_item.GetCogsAccnt().IsNotValid()) {
        return expenseAccountMissing;
    }
    if (m_item.GetPostAccnt().IsNotValid()) {
        if (areRequired && m_item.Has(ItemKind::needsAccount)) {
            return isPassedThru ? incomeAccountMissing : accountMissing;
        }
        if (Is(ITEM_FIXED_ASSET)) return assetAccountMissing;
    }
    const bool isDeposited = Is(ITEM_PAYMENT) && m_item.GetDepositType() == DEPOSIT_TO_ACCOUNT;
    const bool hasReceiver =
        m_state ? m_state->depositAccnt.IsValid() : m_item.FindReceiverOfDeposits() != 0;
    return isDeposited && !hasReceiver ? depositAccountMissing : Result::ok;
}

ResultCode ItemValidation::CheckClosedBooks(const CAbstractEdListElement* former,
                                            ResultCode refusal) {
    // Whoever has agreed once isn't asked again.
    if (!m_asks || m_mayChangeClosedBooks) return Result::ok;
    std::vector<std::pair<long, int>> moved{{QueryColumn::lineItem, m_old->GetRecNum()}};
    if (former) {
        const bool isAccount = former->GetEdListType() == EL_ACCNT;
        moved.emplace_back(isAccount ? QueryColumn::lineAccount : QueryColumn::lineVendor,
                           former->GetRecNum());
    }
    if (!HasClosedLines(moved)) return Result::ok;
    // Nobody takes back a change without being there.
    const bool isPersonThere = m_form || EdListIsRestored(m_item);
    const Util::Status asked = AskToChangeClosedBooks(isPersonThere);
    m_mayChangeClosedBooks = CItem::Succeeded(asked);
    m_item.m_edit.isToldWhy = asked.Failed() && asked.GetMessage().empty();
    return m_mayChangeClosedBooks ? Result::ok : refusal;
}

ResultCode ItemValidation::CheckStockAccounts() {
    if (!m_item.Has(ItemKind::stock)) return Result::ok;
    const bool areRequired = m_preferences.GetRequireAccnts();
    if (areRequired && m_item.GetPostAccnt().IsNotValid()) return incomeAccountMissing;
    if (m_item.GetInvAccnt().IsNotValid()) return assetAccountMissing;
    if (areRequired && m_item.GetCogsAccnt().IsNotValid()) return costAccountMissing;
    // The value of the stock would count there as so much of the other currency.
    const CCurrency& currency = m_item.GetInvAccnt().GetCurrency();
    if ((!m_old || HasChanged(&CItem::GetInvAccnt)) && currency.IsValid() &&
        !currency.IsHomeCurrency()) {
        CItem::LastFailure() =
            "Stock is valued in the home currency. Choose an asset account that is kept in it.";
        return Result::fail;
    }
    if (!HasChanged(&CItem::GetInvAccnt)) return Result::ok;
    if (IsRefused(ItemFeature::changeAssetAccount)) return assetAccountNeedsSingleUser;
    // What comes to be kept in stock brings its purchases along from wherever they are.
    return CheckClosedBooks(m_old->Has(ItemKind::stock) ? &m_old->GetInvAccnt() : nullptr,
                            Result::fail);
}

ResultCode ItemValidation::CheckAccountTypes() {
    // A payment goes where its deposit type says, whichever account it has had so far.
    const CAccnt* posted = &m_item.GetPostAccnt();
    if (Is(ITEM_PAYMENT) && m_item.GetDepositType() == DEPOSIT_TO_ACCOUNT && m_state) {
        posted = &m_state->depositAccnt;
    }
    const ResultCode result = m_item.ValidatePostingAccntType(*posted);
    if (Result::Failed(result)) return result;
    if (CItem::IsKeptForOtherUse(m_item.GetInvAccnt())) return assetAccountType;
    return m_item.CheckCogsAccntType(m_item.GetCogsAccnt());
}

ResultCode ItemValidation::AskWhetherTransactionsFollow(const AccountChange& change, bool& follow) {
    const Util::Status approved = ApproveDataEdListElement{change.action, &m_item}.ApproveAll();
    if (approved.Failed()) {
        long refusal = 0, answer = 0;
        approved.GetLongAttribute("HRESULT", refusal);
        approved.GetLongAttribute(change.attribute, answer);
        if (refusal != 0) {
            m_item.Succeeded(approved);
            return static_cast<ResultCode>(refusal);
        }
        follow = answer != 0;
        return follow ? CheckClosedBooks(&change.former) : Result::ok;
    }
    if (change.alwaysFollows) follow = true;
    if (change.alwaysFollows) return CheckClosedBooks(&change.former);
    if (!m_asks) return Result::ok;
    const BOConfirmType answer = (m_item.GetEdListConfirm()->*change.ask)(m_item.GetName());
    if (answer != confirmYes && answer != confirmNo) return change.cancelled;
    follow = answer == confirmYes;
    return follow ? CheckClosedBooks(&change.former) : Result::ok;
}

ResultCode ItemValidation::AskAboutIncomeAccount() {
    // Where the item has none any more, its transactions keep the account.
    if (Is(ITEM_PAYMENT) || !HasChanged(&CItem::GetPostAccnt) ||
        m_item.GetPostAccnt().IsNotValid()) {
        if (m_state) m_state->replacePostAccnt = false;
        return Result::ok;
    }
    if (IsRefused(ItemFeature::changeIncomeAccount)) return incomeAccountNeedsSingleUser;
    const CAccnt& former = m_old->GetPostAccnt();
    if (!m_state) return m_item.FollowsWithoutState() ? CheckClosedBooks(&former) : Result::ok;
    return AskWhetherTransactionsFollow({ItemApproval::replaceIncomeAccount, "replacePostAccnt",
                                         &EDLConfirm::ConfirmChangePostingAccnt,
                                         incomeAccountChangeDeclined, former, Is(ITEM_FIXED_ASSET)},
                                        m_state->replacePostAccnt);
}

ResultCode ItemValidation::AskAboutExpenseAccount() {
    if (!m_state) return Result::ok;
    if (!m_item.GetIsPassedThru() || m_item.Has(ItemKind::stock) ||
        !HasChanged(&CItem::GetCogsAccnt)) {
        m_state->replaceCogsAccnt = false;
        return Result::ok;
    }
    if (IsRefused(ItemFeature::changeExpenseAccount) && m_item.InUse(false)) {
        return costAccountNeedsSingleUser;
    }
    return AskWhetherTransactionsFollow(
        {ItemApproval::replaceExpenseAccount, "replaceExpAccnt",
         &EDLConfirm::ConfirmChangeCOGSAccnt, expenseAccountChangeDeclined, GetCostAccnt(*m_old)},
        m_state->replaceCogsAccnt);
}

ResultCode ItemValidation::CheckCostAccountChange() {
    if (!HasChanged(&CItem::GetCogsAccnt)) return Result::ok;
    if (IsRefused(ItemFeature::changeCostAccount) && m_item.InUse(false)) {
        return costAccountNeedsSingleUser;
    }
    return m_item.Has(ItemKind::stock)
               ? CheckClosedBooks(&m_old->GetCogsAccnt(), expenseAccountChangeDeclined)
               : Result::ok;
}

// What was paid to the former agency was owed to that one, so a person has to say what follows.
ResultCode ItemValidation::AskAboutTaxAgency() {
    if (!m_asks || !m_state || !m_old || !Is(ITEM_SALES_TAX) ||
        m_old->GetTaxAgency() == m_item.GetTaxAgency()) {
        return Result::ok;
    }
    m_state->replaceTaxAgency = false;
    if (m_item.GetTaxAgency().IsNotValid() || !m_item.ElementHasTargets()) return Result::ok;
    const BOConfirmType answer =
        m_item.GetEdListConfirm()->ConfirmChangeTaxAgency(m_item.GetName());
    if (answer != confirmYes && answer != confirmNo) return taxAgencyChangeDeclined;
    m_state->replaceTaxAgency = answer == confirmYes;
    const CName& former = m_old->GetTaxAgency();
    return m_state->replaceTaxAgency ? CheckClosedBooks(former.IsValid() ? &former : nullptr)
                                     : Result::ok;
}
