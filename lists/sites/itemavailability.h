// "Current Availability": how much of an item is on hand, promised and coming, at all sites and at
// one, with the transactions behind these figures. The command "ovw:item_availability_dialog" opens
// it; there is never more than one.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/sites/detailstablist.h"
#include "lists/sites/el_csite.h"
#include "lists/sites/itemsitedatamgr.h"
#include "lists/units/uomcombobox.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/notifications.h"

namespace ItemAvailability {

// Runs the command with these record numbers.
void ExecuteAvailabilityCommand(const int& item, const int& unit, const int& site,
                                const DateType32& date);
// The same with what the button of a quantity field was given.
void ExecuteAvailabilityCommand(FormObjTag* hFormObj);
// For the forms of transactions, whenever a line may have changed: its quantity field has a button
// that opens the dialog for as long as its item is kept in stock.
void TurnOnOffQtyWAvlBtn(FormObjTag* hFormObj, const CItem& item, const CUnit& unit,
                         const DateType32& date, const CSite& site);

// A figure stands behind its label.
enum Object : short {
    itemField = 101,
    descriptionText = 102,
    availableHeading = 103,
    incomingHeading = 104,
    detailsButton = 105,
    onHandLabel = 106,
    onHandFigure,
    salesLabel,
    salesFigure,
    reservedLabel,
    reservedFigure,
    purchasesLabel,
    purchasesFigure,
    availableLabel,
    availableFigure,
    buildsLabel,
    buildsFigure,
    detailsLabel = 118,
    detailsKindField = 119,
    detailsTable = 121,
    unitLabel = 128,
    unitField = 129,
    unitText = 130,
    locationsButton = 131,
    sitesTable = 132,
    siteOnHand = 133,
    siteSales,
    siteReserved,
    siteAvailable,
    sitePurchases,
    siteBuilds,
    selectedSiteOnlyBox = 140,
    allSitesHeading = 141,
    siteHeading = 142,
    siteNameColumn = 145,
    siteQuantityColumn = 146,
};

class ItemAvailabilitySiteInfoRow {
  public:
    ItemAvailabilitySiteInfoRow() = default;
    explicit ItemAvailabilitySiteInfoRow(const CAbstractEdListElement& site)
        : m_site(site.GetRecNum()), m_name(site.GetName()) {}

    int GetSiteId() const { return m_site; }
    const Util::TString& GetSite() const { return m_name; }
    void SetSite(const Util::TString& name) { m_name = name; }
    const BalType& GetQOH() const { return m_onHand; }
    void SetQOH(const BalType& quantity) { m_onHand = quantity; }

  private:
    int m_site = 0;
    Util::TString m_name;
    BalType m_onHand = ItemHistEntryType::none;
};

class ItemAvailabilityDialog final : public Dialog,
                                     TableSource<ItemAvailabilitySiteInfoRow>,
                                     CNotify<CNotifyDataEdListElementForUI>,
                                     CNotify<CNotifySystemClosingDataSaved> {
  public:
    // Fills the open dialog anew, or opens one; over a modal form that is modal too. The figures
    // are always the current ones, whatever the date.
    static void ShowDialog(const CItem& item, const CUnit& unit, const DateType32& date,
                           const CSite& site);
    ~ItemAvailabilityDialog() override;

  private:
    using Row = ItemAvailabilitySiteInfoRow;
    // The objects that show the figures of all sites, or of one.
    struct Figures {
        short onHand, sales, reserved, available, purchases, builds;
    };

    // Item, unit and site are record numbers.
    ItemAvailabilityDialog(int item, int unit, int site);
    std::vector<FormBinding> GetBindings();

    // -- What it shows

    void InitDialog(int item, int unit, int site, CBFunctor0 sender = {});
    void ShowItem();
    void ClearScreen();
    void SetText(short object, const std::string& text);
    // The kinds of transactions that count for the item.
    int GetCountedKinds() const;
    void OfferDetails();
    void RefreshQuantities();
    void RefreshSiteQuantities();
    void ShowFigures(const Figures& objects, const ItemSiteDataType& quantities);
    void RefreshDetails();
    bool ShowsDetails() const { return m_form->Find(detailsLabel)->shown; }

    void SetShownUnit(int unit);
    void SetupUnits();
    void RefreshUnits();
    void UpdateUnits();

    // -- Its fields

    const CItem& GetShownItem() const { return m_selItem; }
    ResultCode SetShownItem(const CItem& item, CBFunctor0 sender);
    void AdviseItem(CBFunctor0 listener) { m_itemAdvisors.Advise(listener); }
    void UnadviseItem(CBFunctor0 listener) { m_itemAdvisors.Unadvise(listener); }
    DetailsType GetDetailsType() const { return m_detailsType; }
    ResultCode SetDetailsType(const DetailsType& kind, CBFunctor0 sender);
    void AdviseDetailsType(CBFunctor0 listener) { m_detailsTypeAdvisors.Advise(listener); }
    void UnadviseDetailsType(CBFunctor0 listener) { m_detailsTypeAdvisors.Unadvise(listener); }
    bool GetSelectedSiteOnly() const { return m_selectedSiteOnly; }
    ResultCode SetSelectedSiteOnly(const bool& only, CBFunctor0);

    // -- The table of sites

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnRowEntered(int row) override;
    void ListSites();
    void ReadSiteQuantities();
    // -1 when the site has no row.
    int FindRow(int site) const;

    // -- Events

    void OnReady() override;
    void OnChanged(short object) override;
    FormClickReturnType OnClicked(short object) override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;
    void OnNotify(const CNotifySystemClosingDataSaved*) override;
    void ShowSitesAnew();
    void OnSiteChanged(const CAbstractEdListElement& site);
    void OnItemSiteChanged(const CAbstractEdListElement& element);
    void RefreshAll();

    // -- Its window (itemavailability_layout.cpp)

    void ToggleDetails();
    void LayOut(bool withDetails);
    void LayoutForSites();
    void OnResize(FormSize size);

    static ItemAvailabilityDialog* s_pItemAvailDlg;

    CItem m_selItem;
    int m_selUnit;
    int m_siteRecNum;  // 0 while none is selected
    const DateType32 m_date = endOfHistory;
    DetailsType m_detailsType = DETAILS_NONE;
    bool m_selectedSiteOnly = false;

    std::map<short, std::string> m_texts;  // of the objects that only show one
    Util::TString m_unitText;
    UOMComboBox m_unitCombo{ComboBox::refuseAddNew};
    const std::shared_ptr<PickListTag> m_kinds = std::make_shared<PickListTag>();
    DetailsTabList m_tabList;
    std::vector<Row> m_rows;
    CItemSiteDataMgr::ItemSiteMap m_siteData;
    CSimpleAdvisorSite m_itemAdvisors, m_detailsTypeAdvisors;

    FormSize m_size{}, m_minSize{}, m_maxSize{};
    int m_expandedHeight = 0;  // when the details were last shown
    int m_resizeCarry = 0;     // the odd pixel of the last change of width
};

}  // namespace ItemAvailability
