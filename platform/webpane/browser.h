// Web pages of the application, in a browser within its windows or in a window of their own.
// Whoever has a screen installs what shows them.
#pragma once

#include <functional>
#include <string>

#include "platform/basekit/result.h"
#include "platform/commandhub/arguments.h"

// Answers a negative code when it can't show the page.
using PageViewer = std::function<ResultCode(const std::string& address)>;
void SetEmbeddedBrowser(PageViewer viewer);
void SetBrowserWindow(PageViewer viewer);

class AppShellBrowserBuilder {
  public:
    // `name` says in the log who opens the page.
    explicit AppShellBrowserBuilder(const char* name) : m_name(name) {}

    ResultCode StartCEFBrowsing(const std::string& address, int, int, const CArguments& arguments);
    // Notes that the page had to go to another browser.
    void EnableCEFBrowserTracking(const char* kind, const char* name, const std::string& address);

  private:
    std::string m_name;
};

class OVWebBrowser {
  public:
    bool IsReady() const;
    ResultCode Navigate(const std::string& address);
};
