// Customer messages: what they do differently from other small lists.
#include "lists/small/el_ccmsg.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "tests/lists/lists.h"

// Checks customer messages through the memo list and the elements in it: how much of a text is
// kept, how line breaks are shown, how the inactive state is reported, and how a transaction that
// names a message holds on to it.
class MessageTest : public ListTest {};

TEST_F(MessageTest, KeepsWhatFitsOfAText) {
    const int message = Add<CMemo>(std::string(150, 'x').c_str());
    Reopen();
    // A message keeps 101 characters, so the last 49 of the 150 are dropped.
    EXPECT_EQ(CMemo(message, featurePlain).GetName(), std::string(101, 'x'));
}

TEST_F(MessageTest, FitsARowOfTheList) {
    CMemo message(Add<CMemo>("Thank you!\nCome again."), featurePlain);
    // Room for 101 characters and the closing zero.
    char text[102];
    GetMemoListPtr()->Send(ELMSG_COPY_ELEMENT_NAME, 0, &message, text);
    EXPECT_STREQ(text, "Thank you! Come again.");
    GetMemoListPtr()->Send(ELMSG_COPY_QUALIFIED_NAME, 0, &message, text);
    EXPECT_STREQ(text, "Thank you!\nCome again.");
}

TEST_F(MessageTest, TheDictionaryTellsWhichAreInactive) {
    constexpr short inactive = 1;
    CMemo message(Add<CMemo>("Thank you!"), featurePlain);
    const CElComponent* fields = ElDictGetComponent(GetMemoListPtr());
    EXPECT_EQ(fields->GetNumber(inactive, message.GetRecNum()), 0);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &message, 0, setInactive));
    EXPECT_EQ(fields->GetNumber(inactive, message.GetRecNum()), 1);
}

TEST_F(MessageTest, StaysWhileATransactionNamesIt) {
    CMemo message(Add<CMemo>("Thank you!"), featurePlain);
    CMemo other(Add<CMemo>("Come again."), featurePlain);
    MasterType reminder;
    reminder.SetMemorized(true);
    reminder.SetDunningMemo(message);
    ASSERT_TRUE(reminder.Write());
    // The memorized reminder blocks deleting. Merging is allowed, because it makes the reminder
    // name the other message.
    EXPECT_FALSE(EdListDoDelete(GetMemoListPtr(), 0, &message, true, deleteNow));
    EXPECT_NE(LastMessage().find("a memorized transaction uses it"), std::string::npos);
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMerge(GetMemoListPtr(), 0, &message, &other, 21), Result::ok);
    // Read again, because the object in memory was filled before the merge.
    ASSERT_TRUE(reminder.Read(reminder.GetRecNum()));
    EXPECT_TRUE(reminder.GetDunningMemo() == other);
}
