// Describes a sale to a canned query, which knows what matches, and makes rules of its rows.
#include "frame/registry.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/basekit/bal_math.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"
#include "platform/rowcellar/price_rule_rows.h"
#include "platform/toolbench/amount_forms.h"
#include "platform/toolbench/date_texts.h"
#include "platform/toolbench/kill_switch.h"

using Util::Ops::Verify;

namespace {

// Turns a sale's ids, date, quantity and custom fields into the parameters of a named query, and
// appends one rule per returned row to the caller's list. The entry points differ in how much of
// the sale they fill in, which query they name and what they do with the list afterwards. They
// meet in Fetch, which adds to the list without clearing it, so those that start afresh clear it
// themselves. Success with an empty list means that no rule was found; failure is reported
// separately.
ResultCode AsResult(bool succeeded) { return succeeded ? Result::ok : Result::fail; }

// Fills in what the general queries share. The names must match the parameters of the canned
// queries, so they cannot be changed here alone.
void SetGeneralParameters(DQE::CannedQuery& query, const PriceRulesQueryData& sale) {
    const std::pair<const char*, int> numbers[] = {
        {"itemId", sale.GetItemId()},
        {"customerId", sale.GetCustomerID()},
        {"classId", sale.GetItemClass()},
        {"siteId", sale.GetSiteId()},
        {"salesRepId", sale.GetSalesRep()},
        {"jobTypeId", sale.GetJobTypeId()},
        {"customercurrency", sale.GetCustomerCurrencyId()},
        {"homecurrency", sale.GetHomeCurrencyId()},
        {"itemType", sale.GetItemType()},
        {"categoryId", sale.GetCategoryId()},
    };
    for (const auto& [name, number] : numbers) query.SetParameter(name, std::to_string(number));
    query.SetParameter("couponCode", sale.GetCouponCode().c_str());
    // std::to_string writes six decimals, so a quantity of 2.5 goes out as 2.500000 and finer
    // fractions are rounded.
    query.SetParameter("quantity", std::to_string(Bal2Double(sale.Getquantity())));
    query.SetParameter("multipleItemList", sale.GetPriceRulemMultipleItemList().c_str());
}

// Without all of them a rule might be missed, and the plain price taken for the customer's.
Util::Status StageCustomFields(const PriceRulesQueryData& sale) {
    // What an earlier fetch staged has to go first, or it would remain beside the fields of this
    // sale.
    Util::Status status = DBPriceRuleCustomField::DBCustFieldDelete();
    // The first failed insert ends the loop, and its status is the one returned.
    for (int slot = 0; slot < sale.customFields && status.Succeeded(); ++slot) {
        PriceRulesQueryData::CustomText text;
        sale.GetNameCustomField(slot, text);
        const int index = sale.GetNameCustomFieldGlobalIndex(slot);
        // An empty text or a negative index means there is nothing to match in this slot; skipping
        // it is no failure.
        if (*text && index >= 0) status = DBPriceRuleCustomField::DBCustFieldInsert(index, text);
    }
    return status;
}

// Reads the columns by position. Each reader takes the next one, so the setter calls must stay in
// the column order of the query, and a column added on one side only shifts all later fields
// without an error. The end is not tested, so a row must bring at least 28 columns.
PriceRuleItem ReadRule(const DQE::CannedQuery::Row& row) {
    auto column = row.begin();
    const auto text = [&] { return column++->c_str(); };
    // std::atol gives 0 for empty or non-numeric text, which makes an empty flag column read as
    // false.
    const auto number = [&] { return std::atol(text()); };
    const auto amount = [&](std::uint8_t form) { return AmountOfUnits(text(), form); };
    const auto money = [&] {
        BalType read = amount(BalType::quantity);
        SetBalTypeTypeBasedOnZerosAfterDecimal(read);
        return read;
    };
    const auto date = [&] {
        DateType32 read;
        KeptTextToDate(text(), read);
        return read;
    };
    PriceRuleItem rule;
    rule.SetPriceRuleId(number());
    rule.SetPriceRuleName(text());
    rule.SetPriceRuleType(number());
    rule.SetPriceRuleRoundOffset(money());
    rule.SetPriceRuleRoundToAmount(money());
    rule.SetPriceRuleRoundingMethod(number());
    rule.SetPriceRuleCurrencyType(number());
    rule.SetPriceRuleDescription(text());
    rule.SetPriceRuleFromDate(date());
    rule.SetPriceRuleToDate(date());
    rule.SetPriceRuleQuantityLow(amount(BalType::quantity));
    rule.SetPriceRuleQuantityMax(amount(BalType::quantity));
    rule.SetPriceRuleCalcPriceLow(money());
    rule.SetPriceRuleCalcPriceMax(money());
    rule.SetPriceRuleCalcMethodType(number());
    // The percentage flag tells this value from the amount in the next column: pricing multiplies
    // by a percentage but adds an amount.
    rule.SetPriceRuleValuePercent(amount(BalType::quantity | BalType::percentage));
    rule.SetPriceRuleValueAmount(money());
    rule.SetPriceRuleUnitId(number());
    rule.SetPriceRuleIsLessCostBool(number());
    rule.SetPriceRuleIsExclusiveBool(number());
    rule.SetPriceRuleIsHiddenBool(number());
    rule.SetPriceRuleIsDeletedBool(number());
    rule.SetPriceRuleIsDeletePendingBool(number());
    rule.SetGetPriceRuleTimestamp(number());
    rule.SetGetPriceRuleModtimestamp(number());
    rule.SetGetPriceRuleCompanyId(number());
    rule.SetGetPriceRuleMigratedFromLevelId(number());
    rule.SetItemId(number());
    return rule;
}

// Adds what callers without a transaction ask for. The custom fields come from the customer's
// record here, whereas FindRulesForTarget takes them from the transaction.
void AddWhatIsAsked(PriceRulesQueryData& sale, OvEnumerations::ItemTypeType type, int salesRep,
                    int jobType, int itemClass) {
    sale.SetItemType(type);
    sale.SetSalesRep(salesRep);
    sale.SetJobTypeId(jobType);
    sale.SetItemClass(itemClass);
    // An id of 0 or below names no customer record to read custom fields from; the four values
    // above count all the same.
    if (sale.GetCustomerID() <= 0) return;
    const CName customer(sale.GetCustomerID(), featurePlain);
    for (int slot = 0; slot < sale.customFields; ++slot) {
        sale.SetNameCustomField(slot, customer.GetCustFieldData(slot));
        // On the customer record, slot and global index are one number: slot 3 is staged under
        // index 3. Fields of a transaction bring their own index.
        sale.SetNameCustomFieldGlobalIndex(slot, slot);
    }
}

}  // namespace

bool PriceRulesUseCategories() {
    // Asked once, on the first call, and kept while the program runs. The preference below is read
    // anew each time, so only a change to that one takes effect at once.
    static const bool isAllowed = KillSwitchHelper::getInstance()->IsFeatureEnabled(
        "InventoryEnhancements", "AdvPricingCategory");
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return isAllowed && preferences && preferences->GetActivateCategories();
}

// Fills in what follows from customer, date and preferences; item, quantity and the rest are for
// the caller to add before fetching.
PriceRulesQueryData PriceRuleExecuterBase::DescribeSale(int customer, DateType32 date) {
    PriceRulesQueryData sale;
    sale.SetTransDate(date);
    sale.SetCustomerID(customer);
    sale.SetCategoryEnabled(PriceRulesUseCategories());
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Without multiple currencies, both currency ids keep their defaults.
    if (!preferences || !preferences->GetUseMultiCurrency()) return sale;
    const int home = preferences->GetHomeCurrency().GetRecNum();
    const int own = customer > 0 ? CName(customer, featurePlain).GetCurrency().GetRecNum() : 0;
    sale.SetHomeCurrencyId(home);
    // A customer without a currency of their own counts as buying in the home currency: with own 0
    // and home 1, both ids are 1.
    sale.SetCustomerCurrencyId(own > 0 ? own : home);
    return sale;
}

// Appends the rows of the named query to the list. A failure returns before the first row is read,
// so the list is then as the caller passed it.
bool PriceRuleExecuterBase::Fetch(const PriceRulesQueryData& sale, PriceRuleItems& rules,
                                  const char* name, bool isGeneral) {
    // Opened before the custom fields are staged, so that it spans both staging and query. The
    // early returns below leave without reaching Commit.
    DBMgr::DMTransactionHelper transaction;
    const auto query = DQE::DQEFactory::GetDQECannedObject(&transaction, name);
    if (!Verify(query != nullptr, "pDQE")) return false;
    query->SetParameter("transDate", DateToKeptText(sale.GetTransDate()));
    query->SetParameter("categoryEnabled", std::to_string(sale.GetCategoryEnabled()));
    // The query for item pairs gets date, category switch and item ids only; anything else set on
    // the sale is not sent to it.
    if (isGeneral) {
        SetGeneralParameters(*query, sale);
        if (!Verify(StageCustomFields(sale).Succeeded(), "status.Succeeded ()")) return false;
    } else {
        query->SetParameter("itemIdList", sale.GetItemIdList().c_str());
    }
    if (!Verify(query->ExecuteQuery().Succeeded(), "pDQE->ExecuteQuery().Succeeded()")) {
        return false;
    }
    // A failed commit is logged and no more: the query has succeeded by then, and its rules are
    // still returned.
    transaction.Commit().LogFailure();
    for (const DQE::CannedQuery::Row& row : query->GetResultSet()) {
        PriceRuleItem& rule = rules.emplace_back(ReadRule(row));
        // Each rule starts as applied; resolving conflicts or pricing may switch it off later.
        rule.SetRuleApplied(true);
        BuildRuleString(rule);
    }
    return true;
}

bool PriceRuleExecuterBase::GetRulesForTransData(const PriceRulesQueryData& sale,
                                                 PriceRuleItems& rules,
                                                 const Util::TString& query) {
    // A sale without a single item has no item type to test, so it goes straight to the query. A
    // type that takes no rules gives success and an unchanged list, without a query.
    const bool takesRules = sale.GetItemId() == sale.none ||
                            CItem::IsPriceRuleActiveForThisItemType(sale.GetItemType());
    return !takesRules || Fetch(sale, rules, query.c_str(), true);
}

bool PriceRuleExecuterBase::GetRulesForTarget(PriceRuleItems& rules,
                                              const PriceRulesQueryData& sale) {
    return GetRulesForTransData(sale, rules, "GetPriceRulesExProc");
}

bool PriceRuleExecuterBase::GetRulesForTarget(PriceRuleItems& rules,
                                              const PriceRulesQueryData& sale,
                                              const Util::TString& query) {
    return GetRulesForTransData(sale, rules, query);
}

bool PriceRuleExecuterBase::GetPriceRuleResultsForItemList(PriceRuleItems& rules,
                                                           const PriceRulesQueryData& sale) {
    // Goes to Fetch directly, so the item type test of GetRulesForTransData plays no part here.
    return Fetch(sale, rules, "GetItemByPriceRulesPairs", false);
}

ResultCode PriceRuleExecuterBase::GetPriceRuleResultsForCustomer(PriceRuleItems& rules,
                                                                 int customer) {
    rules.clear();
    // The rules come back as fetched, with no conflicts resolved, and the date sent is that of a
    // default DateType32.
    return AsResult(
        GetRulesForTarget(rules, DescribeSale(customer, {}), "GetPriceRulesForCustomer"));
}

ResultCode PriceRuleExecuterBase::GetPriceRuleResultsForItem(PriceRuleItems& rules, int item,
                                                             ItemTypeType type) {
    rules.clear();
    // An item priced as a percentage gets no rules, which counts as success. Pricing leaves
    // percentage prices alone too.
    if (CItem(item, featurePlain).GetSalesPrice().IsPercentage()) return Result::ok;
    PriceRulesQueryData sale;
    sale.SetItemId(item);
    sale.SetItemType(type);
    sale.SetCategoryEnabled(PriceRulesUseCategories());
    return AsResult(GetRulesForTarget(rules, sale, "GetPriceRulesForItem"));
}

ResultCode PriceRuleExecuterBase::GetItemByPriceRulePairs(PriceRuleItems& rules,
                                                          const Util::TString& items,
                                                          DateType32 date) {
    rules.clear();
    // DescribeSale serves for the date and the category switch here; currencies it may fill in are
    // not sent with item pairs.
    PriceRulesQueryData sale = DescribeSale(PriceRulesQueryData::none, date);
    sale.SetItemIdList(items);
    return AsResult(GetPriceRuleResultsForItemList(rules, sale));
}

ResultCode PriceRuleExecuterBase::GetPriceRuleResultsForItemAndCustomer(
    PriceRuleItems& rules, int item, ItemTypeType type, int customer, DateType32 date,
    const BalType& price, const BalType& cost, int category, int salesRep, int jobType,
    int itemClass) {
    rules.clear();
    PriceRulesQueryData sale = DescribeSale(customer, date);
    AddWhatIsAsked(sale, type, salesRep, jobType, itemClass);
    sale.SetItemId(item);
    sale.SetCategoryId(category);
    if (!GetRulesForTarget(rules, sale)) return Result::fail;
    // Has to come before pricing, because it decides which rules still act and sets the bits by
    // which they are sorted.
    ResolveRuleConflicts(rules);
    BalType result;
    // The final price is dropped here. The caller gets the list and the code from pricing, which
    // may differ from ok although the fetch succeeded.
    return ApplyDiscountRulesInList(rules, price, cost, sale.Getquantity(), result);
}

ResultCode PriceRuleExecuterBase::GetPriceRuleResultsForItemAndCustomerForReport(
    PriceRuleItems& rules, ItemTypeType type, int customer, DateType32 date, int salesRep,
    int jobType, int itemClass, const Util::TString& items) {
    rules.clear();
    PriceRulesQueryData sale = DescribeSale(customer, date);
    AddWhatIsAsked(sale, type, salesRep, jobType, itemClass);
    // The items travel as one text in place of a single item id. The report gets the fetched rules
    // without conflict handling or prices.
    sale.SetPriceRulemMultipleItemList(items);
    return AsResult(GetRulesForTarget(rules, sale, "GetPriceRulesForCustomerByItems"));
}

ResultCode PriceRuleExecuter::FindRulesForTarget(CSalesItemTarget& line, PriceRuleItems& rules) {
    rules.clear();
    // The cast gives null for any other kind of transaction, which then has no rules but is no
    // error. The pointer stays in m_sale after the call.
    m_sale = dynamic_cast<CSalesTransaction*>(&line.GetTransaction());
    if (!m_sale || !line.GetItem().IsValid()) return Result::ok;
    // Others may just have entered the first one.
    if (EdListRefreshList(GetPriceRuleListPtr()).Failed()) return Result::fail;
    // An empty price rule list saves reading the customer and item and running the query. The
    // count is only current because of the refresh before it.
    if (EdListGetTot(GetPriceRuleListPtr(), 0) == 0) return Result::ok;

    const int customer = m_sale->GetCustomer().GetRecNum();
    PriceRulesQueryData sale = DescribeSale(customer, m_sale->GetDate());
    for (int slot = 0; const NameCustomField& field : m_sale->GetNameCustomFields()) {
        sale.SetNameCustomField(slot, field.text.c_str());
        // The slot moves on only here, after both calls have used it, so text and index stay
        // together.
        sale.SetNameCustomFieldGlobalIndex(slot++, field.globalIndex);
    }
    sale.SetSalesRep(m_sale->GetSalesRep().GetRecNum());
    if (customer > 0) sale.SetJobTypeId(CName(customer, featurePlain).GetJobType().GetRecNum());

    const CItem item(line.GetItem().GetRecNum(), featurePlain);
    sale.SetItemId(item.GetRecNum());
    sale.SetItemType(item.GetType());
    sale.SetCategoryId(item.GetCategory().GetRecNum());
    // What is returned counts like what was sold. Without a quantity the line sells one, also
    // before it has an amount to tell that by.
    const BalType quantity = line.GetQuantityHeuristic();
    // A quantity of -3 is looked up as 3.
    sale.SetQuantity(quantity.IsBlank() ? OneOf(line.GetUnit()) : BalAbs(quantity));
    sale.SetItemClass(line.GetClass().GetRecNum());
    sale.SetSiteId(line.GetSite().GetRecNum());
    return AsResult(GetRulesForTarget(rules, sale));
}

bool PriceRuleExecuter::GetQuantityDiscountRulesForItem(const PriceRulesQueryData& sale,
                                                        PriceRuleItems& rules) {
    // The list is not cleared here, so rules already in it stay in front of the new ones.
    return GetRulesForTransData(sale, rules, "GetPriceRulesQuantityDiscountAllExProc");
}

ResultCode PriceRuleExecuter::GetPriceRulesQuantityDiscountPrice(
    int item, ItemTypeType type, const BalType& quantity, DateType32 date, const BalType& price,
    const BalType& cost, BalType& result) {
    // Set first, so that the early returns, failure included, hand back the undiscounted price.
    result = price;
    if (!CItem::IsPriceRuleActiveForThisItemType(type)) return Result::ok;
    PriceRulesQueryData sale;
    sale.SetItemId(item);
    sale.SetItemType(type);
    sale.SetQuantity(quantity);
    sale.SetTransDate(date);
    PriceRuleItems rules;
    if (!GetRulesForTarget(rules, sale, "GetPriceRulesQuantityDiscountWithQuantityExProc")) {
        return Result::fail;
    }
    // No conflicts are resolved on this path, so each fetched rule enters pricing marked as
    // applied.
    return ApplyDiscountRulesInList(rules, price, cost, quantity, result);
}
