// What an element remembers of its own changes, so that neither what others write nor a rollback
// takes them away.
#include <algorithm>
#include <utility>

#include "platform/filewarden/active_file.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/rival_rows.h"
#include "platform/traitbox/attribute_container.h"

// ForgetLost runs on a temporary copy of the own writes, so asking changes nothing. WriteToDisk
// asks this to learn whether users' fields must go along.
bool CAbstractEdListElement::HasLostUserFields() const {
    const ELRefCountedData* data = GetRefDataPtr();
    // Who has read a newer state has forgotten them. The search takes longer with every write.
    return data && !data->GetState().IsNewOrStored() && OwnWrites(data->m_ownWrites).ForgetLost();
}

// Null when the class has no attributes or its record no such field. Otherwise each call also ties
// them to the present m_recNum, so it has to be called again after the number changes, as
// BecomeNewAgain does.
CAttributeContainer* CAbstractEdListElement::GetAttributesIn(ELRefCountedData& data) const {
    if (!ContainAttributes()) return nullptr;
    const DataListInfo& layout = *m_list->m_info;
    const auto* field = std::ranges::find(layout, OVDataDict::attributes, &OVDataDict::kind);
    if (field == layout.end()) return nullptr;
    auto* attributes = static_cast<CAttributeContainer*>(field->In(data.GetDataPtr()));
    attributes->SetListOwnerAccessFlag(0, ElementRef(m_list->m_type, m_recNum));
    return attributes;
}

bool CAbstractEdListElement::HasSetAttributes() const {
    ELRefCountedData* data = GetRefDataPtr();
    const CAttributeContainer* attributes = data ? GetAttributesIn(*data) : nullptr;
    return attributes && attributes->IsChanged();
}

// Makes a change of attributes alone count as a change of users' fields, so that WriteWith treats
// it as one. A new element is written whole and needs no mark.
void CAbstractEdListElement::NoteSetAttributes() {
    if (m_dirty & writeUserFields || IsNew() || !HasSetAttributes()) return;
    KeepUnchangedRecord();
    m_dirty |= writeUserFields;
}

// The copy carries the change number of its source, but not the unsaved changes of its attributes;
// KeepOwn keeps those apart.
std::unique_ptr<ELRefCountedData> CAbstractEdListElement::CopyUserFieldsOf(ELRefCountedData& data) {
    std::unique_ptr<ELRefCountedData> copy(CreateNewRefData(nullptr, 0));
    if (!copy) return nullptr;
    m_list->m_info->Copy(copy->GetDataPtr(), data.GetDataPtr(), userFields);
    copy->Become(RecordState::copied, {data.GetState().change});
    if (CAttributeContainer* attributes = GetAttributesIn(*copy)) attributes->TakeBackChanges();
    return copy;
}

std::unique_ptr<ELRefCountedData> CAbstractEdListElement::CopyInternalFieldsOf(
    ELRefCountedData& data) {
    std::unique_ptr<ELRefCountedData> copy(CreateNewRefData(nullptr, 0));
    if (copy) m_list->m_info->Copy(copy->GetDataPtr(), data.GetDataPtr(), internalFields);
    return copy;
}

// TakeUp puts back what this returns. Where users' fields may still be lost, it keeps the record
// that ForgetLost has handed back, or else a copy of the present fields.
CAbstractEdListElement::Kept CAbstractEdListElement::KeepOwn() {
    Kept kept;
    ELRefCountedData& data = *GetRefDataPtr();
    OwnWrites::Record former = data.m_ownWrites.ForgetLost();
    if (data.m_ownWrites.MayLoseUserFields()) {
        kept.written = former ? std::move(former) : CopyUserFieldsOf(data);
    }
    const CAttributeContainer* attributes = GetAttributesIn(data);
    if (attributes && attributes->IsChanged()) {
        kept.attributes = std::make_unique<CAttributeContainer>(*attributes);
    }
    return kept;
}

void CAbstractEdListElement::TakeUp(Kept kept) {
    if (!kept.written && !kept.attributes) return;
    ELRefCountedData& data = *GetRefDataPtr();
    if (CAttributeContainer* attributes = GetAttributesIn(data)) {
        if (kept.attributes) *attributes = *kept.attributes;
        attributes->ReadOthers().LogFailure();
    }
    if (!kept.written) return;
    data.m_ownWrites.NoteOthers(*m_list->m_info, std::move(kept.written), CopyUserFieldsOf(data));
}

OwnWrites::Record CAbstractEdListElement::TakeBackOthers() {
    ELRefCountedData& data = *GetRefDataPtr();
    OwnWrites::Record former = data.m_ownWrites.TakeBackOthers(
        *m_list->m_info, data.GetDataPtr(), [&](auto& own) { return CopyUserFieldsOf(own); });
    if (CAttributeContainer* attributes = former ? GetAttributesIn(data) : nullptr) {
        // Those that it had saved count as set again.
        const CAttributeContainer& before = *GetAttributesIn(*former);
        attributes->TakeOver(before, before);
    }
    return former;
}

void CAbstractEdListElement::TakeBackInternalFields() {
    ELRefCountedData& data = *GetRefDataPtr();
    const OwnWrites::Record former = data.m_ownWrites.ForgetLostInternalFields();
    if (!former) return;
    // When internal fields were changed after the write, the state as written is in
    // m_unchangedInternal and no longer in the record.
    const bool wasChangedSince = m_dirty & writeInternalFields && m_unchangedInternal;
    void* written = wasChangedSince ? m_unchangedInternal->GetDataPtr() : data.GetDataPtr();
    PutBackInternalFields(*m_list->m_info, data.GetDataPtr(), written, former->GetDataPtr());
    // Comes last, as PutBackInternalFields still needs `written` as it was written; afterwards it
    // holds the state from before the lost write.
    CopyInternalFields(written, former->GetDataPtr());
}

// Only the element that inserted the record, noted in m_adder by StoreRecord, answers yes; another
// that shares the data doesn't.
bool CAbstractEdListElement::HasLostRecord() const {
    const ELRefCountedData* data = GetRefDataPtr();
    return IsNotNew() && data && data->IsLost() && data->m_adder.element == this;
}

void CAbstractEdListElement::BecomeNewAgain() {
    // Others that share the data keep theirs. `data` is bound only after this, since the copy may
    // take its place.
    if (GetRefDataPtr()->IsShared()) TakeCopyOf(*GetRefDataPtr());
    ELRefCountedData& data = *GetRefDataPtr();
    // `saves` stays, since WriteToDisk reads it next to decide whether the whole Save has to run
    // again.
    data.m_adder = {nullptr, nullptr, data.m_adder.saves};
    // May need m_unchangedInternal, so it comes before the reset.
    TakeBackInternalFields();
    m_unchangedInternal.reset();
    m_dirty = writeUserFields;
    m_wasSavedAsNew = false;
    // The locks are named by the record number, so they are released before it becomes 0.
    DBMgr::Locks* locks = FileLocks();
    const auto release = [&](DBMgr::LockKind kind, int count) {
        if (locks && count > 0) locks->Release({kind, m_list->m_type, m_recNum});
    };
    release(DBMgr::LockKind::write, m_writeLocks);
    release(DBMgr::LockKind::internal, m_internalLocks);
    release(DBMgr::LockKind::use, m_useLocks);
    TakeBackOthers();
    m_recNum = 0;
    // Bound to no record, its attributes are all new again.
    GetAttributesIn(data);
    m_unchanged.reset();
    data.Become(RecordState::becameNewAgain, {});
    // Comes when the element is new again, so that its next save can finish the edit afresh.
    if (auto* finished = dynamic_cast<FinishedBeforeWrite*>(this)) finished->UndoFinish();
}
