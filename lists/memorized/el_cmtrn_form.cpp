// The form in which a transaction is memorized and its schedule is edited, and the list's menu.
#include <charconv>

#include "frame/refused_setters.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/memorized_list.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/menu_names.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/toolbench/dates.h"

using namespace MTransForm;
using State = CMTransEditStateType;

namespace {

// What SetEnabled switches on for reminders and automatic entry alike; ChangeView redraws it after
// resetting values.
constexpr short scheduleObjects[] = {frequencyLabel, frequencyField,  nextDateLabel,
                                     nextDateField,  subseqDateLabel, subseqDateField};
// Has a meaning for automatic entry only; ChangeView resets the values behind it for every other
// way.
constexpr short automaticObjects[] = {numLeftLabel, numLeftField, daysInAdvanceLabel,
                                      daysInAdvanceField};

// The first entry stands for no group, so one entry alone means that there is nothing to choose.
bool HasGroups(const State& state) { return state.m_groups->entries.size() > 1; }

// Shows the number that remain as a text, which is empty while there is no limit.
class NumLeftText final : public FOBinderBase<std::string, std::string, const std::string&> {
  public:
    // Keeps a reference, so the element has to outlive the binder.
    explicit NumLeftText(CMTrans& element) : m_element(element) {}

    std::size_t GetSize() override { return sizeof(std::string); }
    std::string Get() override {
        const int left = m_element.GetNumLeft();
        return left == mTransNoLimit ? "" : std::to_string(left);
    }
    ResultCode Validate(const std::string& text) override {
        return Read(text) < 0 ? Result::invalidArgument : Result::ok;
    }
    // Refuses before the element is touched, so a bad text leaves the former number in place.
    ResultCode Set(const std::string& text, CBFunctor0 sender) override {
        return Read(text) < 0 ? Result::invalidArgument : m_element.SetNumLeft(Read(text), sender);
    }
    void Advise(CBFunctor0 listener) override { m_element.AdviseNumLeft(listener); }
    void Unadvise(CBFunctor0 listener) override { m_element.UnadviseNumLeft(listener); }

  private:
    // Negative for what is no such number.
    static std::int16_t Read(const std::string& text) {
        // For an empty text from_chars stops at once, at the end, and leaves the number alone, so
        // no limit is returned. "12x" stops early and gives -1. "99999" is read to its end but
        // doesn't fit 16 bits, so the number stays at -1. "-5" comes back as -5, which the callers
        // refuse like any negative.
        std::int16_t number = text.empty() ? mTransNoLimit : -1;
        const char* end = text.data() + text.size();
        const bool isRead = std::from_chars(text.data(), end, number).ptr == end;
        return isRead && number <= mTransNoLimit ? number : -1;
    }

    CMTrans& m_element;
};

// Keeps an open form in step with the list of groups and with the home currency while the person
// is still editing.
class MemTxnEdListChanged final : public GroupChoiceFollower, CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit MemTxnEdListChanged(FormWinTag* form) : GroupChoiceFollower(form) {}

  private:
    CMTrans& GetEdited() const { return static_cast<CMTrans&>(*EdListGetFormElement(m_form)); }

    void OnListChanged() override {
        State& state = *GetEditState<State>(m_form);
        // The chosen number has to be brought up to date before it is looked for in the refilled
        // list, or a group that has merely moved would seem to be gone.
        FollowMove(state.m_group);
        MTransFillGroupPick(state.m_groups.get());
        FormWinSetObjPickListHandle(m_form, groupField, state.m_groups);
        // The chosen group no longer exists. Entering with a group would then be refused by
        // Validate, so the transaction falls back to a reminder, and ChangeView resets the fields
        // to match.
        if (!state.m_groups->Find(state.m_group)) {
            state.m_group = 0;
            CMTrans& edited = GetEdited();
            if (edited.GetEnterType() == MTRANS_WITH_GROUP) {
                edited.SetEnterType(MTRANS_REMIND);
                edited.ChangeView(m_form, remindButton);
            }
        }
        GetEdited().RelayOutForm(m_form);
        FormWinRefreshObj(m_form, groupField);
    }
    // What is being memorized in the home currency follows it, as what is in the file does.
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        const ElementRef former = change->m_hOldPrefs->GetHomeCurrency();
        const ElementRef home = change->m_hNewPrefs->GetHomeCurrency();
        const State& state = *GetEditState<State>(m_form);
        // A foreign one didn't follow the change that is rolled back.
        if (state.m_copy && former.IsValid() && former != home &&
            (m_hasFollowed || !change->m_isRolledBack)) {
            // Remembers whether the copy was changed, for a later rollback. If home goes from A to
            // B, a copy in A becomes B and returns to A when the change is undone. A copy that was
            // in B from the start is left alone both times.
            m_hasFollowed = state.m_copy->trans.master.Replace(former, home);
        }
        GetEdited().RelayOutForm(m_form);
    }
    bool m_hasFollowed = false;
};

}  // namespace

bool MTransFillGroupPick(PickListTag* groups) {
    constexpr int noGroup = 1;
    if (!groups) return false;
    PickListClear(groups);
    // Number 0 is what an element without a parent has, and what Validate tests for when a group
    // is missing.
    PickListAddItem(groups, 0, Text(MTransTexts::groups, noGroup).c_str());
    AddGroups<CMTrans>(*groups);
    return true;
}

std::unique_ptr<PickListTag> MTransBuildGroupPick() {
    auto groups = PickListNew();
    MTransFillGroupPick(groups.get());
    return groups;
}

State::CMTransEditStateType(CMTrans* element, const TEditTag* source)
    : m_groups(MTransBuildGroupPick()) {
    // Has to come first: it drops the copy and takes the group flag from the element, and both are
    // set anew below for what is being memorized.
    Reinit(element);
    m_isGroup = !source;
    if (source) m_copy = MakeTemplate(*source);
    if (m_copy) element->TakeFrom(*m_copy);
}

// The copy belongs to the transaction that the form was opened for, so it mustn't be stored with
// the next record. The list of groups is kept.
void State::Reinit(const CMTrans* element) {
    m_copy.reset();
    m_group = element->GetParent().GetRecNum();
    m_wasExisting = element->IsNotNew();
    m_isGroup = element->GetIsGroup();
}

void* CMTrans::InitEditState(std::int64_t data) {
    constexpr int errors = 1600, cannotBeMemorized = 1235;
    const auto* source = ListData::Pointer<const TEditTag>(data);
    auto state = std::make_unique<State>(this, source);
    // A state with neither is one whose source couldn't be copied, so the source isn't null below.
    // The caller owns the released state until DestroyEditState.
    if (state->m_copy || state->m_isGroup) return state.release();
    const std::string kind = GetTransactionTypeName(source->trans.GetViewType());
    OVErrorMsgO(0, std::source_location::current(), Text(errors, cannotBeMemorized, kind).c_str(),
                false);
    return nullptr;
}

// The cast is needed for the destructor to run, which releases the copy and the list of groups.
void CMTrans::DestroyEditState(void* editState) { delete static_cast<State*>(editState); }

void CMTrans::ReinitEditState(void* editState, std::int64_t) {
    static_cast<State*>(editState)->Reinit(this);
}

FormWinTag* MTransOpenEditForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    constexpr int memorizing = 1034;
    auto* state = static_cast<State*>(edit->editState);
    if (ApproveLaunchFeature{memorizing}.ApproveAll().Failed() || !state) return nullptr;
    auto& element = static_cast<CMTrans&>(*edit->element);
    // The group field is bound to the edit state and not to the element, so a choice reaches the
    // element only through FieldDataChanged and FinishSeparateEdit. The state must therefore
    // outlive the form.
    return FormWinCreate(GetOVListsInstance(), CMTrans::info.form,
                         FollowingFormProc<State, MemTxnEdListChanged>, element.GetDiskDataPtr(),
                         element.GetRecNum(), parent, 0, 0, edit, modal, nullptr,
                         {{nameField, element.ListNameBinder()},
                          {remindButton, element.EnterTypeBinder()},
                          {frequencyField, element.FrequencyBinder()},
                          {nextDateField, element.NextDateBinder()},
                          {subseqDateField, element.SubSequentDateBinder()},
                          {numLeftField, new NumLeftText(element)},
                          {daysInAdvanceField, element.DaysInAdvanceBinder()},
                          {groupField, &state->m_group, state->m_groups}});
}

void CMTrans::InitializeEditForm(FormWinTag* form, short) {
    const State& state = *GetEditState<State>(form);
    // Must precede the layout below, which picks the title and hides the group field by this flag.
    if (IsNew()) SetIsGroup(state.m_isGroup);
    InitializeListData();
    // The next one would lack a transaction.
    FormWinHideObj(form, buttonNext);
    RelayOutForm(form);
}

// SetFormA comes last because it overrides what OfferEnterTypes decided about the group button.
void CMTrans::RelayOutForm(FormWinTag* form) {
    OfferEnterTypes(form);
    SetTitle(form);
    SetEnabled(form, GetEnterType());
    SetFormA(form);
}

void CMTrans::OfferEnterTypes(FormWinTag* form) const {
    const State& state = *GetEditState<State>(form);
    // While a transaction is being memorized its template exists only as the copy. Otherwise the
    // stored one is asked, through a fresh element with the same record number.
    const bool hasRate = state.m_copy ? ::HasRate(state.m_copy->trans)
                                      : CMTrans(GetRecNum(), featurePlain).HasRate();
    // A rate of exchange needs somebody to look at it, which neither automatic entry nor entry
    // with a group allows for. Estimates are barred from automatic entry alone.
    Enable(form, !hasRate && GetTView() != TVIEW_ESTIMATE, automaticButton);
    Enable(form, !hasRate && HasGroups(state), withGroupButton);
}

void CMTrans::SetTitle(FormWinTag* form) const {
    constexpr int newGroup = 11, editGroup = 40;
    const ListText title = GetIsGroup() ? ListText(IsNew() ? newGroup : editGroup)
                                        : (IsNew() ? info.newTitle : info.editTitle);
    FormWinSetTitle(form, title.Get(Strings::formTitles).c_str());
}

// A reminder uses the schedule, automatic entry the schedule and its own fields, and entry with a
// group just the group field. Another type within the range switches all of them off; one outside
// it leaves the form as it was.
void CMTrans::SetEnabled(FormWinTag* form, MTransEnterType type) {
    if (type < MTRANS_REMIND || type > MTRANS_WITH_GROUP) return;
    Enable(form, type == MTRANS_REMIND || type == MTRANS_AUTOMATIC, scheduleObjects);
    Enable(form, type == MTRANS_AUTOMATIC, automaticObjects);
    Enable(form, type == MTRANS_WITH_GROUP, groupLabel, groupField);
}

// Only a schedule of twice a month has a second date, and so needs the other arrangement of the
// fields.
short CMTrans::GetMTransRectResId() const {
    constexpr short withSubseqDate = 4881;
    return GetFreq() == MTRANS_TWICE_A_MONTH ? withSubseqDate : info.form;
}

void CMTrans::SetFormA(FormWinTag* form) const {
    // A transaction that is already entered with its group keeps that button, even where
    // OfferEnterTypes has disabled it because of a rate.
    if (GetEnterType() == MTRANS_WITH_GROUP && HasGroups(*GetEditState<State>(form)))
        FormWinEnableObj(form, withGroupButton);
    FormWinRepositionObjs(form, GetMTransRectResId(), false, true, 0);
    Show(form, GetFreq() == MTRANS_TWICE_A_MONTH, subseqDateLabel, subseqDateField);
    // Groups don't nest, so a group is offered no group of its own.
    if (!GetIsGroup()) return;
    FormWinDisableObj(form, withGroupButton);
    Show(form, false, withGroupButton, groupLabel, groupField);
}

// Each field is tested first, so a schedule that is already empty causes no writes.
void CMTrans::ClearDates() {
    if (GetNextDate().IsSet()) SetNextDate(NullDate);
    if (GetSubseqDate().IsSet()) SetSubseqDate(NullDate);
    if (GetOrigDay()) SetOrigDay(0);
    if (GetSubseqOrigDay()) SetSubseqOrigDay(0);
}

ResultCode CMTrans::FormButtonClick(FormWinTag* form, short object, short) {
    if (object == automaticButton || object == withGroupButton || object == dontRemindButton ||
        object == remindButton) {
        ChangeView(form, object);
    }
    return 0;
}

// Doesn't set the way of entering itself, which the element must already have, as in
// OnListChanged. Going from automatic entry with 5 left and 3 days in advance to a reminder keeps
// frequency and dates, but resets the two numbers to no limit and 0.
void CMTrans::ChangeView(FormWinTag* form, short button) {
    if (button == withGroupButton || button == dontRemindButton) {
        SetFreq(MTRANS_NEVER);
        SetNextDate(NullDate);
        SetSubseqDate(NullDate);
    }
    if (button != automaticButton) {
        SetNumLeft(mTransNoLimit);
        SetDaysInAdvance(0);
    }
    if (button == withGroupButton) {
        // Also drops the remembered days of the month, which nulling the dates above doesn't ask
        // for.
        ClearDates();
    } else {
        // Whatever isn't entered with a group can't stay in one.
        SetParent(CMTrans(0, featurePlain));
    }
    SetEnabled(form, GetEnterType());
    SetFormA(form);
    Refresh(form, scheduleObjects, automaticObjects, groupField);
}

ResultCode CMTrans::FieldDataChanged(FormWinTag* form, short object) {
    if (object == groupField && form)
        SetParent(CMTrans(GetEditState<State>(form)->m_group, featurePlain));
    if (object != frequencyField) return Result::ok;
    // Dates without a frequency mean nothing, and a frequency needs a date to start from. Choosing
    // twice a month on an empty schedule sets both dates to today.
    if (GetFreq() == MTRANS_NEVER) {
        ClearDates();
    } else if (!GetNextDate().IsSet()) {
        SetNextDate(GetSystemDate());
    }
    if (GetFreq() == MTRANS_TWICE_A_MONTH && !GetSubseqDate().IsSet())
        SetSubseqDate(GetSystemDate());
    // The dates were changed by code and not by typing, so the form has to be told to show them.
    Refresh(form, nextDateField, subseqDateField);
    SetFormA(form);
    return Result::ok;
}

// Older schedules may have days that don't fit their dates.
void CMTrans::RememberDaysOfMonth() {
    const MTransSchedule now = GetSchedule();
    const auto dayOf = [](DateType32 date, char day) {
        // The day may exceed the date's only where the month is too short. Day 31 with 30 April
        // fits and is kept, so a longer month can return to the 31st; day 31 with 15 April
        // doesn't, and becomes 15.
        const bool fits = std::min<int>(day, DaysInMonth(date.month, date.year)) == date.day;
        return fits ? day : static_cast<char>(date.day);
    };
    MTransSchedule remembered = now;
    remembered.day = dayOf(now.next, now.day);
    remembered.subsequentDay = dayOf(now.subsequent, now.subsequentDay);
    // A schedule that was already consistent isn't written again.
    if (remembered != now) SetSchedule(remembered);
}

void CMTrans::FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) {
    const State* state = form ? GetEditState<State>(form) : static_cast<State*>(editState);
    if (state) {
        const bool isMember = !GetIsGroup() && GetEnterType() == MTRANS_WITH_GROUP;
        // Record number 0 stands for no group, so whatever isn't entered with one is taken to the
        // top. A refused move makes the save fail.
        const CMTrans group(isMember ? state->m_group : 0, featurePlain);
        if (!(GetParent() == group)) FailSaveOnRefusal({SetParent(group)});
        // Taken over again because the copy may have changed since the form was opened, for
        // instance through a new home currency.
        if (state->m_copy) TakeFrom(*state->m_copy);
    }
    MemorizedElement::FinishSeparateEdit(form, isNew, editState);
    if (!IsSeparateEditMode()) return;
    if (GetIsGroup()) {
        // The list shows these fields for a transaction, which a group doesn't have, so none may
        // linger from earlier.
        Edit([](MTransType& record) {
            record.tView = {};
            record.amount = BalType();
            record.sourceAccnt = record.currency = 0;
        });
    }
    // One that was moved out of its group has nobody to follow.
    if (GetEnterType() == MTRANS_WITH_GROUP && !GetIsSub()) SetDefaultEnterType();
    // Must come before the test below, which then clears the dates of a member as well.
    if (GetEnterType() == MTRANS_WITH_GROUP && GetFreq() != MTRANS_NEVER) SetFreq(MTRANS_NEVER);
    if (GetFreq() == MTRANS_NEVER) {
        ClearDates();
    } else {
        RememberDaysOfMonth();
    }
}

void CMTrans::SetPopMenuState(SetMenuStateTag* state, short) {
    enum MenuText { enterTransaction = 5502, enterNothing = 5503, enterGroup = 5504 };
    if (state->m_skip) return;
    const bool isOwn = state->m_menuId == info.menu;
    HMENU menu = nullptr;
    if (state->FindMenu(isOwn, menu)) {
        if (IsNotNew()) {
            GlueEnableMenuItem(menu, menuDelete);
            GlueEnableMenuItem(menu, menuEdit);
            // Offered in the menu bar alone; popups have the line with the element's name further
            // down.
            if (state->m_context == SetMenuStateTag::menuBar) GlueEnableMenuItem(menu, menuUse);
        }
        // Another edit can be started from here only while no edit form of this list is open.
        if ((isOwn || state->m_context == SetMenuStateTag::editPopup) &&
            EdListGetEditForms(GetList()).empty()) {
            GlueEnableMenuItem(menu, menuEditEntry);
            GlueEnableMenuItem(menu, menuNew);
        }
    }
    if (!isOwn && state->m_context != SetMenuStateTag::reportsPopup) return;
    // The line names what would be entered, and is enabled for an existing transaction or for a
    // group that has members; an empty group has nothing to enter.
    const int text = IsNew() ? enterNothing : GetIsGroup() ? enterGroup : enterTransaction;
    MenuReplaceItem(menu, menuEnterMemorized, GetOVWinInstance(), text,
                    MenuMakeStringDisplayable(GetName(), longestNameInMenu),
                    IsNotNew() && (!GetIsGroup() || HasChildren()));
}

void CMTrans::UserAction(short action, FormWinTag*) {
    constexpr short edit = 0, use = 110;
    // Opens the edit by record number through the list, not on this object. Actions other than
    // these two are ignored.
    if (action == edit) EdListDoEdit(GetList(), 0, GetRecNum());
    if (action == use) Use();
}

// Enters the transaction or group instead of opening its edit form, and returns the same value
// whether or not that succeeded.
short CMTrans::DoubleClick(void*, FOListColIdType*) {
    Use();
    return -1;
}
