// The formats file, the values that each format takes, and formats as the company file keeps them.
#include "lists/customfields/cfattributes.h"
#include "lists/customfields/el_cattribdef.h"
#include "platform/toolbench/serialized_record_buffer.h"
#include "tests/customfields/fields.h"

using namespace std::string_literals;
using namespace CustomFieldResult;

namespace {

class FormatsFileTest : public CustomFieldTest {
  protected:
    // The folders are made first because a stream doesn't create them. The stream is a temporary,
    // so the file is closed, and complete, when the statement ends.
    void Write(const std::string& place, const std::string& text) {
        std::filesystem::create_directories(folder / place.c_str());
        std::ofstream(folder / place.c_str() + "/CustomFieldFormats.config") << text;
    }
    // Values stand between apostrophes, so neither the id nor the name may contain one. The
    // pattern begins with a space to show that reading keeps it.
    static std::string Model(const std::string& id, const std::string& name) {
        return "<model id='" + id + "' version='1' name='" + name +
               "' pattern=' x' hint='h' error='e'/>";
    }
    // Makes a new list on each call, so files written since the last call are seen. A model of
    // version 0 appears as its bare id; the built-in 0, 1 and 2 have that version and give
    // "0;1;2;".
    static std::string Listed() {
        std::string listed;
        for (const CFFormatModel& model : CFFormatModelList()) {
            listed += std::to_string(model.GetID());
            listed += model.GetVersion() ? "="s + model.GetName().c_str() + ";" : ";";
        }
        return listed;
    }

    const Setting program{"ORVANTA_DATA", folder / "program"};
    LoggedErrors errors;
};

// Checks on the way that the sizes the attribute reports, for the record and for the value, are
// those of the bytes it really gives.
std::string ValueOf(CBlobAttributeEx& attribute) {
    SerializedRecordBuffer buffer;
    EXPECT_EQ(attribute.Write(buffer), Result::ok);
    EXPECT_EQ(buffer.GetBytes().size(), attribute.GetDiskSize());
    EXPECT_EQ(attribute.GetValue().size(), attribute.GetValueSize());
    return attribute.GetValue();
}

// Wraps raw bytes in a plain attribute and writes that, so the attribute under test meets a
// well-formed record whose value may be cut short or damaged.
ResultCode ReadValue(CBlobAttributeEx& attribute, const std::string& value) {
    CBlobAttributeEx stored;
    stored.SetValue(value);
    SerializedRecordBuffer buffer;
    stored.Write(buffer);
    return attribute.Read(buffer, 0);
}

}  // namespace

TEST_F(FormatsFileTest, TheFirstModelOfAnIdWins) {
    EXPECT_EQ(Listed(), "0;1;2;");
    Write("program", "<a>" + Model("7", "late") + Model("8", "late") + Model("9", "Last") + "</a>");
    Write("machine/velmor/orvanta", "<a>" + Model("7", "machine") + Model("8", "machine") + "</a>");
    // The user's file comes before the machine's, and that before the program's: 7 is taken from
    // the first, 8 from the second and 9 from the third. Within a file the earlier 7 wins too, and
    // a model 0 from a file replaces the built-in one. The id loses its spaces, the name only the
    // one at its end, and the é becomes a single byte.
    Write("user/orvanta", "<a><b>" + Model(" 7 ", " Café ") + "</b>" + Model("7", "again") +
                              Model("0", "Free") + "</a>");
    EXPECT_EQ(Listed(), "0=Free;1;2;7= Caf\xE9;8=machine;9=Last;");
    EXPECT_TRUE(errors.lines.empty());

    CFFormatModel model;
    // Names are found whatever their case. A model that lost to an earlier one with its id can't
    // be found by its name either.
    EXPECT_EQ(CAttributeDef::FindPatternByName("LAST", model), Result::ok);
    EXPECT_EQ(model, CFFormatModel(9, 1, "Last", " x", "h", "e"));
    EXPECT_EQ(CAttributeDef::FindPatternByName("again", model), Result::fail);
}

TEST_F(FormatsFileTest, WhatIsDamagedIsLoggedAndPassedOver) {
    Write("user/orvanta", "<a>" + Model("5", "unclosed"));
    // A blank name costs only its own model. Model 8 has no hint, which ends the reading of this
    // file: 7 stays, 9 is never reached, and the program's file is still read.
    Write("machine/velmor/orvanta", "<a>" + Model("6", " ") + Model("7", "kept") +
                                        "<model id='8' version='1' name='n' pattern='' error=''/>" +
                                        Model("9", "behind") + "</a>");
    Write("program", "<a>" + Model("10", "next") + "</a>");
    EXPECT_EQ(Listed(), "0;1;2;7=kept;10=next;");
    ASSERT_EQ(errors.lines.size(), 3u);
    EXPECT_TRUE(errors.lines[0].starts_with("Caught XML parsing exception"));
    EXPECT_TRUE(errors.lines[1].starts_with("Model with id='6' ver='1' name='' from file"));
    EXPECT_TRUE(errors.lines[2].starts_with("Caught XML parsing exception"));
}

TEST_F(FormatsFileTest, AnUnknownFormatIsAnyText) {
    CFFormatModelList models;
    EXPECT_EQ(models.GetByID(9999).GetName(), "Any text");
    EXPECT_TRUE(errors.lines.empty());
    // An unknown id quietly gets the model with id 0. With that one removed the answer is still
    // "Any text", but now a line is logged.
    models.RemoveElementByID(0);
    EXPECT_EQ(models.size(), 2u);
    EXPECT_EQ(models.GetByID(0).GetName(), "Any text");
    EXPECT_EQ(errors.lines.size(), 1u);
}

TEST_F(CustomFieldTest, AValueIsCheckedByItsFormat) {
    // The code for an invalid value includes the field's index, here the 4 that is passed to
    // Validate.
    constexpr ResultCode ok = Result::ok, invalid = firstInvalidOfName + 4;
    const struct {
        int format;
        std::string value;
        ResultCode result;
    } cases[] = {
        {0, std::string(30, 'x'), ok},
        {0, std::string(31, 'x'), valueTooLong},
        {2, "Green", ok},
        {2, std::string(31, 'x'), valueTooLong},
        {1, "RED", ok},
        {1, "Green", invalid},
        {1, "", ok},
        {2100, "-120", ok},
        {2100, "120a", invalid},
        {2100, "", ok},
        {2100, std::string(500000, '1'), ok},
        {2200, "1.25", ok},
        {2200, "1.255", invalid},
        {2300, "1.255", ok},
        {3100, "(650) 555-0123", ok},
        {3100, "555-0123", invalid},
        {4100, "2/29/2028", ok},
        {4100, "02/29/2100", invalid},
        {4100, "04/31/2027", invalid},
        {4100, "12-31-2027", ok},
    };
    for (const auto& [format, value, result] : cases) {
        EXPECT_EQ(Type(format, {"Red", "Blue"}).Validate(true, 4, value.c_str()), result)
            << format << ": " << value.substr(0, 40);
    }
}

TEST_F(CustomFieldTest, AValueIsWrittenAsEverywhereInTheCountry) {
    const struct {
        int country, format;
        const char* value;
        bool fits;
    } cases[] = {
        {0, 2300, "1,234.5", true},
        {0, 2300, "12,5", false},
        {0, 2200, "-0.5", true},
        {0, 4100, "12-31-2026", true},
        {0, 4100, "31/12/2026", false},
        {0, 4100, "12/31", false},
        {3, 4100, "31/12/2026", true},
        {3, 4100, "31.12.2026", true},
        {3, 4100, "12/31/2026", false},
        {3, 4100, "31/12/26", false},
        {3, 3100, "+33 4 72 10 30 30", true},
        {3, 3100, "044/123.45-67", true},
        {3, 3100, "by e-mail", false},
        {0, 3100, "+33 4 72 10 30 30", false},
    };
    for (const auto& [country, format, value, fits] : cases) {
        // The country is a shared preference that Validate reads, so it is set anew for each row.
        // Country 0 puts the month first, country 3 the day.
        PrefGetPrefHandleRef()->SetCountry(country);
        EXPECT_EQ(Type(format).Validate(true, 4, value) == Result::ok, fits)
            << format << " in " << country << ": " << value;
    }
    // A format of an older version keeps its own pattern, so the month still comes first in
    // country 3. Stored in a field's definition, it is read back as the newest version.
    CustomFieldsDataType older = Type(4100);
    older.SetVersion(1);
    older.SetName("Date, mm/dd/yyyy");
    PrefGetPrefHandleRef()->SetCountry(3);
    EXPECT_EQ(older.Validate(true, 4, "12/31/2026"), Result::ok) << "as its hint says";
    names[0] = OfCustomers("Since", older);
    EXPECT_OK(DefineNames());
    EXPECT_EQ(CCustomFieldDefs().GetNameCustomDictData(0), Type(4100)) << "the newest version";
}

TEST_F(CustomFieldTest, APatternThatIsNoneOrHasNoEndTakesEveryValue) {
    CustomFieldsDataType type = Type(3100);
    // Against (a|a)*b each of the 30 letters can match in two ways, and the c at the end makes
    // every way fail: 2 to the 30th, about a billion tries. The 16,000 nested brackets strain the
    // parser instead. Both must end in a logged line and an accepted value.
    const std::string value = std::string(30, 'a') + "bc", brackets(16'000, '(');
    for (const std::string& pattern :
         {"([0-9]"s, "(a|a)*b"s, brackets + "a" + std::string(brackets.size(), ')')}) {
        type.SetPattern(pattern.c_str());
        LoggedErrors errors;
        EXPECT_EQ(type.Validate(true, 0, value.c_str()), Result::ok);
        ASSERT_EQ(errors.lines.size(), 1u);
        EXPECT_TRUE(errors.lines[0].starts_with("Phone number (id: 3100): " + pattern +
                                                " is not a valid regular expression: "));
    }
}

TEST(FormatAttributeTest, HasItsBytes) {
    CCFFormatAttributeEx format;
    EXPECT_EQ(ValueOf(format), "\0\0\0\0\0\0\0\0\x1E\x1E\0\0\0\0\0\0\0\0\0\0"s);

    // The bytes 34 08 00 00 are the type, 0x0834 or 2100, the lowest byte first. After twelve
    // bytes come four texts, each behind a length of two bytes: name, pattern, error and hint. The
    // error text has length 3 but ends at its zero, so it is written back as a single E. The ninth
    // byte, 0 here, is written as 1E, and AB CD come back unchanged.
    const std::string stored =
        "\x34\x08\0\0\x02\0\x01\0\0\x41\xAB\xCD"
        "\x02\0Nm\x01\0P\x03\0E\0x\x01\0H"s;
    ASSERT_EQ(ReadValue(format, stored), Result::ok);
    EXPECT_EQ(format.GetTypeId(), 2100);
    EXPECT_TRUE(format.GetTxnRequire() && !format.GetListRequire());
    EXPECT_EQ(format.GetErrorText(), "E");
    EXPECT_EQ(format.GetHintText(), "H");
    EXPECT_EQ(ValueOf(format),
              "\x34\x08\0\0\x02\0\x01\0\x1E\x41\xAB\xCD"
              "\x02\0Nm\x01\0P\x01\0E\x01\0H"s);

    // No shorter piece is accepted, and the failed readings leave the attribute with the name it
    // had.
    for (std::size_t length = 0; length < stored.size(); ++length) {
        EXPECT_EQ(ReadValue(format, stored.substr(0, length)), Result::fail) << length;
    }
    EXPECT_EQ(format.GetName(), "Nm");
}

TEST(FormatAttributeTest, AChangeOfTheKindsOfItemsIsAChange) {
    CCFFormatAttributeEx format;
    format.SetListRequireItemTypes(CustomFieldsDataType::other, true);
    EXPECT_TRUE(format.IsDirty());
    // A clone takes over the unsaved state, whereas a copy has the same content but starts
    // unchanged.
    const std::unique_ptr<CAttributeEx> clone(format.Clone());
    EXPECT_TRUE(clone->IsDirty());
    EXPECT_EQ(clone->GetState(), CAttributeEx::cloned);
    CCFFormatAttributeEx copy(format);
    EXPECT_TRUE(copy.GetListRequireItemTypes(CustomFieldsDataType::other) && !copy.IsDirty());
    copy.SetTxnRequireItemTypes(CustomFieldsDataType::part, false);
    EXPECT_TRUE(copy.IsDirty());
}

TEST(PickAttributeTest, RefusesWhatItsLengthCannotSay) {
    CCFPickAttributeEx choices;
    EXPECT_EQ(ValueOf(choices), "\0\0"s);
    // The length claims 65,535 bytes where two follow.
    EXPECT_EQ(ReadValue(choices, "\xFF\xFFxx"), Result::fail);
    // The length is a signed number of two bytes, at most 32,767. One byte more can be set, but
    // writing refuses it.
    choices.SetBytes(std::string(32768, 'x').c_str());
    SerializedRecordBuffer buffer;
    EXPECT_EQ(choices.Write(buffer), Result::invalidArgument);
}
