/*
 * Makes valid elements for the lists that the tests run over, and writes records as a second user
 * would. The table pairs a list with a function that fills in what a name alone doesn't satisfy.
 * MakeFor creates an element, names it and looks up its row to complete it; AddTo also gives it a
 * parent if asked, and saves it. Some completing functions call these two again, so adding one
 * element may first add others that it refers to. Most failures here show up as failed
 * expectations, after which the code goes on.
 */
#include "tests/engine/every_list.h"

#include <algorithm>

#include "lists/customfields/el_cattribdef.h"
#include "lists/jobs/job_type_list.h"
#include "lists/memorized/el_cmrpt.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/sites/el_citem_site.h"
#include "lists/units/el_cunit.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/edit_form.h"

using namespace OvEnumerations;

namespace {

const CBFunctor0 nobody;

// Three letters, which every list takes for a name.
std::string NameFor(int number) {
    // The number is written in base 26: 0 gives QAA, 27 gives QBB and 675 gives QZZ. At 676 the
    // names start over, so they differ only within 676 numbers in a row.
    return {'Q', static_cast<char>('A' + number / 26 % 26), static_cast<char>('A' + number % 26)};
}

// In any other mode a definition isn't deleted.
void CompleteDefinition(Element& element, int) {
    CAttributeDef::InTestOrCondenseMode(true);
    EXPECT_EQ(static_cast<CAttributeDef&>(element).SetControlFlags(AttributeControl::isPrivate),
              Result::ok);
}

// The first category is the default one, for which other rules hold.
void CompleteCategory(Element& element, int) {
    // The element at hand isn't saved yet, so in an empty list the one made here reaches the file
    // before it. MakeFor can't make it, as that would come back here while the list is still
    // empty, without end.
    if (element.GetList()->GetFileCount() > 0) return;
    const auto first = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    first->SetName("Uncategorized", nobody);
    EXPECT_EQ(first->Save(), Result::ok);
}

void CompleteItem(Element&, int) { AllowItemsWithoutAccounts(); }

void CompleteCurrency(Element& element, int number) {
    auto& currency = static_cast<CCurrency&>(element);
    // The code has the same three letters as the name, because MakeFor passes on the number that
    // it named the element by.
    EXPECT_EQ(currency.SetCode(NameFor(number).c_str(), nobody), Result::ok);
    currency.SetIsUserDefinedCurrency(true, nobody);
}

void CompletePriceRule(Element& element, int) {
    EXPECT_EQ(static_cast<CPriceRule&>(element).SetPRValue(BalCreate(BalType::positive, 5, 0)),
              Result::ok);
    // The preference belongs to no single rule, so it is changed only while it is off.
    if (PrefGetPrefHandle()->GetEnhancedPricing()) return;
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); }));
}

void CompleteBillingRateLevel(Element& element, int) {
    EXPECT_EQ(
        static_cast<CBillingRateLevel&>(element).SetFixedRate(BalCreate(BalType::positive, 5, 0)),
        Result::ok);
}

void CompleteRate(Element& element, int) {
    auto& rate = static_cast<CExchangeRateHistory&>(element);
    // This adds a currency while the rate itself is still being made. The inner MakeFor takes the
    // next number, and the outer one has kept its own.
    EXPECT_EQ(rate.SetCurrencyId(AddTo(EL_CURRENCY), nobody), Result::ok);
    EXPECT_EQ(rate.SetAsOfDate({1, 3, 2024}, nobody), Result::ok);
    EXPECT_EQ(rate.SetExchangeRate(2, nobody), Result::ok);
}

void CompleteRep(Element& element, int) {
    // MakeFor and not AddTo, since the type has to be set before the name is saved. The rep refers
    // to the name only after that.
    const auto made = MakeFor(EL_NAME);
    auto& name = static_cast<CName&>(*made);
    EXPECT_EQ(name.SetType(NAME_VENDOR), Result::ok);
    EXPECT_EQ(name.Save(), Result::ok);
    EXPECT_EQ(static_cast<CSalesRep&>(element).SetAssociatedName(name, nobody), Result::ok);
}

void CompletePaymentTemplate(Element& element, int) {
    EXPECT_EQ(static_cast<CPaymentTemplate&>(element).SetPaymentTemplateType(templateUserDefined),
              Result::ok);
}

void CompletePaySchedule(Element& element, int) {
    auto& schedule = static_cast<CPaySchedule&>(element);
    // The period has to be over before its pay date, so the two dates belong together.
    EXPECT_EQ(schedule.SetNextLogicalPayDate({8, 3, 2024}), Result::ok);
    EXPECT_EQ(schedule.SetPayPeriodEndDate({1, 3, 2024}), Result::ok);
}

void CompleteItemSite(Element& element, int) {
    auto& itemSite = static_cast<CItemSite&>(element);
    // Each element gets an item and a site of its own, so no two of them share a pair.
    EXPECT_EQ(itemSite.SetItemId(AddTo(EL_ITEM)), Result::ok);
    EXPECT_EQ(itemSite.SetSiteId(AddTo(EL_SITE)), Result::ok);
}

// Any of them can be the base unit of its set.
void CompleteUnit(Element& element, int) {
    EXPECT_EQ(static_cast<CUnit&>(element).SetRatio(kUnitRatioOneLimit), Result::ok);
}

// The later ones come first in the list.
void CompleteToDo(Element& element, int number) {
    auto& toDo = static_cast<CToDo&>(element);
    // Number 0 gives the year 2020, 29 gives 1991, and 30 begins at 2020 again.
    const DateType32 date{1, 1, static_cast<decltype(DateType32::year)>(2020 - number % 30)};
    EXPECT_EQ(toDo.SetRemindDate(date, nobody), Result::ok);
    EXPECT_EQ(toDo.SetIsDone(true, nobody), Result::ok);
}

}  // namespace

const std::vector<ListRow>& EveryList() {
    // Built at the first call and then kept, so iterators from separate calls belong to the same
    // vector. A row without a function is for a list whose elements need just a name.
    static const std::vector<ListRow> lists{
        {.type = EL_ACCNT},
        {.type = EL_NAME},
        {.type = EL_ITEM, .complete = CompleteItem},
        {.type = EL_CATEGORY, .complete = CompleteCategory},
        {.type = EL_CLASS},
        {.type = EL_TERM},
        {.type = EL_SHIP},
        {.type = EL_CUSTOMER_TYPE},
        {.type = EL_VENDOR_TYPE},
        {.type = EL_JOB_TYPE, .isPurged = false},
        {.type = EL_MEMO},
        {.type = EL_PAYMETH},
        {.type = EL_MTRANS, .isPurged = false},
        {.type = EL_MEMRPT, .isPurged = false},
        {.type = EL_ATTRIBUTE_DEF, .complete = CompleteDefinition, .isPurged = false},
        {.type = EL_LIST_REVIEW},
        {.type = EL_CUSTOM_STYLE, .isPurged = false},
        {.type = EL_PAYITEM},
        {.type = EL_PAYMENT_TEMPLATE, .complete = CompletePaymentTemplate},
        {.type = EL_PAY_SCHEDULE, .complete = CompletePaySchedule},
        {.type = EL_WORKERS_COMP_CODE},
        {.type = EL_TODO, .complete = CompleteToDo},
        {.type = EL_SALES_REP, .complete = CompleteRep},
        {.type = EL_PRICE_LEVEL},
        {.type = EL_BILLING_RATE_LEVEL, .complete = CompleteBillingRateLevel},
        {.type = EL_PRICE_RULE, .complete = CompletePriceRule, .isPurged = false},
        {.type = EL_SALES_TAX_CODE},
        {.type = EL_VEHICLE},
        {.type = EL_CURRENCY, .complete = CompleteCurrency},
        {.type = EL_EXCHANGE_RATE_HISTORY, .complete = CompleteRate, .isPurged = false},
        {.type = EL_UNIT, .complete = CompleteUnit, .isDeletable = false},
        {.type = EL_SITE},
        {.type = EL_ITEM_SITE, .complete = CompleteItemSite, .isPurged = false},
    };
    return lists;
}

std::unique_ptr<Element> MakeFor(EdListTypeType list, FeatureType feature) {
    // Counts for all lists together, so an element and the ones it refers to don't get the same
    // name.
    static int made = 0;
    const int number = made++;
    auto element = EdListInstantiateClass(EdListTypeToList(list), 0, feature);
    EXPECT_EQ(element->SetName(NameFor(number).c_str(), nobody), Result::ok);
    // A list without a row still gets its element, with nothing but the name.
    const auto row = std::ranges::find(EveryList(), list, &ListRow::type);
    if (row != EveryList().end() && row->complete) row->complete(*element, number);
    return element;
}

int AddTo(EdListTypeType list, int parent) {
    const auto element = MakeFor(list);
    if (parent) {
        const auto whole = EdListInstantiateClass(element->GetList(), parent, featurePlain);
        // In these two lists the parent is made a group, and written as one, before anything is
        // placed below it.
        if (list == EL_MTRANS || list == EL_MEMRPT) {
            list == EL_MTRANS ? static_cast<CMTrans&>(*whole).SetIsGroup(true)
                              : static_cast<CMemRpt&>(*whole).SetIsGroup(true);
            EXPECT_TRUE(whole->WriteToDisk());
        }
        element->SetParent(*whole, nobody);
    }
    const ResultCode result = element->Save();
    EXPECT_FALSE(Result::Failed(result)) << TextOf(result, *element);
    return element->GetRecNum();
}

void PostAs(OtherUser& user, EdListTag* list, int recNum, const std::string& assignment) {
    const std::string table = list->m_description.table;
    // The record gets the highest change number of its table: where the highest was 41, it gets
    // 42. The update goes through the other user's database, past the elements and the cache of
    // this program.
    const Util::Status changed = user.database->Execute(
        "UPDATE " + table + " SET " + assignment + ", change = (SELECT MAX(change) + 1 FROM " +
        table + ") WHERE recnum = " + std::to_string(recNum));
    EXPECT_TRUE(changed.Succeeded()) << changed.GetMessage();
}

void ChangeAs(OtherUser& user, EdListTag* list, int recNum, const std::string& assignment) {
    const std::string newest =
        std::string("(SELECT MAX(change) + 1 FROM ") + list->m_description.table + ")";
    // Both subqueries see the table as it was before the update, so edited and change get the same
    // number. PostAs alone leaves edited as it was, unless the assignment sets it.
    PostAs(user, list, recNum, "edited = " + newest + ", " + assignment);
}

std::string TextOf(ResultCode result, Element& element) {
    // The messages go to this person while the result is shown, and not to the one of the test. If
    // there are several, the last one counts.
    Person person;
    EdListHandleReturn(result, &element, nullptr);
    return person.messages.empty() ? "" : person.messages.back().text;
}
