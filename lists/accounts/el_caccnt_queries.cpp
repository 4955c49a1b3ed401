// Accounts as queries of the company file see them: the query that is walked while the chart is
// verified, the time at which the file last wrote each account, and rows that the data layer has
// read itself.
#include "frame/mod_times.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/catalogue.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/query_rows.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/query_values.h"

namespace {

constexpr int accountId = 393253, accountModified = 393594;

const DQE::Source accounts{"accounts", ""};
const DQE::ColumnDefinition columns[] = {{accountId, accounts, "accounts.recnum"},
                                         {accountModified, accounts, "accounts.modified"}};

using ModTimes = ModTimeKeeper<AccntRow, GetAccntListPtr>;
ModTimes modTimes;

// The columns of the data layer's query for the list cache.
namespace Cached {
enum Column {
    id = 0,
    number = 1,
    checkToSend = 2,
    blue = 4,
    green = 5,
    red = 6,
    endingBal = 7,
    deleted = 8,
    toBeDeleted = 9,
    hidden = 10,
    onlineEnabled = 11,
    isReimb = 12,
    modified = 13,
    name = 14,
    parent = 15,
    reimbAccnt = 16,
    special = 17,
    subLevel = 18,
    created = 19,
    type = 20,
    desc = 21,
    bankNum = 22,
    lastHandDoc = 23,
    taxLine = 24,
    currency = 26,
    endingBalHome = 27,
    hasAttachments = 31,
    classField = 32,
};
}  // namespace Cached

void FillRow(AccntRow& row, const DQE::IDBResultSetRow& from, int recNum) {
    constexpr unsigned fiveBits = 0x1F;
    const auto amount = [&](int column) { return DMBalType(from.GetText(column)); };
    const auto color = [&](int column) {
        return static_cast<std::uint16_t>(from.GetInteger(column));
    };
    row.number.Set(from.GetText(Cached::number).c_str());
    row.name.Set(from.GetText(Cached::name).c_str());
    row.desc.Set(from.GetText(Cached::desc).c_str());
    row.bankNum.Set(from.GetDecryptedText(Cached::bankNum, recNum).c_str());
    row.lastHandDoc.Set(from.GetText(Cached::lastHandDoc).c_str());
    row.endingBal = amount(Cached::endingBal);
    row.endingBalHome = amount(Cached::endingBalHome);
    row.color = {color(Cached::red), color(Cached::green), color(Cached::blue)};
    row.reimbAccnt = from.GetInteger(Cached::reimbAccnt);
    row.classField = from.GetInteger(Cached::classField);
    row.currency = from.GetInteger(Cached::currency);
    row.taxLineID = from.GetSmallInteger(Cached::taxLine);
    row.hasAttachments = from.GetBoolean(Cached::hasAttachments);
    row.type = from.GetSmallInteger(Cached::type) & fiveBits;
    row.special = from.GetSmallInteger(Cached::special) & fiveBits;
    row.isReimb = from.GetBoolean(Cached::isReimb);
    row.onlineEnabled = from.GetBoolean(Cached::onlineEnabled);
    row.checkToSend = from.GetBoolean(Cached::checkToSend);
}

}  // namespace

Util::Status CAccnt::PopulateCacheForRecord(const DQE::IDBResultSetRow& from) {
    constexpr HeaderColumns header{Cached::id,      Cached::parent,      Cached::subLevel,
                                   Cached::deleted, Cached::toBeDeleted, Cached::hidden,
                                   Cached::created, Cached::modified};
    return EdListFillRowFrom(GetAccntListPtr(), from, header,
                             [&](int recNum) { FillRow(ModTimes::RowOf(recNum), from, recNum); });
}

bool CAccnt::UpdateListElementWithInternalDbModTime(int recNum, short) {
    return recNum == 0 || ModTimes::Query(accountId, accountModified, recNum);
}

bool CAccnt::UpdateListWithInternalDbModTime() {
    return ModTimes::Query(accountId, accountModified, 0);
}

ResultCode CAccnt::VerifyStart(unsigned char) {
    EdListSetCursor(GetList(), nullptr);
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file || static_cast<FileKind>(file->GetKind()) == FileKind::records) return Result::ok;
    auto cursor = std::make_unique<EdListCursor>();
    cursor->m_query.SetSelect(accountId);
    cursor->m_query.SetSort(accountId);
    if (cursor->m_query.DoQuery().Succeeded()) EdListSetCursor(GetList(), std::move(cursor));
    return Result::ok;
}
