// The forms of names, and those of their objects that the code speaks of.
#pragma once

namespace NameForm {

// Forms and the objects on them are numbered apart, so a number has a meaning just together with
// its kind: 1200 is vendorForm as well as customerTabs, and 1500 is jobForm as well as
// employmentInfoPage.
inline constexpr short customerForm = 1050, employeeForm = 1300, requiredInfoForm = 1350;

inline constexpr short nameField = 1001, creditLimitField = 1018, parentField = 1023,
                       vendorTaxIDField = 1026, cardExpirationField = 1244;

// Strips of tabs, each with its pages.
inline constexpr short customerTabs = 1200, customerMorePage = 1202, paymentPage = 1238;
inline constexpr short vendorTabs = 1220, vendorMorePage = 1222;
// The number of a page doesn't tell its strip, so a test for a range would go wrong: personalPage,
// 1256, is listed here, but employmentPage, 1257, with employmentTabs.
inline constexpr short employeeTabs = 1230, requiredInfoPage = 1225, addressPage = 1231,
                       employeeMorePage = 1232, payrollPage = 1233, personalPage = 1256,
                       employmentInfoPage = 1500;
inline constexpr short employmentTabs = 1501, employmentPage = 1257, leavePage = 1260,
                       terminationPage = 1272;

// Of an employee.
inline constexpr short streetField = 1005, ssnField = 1024, firstNameField = 1035,
                       lastNameField = 1037;

// Custom fields stand in a table, or else each is a field, by its number.
inline constexpr short customFieldTable = 14717, firstCustomField = 14681;

inline constexpr short jobForm = 1500, oldJobForm = 1100, vendorForm = 1200, otherNameForm = 1400;
inline constexpr short customerAddressPage = 1201, salesTaxPage = 615, jobPage = 1203;
// Pages have no block of numbers to themselves: 661 and 662 come right after form1099Link, 660,
// which is an object of the enumeration below.
inline constexpr short vendorAddressPage = 1221, vendorPaymentPage = 661, vendorTaxPage = 662,
                       taxAgencyPage = 1223;

// Unscoped and based on short, so that an enumerator goes without a cast wherever the constants
// above do. The order is by subject and not by number, which is why each value is written out: one
// added without a value after jobProjectedEndField, 1047, would get 1048, the number of
// jobEndField, and the compiler would accept it.
enum Object : short {
    notesButton = 56,
    hiddenBox = 1064,
    payeeMarker = 1065,
    scanButton = 1052,
    serviceButton = 1369,
    changeTypeButton = 1029,

    balanceLabel = 1058,
    openingBalanceField = 1022,
    balanceDateLabel = 1044,
    balanceDateField = 1040,
    currentBalanceText = 23350,
    openingBalanceNote = 23351,
    currentBalanceNote = 23352,
    currencyField = 1458,
    currencyLabel = 1459,
    currencyCodeText = 1460,
    currencyNotice = 23360,

    companyField = 1055,
    salutationField = 1056,
    middleNameField = 1036,
    titleField = 1290,
    contactField = 1002,
    altContactField = 1003,
    phoneField = 1009,
    altPhoneField = 1010,
    faxField = 1011,
    emailField = 1083,
    // Also the first of billToLines; both have to change together.
    billToField = 1004,
    billToButton = 1084,
    copyAddressButton = 1057,
    addShipToButton = 1094,

    accountNumberField = 1017,
    termsField = 1020,
    priceLevelField = 1086,
    priceLevelLabel = 1087,
    priceRulesButton = 1088,
    levelHelp = 1466,
    sendMethodField = 1089,
    paymentMethodField = 1240,
    billingRateLabel = 1377,
    billingRateField = 1378,
    nameOnCheckField = 1027,
    // The expiration belongs to the card, too, but is a constant above: cardExpirationField, 1244.
    cardNumberField = 1242,
    cardYearField = 1252,
    cardNameField = 1246,
    cardAddressField = 1248,
    cardZipField = 1250,
    cardConsentBox = 2303,
    cardConsentButton = 1516,
    recurringPaymentButton = 1515,
    paymentLinkField = 1386,
    paymentLinkHelp = 1467,
    customerCardBox = 1751,
    customerBankBox = 1757,
    jobCardBox = 1760,
    jobBankBox = 1761,

    taxCodeField = 1021,
    taxItemField = 1032,
    taxCountryField = 1114,
    resaleNumberField = 1019,
    vendorTaxCodeField = 1112,
    form1099Box = 1063,
    form1099Link = 660,

    typeField = 1025,
    repField = 1030,
    classLabel = 1219,
    classField = 1096,
    aliasesButton = 1376,
    defineFieldsButton = 1062,
    // A tax agency's, in the extended tax model.
    agencyNumberField = 1097,
    periodField = 1102,
    periodEndsLabel = 1118,
    periodEndsField = 1103,
    purchasesTaxBox = 1104,
    purchasesAccountField = 1105,
    salesTaxBox = 1106,
    salesAccountField = 1107,
    taxAgencyBox = 1109,
    workCompField = 1449,
    liabilityField = 1451,
    clearAccountsButton = 1457,
    vendorDepositButton = 30971,

    jobDescriptionField = 1049,
    jobTypeField = 1045,
    jobStatusField = 1046,
    jobStartField = 1028,
    jobProjectedEndField = 1047,
    jobEndField = 1048,

    employeeNameText = 1034,
    printedNameField = 1074,
};
// The second line, 1005, has the same number as streetField of an employee, so code that gets a
// bare number must know the form before it takes it for a billing address.
inline constexpr short billToLines[] = {1004, 1005, 1006, 1007, 1008};
inline constexpr short prefillFields[] = {1453, 1454, 1455};
// To be walked as an array, not as a range: 30960 between them isn't one of these tables.
inline constexpr short payItemTables[] = {30959, 30961};

// What other modules are asked about the name. A refusal locks the objects concerned.
enum Approval : int {
    // The values have gaps, from 4 to 9 and from 11 to 35, so they can't serve as indexes or be
    // counted through.
    approveShipToEdit = 4,
    approveOpeningBalance = 9,
    approveBillingRate = 10,
    approveCardData = 11,
    approveTypeChange = 35,
    approveCurrency = 40,
    approveVendorDeposit = 42,
};

// For FormWinSelectObj.
inline constexpr short selectEnd = 1, selectAll = 2;

}  // namespace NameForm
