// The edit-list side of memorized reports: their form, their files, and finding them by name.
#pragma once

#include <memory>
#include <string>

#include "lists/memorized/el_cmrpt.h"

// What an open form of a memorized report keeps beside its element.
struct CMemRptEditStateType {
    std::shared_ptr<PickListTag> m_groups;
    std::int32_t m_group = 0;  // the chosen one's record number
    std::uint8_t m_isExisting = 0;
    std::uint8_t m_isGroup = 0;
    std::uint8_t m_isInGroup = 0;
    std::uint8_t m_isShared = 0;
    std::shared_ptr<CNotificationBase> m_follower;
};

// Null without an edit state.
FormWinTag* MemRptOpenEditForm(EdListEditData* edit, FormWinTag* parent, bool modal);

// The groups. The second is false without a list.
std::unique_ptr<PickListTag> MemRptBuildGroupPick();
bool MemRptFillGroupPick(PickListTag* groups);

// Whether an entry may come to stand behind `target`, or at that level. The person is told why not.
bool MemRptValidMove(const CMemRpt* moved, const CMemRpt* target);
bool MemRptValidSubChange(EdListTag*, const CMemRpt* entry, short level);

// Of the last group of that name; 0 when there is none.
int GetMemorizedGroupRecNum(const char* name);
// Looks among the groups, or among the reports at that level. `found` may be null.
bool MemorizedReportExists(const char* name, short level, bool isGroup, CMemRpt* found);

// Adds all that a file holds, or nothing. A name that is taken gets a number behind it.
Util::Status ImportReportTemplate(const std::string& path);
// A report, or a group with its reports.
Util::Status ExportReportTemplate(const std::string& path, const CMemRpt& entry);
// The same with a file that a person chooses, who is told about a failure.
void MemRptImport(const CMemRpt& selected);
void MemRptExport(const CMemRpt& selected);
