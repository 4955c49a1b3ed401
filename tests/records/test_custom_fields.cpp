// The definitions of custom fields and other attributes, and the records of the list review.
#include "lists/customfields/el_cattribdef.h"
#include "lists/customfields/el_clistreview.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "tests/lists/lists.h"

using namespace AttributeDefResult;

namespace {

constexpr GUID otherOwner{
    0x39E64971, 0xC783, 0x415F, {0x98, 0xDC, 0xAB, 0xFD, 0x74, 0x8F, 0x90, 0x0B}};
// Has to stay the written form of `otherOwner`, as tests pass it where an owner is given as text.
constexpr char otherOwnerText[] = "{39E64971-C783-415F-98DC-ABFD748F900B}";
// Bits of the control flags. A definition needs exactly one of the two: neither and both are
// refused below.
constexpr long isPrivate = 1, isPublic = 2;

class DefinitionTest : public ListTest {
  protected:
    // The definition comes back already saved, so what a test changes on it afterwards is a change
    // to a saved one.
    static CAttributeDef Define(const char* name, const GUID& owner, long control, long lists) {
        CAttributeDef definition(0, featurePlain);
        EXPECT_EQ(definition.Initialize(name, owner, ATTRIBUTE_STRING, control, lists, 0),
                  Result::ok);
        EXPECT_EQ(definition.Save(), Result::ok);
        return definition;
    }

    const GUID& fields = CAttributeDef::GetOVCustFieldOwnerId();
};

}  // namespace

TEST(GuidTest, IsWrittenAndRead) {
    // The text has 38 characters with its braces, and the closing zero makes 39, so a size of 38
    // is refused.
    char text[39];
    EXPECT_EQ(ConvertGuidToString(otherOwner, text, 38), Result::invalidArgument);
    ASSERT_EQ(ConvertGuidToString(otherOwner, text, 39), Result::ok);
    EXPECT_STREQ(text, otherOwnerText);
    GUID read{};
    EXPECT_EQ(ConvertStringToGuid("{086e176f-79e4-4900-a1e3-9fec8812518a}", read), Result::ok);
    EXPECT_EQ(read, CAttributeDef::GetOVCustFieldOwnerId());
    // Refused are an empty text, one without braces, one with a digit that isn't hexadecimal, one
    // with a blank at its end, and null.
    for (const char* wrong :
         {"", "086E176F-79E4-4900-A1E3-9FEC8812518A", "{086E176F-79E4-4900-A1E3-9FEC8812518G}",
          "{086E176F-79E4-4900-A1E3-9FEC8812518A} ", static_cast<const char*>(nullptr)}) {
        EXPECT_TRUE(Result::Failed(ConvertStringToGuid(wrong, read)));
    }
}

TEST_F(DefinitionTest, ARefusedDefinitionIsAsBefore) {
    // Rows below run into these two. A name is taken per owner, whatever its case: "size" is free
    // for the other owner, but "SIZE" is taken among the custom fields and "KEY" with the other
    // owner.
    Define("Size", fields, isPublic, 2);
    Define("Key", otherOwner, isPrivate, 0x100);
    // A name may have 31 characters; 32 are one too many.
    const std::string longest(31, 'x'), tooLong(32, 'x');
    const struct {
        const char* name;
        GUID owner;
        int type;
        long control, lists, kinds;
        ResultCode result;
    } cases[] = {
        {longest.c_str(), fields, 4, isPublic, 14, 0, Result::ok},
        {"size", otherOwner, 9, isPrivate, 0x200000, 1, Result::ok},
        {"A", fields, 4, 0, 2, 0, Result::invalidArgument},
        {"A", fields, 4, isPrivate | isPublic, 2, 0, Result::invalidArgument},
        {"A", fields, 4, isPublic | 0x2000, 2, 0, Result::fail},
        {"", fields, 4, isPublic, 2, 0, Result::invalidArgument},
        {tooLong.c_str(), fields, 4, isPublic, 2, 0, nameTooLong},
        {"A", GUID_NULL, 4, isPrivate, 2, 0, Result::invalidArgument},
        {"A", otherOwner, 4, isPublic, 2, 0, publicNeedsCustFieldOwner},
        {"A", fields, 4, isPublic | 0x1000, 2, 0, flagNotForCustField},
        {"A", fields, 3, isPublic, 2, 0, Result::invalidArgument},
        {"A", otherOwner, 10, isPrivate, 2, 0, Result::invalidArgument},
        {"A", fields, 4, isPublic, 2 | 16, 0, listAccessNotAllowed},
        {"A", fields, 4, isPublic, 32, 0, listAccessNotAllowed},
        {"A", fields, 4, isPublic, 2, 1, txnAccessNotAllowed},
        {"SIZE", fields, 4, isPublic, 16, 0, publicNameExists},
        {"KEY", otherOwner, 4, isPrivate, 16, 0, ownerHasName},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        // New for each row and not saved, so the rows can't take names from each other.
        CAttributeDef definition(0, featurePlain);
        EXPECT_EQ(definition.Initialize(c.name, c.owner, AttributeDataTypeTag{c.type}, c.control,
                                        c.lists, c.kinds),
                  c.result);
        // A refused Initialize must leave nothing behind, not even the arguments that were fine by
        // themselves.
        if (c.result == Result::ok) continue;
        GUID owner;
        AttributeDataTypeTag type;
        EXPECT_STREQ(definition.GetName(), "");
        EXPECT_EQ(definition.GetOwnerId(owner), Result::fail);
        EXPECT_EQ(definition.GetDataType(type), Result::fail);
        EXPECT_EQ(definition.GetControlFlags(), 0);
    }
}

// A public field gets its transactions from its lists. List 2 gives 0x8400058 and list 4 adds
// 0x8000, together 0x8408058; once list 2 is cleared, 0x8000 is left. Setting a list it already
// has, or resetting twice, answers `unchanged`.
TEST_F(DefinitionTest, TheTransactionsOfACustomFieldFollowItsLists) {
    EXPECT_EQ(Define("Color", fields, isPublic, 16).GetTxnAccess(), 0x8408058);
    CAttributeDef size = Define("Size", fields, isPublic, 2);
    EXPECT_EQ(size.GetTxnAccess(), 0x8400058);
    EXPECT_EQ(size.SetListAccess(2), unchanged);
    EXPECT_EQ(size.SetListAccess(4), Result::ok);
    EXPECT_EQ(size.GetTxnAccess(), 0x8408058);
    EXPECT_EQ(size.ClearListAccess(2), Result::ok);
    EXPECT_EQ(size.GetTxnAccess(), 0x8000);
    EXPECT_EQ(size.ResetListAccess(), Result::ok);
    EXPECT_EQ(size.ResetListAccess(), unchanged);
    EXPECT_EQ(size.GetTxnAccess(), 0);

    // With a private definition the lists bring no transactions: it starts at 0 and takes what is
    // set. The value uses the highest of 32 bits, which has to come back from the file intact.
    CAttributeDef key = Define("Key", otherOwner, isPrivate, 2 | 16);
    EXPECT_EQ(key.GetTxnAccess(), 0);
    EXPECT_EQ(key.SetTxnAccess(0x80000001), Result::ok);
    ASSERT_EQ(key.Save(), Result::ok);
    Reopen();
    EXPECT_EQ(CAttributeDef(key.GetRecNum(), featurePlain).GetTxnAccess(), 0x80000001);
}

TEST_F(DefinitionTest, ASavedDefinitionStaysWhatItIs) {
    CAttributeDef size(0, featurePlain);
    size.SetName("Size");
    size.SetControlFlags(isPublic);
    size.SetOwnerId(fields);
    size.SetListAccess(8);
    ASSERT_EQ(size.Save(), Result::ok);
    EXPECT_EQ(size.SetOwnerId(otherOwnerText), alreadySaved);
    EXPECT_EQ(size.SetDataType(ATTRIBUTE_STRING), alreadySaved);
    EXPECT_EQ(size.Initialize("A", fields, ATTRIBUTE_STRING, isPublic, 2, 0), alreadySaved);
    EXPECT_EQ(size.ClearControlFlags(isPublic), Result::invalidArgument);
    EXPECT_EQ(size.ResetControlFlags(), Result::fail);
    // The refused changes above must not leave the saved definition looking changed.
    EXPECT_FALSE(size.NeedsToBeSaved());

    // What kind of field it is outlasts its lists: with list 8 cleared it is still one for names,
    // and list 16 stays closed to it.
    EXPECT_EQ(size.ClearListAccess(8), Result::ok);
    EXPECT_TRUE(size.IsNameCustField());
    EXPECT_EQ(size.SetListAccess(16), listAccessNotAllowed);
}

TEST_F(DefinitionTest, IsOnlyMarkedWhenItIsDeleted) {
    CAttributeDef namesake = Define("Key", fields, isPrivate, 2);
    CAttributeDef key = Define("Key", otherOwner, isPrivate, 2);
    // The same name isn't enough for a merge, as the two have different owners.
    EXPECT_TRUE(Result::Failed(EdListDoMerge(key.GetList(), 0, &key, &namesake, mergeSameName)));
    EXPECT_FALSE(CAttributeDef(key.GetRecNum(), featureFreshCopy).IsMarkedForDelete());
    key.SetName("Not saved");
    // False although it takes effect: the record stays and is only marked, as the search after
    // reopening shows. That search still finds it as "Key", so the pending name wasn't written
    // along with the mark.
    EXPECT_FALSE(key.DeleteElement());
    Reopen();
    CAttributeDef found(featurePlain), again(featurePlain);
    ASSERT_EQ(CAttributeDef::GetAttributeDefByNameAndOwnerId("kEY", otherOwner, found), Result::ok);
    EXPECT_EQ(found.GetRecNum(), key.GetRecNum());
    EXPECT_TRUE(found.IsMarkedForDelete());
    // A marked definition goes on holding its name, so a new one can't take it.
    EXPECT_EQ(again.Initialize("Key", otherOwner, ATTRIBUTE_DATE, isPrivate, 2, 0),
              nameIsMarkedForDelete);
    EXPECT_EQ(found.Undelete(), Result::ok);
    EXPECT_FALSE(CAttributeDef(key.GetRecNum(), featureFreshCopy).IsMarkedForDelete());

    // In this mode the record is really removed, and its name is no longer found. The switch
    // belongs to the class and not to an object, so it has to be turned back for whatever runs
    // next.
    CAttributeDef::InTestOrCondenseMode(true);
    EXPECT_TRUE(found.DeleteElement());
    CAttributeDef::InTestOrCondenseMode(false);
    EXPECT_EQ(CAttributeDef::GetAttributeDefByNameAndOwnerId("Key", otherOwner, found), notFound);
}

TEST_F(DefinitionTest, KeepsItsValuesUnderAnotherName) {
    CAttributeDef key = Define("Key", otherOwner, isPrivate, CShip::attributesOf);
    CShip truck(Add("Truck"), featurePlain);
    truck.GetAttributeContainer().Set("Key", otherOwnerText, "17");
    // No definition has this owner, so the renames below must leave this value under "Key".
    truck.GetAttributeContainer().Set("Key", "somebody else", "18");
    ASSERT_EQ(truck.Save(), Result::ok);
    const ElementWriteLock lock(truck);
    // The same truck object is saved after each rename, with values that it was given under an
    // earlier name.
    for (const char* name : {"Code", "Number"}) {
        truck.SetName(name, CBFunctor0());
        key.SetName(name);
        ASSERT_EQ(key.Save(), Result::ok);
        ASSERT_EQ(truck.Save(), Result::ok);
    }
    // Set as "Number" but saved after the definition has become "Tag", so the save has to write it
    // under the new name and leave nothing under the old ones.
    truck.GetAttributeContainer().Set("Number", otherOwnerText, "19");
    key.SetName("Tag");
    ASSERT_EQ(key.Save(), Result::ok);
    ASSERT_EQ(truck.Save(), Result::ok);
    CShip read(truck.GetRecNum(), featurePlain);
    const CAttributeContainer& values = read.GetAttributeContainer();
    ASSERT_TRUE(values.Find("Tag", otherOwnerText));
    EXPECT_EQ(*values.Find("Tag", otherOwnerText), "19");
    EXPECT_FALSE(values.Find("Key", otherOwnerText));
    EXPECT_FALSE(values.Find("Number", otherOwnerText));
    EXPECT_TRUE(values.Find("Key", "somebody else"));
}

TEST_F(ListTest, AReviewCutsItsTextsAndOutlivesWhatItTellsOf) {
    CListReview review(0, featurePlain);
    EXPECT_EQ(review.Save(), ListResult::nameEmpty);
    EXPECT_EQ(review.SetName(nullptr), Result::invalidArgument);
    // The blanks at the end are dropped, which is why "1-900" is refused as a duplicate further
    // down.
    char typed[] = "1-900  ";
    ASSERT_TRUE(review.SetupOrvaAdd(typed, 0, 0, nullptr));
    // Too long a text is cut and not refused: this one to 7 characters, the notes to 4095.
    review.SetAccountNum("123456789");
    review.SetNotes(std::string(5000, 'n'));
    review.SetIncomeAccountId(900);
    // A value below zero has to come back from the file as it was.
    review.SetPaymentSchedule(LiabilityPayment::PaymentScheduleType{-1});
    ASSERT_EQ(review.Save(), Result::ok);
    Reopen();

    const CListReview read(review.GetRecNum(), featurePlain);
    EXPECT_STREQ(read.GetAccountNum(), "1234567");
    EXPECT_EQ(read.GetNotes(), std::string(4095, 'n'));
    EXPECT_EQ(read.GetIncomeAccountId(), 900);
    EXPECT_EQ(read.GetPaymentSchedule(), -1);
    EXPECT_FALSE(read.HasDiskData());
    CListReview second(0, featurePlain);
    second.SetName("1-900");
    EXPECT_EQ(second.Save(), ListResult::nameExists);
}

TEST_F(ListTest, AReviewTakesBothLocksOrNeither) {
    CListReview review(Add<CListReview>("First"), featurePlain);
    const int other = Add<CListReview>("Second");
    LockReturnInfoType info;
    {
        // Ben locks just the other review, but that is enough to keep us from locking the list.
        // The refusal must also leave our own review unlocked, though nobody else holds it.
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire(
            {DBMgr::LockKind::write, OvEnumerations::EL_LIST_REVIEW, other}, nullptr));
        EXPECT_FALSE(review.AcquireLocks4BothListReviewElementAndList(&info));
        EXPECT_FALSE(review.IsWriteLocked());
    }
    // Ben's lock has ended with the block, so both locks can be had now.
    ASSERT_TRUE(review.AcquireLocks4BothListReviewElementAndList(&info));
    EXPECT_TRUE(review.IsWriteLocked());
    review.ReleaseLocks4BothListReviewElementAndList();
    EXPECT_FALSE(review.IsWriteLocked());
}
