// The labels under which names keep telephone numbers, e-mail addresses and the like, and the rows
// of a form in which a person chooses them. No row offers a label that another one shows.
#pragma once

#include <vector>

#include "lists/names/el_cname_record.h"
#include "platform/formsmith/form.h"

class CName;

// Reads the company's labels, as is done when its file is opened.
void GetContactsFieldLabels();
// Gives the rows of a new record the labels that the company wants to be shown.
void ShowDefaultContactLabels(NameFields& record);

// For the objects 637 to 652, with pick lists that belong to the form.
std::vector<FormBinding> GetContactRowBindings(const CName& name);
bool IsContactLabelField(short object);
void RefillContactLabelPickLists(const CName& name, FormMgrTag* form);

std::int64_t EmpContactSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                                   short objectId, std::int64_t lData1, std::int64_t lData2);
// The form for an employee's required information has two of the rows on its first page.
std::int64_t RequiredInfoContactSubFormProc(FormMgrTag* subForm, FormEventType event,
                                            FormObjTag* object, short objectId, std::int64_t lData1,
                                            std::int64_t lData2);
std::int64_t AdditionalInfoContactSubFormProc(FormMgrTag* subForm, FormEventType event,
                                              FormObjTag* object, short objectId,
                                              std::int64_t lData1, std::int64_t lData2);
