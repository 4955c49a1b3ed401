// Pay schedules: a named rhythm of paydays, with the next one of them. Each employee may be on one.
#pragma once

#include <map>

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/payroll/el_cpayschedule_codes.h"
#include "lists/payroll/el_cpayschedule_record.h"
#include "platform/wagetools/payroll_lock.h"

// Whatever changes in a schedule, it is the listeners of its name that are told.
#define SCHEDULE_FIELD(Name, member)                           \
    FIELD_PLACE(Name, member, .With(FieldPlace::tellsOfName)); \
    FIELD_GETTER(Name);                                        \
    FIELD_VALIDATOR(Name, AnyValue);                           \
    FIELD_SETTER(Name)
#define SCHEDULE_DATE(Name, member, Binder)    \
    SCHEDULE_FIELD(Name, member);              \
    virtual void Advise##Name(CBFunctor0) {}   \
    virtual void Unadvise##Name(CBFunctor0) {} \
    FIELD_BINDER(Name, Binder, Validate##Name)
// What the edit form notes in the element for the assignment of employees.
#define FORM_FLAG(Name)                           \
  private:                                        \
    bool m_is##Name = false;                      \
                                                  \
  public:                                         \
    bool Get##Name() const { return m_is##Name; } \
    void Set##Name(bool on) { m_is##Name = on; }

class CPaySchedule : public SmallListElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                             GetPayScheduleListPtr> {
  public:
    using SmallListElement::SmallListElement;
    static constexpr char holderCheck[] = "m_pPaySchedule != 0";
    static const SmallListInfo info;
    // The list is younger than the files whose records lack something.
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;

    // The day that stands for the end of every month.
    static constexpr short lastDay = 31;
    // Twice a month: on which days the periods end that are paid on the first and the second pay
    // day.
    struct EndDays {
        short first = 0, second = 0;
    };

    // While employees are on the schedule a person is asked first; a no changes nothing.
    FIELD_PLACE(PayFrequency, payFrequency, .With(FieldPlace::tellsOfName));
    FIELD_GETTER(PayFrequency);
    FIELD_VALIDATOR(PayFrequency, AnyValue);
    FIELD_OWN_SETTER(PayFrequency);
    virtual OvEnumerations::OVPPayPeriod BinderGetPayFrequency() const { return GetPayFrequency(); }
    virtual ResultCode BinderSetPayFrequency(OvEnumerations::OVPPayPeriod frequency,
                                             CBFunctor0 sender) {
        return SetPayFrequency(frequency, sender);
    }
    BinderOf<OvEnumerations::OVPPayPeriod>* PayFrequencyBinder() const;
    // For callers with a dialog of their own. The edit form follows the frequency by itself.
    virtual void ConfigurePayScheduleDialog(OvEnumerations::OVPPayPeriod) {}

    SCHEDULE_DATE(NextLogicalPayDate, nextPayDate, NextLogicalPayDateBinder);
    SCHEDULE_DATE(PayPeriodEndDate, periodEndDate, PayPeriodEndDateBinder);
    SCHEDULE_FIELD(Day1, day1);
    SCHEDULE_FIELD(Day2, day2);
    SCHEDULE_FIELD(IsActive, isActive);
    // Both of the next two in one number.
    SCHEDULE_FIELD(OtherPayPeriodEndDay, periodEndDays);
    virtual short GetFirstPayPeriodEndDay() const;
    virtual ResultCode SetFirstPayPeriodEndDay(short day, CBFunctor0 sender = {});
    virtual short GetSecondPayPeriodEndDay() const;
    virtual ResultCode SetSecondPayPeriodEndDay(short day, CBFunctor0 sender = {});

    ResultCode SetEndDays(EndDays days);
    // As the edit form has them; before a change, as they follow from the record.
    EndDays GetEndDaysOfForm() const { return m_endDays; }
    // Stores those that an older record lacks.
    void CompleteEndDays();

    // Moves both dates on by one pay period.
    virtual void IncrementPayDates();
    // Turns the last day of a period into its first.
    virtual void GetPayPeriodBeginDate(DateType32& date);
    // With direct deposit, a day on which banks are open. With `funding`, the day on which the
    // payroll service needs the money.
    virtual void GetNextActualPayDate(DateType32& date, bool funding) const;
    // By the days of the month alone, and so never more than a month.
    virtual int GetDelayPayPeriodEndToRunPayroll() const;
    // The end day that the same delay gives the other pay day; 0 is the end of the month before.
    short InitializeOtherPayPeriodEndDay() const;

    // True as well when the file can't be read.
    bool HasEmployees(EdListHideType which) const;

    FORM_FLAG(EmployeesExist);
    // Against its name: that some employee has no schedule.
    FORM_FLAG(AllEmployeesAssigned);
    FORM_FLAG(MatchFrequency);
    FORM_FLAG(NewPayroll);
    FORM_FLAG(FlagsAlreadyDone);
    FORM_FLAG(OkClicked);
    // The schedule that is being edited, which stays its owner's; null when there is none.
    static void StorePaySchedule(CPaySchedule* schedule) { s_stored = schedule; }
    static CPaySchedule* RetrievePaySchedule() { return s_stored; }

    // Schedules came after the files whose records count their deletions.
    ResultCode SetDelCount(short) { return Result::ok; }

    // It stays active while an active employee is on it.
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* info) override;
    bool ApplyAdditionalWriteLocks(CAbstractEdListElement& other) override;
    void ReleaseAdditionalWriteLocks() override { m_payrollFeature.UnlockFeature(); }
    void InitAfterRead() override;
    void InitRebuildRecord() override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    bool UsedInMaster(MasterType*) override { return true; }
    void DumpData(const char*) override {}

    std::vector<FormBinding> GetBindings() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    static ElfListSubformHandler* NewSearchHandler();

  private:
    // A cleared one when it can't be read.
    Record GetRecord() const;
    // As it was before the edit.
    const Record* GetStoredRecord() const;

    void ExchangeDaysShown();
    // The day of the month on which a schedule with periods of whole months pays; 0 when its date
    // falls on another.
    short GetKeptPayDay() const;

    static CPaySchedule* s_stored;
    EndDays m_endDays;
    // Whose fields the edit form shows.
    OvEnumerations::OVPPayPeriod m_shownFrequency = OvEnumerations::PAY_PERIOD_NONE;
    // What the fields had when the form last showed that frequency.
    struct DaysShown {
        DateType32 payDate;
        short day1 = 0, day2 = 0, endDays = 0;
    };
    std::map<OvEnumerations::OVPPayPeriod, DaysShown> m_daysShown;
    // Those of the last one with periods of whole months.
    DaysShown m_wholeMonths;
    OVPLock m_payrollFeature;
};

#undef SCHEDULE_FIELD
#undef SCHEDULE_DATE
#undef FORM_FLAG

using CPayScheduleUpdateManager = SmallListUpdateManager<CPaySchedule>;
using RefCountedPayScheduleType = RefCountedRecord<PayScheduleType>;

inline constexpr ListOrder PayScheduleCompare = CompareByName;
inline constexpr ListOrder PayScheduleNameCompare = CompareByName;
ListProcedure PayScheduleProc;

extern template class RefCountedRecord<PayScheduleType>;
extern template class ListElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                  GetPayScheduleListPtr>;
extern template class SmallListElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                       GetPayScheduleListPtr>;
