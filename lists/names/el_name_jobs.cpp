// Adding a job to a customer. A customer that has the data of a job itself is that job, with all
// its transactions: before it can have a second one, a new customer of its name is put above it.
#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "lists/names/name_copies.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/undo.h"

namespace {

constexpr short firstJobForm = 1600, firstJobName = 1601;

// Refuses a blank name when the field is left. strspn counts the leading spaces: for three spaces
// the character after them is the terminating zero, so the person is warned, while "  A" stops at
// the letter and passes. A null pointer counts as blank.
std::int64_t TEJGetJobNameFormProc(FormWinTag*, FormEventType event, FormObjTag*, short object,
                                   std::int64_t, std::int64_t lData2) {
    constexpr int cantBeEmpty = 8;
    if (event != formFieldEntered || object != firstJobName) return 0;
    const char* entered = ListData::Pointer<const char>(lData2);
    if (entered && entered[std::strspn(entered, " ")]) return 0;
    OVWarnMsgO(cantBeEmpty);
    return 1;
}

// `name` comes in with a proposal and is bound to the field of the dialog. A refused approval and
// a cancelled dialog both answer false, because `button` starts as cancel.
bool AskNameOfFirstJob(char (&name)[LN_NAME + 1]) {
    constexpr int addJobFeature = 1029;
    short button = buttonCancel;
    if (ApproveLaunchFeature{addJobFeature}.ApproveAll().Succeeded()) {
        FormWinCreate(GetOVListsInstance(), firstJobForm, TEJGetJobNameFormProc, nullptr, 0,
                      nullptr, 0, 0, nullptr, true, &button, {{firstJobName, &name}});
    }
    return button == buttonOK;
}

// The customer starts as the job, without what has happened to that one.
ResultCode StartCustomer(CName& customer, const CName& job) {
    auto* record = static_cast<NameType*>(customer.WritableRecord());
    // The copy is taken from the job's stored record, so the read has to succeed before
    // GetDiskDataPtr is used.
    if (!record || !job.ReadFromDisk()) return Result::fail;
    EdListCopyDiskBuffer(job.GetList(), customerView, record, job.GetDiskDataPtr());
    // Clearing has to follow the copy, which would otherwise bring the job's data back.
    customer.ClearTEJData();
    DropWhatIsOfOneName(*record);
    record->ClearShipToAddresses();
    customer.SetVariableFieldsUpdated(true);
    // The record was filled directly, without setters, so what has changed is marked by hand.
    customer.SetDirty(userFieldsDirty, recordDataDirty);
    return Result::ok;
}

// The change is made while the argument is evaluated, so it precedes the write. A refused change
// isn't written and its own result is passed on.
ResultCode Written(CName& name, ResultCode changed) {
    return Result::Failed(changed) || name.WriteToDisk() ? changed : ListResult::fail;
}

ResultCode ResultOf(const Util::Status& status) {
    return CName::Succeeded(status) ? Result::ok : ListResult::fail;
}

// All of it, or nothing.
ResultCode PutBelowNewCustomer(CName& job, const char* jobName, CName& customer) {
    DBMgr::DMTransactionHelper transaction;
    ResultCode result = ResultOf(transaction.GetStatus());
    // Must run before the job is renamed: it reads the job from disk, and the customer is to take
    // the name that is stored there.
    if (!Result::Failed(result)) result = StartCustomer(customer, job);
    // The customer needs the name. Until the job has its place, it bears one that nobody can type.
    if (!Result::Failed(result)) result = Written(job, job.SetName(":"));
    if (!Result::Failed(result)) result = customer.Save();
    if (Result::Failed(result)) return result;
    // The customer has been saved by now, so its record number can be entered in the job. The
    // braces make all four setters run, from left to right, even if an early one refuses; the job
    // is written when none did.
    result = Written(
        job, FirstRefusal({job.SetName(jobName), job.SetSubLevel(1), job._SetParent(customer),
                           job.SetParentRootRecNum(customer.GetRecNum())}));
    if (!Result::Failed(result)) result = ResultOf(job.MoveDiskShipToDataTo(customer));
    if (Result::Failed(result)) return result;
    job.UpdateDocManForPositionChange();
    return ResultOf(transaction.Commit());
}

}  // namespace

void AddJobToName(EdListTag* list, CName* parent, short view) {
    constexpr int tooDeep = 162;
    if (!Util::Ops::Verify(parent, "pcParent != NULL") || parent->IsNotValid()) return;
    // If the deepest level were 4, a parent on level 3 could still take a job and one on level 4
    // could not.
    if (parent->GetSubLevel() >= parent->GetMaxSubLevel()) return OVWarnMsgO(tooDeep);
    if (!EdListElementAcquireLock(parent, lockWrite, nullptr, parent->GetAbstractType(), nullptr)) {
        return;
    }
    if (TEJAddJob(list, static_cast<char>(view), parent, true)) {
        EdListDoEdit(list, view, 0, nullptr, parent);
    }
    // TEJAddJob may have released the lock and made `parent` stand for another record, so the lock
    // is checked first.
    if (parent->IsWriteLocked()) EdListElementReleaseLock(parent, lockWrite);
}

void OnAddJobToName(ElfListType* list, CName* element) {
    AddJobToName(list->GetList(), element, list->GetView());
}

// Turns a customer "North" into the job "North:Job 1", which keeps its record and transactions,
// below a new customer "North". Nothing of this happens when the customer can take a job already.
unsigned char TEJAddJob(EdListTag* list, char, CName* parent, unsigned char ask) {
    constexpr int jobTexts = 11200, firstJob = 1;
    if (parent->CanAddAJob(false)) return true;
    char jobName[LN_NAME + 1];
    StoreText(jobName, Text(jobTexts, firstJob).c_str());
    if (ask && !AskNameOfFirstJob(jobName)) return false;

    CName customer(0, featureSeparateEdit);
    if (!EdListElementAcquireLock(parent, lockWrite, nullptr, 0, nullptr)) return false;
    LockReturnInfoType lock;
    ResultCode result = Result::fail;
    if (!EdListElementAcquireLock(&customer, lockWrite | lockInternal, nullptr, 0, nullptr)) {
        // The person has been told.
    } else if (!EdListLockList(&lock, list)) {
        EdListTellWhyLocked(lock, list, nullptr);
    } else {
        result = PutBelowNewCustomer(*parent, jobName, customer);
        EdListReleaseLockList(list);
        if (Result::Failed(result)) {
            // The setters may have changed the job in memory, even to the name ":", so a failure
            // has to discard that too.
            parent->DropChanges();
            EdListHandleReturn(result, &customer, nullptr);
        }
    }
    customer.ReleaseAllLocks();
    if (Result::Failed(result)) {
        EdListElementReleaseLock(parent, lockWrite);
        return false;
    }
    // The locks belong to the old record, so they go before `parent` is pointed at the new
    // customer.
    parent->ReleaseAllLocks();
    parent->SetRecNum(customer.GetRecNum());
    return true;
}

char* JobToString(const CName& job, char* out) {
    char full[1024] = "";
    // Cuts at the first colon, so "North:Job 1:Phase 2" gives "Job 1:Phase 2".
    const char* colon = job.IsJob() ? std::strchr(job.GetQualifiedName(full), ':') : nullptr;
    return std::strcpy(out, colon ? colon + 1 : "");
}

short GetJobTypeListType() {
    const EdListTag* jobTypes = EdListListGetEdList(EdListListGetID("JobTypes"));
    return jobTypes ? static_cast<short>(jobTypes->m_type) : short{0};
}
