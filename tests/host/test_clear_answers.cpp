// The program does what was typed, or says what it did instead.
#include "lists/names/el_cname.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "tests/host/typist.h"

namespace {

// Adds a look at the name list itself, to check what commands did to entries and not only what
// they said.
class ClearAnswers : public TerminalTest {
  protected:
    static bool IsActive(const char* name) {
        // Jobs are looked up by their full name, such as "Cora:Roof". Record 0 means that there is
        // none, and counts as not active.
        const int recNum = EdListStringToItem(GetNameListPtr(), name, 0, searchExact);
        return recNum != 0 && !GetNameListPtr()->GetHeader(recNum)->GetIsHidden();
    }
};

// "Ship" isn't the whole label of the field, so the answer repeats the number and full label of
// the one that took the text.
TEST_F(ClearAnswers, APersonSeesWhichFieldHasTakenAText) {
    SitDown();
    Type("open Ship Via; new; set Ship UPS; cancel");
    EXPECT_EQ(After("set Ship UPS"), "   1  Shipping Method: UPS\n");
}

// After the first close, 1 and ok lead to a saved UPS; after the second, 2 drops FedEx.
TEST_F(ClearAnswers, AFilledFormIsNotClosedUnasked) {
    SitDown();
    Type("open Ship Via; new; set 1 UPS; close; 1; ok; new; set 1 FedEx; close; 2");
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    EXPECT_TRUE(Has(typist.seen, "isn't saved yet"));
}

// If "OK Tyres" were read as ok, UPS would be saved. The empty list shows that it wasn't.
TEST_F(ClearAnswers, WhatFollowsAWholeCommandIsNoCommand) {
    EXPECT_FALSE(Type("open Ship Via; new; set 1 UPS; OK Tyres; Next plc"));
    EXPECT_EQ(Names(GetShipListPtr()), "");
    EXPECT_TRUE(Has(After("OK Tyres"), "Type \"ok\" alone"));
}

// The first delete asks something the script doesn't answer, and "new" still has to work as a
// command, or FedEx would be missing. The second delete is followed by its answer, and removes
// UPS.
TEST_F(ClearAnswers, AnUnexpectedQuestionTakesNoLineOfAScript) {
    Add("UPS");
    EXPECT_FALSE(Type("open Ship Via; delete UPS; new; set 1 FedEx; ok; delete UPS; y"));
    EXPECT_EQ(Names(GetShipListPtr()), "FedEx");
}

// "vend" begins two titles, Vendor List and Vendor Type List, and has to open the first. Case
// doesn't matter.
TEST_F(ClearAnswers, TheNamesOfEachTypeOpenByTheBeginningOfTheirTitles) {
    const std::pair<const char*, const char*> cases[] = {{"vend", "Vendor List"},
                                                         {"Customer:Job List", "Customer:Job List"},
                                                         {"empl", "Employee List"},
                                                         {"Vendor Type", "Vendor Type List"}};
    for (const auto& [typed, title] : cases) {
        ASSERT_TRUE(Type(std::string("open ") + typed)) << typist.seen;
        EXPECT_STREQ(Session::GetWindow()->m_title.c_str(), title) << typed;
    }
}

// The count of 2 is for the jobs, without Cora. Undo has to bring back all three, and so does the
// second "inactive Cora" once its question is answered with Yes.
TEST_F(ClearAnswers, WhatBecomesInactiveWithAnEntryIsToldAndComesBackWithIt) {
    ASSERT_TRUE(
        Type("open Customers; new; set 1 Cora; ok; select Cora; new job; set 1 Roof; next; "
             "set 1 Wall; ok; inactive Cora"))
        << typist.seen;
    EXPECT_TRUE(Has(After("inactive Cora"), "inactive with it now: 2"));
    EXPECT_FALSE(IsActive("Cora:Roof"));
    ASSERT_TRUE(Type("undo")) << typist.seen;
    EXPECT_TRUE(IsActive("Cora") && IsActive("Cora:Roof") && IsActive("Cora:Wall"));
    // Later, a person is asked.
    ASSERT_TRUE(Type("inactive Cora; hidden; inactive Cora; Yes")) << typist.seen;
    EXPECT_TRUE(IsActive("Cora") && IsActive("Cora:Roof") && IsActive("Cora:Wall"));
}

// The name is taken by a customer, so the answer has to give that as the reason.
TEST_F(ClearAnswers, ARepMayBeAnyoneButACustomer) {
    EXPECT_FALSE(Type("open Customers; new; set 1 Cora; ok; open Sales Reps; new; set 1 Cora"));
    EXPECT_TRUE(Has(typist.seen, "\"Cora\" is there already, but of a type that can't be chosen"));
}

}  // namespace
