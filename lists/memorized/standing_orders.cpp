/*
 * Gathers due occurrences of memorized transactions as rows, lets a person tick them, and records
 * the ticked ones. PutStandingOrders does a cheap check without locks, then builds one
 * StandingOrdersRun. Its Run takes the locks, fills m_rows from the store of put-off occurrences
 * and from the schedules, and enters everything in one database transaction. Its TellOutcome
 * reports from the flags that Run left behind, so it must come second. GetPrepared caches the
 * templates that listing, validating and entering share.
 */
#include "lists/memorized/standing_orders.h"

#include <map>
#include <set>

#include "lists/memorized/el_cmtrn.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/entry_locks.h"
#include "lists/memorized/standing_orders_form.h"
#include "platform/bankwire/transactions_lock.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/cardgate/payment_options.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/entrymill/item_history.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/transaction_dates.h"
#include "platform/recurdates/date_instances.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/rollbook/feature_lock.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagetools/payroll_lock.h"

using namespace OvEnumerations;

namespace {

using Row = StandingOrderRow;

constexpr int standingOrdersFeature = 16;

// The last day that counts as due: with today 1 June and 5 days in advance, an occurrence on 6
// June is already due.
DateType32 GetHorizon(const CMTrans& memorized, DateType32 today = GetSystemDate()) {
    return DateAdd(today, memorized.GetDaysInAdvance());
}

// A group stands for its members.
bool IsDueAndPermitted(const CMTrans& memorized) {
    return !memorized.GetIsSub() && MTransAutoEntryPermitted(memorized, memorized.GetChildCount());
}

std::string NameOf(EdListTypeType list, int recNum) {
    return EdListInstantiateClass(EdListTypeToList(list), recNum, featurePlain)->GetName();
}

// What a sale comes to on that day; blank when that can't be told.
BalType PriceMemorizedSale(TEditTag sale, DateType32 date) {
    MTransReDateTEdit(&sale, date);
    return sale.ofDay.Succeeded() ? sale.trans.GetFirstTarg().GetForeignAmount() : BalType();
}

// The occurrences that couldn't be entered, for one warning. Only the first ones are in it; the
// others go to the log.
class ProblemReport {
  public:
    void Add(const Row& row, const Util::Status& failure, const StockProblem& stock) {
        constexpr int longest = 10;
        const std::string number = std::to_string(++m_count);
        const auto line = [&](Entry entry, const auto&... more) {
            return Text(Strings::furtherRefusals, entry, number, row.name.c_str(), row.date.c_str(),
                        more...);
        };
        std::string text;
        switch (failure.GetCode()) {
            case StockResult::notOnHand:
                text = line(notOnHand, NameOf(EL_ITEM, stock.item));
                break;
            case StockResult::notAtSite:
                text = line(notAtSite, NameOf(EL_ITEM, stock.item), NameOf(EL_SITE, stock.site),
                            Money2Str(stock.quantity));
                break;
            case StockResult::noSuchSerialNumber:
                text = line(noSerialNumber);
                break;
            default:
                text = line(otherFailure, failure.GetMessage());
        }
        if (m_count > longest) return Util::Ops::Log(Util::Ops::error, text);
        m_lines += "\n" + text;
        if (m_count == longest) m_lines += "\n" + Text(Strings::furtherRefusals, restInLog);
    }

    void Post() const {
        if (m_count > 0)
            new DelayedWarnMsg((Text(Strings::furtherRefusals, heading) + m_lines).c_str());
    }

  private:
    enum Entry {
        heading = 2912,
        notOnHand = 2913,
        restInLog = 2914,
        notAtSite = 2920,
        noSerialNumber = 2923,
        otherFailure = 2925,
    };

    int m_count = 0;
    std::string m_lines;
};

// One pass from listing to entering. A row always ends in one of three ways: dropped before the
// form, entered, or put off. The flags at the end of the class start out false and tell
// TellOutcome where Run stopped.
class StandingOrdersRun {
  public:
    // What is due is found out, chosen and entered under the locks.
    void Run() {
        OnlineLockInProgress online;
        CFeatureLock feature;
        // Both locks are held before anything is listed, since another user may have entered the
        // same occurrences after AnyStandingOrder looked. An empty list further down is therefore
        // normal and ends the run without a message.
        online.Acquire();
        if (!feature.AcquireLock(nullptr, GetOVWinInstance(), standingOrdersFeature)) {
            constexpr int stayDue = 133;
            return MU_FeatureLockMsg(standingOrdersFeature, stayDue);
        }
        const MemorizedListLock memorized;
        if (!memorized) return TellWhoHas(GetMTransListPtr());
        m_failure = LoadStoredMTransInstances();
        if (m_failure.Failed()) return;
        ListDueAutoEntries();
        constexpr int entersInClosedBooks = 2981;
        // Declared out here so that an agreement, once given, lasts until Run returns and so
        // covers the entering. It is asked for only if some row lies in closed books; when it is
        // refused, those rows are taken out and the rest goes on.
        std::optional<ClosedBooksAgreement> agreement;
        if (std::ranges::any_of(m_rows, LiesInClosedBooks) &&
            !agreement.emplace(Text(Strings::furtherRefusals, entersInClosedBooks,
                                    DateToString(GetLastClosedDay())))) {
            LeaveClosedBooksAlone();
        }
        if (m_rows.empty()) return;

        // Validate fills this lock, but it is declared here so that it is still held while the
        // transactions are recorded. The same goes for the element locks.
        OVPLock payroll;
        EdListWriteLockList elements;
        const bool isChosen = PrepareToEnterStandingOrders();
        if (isChosen) Validate(payroll);
        m_isInUse = isChosen && !Lock(elements);
        // A person who accepts the form with nothing ticked, or whose rows Validate all unticked,
        // still goes on to EnterAll: the rows are put off in the store and the schedules move on.
        // Only a refused form or a failed lock leaves the file as it was.
        m_staysDue = !isChosen || m_isInUse || std::ranges::none_of(m_rows, &Row::checked);
        if (!isChosen || m_isInUse) return;
        AskAboutBuilds();
        // From here on, no other user can save an item.
        const BlockingListLock stock(GetItemSiteListPtr());
        if (!stock) return TellWhoHas(GetItemSiteListPtr());
        // The date that new forms start with is kept across the entering, so that the dates of the
        // recorded occurrences don't linger in it.
        const DateType32 formsDate = OVGetNewTransDate();
        m_failure = EnterAll();
        OVSetNewTransDate(formsDate);
    }

    // When the locks have been given back.
    void TellOutcome() const {
        constexpr int stayDue = 2415, entered = 2414, notices = 5100, enteredText = 165;
        constexpr int undone = 109, tooMany = 1636, nothingEntered = 2926;
        TellWhatWaits();
        if (m_staysDue && !IsServerMode(true)) OneTimeNotice(stayDue);
        if (m_isInUse) return MU_TxInTblInUseMsg(1);
        if (m_madeBuildsPending) return OVInfoMsgO(Text(MTransTexts::questions, undone).c_str());
        if (m_failure.Failed()) {
            return OVWarnMsgO(
                Text(Strings::furtherRefusals, nothingEntered, m_failure.GetMessage()).c_str());
        }
        if (m_isStopped) OVInfoMsgO(Text(Strings::furtherRefusals, tooMany).c_str());
        m_problems.Post();
        if (const auto count = std::ranges::count_if(m_rows, &Row::isEntered); count > 0)
            OneTimeNotice(entered, Text(notices, enteredText, std::to_string(count)).c_str());
    }

  private:
    // A schedule as it was found, and behind the occurrences that were listed.
    struct Advance {
        int recNum;
        MTransSchedule from, to;
    };

    static void TellWhoHas(EdListTag* list) {
        EdListTellWhyLocked({LockReturnInfoType::inUse, -1, list}, list, nullptr);
    }

    // Rows from the store carry their key, which is how later steps tell them from rows that a
    // schedule yields. Occurrences whose memorized transaction is gone, or is set not to remind,
    // are passed over and remain in the store.
    Util::Status LoadStoredMTransInstances() {
        std::vector<DBDateInstancesStruct> stored;
        const Util::Status status = DBDateInstances::ReadMtransdateInstances(stored);
        for (const DBDateInstancesStruct& each : stored) {
            if (!EdListHasElement(GetMTransListPtr(), each.mTransRecNum)) continue;
            const CMTrans memorized(each.mTransRecNum, featurePlain);
            if (memorized.GetEnterType() == MTRANS_DONT_REMIND) continue;
            AddStandingOrderRow(Describe(memorized), each.date);
            m_rows.back().storeKey = each.key;
        }
        return status;
    }

    void ListDueAutoEntries() {
        // Answering false each time keeps the search going, so that it visits the whole list.
        AnyElement<CMTrans>(0, [&](const CMTrans& memorized) {
            if (IsDueAndPermitted(memorized)) AddOccurrences(memorized);
            return false;
        });
    }

    // Lists each date up to the horizon, for a group once per member. With a horizon of 10 June, a
    // weekly schedule whose next date is 1 June gives rows for 1 and 8 June, and 15 June becomes
    // the `to` of its advance. A group without members gives no rows, and its schedule stays put.
    void AddOccurrences(const CMTrans& scheduled) {
        std::vector<Row> each;
        for (const int member : scheduled.GetChildren())
            each.push_back(Describe(CMTrans(member, featurePlain)));
        if (!scheduled.GetIsGroup()) each = {Describe(scheduled)};
        if (each.empty()) return;
        const DateType32 horizon = GetHorizon(scheduled, m_today);
        MTransSchedule schedule = scheduled.GetSchedule();
        for (; schedule.IsDue(horizon); schedule.UseOne()) {
            for (const Row& row : each) AddStandingOrderRow(row, schedule.next);
        }
        m_advances.push_back({scheduled.GetRecNum(), scheduled.GetSchedule(), schedule});
    }

    void AddStandingOrderRow(const Row& described, DateType32 date) {
        Row& row = m_rows.emplace_back(described);
        row.due = date;
        row.date = DateToString(date).c_str();
        // Sales are priced again for the day of the occurrence. Other types, and sales whose
        // template can't be read, keep the memorized amount from Describe.
        if (!salesViews.Test(CMTrans(row.record, featurePlain).GetTView())) return;
        if (const TEditTag* sale = GetPrepared(row.record))
            row.amount = Money2Str(PriceMemorizedSale(*sale, date)).c_str();
    }

    static Row Describe(const CMTrans& memorized) {
        // A member of a group has its frequency from the group, which holds the schedule. Its name
        // is shown behind the group's, as in "Monthly:Rent", but `record` remains the member's
        // own.
        const CMTrans& scheduled = memorized.GetIsSub() ? memorized.GetParent() : memorized;
        const std::string group =
            memorized.GetIsSub() ? scheduled.GetName() + std::string(":") : "";
        Row row;
        row.name = (group + memorized.GetName()).c_str();
        row.type = GetTransactionTypeName(memorized.GetTView()).c_str();
        row.account = ElementClass<CAccnt>::ToElement(memorized.GetSourceAccnt()).GetName();
        row.frequency = Text(MTransTexts::frequencies, scheduled.GetFreq()).c_str();
        row.amount = Money2Str(memorized.GetAmount()).c_str();
        row.record = memorized.GetRecNum();
        return row;
    }

    // Each template is read once; null for one that can't be.
    const TEditTag* GetPrepared(int recNum) {
        // An empty optional stays in the map as the mark of a failed read, so it isn't tried
        // again. Pointers into a std::map survive later insertions, which lets callers hold one
        // while other templates are added.
        const auto [found, isNew] = m_prepared.try_emplace(recNum);
        if (isNew && !CMTrans(recNum, featurePlain).PrepareTEdit(&found->second.emplace()))
            found->second.reset();
        return found->second ? &*found->second : nullptr;
    }

    // Types that don't post leave the books untouched, so a closed day doesn't hold them back.
    static bool LiesInClosedBooks(const Row& row) {
        return AreBooksClosed(row.due) &&
               !nonPostingViews.Test(CMTrans(row.record, featurePlain).GetTView());
    }

    // The schedule stays where it is, so that a person can give it a later date. What was put off
    // before rests until the books are open again.
    void LeaveClosedBooksAlone() {
        const auto getScheduled = [](const Row& row) {
            const CMTrans memorized(row.record, featurePlain);
            return memorized.GetIsSub() ? memorized.GetParent().GetRecNum() : row.record;
        };
        // Collected in full before anything is erased, because a schedule can move past all of its
        // occurrences or none. With books closed to 31 May and occurrences on 25 May and 1 June,
        // both rows go and the schedule waits. In a group, one posting member on a closed day
        // holds back all the members.
        for (const Row& row : m_rows) {
            if (row.storeKey == 0 && LiesInClosedBooks(row)) m_waiting.insert(getScheduled(row));
        }
        std::erase_if(m_rows, [&](const Row& row) {
            return row.storeKey == 0 ? m_waiting.contains(getScheduled(row))
                                     : LiesInClosedBooks(row);
        });
        // Without its rows, an advance that stayed would move the schedule past occurrences that
        // were neither entered nor put off.
        std::erase_if(m_advances,
                      [&](const Advance& each) { return m_waiting.contains(each.recNum); });
    }

    void TellWhatWaits() const {
        constexpr int booksAreClosed = 2980;
        if (m_waiting.empty()) return;
        std::string names;
        for (const int recNum : m_waiting) {
            names += (names.empty() ? "" : ", ") + NameOf(EL_MTRANS, recNum);
        }
        OVWarnMsgO(
            Text(Strings::furtherRefusals, booksAreClosed, DateToString(GetLastClosedDay()), names)
                .c_str());
    }

    // False leaves everything as it is.
    bool PrepareToEnterStandingOrders() {
        constexpr int entersDue = 3;
        // The approval needs one element to ask about: the first schedule that would move, or else
        // the first stored row. Run has returned before this if there are no rows, so front() has
        // something to give.
        CMTrans first(m_advances.empty() ? m_rows.front().record : m_advances.front().recNum,
                      featurePlain);
        // The form comes last, so it appears only once the approval has succeeded and this isn't a
        // server.
        return ApproveDataEdListElement{entersDue, &first}.ApproveAll().Succeeded() &&
               !IsServerMode(false) && ChooseStandingOrders(m_rows);
    }

    // Takes the mark from the rows that may not be entered. The occurrences of one transaction
    // differ only in their dates, but a person is asked about the stock for each of them.
    void Validate(OVPLock& payroll) {
        const PermissionErrorScope errors(permissionSilent);
        // One verdict for each memorized transaction. Rows of the same record on 1 and 8 June
        // without stock lines are validated once and share the result. With stock lines, the
        // second is validated afresh unless `ask` has been cleared and the last verdict was good.
        std::map<int, bool> verdicts;
        bool online = false, ask = true;
        for (Row& row : m_rows) {
            if (!row.checked) continue;
            const CMTrans memorized(row.record, featurePlain);
            const TEditTag* prepared = GetPrepared(row.record);
            // Permission is looked at for the row's own day, whereas the listing looked only at
            // the horizon. A row that loses its mark here is reported and then put off like one
            // that the person unticked.
            row.checked = prepared && memorized.PermissionAvailable(row.due, userCreates);
            if (!row.checked) {
                constexpr int notPermitted = 2927, unreadable = 2928;
                const int reason = prepared ? notPermitted : unreadable;
                m_problems.Add(row, {Result::fail, Text(Strings::furtherRefusals, reason)}, {});
                continue;
            }
            const auto [verdict, isFirst] = verdicts.try_emplace(row.record);
            const bool mayDiffer = (ask || !verdict->second) &&
                                   std::ranges::any_of(prepared->trans.lines, TakesFromStock);
            if (isFirst || mayDiffer) {
                verdict->second =
                    memorized.ValidateInstances(1, GetHorizon(memorized, m_today), &payroll, true,
                                                permissionSilent, &online, row.due, &ask);
            }
            row.checked = verdict->second;
        }
    }

    bool Lock(EdListWriteLockList& locks) const {
        // Unticked rows are locked too, since they are put off and their schedules move on. The
        // set keeps a record that occurs on several dates, or both as row and as schedule, from
        // being locked twice.
        std::set<int> needed;
        for (const Row& row : m_rows) needed.insert(row.record);
        for (const Advance& advance : m_advances) needed.insert(advance.recNum);
        return std::ranges::all_of(
            needed, [&](int recNum) { return locks.Add(nullptr, GetMTransListPtr(), recNum); });
    }

    void AskAboutBuilds() {
        constexpr int title = 7, question = 108;
        // Becomes true when the person doesn't confirm the question. It is put only if something
        // is ticked, stock may go negative by preference, and builds can be made pending.
        m_keepsBuilds = !m_staysDue && !PrefGetPrefHandle()->GetPreventNegativeQOH() &&
                        CMTrans::CanMakeBuildPending() &&
                        !OVConfirmMsgO(Text(MTransTexts::questions, title).c_str(),
                                       Text(MTransTexts::questions, question).c_str());
    }

    // A row that can't be recorded is reported and the others go on. A failure of the item
    // history, the store or a schedule ends the whole with no Commit, so that nothing is kept.
    Util::Status EnterAll() {
        constexpr int entering = 30;
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = EdListTakeOverChanges();
        if (status.Failed()) return status;
        DoWorking(GetOVWinInstance(), std::ssize(m_rows), Strings::working, entering, 1);
        // Item history is held off while the rows are recorded and brought up to date once
        // afterwards, from the changes that Enter collected. Each disabling needs its enabling, so
        // nothing may return in between.
        ItemHistDisable();
        for (Row& row : m_rows) {
            if (row.checked && !m_isStopped) Enter(row);
            // Counted for rows that are skipped as well, because the progress window was given the
            // number of all rows.
            Percent(1);
        }
        ItemHistEnable();
        EndWorking();
        const auto history = ItemHistoryUpdateEngine::FactoryCreate(m_stockChanges);
        status = history->Update();
        m_madeBuildsPending = m_keepsBuilds && history->WasBuildMadePending();
        // Leaves without Commit although the status may be good; TellOutcome tells this case by
        // the flag and not by m_failure.
        if (m_madeBuildsPending) return status;
        if (status.Succeeded()) status = UpdateStore();
        for (const Advance& advance : m_advances) {
            if (status.Succeeded()) status = Apply(advance);
        }
        return status.Succeeded() ? transaction.Commit() : status;
    }

    void Enter(Row& row) {
        // A copy, because the same template serves every date of its record. The dereference
        // relies on Validate, which has unticked the rows whose template is null.
        m_buffer = *GetPrepared(row.record);
        MTransReDateTEdit(&m_buffer, row.due);
        const Util::Status status = RecordTrans(&m_buffer);
        row.isEntered = status.Succeeded();
        // EnterAll calls this no more once the flag is set, so a later row can't clear it. The row
        // that met the limit and those after it stay unentered and are put off, without a line in
        // the problem report.
        m_isStopped = status.GetCode() == ApproveDataTransaction::tooManyTransactions;
        if (m_isStopped) return;
        if (!row.isEntered) return m_problems.Add(row, status, m_buffer.problem);
        for (const TargType& line : m_buffer.trans.lines) {
            if (!TakesFromStock(line)) continue;
            // Keeps the earliest day for each item, from which its history has to be redone: if an
            // item is taken on 8 June and then by a row for 1 June, 1 June remains.
            DateType32& since =
                m_stockChanges.try_emplace(line.GetItem().GetRecNum(), row.due).first->second;
            since = std::min(since, row.due);
        }
    }

    // Afterwards the store has exactly those of the rows that weren't entered.
    Util::Status UpdateStore() const {
        std::vector<DBDateInstancesStruct> entered, putOff;
        for (const Row& row : m_rows) {
            // Only two of four cases need a change: entered rows that have a key are deleted, and
            // unentered rows without one are added. The latter is essential, since their schedules
            // are about to move past them.
            if (row.isEntered == (row.storeKey != 0))
                (row.isEntered ? entered : putOff).push_back({row.storeKey, row.record, row.due});
        }
        const Util::Status status = DBDateInstances::DeleteMtransdateInstances(entered);
        return status.Succeeded() ? DBDateInstances::AddMtransdateInstances(putOff) : status;
    }

    static Util::Status Apply(const Advance& advance) {
        CMTrans scheduled(advance.recNum, featurePlain);
        // A schedule that differs from the one listed would make `to` wrong, so the refusal fails
        // the whole transaction.
        if (scheduled.GetSchedule() != advance.from) return Refuse(Refusal::changedMeanwhile);
        scheduled.SetSchedule(advance.to);
        return scheduled.WriteToDisk(writeUserFields | writeInternalFields)
                   ? Util::Status()
                   : CMTrans::GetLastFailure(Refusal::restNotSaved);
    }

    const DateType32 m_today = GetSystemDate();
    std::vector<Row> m_rows;
    std::vector<Advance> m_advances;
    std::set<int> m_waiting;  // schedules that have come to a day whose books are closed
    std::map<int, std::optional<TEditTag>> m_prepared;
    TEditTag m_buffer;
    ItemHistoryUpdateEngine::Changes m_stockChanges;
    ProblemReport m_problems;
    Util::Status m_failure;  // of the whole run
    bool m_staysDue = false;
    bool m_isInUse = false;
    bool m_isStopped = false;
    bool m_keepsBuilds = false;  // the person wants nothing entered that makes one pending
    bool m_madeBuildsPending = false;
};

// Or whether that can't be told: the run will say why.
bool AnyStoredInstance() {
    std::vector<DBDateInstancesStruct> stored;
    // A failed read counts as yes, so that PutStandingOrders goes on to a run that reads again and
    // reports the failure.
    return DBDateInstances::ReadMtransdateInstances(stored).Failed() ||
           std::ranges::any_of(stored, [](const DBDateInstancesStruct& each) {
               return CMTrans(each.mTransRecNum, featurePlain).GetEnterType() != MTRANS_DONT_REMIND;
           });
}

class ElMtranOpenSystem final : public CNotify<CNotifyDataOpenSystem> {
    void OnNotify(const CNotifyDataOpenSystem* opened) override {
        // Payment options are brought up to date first, so that transactions entered right
        // afterwards start from them.
        if (CreditCardPayment::UserHasSPA()) UpdatePaymentOptionsForMemorizedTransactions();
        if (!opened->OpenAgainSoon() && PrefGetPrefHandle()->GetPutStandingOnStart())
            PutStandingOrders();
    }
};

std::unique_ptr<ElMtranOpenSystem> subscriber;

}  // namespace

bool MTransIsAutoEntryDue(const CMTrans& memorized, DateType32 horizon) {
    return memorized.GetEnterType() == MTRANS_AUTOMATIC && memorized.GetSchedule().IsDue(horizon);
}

// Checks one day only, the horizon, and without messages. It serves as a filter for listing;
// Validate checks the actual days.
bool MTransAutoEntryPermitted(const CMTrans& memorized, int count) {
    const PermissionErrorScope errors(permissionSilent);
    const DateType32 horizon = GetHorizon(memorized);
    if (!MTransIsAutoEntryDue(memorized, horizon)) return false;
    return memorized.GetIsGroup() ? memorized.GroupPermissionAvailable(count, horizon, userCreates)
                                  : memorized.PermissionAvailable(horizon, userCreates);
}

bool AnyAutoEntryDue() { return AnyElement<CMTrans>(0, IsDueAndPermitted); }

bool AnyStandingOrder() {
    // Ordered from cheap to costly: an empty list ends it at once, and the store is read only if
    // no schedule is due.
    return EdListGetTot(GetMTransListPtr(), 0) != 0 && (AnyAutoEntryDue() || AnyStoredInstance());
}

void PutStandingOrders() {
    if (!AnyStandingOrder()) return;
    StandingOrdersRun run;
    run.Run();
    // Run's locks are local to it and are gone by now, so a message left open on the screen holds
    // up no other user.
    run.TellOutcome();
    SetPastTransactionAlertValue();
}

unsigned char StandingOrderInitMod() {
    subscriber = std::make_unique<ElMtranOpenSystem>();
    return true;
}

void StandingOrderTermMod() { subscriber.reset(); }
