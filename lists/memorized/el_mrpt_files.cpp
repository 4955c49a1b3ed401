// Memorized reports on their way from one company file to another.
#include "frame/refused_setters.h"
#include "lists/memorized/el_mrpt.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/template_files.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/file_dialogs.h"

namespace {

// Item numbers within Strings::memorizedReports; they have to stay in step with the texts.
enum FileText { description = 5, saveTitle = 6, openTitle = 7 };
std::string GetText(FileText entry) { return Text(Strings::memorizedReports, entry); }

// A filter is a description and a pattern, each closed by a null character, with one more null at
// the end. The nulls are added as characters because one inside a literal would cut it short; the
// last comes from c_str().
std::string GetFilter() { return GetText(description) + '\0' + "*.OVR" + '\0'; }

bool MayMoveTemplates(const CMemRpt& selected) {
    constexpr int movesTemplates = 5;
    return ListPermissionAvailable(OvEnumerations::EL_MEMRPT, selected.GetView(), movesTemplates,
                                   &selected, true, 0);
}

void TellFailure(const Util::Status& status) {
    if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
}

// Under a name that none of its siblings has.
Util::Status Add(CMemRpt& entry, const std::string& name) {
    CMemRpt namesake(featurePlain);
    ResultCode named = entry.SetName(name.c_str());
    // A taken name "Sales" becomes "Sales (2)", then "Sales (3)". Each try starts from the
    // original name, so the numbers don't pile up, and cuts it to make room: with a limit of 10,
    // "Quarterly" becomes "Quarte (2)". Only entries under the same parent count as namesakes, so
    // the parent must be set before this is called.
    for (int count = 2; !Result::Failed(named) &&
                        EdListFindDuplicate(&entry, &namesake, 0, nullptr,
                                            entry.GetIsSub() ? &entry.GetParent() : nullptr);
         ++count) {
        const std::string number = " (" + std::to_string(count) + ")";
        named = entry.SetName(
            (name.substr(0, entry.GetList()->m_nameLength - number.size()) + number).c_str());
    }
    if (Result::Failed(named)) return Refuse(named);
    // Tested last before writing, when the name is settled.
    const ResultCode room = ValidateEdListWithinListLimit(entry.GetList(), &entry);
    if (Result::Failed(room)) return Refuse(room);
    return entry.WriteToDisk() ? Util::Status() : entry.GetLastFailure(Refusal::restNotSaved);
}

}  // namespace

Util::Status ImportReportTemplate(const std::string& path) {
    ReportTemplates templates;
    // The whole file is read before the transaction starts, so an unreadable one leaves the
    // company untouched.
    Util::Status status = ReadReportTemplates(path, templates);
    if (status.Failed()) return status;
    // Every return short of Commit leaves the transaction to its destructor, which takes back the
    // definitions and entries written so far.
    DBMgr::DMTransactionHelper transaction;
    status = transaction.GetStatus();
    // Brings the list up to date inside the transaction, before names are compared with it.
    if (status.Succeeded()) status = EdListRefreshList(GetMemRptListPtr());
    CMemRpt group(0, featurePlain);
    if (status.Succeeded() && templates.group) {
        const ResultCode filled = group.SetIsGroup(true);
        status = Result::Failed(filled) ? Refuse(filled) : Add(group, *templates.group);
    }
    for (const ReportTemplates::Report& each : templates.reports) {
        std::uint32_t definition = 0;
        // The definition goes first because the entry stores its number. A failed Add, of the
        // group or of the report before, is caught here and ends the loop; the last report's
        // failure is caught after it.
        if (status.Succeeded()) status = WriteReportDefinition(definition, each.definition);
        if (status.Failed()) return status;
        CMemRpt report(0, featurePlain);
        const ResultCode filled =
            FirstRefusal({report.SetMemRptRecNum(definition),
                          report.SetSize(static_cast<std::uint16_t>(each.definition.size())),
                          report.SetParent(group)});
        status = Result::Failed(filled) ? Refuse(filled) : Add(report, each.name);
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status ExportReportTemplate(const std::string& path, const CMemRpt& entry) {
    ReportTemplates templates;
    if (entry.GetIsGroup()) templates.group = entry.GetName();
    // A group yields its children, a report just itself. A group without reports gives a file with
    // its name alone.
    for (const int recNum :
         entry.GetIsGroup() ? entry.GetChildren() : std::vector{entry.GetRecNum()}) {
        const CMemRpt report(recNum, featurePlain);
        ReportBytes definition;
        const Util::Status status = ReadReportDefinition(report.GetMemRptRecNum(), definition);
        if (status.Failed()) return status;
        // One damaged definition stops the whole export. As the file is written only after this
        // loop, none is left half done.
        if (!ReportFormat::IsSound(definition)) {
            constexpr int isDamaged = 9;
            return {Result::fail, Text(Strings::reports, isDamaged, report.GetName())};
        }
        templates.reports.push_back({report.GetName(), std::move(definition)});
    }
    return WriteReportTemplates(path, templates);
}

void MemRptImport(const CMemRpt& selected) {
    constexpr int importsReports = 53;
    // Rights and the feature are tested before the dialog, so nobody picks a file in vain.
    if (!MayMoveTemplates(selected) || ApproveLaunchFeature{importsReports}.ApproveAll().Failed())
        return;
    GlueFSSpecTag file;
    if (DoFileOpenDlg(GetOVWinInstance(), nullptr, GetText(openTitle).c_str(), GetFilter().c_str(),
                      "OVR", &file, 1, "HAP_IMPORT_REPORT_OPEN", nullptr)) {
        TellFailure(ImportReportTemplate(file.GetPath()));
    }
}

void MemRptExport(const CMemRpt& selected) {
    if (selected.IsNotValid() || !MayMoveTemplates(selected)) return;
    GlueFSSpecTag file;
    const std::string name =
        selected.GetName() + std::string(selected.GetIsGroup() ? " Group" : "");
    GetCompanyFileName(name.c_str(), file.m_name);
    // The name is cut at its last ".OVW" and gets the ending of a template: "Sales Group.OVW"
    // becomes "Sales Group.OVR". Without that ending rfind gives npos, the whole name is kept, and
    // ".OVR" is added.
    file.m_name = file.m_name.substr(0, file.m_name.rfind(".OVW")) + ".OVR";
    if (DoFileSaveDlg(GetOVWinInstance(), nullptr, GetText(saveTitle).c_str(), GetFilter().c_str(),
                      "OVR", &file, 1, "HAP_IMPORT_REPORT_SAVE", nullptr)) {
        TellFailure(ExportReportTemplate(file.GetPath(), selected));
    }
}
