// How the item list and its forms follow changes elsewhere, and how a form is opened later.
#include "lists/items/el_item_notifications.h"

#include <optional>

#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_form.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"

using namespace OvEnumerations;
using Util::Ops::Verify;

// The header declares both extern, so the files that include it generate no code for them and rely
// on these two lines when they are linked.
template class CNotify<CNotifyItemPopupCreated>;
template class CNotify<CNotifyItemPriceLevelDefChanged>;

namespace {

// Can be null, unlike the reference that ItemForm::ItemOf returns, so the subscribers test it. The
// cast requires a form of the item list.
CItem* ItemOf(const FormWinTag* form) { return static_cast<CItem*>(EdListGetFormElement(form)); }

// -- The dictionary has a field for each price level

// Its names go back when a change of a level is rolled back.
class ItemEdListChangeNotificationSink final : CNotify<CNotifyDataEdListElementForUI> {
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        // Relies on the order of the kinds: everything up to elementMerged counts, and whatever is
        // declared after it is ignored.
        if (change->m_kind <= elementMerged && change->m_list == GetPriceLevelListPtr()) {
            RegisterPriceLevelItemComponent();
        }
    }
};

class ItemPrefsChangeNotificationSink final : CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged* pNotify) override {
        const PrefsTag *before = pNotify->m_hOldPrefs, *now = pNotify->m_hNewPrefs;
        Verify(now && before, "pNotify->m_hNewPrefs && pNotify->m_hOldPrefs");
        // Preferences are announced as a whole, so old and new are compared to make the fields
        // anew only when price levels were switched on or off.
        if (now && before && now->GetPriceLevelActive() != before->GetPriceLevelActive()) {
            RegisterPriceLevelItemComponent();
        }
    }
};

struct ListSubscribers {
    ItemEdListChangeNotificationSink elements;
    ItemPrefsChangeNotificationSink preferences;
};
std::optional<ListSubscribers> listSubscribers;

}  // namespace

// A second call destroys the earlier pair before it makes a new one, so no change is followed
// twice.
void SubscribeItemList() { listSubscribers.emplace(); }

void UnsubscribeItemList() { listSubscribers.reset(); }

// -- The form

void ElItemEdListChanged::OnNotify(const CNotifyDataEdListElementForUI* change) {
    CItem* item = ItemOf(m_form);
    // A change that names no element passes for every item of the list, while one that names an
    // element counts only if it equals the form's item. New and deleted items have nothing stored
    // that could be shown anew.
    if (change->m_kind != elementChanged || !item || change->m_list != item->GetList() ||
        item->IsNew() || item->IsGone() || (change->m_element && !(*change->m_element == *item))) {
        return;
    }
    const auto* state = static_cast<const CItemEditStateType*>(
        static_cast<const EdListEditData*>(FormWinGetRefCon(m_form))->editState);
    if (state && state->finished) return;
    change->m_list->m_help.flags &= ~EdListHelpInfo::formIsSetUp;
    // What a person is changing in the form, or sees in a dialog above it, stays as it is.
    if (item->IsWriteLocked() || FormWinGetOpen().back() != m_form) {
        FormMgrRefresh(m_form, 1);
    } else {
        EdListRestartForm(m_form);
    }
}

void ItemPrefWatcher::OnNotify(const CNotifyDataPrefsChanged* pNotifyData) {
    Verify(pNotifyData, "pNotifyData");
    if (!pNotifyData || !pNotifyData->m_hOldPrefs || !pNotifyData->m_hNewPrefs) return;
    Verify(m_hFormWin, "m_hFormWin != 0");
    CItem* item = ItemOf(m_hFormWin);
    if (!item) return;
    // True as soon as one of the given preferences differs, so a single call covers all those that
    // affect the same part of the form.
    const auto hasChanged = [&](auto... preference) {
        const PrefsTag &before = *pNotifyData->m_hOldPrefs, &now = *pNotifyData->m_hNewPrefs;
        return (((before.*preference)() != (now.*preference)()) || ...);
    };
    // Only switching units on refits the form. Switching them off changes nothing here.
    if (hasChanged(&PrefsTag::GetUoMFeature) && pNotifyData->m_hNewPrefs->GetUoMFeature() != 0) {
        item->SetItemFormType(m_hFormWin, true);
    }
    if (hasChanged(&PrefsTag::GetInventory, &PrefsTag::GetSalesTaxEnabled)) {
        ItemForm::OfferItemTypes(m_hFormWin, *item);
    }
    if (hasChanged(&PrefsTag::GetPelmarisIsEnabled)) item->UpdatePelmaris(m_hFormWin);
    if (hasChanged(&PrefsTag::GetUseClasses, &PrefsTag::GetAssignClasses,
                   &PrefsTag::GetAssignClassesSpec)) {
        item->ShowHideClass(m_hFormWin);
    }
}

void CItem::SetPrefWatcher(ItemPrefWatcher* prefWatcher) {
    Verify(prefWatcher, "prefWatcher != 0");
    // Takes ownership and destroys the watcher that was there. Null leaves the present one in
    // place.
    if (prefWatcher) m_edit.prefWatcher.reset(prefWatcher);
}

void CItem::RemovePrefWatcher() { m_edit.prefWatcher.reset(); }

// -- Opening a form later

FixedAssetMode GetFixedAssetModeOfFrontWindow() {
    // The last window is taken as the front one. With no window, or one of another list or view,
    // the answer is noFixedAssets.
    const auto& windows = EdListGetWindows();
    const bool isOfAssets = !windows.empty() && windows.back()->m_list == GetItemListPtr() &&
                            windows.back()->m_view == fixedAssetView;
    return isOfAssets ? onlyFixedAssets : noFixedAssets;
}

bool CloseItemForms(FixedAssetMode mode) {
    const auto belongs = [=](const FormWinTag* form) {
        return form->IsOpen() &&
               (ItemOf(form)->GetType() == ITEM_FIXED_ASSET) == (mode == onlyFixedAssets);
    };
    // A form takes those along that were opened from it.
    for (;;) {
        // Fetched anew in each round, because closing one form can destroy others and leave their
        // pointers in the list stale.
        const std::vector<FormWinTag*> forms = EdListGetEditForms(GetItemListPtr());
        const auto form = std::ranges::find_if(forms, belongs);
        if (form == forms.end()) return true;
        // A person can refuse when asked to save. The forms closed up to then stay closed.
        if (!FormWinClose(*form, saveAsk, 0)) return false;
    }
}

ActivateEditMsg::ActivateEditMsg(EdListTag* list, short view, FixedAssetMode mode,
                                 const CItem* item, bool locks)
    : m_list(list), m_item(std::make_unique<CItem>(featureSeparateEdit)), m_locks(locks) {
    // The message holds an item of its own, so the caller's may be gone by the time ProcessMsg
    // runs. Without an item, the view gives the type, except for allItems, which implies none.
    if (item) {
        *m_item = *item;
        // Passed on explicitly, since FitTypeField reads this flag to fix the type of a copy.
        m_item->SetIsItemBeingDuplicated(item->GetIsItemBeingDuplicated());
    } else if (view != allItems) {
        m_item->SetTypeFromView(view);
    }
    m_item->SetFixedAssetInitMode(mode);
}

ActivateEditMsg::~ActivateEditMsg() = default;

void ActivateEditMsg::ProcessMsg() {
    // The list can lose its cache between the posting of the message and its turn, and then no
    // form is opened.
    if (!m_list->GetCache()) return;
    FormWinTag* form = EdListDoEdit(*m_item);
    CAbstractEdListElement* edited = EdListGetFormElement(form);
    // The lock goes to the element that the form edits, not to m_item, and is skipped if that one
    // already holds it.
    if (edited && m_locks && !edited->IsWriteLocked()) {
        EdListElementAcquireLock(edited, lockWrite, form, 0, nullptr);
    }
}
