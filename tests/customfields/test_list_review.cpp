// What the list review records of changes, and what it tells about them.
#include "lists/customfields/el_clistreview.h"
#include "lists/customfields/el_listreview.h"
#include "lists/customfields/el_listreview_recorder.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/moves.h"
#include "tests/items/item_books.h"

namespace {

class ListReviewTest : public ItemBooksTest {
  protected:
    // What the books begin with has no records.
    ListReviewTest() { StartListReviewRecorder(); }
    // Runs before the destructor of the base class, so the recorder stops while the books are
    // still there.
    ~ListReviewTest() override { StopListReviewRecorder(); }

    // Looks the record up by number and list together, since an account and an item may have the
    // same number. The answer is a copy as of now, so the tests call this again after each change.
    static CListReview ReviewOf(const CAbstractEdListElement& element) {
        int found = 0;
        EXPECT_OK(ElEdListElementChanged::FindListReviewRecord(element.GetRecNum(),
                                                               element.GetEdListType(), found));
        return CListReview(found, featurePlain);
    }
    // Closes a round of review. The next tracked change then starts from the values of that moment
    // instead of adding to the former ones.
    static void MarkReviewed(const CAbstractEdListElement& element) {
        CListReview review = ReviewOf(element);
        review.SetAccountantReviewedType(reviewed);
        ASSERT_EQ(review.Save(), Result::ok);
    }
    // Gives label, old and new value of each change as "label|old|new;". The new value is the
    // element's present one, not the one at the time of recording.
    static std::string Details(const CAbstractEdListElement& element) {
        std::vector<ModDetails> details;
        GetListReviewElementModDetails(ReviewOf(element).GetRecNum(), details);
        std::string text;
        for (const auto& [label, old, now] : details) {
            text += std::string(label.c_str()) + '|' + old.c_str() + '|' + now.c_str() + ';';
        }
        return text;
    }
    static ResultCode Rename(const CAccnt& account, const char* name,
                             FeatureType feature = featureSeparateEdit) {
        return Edit(
            account.GetRecNum(), [=](CAccnt& edited) { edited.SetName(name); }, feature);
    }
    static int Records() { return GetListReviewListPtr()->GetTotUsed(); }
};

TEST_F(ListReviewTest, KeepsTheFirstFormerValues) {
    // The account has no number, so this save changes nothing and must leave no record.
    ASSERT_EQ(Edit(sales.GetRecNum(), [](CAccnt& account) { account.SetNumber(""); }), Result::ok);
    EXPECT_EQ(Records(), 0);

    ASSERT_EQ(Rename(sales, "Tolls"), Result::ok);
    // The second rename finds the record of the first. Sales stays as the former value, Tolls in
    // between is skipped, and only the record's own name still tells of it.
    ASSERT_EQ(Rename(sales, "Dues", featurePlain), Result::ok);
    const CListReview review = ReviewOf(sales);
    EXPECT_EQ(review.GetName(), "Account_Tolls_Mod" + std::to_string(sales.GetRecNum()));
    EXPECT_EQ(review.GetActionPerformedType(), elementWasModified);
    EXPECT_EQ(review.GetAccountantReviewedType(), awaitingReview);
    EXPECT_EQ(Details(sales), "Account Name|Sales|Dues;");
    // The former and the present name are equal again. The record stays, but has no difference
    // left to show.
    ASSERT_EQ(Rename(sales, "Sales"), Result::ok);
    EXPECT_EQ(Details(sales), "Changed & changed back||;");

    // Also in the list's window.
    MarkReviewed(sales);
    for (const SetActiveStatus status : {setInactive, setActive}) {
        CAccnt changed(sales.GetRecNum(), featurePlain);
        ASSERT_TRUE(EdListChangeActiveStatus(0, &changed, 0, status));
    }
    EXPECT_EQ(Details(sales), "Changed & changed back||;");

    // Both rounds go into the record that is already there. The number goes from none to 4000 to
    // 4100, so its former value stays empty, and the type joins in with the value it had before.
    for (const char* number : {"4000", "4100"}) {
        const auto change = [=](CAccnt& account) {
            account.SetNumber(number);
            account.SetType(ACCNT_OTHER_INCOME);
        };
        ASSERT_EQ(Edit(sales.GetRecNum(), change), Result::ok);
    }
    // Reads everything from the file again, which shows that the former values are stored and not
    // just remembered.
    Reopen();
    EXPECT_EQ(Details(sales), "Account Number||4100;Account Type|Income|Other Income;");
    EXPECT_EQ(Records(), 1);
}

TEST_F(ListReviewTest, FollowsAnItemFromItsAdditionToItsDeletion) {
    const CItem item =
        AddItem("Oak", ITEM_SERVICE, [](CItem& it) { it.SetSalesPrice(Dollars(10)); });
    // An item that nobody has reviewed since it was added still counts as added after a change;
    // the record just takes on the new name.
    ASSERT_EQ(Change(item, [](CItem& it) { it.SetName("Walnut"); }), Result::ok);
    EXPECT_EQ(ReviewOf(item).GetActionPerformedType(), elementWasAdded);
    EXPECT_STREQ(ReviewOf(item).GetElementName(), "Walnut");
    const CItem timber = AddItem("Timber");
    ASSERT_EQ(Change(item, [&](CItem& it) { it.SetParent(timber, nobody); }), Result::ok);
    EXPECT_EQ(Details(item), "Parent||Timber;");

    // What isn't tracked leaves a reviewed record alone.
    MarkReviewed(item);
    ASSERT_EQ(Change(item, [](CItem& it) { it.SetLongDesc("Boards"); }), Result::ok);
    EXPECT_EQ(ReviewOf(item).GetAccountantReviewedType(), reviewed);
    EXPECT_EQ(ReviewOf(item).GetParentId(), 0);

    // The first tracked change after a review turns the record into one of a modification. It
    // lists the price alone; the parent set before the review is no longer news.
    ASSERT_EQ(Change(item, [](CItem& it) { it.SetSalesPrice(Dollars(12)); }), Result::ok);
    EXPECT_EQ(ReviewOf(item).GetActionPerformedType(), elementWasModified);
    EXPECT_EQ(Details(item), "Sales Cost/Percentage|10.00|12.00;");

    MarkReviewed(item);
    // A deletion puts a reviewed record back in the queue. Its price is still the former 10, not
    // the 12 that the item had at the end.
    ASSERT_TRUE(Stored(item).DeleteElement());
    EXPECT_EQ(ReviewOf(item).GetActionPerformedType(), elementWasDeleted);
    EXPECT_EQ(ReviewOf(item).GetAccountantReviewedType(), awaitingReview);
    EXPECT_EQ(ReviewOf(item).GetSalesPricePct(), Dollars(10));
}

TEST_F(ListReviewTest, AFirstPriceIsAChange) {
    CItem item = Stored(AddItem("Oak"));
    const auto setPrice = [&](const BalType& price) {
        item.SetSalesPrice(price);
        EXPECT_EQ(item.Save(), Result::ok);
        return Details(item);
    };
    // The review comes before the first price, so that price counts as a change from 0.00. The
    // step to 12 keeps 0.00 as the former value, and only another review moves it up to 12.
    MarkReviewed(item);
    EXPECT_EQ(setPrice(Dollars(10)), "Sales Cost/Percentage|0.00|10.00;");
    EXPECT_EQ(setPrice(Dollars(12)), "Sales Cost/Percentage|0.00|12.00;");
    MarkReviewed(item);
    EXPECT_EQ(setPrice(Dollars(15)), "Sales Cost/Percentage|12.00|15.00;");
}

TEST_F(ListReviewTest, RecordsBesideAnotherUserWhoReviews) {
    OtherUser ben(path);
    ASSERT_TRUE(MultiUserMode());
    const CAccnt tolls = Account(ACCNT_INCOME, "Tolls");
    EXPECT_EQ(ReviewOf(tolls).GetActionPerformedType(), elementWasAdded);
    EXPECT_OK(
        ben.database->Execute("UPDATE list_review SET review_state = 99, change = change + 1000"));
    ASSERT_EQ(Rename(tolls, "Dues"), Result::ok);
    EXPECT_EQ(ReviewOf(tolls).GetActionPerformedType(), elementWasModified);
    EXPECT_EQ(Details(tolls), "Account Name|Tolls|Dues;");
    ASSERT_TRUE(CAccnt(tolls.GetRecNum(), featurePlain).DeleteElement());
    EXPECT_EQ(ReviewOf(tolls).GetActionPerformedType(), elementWasDeleted);
}

TEST_F(ListReviewTest, TellsOfAFixedAsset) {
    const CAccnt vans = Account(ACCNT_FIXED_ASSET, "Vans"),
                 cars = Account(ACCNT_FIXED_ASSET, "Cars");
    const CItem van = AddItem("Van", ITEM_FIXED_ASSET, [&](CItem& it) {
        it.SetPostAccnt(vans);
        it.SetIsAssetNew(true);
    });
    const auto change = [&](CItem& it) {
        it.SetPostAccnt(cars);
        it.SetIsAssetNew(false);
        // The braces give the day first, so this is March 2, which the details write as
        // 03/02/2024.
        it.SetPurchaseDate({2, 3, 2024});
    };
    ASSERT_EQ(Change(van, change), Result::ok);
    EXPECT_EQ(Details(van),
              "Asset Account|Vans|Cars;Asset Status|New|Used;Purchase Date|03/01/2024|03/02/2024;");
}

TEST_F(ListReviewTest, NamesATypeByTheListOfItsEntry) {
    // These are numbers of fields in the review list. The first gives the type of an entry from
    // either list, the other two are empty for an entry of a different kind.
    constexpr short ownType = 9, itemType = 10, payrollItemType = 11;
    CElComponent& fields = *ElDictGetComponent(GetListReviewListPtr());
    const int account = ReviewOf(Account(ACCNT_INCOME, "Tolls")).GetRecNum(),
              item = ReviewOf(AddItem("Van", ITEM_OTHER_CHARGE)).GetRecNum();
    EXPECT_EQ(fields.GetText(ownType, account), "Income");
    EXPECT_EQ(fields.GetText(itemType, account), "");
    EXPECT_EQ(fields.GetText(ownType, item), "Other Charge");
    EXPECT_EQ(fields.GetText(itemType, item), "Other Charge");
    EXPECT_EQ(fields.GetText(payrollItemType, item), "");
}

TEST_F(ListReviewTest, RecordsWhatIsDoneInTheList) {
    const CAccnt tolls = Account(ACCNT_INCOME, "Tolls");
    // The move and the hiding go past the usual editing, one through the list and one through
    // WriteToDisk, and are recorded all the same. One record gathers both, with the details in an
    // order of their own: the status comes first although the move did.
    ASSERT_TRUE(EdListDoMove(GetAccntListPtr(), 0, sales.GetRecNum(), tolls.GetRecNum()));
    CAccnt hidden(sales.GetRecNum(), featurePlain);
    hidden.SetIsHidden(true, nobody);
    ASSERT_TRUE(hidden.WriteToDisk());
    EXPECT_EQ(Details(sales), "Active Status|Active|Inactive;Parent||Tolls;");
}

TEST_F(ListReviewTest, AMergeIsNoDeletion) {
    const CItem oak = AddItem("Oak"), ash = AddItem("Ash"), elm = AddItem("Elm");
    // A merge removes Oak as a deletion would, but the record has to say where it went, by the
    // name and number of the survivor.
    ASSERT_EQ(Merge(oak, ash), Result::ok);
    const CListReview review = ReviewOf(oak);
    EXPECT_EQ(review.GetActionPerformedType(), elementWasMerged);
    EXPECT_STREQ(review.GetElementName(), "Oak");
    EXPECT_STREQ(review.GetMergedToName(), "Ash");
    EXPECT_EQ(review.GetMergedToId(), ash.GetRecNum());

    // One that fails doesn't swallow the next deletion.
    Break("UPDATE ON items");
    // The update fails and the merge with it, so Elm's record must not say merged. If that had
    // been noted beforehand and kept, the deletion below would be recorded as a merge.
    EXPECT_TRUE(Result::Failed(Merge(elm, ash)));
    Mend();
    EXPECT_EQ(ReviewOf(elm).GetActionPerformedType(), elementWasAdded);
    ASSERT_TRUE(Stored(elm).DeleteElement());
    EXPECT_EQ(ReviewOf(elm).GetActionPerformedType(), elementWasDeleted);
}

TEST_F(ListReviewTest, AChangeAndItsRecordStandOrFallTogether) {
    // Counts the records twice, in the list in memory and in the table, since a failed save must
    // leave neither of them ahead of the other.
    const auto expectRefused = [&](int records) {
        EXPECT_TRUE(Result::Failed(Rename(sales, "Lost")));
        EXPECT_STRNE(CAccnt(sales.GetRecNum(), featurePlain).GetName(), "Lost");
        EXPECT_EQ(Records(), records);
        EXPECT_EQ(Count("list_review"), records);
    };
    {
        const FailingCommits failing;
        expectRefused(0);
    }
    Break("INSERT ON list_review");
    expectRefused(0);
    Mend();

    // Now a record exists, so the next rename has to update it. Ben's write lock on it stops the
    // rename of the account too, although the account itself is free.
    ASSERT_EQ(Rename(sales, "Tolls"), Result::ok);
    OtherUser ben(path);
    const DBMgr::LockKey key{DBMgr::LockKind::write, EL_LIST_REVIEW, ReviewOf(sales).GetRecNum()};
    ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
    expectRefused(1);
    EXPECT_NE(CAccnt::LastFailure().find("review"), std::string::npos);
    ben.locks->Release(key);
    EXPECT_EQ(Rename(sales, "Dues"), Result::ok);
}

TEST_F(ListReviewTest, LongNamesStayApartAndComparable) {
    int parent = 0;
    // Each account becomes the parent of the next, which makes three levels of 31 letters each.
    for (const char letter : {'a', 'b', 'c'}) {
        parent = AddAccount(ACCNT_INCOME, std::string(31, letter).c_str(), parent);
    }
    for (const int recNum : {parent, AddAccount(ACCNT_INCOME, "Sales; east")}) {
        const std::string number = std::to_string(recNum);
        const auto setNumber = [&](CAccnt& account) { account.SetNumber(number.c_str()); };
        ASSERT_EQ(Edit(recNum, setNumber), Result::ok);
        // Only the number may appear. A long name that was shortened on one side, or one split at
        // its semicolon, would show up as a change of name.
        EXPECT_EQ(Details(CAccnt(recNum, featurePlain)), "Account Number||" + number + ';');
    }
}

TEST_F(ListReviewTest, AChangedPaymentScheduleIsNotChangedBack) {
    CCPayItem added(0, featurePlain);
    added.SetName("Dues");
    added.SetPayItemType(PAYITEM_DEDUCTION);
    added.SetPaymentSchedule(LiabilityPayment::monthly);
    added.FixDiskRecord();
    ASSERT_EQ(added.Save(), Result::ok);
    MarkReviewed(added);
    CCPayItem edited(added.GetRecNum(), featureSeparateEdit);
    edited.SetPaymentSchedule(LiabilityPayment::weekly);
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(Details(added), "Payment Schedule|Monthly|Weekly;");

    EdListTag* list = GetListReviewListPtr();
    // The fields are registered before they are looked up; without them the test can't go on.
    list->SendUnchecked(ELMSG_REGISTER_COMPONENT);
    CElComponent* fields = ElDictGetComponent(list);
    ASSERT_TRUE(fields);
    const int record = ReviewOf(added).GetRecNum();
    EXPECT_EQ(fields->GetText(8, record), "Dues");
    EXPECT_EQ(fields->GetText(11, record), "Deduction");
    EXPECT_EQ(fields->GetNumber(13, record), EL_PAYITEM);
    // The field is empty while the record waits and shows R once it is reviewed. Its raw value is
    // the stored number.
    EXPECT_EQ(fields->GetText(17, record), "");
    MarkReviewed(added);
    EXPECT_EQ(fields->GetText(17, record), "R");
    EXPECT_EQ(fields->GetValue(17, record, dictRawNumber).Get<std::int16_t>(), 99);
}

TEST_F(ListReviewTest, RecordsNeitherWhatACompanyStartsWithNorOtherUsersChanges) {
    // Between this notice and the one that opening has finished, changes belong to the setup of
    // the company and aren't recorded.
    CNotify<CNotifyDataSystemInit>::NotifyAll({});
    ASSERT_EQ(Rename(sales, "Tolls"), Result::ok);
    CNotify<CNotifyOpenSystemFinish>::NotifyAll({});
    OtherUser ben(path);
    EXPECT_OK(ben.database->Execute(
        "UPDATE accounts SET inactive = 1, change = change + 1000 WHERE name = 'Checking'"));
    Add("Truck");
    ASSERT_EQ(Edit(sales.GetRecNum(), [](CAccnt&) {}), Result::ok);
    WhatWasSaid();
    // Shows that Ben's change did arrive here. Without this, a count of 0 could just mean that it
    // was never noticed.
    EXPECT_TRUE(CAccnt(bank.GetRecNum(), featurePlain).GetIsHidden());
    EXPECT_EQ(Records(), 0);
}

}  // namespace
