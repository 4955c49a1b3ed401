// Memorizing transactions, editing and grouping them, and using them by hand.
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/memorized_list.h"
#include "lists/names/el_cname.h"
#include "platform/bankwire/online_accounts.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/verify.h"
#include "tests/memorized/memorized.h"

using namespace MTransForm;
using namespace OvEnumerations;

namespace {

// Assigned to person.use, this plays a user who accepts the entry form unchanged. It answers every
// form that Use opens until another handler replaces it.
const auto clickOK = [](FormWinTag& form) { form.Click(buttonOK); };

TEST_F(MemorizedTest, ATemplateComesAndGoesWithItsElementAndPostsNothing) {
    // DateType32 is written day, month, year, so {31, 12, 2030} is the 12/31/2030 of the row
    // below.
    CMTrans rent =
        Get(Memorize(Payment(700), "Rent", Automatic("Every two months", {31, 12, 2030})));
    EXPECT_EQ(rent.GetFreq(), MTRANS_EVERY_TWO_MONTHS);
    // The day of the month is kept apart from the next date, so a schedule that passes through a
    // shorter month can return to the 31st.
    EXPECT_EQ(rent.GetOrigDay(), 31);
    EXPECT_EQ(rent.GetNumLeft(), mTransNoLimit);
    EXPECT_EQ(rent.GetSourceAccnt().GetRecNum(), bank);
    EXPECT_EQ(Templates(), 1);
    // The 700 lives in the template alone. If memorizing posted it, the bank would show -700 here.
    EXPECT_EQ(Balance(bank), 0);

    EdListWindow* window = EdListPopup(rent.GetList(), 0).CreateEdListPopup(0, nullptr);
    std::string row;
    for (const auto& column : window->m_columns) row += window->GetCell(1, column) + "|";
    // The row starts with a separator because the first column is empty for this element.
    EXPECT_EQ(row, "|Rent|Check|Checking|700.00|Every two months|X|12/31/2030|");

    EXPECT_FALSE(EdListDoDuplicate(rent)) << "two elements would have one template";
    EXPECT_TRUE(rent.DeleteElement());
    // Templates share these two tables with real transactions, so deleting the element has to take
    // its header and its lines along.
    EXPECT_EQ(Count("transactions") + Count("transaction_lines"), 0);
}

TEST_F(MemorizedTest, WhatCantBeStoredLeavesNoElementAndCanBeSavedAgain) {
    // Memorize gives 0 when no element came about, since record numbers start at 1.
    EXPECT_EQ(Memorize(Payment(5, TVIEW_PAYCHECK), "Wages"), 0);
    EXPECT_TRUE(WasSaid("\"Paycheck\" can't be memorized"));

    FormWinTag* form = MTransMemorize(Payment(700), "Rent");
    // The trigger lets every insert of a line fail, so the save breaks off in the middle and
    // whatever was already written has to be taken back.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER refuse BEFORE INSERT ON transaction_lines"
                     " BEGIN SELECT RAISE(ABORT, 'no'); END"));
    // Click gives true here because OK was refused and the form stays; the same form is clicked
    // again below and gives false once it has been accepted.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(WasSaid("couldn't be memorized"));
    EXPECT_EQ(Count("memorized_transactions") + Templates(), 0);
    EXPECT_OK(Db().Execute("DROP TRIGGER refuse"));
    EXPECT_FALSE(form->Click(buttonOK));
    // False means that no damage was found. Rent is element 1, so the refused attempts haven't
    // used up a record number.
    EXPECT_FALSE(VerifyMemTx(Get(1).GetMasterRec(), TVIEW_CHECK, false));
}

TEST_F(MemorizedTest, TheFormOffersWhatSuitsTheWayOfEntering) {
    FormWinTag* form = MTransMemorize(Payment(700), "Rent");
    // The lambda holds form by reference, so after each reassignment below it asks about the
    // newest form. The reference edited, in contrast, belongs to the first form and is read only
    // while that one is open.
    const auto usable = [&](short object) { return form->Find(object)->IsUsable(); };
    const auto& edited = static_cast<CMTrans&>(*EdListGetFormElement(form));
    // No group exists yet, so there is nothing to choose with the group button. It becomes usable
    // further down when AddGroup runs, although the form is already open.
    EXPECT_FALSE(usable(withGroupButton) || usable(numLeftField) || usable(subseqDateField));
    form->Click(automaticButton);
    form->Enter(frequencyField, "Twice a month");
    EXPECT_TRUE(usable(subseqDateField));
    // Twice a month needs a second date, and it starts out as today until somebody enters another.
    EXPECT_EQ(edited.GetSubseqDate(), GetSystemDate());
    // No limit is shown as an empty field, not as the value of mTransNoLimit.
    EXPECT_EQ(form->Find(numLeftField)->GetText(), "");
    EXPECT_NE(form->Enter(numLeftField, "3x"), Result::ok);
    EXPECT_EQ(form->Enter(numLeftField, "3"), Result::ok);
    EXPECT_EQ(edited.GetNumLeft(), 3);
    form->Click(dontRemindButton);
    // Choosing not to be reminded resets the whole schedule: the frequency, both dates and the 3
    // that was just entered as the number left.
    EXPECT_EQ(edited.GetSchedule(), (MTransSchedule{MTRANS_NEVER, {}, {}, 0, 0, mTransNoLimit}));
    EXPECT_FALSE(usable(frequencyField));
    AddGroup("Monthly");
    EXPECT_TRUE(usable(withGroupButton));
    FormWinClose(form, saveNothing, 0);

    form = MTransMemorize(Payment(700), "Rent");
    form->Click(withGroupButton);
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(WasSaid("Choose the group"));
    FormWinClose(form, saveNothing, 0);

    TEditTag foreign = Payment(700);
    // A group exists by now, so it is the foreign currency alone that takes away both buttons.
    foreign.trans.master.SetCurrency(ElementRef(EL_CURRENCY, UseCurrencies()));
    form = MTransMemorize(foreign, "Abroad");
    EXPECT_FALSE(usable(automaticButton) || usable(withGroupButton));
}

// Otherwise the next repair would delete it.
TEST_F(MemorizedTest, ATemplateIsSoundAfterSeveralCurrenciesAreTurnedOff) {
    UseCurrencies();
    TEditTag rent = Payment(700);
    // The home currency is named outright, so the template is stored with a currency and then has
    // to pass the check with the preference turned off.
    rent.trans.master.SetCurrency(PrefGetPrefHandle()->GetHomeCurrency());
    const int recNum = Memorize(rent, "Rent");
    Prefer([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(false); });
    EXPECT_FALSE(VerifyMemTx(Get(recNum).GetMasterRec(), TVIEW_CHECK, true));
    EXPECT_EQ(Templates(), 1);
}

TEST_F(MemorizedTest, AFormThatMemorizesFollowsTheHomeCurrency) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    TEditTag rent = Payment(700);
    rent.trans.master.SetCurrency(PrefGetPrefHandle()->GetHomeCurrency());
    // The function given to Memorize works on the open form before OK is clicked, so the home
    // currency changes between the filling and the saving.
    const int recNum = Memorize(rent, "Rent", [&](FormWinTag&) {
        Prefer([&](PrefsTag& preferences) { preferences.SetHomeCurrency(euro); });
    });
    // The element and its stored template each carry a currency. Both have to follow, or they
    // would disagree about the same transaction.
    EXPECT_EQ(Get(recNum).GetCurrency(), euro);
    MasterType stored;
    EXPECT_TRUE(stored.ReadMemorized(Get(recNum).GetMasterRec()));
    EXPECT_EQ(stored.GetCurrency(), ElementRef(euro));
}

TEST_F(MemorizedTest, AnOpenFormOffersWhatSuitsTheHomeCurrencyOfTheMoment) {
    AddGroup("Monthly");
    const CCurrency euro(UseCurrencies(), featurePlain);
    TEditTag foreign = Payment(700), own = Payment(700);
    foreign.trans.master.SetCurrency(euro);
    own.trans.master.SetCurrency(PrefGetPrefHandle()->GetHomeCurrency());
    const auto edit = [](int recNum) { return EdListDoEdit(GetMTransListPtr(), 0, recNum); };
    // Both buttons depend on the currency in the same way, so this checks that they agree and
    // returns their common answer.
    const auto offers = [](const FormWinTag* form) {
        const bool offersGroup = form->Find(withGroupButton)->IsUsable();
        EXPECT_EQ(form->Find(automaticButton)->IsUsable(), offersGroup);
        return offersGroup;
    };
    const int changed = Memorize(own, "Rent");
    // Each array holds forms that memorize something new as well as forms that edit a stored
    // element, because both kinds have to react to the change of the preference.
    FormWinTag* const abroad[] = {MTransMemorize(foreign, "Lease"),
                                  edit(Memorize(foreign, "Flat"))};
    FormWinTag* const atHome[] = {MTransMemorize(own, "Phone"), edit(Memorize(own, "Power")),
                                  edit(changed)};
    // This form has an unsaved change when the home currency moves, and it must still be possible
    // to save it afterwards.
    EXPECT_EQ(atHome[2]->Enter(nameField, "Office"), Result::ok);
    for (const FormWinTag* form : abroad) EXPECT_FALSE(offers(form)) << form->title;
    Prefer([&](PrefsTag& preferences) { preferences.SetHomeCurrency(euro); });
    // The euro has become the home currency, so what was foreign now suits these buttons. The
    // forms in atHome keep them too, because their transactions change to the euro instead of
    // becoming foreign.
    for (const FormWinTag* form : abroad) EXPECT_TRUE(offers(form)) << form->title;
    for (const FormWinTag* form : atHome) EXPECT_TRUE(offers(form)) << form->title;
    EXPECT_FALSE(atHome[2]->Click(buttonOK));
    EXPECT_EQ(Get(changed).GetCurrency(), euro);
}

TEST_F(MemorizedTest, ATransferAbroadIsEnteredByHandOnceThereAreSeveralCurrencies) {
    EdListTag* list = GetMTransListPtr();
    const int group = AddGroup("Monthly");
    const CCurrency euro(UseCurrencies(), featurePlain);
    const auto useSeveral = [](bool on) {
        Prefer([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(on); });
    };
    // The euro record is needed but the preference isn't, so Paris gets its currency while only
    // one currency is in use.
    useSeveral(false);
    const int paris = AddAccount(ACCNT_BANK, "Paris");
    EXPECT_EQ(Edit(paris, [&](CAccnt& account) { account.SetCurrency(euro); }), Result::ok);
    TEditTag transfer = Payment(700, TVIEW_TRANSFER);
    // The transfer itself names no currency. What makes it foreign is the account on its second
    // line, and that counts only once several currencies are in use.
    transfer.trans.lines[1].SetAccnt(CAccnt(paris, featurePlain));
    const int savings = Memorize(transfer, "Savings");
    FormWinTag* const forms[] = {MTransMemorize(transfer, "Reserve"),
                                 EdListDoEdit(list, 0, savings)};
    for (const FormWinTag* form : forms) EXPECT_TRUE(form->Find(automaticButton)->IsUsable());
    useSeveral(true);
    for (const FormWinTag* form : forms) {
        EXPECT_FALSE(form->Find(automaticButton)->IsUsable()) << form->title;
        EXPECT_FALSE(form->Find(withGroupButton)->IsUsable()) << form->title;
    }
    // The list has to refuse as the forms do, otherwise moving would be a way round the disabled
    // group button.
    EXPECT_FALSE(EdListDoMove(list, 0, savings, group));
}

TEST_F(MemorizedTest, AFormKeepsItsGroupUntilThatIsGone) {
    CMTrans group = Get(AddGroup("Monthly"));
    FormWinTag* form = MTransMemorize(Payment(700), "Rent");
    In("Monthly")(*form);
    const auto& edited = static_cast<CMTrans&>(*EdListGetFormElement(form));
    // The open form holds on to the group itself and not to its name, so the renaming shows up in
    // the field and the choice remains.
    group.SetName("Each month");
    ASSERT_EQ(group.Save(), Result::ok);
    EXPECT_EQ(form->Find(groupField)->GetText(), "Each month");
    EXPECT_EQ(edited.GetEnterType(), MTRANS_WITH_GROUP);

    CMTrans other = Get(AddGroup("Yearly"));
    {
        // The deletion fails when it is committed, so Yearly still exists and the form must go on
        // accepting it.
        const FailingCommits full;
        EXPECT_FALSE(other.DeleteElement());
    }
    WhatWasSaid();
    EXPECT_EQ(form->Enter(groupField, "Yearly"), Result::ok);
    // The form returns to the first group so that the deletion below hits the one it has chosen.
    EXPECT_EQ(form->Enter(groupField, "Each month"), Result::ok);

    ASSERT_TRUE(group.DeleteElement());
    // Without its group the transaction falls back to being reminded of, which needs no group, so
    // OK can still succeed.
    EXPECT_EQ(edited.GetEnterType(), MTRANS_REMIND);
    EXPECT_FALSE(form->Click(buttonOK));
}

TEST_F(MemorizedTest, AFormLeavesATransactionWhereTheListHasMovedIt) {
    EdListTag* list = GetMTransListPtr();
    AddGroup("Monthly");
    const int yearly = AddGroup("Yearly");
    // The loop covers both starting points: Rent is moved from one group to another, and Phone
    // from no group into one.
    for (const int recNum :
         {Memorize(Payment(700), "Rent", In("Monthly")), Memorize(Payment(30), "Phone")}) {
        FormWinTag* form = EdListDoEdit(list, 0, recNum);
        EXPECT_EQ(form->Enter(nameField, "Renamed"), Result::ok);
        // The list moves the element while its form holds an unsaved name. Saving must write the
        // name without putting back the parent that the form was opened with.
        EXPECT_TRUE(EdListDoMove(list, 0, recNum, yearly));
        EXPECT_EQ(form->Find(groupField)->GetText(), "Yearly");
        EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
        EXPECT_EQ(Get(recNum).GetParent().GetRecNum(), yearly);
    }
}

TEST_F(MemorizedTest, OnlyTransactionsMoveAndOnlyIntoGroups) {
    EdListTag* list = GetMTransListPtr();
    // The names A to D fix the order of the list, which matters because indenting puts an element
    // below the one before it.
    const int group = AddGroup("A"), other = AddGroup("B");
    const int rent = Memorize(Payment(1), "C", Automatic("Weekly", Ago(1)));
    const int phone = Memorize(Payment(1), "D");
    EXPECT_FALSE(EdListDoIndent(list, 0, other, withHidden));
    EXPECT_TRUE(WasSaid("A group can't be put"));
    // The element before D is C, which is a transaction and not a group, so there is nothing to
    // indent it under.
    EXPECT_FALSE(EdListDoIndent(list, 0, phone, withHidden));
    EXPECT_FALSE(EdListDoMove(list, 0, phone, rent));
    EXPECT_TRUE(WasSaid("only be put into a group"));
    EXPECT_TRUE(EdListDoMove(list, 0, rent, group));
    EXPECT_EQ(Get(rent).GetEnterType(), MTRANS_WITH_GROUP);
    // The group's schedule takes over, so the weekly one is dropped when Rent moves in. Moving out
    // again doesn't bring it back: the transaction is then reminded of.
    EXPECT_EQ(Get(rent).GetFreq(), MTRANS_NEVER);
    EXPECT_TRUE(EdListDoOutdent(list, 0, rent));
    EXPECT_EQ(Get(rent).GetEnterType(), MTRANS_REMIND);
    CMTrans below = Get(other);
    below.SetParent(Get(group));
    // Code that sets a parent directly gets no refusal. The save succeeds, but the group stays at
    // the top level, so groups are never nested here.
    EXPECT_EQ(below.Save(), Result::ok);
    EXPECT_FALSE(Get(other).GetIsSub());
    EXPECT_EQ(Get(other).GetSubLevel(), 0);
}

TEST_F(MemorizedTest, AMemberThatIsGivenAScheduleOfItsOwnLeavesItsGroup) {
    AddGroup("Monthly");
    CMTrans rent(Memorize(Payment(700), "Rent", In("Monthly")), featureSeparateEdit);
    // Nobody clears the parent here. Choosing a way of entering other than with the group is
    // enough to take the transaction out when it is saved.
    rent.SetEnterType(MTRANS_AUTOMATIC);
    rent.SetFreq(MTRANS_WEEKLY);
    rent.SetNextDate({1, 1, 2028});
    ASSERT_EQ(rent.Save(), Result::ok);
    // Reopening makes sure that the values below come from the file and not from the objects in
    // memory.
    Reopen();
    const CMTrans stored = Get(rent.GetRecNum());
    EXPECT_EQ(stored.GetSubLevel(), 0);
    EXPECT_EQ(stored.GetEnterType(), MTRANS_AUTOMATIC);
    EXPECT_EQ(stored.GetNextDate(), (DateType32{1, 1, 2028}));
}

TEST_F(MemorizedTest, AGroupThatWasChosenComesBackWithItsButton) {
    const int group = AddGroup("Monthly");
    const int rent = Memorize(Payment(700), "Rent", [](FormWinTag& form) {
        In("Monthly")(form);
        // Leaving the group button hides the choice but doesn't forget it, so clicking it again
        // needs no second entry of the group.
        form.Click(remindButton);
        form.Click(withGroupButton);
    });
    EXPECT_EQ(Get(rent).GetParent().GetRecNum(), group);
    EXPECT_EQ(Get(rent).GetEnterType(), MTRANS_WITH_GROUP);
}

TEST_F(MemorizedTest, TheWindowOffersWhatSuitsTheSelection) {
    EdListTag* list = GetMTransListPtr();
    const int group = AddGroup("Empty"), rent = Memorize(Payment(700), "Rent");
    EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(0, nullptr);
    const auto mayEnter = [&] {
        // The menu is asked anew at each call, as the selection changes what is enabled.
        const auto& items = window->GetMenu()->m_items;
        return std::ranges::find(items, int{menuEnterMemorized}, &MenuInfo::Item::command)->enabled;
    };
    window->Select(group);
    // A group without transactions has nothing to enter.
    EXPECT_FALSE(mayEnter());
    window->Select(rent);
    EXPECT_TRUE(mayEnter());
    EXPECT_TRUE(window->m_isUserButtonEnabled);

    CMTrans selected = Get(rent);
    const EdListCommand edit{menuEditEntry, EdListCommand::chosen};
    // This sends the command as the window's menu would, so the list opens its own edit form for
    // the selected element.
    list->Send(ELMSG_LIST_COMMAND, 0, &edit, &selected);
    ASSERT_EQ(EdListGetEditForms(list).size(), 1u);
    EXPECT_EQ(EdListGetFormElement(EdListGetEditForms(list)[0])->GetRecNum(), rent);
    // The selection is made again so that the button is judged anew, now that the element is being
    // edited in a form.
    window->Select(rent);
    EXPECT_FALSE(window->m_isUserButtonEnabled);
}

TEST_F(MemorizedTest, EveryWindowShowsTheCurrencyAmongSeveral) {
    UseCurrencies();
    // The first round opens the window in the session that turned the currencies on, the second
    // after reopening, when the columns are set up from what was stored.
    for (int opening = 0; opening < 2; ++opening) {
        const auto* window = EdListPopup(GetMTransListPtr(), 0).CreateEdListPopup(0, nullptr);
        EXPECT_EQ(window->m_columns.back().title, "Currency");
        Reopen();
    }
}

TEST_F(MemorizedTest, AnAmountIsWrittenAsItsCurrencyIs) {
    CCurrency euro(UseCurrencies(), featurePlain);
    euro.SetSeparator(separatorPeriod, {});
    euro.SetDecimalSeparator(decimalComma, {});
    euro.SetSeparatorGrouping(groupsOfThree, {});
    euro.SetDecimalPlaces(CurrencyDecimalPlacesType{2}, {});
    ASSERT_EQ(euro.Save(), Result::ok);
    TEditTag rent = Payment(1234);
    rent.trans.master.SetCurrency(euro);
    const int recNum = Memorize(rent, "Paris");
    std::string offered;
    // The handler reads the amount and cancels. Use still gives true, so its result doesn't say
    // that anything was recorded.
    person.use = [&](FormWinTag& form) {
        constexpr short amountField = 4893;
        offered = form.Find(amountField)->GetText();
        form.Click(buttonCancel);
    };
    EXPECT_TRUE(Get(recNum).Use());
    EXPECT_EQ(offered, "EUR 1.234,00");
    CElComponent& fields = *ElDictGetComponent(GetMTransListPtr(), 0);
    // The field is looked up by its label, so the test doesn't depend on its position in the
    // component.
    const auto amount = std::ranges::find(fields.GetEntries(), "Amount", [&](const auto& entry) {
        return fields.GetLabel(entry.field);
    });
    ASSERT_NE(amount, fields.GetEntries().end());
    EXPECT_EQ(fields.GetText(amount->field, recNum), "1.234,00") << "the first is shown to people";
}

TEST_F(MemorizedTest, OneElementCanBeUsedAgainAndAgain) {
    person.use = clickOK;
    const int group = AddGroup("Monthly", Automatic("Monthly", {1, 1, 2028}));
    Memorize(Payment(30), "Phone", In("Monthly"));
    for (const int recNum :
         {group, Memorize(Payment(700), "Rent", Automatic("Monthly", {1, 1, 2028}))}) {
        CMTrans used = Get(recNum);
        ASSERT_TRUE(used.ReadFromDisk());
        // The same object is used twice without being read again. The first use stores a new date,
        // and the object has to keep up with it for the second: 1 January, 1 February, 1 March.
        EXPECT_TRUE(used.Use() && used.Use());
        EXPECT_EQ(used.GetNextDate(), (DateType32{1, 3, 2028}));
    }
    // Both Phone for 30 and Rent for 700 were entered twice, which makes 60 + 1400 = 1460.
    EXPECT_EQ(Balance(bank), -1460);
}

TEST_F(MemorizedTest, TemplatesFollowMergedElements) {
    CShip post(Add<CShip>("Post"), featurePlain), mail(Add<CShip>("Mail"), featurePlain);
    CAccnt rent(expense, featurePlain), office(AddAccount(ACCNT_EXPENSE, "Office"), featurePlain);
    CAccnt checking(bank, featurePlain), savings(AddAccount(ACCNT_BANK, "Savings"), featurePlain);
    TEditTag buffer = Payment(700);
    buffer.trans.master.SetShipVia(post);
    const int recNum = Memorize(buffer, "Rent");
    // Each element is merged into the one in the brackets, so Mail, Office and Savings are what
    // remains and what the template must name.
    ASSERT_TRUE(post.Merge(mail) && rent.Merge(office) && checking.Merge(savings));
    ASSERT_TRUE(Get(recNum).PrepareTEdit(&buffer));
    EXPECT_EQ(buffer.trans.master.GetShipVia(), ElementRef(mail));
    EXPECT_EQ(buffer.trans.lines[1].GetAccnt(), ElementRef(office));
    EXPECT_EQ(Get(recNum).GetSourceAccnt().GetRecNum(), savings.GetRecNum());
}

TEST_F(MemorizedTest, TheScheduleMovesOnOnlyWhenTheTransactionIsSaved) {
    const int rent = Memorize(Payment(700), "Rent", Automatic("Monthly", {31, 1, 2028}));
    EXPECT_TRUE(Get(rent).Use());
    // No handler is set yet, so nobody clicks OK: Use succeeds, but nothing is entered and the
    // date stays at 31 January.
    EXPECT_EQ(Entered(), 0);
    person.use = [&](FormWinTag& form) {
        {
            // The first OK fails when it is committed and leaves the form open; the second
            // succeeds. Together they may move the schedule on by one month only.
            const FailingCommits full;
            EXPECT_TRUE(form.Click(buttonOK));
        }
        form.Click(buttonOK);
    };
    Get(rent).Use();
    // A month after 31 January 2028 is cut to 29 February. The next date is 31 March and not the
    // 29th, because it is worked out with the original day.
    EXPECT_EQ(Get(rent).GetNextDate(), (DateType32{29, 2, 2028}));
    person.use = clickOK;
    Get(rent).Use();
    EXPECT_EQ(Get(rent).GetNextDate(), (DateType32{31, 3, 2028}));
    EXPECT_EQ(Balance(bank), -1400);
    EXPECT_EQ(Count("transactions WHERE number = '2' AND date = '2028-02-29'"), 1);

    person.use = [&](FormWinTag& form) {
        // The element disappears while its form is open. The transaction is still recorded, as the
        // third, though there is no schedule left to move on.
        EXPECT_TRUE(Get(rent).DeleteElement());
        EXPECT_FALSE(form.Click(buttonOK));
    };
    Get(rent).Use();
    EXPECT_EQ(Entered(), 3);
}

TEST_F(MemorizedTest, AnotherUsersScheduleStaysAndClosedBooksRefuse) {
    const int rent = Memorize(Payment(700), "Rent", Automatic("Monthly", {1, 1, 2028}));
    person.use = clickOK;
    {
        OtherUser ben(path);
        const DBMgr::LockKey key{DBMgr::LockKind::write, EL_MTRANS, rent};
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        // Ben's lock is on the memorized transaction and not on the books, so the payment is
        // recorded and just the date stays where it was.
        EXPECT_TRUE(Get(rent).Use());
        EXPECT_TRUE(WasSaid("Ben is working on this memorized transaction, so it stays due"));
        EXPECT_EQ(Get(rent).GetNextDate(), (DateType32{1, 1, 2028}));
        person.messages.clear();
        person.use = [&](FormWinTag& form) {
            // The lock is given back before OK, which shows that it matters at the moment of
            // saving and not when the form opens.
            ben.locks->Release(key);
            form.Click(buttonOK);
        };
        EXPECT_TRUE(Get(rent).Use());
        EXPECT_FALSE(WasSaid("Ben")) << "who was done in time";
        EXPECT_EQ(Get(rent).GetNextDate(), (DateType32{1, 2, 2028}));
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        person.use = [&](FormWinTag& form) {
            // Ben moves the date from 1 February to 1 March and raises the change counter. Moving
            // on from his date would give 1 April and skip a payment, so his date has to stand.
            EXPECT_OK(ben.database->Execute(
                "UPDATE memorized_transactions SET next_date = '2028-03-01', change = change + 9"));
            ben.locks->Release(key);
            form.Click(buttonOK);
        };
        EXPECT_TRUE(Get(rent).Use());
        // The last handler refers to ben, who is gone after this block, so it is replaced before
        // that.
        person.use = clickOK;
    }
    EXPECT_EQ(Get(rent).GetNextDate(), (DateType32{1, 3, 2028})) << "Ben has moved it on";
    // The closing date equals the due date of 1 March, so the day itself already counts as closed.
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate({1, 3, 2028}); });
    EXPECT_FALSE(Get(rent).Use());
    EXPECT_TRUE(WasSaid("books are closed"));
    EXPECT_EQ(Entered(), 3);

    // Who agrees is asked once, and again for another day.
    person.messages.clear();
    person.clicks = {"&Yes"};
    person.use = clickOK;
    EXPECT_TRUE(Get(rent).Use());
    EXPECT_EQ(person.messages.size(), 1);
    EXPECT_EQ(Entered(), 4);
    person.use = [](FormWinTag& form) {
        constexpr short dateField = 4891;
        // The consent was given for the due date and doesn't cover 1 February, so OK is refused.
        // The second click shows that a refusal isn't taken for consent either.
        EXPECT_EQ(form.Enter(dateField, DateToString({1, 2, 2028})), Result::ok);
        for (int click = 0; click < 2; ++click) form.Click(buttonOK);
        form.Click(buttonCancel);
    };
    Get(rent).Use();
    EXPECT_EQ(Entered(), 4);
}

TEST_F(MemorizedTest, AGroupMovesOnWhenAllItsTransactionsAreEntered) {
    const int group = AddGroup("Monthly", Automatic("Monthly", {1, 1, 2028}));
    TEditTag online = Payment(30);
    // An online payment takes a lock while it is entered. The last line of the test checks that
    // none is left behind after the failure and the success.
    online.trans.GetFirstTarg().SetOnlineState(1);
    Memorize(online, "Phone", In("Monthly"));
    Memorize(Payment(700), "Rent", In("Monthly"));
    EXPECT_FALSE(Get(group).Use()) << "no date was chosen";
    person.use = clickOK;
    {
        // The approver agrees until something has been entered, so Phone goes through and Rent is
        // refused.
        const Approver<ApproveDataTransaction> onlyOne([](const auto&) {
            return Entered() > 0 ? Util::Status(Result::fail, "No more.") : Util::Status();
        });
        EXPECT_FALSE(Get(group).Use());
    }
    EXPECT_TRUE(WasSaid("\"Rent\" couldn't be entered"));
    // What was entered before the failure stays. The group's date stays as well, because not all
    // of its transactions were entered.
    EXPECT_EQ(Balance(bank), -30);
    EXPECT_EQ(Get(group).GetNextDate(), (DateType32{1, 1, 2028}));
    EXPECT_TRUE(Get(group).Use());
    // The second use enters the whole group again, Phone included: 30 + 30 + 700 = 760.
    EXPECT_EQ(Balance(bank), -760);
    EXPECT_EQ(Get(group).GetNextDate(), (DateType32{1, 2, 2028}));
    EXPECT_FALSE(OLBLockMgr::IsLocked());
}

TEST_F(MemorizedTest, RightsAreNeverGrantedUnchecked) {
    const CMTrans group = Get(AddGroup("Monthly"));
    const CMTrans rent = Get(Memorize(Payment(700), "Rent", In("Monthly")));
    // Asking a transaction about group rights, or a group about those of a transaction, breaks a
    // check. Announcing both failures lets the test go on and see that the answer is no.
    failedChecks.Expect("this->GetIsGroup()");
    failedChecks.Expect("!this->GetIsGroup()");
    EXPECT_FALSE(rent.GroupPermissionAvailable(1, Ago(0), userCreates));
    EXPECT_FALSE(group.PermissionAvailable(Ago(0), userCreates));
    EXPECT_TRUE(group.GroupPermissionAvailable(1, Ago(0), userDeletes));
    // The refusal brings no text of its own, so the message about the right to delete has to come
    // from the code that asked.
    const Approver<ApproveFeatureAction> nothing(
        [](const auto&) { return Util::Status(Result::fail, ""); });
    EXPECT_FALSE(group.GroupPermissionAvailable(1, Ago(0), userDeletes));
    EXPECT_TRUE(WasSaid("right to delete"));
    EXPECT_EQ(ElDictGetComponent(rent.GetList())->GetText(6, rent.GetRecNum()), "");
}

TEST_F(MemorizedTest, EachKindIsDatedAndNumberedInItsOwnWay) {
    TEditTag last = Payment(1, TVIEW_INVOICE);
    last.trans.master.SetNumber("A-099");
    // A recorded invoice gives the numbering something to continue from: A-099 leads to A-100.
    // Estimates and sales orders have no predecessor and start at 1.
    ASSERT_OK(RecordTrans(&last));
    const struct {
        TViewType view;
        const char* number;
        bool isPrinted;
        // The old due and ship dates, 20 and 12 January, are eight days apart. Invoices and bills
        // keep that distance, giving 11 and 3 March. A 1 is the new date itself, and 20 or 12
        // means that the old date was left alone.
        int dueDay, shipDay;
    } cases[] = {
        {TVIEW_CHECK, "old", true, 20, 12},   {TVIEW_INVOICE, "A-100", true, 11, 3},
        {TVIEW_ESTIMATE, "1", false, 20, 12}, {TVIEW_BILL, "", false, 11, 3},
        {TVIEW_STATEMENT, "", false, 1, 12},  {TVIEW_SALESORDER, "1", true, 20, 1},
        {TVIEW_DEPOSIT, "", false, 20, 12},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.view);
        TEditTag buffer = Payment(1, each.view);
        MasterType& master = buffer.trans.master;
        master.SetNumber("old");
        master.SetDueDate({20, 1, 2020});
        master.SetShipDate({12, 1, 2020});
        master.SetAddress({"Main Street"});
        buffer.trans.GetFirstTarg().SetToBePrinted(true);
        buffer.trans.GetFirstTarg().SetCleared(reconciled);
        MTransReDateTEdit(&buffer, {1, 3, 2028});
        const TargType& first = buffer.trans.GetFirstTarg();
        EXPECT_EQ(master.GetNumber(), each.number);
        EXPECT_EQ(first.GetToBePrinted(), each.isPrinted);
        EXPECT_EQ(master.GetDueDate().day, each.dueDay);
        EXPECT_EQ(master.GetShipDate().day, each.shipDay);
        // A new transaction hasn't been on any bank statement, so the reconciled mark must not be
        // carried over, whatever the kind.
        EXPECT_EQ(first.GetCleared(), notCleared);
        EXPECT_EQ(first.GetAddress()[0], "Main Street");
    }
}

TEST_F(MemorizedTest, AForeignTransactionGetsTheRateOfItsDay) {
    const int currency = UseCurrencies();
    // The two rates lie on either side of 10 March. The one in force is the latest that isn't
    // after the day, so 100 becomes 200 with the rate of 1 March, not 300 with that of the 20th.
    for (const auto& [day, value] : {std::pair{1, 2.0f}, {20, 3.0f}}) {
        CExchangeRateHistory rate(0, featurePlain);
        rate.SetCurrencyId(currency);
        rate.SetAsOfDate({static_cast<std::uint8_t>(day), 3, 2024});
        rate.SetExchangeRate(value);
        ASSERT_EQ(rate.Save(), Result::ok);
    }
    TEditTag buffer = Payment(100);
    buffer.trans.master.SetCurrency(ElementRef(EL_CURRENCY, currency));
    MTransReDateTEdit(&buffer, {10, 3, 2024});
    EXPECT_EQ(buffer.trans.lines[0].GetAmount(), Dollars(-200));
    EXPECT_EQ(buffer.trans.lines[1].GetAmount(), Dollars(200));
}

TEST_F(MemorizedTest, AFailedReplacementKeepsTheOldTemplate) {
    CMTrans rent = Get(Memorize(Payment(700), "Rent"));
    const TEditTag raised = Payment(750, TVIEW_BILL);
    EXPECT_FALSE(rent.ReplaceTrans(nullptr));
    // A group has no template that could be replaced.
    EXPECT_FALSE(Get(AddGroup("Monthly")).ReplaceTrans(&raised));
    TEditTag buffer;
    {
        const FailingCommits full;
        EXPECT_FALSE(rent.ReplaceTrans(&raised));
    }
    // The object that failed is the one asked here, so it must still point to the old template and
    // not to the one that was taken back.
    ASSERT_TRUE(rent.PrepareTEdit(&buffer));
    EXPECT_EQ(buffer.trans.lines[1].GetAmount(), Dollars(700));
    EXPECT_TRUE(rent.ReplaceTrans(&raised));
    ASSERT_TRUE(Get(rent.GetRecNum()).PrepareTEdit(&buffer));
    EXPECT_EQ(buffer.trans.lines[1].GetAmount(), Dollars(750));
    // The replacement may differ in kind as well as in amount, but the old template has to go, or
    // it would be left with no element naming it.
    EXPECT_EQ(Templates(), 1);
}

TEST_F(MemorizedTest, AnEditThatStartsAnewLetsGoOfItsCopy) {
    CMTrans rent(0, featureSeparateEdit);
    const TEditTag source = Payment(700);
    CMTransEditStateType state(&rent, &source);
    // The weak pointer watches the copy without keeping it alive, so it expires as soon as the
    // state lets go.
    const std::weak_ptr<TEditTag> copy = state.m_copy;
    EXPECT_FALSE(copy.expired());
    state.Reinit(&rent);
    EXPECT_TRUE(copy.expired());
}

TEST_F(MemorizedTest, OnlyAPassThatMendsDeletesWhatIsDamaged) {
    for (const char* name : {"A", "B", "C"}) Memorize(Payment(1), name);
    // This fourth template is stored without an element, so nobody names it.
    ASSERT_OK(Payment(1).trans.Memorize());
    EXPECT_OK(
        Db().Execute("DELETE FROM transactions WHERE id = 1;"
                     "DELETE FROM transaction_lines WHERE transaction_id = 2"));
    {
        const OtherUser ben(path);
        // Ben's open transaction shows that a pass that only checks can run while somebody else is
        // recording.
        ASSERT_OK(ben.database->Begin());
        EXPECT_EQ(EdListVerify(GetMTransListPtr(), false), 3) << "while somebody records";
    }
    EXPECT_EQ(EdListVerify(GetMTransListPtr(), false), 3) << "with the template that nobody names";
    EXPECT_EQ(Names(GetMTransListPtr()), "A B C");
    // Of four templates, just the header deleted above is missing: checking twice has removed
    // nothing.
    EXPECT_EQ(Templates(), 3);
    EXPECT_EQ(EdListVerify(GetMTransListPtr(), true), 0);
    EXPECT_EQ(Names(GetMTransListPtr()), "C");
    EXPECT_EQ(Templates(), 1);
}

TEST_F(MemorizedTest, ALostGroupComesBackWithItsTransactions) {
    const int group = AddGroup("Monthly"), rent = Memorize(Payment(700), "Rent", In("Monthly"));
    ASSERT_EQ(Get(rent).GetParent(), Get(group));
    // The row is deleted behind the list's back, so the file has to be reopened before the list
    // can notice that Rent names a group that is gone.
    EXPECT_OK(Db().Execute("DELETE FROM memorized_transactions WHERE name = 'Monthly'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetMTransListPtr(), true), 0);
    // The group returns under its old record number, which is why Rent still finds it as its
    // parent.
    EXPECT_TRUE(Get(group).GetIsGroup());
    EXPECT_EQ(Get(rent).GetParent(), Get(group));
    EXPECT_FALSE(Get(rent).GetIsHidden());
}

TEST_F(MemorizedTest, TemplatesFollowAnItemOrNoneDoes) {
    const ElementRef item(EL_ITEM, Add<CItem>("Paint")), vendor(EL_NAME, Add<CName>("Vera"));
    const ElementRef account(EL_ACCNT, bank);
    // The three templates get the ids 1 to 3 in this order, and the trigger further down relies on
    // that.
    for (const TViewType view : {TVIEW_INVOICE, TVIEW_BILL, TVIEW_INVENTORYADJUST}) {
        TEditTag buffer = Payment(1, view);
        buffer.trans.lines[1].SetItem(item);
        ASSERT_OK(buffer.trans.Memorize());
    }
    const auto moved = [&] {
        return Count("transaction_lines WHERE item_id IS NOT NULL AND account_id = " +
                     std::to_string(bank));
    };
    const auto vendors = [] { return Count("transaction_lines WHERE name_id IS NOT NULL"); };
    EXPECT_OK(MTransItemReplaceAccnt(item, account, ItemAccntChangedTag{1}));
    // The counts add up: the first tag changes the line of one template, the second those of the
    // other two, which makes three.
    EXPECT_EQ(moved(), 1);
    EXPECT_OK(MTransItemReplaceAccnt(item, account, ItemAccntChangedTag{2}));
    EXPECT_EQ(moved(), 3);
    // Just the third template refuses, so changes already made to the others have to be taken back
    // too, and the count of vendors stays at 0.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER refuse BEFORE UPDATE ON transaction_lines WHEN"
                     " old.transaction_id = 3 BEGIN SELECT RAISE(ABORT, 'no'); END"));
    EXPECT_TRUE(MTransItemReplaceVendor(item, vendor).Failed());
    EXPECT_EQ(vendors(), 0);
    EXPECT_OK(Db().Execute("DROP TRIGGER refuse"));
    EXPECT_OK(MTransItemReplaceVendor(item, vendor));
    EXPECT_EQ(vendors(), 3);
}

TEST_F(MemorizedTest, APurgeKeepsWhatTemplatesName) {
    TEditTag buffer = Payment(1);
    buffer.trans.master.SetShipVia(ElementRef(EL_SHIP, Add<CShip>("Used")));
    Add<CShip>("Unused");
    Memorize(buffer, "Rent");
    // Used is named by nothing but a template, and that has to be enough to keep it. Both lists
    // are purged together, and Rent itself must survive as well.
    EXPECT_TRUE(EdListPurge({EL_SHIP, EL_MTRANS}));
    EXPECT_EQ(Names(GetShipListPtr()) + " " + Names(GetMTransListPtr()), "Used Rent");
}

TEST_F(MemorizedTest, RecordsOfOlderFilesAreBroughtUpToDate) {
    struct GroupCounter : CNotify<CNotifyMTransGroupMigrated> {
        void OnNotify(const CNotifyMTransGroupMigrated*) override { ++count; }
        // The counter has to exist before the files are reopened, because the groups are reported
        // while their records are brought up to date.
        int count = 0;
    } groups;
    int recNum = 0;
    for (const int version : {5, 10, 15, 30, 100}) {
        SCOPED_TRACE(version);
        // The record is written in the layout of its version, so each round tests the reading of
        // that layout as well as the conversion.
        const std::vector<OVDataDict> fields = GetOldMTransLayout(version);
        MTransType record;
        std::strcpy(record.name, "Rent");
        record.enterType = MTRANS_DONT_REMIND;
        record.nextDate = {1, 2, 2003};
        record.numLeft = 4;
        record.isGroup = version == 100;
        SetVersion(version);
        StoreOld(EL_MTRANS, ++recNum, DataListInfo(fields.data(), sizeof record), record);
        // A name that starts with the byte 127 marks a deleted record up to version 18. In later
        // versions it is an ordinary name, so the second record of each pair stays.
        record.name[0] = 127;
        StoreOld(EL_MTRANS, ++recNum, DataListInfo(fields.data(), sizeof record), record);
        Reopen();
        const CMTrans rent = Get(recNum - 1);
        EXPECT_STREQ(rent.GetName(), "Rent");
        EXPECT_EQ(rent.GetNextDate(), record.nextDate);
        // Up to version 6 neither the way of entering nor the number left is taken from the
        // record: they become a reminder and no limit. From version 10 on, the stored values come
        // through.
        EXPECT_EQ(rent.GetEnterType(), version <= 6 ? MTRANS_REMIND : MTRANS_DONT_REMIND);
        EXPECT_EQ(rent.GetNumLeft(), version <= 6 ? mTransNoLimit : 4);
        // Records up to version 41 get a time stamp while they are converted; the record of
        // version 100 keeps its empty one.
        EXPECT_EQ(rent.GetTimeStamp() > 0, version <= 41);
        EXPECT_EQ(GetMTransListPtr()->GetHeader(recNum)->GetDeleted(), version <= 18);
    }
    // Both records of version 100 are groups, and each is reported once.
    EXPECT_EQ(groups.count, 2);
}

}  // namespace
