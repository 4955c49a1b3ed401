// Finding and choosing entries as a person names them, and reading which one is which.
#include "lists/small/el_cproj.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/typed_names.h"
#include "tests/host/typist.h"

namespace {

// Builds scripts for accounts that share a name under different parents.
class FindingTest : public TerminalTest {
  protected:
    // Each script ends in "; ", so several can be joined. With a parent, the box has to be checked
    // before the parent is set.
    static std::string Expense(const std::string& name, const std::string& whole = "") {
        return "new Expense; set Account Name " + name +
               (whole.empty() ? "; ok; "
                              : "; check Subaccount of; set Subaccount of " + whole + "; ok; ");
    }
    // Parents come before their subaccounts. "F&B" is there twice, below Airport and below
    // Downtown, which makes the bare name ambiguous.
    const std::string outlets = "open 1; " + Expense("Utilities") +
                                Expense("Electricity", "Utilities") + Expense("Airport") +
                                Expense("F&B", "Airport") + Expense("Downtown") +
                                Expense("F&B", "Downtown");
};

// Electricity is there once and needs no parent. "f&b" fits two accounts, so both are offered by
// full name and the next line of the script chooses.
TEST_F(FindingTest, TakesAnEntryByItsOwnName) {
    ASSERT_TRUE(Type(outlets +
                     "open 3; new Service; set Item Name Wiring; set Account Electricity; ok; "
                     "new Service; set Item Name Lunch; set Account f&b; Airport:F&B; ok; "
                     "details Wiring; details Lunch"))
        << typist.seen;
    EXPECT_TRUE(Has(After("set Account f&b"), "1  Airport:F&B\n  2  Downtown:F&B\n"));
    EXPECT_TRUE(Has(After("details Wiring"), "Account: Utilities:Electricity\n"));
    EXPECT_TRUE(Has(After("details Lunch"), "Account: Airport:F&B\n"));
}

// Sales is below Art, but with numbers turned on it is shown by its own number and name, without
// the parent. The number alone is enough to choose it. The bytes C2 B7 are the middle dot in
// UTF-8.
TEST_F(FindingTest, ShowsDropDownsByTheNumbersThatSortThem) {
    ASSERT_TRUE(
        Type("prefer UseANumbers on; open 1; new Income; set Number 4900; "
             "set Account Name Art; ok; new Income; set Number 4000; set Account Name "
             "Sales; check Subaccount of; set Subaccount of Art; ok; "
             "open 3; new Service; choices Account; set Item Name Print; "
             "set Account 4000; ok; details Print"))
        << typist.seen;
    EXPECT_TRUE(Has(After("choices Account"), "4900 \xC2\xB7 Art"));
    EXPECT_TRUE(Has(After("choices Account"), "4000 \xC2\xB7 Sales"));
    EXPECT_TRUE(Has(After("details Print"), "Account: 4000 \xC2\xB7 Sales\n"));
}

// The third vendor is typed as a plain E followed by a combining accent, and has to be found and
// shown as the single letter.
TEST_F(FindingTest, NamesWithAccentsStandAndAreFoundWithTheirLetters) {
    ASSERT_TRUE(
        Type("open Vendors; new; set 1 Zebra; next; set 1 Z\xC3\xBCrich AG; next; "
             "set 1 E\xCC\x81thier; next; set 1 Frey; ok; show; find ethier; "
             "select \xC3\x89thier; find; details Zurich AG"))
        << typist.seen;
    const std::string all = After("show");
    // Sorted by bytes, the accented E would come after F, as its first byte is greater than a
    // plain letter.
    EXPECT_LT(all.find("\xC3\x89thier"), all.find("Frey"));
    EXPECT_LT(all.find("Zebra"), all.find("Z\xC3\xBCrich AG"));
    EXPECT_TRUE(Has(After("find ethier"), "1  \xC3\x89thier\n"));
}

// Names are stored here with one byte for each accented letter. An entry with exactly the typed
// accents wins: "Zurich" means only the branch, though another class differs just by its accent.
// If none has them, accents are ignored and the flag is set, as for "Buro". Case and outer spaces
// don't count, while a part of a name, such as "ro", finds nothing.
TEST_F(FindingTest, ANameStandsForTheSameEntriesWhereverItIsTyped) {
    const auto add = [](const char* name, int parent = 0) {
        CClass added(0, featurePlain);
        EXPECT_EQ(added.SetName(name), Result::ok);
        EXPECT_EQ(added.SetParent(CClass(parent, featurePlain)), Result::ok);
        EXPECT_EQ(added.Save(), Result::ok);
        return added.GetRecNum();
    };
    // Parents are made first, since their record numbers go into the later calls. Entries with the
    // same name are expected in the order of their parents, Bern before the other one, and not in
    // the order in which they were made.
    const int zurich = add("Z\xFCrich"), bern = add("Bern"), desk = add("B\xFCro", zurich),
              room = add("B\xFCro", bern), branch = add("Zurich", bern);
    const struct {
        const char* typed;
        std::vector<int> records;
        bool hasOtherAccents;
    } cases[] = {
        {" z\xDCRICH ", {zurich}, false},
        {"Zurich", {branch}, false},
        {"bern:buro", {room}, true},
        {"b\xFCro", {room, desk}, false},
        {"Buro", {room, desk}, true},
        {"ro", {}, false},
        {"", {}, false},
    };
    EdListTag* list = EdListTypeToList(OvEnumerations::EL_CLASS);
    for (const auto& [typed, records, hasOtherAccents] : cases) {
        const TypedName meant = EdListFindTyped(list, EdListGetRecords(list), typed);
        EXPECT_EQ(meant.records, records) << typed;
        EXPECT_EQ(meant.hasOtherAccents, hasOtherAccents) << typed;
    }
}

// The parent is found without its accent, and only Store is new. Yes agrees to add it, one ok
// saves it and the other saves Shelf below it.
TEST_F(FindingTest, ATypedPartGoesBelowTheEntryThatIsMeant) {
    ASSERT_TRUE(
        Type("open Class List; new; set 1 Z\xC3\xBCrich; next; set 1 Shelf; check Subclass of; "
             "set 3 Zurich:Store; Yes; ok; ok; show"))
        << typist.seen;
    EXPECT_TRUE(Has(After("show"), "Z\xC3\xBCrich\n     2    Store\n     3      Shelf\n"));
}

// Once inactive, the accented name is out of sight. Typing it again must not fall back to
// "Muller", which differs only by the accent, or the wrong vendor would be made inactive.
TEST_F(FindingTest, ANameOutOfSightMeansNoOtherEntry) {
    ASSERT_TRUE(
        Type("open Vendors; new; set 1 M\xC3\xBCller; next; set 1 Muller; ok; "
             "inactive M\xC3\xBCller"))
        << typist.seen;
    EXPECT_FALSE(Type("inactive M\xC3\xBCller"));
    EXPECT_TRUE(Has(typist.seen, "isn't shown now")) << typist.seen;
    EXPECT_TRUE(Type("inactive Muller")) << typist.seen;
}

// The terms are accepted all the same: the whole script succeeds, and the person is only told.
TEST_F(FindingTest, SaysThatATypedEntryIsInactive) {
    ASSERT_TRUE(Type(
        "open Terms List; new; set 1 Net 9; ok; inactive Net 9; open Vendors; new; set 1 Mill; "
        "tab Payment Settings; set PAYMENT TERMS Net 9; ok"))
        << typist.seen;
    EXPECT_TRUE(Has(After("set PAYMENT TERMS Net 9"), "\"Net 9\" is inactive")) << typist.seen;
}

// The text is looked for within the amount as shown, so "550.5" is found in "1,550.50". Saw has no
// such amount and stays out.
TEST_F(FindingTest, LooksAtAllThatTheListShows) {
    ASSERT_TRUE(
        Type("open Vendors; new; set 1 Mill; set Opening Balance 1,550.50; next; set 1 Saw; ok; "
             "find 550.5; find mill; find 77"))
        << typist.seen;
    EXPECT_TRUE(Has(After("find 550.5"), "     1  Mill"));
    EXPECT_FALSE(Has(After("find 550.5"), "Saw"));
    EXPECT_TRUE(Has(After("find mill"), "     1  Mill"));
    EXPECT_TRUE(Has(After("find 77"), "No entry has the text"));
}

TEST_F(FindingTest, AMergeLeavesNothingOutOfSight) {
    // The first ok belongs to the form of the balance, the second to the account.
    const auto balance = [](const std::string& amount) {
        return "press Enter Opening Balance; set Statement Ending Balance " + amount +
               "; set Statement Ending Date 1/31/2026; ok; ok; ";
    };
    // Renaming Till to a name in use merges the two after Yes. Safe was inactive, and would hide
    // the 500.00 if it stayed so.
    ASSERT_TRUE(Type("open 1; new Bank; set Account Name Till; " + balance("500") +
                     "new Bank; set Account Name Safe; ok; inactive Safe; "
                     "edit Till; set Account Name Safe; ok; Yes"))
        << typist.seen;
    EXPECT_TRUE(Has(typist.seen, "\"Safe\" is inactive, and will be active again."));
    EXPECT_TRUE(Has(After("Yes"), "Safe"));
    EXPECT_TRUE(Has(After("Yes"), "500.00"));

    // A new account can't take the name of an inactive one, and the answer says how to see that
    // one.
    EXPECT_FALSE(Type("inactive Safe; Yes; new Bank; set Account Name Safe; ok"));
    EXPECT_TRUE(Has(typist.seen, "\"Safe\" is inactive: show inactive entries to find it."));
}

// The balance has to appear as it was entered, without a minus sign.
TEST_F(FindingTest, ShowsWhatIsOwedToVendorsAsTheFormDoes) {
    ASSERT_TRUE(
        Type("open Vendors; new; set 1 Mill; set Opening Balance 1,550.50; "
             "tab Payment Settings; set Credit Limit 5,000; ok; details Mill"))
        << typist.seen;
    for (const char* line :
         {"Balance: 1,550.50\n", "Balance Total: 1,550.50\n", "Credit Limit: 5,000.00\n"}) {
        EXPECT_TRUE(Has(After("details Mill"), line));
    }
}

}  // namespace
