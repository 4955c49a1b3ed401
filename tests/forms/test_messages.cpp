/*
 * Shows warnings, confirmations and action boxes, with and without a Person to see them. With one,
 * each message lands in `person.messages` and the next prepared click answers it; without one, the
 * text goes to the log and questions are answered with no or 0. A delayed warning appears when the
 * pending messages are processed.
 */
#include "platform/formsmith/messages.h"

#include <gtest/gtest.h>

#include "platform/basekit/ops.h"
#include "platform/frontdesk/main_window.h"
#include "tests/forms/person.h"

namespace {

TEST(Messages, EveryNumberHasItsText) {
    Person person;
    for (int number : {156, 208, 227, 270, 295, 1499}) OVWarnMsgO(number);
    for (int number : {15017, 15018, 15030, 15031}) {
        // Each box offers the one action that is named in its number, and Cancel.
        EXPECT_EQ(OVActionMessageO(GetOVWinInstance(), number), 0);
        // Uses the first button of the box just shown. The result is then the number less 15000,
        // so 15018 gives 18, whereas the call without a click gave 0.
        person.clicks = {person.messages.back().buttons[0]};
        EXPECT_EQ(OVActionMessageWithHelpO(GetOVWinInstance(), number, "HAP"), number - 15000);
        EXPECT_EQ(person.messages.back().help, "HAP");
    }
    for (const ScreenMessage& message : person.messages) EXPECT_GT(message.text.size(), 40u);
}

TEST(Messages, AreLoggedWithoutAScreenAndQuestionsGetTheirSafeAnswer) {
    std::vector<std::string> log;
    auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { log.push_back(text); });
    OVWarnMsgO("The list is full.");
    EXPECT_FALSE(OVConfirmMsgO("Items", "Delete all?"));
    EXPECT_EQ(OVActionMessageO(GetOVWinInstance(), 15018), 0);
    OVWarnMsgO(99999);
    Util::Ops::SetLogHandler(before);
    ASSERT_EQ(log.size(), 5u);
    EXPECT_EQ(log[0], "The list is full.");
    EXPECT_EQ(log[1], "Delete all?");
    EXPECT_TRUE(log[3].starts_with("Check failed: There is no text for message 99999."));
    EXPECT_EQ(log[4], "(message 99999)");
}

TEST(Messages, AConfirmationIsClickedYes) {
    Person person;
    person.clicks = {"&Yes", "&No"};
    EXPECT_TRUE(OVConfirmMsgO("Items", "Delete all?"));
    EXPECT_FALSE(OVConfirmMsgO("Items", "Delete all?"));
    EXPECT_EQ(person.messages[0].title, "Items");
}

TEST(Messages, ADelayedWarningWaitsForTheEndOfTheOperation) {
    Person person;
    // Nothing is shown when the object is made, and the test keeps no pointer to it; ProcessAll
    // finds it.
    new DelayedWarnMsg("The list is full.");
    EXPECT_TRUE(person.messages.empty());
    AppMsg::ProcessAll();
    ASSERT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(person.messages[0].text, "The list is full.");
}

}  // namespace
