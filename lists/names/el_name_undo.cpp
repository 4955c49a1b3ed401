// Taking back a change of a name, with all that goes when a name is deleted.
#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "frame/move_checks.h"
#include "frame/refused_setters.h"
#include "lists/currency/home_currency.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_csrep.h"
#include "platform/bankwire/aliases.h"
#include "platform/bankwire/payees.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/rowcellar/contact_rows.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "platform/wagelink/payroll_service.h"

using namespace OvEnumerations;

namespace {

// The contact persons of a name. A customer that was a lead has those of the lead, which stay.
class SavedContacts {
  public:
    // Loading stops at the first failure, and the contacts read until then are kept. A lead number
    // below 0 means that there was no lead.
    Util::Status Read(int name) {
        m_lead = DBContactsInfo::GetLeadIdForCust(name);
        std::vector<std::string> ids;
        Util::Status status = DBContactsInfo::FindContacts(name, Row::name, ids);
        for (const std::string& id : ids) {
            Row row;
            if (status.Succeeded()) status = row.Load(id.c_str());
            if (status.Succeeded()) m_rows.push_back(row);
        }
        return status;
    }
    Util::Status GiveTo(int name) const {
        Util::Status status;
        if (m_lead >= 0) status = DBContactsInfo::NoteConvertedLead(m_lead, name);
        // Each row is copied, because it gets the number of the new record while the saved one
        // stays as it was.
        for (Row row : m_rows) {
            row.m_alternateId = name;
            if (status.Succeeded()) status = row.AddNewContact();
        }
        return status;
    }

  private:
    using Row = RowcellarContactEditElement;

    std::vector<Row> m_rows;
    int m_lead = -1;
};

// What a job loses when its customer gets another currency.
struct SavedJob {
    // A price level of 0 stands for none.
    int recNum, priceLevel;
    BalType creditLimit;

    // Only fills what the job lacks now. With level 3 and limit 500 kept, a job that has got level
    // 5 since but no limit keeps its 5 and gets the 500. A job that is gone, or lacks nothing,
    // counts as done and isn't locked.
    bool GiveBack() const {
        CName job(recNum, featurePlain);
        const bool hasLevel = priceLevel == 0 || job.GetPriceLevel().IsValid();
        const bool hasLimit = !creditLimit.IsNonZero() || job.GetCreditLimit().IsNonZero();
        if (job.IsGone() || (hasLevel && hasLimit)) return true;
        const ElementWriteLock lock(job);
        if (!lock) return CName::Succeeded(ExplainRefusedLock());
        // The chain ends at the first refusal, so the job is written only when everything it
        // lacked was taken.
        return (hasLevel ||
                TakenOrTold(job, {job.SetPriceLevel(CPriceLevel(priceLevel, featurePlain))})) &&
               (hasLimit || TakenOrTold(job, {job.SetCreditLimit(creditLimit)})) &&
               job.WriteToDisk();
    }
};

using ItemsOfVendor = DMNamelistItemRelation::IDBNamelistItemRelation;

// A name with what goes when it is deleted.
struct SavedName {
    // Gathers the copy before the change or deletion happens. A part that can't be read is logged
    // and left out rather than stopping the rest. If the name itself can't be read, everything
    // else stays empty.
    explicit SavedName(int recNum) : name(recNum, featureFreshCopy) {
        if (!name.ReadFromDisk()) return;
        name.GetAttributeContainer().Read().LogFailure();
        if (name.IsMultiCurrencySupported()) {
            name.ReadShipToAddresses();
            contacts.Read(recNum).LogFailure();
            // Jobs are needed only for taking back a change of currency, so they are skipped where
            // currencies aren't used.
            if (UsesCurrencies() && name.HasChildren()) KeepJobs();
        }
        if (name.GetType() == NAME_VENDOR) {
            // The answer is dropped: the call matters only for what it does to `name`, whose
            // prefill is marked as changed when it is written back.
            name.GetPrefillAccount1();
            // Only RestoreDeleted uses the items, so they aren't read for a mere change.
            if (ElementUndo::IsOfDeletion()) {
                ItemsOfVendor::LoadItemsOfVendor(recNum, items).LogFailure();
            }
        }
        aliases = OnlineBanking::AliasMgr::GetAliases(recNum);
        if (PayeeTag found; ReadPayee(name, &found)) payee = found;
        NotepadRead(notes, name);
        // `found` serves only to learn the number; the copy to be kept is then read afresh from
        // disk.
        if (CSalesRep found(0, featurePlain); name.FindAssociatedSalesRep(&found)) {
            rep.emplace(found.GetRecNum(), featureFreshCopy).ReadFromDisk();
        }
    }

    void KeepJobs() {
        AnyPart(name, [this](const CName& job) {
            const int level = job.GetPriceLevel().GetRecNum();
            jobs.push_back({job.GetRecNum(), level, job.GetCreditLimit()});
            // False lets AnyPart go on to the next job, so that each one is kept.
            return false;
        });
    }

    CName name;
    std::vector<SavedJob> jobs;
    SavedContacts contacts;
    NotepadDataType notes;
    std::vector<std::string> aliases;
    std::vector<std::pair<int, DMNamelistItemRelation::DBNamelistItemRelation>> items;
    std::optional<PayeeTag> payee;
    std::optional<CSalesRep> rep;
};

// Ship-to addresses are rows of their own, which follow a name from where it lies now. The answer
// is whether they stay as they are.
bool PrepareOverRecord(CName& name, const CName& kept) {
    // `name` is what will be written and starts out with the kept values, while `now` is what is
    // stored at this moment. Where the two must agree for the save to work, the stored value is
    // put into `name`.
    const CName now(name.GetRecNum(), featureFreshCopy);
    if (!now.ReadFromDisk()) return false;
    NameType &record = *name.GetNameDataPtr(), &stored = *now.GetNameDataPtr();
    // Taken out before the next line overwrites it. The record first gets the parent it has on
    // disk, and SetParent then moves it from there to the kept one. If the kept parent stayed in
    // the record, no move would be seen.
    const CName parent(record.parent.GetRecNum(), featurePlain);
    record.parent.SetRecNum(stored.parent.GetRecNum());
    record.parentRootRecNum = stored.parentRootRecNum;
    // The notes aren't taken back with a change, so the mark must go on describing the stored
    // ones.
    record.hasNotes = stored.hasNotes;
    record.ClearShipToAddresses();
    record.prefill.isChanged = name.GetType() == NAME_VENDOR;
    const bool moves = parent != stored.parent, wasJob = stored.parent.IsValid();
    if (moves) TakenOrTold(name, {name.SetParent(parent)});
    if (!name.IsMultiCurrencySupported()) return false;
    // Addresses are given back only to a customer who shares them with no job: one without jobs,
    // or one that was a job until now. A job, or a customer who stays one and has jobs, goes on
    // below with the addresses of today.
    if (!name.IsJob() && (moves || !name.HasChildren())) {
        name.CopyShipToAddressesOnly(kept);
        name.SetDefaultShipToAddress(kept.GetDefaultShipToAddress());
        name.SetUpdateShipToAddresses(true);
        return false;
    }
    // Another user may have changed those that jobs share. Those of a customer that has become a
    // job are out of use.
    const std::string chosen = kept.GetNameDataPtr()->defaultShipToId;
    // A copy, because DeleteShipToAddress changes the record's own list while the loop runs. If
    // reading fails it is empty, and a chosen address then counts as missing.
    const ShipToAddresses addresses =
        name.ReadShipToAddresses() ? record.shipTo : ShipToAddresses();
    // The address that was chosen is gone, so the default can't be given back. This test also
    // makes sure that `at` finds its entry further down.
    if (!chosen.empty() && !addresses.read.contains(chosen)) return true;
    // The address that a job has left behind needs no copy beside it. Those that a customer has
    // owned meanwhile come along: nobody else has them.
    for (const auto& [number, address] : addresses.list) {
        if (wasJob && !*address.GetAbmId()) name.DeleteShipToAddress(number);
    }
    name.SetDefaultShipToAddress(chosen.empty() ? 0 : addresses.read.at(chosen).GetRecNum());
    return true;
}

// To be called after the write, as it compares the stored addresses with the kept ones. It is
// silent when they agree or the name can't be read.
void TellIfAddressesDiffer(const CName& kept) {
    const CName now(kept.GetRecNum(), featureFreshCopy);
    if (!now.ReadFromDisk() ||
        now.GetNameDataPtr()->CompareShipToAddresses(*kept.GetNameDataPtr())) {
        return;
    }
    new DelayedWarnMsg("The ship-to addresses stay as they are now, since jobs share them.");
}

// For a name that is gone and gets a new record. What hangs on the old record number has to be led
// over to the new one.
void PrepareAsNew(CName& name, const CName& kept) {
    NameType& record = *name.GetNameDataPtr();
    // The save encrypts the card for the new record.
    record.cardRecNum = kept.GetRecNum();
    // A job stores only which address it has chosen. The addresses themselves are its customer's
    // and would otherwise be written a second time.
    if (name.IsJob()) {
        record.ClearShipToAddresses();
        StoreText(record.defaultShipToId, kept.GetNameDataPtr()->defaultShipToId);
    } else if (name.IsMultiCurrencySupported()) {
        name.CopyShipToAddresses(kept);
        record.shipTo.needsWriting = !record.shipTo.list.empty();
    }
    record.prefill.isChanged = name.GetType() == NAME_VENDOR;
    // While the payroll service's data are being downloaded, the employee keeps the number from
    // the copy.
    if (name.GetType() != NAME_EMPLOYEE || PayrollServiceDownloadingData()) return;
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    // The payroll service has been told that the employee was deleted, and another user's new
    // employee may have got the number since. Saving gives the employee a new number then.
    const bool needsNumber =
        EmployeeManagement::SubscriptionDrivenBehaviors().CanUploadPayrollData() ||
        DBMgr::Prepare("SELECT 1 FROM employee_payroll WHERE service_id = ?",
                       {employee.GetPayrollServiceID()})
            .Next();
    if (needsNumber) TakenOrTold(name, {employee.SetPayrollServiceID(0)});
}

bool RestoreAssociatedSalesRep(const CName* restored, const SavedName& saved) {
    // Without a kept rep there is nothing to do, which counts as success. A kept one still points
    // to the old record, so it is led to the new one before it is written.
    return !saved.rep ||
           EdListWriteBack(*saved.rep, [&](CAbstractEdListElement& rep) {
               TakenOrTold(rep, {static_cast<CSalesRep&>(rep).SetAssociatedName(*restored, {})});
           }) != 0;
}

// It may have been inactive before its name was, and then it stays so.
void GiveStatusBack(const CSalesRep& saved, const CName& name) {
    CSalesRep rep(saved.GetRecNum(), featurePlain);
    // Nothing is done if the rep is already as it was, or agrees with the restored name. If both
    // were active and went inactive together, the name is active again and the rep differs from
    // both, so it is changed. The negations make any two values other than 0 count as equal.
    const bool isSettled =
        !rep.GetIsHidden() == !saved.GetIsHidden() || !rep.GetIsHidden() == !name.GetIsHidden();
    // By now the rep may belong to another name, whose status must not be touched. The lock is
    // tried last, only when there is something to change.
    if (isSettled || rep.GetAssociatedName() != name || !rep.AcquireWriteLock()) return;
    EdListChangeActiveStatus(0, &rep, 0, saved.GetIsHidden() ? setInactive : setActive);
    rep.ReleaseWriteLock();
}

// It may lead to another name by now.
Util::Status GiveAlias(const std::string& alias, int name) {
    const bool isFree = OnlineBanking::AliasMgr::Find(alias.c_str()) == 0;
    // An alias that is taken is passed over as a success, so it doesn't spoil the restoring of the
    // rest.
    return isFree ? OnlineBanking::AliasMgr::Add(alias.c_str(), name) : Util::Status();
}

bool RestoreDeleted(const SavedName& saved) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) {
        // The name comes first, because it gets a new number and everything after it is stored
        // under that number. The callback prepares the record before it is written.
        const int recNum = EdListWriteBack(saved.name, [&](CAbstractEdListElement& name) {
            PrepareAsNew(static_cast<CName&>(name), saved.name);
        });
        const CName restored(recNum, featurePlain);
        // Leaves without a commit, so the name that was just written isn't kept without its rep.
        if (recNum == 0 || !RestoreAssociatedSalesRep(&restored, saved)) return false;
        status = NotepadWrite(saved.notes, restored);
        if (status.Succeeded()) status = saved.contacts.GiveTo(recNum);
        if (status.Succeeded() && saved.payee) status = WritePayee(restored, *saved.payee);
        // Relation and item are copied, so that the vendor's new number doesn't get into the saved
        // ones.
        for (auto [item, relation] : saved.items) {
            relation.vendor = recNum;
            // An item may have been deleted since; its relation is left out and the others still
            // come back.
            const bool isThere = EdListHasElement(GetItemListPtr(), item);
            if (status.Succeeded() && isThere) status = ItemsOfVendor::Save(item, relation);
        }
        for (const std::string& alias : saved.aliases) {
            if (status.Succeeded()) status = GiveAlias(alias, recNum);
        }
    }
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) new DelayedWarnMsg(status.GetMessage().c_str());
    return status.Succeeded();
}

}  // namespace

// The copy belongs to the caller, who must give it to NameFreeUndoInfo. With `keepsNoCopy` the
// answer is 0 and `saved` is null.
long NameGetUndoInfo(const UndoInfoTag* undo, void** saved) {
    *saved = undo->keepsNoCopy ? nullptr : new SavedName(undo->recNum);
    return *saved != nullptr;
}

// `undo` must have the same `keepsNoCopy` as when the copy was made, since it alone decides
// whether there is one to delete.
long NameFreeUndoInfo(const UndoInfoTag* undo, void* saved) {
    if (undo->keepsNoCopy) return 0;
    delete static_cast<SavedName*>(saved);
    return 1;
}

// A name that is gone was deleted and is created anew; otherwise the kept values are written over
// the record that is there. In the second case everything beside the name follows only after that
// write has succeeded.
long NameApplyUndoInfo(EdListTag*, short, const UndoInfoTag* undo) {
    if (undo->keepsNoCopy || !undo->saved) return 0;
    const auto& saved = *static_cast<const SavedName*>(undo->saved);
    if (saved.name.IsGone()) return RestoreDeleted(saved);
    // Its transactions have followed it to the new type.
    if (saved.name.GetType() != CName(undo->recNum, featurePlain).GetType()) {
        return RefuseMove("The change of a name's type can't be taken back.");
    }
    // Read before the write, since name, status and currency of the changed state are compared
    // below and would be lost afterwards.
    const CName changed(undo->recNum, featureFreshCopy);
    const std::string changedName = changed.GetName();
    const bool changesStatus = !changed.GetIsHidden() != !saved.name.GetIsHidden();
    const bool hadOtherCurrency = saved.name.GetCurrency() != changed.GetCurrency();
    // Set by the callback while EdListWriteBack runs, so it tells nothing before that call has
    // returned.
    bool addressesStay = false;
    const auto prepare = [&](CAbstractEdListElement& name) {
        addressesStay = PrepareOverRecord(static_cast<CName&>(name), saved.name);
    };
    const bool isDone = EdListWriteBack(saved.name, prepare) != 0;
    if (isDone && addressesStay) TellIfAddressesDiffer(saved.name);
    if (isDone && saved.rep && changesStatus) GiveStatusBack(*saved.rep, saved.name);
    // An alias that had become the name is one again.
    const bool wasAlias = std::ranges::any_of(saved.aliases, [&](const std::string& alias) {
        return Util::EqualIgnoringCase(alias.c_str(), changedName.c_str());
    });
    // Only now is the text free: until the write it was the name itself. If "Ann" with the alias
    // "Annie" was renamed to "Annie", she is "Ann" again and "Annie" becomes her alias once more.
    // A failure is only logged.
    if (isDone && wasAlias) GiveAlias(changedName, undo->recNum).LogFailure();
    // The name must have its old currency again before its jobs get back what depended on it. The
    // first job that fails ends the pass and leads to one message.
    if (isDone && hadOtherCurrency && !std::ranges::all_of(saved.jobs, &SavedJob::GiveBack)) {
        new DelayedWarnMsg(CName::GetLastFailure(Refusal::restNotSaved).GetMessage().c_str());
    }
    // What failed after the write doesn't count here: the name itself is back, and the answer says
    // so.
    return isDone;
}
