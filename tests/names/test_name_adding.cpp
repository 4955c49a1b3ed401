// A name that was typed into a field is added to the list.
#include "lists/names/el_name_list.h"
#include "lists/names/el_name_type_change.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/rollbook/list_questions.h"
#include "tests/names/names.h"

namespace {

// Plays a person who types a name that the list doesn't have and is asked whether to add it. Type
// queues the buttons to be clicked, runs EdListMaybeAddNewItem for a view and hands back what was
// added, read by its record number. The view bears on the type, the greatest length and the
// questions that come up; person.use answers a form that opens on the way. The test of how an
// employee's name is split mostly goes straight to SetupOrvaAdd.
constexpr char atOnce[] = "Orva &Add", setUp[] = "&Set Up";
constexpr short allButCustomers = 6;

class NameAddingTest : public NamesTest {
  protected:
    // Not valid when nothing was added.
    CName Type(const char* text, short view, std::deque<std::string> clicks = {atOnce},
               FormWinTag* parent = nullptr) {
        // The questions come up inside the call below, so the clicks have to be queued before it.
        person.clicks = std::move(clicks);
        // Record number 0 stands for a name that isn't in the list. It stays 0 when the person
        // cancels or the text is refused, and the name made from it is then not valid.
        CName added(0, featurePlain);
        EdListMaybeAddNewItem(&added, GetNameListPtr(), view, 0, parent, text, nullptr, nullptr);
        return CName(added.GetRecNum(), featurePlain);
    }
};

TEST_F(NameAddingTest, AddsItAtOnceAsTheTypeOfTheView) {
    EXPECT_TRUE(Type("Vic", vendorView, {"Cancel"}).IsNotValid());
    EXPECT_TRUE(LastMessage().starts_with("Vic is not in the Vendor list."));
    // The blanks at the end are dropped, and the name also becomes the first line of the address.
    const CName vendor = Type("Vic's Tools  ", vendorView);
    EXPECT_EQ(vendor.GetType(), NAME_VENDOR);
    EXPECT_STREQ(vendor.GetName(), "Vic's Tools");
    EXPECT_STREQ(vendor.GetAddr(0), "Vic's Tools");
    EXPECT_STREQ(Type("Vic's Tools:T", vendorView).GetName(), "Vic's Tools:T")
        << "only customers have levels";

    // 41 characters fit and 42 don't. For an employee the limit is 38, so 39 is one too many.
    EXPECT_TRUE(Type(std::string(41, 'c').c_str(), customerView).IsValid());
    EXPECT_TRUE(Type(std::string(42, 'd').c_str(), customerView).IsNotValid());
    EXPECT_EQ(LastMessage(), "A name has at most 41 characters.");
    EXPECT_TRUE(Type(std::string(39, 'e').c_str(), employeeView).IsNotValid());
    EXPECT_TRUE(LastMessage().ends_with("at most 38 characters."));
}

TEST_F(NameAddingTest, DoesntOfferToAddANameOfAnotherType) {
    AddName("Lee, Ann");
    for (const char* text : {"Lee, Ann", "Ann Lee"}) {
        // Cleared so that the size below counts this round alone: one message that tells the type,
        // and no offer to add the name, in whichever order its parts were typed.
        person.messages.clear();
        EXPECT_TRUE(Type(text, vendorView).IsNotValid());
        ASSERT_EQ(person.messages.size(), 1u);
        EXPECT_NE(LastMessage().find("its type is Customer"), std::string::npos) << LastMessage();
    }
}

TEST_F(NameAddingTest, AsksForTheTypeWhereTheViewHasSeveral) {
    // No form handler is set yet, so the question for the type gets no answer and nothing is
    // added.
    EXPECT_TRUE(Type("Otto", allButCustomers).IsNotValid());
    person.use = [](FormWinTag& form) {
        form.Click(NameTypeForm::firstType + short{NAME_OTHER});
        form.Click(buttonOK);
    };
    EXPECT_EQ(Type("Otto", allButCustomers).GetType(), NAME_OTHER);
}

TEST_F(NameAddingTest, SetsItUpInItsForm) {
    person.use = [](FormWinTag& form) {
        EXPECT_STREQ(CName::GetNameFromFormWin(&form)->GetName(), "Vic");
        // The form opens with the typed text, and what is entered in field 1001 takes its place as
        // the name.
        EXPECT_EQ(form.Enter(1001, "Victor"), Result::ok);
        form.Click(buttonOK);
    };
    EXPECT_STREQ(Type("Vic", vendorView, {setUp}).GetName(), "Victor");
}

TEST_F(NameAddingTest, AJobBeginsLikeItsCustomer) {
    const auto cora = NewName("Cora");
    cora->SetTerms(CTerm(Add<CTerm>("Net 10"), featurePlain));
    cora->SetPaymentMethod(CPayMeth(Add<CPayMeth>("Barter"), featurePlain));
    cora->SetHasNotes(true);
    cora->SetEncryptedCreditCardNumber("4111111111111234");
    ASSERT_EQ(cora->Save(), Result::ok);
    // The part before the colon is the customer. Her terms go over to the job; her payment method,
    // notes and card don't.
    const CName job = Type("Cora:Roof", allNames);
    ASSERT_TRUE(job.IsValid()) << LastMessage();
    EXPECT_EQ(EdListGetFullName(job), "Cora:Roof");
    EXPECT_STREQ(job.GetTerms().GetName(), "Net 10");
    EXPECT_TRUE(job.GetPaymentMethod().IsNotValid());
    EXPECT_FALSE(job.GetHasNotes());
    EXPECT_TRUE(job.GetMaskedCreditCardNumber().IsEmpty());
}

TEST_F(NameAddingTest, SplitsTheNameOfAnEmployee) {
    constexpr std::int64_t byInitials = 1;
    const struct {
        const char* typed;
        std::int64_t mode;
        const char *first, *middle, *last, *initials, *name;
    } cases[] = {
        {"Stone, Emma Q", 0, "Emma", "Q", "Stone", "EQS", "Emma Q Stone"},
        {" Emma ", 0, "", "", "Emma", "E", "Emma"},
        {"A", byInitials, "", "", "A", "A", "A"},
        {"AB", byInitials, "A", "", "B", "AB", "A B"},
        {"ABCD", byInitials, "A", "B", "C", "ABC", "A B C"},
    };
    for (const auto& each : cases) {
        // The call writes to this buffer: split by words, the text becomes the joined name; split
        // by initials, it stays as typed. A single word is taken as the last name, and of ABCD the
        // fourth letter is dropped.
        char text[256];
        std::strcpy(text, each.typed);
        CName employee(0, featureSeparateEdit);
        ASSERT_TRUE(employee.SetupOrvaAdd(text, employeeView, each.mode, nullptr));
        EXPECT_STREQ(employee.GetFirst(), each.first);
        EXPECT_STREQ(employee.GetMi(), each.middle);
        EXPECT_STREQ(employee.GetLast(), each.last);
        EXPECT_STREQ(employee.GetInitials(), each.initials);
        EXPECT_STREQ(employee.GetName(), each.name);
        EXPECT_STREQ(text, each.mode ? each.typed : each.name);
    }

    // One that is there in the other order can't be added at once.
    ASSERT_TRUE(Type("Emma Stone", employeeView).IsValid()) << LastMessage();
    EXPECT_TRUE(Type("Stone, Emma", employeeView).IsNotValid());
    // The buttons are checked too, because a name that isn't valid could also come from another
    // refusal.
    EXPECT_EQ(person.messages.back().buttons, (std::vector<std::string>{setUp, "Cancel"}));
}

TEST_F(NameAddingTest, AnEmployeeForASalesRepBecomesNoOther) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetMarkNewEmpAsRep(true); }));
    EdListTag* reps = CSalesRep(featurePlain).GetList();
    // A new sales rep is open in its form and the employees are added from there, so they must not
    // become reps themselves. Cem Dorn, added later without that form, does become one, as the
    // preference asks.
    FormWinTag* rep = EdListDoEdit(reps, 0, 0);
    ASSERT_NE(rep, nullptr);
    person.use = [](FormWinTag& form) { form.Click(buttonOK); };
    EXPECT_TRUE(Type("Ann Bee", employeeView, {atOnce}, rep).IsValid()) << LastMessage();
    EXPECT_TRUE(Type("Ben Cox", employeeView, {setUp}, rep).IsValid()) << LastMessage();
    EXPECT_EQ(Names(reps), "");
    // The form is closed unsaved, so CD can come from the new employee alone.
    FormWinClose(rep, saveNothing, 0);
    EXPECT_TRUE(Type("Cem Dorn", employeeView).IsValid()) << LastMessage();
    EXPECT_EQ(Names(reps), "CD");
}

TEST_F(NameAddingTest, AsksForTheCurrency) {
    const auto [home, foreign] = UseCurrencies();
    // Without a handler the question for the currency isn't answered, and the vendor isn't added.
    EXPECT_TRUE(Type("Vic", vendorView).IsNotValid());
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.Enter(102, foreign.GetRecNum()), Result::ok);
        form.Click(buttonOK);
    };
    // Counted before the vendor is added, since one in a foreign currency brings at least one new
    // account with it.
    const int accounts = GetAccntListPtr()->GetTotUsed();
    const CName vendor = Type("Vic", vendorView);
    EXPECT_EQ(vendor.GetCurrency(), foreign);
    EXPECT_GT(GetAccntListPtr()->GetTotUsed(), accounts);
    EXPECT_EQ(EdListGetDropDownCells(vendor), (std::vector<std::string>{"Vic", "Vendor", "QAB"}));
    // Other names have no currency to be asked for.
    person.use = nullptr;
    EXPECT_TRUE(Type("Otto", otherNameView).IsValid());
}

}  // namespace
