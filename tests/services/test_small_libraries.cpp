/*
 * Covers four small pieces that have little to do with each other: guessing the type of a payment
 * method from its name, filtering a list by text, showing row errors once, and showing an upgrade
 * error with a button of its own. The row errors are the one part with state that outlives a test,
 * so that test resets it at its start and its end.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/cardgate/payment_method_type.h"
#include "platform/extrapack/search_subform.h"
#include "platform/extrapack/upgrade_flow.h"
#include "platform/rowcellar/edit_list_element.h"
#include "tests/forms/person.h"

namespace {

TEST(PaymentMethodType, IsInferredFromTheName) {
    using namespace OvEnumerations;
    struct Case {
        const char* name;
        PayMethTypeType type;
    };
    // Several names hold more than one hint. Visa Debit is a debit card and not a Visa, and
    // E-Check is not an ordinary check. Case doesn't matter, and a name without a hint, or an
    // empty one, gives the type for others.
    for (const Case& test : {
             Case{"VISA", PAYMETH_VISA},
             Case{"Visa Debit", PAYMETH_DEBIT_CARD},
             Case{"Master Card", PAYMETH_MASTERCARD},
             Case{"Store credit card", PAYMETH_OTHER_CREDIT_CARD},
             Case{"Gift card", PAYMETH_GIFT_CARD},
             Case{"E-Check", PAYMETH_E_CHECK},
             Case{"Cashier's check", PAYMETH_CHECK},
             Case{"Petty cash", PAYMETH_CASH},
             Case{"Barter", PAYMETH_OTHER},
             Case{"", PAYMETH_OTHER},
         })
        EXPECT_EQ(InferTypeFromPaymentMethodName(test.name), test.type) << test.name;
}

TEST(ListSearch, ShowsTheNamesThatContainTheText) {
    ListSearchSubformHandler search(44, 30350);
    // Without a text to find, every name matches. With one, case is ignored and an empty name no
    // longer matches.
    EXPECT_TRUE(search.Matches("Overnight"));
    search.SetFindText("NIGHT");
    EXPECT_TRUE(search.Matches("Overnight"));
    EXPECT_FALSE(search.Matches("Freight"));
    EXPECT_FALSE(search.Matches(""));
    search.SetFindText("");
    EXPECT_TRUE(search.Matches("Freight"));
}

// Makes ReportError callable from the test.
struct Rows : RowcellarEditListElement {
    using RowcellarEditListElement::ReportError;
};
// Note is a plain function with no object to write to, so the messages gather here and the test
// clears them first.
std::vector<std::string> shown;
void Note(const char* text) { shown.emplace_back(text); }

TEST(RowErrors, AreShownOnceUntilReset) {
    shown.clear();
    Rows::ResetErrorsSeenAndProvideMsgProc(Note);
    // The third text repeats the first and must be dropped.
    for (const char* text : {"Row 1 is damaged.", "Row 2 is damaged.", "Row 1 is damaged."})
        Rows::ReportError(text);
    EXPECT_EQ(shown, (std::vector<std::string>{"Row 1 is damaged.", "Row 2 is damaged."}));
    // The reset forgets which errors were seen, so row 1 is shown again and the count goes from 2
    // to 3.
    Rows::ResetErrorsSeenAndProvideMsgProc(Note);
    Rows::ReportError("Row 1 is damaged.");
    EXPECT_EQ(shown.size(), 3u);
    // Without a procedure a report is silent, and later tests no longer reach Note.
    Rows::ResetErrorsSeenAndProvideMsgProc(nullptr);
    Rows::ReportError("Row 1 is damaged.");
    EXPECT_EQ(shown.size(), 3u);
}

TEST(UpgradeFlow, ShowsErrorsWithItsOwnButton) {
    Person person;
    CUpgradeWizardError error;
    error.SetButtonName("Ok");
    error.Show("The file can't be read.");
    ASSERT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(person.messages[0].text, "The file can't be read.");
    EXPECT_EQ(person.messages[0].buttons, std::vector<std::string>{"Ok"});
}

}  // namespace
