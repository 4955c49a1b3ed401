#include "platform/rollbook/criteria.h"

namespace {

std::shared_ptr<OVBitMapTag> NewRecords(EdListTag* list) {
    return {InitBitMap(list->GetFileCount() + 1), [](OVBitMapTag* map) {
                if (map) Util::GetMemoryManager().Free(map);
            }};
}

std::shared_ptr<OVBitMapTag> RecordsOf(EdListTag* list, short view,
                                       const EdListCritTag* criterion) {
    if (criterion->records) return criterion->records;
    const auto records = NewRecords(list);
    if (records) list->Send(ELMSG_FILL_CRITERIA_BITS, view, records.get(), criterion);
    return records;
}

}  // namespace

std::vector<int> EdListGetMeeting(EdListTag* list, short view, const EdListCritTag& criterion) {
    std::vector<int> meeting;
    const auto records = RecordsOf(list, view, &criterion);
    for (int recNum = 1; records && recNum <= list->GetFileCount(); ++recNum) {
        if (GetBitN(records.get(), recNum)) meeting.push_back(recNum);
    }
    return meeting;
}

bool EdListCritAndBits(EdListTag* list, short view, EdListCritTag* result, const EdListCritTag* a,
                       const EdListCritTag* b) {
    const auto first = RecordsOf(list, view, a), second = RecordsOf(list, view, b);
    EdListCritTag both;
    both.records = NewRecords(list);
    if (!first || !second || !both.records) return false;
    bool any = false;
    for (std::size_t recNum = 0; recNum < both.records->bits; ++recNum) {
        if (!GetBitN(first.get(), recNum) || !GetBitN(second.get(), recNum)) continue;
        SetBitN(both.records.get(), recNum);
        any = true;
    }
    if (any) *result = both;
    return any;
}
