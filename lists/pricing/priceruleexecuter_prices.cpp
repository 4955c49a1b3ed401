// The arithmetic of fetched rules: which may act together, in what order, and with what outcome.
#include <algorithm>
#include <cmath>

#include "frame/module.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/el_cpricerule_record.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/pricing/round_choices.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/prefs.h"
#include "platform/toolbench/amount_forms.h"
#include "platform/toolbench/currency_format.h"

using namespace OvEnumerations;

namespace {

// Settles which fetched rules may act, sorts them and runs a price through them one after another.
// The rules carry the state between the steps: ResolveRuleConflicts sets their applied flags and
// calculation bits, OrderRuleListInExcutionOrder adds bits for the kind of value and sorts by the
// whole, and ApplyDiscountRulesInListWithUnitCost hands the result of each applied rule to the
// next. Resolving therefore belongs before pricing. One preference decides whether prices are
// rounded rule by rule or by the company's choice. BuildRuleString stands apart and puts a rule
// into words.
constexpr int percentagesFirst = 1;

constexpr int ruleTexts = 2002;
// The values are entry numbers in the text list above, counted on from 1 to 6, so a new entry in
// the middle would shift the texts after it.
enum RuleText { off = 1, over, basePrice, cost, exclusive, fixedPriceOf };

Util::TString TextOf(RuleText entry) { return {GetOVListsInstance(), ruleTexts, entry}; }

bool IsQuantityDiscount(const PriceRuleItem& rule) {
    return rule.GetPriceRuleType() == PRICERULE_QUANTITY_DISCOUNT;
}

// Adds bits and clears none, so what resolving conflicts has set survives the ordering step.
void AddCalculation(PriceRuleItem& rule, int bits) {
    rule.SetPriceRuleCalculationType(rule.GetPriceRuleCalculationType() | bits);
}

bool BlankIfNegative(BalType& price) {
    if (!price.IsNegative()) return false;
    price = {};
    return true;
}

}  // namespace

bool RoundsBy(PriceRuleRounding whose) {
    // Missing preferences mean no rounding by anyone. As a single preference is compared, a price
    // is not rounded both by rule and by company.
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetPriceRuleRoundChoice() == static_cast<int>(whose);
}

// -- Conflicts

ResultCode PriceRuleExecuterBase::ResolveRuleConflicts(PriceRuleItems& rules) {
    using Rule = PriceRuleItem;
    // Both gather over the whole pass: seen holds each kind met so far, lost the kinds of which a
    // rule was turned down.
    int seen = 0, lost = 0;  // bits of Rule::Calculation
    Rule::Conflict holding = Rule::noConflict;
    int ruleBefore = 0;
    for (int position = 0; position < std::ssize(rules); ++position) {
        Rule& rule = rules[position];
        // Enters a rule under its kind. A loser is switched off and notes what the latest winner
        // holds; ruleBefore is the rule entered just before, whether that one won or lost. Each
        // rule is judged only against those ahead of it, so the order of the list matters.
        const auto enter = [&](Rule::Calculation kind, Rule::Conflict holds, bool loses) {
            if (loses) {
                rule.SetRuleApplied(false);
                rule.SetPriceRuleConflict(holding, ruleBefore, position);
                lost |= kind;
            } else {
                holding = holds;
            }
            seen |= kind;
            AddCalculation(rule, kind);
            ruleBefore = static_cast<int>(rule.GetPriceRuleId());
        };
        // An earlier exclusive rule bars those after it, and so does a fixed price that has
        // already lost.
        const bool isBarred = seen & Rule::exclusive || lost & Rule::fixedPrice;
        const long method = rule.GetPriceRuleCalcMethodType();
        // Tested before the method, so an exclusive rule is entered as exclusive only, whatever it
        // calculates from.
        if (rule.GetPriceRuleIsExclusiveBool()) {
            rule.SetRuleApplied(true);
            enter(Rule::exclusive, Rule::toExclusive, seen & Rule::exclusive);
        } else if (method == CALC_FROM_BASE_PRICE) {
            enter(Rule::fromBasePrice, Rule::toBasePrice, isBarred || seen & Rule::fromCost);
        } else if (method == CALC_FROM_COST) {
            enter(Rule::fromCost, Rule::toCost, isBarred || seen & Rule::fromBasePrice);
        } else if (method == CALC_FIXED_PRICE) {
            enter(Rule::fixedPrice, Rule::toFixedPrice,
                  isBarred || seen & (Rule::fixedPrice | Rule::fromCost));
        }
    }
    // Rules from cost do not go with the other kinds. A fixed price followed by a rule from cost
    // turns none down in the loop, and is caught here.
    const bool mixesCost = seen & Rule::fromCost && seen & (Rule::fixedPrice | Rule::fromBasePrice);
    // If an exclusive rule was met, only a second one stops everything. Otherwise a lost fixed
    // price or a mix with cost does: two fixed prices, for example, leave no rule applied.
    const bool noneActs =
        seen & Rule::exclusive ? lost & Rule::exclusive : lost & Rule::fixedPrice || mixesCost;
    if (noneActs) {
        for (Rule& rule : rules) rule.SetRuleApplied(false);
    }
    return Result::ok;
}

// Looks at positions from first up to but not including last, cut to the size of the list. It
// changes no rule, and null may be passed for counts that are not wanted.
bool PriceRuleExecuter::PriceRulesHaveConflict(const PriceRuleItems& rules, ApplyFlag counted,
                                               int first, std::size_t last, int* exclusiveCount,
                                               int* fixedCount, int* baseCount, int* costCount) {
    const std::size_t begin = std::max(first, 0), end = std::min(last, rules.size());
    // Fewer than two rules cannot conflict; the counts are then left unwritten. Adding 2 to begin,
    // rather than subtracting it from end, avoids unsigned wraparound: 5 and 3 give 7 > 3.
    if (begin + 2 > end) return false;
    int alone = 0, fixed = 0, fromBase = 0, fromCost = 0;
    for (std::size_t position = begin; position < end; ++position) {
        const PriceRuleItem& rule = rules[position];
        if (counted != allRules && !rule.GetRuleApplied()) continue;
        if (rule.GetPriceRuleIsExclusiveBool()) {
            // An exclusive rule is counted here and not under its method as well, or it would
            // conflict with itself below.
            ++alone;
            continue;
        }
        fixed += rule.GetPriceRuleCalcMethodType() == CALC_FIXED_PRICE;
        fromBase += rule.GetPriceRuleCalcMethodType() == CALC_FROM_BASE_PRICE;
        fromCost += rule.GetPriceRuleCalcMethodType() == CALC_FROM_COST;
    }
    if (exclusiveCount) *exclusiveCount = alone;
    if (fixedCount) *fixedCount = fixed;
    if (baseCount) *baseCount = fromBase;
    if (costCount) *costCount = fromCost;
    if (alone > 0) return alone + fixed + fromBase + fromCost > 1;
    // One fixed price beside two rules from the base price is no conflict; a second fixed price
    // is, and so is a rule from cost beside either kind.
    return fixed > 1 || (fromCost > 0 && fixed + fromBase > 0);
}

unsigned long PriceRuleExecuterBase::HowManyAppliedPriceRules(const PriceRuleItems& rules) {
    return std::ranges::count_if(rules, &PriceRuleItem::GetRuleApplied);
}

// -- Prices

ResultCode PriceRuleExecuterBase::OrderRuleListInExcutionOrder(std::multimap<int, int>& order,
                                                               PriceRuleItems& rules, int first,
                                                               std::size_t last) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const bool percentagesLead =
        preferences && preferences->GetPriceRuleOrdering() == percentagesFirst;
    for (std::size_t position = first; position < std::min(last, rules.size()); ++position) {
        PriceRuleItem& rule = rules[position];
        if (IsSet(rule.GetValue())) {
            // Both sides are truth values: with percentages leading, a percentage is of the first
            // kind, otherwise an amount is. Missing preferences let amounts lead.
            const bool leads = IsSet(rule.GetPriceRuleValuePercent()) == percentagesLead;
            AddCalculation(rule, leads ? rule.firstKindOfValue : rule.secondKindOfValue);
        }
        // A multimap keeps equal keys in the order of insertion, so rules of the same type act in
        // list order. Positions are stored relative to first, which the caller adds back.
        order.emplace(rule.GetPriceRuleCalculationType(), static_cast<int>(position) - first);
    }
    return Result::ok;
}

void PriceRuleExecuterBase::MarkupPrice(BalType& price, const BalType& value) const {
    if (!value.IsPercentage()) {
        // An amount is simply added, so a discount is a negative value: 20 and -5 give 15.
        price = BalAdd(Bal2Qnty(price), Bal2Qnty(value));
    } else if (ValidateAmount(price)) {
        const double before = Bal2Double(price);
        // Computes before * value + before: 40 with -25% gives 40 * -0.25 + 40 = 30.
        const double after = std::fma(before, Bal2Double(value), before);
        const bool staysPercentage = price.IsPercentage();
        // A percentage price was read as a fraction and needs the factor 100 and its flag back:
        // 50% raised by 10% goes from 0.5 to 0.55 and is stored as 55%.
        price = Double2Bal(staysPercentage ? after * 100 : after, BalType::quantity);
        if (staysPercentage) price.flags |= BalType::percentage;
    }
    SetBalTypeTypeBasedOnZerosAfterDecimal(price);
}

void PriceRuleExecuterBase::PriceRound(BalType& price, RoundingMethodType method,
                                       const BalType& roundTo, const BalType& offset) const {
    // A zero price skips the rounder, so no offset can turn it into something else. This covers
    // prices blanked for being negative.
    if (price.IsNonZero()) price = BalTypeRounder(method, roundTo, offset).Round(price);
}

void PriceRuleExecuterBase::MarkupPriceAndRound(BalType& price, const BalType& value,
                                                RoundingMethodType method, const BalType& roundTo,
                                                const BalType& offset) const {
    MarkupPrice(price, value);
    PriceRound(price, method, roundTo, offset);
}

void PriceRuleExecuterBase::RoundAsTheCompanyDoes(BalType& price) const {
    if (!RoundsBy(PriceRuleRounding::ofCompany)) return;
    // The handle needs no test for null, because RoundsBy is true only when there are preferences.
    const int row = PrefGetPrefHandleRef()->GetPriceRuleRounding();
    PriceRound(price, GetGlobalRoundMethod(row), GetGlobalRoundToAmount(row),
               GetGlobalRoundOffSet(row));
}

// Computes two prices for one rule: one on top of the rules before it, and one as if it acted
// alone on the base. Both are stored on the rule even if it is not applied; result gets the first,
// and the return code tells which were negative.
ResultCode PriceRuleExecuterBase::ApplyDiscountRuleWithUnitCost(
    const BalType& running, const BalType& base, const BalType& runningCost,
    const BalType& unitCost, PriceRuleItem& rule, BalType& result) {
    const long method = rule.GetPriceRuleCalcMethodType();
    const BalType value = rule.GetValue();
    // Without a cost there is nothing to add to, and the price stays.
    const bool saysNothing = method == CALC_FROM_COST && unitCost.IsZero();
    if (saysNothing) rule.SetRuleApplied(false);
    const bool isOnCost = method == CALC_FROM_COST && !saysNothing;
    const bool marksUp = method == CALC_FROM_BASE_PRICE || isOnCost;
    BalType computed = isOnCost ? runningCost : running;
    BalType fromBase = isOnCost ? unitCost : base;
    for (BalType* price : {&computed, &fromBase}) {
        // A fixed price replaces what earlier rules have made of the price, in both figures.
        if (method == CALC_FIXED_PRICE) *price = Bal2Qnty(rule.GetPriceRuleValueAmount());
        if (marksUp && IsQuantityDiscount(rule) && value.IsPercentage()) {
            *price = TakeOffQtyDiscount(*price, BalNegate(value));
            continue;
        }
        if (marksUp) MarkupPrice(*price, value);
        if (marksUp && !IsQuantityDiscount(rule) && RoundsBy(PriceRuleRounding::ofRule)) {
            PriceRound(*price, static_cast<RoundingMethodType>(rule.GetPriceRuleRoundingMethod()),
                       rule.GetPriceRuleRoundToAmount(), rule.GetPriceRuleRoundOffset());
        }
    }
    // The computed price is rounded when all rules have acted.
    if (!IsQuantityDiscount(rule)) RoundAsTheCompanyDoes(fromBase);

    // Both are tested before any return, so that each negative price is blanked, not just the
    // first.
    const bool isComputedNegative = BlankIfNegative(computed);
    const bool isFromBaseNegative = BlankIfNegative(fromBase);
    SetBalTypeTypeBasedOnZerosAfterDecimal(computed);
    SetBalTypeTypeBasedOnZerosAfterDecimal(fromBase);
    rule.SetComputedPrice(computed);
    rule.SetComputedPriceFromBase(fromBase);
    result = computed;
    if (isComputedNegative && isFromBaseNegative) return PriceRuleInfo::bothAreNegative;
    if (isComputedNegative) return PriceRuleInfo::computedIsNegative;
    return isFromBaseNegative ? PriceRuleInfo::fromBaseIsNegative : Result::ok;
}

ResultCode PriceRuleExecuterBase::ApplyDiscountRulesInListWithUnitCost(
    const BalType& price, int first, std::size_t last, const BalType& unitCost, const BalType&,
    PriceRuleItems& rules, BalType& result) {
    // A percentage price passes through unchanged, and no rule gets computed prices.
    if (price.IsPercentage()) {
        result = price;
        return Result::ok;
    }
    std::multimap<int, int> order;
    OrderRuleListInExcutionOrder(order, rules, first, last);
    BalType running = price, runningCost = unitCost;
    ResultCode outcome = Result::ok;
    bool isFixed = false;
    for (const auto& [calculation, offset] : order) {
        PriceRuleItem& rule = rules[first + offset];
        BalType computed;
        const ResultCode negative =
            ApplyDiscountRuleWithUnitCost(running, price, runningCost, unitCost, rule, computed);
        if (!rule.GetRuleApplied()) continue;
        running = computed;
        const long method = rule.GetPriceRuleCalcMethodType();
        if (method < CALC_FROM_BASE_PRICE || method > CALC_FIXED_PRICE) continue;
        const ResultCode counts = method == CALC_FROM_COST ? PriceRuleInfo::fromBaseIsNegative
                                                           : PriceRuleInfo::computedIsNegative;
        const bool isNegative = negative == counts || negative == PriceRuleInfo::bothAreNegative;
        // Overwritten by each applied rule that gets this far, so the code returned speaks for the
        // last of them.
        outcome = isNegative ? PriceRuleInfo::appliedRuleIsNegative : Result::ok;
        // A later rule from cost builds on this price: with a unit cost of 10, +20% gives 12, and
        // +5 then gives 17, while its own price from base is 15.
        runningCost = computed;
        isFixed |= method == CALC_FIXED_PRICE;
    }
    // The chained price gets the company's rounding once, after all rules. A fixed price among the
    // applied ones prevents it, as does a quantity discount at the front, which stands for the
    // whole list. The count covers all rules, not just the range.
    if (!order.empty() && !isFixed && HowManyAppliedPriceRules(rules) > 0 &&
        !IsQuantityDiscount(rules.front())) {
        RoundAsTheCompanyDoes(running);
    }
    SetBalTypeTypeBasedOnZerosAfterDecimal(running);
    result = running;
    return outcome;
}

RoundingMethodType PriceRuleExecuterBase::GetGlobalRoundMethod(int row) {
    const RoundChoice* choice = RoundChoice::Find(row);
    // An unknown row means no rounding; the two lookups below answer it with an unset quantity.
    return choice ? choice->method : ROUND_NONE;
}

BalType PriceRuleExecuterBase::GetGlobalRoundOffSet(int row) {
    const RoundChoice* choice = RoundChoice::Find(row);
    return choice ? choice->GetOffset() : unsetQuantity;
}

BalType PriceRuleExecuterBase::GetGlobalRoundToAmount(int row) {
    const RoundChoice* choice = RoundChoice::Find(row);
    return choice ? choice->GetRoundTo() : unsetQuantity;
}

void PriceRuleExecuterBase::BuildRuleString(PriceRuleItem& rule) {
    const long method = rule.GetPriceRuleCalcMethodType();
    Util::TString text;
    if (method == CALC_FIXED_PRICE) {
        text = TextOf(fixedPriceOf);
        text.ReplaceAll("%s", Money2Str(rule.GetPriceRuleValueAmount()).c_str(),
                        Util::LetterCase::exact);
    } else if (const BalType value = rule.GetValue(); IsSet(value)) {
        // The sign goes into the words: -5 is written as 5 with the text for off, +5 with the one
        // for over. A rule without a set value gets neither.
        text = Money2Str(BalAbs(value)).c_str();
        text += TextOf(value.IsNegative() ? off : over);
    }
    // The pieces are joined without separators, so any spaces must come from the texts themselves.
    if (method == CALC_FROM_BASE_PRICE) text += TextOf(basePrice);
    if (method == CALC_FROM_COST) text += TextOf(cost);
    if (rule.GetPriceRuleIsExclusiveBool()) text += TextOf(exclusive);
    rule.SetRuleStr(text);
}
