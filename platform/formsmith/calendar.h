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

    // Other dates are marked than when the calendar was drawn. Whoever draws it clears this.
    bool m_needsDrawing = false;
};

void FOCalSetNewDate(FormObjTag* calendar, DateType32 date);
// The marks have changed. Null is passed over.
void FOCalInvalidate(FormObjTag* calendar);
DateType32 FOCalGetCurrentDate(const FormObjTag* calendar);
