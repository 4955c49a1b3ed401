// Names: the customers, vendors, employees and others that a business deals with. This is what the
// other lists and the transactions ask of a name; a name has no edit form yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"
#include "platform/basekit/baltype.h"

DECLARE_ELEMENT_CLASS(CClass);
DECLARE_ELEMENT_CLASS(CCurrency);
DECLARE_ELEMENT_CLASS(CCustType);
DECLARE_ELEMENT_CLASS(CSalesRep);
DECLARE_ELEMENT_CLASS(CSalesTaxCode);
DECLARE_ELEMENT_CLASS(CTerm);
DECLARE_ELEMENT_CLASS(CVendorType);

namespace OvEnumerations {
enum NameTypeType : std::int32_t {
    NAME_CUSTOMER = 0,
    NAME_VENDOR = 1,
    NAME_EMPLOYEE = 2,
    NAME_OTHER = 3,
    NAME_NONE = 255,
};
}  // namespace OvEnumerations

struct NameType {
    char name[42] = {};
    std::int16_t delCount = 0;
    OvEnumerations::NameTypeType type = OvEnumerations::NAME_CUSTOMER;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    // Record numbers in other lists.
    std::int32_t customerType = 0;
    std::int32_t vendorType = 0;
    std::int32_t terms = 0;
    std::int32_t nameClass = 0;
    std::int32_t salesTaxCode = 0;
    std::int32_t salesRep = 0;
    std::int32_t currency = 0;
    std::int32_t transactionCount = 0;

    // What the name owes or is owed: in its own currency, and in that of the company.
    BalType endingBal;
    BalType endingBalHome;
    std::uint8_t internalFieldsUpdated = 0;
};

struct NameRow {
    EdListItemHdrTag header;
    char name[42];
    std::int32_t type;
    std::int32_t customerType;
    std::int32_t vendorType;
    std::int32_t terms;
    std::int32_t nameClass;
    std::int32_t salesTaxCode;
    std::int32_t salesRep;
    std::int32_t currency;
    BalType endingBal;
    BalType endingBalHome;
};
static_assert(sizeof(NameRow) <= 752);

class CName : public WindowlessElement<CName, NameType, NameRow, GetNameListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pName != 0";

    // NAME_NONE for an element that can't stand for a record.
    OvEnumerations::NameTypeType GetType() const;
    ResultCode SetType(OvEnumerations::NameTypeType type);
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<OvEnumerations::NameTypeType>(type));
    }
    // View 0 shows all names, the next ones each a type, and those after them several types.
    short GetView() const override { return static_cast<short>(GetType() + 1); }
    bool CompareView(short view) const override;
    void SetTypeFromView(short view) override;

    LIST_REFERENCE(CustType, CCustType, customerType, CustomerTypeBinder, AnyValue);
    LIST_REFERENCE(VendType, CVendorType, vendorType, VendorTypeBinder, AnyValue);
    LIST_REFERENCE(Terms, CTerm, terms, TermsBinder, AnyValue);
    LIST_REFERENCE(Class, CClass, nameClass, ClassBinder, AnyValue);
    FIELD_ALSO_NAMED(Class, ClassField);
    LIST_REFERENCE(SalesTaxCode, CSalesTaxCode, salesTaxCode, SalesTaxCodeBinder, AnyValue);
    LIST_REFERENCE(Rep, CSalesRep, salesRep, SalesRepBinder, AnyValue);
    LIST_REFERENCE(Currency, CCurrency, currency, CurrencyBinder, AnyValue);

    // In the name's currency, and in that of the company.
    FIELD_PLACE(EndingBal, endingBal, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBal);
    FIELD_PLACE(EndingBalHome, endingBalHome, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBalHome);
    // Adds to both balances; the caller writes the name. Balances follow from the transactions by
    // themselves.
    void InternalSetDeltaEndingBal(const BalType& home, const BalType& own);

    // The sales rep that stands for the name, copied into `rep` when it is given. Customers have
    // none.
    bool FindAssociatedSalesRep(CSalesRep* rep) const;

    bool InUse(unsigned char showMessages) override;
    void ElementWritten(bool isNew, void* editState) override;
};

// Whether a name of the type belongs to the type that a view asks for, which can stand for several.
bool DoNameTypesMatch(short type, short asked);

inline constexpr ListOrder NameCompare = CompareByName;
inline constexpr ListOrder NameNameCompare = CompareByName;
inline constexpr ListOrder QualifiedNameCompare = CompareByName;
ListProcedure NameProc;

extern template class RefCountedRecord<NameType>;
extern template class ListElement<CName, NameType, NameRow, GetNameListPtr>;
extern template class WindowlessElement<CName, NameType, NameRow, GetNameListPtr>;
