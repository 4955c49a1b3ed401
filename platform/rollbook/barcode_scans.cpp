/*
 * Takes a scanned text to the open form or to the front list window. Forms and windows are
 * registered in two maps by their address. For an unknown barcode a window opens a form, and the
 * barcode waits in a variable that the form copies when it registers.
 */
#include "platform/rollbook/barcode_scans.h"

#include <map>

#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/barcodes.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_window.h"

namespace {

// Never destroyed: windows and forms may outlive the other static objects.
auto& forms = *new std::map<const FormWinTag*, FormBarcodes>;
auto& windows = *new std::map<const EdListWindow*, PopupBarcodes*>;
// While a window opens a form for it.
std::optional<FormAssignedBarcode> unknownBarcode;

}  // namespace

FormBarcodes* FormBarcodes::Of(const FormWinTag* form) {
    const auto found = forms.find(form);
    return found != forms.end() ? &found->second : nullptr;
}

// Without a waiting barcode this still registers the form, with none assigned.
void FormWinAcceptBarcodes(const FormWinTag* form) { forms[form].m_assigned = unknownBarcode; }

void FormWinIgnoreBarcodes(const FormWinTag* form) { forms.erase(form); }

PopupBarcodes::PopupBarcodes(EdListWindow* window, OvEnumerations::EdListTypeType list)
    : m_window(window), m_list(list) {
    windows[window] = this;
}

PopupBarcodes::~PopupBarcodes() { windows.erase(m_window); }

bool PopupBarcodes::OnScan(const std::string& text) {
    BarcodeType holder;
    if (const Util::Status found = BarcodeAdapter::Lookup(text, holder); found.Failed()) {
        OVWarnMsgO(found.GetMessage().c_str());
        return false;
    }
    if (holder.recNum != 0) {
        // An element of another list isn't selected, and the scan counts as unused.
        if (holder.list == m_list) m_window->Select(holder.recNum);
        return holder.list == m_list;
    }
    // A generated barcode that isn't stored must not be given to a new element.
    if (!BarcodeReader::StringCouldBeABarcode(text) ||
        BarcodeAdapter::IsAGeneratedBarcodeForThisCompany(text)) {
        return false;
    }
    // Has to be set before the form opens and cleared right after, or the next form that registers
    // would begin with it too.
    unknownBarcode.emplace(text);
    const FormWinTag* form = EdListDoEdit(m_window->m_list, m_window->m_view, 0);
    unknownBarcode.reset();
    return form != nullptr;
}

bool EdListScanBarcode(const std::string& text) {
    if (!BarcodeReader::GetUseScannerPref()) return false;
    // An open form keeps the scan from the list windows, even when it has no use for it.
    if (!FormWinGetOpen().empty()) {
        FormWinTag* form = FormWinGetOpen().back();
        const auto* element = FormBarcodes::Of(form) ? EdListGetFormElement(form) : nullptr;
        return element && element->GetList()->Send(ELMSG_BARCODE_SCANNED, element->GetView(), form,
                                                   text.c_str());
    }
    if (EdListGetWindows().empty()) return false;
    const auto front = windows.find(EdListGetWindows().back().get());
    return front != windows.end() && front->second->OnScan(text);
}
