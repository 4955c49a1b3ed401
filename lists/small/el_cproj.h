// Classes: how a business groups what it earns and spends, by department, property or otherwise. A
// class can be part of another.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/tree_list.h"

struct ClassType;

struct ClassRow {
    EdListItemHdrTag header;
    char name[32];
};
static_assert(sizeof(ClassRow) == 64);

// Whether the window of the class list can be searched.
bool IsSearchInDCEEnabled();

// The objects of the edit form.
namespace ClassForm {
enum Object : short {
    nameField = 401,
    isSubBox = 402,
    parentField = 403,
    inactiveBox = 404,
};
}

class CClass : public TreeElement<SmallListElement<CClass, ClassType, ClassRow, GetProjListPtr>> {
  public:
    using TreeElement::TreeElement;

    static const SmallListInfo info;
    static constexpr bool onlyOldMarkDeletes = true, announcesFormFirst = true;
    static constexpr TreeInfo tree{.subField = ClassForm::isSubBox,
                                   .parentField = ClassForm::parentField,
                                   .tooDeepWarning = 154,
                                   .tooDeep = static_cast<ResultCode>(0x80040B30),
                                   .parentIsBelow = static_cast<ResultCode>(0x80040B31),
                                   .noSuchParent = 58,
                                   .parentIsBelowText = 86,
                                   .moveTooDeepWarning = 92,
                                   .merges = true};
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 0x80;
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pClass != 0";
    static const DataListInfo& GetOldLayout(int version);
    static ElfListSubformHandler* NewSearchHandler();

    LIST_PARENT(IsSubProj, IsSubProjectBinder);
    // The form's fields for the class above, after a change of the box beside them or at the start.
    void SetProjSub(FormWinTag* form, bool userChanged) { SetSubFields(form, userChanged); }

    std::vector<FormBinding> GetBindings() override;
    bool IsOkDuplicate() override { return false; }
    bool InUse(unsigned char showMessages) override;
    bool Merge(CAbstractEdListElement& target) override;

    unsigned char GetWasImported() const;
    ResultCode SetWasImported(unsigned char imported);
    // Whether the list has at least one active class.
    static bool IsThereAnActiveElement();

  protected:
    void DumpFields(ElementDump& dump) const override;
};

struct ClassFields {
    char name[32] = {};
    std::int16_t subLevel = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t wasImported = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t isSub = 0;  // never stored: whether there is a parent
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::int16_t reservedToo = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct ClassType : ClassFields {
    using Plain = ClassFields;
    CClass parent;
    CAttributeContainer attributes;
};

inline constexpr ListOrder ProjViewCompare = CompareInTreeByName;
inline constexpr ListOrder ProjCompare = CompareByName;
inline constexpr ListOrder QualifiedProjCompare = CompareInTreeByName;
ListProcedure ClassProc;

using RefCountedClassType = RefCountedRecord<ClassType>;
extern template class RefCountedRecord<ClassType>;
extern template class ListElement<CClass, ClassType, ClassRow, GetProjListPtr>;
extern template class SmallListElement<CClass, ClassType, ClassRow, GetProjListPtr>;
extern template class TreeElement<SmallListElement<CClass, ClassType, ClassRow, GetProjListPtr>>;
