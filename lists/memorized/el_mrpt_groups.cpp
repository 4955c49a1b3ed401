/*
 * Fills the list of memorized reports with ready-made groups. ReportGroupProvider runs the
 * industry groups and the named group when a company is opened, and a change of preferences that
 * turns sales tax on adds a report to the named group. The adders pass their work to Provide,
 * which lifts the password rights, opens a transaction and commits only if the work answers true.
 * For the industry and named groups, a flag or version in the preferences is written in that same
 * transaction, so a group that was deleted later doesn't come back. Each report passes through
 * AddStdReportToGroup, which builds its definition, and AddHReportToGroup, which saves definition
 * and entry.
 */
#include "lists/memorized/el_mrpt_groups.h"

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/memorized/el_mrpt.h"
#include "platform/basekit/configuration.h"
#include "platform/basekit/redirect_file.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/extrapack/sales_tax_setup.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_locks.h"

using namespace OvEnumerations;

namespace {

// Ranges of dates, by the numbers of the reports library.
enum Range : std::int16_t {
    // Not a number of the library: Add replaces it by a real range before any criteria are made
    // from it.
    standardPeriod = -1,  // this month, or this month so far
    allDates = 0,
    today = 1,
    thisMonth = 3,
    yearToDate = 6,
    lastMonth = 9,
    thisWeek = 11,
    monthToDate = 20,
};

struct Report {
    int type;
    Range range;
    // The title: a text, or the item of a menu.
    const char* title = "";
    // A menu other than 0 wins over `title`; the report is then called what the menu item is
    // called.
    short menu = 0, item = 0;
    std::vector<int> columns = {};
    bool hasOptions = false;
    bool hasSecondDates = false;
};
using Reports = std::vector<Report>;

constexpr int salesTaxReport = 250;
// The highest tier that GetTier knows. A new tier needs this raised and a case of its own there,
// since the default case now serves tier 4.
constexpr int currentSetVersion = 4;

// clang-format off
Reports EmployeeReports() { return {{104, monthToDate}, {234, thisMonth}, {105, allDates}}; }

// What came with a version of the named group.
Reports GetTier(int version) {
    constexpr short customers = 217, company = 220, time = 240;
    switch (version) {
        case 1: {
            Reports reports{
                {43, monthToDate, "", customers, 333},
                {10, monthToDate, "", customers, 259},
                {345, monthToDate, "", customers, 279},
                {21, monthToDate, "", customers, 281},
                {346, monthToDate, "", customers, 437},
                {13, allDates, "", customers, 265},
                {52, allDates, "", customers, 369, {70}},
                {214, allDates},
                {216, allDates},
                {220, allDates},
                {119, thisWeek, "", time, 517},
                {201, thisWeek, "", time, 519},
                {0, monthToDate, "", company, 241},
                {42, monthToDate, "", company, 327},
                {28, monthToDate, "", company, 295},
                {7, yearToDate, "", company, 255},
            };
            // Counts down because each one is put at the front: 344 goes in first and 337 last, so
            // the list begins 337, 338 and so on up to 344, followed by the reports above.
            for (int type = 344; type >= 337; --type)
                reports.insert(reports.begin(), {.type = type, .range = allDates, .hasOptions = true});
            return reports;
        }
        case 2: return {{27, lastMonth, "", company, 293}};
        case 3: return {{.type = 84, .range = allDates, .menu = company, .item = 427, .hasSecondDates = true}};
        default: return {{339, allDates, "Customer Payments and Authorizations", 0, 0, {0, 5, 9, 2, 22, 58, 79}}};
    }
}

// Each name is both the title a report gets and the key by which AddNamedGroupPayrollReports looks
// for it. With a changed name, the report counts as missing in files that have it under the old
// one, and is added again.
constexpr struct {
    const char* name;
    int type;
} payrollReports[] = {
    {"Payroll Summary", 104},
    {"Payroll Item Detail", 234},
    {"Payroll Detail Review", 253},
    {"Employee Earnings Summary", 202},
    {"Employee State Taxes Detail", 246},
    {"Payroll Transactions by Payee", 236},
    {"Payroll Transaction Detail", 235},
    {"Payroll Liability Balances", 105},
    {"Employee Contact List", 218},
    {"Employee Withholding", 229},
    {"Payroll Item Listing", 223},
    {"Paid Time Off List", 264},
};
// clang-format on

struct Setting {
    const char* key;
    int usual;  // an entry of the string list of names

    // Looked up at each call: the configured value, or the entry of the string list when that is
    // empty.
    std::string Get() const {
        constexpr int usualNames = 5601;
        const std::string value = FileSystem::DCE::GetValue2("MemorizedReports", key);
        return value.empty() ? Text(usualNames, usual) : value;
    }
};
constexpr Setting namedGroup{"NamedGroup", 1}, contractorGroup{"ContractorGroup", 2},
    professionalGroup{"ProfessionalGroup", 3}, retailGroup{"RetailGroup", 4},
    wholesaleGroup{"WholesaleGroup", 5}, nonprofitGroup{"NonprofitGroup", 6},
    nonprofitTemplate{"NonprofitTemplate", 7};

// Meant as the last link of an && chain inside Provide: if the flag can't be saved, the chain is
// false and the reports are undone with it.
bool Remember(void (PrefsTag::*setAdded)(bool)) {
    return PrefsChange([&](PrefsTag& preferences) { (preferences.*setAdded)(true); }).Succeeded();
}

bool HasGroup(const std::string& name) {
    return MemorizedReportExists(name.c_str(), 0, true, nullptr);
}

// Without the marks of its keys.
std::string GetItemName(short menu, short command) {
    MenuInfo info(menu, GetOVWinInstance(), false, false);
    std::string name = info.Find(command) ? info.Find(command)->text : "";
    // After a mark is erased, the search skips the character that followed it. So "&Sales" becomes
    // "Sales", while the doubled mark in "R&&D" leaves a single one, "R&D".
    for (std::size_t at = 0; (at = name.find('&', at)) != std::string::npos; ++at)
        name.erase(at, 1);
    return name;
}

bool Add(const CMemRpt& group, const Report& report, const TCritEditTag* criteria = nullptr) {
    // The preference for full months decides what standardPeriod means: the whole month, or the
    // month so far. Other ranges are used as they stand.
    const Range period = Preferences().GetRptFullMonth() ? thisMonth : monthToDate;
    const DateCritTag dates{report.range == standardPeriod ? period : report.range};
    // A local is enough, as AddStdReportToGroup copies the dates into the report.
    const DateCritTag secondDates{monthToDate};
    const std::string title = report.menu ? GetItemName(report.menu, report.item) : report.title;
    return AddStdReportToGroup(StandardReportType(report.type), &group, dates, criteria,
                               title.c_str(), report.columns, report.hasOptions,
                               report.hasSecondDates ? &secondDates : nullptr);
}

// Stops at the first failure. Reports added before it stay until the caller's transaction is
// undone, so false has to be passed on.
bool AddAll(const CMemRpt& group, const Reports& reports) {
    return std::ranges::all_of(reports, [&](const Report& report) { return Add(group, report); });
}

// Runs `add` with all rights, in one transaction and with the newest state of the list and the
// preferences. It answers false to have all undone.
void Provide(const std::function<bool()>& add, bool locksList = true) {
    // Without the lock nothing is added and nothing is remembered, so a later call can try again.
    if (locksList && !EdListLockList(nullptr, GetMemRptListPtr())) return;
    PasswordDisable();
    {
        // The block ends the transaction before the rights and the lock are given back; otherwise
        // others could get at the list while changes were still open.
        DBMgr::DMTransactionHelper transaction;
        // The preferences are read again before `add` runs, because `add` tests flags that another
        // user may have set in the meantime.
        if (transaction.GetStatus().Succeeded() && PrefsReadAll().Succeeded() && add())
            transaction.Commit().LogFailure();
    }
    PasswordEnable();
    if (locksList) EdListReleaseLockList(GetMemRptListPtr());
}

// True also when it is there already.
bool AddUnlessThere(const std::string& name, const Reports& reports) {
    // A group of that name counts as complete. Its reports aren't compared, so one that was taken
    // out stays out.
    if (HasGroup(name)) return true;
    const auto group = AddGroupNamed(name.c_str());
    return group && AddAll(*group, reports);
}

void AddIndustryGroup(const Setting& name, bool (PrefsTag::*wasAdded)() const,
                      void (PrefsTag::*setAdded)(bool), const Reports& reports,
                      bool (*addMore)(const CMemRpt&) = nullptr) {
    // Tested here to spare the lock and the transaction at most openings, and once more inside,
    // where the preferences are fresh.
    if ((Preferences().*wasAdded)()) return;
    Provide([&] {
        if ((Preferences().*wasAdded)() || HasGroup(name.Get())) return true;
        const auto group = AddGroupNamed(name.Get().c_str());
        // The flag comes last, so it is saved only when the group, its reports and the extra ones
        // are all in. If any of them fails, the whole group is undone.
        return group && AddAll(*group, reports) && (!addMore || addMore(*group)) &&
               Remember(setAdded);
    });
}

bool AddRetailSalesTax(const CMemRpt& group) {
    // True here means that there is nothing to do: the group is kept and remembered, just without
    // the tax report.
    if (CAccnt(SPECIAL_SALES_TAX, specialFind, false, featurePlain).IsNotValid() || MultiUserMode())
        return true;
    // A failed setup is only logged; the report is added all the same.
    if (!Preferences().GetDefaultTaxItem().IsValid()) SetupSalesTax("").LogFailure();
    return Add(group, {salesTaxReport, lastMonth});
}

// The account of retained earnings is made when it is first needed, and not for a report alone.
void DropUnusedRetainedEarnings() {
    CAccnt account(SPECIAL_RETAINED_EARNINGS, specialFind, false, featurePlain);
    // Only an account that nothing uses is deleted. If the deletion fails the account simply
    // stays, and the failure is cleared so that it isn't taken for that of a later step.
    if (account.IsValid() && !account.InUse(false) && !account.DeleteElement())
        CAccnt::LastFailure().clear();
}

bool FindNamedGroup(CMemRpt& group) {
    return MemorizedReportExists(GetPredefinedMemorizedReportGroupName().c_str(), 0, true, &group);
}

class ReportGroupProvider final : public CNotify<CNotifyDataOpenSystem> {
    void OnNotify(const CNotifyDataOpenSystem*) override {
        AddPredefinedMemorizedReportGroupForContractor();
        AddPredefinedMemorizedReportGroupForWholesale();
        AddPredefinedMemorizedReportGroupForProfessional();
        AddPredefinedMemorizedReportGroupForRetail();
        AddPredefinedNamedMemorizedReportGroup();
    }
};

// Listens for as long as the library is loaded.
class COVListPrefsChangedSink final : CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged* changed) override {
        if (!Util::Ops::Verify(changed->m_hNewPrefs && changed->m_hOldPrefs,
                               "pNotify->m_hNewPrefs && pNotify->m_hOldPrefs")) {
            return;
        }
        // Only the step from off to on counts. Null makes the function look for the named group
        // itself.
        if (changed->m_hNewPrefs->GetSalesTaxEnabled() &&
            !changed->m_hOldPrefs->GetSalesTaxEnabled()) {
            AddSalesTaxMemorizedReportsToGroup(nullptr);
        }
    }
} preferencesSink;

std::unique_ptr<ReportGroupProvider> provider;

}  // namespace

// Null when a setter refuses or the write fails. It doesn't look for a group of the same name;
// callers do that first.
std::unique_ptr<CMemRpt> AddGroupNamed(const char* name) {
    auto group = std::make_unique<CMemRpt>(0, featurePlain);
    return AllTaken({group->SetIsGroup(true), group->SetName(name)}) && group->WriteToDisk()
               ? std::move(group)
               : nullptr;
}

// Saves the definition first, because the entry stores its number and size. If the entry can't be
// filled or written, the return without Commit takes the definition back too. Without a group the
// report gets no parent.
bool AddHReportToGroup(const ReportDefTag* definition, const CMemRpt* group) {
    if (!definition) return false;
    DBMgr::DMTransactionHelper transaction;
    std::uint16_t size = 0;
    const std::uint32_t recNum =
        transaction.GetStatus().Succeeded() ? RptMemBuildAndSave(*definition, &size) : 0;
    // 0 stands for both failures: the transaction didn't start, or the definition wasn't saved.
    if (recNum == 0) return false;
    CMemRpt report(0, featurePlain);
    const bool isFilled =
        AllTaken({report.SetName(definition->GetName().c_str()), report.SetSize(size),
                  report.SetMemRptRecNum(recNum), group ? report.SetParent(*group) : Result::ok});
    return isFilled && report.WriteToDisk() && transaction.Commit().Succeeded();
}

bool AddStdReportToGroup(StandardReportType type, const CMemRpt* group, const DateCritTag& dates,
                         const TCritEditTag* criteria, const char* title,
                         std::span<const int> columns, bool hasOptions,
                         const DateCritTag* secondDates) {
    const auto report = CreateStdReport(type, dates, criteria);
    if (!report) return false;
    // The name needs room for its closing null: a field of 32 bytes takes 31 characters. A longer
    // title is passed over, and the report keeps the one it was created with.
    if (title && std::strlen(title) < sizeof(MemRptFields::name)) report->title = title;
    if (secondDates) report->secondDates = *secondDates;
    if (hasOptions) {
        report->options |= 0x200;
        report->moreOptions |= 0x1;
    }
    // Replaces the columns even when none are given.
    report->visibleColumns.assign(columns.begin(), columns.end());
    return AddHReportToGroup(report.get(), group);
}

bool AddPredefinedMemorizedReportGroups(bool isNewCompany) {
    constexpr int fullPayroll = 2;
    Provide([&] {
        // Has to be asked before the groups are added, since afterwards the group would be there
        // in either case.
        const bool hadCompany = HasGroup("Company");
        const bool areAdded =
            AddUnlessThere("Banking", {{115, standardPeriod}, {116, standardPeriod}}) &&
            (Preferences().GetPayrollSetting() != fullPayroll ||
             AddUnlessThere("Employees", EmployeeReports())) &&
            AddUnlessThere("Vendors", {{51, allDates}, {53, allDates}, {15, today}, {46, today}}) &&
            AddUnlessThere("Customers",
                           {{50, allDates}, {52, allDates}, {12, today}, {45, today}}) &&
            AddUnlessThere("Company", {{0, standardPeriod}, {5, yearToDate}, {238, yearToDate}});
        if (!areAdded) return false;
        // Making the reports may have brought the account into being. In a company that had the
        // group before, or isn't new, it is left alone.
        if (isNewCompany && !hadCompany) DropUnusedRetainedEarnings();
        // The list is locked by the Provide around this, so the inner one is told not to lock it.
        AddAccountantMemorizedReportGroup(false);
        const std::string path =
            GetDirectoryFromId(Util::ReDirectFile::program) + "/" + nonprofitTemplate.Get();
        // A group that is there already, or a template that can't be imported, counts as success,
        // so the groups above are kept. After an import the flag must be saved, or everything in
        // this transaction is undone.
        return HasGroup(nonprofitGroup.Get()) || ImportReportTemplate(path).Failed() ||
               Remember(&PrefsTag::SetNonprofitMemRptsAdded);
    });
    return true;
}

bool AddAccountantMemorizedReportGroup(bool locksList) {
    const auto add = [] {
        constexpr int adjustingEntries = 133;
        if (HasGroup("Accountant")) return true;
        const auto group = AddGroupNamed("Accountant");
        const std::string title = Text(Strings::reports, adjustingEntries);
        const TCritEditTag adjusting{TViewBitset{TVIEW_GENERALJOURNAL}.GetBits(), true};
        // The first report goes through Add because it has criteria, general journal entries that
        // are adjusting; AddAll passes none.
        return group &&
               Add(*group, {28, allDates, title.c_str(), 0, 0, {1, 2, 3, 5, 9, 22, 58, 76, 77}},
                   &adjusting) &&
               AddAll(*group, {{5, yearToDate},
                               {0, standardPeriod},
                               {42, standardPeriod},
                               {330, standardPeriod},
                               {329, standardPeriod}});
    };
    Provide(add, locksList);
    return true;
}

bool AddPredefinedEmployeeReportGroup() {
    Provide([] { return AddUnlessThere("Employees", EmployeeReports()); });
    return true;
}

void AddPredefinedMemorizedReportGroupForContractor() {
    AddIndustryGroup(contractorGroup, &PrefsTag::GetContractorMemRptsAdded,
                     &PrefsTag::SetContractorMemRptsAdded,
                     {{277, today}, {279, lastMonth}, {143, lastMonth}, {284, today}});
}

void AddPredefinedMemorizedReportGroupForProfessional() {
    AddIndustryGroup(professionalGroup, &PrefsTag::GetProfessionalMemRptsAdded,
                     &PrefsTag::SetProfessionalMemRptsAdded,
                     {{150, lastMonth}, {314, lastMonth}, {315, allDates}, {318, today}});
}

void AddPredefinedMemorizedReportGroupForWholesale() {
    AddIndustryGroup(wholesaleGroup, &PrefsTag::GetWholesaleMemRptsAdded,
                     &PrefsTag::SetWholesaleMemRptsAdded,
                     {{312, monthToDate},
                      {272, allDates},
                      {310, allDates},
                      {149, yearToDate},
                      {307, yearToDate}});
}

// The sales tax report comes after the six others, since AddIndustryGroup calls the extra function
// once its own list is in.
void AddPredefinedMemorizedReportGroupForRetail() {
    AddIndustryGroup(retailGroup, &PrefsTag::GetRetailMemRptsAdded,
                     &PrefsTag::SetRetailMemRptsAdded,
                     {{320, monthToDate},
                      {321, today},
                      {323, allDates},
                      {324, allDates},
                      {326, yearToDate},
                      {327, yearToDate}},
                     AddRetailSalesTax);
}

Util::TString GetPredefinedMemorizedReportGroupName() {
    const Util::TString groupName(namedGroup.Get().c_str());
    // Setting::Get already replaces an empty configured name, so this fails only if the string
    // list has none either.
    if (!Util::Ops::Verify(!groupName.IsEmpty(), "!groupName.IsEmpty()"))
        Util::Ops::Log(Util::Ops::cannotContinue, "Cannot Continue--check for groupName failed.");
    return groupName;
}

void AddPredefinedNamedMemorizedReportGroup() {
    const auto add = [] {
        // A damaged file may have any number.
        const int version = std::max(0, int{Preferences().GetConfiguredMemRptsVersion()});
        if (CMemRpt found(featurePlain); FindNamedGroup(found)) {
            // A group found at version 0 wasn't filled from here and is left alone, and one at
            // version 4 or above has everything. In between it gets what it lacks: version 2 gets
            // tiers 3 and 4.
            return version == 0 || version >= currentSetVersion ||
                   AddNamedGroupReportSet(&found, version);
        }
        // A version without a group means that it was added once and has since been deleted or
        // renamed, so it isn't made again.
        if (version != 0) return true;
        const auto group = AddGroupNamed(GetPredefinedMemorizedReportGroupName().c_str());
        if (!group || !AddNamedGroupReportSet(group.get(), 0)) return false;
        if (Preferences().GetSalesTaxEnabled()) AddSalesTaxMemorizedReportsToGroup(group.get());
        return true;
    };
    // The outer test spares the lock when the set is up to date. The payroll reports follow in a
    // Provide of their own, after this one has ended, so that they find a group just made.
    if (Preferences().GetConfiguredMemRptsVersion() < currentSetVersion) Provide(add);
    AddNamedGroupPayrollReports();
}

// Adds the tiers above `version` in order; 0 gives all four. The new version is saved only after
// the last of them. On false some tiers may be in already, so it has to run inside a transaction
// that the caller then drops.
bool AddNamedGroupReportSet(const CMemRpt* group, int version) {
    for (int tier = version + 1; tier <= currentSetVersion; ++tier) {
        if (!AddAll(*group, GetTier(tier))) return false;
    }
    return PrefsChange([](PrefsTag& preferences) {
               preferences.SetConfiguredMemRptsVersion(currentSetVersion);
           })
        .Succeeded();
}

void AddNamedGroupPayrollReports() {
    CMemRpt group(featurePlain);
    // Looks at level 1 without regard to the group, so a report of that name in another group
    // counts as present.
    const auto isMissing = [](const auto& report) {
        return !MemorizedReportExists(report.name, 1, false, nullptr);
    };
    // Most files that open lack nothing, and needn't be written to.
    if (!FindNamedGroup(group) || std::ranges::none_of(payrollReports, isMissing)) return;
    Provide([&] {
        // Asked again under the lock, as another user may have added some or removed the group. No
        // flag is kept here: a report that was deleted or renamed is added anew at the next
        // opening.
        return !FindNamedGroup(group) || std::ranges::all_of(payrollReports, [&](const auto& each) {
            return !isMissing(each) || Add(group, {each.type, monthToDate, each.name});
        });
    });
}

// With null the named group is looked up. If there is none, nothing is added and the flag stays
// unset, so that the report can still come when AddPredefinedNamedMemorizedReportGroup makes the
// group and passes it in.
void AddSalesTaxMemorizedReportsToGroup(const CMemRpt* group) {
    if (Preferences().GetSalesTaxFlavorMemRptsAdded()) return;
    Provide([&] {
        CMemRpt named(featurePlain);
        if (Preferences().GetSalesTaxFlavorMemRptsAdded() || (!group && !FindNamedGroup(named)))
            return true;
        return Add(group ? *group : named, {salesTaxReport, allDates}) &&
               Remember(&PrefsTag::SetSalesTaxFlavorMemRptsAdded);
    });
}

// The provider is told of opened companies only while it exists, from this call until
// StopAddingReportGroups destroys it.
void StartAddingReportGroups() { provider = std::make_unique<ReportGroupProvider>(); }
void StopAddingReportGroups() { provider.reset(); }
