// Names of people as texts, and rows of the list cache that come from queries.
#include "lists/names/el_name.h"
#include "platform/rollbook/verify.h"
#include "tests/lists/query_row.h"
#include "tests/names/names.h"

namespace {

// Feeds prepared rows to a reader in place of a real query. Get returns null once the position has
// passed the last row, and Next may go on counting beyond it. The pointer from Get points into
// rows, so rows must stay unchanged while a reader holds it. The position outlives a call, so two
// calls given the same object share one pass over the rows.
struct QueryRows : DQE::IDBResultSetIterator {
    const QueryRow* Get() const override { return at < rows.size() ? &rows[at] : nullptr; }
    void Next() override { ++at; }
    std::vector<QueryRow> rows;
    std::size_t at = 0;
};

// Reaches the cached row itself, for fields that the tests compare without a getter. The result of
// GetRow is used unchecked, so recNum must belong to a name in the list.
const NameListTag& RowOf(int recNum) {
    return *reinterpret_cast<NameListTag*>(GetNameListPtr()->GetRow(recNum));
}

}  // namespace

// The cases near the limit matter most. A last name of 19, comma and space, and a first name of 20
// make 41 characters, which still fit whole. With 25 and 25 the first name is dropped but its
// separating space stays, hence the two spaces before Q; in first-last order just the last name is
// left. A last name of 45 letters is cut to 41.
TEST_F(NamesTest, APersonsNameIsPutTogetherWithinItsWidth) {
    const std::string f20(20, 'f'), f25(25, 'f'), l19(19, 'l'), l25(25, 'l'), l45(45, 'l');
    const struct {
        std::string first, middle, last;
        bool lastFirst;
        std::string name;
    } cases[] = {
        {"John", "", "Smith", true, "Smith, John"},
        {"John", "Q", "Smith", false, "John Q Smith"},
        {"", "Q", "Smith", true, "Smith, Q"},
        {"", "", "Smith", true, "Smith"},
        {"John", "", "", false, "John"},
        {"John", "Q", "", true, "John Q"},
        {f25, "Q", l25, true, l25 + ",  Q"},
        {f25, "Q", l25, false, l25},
        {f20, "", l19, true, l19 + ", " + f20},
        {"John", "", l45, true, l45.substr(0, 41)},
    };
    // The 45-letter last name in the last case cannot meet this condition, so the failing check is
    // announced before the loop.
    failedChecks.Expect("llen < LN_NAME");
    for (const auto& c : cases) {
        char name[LN_NAME + 1];
        NameMerge(name, c.first.c_str(), c.middle.c_str(), c.last.c_str(), c.lastFirst);
        EXPECT_EQ(name, c.name);
    }
}

// Leading and doubled spaces give no initial, letters keep their case, and a fourth word adds
// nothing to the three initials before it.
TEST_F(NamesTest, InitialsDigitsAndTitles) {
    char out[32];
    for (const auto& [name, initials] :
         {std::pair{"", ""}, {" ann  Bee ", "aB"}, {"One Two Three Four", "OTT"}}) {
        NameGetInitials(name, out);
        EXPECT_STREQ(out, initials);
    }
    // A single & goes, && leaves one &, and a colon takes the text after it along up to the next
    // space, so ":J:Jobob" and ":Job" disappear.
    char title[] = "&Customer:J:Jobob && Co:Job List";
    EXPECT_STREQ(StripNameSubsText(title), "Customer & Co List");

    CName name(0, featurePlain);
    EXPECT_STREQ(name.GetDigitsOnly("(503) 555-01", out), "50355501");
    name.SetFirst("Ann");
    name.SetLast("Bee");
    name.SplitNameFillInitials();
    EXPECT_STREQ(name.GetInitials(), "AB");
}

// A name matches as stored or turned about its comma, and blanks around it don't count. The turned
// order is not accepted in front of a colon, a left-out middle initial is no match, and a name of
// 25 letters is not found by 26 that begin the same.
TEST_F(NamesTest, APersonIsFoundInEitherOrder) {
    const int john = AddName("Smith, John Q"), ann = AddName("Ann Bee", NAME_VENDOR);
    const int roof = AddName("New Roof", NAME_CUSTOMER, john);
    const std::string word(25, 'x');
    AddName(word.c_str());
    const std::pair<std::string, int> cases[] = {
        {"John Q Smith", john},       {" Bee, Ann ", ann}, {"Smith, John Q:New Roof", roof},
        {"John Q Smith:New Roof", 0}, {"John Smith", 0},   {word + "y", 0},
    };
    for (const auto& [text, found] : cases) {
        // A new object for each text keeps a record number found earlier from passing for the
        // result of a miss, which must be 0.
        CName name(featurePlain);
        EXPECT_EQ(name.StringToItem(text.c_str(), searchExact, 0), found != 0) << text;
        EXPECT_EQ(name.GetRecNum(), found) << text;
    }
    // These are two of the names above turned round, so Save has to judge duplicates by the same
    // rule as the search.
    EXPECT_EQ(NewName("John Q Smith")->Save(), ListResult::nameExists);
    EXPECT_EQ(NewName("Bee, Ann")->Save(), ListResult::nameExists);
    EXPECT_EQ(NewName("New Roof")->Save(), Result::ok) << "a job has its name below its customer";

    CName renamed(ann, featurePlain);
    // The first name is taken and the second has 42 characters, one more than NameMerge kept
    // above. Neither refusal may leave a trace in the object, so the old name is read before the
    // change that succeeds.
    EXPECT_FALSE(renamed.ChangeName("Smith, John Q"));
    EXPECT_FALSE(renamed.ChangeName(std::string(42, 'a').c_str()));
    EXPECT_STREQ(renamed.GetName(), "Ann Bee");
    EXPECT_TRUE(renamed.ChangeName("Ann Cee"));
    EXPECT_STREQ(renamed.GetName(), "Ann Cee");
}

TEST_F(NamesTest, RowsAreFilledFromTheDataLayersQueries) {
    const int cora = AddName("Cora"), job = AddName("Job"), vera = AddName("Vera", NAME_VENDOR),
              emma = AddName("Emma", NAME_EMPLOYEE), otto = AddName("Otto", NAME_OTHER);
    const auto id = [](int recNum) { return std::to_string(recNum); };
    QueryRows contacts, persons;
    // Column 3 holds the record number of the owner. The job's row stands before Vera's because
    // the customer call comes first and the iterator cannot go back.
    contacts.rows = {{{0, "5"}, {1, "555-9"}, {2, "3"}, {3, id(job)}},
                     {{0, "1"}, {1, "555-1"}, {2, "1"}, {3, id(vera)}}};
    persons.rows = {{{0, id(job)}, {1, "Ann"}, {3, "Bee"}, {4, "2"}}};
    // The job was added at the top level as "Job". This row alone turns it into "Roof" below Cora,
    // without a Save in between.
    EXPECT_OK(CName::PopulateCacheForCustomerRecord(QueryRow{{0, id(job)},
                                                             {9, "Roof"},
                                                             {10, id(cora)},
                                                             {11, "1"},
                                                             {1, "12.50000"},
                                                             {7, "17"},
                                                             {24, "2024-05-31"},
                                                             {39, "1"},
                                                             {40, "3"},
                                                             {42, "Elm St"},
                                                             {61, "Boss"}},
                                                    &contacts, &persons));
    const CName roof(job, featurePlain);
    char qualified[256];
    EXPECT_STREQ(roof.GetQualifiedName(qualified), "Cora:Roof");
    // The text "12.50000" becomes 12 whole and 50 hundredths.
    EXPECT_EQ(roof.GetEndingBal(), BalCreate(BalType::positive, 12, 50));
    EXPECT_EQ(roof.GetJobStatus(), 1);
    EXPECT_EQ(roof.GetJobStart(), (DateType32{31, 5, 2024}));
    EXPECT_EQ(RowOf(job).kwySettings, KWY_BANK_OR_CARD);
    EXPECT_STREQ(roof.GetAddr(1), "Elm St");
    EXPECT_STREQ(roof.GetUserTitle(), "Boss");
    EXPECT_STREQ(roof.GetFaxNum(), "555-9");
    EXPECT_STREQ(roof.GetContact2(), "Ann Bee");
    // Position 1 is Vera's row. The customer call has to stop there without passing it, because
    // the vendor call goes on with the same iterator and takes her telephone number from it.
    EXPECT_EQ(contacts.at, 1) << "at the next name";

    EXPECT_OK(CName::PopulateCacheForVendorRecord(
        QueryRow{{12, id(vera)}, {6, "Vera Inc"}, {4, "1"}, {14, "12-3456789"}, {20, "1"}},
        &contacts, nullptr));
    const CName vendor(vera, featurePlain);
    EXPECT_TRUE(vendor.GetIsHidden() && vendor.GetIs1099Vendor());
    EXPECT_STREQ(vendor.GetTaxID(), "12-3456789");
    EXPECT_STREQ(vendor.GetTel1(), "555-1");

    // The order of the passes matters. The first stores 2 January 2024; the second brings a later
    // date with the flag at "0" and must leave the stored one, so both expect the same day.
    for (const auto& [hasHRData, day] : {std::pair{"1", "2024-01-02"}, {"0", "2025-01-02"}}) {
        EXPECT_OK(CName::PopulateCacheForEmployeeRecord(
            QueryRow{{0, id(emma)}, {7, "Emma"}, {15, hasHRData}, {17, day}}, nullptr, nullptr));
        EXPECT_EQ(RowOf(emma).lastDateWorked, (DateType32{2, 1, 2024}));
    }
    EXPECT_OK(CName::PopulateCacheForOtherNameRecord(
        QueryRow{{6, id(otto)}, {5, "Otto"}, {39, "A-7"}}, nullptr, nullptr));
    EXPECT_STREQ(CName(otto, featurePlain).GetNoteOrAccNum(), "A-7");
    EXPECT_TRUE(
        CName::PopulateCacheForOtherNameRecord(QueryRow{{6, "99"}}, nullptr, nullptr).Failed());
}

TEST_F(NamesTest, ARowKnowsItsTimeAndAnEmployeesDatesAfterOpening) {
    const int cora = AddName("Cora");
    const auto emma = NewName("Emma", NAME_EMPLOYEE);
    CPayrollEmployee::DownCast(*emma).SetHireDate(Today(-9));
    ASSERT_EQ(emma->Save(), Result::ok);
    EXPECT_EQ(RowOf(emma->GetRecNum()).hireDate, Today(-9));
    // Until here the hire date could be what Save left in the cached row. After reopening it has
    // to come from stored data.
    Reopen();
    EXPECT_EQ(RowOf(emma->GetRecNum()).hireDate, Today(-9));

    CName customer(cora, featurePlain);
    EXPECT_EQ(customer.GetInternalDbModTimeStamp(), customer.GetModTimeStamp());
    // This changes the table behind the cached rows. A refresh for vendors must leave the
    // customer's old time, and the one for customers brings in the 7. Both calls take the type
    // plus one.
    EXPECT_OK(Db().Execute("UPDATE names SET modified = 7"));
    EXPECT_TRUE(CName::UpdateListWithInternalDbModTime(NAME_VENDOR + 1));
    EXPECT_NE(customer.GetInternalDbModTimeStamp(), 7);
    EXPECT_TRUE(customer.UpdateListElementWithInternalDbModTime(cora, NAME_CUSTOMER + 1));
    EXPECT_EQ(customer.GetInternalDbModTimeStamp(), 7);

    EXPECT_OK(CName::OpenCursors());
    EXPECT_OK(customer.GetElementFromDQE());
    EXPECT_TRUE(customer.HasDiskData());
    EXPECT_EQ(CName(emma->GetRecNum(), featurePlain).GetElementFromDQE().GetCode(),
              EdListCursor::noRow);
    EdListSetCursor(GetNameListPtr(), nullptr);
}

// With the table gone, any query would fail.
TEST_F(NamesTest, GettersThatTheRowServesAskNothing) {
    const auto made = NewName("Cora");
    made->SetTel1("555");
    ASSERT_EQ(made->Save(), Result::ok);
    EXPECT_OK(Db().Execute("ALTER TABLE names RENAME TO elsewhere"));
    std::string log;
    // The handler refers to the local log, so the previous one is kept and put back before the
    // test ends.
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line; });
    const CName cora(made->GetRecNum(), featurePlain);
    EXPECT_STREQ(cora.GetTel1(), "555");
    EXPECT_TRUE(cora.GetEndingBal().IsZero() && !cora.IsJob());
    EXPECT_EQ(log, "");
    // The counterpart to the empty log: this value is not in the row, so asking for it runs into
    // the renamed table and is logged. Without it, silence above would prove little.
    cora.GetPagerPIN();
    EXPECT_NE(log, "");
    Util::Ops::SetLogHandler(handler);
}

TEST_F(NamesTest, TheTextsOfRowsGrowAndShrinkWithoutTouchingEachOther) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    // The lengths go up and down so that a text has to move to larger and smaller space. Both
    // names are saved before either is read, and their texts use different letters, so a write
    // that spills into the other row shows up.
    for (const std::size_t length : {1, 13, 14, 30, 1023, 2, 0, 200}) {
        for (const int recNum : {cora, carl}) {
            CName name(recNum, featurePlain);
            name.SetEmail(std::string(length, static_cast<char>('a' + recNum)));
            ASSERT_EQ(name.Save(), Result::ok);
        }
        for (const int recNum : {cora, carl}) {
            EXPECT_EQ(CName(recNum, featurePlain).GetEmail(),
                      std::string(length, static_cast<char>('a' + recNum)));
        }
        EXPECT_EQ(Names(GetNameListPtr()), "Carl Cora");
    }
}
