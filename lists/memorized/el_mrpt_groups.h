// The groups of memorized reports that a company file is given. Each operation looks for its group
// under the lock of the list, and adds the whole group or nothing; one that can't have the lock
// leaves it to the next time.
//
// The group MemorizedReports of the application's settings can give some of them other names:
// NamedGroup, ContractorGroup, ProfessionalGroup, RetailGroup, WholesaleGroup and NonprofitGroup.
// The last one comes from the file NonprofitTemplate among those that come with the program, if it
// is there.
#pragma once

#include <memory>
#include <span>

#include "platform/basekit/tstring.h"
#include "platform/reportmill/memorized_reports.h"

class CMemRpt;

// Null when it can't be written.
std::unique_ptr<CMemRpt> AddGroupNamed(const char* name);
// Both memorize a report, at the top of the list when there is no group, and answer whether they
// did. A title that is empty or too long leaves the standard name.
bool AddHReportToGroup(const ReportDefTag* definition, const CMemRpt* group);
bool AddStdReportToGroup(OvEnumerations::StandardReportType type, const CMemRpt* group,
                         const DateCritTag& dates, const TCritEditTag* criteria, const char* title,
                         std::span<const int> columns, bool hasOptions,
                         const DateCritTag* secondDates);

// Those of every company, where they are missing.
bool AddPredefinedMemorizedReportGroups(bool isNewCompany);
bool AddAccountantMemorizedReportGroup(bool locksList);
bool AddPredefinedEmployeeReportGroup();

// Once for a company file: whoever deletes one doesn't get it back.
void AddPredefinedMemorizedReportGroupForContractor();
void AddPredefinedMemorizedReportGroupForProfessional();
void AddPredefinedMemorizedReportGroupForRetail();
void AddPredefinedMemorizedReportGroupForWholesale();

// The group whose reports have a version: older files get those that came later.
Util::TString GetPredefinedMemorizedReportGroupName();
void AddPredefinedNamedMemorizedReportGroup();
bool AddNamedGroupReportSet(const CMemRpt* group, int version);
void AddNamedGroupPayrollReports();
// Null stands for that group.
void AddSalesTaxMemorizedReportsToGroup(const CMemRpt* group);

// While the library is started, every company file that opens gets the groups that it lacks.
void StartAddingReportGroups();
void StopAddingReportGroups();
