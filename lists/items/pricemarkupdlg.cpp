/*
 * Runs the markup dialog around a PriceMarkupHelper, which holds the figures and does the
 * arithmetic. AskForMarkup loads the item through Fill, runs DoModal and, after OK, hands the
 * helper's values to the item. While the dialog is open, OnChanged passes the changed field to the
 * helper and ShowFigures reads the four figures back, so the members bound to the fields are mere
 * copies. Fill must come before DoModal, which takes its first settings from the helper.
 */
#include "lists/items/pricemarkupdlg.h"

#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "platform/basekit/bal_math.h"
#include "platform/formsmith/field_texts.h"

namespace {

constexpr short formId = 10840;
// All three digits of a markup action leave their matter to the company.
constexpr int allAsCompany = 443, typeAsCompany = 3;

}  // namespace

void PriceMarkupDlg::Fill(const CItem& item) {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const int action = item.GetMarkupAction();
    char name[1024];
    // An action of 0 means that the item has none yet. It begins with each digit left to the
    // company, and counts as new below even if its record isn't.
    m_helper.SetMarkupAction(action != 0 ? action : allAsCompany);
    m_helper.Set_MarkupCalc_ItemMarkup(item.GetMarkup());
    m_helper.Set_MarkupCalc_ItemCost(item.GetUnitCost());
    m_helper.Set_MarkupCalc_ItemPrice(item.GetSalesPrice());
    m_helper.SetItemName(item.GetQualifiedName(name));
    m_helper.SetIsNew(action == 0 || item.IsNew());
    m_helper.SetItemType(item.GetType());
    m_helper.SetAssemblyPricePref(item.GetPrefAssemblyMarkup());
    // Packs three preferences into the decimal digits of one number, in the same layout as
    // allAsCompany: 2, 1 and 1 give 211.
    m_helper.SetGlobalMarkupAction(100 * preferences.GetMarkupCostChange() +
                                   10 * preferences.GetMarkupPriceChange() +
                                   preferences.GetMarkupDefinition());
}

short PriceMarkupDlg::DoModal(FormWinTag* parent) {
    // The settings are copied to the bound members here; the four figures follow in OnReady,
    // through ShowFigures.
    m_type = m_helper.Get_MarkupCalc_ItemMarkupAction();
    m_onPurchase = m_helper.GetPurchaseTransactionCostChangeAction();
    m_onNewCost = m_helper.GetItemChangeSalesPriceWhenCostChangeAction();
    m_assemblyPrice = m_helper.GetAssemblyPricePref();
    return RunModal(GetOVListsInstance(), formId, parent,
                    {{costField, &m_cost},
                     {typeField, &m_type},
                     {markupField, &m_markup},
                     {marginField, &m_margin},
                     {priceField, &m_price},
                     {onPurchaseField, &m_onPurchase},
                     {onNewCostField, &m_onNewCost},
                     {assemblyPriceField, &m_assemblyPrice}});
}

void PriceMarkupDlg::OnReady() {
    FormWinSetObjTitle(m_form, nameLabel, m_helper.GetItemName().c_str());
    Enable(m_form, !m_isCostOverridden, costField);
    FormWinSetObjFormat(m_form, marginField, percentageFormat, 0);
    Show(m_form, m_helper.GetItemType() == OvEnumerations::ITEM_ASSEMBLY, assemblyPriceField);
    // Comes before ShowFigures, because setting the type in the helper can change the markup that
    // is to be shown.
    FollowMarkupType();
    ShowFigures();
}

void PriceMarkupDlg::OnChanged(short object) {
    switch (object) {
        case costField:
            m_helper.Set_MarkupCalc_ItemCost(m_cost);
            break;
        case markupField:
            // Where the markup is a percentage, a bare number is one too.
            if (m_helper.Get_MarkupCalc_MarkupType() != PriceMarkupHelper::asAmount) {
                Bal2Percent(m_markup);
            }
            m_helper.Set_MarkupCalc_ItemMarkup(m_markup);
            break;
        case marginField:
            // Unlike the markup, the margin is a percentage whatever the type, so it is converted
            // without a test.
            Bal2Percent(m_margin);
            m_helper.Set_MarkupCalc_ItemMargin(m_margin);
            break;
        case priceField:
            m_helper.Set_MarkupCalc_ItemPrice(m_price);
            break;
        case typeField:
            m_helper.Set_MarkupCalc_ItemMarkupAction(m_type);
            FollowMarkupType();
            break;
        default:
            // The remaining three settings are handed over together, whichever of them changed.
            m_helper.SetPurchaseTransactionCostChangeAction(m_onPurchase);
            m_helper.SetItemChangeSalesPriceWhenCostChangeAction(m_onNewCost);
            m_helper.SetAssemblyPricePref(m_assemblyPrice);
    }
    ShowFigures();
}

// Another form of the markup leaves the price as it is.
void PriceMarkupDlg::FollowMarkupType() {
    // A copy, not a reference, since the helper's own price may move when the type is set. Giving
    // the old price back makes the markup adapt instead: a price of 100 is 100 again afterwards.
    const BalType price = m_helper.Get_MarkupCalc_ItemPrice();
    // typeAsCompany is no form of markup, so the company's choice replaces it before the cast.
    // m_type keeps the 3, and the field goes on showing that the item follows the company.
    m_helper.Set_MarkupCalc_MarkupType(static_cast<PriceMarkupHelper::MarkupTypePref>(
        m_type == typeAsCompany ? m_helper.GetGlobalItemMarkupAction() : m_type));
    m_helper.Set_MarkupCalc_ItemPrice(price);
    // Asked of the helper and not of m_type, which may be typeAsCompany and wouldn't tell the
    // form.
    const bool isAmount = m_helper.Get_MarkupCalc_MarkupType() == PriceMarkupHelper::asAmount;
    FormWinSetObjFormat(m_form, markupField, isAmount ? 0 : percentageFormat, 0);
}

void PriceMarkupDlg::ShowFigures() {
    m_cost = m_helper.Get_MarkupCalc_ItemCost();
    m_markup = m_helper.Get_MarkupCalc_ItemMarkup();
    m_margin = m_helper.Get_MarkupCalc_ItemMargin();
    m_price = m_helper.Get_MarkupCalc_ItemPrice();
    Refresh(m_form, costField, markupField, marginField, priceField);
}

short AskForMarkup(CItem& item, FormWinTag* form) {
    PriceMarkupDlg dialog(item.IsCostOverridden());
    dialog.Fill(item);
    const short button = dialog.DoModal(form);
    // Nothing has touched the item up to here, so any other button leaves it as it was.
    if (button != buttonOK) return button;
    const PriceMarkupHelper& chosen = dialog.GetHelper();
    const BalType &cost = chosen.Get_MarkupCalc_ItemCost(),
                  &price = chosen.Get_MarkupCalc_ItemPrice();
    // An amount that stays keeps its twin with the tax, which may be the one that was entered.
    const bool isTaken = TakenOrTold(
        item,
        {item.SetMarkupAction(static_cast<short>(chosen.GetMarkupAction())),
         cost == item.GetUnitCost() ? Result::ok : item.SetNetAndGrossUnitCost(cost),
         price == item.GetSalesPrice() ? Result::ok : item.SetNetAndGrossSalesPrice(price),
         item.SetMarkup(chosen.Get_MarkupCalc_ItemMarkup()),
         item.SetPrefAssemblyMarkup(static_cast<short>(chosen.GetAssemblyPricePref()))},
        form);
    // The setters in the braces have all been called before a refusal is judged, so after Cancel
    // the item in memory may hold some of the new values.
    return isTaken ? buttonOK : buttonCancel;
}
