// Where a name may be moved, and which names a purge deletes.
#include <algorithm>
#include <optional>

#include "frame/move_checks.h"
#include "frame/purge.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/home_currency.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/basekit/codepage.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/employee_pay_items.h"

using namespace OvEnumerations;

// -- Places

namespace {

// Some of these numbers go to RefuseMove as they are, while others are first turned into text with
// Text. chooseAnother is never shown by itself: it is filled into nameOfOtherType as its last
// part.
enum Warning : int {
    onlyCustomersHaveJobs = 44,
    amongOtherType = 77,
    tooDeep = 151,
    chooseAnother = 874,
    nameOfOtherType = 1453,
    duplicateInOtherCurrency = 2002,
    parentInOtherCurrency = 2006,
    noHomeCurrency = 3150,
};

std::string LowerCase(std::string text) {
    std::ranges::transform(text, text.begin(), CodePage::ToLower);
    return text;
}

// The checks that both kinds of move share. True means that the caller's move may go on. False
// means that it must not, either because it was refused or because a merge has taken its place. A
// null parent skips the checks of the parent, but not those of a duplicate and of the root.
bool MayLieBelow(CName& name, const CName* parent, short view) {
    constexpr int thisName = 5;
    const bool usesCurrencies = UsesCurrencies();
    // A name that already exists below the new parent ends the move in every case: another type or
    // currency is refused, and anything else is handed over to the merge.
    if (CName duplicate(featurePlain); EdListFindDuplicate(&name, &duplicate, 0, nullptr, parent)) {
        if (duplicate.GetType() != name.GetType()) {
            char title[256] = "";
            name.GetList()->Send(ELMSG_GET_LIST_TITLE, duplicate.GetView(), title);
            return RefuseMove(Text(Strings::refusals, nameOfOtherType,
                                   Text(Strings::phrases, thisName), title,
                                   Text(Strings::refusals, chooseAnother))
                                  .c_str());
        }
        if (usesCurrencies && !AreSameCurrency(duplicate.GetCurrency(), name.GetCurrency())) {
            return RefuseMove(duplicateInOtherCurrency);
        }
        // The merge is asked for instead of the move, so the answer is false although nothing was
        // refused. The type and the currency have to be compared before this.
        OnEdListDoMerge(name.GetList(), view, &name, &duplicate, mergeSameName);
        return false;
    }
    if (parent && parent->IsValid()) {
        // This comes before the comparison below, which needs a currency on the parent's side: 0
        // means that neither its own nor the home currency is there.
        if (usesCurrencies && OrHomeCurrency(parent->GetCurrency().GetRecNum()) == 0) {
            return RefuseMove(Text(Strings::refusals, noHomeCurrency).c_str());
        }
        if (usesCurrencies && !AreSameCurrency(parent->GetCurrency(), name.GetCurrency())) {
            return RefuseMove(parentInOtherCurrency);
        }
        if (!parent->CanAddAJob(true)) return false;
    }
    return NameValidateRootDep(&name, parent);
}

}  // namespace

// The type is compared with that of the target, since newParent may be null. The depth is checked
// before MayLieBelow, because that may start a merge, which must not happen for a move that is
// refused anyway.
unsigned char NameValidateMove(short view, CName* moved, const CName* target,
                               const CName* newParent) {
    if (!IsMoveApproved(*moved)) return false;
    if (moved->GetType() != target->GetType()) {
        return RefuseMove(Text(Strings::refusals, amongOtherType,
                               LowerCase(Text(Strings::nameTypes, moved->GetType())),
                               LowerCase(Text(Strings::nameTypesInPlural, target->GetType())))
                              .c_str());
    }
    // Its jobs move with it.
    if (moved->CheckPlace(newParent) == ListResult::tooDeep) return RefuseMove(tooDeep);
    return MayLieBelow(*moved, newParent, view);
}

// There is no target to compare types with here, so the type itself decides: only customers can
// have levels. The depth is judged by the level asked for, and what remains is the same as for
// NameValidateMove.
unsigned char NameValidateSubLevel(CName* element, const CName* newParent, short view,
                                   short level) {
    if (!IsMoveApproved(*element)) return false;
    if (element->GetType() != NAME_CUSTOMER) {
        return RefuseMove(Text(Strings::refusals, onlyCustomersHaveJobs,
                               LowerCase(Text(Strings::nameTypesInPlural, element->GetType())))
                              .c_str());
    }
    if (element->IsSubLevelTooDeep(level)) return RefuseMove(tooDeep);
    return MayLieBelow(*element, newParent, view);
}

// Keeps a customer or job within its tree while it, or a job below it, has something that depends
// on the root. Moves that keep the same root pass at once. With a null newParent there is no root
// to compare, so the dependencies are counted.
bool NameValidateRootDep(const CName* moved, const CName* newParent) {
    constexpr int isBound = 1205, hasBoundJob = 1206;
    const CName& root = moved->GetParentRoot();
    if (moved->GetType() != NAME_CUSTOMER || (newParent && newParent->GetParentRoot() == root)) {
        return true;
    }
    // The name's own count is asked first, because it also chooses the message. With 2 of its own
    // the text is 1205. With none of its own but 3 in a job below, the sum is 3 and the text is
    // 1206.
    const bool dependsItself = moved->GetRootDependencyCount() > 0;
    if (!dependsItself && CountSubtreeRootDependencies(moved) == 0) return true;
    return RefuseMove(
        Text(Strings::moreRefusals, dependsItself ? isBound : hasBoundJob, root.GetName()).c_str());
}

// The element's own count is added only if it is a job. A job with 1 whose jobs have 0 and 3 gives
// 4, while a customer at the top with the same jobs gives 3. Invalid elements and other types give
// 0.
int CountSubtreeRootDependencies(const CName* element) {
    if (element->IsNotValid() || element->GetType() != NAME_CUSTOMER) return 0;
    int count = element->IsJob() ? element->GetRootDependencyCount() : 0;
    AnyPart(*element, [&](const CName& job) {
        count += job.GetRootDependencyCount();
        // False keeps AnyPart going, so that each job is added to the sum.
        return false;
    });
    return count;
}

// -- Purge

namespace {

// The purge data are an array indexed by list, so callers must pass its start and not the entry of
// one list.
EdListPurgeTag& OfNames(EdListPurgeTag* purge) {
    return purge[EdListListGetIDFromList(GetNameListPtr())];
}

// The options hold one bit for each type: 5, which is binary 101, chooses the types 0 and 2. The
// comparison with NAME_OTHER comes first, so that a larger type is never used as a shift.
bool IsChosen(const CName& name, EdListPurgeTag* purge) {
    return name.GetType() <= NAME_OTHER && (OfNames(purge).options >> name.GetType() & 1);
}

// The type is checked before the cast, as only an employee has payroll data to ask.
bool IsStillEmployed(const CName& name) {
    return name.GetType() == NAME_EMPLOYEE &&
           !OVPEmpHasBeenReleased(CPayrollEmployee::DownCast(name).Payroll());
}

}  // namespace

// False means that marking has failed. A name noted before is a success and goes no further, which
// also ends a chain of references that leads back to it. The parent is marked too, so that a used
// job keeps the customer above it.
unsigned char NameMarkNameUsed(const CName& name, EdListPurgeTag* purge) {
    if (!ListPurge::NoteFirstUse(name, purge, "Name")) return true;
    if (!ListPurge::MarkUsed(purge, name.GetParent()) || !NameMarkReferencesUsed(&name, purge)) {
        return false;
    }
    if (CSalesRep rep(0, featurePlain); name.FindAssociatedSalesRep(&rep)) SRepMarkUsed(rep, purge);
    return true;
}

bool NameMarkReferencesUsed(const CName* name, EdListPurgeTag* purge) {
    switch (name->GetType()) {
        case NAME_CUSTOMER:
            return ListPurge::MarkAllUsed(purge, name->GetTerms(), name->GetClassField(),
                                          name->GetCustType(), name->GetRep(), name->GetJobType());
        case NAME_VENDOR:
            return ListPurge::MarkAllUsed(purge, name->GetTerms(), name->GetClassField(),
                                          name->GetVendType(), name->GetPrefillAccount1(),
                                          name->GetPrefillAccount2(), name->GetPrefillAccount3());
        case NAME_EMPLOYEE:
            return EmployeeMarkPayItemsUsed(name, purge);
        default:
            return true;
    }
}

// The state items aren't stored with the employee but looked up by type and state: withholding by
// the state lived in, disability and unemployment by the state worked in. The other items are
// found by record number. One item object serves all lookups in turn, and the first failure stops
// the rest.
bool EmployeeMarkPayItemsUsed(const CName* employee, EdListPurgeTag* purge) {
    const EmpType& payroll = CPayrollEmployee::DownCast(*employee).Payroll();
    CCPayItem item(0, featurePlain);
    const auto markOfState = [&](PayItemTypeType type, StateType state) {
        item.FindStatePayItem(type, state, eitherMember);
        return ListPurge::MarkUsed(purge, item);
    };
    const auto markAll = [&](const auto& entries) {
        return std::ranges::all_of(entries, [&](const auto& entry) {
            item.SetRecNum(entry.payItem);
            return ListPurge::MarkUsed(purge, item);
        });
    };
    return markOfState(PAYITEM_STATE_WITHHOLDING, payroll.stateLived) &&
           markOfState(PAYITEM_STATE_DISABILITY, payroll.stateWorked) &&
           markOfState(PAYITEM_STATE_UNEMPLOYMENT, payroll.stateWorked) &&
           markAll(payroll.customItems) && markAll(payroll.earnings) && markAll(payroll.localItems);
}

// AnyElement stops at the first name for which the function is true, and here true means that
// marking failed. That is why the result is negated.
bool NameMarkReferencesOfKept(EdListPurgeTag* purge) {
    return !AnyElement<CName>(allNames, [=](const CName& name) {
        const bool stays =
            name.IsMultiCurrencySupported() ? !IsChosen(name, purge) : IsStillEmployed(name);
        return stays && !NameMarkReferencesUsed(&name, purge);
    });
}

bool NamePurgeDeleteUnused(EdListTag* list, EdListPurgeTag* purge) {
    // DeleteUnused gets the entry of the name list, but the function keeps the start of the array,
    // because IsChosen picks the entry itself. An unused employee who hasn't been released stays
    // even if employees are chosen.
    ListPurge::DeleteUnused(list, OfNames(purge), [=](const CAbstractEdListElement& unused) {
        const auto& name = static_cast<const CName&>(unused);
        return IsChosen(name, purge) && !IsStillEmployed(name);
    });
    return true;
}
