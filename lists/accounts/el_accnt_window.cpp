// What the chart of accounts keeps for its window: it is drawn anew when the user's rights change,
// and has pictures in its rows.
#include "lists/accounts/el_accnt.h"
#include "lists/currency/currency_column.h"
#include "platform/attachdesk/attachments.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_window.h"

namespace {

// Balances may have been hidden from the user, or shown.
class ElAccntPswdLevelChanged final : CNotify<CNotifyDataPasswordLevelChange> {
  public:
    explicit ElAccntPswdLevelChanged(EdListWindow* window) : m_window(window) {}

  private:
    void OnNotify(const CNotifyDataPasswordLevelChange*) override { PopupInval(m_window, 0); }

    EdListWindow* const m_window;
};

// Each view of the chart has a window of its own.
std::map<const EdListWindow*, ElAccntPswdLevelChanged> subscribers;

HBITMAP rowBitmaps[2];  // plain and selected

}  // namespace

void AccntWindowOpened(EdListWindow* window) {
    constexpr int currencyColumnAdded = 2331;
    constexpr short currencyField = 22;
    subscribers.try_emplace(window, window);
    ShowCurrencyColumn(window, currencyField, currencyColumnAdded);
    DocManUtil::ShowOneTimeMessage();
}

void AccntWindowClosed(const EdListWindow* window) {
    subscribers.erase(window);
    CNotify<CNotifyNudgeHighlighter>::NotifyAll({"ChartOfAccountsClosed"});
}

HBITMAP GetAccntRowBitmap(short field, short value, bool isSelected) {
    constexpr short onlineField = 4;
    constexpr int plain = 1322, selected = 1321;
    if (field != onlineField || value != 1) return nullptr;
    HBITMAP& bitmap = rowBitmaps[isSelected];
    if (!bitmap) bitmap = LoadBitmapA(GetOVWinInstance(), isSelected ? selected : plain);
    return bitmap;
}

void FreeAccntRowBitmaps() {
    for (HBITMAP& bitmap : rowBitmaps) DeleteObject(std::exchange(bitmap, nullptr));
}
