// Designing form templates, aligning printers for them, and the web page from which more can be
// had.
#include "lists/small/el_style.h"
#include "platform/basekit/memory_manager.h"
#include "platform/hostframe/rights.h"
#include "platform/layoutsmith/customization.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/list_window.h"
#include "platform/webpane/browser.h"

using namespace OvEnumerations;

namespace {

// Opens the design window for an existing or a new template, finds names for new ones, aligns
// printers and shows the web page with templates. An existing template goes to the design window
// with its own kind. A missing or invalid one takes the path for new templates, which settles the
// kind, prepares a layout and hands it over before it is saved. Alignment starts from the default
// template and asks for another when the kind has more than one.
constexpr char basic[] = "BasicCustomization";

// The entry with the name for new templates.
int GetNameEntry(short form) {
    // The index is the kind of form, so index 6 gives entry 26 and index 7 gives entry 28. A kind
    // outside the table, such as the -1 that MakeDefaultStyleName passes on purpose, gives the
    // general entry 27.
    constexpr int entries[CF_NUMFORMTYPES] = {20, 21, 22, 23, 24, 25, 26, 28, 33, 34};
    constexpr int anyTemplate = 27;
    return form >= CF_INVOICE && form < CF_NUMFORMTYPES ? entries[form] : anyTemplate;
}

void GetName(int entry, StyleName& name) {
    GetIndStringC(GetOVWinInstance(), Strings::templates, entry, name, sizeof name);
}

void MakeNew(short form, FormWinTag* parent, const CCustomStyle* style, const char* name,
             bool ask) {
    const bool isBillPayment = style && style->GetStyleView() == CF_BILL_PAYMENT;
    // A negative kind can't be built, so the person is asked even without `ask`. The answer
    // replaces `form`, and a cancelled choice is recorded before the function ends.
    if (ask || form < 0) {
        form = SelectStyleType(parent, -1);
        const bool chosen = form >= 0;
        CPaymentReceiptStyle::TrackPaymentReceiptStyleData(chosen ? "New_OK" : "New_Cancel", form);
        if (isBillPayment) {
            CBillPaymentStyle::TrackBillPaymentStyleData(chosen ? "NEW_OK" : "NEW_CANCEL",
                                                         "TEMPLATE_LIST", "");
        }
        if (!chosen) return;
    }
    const auto type = static_cast<CustomFormType>(form);
    CCustomStyle added(newRecNum, featurePlain);
    added.SetStyleView(type);
    CFormStyle* layout = StyleNew(type, added, featurePlain);
    if (Util::Ops::Verify(layout != nullptr, "pStyle")) {
        // Made even when the caller gives a name, and needed when that name is null or empty. It
        // has to live until SetUpNew has read it and goes back to the memory manager, not to
        // `delete`.
        char* unused = MakeDefaultStyleName(form);
        layout->SetUpNew(name && *name ? name : unused, false, true);
        layout->FollowPreferences();
        Util::GetMemoryManager().Free(unused);
    }
    Customization(basic, nullptr, added, type, parent, layout).DoCustomization().LogFailure();
    added.ClearNeedsToBeWritten();
}

// Asks for one of the templates of a view.
class StyleChoice final : public Dialog {
  public:
    // Keeps a reference to the caller's element and binds it to the list object, so the person's
    // choice lands there directly. The element must outlive the dialog.
    explicit StyleChoice(CCustomStyle& style) : m_style(style) {}
    bool Run(FormWinTag* parent) {
        return RunModal(GetOVListsInstance(), formId, parent, {{styleList, &m_style}}) == buttonOK;
    }

  private:
    static constexpr short formId = 15670, styleList = 15671;

    void OnReady() override { SetUpStyleChoice(m_form->Find(styleList), m_style.GetView()); }
    bool AllowsCommand(int command) override { return command == menuShowInactive; }

    CCustomStyle& m_style;
};

}  // namespace

void LaunchEnhancedWorkflow(short form, FormWinTag* parent, CCustomStyle* style, const char* name,
                            bool ask) {
    if (!style || style->IsNotValid()) {
        MakeNew(form, parent, style, name, ask);
        return;
    }
    const CustomFormType type = style->GetStyleView();
    TrackStyleEvent("Edit", "EDIT", type);
    Customization(basic, nullptr, *style, type, parent, nullptr).DoCustomization().LogFailure();
}

char* MakeDefaultStyleName(short form) {
    StyleName name;
    GetName(GetNameEntry(form), name);
    // When the names of copies don't suffice, the general entry replaces the one for the kind and
    // is used as it stands.
    if (!MakeUnusedName(name)) GetName(GetNameEntry(-1), name);
    return CatStrings({name});
}

void ELStyleAlign(CustomFormType form, FormWinTag* parent) {
    if (!Util::Ops::Verify(form >= CF_INVOICE && form < CF_NUMFORMTYPES,
                           "styleView >= CF_INVOICE && styleView < CF_NUMFORMTYPES")) {
        return;
    }
    CCustomStyle style(featurePlain);
    ELStyleGetDefaultForView(&style, ConvertCFTypeToTViewType(form), styleFollowsPreferences);
    // The default template is the preselected choice. With a single template there is nothing to
    // ask, and a cancelled question ends the alignment.
    if (EdListGetTot(style.GetList(), style.GetView()) > 1 && !StyleChoice(style).Run(parent))
        return;
    const std::unique_ptr<CFormStyle> layout(StyleNew(form, style, featurePlain));
    if (layout) layout->Align(parent);
}

long ELLaunchTemplatesPage(StyleTemplatesChoices choice) {
    constexpr char name[] = "ELLaunchTemplatesPage";
    constexpr int findTemplates = 1000;  // a feature of the application
    if (ApproveLaunchFeature{findTemplates}.ApproveAll().Failed()) return 1;
    // Choices 0, 1 and 2 take the entries 4, 5 and 6; a value outside that range gives an empty
    // address.
    const std::string address =
        choice >= stylePage && choice <= styleHelp ? Text(Strings::templates, 4 + choice) : "";
    AppShellBrowserBuilder builder(name);
    CArguments arguments;
    arguments.PutString("type", "AppShellBrowser");
    arguments.PutString("url", address.c_str());
    arguments.PutString("HideURL", "y");
    ResultCode result = builder.StartCEFBrowsing(address.c_str(), 0, 0, arguments);
    OVWebBrowser window;
    // The second browser gets its turn when the first one fails and the second is ready. `result`
    // then holds its outcome, so the answer is 0 if either could show the page and 1 if neither
    // did.
    if (result != Result::ok && window.IsReady()) {
        result = window.Navigate(address.c_str());
        builder.EnableCEFBrowserTracking("IE_BROWSING", name, address);
    }
    return Result::Failed(result);
}
