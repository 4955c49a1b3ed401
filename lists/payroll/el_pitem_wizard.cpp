/*
 * Holds the state behind the pay item wizard: the item being edited, a second item for the other
 * payer, and the values bound to the form's fields. The constructor reads an existing item or
 * prepares a new one, and settles which record is the employee's and which the company's.
 * CreateWizard then takes the payroll lock, chooses the first pane and runs the form on the
 * bindings. These refer to this object and its items, so the sides must be settled before
 * GetBindings, and the object must outlive the form. Unlock gives the records back afterwards.
 */
#include "lists/payroll/el_pitem_wizard.h"

#include "lists/names/el_cname.h"
#include "lists/payroll/calc_pay_item.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/pay_item_laws.h"
#include "lists/payroll/payroll_use.h"
#include "platform/formsmith/form_definition.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/errors.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;
using namespace PayItemWizard;

namespace {

// Binds a field to two functions, for a value whose record may change while the wizard is open.
template <class T, class Got = T>
class Property final : public FOBinderBase<T, Got, const T&> {
  public:
    Property(std::function<Got()> get, std::function<ResultCode(const T&)> set)
        : m_get(std::move(get)), m_set(std::move(set)) {}
    std::size_t GetSize() override { return sizeof(T); }
    Got Get() override { return m_get(); }
    ResultCode Set(const T& value, CBFunctor0) override { return m_set(value); }
    ResultCode Validate(const T&) override { return Result::ok; }
    // Nobody is told when the value changes behind the field; a new value shows when the form
    // calls Get again.
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    std::function<Got()> m_get;
    std::function<ResultCode(const T&)> m_set;
};

// The binder keeps a reference to the item and not a copy, so the item has to live as long as the
// form does.
template <class Named>
auto* BindReference(CCPayItem& item, const Named& (CCPayItem::*get)() const,
                    ResultCode (CCPayItem::*set)(const Named&, CBFunctor0)) {
    // The getter's return type is spelled out because a plain lambda would return a copy, and the
    // reference handed on would then point to a temporary.
    return new Property<Named, const Named&>(
        [&item, get]() -> const Named& { return (item.*get)(); },
        [&item, set](const Named& named) { return (item.*set)(named, {}); });
}

// What the employee pays is shown without its sign.
auto* BindShownAmount(BalType& amount, std::function<bool()> isEmployees) {
    return new Property<BalType>([&amount] { return SignedFor(false, amount); },
                                 [&amount, isEmployees](const BalType& entered) {
                                     // The payer is asked at each entry, not once when the binder
                                     // is made, because the side can still change while the form
                                     // is open.
                                     amount = SignedFor(isEmployees(), entered);
                                     return Result::ok;
                                 });
}

// Unlike BindShownAmount, this takes the sign from the record itself and stores the rate through
// the item's own setter.
auto* BindRate(CCPayItem& item) {
    return new Property<BalType>(
        [&item] { return SignedFor(false, item.GetFlatTaxRate()); },
        [&item](const BalType& entered) {
            return item.SetDefaultAmount(SignedFor(item.GetIsEmployeeRec(), entered));
        });
}

// Its pane gives it the entries.
std::shared_ptr<PickListTag> FilledLater() { return PickListNew(); }

// The views that stand for a preset although the element has neither a name nor a state.
bool IsPresetView(int view) {
    // A view is the type's number plus one, which leaves 0 for "no view"; hence the subtraction
    // here and in the constructor and CreateWizard.
    constexpr PayItemTypeType types[] = {PAYITEM_OTHER_TAX,         PAYITEMS_WITH_TAX_LIST,
                                         PAYITEMS_COMPENSATION,     PAYITEMS_WITH_LIABILITY,
                                         PAYITEMS_BUT_COMPENSATION, PAYITEMS_SALARY_OR_WAGE};
    return std::ranges::count(types, view - 1) > 0;
}

}  // namespace

// The given item is taken for the company's at first, and the pointers are swapped later if it is
// the employee's. Members are initialised in the order of their declaration, so rateYear has to be
// declared before nextYearStart, which is computed from it.
CCPayItemEditStateType::CCPayItemEditStateType(CCPayItem* item)
    : pEditItem(item),
      pEmployeeItem(&cSecondPayItem),
      pCompanyItem(item),
      isNew(item->IsNew()),
      startName(item->GetName()),
      rateYear(static_cast<short>(GetSystemDate().year)),
      nextYearStart(StartOfQuarter(rateYear, nextYear)) {
    InitializeEndOfQuarterDates(quarterEndDates, GetSystemDate());
    if (!isNew) {
        OpenExisting();
    } else if (*item->GetName() || item->GetState() || IsPresetView(item->GetAbstractType())) {
        TakePreset(static_cast<PayItemTypeType>(item->GetAbstractType() - 1));
    } else {
        item->SetPayItemType(payItemType = PAYITEM_DEDUCTION);
        // The company gets its payroll accounts when a type is chosen.
        item->FixDiskRecord(true, false, true);
    }
    // Has to come after the branches above, which may swap the two items. An existing item is
    // locked later, in GetFirstPane.
    if (isNew) Editable();
    if (taxTableMode) InitializeTaxRatePickListsInfo();
    stateAbbrev = StateNameFromStateType(state);
    if (payItemType == PAYITEM_OTHER_TAX) localityPickList = BuildLocalityPickList(false);
    otMultiplier = item->GetOTMultiplier();
    otChoice = ChoiceFor(otMultiplier);
}

// Only the second item belongs to this object; the edited one came from the caller, so its locks
// are not touched here.
CCPayItemEditStateType::~CCPayItemEditStateType() {
    cSecondPayItem.ReleaseAllLocks();
    CPayItemTaxTrackingList::Destroy();
}

// The order matters: CheckTaxTable needs type, state and locality, and GetSecondPayItem in turn
// needs the sides that CheckTaxTable marked.
void CCPayItemEditStateType::OpenExisting() {
    const CCPayItem& item = *pEditItem;
    payItemType = item.GetPayItemType();
    specialKind = item.GetSpecial();
    w2Tracking = item.GetW2Tracking();
    locality = item.GetLocality();
    adjustGross = item.GetAdjustGross();
    basedOnQuantity = item.GetBasedOnQuantity() ? perQuantity : noQuantity;
    quantityIsHours = item.GetQuantityIsHrs();
    state = item.GetState();
    inactive = item.GetIsHidden();
    taxTableMode = item.IsTax();
    if (taxTableMode) CheckTaxTable();
    // Replaces what CheckTaxTable has just set from the laws: for an existing item its own record
    // decides.
    quarterlyMode = item.IsQuarterlySelfAdjustingTax();
    GetSecondPayItem();
    for (const Side& side : GetSides()) {
        if (!quarterlyMode) break;
        side.item.GetQuarterlyTaxRates(rateYear, side.rates.quarters);
        // The slot after this year's quarters holds the rate for the first quarter of the
        // following year.
        side.item.GetNextYearFirstQrtrRate(rateYear, side.rates.quarters[nextYear]);
    }
    if (item.HasTaxList()) LoadNonGrossList(false, item.GetW2Tracking());
}

// A type outside the range from salary to bonus is only noted, and the wizard asks for the rest.
// CreateWizard may then call this again with the type of its view.
void CCPayItemEditStateType::TakePreset(PayItemTypeType type) {
    presetByCaller = true;
    payItemType = type;
    m_hasPresetType = type >= PAYITEM_SALARY && type <= PAYITEM_BONUS;
    if (!m_hasPresetType) return;
    pEditItem->SetPayItemType(type);
    state = pEditItem->GetState();
    const PaidByType paidBy = CPayItemTypeType(type).PaidBy();
    if (state != STATE_NONE) {
        taxTableMode = true;
        CheckTaxTable();
        cSecondPayItem.SetState(state);
    } else if (!CPayItemTypeType(type).IsTax()) {
        MarkSides(paidBy == paidByEmployee, paidBy == paidByCompany);
        // The edited item becomes the employee's. This can't swap twice, since CreateWizard
        // repeats the call only if the first one returned early, before this point.
        if (hasEmployeeItem) std::swap(pEmployeeItem, pCompanyItem);
    }
    for (const Side& side : GetSides()) {
        side.item.SetPayItemType(type);
        side.item.SetIsEmployeeRec(side.isEmployees);
        side.item.FixDiskRecord(true);
    }
}

// The result refers to the items as the pointers stand now, so a Side obtained before a swap names
// the wrong payer afterwards.
CCPayItemEditStateType::Side CCPayItemEditStateType::GetSide(bool ofEmployee) {
    return ofEmployee ? Side{*pEmployeeItem, employeeRates, employeeRateObjects, true}
                      : Side{*pCompanyItem, companyRates, companyRateObjects, false};
}

// Empty while neither payer is marked, which GetFirstPane takes as a sign that the state has to be
// asked for.
std::vector<CCPayItemEditStateType::Side> CCPayItemEditStateType::GetSides() {
    std::vector<Side> sides;
    if (hasCompanyItem) sides.push_back(GetSide(false));
    if (hasEmployeeItem) sides.push_back(GetSide(true));
    return sides;
}

void CCPayItemEditStateType::MarkSides(bool employee, bool company) {
    hasEmployeeItem = employee;
    hasCompanyItem = company;
    bothRecords = employee && company;
}

// The sides follow from type, state and locality together, so this has to run again when one of
// them changes.
void CCPayItemEditStateType::CheckTaxTable() {
    const TaxSides laws(payItemType, state, locality);
    MarkSides(laws.hasEmployee, laws.hasCompany);
    companyRates.isEditable = laws.companyEditable;
    employeeRates.isEditable = laws.employeeEditable;
    quarterlyMode = laws.isQuarterly;
}

void CCPayItemEditStateType::GetSecondPayItem() {
    const bool isEmployees = pEditItem->GetIsEmployeeRec();
    if (isEmployees) std::swap(pEmployeeItem, pCompanyItem);
    // The edited record's own side is always marked; the other one only if the type allows two
    // records and it was marked before. For an employee's item of such a type with both sides
    // marked, both stay, and the company's record is looked for next.
    const bool canHaveTwo = pEditItem->GetTypeInfo().CanHaveTwoRecord();
    MarkSides(isEmployees || (canHaveTwo && hasEmployeeItem),
              !isEmployees || (canHaveTwo && hasCompanyItem));
    if (canHaveTwo) GetSecondPayItemEmpOrCo(CPayItem::PartnerOf(specialKind), !isEmployees);
    // So that the rates which are set up don't count as a change.
    for (const Side& side : GetSides()) {
        side.item.SetupRateAndLimit(GetSystemDate());
        if (const auto* before = static_cast<const CCPayItem*>(side.item.GetOldEditData())) {
            before->SetupRateAndLimit(GetSystemDate());
        }
    }
}

// Federal taxes are found by their special kind, the others by type and state. A missing federal
// partner is reported, but the work goes on.
void CCPayItemEditStateType::GetSecondPayItemEmpOrCo(SpecialPayItemType partner, bool ofEmployee) {
    CCPayItem found;
    if (partner != SPECIAL_PAY_NONE) {
        found.FindSpecialPayItem(partner);
        if (found.IsNotValid()) ErrorHandler(errors, federalTaxIsMissing, partner);
    } else if (state != STATE_NONE) {
        found.FindStatePayItem(payItemType, state, ofEmployee ? employeeMember : companyMember);
    }
    if (found.IsValid()) {
        cSecondPayItem.SetRecNum(found.GetRecNum());
        cSecondPayItem.FeatureSpecialSetup();
        // A partner that exists in the list counts even if the laws gave this tax one side only.
        MarkSides(true, true);
    } else if (bothRecords) {
        // Both sides are wanted but one has no record yet, so a nameless one is begun with the
        // same tax authority as the edited item.
        StartAnew(cSecondPayItem, ofEmployee, "");
        cSecondPayItem.SetOwnTaxAuthority(pEditItem->GetTaxAuthority());
    }
}

void CCPayItemEditStateType::LoadNonGrossList(bool useDefaults, W2TrackingTypeType tracking) {
    cNonGrossTaxabilityList.Load(&GetRecord(), sortByList);
    cNonGrossTaxabilityList.Init(useDefaults, isNew, tracking);
}

CCPayItemEditStateType::Multiplier CCPayItemEditStateType::ChoiceFor(const BalType& multiplier) {
    if (multiplier == MultiplierOf(timeAndAHalf)) return timeAndAHalf;
    return multiplier == MultiplierOf(doubleTime) ? doubleTime : otherMultiplier;
}

// Anything but doubleTime gives time and a half, so otherMultiplier does too; ChoiceFor therefore
// doesn't turn it back into the same choice.
BalType CCPayItemEditStateType::MultiplierOf(Multiplier choice) {
    return choice == doubleTime ? QntyCreate(BalType::positive, 2, 0)
                                : QntyCreate(BalType::positive, 1, 50'000);
}

void CCPayItemEditStateType::CreateWizard(short view) {
    constexpr int noTaxTables = 1935;
    if (!cPayrollLock.LockFeature(nullptr, true)) {
        OVWarnMsgO(ExplainRefusedLock().GetMessage().c_str());
        return Unlock();
    }
    EdListRefreshList(GetPayItemListPtr()).LogFailure();
    if (CCPayItem named; isNew && presetByCaller && *pEditItem->GetName() &&
                         named.StringToItem(pEditItem->GetName(), searchExact, 0)) {
        // An item of the preset's name exists already, so the caller's item is pointed at that
        // record and no wizard is shown.
        pEditItem->ReleaseAllLocks();
        return pEditItem->SetRecNum(named.GetRecNum());
    }
    if (isNew && !m_hasPresetType) {
        // View 5 means type 4. View 0 leaves a preset's type open, so that GetFirstPane asks for
        // it; without a preset it means a deduction.
        const auto type = view ? static_cast<PayItemTypeType>(view - 1) : PAYITEM_ANY;
        presetByCaller ? TakePreset(type) : void(payItemType = view ? type : PAYITEM_DEDUCTION);
    }
    if (!CPayItemTaxTrackingList::Instance().GetPickList(PAYITEM_ANY)) {
        WarnOfPayroll(noTaxTables);
    } else if (FindFormDefinition(GetOVPInstance(), form) && GetFirstPane() != noPane) {
        Wizard(GetOVPInstance(), form, parentWindow, this, GetBindings());
    }
    currentPane = nullptr;
    Unlock();
}

short CCPayItemEditStateType::GetFirstPane() {
    if (isNew && !presetByCaller) return IsCPSOpen() ? anyType : Pane::setupMode;
    Editable();
    const CPayItemTypeType type(payItemType, specialKind);
    // What the caller has left open is asked first.
    if (isNew && payItemType == PAYITEM_ANY) return anyType;
    if (isNew && type.IsStateRec() && GetSides().empty()) return stateTax;
    const short first = type.GetFirstPane(isNew);
    // nextNames is no pane of its own but a marker that GetNamePane resolves.
    return first == nextNames ? GetNamePane() : first;
}

// The buffer offered by the caller stays unused. The answer points into title and holds only until
// title is next changed.
const char* CCPayItemEditStateType::GetFirstPaneTitle(short pane, char (&)[256]) {
    ResetTitle(pane);
    return title.c_str();
}

// Locks both items or neither. An item that is already locked counts as a success, so the call can
// be repeated.
bool CCPayItemEditStateType::Editable() {
    const auto lock = [&](CCPayItem& item) {
        LockReturnInfoType info;
        if (item.IsWriteLocked() || item.AcquireWriteLock(&info)) return true;
        if (info.status == LockReturnInfoType::changed) {
            // The record changed in the meantime: it is set up again without a message, but the
            // answer is still false and the lock is not held.
            item.FeatureSpecialSetup();
        } else {
            EdListTellWhyLocked(info, item.GetList(), GetWindow());
        }
        return false;
    };
    if (!lock(*pEmployeeItem)) return false;
    if (lock(*pCompanyItem)) return true;
    // Also gives up an employee lock that was held before this call.
    pEmployeeItem->ReleaseWriteLock();
    return false;
}

// Goes through the two objects themselves, so it works whichever of them is the employee's. After
// a cancel it runs a second time when CreateWizard ends.
void CCPayItemEditStateType::Unlock() {
    for (CCPayItem* item : {pEditItem, &cSecondPayItem}) {
        item->ReleaseAdditionalWriteLocks();
        item->ReleaseWriteLock();
        item->DropChanges();
    }
}

bool CCPayItemEditStateType::OnCancel(short) {
    Unlock();
    return true;
}

std::vector<FormBinding> CCPayItemEditStateType::GetBindings() {
    using Item = CCPayItem;
    // The bindings keep these two items; swapping the pointers later would not reach fields that
    // are already bound.
    Item &company = *pCompanyItem, &employee = *pEmployeeItem;
    const auto isEmployees = [this] { return hasEmployeeItem; };
    std::vector<FormBinding> bindings{
        {easySetupButton, &setupMode},
        {firstCategoryButton, &easySetupCategory},
        {typeButtons, &typeChoice},
        {wageKindButtons, &wageKind},
        {wageSubKindButtons, &wageSubKind},
        {stateField, &state},
        {withholdingButton, &stateTaxKind},
        {localityField, &locality, localityPickList ? localityPickList : FilledLater()},
        {paidByEmployeeButton, &localTaxPaidByCompany},

        {companyNameField, company.ListNameBinder()},
        {employeeNameField, employee.ListNameBinder()},
        {companyAllocateBox, company.AllocateCostBinder()},
        {employeeAllocateBox, employee.AllocateCostBinder()},
        {inactiveBox, &inactive},
        {timeAndAHalfButton, &otChoice},
        {multiplierField, &otMultiplier},

        {agencyField, BindReference(*pEditItem, &Item::GetTaxAuthority, &Item::SetOwnTaxAuthority)},
        {stateIDField, pEditItem->StateIDBinder()},
        {expenseField, BindReference(company, &Item::GetExpenseAccount, &Item::SetExpenseAccount)},
        {companyLiabilityField,
         BindReference(company, &Item::GetLiabilityAccount, &Item::SetLiabilityAccount)},
        {employeeLiabilityField,
         BindReference(employee, &Item::GetLiabilityAccount, &Item::SetLiabilityAccount)},

        {trackingField, &w2Tracking, FilledLater()},
        {affectedTaxesTable, NonGrossListTableProc},
        {taxedItemsTable, GrossListTableProc},
        {reducingItemsTable, GrossDeductListTableProc},
        {noQuantityButton, &basedOnQuantity},
        {timeOffBox, new Property<bool>([this] { return quantityIsHours != quantityIsNoHours; },
                                        [this](bool isChecked) {
                                            // Any kind of hours shows as checked, but checking the
                                            // box always stores hours paid.
                                            quantityIsHours =
                                                isChecked ? quantityIsHoursPaid : quantityIsNoHours;
                                            return Result::ok;
                                        })},
        {grossButton, &adjustGross},
        {amountField, BindShownAmount(defaultAmount, isEmployees)},
        {limitField, BindShownAmount(limit, isEmployees)},
        {limitTypeField, &limitType},
        {withoutCreditButton, pEditItem->FUTA_CreditBinder()},
        {rewriteFutaButtons, &futaRewrite},
    };
    // Both sides are bound whether or not they are marked, because the choice of a state or type
    // in the form can still bring one in.
    for (const Side& side : {GetSide(false), GetSide(true)}) {
        bindings.push_back({side.objects.rate, BindRate(side.item)});
        bindings.push_back({side.objects.pick, &side.rates.choice, FilledLater()});
        for (int quarter = 0; quarter < rateQuarters; ++quarter) {
            // The payer is copied into the function because side is gone after the loop, while the
            // rates it refers to are members and remain.
            bindings.push_back({side.objects.quarterRates[quarter],
                                BindShownAmount(side.rates.quarters[quarter],
                                                [is = side.isEmployees] { return is; })});
            bindings.push_back({side.objects.quarterPicks[quarter],
                                &side.rates.quarterChoices[quarter], FilledLater()});
        }
    }
    return bindings;
}
