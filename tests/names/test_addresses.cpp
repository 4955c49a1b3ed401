// Bill-to and ship-to addresses, and contact persons.
#include <optional>

#include "lists/names/contacts.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "tests/names/names.h"

namespace {

// Checks how addresses are taken apart, stored and shared, and how contacts are kept. The jobs of
// a customer use its list of ship-to addresses, but each name has a default of its own. Many tests
// load two elements for one record, or for a customer and its job, change both, save one after the
// other and compare the stored list with a text. Failing commits, rollbacks, locks and a second
// user come between these steps, since unsaved edits have to survive them without undoing the
// changes of others.
Address MakeAddress(const char* name, const char* place) {
    Address address;
    address.SetName(name);
    address.SetLine(1, place);
    return address;
}

// With a star behind the default.
std::string ShipTos(const CName& name) {
    std::string names;
    for (long number = 1; number <= 9; ++number) {
        const bool isDefault = number == name.GetDefaultShipToAddress();
        if (const Address* address = name.GetShipToAddress(number)) {
            names += address->GetName() + std::string(isDefault ? "* " : " ");
        }
    }
    return names;
}

// Elements for the same customer, or for jobs of it, that change its ship-to addresses.
class SharedAddressesTest : public NamesTest {
  protected:
    using Edit = void (*)(CName& name);

    static void Add(CName& name, const char* text, const char* line = "") {
        Address address;
        address.SetName(text);
        address.SetLine(0, line);
        EXPECT_EQ(name.AddShipToAddress(address), Result::ok);
    }
    static long Find(const CName& name, const char* text) {
        // Numbers start at 1, and 0 means that there is no such address.
        const long number = name.GetShipToIndexFromName(text);
        EXPECT_GT(number, 0) << text;
        return number;
    }
    static void Change(CName& name, const char* text, const char* line) {
        EXPECT_EQ(name.SetShipToAddressAt(Find(name, text), 0, line), Result::ok);
    }
    static void Rename(CName& name, const char* text, const char* newText) {
        long number = Find(name, text);
        EXPECT_TRUE(name.SetShipToNameAt(number, newText, false));
    }
    static void Choose(CName& name, const char* text) {
        EXPECT_EQ(name.SetDefaultShipToAddress(Find(name, text)), Result::ok);
    }
    static void Delete(CName& name, const char* text) {
        EXPECT_EQ(name.DeleteShipToAddress(Find(name, text)), Result::ok);
    }
    // With the default Dock.
    static int AddCustomer(const char* text) {
        // Nearly all expected texts below build on this list: "Dock*: 1 Pier Road, Mill: 2 River
        // Road".
        const auto name = NewName(text);
        Add(*name, "Dock", "1 Pier Road");
        Add(*name, "Mill", "2 River Road");
        Choose(*name, "Dock");
        EXPECT_EQ(name->Save(), Result::ok);
        return name->GetRecNum();
    }
    // What an edit that was overtaken answers once.
    static void Save(CName& name) {
        // noWriteLock says that another element saved first. The element has then taken in the
        // newer state, so the second save must succeed; a second refusal counts as a failure. One
        // retry is enough, since nobody else saves in between.
        ResultCode result = name.Save();
        if (result == ListResult::noWriteLock) result = name.Save();
        EXPECT_EQ(result, Result::ok) << CName::LastFailure();
    }
    static void Post(int recNum) {
        // Writes an internal field through an element of its own, so the record changes without
        // the element under test knowing of it.
        CName posted(recNum, featurePlain);
        posted.InternalSetFirstOpenDate(Today());
        EXPECT_TRUE(posted.WriteToDisk(writeInternalFields));
    }
    static std::string Stored(int recNum) {
        // A fresh copy shows what is stored and not what another element still holds unsaved. The
        // result reads "Dock*: 1 Pier Road, Mill: 2 River Road", in the order of the list, and is
        // empty when there are no addresses.
        const CName name(recNum, featureFreshCopy);
        std::string all;
        auto at = name.GetShipToAddressHead();
        while (const Address* address = name.GetNextShipToAddress(at)) {
            const bool isDefault = address->GetRecNum() == name.GetDefaultShipToAddress();
            all += std::string(all.empty() ? "" : ", ") + address->GetName() +
                   (isDefault ? "*: " : ": ") + address->GetLine(0);
        }
        return all;
    }
};

}  // namespace

TEST_F(NamesTest, AnAddressIsTakenApart) {
    // The parts are two street lines, city, state, zip and country, joined by bars. The line with
    // the place is looked for, not just taken as the last: what comes before it is street and what
    // comes after it is country. In "Salem, OR 97301" over "Attn: Ann Lee, MD" the zip decides,
    // although the second line also looks like a city and a state. Without a zip or a state the
    // other parts are still filled in, but the result isn't ok.
    const struct {
        const char* lines;
        const char* parts;
        ResultCode result;
    } cases[] = {
        {"Acme\n\n12 Elm Ct\nSalem, OR 97301\nUSA", "Acme|12 Elm Ct|Salem|OR|97301|USA",
         Result::ok},
        {"PO Box 12345\nNew York, New York 10001-1234",
         "PO Box 12345||New York|New York|10001-1234|", Result::ok},
        {"Halifax, NS B3H 1A1\nCanada", "||Halifax|NS|B3H 1A1|Canada", Result::ok},
        {"1 Elm St\nWashington, D.C. 20001", "1 Elm St||Washington|D.C.|20001|", Result::ok},
        {"1 High St, Flat 2\nYork, North Yorkshire YO1 7HH",
         "1 High St, Flat 2||York|North Yorkshire|YO1 7HH|", Result::ok},
        {"22 High Street\nLondon, W8 5SA", "22 High Street||London||W8 5SA|", Result::ok},
        {"Salem, OR 97301\nAttn: Ann Lee, MD", "||Salem|OR|97301|Attn: Ann Lee, MD", Result::ok},
        {"Salem, OR\nTel. 555-1234", "||Salem|OR||Tel. 555-1234", AddressResult::noZip},
        {"Salem, 97301", "||Salem||97301|", AddressResult::noState},
        // Written in another way, or too long for its part.
        {"1 Elm St, Salem, OR 97301", "1 Elm St, Salem, OR 97301|||||", AddressResult::noPlace},
        {"Goole, East Riding of Yorkshire DN14 5AA",
         "Goole, East Riding of Yorkshire DN14 5AA|||||", AddressResult::noPlace},
        {"Acme\n12 Elm Ct", "Acme|12 Elm Ct||||", AddressResult::noPlace},
        {"Acme\n200 E 15th", "Acme|200 E 15th||||", AddressResult::noPlace},
        {"", "|||||", Result::ok},
    };
    CName name(AddName("Acme"), featurePlain);
    for (const auto& c : cases) {
        // The same name takes each address in turn, so nothing of the one before may remain in the
        // parts.
        ASSERT_EQ(name.SetWholeAddr(c.lines), Result::ok);
        AddressDetailType parts;
        EXPECT_EQ(name.ParseAddr(&parts), c.result == Result::ok) << c.lines;
        EXPECT_EQ(parts.result, c.result) << c.lines;
        EXPECT_EQ(std::string(parts.streets[0]) + "|" + parts.streets[1] + "|" + parts.city + "|" +
                      parts.state + "|" + parts.zip + "|" + parts.country,
                  c.parts);
    }
}

TEST_F(NamesTest, TheBlocksAsAWhole) {
    CName name(AddName("Acme"), featurePlain);
    EXPECT_TRUE(name.AddrIsEmpty() && name.ShipAddrIsEmpty());
    // Six lines are too many for the block, and 42 characters too many for a line. Both are
    // refused, not cut.
    EXPECT_EQ(name.SetWholeAddr("1\n2\n3\n4\n5\n6"), ListResult::textTooLong);
    EXPECT_EQ(name.SetWholeAddr(std::string(42, 'x').c_str()), ListResult::textTooLong);
    name.SetWholeAddr("Acme Corp\r\n\r\n12 Main St\r\nSalem, OR 97301");
    char joined[210];
    // The empty line in the middle leaves no double blank. With skipAddressee the first line,
    // which begins with the name, is left out.
    name.MergeAddress(joined, nullptr, skipNoLine);
    EXPECT_STREQ(joined, "Acme Corp 12 Main St Salem, OR 97301");
    name.MergeAddress(joined, name.GetNameDataPtr(), skipAddressee);
    EXPECT_STREQ(joined, "12 Main St Salem, OR 97301");

    ZipKeyTag key;
    name.AddShipToAddress(MakeAddress("Yard", "Boise, ID 83702"));
    name.ExtractShippingAddrZipCode(&key, true);
    // Without a default the bill-to block serves as the shipping address, even though a ship-to
    // address exists.
    EXPECT_STREQ(key.zip, "97301 ") << "there is no default";
    EXPECT_EQ(name.GetShippingAddress(), name.GetWholeAddr());
    name.SetDefaultShipToAddress(1);
    name.ExtractShippingAddrZipCode(&key, false);
    EXPECT_STREQ(key.zip, "83702");
    EXPECT_EQ(name.GetShippingAddress(), "\r\nBoise, ID 83702");
}

TEST_F(NamesTest, JobsShareTheShipToAddressesOfTheirCustomer) {
    CName cora(0, featurePlain);
    cora.SetName("Cora");
    cora.AddShipToAddress(MakeAddress("Shop", "Salem, OR 97301"));
    cora.AddShipToAddressAsDefault(MakeAddress("Yard", "Boise, ID 83702"));
    // Names of addresses are compared without regard to capitals, so a second yard is refused.
    EXPECT_EQ(cora.AddShipToAddress(MakeAddress("yard", "")), Result::fail);
    {
        const FailingCommits failing;
        // After the failed commit the next save has to store the name with its addresses as if it
        // were the first attempt.
        EXPECT_TRUE(Result::Failed(cora.Save()));
    }
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(ShipTos(cora), "Shop Yard* ");

    CName roof(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featureSeparateEdit);
    // The job sees the addresses of Cora but not her star, since it hasn't chosen a default.
    EXPECT_EQ(ShipTos(roof), "Shop Yard ");
    EXPECT_TRUE(*roof.GetRefDataPtr() == *roof.GetOldEditData()->GetRefDataPtr());
    // A changed copy finds its address by the number in it, so the new name "Lot" replaces "Yard"
    // in its place.
    Address yard = *roof.GetShipToAddress(2);
    yard.SetName("Lot");
    EXPECT_EQ(roof.ModShipToAddress(yard), Result::ok);
    EXPECT_EQ(roof.DeleteShipToAddress(1), Result::ok);
    roof.AddShipToAddressAsDefault(MakeAddress("Site", "Reno, NV 89501"));
    EXPECT_FALSE(*roof.GetRefDataPtr() == *roof.GetOldEditData()->GetRefDataPtr());
    // The edit of the job is its own until it is saved. Then Cora sees it as well, and her default
    // stays with the same address under its new name.
    EXPECT_EQ(ShipTos(cora), "Shop Yard* ");
    ASSERT_EQ(roof.Save(), Result::ok);
    EXPECT_EQ(ShipTos(cora), "Lot* Site ");

    Reopen();
    EXPECT_EQ(ShipTos(CName(roof.GetRecNum(), featurePlain)), "Lot Site* ");
    DBMgr::Statement cities =
        Db().Prepare("SELECT group_concat(city) FROM ship_to_addresses WHERE expired = 0");
    ASSERT_TRUE(cities.Next());
    EXPECT_EQ(cities.GetText(0), "Boise,Reno");
}

TEST_F(SharedAddressesTest, EachElementSavesOnlyWhatItHasChanged) {
    // Each case runs four times: with nothing around it, with a write lock held by mine, after a
    // rolled back save of mine, and with both saves inside one transaction. The stored result has
    // to be the same each time.
    enum Way { plain, underOneLock, afterARollback, inOneTransaction };
    // Both elements start from the same list. Mine is edited first but saved last, so its save has
    // to add its own changes to those of theirs. Where both touch one field, the later save wins;
    // what mine hasn't touched stays as theirs left it.
    const struct {
        const char* what;
        Edit theirs, mine;
        const char* stored;
    } cases[] = {
        {"a new default and a change", [](CName& name) { Choose(name, "Mill"); },
         [](CName& name) { Change(name, "Dock", "9 Pier Road"); },
         "Dock: 9 Pier Road, Mill*: 2 River Road"},
        {"a change and a new default", [](CName& name) { Change(name, "Dock", "9 Pier Road"); },
         [](CName& name) { Choose(name, "Mill"); }, "Dock: 9 Pier Road, Mill*: 2 River Road"},
        {"two new ones", [](CName& name) { Add(name, "Yard", "3"); },
         [](CName& name) { Add(name, "Shop", "4"); },
         "Dock*: 1 Pier Road, Mill: 2 River Road, Yard: 3, Shop: 4"},
        {"two new ones of one name", [](CName& name) { Add(name, "Yard", "3"); },
         [](CName& name) {
             // The name is free when mine adds it, but taken by the time it saves. The later one
             // then becomes "yard 2" and keeps the default.
             Add(name, "yard", "4");
             Choose(name, "yard");
         },
         "Dock: 1 Pier Road, Mill: 2 River Road, Yard: 3, yard 2*: 4"},
        {"a new one and another with its new name", [](CName& name) { Add(name, "Pier", "3"); },
         [](CName& name) { Rename(name, "Dock", "PIER"); },
         "PIER 2*: 1 Pier Road, Mill: 2 River Road, Pier: 3"},
        {"a new one and two names that are exchanged", [](CName& name) { Add(name, "Yard", "3"); },
         [](CName& name) {
             // The names are exchanged by way of a third one, because two addresses can't share a
             // name even for a moment. The star follows the address and not the name, so it ends
             // at Mill, which was Dock.
             Rename(name, "Dock", "Pier");
             Rename(name, "Mill", "Dock");
             Rename(name, "Pier", "Mill");
         },
         "Mill*: 1 Pier Road, Dock: 2 River Road, Yard: 3"},
        {"two that are one", [](CName& name) { Add(name, "Yard", "3"); },
         [](CName& name) { Add(name, "Yard", "3"); },
         "Dock*: 1 Pier Road, Mill: 2 River Road, Yard: 3"},
        {"a removal and a change of another", [](CName& name) { Delete(name, "Mill"); },
         [](CName& name) { Change(name, "Dock", "9 Pier Road"); }, "Dock*: 9 Pier Road"},
        {"a removal and a change of the same", [](CName& name) { Delete(name, "Mill"); },
         [](CName& name) { Change(name, "Mill", "9 River Road"); },
         "Dock*: 1 Pier Road, Mill: 9 River Road"},
        {"a change and a removal", [](CName& name) { Change(name, "Dock", "9 Pier Road"); },
         [](CName& name) { Delete(name, "Dock"); }, "Mill: 2 River Road"},
        {"a removal and the choice of the same", [](CName& name) { Delete(name, "Mill"); },
         [](CName& name) { Choose(name, "Mill"); }, "Dock: 1 Pier Road"},
        {"a new name and new capitals", [](CName& name) { Rename(name, "Dock", "Pier"); },
         [](CName& name) { Change(name, "Dock", "1 PIER ROAD"); },
         "Pier*: 1 PIER ROAD, Mill: 2 River Road"},
        {"one in the place of another", [](CName& name) { Change(name, "Mill", "9 River Road"); },
         [](CName& name) {
             // An address that is added under the name of a deleted one is a new one: it comes
             // last in the list and doesn't inherit the default.
             Delete(name, "Dock");
             Add(name, "Dock", "5 Pier Road");
         },
         "Mill: 9 River Road, Dock: 5 Pier Road"},
    };
    for (const auto& c : cases) {
        for (const Way way : {plain, underOneLock, afterARollback, inOneTransaction}) {
            SCOPED_TRACE(testing::Message() << c.what << ", way " << way);
            // Mine has to be loaded before theirs saves, or it would start from the newer state
            // and have nothing to merge.
            CName mine(AddCustomer("Cora"), featurePlain), theirs(mine.GetRecNum(), featurePlain);
            // Optional, so that each way creates just what it needs and can end it at a chosen
            // moment.
            std::optional<ElementWriteLock> lock;
            std::optional<DBMgr::DMTransactionHelper> larger;
            if (way == underOneLock) lock.emplace(mine);
            if (way == afterARollback || way == inOneTransaction) larger.emplace();
            c.mine(mine);
            if (way == afterARollback) {
                // The save succeeds inside the transaction, and a post and another edit follow.
                // Dropping the transaction without a commit then takes the saved rows away again,
                // and mine has to notice that its edit is no longer stored.
                Save(mine);
                Post(mine.GetRecNum());
                EXPECT_EQ(mine.SetTel1("555", {}), Result::ok);
                larger.reset();
            }
            c.theirs(theirs);
            Save(theirs);
            Save(mine);
            // Empty here after a rollback, so the commit concerns the way that keeps both saves in
            // one transaction.
            if (larger) {
                EXPECT_OK(larger->Commit());
            }
            larger.reset();
            lock.reset();
            EXPECT_EQ(Stored(mine.GetRecNum()), c.stored);
            // The next round adds a customer of the same name.
            ASSERT_TRUE(mine.DeleteElement());
        }
    }
}

// Mine writes Dock, the job then changes it to capitals, and mine later saves a change to Mill. If
// mine still took its first change for unsaved, it would put back "5 Pier Road". The write happens
// once under a lock and once in a larger transaction, where it becomes final with the commit.
TEST_F(SharedAddressesTest, SavedChangesAreNotSavedAgainOverThoseOfOthers) {
    for (const bool isLocked : {false, true}) {
        SCOPED_TRACE(isLocked);
        CName mine(AddCustomer("Cora"), featurePlain);
        CName theirs(AddName("Roof", NAME_CUSTOMER, mine.GetRecNum()), featurePlain);
        std::optional<ElementWriteLock> lock;
        std::optional<DBMgr::DMTransactionHelper> larger;
        // The casts to void give both branches one type, as the two emplace calls return different
        // ones.
        isLocked ? void(lock.emplace(mine)) : void(larger.emplace());
        Change(mine, "Dock", "5 Pier Road");
        ASSERT_TRUE(mine.WriteToDisk());
        if (larger) {
            EXPECT_OK(larger->Commit());
        }
        larger.reset();
        Change(theirs, "Dock", "5 PIER ROAD");
        Save(theirs);
        Change(mine, "Mill", "6 River Road");
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 5 PIER ROAD, Mill: 6 River Road");
        lock.reset();
        // The job goes before its customer.
        ASSERT_TRUE(theirs.DeleteElement() && mine.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, ARetrySavesAllThatARollbackHasTakenAway) {
    for (const bool isNew : {false, true}) {
        SCOPED_TRACE(isNew);
        CName mine(isNew ? 0 : AddCustomer("Cora"), featurePlain);
        if (isNew) mine.SetName("Cora");
        {
            // Never committed, so the end of the block rolls back everything saved in it.
            const DBMgr::DMTransactionHelper larger;
            Add(mine, "Yard", "3");
            Save(mine);
            Post(mine.GetRecNum());
            CName theirs(mine.GetRecNum(), featurePlain);
            // Saved by another element and lost with the rollback. The retry of mine must not
            // bring it back, as it was never an edit of mine.
            Add(theirs, "Lost", "0");
            Save(theirs);
            Change(mine, "Yard", "4");
            Choose(mine, "Yard");
            Save(mine);
            Post(mine.GetRecNum());
            Add(mine, "Shop", "5");
        }
        Save(mine);
        // Yard comes back with its last text and as the default, although it was saved in two
        // steps, and Shop with it, which was never saved. For a new name the record itself was
        // lost too, and it has just these two addresses.
        EXPECT_EQ(Stored(mine.GetRecNum()),
                  std::string(isNew ? "" : "Dock: 1 Pier Road, Mill: 2 River Road, ") +
                      "Yard*: 4, Shop: 5");
        ASSERT_TRUE(mine.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, AFailedSaveIsMadeAgainAfterThatOfAnother) {
    for (const NameTypeType type : {NAME_CUSTOMER, NAME_VENDOR}) {
        SCOPED_TRACE(type);
        CName mine(AddName("Cora", type), featurePlain), theirs(mine.GetRecNum(), featurePlain);
        Add(mine, "Dock", "1");
        Choose(mine, "Dock");
        {
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(mine.Save()));
        }
        // Nothing is stored yet, while mine still holds Dock as an unsaved addition that can be
        // changed further.
        EXPECT_EQ(Stored(mine.GetRecNum()), "");
        Change(mine, "Dock", "2");
        Add(theirs, "Mill", "3");
        Save(theirs);
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "2");
        Save(mine);
        // Theirs came first, so Mill leads the list. A customer keeps the chosen Dock as its
        // default, while for a vendor the star ends at the first address.
        EXPECT_EQ(Stored(mine.GetRecNum()),
                  type == NAME_VENDOR ? "Mill*: 3, Dock: 2" : "Mill: 3, Dock*: 2");
        ASSERT_TRUE(mine.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, AChangeFollowsAJobToItsNewCustomer) {
    // Each round moves its job to another customer, so that the second Roof doesn't meet the
    // first.
    const int cora = AddCustomer("Cora"), carl = AddName("Carl"), dan = AddName("Dan");
    for (const bool movesFirst : {false, true}) {
        SCOPED_TRACE(movesFirst);
        CName mine(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
        Choose(mine, "Dock");
        Save(mine);
        CName theirs(mine.GetRecNum(), featurePlain);
        const auto change = [&] {
            Change(mine, "Dock", "9 Pier Road");
            Delete(mine, "Mill");
        };
        // Starts the edit before the job is moved by another element. In the second round the
        // changes to the addresses come after the move, but mine still shows the list of Cora
        // then.
        mine.SetTel1("555-0101");
        if (!movesFirst) change();
        ASSERT_EQ(theirs.SetParent(Named(movesFirst ? dan : carl)), Result::ok);
        Save(theirs);
        if (movesFirst) change();
        Save(mine);
        // The default follows the job as a copy, with the change that mine made. Mill isn't copied
        // because mine deleted it. Cora's own list has to stay whole: the job has left, and its
        // edits no longer concern her.
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 9 Pier Road");
        EXPECT_EQ(Stored(cora), "Dock*: 1 Pier Road, Mill: 2 River Road");
    }
}

TEST_F(SharedAddressesTest, WhatIsNotSavedYetFollowsANameToItsNewCustomer) {
    // A new name and a job take along just what they have added, since the rest belongs to no one
    // or to the former customer. A customer that becomes a job owns its list and brings Dock too.
    // The customers have different names because the cases stay in one company file.
    const struct {
        int recNum;
        const char *customer, *stored;
    } cases[] = {
        {0, "Carl", "Yard*: 3"},
        {AddName("Roof", NAME_CUSTOMER, AddCustomer("Cora")), "Cleo", "Yard*: 3"},
        {AddCustomer("Cole"), "Cyan", "Dock: 1 Pier Road, Yard*: 3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.recNum);
        CName mine(c.recNum, featurePlain);
        if (mine.IsNew()) mine.SetName("Wall");
        // The new name has no Mill to delete.
        if (mine.GetShipToIndexFromName("Mill")) Delete(mine, "Mill");
        Add(mine, "Yard", "3");
        Choose(mine, "Yard");
        ASSERT_EQ(mine.SetParent(Named(AddName(c.customer))), Result::ok);
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), c.stored);
    }
}

TEST_F(SharedAddressesTest, ANameThatGoesBackToItsCustomerLeavesNoCopies) {
    const CName dan = Named(AddCustomer("Dan"));
    {
        CName changed(dan.GetRecNum(), featurePlain);
        Change(changed, "Dock", "7 Elm Road");
        Save(changed);
    }
    const int cora = AddCustomer("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    for (const int recNum : {roof, cora}) {
        CName mine(recNum, featurePlain);
        Choose(mine, "Dock");
        Save(mine);
        // For the job this is Cora, and for Cora herself nobody, so she becomes a customer again.
        const CName parent = Named(mine.GetParent().GetRecNum());
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        // With Dan the default is still the address that was chosen, not his own Dock at 7 Elm
        // Road.
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "1 Pier Road");
        ASSERT_EQ(mine.SetParent(parent), Result::ok);
        Save(mine);
        // Whatever was prepared for Dan is dropped on the way back; a second Dock here would be a
        // copy of it.
        EXPECT_EQ(Stored(recNum), "Dock*: 1 Pier Road, Mill: 2 River Road");
    }
}

TEST_F(SharedAddressesTest, AChoiceOfTheWrongCustomerLeavesNoTrace) {
    const int cora = AddCustomer("Cora"), dan = AddCustomer("Dan"), eve = AddCustomer("Eve");
    {
        CName changed(dan, featurePlain);
        // Dan now has a Dock and a Yard with other texts, while Eve has the plain list. The job
        // meets both kinds of namesakes on its way.
        Change(changed, "Dock", "7 Elm Road");
        Rename(changed, "Mill", "Yard");
        Save(changed);
    }
    for (const int recNum : {0, AddName("Roof", NAME_CUSTOMER, cora)}) {
        SCOPED_TRACE(recNum);
        CName mine(recNum, featurePlain);
        if (recNum == 0) mine.SetName("Shed");
        ASSERT_EQ(mine.SetParent(Named(cora)), Result::ok);
        Add(mine, "Yard", "3");
        Choose(mine, "Yard");
        Rename(mine, "Mill", "Ferry");
        // Nothing is saved between the moves. At each customer the default has to show the text of
        // the new Yard, and the last move leads back to where the edits were made.
        for (const int customer : {dan, eve, cora}) {
            ASSERT_EQ(mine.SetParent(Named(customer)), Result::ok);
            EXPECT_STREQ(mine.GetDefaultShipTo(0), "3");
        }
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Ferry: 2 River Road, Yard*: 3");
        // Gives Cora her first list again for the second round, in which an existing job takes the
        // same way.
        Delete(mine, "Yard");
        Rename(mine, "Ferry", "Mill");
        Save(mine);
    }
}

TEST_F(SharedAddressesTest, WhatWasChangedWithACustomerIsThereAgainWhenAJobComesBack) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddCustomer("Dan"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    // Compared at the end, since nothing that the job did with Dan may be stored once it has left
    // him.
    const std::string ofDan = Stored(dan.GetRecNum());
    for (const bool fails : {false, true}) {
        SCOPED_TRACE(fails);
        Add(mine, "Yard", "3");
        Choose(mine, "Yard");
        Save(mine);
        // These two edits are not saved and belong to Cora. The edits after the move belong to
        // Dan.
        Rename(mine, "Mill", "Ferry");
        Delete(mine, "Dock");
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "3");
        Change(mine, "Dock", "9 Elm Road");
        Choose(mine, "Mill");
        if (fails) {
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(mine.Save()));
        }
        ASSERT_EQ(mine.SetParent(cora), Result::ok);
        // Each customer has its own set of unsaved edits: with Cora the new name and the deletion
        // are there again, and with Dan his changed Dock and the choice of Mill. In the second
        // round a failed save lies in between and may lose neither set.
        EXPECT_EQ(ShipTos(mine), "Ferry Yard* ");
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        // One side is a string, so that the texts are compared and not the pointers.
        EXPECT_EQ(mine.GetDefaultShipTo(0), std::string("2 River Road"));
        EXPECT_EQ(mine.GetShipToAddressAt(Find(mine, "Dock"), 0), std::string("9 Elm Road"));
        ASSERT_EQ(mine.SetParent(cora), Result::ok);
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), "Ferry: 2 River Road, Yard*: 3");
        EXPECT_EQ(Stored(dan.GetRecNum()), ofDan);
        // Turns Ferry and Yard into Mill and Dock with their first texts, so that the second round
        // finds the same names.
        Rename(mine, "Ferry", "Mill");
        Change(mine, "Yard", "1 Pier Road");
        Rename(mine, "Yard", "Dock");
        Save(mine);
    }
}

TEST_F(SharedAddressesTest, TheDefaultThatWasChosenLastFollowsAJobAfterAFailedSave) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan")),
                eve = Named(AddName("Eve"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    Choose(mine, "Mill");
    // The stay with Dan is saved, so he keeps a copy of Mill after the job has gone back.
    for (const CName* customer : {&dan, &cora}) {
        ASSERT_EQ(mine.SetParent(*customer), Result::ok);
        Save(mine);
    }
    CName changed(dan.GetRecNum(), featurePlain);
    // The copy gets another name at Dan, and the job has to recognise it all the same.
    Rename(changed, "Mill", "Ferry");
    Save(changed);
    Choose(mine, "Dock");
    Save(mine);

    Choose(mine, "Mill");
    ASSERT_EQ(mine.SetParent(dan), Result::ok);
    // One address, not two: the renamed copy is taken again instead of making a second one.
    EXPECT_EQ(ShipTos(mine), "Ferry* ");
    {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(mine.Save()));
    }
    ASSERT_EQ(mine.SetParent(eve), Result::ok);
    // Eve gets the address under the name that it has with Cora, not as Ferry.
    EXPECT_EQ(ShipTos(mine), "Mill* ");
    Save(mine);
    // Eve has the address but no star, as the default belongs to the job.
    EXPECT_EQ(Stored(eve.GetRecNum()), "Mill: 2 River Road");
    EXPECT_STREQ(Named(mine.GetRecNum()).GetDefaultShipTo(0), "2 River Road");
}

TEST_F(SharedAddressesTest, ADefaultThatWasGivenUpStaysWithItsCustomer) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    // Nothing is saved here. Each time Dan shows exactly the address chosen last; if the one
    // chosen before were still carried along, a second name would appear.
    for (const char* chosen : {"Mill", "Dock", "Mill"}) {
        Choose(mine, chosen);
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        EXPECT_EQ(ShipTos(mine), chosen + std::string("* "));
        ASSERT_EQ(mine.SetParent(cora), Result::ok);
    }
}

TEST_F(SharedAddressesTest, AJobKeepsItsDefaultWhenOthersMoveItsCustomersMeanwhile) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan")),
                nobody(featurePlain);
    {
        // The job starts two levels below Cora and moves up to her, while East in between leaves
        // her with the list. For the stored job the owner of the addresses changes before its own
        // move is saved.
        CName part(AddName("East", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
        CName mine(AddName("Roof", NAME_CUSTOMER, part.GetRecNum()), featurePlain);
        Choose(mine, "Mill");
        Save(mine);
        ASSERT_EQ(mine.SetParent(cora), Result::ok);
        ASSERT_EQ(part.SetParent(nobody), Result::ok);
        Save(part);
        EXPECT_STREQ(Named(mine.GetRecNum()).GetDefaultShipTo(0), "2 River Road");
        // A name without text can't be saved. The first attempt fails because the job was
        // overtaken and the second because of the text, and neither may cost it the default.
        mine.SetName("");
        // The first time it only learns that it was overtaken.
        for (int time = 0; time < 2; ++time) EXPECT_TRUE(Result::Failed(mine.Save()));
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "2 River Road");
        mine.SetName("Roof");
        {
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(mine.Save()));
        }
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "2 River Road");
        Save(mine);
        // Back in Cora's list the job finds her own Mill again, and no copies have been added.
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Mill*: 2 River Road");
    }
    CName mine(AddName("Wall", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    Choose(mine, "Mill");
    Save(mine);
    ASSERT_EQ(mine.SetParent(dan), Result::ok);
    // Cora herself becomes a job of Dan and brings her addresses along. The waiting job must find
    // its Mill among them instead of adding it once more.
    CName moved(cora.GetRecNum(), featurePlain);
    ASSERT_EQ(moved.SetParent(dan), Result::ok);
    Save(moved);
    Save(mine);
    EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Mill*: 2 River Road");
}

TEST_F(SharedAddressesTest, AJobComesBackToItsFormerAddressByWhateverWay) {
    const auto addCustomer = [](const char* text, const char* place) {
        CName name(AddName(text), featurePlain);
        // Both gates lie at one place and have the same names with each customer. Neither text nor
        // name is enough to find the former address again.
        for (const char* gate : {"Gate A", "Gate B"}) Add(name, gate, place);
        Save(name);
        return Named(name.GetRecNum());
    };
    const CName cora = addCustomer("Cora", "1 Pier Road"), dan = addCustomer("Dan", "7 Elm Road"),
                eve = addCustomer("Eve", "8 Oak Road");
    CName roof(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    Choose(roof, "Gate B");
    Save(roof);
    enum Way { atTheEnd, eachStep, afterFailures };
    for (const Way saved : {atTheEnd, eachStep, afterFailures}) {
        SCOPED_TRACE(saved);
        // Dan comes twice, so the job also meets its own earlier copy. The rounds save at the end,
        // after each move, or fail after each move, and all have to end at Gate B of Cora and not
        // at Gate A, which has the same text.
        for (const CName& customer : {dan, eve, dan, cora}) {
            ASSERT_EQ(roof.SetParent(customer), Result::ok);
            EXPECT_STREQ(roof.GetDefaultShipTo(0), "1 Pier Road");
            if (saved == eachStep) Save(roof);
            if (saved != afterFailures) continue;
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(roof.Save()));
        }
        Save(roof);
        EXPECT_EQ(Stored(roof.GetRecNum()), "Gate A: 1 Pier Road, Gate B*: 1 Pier Road");
    }
    // One that begins like the copy is an address of its own.
    CName changed(dan.GetRecNum(), featurePlain);
    // At Dan the copy bears the name of the job, because Gate B was taken there by an address with
    // another text.
    Address address = *changed.GetShipToAddress(Find(changed, "Roof"));
    address.SetName("Gate C");
    EXPECT_EQ(changed.AddShipToAddress(address), Result::ok);
    Save(changed);
    // There is one copy named Roof in spite of the repeated visits, and Gate C stands beside it as
    // an address that Dan added himself.
    EXPECT_EQ(Stored(dan.GetRecNum()),
              "Gate A: 7 Elm Road, Gate B: 7 Elm Road, Roof: 1 Pier Road, Gate C: 1 Pier Road");
    // So is one that begins like a copy that isn't saved yet.
    ASSERT_EQ(roof.SetParent(addCustomer("Fay", "9 Ash Road")), Result::ok);
    // Gates D and E start as copies of the unsaved default, with whatever marks it carries. They
    // still have to count as additions, so Gate D goes along to Dan even though he already has
    // Roof with the same text.
    address = *roof.GetShipToAddress(roof.GetDefaultShipToAddress());
    Address merged = address;
    merged.SetName("Gate E");
    EXPECT_TRUE(roof.MergeShipTo(merged, false));
    address.SetName("Gate D");
    EXPECT_EQ(roof.AddShipToAddress(address), Result::ok);
    ASSERT_EQ(roof.SetParent(dan), Result::ok);
    EXPECT_GT(roof.GetShipToIndexFromName("Gate D"), 0);
}

TEST_F(SharedAddressesTest, AJobTakesAlongWhatAnotherElementHasChosen) {
    const int cora = AddCustomer("Cora");
    for (const bool hasDefault : {false, true}) {
        for (const bool movesFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << hasDefault << movesFirst);
            CName dan(AddName("Dan"), featurePlain);
            CName mine(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
            if (hasDefault) Choose(mine, "Dock");
            Save(mine);
            CName theirs(mine.GetRecNum(), featurePlain);
            Choose(theirs, "Mill");
            // Mine moves the job and has not touched its default, while theirs chooses Mill with
            // the old customer. Whichever saves first, both the move and the choice have to last,
            // so the job arrives at Dan with 2 River Road.
            ASSERT_EQ(mine.SetParent(dan), Result::ok);
            Save(movesFirst ? mine : theirs);
            Save(movesFirst ? theirs : mine);
            EXPECT_STREQ(Named(mine.GetRecNum()).GetDefaultShipTo(0), "2 River Road");
            ASSERT_TRUE(mine.DeleteElement() && dan.DeleteElement());
        }
    }
}

TEST_F(SharedAddressesTest, AJobTakesAlongWhatOthersHaveChosenAlsoWhenItsFormerDefaultWasChanged) {
    CName mine(AddName("Roof", NAME_CUSTOMER, AddCustomer("Cora")), featurePlain);
    Choose(mine, "Mill");
    Save(mine);
    // The former default now carries an unsaved change of its own, so it has to follow the job
    // even when it is no longer the default.
    Change(mine, "Mill", "9 River Road");
    ASSERT_EQ(mine.SetParent(Named(AddName("Dan"))), Result::ok);
    CName theirs(mine.GetRecNum(), featurePlain);
    Choose(theirs, "Dock");
    Save(theirs);
    Save(mine);
    // The star goes to Dock, the newer choice of the other element, and Mill still arrives with
    // its new text.
    EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 1 Pier Road, Mill: 9 River Road");
}

TEST_F(SharedAddressesTest, AJobTakesAlongItsChangedDefaultWhereTheFormerOneIsToo) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddCustomer("Dan"));
    // The change happens either with Cora or on the way, with Eve. Moving to Cora first is a move
    // to the customer that the job has already.
    for (const CName& changedWith : {cora, Named(AddName("Eve"))}) {
        SCOPED_TRACE(changedWith.GetName());
        CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
        Choose(mine, "Mill");
        Save(mine);
        ASSERT_EQ(mine.SetParent(changedWith), Result::ok);
        Change(mine, "Mill", "9 River Road");
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        // Dan has a Mill with the former text. Matching it would lose the change, so the job has
        // to bring its own version.
        EXPECT_STREQ(mine.GetDefaultShipTo(0), "9 River Road");
        ASSERT_TRUE(mine.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, AChangedCopyThatAJobHasDeletedLeavesTheAddressOfTheOthersAlone) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan")),
                eve = Named(AddName("Eve"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    for (const bool fails : {false, true}) {
        SCOPED_TRACE(fails);
        Choose(mine, "Mill");
        Save(mine);
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        Change(mine, "Mill", "9 River Road");
        // One round saves in vain with Dan and the other moves on to Eve. Either way there is a
        // changed copy that isn't stored, and it is then deleted.
        if (fails) {
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(mine.Save()));
        } else {
            ASSERT_EQ(mine.SetParent(eve), Result::ok);
        }
        Delete(mine, "Mill");
        ASSERT_EQ(mine.SetParent(fails ? eve : dan), Result::ok);
        // The deleted copy must not reappear at the next customer, neither as changed nor as it
        // was with Cora.
        EXPECT_EQ(ShipTos(mine), "");
        ASSERT_EQ(mine.SetParent(cora), Result::ok);
        Save(mine);
        // Deleting the copy doesn't reach the address from which it was made, so Cora's Mill is
        // whole. The job has no default left, and the second round can start from the same list.
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Mill: 2 River Road");
    }
}

TEST_F(SharedAddressesTest, ADefaultThatAJobHasDeletedDoesNotComeBackWithItsFormerCustomer) {
    for (const bool moves : {false, true}) {
        SCOPED_TRACE(moves);
        CName cora(AddCustomer("Cora"), featurePlain), dan(AddName("Dan"), featurePlain);
        CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
        Choose(mine, "Mill");
        Save(mine);
        if (moves) {
            ASSERT_EQ(mine.SetParent(dan), Result::ok);
        }
        Delete(mine, "Mill");
        // Cora moves below Dan and saves first, so the list of the job changes its owner while the
        // deletion is waiting.
        ASSERT_EQ(cora.SetParent(dan), Result::ok);
        Save(cora);
        Save(mine);
        // Mill is in the list that came with Cora, but without a star: the job gave that default
        // up. Cora keeps hers, which was Dock.
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Mill: 2 River Road");
        EXPECT_EQ(Stored(cora.GetRecNum()), "Dock*: 1 Pier Road, Mill: 2 River Road");
        ASSERT_TRUE(mine.DeleteElement() && cora.DeleteElement() && dan.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, AnAddressThatAJobHasDeletedDoesNotComeBackWhenOthersOvertakeIt) {
    CName cora(AddCustomer("Cora"), featurePlain);
    const CName dan = Named(AddName("Dan"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    Choose(mine, "Mill");
    // Each save comes before the next move, so the stay with Dan is stored and the way back to
    // Cora isn't yet. The cast gives both pointers one type, as the list requires.
    for (const CName* customer : {&dan, static_cast<const CName*>(&cora)}) {
        Save(mine);
        ASSERT_EQ(mine.SetParent(*customer), Result::ok);
    }
    Delete(mine, "Mill");
    Change(cora, "Mill", "9 River Road");
    Save(cora);
    Save(mine);
    // Mine deleted Mill, and the new text from the other element doesn't revive it.
    EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road");

    Add(mine, "Yard", "3");
    Save(mine);
    Change(mine, "Yard", "4");
    {
        // The failed save leaves the change of Yard pending. Another element then moves the job to
        // Eve, where Yard has arrived with it by the time mine deletes it. The deletion has to
        // find it there, so that Eve's list ends up empty.
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(mine.Save()));
    }
    CName theirs(mine.GetRecNum(), featurePlain);
    ASSERT_EQ(theirs.SetParent(Named(AddName("Eve"))), Result::ok);
    Save(theirs);
    Delete(mine, "Yard");
    Save(mine);
    EXPECT_EQ(Stored(mine.GetRecNum()), "");
}

TEST_F(SharedAddressesTest, AJobTakesAlongADefaultThatWasGivenUpAndChosenAgain) {
    CName mine(AddName("Roof", NAME_CUSTOMER, AddCustomer("Cora")), featurePlain);
    const DBMgr::DMTransactionHelper larger;
    // Dock is chosen, given up and chosen again, with a save each time but no commit. The job has
    // to carry the last choice and not take Dock for one that was given up. The transaction is
    // rolled back at the end of the test.
    for (const char* text : {"Dock", "Mill", "Dock"}) {
        Choose(mine, text);
        Save(mine);
    }
    ASSERT_EQ(mine.SetParent(Named(AddName("Dan"))), Result::ok);
    EXPECT_STREQ(mine.GetDefaultShipTo(0), "1 Pier Road");
}

TEST_F(SharedAddressesTest, AJobKeepsItsDefaultWhenAnotherUserHoldsUpItsMove) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan"));
    CName mine(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    const int tile = AddName("Tile", NAME_CUSTOMER, mine.GetRecNum());
    Choose(mine, "Mill");
    Save(mine);
    // After the failed move the job goes back to Cora in the first round and on to Dan in the
    // second.
    for (const CName* customer : {&cora, &dan}) {
        ASSERT_EQ(mine.SetParent(dan), Result::ok);
        {
            const OtherUser ben(path);
            // The lock is on a job below the one that moves, and it is enough to make the save
            // fail. It ends with the block, so the next save can go through.
            ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, tile}, nullptr));
            EXPECT_TRUE(Result::Failed(mine.Save()));
        }
        ASSERT_EQ(mine.SetParent(*customer), Result::ok);
        Save(mine);
        EXPECT_STREQ(Named(mine.GetRecNum()).GetDefaultShipTo(0), "2 River Road");
    }
}

TEST_F(SharedAddressesTest, ACustomerThatBecomesAJobTakesAlongWhatItsJobsHaveAdded) {
    CName mine(AddCustomer("Cora"), featurePlain);
    CName roof(AddName("Roof", NAME_CUSTOMER, mine.GetRecNum()), featurePlain);
    ASSERT_EQ(mine.SetParent(Named(AddName("Dan"))), Result::ok);
    // Roof still belongs to the list of Cora and saves while her own move is waiting. Her save has
    // to take the addresses as they are by then, or Yard would stay behind.
    Add(roof, "Yard", "3");
    Save(roof);
    Save(mine);
    EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 1 Pier Road, Mill: 2 River Road, Yard: 3");
}

TEST_F(SharedAddressesTest, ACustomerThatBecomesAJobMayChooseWhatItsJobsHaveChanged) {
    CName mine(AddCustomer("Cora"), featurePlain);
    CName roof(AddName("Roof", NAME_CUSTOMER, mine.GetRecNum()), featurePlain);
    ASSERT_EQ(mine.SetParent(Named(AddName("Dan"))), Result::ok);
    // The choice is made with Dan and the change in the old list. Both concern the same address,
    // so Mill arrives as the default and with the new text.
    Choose(mine, "Mill");
    Change(roof, "Mill", "9 River Road");
    Save(roof);
    Save(mine);
    EXPECT_EQ(Stored(mine.GetRecNum()), "Dock: 1 Pier Road, Mill*: 9 River Road");
}

TEST_F(SharedAddressesTest, TheJobsOfACustomerThatBecomesOneFollowToItsChangedAddresses) {
    CName mine(AddCustomer("Cora"), featurePlain);
    CName roof(AddName("Roof", NAME_CUSTOMER, mine.GetRecNum()), featurePlain);
    Choose(roof, "Mill");
    Save(roof);
    // The change and the move go into one save. Roof has stored Mill as its default, and that has
    // to lead to the changed address in the new list instead of to nothing or to the former text.
    Change(mine, "Mill", "9 River Road");
    ASSERT_EQ(mine.SetParent(Named(AddName("Dan"))), Result::ok);
    Save(mine);
    EXPECT_EQ(Stored(roof.GetRecNum()), "Dock: 1 Pier Road, Mill*: 9 River Road");
}

TEST_F(SharedAddressesTest, TheJobsOfANameThatMovesFollowToAnAddressThatIsRenamedThere) {
    for (const bool isJob : {false, true}) {
        for (const bool renamesFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << isJob << renamesFirst);
            // 0 to 3, one number for each round, since the customers stay in the company file.
            const std::string which = std::to_string(2 * isJob + renamesFirst);
            const int cora = AddCustomer(("Cora" + which).c_str()),
                      dan = AddCustomer(("Dan" + which).c_str());
            CName mine(isJob ? AddName("Roof", NAME_CUSTOMER, cora) : cora, featurePlain);
            CName tile(AddName("Tile", NAME_CUSTOMER, mine.GetRecNum()), featurePlain);
            for (CName* name : {&mine, &tile}) {
                Choose(*name, "Mill");
                Save(*name);
            }
            if (renamesFirst) Rename(mine, "Mill", "Lot");
            ASSERT_EQ(mine.SetParent(Named(dan)), Result::ok);
            if (!renamesFirst) Rename(mine, "Mill", "Lot");
            Save(mine);
            // Dan has a Mill with the same text. A rename made with the former customer stays
            // there, and the job uses Dan's Mill. A rename made after the move changes Dan's own
            // address to Lot. Tile, one level below, has to follow to the same address in both
            // cases.
            const char* all = renamesFirst ? "Dock: 1 Pier Road, Mill*: 2 River Road"
                                           : "Dock: 1 Pier Road, Lot*: 2 River Road";
            EXPECT_EQ(Stored(mine.GetRecNum()), all);
            EXPECT_EQ(Stored(tile.GetRecNum()), all);
        }
    }
}

TEST_F(SharedAddressesTest, TheJobsOfAJobThatMovesKeepWhatItHasChangedOrDeletedOnItsWay) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan"));
    const auto addJob = [&](const char* text, int parent, const char* address) {
        CName job(AddName(text, NAME_CUSTOMER, parent), featurePlain);
        Choose(job, address);
        Save(job);
        return job.GetRecNum();
    };
    // Dan has a copy already.
    CName wall(addJob("Wall", cora.GetRecNum(), "Mill"), featurePlain);
    ASSERT_EQ(wall.SetParent(dan), Result::ok);
    Save(wall);

    // Roof has Dock as its default, while the two jobs below it have chosen one address each.
    CName roof(addJob("Roof", cora.GetRecNum(), "Dock"), featurePlain);
    const int tile = addJob("Tile", roof.GetRecNum(), "Mill"),
              beam = addJob("Beam", roof.GetRecNum(), "Dock");
    Change(roof, "Mill", "9 River Road");
    ASSERT_EQ(roof.SetParent(dan), Result::ok);
    Delete(roof, "Dock");
    Save(roof);
    // Roof deleted Dock on the way and has no default, but Beam still needs that address, so it
    // comes along for Beam. Tile finds Mill with the text that Roof gave it.
    EXPECT_EQ(Stored(roof.GetRecNum()), "Mill: 9 River Road, Dock: 1 Pier Road");
    EXPECT_EQ(Stored(tile), "Mill*: 9 River Road, Dock: 1 Pier Road");
    EXPECT_EQ(Stored(beam), "Mill: 9 River Road, Dock*: 1 Pier Road");
}

TEST_F(SharedAddressesTest, AddressesOfOtherNamesStayWithAJobOnItsWay) {
    const CName cora = Named(AddCustomer("Cora")), dan = Named(AddName("Dan"));
    CName roof(AddName("Roof", NAME_CUSTOMER, AddName("Eve")), featurePlain);
    // The job gets copies of addresses that belong to a customer it was never with. They count as
    // additions of its own and have to follow it from Eve to Dan.
    EXPECT_EQ(roof.AddShipToAddress(*cora.GetShipToAddress(Find(cora, "Dock"))), Result::ok);
    Address mill = *cora.GetShipToAddress(Find(cora, "Mill"));
    EXPECT_TRUE(roof.MergeShipTo(mill, false));
    // Merging keeps the id of the source, so the id alone doesn't show where an address was added.
    EXPECT_STREQ(mill.GetAbmId(), cora.GetShipToAddress(Find(cora, "Mill"))->GetAbmId());
    ASSERT_EQ(roof.SetParent(dan), Result::ok);
    Save(roof);
    EXPECT_EQ(Stored(dan.GetRecNum()), "Dock: 1 Pier Road, Mill: 2 River Road");

    // Another job copies them before that one is saved.
    CName wall(AddName("Wall", NAME_CUSTOMER, cora.GetRecNum()), featurePlain);
    Choose(wall, "Dock");
    Save(wall);
    const CName fay = Named(AddName("Fay"));
    CName moved(wall.GetRecNum(), featurePlain);
    // This move is never saved. Shed copies an address that exists just in the unsaved list, and
    // it has to store it by itself, default included.
    ASSERT_EQ(moved.SetParent(fay), Result::ok);
    CName copy(AddName("Shed", NAME_CUSTOMER, fay.GetRecNum()), featurePlain);
    copy.CopyShipToAddresses(moved);
    Save(copy);
    EXPECT_EQ(Stored(copy.GetRecNum()), "Dock*: 1 Pier Road");
}

TEST_F(SharedAddressesTest, NewAddressesAtOnePlaceAllFollowAJob) {
    const CName dan = Named(AddName("Dan")), cora = Named(AddCustomer("Cora"));
    for (const int recNum : {0, AddName("Roof", NAME_CUSTOMER, cora.GetRecNum())}) {
        CName job(recNum, featurePlain);
        if (recNum == 0) job.SetName("Shed");
        ASSERT_EQ(job.SetParent(cora), Result::ok);
        // The gates share their text with each other and with Cora's Dock, so equal text must not
        // make them one address.
        Add(job, "Gate A", "1 Pier Road");
        Add(job, "Gate B", "1 Pier Road");
        ASSERT_EQ(job.SetParent(dan), Result::ok);
        // Dan had none, so the two are exactly the gates.
        EXPECT_EQ(job.GetShipToAddressCount(), 2);
        EXPECT_GT(job.GetShipToIndexFromName("Gate B"), 0);
    }
}

TEST_F(SharedAddressesTest, WhatIsNotToBeWrittenDoesNotComeWithALaterSave) {
    const Edit edits[] = {
        [](CName& name) { Add(name, "Yard"); },
        [](CName& name) { Change(name, "Dock", "9 Pier Road"); },
        [](CName& name) { Choose(name, "Mill"); },
        [](CName& name) { EXPECT_EQ(name.DeleteAllShipToAddresses(), Result::ok); },
    };
    for (const Edit edit : edits) {
        CName mine(AddCustomer("Cora"), featurePlain);
        edit(mine);
        // Gives up the pending edits of the addresses for good: the next save leaves the stored
        // list alone, and the later one writes Shop without bringing the old edit along. The edits
        // cover an addition, a change, a choice and the deletion of the whole list.
        EXPECT_EQ(mine.SetUpdateShipToAddresses(false), Result::ok);
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 1 Pier Road, Mill: 2 River Road");
        Add(mine, "Shop", "4");
        Save(mine);
        EXPECT_EQ(Stored(mine.GetRecNum()), "Dock*: 1 Pier Road, Mill: 2 River Road, Shop: 4");
        ASSERT_TRUE(mine.DeleteElement());
    }
}

TEST_F(SharedAddressesTest, AllAreDeletedWithTheNextSave) {
    CName mine(AddCustomer("Cora"), featurePlain);
    EXPECT_EQ(mine.DeleteAllShipToAddresses(), Result::ok);
    Save(mine);
    EXPECT_EQ(Stored(mine.GetRecNum()), "");
}

TEST_F(SharedAddressesTest, ASaveOfSomethingElseLeavesTheAddressesThatWereRead) {
    CName mine(AddCustomer("Cora"), featurePlain);
    const Address* dock = mine.GetShipToAddress(1);
    mine.SetTel1("555-0101");
    Save(mine);
    EXPECT_EQ(mine.GetShipToAddressCount(), 2);
    // The very same object, not one like it: a save that doesn't concern addresses must not load
    // the list again, or pointers that callers hold would go stale.
    EXPECT_EQ(mine.GetShipToAddress(1), dock);
}

TEST_F(SharedAddressesTest, ANewJobMayChooseTheDefaultOfItsParent) {
    CName roof(0, featurePlain);
    ASSERT_EQ(roof.SetParent(Named(AddCustomer("Cora"))), Result::ok);
    ASSERT_EQ(roof.InitializeListData(), Result::ok);
    // A new job takes the list of its parent but not the parent's default, even after its data was
    // filled in.
    EXPECT_EQ(roof.GetDefaultShipToAddress(), 0);
    roof.SetName("Roof");
    Choose(roof, "Dock");
    Save(roof);
    EXPECT_EQ(Stored(roof.GetRecNum()), "Dock*: 1 Pier Road, Mill: 2 River Road");
}

TEST_F(SharedAddressesTest, TwoUsersChangeThemThroughTwoJobs) {
    const int cora = AddCustomer("Cora");
    CName roof(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
    const int wall = AddName("Wall", NAME_CUSTOMER, cora);
    Add(roof, "Yard", "3");
    // The edit is unsaved when the other user writes, so the save below has to merge with rows
    // that came over another connection.
    Choose(roof, "Yard");
    {
        const OtherUser ben(path);
        // Writes straight into the tables, without an element. The subquery supplies the name_id
        // of an existing address, and with one customer in the table that is Cora. The change
        // number of Wall is raised above the highest so far.
        EXPECT_OK(ben.database->Execute(
            "INSERT INTO ship_to_addresses (id, name_id, added, change, name, line_1, line_2,"
            " line_3, line_4, line_5, city, state, postal_code, country) SELECT 'ben', name_id, 99,"
            " 99, 'Shop', '4', '', '', '', '', '', '', '', '' FROM ship_to_addresses LIMIT 1;"
            "UPDATE names SET default_ship_to = 'ben', change = (SELECT MAX(change) + 1 FROM names)"
            " WHERE recnum = " +
            std::to_string(wall)));
    }
    Save(roof);
    // Both new addresses are there, and each job has kept the default chosen for it: Yard by this
    // program and Shop by the other user.
    EXPECT_EQ(Stored(roof.GetRecNum()), "Dock: 1 Pier Road, Mill: 2 River Road, Shop: 4, Yard*: 3");
    EXPECT_EQ(Stored(wall), "Dock: 1 Pier Road, Mill: 2 River Road, Shop*: 4, Yard: 3");
}

TEST_F(SharedAddressesTest, AnEditOfOneThatAnotherUserHasChangedIsRefusedOnce) {
    const int cora = AddCustomer("Cora");
    CName roof(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
    // Copied before any edit, so that the refusal is tried on an element that was loaded and on
    // one that was copied.
    CName copy(roof);
    const OtherUser ben(path);
    const auto readDock = [](const CName& name) {
        Address dock = *name.GetShipToAddress(1);
        dock.SetLine(1, "Gate 2");
        return dock;
    };
    for (CName* name : {&roof, &copy}) {
        // Read before the other user writes, so the address carries an outdated state into
        // ModShipToAddress. That call still succeeds; the save refuses once and accepts the second
        // time.
        const Address dock = readDock(*name);
        EXPECT_OK(ben.database->Execute(
            "UPDATE ship_to_addresses SET line_1 = line_1 || 'b', writer = 99,"
            " change = (SELECT MAX(change) + 1 FROM ship_to_addresses) WHERE name = 'Dock'"));
        EXPECT_EQ(name->ModShipToAddress(dock), Result::ok);
        EXPECT_EQ(name->Save(), ListResult::noWriteLock);
        EXPECT_EQ(name->Save(), Result::ok);
    }
    // This program's own changes are no news.
    CName job(roof.GetRecNum(), featurePlain), customer(cora, featurePlain);
    // Here the save in between comes from another element of the same program, and the job may
    // save at the first attempt.
    const Address dock = readDock(job);
    Add(customer, "Yard", "3");
    Save(customer);
    EXPECT_EQ(job.ModShipToAddress(dock), Result::ok);
    EXPECT_EQ(job.Save(), Result::ok);
}

TEST_F(NamesTest, ContactsAreAddedChangedAndDeleted) {
    const int cora = AddName("Cora");
    CContact contact;
    contact.SetAlternateID(cora);
    contact.SetEntityID(RowcellarContactEditElement::name);
    contact.SetFirstName("Ann");
    contact.SetMiddleName("B");
    contact.SetLastName("Cole");
    // Fills every channel, with the categories 10, 11, 12 and so on, so that there is no room for
    // another.
    for (short place = 0; place < CContact::channels; ++place) {
        contact.SetContactChannelCategoryIDAt(place, 10 + place);
        contact.SetContactChannelCategoryValueAt(place, "value");
    }
    CContactElement contacts;
    ASSERT_EQ(contacts.AddContact(contact), Result::ok);
    // Loads again each time, so the checks see what is stored. The pointer leads into the loaded
    // contacts, which is why a contact that is needed longer is copied.
    const auto load = [&] {
        EXPECT_TRUE(contacts.LoadContactsUsingRecNum(cora, CContactElement::ofCustomer));
        return &contacts.GetContactAt(0);
    };
    CContact change;
    // An update names its contact by the id and holds just what is to change; a blank text clears
    // a field.
    change.SetAbmID(load()->GetAbmID());
    change.SetMiddleName(" ");
    change.SetContactChannelCategoryIDAt(1, 20);
    change.SetContactChannelCategoryValueAt(1, "sixth");
    // Category 20 finds no free channel. The update is refused as a whole, so the middle name
    // stays "B".
    EXPECT_EQ(contacts.UpdateContact(change), Result::invalidArgument);
    EXPECT_EQ(load()->GetMiddleName(), "B");
    // A blank value removes category 12. Its channel, at place 2, becomes free and takes category
    // 20 in the same update.
    change.SetContactChannelCategoryIDAt(0, 12);
    change.SetContactChannelCategoryValueAt(0, "  ");
    EXPECT_EQ(contacts.UpdateContact(change), Result::ok);
    Reopen();
    const CContact read = *load();
    // The middle name is empty now, while the names that the update didn't mention are unchanged.
    EXPECT_EQ(read.GetFirstName() + read.GetMiddleName() + read.GetLastName(), "AnnCole");
    EXPECT_EQ(read.GetChannelCategoryIDAt(2), 20);
    EXPECT_EQ(read.GetChannelCategoryValueAt(2), "sixth");
    {
        const FailingCommits failing;
        EXPECT_EQ(contacts.AddContact(contact), Result::fail);
    }
    EXPECT_EQ(contacts.DeleteContact(read), Result::ok);
    // The contact is gone already, so a second deletion reports a failure.
    EXPECT_EQ(contacts.DeleteContact(read), Result::fail);
    // Loading for a customer without contacts succeeds and leaves an empty contact at place 0.
    EXPECT_TRUE(load()->GetAbmID().IsEmpty());

    // Those of the lead that the customer was.
    contact.SetAlternateID(77);
    contact.SetEntityID(RowcellarContactEditElement::lead);
    ASSERT_EQ(contacts.AddContact(contact), Result::ok);
    // The contact stays stored under lead 77. Once the conversion is noted, loading by the
    // customer finds it too.
    EXPECT_OK(DBContactsInfo::NoteConvertedLead(77, cora));
    EXPECT_EQ(load()->GetFirstName(), "Ann");
}
