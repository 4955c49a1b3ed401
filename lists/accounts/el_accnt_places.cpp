// Where an account stands: moves within the chart, sub-accounts, what a clean-up has to keep, and
// how filters on accounts combine.
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/prefs.h"
#include "platform/companyset/multi_entity.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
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

unsigned char Refuse(int warning) {
    OVWarnMsgO(warning);
    return false;
}

bool IsApproved(CAccnt* account) {
    return ApproveDataEdListElement{ApproveDataEdListElement::move, account}
        .ApproveAll()
        .Succeeded();
}

bool HasOtherCurrency(const CAccnt& account, const CAccnt* parent) {
    return parent && parent->IsValid() && PrefGetPrefHandleRef()->GetUseMultiCurrency() &&
           !account.HasSameCurrency(*parent);
}

// The last step of both: the place is free, or the account there becomes one with this one.
unsigned char TakePlace(short view, CAccnt* account, CAccnt* parent) {
    CAccnt other(0, featurePlain);
    if (!EdListFindDuplicate(account, &other, view, nullptr, parent)) {
        if (HasOtherCurrency(*account, parent)) return Refuse(otherCurrency);
        // An account that is being edited takes its right along when it is saved, and only then.
        if (!account->IsSeparateEditMode()) UpdateBankAccntEntitlementAfterMove(account, parent);
        return true;
    }
    if (account->IsSpecial(SPECIAL_UNDEPOSITED) || other.IsSpecial(SPECIAL_UNDEPOSITED)) {
        return Refuse(undepositedStays);
    }
    if (other.GetType() != account->GetType()) return Refuse(sameNameOtherType);
    if (!account->HasSameCurrency(other)) return Refuse(sameNameOtherCurrency);
    const bool clears = account->GetAccountMergeReconInfoAction(other) == CAccnt::reconCleared;
    return OnEdListDoMerge(account->GetList(), view, account, &other,
                           clears ? mergeSameNameUnreconciles : mergeSameName);
}

}  // namespace

unsigned char AccntValidateMove(short view, CAccnt* moving, const CAccnt* target, CAccnt* parent) {
    if (!IsApproved(moving)) return false;
    const AccntTypeType type = moving->GetType();
    const ListIndex order = moving->GetList()->GetIndex();
    const int position = target->GetIndexPosition();
    const AccntTypeType next = position < 0 || position == std::ssize(*order)
                                   ? type
                                   : CAccnt((*order)[position], featurePlain).GetType();
    if (moving->GetSubLevel() != 0 && type != target->GetType()) return Refuse(ofOtherType);
    if (type < target->GetType() || type > next) return Refuse(amongOtherTypes);
    if (parent && parent->IsSpecial(SPECIAL_RETAINED_EARNINGS)) return Refuse(cantHaveSubs);
    if (moving->CheckPlace(parent) == ListResult::tooDeep) return Refuse(tooDeep);
    return TakePlace(view, moving, parent);
}

unsigned char AccntValidateSubLevel(CAccnt* account, CAccnt* parent, short view, short level) {
    if (!IsApproved(account)) return false;
    if (account->IsSubLevelTooDeep(level)) return Refuse(tooDeep);
    if (parent && parent->IsValid()) {
        if (parent->GetType() != account->GetType()) return Refuse(ofOtherType);
        if (account->IsSpecial(SPECIAL_RETAINED_EARNINGS) ||
            account->IsSpecial(SPECIAL_UNDEPOSITED)) {
            return Refuse(cantBeSub);
        }
        if (HasOtherCurrency(*account, parent)) return Refuse(otherCurrency);
        if (parent->IsSpecial(SPECIAL_RETAINED_EARNINGS)) return Refuse(cantHaveSubs);
    }
    if (account->GetType() == ACCNT_NON_POSTING) return Refuse(cantBeSub);
    if (account->AccntUsedIn1099()) return Refuse(usedIn1099);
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

unsigned char AccntUndo(const UndoInfoTag* undo) {
    if (undo->keepsNoCopy || !undo->saved) return false;
    const auto& kept = *static_cast<const CAccnt*>(undo->saved);
    // The save sees to the right to its register and to its online settings.
    const int recNum = EdListWriteBack(kept, [&](CAbstractEdListElement& element) {
        if (element.IsNotNew() || kept.GetSpecial() == SPECIAL_NONE) return;
        // Another account may have taken over its special task.
        if (CAccnt(kept.GetSpecial(), specialFind, false, featurePlain).IsValid()) {
            static_cast<CAccnt&>(element).InternalSetSpecial(SPECIAL_NONE);
        }
    });
    // A new account gets the colour of its type.
    CAccnt account(recNum, featurePlain);
    if (recNum != 0 && account.GetColor() != kept.GetColor() && account.AcquireWriteLock()) {
        if (!AllTaken({account.SetColor(kept.GetColor())}) || !account.WriteToDisk())
            EdListHandleReturn(ListResult::fail, &account, nullptr);
        account.ReleaseWriteLock();
    }
    return recNum != 0;
}

// Clean-up.

bool AccntMarkAccntRefs(const CAccnt& account, EdListPurgeTag* purge) {
    for (const CAccnt* named : {&account.GetReimbAccnt(), &account.GetServiceChargeAccnt(),
                                &account.GetInterestAccnt(), &account.GetCcPmtAccnt()}) {
        if (named->IsValid() && !AccntMarkAccntUsed(*named, purge)) return false;
    }
    const auto mark = [&](EdListTag* list, const CAbstractEdListElement& named) {
        return named.IsNotValid() || list->Send(ELMSG_PURGE_MARK_USED, 0, &named, purge) != 0;
    };
    return mark(GetNameListPtr(), account.GetCcPayee()) &&
           mark(GetProjListPtr(), account.GetServiceChargeClass()) &&
           mark(GetProjListPtr(), account.GetInterestClass()) &&
           mark(GetProjListPtr(), account.GetClassField());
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
    EdListTag* list = GetAccntListPtr();
    OVBitMapTag* used = purge[EdListListGetIDFromList(list)].used;
    const int recNum = account.GetRecNum();
    if (list->GetHeader(recNum)->GetDeleted()) {
        Util::Ops::Log(Util::Ops::warning,
                       "Account Edlist element " + std::to_string(recNum) + " already deleted");
        return true;
    }
    if (account.IsNotValid() || !used || GetBitN(used, recNum)) return true;
    SetBitN(used, recNum);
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

// Criteria whose accounts only a walk over the chart finds.
enum Criterion : int {
    cashFlow = 29,
    payroll = 33,
    banksAndUndeposited = 34,
    payablesAndSalesTax = 35,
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
        case 30:
            if (IsOneOf(other, 18, 20)) return 30;
            if (IsOneOf(other, 21, 22, 23)) return 23;
            return IsOneOf(other, 26, 27) ? 27 : 0;
        case 31:
            if (IsOneOf(other, 18, 20)) return 31;
            if (IsOneOf(other, 21, 25, 36)) return 25;
            return IsOneOf(other, 26, 28) ? 28 : 0;
        case 32:
            if (IsOneOf(other, 3, 11, 12, 13)) return 32;
            return IsOneOf(other, 14, 15) ? other : 0;
        default:
            if (IsOneOf(other, 3, 4, 5, 8)) return 8;
            return IsOneOf(other, 18, 20, 21, 25, 31) ? 25 : 0;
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
    if (IsAccount(codeB) && (IsType(codeA) || IsOneOf(codeA, 30, 31, 32, 36))) {
        return accountOfType(codeB, codeA);
    }
    if (IsAccount(codeA) && (IsType(codeB) || IsOneOf(codeB, 30, 31, 32, 36, 37, 39))) {
        return accountOfType(codeA, codeB);
    }
    if (IsSet(codeA) || IsSet(codeB)) return CombineSets(result, a, b);
    for (const int group : {30, 31, 32, 36}) {
        if (codeA == group) return answer(CommonWithGroup(group, codeB));
        if (codeB == group) return answer(CommonWithGroup(group, codeA));
    }
    if (IsType(codeA) && codeB >= 37 && codeB <= 39) {
        const int type = TypeOf(codeA);
        if (!DoAccntTypesMatch(type, TypeOf(codeB))) return 1;
        if (codeB == 39) return CombineSets(result, a, b);
        if (codeB == 38) return answer(38);
        constexpr int second = 2;
        if (DoAccntCritTypesMatch(type, TypeOf(codeB)) == second) return answer(codeB);
        if (DoAccntTypesMatch(type, ACCNT_RECEIVABLE)) return answer(7);
        return answer(14);
    }
    ErrorHandler(1341, 292, (codeA - firstChoice) << 16 | (codeB - firstChoice));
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
