#include "lists/memorized/el_cmtrn.h"

#include "platform/entrymill/transactions.h"
#include "platform/rollbook/columns.h"
#include "platform/toolbench/dates.h"

template class RefCountedRecord<MTransType>;
template class ListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
template class WindowlessElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;

namespace {

using Record = MTransType;
using Row = MTransRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(sourceAccnt, "source_account_id").Names(OvEnumerations::EL_ACCNT));
// clang-format on

}  // namespace

constinit const DataListInfo mTransInfo(layout);

std::int64_t MTransProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                        std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CMTrans>({list, view, message, lData1, lData2, lData3});
}

Util::Status MTransUpdateItemInMasters(CAbstractEdListElement& merged,
                                       CAbstractEdListElement& into) {
    return ChangeMasters(merged, [&](MasterType& master) {
        return master.GetMemorized() && merged.UpdateItemInMaster(&master, into);
    });
}

Util::Status MTransUpdateItemInTargs(CAbstractEdListElement& merged, CAbstractEdListElement& into) {
    return ChangeTargs(merged, [&](TargType& line) {
        MasterType master = line.GetMaster();
        if (!master.GetMemorized() || !merged.UpdateItemInTarg(&line, into)) return false;
        if (!master.GetDate().IsSet()) {
            master.SetDate(GetSystemDate());
            master.Write();
        }
        return true;
    });
}

constinit const ListDescription mTransList{
    .type = OvEnumerations::EL_MTRANS,
    .name = "MemorizedTransactions",
    .table = "memorized_transactions",
    .id = 11,
    .rowSize = sizeof(MTransRow),
    .nameLength = 31,
    .records = 64,
    .layout = &mTransInfo,
    .orders = {.view = MTransViewCompare,
               .name = MTransCompare,
               .qualified = QualifiedMTransCompare},
    .procedure = MTransProc,
};
