// What the setters of prices, memorized things and reviews are given, their getters answer after
// the file was opened again: from the row, and from the record.
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/customfields/el_clistreview.h"
#include "lists/memorized/el_cmrpt.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/toolbench/dates.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// The fraction is never zero, so a value that loses it on the way to the file fails the
// comparison.
BalType Amount(int whole) { return BalCreate(BalType::positive, whole, 25); }
BalType Quantity(int whole) { return QntyCreate(BalType::positive, whole, 0); }
// Reduction(5) is minus five whole percent: the units are -5 * unitsPerWhole and the type is
// percentage. A lost sign shows up as well as a lost figure.
BalType Reduction(int percent) {
    return BalType::FromUnits(-percent * BalType::unitsPerWhole, BalType::percentage);
}
// Day(1) is 2 January 2020 and Day(2) the day after, so two dates that are stored in each other's
// place are noticed.
DateType32 Day(int number) { return DateAdd({1, 1, 2020}, number); }

// The type of the given value, not that of the getter's answer, decides how the two are compared.
template <class Got, class Given>
bool IsSame(const Got& got, const Given& given) {
    if constexpr (std::is_same_v<Given, BalType>) {
        return BalPickyCompare(got, given) == 0;
    } else if constexpr (std::is_array_v<Given>) {
        // A string literal arrives here as an array, because it is taken by reference. The text
        // has to be compared, as == would compare addresses.
        return std::strcmp(got, given) == 0;
    } else {
        // The given value is converted to the type that the getter answers. A plain 1 thus matches
        // a getter that answers true, and an int matches an enumeration or a wider number.
        return got == static_cast<const Got&>(given);
    }
}

// Hides the type of one field behind two functions, so that texts, dates, balances and numbers of
// one class fit into one vector.
template <class Class>
struct Accessors {
    const char* name;
    // FIELD captures by reference and evaluates its value anew at each call, so the variables
    // named in a table must live until ExpectReadBack returns.
    std::function<ResultCode(Class&)> set;
    std::function<bool(const Class&)> holds;
};

// clang-format off
#define FIELD(Name, value) \
    {#Name, [&](auto& element) { return element.Set##Name(value); }, \
            [&](const auto& element) { return IsSame(element.Get##Name(), value); }}
// clang-format on

class ReadBackTest : public ListTest {
  protected:
    // Adds a record, changes it through a second element, and compares after the file was opened
    // again. Each call has a record of its own, so fields that don't go together can be tested in
    // separate calls.
    template <class Class>
    void ExpectReadBack(EdListTypeType list, const std::vector<Accessors<Class>>& fields) {
        const int recNum = AddTo(list);
        {
            // The element ends with this block, before the file is closed, so nothing it holds can
            // answer for the file later.
            Class element(recNum, featurePlain);
            for (const auto& field : fields) {
                // A field that already had its value would prove nothing. This is asked just
                // before its own setter, so a value must also differ from what the setters earlier
                // in the table bring about.
                EXPECT_FALSE(field.holds(element)) << field.name << " has it already";
                EXPECT_EQ(field.set(element), Result::ok) << field.name;
            }
            ASSERT_EQ(element.Save(), Result::ok) << Element::LastFailure();
        }
        Reopen();
        for (const FeatureType feature : {featurePlain, featureReadOnlyDisk}) {
            for (const auto& field : fields) {
                // Each field gets a new element, so no getter profits from what an earlier one has
                // read.
                EXPECT_TRUE(field.holds(Class(recNum, feature))) << field.name << ", " << feature;
            }
        }
    }
};

}  // namespace

// clang-format off
TEST_F(ReadBackTest, PriceRules) {
    // The rule refers to these by record number, so they have to exist before it is saved.
    const int currency = AddTo(EL_CURRENCY), unit = AddTo(EL_UNIT), item = AddTo(EL_ITEM);
    ExpectReadBack<CPriceRule>(EL_PRICE_RULE, {
        FIELD(Desc, "Spring sale"), FIELD(Type, PRICERULE_QUANTITY_DISCOUNT),
        FIELD(Exclusive, 1), FIELD(LessCost, 1), FIELD(IncludeInactiveForOverrides, 1),
        FIELD(FromDate, Day(1)), FIELD(ToDate, Day(2)),
        FIELD(RoundingMethod, ROUND_DOWN), FIELD(CalcMethod, CALC_FROM_COST),
        FIELD(PRValue, Reduction(5)), FIELD(RoundToAmount, Amount(2)),
        FIELD(RoundingOffset, BalNegate(Amount(1))),
        FIELD(CalcPriceLow, Amount(3)), FIELD(CalcPriceHigh, Amount(4)),
        FIELD(QtyLow, Quantity(10)), FIELD(QtyHigh, Quantity(20)),
        FIELD(CurrencyId, currency), FIELD(UnitId, unit), FIELD(ItemId, item),
        FIELD(IsHidden, 1)});
}

TEST_F(ReadBackTest, Levels) {
    const int currency = AddTo(EL_CURRENCY);
    ExpectReadBack<CPriceLevel>(EL_PRICE_LEVEL, {
        FIELD(PLValue, Reduction(10)), FIELD(RoundingMethod, ROUND_NEAREST),
        FIELD(RoundToAmount, Amount(2)), FIELD(RoundingOffset, BalNegate(Amount(1))),
        FIELD(MigratedToRules, 1), FIELD(CurrencyId, currency), FIELD(IsHidden, 1)});
    // The rate and the type are set on two different records, as each call adds one.
    ExpectReadBack<CBillingRateLevel>(EL_BILLING_RATE_LEVEL, {FIELD(FixedRate, Amount(80))});
    ExpectReadBack<CBillingRateLevel>(EL_BILLING_RATE_LEVEL, {
        FIELD(Type, BILLINGRATELEVEL_TYPE_PERITEM)});
}

TEST_F(ReadBackTest, MemorizedTransactionsAndReports) {
    const int account = AddTo(EL_ACCNT), currency = AddTo(EL_CURRENCY);
    // 70000 doesn't fit into 16 bits, so a record number that is cut short on its way is noticed.
    ExpectReadBack<CMTrans>(EL_MTRANS, {
        FIELD(TView, TVIEW_BILL), FIELD(Amount, Amount(950)), FIELD(MasterRec, 70000),
        FIELD(SourceAccnt, CAccnt(account, featurePlain)),
        FIELD(Currency, CCurrency(currency, featurePlain)),
        FIELD(EnterType, MTRANS_AUTOMATIC), FIELD(Freq, MTRANS_EVERY_TWO_MONTHS),
        FIELD(NextDate, Day(1)), FIELD(SubseqDate, Day(2)),
        FIELD(OrigDay, 30), FIELD(SubseqOrigDay, 31),
        FIELD(NumLeft, 12), FIELD(DaysInAdvance, 3), FIELD(IsGroup, 1)});
    // 4'000'000'000 is above the largest signed 32-bit number, 2,147,483,647, and 60000 above the
    // largest signed 16-bit one, 32,767. Either would come back negative from a type that is too
    // narrow.
    ExpectReadBack<CMemRpt>(EL_MEMRPT, {
        FIELD(MemRptRecNum, 4'000'000'000), FIELD(Size, 60000), FIELD(IsShare, 1)});
    ExpectReadBack<CMemRpt>(EL_MEMRPT, {FIELD(IsGroup, 1)});
}

TEST_F(ReadBackTest, Reviews) {
    // The running numbers give neighbouring fields different values, so a column that is bound to
    // the wrong field is noticed. No records with these numbers are added first. A new field
    // should continue the series rather than repeat a number.
    ExpectReadBack<CListReview>(EL_LIST_REVIEW, {
        FIELD(EdlistId, 101), FIELD(EdlistType, EL_PAYITEM),
        FIELD(ElementName, "103"), FIELD(ListElementType, 104),
        FIELD(AccountantReviewedType, 105), FIELD(ActionPerformedType, 106),
        FIELD(ParentId, 107), FIELD(IsActive, 108),
        FIELD(IsNew, 109), FIELD(AccountType, 110),
        FIELD(AccountNum, "111"), FIELD(TaxLineIdNum, 112),
        FIELD(ItemType, 113), FIELD(CogsAccountId, 114),
        FIELD(IncomeAccountId, 115), FIELD(ExpenseAccountId, 116),
        FIELD(AssetAccountId, 117), FIELD(SalesTaxCodeId, 118),
        FIELD(UnitSetId, 119), FIELD(SalesPricePct, Amount(120)),
        FIELD(PurchaseDate, Day(121)), FIELD(PurchaseCost, Amount(122)),
        FIELD(SaleDate, Day(123)), FIELD(GrossSaleAmt, Amount(124)),
        FIELD(SalesExpenseAmt, Amount(125)), FIELD(PayrollItemType, 126),
        FIELD(AgencyIdOrTaxAuthority, 127), FIELD(LiabilityAccountId, 128),
        FIELD(LiabilityAccountId2, 129), FIELD(DefaultRatePct, Amount(130)),
        FIELD(LimitAmt, Amount(131)), FIELD(TaxTrackingType, 132),
        FIELD(PaymentSchedule, LiabilityPayment::PaymentScheduleType(1)), FIELD(DepositFrequency, 134),
        FIELD(SalesTaxItemId, 135), FIELD(Is1099Vendor, 136),
        FIELD(VendorPrefillAct1, 137), FIELD(VendorPrefillAct2, 138),
        FIELD(VendorPrefillAct3, 139), FIELD(IsTaxable, 140),
        FIELD(SalesTaxCode, "141"), FIELD(NewCodeRate, Amount(142)),
        FIELD(StartDateForWCNewCode, Day(143)), FIELD(ModificationFactor, Amount(144)),
        FIELD(MergedToName, "145"), FIELD(MergedToType, 146),
        FIELD(MergedToId, 147), FIELD(Notes, "148"),
        FIELD(IsHidden, 1)});
}
// clang-format on
