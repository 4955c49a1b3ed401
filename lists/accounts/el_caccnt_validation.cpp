// What has to be right before an account is saved. A name or number that another account has
// already makes two accounts one, when they belong together.
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_accnt_objects.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/small/el_cproj.h"
#include "platform/basekit/trim.h"
#include "platform/choicebook/prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/closed_books.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/name_order.h"
#include "platform/toolbench/single_user.h"
#include "platform/toolbench/tax_ids.h"

using namespace OvEnumerations;

namespace {

const CBFunctor0 nobody;

// A check that fails means that the change can't be made in the present mode.
bool NeedsSingleUser(ASingleUserOnlyFeature::Feature feature) {
    return Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(feature));
}

bool IsReceivableOrPayable(AccntTypeType type) {
    return DoAccntTypesMatch(type, ACCNT_RECEIVABLE_AND_PAYABLE);
}

// An opening balance that was entered, and not by a transaction.
bool IsEntered(const BalType& balance) { return balance.IsNonZero() && !balance.IsNeverSet(); }

bool Declined(BOConfirmType answer) { return answer != confirmYes; }

// Its transaction can't be taken back with the account, and a year is easily mistyped.
bool AskAboutOpeningDate(DateType32 date) {
    constexpr long daysAhead = 366;
    constexpr int formTexts = 10700, isDateRight = 9;
    // No date, or one up to 366 days ahead, passes without a question; from 367 days on the user
    // is asked.
    if (!date.IsSet() || Date2JDate(date) <= Date2JDate(GetSystemDate()) + daysAhead) return true;
    const Util::TString question(GetOVListsInstance(), formTexts, isDateRight);
    Util::TString text;
    text.FormatPositional(question, DateToString(date).c_str());
    return OVConfirmMsgO("", text.c_str());
}

}  // namespace

// The order matters: the date is filled in for a balance first, and ClearDataForType then removes
// both again if the type can't have them. A failure of the base class is answered after the
// trimming, but nothing is cleared then.
ResultCode CAccnt::SetDataBeforeValidate() {
    const ResultCode result = CAbstractEdListElement::SetDataBeforeValidate();
    TrimLeadingSpaces(this);
    const std::string number(Util::Trimmed(GetNumber()));
    if (number != GetNumber()) SetNumber(number.c_str());
    if (GetBalance().IsNonZero() && GetBalDate().month == 0) SetBalDate(GetSystemDate(), nobody);
    return Result::Failed(result) ? result : ClearDataForType();
}

bool CAccnt::ChangesCurrencyInUse(const CAccnt* before) const {
    if (!before || HasSameCurrency(*before) || !IsAccountTypeMultiCurrencyCapable()) return false;
    // A part that has another currency than the account now has would have to change too, and
    // can't once it is in use.
    const auto cantFollow = [this](const CAccnt& part) {
        return !HasSameCurrency(part) && part.AccntHasTargets();
    };
    return AccntHasTargets() || AnyPart(*this, cantFollow);
}

ResultCode CAccnt::Validate(FormWinTag* form, void* editState) {
    if (!PrefGetPrefHandleRef()) return ListResult::fail;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const CAccnt* old = GetOldAccnt();
    const bool hasTransactions = AccntHasTargets();
    const ResultCode result = SetDataBeforeValidate();
    if (Result::Failed(result)) return result;
    // Has to come before the save, which replaces the name and the place that are read here.
    RememberEntitlement();

    if (const ResultCode inactive = TreeList::CheckParentIsActive(*this);
        Result::Failed(inactive)) {
        return inactive;
    }
    if (preferences.GetUseANumbers() && preferences.GetShowLowestSub() && !*GetNumber()) {
        return AccntResult::numberMissing;
    }
    const ResultCode limit = ValidateEdListWithinListLimit(GetList(), this);
    // The limit is no obstacle to an account that is in the list already.
    if (IsNew() && Result::Failed(limit)) return limit;
    if (!*GetName()) return ListResult::nameEmpty;

    CAccnt parent(GetParent().GetRecNum(), featurePlain);
    // The flag and the parent are brought into line in both directions: without a valid parent the
    // flag goes, and without the flag the parent goes. From here on a valid parent means a
    // subaccount.
    if (parent.IsNotValid()) SetIsSubAccnt(false, nobody);
    if (!GetIsSubAccnt()) parent.SetRecNum(0);
    if (parent.IsValid()) {
        if (IsSpecial(SPECIAL_RETAINED_EARNINGS) || IsSpecial(SPECIAL_UNDEPOSITED)) {
            return AccntResult::specialIsSub;
        }
        if (parent.IsSpecial(SPECIAL_RETAINED_EARNINGS)) return AccntResult::subOfRetainedEarnings;
    }
    if (IsNotNew()) {
        // Without a former copy the account is compared with itself, so its type counts as
        // unchanged and the rules about position still apply.
        const ResultCode refused = CheckStoredAccount(old ? *old : *this, parent, form);
        if (Result::Failed(refused)) return refused;
    }
    if (parent.IsValid()) {
        if (parent.IsGone()) return ListResult::noParent;
        if (IsSubLevelTooDeep(parent.GetSubLevel() + 1)) return AccntResult::tooDeep;
        if (parent.GetType() != GetType()) {
            // An account that had another type before gets it back, so that the form doesn't go on
            // with the refused one.
            return old ? TakeBackType(*old, AccntResult::parentOfOtherType)
                       : AccntResult::parentOfOtherType;
        }
    }

    if (preferences.GetUseMultiCurrency() && !IsAccountTypeMultiCurrencyCapable()) ResetCurrency();
    // The home currency may have changed since a new account got it.
    const bool isDefault =
        IsNew() && m_defaultCurrency != 0 && GetCurrency().GetRecNum() == m_defaultCurrency;
    // Another currency that was chosen for the account stays. One that is still the earlier
    // default, or none at all, is replaced.
    if (preferences.GetUseMultiCurrency() && (isDefault || GetCurrency().IsNotValid())) {
        SetDefaultCurrency();
    }
    // The former currency is put back before the refusal is answered.
    const auto refuseCurrency = [&](ResultCode code) {
        if (old) SetCurrency(old->GetCurrency(), nobody);
        return code;
    };
    if (parent.IsValid() && !HasSameCurrency(parent)) {
        return refuseCurrency(AccntResult::currencyOfParent);
    }
    if (ChangesCurrencyInUse(old)) return refuseCurrency(AccntResult::currencyOfUsed);

    if (const ResultCode refused = CheckReimbursement(form); Result::Failed(refused)) {
        return refused;
    }

    bool hasDuplicate = false;
    const ResultCode duplicate = CheckDuplicates(parent, form, hasDuplicate);
    // The flag decides, not the code: a merge that went well also ends the validation here,
    // because this account has become one with the other and is not to be saved by itself.
    if (hasDuplicate) return duplicate;

    const BalType balance = GetBalance();
    // The balance leads to a transaction on its date only if the account has none yet, so only
    // then must that date be open.
    if (balance.IsNonZero() && !hasTransactions &&
        Result::Failed(PasswordDateTransAvailable(0, GetBalDate(), GetBalDate(), form, false))) {
        return AccntResult::dateIsClosed;
    }
    // A balance that was entered can be changed only while the account is unused, and not for
    // undeposited funds or sales tax. One that stays the same passes.
    if (IsNotNew() && IsEntered(balance) && old && !(old->GetBalance() == balance)) {
        if (hasTransactions) return AccntResult::balanceOfUsed;
        if (IsSpecial(SPECIAL_UNDEPOSITED)) return AccntResult::balanceOfUndeposited;
        if (IsSalesTaxAccount()) return AccntResult::balanceOfSalesTax;
    }

    if (const ResultCode refused = CheckTaxLine(); Result::Failed(refused)) return refused;
    if (IsNotNew() && old) {
        const bool moves = old->GetParent().GetRecNum() != parent.GetRecNum();
        if (AccntUsedIn1099()) {
            if (moves) return AccntResult::moved1099;
            if (old->GetType() != GetType()) return AccntResult::type1099;
        }
        // A move takes the subaccounts along, so their use in the 1099 settings forbids it as
        // well.
        if (moves && HasChildren() && SubAccntUsedIn1099(false)) return AccntResult::moved1099;
    }

    // Unlike the checks around it, this one stops at whatever isn't plain success, also at codes
    // that aren't failures.
    if (const ResultCode refused = CheckOnline(form, editState); refused != Result::ok) {
        return refused;
    }
    if (const ResultCode refused = SmallList::AskToSave(*this, editState);
        Result::Failed(refused)) {
        return refused;
    }
    if (IsNotNew() && old && old->GetType() != GetType() && MultiUserMode() && hasTransactions) {
        return AccntResult::usedTypeNeedsSingleUser;
    }
    const bool makesOpening = IsBalSheet() && IsEntered(balance) && !hasTransactions;
    // The rate is checked in any case, but its refusal counts only if an opening transaction is to
    // be made.
    if (const ResultCode rate = CheckForeignAmount(GetCurrency(), GetExchangeRate());
        makesOpening && Result::Failed(rate)) {
        return rate;
    }
    // Without a form there is nobody to ask, and the date is accepted.
    if (form && makesOpening && !AskAboutOpeningDate(GetBalDate())) return Result::fail;
    // None is left by an account that isn't saved.
    if (IsNew() && IsBalSheet() && balance.IsNonZero()) {
        if (!preferences.GetRequireAccnts()) {
            // These objects are built for their effect and dropped at once. Adopting is off, so an
            // account that has the usual name keeps it, and the new one gets an asterisk.
            CAccnt(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain);
            CAccnt(SPECIAL_OPENING_EXPENSE, specialCreate, false, featurePlain);
        }
        // Unlike the two above, this account must exist, or the save is refused.
        if (CAccnt(SPECIAL_OPENING_BALANCES, specialCreate, false, featurePlain).IsNotValid()) {
            return AccntResult::noOpeningBalanceAccount;
        }
        // They may have got its name.
        const ResultCode taken = CheckDuplicates(parent, form, hasDuplicate);
        if (hasDuplicate) return taken;
    }
    // This is the answer of SetDataBeforeValidate, so the caller still learns what was dropped for
    // the type.
    return result;
}

// Gives the account its former type again, and what the refused one couldn't hold. Answers why.
ResultCode CAccnt::TakeBackType(const CAccnt& old, ResultCode refusal) {
    // The type comes first, as the values that follow belong to it. They were dropped by
    // ClearDataForType earlier in the same validation.
    ResultCode failure = SetType(old.GetType(), nobody);
    // Restores a value only if it is missing now and was there before, so that newly entered ones
    // stay. After the first failure the rest is skipped.
    const auto bringBack = [&](bool isDropped, const auto& set) {
        if (isDropped && !Result::Failed(failure)) failure = set();
    };
    bringBack(GetClassField().IsNotValid() && old.GetClassField().IsValid(),
              [&] { return SetClassField(old.GetClassField(), nobody); });
    bringBack(!GetIsReimb() && old.GetIsReimb(), [&] { return SetIsReimb(true, nobody); });
    bringBack(GetReimbAccnt().IsNotValid() && old.GetReimbAccnt().IsValid(),
              [&] { return SetReimbAccnt(old.GetReimbAccnt(), nobody); });
    bringBack(GetBalance().IsNeverSet() && !old.GetBalance().IsNeverSet(),
              [&] { return SetBalance(old.GetBalance(), nobody); });
    bringBack(GetBalDate() == NullDate && old.GetBalDate() != NullDate,
              [&] { return SetBalDate(old.GetBalDate(), nobody); });
    bringBack(!IsCheckReorderNumberSet() && old.IsCheckReorderNumberSet(),
              [&] { return SetCheckReorderNumber(old.GetCheckReorderNumber(), nobody); });
    bringBack(!GetOnlineEnabledQualified() && old.GetOnlineEnabledQualified(), [&] {
        // The settings themselves are still those that the bank connection keeps.
        Loaded()->onlineInfoRead = 0;
        return FirstRefusal({SetOnlineEnabled(true), SetShowOnlineTab(old.GetShowOnlineTab())});
    });
    // A setter that failed is the more urgent answer; otherwise the reason for the refusal is
    // given.
    return Result::Failed(failure) ? failure : refusal;
}

// The rules for an account that has been there before.
ResultCode CAccnt::CheckStoredAccount(const CAccnt& old, const CAccnt& parent, FormWinTag* form) {
    const AccntTypeType type = GetType(), oldType = old.GetType();
    if (parent.IsValid() && IsSharedWithOtherCompanies(*this)) {
        return AccntResult::sharedAccountIsSub;
    }
    // An account under itself or under one of its own subaccounts would make a circle, and walks
    // up the tree would not end.
    if (parent.IsValid() && (parent == *this || parent.IsDescendant(*this))) {
        return AccntResult::parentIsBelow;
    }
    if (HasChildren()) {
        // The subaccounts have the type of their parent, so it can't change while there are any.
        if (type != oldType) return TakeBackType(old, AccntResult::typeRefused);
        return parent.IsValid() && parent.GetType() != type ? AccntResult::typeRefused : Result::ok;
    }
    if (type == oldType) return Result::ok;
    if (GetSpecial() != SPECIAL_NONE) return AccntResult::typeOfSpecial;
    // Refuses both directions, into these types and out of them.
    if (IsReceivableOrPayable(type) || IsReceivableOrPayable(oldType)) {
        return AccntResult::typeFromReceivableOrPayable;
    }
    if ((oldType == ACCNT_OTHER_CURRENT_LIABILITY || oldType == ACCNT_LONG_TERM_LIABILITY) &&
        (PrefGetPrefHandleRef()->GetPrePaymentAccnt() == ElementRef(*this) ||
         checkIfOldPrepaymentAccount(GetRecNum()))) {
        return AccntResult::typeOfPrepaymentAccount;
    }
    // CheckReimbursement demands an income account for reimbursements, so one that is used for
    // them must remain one.
    if (oldType == ACCNT_INCOME && ReceivesReimbursements()) return AccntResult::reimbIsNoIncome;
    // The user is asked last, when no rule forbids the change.
    return AskAboutStatements(oldType, form);
}

// A statement has the account among those of its type, also for past years.
ResultCode CAccnt::AskAboutStatements(AccntTypeType oldType, FormWinTag* form) {
    constexpr int becomesProfitOrLoss = 2050, changesClosedStatements = 2051;
    const bool isRestored = EdListIsRestored(*this);
    const std::string type = Text(Strings::accountTypes, GetType());
    // Lines in a closed period come first: their statements change with whatever type is chosen. A
    // restored account counts as having somebody there to ask, even without a form.
    if (HasClosedLines({{QueryColumn::lineAccount, GetRecNum()}})) {
        const std::string question = Text(Strings::refusals, changesClosedStatements, type);
        return Succeeded(AskToChangeClosedBooks(form || isRestored, question)) ? Result::ok
                                                                               : Result::fail;
    }
    // Below, only a change from the balance sheet to profit and loss is left, and not for a
    // restored account.
    if (isRestored || DoAccntTypesMatch(oldType, ACCNT_PROFIT_AND_LOSS) ||
        !DoAccntTypesMatch(GetType(), ACCNT_PROFIT_AND_LOSS) ||
        ApproveAccountTypeChangeRestriction().ApproveAll().Failed()) {
        return Result::ok;
    }
    if (!form) return AccntResult::typeRefused;
    // An account without transactions has no past figures that could move, so nothing is asked.
    return !AccntHasTargets() ||
                   OVConfirmMsgO("", Text(Strings::refusals, becomesProfitOrLoss, type).c_str())
               ? Result::ok
               : Result::fail;
}

ResultCode CAccnt::CheckReimbursement(FormWinTag* form) {
    const CAccnt* old = GetOldAccnt();
    const CAccnt& account = GetReimbAccnt();
    // Switching reimbursement on or off, or naming another valid account, needs single-user mode.
    // Leaving the account empty doesn't count as naming another.
    if (IsNotNew() && old &&
        (old->GetIsReimb() != GetIsReimb() ||
         (account.IsValid() && !(old->GetReimbAccnt() == account))) &&
        NeedsSingleUser(ASingleUserOnlyFeature::changeReimbursement)) {
        return AccntResult::reimbNeedsSingleUser;
    }
    if (GetIsReimb()) {
        if (account.IsNotValid()) return AccntResult::reimbMissing;
        if (account.GetType() != ACCNT_INCOME) return AccntResult::reimbIsNoIncome;
        // An income account can take the reimbursements of one account only. This account itself
        // is left out, or saving it again would be refused.
        const bool isShared = AnyNaming<CAccnt>(account, [&](const CAccnt& other) {
            return !(other == *this) && other.GetReimbAccnt() == account;
        });
        if (isShared) return AccntResult::reimbShared;
    }
    const bool isPersonThere = form || EdListIsRestored(*this);
    return IsNew() || !old || !MovesClosedReimbursements(*old) ||
                   Succeeded(AskToChangeClosedBooks(isPersonThere))
               ? Result::ok
               : Result::fail;
}

// Another account with the number or the name. An account in the file becomes one with it, and
// the outcome of that is the outcome of the save.
ResultCode CAccnt::CheckDuplicates(const CAccnt& parent, FormWinTag* form, bool& hasDuplicate) {
    CAccnt other(0, featurePlain);
    // The number is looked at before the name, so if both are taken, the number decides what
    // happens.
    if (*GetNumber()) {
        const ListIndex order = GetList()->GetIndex(indexNumber);
        // Positions count from 1, and 0 means not found: position 5 is entry 4 of the index. Equal
        // numbers stand next to each other, so the walk ends at the first different one.
        for (int at = AccountSearchIndex(GetNumber());
             at > 0 && at <= static_cast<int>(order->size()); ++at) {
            other.SetRecNum((*order)[at - 1]);
            if (StrCompare(other.GetNumber(), GetNumber()) != 0) break;
            if (other == *this) continue;
            hasDuplicate = true;
            // A new account has nothing to merge, and accounts of different types can't become
            // one. Both are told that the number is taken.
            if (IsNew() || other.GetType() != GetType()) return AccntResult::numberExists;
            const ResultCode merged =
                MergeInto(other, mergeSameNumber, mergeSameNumberUnreconciles);
            // The clash was over the number, so a refusal that speaks of the name is turned into
            // one about the number.
            return merged == ListResult::nameExists ? AccntResult::numberExists : merged;
        }
    }
    hasDuplicate =
        EdListFindDuplicate(this, &other, 0, nullptr, parent.IsValid() ? &parent : nullptr);
    if (!hasDuplicate) return Result::ok;
    if (IsNew()) return ELCheckDuplicateOrPendingDelete(this, &other, form);
    if (other.GetType() != GetType()) return AccntResult::nameOfOtherType;
    return MergeInto(other, mergeSameName, mergeSameNameUnreconciles);
}

// The refusals come before the question, so that nobody agrees to a merge that isn't possible.
ResultCode CAccnt::MergeInto(CAccnt& other, _BOEDLConfirmMergeType question,
                             _BOEDLConfirmMergeType questionAboutCleared) {
    if (!HasSameCurrency(other)) return AccntResult::nameInOtherCurrency;
    if (IsSpecial(SPECIAL_UNDEPOSITED) || other.IsSpecial(SPECIAL_UNDEPOSITED)) {
        return AccntResult::undepositedMerged;
    }
    // In server mode the merge has to be allowed beforehand through m_mayMerge.
    if (IsServerMode(true) && !m_mayMerge) return AccntResult::mergeNotAsked;
    // If the merge clears reconciliation information, the user gets the other question, which goes
    // with that.
    const bool clears = GetAccountMergeReconInfoAction(other) == reconCleared;
    const ResultCode merged = EdListDoMerge(
        GetList(), 0, this, &other, static_cast<short>(clears ? questionAboutCleared : question));
    // Noted only after a merge that succeeded, for the account that remains.
    if (!Result::Failed(merged)) NoteCheckOrder(other);
    return merged;
}

ResultCode CAccnt::CheckTaxLine() {
    if (!IsIncomeTaxOn()) return Result::ok;
    const short line = GetTaxLineID();
    // Retained earnings normally have no tax line. Another one is allowed if the user confirms it,
    // and then still has to fit the type.
    if (IsSpecial(SPECIAL_RETAINED_EARNINGS) && line != taxLineUnassigned &&
        line != taxLineNotTaxed &&
        Declined(GetEdListConfirm()->Ask(EDLConfirm::retEarningsIncomeTax))) {
        return AccntResult::retainedEarningsTaxLine;
    }
    if (GetTaxIDPtr()->Compatible(line, GetType()) ||
        ApproveIncompatibleTaxLineCheck().ApproveAll().Failed()) {
        return Result::ok;
    }
    return Declined(GetEdListConfirm()->Ask(EDLConfirm::incomeTaxTypeMismatch))
               ? AccntResult::taxLineOfOtherType
               : Result::ok;
}

ResultCode CAccnt::OverrideRetEarningsWarning() {
    // Makes yes the default answer to both questions that CheckTaxLine asks.
    GetEdListConfirm()->SetDefaultRetEarningsIncomeTax(confirmYes);
    GetEdListConfirm()->SetDefaultIncomeTaxTypeMismatch(confirmYes);
    return Result::ok;
}

ResultCode CAccnt::ValidateType(AccntTypeType type) {
    // The new type isn't set yet when this is asked, so the account still gives the old one.
    const AccntTypeType stored = GetType();
    if (IsNew() || type == stored) return Result::ok;
    // Refuses the way into these types here. The way out of them is refused by CheckStoredAccount
    // at the save.
    if (IsReceivableOrPayable(type)) return AccntResult::typeToReceivableOrPayable;
    if (GetIsSubAccnt() && HasAParent() && GetParent().GetType() != type) {
        return AccntResult::typeOfParent;
    }
    // A change between the balance sheet and profit and loss needs single-user mode even if the
    // account is unused. Within either side, only use makes it necessary.
    if (IsBalSheet(type) != IsBalSheet(stored) &&
        NeedsSingleUser(ASingleUserOnlyFeature::switchBalanceSheetType)) {
        return AccntResult::typeNeedsSingleUser;
    }
    if (ElementOrSubsHaveTargets(*this) &&
        NeedsSingleUser(ASingleUserOnlyFeature::changeTypeOfUsedAccount)) {
        return AccntResult::usedTypeNeedsSingleUser;
    }
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    // The discount account is bound to its type only while discounts are applied automatically.
    return preferences.GetAutoDiscInPayBills() &&
                   preferences.GetDefaultPurchDiscountAccnt() == ElementRef(*this)
               ? AccntResult::typeOfDiscountAccount
               : Result::ok;
}

ResultCode CAccnt::OnValidateType(AccntTypeType type) {
    constexpr int onlineTabIsShown = 1742;
    const ResultCode result = ValidateType(type);
    // The rules come first, so the warning about the online tab is shown only for a change that
    // would otherwise be allowed.
    if (Result::Failed(result) || !GetShowOnlineTab() || type == GetType()) return result;
    OVWarnMsgO3(onlineTabIsShown);
    return Result::fail;
}

void CAccnt::TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) {
    using namespace AccntForm;
    constexpr short selectAll = 2;
    if (!form) return;
    if (result == AccntResult::taxLineOfOtherType) FormWinSelectObj(form, taxLineField, selectAll);
    if (result == AccntResult::currencyOfParent) FormWinSelectObj(form, parentField, selectAll);
    // The account may have its former type again.
    if (result == AccntResult::typeRefused || result == AccntResult::parentOfOtherType) {
        AccntFormSetupForType(form, *this);
    }
}

// What an account of the type can't have is dropped. The answer tells what was dropped last.
ResultCode CAccnt::ClearDataForType() {
    constexpr ResultCode balanceDropped = 0x40A0A, dateDropped = 0x40A0B, reimbDropped = 0x40A0C,
                         reorderNumberDropped = 0x40A0D;
    const AccntTypeType type = GetType();
    ResultCode result = Result::ok;
    // The setter has already run when this is called, so later values are dropped even after a
    // failure. The first failure is what gets answered.
    const auto drop = [&](ResultCode set, ResultCode dropped) {
        if (!Result::Failed(result)) result = Result::Failed(set) ? set : dropped;
    };
    // An income account with a balance and a date loses both, and the answer is dateDropped, as
    // the date goes last.
    if (!IsBalSheet(type) && type != ACCNT_NON_POSTING) {
        if (IsEntered(GetBalance())) drop(SetBalance(neverEntered, nobody), balanceDropped);
        if (GetBalDate() != NullDate) drop(SetBalDate(NullDate, nobody), dateDropped);
    }
    if (!DoAccntTypesMatch(type, ACCNT_ALL_EXPENSES)) {
        if (GetReimbAccnt().IsValid()) {
            drop(SetReimbAccnt(CAccnt(0, featurePlain), nobody), reimbDropped);
        }
        // Passing the present result leaves the answer as it was: the flag goes without being
        // reported.
        if (GetIsReimb()) drop(SetIsReimb(false, nobody), result);
    }
    if (!DoAccntTypesMatch(type, ACCNT_PROFIT_AND_LOSS) && GetClassField().IsValid()) {
        drop(SetClassField(CClass(0, featurePlain), nobody), result);
    }
    if (type != ACCNT_BANK && IsCheckReorderNumberSet()) {
        drop(SetCheckReorderNumber(Util::TString(), nobody), reorderNumberDropped);
    }
    return result;
}
