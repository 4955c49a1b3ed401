// Where the objects of the availability dialog stand: with details or without, for one site or
// several, and in a window of any size.
#include "lists/sites/itemavailability.h"
#include "platform/extrapack/inventory_service.h"
#include "platform/formsmith/layouts.h"

namespace ItemAvailability {
namespace {

constexpr short layoutWithoutDetails = 15702, layoutWithDetails = 15703;
constexpr int leastWidth = 557, heightWithoutDetails = 183, leastHeightWithDetails = 295;

FormRect& PlaceOf(FormWinTag* form, short object) { return form->Find(object)->place; }
int RightOf(const FormRect& place) { return place.left + place.width; }

void Move(FormWinTag* form, int dx, int dy, std::initializer_list<short> objects) {
    for (const short object : objects) FMOffsetObjRect(form, object, dx, dy);
}

void Widen(FormWinTag* form, int by, std::initializer_list<short> objects) {
    for (const short object : objects) PlaceOf(form, object).width += by;
}

}  // namespace

void ItemAvailabilityDialog::ToggleDetails() {
    constexpr int showCaption = 1, hideCaption = 2;
    const bool shows = !ShowsDetails();
    FormSize size = m_size;
    if (!shows) {
        m_expandedHeight = size.height;
    } else if (size.height <= leastHeightWithDetails) {
        size.height = m_expandedHeight;
    }
    LayOut(shows);
    FormWinResize(m_form, size);
    FormWinSetObjTitle(m_form, detailsButton,
                       Text(availabilityTexts, shows ? hideCaption : showCaption).c_str());
    if (shows) {
        RefreshDetails();
    } else {
        m_tabList.SaveColumnWidths();
    }
    RefreshQuantities();
}

// Puts all objects where they stand in the smallest window.
void ItemAvailabilityDialog::LayOut(bool withDetails) {
    FormWinRepositionObjs(m_form, m_form->id, true, false, 0);
    FormWinUseLayout(m_form, m_form->module,
                     withDetails ? layoutWithDetails : layoutWithoutDetails);
    m_size = m_minSize = {leastWidth, withDetails ? leastHeightWithDetails : heightWithoutDetails};
    m_maxSize = {0, withDetails ? 0 : heightWithoutDetails};
    m_resizeCarry = 0;
    Show(m_form, withDetails, detailsLabel, detailsKindField, detailsTable);
    Show(m_form, withDetails && HasSites(), selectedSiteOnlyBox);
    Show(m_form, KestraneInventory::IsKestraneEnabled(), locationsButton);
    m_form->Send(formLaidOut);
}

// The table of sites takes the place of the totals, and what is coming goes below them.
void ItemAvailabilityDialog::LayoutForSites() {
    if (!HasSites()) return;
    constexpr int headingShrinks = 40, gap = 13, margin = 10;
    const auto place = [&](short object) -> FormRect& { return PlaceOf(m_form, object); };
    Show(m_form, true, sitesTable, allSitesHeading);
    Show(m_form, false, availableHeading);
    Move(m_form, place(purchasesLabel).left - place(onHandLabel).left, 0,
         {onHandLabel, salesLabel, reservedLabel, availableLabel, onHandFigure, salesFigure,
          reservedFigure, availableFigure});
    place(incomingHeading).height -= headingShrinks;
    const FormRect& last = place(availableFigure);
    Move(m_form, 0, last.top + last.height + gap - place(incomingHeading).top,
         {incomingHeading, purchasesLabel, buildsLabel, purchasesFigure, buildsFigure});
    const int right = RightOf(place(siteOnHand)) + margin;
    for (const short object : {incomingHeading, detailsTable}) {
        place(object).width = right - place(object).left;
    }
    Move(m_form, right - RightOf(place(buttonCancel)), 0, {buttonCancel});
}

// Each of the two columns of figures gets half of a change of width.
void ItemAvailabilityDialog::OnResize(FormSize size) {
    const int dx = size.width - m_size.width;
    const int dy = ShowsDetails() ? size.height - m_size.height : 0;
    m_size = size;
    const int odd = m_resizeCarry + dx % 2, half = dx / 2 + odd / 2;
    m_resizeCarry = odd % 2;

    Move(m_form, dx, dy, {buttonCancel});
    Move(m_form, 0, dy, {selectedSiteOnlyBox});
    Widen(m_form, half,
          {onHandFigure, salesFigure, reservedFigure, availableFigure, purchasesFigure,
           buildsFigure});
    if (HasSites()) {
        const std::initializer_list<short> siteColumn = {siteHeading,  siteOnHand,    siteSales,
                                                         siteReserved, siteAvailable, sitePurchases,
                                                         siteBuilds};
        Move(m_form, half, 0, siteColumn);
        Widen(m_form, half, siteColumn);
        Widen(m_form, half, {allSitesHeading});
        Widen(m_form, dx, {incomingHeading});
    } else {
        Move(m_form, half, 0,
             {incomingHeading, purchasesLabel, buildsLabel, purchasesFigure, buildsFigure});
        Widen(m_form, half, {availableHeading, incomingHeading});
    }
    if (ShowsDetails()) {
        Widen(m_form, dx, {detailsTable});
        PlaceOf(m_form, detailsTable).height += dy;
    }
}

}  // namespace ItemAvailability
