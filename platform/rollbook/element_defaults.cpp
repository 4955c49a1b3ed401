// What an element does where its list has nothing of its own to say.
#include <cstring>
#include <string>
#include <string_view>

#include "platform/basekit/result.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/traitbox/attribute_container.h"

using Element = CAbstractEdListElement;

// Additional locks and children: most elements have none.
bool Element::ChangeAffectsChildren() { return false; }
bool Element::AcquireWriteLock4Children(LockReturnInfoType*) { return true; }
void Element::ReleaseWriteLock4Children() {}
bool Element::NeedInternalLock() { return false; }
bool Element::NeedInternalLocks4ElementWritten(void*) { return false; }
bool Element::AcquireInternalLocks4ElementWritten(LockReturnInfoType*) { return true; }
void Element::ReleaseInternalLocks4ElementWritten() {}
bool Element::AcquireAdditionalWriteLocks(LockReturnInfoType*) { return true; }
void Element::ReleaseAdditionalWriteLocks() {}
bool Element::ApplyAdditionalWriteLocks(Element&) { return true; }
bool Element::AcquireWriteLockForUnitCostChange(LockReturnInfoType*) { return true; }

// Identity and place.
OvEnumerations::EdListTypeType Element::GetEdListType() const { return m_list->m_type; }
ResultCode Element::InternalSetListIdent(const char*) { return Result::ok; }
bool Element::GUIDAlreadyUsed(const char*) { return false; }
char* Element::GetQualifiedNameForAuditTrail(char* buffer) const {
    return GetQualifiedName(buffer);
}
bool Element::StringToItem(const char* text, SearchModeType mode, short) {
    SetRecNum(EdListStringToItem(m_list, text, 0, mode));
    return IsValid();
}
bool Element::StringToItemNoANum(const char* text, short, SearchModeType mode) {
    return StringToItem(text, mode, 0);
}
short Element::GetView() const { return 0; }
bool Element::CompareView(short view) const { return view == 0 || view == GetView(); }
short Element::GetAbstractType() const { return 0; }
ResultCode Element::SetAbstractType(short) { return Result::ok; }
short Element::GetElementType() const { return 0; }
void Element::SetElementType(short) {}
void Element::SetTypeFromView(short) {}
short Element::GetSubLevel() const { return 0; }
ResultCode Element::SetSubLevel(short) { return Result::ok; }
ResultCode Element::SetParent(const Element&, CBFunctor0) { return Result::ok; }
bool Element::GetIsSub() const { return false; }
short Element::GetMaxSubLevel() const { return 0; }
bool Element::CanElementHaveSubs(long& reason) const {
    reason = 0;
    return false;
}
bool Element::CanElementCreateNewSubs(long& reason) const { return CanElementHaveSubs(reason); }
bool Element::CanAddThisItem(const Element&) { return true; }
CanMoveElementType Element::CanMoveElement() const { return moveNever; }
bool Element::IsOkToReArrange() const { return true; }
void Element::ParentRootChanged4Children() {}
void Element::MakeChildrenSpecificChanges(Element&, const Element*) {}

// Data.
std::int64_t Element::GetTransactionCount() const { return 0; }
ResultCode Element::SetTransactionCount(std::int64_t) { return Result::ok; }
std::int64_t Element::GetTimeStamp() const { return m_list->GetHeader(m_recNum)->GetTimeStamp(); }
std::int64_t Element::GetModTimeStamp() const {
    return m_list->GetHeader(m_recNum)->GetModTimeStamp();
}
std::int64_t Element::GetInternalDbModTimeStamp() const { return GetModTimeStamp(); }
bool Element::UpdateListElementWithInternalDbModTime(int, short) { return true; }
ResultCode Element::SetTimeStamp(std::int64_t) { return Result::ok; }
ResultCode Element::SetModTimeStamp(std::int64_t) { return Result::ok; }
unsigned char Element::GetDeleted() const { return m_list->GetHeader(m_recNum)->GetDeleted(); }
ResultCode Element::SetDeleted(unsigned char) { return Result::ok; }
unsigned char Element::GetIsHidden() const { return m_list->GetHeader(m_recNum)->GetIsHidden(); }
ResultCode Element::SetIsHidden(unsigned char, CBFunctor0) { return Result::ok; }
unsigned char Element::GetMarkedForDeletion() const {
    return m_list->GetHeader(m_recNum)->GetIsToBeDeleted();
}
ResultCode Element::SetMarkedForDeletion(unsigned char) { return Result::ok; }
const char* Element::GetName(char* buffer, NameModType) const {
    if (buffer) *buffer = 0;
    return "";
}
char* Element::GetListName() const { return const_cast<char*>(GetName()); }
void Element::GetDescName(EdlistShowNameTag, char* buffer) const { GetName(buffer); }
ResultCode Element::SetName(const char*, CBFunctor0) { return Result::ok; }
ResultCode Element::SetSearchKey(const char*) { return Result::ok; }
ResultCode Element::ValidateToBeDeleted(unsigned char) { return Result::ok; }
CAttributeContainer& Element::GetAttributeContainer() const {
    static CAttributeContainer none;
    none.ClearAttributes();
    return none;
}
bool Element::ContainAttributes() const { return false; }
bool Element::IsAttributesDirty() const { return false; }
void Element::SetHasAttachments(bool) {}
bool Element::GetHasAttachments() const { return false; }

// Record and copies.
Element* Element::AllocOne(FeatureType) const { return nullptr; }
void Element::FreeOne(Element* element) const { delete element; }
void Element::Init() {}
void Element::Cleanup() {}
void Element::FeatureSpecialSetup() {}
void Element::PostInit(const Element*) {}
void Element::CopyFieldsFrom(const Element&) {}
ELRefCountedData* Element::GetRefDataPtr() const { return nullptr; }
void Element::SetRefDataPtr(ELRefCountedData*) {}
ELRefCountedData* Element::CreateNewRefData(ELRefCountedData**, unsigned long) { return nullptr; }
void Element::CopyInternalFieldsFromList(void*) {}
const Element* Element::GetOldEditData() const { return nullptr; }
Element* Element::GetWritableOldEditData() { return nullptr; }
void Element::InitAfterRead() {}
void Element::ReadExtraFromDisk() {}
ResultCode Element::InitializeListData() { return Result::ok; }
void Element::InitRebuildRecord() {}

// Saving, after the record itself.
// Nobody sees the blanks at the end of a name, so they can't tell it from another.
ResultCode Element::SetDataBeforeValidate() {
    const std::string_view name = GetName();
    const std::size_t length = name.find_last_not_of(' ') + 1;
    if (length < name.size()) SetName(std::string(name.substr(0, length)).c_str(), CBFunctor0());
    return Result::ok;
}
bool Element::OnPreLockValidate(FormWinTag*, void*) { return true; }
ResultCode Element::PreLockValidate(FormWinTag* form, void* editState) {
    return OnPreLockValidate(form, editState) ? Result::ok : Result::fail;
}
ResultCode Element::Validate(FormWinTag*, void*) { return SetDataBeforeValidate(); }
ResultCode Element::OnValidate(FormWinTag*, void*, bool) { return Result::ok; }
bool Element::WriteAdditionalElementData(bool, void*) { return true; }
void Element::WriteExtraData() {}
void Element::ElementWritten(bool, void*) {}
void Element::FinishSeparateEdit(FormWinTag*, bool, void*) {}
void Element::ElementPostProcess(void*) {}
bool Element::WasEditChangeMajor(void*) { return false; }

// Copies that the user makes of an element.
bool Element::IsOkDuplicate() { return true; }
bool Element::PopupSpecialDup(short) { return false; }
ResultCode Element::DuplicateFinish(const Element&) { return Result::ok; }

// Use, deletion, merging.
bool Element::InUse(unsigned char) { return false; }
bool Element::CanHide() const { return true; }
bool Element::IsOKToDelete() { return true; }
bool Element::IsSpecialRecord() const { return false; }
ResultCode Element::IsDeferredDeleteOK() const { return Result::ok; }
CanMergeTag Element::CanMerge(Element& target, long& reason) const {
    reason = 0;
    return target.m_list == m_list && target.m_recNum != m_recNum ? mergeAllowed : mergeRefused;
}
void Element::DoDataSpecificPostMergeProcessing() {}
bool Element::UsedInMaster(MasterType*) { return false; }
bool Element::UsedInTarg(TargType*) const { return false; }
bool Element::UpdateItemInMaster(MasterType*, Element&) { return false; }
bool Element::UpdateItemInTarg(TargType*, Element&) { return false; }
bool Element::ElementHasTargets() const { return CountTransactions() > 0; }
bool Element::ElementHasMemorizedTransactions() const { return false; }

// Forms and list windows.
void Element::InitializeEditForm(FormWinTag*, short) {}
// What belongs to an inactive element is inactive too.
bool Element::InactiveEditCheckboxNotAllowed(short) {
    const Element* parent = UseAbstractParent();
    return parent && parent->GetIsHidden() && GetIsSub();
}
short Element::BeforeKey(short, KeyEvenInfoTag*, FormWinTag*) { return 0; }
short Element::ExitField(FormWinTag*, short, int) { return 0; }
ResultCode Element::FormButtonClick(FormWinTag*, short, short) { return Result::ok; }
ResultCode Element::FieldDataChanged(FormWinTag*, short) { return Result::ok; }
ResultCode Element::FormValidateField(FormWinTag*, short, void*, unsigned char) {
    return Result::ok;
}
bool Element::OnGetHintText(char*, short) { return false; }
void Element::FormDestroy(FormWinTag*) {}
void Element::FormClose(FormWinTag*) {}
bool Element::OnFieldHasCustomStaticText(short) { return false; }
bool Element::OnGetFieldCustomStaticText(short, Util::TString&) { return false; }
void Element::TweakFormUIOnValidateFailed(FormWinTag*, ResultCode) {}
void* Element::InitEditState(std::int64_t) { return nullptr; }
void Element::DestroyEditState(void*) {}
void Element::ReinitEditState(void*, std::int64_t) {}
bool Element::ShouldUseEditStateForCOM() const { return true; }
void Element::PrepareForNext(FormWinTag*, int, short) {}
void Element::SetPopMenuState(SetMenuStateTag*, short) {}
void Element::FormSetMenuState(SetMenuStateTag*) {}
bool Element::FormDoMenuCommand(FormWinTag*, int) { return false; }
short Element::DoubleClick(void*, FOListColIdType*) { return 0; }
void Element::EdlistCustomizeEditUI(EdListTag*, FOListColIdType*, short) {}
void Element::UserAction(short, FormWinTag*) {}
void Element::AdviseNotificationLists() {}
void Element::UnadviseNotificationLists() {}
short Element::GetPopupStringsFormat() const { return 0; }
bool Element::SetupOrvaAdd(char*, short, std::int64_t, EdListAddNewMiscData*) { return false; }
bool Element::CanAddItem() const { return true; }
EDLConfirm* Element::GetEdListConfirm() const {
    if (m_confirm) return m_confirm;
    if (!m_ownConfirm) m_ownConfirm = new EDLConfirm;
    return m_ownConfirm;
}
void Element::SetEdListConfirm(EDLConfirm* confirm) { m_confirm = confirm; }

// Verification and moving to older files.
ResultCode Element::VerifyStart(unsigned char) { return Result::ok; }
bool Element::VerifyData(unsigned char*, unsigned char, std::uint64_t, UList<VerifyIfcType>*) {
    return true;
}
void Element::VerifyStop() {}
void Element::VerifyDump() {}
void Element::DumpData(const char*) {}
bool Element::ListNeedsToBeVerified() const { return false; }
void Element::FixUpDataForReverseMigrateElement() {}
