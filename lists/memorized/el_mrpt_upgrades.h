// Memorized reports and their definitions in the company files of older versions. Each step reads
// one of the formats of platform/reportmill/report_definitions.h, and passes over a definition that
// has another one.
#pragma once

#include "platform/reportmill/report_definitions.h"
#include "platform/rollbook/list_call.h"

class DataListInfo;

// Of the files from version 47 to 229.
const DataListInfo& GetOldMemRptDataListInfo();
// Answers ELMSG_UPDATE_DATA. The records of the oldest files are their definitions.
std::int64_t UpdateMemRptRecords(const ListMessage& call);
// Runs the following steps in their order, inside the transaction of the upgrade, which a failure
// undoes.
bool UpdateMemRptDefinitions(UpdateInfoTag* info);

// From the header of 92 bytes to that of 96. A damaged list of chunks sets bit 0 of the flags of
// `info`. False, and nothing is changed, for one that is too short or too long.
bool UpdateMemRptFrom18(ReportBytes& definition, UpdateInfoTag* info);

// Renumbers what the filters name, and adds the predefined groups. False when a pass failed.
bool FinishUpdateOfMemorizedReports(UpdateInfoTag* info);
ELUpdateActionTag FixMemRepPayItemCritBuf320(std::span<std::uint8_t> data);

// From record numbers of 16 bits to those of 32, and from the header of 96 bytes to that of 98: in
// the whole file, in one definition, and in a list of chunks. What can't be converted as a whole,
// or would become too long, stays as it is. The first is false when a write failed.
bool UpdateMemRptFromShortEdListRecNum();
bool UpdateOneTimeMemRptRecordFromShortEdListRecNum(ReportBytes& definition);
ELUpdateActionTag UpdateMemRptNonHeaderDataFromShortEdListRecNum(ReportBytes& chunks);

// The columns of custom fields have got other numbers. False when a write failed.
bool UpdateMemRptForNewCustFields();

// Looks for chunks that one version stored under the wrong kind. True when a problem remains.
bool VerifyMemorizedReports(bool fix);
