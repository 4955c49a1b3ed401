// The objects of the two forms of employees, beside those that all forms of names have.
#pragma once

#include "lists/names/name_form_objects.h"

namespace EmployeeForm {

inline constexpr short viewOfEmployees = 3;

// Pages, and the sub-forms on them.
inline constexpr short compensationPage = 1282;
inline constexpr short employmentHost = 1356, requiredInfoEmploymentHost = 1354;
inline constexpr int customFieldsBesideContacts = 3;

// Who it is.
inline constexpr short gender = 30973, birthDate = 1263, payrollLink = 1234, maritalStatus = 1325,
                       citizen = 1291, ethnicity = 1326, disabled = 1289, disability = 1292,
                       i9OnFile = 1293, workAuthorization = 1294, veteran = 1295,
                       militaryStatus = 1296, employeeID = 1030;
inline constexpr short secondStreet = 1006, city = 1071, homeState = 1072, zip = 1073;
// Each is followed by the phone and the relation.
inline constexpr short emergencyNames[] = {1300, 1303};

// Pay.
inline constexpr short paySchedule = 30980, payFrequency = 30958, payClassLabel = 30953,
                       payClass = 30954, earningsTable = 30959, otherItemsTable = 30961,
                       usesTimeData = 30969, pensionPlan = 30970, workersCompCode = 30978;
inline constexpr short payButtons[] = {30966, 30967, 30968};
inline constexpr short currentTitle = 1320, currentBonus = 1321, currentSince = 1322,
                       currentTable = 1323;

// Employment.
inline constexpr short hireDate = 30974, releaseDate = 30975, employmentType = 30976,
                       deceased = 30977, originalHireDate = 1308, serviceDate = 1309,
                       fullOrPartTime = 1310, seasonal = 1347, exempt = 1311, keyEmployee = 1312,
                       jobTitle = 1313, jobTitleAsterisk = 1502, department = 1314,
                       targetBonus = 1315, jobDescription = 1316, supervisor = 1317;

// What other modules are asked about the employee. A refusal locks the objects concerned.
inline constexpr int approveEmployment = 5, approveWorkersComp = 6, approvePay = 7;

// For FormWinSetObjFormat.
inline constexpr int longYearFormat = 1, rateFormat = 16, moneyFormat = 1024,
                     fractionsFormat = 4096;

}  // namespace EmployeeForm
