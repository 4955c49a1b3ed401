/*
 * Checks the main window's services: texts found by list and entry, the display of running work,
 * and pictures found by number. Work is nested: DoWorking or a Working object begins a piece,
 * Percent moves it on, and ending it shows the outer piece again. The watch function of Person
 * sees each change and answers whether to go on.
 */
#include "platform/frontdesk/main_window.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "tests/forms/person.h"

namespace {

TEST(MainWindow, CopiesTextsIntoTheRoomThereIs) {
    char buffer[32];
    const auto read = [&](auto get, int list, int entry, std::size_t size) {
        // The filler shows which bytes a call has written. With room for 5, "Ship" and its end
        // mark fit exactly, and the byte after them must still be the filler.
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
    Person person;
    std::vector<std::string> shown;
    person.watch = [&](const ScreenProgress* work) {
        shown.push_back(work ? work->text + " " + std::to_string(work->done) : "");
        return true;
    };
    DoWorking(GetOVWinInstance(), 120, 2800, 48, 1);
    Percent(100);
    DoWorking(GetOVWinInstance(), 1, 800, 7, 1);
    EndWorking();
    // A further 100 would make 200, so the count stops at the total of 120. The last EndWorking
    // has nothing to end and shows nothing.
    Percent(100);
    EndWorking();
    EndWorking();
    const std::string searching = "Looking through the transactions... ";
    EXPECT_EQ(shown,
              (std::vector<std::string>{searching + "0", searching + "100", "Ship Via List 0",
                                        searching + "100", searching + "120", ""}));
}

TEST(MainWindow, APersonStopsOnlyWorkThatCanBeStopped) {
    Person person;
    // Asks to stop when the count is exactly 2. At 3 the answer is to go on again, yet work that
    // can be stopped has to remember the request.
    person.watch = [](const ScreenProgress* work) { return !work || work->done != 2; };
    for (const int flags : {1, 1 | workCanBeStopped}) {
        DoWorking(GetOVWinInstance(), 5, 2800, 48, flags);
        EXPECT_TRUE(Percent(1));
        EXPECT_EQ(Percent(1), flags == 1);
        EXPECT_EQ(Percent(1), flags == 1);
        EndWorking();
    }
    // Also while something else is done on the way.
    const Working whole(2800, 48, 5, 1 | workCanBeStopped);
    {
        const Working part(800, 7, 5);
        // The inner piece can't be stopped, but the request made during it must reach the outer
        // one, whose own count is only 1 afterwards.
        Percent(2);
    }
    EXPECT_FALSE(Percent(1));
}

TEST(MainWindow, PicturesAreFoundByNumber) {
    const HBITMAP picture = LoadBitmapA(GetOVWinInstance(), 6186);
    ASSERT_NE(picture, nullptr);
    EXPECT_EQ(picture->name, "compare vendors");
    DeleteObject(picture);
    EXPECT_EQ(LoadBitmapA(GetOVWinInstance(), 1), nullptr);
    // Deleting no picture is allowed, so a failed load needs no check before the cleanup.
    DeleteObject(nullptr);
}

}  // namespace
