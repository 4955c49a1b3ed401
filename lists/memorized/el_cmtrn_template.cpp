// The stored template of a memorized transaction: it comes and goes with its element, in the same
// database transaction.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/memorized_list.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/dates.h"

// Lives from VerifyStart to VerifyStop. The set collects the template headers that elements refer
// to, so that templates without an element can be told apart.
struct CMTrans::Verification {
    bool fix;
    std::set<int> named;
};

namespace {

struct MemorizedSource final : TransactionSource {
    void MoveTo(TEditTag& buffer, DateType32 date) const override {
        MTransReDateTEdit(&buffer, date);
    }
    Util::Status BeforeRecord(TEditTag& buffer) const override {
        return WritePriceRuleNotes(buffer.trans);
    }
};
// One constant object serves all buffers, because it has no state; PrepareTEdit hands out its
// address.
const MemorizedSource memorizedSource;

}  // namespace

// Null means that this kind of transaction can't be memorized, which ReplaceTrans reports in the
// same way as a missing buffer.
std::unique_ptr<TEditTag> MakeTemplate(const TEditTag& source) {
    if (!TEditCanBeMemorized(source.trans.GetViewType())) return nullptr;
    auto copy = std::make_unique<TEditTag>();
    copy->trans = source.trans;
    copy->flags = TEditTag::isTemplate;
    copy->trans.StartAnew();
    for (TargType& line : copy->trans.lines) {
        // TakeFrom and VerifyAmount read the foreign amount of the first line, so a blank one is
        // filled from the plain amount. Lines of gain or loss keep their blank.
        if (line.GetForeignAmount().IsBlank() && !line.GetIsGainLoss())
            line.SetForeignAmount(line.GetAmount());
    }
    CompleteFormTemplate(copy->trans);
    return copy;
}

// Copies into the element what the list needs without reading the template. The header number is
// not among it, as it is known only after Memorize.
void CMTrans::TakeFrom(const TEditTag& buffer) {
    const TargType& first = buffer.trans.GetFirstTarg();
    SetTView(buffer.trans.GetViewType());
    SetSourceAccnt(CAccnt(first.GetAccnt().GetRecNum(), featurePlain));
    SetCurrency(CCurrency(buffer.trans.master.GetCurrency().GetRecNum(), featurePlain));
    SetAmount(first.GetForeignAmount());
}

bool CMTrans::WriteAdditionalElementData(bool isNew, void* editState) {
    constexpr int notMemorized = 52;
    const auto* state = static_cast<const CMTransEditStateType*>(editState);
    // Only a newly memorized transaction brings a template along. Editing an existing element, or
    // saving a group, leaves the stored one untouched.
    if (!state || state->m_wasExisting || GetIsGroup()) return true;
    TransTag stored;
    if (state->m_copy) stored = state->m_copy->trans;
    // Without a copy in the edit state the status is a failure, so no element is saved that lacks
    // its template.
    const Util::Status status = state->m_copy ? stored.Memorize() : Util::Status(Result::fail, "");
    if (status.Failed()) {
        return Succeeded(
            {Result::fail, OVMessage(notMemorized).GetText() + " " + status.GetMessage()});
    }
    // Memorize has to come first: the header's record number is read from what it stored.
    return AllTaken({SetMasterRec(stored.master.GetRecNum())});
}

void CMTrans::ElementWritten(bool isNew, void* editState) {
    const auto* state = static_cast<const CMTransEditStateType*>(editState);
    if (!state || state->m_wasExisting || GetIsGroup()) return;
    BeepIfShown(GetList());
    CNotify<CNotifyMTransMemorized>::NotifyAll({this, isNew});
}

bool CMTrans::Delete() {
    // The template goes first. If that fails, the element stays and still refers to it; a group
    // has no template to delete.
    return (GetIsGroup() || Succeeded(TransTag::DeleteMemorized(GetMasterRec()))) &&
           MemorizedElement::Delete();
}

bool CMTrans::ReplaceTrans(const TEditTag* buffer) {
    constexpr int isGroup = 284, noTransaction = 285;
    EdListRefreshList(GetList()).LogFailure();
    // Built before any lock is taken, so a refusal here has nothing to release.
    const auto copy = buffer && !GetIsGroup() ? MakeTemplate(*buffer) : nullptr;
    if (!copy) {
        OVWarnMsgO(GetIsGroup() ? isGroup : noTransaction);
        return false;
    }
    if (!EdListElementAcquireLock(this, lockWrite, nullptr, 0, nullptr)) return false;
    // The element is locked before the list; when the list is refused, the element's lock must be
    // given back.
    if (LockReturnInfoType info; !EdListLockList(&info, GetList())) {
        ReleaseWriteLock();
        EdListTellWhyLocked(info, GetList(), nullptr);
        return false;
    }
    CompleteAddress(copy->trans);
    // Each step runs only if the one before succeeded, and Commit comes last. The old template is
    // deleted, the new one stored, and only then does the element get the new header number.
    const auto replace = [&] {
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = TransTag::DeleteMemorized(GetMasterRec());
        if (status.Succeeded()) status = copy->trans.Memorize();
        if (!Succeeded(status)) return false;
        TakeFrom(*copy);
        return AllTaken({SetMasterRec(copy->trans.master.GetRecNum())}) && WriteToDisk() &&
               Succeeded(transaction.Commit());
    };
    const bool isReplaced = replace();
    // The setters may already have changed this element in memory. Dropping the changes and the
    // loaded record keeps it from naming a template that was not committed.
    if (!isReplaced) {
        DropChanges();
        SetRefDataPtr(nullptr);
    }
    EdListReleaseElementAndList(*this);
    isReplaced ? OVBeep(beepRecorded) : EdListHandleReturn(ListResult::fail, this, nullptr);
    return isReplaced;
}

bool HasRate(const TransTag& trans) {
    const CCurrency currency(trans.master.GetCurrency().GetRecNum(), featurePlain);
    if (!currency.IsHomeCurrency()) return true;
    // A transfer has one, too, when it begins or ends in an account in a foreign currency.
    if (trans.GetViewType() != TVIEW_TRANSFER || trans.lines.size() < 2) return false;
    // The first two lines are taken as the two ends of the transfer. One foreign account is
    // enough, but both accounts must be valid.
    const CAccnt from(trans.lines[0].GetAccnt().GetRecNum(), featurePlain);
    const CAccnt to(trans.lines[1].GetAccnt().GetRecNum(), featurePlain);
    return from.IsValid() && to.IsValid() &&
           !(from.GetCurrency().IsHomeCurrency() && to.GetCurrency().IsHomeCurrency());
}

bool CMTrans::HasRate() const {
    TransTag stored;
    // The qualified name picks the free function, which this member would otherwise hide. A
    // template that can't be read counts as having no rate.
    return stored.ReadMemorized(GetMasterRec(), GetTView()).Succeeded() && ::HasRate(stored);
}

bool CMTrans::PrepareTEdit(TEditTag* buffer) const {
    constexpr int unreadable = 298;
    TransTag& trans = buffer->trans;
    if (trans.ReadMemorized(GetMasterRec(), GetTView()).Failed()) {
        OVWarnMsgO(Text(Strings::refusals, unreadable, GetName()).c_str());
        return false;
    }
    trans.StartAnew();
    // The flags are assigned and not added, so callers must set the permitted flag after this
    // call, as UseTransaction does.
    buffer->flags = TEditTag::fromMemorized | TEditTag::isTemplate;
    buffer->memorized = *this;
    buffer->source = &memorizedSource;
    const ElementRef wholeClass = trans.GetFirstTarg().GetClass();
    const bool sharesClass = TEditViewUsesStyle(GetTView()) && wholeClass.IsValid();
    for (TargType& line : trans.lines) {
        if (&line == &trans.GetFirstTarg()) continue;
        line.SetIsReimManual(true);
        // A class on the first line is handed down to lines that have content but no class of
        // their own; blank lines stay blank.
        if (sharesClass && !line.GetClass().IsValid() && !line.IsBlank()) line.SetClass(wholeClass);
    }
    const PrefsTag& preferences = *PrefGetPrefHandle();
    if (!preferences.GetUseMultiCurrency()) return true;
    // The currency must be settled before the rate is applied. The rate is today's, while the date
    // of the transaction is set afterwards by the caller.
    if (!trans.master.GetCurrency().IsValid())
        trans.master.SetCurrency(preferences.GetHomeCurrency());
    ApplyRateOf(GetSystemDate(), trans);
    return true;
}

// True means that a problem was found, even when it was repaired. VerifyData negates it.
bool VerifyMemTx(int masterRec, TViewType view, bool fix) {
    enum Problem { noHeader = 168, noLine = 169, hasCurrency = 318 };
    ProblemCheckpoint problem;
    TransTag trans;
    // This returns before the deletion below, so even a repair leaves such a template in place.
    if (!trans.master.ReadMemorized(masterRec) || trans.GetViewType() != view) {
        // A template of another kind may be somebody else's.
        problem.LogProblem(noHeader, masterRec);
        return true;
    }
    const ElementRef currency = trans.master.GetCurrency();
    // The home currency is left from when the company had several.
    if (currency.IsValid() && !UsesCurrencies() && currency.GetRecNum() != HomeCurrencyId()) {
        problem.LogProblem(hasCurrency, masterRec, currency.GetRecNum());
    } else if (trans.ReadMemorized(masterRec, view).Failed()) {
        problem.LogProblem(noLine, masterRec);
    } else {
        return false;
    }
    if (fix && TransTag::DeleteMemorized(masterRec).Succeeded()) problem.ProblemFixed();
    return true;
}

ResultCode CMTrans::VerifyStart(unsigned char fix) {
    m_verification = std::make_shared<Verification>(Verification{fix != 0, {}});
    return Result::ok;
}

bool CMTrans::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t,
                         UList<VerifyIfcType>*) {
    if (GetDeleted() || GetIsGroup()) return true;
    // What only couldn't be read dooms this transaction, so that nothing is deleted for it.
    std::optional<DBMgr::DMTransactionHelper> transaction;
    // The transaction is opened only for a repair, and before VerifyMemTx, so that deleting the
    // template and deleting the element are committed together.
    if (fix && transaction.emplace().GetStatus().Failed()) return false;
    const bool isSound = !VerifyMemTx(GetMasterRec(), GetTView(), fix);
    // What is logged of the template doesn't say whose it was.
    ProblemCheckpoint problem;
    if (!isSound) problem.Record(*this);
    if (!isSound && fix) {
        CMTrans damaged(GetRecNum(), featurePlain);
        const ElementWriteLock lock(damaged);
        // The number is cleared and written before the element is deleted, because Delete would
        // otherwise go for the template by that number, which may be gone or belong to another
        // element.
        damaged.SetMasterRec(0);
        if (!lock || !damaged.WriteToDisk() || !damaged.DeleteElement()) return false;
    }
    if (transaction && transaction->Commit().Failed()) return false;
    // Recorded after the commit, so that the log doesn't claim a deletion that failed.
    if (!isSound) problem.Record(fix ? "Deleted." : "A repair deletes this entry.");
    return isSound ? VerifyAmount(fixed, fix) : fix;
}

bool CMTrans::VerifyAmount(unsigned char* fixed, bool fix) {
    constexpr int wrongAmount = 350;
    TransTag trans;
    if (trans.ReadMemorized(GetMasterRec(), GetTView()).Failed()) return false;
    const BalType amount = trans.GetFirstTarg().GetForeignAmount();
    if (GetAmount() == amount) return true;
    ProblemCheckpoint problem;
    problem.LogProblem(wrongAmount, GetRecNum());
    problem.Record(*this);
    // This sets the amount on the element without writing it here; the flag tells the caller that
    // something changed.
    if (!fix || !AllTaken({SetAmount(amount)})) return false;
    *fixed = true;
    problem.ProblemFixed();
    return true;
}

void CMTrans::VerifyStop() {
    MemorizedElement::VerifyStop();
    // Taking the state out makes a second call without a new VerifyStart return at once.
    const auto verification = std::exchange(m_verification, nullptr);
    if (!verification) return;
    // Set in advance, so that each early return below counts as a problem. Only the last line can
    // clear it.
    m_problemsAtStop = 1;
    // No other user memorizes one between the two looks.
    std::optional<DBMgr::DMTransactionHelper> mending;
    std::optional<DBMgr::ReadTransaction> looking;
    if (!verification->fix) {
        looking.emplace();
    } else if (mending.emplace().GetStatus().Failed()) {
        return;
    }
    if (EdListRefreshList(GetList()).Failed()) return;
    // The callback returns false to keep the search going, so that it visits the elements one
    // after another instead of stopping at a match.
    AnyElement<CMTrans>(0, [&](const CMTrans& each) {
        verification->named.insert(each.GetMasterRec());
        return false;
    });
    const bool remains = VerifyOrphanedMemTxs(verification->named, verification->fix);
    m_problemsAtStop = (mending && mending->Commit().Failed()) || remains;
}
