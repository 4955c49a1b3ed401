#include <gtest/gtest.h>

#include "frame/module.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

TEST(Resources, AreReadWithoutAFault) {
    static std::string faults;
    const auto before =
        Util::Ops::SetLogHandler([](int, int, const std::string& text) { faults += text + "\n"; });
    for (const HINSTANCE module : {GetOVWinInstance(), GetOVListsInstance()}) {
        module->Find("strings", 1);
    }
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(faults, "");
}
