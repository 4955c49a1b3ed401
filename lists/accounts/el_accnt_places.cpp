// Where an account stands: moves within the chart, sub-accounts, what a clean-up has to keep, and
// how filters on accounts combine.
#include "frame/move_checks.h"
#include "frame/purge.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/companyset/multi_entity.h"
#include "platform/confirmkit/confirm.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/bit_map.h"
#include "platform/toolbench/errors.h"

using namespace OvEnumerations;

namespace {

// Warnings, by their numbers.
constexpr int ofOtherType = 90, amongOtherTypes = 91, tooDeep = 152, sameNameOtherType = 247,
              cantBeSub = 269, cantHaveSubs = 270, undepositedStays = 288, usedIn1099 = 675,
              noSubsHere = 1670, otherCurrency = 2001, sameNameOtherCurrency = 2002;

bool HasOtherCurrency(const CAccnt& account, const CAccnt* parent) {
    return parent && parent->IsValid() && UsesCurrencies() && !account.HasSameCurrency(*parent);
}

// The last step of both: the place is free, or the account there becomes one with this one.
unsigned char TakePlace(short view, CAccnt* account, CAccnt* parent) {
    CAccnt other(0, featurePlain);
    if (!EdListFindDuplicate(account, &other, view, nullptr, parent)) {
        if (HasOtherCurrency(*account, parent)) return RefuseMove(otherCurrency);
        // An account that is being edited takes its right along when it is saved, and only then.
        if (!account->IsSeparateEditMode()) UpdateBankAccntEntitlementAfterMove(account, parent);
        return true;
    }
    if (account->IsSpecial(SPECIAL_UNDEPOSITED) || other.IsSpecial(SPECIAL_UNDEPOSITED)) {
        return RefuseMove(undepositedStays);
    }
    if (other.GetType() != account->GetType()) return RefuseMove(sameNameOtherType);
    if (!account->HasSameCurrency(other)) return RefuseMove(sameNameOtherCurrency);
    const bool clears = account->GetAccountMergeReconInfoAction(other) == CAccnt::reconCleared;
    return OnEdListDoMerge(account->GetList(), view, account, &other,
                           clears ? mergeSameNameUnreconciles : mergeSameName);
}

}  // namespace

unsigned char AccntValidateMove(short view, CAccnt* moving, const CAccnt* target, CAccnt* parent) {
    if (!IsMoveApproved(*moving)) return false;
    const AccntTypeType type = moving->GetType();
    const ListIndex order = moving->GetList()->GetIndex();
    const int position = target->GetIndexPosition();
    const AccntTypeType next = position < 0 || position == std::ssize(*order)
                                   ? type
                                   : CAccnt((*order)[position], featurePlain).GetType();
    if (moving->GetSubLevel() != 0 && type != target->GetType()) return RefuseMove(ofOtherType);
    if (type < target->GetType() || type > next) return RefuseMove(amongOtherTypes);
    if (parent && parent->IsSpecial(SPECIAL_RETAINED_EARNINGS)) return RefuseMove(cantHaveSubs);
    if (parent && parent->IsValid() && type == ACCNT_NON_POSTING) return RefuseMove(cantBeSub);
    if (moving->CheckPlace(parent) == ListResult::tooDeep) return RefuseMove(tooDeep);
    return TakePlace(view, moving, parent);
}

unsigned char AccntValidateSubLevel(CAccnt* account, CAccnt* parent, short view, short level) {
    if (!IsMoveApproved(*account)) return false;
    if (account->IsSubLevelTooDeep(level)) return RefuseMove(tooDeep);
    if (parent && parent->IsValid()) {
        if (parent->GetType() != account->GetType()) return RefuseMove(ofOtherType);
        if (account->IsSpecial(SPECIAL_RETAINED_EARNINGS) ||
            account->IsSpecial(SPECIAL_UNDEPOSITED)) {
            return RefuseMove(cantBeSub);
        }
        if (HasOtherCurrency(*account, parent)) return RefuseMove(otherCurrency);
        if (parent->IsSpecial(SPECIAL_RETAINED_EARNINGS)) return RefuseMove(cantHaveSubs);
    }
    if (account->GetType() == ACCNT_NON_POSTING) return RefuseMove(cantBeSub);
    if (account->AccntUsedIn1099()) return RefuseMove(usedIn1099);
    if (account->SubAccntUsedIn1099(true)) return false;
    return TakePlace(view, account, parent);
}

void AddSubToAccnt(EdListTag* pEdList, CAccnt* pcParent) {
    constexpr short deepest = 4;
    if (!Util::Ops::Verify(pcParent != nullptr, "pcParent != NULL") ||
        !Util::Ops::Verify(pEdList != nullptr, "pEdList != NULL")) {
        return;
    }
    long reason = 0;
    if (!pcParent->CanElementHaveSubs(reason)) {
        OVWarnMsgO3(noSubsHere);
    } else if (pcParent->GetSubLevel() >= deepest) {
        OVWarnMsgO3(tooDeep);
    } else {
        EdListDoEdit(pEdList, pcParent->GetView(), 0, nullptr, pcParent);
    }
}

SavedAccnt::SavedAccnt(int recNum) : account(recNum, featureFreshCopy) {
    account.TakeOverOnlineInfo();
    account.GetAttributeContainer().Read().LogFailure();
    deniedUsers = Gatekeep::GetThePermissionManager().GetDeniedUsers(recNum);
    names.LoadByAccount(recNum).LogFailure();
    AnyPart(account, [this](const CAccnt& part) {
        namesOfParts[part.GetRecNum()].LoadByAccount(part.GetRecNum()).LogFailure();
        return false;
    });
}

unsigned char AccntUndo(const UndoInfoTag* undo) {
    if (undo->keepsNoCopy || !undo->saved) return false;
    const auto& saved = *static_cast<const SavedAccnt*>(undo->saved);
    const CAccnt& kept = saved.account;
    const bool wasTakenAway = kept.IsGone() || CAccnt(undo->recNum, featurePlain).GetIsHidden();
    // The save sees to the right to its register and to its online settings.
    const int recNum = EdListWriteBack(kept, [&](CAbstractEdListElement& element) {
        auto& account = static_cast<CAccnt&>(element);
        // One that is still there has kept its denials, and what was granted since.
        if (element.IsNotNew()) return;
        account.SetDeniedUsers(saved.deniedUsers);
        if (kept.GetSpecial() == SPECIAL_NONE) return;
        // Another account may have taken over its special task.
        const CAccnt playing(kept.GetSpecial(), specialFind, &kept.GetCurrency(), false,
                             featurePlain);
        if (playing.IsSpecial(kept.GetSpecial())) {
            account.InternalSetSpecial(SPECIAL_NONE);
        }
    });
    // A new account gets the colour of its type.
    CAccnt account(recNum, featurePlain);
    if (recNum != 0 && account.GetColor() != kept.GetColor() && account.AcquireWriteLock()) {
        if (!AllTaken({account.SetColor(kept.GetColor())}) || !account.WriteToDisk())
            EdListHandleReturn(ListResult::fail, &account, nullptr);
        account.ReleaseWriteLock();
    }
    if (recNum == 0 || !wasTakenAway || account.GetIsHidden()) return recNum != 0;
    saved.names.GiveTo(recNum).LogFailure();
    for (const auto& [part, names] : saved.namesOfParts) {
        if (!CAccnt(part, featurePlain).GetIsHidden()) names.GiveTo(part).LogFailure();
    }
    return true;
}

// Clean-up.

bool AccntMarkAccntRefs(const CAccnt& account, EdListPurgeTag* purge) {
    for (const CAccnt* named : {&account.GetReimbAccnt(), &account.GetServiceChargeAccnt(),
                                &account.GetInterestAccnt(), &account.GetCcPmtAccnt()}) {
        if (named->IsValid() && !AccntMarkAccntUsed(*named, purge)) return false;
    }
    return ListPurge::MarkAllUsed(purge, account.GetCcPayee(), account.GetServiceChargeClass(),
                                  account.GetInterestClass(), account.GetClassField());
}

namespace {

template <class Visit>
bool ForEachAccount(Visit visit) {
    CAccnt account(0, featurePlain);
    EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
    for (bool more = walk.First(); more; more = walk.Next()) {
        if (!visit(account)) return false;
    }
    return true;
}

}  // namespace

bool AccntMarkAccntUsed(const CAccnt& account, EdListPurgeTag* purge) {
    if (!ListPurge::NoteFirstUse(account, purge, "Account")) return true;
    return (!account.HasAParent() || AccntMarkAccntUsed(account.GetParent(), purge)) &&
           AccntMarkAccntRefs(account, purge);
}

bool AccntMarkReferencedUsed(EdListPurgeTag* purge) {
    if (!purge[EdListListGetIDFromList(GetAccntListPtr())].takesPart &&
        !ForEachAccount(
            [&](const CAccnt& account) { return AccntMarkAccntRefs(account, purge); })) {
        return false;
    }
    return ForEachAccount([&](const CAccnt& account) {
        const bool stays =
            OVBAnyEmailForAccnt(account, 5) || MultiEntityDBManager::HasAnyMatchingAccRecords(
                                                   account.GetRecNum(), account.GetRecNum());
        return !stays || AccntMarkAccntUsed(account, purge);
    });
}

// Filters.

namespace {

// Criteria that choose a type of account, or a group of types.
enum TypeCriterion : int {
    balanceSheet = 3,
    assets = 4,
    takesDeposits = 5,
    receivable = accntReceivable,
    otherCurrentAsset = 8,
    liabilitiesAndEquity = 11,
    liabilities = 12,
    currentLiabilities = 13,
    payable = 14,
    creditCard = 15,
    withoutBalance = 18,
    profitAndLoss = 20,
    ordinaryProfitAndLoss = 21,
    grossProfit = 22,
    income = 23,
    expense = 25,
    otherProfitAndLoss = 26,
    otherIncome = 27,
    otherExpense = 28,
    allIncome = 30,
    allExpenses = 31,
    owedToSuppliers = 32,
    purchases = 36,
    receivableAndPayable = 37,
    nonPosting = 38,
    paysVendors = 39,
};

// Criteria whose accounts only a walk over the chart finds.
enum Criterion : int {
    cashFlow = 29,
    payroll = 33,
    banksAndUndeposited = 34,
    payablesAndSalesTax = accntPayablesAndSalesTax,
};

// Single accounts come after all choices.
constexpr int firstChoice = 3, firstAccount = 41, accountOffset = 40;

bool IsSet(int code) {
    return code == cashFlow || (code >= payroll && code <= payablesAndSalesTax);
}
bool IsType(int code) { return code < cashFlow; }
bool IsAccount(int code) { return code >= firstAccount; }
CAccnt AccountOf(int code) { return CAccnt(code - accountOffset, featurePlain); }
int TypeOf(int code) { return AccntCritTypeToAccntType(code - firstChoice); }

bool IsOneOf(int code, auto... codes) { return ((code == codes) || ...); }

// What a group of types across the usual ones has in common with another choice; 0 for nothing.
int CommonWithGroup(int group, int other) {
    switch (group) {
        case allIncome:
            if (IsOneOf(other, withoutBalance, profitAndLoss)) return allIncome;
            if (IsOneOf(other, ordinaryProfitAndLoss, grossProfit, income)) return income;
            return IsOneOf(other, otherProfitAndLoss, otherIncome) ? otherIncome : 0;
        case allExpenses:
            if (IsOneOf(other, withoutBalance, profitAndLoss)) return allExpenses;
            if (IsOneOf(other, ordinaryProfitAndLoss, expense, purchases)) return expense;
            return IsOneOf(other, otherProfitAndLoss, otherExpense) ? otherExpense : 0;
        case owedToSuppliers:
            if (IsOneOf(other, balanceSheet, liabilitiesAndEquity, liabilities, currentLiabilities))
                return owedToSuppliers;
            return IsOneOf(other, payable, creditCard) ? other : 0;
        default:
            if (IsOneOf(other, balanceSheet, assets, takesDeposits, otherCurrentAsset))
                return otherCurrentAsset;
            return IsOneOf(other, withoutBalance, profitAndLoss, ordinaryProfitAndLoss, expense,
                           allExpenses)
                       ? expense
                       : 0;
    }
}

short CombineSets(EdListCritTag* result, const EdListCritTag* a, const EdListCritTag* b) {
    return EdListCritAndBits(GetAccntListPtr(), 0, result, a, b) ? 0 : 1;
}

}  // namespace

short AccntHandleCritAnd(EdListCritTag* result, const EdListCritTag* a, const EdListCritTag* b) {
    const int codeA = a->code, codeB = b->code;
    const auto answer = [&](int code) -> short {
        if (code == 0) return 1;
        result->code = code;
        return 0;
    };
    if (codeA == codeB) return answer(codeA);
    if (IsType(codeA) && IsType(codeB)) {
        switch (DoAccntCritTypesMatch(TypeOf(codeA), TypeOf(codeB))) {
            case 0:
                return 1;
            case 1:
                return answer(codeA);
            case 2:
                return answer(codeB);
            default:
                return 0;
        }
    }
    if (IsAccount(codeA) && IsAccount(codeB)) {
        return answer(TreeList::CombineCriteria(*a, AccountOf(codeA), *b, AccountOf(codeB)));
    }
    const auto accountOfType = [&](int account, int type) {
        return answer(DoAccntTypesMatch(AccountOf(account).GetType(), TypeOf(type)) ? account : 0);
    };
    if (IsAccount(codeB) &&
        (IsType(codeA) || IsOneOf(codeA, allIncome, allExpenses, owedToSuppliers, purchases))) {
        return accountOfType(codeB, codeA);
    }
    if (IsAccount(codeA) &&
        (IsType(codeB) || IsOneOf(codeB, allIncome, allExpenses, owedToSuppliers, purchases,
                                  receivableAndPayable, paysVendors))) {
        return accountOfType(codeA, codeB);
    }
    if (IsSet(codeA) || IsSet(codeB)) return CombineSets(result, a, b);
    for (const int group : {allIncome, allExpenses, owedToSuppliers, purchases}) {
        if (codeA == group) return answer(CommonWithGroup(group, codeB));
        if (codeB == group) return answer(CommonWithGroup(group, codeA));
    }
    if (IsType(codeA) && codeB >= receivableAndPayable && codeB <= paysVendors) {
        const int type = TypeOf(codeA);
        if (!DoAccntTypesMatch(type, TypeOf(codeB))) return 1;
        if (codeB == paysVendors) return CombineSets(result, a, b);
        if (codeB == nonPosting) return answer(nonPosting);
        constexpr int second = 2;
        if (DoAccntCritTypesMatch(type, TypeOf(codeB)) == second) return answer(codeB);
        if (DoAccntTypesMatch(type, ACCNT_RECEIVABLE)) return answer(receivable);
        return answer(payable);
    }
    constexpr int errors = 1341, notCombined = 292;
    ErrorHandler(errors, notCombined, (codeA - firstChoice) << 16 | (codeB - firstChoice));
    return 1;
}

void AccntFillCritBits(OVBitMapTag* bits, const EdListCritTag* criterion) {
    const int code = criterion->code;
    ForEachAccount([&](const CAccnt& account) {
        const AccntTypeType type = account.GetType();
        const auto is = [&](auto... kinds) { return (account.IsSpecial(kinds) || ...); };
        bool fulfils = false;
        switch (code) {
            case cashFlow:
                fulfils = type == ACCNT_BANK || is(SPECIAL_UNDEPOSITED);
                break;
            case payroll:
                fulfils = is(SPECIAL_PAYROLL_LIABILITIES, SPECIAL_PAYROLL_EXPENSES,
                             SPECIAL_DIRECT_DEPOSITS);
                break;
            case banksAndUndeposited:
                fulfils = type == ACCNT_BANK || is(SPECIAL_UNDEPOSITED);
                break;
            case payablesAndSalesTax:
                fulfils = type == ACCNT_PAYABLE || account.IsSalesTaxAccount();
                break;
            default:
                fulfils = IsAccount(code)
                              ? account.GetRecNum() == code - accountOffset ||
                                    (!(criterion->flags & EdListCritTag::withoutParts) &&
                                     account.IsDescendant(AccountOf(code)))
                              : DoAccntTypesMatch(type, TypeOf(code));
        }
        if (fulfils) SetBitN(bits, account.GetRecNum());
        return true;
    });
}
