// Customers and their jobs. A job has the currency of the customer at its top, its root, and shares
// that one's ship-to addresses; what lies below a name follows it to another root.
#include <algorithm>
#include <utility>

#include "frame/refused_setters.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/links.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// A file of records and keys has no rows that could move.
bool HasShipToRows() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file && static_cast<FileKind>(file->GetKind()) != FileKind::records;
}

}  // namespace

bool CName::CanElementHaveSubs(long& reason) const {
    reason = 0;
    return GetType() == NAME_CUSTOMER;
}

CanMoveElementType CName::CanMoveElement() const {
    return GetType() == NAME_CUSTOMER ? moveAnywhere : moveNever;
}

bool CName::HasTEJData() const {
    return GetJobStatus() != 0 || GetJobStart() != NullDate || GetJobProjectedEnd() != NullDate ||
           GetJobEnd() != NullDate || *GetJobDescription() || ReadRecNum(placeOfJobType) > 0;
}

void CName::ClearTEJData() {
    NameType* record = Writable();
    if (!record) return;
    std::ranges::fill(record->jobDescription, '\0');
    record->jobStatus = 0;
    record->jobStart = record->jobProjectedEnd = record->jobEnd = NullDate;
    record->jobType = record->jobValue = 0;
    record->estimateTotal = BalType();
}

void CName::TEJJobStatusChanged() {
    constexpr short closed = 4, notAwarded = 5;
    if ((GetJobStatus() == closed || GetJobStatus() == notAwarded) && GetJobEnd() == NullDate) {
        TakenOrTold(*this, {SetJobEnd(GetSystemDate())});
    }
}

unsigned char CName::CanAddAJob(unsigned char warns) const {
    constexpr int hasJobData = 440;
    if (!HasTEJData() || IsJob() || HasChildren()) return true;
    if (warns) OVWarnMsgO(hasJobData);
    return false;
}

bool CName::CanAddThisItem(const CAbstractEdListElement& parent) {
    constexpr int takesNoJob = 467;
    if (GetType() != NAME_CUSTOMER) return true;
    if (!TreeElement::CanAddThisItem(parent)) return false;
    const auto* name = dynamic_cast<const CName*>(&parent);
    if (name && name->CanAddAJob(false)) return true;
    OVWarnMsgO(takesNoJob);
    return false;
}

// In a damaged file a customer may lie below a vendor.
const CName& CName::GetParentRoot() const {
    const CAbstractEdListElement* root = this;
    for (;;) {
        const CAbstractEdListElement* above = root->UseAbstractParent();
        if (!above || above->GetAbstractType() != root->GetAbstractType()) break;
        root = above;
    }
    return static_cast<const CName&>(*root);
}

int CName::FindRootRecNum() const {
    const CName& root = GetParentRoot();
    return root.IsNew() ? 0 : root.GetRecNum();
}

int CName::GetRootDependencyCount() const {
    const int noted = Read(placeOfRootDependencyCount);
    if (noted != 0 || IsNew()) return noted;
    std::vector<int> linked;
    // What can't be read may bind it.
    if (ReadLinkedNames(GetRecNum(), linked).Failed()) return 1;
    const int root = linked.empty() ? 0 : CName(GetRecNum(), featurePlain).FindRootRecNum();
    return static_cast<int>(std::ranges::count_if(
        linked, [&](int name) { return CName(name, featurePlain).FindRootRecNum() == root; }));
}

// While the name is edited.

ResultCode CName::_SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender) {
    return Write(FindPlaceOfParent(), parent.GetRecNum(), sender);
}

ResultCode CName::SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const int parentBefore = ReadRecNum(placeOfParent), rootBefore = FindRootRecNum();
    const ResultCode result = TreeElement::SetParent(parent, sender);
    if (Result::Failed(result)) return result;
    if (IsNew()) GetWorkspace().chosenParent = {parent.GetRecNum(), parent.GetName()};
    // Others may part the two parents before it is saved.
    if (Loaded()) Loaded()->shipTo.isMoving = true;
    if (IsMultiCurrencySupported() && FindRootRecNum() != rootBefore) {
        if (!ParentRootChangedInMem()) {
            // Its addresses would be lost.
            _SetParent(CName(parentBefore, featurePlain));
            Succeeded(Refuse(Refusal::unreadable));
            return Result::fail;
        }
        // The next edit of an address locks the new one.
        ReleaseWriteLockOnParentRoot();
    }
    OnParentChange();
    return result;
}

// A job whose currency nobody has chosen takes that of its parent.
void CName::OnParentChange() {
    if (!IsJob() || IsNotNew() || !(HasDefaultCurrency() || GetCurrency().IsNotValid())) return;
    SetCurrency(GetParent().GetCurrency());
    m_defaultCurrency = GetCurrency().GetRecNum();
    m_isDefaultHome = m_defaultCurrency == HomeCurrencyId();
}

// The name has the addresses of its new root now, with those that it takes along.
bool CName::ParentRootChangedInMem() {
    if (!HasShipToRows()) return true;
    if (!Writable()) return false;
    // The default of a new name that begins like another isn't the new root's.
    ShipToAddresses& held = Loaded()->shipTo;
    const bool wasMoving = std::exchange(held.isMoving, IsNotNew() || *Loaded()->defaultShipToId);
    ShipToAddresses made;
    if (!MakeShipToAddresses(FindRootRecNum(), made)) {
        held.isMoving = wasMoving;
        return false;
    }
    held = std::move(made);
    SetParentRootRecNum(HasAParent() ? FindRootRecNum() : 0);
    if (FormWinTag* form = GetEditForm()) InitShipToData(form);
    return true;
}

// When it has been written.

Util::Status CName::ChangeJobs(const std::function<Util::Status(CName& job)>& change) {
    std::vector<int> jobs = GetList()->GetCache()->GetDescendants(GetRecNum());
    // The lowest comes first: a job that gets another level brings along what lies below it, which
    // would be written twice.
    std::ranges::reverse(jobs);
    CName job(featurePlain);
    for (const int recNum : jobs) {
        job.SetRecNum(recNum);
        const ElementWriteLock lock(job);
        if (!lock) return ExplainRefusedLock();
        MakeChildrenSpecificChanges(job, GetOldName());
        if (const Util::Status status = change(job); status.Failed()) return status;
        if (job.IsDirty() && !job.WriteToDisk()) return GetLastFailure(Refusal::restNotSaved);
    }
    return {};
}

// The rows of a former root stay until every job has taken its address from them. A job that can't
// follow takes the save along.
void CName::ParentRootChanged4Children() {
    const CName* old = GetOldName();
    if (!old || GetType() != NAME_CUSTOMER) return;
    const int root = FindRootRecNum();
    const ShipToAddresses::Ids brought = std::exchange(GetWorkspace().broughtShipTos, {});
    Util::Status status =
        ChangeJobs([&](CName& job) { return job.ParentRootChangedForJob(root, brought); });
    if (status.Succeeded() && !old->HasAParent() && HasShipToRows())
        status = RowcellarShipToList::Expire(GetRecNum());
    FailSaveOn(status);
}

// Its default may have come along with the name that it follows.
Util::Status CName::ParentRootChangedForJob(int root, const ShipToAddresses::Ids& brought) {
    if (!IsJob() || !ReadFromDisk()) return {};
    if (const auto found = brought.find(Loaded()->defaultShipToId); found != brought.end()) {
        Write(PLACE_OF(defaultShipToId).With(FieldPlace::internal), found->second.c_str());
    } else if (*Loaded()->defaultShipToId && !ParentRootChangedInMem()) {
        return Refuse(Refusal::unreadable);
    }
    const ResultCode result = SetParentRootRecNum(root);
    return Result::Failed(result) ? Refuse(result) : Util::Status();
}

bool CName::ChangeAffectsChildren() {
    return TreeElement::ChangeAffectsChildren() || IsFieldChangedWhichAffectsChildren();
}

unsigned char CName::IsFieldChangedWhichAffectsChildren() {
    const CName* old = HasChildren() ? GetOldName() : nullptr;
    return old && old->GetCurrency() != GetCurrency();
}

void CName::MakeChildrenSpecificChanges(CAbstractEdListElement& child,
                                        const CAbstractEdListElement* before) {
    if (!Util::Ops::Verify(child.CheckForWriteLock(), "pChild.CheckForWriteLock()")) return;
    TreeElement::MakeChildrenSpecificChanges(child, before);
    auto* job = dynamic_cast<CName*>(&child);
    const auto* old = dynamic_cast<const CName*>(before);
    if (job && old && old->GetCurrency() != GetCurrency()) {
        FailSaveOnRefusal({job->SetCurrency(GetCurrency())});
    }
}
