// The objects of the item form (el_item_form.toml). One form has those of all types of items; its
// layouts say which of them a type shows.
#pragma once

namespace ItemForm {

inline constexpr short formId = 32351;
// The string list of this module about barcodes, serial and lot numbers.
inline constexpr int numberTexts = 10802;

enum Object : short {
    // What every item has
    typeField = 901,
    typeHelpLabel = 960,
    ratesHelpLink = 1031,
    nameLabel = 942,
    nameField = 902,
    isSubBox = 903,
    parentField = 904,
    partNumberLabel = 907,
    partNumberField = 906,
    categoryLabel = 1098,
    categoryField = 1097,
    barcodeLabel = 986,
    barcodeField = 983,
    classLabel = 984,
    classField = 927,
    unitSetLabel = 1042,
    unitSetField = 1036,
    passedThruBox = 950,
    inactiveBox = 980,
    includesTaxBox = 985,

    // Purchases
    purchaseDescLabel = 999,
    purchaseDescField = 905,
    costField = 908,
    costUnitText = 1043,
    costOverrideField = 1068,
    purchaseTaxLabel = 944,
    purchaseTaxField = 945,
    landedCostLabel = 1072,
    landedCostText = 970,
    landedCostUnitText = 1073,
    cogsAccntLabel = 952,
    cogsAccntField = 909,
    vendorLabel = 1000,
    vendorField = 910,
    otherVendorsLabel = 1071,

    // Sales
    salesFrame = 951,
    salesDescLabel = 938,
    salesDescField = 911,
    taxDescField = 914,
    salesPriceLabel = 925,
    salesPriceField = 915,
    saleUnitText = 1044,
    markupLabel = 1060,
    markupText = 1061,
    marginLabel = 1066,
    marginText = 1067,
    taxCodeLabel = 957,
    taxCodeField = 916,
    postAccntLabel = 928,
    postAccntField = 917,
    discountTaxLabel = 958,
    discountTaxField = 943,
    discountTaxNote = 959,

    // Stock
    stockFrame = 1024,
    invAccntField = 918,
    reorderPointLabel = 1047,
    globalReorderPointLabel = 1049,
    reorderPointField = 919,
    buildPointLabel = 1048,
    globalBuildPointLabel = 1051,
    buildPointField = 995,
    reorderMaxLabel = 1062,
    reorderMaxField = 1063,
    buildMaxLabel = 1064,
    buildMaxField = 1065,
    onHandLabel = 1046,
    totalOnHandLabel = 1050,
    qtyOnHandField = 931,
    totalValueLabel = 948,
    totalValueField = 934,
    openingDateLabel = 949,
    openingDateField = 936,
    qtyOnHandText = 932,
    avgCostLabel = 946,
    avgCostText = 933,
    onOrderLabel = 947,
    onOrderText = 929,
    onSalesOrderLabel = 981,
    onSalesOrderText = 982,

    // Lines
    subtotalTable = 1070,
    componentsTable = 994,
    bomTotalLabel = 1033,
    bomTotalText = 1034,
    printSubsBox = 924,
    membersTable = 923,
    taxMembersLabel = 940,
    taxMembersTable = 941,
    groupRateText = 1131,
    piggybackLabel = 1132,

    // Payments and sales taxes
    paymentMethodField = 920,
    undepositedButton = 954,
    depositToButton = 953,
    depositAccntField = 955,
    taxAgencyField = 921,
    taxSideFrame = 963,
    onSalesButton = 961,
    onPurchasesButton = 962,
    taxLineFrame = 967,
    taxLineHelpLabel = 964,
    taxLineLabel = 965,
    taxLineField = 966,

    // Fixed assets
    assetNewButton = 1006,
    assetPurchaseDescField = 1026,
    purchaseDateField = 1004,
    assetVendorField = 1013,
    assetAccntField = 1028,
    isSoldBox = 1009,
    assetSalesDescField = 1027,
    saleDateField = 1014,
    saleExpenseField = 1015,
    assetDescField = 1010,
    locationField = 1012,
    poNumberField = 1007,
    serialNumberField = 1008,
    warrantyField = 1011,
    assetNotesField = 1001,
    assetRecordsFrame = 1025,
    assetNumberField = 1016,
    costBasisField = 1017,
    depreciationField = 1018,
    bookValueField = 1019,

    // Buttons
    notesButton = 56,
    customFieldsButton = 956,
    otherVendorsButton = 969,
    fullViewButton = 997,
    editComponentButton = 998,
    printButton = 1032,
    editUnitSetButton = 1037,
    enableUnitsButton = 1038,
    siteInfoButton = 1045,
    serialNumbersButton = 1053,
    expandPanelButton = 1058,
    collapsePanelButton = 1059,
    priceRulesButton = 1069,
    editMarkupButton = 5213,
    qtyDiscountButton = 5247,
};

inline constexpr short taxLineObjects[] = {taxLineFrame, taxLineHelpLabel, taxLineLabel,
                                           taxLineField};
// With their labels.
inline constexpr short assetRecordObjects[] = {
    assetNumberField, costBasisField, depreciationField, bookValueField, 1020, 1021, 1022, 1023};

}  // namespace ItemForm
