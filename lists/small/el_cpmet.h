// Payment methods: how customers pay. Each has a name and a type, by which deposits are grouped.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/cardgate/payment_method_type.h"

struct PayMethType {
    char name[32] = {};
    std::int16_t delCount = 0;
    std::uint8_t reserved[2] = {};
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reservedToo = 0;
    std::int32_t modTimeStamp = 0;
    OvEnumerations::PayMethTypeType type = OvEnumerations::PAYMETH_CASH;
    std::int32_t transactionCount = 0;
};
static_assert(sizeof(PayMethType) == 56 && offsetof(PayMethType, type) == 48);

struct PayMethRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t type;
    std::int32_t reserved;
};
static_assert(sizeof(PayMethRow) == 72);

// The objects of the edit form.
namespace PayMethForm {
enum Object : short {
    nameField = 10301,
    inactiveBox = 10302,
    typeField = 10303,
};
}

class CPayMeth : public SmallListElement<CPayMeth, PayMethType, PayMethRow, GetPayMethListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static const DataListInfo oldLayout;
    static constexpr int updateVersion = 394;
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pPayMeth != 0";
    static ElfListSubformHandler* NewSearchHandler();
    static bool MendOldRecord(int version, Record& record);

    LIST_FIELD(Type, type, PayMethTypeBinder, AnyValue);
    LISTENERS_ALSO_NAMED(Type, PayMethType);

    std::vector<FormBinding> GetBindings() override {
        return {{PayMethForm::nameField, ListNameBinder()},
                {PayMethForm::typeField, PayMethTypeBinder()},
                {PayMethForm::inactiveBox, IsHiddenBinder()}};
    }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<OvEnumerations::PayMethTypeType>(type));
    }
    bool InUse(unsigned char showMessages) override;

  protected:
    void DumpFields(ElementDump& dump) const override { dump.Tag("Type", GetType()); }
};

inline constexpr ListOrder PayMethViewCompare = CompareByName;
inline constexpr ListOrder PayMethCompare = CompareByName;
ListProcedure PayMethProc;

using RefCountedPayMethType = RefCountedRecord<PayMethType>;
extern template class RefCountedRecord<PayMethType>;
extern template class ListElement<CPayMeth, PayMethType, PayMethRow, GetPayMethListPtr>;
extern template class SmallListElement<CPayMeth, PayMethType, PayMethRow, GetPayMethListPtr>;
