// The forms of names, and those of their objects that the rules of names lead a person to.
#pragma once

namespace NameForm {

inline constexpr short customerForm = 1050, employeeForm = 1300, requiredInfoForm = 1350;

inline constexpr short nameField = 1001, creditLimitField = 1018, parentField = 1023,
                       vendorTaxIDField = 1026, cardExpirationField = 1244;
inline constexpr short firstShipToLine = 1012, lastShipToLine = 1016, shipToChoice = 1092;

// Strips of tabs, each with its pages.
inline constexpr short customerTabs = 1200, customerMorePage = 1202, paymentPage = 1238;
inline constexpr short vendorTabs = 1220, vendorMorePage = 1222;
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

// For FormWinSelectObj.
inline constexpr short selectEnd = 1, selectAll = 2;

}  // namespace NameForm
