// What the program takes from the system it runs on, and gives to it.
#include <gtest/gtest.h>

#include "platform/basekit/configuration.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/written_toml.h"
#include "tests/store/setting.h"

namespace {

TEST(SurroundingsTest, SettingsNeverComeFromTheCurrentFolder) {
    // An empty XDG_CONFIG_HOME counts as unset, so HOME decides.
    const Setting all("XDG_CONFIG_HOME", ""), home("HOME", "/home/ann");
    EXPECT_EQ(FileSystem::GetSettingsFolder(), "/home/ann/.config/orvanta");
    for (const char* name : {"XDG_CONFIG_HOME", "HOME"}) {
        const Setting relative(name, "here");
        EXPECT_TRUE(FileSystem::GetSettingsFolder().starts_with('/'));
    }
    unsetenv("HOME");
    EXPECT_TRUE(FileSystem::GetSettingsFolder().starts_with('/'));
}

TEST(SurroundingsTest, ALineThatNobodyWritesIsRefusedInSettings) {
    std::string key = "a";
    // The key comes to 40,000 parts, and a dotted key means a nested table for each further part.
    for (int part = 1; part < 40'000; ++part) key += ".a";
    EXPECT_THROW(ParseWrittenToml("b = 1\n" + key + " = 1"), toml::parse_error);
    EXPECT_EQ(ParseWrittenToml("b = 1\nc.d = 2").size(), 2u);
}

TEST(SurroundingsTest, TheLogGivesTheTerminalNoOrders) {
    testing::internal::CaptureStderr();
    // This text is not valid UTF-8, so its bytes are read by the code page, where \x9B is a
    // printable quotation mark. In the next one, which is valid, the same number is a control
    // character and becomes a question mark, as the escape does here.
    Util::Ops::Log(Util::Ops::hardError, "Caf\xE9 \x9B \033[2J\x90\x7F");
    Util::Ops::Log(Util::Ops::hardError, "Caf\xC3\xA9\xC2\x9B");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "orvanta: Caf\xC3\xA9 \xE2\x80\xBA ?[2J??\n"
              "orvanta: Caf\xC3\xA9?\n");
}

}  // namespace
