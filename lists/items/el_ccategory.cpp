/*
 * Holds the rules of an item category: how it is stored, named, nested and found to be in use.
 * Much of it looks after the default category, which is known by a fixed record number together
 * with a name from the program's texts. FindSpecial looks for it and, if asked to, has
 * CreateSpecialCategory make it under a lock on the list. The other ways to create it lead through
 * these two, and they do nothing while the feature is off. The outcome of the check on the default
 * category is kept in the preferences.
 */
#include "lists/items/el_ccategory.h"

#include <charconv>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt_record.h"
#include "lists/items/el_citem.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notification_switch.h"
#include "platform/toolbench/errors.h"
#include "platform/toolbench/kill_switch.h"

using namespace OvEnumerations;

// Explicit instantiation compiles the members of these templates for categories here, including
// those that nothing in this source file calls.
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
    Engine::Parent(EL_CATEGORY),
    Engine::SubLevel(),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    COLUMN(listIdent, "list_id"),
    COLUMN(externalIdent, "external_id"),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(isSub)));
// clang-format on

constexpr std::size_t longestName = 254;

// Cut to the length that ValidateName accepts, or a long text would make SetName refuse it. The
// comparisons use the same cut text.
std::string GetSpecialName() {
    constexpr int names = 14722, defaultName = 1;
    return Text(names, defaultName).substr(0, longestName);
}

// Number and name must both fit: a record with the right number but another name doesn't count.
// The number is looked up first, so a missing record is never asked for its name.
bool HasDefaultCategory() {
    constexpr int recNum = CCategory::GetDefaultCategoryId();
    return EdListHasElement(GetCategoryListPtr(), recNum) &&
           GetSpecialName() == CCategory(recNum, featurePlain).GetName();
}

bool IsFeatureOn() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->IsItemCategorisationFeatureEnabled();
}

// Notification is switched on again only if it was on before, so a caller who had switched it off
// finds it that way.
bool CreateDefaultUnannounced() {
    const bool wasNotifying = EdListNotificationIsEnabled();
    EdListDisableNotification();
    const ResultCode result = CCategory::CreateDefaultCategory();
    if (wasNotifying) EdListEnableNotification();
    return !Result::Failed(result);
}

}  // namespace

constinit const DataListInfo categoryInfo(layout);

CCategory::CCategory(int recNum, EDLConfirm* confirm, FeatureType feature)
    : TreeElement(recNum, confirm, feature) {
    if (recNum == GetDefaultCategoryId()) SetRecNum(recNum);
}

// Leaves this object on the default category, or with record number 0 if there is none. With
// several users the cache is refreshed first, since another may have made it; if that fails, the
// search goes on with what the cache has.
CCategory::FindSpecialCategoryReturnCode CCategory::FindSpecial(SpecialActionType action) {
    SetRecNum(0);
    if (ListCache* cache = GetList()->GetCache(); cache && MultiUserMode()) {
        cache->Refresh().LogFailure();
    }
    if (!HasDefaultCategory()) {
        return action == specialFind ? noSpecialCategory : CreateSpecialCategory(0);
    }
    SetRecNum(GetDefaultCategoryId());
    return specialCategoryFound;
}

// If the list has records by the time the lock is held, the search is repeated with specialFind,
// which can't lead back here, so the two methods don't call each other without end.
CCategory::FindSpecialCategoryReturnCode CCategory::CreateSpecialCategory(int) {
    // Nobody else may make it at the same time.
    if (const BlockingListLock lock(GetList()); lock) {
        // Only the first record can be it; another user may just have made that.
        if (GetList()->GetFileCount() > 0) return FindSpecial(specialFind);
        CCategory made(newRecNum, featurePlain);
        if (AllTaken({made.SetName(GetSpecialName().c_str())}) && made.WriteToDisk()) {
            SetRecNum(made.GetRecNum());
            return specialCategoryMade;
        }
    }
    // Reached when the lock wasn't obtained, the name was refused or the record wasn't written.
    constexpr int failures = 2483, notMade = 315;
    FatalErrorHandler(failures, notMade);
    return noSpecialCategory;
}

// With the feature off there is nothing to create, and that counts as success.
ResultCode CCategory::CreateDefaultCategory() {
    return !IsFeatureOn() || CCategory(featurePlain).FindSpecial(specialCreate) != noSpecialCategory
               ? Result::ok
               : CategoryResult::defaultNotCreated;
}

// Gives true when the default category is missing, and false when it exists or the feature is off.
// If it is missing, categories are also switched off in the preferences; if it exists, that
// setting is left alone.
bool CCategory::VerifyMandatoryCategoriesExist(unsigned char create) {
    if (!IsFeatureOn()) return false;
    bool exists = HasDefaultCategory();
    if (!exists) {
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "Special category is not found in the company file\n");
        // Creation is tried only in an empty list, because the default category has to be the
        // first record. With five categories and no default one, nothing is made and the result is
        // true.
        exists = create && GetCategoryListPtr()->GetTotUsed() == 0 && CreateDefaultUnannounced();
    }
    PrefsChange([&](PrefsTag& preferences) {
        preferences.SetCategoriesMigrationStatus(exists);
        if (!exists) preferences.SetActivateCategories(false);
    }).LogFailure();
    return !exists;
}

// Before the first category of a list is saved, the default one is made, so that it gets the first
// record. A new category that bears the special name itself is exempt, or making the default one
// would call for another.
ResultCode CCategory::PreLockValidate(FormWinTag* form, void* editState) {
    if (IsNew() && GetList()->GetFileCount() == 0 && GetSpecialName() != GetName()) {
        if (const ResultCode made = CreateDefaultCategory(); Result::Failed(made)) return made;
    }
    return TreeElement::PreLockValidate(form, editState);
}

int CCategory::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
    return element ? 0 : EdListGetListMaxRecsFromSeedbank(GetCategoryListPtr());
}

// Counts bytes without the closing null: 254 pass, 255 don't. An empty name passes here.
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

// Fills the buffer if there is one, but the result refers to the record's own text either way, not
// to the buffer.
const char (&CCategory::GetDescription(char (*buffer)[256]) const)[256] {
    if (buffer) StoreText(*buffer, GetListDescription());
    return GetListDescription();
}

// Unlike with SetName, null is no error: it leaves the description as it was and gives ok.
ResultCode CCategory::SetDescription(const char* text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return text ? Write(placeOfDescription, text, sender, ValidateDescription(text)) : Result::ok;
}

BinderOf<const char (&)[256]>* CCategory::DescriptionBinder() const {
    return MakeBinder(this, &CCategory::SetDescription, &CCategory::GetListDescription,
                      &CCategory::ValidateDescription, &CCategory::AdviseDescription,
                      &CCategory::UnadviseDescription);
}

// CanElementHaveSubs is asked of this category, not of the parent: one that may have no
// subcategories may not become one either. Having no valid parent skips that question.
ResultCode CCategory::ValidateParent(const CAbstractEdListElement& parent) {
    long reason = 0;
    return parent.IsNotValid() || CanElementHaveSubs(reason) ? MustBeWritten(parent)
                                                             : CategoryResult::defaultIsSub;
}

// "2" gives 2, while an empty text, "0", "5x" and "40000", which is too large for a short, all
// give the usual 3. Without preferences the text is empty too.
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

// A negative count of parents means that the chain above is not sound, and the caller gets null
// instead of the parent.
const CAbstractEdListElement* CCategory::UseAbstractParent() const {
    const CCategory& parent = GetParent();
    const bool isSound =
        EdListCountParents(GetList(), parent.GetRecNum(), EdListItemHdrTag::subLevel - 1) >= 0;
    return isSound ? &parent : nullptr;
}

// Use matters only for deleting; for other purposes the answer is false. The first search finds
// items that name the category. The second goes through the items by what GetCategory gives, and
// is made for the default category alone.
bool CCategory::InUse(unsigned char forDeleting) {
    if (!forDeleting) return false;
    if (AnyNaming<CItem>(*this, [](const CItem&) { return true; })) return true;
    // Items without a category are in the default one.
    return GetRecNum() == GetDefaultCategoryId() &&
           AnyElement<CItem>(0, [&](const CItem& item) { return item.GetCategory() == *this; });
}

// The switch is read on the first call and kept while the program runs, so a later change has no
// effect until the next start.
bool CCategory::AreKeptByPriceRules() {
    static const bool areKept = KillSwitchHelper::getInstance()->IsFeatureEnabled(
        "InventoryEnhancements", "AdvPricingCategory");
    return areKept;
}

// Price rules may go on naming a category exactly when they don't keep it from being deleted, so
// both answers must come from the same switch.
bool CCategory::MayStayNamedIn(const EdListTag& list) const {
    return list.m_type == EL_PRICE_RULE && !AreKeptByPriceRules();
}

// Ties the list to its stored layout, its sort orders and CategoryProc, which receives its
// messages.
constinit const ListDescription categoryList{
    .type = EL_CATEGORY,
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
