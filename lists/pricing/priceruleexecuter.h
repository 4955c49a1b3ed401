// What a customer pays under the price rules. The rules that match a sale are fetched
// (priceruleexecuter_fetch.cpp); those that may act together are put in order and change the price
// one after the other (_prices.cpp); the lines of a sales transaction keep the price, the rules and
// a note of them (priceruleexecuter.cpp).
#pragma once

#include <functional>
#include <map>

#include "lists/pricing/price_rule_item.h"
#include "lists/pricing/rounding.h"

class CSalesItemTarget;
class CSalesTransaction;

// A price that comes out below zero is made blank. These say so, and are no failures.
namespace PriceRuleInfo {
inline constexpr ResultCode appliedRuleIsNegative = 0x44410;
inline constexpr ResultCode bothAreNegative = 0x44411;
inline constexpr ResultCode computedIsNegative = 0x44412;
inline constexpr ResultCode fromBaseIsNegative = 0x44413;
}  // namespace PriceRuleInfo

// Whose rounding the company has chosen for prices under rules, if any.
enum class PriceRuleRounding { ofRule = 1, ofCompany = 2 };
bool RoundsBy(PriceRuleRounding whose);
// Whether conditions can be about the categories of items.
bool PriceRulesUseCategories();

class PriceRuleExecuterBase {
  public:
    using ItemTypeType = OvEnumerations::ItemTypeType;
    using RoundingMethodType = OvEnumerations::RoundingMethodType;

    // These four append, and answer false when the query fails.
    bool GetRulesForTransData(const PriceRulesQueryData& sale, PriceRuleItems& rules,
                              const Util::TString& query);
    bool GetRulesForTarget(PriceRuleItems& rules, const PriceRulesQueryData& sale);
    bool GetRulesForTarget(PriceRuleItems& rules, const PriceRulesQueryData& sale,
                           const Util::TString& query);
    bool GetPriceRuleResultsForItemList(PriceRuleItems& rules, const PriceRulesQueryData& sale);

    ResultCode GetPriceRuleResultsForCustomer(PriceRuleItems& rules, int customer);
    ResultCode GetPriceRuleResultsForItem(PriceRuleItems& rules, int item, ItemTypeType type);
    ResultCode GetItemByPriceRulePairs(PriceRuleItems& rules, const Util::TString& items,
                                       DateType32 date);
    // With their conflicts resolved and their prices computed.
    ResultCode GetPriceRuleResultsForItemAndCustomer(PriceRuleItems& rules, int item,
                                                     ItemTypeType type, int customer,
                                                     DateType32 date, const BalType& price,
                                                     const BalType& cost, int category,
                                                     int salesRep = 0, int jobType = 0,
                                                     int itemClass = 0);
    ResultCode GetPriceRuleResultsForItemAndCustomerForReport(PriceRuleItems& rules,
                                                              ItemTypeType type, int customer,
                                                              DateType32 date, int salesRep,
                                                              int jobType, int itemClass,
                                                              const Util::TString& items);

    // Leaves applied only the rules that may act together.
    ResultCode ResolveRuleConflicts(PriceRuleItems& rules);
    static unsigned long HowManyAppliedPriceRules(const PriceRuleItems& rules);

    // Computes the prices of all rules from `first` to before `last`; `result` is what the applied
    // ones make of `price`. Quantities were matched when the rules were fetched.
    ResultCode ApplyDiscountRulesInListWithUnitCost(const BalType& price, int first,
                                                    std::size_t last, const BalType& cost,
                                                    const BalType& quantity, PriceRuleItems& rules,
                                                    BalType& result);
    ResultCode ApplyDiscountRulesInListWithUnitCost(const BalType& price, const BalType& cost,
                                                    const BalType& quantity, PriceRuleItems& rules,
                                                    BalType& result) {
        return ApplyDiscountRulesInList(rules, price, cost, quantity, result);
    }
    ResultCode ApplyDiscountRulesInList(PriceRuleItems& rules, const BalType& price,
                                        const BalType& cost, const BalType& quantity,
                                        BalType& result) {
        return ApplyDiscountRulesInList(rules, 0, rules.size(), price, cost, quantity, result);
    }
    ResultCode ApplyDiscountRulesInList(PriceRuleItems& rules, int first, std::size_t last,
                                        const BalType& price, const BalType& cost,
                                        const BalType& quantity, BalType& result) {
        return ApplyDiscountRulesInListWithUnitCost(price, first, last, cost, quantity, rules,
                                                    result);
    }
    void MarkupPriceAndRound(BalType& price, const BalType& value, RoundingMethodType method,
                             const BalType& roundTo, const BalType& offset) const;

    // Of the company's rounding; a row is a PriceRoundChoiceType.
    static RoundingMethodType GetGlobalRoundMethod(int row);
    static BalType GetGlobalRoundOffSet(int row);
    static BalType GetGlobalRoundToAmount(int row);

  protected:
    void BuildRuleString(PriceRuleItem& rule);
    // With the currencies and the category switch.
    static PriceRulesQueryData DescribeSale(int customer, DateType32 date);

  private:
    bool Fetch(const PriceRulesQueryData& sale, PriceRuleItems& rules, const char* query,
               bool isGeneral);
    // From the calculation type to the position after `first`.
    ResultCode OrderRuleListInExcutionOrder(std::multimap<int, int>& order, PriceRuleItems& rules,
                                            int first, std::size_t last);
    ResultCode ApplyDiscountRuleWithUnitCost(const BalType& running, const BalType& base,
                                             const BalType& runningCost, const BalType& cost,
                                             PriceRuleItem& rule, BalType& result);
    void MarkupPrice(BalType& price, const BalType& value) const;
    void PriceRound(BalType& price, RoundingMethodType method, const BalType& roundTo,
                    const BalType& offset) const;
    void RoundAsTheCompanyDoes(BalType& price) const;
};

// While the company doesn't use price rules, it changes no line and writes no note.
class PriceRuleExecuter : public PriceRuleExecuterBase {
  public:
    enum ApplyFlag { allRules = 0, appliedRules = 1 };

    PriceRuleExecuter();

    // A line that fails keeps its price; the others are priced, and the first failure is answered.
    // `hasConflict` says whether any line lost all its rules to a conflict.
    ResultCode ApplyPriceRulesToSalesTransaction(CSalesTransaction& sale, bool refresh,
                                                 bool* hasConflict);
    // For the sale's own recalculation: leaves alone what has another price than that of its item.
    ResultCode ApplyPriceRulesToItemPrices(CSalesTransaction& sale);
    ResultCode ApplyPriceRulesToTarget(CSalesItemTarget& line);
    // With the rules as the line holds them, or as they are given.
    ResultCode ReApplyPriceRulesToTarget(CSalesItemTarget& line);
    ResultCode ReApplyPriceRulesToUnitPrice(const CSalesItemTarget& line, PriceRuleItems& rules,
                                            BalType& price);
    // The price stays.
    ResultCode UnApplyPriceRulesToTarget(CSalesItemTarget& line);

    // Writes the note of each line. One that can't be written leaves its line as it was.
    ResultCode GetPriceRuleNoteIdForSalesTransaction(CSalesTransaction& sale);
    ResultCode GetPriceRuleNoteFromId(long note, Util::TString& text);
    // Appends rules that have a name, a description, a text and the applied flag.
    ResultCode GetPriceRuleDataFromNoteId(int note, PriceRuleItems& rules);

    bool GetQuantityDiscountRulesForItem(const PriceRulesQueryData& sale, PriceRuleItems& rules);
    ResultCode GetPriceRulesQuantityDiscountPrice(int item, ItemTypeType type,
                                                  const BalType& quantity, DateType32 date,
                                                  const BalType& price, const BalType& cost,
                                                  BalType& result);

    // Also counts the kinds of rules, unless there are fewer than two rules.
    static bool PriceRulesHaveConflict(const PriceRuleItems& rules, ApplyFlag counted, int first,
                                       std::size_t last, int* exclusive = nullptr,
                                       int* fixedPrice = nullptr, int* fromBase = nullptr,
                                       int* fromCost = nullptr);
    static bool PriceRulesHaveConflict(const PriceRuleItems& rules, ApplyFlag counted,
                                       int* exclusive = nullptr, int* fixedPrice = nullptr,
                                       int* fromBase = nullptr, int* fromCost = nullptr) {
        return PriceRulesHaveConflict(rules, counted, 0, rules.size(), exclusive, fixedPrice,
                                      fromBase, fromCost);
    }

  private:
    struct Run;

    using Choice = std::function<bool(const CSalesItemTarget& line)>;
    ResultCode ApplyPriceRulesToTargets(CSalesTransaction* sale, const Choice& isPriced,
                                        bool refresh, bool& hasConflict);
    ResultCode PriceLine(CSalesItemTarget& line, Run& run);
    ResultCode FindRulesForTarget(CSalesItemTarget& line, PriceRuleItems& rules);
    ResultCode ApplyRulesToLine(const CSalesItemTarget& line, const BalType& base,
                                PriceRuleItems& rules, BalType& price);

    CSalesTransaction* m_sale = nullptr;
    bool m_isOn;
};
