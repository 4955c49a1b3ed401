/*
 * Checks how commands are run from text and how menu items are enabled. OVCommandMap splits a text
 * such as "ovw:note?Name=x" into a command name and its arguments, and the Recorder commands note
 * in a string that they ran and with which name. CArguments is also tried alone, for values that
 * don't fit the type asked for. The menu tests load menus by number and switch items by command.
 */
#include <gtest/gtest.h>

#include "platform/commandhub/command.h"
#include "platform/commandhub/menu.h"
#include "platform/frontdesk/main_window.h"

namespace {

struct Recorder : OVCommand {
    Recorder(const char* name, std::string& into, ResultCode answer = Result::ok)
        : OVCommand(name, "Recorder", "notes its arguments"), log(into), result(answer) {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        log = "ran";
        if (std::string name; arguments.GetString("Name", name)) log += " for " + name;
        return result;
    }
    // Held by reference, so the string has to outlive the command.
    std::string& log;
    ResultCode result;
};

// Names are matched by exact case. Escapes are decoded after splitting, so %26 and %3d become part
// of the value, and so does a second question mark; of two values for Name the first one counts.
// With malformed arguments the command must not run at all, which the empty log shows.
TEST(Commands, RunByTheirText) {
    struct Case {
        const char* text;
        const char* log;
        bool succeeds;
    };
    std::string log;
    OVCommandMap commands;
    commands.Add(new Recorder("ovw:note", log));
    commands.Add(new Recorder("ovw:fail", log, Result::fail));
    for (const Case& test : {
             Case{"ovw:note", "ran", true},
             Case{"ovw:note?", "ran", true},
             Case{"ovw:note?View=0&Name=Smith%20%26%20Sons%3d?&Name=Else", "ran for Smith & Sons=?",
                  true},
             Case{"ovw:fail", "ran", false},
             Case{"ovw:Note", "", false},
             Case{"", "", false},
             Case{"ovw:note?Name", "", false},
             Case{"ovw:note?=1", "", false},
             Case{"ovw:note?Name=50%", "", false},
             Case{"ovw:note?Name=%4", "", false},
             Case{"ovw:note?Name=%-1", "", false},
             Case{"ovw:note?Name=%00", "", false},
         }) {
        log.clear();
        const Util::Status status = commands.Execute(test.text);
        EXPECT_EQ(status.Succeeded(), test.succeeds) << test.text;
        // A failure must come with a message and a success without one, whether the command itself
        // failed or never ran.
        EXPECT_EQ(status.GetMessage().empty(), test.succeeds) << test.text;
        EXPECT_EQ(log, test.log) << test.text;
    }

    std::string newer;
    // Adding a command under a name that is taken replaces the earlier one, which must no longer
    // run.
    commands.Add(new Recorder("ovw:note", newer));
    log.clear();
    EXPECT_TRUE(commands.Execute("ovw:note").Succeeded());
    EXPECT_EQ(newer, "ran");
    EXPECT_EQ(log, "");
}

// A value that is no number or too big counts as missing, and the caller's variable keeps what it
// had: 70000 is too big for a short, so readShort gives "absent 1", while GetLong accepts it.
TEST(Commands, MalformedValuesCountAsAbsent) {
    const CArguments arguments = *CArguments::Parse(
        "seven=7&minus=-7&large=70000&huge=99999999999999999999&text=7a&empty=&yes=TRUE&no=0");
    const auto readShort = [&](const char* name) {
        short value = 1;
        return arguments.GetShort(name, value) ? std::to_string(value)
                                               : "absent " + std::to_string(value);
    };
    EXPECT_EQ(readShort("seven"), "7");
    EXPECT_EQ(readShort("minus"), "-7");
    for (const char* name : {"large", "huge", "text", "empty", "missing"})
        EXPECT_EQ(readShort(name), "absent 1") << name;

    long number = 0;
    EXPECT_TRUE(arguments.GetLong("large", number));
    EXPECT_EQ(number, 70000);
    EXPECT_FALSE(arguments.GetLong("huge", number));

    bool on = false;
    EXPECT_TRUE(arguments.GetBool("yes", on));
    EXPECT_TRUE(on);
    // A 7 is neither true nor false, so the variable stays as the line before left it.
    EXPECT_FALSE(arguments.GetBool("seven", on));
    EXPECT_TRUE(on);
    EXPECT_TRUE(arguments.GetBool("no", on));
    EXPECT_FALSE(on);
}

bool IsEnabled(MenuInfo& menu, int command) {
    const MenuInfo::Item* item = menu.Find(command);
    // A missing item also gives false, so a test that has to tell the two apart looks it up first.
    return item && item->enabled;
}

TEST(Menus, StartDisabledAndAreEnabledByCommand) {
    MenuInfo menu(123, GetOVWinInstance(), false, true);
    for (int command : {129, 133, 135, 195, 315, 513, 5001}) {
        ASSERT_NE(menu.Find(command), nullptr) << command;
        EXPECT_FALSE(menu.Find(command)->enabled) << command;
    }
    GlueEnableMenuItem(&menu, 133);
    // A command that is not in the menu is passed over.
    GlueEnableMenuItem(&menu, 1);
    EXPECT_TRUE(IsEnabled(menu, 133));
    EXPECT_FALSE(IsEnabled(menu, 129));

    EXPECT_FALSE(IsEnabled(MenuGetEditMenu(), 129));
    // Without a menu the call goes to the edit menu, which is not local to this test, so the item
    // is switched off again below.
    GlueEnableMenuItem(nullptr, 129);
    EXPECT_TRUE(IsEnabled(MenuGetEditMenu(), 129));
    GlueEnableMenuItem(nullptr, 129, false);
    EXPECT_FALSE(IsEnabled(MenuGetEditMenu(), 129));
    EXPECT_TRUE(MenuInfo(1230, GetOVWinInstance(), false, true).m_items.empty());
}

// The item needs both a real record and reports for it; either one alone leaves it disabled.
TEST(Menus, OfferReportsOnlyOnRecords) {
    MenuInfo menu(122, GetOVWinInstance(), false, true);
    SetMenuStateTag state;
    state.m_menu = &menu;
    const auto set = [&](int recNum, bool hasReports) {
        SetPopElfReportsMenuState(&state, ElementRef(OvEnumerations::EL_PAYMETH, recNum),
                                  hasReports);
        return IsEnabled(menu, 315);
    };
    EXPECT_FALSE(set(0, true));
    EXPECT_FALSE(set(3, false));
    EXPECT_TRUE(set(3, true));
}

}  // namespace
