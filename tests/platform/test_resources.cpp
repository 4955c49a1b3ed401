#include <gtest/gtest.h>

#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

extern const EmbeddedFile embeddedFiles_platform[], embeddedFiles_lists[];

// In modules of their own: those of the library read their files only once.
TEST(Resources, AreReadWithoutAFault) {
    std::string faults;
    const auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { faults += text + "\n"; });
    for (const EmbeddedFile* files : {+embeddedFiles_platform, +embeddedFiles_lists}) {
        ResourceModule(files).Find("strings", 1);
    }
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(faults, "");
}

TEST(Resources, TellWhatIsDefinedTwiceAndWhatIsMissing) {
    const EmbeddedFile files[] = {
        {"a", "[strings.7]\n1 = 'first'\n[form.3]\ntitle = 'A'"},
        {"b", "[strings.7]\n1 = 'second'\n2 = 'more'\n[form.3]\ntitle = 'B'"},
        {nullptr, nullptr}};
    ResourceModule module(files);
    std::vector<std::string> faults;
    const auto before = Util::Ops::SetLogHandler(
        [&](int, int, const std::string& text) { faults.push_back(text); });
    EXPECT_STREQ(Util::TString(&module, 7, 1).c_str(), "first");
    EXPECT_STREQ(Util::TString(&module, 7, 2).c_str(), "more");
    EXPECT_EQ(Text(Strings::refusals, 99999), "");
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(faults, (std::vector<std::string>{"The resource form.3 is defined twice.",
                                                "The resource strings.7.1 is defined twice.",
                                                "There is no entry 99999 in strings 2000."}));
}
