// What a save of an account refuses, what it says then, and what follows from one that succeeds.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cproj.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/links.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/tax_ids.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

using AccountRulesTest = AccountTest;

// Most cases are refused by Save. The last two are refused by SetType itself because a second user
// has the file open.
TEST_F(AccountRulesTest, TypeAndCurrencyOfAStoredAccountAreGuardedInEditsAndInCode) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int whole = AddAccount(ACCNT_BANK, "Whole"), part = AddAccount(ACCNT_BANK, "Part", whole),
              used = AddAccount(ACCNT_BANK, "Used", 0, 10),
              family = AddAccount(ACCNT_BANK, "Family"),
              receivable = AddAccount(ACCNT_RECEIVABLE, "Receivable"),
              deposits = AddAccount(ACCNT_OTHER_CURRENT_LIABILITY, "Deposits"),
              fees = AddAccount(ACCNT_EXPENSE, "Fees"), rent = AddAccount(ACCNT_EXPENSE, "Rent");
    // The family account has no balance of its own, so its later refusal as currencyOfUsed can
    // come only from this sub-account.
    AddAccount(ACCNT_BANK, "Used part", family, 10);
    // These two steps give deposits and fees their roles: one is named in the preferences as the
    // prepayment account, the other gets a row in form_1099_accounts. The refusals expected for
    // them below rest on that and not on use, as neither has a balance.
    Prefer([&](PrefsTag& p) { p.SetPrePaymentAccnt(CAccnt(deposits, featurePlain)); });
    EXPECT_OK(
        Db().Execute("INSERT INTO form_1099_accounts VALUES (" + std::to_string(fees) + ", 0)"));
    // The inner lambda captures by value because it outlives the parameter of the outer one.
    const auto type = [](AccntTypeType to) { return [=](CAccnt& a) { a.SetType(to, nobody); }; };
    const auto inEuros = [&](CAccnt& a) { a.SetCurrency(euro, nobody); };
    const struct {
        int account;
        std::function<void(CAccnt&)> change;
        ResultCode result;
        // Tells whether a refused save also sets the object back to the stored type and currency.
        // Where it is false, the test claims nothing about what the object holds afterwards.
        bool isPutBack;
    } cases[] = {
        {whole, type(ACCNT_EXPENSE), AccntResult::typeRefused, true},
        {Special(SPECIAL_INVENTORY), type(ACCNT_BANK), AccntResult::typeOfSpecial, false},
        {receivable, type(ACCNT_BANK), AccntResult::typeFromReceivableOrPayable, false},
        {deposits, type(ACCNT_EQUITY), AccntResult::typeOfPrepaymentAccount, false},
        {used, type(ACCNT_INCOME), AccntResult::typeRefused, false},
        {fees, type(ACCNT_OTHER_EXPENSE), AccntResult::type1099, false},
        {fees, [&](CAccnt& a) { a.SetParent(CAccnt(rent, featurePlain), nobody); },
         AccntResult::moved1099, false},
        {part, inEuros, AccntResult::currencyOfParent, true},
        {used, inEuros, AccntResult::currencyOfUsed, true},
        {family, inEuros, AccntResult::currencyOfUsed, true},
        {used, [](CAccnt& a) { a.SetBalance(Dollars(7), nobody); }, AccntResult::balanceOfUsed,
         false},
    };
    // The same refusals must come for a plain object and for one opened as a separate edit. No
    // case may store anything, or the second pass would start from other accounts than the first.
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        for (const auto& c : cases) {
            // The trace is the index of the case, from 0 for the account with a sub-account to 10
            // for the new balance of a used account.
            SCOPED_TRACE(&c - cases);
            CAccnt account(c.account, feature);
            c.change(account);
            EXPECT_EQ(account.Save(), c.result);
            // Read afresh after the refusal, so that the edited object is compared with the file
            // and not with itself.
            const CAccnt stored(c.account, featurePlain);
            if (!c.isPutBack) continue;
            EXPECT_EQ(account.GetType(), stored.GetType());
            EXPECT_TRUE(account.GetCurrency() == stored.GetCurrency());
        }
    }
    // Ben joins after the loop, since from here on SetType refuses by itself. The code it returns
    // depends on use: the account that holds 10 gets another one than the empty account.
    const OtherUser ben(path);
    EXPECT_EQ(CAccnt(used, featurePlain).SetType(ACCNT_CREDIT_CARD, nobody),
              AccntResult::usedTypeNeedsSingleUser);
    EXPECT_EQ(CAccnt(rent, featurePlain).SetType(ACCNT_BANK, nobody),
              AccntResult::typeNeedsSingleUser);
}

TEST_F(AccountRulesTest, SubAccountsFollowIntoAnotherCurrency) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    // The chain is Bank, Till, Coins, so a change of Bank has to pass through Till to reach Coins.
    // Paris stands apart and becomes the new parent later.
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till", bank),
              coins = AddAccount(ACCNT_BANK, "Coins", till),
              paris = AddAccount(ACCNT_BANK, "Paris");
    const auto inEuros = [&](CAccnt& a) { a.SetCurrency(euro, nobody); };
    // Paris must be in euros first, because a sub-account has to share the currency of its parent.
    ASSERT_EQ(Edit(paris, inEuros), Result::ok);
    const auto toParis = [&](CAccnt& a) {
        inEuros(a);
        a.SetParent(CAccnt(paris, featurePlain), nobody);
    };
    {
        // The block ends Ben's session, and with it the lock that would also stop the edit after
        // it.
        OtherUser ben(path);
        // The lock is on the lowest account of the chain. The edit of Bank must fail as a whole
        // and name Coins, and Till, which lies between the two, must still be in the home
        // currency.
        ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_ACCNT, coins}, nullptr));
        EXPECT_EQ(Edit(bank, inEuros), ListResult::fail);
        EXPECT_EQ(CAccnt::LastFailure().find("Another user is working on \"Coins\""), 0);
        EXPECT_FALSE(CAccnt(till, featurePlain).IsForeignCurrency());
    }
    // Collects the record numbers of changed accounts. A multiset keeps repeats, so an account
    // that is announced twice makes the comparison below fail, which a plain set would hide.
    struct : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_list == GetAccntListPtr()) heard.insert(change->m_element->GetRecNum());
        }
        std::multiset<int> heard;
    } listener;
    // Bank changes its currency and its parent in one save, and two levels below it follow. That
    // still makes one notification for each of the three accounts.
    ASSERT_EQ(Edit(bank, toParis), Result::ok);
    EXPECT_EQ(listener.heard, (std::multiset{bank, till, coins})) << "each is told of once";
    for (const int account : {bank, till, coins}) {
        EXPECT_TRUE(CAccnt(account, featurePlain).GetCurrency() == euro);
    }
}

TEST_F(AccountRulesTest, ACurrencyStaysWhenATransactionArrivesBeforeAMergeIsConfirmed) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int bank = AddAccount(ACCNT_BANK, "Bank"), fees = AddAccount(ACCNT_EXPENSE, "Fees");
    // Both objects are read while neither account is used, so the new currency is acceptable at
    // the moment it is set.
    CAccnt merged(bank, featurePlain), other(AddAccount(ACCNT_BANK, "Other"), featurePlain);
    merged.SetCurrency(euro, nobody);
    // The posting makes the account used in the home currency behind the back of the object that
    // already holds euros. The merge has to check the currency against the file again and can't
    // rely on the check made when it was set.
    Post(fees, bank, 10);
    EXPECT_FALSE(merged.Merge(other));
    EXPECT_NE(CAccnt::LastFailure().find("currency"), std::string::npos) << CAccnt::LastFailure();
}

TEST_F(AccountRulesTest, AForeignOpeningBalanceFromCodeTakesTheRateOfTheDay) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    // This is the one rate on file, and it is from 2020, so it must still hold on the day of the
    // save. The opening balance of 500 euros then comes to 500 * 1.25 = 625 in the home currency.
    AddRate(euro.GetRecNum(), 2020, 1.25f);
    CAccnt paris = Make(ACCNT_BANK, "Paris");
    EXPECT_EQ(paris.SetCurrency(euro, nobody), Result::ok);
    paris.SetBalance(Dollars(500), nobody);
    ASSERT_EQ(paris.Save(), Result::ok);
    EXPECT_EQ(CAccnt(paris.GetRecNum(), featurePlain).GetEndingBalHome(), Dollars(625));
}

// One object is saved again and again. If a save compared it with what was read when the edit
// began, a return to the home currency would look like no change, and the sub-account would stay
// in euros.
TEST_F(AccountRulesTest, ASecondSaveOfAnEditIsJudgedByWhatTheFirstHasStored) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till", bank),
              sales = AddAccount(ACCNT_INCOME, "Sales");
    CAccnt edited(bank, featureSeparateEdit);
    // Goes to euros, back home and to euros again. The sub-account must follow after each save,
    // and the account ends in euros for the step below.
    for (const CCurrency& currency : {euro, GetHomeCurrency(), euro}) {
        edited.SetCurrency(currency, nobody);
        ASSERT_EQ(edited.Save(), Result::ok);
        EXPECT_TRUE(CAccnt(till, featurePlain).GetCurrency() == currency);
    }
    // From now on the account is used in euros. Going back to the home currency is a real change
    // and is refused, although the object was first read in that currency.
    Post(sales, bank, 10);
    edited.SetDefaultCurrency();
    EXPECT_EQ(edited.Save(), AccntResult::currencyOfUsed);
}

// They may differ in a file from before sub-accounts followed. Otherwise neither could be saved.
TEST_F(AccountRulesTest, AnAccountComesBackToTheCurrencyInWhichItsPartIsUsed) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till", bank);
    CAccnt whole(bank, featurePlain);
    whole.SetCurrency(euro, nobody);
    // WriteToDisk stores the record without the work of Save, so the sub-account does not follow.
    // That leaves the parent in euros above a part in the home currency, a state that Save would
    // not produce.
    ASSERT_TRUE(whole.WriteToDisk());
    Post(AddAccount(ACCNT_INCOME, "Sales"), till, 10);
    const auto describe = [](CAccnt& a) { a.SetDesc("Coins"); };
    // Even a new description is refused while the two currencies differ, so the part can't be
    // saved before its parent is put right.
    EXPECT_EQ(Edit(till, describe), AccntResult::currencyOfParent);
    // A used part normally bars a change of currency above it. This one is allowed because it
    // brings the parent to the currency in which the part is already used.
    EXPECT_EQ(Edit(bank, [](CAccnt& a) { a.SetDefaultCurrency(); }), Result::ok);
    EXPECT_EQ(Edit(till, describe), Result::ok);
}

TEST_F(AccountRulesTest, ARefusedTypeTakesNothingAlong) {
    using namespace AccntForm;
    const CClass shop(Add<CClass>("Shop"), featurePlain);
    // Both accounts get a sub-account below, and that is what makes their change of type a refused
    // one.
    const int bank = AddAccount(ACCNT_BANK, "Bank"), costs = AddAccount(ACCNT_EXPENSE, "Costs"),
              income = AddAccount(ACCNT_INCOME, "Income");
    AddAccount(ACCNT_BANK, "Till", bank);
    AddAccount(ACCNT_EXPENSE, "Rent", costs);
    // The reorder number here and the class and reimbursement settings below are details that
    // belong to the old types. They are the things a change to a fixed asset could clear too
    // early.
    ASSERT_EQ(Edit(bank, [](CAccnt& a) { a.SetCheckReorderNumber("100"); }), Result::ok);
    ASSERT_EQ(Edit(costs,
                   [&](CAccnt& a) {
                       a.SetClassField(shop, nobody);
                       a.SetIsReimb(true, nobody);
                       a.SetReimbAccnt(CAccnt(income, featurePlain), nobody);
                   }),
              Result::ok);
    for (const int account : {bank, costs}) {
        FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, account);
        // Click returns true while the form stays open. The first OK is refused and puts the old
        // type back, so the second OK finds nothing wrong and closes the form.
        ASSERT_EQ(form->Enter(typeField, std::int64_t{ACCNT_FIXED_ASSET}), Result::ok);
        EXPECT_TRUE(form->Click(buttonOK));
        // The field for the reorder number must be back for the bank and hidden for the expense
        // account, which shows that the form follows the type that was put back.
        EXPECT_EQ(form->Find(reorderField)->IsShown(), account == bank);
        EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    }
    // The second OK did save, so these values are read from the file. Had the refused type cleared
    // them in the object, that save would have stored the loss.
    EXPECT_STREQ(CAccnt(bank, featurePlain).GetCheckReorderNumber().c_str(), "100");
    const CAccnt stored(costs, featurePlain);
    EXPECT_EQ(stored.GetClassField(), shop);
    EXPECT_TRUE(stored.GetIsReimb());
    EXPECT_EQ(stored.GetReimbAccnt().GetRecNum(), income);
}

TEST_F(AccountRulesTest, LeavingTheBalanceSheetNeedsConsent) {
    const int asset = AddAccount(ACCNT_OTHER_CURRENT_ASSET, "Asset");
    // The asset account must be used, since the question is about amounts that would move out of
    // the balance sheet. Post takes the 5 from its first account and adds it to the second.
    Post(asset, AddAccount(ACCNT_BANK, "Bank"), 5);
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, asset);
    ASSERT_EQ(form->Enter(AccntForm::typeField, std::int64_t{ACCNT_COST_OF_GOODS_SOLD}),
              Result::ok);
    // No click has been prepared, so the question is not answered with a yes and the form stays
    // open.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(Said("Cost of Goods Sold"));
    ASSERT_EQ(form->Enter(AccntForm::typeField, std::int64_t{ACCNT_INCOME}), Result::ok);
    EXPECT_TRUE(form->Click(buttonOK));
    // The last message is still the question itself. A refusal shown after it would have taken its
    // place.
    EXPECT_TRUE(LastMessage().ends_with("Change the type?")) << "a no needs no further message";
    // The same form and the same type as before, so the answer alone makes the difference.
    person.clicks = {"&Yes"};
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CAccnt(asset, featurePlain).GetType(), ACCNT_INCOME);

    // While this object lives, it is asked whether the restriction on changes of type shall hold.
    // Its fail turns down the restriction and not the change, so the edit from code below goes
    // through without a person to ask.
    struct Waiver : Approve<ApproveAccountTypeChangeRestriction> {
        void OnApprove(Util::Status& status, const ApproveAccountTypeChangeRestriction*) override {
            status = {Result::fail, ""};
        }
    } waiver;
    EXPECT_EQ(Edit(AddAccount(ACCNT_EQUITY, "Equity"),
                   [](CAccnt& a) { a.SetType(ACCNT_INCOME, nobody); }),
              Result::ok);
}

TEST_F(AccountRulesTest, AnOpeningBalanceIsPostedOnceAndLeavesTheAccountEditable) {
    const struct {
        const char* name;
        FeatureType feature;
        // Such a case starts from an account that is already on file and write-locked by the
        // object. The other two start from record 0, which means a new account.
        bool isStoredAndLocked;
    } cases[] = {{"Plain", featurePlain, false},
                 {"Edited", featureSeparateEdit, false},
                 {"Locked", featurePlain, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CAccnt account(c.isStoredAndLocked ? AddAccount(ACCNT_BANK, c.name) : 0, c.feature);
        if (c.isStoredAndLocked) {
            ASSERT_TRUE(account.AcquireWriteLock());
        }
        account.SetName(c.name, nobody);
        account.SetBalance(Dollars(5), nobody);
        // Makes sure that the account on the other side of the posting is there before commits
        // begin to fail, so that the failure hits the save of the account itself.
        Special(SPECIAL_OPENING_BALANCES);
        {
            // Commits fail until the end of the block. The failed save must leave the object as it
            // was: still with its 5 to post, and neither counted as stored nor as used.
            const FailingCommits failing;
            EXPECT_EQ(account.Save(), ListResult::fail);
        }
        ASSERT_EQ(account.Save(), Result::ok) << CAccnt::LastFailure();
        // A further save of the same object must not post the opening balance again, though the
        // object was given one before.
        account.SetDesc("Saved again", nobody);
        EXPECT_EQ(account.Save(), Result::ok) << CAccnt::LastFailure();
        // Once the 5 is posted the account counts as used, so another opening balance is refused
        // rather than posted as a difference.
        account.SetBalance(Dollars(6), nobody);
        EXPECT_EQ(account.Save(), AccntResult::balanceOfUsed);
        account.ReleaseAllLocks();
        // The failed save, the good one and the one after it must add up to a single posting. A
        // second posting would make this 10.
        EXPECT_EQ(Balance(account.GetRecNum()), 5);
    }
    Audit();
}

TEST_F(AccountRulesTest, AnUnusualTaxLineNeedsConsent) {
    Prefer([](PrefsTag& p) { p.SetIncomeTaxForm(3); });
    const auto& lines = GetTaxIDPtr()->GetLines();
    // Searches the loaded form for a line that doesn't suit equity, so the test doesn't depend on
    // the number of a particular line.
    const auto unusual = std::ranges::find_if(lines, [](const TaxIDList::Line& line) {
        return !GetTaxIDPtr()->Compatible(line.id, ACCNT_EQUITY);
    });
    ASSERT_NE(unusual, lines.end());
    const short line = unusual->id;
    // Both accounts are equity and get the same line, yet the refusals differ: retained earnings
    // have one of their own.
    for (const auto& [recNum, refusal] :
         {std::pair{Special(SPECIAL_RETAINED_EARNINGS), AccntResult::retainedEarningsTaxLine},
          {AddAccount(ACCNT_EQUITY, "Draws"), AccntResult::taxLineOfOtherType}}) {
        CAccnt account(recNum, featurePlain);
        // Having no tax line needs no consent, so this save must pass before the unusual line is
        // tried.
        account.SetTaxLineID(taxLineNotTaxed, nobody);
        EXPECT_EQ(account.Save(), Result::ok);
        account.SetTaxLineID(line, nobody);
        EXPECT_EQ(account.Save(), refusal);
        // The line is not set again, so the refused save must have left it in the object. After
        // the override the next save stores it as it stands.
        account.OverrideRetEarningsWarning();
        EXPECT_EQ(account.Save(), Result::ok);
        EXPECT_EQ(CAccnt(recNum, featurePlain).GetTaxLineID(), line);
    }
}

TEST_F(AccountRulesTest, EveryRefusalSaysWhy) {
    CAccnt account = Make(ACCNT_BANK, "Checking");
    // The ranges of the codes that accounts answer.
    for (const auto& [first, last] : {std::pair{0x980, 0x987},
                                      {0x98B, 0x99F},
                                      {0xA00, 0xA05},
                                      {0xA07, 0xA09},
                                      {0xA0F, 0xA10},
                                      {0xA12, 0xA1F},
                                      {0xA24, 0xA27},
                                      {0xA2A, 0xA2D},
                                      {0xA2F, 0xA30},
                                      {0x85B, 0x85E},
                                      {0x507, 0x508}}) {
        // The ranges hold the low part of a code: 0x980 stands for 0x80040980. Numbers in the
        // gaps, such as 0xA06, are not asked about, so a new code has to be added to the ranges to
        // be covered.
        for (int low = first; low <= last; ++low) {
            person.messages.clear();
            EdListHandleReturn(AccntResult::Code(0x80040000 + low), &account, nullptr);
            // Exactly one message is due for each code. The length and the search for 8004 below
            // tell a real sentence from a bare code in hexadecimal. The messages are cleared
            // before each code so that an old one can't count.
            ASSERT_EQ(person.messages.size(), 1u) << std::hex << low;
            EXPECT_GT(LastMessage().size(), 20u) << std::hex << low;
            EXPECT_EQ(LastMessage().find("8004"), std::string::npos) << LastMessage();
        }
    }

    const struct {
        ResultCode code;
        // False means that the account leaves the code to its caller. The text must then stay
        // empty, which is why the buffer starts out empty below.
        bool isHandled;
        short field;
        std::string help;
    } cases[] = {
        {AccntResult::numberExists, true, 115, ""},
        {AccntResult::typeFromReceivableOrPayable, true, 113, ""},
        {AccntResult::typeToReceivableOrPayable, true, -1, ""},
        {AccntResult::typeOfDiscountAccount, true, -1, "HAP_BROKEN_LINK"},
        {AccntResult::discountAccountMerged, true, -1, "TASK_BILLS_PREFS_AUTOAPPLY"},
        {AccntResult::balanceOfUsed, false, -1, ""},
    };
    for (const auto& c : cases) {
        char text[CAccnt::resultTextSize] = "";
        Util::TString help;
        // Starts at -1, the value that means no field. A code that concerns no field may therefore
        // leave it untouched.
        short field = -1;
        EXPECT_EQ(account.GetErrorStringForResult(c.code, text, help, field), c.isHandled);
        EXPECT_EQ(*text != 0, c.isHandled);
        EXPECT_EQ(field, c.field);
        EXPECT_EQ(help.c_str(), c.help);
    }
}

TEST_F(AccountRulesTest, ATextNeverLeavesTheCallersBuffer) {
    CAccnt account = Make(ACCNT_BANK, "Checking");
    COnlineData data;
    const std::string bank(64, 'B');
    // A long bank name and a failure text of 1000 characters are both chosen to strain the buffer.
    // The two codes below reach them by different ways: one takes the text of the last failure,
    // the other a sentence that names the bank.
    data.m_bankID = GetPersistantID(bank.c_str());
    account.SetOnlineData(data);
    CAccnt::LastFailure() = std::string(1000, 'x');
    for (const ResultCode code : {ListResult::fail, AccntResult::taxIDIsFixed}) {
        // The string has twice the promised size and is filled with a mark. The second half must
        // still consist of marks afterwards, so a single character written past the limit is
        // found.
        std::string room(2 * CAccnt::resultTextSize, '#');
        Util::TString help;
        short field = 0;
        ASSERT_TRUE(account.GetErrorStringForResult(code, room.data(), help, field));
        EXPECT_EQ(room.find_first_not_of('#', CAccnt::resultTextSize), std::string::npos);
        if (code != ListResult::fail) {
            // The first and the last place of the name would be the same if it stood there once or
            // if the second one were cut off.
            EXPECT_LT(room.find(bank), room.rfind(bank)) << "the bank is named twice";
        }
    }
}

TEST_F(AccountRulesTest, WhoMayNotDeleteIsToldTheFirstReason) {
    // Asks twice: once silently, where no message may appear, and once aloud. It returns the title
    // and the help topic of the single message, or a question mark if there were none or several.
    // An empty result thus means one message without title or help.
    const auto reason = [&](int account) {
        person.messages.clear();
        EXPECT_TRUE(CAccnt(account, featurePlain).InUse(false));
        EXPECT_TRUE(person.messages.empty());
        EXPECT_TRUE(CAccnt(account, featurePlain).InUse(true));
        return person.messages.size() == 1 ? person.messages[0].title + person.messages[0].help
                                           : "?";
    };
    const int deposits = AddAccount(ACCNT_OTHER_CURRENT_LIABILITY, "Deposits"),
              discounts = AddAccount(ACCNT_EXPENSE, "Discounts"),
              bank = AddAccount(ACCNT_BANK, "Bank", 0, 5);
    Prefer([&](PrefsTag& p) {
        p.SetPrePaymentAccnt(CAccnt(deposits, featurePlain));
        p.SetAutoDiscInPayBills(true);
        p.SetDefaultPurchDiscountAccnt(CAccnt(discounts, featurePlain));
    });
    // A memorized transaction with one line for deposits. That account now has two reasons to
    // stay, its role as prepayment account and this line, and just one of them may be told.
    MasterType memorized;
    memorized.SetMemorized(true);
    ASSERT_TRUE(memorized.Write());
    TargType line;
    line.SetMaster(memorized);
    line.SetAccnt(CAccnt(deposits, featurePlain));
    ASSERT_NE(line.Write(), 0);
    EXPECT_EQ(reason(deposits), "Delete account");
    // Adds a third reason to the same account. It takes the place of the one told before, so it is
    // checked earlier.
    EXPECT_OK(
        Db().Execute("INSERT INTO shared_accounts VALUES (" + std::to_string(deposits) + ")"));
    EXPECT_EQ(reason(deposits), "Intercompany transactions");
    EXPECT_EQ(reason(discounts), "HAP_BROKEN_LINK");
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    // The line moves from deposits to rent. Rent has no role and no balance, so the memorized
    // transaction is its one reason.
    line.SetAccnt(CAccnt(rent, featurePlain));
    ASSERT_NE(line.Write(), 0);
    EXPECT_EQ(reason(rent), "");
    EXPECT_TRUE(Said("because a memorized transaction uses it")) << LastMessage();
    EXPECT_EQ(reason(bank), "HAP_LIST_ACCNT_IN_USE_CANT_DELETE");
    // The bank is in use in both cases. Once it is inactive, advice to hide it would be pointless,
    // so the help topic changes.
    ASSERT_EQ(Edit(bank, [](CAccnt& a) { a.SetIsHidden(true, nobody); }), Result::ok);
    EXPECT_EQ(reason(bank), "HAP_LIST_HIDE_INACTIVE_ACCNTS");
}

TEST_F(AccountRulesTest, AccountsFromBeforeCurrenciesAreInTheHomeCurrency) {
    // Both accounts are made before currencies are turned on. Turning them on must give them the
    // home currency and must not lead to a second receivable account.
    const int old = AddAccount(ACCNT_BANK, "Old", 0, 5), receivable = Special(SPECIAL_RECEIVABLE);
    UseCurrencies();
    EXPECT_STREQ(CAccnt(old, featurePlain).GetCurrency().GetCode(), "USD");
    EXPECT_EQ(Special(SPECIAL_RECEIVABLE), receivable);
    // Clears the currency in the rows themselves. Reopening reads them again, and an account
    // without a currency must still count as one in the home currency.
    EXPECT_OK(Db().Execute("UPDATE accounts SET currency = 0"));
    Reopen();
    EXPECT_STREQ(CAccnt(old, featurePlain).GetCurrency().GetCode(), "USD");
    // Renaming New to Old merges the two after a yes. A merge needs equal currencies, so this also
    // shows that the old account counts as home, and the balances add up: 5 + 7 = 12.
    person.clicks = {"&Yes"};
    EXPECT_EQ(
        Edit(AddAccount(ACCNT_BANK, "New", 0, 7), [](CAccnt& a) { a.SetName("Old", nobody); }),
        Result::ok);
    EXPECT_EQ(Balance(old), 12);
}

TEST_F(AccountRulesTest, EachBalanceGetsItsOwnDifference) {
    const int home = AddAccount(ACCNT_BANK, "Home", 0, 500);
    // A missing home balance must not turn into zero on reading. The account is in the home
    // currency, so its 500 serves for both.
    EXPECT_OK(Db().Execute("UPDATE accounts SET balance_home = NULL"));
    Reopen();
    CAccnt account(home, featurePlain);
    // The first amount is in the home currency and the second in that of the account. For a home
    // account the first one counts: 500 + 10 = 510 and not 508.
    account.AddToEndingBal(Dollars(10), Dollars(8));
    EXPECT_EQ(account.GetEndingBal(), Dollars(510));

    const CCurrency euro(UseCurrencies(), featurePlain);
    CAccnt abroad = Make(ACCNT_BANK, "Abroad");
    abroad.SetCurrency(euro, nobody);
    abroad.InternalSetEndingBal(Dollars(100), Dollars(80));
    // The difference is kept beside the balance and added when it is read: 80 + 8 = 88 euros and
    // 100 + 10 = 110 at home. If the two were mixed up, the results would be 90 and 108.
    abroad.InternalSetDeltaEndingBal(Dollars(10), Dollars(8));
    EXPECT_EQ(abroad.GetEndingBal(), Dollars(88));
    EXPECT_EQ(abroad.GetEndingBalHome(), Dollars(110));
    ASSERT_TRUE(abroad.WriteToDisk(writeUserFields | writeInternalFields));

    // As another asset the account goes over to the home currency, and its balance becomes the
    // 110. The save fails here, and after the way back to a bank in euros the balance must still
    // be 88.
    abroad.SetType(ACCNT_OTHER_ASSET, nobody);
    {
        const FailingCommits failing;
        EXPECT_NE(abroad.Save(), Result::ok);
    }
    abroad.SetType(ACCNT_BANK, nobody);
    abroad.SetCurrency(euro, nobody);
    EXPECT_EQ(abroad.Save(), Result::ok);
    EXPECT_EQ(CAccnt(abroad.GetRecNum(), featurePlain).GetEndingBal(), Dollars(88));
    // The same change without a failure: now the balance in the account's own currency is the home
    // balance.
    EXPECT_EQ(Edit(abroad.GetRecNum(), [](CAccnt& a) { a.SetType(ACCNT_OTHER_ASSET, nobody); }),
              Result::ok);
    EXPECT_EQ(CAccnt(abroad.GetRecNum(), featurePlain).GetEndingBal(), Dollars(110));
}

TEST_F(AccountRulesTest, FindsTheSpecialAccountThatAnotherUserHasMade) {
    const int asset = AddAccount(ACCNT_OTHER_CURRENT_ASSET, "Stock");
    const OtherUser ben(path);
    // The role is written to the row from Ben's connection, after this session has made the
    // account without one. The search by role must find this row and can't rest on what was known
    // before. specialFind is used since specialCreate could answer with a new account.
    EXPECT_OK(ben.database->Execute(
        "UPDATE accounts SET special = 15, change = change + 1000 WHERE name = 'Stock'"));
    EXPECT_EQ(CAccnt(SPECIAL_INVENTORY, specialFind, false, featurePlain).GetRecNum(), asset);
}

TEST_F(AccountRulesTest, EverySpecialAccountHasANumberOfItsOwn) {
    Prefer([](PrefsTag& p) { p.SetEnhancedInventoryReceiving(true); });
    std::set<std::string> numbers;
    // Relies on the kinds being consecutive from the first to the last one named here. A kind
    // added after the last one needs a new upper end.
    for (int kind = SPECIAL_OPENING_BALANCES; kind <= SPECIAL_INVENTORY_OFFSET; ++kind) {
        const CAccnt account(Special(static_cast<SpecialAccountTypeType>(kind)), featurePlain);
        EXPECT_TRUE(numbers.insert(account.GetNumber()).second) << kind;
        EXPECT_STRNE(account.GetDesc(), "") << kind;
    }
    // The insertions above would let one account without a number pass, because an empty text is
    // unique too the first time.
    EXPECT_FALSE(numbers.contains(""));
}

TEST_F(AccountRulesTest, ClosedStatementsKeepTheirTotalsUnlessAPersonAgrees) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    // Pairs from both sides of the line between balance sheet and income: changes within each of
    // them and across it in both directions.
    const struct {
        AccntTypeType before, now;
    } cases[] = {
        {ACCNT_INCOME, ACCNT_OTHER_INCOME},
        {ACCNT_COST_OF_GOODS_SOLD, ACCNT_EXPENSE},
        {ACCNT_EXPENSE, ACCNT_OTHER_CURRENT_ASSET},
        {ACCNT_OTHER_CURRENT_ASSET, ACCNT_EXPENSE},
        {ACCNT_OTHER_CURRENT_ASSET, ACCNT_FIXED_ASSET},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const int used = AddAccount(c.before, ("Used" + std::to_string(&c - cases)).c_str());
        // The posting comes before the closing date is set, and the last step of the loop takes
        // the date away again, so the next case can post too.
        Post(used, bank, 5);
        Prefer([](PrefsTag& p) { p.SetCurrentClosingDate({31, 12, 2026}); });
        const auto typeOf = [&] { return CAccnt(used, featurePlain).GetType(); };
        // Changes the type in the object behind an open form and answers what is asked. If the
        // form stays open because of a no, it is cancelled, so that the next step doesn't meet an
        // open form.
        const auto change = [&](const char* answer) {
            FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, used);
            static_cast<CAccnt*>(EdListGetFormElement(form))->SetType(c.now, nobody);
            person.clicks = {answer};
            if (!form->Click(buttonOK)) return;
            form->Click(buttonCancel);
        };
        // Code has no person to ask, so it is refused outright, whereas the form below can get
        // consent.
        EXPECT_EQ(Edit(used, [&](CAccnt& a) { a.SetType(c.now, nobody); }), Result::fail);
        EXPECT_NE(CAccnt::LastFailure().find("books are closed"), std::string::npos);
        change("&No");
        EXPECT_EQ(typeOf(), c.before);

        // A change from before the closing can be taken back only in the same way.
        Prefer([](PrefsTag& p) { p.SetCurrentClosingDate(NullDate); });
        change("&Yes");
        ASSERT_EQ(typeOf(), c.now) << LastMessage();
        Prefer([](PrefsTag& p) { p.SetCurrentClosingDate({31, 12, 2026}); });
        person.clicks = {"&No"};
        // Taking back the change moves the same amounts as making it, so a no has to stop the
        // undo. The undo must then still be available, because the next lines take it back with a
        // yes.
        EXPECT_FALSE(EdListUndoLastEdit());
        EXPECT_EQ(typeOf(), c.now);
        person.clicks = {"&Yes"};
        EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
        EXPECT_EQ(typeOf(), c.before);
        Prefer([](PrefsTag& p) { p.SetCurrentClosingDate(NullDate); });
    }
}

TEST_F(AccountRulesTest, MoneyLeavesTheChartOnlyWithConsent) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), part = AddAccount(ACCNT_BANK, "Part", bank, 5),
              sales = AddAccount(ACCNT_INCOME, "Sales");
    // Part now holds 5 + 5 = 10 and sales -5. Bank has nothing of its own, so what is said of its
    // balance comes from its part.
    Post(sales, part, 5);
    EXPECT_FALSE(CAccnt(bank, featurePlain).CanHide());
    EXPECT_TRUE(Said("has a balance"));
    person.clicks = {"&Yes"};
    EXPECT_TRUE(CAccnt(part, featurePlain).CanHide());
    // From here on nobody may be asked: an income account may be hidden whatever it has earned,
    // and an empty bank account has no money to lose.
    person.messages.clear();
    EXPECT_TRUE(CAccnt(sales, featurePlain).CanHide());
    EXPECT_TRUE(CAccnt(AddAccount(ACCNT_BANK, "Empty"), featurePlain).CanHide());
    EXPECT_TRUE(person.messages.empty()) << LastMessage();
}

TEST_F(AccountRulesTest, AnAccountStaysForTheBillsOfAVendor) {
    CAccnt rent(AddAccount(ACCNT_EXPENSE, "Rent"), featurePlain);
    AddAccount(ACCNT_EXPENSE, "Unused");
    CName mill(0, featurePlain);
    mill.SetName("Mill");
    mill.SetType(NAME_VENDOR);
    // The vendor now fills in this account on new bills. That is the one thing that sets it apart
    // from the unused account, and it must be enough to keep it through a purge.
    EXPECT_EQ(mill.SetPrefillAccount2(rent), Result::ok);
    ASSERT_EQ(mill.Save(), Result::ok);
    ASSERT_TRUE(EdListPurge({EL_ACCNT})) << LastMessage();
    EXPECT_NE(Names(GetAccntListPtr()).find("Rent"), std::string::npos);
    EXPECT_EQ(Names(GetAccntListPtr()).find("Unused"), std::string::npos);
    // The purge leaves such an account alone, but a person who hides it decides for themselves:
    // the answer is the result.
    for (const bool agrees : {false, true}) {
        person.clicks = {agrees ? "&Yes" : "&No"};
        EXPECT_EQ(rent.CanHide(), agrees);
        EXPECT_TRUE(Said("The bills of Mill begin with it. An inactive account")) << LastMessage();
    }
    person.messages.clear();
    person.clicks = {"&Yes"};
    // Deleting is possible as well, but the vendor is named in the question first.
    EXPECT_TRUE(EdListDoDelete(GetAccntListPtr(), 0, &rent, true, deleteNow));
    EXPECT_TRUE(Said("The bills of Mill begin with it.")) << LastMessage();
}

TEST_F(AccountRulesTest, AccountsFollowToTheLinesOfAnotherTaxForm) {
    constexpr int corporation = 1000, smallCorporation = 1255, proprietor = 3;
    const auto file = [](int form) { Prefer([=](PrefsTag& p) { p.SetIncomeTaxForm(form); }); };
    file(corporation);
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent"), bank = AddAccount(ACCNT_BANK, "Bank"),
              gifts = AddAccount(ACCNT_EXPENSE, "Gifts");
    // This account is taken off the tax form on purpose. It must stay so through the changes below
    // and must not be given a line.
    ASSERT_EQ(Edit(gifts, [](CAccnt& a) { a.SetTaxLineID(taxLineNotTaxed, nobody); }), Result::ok);
    const auto read = [](int account) {
        return ElDictGetComponent(GetAccntListPtr())->GetText(12, account, formatMark);
    };
    WhatWasSaid();
    const std::string before = read(rent);
    // Each pass starts again from the corporation's form. The accounts that were left without a
    // line by the no of the first pass have their old lines there, so the second pass again finds
    // 2 to move.
    for (const char* answer : {"&No", "&Yes"}) {
        file(corporation);
        WhatWasSaid();
        file(smallCorporation);
        // The answer is set after the form has changed and still counts, so the question is not
        // put while the preference is being stored but later.
        person.clicks = {answer};
        EXPECT_TRUE(Said("For 2 of them")) << LastMessage();
        // The second letter of the answer tells yes from no. After a yes the account reads as
        // before, on the matching line of the new form; after a no it keeps a line that this form
        // doesn't have.
        EXPECT_EQ(read(rent), answer[1] == 'Y' ? before : "<Not on this tax form>");
        EXPECT_EQ(read(gifts), "<Not tax related>");
    }
    // This form has no lines for the balance sheet.
    file(proprietor);
    person.clicks = {"&Yes"};
    // Just the expense account finds a line here. The bank account is not counted, and a yes
    // doesn't change that it has none.
    EXPECT_TRUE(Said("For 1 of them")) << LastMessage();
    EXPECT_EQ(read(rent), "Sch C: Other deductions");
    EXPECT_EQ(read(bank), "<Not on this tax form>");
    EXPECT_EQ(read(Special(SPECIAL_ESTIMATES)), "");
}

TEST_F(AccountRulesTest, CodeLeavesNothingThatTheAccountCantHaveAnyMore) {
    const int income = AddAccount(ACCNT_INCOME, "Refunds");
    CAccnt cost = Make(ACCNT_EXPENSE, "Travel");
    cost.SetIsReimb(true);
    cost.SetReimbAccnt(CAccnt(income, featurePlain));
    ASSERT_EQ(cost.Save(), Result::ok);
    // The box is cleared but the account for the reimbursements is not. Save has to drop it, which
    // shows in the copy read from the file.
    cost.SetIsReimb(false);
    ASSERT_EQ(cost.Save(), Result::ok);
    EXPECT_TRUE(CAccnt(cost.GetRecNum(), featurePlain).GetReimbAccnt().IsNotValid());

    CClass team(newRecNum, featurePlain);
    team.SetName("Team", nobody);
    ASSERT_EQ(team.Save(), Result::ok);
    CAccnt sales = Make(ACCNT_INCOME, "Sales");
    sales.SetClassField(team);
    ASSERT_EQ(sales.Save(), Result::ok);
    sales.SetType(ACCNT_EQUITY);
    // Asks for no failure instead of ok, since a save that drops something may answer with a code
    // that tells of it.
    ASSERT_FALSE(Result::Failed(sales.Save())) << CAccnt::LastFailure();
    // A class that an account still refers to could not be deleted, so this shows that the class
    // is gone from the stored account and not just hidden by its new type.
    EXPECT_TRUE(team.DeleteElement()) << CAccnt::LastFailure();
}

TEST_F(AccountRulesTest, ADeletedAccountIsFilledInForItsVendorsAgain) {
    constexpr short vendors = 2, mill = 5;
    CAccnt rent(AddAccount(ACCNT_EXPENSE, "Rent"), featurePlain);
    NameAccountAssociationTable::TheTable table;
    EXPECT_OK(table.AddElement({vendors, mill, rent.GetRecNum(), 0}, nullptr));
    ASSERT_TRUE(EdListDoDelete(GetAccntListPtr(), 0, &rent, false, deleteNow)) << LastMessage();
    // As the library does while the application runs.
    EXPECT_OK(table.DeleteByAccount(rent.GetRecNum(), nullptr));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_OK(table.LoadByName(vendors, mill, nullptr));
    NameAccountAssociationTable::AnElement filledIn{};
    EXPECT_OK(table.GetElement(0, filledIn));
    EXPECT_STREQ(CAccnt(filledIn.account, featurePlain).GetName(), "Rent");

    // Another user has taken it from the vendor, which has nothing to do with its name.
    CAccnt renamed(filledIn.account, featurePlain);
    // Made before the change, so that it holds the old name, and handed over after the save has
    // succeeded. A failed save then leaves no undo behind.
    auto undo = std::make_unique<ElementUndo>(GetAccntListPtr(), 0, renamed.GetRecNum());
    renamed.SetName("Yard", nobody);
    ASSERT_EQ(renamed.Save(), Result::ok);
    ElementUndo::Remember(std::move(undo));
    // The link is gone before the undo of the rename. That undo must restore the name alone and
    // must not bring back a link that the rename never touched.
    EXPECT_OK(table.DeleteByName(vendors, mill, nullptr));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_OK(table.LoadByName(vendors, mill, nullptr));
    EXPECT_EQ(table.NumberInCollection(), 0);
}

TEST_F(AccountRulesTest, ADeletedAccountComesBackWithItsRole) {
    CAccnt inventory(Special(SPECIAL_INVENTORY), featurePlain);
    // A field outside those that people edit, so it has to be written with writeInternalFields. It
    // shows whether the undo restores the whole record and not just the visible part.
    inventory.InternalSetLastHandDoc("77");
    ASSERT_TRUE(inventory.WriteToDisk(writeInternalFields));
    ASSERT_TRUE(EdListDoDelete(GetAccntListPtr(), 0, &inventory, false, deleteNow));
    ASSERT_TRUE(EdListUndoLastEdit());
    // Searches without creating, so a valid result is the account that came back and not a
    // replacement.
    const CAccnt found(SPECIAL_INVENTORY, specialFind, false, featurePlain);
    ASSERT_TRUE(found.IsValid());
    EXPECT_STREQ(found.GetLastHandDoc(), "77");

    // What customers owe in one currency lies beside what they owe in another.
    const CCurrency foreign(UseCurrencies(), featurePlain);
    // The receivable account in the home currency must exist too. Otherwise the foreign one could
    // come back without its currency and still be found as the only one of its role.
    EXPECT_TRUE(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain).IsValid());
    CAccnt owed(SPECIAL_RECEIVABLE, specialCreate, &foreign, false, featurePlain);
    ASSERT_TRUE(EdListDoDelete(GetAccntListPtr(), 0, &owed, false, deleteNow)) << LastMessage();
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_TRUE(CAccnt(SPECIAL_RECEIVABLE, specialFind, &foreign, false, featurePlain)
                    .IsSpecial(SPECIAL_RECEIVABLE));
}

TEST_F(AccountRulesTest, ANonPostingAccountNeverMovesBelowAnother) {
    const int estimates = Special(SPECIAL_ESTIMATES), orders = Special(SPECIAL_PURCHASE_ORDERS);
    EXPECT_FALSE(EdListDoMove(GetAccntListPtr(), 0, estimates, orders));
    EXPECT_TRUE(Said("can't be a subaccount")) << LastMessage();
}

TEST_F(AccountRulesTest, AParentThatIsGoneIsAProblem) {
    AddAccount(ACCNT_BANK, "Part", AddAccount(ACCNT_BANK, "Whole"));
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 0);
    // Marks the parent as deleted in its row and leaves the part as it is, which the list itself
    // would not do. With false, the verification counts problems without repairing them.
    EXPECT_OK(Db().Execute("UPDATE accounts SET deleted = 1 WHERE name = 'Whole'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 1);
}

TEST_F(AccountRulesTest, AnAccountThatComesBackForAnotherListHasACurrencyAtOnce) {
    UseCurrencies();
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    Post(bank, AddAccount(ACCNT_INCOME, "Sales"), 5);
    // The row goes but the posted transaction still names it. The verification of another list,
    // run with repair, meets that gap first and brings the account back, so the currency can't be
    // left for a later check of the accounts.
    EXPECT_OK(Db().Execute("DELETE FROM accounts WHERE recnum = " + std::to_string(bank)));
    Reopen();
    EdListVerify(EdListTypeToList(EL_ITEM), true);
    const CAccnt found(bank, featurePlain);
    EXPECT_TRUE(found.GetCurrency().IsValid() && found.GetCurrency().IsHomeCurrency());
}

// People can't change the currency of an account that is used.
TEST_F(AccountRulesTest, ALostForeignAccountComesBackInItsCurrency) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    AddRate(euro.GetRecNum(), 2026, 1);
    // The three accounts that get lost below show their currency in different ways: this one
    // through an invoice, Abroad through its sub-account Bonn, and Cologne through a deposit.
    const CAccnt owed(SPECIAL_RECEIVABLE, specialCreate, &euro, false, featurePlain);
    const auto add = [&](const char* name, const CAccnt& parent) {
        CAccnt account = Make(ACCNT_BANK, name);
        EXPECT_EQ(account.SetCurrency(euro, nobody), Result::ok);
        EXPECT_EQ(account.SetParent(parent, nobody), Result::ok);
        EXPECT_EQ(account.Save(), Result::ok) << CAccnt::LastFailure();
        return account;
    };
    const CAccnt none(0, featurePlain), whole = add("Abroad", none), part = add("Bonn", whole),
                                        alone = add("Cologne", none);
    CTransaction sale(TVIEW_INVOICE, new TXNConfirm);
    sale.GetCurrencyHelper()->SetCurrency(euro);
    sale.GetHeader().SetAccnt(owed);
    sale.GetFirstLine().SetAccnt(CAccnt(AddAccount(ACCNT_INCOME, "Sales"), featurePlain));
    sale.GetFirstLine().SetAmount(Dollars(7));
    sale.SetDate({15, 6, 2026});
    sale.Recalculate();
    EXPECT_OK(sale.Save());
    CTransaction deposit(TVIEW_DEPOSIT, new TXNConfirm);
    deposit.GetCurrencyHelper()->SetCurrency(euro);
    deposit.GetHeader().SetAccnt(alone);
    deposit.GetFirstLine().SetAccnt(part);
    deposit.GetFirstLine().SetAmount(Dollars(7));
    deposit.SetDate({15, 6, 2026});
    deposit.Recalculate();
    EXPECT_OK(deposit.Save());
    // A journal entry that corrects the value of the receivable account in the home currency. It
    // is marked as gain or loss and must not be taken as a sign that the account itself is in the
    // home currency.
    TransTag revaluation;
    revaluation.master.SetViewType(TVIEW_GENERALJOURNAL);
    revaluation.GetFirstTarg().SetAccnt(CAccnt(AddAccount(ACCNT_EXPENSE, "Losses"), featurePlain));
    revaluation.GetFirstTarg().SetAmount(Dollars(3));
    TargType& line = revaluation.lines.emplace_back();
    line.SetAccnt(owed);
    line.SetAmount(Dollars(-3));
    line.SetIsGainLoss(true);
    EXPECT_OK(revaluation.Record());
    // Each account is deleted from its table, missed after reopening and brought back by a
    // verification with repair. The 0 means that no problem is left over.
    for (const CAccnt* lost : {&owed, &whole, &alone}) {
        const int recNum = lost->GetRecNum();
        EXPECT_OK(Db().Execute("DELETE FROM accounts WHERE recnum = " + std::to_string(recNum)));
        Reopen();
        EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
        EXPECT_EQ(CAccnt(recNum, featurePlain).GetCurrency(), euro);
    }
    // Saving the part would be refused as currencyOfParent if Abroad had come back in another
    // currency.
    EXPECT_EQ(CAccnt(part.GetRecNum(), featurePlain).Save(), Result::ok) << CAccnt::LastFailure();

    // An account in the home currency can get a deposit of euros too.
    const int home = AddAccount(ACCNT_BANK, "Home");
    CTransaction payment(TVIEW_DEPOSIT, new TXNConfirm);
    payment.GetCurrencyHelper()->SetCurrency(euro);
    payment.GetHeader().SetAccnt(CAccnt(home, featurePlain));
    payment.GetFirstLine().SetAccnt(alone);
    payment.GetFirstLine().SetAmount(Dollars(7));
    payment.SetDate({15, 6, 2026});
    payment.Recalculate();
    EXPECT_OK(payment.Save());
    // The euro deposit alone could mislead the repair. This posting in the home currency settles
    // the matter, as a foreign account could not have it.
    Post(home, AddAccount(ACCNT_INCOME, "Fees"), 5);
    EXPECT_OK(Db().Execute("DELETE FROM accounts WHERE recnum = " + std::to_string(home)));
    Reopen();
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_TRUE(CAccnt(home, featurePlain).GetCurrency().IsHomeCurrency());
}

TEST_F(AccountRulesTest, AFileOfRecordsRewritesTheLinesOfAnAccountThatBecomesClearable) {
    const std::string records = folder / "records.orv";
    CloseCompany();
    ASSERT_TRUE(DBMgr::DBManager::Create(records, FileKind::records).Succeeded());
    ASSERT_TRUE(OpenCompany(records, "Ann").Succeeded());
    const int bank = AddAccount(ACCNT_BANK, "Bank"), sales = AddAccount(ACCNT_INCOME, "Sales");
    Post(sales, bank, 5);
    const auto type = [](AccntTypeType to) { return [=](CAccnt& a) { a.SetType(to, nobody); }; };
    // Updates of transaction lines fail until Mend. A change from bank to credit card that still
    // succeeds has not touched them, and the change from income to equity has to fail, which shows
    // that it rewrites them.
    Break("UPDATE ON transaction_lines");
    EXPECT_EQ(Edit(bank, type(ACCNT_CREDIT_CARD)), Result::ok) << "its lines stay untouched";
    EXPECT_EQ(Edit(sales, type(ACCNT_EQUITY)), ListResult::fail);
    Mend();
    EXPECT_EQ(Edit(sales, type(ACCNT_EQUITY)), Result::ok);
    Audit();
}

TEST_F(AccountRulesTest, ReimbursementsFollowTheBoxOfTheFormAndNothingElseDoes) {
    using namespace AccntForm;
    const int income = AddAccount(ACCNT_INCOME, "Reimbursed"),
              bank = AddAccount(ACCNT_BANK, "Bank"), travel = AddAccount(ACCNT_EXPENSE, "Travel");
    Prefer([&](PrefsTag& p) {
        p.SetTrackReimbAccnts(true);
        p.SetDefaultPurchDiscountAccnt(CAccnt(travel, featurePlain));
        p.SetPRWage(0, CAccnt(travel, featurePlain));
    });
    Post(travel, bank, 50);
    // Runs between the two postings, so that it marks the 50 alone as reimbursable. The 80 posted
    // afterwards stays an ordinary cost.
    EXPECT_OK(Db().Execute(
        "UPDATE transactions SET view_type = 4; UPDATE transaction_lines SET reimbursable = 2"));
    Post(bank, travel, 80);
    const auto tracks = [&](CAccnt& a) {
        a.SetIsReimb(true, nobody);
        a.SetReimbAccnt(CAccnt(income, featurePlain), nobody);
    };
    ASSERT_EQ(Edit(travel, tracks), Result::ok);
    // Travel stood at -50 + 80 = 30. The marked -50 moves to the income account and leaves 80. The
    // preferences that name travel must stay, since this is not a merge.
    EXPECT_EQ(Balance(income), -50);
    EXPECT_EQ(Balance(travel), 80);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetDefaultPurchDiscountAccnt().GetRecNum(), travel);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetPRWage(0).GetRecNum(), travel);

    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, travel);
    // Clearing the box moves the lines back: the income account returns to 0 and travel to 80 - 50
    // = 30.
    form->Click(reimbBox);
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Balance(income), 0);
    EXPECT_EQ(Balance(travel), 30);
    Audit();
}

TEST_F(AccountRulesTest, KeepsWhatOrdersOfChecksNeed) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    CAccnt account(bank, featurePlain);
    EXPECT_EQ(account.SetCheckReorderNumber("1 2"), AccntResult::reorderNumberDigits);
    account.SetCheckReorderNumber("1001");
    account.SetZMAccountId("A7");
    // A reorder number and an account id are not enough; the order id is missing.
    EXPECT_FALSE(account.IsZMCheckReorderFieldsSet());
    account.SetZMOrderId("O9");
    ASSERT_EQ(account.Save(), Result::ok);
    Reopen();
    const CAccnt stored(bank, featurePlain);
    const Util::TString &number = stored.GetCheckReorderNumber(), &id = stored.GetZMAccountId(),
                        &order = stored.GetZMOrderId();
    EXPECT_EQ(std::string(number.c_str()) + id.c_str() + order.c_str(), "1001A7O9");

    CAccnt card(bank, featurePlain);
    card.SetType(ACCNT_CREDIT_CARD, nobody);
    // This code lacks the top bit that the refusals starting with 0x8004 have. It tells that
    // something was dropped, here the reorder number, and the save still succeeds.
    EXPECT_EQ(card.SetDataBeforeValidate(), 0x40A0D);
    EXPECT_EQ(card.Save(), Result::ok);
    EXPECT_FALSE(CAccnt(bank, featurePlain).IsCheckReorderNumberSet());
}

TEST_F(AccountRulesTest, OrdersChecksOnlyForASavedAccount) {
    using namespace AccntForm;
    const CommandWatch order("ovw:HXTOrderChecksNewAccount");
    std::size_t orders = 0;
    // The first one cancels, the second clears the box again, the third saves and the fourth saves
    // with Next and then cancels. The orders seen so far must therefore be 0, 0, 1 and 2.
    enum Person { givesUp, changesTheirMind, saves, goesOnToTheNext };
    for (const Person who : {givesUp, changesTheirMind, saves, goesOnToTheNext}) {
        FormWinTag* form = EdListDoEdit(GetAccntListPtr(), ACCNT_BANK + 1, 0);
        form->Click(orderChecksBox);
        // The box is ticked and OK is refused, so a failed save must not start an order.
        EXPECT_TRUE(form->Click(buttonOK)) << "it has no name";
        if (who == changesTheirMind) form->Click(orderChecksBox);
        if (who != givesUp) form->Enter(nameField, "Bank " + std::to_string(who));
        // Next saves this account and opens a form for another. The tick belongs to the saved one:
        // cancelling the new form must not add a second order.
        if (who == goesOnToTheNext) form->Click(buttonNext);
        const bool ends = who == changesTheirMind || who == saves;
        EXPECT_FALSE(form->Click(ends ? buttonOK : buttonCancel)) << LastMessage();
        WhatWasSaid();
        if (who == saves || who == goesOnToTheNext) ++orders;
        EXPECT_EQ(order.GetCalls().size(), orders) << who;
    }
}

TEST_F(AccountRulesTest, OrdersChecksForTheAccountThatASaveHasMergedInto) {
    using namespace AccntForm;
    const int till = AddAccount(ACCNT_BANK, "Till"), bank = AddAccount(ACCNT_BANK, "Bank");
    ASSERT_EQ(CAccnt::SetOrderFromProduct(), Result::ok);
    // Only Bank has this id. The order must carry it although the form was opened for Till, which
    // no longer exists after the merge.
    ASSERT_EQ(Edit(bank, [](CAccnt& a) { a.SetZMAccountId("7"); }), Result::ok);
    const CommandWatch order("ovw:HXTOrderChecksEditAccount");
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), ACCNT_BANK + 1, till);
    form->Click(orderChecksBox);
    form->Enter(nameField, "Bank");
    person.clicks = {"&Yes"};
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CAccnt(till, featurePlain).IsGone());
    ASSERT_EQ(order.GetCalls().size(), 1u);
    EXPECT_TRUE(order.GetCalls()[0].starts_with("ZMAccountId=7")) << order.GetCalls()[0];
}

TEST_F(AccountTest, OneThatHasHeldPrepaymentsKeepsItsType) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), sales = AddAccount(ACCNT_INCOME, "Sales"),
              deposits = AddAccount(ACCNT_OTHER_CURRENT_LIABILITY, "Deposits");
    Post(sales, bank, 100);
    Post(deposits, bank, 40);
    EXPECT_FALSE(checkIfOldPrepaymentAccount(deposits));
    TransactionLink link;
    // The link joins the two postings above, taken as transactions 1 and 2 of a new file. It marks
    // deposits, used in the linked transaction, and not sales, used in the other one. No
    // preference names deposits here, so the refusal below rests on the link alone.
    link.kind = 28;
    link.transaction = 1;
    link.linkedTransaction = 2;
    EXPECT_OK(link.Save());
    EXPECT_FALSE(checkIfOldPrepaymentAccount(sales));
    EXPECT_EQ(Edit(deposits, [](CAccnt& a) { a.SetType(ACCNT_EQUITY, nobody); }),
              AccntResult::typeOfPrepaymentAccount);
}
