// Bringing the records of company files that older versions wrote up to date. Such a file holds
// each record as the bytes that the older version packed it into; they become rows of the list's
// table when the file is first opened.
#pragma once

#include <cstdint>
#include <map>

#include "platform/basekit/status.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list.h"

class EdListUpdateManager {
  public:
    EdListUpdateManager(EdListTag* list, UpdateInfoTag* info, int version, IDBManager* file,
                        DBMgr::DMTransaction* transaction);
    virtual ~EdListUpdateManager() = default;

    // Decodes one stored record and mends what its version left to be mended. Unless records are
    // being migrated, a changed one is packed again into the same bytes, of which there are enough
    // for any record.
    virtual ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) = 0;
    virtual void UpdateDone() {}
    virtual void GenerateListIDForRecordFileMigration() {}

    // Updates every stored record of the list; 0 when one of them can't be.
    std::int64_t UpdateData();

  protected:
    // How files up to version 18 marked a deleted record, at the start of its first text.
    static constexpr char deletedMark = 0x7F;
    static constexpr int longestRecord = 65535;
    // Gives a record of a file up to version 41 the times that it lacks.
    static void MendTimes(std::int32_t& created, std::int32_t& modified);

    // How UpdateRecord ends for a decoded record in the list's own layout: it is migrated or, when
    // it was changed, packed again.
    ELUpdateActionTag KeepRecord(void* record, int recNum, int delCount, bool changed, void* stored,
                                 unsigned short* length);

    int GetFileVersion() const { return m_info->fileVersion; }
    // Whether UpdateRecord hands the decoded record to MigrateData instead of packing it again.
    bool IsMigration() const;
    ELUpdateActionTag MigrateData(const void* record, int recNum);
    // Remembers how often a record number had been used before it was given to this record.
    Util::Status PopulateDelCountMappingTable(int listType, int recNum, int delCount);

    EdListTag* const m_list;
    UpdateInfoTag* const m_info;
    IDBManager* const m_file;
};

// Runs once after the records of an older file were brought up to date. With `withRecords`, those
// of a file up to `recordsVersion` are handed to UpdateRecord, and written again when it has
// changed them.
class EdListUpdatePostLoadManager {
  public:
    EdListUpdatePostLoadManager(EdListTag* list, UpdateInfoTag* info, int recordsVersion,
                                int finishVersion, bool withRecords)
        : m_list(list),
          m_info(info),
          m_withRecords(withRecords && info->fileVersion <= recordsVersion) {}

    virtual ELUpdateActionTag UpdateRecord(void* record, int recNum) { return updateUnchanged; }
    virtual void FinishUpdate() {}

    // 0 when a record can't be updated, which takes the whole upgrade back.
    std::int64_t UpdateData();

  protected:
    ~EdListUpdatePostLoadManager() = default;
    int GetFileVersion() const { return m_info->fileVersion; }

    EdListTag* const m_list;
    UpdateInfoTag* const m_info;

  private:
    Util::Status UpdateRecords(IDBManager& file);

    const bool m_withRecords;
};

// Updates all lists of a company file that an older version wrote; the file is left as it was when
// that fails.
Util::Status EdListUpdateCompanyFile(IDBManager& file);
