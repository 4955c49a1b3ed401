#include "lists/small/el_cntyp.h"

#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "platform/rollbook/columns.h"

template struct ElementClass<CCustType>;
template struct ElementClass<CVendorType>;
template class RefCountedRecord<NTypeRecord<CVendorType>>;
template class ListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow, GetVTypeListPtr>;
template class SmallListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow, GetVTypeListPtr>;
template class TreeElement<
    SmallListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow, GetVTypeListPtr>>;

template class RefCountedRecord<NTypeRecord<CCustType>>;
template class ListElement<CCustType, NTypeRecord<CCustType>, NTypeRow, GetCTypeListPtr>;
template class SmallListElement<CCustType, NTypeRecord<CCustType>, NTypeRow, GetCTypeListPtr>;
template class TreeElement<
    SmallListElement<CCustType, NTypeRecord<CCustType>, NTypeRow, GetCTypeListPtr>>;

namespace {

using Record = NTypeType;
using Row = NTypeRow;
using Engine = EngineColumns<Record>;
using Field = OVDataDict;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::DelCount(),
    Engine::Parent(OvEnumerations::EL_CUSTOMER_TYPE),
    Engine::PackedFlags(
        Engine::SubLevel(), Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted()),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(isSub), MEMBER(reserved)));
// clang-format on

// Of files from version 7 on, and of those before.
constexpr Field oldFields[] = {
    {Field::text, 32, offsetof(Record, name)},
    {Field::text, 1, offsetof(Record, delCount)},
    {Field::element, OvEnumerations::EL_CUSTOMER_TYPE, offsetof(Record, parent)},
    {Field::beginFlags},
    {Field::bits, 4, offsetof(Record, subLevel)},
    {Field::flag, 1, offsetof(Record, deleted)},
    {Field::flag, 1, offsetof(Record, hidden)},
    {Field::endFlags},
    {},
};
constexpr Field oldestFields[] = {
    {Field::text, 32, offsetof(Record, name)},
    {Field::text, 1, offsetof(Record, delCount)},
    {Field::element, OvEnumerations::EL_CUSTOMER_TYPE, offsetof(Record, parent)},
    {Field::beginFlags},
    {Field::bits, 4, offsetof(Record, subLevel)},
    {Field::endFlags},
    {},
};

constexpr DataListInfo oldLayout(oldFields, sizeof(Record)),
    oldestLayout(oldestFields, sizeof(Record));

constexpr TransactionUse use = {.hideMessage = 15026,
                                .hideAction = 26,
                                .inactiveMessage = 15013,
                                .inactiveAction = 13,
                                .help = "HAP_LIST_N_TYPE_IN_NAME",
                                .hideHelp = "HAP_LIST_HIDE_INACTIVE_NAME_TYPES"};

// Whether a name in that view of the name list is of the type.
template <class IsOfType>
bool IsTypeOfNames(CAbstractEdListElement& type, NameView view, bool showMessages,
                   IsOfType isOfType) {
    constexpr int lookingThrough = 48;
    DoWorking(GetOVWinInstance(), EdListGetTot(GetNameListPtr(), view), Strings::working,
              lookingThrough, 1);
    const bool used = AnyElement<CName>(view, [&](CName& name) {
        Percent(1);
        return isOfType(name);
    });
    EndWorking();
    if (used && showMessages) OfferInsteadOfDeleting(type, use);
    return used;
}

}  // namespace

constinit const DataListInfo nameTypeInfo(layout);

template <class Derived, EdListTag* (*list)()>
const DataListInfo& NameTypeElement<Derived, list>::GetOldLayout(int version) {
    return version < 7 ? oldestLayout : oldLayout;
}

template class NameTypeElement<CCustType, GetCTypeListPtr>;
template class NameTypeElement<CVendorType, GetVTypeListPtr>;

bool CCustType::InUse(unsigned char showMessages) {
    return IsTypeOfNames(*this, customerView, showMessages,
                         [&](const CName& name) { return name.GetCustType() == *this; });
}

bool CVendorType::InUse(unsigned char showMessages) {
    return IsTypeOfNames(*this, vendorView, showMessages,
                         [&](const CName& name) { return name.GetVendType() == *this; });
}

constinit const ListDescription cTypeList{
    .type = OvEnumerations::EL_CUSTOMER_TYPE,
    .name = "CustomerTypes",
    .table = "customer_types",
    .id = 7,
    .rowSize = sizeof(NTypeRow),
    .nameLength = 31,
    .records = 15,
    .layout = &nameTypeInfo,
    .orders = {.view = CTypeViewCompare, .name = CTypeCompare, .qualified = QualifiedCTypeCompare},
    .procedure = NTypeProc,
};

constinit const ListDescription vTypeList{
    .type = OvEnumerations::EL_VENDOR_TYPE,
    .name = "VendorTypes",
    .table = "vendor_types",
    .id = 10,
    .rowSize = sizeof(NTypeRow),
    .nameLength = 31,
    .records = 15,
    .layout = &nameTypeInfo,
    .orders = {.view = VTypeViewCompare, .name = VTypeCompare, .qualified = QualifiedVTypeCompare},
    .procedure = NTypeProc,
};
