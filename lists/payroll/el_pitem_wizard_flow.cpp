// The way through the wizard's panes. Each pane's definition names the next one, or says that it
// follows from the pane or from the item's type; a step of Next may still choose another one.
#include <ranges>

#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/rollbook/edit_form.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tax_table.h"

using namespace OvEnumerations;
using namespace PayItemWizard;
using State = CCPayItemEditStateType;

namespace {

// The fixed underlying type lets ChooseStateTax build Warning{stateTaxExists} from a value that
// has no enumerator here. The first two go to Stay, while the last two are entries of
// Strings::payrollRefusals that TakeTracking reads.
enum Warning : short { noState = 48, noKindOfTax = 246, planTitle = 1851, planIsProviders = 1857 };

// The values of the radio buttons.
enum WageKind { hourly = 0, salary = 1, commission = 2 };
// Salary and hourly wage share these values, but withOvertime belongs to hourly alone, so
// ChooseCompensation turns it back to regular for another kind.
enum WageSubKind { regular = 0, sick = 1, vacation = 2, withOvertime = 3 };

// A type without a row keeps the next pane that its pane's definition gave.
constexpr std::pair<PayItemTypeType, Pane> afterTypeChoice[] = {
    {PAYITEM_SALARY, compensation},      {PAYITEM_ADDITION, companyName},
    {PAYITEM_DEDUCTION, employeeName},   {PAYITEM_COMPANY_CONTRIBUTION, companyName},
    {PAYITEM_FEDERAL_TAX, federalTaxes}, {PAYITEM_STATE_WITHHOLDING, stateTax},
    {PAYITEM_OTHER_TAX, otherTax},
};

// By what the company has, and then by what the employee has: no rate, one to enter, one to pick.
constexpr Pane ratePanes[3][3] = {
    {companyRate, employeeRate, employeePick},
    {companyRate, bothRates, companyRateEmployeePick},
    {companyPick, companyPickEmployeeRate, bothPicks},
};
// The cells must stay in step with those of ratePanes, because SetNextTaxRatePane picks one of the
// two tables and then uses the same pair of indexes for either.
constexpr Pane quarterPanes[3][3] = {
    {companyQuarters, employeeQuarters, employeeQuarterPicks},
    {companyQuarters, bothQuarters, companyQuartersEmployeePicks},
    {companyQuarterPicks, companyPicksEmployeeQuarters, bothQuarterPicks},
};

// Writing this replaces the help that came in with the definition, whereas a missing row in the
// tables below leaves that help as it was.
constexpr char noHelp[] = "HAP_NO_HAP_ID";
constexpr std::pair<Pane, const char*> helpOfPanes[] = {
    {taxedItems, "HAP_PH_TAX_ADD_LIST"}, {affectedTaxes, "HAP_PH_TAX_LIST"},
    {grossOrNet, "HAP_PH_GROSS_ORDER"},  {reducingItems, "HAP_PH_TAX_DED_LIST"},
    {futaCredit, "HAP_PH_FUTA_CREDIT"},  {suiFutaCredit, "HAP_PH_SUI_FUTA_CREDIT"},
};
constexpr std::pair<PayItemTypeType, const char*> helpOfNames[] = {
    {PAYITEM_COMMISSION, noHelp},
    {PAYITEM_BONUS, noHelp},
    {PAYITEM_ADDITION, "HAP_PH_ADD_NAME"},
    {PAYITEM_DEDUCTION, "HAP_PH_COCO_NAME"},
    {PAYITEM_COMPANY_CONTRIBUTION, "HAP_PH_COCO_NAME"},
    {PAYITEM_STATE_DISABILITY, "HAP_PH_SDI_NAME"},
    {PAYITEM_STATE_UNEMPLOYMENT, "HAP_PH_SUI_NAME"},
};

// Found stays untouched when no row has the key, so callers put their default there first. With a
// repeated key the last row would win, as the loop doesn't stop at a match.
template <class Key, class Value, std::size_t rows, class Found>
void LookUp(const std::pair<Key, Value> (&table)[rows], int key, Found& found) {
    for (const auto& row : table) {
        if (row.first == key) found = row.second;
    }
}

// Help comes in with the value of the pane's definition and changes only where a rule here
// applies.
void FindHelp(short pane, PayItemTypeType type, Util::TString& help) {
    LookUp(helpOfPanes, pane, help);
    // This range and the similar ones in ResetTitle rest on the order of the Pane enumerators; a
    // pane put between these bounds would take its help by type as well.
    if (pane >= companyName && pane <= bothNames) {
        LookUp(helpOfNames, type, help);
        // That help is about the box by which costs are allocated.
        if (DoPayItemTypesMatch(type, PAYITEMS_WITH_TAX_LIST) &&
            !PrefGetPrefHandleRef()->GetAllocatePayrollCosts()) {
            help = noHelp;
        }
    } else if ((pane == companyAgency || pane == employeeAgency) &&
               (type == PAYITEM_DEDUCTION || type == PAYITEM_COMPANY_CONTRIBUTION)) {
        help = noHelp;
    }
}

// Returning false lets a step warn and refuse in one statement. OnNext then leaves before it
// touches the pane history, so the wizard remains where it is.
bool Stay(Warning why) {
    WarnOfPayroll(why);
    return false;
}

// If the state has at least one of these taxes, the person is asked to pick a kind. Otherwise that
// request couldn't be met with these kinds, and the message names the state instead.
bool AskForKindOfTax(StateType state) {
    constexpr int noTables = 2024;
    constexpr PayItemTypeType kinds[] = {PAYITEM_STATE_WITHHOLDING, PAYITEM_STATE_DISABILITY,
                                         PAYITEM_STATE_UNEMPLOYMENT};
    const bool hasAny =
        std::ranges::any_of(kinds, [=](auto kind) { return HasStateTax(kind, state); });
    if (hasAny) return Stay(noKindOfTax);
    OVWarnMsgO(Text(Strings::payrollRefusals, noTables, GetWholeNameOfState(state)).c_str());
    return false;
}

// A company without a federal unemployment item counts as lacking nothing, so the extra pane about
// the credit isn't shown then.
bool LacksFutaCredit() {
    CCPayItem futa;
    futa.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    return futa.IsValid() && !futa.GetFUTA_Credit();
}

}  // namespace

// Works out a next pane only where the definition left a placeholder. The previous pane is just
// looked at here; OnPrev is what takes it off the history.
void State::SetPrevNextAndHapID(short pane, short& previous, short& next, Util::TString& help) {
    if (next == nextByType) next = GetNextByType();
    if (next == nextByPane) next = GetNextByPane(pane);
    previous = paneHistory.empty() ? short{noPane} : paneHistory.back();
    FindHelp(pane, payItemType, help);
}

// Falls back to the company's pane when neither side is marked, so a caller must mark the sides
// beforehand if the employee's name is wanted.
short State::GetNamePane() const {
    return bothRecords ? bothNames : hasEmployeeItem ? employeeName : companyName;
}

// The order of the tests matters: special kinds that end the wizard come first, then compensation,
// then whatever a person defines, and after that the taxes whose rules are known.
short State::GetNextByType() {
    const CPayItemTypeType type(payItemType, specialKind);
    if (specialKind == SPECIAL_PAY_DIRECT_DEPOSIT || specialKind == SPECIAL_PAY_WITHOUT_AMOUNT) {
        return noPane;
    }
    if (type.IsCompensation()) return payItemType == PAYITEM_COMMISSION ? commissionRate : noPane;
    // A tax that the person defines goes the way of additions and deductions, through tracking,
    // quantity and amount, and so has to be caught before the tests for known taxes.
    if (!type.IsTax() || locality == userDefinedLocality) return taxTracking;
    if (specialKind == SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) return futaCredit;
    // There may be no law for the locality. An other tax without one counts as having no rate to
    // ask for and goes on to taxedItems.
    const TaxLaw* local = FindTaxLaw(locality);
    const bool hasNoRate = specialKind == SPECIAL_PAY_FEDERAL_WITHHOLDING ||
                           specialKind == SPECIAL_PAY_EARNED_INCOME_CREDIT ||
                           payItemType == PAYITEM_STATE_WITHHOLDING ||
                           (payItemType == PAYITEM_OTHER_TAX && !(local && local->TakesUserRate()));
    return hasNoRate ? short{taxedItems} : SetNextTaxRatePane();
}

short State::GetNextByPane(short pane) {
    const bool isOtherTax = payItemType == PAYITEM_OTHER_TAX;
    switch (pane) {
        case companyName:
        case overtime:
            return CPayItemTypeType(payItemType).NeedsLiability() ? companyAgency : expenseAccount;
        case employeeName:
            // For these two special items the agency is left out, and the wizard asks for the
            // liability account directly.
            return pEmployeeItem->IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT) ||
                           pEmployeeItem->IsSpecial(SPECIAL_PAY_DIRECT_DEPOSIT)
                       ? liabilityAccount
                       : employeeAgency;
        case taxTracking:
            // An other tax skips affectedTaxes here and comes to its own list, taxedItems, after
            // the amount.
            return isOtherTax ? byQuantity : affectedTaxes;
        case byQuantity:
            // The question of gross or net is skipped when a tax is already checked in the
            // non-gross list, in tax table mode, and for company contributions.
            return cNonGrossTaxabilityList.IsAnythingChecked() || taxTableMode ||
                           payItemType == PAYITEM_COMPANY_CONTRIBUTION
                       ? amountAndLimit
                       : grossOrNet;
        case grossOrNet:
            return amountAndLimit;
        case amountAndLimit:
            return isOtherTax ? taxedItems : noPane;
        case taxedItems:
            // Without deductions that could reduce the gross, the pane for them would be empty, so
            // control falls through to what follows that pane.
            if (cGrossTaxabilityList.GetNumGrossDeductItems() > 0) return reducingItems;
            [[fallthrough]];
        case reducingItems:
            // The cheap tests stand first, so that the federal item is looked up only for a new
            // state unemployment item.
            return isNew && payItemType == PAYITEM_STATE_UNEMPLOYMENT && LacksFutaCredit()
                       ? suiFutaCredit
                       : noPane;
        default:
            return nextByPane;
    }
}

// Turns each side into an index: 0 if it takes no part, 1 if its rate is entered, 2 if it is
// picked. For instance, outside quarterly mode a company that picks and an employee who enters
// give ratePanes[2][1], which is companyPickEmployeeRate.
short State::SetNextTaxRatePane() {
    const auto kindOf = [&](bool takesPart, const Rates& rates) {
        const bool isPicked =
            quarterlyMode ? UsePickListPane(rates.quarterChoices) : rates.choice != enteredRate;
        return takesPart ? 1 + isPicked : 0;
    };
    return (quarterlyMode ? quarterPanes : ratePanes)[kindOf(hasCompanyItem, companyRates)]
                                                     [kindOf(hasEmployeeItem, employeeRates)];
}

// Runs the pane's own step, then the checks of accounts and rates, and only then settles the next
// pane. A false from any of these keeps the wizard on the pane.
bool State::OnNext(short pane, short& next) {
    // Panes without a row have no step of their own and go straight to the checks below.
    // Pane::setupMode is qualified because the class has a member of the same name that would hide
    // it.
    static constexpr std::pair<Pane, bool (State::*)(short, short&)> steps[] = {
        {Pane::setupMode, &State::ChooseSetup},
        {easySetup, &State::StartEasySetup},
        {anyType, &State::ChooseType},
        {typeButCompensation, &State::ChooseType},
        {typeWithTaxList, &State::ChooseType},
        {typeWithLiability, &State::ChooseType},
        {stateTax, &State::ChooseStateTax},
        {otherTax, &State::ChooseOtherTax},
        {compensation, &State::ChooseCompensation},
        {salaryOrWage, &State::ChooseCompensation},
        {regularOrTimeOff, &State::ChooseTimeOff},
        {companyName, &State::TakeNames},
        {employeeName, &State::TakeNames},
        {bothNames, &State::TakeNames},
        {taxTracking, &State::TakeTracking},
    };
    for (const auto& [its, step] : steps) {
        if (its == pane && !(this->*step)(pane, next)) return false;
    }
    if (!CheckAccounts(pane) || !TakeRates(pane)) return false;

    // This waits until the steps have run, because they mark the sides that GetNamePane reads.
    if (next == nextNames) next = GetNamePane();
    // Loading only into an empty list keeps the marks a person made before going back and forth.
    // StartAnew empties the list, so a restarted record gets its own.
    if (next == taxedItems && cGrossTaxabilityList.GetNumItems() == 0) {
        cGrossTaxabilityList.Load(false, GetRecord());
    }
    Editable();
    // Pushed last, so that a refused Next doesn't put the pane into the history.
    paneHistory.push_back(pane);
    return true;
}

bool State::OnPrev(short pane, short& previous) {
    // A locality left over would mislead GetNextByType: a state tax chosen afterwards would be
    // taken for a user-defined one and sent to taxTracking.
    if (pane == otherTax) {
        locality = 0;
        taxTableMode = false;
    }
    // When a person comes here again, the pane shows what the record has.
    TakeChoices(pane);
    // Reads the same entry that SetPrevNextAndHapID shows and then removes it. At the first pane
    // the history is empty and the answer is noPane.
    previous = paneHistory.empty() ? short{noPane} : paneHistory.back();
    if (!paneHistory.empty()) paneHistory.pop_back();
    return true;
}

// Nothing stays of what was chosen for the record before.
void State::StartAnew(CCPayItem& item, bool isEmployees, const char* name) {
    // The record is cleared before the setters fill it from the wizard's own fields, so callers
    // must have payItemType, state and locality right before they come here.
    item.ReleaseAllLocks();
    item.ClearForNext(newRecNum);
    item.SetPayItemType(payItemType);
    item.SetName(name);
    item.SetState(state);
    item.SetLocality(locality);
    item.SetIsEmployeeRec(isEmployees);
    item.FixDiskRecord(true);
    // The pane of the agency shows that of the item with which the wizard began.
    if (isNew && !presetByCaller && &item != pEditItem) {
        // Both setters run before TakenOrTold sees their results, so a refusal by the first
        // doesn't stop the second.
        TakenOrTold(*pEditItem, {pEditItem->SetOwnTaxAuthority(CName(featurePlain)),
                                 pEditItem->SetStateID("")});
    }
    Rates& rates = isEmployees ? employeeRates : companyRates;
    // What was entered or picked goes, but whether the rates may be edited isn't part of that
    // choice and is carried over the reset.
    const bool isEditable = rates.isEditable;
    rates = Rates();
    rates.isEditable = isEditable;
    // Empty lists are also the sign by which OnNext and TakeTracking know that they have to load
    // them again.
    cGrossTaxabilityList.ClearList();
    cNonGrossTaxabilityList.ClearList();
    basedOnQuantity = noQuantity;
}

bool State::ChooseSetup(short, short& next) {
    if (setupMode != easySetupButton) next = anyType;
    return true;
}

// Here false doesn't mean a refusal: the wizard's window is closing and another flow takes over,
// so there is no next pane to go to.
bool State::StartEasySetup(short, short&) {
    constexpr const char* flows[] = {"CompensationPF", "InsurancePF",      "RetirementPF",
                                     "PTOPF",          "OtherAdditionsPF", "OtherDeductionsPF"};
    // Buttons are numbered in the order of the flows, so firstCategoryButton + 3 gives index 3,
    // "PTOPF". A value outside the table lets the wizard go on as usual.
    const int category = easySetupCategory - firstCategoryButton;
    if (category < 0 || category >= std::ssize(flows)) return true;
    DelayedFormWinClose(GetWindow(), saveNothing, 0);
    new DelayedStartEasyPayrollItemSetup(flows[category]);
    return false;
}

bool State::ChooseType(short, short& next) {
    const auto chosen = static_cast<PayItemTypeType>(typeChoice);
    const bool hasRecord = DoPayItemTypesMatch(chosen, PAYITEMS_WITH_TAX_LIST);
    // The arguments are the employee's side and then the company's. A deduction starts on the
    // employee's side, other types with a tax list on the company's, and the rest mark theirs in a
    // later step.
    MarkSides(chosen == PAYITEM_DEDUCTION, hasRecord && chosen != PAYITEM_DEDUCTION);
    // For federal and state taxes payItemType isn't set here; the choice on the pane that follows
    // says more about the kind.
    if (hasRecord || chosen == PAYITEM_SALARY || chosen == PAYITEM_OTHER_TAX) payItemType = chosen;
    taxTableMode = false;
    // The new choice is stored and compared with the old one in a single step. Going back and
    // pressing Next on the same type therefore keeps the record, while a different type starts it
    // afresh.
    if (std::exchange(previousTypeChoice, typeChoice) != typeChoice) {
        state = STATE_NONE;
        specialKind = SPECIAL_PAY_NONE;
        otMultiplier = noMultiplier;
        if (hasRecord || chosen == PAYITEM_SALARY) {
            StartAnew(GetRecord(), hasEmployeeItem, startName.c_str());
        }
    }
    LookUp(afterTypeChoice, chosen, next);
    return true;
}

bool State::ChooseStateTax(short, short& next) {
    if (state == STATE_NONE) return Stay(noState);
    // Zero means that no button for the kind of tax has been chosen yet.
    if (stateTaxKind == 0) return AskForKindOfTax(state);
    // The button for other taxes carries PAYITEM_OTHER_TAX as its value, and leads to a pane of
    // its own.
    if (stateTaxKind == PAYITEM_OTHER_TAX) next = otherTax;
    const auto kind = static_cast<PayItemTypeType>(stateTaxKind);
    if (!CPayItemTypeType(kind).IsStateRec()) return true;

    payItemType = kind;
    if (CCPayItem::ValidateStateName(kind, state)) return Stay(Warning{stateTaxExists});
    stateAbbrev = StateNameFromStateType(state);
    CheckTaxTable();
    // A side is restarted only if its record is of another kind or state, so returning to this
    // pane and confirming the same tax loses nothing.
    for (const Side& side : GetSides()) {
        if (side.item.GetPayItemType() != kind || side.item.GetState() != state) {
            StartAnew(side.item, side.isEmployees, "");
        }
    }
    taxTableMode = true;
    InitializeTaxRatePickListsInfo();
    return !GetSides().empty() || Stay(noKindOfTax);
}

bool State::ChooseOtherTax(short, short& next) {
    if (locality == 0) return false;
    payItemType = PAYITEM_OTHER_TAX;
    CheckTaxTable();
    // If no side is marked after the check of the tax table, the choice of who pays decides: paid
    // by the company gives MarkSides(false, true).
    if (GetSides().empty()) MarkSides(!localTaxPaidByCompany, localTaxPaidByCompany);
    StartAnew(GetRecord(), hasEmployeeItem, presetByCaller ? startName.c_str() : "");
    InitializeTaxRatePickListsInfo();
    next = GetNamePane();
    return true;
}

bool State::ChooseCompensation(short, short& next) {
    constexpr PayItemTypeType types[] = {PAYITEM_HOURLY_WAGE, PAYITEM_SALARY, PAYITEM_COMMISSION};
    // Values 0 to 2 index the table, so 1 gives PAYITEM_SALARY; any value outside that range, such
    // as 3, stands for a bonus.
    payItemType = wageKind >= hourly && wageKind <= commission ? types[wageKind] : PAYITEM_BONUS;
    if (payItemType == PAYITEM_BONUS) new DelayedInProductMessage("BonusPayrollItem", 0, "XSell");
    if (wageKind != hourly) {
        // A multiplier left from an hourly wage would make TakeNames lead to the overtime pane, so
        // it is cleared in the record and in the wizard alike.
        pCompanyItem->SetOTMultiplier(otMultiplier = noMultiplier);
        if (wageSubKind == withOvertime) wageSubKind = regular;
    }
    // A rate that was entered for another kind has no pane here.
    if (isNew && pCompanyItem->GetPayItemType() != payItemType &&
        !TakenOrTold(*pCompanyItem, {pCompanyItem->SetDefaultAmount(noPayAmount)})) {
        return false;
    }
    // The type is set only now because the test above needs the one the record had before.
    pCompanyItem->SetPayItemType(payItemType);
    pCompanyItem->SetSpecial(specialKind = SPECIAL_PAY_NONE);
    pCompanyItem->FixDiskRecord(true);
    MarkSides(false, true);
    if (wageKind == hourly || wageKind == salary) next = regularOrTimeOff;
    return true;
}

bool State::ChooseTimeOff(short, short&) {
    if (payItemType == PAYITEM_SALARY) {
        // Regular salary has a special kind of its own, whereas a regular hourly wage below has
        // SPECIAL_PAY_NONE.
        specialKind = wageSubKind == regular ? SPECIAL_PAY_SALARY
                      : wageSubKind == sick  ? SPECIAL_PAY_SICK_SALARY
                                             : SPECIAL_PAY_VACATION_SALARY;
    } else if (payItemType == PAYITEM_HOURLY_WAGE) {
        specialKind = wageSubKind == sick       ? SPECIAL_PAY_SICK_HOURLY
                      : wageSubKind == vacation ? SPECIAL_PAY_VACATION_HOURLY
                                                : SPECIAL_PAY_NONE;
        if (wageSubKind != withOvertime) {
            pCompanyItem->SetOTMultiplier(otMultiplier = noMultiplier);
        } else if (otMultiplier.IsZero()) {
            // Overtime needs a multiplier that isn't zero, since TakeNames goes by that to show
            // the overtime pane. One that was chosen earlier is kept.
            otMultiplier = MultiplierOf(otChoice = timeAndAHalf);
        }
    }
    pCompanyItem->SetSpecial(specialKind);
    return true;
}

bool State::TakeNames(short, short& next) {
    bool anyMerges = false;
    // The first refusal ends the loop, so a person is told of one name at a time.
    for (const Side& side : GetSides() | std::views::reverse) {
        TrimLeadingSpaces(&side.item);
        // Cleared for each side, so that a failure noted earlier isn't taken for one of this name.
        CCPayItem::LastFailure().clear();
        ResultCode result = side.item.ValidateName(mergeWithDuplicate);
        // ValidateName reports through mergeWithDuplicate, and the next side's call may overwrite
        // it. The results are gathered here and stored once both names have passed.
        anyMerges |= mergeWithDuplicate;
        // The two sides of a tax may differ in it, as long as nobody touches the box.
        if (!Result::Failed(result) && side.item.IsNotNew() && inactive != wasInactive)
            result = side.item.SetIsHidden(inactive);
        if (!Result::Failed(result)) continue;
        // A name that is taken has been told of.
        if (result != ListResult::nameExists) EdListHandleReturn(result, &side.item, nullptr);
        // Puts the cursor into the name field of the side that was refused.
        FormMgrSelectObj(currentPane, side.isEmployees ? employeeNameField : companyNameField, 0,
                         0);
        return false;
    }
    mergeWithDuplicate = anyMerges;
    // The overtime pane is slipped in after the names; GetNextByPane then continues from it just
    // as from companyName.
    if (otMultiplier.IsNonZero()) next = overtime;
    return true;
}

bool State::TakeTracking(short, short&) {
    if (isNew && HcmHelper::IsKeptByProvider(w2Tracking)) {
        OVWarnMsgWithHelpO(Text(Strings::payrollRefusals, planTitle).c_str(),
                           Text(Strings::payrollRefusals, planIsProviders).c_str(), "");
        return false;
    }
    if (PSRestrictW2TrackingForPayItemType(payItemType, w2Tracking)) return false;
    // The record takes the tracking only after both refusals have been ruled out.
    GetRecord().SetW2Tracking(w2Tracking);
    // An existing item whose list is already filled keeps it, so passing through this pane doesn't
    // undo its taxability.
    if (!taxTableMode && (isNew || cNonGrossTaxabilityList.GetNumItems() == 0)) {
        LoadNonGrossList(false, w2Tracking);
    }
    return true;
}
