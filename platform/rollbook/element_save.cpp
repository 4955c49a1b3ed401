// How an element reaches the company file, and how it leaves it.
#include <cstring>
#include <memory>

#include "platform/basekit/tstring.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/system_time.h"
#include "platform/traitbox/attribute_container.h"

namespace {

// Gives the write lock back that it took; an element that had one keeps it.
class WriteLock {
  public:
    explicit WriteLock(CAbstractEdListElement& element, LockReturnInfoType* info = nullptr)
        : m_element(element), m_granted(element.AcquireWriteLock(info)) {}
    ~WriteLock() {
        if (m_granted) m_element.ReleaseWriteLock();
    }
    WriteLock(const WriteLock&) = delete;
    WriteLock& operator=(const WriteLock&) = delete;
    explicit operator bool() const { return m_granted; }

  private:
    CAbstractEdListElement& m_element;
    const bool m_granted;
};

// Only one program at a time saves elements of a list, so that no two of them can give a name to
// two elements.
class SaveTurn {
  public:
    explicit SaveTurn(const CAbstractEdListElement& element) : m_list(*element.GetList()) {
        IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
        if (!file || !file->GetLocks().TakeTurn(m_list.m_type)) return;
        m_locks = &file->GetLocks();
        // The lock of an existing element respects that of the whole list; a new one has none.
        m_granted = element.IsNotNew() ||
                    m_locks->HeldByOther({DBMgr::LockKind::list, m_list.m_type}).empty();
        m_granted = m_granted && RefreshUnderLock(m_list);
    }
    ~SaveTurn() {
        if (m_locks) m_locks->EndTurn(m_list.m_type);
    }
    SaveTurn(const SaveTurn&) = delete;
    SaveTurn& operator=(const SaveTurn&) = delete;
    explicit operator bool() const { return m_granted; }

  private:
    EdListTag& m_list;
    DBMgr::Locks* m_locks = nullptr;
    bool m_granted = false;
};

}  // namespace

std::string& CAbstractEdListElement::LastFailure() {
    static std::string text;
    return text;
}

// Writes the record, lets `more` write what belongs to it, and tells everybody: all of it or
// nothing reaches the file.
template <class More>
Util::Status CAbstractEdListElement::WriteWith(More more) {
    const int recNum = m_recNum;
    const bool isNew = IsNew();
    const EdListItemHdrTag before = *m_list->GetHeader(recNum);
    const auto kind = !isNew && m_dirty == writeInternalFields ? elementMaintained : elementChanged;
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = StoreRecord();
    if (status.Succeeded()) status = more(isNew);
    // What was changed after the record was written has to reach the file too.
    if (status.Succeeded() && m_dirty) status = StoreRecord();
    if (status.Succeeded()) status = ChangeParts();
    if (status.Succeeded()) {
        EdListNotifyWritten(*this, before, kind);
        status = transaction.Commit();
    }
    if (status.Failed()) {
        m_recNum = recNum;
        m_dirty |= writeUserFields;
        LastFailure() = status.GetMessage();
    }
    return status;
}

Util::Status CAbstractEdListElement::StoreRecord() {
    ListCache* cache = m_list->GetCache();
    if (!cache || !cache->GetTable()) {
        return Util::Status(Result::fail, "This list keeps no records in the company file.");
    }
    if (const Util::Status status = cache->Refresh(); status.Failed()) return status;
    const bool isNew = IsNew();
    void* record = WritableRecord();
    if (!record) return Util::Status(Result::fail, "The record can't be read.");
    const Util::Status taken = TakeNewerFields(writeUserFields | writeInternalFields);
    if (taken.Failed()) return taken;
    const std::int32_t now = GetOVSystemTime();
    if (isNew) SetTimeStamp(now);
    SetModTimeStamp(now);

    int recNum = m_recNum;
    std::int64_t change = 0;
    RecordTable& table = *cache->GetTable();
    if (!isNew) cache->RecordChanges(recNum);
    const FieldGroups changed = m_dirty == writeInternalFields ? internalFields : allFields;
    const Util::Status status = isNew ? table.Insert(recNum, record, change)
                                      : table.Update(recNum, record, change, changed);
    if (status.Failed()) return status;
    m_recNum = recNum;
    GetRefDataPtr()->m_change = change;
    cache->RecordWritten(recNum, [&] {
        FillListRecord();
        EdListItemHdrTag* header = m_list->GetHeader(recNum);
        header->change = change;
        header->Set(EdListItemHdrTag::complete, true);
    });
    m_dirty = 0;
    return ContainAttributes() ? GetAttributeContainer()->Save() : Util::Status();
}

Util::Status CAbstractEdListElement::TakeNewerFields(int kinds) {
    kinds &= ~m_dirty;
    if (IsNew() || kinds == 0 || !IsRefDataOutOfDate(0)) return {};
    const std::unique_ptr<ELRefCountedData> newest(CreateNewRefData(nullptr, 0));
    void* record = WritableRecord();
    if (!newest || !record) return Util::Status(Result::fail, "The record can't be read.");
    std::int64_t change = 0;
    const Util::Status status =
        m_list->GetCache()->GetTable()->Read(m_recNum, newest->GetDataPtr(), change);
    if (status.Failed() || change == 0) return status;
    if (kinds & writeUserFields) {
        CopyUserFields(record, newest->GetDataPtr());
        ReadExtraFromDisk();
    }
    if (kinds & writeInternalFields) CopyInternalFields(record, newest->GetDataPtr());
    return status;
}

// What belongs to the element goes up and down with it, and becomes inactive with it.
Util::Status CAbstractEdListElement::ChangeParts() {
    Util::Status status;
    if (!HasChildren()) return status;
    const short level = GetSubLevel() + 1;
    const bool hidden = GetIsHidden();
    const std::unique_ptr<CAbstractEdListElement> part(AllocOne(featurePlain));
    for (const int recNum : m_list->GetCache()->GetChildren(m_recNum)) {
        if (status.Failed()) break;
        const EdListItemHdrTag* header = m_list->GetHeader(recNum);
        if (header->GetSublevel() == level && header->GetIsHidden() >= hidden) continue;
        part->SetRecNum(recNum);
        const WriteLock lock(*part);
        if (!lock) {
            return Util::Status(Result::fail, Util::TString(GetOVWinInstance(), 3100, 1).c_str());
        }
        const EdListItemHdrTag before = *header;
        part->SetSubLevel(level);
        if (hidden) part->SetIsHidden(true, CBFunctor0());
        status = part->StoreRecord();
        if (status.Succeeded()) status = part->ChangeParts();
        if (status.Succeeded()) EdListNotifyWritten(*part, before);
    }
    return status;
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

void CAbstractEdListElement::FillListRecord() {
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
    if (writeFlags == writeInternalFields && !(m_dirty & writeUserFields)) {
        return WriteWith([](bool) { return Util::Status(); }).Succeeded();
    }
    const WriteLock lock(*this);
    return lock && WriteWith([this](bool) {
                       WriteExtraData();
                       return Util::Status();
                   }).Succeeded();
}

ResultCode CAbstractEdListElement::Save(FormWinTag* form, int, void* editState) {
    LastFailure().clear();
    if (const ResultCode result = SetDataBeforeValidate(); Result::Failed(result)) return result;
    if (const ResultCode result = PreLockValidate(form, editState); Result::Failed(result)) {
        return result;
    }
    LockReturnInfoType info;
    const WriteLock lock(*this, &info);
    if (!lock) return ListResult::noWriteLock;
    const SaveTurn turn(*this);
    if (!turn) return ListResult::noWriteLock;
    const bool withChildren = ChangeAffectsChildren();
    if (withChildren && !AcquireWriteLock4Children(&info)) return ListResult::noWriteLock;
    ResultCode result = ListResult::noWriteLock;
    if (AcquireAdditionalWriteLocks(&info)) {
        result = SaveLocked(form, editState);
        ReleaseAdditionalWriteLocks();
    }
    if (withChildren) ReleaseWriteLock4Children();
    return result;
}

ResultCode CAbstractEdListElement::SaveLocked(FormWinTag* form, void* editState) {
    const ResultCode result = Validate(form, editState);
    // It may have merged the element into the one whose name it was given.
    if (Result::Failed(result) || IsGone()) return result;
    if (const ResultCode refused = OnValidate(form, editState, true); Result::Failed(refused)) {
        return refused;
    }
    const bool withInternalLocks = NeedInternalLocks4ElementWritten(editState);
    LockReturnInfoType info;
    if (withInternalLocks && !AcquireInternalLocks4ElementWritten(&info)) {
        return ListResult::noWriteLock;
    }
    const Util::Status status = WriteWith([&](bool isNew) {
        if (!WriteAdditionalElementData(isNew, editState)) {
            return Util::Status(Result::fail, "What belongs to the record can't be saved.");
        }
        WriteExtraData();
        ElementWritten(isNew, editState);
        FinishSeparateEdit(form, isNew, editState);
        return Util::Status();
    });
    if (withInternalLocks) ReleaseInternalLocks4ElementWritten();
    if (status.Failed()) return ListResult::fail;
    UpdateDocManIfNeeded();
    return result;
}

bool CAbstractEdListElement::DeleteElement(bool inUseChecked, bool, DeleteState) {
    if (IsNew()) return false;
    const WriteLock lock(*this);
    if (!lock || GetDeleted() || (!inUseChecked && InUse(false)) || !IsOKToDelete() ||
        HasChildren()) {
        return false;
    }
    DBMgr::DMTransactionHelper transaction;
    bool deleted = transaction.GetStatus().Succeeded() && Delete();
    if (deleted) {
        CNotifyDataEdListElement{elementDeleted, m_list, this}.NotifyAll();
        deleted = transaction.Commit().Succeeded();
    }
    if (!deleted) {
        SetRefDataPtr(nullptr);
        m_dirty = 0;
        return false;
    }
    DeleteFromDocMan(false);
    return true;
}

bool CAbstractEdListElement::Delete() {
    if (Result::Failed(SetDeleted(true))) return false;
    const Util::Status status = StoreRecord();
    if (status.Failed()) LastFailure() = status.GetMessage();
    return status.Succeeded();
}

ResultCode CAbstractEdListElement::DuplicateItself(const CAbstractEdListElement& source) {
    const void* from = source.GetDiskDataPtr();
    void* to = WritableRecord();
    if (!from || !to) return Result::fail;
    CopyUserFields(to, from);
    SetDirty(userFieldsDirty, recordDataDirty);
    return Result::ok;
}

bool CAbstractEdListElement::ValidateAndCleanAttributes(int, bool) {
    if (!ContainAttributes() || !GetAttributeContainer()->CleanAttributes()) return true;
    DBMgr::DMTransactionHelper transaction;
    return transaction.GetStatus().Succeeded() && GetAttributeContainer()->Save().Succeeded() &&
           transaction.Commit().Succeeded();
}

bool CAbstractEdListElement::GetErrorStringForResult(ResultCode code, char* text, Util::TString&,
                                                     short&) {
    constexpr int engineTexts = 3100;
    const auto answer = [&](const std::string& reason) {
        text[reason.copy(text, 255)] = 0;
        return !reason.empty();
    };
    int entry = 0;
    switch (code) {
        case ListResult::fail:
            return answer(LastFailure());
        case ListResult::noWriteLock:
            if (const Util::Status failure = GetLockFailure(); failure.Failed()) {
                return answer(failure.GetMessage());
            }
            entry = 1;
            break;
        case ListResult::textTooLong:
            entry = 2;
            break;
        case ListResult::nameOfElementToBeDeleted:
            entry = 3;
            break;
        case ListResult::parentIsInactive:
            entry = 31;
            break;
        case ListResult::parentIsNew:
            entry = 32;
            break;
        default:
            return false;
    }
    GetIndStringC(GetOVWinInstance(), engineTexts, entry, text);
    return true;
}

bool CAbstractEdListElement::GetErrorStringForListLimit(ResultCode code, int stringList, int entry,
                                                        char* text) const {
    if (code != ListResult::listFull && code != ListResult::editionListFull) return false;
    GetIndStringC(GetOVWinInstance(), stringList, entry, text);
    return true;
}
