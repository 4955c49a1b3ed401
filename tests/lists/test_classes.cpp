// Classes: what they do differently from other lists with levels.
#include "lists/names/el_cname.h"
#include "lists/small/el_cproj.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/edit_form.h"
#include "tests/lists/lists.h"

namespace {

// Checks the rules by which classes differ from other lists: how deep they may go, what may belong
// to what, how the edit form follows the parent, and how merging, purging, criteria and older
// files treat the levels. AddClass and Move both set the parent and then save, so a refused parent
// shows in the result of Save. Most tests build a small tree this way and compare the list, or the
// answer to a message sent to it, with what is expected.
constexpr ResultCode tooDeep = static_cast<ResultCode>(0x80040B30),
                     parentIsBelow = static_cast<ResultCode>(0x80040B31);

}  // namespace

class ClassTest : public ListTest {
  protected:
    static int AddClass(const char* name, int parent = 0) {
        CClass added(0, featurePlain);
        added.SetName(name, CBFunctor0());
        added.SetParent(CClass(parent, featurePlain), CBFunctor0());
        EXPECT_EQ(added.Save(), Result::ok) << name;
        return added.GetRecNum();
    }
    // The result of SetParent is ignored here, because the tests want the code with which Save
    // refuses the finished element.
    static ResultCode Move(int recNum, int parent) {
        CClass moved(recNum, featurePlain);
        moved.SetParent(CClass(parent, featurePlain), CBFunctor0());
        return moved.Save();
    }
};

TEST_F(ClassTest, AnswersWithItsOwnCodesAndTexts) {
    const int retail = AddClass("Retail");
    int deepest = AddClass("Online", retail);
    // Online already belongs to Retail, so Retail below Online would close a circle.
    EXPECT_EQ(Move(retail, deepest), parentIsBelow);
    // Retail and Online are the first two levels, and 3, 4 and 5 fill it up to five. The class "6"
    // is saved at the top first, so its move below "5" is what would make a sixth level.
    for (const char* name : {"3", "4", "5"}) deepest = AddClass(name, deepest);
    EXPECT_EQ(Move(AddClass("6"), deepest), tooDeep);

    const struct {
        ResultCode code;
        short field;
        const char* text;
    } cases[] = {
        {tooDeep, 403, "no deeper"},
        {parentIsBelow, 403, "subclasses"},
        {ListResult::noParent, 401, "belongs to"},
        {ListResult::nameEmpty, 401, "Enter a name"},
    };
    CClass aClass(featurePlain);
    // The buffers are reset for every case, so a code that sets no text or field can't pass with
    // those of the case before. The expected texts are fragments, which leaves the rest of the
    // wording free.
    for (const auto& c : cases) {
        char text[256] = "";
        Util::TString help;
        short field = 0;
        EXPECT_TRUE(aClass.GetErrorStringForResult(c.code, text, help, field));
        EXPECT_EQ(field, c.field) << text;
        EXPECT_NE(std::string(text).find(c.text), std::string::npos) << text;
    }
}

TEST_F(ClassTest, DeclaresItsFields) {
    const CElComponent* fields = ElDictGetComponent(8, 1);
    ASSERT_NE(fields, nullptr);
    std::string numbers;
    // The field numbers have one digit each, so joining them also checks their order: 5 comes
    // before 4.
    for (const DictEntryTag& entry : fields->GetEntries()) numbers += std::to_string(entry.field);
    EXPECT_EQ(numbers, "1235467");
    EXPECT_EQ(fields->Find(3)->usage, 45);
    EXPECT_EQ(ElDictGetComponent(9, 1)->Find(3)->usage, 13) << "terms have no levels";
    EXPECT_EQ(ElDictGetComponent(9, 1)->GetEntries().size(), 13u);
}

TEST_F(ClassTest, TheFormFollowsTheClassAbove) {
    const int quiet = AddClass("Quiet"), loud = AddClass("Loud");
    CClass above(quiet, featurePlain);
    // Makes Quiet inactive, which the form must later pass on to whatever is put below it.
    EdListDoHideWithQuestion(0, &above);
    FormWinTag* form = EdListDoEdit(GetProjListPtr(), 0, 0);
    ASSERT_NE(form, nullptr);
    // The object is looked up again at each call, so the answer reflects what the last entry did
    // to the form.
    const auto isOn = [&](short object) { return FormWinGetObjHandle(form, object)->enabled; };
    EXPECT_FALSE(isOn(403));
    EXPECT_EQ(form->Enter(401, "Part"), Result::ok);
    // Object 402 says whether the class belongs to another one; the choice of the parent in 403 is
    // disabled until it is set.
    EXPECT_EQ(form->Enter(402, 1), Result::ok);
    EXPECT_TRUE(isOn(403));
    EXPECT_EQ(form->Enter(403, quiet), Result::ok);
    EXPECT_FALSE(isOn(404)) << "what belongs to an inactive class is inactive";
    EXPECT_TRUE(EdListGetFormElement(form)->GetIsHidden());
    EXPECT_EQ(form->Enter(402, 0), Result::ok);
    EXPECT_TRUE(isOn(404)) << "it no longer belongs to it";
    // The parent chosen before is still in 403, so setting 402 again is enough to make the class
    // inactive once more.
    EXPECT_EQ(form->Enter(402, 1), Result::ok);
    EXPECT_FALSE(isOn(404));
    EXPECT_EQ(form->Enter(403, loud), Result::ok);
    EXPECT_TRUE(isOn(404));
    EXPECT_FALSE(form->Click(buttonOK));
    // Quiet is left out because it is hidden, while Part is listed because the last parent entered
    // was Loud, which is active.
    EXPECT_EQ(Names(GetProjListPtr(), withoutHidden), "Loud Part");
    EXPECT_TRUE(CClass::IsThereAnActiveElement());
}

TEST_F(ClassTest, SaysWhatUsesIt) {
    CClass retail(AddClass("Retail"), featurePlain);
    EXPECT_FALSE(retail.InUse(true));
    CName employee(0, featurePlain);
    employee.SetName("Ann", CBFunctor0());
    employee.SetType(OvEnumerations::NAME_EMPLOYEE);
    // This sets the class in the payroll part of the employee, which InUse has to search as well
    // as the class field of the name that is set further down.
    CPayrollEmployee::DownCast(employee).SetClass(retail);
    ASSERT_TRUE(employee.WriteToDisk());
    EXPECT_TRUE(retail.InUse(true));
    EXPECT_NE(LastMessage().find("employee uses it"), std::string::npos);
    // The same record turns into a vendor with the class in its general field, so the message no
    // longer speaks of an employee.
    employee.SetType(OvEnumerations::NAME_VENDOR);
    employee.SetClassField(retail, CBFunctor0());
    ASSERT_TRUE(employee.WriteToDisk());
    EXPECT_TRUE(retail.InUse(true));
    EXPECT_NE(LastMessage().find("in use"), std::string::npos);
    EXPECT_FALSE(retail.DeleteElement());
}

TEST_F(ClassTest, AMoveToANamesakeOffersToMerge) {
    const int retail = AddClass("Retail");
    AddClass("Online", retail);
    CClass moved(AddClass("Online"), featurePlain), target(retail, featurePlain);
    // The answer has to be queued before the message is sent, since the question comes up while
    // the move is being validated.
    person.clicks = {"&Yes"};
    // The result is 0 although the user agreed: the merge has taken the place of the move, and
    // just the Online below Retail is left.
    EXPECT_EQ(GetProjListPtr()->Send(ELMSG_VALIDATE_MOVE, 0, &moved, nullptr, &target), 0);
    EXPECT_EQ(Names(GetProjListPtr()), "Retail Online");
    EXPECT_NE(person.messages[0].text.find("Retail:Online"), std::string::npos);
}

TEST_F(ClassTest, ASweepKeepsWhatAUsedClassBelongsTo) {
    const int retail = AddClass("Retail"), online = AddClass("Online", retail);
    CClass shop(AddClass("Shop", online), featurePlain);
    AddClass("Mail", online);
    AddClass("Big");
    CName name(0, featurePlain);
    name.SetName("Ann", CBFunctor0());
    name.SetClassField(shop, CBFunctor0());
    ASSERT_TRUE(name.WriteToDisk());
    // Ann uses Shop, so Shop stays and with it Online and Retail, which nobody uses directly. Mail
    // and Big have neither users nor a used class below them and go.
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_CLASS}));
    EXPECT_EQ(Names(GetProjListPtr()), "Retail Online Shop");
}

TEST_F(ClassTest, CombinesCriteriaToTheNarrowerOne) {
    // The code of a criterion is the record number plus 3, so record 1 has code 4, and 3 alone
    // means all classes. The parent needs the bare record number, hence the subtraction.
    const int retail = AddClass("Retail") + 3, online = AddClass("Online", retail - 3) + 3,
              big = AddClass("Big") + 3, all = 3;
    const struct {
        int a, b;
        // Set for the first criterion alone. With 1 it covers the class without those below it, so
        // Retail and Online then have nothing in common; with 0 the result is Online.
        std::uint32_t flags;
        int code;  // 0 when they have nothing in common
    } cases[] = {
        {retail, retail, 1, retail}, {all, online, 0, online},    {online, all, 0, online},
        {retail, online, 0, online}, {online, retail, 0, online}, {retail, online, 1, 0},
        {retail, big, 0, 0},
    };
    for (const auto& c : cases) {
        EdListCritTag result, a, b;
        a.code = c.a;
        a.flags = c.flags;
        b.code = c.b;
        // The message answers with true just when the two exclude each other, and then the code of
        // the result must be 0.
        EXPECT_EQ(GetProjListPtr()->Send(ELMSG_AND_CRITERIA, 0, &result, &a, &b), c.code == 0);
        EXPECT_EQ(result.code, c.code) << c.a << " and " << c.b;
    }
}

TEST_F(ClassTest, OlderFilesKeepTheirLevels) {
    ClassType whole, part;
    std::strcpy(whole.name, "Retail");
    std::strcpy(part.name, "Online");
    // The parent is given by its record number, so Retail has to be stored as record 1 below.
    part.parent.SetRecNum(1);
    part.subLevel = 1;
    part.wasImported = 1;
    // Versions 5 and 8 use old layouts and 30 the present one. Version 5 is also older than 7,
    // from which on the import mark is kept, so the mark is expected for 8 and 30.
    for (const int version : {5, 8, 30}) {
        SetVersion(version);
        // Each round stores its records under the numbers 1 and 2 again, so those of the round
        // before must go first.
        EXPECT_OK(Db().Execute("DELETE FROM classes"));
        const DataListInfo& layout =
            version < 12 ? CClass::GetOldLayout(version) : *GetProjListPtr()->m_info;
        StoreOld(OvEnumerations::EL_CLASS, 1, layout, whole);
        StoreOld(OvEnumerations::EL_CLASS, 2, layout, part);
        Reopen();
        char name[256];
        EXPECT_STREQ(CClass(2, featurePlain).GetQualifiedName(name), "Retail:Online") << version;
        EXPECT_EQ(CClass(2, featurePlain).GetSubLevel(), 1) << version;
        EXPECT_EQ(CClass(2, featurePlain).GetWasImported(), version >= 7) << version;
    }
}
