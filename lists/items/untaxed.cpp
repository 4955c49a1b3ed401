/*
 * Finds items and customers that lack tax settings, and fills these in. The two searches only
 * collect record numbers; MakeTaxable loads each record anew, locks it, changes it and writes it,
 * all within one transaction. A record may have changed between the search and the change, so what
 * matters is tested again there.
 */
#include "lists/items/untaxed.h"

#include "lists/items/el_citem_pending.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

template <class Element, class Test>
std::vector<int> FindAll(Test test) {
    std::vector<int> found;
    AnyElement<Element>(0, [&](const Element& element) {
        if (test(element)) found.push_back(element.GetRecNum());
        // False keeps the search from ending at the first match, so that all matches are
        // collected.
        return false;
    });
    return found;
}

// Jobs have the taxes of their customers, who have none of their own under the extended tax model.
template <class Test>
std::vector<int> FindCustomers(Test test) {
    if (SeedbankCachedValues::UsingExtendedTaxModel()) return {};
    return FindAll<CName>([&](const CName& name) {
        return name.GetType() == NAME_CUSTOMER && !name.IsJob() && test(name);
    });
}

template <class Element, class Change>
Util::Status ChangeUnderLocks(const std::vector<int>& recNums, Change change) {
    for (const int recNum : recNums) {
        Element element(recNum, featurePlain);
        // Lives for one turn of the loop, and so covers both the change and the write of its
        // record.
        const ElementWriteLock lock(element);
        if (!lock) return ExplainRefusedLock();
        // The first failure ends the loop. Records already written are left to the caller's
        // transaction, which then isn't committed.
        if (Result::Failed(change(element)) || !element.WriteToDisk()) return LastWriteFailure();
    }
    return {};
}

}  // namespace

Untaxed FindUntaxed() {
    const auto lacksCode = [](const auto& taxed) { return taxed.GetSalesTaxCode().IsNotValid(); };
    return {.items = FindAll<CItem>(
                [&](const CItem& item) { return item.UsesSalesTaxCodes() && lacksCode(item); }),
            .customers = FindCustomers(lacksCode)};
}

Untaxed FindWithoutTaxItem() {
    return {.items = {}, .customers = FindCustomers([](const CName& customer) {
                             return customer.GetTaxable() && customer.GetTaxItem().IsNotValid();
                         })};
}

Util::Status MakeTaxable(const Untaxed& untaxed) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) {
        status = ChangeUnderLocks<CItem>(untaxed.items,
                                         [](CItem& item) { return item.SetTaxable(true); });
    }
    const CItem usual(Preferences().GetDefaultTaxItem().GetRecNum(), featurePlain);
    if (status.Succeeded()) {
        status = ChangeUnderLocks<CName>(untaxed.customers, [&](CName& customer) {
            const ResultCode result =
                customer.GetTaxable() ? Result::ok : customer.SetTaxable(true);
            // A failed result counts as complete too, so that it is returned and not replaced by
            // the answer of SetTaxItem. A customer who already has a tax item keeps it.
            const bool isComplete = Result::Failed(result) || customer.GetTaxItem().IsValid();
            return isComplete ? result : customer.SetTaxItem(usual);
        });
    }
    // After a failure the transaction goes out of scope without a commit, which is what makes it
    // all or none.
    return status.Succeeded() ? transaction.Commit() : status;
}
