// Item categories: the headings under which items are filed. A category can be part of another. The
// first one of a company is its default category, for the items that have no other.
#pragma once

#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/items/el_ccategory_codes.h"
#include "lists/items/el_ccategory_record.h"
#include "platform/rollbook/element_options.h"

namespace OvEnumerations {
enum SpecialActionType : std::int32_t;
}

// The objects of the edit form.
namespace CategoryForm {
enum Object : short {
    parentField = 4005,
    parentLabel = 4007,
    nameLabel = 10301,
    inactiveBox = 10302,
    nameField = 32033,
    descriptionField = 32034,
    isSubBox = 32035,
};
}

// While a category's form is open, it hears that categories are switched off.
class CPrefsChangedHandlerForCategory : public CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit CPrefsChangedHandlerForCategory(FormWinTag* form) : m_form(form) {}
    void OnNotify(const CNotifyDataPrefsChanged* pNotifyData) override;

    FormWinTag* const m_form;
};

class CCategory : public TreeElement<
                      SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>>,
                  public MayStayNamed,
                  public KnowsItsPlace {
  public:
    explicit CCategory(FeatureType feature = featurePlain) : TreeElement(feature) {}
    CCategory(int recNum, FeatureType feature) : CCategory(recNum, nullptr, feature) {}
    // The default category can be named before it is made.
    CCategory(int recNum, EDLConfirm* confirm, FeatureType feature);

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = CategoryForm::isSubBox,
                                   .parentField = CategoryForm::parentField,
                                   .tooDeepWarning = 0,
                                   .tooDeep = CategoryResult::tooDeep,
                                   .parentIsBelow = CategoryResult::parentIsBelow};
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pCategory != 0";

    static constexpr int GetDefaultCategoryId() { return 1; }
    // Makes it in a company that has no categories yet, unless the feature is switched off.
    static ResultCode CreateDefaultCategory();
    enum FindSpecialCategoryReturnCode {
        noSpecialCategory,
        specialCategoryFound,
        specialCategoryMade
    };
    // Binds this element to the default category, which can be made only in an empty list.
    FindSpecialCategoryReturnCode FindSpecial(OvEnumerations::SpecialActionType action);
    // True when the default category is missing: categories are then switched off for the company.
    static bool VerifyMandatoryCategoriesExist(unsigned char create);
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
    bool CanAddThisItem(const CAbstractEdListElement& parent) override;
    short GetMaxSubLevel() const override { return GetMaxAllowedSubCategoryLevelsFromDCE(); }
    static short GetMaxAllowedSubCategoryLevelsFromDCE();
    short GetDeepestLevel() const override { return EdListItemHdrTag::subLevel; }
    // Also of a category that lies deeper than the company allows by now.
    const CAbstractEdListElement* UseAbstractParent() const override;

    // Whether an item is filed under it. That matters only to who deletes the category, and sets
    // the flag: one that has items may move.
    bool InUse(unsigned char forDeleting) override;
    bool IsOKToDelete() override { return !IsSpecialRecord(); }
    // The default category stays active.
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    // Whether a price rule keeps the categories that it names from being deleted.
    static bool AreKeptByPriceRules();
    bool MayStayNamedIn(const EdListTag& list) const override;

    // Makes the default category before the company's first one, which would take its place.
    ResultCode PreLockValidate(FormWinTag* form, void* editState) override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    void FinishSeparateEdit(FormWinTag* form, bool wasNew, void* editState) override;
    // Shows the list's own refusals at once, and leaves `text` alone for them.
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    // Each of the two is a CategoryText, or the address of a ready text.
    virtual void DisplayErrorMessage(std::int64_t title, std::int64_t message);
    void TrackUserAction(Util::TString parameters);

    std::vector<FormBinding> GetBindings() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    bool OnGetHintText(char* buffer, short object) override;
    // The element owns the handler from now on.
    void SetPrefHandler(CPrefsChangedHandlerForCategory* prefHandler);
    void RemovePrefHandler() { m_prefHandler.reset(); }
    void Cleanup() override;

  protected:
    void DumpPlace(ElementDump&) const override {}

  private:
    FindSpecialCategoryReturnCode CreateSpecialCategory(int);
    ResultCode ValidatePlace();

    // A copy of the element has no form, and so starts without one.
    struct PrefHandler : std::unique_ptr<CPrefsChangedHandlerForCategory> {
        PrefHandler() = default;
        PrefHandler(const PrefHandler&) : unique_ptr() {}
        PrefHandler& operator=(const PrefHandler&) { return *this; }
    } m_prefHandler;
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
// Whether a move, or a change of level, is allowed. `target` is the category behind which the moved
// one comes to stand.
bool CategoryValidMove(const CCategory* category, const CCategory* target, const CCategory* parent);
bool CategoryValidateSubLevel(short view, const CCategory* category, const CCategory* parent,
                              short level);
// Sends the usage event of categories.
void TrackCategoryAction(const char* accessPoint, const Util::TString& parameters);

extern template class RefCountedRecord<CategoryType>;
extern template class ListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
extern template class SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
extern template class TreeElement<
    SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>>;
