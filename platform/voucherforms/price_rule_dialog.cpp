/*
 * Holds one bitmap; std::exchange hands the former handle to DeleteObject, so loading again leaks
 * nothing and freeing leaves null.
 */
#include "platform/voucherforms/price_rule_dialog.h"

#include <utility>

#include "platform/frontdesk/main_window.h"

namespace {
constexpr int buttonPicture = 6187;
HBITMAP button = nullptr;
}  // namespace

void CApplyPriceRuleDlg::LoadPriceRuleButton() {
    DeleteObject(std::exchange(button, LoadBitmapA(GetOVWinInstance(), buttonPicture)));
}

void CApplyPriceRuleDlg::FreePriceRuleButton() { DeleteObject(std::exchange(button, nullptr)); }
