#include "host/application.h"

#include "frame/context_sources.h"
#include "frame/module.h"
#include "host/category_check.h"
#include "host/terminal.h"
#include "lists/customfields/percentcompleteui.h"
#include "lists/memorized/standing_orders.h"
#include "lists/small/el_ctodo.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/webpane/browser.h"

Application::Application(Terminal& terminal) : m_categoryCheck(std::make_unique<CategoryCheck>()) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    OVListsInitMod();
    ListsCDS::InitComponent();
    OVlistsCDS::InitComponent();
    StandingOrderInitMod();
    PercentCompleteInitMod();
    EdListSetFormOpener(GetToDoListPtr(), CreateEditForm<CToDo>);
    SetBrowserWindow([&terminal](const std::string& address) {
        terminal.Write("Open this page in a browser: " + address);
        return Result::ok;
    });
}

Application::~Application() {
    CloseCompany();
    PercentCompleteTermMod();
    StandingOrderTermMod();
    OVlistsCDS::UninitComponent();
    ListsCDS::UninitComponent();
    OVListsTermMod();
    EdListSetFormOpener(GetToDoListPtr(), nullptr);
    SetBrowserWindow({});
}
