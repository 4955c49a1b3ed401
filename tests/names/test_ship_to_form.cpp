// Ship-to addresses, the details dialog, contact rows, the map and the scanner, on a small form.
#include <filesystem>

#include "lists/names/contact_labels.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/ship_to_form.h"
#include "platform/basekit/resources.h"
#include "platform/commandhub/arguments.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_locks.h"
#include "platform/webpane/browser.h"
#include "platform/windows/libraries.h"
#include "tests/names/names.h"

namespace {

// Gives a test an unsaved name and an open form whose controls are bound to it. The name is a
// member and the form is made in the constructor body, so the name exists before the bindings
// point at it. Control 1052 has no binding, since LoadCardReader just shows or hides it.
class ShipToFormTest : public NamesTest {
  protected:
    ShipToFormTest() {
        // The file table and the module are static, so they outlast the single fixture and are set
        // up once for the tests that use it. The pair of null pointers ends the table.
        static const EmbeddedFile files[] = {{"ship_to.toml", R"(
[form.1]
objects = [
    {id = 1092, kind = "combo"},
    {id = 1012, kind = "text"},
    {id = 1095, kind = "check"},
    {id = 1052, kind = "button"},
]
)"},
                                             {nullptr, nullptr}};
        static ResourceModule module(files);
        name.SetName("Cora");
        form = FormWinCreate(&module, 1,
                             [](auto, auto, auto, auto, auto, auto) -> std::int64_t { return 0; },
                             nullptr, 0, nullptr, 0, 0, nullptr, false, nullptr,
                             {{1092, name.ComboBoxBinder(), &name.GetShipToComboBox()},
                              {1012, name.ShipToAddressBinder(0)},
                              {1095, name.DefaultShipToCheckBoxBinder()}});
        // Comes after the form is made, because it works on the form's controls.
        name.InitShipToData(form);
    }
    // The form goes first, while the name its bindings refer to is still alive. Locks are given
    // back before the base fixture is torn down.
    ~ShipToFormTest() override {
        FormWinClose(form, saveNothing, 0);
        name.ReleaseAllLocks();
    }

    CName name{0, featurePlain};
    FormWinTag* form;
};

// The number is set back to -1 for each text, which asks for a new address instead of renaming the
// one just added. The flag true makes the new address the default, so the last text in the list
// ends up as the default.
void AddAddresses(CName& name, std::initializer_list<const char*> texts) {
    for (const char* text : texts) {
        long number = -1;
        EXPECT_TRUE(name.SetShipToNameAt(number, text, true));
    }
}

}  // namespace

// Typing an unknown name into the combo box leads to a question, answered with Yes, and then to
// the details dialog, which person.use fills in. Both are prepared before Enter, because they run
// inside that call.
TEST_F(ShipToFormTest, APersonAddsAnAddressAndABeginningRenamesNone) {
    EXPECT_FALSE(form->Find(1012)->enabled);
    person.clicks = {"&Yes"};
    person.use = [](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Enter(2932, "1 Dock Rd"), Result::ok);
        EXPECT_EQ(dialog.Enter(2937, "Boise"), Result::ok);
        EXPECT_EQ(dialog.Enter(2941, "1234"), Result::fail);
        EXPECT_FALSE(dialog.Click(buttonOK));
    };
    ASSERT_EQ(form->Enter(1092, "Yard"), Result::ok);
    // The refused "1234" leaves nothing behind: the address has just the two lines that were
    // accepted.
    EXPECT_EQ(name.GetWholeShipTo(), "1 Dock Rd\r\nBoise");
    EXPECT_EQ(form->Find(1012)->GetText(), "1 Dock Rd");
    EXPECT_TRUE(form->Find(1012)->enabled && name.GetDefaultShipToCheckBox());

    // "Ya" is the beginning of "Yard" and must neither rename it nor add another address. "YARD"
    // differs in case alone and does rename it. The last text, 24 characters long, is refused with
    // a message.
    EXPECT_EQ(form->Enter(1092, "Ya"), Result::fail);
    EXPECT_STREQ(name.GetShipToNameAt(1), "Yard");
    EXPECT_EQ(form->Enter(1092, "YARD"), Result::ok);
    EXPECT_STREQ(name.GetShipToNameAt(1), "YARD");
    EXPECT_EQ(form->Enter(1092, "The yard behind the mill"), Result::fail);
    EXPECT_TRUE(Said("too long"));

    name.SetWholeAddr("2 Elm St\nSalem, OR 97301");
    // The ship-to address already has text, so copying over it asks first, and the answer has to
    // be ready before the call.
    person.clicks = {"&Replace"};
    name.CopyBillingToShipping(form, nullptr);
    EXPECT_EQ(name.GetWholeShipTo(), name.GetWholeAddr());
}

// With false as the last argument the dialog comes up just where something is unclear. Here the
// postal code is missing, so the focus starts in field 2939. Once 97301 is filled in, the second
// call finds nothing to ask and returns false, and the count stays at 1.
TEST_F(ShipToFormTest, TheDialogOpensByItselfOnlyForWhatIsUnclear) {
    int shown = 0;
    person.use = [&](FormWinTag& dialog) {
        ++shown;
        EXPECT_EQ(dialog.focus, 2939);
        dialog.Enter(2939, "97301");
        dialog.Click(buttonOK);
    };
    name.SetWholeAddr("2 Elm St\nSalem, OR");
    EXPECT_TRUE(name.ProcessBillToAddressDetails(form, false));
    EXPECT_EQ(name.GetWholeAddr(), "2 Elm St\r\nSalem, OR 97301");
    EXPECT_FALSE(name.ProcessBillToAddressDetails(form, false));
    EXPECT_EQ(shown, 1);
}

TEST_F(ShipToFormTest, ACardIsScannedWhereTheLibraryIsThere) {
    name.LoadCardReader(form);
    EXPECT_FALSE(form->Find(1052)->shown);
    // The library lies below the folder of the test program, so the path is taken from the running
    // executable and not from the working directory. The folder is set just for the load; the scan
    // below works with what was loaded.
    SetLibraryFolder(std::filesystem::read_symlink("/proc/self/exe").parent_path() /
                     "tests/scanner");
    name.LoadCardReader(form);
    SetLibraryFolder("");
    EXPECT_TRUE(form->Find(1052)->shown);
    EXPECT_TRUE(name.ScanCard(form));
    EXPECT_NE(LastMessage().find("is old"), std::string::npos);
    EXPECT_EQ(std::string(name.GetMi()) + name.GetTel1(), "Quent555-0100");
}

// The address lines equal to the company name and the last name are left out. The rest is joined
// with ", ", and a comma also comes between OR and the postal code. Then it is encoded: space
// becomes %20, & becomes %26, # becomes %23 and the comma %2C, so the & and # in the street cannot
// end the query value early.
TEST_F(NamesTest, TheMapGetsTheAddressEncoded) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    std::string opened;
    // The comma operator stores the address and then yields ok. The function refers to the local
    // string, so it is taken out again before the test ends.
    SetBrowserWindow([&](const std::string& address) { return opened = address, Result::ok; });
    CName name(AddName("Cora"), featurePlain);
    name.SetCompanyName("Acme");
    name.SetLast("Lee");
    name.SetWholeAddr("Acme\nLee\n1 A&B St #2\nSalem, OR 97301");
    name.LaunchMap({});
    WhatWasSaid();
    SetBrowserWindow({});
    EXPECT_TRUE(opened.ends_with("=1%20A%26B%20St%20%232%2C%20Salem%2C%20OR%2C%2097301")) << opened;
}

// Numbers are not closed up after a deletion: with 2 gone, Yard keeps number 3. An address added
// without a name gets one from its number, such as "Ship To 2".
TEST_F(NamesTest, AddressesAreReachedAfterADeletionAndChangesAreKept) {
    CName name(AddName("Cora"), featurePlain);
    AddAddresses(name, {"", "", "Yard"});
    EXPECT_STREQ(name.GetShipToNameAt(2), "Ship To 2");
    name.DeleteShipToAddress(2);
    EXPECT_EQ(name.GetShipToIndexFromName("Yard"), 3);
    EXPECT_EQ(name.SetShipToAddressAt(3, 0, "1 Dock Rd"), Result::ok);
    ASSERT_EQ(name.Save(), Result::ok);
    // Yard was added last and is therefore the default, so this finds its number after the Save
    // without relying on 3. Renaming it with false also takes the default mark away, which shows
    // as 0 when the name is read back.
    long number = name.GetDefaultShipToAddress();
    EXPECT_TRUE(name.SetShipToNameAt(number, "Lot", false));
    EXPECT_EQ(name.SetDefaultShipToAddress(0), Result::fail);
    ASSERT_EQ(name.Save(), Result::ok);
    // A second object reads what was stored; the first would answer from its own memory.
    const CName read(name.GetRecNum(), featurePlain);
    EXPECT_STREQ(read.GetShipToAddressAt(read.GetShipToIndexFromName("Lot"), 0), "1 Dock Rd");
    EXPECT_EQ(read.GetDefaultShipToAddress(), 0);
}

TEST_F(NamesTest, StoredAddressesMoveWholeOrNotAtAll) {
    CName cora(AddName("Cora"), featurePlain), carl(AddName("Carl"), featurePlain);
    AddAddresses(cora, {"Shop", "Yard"});
    ASSERT_EQ(cora.Save(), Result::ok);
    // The trigger stops the update of Yard but lets that of Shop through, so the move breaks off
    // partway. Carl must then have no address, which means that a Shop already moved was put back.
    // With the trigger dropped, the same call moves both.
    EXPECT_OK(
        Db().Execute("CREATE TEMP TRIGGER broken BEFORE UPDATE ON ship_to_addresses"
                     " WHEN new.name = 'Yard' BEGIN SELECT RAISE(ABORT, 'broken'); END"));
    EXPECT_TRUE(cora.MoveDiskShipToDataTo(carl).Failed());
    EXPECT_EQ(carl.GetShipToAddressCount(), 0);
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    EXPECT_OK(cora.MoveDiskShipToDataTo(carl));
    EXPECT_EQ(carl.GetShipToAddressCount(), 2);
    EXPECT_EQ(cora.GetShipToAddressCount(), 0);
}

// Three ways of copying are held to the same result: Dock is gone, Shop and Yard are there, and
// the source still has its two.
TEST_F(NamesTest, CopiedAddressesReplaceTheOwnAndLeaveTheirSourceAlone) {
    CName cora(AddName("Cora"), featurePlain);
    AddAddresses(cora, {"Shop", "Yard"});
    ASSERT_EQ(cora.Save(), Result::ok);
    const std::function<void(CName&)> copies[] = {
        [&](CName& name) { name.CopyShipToAddresses(cora); },
        [&](CName& name) { name.CopyShipToAddressesOnly(cora); },
        [&](CName& name) { name.CopyAllShipToAddressesFromRootParent(cora); }};
    std::string text = "Carl";
    for (const auto& copy : copies) {
        // The text grows by a plus sign in each pass. This labels a failure with its pass and also
        // gives each new customer a name that is not yet taken.
        SCOPED_TRACE(text += "+");
        CName carl(AddName(text.c_str()), featurePlain);
        AddAddresses(carl, {"Dock"});
        ASSERT_EQ(carl.Save(), Result::ok);
        copy(carl);
        EXPECT_STREQ(carl.GetShipToNameAt(2), "Yard");
        // Set before Save so that the copied addresses are written along with the name. The count
        // of 2 read back shows that they replaced Dock and were not added to it.
        carl.SetUpdateShipToAddresses(true);
        ASSERT_EQ(carl.Save(), Result::ok);
        const CName read(carl.GetRecNum(), featurePlain);
        EXPECT_EQ(read.GetShipToAddressCount(), 2);
        EXPECT_STREQ(read.GetShipToNameAt(1), "Shop");
        EXPECT_EQ(cora.GetShipToAddressCount(), 2);
    }
}

// The copy has to find out that the source cannot be read before it gives up its own addresses.
// The table gets its name back before the check, so Dock is looked for under normal conditions.
TEST_F(NamesTest, AddressesThatCannotBeReadReplaceNone) {
    const CName cora(AddName("Cora"), featurePlain);
    CName carl(0, featurePlain);
    AddAddresses(carl, {"Dock"});
    EXPECT_OK(Db().Execute("ALTER TABLE ship_to_addresses RENAME TO hidden"));
    EXPECT_EQ(carl.CopyAllShipToAddressesFromRootParent(cora), Result::fail);
    EXPECT_OK(Db().Execute("ALTER TABLE hidden RENAME TO ship_to_addresses"));
    EXPECT_STREQ(carl.GetShipToNameAt(1), "Dock");
}

// A job shares the addresses of its top customer, so deleting Site from Cora also affects Roof,
// which has it as default. Finding such names takes a query. If that fails, the answer must be
// false, not "nothing to lock", and the same call must succeed once the table is back.
TEST_F(NamesTest, RelatedNamesThatCannotBeReadAreNotTakenForLocked) {
    const int cora = AddName("Cora");
    {
        CName roof(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
        AddAddresses(roof, {"Site"});
        ASSERT_EQ(roof.Save(), Result::ok);
    }
    CName name(cora, featurePlain);
    const ElementWriteLock lock(name);
    name.DeleteShipToAddress(1);
    EXPECT_OK(Db().Execute("ALTER TABLE names RENAME TO hidden"));
    EXPECT_FALSE(name.AcquireWriteLock4ShipToRelatedElement(nullptr, nullptr));
    EXPECT_OK(Db().Execute("ALTER TABLE hidden RENAME TO names"));
    EXPECT_TRUE(name.AcquireWriteLock4ShipToRelatedElement(nullptr, nullptr));
}

TEST_F(ShipToFormTest, APersonIsToldWhatAnotherUserDoesToTheSharedAddresses) {
    CName carl(AddName("Carl"), featurePlain);
    AddAddresses(carl, {"Shop"});
    ASSERT_EQ(carl.Save(), Result::ok);
    CName roof(AddName("Roof", NAME_CUSTOMER, carl.GetRecNum()), featureSeparateEdit);
    roof.InitShipToData(form);
    const ElementWriteLock own(roof);
    LockReturnInfoType lock;
    // The lock information lives outside the lambda, so repeated calls work on the same lock, as
    // repeated attempts by one person would.
    const auto mayChange = [&] {
        return roof.AcquireWriteLockOnParentRootUI(form, lock, CName::shipToDataInUse);
    };
    {
        // Ben locks Carl, who holds the shared addresses, while the message speaks of Roof, the
        // name being edited. His lock ends with this block, but the change he makes to the row
        // stays.
        const OtherUser ben(path);
        ASSERT_TRUE(
            ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, carl.GetRecNum()}, nullptr));
        EXPECT_FALSE(mayChange());
        EXPECT_NE(LastMessage().find("of Roof are being changed by Ben"), std::string::npos)
            << LastMessage();
        EXPECT_OK(ben.database->Execute("UPDATE ship_to_addresses SET name = 'Lot', change = 99"));
    }
    // The lock is free now, but the addresses read earlier are out of date. This call therefore
    // refuses once, loads the new ones and says so. The old edit data is brought up to date as
    // well, so that Ben's change is not taken for the person's own. The next attempt succeeds.
    EXPECT_FALSE(mayChange());
    EXPECT_NE(LastMessage().find("Another user has changed"), std::string::npos);
    EXPECT_EQ(roof.GetShipToComboBox().GetItemText(1), "Lot");
    EXPECT_TRUE(*roof.GetRefDataPtr() == *roof.GetOldEditData()->GetRefDataPtr());
    EXPECT_TRUE(mayChange());
}

// Roof moves from Carl to Dan with a stored default, Shop, and an unsaved address, Yard. Another
// user renames Dan's Mill in the meantime. Loading that change must not lose what the job brings
// along: after Save, Dan has Lot as 1, Shop as 2 and Yard as 3.
TEST_F(ShipToFormTest, AJobOnItsWayKeepsItsAddressesWhenOthersChangeThoseThere) {
    CName carl(AddName("Carl"), featurePlain), dan(AddName("Dan"), featurePlain);
    AddAddresses(carl, {"Shop"});
    AddAddresses(dan, {"Mill"});
    ASSERT_TRUE(carl.Save() == Result::ok && dan.Save() == Result::ok);
    CName roof(AddName("Roof", NAME_CUSTOMER, carl.GetRecNum()), featureSeparateEdit);
    roof.SetDefaultShipToAddress(1);
    ASSERT_EQ(roof.Save(), Result::ok);
    roof.InitShipToData(form);
    long number = -1;
    EXPECT_TRUE(roof.SetShipToNameAt(number, "Yard", false));
    ASSERT_EQ(roof.SetParent(dan), Result::ok);
    EXPECT_OK(OtherUser(path).database->Execute(
        "UPDATE ship_to_addresses SET name = 'Lot', change = 99 WHERE name = 'Mill'"));
    const ElementWriteLock own(roof);
    LockReturnInfoType lock;
    EXPECT_FALSE(roof.AcquireWriteLockOnParentRootUI(form, lock, CName::shipToDataInUse));
    EXPECT_NE(LastMessage().find("Another user has changed"), std::string::npos);
    EXPECT_EQ(roof.GetShipToComboBox().GetItemText(1), "Lot");
    EXPECT_EQ(roof.GetComboBoxString(), "Shop");
    ASSERT_EQ(roof.Save(), Result::ok);
    EXPECT_EQ(dan.GetShipToAddressCount(), 3);
    EXPECT_STREQ(dan.GetShipToNameAt(3), "Yard");
    EXPECT_STREQ(CName(roof.GetRecNum(), featurePlain).GetShipToNameAt(2), "Shop");
}

// The first call locks Carl's addresses. SetParent gives that lock up and takes none on Dan, so
// Ben can lock both customers. The next call then asks for Dan's addresses and is refused until
// Ben has gone.
TEST_F(ShipToFormTest, AJobOnItsWayLocksTheAddressesThereAndNoLongerThoseItLeaves) {
    const int carl = AddName("Carl"), dan = AddName("Dan");
    CName roof(AddName("Roof", NAME_CUSTOMER, carl), featurePlain);
    const ElementWriteLock own(roof);
    LockReturnInfoType lock;
    const auto mayChange = [&] {
        return roof.AcquireWriteLockOnParentRootUI(form, lock, CName::shipToDataInUse);
    };
    ASSERT_TRUE(mayChange());
    ASSERT_EQ(roof.SetParent(CName(dan, featurePlain)), Result::ok);
    {
        const OtherUser ben(path);
        for (const int customer : {carl, dan}) {
            EXPECT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, customer}, nullptr));
        }
        EXPECT_FALSE(mayChange());
        EXPECT_NE(LastMessage().find("of Roof are being changed by Ben"), std::string::npos);
    }
    EXPECT_TRUE(mayChange());
}

TEST_F(ShipToFormTest, ABlockIsLookedAtOnceWhenAPersonLeavesItChanged) {
    int shown = 0;
    person.use = [&](FormWinTag& dialog) {
        ++shown;
        dialog.Enter(2940, "USA");
        dialog.Click(buttonOK);
    };
    name.SetWholeAddr("Salem, OR");
    name.SetWholeShipTo("Boise, ID");
    name.InitShipToData(form);
    CNameEditStateType state(name);
    // Plays a person who enters a line of the block and then goes to another control. Entering
    // must not open the dialog; the result tells whether leaving did.
    const auto visit = [&](short line, short next) {
        EXPECT_FALSE(name.MaybeParseAddress(form, &state, line));
        return name.MaybeParseAddress(form, &state, next);
    };
    for (const auto& [line, block] : {std::pair<short, bool*>{1004, &state.edited.billTo.isChanged},
                                      {1012, &state.edited.shipTo.isChanged}}) {
        EXPECT_FALSE(visit(line, 1001)) << "nothing has changed";
        *block = true;
        // Leaving by Cancel opens nothing and does not use up the change, so going to 1001
        // afterwards still opens the dialog. When the block is marked as changed again, it stays
        // closed, which makes one dialog for each of the two blocks.
        EXPECT_FALSE(visit(line, buttonCancel));
        EXPECT_TRUE(visit(line, 1001));
        *block = true;
        EXPECT_FALSE(visit(line, 1001));
    }
    EXPECT_EQ(shown, 2);
    EXPECT_EQ(name.GetWholeAddr(), "Salem, OR\r\nUSA");
    EXPECT_EQ(name.GetWholeShipTo(), "Boise, ID\r\nUSA");
}

// An address takes five lines. In the first part "Back door" moves up below the street and "Ask
// for Ann" stays last, so the five lines are kept in another order. In the second, four street
// lines, city and country make six; the country is left out and a message says so.
TEST_F(ShipToFormTest, TheDialogLosesNoLinesThatFit) {
    person.use = [](FormWinTag& dialog) {
        dialog.Enter(2939, "97301");
        dialog.Click(buttonOK);
    };
    name.SetWholeAddr("2 Elm St\nSalem, OR\nUSA\nAsk for Ann\nBack door");
    EXPECT_TRUE(name.ProcessBillToAddressDetails(form, true));
    EXPECT_EQ(name.GetWholeAddr(),
              "2 Elm St\r\nBack door\r\nSalem, OR 97301\r\nUSA\r\nAsk for Ann");

    person.use = [](FormWinTag& dialog) {
        dialog.Enter(2932, "1\n2\n3\n4");
        dialog.Enter(2937, "Boise");
        dialog.Enter(2940, "USA");
        dialog.Click(buttonOK);
    };
    Address added;
    EXPECT_TRUE(name.ProcessShipToAddressDetails(form, true, &added));
    EXPECT_NE(LastMessage().find("doesn't fit"), std::string::npos);
    EXPECT_EQ(name.GetWholeShipTo(), "1\r\n2\r\n3\r\n4\r\nBoise");
}

// Site is the default of Roof, so deleting it from Cora means changing Roof too. Ben is editing
// Roof, so Save has to refuse with a result that points to the related name.
TEST_F(NamesTest, NobodysDefaultAddressChangesWhileAnotherUserEditsThatName) {
    const int cora = AddName("Cora");
    CName roof(AddName("Roof", NAME_CUSTOMER, cora), featurePlain);
    AddAddresses(roof, {"Site"});
    ASSERT_EQ(roof.Save(), Result::ok);
    const OtherUser ben(path);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, roof.GetRecNum()}, nullptr));
    CName name(cora, featurePlain);
    name.DeleteShipToAddress(1);
    EXPECT_EQ(name.Save(), NameResult::relatedNameInUse);
}

TEST_F(NamesTest, EveryContactValueStaysUnderItsLabel) {
    CName name(AddName("Cora"), featurePlain);
    // With each row filled, a value whose label is on no row has no row to go to. Label 14 is then
    // refused, while the second telephone number is kept and can still be found by its label.
    for (int row = 0; row < contactRowCount; ++row) name.SetContactInfoValueData(row, "1");
    name.SetContactInfoValueData(7, "other");
    EXPECT_EQ(name.SetLabelDataForId(14, "x"), Result::fail);
    name.SetTel2("555-2");
    Util::TString value;
    EXPECT_TRUE(name.GetLabelData("alt. phone", value) && value == "555-2");
    name.SetContactInfoValueData(1, "");
    // Choosing a label brings in the value already kept under it: the emptied row 1 shows "other",
    // which was entered in row 7.
    name.SetContactInfoIDData(1, 21);
    EXPECT_STREQ(name.GetContactInfoValueData(1), "other");

    CName copy(0, featurePlain);
    copy.CopyContactInfo(name);
    EXPECT_TRUE(copy.GetNameDataPtr()->CompareContantInfo(*name.GetNameDataPtr()));

    short button = 0;
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.Find(637)->GetChoices().entries.size(), 17u);
        EXPECT_EQ(form.Find(646)->GetText(), "1");
        form.Click(buttonOK);
    };
    // With true and a place for the button, the call comes back after the dialog has been closed,
    // so person.use has to be set before it.
    FormWinCreate(
        GetOVListsInstance(), 1468,
        [](auto, auto, auto, auto, auto, auto) -> std::int64_t { return 0; }, nullptr, 0, nullptr,
        0, 0, nullptr, true, &button, GetContactRowBindings(name));
    EXPECT_EQ(button, buttonOK);
}

// The rows are full, so 555-2 is kept without a row. Emptying it has to clear that kept value too;
// otherwise row 1, once given the label of the second number, would bring 555-2 back. The first
// number must come through unchanged.
TEST_F(NamesTest, AnEmptiedNumberThatNoRowShowsDoesNotComeBack) {
    CName name(AddName("Cora"), featurePlain);
    for (int row = 0; row < contactRowCount; ++row) name.SetContactInfoValueData(row, "1");
    name.SetTel2("555-2");
    name.SetContactInfoIDData(0, 14);
    name.SetTel1("555-1");
    name.SetTel2("");
    name.SetContactInfoValueData(1, "");
    name.SetContactInfoIDData(1, contactAltPhone);
    EXPECT_STREQ(name.GetTel2(), "");
    EXPECT_STREQ(name.GetTel1(), "555-1");
}
