// The life of an element: what it stands for, the record that it holds, and how elements that are
// copies of each other share one.
#include "platform/rollbook/element.h"

#include <cstring>
#include <optional>
#include <utility>

#include "platform/basekit/ops.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/references.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/record_renewal.h"
#include "platform/toolbench/rival_rows.h"
#include "platform/traitbox/attribute_container.h"

namespace {

// Record and row are of the same moment afterwards, so that the next look at the element reads
// nothing again before the list has taken over a newer row.
Util::Status ReadRecord(const CAbstractEdListElement& element, ELRefCountedData& data) {
    EdListTag& list = *element.GetList();
    ListCache* cache = list.GetCache();
    if (!cache || !cache->GetTable()) return {};
    const int recNum = element.GetRecNum();
    const auto isOfRow = [&] { return data.GetState().change == list.GetHeader(recNum)->change; };
    Util::Status status = cache->Read(recNum, data);
    if (status.Failed() || isOfRow()) return status;
    const DBMgr::ReadTransaction sameState;
    status = cache->Refresh();
    return status.Failed() || isOfRow() ? status : cache->Read(recNum, data);
}

}  // namespace

CAbstractEdListElement::CAbstractEdListElement(EdListTag* list, int recNum, EDLConfirm* confirm,
                                               FeatureType feature)
    : m_list(list), m_confirm(confirm), m_recNum(recNum), m_feature(feature) {
    if (DBMgr::DBManager::GetActiveFileMgr()) m_opening = DBMgr::DBManager::CountOpenings();
}

CAbstractEdListElement::CAbstractEdListElement(EdListTag* list, int recNum, FeatureType feature)
    : CAbstractEdListElement(list, recNum, nullptr, feature) {}

CAbstractEdListElement::CAbstractEdListElement(EdListTag* list, FeatureType feature)
    : CAbstractEdListElement(list, 0, nullptr, feature) {}

CAbstractEdListElement::CAbstractEdListElement(const CAbstractEdListElement& other)
    : CAbstractEdListElement(other.m_list, other.m_recNum, other.m_confirm, other.m_feature) {
    m_answered = other.m_answered;
    m_hasOldAnswers = other.m_hasOldAnswers;
    m_opening = other.m_opening;
}

CAbstractEdListElement& CAbstractEdListElement::operator=(const CAbstractEdListElement& other) {
    if (this == &other) return *this;
    ExpectUnlocked("(!this->IsWriteLocked() && !this->IsInternalLocked())");
    ClearNeedsToBeWritten();
    // Locks that it had in a closed file are gone.
    if (!IsOfOpenFile()) m_writeLocks = m_internalLocks = m_useLocks = 0;
    m_recNum = other.m_recNum;
    m_answered = other.m_answered;
    m_hasOldAnswers = other.m_hasOldAnswers;
    m_opening = other.m_opening;
    return *this;
}

CAbstractEdListElement::~CAbstractEdListElement() {
    RestoreRow();
    delete m_ownConfirm;
    delete m_nameListeners;
    delete m_hiddenListeners;
}

void CAbstractEdListElement::ExpectUnlocked(const char* condition) {
    if (!Util::Ops::Verify(!IsWriteLocked() && !IsInternalLocked(), condition)) ReleaseAllLocks();
}

void CAbstractEdListElement::SetRecNum(int recNum) {
    // What a copy holds of an element that was rolled back isn't the record with that number now.
    const bool isLostCopy = GetRefDataPtr() && GetRefDataPtr()->IsLost() && !HasLostRecord();
    if (recNum == m_recNum && !isLostCopy) return;
    ExpectUnlocked("(!this->IsWriteLocked() && !this->IsInternalLocked())");
    while (IsUseLocked()) ReleaseUseLock();
    if (GetRefDataPtr()) SetRefDataPtr(nullptr);
    ClearNeedsToBeWritten();
    m_recNum = recNum;
    m_answered = 0;
}

bool CAbstractEdListElement::IsGone() const {
    if (IsNew()) return false;
    if (!LeaveClosedFile()) return true;
    // What a rollback has taken away doesn't stand for the next one that gets its number.
    const ELRefCountedData* data = GetRefDataPtr();
    return !EdListHasElement(m_list, m_recNum) || (data && data->IsLost());
}

bool CAbstractEdListElement::IsUnsaved() const {
    if (!LeaveClosedFile() || m_recNum == newRecNum) return true;
    if (IsNotNew() && !DBMgr::DBManager::GetActiveFileMgr()) return true;
    const ELRefCountedData* data = GetRefDataPtr();
    return IsNew() ? m_dirty != 0 : data && data->IsLost();
}

bool CAbstractEdListElement::IsOfOpenFile() const {
    return m_opening == 0 || m_opening == DBMgr::DBManager::CountOpenings();
}

bool CAbstractEdListElement::LeaveClosedFile() const {
    auto* self = const_cast<CAbstractEdListElement*>(this);
    if (m_opening == 0 && DBMgr::DBManager::GetActiveFileMgr()) {
        self->m_opening = DBMgr::DBManager::CountOpenings();
    }
    if (IsOfOpenFile()) return true;
    if (m_dirty || HasSetAttributes() || HasLostRecord() || HasEntriesBesideRecord()) return false;
    self->m_opening = DBMgr::DBManager::CountOpenings();
    self->m_writeLocks = self->m_internalLocks = self->m_useLocks = 0;
    self->SetRefDataPtr(nullptr);
    // With another number, lists also forget what they keep beside the record.
    const int recNum = m_recNum;
    self->SetRecNum(0);
    self->SetRecNum(recNum);
    return true;
}

bool CAbstractEdListElement::VerifyRecNum() const {
    return m_recNum == 0 || EdListHasElement(m_list, m_recNum);
}

void CAbstractEdListElement::RestoreRow() {
    if (IsNew() || !m_changesRow) return;
    m_changesRow = false;
    if (EdListGetElementHeader(m_list, m_recNum)) m_list->GetCache()->ReadRowAgain(m_recNum);
}

void CAbstractEdListElement::ClearNeedsToBeWritten() {
    RestoreRow();
    m_dirty = 0;
    m_hasOldAnswers = false;
    m_unchanged.reset();
    m_unchangedInternal.reset();
}

void CAbstractEdListElement::DropChanges() {
    m_hasOldAnswers = false;
    m_answered = 0;
    if (!m_dirty && !HasSetAttributes() && !HasLostRecord() && LeaveClosedFile()) return;
    ClearNeedsToBeWritten();
    if (HasLostRecord()) {
        // Its number may go to another one.
        ReleaseAllLocks();
        m_recNum = 0;
    }
    SetRefDataPtr(nullptr);
}

const CAbstractEdListElement* CAbstractEdListElement::GetStoredData() const {
    const CAbstractEdListElement* old = GetOldEditData();
    if (old && old->IsNotNew()) return old;
    // The old-edit copy of a new element counts only until that is in the file.
    if (m_isBeingSaved) return m_stored ? m_stored.get() : old;
    if (IsNew()) {
        m_stored.reset();
        return old;
    }
    // Such an element keeps the record that it has read.
    if (!m_stored) m_stored.reset(AllocOne(featureSeparateEdit));
    if (!m_stored) return nullptr;
    m_stored->SetRecNum(m_recNum);
    return !m_stored->IsRefDataOutOfDate(0) || m_stored->LoadRecord() ? m_stored.get() : nullptr;
}

void CAbstractEdListElement::ClearForNext(int recNum) {
    SetRecNum(recNum);
    Reinit(reinitAsNew);
}

// Elements of new records need none of the file; the others must stand for one that exists.
bool CAbstractEdListElement::SpecialSetup() { return IsNew(); }

// A number that the list hasn't given out yet stays too: what is saved under it mustn't become a
// new element.
void CAbstractEdListElement::ValidateRecNum() {
    if (m_recNum < 0 || m_recNum == newRecNum) m_recNum = 0;
}

void CAbstractEdListElement::ReinitRefDataOnly(ELReinitType) {
    SetRefDataPtr(nullptr);
    ClearNeedsToBeWritten();
}

void CAbstractEdListElement::Reinit(ELReinitType type) { ReinitRefDataOnly(type); }

bool CAbstractEdListElement::ReadFromDiskIfNecessary() const {
    if (!LeaveClosedFile()) return false;
    // A new element has no row that could answer.
    if (IsNew()) return ReadFromDisk();
    if (m_recNum < 1 || m_recNum > m_list->GetFileCount()) return true;
    // Getters prefer a record that is loaded, so it must not have been overtaken.
    if (HasDiskData()) return ReadFromDisk();
    const bool rowIsEnough = m_list->GetHeader(m_recNum)->flags & EdListItemHdrTag::complete;
    if (!rowIsEnough || IsUseLocked()) return ReadFromDisk();
    if (m_answered == 0) JudgeAnswers();
    return true;
}

bool CAbstractEdListElement::HasKeptOthersOff() const {
    const ListCache* cache = m_list->GetCache();
    const bool wasEdited = cache && m_answered != 0 && cache->WasEditedAfter(m_answered, m_recNum);
    return IsWriteLocked() && !wasEdited && !m_hasOldAnswers;
}

void CAbstractEdListElement::ReadForSetter() const {
    // Another element may have read the record that they share.
    if (IsNotNew() && !m_dirty && ReadFromDisk()) JudgeAnswers();
}

void CAbstractEdListElement::JudgeAnswers() const {
    const ListCache* cache = m_list->GetCache();
    if (!cache) return;
    const std::uint32_t answered = std::exchange(m_answered, cache->GetForeignEdits());
    if (answered != 0 && cache->WasEditedAfter(answered, m_recNum)) m_hasOldAnswers = true;
}

bool CAbstractEdListElement::ReadFromDisk() const {
    if (!LeaveClosedFile()) return false;
    auto* self = const_cast<CAbstractEdListElement*>(this);
    const ELRefCountedData* data = GetRefDataPtr();
    if (IsNew()) {
        // An element that refers to no record at all isn't given one by being read.
        return data || (!IsReadOnlyDiskMode() && self->LoadRecord());
    }
    // A locked record stays as it was read, unless that was rolled back.
    const bool isKept = IsWriteLocked() && data && data->GetState().IsNewOrStored();
    if (data && (m_dirty || isKept)) {
        if (data->IsLost()) return self->LoadRecord();
        self->PutBack();
        // With a user's change they are read at once, else when somebody first asks for them.
        if (m_dirty == writeInternalFields) self->WatchAttributes();
        if (isKept && m_answered == 0) JudgeAnswers();
        return true;
    }
    // What an element was before its edit stays as it was, also when the edit is saved.
    if (data && IsSeparateEditMode() && !GetOldEditData()) return true;
    if (data && (m_feature & featureFreshCopy)) return true;
    if (IsRefDataOutOfDate(0)) return self->LoadRecord();
    if (m_answered == 0) JudgeAnswers();
    return true;
}

bool CAbstractEdListElement::IsRefDataOutOfDate(int) const {
    if (!LeaveClosedFile()) return true;
    const ELRefCountedData* data = GetRefDataPtr();
    if (!data) return true;
    const auto isOfRow = [&] {
        const std::int64_t change = m_list->GetHeader(m_recNum)->change;
        // Internal fields may have been changed after a posting that was rolled back since.
        return data->GetState().change == change &&
               (!(m_dirty & writeInternalFields) || data->GetState().HasInternalFieldsOf(change));
    };
    if (isOfRow()) return false;
    // The record may be newer than the row.
    if (ListCache* cache = m_list->GetCache()) cache->Refresh().LogFailure();
    return !isOfRow();
}

bool CAbstractEdListElement::LoadRecord() {
    if (HasLostRecord()) {
        BecomeNewAgain();
        return true;
    }
    if (const ELRefCountedData* own = GetRefDataPtr()) {
        if (own->IsLost()) return false;
        // Attributes that were set after a save are an edit that goes with what was rolled back.
        if (!m_dirty && HasSetAttributes() && HasLostUserFields()) {
            m_dirty = writeUserFields;
            PutBack();
            return true;
        }
    }
    std::unique_ptr<ELRefCountedData> data(CreateNewRefData(nullptr, 0));
    if (!data) return false;
    if (IsNotNew()) {
        const Util::Status status = ReadRecord(*this, *data);
        if (status.Failed()) Util::Ops::Log(Util::Ops::hardError, status.GetMessage());
        if (status.Failed() || data->GetState().IsNew()) return false;
    }
    ELRefCountedData* held = GetRefDataPtr();
    if (IsNotNew()) JudgeAnswers();
    std::optional<RecordRenewal> renewal;
    Kept kept;
    if (held) {
        kept = KeepOwn();
        held->AddRef();
        renewal.emplace(*m_list->m_info, *held);
    }
    ELRefCountedData* newest = data.release();
    // A list may take along what it keeps in the record besides.
    SetRefDataPtr(newest);
    if (held) {
        m_list->m_info->Copy(held->GetDataPtr(), newest->GetDataPtr(), allFields);
        held->Become(RecordState::read, newest->GetState());
        SetRefDataPtr(held);
        held->ReleaseRef(this);
        TakeUp(std::move(kept));
    }
    if (IsNotNew()) {
        SetTransactionCount(notCounted);
        InitAfterRead();
        ReadExtraFromDisk();
    }
    return true;
}

void* CAbstractEdListElement::GetDiskDataPtr() const {
    return ReadFromDisk() ? GetRefDataPtr()->GetDataPtr() : nullptr;
}

void* CAbstractEdListElement::WritableRecord() {
    if (!ReadFromDisk()) return nullptr;
    ELRefCountedData* shared = GetRefDataPtr();
    if (!shared->IsShared()) return shared->GetDataPtr();
    return TakeCopyOf(*shared) ? GetRefDataPtr()->GetDataPtr() : nullptr;
}

bool CAbstractEdListElement::TakeCopyOf(ELRefCountedData& data) {
    ELRefCountedData* own = CreateNewRefData(nullptr, 0);
    if (!own) return false;
    CopyUserFields(own->GetDataPtr(), data.GetDataPtr());
    CopyInternalFields(own->GetDataPtr(), data.GetDataPtr());
    m_list->m_info->Copy(own->GetDataPtr(), data.GetDataPtr(), stateFields);
    own->Become(RecordState::copied, data.GetState());
    own->m_adder = data.m_adder;
    own->m_ownWrites = data.m_ownWrites;
    SetRefDataPtr(own);
    return true;
}

void CAbstractEdListElement::TakeDataOf(const CAbstractEdListElement& other) {
    m_dirty = other.m_dirty;
    m_unchanged = other.m_unchanged ? CopyUserFieldsOf(*other.m_unchanged) : nullptr;
    m_unchangedInternal =
        other.m_unchangedInternal ? CopyInternalFieldsOf(*other.m_unchangedInternal) : nullptr;
    ELRefCountedData& data = *other.GetRefDataPtr();
    if (m_dirty || NeedOwnDataWhenCopying()) {
        TakeCopyOf(data);
    } else if (CanShareData() && other.CanShareData()) {
        SetRefDataPtr(&data);
    }
}

void CAbstractEdListElement::StartEditHere() {
    CAbstractEdListElement* before = GetWritableOldEditData();
    if (!before || before == this) return;
    before->CopyFromNLeaveLocks(*this);
    before->ClearNeedsToBeWritten();
}

void CAbstractEdListElement::KeepUnchangedRecord() {
    ReadForSetter();
    // Reading it may bring back changes that went with a rollback.
    if (!ReadFromDisk() || IsNew() || m_dirty & writeUserFields) return;
    // A locked element isn't read again by itself. By now this program may have written the record
    // elsewhere, or a rollback has taken back what the element had written. What happens during its
    // own save may still fail.
    const bool mayBeOld = IsWriteLocked() && !m_dirty && !m_isBeingSaved;
    if (mayBeOld && CAbstractEdListElement::IsRefDataOutOfDate(0) && !LoadRecord()) return;
    ELRefCountedData& data = *GetRefDataPtr();
    if (m_unchanged && m_unchanged->GetState().change == data.GetState().change) return;
    if (CAttributeContainer* attributes = GetAttributesIn(data)) attributes->ReadOnce();
    m_unchanged = CopyUserFieldsOf(data);
}

void CAbstractEdListElement::KeepUnchangedInternalFields() {
    if (!ReadFromDisk() || IsNew() || m_dirty & writeInternalFields) return;
    m_unchangedInternal = CopyInternalFieldsOf(*GetRefDataPtr());
}

void CAbstractEdListElement::CatchUpWithFile() {
    if (HasDiskData() && IsNotNew() && !IsGone() && CAbstractEdListElement::IsRefDataOutOfDate(0)) {
        // A rival edit is told at every try.
        if (CatchUp() != Overtaken::byRival) JudgeAnswers();
    }
}

CAbstractEdListElement::Overtaken CAbstractEdListElement::CatchUp() {
    if (!m_dirty) {
        // What a rollback has put back, nobody has changed.
        const ELRefCountedData* held = GetRefDataPtr();
        const bool wasOnlyPutBack = held && m_list->GetCache()->WasOnlyPutBack(m_recNum, *held);
        if (!LoadRecord()) SetRefDataPtr(nullptr);
        if (!m_dirty) return wasOnlyPutBack ? Overtaken::inInternalFields : Overtaken::inUserFields;
    }
    // All that is carried over must be of one state of the record.
    const std::unique_ptr<CAbstractEdListElement> newest(AllocOne(featureFreshCopy));
    newest->SetRecNum(m_recNum);
    return newest->ReadFromDisk() ? CarryOver(*newest, false) : Overtaken::byRival;
}

void CAbstractEdListElement::PutBack() {
    const OwnWrites::Record restored = GetRefDataPtr()->FindRestored();
    if (!restored || !m_list->GetCache()) return;
    const std::unique_ptr<CAbstractEdListElement> former(AllocOne(featureFreshCopy));
    former->SetRecNum(m_recNum);
    if (!former->TakeCopyOf(*restored)) return;
    former->InitAfterRead();
    former->ReadExtraFromDisk();
    // What it had saved before it changed an internal field is saved again with that.
    if (HasLostUserFields()) m_dirty |= writeUserFields;
    const RecordState& undone = GetRefDataPtr()->GetState();
    // Getters that are asked from now on don't begin again.
    GetRefDataPtr()->Become(RecordState::beginsPutBack,
                            {undone.change, nullptr, undone.internalChange});
    CarryOver(*former, true);
    // The next lock or save still has to tell what others have changed since.
    const RecordState& state = GetRefDataPtr()->GetState();
    GetRefDataPtr()->Become(RecordState::endsPutBack,
                            {RecordState::ofSeveral, state.fate, state.internalChange});
    WatchAttributes();
}

void CAbstractEdListElement::WatchAttributes() {
    ListCache* cache = m_list->GetCache();
    if (const OwnWrites::Fate fate = cache ? cache->Watch(m_recNum) : nullptr) {
        const RecordState& state = GetRefDataPtr()->GetState();
        GetRefDataPtr()->Become(RecordState::completed, {state.change, fate, state.internalChange});
    }
}

CAbstractEdListElement::Overtaken CAbstractEdListElement::CarryOver(CAbstractEdListElement& newest,
                                                                    bool isPutBack) {
    const void* stored = newest.GetDiskDataPtr();
    void* record = WritableRecord();
    if (!stored || !record) return Overtaken::byRival;
    const DataListInfo& layout = *m_list->m_info;
    const RecordRenewal renewal(layout, *GetRefDataPtr());

    bool mergesUserFields = m_dirty & writeUserFields;
    if (mergesUserFields && ContainAttributes()) {
        GetAttributeContainer();  // which knows whose it is then
        if (!Succeeded(newest.GetAttributeContainer().Read())) return Overtaken::byRival;
    }
    // What it had saved in a transaction that was rolled back it has to save again, but not what
    // others had written there.
    TakeBackInternalFields();
    if (mergesUserFields) {
        if (const OwnWrites::Record former = TakeBackOthers()) {
            m_unchanged = CopyUserFieldsOf(*former);
            if (auto* finished = dynamic_cast<FinishedBeforeWrite*>(this)) finished->UndoFinish();
        }
    }
    if (mergesUserFields &&
        (!m_unchanged || HaveRivalRows(layout, record, m_unchanged->GetDataPtr(), stored))) {
        // A rival that the write lock doesn't keep off is this program, and the last one to write
        // is right, as it is when the rival was rolled back. The record stays whole, since fields
        // may go with its rows.
        if (!HasKeptOthersOff() && !isPutBack) return Overtaken::byRival;
        mergesUserFields = false;
        // No attribute goes with others.
        if (const auto* before = m_unchanged ? GetAttributesIn(*m_unchanged) : nullptr) {
            GetAttributeContainer().TakeOver(*before, newest.GetAttributeContainer());
        }
        m_unchanged = CopyUserFieldsOf(*newest.GetRefDataPtr());
    }
    if (!TakeInternalFields(stored) && !isPutBack) return Overtaken::byRival;

    bool wasEdited = false;
    if (mergesUserFields) {
        OwnWrites& ownWrites = GetRefDataPtr()->m_ownWrites;
        OwnWrites::Record own;
        if (ownWrites.MayLoseUserFields()) own = CopyUserFieldsOf(*m_unchanged);
        wasEdited = layout.TakeOver(record, m_unchanged->GetDataPtr(), stored);
        m_unchanged->Become(RecordState::carriedOver, {newest.GetRefDataPtr()->GetState().change});
        if (own) ownWrites.NoteOthers(layout, std::move(own), CopyUserFieldsOf(*m_unchanged));
    } else if (!(m_dirty & writeUserFields)) {
        wasEdited = HaveDifferentFields(layout, record, stored, userFields);
        Kept kept = KeepOwn();
        CopyUserFields(record, stored);
        TakeUp(std::move(kept));
        InitAfterRead();
        ReadExtraFromDisk();
    }
    SetTransactionCount(notCounted);
    GetRefDataPtr()->Become(RecordState::carriedOver, newest.GetRefDataPtr()->GetState());
    // Rules compare with the old-edit copy, which has to be what is stored now. After them it is
    // what was there before the save.
    CAbstractEdListElement* before =
        m_isBeingSaved || isPutBack ? nullptr : GetWritableOldEditData();
    if (before) before->CopyFieldsFrom(newest);
    const bool isNews = wasEdited && !HasKeptOthersOff();
    return isNews ? Overtaken::inUserFields : Overtaken::inInternalFields;
}

void CAbstractEdListElement::CopyUserFields(void* to, const void* from) {
    m_list->m_info->Copy(to, from, userFields);
}

void CAbstractEdListElement::CopyInternalFields(void* to, const void* from) {
    m_list->m_info->Copy(to, from, internalFields);
}

bool CAbstractEdListElement::SyncMemory() const {
    return (IsExclusiveMode() || IsInMemoryMode()) && HasDiskData() && IsNotNew();
}

unsigned char* CAbstractEdListElement::GetRowToChange() {
    m_changesRow = true;
    return m_list->GetRow(m_recNum);
}

void CAbstractEdListElement::SetDirty(int fieldsState, int) {
    // An edit of a record that is only just added goes with it, and never into the next one that
    // gets its number.
    ListCache* cache = m_list->GetCache();
    ELRefCountedData* data = GetRefDataPtr();
    if (!m_dirty && IsNotNew() && cache && data && !data->m_adder.fate) {
        data->m_adder.fate = cache->GetFateOfAdded(m_recNum);
    }
    m_dirty |= fieldsState == internalFieldsDirty ? writeInternalFields : writeUserFields;
}

bool CAbstractEdListElement::InternalDataRefresh() const {
    if (!HasDiskData() || !ReadFromDisk()) return false;
    // What was read again under a lock may have been rolled back since.
    if (!m_dirty && !IsWriteLocked() && GetRefDataPtr()->GetState().internalChange == 0)
        return true;
    auto* self = const_cast<CAbstractEdListElement*>(this);
    return self->TakeNewerInternalFields().Succeeded();
}

const CAbstractEdListElement* CAbstractEdListElement::UseAbstractParent() const { return nullptr; }

char* CAbstractEdListElement::GetQualifiedName(char* buffer, bool) const {
    // Callers have this much room, which only many levels of very long names exceed.
    constexpr std::size_t room = 1024;
    char part[room];
    std::string name = GetName(part);
    if (const CAbstractEdListElement* parent = UseAbstractParent()) {
        name = parent->GetQualifiedName(part) + (":" + name);
    }
    buffer[name.copy(buffer, room - 1)] = 0;
    return buffer;
}

bool CAbstractEdListElement::IsDescendant(const CAbstractEdListElement& ancestor) const {
    for (const CAbstractEdListElement* parent = UseAbstractParent(); parent;
         parent = parent->UseAbstractParent()) {
        if (*parent == ancestor) return true;
    }
    return false;
}

bool CAbstractEdListElement::HasChildren() const {
    const ListCache* cache = m_list->GetCache();
    return IsNotNew() && cache && cache->HasChildren(m_recNum);
}

int CAbstractEdListElement::GetChildCount() const {
    if (!HasChildren()) return 0;
    return m_list->GetCache()->GetSorted(m_list->m_orders[indexView]).CountParts(m_recNum);
}

int CAbstractEdListElement::CountTransactions() const {
    return IsNew() ? 0 : ::GetTransactionCount(m_list->m_type, m_recNum);
}

CSimpleAdvisorSite* CAbstractEdListElement::GetNameNotificationList() {
    if (!m_nameListeners) m_nameListeners = new CSimpleAdvisorSite;
    return m_nameListeners;
}

CSimpleAdvisorSite* CAbstractEdListElement::GetIsHiddenNotificationList() {
    if (!m_hiddenListeners) m_hiddenListeners = new CSimpleAdvisorSite;
    return m_hiddenListeners;
}

void CAbstractEdListElement::AdviseName(CBFunctor0 listener) {
    GetNameNotificationList()->Advise(listener);
}
void CAbstractEdListElement::UnadviseName(CBFunctor0 listener) {
    GetNameNotificationList()->Unadvise(listener);
}
void CAbstractEdListElement::AdviseIsHidden(CBFunctor0 listener) {
    GetIsHiddenNotificationList()->Advise(listener);
}
void CAbstractEdListElement::UnadviseIsHidden(CBFunctor0 listener) {
    GetIsHiddenNotificationList()->Unadvise(listener);
}
