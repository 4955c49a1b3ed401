// Memorized transactions in the company files of older versions.
#include "lists/memorized/el_mtran.h"

namespace {

constexpr int firstWithCurrentLayout = 110;

// Unpacks each stored record by the layout of its file's version, sets what that version kept
// differently, and packs it again. Records that already have the current layout pass through only
// in a migration.
class CMTransUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const int version = GetFileVersion();
        const bool isOld = version < firstWithCurrentLayout;
        if (!isOld && !IsMigration()) return updateUnchanged;
        m_record.Clear();
        // `old` gets a bare pointer into `fields`, so the vector must live until the record is
        // unpacked.
        const std::vector<OVDataDict> fields = GetOldMTransLayout(version);
        const DataListInfo old(fields.data(), sizeof m_record);
        if (!CompressedRecordBuffer(m_file, &m_record, isOld ? old : *m_list->m_info,
                                    sizeof m_record)
                 .DecompressBuffer(stored, *length)) {
            return updateFailed;
        }
        if (version <= 6) m_record.enterType = MTRANS_REMIND;
        if (version <= LastVersion::withMarkedNames) {
            // These versions marked a deleted record by the first character of its name. The flag
            // must be set before the steps below, which test it.
            m_record.deleted = m_record.name[0] == deletedMark;
            if (m_record.deleted) m_record.name[0] = 0;
        }
        if (version <= LastVersion::withoutTimes && !m_record.deleted)
            MendTimes(m_record.timeStamp, m_record.modTimeStamp);
        if (IsMigration()) m_record.toBeDeleted = 0;
        if (IsMigration() && m_record.isGroup && !m_record.deleted)
            CNotify<CNotifyMTransGroupMigrated>::NotifyAll({m_info});
        return KeepRecord(&m_record, recNum, m_record.delCount, isOld, stored, length);
    }

  private:
    MTransType m_record;
};

}  // namespace

// Each older format is today's without some fields, or with narrower ones.
std::vector<OVDataDict> GetOldMTransLayout(int version) {
// Entries are recognized by their offset in the record.
#define IS(member) (field.offset == offsetof(MTransFields, member))
    std::vector<OVDataDict> fields;
    for (OVDataDict field : CMTrans::GetLayout()) {
        // Fields from here on may be absent from a stored record, and older layouts end before
        // them.
        if (field.kind == OVDataDict::mayEnd) break;
        if (IS(toBeDeleted) || (version <= 11 && IS(modTimeStamp))) continue;
        if (version <= 6 && (IS(deleted) || IS(hidden) || IS(numLeft) || IS(daysInAdvance)))
            continue;
        if (field.kind == OVDataDict::date) field.kind = OVDataDict::oldDate;
        if (version <= 11 && IS(delCount)) {
            field.kind = OVDataDict::text;
            // The comparison serves as the number: 1 up to version 6, and 0 for 7 to 11.
            field.size = version <= 6;
        }
        if (version <= 6 && IS(enterType)) field.size = 1;
        fields.push_back(field);
    }
    // The list is handed on without a count, so an empty entry closes it.
    fields.emplace_back();
    return fields;
#undef IS
}

std::int64_t UpdateMTransRecords(const ListMessage& call) {
    constexpr int version = 242;
    return CMTransUpdateManager(call.list, call.Update(), version, call.File(), call.Transaction())
        .UpdateData();
}
