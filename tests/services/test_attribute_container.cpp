/*
 * Checks that named values, told apart by name and owner, are kept in the company file with the
 * element they belong to. Set changes a container in memory and Save writes it; the fixture's Save
 * wraps that in a transaction and commits it. A container reads its stored values when they are
 * first needed, so a fresh one from Of shows what is in the file. Much here guards one rule:
 * saving a container that has not read its values must not wipe them.
 */
#include "platform/traitbox/attribute_container.h"

#include <memory>
#include <new>

#include "tests/store/company.h"

namespace {

constexpr const char* owner = "{086E176F-79E4-4900-A1E3-9FEC8812518A}";

CAttributeContainer Of(int recNum) {
    CAttributeContainer container;
    container.SetListOwnerAccessFlag(256, ElementRef(OvEnumerations::EL_SHIP, recNum));
    return container;
}

std::string ValueOf(const CAttributeContainer& container, const char* name) {
    const std::string* value = container.Find(name, owner);
    return value ? *value : "(none)";
}

class Attributes : public CompanyTest {
  protected:
    static void Save(const CAttributeContainer& container) {
        DBMgr::DMTransactionHelper transaction;
        ASSERT_TRUE(container.Save().Succeeded());
        ASSERT_TRUE(transaction.Commit().Succeeded());
    }
};

TEST_F(Attributes, AreKeptWithTheirElement) {
    // Where a record may have it.
    alignas(8) unsigned char record[sizeof(CAttributeContainer) + 1];
    auto* container = new (record + 1) CAttributeContainer(Of(5));
    EXPECT_EQ(container->Set("Depot", owner, "Malm\xF6"), Result::ok);
    // The same name under another owner is a separate value and must not replace the first.
    EXPECT_EQ(container->Set("Depot", "{other}", "Oslo"), Result::ok);
    EXPECT_TRUE(container->AttributesNeedToBeSaved());
    Save(*container);
    EXPECT_FALSE(container->AttributesNeedToBeSaved());
    EXPECT_EQ(ValueOf(Of(5), "Depot"), "Malm\xF6");
    EXPECT_EQ(ValueOf(Of(6), "Depot"), "(none)");
    container->~CAttributeContainer();
}

TEST_F(Attributes, MoveWithACopyToAnotherRecord) {
    CAttributeContainer first = Of(5);
    first.Set("Depot", owner, "Oslo");
    Save(first);

    CAttributeContainer duplicate = Of(5);
    // The duplicate has not been read yet, so its values still have to come from record 5 when the
    // number changes. It can't be saved until it has a real number.
    duplicate.SetRecNum(newRecNum);
    EXPECT_EQ(duplicate.Save().Succeeded(), false);
    duplicate.SetRecNum(8);
    Save(duplicate);
    EXPECT_EQ(ValueOf(Of(8), "Depot"), "Oslo");
    EXPECT_EQ(ValueOf(Of(5), "Depot"), "Oslo");
}

TEST_F(Attributes, OfTwoContainersEachSavesWhatWasSetInIt) {
    CCompanyFileAttributeContainer first, second;
    first.Set("Depot", owner, "Oslo");
    second.Set("Route", owner, "North");
    EXPECT_TRUE(first.Save().Succeeded());
    // The second container never saw Depot, and its save must leave that value in place.
    EXPECT_TRUE(second.Save().Succeeded());
    const CCompanyFileAttributeContainer stored;
    EXPECT_EQ(*stored.Find("Depot", owner), "Oslo");
    EXPECT_EQ(*stored.Find("Route", owner), "North");
}

TEST_F(Attributes, WhatWasNeverReadOrIsClearedStaysInTheFile) {
    CAttributeContainer first = Of(5);
    first.Set("Depot", owner, "Oslo");
    Save(first);

    // Clearing empties only the container. The file still has Depot, so a fresh container for the
    // same record differs from this one.
    first.ClearAttributes();
    EXPECT_FALSE(first == Of(5));
    EXPECT_EQ(ValueOf(first, "Depot"), "(none)");
    first = Of(5);
    EXPECT_TRUE(first == Of(5));
    Save(first);

    // A new element that is looked at before it stands for a record.
    CAttributeContainer unbound;
    // This lookup, made before there is a record, must not count as having read the values, or the
    // save below would drop Depot.
    EXPECT_EQ(ValueOf(unbound, "Depot"), "(none)");
    unbound.SetListOwnerAccessFlag(256, ElementRef(OvEnumerations::EL_SHIP, 5));
    Save(unbound);
    EXPECT_EQ(ValueOf(Of(5), "Depot"), "Oslo");
}

TEST_F(Attributes, CleaningDropsOnlyWhatIsNotValid) {
    // Written by SQL, since Set refuses an empty name and a control character, as the end of the
    // test shows. A line break is valid; the long name has 33 characters.
    for (const char* row :
         {"'', 'no name'", "'Depot', 'Oslo'", "'Notes', 'two' || char(10) || 'lines'",
          "'Bell', char(7)", "'A name of more than 31 characters', 'x'"}) {
        ASSERT_TRUE(
            Db().Execute("INSERT INTO element_attributes (list, record, owner, name, value) "
                         "VALUES (7, 5, '" +
                         std::string(owner) + "', " + row + ")")
                .Succeeded());
    }
    CAttributeContainer container = Of(5);
    EXPECT_TRUE(container.CleanAttributes());
    // The second call finds nothing left to drop and says so.
    EXPECT_FALSE(container.CleanAttributes());
    Save(container);
    const CAttributeContainer kept = Of(5);
    EXPECT_EQ(ValueOf(kept, "Depot"), "Oslo");
    EXPECT_EQ(ValueOf(kept, "Notes"), "two\nlines");
    EXPECT_EQ(ValueOf(kept, "Bell"), "(none)");
    EXPECT_EQ(ValueOf(kept, ""), "(none)");

    EXPECT_TRUE(Result::Failed(container.Set("", owner, "x")));
    EXPECT_TRUE(Result::Failed(container.Set("Bell", owner, "\a")));
}

TEST_F(Attributes, AnElementWhoseAttributesCantBeReadKeepsThem) {
    CAttributeContainer first = Of(5);
    first.Set("Depot", owner, "Oslo");
    Save(first);
    CAttributeContainer second = Of(5);
    // The container is bound but not yet read, so its first lookup fails. The failed Set must
    // leave nothing behind that the later save would write over Oslo.
    DBMgr::DBManager::Close();
    EXPECT_EQ(ValueOf(second, "Depot"), "(none)");
    EXPECT_TRUE(Result::Failed(second.Set("Depot", owner, "Bergen")));
    Reopen();
    Save(second);
    EXPECT_EQ(ValueOf(Of(5), "Depot"), "Oslo");
}

}  // namespace
