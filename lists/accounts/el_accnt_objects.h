// The objects of the edit form of an account.
#pragma once

namespace AccntForm {

// The forms within it.
enum SubForm : short { tabsSubForm = 101, generalSubForm = 102, onlineSubForm = 103 };

enum Object : short {
    // The main window.
    typeField = 113,
    numberLabel = 114,
    numberField = 115,
    inactiveBox = 116,
    tabsForm = 117,
    bankFeedsButton = 118,
    tabStrip = 121,
    generalTab = 122,
    onlineTab = 123,

    // The general tab.
    onlineFrame = 132,
    parentNameLabel = 133,
    parentName = 134,
    nameField = 136,
    isSubBox = 137,
    parentField = 138,
    descriptionField = 140,
    bankNumLabel = 141,
    bankNumField = 142,
    taxLineLabel = 143,
    taxLineField = 144,
    taxCodeLabel = 145,
    taxCodeField = 146,
    reimbBox = 147,
    reimbField = 148,
    examplesButton = 149,
    routingLabel = 150,
    routingField = 151,
    onlineRoutingText = 152,
    onlineNumberText = 153,
    currencyLabel = 154,
    currencyField = 155,
    classLabel = 156,
    classField = 157,
    balanceInRegisterText = 162,
    openingButton = 163,
    asOfLabel = 164,
    balanceField = 165,
    dateField = 166,
    reorderField = 173,
    orderChecksBox = 174,
    openingHelp = 23351,
    taxLineHelp = 23353,
    checksHelp = 23357,
    routingHelp = 23358,
    bankNumHelp = 23359,
    // In place of three of those links, for screen readers.
    checksHelpButton = 23363,
    taxLineHelpButton = 23364,
    openingHelpButton = 23365,

    // The tab of the online services.
    bankName = 192,
    onlineNumberField = 193,
    customerId = 195,
    downloadsBox = 196,
    paymentsBox = 197,
    bankLogo = 198,
    connectionFrame = 201,
    activateButton = 202,
    deactivateButton = 203,
    lastDownload = 204,
    bankLabel = 205,
    customerIdLabel = 206,
    accountName = 207,
};

}  // namespace AccntForm
