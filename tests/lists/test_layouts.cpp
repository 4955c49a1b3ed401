// Layout tables: a record with a member of every kind, and the members of groups as sub-rows.
#include <filesystem>

#include "lists/items/el_citem.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/record_table.h"
#include "platform/rollbook/row_text_store.h"
#include "platform/rollbook/sub_table.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

namespace {

// Checks how one constexpr layout drives records in memory and in the file. The layout ties the
// members of Partner to columns and sub-tables; partnerInfo, built from it, initializes, compares,
// copies and clears records, while the RecordTable made by LayoutTest::Table stores and reads them
// with their sub-rows. The static_asserts pin down which layouts the compiler must refuse.
// GroupTest then goes through CItem to the item_members table, where the members of a group are
// rows of their own. The tables for Partner have to be created before anything is inserted, which
// the constructor of LayoutTest does.
struct Phone {
    std::string number;
    std::int32_t rep = 0;
};
struct Site {
    char lines[2][8] = {};
    char gateCode[8] = {};
    std::vector<Phone> phones;
};
struct Wages {
    BalType rate;
};

struct PartnerFields {
    char name[8] = {};
    std::uint8_t deleted = 0;
    char address[3][6] = {};
    struct {
        char number[9] = {};
        std::int16_t kind = -1;
    } bank;
    std::int64_t serial = 0;
    double weight = 0;
    OVDecimal64 factor;
    BalType limits[2];
    BalType balance;
    DateType32 seen;
    std::int32_t terms = 0;
    std::int32_t reserved = 0;
    std::int32_t transactionCount = 0;
};
struct Partner : PartnerFields {
    using Plain = PartnerFields;
    std::string notes;
    std::string card;
    CShip shipVia;
    std::map<int, Site> sites;
    std::optional<Wages> wages;
    std::vector<int> scratch;
};
struct PartnerRow {
    EdListItemHdrTag header;
    RowText<6> address[3];
    std::int64_t serial;
    std::int32_t shipVia;
};

using Record = Partner;
using Row = PartnerRow;

// clang-format off
constexpr SubTable phones("partner_phones", "site",
    SUB_COLUMN(Phone, number, "number"),
    SUB_COLUMN(Phone, rep, "rep_id").Names(EL_SALES_REP));
// The rows nest: a phone row carries partner_id, its site and its place. The place of a site is
// its key in the map and that of a phone its index, so the second phone of site 3 has site = 3 and
// place = 1.
constexpr SubTable sites("partner_sites", "partner_id",
    SUB_COLUMN(Site, lines, "line"),
    SUB_COLUMN(Site, gateCode, "gate_code").Secret(),
    SUB_ROWS_OF(Site, phones, phones));
constexpr SubTable wages("partner_wages", "partner_id", SUB_COLUMN(Wages, rate, "rate"));

// Columns of an array are numbered from 1, so address[2] becomes address_3. Internal keeps balance
// out of a userFields copy but not out of the comparison, while Uncompared lets records with
// different seen be equal. scratch and reserved aren't stored, yet they are still copied, compared
// and cleared.
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    EngineColumns<Record>::Deleted(),
    COLUMN(address, "address"),
    COLUMN(bank.number, "bank_number").Secret(),
    COLUMN(bank.kind, "bank_kind"),
    COLUMN(serial, "serial"),
    COLUMN(weight, "weight"),
    COLUMN(factor, "factor"),
    COLUMN(limits, "credit_limit"),
    COLUMN(balance, "balance").Internal(),
    COLUMN(seen, "seen").Uncompared(),
    COLUMN(terms, "terms_id").Names(EL_TERM),
    COLUMN(notes, "notes"),
    COLUMN(card, "card").Secret(),
    COLUMN(shipVia, "ship_id").Names(EL_SHIP),
    SUB_ROWS(sites, sites),
    SUB_ROWS(wages, wages),
    MEMBER(scratch),
    NeverStored(MEMBER(reserved)));
// clang-format on
constexpr DataListInfo partnerInfo(layout);

// Whether the compiler takes what the function makes.
template <auto make>
constexpr bool compiles = requires {
    typename std::bool_constant<(make(), true)>;
};

// Shaped so that one byte is padding: name takes bytes 0 to 5, deleted is byte 6, byte 7 is free
// and serial starts at 8. A layout has to pass although no line covers that byte.
struct NotedFields {
    char name[6] = {};
    std::uint8_t deleted = 0;  // a byte is free behind it
    std::int64_t serial = 0;
};
struct Noted : NotedFields {
    using Plain = NotedFields;
    std::string notes;
};
#define NOTED(member) SUB_COLUMN(Noted, member, #member)
template <class... Lines>
constexpr void WithNotes(const Lines&... lines) {
    RecordLayout(lines..., NOTED(notes));
}
static_assert(compiles<[] { WithNotes(NOTED(name), NOTED(deleted), NOTED(serial)); }>);
static_assert(!compiles<[] { WithNotes(NOTED(name), NOTED(deleted)); }>);
// Without deleted, bytes 6 and 7 are both uncovered, and padding accounts for only one of them.
static_assert(!compiles<[] { WithNotes(NOTED(name), NOTED(serial)); }>);
static_assert(!compiles<[] { RecordLayout(NOTED(name), NOTED(deleted), NOTED(serial)); }>);
static_assert(
    !compiles<[] { WithNotes(NOTED(name), NOTED(name), NOTED(deleted), NOTED(serial)); }>);
static_assert(
    !compiles<[] { WithNotes(SUB_COLUMN(Noted, name, "notes"), NOTED(deleted), NOTED(serial)); }>);
static_assert(!compiles<[] { NOTED(serial).Secret(); }>);
static_assert(!compiles<[] { NOTED(deleted).Names(EL_TERM); }>);

BalType Money(int whole) { return BalCreate(BalType::positive, whole, 0); }

// Each gives one member a value.
const struct {
    // Some values are picked to show a loss: -(2^40) doesn't fit in 32 bits, 70,000 characters
    // exceed a 16-bit length, 0.1 has no exact binary form, and kind becomes -2 because -1 is its
    // default. A new kind of member needs an entry here to be covered by the loop over this table.
    const char* member;
    void (*set)(Partner&);
    // False means that a record read back looks as if the member had never been set. The fixture
    // leaves such members out of full, so that full can equal what is read from the file.
    bool isStored = true;
} changes[] = {
    {"name", [](Partner& p) { StoreText(p.name, "Acme"); }},
    {"address", [](Partner& p) { StoreText(p.address[2], "Rome"); }},
    {"bank number", [](Partner& p) { StoreText(p.bank.number, "12345678"); }},
    {"bank kind", [](Partner& p) { p.bank.kind = -2; }},
    {"serial", [](Partner& p) { p.serial = -(std::int64_t{1} << 40); }},
    {"weight", [](Partner& p) { p.weight = 0.1; }},
    {"factor", [](Partner& p) { p.factor = BalType_HUNDRED_PCT.value; }},
    {"zero is not blank", [](Partner& p) { p.limits[1] = Money(0); }},
    {"notes", [](Partner& p) { p.notes.assign(70'000, 'n'); }},
    {"card", [](Partner& p) { p.card = "4111 1111"; }},
    {"element", [](Partner& p) { p.shipVia.SetRecNum(1); }},
    {"site", [](Partner& p) { StoreText(p.sites[7].lines[1], "Dock 4"); }},
    {"gate code", [](Partner& p) { StoreText(p.sites[7].gateCode, "sesame"); }},
    {"phones",
     [](Partner& p) {
         p.sites[3].phones.assign({{"555-1", 0}, {"555-2", 4}});
     }},
    {"block", [](Partner& p) { p.wages = Wages{Money(20)}; }},
    {"never stored", [](Partner& p) { p.reserved = 1; }, false},
    {"without a column", [](Partner& p) { p.scratch = {1}; }, false},
};

class LayoutTest : public ListTest {
  protected:
    // A Partner that is initialized by the layout and compared by it, so == follows AreEqual and
    // its exceptions, such as seen.
    struct Made : Partner {
        Made() { partnerInfo.Init(this, featurePlain); }
        bool operator==(const Made& other) const { return partnerInfo.AreEqual(this, &other); }
    };

    LayoutTest() {
        EXPECT_OK(Table().Create());
        for (const auto& change : changes) {
            if (change.isStored) change.set(full);
        }
    }
    static RecordTable Table() {
        return {*DBMgr::DBManager::GetActiveFileMgr(), "partners", partnerInfo};
    }
    // Passes 0 for a new record and gets its number back. The first record of a test is 1, which
    // the SQL in the tests relies on.
    static int Insert(const Partner& partner) {
        int recNum = 0;
        std::int64_t change;
        EXPECT_OK(Table().Insert(recNum, &partner, change));
        return recNum;
    }
    static void Update(int recNum, const Partner& partner) {
        std::int64_t change;
        EXPECT_OK(Table().Update(recNum, &partner, change));
    }
    static void Read(int recNum, Partner& partner) {
        std::int64_t change;
        EXPECT_OK(Table().Read(recNum, &partner, change));
    }
    // Without a row it returns the message of the status, so a failed statement shows its reason
    // in the comparison that fails.
    static std::string Ask(const std::string& sql) {
        DBMgr::Statement answer = Db().Prepare(sql);
        return answer.Next() ? answer.GetText(0) : answer.GetStatus().GetMessage();
    }

    Made full;
};

TEST_F(LayoutTest, ComparesCopiesStoresAndClearsEveryKindOfMember) {
    const Made empty;
    for (const auto& change : changes) {
        SCOPED_TRACE(change.member);
        Made changed, copy, read;
        change.set(changed);
        EXPECT_FALSE(changed == empty);
        partnerInfo.Copy(&copy, &changed, userFields);
        EXPECT_TRUE(copy == changed);
        Read(Insert(changed), read);
        EXPECT_TRUE(read == (change.isStored ? changed : empty));
        partnerInfo.Clear(&changed);
        EXPECT_TRUE(changed == empty);
        EXPECT_FALSE(copy == empty) << "a copy shares nothing";
    }
}

TEST_F(LayoutTest, KeepsTheGroupsOfFieldsApart) {
    full.balance = Money(5);
    full.transactionCount = 3;
    Made edited, kept;
    partnerInfo.Copy(&edited, &full, userFields);
    partnerInfo.Copy(&kept, &full, internalFields);
    EXPECT_TRUE(edited.balance.IsBlank());
    EXPECT_EQ(kept.balance, Money(5));
    EXPECT_TRUE(kept.sites.empty() && !*kept.name);
    EXPECT_EQ(edited.transactionCount + kept.transactionCount, 0);

    // balance alone makes the difference. transactionCount isn't in the layout: it is 3 in full
    // and 0 in edited, and still is further down, where the two count as equal.
    EXPECT_FALSE(edited == full);
    edited.balance = full.balance;
    edited.seen = {1, 2, 2024};
    EXPECT_TRUE(edited == full);
}

TEST_F(LayoutTest, FillsRowsAndNamesColumns) {
    RecordTable table = Table();
    DBMgr::Statement selected = table.SelectOne(Insert(full));
    ASSERT_TRUE(selected.Next());
    PartnerRow row{};
    table.FillRow(selected, reinterpret_cast<unsigned char*>(&row));
    EXPECT_STREQ(row.address[2], "Rome");
    EXPECT_EQ(row.serial, full.serial);
    EXPECT_EQ(row.shipVia, 1);
    // Only the third line of the address was set. Filled texts are given back one by one, and
    // emptyRowText is passed over.
    for (const auto& text : row.address) {
        if (text != emptyRowText)
            ElFreeVariableCacheBuf(const_cast<char*>(static_cast<const char*>(text)));
    }
    EXPECT_EQ(Ask("SELECT address_3 FROM partners"), "Rome");
    EXPECT_EQ(Ask("SELECT line_2 FROM partner_sites WHERE partner_id = 1 AND place = 7"), "Dock 4");
    EXPECT_EQ(Ask("SELECT number FROM partner_phones WHERE site = 3 AND place = 1"), "555-2");
}

TEST_F(LayoutTest, SubRowsKeepTheirPlacesAndLeaveWithTheirOwner) {
    const int first = Insert(full), second = Insert(full);
    Made fewer, read;
    partnerInfo.Copy(&fewer, &full, allFields);
    // Both phones belong to site 3, so erasing it has to remove rows two levels down.
    fewer.sites.erase(3);
    fewer.wages.reset();
    Update(first, fewer);
    Read(first, read);
    EXPECT_TRUE(read == fewer);
    EXPECT_EQ(read.sites.begin()->first, 7);
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM partner_phones WHERE partner_id = 1"), "0");
    Read(second, read);
    EXPECT_TRUE(read == full);

    // Marking the owner as deleted removes its sub-rows. What remains belongs to the first record:
    // one site, no phones and no wages, which joins up to "100".
    full.deleted = 1;
    Update(second, full);
    EXPECT_EQ(Ask("SELECT (SELECT COUNT(*) FROM partner_sites) || (SELECT COUNT(*) FROM"
                  " partner_phones) || (SELECT COUNT(*) FROM partner_wages)"),
              "100");
    EXPECT_EQ(Ask("SELECT GROUP_CONCAT(bank_number = '') FROM partners"), "0,1")
        << "what is deleted keeps no secret";
}

TEST_F(LayoutTest, SecretsOfSubRowsAreSealedAndOutliveAMissingKey) {
    const int recNum = Insert(full);
    const std::string stored =
        Ask("SELECT gate_code || card || bank_number FROM partner_sites, partners WHERE place = 7");
    for (const char* secret : {"sesame", "4111 1111", "12345678"}) {
        EXPECT_EQ(stored.find(secret), std::string::npos);
    }
    // Puts the sealed code of site 7 into the row of site 3, which has none of its own. The last
    // check expects it to read as empty there.
    EXPECT_OK(Db().Execute(
        "UPDATE partner_sites SET gate_code = (SELECT MAX(gate_code) FROM partner_sites)"
        " WHERE place = 3"));

    // Without the key file the record can still be read, with an empty gate code. Saving it in
    // that state mustn't write the empty text over the sealed one, so once the keys are back the
    // code has to be "sesame" again.
    std::filesystem::rename(path + ".keys", path + ".away");
    Reopen();
    Made read;
    Read(recNum, read);
    EXPECT_STREQ(read.sites[7].gateCode, "");
    Update(recNum, read);

    std::filesystem::rename(path + ".away", path + ".keys");
    Reopen();
    Read(recNum, read);
    EXPECT_STREQ(read.sites[7].gateCode, "sesame");
    EXPECT_STREQ(read.sites[3].gateCode, "") << "a secret opens only in its own row";
}

TEST_F(LayoutTest, FindsWhatSubRowsName) {
    // An empty record comes first, so the search has two records to choose from and the right
    // answer is number 2.
    Insert(Made());
    const int recNum = Insert(full);
    std::set<int> found;
    // 4 is used in this record, but for a sales rep. A search that matched the number without the
    // list would find it here.
    EXPECT_OK(Table().FindNaming(EL_TERM, 4, found));
    EXPECT_TRUE(found.empty());
    EXPECT_OK(Table().FindNaming(EL_SALES_REP, 4, found));
    EXPECT_EQ(found, std::set{recNum});

    std::vector<std::pair<int, std::int64_t>> named;
    partnerInfo.ForEachReference(
        &std::as_const(full), [&](const OVDataDict& field, const void* in) {
            named.emplace_back(field.GetNamedList(), GetRecordNumber(field, in));
        });
    // Unset references are visited too, with number 0. The order is that of the layout: terms,
    // shipVia, then the phones of site 3.
    EXPECT_EQ(named,
              (decltype(named){{EL_TERM, 0}, {EL_SHIP, 1}, {EL_SALES_REP, 0}, {EL_SALES_REP, 4}}));
}

class GroupTest : public ListTest {
  protected:
    GroupTest() {
        group.SetName("Kit", {});
        group.SetType(ITEM_GROUP);
        group.SetIsGroup(1);
        group.SetSubCount(3);
        group.SetSubItem(2, paint);
        EXPECT_EQ(group.Save(), Result::ok);
    }
    // Builds a new CItem from the record number, so the answer isn't taken from the changes that
    // group itself holds.
    int StoredMember() const {
        return CItem(group.GetRecNum(), featurePlain).GetSubItem(2).GetRecNum();
    }

    // The order here settles the record numbers: paint is 1, brush 2 and the group, saved by the
    // constructor, 3. TakesOverTheTableOfEarlierVersions writes these numbers into its SQL.
    CItem paint{Add<CItem>("Paint"), featurePlain}, brush{Add<CItem>("Brush"), featurePlain};
    CItem group{0, featurePlain};
};

TEST_F(GroupTest, MembersAreInUseAndFollowAMerge) {
    EXPECT_TRUE(IsNamedInLists(paint));
    EXPECT_FALSE(IsNamedInLists(brush));
    EXPECT_OK(ReplaceInLists(paint, brush));
    EXPECT_FALSE(IsNamedInLists(paint));
    EXPECT_EQ(StoredMember(), brush.GetRecNum());

    ASSERT_TRUE(group.DeleteElement());
    EXPECT_FALSE(IsNamedInLists(brush));
    EXPECT_FALSE(Db().Prepare("SELECT place FROM item_members").Next());
}

TEST_F(GroupTest, AGroupWhoseMembersCantBeReadIsNotSavedEmpty) {
    // While the table is away the members can't be read, and the change of name is refused. Once
    // it is back, the same object can be edited and its save keeps paint in place 2.
    EXPECT_OK(Db().Execute("ALTER TABLE item_members RENAME TO away"));
    CItem edited(group.GetRecNum(), featurePlain);
    EXPECT_TRUE(Result::Failed(edited.SetName("Set", {})));
    EXPECT_OK(Db().Execute("ALTER TABLE away RENAME TO item_members"));
    EXPECT_EQ(edited.SetName("Set", {}), Result::ok);
    EXPECT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(StoredMember(), paint.GetRecNum());
}

TEST_F(GroupTest, MembersThatCantBeWrittenFailTheWholeSave) {
    // The trigger stops place 3 only, so the new member in place 2 could be written. The failure
    // has to take back that member and the new name together.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER no_room BEFORE INSERT ON item_members WHEN NEW.place = 3"
                     " BEGIN SELECT RAISE(ABORT, 'no room'); END"));
    group.SetName("Set", {});
    group.SetSubItem(2, brush);
    group.SetSubCount(4);
    group.SetSubItem(3, brush);
    EXPECT_TRUE(Result::Failed(group.Save()));
    EXPECT_STREQ(CItem(group.GetRecNum(), featurePlain).GetName(), "Kit");
    EXPECT_EQ(StoredMember(), paint.GetRecNum());
}

TEST_F(GroupTest, TakesOverTheTableOfEarlierVersions) {
    // This row names brush, while the constructor had stored paint, so reading "Brush" shows that
    // the value came from the replaced table. After reopening, the table has to serve for saving
    // as well.
    EXPECT_OK(Db().Execute(
        "DROP TABLE item_members; CREATE TABLE item_members (item_id INTEGER NOT NULL, place"
        " INTEGER NOT NULL, member_id INTEGER NOT NULL, PRIMARY KEY (item_id, place));"
        " INSERT INTO item_members VALUES (3, 2, 2)"));
    Reopen();
    CItem read(3, featurePlain);
    EXPECT_STREQ(read.GetSubItem(2).GetName(), "Brush");
    read.SetSubItem(2, paint);
    EXPECT_EQ(read.Save(), Result::ok);
    EXPECT_EQ(StoredMember(), paint.GetRecNum());
}

}  // namespace
