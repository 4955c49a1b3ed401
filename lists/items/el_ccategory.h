// Item categories: the headings under which items are filed. A category can be part of another. The
// first one of a company is its default category, for the items that have no other.
#pragma once

#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/items/el_ccategory_codes.h"
#include "lists/items/el_ccategory_record.h"

// The objects of the edit form.
namespace CategoryForm {
enum Object : short { isSubBox = 4005, parentField = 4007, nameField = 10301 };
}

class CCategory : public TreeElement<
                      SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>> {
  public:
    explicit CCategory(FeatureType feature = featurePlain) : TreeElement(feature) {}
    CCategory(int recNum, FeatureType feature) : CCategory(recNum, nullptr, feature) {}
    // The default category can be named before it is made.
    CCategory(int recNum, EDLConfirm* confirm, FeatureType feature);

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = CategoryForm::isSubBox,
                                   .parentField = CategoryForm::parentField,
                                   .tooDeepWarning = 156,
                                   .tooDeep = CategoryResult::tooDeep,
                                   .parentIsBelow = CategoryResult::parentIsBelow};
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pCategory != 0";

    static constexpr int GetDefaultCategoryId() { return 1; }
    // Makes it in a company that has no categories yet, unless the feature is switched off.
    static ResultCode CreateDefaultCategory();
    // The limit of the list; 0, none, for any one element.
    static int GetMaxNumOfRecs(const CAbstractEdListElement* element);
    bool IsSpecialRecord() const override { return GetRecNum() == GetDefaultCategoryId(); }

    ResultCode ValidateName(const char* name) override;
    ResultCode SetName(const char* name, CBFunctor0 sender = {}) override;
    ResultCode SetNameNoValidate(const char* name, CBFunctor0 sender = {});

    FIELD_PLACE(Description, description);
    // Also copied into the buffer, if there is one.
    virtual const char (&GetDescription(char (*buffer)[256] = nullptr) const)[256];
    virtual const char (&GetListDescription() const)[256] { return Read(placeOfDescription); }
    // Null leaves it as it is.
    virtual ResultCode SetDescription(const char* text, CBFunctor0 sender = {});
    FIELD_VALIDATOR(Description, FitsOr<CategoryResult::descriptionTooLong>);
    FIELD_LISTENERS(Description);
    BinderOf<const char (&)[256]>* DescriptionBinder() const;

    LIST_PARENT_WITH_OWN_RULE(IsSubCategory, IsSubCategoryBinder);
    bool HasAParent() const { return ReadRecNum(placeOfParent) != 0; }
    bool CanElementHaveSubs(long&) const override { return !IsSpecialRecord(); }
    virtual bool CanAddThisCategory(const CAbstractEdListElement& element) const {
        return element.GetSubLevel() == 0;
    }
    short GetMaxSubLevel() const override { return GetMaxAllowedSubCategoryLevelsFromDCE(); }
    static short GetMaxAllowedSubCategoryLevelsFromDCE();
    // Also of a category that lies deeper than the company allows by now.
    const CAbstractEdListElement* UseAbstractParent() const override;

    // Whether an item is filed under it. That matters only to who deletes the category, and sets
    // the flag: one that has items may move.
    bool InUse(unsigned char forDeleting) override;

  protected:
    void DumpPlace(ElementDump&) const override {}
};

struct CategoryType : CategoryFields {
    using Plain = CategoryFields;
    CCategory parent;
};
using RefCountedCategoryType = RefCountedRecord<CategoryType>;

inline constexpr ListOrder CategoriesViewCompare = CompareInTreeByName;
inline constexpr ListOrder CategoriesCompare = CompareByName;
inline constexpr ListOrder QualifiedCategoriesCompare = CompareInTreeByName;
ListProcedure CategoryProc;

extern template class RefCountedRecord<CategoryType>;
extern template class ListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
extern template class SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
extern template class TreeElement<
    SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>>;
