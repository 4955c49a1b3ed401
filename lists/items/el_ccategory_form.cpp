// How a category is edited and saved: the rules, what a person is told about them, the form, and
// the usage events.
#include "frame/user_action.h"
#include "lists/items/el_ccategory.h"
#include "platform/eventtally/functions.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/kill_switch.h"

using namespace CategoryForm;

namespace {

std::string Said(bool yes) { return yes ? "true" : "false"; }

void LogRefusal(const std::string& line) {
    Util::Ops::MessageFunctor(Util::Ops::warning, Util::Ops::featureEvent,
                              "INV_ENHANCEMENTS:: " + line);
}

// Another category of that name, wherever it lies; 0 when there is none.
int FindNamesake(const CCategory& category) {
    ListCache* cache = category.GetList()->GetCache();
    if (!cache) return 0;
    const std::string key = CategoriesCompare.GetKey(category);
    for (const int recNum : cache->GetSorted(CategoriesCompare).Find(key)) {
        if (recNum != category.GetRecNum()) return recNum;
    }
    return 0;
}

// A save is finished before its transaction ends, and is a success only if that isn't rolled back.
class SavedEvent final : public AppMsg {
  public:
    SavedEvent(int recNum, std::string parameters)
        : m_recNum(recNum), m_change(GetChange()), m_parameters(std::move(parameters)) {}

    void ProcessMsg() override {
        if (GetChange() >= m_change) CCategory().TrackUserAction(m_parameters.c_str());
    }

  private:
    std::int64_t GetChange() const { return GetCategoryListPtr()->GetHeader(m_recNum)->change; }

    const int m_recNum;
    const std::int64_t m_change;
    const std::string m_parameters;
};

constexpr struct {
    ResultCode code;
    CategoryText::Entry message;
    Object focus;
    CategoryText::Entry title = CategoryText::warningTitle;
} refusals[] = {
    {ListResult::nameEmpty, CategoryText::nameEmpty, nameLabel, CategoryText::nameEmptyTitle},
    {ListResult::nameExists, CategoryText::nameExists, nameLabel, CategoryText::nameExistsTitle},
    {CategoryResult::parentIsBelow, CategoryText::parentIsBelow, parentLabel},
    {CategoryResult::defaultIsSub, CategoryText::cannotMove, parentField},
    {CategoryResult::movedWhileInUse, CategoryText::cannotMove, parentField},
    {CategoryResult::tooDeep, CategoryText::tooDeep, parentField},
    {CategoryResult::defaultChanged, CategoryText::defaultStays, nameLabel},
    {CategoryResult::defaultIsParent, CategoryText::defaultIsParent, parentField},
};

}  // namespace

ResultCode CCategory::Validate(FormWinTag* form, void*) {
    const ResultCode result = SetDataBeforeValidate();
    if (const ResultCode basic = SmallList::CheckNameAndRoom(*this); Result::Failed(basic)) {
        return basic;
    }
    if (const int recNum = FindNamesake(*this)) {
        const CCategory namesake(recNum, featurePlain);
        return ELCheckDuplicateOrPendingDelete(this, &namesake, form);
    }
    ResultCode refusal = SmallList::AskToSave(*this, nullptr);
    if (!Result::Failed(refusal)) refusal = ValidatePlace();
    return Result::Failed(refusal) ? refusal : result;
}

ResultCode CCategory::ValidatePlace() {
    if (GetIsSub() && GetParent().IsSpecialRecord()) return CategoryResult::defaultIsParent;
    if (IsSpecialRecord()) return CategoryResult::defaultChanged;
    // The box and the parent count only together.
    if (!GetIsSub() || GetParent().IsNotValid()) {
        return GetIsSub() || HasAParent() ? SetParent(CCategory(0, featurePlain)) : Result::ok;
    }
    const CCategory& parent = GetParent();
    const short level = parent.GetSubLevel();
    const bool isBelow = parent == *this || parent.IsDescendant(*this);
    // Its own parts would make it too deep as well, which is not what is wrong with the choice.
    if (isBelow && level < GetMaxSubLevel()) return CategoryResult::parentIsBelow;
    if (!IsSubLevelTooDeep(static_cast<short>(level + 1))) return Result::ok;
    LogRefusal(std::string("Selected parent - ") + GetName() +
               " is already having max sublevels - " + std::to_string(level) + ".");
    TrackUserAction("IsMaxSubCategoryError=true");
    return CategoryResult::tooDeep;
}

bool CCategory::CanAddThisItem(const CAbstractEdListElement& parent) {
    if (!IsSubLevelTooDeep(static_cast<short>(parent.GetSubLevel() + 1))) return true;
    EdListHandleReturn(CategoryResult::tooDeep, this, nullptr);
    return false;
}

ResultCode CCategory::ValidateIsHidden(unsigned char hidden) {
    return hidden && IsSpecialRecord() ? CategoryResult::defaultChanged
                                       : TreeElement::ValidateIsHidden(hidden);
}

void CCategory::FinishSeparateEdit(FormWinTag* form, bool wasNew, void* editState) {
    TreeElement::FinishSeparateEdit(form, wasNew, editState);
    if (!form && !IsSeparateEditMode()) return;
    const std::string kind = wasNew || IsNew() ? "IsAddCategorySuccess" : "IsEditCategorySuccess";
    const std::string parameters = kind + "=true,IsSubCategory=" + Said(GetIsSub()) +
                                   ",CategoryLevel=" + std::to_string(GetSubLevel());
    new SavedEvent(GetRecNum(), parameters);
}

bool CCategory::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                        short& focusObject) {
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject)) {
        return true;
    }
    for (const auto& refusal : refusals) {
        if (refusal.code != code) continue;
        const std::string name = GetName();
        if (code == ListResult::nameExists)
            LogRefusal("Category name - " + name + " already exists.");
        const std::string message =
            Text(CategoryText::list, refusal.message,
                 code == CategoryResult::tooDeep ? std::to_string(GetMaxSubLevel() + 1) : name);
        // Who serves others passes it on.
        if (IsServerMode(true)) {
            StoreText(text, resultTextSize, message.c_str());
        } else {
            DisplayErrorMessage(refusal.title, ListData(message.c_str()));
        }
        focusObject = refusal.focus;
        return true;
    }
    constexpr short listIsFull = 84;
    return GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text);
}

void CCategory::DisplayErrorMessage(std::int64_t title, std::int64_t message) {
    const auto textOf = [](std::int64_t value) -> std::string {
        if (!std::in_range<short>(value)) return ListData::Pointer<const char>(value);
        return Text(CategoryText::list, static_cast<short>(value));
    };
    OVWarnMsgWithHelpO(textOf(title).c_str(), textOf(message).c_str(), "");
}

void TrackCategoryAction(const char* accessPoint, const Util::TString& parameters) {
    LogUserActionTrackingEvent(
        TrackingServiceInterface::usage, "CATEGORIES", "SAVE_CATEGORY", accessPoint,
        parameters.c_str() + (",IsAdmin=" + Said(PrefsTag::CurrentUserIsAdminUser())));
}

void CCategory::TrackUserAction(Util::TString parameters) {
    TrackCategoryAction("ADD_NEW_CATEGORY", parameters);
}

std::vector<FormBinding> CCategory::GetBindings() {
    return {{nameField, ListNameBinder()},
            {isSubBox, IsSubCategoryBinder()},
            {parentField, ParentBinder()},
            {descriptionField, DescriptionBinder()},
            {inactiveBox, IsHiddenBinder()}};
}

// A form that goes on to the next category comes here again.
void CCategory::InitializeEditForm(FormWinTag* form, short view) {
    Enable(form, !InactiveEditCheckboxNotAllowed(view), inactiveBox);
    Enable(form, GetIsSub(), parentField);
}

ResultCode CCategory::FieldDataChanged(FormWinTag* form, short field) {
    if (field == isSubBox) {
        Enable(form, GetIsSub(), parentField);
        FormWinRefreshObj(form, parentField);
    }
    return Result::ok;
}

bool CCategory::OnGetHintText(char* buffer, short object) {
    constexpr int hints = 32036, none = 0, ofDescription = 1;
    const bool hasHint = object == descriptionField;
    GetIndStringC(GetOVListsInstance(), hints, hasHint ? ofDescription : none, buffer);
    return hasHint;
}

void CCategory::SetPrefHandler(CPrefsChangedHandlerForCategory* prefHandler) {
    if (Util::Ops::Verify(prefHandler, "prefHandler != 0")) m_prefHandler.reset(prefHandler);
}

void CCategory::Cleanup() {
    RemovePrefHandler();
    TreeElement::Cleanup();
}

void CPrefsChangedHandlerForCategory::OnNotify(const CNotifyDataPrefsChanged* pNotifyData) {
    if (!Util::Ops::Verify(pNotifyData, "pNotifyData")) return;
    const PrefsTag *before = pNotifyData->m_hOldPrefs, *after = pNotifyData->m_hNewPrefs;
    EdListTag* list = GetCategoryListPtr();
    if (!list || !list->GetCache() || !before || !after) return;
    if (!before->GetActivateCategories() || after->GetActivateCategories()) return;
    list->UnLoad();
    if (KillSwitchHelper::getInstance()->IsFeatureEnabled("ACTIVE_CATEGORY", "Enabled")) {
        list->InitCacheBuffer().LogFailure();
    }
}
