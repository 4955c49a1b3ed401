#include "lists/items/categorymoveform.h"

#include <algorithm>

#include "lists/items/category_trace.h"
#include "platform/basekit/resource_manager.h"

namespace {

Util::Status Succeed(const char* function) {
    const CategoryTrace trace(function);
    const Util::Status status;
    Util::LocalOps::ReportStatus(status);
    return status;
}

}  // namespace

short CategoryMoveFormDialog::ShowDialog() {
    constexpr short formId = 32037;
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!preferences || !preferences->IsItemCategorisationFeatureEnabled()) return 0;
    const CategoryTrace trace("CategoryMoveFormDialog::ShowDialog");
    m_saveResult = clickGoOn;
    SetCategoryFilter(m_item.GetCategory());
    FormWinTag* active = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    short button = 0;
    FormWinCreate(GetOVListsInstance(), formId, FormProc, this, 0, active, 0, 0, this, true,
                  &button, {{categoryField, CategoryFilterBinder()}});
    m_form = nullptr;
    return button;
}

bool CategoryMoveFormDialog::IsWindowAlreadyShowing() {
    return std::ranges::any_of(FormWinGetOpen(), [](const FormWinTag* form) {
        return form->title == "Move to different category";
    });
}

void CategoryMoveFormDialog::TrackUserAction(Util::TString parameters) {
    TrackCategoryAction("MOVE_CATEGORY", parameters);
}

ResultCode CategoryMoveFormDialog::SetCategoryFilter(const CCategory& category, CBFunctor0 sender) {
    const ResultCode verdict = ValidateCategoryFilter(category);
    if (Result::Failed(verdict)) return verdict;
    m_category.SetRecNum(category.GetRecNum());
    m_listeners.AdviseAllExcept(sender);
    return verdict;
}

BinderOf<const CCategory&>* CategoryMoveFormDialog::CategoryFilterBinder() const {
    return MakeBinder(this, &CategoryMoveFormDialog::SetCategoryFilter,
                      &CategoryMoveFormDialog::GetCategoryFilter,
                      &CategoryMoveFormDialog::ValidateCategoryFilter);
}

std::int64_t CategoryMoveFormDialog::FormProc(FormWinTag* form, FormEventType event, FormObjTag*,
                                              short objectId, std::int64_t lData1, std::int64_t) {
    auto* dialog = static_cast<CategoryMoveFormDialog*>(FormWinGetRefCon(form));
    if (!dialog) return 0;
    switch (event) {
        case formCreated:
            dialog->OnCreate(form, lData1);
            return 0;
        case formReady:
            FormMgrSetColors(form, GetTeskColor(0, colorDialogField), GetTeskColor(0, colorDialog));
            dialog->OnDataChanged(categoryField);
            return 0;
        case formDataChanged:
            dialog->OnDataChanged(objectId);
            return 0;
        case formClicked:
            return dialog->OnObjClick(objectId);
        default:
            return 0;
    }
}

bool CategoryMoveFormDialog::OnCreate(FormWinTag* form, std::int64_t) {
    m_form = form;
    return true;
}

FormClickReturnType CategoryMoveFormDialog::OnObjClick(short object) {
    return m_saveResult = object == saveButton ? HandleSave() : clickGoOn;
}

void CategoryMoveFormDialog::OnDataChanged(short object) {
    if (m_form && object == categoryField && m_category.IsValid()) {
        FormWinSetObjTitle(m_form, descriptionLabel, m_category.GetDescription());
    }
}

FormClickReturnType CategoryMoveFormDialog::HandleSave() {
    const CategoryTrace trace("CategoryMoveFormDialog::HandleSave");
    return clickSaveAndClose;
}

Util::Status CategoryMoveFormDialog::SaveCategory(const CategoryType*) {
    return Succeed("CategoryMoveFormDialog::SaveCategory");
}

Util::Status CategoryMoveFormDialog::CopyData(RowcellarCategoriesEditListElement&,
                                              const CategoryType*) {
    return Succeed("CategoryMoveFormDialog::CopyData");
}
