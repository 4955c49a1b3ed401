// Accounts and their banks: numbers that only who may sees, online services, registers, checks.
#include <fstream>

#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/recommended_accounts.h"
#include "platform/bankwire/bank_logos.h"
#include "platform/bankwire/online_caches.h"
#include "platform/confirmkit/confirm.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/hostframe/global_values.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/users.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/settings_file.h"
#include "platform/viewmemo/list_preferences.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

// Starts each test with two saved banks, First Bank with both services and OFX Bank with OFX. The
// helpers make online accounts at First Bank, change the bank under them, and read what the
// company file holds.
class BankingTest : public AccountTest {
  protected:
    BankingTest() {
        // Set before the notification below, so that settings files land in the test's folder
        // instead of the user's own.
        setenv("XDG_CONFIG_HOME", (folder / "settings").c_str(), 1);
        // Modules that wait for CNotifyInitMod, for example to add their commands, do so now.
        CNotify<CNotifyInitMod>::NotifyAll({});
        OnlineBank bank;
        bank.name = "First Bank";
        // One bit for each type of account that the bank serves; a value of 0 means that it no
        // longer offers the service.
        bank.statementDownloads = bank.billPayments = 1 << onlineBank | 1 << onlineCreditCard;
        EXPECT_TRUE(bank.Save().Succeeded());
        bank = {};
        bank.name = "OFX Bank";
        bank.isOFX = true;
        EXPECT_TRUE(bank.Save().Succeeded());
    }
    ~BankingTest() override {
        // The lock and the link mode are reached through static functions and aren't part of the
        // company file. A test that ends early while it holds them would otherwise pass them on to
        // the next.
        OLBLockMgr::UnlockContext(OLBLockMgr::accounts);
        SetFileLinkMode(false);
    }

    // Settings that pass the checks of a save, with downloads on. Bill payments aren't set here;
    // tests that need them set m_billPmt themselves.
    static COnlineData Settings(const char* bank, const char* number, const char* id) {
        COnlineData data;
        data.m_bankID = GetPersistantID(bank);
        data.m_bankName = bank;
        data.m_routingNum = "123456780";
        data.m_accntNum = number;
        data.m_taxID = id;
        data.m_accntType = onlineBank;
        data.m_banking = 1;
        return data;
    }
    // Hands over the settings as a whole and saves them, so no test has to take the online lock
    // just to get an account with services.
    static int AddOnline(const char* name, const char* number, const char* id) {
        CAccnt account = Make(ACCNT_BANK, name);
        account.SetOnlineEnabled(true);
        account.SetShowOnlineTab(true);
        EXPECT_EQ(account.SetOnlineData(Settings("First Bank", number, id)), Result::ok);
        EXPECT_EQ(account.Save(), Result::ok) << name;
        return account.GetRecNum();
    }
    // Reads the bank afresh, so that changing one flag keeps whatever else the test has stored
    // about it.
    static void SetBank(bool OnlineBank::*state, bool on) {
        OnlineBank bank = OnlineBank::Find("First Bank");
        bank.*state = on;
        EXPECT_OK(bank.Save());
    }
    static void LockOnline() { EXPECT_TRUE(OLBLockMgr::LockForContext(OLBLockMgr::accounts, 1)); }
    // Reads the stored settings and not those that an account object holds. \"none\" means that
    // there is no record of settings, which differs from a record with an empty number.
    static std::string StoredNumber(int account) {
        OVBAccntTag stored;
        return OVBReadAccount(CAccnt(account, featurePlain), &stored) ? stored.accntNum : "none";
    }
    // With the entitlement that each lies below.
    static std::string Rights() {
        // The LEFT JOIN keeps rights whose parent isn't in the table and shows the parent's number
        // for them. A top register thus reads \"Bank Registers:Cash < 100012\", and one below
        // another shows that other's name.
        DBMgr::Statement rows = Db().Prepare(
            "SELECT own.name, COALESCE(above.name, own.parent) FROM entitlements own LEFT JOIN"
            " entitlements above ON above.id = own.parent ORDER BY own.name");
        std::string text;
        while (rows.Next()) text += rows.GetText(0) + " < " + rows.GetText(1) + "\n";
        return text;
    }
    // All that lies in the company file, as whoever steals it reads it.
    std::string AllBytes() {
        // The company is closed first, so that nothing of it is still waiting to be written when
        // the file is read. Only the company file is read, not the file of keys beside it.
        CloseCompany();
        std::ifstream file(path, std::ios::binary);
        std::string bytes{std::istreambuf_iterator<char>(file), {}};
        Reopen();
        return bytes;
    }
};

// A save that carries new settings sends one notification for the account and its settings
// together. WriteOnlineInfo on its own has no such save around it and sends one itself, so the
// count goes from 1 to 2.
TEST_F(BankingTest, AChangeOfOnlineSettingsIsToldOnce) {
    CAccnt account(AddOnline("Online", "55566677", "123456789"), featurePlain);
    // Made after AddOnline, so that the save in there isn't counted.
    struct Listener : CNotify<CNotifyDataEdListElement> {
        int heard = 0;
        void OnNotify(const CNotifyDataEdListElement*) override { ++heard; }
    } listener;
    ASSERT_EQ(account.SetOnlineData(Settings("First Bank", "55566688", "123456789")), Result::ok);
    ASSERT_EQ(account.Save(), Result::ok);
    EXPECT_EQ(StoredNumber(account.GetRecNum()), "55566688");
    EXPECT_EQ(listener.heard, 1);
    account.WriteOnlineInfo();
    EXPECT_EQ(listener.heard, 2) << "without a save nobody else tells";
}

// The posting changes the stored account while the new number still waits in `account`. The save
// must keep both: the number 55566688 from this object and the balance of 40 from the posting.
// Taking over the newer record may not drop the settings, and writing the settings may not bring
// back the old balance.
TEST_F(BankingTest, SettingsOutliveAPostingThatComesBeforeTheNextChange) {
    CAccnt account(AddOnline("Online", "55566677", "123456789"), featurePlain);
    const int other = AddAccount(ACCNT_BANK, "Other");
    const ElementWriteLock lock(account);
    ASSERT_EQ(account.SetOnlineData(Settings("First Bank", "55566688", "123456789")), Result::ok);
    Post(other, account.GetRecNum(), 40);
    EXPECT_EQ(account.SetDesc("Mine", nobody), Result::ok);
    ASSERT_EQ(account.Save(), Result::ok);
    EXPECT_EQ(StoredNumber(account.GetRecNum()), "55566688");
    EXPECT_EQ(Balance(account.GetRecNum()), 40);
}

// Follows the numbers through three states: stored with the key, copied into another record, and
// edited while the file of keys is away. In the last, saves must go through and yet leave the
// unreadable numbers as they are stored.
TEST_F(BankingTest, NumbersAreEncryptedAndSurviveALostKey) {
    CAccnt account = Make(ACCNT_BANK, "Checking");
    account.SetBankNum("0012345678", nobody);
    account.SetRoutingNumber("987654321");
    ASSERT_EQ(account.Save(), Result::ok);
    const int checking = account.GetRecNum(), online = AddOnline("Online", "55566677", "123456789");
    const std::string bytes = AllBytes();
    // Shows that the file was really read and that plain text can be found in it. Without this,
    // the searches below would also succeed on an empty string.
    ASSERT_NE(bytes.find("Checking"), std::string::npos);
    // The last number is the routing number that Settings() gives to each account.
    for (const char* number : {"0012345678", "987654321", "55566677", "123456789", "123456780"}) {
        EXPECT_EQ(bytes.find(number), std::string::npos) << number;
    }
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetBankNum(), "0012345678");
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetRoutingNumber(), "987654321");
    EXPECT_STREQ(CAccnt(online, featurePlain).GetOnlineAccntNum(), "55566677");

    // A number that somebody puts into another record can't be read there.
    EXPECT_OK(Db().Execute(
        "UPDATE accounts SET bank_number = (SELECT bank_number FROM accounts WHERE name ="
        " 'Checking') WHERE name = 'Online'"));
    Reopen();
    EXPECT_STREQ(CAccnt(online, featurePlain).GetBankNum(), "");

    const std::string keys = path + ".keys";
    // Moved away and not deleted, so that the end of the test can show that the stored numbers are
    // still readable once the key is back.
    std::filesystem::rename(keys, keys + ".away");
    Reopen();
    CAccnt edited(checking, featurePlain);
    EXPECT_STREQ(edited.GetBankNum(), "");
    EXPECT_NE(LastMessage().find("books.orv.keys"), std::string::npos) << "and says what to do";
    edited.SetName("Main", nobody);
    ASSERT_EQ(edited.Save(), Result::ok);
    CAccnt editedOnline(online, featurePlain);
    EXPECT_STREQ(editedOnline.GetOnlineAccntNum(), "");
    // With the lock held, the refusal below can't come from a missing lock, only from the numbers
    // that couldn't be read.
    LockOnline();
    EXPECT_EQ(editedOnline.SetOnlineBillPmt(true), ListResult::fail) << "the rest would be lost";
    editedOnline.SetName("Renamed", nobody);
    ASSERT_EQ(editedOnline.Save(), Result::ok);
    // Turning the services off normally removes the record of settings. Without the key it has to
    // stay, as the last check of this test shows.
    editedOnline.SetOnlineEnabled(false);
    ASSERT_EQ(editedOnline.Save(), Result::ok);
    std::filesystem::rename(keys + ".away", keys);
    Reopen();
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetBankNum(), "0012345678")
        << "a save without the key leaves the number alone";
    EXPECT_STREQ(CAccnt(online, featurePlain).GetOnlineAccntNum(), "55566677");
}

// Click answers true while the form stays open. The first OK is refused, as the account has a part
// that is still a bank account, and the second closes the form. The refused attempt must not have
// ended the services or removed the number on its way.
TEST_F(BankingTest, ARefusedTypeLeavesTheServicesOn) {
    const int online = AddOnline("Online", "55566677", "123456789");
    AddAccount(ACCNT_BANK, "Part", online);
    // With the tab, the type can't even be chosen.
    ASSERT_EQ(Edit(online, [](CAccnt& account) { account.SetShowOnlineTab(false); }), Result::ok);
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, online);
    ASSERT_EQ(form->Enter(AccntForm::typeField, std::int64_t{ACCNT_FIXED_ASSET}), Result::ok);
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CAccnt(online, featurePlain).GetOnlineEnabled(false));
    EXPECT_EQ(StoredNumber(online), "55566677");
}

// Here nothing stands against the new type, so one OK is enough. The record of settings must be
// gone, not just switched off, since an equity account can't have online services.
TEST_F(BankingTest, ATypeWithoutServicesEndsThem) {
    const int online = AddOnline("Online", "55566677", "123456789");
    ASSERT_EQ(Edit(online, [](CAccnt& account) { account.SetShowOnlineTab(false); }), Result::ok);
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, online);
    ASSERT_EQ(form->Enter(AccntForm::typeField, std::int64_t{ACCNT_EQUITY}), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(CAccnt(online, featurePlain).GetOnlineEnabled(false));
    EXPECT_EQ(StoredNumber(online), "none");
}

// The online settings have a lock of their own, and the setters take it when a value really
// changes. The call that takes it answers onlineLockTaken and changes nothing, so the caller has
// to repeat it. Saving the account gives the lock back.
TEST_F(BankingTest, OnlineSettingsChangeUnderTheirLock) {
    const int checking = AddOnline("Checking", "55566677", "123456789");
    CAccnt account(checking, featurePlain);
    const char same[33] = "55566677", other[33] = "55566688";
    EXPECT_EQ(account.SetOnlineAccntNum(same, nobody), Result::ok);
    EXPECT_FALSE(OLBLockMgr::IsLocked()) << "what stays needs no lock";
    // The lock is taken here, but the number stays 55566677 until the same call is made again.
    EXPECT_EQ(account.SetOnlineAccntNum(other, nobody), AccntResult::onlineLockTaken);
    EXPECT_STREQ(account.GetOnlineAccntNum(), "55566677");
    EXPECT_EQ(account.SetOnlineAccntNum(other, nobody), Result::ok);
    ASSERT_EQ(account.Save(), Result::ok);
    EXPECT_FALSE(OLBLockMgr::IsLocked());
    Reopen();
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetOnlineAccntNum(), "55566688");

    CAccnt waits(checking, featurePlain);
    EXPECT_OK(OVBAddWaiting(waits, unmatched));
    // Not checked, because this call only takes the lock, as above. The next calls then get as far
    // as the checks for waiting items.
    waits.SetOnlineBillPmt(true, nobody);
    EXPECT_EQ(waits.SetOnlineBanking(false, nobody), AccntResult::unmatchedDownloads);
    EXPECT_OK(OVBAddWaiting(waits, unsentTransaction));
    // The same value as before, yet still a change, since the first call didn't set it. Now the
    // unsent transaction forbids it.
    EXPECT_EQ(waits.SetOnlineBillPmt(true, nobody), AccntResult::unsentOnline);
}

// Runs once on a stored account and once on a new one, with both saves made through the same
// object. The second save must remove what the first has written and take the tab away too, though
// the object was never read again in between.
TEST_F(BankingTest, AnEditThatTurnsTheServicesOnAndOffLeavesNoSettings) {
    for (const bool isNew : {false, true}) {
        SCOPED_TRACE(isNew);
        CAccnt account(isNew ? 0 : AddAccount(ACCNT_BANK, "Old"), featureSeparateEdit);
        account.SetName("Online", nobody);
        account.SetOnlineEnabled(true);
        account.SetShowOnlineTab(true);
        ASSERT_EQ(account.SetOnlineData(Settings("First Bank", "55566677", "123456789")),
                  Result::ok);
        ASSERT_EQ(account.Save(), Result::ok);
        EXPECT_EQ(StoredNumber(account.GetRecNum()), "55566677");
        account.SetOnlineEnabled(false);
        ASSERT_EQ(account.Save(), Result::ok);
        EXPECT_FALSE(account.GetShowOnlineTab());
        EXPECT_EQ(StoredNumber(account.GetRecNum()), "none");
        // The second round uses the name Online again, so the account that holds it has to go
        // first.
        EXPECT_TRUE(account.DeleteElement());
    }
}

// One account has settings without having its services turned on, the other has none. Undoing an
// edit that turns the services on must bring back the number 55566677 for the first and \"none\"
// for the second, and the tab as it was.
TEST_F(BankingTest, AnUndoLeavesTheSettingsThatWereThereBeforeTheServices) {
    CAccnt noted = Make(ACCNT_BANK, "Noted");
    noted.SetShowOnlineTab(true);
    ASSERT_EQ(noted.SetOnlineData(Settings("First Bank", "55566677", "123456789")), Result::ok);
    ASSERT_EQ(noted.Save(), Result::ok);
    for (const int recNum : {noted.GetRecNum(), AddAccount(ACCNT_BANK, "Plain")}) {
        const std::string before = StoredNumber(recNum);
        CAccnt account(recNum, featureSeparateEdit);
        const auto isShown = account.GetShowOnlineTab();
        // Made before the first change, since it has to hold the state that the undo returns to.
        // It is handed to Remember only after the save has succeeded.
        auto undo = std::make_unique<ElementUndo>(GetAccntListPtr(), 0, recNum);
        account.SetOnlineEnabled(true);
        account.SetShowOnlineTab(true);
        ASSERT_EQ(account.SetOnlineData(Settings("First Bank", "77788899", "123456789")),
                  Result::ok);
        ASSERT_EQ(account.Save(), Result::ok) << CAccnt::LastFailure();
        ElementUndo::Remember(std::move(undo));
        EXPECT_EQ(StoredNumber(recNum), "77788899");
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        EXPECT_EQ(StoredNumber(recNum), before);
        EXPECT_EQ(CAccnt(recNum, featurePlain).GetShowOnlineTab(), isShown);
    }
}

// Setting by setting must lead to the same result as SetOnlineData. The save also has to refresh
// what the application keeps beside the file: the profile of services in use and the count of
// transactions to send.
TEST_F(BankingTest, SettingsMadeOneByOneReachTheFileAndTheApplication) {
    const int checking = AddAccount(ACCNT_BANK, "Checking");
    // The reference is kept through the whole test, so the profile has to change in place for the
    // checks below to see it.
    const COnlineProfile& profile = *COnlineProfile::GetOnlineProfile();
    EXPECT_FALSE(profile.UsesBillPayments());
    // Taken in advance, as otherwise the first setter would only take the lock and leave its value
    // unset.
    LockOnline();
    CAccnt account(checking, featureSeparateEdit);
    account.SetOnlineEnabled(true);
    account.SetOnlineBankID(GetPersistantID("First Bank"));
    account.SetOnlineAccntNum("55566677");
    account.SetOnlineSSN("123456789");
    account.SetOnlineBillPmt(true);
    // Waits at another account, so the count below covers more than the account that is saved.
    EXPECT_OK(
        OVBAddWaiting(CAccnt(AddAccount(ACCNT_BANK, "Other"), featurePlain), unsentTransaction));
    ASSERT_EQ(account.Save(), Result::ok);
    EXPECT_EQ(StoredNumber(checking), "55566677");
    EXPECT_FALSE(OLBLockMgr::IsLocked());
    EXPECT_TRUE(profile.UsesBillPayments());
    EXPECT_EQ(CGlobalValueCache::GetCache()->GetNumber(COnlineGVCache::transactionsToSend), 1);
    // With the account goes the only one that paid bills online, so the profile must drop the
    // service too.
    EXPECT_TRUE(CAccnt(checking, featurePlain).DeleteElement());
    EXPECT_FALSE(profile.UsesBillPayments());
}

// When only the settings fail to be written, the account is saved all the same, the user is told,
// and the settings wait. They wait outside the account object, since a later save through a new
// object writes them.
TEST_F(BankingTest, SettingsThatCouldNotBeWrittenWaitForTheNextSave) {
    const int checking = AddOnline("Checking", "55566677", "123456789");
    // The number becomes the name as well. The name is stored with the account and the number with
    // the settings, so the two show separately which of the writes went through.
    const auto renumber = [](const char* number) {
        return [=](CAccnt& a) {
            LockOnline();
            a.SetOnlineAccntNum(number);
            a.SetName(number, nobody);
        };
    };
    // Only the table of online settings refuses updates; accounts can still be written.
    Break("UPDATE ON online_accounts");
    {
        // This transaction is never committed. The settings that failed within it must be
        // forgotten with it, or the old number couldn't be read below.
        const DBMgr::DMTransactionHelper takenBack;
        EXPECT_EQ(Edit(checking, renumber("11112222")), Result::ok);
    }
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetOnlineAccntNum(), "55566677");

    EXPECT_EQ(Edit(checking, renumber("55566688"), featureSeparateEdit), Result::ok);
    EXPECT_NE(LastMessage().find("Save the account again"), std::string::npos);
    EXPECT_EQ(StoredNumber(checking), "55566677");
    EXPECT_STREQ(CAccnt(checking, featurePlain).GetName(), "55566688");
    Mend();
    // Nothing is changed in this new object; saving it is enough to write the waiting number.
    EXPECT_EQ(CAccnt(checking, featurePlain).Save(), Result::ok);
    EXPECT_EQ(StoredNumber(checking), "55566688");
}

// The two accounts made first share a customer ID, so that a valid but different one, 987654321,
// is refused because of them.
TEST_F(BankingTest, ASaveChecksTheSettings) {
    AddOnline("Checking", "55566677", "123456789");
    AddOnline("Savings", "55566688", "123456789");
    const struct {
        const char *number, *id, *routing;
        bool inForm;
        ResultCode result;
    } cases[] = {
        {"12", "123456789", "123456780", false, AccntResult::onlineNumLength},
        {"1234", "abc", "123456780", false, AccntResult::taxIDForm},
        {"1234", "987654321", "123456780", false, AccntResult::taxIDOfOtherAccounts},
        {"1234", "123456789", "12345678x", false, AccntResult::routingNumDigits},
        {"1234", "123456789", "12345678", true, AccntResult::routingNumLength},
        {"1234", "123456789", "", true, AccntResult::onlineInfoMissing},
        {"12$4", "123456789", "123456780", true, Result::fail},
        {"1234", "123456789", "", false, Result::ok},
    };
    // Some checks run only when a form's state is passed to Save. An empty routing number, for
    // instance, is missing information in the form but is accepted from other callers.
    for (const auto& c : cases) {
        CAccnt account = Make(ACCNT_BANK, "New");
        COnlineData data = Settings("First Bank", c.number, c.id);
        data.m_routingNum = c.routing;
        account.SetOnlineEnabled(true);
        account.SetOnlineData(data);
        AccntEditState state;
        // The difference of the pointers is the index of the case, counted from 0.
        EXPECT_EQ(account.Save(nullptr, 0, c.inForm ? &state : nullptr), c.result) << &c - cases;
    }
}

// While a connection to the bank waits to be recovered, a save from the form is stopped with
// bankInRecovery. Save only answers the code; EdListHandleReturn makes the message from it.
TEST_F(BankingTest, AnInterruptedConnectionComesFirst) {
    const int checking = AddOnline("Checking", "55566677", "123456789");
    SetBank(&OnlineBank::isInRecovery, true);
    CAccnt account(checking, featureSeparateEdit);
    AccntEditState state;
    const ResultCode result = account.Save(nullptr, 0, &state);
    EXPECT_EQ(result, bankInRecovery);
    EdListHandleReturn(result, &account, nullptr);
    EXPECT_NE(LastMessage().find("interrupted"), std::string::npos);

    // Cleared so that the checks below can't find the message about the interruption.
    person.messages.clear();
    EXPECT_OK(OVBAddWaiting(account, unsentTransaction));
    // Both kinds of waiting items make the account count as in use, but only the message to be
    // sent is explained to the user at this point.
    EXPECT_TRUE(account.InUse(true));
    EXPECT_EQ(LastMessage(), "");
    EXPECT_OK(OVBAddWaiting(account, messageToSend));
    EXPECT_TRUE(account.InUse(true));
    EXPECT_NE(LastMessage().find("waiting"), std::string::npos);
}

// Neither state of the bank nor link mode is copied into the account; they are looked up when a
// setting is read or set. The same object therefore shows the number again as soon as
// needsBranding is cleared, without being read anew.
TEST_F(BankingTest, BrandingAndFileLinksChangeWhatIsReadAndChecked) {
    const int checking = AddOnline("Checking", "55566677", "123456789");
    SetBank(&OnlineBank::needsBranding, true);
    Reopen();
    CAccnt account(checking, featurePlain);
    EXPECT_STREQ(account.GetOnlineAccntNum(), "");
    SetBank(&OnlineBank::needsBranding, false);
    EXPECT_STREQ(account.GetOnlineAccntNum(), "55566677");
    SetFileLinkMode(true);
    // In link mode the customer ID isn't checked for its form and needs no lock. The account
    // number still does, as the next line shows.
    EXPECT_EQ(account.SetOnlineSSN("anything"), Result::ok);
    EXPECT_EQ(account.SetOnlineAccntNum("1234"), AccntResult::onlineLockTaken);
}

// First Bank takes 22 digits but not 23, and four separators but not five. In the third case, 8
// digits between the dashes and 14 after them make 22. OFX Bank takes the 23 digits, while the
// last case, with 25 digits and four dashes, is too long for it also.
TEST_F(BankingTest, NumbersHaveTheFormOfTheirBank) {
    struct Case {
        const char* bank;
        char number[33];
        ResultCode result;
    };
    const Case cases[] = {
        {"First Bank", "", Result::ok},
        {"First Bank", "123", AccntResult::onlineNumLength},
        {"First Bank", "12-34-56-78-90123456789012", Result::ok},
        {"First Bank", "1 2 3 4 5 6", AccntResult::onlineNumSeparators},
        {"First Bank", "12345678901234567890123", AccntResult::onlineNumLength},
        {"OFX Bank", "12345678901234567890123", Result::ok},
        {"OFX Bank", "12-34-56-78-90123456789012345", AccntResult::onlineNumLengthOFX},
    };
    for (const Case& each : cases) {
        CAccnt account = Make(ACCNT_BANK, "Checking");
        account.SetOnlineData(Settings(each.bank, "1", "1"));
        EXPECT_EQ(account.ValidateOnlineAccntNumWithBankID(each.number), each.result)
            << each.bank << " " << each.number;
    }
    CAccnt account = Make(ACCNT_BANK, "Checking");
    // An empty routing number is no error of form. Whether one is needed is decided when the
    // account is saved.
    EXPECT_EQ(account.ValidateRoutingNumber(""), Result::ok);
    EXPECT_EQ(account.ValidateRoutingNumber("12345678"), AccntResult::routingNumLength);
    EXPECT_EQ(account.ValidateRoutingNumber("12345678x"), AccntResult::routingNumDigits);
    // A bank name of 65 characters is refused, and with it the settings as a whole.
    COnlineData data = Settings(std::string(65, 'x').c_str(), "1", "1");
    EXPECT_EQ(account.SetOnlineData(data), -1);
}

// The bank knows a customer by one ID, so changing it for one account changes it for the others
// there, after a question.
TEST_F(BankingTest, AllAccountsAtABankShareTheCustomerId) {
    const int first = AddOnline("Checking", "55566677", "123456789");
    const int second = AddOnline("Savings", "55566688", "123456789");
    ASSERT_TRUE(OLBLockMgr::LockForContext(OLBLockMgr::accounts, 1));
    CAccnt account(first, featurePlain);
    const char id[33] = "98-7654321", unfinished[33] = "98-76";
    EXPECT_EQ(account.OnValidateOnlineSSN(unfinished), AccntResult::taxIDForm);
    // No click is prepared, so the question isn't answered with yes and the change is refused.
    EXPECT_EQ(account.OnValidateOnlineSSN(id), AccntResult::taxIDOfOtherAccounts)
        << "not agreed to";
    person.clicks = {"&Yes"};
    EXPECT_EQ(account.OnValidateOnlineSSN(id), Result::ok);
    // The other account has the new ID at once, without a save by this test, and with its dash.
    EXPECT_STREQ(CAccnt(second, featurePlain).GetOnlineSSN(), "98-7654321");
}

// Goes through the form as a user does. Control 123 brings the online tab to the front and 122
// another one; 203 turns the services off.
TEST_F(BankingTest, TheTabTurnsServicesOnAndOff) {
    const int checking = AddOnline("Checking", "55566677", "123456789");
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, checking);
    ASSERT_TRUE(form);
    form->Click(123);
    ASSERT_TRUE(form->Find(192)) << "the account has the tab";
    EXPECT_EQ(form->Find(192)->caption, "First Bank");
    EXPECT_EQ(form->Find(196)->value, FormValue(1));
    // The first click only takes the lock, as with the setters, so the services are still on. The
    // second one turns them off.
    form->Click(203);
    EXPECT_EQ(form->Find(196)->value, FormValue(1)) << "the lock was taken first";
    form->Click(203);
    EXPECT_EQ(form->Find(202)->value, FormValue(0));
    // Coming back to the tab fills its controls again, which must not enable the box of a service
    // that this edit has just ended.
    for (const short tab : {122, 123}) form->Click(tab);
    EXPECT_FALSE(form->Find(196)->enabled) << "also when the tab comes to the front again";
    // One OK closes the form. It must also remove the record of settings and give back the lock
    // that the first click on 203 took.
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(CAccnt(checking, featurePlain).GetOnlineEnabled(false));
    EXPECT_FALSE(OVBReadAccount(CAccnt(checking, featurePlain), nullptr));
    EXPECT_FALSE(OLBLockMgr::IsLocked());
}

// The form stays open while the account is changed and saved through another object. Downloads
// were the only service, so once they are off, both the box 196 and the summary in 202 must show 0
// when the tab is chosen again.
TEST_F(BankingTest, TheTabShowsTheServicesAsOthersHaveLeftThem) {
    const int account = AddOnline("Online", "55566677", "123456789");
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, account);
    form->Click(123);
    EXPECT_EQ(form->Find(202)->value, FormValue(1));
    COnlineData data = Settings("First Bank", "55566677", "123456789");
    data.m_banking = 0;
    ASSERT_EQ(Edit(account,
                   [&](CAccnt& a) {
                       a.SetDesc("No downloads", nobody);
                       a.SetOnlineData(data);
                   }),
              Result::ok);
    form->Click(123);
    EXPECT_EQ(form->Find(196)->value, FormValue(0));
    EXPECT_EQ(form->Find(202)->value, FormValue(0));
}

// Opening the tab compares the settings with what the bank offers now and turns downloads off in
// the form's own copy. The stored account changes only with OK.
TEST_F(BankingTest, TheTabSwitchesOffWhatTheBankNoLongerOffers) {
    const int account = AddOnline("Online", "55566677", "123456789");
    OnlineBank bank = OnlineBank::Find("First Bank");
    bank.statementDownloads = 0;
    EXPECT_OK(bank.Save());
    SetBankBitmap(bank.id, {"first-bank"});
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, account);
    form->Click(123);
    // The element that the form edits, not a new copy, so the changes made by the tab can be seen
    // before they are saved.
    const auto& edited = *static_cast<CAccnt*>(EdListGetFormElement(form));
    EXPECT_FALSE(edited.GetOnlineBanking());
    EXPECT_FALSE(form->Find(196)->enabled);
    EXPECT_EQ(form->Find(198)->look.picture, "first-bank");
    // The tab made this change by itself, so it marks the form as changed but doesn't take the
    // account away from other users.
    EXPECT_FALSE(edited.IsWriteLocked()) << "others may edit the account";
    EXPECT_TRUE(form->Send(formIsDirty));

    // Cleared so that the count below shows that one wrong entry leads to exactly one message.
    person.messages.clear();
    EXPECT_NE(form->Enter(195, "abc"), Result::ok);
    EXPECT_TRUE(LastMessage().starts_with("This isn't a valid customer ID.")) << LastMessage();
    EXPECT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(form->Enter(197, std::int64_t{1}), Result::ok);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(CAccnt(account, featurePlain).GetOnlineBanking());
}

// The counterpart of the test above: this bank offers neither service directly either, but it is
// reached through files. The tab must then leave both boxes ticked.
TEST_F(BankingTest, TheTabLeavesTheServicesOfABankThatIsReachedThroughFiles) {
    const int account = AddOnline("Online", "55566677", "123456789");
    COnlineData data = Settings("First Bank", "55566677", "123456789");
    data.m_billPmt = 1;
    ASSERT_EQ(Edit(account, [&](CAccnt& a) { a.SetOnlineData(data); }), Result::ok);
    OnlineBank bank = OnlineBank::Find("First Bank");
    bank.statementDownloads = bank.billPayments = 0;
    bank.prefersFileLink = true;
    EXPECT_OK(bank.Save());
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, account);
    form->Click(123);
    for (const short box : {196, 197}) EXPECT_EQ(form->Find(box)->value, FormValue(1)) << box;

    form->Click(122);
    // Entered on the other tab and not yet saved, so the caption below has to come from the form's
    // copy of the account.
    form->Enter(136, "Renamed");
    form->Click(123);
    EXPECT_EQ(form->Find(207)->caption, "Renamed") << "each time that it comes to the front";
}

// The lock is held per context. The click on 203 happens while the context of names already has
// it, and must still claim it for accounts; otherwise unlocking names would leave this edit
// without a lock. OK then gives the last claim back.
TEST_F(BankingTest, TheTabKeepsALockThatAnotherEditHasTaken) {
    const int account = AddOnline("Online", "55566677", "123456789");
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, account);
    form->Click(123);
    ASSERT_TRUE(OLBLockMgr::LockForContext(OLBLockMgr::names, 1));
    form->Click(203);
    OLBLockMgr::UnlockContext(OLBLockMgr::names);
    EXPECT_TRUE(OLBLockMgr::IsLocked());
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(OLBLockMgr::IsLocked());
}

// An edit counts as changed by comparison with the stored settings, not by a flag that a setter
// leaves behind. Setting the number from 55566677 to 55566678 makes a change, and setting it back
// removes it.
TEST_F(BankingTest, AnOnlineSettingAloneIsAChange) {
    CAccnt account(AddOnline("Online", "55566677", "123456789"), featureSeparateEdit);
    LockOnline();
    ASSERT_EQ(account.SetOnlineAccntNum("55566678"), Result::ok);
    EXPECT_TRUE(account.IsEditDataDirty(nullptr));
    ASSERT_EQ(account.SetOnlineAccntNum("55566677"), Result::ok);
    EXPECT_FALSE(account.IsEditDataDirty(nullptr));
}

// The command New opens a chooser of types before the form itself. The chooser's Next stays
// disabled until the type is settled.
TEST_F(BankingTest, ANewAccountStartsFromItsType) {
    EdListWindow* window = EdListPopup(GetAccntListPtr(), 0).CreateEdListPopup(0, nullptr);
    ASSERT_TRUE(window->DoCommand(menuNew));
    FormWinTag* chooser = FormWinGetOpen().back();
    EXPECT_EQ(chooser->title, "Add New Account: Choose Account Type");
    EXPECT_FALSE(chooser->Find(buttonNext)->enabled);
    ASSERT_TRUE(window->DoCommand(menuNew));
    EXPECT_EQ(FormWinGetOpen().size(), 1u) << "the open chooser comes to the front";
    // This choice alone doesn't settle the type; one from list 512 is needed as well.
    chooser->Click(508);
    EXPECT_FALSE(chooser->Find(buttonNext)->enabled);
    EXPECT_EQ(chooser->Enter(512, std::int64_t{5}), Result::ok);
    EXPECT_TRUE(chooser->Find(buttonNext)->enabled);
    chooser->Click(505);
    EXPECT_NE(chooser->Find(511)->caption.find("Loan Account"), std::string::npos);
    // Click answers false once the chooser has closed. The one form open after that must be the
    // new account's, with the type that was chosen.
    EXPECT_FALSE(chooser->Click(buttonNext));
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    FormWinTag* form = FormWinGetOpen().back();
    EXPECT_EQ(static_cast<CAccnt*>(EdListGetFormElement(form))->GetType(),
              ACCNT_OTHER_CURRENT_LIABILITY);
}

TEST_F(BankingTest, OffersTheUsualAccountsThatAreMissing) {
    // Filters afresh at each call, so that the text follows the accounts as they are then. A plus
    // marks an example that can be chosen, a minus one that can't.
    const auto rows = [&] {
        std::string text;
        RecommendedAccountList::FilteredRecommendedAccounts examples;
        examples.Filter(ACCNT_INCOME);
        for (int row = 0; row < examples.GetRowCount(); ++row) {
            text += std::string(examples.GetRow(row)->m_isEnabled ? "+" : "-") +
                    examples.GetRow(row)->m_pStarterAccount->GetName() + " ";
        }
        return text;
    };
    // Without any accounts only Sales can be chosen, not the two examples that follow it. Once
    // Sales and Product Income exist, Sales stays as a row that can't be chosen, Service Income
    // becomes available, and Product Income is left out.
    EXPECT_EQ(rows(), "+Sales -Service Income -Product Income ");
    CAccnt sales = Make(ACCNT_INCOME, "Sales");
    sales.SetNumber("40000", nobody);
    ASSERT_EQ(sales.Save(), Result::ok);
    AddAccount(ACCNT_INCOME, "Product Income", sales.GetRecNum());
    EXPECT_EQ(rows(), "-Sales +Service Income ");
    RecommendedAccountList::FilteredRecommendedAccounts income;
    income.Filter(ACCNT_INCOME);
    RecommendedAccountList::RecommendedAccountsForm choice("Income", income);
    // Has to be set before Create(), which shows the dialog and returns only when it is closed.
    // The function plays the user in the meantime.
    person.use = [](FormWinTag& dialog) {
        TeskTableTag& examples = *dialog.Find(602)->rows;
        const FormLook existing = examples.GetRowLook(0);
        EXPECT_TRUE(existing.font.dim);
        EXPECT_EQ(existing.background, GetTeskColor(0, colorDisabledRow));
        EXPECT_TRUE(existing.toolTip.starts_with("This account already exists."));
        EXPECT_EQ(examples.GetRowLook(1), FormLook{.background = GetTeskColor(0, colorOddRow)});
        EXPECT_TRUE(dialog.Click(buttonOK)) << "the first row can't be chosen";
        examples.Select(1);
        EXPECT_FALSE(dialog.Click(buttonOK));
    };
    choice.Create();
    // The answer is compared as a pointer: it is the row of `income` itself, so that list must
    // outlive the form.
    EXPECT_EQ(choice.GetRecommendedAccount(), income.GetRow(1));
    sales.SetNumber("41000", nobody);
    ASSERT_EQ(sales.Save(), Result::ok);
    EXPECT_EQ(rows(), "") << "that is another account now";

    // Record 0 opens the form for a new account. It starts with the type of bank accounts, as the
    // title of the dialog confirms.
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), ACCNT_BANK + 1, 0);
    person.use = [](FormWinTag& dialog) {
        EXPECT_EQ(dialog.title, "Example Accounts: Bank Account");
        TeskTableTag& examples = *dialog.Find(602)->rows;
        EXPECT_EQ(examples.GetCell(2, 606), "Petty Cash");
        EXPECT_TRUE(examples.Select(2));
        dialog.Click(buttonOK);
    };
    // Opens the dialog of examples, in which the function above picks Petty Cash. OK in the form
    // then stores an account with that name.
    form->Click(149);
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_NE(Names(GetAccntListPtr()).find("Petty Cash"), std::string::npos);
}

// Denying the register of an account hides those of its parts as well. The denial must survive a
// new name, and a part may not escape it by being moved out of the account.
TEST_F(BankingTest, ARegisterIsHiddenFromWhoMayNotSeeIt) {
    const int checking = AddAccount(ACCNT_BANK, "Checking"),
              part = AddAccount(ACCNT_BANK, "Payroll", checking);
    // Messages are cleared before each try, so that a refusal from an earlier one isn't taken for
    // this one.
    const auto seen = [&](int account) {
        person.messages.clear();
        OpenRegisterForAccnt(CAccnt(account, featurePlain));
        return LastMessage().find("You don't have the right") == std::string::npos;
    };
    EXPECT_TRUE(seen(part));
    Gatekeep::PermissionManager& rights = Gatekeep::GetThePermissionManager();
    // Only the upper account is denied; that Payroll is hidden too follows from its place below
    // it.
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), checking, false), 0);
    EXPECT_FALSE(seen(checking));
    EXPECT_FALSE(seen(part));
    CAccnt renamed(checking, featurePlain);
    renamed.SetName("Main", nobody);
    ASSERT_EQ(renamed.Save(), Result::ok);
    EXPECT_FALSE(seen(part)) << "the right follows the account";
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), checking, true), 0);
    EXPECT_TRUE(seen(part));

    // It doesn't open by leaving the account that is denied, by whichever road.
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), checking, false), 0);
    ASSERT_EQ(Edit(
                  part, [](CAccnt& a) { a.SetIsSubAccnt(false, nobody); }, featureSeparateEdit),
              Result::ok);
    // Makes sure that the part really stands alone now, so that the next check tests its own
    // denial and not that of its former parent.
    EXPECT_FALSE(CAccnt(part, featurePlain).GetParent().IsValid());
    EXPECT_FALSE(seen(part));
}

// A report on an account covers its parts, so 30.00 from Payroll appears under Checking. With
// Payroll denied the report isn't refused; it just lacks those lines, and as there are no others
// it says that there are no transactions.
TEST_F(BankingTest, AReportOnAnAccountLeavesOutPartsThatTheUserMayNotSee) {
    const int checking = AddAccount(ACCNT_BANK, "Checking"),
              part = AddAccount(ACCNT_BANK, "Payroll", checking);
    Post(AddAccount(ACCNT_EXPENSE, "Rent"), part, 30);
    const auto report = [&] {
        ShowTransactionsWith(CAccnt(checking, featurePlain), "Checking");
        return LastMessage();
    };
    EXPECT_NE(report().find("30.00"), std::string::npos);
    ASSERT_EQ(Gatekeep::GetThePermissionManager().SetUserMay(GetCurrentUserID(), part, false), 0);
    EXPECT_EQ(report(), "There are no transactions yet.");
}

// A denial belongs to the account's record. Changing the type and back, merging, or taking over an
// older file must neither lose it nor move it to another account.
TEST_F(BankingTest, ADenialStaysWithItsAccount) {
    const int savings = AddAccount(ACCNT_BANK, "Savings"),
              checking = AddAccount(ACCNT_BANK, "Checking"),
              part = AddAccount(ACCNT_BANK, "Part", AddAccount(ACCNT_BANK, "Whole"));
    const auto may = [](int account) {
        return CAccnt(account, featurePlain).MayCurrentUserSeeRegister();
    };
    Gatekeep::PermissionManager& rights = Gatekeep::GetThePermissionManager();
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), savings, false), 0);
    // The first type has no bank register, and the second brings the register back. The denial has
    // to hold in both states.
    for (const AccntTypeType type : {ACCNT_OTHER_CURRENT_ASSET, ACCNT_BANK}) {
        ASSERT_EQ(Edit(savings, [=](CAccnt& a) { a.SetType(type, nobody); }), Result::ok);
        EXPECT_FALSE(may(savings)) << type;
    }
    // Giving an account the name of another asks whether to merge them, and the prepared click
    // agrees. A refusal therefore comes from the rights and not from the answer to the question.
    const auto merge = [&](int source, const char* target) {
        person.clicks = {"&Yes"};
        return Edit(source, [=](CAccnt& a) { a.SetName(target, nobody); });
    };
    // Tried in both directions, since either way the lines of the denied register would end up
    // with, or take in, those of one that may be seen.
    EXPECT_TRUE(Result::Failed(merge(savings, "Checking")));
    EXPECT_NE(CAccnt::LastFailure().find("right to see"), std::string::npos);
    EXPECT_TRUE(Result::Failed(merge(checking, "Savings")));

    // Earlier versions knew a denied register by its name.
    EXPECT_OK(Db().Execute(
        "DROP TABLE denied_registers; CREATE TABLE denied_entitlements (user_id INTEGER NOT NULL,"
        " entitlement INTEGER NOT NULL, PRIMARY KEY (user_id, entitlement));"
        " INSERT INTO denied_entitlements SELECT " +
        std::to_string(GetCurrentUserID()) +
        ", id FROM entitlements WHERE name = 'Bank Registers:Whole:Part'"));
    // Opening the file turns the old entry into a denial of the part by its record. Savings can be
    // seen again because its denial was in the table that was dropped.
    Reopen();
    EXPECT_FALSE(may(part));
    EXPECT_TRUE(may(savings));
    // They are taken over once, and a program of such a version can go on.
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), part, true), 0);
    // The old entry is still stored, so taking it over a second time would deny the part again.
    Reopen();
    EXPECT_TRUE(may(part));
    EXPECT_TRUE(Db().Prepare("SELECT 1 FROM denied_entitlements").Next());
}

// Rights to registers are named after the path of the account, so each change of place or type has
// to rename, add or remove them, for the accounts below it also.
TEST_F(BankingTest, ARightFollowsPlaceAndTypeOfItsAccount) {
    const int main = AddAccount(ACCNT_BANK, "Main"), pay = AddAccount(ACCNT_BANK, "Pay", main);
    AddAccount(ACCNT_BANK, "Tips", pay);
    const int cash = AddAccount(ACCNT_OTHER_CURRENT_ASSET, "Cash");
    const auto unticked = [](CAccnt& a) { a.SetIsSubAccnt(false, nobody); };
    const auto type = [](AccntTypeType to) { return [=](CAccnt& a) { a.SetType(to, nobody); }; };
    ASSERT_EQ(Edit(pay, unticked, featureSeparateEdit), Result::ok);
    ASSERT_EQ(Edit(main, type(ACCNT_CREDIT_CARD)), Result::ok);
    ASSERT_EQ(Edit(cash, type(ACCNT_BANK)), Result::ok);
    // Main is a credit card now and has no right any more, Cash has gained one as a bank account,
    // and Pay stands at the top and has taken Tips along.
    EXPECT_EQ(Rights(),
              "Bank Registers:Cash < 100012\n"
              "Bank Registers:Pay < 100012\n"
              "Bank Registers:Pay:Tips < Bank Registers:Pay\n");
    CAccnt till(AddAccount(ACCNT_BANK, "Till"), featurePlain);
    // Agrees to the merge in advance, so no question has to be answered.
    till.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    till.SetName("Cash", nobody);
    ASSERT_EQ(till.Save(), Result::ok);
    EXPECT_TRUE(Rights().starts_with("Bank Registers:Cash < 100012\nBank Registers:Pay <"));
    // Deleting the account takes its right away, which leaves Pay as the first in the list.
    ASSERT_TRUE(CAccnt(cash, featurePlain).DeleteElement(false));
    EXPECT_TRUE(Rights().starts_with("Bank Registers:Pay <")) << Rights();
    // An account without a record has just the name that stands above all the registers.
    EXPECT_STREQ(CAccnt(0, featurePlain).GetEntitlementFullAccountName().c_str(), "Bank Registers");
}

// Setting up the rights again is one step: it adds all of them or, on a failure, none. Once they
// are complete, another run changes nothing.
TEST_F(BankingTest, AllRegistersGetTheirRightsOrNone) {
    AddAccount(ACCNT_BANK, "Pay", AddAccount(ACCNT_BANK, "Main"));
    const std::string all = Rights();
    EXPECT_OK(Db().Execute("DELETE FROM entitlements"));
    // Fails only for the part, so a right already added for Main would show in the next check if
    // it weren't taken back.
    Break("INSERT ON entitlements WHEN new.name LIKE '%Pay'");
    EXPECT_FALSE(SetBankAccntEntitlement());
    EXPECT_EQ(Rights(), "");
    Mend();
    struct Listener : CNotify<CNotifyDataPasswordLevelChange> {
        int heard = 0;
        void OnNotify(const CNotifyDataPasswordLevelChange*) override { ++heard; }
    } listener;
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(SetBankAccntEntitlement());
        EXPECT_EQ(Rights(), all);
        // The second run finds nothing to add and must not notify again.
        EXPECT_EQ(listener.heard, 1);
    }
}

// Covers what is kept per user: how a register is shown, and which columns the list of accounts
// has.
TEST_F(BankingTest, EachUserHasPreferences) {
    const CAccnt account(AddAccount(ACCNT_BANK, "Checking"), featurePlain);
    AccntUserPrefsTag read{};
    ReadAccntUserPrefs(account, &read, 1);
    EXPECT_EQ(read.oneLine, 1) << "the caller's default";
    // Writing a second time must replace the first entry; 4 is read back, not 3.
    for (const std::int32_t order : {3, 4}) {
        const AccntUserPrefsTag written{order, 0, 1};
        WriteAccntUserPrefs(account, &written);
    }
    ReadAccntUserPrefs(account, &read, 1);
    EXPECT_EQ(read.sortBy, 4);
    EXPECT_EQ(read.oneLine, 0);
    ASSERT_TRUE(OpenCompany(path, "Ben").Succeeded());
    ReadAccntUserPrefs(account, &read, 1);
    // `read` still held 4 from the first user, so the 0 shows that a user without an entry gets
    // defaults and not what was in the structure.
    EXPECT_EQ(read.sortBy, 0);

    const EdListAuxData chosen{{{3, 100, true}}};
    ASSERT_TRUE(WriteEdListAuxDataForUser(GetAccntListPtr(), 0, GetCurrentUserID(), chosen));
    // Called twice on a list with one chosen column. The first call adds a second column, and the
    // second must find it there.
    EXPECT_OK(UpdateAccntListUIAttachmentColumn());
    EXPECT_OK(UpdateAccntListUIAttachmentColumn());
    EdListAuxData columns;
    ASSERT_TRUE(EdListUIReadAuxDataForUser(GetAccntListPtr(), 0, GetCurrentUserID(), columns));
    ASSERT_EQ(columns.columns.size(), 2u) << "the column of documents is added once";
    EXPECT_EQ(ElDictGetComponent(GetAccntListPtr())->GetLabel(columns.columns[1].field), "Attach");
}

// The note that checks were ordered from the product has to outlive a reopening of the company. A
// former place of it, in the settings file, is reset.
TEST_F(BankingTest, RemembersWhereChecksWereOrdered) {
    const std::string settings = GetFileNameForVisibility(1);
    EXPECT_FALSE(CAccnt::IsOrderFromProduct());
    // A neighbouring key in the same group, to show that resetting the one key leaves the others
    // alone.
    ASSERT_TRUE(UtilWritePrivateProfileString("PREFS", "Other", "5", settings));
    ASSERT_TRUE(UtilWritePrivateProfileString("PREFS", "OrderFromProduct", "1", settings));
    EXPECT_EQ(CAccnt::SetOrderFromProduct(), Result::ok);
    EXPECT_TRUE(CAccnt::GetCheckOrderMenuState());
    EXPECT_EQ(UtilGetPrivateProfileInt("PREFS", "OrderFromProduct", -1, settings), 0);
    EXPECT_EQ(UtilGetPrivateProfileInt("PREFS", "Other", -1, settings), 5);
    Reopen();
    // Still true although the settings file now says 0, so it isn't read from there.
    EXPECT_TRUE(CAccnt::IsOrderFromProduct());

    const CommandWatch order("ovw:HXTOrderChecksEditAccount");
    CAccnt account = Make(ACCNT_BANK, "Checking");
    // The id itself contains an ampersand and the name of the next argument. Passed on unchanged,
    // it would add a second ZMOrderId with the value 1 ahead of the real one.
    account.SetZMAccountId("7&ZMOrderId=1");
    account.SetZMOrderId("9");
    account.CheckOrderingInfo(CAccnt::orderForAccount);
    ASSERT_EQ(order.GetCalls().size(), 1u);
    const std::string& arguments = order.GetCalls()[0];
    EXPECT_TRUE(arguments.starts_with("ZMAccountId=7") && arguments.ends_with("&ZMOrderId=9"));
    EXPECT_EQ(std::ranges::count(arguments, '&'), 1) << "an id adds no argument: " << arguments;
}
