// What the wizard's panes show, and how that follows what a person enters.
#include <cstdarg>

#include "frame/module.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/list_choices.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/sql_elf_list.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;
using namespace PayItemWizard;
using State = CCPayItemEditStateType;

namespace {

// Views are numbered one above the account types, as they are for names in SetUpLiability with
// NAME_VENDOR + 1.
constexpr short liabilityView = ACCNT_OTHER_CURRENT_LIABILITY + 1, expenseView = ACCNT_EXPENSE + 1;

// Empty for entry 0.
std::string OwnText(int list, int entry) {
    // The returned std::string is built before the temporary TString goes away, so taking its
    // c_str() here is fine.
    return entry ? Util::TString(GetOVListsInstance(), list, entry).c_str() : "";
}

// Entry 0 blanks the object, which the callers use when an item has no example or explanation.
void SetPrompt(FormMgrTag* form, short object, int entry) {
    FormWinSetObjTitle(form, object, OwnText(PayItemStrings::prompts, entry).c_str());
}

// The entries of PayItemStrings::defaultNames by which the title calls special items.
constexpr std::pair<SpecialPayItemType, int> namesOfKinds[] = {
    {SPECIAL_PAY_SICK_SALARY, 8},
    {SPECIAL_PAY_VACATION_SALARY, 9},
    {SPECIAL_PAY_SICK_HOURLY, 12},
    {SPECIAL_PAY_VACATION_HOURLY, 13},
    {SPECIAL_PAY_MEDICARE_COMPANY, 18},
    {SPECIAL_PAY_MEDICARE_EMPLOYEE, 18},
    {SPECIAL_PAY_SOCIAL_SECURITY_COMPANY, 19},
    {SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE, 19},
    {SPECIAL_PAY_FEDERAL_WITHHOLDING, 1},
    {SPECIAL_PAY_FEDERAL_UNEMPLOYMENT, 4},
    {SPECIAL_PAY_EARNED_INCOME_CREDIT, 17},
};

// Special kinds are tried first because they share a type with plain items: sick salary is found
// as entry 8 before PAYITEM_SALARY could give it entry 7. A federal tax that matches no special
// kind gets no name.
std::string NameOfKind(const CCPayItem& item) {
    constexpr int salary = 7;
    for (const auto& [kind, entry] : namesOfKinds) {
        if (item.IsSpecial(kind)) return OwnText(PayItemStrings::defaultNames, entry);
    }
    switch (item.GetPayItemType()) {
        case PAYITEM_SALARY:
            return OwnText(PayItemStrings::defaultNames, salary);
        case PAYITEM_FEDERAL_TAX:
            return {};
        case PAYITEM_OTHER_TAX:
            return GetLocalityName(item.GetLocality());
        default:
            return OwnText(PayItemStrings::types, item.GetTypeInfo().GetStrId());
    }
}

// Payroll is paid in the home currency.
class HomeOrForeignCurrencyAccountFilter final : public FOEditFilter {
  public:
    // AdjustCurrencyFilterOnAccounts removes an earlier filter by this number, so GetClass must
    // return the same one.
    static constexpr short filterClass = 35;
    bool Admits(const CAbstractEdListElement& account) const override {
        // The cast relies on the list holding accounts; the filter is put on liability and expense
        // fields alone.
        return !static_cast<const CAccnt&>(account).IsForeignCurrency();
    }
    short GetClass() const override { return filterClass; }
};

}  // namespace

// Uses the object's caption as a pattern if it holds "%1". A caption "Pays %1 now" with the text
// "5.00" becomes "Pays 5.00 now"; without the mark the text replaces the whole caption. The mark
// is used up, so a second call on the same caption replaces all of it.
void InsertStrings(FormMgrTag* form, short object, const char* format, ...) {
    FormObjTag* found = form->Find(object);
    if (!found) return;
    // Copied first, since the formatting below writes its result into the same caption.
    std::string around = found->caption;
    std::va_list arguments;
    va_start(arguments, format);
    FormObjSprintfV(form, object, format, arguments);
    va_end(arguments);
    if (const std::size_t place = around.find("%1"); place != around.npos) {
        found->caption = around.replace(place, 2, found->caption);
    }
}

void State::ResetTitle(short pane) {
    constexpr int addsItem = 48, editsItem = 49, addsAnyItem = 50;
    constexpr std::size_t longestTitle = 199;
    // The title stays empty on a later pane for which no side has been marked.
    title.clear();
    // These panes come before there is a definite item, so they get the general title even if a
    // record from an earlier choice still exists.
    if ((pane >= anyType && pane <= typeWithTaxList) || pane == typeWithLiability ||
        (pane >= Pane::setupMode && pane <= easySetup)) {
        title = Text(Strings::payrollLabels, addsAnyItem);
    } else if (hasEmployeeItem || hasCompanyItem) {
        const CCPayItem& item = GetRecord();
        // A state item is led by its abbreviation, as in "CA-" before the name of its kind.
        std::string what = (item.GetIsStateRec() ? stateAbbrev + "-" : "") + NameOfKind(item);
        const bool showsName = item.HasTaxList() || item.IsUserDefinedTax() ||
                               DoPayItemTypesMatch(item.GetPayItemType(), PAYITEMS_SALARY_OR_WAGE);
        // An item that has no name yet shows just its kind, without a trailing colon.
        if (showsName && *item.GetName()) what += std::string(":") + item.GetName();
        title = Text(Strings::payrollLabels, isNew ? addsItem : editsItem, what)
                    .substr(0, longestTitle);
    }
}

void State::OnPaneCreated(FormMgrTag* form, short pane) {
    constexpr int creditsAccount = 95;
    // Stored before anything else because the SetUp methods and WarnOfSample work on currentPane
    // rather than take the form.
    currentPane = form;
    ResetTitle(pane);
    SetTitle(title.c_str());
    if (taxTableMode && ShowsRates(pane)) WarnOfSample();
    CPayItemTypeType type(payItemType);
    switch (pane) {
        case Pane::setupMode:
            Enable(form, PayrollSetupOV::IsAvailable(), easySetupButton);
            return Show(form, !PayrollSetupOV::IsAvailable(), noEasySetupNote);
        case anyType:
        case typeWithLiability:
            // What an earlier round through the wizard settled is dropped here, so that going back
            // to the choice of type starts without a tax's state or special kind.
            taxTableMode = false;
            specialKind = SPECIAL_PAY_NONE;
            state = STATE_NONE;
            [[fallthrough]];
        case typeWithTaxList:
            // No side is marked while the type is still open; ChooseType marks them on Next.
            return MarkSides(false, false);
        case stateTax:
            Show(form, false, noStateTaxButton);
            return UpdateStateTaxPane(state);
        case otherTax:
            // Zero means nothing has been chosen, and ChooseOtherTax wouldn't let the person go on
            // with it, so the pane begins with the user-defined tax.
            if (locality == 0) locality = userDefinedLocality;
            FormMgrSetObjPickListHandle(form, localityField, BuildLocalityPickList(true));
            taxTableMode = true;
            // For a known locality the question of who pays isn't asked; it appears just for a tax
            // that the person defines.
            return ShowPaidBy(locality == userDefinedLocality);
        case regularOrTimeOff:
            return Enable(form, payItemType == PAYITEM_HOURLY_WAGE, overtimeButton);
        case companyName:
        case employeeName:
        case bothNames:
            return SetUpNames(pane);
        case overtime:
            return SetUpOvertime();
        case companyAgency:
            SetUpLiability(false);
            // The company's pane holds the expense account as well as the liability, so it needs
            // both set up.
            [[fallthrough]];
        case expenseAccount:
            return SetUpExpense();
        case bothAgency:
            // Both calls write the shared agency and state number fields. The company's comes
            // second, so its prompt and its choice of whether the number is shown are what remain.
            SetUpLiability(true);
            return SetUpLiability(false);
        case liabilityAccount:
            if (pEmployeeItem->IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT)) {
                SetPrompt(form, wizardPaneTitle, creditsAccount);
            }
            [[fallthrough]];
        case employeeAgency:
            return SetUpLiability(true);
        case taxTracking:
            return SetUpTracking();
        case taxedItems:
        case affectedTaxes:
            Show(form, !PSRestrictPItemDefaultTaxabilityButton(GetRecord()), defaultsButton,
                 defaultsText);
            return SetUpTaxability(pane == taxedItems ? taxedItemsTable : affectedTaxesTable,
                                   taxListTitle, type.GetTaxListTitle(GetRecord()));
        case reducingItems:
            return SetUpTaxability(reducingItemsTable, reducingListTitle,
                                   type.GetDeductListTitle(GetRecord()));
        case byQuantity:
            return SetUpQuantity();
        case grossOrNet:
            // Read from the record first, because the description depends on adjustGross.
            adjustGross = GetRecord().GetAdjustGross();
            return SetGrossNetDescription();
        case amountAndLimit:
            return SetUpAmountAndLimit();
        case futaCredit:
            return SetUpFutaCredit();
        default:
            // Quarter panes have their own set-up. Of the others, just the single rate panes and
            // commissionRate need their rates put in, once for each side that takes part.
            if (IsQuarterPane(pane)) return SetUpQuarters(pane);
            if (!IsSingleRatePane(pane) && pane != commissionRate) return;
            for (const Side& side : GetSides()) InitializeRate(side);
    }
}

void State::WarnOfSample() {
    constexpr int madeUp = 351;
    const CTaxTable* table = CTaxTable::GetTaxTable();
    // Without a tax table, or with a real one, the pane's title stays as it is.
    if (!table || !table->IsSample()) return;
    std::string& paneTitle = currentPane->Find(wizardPaneTitle)->caption;
    // The old title is passed into the text, so the warning is added to it rather than put in its
    // place.
    paneTitle = Text(Strings::payrollLabels, madeUp, paneTitle);
}

void State::ShowPaidBy(bool isShown) {
    Show(currentPane, isShown, paidByTitle, paidByEmployeeButton, paidByCompanyButton);
}

void State::SetUpNames(short pane) {
    constexpr int howToAllocate = 96;
    // Offered when the preference is on and the item is neither compensation nor handled by the
    // tax table. Of the name panes this is companyName, or whichever one a deduction uses.
    const bool allocates = !taxTableMode && !CPayItemTypeType(payItemType).IsCompensation() &&
                           PrefGetPrefHandleRef()->GetAllocatePayrollCosts() &&
                           (pane == companyName || payItemType == PAYITEM_DEDUCTION);
    Show(currentPane, allocates, companyAllocateBox, employeeAllocateBox, description);
    SetPrompt(currentPane, description, howToAllocate);
    Show(currentPane, !isNew, inactiveText, inactiveBox);
    // Both get the same value so that TakeNames can tell whether the person touched the box and
    // leave the items alone if not.
    inactive = wasInactive = !isNew && pEditItem->GetIsHidden();
    Enable(currentPane, !pEditItem->InactiveEditCheckboxNotAllowed(pEditItem->GetView()),
           inactiveBox);
    for (const Side& side : GetSides()) {
        short example = 0;
        // GetNameTitle returns the prompt and fills in the example's entry. Overtime concerns the
        // company's item alone, hence the test of the side.
        const short prompt =
            CPayItemTypeType(payItemType)
                .GetNameTitle(side.item, example, !side.isEmployees && otMultiplier.IsNonZero());
        SetPrompt(currentPane, side.isEmployees ? employeeNameTitle : companyNameTitle, prompt);
        SetPrompt(currentPane, side.isEmployees ? employeeExample : companyExample, example);
    }
}

void State::AdjustCurrencyFilterOnAccounts(FormMgrTag* form, short object) {
    if (!UsesCurrencies()) return;
    // The old filter is taken off first, so that setting up a pane again doesn't pile up filters
    // on the field.
    FOEditRemoveFilter(form->Find(object), HomeOrForeignCurrencyAccountFilter::filterClass,
                       SQLElfList::combinedField, 1);
    FOEditAddFilter(form->Find(object), new HomeOrForeignCurrencyAccountFilter);
}

// Used for either side; the agency and state number fields are common to both, while the liability
// text and account field differ by side.
void State::SetUpLiability(bool ofEmployee) {
    const CCPayItem& item = GetSide(ofEmployee).item;
    short text = 0;
    const short prompt = CPayItemTypeType(payItemType).GetTaxIDTitle(item, text);
    // The federal number is that of the company's own settings.
    Show(currentPane, payItemType != PAYITEM_FEDERAL_TAX && !item.UsesFederal94XPaymentTemplate(),
         stateIDTitle, stateIDField);
    SetPrompt(currentPane, stateIDTitle, prompt);
    SetPrompt(currentPane, ofEmployee ? employeeLiabilityText : companyLiabilityText, text);
    FOEditChangeView(currentPane->Find(agencyField), NAME_VENDOR + 1, 0);
    const short field = ofEmployee ? employeeLiabilityField : companyLiabilityField;
    FOEditSetDefaultView(currentPane->Find(field), liabilityView);
    AdjustCurrencyFilterOnAccounts(currentPane, field);
}

void State::SetUpExpense() {
    // Expense is a matter of the company, so this reads the company's item directly instead of the
    // record on show.
    SetPrompt(currentPane, expenseText, pCompanyItem->GetTypeInfo().GetExpenseDescriptionID());
    FOEditSetDefaultView(currentPane->Find(expenseField), expenseView);
    AdjustCurrencyFilterOnAccounts(currentPane, expenseField);
}

void State::SetUpTracking() {
    constexpr short notOffered = 256;
    const auto offered = CPayItemTaxTrackingList::Instance().GetPickList(payItemType);
    w2Tracking = GetRecord().GetW2Tracking();
    // Tracking that the type doesn't offer is replaced by none, with a warning. This changes the
    // wizard's choice only; the record follows in TakeTracking. Without a list there is nothing to
    // compare with, and the value stays.
    if (offered && !offered->Find(w2Tracking)) {
        w2Tracking = W2_NONE;
        WarnOfPayroll(notOffered);
    }
    FormMgrSetObjPickListHandle(currentPane, trackingField, offered);
    SetTaxTrackDescription();
}

// A missing table, a tracking the table doesn't know and an empty description all lead to a
// general note, which differs by whether any tracking is chosen.
void State::SetTaxTrackDescription() {
    constexpr int someTracking = 34, noTracking = 86;
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    const CTaxTrackInfo* info = table ? table->FindTracking(w2Tracking) : nullptr;
    const std::string text =
        info && !info->description.empty()
            ? info->description
            : Text(Strings::payrollNotes, w2Tracking ? someTracking : noTracking);
    FormWinSetObjTitle(currentPane, description, text.c_str());
}

void State::SetGrossNetDescription() {
    constexpr int raisesGross = 237;
    // For other items, or with net chosen, the description is set to empty text so that none
    // remains from the choice before.
    const bool applies = payItemType == PAYITEM_ADDITION && adjustGross;
    FormWinSetObjTitle(currentPane, description,
                       applies ? Text(Strings::payrollNotes, raisesGross).c_str() : "");
}

void State::SetUpTaxability(short table, short titleObject, short titleEntry) {
    constexpr int checkMark = 1017;
    SetPrompt(currentPane, titleObject, titleEntry);
    TableSetColumnTitleIcon(currentPane->Find(table)->rows.get(), checkColumn, GetOVWinInstance(),
                            checkMark);
}

void State::SetUpAmountAndLimit() {
    constexpr int companyRateFormat = 4112, companyLimitFormat = 4096;
    constexpr int employeeRateFormat = 28, employeeLimitFormat = 12;
    const CCPayItem& item = GetRecord();
    defaultAmount = item.GetFlatTaxRate();
    limit = item.GetLimit();
    // A limit type that isn't set is shown as annual, so that one of the choices is selected; the
    // record isn't changed here.
    limitType = item.GetLimitType() == limitNotSet ? limitAnnual : item.GetLimitType();
    Show(currentPane, DoPayItemTypesMatch(payItemType, PAYITEMS_WITH_TAX_LIST_OR_OTHER_TAX),
         limitTypeField);
    // When both sides take part, the company's formats are used.
    FormWinSetObjFormat(currentPane, amountField,
                        hasCompanyItem ? companyRateFormat : employeeRateFormat, 0);
    FormWinSetObjFormat(currentPane, limitField,
                        hasCompanyItem ? companyLimitFormat : employeeLimitFormat, 0);
}

void State::SetUpQuantity() {
    quantityIsHours = basedOnQuantity ? GetRecord().GetQuantityIsHrs() : quantityIsNoHours;
    // This must come before the next line. A record based on hours worked first sets perHour and
    // is then shown as quantityIsNoHours; the other way round, the pane would lose that it goes by
    // the hour.
    if (quantityIsHours != quantityIsNoHours) basedOnQuantity = perHour;
    if (quantityIsHours == quantityIsHoursWorked) quantityIsHours = quantityIsNoHours;
    // The box refines a quantity by the hour, so it is out of reach for the other choices;
    // OnDataChanged keeps to the same rule.
    Enable(currentPane, basedOnQuantity == perHour, timeOffBox);
}

void State::SetUpFutaCredit() {
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    for (const auto& [button, id] : {std::pair{withoutCreditButton, TaxLawID::futaWithoutCredit},
                                     std::pair{withCreditButton, TaxLawID::futaWithCredit}}) {
        BalType rate;
        // A rate is read from the table just for a law that exists and whose rate isn't left to
        // the user.
        if (const TaxLaw* law = FindTaxLaw(id); law && !law->TakesUserRate())
            table->GetRate(id, rate);
        // The button's caption holds the place for the rate, so the words around it are kept.
        InsertStrings(currentPane, button, "%s", Money2Str(rate).c_str());
    }
}

void State::SetUpOvertime() {
    constexpr int multiplierFormat = 3072;
    // Derived from the multiplier rather than remembered, so that the buttons agree with the
    // record's value when the pane is opened again.
    otChoice = ChoiceFor(otMultiplier);
    FormWinSetObjFormat(currentPane, multiplierField, multiplierFormat, 0);
    Enable(currentPane, otChoice == otherMultiplier, multiplierField);
}

// The first three buttons go by the same test as AskForKindOfTax, so that the refusal there fits
// what can be chosen here. Other state taxes need no more than a state.
void State::UpdateStateTaxPane(StateType chosen) {
    Enable(currentPane, HasStateTax(PAYITEM_STATE_WITHHOLDING, chosen), withholdingButton);
    Enable(currentPane, HasStateTax(PAYITEM_STATE_DISABILITY, chosen), disabilityButton);
    Enable(currentPane, HasStateTax(PAYITEM_STATE_UNEMPLOYMENT, chosen), unemploymentButton);
    Enable(currentPane, chosen != STATE_NONE, otherStateTaxButton);
}

void State::OnDataChanged(FormMgrTag* form, short object) {
    switch (object) {
        case trackingField:
            SetTaxTrackDescription();
            taxabilityEdited = true;
            // The cast to void gives both branches the same type. New tracking calls for new
            // taxability, so the list is loaded with true, unlike the first loading in OnNext and
            // TakeTracking.
            taxTableMode ? void(cGrossTaxabilityList.Load(true, GetRecord()))
                         : LoadNonGrossList(true, w2Tracking);
            return;
        case grossButton:
        case netButton:
            return SetGrossNetDescription();
        case noQuantityButton:
        case byQuantityButton:
        case byHoursButton:
            return Enable(form, basedOnQuantity == perHour, timeOffBox);
        case timeAndAHalfButton:
        case doubleTimeButton:
        case otherMultiplierButton:
            Enable(form, otChoice == otherMultiplier, multiplierField);
            // The multiplier stays as it is and the cursor moves to its field, where the person
            // enters another one.
            if (otChoice == otherMultiplier) return FormMgrSelectObj(form, multiplierField, 0, 0);
            otMultiplier = MultiplierOf(otChoice);
            // The multiplier was set in code, so the pane has to be drawn again for its field to
            // show it.
            return FormMgrRefresh(form, 1);
        default:
            return OnRateChanged(object);
    }
}

void State::OnButtonClick(FormMgrTag* form, short pane, short object) {
    constexpr int taxability = 56, restoreDefaults = 79;
    if (object != defaultsButton) return;
    if (pane == affectedTaxes) {
        // Uses the tracking that the record took in TakeTracking, and asks for no confirmation,
        // unlike the branch below.
        LoadNonGrossList(true, GetRecord().GetW2Tracking());
        taxabilityEdited = true;
    } else if ((pane == taxedItems || pane == reducingItems) &&
               OVConfirmMsgO(Text(Strings::payrollLabels, taxability).c_str(),
                             Text(Strings::payrollLabels, restoreDefaults).c_str())) {
        // The panes of taxed and reducing items share this one list, so restoring the defaults on
        // either of them resets the marks of both.
        cGrossTaxabilityList.Load(true, GetRecord());
        taxabilityEdited = true;
    }
    FormMgrRefresh(form, 1);
}
