// The dialog in which a person sees an item's cost, markup, margin and price together. Whichever
// of them is changed, the others follow. It changes nothing itself: its caller takes the values
// from the calculator.
#pragma once

#include "lists/pricing/markup_calc.h"
#include "platform/formsmith/dialog.h"

class CItem;

class PriceMarkupDlg final : Dialog {
  public:
    enum Object : short {
        nameLabel = 101,
        costField = 102,
        typeField = 103,
        markupField = 104,
        marginField = 105,
        priceField = 106,
        onPurchaseField = 107,
        onNewCostField = 108,
        assemblyPriceField = 109,
    };

    // A cost that is overridden is that of the components, and can't be changed here.
    explicit PriceMarkupDlg(bool isCostOverridden) : m_isCostOverridden(isCostOverridden) {}

    // With the figures of the item, and the company's rules for what the item leaves to them.
    void Fill(const CItem& item);
    // Answers the button that closed it.
    short DoModal(FormWinTag* parent = nullptr);
    PriceMarkupHelper& GetHelper() { return m_helper; }

  private:
    void OnReady() override;
    void OnChanged(short object) override;
    void ShowFigures();
    void FollowMarkupType();

    const bool m_isCostOverridden;
    PriceMarkupHelper m_helper;
    // What the fields show.
    BalType m_cost, m_markup, m_margin, m_price;
    int m_type = 0, m_onPurchase = 0, m_onNewCost = 0, m_assemblyPrice = 0;
};

// Runs the dialog, and gives the item what was chosen. The item holds its write lock. Answers the
// dialog's button; Cancel too after a refusal.
short AskForMarkup(CItem& item, FormWinTag* form);
