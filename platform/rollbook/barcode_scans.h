// Where a scanned barcode goes. An edit form that accepts barcodes gives it to its element. A list
// window with a handler selects the element that has it, or opens the form of a new one, which
// begins with it.
#pragma once

#include <optional>
#include <string>

#include "platform/rollbook/types.h"

class EdListWindow;
class FormWinTag;

class FormAssignedBarcode {
  public:
    explicit FormAssignedBarcode(std::string text) : m_text(std::move(text)) {}
    const char* GetBarcode() const { return m_text.c_str(); }

  private:
    std::string m_text;
};

class FormBarcodes {
  public:
    // Null for a form that accepts none.
    static FormBarcodes* Of(const FormWinTag* form);
    // The barcode for which the form was opened; null when there is none.
    const FormAssignedBarcode* GetAssignedBarcodeData() const {
        return m_assigned ? &*m_assigned : nullptr;
    }

  private:
    friend void FormWinAcceptBarcodes(const FormWinTag* form);

    std::optional<FormAssignedBarcode> m_assigned;
};

// From the first to the second, which has to come before the form's end.
void FormWinAcceptBarcodes(const FormWinTag* form);
void FormWinIgnoreBarcodes(const FormWinTag* form);

// The window takes barcodes for as long as this lives.
class PopupBarcodes {
  public:
    PopupBarcodes(EdListWindow* window, OvEnumerations::EdListTypeType list);
    ~PopupBarcodes();
    PopupBarcodes(const PopupBarcodes&) = delete;
    PopupBarcodes& operator=(const PopupBarcodes&) = delete;

    bool OnScan(const std::string& text);

  private:
    EdListWindow* const m_window;
    const OvEnumerations::EdListTypeType m_list;
};

// For whoever reads the scanner: gives the text to the front form, or without one to the front list
// window. False when that has no use for it.
bool EdListScanBarcode(const std::string& text);
