// Form templates as older company files hold them. Up to version 54 the record of a template was
// its whole layout, which now has a record of its own.
#include <vector>

#include "lists/small/el_style.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/upgrade.h"

using namespace OvEnumerations;

namespace {

// Brings stored form templates up to the current record. UpdateStyles runs a CStyleUpdateManager,
// whose UpdateRecord unpacks one stored record into m_old or m_record, depending on the file
// version. A record of version 54 or lower is read with the field list from GetOldStyleLayout, and
// Convert then fills m_record from it and has a separate layout record created. Both buffers are
// members used again for the next record, so they must be cleared before each unpacking.
constexpr int lastWithLayout = 54;

}  // namespace

// Builds the field list by version, each entry holding kind, size and offset in CustomStyleTag54.
// The entries aren't sorted by offset: 960 stands before 918, and 1148 after 2493. Up to version
// 18 the list ends with the text at 1106.
std::vector<OVDataDict> GetOldStyleLayout(int version) {
    using Field = OVDataDict;
    std::vector<Field> fields{{Field::text, 32, 0}};
    // Both ends count: first 162, last 876 and step 42 give (876 - 162) / 42 + 1 = 18 fields.
    const auto add = [&](Field::Kind kind, std::int16_t size, int first, int last, int step) {
        for (int offset = first; offset <= last; offset += step) {
            fields.push_back({kind, size, offset});
        }
    };
    const auto addOne = [&](Field::Kind kind, int offset, std::int16_t size = 0) {
        add(kind, size, offset, offset, 1);
    };
    // Offset 32 holds a one-character text before version 12 and a 16-bit number from 12 on.
    if (version < 12) {
        addOne(Field::text, 32, 1);
    } else {
        addOne(Field::integer16, 32);
    }
    if (version > 18) addOne(Field::integer16, 40);
    add(Field::integer32, 0, 44, 48, 4);
    add(Field::text, 42, 162, 876, 42);
    addOne(Field::text, 960, 42);
    addOne(Field::text, 918, 42);
    addOne(Field::text, 1002, 20);
    add(Field::text, 42, 1022, 1106, 42);
    if (version > 18) {
        addOne(Field::integer32, 1316);
        add(Field::text, 42, 1320, 1656, 42);
        add(Field::integer32, 0, 1700, 1704, 4);
        add(Field::text, 21, 1884, 1968, 21);
        add(Field::text, 21, 2199, 2493, 21);
        addOne(Field::text, 1148, 42);
        add(Field::integer16, 0, 52, 66, 2);
        add(Field::amount6, 0, 72, 135, 9);
        add(Field::integer16, 0, 1708, 1716, 2);
        addOne(Field::integer16, 1738);
        add(Field::amount6, 0, 1740, 1776, 9);
        addOne(Field::amount6, 1875);
        addOne(Field::integer16, offsetof(CustomStyleTag54, styleView));
        addOne(Field::integer32, offsetof(CustomStyleTag54, flags));
        add(Field::text, 42, 1190, 1232, 42);
        add(Field::integer16, 0, 68, 70, 2);
        add(Field::amount6, 0, 144, 153, 9);
        addOne(Field::text, 1274, 42);
        addOne(Field::integer32, offsetof(CustomStyleTag54, predefined));
        addOne(Field::created, offsetof(CustomStyleTag54, timeStamp));
        addOne(Field::modified, offsetof(CustomStyleTag54, modTimeStamp));
    }
    // An empty entry closes the list. UpdateRecord passes on just the data pointer and the record
    // size, so the number of entries isn't known there.
    fields.push_back({});
    return fields;
}

namespace {

class CStyleUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    // A current record is left alone unless the file is being migrated; then it is unpacked with
    // the list's own layout and kept again without Convert.
    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const bool isOld = GetFileVersion() <= lastWithLayout;
        if (!isOld && !IsMigration()) return updateUnchanged;
        // Fields that the layout of an old version doesn't name must read as zero, not as what the
        // previous record left behind.
        m_record = {};
        m_old = {};
        // The vector from GetOldStyleLayout is a temporary. It lives until this whole initializer
        // is done, so its data pointer holds during Unpack but must not be stored.
        const bool read =
            isOld ? Unpack(&m_old, {GetOldStyleLayout(GetFileVersion()).data(), sizeof m_old},
                           stored, *length) &&
                        Convert()
                  : Unpack(&m_record, *m_list->m_info, stored, *length);
        if (!read) return updateFailed;
        m_record.toBeDeleted = 0;
        return KeepRecord(&m_record, recNum, m_record.delCount, isOld, stored, length);
    }

  private:
    bool Unpack(void* record, const DataListInfo& layout, const void* stored, int length) const {
        return CompressedRecordBuffer(m_file, record, layout, layout.GetRecordSize())
            .DecompressBuffer(stored, length);
    }

    // Makes a template and a layout of the old record.
    bool Convert() {
        // The repairs of m_old come first, because the copying below and the choice of the style
        // read the repaired values.
        const int version = GetFileVersion();
        if (version <= LastVersion::withMarkedNames) {
            // In these versions the first character of the name tells whether the template is
            // deleted, whatever was unpacked into the field. The name is then emptied, so the mark
            // doesn't reach m_record.
            m_old.deleted = m_old.name[0] == deletedMark;
            if (m_old.deleted) m_old.name[0] = 0;
        }
        if (version <= LastVersion::withoutTimes) {
            FindFormType();
            if (!m_old.deleted) MendTimes(m_old.timeStamp, m_old.modTimeStamp);
            // With this bit cleared, templates of these versions come out as not hidden below.
            m_old.flags &= ~CustomStyleTag54::hiddenFlag;
        }
        StoreText(m_record.name, m_old.name);
        m_record.delCount = m_old.delCount;
        m_record.styleView = m_old.styleView;
        m_record.timeStamp = m_old.timeStamp;
        m_record.deleted = m_old.deleted != 0;
        m_record.modTimeStamp = m_old.modTimeStamp;
        // The lowest bit alone is kept: 3 becomes 1, and 2 becomes 0.
        m_record.predefined = m_old.predefined & 1;
        m_record.hidden = (m_old.flags & CustomStyleTag54::hiddenFlag) != 0;
        const std::unique_ptr<CFormStyle> style(
            StyleNew(static_cast<CustomFormType>(m_old.styleView), CCustomStyle(featurePlain),
                     featurePlain));
        // The layout gets its own record, and the template keeps its number. Without a style the
        // number stays 0 and the conversion still succeeds; with a style, 0 means failure, which
        // UpdateRecord reports as updateFailed.
        if (style) m_record.styleRecNum = style->CreateRecordFrom54(m_old);
        return !style || m_record.styleRecNum != 0;
    }

    // The first templates that weren't for invoices were known by their names.
    void FindFormType() {
        constexpr int oldNames = 9850, firstCustomName = 40;
        for (int form = CF_CREDIT_MEMO; form <= CF_ESTIMATE; ++form) {
            // The name must equal entry 40 + form. The loop goes on after a match, so the last one
            // wins, and without a match styleView stays as it was.
            if (Text(oldNames, firstCustomName + form) == m_old.name) {
                m_old.styleView = static_cast<std::int16_t>(form);
            }
        }
    }

    CustomStyleType m_record;
    CustomStyleTag54 m_old;
};

}  // namespace

std::int64_t UpdateStyles(EdListTag* list, UpdateInfoTag* info, IDBManager* file,
                          DBMgr::DMTransaction* transaction) {
    return CStyleUpdateManager(list, info, 226, file, transaction).UpdateData();
}
