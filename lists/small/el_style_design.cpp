// Designing form templates, aligning printers for them, and the web page from which more can be
// had.
#include "lists/small/el_style.h"
#include "platform/basekit/memory_manager.h"
#include "platform/hostframe/approvals.h"
#include "platform/layoutsmith/customization.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/list_window.h"
#include "platform/webpane/browser.h"

using namespace OvEnumerations;

namespace {

constexpr int styleTexts = 14304;
constexpr short styleList = 15671;  // of the window that asks for the template
constexpr char basic[] = "BasicCustomization";

// The entry with the name for new templates.
int GetNameEntry(short form) {
    constexpr int entries[CF_NUMFORMTYPES] = {20, 21, 22, 23, 24, 25, 26, 28, 33, 34};
    constexpr int anyTemplate = 27;
    return form >= CF_INVOICE && form < CF_NUMFORMTYPES ? entries[form] : anyTemplate;
}

void GetName(int entry, StyleName& name) {
    GetIndStringC(GetOVWinInstance(), styleTexts, entry, name, sizeof name);
}

void MakeNew(short form, FormWinTag* parent, const CCustomStyle* style, const char* name,
             bool ask) {
    const bool isBillPayment = style && style->GetStyleView() == CF_BILL_PAYMENT;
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
        char* unused = MakeDefaultStyleName(form);
        layout->SetUpNew(name && *name ? name : unused, false, false);
        layout->FollowPreferences();
        Util::GetMemoryManager().Free(unused);
    }
    Customization(basic, nullptr, added, type, parent, layout).DoCustomization().LogFailure();
    added.ClearNeedsToBeWritten();
}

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
    if (!MakeUnusedName(name)) GetName(GetNameEntry(-1), name);
    return CatStrings({name});
}

std::int64_t SelectStyleFormProc(FormWinTag* window, FormEventType event, FormObjTag*, short,
                                 std::int64_t lData1, std::int64_t) {
    if (event == formCommand) return lData1 != menuShowInactive;
    if (event == formCreated) {
        const auto* style = static_cast<const CCustomStyle*>(window->refCon);
        FOEditChangeView(FormWinGetObjHandle(window, styleList), style->GetView(), 0);
    }
    return 0;
}

void ELStyleAlign(CustomFormType form, FormWinTag* parent) {
    if (!Util::Ops::Verify(form >= CF_INVOICE && form < CF_NUMFORMTYPES,
                           "styleView >= CF_INVOICE && styleView < CF_NUMFORMTYPES")) {
        return;
    }
    CCustomStyle style(featurePlain);
    ELStyleGetDefaultForView(&style, ConvertCFTypeToTViewType(form), styleFollowsPreferences);
    if (EdListGetTot(style.GetList(), style.GetView()) > 1) {
        FormVariable<CCustomStyle> chosen(style);
        short button = 0;
        FormWinCreate(GetOVListsInstance(), 15670, SelectStyleFormProc, nullptr, 0, parent, 0, 0,
                      &style, true, &button, {{styleList, chosen.Binder()}});
        if (button != buttonOK) return;
        style = chosen.Get();
    }
    const std::unique_ptr<CFormStyle> layout(StyleNew(form, style, featurePlain));
    if (layout) layout->Align(parent);
}

long ELLaunchTemplatesPage(StyleTemplatesChoices choice) {
    constexpr char name[] = "ELLaunchTemplatesPage";
    constexpr int findTemplates = 1000;  // a feature of the application
    if (ApproveLaunchFeature{findTemplates}.ApproveAll().Failed()) return 1;
    char address[256] = "";
    if (choice >= stylePage && choice <= styleHelp) {
        GetIndStringC(GetOVWinInstance(), styleTexts, 4 + choice, address);
    }
    AppShellBrowserBuilder builder(name);
    CArguments arguments;
    arguments.PutString("type", "AppShellBrowser");
    arguments.PutString("url", address);
    arguments.PutString("HideURL", "y");
    ResultCode result = builder.StartCEFBrowsing(address, 0, 0, arguments);
    OVWebBrowser window;
    if (result != Result::ok && window.IsReady()) {
        result = window.Navigate(address);
        builder.EnableCEFBrowserTracking("IE_BROWSING", name, address);
    }
    return Result::Failed(result);
}
