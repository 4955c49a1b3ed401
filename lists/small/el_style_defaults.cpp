// Which template a form starts with.
#include "lists/small/el_style.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/errors.h"

namespace {

using OvEnumerations::CustomFormType;

// Finds the template with which a new transaction starts, stores the preferred one, and locks the
// whole template list against changes. A table ties each view to the getter of its preference and,
// where there is one, to the setter. The search tries the preference, then an active template of
// the kind, then an inactive one, and makes a standard template as its last step. The caller's
// element serves as the cursor of these searches and holds the result, so its record number is
// reset whenever a search finds nothing.
struct TemplatePreference {
    TViewType view;
    ElementRef (PrefsTag::*get)() const;
    // Null for those that people choose in the preferences alone.
    void (PrefsTag::*set)(const ElementRef&);
};
// The search takes the first match, so a view may appear here just once. The two views of bill
// payments share one preference, and neither of them has a setter.
constexpr TemplatePreference preferences[] = {
    {TVIEW_INVOICE, &PrefsTag::GetInvoiceStyle, &PrefsTag::SetInvoiceStyle},
    {TVIEW_SALESRECEIPT, &PrefsTag::GetCashSaleStyle, &PrefsTag::SetCashSaleStyle},
    {TVIEW_CREDITMEMO, &PrefsTag::GetCreditMemoStyle, &PrefsTag::SetCreditMemoStyle},
    {TVIEW_PAYMENT, &PrefsTag::GetPaymentReceiptStyle, nullptr},
    {TVIEW_BILLPMTCHECK, &PrefsTag::GetBillPaymentStyle, nullptr},
    {TVIEW_BILLPMTCREDITCARD, &PrefsTag::GetBillPaymentStyle, nullptr},
    {TVIEW_PURCHORD, &PrefsTag::GetPurchaseOrderStyle, &PrefsTag::SetPurchaseOrderStyle},
    {TVIEW_ESTIMATE, &PrefsTag::GetEstimateStyle, &PrefsTag::SetEstimateStyle},
    {TVIEW_STATEMENT, &PrefsTag::GetStatementStyle, &PrefsTag::SetStatementStyle},
    {TVIEW_SALESORDER, &PrefsTag::GetSalesOrderStyle, &PrefsTag::SetSalesOrderStyle},
    {TVIEW_BUILDASSEMBLY, &PrefsTag::GetBuildAssemblyStyle, &PrefsTag::SetBuildAssemblyStyle},
};

// Null, and the error is reported, for a transaction that isn't printed from a template.
const TemplatePreference* FindPreference(TViewType view, bool toSet) {
    // With `toSet`, an entry without a setter counts as missing. TVIEW_PAYMENT is found for
    // reading, but for setting it leads to the reported error and null.
    const auto found = std::ranges::find(preferences, view, &TemplatePreference::view);
    if (found != std::end(preferences) && (!toSet || found->set)) return found;
    constexpr int errors = 1384, noTemplateOfKind = 291;
    ErrorHandler(errors, noTemplateOfKind, view);
    return nullptr;
}

bool FindFirst(CCustomStyle& result, CustomFormType form, EdListHideType hidden) {
    // Views are numbered one above the kinds, so kind 2 is searched as view 3. The iterator moves
    // `result` itself, which therefore stands on the found template on success.
    EdListViewIter styles(result.GetList(), static_cast<short>(form + 1), hidden, &result);
    if (styles.First()) return true;
    result.SetRecNum(0);
    return false;
}

void MakeStandard(CCustomStyle& result, CustomFormType form,
                  ELStyleGetDefaultForViewDirective directive) {
    // Another user may have made one meanwhile.
    const BlockingListLock lock(result.GetList());
    // The search is repeated under the lock and includes inactive templates. If the lock isn't
    // granted, `result` still has record number 0 from the failed search before the call.
    if (!lock || FindFirst(result, form, withHidden)) return;
    const std::unique_ptr<CFormStyle> style(StyleNew(form, result, featurePlain));
    style->SetUpNew(GetStandardTemplateName(form).c_str(), true,
                    directive != styleTakesPreferences);
    style->FollowPreferences();
    if (!style->m_LockStyle()) return;
    if (!Result::Failed(style->Save())) result.SetRecNum(style->GetSpecifiedStyle().GetRecNum());
    style->m_ReleaseStyleLock();
}

}  // namespace

CCustomStyle& ELStyleGetDefaultForView(CCustomStyle* result, TViewType view,
                                       ELStyleGetDefaultForViewDirective directive) {
    // Cleared before the first early return, so that a view without a preference doesn't leave the
    // caller's old record in place.
    result->SetRecNum(0);
    const PrefsTag* current = PrefGetPrefHandleRef();
    const TemplatePreference* preference = FindPreference(view, false);
    if (!preference || !current) return *result;
    result->SetRecNum((current->*preference->get)().GetRecNum());
    // The preferred template may have been deleted or made inactive since it was chosen, and the
    // search by kind then takes over.
    if (result->IsValid() && !result->GetDeleted() && !result->GetIsHidden()) return *result;
    const CustomFormType form = ConvertTViewTypeToCFType(view);
    // The order matters: `&&` looks at inactive templates just after the active ones gave nothing,
    // and a new template is made when both searches fail.
    if (!FindFirst(*result, form, withoutHidden) && !FindFirst(*result, form, withHidden)) {
        MakeStandard(*result, form, directive);
    }
    return *result;
}

void ELStyleSetDefaultForView(TViewType view, const CCustomStyle& style,
                              ELStyleDefaultForView which) {
    // `which` matters for invoices alone. Another view uses the setter from the table, whatever
    // `which` says.
    const TemplatePreference* preference = FindPreference(view, true);
    if (!preference) return;
    auto set = preference->set;
    if (view == TVIEW_INVOICE && which == styleProgressInvoice) {
        set = &PrefsTag::SetProgressInvoiceStyle;
    } else if (view == TVIEW_INVOICE && which == styleSOInvoice) {
        set = &PrefsTag::SetSOInvoiceStyle;
    }
    const Util::Status status = PrefsChange([&](PrefsTag& changed) { (changed.*set)(style); });
    if (status.Failed()) new DelayedWarnMsg(status.GetMessage().c_str());
}

void ELStyleCreateStandard(unsigned char flag) { StyleCreateStandard(flag); }

// Takes the list's lock first and then one for each template. The caller gives both back through
// ReleaseEntireCustomStyleList.
EdListWriteLockList* LockEntireCustomStyleList() {
    EdListTag* list = GetCustomStyleListPtr();
    LockReturnInfoType info;
    if (!EdListLockList(&info, list)) {
        EdListTellWhyLocked(info, list, nullptr);
        return nullptr;
    }
    auto* locks = new EdListWriteLockList;
    CCustomStyle style(featurePlain);
    // View 0 goes through the templates of every kind, and inactive ones are included because they
    // must not change either.
    EdListViewIter styles(list, 0, withHidden, &style);
    for (bool more = styles.First(); more; more = styles.Next()) {
        if (!locks->Add(&info, list, style.GetRecNum())) {
            // One refused record undoes the locks gained so far, including that of the list.
            // `info` still holds the reason, so the person is told after the release.
            ReleaseEntireCustomStyleList(locks);
            EdListTellWhyLocked(info, list, nullptr);
            return nullptr;
        }
        Percent(1);
    }
    return locks;
}

void ReleaseEntireCustomStyleList(EdListWriteLockList* locks) {
    // Null means that nothing is held, since the locking function releases everything itself
    // before it answers null.
    if (!locks) return;
    delete locks;
    EdListReleaseLockList(GetCustomStyleListPtr());
}
