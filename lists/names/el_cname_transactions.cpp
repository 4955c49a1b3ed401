// The transactions of a name: its reports, and the audit trail when they come to show another name.
#include <set>

#include "lists/names/el_cname.h"
#include "platform/basekit/text.h"
#include "platform/entryline/audit_trail.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/users.h"
#include "platform/queryforge/columns.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dqe_wrapper.h"

namespace {

bool Report(const CName& name, short report, bool withBalance) {
    // A name that is not valid gets no report, and false tells the caller so.
    if (name.IsNotValid()) return false;
    (withBalance ? RptOrvaBal : RptOrva)(report, nullptr, name.GetList(), name.GetView(), &name);
    return true;
}

}  // namespace

unsigned char CName::DoOrvaReport(unsigned char withBalance) {
    constexpr short allTransactions = 23;
    return Report(*this, allTransactions, withBalance);
}
unsigned char CName::DoOrvaReportEstimates() { return Report(*this, reportOfEstimates, false); }
unsigned char CName::DoOrvaReportOpenPurchaseOrders(unsigned char withBalance) {
    return Report(*this, reportOfOpenPurchaseOrders, withBalance);
}
unsigned char CName::DoOrvaReportOpenSalesOrders(unsigned char withBalance) {
    return Report(*this, reportOfOpenSalesOrders, withBalance);
}

unsigned char CName::NeedToRecordTxnInAuditTrail(TViewBitset& views) const {
    const CName* old = GetOldName();
    // A new name has no earlier one that its transactions could have shown, and old is
    // dereferenced below.
    if (IsNew() || !old) return false;
    // A change of case alone, such as "smith" to "Smith", is not recorded.
    const bool nameDiffers = !Util::EqualIgnoringCase(GetName(), old->GetName());
    const bool payToDiffers = !Util::EqualIgnoringCase(GetPayToTheOrderOfName().c_str(),
                                                       old->GetPayToTheOrderOfName().c_str());
    if (!nameDiffers && !payToDiffers) return false;
    // Only the views that show what changed are chosen: payee alone gives showsPayTo, name alone
    // showsName, and both showsNameOrPayTo. When nothing differs, views is left untouched.
    views = GetTViewBitsByTxnGroup(!nameDiffers   ? showsPayTo
                                   : payToDiffers ? showsNameOrPayTo
                                                  : showsName);
    return true;
}

Util::Status CName::BatchUpdateModUserAndModTimeOfTransactions(TViewType view) const {
    const Util::Status status = CAuditTrailManager::TXNBatchUpdateUserAndTime(
        GetCurrentUserID(), GetOVSystemTime(), GetRecNum(), view);
    if (status.Failed()) {
        Util::Ops::Log(Util::Ops::cannotContinue,
                       "Unexpected database error in updating transaction table");
    }
    return status;
}

ResultCode CName::RecordTxnInAuditTrail() {
    constexpr int recording = 80;
    TViewBitset views;
    // This call also fills views, which picks the rows below.
    if (!NeedToRecordTxnInAuditTrail(views) ||
        static_cast<FileKind>(DBMgr::DBManager::GetActiveFileMgr()->GetKind()) ==
            FileKind::records) {
        return Result::ok;
    }
    const Working working(Strings::working, recording);
    DBMgr::DMTransactionHelper transaction;
    DQEWrapper query;
    query.SetSelect(QueryColumn::lineTransaction);
    query.SetSelect(QueryColumn::lineViewType);
    query.SetStatement(QueryColumn::lineCustomer, DQE::equal, GetRecNum());
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = query.DoQuery();
    // The query gives lines, so a transaction with three lines for this name comes up three times;
    // the set keeps it once, and it is recorded once.
    std::map<TViewType, std::set<int>> byView;
    for (bool more = query.First(); more; more = query.Next()) {
        // The indexes follow the order of the SetSelect calls: 0 is the transaction, 1 the view.
        const auto view = static_cast<TViewType>(query.GetInteger(1));
        if (views.Test(view)) byView[view].insert(query.GetInteger(0));
    }
    // A failed fetch ends the loop just as the last row does, so the status has to be asked for
    // again, or a partial list would pass for the whole.
    if (status.Succeeded()) status = query.GetStatus();
    for (const auto& [view, recNums] : byView) {
        for (const int recNum : recNums) {
            // Once something has failed, the remaining passes do nothing and the first failure is
            // kept.
            if (MasterType header; status.Succeeded()) {
                status = header.Read(recNum)
                             ? CAuditTrailManager::RecordTransaction(header, *this, GetName())
                             : Refuse(Refusal::unreadable);
            }
        }
        // The update follows the recording, so each header of the view is read before its user and
        // time change.
        if (status.Succeeded()) status = BatchUpdateModUserAndModTimeOfTransactions(view);
    }
    // Commit is tried only if all steps succeeded, and its own failure counts as well.
    return Succeeded(status) && Succeeded(transaction.Commit()) ? Result::ok : Result::fail;
}
