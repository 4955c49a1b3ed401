// Lists in a company file that is half made, damaged, or can't be read for a while.
#include <algorithm>
#include <fstream>

#include "lists/small/el_cpmet.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_cstyl.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/verify.h"
#include "tests/lists/lists.h"

namespace {

// Puts company files into states that ordinary work doesn't leave behind and checks what the lists
// make of them. The first test kills a second program while it creates a file; the others damage a
// finished one with SQL, by changing a byte, or through a second user. After Reopen, or on the
// next save or lock, the list must still show the records it can, or say why it refuses. Refusal
// turns a failed save into its message for these checks.
TEST(NewCompany, AKilledProgramLeavesNoFileThatLacksItsStandardElements) {
    // Halts the program at the first element that it adds to a list.
    struct Halt : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_list != list) return;
            OtherProgram::Tell(pipe, 1);
            // Holds the program in the middle of its work until it is killed, so that none of its
            // clean-up runs.
            pause();
        }
        EdListTag* list;
        int pipe;
    };
    TemporaryFolder folder;
    const std::string path = folder / "books.orv";
    for (EdListTag* list :
         {GetPayMethListPtr(), GetCustomStyleListPtr(), GetSalesTaxCodeListPtr()}) {
        // The file is made by a separate process, since the test itself has to outlive the kill.
        OtherProgram maker([&](int pipe) {
            Halt halt;
            halt.list = list;
            halt.pipe = pipe;
            // This is reached when no element was added to the list; the test then hears the
            // result code instead of the 1 from the halt.
            OtherProgram::Tell(pipe, CreateCompany(path, "Ben").GetCode());
        });
        ASSERT_EQ(maker.Hear(), 1);
        maker.Kill();
        // The unfinished file must not lie under its final name, where it would be taken for a
        // company.
        EXPECT_FALSE(std::filesystem::exists(path));
    }
    // What the killed programs left behind must not hinder a new attempt at the same path.
    EXPECT_OK(CreateCompany(path, "Ann"));
    CloseCompany();
}

class DamagedFileTest : public ListTest {
  protected:
    // Tries to add a shipping method and returns the reason for the failure; the text stays empty
    // when the save succeeds.
    static std::string Refusal(const char* name) {
        CShip ship(0, featurePlain);
        ship.SetName(name, CBFunctor0());
        char text[256] = "";
        Util::TString help;
        short object = 0;
        ship.GetErrorStringForResult(ship.Save(), text, help, object);
        return text;
    }
};

TEST_F(DamagedFileTest, AnImpossibleChangeNumberHindersNobody) {
    const int ups = Add("UPS"), fedEx = Add("FedEx");
    // The first is the largest signed 64-bit number, to which nothing can be added, and the second
    // isn't a number at all.
    for (const char* number : {"9223372036854775807", "'5551234567 x'"}) {
        SCOPED_TRACE(number);
        ASSERT_OK(Db().Execute(std::string("UPDATE ship_methods SET name = 'UPS', change = ") +
                               number + " WHERE recnum = " + std::to_string(ups)));
        Reopen();
        OtherUser ben(path);
        const int added = Add("DHL");
        // Ben numbers his change one above that of DHL. If DHL had been given a number derived
        // from the damaged one, his change could not follow it and would be missed.
        EXPECT_OK(ben.database->Execute(
            "UPDATE ship_methods SET name = 'Post', change ="
            " (SELECT change + 1 FROM ship_methods WHERE recnum = " +
            std::to_string(added) + ") WHERE recnum = " + std::to_string(fedEx)));
        EXPECT_OK(EdListTakeOverChanges());
        EXPECT_EQ(Names(GetShipListPtr()), "DHL Post UPS");
        CShip damaged(ups, featurePlain);
        damaged.SetName("Parcels", CBFunctor0());
        EXPECT_EQ(damaged.Save(), Result::ok);
        EXPECT_EQ(Names(GetShipListPtr()), "DHL Parcels Post");
        // DHL goes again so that the next round can add it under the same name.
        EXPECT_TRUE(CShip(added, featurePlain).DeleteElement());
    }
}

TEST_F(DamagedFileTest, AListWithoutFurtherChangeNumbersSaysSo) {
    Add("UPS");
    // This is 2 to the power of 62. Saving is refused with a message that names the cause, while
    // the elements already there can still be read.
    ASSERT_OK(Db().Execute("UPDATE ship_methods SET change = 4611686018427387904"));
    Reopen();
    EXPECT_NE(Refusal("FedEx").find("impossible change number"), std::string::npos);
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
}

TEST_F(DamagedFileTest, NumbersThatNoRecordHasHideNone) {
    const int ups = Add("UPS");
    // An inactive value of 2 still counts as hidden and is read into the record as 1, and a change
    // number of 0 must not keep the record out of the list.
    ASSERT_OK(Db().Execute("UPDATE ship_methods SET change = 0, inactive = 2"));
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    EXPECT_TRUE(CShip(ups, featurePlain).GetIsHidden());
    CShip edited(ups, featurePlain);
    ASSERT_TRUE(edited.ReadFromDisk());
    EXPECT_EQ(edited.GetIsHidden(), 1);
    EXPECT_EQ(edited.SetIsHidden(false, CBFunctor0()), Result::ok);
    EXPECT_EQ(edited.Save(), Result::ok);
    // Saving has written proper values again, so the check finds nothing to report.
    EXPECT_EQ(EdListVerify(GetShipListPtr(), false), 0);
}

TEST_F(DamagedFileTest, AnIndexThatLacksRecordsHidesNone) {
    Add("UPS");
    // It gets the contents of an empty one.
    ASSERT_OK(
        Db().Execute("PRAGMA writable_schema = ON; UPDATE sqlite_master SET rootpage ="
                     " (SELECT rootpage FROM sqlite_master WHERE name = 'vehicles_change')"
                     " WHERE name = 'ship_methods_change'"));
    // SQLite reads the altered schema when the file is opened again. No vehicle was added, so the
    // borrowed index is empty, and a list read through it would have no elements.
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
}

TEST_F(DamagedFileTest, ARecordWithAWrongNumberIsListedOrReported) {
    const std::vector<std::string> names{"UPS", "FedEx", "DHL"};
    for (const std::string& name : names) Add(name.c_str());
    // Changes the number of FedEx in the bytes of the file, which has to be closed meanwhile so
    // that the program neither holds nor overwrites them.
    const auto changeNumberOfFedEx = [&](char number) {
        CloseCompany();
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        const std::string contents(std::istreambuf_iterator<char>(file), {});
        // The number of a record lies equally far before the name in each of them.
        std::size_t distance = 20;
        const auto isNumber = [&](const std::string& name) {
            // The position in the vector gives the expected number: UPS must have 1 and DHL 3 at
            // the same distance before the name. The argument has to be a reference into the
            // vector, as the position comes from its address.
            return contents[contents.find(name) - distance] == 1 + (&name - names.data());
        };
        while (distance > 0 && !(isNumber(names.front()) && isNumber(names.back()))) --distance;
        // A distance of 0 means that the place wasn't found, and no byte is changed.
        ASSERT_GT(distance, 0);
        file.seekp(static_cast<std::streamoff>(contents.find("FedEx") - distance)).put(number);
        file.close();
        Reopen();
    };
    // No other record has the number 9, so FedEx is simply listed under it and the check has
    // nothing to report.
    changeNumberOfFedEx(9);
    EXPECT_EQ(Names(GetShipListPtr()), "DHL FedEx UPS");
    EXPECT_EQ(CShip(9, featurePlain).GetName(), std::string("FedEx"));
    EXPECT_EQ(EdListVerify(GetShipListPtr(), false), 0);

    // The numbers 1 and 3 belong to UPS and DHL. Two records then claim one number, so the list
    // holds two elements, and the check reports one problem whether or not it is asked to fix it.
    for (const char taken : {1, 3}) {
        changeNumberOfFedEx(taken);
        EXPECT_EQ(GetShipListPtr()->GetTotUsed(), 2);
        for (const bool fix : {false, true}) EXPECT_EQ(EdListVerify(GetShipListPtr(), fix), 1);
    }
}

TEST_F(DamagedFileTest, NothingIsLockedOrSavedWhileTheChangesOfOthersCantBeRead) {
    const int ups = Add("UPS");
    OtherUser ben(path);
    // The high change number makes this record news to the first program, and its number of -1
    // makes it one that can't be taken over.
    ASSERT_OK(
        ben.database->Execute("INSERT INTO ship_methods (recnum, change) VALUES (-1, 1000000000)"));
    // A lock is worth nothing while the record may be out of date, so a failure to read the
    // changes of others refuses locks and saves alike.
    EXPECT_FALSE(CShip(ups, featurePlain).AcquireWriteLock());
    EXPECT_FALSE(EdListLockList(nullptr, GetShipListPtr()));
    EXPECT_NE(GetLockFailure().GetMessage().find("damaged"), std::string::npos);
    EXPECT_NE(Refusal("FedEx").find("damaged"), std::string::npos);

    ASSERT_OK(ben.database->Execute("DELETE FROM ship_methods WHERE recnum = -1"));
    EXPECT_EQ(Refusal("FedEx"), "");
    // The kept failure is cleared once the changes can be read again.
    EXPECT_OK(GetLockFailure());
}

}  // namespace
