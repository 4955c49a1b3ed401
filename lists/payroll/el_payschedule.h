// What the list of pay schedules, its edit form and the assignment of employees have in common.
#pragma once

#include <string>

#include "platform/formsmith/form_events.h"
#include "platform/rollbook/list.h"

class CPaySchedule;

namespace PayScheduleForm {
enum Object : short {
    inactiveBox = 1742,
    nameField = 1744,
    frequencyField = 1746,
    heading = 1753,
    // Schedules of days, weeks, quarters and years.
    endDate = 1831,
    payDate = 1833,
    delayText = 1836,
    // Monthly ones.
    monthlyEndDate = 1838,
    monthlyPayDate = 1840,
    monthlyPayDay = 1842,
    monthlyDelayText = 1845,
    monthlyText = 1763,
    // Twice a month.
    firstHeading = 1852,
    firstPayDay = 1854,
    secondHeading = 1855,
    secondPayDay = 1857,
    firstEndDay = 1859,
    secondEndDay = 1861,
    twicePayDate = 1863,
    twiceEndDate = 1864,
};
}  // namespace PayScheduleForm

// The library's own texts about schedules.
enum class PayScheduleText {
    oneDayAfter = 1754,
    oneDayBefore = 1755,
    daysAfter = 1767,
    daysBefore = 1768,
    hasEmployees = 1771,
    datesOfMonth = 1772,
    payDateIsPast = 1774,
    newTitle = 1779,
    sameDay = 1780,
    payDaysOutOfOrder = 1789,
    datesMatchNoPayDay = 1790,
    dayMissing = 1791,
    sameEndDays = 1792,
};
std::string Text(PayScheduleText entry);

// The frequencies by their names.
inline constexpr short payFrequencyPickList = 1602;

// Null when it can't be opened.
FormWinTag* OpenPayScheduleForm(EdListEditData* edit, FormWinTag* parent, bool modal);
std::int64_t PayScheduleFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                 short objectId, std::int64_t lData1, std::int64_t lData2);

// Notes in the schedule whether anybody is on it, and who else might be.
void ScanEmployeesForPaySchedule(CPaySchedule& schedule);
// Gives the employees on the schedule its frequency. Those whom another user edits are passed over.
void UpdatePayPeriodOfEmployees(const CPaySchedule& schedule);
// After a form has saved a schedule that nobody is on: offers it to the employees who have none and
// are paid that often. 1 when nobody lacks a schedule, of which a person is told.
int AutomaticPayrollAssignment(CPaySchedule& schedule);
