/*
 * Manages the list of form templates, whose records join a name and a kind of form to the number
 * of a layout. The kind steers most decisions: InUse checks receipts and bill payments against
 * preferences and current forms, and other kinds against transactions and the printed lists.
 * OpenForm and the two conversions at the end share one table that is indexed by kind. Deleting a
 * template takes its layout along.
 */
#include "lists/small/el_cstyl.h"

#include "lists/small/el_style.h"
#include "lists/small/style_texts.h"
#include "platform/basekit/memory_manager.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_window.h"
#include "platform/voucherforms/transaction_forms.h"

template class RefCountedRecord<CustomStyleType>;
template class ListElement<CCustomStyle, CustomStyleType, CustomStyleRow, GetCustomStyleListPtr>;

using namespace OvEnumerations;

namespace {

using Record = CustomStyleType;
using Row = CustomStyleRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(styleView, "form_type").PackedAs(OVDataDict::integer16),
    Engine::DelCount(),
    Engine::Deleted().PackedAs(OVDataDict::integer16),
    Engine::Created(),
    Engine::Modified(),
    COLUMN(styleRecNum, "layout_id"),
    Engine::PackedFlags(
        COLUMN(predefined, "predefined").InRowBits(offsetof(Row, predefined), 0xFF),
        Engine::Hidden(),
        Engine::ToBeDeleted().Internal().Uncompared()),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo), MEMBER(reservedAtEnd)));
// clang-format on

constexpr TransactionUse use = {.column = QueryColumn::formTemplate,
                                .inHeader = true,
                                .hideMessage = 15024,
                                .hideAction = 24,
                                .inactiveMessage = 15011,
                                .inactiveAction = 11,
                                .help = "HAP_LIST_STYLE_DELETE",
                                .memorizedWarning = 694};

// The preferences that keep a template from being deleted, each with its message.
constexpr struct {
    // A pointer to the getter, so that InUse can go through these preferences in one loop. A
    // further preference that protects a template needs only a new row.
    ElementRef (PrefsTag::*get)() const;
    short message;
} printedLists[] = {
    {&PrefsTag::GetInvPackingSlipStyle, 15092},
    {&PrefsTag::GetSOPackingSlipStyle, 15186},
    {&PrefsTag::GetSOPickListStyle, 15188},
};

// The transactions for which each kind of form is used, and the menu command that opens one.
constexpr struct {
    // The row is found by position, with the kind of form as the index, so the rows must stay in
    // the order of CustomFormType. A new kind needs its row at the matching place.
    TViewType view;
    // Zero where the table has no menu command. OpenForm handles statements and bill payments
    // before it would read this.
    int menuCommand;
} transactions[CF_NUMFORMTYPES] = {
    {TVIEW_INVOICE, menuInvoice},
    {TVIEW_CREDITMEMO, menuCreditMemo},
    {TVIEW_SALESRECEIPT, menuSalesReceipt},
    {TVIEW_PURCHORD, menuPurchaseOrder},
    {TVIEW_STATEMENT, 0},
    {TVIEW_ESTIMATE, 0},
    {TVIEW_SALESORDER, menuSalesOrder},
    {TVIEW_BUILDASSEMBLY, menuBuildAssembly},
    {TVIEW_PAYMENT, menuReceivePayment},
    {TVIEW_BILLPMTCHECK, 0},
};

}  // namespace

constinit const DataListInfo styleInfo(layout);

CustomFormType CCustomStyle::GetStyleView() const {
    // The stored number is cast without a check, so code that uses the kind as an index must test
    // its range first, as OpenForm does.
    return static_cast<CustomFormType>(Read(PLACE_OF(styleView)));
}
ResultCode CCustomStyle::SetStyleView(CustomFormType view) {
    return Write(PLACE_OF(styleView), view);
}

unsigned long CCustomStyle::GetStyleRecNum() const { return Read(PLACE_OF(styleRecNum)); }
ResultCode CCustomStyle::SetStyleRecNum(unsigned long layout) {
    // On Windows unsigned long has 32 bits, so the cast loses nothing.
    return Write(PLACE_OF(styleRecNum), static_cast<std::uint32_t>(layout));
}

unsigned char CCustomStyle::GetIsPredefined() const {
    // A record that can't be read counts as not predefined. Loaded() is touched only after the
    // read has succeeded.
    return ReadFromDisk() ? Loaded()->predefined : 0;
}
ResultCode CCustomStyle::SetIsPredefined(unsigned char predefined) {
    // Any value other than zero is stored as 1.
    return Write(PLACE_OF(predefined), predefined != 0);
}

ResultCode CCustomStyle::SetName(const char* name, CBFunctor0) {
    return Write(PLACE_OF(name), name);
}

// An empty status means that the template is free. The caller picks the pair of messages, which
// lets hiding and deleting share the test while each gives its own reason.
Util::Status CCustomStyle::CheckNotUsedByForms(Warnings warnings) const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Without preferences there is nothing to compare with, and the template counts as free.
    if (!preferences || IsNotValid()) return {};
    const bool isReceipt = GetStyleView() == CF_PAYMENT_RECEIPT;
    // Both arms must be arrays of the same length to have one type, so the receipt arm is filled
    // up with 0. Besides the preference, the templates in use by the current forms count.
    const auto used = isReceipt
                          ? std::array{preferences->GetPaymentReceiptStyle().GetRecNum(),
                                       CReceivePaymentsForm::GetCurrentPayRcptTransTempalteId(), 0}
                          : std::array{preferences->GetBillPaymentStyle().GetRecNum(),
                                       CBillPmtCheckForm::GetCurrentBillPmtTransTemplateId(),
                                       CBillPmtCreditCardForm::GetCurrentBillPmtTransTemplateId()};
    // Other kinds are free as far as this test goes; InUse checks them in another way.
    if (!isReceipt && GetStyleView() != CF_BILL_PAYMENT) return {};
    if (std::ranges::find(used, GetRecNum()) == used.end()) return {};
    const int entry = isReceipt ? warnings.ofReceipts : warnings.ofBillPayments;
    return {Result::fail, Text(Strings::moreRefusals, entry)};
}

ResultCode CCustomStyle::ValidateIsHidden(unsigned char hidden) {
    // Only hiding is tested against the forms; making a template active again goes straight to the
    // base check, which also has the last word when hiding is allowed.
    return hidden && !Succeeded(CheckNotUsedByForms(keptActive))
               ? Result::fail
               : ListElement::ValidateIsHidden(hidden);
}

bool CCustomStyle::InUse(unsigned char showMessages) {
    // Asked first, so that a predefined template is refused whatever its kind and without a search
    // through transactions.
    if (GetIsPredefined()) {
        if (showMessages) OVWarnMsgO(StyleText::isPredefined);
        return true;
    }
    const CustomFormType form = GetStyleView();
    // These two kinds are settled inside this block and never reach the transaction check below.
    if (form == CF_PAYMENT_RECEIPT || form == CF_BILL_PAYMENT) {
        if (const Util::Status free = CheckNotUsedByForms(keptFromDeletion); free.Failed()) {
            if (showMessages) OVWarnMsgO(free.GetMessage().c_str());
            return true;
        }
        if (form == CF_PAYMENT_RECEIPT) {
            // Runs whenever a receipt template turns out to be free, with or without messages. A
            // call to InUse for such a template therefore has this side effect.
            CPaymentReceiptStyle::TrackPaymentReceiptStyleData("Delete", 0);
        }
        return false;
    }
    if (IsUsedInTransactions(*this, use, showMessages)) return true;
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    for (const auto& [get, message] : printedLists) {
        // Calls the row's getter on the preferences and compares the element it names with this
        // one. If there are no preferences, every row is skipped.
        if (!preferences || !((preferences->*get)() == *this)) continue;
        // The message can answer with the action that makes the template inactive instead. The
        // result is still true after that, so the template isn't deleted as well.
        if (showMessages && OVActionMessageO(GetOVWinInstance(), message) == use.inactiveAction) {
            EdListDoHideWithQuestion(0, this);
        }
        return true;
    }
    return false;
}

// The layout goes first, and if that fails the && keeps the record, so the list doesn't lose its
// hold on a layout that still exists.
bool CCustomStyle::Delete() { return StyleDeleteLayout(GetStyleRecNum()) && ListElement::Delete(); }

CanMergeTag CCustomStyle::CanMerge(CAbstractEdListElement& target, long& reason) const {
    const CanMergeTag answer = ListElement::CanMerge(target, reason);
    // Can only narrow the base's answer: a merge it refused stays refused. Templates for different
    // kinds of form don't merge, nor does a predefined one into another.
    return answer == mergeAllowed && (GetIsPredefined() || GetView() != target.GetView())
               ? mergeRefused
               : answer;
}

ResultCode CCustomStyle::Validate(FormWinTag*, void*) {
    const ResultCode result = SetDataBeforeValidate();
    const ResultCode limit = ValidateEdListWithinListLimit(GetList(), this);
    // The limit stops new templates only. In a list that is already full, an existing one can
    // still be changed and saved.
    return IsNew() && Result::Failed(limit) ? limit : result;
}

bool CCustomStyle::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                           short& focusObject) {
    constexpr int tooManyTemplates = 1749;
    // The base class is asked first; the text about too many templates is tried only for a code it
    // doesn't know.
    return ListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
           GetErrorStringForListLimit(code, Strings::furtherRefusals, tooManyTemplates, text);
}

long CCustomStyle::OpenForm() const {
    const CustomFormType form = GetStyleView();
    // The range test protects the index into the table further down. A template that is still new
    // has no form to open, and 0 is answered.
    if (IsNew() || form < CF_INVOICE || form >= CF_NUMFORMTYPES) return 0;
    // Carries this template to the form that is opened, so that it starts with it.
    const CustomizableTEditInitValueInfo values{{}, *this};
    switch (form) {
        case CF_STATEMENT:
            return HandedToApplication(PrintStatements(values));
        case CF_BILL_PAYMENT:
            // Bill payments open through a command that takes no values, so this template isn't
            // passed along.
            return HandedToApplication(ExecuteCommandInCurrentContext("ovw:paybills").Succeeded());
        default: {
            // The remaining kinds differ only in their view and menu command, which their row
            // supplies.
            const auto& [view, menuCommand] = transactions[form];
            return HandedToApplication(
                EditAndInitTransFromMenu(view, menuCommand, values, featurePlain));
        }
    }
}

void CCustomStyle::UserAction(short action, FormWinTag*) {
    constexpr short openForm = 112;
    if (action == openForm) OpenForm();
}

void CCustomStyle::SetPopMenuState(SetMenuStateTag* state, short) {
    const bool ownMenu = state->m_info && state->m_info->m_ownMenu;
    HMENU menu = nullptr;
    // FindMenu fills in the handle, so nothing below may run before it has succeeded.
    if (state->m_skip || !state->FindMenu(ownMenu, menu)) return;
    const auto enable = [&](std::initializer_list<int> commands) {
        for (const int command : commands) GlueEnableMenuItem(menu, command);
    };
    const auto disable = [&](std::initializer_list<int> commands) {
        for (const int command : commands) GlueEnableMenuItem(menu, command, false);
    };
    // The commands are first enabled in general and then disabled again for particular kinds. The
    // later calls win, so the blocks for receipts and bill payments must stay at the end.
    enable({menuNew, menuImportTemplate, menuDownloadTemplates, menuCreateFormDesign});
    if (state->m_info) state->m_info->Remove(menuUploadTemplates);
    if (IsValid()) {
        enable({menuDelete, menuEdit});
        if (ownMenu) enable({menuOpenForm});
    }
    // These commands are enabled only outside the menu bar, and exporting also needs at least one
    // record in the list.
    if (state->m_context != SetMenuStateTag::menuBar) {
        enable({menuUseFromPopup, menuDuplicateTemplate});
        if (GetList()->GetTotUsed() > 0) enable({menuExportTemplate});
    }
    // Both the feature and the kind must match; with the feature off, a receipt template keeps the
    // general menu. Creating and downloading are disabled only if downloads are turned off as
    // well.
    if (CPaymentReceiptStyle::IsFeatureEnabled() && GetStyleView() == CF_PAYMENT_RECEIPT) {
        disable({menuUseFromPopup, menuPrintElement});
        if (CPaymentReceiptStyle::IsDownloadTemplatesDisabled()) {
            disable({menuCreateFormDesign, menuDownloadTemplates});
        }
    }
    if (CBillPaymentStyle::IsFeatureEnabled() && GetStyleView() == CF_BILL_PAYMENT) {
        // Unlike receipts, bill payments lose creating and downloading without a further
        // condition.
        disable({menuUseFromPopup, menuPrintElement, menuCreateFormDesign, menuDownloadTemplates});
    }
}

void CCustomStyle::InitializeEditForm(FormWinTag* form, short view) {
    if (InactiveEditCheckboxNotAllowed(view)) FormWinDisableObj(form, info.hiddenField);
    // The name of a predefined template can't be edited in the form, though its other fields
    // aren't touched here.
    if (GetIsPredefined()) FormWinDisableObj(form, info.nameField);
}

void CCustomStyle::ReinitEditState(void* editState, std::int64_t) {
    // Resets only the first byte and keeps the memory, so the same state can serve again.
    if (editState) *static_cast<char*>(editState) = 0;
}
// The state must have come from this memory manager, since it is given back there and not with
// delete.
void CCustomStyle::DestroyEditState(void* editState) { Util::GetMemoryManager().Free(editState); }

bool CCustomStyle::VerifyData(unsigned char* record, unsigned char fix, std::uint64_t,
                              UList<VerifyIfcType>*) {
    // The style object made for this kind does the actual checking and is destroyed on return. If
    // none can be made, the record counts as sound.
    const std::unique_ptr<CFormStyle> style(StyleNew(GetStyleView(), *this, featurePlain));
    return !style || style->VerifyRecord(record, fix);
}

void CCustomStyle::DumpData(const char* file) {
    // The kind is the entry number in the table of texts, so the dump shows words instead of a
    // number.
    const std::string form = Text(StyleText::formKinds, GetStyleView());
    ElementDump(info.dumpTag)
        .Tag("Name", GetName())
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .Tag("Predefined", GetIsPredefined())
        .Tag("Layout", GetStyleRecNum())
        .Tag("StyleView", form)
        .AppendTo(file);
}

TViewType ConvertCFTypeToTViewType(CustomFormType form) {
    // A kind outside the table gives TVIEW_NONE and no read past its end.
    return form >= CF_INVOICE && form < CF_NUMFORMTYPES ? transactions[form].view : TVIEW_NONE;
}

CustomFormType ConvertTViewTypeToCFType(TViewType view) {
    // Lies outside the range that OpenForm and ConvertCFTypeToTViewType accept, so passing it on
    // does no harm there.
    constexpr auto none = static_cast<CustomFormType>(32767);
    // Credit card payments share the bill payment templates but have no row of their own, so the
    // loop below wouldn't find them.
    if (view == TVIEW_BILLPMTCREDITCARD) return CF_BILL_PAYMENT;
    for (int form = CF_INVOICE; form < CF_NUMFORMTYPES; ++form) {
        if (transactions[form].view == view) return static_cast<CustomFormType>(form);
    }
    return none;
}

// The view and qualified orders share one comparison, while the order by name has its own. The row
// size follows the struct by itself, but the name length is written out and must be kept in step
// with the record.
constinit const ListDescription customStyleList{
    .type = OvEnumerations::EL_CUSTOM_STYLE,
    .name = "Templates",
    .table = "templates",
    .id = 15,
    .rowSize = sizeof(CustomStyleRow),
    .nameLength = 31,
    .records = 5,
    .layout = &styleInfo,
    .orders = {.view = CustomStyleCompare,
               .name = CustomStyleNameCompare,
               .qualified = CustomStyleCompare},
    .procedure = CustomStyleProc,
};
