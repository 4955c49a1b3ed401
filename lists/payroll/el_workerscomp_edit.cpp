// Editing a workers' compensation code. One user at a time does it: the lock of the payroll is held
// for as long as the edit state lives.
#include "frame/refused_setters.h"
#include "lists/payroll/el_cworkerscompcode.h"
#include "lists/payroll/el_workerscomp.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/entrymill/view_types.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/date_bounds.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace WorkersCompResult;

namespace {

// The frame passes the state as an untyped pointer, which must be one that InitEditState has made.
// Null stays null, and the callers test for it.
WorkersCompCodeEditState* StateOf(void* editState) {
    return static_cast<WorkersCompCodeEditState*>(editState);
}

// Paychecks keep the premium with which they were written. A person hears that once, and may read
// more about it before saving.
ResultCode CheckRateChangeEffects(const CWorkersCompCode& code, DateType32 start) {
    constexpr int question = 2260;
    // Asked before the query, so that later saves don't search the paychecks for nothing.
    if (OneTimeMessageAsked(question)) return Result::ok;
    DQEWrapper paychecks;
    paychecks.SetSelect(QueryColumn::line);
    paychecks.SetStatement(QueryColumn::lineViewType, DQE::equal, TVIEW_PAYCHECK);
    paychecks.SetStatement(QueryColumn::lineWorkersCompCode, DQE::equal, code.GetRecNum());
    // A paycheck dated on the start day itself counts too.
    paychecks.SetStatement(QueryColumn::lineDate, DQE::atLeast, start);
    paychecks.SetExists(true);
    if (!code.Succeeded(paychecks.DoQuery())) return Result::fail;
    if (!paychecks.ResultExists()) return Result::ok;
    // Declining the offer lets the save go on. Accepting it opens the help topic and ends in a
    // failure, which stops this save so that the person can read first.
    if (!OneTimeOffer(question)) return Result::ok;
    OVCommands
        .Execute(
            "ovw:ovhelp?action=show&hapid=HAP_PAYROLL_WORKERS_COMP_RATE_CHANGE_EFFECTS&scope=topic"
            "&mode=default")
        .LogFailure();
    return Result::fail;
}

// Of those that code has given the code. What is stored already stays.
ResultCode CheckNewRates(const CWorkersCompCode& code) {
    // Reads a code's rates into a history of its own, so that the stored and the edited code can
    // be compared entry by entry.
    const auto ratesOf = [](const CWorkersCompCode& holder) {
        RateHistory history(RateHistory::workersCompFile, true, 0);
        holder.CopyRateHistory(&history);
        return history.GetEntries();
    };
    // A new code has nothing stored, so each negative rate in it is refused.
    const auto* stored =
        code.IsNew() ? nullptr : static_cast<const CWorkersCompCode*>(code.GetStoredData());
    const auto old = stored ? ratesOf(*stored) : std::vector<EffectiveRate>();
    // A negative entry passes only if an equal one is stored: a stored -2 doesn't block the save,
    // but changing it to -3 does.
    const bool isSound = std::ranges::all_of(ratesOf(code), [&](const EffectiveRate& entry) {
        return !entry.rate.IsNegative() || std::ranges::count(old, entry) > 0;
    });
    return isSound ? Result::ok : rateNegative;
}

}  // namespace

// Current and initial values start out equal, so that IsDirty sees only what is entered later.
// HighDate stands for no rate ahead and becomes an empty date field.
void WorkersCompCodeEditState::Fill(const CWorkersCompCode& code, bool isCopy) {
    const DateType32 start = code.GetEffectiveDateOfNextRate();
    m_rate = m_initialRate = code.GetNextRate();
    m_startDate = m_initialStartDate = start == HighDate ? NullDate : start;
    m_isCopy = isCopy;
}

// A copy is dirty even when untouched, because its rate came from another code and has yet to be
// written to this one.
bool WorkersCompCodeEditState::IsDirty() const {
    return m_isCopy || BalPickyCompare(m_rate, m_initialRate) != 0 ||
           m_startDate != m_initialStartDate;
}

// Blank input becomes noMoneyRate, so that Validate has a single form of "no rate" to test for.
ResultCode WorkersCompCodeEditState::SetRate(const BalType& rate, CBFunctor0) {
    m_rate = IsNoRate(rate) || rate.IsBlank() ? noMoneyRate : rate;
    return Result::ok;
}

ResultCode WorkersCompCodeEditState::SetStartDate(const DateType32& date, CBFunctor0) {
    m_startDate = date;
    return Result::ok;
}

// The order matters: a missing rate is reported before a missing date, and the paychecks are
// searched only when the input is otherwise in order. An empty rate passes for a stored code if
// its date is empty or unchanged. New codes skip the question about paychecks.
ResultCode WorkersCompCodeEditState::Validate(const CWorkersCompCode& code) const {
    const bool hasRate = !IsNoRate(m_rate);
    // Whoever empties the rate to come needn't empty its date.
    const bool hasNewDate = m_startDate != NullDate && m_startDate != m_initialStartDate;
    if (!hasRate && (code.IsNew() || hasNewDate)) return rateMissing;
    if (m_rate.IsNegative()) return rateNegative;
    if (m_startDate == NullDate) return hasRate ? dateMissing : Result::ok;
    if (!LegalDate(m_startDate)) return dateNotValid;
    return hasRate && code.IsNotNew() ? CheckRateChangeEffects(code, m_startDate) : Result::ok;
}

// Takes the payroll lock that DestroyEditState gives back, so the two calls must come in pairs.
void* CWorkersCompCode::InitEditState(std::int64_t source) {
    m_payrollFeature.LockFeature(nullptr, true);
    auto* state = new WorkersCompCodeEditState;
    ReinitEditState(state, source);
    return state;
}

// A source other than 0 is a pointer to the code being copied, carried as an integer. With 0 the
// state is filled from this code. The lock is left as it is.
void CWorkersCompCode::ReinitEditState(void* pEditState, std::int64_t source) {
    Util::Ops::Verify(pEditState, "pEditState != NULL");
    const auto* copied = ListData::Pointer<const CWorkersCompCode>(source);
    if (pEditState) StateOf(pEditState)->Fill(copied ? *copied : *this, copied != nullptr);
}

void CWorkersCompCode::DestroyEditState(void* editState) {
    delete StateOf(editState);
    m_payrollFeature.UnlockFeature();
}

bool CWorkersCompCode::IsEditDataDirty(void* editState) {
    return SmallListElement::IsEditDataDirty(editState) ||
           (editState && StateOf(editState)->IsDirty());
}

ResultCode CWorkersCompCode::Validate(FormWinTag* form, void* editState) {
    // Forgets the history kept by an earlier try, which UndoFinish would otherwise put back.
    m_historyBeforeFinish.reset();
    ResultCode result = SmallListElement::Validate(form, editState);
    if (Result::Failed(result)) return result;
    const CWorkersCompCode stored(GetRecNum(), featurePlain);
    const bool getsRate = editState && StateOf(editState)->GetRate().IsNonZero();
    // Refuses an exempt code that has a rate or is getting one other than 0, and a code that is no
    // longer exempt although its stored record is.
    if (IsExemptCode() ? HasRate() || getsRate : stored.IsExemptCode()) {
        Succeeded({Result::fail, Text(Strings::payrollRefusals, exemptIsFixed)});
        return Result::fail;
    }
    // Without an edit state there is no pending rate to check, so the code's own history is
    // checked instead.
    return editState ? StateOf(editState)->Validate(*this) : CheckNewRates(*this);
}

void CWorkersCompCode::FinishSeparateEdit(FormWinTag*, bool, void* editState) {
    const WorkersCompCodeEditState* state = StateOf(editState);
    if (!state || !state->IsDirty()) return;
    // Must be kept before the new rate goes in, as UndoFinish returns to exactly this history.
    m_historyBeforeFinish = GetHistory();
    FailSaveOnRefusal({SetRateAndEffectiveDate(state->GetStartDate(), state->GetRate())});
}

// The next try may come with another date.
void CWorkersCompCode::UndoFinish() {
    // Does nothing unless FinishSeparateEdit got as far as changing the history in this save.
    if (IsBeingSaved() && m_historyBeforeFinish) SetRateHistory(*m_historyBeforeFinish);
}
