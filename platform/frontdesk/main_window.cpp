/*
 * Serves the shared texts, bitmaps and icons from one embedded resource module, and keeps a stack
 * of the work in progress. DoWorking pushes an entry, Percent advances the innermost and
 * EndWorking pops it, so each DoWorking needs its EndWorking. After each of these steps the screen
 * is shown the top of the stack. Its answer can mark work as stopped, which the caller learns from
 * Percent.
 */
#include "platform/frontdesk/main_window.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

#include <toml++/toml.h>

#include "platform/basekit/resource_manager.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/screen.h"

extern const EmbeddedFile embeddedFiles_platform[];

namespace {

void Copy(const Util::TString& text, char* buffer, std::size_t size) {
    // With size 0 the subtraction below would wrap round to a huge length. Otherwise the text is
    // cut to leave room for the terminator: "Payroll" in 4 bytes becomes "Pay".
    if (size == 0) return;
    const std::size_t length = std::min(text.GetLength(), size - 1);
    std::memcpy(buffer, text.c_str(), length);
    buffer[length] = 0;
}

struct Work : ScreenProgress {
    bool isStopped = false;
};

// What is going on, the innermost last.
std::vector<Work>& Works() {
    static std::vector<Work> works;
    return works;
}

void ShowWork() {
    Work* work = Works().empty() ? nullptr : &Works().back();
    Screen* screen = GetScreen();
    if (!screen || screen->ShowProgress(work)) return;
    // When the screen answers false, every level that can be stopped is marked, not just the
    // innermost, so that outer loops learn of it from their own Percent.
    for (Work& each : Works()) each.isStopped |= each.canStop;
}

}  // namespace

HINSTANCE GetOVWinInstance() {
    static ResourceModule module(embeddedFiles_platform);
    return &module;
}

void GetIndStringC(HINSTANCE module, int list, int entry, char* buffer, std::size_t size) {
    Copy(Util::TString(module, list, entry), buffer, size);
}

std::string Text(int list, int entry) {
    return Util::TString(GetOVWinInstance(), list, entry).c_str();
}

void GetIndPkidStringC(HINSTANCE module, int pickList, int value, char* buffer, std::size_t size) {
    Util::TString text;
    Util::GetResourceManager().LoadPickListText(module, pickList, value, text).LogFailure();
    Copy(text, buffer, size);
}

HBITMAP LoadBitmapA(HINSTANCE module, int id) {
    const toml::table* resource = module ? module->Find("bitmap", id) : nullptr;
    if (!resource) return nullptr;
    return new Bitmap{(*resource)["name"].value_or(std::string())};
}

void DeleteObject(HBITMAP bitmap) { delete bitmap; }

Bitmap LoadIconA(HINSTANCE module, int id) {
    const std::unique_ptr<Bitmap> picture(LoadBitmapA(module, id));
    return picture ? *picture : Bitmap();
}

void DoWorking(HINSTANCE module, int total, int list, int entry, int flags) {
    // What is done on the way ends with the whole.
    const bool canStop = flags & workCanBeStopped || (!Works().empty() && Works().back().canStop);
    Works().push_back({{Util::TString(module, list, entry).c_str(), total, 0, canStop}});
    ShowWork();
}

bool Percent(int steps, bool) {
    if (Works().empty()) return true;
    Work& work = Works().back();
    // Steps beyond the total are dropped: with 8 of 10 done, 5 more add 2.
    work.done += std::min(steps, std::max(work.total - work.done, 0));
    ShowWork();
    return !work.isStopped;
}

void EndWorking() {
    if (Works().empty()) return;
    Works().pop_back();
    ShowWork();
}
