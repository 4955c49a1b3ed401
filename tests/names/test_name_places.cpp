// Moving names, taking their changes back, purging them, and those of older files.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/contacts.h"
#include "lists/names/el_name_list.h"
#include "lists/names/el_name_upgrades.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/aliases.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/entrymill/links.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/undo.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/tax_table.h"
#include "tests/names/names.h"

namespace {

class NamePlacesTest : public NamesTest {
  protected:
    static CName Named(int recNum) { return CName(recNum, featurePlain); }
    // Undoing a deletion may bring a name back under another record number, so the tests find such
    // a name by its text, with the customer in front for a job.
    static CName Named(const char* text) {
        return Named(EdListStringToItem(GetNameListPtr(), text, 0, searchExact));
    }
    static std::string FullName(int recNum) { return EdListGetFullName(Named(recNum)); }
    // Each call loads the name anew and saves it once, so changes made in one call reach the file
    // together.
    static void Change(int recNum, const std::function<void(CName&)>& change) {
        CName name = Named(recNum);
        change(name);
        EXPECT_EQ(name.Save(), Result::ok);
    }
    bool Move(int recNum, int parent) { return EdListDoMove(list, customerView, recNum, parent); }
    bool Delete(int recNum) {
        CName name = Named(recNum);
        return EdListDoDelete(list, name.GetView(), &name, false, deleteNow);
    }
    static void Store(int version, int recNum, StoredName& record) {
        // An older record is the present struct, packed by the layout of its version. The buffer
        // starts as large as the record, and CompressBuffer returns how many bytes it has used;
        // only those are stored. It runs before resize, as its result is the argument.
        const std::vector<OVDataDict> layout = GetStoredNameLayout(version);
        std::vector<std::byte> bytes(sizeof record);
        bytes.resize(
            CompressedRecordBuffer(nullptr, &record, {layout.data(), sizeof record}, sizeof record)
                .CompressBuffer(bytes.data(), sizeof record));
        DBMgr::Statement insert = Db().Prepare("INSERT INTO old_records VALUES (2, ?, ?)");
        insert.Bind(1, std::int64_t{recNum});
        insert.BindBytes(2, bytes);
        EXPECT_OK(insert.Run());
    }
    static StoredName Old(const char* text, NameTypeType type) {
        StoredName record;
        StoreText(record.name.name, text);
        record.name.type = type;
        return record;
    }

    EdListTag* const list = GetNameListPtr();
};

TEST_F(NamePlacesTest, SaysWhyANameStaysWhereItIs) {
    // Twin is a job called Vic like the vendor, which works while it lies below Cora; at the top
    // level the two names would clash.
    const int cora = AddName("Cora"), dan = AddName("Dan"), busy = AddName("Busy"),
              vic = AddName("Vic", NAME_VENDOR), twin = AddName("Vic", NAME_CUSTOMER, cora),
              roof = AddName("Roof", NAME_CUSTOMER, cora),
              tile = AddName("Tile", NAME_CUSTOMER, roof);
    int deep = dan;
    for (const char* job : {"A", "B", "C"}) deep = AddName(job, NAME_CUSTOMER, deep);
    // Job data on Busy forbids jobs below it, and the dependency count on Tile binds that job to
    // its root, Cora.
    Change(busy, [](CName& name) { name.SetJobDescription("Kitchen"); });
    Change(tile, [](CName& name) { name.InternalSetRootDependencyCount(1); });

    const auto refuses = [&](bool moved, const char* reason) {
        // The move is an argument and has run before this body starts, so LastMessage is the one
        // it has left.
        EXPECT_FALSE(moved) << reason;
        EXPECT_NE(LastMessage().find(reason), std::string::npos) << LastMessage();
    };
    CName vendor = Named(vic), customer = Named(cora), job = Named(roof), bottom = Named(deep);
    refuses(NameValidateMove(0, &vendor, &customer, nullptr),
            "vendor can't be moved among the customers");
    refuses(NameValidateSubLevel(&vendor, &customer, 0, 1), "vendors can't lie below each other");
    // Dan:A:B:C is at level 3. Roof alone would fit below it at level 4, but it brings Tile along,
    // which would land at level 5, and four is the limit.
    refuses(NameValidateSubLevel(&job, &bottom, 0, 4), "can't be nested any deeper");
    refuses(EdListDoOutdent(list, customerView, twin), "already in the Vendor list");
    refuses(Move(twin, 0), "already in the Vendor list");
    refuses(Move(twin, busy), "has the data of a job");
    refuses(Move(tile, dan), "bind it to Cora");
    refuses(Move(roof, dan), "bind one of its jobs to Cora");
    // Tile stays below Cora here, so what binds it to her doesn't stand in the way: only a change
    // of root is refused.
    EXPECT_TRUE(Move(roof, twin));
    EXPECT_EQ(FullName(tile), "Cora:Vic:Roof:Tile");
}

TEST_F(NamePlacesTest, AJobStaysWithTheCustomerWhoHasPaidItsInvoice) {
    const int cora = AddName("Cora"), carl = AddName("Carl"),
              roof = AddName("Roof", NAME_CUSTOMER, cora),
              shed = AddName("Shed", NAME_CUSTOMER, cora);
    // The name belongs to the first line of a transaction, not to the master. So the master is
    // written first, then this line is read back, given the name and written on its own.
    const auto enter = [](TViewType view, int name) {
        MasterType master;
        master.SetViewType(view);
        EXPECT_TRUE(master.Write());
        TargType header;
        EXPECT_TRUE(header.Read(master.GetLines()[0]));
        header.SetName(Named(name));
        EXPECT_NE(header.Write(), 0);
        return master.GetRecNum();
    };
    TransactionLink link;
    link.transaction = enter(TVIEW_INVOICE, roof);
    link.linkedTransaction = enter(TVIEW_PAYMENT, cora);
    ASSERT_OK(link.Save());
    EXPECT_FALSE(Move(roof, carl));
    EXPECT_NE(LastMessage().find("bind it to Cora"), std::string::npos) << LastMessage();
    // Saving a name with a new parent must apply the same rule as the move. The same object is
    // then saved with a parent below Cora, which is allowed as the root stays.
    CName moved = Named(roof);
    moved.SetParent(Named(carl));
    EXPECT_EQ(moved.Save(), NameResult::dependsOnRoot);
    moved.SetParent(Named(shed));
    EXPECT_EQ(moved.Save(), Result::ok);
    EXPECT_EQ(FullName(roof), "Cora:Shed:Roof");
    // Roof first goes out of Shed, since Shed would otherwise take it along and be bound to Cora
    // too.
    ASSERT_TRUE(Move(roof, cora));
    EXPECT_TRUE(Move(shed, carl));
    ASSERT_OK(link.Delete());
    EXPECT_TRUE(Move(roof, carl));
}

TEST_F(NamePlacesTest, AJobMergesWithOneOfItsNameInItsCurrency) {
    const auto [home, foreign] = UseCurrencies();
    const int cora = AddName("Cora"), dan = AddName("Dan"), fay = AddName("Fay");
    Change(fay, [&](CName& name) { name.SetCurrency(foreign); });
    const int roof = AddName("Roof", NAME_CUSTOMER, cora);
    // At first Fay has no job of that name, and the message is about the currency of the customer.
    // Once she has a Roof too, the move would be a merge, and the message speaks of both
    // currencies.
    EXPECT_FALSE(Move(roof, fay));
    EXPECT_EQ(LastMessage(), "A job must have the currency of its customer.");
    AddName("Roof", NAME_CUSTOMER, fay);
    EXPECT_FALSE(Move(roof, fay));
    EXPECT_TRUE(LastMessage().ends_with("their currencies differ."));
    AddName("Roof", NAME_CUSTOMER, dan);
    // Dan's Roof has the same currency, so the person is asked and agrees; afterwards one Roof is
    // left below Dan and none below Cora.
    person.clicks = {"&Yes"};
    EXPECT_TRUE(Move(roof, dan));
    EXPECT_EQ(Names(list), "Cora Dan Roof Fay Roof");
}

TEST_F(NamePlacesTest, AMoveIsTakenBackWithTheShipToAddress) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora),
              dan = AddName("Dan");
    // Both customers call an address alike.
    for (const auto& [recNum, line] : {std::pair{roof, "1 Dock Rd"}, {dan, "2 Elm St"}}) {
        Change(recNum, [&](CName& name) {
            long number = -1;
            name.SetShipToNameAt(number, "Yard", true);
            name.SetShipToAddressAt(number, 0, line);
        });
    }
    ASSERT_TRUE(Move(roof, dan));
    // Dan has a Yard of his own with another line. The job must keep pointing to 1 Dock Rd and not
    // to the address that merely has the same name.
    EXPECT_STREQ(Named(roof).GetDefaultShipTo(0), "1 Dock Rd");
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(LastMessage(), "");
    const CName job = Named(roof);
    EXPECT_EQ(FullName(roof), "Cora:Roof");
    EXPECT_EQ(job.GetParentRootRecNum(), cora);
    EXPECT_STREQ(job.GetShipToNameAt(job.GetDefaultShipToAddress()), "Yard");
    // The count of 1 shows that the way there and back has left no second Yard.
    EXPECT_EQ(job.GetShipToAddressCount(), 1);
}

TEST_F(NamePlacesTest, AJobThatBecomesACustomerKeepsWhatHeldForIt) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora),
              shed = AddName("Shed", NAME_CUSTOMER, cora);
    CTerm monthly(0, featurePlain), own(0, featurePlain);
    monthly.SetName("Monthly");
    own.SetName("Own");
    ASSERT_TRUE(monthly.Save() == Result::ok && own.Save() == Result::ok);
    Change(cora, [&](CName& name) {
        name.SetTerms(monthly);
        name.SetResaleNum("R-1");
    });
    // Parent and terms change in one save. The new customer takes over from Cora only what it
    // doesn't set itself: its own terms stay, while the resale number R-1 is copied.
    Change(shed, [&](CName& name) {
        name.SetParent(CName(featurePlain));
        name.SetTerms(own);
    });
    EXPECT_STREQ(Named(shed).GetTerms().GetName(), "Own");
    EXPECT_STREQ(Named(shed).GetResaleNum(), "R-1");
    ASSERT_TRUE(Move(roof, 0));
    EXPECT_STREQ(Named(roof).GetTerms().GetName(), "Monthly");
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(FullName(roof), "Cora:Roof");
    // As a job, Roof has no terms of its own. The undo must take the copied ones off again and not
    // only restore its place.
    EXPECT_FALSE(Named(roof).GetTerms().IsValid());
}

TEST_F(NamePlacesTest, ADeletedVendorComesBackToItsBank) {
    CName mill = Named(AddName("Mill", NAME_VENDOR));
    EXPECT_OK(OnlineBanking::AliasMgr::Add("MILL CORP", mill.GetRecNum()));
    EXPECT_OK(WritePayee(mill, {}));
    using Items = DMNamelistItemRelation::IDBNamelistItemRelation;
    CItem hinge(newRecNum, featurePlain);
    hinge.SetName("Hinge");
    ASSERT_TRUE(hinge.WriteToDisk()) << CName::LastFailure();
    DMNamelistItemRelation::DBNamelistItemRelation offer;
    offer.vendor = mill.GetRecNum();
    StoreText(offer.price, "3.50");
    EXPECT_OK(Items::Save(hinge.GetRecNum(), offer));
    ASSERT_TRUE(EdListDoDelete(list, 0, &mill, false, deleteNow)) << LastMessage();
    EXPECT_EQ(OnlineBanking::AliasMgr::Find("MILL CORP"), 0);
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // The alias is asked for the record number, as the vendor may have got a new one. Whatever
    // refers to the vendor, here alias, offer and payee, must lead to that number.
    const CName back = Named(OnlineBanking::AliasMgr::Find("MILL CORP"));
    EXPECT_STREQ(back.GetName(), "Mill");
    std::vector<DMNamelistItemRelation::DBNamelistItemRelation> offers;
    EXPECT_OK(Items::BatchLoadVendorListAgainstItem(hinge.GetRecNum(), offers));
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].vendor, back.GetRecNum());
    EXPECT_STREQ(offers[0].price, "3.50");
    EXPECT_TRUE(ReadPayee(back, nullptr));
}

TEST_F(NamePlacesTest, AnUndoGivesJobsBackWhatTheyLostWithTheirCurrency) {
    const auto [home, foreign] = UseCurrencies();
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    CPriceLevel level(0, featurePlain);
    level.SetName("Trade");
    level.SetType(PRICELEVEL_PER_ITEM);
    ASSERT_EQ(level.Save(), Result::ok);
    Change(roof, [&](CName& name) {
        name.SetPriceLevel(level);
        name.SetCreditLimit(Money(50000));
    });
    // An ElementUndo has to be made before the change, for it holds the state to go back to, and
    // goes to Remember only after the change is saved. A new currency on the customer reaches its
    // jobs too, so the undo of Cora has to cover Roof.
    auto undo = std::make_unique<ElementUndo>(list, customerView, cora);
    Change(cora, [&, foreign = foreign](CName& name) { name.SetCurrency(foreign); });
    ElementUndo::Remember(std::move(undo));
    EXPECT_TRUE(Named(roof).GetPriceLevel().IsNotValid());
    EXPECT_FALSE(Named(roof).GetCreditLimit().IsNonZero()) << "500 dollars aren't 500 euros";
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_TRUE(Named(roof).GetPriceLevel() == level);
    EXPECT_EQ(Named(roof).GetCreditLimit(), Money(50000));
}

TEST_F(NamePlacesTest, AJobThatGoesBackBringsWhatOthersHaveAddedAndItsFormerDefault) {
    const int cora = AddName("Cora");
    Change(cora, [](CName& name) {
        for (const char* text : {"Yard", "Mill"}) {
            long number = -1;
            name.SetShipToNameAt(number, text, false);
            name.SetShipToAddressAt(number, 0, text);
        }
    });
    // A default of 0 means none and 1 is Yard; both must come back as they were. Each pass uses
    // names of its own, so that an address from the first can't satisfy the check of the second.
    for (const long chosen : {0, 1}) {
        const int roof = AddName(chosen ? "Roof" : "Shed", NAME_CUSTOMER, cora);
        Change(roof, [&](CName& name) { name.SetDefaultShipToAddress(chosen); });
        auto undo = std::make_unique<ElementUndo>(list, customerView, roof);
        Change(roof, [](CName& name) {
            name.SetParent(CName(featurePlain));
            long number = -1;
            name.SetShipToNameAt(number, "Dock", true);
        });
        ElementUndo::Remember(std::move(undo));
        // Another user chooses a job below it for that, so that nothing else changes.
        RowcellarShipToEditElement row;
        StoreText(row.m_name, chosen ? "Shop" : "Barn");
        row.m_nameId = roof;
        EXPECT_OK(row.Add());
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        EXPECT_EQ(Named(roof).GetParentRootRecNum(), cora);
        EXPECT_EQ(Named(roof).GetDefaultShipToAddress(), chosen);
        EXPECT_GT(Named(cora).GetShipToIndexFromName(row.m_name), 0);
    }
}

TEST_F(NamePlacesTest, TheJobsOfACustomerGetTheirShipToAddressesBack) {
    const int cora = AddName("Cora"), dan = AddName("Dan"),
              roof = AddName("Roof", NAME_CUSTOMER, cora);
    // Both customers call their addresses alike.
    for (const auto& [recNum, line] : {std::pair{roof, "1 Dock Rd"}, {dan, "2 Elm St"}}) {
        Change(recNum, [&](CName& name) {
            for (const char* text : {"Shop", "Yard"}) {
                long number = -1;
                // Each address becomes the default as it is added, so Yard, the second, ends up as
                // default with index 2.
                name.SetShipToNameAt(number, text, true);
                name.SetShipToAddressAt(number, 0, line);
            }
        });
    }
    // The second time, Dan has the copy that the first has left.
    for (int time = 0; time < 2; ++time) {
        // Roof moves along with Cora, so its addresses come to Dan, where the same names stand for
        // another line. After the undo it must have two addresses again, with number 2 as default.
        ASSERT_TRUE(Move(cora, dan));
        EXPECT_STREQ(Named(roof).GetDefaultShipTo(0), "1 Dock Rd");
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        EXPECT_EQ(Named(roof).GetShipToAddressCount(), 2);
        EXPECT_EQ(Named(roof).GetDefaultShipToAddress(), 2);
        EXPECT_STREQ(Named(roof).GetShipToNameAt(2), "Yard");
        // Both have one default from now on.
        Change(cora, [](CName& name) { name.SetDefaultShipToAddress(2); });
    }
}

TEST_F(NamePlacesTest, AJobGetsItsDefaultShipToAddressBack) {
    const int cora = AddName("Cora");
    Change(cora, [](CName& name) {
        for (const char* text : {"Yard", "Mill"}) {
            long number = -1;
            name.SetShipToNameAt(number, text, true);
        }
    });
    const int roof = AddName("Roof", NAME_CUSTOMER, cora);
    Change(roof, [](CName& name) { name.SetDefaultShipToAddress(1); });
    for (const int recNum : {roof, cora}) {
        const long before = Named(recNum).GetDefaultShipToAddress();
        auto undo = std::make_unique<ElementUndo>(list, customerView, recNum);
        // The term 3 - before swaps the two addresses: for Roof the default goes from 1 to 2, for
        // Cora from 2 to 1. Job and customer must both get the earlier one back.
        Change(recNum, [&](CName& name) { name.SetDefaultShipToAddress(3 - before); });
        ElementUndo::Remember(std::move(undo));
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        EXPECT_EQ(Named(recNum).GetDefaultShipToAddress(), before);
    }
    ASSERT_TRUE(Delete(roof));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(Named("Cora:Roof").GetDefaultShipToAddress(), 1);
}

TEST_F(NamePlacesTest, ACustomerGetsAllItsShipToAddressesBack) {
    const int cora = AddName("Cora"), dan = AddName("Dan");
    Change(cora, [](CName& name) {
        for (const char* text : {"Yard", "Mill"}) {
            long number = -1;
            name.SetShipToNameAt(number, text, true);
            name.SetShipToAddressAt(number, 0, "1 Dock Rd");
        }
    });
    // This takes a plain function pointer, so the edits given to it can't capture anything.
    const auto change = [&](void (*edit)(CName & name)) {
        auto undo = std::make_unique<ElementUndo>(list, customerView, cora);
        Change(cora, edit);
        ElementUndo::Remember(std::move(undo));
    };
    // The edits run in this order, each on the state that the undo of the one before has restored.
    // The last one adds Roof for good, so from then on a job shares the addresses, which the end
    // of the test needs. A failing ASSERT_TRUE in a lambda leaves only that lambda.
    const std::function<void()> edits[] = {
        [&] { change([](CName& name) { name.DeleteShipToAddress(2); }); },
        [&] { change([](CName& name) { name.SetShipToAddressAt(2, 0, "9 Dock Rd"); }); },
        [&] {
            change([](CName& name) {
                long number = -1;
                name.SetShipToNameAt(number, "Shop", true);
            });
        },
        [&] { ASSERT_TRUE(Move(cora, dan)); },
        [&] {
            AddName("Roof", NAME_CUSTOMER, cora);
            ASSERT_TRUE(Move(cora, dan));
        },
    };
    for (const auto& edit : edits) {
        edit();
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        const CName name = Named(cora);
        // Yard as number 1 and Mill as number 2 and default is the state from the start, which
        // each edit disturbs in another way.
        EXPECT_EQ(name.GetShipToAddressCount(), 2);
        EXPECT_EQ(name.GetShipToIndexFromName("Yard"), 1);
        EXPECT_STREQ(name.GetShipToNameAt(name.GetDefaultShipToAddress()), "Mill");
        EXPECT_STREQ(name.GetDefaultShipTo(0), "1 Dock Rd");
        EXPECT_EQ(LastMessage(), "");
    }
    // By now jobs share them.
    change([](CName& name) { name.SetAddr(1, "Elm St"); });
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(LastMessage(), "");
    // This edit deletes address 2. As a job shares the addresses now, the undo succeeds but leaves
    // them as they are and says so, hence one address at the end. The change of an ordinary
    // address line before it brought no such message.
    edits[0]();
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_TRUE(LastMessage().starts_with("The ship-to addresses stay")) << LastMessage();
    EXPECT_EQ(Named(cora).GetShipToAddressCount(), 1);
}

TEST_F(NamePlacesTest, TakingBackACardWarnsOfAmountsThatAreReservedOnTheOther) {
    const int cora = AddName("Cora");
    EXPECT_OK(CardAuthorizations::Add(Named(cora), ElementRef(OvEnumerations::EL_CURRENCY)));
    const auto takeBack = [&](const std::function<void(CName&)>& change) {
        auto undo = std::make_unique<ElementUndo>(list, customerView, cora);
        Change(cora, change);
        ElementUndo::Remember(std::move(undo));
        EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
        return LastMessage();
    };
    // The authorization exists in both cases, but a change that leaves the card alone must not
    // bring up the warning.
    EXPECT_EQ(takeBack([](CName& name) { name.SetAddr(1, "Elm St"); }), "");
    const std::string said =
        takeBack([](CName& name) { name.SetEncryptedCreditCardNumber("4111111111111234"); });
    EXPECT_NE(said.find("former card"), std::string::npos) << said;
    // Cora had no card before, so the undo ends with none; the warning doesn't hold it up.
    EXPECT_STREQ(Named(cora).GetViewableCreditCardNumber().c_str(), "");
}

TEST_F(NamePlacesTest, AChangeOfTypeIsNotTakenBack) {
    const int otto = AddName("Otto", NAME_OTHER);
    auto undo = std::make_unique<ElementUndo>(list, otherNameView, otto);
    Change(otto, [](CName& name) { name.SetType(NAME_VENDOR); });
    // The undo is remembered as usual and refused only when it is to be carried out; the name then
    // keeps its new type.
    ElementUndo::Remember(std::move(undo));
    EXPECT_FALSE(EdListUndoLastEdit());
    EXPECT_TRUE(LastMessage().ends_with("can't be taken back."));
    EXPECT_EQ(Named(otto).GetType(), NAME_VENDOR);
}

TEST_F(NamePlacesTest, ADeletedCustomerComesBackWithCardAndAddresses) {
    const int cora = AddName("Cora");
    Change(cora, [](CName& name) {
        long number = -1;
        name.SetShipToNameAt(number, "Yard", true);
        name.SetEncryptedCreditCardNumber("4111111111111234");
        name.SetNameOnCard("C. Cole");
    });
    ASSERT_TRUE(Delete(cora));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // After reopening, the name is read from the file, so card and address must really have been
    // stored again.
    Reopen();
    const CName back = Named("Cora");
    Util::TString card;
    EXPECT_OK(back.GetDecryptedCreditCardNumber(card, 0, true));
    EXPECT_STREQ(card.c_str(), "4111111111111234");
    EXPECT_STREQ(back.GetNameOnCard().c_str(), "C. Cole");
    EXPECT_STREQ(back.GetShipToNameAt(back.GetDefaultShipToAddress()), "Yard");
}

TEST_F(NamePlacesTest, AVendorGetsTheAccountsForItsBillsBack) {
    const CAccnt rent(SPECIAL_OPENING_EXPENSE, specialCreate, false, featurePlain),
        fees(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain);
    const int vic = AddName("Vic", NAME_VENDOR);
    Change(vic, [&](CName& name) { name.SetPrefillAccount1(rent); });
    // The account must come back in both ways: in place of the other one after a change, and on
    // the record that is put back after a deletion.
    auto undo = std::make_unique<ElementUndo>(list, vendorView, vic);
    Change(vic, [&](CName& name) { name.SetPrefillAccount1(fees); });
    ElementUndo::Remember(std::move(undo));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(Named(vic).GetPrefillAccount1(), rent);

    ASSERT_TRUE(Delete(vic));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(Named("Vic").GetPrefillAccount1(), rent);
}

TEST_F(NamePlacesTest, ADeletedNameComesBackWithItsContactPersons) {
    using Row = RowcellarContactEditElement;
    constexpr int lead = 900;
    // The contacts of a vendor hang on its own number. Those of a customer who was a lead hang on
    // the number of the lead, 900, and NoteConvertedLead ties the two together; this tie must also
    // lead to the number under which Cora comes back.
    for (const bool wasLead : {false, true}) {
        const char* text = wasLead ? "Cora" : "Vic";
        const int recNum = AddName(text, wasLead ? NAME_CUSTOMER : NAME_VENDOR);
        if (wasLead) {
            EXPECT_OK(DBContactsInfo::NoteConvertedLead(lead, recNum));
        }
        CContactElement contacts;
        for (const char* first : {"Zoe", "Abe"}) {
            CContact contact;
            contact.SetAlternateID(wasLead ? lead : recNum);
            contact.SetEntityID(wasLead ? Row::lead : Row::name);
            contact.SetFirstName(first);
            contact.SetContactChannelCategoryValueAt(1, "555-0100");
            ASSERT_EQ(contacts.AddContact(contact), Result::ok);
        }
        ASSERT_TRUE(Delete(recNum));
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();

        ASSERT_TRUE(
            contacts.LoadContactsUsingRecNum(Named(text).GetRecNum(), CContactElement::ofCustomer));
        ASSERT_EQ(contacts.GetContactCount(), 2) << text;
        // Zoe was entered first and must stay first, though Abe comes before her in the alphabet.
        EXPECT_STREQ(contacts.GetContactAt(0).GetFirstName().c_str(), "Zoe");
        EXPECT_STREQ(contacts.GetContactAt(1).GetChannelCategoryValueAt(1).c_str(), "555-0100");
    }
}

TEST_F(NamePlacesTest, ADeletedEmployeeComesBackWithNotesAndRep) {
    for (const bool hasService : {false, true}) {
        const char *text = hasService ? "Emma" : "Earl", *initials = hasService ? "EM" : "EA";
        EXPECT_OK(SetState(PayrollService::assisted,
                           hasService ? PayrollService::running : PayrollService::off));
        const int recNum = AddName(text, NAME_EMPLOYEE);
        Change(recNum,
               [](CName& name) { CPayrollEmployee::DownCast(name).SetPayrollServiceID(70); });
        EXPECT_OK(NotepadWrite({"Likes tea"}, Named(recNum)));
        CSalesRep rep(0, featurePlain);
        rep.SetInitials(initials);
        rep.SetAssociatedName(Named(recNum));
        ASSERT_EQ(rep.Save(), Result::ok);
        ASSERT_TRUE(Delete(recNum));
        {
            // Commits fail as long as this object lives. The undo must then leave no trace of the
            // employee and stay available, as the second try after the block needs it.
            const FailingCommits failing;
            EXPECT_FALSE(EdListUndoLastEdit());
        }
        EXPECT_TRUE(Named(text).IsNotValid());

        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        const CName back = Named(text);
        NotepadDataType notes;
        NotepadRead(notes, back);
        EXPECT_EQ(notes.bytes, "Likes tea");
        ASSERT_TRUE(back.FindAssociatedSalesRep(&rep));
        EXPECT_STREQ(rep.GetName(), initials);
        // The number 70 comes back only where the payroll service is off; with the service
        // running, the employee must not have it again.
        EXPECT_EQ(CPayrollEmployee::DownCast(back).GetPayrollServiceID() == 70, !hasService);
    }
}

TEST_F(NamePlacesTest, ADeletedEmployeeComesBackUnderANumberOfTheirOwn) {
    const int ann = AddName("Ann", NAME_EMPLOYEE);
    ASSERT_TRUE(Delete(AddName("Bob", NAME_EMPLOYEE)));
    // What another user's new employee would get.
    EXPECT_OK(Db().Execute("UPDATE employee_payroll SET service_id = 2 WHERE name_id = " +
                           std::to_string(ann)));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    const CName back = Named("Bob");
    // Ann holds 2 by now, so Bob gets 3 and not a number that two employees would share.
    EXPECT_EQ(CPayrollEmployee::DownCast(back).GetPayrollServiceID(), 3);
}

TEST_F(NamePlacesTest, APurgeDeletesTheUnusedOfTheChosenTypes) {
    // The types to purge are a set of bits, each at the position given by the value of its type.
    constexpr std::uint16_t vendors = 1 << NAME_VENDOR;
    const int kept = Add<CTerm>("Kept");
    Add<CTerm>("Unused");
    const int idle = AddName("Idle");
    AddName("Shed", NAME_CUSTOMER, idle);
    Change(idle, [&](CName& name) { name.SetTerms(CTerm(kept, featurePlain)); });
    const auto job = NewName("Roof");
    job->SetParent(Named(AddName("Cora")));
    job->InternalSetEndingBal(Money(5), Money(5));
    ASSERT_EQ(job->Save(), Result::ok);
    AddName("Vic", NAME_VENDOR);
    AddName("Otto", NAME_OTHER);
    AddName("Emma", NAME_EMPLOYEE);
    Change(AddName("Gone", NAME_EMPLOYEE), [](CName& name) {
        CPayrollEmployee::DownCast(name).SetHireDate(Today(-9));
        CPayrollEmployee::DownCast(name).SetReleaseDate(Today(-1));
    });

    // Among the names only Vic goes, as the mask has vendors alone. It doesn't hold back the
    // terms: Unused goes, while Kept stays because Idle refers to it.
    ASSERT_TRUE(EdListPurge({EL_NAME, EL_TERM}, Today(), vendors));
    EXPECT_EQ(Names(list), "Cora Roof Idle Shed Emma Gone Otto");
    EXPECT_EQ(Names(GetTermListPtr()), "Kept");
    ASSERT_TRUE(EdListPurge({EL_NAME}));
    // Without a mask, Idle goes together with Shed, and so do Otto and Gone, who has been
    // released. Roof stays for its balance, Cora for Roof, and Emma because she has no release
    // date.
    EXPECT_EQ(Names(list), "Cora Roof Emma");
}

TEST_F(NamePlacesTest, TheOldestNamesAreBroughtUpToDate) {
    constexpr int version = 8;
    // A name that starts with the byte 7F counts as deleted and isn't brought over. The escape
    // ends at the o, which is no hexadecimal digit.
    StoredName cora = Old("Cora", NAME_CUSTOMER), roof = Old("Roof", NAME_CUSTOMER),
               gone = Old("\x7Fone", NAME_VENDOR), emma = Old("Emma Q Stone", NAME_EMPLOYEE);
    StoreText(cora.name.tel1, "555-0100");
    // The parent is stored as a record number. Placeholder is the first name of the file and gets
    // 1, the number under which Cora is stored below.
    roof.name.parent.SetRecNum(AddName("Placeholder"));
    roof.name.subLevel = 1;
    emma.employee.localTaxes[0] = {3, TaxLawID::oldUserDefined};
    emma.employee.serviceID = 70;
    EXPECT_OK(Db().Execute("DELETE FROM names"));
    int recNum = 0;
    for (StoredName* record : {&cora, &roof, &gone, &emma}) Store(version, ++recNum, *record);
    // The version has to be set before the file is opened again, as opening is what converts the
    // old records.
    SetVersion(version);
    Reopen();

    EXPECT_EQ(Names(list), "Cora Roof Emma Q Stone");
    EXPECT_STREQ(Named(1).GetContactInfoValueData(0), "555-0100");
    EXPECT_GT(Named(1).GetTimeStamp(), 0);
    EXPECT_EQ(Named(2).GetParentRootRecNum(), 1);
    const CName employee = Named(4);
    // The old record was given just the full name, so the last name must come out of it: Emma Q
    // Stone gives Stone.
    EXPECT_STREQ(employee.GetLast(), "Stone");
    const EmpType& payroll = CPayrollEmployee::DownCast(employee).Payroll();
    ASSERT_EQ(payroll.localItems.size(), 1u);
    // The old code for a user-defined tax becomes the present one and gets a text in w2Name, while
    // the service number 70 is dropped.
    EXPECT_EQ(payroll.localItems[0].locality, TaxLawID::userDefined);
    EXPECT_STREQ(payroll.localItems[0].w2Name, "Other local tax");
    EXPECT_EQ(payroll.payrollServiceID, 0);
}

TEST_F(NamePlacesTest, CustomersOfOlderFilesGetTheirTaxCodes) {
    const int taxable = PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum(),
              exempt = PrefGetPrefHandleRef()->GetDefaultNontaxableCode().GetRecNum(),
              own = Add<CSalesTaxCode>("X1");
    // At 238 the flag taxable still decides: Pays gets the taxable code, Free the other one and
    // the vendor none, whatever code is in the record. At 239 and 300 the stored code X1 stands
    // for all three.
    for (const int version : {238, 239, 300}) {
        EXPECT_OK(Db().Execute("DELETE FROM names"));
        StoredName records[] = {Old("Pays", NAME_CUSTOMER), Old("Free", NAME_CUSTOMER),
                                Old("Vic", NAME_VENDOR)};
        records[0].taxable = true;
        for (int at = 0; at < 3; ++at) {
            records[at].name.salesTaxCode = own;
            Store(version, at + 1, records[at]);
        }
        SetVersion(version);
        Reopen();
        std::vector<int> codes;
        for (const int recNum : {1, 2, 3})
            codes.push_back(Named(recNum).GetSalesTaxCode().GetRecNum());
        EXPECT_EQ(codes,
                  (version == 238 ? std::vector{taxable, exempt, 0} : std::vector{own, own, own}));
    }
}

TEST_F(NamePlacesTest, AnUnreadableOldNameLeavesTheFileAsItWas) {
    // These three bytes can't be unpacked as a name, so opening has to fail as a whole and not
    // pass over the record.
    EXPECT_OK(Db().Execute("INSERT INTO old_records VALUES (2, 1, x'414243')"));
    SetVersion(100);
    EXPECT_TRUE(OpenCompany(path, "Ann").Failed());
}

}  // namespace
