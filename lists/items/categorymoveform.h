// The dialog in which a person chooses another category for an item. It writes nothing: who shows
// it asks afterwards whether the choice was saved, and files the item.
#pragma once

#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "platform/toolbench/advisor_site.h"

class RowcellarCategoriesEditListElement;

class CategoryMoveFormDialog {
  public:
    enum Object : short { saveButton = 62, categoryField = 1097, descriptionLabel = 32034 };

    explicit CategoryMoveFormDialog(CItem item) : m_item(item) {}
    CategoryMoveFormDialog(const CategoryMoveFormDialog&) = default;
    CategoryMoveFormDialog& operator=(const CategoryMoveFormDialog&) = default;
    virtual ~CategoryMoveFormDialog() = default;

    // The button that closed it; 0 while the feature is switched off.
    short ShowDialog();
    bool IsFormDataSaved() const { return m_saveResult == clickSaveAndClose; }
    const CCategory& GetCategory() const { return m_category; }
    static bool IsWindowAlreadyShowing();
    void TrackUserAction(Util::TString parameters);

    virtual ResultCode ValidateCategoryFilter(const CCategory&) { return Result::ok; }
    virtual const CCategory& GetCategoryFilter() const { return m_category; }
    virtual ResultCode SetCategoryFilter(const CCategory& category, CBFunctor0 sender = {});
    BinderOf<const CCategory&>* CategoryFilterBinder() const;

    // The form's reference value is the dialog.
    static std::int64_t FormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                 short objectId, std::int64_t lData1, std::int64_t lData2);
    bool OnCreate(FormWinTag* form, std::int64_t);
    FormClickReturnType OnObjClick(short object);
    void OnDataChanged(short object);
    FormClickReturnType OnValidate() { return clickStay; }
    FormClickReturnType HandleSave();
    void HandleCancel() {}
    // Both only succeed: the choice is the caller's to store.
    Util::Status SaveCategory(const CategoryType* category);
    Util::Status CopyData(RowcellarCategoriesEditListElement& row, const CategoryType* category);

  private:
    FormClickReturnType m_saveResult = clickGoOn;
    CItem m_item;
    FormWinTag* m_form = nullptr;
    CSimpleAdvisorSite m_listeners;
    CCategory m_category;
};
