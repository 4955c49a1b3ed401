/*
 * Carries out deletions, changes of status and purges of list elements, and tells the person when
 * one is refused. Single elements are checked before a question is asked, and a failed write puts
 * the flag back. A purge runs in one transaction while no other user is in the file: the lists get
 * a message to begin, what is in use is marked, the rest is deleted, and a last message ends it.
 * The search for purgeable elements goes the same way without the commit, and compares what
 * existed before with what is left. EdListPurgeElement is for the lists during that deletion, and
 * makes the whole purge fail through the database.
 */
#include "platform/rollbook/actions.h"

#include "platform/basekit/tstring.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/element_parts.h"
#include "platform/rollbook/failure_watch.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/single_user.h"

namespace {

// The text gets a second sentence from elements that implement MissedWhenDeleted, unless that
// sentence is empty.
bool AskToDelete(const CAbstractEdListElement& element) {
    constexpr int title = 10, question = 11;
    const auto* missed = dynamic_cast<const MissedWhenDeleted*>(&element);
    const std::string who = missed ? missed->GetWhoMissesIt() : "";
    const std::string text =
        Text(Strings::engine, question, element.GetName()) + (who.empty() ? who : " " + who);
    return OVConfirmMsgO(Text(Strings::engine, title).c_str(), text.c_str());
}

// Sets the flag and writes the element, or leaves it as it was.
ResultCode WriteStatus(CAbstractEdListElement& element, SetActiveStatus status) {
    // Held until the function returns, so the flag, the write and a step back all happen under one
    // lock.
    const ElementWriteLock lock(element);
    if (!lock) return ListResult::noWriteLock;
    // Four statuses share two flags. For example, setInactive leaves this false and calls
    // SetIsHidden with true, while clearToBeDeleted makes it true and calls SetMarkedForDeletion
    // with false.
    const bool isMark = status == setToBeDeleted || status == clearToBeDeleted;
    const auto set = [&](bool on) {
        return isMark ? element.SetMarkedForDeletion(on) : element.SetIsHidden(on, CBFunctor0());
    };
    // Both are read before the flag changes, because the way back after a failed write needs them.
    const bool wasDirty = element.IsDirty();
    const bool wasOn = isMark ? element.GetMarkedForDeletion() : element.GetIsHidden();
    const ResultCode result = set(status == setToBeDeleted || status == setInactive);
    if (Result::Failed(result) || element.WriteToDisk()) return result;
    // An element that was dirty before stays dirty, or its other unsaved changes would no longer
    // be written.
    if (!Result::Failed(set(wasOn)) && !wasDirty) element.ClearNeedsToBeWritten();
    return ListResult::fail;
}

}  // namespace

bool EdListDoDelete(EdListTag* list, short view, CAbstractEdListElement* element, bool ask,
                    DeleteState state) {
    if (element->IsNotValid()) return false;
    if (ask) {
        // Nobody is asked about what can't be done anyway.
        if (element->InUse(true)) return false;
        if (element->HasChildren()) {
            OVWarnMsgO(RefuseForParts(*element).GetMessage().c_str());
            return false;
        }
        // Kept from before the question, since the record may change while the person thinks about
        // it.
        const std::string name = element->GetName();
        if (!AskToDelete(*element)) return false;
        // The question was about the entry of that name.
        EdListRefreshList(list).LogFailure();
        // A fresh instance shows the record as it is now. If it was renamed meanwhile, the person
        // has agreed to delete something else, so nothing happens. If it is gone, DeleteElement
        // decides.
        const auto now = EdListInstantiateClass(list, element->GetRecNum(), featurePlain);
        if (!now->IsGone() && now->GetName() != name) {
            CAbstractEdListElement::Succeeded(Refuse(Refusal::changedMeanwhile));
            EdListHandleReturn(ListResult::fail, element, nullptr);
            return false;
        }
    }
    // Made while the record still exists, but remembered only after the deletion has succeeded;
    // otherwise it is dropped with this function.
    auto undo =
        std::make_unique<ElementUndo>(list, view, element->GetRecNum(), ElementUndo::ofDeletion);
    if (element->DeleteElement(false, false, state)) {
        ElementUndo::Remember(std::move(undo));
        return true;
    }
    // Without a question the caller gets just false, and no message from here.
    if (ask) EdListHandleReturn(ListResult::fail, element, nullptr);
    return false;
}

bool EdListDoHideWithQuestion(short view, CAbstractEdListElement* element) {
    return EdListChangeActiveStatus(view, element, 0, setInactive);
}

// True means that the list refuses and that the person has been told. An element that is already
// hidden isn't validated, so the answer for it is false.
bool EdListKeepsActive(CAbstractEdListElement& element) {
    const ResultCode refusal = element.GetIsHidden() ? Result::ok : element.ValidateIsHidden(true);
    if (Result::Failed(refusal)) EdListHandleReturn(refusal, &element, nullptr);
    return Result::Failed(refusal);
}

// CanHide is reached only when the list has no objection, and false from it ends this without a
// message from here. Other changes of status skip both checks.
bool EdListChangeActiveStatus(short view, CAbstractEdListElement* element, int,
                              SetActiveStatus status) {
    // Nobody is asked about what can't be done anyway.
    if (status == setInactive && !element->GetIsHidden() &&
        (EdListKeepsActive(*element) || !element->CanHide())) {
        return false;
    }
    // A part can't become active under an inactive parent; then nothing is written, and the person
    // gets that reason.
    const ResultCode result = status == setActive && element->InactiveEditCheckboxNotAllowed(view)
                                  ? ListResult::parentIsInactive
                                  : WriteStatus(*element, status);
    if (Result::Failed(result)) {
        EdListHandleReturn(result, element, nullptr);
        return false;
    }
    return true;
}

namespace {

using Purge = std::vector<EdListPurgeTag>;

// Counts record numbers, with the gaps among them, because MarkUsed takes a step for gaps too.
int CountRecords(const Purge& purge) {
    int count = 0;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        if (purge[number].used) count += EdListListGetEdList(number)->GetFileCount();
    }
    return count;
}

// What is in use stays, and so do what a preference names and what the application provides.
// False also when a person has stopped it.
bool MarkUsed(Purge& purge) {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        // A list that keeps no marks deletes nothing.
        const auto element =
            purge[number].used ? EdListInstantiateClass(list, 0, featurePlain) : nullptr;
        for (int recNum = 1; element && recNum <= list->GetFileCount(); ++recNum) {
            // Comes before the test for a gap, so that the steps agree with CountRecords.
            if (!Percent(1)) return false;
            if (!EdListHasElement(list, recNum)) continue;
            // One object goes from record to record, instead of a new one for each.
            element->SetRecNum(recNum);
            const bool isUsed =
                element->IsSpecialRecord() || preferences.Names(*element) || element->InUse(false);
            // Here an answer of zero is the failure, whereas for the references below it is
            // anything but zero.
            if (isUsed && !list->Send(ELMSG_PURGE_MARK_USED, 0, element.get(), purge.data())) {
                return false;
            }
        }
        // Goes to the lists without marks as well, since their records may refer to elements of a
        // list that is purged.
        if (list->Send(ELMSG_PURGE_MARK_REFERENCES, 0, purge.data()) != 0) return false;
    }
    return true;
}

using Elements = std::vector<std::pair<EdListTag*, int>>;

// A type without a list adds nothing, and gaps among the record numbers are left out.
Elements GetElements(const std::vector<int>& types) {
    Elements elements;
    for (const int type : types) {
        EdListTag* list = EdListTypeToList(type);
        for (int recNum = 1; list && recNum <= list->GetFileCount(); ++recNum) {
            if (EdListHasElement(list, recNum)) elements.emplace_back(list, recNum);
        }
    }
    return elements;
}

// With `found`, everything stays, and of the elements there only those remain which wouldn't.
Util::Status PurgeInOneTransaction(const std::vector<int>& types, DateType32 until,
                                   std::uint16_t options, Elements* found = nullptr) {
    // Lists are numbered from 1.
    Purge purge(EdListListHowMany() + 1);
    for (const int type : types) {
        if (EdListTag* list = EdListTypeToList(type)) {
            // Lists that aren't named keep the defaults of their entry. Nothing here sets `used`,
            // which CountRecords and MarkUsed test, so it is left to the lists when they get the
            // message to begin.
            purge[EdListListGetIDFromList(list)] = {.takesPart = true, .options = options};
        }
    }
    // The `&=` doesn't stop at a failure, so the lists after a failing one still get the message.
    // This matters most for ELMSG_PURGE_END, which has to reach whoever has begun.
    const auto sendAll = [&](EdProcMsgType message) {
        bool done = true;
        for (int number = 1; number <= EdListListHowMany(); ++number) {
            done &=
                EdListListGetEdList(number)->SendUnchecked(message, 0, purge.data(), &until) == 0;
        }
        return done;
    };
    // Nobody comes while it lasts.
    constexpr int withoutWords = 0;
    // Declared before the transaction and so destroyed after it: nobody else gets in before that
    // is over.
    ASingleUserOnlyFeature alone;
    if (!alone.AcquireLock(withoutWords, ASingleUserOnlyFeature::silent)) return alone.GetFailure();
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = EdListTakeOverChanges();
    if (status.Failed()) return status;
    // Stands before the first message, so that it also sees failures that are logged while the
    // lists begin.
    FailureWatch watch;
    const bool hasBegun = sendAll(ELMSG_PURGE_BEGIN);
    {
        // Each is looked at, and then deleted or kept.
        constexpr int looking = 202;
        // Twice the count, because marking and deleting each go through the records. Lists with 30
        // and 20 record numbers give 100 steps, and MarkUsed takes 50 of them.
        const Working working(Strings::working, looking, 2 * CountRecords(purge),
                              workCanBeStopped | 1);
        if (hasBegun && MarkUsed(purge)) {
            // The result isn't needed here, because the watch has the reason for a failure.
            sendAll(ELMSG_PURGE_DELETE_UNUSED);
            status = watch.GetFailure();
        } else {
            status = Refuse(Refusal::notPurged);
        }
        // Asks without taking a step. A stop during MarkUsed has set the general refusal above,
        // and this puts the proper reason in its place.
        if (!Percent(0)) status = {Result::fail, "You have stopped this, so nothing was deleted."};
    }
    // Sent after failures too, and still inside the transaction.
    sendAll(ELMSG_PURGE_END);
    if (!found) return status.Succeeded() ? transaction.Commit() : status;
    // The deletions can still be seen here, as the transaction isn't over. If records 1, 2 and 3
    // were found and 2 was deleted, 2 alone remains in the list. Leaving without a commit then
    // brings it back.
    std::erase_if(*found, [](const auto& element) {
        return EdListHasElement(element.first, element.second);
    });
    return status;
}

}  // namespace

bool EdListPurge(const std::vector<int>& types, DateType32 until, std::uint16_t options) {
    const Util::Status status = PurgeInOneTransaction(types, until, options);
    if (status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
    } else {
        // What came before can't be taken back to what is gone now.
        ElementUndo::Remember(nullptr);
    }
    return CAbstractEdListElement::Succeeded(status);
}

std::optional<std::vector<std::string>> EdListFindPurgeable(const std::vector<int>& types,
                                                            DateType32 until,
                                                            std::uint16_t options) {
    EdListRefreshLists();
    Elements found = GetElements(types);
    if (const Util::Status status = PurgeInOneTransaction(types, until, options, &found);
        status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
        // No value at all, unlike the empty vector that says there is nothing to delete.
        return {};
    }
    std::vector<std::string> names;
    // The transaction has ended by now and the records are back, so their names can be read.
    for (const auto& [list, recNum] : found) {
        char name[elementLineSize];
        names.push_back(EdListInstantiateClass(list, recNum, featurePlain)->GetQualifiedName(name));
    }
    return names;
}

// Keeps no state of its own: once EdListPurgeElement has doomed the database, even this trivial
// query fails.
bool EdListHasPurgeFailed() { return ActiveDatabase().Prepare("SELECT 1").Run().Failed(); }

void EdListPurgeElement(CAbstractEdListElement& element) {
    if (EdListHasPurgeFailed()) return;
    if (element.DeleteElement() || element.IsGone()) return;
    // Taken before the checks below, which might leave a later failure in its place.
    const Util::Status failure = element.GetLastFailure(Refusal::notDeleted);
    // Any of these is a good reason to stay, and the purge goes on without this element.
    const bool isNeeded = element.InUse(false) || !element.IsOKToDelete() ||
                          element.HasChildren() || IsNamedInLists(element);
    if (!isNeeded) ActiveDatabase().Doom(failure);
}
