// Pay schedules: a named rhythm of paydays, with the next one of them. Each employee may be on one.
// The list has no window yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"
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

class CPaySchedule : public WindowlessElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                              GetPayScheduleListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pPaySchedule != 0";

    SCHEDULE_FIELD(PayFrequency, payFrequency);
    virtual OvEnumerations::OVPPayPeriod BinderGetPayFrequency() const { return GetPayFrequency(); }
    virtual ResultCode BinderSetPayFrequency(OvEnumerations::OVPPayPeriod frequency,
                                             CBFunctor0 sender) {
        return SetPayFrequency(frequency, sender);
    }
    BinderOf<OvEnumerations::OVPPayPeriod>* PayFrequencyBinder() const;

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

    FORM_FLAG(EmployeesExist);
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

    // Changes nothing, and doesn't fail, while an active employee is on the schedule.
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* info) override;
    bool ApplyAdditionalWriteLocks(CAbstractEdListElement& other) override;
    void ReleaseAdditionalWriteLocks() override { m_payrollFeature.UnlockFeature(); }
    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;

  private:
    static CPaySchedule* s_stored;
    OVPLock m_payrollFeature;
};

#undef SCHEDULE_FIELD
#undef SCHEDULE_DATE
#undef FORM_FLAG

using RefCountedPayScheduleType = RefCountedRecord<PayScheduleType>;

inline constexpr ListOrder PayScheduleCompare = CompareByName;
inline constexpr ListOrder PayScheduleNameCompare = CompareByName;
ListProcedure PayScheduleProc;

extern template class RefCountedRecord<PayScheduleType>;
extern template class ListElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                  GetPayScheduleListPtr>;
extern template class WindowlessElement<CPaySchedule, PayScheduleType, PayScheduleRow,
                                        GetPayScheduleListPtr>;
