// Lists whose elements can be part of each other.
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "platform/basekit/ops.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "tests/lists/lists.h"

// Builds small trees of customer types and checks where a type may lie, in what order the list
// shows it and how a parent's state reaches its parts. AddType saves a type and hands back its
// record number, which serves as the parent of later calls, so a whole has to be added before its
// parts. The tests then change an element and save it, or go through the list's own functions, and
// read the outcome from the order of names, the returned code or the last message. Where stored
// data matters, they reopen the company before looking again.
class TreeTest : public ListTest {
  protected:
    // A failed save is only noted, and the record number is returned all the same, so the first
    // failure in a test may be the cause of those after it. Parent 0 leaves the type at the top
    // level.
    static int AddType(const char* name, int parent = 0) {
        CCustType type(0, featurePlain);
        type.SetName(name, CBFunctor0());
        type.SetParent(CCustType(parent, featurePlain), CBFunctor0());
        EXPECT_EQ(type.Save(), Result::ok) << name;
        return type.GetRecNum();
    }
};

TEST_F(TreeTest, PartsStayWithTheirWhole) {
    const int retail = AddType("Retail");
    const int online = AddType("Online", retail);
    AddType("Mail", online);
    AddType("Big");
    // Sorting by name applies among siblings only: Big comes before Retail, while Online and Mail
    // follow their own parents although both sort before Retail.
    EXPECT_EQ(Names(GetCTypeListPtr()), "Big Retail Online Mail");

    CCustType moved(retail, featurePlain);
    moved.SetName("Aisle", CBFunctor0());
    EXPECT_EQ(moved.Save(), Result::ok);
    // The new name sorts before Big, and the parts move along with their whole.
    EXPECT_EQ(Names(GetCTypeListPtr()), "Aisle Online Mail Big");

    moved.SetParent(
        CCustType(EdListStringToItem(GetCTypeListPtr(), "Big", 0, searchExact), featurePlain),
        CBFunctor0());
    EXPECT_EQ(moved.Save(), Result::ok);
    // Only the moved type is saved, yet its parts must get new levels too: Big is at 0, Aisle at
    // 1, Online at 2 and Mail at 3.
    EXPECT_EQ(Names(GetCTypeListPtr()), "Big Aisle Online Mail");
    // The search takes the full path and ignores case.
    const int mail = EdListStringToItem(GetCTypeListPtr(), "big:aisle:online:mail", 0, searchExact);
    EXPECT_EQ(CCustType(mail, featurePlain).GetSubLevel(), 3);
    Reopen();
    EXPECT_EQ(CCustType(mail, featurePlain).GetSubLevel(), 3);
    char name[256];
    EXPECT_STREQ(CCustType(mail, featurePlain).GetQualifiedName(name), "Big:Aisle:Online:Mail");
}

TEST_F(TreeTest, RefusesImpossiblePlaces) {
    const int retail = AddType("Retail");
    const int online = AddType("Online", retail);
    const int quiet = AddType("Quiet");
    // The same name is allowed twice as long as the parents differ; this one lies at the top
    // level, the other below Retail.
    AddType("Online");
    EdListDoHideWithQuestion(0, std::make_unique<CCustType>(quiet, featurePlain).get());
    int deepest = online;
    // Online is at level 1, so the loop puts "3", "4" and "5" at levels 2, 3 and 4. One more part
    // would be at 5, which is too deep.
    for (const char* name : {"3", "4", "5"}) deepest = AddType(name, deepest);

    // Type 0 stands for a new type, another number for a change to a saved one. Both "online"
    // cases clash regardless of case, one with the part of Retail and one with the type at the
    // top.
    const struct {
        int type, parent;
        const char* name;
        ResultCode result;
    } cases[] = {
        {retail, online, "Retail", ListResult::parentIsBelow},
        {retail, retail, "Retail", ListResult::parentIsBelow},
        {0, deepest, "6", ListResult::tooDeep},
        {0, retail, "online", ListResult::nameExists},
        {0, 0, "online", ListResult::nameExists},
        {0, quiet, "Loud", ListResult::parentIsInactive},
    };
    for (const auto& c : cases) {
        CCustType type(c.type, featurePlain);
        type.SetName(c.name, CBFunctor0());
        type.SetParent(CCustType(c.parent, featurePlain), CBFunctor0());
        EXPECT_EQ(type.Save(), c.result) << c.name;
    }
    CCustType alone(0, featurePlain);
    alone.SetName("Alone", CBFunctor0());
    // Being marked as a part without naming a parent is refused as well.
    alone.SetIsSubCust(true, CBFunctor0());
    EXPECT_EQ(alone.Save(), ListResult::noParent);

    CCustType whole(retail, featurePlain);
    EXPECT_FALSE(whole.DeleteElement()) << "its parts would belong to nothing";
}

TEST_F(TreeTest, PartsAreInactiveWithTheirWhole) {
    CCustType retail(AddType("Retail"), featurePlain);
    CCustType online(AddType("Online", retail.GetRecNum()), featurePlain);
    AddType("Mail", online.GetRecNum());
    AddType("Big");
    EXPECT_TRUE(EdListChangeActiveStatus(0, &retail, 0, setInactive));
    EXPECT_EQ(Names(GetCTypeListPtr(), withoutHidden), "Big");
    // A part can't become active before its whole.
    EXPECT_FALSE(EdListChangeActiveStatus(0, &online, 0, setActive));
    EXPECT_NE(LastMessage().find("is inactive"), std::string::npos);
    EXPECT_TRUE(EdListChangeActiveStatus(0, &retail, 0, setActive));
    EXPECT_TRUE(EdListChangeActiveStatus(0, &online, 0, setActive));
    // Activating Retail doesn't bring back its parts. Online was activated by itself, and Mail is
    // still missing here.
    EXPECT_EQ(Names(GetCTypeListPtr(), withoutHidden), "Big Retail Online");

    FormWinTag* form = EdListDoEdit(GetCTypeListPtr(), 0, online.GetRecNum());
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(FormWinGetObjHandle(form, 1702)->value, FormValue(1));
    FormWinClose(form, saveNothing, 0);
}

TEST_F(TreeTest, AFormFollowsAParentThatBecameInactiveMeanwhile) {
    const int retail = AddType("Retail"), online = AddType("Online");
    FormWinTag* form = EdListDoEdit(GetCTypeListPtr(), 0, online);
    form->Enter(1702, 1);
    ASSERT_EQ(form->Enter(1703, "Retail"), Result::ok);
    ASSERT_TRUE(
        EdListDoHideWithQuestion(0, std::make_unique<CCustType>(retail, featurePlain).get()));
    // Click returns true while the form stays open. The parent was active when it was entered, so
    // its change is noticed only now.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_NE(LastMessage().find("is inactive"), std::string::npos);
    // The second click accepts the situation: the form closes and Online is saved as inactive,
    // like its new parent.
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CCustType(online, featurePlain).GetIsHidden());
}

TEST_F(TreeTest, ASweepKeepsWhatUsedPartsBelongTo) {
    AddType("Online", AddType("Retail"));
    // Neither type is in use, so the purge removes the parent together with its part, though
    // DeleteElement refuses a type that has parts.
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_CUSTOMER_TYPE}));
    EXPECT_EQ(Names(GetCTypeListPtr()), "") << "nothing uses any of them";
}

TEST_F(TreeTest, OtherModulesAreAskedAlsoAboutALevelThatIsTooDeep) {
    struct Against : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement*) override {
            status = Util::Status(Result::fail, "No.");
        }
    };
    CCustType moved(AddType("Retail"), featurePlain), above(AddType("Big"), featurePlain);
    const auto mayLieAt = [&](short level) {
        return GetCTypeListPtr()->Send(ELMSG_VALIDATE_SUB_LEVEL, 0, &moved, &above, level) != 0;
    };
    {
        // It answers only while it lives, so the block ends its refusals before level 4 is tried.
        Against against;
        EXPECT_FALSE(mayLieAt(5));
        EXPECT_EQ(LastMessage(), "");
    }
    EXPECT_TRUE(mayLieAt(4));
    AddType("Online", moved.GetRecNum());
    // Level 4 was fine for Retail alone, but its new part would now be at level 5.
    EXPECT_FALSE(mayLieAt(4)) << "its part would lie too deep";
    EXPECT_NE(LastMessage(), "");
}

TEST_F(TreeTest, AnInactiveTypeInUseIsSoughtAmongTheCustomers) {
    CCustType retail(AddType("Retail"), featurePlain);
    CName customer(0, featurePlain);
    customer.SetName("Ann", CBFunctor0());
    customer.SetType(OvEnumerations::NAME_CUSTOMER);
    customer.SetCustType(retail, CBFunctor0());
    ASSERT_TRUE(customer.WriteToDisk());
    ASSERT_TRUE(EdListChangeActiveStatus(0, &retail, 0, setInactive));
    int done = 0;
    person.watch = [&](const ScreenProgress* progress) {
        if (progress) done = progress->done;
        return true;
    };
    EXPECT_TRUE(retail.InUse(true));
    // The function refers to a local variable, so it is taken away before an assertion can leave
    // the test.
    person.watch = nullptr;
    EXPECT_EQ(done, 1);
    ASSERT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(person.messages[0].help, "HAP_LIST_HIDE_INACTIVE_NAME_TYPES");
}

TEST_F(TreeTest, BothListsHandleTheSameRecord) {
    AddType("Retail");
    Add<CVendorType>("Supplies");
    for (EdListTag* list : {GetCTypeListPtr(), GetVTypeListPtr()}) {
        NTypeType part, copy;
        std::strcpy(part.name, "Online");
        part.subLevel = 1;
        part.parent.SetRecNum(1);
        list->SendUnchecked(ELMSG_COPY_RECORD_DATA, 0, &copy, &part);
        EXPECT_STREQ(copy.name, "Online");
        EXPECT_EQ(list->SendUnchecked(ELMSG_GET_RECORD_SUB_LEVEL, 0, &copy), 1);
        // The parent's is the only record number set here, so the 1 comes from there.
        EXPECT_EQ(list->SendUnchecked(ELMSG_GET_ELEMENT_RECNUM, 0, &copy), 1);
    }
}

TEST_F(TreeTest, InTheOldestFilesOnlyTheNameSaysThatATypeIsDeleted) {
    NTypeType live, dead;
    std::strcpy(live.name, "Retail");
    live.deleted = 1;
    // The escape ends before the G, which is no hexadecimal digit. This first character marks the
    // type as deleted, whereas the flag set in the other record has no effect in this version.
    std::strcpy(dead.name, "\x7FGone");
    SetVersion(10);
    StoreOld(OvEnumerations::EL_CUSTOMER_TYPE, 1, CCustType::GetOldLayout(10), live);
    StoreOld(OvEnumerations::EL_CUSTOMER_TYPE, 2, CCustType::GetOldLayout(10), dead);
    Reopen();
    EXPECT_EQ(Names(GetCTypeListPtr()), "Retail");
}

TEST_F(TreeTest, VerifyingNotesAMissingWhole) {
    const int online = AddType("Online", AddType("Retail"));
    EXPECT_TRUE(CCustType(online, featurePlain).VerifyData(nullptr, 0, 0, nullptr));
    // Only Online has a parent, so Retail's record stays as it is. The change bypasses the list,
    // hence the reopening before the next check.
    EXPECT_OK(Db().Execute("UPDATE customer_types SET parent = 99 WHERE parent <> 0"));
    Reopen();
    std::string log;
    const auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { log += text; });
    EXPECT_FALSE(CCustType(online, featurePlain).VerifyData(nullptr, 0, 0, nullptr));
    // The handler writes to a local string, so the former one is put back before the test ends.
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(log.find("Problem 60: "), 0) << log;
    // The text names the record, 2, then its missing parent, 99, whose name is empty.
    EXPECT_NE(log.find("; 2; 99; \"Online\" (2); \"\" (99); The record alone doesn't tell"),
              std::string::npos)
        << log;
}
