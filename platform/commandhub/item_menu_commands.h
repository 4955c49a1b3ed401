// The menu commands of the item list; see menu_commands.h for those that other lists have too.
#pragma once

// The number of the application's Reports menu; see MenuGetEditOffset.
inline short MenuGetReportsOffset() { return 2; }

enum ItemMenuCommandId : int {
    menuPrintAssembly = 1701,
    menuPrintFixedAsset = 1877,
    menuAvailability = 2145,
    menuImportItems = 2277,
    menuExportItems = 2279,
    menuPasteItems = 2669,
    menuAdjustPrices = 5005,
    menuNewFixedAsset = 5087,
    menuEditManyItems = 5215,
    menuEditMarkup = 5217,
    menuWhereUsed = 5249,
};
