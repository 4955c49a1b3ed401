#include "lists/items/el_ccategory.h"

#include <charconv>

#include "frame/empty_list.h"
#include "lists/items/el_citem.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"

template struct ElementClass<CCategory>;
template class RefCountedRecord<CategoryType>;
template class ListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
template class SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>;
template class TreeElement<
    SmallListElement<CCategory, CategoryType, CategoryRow, GetCategoryListPtr>>;

constinit const NamedIn<TargType> CCategory::inTarg{&TargType::GetCategory, &TargType::SetCategory};

namespace {

using Record = CategoryType;
using Row = CategoryRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    Engine::Parent(OvEnumerations::EL_CATEGORY),
    Engine::SubLevel(),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    COLUMN(listIdent, "list_id"),
    COLUMN(externalIdent, "external_id"),
    Engine::Created(),
    Engine::Modified());
// clang-format on

constexpr std::size_t longestName = 254;

}  // namespace

constinit const DataListInfo categoryInfo(layout);

constinit const SmallListInfo CCategory::info = [] {
    SmallListInfo values{};
    values.form = 4000;
    values.nameField = CategoryForm::nameField;
    values.dumpTag = "CategoriesMethodObject";
    return values;
}();

CCategory::CCategory(int recNum, EDLConfirm* confirm, FeatureType feature)
    : TreeElement(recNum, confirm, feature) {
    if (recNum == GetDefaultCategoryId()) SetRecNum(recNum);
}

ResultCode CCategory::CreateDefaultCategory() {
    constexpr int names = 14722, defaultName = 1;
    EdListTag* list = GetCategoryListPtr();
    const auto exists = [&] { return EdListHasElement(list, GetDefaultCategoryId()); };
    if (exists() || !PrefGetPrefHandleRef()->IsItemCategorisationFeatureEnabled())
        return Result::ok;
    // Nobody else may make it at the same time.
    if (const BlockingListLock lock(list); lock && list->GetFileCount() == 0) {
        CCategory made(newRecNum, featurePlain);
        made.SetName(Text(names, defaultName).c_str());
        if (!made.WriteToDisk()) return CategoryResult::defaultNotCreated;
    }
    return exists() ? Result::ok : CategoryResult::defaultNotCreated;
}

int CCategory::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
    return element ? 0 : EdListGetListMaxRecsFromSeedbank(GetCategoryListPtr());
}

ResultCode CCategory::ValidateName(const char* name) {
    return name && std::strlen(name) <= longestName ? Result::ok : Result::invalidArgument;
}

ResultCode CCategory::SetName(const char* name, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateName(name);
    return Result::Failed(verdict) ? verdict : SetNameNoValidate(name, sender);
}

ResultCode CCategory::SetNameNoValidate(const char* name, CBFunctor0 sender) {
    return Write(PLACE_OF(name).With(FieldPlace::tellsOfName), name, sender);
}

const char (&CCategory::GetDescription(char (*buffer)[256]) const)[256] {
    if (buffer) StoreText(*buffer, GetListDescription());
    return GetListDescription();
}

ResultCode CCategory::SetDescription(const char* text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return text ? Write(placeOfDescription, text, sender, ValidateDescription(text)) : Result::ok;
}

BinderOf<const char (&)[256]>* CCategory::DescriptionBinder() const {
    return MakeBinder(this, &CCategory::SetDescription, &CCategory::GetListDescription,
                      &CCategory::ValidateDescription, &CCategory::AdviseDescription,
                      &CCategory::UnadviseDescription);
}

ResultCode CCategory::ValidateParent(const CAbstractEdListElement& parent) {
    long reason = 0;
    return CanElementHaveSubs(reason) ? MustBeWritten(parent) : CategoryResult::defaultIsSub;
}

short CCategory::GetMaxAllowedSubCategoryLevelsFromDCE() {
    constexpr short usual = 3;
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const std::string text = preferences ? preferences->GetMaxSubCategoryLevel() : "";
    if (text == "0" || text.find_first_not_of("0123456789") != std::string::npos) return usual;
    // Stays as it is when the text is empty or the number too large.
    short deepest = usual;
    std::from_chars(text.data(), text.data() + text.size(), deepest);
    // A row has room for no more.
    return std::min<short>(deepest, EdListItemHdrTag::subLevel);
}

const CAbstractEdListElement* CCategory::UseAbstractParent() const {
    const CCategory& parent = GetParent();
    const bool isSound =
        EdListCountParents(GetList(), parent.GetRecNum(), EdListItemHdrTag::subLevel) >= 0;
    return isSound ? &parent : nullptr;
}

bool CCategory::InUse(unsigned char forDeleting) {
    return forDeleting && AnyNaming<CItem>(*this, [](const CItem&) { return true; });
}

std::int64_t CategoryProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CCategory>({list, view, message, lData1, lData2, lData3});
}

constinit const ListDescription categoryList{
    .type = OvEnumerations::EL_CATEGORY,
    .name = "ItemCategories",
    .table = "item_categories",
    .id = 74,
    .rowSize = sizeof(CategoryRow),
    .nameLength = 255,
    .records = 15,
    .layout = &categoryInfo,
    .orders = {.view = CategoriesViewCompare,
               .name = CategoriesCompare,
               .qualified = QualifiedCategoriesCompare},
    .procedure = CategoryProc,
};
