// A company with a bank account, and rent to pay from it.
#pragma once

#include "lists/memorized/el_mtran.h"
#include "platform/toolbench/dates.h"
#include "platform/voucherforms/edit_buffer.h"
#include "tests/accounts/accounts.h"

// While it lives, `decide` answers every question of that kind.
template <class Question>
struct Approver : Approve<Question> {
    explicit Approver(std::function<Util::Status(const Question&)> answer) : decide(answer) {}
    void OnApprove(Util::Status& status, const Question* question) override {
        // The answer replaces the status that came in, whatever it was.
        status = decide(*question);
    }
    std::function<Util::Status(const Question&)> decide;
};

class MemorizedTest : public AccountTest {
  protected:
    // A negative number gives a day in the future.
    static DateType32 Ago(int days) { return DateAdd(GetSystemDate(), -days); }

    // Two lines that add up to zero: Payment(500) takes 500 from the bank account and puts 500
    // into the expense.
    TEditTag Payment(int dollars, TViewType view = TVIEW_CHECK) const {
        TEditTag buffer;
        buffer.trans.master.SetViewType(view);
        buffer.trans.master.SetDate({10, 1, 2020});
        buffer.trans.lines.resize(2);
        for (const int side : {0, 1}) {
            TargType& line = buffer.trans.lines[side];
            line.SetAccnt(CAccnt(side ? expense : bank, featurePlain));
            line.SetForeignAmount(Dollars(side ? dollars : -dollars));
            // Both amounts are the same, so no exchange rate is involved.
            line.SetAmount(line.GetForeignAmount());
        }
        return buffer;
    }

    // Through the form, in which `fill` enters the schedule.
    static int Memorize(const TEditTag& buffer, const char* name,
                        const std::function<void(FormWinTag&)>& fill = {}) {
        FormWinTag* form = MTransMemorize(buffer, name);
        // No form means that nothing was memorized, and 0 is no record number.
        if (!form) return 0;
        if (fill) fill(*form);
        EXPECT_FALSE(form->Click(buttonOK)) << name;
        // The count serves as the new record's number, which holds only if the form has added a
        // record at the end of the list.
        return GetMTransListPtr()->GetFileCount();
    }

    static std::function<void(FormWinTag&)> Automatic(const char* often, DateType32 next) {
        // The name is captured as a pointer, so its text must live until the form is filled in; a
        // literal does.
        return [=](FormWinTag& form) {
            form.Click(MTransForm::automaticButton);
            EXPECT_EQ(form.Enter(MTransForm::frequencyField, often), Result::ok);
            EXPECT_EQ(form.Enter(MTransForm::nextDateField, DateToString(next)), Result::ok);
        };
    }

    static std::function<void(FormWinTag&)> In(const char* group) {
        return [=](FormWinTag& form) {
            form.Click(MTransForm::withGroupButton);
            EXPECT_EQ(form.Enter(MTransForm::groupField, group), Result::ok);
        };
    }

    // Starts from an empty form instead of a transaction. The number returned rests on the same
    // condition as in Memorize.
    static int AddGroup(const char* name, const std::function<void(FormWinTag&)>& fill = {}) {
        FormWinTag* form = EdListDoEdit(GetMTransListPtr(), 0, 0);
        form->Enter(MTransForm::nameField, name);
        if (fill) fill(*form);
        EXPECT_FALSE(form->Click(buttonOK));
        return GetMTransListPtr()->GetFileCount();
    }

    static CMTrans Get(int recNum) { return CMTrans(recNum, featurePlain); }

    // Both kinds are in one table, so a template must not be counted as entered.
    static std::int64_t Entered() { return Count("transactions WHERE memorized = 0"); }
    static std::int64_t Templates() { return Count("transactions WHERE memorized <> 0"); }

    bool WasSaid(const std::string& part) {
        // Messages may still be waiting, so they are brought out before the search.
        WhatWasSaid();
        return std::ranges::any_of(person.messages, [&](const ScreenMessage& message) {
            return message.text.find(part) != std::string::npos;
        });
    }

    // Created anew for each test, after the base class has been set up.
    const int bank = AddAccount(OvEnumerations::ACCNT_BANK, "Checking");
    const int expense = AddAccount(OvEnumerations::ACCNT_EXPENSE, "Rent");
};
