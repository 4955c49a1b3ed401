// Bill-to and ship-to addresses, and contact persons.
#include "lists/names/contacts.h"
#include "tests/names/names.h"

namespace {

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

}  // namespace

TEST_F(NamesTest, AnAddressIsTakenApart) {
    const struct {
        const char* lines;
        const char* parts;
        ResultCode result;
    } cases[] = {
        {"Acme\n\n12 Elm Ct\nSalem, OR 97301\nUSA", "Acme|12 Elm Ct|Salem|OR|97301|USA",
         Result::ok},
        {"PO Box 12345\nNew York New York 10001-1234",
         "PO Box 12345||New York|New York|10001-1234|", Result::ok},
        {"Halifax, NS B3H 1A1\nCanada", "||Halifax|NS|B3H 1A1|Canada", Result::ok},
        {"10 High St\nGuildford, Surrey GU1 3AA\nUK", "10 High St||Guildford|Surrey|GU1 3AA|UK",
         Result::ok},
        {"10 High St\nLondon\nSW1A 2AA", "10 High St||London||SW1A 2AA|", Result::ok},
        {"Salem, OR", "||Salem|OR||", AddressResult::noZip},
        {"Salem, 97301", "||Salem||97301|", AddressResult::noState},
        {"Acme\n12 Elm Ct", "Acme|12 Elm Ct||||", AddressResult::noPlace},
        {"", "|||||", Result::ok},
    };
    CName name(AddName("Acme"), featurePlain);
    for (const auto& c : cases) {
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
    EXPECT_EQ(name.SetWholeAddr("1\n2\n3\n4\n5\n6"), ListResult::textTooLong);
    EXPECT_EQ(name.SetWholeAddr(std::string(42, 'x').c_str()), ListResult::textTooLong);
    name.SetWholeAddr("Acme Corp\r\n\r\n12 Main St\r\nSalem, OR 97301");
    char joined[210];
    name.MergeAddress(joined, nullptr, skipNoLine);
    EXPECT_STREQ(joined, "Acme Corp 12 Main St Salem, OR 97301");
    name.MergeAddress(joined, name.GetNameDataPtr(), skipAddressee);
    EXPECT_STREQ(joined, "12 Main St Salem, OR 97301");

    ZipKeyTag key;
    name.AddShipToAddress(MakeAddress("Yard", "Boise, ID 83702"));
    name.ExtractShippingAddrZipCode(&key, true);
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
    EXPECT_EQ(cora.AddShipToAddress(MakeAddress("yard", "")), Result::fail);
    {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(cora.Save()));
    }
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(ShipTos(cora), "Shop Yard* ");

    CName roof(AddName("Roof", NAME_CUSTOMER, cora.GetRecNum()), featureSeparateEdit);
    EXPECT_EQ(ShipTos(roof), "Shop Yard ");
    EXPECT_TRUE(*roof.GetRefDataPtr() == *roof.GetOldEditData()->GetRefDataPtr());
    Address yard = *roof.GetShipToAddress(2);
    yard.SetName("Lot");
    EXPECT_EQ(roof.ModShipToAddress(yard), Result::ok);
    EXPECT_EQ(roof.DeleteShipToAddress(1), Result::ok);
    roof.AddShipToAddressAsDefault(MakeAddress("Site", "Reno, NV 89501"));
    EXPECT_FALSE(*roof.GetRefDataPtr() == *roof.GetOldEditData()->GetRefDataPtr());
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

TEST_F(NamesTest, ContactsAreAddedChangedAndDeleted) {
    const int cora = AddName("Cora");
    CContact contact;
    contact.SetAlternateID(cora);
    contact.SetEntityID(RowcellarContactEditElement::name);
    contact.SetFirstName("Ann");
    contact.SetMiddleName("B");
    contact.SetLastName("Cole");
    for (short place = 0; place < CContact::channels; ++place) {
        contact.SetContactChannelCategoryIDAt(place, 10 + place);
        contact.SetContactChannelCategoryValueAt(place, "value");
    }
    CContactElement contacts;
    ASSERT_EQ(contacts.AddContact(contact), Result::ok);
    const auto load = [&] {
        EXPECT_TRUE(contacts.LoadContactsUsingRecNum(cora, CContactElement::ofCustomer));
        return &contacts.GetContactAt(0);
    };
    CContact change;
    change.SetAbmID(load()->GetAbmID());
    change.SetMiddleName(" ");
    change.SetContactChannelCategoryIDAt(1, 20);
    change.SetContactChannelCategoryValueAt(1, "sixth");
    EXPECT_EQ(contacts.UpdateContact(change), Result::invalidArgument);
    EXPECT_EQ(load()->GetMiddleName(), "B");
    change.SetContactChannelCategoryIDAt(0, 12);
    change.SetContactChannelCategoryValueAt(0, "  ");
    EXPECT_EQ(contacts.UpdateContact(change), Result::ok);
    Reopen();
    const CContact read = *load();
    EXPECT_EQ(read.GetFirstName() + read.GetMiddleName() + read.GetLastName(), "AnnCole");
    EXPECT_EQ(read.GetChannelCategoryIDAt(2), 20);
    EXPECT_EQ(read.GetChannelCategoryValueAt(2), "sixth");
    {
        const FailingCommits failing;
        EXPECT_EQ(contacts.AddContact(contact), Result::fail);
    }
    EXPECT_EQ(contacts.DeleteContact(read), Result::ok);
    EXPECT_EQ(contacts.DeleteContact(read), Result::fail);
    EXPECT_TRUE(load()->GetAbmID().IsEmpty());

    // Those of the lead that the customer was.
    contact.SetAlternateID(77);
    contact.SetEntityID(RowcellarContactEditElement::lead);
    ASSERT_EQ(contacts.AddContact(contact), Result::ok);
    EXPECT_OK(DBContactsInfo::NoteConvertedLead(77, cora));
    EXPECT_EQ(load()->GetFirstName(), "Ann");
}
