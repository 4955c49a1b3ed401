// The dialogs around a name: its type, its custom fields, a vendor's bank account.
#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/cfformatmodels.h"
#include "lists/items/el_citem_custom_fields.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/names/el_name_type_change.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/vendor_direct_deposit_form.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_style.h"
#include "platform/entrymill/direct_deposits.h"
#include "platform/entrymill/transactions.h"
#include "platform/eventtally/functions.h"
#include "platform/hostframe/rights.h"
#include "platform/jobclock/time_activities.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "tests/names/names.h"

namespace {

// Tests drive the dialogs around a name as a user would and then check what the file holds. A test
// puts a handler in person.use, calls the function that opens the dialog, and the handler enters
// values and clicks on the form it is given. Messages shown meanwhile are read back with Said and
// LastMessage, and stored results are mostly checked through a fresh Named(...). The fixtures for
// types, custom fields and deposits build on this class and add helpers that wrap this sequence. A
// handler that must not run reports a failure, which is how a dialog that stays shut is tested.
class NameDialogTest : public NamesTest {
  protected:
};

// Refuses the launch of one feature by its number and leaves the status of other launches as it
// was. Tests keep it in a block of its own, around just the call that is to be refused.
struct RefusedLaunch : Approve<ApproveLaunchFeature> {
    explicit RefusedLaunch(int refused) : feature(refused) {}
    void OnApprove(Util::Status& status, const ApproveLaunchFeature* asked) override {
        if (asked->m_feature == feature) status = {Result::fail, "No."};
    }
    const int feature;
};

// The types of names.

class NameTypeTest : public NameDialogTest {
  protected:
    // Saves a name of type Other together with one time activity for it. TypeOf depends on that
    // activity: it reads the first one found, and at(0) would throw if there were none.
    static int AddOther(const char* text, const char* address = "") {
        const auto name = NewName(text, NAME_OTHER);
        name->SetWholeAddr(address);
        EXPECT_EQ(name->Save(), Result::ok);
        TimeActivityDataType activity;
        activity.SetEmployee(*name);
        EXPECT_OK(activity.Write());
        return name->GetRecNum();
    }
    // The type of the name, if its time activity has it too; otherwise -1.
    static int TypeOf(int name) {
        // The activity stores the type of its name as well, so a change of type has to reach both
        // records. Comparing them here lets each check of a type cover the activity too: if the
        // two differ, the answer is -1 and matches no expected type.
        std::vector<int> activities;
        EXPECT_OK(TimeActivityDataType::Find(name, activities));
        TimeActivityDataType activity;
        EXPECT_OK(activity.Read(activities.at(0)));
        return activity.m_nameType == Named(name).GetAbstractType() ? Named(name).GetType() : -1;
    }
    // A column for each row.
    void Change(std::vector<short> marks) {
        // marks[0] goes to the first row, marks[1] to the second, and rows past the end stay
        // unmarked. The tests add their names in alphabetical order, so the order of creation is
        // also the order of the rows.
        person.use = [=](FormWinTag& form) {
            for (int row = 0; row < std::ssize(marks); ++row) {
                form.Find(NameTypeForm::namesTable)->rows->Enter(row, marks[row], 1);
            }
            form.Click(buttonOK);
        };
        DoChangeNameTypes();
    }
};

TEST_F(NameTypeTest, ManyNamesGetTheirTypesAndWhatTheseNeed) {
    using namespace NameTypeForm;
    // Both preferences must be set before the change, as they shape the new employee: the template
    // supplies the 3 allowances, and sorting by last name turns "John Q Smith" into "Smith, John
    // Q".
    ASSERT_OK(PrefsChange([](PrefsTag& preferences) {
        EmpType usual;
        usual.fedAllowances = 3;
        preferences.CopyToEmpTemplate(usual);
        preferences.SetSortEmpByLastName(true);
    }));
    // The first address line differs from the name on purpose. "Acme Inc." as the name on the
    // check can then have come from the address and not from "Acme".
    const int acme = AddOther("Acme", "Acme Inc.\n1 Elm St"), bolt = AddOther("Bolt");
    const int john = AddOther("John Q Smith", "John\n2 Oak St\nAustin, TX 78701");
    const int zed = AddOther("Zed");
    // Three marks for four names: Zed's row gets none, so Zed has to stay an Other name.
    Change({customerColumn, vendorColumn, employeeColumn});
    EXPECT_EQ(LastMessage(), "");
    // Reopening comes before the checks so that they rest on what was saved.
    Reopen();
    EXPECT_EQ((std::vector{TypeOf(acme), TypeOf(bolt), TypeOf(john), TypeOf(zed)}),
              (std::vector<int>{NAME_CUSTOMER, NAME_VENDOR, NAME_EMPLOYEE, NAME_OTHER}));
    EXPECT_STREQ(Named(acme).GetNameOnCheck(), "Acme Inc.");
    const CName employee = Named(john);
    EXPECT_STREQ(employee.GetName(), "Smith, John Q");
    EXPECT_STREQ(employee.GetLast(), "Smith");
    EXPECT_STREQ(employee.GetInitials(), "JQS");
    EXPECT_STREQ(employee.GetListCity(), "Austin");
    EXPECT_EQ(CPayrollEmployee::DownCast(employee).GetHireDate(), Today());
    EXPECT_EQ(CPayrollEmployee::DownCast(employee).Payroll().fedAllowances, 3);
}

TEST_F(NameTypeTest, TimeActivitiesFollowFromWhateverTypeANameHad) {
    const int lee = AddOther("Lee");
    // The second pass starts from the vendor that the first one made, so the activity must follow
    // from Other to vendor and then from vendor to employee. This goes through SetType and Save,
    // without the dialog.
    for (const NameTypeType type : {NAME_VENDOR, NAME_EMPLOYEE}) {
        CName name = Named(lee);
        name.SetLast("Lee");
        ASSERT_EQ(name.SetType(type), Result::ok);
        ASSERT_EQ(name.Save(), Result::ok);
        EXPECT_EQ(TypeOf(lee), type);
    }
}

TEST_F(NameTypeTest, NeedsTheApprovalAndNoFormOfAnOtherName) {
    const int acme = AddOther("Acme");
    {
        // The refused launch has to end quietly: the check after this block expects no message.
        const RefusedLaunch refusal(1005);
        Change({NameTypeForm::vendorColumn});
    }
    // An open form of an Other name blocks the change with a message. Once the form is closed, the
    // same call goes through, which shows that the form was the obstacle.
    FormWinTag* form = EdListDoEdit(GetNameListPtr(), NAME_OTHER + 1, acme);
    EXPECT_EQ(LastMessage(), "");
    Change({NameTypeForm::vendorColumn});
    EXPECT_NE(LastMessage(), "");
    EXPECT_EQ(TypeOf(acme), NAME_OTHER);
    FormWinClose(form, saveNothing, 0);
    Change({NameTypeForm::vendorColumn});
    EXPECT_EQ(TypeOf(acme), NAME_VENDOR);
}

TEST_F(NameTypeTest, ANameThatWouldBeThereTwiceIsLeftAlone) {
    AddName("Ann Lee");
    const int lee = AddOther("Mrs. Lee"), zed = AddOther("Zed");
    CName parts = Named(lee);
    // An employee's name is put together from its parts, so "Mrs. Lee" would become "Ann Lee", the
    // name of the customer added above. The clash shows up only during the change, not in the
    // names as they are listed.
    parts.SetFirst("Ann");
    parts.SetLast("Lee");
    ASSERT_EQ(parts.Save(), Result::ok);
    Change({NameTypeForm::employeeColumn, NameTypeForm::vendorColumn});
    // A name that is refused is skipped with a message, and the rows after it are still changed:
    // Zed becomes a vendor. A failure of the database, in contrast, undoes the whole run.
    EXPECT_TRUE(Said("\"Ann Lee\" is already in the Customer")) << LastMessage();
    EXPECT_EQ(TypeOf(lee), NAME_OTHER);
    EXPECT_STREQ(Named(lee).GetName(), "Mrs. Lee");
    EXPECT_EQ(TypeOf(zed), NAME_VENDOR);
}

TEST_F(NameTypeTest, ASalesRepIsNoCustomerAndACustomerHasNoBillingRateLevel) {
    const int acme = AddOther("Acme"), bolt = AddOther("Bolt");
    CBillingRateLevel level(newRecNum, featurePlain);
    level.SetName("Day", {});
    ASSERT_TRUE(level.WriteToDisk()) << CName::LastFailure();
    CName billed = Named(acme);
    // Acme gets a billing rate level and Bolt a sales rep, so that one run of the dialog meets
    // both cases: what a customer must drop, and what keeps a name from becoming a customer.
    billed.SetBillingRateLevel(level);
    ASSERT_EQ(billed.Save(), Result::ok);
    CSalesRep rep(newRecNum, featurePlain);
    rep.SetName("B", {});
    rep.SetAssociatedName(Named(bolt), {});
    ASSERT_EQ(rep.Save(), Result::ok) << CName::LastFailure();

    Change({NameTypeForm::customerColumn, NameTypeForm::customerColumn});
    EXPECT_TRUE(Said("\"Bolt\" is a sales rep")) << LastMessage();
    EXPECT_EQ(TypeOf(bolt), NAME_OTHER);
    EXPECT_EQ(TypeOf(acme), NAME_CUSTOMER);
    // The level can be deleted only when no name uses it any more, so success here shows that Acme
    // let go of it on becoming a customer.
    EXPECT_TRUE(level.DeleteElement()) << CName::LastFailure();

    // The rule about sales reps belongs to saving and not to the dialog: the same change made in
    // code fails in Save.
    CName byCode = Named(bolt);
    byCode.SetType(NAME_CUSTOMER);
    EXPECT_TRUE(Result::Failed(byCode.Save()));
    EXPECT_TRUE(CName::LastFailure().find("is a sales rep") != std::string::npos);
}

TEST_F(NameTypeTest, AFailureChangesNoneAndAStopKeepsThoseThatAreDone) {
    const int acme = AddOther("Acme"), bolt = AddOther("Bolt");
    const std::vector<short> both(2, NameTypeForm::vendorColumn);
    // Makes the change fail at Bolt, the second name, when its time activity is written. The
    // trigger is created after AddOther, whose own activity for Bolt it would otherwise reject.
    ASSERT_OK(
        Db().Execute("CREATE TEMP TRIGGER broken BEFORE INSERT ON time_activities WHEN "
                     "NEW.name_id = " +
                     std::to_string(bolt) + " BEGIN SELECT RAISE(ABORT, 'broken'); END"));
    Change(both);
    EXPECT_NE(LastMessage(), "");
    // Acme comes before Bolt, yet it is an Other name again: a failure rolls back the names
    // already changed in the same run.
    EXPECT_EQ(TypeOf(acme), NAME_OTHER);
    EXPECT_EQ(TypeOf(bolt), NAME_OTHER);

    ASSERT_OK(Db().Execute("DROP TRIGGER broken"));
    // Returning false stops the work. Reports with done below 2, and calls without a report, let
    // it go on; at 2 it stops, with Acme changed and Bolt not. Unlike after a failure, Acme keeps
    // its new type.
    person.watch = [](const ScreenProgress* work) { return !work || work->done < 2; };
    Change(both);
    EXPECT_EQ(TypeOf(acme), NAME_VENDOR);
    EXPECT_EQ(TypeOf(bolt), NAME_OTHER);
}

TEST_F(NameTypeTest, ARowHasOneMarkAndOnlyOKChangesAnything) {
    using namespace NameTypeForm;
    const int acme = AddOther("Acme");
    // With this rule an employee needs a social security number. Acme has none, so marking it as
    // an employee must be refused.
    ASSERT_OK(PayrollServiceRules::Change([](auto& rules) { rules.needsSSN = true; }));
    person.use = [&](FormWinTag& form) {
        TeskTableTag& table = *form.Find(namesTable)->rows;
        // Gives the marks of the current row as one character per column, from customer to no
        // change; "-x--" means vendor. Each object is refreshed before it is read, so that its
        // value is that of the row.
        const auto marked = [&] {
            std::string columns;
            for (short column = customerColumn; column <= noChangeColumn; ++column) {
                FormWinRefreshObj(&table, column);
                columns += table.Find(column)->value == FormValue(1) ? "x" : "-";
            }
            return columns;
        };
        // The vendor mark replaces the customer mark. Entering 0 in the marked column does not
        // clear it, and the refused employee mark leaves it in place, so "-x--" remains after all
        // four entries.
        table.Enter(0, customerColumn, 1);
        table.Enter(0, vendorColumn, 1);
        table.Enter(0, vendorColumn, 0);
        table.Enter(0, employeeColumn, 1);
        EXPECT_TRUE(Said("payroll service"));
        EXPECT_EQ(marked(), "-x--");
        // Click answers whether the form is still open, which it must be after a reset. The row is
        // then selected again for marked() to read.
        EXPECT_TRUE(form.Click(resetButton) && table.Select(0));
        EXPECT_EQ(marked(), "---x");
        // Leaves a mark standing when the form is cancelled, so that the check below shows that
        // cancelling discards it.
        table.Enter(0, customerColumn, 1);
        form.Click(buttonCancel);
    };
    DoChangeNameTypes();
    EXPECT_EQ(TypeOf(acme), NAME_OTHER);

    // With a second user in the file the dialog must not open at all, so the handler's only job is
    // to fail the test if it runs.
    const OtherUser ben(path);
    person.use = [](FormWinTag&) { ADD_FAILURE() << "needs the file alone"; };
    DoChangeNameTypes();
}

TEST_F(NameTypeTest, TheQuestionOffersOnlyTypesThatFit) {
    const auto [home, foreign] = UseCurrencies();
    // In clicked, -1 means that OK is clicked without choosing, which accepts the proposal. An
    // answer that differs from the button clicked means that this type was not on offer: with a
    // foreign currency, neither the proposed employee nor the clicked Other is taken, and the
    // answer is vendor.
    const struct {
        short view;
        NameTypeChoice proposed;
        int clicked, answer;
    } cases[] = {{0, {-1, &home}, -1, NAME_CUSTOMER},
                 {0, {NAME_EMPLOYEE, &home}, -1, NAME_EMPLOYEE},
                 {0, {NAME_NONE}, NAME_OTHER, NAME_OTHER},
                 {0, {NAME_EMPLOYEE, &foreign}, NAME_OTHER, NAME_VENDOR},
                 {6, {NAME_CUSTOMER}, NAME_CUSTOMER, NAME_VENDOR}};
    for (const auto& each : cases) {
        person.use = [&](FormWinTag& form) {
            // The buttons of the types follow each other in the order of the type values, so
            // adding the type to firstType finds its button.
            if (each.clicked >= 0) form.Click(NameTypeForm::firstType + each.clicked);
            form.Click(buttonOK);
        };
        EXPECT_EQ(NameChangeTypeDialog(nullptr, each.view, each.proposed, true), each.answer);
    }
    person.use = [](FormWinTag& form) { form.Click(buttonCancel); };
    // Cancelling answers 65535, which is no type, so callers can tell it from a choice.
    EXPECT_EQ(NameChangeTypeDialog(nullptr, 0, {}, false), 65535);
}

// Custom fields.

class NameCustomFieldTest : public NameDialogTest {
  protected:
    // Open leaves its forms open, so they are closed here without saving, the newest first. A
    // derived destructor runs before those of its bases, so the base fixture still exists at this
    // point.
    ~NameCustomFieldTest() override {
        while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    }
    static FormWinTag& Open(int recNum) {
        return *EdListDoEdit(GetNameListPtr(), Named(recNum).GetView(), recNum);
    }
    // Opens the definitions from a name's form, lets work fill in the table and expects OK to
    // close the dialog. The result is read back afterwards and not taken from the table. If the
    // dialog does not open, work never runs and the definitions come back as they are stored.
    CustNameFieldEditTag Define(FormWinTag& from, const std::function<void(TeskTableTag&)>& work) {
        person.use = [&](FormWinTag& form) {
            work(*form.Find(NameCustomForm::definitionsTable)->rows);
            EXPECT_FALSE(form.Click(buttonOK));
        };
        LaunchDefineCustomFields(&from);
        CustNameFieldEditTag all;
        GetCustomNameFields(&all);
        return all;
    }
};

TEST_F(NameCustomFieldTest, AreDefinedAndFilledInFromANamesForm) {
    using namespace NameCustomForm;
    constexpr int wholeNumber = 2100;
    const int vic = AddName("Vic", NAME_VENDOR);
    // The vendor's form stays open while the fields are defined, and its table of values has to
    // pick up the new rows without being opened again.
    FormWinTag& form = Open(vic);
    TeskTableTag& values = *form.Find(NameForm::customFieldTable)->rows;
    EXPECT_EQ(values.GetRowCount(), 0);
    Define(form, [&](TeskTableTag& table) {
        // A row that is marked as used but has no label keeps the dialog open on OK. The label
        // entered next, " Bays ", is stored without its spaces.
        table.Enter(3, vendorsColumn, 1);
        EXPECT_TRUE(table.window.Click(buttonOK)) << "a field that is used needs a label";
        table.Enter(3, labelColumn, " Bays ");
        table.Enter(3, formatColumn, wholeNumber);
        table.Enter(3, inListColumn, 1);
        // Region is for customers, so it must not show up among the values of this vendor.
        table.Enter(5, labelColumn, "Region");
        table.Enter(5, customersColumn, 1);
        table.Enter(9, labelColumn, "Route");
        table.Enter(9, vendorsColumn, 1);
        // More than the page has room for.
        for (int row = 10; row < 16; ++row) {
            table.Enter(row, labelColumn, "Field " + std::to_string(row));
            table.Enter(row, vendorsColumn, 1);
        }
    });
    form.Click(NameForm::vendorMorePage);
    // Bays, Route and the six fields of rows 10 to 15 make 8; Region is left out.
    ASSERT_EQ(values.GetRowCount(), 8);
    EXPECT_EQ(values.GetCell(0, valueLabelColumn) + values.GetCell(1, valueLabelColumn),
              "BaysRoute");
    // Cleared so that the count below covers just the refused entry, which must give one message
    // and not two.
    person.messages.clear();
    EXPECT_TRUE(Result::Failed(values.Enter(0, valueColumn, "many")));
    EXPECT_EQ(person.messages.size(), 1u);
    EXPECT_TRUE(Said("whole number")) << LastMessage();
    EXPECT_EQ(values.Enter(0, valueColumn, "12"), Result::ok);
    EXPECT_EQ(values.Enter(1, valueColumn, "North"), Result::ok);
    // Bays is required in the list, so a value once entered cannot be emptied. The refused entry
    // leaves "12" in the cell.
    EXPECT_TRUE(Result::Failed(values.Enter(0, valueColumn, "")));
    EXPECT_EQ(values.GetCell(0, valueColumn), "12");
    EXPECT_FALSE(form.Click(buttonOK));
    // Rows of the value table are numbered without gaps, while the data keep the index of the
    // definition: row 0 is field 3 and row 1 is field 9.
    EXPECT_STREQ(Named(vic).GetCustFieldData(3), "12");
    EXPECT_STREQ(Named(vic).GetCustFieldData(9), "North");
}

TEST_F(NameCustomFieldTest, TheDefinitionsKeepTheirRules) {
    using namespace NameCustomForm;
    // Labels of names and items must differ from each other too, whatever their case. This item
    // label is what makes "weight" fail below.
    CustItemFieldDfnTag ofItems;
    std::strcpy(ofItems.fields[0].label, "Weight");
    ASSERT_OK(SaveCustomItemFields(&ofItems));
    CCustomStyle order(featurePlain);
    ELStyleGetDefaultForView(&order, TVIEW_PURCHORD, styleFollowsPreferences);
    const std::unique_ptr<CFormStyle> layout(StyleNew(order.GetStyleView(), order, featurePlain));
    ASSERT_TRUE(ReadOwnLayout(*layout, order));
    // A purchase order layout now prints the first custom field of names, which is why the vendor
    // mark of row 0 cannot be taken away later.
    layout->GetFieldManager()->m_fields.push_back({STYLE_FIRST_NAME_CUSTOM, StyleField::head});
    ASSERT_EQ(layout->Save(), Result::ok);

    const std::string longLabel(40, 'x');
    const auto all = Define(Open(AddName("Cora")), [&](TeskTableTag& table) {
        // Thirteen fields are marked for customers, one more than the limit of 12. The mark of row
        // 12 is refused while its label stays, so row 12 is a field that nobody uses, as the next
        // entry needs.
        for (int row = 0; row < 13; ++row) {
            table.Enter(row, labelColumn, "Field " + std::to_string(row));
            table.Enter(row, customersColumn, 1);
        }
        EXPECT_TRUE(Said("Customers can have at most 12"));
        table.Enter(12, inListColumn, 1);
        EXPECT_TRUE(Said("only where it is used"));
        EXPECT_TRUE(Result::Failed(table.Enter(13, labelColumn, "FIELD 2")));
        EXPECT_TRUE(Result::Failed(table.Enter(13, labelColumn, "weight")));
        EXPECT_TRUE(Said("of items"));
        // Labels are cut to 31 characters, so this one is stored as 31 of its 40. The next has 41
        // and differs only in the last, which makes it the same label after cutting and therefore
        // a duplicate.
        table.Enter(13, labelColumn, longLabel);
        EXPECT_TRUE(Result::Failed(table.Enter(14, labelColumn, longLabel + "y")));
        table.Enter(0, vendorsColumn, 1);
        table.Enter(0, vendorsColumn, 0);
        EXPECT_TRUE(Said("purchase forms"));
        // Rows 1 and 2 are both required in transactions, but row 1 then loses its only use. Its
        // requirement must go with it, while row 2 keeps its own.
        table.Enter(1, inTransactionsColumn, 1);
        table.Enter(2, inTransactionsColumn, 1);
        table.Enter(1, customersColumn, 0);
    });
    EXPECT_TRUE(all.fields[11].customers && all.fields[0].vendors);
    EXPECT_FALSE(all.fields[12].customers || all.fields[12].dataType.GetListRequire());
    EXPECT_EQ(all.fields[13].label, longLabel.substr(0, 31));
    EXPECT_FALSE(all.fields[1].dataType.GetTxnRequire());
    EXPECT_TRUE(all.fields[2].dataType.GetTxnRequire());

    // Passing null is answered by a failed check on this parameter and a failed status. The check
    // has to be announced first because here it is expected.
    failedChecks.Expect("pCNEdit");
    EXPECT_TRUE(SaveCustomNameFields(nullptr).Failed());
}

TEST_F(NameCustomFieldTest, ARemovedFieldTakesItsValuesAlong) {
    using namespace NameCustomForm;
    // Cora has the values, but the definitions are changed from Ann's form, so the changes must
    // reach names other than the one on screen.
    const int cora = AddName("Cora");
    FormWinTag& form = Open(AddName("Ann"));
    Define(form, [](TeskTableTag& table) {
        for (const int row : {0, 1}) {
            table.Enter(row, labelColumn, row == 0 ? "Gate code" : "Floor");
            table.Enter(row, customersColumn, 1);
            table.Enter(row, inListColumn, 1);
        }
    });
    CName name = Named(cora);
    EXPECT_EQ(name.SetCustFieldData(0, "4711"), Result::ok);
    EXPECT_EQ(name.SetCustFieldData(1, "2"), Result::ok);
    ASSERT_EQ(name.Save(), Result::ok);
    // Somebody edits her meanwhile.
    FormWinTag& edited = Open(cora);
    EXPECT_EQ(edited.Enter(NameForm::companyField, "Cora's"), Result::ok);
    // The cases build on each other: the third starts from the label that the second left. No
    // keeps label and values. Yes followed by the same label, even in another case, keeps the
    // values as well, and only a different label loses them.
    const struct {
        const char *answer, *label, *value;
    } cases[] = {{"&No", "Gate code", "4711"},
                 {"&Yes", "gate code", "4711"},  // it was emptied by mistake
                 {"&Yes", "Favorite cake", ""}};
    for (const auto& [answer, label, value] : cases) {
        SCOPED_TRACE(label);
        const auto all = Define(form, [&](TeskTableTag& table) {
            person.clicks = {answer};
            table.Enter(0, labelColumn, "");
            EXPECT_TRUE(Said("will be deleted with it"));
            // The question has been asked by now. Clearing the messages lets the last check show
            // that entering a new label asks nothing more.
            person.messages.clear();
            // Nothing is left to ask about.
            if (table.GetCell(0, labelColumn).empty()) table.Enter(0, labelColumn, label);
            EXPECT_TRUE(person.messages.empty());
        });
        EXPECT_STREQ(all.fields[0].label, label);
        // The requirement belongs to the row and outlasts the emptied label, even when a new label
        // takes its place.
        EXPECT_TRUE(all.fields[0].dataType.GetListRequire());
        EXPECT_STREQ(Named(cora).GetCustFieldData(0), value);
        EXPECT_STREQ(Named(cora).GetCustFieldData(1), "2");
    }
    // This form was opened while "4711" was still stored. Saving it must write the new company
    // name without bringing back the value deleted since.
    EXPECT_FALSE(edited.Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(Named(cora).GetCompanyName(), "Cora's");
    EXPECT_STREQ(Named(cora).GetCustFieldData(0), "");
}

TEST_F(NameCustomFieldTest, NothingIsEnteredThatALockWouldLose) {
    const int cora = AddName("Cora");
    FormWinTag& form = Open(cora);
    {
        // Neither a refused launch nor another user's lock on a name may let the dialog open. Both
        // handlers fail the test if they run, so nothing can be typed that could not be saved.
        const RefusedLaunch refusal(1006);
        Define(form, [](TeskTableTag&) { ADD_FAILURE(); });
    }
    OtherUser ben(path);
    // Ben locks a single name for writing, which is enough to keep the definitions shut, and the
    // message tells who holds it.
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, cora}, nullptr));
    Define(form, [](TeskTableTag&) { ADD_FAILURE(); });
    EXPECT_TRUE(Said("Ben")) << LastMessage();
}

// A vendor's bank account.

class VendorDepositTest : public NameDialogTest, private TrackingServiceInterface {
  protected:
    // Both pass the checksum of routing numbers, with weights 3, 7 and 1 and a sum divisible by
    // ten: 123456780 gives 36 + 105 + 9 = 150. The form test also enters 123456789, which gives
    // 159 and is asked for again.
    static constexpr char routing[] = "123456780", otherRouting[] = "876543212";

    VendorDepositTest() { SetTrackingService(this); }
    ~VendorDepositTest() override { SetTrackingService(nullptr); }

    // Answers the account as the file has it afterwards.
    VendorDirectDepositAccount Edit(const std::function<void(FormWinTag&)>& work) {
        // The dialog edits this copy, and the caller has to save it. The answer comes from a name
        // read anew, so it shows what was stored.
        CName vendor = Named(vic);
        person.use = work;
        EditVendorDirectDeposit(&vendor);
        EXPECT_EQ(vendor.Save(), Result::ok);
        return *Named(vic).GetVendorDirDepAccountDataPtr();
    }
    // Puts an account in place without the form. The assignment resets the members not listed,
    // such as sendConfirmation. The account is written through a pointer, so the vendor is then
    // told of the update before it is saved.
    void Store(const char* number) {
        CName vendor = Named(vic);
        VendorDirectDepositAccount& account = *vendor.GetVendorDirDepAccountDataPtr();
        account = {.useDirectDeposit = true, .paymentKey = 7, .accountType = account.savings};
        std::strcpy(account.bankName, "First");
        std::strcpy(account.routingNumber, routing);
        std::strcpy(account.accountNumber, number);
        vendor.SetVendorDirDepAccountInfoUpdated();
        ASSERT_EQ(vendor.Save(), Result::ok);
    }

    // Members are set up after the base classes and before the constructor's body, so the base
    // fixture is ready for AddName, and events exists before the service is registered.
    const int vic = AddName("Vic", NAME_VENDOR);
    std::string events;

  private:
    bool IsEventEnabled(int) override { return true; }
    unsigned long GetTrackingId() override { return 1; }
    void LogEvent(int event, const char* text, int) override {
        // Texts are joined without a separator, so a comparison with one whole text also fails if
        // the event was logged twice.
        if (event == 238) events += text;
    }
};

TEST_F(VendorDepositTest, TheFormLeadsThroughWhatIsMissing) {
    using namespace DirectDepositForm;
    const auto account = Edit([&](FormWinTag& form) {
        EXPECT_EQ(form.Find(useBox)->caption, "&Use Direct Deposit for:  Vic");
        EXPECT_FALSE(form.Find(bankField)->IsUsable());
        form.Click(useBox);
        // The email address is needed just for confirmations, so its field stays unusable until
        // that box is ticked too.
        EXPECT_FALSE(form.Find(emailField)->IsUsable());
        form.Click(confirmationBox);
        // Each OK is refused and moves the focus to the first field that is missing or wrong. The
        // routing and account fields come up twice, as 123456789 and the blanks can be entered but
        // do not satisfy OK. "12 34" is accepted and stored as "1234".
        const std::pair<short, FormValue> steps[] = {
            {bankField, "First"},           {routingField, "123456789"}, {routingField, routing},
            {accountField, "   "},          {accountField, "12 34"},     {typeField, 2},
            {emailField, "vic@example.com"}};
        for (const auto& [object, value] : steps) {
            ASSERT_TRUE(form.Click(buttonOK));
            EXPECT_EQ(form.focus, object);
            EXPECT_EQ(form.Enter(object, value), Result::ok);
        }
        EXPECT_FALSE(form.Click(buttonOK));
    });
    EXPECT_TRUE(account.useDirectDeposit && account.sendConfirmation);
    EXPECT_STREQ(account.accountNumber, "1234");
    EXPECT_EQ(account.accountType, account.savings);
    EXPECT_STREQ(Named(vic).GetEmail(), "vic@example.com");
    EXPECT_EQ(events, "Event=Payroll_DD_BankChange_New, Type=VENDOR");

    // The emptied address and the cleared box are discarded on Cancel, although Edit saves the
    // vendor afterwards: account and address stay as they were.
    EXPECT_EQ(account, Edit([](FormWinTag& form) {
                  form.Enter(emailField, "");
                  form.Click(useBox);
                  EXPECT_FALSE(form.Find(emailField)->IsUsable());
                  form.Click(buttonCancel);
              }));
    EXPECT_STREQ(Named(vic).GetEmail(), "vic@example.com");
}

TEST_F(VendorDepositTest, OnlyOtherBankDataNeedTheServicesApproval) {
    using namespace DirectDepositForm;
    const std::string longest(28, '7');
    Store(longest.c_str());
    const auto account = Edit([&](FormWinTag& form) {
        // Keeps the payroll service busy until the handler ends, so an approval cannot be had.
        // Another routing number then keeps the form open, whereas the confirmation and the
        // address can still be saved.
        const PayrollService::Download busy;
        form.Enter(routingField, otherRouting);
        EXPECT_TRUE(form.Click(buttonOK));
        // The attempt is logged even though OK was refused. Taking the text out leaves events
        // empty, so the later check shows that going back to the old number logs nothing.
        EXPECT_EQ(std::exchange(events, ""), "Event=Payroll_DD_BankChange_Edited, Type=VENDOR");
        form.Enter(routingField, routing);
        form.Click(confirmationBox);
        form.Enter(emailField, "vic@example.com");
        EXPECT_FALSE(form.Click(buttonOK));
    });
    EXPECT_EQ(events, "");
    EXPECT_TRUE(account.sendConfirmation);
    EXPECT_EQ(account.accountNumber, longest);
}

TEST_F(VendorDepositTest, PendingDepositsAreThoseToThisAccountThatArentPaid) {
    Store("1");
    // The last number of a deposit is matched with the paymentKey 7 that Store sets, so the one
    // with 8 belongs to another account. The leading 0 is replaced by the record number once the
    // payment is saved.
    const struct {
        TViewType view;
        DirectDeposit deposit;
        bool isPending;
    } cases[] = {{TVIEW_CHECK, {0, DirectDeposit::toBeSent, true, 7}, true},
                 {TVIEW_BILLPMTCHECK, {0, DirectDeposit::sent, true, 7}, true},
                 {TVIEW_CHECK, {0, DirectDeposit::paid, true, 7}, false},
                 {TVIEW_CHECK, {0, DirectDeposit::sent, false, 7}, false},
                 {TVIEW_CHECK, {0, DirectDeposit::sent, true, 8}, false}};
    int changes = 0;
    // The bindings are copies, so the transaction number can be filled in although the cases are
    // constant.
    for (auto [view, deposit, isPending] : cases) {
        MasterType payment;
        payment.SetViewType(view);
        ASSERT_OK(payment.Save());
        deposit.transaction = payment.GetRecNum();
        ASSERT_OK(deposit.Save());
        person.messages.clear();
        Edit([&](FormWinTag& form) {
            // The number changes in each pass, 100, 101 and so on, because the question of pending
            // deposits comes up when the account changes. The message is a warning only: OK still
            // closes the form.
            form.Enter(DirectDepositForm::accountField, std::to_string(100 + changes++));
            EXPECT_FALSE(form.Click(buttonOK));
        });
        EXPECT_EQ(Said("still pending"), isPending) << changes;
        // Removes the payment so that a pending deposit of one case cannot trigger the message in
        // the next.
        ASSERT_OK(payment.Delete());
    }
}

}  // namespace
