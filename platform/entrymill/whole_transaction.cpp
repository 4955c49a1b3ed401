#include "platform/entrymill/whole_transaction.h"

#include "platform/entrymill/balances.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/entrymill/statement.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/list_search.h"
#include "platform/toolbench/system_time.h"

namespace {

Util::Status Insert(TransTag& trans, bool isMemorized) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    trans.master.SetMemorized(isMemorized);
    trans.master.SetModUser(GetCurrentUserID());
    trans.master.SetModTime(GetOVSystemTime());
    if (status.Succeeded()) status = InsertTransaction(trans.master, trans.lines);
    if (status.Succeeded() && trans.customFields != NameCustomFields())
        status = WriteCustomFields(trans.master.GetRecNum(), trans.customFields);
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) trans.MakeNew();
    return status;
}

void MarkUsed(const ElementRef& named, EdListPurgeTag* purge) {
    EdListTag* list = named.IsValid() ? EdListTypeToList(named.GetEdListType()) : nullptr;
    if (!list) return;
    const auto element = EdListInstantiateClass(list, named.GetRecNum(), featurePlain);
    if (element) list->Send(ELMSG_PURGE_MARK_USED, 0, element.get(), purge);
}

}  // namespace

Util::Status TransTag::ReadMemorized(int recNum, TViewType view) {
    const Util::Status unreadable(Result::fail, "The memorized transaction can't be read.");
    TransTag read{.master = {}, .lines = {}, .customFields = {}};
    if (!read.master.ReadMemorized(recNum) || read.GetViewType() != view) return unreadable;
    for (const int recNumOfLine : read.master.GetLines()) {
        TargType& line = read.lines.emplace_back();
        if (!line.Read(recNumOfLine)) return unreadable;
        if (line.GetForeignAmount().IsBlank() && !line.GetIsGainLoss())
            line.SetForeignAmount(line.GetAmount());
    }
    if (read.lines.empty() || !read.GetFirstTarg().IsHeader()) return unreadable;
    const Util::Status status = ReadCustomFields(recNum, read.customFields);
    if (status.Succeeded()) *this = std::move(read);
    return status;
}

void TransTag::StartAnew() {
    master.SetIsOpeningBalance(false);
    for (TargType& line : lines) {
        line.SetIsPaid(false);
        // A card is charged for one transaction only.
        line.SetARCreditCardPmtDataID(0);
        line.SetCleared(notCleared);
        line.SetReconcileDate(NullDate);
        line.SetBilledDate(NullDate);
        line.SetDeliveredQty(BalType());
        line.SetManuallyClosed(false);
    }
    MakeNew();
}

void TransTag::MakeNew() {
    master.TakePlaceOfAssembly(lines);
    master.MakeNew();
    master.SetMemorized(false);
    master.SetHasAttachment(false);
    master.SetModTime(0);
    for (TargType& line : lines) line.MakeNew();
}

Util::Status TransTag::Balance() {
    BalType given, left, homeTotal;
    for (const TargType& line : lines) BalAddPtr(&given, line.GetForeignAmount());
    if (given.IsNonZero()) return UnequalAmounts();
    for (TargType& line : lines) {
        BalType exact = line.GetForeignAmount(), cents = Qnty2Bal(exact);
        // What rounding leaves over goes on to the next such line, so that the total stays as it
        // was entered.
        if (cents != exact) {
            BalAddPtr(&exact, left);
            cents = Qnty2Bal(exact);
            left = BalSubtract(exact, cents);
        }
        line.SetForeignAmount(cents);
        if (&line == &GetFirstTarg()) continue;
        if (!line.GetIsGainLoss())
            line.SetAmount(BalAtRate(line.GetForeignAmount(), master.GetExchangeRate()));
        BalAddPtr(&homeTotal, line.GetAmount());
    }
    GetFirstTarg().SetAmount(BalNegate(homeTotal));
    return {};
}

Util::Status TransTag::Record() { return Insert(*this, false); }
Util::Status TransTag::Memorize() { return Insert(*this, true); }

Util::Status TransTag::DeleteMemorized(int recNum) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (MasterType master; status.Succeeded() && master.ReadMemorized(recNum))
        status = master.Delete();
    // A header that couldn't be read has doomed the transaction.
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status GetMemorizedMasters(std::vector<int>& recNums) {
    DBMgr::Statement rows =
        PrepareWith("SELECT id FROM transactions WHERE memorized <> 0 ORDER BY id", {});
    while (rows.Next()) recNums.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}

bool VerifyOrphanedMemTxs(const std::set<int>& named, bool fix) {
    constexpr int orphanedTemplate = 172;
    std::vector<int> stored;
    bool remains = GetMemorizedMasters(stored).Failed();
    for (const int recNum : stored) {
        if (named.contains(recNum)) continue;
        ProblemCheckpoint problem;
        problem.LogProblem(orphanedTemplate, recNum);
        if (fix && TransTag::DeleteMemorized(recNum).Succeeded()) {
            problem.ProblemFixed();
        } else {
            remains = true;
        }
    }
    return remains;
}

void TEditMarkMasterPartsUsed(const MasterType& master, EdListPurgeTag* purge) {
#define FIELD(...)
#define REFERENCE(list, Name, ...) MarkUsed(master.Get##Name(), purge);
#include "platform/entrymill/header_fields.def"
}

void TEditMarkTargetPartsUsed(const TargType& line, EdListPurgeTag* purge) {
#define FIELD(...)
#define MONEY(...)
#define REFERENCE(list, Name, ...) MarkUsed(line.Get##Name(), purge);
#include "platform/entrymill/line_fields.def"
}
