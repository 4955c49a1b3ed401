// Shipping methods: the ways goods travel to a customer. Invoices name one of them, and users know
// the list as "Ship Via".
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/rollbook/list_record.h"

struct ShipFields {
    char name[16] = {};
    std::uint8_t deleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    // Fills bytes 22 and 23, so that timeStamp starts at 24, a multiple of 4, without hidden
    // padding.
    std::uint8_t reservedToo[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct ShipType : ListRecord<ShipType, ShipFields, GetShipListPtr> {
    using ListRecord::ListRecord;
    CAttributeContainer attributes;
};
// The fields take 16 + 1 + 1 + 2 + 1 + 1 + 2 + 3 * 4 = 36 bytes, so attributes follows them
// directly. A field added or resized without adjusting these numbers stops the build.
static_assert(sizeof(ShipType) == 120 && offsetof(ShipType, attributes) == 36);

struct ShipRow {
    EdListItemHdrTag header;
    char name[16];
};

// The objects of the edit form.
namespace ShipForm {
enum Object : short {
    nameField = 1681,
    inactiveBox = 1682,
};
}

// Adds to SmallListElement the constants and tables its templates are given for this list, and its
// own test for use; the rest of its behaviour is inherited.
class CShip : public SmallListElement<CShip, ShipType, ShipRow, GetShipListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static const DataListInfo oldLayout;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 256;
    static const NamedIn<MasterType> inMaster;
    static constexpr char holderCheck[] = "m_pShip != 0";
    static ElfListSubformHandler* NewSearchHandler();

    bool InUse(unsigned char showMessages) override;
};

// A plain order by name, which shipList uses for both its view and its qualified order.
inline constexpr ListOrder ShipCompare = CompareByName;
ListProcedure ShipProc;

using RefCountedShipType = RefCountedRecord<ShipType>;
// Keeps files that include this header from building their own copies; el_cship.cpp holds the
// instances.
extern template class RefCountedRecord<ShipType>;
extern template class ListElement<CShip, ShipType, ShipRow, GetShipListPtr>;
extern template class SmallListElement<CShip, ShipType, ShipRow, GetShipListPtr>;
