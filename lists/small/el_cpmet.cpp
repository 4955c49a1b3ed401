#include "lists/small/el_cpmet.h"

#include "platform/entrymill/transactions.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"

template struct ElementClass<CPayMeth>;
template class RefCountedRecord<PayMethType>;
template class ListElement<CPayMeth, PayMethType, PayMethRow, GetPayMethListPtr>;
template class SmallListElement<CPayMeth, PayMethType, PayMethRow, GetPayMethListPtr>;

constinit const NamedIn<TargType> CPayMeth::inTarg{&TargType::GetPayMeth, &TargType::SetPayMeth};

namespace {

using Record = PayMethType;
using Row = PayMethRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type").PackedAs(OVDataDict::integer16),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on
constexpr OVDataDict oldFields[] = {
    {OVDataDict::text, 32, offsetof(PayMethType, name)},
    {OVDataDict::text, 1, offsetof(PayMethType, delCount)},
    {},
};

constexpr int usedByItem = 208;
constexpr TransactionUse use = {.column = QueryColumn::linePaymentMethod,
                                .inHeader = false,
                                .hideMessage = 15030,
                                .hideAction = 30,
                                .inactiveMessage = 15017,
                                .inactiveAction = 17,
                                .help = "HAP_LIST_PAY_METH_IN_TRANS",
                                .memorizedWarning = 1499,
                                .working = 48};

}  // namespace

constinit const DataListInfo payMethInfo(layout);
constinit const DataListInfo CPayMeth::oldLayout(oldFields, sizeof(PayMethType));

// Files up to version 394 knew no types.
bool CPayMeth::MendOldRecord(int version, Record& record) {
    if (version > 394 || record.deleted) return false;
    if (record.type <= 0) record.type = InferTypeFromPaymentMethodName(record.name);
    return true;
}

bool CPayMeth::InUse(unsigned char showMessages) {
    // Customers have a payment method too.
    if (const Util::Status named = CheckNotNamedInLists(*this); named.Failed()) {
        if (!showMessages) return true;
        std::vector<int> items;
        GetNaming(*GetItemListPtr(), *this, items).LogFailure();
        if (items.empty()) {
            OVWarnMsgO(named.GetMessage().c_str());
        } else {
            OVWarnMsgO(usedByItem);
        }
        return true;
    }
    return IsUsedInTransactions(*this, use, showMessages);
}

constinit const ListDescription payMethList{
    .type = OvEnumerations::EL_PAYMETH,
    .name = "PaymentMethods",
    .table = "payment_methods",
    .id = 9,
    .rowSize = sizeof(PayMethRow),
    .nameLength = 31,
    .records = 15,
    .layout = &payMethInfo,
    .orders = {.view = PayMethViewCompare, .name = PayMethCompare, .qualified = PayMethCompare},
    .procedure = PayMethProc,
};
