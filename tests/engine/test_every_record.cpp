// Every stored field of every list, and of its sub-rows, comes back from the company file. Which
// fields there are is told by the layout tables.
#include <fstream>
#include <iterator>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/payroll/el_cpitm_record.h"
#include "lists/payroll/el_cworkerscompcode_record.h"
#include "lists/pricing/el_cbillingratelevel_record.h"
#include "lists/pricing/el_cpricelevel_record.h"
#include "lists/pricing/el_cpricerule_record.h"
#include "lists/small/el_cship.h"
#include "lists/small/el_cterm.h"
#include "lists/small/el_cvehicle.h"
#include "lists/units/el_cunit.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/stored_columns.h"
#include "platform/toolbench/dates.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;
using Field = OVDataDict;
using Fields = std::span<const Field>;

namespace {

// The bytes are copied out rather than read through a cast pointer, because an offset into a row
// need not be aligned for Value. Value must be trivially copyable.
template <class Value>
Value Load(const void* place) {
    Value value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

template <class Value>
void Store(void* place, const Value& value) {
    std::memcpy(place, &value, sizeof value);
}

// Gives each field a value that no other has, as far as it has room for that.
class Filler {
  public:
    // Sub-tables get two rows each, at places 0 and 1, and a row is filled before the next is
    // added, so no pointer to a row has to outlive another addRow. Sub-rows pass isRecord as
    // false, so a column such as "type" is skipped in the record itself but filled in a sub-row.
    // Skipped fields use up no number.
    void Fill(Fields fields, void* holder, bool isRecord = true) {
        for (const Field& field : fields) {
            if (field.subTable) {
                for (const int place : {0, 1}) {
                    Fill(field.subTable->fields, field.operations->addRow(field.In(holder), place),
                         false);
                }
            } else if (field.column && !(isRecord && SaysWhatItIs(field))) {
                Fill(field, holder, ++m_count);
            }
        }
    }

    // Marks put into secret fields, collected while filling so that the test can search the file's
    // bytes for them afterwards.
    std::vector<std::string> secrets;
    // The columns that follow from others.
    std::vector<std::string_view> derived;

  private:
    // The engine keeps these, or they decide on the rules that hold for the record.
    bool SaysWhatItIs(const Field& field) const {
        constexpr std::string_view columns[] = {"name",     "type",          "parent",  "sub_level",
                                                "deleted",  "to_be_deleted", "created", "modified",
                                                "inactive", "in_set"};
        return std::ranges::count(columns, field.column) > 0 ||
               std::ranges::count(derived, field.column) > 0;
    }

    void Fill(const Field& field, void* holder, int number) {
        void* place = field.In(holder);
        if (field.IsText() || field.kind == Field::longText) {
            // The number stands between "#" and the accented letter, so the mark of field 1 is not
            // found inside that of field 12. The byte E9 becomes the pair C3 A9 in UTF-8, which is
            // why the secret is noted in that form.
            std::string text = "#" + std::to_string(number) + "\xE9" + field.column;
            // Fixed text is cut or padded with x to use its whole buffer, leaving one byte for the
            // terminator. With size 6, number 12 gives "#12", the accented letter and the first
            // letter of the column.
            text.resize(field.IsText() ? field.size - 1 : 5000, 'x');
            // As the file would have it.
            if (field.isSecret) secrets.push_back("#" + std::to_string(number) + "\xC3\xA9");
            // A long text is a live std::string in the record, so it is assigned, never
            // overwritten as bytes. The void casts give both branches one type.
            field.IsText() ? void(std::strcpy(static_cast<char*>(place), text.c_str()))
                           : void(*static_cast<std::string*>(place) = text);
        } else if (field.IsAmount()) {
            Store(place, BalCreate(BalType::negative, number, 25));
        } else if (field.kind == Field::date) {
            Store(place, DateAdd({1, 1, 2020}, number));
        } else if (field.kind == Field::real32) {
            Store(place, number + 0.5f);
        } else if (field.kind == Field::real64) {
            Store(place, number + 0.1);
        } else if (const EdListTypeType list = field.GetNamedList(); list != EL_NONE) {
            // A reference has to name a record that exists, so one is added to the list it points
            // to. Where that list keeps no records, the field stays as it was.
            if (KeepsRecords(list)) SetRecordNumber(field, holder, AddTo(list));
        } else {
            // Flags and one-byte fields get 1, since the running number could outgrow them.
            SetRecordNumber(field, holder, field.rowFlag || field.GetWidth() == 1 ? 1 : number);
        }
    }

    int m_count = 0;
};

// `place` holds the value as a row does, unless it is a whole number.
std::string ValueOf(const Field& field, const void* place, std::int64_t number) {
    if (field.IsText()) return static_cast<const char*>(place);
    if (field.kind == Field::longText) return *static_cast<const std::string*>(place);
    if (field.IsAmount()) return std::to_string(Load<BalType>(place).GetUnits());
    if (field.kind == Field::date) return DateToString(Load<DateType32>(place));
    if (field.kind == Field::real32) return std::to_string(Load<float>(place));
    if (field.kind == Field::real64) return std::to_string(Load<double>(place));
    return std::to_string(number);
}

using Values = std::map<std::string, std::string>;

// Keys of sub-rows carry the sub-table's name and the place, nested as deep as the tables go:
// column c at place 1 of sub-table t is stored under "t1.c". That keeps equal column names in
// different rows apart.
void AddValues(Fields fields, const void* holder, const std::string& path, Values& values) {
    for (const Field& field : fields) {
        if (field.subTable) {
            for (const SubRow row : field.operations->getRows(field.In(holder))) {
                AddValues(field.subTable->fields, row.data,
                          path + field.subTable->name + std::to_string(row.place) + ".", values);
            }
        } else if (field.column) {
            values[path + GetColumnName(field)] =
                ValueOf(field, field.In(holder), GetRecordNumber(field, holder));
        }
    }
}

Values OfRecord(const Element& element) {
    Values values;
    AddValues(*element.GetList()->m_info, element.GetDiskDataPtr(), "", values);
    return values;
}

// Reads the list's row directly by the offsets in the layout, without going through the record, so
// that both forms can be compared under the same keys.
Values OfRow(const Element& element) {
    Values values;
    const unsigned char* row = element.GetList()->GetRow(element.GetRecNum());
    for (const Field& field : *element.GetList()->m_info) {
        if (!field.column || field.row == Field::notInRow) continue;
        const void* place = row + field.row;
        std::int64_t number = 0;
        // The row holds just a reference here, and the value itself is fetched through it.
        if (field.IsBesideRow()) {
            place = ElGetVariableCacheRef(Load<const char*>(place));
        } else if (field.rowFlag) {
            // Offset 0 together with a flag means that the bit lies in the flags of the row's
            // header. The mask is then shifted down to its lowest bit: mask 0x08 on a set bit
            // gives 8, shifted by 3 to 1.
            if (field.row == 0) place = row + offsetof(EdListItemHdrTag, flags);
            number =
                (Load<std::uint32_t>(place) & field.rowFlag) >> std::countr_zero(field.rowFlag);
        } else if (!field.IsText()) {
            // Number starts at zero and receives the low bytes, which relies on little-endian
            // order: 2C 01 in a two-byte field reads as 300. Nothing is sign-extended, and at most
            // eight bytes are copied.
            std::memcpy(&number, place, std::min<std::size_t>(field.GetWidth(), sizeof number));
        }
        values[GetColumnName(field)] = ValueOf(field, place, number);
    }
    return values;
}

// Checks one direction: whatever is in `values` must be in `expected`, while extra columns in
// `expected` pass unnoticed. So the side with fewer columns, such as a row, goes first.
void ExpectAmong(const Values& values, const Values& expected, const char* where) {
    for (const auto& [column, value] : values) {
        const auto found = expected.find(column);
        EXPECT_EQ(value, found == expected.end() ? "(none)" : found->second) << where << column;
    }
}

}  // namespace

class EveryRecordTest : public ListTest, public testing::WithParamInterface<ListRow> {};

INSTANTIATE_TEST_SUITE_P(, EveryRecordTest, testing::ValuesIn(EveryList()), [](const auto& row) {
    return std::string(EdListTypeToList(row.param.type)->m_description.name);
});

TEST_P(EveryRecordTest, ComesBackWholeAndKeepsItsSecrets) {
    EdListTag* list = EdListTypeToList(GetParam().type);
    const int recNum = AddTo(list->m_type);
    Filler filler;
    if (list->m_type == EL_PAYITEM) {
        filler.derived = {"agency_account_number",
                          "agency_id",
                          "allocates_cost",
                          "liability_account_id",
                          "locality",
                          "paid_by_employee",
                          "state"};
    }
    Values written;
    {
        // The element lives in this block alone, so it is gone before the company file is
        // reopened.
        const auto element = EdListInstantiateClass(list, recNum, featurePlain);
        void* record = element->WritableRecord();
        // The filler writes straight into memory, past any setter, so both groups of fields are
        // marked as changed by hand.
        element->SetDirty(userFieldsDirty, rowDataDirty);
        element->SetDirty(internalFieldsDirty, rowDataDirty);
        filler.Fill(*list->m_info, record);
        // Taken before the write, so that a value altered by writing shows up as a difference.
        written = OfRecord(*element);
        ASSERT_TRUE(element->WriteToDisk()) << Element::LastFailure();
        // The time stamp is not filled, so the expected one is taken from the element once the
        // write has been made.
        if (written.contains("modified")) {
            written["modified"] = std::to_string(element->GetModTimeStamp());
        }
        // It follows from the item and the conditions, which have been filled.
        if (list->m_type == EL_PRICE_RULE) written["names_nothing"] = "0";
        ExpectAmong(OfRow(*element), written, "in the row that was written: ");
    }
    Reopen();
    const auto read = EdListInstantiateClass(list, recNum, featurePlain);
    ExpectAmong(OfRow(*read), written, "in the row: ");
    // Here the written values go first, so a field or sub-row lost on the way is reported as
    // "(none)". Sub-rows are compared in this call, as rows carry none.
    ExpectAmong(written, OfRecord(*read), "in the record: ");

    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    // Lists without secret fields leave this loop empty.
    for (const std::string& secret : filler.secrets) {
        EXPECT_EQ(bytes.find(secret), bytes.npos) << secret;
    }
}

// Other libraries have records of their own, without an element.
template <class Record>
class RecordAloneTest : public ListTest {};

using RecordsAlone = testing::Types<AccntType, BillingRateLevelInternalDataType, ItemType,
                                    MTransType, PayItemType, PriceLevelType, PriceRuleType,
                                    ShipType, TermType, UnitType, VehicleType, WorkersCompCodeType>;
TYPED_TEST_SUITE(RecordAloneTest, RecordsAlone);

TYPED_TEST(RecordAloneTest, IsCopiedComparedAndCleared) {
    TypeParam record(featurePlain), copy;
    std::strcpy(record.name, "Best");
    // Shows that the comparison can tell the two apart, without which the equality after copying
    // would prove little.
    EXPECT_FALSE(record == copy);
    copy = record;
    EXPECT_TRUE(record == copy);
    EXPECT_STREQ(copy.name, "Best");
    record.Clear();
    // Clearing must lead back to the default-constructed state, although this record was
    // constructed with featurePlain.
    EXPECT_TRUE(record == TypeParam());
    EXPECT_STREQ(record.name, "");
}
