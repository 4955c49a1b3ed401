// What the edit form of a name remembers beside the name itself.
#pragma once

#include <memory>
#include <vector>

#include "lists/names/el_cname_record.h"
#include "platform/formsmith/pick_list.h"

class CName;
class CNotificationBase;
class FormWinTag;

struct CNameEditStateType {
    // Federal, state and local taxes, and then sick time and vacation.
    static constexpr int payrollSteps = 4;

    explicit CNameEditStateType(const CName& name);
    // For the next name in the same form.
    void Reinit(const CName& name);

    FormWinTag* form = nullptr;
    std::shared_ptr<PickListTag> ethnicities;
    // They keep the form in step with what happens elsewhere.
    std::vector<std::shared_ptr<CNotificationBase>> subscribers;
    bool isFormCreated = false;
    bool listensToCurrency = false;

    // Of the lines of an address: the person is in them, has changed them, has seen their dialog.
    struct AddressBlockState {
        bool isInside = false, isChanged = false, isProcessed = false;
    };

    // The rest is about one name.
    struct OfName {
        bool isNew = false;
        // The form was opened by the command for a new customer. A state takes this over from the
        // one that it replaces.
        bool fromNewCustomerCommand = false;
        // It is a job that begins like the one that was saved before it.
        bool followsSavedJob = false;
        BalType openingBalance;
        BalType openingBalanceHome;
        bool openingBalanceEntered = false;
        bool duplicateReported = false;
        bool addressToBeParsed = false;
        bool addressHandled = false;
        AddressBlockState billTo, shipTo;
        bool cardNumberEdited = false;
        bool cardDataChanged = false;
        bool currencyChanged = false;

        // Of an employee.
        OvEnumerations::StateType state = OvEnumerations::STATE_NONE;
        AddressLine street1 = {};
        AddressLine street2 = {};
        short ethnicity = 0;
        // The identifier of the leave that a click on OK has added to the history.
        long addedLeave = 0;
        bool taxesEdited = false;
        bool sickAndVacationEdited = false;
        bool payrollPrompted = false;
        bool payrollSeen = false;
        bool payrollStepsDone[payrollSteps] = {};
    } edited;
};
