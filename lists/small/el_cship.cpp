/*
 * Describes how shipping methods are stored, now and in older files, and decides when one counts
 * as used. InUse asks the preferences first and then the transactions, where use supplies the
 * column to search and the messages to show. shipList passes the layout, orders and procedure to
 * the list engine.
 */
#include "lists/small/el_cship.h"

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"

// The instances that the header promises with extern template; other files link to these.
template class RefCountedRecord<ShipType>;
template class ListElement<CShip, ShipType, ShipRow, GetShipListPtr>;
template class SmallListElement<CShip, ShipType, ShipRow, GetShipListPtr>;

constinit const NamedIn<MasterType> CShip::inMaster{&MasterType::GetShipVia,
                                                    &MasterType::SetShipVia};

namespace {

using Record = ShipType;
using Row = ShipRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on
constexpr OVDataDict oldFields[] = {
    {OVDataDict::text, 16, offsetof(ShipType, name)},
    {OVDataDict::text, 1, offsetof(ShipType, delCount)},
    {},
};

constexpr TransactionUse use = {.column = QueryColumn::shipMethod,
                                .inHeader = true,
                                .hideMessage = 15031,
                                .hideAction = 31,
                                .inactiveMessage = 15018,
                                .inactiveAction = 18,
                                .help = "HAP_LIST_SHIP_DELETE",
                                .memorizedWarning = 227};

}  // namespace

constinit const DataListInfo shipInfo(layout);
// Its records carry just name and delCount, so they hold no values for hidden or deleted. The size
// is that of the whole ShipType, into which the offsets point.
constinit const DataListInfo CShip::oldLayout(oldFields, sizeof(ShipType));

bool CShip::InUse(unsigned char showMessages) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // The default method counts as used even if no transaction names it. Without preferences the
    // transactions alone decide.
    if (preferences && preferences->GetDefaultShipMeth() == *this) {
        constexpr int isDefault = 295;
        if (showMessages) OVWarnMsgO(isDefault);
        return true;
    }
    return IsUsedInTransactions(*this, use, showMessages);
}

// View and qualified order are the same because these names have no parents to sort under.
constinit const ListDescription shipList{
    .type = OvEnumerations::EL_SHIP,
    .name = "ShipMethods",
    .table = "ship_methods",
    .id = 6,
    .rowSize = sizeof(ShipRow),
    .nameLength = 41,
    .records = 15,
    .layout = &shipInfo,
    .orders = {.view = ShipCompare, .qualified = ShipCompare},
    .procedure = ShipProc,
};
