// The wizard's panes of rates and limits. A tax has one rate, or one for each quarter; where its
// law fixes the rate, a company only picks whether it pays.
#include "frame/module.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/hourly_pay.h"
#include "lists/payroll/pay_item_employees.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace OvEnumerations;
using namespace PayItemWizard;
using State = CCPayItemEditStateType;

namespace {

// The titles of questions.
enum { applyNewRate = 102, applyNewLimit = 104 };

int GetRateFormat(bool isEmployees, bool isTax) {
    constexpr int employeesPercentage = 268, percentage = 4352, amountOrPercentage = 4112;
    return isEmployees ? employeesPercentage : isTax ? percentage : amountOrPercentage;
}

// With a title and the question behind it.
bool AskWhetherAllGet(int titleEntry) {
    const auto text = [](int entry) {
        return Util::TString(GetOVListsInstance(), PayItemStrings::prompts, entry);
    };
    return OVConfirmMsgO(text(titleEntry).c_str(), text(titleEntry + 1).c_str());
}

// Empty when the rate stays as it is for the next four quarters.
std::string TellOfNextRate(short law, const BalType& present) {
    const DateType32 today = GetSystemDate();
    for (int ahead = 1; ahead <= 4; ++ahead) {
        const DateType32 start = StartOfQuarter(today.year, QuarterOf(today) + ahead);
        const CTaxTable* table = TaxTableAt(start);
        BalType rate;
        if (!table || !table->GetRate(law, rate) || rate == SignedFor(false, present)) continue;
        Util::TString note;
        note.Format("The next rate of %s will be effective on %s.", Money2Str(rate).c_str(),
                    DateToString(start).c_str());
        return note.c_str();
    }
    return {};
}

}  // namespace

void InitializeUserFixedRateInfo(BalType& fixed, FixedRatePickListValueType& choice, short law,
                                 DateType32 date, const BalType& current) {
    choice = enteredRate;
    fixed = noPayAmount;
    const CTaxTable* table = TaxTableAt(date);
    if (table && table->GetRate(law, fixed) && table->FindLaw(law)->rateKind == TaxLaw::fixed &&
        fixed.IsNonZero()) {
        choice = DisableRateEditBox(current) ? zeroRate : fixedRate;
    }
}

BalType SetFixedRateFromPickList(FixedRatePickListValueType choice, const BalType& fixed,
                                 const BalType& entered) {
    return choice == zeroRate ? BalType_ZERO_PCT : choice == fixedRate ? fixed : entered;
}

std::unique_ptr<PickListTag> BuildFixedRatePickList(const BalType& rate) {
    if (rate.IsZero()) return nullptr;
    auto list = PickListNew();
    list->entries = {{zeroRate, Money2Str(BalType_ZERO_PCT)},
                     {fixedRate, Money2Str(SignedFor(false, rate))}};
    return list;
}

bool UsePickListPane(const FixedRatePickListValueType choices[4]) {
    return std::count(choices, choices + 4, enteredRate) == 0;
}

DateType32 State::GetRateDate(int quarter) const {
    return quarter == nextYear ? nextYearStart : quarterEndDates[quarter];
}

void State::InitializeTaxRatePickListsInfo() {
    for (const Side& side : GetSides()) {
        Rates& rates = side.rates;
        const auto initialize = [&](BalType& fixed, FixedRatePickListValueType& choice,
                                    DateType32 date, const BalType& current) {
            InitializeUserFixedRateInfo(fixed, choice, side.item.GetTaxLaw(), date, current);
            fixed = SignedFor(side.isEmployees, fixed);
        };
        if (!quarterlyMode) {
            initialize(rates.fixed, rates.choice, GetSystemDate(), side.item.GetFlatTaxRate());
            continue;
        }
        for (int quarter = 0; quarter < rateQuarters; ++quarter) {
            BalType& fixed = rates.quarterFixed[quarter];
            initialize(fixed, rates.quarterChoices[quarter], GetRateDate(quarter),
                       rates.quarters[quarter]);
            if (DisableRateEditBox(fixed)) rates.quarters[quarter] = fixed;
        }
    }
}

void State::InitializeRate(const Side& side) {
    constexpr int rateOfTables = 17;
    FormWinSetObjFormat(currentPane, side.objects.rate,
                        GetRateFormat(side.isEmployees, taxTableMode), 0);
    if (!taxTableMode) return;
    if (!side.rates.isEditable) {
        Enable(currentPane, false, side.objects.rate);
        FormWinSetObjTitle(currentPane, side.objects.title,
                           Text(Strings::payrollLabels, rateOfTables).c_str());
    }
    auto choices = BuildFixedRatePickList(side.rates.fixed);
    if (!choices) return;
    FormMgrSetObjPickListHandle(currentPane, side.objects.pick, std::move(choices));
    // The note that the other side has left stays unless this one has any.
    const std::string note = TellOfNextRate(side.item.GetTaxLaw(), side.rates.fixed);
    if (!note.empty()) InsertStrings(currentPane, nextRateNote, "%s", note.c_str());
}

void State::SetUpQuarters(short pane) {
    Show(currentPane, false, usualRateNote);
    for (const Side& side : GetSides()) InitializeTaxRatesByQtr(side);
    ManageFutureYearUIFeature(pane, isNew);
    for (const short object : {short{wizardPaneTitle}, short{thisYearTitle}}) {
        InsertStrings(currentPane, object, "%d", rateYear);
    }
    for (const short object : {nextYearNote, nextYearTitle}) {
        InsertStrings(currentPane, object, "%d", rateYear + 1);
    }
}

void State::InitializeTaxRatesByQtr(const Side& side) {
    constexpr int ratesOfTables = 78;
    Rates& rates = side.rates;
    if (!rates.isEditable) {
        FormWinSetObjTitle(currentPane, quartersNote,
                           Text(Strings::payrollLabels, ratesOfTables).c_str());
    }
    for (int quarter = 0; quarter < rateQuarters; ++quarter) {
        const short field = side.objects.quarterRates[quarter];
        FormWinSetObjFormat(currentPane, field, GetRateFormat(side.isEmployees, taxTableMode), 0);
        Enable(currentPane, rates.isEditable && !DisableRateEditBox(rates.quarterFixed[quarter]),
               field);
        FormMgrSetObjPickListHandle(currentPane, side.objects.quarterPicks[quarter],
                                    BuildFixedRatePickList(rates.quarterFixed[quarter]));
    }
    // While next year's rate isn't known, this year's last one is shown.
    const BalType &third = rates.quarterFixed[2], &fourth = rates.quarterFixed[3];
    if (rates.quarterFixed[nextYear].IsZero() && third.IsNonZero() && fourth.IsNonZero()) {
        const short pick = side.objects.quarterPicks[nextYear];
        FormMgrSetObjPickListHandle(currentPane, pick, BuildFixedRatePickList(fourth));
        Enable(currentPane, false, pick);
    }

    const short law = side.item.GetTaxLaw();
    const auto thisYear = std::span(rates.quarters).first(nextYear);
    BalType usual[rateQuarters];
    const bool hasUsual = GetTaxTableQuarterlyTaxRates(law, rateYear, usual);
    const bool takesUsual = hasUsual && std::ranges::all_of(thisYear, &BalType::IsNeverSet);
    for (int quarter = 0; takesUsual && quarter < nextYear; ++quarter) {
        rates.quarters[quarter] = SignedFor(side.isEmployees, usual[quarter]);
    }
    const CTaxTable* table = TaxTableAt(nextYearStart);
    if (rates.quarters[nextYear].IsNeverSet() && table && table->GetRate(law, usual[nextYear])) {
        rates.quarters[nextYear] = SignedFor(side.isEmployees, usual[nextYear]);
    }
    if (!side.isEmployees && payItemType == PAYITEM_STATE_UNEMPLOYMENT && hasUsual &&
        std::equal(thisYear.begin(), thisYear.end(), usual)) {
        Show(currentPane, true, usualRateNote);
    }
}

void State::ManageFutureYearUIFeature(short pane, bool isNewItem) {
    const bool isReady = CCPayItem::IsReadyForNextYearRates();
    Show(currentPane, isNewItem, newItemNote);
    Show(currentPane, isReady, nextYearTitle, nextYearHint);
    for (const RateObjects& objects : {companyRateObjects, employeeRateObjects}) {
        Show(currentPane, isReady, objects.quarterRates[nextYear], objects.quarterPicks[nextYear]);
    }
    Show(currentPane, !isReady, nextYearNote);
    Show(currentPane, isReady && IsQuarterPickPane(pane), sameNextYearNote);
    if (!isReady) return;
    for (const Side& side : GetSides()) {
        const BalType& next = side.rates.quarterFixed[nextYear];
        const bool isKnownOnce = next.IsZero() != side.rates.quarterFixed[nextYear - 1].IsZero();
        if (isKnownOnce) {
            Enable(currentPane, false, side.objects.quarterRates[nextYear],
                   side.objects.quarterPicks[nextYear]);
        }
        if (isKnownOnce || DisableRateEditBox(next)) Show(currentPane, true, sameNextYearNote);
    }
    // Each pane has the one of these notes that suits it.
    Show(currentPane, true, companyPicksNote, employeePicksNote, bothPicksNote);
}

bool State::TakeRates(short pane) {
    ResultCode result = Result::ok;
    for (const Side& side : GetSides()) {
        Rates& rates = side.rates;
        if (IsPickPane(pane) && !Result::Failed(result)) {
            result = side.item.SetDefaultAmount(
                SetFixedRateFromPickList(rates.choice, rates.fixed, side.item.GetFlatTaxRate()));
        }
        if (!IsQuarterPane(pane) || Result::Failed(result)) continue;
        for (int quarter = 0; quarter < rateQuarters; ++quarter) {
            BalType& rate = rates.quarters[quarter];
            rate = SignedFor(side.isEmployees,
                             SetFixedRateFromPickList(rates.quarterChoices[quarter],
                                                      rates.quarterFixed[quarter], rate));
        }
        result = side.item.SetCurrentAndNextQuarterlyTaxRates(rateYear, rates.quarters);
    }
    if (Result::Failed(result)) EdListHandleReturn(result, pEditItem, nullptr);
    return !Result::Failed(result);
}

void State::OnRateChanged(short object) {
    constexpr short rateIsVeryLow = 409;
    constexpr int noMonthlyLimits = 10421;
    if (object == amountField) {
        if (GetRecord().GetFlatTaxRate().IsNonZero() || defaultAmount.IsNonZero())
            OnItemRateChanged();
    } else if (object == companyRateObjects.rate && payItemType == PAYITEM_COMMISSION) {
        defaultAmount = GetRecord().GetFlatTaxRate();
        OnItemRateChanged();
    } else if (object == limitField) {
        OnItemLimitChanged();
    } else if (object == limitTypeField) {
        const bool isRefused = limitType == limitMonthly &&
                               !PayrollValidator::GetPayrollValidator()->AllowsMonthlyLimits();
        if (isRefused) limitType = limitAnnual;
        GetRecord().SetLimitType(limitType);
        if (isRefused) {
            FormMgrRefresh(currentPane, 1);
            OVActionMessageO(GetOVPInstance(), noMonthlyLimits);
        }
    } else if (object == companyRateObjects.rate && payItemType == PAYITEM_STATE_UNEMPLOYMENT &&
               pCompanyItem->GetFlatTaxRate() < QntyCreate(BalType::positive, 0, 100)) {
        WarnOfPayroll(rateIsVeryLow);
    }
    const int present = QuarterOf(GetSystemDate());
    for (const RateObjects& objects : {companyRateObjects, employeeRateObjects}) {
        for (int quarter = 0; quarterlyMode && quarter <= present; ++quarter) {
            if (object != objects.quarterRates[quarter] &&
                object != objects.quarterPicks[quarter]) {
                continue;
            }
            (quarter < present ? pastQuarterRateEdited : currentQuarterRateEdited) = true;
        }
    }
}

void State::OnItemRateChanged() {
    GetRecord().SetDefaultAmount(defaultAmount);
    if (!isNew && AnyEmployeeUses(GetRecord().GetPayKey())) PromptUserToApplyNewRateToEmployees();
}

void State::OnItemLimitChanged() {
    if (!isNew && AnyEmployeeUses(GetRecord().GetPayKey())) PromptUserToApplyNewLimitToEmployees();
}

void State::OnMultiplierChanged() {
    if (isNew || !AnyEmployeeUses(GetRecord().GetPayKey())) return;
    m_forEmployees.multiplier = AskWhetherAllGet(applyNewRate);
}

void State::PromptUserToApplyNewRateToEmployees() {
    m_forEmployees.rate = AskWhetherAllGet(applyNewRate);
}

void State::PromptUserToApplyNewLimitToEmployees() {
    m_forEmployees.limit = AskWhetherAllGet(applyNewLimit);
}

// With the item, so that they keep what they have when it isn't saved.
Util::Status State::UpdateEmployees() {
    constexpr int updatingEmployees = 2;
    const CCPayItem& item = GetRecord();
    if (!m_forEmployees.IsAnything() || item.IsGone()) return {};
    const Working working(Strings::payrollWorking, updatingEmployees, CountEmployees());
    return LetEmployeesFollow(item, [&](EmpType& payroll) {
        const bool isTax = item.IsTax();
        if (m_forEmployees.rate) {
            const auto setRate = isTax                                 ? SetLocalItemRate
                                 : item.GetTypeInfo().IsCompensation() ? SetEarningsRate
                                                                       : SetCustomItemRate;
            setRate(payroll, item.GetRecNum(), defaultAmount);
        }
        if (m_forEmployees.limit) {
            (isTax ? SetLocalItemLimit : SetCustomItemLimit)(payroll, item.GetRecNum(), limit);
        }
        if (m_forEmployees.multiplier) HourlyPay::FollowMultiplier(payroll.earnings, item);
    });
}
