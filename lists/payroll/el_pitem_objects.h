// The numbers of the payroll item wizard's panes and objects
// (platform/wagedepot/pay_item_wizard.toml).
#pragma once

namespace PayItemWizard {

inline constexpr short form = 29633;

// The Is functions below compare ranges of these numbers. The runs 29615 to 29617, 29638 to 29640
// and 29648 to 29657 must therefore stay unbroken, and a new pane within them would count as one
// of their kind.
enum Pane : short {
    noPane = 0,
    // These stand in the place of a next pane, which then follows from the pane, from the item's
    // type, or from the records that take part.
    nextByPane = 29600,
    nextByType = 29629,
    nextNames = 29618,

    setupMode = 29641,
    easySetup = 29643,
    anyType = 29601,
    typeButCompensation = 29606,
    typeWithTaxList = 29607,
    typeWithLiability = 29630,
    federalTaxes = 29602,
    stateTax = 29603,
    otherTax = 29604,
    compensation = 29605,
    salaryOrWage = 29642,
    regularOrTimeOff = 29627,

    companyName = 29608,
    employeeName = 29609,
    bothNames = 29610,
    overtime = 29658,
    expenseAccount = 29611,
    companyAgency = 29612,
    employeeAgency = 29613,
    bothAgency = 29614,
    liabilityAccount = 29624,

    taxTracking = 29619,
    affectedTaxes = 29622,
    taxedItems = 29621,
    reducingItems = 29631,
    byQuantity = 29626,
    grossOrNet = 29623,
    amountAndLimit = 29625,
    futaCredit = 29632,
    suiFutaCredit = 29635,

    // A rate is entered, or picked: none or the fixed one.
    commissionRate = 29620,
    companyRate = 29615,
    employeeRate = 29616,
    bothRates = 29617,
    // In this run each side's rate is picked, or picked for one side and entered for the other.
    companyPick = 29648,
    employeePick = 29649,
    companyRateEmployeePick = 29650,
    companyPickEmployeeRate = 29651,
    bothPicks = 29652,
    // From here on a side has a rate for each quarter in place of a single one.
    companyQuarters = 29638,
    employeeQuarters = 29639,
    bothQuarters = 29640,
    companyQuarterPicks = 29653,
    employeeQuarterPicks = 29654,
    companyQuartersEmployeePicks = 29655,
    companyPicksEmployeeQuarters = 29656,
    bothQuarterPicks = 29657,
};

// Covers 29648 to 29652, so a pane with a pick on only one side counts too.
constexpr bool IsPickPane(short pane) { return pane >= companyPick && pane <= bothPicks; }
// One rate for a side, whether entered or picked: companyRate (29615) and employeePick (29649)
// both pass, while companyQuarters (29638) does not.
constexpr bool IsSingleRatePane(short pane) {
    return (pane >= companyRate && pane <= bothRates) || IsPickPane(pane);
}
// The run 29653 to 29657 begins right after bothPicks (29652), so moving either bound by one would
// mix single picks with quarterly ones.
constexpr bool IsQuarterPickPane(short pane) {
    return pane >= companyQuarterPicks && pane <= bothQuarterPicks;
}
// Takes in the panes where quarters are entered and those where they are picked. IsQuarterPickPane
// tells the two apart.
constexpr bool IsQuarterPane(short pane) {
    return (pane >= companyQuarters && pane <= bothQuarters) || IsQuarterPickPane(pane);
}
// The pane futaCredit counts although it lies outside the rate ranges. Neither suiFutaCredit nor
// commissionRate does.
constexpr bool ShowsRates(short pane) {
    return IsSingleRatePane(pane) || IsQuarterPane(pane) || pane == futaCredit;
}

// A group of radio buttons goes by the one that has its binding.
enum Object : short {
    stateField = 18002,
    localityField = 18003,
    companyNameTitle = 18004,
    companyNameField = 18005,
    employeeNameTitle = 18008,
    employeeNameField = 18009,
    employeeLiabilityField = 18011,
    limitField = 18016,
    withholdingButton = 18022,
    withoutCreditButton = 18024,
    disabilityButton = 18025,
    unemploymentButton = 18026,
    expenseField = 18027,
    companyLiabilityField = 18028,
    trackingField = 18029,
    withCreditButton = 18030,
    agencyField = 18032,
    wageSubKindButtons = 18034,
    companyAllocateBox = 18037,
    inactiveBox = 18038,
    wageKindButtons = 18039,
    stateIDTitle = 18042,
    stateIDField = 18043,
    paidByEmployeeButton = 18045,
    paidByCompanyButton = 18046,
    description = 18047,
    typeButtons = 18051,
    amountField = 18059,
    paidByTitle = 18060,
    otherStateTaxButton = 18067,
    noStateTaxButton = 18068,
    affectedTaxesTable = 18072,
    checkColumn = 18073,
    taxedItemsTable = 18074,
    nameColumn = 18075,
    taxListTitle = 18076,
    reducingItemsTable = 18077,
    companyExample = 18078,
    employeeExample = 18079,
    expenseText = 18080,
    companyLiabilityText = 18081,
    employeeLiabilityText = 18082,
    inactiveText = 18083,
    reducingListTitle = 18084,
    grossButton = 18085,
    netButton = 18086,
    byHoursButton = 18087,
    defaultsButton = 18089,
    defaultsText = 18090,
    easySetupButton = 18100,
    customSetupButton = 18101,
    noEasySetupNote = 18137,
    quartersNote = 18102,
    usualRateNote = 18113,
    limitTypeField = 18118,
    noQuantityButton = 18119,
    byQuantityButton = 18120,
    timeOffBox = 18121,
    nextRateNote = 18122,
    nextYearNote = 18123,
    firstCategoryButton = 18124,
    thisYearTitle = 18135,
    newItemNote = 18136,
    nextYearTitle = 18139,
    sameNextYearNote = 18141,
    companyPicksNote = 18142,
    nextYearHint = 18143,
    employeePicksNote = 18144,
    bothPicksNote = 18145,
    employeeAllocateBox = 18146,
    overtimeButton = 18654,
    multiplierField = 18655,
    timeAndAHalfButton = 18657,
    doubleTimeButton = 18658,
    otherMultiplierButton = 18659,
    rewriteFutaButtons = 30401,
};

// The objects of one side's rates. The fifth quarter is the first one of the next year.
inline constexpr int rateQuarters = 5, nextYear = 4;
// Holds the same objects for either side, so that code can be written once and be given the side.
// The quarter arrays have 0 to 3 for this year, and nextYear, 4, for the first quarter of the
// next.
struct RateObjects {
    short title, rate, pick;
    short quarterRates[rateQuarters], quarterPicks[rateQuarters];
};
// The fifth quarter doesn't continue the numbers of the other four: 18095 is followed by 18131.
// Take the numbers from the arrays and don't count on from the first one.
inline constexpr RateObjects companyRateObjects{
    18013, 18014, 18103, {18092, 18093, 18094, 18095, 18131}, {18104, 18105, 18106, 18107, 18133}};
// Has the order of the company's set, so the same index means the same quarter on both sides.
inline constexpr RateObjects employeeRateObjects{
    18017, 18018, 18108, {18096, 18097, 18098, 18099, 18132}, {18109, 18110, 18111, 18112, 18134}};

// What the element and the wizard both say: entries of Strings::payrollRefusals, and others.
inline constexpr short nameIsTaken = 9, stateTaxExists = 11;
inline constexpr short singleUserTexts = 4970, changeAccountFeature = 41;
// RewriteFUTA hands this pair to ErrorHandler when there is no federal unemployment item.
inline constexpr int errors = 1375, federalTaxIsMissing = 350;

}  // namespace PayItemWizard
