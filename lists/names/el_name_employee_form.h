// The form of an employee. A company whose payroll service requires certain information has another
// one with the same pages and one more (el_name_required_info.h).
#pragma once

#include <vector>

#include "platform/formsmith/form.h"

class CName;
class CPayrollEmployee;
struct CNameEditStateType;
struct CNotifyDataPrefsChanged;

std::vector<FormBinding> GetEmployeeFormBindings(CName& name, CNameEditStateType& state);
std::int64_t EmpListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                             short objectId, std::int64_t lData1, std::int64_t lData2);
// Keeps an owner, and a user without the right, off the page of payroll.
std::int64_t EmpEditTabProc(FormWinTag* form, TabMsgType message, short tab);

void EmpFormOnPreferenceChanged(short view, FormWinTag* form,
                                const CNotifyDataPrefsChanged* change);
void ShowHidePayrollClassFields(FormWinTag* form, bool shown);

// Who is on a schedule is paid as often as that says.
ResultCode FollowPaySchedule(CPayrollEmployee employee);

// What the two forms have in common.
std::vector<FormBinding> GetCommonEmployeeBindings(CName& name, CNameEditStateType& state);
std::int64_t CommonEmployeeProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                short objectId, std::int64_t lData1, std::int64_t lData2);
// Tells the usage tracking of the link to workers' compensation.
void TrackWorkersCompLink(const char* accessPoint);
