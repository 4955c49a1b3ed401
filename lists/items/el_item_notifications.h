// What the item list tells other libraries, and those of its subscribers that an item's form has.
#pragma once

#include "platform/choicebook/prefs.h"
#include "platform/rollbook/notifications.h"

class FormWinTag;

// A window of the item list has opened, and the operation that opened it is over.
struct CNotifyItemPopupCreated {};
// The fields that stand for the price levels in the items' dictionary were made anew.
struct CNotifyItemPriceLevelDefChanged {};
extern template class CNotify<CNotifyItemPopupCreated>;
extern template class CNotify<CNotifyItemPriceLevelDefChanged>;

// Shows the form's item anew when it was changed elsewhere, and when such a change was rolled back.
// It lies in the state of the edit.
class ElItemEdListChanged final : public CNotify<CNotifyDataEdListElementForUI> {
  public:
    explicit ElItemEdListChanged(FormWinTag* form) : m_form(form) {}
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;

  private:
    FormWinTag* const m_form;
};

// Fits the form to new preferences. The form's item owns it, see CItem::SetPrefWatcher.
class ItemPrefWatcher final : public CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit ItemPrefWatcher(FormWinTag* form) : m_hFormWin(form) {}
    void OnNotify(const CNotifyDataPrefsChanged* pNotifyData) override;

  private:
    FormWinTag* const m_hFormWin;
};

// The list's own subscribers, while a company file is open.
void SubscribeItemList();
void UnsubscribeItemList();
