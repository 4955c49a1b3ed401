#include "lists/pricing/el_billingratelevel_form.h"

#include "frame/refused_setters.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;
using namespace BillingRateLevelForm;

namespace {

constexpr LevelTableInfo tableInfo{.markAllBox = selectAllBox,
                                   .getItemViews = CBillingRateLevel::GetItemViewList,
                                   .hasUnits = false,
                                   .amountForPercentageItem = 1580,
                                   .percentageNotAllowed = 1581,
                                   .negativeForInventory = 1582};

constexpr short adjustDialog = 2003;
constexpr short rateControls[] = {rateField, rateLabel, rateUnit};
constexpr int typeOfExistingLevel = 7, typeOfNewLevel = 8;
constexpr int becomesInactive = 15160, assignToNames = 2245;

}  // namespace

BillingRateLevelEditState::BillingRateLevelEditState(const CBillingRateLevel& level)
    : LevelEditState(level, tableInfo) {}

void BillingRateLevelEditState::LoadFromElement(const CAbstractEdListElement& element,
                                                bool fromDuplicate) {
    const auto& level = static_cast<const CBillingRateLevel&>(element);
    Reset(fromDuplicate);
    m_isNew = level.IsNew();
    type = m_startingType =
        m_isNew && !fromDuplicate ? BILLINGRATELEVEL_TYPE_FIXED : level.GetType();
    rate = m_startingRate = IsPerItem() ? noPrice : level.GetFixedRate();
    markupType = CBillingRateLevel::fromStandardRate;
}

bool BillingRateLevelEditState::IsDirty() const {
    if (isDuplicate || (!m_isNew && type != m_startingType)) return true;
    if (IsPerItem()) return m_prices.AnyPriceChanged();
    return rate != m_startingRate || (rate.flags ^ m_startingRate.flags) & BalType::neverSet;
}

std::vector<FormBinding> BillingRateLevelEditState::GetBindings() {
    const auto setRate = [this](const BalType& entered) {
        rate = OrNoPrice(entered);
        return Result::ok;
    };
    return {{fixedButton, &type},
            {rateField, Bind<BalType>([this] { return rate; }, setRate)},
            {itemTable, static_cast<TableSourceBase*>(this)},
            {selectAllBox, &markAll}};
}

void BillingRateLevelEditState::UpdatePriceControlsState(FormWinTag* form) {
    Enable(form, m_prices.AnyRowMarked(), adjustButton);
}

bool BillingRateLevelEditState::AskForAdjustment(FormWinTag* form) {
    struct Adjustment : Dialog {
        explicit Adjustment(const LevelEditState& edited) : state(edited) {}
        void OnReady() override { FormWinSetObjFormat(m_form, percentField, percentFormat, 0); }
        bool OnSave() override { return state.MayAdjust(); }
        const LevelEditState& state;
    } dialog(*this);
    return dialog.RunModal(GetOVListsInstance(), adjustDialog, form,
                           {{percentField, PercentBinder()},
                            {directionField, &direction},
                            {markupField, &markupType}}) == buttonOK;
}

LevelEditState* CBillingRateLevel::NewEditState() const {
    return new BillingRateLevelEditState(*this);
}

void CBillingRateLevel::InitializeEditForm(FormWinTag* form, short view) {
    LevelElement::InitializeEditForm(form, view);
    BillingRateLevelEditState* state = BillingRateLevelEditState::Of(form);
    if (!state) return;
    if (view > 0 && IsNew()) state->type = GetType();
    FormWinSetObjFormat(form, rateField, LevelEditState::moneyFormat, 0);
    const int aboutType = IsNew() ? typeOfNewLevel : typeOfExistingLevel;
    FormWinSetObjTitle(form, typeLabel, Text(Strings::billingRateLevels, aboutType).c_str());
    state->UpdatePriceControlsState(form);
    SetTypeUI(form);
}

void CBillingRateLevel::SetTypeUI(FormWinTag* form) {
    const BillingRateLevelEditState* state = BillingRateLevelEditState::Of(form);
    if (!state) return;
    const bool isPerItem = state->IsPerItem();
    FormWinUseLayout(form, form->module, state->GetLayoutId());
    Enable(form, !isPerItem, rateControls);
    Show(form, isPerItem, itemTable, selectAllBox, adjustButton);
    Show(form, IsNotNew() && !isPerItem, fixedTitle);
    Show(form, IsNotNew() && isPerItem, perItemTitle);
    FormMgrRefresh(form, 1);
}

ResultCode CBillingRateLevel::FieldDataChanged(FormWinTag* form, short object) {
    if (object == fixedButton || object == perItemButton) SetTypeUI(form);
    return Result::ok;
}

// The rate of a new level is entered between the two kinds.
short CBillingRateLevel::BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) {
    constexpr std::pair<short, short> steps[] = {
        {fixedButton, rateField}, {rateField, perItemButton}, {perItemButton, buttonOK}};
    const BillingRateLevelEditState* state = BillingRateLevelEditState::Of(form);
    if (!state || IsNotNew() || state->IsPerItem() || key->m_code != KeyEvenInfoTag::tab) return 0;
    for (const auto& [from, to] : steps) {
        if (from != object) continue;
        FormWinSelectObj(form, to, 0);
        return 1;
    }
    return 0;
}

ResultCode CBillingRateLevel::FormButtonClick(FormWinTag* form, short object, short) {
    BillingRateLevelEditState* state = BillingRateLevelEditState::Of(form);
    if (!state) return clickGoOn;
    if (object == inactiveBox && GetIsHidden() &&
        OVActionMessageO(GetOVWinInstance(), becomesInactive) == 0) {
        SetIsHidden(false);
        FormWinRefreshObj(form, inactiveBox);
    }
    if (object == selectAllBox) {
        state->markAll ? AddAndSelectAllItems(state) : DeselectAndRemoveUnchangedItems(state);
        state->ShowMarks(form);
    }
    ASingleUserOnlyFeature alone;
    if (object == adjustButton && alone.AcquireLock(LevelEditState::adjustingFeature) &&
        state->AskForAdjustment(form)) {
        AdjustAllSelectedBillingRates(form, state);
    }
    return clickGoOn;
}

// A row whose rate can't be adjusted keeps it.
void CBillingRateLevel::AdjustAllSelectedBillingRates(FormWinTag* form,
                                                      BillingRateLevelEditState* state) {
    const BalType percentage = state->GetSignedPercent();
    state->AdjustMarked(
        [&](PriceLevelTableRow& row) { AdjustBillingRate(&row, state->markupType, percentage); });
    FormMgrRefresh(form, 1);
}

ResultCode CBillingRateLevel::Validate(FormWinTag* form, void* editState) {
    const ResultCode result = LevelElement::Validate(form, editState);
    const BillingRateLevelEditState* state = BillingRateLevelEditState::From(editState);
    if (Result::Failed(result) || !form || !state || state->IsPerItem()) return result;
    return state->rate.IsNeverSet() ? BillingRateLevelResult::fixedRateMissing : result;
}

// Said when the level is saved, so that nobody waits for the answer.
void CBillingRateLevel::ElementPostProcess(void*) {
    const auto isModeless = [&](FormWinTag* form) {
        return EdListGetFormElement(form) == this && !FormWinIsModal(form);
    };
    if (WasSavedAsNew() && std::ranges::any_of(EdListGetEditForms(GetList()), isModeless)) {
        OneTimeNotice(assignToNames);
    }
}

void CBillingRateLevel::FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) {
    LevelElement::FinishSeparateEdit(form, flag, editState);
    const BillingRateLevelEditState* state = BillingRateLevelEditState::From(editState);
    if (!state) return;
    FailSaveOnRefusal(
        {SetType(state->type), SetFixedRate(state->IsPerItem() ? noPrice : state->rate)});
}
