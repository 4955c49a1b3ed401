/*
 * Checks how pay item types are grouped, ordered and labelled, and how payroll items are changed,
 * refused, stored and read back. The first test works on enum values alone, while the others use
 * the PayrollTest fixture. There, AddItem returns a record number from which a CCPayItem is built,
 * changed in memory and written through Save or WriteToDisk. Several tests then call Reopen and
 * build new objects from the same numbers, so what they expect rests on the stored row and not on
 * the object that was edited.
 */
#include "lists/accounts/el_caccnt.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;

TEST(PayItemTypes, BelongToTheirGroups) {
    // One list for each group value, in enum order starting at PAYITEMS_WITH_TAX_LIST. A group
    // inserted in the middle of the enum needs its list at the same position here.
    const std::vector<int> members[] = {{3, 4, 5},
                                        {0, 1, 2, 12},
                                        {4, 5, 6, 7, 8, 9, 10, 11},
                                        {3, 4, 5, 6, 7, 8, 9, 10, 11},
                                        {3, 4},
                                        {3, 4, 5, 10},
                                        {0, 1},
                                        {2, 12}};
    for (int group = PAYITEMS_WITH_TAX_LIST; group <= PAYITEMS_COMMISSION_OR_BONUS; ++group) {
        std::vector<int> found;
        for (int type = -1; type <= PAYITEM_OVERTIME; ++type) {
            // A group value that lies inside the scanned range is skipped for itself, so the lists
            // hold just the other types that match it.
            if (type != group &&
                DoPayItemTypesMatch(PayItemTypeType(type), PayItemTypeType(group))) {
                found.push_back(type);
            }
        }
        EXPECT_EQ(found, members[group - PAYITEMS_WITH_TAX_LIST]) << group;
    }
    EXPECT_EQ(ComparePayItemTypeOrder(PAYITEM_ADDITION, PAYITEM_BONUS), 1);
    // A group is ordered before a single type, giving -1, while PAYITEM_ANY compares as equal,
    // giving 0.
    EXPECT_EQ(ComparePayItemTypeOrder(PAYITEMS_COMPENSATION, PAYITEM_ADDITION), -1);
    EXPECT_EQ(ComparePayItemTypeOrder(PAYITEM_ANY, PAYITEM_BONUS), 0);
}

TEST_F(PayrollTest, AFederalTaxFollowsItsSpecialKind) {
    const CPayItemTypeType medicare(PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_EMPLOYEE);
    W2TrackingTypeType tracking = W2_NONE;
    EXPECT_TRUE(medicare.IsTax() && medicare.NeedsLiability() && medicare.CanHaveTwoRecord());
    EXPECT_EQ(medicare.PaidBy(), paidByEmployee);
    EXPECT_TRUE(medicare.GetTaxTracking(true, tracking));
    // The same variable is passed again after the successful call, so the check for 23 would fail
    // if this refused call reset it to W2_NONE.
    EXPECT_FALSE(CPayItemTypeType(PAYITEM_DEDUCTION).GetTaxTracking(true, tracking));
    EXPECT_EQ(tracking, 23);
    EXPECT_EQ(CPayItemTypeType(PAYITEM_FEDERAL_TAX).PaidBy(), paidByEither);
    // Left unset because the call is expected to return false, and neither is read afterwards.
    short amount, limit;
    EXPECT_FALSE(CPayItemTypeType(PAYITEM_DEDUCTION, SPECIAL_PAY_WITHOUT_AMOUNT)
                     .NeedsAmountAndLimit(&amount, &limit));

    EXPECT_EQ(CPayItemTypeType(PAYITEM_SALARY).GetFirstPane(true), 29605);
    EXPECT_EQ(CPayItemTypeType(PAYITEM_SALARY, SPECIAL_PAY_SICK_SALARY).GetFirstPane(true), 29608);
    EXPECT_EQ(CPayItemTypeType(PAYITEM_FEDERAL_TAX, SPECIAL_PAY_WITHOUT_AMOUNT).GetFirstPane(true),
              CPayItemTypeType::commonPane);

    const auto text = [](int list, int entry) -> std::string {
        // The std::string return type copies the characters before the temporary TString is
        // destroyed; returning the bare pointer would leave it dangling.
        return Util::TString(GetOVListsInstance(), list, entry).c_str();
    };
    CPayItemTypeType type(PAYITEM_SALARY);
    short example = 0;
    const CCPayItem wage(AddItem("Wage", PAYITEM_HOURLY_WAGE), featurePlain);
    // The type starts as a salary but must read "Hourly Wage" below, so this call has to run
    // first: it takes over the type of the item passed in.
    EXPECT_EQ(text(PayItemStrings::prompts, type.GetNameTitle(wage, example, true)),
              "Enter name for hourly item:");
    EXPECT_EQ(example, 101);
    EXPECT_EQ(text(PayItemStrings::types, type.GetStrId()), "Hourly Wage");
}

TEST_F(PayrollTest, EachFlagOfAnItemHasItsOwnBitInTheRow) {
    using Get = bool (CCPayItem::*)() const;
    using Set = ResultCode (CCPayItem::*)(bool, CBFunctor0);
    const std::pair<Get, Set> flags[] = {
        {&CCPayItem::GetAdjustGross, &CCPayItem::SetAdjustGross},
        {&CCPayItem::GetBasedOnQuantity, &CCPayItem::SetBasedOnQuantity},
        {&CCPayItem::GetFUTA_Credit, &CCPayItem::SetFUTA_Credit},
        {&CCPayItem::GetAllocateCost, &CCPayItem::SetAllocateCost},
        {&CCPayItem::GetToSend, &CCPayItem::SetToSend}};
    for (const auto& flag : flags) {
        // The array index becomes the item's name, "0" to "4". These five items are added before
        // any other, so index 2 gets record 3, which the reading loop relies on.
        const std::string name = std::to_string(&flag - flags);
        CCPayItem item(AddItem(name.c_str(), PAYITEM_ADDITION), featurePlain);
        (item.*flag.second)(true, {});
        ASSERT_TRUE(item.WriteToDisk());
    }
    // Who pays follows from the type.
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION),
              sick = AddItem("Sick", PAYITEM_SALARY, SPECIAL_PAY_SICK_SALARY);
    Reopen();
    EXPECT_TRUE(CCPayItem(dues, featurePlain).GetIsEmployeeRec());
    EXPECT_TRUE(CCPayItem(sick, featurePlain).PayItemIsSick());
    for (const auto& flag : flags) {
        const CCPayItem item(static_cast<int>(&flag - flags) + 1, featurePlain);
        // Each item had one flag set, so exactly one getter may return true. Two flags sharing a
        // bit would make a second getter answer true as well.
        for (const auto& other : flags) EXPECT_EQ((item.*other.first)(), &other == &flag);
        EXPECT_FALSE(item.GetIsEmployeeRec());
        EXPECT_FALSE(item.HasDiskData());
    }
}

TEST_F(PayrollTest, AnItemKeepsItsFourNewestOldRates) {
    CCPayItem item(AddItem("Unemployment", PAYITEM_STATE_UNEMPLOYMENT), featurePlain);
    // Adds a rate and returns the resulting history as text, newest first: one cent ending in 2011
    // reads "1@11 ". Dividing the units by 1000 gives cents.
    const auto add = [&](int cents, std::uint16_t year) {
        EXPECT_EQ(item.AddHistoricalRate({Cents(cents), {1, 1, year}}), Result::ok);
        std::string rates;
        for (short i = 0; i < item.GetNumHistoricalRates(); ++i) {
            const RateChangeTag old = item.GetHistoricalRate(i);
            rates += std::to_string(old.rate.GetUnits() / 1000) + "@" +
                     std::to_string(old.sunsetDate.year % 100) + " ";
        }
        return rates;
    };
    // This old date is accepted with Result::ok, yet no entry is kept.
    EXPECT_EQ(add(9, 1996), "");
    EXPECT_EQ(add(1, 2011), "1@11 ");
    // The same rate with a later date moves the existing entry from 2011 to 2012 instead of adding
    // a second one.
    EXPECT_EQ(add(1, 2012), "1@12 ");
    for (const int year : {13, 14, 16}) add(year, static_cast<std::uint16_t>(2000 + year));
    // Before this call the history holds 16, 14, 13 and 1@12. A fifth entry pushes out the oldest,
    // 1@12.
    EXPECT_EQ(add(17, 2017), "17@17 16@16 14@14 13@13 ");
    // An index past the end gives the oldest entry, here the fourth.
    EXPECT_EQ(item.GetHistoricalRate(7).rate, Cents(13));
    // Adding an earlier date drops the entries that are later than it, so 17 and 16 go.
    EXPECT_EQ(add(15, 2015), "15@15 14@14 13@13 ");
    // 15 is dropped as later, and the entry already dated 2014 wins over the new one, so 99 is not
    // stored.
    EXPECT_EQ(add(99, 2014), "14@14 13@13 ");
    item.ClearHistoricalRates();
    EXPECT_EQ(item.GetNumHistoricalRates(), 0);
}

TEST_F(PayrollTest, ARefusedNewItemLeavesNoAccounts) {
    CName customer(0, featurePlain);
    customer.SetName("Harbor Bakery", CBFunctor0());
    ASSERT_EQ(customer.Save(), Result::ok);
    const auto before = Count("accounts");
    CCPayItem item(0, featurePlain);
    item.SetName("Union dues", CBFunctor0());
    item.SetPayItemType(PAYITEM_DEDUCTION);
    // A customer as tax authority makes the save fail. A successful save creates an account, so
    // the count shows that the refused one left none behind.
    item.SetTaxAuthority(customer);
    EXPECT_TRUE(Result::Failed(item.Save()));
    EXPECT_EQ(Count("accounts"), before);
    item.SetTaxAuthority(CName(0, featurePlain));

    // Nor is it saved without them, while another user works on an account.
    CAccnt bank(0, featurePlain);
    bank.SetType(ACCNT_BANK, CBFunctor0());
    bank.SetName("Main", CBFunctor0());
    ASSERT_EQ(bank.Save(), Result::ok);
    {
        // The other user locks an account the item does not use, and the save must still fail
        // without writing a row. The lock ends with this block, which lets the later save succeed.
        const OtherUser ben(path);
        const DBMgr::LockKey key{DBMgr::LockKind::write, EL_ACCNT, bank.GetRecNum()};
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        EXPECT_TRUE(Result::Failed(item.Save()));
        EXPECT_EQ(Count("payroll_items"), 0);
    }
    const auto withBank = Count("accounts");
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(Count("accounts"), withBank + 1);
    EXPECT_TRUE(item.GetLiabilityAccount().IsValid());
}

TEST_F(PayrollTest, AnItemCutsItsNameAndRefusesALongFrequency) {
    CCPayItem item(0, featurePlain);
    // The input is 38 characters: 29 letters, five blanks and "more". The stored name must not end
    // in blanks left over from the cut.
    std::string typed = std::string(29, 'x') + "     more";
    ASSERT_TRUE(item.SetupOrvaAdd(typed.data(), PAYITEM_HOURLY_WAGE, 0, nullptr));
    EXPECT_EQ(item.GetName(), std::string(29, 'x'));
    // CompareView takes the type value plus one.
    EXPECT_TRUE(item.CompareView(PAYITEMS_COMPENSATION + 1));
    EXPECT_FALSE(item.CompareView(PAYITEM_SALARY + 1));
    EXPECT_EQ(item.SetDepositFrequency(std::string(40, 'x')), Result::ok);
    // 40 characters is the longest accepted value; a refused one leaves the previous value in
    // place.
    EXPECT_EQ(item.SetDepositFrequency(std::string(41, 'y')), Result::invalidArgument);
    EXPECT_EQ(item.GetDepositFrequency(), std::string(40, 'x'));
    EXPECT_TRUE(item.PayItemIsRegular());
    // The multiplier alone turns the regular item into an overtime one, as its type is not set
    // again.
    item.SetOTMultiplier(QntyCreate(BalType::positive, 1, 50000));
    EXPECT_TRUE(item.PayItemIsOvertime());
}

TEST_F(PayrollTest, AnItemForgetsADeletedTaxEvenWhileItIsEdited) {
    const int federal =
        AddItem("Withholding", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_WITHHOLDING);
    const int local = AddItem("City", PAYITEM_OTHER_TAX);
    CCPayItem item(AddItem("Pension", PAYITEM_DEDUCTION), featurePlain);
    EXPECT_FALSE(item.AffectsTaxes());
    item.InternalSetAffectedTaxes({local, federal});
    ASSERT_TRUE(item.WriteToDisk(writeInternalFields));

    // Opened while both taxes are still listed, so its later save could bring the deleted one
    // back. The test expects that save to keep the new limit and only the federal tax.
    CCPayItem edited(item.GetRecNum(), featureSeparateEdit);
    ASSERT_TRUE(edited.AcquireWriteLock());
    edited.SetLimit(Cents(-100));
    EXPECT_FALSE(CCPayItem(federal, featurePlain).DeleteElement());
    EXPECT_TRUE(CCPayItem(local, featurePlain).DeleteElement());
    EXPECT_EQ(edited.Save(), Result::ok);
    edited.ReleaseWriteLock();
    Reopen();
    const CCPayItem stored(item.GetRecNum(), featurePlain);
    EXPECT_EQ(stored.GetAffectedTaxes(), std::vector{federal});
    EXPECT_EQ(stored.GetLimit(), Cents(-100));
}

TEST_F(PayrollTest, ItemsOfAnEarlierFileKeepTheirData) {
    const int account = Add<CAccnt>("Wages");
    // Replaces the tables with a narrower payroll_items of twelve columns and leaves the other two
    // missing. Reopen then has to make this file usable without losing the row.
    EXPECT_OK(Db().Execute(
        "DROP TABLE payroll_items; DROP TABLE payroll_item_taxes; DROP TABLE payment_templates;"
        "CREATE TABLE payroll_items (recnum INTEGER PRIMARY KEY, change BIGINT NOT NULL, name TEXT,"
        " delete_count, deleted, inactive, to_be_deleted, created, modified, type,"
        " expense_account_id, liability_account_id);"
        "INSERT INTO payroll_items VALUES (1, 4096, 'Gift', 0, 0, 1, 0, 5, 6, 12, " +
        std::to_string(account) + ", 0)"));
    Reopen();
    CCPayItem item(1, featurePlain);
    const std::string dump = DumpOf(item);
    // Only the start of the dump is compared. The inactive column, 1 in the row, appears as
    // Hidden.
    EXPECT_TRUE(dump.starts_with(
        "\n<PayrollItemObject>\n<Name>Gift</Name>\n<RecNum>1</RecNum>\n<Deleted>0</Deleted>\n"
        "<Hidden>1</Hidden>\n<CreateTimeStamp>5</CreateTimeStamp>\n"
        "<ModTimeStamp>6</ModTimeStamp>\n<Type>12</Type>\n<ExpenseAccntRef>\n\t<RecNum>" +
        std::to_string(account) + "</RecNum>"))
        << dump;
    // The old table had no column for this value, so storing it shows that the row can hold newer
    // fields after Reopen.
    item.SetStateID("12-3456789");
    EXPECT_EQ(item.Save(), Result::ok);
    // The value must not appear as readable text in the file, though it reads back unchanged
    // below.
    EXPECT_EQ(ContentOf(path).find("12-3456789"), std::string::npos);
    Reopen();
    EXPECT_STREQ(CCPayItem(1, featurePlain).GetStateID(), "12-3456789");
}
