/*
 * Enters texts and clicks into form fields and checks what arrives in the bound values and what
 * the fields show afterwards. The first test binds each field to a Property through a binder; the
 * second binds fields directly to the members of a record and to a plain variable. In both, the
 * values belong to the test and have to live until the form is closed. A refused entry must leave
 * the value and the shown text as they were.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "platform/basekit/resources.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/form.h"
#include "platform/toolbench/advisor_site.h"
#include "tests/forms/person.h"

namespace {

// Object 13 names 12 as its group, so the one binding of 12 serves both buttons, and the `value`
// of a button is what the property gets when it is clicked.
const EmbeddedFile files[] = {{"fields.toml", R"(
[form.10]
title = "Terms"
objects = [
    {kind = "label", caption = "Net &due in"},
    {id = 11, kind = "number"},
    {kind = "label", caption = "days.", beside = true},
    {id = 12, kind = "radio", caption = "Standard", value = 0},
    {id = 13, kind = "radio", group = 12, caption = "Date Driven", value = 2},
    {id = 14, kind = "text", caption = "Note", length = 6},
    {id = 15, kind = "date", caption = "Until"},
    {id = 16, kind = "number", readonly = true, caption = "Kind"},
    {id = 17, kind = "text", caption = "Code"},
    {id = 18, kind = "popup", caption = "Line"},
]
[form.20]
objects = [
    {id = 21, kind = "text", caption = "Vehicle"},
    {id = 22, kind = "text", multiline = true, caption = "Description", length = 20},
    {id = 23, kind = "check", caption = "Inactive"},
    {id = 24, kind = "number", caption = "Miles"},
]
)"},
                              {nullptr, nullptr}};

// A property of any type, with a listener list that all its binders share.
template <class T>
struct Property {
    T value{};
    ResultCode refusal = 0;
    CSimpleAdvisorSite listeners;

    const T& Get() { return value; }
    ResultCode Validate(const T&) { return refusal; }
    ResultCode Set(const T& entered, CBFunctor0 sender) {
        // An array can't be assigned, so its bytes are copied here. For other types the size is 0,
        // which makes this line do nothing and leaves the work to the assignment below; a class
        // such as Util::TString must not be overwritten byte by byte.
        std::memcpy(static_cast<void*>(&value), &entered, std::is_array_v<T> ? sizeof value : 0);
        if constexpr (!std::is_array_v<T>) value = entered;
        // The sender is left out, so the field that made the change isn't called back about it.
        listeners.AdviseAllExcept(sender);
        return 0;
    }
    void Advise(CBFunctor0 listener) { listeners.Advise(listener); }
    void Unadvise(CBFunctor0 listener) { listeners.Unadvise(listener); }
    // The binder calls back into this object, so the Property must neither move nor go away while
    // a form uses it.
    auto* Binder() {
        return new FOBinder<T, const T&, const T&>(
            {this, &Property::Set}, {this, &Property::Get}, {this, &Property::Validate},
            {this, &Property::Advise}, {this, &Property::Unadvise});
    }
};

std::int64_t Ignore(FormWinTag*, FormEventType, FormObjTag*, short, std::int64_t, std::int64_t) {
    return 0;
}

TEST(Fields, HoldEveryTypeOfProperty) {
    Person person;
    ResourceModule module{files};
    Property<short> days;
    Property<unsigned char> type;
    Property<Util::TString> note;
    Property<DateType32> until;
    Property<int> kind;
    Property<char[4]> code;
    Property<short> line;
    days.value = 30;
    line.value = 7;
    auto lines = PickListNew();
    lines->entries = {{0, "None"}, {7, "Sales"}, {8, "Rent"}};
    // Bindings are matched by object number and not by position: 18 comes first here though it is
    // the last object of the form. The pick list travels with its binding and turns the 7 in
    // `line` into "Sales".
    FormWinTag* form =
        FormWinCreate(&module, 10, Ignore, nullptr, 0, nullptr, 0, 0, nullptr, false, nullptr,
                      {{18, line.Binder(), std::move(lines)},
                       {11, days.Binder()},
                       {12, type.Binder()},
                       {14, note.Binder()},
                       {15, until.Binder()},
                       {16, kind.Binder()},
                       {17, code.Binder()}});
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->Find(11)->GetText(), "30");
    // The number field has no caption of its own and answers with that of the label in front of
    // it.
    EXPECT_EQ(form->Find(11)->GetCaption(), "Net &due in");
    EXPECT_EQ(form->Find(18)->GetText(), "Sales");

    struct Case {
        short object;
        const char* typed;
        bool fits;
        const char* shows;
    };
    // The cases run in order on one form, so a refused one shows what an earlier one left: "soon"
    // still shows "-3". 40000 is more than the 32767 of a short, "a notes" has 7 characters where
    // 6 are allowed, and "abcd" would need 5 bytes with its null where `code` has 4. Object 16
    // refuses a proper number because it is read-only.
    const Case cases[] = {
        {11, "45", true, "45"},
        {11, "-3", true, "-3"},
        {11, "soon", false, "-3"},
        {11, "4 5", false, "-3"},
        {11, "40000", false, "-3"},
        {14, "a note", true, "a note"},
        {14, "a notes", false, "a note"},
        {15, "2/3/2026", true, "02/03/2026"},
        {15, "some day", false, "02/03/2026"},
        {15, "", true, ""},
        {16, "5", false, "0"},
        {17, "abc", true, "abc"},
        {17, "abcd", false, "abc"},
        {18, "Rent", true, "Rent"},
        {18, "Barter", false, "Rent"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.typed);
        EXPECT_EQ(!Result::Failed(form->Enter(each.object, each.typed)), each.fits);
        EXPECT_EQ(form->Find(each.object)->GetText(), each.shows);
    }
    // Texts that make no sense are explained; a wrong choice or length is for the form to tell.
    EXPECT_EQ(person.messages.size(), 4u);
    EXPECT_EQ(days.value, -3);
    EXPECT_EQ(line.value, 8);

    // The buttons of a group show the one value that they share.
    form->Click(13);
    EXPECT_EQ(type.value, 2);
    EXPECT_EQ(form->Find(12)->value, FormValue(2));
    FormWinClose(form, saveNothing, 0);
}

TEST(Fields, LieInTheFormsData) {
    // `after` lies directly behind `hidden`, so its 0xEE would be damaged if the check box wrote
    // more than one byte.
    struct Vehicle {
        char name[8] = "Truck";
        char description[12] = "old";
        unsigned char hidden = 0;
        unsigned char after = 0xEE;
    } truck, van;
    std::int16_t miles = -5;
    Person person;
    ResourceModule module{files};
    // The address of `truck` is the form's record. Bindings that are pointers to members are
    // resolved against it, while `miles` is bound by an ordinary address outside of it.
    const auto open = [&](std::vector<FormBinding> bindings) {
        return FormWinCreate(&module, 20, Ignore, &truck, 0, nullptr, 0, 0, nullptr, false, nullptr,
                             bindings);
    };
    FormWinTag* form = open(
        {{21, &Vehicle::name}, {22, &Vehicle::description}, {23, &Vehicle::hidden}, {24, &miles}});
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->Find(24)->GetText(), "-5");
    // One byte of each array is kept for the null: 8 - 1 = 7 and 12 - 1 = 11. The array wins over
    // the length of 20 that the resource gives to object 22.
    EXPECT_EQ(form->Find(21)->length, 7u);
    EXPECT_EQ(form->Find(22)->length, 11u) << "the record has no room for more";
    EXPECT_EQ(form->Enter(21, "Bicycle"), 0);
    EXPECT_TRUE(Result::Failed(form->Enter(21, "Bicycles")));
    // Fills the member to its limit: 3 characters, the line break and 7 more make 11.
    EXPECT_EQ(form->Enter(22, "red\nand new"), 0);
    EXPECT_EQ(form->Enter(24, "32000"), 0);
    EXPECT_TRUE(Result::Failed(form->Enter(24, "33000")));
    form->Click(23);
    EXPECT_STREQ(truck.name, "Bicycle");
    EXPECT_STREQ(truck.description, "red\nand new");
    EXPECT_EQ(truck.hidden, 1);
    EXPECT_EQ(truck.after, 0xEE);
    EXPECT_EQ(miles, 32000);

    // The record may move while the form is open.
    form->MoveData(&truck, &van);
    FormMgrRefresh(form, 1);
    EXPECT_EQ(form->Find(21)->GetText(), "Truck");
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
