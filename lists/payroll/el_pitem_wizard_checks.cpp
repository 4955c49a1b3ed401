// What the wizard refuses, in a field and when a pane is left.
#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace OvEnumerations;
using namespace PayItemWizard;
using State = CCPayItemEditStateType;

namespace {

// Tells a person of a failure.
bool Passes(ResultCode result, CCPayItem& item) {
    // Callers chain on the answer: it is true for anything that isn't a failure, so a refusal can
    // be handed straight on as false.
    if (Result::Failed(result)) EdListHandleReturn(result, &item, nullptr);
    return !Result::Failed(result);
}

bool Ask(int list, int title, int question) {
    return OVConfirmMsgO(Text(list, title).c_str(), Text(list, question).c_str());
}

bool ServiceChecksRates() {
    return PSTestServiceStatus(PayrollService::assisted, PayrollService::checksRates);
}

// Each list of names that isn't empty under its heading, and then the last text.
std::string Compose(int firstHeading, const char* first, const char* second, int last) {
    // The second heading is the entry after the first one. With 67 as the first, missing taxes
    // stand under text 67 and superfluous ones under 68; with 75, the added and the removed ones
    // stand under 75 and 76. Two lists of up to 511 characters with their headings can pass the
    // limit, and the cut is made at the end, so the last text is what gets shortened.
    constexpr std::size_t longest = 1023;
    std::string text;
    if (*first) text += Text(Strings::payrollLabels, firstHeading) + first + "\n";
    if (*second) text += Text(Strings::payrollLabels, firstHeading + 1) + second + "\n";
    return (text + Text(Strings::payrollLabels, last)).substr(0, longest);
}

}  // namespace

// The field decides what `value` points at, so a case must cast to the type that is bound to its
// object. The checks of names, locality and tracking also write through the pointer: what they
// leave there is what the field is to have, even when the answer is false.
bool State::OnValidateField(short, short objectId, FormObjTag*, void* value, bool isComplete,
                            bool tell) {
    constexpr int cannotBeHidden = 747;
    switch (objectId) {
        case stateField: {
            const StateType chosen = *static_cast<StateType*>(value);
            if (Result::Failed(PSRestrictExcludedStates(chosen))) return false;
            // A kind of tax belongs to the state that it was chosen under. Choosing the same state
            // again keeps it; another one sends it back to 0.
            if (chosen != state) stateTaxKind = 0;
            UpdateStateTaxPane(chosen);
            return true;
        }
        case localityField:
            return CheckLocality(*static_cast<short*>(value));
        case companyNameField:
            return CheckName(*pCompanyItem, *pEmployeeItem, static_cast<char*>(value));
        case employeeNameField:
            return CheckName(*pEmployeeItem, *pCompanyItem, static_cast<char*>(value));
        case companyLiabilityField:
        case employeeLiabilityField: {
            CCPayItem& item = GetSide(objectId == employeeLiabilityField).item;
            return Passes(item.ValidateLiabilityAccount(static_cast<CAccnt*>(value)), item);
        }
        case expenseField: {
            const ResultCode result =
                pCompanyItem->ValidateExpenseAccount(static_cast<CAccnt*>(value));
            // That is asked about when the pane is left.
            return result == PayItemResult::accountsAreTheSame || Passes(result, *pCompanyItem);
        }
        case trackingField: {
            auto& chosen = *static_cast<W2TrackingTypeType*>(value);
            // The restriction is asked about for a real change, not when the old value comes in
            // again. A refusal puts the old value back into the field.
            if (chosen == w2Tracking || !Result::Failed(PSRestrictPItemW2Tracking(*pEditItem))) {
                return true;
            }
            chosen = w2Tracking;
            return false;
        }
        case withCreditButton:
        case withoutCreditButton:
            FollowFutaCredit(*static_cast<bool*>(value));
            return true;
        case inactiveBox:
            // One box stands for all records that take part, so each of them has to agree. The
            // first that refuses ends the loop, and the warning comes once.
            for (const Side& side : GetSides()) {
                if (!Result::Failed(side.item.ValidateHidden(*static_cast<bool*>(value)))) continue;
                OVWarnMsgO(cannotBeHidden);
                return false;
            }
            return true;
        case stateIDField:
            // A number that is still being typed passes. none_of stops at the first record that
            // objects, so a person isn't told twice when both do.
            return !isComplete || std::ranges::none_of(GetSides(), [=](const Side& side) {
                return PSRestrictChangePayItemStateID(side.item, tell);
            });
        default: {
            const bool isQuarterRate =
                std::ranges::count(companyRateObjects.quarterRates, objectId) > 0 ||
                std::ranges::count(employeeRateObjects.quarterRates, objectId) > 0;
            // A rate is checked when three things hold: the object is one of the quarters' fields
            // of either side, the entry is complete, and the service checks rates. Every other
            // object that gets here is accepted.
            return !isQuarterRate || !isComplete || !ServiceChecksRates() ||
                   FieldValidateTaxRate(objectId, *static_cast<BalType*>(value), tell);
        }
    }
}

bool State::CheckLocality(short& chosen) {
    constexpr short localTaxExists = 31, noLocality = 1;
    if (chosen == locality) return true;
    // A company may have any number of taxes of its own.
    if (!IsLocalTaxLocality(chosen) && CCPayItem::ExistsLocalTaxPayItem(chosen)) {
        // Written through the reference, so that the refused locality doesn't stay in the field.
        chosen = noLocality;
        WarnOfPayroll(localTaxExists);
        return false;
    }
    // The locality's law says who has a part in the tax, and the sides are marked by that, because
    // the later checks and the writing go by GetSides. The test that lets a company have several
    // taxes of its own also decides whether the choice of who pays is shown.
    const TaxSides laws(PAYITEM_OTHER_TAX, STATE_NONE, chosen);
    MarkSides(laws.hasEmployee, laws.hasCompany);
    localTaxPaidByCompany = laws.hasCompany;
    ShowPaidBy(IsLocalTaxLocality(chosen));
    return true;
}

bool State::CheckName(CCPayItem& item, const CCPayItem& other, char* name) {
    // This captures the pointer and not the text. Both comparisons run after the blanks have been
    // taken off in place, so they see the name as it will be kept.
    const auto isNameOf = [=](const CCPayItem& named) {
        return Util::EqualIgnoringCase(name, named.GetName());
    };
    // A consent to merge holds for one name. It is withdrawn before anything else, since
    // FindSurvivor goes by this flag when the records are written.
    mergeWithDuplicate = false;
    const std::size_t blanks = std::strspn(name, " ");
    // The source and the target overlap, hence memmove; the 1 takes the terminator along. "
    // Dental " has two blanks in front and becomes "Dental " here, then "Dental" on the next line.
    // The text never grows, so the field's buffer is long enough.
    std::memmove(name, name + blanks, std::strlen(name + blanks) + 1);
    StrRStrip(name, ' ', std::strlen(name));
    // An empty name passes here, and so does the record's own name in other capitals.
    if (!*name || isNameOf(item)) return true;
    // The two records of one tax may not share a name either. That is refused outright, with no
    // offer to merge them.
    if (bothRecords && isNameOf(other)) {
        WarnOfPayroll(nameIsTaken);
        return false;
    }
    // A name that is taken has been told of.
    const ResultCode result = item.CheckForDuplicateName(name, mergeWithDuplicate);
    return result != ListResult::nameExists && Passes(result, item);
}

void State::FollowFutaCredit(bool credit) {
    const short id = credit ? TaxLawID::futaWithCredit : TaxLawID::futaWithoutCredit;
    const TaxLaw* law = FindTaxLaw(id);
    BalType rate;
    // The amount follows the credit just where the law has a fixed rate and the table of today
    // knows it. Otherwise what is in the record stays.
    if (!law || law->TakesUserRate() || !TaxTableAt(GetSystemDate())->GetRate(id, rate)) return;
    pEditItem->SetDefaultAmount(rate);
    Refresh(currentPane, companyRateObjects.rate);
}

// The pane shows one agency for both records. What nobody changes there leaves the other record as
// it is.
void State::ShareAgency() {
    // Three cases for the agency, and the same for the number. A second record that is new takes
    // what the pane shows. If the agency went from 5 to 9 on the pane, the second record gets 9
    // too. If it is still 5, or was set back to 5, the second record gets the agency that it had
    // before the edit, which also undoes an earlier call that gave it 9.
    const CCPayItem::KeptEdit shown = pEditItem->KeepEdit(), other = cSecondPayItem.KeepEdit();
    const bool isCopy = cSecondPayItem.IsNew();
    const bool hasAgency = isCopy || shown.before.taxAuthority != shown.after.taxAuthority;
    const bool hasNumber = isCopy || std::strcmp(shown.before.stateID, shown.after.stateID) != 0;
    const int agency = (hasAgency ? shown.after : other.before).taxAuthority;
    cSecondPayItem.SetOwnTaxAuthority(CName(agency, featurePlain));
    cSecondPayItem.SetStateID((hasNumber ? shown.after : other.before).stateID);
}

bool State::CheckAccounts(short pane) {
    constexpr int questions = 10220, sameAccounts = 38, keepThem = 39;
    // This relies on the agency panes being numbered in a row from companyAgency to bothAgency. A
    // pane put between them is treated as one of them.
    const bool hasAgency = pane >= companyAgency && pane <= bothAgency;
    if (hasAgency) {
        // The agency is checked before ShareAgency copies it, so one that is refused here doesn't
        // reach the second record.
        if (SeedbankCachedValues::UsingExtendedTaxModel() &&
            !Passes(pEditItem->ValidateTaxAuthority(nullptr), *pEditItem)) {
            return false;
        }
        ShareAgency();
    }
    for (const Side& side : GetSides()) {
        if ((hasAgency || pane == liabilityAccount) &&
            !Passes(side.item.ValidateLiabilityAccount(nullptr), side.item)) {
            return false;
        }
    }
    // With both records, the expense account has a pane of its own that comes next.
    if (pane == expenseAccount || pane == companyAgency) {
        // The field let equal accounts pass; here they become a question, and a yes goes on. Any
        // other failure is told of and keeps the person on the pane.
        const ResultCode result = pCompanyItem->ValidateExpenseAccount(nullptr);
        if (result == PayItemResult::accountsAreTheSame ? !Ask(questions, sameAccounts, keepThem)
                                                        : !Passes(result, *pCompanyItem)) {
            return false;
        }
    }
    for (const Side& side : GetSides()) {
        // The pane for both records has one field for the number, and there the company's record
        // is the one that is asked. A true from the restriction means refusal, and the cursor is
        // put into the field.
        if (!hasAgency || (pane == bothAgency && side.isEmployees) ||
            !PSRestrictNonEmptyPayItemStateID(side.item, pane)) {
            continue;
        }
        FormMgrSelectObj(currentPane, stateIDField, 0, 0);
        return false;
    }
    return true;
}

bool State::FieldValidateTaxRate(short object, const BalType& rate, bool tell) {
    // Without the service that checks rates, just a rate that was never set goes on to the tables.
    if (!ServiceChecksRates() && !rate.IsNeverSet()) return true;
    for (const Side& side : GetSides()) {
        const auto& fields = side.objects.quarterRates;
        // An object that isn't among this side's fields makes find return the end, which gives
        // rateQuarters, and the other side is tried. The field of the single rate has no quarter
        // of its own and is checked against the one before nextYear.
        const int quarter = object == side.objects.rate
                                ? nextYear - 1
                                : static_cast<int>(std::ranges::find(fields, object) - fields);
        if (quarter == rateQuarters) continue;
        const short law = side.item.GetTaxLaw();
        const CTaxTable* table = TaxTableAt(GetRateDate(quarter));
        std::string why;
        // Without a table for that date there is nothing to check against, and the rate passes. A
        // call with `tell` false doesn't refuse either: the refusal comes together with its
        // explanation.
        if (!table || table->CheckRate(law, rate, why) || !tell) return true;
        OVInfoMsgO(why.c_str());
        return false;
    }
    return true;
}

bool State::PaneValidateTaxRate(short pane) {
    if (!Util::Ops::Verify(CTaxTable::GetTaxTable(), "pTaxTbl")) return false;
    // The rates that the pane lets a person enter.
    const auto isRefused = [&](short object, const BalType& rate) {
        // A field that the pane lacks, or that can't be used, is skipped, because the person
        // couldn't correct its rate. A true means that the person has been told and the cursor is
        // in the field.
        const FormObjTag* field = currentPane->Find(object);
        if (!field || !field->IsUsable() || FieldValidateTaxRate(object, rate, true)) return false;
        FormMgrSelectObj(currentPane, object, 0, 0);
        return true;
    };
    // The flat rate is read from the record, but those of the quarters from the wizard's own
    // Rates. The first refusal ends the search, so one message comes at a time.
    for (const Side& side : GetSides()) {
        if (isRefused(side.objects.rate, side.item.GetFlatTaxRate())) return false;
        for (int quarter = 0; quarter < rateQuarters; ++quarter) {
            if (isRefused(side.objects.quarterRates[quarter], side.rates.quarters[quarter])) {
                return false;
            }
        }
    }
    return true;
}

bool State::ValidateTaxability(CTaxabilityList& list, PayItemTypeType excluded,
                               PayItemTypeType only) {
    enum Entry { taxability = 56, keepThem = 66, usual = 67, werePutRight = 74, demanded = 75 };
    // All four must have the same size, since the call passes the size of the first one for all of
    // them.
    char missing[512] = "", tooMuch[512] = "", added[512] = "", removed[512] = "";
    list.Validate(excluded, only, missing, tooMuch, added, removed, sizeof missing, GetRecord());
    // What the law demands has been changed in the list already. The pane is drawn again and kept
    // open, so that the person sees the new ticks before going on. The flag makes WriteRecord save
    // even a record that is otherwise as stored.
    if (*added || *removed) {
        taxabilityEdited = true;
        OVInfoMsgO(Compose(demanded, added, removed, werePutRight).c_str());
        FormMgrRefresh(currentPane, 1);
        return false;
    }
    // What is merely unusual is a question, and a yes lets it pass. Where no confirmation is
    // allowed for the record, it passes unasked.
    return (!*missing && !*tooMuch) || !PSAllowTaxabilityConfirmation(GetRecord()) ||
           OVConfirmMsgO(Text(Strings::payrollLabels, taxability).c_str(),
                         Compose(usual, missing, tooMuch, keepThem).c_str());
}

bool State::CheckMultiplier() {
    constexpr int questions = 10250, isUnusual = 33, multiplier = 34;
    // A zero takes the multiplier of the button that was chosen. With otherMultiplier there is
    // nothing to take, and the zero is asked about below.
    if (otMultiplier.IsZero() && otChoice != otherMultiplier) otMultiplier = MultiplierOf(otChoice);
    otMultiplier = SignedFor(false, otMultiplier);
    // A blank counts as an entered zero from here on.
    otMultiplier.flags &= ~BalType::neverSet;
    // Usual is from 1 to 3, both included. So 1.5 passes unasked, 3.5 is asked about unless the
    // record has it already, and 0 is asked about even then.
    const bool isUsual = otMultiplier >= QntyCreate(BalType::positive, 1, 0) &&
                         otMultiplier <= QntyCreate(BalType::positive, 3, 0);
    const bool isAsBefore = otMultiplier == GetRecord().GetOTMultiplier();
    if (!isUsual && (otMultiplier.IsZero() || !isAsBefore) &&
        !Ask(questions, multiplier, isUnusual)) {
        return false;
    }
    // Without a change nothing is set, and OnMultiplierChanged isn't called.
    if (isAsBefore) return true;
    if (!Passes(GetRecord().SetOTMultiplier(otMultiplier), GetRecord())) return false;
    OnMultiplierChanged();
    return true;
}

ResultCode State::TakeChoices(short pane) {
    CCPayItem& item = GetRecord();
    switch (pane) {
        case taxTracking:
            return item.SetW2Tracking(w2Tracking);
        case grossOrNet:
            return item.SetAdjustGross(adjustGross);
        case amountAndLimit: {
            // The pane shows an unset type as an annual one.
            const bool isUnchanged = !isNew && item.GetLimitType() == limitNotSet &&
                                     limitType == limitAnnual && limit == item.GetLimit();
            // All three setters run, even when the first one refuses. An unset type stays unset if
            // the person leaves the pane as it was shown; otherwise a mere look at the pane would
            // change the record.
            return FirstRefusal({item.SetDefaultAmount(defaultAmount), item.SetLimit(limit),
                                 isUnchanged ? Result::ok : item.SetLimitType(limitType)});
        }
        case byQuantity:
            quantityIsHours = basedOnQuantity != perHour             ? quantityIsNoHours
                              : quantityIsHours == quantityIsNoHours ? quantityIsHoursWorked
                                                                     : quantityIsHoursPaid;
            // This must follow the choice above, which still has to tell perHour from perQuantity.
            // The record keeps a yes or no for the quantity and has the hours apart from it.
            if (basedOnQuantity == perHour) basedOnQuantity = perQuantity;
            return FirstRefusal({item.SetBasedOnQuantity(basedOnQuantity != noQuantity),
                                 item.SetQuantityIsHrs(quantityIsHours)});
        default:
            return Result::ok;
    }
}

bool State::OnValidatePane(short pane) {
    constexpr int pastQuarterChanged = 10297, presentQuarterChanged = 10298;
    CCPayItem& item = GetRecord();
    switch (pane) {
        case taxedItems:
            // One list serves two panes: here the deductions are left out, and on the next pane
            // nothing but deductions is checked.
            return ValidateTaxability(cGrossTaxabilityList, PAYITEM_DEDUCTION, PAYITEM_ANY);
        case reducingItems:
            return ValidateTaxability(cGrossTaxabilityList, PAYITEM_ANY, PAYITEM_DEDUCTION);
        case affectedTaxes:
            if (!ValidateTaxability(cNonGrossTaxabilityList, PAYITEM_ANY, PAYITEM_ANY))
                return false;
            // A ticked tax means that the item changes the gross, so the assignment in the
            // argument sets the wizard's choice along with the record's. With no tick the choice
            // stays as it was.
            return !cNonGrossTaxabilityList.IsAnythingChecked() ||
                   Passes(item.SetAdjustGross(adjustGross = true), item);
        case overtime:
            return CheckMultiplier();
        default:
            // Panes without rates end here with their choices given to the record. Those of rates
            // leave the switch and go on below.
            if (!IsSingleRatePane(pane) && !IsQuarterPane(pane)) {
                return Passes(TakeChoices(pane), item);
            }
    }
    if (!PaneValidateTaxRate(pane)) return false;
    if (isNew || !quarterlyMode) return true;
    // The flag is cleared as it is read, so one edit brings the warning up once, whatever the
    // answer. A new item gets no such warning.
    if (std::exchange(pastQuarterRateEdited, false)) {
        return OVActionMessageWithHelpO(GetOVPInstance(), pastQuarterChanged, "HAP_PAY_ADJ_LIABS");
    }
    return !std::exchange(currentQuarterRateEdited, false) ||
           OVActionMessageWithHelpO(GetOVPInstance(), presentQuarterChanged,
                                    "HAP_PAYROLL_PAYCHECK_INCORRECT");
}
