// The chart of accounts as a person meets it: its window, its menu, the edit form and the dialogs.
#include "lists/accounts/el_accnt_objects.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/formsmith/accessibility.h"
#include "platform/formsmith/object_texts.h"
#include "platform/formsmith/table.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/users.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/tax_ids.h"
#include "tests/accounts/accounts.h"

using namespace AccntForm;
using namespace OvEnumerations;

// Works the chart of accounts through its forms, windows, menu commands and dialogs, then checks
// the form's account, the saved record or the command that was sent. A form is opened from the
// account list, and the account being edited is reached through it. Dialogs open inside the click
// or call that causes them, so the handler in person.use, or the answers in person.clicks, must be
// in place before that call. Click answers true while a form stays open and false once it has
// closed.
class AccountFormTest : public AccountTest {
  protected:
    // Accessibility is a global switch, and one of the tests turns it on; without this the help
    // buttons would replace the help texts in later tests too.
    ~AccountFormTest() override { GlueSetAccessibilityEnabled(false); }

    // The list takes the type plus one, because 0 is what Open passes when it asks for no
    // particular type. The views in Chart are numbered the same way.
    static FormWinTag& OpenNew(AccntTypeType type) {
        return *EdListDoEdit(GetAccntListPtr(), static_cast<short>(type + 1), 0);
    }
    static FormWinTag& Open(int account) { return *EdListDoEdit(GetAccntListPtr(), 0, account); }
    // The cast holds only for forms that were opened from the account list, as both helpers above
    // do.
    static CAccnt& Edited(FormWinTag& form) {
        return *static_cast<CAccnt*>(EdListGetFormElement(&form));
    }
    static EdListWindow& Chart(int selected = 0, short view = 0) {
        return *EdListPopup(GetAccntListPtr(), view).CreateEdListPopup(selected, nullptr);
    }
    static int AddForeign(const char* name, int currency, int parent = 0) {
        CAccnt account = Make(ACCNT_BANK, name, parent);
        account.SetCurrency(CCurrency(currency, featurePlain));
        EXPECT_EQ(account.Save(), Result::ok);
        return account.GetRecNum();
    }
    // A person who enters an amount into the dialog for the opening balance.
    void EnterOpeningBalance(FormWinTag& form, const char* amount) {
        // The handler copies the pointer and not the text, so the amount must live until the
        // dialog has been used. The callers pass literals.
        person.use = [=](FormWinTag& dialog) {
            EXPECT_EQ(dialog.Enter(303, amount), Result::ok);
            // The amount alone isn't enough: the dialog refuses and stays open. With the date
            // entered the second click closes it.
            EXPECT_TRUE(dialog.Click(buttonOK)) << "the date is missing";
            EXPECT_EQ(dialog.Enter(302, "01/02/2026"), Result::ok);
            EXPECT_FALSE(dialog.Click(buttonOK));
        };
        form.Click(openingButton);
    }
};

TEST_F(AccountFormTest, TheTypeDecidesWhatTheFormShows) {
    Prefer([](PrefsTag& preferences) { preferences.SetTrackReimbAccnts(true); });
    const struct {
        AccntTypeType type;
        std::vector<short> shown;
    } cases[] = {
        {ACCNT_BANK, {routingField, openingButton, openingHelp, reorderField, checksHelp}},
        {ACCNT_OTHER_CURRENT_LIABILITY, {routingField, openingButton, openingHelp}},
        {ACCNT_CREDIT_CARD, {openingButton, openingHelp}},
        {ACCNT_RECEIVABLE, {}},
        {ACCNT_EXPENSE, {reimbBox}},
    };
    // Income isn't among the cases, so the first case is a real change of type like those after
    // it.
    FormWinTag& form = OpenNew(ACCNT_INCOME);
    // Collects the objects in the order of this list, so the expected vectors must keep the same
    // order to compare equal.
    const auto shown = [&] {
        std::vector<short> objects;
        for (const short object : {routingField, openingButton, openingHelp, reorderField,
                                   checksHelp, reimbBox, openingHelpButton, checksHelpButton}) {
            if (form.Find(object)->IsShown()) objects.push_back(object);
        }
        return objects;
    };
    for (const auto& each : cases) {
        ASSERT_EQ(form.Enter(typeField, std::int64_t{each.type}), Result::ok);
        EXPECT_EQ(shown(), each.shown) << each.type;
    }
    EXPECT_FALSE(FormObjGetStaticText(*form.Find(openingHelp)).text.empty());
    EXPECT_GT(form.Find(taxLineField)->GetDropListWidth(), form.Find(taxLineField)->place.width);
    EXPECT_EQ(form.Find(typeField)->GetDropListWidth(), form.Find(typeField)->place.width);
    // The switch is turned on while the form is open, and entering a type makes the form decide
    // again what to show. The last case left it at expense, so bank is a change. Both help texts
    // now give way to their buttons.
    GlueSetAccessibilityEnabled(true);
    form.Enter(typeField, std::int64_t{ACCNT_BANK});
    EXPECT_EQ(shown(), (std::vector<short>{routingField, openingButton, reorderField,
                                           openingHelpButton, checksHelpButton}));
    // Must exist before the click, since it can only record commands that are sent while it is
    // there.
    const CommandWatch help("ovw:ovhelp");
    form.Click(openingHelpButton);
    ASSERT_EQ(help.GetCalls().size(), 1u);
    EXPECT_NE(help.GetCalls()[0].find("HAP_COA_ENTER_OPENING_BALANCE_BANK"), std::string::npos);
}

TEST_F(AccountFormTest, WhatAnotherModuleForbidsStaysDisabled) {
    struct NoMoves : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            if (asked->m_action == asked->changeParent) status = {Result::fail, "No."};
        }
    };
    // The inner call runs first, so Checking exists by the time Payroll is added below it.
    const int part = AddAccount(ACCNT_BANK, "Payroll", AddAccount(ACCNT_BANK, "Checking"));
    FormWinTag* form = &Open(part);
    EXPECT_TRUE(form->Find(parentField)->enabled);
    form->Click(buttonCancel);
    // The rule is in force from here to the end of the test. The first form was opened without it
    // and shows the parent field enabled; the second is opened under it.
    const NoMoves rule;
    form = &Open(part);
    EXPECT_FALSE(form->Find(isSubBox)->enabled);
    EXPECT_FALSE(form->Find(parentField)->enabled);
}

TEST_F(AccountFormTest, ASubaccountStartsInTheCurrencyOfItsParent) {
    const int euro = UseCurrencies(), parent = AddForeign("Paris", euro);
    ASSERT_TRUE(Chart(parent).DoCommand(menuAddSubaccount));
    // The command opens the form itself and hands back only its success, so the new form is taken
    // from the end of the open windows.
    FormWinTag& form = *FormWinGetOpen().back();
    EXPECT_EQ(Edited(form).GetCurrency().GetRecNum(), euro);
    EXPECT_FALSE(form.Find(currencyField)->enabled);
    // The amount is in the currency of the account, the rate in the home currency, and the date
    // has none.
    person.use = [](FormWinTag& dialog) {
        EXPECT_EQ(FormObjGetCurrencyCode(*dialog.Find(303)), "EUR");
        EXPECT_EQ(FormObjGetCurrencyCode(*dialog.Find(331)), "USD");
        EXPECT_EQ(FormObjGetCurrencyCode(*dialog.Find(302)), "");
    };
    form.Click(openingButton);
    form.Enter(nameField, "Till");
    // Next saves Till and keeps the same form for another account. That account has no parent yet,
    // so the currency can be chosen again.
    ASSERT_TRUE(form.Click(buttonNext));
    EXPECT_EQ(Names(GetAccntListPtr()).find("Paris Till"), 0u) << LastMessage();
    EXPECT_FALSE(form.Send(formIsDirty)) << "nothing was entered for the next account";
    EXPECT_TRUE(form.Find(currencyField)->enabled);

    form.Enter(nameField, "Safe");
    EnterOpeningBalance(form, "50");
    // Safe has 50 dollars waiting when it goes below Paris. It takes over the euro from its
    // parent, and the amount is dropped because it was entered in another currency.
    form.Click(isSubBox);
    ASSERT_EQ(form.Enter(parentField, "Paris "), Result::ok);
    EXPECT_EQ(Edited(form).GetCurrency().GetRecNum(), euro);
    EXPECT_TRUE(Edited(form).GetBalance().IsZero()) << "50 dollars aren't 50 euros";
}

TEST_F(AccountFormTest, AnAccountStaysInDollarsWithItsOnlineSubaccount) {
    UseCurrencies();
    const int bank = AddAccount(ACCNT_BANK, "Bank"), online = AddAccount(ACCNT_BANK, "Web", bank);
    FormWinTag& form = Open(bank);
    EXPECT_TRUE(form.Find(currencyField)->enabled);
    // Closed before Web changes, so that Open below builds its form from the new state.
    form.Click(buttonCancel);
    ASSERT_EQ(Edit(online, [](CAccnt& account) { account.SetOnlineEnabled(true); }), Result::ok);
    EXPECT_FALSE(Open(bank).Find(currencyField)->enabled);
}

TEST_F(AccountFormTest, AnOpeningBalanceIsPostedWithTheAccount) {
    const int card = AddAccount(ACCNT_CREDIT_CARD, "Card");
    FormWinTag& form = Open(card);
    EnterOpeningBalance(form, "300");
    // None of the fields on the form itself was touched; the waiting opening balance alone makes
    // it dirty.
    EXPECT_TRUE(form.Send(formIsDirty));
    EXPECT_FALSE(form.Click(buttonOK));
    // What is entered as 300 owed on a card is kept as -300.
    EXPECT_EQ(Balance(card), -300);
    Audit();
}

TEST_F(AccountFormTest, ANewCheckNumberAloneIsAChange) {
    // Runs once for a new account and once for a stored one. Both values are made before the loop
    // starts, so Checking already exists during the first round.
    for (const int account : {0, AddAccount(ACCNT_BANK, "Checking")}) {
        FormWinTag* form = EdListDoEdit(GetAccntListPtr(), ACCNT_BANK + 1, account);
        EXPECT_FALSE(form->Send(formIsDirty));
        ASSERT_EQ(form->Enter(reorderField, "250"), Result::ok);
        EXPECT_TRUE(form->Send(formIsDirty));
        // Clearing the number makes the form clean again, so the check compares with the starting
        // state and doesn't just remember that something was typed.
        ASSERT_EQ(form->Enter(reorderField, ""), Result::ok);
        EXPECT_FALSE(form->Send(formIsDirty)) << account;
    }
}

TEST_F(AccountFormTest, LeavingTheParentAloneIsAChange) {
    FormWinTag& form = Open(AddAccount(ACCNT_BANK, "Payroll", AddAccount(ACCNT_BANK, "Checking")));
    form.Click(isSubBox);
    EXPECT_TRUE(form.Send(formIsDirty));
    // The second click puts the account back below its parent, and the name is typed back as well.
    // With both as they were, neither the form nor the account may count as changed.
    form.Click(isSubBox);
    form.Enter(nameField, "Wages");
    form.Enter(nameField, "Payroll");
    EXPECT_FALSE(form.Send(formIsDirty));
    EXPECT_FALSE(Edited(form).IsDirty()) << "nothing is left to write";
}

TEST_F(AccountFormTest, AnAccountThatLeavesItsParentIsFreeInTheSameEdit) {
    const struct {
        const char* name;
        bool isInactive;
        std::function<void(FormWinTag&)> change;
    } cases[] = {
        {"Active again", true, [](FormWinTag& form) { form.Click(inactiveBox); }},
        {"Income now", false,
         [](FormWinTag& form) { form.Enter(typeField, std::int64_t{ACCNT_INCOME}); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CAccnt parent(AddAccount(ACCNT_EXPENSE, (std::string("Above ") + c.name).c_str()),
                      featurePlain);
        const int part = AddAccount(ACCNT_EXPENSE, c.name, parent.GetRecNum());
        if (c.isInactive) {
            // Making the parent inactive takes its subaccount along, which is why the first case
            // has a box to clear on the form of the part.
            ASSERT_TRUE(EdListChangeActiveStatus(0, &parent, 0, setInactive));
        }
        FormWinTag& form = Open(part);
        // Leaving the parent has to come first. While the account is below it, an inactive parent
        // keeps it inactive, and its type is tied to that of the parent.
        form.Click(isSubBox);
        c.change(form);
        EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
        const CAccnt saved(part, featurePlain);
        EXPECT_FALSE(saved.HasAParent() || saved.GetIsHidden());
        // Exactly one of the two holds in each case: the first ends as an active expense, the
        // second as income.
        EXPECT_EQ(saved.GetType() == ACCNT_INCOME, !c.isInactive);
    }
}

TEST_F(AccountFormTest, RetainedEarningsGetATaxLineOnlyWithConsent) {
    Prefer([](PrefsTag& preferences) { preferences.SetIncomeTaxForm(3); });
    FormWinTag& form = Open(Special(SPECIAL_RETAINED_EARNINGS));
    const auto& lines = GetTaxIDPtr()->GetLines();
    // Looks for a real tax line and passes over the two entries that stand for none.
    const auto line = std::ranges::find_if(lines, [](const TaxIDList::Line& each) {
        return each.id != taxLineUnassigned && each.id != taxLineNotTaxed;
    });
    ASSERT_NE(line, lines.end());
    // No comes first on purpose: it puts the field back to unassigned, so choosing the same line
    // again is a change and the question is asked a second time.
    for (const auto& [answer, kept] : {std::pair{"&No", taxLineUnassigned}, {"&Yes", line->id}}) {
        person.clicks = {answer};
        form.Enter(taxLineField, std::int64_t{line->id});
        EXPECT_EQ(Edited(form).GetTaxLineID(), kept);
        EXPECT_EQ(form.Find(taxLineField)->value, FormValue(kept));
    }
}

TEST_F(AccountFormTest, AnotherCurrencyTakesItsOwnRateAndDropsTheOpeningBalance) {
    const int euro = UseCurrencies();
    AddRate(euro, 2020, 1.25f);
    FormWinTag& form = OpenNew(ACCNT_BANK);
    EnterOpeningBalance(form, "50");
    // Takes the place of the handler that enters 50, which would fill in the balance again if the
    // new currency opened the dialog.
    person.use = [](FormWinTag& dialog) { dialog.Click(buttonCancel); };
    ASSERT_EQ(form.Enter(currencyField, std::int64_t{euro}), Result::ok);
    EXPECT_TRUE(Edited(form).GetBalance().IsZero());
    EXPECT_FLOAT_EQ(Edited(form).GetExchangeRate(), 1.25f);

    person.use = [this](FormWinTag& dialog) {
        dialog.Enter(303, "50");
        dialog.Enter(302, "01/02/2026");
        dialog.Enter(331, "0");
        // A rate of 0 is refused and the dialog stays open, so it has to be cancelled for the
        // click on the opening button to return.
        EXPECT_TRUE(dialog.Click(buttonOK));
        EXPECT_TRUE(Said("Enter an exchange rate above 0"));
        dialog.Click(buttonCancel);
    };
    form.Click(openingButton);
}

TEST_F(AccountFormTest, TheOpeningBalanceButtonSaysWhoHasTheAccount) {
    const int checking = AddAccount(ACCNT_BANK, "Checking");
    FormWinTag& form = Open(checking);
    OtherUser ben(path);
    // The other user holds the write lock for the rest of the test, so the form can't get the
    // account and must say who has it instead of opening the dialog.
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_ACCNT, checking}, nullptr));
    person.use = [](FormWinTag&) { ADD_FAILURE() << "the dialog opened"; };
    form.Click(openingButton);
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos) << LastMessage();
}

TEST_F(AccountFormTest, TheInactiveBoxFollowsItsOwnAccount) {
    const int parent = AddAccount(ACCNT_BANK, "Checking");
    CAccnt above(parent, featurePlain),
        part(AddAccount(ACCNT_BANK, "Payroll", parent), featurePlain);
    // The part is made inactive on its own before its parent is, so both are inactive when the
    // form opens.
    ASSERT_TRUE(EdListChangeActiveStatus(0, &part, 0, setInactive));
    ASSERT_TRUE(EdListChangeActiveStatus(0, &above, 0, setInactive));
    FormWinTag& form = Open(part.GetRecNum());
    // Sends the message to the open form and returns whether the box is enabled and whether it is
    // checked.
    const auto tell = [&](SetActiveStatus status, const CAccnt& account) {
        GetAccntListPtr()->Send(ELMSG_HIDDEN_FLAG_CHANGED, 0, &form, status, &account);
        const FormObjTag& box = *form.Find(inactiveBox);
        return std::pair(box.enabled, box.value == FormValue(1));
    };
    // Three messages to the same form, each building on the one before. News of the parent leaves
    // the box alone, the part's own activation frees and clears it, and making the part inactive
    // locks it again.
    EXPECT_EQ(tell(setActive, above), std::pair(false, true));
    EXPECT_EQ(tell(setActive, part), std::pair(true, false));
    EXPECT_EQ(tell(setInactive, part), std::pair(false, true)) << "its parent is inactive";
}

TEST_F(AccountFormTest, SigningUpIsOfferedOnlyToWhoHasNoCardService) {
    const auto isOffered = [](short button) {
        FormWinTag& form = OpenNew(ACCNT_BANK);
        // Calls the account's own handler and not Click, so the form is still there and its edit
        // state can be read afterwards.
        Edited(form).FormButtonClick(&form, button, 0);
        return GetAccntEditState(&form)->signsUpOnline;
    };
    EXPECT_TRUE(isOffered(buttonOK));
    EXPECT_FALSE(isOffered(buttonNext));
    // These flags are static and would outlive the test, so each is put back before the next one
    // is tried. An EXPECT is used because an ASSERT that failed would skip that.
    for (bool* has :
         {&CreditCardPayment::hasMerchantAccount, &CreditCardPayment::hasTerminalDownload}) {
        *has = true;
        EXPECT_FALSE(isOffered(buttonOK));
        *has = false;
    }
}

TEST_F(AccountFormTest, EachWindowShowsTheCurrencyOnceThereAreSeveral) {
    struct Nudges : CNotify<CNotifyNudgeHighlighter> {
        void OnNotify(const CNotifyNudgeHighlighter*) override { ++count; }
        int count = 0;
    } nudges;
    const auto currencyColumns = [] {
        EdListWindow& chart = Chart();
        // Field 22 is the currency. The columns are counted before the window is closed, since
        // they belong to it.
        const auto count = std::ranges::count(chart.m_columns, 22, &EdListWindow::Column::field);
        EdListCloseWindow(&chart);
        return count;
    };
    EXPECT_EQ(currencyColumns(), 0);
    UseCurrencies();
    EXPECT_EQ(currencyColumns(), 1);
    // Opening the chart a second time mustn't add the column again.
    EXPECT_EQ(currencyColumns(), 1);
    // One nudge for each of the three windows, also for the one that was opened before there were
    // currencies.
    EXPECT_EQ(nudges.count, 3);
}

TEST_F(AccountFormTest, ATypedAccountStartsBelowTheOneThatTheCallerNames) {
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    const EdListWindow &chart = Chart(), &banks = Chart(0, ACCNT_BANK + 1);
    person.use = [](FormWinTag& form) {
        // The same handler serves two windows: first the one that asks for the type, which gets
        // Next, then the edit form. The cast lets the lambda leave early without returning the
        // result of the click.
        if (!EdListIsEditForm(&form)) return static_cast<void>(form.Click(buttonNext));
        // The typed name and the parent are where the form starts, so they don't count as changes.
        EXPECT_FALSE(form.Send(formIsDirty));
        form.Click(buttonOK);
    };
    // Goes in as the account the caller has in hand and comes back as the new one.
    CAccnt account(rent, featurePlain);
    ASSERT_EQ(
        GetAccntListPtr()->Send(ELMSG_ADD_ELEMENT, ACCNT_EXPENSE + 1, nullptr, &account, "Garage"),
        1);
    EXPECT_STREQ(account.GetName(), "Garage");
    EXPECT_EQ(account.GetParent().GetRecNum(), rent);
    // The full chart moves its selection to Garage. The window with banks only can't show an
    // expense and keeps its selection of 0.
    EXPECT_EQ(chart.m_selected, account.GetRecNum());
    EXPECT_EQ(banks.m_selected, 0);
}

TEST_F(AccountFormTest, ATypeThatCantBeTakenOverLeavesTheRegisterClosed) {
    CAccnt checking(AddAccount(ACCNT_BANK, "Checking"), featurePlain);
    Gatekeep::PermissionManager& rights = Gatekeep::GetThePermissionManager();
    // This user may not see the register of Checking. A change of type must not open it again,
    // whether the change is refused, dropped or saved.
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), checking.GetRecNum(), false), 0);
    SetServerMode(true);
    EXPECT_EQ(checking.SetPennaroAccntType(ACCNT_EXPENSE, nobody), ListResult::noWriteLock);
    EXPECT_EQ(checking.SetIsReimb(false), ListResult::noWriteLock) << "even what changes nothing";
    SetServerMode(false);
    EXPECT_FALSE(checking.MayCurrentUserSeeRegister());
    // Nor does one that is never saved.
    EXPECT_EQ(checking.SetPennaroAccntType(ACCNT_OTHER_CURRENT_ASSET, nobody), Result::ok);
    // Discards the accepted type, so the next call is a change again and can be saved.
    checking.DropChanges();
    EXPECT_FALSE(checking.MayCurrentUserSeeRegister());
    EXPECT_EQ(checking.SetPennaroAccntType(ACCNT_OTHER_CURRENT_ASSET, nobody), Result::ok);
    EXPECT_EQ(checking.Save(), Result::ok);
    EXPECT_FALSE(checking.MayCurrentUserSeeRegister()) << "whatever its type";
}

TEST_F(AccountFormTest, AnOpeningBalanceIsOfferedARateThatWasEnteredMeanwhile) {
    const int euro = UseCurrencies();
    AddRate(euro, 2020, 2);
    const int paris = AddForeign("Paris", euro);
    FormWinTag& form = Open(paris);
    // Entered while the form is already open. The opening balance is dated 2026, so the rate from
    // 2021 applies: 100 times 4 is 400, where the rate known when the form opened would give 200.
    AddRate(euro, 2021, 4);
    EnterOpeningBalance(form, "100");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CAccnt(paris, featurePlain).GetEndingBalHome(), Dollars(400));
}

TEST_F(AccountFormTest, WhatWasSetForOneFormIsNotCopied) {
    CAccnt account(AddAccount(ACCNT_BANK, "Checking"), featurePlain);
    // Setting the value that is already there must not make the account dirty.
    account.SetTaxLineID(account.GetTaxLineID());
    EXPECT_FALSE(account.IsDirty());
    account.SetExchangeRate(2);
    account.SetLimitListToSizeOfOne(true);
    account.SetCheckOrderFlag(1);
    const auto isPlain = [](const CAccnt& it) {
        return it.GetExchangeRate() == 1 && !it.IsLimitListToSizeOfOne() && !it.GetCheckOrderFlag();
    };
    // Only the copy is plain. The original still has its limit, as the next line shows with a
    // single type to choose from, until Cleanup and Init clear it.
    EXPECT_TRUE(isPlain(CAccnt(account)));
    EXPECT_EQ(EdListDoEdit(account)->Find(typeField)->GetChoices().entries.size(), 1u);
    account.Cleanup();
    account.Init();
    EXPECT_TRUE(isPlain(account));
}

TEST_F(AccountFormTest, AnExampleReplacesAllThatWasEntered) {
    FormWinTag& form = OpenNew(ACCNT_BANK);
    form.Enter(bankNumField, "0012345678");
    EnterOpeningBalance(form, "50");
    // Replaces the handler for the opening balance before the examples open their own dialog.
    person.use = [](FormWinTag& dialog) {
        dialog.Find(602)->rows->Select(2);
        dialog.Click(buttonOK);
    };
    form.Click(examplesButton);
    EXPECT_EQ(form.Find(bankNumField)->GetText(), "");
    // The bank number is gone, but the example is itself something to save, so the form stays
    // dirty.
    EXPECT_TRUE(form.Send(formIsDirty));
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    CAccnt saved(0, featurePlain);
    ASSERT_TRUE(saved.StringToItem("Petty Cash", searchExact, 0));
    EXPECT_STREQ(saved.GetBankNum(), "");
    // The 50 entered before the example was chosen must not reach the saved account.
    EXPECT_FALSE(saved.AccntHasTargets());
}

TEST_F(AccountFormTest, TheModalChooserGoesOnToTheNewAccount) {
    person.use = [&](FormWinTag& form) {
        if (!EdListIsEditForm(&form)) return static_cast<void>(form.Click(buttonNext));
        form.Enter(nameField, "Rent");
        form.Click(buttonOK);
    };
    // The last argument decides the answer: 2 gives 0 and leaves no window open, 1 gives 1. After
    // both calls there is one expense account, not two.
    const auto choose = [](int how) {
        return AccntProc(GetAccntListPtr(), ACCNT_EXPENSE + 1, ELMSG_EDIT_ELEMENT, 0, 0, how);
    };
    EXPECT_EQ(choose(2), 0);
    EXPECT_TRUE(FormWinGetOpen().empty());
    EXPECT_EQ(choose(1), 1);
    EXPECT_EQ(Chart(0, ACCNT_EXPENSE + 1).GetRecords().size(), 1u);
}

TEST_F(AccountFormTest, FieldsTakeANumberForAnAccount) {
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    ASSERT_EQ(Edit(rent, [](CAccnt& account) { account.SetNumber("6100"); }), Result::ok);
    // Starts from an empty account, so the record number stays 0 when nothing matches.
    const auto find = [](const char* text) {
        CAccnt account(0, featurePlain);
        account.StringToItem(text, searchExact, 0);
        return account.GetRecNum();
    };
    EXPECT_EQ(find("6100"), 0);
    Prefer([](PrefsTag& preferences) { preferences.SetUseANumbers(true); });
    // The name is matched without regard to case. The space after \xB7 also ends the escape, which
    // would otherwise take in a hex digit that follows it.
    for (const char* text : {"Rent", "6100", "6100 \xB7 rent"}) EXPECT_EQ(find(text), rent) << text;
    // Part of a number isn't enough, and a right number with a wrong name finds nothing.
    for (const char* text : {"", "610", "6100 \xB7 Lease"}) EXPECT_EQ(find(text), 0) << text;
}

TEST_F(AccountFormTest, AnAccountOfAnotherTypeIsNotAddedAgain) {
    const int checking = AddAccount(ACCNT_BANK, "Checking");
    AddAccount(ACCNT_BANK, "Fees", checking);
    ASSERT_EQ(Edit(checking, [](CAccnt& account) { account.SetNumber("1010"); }), Result::ok);
    Prefer([](PrefsTag& preferences) { preferences.SetUseANumbers(true); });
    FormWinTag& form = Open(AddAccount(ACCNT_EXPENSE, "Rent"));
    form.Click(isSubBox);
    // Each of these names an existing bank account, by name, number, both or full path. The form
    // says that the type is wrong and doesn't offer to add an account that is already there.
    for (const char* text : {"checking ", "1010", "1010 \xB7 Checking", "Checking:Fees"}) {
        person.messages.clear();
        EXPECT_NE(form.Enter(parentField, text), Result::ok) << text;
        ASSERT_EQ(person.messages.size(), 1u) << text;
        EXPECT_NE(LastMessage().find("of a type that can't be chosen here"), std::string::npos);
    }
    form.Enter(parentField, "Fees");
    // Fees exists only below Checking, so its bare name counts as unknown. Index 0 still holds the
    // last message of the loop, which clears the list only before each entry.
    EXPECT_NE(person.messages[1].text.find("Would you like to add it?"), std::string::npos);
}

TEST_F(AccountFormTest, TheMenuFollowsTheSelectedAccount) {
    const int checking = AddAccount(ACCNT_BANK, "Checking"),
              rent = AddAccount(ACCNT_EXPENSE, "Rent");
    // Opens a fresh chart for each question. The command must be in the menu exactly once, because
    // the result of the search is followed without a further check.
    const auto offers = [&](int account, int command) {
        EdListWindow& chart = Chart();
        chart.Select(account);
        const auto& items = chart.GetMenu()->m_items;
        EXPECT_EQ(std::ranges::count(items, command, &MenuInfo::Item::command), 1);
        return std::ranges::find(items, command, &MenuInfo::Item::command)->enabled;
    };
    for (const int command : {menuEdit, menuUseFromPopup, menuAddSubaccount, menuReport}) {
        EXPECT_FALSE(offers(0, command)) << command;
        EXPECT_TRUE(offers(rent, command)) << command;
    }
    EXPECT_TRUE(offers(checking, menuRegister));
    EXPECT_FALSE(offers(rent, menuRegister));
    // These don't depend on an account, so they are offered even with nothing selected.
    for (const int command :
         {menuPrintChecks, menuPrintInvoices, menuPrintCreditMemos, menuCheckReorder}) {
        EXPECT_TRUE(offers(0, command)) << command;
    }
    const CommandWatch import("ovw:import_excel");
    EXPECT_TRUE(offers(0, menuImport));
    EXPECT_TRUE(Chart().DoCommand(menuImport));
    EXPECT_EQ(import.GetCalls().size(), 1u);
}

TEST_F(AccountFormTest, CommandsHandTheAccountToTheApplication) {
    CAccnt checking(AddAccount(ACCNT_BANK, "Checking"), featurePlain), none(0, featurePlain);
    // Sends the command straight to the list, without a window or a selection; the account is
    // whatever the caller passes.
    const auto run = [](int id, CAccnt& account) {
        EdListCommand command{id, EdListCommand::chosen};
        return GetAccntListPtr()->Send(ELMSG_LIST_COMMAND, 0, &command, &account, nullptr);
    };
    const CommandWatch reminder("ovw:check_reorder"), print("ovw:print_forms"),
        attach("ovw:el_attachment"), report("ovw:missing_checks");
    EXPECT_EQ(run(menuCheckReorder, none), 1);
    EXPECT_EQ(reminder.GetCalls().size(), 1u);
    run(menuPrintInvoices, none);
    run(menuPrintCreditMemos, none);
    EXPECT_EQ(print.GetCalls(), (std::vector<std::string>{"ViewType=4", "ViewType=6"}));
    EXPECT_TRUE(Chart(checking.GetRecNum()).DoCommand(menuMissingChecks));
    EXPECT_EQ(report.GetCalls().size(), 1u);
    // The command carries no account. The report picks it up here, and it must be the one selected
    // in the chart.
    EXPECT_EQ(RptTakeMissingCheckAccount().GetRecNum(), checking.GetRecNum());

    // As the dialog would leave it.
    EXPECT_OK(Db().Execute("INSERT INTO attachments VALUES (1, 1, " +
                           std::to_string(checking.GetRecNum()) + ", 'Checking', 'contract.pdf')"));
    EXPECT_EQ(run(menuAttach, checking), 0);
    // Read as a fresh copy, so the flag must have been stored and not merely set on the account in
    // hand.
    EXPECT_TRUE(CAccnt(checking.GetRecNum(), featureFreshCopy).GetHasAttachments());
}

TEST_F(AccountFormTest, AccountsAreChosenByTypeAndCurrency) {
    const int old = AddAccount(ACCNT_BANK, "Before currencies");
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int paris = AddForeign("Paris", euro.GetRecNum());
    AddAccount(ACCNT_EXPENSE, "Rent");
    CAccnt chosen(0, featurePlain);
    int count = 0;
    EXPECT_TRUE(SelectAccount(ACCNT_BANK, &chosen, euro, &count));
    // The older account has no currency of its own and is accepted for euros as well, so the count
    // is 2 with Paris, and the older one is chosen.
    EXPECT_EQ(std::pair(chosen.GetRecNum(), count), std::pair(old, 2));
    EXPECT_FALSE(SelectAccount(ACCNT_EXPENSE, &chosen, euro, &count));

    const CommandWatch open("ovw:OpenAccountRegister");
    person.use = [](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Find(5205)->GetChoices().entries.size(), 2u);
        dialog.Enter(5205, "Paris");
        dialog.Click(buttonOK);
    };
    OpenSelectRegAccnt(ACCNT_BANK, true, false, true);
    EXPECT_EQ(open.GetCalls(),
              std::vector<std::string>{"Account=" + std::to_string(paris) + "&OneLineMode=1"});
    // Called only so that this account exists. With the opening balances hidden below, it is the
    // equity account left to choose, and it has no register to open.
    Special(SPECIAL_RETAINED_EARNINGS);
    EXPECT_EQ(
        Edit(Special(SPECIAL_OPENING_BALANCES), [](CAccnt& a) { a.SetIsHidden(true, nobody); }),
        Result::ok);
    person.use = [](FormWinTag& dialog) {
        EXPECT_TRUE(dialog.Click(buttonOK)) << "it has no register";
        dialog.Click(buttonCancel);
    };
    OpenSelectRegAccnt(ACCNT_EQUITY, true, false, true);
    EXPECT_EQ(open.GetCalls().size(), 1u);
    CNotify<CNotifyInitMod>::NotifyAll({});  // puts the application's own command back
}

TEST_F(AccountFormTest, AMoveSaysWhichCurrencyIsInTheWay) {
    const int old = AddAccount(ACCNT_BANK, "Old");
    const int euro = UseCurrencies(), paris = AddForeign("Paris", euro);
    AddForeign("Till", euro, paris);
    const auto move = [&](const char* name, int below) {
        CAccnt moving(AddAccount(ACCNT_BANK, name), featurePlain), parent(below, featurePlain);
        // An allowed move gives an empty text, a refused one the message that was shown.
        return AccntValidateMove(0, &moving, &parent, &parent) ? "" : LastMessage();
    };
    // Shows the numbered warning itself and reads it back, so the comparison doesn't depend on its
    // wording.
    const auto warning = [&](int number) {
        OVWarnMsgO(number);
        return LastMessage();
    };
    EXPECT_EQ(move("Safe", paris), warning(2001));
    // Paris already has a Till in euros, so this dollar account of the same name gets a different
    // message from Safe.
    EXPECT_EQ(move("Till", paris), warning(2002));
    EXPECT_EQ(move("Drawer", old), "") << "an account without a currency is in the home currency";
}
