// The page of an employee's form about the employment. It is a sub-form with tabs of its own: the
// details of the job, the latest leave, and the termination.
#pragma once

#include "platform/formsmith/form_events.h"

using SubFormEventHandler = std::int64_t(FormMgrTag* subForm, FormEventType event,
                                         FormObjTag* object, short objectId, std::int64_t lData1,
                                         std::int64_t lData2);
using SubFormResolver = std::int64_t(FormMgrTag* subForm, short kind, short tab,
                                     SubFormProcedure* procedure);

// The page, what gives its tabs their procedures, and those.
SubFormEventHandler EmpEmploymentSubFormHostProc;
SubFormResolver GetEmpSubFormProc;
SubFormEventHandler EmpSubFormProc, LeaveSubFormProc, TerminateSubFormProc;

// The same in the form for required information, whose first tab differs.
SubFormEventHandler EmploymentRequiredInfoMainSubFormProc;
SubFormResolver GetRequiredInfoEmpSubFormProc;
SubFormEventHandler EmploymentRequiredInfoSubFormProc;

void InitTerminateSubForm(FormMgrTag* subForm);
// Disables the details of the job for a user who may not change them.
void LockEmploymentSubFormObjects(FormMgrTag* subForm);
