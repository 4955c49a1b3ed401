// The edit form of a pay schedule. It shows one of three groups of fields, by the frequency, and
// checks that the dates fit the pay days before the schedule is saved.
#include <optional>

#include "lists/payroll/el_cpayschedule.h"
#include "lists/payroll/el_payschedule.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/business_days.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/module.h"

using namespace OvEnumerations;
using namespace PayScheduleForm;

namespace {

// Each list is shown or hidden as a whole by MoveControlsTo. The dates have objects of their own
// in each group, though GetBindings ties them to the same two values. A new field needs a place in
// one of these lists to follow the frequency, and a binding to hold a value.
constexpr short usualGroup[] = {endDate, payDate, delayText};
constexpr short monthlyGroup[] = {monthlyEndDate, monthlyPayDate, monthlyPayDay, monthlyDelayText,
                                  monthlyText};
constexpr short twiceGroup[] = {firstHeading, firstPayDay,  firstEndDay,  secondHeading,
                                secondPayDay, secondEndDay, twicePayDate, twiceEndDate};

// Both ends count, so 1 and lastDay pass, and 0, a day that isn't filled in, fails.
bool IsDay(short day) { return day >= 1 && day <= CPaySchedule::lastDay; }

void MoveControlsTo(FormWinTag* form, OVPPayPeriod frequency) {
    constexpr OVPPayPeriod known[] = {PAY_YEARLY,        PAY_QUARTERLY,        PAY_MONTHLY,
                                      PAY_TWICE_A_MONTH, PAY_EVERY_OTHER_WEEK, PAY_WEEKLY,
                                      PAY_DAILY};
    // A frequency that isn't in the list, such as PAY_PERIOD_NONE, ends here, before any group is
    // switched.
    if (!Util::Ops::Verify(std::ranges::count(known, frequency) > 0, "FALSE")) return;
    // For a known frequency exactly one of the three conditions holds, so showing one group also
    // hides the other two.
    Show(form, frequency != PAY_MONTHLY && frequency != PAY_TWICE_A_MONTH, usualGroup);
    Show(form, frequency == PAY_MONTHLY, monthlyGroup);
    Show(form, frequency == PAY_TWICE_A_MONTH, twiceGroup);
}

void ShowControlsForPayFrequency(FormWinTag* form, OVPPayPeriod frequency) {
    MoveControlsTo(form, frequency);
    if (frequency != PAY_TWICE_A_MONTH) return;
    for (const short object : {firstHeading, secondHeading}) {
        FormMgrSetObjFont(form, object, GetTeskFontBold());
    }
}

// How the pay day lies to the end of its period, by the days from that to the pay day.
PayScheduleText DelayText(int days) {
    using enum PayScheduleText;
    if (days == 0) return sameDay;
    // One day has a text of its own, apart from the plural. A pay day on the 4th for a period that
    // ends on the 5th gives -1 and oneDayBefore; on the 2nd it gives -3 and daysBefore.
    if (days < 0) return days == -1 ? oneDayBefore : daysBefore;
    return days == 1 ? oneDayAfter : daysAfter;
}

void UpdatePayDelayText(FormWinTag* form, const CPaySchedule& schedule) {
    const DateType32 pay = schedule.GetNextLogicalPayDate(), end = schedule.GetPayPeriodEndDate();
    Util::TString delay, dates;
    // If a date is missing, both strings stay empty, and the titles below are cleared instead of
    // keeping the text of earlier dates.
    if (pay.IsSet() && end.IsSet()) {
        // Day numbers run on across the ends of months: an end on June 30 and a pay day on July 2
        // give 2.
        const auto days = static_cast<int>(Date2JDate(pay) - Date2JDate(end));
        // The text that was chosen already says before or after, so the number goes in without its
        // sign.
        delay.Format(Text(DelayText(days)).c_str(), std::abs(days));
        dates.Format(Text(PayScheduleText::datesOfMonth).c_str(), DateToString(pay).c_str(),
                     DateToString(end).c_str());
    }
    FormWinSetObjTitle(form, delayText, delay.c_str());
    FormWinSetObjTitle(form, monthlyDelayText, delay.c_str());
    FormWinSetObjTitle(form, monthlyText, dates.c_str());
}

// The pay day of a month or a week is that of the next pay date.
void FollowPayDate(CPaySchedule& schedule) {
    const DateType32 pay = schedule.GetNextLogicalPayDate();
    const OVPPayPeriod frequency = schedule.GetPayFrequency();
    // Without a pay date the day stays as it is.
    if (!pay.IsSet()) return;
    // PAY_TWICE_A_MONTH is left out here, because one date can't tell both of its pay days; these
    // stay as they were entered.
    if (frequency == PAY_MONTHLY) schedule.SetDay1(pay.day);
    if (frequency == PAY_WEEKLY || frequency == PAY_EVERY_OTHER_WEEK) {
        // Here day1 holds a day of the week, not of the month. The same field thus changes its
        // meaning with the frequency, which is why ExchangeDaysShown has to swap it.
        schedule.SetDay1(DayOfWeek(pay));
    }
}

// The days from the 29th on stand for the end of a month too.
bool IsOnDay(DateType32 date, short day) {
    constexpr int shortestMonth = 28;
    // A day of 31 fits April 30, and a day of 29 fits February 28 in a common year. A day of 28 or
    // less occurs in every month and has to match exactly.
    return date.day == day ||
           (day > shortestMonth && date.day == DaysInMonth(date.month, date.year));
}

std::optional<PayScheduleText> CheckTwiceAMonth(const CPaySchedule& schedule) {
    const short day1 = schedule.GetDay1(), day2 = schedule.GetDay2();
    const auto [firstEnd, secondEnd] = schedule.GetEndDaysOfForm();
    // Equal days are refused too, and so are two days that are both still 0.
    if (day1 >= day2) return PayScheduleText::payDaysOutOfOrder;
    if (firstEnd == secondEnd) return PayScheduleText::sameEndDays;
    const DateType32 pay = schedule.GetNextLogicalPayDate(), end = schedule.GetPayPeriodEndDate();
    // The dates have to fit one pay day together with its own end day; a mix of the first and the
    // second is refused. With pay days 15 and 31 and end days 10 and 25, a pay date of April 30
    // and an end of April 25 fit the second pair.
    if (!(pay.day == day1 && IsOnDay(end, firstEnd)) &&
        !(IsOnDay(pay, day2) && IsOnDay(end, secondEnd))) {
        return PayScheduleText::datesMatchNoPayDay;
    }
    // This is reached only by days that passed the checks above. A first pay day of 0 gets here
    // when the second is 15 and the dates fit the second pair.
    if (!IsDay(day1) || !IsDay(day2) || !IsDay(firstEnd) || !IsDay(secondEnd)) {
        return PayScheduleText::dayMissing;
    }
    return {};
}

bool Warn(const std::string& text) {
    OVWarnMsgO(text.c_str());
    // The fixed answer lets Accept warn and refuse in one statement.
    return false;
}

// False keeps the form open.
bool Accept(CPaySchedule& schedule) {
    const bool isTwiceAMonth = schedule.GetPayFrequency() == PAY_TWICE_A_MONTH;
    // The days are checked before the name and the dates, and the first fault found is the only
    // one told.
    if (const auto fault = isTwiceAMonth ? CheckTwiceAMonth(schedule) : std::nullopt) {
        return Warn(Text(*fault));
    }
    constexpr int pleaseConfirm = 1, enterName = 72, enterDates = 1720;
    const DateType32 pay = schedule.GetNextLogicalPayDate();
    if (!*schedule.GetName()) return Warn(Text(Strings::refusals, enterName));
    if (!pay.IsSet() || !schedule.GetPayPeriodEndDate().IsSet()) {
        return Warn(Text(Strings::furtherRefusals, enterDates));
    }
    // A past pay date is a question, not a refusal: only a "no" keeps the form open. Today's date
    // isn't asked about.
    if (pay < GetSystemDate() && !OVConfirmMsgO(Text(Strings::refusals, pleaseConfirm).c_str(),
                                                Text(PayScheduleText::payDateIsPast).c_str())) {
        return false;
    }
    // The end days are stored last, after nothing else can refuse the form. If storing them fails,
    // the form stays open too.
    return !isTwiceAMonth || !Result::Failed(schedule.SetEndDays(schedule.GetEndDaysOfForm()));
}

void ResetFormFlags(CPaySchedule& schedule) {
    // These are set afresh each time the form is initialized, so that a mark such as OkClicked,
    // which formSave sets, doesn't carry over from an earlier edit.
    schedule.SetFlagsAlreadyDone(false);
    schedule.SetNewPayroll(true);
    schedule.SetEmployeesExist(false);
    schedule.SetAllEmployeesAssigned(false);
    schedule.SetMatchFrequency(false);
    schedule.SetOkClicked(false);
}

}  // namespace

// Several objects share a value: the three pairs of dates show the same two dates, and
// monthlyPayDay and firstPayDay both write day1. The end days are bound to m_endDays, not to the
// record; FieldDataChanged and Accept pass them on with SetEndDays.
std::vector<FormBinding> CPaySchedule::GetBindings() {
    return {{nameField, ListNameBinder()},
            {frequencyField, PayFrequencyBinder(),
             PickListLoadResource(GetOVPInstance(), payFrequencyPickList)},
            {endDate, PayPeriodEndDateBinder()},
            {payDate, NextLogicalPayDateBinder()},
            {monthlyEndDate, PayPeriodEndDateBinder()},
            {monthlyPayDate, NextLogicalPayDateBinder()},
            {monthlyPayDay, &PayScheduleType::day1},
            {firstPayDay, &PayScheduleType::day1},
            {firstEndDay, &m_endDays.first},
            {secondPayDay, &PayScheduleType::day2},
            {secondEndDay, &m_endDays.second},
            {twicePayDate, NextLogicalPayDateBinder()},
            {twiceEndDate, PayPeriodEndDateBinder()},
            {inactiveBox, IsHiddenBinder()}};
}

void CPaySchedule::InitializeEditForm(FormWinTag* form, short) {
    ResetFormFlags(*this);
    InitAfterRead();
    m_shownFrequency = GetPayFrequency();
    // Days left from an earlier edit would be found by ExchangeDaysShown and put into this one.
    m_daysShown.clear();
    m_wholeMonths = {};
    ShowControlsForPayFrequency(form, m_shownFrequency);
    UpdatePayDelayText(form, *this);
    FormMgrRefresh(form, 1);
}

// All frequencies have their days in the same fields. They come back with their frequency, so that
// another one that was only tried changes nothing.
void CPaySchedule::ExchangeDaysShown() {
    // At this point m_shownFrequency is still the old frequency, while GetPayFrequency already
    // gives the new one. The fields hold the days of the old one.
    const DaysShown left{GetNextLogicalPayDate(), GetDay1(), GetDay2(), GetOtherPayPeriodEndDay()};
    m_daysShown[m_shownFrequency] = left;
    // A frequency that is shown for the first time begins with none, or with those of another one
    // with periods of whole months.
    if (m_shownFrequency <= PAY_MONTHLY) {
        const bool hasPayDay = m_shownFrequency == PAY_MONTHLY && left.day1 > 0;
        // The single pay day of a month serves as both days: leaving PAY_MONTHLY with 15 keeps 15
        // and 15. The other frequencies up to PAY_MONTHLY take the day from GetKeptPayDay. The
        // comparison relies on the order of the enumeration.
        const short payDay = hasPayDay ? left.day1 : GetKeptPayDay();
        m_wholeMonths = {left.payDate, payDay, payDay, left.endDays};
    }
    DaysShown fresh = GetPayFrequency() <= PAY_MONTHLY ? m_wholeMonths : DaysShown();
    // A month has one pay day, so the second isn't taken over.
    if (GetPayFrequency() == PAY_MONTHLY) fresh.day2 = 0;
    m_shownFrequency = GetPayFrequency();
    // try_emplace leaves an entry that is already there alone, so the fresh days count only the
    // first time a frequency is shown.
    const auto [shown, isFresh] = m_daysShown.try_emplace(m_shownFrequency, fresh);
    const DaysShown& days = shown->second;
    SetDay1(days.day1);
    SetDay2(days.day2);
    SetOtherPayPeriodEndDay(days.endDays);
    // If the pay date has changed meanwhile, the remembered day no longer belongs to it and is
    // taken from the date again. If it hasn't, the day stays: a monthly 31 with a pay date of
    // April 30 comes back as 31, not 30.
    if (days.payDate != GetNextLogicalPayDate() || (isFresh && days.day1 == 0)) {
        FollowPayDate(*this);
    }
}

ResultCode CPaySchedule::FieldDataChanged(FormWinTag* form, short object) {
    switch (object) {
        case frequencyField:
            // A person who was asked may have left it as it was.
            if (GetPayFrequency() == m_shownFrequency) break;
            // This has to come first, as it moves m_shownFrequency on to the new frequency that
            // the next line shows.
            ExchangeDaysShown();
            ShowControlsForPayFrequency(form, m_shownFrequency);
            UpdatePayDelayText(form, *this);
            break;
        case payDate:
        case monthlyPayDate:
        case twicePayDate:
            FollowPayDate(*this);
            [[fallthrough]];
        // In a short month the pay date doesn't tell that a schedule pays on the 31st.
        case endDate:
        case monthlyEndDate:
        case twiceEndDate:
            UpdatePayDelayText(form, *this);
            break;
        case firstEndDay:
        case secondEndDay:
            // A pair that is only half entered, such as 15 and 0, waits in m_endDays and doesn't
            // reach the record.
            if (IsDay(m_endDays.first) && IsDay(m_endDays.second)) SetEndDays(m_endDays);
            break;
        default:
            break;
    }
    FormMgrRefresh(form, 1);
    return Result::ok;
}

// The record itself: a getter would read what has just been written.
const PayScheduleType* CPaySchedule::GetStoredRecord() const {
    const auto* stored = static_cast<const CPaySchedule*>(GetStoredData());
    return stored ? stored->Loaded() : nullptr;
}

// In the transaction that saves the schedule, so that employees never get a frequency that it
// hasn't got itself.
void CPaySchedule::FinishSeparateEdit(FormWinTag* form, bool, void*) {
    const Record* before = GetStoredRecord();
    // A save through the form updates the employees in any case. Without a form it takes a stored
    // record with another frequency; a schedule that has no stored record yet is passed over.
    if (form || (before && before->payFrequency != GetPayFrequency())) {
        UpdatePayPeriodOfEmployees(*this);
    }
}

FormWinTag* OpenPayScheduleForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    constexpr FormColor grey = 0x9B9B9B;
    auto& schedule = static_cast<CPaySchedule&>(*edit->element);
    schedule.CompleteEndDays();
    // PAY_PERIOD_NONE belongs to no group of fields, so a frequency is chosen before the form is
    // created on the record.
    if (schedule.GetPayFrequency() == PAY_PERIOD_NONE) {
        schedule.SetPayFrequency(PAY_EVERY_OTHER_WEEK);
    }
    FormWinTag* form =
        FormWinCreate(GetOVListsInstance(), CPaySchedule::info.form, PayScheduleFormProc,
                      schedule.GetDiskDataPtr(), schedule.GetRecNum(), parent, 0, 0, edit, modal,
                      nullptr, schedule.GetBindings());
    // Only a form that was created and isn't modal leaves its schedule stored here; otherwise an
    // earlier one is cleared.
    CPaySchedule::StorePaySchedule(form && !modal ? &schedule : nullptr);
    if (!form) return nullptr;
    FormMgrSetObjFont(form, heading, GetTeskFontBold());
    for (const short note : {delayText, monthlyDelayText, monthlyText}) {
        FormMgrSetObjColor(form, note, GetTeskColor(0, colorForm));
        FormWinGetObjHandle(form, note)->look.color = grey;
    }
    return form;
}

std::int64_t PayScheduleFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                 short objectId, std::int64_t lData1, std::int64_t lData2) {
    auto& schedule = static_cast<CPaySchedule&>(*EdListGetFormElement(form));
    const auto usual = [&] {
        return EdListEditProc(form, event, object, objectId, lData1, lData2);
    };
    switch (event) {
        case formCreated:
            if (!*schedule.GetName())
                FormWinSetTitle(form, Text(PayScheduleText::newTitle).c_str());
            return usual();
        case formClicked:
            if (objectId == buttonCancel) CPaySchedule::StorePaySchedule(nullptr);
            // OK on an unchanged schedule closes the form without the usual handling of the click.
            return objectId == buttonOK && !schedule.IsDirty() ? std::int64_t{clickClose} : usual();
        case formIsDirty:
            return schedule.IsDirty();
        case formValidate:
            // Accept goes first, and a 1 refuses the form; the usual validation only sees a
            // schedule that Accept has passed.
            return Accept(schedule) ? usual() : 1;
        case formSave:
            // Anything but 0 is a failure and goes back at once, so that OkClicked and the stored
            // schedule only ever stand for a save that succeeded.
            if (const std::int64_t failed = usual()) return failed;
            schedule.SetOkClicked(true);
            CPaySchedule::StorePaySchedule(&schedule);
            return 0;
        case formNext:
            AutomaticPayrollAssignment(schedule);
            return usual();
        default:
            return usual();
    }
}
