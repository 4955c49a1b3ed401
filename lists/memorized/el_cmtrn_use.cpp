// Turning a memorized transaction, or all those of a group, into real ones.
#include "lists/items/el_citem.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/el_mtran_post_edit.h"
#include "lists/memorized/entry_locks.h"
#include "platform/bankwire/transactions_lock.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/screen.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/dates.h"
#include "platform/wagelink/memorized_checks.h"
#include "platform/wagetools/payroll_lock.h"

using namespace OvEnumerations;

namespace {

constexpr int mayNotEnterGroup = 920;

std::string NameOf(const ElementRef& element) {
    // The reference has only a list type and a record number, so the element is instantiated for
    // its name, which is copied into the returned string.
    return EdListInstantiateClass(EdListTypeToList(element.GetEdListType()), element.GetRecNum(),
                                  featurePlain)
        ->GetName();
}

// Returns false so that a check can warn and refuse in a single return statement.
bool WarnLater(const std::string& text) {
    new DelayedWarnMsg(text.c_str());
    return false;
}

// The element itself, or the first members of a group.
std::vector<int> GetInstances(const CMTrans& element, int count) {
    // The count matters only for a group: a single transaction is returned even for a count of 0.
    if (!element.GetIsGroup()) return {element.GetRecNum()};
    std::vector<int> members = element.GetChildren();
    // Clamped at both ends, so resize can only shorten: with three members, a count of 5 gives
    // three and a count of -1 gives none.
    members.resize(std::clamp<std::ptrdiff_t>(count, 0, std::ssize(members)));
    return members;
}

// The checks that all transactions of one entry go through.
struct InstanceCheck {
    // The references and pointers belong to the caller and must outlive the check. Through them,
    // the payroll lock, the online flag and the user's answer carry over from one member to the
    // next.
    const CMTrans& whole;
    OVPLock* payrollLock;
    bool checksAll;
    bool* online;
    bool warnsOfStock;
    bool* ask;
    DateType32 checkDate;  // the null date for each transaction's own

    bool Run(int count, DateType32 date, PermissionErrorMode mode) const {
        const PermissionErrorScope errors(mode);
        for (const int recNum : GetInstances(whole, count)) {
            const CMTrans instance(recNum, featurePlain);
            TEditTag buffer;
            // An element that is no longer there ends the walk without a refusal; what was checked
            // before it still counts.
            if (instance.IsNotValid()) break;
            if (!instance.PrepareTEdit(&buffer)) return false;
            if (instance.GetNextDate().IsSet()) date = instance.GetNextDate();
            MTransReDateTEdit(&buffer, date);
            // The order matters. Permission comes first and marks the buffer, the payroll lock
            // follows, and the user is asked about stock only when neither has refused. The first
            // refusal ends the whole run.
            if (!IsPermitted(buffer) || !AllowsPayroll(instance) || !AgreesToStock(buffer) ||
                !IsValid(instance, buffer)) {
                return false;
            }
            constexpr int toBeSent = 1;
            // Only ever set to true here, so one such member is enough and the caller must start
            // with false.
            if (buffer.trans.GetFirstTarg().GetOnlineState() == toBeSent) *online = true;
        }
        return true;
    }

    // A group has one message for all its members.
    bool IsPermitted(TEditTag& buffer) const {
        // The mode is read before the scope below silences it, since it decides whether the
        // group's one message appears.
        const PermissionErrorMode mode = PermissionGetErrorMode();
        const PermissionErrorScope errors(whole.GetIsGroup() ? permissionSilent : mode);
        const TViewType view = buffer.trans.GetViewType();
        const ResultCode result =
            checkDate.IsSet() ? MEMTXNPasswordAvailable(TViewToFeature(view), userCreates,
                                                        checkDate, nonPostingViews.Test(view))
                              : TEditTransAvailable(&buffer, userCreates);
        if (!Result::Failed(result)) {
            buffer.flags |= TEditTag::permitted;
        } else if (whole.GetIsGroup() && mode != permissionSilent) {
            new DelayedWarnMsg(mayNotEnterGroup);
        }
        return !Result::Failed(result);
    }

    bool AllowsPayroll(const CMTrans& instance) const {
        const TViewType view = instance.GetTView();
        if (!payrollViews.Test(view)) return true;
        // Taken at the first payroll transaction and then kept by the caller, so later members
        // find it locked already.
        if (!payrollLock->IsLocked() && !payrollLock->LockFeature(nullptr, true)) return false;
        const bool paysLiability = view == TVIEW_LIABILITYCHECK || view == TVIEW_LIABILITYPAYMENT;
        // Only the two kinds that pay liabilities can be restricted further; other payroll
        // transactions are done once the lock is held.
        if (!paysLiability || !PSRestrictUseMemorizedLiabCheck()) return true;
        PSMemLiabCheckUseWarn(instance.GetName());
        return false;
    }

    bool AgreesToStock(const TEditTag& buffer) const {
        const TViewType view = buffer.trans.GetViewType();
        if (!warnsOfStock || PrefGetPrefHandle()->GetPreventNegativeQOH() ||
            (view != TVIEW_INVOICE && view != TVIEW_SALESRECEIPT)) {
            return true;
        }
        for (std::size_t line = 1; *ask && line < buffer.trans.lines.size(); ++line) {
            if (HasEnoughOnHand(buffer.trans, line)) continue;
            const HandleQOHChoiceType choice = AskUserHowToHandleQOHBelowZero(&buffer, line);
            if (choice == qohCancel) return false;
            *ask = choice != qohGoOnWithoutAsking;
        }
        return true;
    }

    // A lack of stock shows when it is saved, after those before it have had their share.
    bool IsValid(const CMTrans& instance, TEditTag& buffer) const {
        enum Warning { member = 625, memberEstimate = 951, single = 952, singleEstimate = 953 };
        // A single transaction is validated in advance only on request; a group's members are
        // validated each time.
        if (!checksAll && !whole.GetIsGroup()) return true;
        const Util::Status status = ValidateTrans(&buffer);
        if (status.Succeeded() || StockResult::Is(status.GetCode())) return true;
        const bool isEstimate = instance.GetTView() == TVIEW_ESTIMATE;
        // The text depends on two things: whether a group is being entered, and whether the member
        // is an estimate.
        const int warning = whole.GetIsGroup() ? (isEstimate ? memberEstimate : member)
                                               : (isEstimate ? singleEstimate : single);
        return WarnLater(Text(Strings::moreRefusals, warning, instance.GetName(), whole.GetName()) +
                         " " + status.GetMessage());
    }
};

// Inside the group's database transaction.
bool RecordMember(const CMTrans& member, DateType32 date) {
    constexpr int notOnHand = 2843, notAtSite = 2921, noSerialNumber = 2922, notEntered = 221;
    // Prepared afresh, as the buffers used for the checks are gone by now.
    TEditTag buffer;
    if (!member.PrepareTEdit(&buffer)) return false;
    // Members get the date chosen for the group, not a next date of their own.
    MTransReDateTEdit(&buffer, date);
    if (payrollViews.Test(member.GetTView()) && !PasswordShowPayrollTrans(member.GetTView())) {
        new DelayedWarnMsg(mayNotEnterGroup);
        return false;
    }
    const Util::Status status = RecordTrans(&buffer);
    if (status.Succeeded()) return true;
    const ResultCode code = status.GetCode();
    // Stock failures have their own messages below; for other failures the reason from the status
    // is added to the text.
    if (!StockResult::Is(code)) {
        return WarnLater(Text(Strings::refusals, notEntered, member.GetName()) + " " +
                         status.GetMessage());
    }
    // A stock failure that is neither of the first two is reported as a missing serial number.
    const int warning = code == StockResult::notOnHand   ? notOnHand
                        : code == StockResult::notAtSite ? notAtSite
                                                         : noSerialNumber;
    return WarnLater(Text(Strings::furtherRefusals, warning, member.GetName()));
}

// For a transaction that was saved while another user had the schedule, who may be done by now.
void MoveOnIfStillDue(int recNum, DateType32 date) {
    LockReturnInfoType info;
    EdListRefreshList(GetMTransListPtr()).LogFailure();
    // Reads the element anew after the refresh. Another next date means that the schedule has been
    // moved on already, and moving it again would skip an occurrence.
    if (CMTrans(recNum, featurePlain).GetNextDate() != date ||
        MTransMoveOn(recNum, &info).Succeeded())
        return;
    // A failure of the locking itself is reported as such; otherwise the lock's holder is named
    // from what MTransMoveOn left in info.
    if (const Util::Status failure = GetLockFailure(); failure.Failed()) {
        WarnLater(failure.GetMessage());
    } else {
        new DelayedMTransInUseMsg(info);
    }
}

bool MayGoOnline(OnlineLockInProgress& lock) {
    constexpr int onlineBanking = 68, noRight = 996, isBusy = 986;
    const bool hasRight = HasFeatureRight(onlineBanking, userViews);
    // The lock is tried only by a user with the right, so a failure with the right present can
    // only mean that it is busy.
    if (hasRight && lock.Acquire()) return true;
    OVWarnMsgO(hasRight ? isBusy : noRight);
    return false;
}

bool HasRight(TViewType view, DateType32 date, UserActionType action) {
    const int feature = TViewToFeature(view);
    // A view without a feature has nothing to restrict, so it is allowed without asking.
    return feature == 0 ||
           !Result::Failed(PasswordAvailable(feature, action, date, nonPostingViews.Test(view)));
}

}  // namespace

HandleQOHChoiceType AskUserHowToHandleQOHBelowZero(const TEditTag* buffer, std::size_t line) {
    enum Entry {
        title = 49,
        question = 50,
        cancel = 51,
        goOn = 52,
        goOnWithoutAsking = 53,
        noCustomer = 54
    };
    const auto text = [](Entry entry) { return Text(MTransTexts::questions, entry); };
    const TransTag& trans = buffer->trans;
    const std::string customer = NameOf(trans.GetFirstTarg().GetName());
    // In the order of the buttons below, because the answer is used as an index: 0 goes on, 1 goes
    // on without asking, 2 cancels. The size less one, 2, is thus the cancel button, and a new
    // button has to be added in both places.
    constexpr HandleQOHChoiceType choices[] = {qohGoOn, qohGoOnWithoutAsking, qohCancel};
    return choices[ShowMessage(
        {ScreenMessage::question,
         text(title),
         Text(MTransTexts::questions, question, customer.empty() ? text(noCustomer) : customer,
              NameOf(trans.lines.at(line).GetItem())),
         {text(goOn), text(goOnWithoutAsking), text(cancel)},
         std::size(choices) - 1,
         {}})];
}

// Differs from ValidateTxsInGroup in what the caller controls: the date for the permission check,
// and the flag for asking, which can keep an answer across several calls.
bool CMTrans::ValidateInstances(int count, DateType32 date, OVPLock* payrollLock, bool checksAll,
                                PermissionErrorMode mode, bool* online, DateType32 checkDate,
                                bool* ask) const {
    const bool warns = PrefGetPrefHandle()->GetWarnZeroQOH();
    return InstanceCheck{*this, payrollLock, checksAll, online, warns, ask, checkDate}.Run(
        count, date, mode);
}

bool CMTrans::ValidateTxsInGroup(int count, DateType32 date, OVPLock* payrollLock, bool checksAll,
                                 PermissionErrorMode mode, bool* online) const {
    const bool warns = PrefGetPrefHandle()->GetWarnButNotBlockZeroQOH();
    // Local, so going on without asking holds for this call only. The null date makes the
    // permission check use each transaction's buffer.
    bool ask = true;
    return InstanceCheck{*this, payrollLock, checksAll, online, warns, &ask, NullDate}.Run(
        count, date, mode);
}

bool CMTrans::GroupPermissionAvailable(int count, DateType32 date, UserActionType action) const {
    constexpr int mayNotChange = 1531, mayNotDelete = 1532;
    // Nothing to enter needs no permission; this comes before the check that the element is a
    // group.
    if (count < 1) return true;
    if (!Util::Ops::Verify(GetIsGroup(), "this->GetIsGroup()")) return false;
    // Read before the scope silences the members' own refusals, so that the group gives one
    // message in their place, chosen by the action.
    const bool tells = PermissionGetErrorMode() != permissionSilent;
    const PermissionErrorScope errors(permissionSilent);
    const bool isPermitted = std::ranges::all_of(GetInstances(*this, count), [&](int member) {
        return HasRight(CMTrans(member, featurePlain).GetTView(), date, action);
    });
    if (isPermitted || !tells) return isPermitted;
    if (action == userCreates) new DelayedWarnMsg(mayNotEnterGroup);
    if (action == userChanges) WarnLater(Text(Strings::furtherRefusals, mayNotChange));
    if (action == userDeletes) WarnLater(Text(Strings::furtherRefusals, mayNotDelete));
    return false;
}

bool CMTrans::PermissionAvailable(DateType32 date, UserActionType action) const {
    return Util::Ops::Verify(!GetIsGroup(), "!this->GetIsGroup()") &&
           HasRight(GetTView(), date, action);
}

bool CMTrans::GetGroupUseDate(FormWinTag* parent, const char* name, DateType32* date) {
    static constexpr short form = 9300, questionLabel = 9301, dateField = 9302;
    struct AskDate : Dialog {
        void OnReady() override { FormWinSetObjTitle(m_form, questionLabel, question.c_str()); }
        // Returning false refuses to save while no date is set, so an accepted dialog has one.
        bool OnSave() override {
            constexpr int noDate = 96;
            if (!chosen.IsSet()) OVWarnMsgO(noDate);
            return chosen.IsSet();
        }
        std::string question;
        DateType32 chosen;
    } ask;
    constexpr int whichDate = 10;
    ask.question = Text(MTransTexts::dialogs, whichDate, name);
    // The dialog works on its own copy. The caller's date changes only after OK, and a cancelled
    // dialog leaves it as it was.
    ask.chosen = *date;
    if (ask.RunModal(GetOVListsInstance(), form, parent, {{dateField, &ask.chosen}}) != buttonOK)
        return false;
    *date = ask.chosen;
    return true;
}

bool CMTrans::CanMakeBuildPending() {
    const auto hasComponents = [](const CItem& item) {
        return item.GetType() == ITEM_ASSEMBLY && item.GetComponentCount() > 0;
    };
    const auto takesFromStock = [](const CMTrans& memorized) {
        TransTag trans;
        return trans.ReadMemorized(memorized.GetMasterRec(), memorized.GetTView()).Succeeded() &&
               std::ranges::any_of(trans.lines, TakesFromStock);
    };
    // The items are searched first, so the stored templates are read only when there is an
    // assembly with components. A template that can't be read counts as not taking from stock.
    return AnyElement<CItem>(0, hasComponents) && AnyElement<CMTrans>(0, takesFromStock);
}

bool CMTrans::Use() {
    LockReturnInfoType info;
    // Remembered for the locking; after the refresh below, the element is asked again.
    const bool isGroup = GetIsGroup();
    // What it says now is asked under the lock.
    if (!IsDirty()) DropChanges();
    // A group needs the lock, as its schedule is moved on together with its members. A single
    // transaction can go on without it, and its schedule is then dealt with after saving.
    const bool isLocked = isGroup ? EdListElementAcquireLock(this, lockWrite, nullptr, 0, &info)
                                  : EdListElementAcquireLockNoMsg(this, lockWrite, 0, &info);
    if (!isLocked && isGroup) return false;
    if (!isLocked && info.status == LockReturnInfoType::changed)
        new DelayedEdListItemChangedMsg(nullptr, GetList());
    // Without the lock of the list it goes on, too.
    std::optional<MemorizedListLock> list;
    if (isLocked) list.emplace();
    EdListRefreshList(GetList()).LogFailure();
    // Without a next date, today is used; for a group it is only what the dialog starts with.
    const DateType32 date = GetNextDate().IsSet() ? GetNextDate() : GetSystemDate();
    const bool isUsed = GetIsGroup() ? UseGroup(date) : UseTransaction(date);
    // Released in the reverse order of locking: the list, then the element.
    list.reset();
    if (isLocked) ReleaseWriteLock();
    // The schedule has moved on in the file, and not in a record that this element has loaded.
    if (isUsed && !IsDirty() && !IsSeparateEditMode()) SetRefDataPtr(nullptr);
    if (isUsed && GetIsGroup()) {
        constexpr int title = 7, allEntered = 8;
        ShowMessage({ScreenMessage::information,
                     Text(MTransTexts::questions, title),
                     Text(MTransTexts::questions, allEntered),
                     {ButtonText(buttonOK)},
                     0,
                     {}});
    }
    return isUsed;
}

bool CMTrans::UseGroup(DateType32 date) {
    constexpr int entering = 30;
    if (!GetGroupUseDate(nullptr, GetName(), &date)) return false;
    // Members may have changed while the dialog was open, so the list is refreshed before they are
    // read.
    EdListRefreshList(GetList()).LogFailure();
    const std::vector<int> members = GetChildren();
    OVPLock payrollLock;
    OnlineLockInProgress onlineLock;
    bool online = false;
    // The members are all checked before the first is entered, as those entered stay even if a
    // later one fails. Both locks are local to this function and so outlast the recording.
    if (!ValidateTxsInGroup(std::ssize(members), date, &payrollLock, false, permissionTells,
                            &online) ||
        (online && !MayGoOnline(onlineLock))) {
        return false;
    }
    // Declared before the transaction, so it is destroyed after it and the stock stays locked
    // until the transaction has ended.
    const BlockingListLock stock(GetItemSiteListPtr());
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    DoWorking(GetOVWinInstance(), std::ssize(members), Strings::working, entering, 1);
    // Stops at the first member that can't be recorded. A group within the group is passed over
    // and counts as done.
    const bool isWhole = status.Succeeded() && std::ranges::all_of(members, [&](int recNum) {
                             const CMTrans member(recNum, featurePlain);
                             Percent(1);
                             return member.GetIsGroup() || RecordMember(member, date);
                         });
    EndWorking();
    // Those that were entered before a failure stay.
    if (isWhole) status = MTransMoveOn(GetRecNum());
    if (status.Succeeded()) status = transaction.Commit();
    // A failed commit or move is reported here. A member's failure has had its own warning, so
    // only false is returned.
    return status.Succeeded() ? isWhole : WarnLater(status.GetMessage());
}

bool CMTrans::UseTransaction(DateType32 date) {
    OVPLock payrollLock;
    OnlineLockInProgress onlineLock;
    bool online = false;
    TEditTag buffer;
    // The online lock is sought only if the check found something to be sent, and the buffer is
    // prepared last, after the refusals.
    if (!ValidateTxsInGroup(1, date, &payrollLock, false, permissionTells, &online) ||
        (online && !MayGoOnline(onlineLock)) || !PrepareTEdit(&buffer)) {
        return false;
    }
    MTransReDateTEdit(&buffer, date);
    // The check set this flag in a buffer of its own, so it has to be set again here.
    buffer.flags |= TEditTag::permitted;
    if (GetFreq() != MTRANS_NEVER) {
        // The buffer owns the handler; the plain pointer is good only until the reset below.
        auto* handler = new MTransPostEdit(&buffer, 0, this);
        buffer.postEdit.reset(handler);
        if (!PostEditHandler::AcquireWriteLockAll(&buffer)) {
            // The schedule is no longer what was loaded, so nothing is entered. Returning true
            // lets Use drop the stale record.
            if (handler->IsChangedElsewhere()) return true;
            // The schedule is another user's for now, who may move it on, too.
            buffer.postEdit.reset();
        }
    }
    // Read before the form opens, as saving may move the schedule on. MoveOnIfStillDue compares
    // this date with the one then in the list.
    const DateType32 due = GetNextDate();
    const bool isEntered = EditTrans(&buffer, nullptr);
    if (isEntered && GetFreq() != MTRANS_NEVER) MoveOnIfStillDue(GetRecNum(), due);
    // True even when the form was left without saving; for a single transaction Use then only
    // drops its loaded record.
    return true;
}
