// How an element reaches the company file. A save goes through these steps; WriteToDisk takes the
// write lock and begins with the fifth.
//
// 1. Save: the lists and the preferences are the newest. PreLockValidate may ask the person, and
//    nobody waits for the answer, since nothing is locked.
// 2. SaveLocked: no other program edits the record, or saves an element of the list.
// 3. SaveInTurn: Validate and OnValidate judge the record as it will be stored. For a question the
//    turn is given up; when the file was changed until the answer, they judge anew.
// 4. What is written with the record, such as an account's balance, is locked too.
// 5. WriteWith: the transaction has begun, so nobody else writes. When somebody has written since
//    step 3, it goes back there.
// 6. CheckAndStoreRecord: the record names only what exists, has a sound place, becomes inactive
//    only if its list allows it, and is written.
// 7. `more`: the list writes what belongs to it.
// 8. The parts follow the element, everybody who keeps data is told, and all of it is committed. A
//    failure from step 5 on leaves neither the file nor the element changed.
// 9. The locks are given back, and then warnings are shown.
#include <algorithm>
#include <cstring>
#include <memory>

#include "platform/basekit/tstring.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/pending_warnings.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/long_texts.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/open_edits.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/record_renewal.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/save_turn.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/rival_rows.h"
#include "platform/toolbench/system_time.h"
#include "platform/traitbox/attribute_container.h"

namespace {

Util::Status StatusOf(ResultCode result) {
    return Result::Failed(result) ? Refuse(result) : Util::Status();
}

// What a save answers: a list's own refusal and the engine's codes for a place stand for
// themselves, all else is told in words.
ResultCode FailWith(const Util::Status& failure) {
    CAbstractEdListElement::Succeeded(failure);
    if (long refusal = 0; failure.GetLongAttribute("HRESULT", refusal)) {
        return static_cast<ResultCode>(refusal);
    }
    switch (failure.GetCode()) {
        case ListResult::noParent:
        case ListResult::parentIsBelow:
        case ListResult::parentIsInactive:
        case ListResult::tooDeep:
            return failure.GetCode();
        default:
            return ListResult::fail;
    }
}

// A colon parts the names of the levels, as in "East:West". A name that has one already keeps it.
// What can neither have parts nor be one, such as a vendor, has no levels.
Util::Status CheckNameOfLevel(const CAbstractEdListElement& element) {
    constexpr int nameHasColon = 58;
    const std::string name = element.GetName();
    long reason = 0;
    const bool hasLevels = element.GetMaxSubLevel() > 0 && (element.CanElementHaveSubs(reason) ||
                                                            element.CanMoveElement() != moveNever);
    if (!hasLevels || name.find(':') == name.npos || EdListIsRestored(element)) return {};
    const auto stored =
        EdListInstantiateClass(element.GetList(), element.GetRecNum(), featurePlain);
    const bool isKept = element.IsNotNew() && name == stored->GetName();
    return isKept ? Util::Status()
                  : Util::Status(Result::fail, Text(Strings::engine, nameHasColon));
}

// Whoever makes it inactive, and whatever else is wrong with it: ValidateIsHidden alone decides.
Util::Status CheckMayBecomeInactive(CAbstractEdListElement& element) {
    const bool wasInactive = element.GetList()->GetHeader(element.GetRecNum())->GetIsHidden();
    if (element.IsNew() || wasInactive || !element.GetIsHidden()) return {};
    // Another list may have begun to need it.
    if (const Util::Status status = EdListTakeOverChanges(); status.Failed()) return status;
    const ResultCode refusal = element.ValidateIsHidden(true);
    if (!Result::Failed(refusal)) return {};
    Util::Status status = Refuse(refusal, element);
    status.SetLongAttribute("HRESULT", refusal);
    return status;
}

// What WriteWith runs after the record is written, together with what it runs before.
template <class After, class Before>
struct Prepared : After {
    Prepared(After after, Before before) : After(after), Prepare(before) {}
    Before Prepare;
};

}  // namespace

int GetNextAvailableEdListRecNum(EdListTag* list) {
    std::int64_t recNum = list->GetFileCount() + 1;
    ListCache* cache = list->GetCache();
    // Where none can be found, the element isn't written either.
    if (cache && cache->GetTable()) cache->GetTable()->FindNextNumber(recNum).LogFailure();
    return static_cast<int>(recNum);
}

LongText& LongText::GetLast() {
    static LongText last;
    return last;
}

std::string& CAbstractEdListElement::LastFailure() {
    static std::string text;
    return text;
}

Util::Status CAbstractEdListElement::GetLastFailure(Refusal otherwise) {
    return LastFailure().empty() ? Refuse(otherwise) : Util::Status(Result::fail, LastFailure());
}

bool CAbstractEdListElement::Succeeded(const Util::Status& status) {
    if (status.Failed()) LastFailure() = status.GetMessage();
    return status.Succeeded();
}

// What a write that fails takes the element back to.
struct CAbstractEdListElement::BeforeWrite {
    int recNum;
    std::uint8_t dirty;
    std::int64_t change;
    // As they were before the changes that are written; null without any.
    std::unique_ptr<ELRefCountedData> userFields = nullptr, internalFields = nullptr;
};

// Writes the record, lets `more` write what belongs to it, and tells everybody: all of it or
// nothing reaches the file. `more.Prepare`, where there is one, may change the record before, or
// refuse.
template <class More>
Util::Status CAbstractEdListElement::WriteWith(More more) {
    ListCache* cache = m_list->GetCache();
    if (!cache || !cache->GetTable()) {
        return Util::Status(Result::fail, "This list keeps no records in the company file.");
    }
    RestoreRow();
    if (!ReadFromDisk()) return Refuse(IsGone() ? Refusal::deletedMeanwhile : Refusal::unreadable);
    NoteSetAttributes();
    const bool isNew = IsNew();
    // A locked record isn't read again by itself. What it took over only inside the transaction
    // would stay when that fails.
    const bool mayBeOld = !isNew && !m_dirty && IsWriteLocked();
    if (mayBeOld && CAbstractEdListElement::IsRefDataOutOfDate(0) && !LoadRecord()) {
        return Refuse(Refusal::unreadable);
    }
    BeforeWrite former{m_recNum, m_dirty, GetRefDataPtr()->GetState().change};
    const auto kind = !isNew && m_dirty == writeInternalFields ? elementMaintained : elementChanged;

    const auto write = [&] {
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = cache->Refresh();
        const EdListItemHdrTag before = *m_list->GetHeader(former.recNum);
        if constexpr (requires { more.Prepare(); }) {
            if (status.Succeeded()) status = more.Prepare();
            RestoreRow();
        }
        if (status.Succeeded()) status = CheckAndStoreRecord();
        former.userFields = std::move(m_unchanged);
        // What a new record gets from now on, such as a balance, goes when it is rolled back.
        if (isNew && status.Succeeded()) KeepUnchangedInternalFields();
        former.internalFields = std::move(m_unchangedInternal);
        if (status.Succeeded()) status = more(isNew);
        // What was changed after the record was written has to reach the file too.
        if (status.Succeeded() && m_dirty) {
            RestoreRow();
            status = CheckAndStoreRecord();
            m_unchanged.reset();
            if (!former.internalFields) former.internalFields = std::move(m_unchangedInternal);
        }
        if (status.Failed()) return status;
        const EdListItemHdrTag& now = *m_list->GetHeader(m_recNum);
        const bool leadsParts = !isNew && (now.GetSublevel() != before.GetSublevel() ||
                                           now.GetParent() != before.GetParent() ||
                                           now.GetIsHidden() != before.GetIsHidden());
        if (leadsParts) status = ChangeParts(m_recNum);
        if (status.Failed()) return status;
        // A record that is written with its flag set goes as in DeleteElement.
        const bool deletes = !isNew && now.GetDeleted() && !before.GetDeleted();
        EdListNotifyWritten(*this, before, deletes ? elementDeleted : kind);
        if (deletes) status = CheckNotNamedInLists(*this);
        return status.Succeeded() ? transaction.Commit() : status;
    };
    const Util::Status status = write();
    if (status.Failed()) {
        TakeBackWrite(std::move(former));
    } else if (ActiveDatabase().InTransaction()) {
        const bool isOfUserFields = isNew || former.userFields || former.dirty & writeUserFields;
        GetRefDataPtr()->m_ownWrites.Note(
            cache->Watch(m_recNum),
            {isOfUserFields, std::move(former.userFields), std::move(former.internalFields)});
    }
    return status;
}

// The element can be written again as if for the first time.
void CAbstractEdListElement::TakeBackWrite(BeforeWrite former) {
    m_recNum = former.recNum;
    // What the save itself had changed of internal fields it changes again the next time.
    const bool hasOfSave = IsNotNew() && m_dirty & ~former.dirty & writeInternalFields;
    if (hasOfSave) m_dirty &= ~writeInternalFields;
    m_dirty |= former.dirty;
    if (former.userFields) m_unchanged = std::move(former.userFields);
    if (former.internalFields && IsNotNew()) m_unchangedInternal = std::move(former.internalFields);
    ELRefCountedData* data = GetRefDataPtr();
    if (!data) return;
    if (IsNew()) {
        data->Become(RecordState::writeFailed, {});
        data->m_adder = {};
        if (former.internalFields) {
            CopyInternalFields(data->GetDataPtr(), former.internalFields->GetDataPtr());
        }
        return;
    }
    // The attributes that were saved with it count as set again.
    if (CAttributeContainer* attributes = m_unchanged ? GetAttributesIn(*data) : nullptr) {
        const CAttributeContainer& before = *GetAttributesIn(*m_unchanged);
        attributes->TakeOver(before, before);
    }
    // Since it was written, or within a larger transaction, the record may have taken over what is
    // rolled back too, such as a balance.
    const RecordState& state = data->GetState();
    const bool wasWritten = state.change != former.change;
    const bool isMixed = hasOfSave || (m_dirty && (wasWritten || ActiveDatabase().InTransaction()));
    data->Become(RecordState::writeFailed,
                 {isMixed ? RecordState::ofSeveral : former.change, state.fate,
                  wasWritten ? RecordState::ofSeveral : state.internalChange});
}

// The rules that another user could have broken since the element was validated, if it was.
Util::Status CAbstractEdListElement::CheckAndStoreRecord() {
    Util::Status status;
    const bool wasEdited = IsNew() || m_dirty & writeUserFields;
    if (wasEdited && IsGone()) return Refuse(Refusal::deletedMeanwhile);
    // Other elements of this program change the record under the same lock, and internal fields
    // change under none.
    if (IsNotNew() && CAbstractEdListElement::IsRefDataOutOfDate(0) &&
        CatchUp() == Overtaken::byRival) {
        return Refuse(Refusal::rivalChange);
    }
    if (wasEdited) {
        if (IsNotNew() && GetDeleted()) {
            // Rules pass over what is deleted already, as this element says of itself.
            const std::unique_ptr<CAbstractEdListElement> stored(AllocOne(featurePlain));
            stored->SetRecNum(m_recNum);
            status = stored->CheckMayBeDeleted(false);
        }
        if (status.Succeeded()) status = SettlePlace();
    }
    if (status.Succeeded() && m_dirty) status = CheckNamedElements(*this);
    return status.Succeeded() ? StoreRecord() : status;
}

// Only what changes is refused: an element whose place is damaged can still be written.
Util::Status CAbstractEdListElement::SettlePlace() {
    if (GetMaxSubLevel() == 0 || !ReadFromDisk()) return {};
    const EdListItemHdrTag stored = *m_list->GetHeader(m_recNum);
    const auto parent = std::unique_ptr<CAbstractEdListElement>(AllocOne(featurePlain));
    parent->SetRecNum(GetParentOfRecord(*this));
    const bool moves = IsNew() || parent->m_recNum != stored.GetParent();
    if (moves) {
        const ResultCode place = CheckPlace(parent.get());
        if (Result::Failed(place)) return Refuse(place);
    }
    if (parent->IsValid() && parent->GetIsHidden() && !GetIsHidden() &&
        (moves || stored.GetIsHidden())) {
        // Where parts keep their own status, the list has decided that in Validate.
        const bool isAllowed = m_isBeingSaved && m_list->SendUnchecked(ELMSG_PARTS_KEEP_STATUS);
        if (!isAllowed) return Refuse(ListResult::parentIsInactive);
    }
    // It may lie deeper than the preferences allow by now.
    const int deepest = std::max<int>(GetMaxSubLevel(), stored.GetSublevel());
    const int above = EdListCountParents(m_list, parent->m_recNum, deepest);
    const auto level = static_cast<short>(above + 1);
    if (level == GetSubLevel()) return {};
    const ResultCode result = SetSubLevel(level);
    RestoreRow();
    return StatusOf(result);
}

Util::Status CAbstractEdListElement::StoreRecord() {
    ListCache* cache = m_list->GetCache();
    if (!cache || !cache->GetTable()) return Refuse(Refusal::unreadable);
    if (const Util::Status status = cache->Refresh(); status.Failed()) return status;
    if (const Util::Status status = CheckMayBecomeInactive(*this); status.Failed()) return status;
    const bool isNew = IsNew();
    void* record = WritableRecord();
    if (!record) return Refuse(Refusal::unreadable);
    if (!(m_dirty & writeInternalFields)) {
        if (const Util::Status taken = TakeNewerInternalFields(); taken.Failed()) return taken;
    }
    const std::int32_t now = GetOVSystemTime();
    if (isNew) {
        SetTimeStamp(now);
        const Util::Status identified = StatusOf(InternalSetListIdent(nullptr));
        if (identified.Failed()) return identified;
    }
    SetModTimeStamp(now);

    int recNum = m_recNum;
    std::int64_t change = 0;
    RecordTable& table = *cache->GetTable();
    if (!isNew) cache->RecordChanges(recNum);
    const bool isEdited = isNew || m_dirty & writeUserFields || HasEntriesBesideRecord();
    const FieldGroups changed = isEdited ? allFields : internalFields;
    const Util::Status status = isNew ? table.Insert(recNum, record, change)
                                      : table.Update(recNum, record, change, changed);
    if (status.Failed()) return status;
    m_recNum = recNum;
    const auto fill = [&] {
        FillListRecord();
        EdListItemHdrTag* header = m_list->GetHeader(recNum);
        header->change = change;
        header->Set(EdListItemHdrTag::complete, true);
    };
    cache->RecordWritten(recNum, fill);
    GetRefDataPtr()->Become(RecordState::written, {change, cache->Watch(recNum)});
    if (isNew) {
        GetRefDataPtr()->m_adder = {this, cache->WatchAdded(recNum)};
        m_answered = cache->GetForeignEdits();
    }
    m_dirty = 0;
    if (!ContainAttributes()) return {};
    CAttributeContainer& attributes = GetAttributeContainer();
    if (isNew) attributes.BeginWithNone();
    return attributes.Save();
}

Util::Status CAbstractEdListElement::TakeNewerInternalFields() {
    ListCache* cache = m_list->GetCache();
    if (IsNew() || !cache || !cache->GetTable()) return {};
    // They may have come from a transaction that was rolled back since.
    const EdListItemHdrTag* row = m_list->GetHeader(m_recNum);
    if (!IsRefDataOutOfDate(0) && GetRefDataPtr()->GetState().HasInternalFieldsOf(row->change)) {
        return {};
    }
    const std::unique_ptr<ELRefCountedData> newest(CreateNewRefData(nullptr, 0));
    if (!newest || !WritableRecord()) return Refuse(Refusal::unreadable);
    const Util::Status status = cache->Read(m_recNum, *newest);
    if (status.Failed() || newest->GetState().IsNew()) return status;
    const RecordRenewal renewal(*m_list->m_info, *GetRefDataPtr());
    TakeBackInternalFields();
    if (TakeInternalFields(newest->GetDataPtr())) {
        const RecordState& state = GetRefDataPtr()->GetState();
        GetRefDataPtr()->Become(RecordState::completed,
                                {state.change, state.fate, newest->GetState().change});
    }
    return status;
}

bool CAbstractEdListElement::TakeInternalFields(const void* newest) {
    void* record = GetRefDataPtr()->GetDataPtr();
    if (m_dirty & writeInternalFields) {
        return m_unchangedInternal &&
               TakeOverInternalFields(*m_list->m_info, record, m_unchangedInternal->GetDataPtr(),
                                      newest);
    }
    CopyInternalFields(record, newest);
    return true;
}

// What belongs to the element goes up and down with it, and becomes inactive with it, until that is
// taken back. In a damaged file the `whole` that began it may be among its own parts, and they may
// be far too deep to have a level.
Util::Status CAbstractEdListElement::ChangeParts(int whole) {
    if (!HasChildren() || GetSubLevel() >= short{EdListItemHdrTag::subLevel}) return {};
    const short level = GetSubLevel() + 1;
    const bool hidden = GetIsHidden() && !m_list->SendUnchecked(ELMSG_PARTS_KEEP_STATUS);
    const std::unique_ptr<CAbstractEdListElement> part(AllocOne(featurePlain));
    for (const int recNum : m_list->GetCache()->GetChildren(m_recNum)) {
        const EdListItemHdrTag before = *m_list->GetHeader(recNum);
        part->SetRecNum(recNum);
        const bool shown = !GetIsHidden() && ElementUndo::Reactivates(*part);
        const bool isHidden = (before.GetIsHidden() || hidden) && !shown;
        if (recNum == whole ||
            (before.GetSublevel() == level && before.GetIsHidden() == isHidden)) {
            continue;
        }
        const ElementWriteLock lock(*part);
        if (!lock) return ExplainRefusedLock();
        Util::Status status = StatusOf(part->SetSubLevel(level));
        if (status.Succeeded() && isHidden != before.GetIsHidden()) {
            const ResultCode result = part->SetIsHidden(isHidden, CBFunctor0());
            if (Result::Failed(result)) status = Refuse(result, *part);
        }
        if (status.Succeeded()) status = part->StoreRecord();
        if (status.Succeeded()) status = part->ChangeParts(whole);
        if (status.Failed()) return status;
        EdListNotifyWritten(*part, before);
    }
    return {};
}

void EdListFillHeaderInfo(unsigned char* row, const CAbstractEdListElement& element) {
    auto* header = reinterpret_cast<EdListItemHdrTag*>(row);
    const CAbstractEdListElement* parent = element.UseAbstractParent();
    header->parent = parent ? parent->GetRecNum() : 0;
    header->flags = (header->flags & EdListItemHdrTag::complete) |
                    (element.GetSubLevel() & EdListItemHdrTag::subLevel);
    header->SetDeleted(element.GetDeleted());
    header->Set(EdListItemHdrTag::hidden, element.GetIsHidden());
    header->Set(EdListItemHdrTag::toBeDeleted, element.GetMarkedForDeletion());
    header->created = static_cast<std::int32_t>(element.GetTimeStamp());
    header->modified = static_cast<std::int32_t>(element.GetModTimeStamp());
}

void CAbstractEdListElement::FillListRecord() const {
    const auto* record = static_cast<const unsigned char*>(GetDiskDataPtr());
    if (!record) return;
    unsigned char* row = m_list->GetRow(m_recNum);
    EdListFillHeaderInfo(row, *this);
    for (const OVDataDict& field : *m_list->m_info) {
        if (field.row == OVDataDict::notInRow) continue;
        if (field.IsBesideRow()) {
            ElCopyStrToVariableCacheBuf(*reinterpret_cast<char**>(row + field.row),
                                        reinterpret_cast<const char*>(record + field.offset),
                                        field.size);
            continue;
        }
        if (field.rowFlag) {
            if (field.row) SetRowBits(row, field, GetRecordNumber(field, record));
            continue;
        }
        if (field.kind == OVDataDict::element) {
            const auto recNum = static_cast<std::int32_t>(GetRecordNumber(field, record));
            std::memcpy(row + field.row, &recNum, sizeof recNum);
        } else {
            std::memcpy(row + field.row, record + field.offset, field.GetWidth());
        }
    }
}

bool CAbstractEdListElement::WriteToDisk(int writeFlags) {
    if (!LeaveClosedFile()) return Succeeded(Refuse(Refusal::fileWasClosed));
    if (HasLostRecord()) BecomeNewAgain();
    // What its save had written besides, such as the transaction of an opening balance, was rolled
    // back too.
    if (IsNew() && HasDiskData() && GetRefDataPtr()->m_adder.saves) {
        const ResultCode result = Save();
        return result != ListResult::fail && Succeeded(StatusOf(result));
    }
    // Users' fields that were changed go along, also those that a rollback has taken away.
    const bool hasChangedOthers =
        m_dirty & writeUserFields || HasSetAttributes() || HasLostUserFields();
    if (writeFlags == writeInternalFields && !hasChangedOthers) {
        return Succeeded(WriteWith([](bool) { return Util::Status(); }));
    }
    const ElementWriteLock lock(*this);
    if (!lock) return Succeeded(ExplainRefusedLock());
    return Succeeded(WriteWith([this](bool) {
        WriteExtraData();
        return Util::Status();
    }));
}

ResultCode CAbstractEdListElement::Save(FormWinTag* form, int, void* editState) {
    LastFailure().clear();
    LastUnseenMessage().clear();
    if (!DBMgr::DBManager::GetActiveFileMgr()) return FailWith(DBMgr::RefuseWithoutFile());
    FormWinPassPendingWarnings(form);
    if (!LeaveClosedFile()) return FailWith(Refuse(Refusal::fileWasClosed));
    if (HasLostRecord()) BecomeNewAgain();
    // The rules look at other lists and at the preferences too.
    ResultCode result =
        Succeeded(EdListTakeOverChanges()) ? SetDataBeforeValidate() : ListResult::fail;
    if (!Result::Failed(result) && !Succeeded(CheckNameOfLevel(*this))) result = ListResult::fail;
    if (!Result::Failed(result)) result = PreLockValidate(form, editState);
    // The rules compare the element with the list as it is stored.
    RestoreRow();
    if (!Result::Failed(result)) result = SaveLocked(form, editState);
    if (Result::Failed(result)) RestoreRow();
    if (result == ListResult::fail && LastFailure().empty()) LastFailure() = LastUnseenMessage();
    return result;
}

ResultCode CAbstractEdListElement::SaveLocked(FormWinTag* form, void* editState) {
    LockReturnInfoType info;
    const ElementWriteLock lock(*this, &info);
    if (!lock) return ListResult::noWriteLock;
    SaveTurn turn(*m_list, IsNew());
    if (!turn) return ListResult::noWriteLock;
    // A lock keeps off other programs, but not this one.
    if (IsGone()) return FailWith(Refuse(Refusal::deletedMeanwhile));
    const bool withChildren = ChangeAffectsChildren();
    if (withChildren && !AcquireWriteLock4Children(&info)) return ListResult::noWriteLock;
    ResultCode result = ListResult::noWriteLock;
    const bool withInternalLock = NeedInternalLock();
    if (!withInternalLock || AcquireInternalLock(&info)) {
        if (AcquireAdditionalWriteLocks(&info)) {
            result = SaveInTurn(turn, form, editState);
            ReleaseAdditionalWriteLocks();
        }
        if (withInternalLock) ReleaseInternalLock();
    }
    if (withChildren) ReleaseWriteLock4Children();
    const bool isTold =
        turn.HasSpoken() || !LastUnseenMessage().empty() || FormWinHasPendingWarning(form);
    if (result == ListResult::fail && !isTold) {
        Succeeded(GetLastFailure(Refusal::byOtherModule));
    }
    return result;
}

ResultCode CAbstractEdListElement::SaveInTurn(SaveTurn& turn, FormWinTag* form, void* editState) {
    ResultCode result = Result::ok;
    bool withInternalLocks = false;
    std::int64_t judgedChanges = 0;  // by other users
    for (;;) {
        judgedChanges = OpenEdits::GetForeignChanges();
        // A question may have been open for long.
        if (!Succeeded(EdListTakeOverChanges())) return ListResult::fail;
        // The rules judge the record as it will be stored. What can't be so is refused then.
        CatchUpWithFile();
        if (m_hasOldAnswers) {
            m_hasOldAnswers = false;
            return FailWith(Refuse(Refusal::changedMeanwhile));
        }
        // An earlier save of this edit has left the old-edit copy as it was before that.
        if (CAbstractEdListElement* before = GetWritableOldEditData();
            before && before->IsNotNew() && before->IsRefDataOutOfDate(0)) {
            before->LoadRecord();
        }
        const ResultCode validated = Validate(form, editState);
        // It may have merged the element into the one whose name it was given.
        if (Result::Failed(validated) || IsGone()) return validated;
        if (result == Result::ok) result = validated;
        if (const ResultCode refused = OnValidate(form, editState, true); Result::Failed(refused)) {
            return refused;
        }
        const int records = m_list->GetFileCount();
        withInternalLocks = NeedInternalLocks4ElementWritten(editState);
        LockReturnInfoType info;
        if (!turn || (withInternalLocks && !AcquireInternalLocks4ElementWritten(&info))) {
            return ListResult::noWriteLock;
        }
        // The element that is locked may just have been made, and have this one's name.
        if (!turn.WasOvertaken() && m_list->GetFileCount() == records) break;
        if (withInternalLocks) ReleaseInternalLocks4ElementWritten();
    }

    // A parent that was chosen counts only while the box beside it is ticked.
    Util::Status status;
    if (GetMaxSubLevel() > 0 && !GetIsSub() && GetParentOfRecord(*this) != 0) {
        const std::unique_ptr<CAbstractEdListElement> none(AllocOne(featurePlain));
        status = StatusOf(SetParent(*none, CBFunctor0()));
    }

    // OK in a form in which nothing was entered is no change, neither here nor for others.
    if (OpenEdits::IsUntouched(form) && !HasSetAttributes() && !IsEditDataDirty(editState)) {
        ClearNeedsToBeWritten();
        if (withInternalLocks) ReleaseInternalLocks4ElementWritten();
        return result;
    }

    // Kept from here on: subscribers ask for it when the file has the new record already.
    GetStoredData();
    const bool adds = IsNew();
    m_isBeingSaved = true;
    auto* finishedFirst = dynamic_cast<FinishedBeforeWrite*>(this);
    bool isFinished = false, isOvertaken = false;
    const auto finishFirst = [&]() -> Util::Status {
        // Others could save until the transaction began, also what the rules would refuse now.
        isOvertaken = OpenEdits::GetForeignChanges() != judgedChanges;
        if (isOvertaken) return Refuse(Refusal::changedMeanwhile);
        CNotify<CNotifyDataEdListElementSaving>::NotifyAll({this});
        isFinished = finishedFirst != nullptr;
        if (isFinished) FinishSeparateEdit(form, true, editState);
        return {};
    };
    const auto writeTheRest = [&](bool isNew) {
        if (!WriteAdditionalElementData(isNew, editState)) {
            return GetLastFailure(Refusal::restNotSaved);
        }
        WriteExtraData();
        ElementWritten(isNew, editState);
        if (!finishedFirst) FinishSeparateEdit(form, isNew, editState);
        return Util::Status();
    };
    if (status.Succeeded()) {
        status = WriteWith(Prepared{writeTheRest, finishFirst});
        if (status.Failed() && isFinished) finishedFirst->UndoFinish();
    }
    m_isBeingSaved = false;
    if (adds && HasDiskData()) GetRefDataPtr()->m_adder.saves = true;
    m_wasSavedAsNew = adds && status.Succeeded();
    if (status.Succeeded() && finishedFirst) {
        const bool isSettled = !ActiveDatabase().InTransaction();
        finishedFirst->NoteSaved(isSettled ? nullptr : m_list->GetCache()->Watch(m_recNum));
    }
    if (withInternalLocks) ReleaseInternalLocks4ElementWritten();
    if (isOvertaken) return SaveInTurn(turn, form, editState);
    if (status.Failed()) return FailWith(status);
    UpdateDocManIfNeeded();
    return result;
}

ResultCode CAbstractEdListElement::DuplicateItself(const CAbstractEdListElement& source) {
    // By the time that the copy is saved, the source may have got others. Asking for them may also
    // give it a record of its own.
    if (source.ContainAttributes()) source.GetAttributeContainer().ReadOnce();
    const void* from = source.GetDiskDataPtr();
    void* to = WritableRecord();
    if (!from || !to) return Result::fail;
    CopyUserFields(to, from);
    SetDirty(userFieldsDirty, recordDataDirty);
    return Result::ok;
}

bool CAbstractEdListElement::ValidateAndCleanAttributes(int, bool) {
    if (!ContainAttributes()) return true;
    CAttributeContainer& attributes = GetAttributeContainer();
    if (!attributes.CleanAttributes()) return true;
    DBMgr::DMTransactionHelper transaction;
    return transaction.GetStatus().Succeeded() && attributes.Save().Succeeded() &&
           transaction.Commit().Succeeded();
}

bool CAbstractEdListElement::GetErrorStringForResult(ResultCode code, char* text, Util::TString&,
                                                     short&) {
    const auto answer = [&](const std::string& reason) {
        text[reason.copy(text, resultTextSize - 1)] = 0;
        return !reason.empty();
    };
    enum Entry {
        tooLong = 2,
        nameGoes = 3,
        parentInactive = 31,
        parentNotSaved = 32,
        fieldTooLong = 82,
    } entry;
    switch (code) {
        case ListResult::fail:
            return answer(LastFailure());
        case ListResult::noWriteLock:
            return answer(ExplainRefusedLock().GetMessage());
        case ListResult::noParent: {
            // Where none was chosen, the list has its own words.
            const CAbstractEdListElement* parent = UseAbstractParent();
            return parent && parent->IsGone() &&
                   answer(Refuse(Refusal::namesDeleted, parent->GetName(), m_list).GetMessage());
        }
        case ListResult::textTooLong:
            if (const LongText last = std::exchange(LongText::GetLast(), {});
                last.element == this && !last.field.empty()) {
                return answer(Text(Strings::engine, fieldTooLong, last.field));
            }
            entry = tooLong;
            break;
        case ListResult::nameOfElementToBeDeleted:
            entry = nameGoes;
            break;
        case ListResult::parentIsInactive:
            entry = parentInactive;
            break;
        case ListResult::parentIsNew:
            entry = parentNotSaved;
            break;
        default:
            return false;
    }
    GetIndStringC(GetOVWinInstance(), Strings::engine, entry, text, resultTextSize);
    return true;
}

bool CAbstractEdListElement::GetErrorStringForListLimit(ResultCode code, int stringList, int entry,
                                                        char* text) const {
    if (code != ListResult::listFull && code != ListResult::editionListFull) return false;
    GetIndStringC(GetOVWinInstance(), stringList, entry, text, resultTextSize);
    return true;
}
