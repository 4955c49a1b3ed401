// Prices the lines of a sales transaction, and notes for each which rules did it. A note is "1^"
// and then for each rule "applied^name^description^text^^".
#include "lists/pricing/priceruleexecuter.h"

#include "frame/user_action.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/level_prices.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/price_rule_notes.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/eventtally/functions.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rowcellar/price_rule_rows.h"

namespace {

// A note starts with this marker, and GetPriceRuleDataFromNoteId reads no rules from a text that
// starts otherwise. The marker has the same character as the applied flag of a rule, so the two
// are told apart by position alone.
constexpr char noteMarker[] = "1", separator[] = "^";
// NoteOf writes these fields and GetPriceRuleDataFromNoteId reads them by position: applied flag,
// name, description, text. A change of their number or order has to be made in both, and notes
// already stored keep the old layout.
constexpr std::size_t fieldsOfARule = 4;

// Goes into the usage log and has no bearing on prices.
const char* AccessPointOf(TViewType type) {
    switch (type) {
        case TVIEW_INVOICE:
            return "Invoice";
        case TVIEW_SALESRECEIPT:
            return "Sales Receipt";
        case TVIEW_SALESORDER:
            return "Sales Order";
        default:
            return "NEW";
    }
}

// What one of the line's unit costs, in the currency of the sale.
BalType CostOf(const CSalesItemTarget& line) {
    // The item's cost is for one piece, so it is first brought to the line's unit and then to the
    // currency. With a cost of 5 and a unit of 12 pieces, 60 is what gets converted.
    const BalType cost = CItem(line.GetItem().GetRecNum(), featurePlain).GetUnitCost();
    return LevelPrices::InForeignCurrency(
        ConvertRateFromBaseUnitToRelatedUnit(cost, line.GetUnit()),
        line.GetTransaction().GetMaster().GetExchangeRate());
}

// They have just been applied as the caller wants them.
void RecalculateWithoutRules(CSalesTransaction& sale) {
    // The flag is put back as it was and not simply cleared, since the caller may have set it for
    // reasons of its own.
    const bool skips = sale.GetSkipOnlyPriceRules();
    sale.SetSkipOnlyPriceRules(true);
    sale.Recalculate();
    sale.SetSkipOnlyPriceRules(skips);
}

// An empty field, or a separator in one, would shift all that follow it.
std::string NoteField(Util::TString text) {
    text.ReplaceAll(separator, " ", Util::LetterCase::exact);
    return std::string(text.IsEmpty() ? " " : text.c_str()) + separator;
}

// Of the applied rules; of all when none is.
std::string NoteOf(const PriceRuleItems& rules) {
    // With two rules of which one is applied, the note holds that one, as in "1^1^Spring^ ^10%
    // off^^", where the description is empty. With none applied it holds both, each with "0", so
    // that a reader can still see which rules matched.
    const bool someAct = PriceRuleExecuter::HowManyAppliedPriceRules(rules) > 0;
    std::string note = NoteField(noteMarker);
    for (const PriceRuleItem& rule : rules) {
        if (someAct && !rule.GetRuleApplied()) continue;
        note += NoteField(someAct ? "1" : "0") + NoteField(rule.GetPriceRuleName()) +
                NoteField(rule.GetPriceRuleDescription()) + NoteField(rule.GetRuleStr()) +
                separator;
    }
    return note;
}

}  // namespace

// What the lines have come to so far.
struct PriceRuleExecuter::Run {
    bool hasChanged = false;
    bool hasConflict = false;
    unsigned long applied = 0;

    void SetPrice(CSalesItemTarget& line, const BalType& price) {
        // Both values have to be read before the price is set. The amount is compared too, because
        // setting the same price can still change it, and then the totals of the sale need a
        // recalculation.
        const BalType before = line.GetUnitPrice(), amount = line.GetForeignAmount();
        line.SetPriceUnderRules(price);
        hasChanged |= BalPickyCompare(price, before) != 0 || line.GetForeignAmount() != amount;
    }
};

// Without a preferences handle the rules count as off. The setting is read here, so an executer
// that already exists doesn't notice a later change of it.
PriceRuleExecuter::PriceRuleExecuter()
    : m_isOn(PrefGetPrefHandleRef() && PrefGetPrefHandleRef()->GetEnhancedPricing()) {}

ResultCode PriceRuleExecuter::ApplyPriceRulesToSalesTransaction(CSalesTransaction& sale,
                                                                bool refresh, bool* hasConflict) {
    bool unasked = false;
    return ApplyPriceRulesToTargets(
        &sale, [](const CSalesItemTarget&) { return true; }, refresh,
        hasConflict ? *hasConflict : unasked);
}

ResultCode PriceRuleExecuter::ApplyPriceRulesToTarget(CSalesItemTarget& only) {
    bool unasked = false;
    // The line is recognised by its address, so an equal line elsewhere in the sale isn't priced.
    // If the transaction isn't a sales transaction the cast gives null, and the call answers ok
    // without doing anything.
    return ApplyPriceRulesToTargets(
        dynamic_cast<CSalesTransaction*>(&only.GetTransaction()),
        [&only](const CSalesItemTarget& line) { return &line == &only; }, true, unasked);
}

ResultCode PriceRuleExecuter::ApplyPriceRulesToItemPrices(CSalesTransaction& sale) {
    bool unasked = false;
    // No refresh here: the sale is already recalculating when it calls this, and a refresh would
    // start another recalculation inside the first.
    return ApplyPriceRulesToTargets(&sale, &CSalesItemTarget::FollowsPriceRules, false, unasked);
}

ResultCode PriceRuleExecuter::ApplyPriceRulesToTargets(CSalesTransaction* sale,
                                                       const Choice& isPriced, bool refresh,
                                                       bool& hasConflict) {
    // Set before the early return, so the caller gets a defined answer even when nothing is
    // priced.
    hasConflict = false;
    if (!m_isOn || !sale) return Result::ok;
    // PriceLine reads the sale from this member, so it has to be set before the loop. The executer
    // doesn't own it.
    m_sale = sale;
    m_sale->FollowCustomer();

    Run run;
    ResultCode result = Result::ok;
    for (CSalesItemTarget* line : m_sale->GetItemLines()) {
        // Who has entered only an amount has no price that a rule could change.
        const bool hasOnlyAmount =
            line->GetUnitPrice().IsBlank() && line->GetForeignAmount().IsNonZero();
        // This test comes before the caller's choice, so such lines lose their applied rules even
        // when the caller asked for another line. Their price and note number stay. A line whose
        // price the user has overridden is passed over below and keeps its rules as well.
        if (line->GetExcludeFromPriceRules() || line->GetUnitPrice().IsPercentage() ||
            hasOnlyAmount) {
            line->GetAppliedPriceRuleVector().clear();
        } else if (!line->GetUserOverideUnitPrice() && isPriced(*line)) {
            const ResultCode ofLine = PriceLine(*line, run);
            // The first failure stays. Until there is one, the code of the latest line replaces
            // that of the line before.
            if (!Result::Failed(result)) result = ofLine;
        }
    }
    // Done once after the loop, not for each line, and left out when no price or amount has moved.
    if (run.hasChanged && refresh) RecalculateWithoutRules(*m_sale);
    hasConflict = run.hasConflict;
    LogUserActionTrackingEvent(TrackingServiceInterface::usage, "ADVPRICERULES", "APPLY_PRICE_RULE",
                               AccessPointOf(m_sale->GetTxnType()),
                               "NoOfAppliedRules:" + std::to_string(run.applied));
    return result;
}

ResultCode PriceRuleExecuter::PriceLine(CSalesItemTarget& line, Run& run) {
    PriceRuleItems& rules = line.GetAppliedPriceRuleVector();
    // The rules are fetched into a separate list, so a failed query leaves the line with the rules
    // and the price it had.
    PriceRuleItems found;
    if (const ResultCode result = FindRulesForTarget(line, found); Result::Failed(result)) {
        return result;
    }
    rules = std::move(found);
    if (rules.empty()) {
        // Other rules may have acted before, also when the sale was memorized.
        const BalType base = line.GetPriceBeforeRules();
        if (base != line.GetUnitPrice()) run.SetPrice(line, base);
        line.SetPriceRuleNoteID(0);
        return Result::ok;
    }

    // This decides which rules are marked as applied, so it has to come before they are counted
    // and before the price is computed.
    ResolveRuleConflicts(rules);
    run.applied = HowManyAppliedPriceRules(rules);
    const bool isInConflict = run.applied == 0;
    run.hasConflict |= isInConflict;
    // When the rules cancel each other out, the price starts out blank for the user to fill in,
    // unless the sale is set to fall back on the price before rules.
    const bool staysOpen = isInConflict && !m_sale->GetUseBasePriceForConflictPriceRules();
    BalType price;
    const ResultCode result =
        ApplyRulesToLine(line, staysOpen ? BalType() : line.GetPriceBeforeRules(), rules, price);
    if (!Result::Failed(result)) run.SetPrice(line, price);
    return result;
}

// Rules change, and round, the price that people see: that of the line's unit. An amount in a rule
// is for one piece, like all prices that are kept.
ResultCode PriceRuleExecuter::ApplyRulesToLine(const CSalesItemTarget& line, const BalType& base,
                                               PriceRuleItems& rules, BalType& price) {
    const ElementRef unit = line.GetUnit();
    const auto ofUnit = [&](const BalType& ofPiece) {
        return ConvertRateFromBaseUnitToRelatedUnit(ofPiece, unit);
    };
    const auto ofPiece = [&](const BalType& ofUnit) {
        return ConvertRateFromRelatedUnitToBaseUnit(ofUnit, unit);
    };
    // Say a piece costs 2.00, the unit is 12 pieces and a rule takes off 0.50 a piece. The rule
    // then works with 24.00 and 6.00, gives 18.00, and the line gets 1.50 a piece. The cost from
    // CostOf is already for the unit and isn't converted again.
    std::vector<BalType> amounts;
    for (PriceRuleItem& rule : rules) {
        amounts.push_back(rule.GetPriceRuleValueAmount());
        rule.SetPriceRuleValueAmount(ofUnit(amounts.back()));
    }
    const ResultCode result = ApplyDiscountRulesInList(rules, ofUnit(base), CostOf(line),
                                                       line.GetQuantityHeuristic(), price);
    // The amounts come back from the saved copies and not by converting again, as a conversion
    // there and back may not give the same number. This also runs after a failure, so the rules
    // don't keep amounts for the unit.
    for (auto amount = amounts.begin(); PriceRuleItem & rule : rules) {
        rule.SetPriceRuleValueAmount(*amount++);
        rule.SetComputedPrice(ofPiece(rule.GetComputedPrice()));
        rule.SetComputedPriceFromBase(ofPiece(rule.GetComputedPriceFromBase()));
    }
    price = ofPiece(price);
    return result;
}

ResultCode PriceRuleExecuter::ReApplyPriceRulesToTarget(CSalesItemTarget& line) {
    if (!m_isOn || line.GetExcludeFromPriceRules()) return Result::ok;
    BalType price;
    // Starts from the price before rules, not from the present one, or discounts would pile up:
    // 10% off 100 gives 90, and a second run from 90 would give 81. No rules are fetched and no
    // conflicts resolved, so the applied flags count as they stand.
    const ResultCode result =
        ApplyRulesToLine(line, line.GetPriceBeforeRules(), line.GetAppliedPriceRuleVector(), price);
    if (Result::Failed(result)) return result;
    line.SetPriceUnderRules(price);
    if (auto* sale = dynamic_cast<CSalesTransaction*>(&line.GetTransaction()))
        RecalculateWithoutRules(*sale);
    return result;
}

ResultCode PriceRuleExecuter::ReApplyPriceRulesToUnitPrice(const CSalesItemTarget& line,
                                                           PriceRuleItems& rules, BalType& price) {
    // While the rules are off `price` isn't written, so the caller has to give it a value
    // beforehand.
    return m_isOn ? ApplyRulesToLine(line, line.GetPriceBeforeRules(), rules, price) : Result::ok;
}

ResultCode PriceRuleExecuter::UnApplyPriceRulesToTarget(CSalesItemTarget& line) {
    // The rules stay on the line, so a note written afterwards lists them all as not applied.
    for (PriceRuleItem& rule : line.GetAppliedPriceRuleVector()) rule.SetRuleApplied(false);
    return Result::ok;
}

// -- Notes

ResultCode PriceRuleExecuter::GetPriceRuleNoteIdForSalesTransaction(CSalesTransaction& sale) {
    if (!m_isOn) return Result::ok;
    ResultCode result = Result::ok;
    for (CSalesItemTarget* line : sale.GetItemLines()) {
        const PriceRuleItems& rules = line->GetAppliedPriceRuleVector();
        const bool needsOwn = !rules.empty() && SharesPriceRuleNote(*line);
        // Zero means that a new note is added. That happens when the line shares its note with
        // another, as an update would change the other's text too, and when the user has
        // overridden the price. Otherwise the existing note is updated in place.
        const int id = line->GetUserOverideUnitPrice() || needsOwn ? 0 : line->GetPriceRuleNoteID();
        RowcellarPriceRuleNoteEditListElement note(id, NoteOf(rules));
        // A line without rules writes nothing to the database and goes straight to setting the
        // number. After a failure the loop goes on, so the other lines still get their notes.
        if (!rules.empty() && !CItem::Succeeded(id == 0 ? note.Add() : note.Update())) {
            result = Result::fail;
        } else {
            line->SetPriceRuleNoteID(note.GetNoteId());
        }
    }
    return result;
}

ResultCode PriceRuleExecuter::GetPriceRuleNoteFromId(long note, Util::TString& text) {
    const auto query =
        DQE::DQEFactory::GetDQECannedObject(nullptr, "GetPriceRulesNoteFromNoteIdExProc");
    if (!Util::Ops::Verify(query != nullptr, "pDQE")) return Result::fail;
    query->SetParameter("noteId", std::to_string(note));
    if (query->ExecuteQuery().Failed() || query->GetResultSet().empty()) return Result::fail;
    // Takes the second column of the last row. On the failures above, `text` is left as it was.
    text = query->GetResultSet().back().at(1).c_str();
    return Result::ok;
}

ResultCode PriceRuleExecuter::GetPriceRuleDataFromNoteId(int id, PriceRuleItems& rules) {
    if (!m_isOn) return Result::ok;
    RowcellarPriceRuleNoteEditListElement note(id);
    if (note.Load().Failed()) return Result::fail;
    std::vector<Util::TString> fields;
    Util::TString(note.GetNote().c_str()).Split(separator, fields);
    // A note in another form isn't a failure: the answer is ok and no rule is appended.
    if (fields.empty() || fields.front() != noteMarker) return Result::ok;
    // Starts after the marker, and leaves out a rule at the end that has fewer than four fields.
    // The step of four relies on Split giving no field for the empty stretch between the two
    // separators that close a rule.
    for (std::size_t at = 1; at + fieldsOfARule <= fields.size(); at += fieldsOfARule) {
        PriceRuleItem& rule = rules.emplace_back();
        rule.SetRuleApplied(fields[at] == "1");
        rule.SetPriceRuleName(fields[at + 1]);
        rule.SetPriceRuleDescription(fields[at + 2]);
        rule.SetRuleStr(fields[at + 3]);
    }
    return Result::ok;
}
