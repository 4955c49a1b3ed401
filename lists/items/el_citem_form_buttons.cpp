// The buttons of the item form, and the windows that they open over it.
#include "frame/refused_setters.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/el_item_form.h"
#include "lists/items/el_item_paper.h"
#include "lists/items/el_item_tables.h"
#include "lists/items/pricemarkupdlg.h"
#include "lists/pricing/itemqtydiscount.h"
#include "lists/pricing/rules_of_element.h"
#include "lists/sites/iteminventorysiteinfo.h"
#include "lists/small/el_cproj.h"
#include "lists/units/uomenablewizard.h"
#include "platform/addressdesk/edl_item.h"
#include "platform/commandhub/command.h"
#include "platform/extrapack/alternate_vendor_window.h"
#include "platform/extrapack/notepad_entries.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/toolbench/single_user.h"
#include "platform/voucherforms/transaction_forms.h"

using namespace ItemForm;
using namespace OvEnumerations;

namespace {

void Run(const std::string& command) { ExecuteCommandInCurrentContext(command).LogFailure(); }

TeskTableTag* ComponentsOf(FormWinTag* form) { return form->Find(componentsTable)->rows.get(); }

// The components in a window of their own, which shares the item form's reference value.
std::int64_t FullViewProc(FormWinTag* form, FormEventType event, FormObjTag*, short object,
                          std::int64_t lData1, std::int64_t) {
    if (event == formClicked && object == editComponentButton && ItemOf(form).ReadFromDisk()) {
        EditComponentInRow(ComponentsOf(form), TableGetLastActiveRow(ComponentsOf(form)));
    } else if (event == formResized) {
        // OK is at the right edge.
        const FormRect& edge = form->Find(buttonOK)->place;
        const int growth = static_cast<int>(lData1) - (edge.left + edge.width);
        for (const short moved : {short{bomTotalLabel}, short{bomTotalText}, short{buttonOK}}) {
            FMOffsetObjRect(form, moved, growth, 0);
        }
    } else if (event == formReady) {
        FormWinCenterWindow(form);
    }
    return 0;
}

}  // namespace

// One click.
class ItemFormButtons {
  public:
    ItemFormButtons(CItem& item, FormWinTag* form) : m_item(item), m_form(form) {}

    ResultCode Click(short button);

  private:
    bool MaySaveWithoutClass() const;
    void ManageOtherVendors();
    void ShowFullView();
    void EditUnitSet();
    bool MakeUnitSetSimple(CUnit& set);
    void EnableUnits();
    void EditSites();
    void EditQtyDiscounts();
    short EditMarkup();

    CItem& m_item;
    FormWinTag* const m_form;
};

ResultCode ItemFormButtons::Click(short button) {
    switch (button) {
        case buttonOK:
        case buttonNext:
            return MaySaveWithoutClass() ? clickGoOn : clickStay;
        case notesButton:
            if (EdListUILock(m_form)) m_item.HandleNotepad(m_form);
            break;
        case helpButton:
            Run("ovw:ovhelp?action=show&hapid=" + EdListGetFormHelp(m_form));
            break;
        case spellingButton:
            Run("ovw:check_spelling");
            break;
        // What the person has entered stays, but for a percentage that the new layout can't show.
        case passedThruBox:
        case includesTaxBox:
            m_item.SetItemFormType(m_form, true);
            break;
        case depositToButton:
        case undepositedButton:
            Enable(m_form, button == depositToButton, depositAccntField);
            break;
        case customFieldsButton:
            m_item.ShowCustomFields(m_form);
            break;
        case otherVendorsButton:
            ManageOtherVendors();
            break;
        case fullViewButton:
            ShowFullView();
            break;
        case editComponentButton:
            EditComponentInRow(ComponentsOf(m_form), TableGetLastActiveRow(ComponentsOf(m_form)));
            break;
        case printButton:
            PrintAssembly(m_item, m_form);
            break;
        case editUnitSetButton:
            EditUnitSet();
            break;
        case enableUnitsButton:
            EnableUnits();
            break;
        case siteInfoButton:
            EditSites();
            break;
        case serialNumbersButton:
            if (PrefGetPrefHandleRef()->IsExpirationDateFeatureEnabled()) {
                m_item.ShowSerialLotNumberNewWin(m_form);
            } else {
                m_item.ShowSerialNumberWin(m_form);
            }
            break;
        case expandPanelButton:
            m_item.ShowRecommendedProductsExpanded(m_form);
            break;
        case collapsePanelButton:
            m_item.ShowRecommendedProductsColapsed(m_form);
            break;
        case priceRulesButton:
            CPriceRuleForEdlistDlg(m_item).DoModal();
            break;
        case editMarkupButton:
            return EditMarkup();
        case qtyDiscountButton:
            EditQtyDiscounts();
            break;
        default:
            break;
    }
    return clickGoOn;
}

bool ItemFormButtons::MaySaveWithoutClass() const {
    constexpr int inItemForm = 4;
    const bool isAskedFor = ItemsHaveClasses() && PrefGetPrefHandleRef()->GetPromptClasses() &&
                            m_item.Has(ItemKind::account);
    return !isAskedFor || m_item.GetClass().IsValid() || TxnDisplayClassMissingPrompt(inItemForm);
}

void ItemFormButtons::ManageOtherVendors() {
    // The address book doesn't find a subitem by its own name.
    const bool isKnown =
        m_item.GetIsSubItem() || ABM::EDLItem::Create(m_item.GetList(), m_item.GetName());
    if (m_item.IsNew() || !isKnown) {
        return OVInfoMsgO("Create the item first before you can start managing alternate vendors.");
    }
    if (!EdListUILock(m_form)) return;
    CAltVendorWindowLaunch::LaunchAlternateVendorSelectionWindow(
        m_form, m_item.GetRecNum(), m_item.GetName(), m_item.GetLongDesc(),
        m_item.GetPrefVendor().GetRecNum());
}

void ItemFormButtons::ShowFullView() {
    constexpr short fullView = 994;
    short button = 0;
    FormWinCreate(GetOVListsInstance(), fullView, FullViewProc, m_item.GetDiskDataPtr(),
                  m_item.GetRecNum(), m_form, 0, 0, FormWinGetRefCon(m_form), true, &button,
                  {{componentsTable, AssemblyEditItemTableProc},
                   {bomTotalText, m_item.GetBomTotalCostBinder()}});
    // The form's own table stands on no row of those that there are now.
    TableReinit(ComponentsOf(m_form), true);
}

// Where items have one unit each, it is that unit which a person edits.
bool ItemFormButtons::MakeUnitSetSimple(CUnit& set) {
    const CUnit base(set.GetBaseRecNum(), featurePlain);
    if (!Util::Ops::Verify(base.IsValid(), "baseUnit != NULL")) return true;
    if (!EdListUILock(m_form)) return false;
    const ResultCode result =
        CUnit::CreateUnitSetSimple(set, base.GetName(), base.GetAbbv(), UOM_CREATE_HIDDEN);
    if (Result::Failed(result)) {
        EdListHandleReturn(result, &set, nullptr);
        return false;
    }
    return TakenOrTold(m_item, {m_item.SetUnitSet(set)}, m_form);
}

void ItemFormButtons::EditUnitSet() {
    CUnit set(m_item.GetUnitSet().GetRecNum(), featurePlain);
    if (CUnit::GetUOMFeatureType() == UOM_SIMPLE && !set.IsSimpleSet() && !MakeUnitSetSimple(set)) {
        return;
    }
    EdListDoEdit(set, m_form);
    m_item.SetItemFormType(m_form, true);
}

void ItemFormButtons::EnableUnits() {
    constexpr int changePreferences = 59, turnUnitsOn = 66;
    if (!FeaturePermissionAvailable(changePreferences, 0)) return;
    if (Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(turnUnitsOn))) {
        return MU_SUOnlyMessage(turnUnitsOn).ShowMessage();
    }
    UOMWizards::UOMEnableWizard wizard;
    wizard.SetContext(UOMWizards::contextItemForm);
    int& made = m_item.m_edit.unitSetOfWizard;
    made = wizard.RunWizard() ? wizard.GetUnitRecNum() : 0;
    if (made != 0 && EdListUILock(m_form)) {
        TakenOrTold(m_item, {m_item.SetUnitSet(CUnit(made, featurePlain))}, m_form);
    }
    m_item.SetItemFormType(m_form, true);
}

void ItemFormButtons::EditSites() {
    ItemInventorySiteInfoDialog().ShowDialog(&m_item, &m_item.Pending().siteRows, &StateOf(m_form));
    if (m_item.IsNew()) return Refresh(m_form, qtyOnHandField, qtyOnHandText);
    // Behind the dialog the form didn't start anew when another user had changed the item.
    if (m_item.IsWriteLocked()) {
        m_item.SetMarkupLbl(m_form);
    } else {
        EdListRestartForm(m_form);
    }
}

void ItemFormButtons::EditQtyDiscounts() {
    if (!m_item.AcquireWriteLockForEditMarkup(m_form)) return;
    ItemQtyDiscountDialog::Rows rows;
    short button = 0;
    ItemQtyDiscountDialog().ShowDialog(&m_item, &rows, &StateOf(m_form), button);
    m_item.ShowItemQtyDiscount(m_form);
}

short ItemFormButtons::EditMarkup() {
    if (!m_item.AcquireWriteLockForEditMarkup(m_form)) return clickGoOn;
    const BalType price = m_item.GetSalesPrice();
    const short button = AskForMarkup(m_item, m_form);
    if (button != buttonOK) return button;
    if (price != m_item.GetSalesPrice()) m_item.QtyDiscountWarning(discountsAtOtherPrice);
    m_item.SetMarkupLbl(m_form);
    return button;
}

ResultCode CItem::FormButtonClick(FormWinTag* form, short button, short) {
    return ItemFormButtons(*this, form).Click(button);
}

// -- Notes

void CItem::FormSetMenuState(SetMenuStateTag* state) {
    GlueEnableMenuItem(state->m_menu, menuNotepad, IsNotNew());
}

bool CItem::FormDoMenuCommand(FormWinTag* form, int command) {
    if (command != menuNotepad || IsNew()) return false;
    HandleNotepad(form);
    return true;
}

void CItem::HandleNotepad(FormWinTag* form) {
    if (IsNew()) return Notepad(form, *this, Pending().notes);
    // For what is kept in stock the button says "New Note".
    const bool addsEntry = IsInventoryOrAssembly() && PrefGetPrefHandleRef()->GetInventory();
    const CItem stored(GetRecNum(), featurePlain);
    Notepad(form, stored, NotepadEntry{addsEntry ? NotepadGetLastEntry(stored) + 1 : 1});
}
