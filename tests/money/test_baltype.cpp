// Arithmetic on amounts, and amounts and dates in records of the company file.
#include "platform/basekit/baltype.h"

#include <cstring>

#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/record_table.h"
#include "tests/store/company.h"

namespace {

// Checks sums, rates and comparisons of amounts, then sends amounts and dates through a table of
// the company file and through packed records. Tables of cases drive the arithmetic. The storage
// tests share one struct, a layout that describes it field by field and three sample invoices, and
// compare what comes back flag by flag. An amount has 100,000 units to one, so a cent is 1,000
// units; a percentage has 100,000 units to one percent.
constexpr std::uint8_t quantity = BalType::quantity, percentage = BalType::percentage,
                       blank = BalType::blank, neverSet = BalType::neverSet,
                       overflow = BalType::overflow;

// 150 cents become 150,000 units without a form flag, which is plain money.
BalType Money(std::int64_t cents) { return BalType::FromUnits(cents * 1000, 0); }
BalType Of(std::int64_t units, std::uint8_t form) { return BalType::FromUnits(units, form); }

TEST(BalType, AddsExactlyWhateverTheFormsAre) {
    // Equal forms keep their form, mixed ones become a quantity, and a blank side takes the form
    // of the other. So 5.00 plus 20 % is 500,000 + 20,000 units as a quantity. Two blanks stay
    // blank, but 5.00 - 5.00 is a zero that isn't blank. An overflow on one side stays an
    // overflow.
    const struct {
        BalType a, b;
        std::int64_t sum;
        std::uint8_t form;
    } cases[] = {
        {Money(10), Money(20), 30'000, 0},
        {Money(9'000'000'000'000'01), Money(-1), 900'000'000'000'000'000, 0},
        {Money(150), Of(1, quantity), 150'001, quantity},
        {Of(500'000, percentage), Of(250'000, percentage), 750'000, percentage},
        {Money(500), Of(2'000'000, percentage), 520'000, quantity},  // 20 % is 0.2
        {Money(500), {}, 500'000, 0},
        {{}, Of(3, quantity), 3, quantity},
        {{}, {}, 0, blank},
        {Money(500), Money(-500), 0, 0},
        // More than an amount can hold, or digits of both ends at once.
        {Money(9'000'000'000'000'000), Money(900'000'000'000'000), 0, overflow},
        {Money(1'000'000'000'000'00), Of(1, quantity), 0, quantity | overflow},
        {{overflow, {}}, Money(1), 0, overflow},
    };
    for (const auto& [a, b, sum, form] : cases) {
        const BalType result = BalAdd(a, b);
        EXPECT_EQ(result.GetUnits(), sum);
        EXPECT_EQ(result.flags, form) << sum;
        // Subtracting the negated b has to end in the same units and flags as the sum, for blanks
        // and overflows too.
        EXPECT_EQ(BalPickyCompare(BalSubtract(a, BalNegate(b)), result), 0) << sum;
    }
    // A thousand dimes are a hundred, which binary fractions don't manage.
    BalType total;
    // The total starts blank, and the first dime turns it into money; otherwise the picky
    // comparison with 100.00 would fail.
    for (int i = 0; i < 1000; ++i) BalAddPtr(&total, BalCreate(BalType::positive, 0, 10));
    EXPECT_EQ(BalPickyCompare(total, BalCreate(BalType::positive, 100, 0)), 0);
}

TEST(BalType, ConvertsAtTheRateThatPeopleSee) {
    // As a binary number 1.1f is about 1.10000002, which would add two cents to a million. The
    // rate has to count as the decimal that it is written as.
    EXPECT_EQ(BalAtRate(Money(1'000'000'00), 1.1f), Money(1'100'000'00));
    // -0.525 rounds away from zero, to -0.53.
    EXPECT_EQ(BalAtRate(Money(-105), 0.5f), Money(-53));
    EXPECT_EQ(BalAtRate(Money(123'456'789'00), 0.0067123f), Money(828'679'00));
    EXPECT_EQ(BalAtRate({}, 1.1f).flags, blank);
    EXPECT_FALSE(ValidateAmount(BalAtRate(Money(1), 1e38f)));
}

TEST(BalType, ComparesByValueAndPickilyByFormToo) {
    // Whatever units a blank amount holds don't count: it equals zero, and pickily it equals any
    // blank with the same flags.
    const BalType zero = Money(0), unset{blank | neverSet, {}}, garbage{blank, {0x1234567}};
    EXPECT_TRUE(unset == zero && garbage == zero && BalNegate(zero) == zero);
    EXPECT_TRUE(garbage.IsZero() && !garbage.IsNonZero() && !BalNegate(zero).IsNegative());
    EXPECT_NE(BalPickyCompare(zero, unset), 0);
    EXPECT_EQ(BalPickyCompare(garbage, BalType()), 0);

    // One and 50,000 hundred-thousandths is 1.50. By value it equals the money; pickily the
    // quantity flag sets them apart.
    EXPECT_TRUE(Money(150) == QntyCreate(BalType::positive, 1, 50'000));
    EXPECT_TRUE(Of(2'000'000, percentage) == Money(20));
    EXPECT_NE(BalPickyCompare(Money(150), QntyCreate(BalType::positive, 1, 50'000)), 0);
    EXPECT_GT(BalPickyCompare(Money(2), Money(1)), 0);
    EXPECT_LT(BalPickyCompare(Money(-2), Money(1)), 0);

    // The sign is an argument of its own because a whole part of 0 couldn't carry it.
    EXPECT_TRUE(BalCreate(BalType::negative, 0, 11).IsNegative());
    EXPECT_TRUE(BalType_ZERO_PCT.IsZero());
    EXPECT_EQ(BalPickyCompare(BalType_HUNDRED_PCT, Of(10'000'000, percentage)), 0);
    EXPECT_GT(Of(10'000'001, percentage), BalType_HUNDRED_PCT);

    EXPECT_TRUE(ValidateAmount(garbage));
    EXPECT_FALSE(ValidateAmount({0, {0x7C00000000000000}}));  // no number
    // 93,000,000,000,000 times 100,000 units is 9.3e18, above the 9.22e18 that 64 bits hold.
    EXPECT_FALSE(ValidateAmount(BalCreate(BalType::positive, 93'000'000'000'000, 0)));
}

struct Invoice {
    BalType total, rate;
    DateType32 due;
    char name[8];
};
struct InvoiceRow {
    EdListItemHdrTag header;
    BalType total;
    DateType32 due;
};
// The second offset places a field in InvoiceRow. Name and rate have none, since a row doesn't
// show them. The empty entry ends the list.
constexpr OVDataDict fields[] = {
    {OVDataDict::amount, 0, offsetof(Invoice, total), "total", offsetof(InvoiceRow, total)},
    {OVDataDict::text, 8, offsetof(Invoice, name), "name"},
    {OVDataDict::amount6, 0, offsetof(Invoice, rate), "rate"},
    {OVDataDict::date, 0, offsetof(Invoice, due), "due", offsetof(InvoiceRow, due)},
    {}};
constexpr DataListInfo layout(fields, sizeof(Invoice));

const Invoice invoices[] = {
    {Money(-12345), Of(712'500, percentage), {29, 2, 2024}, "leap"},
    {Money(1), QntyCreate(BalType::negative, 99'999'999, 99'999), {31, 12, 9999}, "qty"},
    {{blank | neverSet, {}}, {quantity | blank, {}}, {}, "blank"},
};

void ExpectSame(const Invoice& a, const Invoice& b) {
    EXPECT_EQ(BalPickyCompare(a.total, b.total), 0) << b.name;
    EXPECT_EQ(BalPickyCompare(a.rate, b.rate), 0) << b.name;
    EXPECT_EQ(a.due, b.due) << b.name;
    EXPECT_STREQ(a.name, b.name);
}

class StoredAmounts : public CompanyTest {};

TEST_F(StoredAmounts, ComeBackFromTheCompanyFileAndAddUpInSql) {
    RecordTable table(*DBMgr::DBManager::GetActiveFileMgr(), "invoices", layout);
    ASSERT_TRUE(table.Create().Succeeded());
    for (const Invoice& invoice : invoices) {
        int recNum = 0;
        std::int64_t change;
        // Insert gets a recNum of 0 and puts the number of the new record there, which the reads
        // below need.
        ASSERT_TRUE(table.Insert(recNum, &invoice, change).Succeeded());
        Invoice read{};
        ASSERT_TRUE(table.Read(recNum, &read, change).Succeeded());
        ExpectSame(read, invoice);

        InvoiceRow row{};
        DBMgr::Statement selected = table.SelectOne(recNum);
        ASSERT_TRUE(selected.Next());
        table.FillRow(selected, reinterpret_cast<unsigned char*>(&row));
        EXPECT_EQ(BalPickyCompare(row.total, invoice.total), 0);
        EXPECT_EQ(row.due, invoice.due);
    }
    auto sum = Db().Prepare("SELECT SUM(total), COUNT(total) FROM invoices");
    ASSERT_TRUE(sum.Next());
    // -12,345,000 + 1,000 units. The blank total is NULL in the table, so SUM and COUNT pass over
    // it.
    EXPECT_EQ(sum.GetInt(0), -12'344'000);
    EXPECT_EQ(sum.GetInt(1), 2);
}

TEST(PackedAmounts, ComeBackFromRecordsOfOlderFiles) {
    unsigned char bytes[64];
    // A copy, because the buffer takes a pointer through which it could write.
    for (Invoice invoice : invoices) {
        const int size = CompressedRecordBuffer(nullptr, &invoice, layout, sizeof invoice)
                             .CompressBuffer(bytes, 64);
        // The amount takes 9 bytes, the text its length and an end byte, the rate 6 and the date
        // 4: "leap" makes 24.
        EXPECT_EQ(size, 9 + static_cast<int>(std::strlen(invoice.name)) + 1 + 6 + 4);
        Invoice read{};
        CompressedRecordBuffer buffer(nullptr, &read, layout, sizeof read);
        EXPECT_TRUE(buffer.DecompressBuffer(bytes, size));
        ExpectSame(read, invoice);
        // A record that is one byte short has to be refused, not read past its end.
        EXPECT_FALSE(buffer.DecompressBuffer(bytes, size - 1));
    }
    // A rate of 1e17 units doesn't fit into the six bytes of amount6, and a size of 0 says that
    // nothing was packed.
    Invoice rich{{}, Money(1'000'000'000'000'00), {}, "rich"};
    EXPECT_EQ(CompressedRecordBuffer(nullptr, &rich, layout, sizeof rich).CompressBuffer(bytes, 64),
              0);
}

}  // namespace
