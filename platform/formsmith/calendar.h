// A calendar in a form: it shows a date, and a person can choose another one.
#pragma once

#include "platform/basekit/datetype32.h"

class FormObjTag;

// Supplied by whoever puts a calendar into a form.
class ICalendar {
  public:
    virtual DateType32 GetToday() = 0;
    virtual void SetCurrentDate(DateType32 date) = 0;
    virtual void OnDateChosen(DateType32 date) = 0;
    virtual void SetCalendarObject(FormObjTag* calendar) = 0;
    virtual bool IsDateMarked(DateType32 date) = 0;
    virtual ~ICalendar() = default;
};

void FOCalSetNewDate(FormObjTag* calendar, DateType32 date);
DateType32 FOCalGetCurrentDate(const FormObjTag* calendar);
