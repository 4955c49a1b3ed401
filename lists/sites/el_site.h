// What the application's other libraries ask of the list of sites.
#pragma once

class CFilterBag;
class CSite;
class ElfListType;

// False while the company has only one site. It makes no drop-ship site.
bool IsSiteDropShipSite(const int& site);

// Adds to `bag` the filters by which a pop-up list shows the bins that hold an item, with the
// quantities that they have now.
void CopySiteSelectionFilters(CFilterBag& bag, const ElfListType& popup);
// The name; for a bin in such a list, a tab and its quantity too. The buffer holds 133 bytes.
void GetSitePopupText(const CSite* site, char* buffer, const ElfListType* popup);
