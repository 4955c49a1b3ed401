/*
 * Passes page addresses to one of two installed viewers, one embedded and one with its own window.
 * Until a viewer is installed, its pages answer Result::fail.
 */
#include "platform/webpane/browser.h"

#include <utility>

#include "platform/basekit/ops.h"

namespace {

PageViewer embedded, window;

ResultCode ShowPage(const PageViewer& viewer, const std::string& address) {
    // Calling an empty std::function would throw, so a missing viewer is answered as a failure.
    return viewer ? viewer(address) : Result::fail;
}

}  // namespace

void SetEmbeddedBrowser(PageViewer viewer) { embedded = std::move(viewer); }
void SetBrowserWindow(PageViewer viewer) { window = std::move(viewer); }

ResultCode AppShellBrowserBuilder::StartCEFBrowsing(const std::string& address, int, int,
                                                    const CArguments&) {
    // Logged before the viewer is tried, so a page that fails to open is noted too.
    Util::Ops::MessageFunctor(Util::Ops::information, Util::Ops::platformEvent,
                              m_name + " opens a page.");
    return ShowPage(embedded, address);
}

void AppShellBrowserBuilder::EnableCEFBrowserTracking(const char* kind, const char* name,
                                                      const std::string& address) {
    Util::Ops::MessageFunctor(Util::Ops::information, Util::Ops::platformEvent,
                              std::string(kind) + ": " + name + " " + address);
}

// True only means that a viewer is installed; Navigate can still fail.
bool OVWebBrowser::IsReady() const { return window != nullptr; }
ResultCode OVWebBrowser::Navigate(const std::string& address) { return ShowPage(window, address); }
