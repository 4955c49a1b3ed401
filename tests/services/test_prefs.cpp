/*
 * Exercises the company preferences from setter to file and back. The fixture loads them into one
 * shared object and drops it before the company closes; setters change that object, PrefsWriteAll
 * stores it, PrefsReadAll takes in what the file holds, and PrefsChange makes and stores a change
 * in one step. Several tests play another user by writing rows directly, or listen for the notice
 * that follows a change. A last test without a fixture covers the state in which no company is
 * open.
 */
#include "platform/choicebook/prefs.h"

#include <vector>

#include "platform/choicebook/preference_table.h"
#include "platform/filewarden/sqlite_database.h"
#include "platform/toolbench/notify.h"
#include "tests/store/company.h"

namespace {

// Keeps the sales tax flag before and after each change, so a test can check both how many notices
// came and what they carried. Creating one is enough to be notified; the tests register nothing.
struct ChangeListener : CNotify<CNotifyDataPrefsChanged> {
    std::vector<std::pair<bool, bool>> salesTax;
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        // The flags are copied, so the record doesn't depend on how long the two preference
        // objects live.
        salesTax.emplace_back(change->m_hOldPrefs->GetSalesTaxEnabled(),
                              change->m_hNewPrefs->GetSalesTaxEnabled());
    }
};

class Prefs : public CompanyTest {
  protected:
    Prefs() { EXPECT_TRUE(PrefsReadAll().Succeeded()); }
    // This runs before the destructor of CompanyTest, so the preferences go while the rest of the
    // fixture still stands.
    ~Prefs() override { PrefsClose(); }
    // As another program would.
    static void WriteInFile(const char* name, const char* value) {
        // This goes around the loaded object, which learns of the new value at the next
        // PrefsReadAll.
        DBMgr::Statement write =
            Db().Prepare("INSERT OR REPLACE INTO preferences (name, value) VALUES (?, ?)");
        write.BindText(1, name);
        write.BindText(2, value);
        ASSERT_TRUE(write.Run().Succeeded());
    }

    // A reference to the global pointer, bound before the constructor body reads the preferences.
    // A copy would miss both the object that PrefsReadAll makes and the null that PrefsClose
    // leaves.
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
    // A preference that nobody set must still have its default after the round trip.
    EXPECT_FALSE(m_prefs->GetUseClasses());
    EXPECT_TRUE(m_prefs->GetDefaultShipMeth() == ElementRef(OvEnumerations::EL_SHIP, 7));
}

// For each kind, a value that differs with `n`. That of a flag differs from what it was.
struct Sample {
    int n;
    bool wasOn;
    OvEnumerations::EdListTypeType list;

    // The opposite of the initial value, because a flag that was never stored would otherwise pass
    // unnoticed.
    bool flag() const { return !wasOn; }
    int number() const { return n; }
    // The byte E9 lies outside ASCII, so the round trip covers text that isn't plain. The space
    // after it also ends the hex escape.
    std::string text() const { return "Caf\xE9 " + std::to_string(n); }
    // For n = 2 this is 2,000,002 units, so a loss of the smallest digits would show.
    BalType amount() const { return BalType::FromUnits(n * 1'000'001, BalType::quantity); }
    DateType32 date() const { return {29, 2, static_cast<std::uint16_t>(2000 + 4 * n)}; }
    ElementRef element() const { return ElementRef(list, n); }
};

TEST_F(Prefs, AllComeBackAsTheyWereSet) {
    // The first pass sets the values and the second compares them, with a write and a reopened
    // file in between. Counting starts over in each pass, so a preference gets the same n both
    // times.
    for (const bool isReading : {false, true}) {
        int n = 1;
        const auto next = [&](const char* name) {
            const Preference& preference = *FindPreference(name);
            // The flag is taken from the table's initial value and not from the current one, which
            // by the second pass has changed.
            return Sample{++n, preference.initial == "1", preference.list};
        };
// Each entry of preferences.def becomes one such block. Its kind is the name of a method of
// Sample, and its name completes the getter and the setter.
#define PREFERENCE(Kind, Name, ...)                          \
    if (const auto value = next(#Name).Kind(); isReading) {  \
        EXPECT_TRUE(m_prefs->Get##Name() == value) << #Name; \
    } else {                                                 \
        m_prefs->Set##Name(value);                           \
    }
// A preference with slots is found under its name with a slot number, so the entry for slot 0
// tells how many there are. Each slot draws its own n, so numbers or texts stored in the wrong
// slot would differ.
#define PREFERENCES(Kind, Name, ...)                                         \
    for (int slot = 0; slot < FindPreference(#Name "0")->slots; ++slot) {    \
        if (const auto value = next(#Name "0").Kind(); isReading) {          \
            EXPECT_TRUE(m_prefs->Get##Name(slot) == value) << #Name << slot; \
        } else {                                                             \
            m_prefs->Set##Name(slot, value);                                 \
        }                                                                    \
    }
#include "platform/choicebook/preferences.def"
        ASSERT_OK(PrefsWriteAll());
        PrefsClose();
        Reopen();
        ASSERT_OK(PrefsReadAll());
    }
}

TEST_F(Prefs, KeepTheTaxNumbersOfTheCompanySecret) {
    m_prefs->SetEmpID("12-3456789");
    m_prefs->SetPayrollStateID(63, "98-7654321");
    // The phone number is there for contrast: it has a hyphen too, and finding it shows that the
    // query below can find plain text.
    m_prefs->SetPhoneNumber("55-5550100");
    ASSERT_OK(PrefsWriteAll());
    DBMgr::Statement readable = Db().Prepare("SELECT name FROM preferences WHERE value LIKE '%-%'");
    ASSERT_TRUE(readable.Next());
    EXPECT_EQ(readable.GetText(0), "PhoneNumber");
    // A second row would mean that one of the tax numbers can be read in the file.
    EXPECT_FALSE(readable.Next()) << readable.GetText(0);
}

TEST_F(Prefs, KeepPercentagesAndBlanks) {
    EXPECT_TRUE(m_prefs->GetDefaultMarkup().IsBlank());
    const BalType rate = BalType::FromUnits(1'812'500, BalType::percentage);
    m_prefs->SetFinChrgRate(rate);
    EXPECT_EQ(m_prefs->GetFinChrgRate(), rate) << m_prefs->GetText("FinChrgRate");
    // Going back from a value to blank must clear it; a blank is not the same as zero.
    m_prefs->SetFinChrgRate(BalType());
    EXPECT_TRUE(m_prefs->GetFinChrgRate().IsBlank());
}

TEST_F(Prefs, OfOlderFilesAreFoundByTheirFormerNames) {
    // The two rows carry former names, yet the getters of the present names must find them.
    WriteInFile("ClosingDate", "20231231");
    WriteInFile("EnhancedReceiving", "1");
    ASSERT_OK(PrefsReadAll());
    EXPECT_EQ(m_prefs->GetCurrentClosingDate(), (DateType32{31, 12, 2023}));
    EXPECT_TRUE(m_prefs->GetEnhancedInventoryReceiving());

    // The former name was read as 1. After this change is stored, reading again must not let that
    // old value win.
    ASSERT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetEnhancedInventoryReceiving(false); }));
    ASSERT_OK(PrefsReadAll());
    EXPECT_FALSE(m_prefs->GetEnhancedInventoryReceiving());
}

TEST_F(Prefs, KnowWhichElementsTheyName) {
    using namespace OvEnumerations;
    const ElementRef account(EL_ACCNT, 5), other(EL_ACCNT, 6), item(EL_ITEM, 5);
    m_prefs->SetPRTax(9, account);
    m_prefs->SetFinChrgAccnt(account);
    m_prefs->SetDefaultTaxItem(item);
    // The account was put in the ninth slot first, but the answer doesn't follow the order of
    // setting. A slot is named with its number.
    EXPECT_EQ(m_prefs->FindNaming(account), (std::vector<std::string>{"FinChrgAccnt", "PRTax9"}));
    // The number 5 is in use for an account and an item, so a match needs the list as well as the
    // number.
    EXPECT_FALSE(m_prefs->Names(ElementRef(EL_SITE, 5)));
    EXPECT_FALSE(m_prefs->Names(ElementRef(EL_ACCNT)));

    // The item has the same record number as the account and must stay as it is.
    m_prefs->Replace(account, other);
    EXPECT_EQ(m_prefs->GetPRTax(9), other);
    EXPECT_FALSE(m_prefs->Names(account));
    EXPECT_EQ(m_prefs->GetDefaultTaxItem(), item);
}

TEST_F(Prefs, RememberThatBinsWereOn) {
    // Switching off what was never on leaves no trace; switching on and then off does.
    m_prefs->SetRSB(false);
    EXPECT_FALSE(m_prefs->GetWasRSBOn());
    m_prefs->SetRSB(true);
    m_prefs->SetRSB(false);
    EXPECT_TRUE(m_prefs->GetWasRSBOn());
}

TEST(PreferenceTable, SaysWhatAValueMayBe) {
    const struct {
        const char *name, *good, *bad;
    } cases[] = {
        {"UseClasses", "1", "2"},           {"UseClasses", "0", "yes"},
        {"UoMFeature", "2", "3"},           {"W2RefsYear99", "2024", "2024x"},
        {"DefaultMarkup", "12.5%", "much"}, {"CurrentClosingDate", "20240229", "20230229"},
        {"DefaultSite", "0", "-1"},
    };
    for (const auto& c : cases) {
        ASSERT_NE(FindPreference(c.name), nullptr) << c.name;
        EXPECT_OK(FindPreference(c.name)->Check(c.good));
        EXPECT_TRUE(FindPreference(c.name)->Check(c.bad).Failed()) << c.name;
    }
    // Names must match exactly: a number added to a single preference, a missing slot number or
    // one past the end finds nothing.
    for (const char* name : {"", "UseClasses0", "PRWage", "PRWage10"})
        EXPECT_EQ(FindPreference(name), nullptr) << name;
    // A default that fails its own check could never be stored as it stands.
    for (const Preference& preference : GetPreferences())
        EXPECT_OK(preference.Check(preference.initial));
}

TEST_F(Prefs, FollowWhatOtherUsersChange) {
    ChangeListener listener;
    const PrefsTag* before = m_prefs;
    // Set here but not written, so the 0 that the other user stores below must not replace it.
    m_prefs->SetUseClasses(true);
    WriteInFile("SalesTaxEnabled", "1");
    WriteInFile("UseClasses", "0");
    ASSERT_TRUE(PrefsReadAll().Succeeded());
    // Reading again updates the object in place, so pointers to it stay good.
    EXPECT_EQ(m_prefs, before);
    EXPECT_TRUE(m_prefs->GetSalesTaxEnabled());
    EXPECT_TRUE(m_prefs->GetUseClasses()) << "not written yet, so it must not get lost";
    // Nothing has changed since the last read, so this one must not add a second notice.
    ASSERT_TRUE(PrefsReadAll().Succeeded());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(false, true)}));
}

TEST_F(Prefs, AreChangedAsAWholeOrNotAtAll) {
    ChangeListener listener;
    ASSERT_TRUE(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); }).Succeeded());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(false, true)}));
    // Without its table the write must fail, and then neither the value nor the listener may see
    // the change.
    ASSERT_TRUE(Db().Execute("DROP TABLE preferences").Succeeded());
    EXPECT_TRUE(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(false); }).Failed());
    EXPECT_TRUE(m_prefs->GetSalesTaxEnabled());
    EXPECT_EQ(listener.salesTax.size(), 1u);
}

TEST_F(Prefs, AreLeftAsTheyAreWithoutWaitingForAnotherUser) {
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); }));
    Util::Status status;
    const auto ben = DBMgr::OpenDatabase(path, DBMgr::OpenMode::existing, status);
    // BEGIN IMMEDIATE takes the write lock of SQLite. The change below sets what is already set,
    // so it must succeed without needing that lock.
    ASSERT_TRUE(ben && ben->Execute("BEGIN IMMEDIATE").Succeeded());
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); }));
}

TEST_F(Prefs, GoBackWithTheTransactionThatWroteThem) {
    ChangeListener listener;
    {
        // The helper ends without a commit and rolls back. The object then returns to false, and
        // the one notice is about that return, from true to false.
        DBMgr::DMTransactionHelper transaction;
        m_prefs->SetSalesTaxEnabled(true);
        ASSERT_TRUE(PrefsWriteAll().Succeeded());
    }
    EXPECT_FALSE(m_prefs->GetSalesTaxEnabled());
    EXPECT_EQ(listener.salesTax, (std::vector{std::pair(true, false)}));
}

// No fixture opens a company here, so both calls must report failure.
TEST(PrefsWithoutFile, CantBeReadOrWritten) {
    EXPECT_TRUE(PrefsReadAll().Failed());
    EXPECT_TRUE(PrefsWriteAll().Failed());
}

}  // namespace
