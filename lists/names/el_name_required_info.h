// The employee's form of a company whose payroll service requires certain information. Its first
// page gathers that; it checks the values as they are entered, and asks before it saves an employee
// who lacks any.
#pragma once

#include "platform/formsmith/form.h"

class CName;
struct EdListEditData;

// Whether employees are edited in this form; the payroll service hears that it is being used.
bool ChooseRequiredInfoEmployeeForm();
FormWinTag* CreateRequiredInfoEmployeeForm(EdListEditData* edit, FormWinTag* parent, bool modal);
// When it is made, and for each employee in it.
void RequiredInfoEmployeeOnFormCreate(CName* name, FormWinTag* form);
void InitRequiredInfoEmployeeForm(CName* name, FormWinTag* form, short view);
void SetupRequiredInfoEmployeeFields(CName* name, FormWinTag* form);

std::int64_t EditRequiredInfoEmployeeProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                          short objectId, std::int64_t lData1, std::int64_t lData2);
std::int64_t EmpEditTabRequiredInfoProc(FormWinTag* form, TabMsgType message, short tab);

// Both answer false, with a line in the log, when the form lacks what they need.
bool ActivateEmploymentInfoTab(FormWinTag* form);
// Marks the job title as required where the employee's state asks for it.
bool HideShowJobTitleAsterisk(FormWinTag* form);

// What an empty field shows, into hintSize bytes. False for a field without such a text.
bool GetRequiredInfoFieldCueText(char* text, short field);
// `holder` is who has the same social security number.
void ShowFieldValidationErrorMessage(short field, long error, const Util::TString& holder);
void TrackRequiredInfoEmployeeSaved(CName* name, FormWinTag* form, bool wasNew);
