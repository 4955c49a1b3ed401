/*
 * Runs the form in which a price level is edited, either as one percentage or as custom prices for
 * single items. An edit state is loaded from the level, and the form's fields are bound to it, so
 * the level itself stays as it is while the user works. Buttons and field changes adjust the
 * marked rows in that state and show or hide controls to suit the type. On saving,
 * ValidateEditState checks the state and FinishSeparateEdit copies it into the level. Both also
 * cope with having no edit state, when the level's own values are what counts.
 */
#include "lists/pricing/el_pricelevel_form.h"

#include "frame/refused_setters.h"
#include "lists/currency/currency_column.h"
#include "platform/basekit/bal_math.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;
using namespace PriceLevelForm;

namespace {

constexpr LevelTableInfo tableInfo{.markAllBox = markAllBox,
                                   .getItemViews = CPriceLevel::GetItemIterViewList,
                                   .hasUnits = true,
                                   .amountForPercentageItem = 1405,
                                   .percentageNotAllowed = 1406,
                                   .negativeForInventory = 1407};

// SetTypeUI shows this group for a percentage level and adjustControls for one with prices per
// item.
constexpr short fixedControls[] = {willLabel, fixedDirection, byLabel, fixedPercent};
constexpr short adjustControls[] = {adjustLabel, adjustPercent, adjustDirection,
                                    thanLabel,   markupField,   adjustButton};
// These appear only with the user-defined choice; for the others the rounder is filled by
// ApplyRoundChoice.
constexpr short roundingDetails[] = {roundingLabel, methodField, roundToSymbol, roundToField,
                                     plusButton,    minusButton, offsetSymbol,  offsetField};

// Numbers of texts in Strings::priceLevels, so they must match that table.
enum LevelText {
    aboutFixed = 1,
    aboutPerItem = 2,
    costTitle = 8,
    priceTitle = 9,
    customTitle = 10,
    adjustAnswer = 20,
    leaveAnswer = 21,
    cancelAnswer = 22
};
constexpr int unappliedTitle = 236, unappliedQuestion = 237;
constexpr int offsetTooLarge = 1631;

}  // namespace

PriceLevelEditState::PriceLevelEditState(const CPriceLevel& level)
    : LevelEditState(level, tableInfo) {}

void PriceLevelEditState::LoadFromElement(const CAbstractEdListElement& element,
                                          bool fromDuplicate) {
    // The element must be a CPriceLevel, as the cast isn't checked.
    const auto& level = static_cast<const CPriceLevel&>(element);
    Reset(fromDuplicate);
    type = level.GetType();
    // A level with prices per item starts from 0 percent, so an untouched percentage doesn't look
    // like an adjustment still to be applied.
    m_storedValue = m_appliedPercent = BalType_ZERO_PCT;
    if (!IsPerItem()) {
        // Size and direction are held apart, as the form has a control for each: a stored -10%
        // becomes 10% and `lower`.
        m_storedValue = level.GetPLValue();
        // A level that has no percentage yet is meant to lower prices.
        direction = m_storedValue.IsNegative() || m_storedValue.IsBlank() ? lower : higher;
        percent = BalAbs(m_storedValue);
    }
    if (level.IsNew() && !fromDuplicate) {
        // A new level takes the type used last; whatever isn't per item counts as a fixed
        // percentage. InitializeEditForm may still put the level's own type back.
        const bool wasPerItem = PrefGetPrefHandle()->GetLastPriceLevelType() == PRICELEVEL_PER_ITEM;
        type = wasPerItem ? PRICELEVEL_PER_ITEM : PRICELEVEL_FIXED;
    }
    markupType = m_appliedMarkupType = MARKUP_STANDARD_PRICE;
    rounder = level.GetRounder();
    // Must come before the rounder is remembered below. Otherwise whatever the choice sets in it
    // would make an untouched form look changed.
    ApplyRoundChoice(FindRoundChoice());
    m_storedRounder = m_appliedRounder = rounder;
    // A level without a currency is compared as one in the home currency, so showing that in the
    // field is no change.
    m_storedCurrency = OrHomeCurrency(level.GetCurrencyId());
    currency.SetRecNum(m_storedCurrency);
}

ResultCode PriceLevelEditState::ApplyRoundChoice(PriceRoundChoiceType choice) {
    // The `::` picks the free function, which this method would otherwise hide. The choice is
    // taken over only if the rounder was not refused, so the two stay in step.
    const ResultCode result = ::ApplyRoundChoice(rounder, choice);
    if (!Result::Failed(result)) roundChoice = choice;
    return result;
}

bool PriceLevelEditState::IsRoundingOffsetValid() const { return !rounder.IsOffsetTooLarge(); }

bool PriceLevelEditState::IsDirty() const {
    // With prices per item, a percentage that was typed but not applied makes no difference here;
    // only prices that changed do. A duplicate is dirty from the start, since it has yet to be
    // saved.
    const bool pricesDiffer =
        IsPerItem() ? m_prices.AnyPriceChanged() : GetSignedPercent() != m_storedValue;
    return isDuplicate || pricesDiffer || rounder != m_storedRounder ||
           currency.GetRecNum() != m_storedCurrency;
}

// Compares the settings with those of the last adjustment. After 5% higher was applied, switching
// to lower gives -5% and so an open adjustment, as does marking a further row. Without a marked
// row there is nothing to apply.
bool PriceLevelEditState::HasUnappliedAdjustment() const {
    return IsPerItem() && m_prices.AnyRowMarked() &&
           (markupType != m_appliedMarkupType || GetSignedPercent() != m_appliedPercent ||
            rounder != m_appliedRounder || m_prices.AnyNewlyMarked());
}

void PriceLevelEditState::RememberAppliedAdjustment() {
    m_appliedPercent = GetSignedPercent();
    m_appliedRounder = rounder;
    m_appliedMarkupType = markupType;
    // From here on the present marks count as old, so only rows marked later make AnyNewlyMarked
    // true.
    m_prices.AcceptMarks();
}

// The bindings point into this object, which must therefore outlive them. The setters hand back
// the rounder's result, so a refused value can be reported.
std::vector<FormBinding> PriceLevelEditState::GetBindings() {
    auto* choice = Bind<PriceRoundChoiceType>([this] { return roundChoice; },
                                              [this](auto to) { return ApplyRoundChoice(to); });
    auto* method =
        Bind<RoundingMethodType>([this] { return rounder.GetRoundingMethod(); },
                                 [this](auto to) { return rounder.SetRoundingMethod(to); });
    auto* roundTo = Bind<BalType>([this] { return rounder.GetRoundToAmount(); },
                                  [this](auto to) { return rounder.SetRoundToAmount(to); });
    auto* sign = Bind<OffsetSignType>([this] { return rounder.GetOffsetSign(); },
                                      [this](auto to) { return rounder.SetOffsetSign(to); });
    // The buttons beside the field give the sign.
    auto* offset =
        Bind<BalType>([this] { return BalAbs(rounder.GetRoundOffset()); },
                      [this](auto to) {
                          // The sign has to be read before the new offset replaces it, since the
                          // field shows only the size. With -0.05 stored and 0.10 typed, the minus
                          // is kept and the offset becomes -0.10.
                          const OffsetSignType chosen = rounder.GetOffsetSign();
                          const ResultCode result = rounder.SetRoundOffset(to);
                          return Result::Failed(result) ? result : rounder.SetOffsetSign(chosen);
                      });
    // Direction and percentage each appear twice, as the fixed and the adjusting controls edit the
    // same values; only one group is shown at a time.
    return {{typeField, &type},
            {currencyField, &currency},
            {itemTable, static_cast<TableSourceBase*>(this)},
            {markAllBox, &markAll},
            {adjustPercent, PercentBinder()},
            {adjustDirection, &direction},
            {markupField, &markupType},
            {fixedDirection, &direction},
            {fixedPercent, PercentBinder()},
            {roundChoiceField, choice},
            {methodField, method},
            {roundToField, roundTo},
            {plusButton, sign},
            {offsetField, offset}};
}

void PriceLevelEditState::UpdatePriceControlsState(FormWinTag* form) {
    // Only a level with prices per item and no marked row has its controls disabled. A percentage
    // level has no rows to mark but still needs its rounding controls.
    CPriceLevel::EnablePriceControls(form, IsPerItem() && !m_prices.AnyRowMarked()
                                               ? CPriceLevel::disablePriceControls
                                               : CPriceLevel::enablePriceControls);
}

void PriceLevelEditState::UpdatePriceColumnTitles() {
    // There may be no table yet, and without currencies the titles name none.
    if (!m_table || !UsesCurrencies()) return;
    const auto entitle = [&](short column, LevelText title, const CCurrency& of) {
        TitleWithCurrency(*m_table, column, Text(Strings::priceLevels, title), of);
    };
    // Cost and standard price are titled with the home currency, the custom price with that of the
    // level.
    const CCurrency home(HomeCurrencyId(), featurePlain);
    entitle(costColumn, costTitle, home);
    entitle(priceColumn, priceTitle, home);
    entitle(customPriceColumn, customTitle, CCurrency(GetCurrencyId(), featurePlain));
}

// Prices that were in the home currency still are.
void PriceLevelEditState::OnNotify(const CNotifyDataPrefsChanged* change) {
    // Other preferences have no bearing on the currency, so the form is left alone.
    if (!AreCurrenciesChanged(*change->m_hOldPrefs, *change->m_hNewPrefs)) return;
    // Has to come before the titles are renewed, because they read the currency that this may
    // change.
    m_currencyFollower.Follow(m_storedCurrency, currency, *change);
    UpdatePriceColumnTitles();
    if (!m_table) return;
    // The form is reached through the table, hence the check above. SetTypeUI then shows or hides
    // the currency field to suit the new preferences.
    FormWinTag& form = m_table->window;
    static_cast<CPriceLevel*>(EdListGetFormElement(&form))->SetTypeUI(&form);
}

LevelEditState* CPriceLevel::NewEditState() const { return new PriceLevelEditState(*this); }

void CPriceLevel::InitializeEditForm(FormWinTag* form, short view) {
    LevelElement::InitializeEditForm(form, view);
    PriceLevelEditState* state = PriceLevelEditState::Of(form);
    if (!state) return;
    // LoadFromElement has put the type used last into the state of a new level; for such a view
    // the level's own type wins.
    if (view > 0 && IsNew()) state->type = GetType();
    // Both fields show the same percentage, so they need the same format.
    for (const short field : {fixedPercent, adjustPercent}) {
        FormWinSetObjFormat(form, field, LevelEditState::percentFormat, 0);
    }
    for (const short field : {roundToField, offsetField}) {
        FormWinSetObjFormat(form, field, LevelEditState::moneyFormat, 0);
    }
    // The type can be chosen only for a new level, and a duplicate keeps that of its model.
    Enable(form, IsNew() && !state->isDuplicate, typeField);
    SetStdCurrencyDropdownBehavior(form->Find(currencyField));
    Show(form->Find(itemTable)->rows.get(), PrefGetPrefHandle()->GetUoMFeature() != 0,
         LevelEditState::unitColumn);
    state->UpdatePriceColumnTitles();
    // Comes last, as it arranges the controls by the type settled above.
    SetTypeUI(form);
}

// Fits layout, explanation and controls to the type in the state, not to that of the level, which
// changes only on saving. It can be called again whenever type, rounding choice or preferences
// change.
void CPriceLevel::SetTypeUI(FormWinTag* form) {
    PriceLevelEditState* state = PriceLevelEditState::Of(form);
    if (!state) return;
    const bool isPerItem = state->IsPerItem();
    FormWinUseLayout(form, form->module, state->GetLayoutId());
    Show(form, isPerItem, itemTable, markAllBox, adjustControls);
    Show(form, !isPerItem, fixedControls);
    FormWinSetObjTitle(form, explanation,
                       Text(Strings::priceLevels, isPerItem ? aboutPerItem : aboutFixed).c_str());
    state->UpdatePriceControlsState(form);
    ShowHideRounding(form, state->roundChoice);
    Show(form, isPerItem && UsesCurrencies(), currencyLabel, currencyField);
    // While the level is in use its currency is shown but can't be changed.
    if (isPerItem && UsesCurrencies()) Enable(form, !InUse(false), currencyField);
}

void CPriceLevel::ShowHideRounding(FormWinTag* form, PriceRoundChoiceType choice) {
    const bool hasDetails = choice == ROUNDCHOICE_USER_DEFINED;
    // The form must have an edit state here; callers check that first.
    BalTypeRounder& rounder = PriceLevelEditState::Of(form)->rounder;
    // The user-defined details make no sense without a method, so rounding up is filled in. This
    // changes the state and not just the display, and the refresh below brings it into the field.
    if (hasDetails && rounder.GetRoundingMethod() == ROUND_NONE)
        rounder.SetRoundingMethod(ROUND_UP);
    Show(form, hasDetails, roundingDetails);
    Show(form, !hasDetails, roundUpLabel);
    FormMgrRefresh(form, 1);
}

void CPriceLevel::EnablePriceControls(FormWinTag* form, PriceControlsAction action) {
    Enable(form, action == enablePriceControls, adjustControls, roundUpLabel, roundChoiceField,
           roundingDetails);
}

// Reads the new values from the state, so the bindings must have stored them before this is
// called.
ResultCode CPriceLevel::FieldDataChanged(FormWinTag* form, short object) {
    PriceLevelEditState* state = PriceLevelEditState::Of(form);
    if (!state) return Result::ok;
    if (object == typeField) SetTypeUI(form);
    if (object == roundChoiceField) ShowHideRounding(form, state->roundChoice);
    if (object == currencyField) {
        // Prices of marked rows are worked out again in the new currency, and this then counts as
        // the applied adjustment.
        AdjustAllSelectedPrices(form, state);
        state->UpdatePriceColumnTitles();
    }
    return Result::ok;
}

// Answers clickGoOn to let the click take its normal course and clickStay to end it here.
ResultCode CPriceLevel::FormButtonClick(FormWinTag* form, short object, short) {
    PriceLevelEditState* state = PriceLevelEditState::Of(form);
    if (!state) return clickGoOn;
    if (object == markAllBox) {
        state->markAll ? AddAndSelectAllItems(state) : DeselectAndRemoveUnchangedItems(state);
        state->ShowMarks(form);
        return clickStay;
    }
    if (object == adjustButton) return DoAdjustClick(state, form);
    const bool saves = object == buttonOK || object == buttonNext;
    // Only a click that saves can lose an adjustment that was set up but never applied, so only
    // then is the user asked.
    if (!saves || !state->HasUnappliedAdjustment()) return clickGoOn;

    // The answer is the position of the button, so this order must match that of the buttons
    // below.
    enum { adjust, leave, cancel };
    const std::size_t answer = ShowMessage({.kind = ScreenMessage::question,
                                            .title = Text(Strings::formQuestions, unappliedTitle),
                                            .text = Text(Strings::formQuestions, unappliedQuestion),
                                            .buttons = {Text(Strings::priceLevels, adjustAnswer),
                                                        Text(Strings::priceLevels, leaveAnswer),
                                                        Text(Strings::priceLevels, cancelAnswer)},
                                            .safe = cancel,
                                            .help = {}});
    // A successful adjustment answers clickGoOn, so saving continues; a refused one keeps the form
    // open.
    if (answer == adjust) return DoAdjustClick(state, form);
    return answer == leave ? clickGoOn : clickStay;
}

ResultCode CPriceLevel::DoAdjustClick(PriceLevelEditState* state, FormWinTag* form) {
    // Has to stay a local of the whole method, so that it lives until the prices are adjusted.
    ASingleUserOnlyFeature alone;
    if (!alone.AcquireLock(LevelEditState::adjustingFeature)) return clickStay;
    // Both checks come before the first row is touched, so a refusal leaves the prices as they
    // were and puts the user in the field concerned.
    if (!state->IsRoundingOffsetValid()) {
        OVWarnMsgO(Text(Strings::refusals, offsetTooLarge).c_str());
        FormWinSelectObj(form, offsetField, 0);
        return clickStay;
    }
    if (!state->MayAdjust()) {
        FormWinSelectObj(form, adjustPercent, 0);
        return clickStay;
    }
    AdjustAllSelectedPrices(form, state);
    return clickGoOn;
}

// A row whose price can't be adjusted keeps it.
void CPriceLevel::AdjustAllSelectedPrices(FormWinTag* form, PriceLevelEditState* state) {
    // Read once, so that the same signed percentage goes to every row.
    const BalType percentage = state->GetSignedPercent();
    state->AdjustMarked([&](PriceLevelTableRow& row) {
        AdjustCustomPrice(&row, state->markupType, percentage, state->rounder, state->currency,
                          state->type);
    });
    // Without this, saving right after an adjustment would ask whether to apply it again.
    state->RememberAppliedAdjustment();
    FormMgrRefresh(form, 1);
}

ResultCode CPriceLevel::ValidateEditState(void* editState) const {
    const PriceLevelEditState* state = PriceLevelEditState::From(editState);
    if (!state) {
        // No edit state means that the level isn't being saved from this form. A restored one is
        // accepted without a check of its rounding.
        if (EdListIsRestored(*this)) return Result::ok;
        const auto* stored = IsNew() ? nullptr : static_cast<const CPriceLevel*>(GetStoredData());
        // The rounding is judged against what is stored, or against a default rounder for a new
        // level.
        const BalTypeRounder old = stored ? stored->GetRounder() : BalTypeRounder();
        return GetRounder().CanFollow(old) ? Result::ok : PriceLevelResult::offsetTooLarge;
    }
    if (!state->IsRoundingOffsetValid()) return PriceLevelResult::offsetTooLarge;
    // The percentage is checked only where it will be saved; with prices per item it merely served
    // to adjust rows.
    const ResultCode refusal =
        state->IsPerItem() ? Result::ok : CheckValue(state->GetSignedPercent());
    if (Result::Failed(refusal)) return refusal;
    // A customer may have been given the level since the form was opened.
    return ValidateCurrencyId(state->GetCurrencyId());
}

void CPriceLevel::FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) {
    LevelElement::FinishSeparateEdit(form, flag, editState);
    const PriceLevelEditState* state = PriceLevelEditState::From(editState);
    // The type must be set first, because IsPerItem below asks the level and not the state.
    if (state) FailSaveOnRefusal({SetType(state->type)});
    const bool hasCurrency = IsPerItem() && UsesCurrencies();
    if (!state) {
        // A new level saved without the form has had no currency filled in, so it gets the home
        // currency unless it brings one.
        if (IsNew() && hasCurrency && GetCurrencyId() == 0) SetCurrencyId(HomeCurrencyId());
        return;
    }
    BalType percentage = state->GetSignedPercent();
    percentage.flags |= BalType::quantity;
    // The setters run in the order written, and all of them before the refusals are looked at. A
    // percentage level gets currency 0, and one with prices per item gets noPrice, so neither
    // keeps leftovers of the other type.
    FailSaveOnRefusal({SetRoundingMethod(state->rounder.GetRoundingMethod()),
                       SetRoundToAmount(state->rounder.GetRoundToAmount()),
                       SetRoundingOffset(state->rounder.GetRoundOffset()),
                       SetCurrencyId(hasCurrency ? state->GetCurrencyId() : 0),
                       SetPLValue(IsPerItem() ? noPrice : percentage)});
}

// The next new level starts with the type of this one.
void CPriceLevel::ElementPostProcess(void*) {
    // Spares a write of the preferences when the type is the same as last time.
    if (PrefGetPrefHandle()->GetLastPriceLevelType() == GetType()) return;
    // A failure is only logged; the next new level then just starts with the earlier type.
    PrefsChange([&](PrefsTag& preferences) {
        preferences.SetLastPriceLevelType(GetType());
    }).LogFailure();
}
