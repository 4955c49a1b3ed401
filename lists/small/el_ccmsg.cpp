#include "lists/small/el_ccmsg.h"

#include "platform/entrymill/transactions.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"

template class RefCountedRecord<MemoType>;
template class ListElement<CMemo, MemoType, MemoRow, GetMemoListPtr>;
template class SmallListElement<CMemo, MemoType, MemoRow, GetMemoListPtr>;

constinit const NamedIn<MasterType> CMemo::inMaster{&MasterType::GetDunningMemo,
                                                    &MasterType::SetDunningMemo};

namespace {

using Record = MemoType;
using Row = MemoRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    NeverStored(MEMBER(reserved)));
// clang-format on
constexpr OVDataDict oldFields[] = {
    {OVDataDict::text, 102, offsetof(MemoType, name)},
    {OVDataDict::text, 1, offsetof(MemoType, delCount)},
    {},
};

constexpr TransactionUse use = {.column = QueryColumn::customerMessage,
                                .inHeader = true,
                                .hideMessage = 15029,
                                .hideAction = 29,
                                .inactiveMessage = 15016,
                                .inactiveAction = 16,
                                .help = "HAP_LIST_MEMO_DELETE",
                                .memorizedWarning = 680};

}  // namespace

constinit const DataListInfo memoInfo(layout);
constinit const DataListInfo CMemo::oldLayout(oldFields, sizeof(MemoType));

bool CMemo::InUse(unsigned char showMessages) {
    return IsUsedInTransactions(*this, use, showMessages);
}

void CMemo::OnValidateFieldFailed(short object, FormObjTag* field, ResultCode result,
                                  FormWinTag* form) {
    SmallListElement::OnValidateFieldFailed(object, field, result, form);
    if (form) FormWinRefreshObj(form, object);
}

constinit const ListDescription memoList{
    .type = OvEnumerations::EL_MEMO,
    .name = "CustomerMessages",
    .table = "customer_messages",
    .id = 8,
    .rowSize = sizeof(MemoRow),
    .nameLength = 101,
    .records = 15,
    .layout = &memoInfo,
    .orders = {.view = MemoCompare, .qualified = MemoCompare},
    .procedure = MemoProc,
};
