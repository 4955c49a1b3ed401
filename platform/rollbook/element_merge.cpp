// How an element becomes one with another. What names it moves there, and then it is deleted: all
// in one transaction of the company file, so that a merge that fails, or whose program is killed,
// has changed nothing.
#include "platform/attachdesk/attachments.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/references.h"
#include "platform/extrapack/trip_query.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/taken_names.h"
#include "platform/toolbench/single_user.h"

namespace {

// Each step runs only when those before it have succeeded, and the first failure is returned
// without reaching Commit. Within MergeAndDelete a larger transaction is open around this one, so
// what is moved here still depends on its later steps.
Util::Status MoveReferences(CAbstractEdListElement& merged, CAbstractEdListElement& survivor) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = ReplaceInTransactions(merged, survivor);
    if (status.Succeeded()) status = ReplaceInLists(merged, survivor);
    if (status.Succeeded()) status = CTripQuery::ReplaceReferences(merged, survivor);
    // Preferences name an element by its record number, and a new one has none to replace.
    if (status.Succeeded() && merged.IsNotNew()) {
        status = PrefsChange([&](PrefsTag& preferences) { preferences.Replace(merged, survivor); });
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

// Asked before the question, and again when the answer has come.
Util::Status CheckMerge(const CAbstractEdListElement& element,
                        const CAbstractEdListElement& survivor) {
    // Who has typed a name that is taken may not think of merging.
    if (element.HasChildren() || MultiUserMode()) {
        char taken[1024] = "";
        survivor.GetQualifiedName(taken);
        const auto why =
            element.HasChildren() ? Refusal::mergeHasParts : Refusal::mergeNeedsFileAlone;
        return {Result::fail, Refuse(why, taken).GetMessage() + RemarkOnInactive(survivor)};
    }
    if (element.IsGone()) return Refuse(Refusal::deletedMeanwhile);
    // The stored record is what gets deleted, so it is asked rather than the edited object, which
    // may bear another name already.
    const auto stored =
        EdListInstantiateClass(element.GetList(), element.GetRecNum(), featurePlain);
    if (stored->IsNotNew() && !stored->IsOKToDelete()) {
        return Refuse(Refusal::mustStay, stored->GetName());
    }
    // The survivor needs a record of its own, or the moved references would name nothing.
    return survivor.IsNew() || survivor.IsGone() ? Refuse(Refusal::survivorIsGone) : Util::Status();
}

// The change numbers of the two records, by which their list has judged whether they fit together.
using Versions = std::pair<std::int64_t, std::int64_t>;

// Zero stands for an element that has no record yet or no header in its list. A new element and a
// survivor last written as change 7 give {0, 7}; when somebody writes the survivor as change 9
// before the merge, {0, 9} no longer equals that and MergeAndDelete refuses.
Versions GetVersions(const CAbstractEdListElement& element,
                     const CAbstractEdListElement& survivor) {
    const auto of = [](const CAbstractEdListElement& one) -> std::int64_t {
        const EdListItemHdrTag* header = EdListGetElementHeader(one.GetList(), one.GetRecNum());
        return header && one.IsNotNew() ? header->change : 0;
    };
    return {of(element), of(survivor)};
}

// What people saw in the list doesn't leave it by becoming one with an inactive element.
bool MakesActive(const CAbstractEdListElement& element, const CAbstractEdListElement& survivor) {
    // The stored status of the element counts, not one that was merely set in the edit. An
    // inactive element that merges into an inactive one leaves it inactive.
    return survivor.GetIsHidden() &&
           !EdListInstantiateClass(element.GetList(), element.GetRecNum(), featurePlain)
                ->GetIsHidden();
}

// With all that it belongs to.
Util::Status MakeActive(EdListTag* list, int recNum) {
    // Works from the top down: with A:B:C all inactive, A is written first, then B, then C. The
    // other way round, SettlePlace would refuse C with parentIsInactive, because B is still stored
    // as inactive.
    const auto element = EdListInstantiateClass(list, recNum, featurePlain);
    if (!element->GetIsHidden()) return {};
    if (const CAbstractEdListElement* parent = element->UseAbstractParent()) {
        const Util::Status above = MakeActive(list, parent->GetRecNum());
        if (above.Failed()) return above;
    }
    const ElementWriteLock lock(*element);
    if (!lock) return ExplainRefusedLock();
    const ResultCode result = element->SetIsHidden(false, CBFunctor0());
    if (Result::Failed(result)) return Refuse(result, *element);
    return element->WriteToDisk() ? Util::Status() : element->GetLastFailure(Refusal::notMerged);
}

// Each return before Commit leaves the transaction uncommitted, so that the moved references are
// given up together with the deletion. `judged` holds the change numbers from before the person
// was asked.
Util::Status MergeAndDelete(EdListTag* list, CAbstractEdListElement& element,
                            CAbstractEdListElement& survivor, const Versions& judged) {
    constexpr char overtaken[] =
        "Another user has changed one of the two entries in the meantime, so they weren't merged. "
        "Look at them and try again.";
    // Cleared so that the text read after Merge is its own and not left over from an earlier
    // failure.
    CAbstractEdListElement::LastFailure().clear();
    // Nobody comes while it lasts: a list may have to ask a person in the middle of it.
    ASingleUserOnlyFeature alone;
    if (!alone.AcquireLock(ASingleUserOnlyFeature::mergeElements, ASingleUserOnlyFeature::silent)) {
        return alone.GetFailure();
    }
    const BlockedCloudUpdates blocked;
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // Somebody may have come and gone while the question was open.
    if (status.Succeeded()) status = EdListTakeOverChanges();
    if (status.Succeeded()) status = CheckMerge(element, survivor);
    if (status.Failed()) return status;
    // Comes after CheckMerge, so that a deletion gets its own refusal and only a changed record is
    // told as overtaken.
    if (GetVersions(element, survivor) != judged) return {Result::fail, overtaken};
    // Read now, because the element's stored record is gone once DeleteElement has run.
    const bool makesActive = MakesActive(element, survivor);
    // Without a reason after a person's no.
    if (!element.Merge(survivor)) return {Result::fail, CAbstractEdListElement::LastFailure()};
    element.UpdateDocManForMerge(survivor);
    element.DoDataSpecificPostMergeProcessing();
    // Sent before the deletion, while the element's record can still be read.
    CNotifyDataEdListElement{elementMerged, list, &element, &survivor}.NotifyAll();
    // The element keeps what a person has entered, should the rest fail.
    if (element.IsNotNew() &&
        !EdListInstantiateClass(list, element.GetRecNum(), featurePlain)->DeleteElement(true)) {
        return element.GetLastFailure(Refusal::notMerged);
    }
    if (makesActive) status = MakeActive(list, survivor.GetRecNum());
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

bool CAbstractEdListElement::Merge(CAbstractEdListElement& target) {
    constexpr int movingEverything = 11;
    return MergeInto(target, movingEverything);
}

// Checks that nobody else has the file before subscribers hear of the merge, so that a refused one
// isn't announced.
bool CAbstractEdListElement::AnnounceMerge(CAbstractEdListElement& target) {
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return Succeeded(Refuse(Refusal::needsFileAlone));
    }
    CNotifyDataEdListElement{elementMerging, m_list, this, &target}.NotifyAll();
    return true;
}

// A false answer leaves its reason in LastFailure, where MergeAndDelete picks it up; the status
// itself doesn't get out.
bool CAbstractEdListElement::MergeInto(CAbstractEdListElement& target, int working) {
    if (!AnnounceMerge(target)) return false;
    const Working shown(Strings::working, working);
    return Succeeded(MoveReferences(*this, target));
}

BOConfirmType CAbstractEdListElement::ConfirmMerge(const CAbstractEdListElement& target,
                                                   _BOEDLConfirmMergeType kind) {
    // This element may bear the target's name already.
    char name[1024] = "", taken[1024] = "";
    EdListInstantiateClass(m_list, m_recNum, featurePlain)->GetQualifiedName(name);
    target.GetQualifiedName(taken);
    if (MakesActive(*this, target)) {
        constexpr int survivorIsInactive = 19;
        GetEdListConfirm()->AddMergeRemark(Text(Strings::engine, survivorIsInactive, taken));
    }
    return GetEdListConfirm()->AskToMerge(kind, name, taken);
}

// Gives this element the parent and the name of the survivor and lets Validate do the rest, which
// may merge an element into the one whose name it was given. Outside server mode it does nothing
// and answers ok, so ok alone doesn't tell that anything was merged.
ResultCode CAbstractEdListElement::MergeAndSave(const CAbstractEdListElement& survivor) {
    if (!IsServerMode(true)) return Result::ok;
    const CAbstractEdListElement* parent = survivor.UseAbstractParent();
    // Skipped only when both are at the top level. If the survivor has no parent but this one lies
    // under East, the empty element becomes its parent, which puts it at the top level.
    if (parent || UseAbstractParent()) {
        const std::unique_ptr<CAbstractEdListElement> none(AllocOne(featurePlain));
        const ResultCode moved = SetParent(parent ? *parent : *none, CBFunctor0());
        if (Result::Failed(moved)) return moved;
    }
    const ResultCode named = SetName(survivor.GetName(), CBFunctor0());
    if (Result::Failed(named)) return named;
    // Has to be set before Validate, in which the question may come up.
    GetEdListConfirm()->SetDefaultMerge(confirmYes);
    return Validate(nullptr, nullptr);
}

namespace {

// `isDeclined` tells a person's no from the refusals that have the same result.
ResultCode AskToMerge(CAbstractEdListElement& element, CAbstractEdListElement& survivor,
                      short question, bool& isDeclined) {
    // Callers pass a variable without a value, so it is set before the first return.
    isDeclined = false;
    long reason = 0;
    if (element.CanMerge(survivor, reason) == mergeRefused) {
        const auto refusal = static_cast<ResultCode>(reason);
        return Result::Failed(refusal) ? refusal : ListResult::nameExists;
    }
    // Nobody is asked about a merge that would be refused anyway.
    if (!element.Succeeded(CheckMerge(element, survivor))) return ListResult::fail;
    const auto kind = static_cast<_BOEDLConfirmMergeType>(question);
    isDeclined = element.ConfirmMerge(survivor, kind) != confirmYes;
    return isDeclined ? ListResult::nameExists : Result::ok;
}

ResultCode DoMerge(EdListTag* list, CAbstractEdListElement& element,
                   CAbstractEdListElement& survivor, short question, bool& isDeclined) {
    // Read before the question, so that a change made while it is open shows up in MergeAndDelete.
    const Versions judged = GetVersions(element, survivor);
    const ResultCode answer = AskToMerge(element, survivor, question, isDeclined);
    if (Result::Failed(answer)) return answer;
    const Util::Status merged = MergeAndDelete(list, element, survivor, judged);
    return element.Succeeded(merged) ? Result::ok : ListResult::fail;
}

}  // namespace

// Asks without merging. Since `isDeclined` is dropped here, nameExists may stand for a person's no
// or for a refusal by CanMerge.
ResultCode EdListAskToMerge(CAbstractEdListElement& element, CAbstractEdListElement& survivor,
                            short question) {
    bool isDeclined;
    return AskToMerge(element, survivor, question, isDeclined);
}

ResultCode EdListDoMerge(EdListTag* list, short, CAbstractEdListElement* element,
                         CAbstractEdListElement* survivor, short question) {
    bool isDeclined;
    return DoMerge(list, *element, *survivor, question, isDeclined);
}

// Passes refusals on to EdListHandleReturn itself. A person's no is a failing result too, but it
// isn't passed on, as they know their own answer.
bool OnEdListDoMerge(EdListTag* list, short, CAbstractEdListElement* element,
                     CAbstractEdListElement* survivor, short question) {
    bool isDeclined;
    const ResultCode result = DoMerge(list, *element, *survivor, question, isDeclined);
    if (Result::Failed(result) && !isDeclined) EdListHandleReturn(result, element, nullptr);
    return !Result::Failed(result);
}
