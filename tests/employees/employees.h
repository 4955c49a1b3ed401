// A company that pays employees, and a person at their forms.
#pragma once

#include "lists/names/employee_form_objects.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/eventtally/functions.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/notifications.h"
#include "platform/wagelink/employee_rules.h"
#include "tests/names/names.h"

using namespace NameForm;
using namespace EmployeeForm;

// This fixture is also the tracking service while a test runs, so the events that the forms log
// land in tracked. Payroll is on from the start; a test that needs the form without it calls
// UsePayroll(false) before it opens one.
class EmployeeTest : public NamesTest, TrackingServiceInterface {
  protected:
    using Values = std::initializer_list<std::pair<short, std::string>>;

    EmployeeTest() {
        SetTrackingService(this);
        UsePayroll(true);
    }
    // Forms are closed from the last to the first and without saving. The service is taken away
    // only afterwards, so an event logged by a closing form still finds a living object.
    ~EmployeeTest() override {
        while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
        SetTrackingService(nullptr);
    }

    static void UsePayroll(bool uses) {
        EXPECT_OK(PrefsChange([=](PrefsTag& preferences) { preferences.SetUsePayroll(uses); }));
    }
    static void Demand(const std::function<void(PayrollServiceRules&)>& change) {
        EXPECT_OK(PayrollServiceRules::Change(change));
    }
    // Record 0 opens the form of a new employee, and page 0 leaves the form on the page it opens
    // with. A reference can't be null, so a form that doesn't open ends the test with an
    // exception.
    static FormWinTag& Open(int recNum = 0, short page = 0) {
        FormWinTag* form = EdListDoEdit(GetNameListPtr(), viewOfEmployees, recNum);
        if (!form) throw std::runtime_error("The employee's form doesn't open.");
        if (page != 0) CName::GetNameFromFormWin(form)->ChooseEmployeeFormTab(form, page, 0);
        return *form;
    }
    // Values are entered in the order of the list, so a field may stand in it twice and a later
    // value may depend on an earlier one.
    static void Fill(FormWinTag& form, Values values) {
        for (const auto& [field, value] : values) {
            EXPECT_EQ(form.Enter(field, value), Result::ok) << field << ": " << value;
        }
    }
    static short PageOf(FormWinTag& form, short tabs = employeeTabs) {
        return FOTabGetActiveTab(form.Find(tabs));
    }
    static int AddPayItem(const char* name, PayItemTypeType type,
                          const std::function<void(CCPayItem&)>& more = nullptr) {
        CCPayItem item(0, featurePlain);
        item.SetName(name);
        item.SetPayItemType(type);
        // The extra changes come after the name and the type and before the record is fixed and
        // saved, so they can override both.
        if (more) more(item);
        item.FixDiskRecord();
        EXPECT_EQ(item.Save(), Result::ok) << name;
        return item.GetRecNum();
    }
    static std::string Day(int fromToday) { return DateToString(Today(fromToday)); }

    // Whether one of the messages since the last call has the words.
    bool WasTold(const std::string& words) {
        WhatWasSaid();
        // The exchange empties the list, so each message can be asked about once: a second call
        // sees only what was said after the first.
        return std::ranges::any_of(std::exchange(person.messages, {}), [&](const auto& message) {
            return message.text.find(words) != std::string::npos;
        });
    }
    // Each text contains the empty one, so WasTold("") is true as soon as there is a single
    // message. This call empties the list too.
    bool WasToldNothing() { return !WasTold(""); }
    bool WasTracked(const std::string& words) const {
        return tracked.find(words) != std::string::npos;
    }

    const StateType oregon = GetStateTypeFromString("OR");
    std::string tracked;

  private:
    bool IsEventEnabled(int) override { return true; }
    void LogEvent(int, const char* text, int) override { tracked += text + std::string("\n"); }
    unsigned long GetTrackingId() override { return 1; }
};

// While it lives, one action on elements is refused.
struct Forbidden : Approve<ApproveDataEdListElement> {
    explicit Forbidden(int forbidden) : action(forbidden) {}
    void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
        // Other actions leave the status as it came.
        if (asked->m_action == action) status = Util::Status(Result::fail, "Not for you.");
    }
    const int action;
};
