// Locks on elements and whole lists against the other users of the company file.
#include <unistd.h>

#include "platform/basekit/resources.h"
#include "platform/filewarden/active_file.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/locked_copy.h"
#include "platform/rollbook/refusals.h"

using DBMgr::LockKey;
using DBMgr::LockKind;

namespace {

Util::Status refreshFailure;  // of the last lock that was asked for
// What stood against the last lock that was asked for.
Refusal lastRefusal = Refusal::locked;
// The element that it was refused for, while another user had that one, or `LockKey::anyRecord` of
// a list that another user works on.
struct {
    EdListTag* list = nullptr;
    int recNum = 0;
} lastLocked;

// Without a window a list has names only for itself.
bool IsKnownByName(const EdListTag& list) {
    const EdListHelpInfo& help = list.m_help;
    return help.module && help.module->Find("listwindow", help.window);
}

}  // namespace

bool RefreshUnderLock(EdListTag& list) {
    ListCache* cache = list.GetCache();
    refreshFailure = cache ? cache->Refresh() : Util::Status();
    return refreshFailure.Succeeded();
}

bool CAbstractEdListElement::AcquireLock(LockKind kind, std::int16_t& count,
                                         LockReturnInfoType* info) {
    LockReturnInfoType unasked;
    LockReturnInfoType& answer = info ? *info : unasked;
    answer = {LockReturnInfoType::granted, m_recNum, m_list};
    lastRefusal = Refusal::locked;
    lastLocked = {};
    if (!LeaveClosedFile()) {
        answer.status = LockReturnInfoType::deleted;
        lastRefusal = Refusal::fileWasClosed;
        return false;
    }
    if (HasLostRecord()) BecomeNewAgain();
    // What it had saved before it changed an internal field is saved again with that.
    if (m_dirty == writeInternalFields && HasLostUserFields()) m_dirty |= writeUserFields;
    // Nobody else can know of a new element.
    if (count > 0 || IsNew()) {
        ++count;
        return true;
    }
    answer.status = LockReturnInfoType::none;
    refreshFailure = {};
    DBMgr::Locks* locks = FileLocks();
    if (!locks) return false;
    const LockKey key{kind, m_list->m_type, m_recNum};
    if (!locks->Acquire(key, nullptr)) {
        answer.status = LockReturnInfoType::inUse;
        lastLocked = {m_list, m_recNum};
        return false;
    }
    // Another user's edit is told once, and the next try starts from the new record; a rival one is
    // told at every try. Under the write lock only internal fields can have changed, or this
    // program has changed the others, and a save takes them over.
    const auto isOvertaken = [&] {
        if (IsWriteLocked() && !(m_dirty & writeInternalFields)) return false;
        const Overtaken how =
            HasDiskData() && IsRefDataOutOfDate(0) ? CatchUp() : Overtaken::inInternalFields;
        bool isEdited = how != Overtaken::inInternalFields;
        if (kind == LockKind::write) {
            JudgeAnswers();
            isEdited |= m_hasOldAnswers;
            m_hasOldAnswers = false;
        }
        if (!isEdited) return false;
        lastRefusal = how == Overtaken::byRival ? Refusal::rivalChange : Refusal::changedMeanwhile;
        return true;
    };
    if (!locks->HeldByOther({LockKind::list, m_list->m_type}).empty()) {
        answer.status = LockReturnInfoType::inUse;
        lastLocked = {m_list, LockKey::anyRecord};
    } else if (!RefreshUnderLock(*m_list)) {
        answer.status = LockReturnInfoType::inUse;
    } else {
        if (IsGone()) {
            answer.status = LockReturnInfoType::deleted;
            lastRefusal = Refusal::deletedMeanwhile;
        } else if (isOvertaken()) {
            answer.status = LockReturnInfoType::changed;
        } else {
            answer.status = LockReturnInfoType::granted;
            ++count;
            return true;
        }
    }
    locks->Release(key);
    return false;
}

void CAbstractEdListElement::ReleaseLock(LockKind kind, std::int16_t& count) {
    if (count == 0 || --count > 0 || IsNew() || !IsOfOpenFile()) return;
    if (DBMgr::Locks* locks = FileLocks()) locks->Release({kind, m_list->m_type, m_recNum});
}

bool CAbstractEdListElement::AcquireWriteLock(LockReturnInfoType* info) {
    const bool mayStartOver = !info && !m_dirty;
    const bool granted = AcquireLock(LockKind::write, m_writeLocks, info) ||
                         (mayStartOver && AcquireLock(LockKind::write, m_writeLocks, nullptr));
    if (granted && m_writeLocks == 1 && dynamic_cast<LockedWithOthers*>(this) &&
        !AcquireAdditionalWriteLocks(info)) {
        ReleaseWriteLock();
        return false;
    }
    // Setters refuse a served program that has the lock but not the record.
    if (granted && IsServerMode(false)) ReadFromDisk();
    return granted;
}

void CAbstractEdListElement::ReleaseWriteLock() {
    // Changes before which nothing was kept can be overtaken from now on.
    if (m_writeLocks == 1 && m_dirty & writeUserFields && !m_unchanged && IsNotNew() && !IsGone()) {
        if (const std::unique_ptr<CAbstractEdListElement> stored{AllocOne(featurePlain)}) {
            stored->SetRecNum(m_recNum);
            stored->KeepUnchangedRecord();
            m_unchanged = std::move(stored->m_unchanged);
        }
    }
    ReleaseLock(LockKind::write, m_writeLocks);
}

bool CAbstractEdListElement::AcquireInternalLock(LockReturnInfoType* info) {
    return AcquireLock(LockKind::internal, m_internalLocks, info);
}
void CAbstractEdListElement::ReleaseInternalLock() {
    ReleaseLock(LockKind::internal, m_internalLocks);
}

bool CAbstractEdListElement::AcquireUseLock(LockReturnInfoType* info) {
    return AcquireLock(LockKind::use, m_useLocks, info);
}
void CAbstractEdListElement::ReleaseUseLock() { ReleaseLock(LockKind::use, m_useLocks); }

void CAbstractEdListElement::ReleaseAllLocks() {
    while (IsInternalLocked()) ReleaseInternalLock();
    while (IsWriteLocked()) ReleaseWriteLock();
    while (IsUseLocked()) ReleaseUseLock();
}

bool CAbstractEdListElement::AcquireAndExtractLocks(CAbstractEdListElement& receiver,
                                                    LockReturnInfoType* info) {
    if (!AcquireWriteLock(info)) return false;
    if (!AcquireAndExtractAdditionalLocks(receiver, info)) {
        ReleaseWriteLock();
        return false;
    }
    receiver.CopyFromNMoveLocks(*this);
    return true;
}

bool CAbstractEdListElement::AcquireAndExtractAdditionalLocks(CAbstractEdListElement& receiver,
                                                              LockReturnInfoType* info) {
    if (!AcquireAdditionalWriteLocks(info)) return false;
    const bool handedOver = receiver.ApplyAdditionalWriteLocks(*this);
    ReleaseAdditionalWriteLocks();
    return handedOver;
}

void CAbstractEdListElement::CopyFromNMoveLocks(CAbstractEdListElement& other) {
    CopyFromNLeaveLocks(other);
    std::swap(m_writeLocks, other.m_writeLocks);
    std::swap(m_internalLocks, other.m_internalLocks);
    std::swap(m_useLocks, other.m_useLocks);
}

void CAbstractEdListElement::CopyFromNLeaveLocks(const CAbstractEdListElement& other) {
    *this = other;
    CopyFieldsFrom(other);
}

bool EdListElementAcquireLockNoMsg(CAbstractEdListElement* element, int kind, short,
                                   LockReturnInfoType* info) {
    if (kind & lockWrite && !element->AcquireWriteLock(info)) return false;
    if (kind & lockInternal && !element->AcquireInternalLock(info)) {
        EdListElementReleaseLock(element, kind & lockWrite);
        return false;
    }
    if (kind & lockUse && !element->AcquireUseLock(info)) {
        EdListElementReleaseLock(element, kind & (lockWrite | lockInternal));
        return false;
    }
    return true;
}

void EdListElementReleaseLock(CAbstractEdListElement* element, int kind) {
    if (kind & lockUse) element->ReleaseUseLock();
    if (kind & lockInternal) element->ReleaseInternalLock();
    if (kind & lockWrite) element->ReleaseWriteLock();
}

ElementWriteLock::ElementWriteLock(CAbstractEdListElement& element, LockReturnInfoType* info)
    : m_element(element), m_granted(element.AcquireWriteLock(info)) {}

ElementWriteLock::~ElementWriteLock() {
    if (m_granted) m_element.ReleaseWriteLock();
}

EdListLockedCopy::EdListLockedCopy(EdListTag* list, int recNum, LockReturnInfoType* info) {
    const auto stored = EdListInstantiateClass(list, recNum, featurePlain);
    auto copy = EdListInstantiateClass(list, recNum, featureSeparateEdit);
    if (!stored || !copy || !stored->AcquireAndExtractLocks(*copy, info)) return;
    copy->FeatureSpecialSetup();
    m_element = std::move(copy);
}

void EdListLockedCopy::ReleaseLocks() {
    if (!m_element || !m_element->IsWriteLocked()) return;
    m_element->ReleaseAdditionalWriteLocks();
    m_element->ReleaseAllLocks();
}

bool EdListLockList(LockReturnInfoType* info, EdListTag* list) {
    LockReturnInfoType unasked;
    LockReturnInfoType& answer = info ? *info : unasked;
    answer = {LockReturnInfoType::inUse, -1, list};
    lastRefusal = Refusal::locked;
    lastLocked = {list, LockKey::anyRecord};
    refreshFailure = {};
    DBMgr::Locks* locks = FileLocks();
    const LockKey key{LockKind::list, list->m_type};
    if (!locks || !locks->Acquire(key, nullptr)) return false;
    // Whoever edits an element of the list goes first.
    if (!locks->HeldByOther({LockKind::write, list->m_type, LockKey::anyRecord}).empty()) {
        locks->Release(key);
        return false;
    }
    // So does whoever is just saving a new one.
    if (!locks->TakeTurn(list->m_type)) {
        locks->Release(key);
        return false;
    }
    locks->EndTurn(list->m_type);
    if (!RefreshUnderLock(*list)) {
        locks->Release(key);
        return false;
    }
    answer.status = LockReturnInfoType::granted;
    lastLocked = {};
    return true;
}

BlockingListLock::BlockingListLock(EdListTag* list) {
    constexpr int tries = 50;
    for (int tried = 0; list && tried < tries && !m_list; ++tried) {
        if (tried > 0) usleep(50'000);
        if (EdListLockList(nullptr, list)) m_list = list;
    }
}

BlockingListLock::~BlockingListLock() {
    if (m_list) EdListReleaseLockList(m_list);
}

EdListWriteLockList::~EdListWriteLockList() {
    for (const auto& element : m_elements) element->ReleaseWriteLock();
}

bool EdListWriteLockList::Add(LockReturnInfoType* info, EdListTag* list, int recNum) {
    auto element = EdListInstantiateClass(list, recNum, featurePlain);
    if (!element || !element->AcquireWriteLock(info)) return false;
    m_elements.push_back(std::move(element));
    return true;
}

void EdListReleaseLockList(EdListTag* list) {
    if (DBMgr::Locks* locks = FileLocks()) locks->Release({LockKind::list, list->m_type});
}

bool EdListLockElementAndList(CAbstractEdListElement& element, LockReturnInfoType* info) {
    if (!element.AcquireWriteLock(info)) return false;
    if (EdListLockList(info, element.GetList())) return true;
    element.ReleaseWriteLock();
    return false;
}

void EdListReleaseElementAndList(CAbstractEdListElement& element) {
    EdListReleaseLockList(element.GetList());
    element.ReleaseWriteLock();
}

Util::Status GetLockFailure() {
    const DBMgr::Locks* locks = FileLocks();
    return locks && locks->GetStatus().Failed() ? locks->GetStatus() : refreshFailure;
}

Util::Status ExplainRefusedLock() {
    constexpr int elementInUse = 54;
    const Util::Status failure = GetLockFailure();
    std::string why = (failure.Failed() ? failure : Refuse(lastRefusal)).GetMessage();
    // It may not be the element that is saved, but one that changes with it.
    if (failure.Succeeded() && lastLocked.list && IsKnownByName(*lastLocked.list)) {
        using InUse = DelayedEdListInUseMsg;
        const auto& [list, recNum] = lastLocked;
        if (recNum == LockKey::anyRecord) {
            const std::string holder = WhoHasTheLock({LockReturnInfoType::inUse, recNum, list});
            if (!holder.empty()) why = InUse::GetText(holder, list, InUse::wholeList);
        } else if (const auto locked = EdListInstantiateClass(list, recNum, featurePlain);
                   *locked->GetName()) {
            why = Text(Strings::engine, elementInUse, locked->GetName());
        }
    }
    return {ListResult::noWriteLock, why};
}

void ForgetRefusedLockOfOthers(const CAbstractEdListElement& element) {
    const bool wasClosed = !element.IsOfOpenFile();
    if (wasClosed != (lastRefusal == Refusal::fileWasClosed)) {
        lastRefusal = wasClosed ? Refusal::fileWasClosed : Refusal::locked;
    }
    const bool isOwn =
        lastLocked.list == element.GetList() && lastLocked.recNum == element.GetRecNum();
    if (isOwn) return;
    lastLocked = {};
    if (DBMgr::Locks* locks = FileLocks()) locks->ExplainRefusal({});
}

std::string WhoHasTheLock(const LockReturnInfoType& info) {
    DBMgr::Locks* locks = FileLocks();
    if (!locks || !info.list) return {};
    const int list = info.list->m_type;
    const int recNum = info.recNum > 0 ? info.recNum : LockKey::anyRecord;
    for (const LockKey& key :
         {LockKey{LockKind::write, list, recNum}, LockKey{LockKind::internal, list, recNum},
          LockKey{LockKind::list, list}}) {
        if (std::string holder = locks->HeldByOther(key); !holder.empty()) return holder;
    }
    return {};
}
