// Tens of thousands of numbers may be missing, so this asks once for all numbers that a column has,
// and looks closer only at those that have no record.
#include "platform/rollbook/lost_records.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <string>

#include "platform/choicebook/preference_table.h"
#include "platform/choicebook/prefs.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/entrymill/references.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/record_numbers.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/record_table.h"
#include "platform/rollbook/stored_columns.h"
#include "platform/wageworks/employee_data.h"

namespace {

using OvEnumerations::EdListTypeType;

// Lists that share a layout each have their own elements as parents.
void AddFromTable(EdListTypeType list, EdListTypeType owner, const std::string& table,
                  std::span<const OVDataDict> fields, std::set<int>& found) {
    for (const OVDataDict& field : fields) {
        // A field with a table of its own is searched through that table's fields. The owner goes
        // along unchanged, so a parent field down there still means an element of the list that
        // was asked about first.
        if (field.subTable) {
            AddFromTable(list, owner, field.subTable->name, field.subTable->fields, found);
        }
        const EdListTypeType named = field.IsParent() ? owner : field.GetNamedList();
        if (!field.column || named != list) continue;
        const std::string column = GetColumnName(field);
        // Zero names nothing, and a column that is NULL fails the comparison too, so neither gives
        // a row.
        DBMgr::Statement rows = DBMgr::Prepare("SELECT DISTINCT " + column + " FROM " + table +
                                               " WHERE " + column + " <> 0");
        while (rows.Next()) found.insert(RecordTable::GetRecNum(rows));
        // A query that failed only leaves its column out: the numbers found so far stay, and the
        // next column is read.
        rows.GetStatus().LogFailure();
    }
}

// Looks at the layout alone and reads no records. It knows no owner, so a parent field counts only
// if GetNamedList itself gives the list.
bool Name(std::span<const OVDataDict> fields, EdListTypeType list) {
    return std::ranges::any_of(fields, [&](const OVDataDict& field) {
        return field.subTable ? Name(field.subTable->fields, list) : field.GetNamedList() == list;
    });
}

// What deleted records have counts here too.
std::set<int> FindInLists(EdListTypeType type) {
    std::set<int> found;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        const EdListTag& list = *EdListListGetEdList(number);
        if (!list.m_description.table) continue;
        AddFromTable(type, list.m_type, list.m_description.table,
                     {list.m_info->begin(), list.m_info->end()}, found);
    }
    return found;
}

std::set<int> FindInPreferences(EdListTypeType type) {
    std::set<int> found;
    const PrefsTag* preferences = PrefGetPrefHandle();
    if (!preferences) return found;
    for (const Preference& preference : GetPreferences()) {
        if (preference.kind != Preference::element || preference.list != type) continue;
        for (int slot = 0; slot < preference.CountValues(); ++slot) {
            const std::string value = preferences->GetText(preference.GetNameOfValue(slot));
            // A text that is no number becomes 0, which EdListFindLostRecords drops with
            // everything else below 1.
            found.insert(StoredText::ReadNumber(value).value_or(0));
        }
    }
    EmpType payroll;
    preferences->CopyFromEmpTemplate(payroll);
    payroll.ForEachReference([&](EdListTypeType list, std::int32_t& recNum) {
        if (list == type) found.insert(recNum);
    });
    return found;
}

}  // namespace

// Gives the numbers in ascending order, which EdListNoteLastRecords relies on when it takes the
// last one as the greatest.
std::vector<int> EdListFindLostRecords(EdListTag& list) {
    const auto isThere = [&](int recNum) {
        // A header alone is not enough: with a change of 0 the record counts as missing.
        const EdListItemHdrTag* header = EdListGetElementHeader(&list, recNum);
        return header && header->change != 0;
    };
    std::set<int> named = FindInLists(list.m_type);
    const auto missing = EdListInstantiateClass(&list, 0, featurePlain);
    // The cheap test comes first, so that the searches for children and names run only for numbers
    // without a record. One element serves for all of them, bound to each number in turn.
    std::erase_if(named, [&](int recNum) {
        if (isThere(recNum)) return true;
        missing->SetRecNum(recNum);
        return !missing->HasChildren() && !IsNamedInLists(*missing);
    });
    // Merged only after the sifting above: a number that a transaction or preference names needs
    // no further proof.
    named.merge(GetNamedInTransactions(list.m_type));
    named.merge(FindInPreferences(list.m_type));

    // What lies farther behind the last record comes from other damage.
    constexpr int mostLostAtEnd = 1000;
    std::vector<int> lost;
    int last = list.GetFileCount();
    // The set is in ascending order, so the first number too far away ends the search. Each lost
    // one moves the limit along: with 50 records, 900 is within 1050 and 1800 then within 1900,
    // but 3000 is beyond 2800.
    for (const int recNum : named) {
        if (recNum > last + mostLostAtEnd) break;
        if (recNum < 1 || isThere(recNum)) continue;
        lost.push_back(recNum);
        last = std::max(last, recNum);
    }
    return lost;
}

Util::Status EdListNoteLastRecords(IDBManager& file) {
    std::map<std::string, std::int64_t> last;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        if (list.GetFileCount() > 0) last[list.m_description.table] = list.GetFileCount();
    }
    std::map<std::string, std::int64_t> kept;
    // When the kept numbers can't be read, nothing is noted.
    const Util::Status read = DBMgr::ReadNumbers(file.GetDatabase(), kept);
    if (read.Failed()) return read;
    const auto isKept = [&](const auto& table) { return kept.contains(table.first); };
    // A file of an older version may have lost some already. Only what names them tells of those.
    if (!std::ranges::all_of(last, isKept)) {
        for (int number = 1; number <= EdListListHowMany(); ++number) {
            EdListTag& list = *EdListListGetEdList(number);
            if (!list.GetCache() || !list.GetCache()->GetTable()) continue;
            const std::vector<int> lost = EdListFindLostRecords(list);
            if (lost.empty()) continue;
            // With 120 records and 40 and 130 lost, this gives 130; with only 40 lost it stays
            // 120. A list without records, passed over above, gets its entry here.
            last[list.m_description.table] = std::max(list.GetFileCount(), lost.back());
        }
    }
    return DBMgr::NoteNumbers(file.GetDatabase(), std::move(last));
}

bool EdListWasLost(const CAbstractEdListElement& element) {
    // A new element is ruled out first, whatever its time stamp.
    return element.IsNotNew() && element.GetTimeStamp() == 0;
}

bool EdListNamesElementsOf(const EdListTag& list, const EdListTag& named) {
    return list.m_info && Name({list.m_info->begin(), list.m_info->end()}, named.m_type);
}
