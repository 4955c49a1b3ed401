/*
 * Starts the list modules and answers at the terminal what they ask of the application; the
 * destructor ends them in the reverse order. The browser function and DueNotice keep a reference
 * to the terminal, so the terminal must outlive the Application.
 */
#include "host/application.h"

#include "frame/context_sources.h"
#include "frame/module.h"
#include "host/category_check.h"
#include "host/terminal.h"
#include "lists/customfields/percentcompleteui.h"
#include "lists/memorized/standing_orders.h"
#include "lists/small/el_ctodo.h"
#include "platform/choicebook/prefs.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/webpane/browser.h"

// What is due is entered when a person has decided on it. A script's lines are meant for other
// things.
class Application::DueNotice final : CNotify<CNotifyDataOpenSystem> {
  public:
    explicit DueNotice(Terminal& terminal) : m_terminal(terminal) {}

  private:
    void OnNotify(const CNotifyDataOpenSystem* opened) override {
        // Stays silent if the file is about to be opened again, if the preference is off, or if
        // there is no standing order.
        if (opened->OpenAgainSoon() || !PrefGetPrefHandle()->GetPutStandingOnStart() ||
            !AnyStandingOrder()) {
            return;
        }
        m_terminal.Write(
            "Memorized transactions are due. They wait until a person opens the company file.");
    }

    Terminal& m_terminal;
};

Application::Application(Terminal& terminal) : m_categoryCheck(std::make_unique<CategoryCheck>()) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    OVListsInitMod();
    ListsCDS::InitComponent();
    OVlistsCDS::InitComponent();
    if (terminal.IsPerson()) {
        StandingOrderInitMod();
    } else {
        m_dueNotice = std::make_unique<DueNotice>(terminal);
    }
    PercentCompleteInitMod();
    EdListSetFormOpener(GetToDoListPtr(), CreateEditForm<CToDo>);
    SetBrowserWindow([&terminal](const std::string& address) {
        terminal.Write("Open this page in a browser: " + address);
        return Result::ok;
    });
}

Application::~Application() {
    // Comes first, while the modules are still started. The members are destroyed after this body,
    // so m_categoryCheck and m_dueNotice still exist here.
    CloseCompany();
    PercentCompleteTermMod();
    StandingOrderTermMod();
    OVlistsCDS::UninitComponent();
    ListsCDS::UninitComponent();
    OVListsTermMod();
    EdListSetFormOpener(GetToDoListPtr(), nullptr);
    // Replaces the lambda from the constructor, whose reference to the terminal may not stay valid
    // after this.
    SetBrowserWindow({});
}
