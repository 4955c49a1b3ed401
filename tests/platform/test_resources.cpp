/*
 * Reads the TOML resource files built into the program and checks that they agree with each other.
 * A ResourceModule takes an array of files closed by a null name and merges them. Clashes go to
 * the verify handler, which FaultsHeard replaces for as long as it lives, and a missing text goes
 * to the log handler.
 */
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include <toml++/toml.h>

#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

extern const EmbeddedFile embeddedFiles_platform[], embeddedFiles_lists[];

struct FaultsHeard {
    std::vector<std::string> faults;
    // The handler writes to faults through this, so faults is declared first and exists by the
    // time the handler is installed. The former handler is kept for the destructor.
    const Util::Ops::VerifyHandler before =
        Util::Ops::SetVerifyHandler([this](const char* text, const auto&) {
            faults.push_back(text);
            return false;
        });
    ~FaultsHeard() { Util::Ops::SetVerifyHandler(before); }
};

// In modules of their own: those of the library read their files only once.
TEST(Resources, AreReadWithoutAFault) {
    FaultsHeard heard;
    // The plus turns each array into a pointer, which gives the list one element type.
    for (const EmbeddedFile* files : {+embeddedFiles_platform, +embeddedFiles_lists}) {
        ResourceModule(files).Find("strings", 1);
    }
    EXPECT_EQ(heard.faults, std::vector<std::string>());
}

// A message box is given the number alone.
TEST(Resources, GiveTheNumberOfAMessageOneText) {
    std::map<std::string, std::string> messages, refusals;
    for (const EmbeddedFile* file = embeddedFiles_platform; file->name; ++file) {
        const toml::table resources = toml::parse(std::string_view(file->text));
        const auto collect = [&](const toml::node_view<const toml::node> texts, auto& found) {
            // A file without this table yields an empty view, which is no table.
            if (!texts.is_table()) return;
            for (const auto& [number, text] : *texts.as_table()) {
                found.emplace(number.str(), file->name);
            }
        };
        collect(resources["message"], messages);
        for (const int list :
             {Strings::refusals, Strings::moreRefusals, Strings::furtherRefusals}) {
            collect(resources["strings"][std::to_string(list)], refusals);
        }
    }
    // Without this check, keys that match nothing would leave the loop below nothing to compare,
    // and the test would pass.
    EXPECT_FALSE(messages.empty() || refusals.empty());
    for (const auto& [number, file] : messages) {
        EXPECT_FALSE(refusals.contains(number))
            << number << " is a message in " << file << " and a string in " << refusals[number];
    }
}

TEST(Resources, TellWhatIsDefinedTwiceAndWhatIsMissing) {
    const EmbeddedFile files[] = {
        {"a", "[strings.7]\n1 = 'first'\n[form.3]\ntitle = 'A'"},
        {"b", "[strings.7]\n1 = 'second'\n2 = 'more'\n[form.3]\ntitle = 'B'"},
        {nullptr, nullptr}};
    ResourceModule module(files);
    FaultsHeard heard;
    EXPECT_STREQ(Util::TString(&module, 7, 1).c_str(), "first");
    EXPECT_STREQ(Util::TString(&module, 7, 2).c_str(), "more");
    EXPECT_EQ(heard.faults, (std::vector<std::string>{
                                "b:4: The resource form.3 is defined already in a:3.",
                                "b:2: The resource strings.7.1 is defined already in a:2."}));

    std::string log;
    const auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { log += text; });
    EXPECT_EQ(Text(Strings::refusals, 99999), "");
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(log, "There is no entry 99999 in strings 2000.");
}
