#include "platform/choicebook/prefs.h"

#include <vector>

#include "platform/toolbench/notify.h"
#include "tests/store/company.h"

namespace {

struct ChangeListener : CNotify<CNotifyDataPrefsChanged> {
    std::vector<std::pair<bool, bool>> salesTax;
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        salesTax.emplace_back(change->m_hOldPrefs->GetSalesTaxEnabled(),
                              change->m_hNewPrefs->GetSalesTaxEnabled());
    }
};

class Prefs : public CompanyTest {
  protected:
    Prefs() { EXPECT_TRUE(PrefsReadAll().Succeeded()); }
    ~Prefs() override { PrefsClose(); }
    // As another program would.
    static void WriteInFile(const char* name, const char* value) {
        DBMgr::Statement write =
            Db().Prepare("INSERT OR REPLACE INTO preferences (name, value) VALUES (?, ?)");
        write.BindText(1, name);
        write.BindText(2, value);
        ASSERT_TRUE(write.Run().Succeeded());
    }

    PrefsTag*& m_prefs = PrefGetPrefHandleRef();
};

TEST_F(Prefs, AreKeptInTheCompanyFile) {
    EXPECT_FALSE(m_prefs->GetSalesTaxEnabled());
    EXPECT_FALSE(m_prefs->GetDefaultShipMeth().IsValid());
    m_prefs->SetSalesTaxEnabled(true);
    m_prefs->SetDefaultShipMeth(ElementRef(OvEnumerations::EL_SHIP, 7));
    ASSERT_TRUE(PrefsWriteAll().Succeeded());

    PrefsClose();
    EXPECT_EQ(m_prefs, nullptr);
    Reopen();
    ASSERT_TRUE(PrefsReadAll().Succeeded());
    EXPECT_TRUE(m_prefs->GetSalesTaxEnabled());
    EXPECT_FALSE(m_prefs->GetUseClasses());
    EXPECT_TRUE(m_prefs->GetDefaultShipMeth() == ElementRef(OvEnumerations::EL_SHIP, 7));
}

TEST_F(Prefs, FollowWhatOtherUsersChange) {
    ChangeListener listener;
    const PrefsTag* before = m_prefs;
    m_prefs->SetUseClasses(true);
    WriteInFile("SalesTaxEnabled", "1");
    WriteInFile("UseClasses", "0");
    ASSERT_TRUE(PrefsReadAll().Succeeded());
    EXPECT_EQ(m_prefs, before);
    EXPECT_TRUE(m_prefs->GetSalesTaxEnabled());
    EXPECT_TRUE(m_prefs->GetUseClasses()) << "not written yet, so it must not get lost";
    ASSERT_TRUE(PrefsReadAll().Succeeded());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(false, true)}));
}

TEST_F(Prefs, AreChangedAsAWholeOrNotAtAll) {
    ChangeListener listener;
    ASSERT_TRUE(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); }).Succeeded());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(false, true)}));
    ASSERT_TRUE(Db().Execute("DROP TABLE preferences").Succeeded());
    EXPECT_TRUE(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(false); }).Failed());
    EXPECT_TRUE(m_prefs->GetSalesTaxEnabled());
    EXPECT_EQ(listener.salesTax.size(), 1u);
}

TEST_F(Prefs, GoBackWithTheTransactionThatWroteThem) {
    ChangeListener listener;
    {
        DBMgr::DMTransactionHelper transaction;
        m_prefs->SetSalesTaxEnabled(true);
        ASSERT_TRUE(PrefsWriteAll().Succeeded());
    }
    EXPECT_FALSE(m_prefs->GetSalesTaxEnabled());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(true, false)}));
}

TEST(PrefsWithoutFile, CantBeReadOrWritten) {
    EXPECT_TRUE(PrefsReadAll().Failed());
    EXPECT_TRUE(PrefsWriteAll().Failed());
}

}  // namespace
