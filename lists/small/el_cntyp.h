// Customer types and vendor types: two lists of the same make by which a business groups the people
// it deals with. A type can be part of another.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/tree_list.h"

struct NTypeFields {
    char name[32] = {};
    std::int16_t delCount = 0;
    std::int16_t subLevel = 0;
    std::uint8_t deleted = 0;
    std::uint8_t isSub = 0;  // never stored: whether there is a parent
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::int32_t reserved = 0;
};

// `Element` is the list's own class.
template <class Element>
struct NTypeRecord : NTypeFields {
    using Plain = NTypeFields;
    Element parent;
};

struct NTypeRow {
    EdListItemHdrTag header;
    char name[32];
};
static_assert(sizeof(NTypeRow) == 64);

// The objects of the edit form.
namespace NameTypeForm {
enum Object : short {
    nameField = 1701,
    isSubBox = 1702,
    parentField = 1703,
    inactiveBox = 1704,
};
}

// What both classes do alike.
template <class Derived, EdListTag* (*list)()>
class NameTypeElement
    : public TreeElement<SmallListElement<Derived, NTypeRecord<Derived>, NTypeRow, list>> {
  public:
    using Base = TreeElement<SmallListElement<Derived, NTypeRecord<Derived>, NTypeRow, list>>;
    using Base::Base;

    static constexpr TreeInfo tree{.subField = NameTypeForm::isSubBox,
                                   .parentField = NameTypeForm::parentField,
                                   .tooDeepWarning = 157,
                                   .noSuchParent = 60};
    static constexpr int updateVersion = 226;
    static constexpr bool onlyOldMarkDeletes = true, announcesFormFirst = true;
    void SetNTypeSub(FormWinTag* form, bool followsParent) {
        this->SetSubFields(form, followsParent);
    }
    static const DataListInfo& GetOldLayout(int version);
    static ElfListSubformHandler* NewSearchHandler() {
        return new AcctListSearchSubformHandler(list()->m_type);
    }

    std::vector<FormBinding> GetBindings() override {
        Derived& self = static_cast<Derived&>(*this);
        return {{NameTypeForm::nameField, self.ListNameBinder()},
                {NameTypeForm::isSubBox, self.IsSubNameTypeBinder()},
                {NameTypeForm::parentField, self.ParentBinder()},
                {NameTypeForm::inactiveBox, self.IsHiddenBinder()}};
    }
};

class CCustType : public NameTypeElement<CCustType, GetCTypeListPtr> {
  public:
    using NameTypeElement::NameTypeElement;
    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pCustType != 0";

    LIST_PARENT(IsSubCust, IsSubNameTypeBinder);
    bool InUse(unsigned char showMessages) override;
};

class CVendorType : public NameTypeElement<CVendorType, GetVTypeListPtr> {
  public:
    using NameTypeElement::NameTypeElement;
    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pVendorType != 0";

    LIST_PARENT(IsSubVendor, IsSubNameTypeBinder);
    LISTENERS_ALSO_NAMED(IsSubVendor, IsSubVend);
    bool InUse(unsigned char showMessages) override;
};

// The record as the layout table and the callers of NTypeProc see it. Both lists have their members
// at the same places, and a parent counts only by its record number.
using NTypeType = NTypeRecord<CCustType>;
static_assert(sizeof(NTypeType) == sizeof(NTypeRecord<CVendorType>));

using RefCountedCTypeType = RefCountedRecord<NTypeRecord<CCustType>>;
extern template class RefCountedRecord<NTypeRecord<CCustType>>;
extern template class ListElement<CCustType, NTypeRecord<CCustType>, NTypeRow, GetCTypeListPtr>;
extern template class SmallListElement<CCustType, NTypeRecord<CCustType>, NTypeRow,
                                       GetCTypeListPtr>;
extern template class TreeElement<
    SmallListElement<CCustType, NTypeRecord<CCustType>, NTypeRow, GetCTypeListPtr>>;

inline constexpr ListOrder CTypeViewCompare = CompareInTreeByName;
inline constexpr ListOrder CTypeCompare = CompareByName;
inline constexpr ListOrder QualifiedCTypeCompare = CompareInTreeByName;
ListProcedure NTypeProc;

inline constexpr ListOrder VTypeViewCompare = CompareInTreeByName;
inline constexpr ListOrder VTypeCompare = CompareByName;
inline constexpr ListOrder QualifiedVTypeCompare = CompareInTreeByName;

using RefCountedVTypeType = RefCountedRecord<NTypeRecord<CVendorType>>;
extern template class RefCountedRecord<NTypeRecord<CVendorType>>;
extern template class ListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow, GetVTypeListPtr>;
extern template class SmallListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow,
                                       GetVTypeListPtr>;
extern template class TreeElement<
    SmallListElement<CVendorType, NTypeRecord<CVendorType>, NTypeRow, GetVTypeListPtr>>;
