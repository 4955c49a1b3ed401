#include "platform/frontdesk/main_window.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "platform/toolbench/notify.h"

namespace {

TEST(MainWindow, CopiesTextsIntoTheRoomThereIs) {
    char buffer[32];
    const auto read = [&](auto get, int list, int entry, std::size_t size) {
        std::memset(buffer, '#', sizeof buffer);
        get(GetOVWinInstance(), list, entry, buffer, size);
        return std::string(buffer);
    };
    EXPECT_EQ(read(GetIndStringC, 800, 7, sizeof buffer), "Ship Via List");
    EXPECT_EQ(read(GetIndStringC, 1250, 0, sizeof buffer), "Bank");
    EXPECT_EQ(read(GetIndStringC, 800, 7, 5), "Ship");
    EXPECT_EQ(buffer[5], '#');
    EXPECT_EQ(read(GetIndStringC, 800, 9999, sizeof buffer), "");
    EXPECT_EQ(read(GetIndPkidStringC, 15120, 1, sizeof buffer), "Yes");
    EXPECT_EQ(read(GetIndPkidStringC, 15120, 2, sizeof buffer), "");
    GetIndStringC(nullptr, 800, 7, buffer);
    EXPECT_STREQ(buffer, "");
}

TEST(MainWindow, SaysWhatItIsBusyWith) {
    struct Indicator : CNotify<CNotifyWorking> {
        std::vector<std::string> shown;
        void OnNotify(const CNotifyWorking* work) override { shown.emplace_back(work->m_text); }
    } indicator;
    DoWorking(GetOVWinInstance(), 120, 2800, 48, 1);
    DoWorking(GetOVWinInstance(), 1, 800, 7, 1);
    EndWorking();
    EndWorking();
    EndWorking();
    const std::string searching = "Looking through the transactions...";
    EXPECT_EQ(indicator.shown,
              (std::vector<std::string>{searching, "Ship Via List", searching, ""}));
}

TEST(MainWindow, PicturesAreFoundByNumber) {
    const HBITMAP picture = LoadBitmapA(GetOVWinInstance(), 6186);
    ASSERT_NE(picture, nullptr);
    EXPECT_EQ(picture->name, "compare vendors");
    DeleteObject(picture);
    EXPECT_EQ(LoadBitmapA(GetOVWinInstance(), 1), nullptr);
    DeleteObject(nullptr);
}

}  // namespace
