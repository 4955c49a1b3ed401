/*
 * Connects one list of transaction lines to a CTxList object. Open gives the list its procedures
 * and the object itself as the reference value; a message then reaches CTxListProc or
 * CTxListAuxProc, which finds the object again and calls the method for that number. Without an
 * open list, the queries answer with null, 0 or -1.
 */
#include "lists/customfields/ctxlist.h"

#include <algorithm>
#include <utility>

namespace {

// The application has a second message for each of these, which our own lists never send. The other
// messages that stand as numbers below mean nothing here, and go to the calls that bear the number.
constexpr int alsoLineAdded = 261, alsoLineRemoved = 265, alsoLineChanged = 266;

}  // namespace

ResultCode CTxList::Open(const TCritType& criterion) {
    // Read before Close, which a derived class may override, so that nothing done there changes
    // the option.
    const int option = GetCritOption();
    Close();
    return CreateTxList(criterion, CTxListProc, GetWantsAuxProc() ? CTxListAuxProc : nullptr, this,
                        option, &m_list);
}

// m_list is null before CloseTxList runs, so calls made during the closing find no list.
void CTxList::Close() { CloseTxList(std::exchange(m_list, nullptr)); }

const ItemInTxListTag* CTxList::GetRecord(int index) const {
    // GetCount is 0 without a list, so this test also guards m_list. The pointer is to the list's
    // own record, not to a copy.
    return index >= 0 && index < GetCount() ? &TxListGetRecords(m_list)[index] : nullptr;
}

// Just the line is compared; the record's other fields may differ.
int CTxList::FindRecord(const ItemInTxListTag& record) const {
    if (!m_list) return -1;
    const auto& records = TxListGetRecords(m_list);
    const auto found = std::ranges::find(records, record.line, &ItemInTxListTag::line);
    return found == records.end() ? -1 : static_cast<int>(found - records.begin());
}

int CTxList::GetCount() const {
    return m_list ? static_cast<int>(TxListGetRecords(m_list).size()) : 0;
}

std::any* CTxList::GetAttachedObject() {
    return m_list ? &TxListGetAttachedObject(m_list) : nullptr;
}

// Without an open list the object is dropped, so attach it after Open.
void CTxList::SetAttachedObject(std::any object) {
    if (std::any* attached = GetAttachedObject()) *attached = std::move(object);
}

void CTxList::Lock(bool locked) {
    if (m_list) TxListLock(m_list, locked);
}

// Passed on, so that a class that overrides OnTargetChanged alone hears of 266 too; 265 works
// likewise for removed lines, but 261 isn't passed on.
bool CTxList::OnMsg266(const TxListChange& change) {
    OnTargetChanged(change);
    return true;
}

bool CTxList::OnMsg265(const TxListChange& change) {
    OnTargetRemoved(change);
    return true;
}

std::int64_t CTxListProc(TxListTag* list, int message, const TxListChange* change, void* data) {
    auto* owner = static_cast<CTxList*>(TxListGetRefCon(list));
    if (!owner) return 0;
    // The handlers take a reference, so a message without a change gets an empty one.
    const TxListChange lines = change ? *change : TxListChange{};
    // clang-format off
    switch (message) {
        case 1:               owner->OnMsg1(); break;
        case 2:               owner->OnMsg2(); break;
        case 3:               owner->OnMsg3(); break;
        case txListReloaded:  return owner->OnReload();
        case txLineAdded:     owner->OnTargetAdded(lines); break;
        case txLineRemoved:   owner->OnTargetRemoved(lines); break;
        case txLineChanged:   owner->OnTargetChanged(lines); break;
        case 260:             owner->OnMsg260(); break;
        case alsoLineAdded:   owner->OnMsg261(); break;
        case 262:             owner->OnMsg262(); break;
        case 263:             owner->OnMsg263(data); break;
        case txInitRecord:    owner->InitRecord(static_cast<ItemInTxListTag*>(data)); break;
        case alsoLineRemoved: return owner->OnMsg265(lines);
        case alsoLineChanged: return owner->OnMsg266(lines);
        case 268:             owner->OnMsg268(list); break;
        case txListRead:      owner->OnMsg270(list); break;
        default:              break;
    }
    // clang-format on
    return 0;
}

// Takes part only if GetWantsAuxProc was true at Open. The handlers' bool becomes 1 or 0; a
// message that isn't listed gives 0.
std::int64_t CTxListAuxProc(TxListTag* list, int message, const TxListChange* change, void*) {
    auto* owner = static_cast<CTxList*>(TxListGetRefCon(list));
    if (!owner) return 0;
    // clang-format off
    switch (message) {
        // Both numbers for an added line ask OnAuxMsg257, whereas CTxListProc keeps 261 apart.
        case txLineAdded:
        case alsoLineAdded: return owner->OnAuxMsg257(change ? *change : TxListChange{});
        case 260:           return owner->OnAuxMsg260();
        case 268:           return owner->OnAuxMsg268();
        case txListRead:    return owner->OnAuxMsg270();
        default:            return 0;
    }
    // clang-format on
}
