// What frame/orvanta.h tells programs that use the lists, as they would write it.
#include "frame/orvanta.h"

#include "lists/names/el_cname.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/session.h"
#include "tests/items/figures.h"

using namespace OvEnumerations;

namespace {

class OtherProgramsTest : public ItemFigures::Fixture {
  protected:
    // Text that can't be parsed fails the test but doesn't stop it, and the amount is returned all
    // the same. The form decides how the text is read: 0 for money, BalType::quantity for counts.
    static BalType Amount(const char* text, std::uint8_t form = 0) {
        BalType amount;
        EXPECT_TRUE(String2Bal(text, form, amount)) << text;
        return amount;
    }
};

TEST_F(OtherProgramsTest, NewElementsBringTheirOpeningFigures) {
    CAccnt bank(0, featurePlain);
    bank.SetType(ACCNT_BANK);
    bank.SetName("Savings");
    bank.SetBalance(Amount("1,250.00"));
    ASSERT_EQ(bank.Save(), Result::ok);
    // Read through a second object made from the record number, so the figure can't come from what
    // bank itself still holds.
    EXPECT_EQ(Money2Str(CAccnt(bank.GetRecNum(), featurePlain).GetEndingBal()), "1,250.00");

    CName customer(0, featurePlain);
    customer.SetName("Harbor Bakery");
    customer.InternalSetEndingBal(Amount("80"), Amount("80"));
    ASSERT_EQ(customer.Save(), Result::ok);
    EXPECT_EQ(Money2Str(CName(customer.GetRecNum(), featurePlain).GetEndingBal()), "80.00");

    CItem bolt(0, featurePlain);
    Begin(bolt, "Bolt", ITEM_INVENTORY);
    CItemEditStateType stock;
    stock.SetQtyOnHand(Amount("200", BalType::quantity));
    stock.totalValue = Amount("50");
    ASSERT_EQ(bolt.Save(nullptr, 0, &stock), Result::ok);
    const CItem stored(bolt.GetRecNum(), featurePlain);
    EXPECT_EQ(Money2Str(stored.GetQtyOnHand()), "200");
    EXPECT_EQ(Money2Str(stored.GetValOnHand()), "50.00");
}

TEST_F(OtherProgramsTest, SeveralSavesAreOne) {
    // One transaction spans all the saves. Returning early leaves it without Commit, which gives
    // up the ships already saved in this call.
    const auto import = [](std::initializer_list<const char*> names) {
        DBMgr::DMTransactionHelper all;
        for (const char* name : names) {
            CShip ship(0, featurePlain);
            if (Result::Failed(ship.SetName(name)) || Result::Failed(ship.Save())) return false;
        }
        return all.Commit().Succeeded();
    };
    // The second "Air" is refused as a duplicate, after "Air" and "Sea" were saved. The empty list
    // below shows that those two went with it.
    EXPECT_FALSE(import({"Air", "Sea", "Air"}));
    EXPECT_EQ(Names(GetShipListPtr()), "");
    EXPECT_TRUE(import({"Air", "Sea"}));
    EXPECT_EQ(Names(GetShipListPtr()), "Air Sea");
}

TEST_F(OtherProgramsTest, AnOvertakenEditBeginsAnewWithWhatTheOtherUserSaved) {
    OtherUser ben(path);
    CShip ship(Add("Air"), featurePlain);
    const std::string seen = ship.GetName();
    // Gives the record a higher change number behind the back of ship, which still holds the state
    // it loaded. That makes the save below fail with noWriteLock.
    ben.Change(ship.GetRecNum(), "name = 'Air freight'");
    ship.SetName((seen + " mail").c_str());
    ASSERT_EQ(ship.Save(), ListResult::noWriteLock);
    EXPECT_NE(Refuse(ListResult::noWriteLock, ship).GetMessage().find("in the meantime"),
              std::string::npos);
    // Gives up "Air mail" and takes the stored name, so the next save starts from the other user's
    // state and is accepted.
    ship.DropChanges();
    EXPECT_STREQ(ship.GetName(), "Air freight");
    EXPECT_EQ(ship.Save(), Result::ok);
    EXPECT_EQ(Names(GetShipListPtr()), "Air freight");
}

TEST_F(OtherProgramsTest, NewsOfOtherUsersComeWhenTheListsAreRefreshed) {
    struct News : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            // Add below also happens while news is listening, so this program's own changes have
            // to be passed over.
            if (change->m_isForeign && change->m_element) heard += change->m_element->GetName();
        }
        std::string heard;
    } news;
    OtherUser ben(path);
    const int air = Add("Air");
    ben.Change(air, "name = 'Sea'");
    // The change went straight into the database over Ben's own connection, so nothing is heard
    // until the refresh.
    EXPECT_EQ(news.heard, "");
    EdListRefreshLists();
    EXPECT_EQ(news.heard, "Sea");
}

}  // namespace
