// Sales reps: the initials that stand for a name, and how they follow it.
#include <cstring>

#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_name.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/small/el_csrep.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// A sales rep is a set of initials that points to a vendor, an employee or another name, and these
// tests follow the pair through its life. They begin with splitting a name and making initials, go
// on to the checks on saving and in the form, and then change, merge, delete, purge and lose the
// name to see what becomes of the rep. A change is made on one object and read through a new one,
// since the rep is updated by listeners and not by the object at hand.
class SalesRepTest : public ListTest {
  protected:
    // The default is an employee, a type that can be a sales rep. The type is set before the save,
    // because Save may create a rep for a new employee.
    static int AddName(const char* text, NameTypeType type = NAME_EMPLOYEE) {
        CName name(0, featurePlain);
        name.SetName(text, CBFunctor0());
        name.SetType(type);
        name.SetLast(text);
        CNameEditStateType state(name);
        EXPECT_EQ(name.Save(nullptr, 0, &state), Result::ok) << text;
        return name.GetRecNum();
    }
    // The name is given by its record number and must exist already. A failure is reported with
    // the initials but doesn't end the test.
    static int AddRep(const char* initials, int name) {
        CSalesRep rep(0, featurePlain);
        EXPECT_TRUE(CreateSalesRep(&rep, initials, CName(name, featurePlain))) << initials;
        return rep.GetRecNum();
    }
};

TEST(PersonNames, AreTakenApart) {
    // After a comma come the first names, unless what follows is "Jr." with its dot, which stays
    // with the last name. A single letter in second place becomes the middle name, while a longer
    // word such as Quincy or Philippe stays with the first. A single word is a last name. In the
    // last row double spaces shrink to one up to G and are kept after it.
    const struct {
        const char *full, *first, *middle, *last;
    } cases[] = {
        {"John Q Public", "John", "Q", "Public"},
        {"Public, John Q", "John", "Q", "Public"},
        {"John Quincy Adams Smith", "John Quincy", "", "Adams Smith"},
        {"Tremblay, Jean Philippe", "Jean Philippe", "", "Tremblay"},
        {"Dr. John Smith", "Dr. John", "", "Smith"},
        {"John Smith, Jr.", "John", "", "Smith, Jr."},
        {"Dr. Smith, Jr.", "Dr.", "", "Smith, Jr."},
        {"Smith, Jr", "Smith,", "", "Jr"},
        {"Smith, J. R.", "J. R.", "", "Smith"},
        {"Plumbing", "", "", "Plumbing"},
        {"", "", "", ""},
        {"A  B  C  D  E  F  G  H  I", "A", "B", "C D E F G  H  I"},
    };
    for (const auto& c : cases) {
        // The sizes leave room for 25, 5 and 25 characters and the closing zero.
        char first[26], middle[6], last[26];
        NameSplit(c.full, first, middle, last);
        EXPECT_STREQ(first, c.first) << c.full;
        EXPECT_STREQ(middle, c.middle) << c.full;
        EXPECT_STREQ(last, c.last) << c.full;
    }
}

TEST_F(SalesRepTest, InitialsComeFromTheName) {
    char initials[6];
    // The initials go by first and last name and not by the order in the text, so "Public, John"
    // gives JP.
    EXPECT_TRUE(MakeRepInitialsFromName(initials, "Public, John", repInitialsPlain));
    EXPECT_STREQ(initials, "JP");
    EXPECT_FALSE(MakeRepInitialsFromName(initials, "", repInitialsPlain));
    // A failure clears the buffer, so the JP of the call before can't be taken for an answer.
    EXPECT_STREQ(initials, "");

    const std::string name = "John Q Public";
    // The pass with -1 stands for the initials without a number. After it come JQP0 to JQP99, so
    // 101 reps are made in all.
    for (int i = -1; i < 100; ++i) {
        ASSERT_TRUE(MakeRepInitialsFromName(initials, name.c_str(), repInitialsUnique));
        EXPECT_EQ(initials, i < 0 ? "JQP" : "JQP" + std::to_string(i));
        CSalesRep rep(newRecNum, featurePlain);
        rep.SetInitials(initials);
        // WriteToDisk stores the rep as it is. Save would refuse it, as it has no name.
        ASSERT_TRUE(rep.WriteToDisk());
    }
    // JQP99 already fills the five characters. A third digit has no room, so the search gives up
    // instead of cutting the initials short.
    EXPECT_FALSE(MakeRepInitialsFromName(initials, name.c_str(), repInitialsUnique));
    EXPECT_STREQ(initials, "");
}

TEST_F(SalesRepTest, StandForOneNameEach) {
    const int ann = AddName("Ann Bee"), ben = AddName("Ben Cox", NAME_VENDOR);
    const int customer = AddName("Cem Dorn", NAME_CUSTOMER);
    AddRep("AB", ann);
    // The focus is the field that the user should correct: 1901 holds the name and 1902 the
    // initials. "ab" clashes with the saved AB because case is ignored, and " BC" is accepted and
    // loses its leading space, as the list shows further down.
    const struct {
        const char* initials;
        int name;
        ResultCode result;
        short focus;
    } cases[] = {
        {"XY", 0, SalesRepResult::noName, 1901},
        {"", ben, ListResult::nameEmpty, 1902},
        {"XY", ann, SalesRepResult::nameHasRep, 1901},
        {"ab", ben, ListResult::nameExists, 1902},
        {" BC", ben, Result::ok, 0},
    };
    for (const auto& c : cases) {
        CSalesRep rep(0, featurePlain);
        rep.SetInitials(c.initials);
        rep.SetAssociatedName(CName(c.name, featurePlain), CBFunctor0());
        EXPECT_EQ(rep.Save(), c.result) << c.initials;
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        // Only a failure has a text and a field to go to. For the good row the focus stays at 0.
        if (Result::Failed(c.result)) {
            EXPECT_TRUE(rep.GetErrorStringForResult(c.result, text, help, focus));
            EXPECT_NE(text[0], 0) << c.initials;
        }
        EXPECT_EQ(focus, c.focus) << c.initials;
    }
    // A customer is refused as soon as the name is set, without waiting for Save.
    CSalesRep rep(0, featurePlain);
    EXPECT_EQ(rep.SetAssociatedName(CName(customer, featurePlain), CBFunctor0()),
              SalesRepResult::wrongType);
    EXPECT_EQ(Names(GetSalesRepListPtr()), "AB BC");

    // Initials that exist already lead to the rep who has them. The name passed in is then
    // ignored: the call asks for Ann and gets the rep of Ben.
    EXPECT_TRUE(CreateSalesRep(&rep, "BC", CName(ann, featurePlain))) << "initials decide";
    EXPECT_EQ(rep.GetAssociatedName().GetRecNum(), ben);
    // The initials are free, but Ann already has a rep. The call fails and leaves the object
    // invalid, so a rep from an earlier call isn't mistaken for the result.
    EXPECT_FALSE(CreateSalesRep(&rep, "New", CName(ann, featurePlain)));
    EXPECT_FALSE(rep.IsValid());
    EXPECT_FALSE(CreateSalesRep(&rep, "", CName(AddName("Dan"), featurePlain)));
    EXPECT_FALSE(CreateSalesRep(&rep, "ABCDEF", CName(AddName("Eve"), featurePlain)));
    // None of the calls above added a rep: one found BC, the others failed.
    EXPECT_EQ(Names(GetSalesRepListPtr()), "AB BC");
}

TEST_F(SalesRepTest, TypedInitialsAreChecked) {
    const struct {
        const char* text;
        const char* initials;
        const char* said;
    } cases[] = {
        {"AB  ", "AB", ""}, {"ABCDEF", "", "five"}, {"A:B", "", "colon"}, {"ABCDE", "ABCDE", ""}};
    for (const auto& c : cases) {
        CSalesRep rep(0, featurePlain);
        // The call takes a buffer that it may change, so it gets a copy of the constant text.
        std::string text = c.text;
        EXPECT_EQ(rep.SetupOrvaAdd(text.data(), 0, 0, nullptr), *c.initials != 0) << c.text;
        EXPECT_STREQ(rep.GetName(), c.initials);
        EXPECT_NE(LastMessage().find(c.said), std::string::npos) << c.text;
    }
}

TEST_F(SalesRepTest, FollowTheirNames) {
    const int ann = AddName("Ann"), ben = AddName("Ben"), rep = AddRep("AB", ann);
    // Each change starts from a fresh object of the name, and the rep is read again after the
    // write. An object of the rep made earlier could still show its old state.
    const auto change = [&](auto set) {
        CName name(ann, featurePlain);
        set(name);
        EXPECT_TRUE(name.WriteToDisk());
        WhatWasSaid();
        return CSalesRep(rep, featurePlain);
    };
    const auto hide = [](bool hidden) {
        // The flag is captured by value, since the returned function outlives the call that made
        // it.
        return [=](CName& name) { name.SetIsHidden(hidden, CBFunctor0()); };
    };
    EXPECT_TRUE(change(hide(true)).GetIsHidden());
    EXPECT_FALSE(change(hide(false)).GetIsHidden());
    // Marking a name for deletion hides it as well. The rep takes over the mark but not the
    // hiding, so both flags have to be looked at together when a name changes.
    const CSalesRep marked = change([](CName& name) {
        name.SetMarkedForDeletion(true);
        name.SetIsHidden(true, CBFunctor0());
    });
    EXPECT_TRUE(marked.GetMarkedForDeletion());
    EXPECT_FALSE(marked.GetIsHidden()) << "only the mark is passed on";
    EXPECT_FALSE(
        change([](CName& name) { name.SetMarkedForDeletion(false); }).GetMarkedForDeletion());

    CName merged(ann, featurePlain), survivor(ben, featurePlain);
    // The merge is announced by hand, which is enough to move the rep: its listener replaces the
    // merged name by the survivor, and no record of a name is changed here.
    CNotify<CNotifyDataEdListElement>::NotifyAll(
        {elementMerged, GetNameListPtr(), &merged, &survivor});
    EXPECT_EQ(CSalesRep(rep, featurePlain).GetAssociatedName().GetRecNum(), ben);
    EXPECT_TRUE(survivor.DeleteElement());
    // A rep can't be without a name, so deleting the name deletes the rep too.
    EXPECT_TRUE(CSalesRep(rep, featurePlain).GetDeleted());
}

TEST_F(SalesRepTest, GetTheirStatusBackWhenThatOfTheirNameIsTakenBack) {
    const int ann = AddName("Ann"), rep = AddRep("AB", ann);
    // In the second round the rep is inactive before its name is. Undoing must then leave it
    // inactive, so it isn't enough to copy the status that the name gets back.
    for (const bool wasHidden : {false, true}) {
        CSalesRep own(rep, featurePlain);
        own.SetIsHidden(wasHidden, CBFunctor0());
        ASSERT_TRUE(own.WriteToDisk());
        // The undo is made before the change so that it holds the earlier state. It is handed over
        // only once the change has been written.
        auto undo = std::make_unique<ElementUndo>(GetNameListPtr(), 0, ann);
        CName name(ann, featurePlain);
        name.SetIsHidden(true, CBFunctor0());
        ASSERT_TRUE(name.WriteToDisk());
        WhatWasSaid();
        EXPECT_TRUE(CSalesRep(rep, featurePlain).GetIsHidden());
        ElementUndo::Remember(std::move(undo));
        ASSERT_TRUE(EdListUndoLastEdit());
        WhatWasSaid();
        EXPECT_EQ(CSalesRep(rep, featurePlain).GetIsHidden(), wasHidden);
    }
}

TEST_F(SalesRepTest, StayAsTheyAreWhenAChangeOfTheirNameIsRolledBack) {
    const int ann = AddName("Ann"), rep = AddRep("AB", ann);
    {
        // Save succeeds inside this transaction, but the block ends without a commit and takes it
        // back. If the rep had been changed apart from it, it would stay hidden beside an active
        // name.
        const DBMgr::DMTransactionHelper larger;
        CName name(ann, featurePlain);
        name.SetIsHidden(true, CBFunctor0());
        EXPECT_EQ(name.Save(), Result::ok);
    }
    WhatWasSaid();
    EXPECT_FALSE(CSalesRep(rep, featurePlain).GetIsHidden());
}

TEST_F(SalesRepTest, ARepInUseStays) {
    const int rep = AddRep("AB", AddName("Ann"));
    CSalesRep used(rep, featurePlain);
    // Having a name doesn't count as being used. What counts is that something else refers to the
    // rep.
    EXPECT_FALSE(used.InUse(true));
    MasterType memorized;
    memorized.SetRepName(used);
    memorized.SetMemorized(true);
    ASSERT_TRUE(memorized.Write());
    EXPECT_TRUE(used.InUse(true));
    // A memorized transaction counts as a use too, and the message says that it is one, since the
    // user won't find it among the usual transactions.
    EXPECT_NE(LastMessage().find("memorized"), std::string::npos);

    CName customer(AddName("Big Shop", NAME_CUSTOMER), featurePlain);
    customer.SetRep(used, CBFunctor0());
    ASSERT_TRUE(customer.WriteToDisk());
    EXPECT_TRUE(used.InUse(true));
    // Both uses exist now, and the message names the customer.
    EXPECT_NE(LastMessage().find("Big Shop"), std::string::npos);
    // An empty reference of the same type clears the field. From here on the customer alone holds
    // the rep.
    memorized.SetRepName(ElementRef(EL_SALES_REP));
    ASSERT_TRUE(memorized.Write());
    // Names are purged in the same run, yet the rep stays because a customer refers to it.
    EXPECT_TRUE(EdListPurge({EL_SALES_REP, EL_NAME}));
    EXPECT_FALSE(CSalesRep(rep, featurePlain).GetDeleted());
}

TEST_F(SalesRepTest, ARepOfAPriceRuleStaysWithItsName) {
    const int zed = AddName("Zed", NAME_OTHER), idle = AddName("Idle", NAME_OTHER),
              rep = AddRep("ZZ", zed);
    // Price rules need this preference, so it is switched on before the rule is made.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); }));
    CPriceRule rule(0, featurePlain);
    rule.SetName("Sale");
    rule.SetPRValue(BalCreate(BalType::negative, 1, 0));
    rule.SetEntityTypeId(0, PriceCondition::salesRep);
    rule.SetEntityColumnId(0, PriceCondition::chosen);
    // The rule refers to the rep and not to Zed. The purge must follow two steps, from the rule to
    // the rep and from the rep to the name, to see that Zed is needed.
    rule.SetEntityId(0, 0, rep);
    ASSERT_EQ(rule.Save(), Result::ok);
    EXPECT_TRUE(EdListPurge({EL_NAME})) << LastMessage();
    EXPECT_FALSE(CName(zed, featurePlain).IsGone());
    // Idle differs from Zed only in having no rep, so its removal shows that the purge did run
    // over the names.
    EXPECT_TRUE(CName(idle, featurePlain).IsGone());
    EXPECT_FALSE(CSalesRep(rep, featurePlain).IsGone());
}

TEST_F(SalesRepTest, NewEmployeesBecomeRepsWherePreferred) {
    // Ann is added before the preference is set and gets no rep. It works only on names saved
    // later, and among those only on employees, so Cem gets none either.
    AddName("Ann Bee");
    PrefGetPrefHandleRef()->SetMarkNewEmpAsRep(true);
    AddName("Ben Cox");
    AddName("Bob Carr");
    AddName("Cem Dorn", NAME_VENDOR);
    // Ben Cox and Bob Carr share the initials BC, so the second rep gets a number from 0 on.
    EXPECT_EQ(Names(GetSalesRepListPtr()), "BC BC0");
}

TEST_F(SalesRepTest, TheFormSuggestsInitialsUntilSomebodyTypesThem) {
    AddName("Ann Bee");
    const int ben = AddName("Ben Cox", NAME_VENDOR);
    AddName("Big Shop", NAME_CUSTOMER);
    FormWinTag* form = EdListDoEdit(GetSalesRepListPtr(), 0, 0);
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->Find(1901)->GetChoices().entries.size(), 2) << "no customers";
    // Nothing has been chosen yet, so the button for the name can only answer with a message.
    form->Click(1905);
    EXPECT_NE(LastMessage().find("name"), std::string::npos);
    // The field takes the text of a name as well as its record number, as the entry of Ben shows.
    // Both fill in the initials and the type.
    EXPECT_EQ(form->Enter(1901, "Ann Bee"), Result::ok);
    EXPECT_EQ(form->Find(1902)->GetText(), "AB");
    EXPECT_EQ(form->Find(1904)->GetText(), "Employee");
    EXPECT_EQ(form->Enter(1901, ben), Result::ok);
    EXPECT_EQ(form->Find(1902)->GetText(), "BC");
    EXPECT_EQ(form->Find(1904)->GetText(), "Vendor");
    // The name is changed outside the form while the form is open. The form has to listen for
    // that, or it would go on showing Vendor.
    CName name(ben, featurePlain);
    name.SetType(NAME_OTHER);
    EXPECT_TRUE(name.WriteToDisk());
    EXPECT_EQ(form->Find(1904)->GetText(), "Other Name");
    // Once initials are typed, another choice of name may not replace them. The name is switched
    // to Ann and back to test this, and BX is still there in the saved row below.
    EXPECT_EQ(form->Enter(1902, "BX"), Result::ok);
    form->Enter(1901, "Ann Bee");
    EXPECT_EQ(form->Enter(1901, ben), Result::ok);
    form->Click(buttonOK);

    EdListWindow* window = EdListPopup(GetSalesRepListPtr(), 0).CreateEdListPopup(0, nullptr);
    ASSERT_EQ(window->GetRecords().size(), 1);
    std::string row;
    // Each cell is closed by a bar, so an empty cell shows as well. The first column is empty for
    // this rep.
    for (const auto& column : window->m_columns) row += window->GetCell(1, column) + "|";
    EXPECT_EQ(row, "|BX|Ben Cox|Other Name|");

    EXPECT_FALSE(window->m_needsDrawing);
    // The window lists reps, but one of its columns shows the name. A change in the name list must
    // therefore mark this window for drawing, although no rep was changed.
    name.SetName("Ben Dorn", CBFunctor0());
    EXPECT_TRUE(name.WriteToDisk());
    EXPECT_TRUE(window->m_needsDrawing);
}

TEST_F(SalesRepTest, TheListShowsTheNamesThatOtherUsersGive) {
    const int ann = AddName("Ann Bee"), rep = AddRep("AB", ann);
    EdListWindow* window = EdListPopup(GetSalesRepListPtr(), 0).CreateEdListPopup(0, nullptr);
    WhatWasSaid();
    // The flag is cleared by hand, so that only the refresh can set it again.
    window->m_needsDrawing = false;
    OtherUser ben(path);
    // The row is changed past this program's objects, as another user's program would do it. It
    // gets the highest change number plus one, because the refresh looks for rows newer than those
    // it has seen.
    ASSERT_TRUE(ben.database
                    ->Execute("UPDATE names SET name = 'Ann Cox', inactive = 1,"
                              " change = (SELECT MAX(change) + 1 FROM names) WHERE recnum = " +
                              std::to_string(ann))
                    .Succeeded());
    // The changes of others arrive only through this call. The window must notice a new name
    // although the table of reps has not changed.
    EdListRefreshLists();
    WhatWasSaid();
    EXPECT_TRUE(window->m_needsDrawing);
    EXPECT_FALSE(CSalesRep(rep, featurePlain).GetIsHidden()) << "that is for Ben's program to do";
}

TEST_F(SalesRepTest, AModalFormWaitsForThatOfTheName) {
    AddName("Ann Bee");
    std::string steps;
    // This function plays the user for each form that opens. It is entered a second time, for the
    // form of the name, while the click on the rep's form is still under way.
    person.use = [&](FormWinTag& form) {
        if (form.id == CSalesRep::info.form) {
            EXPECT_EQ(form.Enter(SalesRepForm::nameField, "Ann Bee"), Result::ok);
            form.Click(SalesRepForm::editNameButton);
            // The step is noted after the click returns. The name's form being modal, its entry
            // comes first, and "rep;" before it would mean that the click had not waited.
            steps += "rep;";
        } else {
            steps += FormWinIsModal(&form) ? "modal " : "";
            steps += std::string(CName::GetNameFromFormWin(&form)->GetName()) + ";";
        }
    };
    CSalesRep rep(0, featurePlain);
    EdListSetupItem(&rep, rep.GetList(), 0, nullptr, "AB", nullptr, nullptr);
    EXPECT_EQ(steps, "modal Ann Bee;rep;");
}

TEST_F(SalesRepTest, OlderFilesHaveShorterRecords) {
    // This is the layout of the older records, which ends after the flags. The empty entry closes
    // the table.
    constexpr OVDataDict fields[] = {{OVDataDict::text, 6, offsetof(SalesRepType, name)},
                                     {OVDataDict::integer16, 0, offsetof(SalesRepType, delCount)},
                                     {OVDataDict::beginFlags},
                                     {OVDataDict::flag, 1, offsetof(SalesRepType, deleted)},
                                     {OVDataDict::flag, 1, offsetof(SalesRepType, hidden)},
                                     {OVDataDict::flag, 1, offsetof(SalesRepType, toBeDeleted)},
                                     {OVDataDict::endFlags},
                                     {}};
    const DataListInfo oldLayout(fields, sizeof(SalesRepType));
    SalesRepType old, read;
    std::strcpy(old.name, "AB");
    old.hidden = 1;
    char bytes[100];
    const int size =
        CompressedRecordBuffer(nullptr, &old, oldLayout, sizeof old).CompressBuffer(bytes, 100);
    // The old bytes are read with the present layout. A record that stops where the older ones did
    // is accepted, and its fields keep their values.
    const CompressedRecordBuffer buffer(nullptr, &read, *salesRepList.layout, sizeof read);
    EXPECT_TRUE(buffer.DecompressBuffer(bytes, size));
    EXPECT_STREQ(read.name, "AB");
    EXPECT_EQ(read.hidden, 1);
    // The length has to fit exactly. One byte too few or too many is refused, so a damaged record
    // isn't taken for an old one.
    EXPECT_FALSE(buffer.DecompressBuffer(bytes, size - 1));
    EXPECT_FALSE(buffer.DecompressBuffer(bytes, size + 1));
}

TEST_F(SalesRepTest, ARepWithoutItsNameGetsANewOne) {
    const int rep = AddRep("AB", AddName("Ann"));
    // No name has the number 77, so the rep now points nowhere. The file is opened again because
    // the objects in memory know nothing of this change.
    EXPECT_OK(Db().Execute("UPDATE sales_reps SET name_id = 77"));
    Reopen();
    CSalesRep lost(rep, featurePlain);
    unsigned char changed = 0;
    // With false as its second argument VerifyData only reports. The result is false for a damaged
    // rep, and changed stays 0 as nothing was touched.
    EXPECT_FALSE(lost.VerifyData(&changed, false, 0, nullptr));
    EXPECT_EQ(changed, 0);
    // Now it may repair: it makes a new name called after the initials and reports success. The
    // flag tells the caller that the rep was altered and has to be written, as is done below.
    EXPECT_TRUE(lost.VerifyData(&changed, true, 0, nullptr));
    EXPECT_EQ(changed, 1);
    EXPECT_STREQ(lost.GetFullName(nullptr, nameAsIs), "Sales Rep AB");
    EXPECT_TRUE(lost.WriteToDisk());
    EXPECT_TRUE(CSalesRep(rep, featurePlain).VerifyData(&changed, false, 0, nullptr));
}

TEST_F(SalesRepTest, TheRepairNeedsTheNameListAndTakesNobodysName) {
    // The name that a repair would choose is already taken, and by a real person as far as the
    // program can know.
    const int rep = AddRep("AB", AddName("Sales Rep AB"));
    EXPECT_OK(Db().Execute("UPDATE sales_reps SET name_id = 77"));
    Reopen();
    CSalesRep lost(rep, featurePlain);
    unsigned char changed = 0;
    OtherUser ben(path);
    const DBMgr::LockKey names{DBMgr::LockKind::list, EL_NAME};
    // The repair adds a name and so needs the lock on the name list. While another user holds it
    // the repair fails without changing the rep, and it can be tried again later on the same
    // object.
    ASSERT_TRUE(ben.locks->Acquire(names, nullptr));
    EXPECT_FALSE(lost.VerifyData(&changed, true, 0, nullptr));
    EXPECT_EQ(changed, 0);
    ben.locks->Release(names);
    EXPECT_TRUE(lost.VerifyData(&changed, true, 0, nullptr));
    // The existing name is not taken over. The new one gets a number to keep the names unique.
    EXPECT_STREQ(lost.GetFullName(nullptr, nameAsIs), "Sales Rep AB 2");
    EXPECT_TRUE(lost.WriteToDisk());
}

TEST_F(SalesRepTest, StayAsActiveAsTheyWereWhenTheirLostNamesComeBack) {
    const int emil = AddName("Emil"), olga = AddName("Olga");
    const int active = AddRep("E", emil), inactive = AddRep("O", olga);
    CSalesRep left(inactive, featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &left, 0, setInactive));
    // Both lists get a turn at being verified first, since the repair may start from the names
    // that are missing or from the reps that miss them.
    for (EdListTag* first : {GetNameListPtr(), GetSalesRepListPtr()}) {
        // All names are removed, in the second round also those that the first has brought back.
        EXPECT_OK(Db().Execute("DELETE FROM names"));
        Reopen();
        EdListVerify(first, true);
        WhatWasSaid();
        for (const auto& [recNum, name] : {std::pair{active, emil}, {inactive, olga}}) {
            const CSalesRep rep(recNum, featurePlain);
            // The names return under their old record numbers, so the references in the reps still
            // fit.
            EXPECT_EQ(rep.GetAssociatedName().GetRecNum(), name);
            EXPECT_EQ(rep.GetIsHidden(), recNum == inactive);
            // A restored name takes its status from the rep. If it came back active in each case,
            // or hidden in each, the rule that a rep follows its name would change one of the two
            // reps.
            EXPECT_EQ(rep.GetAssociatedName().GetIsHidden(), recNum == inactive);
        }
    }
}
