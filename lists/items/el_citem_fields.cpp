// The fields of an item that do more than hold a value: their rules, and what follows from them.
#include <algorithm>

#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using namespace ItemAmounts;

namespace {

// The longest length has to be at least the three dots whenever the text is longer than that, for
// the subtraction is unsigned and would wrap around.
std::string Shorten(std::string_view whole, std::size_t longest) {
    constexpr std::string_view dots = "...";
    std::string text(whole.substr(0, longest));
    if (whole.size() > longest) text.replace(longest - dots.size(), dots.size(), dots);
    // Each character is replaced by one blank, so the length stays the same, and a pair of
    // carriage return and line feed becomes two blanks.
    std::ranges::replace_if(
        text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return text;
}

ResultCode CheckReordering(const BalType& point, const BalType& maximum, ResultCode refusal) {
    // An item that was made without a form has a blank one.
    const bool isLimited = IsEntered(maximum) && !maximum.IsBlank();
    // The maximum must be above the point, not equal to it: with a point of 10, a maximum of 10 is
    // refused and 11 is taken. If either wasn't entered, there is nothing to compare.
    return IsEntered(point) && isLimited && maximum <= point ? refusal : Result::ok;
}

// The answer for a quantity that the item's type doesn't have.
constexpr ResultCode ignored = 1;

}  // namespace

// -- What the item is

void CItem::InternalSetSpecial(SpecialItemType special) {
    Write(PLACE_OF(special).With(FieldPlace::unlocked), special);
}

void CItem::SetHasAttachments(bool has) {
    Write(PLACE_OF(hasAttachments).With(FieldPlace::unlocked), has);
}

const CCategory& CItem::GetCategory() const {
    int recNum = ReadRecNum(placeOfCategory);
    // An item that isn't new but has no disk data shows the default category, provided that it is
    // listed. Only the bound element gets it; the record isn't changed.
    if (recNum == 0 && IsNotNew() && !HasDiskData() &&
        GetCategoryListPtr()->GetHeader(CCategory::GetDefaultCategoryId())->listed) {
        recNum = CCategory::GetDefaultCategoryId();
    }
    return m_own.category.Bind(recNum, GetFeatureType());
}

ResultCode CItem::CheckCategory(const CCategory& category) const {
    const bool isUsable =
        !category.GetMarkedForDeletion() && !category.GetDeleted() && !category.GetIsHidden();
    // A new category passes, and so does any category while the company doesn't use them.
    return isUsable || category.IsNew() || !Preferences().GetActivateCategories()
               ? Result::ok
               : ItemResult::categoryUnusable;
}

ResultCode CItem::SetDefaultCategory() {
    if (!MayChange()) return ListResult::noWriteLock;
    // Only a new item without a valid category gets the default, and only while categories are in
    // use; for others this is a success that changes nothing.
    if (IsNotNew() || !Preferences().GetActivateCategories() || GetCategory().IsValid()) {
        return Result::ok;
    }
    // The default has to exist before the item can refer to it by its id.
    const ResultCode made = CCategory::CreateDefaultCategory();
    if (Result::Failed(made)) return made;
    return SetCategory(CCategory(CCategory::GetDefaultCategoryId(), featurePlain));
}

// -- Descriptions

const char (&CItem::GetShortDesc() const)[22] {
    // Made anew at each call in a buffer of the item, so a text that was fetched before changes
    // with it. The buffer holds 21 characters and the zero: a description of 30 is cut to 18 and
    // the dots.
    StoreText(m_own.shortDesc, Shorten(GetLongDesc(), sizeof m_own.shortDesc - 1).c_str());
    return m_own.shortDesc;
}

const char (&CItem::GetPurchaseDesc() const)[4096] {
    // Such an item has one description for both sides, so the sales text is also the purchase
    // text. SDK clients get what the purchase field really holds.
    const bool hasOneSide =
        (Has(ItemKind::plain) || GetType() == ITEM_ASSEMBLY) && !GetIsPassedThru();
    return hasOneSide && !IsSDKClient() ? GetLongDesc() : GetActualPurchaseDesc();
}

void CItem::GetDescName(EdlistShowNameTag show, char* buffer, std::size_t size) const {
    // On these inputs the buffer isn't touched, not even with a closing zero.
    if (!buffer || size == 0 || show < showName || show > showBoth) return;
    const std::string description =
        Preferences().GetUsePurchaseDescription() ? GetPurchaseDesc() : GetLongDesc();
    std::string text = show == showDescription ? description : GetName();
    // Without a description the name stands alone, with no empty brackets.
    if (show == showBoth && !description.empty()) text += " (" + description + ")";
    // copy() returns how many characters it wrote, which is where the zero goes. A size of 4 turns
    // "Bolts" into "Bol".
    buffer[text.copy(buffer, size - 1)] = 0;
}

// That of a fixed asset is no longer than its other texts.
ResultCode CItem::CheckDescription(const FieldText<4096>& text) const {
    return CheckAssetText(FieldText<sizeof(Fields::assetDescription)>(text.c_str()));
}

ResultCode CItem::CheckManPartNum(const FieldText<32>& number) const {
    // An empty number passes this test for every type; any other needs a type that can have one.
    if (*number.c_str() && !IsValidManPartNumType()) return ItemResult::partNumberNotAllowed;
    return FitsOr<ItemResult::textTooLong>(number);
}

// -- The unit

// A set is a unit at the top.
ResultCode CItem::ValidateUnitSet(const CUnit& unitSet) {
    const CAbstractEdListElement& unit = ElementClass<CUnit>::ToElement(unitSet);
    // Level 0 is the top, so a unit that belongs to a set is refused.
    const bool isSet = !Result::Failed(MustBeWritten(unit)) && unit.GetSubLevel() == 0;
    return isSet ? Result::ok : ListResult::noParent;
}

// -- Prices and costs

ResultCode CItem::CheckSalesPrice(const BalType& price) const {
    const ItemTypeType type = GetType();
    // A tax group refuses every price, even zero.
    if (type == ITEM_SALES_TAX_GROUP) return ItemResult::rateOfTaxGroup;
    // A discount of -5 or 0 passes and 5 is refused. Further down the sign turns round: stock
    // items and fixed assets refuse the negative ones. Other types, such as a service, take both.
    if (type == ITEM_DISCOUNT && price > BalType()) return ItemResult::wrongSign;
    if (type != ITEM_FIXED_ASSET && !IsInventoryOrAssembly()) return Result::ok;
    if (price.IsNegative()) return ItemResult::wrongSign;
    return type == ITEM_FIXED_ASSET && price.IsPercentage() ? ItemResult::percentageNotAllowed
                                                            : Result::ok;
}

ResultCode CItem::CheckUnitCost(const BalType& cost) const {
    if (!cost.IsNegative()) return Result::ok;
    // Only stock items and fixed assets refuse a negative cost, each with its own answer; the
    // other types accept it.
    if (IsInventoryOrAssembly()) return ItemResult::wrongSign;
    return GetType() == ITEM_FIXED_ASSET ? ItemResult::assetCostNegative : Result::ok;
}

ResultCode CItem::SetUnitCost(BalType cost, CBFunctor0 sender) {
    return WriteUnitCost(cost, sender, [&] {
        // Remembers the assembly's own cost while it isn't overridden. An overriding cost must not
        // get in there, or the own one would be lost.
        if (GetType() == ITEM_ASSEMBLY && !IsCostOverridden()) SetBeforeOverrideUnitCost(cost);
    });
}

ResultCode CItem::SetGrossSalesPrice(BalType price, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // The gross price obeys the rule of the sales price and is announced to that price's
    // listeners, so they have to expect a call for either of the two.
    return WriteAndTell(PLACE_OF(grossSalesPrice), price, GetSalesPriceNotificationList(), sender,
                        ValidateSalesPrice(price));
}

ResultCode CItem::SetGrossUnitCost(BalType cost, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // As with the gross sales price, rule and listeners are those of the plain unit cost.
    return WriteAndTell(PLACE_OF(grossUnitCost), cost, GetUnitCostNotificationList(), sender,
                        ValidateUnitCost(cost));
}

bool CItem::AreAmountsGross() const {
    // The stored flag alone isn't enough: the type or the preference may have changed since it was
    // set, so both are checked again.
    return GetIsAmountInclTax() && !Result::Failed(CheckIsAmountInclTax(true));
}

ResultCode CItem::SetMarkupAction(short action, CBFunctor0 sender) {
    return WriteAndTell(PLACE_OF(markupAction), action, GetMarkupNotificationList(), sender);
}

int CItem::GetCurrentMarkupType() const {
    constexpr int notChosen = 0, asCompany = 3;
    // The last decimal digit holds the kind. An action of 12 gives 2, while 10 and 13 give 0 and
    // 3, which both mean the company's definition.
    const int kind = GetMarkupAction() % 10;
    return kind == notChosen || kind == asCompany ? Preferences().GetMarkupDefinition() : kind;
}

bool CItem::GetShowItemMarkupFields() const {
    // Stock items have markup fields in any case, plain ones only when they are passed through,
    // that is, bought and sold.
    return Has(ItemKind::stock) || (Has(ItemKind::plain) && GetIsPassedThru());
}

bool CItem::GetShowItemQtyDiscountFields() const {
    if (!Preferences().GetEnhancedPricing()) return false;
    // A percentage has no discount by quantity, so a service loses these fields when its price
    // becomes one. The types below aren't asked about their price.
    if (GetType() == ITEM_SERVICE) return !GetSalesPrice().IsPercentage();
    return IsOfType({ITEM_INVENTORY, ITEM_ASSEMBLY, ITEM_NON_INVENTORY});
}

bool CItem::FollowsBom(AssemblyItemCostType choice) {
    // The company's preference decides only if the item leaves it the choice.
    return choice == assemblyCostAsCompany ? Preferences().GetCostOverride()
                                           : choice == assemblyCostOfComponents;
}

bool CItem::IsCostOverridden() const {
    return GetType() == ITEM_ASSEMBLY && FollowsBom(GetPrefCostOverride());
}

ResultCode CItem::SetPrefAssemblyMarkup(short markup, CBFunctor0 sender) {
    return WriteAndTell(PLACE_OF(prefAssemblyMarkup), markup, GetPrefCostOverrideNotificationList(),
                        sender);
}

bool CItem::IsAssemblyMarkupOn() const {
    if (GetType() != ITEM_ASSEMBLY) return false;
    const short markup = GetPrefAssemblyMarkup();
    // 0 leaves it to the company and 1 turns it on; any other value is off.
    return markup == 0 ? Preferences().GetAssemblyMarkup() : markup == 1;
}

// -- Sales taxes

bool CItem::UsesSalesTaxCodes() const { return IsValid() && Has(ItemKind::taxCode); }

unsigned char CItem::GetTaxable() const {
    // An item without a valid code isn't taxable.
    return GetSalesTaxCode().IsValid() && GetSalesTaxCode().GetIsTaxable();
}

ResultCode CItem::SetTaxable(unsigned char taxable) {
    if (!MayChange()) return ListResult::noWriteLock;
    CSalesTaxCode code(0, featurePlain);
    if (!Has(ItemKind::taxCode)) {
        // A type without tax codes can only be set to not taxable, which writes an empty code.
        // Asking for taxable is an invalid argument, and nothing is changed.
        if (!Util::Ops::Verify(!taxable, "taxable == FALSE")) return Result::invalidArgument;
    } else if (taxable) {
        code.SetRecNum(Preferences().GetDefaultTaxableCode().GetRecNum());
        // Taxable needs a default code that exists; without one the item is left as it was.
        if (!Util::Ops::Verify(code.IsValid(), "salesTaxCode.IsValid()")) return Result::fail;
    } else {
        code.SetRecNum(Preferences().GetDefaultNontaxableCode().GetRecNum());
    }
    const ResultCode result = SetSalesTaxCode(code);
    // The purchase code follows only after the sales code was taken, and only where purchases can
    // be taxed. Both get the same code.
    if (Result::Failed(result) || !SeedbankCachedValues::AllowTaxOnPurchases()) return result;
    return SetPurchTaxCode(code);
}

ResultCode CItem::CheckTaxCode(const CSalesTaxCode& code) const {
    // An empty code passes for every type, so a code can be removed at any time.
    return !Has(ItemKind::taxCode) && code.IsValid() ? ItemResult::typeHasNoTaxCode : Result::ok;
}

ResultCode CItem::CheckIsAmountInclTax(unsigned char includesTax) const {
    // Turning it off is allowed for every type and preference; only turning it on has conditions.
    if (!includesTax) return Result::ok;
    if (!Has(ItemKind::markup)) {
        return ItemResult::typeCannotIncludeTax;
    }
    return Preferences().CanUseAmountsIncludeTax() ? Result::ok
                                                   : ItemResult::amountsCannotIncludeTax;
}

// -- Inventory

BalType CItem::GetQtyAvailable() const {
    // With 10 on hand, 4 on sales orders and 3 needed for pending builds, 3 are available. The
    // result may be negative, and what is on order isn't counted.
    return BalSubtract(BalSubtract(GetQtyOnHand(), GetQtyOnSalesOrder()),
                       GetQtyRequiredByPendingBuildTxns());
}

ResultCode CItem::ValidateTotalValue(BalType value) {
    // A negative value is refused only while the unit cost is zero.
    return value.IsNegative() && GetUnitCost().IsZero() ? ItemResult::negativeTotalValue
                                                        : Result::ok;
}

ResultCode CItem::SetTotalValue(BalType value, CBFunctor0 sender) {
    return WriteAndTell<BalType>(placeOfValOnHand, value, GetTotalValueNotificationList(), sender,
                                 ValidateTotalValue(value));
}

ResultCode CItem::CheckReorderPoint(const BalType& point) const {
    return CheckReordering(point, GetReorderInventoryQnty(), ItemResult::reorderPointTooHigh);
}

ResultCode CItem::CheckReorderInventoryQnty(const BalType& quantity) const {
    // Each of the two is compared with the stored other one, so their order matters when both
    // change. From 5 and 10 to 20 and 30 the maximum goes first, for a point of 20 is refused
    // against 10; on the way back the point goes first.
    return CheckReordering(GetReorderPoint(), quantity, ItemResult::reorderQuantityTooLow);
}

ResultCode CItem::CheckBuildPoint(const BalType& point) const {
    return CheckReordering(point, GetReorderAssemblyQnty(), ItemResult::reorderPointTooHigh);
}

ResultCode CItem::CheckReorderAssemblyQnty(const BalType& quantity) const {
    return CheckReordering(GetAssemblyBuildPoint(), quantity, ItemResult::reorderQuantityTooLow);
}

BalType CItem::GetMaxReorderQnty() const {
    // These functions stand for two fields, of which the type picks one: an inventory item has its
    // reorder quantity, an assembly its build quantity.
    if (GetType() == ITEM_INVENTORY) return GetReorderInventoryQnty();
    return GetType() == ITEM_ASSEMBLY ? GetReorderAssemblyQnty() : zeroQuantity;
}

ResultCode CItem::SetMaxReorderQnty(BalType quantity, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (GetType() == ITEM_INVENTORY) return SetReorderInventoryQnty(quantity, sender);
    // For other types nothing is written.
    return GetType() == ITEM_ASSEMBLY ? SetReorderAssemblyQnty(quantity, sender) : ignored;
}

ResultCode CItem::ValidateMaxReorderQnty(BalType quantity) {
    if (GetType() == ITEM_INVENTORY) return ValidateReorderInventoryQnty(quantity);
    return GetType() == ITEM_ASSEMBLY ? ValidateReorderAssemblyQnty(quantity) : ignored;
}

void CItem::AdviseMaxReorderQnty(CBFunctor0 listener) {
    // Listens only to the field that the present type uses; a later change of type doesn't move
    // the listener.
    if (GetType() == ITEM_INVENTORY) AdviseReorderInventoryQnty(listener);
    if (GetType() == ITEM_ASSEMBLY) AdviseReorderAssemblyQnty(listener);
}

// The type may have changed since the listener came.
void CItem::UnadviseMaxReorderQnty(CBFunctor0 listener) {
    UnadviseReorderInventoryQnty(listener);
    UnadviseReorderAssemblyQnty(listener);
}

// -- Serial and lot numbers

ItemSnLotNumberEnabledType CItem::GetSerialLotNumberEnabled() const {
    const ItemSnLotNumberEnabledType stored = Read(placeOfSnLotNumEnabled);
    // The company's preference is asked only if the item leaves it the choice; an item's own
    // choice stands without it.
    const bool isOn = stored == serialTrackedAsCompany ? Preferences().IsSerialLotNumberEnabled()
                                                       : stored == serialTracked;
    return isOn ? serialTracked : serialNotTracked;
}

bool CItem::IsSerialLotNumberMandatory() const {
    const ItemSerialNumberMandatoryType stored = GetSerialLotNumberActualValue();
    return stored == serialMandatoryAsCompany ? Preferences().GetSerialNumberMandatory()
                                              : stored == serialMandatory;
}

ItemSerialNumberWarningType CItem::GetSerialNumberDuplicateWarn() const {
    const ItemSerialNumberWarningType stored = Read(placeOfSerialNumberDuplicateWarn);
    // Refusing came with the expiration dates.
    return stored == serialRefuse && !Preferences().IsExpirationDateFeatureEnabled()
               ? serialWarnAsCompany
               : stored;
}

ItemSerialNumberWarningType CItem::GetSerialNumberDuplicateWarnType() const {
    const ItemSerialNumberWarningType own = GetSerialNumberDuplicateWarn();
    // Unlike the getter above, this one resolves the company's choice, so callers get an answer
    // they can act on.
    return own == serialWarnAsCompany ? GetSerialNumberDuplicateWarnTypeFromPref() : own;
}

ItemSerialNumberWarningType CItem::GetSerialNumberDuplicateWarnTypeFromPref() {
    constexpr int warn = 1, refuse = 2;
    const int chosen = Preferences().GetSerialNumberDuplicateWarnType();
    // A preference other than these two numbers counts as no warning.
    return chosen == refuse ? serialRefuse : chosen == warn ? serialWarn : serialDontWarn;
}

ItemSerialNumberWarningType CItem::GetSerialNumberNotExistWarnType() const {
    const ItemSerialNumberWarningType own = GetSerialNumberNotExistWarn();
    // Any own choice other than warning or the company's means no warning.
    const bool warns = own == serialWarnAsCompany ? Preferences().GetSerialNumberNotExistWarn()
                                                  : own == serialWarn;
    return warns ? serialWarn : serialDontWarn;
}

ItemSerialNumberValueType CItem::GetSerialNumberValueType() const {
    // Mandatory numbers outrank the warning, so the field for blank numbers isn't even read then.
    if (IsSerialLotNumberMandatory()) return emptySerialRefused;
    const ItemSerialNumberWarningType own = GetSerialNumberBlankWarn();
    const bool warns =
        own == serialWarnAsCompany ? Preferences().GetSerialNumberBlankWarn() : own == serialWarn;
    return warns ? emptySerialWarned : emptySerialAccepted;
}

ResultCode CItem::SetSerialNumberValueType(ItemSerialNumberValueType type, CBFunctor0) {
    const bool isMandatory = type == emptySerialRefused;
    // One answer is spread over two fields, in the way GetSerialNumberValueType reads them back:
    // accepted, for instance, is stored as optional without a warning. If the first field is
    // refused, the second isn't touched.
    const ResultCode result =
        SetSerialLotNumberMandatory(isMandatory ? serialMandatory : serialOptional);
    if (Result::Failed(result)) return result;
    // The warning has no effect on a mandatory number, so it goes back to the company's choice.
    if (isMandatory) return SetSerialNumberBlankWarn(serialWarnAsCompany);
    return SetSerialNumberBlankWarn(type == emptySerialWarned ? serialWarn : serialDontWarn);
}

ItemExpirationDateStateType CItem::GetExpirationDateState() const {
    const bool isTracked =
        Preferences().IsSerialLotNumberEnabled() && Preferences().GetExpirationDateTracking();
    // Both preferences must be on. After that each stored value but off counts as on, for the same
    // field also says what happens to an empty date.
    return isTracked && GetExpirationDateStateActualValue() != expirationOff ? expirationOn
                                                                             : expirationOff;
}

ItemExpirationDateStateType CItem::GetExpDateBlankWarn() const {
    // While dates aren't tracked the answer is a warning, whatever is stored.
    if (GetExpirationDateState() == expirationOff) return emptyExpirationWarned;
    const ItemExpirationDateStateType own = GetExpirationDateStateActualValue();
    return own == expirationAsCompany ? GetExpirationDateEmptyWarnFromPref() : own;
}

ItemExpirationDateStateType CItem::GetExpirationDateEmptyWarnFromPref() {
    constexpr int warn = 1, refuse = 2;
    const int chosen = Preferences().GetExpirationDateBlankWarnType();
    if (chosen == refuse) return emptyExpirationRefused;
    return chosen == warn ? emptyExpirationWarned : emptyExpirationAccepted;
}

// -- Fixed assets

ResultCode CItem::CheckPurchaseDate(DateType32 date) const {
    // The same day passes; a purchase on the 10th with a sale on the 9th is refused. Without a
    // sale date there is nothing to compare.
    return GetType() == ITEM_FIXED_ASSET && GetSaleDate().IsSet() && GetSaleDate() < date
               ? ItemResult::soldBeforeBought
               : Result::ok;
}

ResultCode CItem::CheckSaleDate(DateType32 date) const {
    // The counterpart of CheckPurchaseDate, so that the order holds whichever date is entered
    // last. An empty date passes, which lets a sale be taken back.
    return GetType() == ITEM_FIXED_ASSET && date.IsSet() && date < GetPurchaseDate()
               ? ItemResult::soldBeforeBought
               : Result::ok;
}

ResultCode CItem::CheckAssetAmount(const BalType& amount) const {
    // Zero passes, and other types may have negative amounts here.
    return GetType() == ITEM_FIXED_ASSET && amount.IsNegative() ? ItemResult::amountOutOfRange
                                                                : Result::ok;
}

unsigned char CItem::IsAssetRecordDataPresent() const {
    // One entry is enough: a number, a cost basis, a depreciation or an unrecovered basis. A zero
    // amount counts as no entry.
    return *GetAssetNum() || GetCostBasis().IsNonZero() || GetAccDepr().IsNonZero() ||
           GetUnrecBasis().IsNonZero();
}

unsigned char CItem::InitItemIsSold() {
    // Derived from what the item holds: any one of a description, a sale date, a price or a sale
    // expense makes it sold. SetIsItemSold can change the answer afterwards, and another call here
    // replaces that.
    m_own.isSold = *GetLongDesc() || GetSaleDate().IsSet() || GetSalesPrice().IsNonZero() ||
                   GetSaleExpense().IsNonZero();
    return m_own.isSold;
}

ResultCode CItem::SetIsItemSold(unsigned char isSold, CBFunctor0 sender) {
    // The unchanged record has to be kept before anything is marked as changed.
    KeepUnchangedRecord();
    // What is marked to be written has its record.
    if (!WritableRecord()) return Result::fail;
    m_own.isSold = isSold;
    SetDirty(userFieldsDirty, recordDataDirty);
    // The sender made the change itself, so it isn't told.
    GetIsItemSoldNotificationList()->AdviseAllExcept(sender);
    return Result::ok;
}

void CItem::SetFixedAssetInitMode(long mode) {
    // An item that isn't new gets mode 0, whatever was asked for.
    m_own.fixedAssetInitMode = IsNew() ? mode : 0;
    if (m_own.fixedAssetInitMode == onlyFixedAssets) SetType(ITEM_FIXED_ASSET);
}
