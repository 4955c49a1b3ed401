// Forms whose record another user saves while they are open: those of names and items in detail,
// the others by their names. And what the engine tells the forms of names and items.
#include <set>

#include "lists/items/el_citem_objects.h"
#include "lists/names/name_form_objects.h"
#include "lists/small/el_cproj.h"
#include "platform/formsmith/tab_events.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/notification_switch.h"
#include "platform/rollbook/session.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/engine/every_list.h"
#include "tests/items/item_books.h"

namespace {

// Opens the form of a list element, lets a second user or another object of this program change
// the same record, and checks what the form then shows, refuses and saves. Names and items go
// through Try, which adds, opens, changes, types, saves and opens again. EveryFormTest plays
// shorter scenarios for the lists of EveryList(), typing into whichever field shows the name.
// Forms are compared by the text snapshots of LookOf. The form has to be open before the record is
// changed, or it would simply load the new one.
class OvertakenFormTest : public ItemBooksTest {
  protected:
    using Look = std::set<std::string>;

    // Runs before the body of a test, so the forms opened there are built with both preferences
    // already on.
    OvertakenFormTest() {
        EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
            preferences.SetInventory(true);
            preferences.SetSalesTaxEnabled(true);
        }));
    }

    // What a person can see of each object, once they have turned to every tab.
    static Look LookOf(FormWinTag& form) {
        // The tabs are collected anew in the second pass, so that a tab which a click of the first
        // pass brought up is turned to as well.
        for (int depth = 0; depth < 2; ++depth) {
            std::vector<FormObjTag*> tabs;
            // Collected first and clicked afterwards, so that no click changes the form while
            // ForEach is still walking its objects.
            form.ForEach([&](FormObjTag& object) {
                if (object.kind == FormObjTag::tab) tabs.push_back(&object);
            });
            for (FormObjTag* tab : tabs) TurnTo(form, *tab);
        }
        // The title is part of the look, so a form that differs in nothing but its title counts as
        // different.
        Look look{form.title};
        form.ForEach([&](FormObjTag& object) {
            if (!object.shown || object.kind == FormObjTag::tabs) return;
            // An enabled object 12 with the caption "Name" and the text "Ann" gives "12 Name:
            // Ann", a disabled one "12 off Name: Ann". The id keeps objects with equal texts apart
            // in the set.
            std::string line = std::to_string(object.id) + (object.enabled ? " " : " off ") +
                               object.caption + ": " + object.GetText();
            // An object without a table has null rows and skips the loop. The cells of a table
            // follow row by row without a mark between rows: a, b above c, d gives "|a|b|c|d".
            for (int row = 0; object.rows && row < object.rows->GetRowCount(); ++row) {
                for (const auto& column : object.rows->objects) {
                    line += "|" + object.rows->GetCell(row, column->id);
                }
            }
            look.insert(line);
        });
        return look;
    }
    // Climbs to the outermost holder first and clicks on the way back down, because an inner tab
    // may be usable only once the page around it is shown. For a field this turns to its page; the
    // field itself is not clicked.
    static void TurnTo(FormWinTag& form, const FormObjTag& object) {
        if (object.manager.holder) TurnTo(form, *object.manager.holder);
        if (object.kind == FormObjTag::tab && object.IsUsable()) form.Click(object.id);
    }
    // One side of a difference. Tests compare OnlyIn(a, b) with OnlyIn(b, a): the two can have no
    // line in common, so they are equal only if both are empty and the looks are the same. When
    // they are not, the failure prints the differing lines of both sides.
    static std::string OnlyIn(const Look& look, const Look& other) {
        std::string lines;
        for (const std::string& line : look) lines += other.contains(line) ? "" : line + "\n";
        return lines;
    }

    // `add` saves an element, and Ben makes `change` to it. Whether this program learns of that
    // before the person types into `field` or by it, the form shows what a new one would, and
    // saving it keeps what both have done.
    template <class Class>
    void Try(const std::function<int()>& add, const std::function<void(Class&)>& change,
             short field) {
        OtherUser ben(path);
        for (const bool isRefreshed : {false, true}) {
            SCOPED_TRACE(isRefreshed ? "refreshed" : "not refreshed");
            // `add` runs once in each round, so the second round starts with a record that the
            // first has not touched. This object is loaded now and stands for Ben's copy of it.
            Class bens(add(), featurePlain);
            const auto open = [&] {
                return EdListDoEdit(bens.GetList(), bens.GetView(), bens.GetRecNum());
            };
            // The field can lie on a page that is not shown, so its tabs are turned to first. The
            // record number makes the text differ between elements, as "Ann12" for record 12,
            // which matters where the field is the name.
            const auto enter = [&](FormWinTag& form) {
                TurnTo(form, *form.Find(field));
                return form.Enter(field, "Ann" + std::to_string(bens.GetRecNum()));
            };
            FormWinTag* form = open();
            ASSERT_TRUE(form);
            const Look before = LookOf(*form);

            // Ben's change is made here with the setters of the class, which is easier than SQL,
            // but the open form must not hear of it from the engine. So notification is off during
            // the save.
            EdListDisableNotification();
            change(bens);
            const ResultCode saved = bens.Save();
            // Switched on again before the result is looked at: a failing ASSERT_EQ leaves the
            // function at once and would leave notification off.
            EdListEnableNotification();
            ASSERT_EQ(saved, Result::ok) << TextOf(saved, bens);
            // The save above was this program's own. This touch of the row, made as Ben, is what
            // makes the record count as changed by another user.
            ChangeAs(ben, bens.GetList(), bens.GetRecNum(), "modified = modified + 1");
            if (isRefreshed) {
                // The refresh reads what Ben has changed, and WhatWasSaid lets the notifications
                // that wait for the end of the operation reach the form.
                EdListRefreshLists();
                WhatWasSaid();
            } else {
                // The first entry is refused with a message, and with that the form takes over the
                // stored record. Hence the same entry succeeds below.
                EXPECT_NE(enter(*form), Result::ok);
                EXPECT_TRUE(LastMessage().starts_with("This entry has been changed"));
            }
            // Ann's text is not in the form yet, so a difference from the first look can come only
            // from Ben's change.
            EXPECT_NE(LookOf(*form), before);
            EXPECT_EQ(enter(*form), Result::ok) << LastMessage();
            const Look edited = LookOf(*form);
            // Click answers false when the button has closed the form, so false means saved.
            // `form` must not be used again before open() has given it a new value.
            ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

            form = open();
            ASSERT_TRUE(form);
            const Look stored = LookOf(*form);
            // The form opened anew shows just what the edited one showed before OK, so saving lost
            // neither Ann's entry nor Ben's change.
            EXPECT_EQ(OnlyIn(edited, stored), OnlyIn(stored, edited));
            FormWinClose(form, saveNothing, 0);

            // Ben's change is still there when making it again changes nothing.
            Class again(bens.GetRecNum(), featurePlain);
            // `change` runs a second time on the same record here, so each lambda passed to Try
            // must give the same result when it is repeated.
            change(again);
            ASSERT_EQ(again.Save(), Result::ok);
            form = open();
            ASSERT_TRUE(form);
            const Look repeated = LookOf(*form);
            EXPECT_EQ(OnlyIn(stored, repeated), OnlyIn(repeated, stored));
            FormWinClose(form, saveNothing, 0);
        }
    }

    // Gives N1, N2 and so on. gtest builds the fixture anew for each test, so the count starts
    // over there, while all names within one test differ.
    std::string NextName() { return "N" + std::to_string(++m_names); }
    // Adds a name and returns its record number; with a `parent` it becomes a part of that name,
    // as a job is of a customer. The checks are EXPECT and not ASSERT, because gtest allows ASSERT
    // only in functions that return void.
    int AddOf(NameTypeType type, int parent = 0) {
        CName name(0, featurePlain);
        EXPECT_EQ(name.SetType(type), Result::ok);
        EXPECT_EQ(name.SetName(NextName().c_str()), Result::ok);
        // SetFirst is handed a copy of the text, which lives until the end of the statement, and
        // not a pointer obtained from the object that it is changing.
        if (type == NAME_EMPLOYEE) name.SetFirst(std::string(name.GetName()).c_str());
        if (parent != 0) name.SetParent(CName(parent, featurePlain));
        EXPECT_EQ(name.Save(), Result::ok);
        return name.GetRecNum();
    }
    // Does nothing if the default address already has a first line. Try makes its change twice,
    // and a second address would show as a difference in the last look.
    static void ShipToSalem(CName& name) {
        Address address;
        if (name.GetDefaultShipToAddress() > 0 && *name.GetDefaultShipTo(0)) return;
        name.SuggestNewShipToAddressNameAndRecNum(address);
        address.SetLine(0, "1 Main St");
        EXPECT_EQ(name.AddShipToAddressAsDefault(address), Result::ok);
    }

  private:
    int m_names = 0;
};

// Ben's change covers company, address, credit, card and shipping address, but not the account
// number that Ann types, so both can be kept.
TEST_F(OvertakenFormTest, OfACustomerAndOfAJob) {
    const auto change = [](CName& name) {
        name.SetCompanyName("Ben's");
        name.SetAddr(1, "2 High St");
        name.SetCreditLimit(Dollars(70));
        name.SetNameOnCard("B. Brown");
        ShipToSalem(name);
    };
    Try<CName>([&] { return AddOf(NAME_CUSTOMER); }, change, NameForm::accountNumberField);
    // The inner AddOf makes the customer, and its number is the parent of the outer one. Both are
    // made in each round, so the rounds share no customer.
    Try<CName>([&] { return AddOf(NAME_CUSTOMER, AddOf(NAME_CUSTOMER)); }, change,
               NameForm::accountNumberField);
}

// The account that Ben chooses exists before any form is opened, so the vendor's record is the one
// thing that is overtaken.
TEST_F(OvertakenFormTest, OfAVendor) {
    const CAccnt rent = Account(ACCNT_EXPENSE, "Ben's rent");
    const auto change = [&](CName& name) {
        name.SetNameOnCheck("Ben's");
        name.SetPrefillAccount1(rent);
        ShipToSalem(name);
    };
    Try<CName>([&] { return AddOf(NAME_VENDOR); }, change, NameForm::accountNumberField);
}

TEST_F(OvertakenFormTest, OfAnotherName) {
    Try<CName>([&] { return AddOf(NAME_OTHER); }, [](CName& name) { name.SetAddr(1, "2 High St"); },
               NameForm::accountNumberField);
}

TEST_F(OvertakenFormTest, OfAnEmployee) {
    const auto change = [](CName& name) {
        name.SetAddr(1, "2 High St");
        name.SetState("OR");
        // DownCast gives the same object as an employee, so the one Save in Try writes the hire
        // date together with the address.
        CPayrollEmployee::DownCast(name).SetHireDate({1, 3, 2020});
    };
    constexpr short employeeId = 1030;
    Try<CName>([&] { return AddOf(NAME_EMPLOYEE); }, change, employeeId);
}

// Three types with two rounds each make six items, which NextName gives six different names.
TEST_F(OvertakenFormTest, OfAnItemThatIsSold) {
    const CAccnt costs = Account(ACCNT_EXPENSE, "Ben's costs");
    for (const ItemTypeType type : {ITEM_SERVICE, ITEM_INVENTORY, ITEM_NON_INVENTORY}) {
        SCOPED_TRACE(type);
        const auto change = [&](CItem& item) {
            item.SetSalesPrice(Dollars(9));
            item.SetLongDesc("Ben's");
            // It has another layout then.
            item.SetIsPassedThru(false);
        };
        // Service and non-inventory items start as passed through, so that Ben's change really
        // turns something off and the open form has to be laid out anew. Inventory items keep the
        // layout that they have.
        const auto buy = [&](CItem& item) {
            if (type == ITEM_INVENTORY) return;
            item.SetIsPassedThru(true);
            item.SetCogsAccnt(costs);
        };
        Try<CItem>([&] { return AddItem(NextName().c_str(), type, buy).GetRecNum(); }, change,
                   ItemForm::nameField);
    }
}

// Both components are added once and shared by all rounds. The item starts with one line and gets
// another above it, so the form has to show a new row and move the old one; LookOf sees this
// through the cells of the table.
TEST_F(OvertakenFormTest, OfAnItemWithLines) {
    const CItem first = AddItem("First"), second = AddItem("Second");
    for (const ItemTypeType type : {ITEM_GROUP, ITEM_ASSEMBLY}) {
        SCOPED_TRACE(type);
        const auto add = [&] {
            return AddItem(NextName().c_str(), type, [&](CItem& item) { SetLines(item, {first}); })
                .GetRecNum();
        };
        Try<CItem>(
            add,
            [&](CItem& item) {
                SetLines(item, {second, first});
            },
            ItemForm::nameField);
    }
}

// Starts with an account of its own, which Ben's change then makes needless: the open form has to
// follow from one way of depositing to the other.
TEST_F(OvertakenFormTest, OfAPaymentItem) {
    const CAccnt till = Account(ACCNT_BANK, "Ben's till");
    const auto toTill = [&](CItem& item) {
        item.SetDepositType(DEPOSIT_TO_ACCOUNT);
        item.SetPostAccnt(till);
    };
    Try<CItem>([&] { return AddItem(NextName().c_str(), ITEM_PAYMENT, toTill).GetRecNum(); },
               [](CItem& item) { item.SetDepositType(DEPOSIT_UNDEPOSITED); }, ItemForm::nameField);
}

// The first attempt to lock finds that Ben has renamed the item: it fails, but loads his record
// into the form. The second starts from that record and gets the lock. No field is typed into, so
// the lock alone has to notice the change.
TEST_F(OvertakenFormTest, StartsAnewAlsoWhenAButtonTakesItsLock) {
    OtherUser ben(path);
    const CItem item = AddItem("Work");
    FormWinTag* form = EdListDoEdit(item);
    ASSERT_TRUE(form);
    ChangeAs(ben, item.GetList(), item.GetRecNum(), "name = 'Labour'");
    auto& edited = static_cast<CItem&>(*EdListGetFormElement(form));
    EXPECT_FALSE(edited.AcquireWriteLockForEditMarkup(form));
    EXPECT_EQ(form->Find(ItemForm::nameField)->GetText(), "Labour");
    EXPECT_TRUE(edited.AcquireWriteLockForEditMarkup(form));
}

// What holds in the form of every list that has one.
class EveryFormTest : public OvertakenFormTest, public testing::WithParamInterface<ListRow> {
  protected:
    // Runs after the constructor of the base class and adds two preferences, so that the lists
    // depending on them can be opened as well.
    EveryFormTest() {
        EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
            preferences.SetActivateCategories(true);
            preferences.SetMultiSite(true);
        }));
    }
    // Some lists ask whether that is meant.
    FormWinTag* Open(int recNum) {
        person.clicks = {"&Yes"};
        // An existing element is opened in its own view, and record 0 asks for a new one in view
        // 0. The result is null for a list without a form, which the callers check.
        return EdListDoEdit(list, recNum ? Get(recNum)->GetView() : 0, recNum);
    }
    // True if OK has closed the form. After a refusal the form is still open, and Save may be
    // called on it again.
    bool Save(FormWinTag* form) {
        person.clicks = {"&Yes"};
        return !form->Click(buttonOK);
    }
    std::unique_ptr<Element> Get(int recNum) const {
        return EdListInstantiateClass(list, recNum, featurePlain);
    }
    // The field in which an element is named, 0 for a list without one.
    short FindNameField(FormWinTag* form, int recNum) const {
        short field = 0;
        const std::string name = Get(recNum)->GetName();
        if (!form) return field;
        form->ForEach([&](FormObjTag& object) {
            if (field == 0 && object.IsUsable() && object.GetText() == name) field = object.id;
        });
        return field;
    }

    EdListTag* const list = EdListTypeToList(GetParam().type);
};

// The tests are named after their lists, so a failure says which list it is about. gtest needs
// these names to be unique and without spaces or punctuation.
INSTANTIATE_TEST_SUITE_P(, EveryFormTest, testing::ValuesIn(EveryList()), [](const auto& row) {
    return std::string(EdListTypeToList(row.param.type)->m_description.name);
});

TEST_P(EveryFormTest, KeepsWhatWasEnteredWhenItCannotBeSaved) {
    const int recNum = AddTo(GetParam().type);
    FormWinTag* form = Open(recNum);
    const short nameField = FindNameField(form, recNum);
    if (nameField == 0) GTEST_SKIP() << "It has no form with a name.";
    ASSERT_EQ(form->Enter(nameField, "New"), Result::ok) << LastMessage();
    const Look entered = LookOf(*form);
    {
        // Commits fail while this object lives. The block ends before the second Save, which
        // therefore goes through with the entry that the form has kept.
        const FailingCommits failing;
        ASSERT_FALSE(Save(form));
    }
    const Look kept = LookOf(*form);
    EXPECT_EQ(OnlyIn(entered, kept), OnlyIn(kept, entered));
    ASSERT_TRUE(Save(form)) << LastMessage();
    EXPECT_STREQ(Get(recNum)->GetName(), "New");
}

TEST_P(EveryFormTest, ShowsWhatAnotherUserHasSavedBeforeItTakesAnything) {
    const int recNum = AddTo(GetParam().type);
    FormWinTag* form = Open(recNum);
    const short nameField = FindNameField(form, recNum);
    if (nameField == 0) GTEST_SKIP() << "It has no form with a name.";
    OtherUser ben(path);
    ChangeAs(ben, list, recNum, "name = 'Ben'");
    // Ben was faster than the first keystroke, so this entry is refused and the form shows his
    // name instead. The next entry starts from his record and may replace it.
    EXPECT_NE(form->Enter(nameField, "New"), Result::ok);
    EXPECT_TRUE(LastMessage().starts_with("This entry has been changed")) << LastMessage();
    EXPECT_EQ(form->Find(nameField)->GetText(), "Ben");
    ASSERT_EQ(form->Enter(nameField, "New"), Result::ok) << LastMessage();
    ASSERT_TRUE(Save(form)) << LastMessage();
    EXPECT_STREQ(Get(recNum)->GetName(), "New");
}

TEST_P(EveryFormTest, TellsOfWhatAnotherUserHasSavedWhoDidNotSeeItsLock) {
    const int recNum = AddTo(GetParam().type);
    FormWinTag* form = Open(recNum);
    const short nameField = FindNameField(form, recNum);
    if (nameField == 0) GTEST_SKIP() << "It has no form with a name.";
    // Ann types before Ben writes, so the form is already being edited when the record changes
    // beneath it. That is why saving, and not typing, is refused here.
    ASSERT_EQ(form->Enter(nameField, "New"), Result::ok) << LastMessage();
    OtherUser ben(path);
    ChangeAs(ben, list, recNum, "name = 'Ben'");
    EXPECT_FALSE(Save(form));
    EXPECT_NE(LastMessage().find("in the meantime"), std::string::npos) << LastMessage();
    EXPECT_STREQ(Get(recNum)->GetName(), "Ben");
    // Its form keeps nothing to compare with, and has to be opened anew.
    if (GetParam().type == EL_VEHICLE) return;
    // The first OK has told of Ben's change. Pressing it again is Ann's answer, and her name
    // replaces his.
    ASSERT_TRUE(Save(form)) << LastMessage();
    EXPECT_STREQ(Get(recNum)->GetName(), "New");
}

TEST_P(EveryFormTest, SaysOfWhatAnotherUserHasDeletedThatItIsGone) {
    const int recNum = AddTo(GetParam().type);
    FormWinTag* form = Open(recNum);
    if (!form) GTEST_SKIP() << "It has no form.";
    if (GetParam().type == EL_PAY_SCHEDULE) GTEST_SKIP() << "Its OK only closes an unchanged one.";
    OtherUser ben(path);
    // The row stays in the table and is only marked as deleted. Nothing has been typed, and still
    // OK must not pass over it in silence.
    ChangeAs(ben, list, recNum, "deleted = 1");
    EXPECT_FALSE(Save(form));
    EXPECT_NE(LastMessage().find("deleted"), std::string::npos) << LastMessage();
}

TEST_P(EveryFormTest, KeepsWhatIsChangedElsewhereInThisProgram) {
    // The other change comes once after the entry in the form and once before it; in both orders
    // the name and the time stamp must survive.
    for (const bool isEnteredFirst : {true, false}) {
        SCOPED_TRACE(isEnteredFirst);
        const int recNum = AddTo(GetParam().type);
        FormWinTag* form = Open(recNum);
        const short nameField = FindNameField(form, recNum);
        if (nameField == 0) GTEST_SKIP() << "It has no form with a name.";
        const std::string name = isEnteredFirst ? "New" : "Old";
        const auto enter = [&] {
            ASSERT_EQ(form->Enter(nameField, name), Result::ok) << LastMessage();
        };
        if (isEnteredFirst) enter();
        const auto other = Get(recNum);
        // The other object was loaded from the stored record and changes nothing but the time
        // stamp, while the form changes nothing but the name.
        ASSERT_EQ(other->SetTimeStamp(77), Result::ok);
        ASSERT_TRUE(other->WriteToDisk()) << Element::LastFailure();
        if (!isEnteredFirst) enter();
        // The form may use the first OK to tell of the other change, so a second one is allowed.
        // It is not pressed if the first has closed the form.
        ASSERT_TRUE(Save(form) || Save(form)) << LastMessage();
        EXPECT_EQ(Get(recNum)->GetName(), name);
        EXPECT_EQ(Get(recNum)->GetTimeStamp(), 77);
    }
}

TEST_F(OvertakenFormTest, ShowsWhereAListWindowHasPutItsElement) {
    EdListTag* list = EdListTypeToList(EL_CLASS);
    const int whole = AddTo(EL_CLASS), part = AddTo(EL_CLASS);
    FormWinTag* form = EdListDoEdit(list, 0, part);
    ASSERT_TRUE(form);
    ASSERT_EQ(form->Enter(ClassForm::nameField, "New"), Result::ok) << LastMessage();
    // The move is saved at once, while the new name exists only in the open form. Both must be in
    // the record in the end.
    ASSERT_TRUE(EdListDoMove(list, 0, part, whole)) << LastMessage();
    {
        // With a commit that fails, OK leaves the form open, so its parent field can still be
        // read.
        const FailingCommits failing;
        ASSERT_TRUE(form->Click(buttonOK));
    }
    EXPECT_EQ(form->Find(ClassForm::parentField)->GetText(), CClass(whole, featurePlain).GetName());
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_EQ(list->GetHeader(part)->GetParent(), whole);
    EXPECT_STREQ(CClass(part, featurePlain).GetName(), "New");
}

TEST_P(EveryFormTest, BecomesThatOfANewElementWithNext) {
    if (GetParam().type == EL_ITEM) GTEST_SKIP() << "The next item starts like the last one.";
    const int recNum = AddTo(GetParam().type);
    FormWinTag* form = Open(0);
    if (!form || !form->Find(buttonNext)) GTEST_SKIP() << "It has no Next.";
    // The look of a form opened for a new element is the measure for the one that Next turns into
    // a new element. That first form is cancelled before the other is opened.
    const Look fresh = LookOf(*form);
    form->Click(buttonCancel);
    form = Open(recNum);
    if (!form || !form->Find(buttonNext)->IsUsable()) GTEST_SKIP() << "It has no Next.";
    person.clicks = {"&Yes"};
    // True, because Next saves the element but leaves the form open for another one.
    ASSERT_TRUE(form->Click(buttonNext)) << LastMessage();
    const Look next = LookOf(*form);
    EXPECT_EQ(OnlyIn(fresh, next), OnlyIn(next, fresh));
}

TEST_P(EveryFormTest, ClosesWithoutAQuestionWhileNothingIsEntered) {
    const int recNum = AddTo(GetParam().type);
    constexpr short mostViews = 20;  // each may give a new element another type
    for (short view = 0; view <= mostViews; ++view) {
        person.clicks = {"&Yes"};
        // Views 0 to 19 each open a new element, and the last round, with view 20, opens the
        // existing one. Views without a form are passed over.
        FormWinTag* form = view < mostViews ? EdListDoEdit(list, view, 0) : Open(recNum);
        if (!form) continue;
        // Only called for its clicks: it turns to every tab, and filling the pages must not count
        // as an entry.
        LookOf(*form);
        EXPECT_EQ(form->Send(formEditStarts), 0);
        EXPECT_FALSE(form->Send(formIsDirty)) << view;
        form->Click(buttonCancel);
    }
}

using FormMessageTest = OvertakenFormTest;

TEST_F(FormMessageTest, ThePaymentTabSaysWhetherCardsAreProtected) {
    constexpr short protectedNote = 1614, unprotectedNote = 1615;
    // View 0 is for all types, and the view of one type is its number plus one, so this opens a
    // new customer.
    FormWinTag* form = EdListDoEdit(GetNameListPtr(), NAME_CUSTOMER + 1, 0);
    ASSERT_TRUE(form);
    form->Click(NameForm::paymentPage);
    for (const bool bypasses : {true, false}) {
        EXPECT_OK(PrefsChange(
            [&](PrefsTag& preferences) { preferences.SetCompanyWillBypassPABP(bypasses); }));
        // The page was already shown when the preference changed, so the form is told again that
        // its tab is shown and sets the two notes anew.
        form->Send(formTabShown, form->Find(NameForm::paymentPage));
        EXPECT_EQ(form->Find(unprotectedNote)->IsShown(), bypasses);
        EXPECT_EQ(form->Find(protectedNote)->IsShown(), !bypasses);
    }
}

using RefusedSetterTest = ItemBooksTest;

TEST_F(RefusedSetterTest, AnAssemblyIsNotSavedWithACostThatItsComponentsNoLongerHave) {
    const CAccnt costs = Account(ACCNT_EXPENSE, "Rebates");
    const auto costing = [&](const char* name, int cost) {
        return AddItem(name, ITEM_SERVICE, [&](CItem& item) {
            item.SetIsPassedThru(true);
            item.SetCogsAccnt(costs);
            item.SetUnitCost(Dollars(cost));
        });
    };
    // The costs are chosen so that the sum changes its sign: the kit costs 5 with Work alone, and
    // 5 - 8 = -3 with both.
    const CItem work = costing("Work", 5), rebate = costing("Rebate", -8);
    const CItem kit = AddItem("Kit", ITEM_ASSEMBLY, [&](CItem& item) {
        item.SetPrefCostOverride(assemblyCostOfComponents);
        SetLines(item, {work});
    });
    ASSERT_EQ(kit.GetUnitCost(), Dollars(5));
    EXPECT_EQ(Change(kit,
                     [&](CItem& item) {
                         SetLines(item, {work, rebate});
                     }),
              ItemResult::wrongSign);
    // Merging Work into Rebate would leave the kit with a cost of -8. The merge is refused as a
    // whole, and the stored kit still names Work.
    EXPECT_TRUE(Result::Failed(Merge(work, rebate)));
    EXPECT_EQ(Stored(kit).GetComponentItem(0), work);
}

}  // namespace
