// The money of names, their use, merges, cards, and the repair of their records.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/contacts.h"
#include "lists/names/sensitivedata.h"
#include "lists/names/streets.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/choicebook/access_keys.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/links.h"
#include "platform/extrapack/notepad_entries.h"
#include "platform/hostframe/rights.h"
#include "platform/jobclock/time_activities.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/verify.h"
#include "platform/voucherforms/online_payments.h"
#include "tests/names/names.h"

namespace {

// Checks what hangs on a name beyond its own fields: balances, addresses, contacts, notes, payees,
// cards, prefill accounts and the repair of damaged rows. Post, AddShipTo and AddRep make the
// rows, Merge answers the questions of a merge, and Ask reads one number straight from a table,
// past the list. Break makes one kind of SQL statement fail until Mend, so a test can see that a
// failed step leaves the old state and that the same step goes through afterwards. Reopen
// separates what is in the file from what is held in memory.
constexpr char card[] = "4111111111111234", masked[] = "xxxxxxxxxxxx1234";

class NameBooksTest : public NamesTest {
  protected:
    // A query without a row gives -1, which none of the tests expects, so a missing row can't pass
    // for a count of zero.
    static std::int64_t Ask(const std::string& sql) {
        DBMgr::Statement row = Db().Prepare(sql);
        return row.Next() ? row.GetInt(0) : -1;
    }
    // Saves one transaction and returns its record number for later links and queries. The day
    // counts from today, and a rep of 0 is none.
    static int Post(TViewType view, int name, int amount, int day = 0, int rep = 0) {
        CTransaction sale(view, new TXNConfirm);
        sale.SetDate(Today(day));
        sale.GetMaster().SetRepName(ElementRef(EL_SALES_REP, rep));
        sale.GetHeader().SetAccnt(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain));
        sale.GetHeader().SetName(Named(name));
        sale.GetHeader().SetIsPaid(true);
        sale.GetFirstLine().SetAccnt(
            CAccnt(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain));
        sale.GetFirstLine().SetAmount(BalNegate(Money(amount)));
        // The amount is given to the line alone, with its sign turned, and the header follows from
        // it here. So this has to run after the line is filled and before Save; an invoice of 10
        // then raises the customer's balance by 10.
        sale.Recalculate();
        EXPECT_OK(sale.Save());
        return sale.GetMaster().GetRecNum();
    }
    static void AddShipTo(int recNum, const char* text) {
        CName name = Named(recNum);
        // -1 is the number of no address that is there, so the text becomes a new one.
        long number = -1;
        EXPECT_TRUE(name.SetShipToNameAt(number, text, false));
        EXPECT_EQ(name.Save(), Result::ok);
    }
    static int AddRep(const char* initials, int name) {
        CSalesRep rep(0, featurePlain);
        rep.SetInitials(initials);
        rep.SetAssociatedName(Named(name));
        EXPECT_EQ(rep.Save(), Result::ok);
        return rep.GetRecNum();
    }
    // Reads both names anew, so what a test has changed but not saved plays no part. The first Yes
    // is for the merge itself; the second is there for a further question, such as which tax
    // number to take.
    ResultCode Merge(int merged, int survivor) {
        CName from = Named(merged), to = Named(survivor);
        person.clicks = {"&Yes", "&Yes"};
        return EdListDoMerge(from.GetList(), from.GetView(), &from, &to, mergeSameName);
    }
};

}  // namespace

TEST_F(NameBooksTest, BalancesAndEstimatesFollowAMergeThatHappensWholeOrNotAtAll) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    const int carl = AddName("Carl"), dora = AddName("Dora");
    Post(TVIEW_INVOICE, cora, 10);
    Post(TVIEW_INVOICE, roof, 5);
    Post(TVIEW_INVOICE, carl, 7);
    Post(TVIEW_ESTIMATE, carl, 40);
    // 10 of her own and 5 of her job: the total takes in the level below.
    EXPECT_EQ(Named(cora).GetTotalEndingBal(), Money(15));
    // Carl has an estimate, and the merge into Cora is refused with a code of its own. Dora, who
    // has no job, can take him further down.
    EXPECT_EQ(Merge(carl, cora), NameResult::estimatesMerged);
    AddShipTo(carl, "Yard");
    AddShipTo(carl, "Shop");
    AddShipTo(dora, "shop");

    // The merge has to write ship-to addresses, so this stops it partway. What it did before that
    // point must be undone: Carl is still there with his balance of 7.
    Break("INSERT ON ship_to_addresses");
    EXPECT_EQ(Merge(carl, dora), ListResult::fail);
    Mend();
    EXPECT_FALSE(Named(carl).GetDeleted());
    EXPECT_EQ(Named(carl).GetEndingBal(), Money(7));

    ASSERT_EQ(Merge(carl, dora), Result::ok);
    EXPECT_NE(LastMessage().find("ship-to address"), std::string::npos);
    Reopen();
    EXPECT_EQ(Named(dora).GetEndingBal(), Money(7));
    EXPECT_EQ(Named(dora).GetTotalEstimateTotal(), Money(40));
    // Yard, Shop and shop become two, because upper and lower case don't make two names different.
    EXPECT_EQ(Named(dora).GetShipToAddressCount(), 2);
    EXPECT_EQ(Ask("SELECT count(*) FROM ship_to_addresses WHERE expired = 0"), 2);
}

TEST_F(NameBooksTest, TwoRepsBecomeOneWithTheirNames) {
    const int vera = AddName("Vera", NAME_VENDOR), vic = AddName("Vic", NAME_VENDOR);
    const int old = AddRep("VA", vera), kept = AddRep("VC", vic);
    Post(TVIEW_INVOICE, AddName("Cora"), 1, 0, old);
    EXPECT_TRUE(Named(vera).InUse(true));
    EXPECT_NE(LastMessage().find("sales rep"), std::string::npos);
    // Joining the reps means changing the rep on the invoice. When that fails, both reps have to
    // be in the list still.
    Break("UPDATE ON transactions");
    EXPECT_EQ(Merge(vera, vic), ListResult::fail);
    Mend();
    EXPECT_EQ(Names(GetSalesRepListPtr()), "VA VC");
    ASSERT_EQ(Merge(vera, vic), Result::ok);
    EXPECT_EQ(Names(GetSalesRepListPtr()), "VC");
    // VA is gone, so the invoice it was on has to name the rep that stayed.
    EXPECT_EQ(Ask("SELECT sales_rep_id FROM transactions"), kept);
}

TEST_F(NameBooksTest, NobodyReportsToHimselfAfterAMerge) {
    const int emma = AddName("Emma", NAME_EMPLOYEE), boss = AddName("Boss", NAME_EMPLOYEE);
    const int ed = AddName("Ed", NAME_EMPLOYEE);
    for (const int recNum : {emma, ed}) {
        CName name = Named(recNum);
        CPayrollEmployee::DownCast(name).SetHrSupervisor(Named(boss));
        ASSERT_EQ(name.Save(), Result::ok);
    }
    // Emma and Ed both report to Boss, and Emma takes his place. Ed's link moves to her; hers
    // would then point to herself, so it is cleared to 0.
    ASSERT_EQ(Merge(boss, emma), Result::ok);
    const auto supervisorOf = [](int recNum) {
        const CName name = Named(recNum);
        return CPayrollEmployee::DownCast(name).GetHrSupervisor().GetRecNum();
    };
    EXPECT_EQ(supervisorOf(emma), 0);
    EXPECT_EQ(supervisorOf(ed), emma);
}

TEST_F(NameBooksTest, ContactPersonsFollowAMergeToWhereTheSurvivorHasItsOwn) {
    constexpr int lead = 77;
    const int cora = AddName("Cora"), carl = AddName("Carl"), dora = AddName("Dora");
    const auto add = [](int owner, RowcellarContactEditElement::Entity entity, const char* first) {
        CContact contact;
        contact.SetAlternateID(owner);
        contact.SetEntityID(entity);
        contact.SetFirstName(first);
        contact.SetIsPrimary(true);
        EXPECT_EQ(CContactElement().AddContact(contact), Result::ok);
    };
    const auto getContacts = [](int name) {
        CContactElement contacts;
        EXPECT_TRUE(contacts.LoadContactsUsingRecNum(name, CContactElement::ofCustomer));
        std::string all;
        for (int i = 0; i < contacts.GetContactCount(); ++i) {
            all += contacts.GetContactAt(i).GetFirstName().c_str() + std::string(" ");
        }
        return all;
    };
    // Ties the lead to Cora. Ann is stored under the lead's number and not under Cora's, yet has
    // to be found as one of Cora's contacts.
    EXPECT_OK(DBContactsInfo::NoteConvertedLead(lead, cora));
    add(lead, RowcellarContactEditElement::lead, "Ann");
    add(carl, RowcellarContactEditElement::name, "Bob");
    ASSERT_EQ(Merge(carl, cora), Result::ok);
    EXPECT_EQ(getContacts(cora), "Ann Bob ");
    // Cora's contacts now come from the lead as well as from the earlier merge, and both have to
    // reach Dora.
    ASSERT_EQ(Merge(cora, dora), Result::ok);
    EXPECT_EQ(getContacts(dora), "Ann Bob ");
    // Ann and Bob were both added as primary, but together under one customer just one of them
    // stays so.
    EXPECT_EQ(Ask("SELECT sum(is_primary) FROM contacts"), 1);
}

TEST_F(NameBooksTest, AShipToAddressThatHasLostItsNameFollowsAMergeToo) {
    CName carl(AddName("Carl"), featurePlain);
    Address address;
    address.SetName("Dock");
    address.SetLine(0, "1 Pier Road");
    EXPECT_EQ(carl.AddShipToAddress(address), Result::ok);
    ASSERT_EQ(carl.Save(), Result::ok);
    // Empties the name in the table, so that just the address lines are left to tell of this
    // entry. A merge that went by names alone would lose it.
    EXPECT_OK(Db().Execute("UPDATE ship_to_addresses SET name = ''"));
    const int cora = AddName("Cora");
    ASSERT_EQ(Merge(carl.GetRecNum(), cora), Result::ok);
    // Addresses are numbered from 1, their lines from 0.
    EXPECT_STREQ(CName(cora, featurePlain).GetShipToAddressAt(1, 0), "1 Pier Road");
}

TEST_F(NameBooksTest, TheSurvivorOfAMergeHasTheNotesOfBoth) {
    const int cora = AddName("Cora"), carl = AddName("Carl"), dora = AddName("Dora");
    EXPECT_OK(NotepadWrite({"Likes tea"}, Named(cora)));
    ASSERT_EQ(Merge(cora, carl), Result::ok);
    EXPECT_TRUE(Named(carl).GetHasNotes());
    EXPECT_OK(NotepadWrite({"Pays late"}, Named(dora)));
    // The survivor's notes come first and those of the merged name after them. Cora's entry, which
    // came by way of Carl, follows Dora's, so the last one is number 2.
    ASSERT_EQ(Merge(carl, dora), Result::ok);
    EXPECT_EQ(NotepadGetLastEntry(Named(dora)), 2);
    NotepadDataType notes;
    ASSERT_TRUE(NotepadRead(notes, Named(dora)));
    EXPECT_TRUE(notes.bytes.starts_with("Pays late") && notes.bytes.ends_with("Likes tea"));
}

TEST_F(NameBooksTest, TheSurvivorOfAMergeTakesOverWhatItLacks) {
    constexpr int website = 13;
    CAccnt grain(0, featurePlain);
    grain.SetType(ACCNT_EXPENSE);
    grain.SetName("Grain");
    ASSERT_EQ(grain.Save(), Result::ok);
    const auto add = [&](const char* text, NameTypeType type, bool isFull, const char* phone) {
        // A full name gets the whole set of fields, a poor one just its phone. The tax number, the
        // 1099 mark and the prefill account are given to vendors alone, and the checks after the
        // merge expect them there alone.
        CName name = Named(AddName(text, type));
        name.SetTel1(phone);
        if (isFull) {
            const bool isVendor = type == NAME_VENDOR;
            EXPECT_EQ(name.SetTaxID(isVendor ? "12-3456789" : ""), Result::ok);
            name.SetIs1099Vendor(isVendor);
            name.SetEmail("post@mill.example");
            name.SetWholeAddr("The Mill\n1 River Road\nTroy, NY 12180");
            name.SetTerms(CTerm(Add<CTerm>(text), featurePlain));
            name.SetNoteOrAccNum("A-7");
            name.SetContact1("Ann Roe");
            name.SetLabelDataForId(website, "mill.example");
            if (isVendor) name.SetPrefillAccount1(grain);
        }
        EXPECT_EQ(name.Save(), Result::ok) << CName::LastFailure();
        return name.GetRecNum();
    };
    for (const NameTypeType type : {NAME_VENDOR, NAME_CUSTOMER, NAME_EMPLOYEE, NAME_OTHER}) {
        SCOPED_TRACE(type);
        // The number of the type goes into the names, so that the rounds don't meet each other's
        // names in the list.
        const std::string sign = std::to_string(type);
        const int full = add(("Full" + sign).c_str(), type, true, "555-0101"),
                  poor = add(("Poor" + sign).c_str(), type, false, "555-0202");
        // The survivor is a payee before the merge. The merge changes its address and other data,
        // so the payee has to be marked to be sent.
        EXPECT_OK(WritePayee(Named(poor), {}));
        ASSERT_EQ(Merge(full, poor), Result::ok) << CName::LastFailure();
        // Where both have a value, the survivor's stays, and the person is told so.
        EXPECT_TRUE(Said("keeps its own phone.")) << LastMessage();
        Reopen();
        const CName kept = Named(poor);
        PayeeTag payee;
        EXPECT_TRUE(ReadPayee(kept, &payee) && payee.isToBeSent);
        // No lock may be left over once the merge is done.
        EXPECT_FALSE(OLBLockMgr::IsLocked());
        const bool isVendor = type == NAME_VENDOR;
        EXPECT_STREQ(kept.GetTaxID(), isVendor ? "12-3456789" : "");
        EXPECT_EQ(kept.GetIs1099Vendor(), isVendor);
        EXPECT_STREQ(kept.GetTel1(), "555-0202");
        EXPECT_STREQ(kept.GetEmail(), "post@mill.example");
        EXPECT_STREQ(kept.GetAddr(1), "1 River Road");
        EXPECT_EQ(kept.GetTerms().GetName(), "Full" + sign);
        EXPECT_STREQ(kept.GetNoteOrAccNum(), "A-7");
        EXPECT_STREQ(kept.GetContact1(), "Ann Roe");
        Util::TString address;
        EXPECT_TRUE(kept.GetLabelDataForId(website, address) && address == "mill.example");
        EXPECT_EQ(kept.GetPrefillAccount1().GetRecNum(), isVendor ? grain.GetRecNum() : 0);
    }
}

TEST_F(NameBooksTest, AnAddressIsTakenOverWholeInAMerge) {
    // "Fir Ltd" alone is just a name line, so the merged address goes in below it, without its own
    // name line if it has one. A survivor with a street, as in "Fir Ltd\n5 Elm St", keeps its
    // address whole. The last case has five lines already: it is taken as it stands, and the name
    // line gives way.
    const struct {
        const char *merged, *survivor, *expected;
    } cases[] = {
        {"12 Main St\nDayton, OH 45402", "Fir Ltd", "Fir Ltd 12 Main St Dayton, OH 45402"},
        {"Fir old\n12 Main St\nDayton, OH 45402", "Fir Ltd", "Fir Ltd 12 Main St Dayton, OH 45402"},
        {"12 Main St, Dayton, OH 45402", "Fir Ltd", "Fir Ltd 12 Main St, Dayton, OH 45402"},
        {"Fir Ltd\n12 Main St\nDayton, OH 45402", "", "Fir Ltd 12 Main St Dayton, OH 45402"},
        {"Fir Ltd\n12 Main St\nDayton, OH 45402", "Fir Ltd", "Fir Ltd 12 Main St Dayton, OH 45402"},
        {"Fir Ltd\n12 Main St\nDayton, OH 45402", "Fir Ltd\n5 Elm St", "Fir Ltd 5 Elm St"},
        {"Attn Joe\nUnit 5\n12 Main St\nDayton, OH 45402\nUSA", "Fir Ltd",
         "Attn Joe Unit 5 12 Main St Dayton, OH 45402 USA"},
    };
    for (const auto& [merged, survivor, expected] : cases) {
        const auto add = [](const char* text, const char* address) {
            CName name = Named(AddName(text, NAME_VENDOR));
            // Compares the text and not the pointers. The company name is what makes "Fir Ltd" a
            // name line of the survivor.
            if (text == std::string("Fir")) name.SetCompanyName("Fir Ltd");
            name.SetWholeAddr(address);
            EXPECT_EQ(name.Save(), Result::ok) << CName::LastFailure();
            return name.GetRecNum();
        };
        const int kept = add("Fir", survivor);
        CName old = Named(add("Fir old", merged));
        // Giving a name that the list already has turns the save into a merge, which is why
        // answers are queued for it.
        old.SetName("Fir");
        person.clicks = {"&Yes", "&Yes"};
        ASSERT_EQ(old.Save(), Result::ok) << CName::LastFailure();
        char joined[256];
        // Puts the lines into one string with blanks between them, so a single comparison covers
        // both the lines and their order.
        Named(kept).MergeAddress(joined, nullptr, skipNoLine);
        EXPECT_STREQ(joined, expected);
        // Makes room for the next case, which adds a Fir of its own.
        EXPECT_TRUE(Named(kept).DeleteElement());
    }
}

TEST_F(NameBooksTest, APersonChoosesBetweenTheTaxNumbersOfAMerge) {
    constexpr char other[] = "12-3456789", own[] = "98-7654321";
    const auto add = [](const char* text, const char* number) {
        CName name = Named(AddName(text, NAME_VENDOR));
        EXPECT_EQ(name.SetTaxID(number), Result::ok);
        EXPECT_EQ(name.Save(), Result::ok);
        return name.GetRecNum();
    };
    for (const auto& [answer, kept] : {std::pair{"&Yes", other}, {"&No", own}}) {
        CName merged = Named(add("Mill", other)), survivor = Named(add("Yard", own));
        // The first answer is for the merge, the second for the tax number: Yes takes 12-3456789
        // from the merged name, No keeps the survivor's 98-7654321. The question shows the merged
        // number by its last four digits.
        person.clicks = {"&Yes", answer};
        ASSERT_EQ(EdListDoMerge(merged.GetList(), 0, &merged, &survivor, mergeSameName),
                  Result::ok);
        EXPECT_TRUE(Said("******6789")) << LastMessage();
        EXPECT_STREQ(Named(survivor.GetRecNum()).GetTaxID(), kept);
        // Yard has to go before the next round adds it again. Mill has already gone in the merge.
        EXPECT_TRUE(Named(survivor.GetRecNum()).DeleteElement());
    }
}

TEST_F(NameBooksTest, PayeesTimesAndTemplatesFollowAMerge) {
    const int cora = AddName("Cora"), carl = AddName("Carl"), dora = AddName("Dora");
    // Carl is no payee, so Cora's payee data passes to him with bank 1. Dora is one already, so
    // her bank 2 stays.
    EXPECT_OK(WritePayee(Named(cora), {.bankID = 1}));
    EXPECT_OK(WritePayee(Named(dora), {.bankID = 2}));
    EXPECT_OK(AddPaymentForPayee(Named(cora), true));
    EXPECT_OK(CardAuthorizations::Add(Named(cora), ElementRef(EL_CURRENCY)));
    TimeActivityDataType activity;
    activity.SetEmployee(Named(cora));
    EXPECT_OK(activity.Write());
    const std::string memorized = std::to_string(Post(TVIEW_INVOICE, cora, 0));
    // Makes it a memorized transaction and puts Cora in as the ship-to name too, so the merge has
    // a second column to change here besides the names on the lines.
    EXPECT_OK(Db().Execute("UPDATE transactions SET memorized = 1, ship_to_name_id = " +
                           std::to_string(cora) + " WHERE id = " + memorized));

    // Makes the merge fail at the time activities. The payment must then still be Cora's, even if
    // it was moved before that step.
    Break("UPDATE ON time_activities");
    EXPECT_EQ(Merge(cora, carl), ListResult::fail);
    Mend();
    EXPECT_EQ(Ask("SELECT name_id FROM online_payments"), cora);
    ASSERT_EQ(Merge(cora, carl), Result::ok);
    PayeeTag payee;
    EXPECT_TRUE(ReadPayee(Named(carl), &payee) && payee.bankID == 1 && payee.isToBeSent);

    // A survivor that is a payee stays the one that it is.
    ASSERT_EQ(Merge(carl, dora), Result::ok);
    // 2 means that just Dora's payee is left; with Carl's still there the sum would be 3.
    EXPECT_EQ(Ask("SELECT sum(bank_id) FROM online_payees"), 2);
    for (const char* table :
         {"online_payments", "card_authorizations", "time_activities", "transaction_lines"}) {
        EXPECT_EQ(Ask(std::string("SELECT max(name_id) FROM ") + table), dora) << table;
    }
    EXPECT_EQ(Ask("SELECT ship_to_name_id FROM transactions"), dora);
}

TEST_F(NameBooksTest, AForeignOpeningBalanceIsKeptInBothCurrencies) {
    const auto [home, foreign] = UseCurrencies();
    const auto add = [&](const char* text, NameTypeType type) {
        const auto name = NewName(text, type);
        name->SetCreditLimit(Money(5));
        EXPECT_EQ(name->SetCurrency(foreign), Result::ok);
        // The limit of 5 was entered before the currency changed, so it is an amount in the old
        // one, and the check blanks it.
        name->DoCurrencyMismatchCheck();
        EXPECT_TRUE(name->GetCreditLimit().IsBlank());
        name->SetExchangeRate(2);
        // The first figure goes to customers and the second to vendors, where its sign is turned:
        // 20 for Cora and -10 for Vera. At the rate of 2 these are 40 and -20 in the home
        // currency.
        name->InternalSetEndingBal(Money(20), Money(10));
        EXPECT_EQ(name->Save(), Result::ok);
        return name->GetRecNum();
    };
    const int vera = add("Vera", NAME_VENDOR), cora = add("Cora", NAME_CUSTOMER);
    // Carl brings a balance of 20 as well, but Cora has her own 20 afterwards and not the sum.
    ASSERT_EQ(Merge(add("Carl", NAME_CUSTOMER), cora), Result::ok);
    Reopen();
    EXPECT_EQ(Named(cora).GetEndingBal(), Money(20));
    EXPECT_EQ(Named(cora).GetEndingBalHome(), Money(40));
    // From now on only transactions change it.
    EXPECT_EQ(Named(cora).InternalSetEndingBal(Money(999), Money(999)), Result::fail);
    EXPECT_EQ(Named(cora).InternalSetDeltaEndingBal(Money(999), Money(999)), Result::fail);
    CAccnt owed(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain);
    // An account is held to the same rule as a name: neither a balance nor a change to it is
    // accepted this way.
    EXPECT_EQ(owed.InternalSetEndingBal(Money(999), Money(999)), Result::fail);
    EXPECT_EQ(owed.InternalSetDeltaEndingBal(Money(999), Money(999)), Result::fail);
    EXPECT_EQ(Named(vera).GetEndingBal(), BalNegate(Money(10)));
    EXPECT_EQ(Named(vera).GetEndingBalHome(), BalNegate(Money(20)));
}

TEST_F(NameBooksTest, ANewCurrencyEndsThePriceLevelAlsoUnderPriceRules) {
    const auto [home, foreign] = UseCurrencies();
    CPriceLevel level(0, featurePlain);
    level.SetName("Friends");
    level.SetType(PRICELEVEL_PER_ITEM);
    level.SetCurrency(home);
    ASSERT_TRUE(level.WriteToDisk());
    CName cora = Named(AddName("Cora"));
    CName roof = Named(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()));
    for (CName* name : {&cora, &roof}) {
        EXPECT_EQ(name->SetPriceLevel(level), Result::ok);
        EXPECT_EQ(name->Save(), Result::ok);
    }

    CPriceLevel abroad(0, featurePlain);
    abroad.SetName("Abroad");
    abroad.SetType(PRICELEVEL_PER_ITEM);
    abroad.SetCurrency(foreign);
    ASSERT_TRUE(abroad.WriteToDisk());
    EXPECT_EQ(cora.SetCurrency(foreign), Result::ok);
    EXPECT_EQ(cora.SetPriceLevel(abroad), Result::ok);
    // Going back to the saved currency before any save also brings back the saved price level in
    // place of the one chosen in between.
    EXPECT_EQ(cora.SetCurrency(home), Result::ok);
    EXPECT_EQ(cora.GetPriceLevel().GetRecNum(), level.GetRecNum());

    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); }));
    // With price rules on, a level can be taken away but not given.
    EXPECT_EQ(roof.SetPriceLevel(CPriceLevel(0, featurePlain)), Result::ok);
    EXPECT_EQ(roof.SetPriceLevel(level), NameResult::priceLevelWithPriceRules);
    // Forgets the removal, so the job still has its level in the list when its customer's currency
    // changes.
    roof.DropChanges();
    // Saving her passes the currency on to the job. Both then lose a level that is in the home
    // currency, though levels can't be given by hand at this point.
    EXPECT_EQ(cora.SetCurrency(foreign), Result::ok);
    EXPECT_EQ(cora.Save(), Result::ok);
    for (const int recNum : {cora.GetRecNum(), roof.GetRecNum()}) {
        EXPECT_TRUE(Named(recNum).GetPriceLevel().IsNotValid());
        EXPECT_TRUE(Named(recNum).GetCurrency() == foreign);
    }
}

TEST_F(NameBooksTest, ACreditLimitStaysWithItsCurrency) {
    const auto [home, foreign] = UseCurrencies();
    CName cora = Named(AddName("Cora"));
    CName roof = Named(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()));
    for (CName* name : {&cora, &roof}) {
        name->SetCreditLimit(Money(500));
        ASSERT_EQ(name->Save(), Result::ok);
    }
    EXPECT_EQ(cora.SetCurrency(foreign), Result::ok);
    EXPECT_TRUE(cora.GetCreditLimit().IsBlank());
    // An unsaved change of currency hides the 500, and the old currency brings it back. After a
    // save in the other currency it is gone, and the job's limit with it.
    EXPECT_EQ(cora.SetCurrency(home), Result::ok);
    EXPECT_EQ(cora.GetCreditLimit(), Money(500));
    EXPECT_EQ(cora.SetCurrency(foreign), Result::ok);
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_TRUE(Named(cora.GetRecNum()).GetCreditLimit().IsBlank());
    EXPECT_TRUE(Named(roof.GetRecNum()).GetCreditLimit().IsBlank());

    // The limit and the currency change in one edit. A limit entered in that edit belongs to the
    // new currency, so the 400 stays.
    cora.SetCreditLimit(Money(400));
    EXPECT_EQ(cora.SetCurrency(home), Result::ok);
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(Named(cora.GetRecNum()).GetCreditLimit(), Money(400)) << "entered with it";

    cora.SetCreditLimit(roof.GetCreditLimit());
    EXPECT_EQ(cora.SetCurrency(CCurrency(0, featurePlain)), Result::ok);
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_TRUE(Named(cora.GetRecNum()).GetCreditLimit().IsBlank()) << "code has removed it";
}

TEST_F(NameBooksTest, AReportShowsTheRunningBalanceWhenAsked) {
    CName cora = Named(AddName("Cora"));
    Post(TVIEW_INVOICE, cora.GetRecNum(), 10, -2);
    Post(TVIEW_ESTIMATE, cora.GetRecNum(), 40, -1);
    Post(TVIEW_INVOICE, cora.GetRecNum(), 3);
    ASSERT_TRUE(cora.DoOrvaReport(false));
    EXPECT_NE(LastMessage().find(" 40.00\n"), std::string::npos) << LastMessage();
    ASSERT_TRUE(cora.DoOrvaReport(true));
    // The newest row comes first. From the bottom up, 10 makes 10, the estimate of 40 leaves it at
    // 10, and 3 makes 13.
    for (const char* row : {" 3.00  13.00\n", "40.00  10.00\n", "10.00  10.00\n"}) {
        EXPECT_NE(LastMessage().find(row), std::string::npos) << LastMessage();
    }
    // The list shows one balance for her and her jobs, and a day has its order.
    Post(TVIEW_INVOICE, AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), 5);
    // The job's 5 makes 18 and the credit of 7 brings it to 11. Both are from today, so their
    // order within the day decides, and with the newest on top 11 has to stand above 18.
    Post(TVIEW_CREDITMEMO, cora.GetRecNum(), -7);
    ASSERT_TRUE(cora.DoOrvaReport(true));
    EXPECT_LT(LastMessage().find(" 11.00\n"), LastMessage().find(" 18.00\n")) << LastMessage();
}

TEST_F(NameBooksTest, ADeletedNameTakesItsRowsAlong) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    AddShipTo(cora, "Yard");
    CContact contact;
    contact.SetAlternateID(cora);
    contact.SetEntityID(RowcellarContactEditElement::name);
    ASSERT_EQ(CContactElement().AddContact(contact), Result::ok);
    Post(TVIEW_INVOICE, carl, 1);
    // Carl has an invoice, so he can be neither deleted nor hidden. Cora has no transaction and
    // can go.
    EXPECT_FALSE(Named(carl).DeleteElement());
    EXPECT_FALSE(Named(carl).CanHide());
    EXPECT_TRUE(Named(cora).DeleteElement());
    EXPECT_EQ(Ask("SELECT count(*) FROM contacts"), 0);
    // Counts the rows that aren't expired, since those are the addresses still in use.
    EXPECT_EQ(Ask("SELECT count(*) FROM ship_to_addresses WHERE expired = 0"), 0);
}

TEST_F(NameBooksTest, AnOpeningBalanceThatFailsIsReported) {
    CName vera = Named(AddName("Vera", NAME_VENDOR));
    // The sign is turned on the way: minus 8 goes in as a bill refund, and the vendor's balance
    // reads 8.
    vera.NewBal(BalNegate(Money(8)));
    EXPECT_EQ(Ask("SELECT view_type FROM transactions"), TVIEW_BILLREFUND);
    EXPECT_EQ(vera.GetEndingBal(), Money(8));
    Break("INSERT ON transactions");
    // The failure is looked for in the message, because that is how the person learns that the
    // balance wasn't entered.
    vera.NewBal(Money(3));
    EXPECT_NE(LastMessage().find("opening balance"), std::string::npos);
}

TEST_F(NameBooksTest, DaysToPayCountUpToTheLastPaymentAndForAllAbove) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    // Tiles is two levels below Cora, so its invoice reaches her figures if the whole chain of
    // parents is followed.
    const int tiles = AddName("Tiles", NAME_CUSTOMER, AddName("Roof", NAME_CUSTOMER, cora));
    const int invoice = Post(TVIEW_INVOICE, tiles, 10);
    Post(TVIEW_INVOICE, cora, 10);
    std::map<int, std::pair<long, BalType>> customers{{cora, {}}, {carl, {}}};
    double overall = -1;
    // No payment is linked to an invoice yet, so there is no average and the call says so.
    EXPECT_FALSE(CName::GetAverageDaysToPay(customers, overall));
    // The payment of day 10 is linked last. Counting up to the latest payment date gives 30 days,
    // whereas going by the last link would give 10.
    for (const int day : {30, 10}) {
        TransactionLink link;
        link.kind = 2;
        link.transaction = invoice;
        link.linkedTransaction = Post(TVIEW_PAYMENT, tiles, 0, day);
        EXPECT_OK(link.Save());
    }
    ASSERT_TRUE(CName::GetAverageDaysToPay(customers, overall));
    EXPECT_EQ(overall, 30);
    EXPECT_EQ(customers[cora], std::pair(2L, Money(15)));
    // Carl has no invoice and stays in the map with a count of 0.
    EXPECT_EQ(customers[carl].first, 0);
}

TEST_F(NameBooksTest, ARenameIsInTheAuditTrailOrFails) {
    CName cora = Named(AddName("Cora"));
    Post(TVIEW_INVOICE, cora.GetRecNum(), 1);
    cora.SetName("Dora");
    // The new name and its row in the trail are saved together or not at all. The same object can
    // save again after the failure, and the count of 1 shows that the first try left no row.
    Break("INSERT ON audit_trail");
    EXPECT_TRUE(Result::Failed(cora.Save()));
    Mend();
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(Ask("SELECT count(*) FROM audit_trail WHERE name = 'Dora'"), 1);
}

TEST_F(NameBooksTest, ACardNumberIsShownOnlyToWhoMaySeeIt) {
    const int carl = AddName("Carl");
    CName cora(0, featurePlain);
    cora.SetName("Cora");
    ASSERT_EQ(cora.SetEncryptedCreditCardNumber(card), Result::ok);
    // One character more than the 64 that still pass as the longest text in the encryption test
    // below.
    EXPECT_EQ(cora.SetEncryptedCreditCardNumber(std::string(65, '1').c_str()), Result::fail);
    EXPECT_EQ(cora.SetExpirationMon("7"), Result::ok);
    EXPECT_EQ(cora.SetExpirationYear("37"), Result::ok);
    // A year of four digits and a month with a blank are refused and leave the values set before
    // them. Those read back filled up, 7 as 07 and 37 as 2037.
    EXPECT_EQ(cora.SetExpirationYear("2038"), NameResult::cardExpiration);
    EXPECT_EQ(cora.SetExpirationMon(" 7"), NameResult::cardExpiration);
    {
        // Commits fail as long as this object lives. The block ends it, so the same save can go
        // through right after.
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(cora.Save()));
    }
    ASSERT_EQ(cora.Save(), Result::ok);
    Reopen();
    CName name = Named(cora.GetRecNum());
    EXPECT_STREQ(name.GetViewableCreditCardNumber().c_str(), card);
    EXPECT_EQ(name.GetExpirationMon() + name.GetExpirationYear(), "072037");
    // By now one save has gone through and the number has been viewed once; the two rows hold the
    // card in its masked form.
    EXPECT_EQ(Ask("SELECT count(*) FROM card_audit WHERE card LIKE 'xxxx%'"), 2);
    {
        // Refuses the approval as long as this object lives. The viewable number then falls back
        // to the masked one, while a request for the plain number gets an error and an emptied
        // text, so the caller can't take old content for a card number.
        struct NoRights : Approve<ApproveLaunchFeature> {
            void OnApprove(Util::Status& status, const ApproveLaunchFeature*) override {
                status = {Result::fail, "No."};
            }
        } noRights;
        EXPECT_STREQ(name.GetViewableCreditCardNumber().c_str(), masked);
        Util::TString number = "before";
        EXPECT_EQ(name.GetDecryptedCreditCardNumber(number, 112, true).GetCode(), -6186);
        EXPECT_TRUE(number.IsEmpty());
    }
    // The object now stands for Carl, who has no card, so nothing of the number it has just shown
    // for Cora may linger in it.
    name.SetRecNum(carl);
    EXPECT_TRUE(name.GetViewableCreditCardNumber().IsEmpty());
}

TEST_F(NameBooksTest, ACardThatCantBeDecryptedIsShownMaskedAndReportedOnce) {
    CName cora = Named(AddName("Cora"));
    ASSERT_EQ(cora.SetEncryptedCreditCardNumber(card), Result::ok);
    ASSERT_EQ(cora.Save(), Result::ok);
    // Without its key the card can't be decrypted. The Reopen after it makes sure that no key
    // still held in memory does the work.
    EXPECT_OK(Db().Execute("DELETE FROM data_access_keys"));
    Reopen();
    const CName name = Named(cora.GetRecNum());
    // Clears the errors seen so far, so that the first failure below is reported. The second one
    // is then known already and brings no message.
    RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(
        [](const char* text) { OVWarnMsgO(text); });
    person.messages.clear();
    for (int time = 0; time < 2; ++time) {
        EXPECT_STREQ(name.GetViewableCreditCardNumber().c_str(), masked);
    }
    EXPECT_NE(LastMessage().find("Credit Card Number of Cora"), std::string::npos);
    EXPECT_EQ(person.messages.size(), 1u);
    // The function was set by a static call and would outlast this test, so it is taken out again.
    RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(nullptr);
}

TEST_F(NameBooksTest, AnEncryptedTextBelongsToItsRecordAndFollowsANewKey) {
    const Util::TString longest = std::string(64, '7').c_str();
    Util::TString text, plain;
    EXPECT_OK(EncryptSensitiveDataElement(longest, &text, 5));
    // The text was encrypted for record 5, so it can't be read as that of record 6.
    EXPECT_TRUE(DecryptSensitiveDataElement(text, &plain, 6).Failed());
    EXPECT_OK(Db().Execute("UPDATE data_access_keys SET sealed = ''"));
    std::string sealed;
    EXPECT_OK(DBMgr::DBManager::GetActiveFileMgr()->GetVault().Seal(
        std::string(dataAccessKeyLength, 'k'), "data_access_keys", sealed));
    EXPECT_OK(Db().Execute("INSERT INTO data_access_keys (sealed) VALUES ('" + sealed + "')"));
    // The wrong record is tried first. Its failure must not spoil the text for record 5, which is
    // verified next and decrypted once more after Reopen.
    EXPECT_TRUE(VerifySensitiveDataEncryption(text, 6).Failed());
    EXPECT_OK(VerifySensitiveDataEncryption(text, 5));
    Reopen();
    EXPECT_OK(DecryptSensitiveDataElement(text, &plain, 5));
    EXPECT_EQ(plain, longest);
}

TEST_F(NameBooksTest, PrefillAccountsBelongToEachVendorAndSurviveAFailedSave) {
    const CAccnt account(SPECIAL_OPENING_EXPENSE, specialCreate, false, featurePlain);
    CName vera = Named(AddName("Vera", NAME_VENDOR)), vic = Named(AddName("Vic", NAME_VENDOR));
    vera.SetPrefillAccount1(account);
    vic.SetPrefillAccount2(account);
    ASSERT_EQ(vic.Save(), Result::ok);
    Break("INSERT ON name_accounts");
    // The failed save has to leave the accounts marked as changed; otherwise the next save would
    // pass them over and the account would be lost.
    EXPECT_TRUE(Result::Failed(vera.Save()));
    Mend();
    EXPECT_TRUE(vera.PrefillAccountsChanged());
    ASSERT_EQ(vera.Save(), Result::ok);
    EXPECT_FALSE(vera.PrefillAccountsChanged());
    EXPECT_TRUE(Named(vera.GetRecNum()).GetPrefillAccount1() == account);
}

TEST_F(NameBooksTest, AnOldEditLeavesNewerPrefillAccountsAlone) {
    const CAccnt first(SPECIAL_OPENING_EXPENSE, specialCreate, false, featurePlain),
        second(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain);
    // Two objects for one record. The first one saves again after the second has stored a newer
    // account, and it has changed just the company name since, so its older account must not be
    // written over the newer one.
    CName vera = Named(AddName("Vera", NAME_VENDOR)), again = Named(vera.GetRecNum());
    vera.SetPrefillAccount1(first);
    ASSERT_EQ(vera.Save(), Result::ok);
    again.SetPrefillAccount1(second);
    ASSERT_EQ(again.Save(), Result::ok);
    vera.SetCompanyName("Vera & Sons");
    ASSERT_EQ(vera.Save(), Result::ok);
    EXPECT_TRUE(Named(vera.GetRecNum()).GetPrefillAccount1() == second);
}

TEST_F(NameBooksTest, ADeletedPrefillAccountDoesNotComeBack) {
    CAccnt account(0, featurePlain);
    account.SetName("Rent");
    account.SetType(ACCNT_EXPENSE);
    ASSERT_EQ(account.Save(), Result::ok);
    CName vera = Named(AddName("Vera", NAME_VENDOR));
    vera.SetPrefillAccount1(account);
    ASSERT_EQ(vera.Save(), Result::ok);
    // The vendor object still holds the deleted account in memory. A save that wrote unchanged
    // accounts too would bring the row back.
    ASSERT_TRUE(account.DeleteElement());
    vera.SetCompanyName("Vera & Sons");
    ASSERT_EQ(vera.Save(), Result::ok);
    EXPECT_EQ(Ask("SELECT count(*) FROM name_accounts"), 0);
}

TEST_F(NameBooksTest, AnOlderFileTakesOnlyTheFirstOfManyAddresses) {
    // 40 characters each, so the three of them with their separators and the extra x and y make
    // 124. What stands before the first semicolon is kept, and it is checked in the object itself
    // without a save.
    const std::string address = std::string(28, 'v') + "@example.com";
    CName vera = Named(AddName("Vera", NAME_VENDOR));
    vera.SetEmail((address + ";x" + address + ";y" + address).c_str());
    vera.FixUpDataForReverseMigrateElement();
    EXPECT_EQ(vera.GetEmail(), address);
}

TEST_F(NameBooksTest, AnAccountGetsItsAgencyOnlyUnderItsLock) {
    const CName state = Named(AddName("State", NAME_VENDOR));
    CAccnt account(SPECIAL_OPENING_EXPENSE, specialCreate, false, featurePlain);
    // The call without the lock trips this check, so it has to be announced beforehand; the call
    // itself then returns false.
    failedChecks.Expect("account.IsInternalLocked()");
    EXPECT_FALSE(CName::UpdateAccountTaxAgency(account, state));
    ASSERT_TRUE(account.AcquireInternalLock(nullptr));
    // With the lock held it goes through and also writes the account: no Save follows, yet after
    // Reopen it is a tax account.
    EXPECT_TRUE(CName::UpdateAccountTaxAgency(account, state));
    account.ReleaseInternalLock();
    Reopen();
    EXPECT_TRUE(CAccnt(account.GetRecNum(), featurePlain).GetIsTaxAccount());
}

TEST_F(NameBooksTest, OnlinePaymentsAndSocialSecurityNumbers) {
    CName cora = Named(AddName("Cora"));
    cora.SetKwySettingsInfo(KWY_CARD);
    EXPECT_FALSE(cora.GetEInvoicePaymentCCardBinder());
    EXPECT_OK(CEInvoiceManager::SetSinglePaymentAccount(true));
    // Turning on the bank adds to the card setting and doesn't replace it, which gives
    // KWY_BANK_OR_CARD.
    cora.SetEInvoicePaymentBankBinder(true);
    EXPECT_EQ(cora.GetKwySettingsInfo(), KWY_BANK_OR_CARD);
    // This setting needs a Yes from the person. The first try has no such answer queued and fails.
    EXPECT_EQ(cora.ValidateKwySettingsInfo(KWY_BANK_OR_CARD), Result::fail);
    person.clicks = {"&Yes"};
    EXPECT_EQ(cora.ValidateKwySettingsInfo(KWY_BANK_OR_CARD), Result::ok);

    // The first number is accepted with an error of 0. The second has the right form and is still
    // refused with a code of its own, and the third is a digit short.
    for (const auto& [number, code] : {std::pair{"532-18-4471", 0L},
                                       {"123-45-6789", 7010L},
                                       {"532-18-447", Result::Code(0x80042750)}}) {
        long error = 0;
        Util::TString other;
        EXPECT_EQ(Result::Failed(cora.IsTaxIDValidAndUnique(number, error, other)), code != 0);
        EXPECT_EQ(error, code) << number;
    }
}

TEST_F(NameBooksTest, ARepairTakesTheShipToAddressesOfJobsAlong) {
    const int vera = AddName("Vera", NAME_VENDOR);
    const auto choose = [](int recNum, const char* address) {
        CName name = Named(recNum);
        name.SetDefaultShipToAddress(name.GetShipToIndexFromName(address));
        EXPECT_EQ(name.Save(), Result::ok);
    };
    // The two ways in which the top job's parent is broken. "recnum" is a column in the SQL below
    // and makes the job its own parent; the other puts a vendor above a customer.
    for (const std::string& parent : {std::string("recnum"), std::to_string(vera)}) {
        for (const bool isLowestFirst : {true, false}) {
            SCOPED_TRACE(parent + (isLowestFirst ? ", lowest first" : ""));
            // The number of names goes into the name, so each round has a customer of its own.
            const int cora = AddName(("Cora" + std::to_string(Count("names"))).c_str());
            AddShipTo(cora, "Dock");
            AddShipTo(cora, "Mill");
            choose(cora, "Dock");
            const int first = AddName("Roof", NAME_CUSTOMER, cora);
            const int second = AddName("Tile", NAME_CUSTOMER, cora);
            // The record numbers of the two jobs swap places between rounds, because the repair
            // may come to the lower job before or after the one above it.
            const int top = isLowestFirst ? second : first, lowest = isLowestFirst ? first : second;
            CName moved = Named(lowest);
            moved.SetParent(Named(top));
            EXPECT_EQ(moved.Save(), Result::ok);
            // The jobs have no addresses of their own here and choose from Cora's, where Mill is
            // number 2.
            for (const int job : {top, lowest}) choose(job, "Mill");

            EXPECT_OK(Db().Execute("UPDATE names SET parent = " + parent +
                                   " WHERE recnum = " + std::to_string(top)));
            Reopen();
            EXPECT_GE(EdListVerify(GetNameListPtr(), false), 1);
            // The call with false counts the damage and leaves it, as the one before shows; with
            // true it repairs and returns how much is left.
            EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 0);
            Reopen();
            EXPECT_EQ(EdListVerify(GetNameListPtr(), false), 0);
            // Cut off from Cora, the top job becomes a customer with the lower one below it. Mill,
            // the address they use, comes along as the single one there, so their choice changes
            // from 2 to 1. Cora keeps both of hers.
            EXPECT_EQ(Named(top).GetParentRootRecNum(), 0);
            EXPECT_EQ(Named(lowest).GetParentRootRecNum(), top);
            for (const int job : {top, lowest}) {
                const CName name = Named(job);
                ASSERT_EQ(name.GetShipToAddressCount(), 1);
                ASSERT_EQ(name.GetDefaultShipToAddress(), 1);
                EXPECT_STREQ(name.GetShipToAddress(1)->GetName(), "Mill");
            }
            EXPECT_EQ(Named(cora).GetShipToAddressCount(), 2);
            EXPECT_EQ(Named(cora).GetDefaultShipToAddress(), 1);
        }
    }
}

TEST_F(NameBooksTest, DamagedRecordsAreFoundAndMended) {
    AddName("Cora");
    const int twin = AddName("Twin"), vera = AddName("Vera", NAME_VENDOR), odd = AddName("Odd");
    const int job = AddName("Roof"), below = AddName("Cellar"), loop = AddName("House");
    const auto damage = [](int recNum, const std::string& change) {
        EXPECT_OK(Db().Execute("UPDATE names SET " + change +
                               " WHERE recnum = " + std::to_string(recNum)));
    };
    // Differs from Cora just by the blank at the end, which doesn't make it another name, so the
    // repair turns it into Cora{1}.
    damage(twin, "name = 'Cora '");
    damage(vera, "terms_id = 999");
    damage(odd, "type = 7");
    // February has no such day, so the date can't be read as one.
    damage(job, "job_end = '2026-02-31'");
    // The vendor at the top level is also called Vera, but this name hangs below House. It can
    // keep its name, provided that House is mended and it stays there.
    damage(below, "name = 'Vera', parent = " + std::to_string(loop));
    damage(loop, "parent = recnum");
    Reopen();
    // Asked before the repair, because a name that is its own parent must not send the call round
    // in circles.
    EXPECT_FALSE(TellsWho(Named(loop), "1 Main St"));
    // One for each of the six records changed above.
    EXPECT_EQ(EdListVerify(GetNameListPtr(), false), 6);
    EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 0);
    Reopen();
    EXPECT_EQ(EdListVerify(GetNameListPtr(), false), 0);
    EXPECT_STREQ(Named(twin).GetName(), "Cora{1}");
    EXPECT_EQ(Named(odd).GetType(), NAME_OTHER);
    EXPECT_STREQ(Named(below).GetName(), "Vera") << "it comes back to where no other has its name";
    EXPECT_EQ(Named(below).GetParent().GetRecNum(), loop);
}
