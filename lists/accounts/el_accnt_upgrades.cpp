// Accounts as older company files hold them. One table tells the fields of the stored record and
// the file versions that have them.
#include <map>
#include <vector>

#include "lists/accounts/el_accnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/reverse_migration.h"
#include "platform/rollbook/upgrade.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/db_record.h"
#include "platform/toolbench/system_time.h"
#include "platform/viewmemo/list_preferences.h"

using namespace OvEnumerations;

namespace {

// Account records of earlier versions are unpacked into the current record, and current accounts
// are packed for an older file. LayoutOf picks the fields that a version has, and UpdateRecord
// unpacks with them, mends what the version lacked and hands the record on. ReverseMigrateElement
// goes the other way: it packs by the layout of version 240, transforms the bytes and stores them
// under a list number of their own. UpdateAccntRecords takes those back before it walks the
// records, so that each is read by the layout it was written with.
constexpr int currentVersion = 240;
// Among the records of older files, those of the accounts that were written back for them.
constexpr int writtenBackAccnts = -EL_ACCNT;

// How those are stored: each byte combined with its place, so that doing it twice undoes it.
class CEDCallback final : public DBCallback {
  public:
    // Each byte is XORed with the low eight bits of its index: 0x41 at index 2 becomes 0x43, and a
    // second pass gives 0x41 again. The index counts from the start of the buffer, so a record
    // must be transformed whole and not in pieces.
    bool Transform(void* buffer, std::int32_t length) override {
        for (std::int32_t i = 0; i < length; ++i) {
            static_cast<std::uint8_t*>(buffer)[i] ^= static_cast<std::uint8_t>(i);
        }
        return true;
    }
    bool Reverse(void* buffer, std::int32_t length) override { return Transform(buffer, length); }
};

// The record with what only older files have.
struct StoredAccnt {
    AccntType account;
    std::uint8_t oneLine = 0;  // how the register was shown
    // These are unpacked because versions before 78 store them between other fields. Nothing reads
    // them afterwards.
    DateType32 dropped[3];
};

struct StoredField {
    OVDataDict field;
    // The first version with the field: 19 here and 113 in until mean versions 19 to 112.
    int since = 0;
    int until = currentVersion + 1;  // the first version without it
};

using Field = OVDataDict;
using Record = AccntType;

// The entries stand in the order in which the fields are packed, so one that is moved or left out
// shifts whatever follows it. A field whose form changed has two entries with ranges that meet: a
// date is oldDate in version 112 and date in 113. A new field needs its since, or older records
// would be read as if they held it.
constexpr StoredField fields[] = {
    {{Field::text, 8, offsetof(Record, number)}},
    {{Field::text, 32, offsetof(Record, name)}},
    {{Field::amount6, 0, offsetof(Record, endingBal)}},
    {{Field::integer16, 0, offsetof(Record, color)}},
    {{Field::integer16, 0, offsetof(Record, color) + 2}},
    {{Field::integer16, 0, offsetof(Record, color) + 4}},
    {{Field::element, EL_ACCNT, offsetof(Record, reimbAccnt)}},
    {{Field::element, EL_ACCNT, offsetof(Record, parent)}},
    {{Field::beginFlags}},
    {{Field::bits, 5, offsetof(Record, type)}},
    {{Field::bits, 4, offsetof(Record, special)}, 0, 14},
    {{Field::bits, 5, offsetof(Record, special)}, 14},
    {{Field::bits, 4, offsetof(Record, subLevel)}},
    {{Field::flag, 1, offsetof(Record, isReimb)}},
    {{Field::flag, 1, offsetof(StoredAccnt, oneLine)}, 0, 78},
    {{Field::flag, 1, offsetof(Record, deleted)}, 19},
    {{Field::flag, 1, offsetof(Record, onlineEnabled)}, 19},
    {{Field::flag, 1, offsetof(Record, hidden)}, 19},
    {{Field::flag, 1, offsetof(Record, showOnlineTab)}, 19},
    {{Field::flag, 1, offsetof(Record, checkToSend)}, 19},
    {{Field::flag, 1, offsetof(Record, toBeDeleted)}, 240},
    {{Field::endFlags}},
    {{Field::text, 1, offsetof(Record, delCount)}, 0, 12},
    {{Field::integer16, 0, offsetof(Record, delCount)}, 12},
    {{Field::text, 26, offsetof(Record, bankNum)}},
    {{Field::text, 30, offsetof(Record, desc)}},
    {{Field::text, 21, offsetof(Record, lastHandDoc)}},
    {{Field::text, 21, offsetof(Record, lastPrintDoc)}},
    {{Field::element, EL_ACCNT, offsetof(Record, serviceChargeAccnt)}},
    {{Field::oldDate, 0, offsetof(Record, serviceChargeDate)}, 0, 113},
    {{Field::date, 0, offsetof(Record, serviceChargeDate)}, 113},
    {{Field::element, EL_ACCNT, offsetof(Record, interestAccnt)}},
    {{Field::oldDate, 0, offsetof(Record, interestDate)}, 0, 113},
    {{Field::date, 0, offsetof(Record, interestDate)}, 113},
    {{Field::oldDate, 0, offsetof(StoredAccnt, dropped)}, 0, 78},
    {{Field::oldDate, 0, offsetof(StoredAccnt, dropped) + 4}, 0, 78},
    {{Field::oldDate, 0, offsetof(StoredAccnt, dropped) + 8}, 0, 78},
    {{Field::oldDate, 0, offsetof(Record, lastStmtDate)}, 0, 113},
    {{Field::date, 0, offsetof(Record, lastStmtDate)}, 113},
    {{Field::element, EL_ACCNT, offsetof(Record, ccPmtAccnt)}},
    {{Field::integer32, EL_NAME, offsetof(Record, ccPayee)}},
    {{Field::integer32, 0, offsetof(Record, reserved)}},
    {{Field::integer16, 0, offsetof(Record, taxLineID)}, 14},
    {{Field::created, 0, offsetof(Record, timeStamp)}, 19},
    {{Field::modified, 0, offsetof(Record, modTimeStamp)}, 19},
    {{Field::oldDate, 0, offsetof(Record, lastMatchedTx)}, 19, 113},
    {{Field::date, 0, offsetof(Record, lastMatchedTx)}, 113},
    {{Field::text, 100, offsetof(Record, ccMemo)}, 19},
    {{Field::date, 0, offsetof(Record, reconStmtDate)}, 240},
    {{Field::amount6, 0, offsetof(Record, reconStmtAmount)}, 240},
    {{Field::amount6, 0, offsetof(Record, interestAmount)}, 240},
    {{Field::amount6, 0, offsetof(Record, serviceChargeAmount)}, 240},
    {{Field::element, EL_CLASS, offsetof(Record, serviceChargeClass)}, 240},
    {{Field::element, EL_CLASS, offsetof(Record, interestClass)}, 240},
    {{Field::text, 33, offsetof(Record, workPaperRef)}, 240},
};

// Version 13 gets special in 4 bits and no tax line, while version 14 gets special in 5 bits and
// the tax line too.
std::vector<OVDataDict> LayoutOf(int version) {
    std::vector<OVDataDict> layout;
    for (const StoredField& stored : fields) {
        if (version >= stored.since && version < stored.until) layout.push_back(stored.field);
    }
    layout.emplace_back();
    return layout;
}

// An account that is written back keeps its whole description.
std::vector<OVDataDict> WrittenBackLayout() {
    std::vector<OVDataDict> layout = LayoutOf(currentVersion);
    // The table gives the description 30 characters, and here it gets the size of the member.
    // Packing and unpacking both use this layout and must go on agreeing.
    for (OVDataDict& field : layout) {
        if (field.offset == offsetof(Record, desc) && field.kind == Field::text) {
            field.size = sizeof(Record::desc);
        }
    }
    return layout;
}

Util::Status AddPreferences(int user, int account, const AccntUserPrefsTag& preferences) {
    Viewmemo::IDBUserEdlistPref row;
    row.SetUserId(user);
    row.SetEdlistId(account);
    row.SetSortbyType(preferences.sortBy);
    row.SetIsOneLine(preferences.oneLine != 0);
    row.SetIsShowOpenBalance(preferences.showOpeningBalance != 0);
    return row.Add();
}

class CAccntUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    // Puts the accounts that were written back among the others, unmixed.
    Util::Status TakeWrittenBack() {
        if (!m_file) return {};
        // One statement removes the rows and returns them, so they don't stay behind under the
        // second list number.
        DBMgr::Statement mixed = m_file->GetDatabase().Prepare(
            "DELETE FROM old_records WHERE list = ? RETURNING recnum, bytes");
        mixed.Bind(1, std::int64_t{writtenBackAccnts});
        while (mixed.Next()) {
            const auto bytes = mixed.GetBytes(1);
            m_writtenBack[static_cast<int>(mixed.GetInt(0))].assign(bytes.begin(), bytes.end());
        }
        Util::Status status = mixed.GetStatus();
        // Storing stops at the first failure. The map keeps the record numbers, by which
        // UpdateRecord recognizes these accounts later.
        for (auto& [recNum, bytes] : m_writtenBack) {
            CEDCallback().Reverse(bytes.data(), static_cast<int>(bytes.size()));
            if (status.Succeeded()) status = StoreOldRecord(*m_file, EL_ACCNT, recNum, bytes);
        }
        return status;
    }

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const bool wasWrittenBack = m_writtenBack.contains(recNum);
        // An account written back to a file of version 100 was still packed as version 240. The
        // file's own version would give it the wrong layout and mend what needs no mending.
        const int version = wasWrittenBack ? currentVersion : GetFileVersion();
        AccntType& record = m_stored.account;
        // One m_stored serves all the records. Fields that a version lacks aren't unpacked, so
        // without this they would keep the values of the account before. oneLine lies outside the
        // record and is reset by itself.
        record.Clear();
        m_stored.oneLine = 0;
        // Without the limit, a file of version 241 would be past the until of every field and get
        // an empty layout.
        const std::vector<OVDataDict> layout =
            wasWrittenBack ? WrittenBackLayout() : LayoutOf(std::min(version, currentVersion));
        if (!CompressedRecordBuffer(m_file, &m_stored, {layout.data(), sizeof m_stored},
                                    sizeof m_stored)
                 .DecompressBuffer(stored, *length)) {
            return updateFailed;
        }
        Mend(version, recNum);
        if (IsMigration()) record.toBeDeleted = 0;
        // These versions knew one currency.
        record.endingBalHome = record.endingBal;
        // No version packed a record as the list's own layout does, so each counts as changed.
        return KeepRecord(&record, recNum, record.delCount, true, stored, length);
    }

  private:
    // What the versions since then expect of a record.
    void Mend(int version, int recNum) {
        // Each step holds for its version and those before it, so a record of version 5 goes
        // through the steps for 6, 13 and 72 alike.
        AccntType& record = m_stored.account;
        if (version <= 6) {
            for (DateType32* date : {&record.serviceChargeDate, &record.interestDate}) {
                if (!date->IsSet()) *date = GetSystemDate();
            }
        }
        if (version <= 13) FindRole(recNum);
        if (version <= LastVersion::withMarkedNames) {
            // The mark is the first character of the number, which is emptied once the flag is
            // set. The flag must be known before the times are mended, since that step passes over
            // deleted accounts.
            record.deleted = record.number[0] == deletedMark;
            if (record.deleted) record.number[0] = 0;
            if (record.special == SPECIAL_UNDEPOSITED) {
                CDynamicPrefs::SetLastCashSaleDocNo(record.lastHandDoc);
            }
        }
        // Everybody saw an account's register in the same way then.
        if (version <= 72) AddPreferences(1, recNum, {0, m_stored.oneLine, 0}).LogFailure();
        if (version <= LastVersion::withoutTimes && !record.deleted) {
            MendTimes(record.timeStamp, record.modTimeStamp);
            record.hidden = 0;
        }
        if (AccntColorIsOldColor(record.color, record.type, version)) {
            record.color = AccntTypeGetColor(record.type);
        }
    }

    // Older files knew neither the account of the inventory's value nor that of its cost.
    void FindRole(int recNum) {
        // The inventory account is the one that the preferences name. Among the accounts for the
        // cost of goods sold, the first one in the walk gets the role, and m_hasCostAccount keeps
        // it from the rest.
        AccntType& record = m_stored.account;
        if (record.type == ACCNT_OTHER_CURRENT_ASSET && PrefGetPrefHandleRef() &&
            PrefGetPrefHandleRef()->GetInventoryAssetAccnt().GetRecNum() == recNum) {
            record.special = SPECIAL_INVENTORY;
        }
        if (record.type == ACCNT_COST_OF_GOODS_SOLD && !m_hasCostAccount) {
            record.special = SPECIAL_COST_OF_GOODS_SOLD;
            m_hasCostAccount = true;
        }
    }

    StoredAccnt m_stored;
    std::map<int, std::vector<std::byte>> m_writtenBack;
    bool m_hasCostAccount = false;
};

}  // namespace

const DataListInfo& GetAccntUserPrefsDataDictInfo() {
    using Preferences = AccntUserPrefsTag;
    static constexpr Field preferences[] = {
        {Field::integer32, 0, offsetof(Preferences, sortBy)},
        {Field::text, 1, offsetof(Preferences, oneLine)},
        {Field::text, 1, offsetof(Preferences, showOpeningBalance)},
        {},
    };
    // Both this and the array are static because the caller gets a reference that must outlast the
    // call.
    static constexpr DataListInfo info(preferences, sizeof(Preferences));
    return info;
}

Util::Status MigrateAccountPreferencesToTable(IDBManager* file) {
    DBMgr::Statement stored =
        file->GetDatabase().Prepare("SELECT recnum, bytes FROM old_records WHERE list = ?");
    stored.Bind(1, std::int64_t{oldAccntPreferences});
    Util::Status status;
    while (status.Succeeded() && stored.Next()) {
        const std::int64_t key = stored.GetInt(0);
        const auto bytes = stored.GetBytes(1);
        AccntUserPrefsTag preferences{};
        if (!CompressedRecordBuffer(file, &preferences, GetAccntUserPrefsDataDictInfo(),
                                    sizeof preferences)
                 .DecompressBuffer(bytes.data(), static_cast<int>(bytes.size()))) {
            return {Result::fail, "An account's preferences can't be read."};
        }
        // The key holds the user in its low 16 bits and the account above them: 0x00030002 is user
        // 2 and account 3.
        status = AddPreferences(static_cast<int>(key & 0xFFFF), static_cast<int>(key >> 16),
                                preferences);
        Percent(1);
    }
    // The loop also ends when a row can't be read, and the statement's status tells that from the
    // last row.
    return status.Succeeded() ? stored.GetStatus() : status;
}

bool CAccnt::ReverseMigrateElement(IDBManager* target, IDBManager*) {
    if (!target || !ReadFromDisk()) return false;
    FixUpDataForReverseMigrateElement();
    StoredAccnt stored;
    stored.account = *Loaded();
    const std::vector<OVDataDict> layout = WrittenBackLayout();
    std::vector<std::byte> bytes(sizeof stored);
    // The buffer starts at the size of the unpacked record and is cut to the packed length. A
    // length of 0 counts as not written.
    bytes.resize(static_cast<std::size_t>(
        CompressedRecordBuffer(target, &stored, {layout.data(), sizeof stored}, sizeof stored)
            .CompressBuffer(bytes.data(), static_cast<int>(bytes.size()))));
    const bool isWritten =
        !bytes.empty() && CEDCallback().Transform(bytes.data(), static_cast<int>(bytes.size())) &&
        Succeeded(StoreOldRecord(*target, writtenBackAccnts, GetRecNum(), bytes));
    // This runs even if the record wasn't stored, and the result speaks of the record alone.
    WriteExtraData();
    return isWritten;
}

std::int64_t UpdateAccntRecords(const ListMessage& call) {
    if (call.message == ELMSG_POST_LOAD_UPDATE) {
        return SmallListPostLoadManager(call.list, call.Update(), CAccnt::info).UpdateData();
    }
    CAccntUpdateManager manager(call.list, call.Update(), currentVersion, call.File(),
                                call.Transaction());
    // If the accounts that were written back can't be taken in, the walk doesn't start, and the
    // caller gets 0.
    return manager.TakeWrittenBack().Succeeded() ? manager.UpdateData() : 0;
}
