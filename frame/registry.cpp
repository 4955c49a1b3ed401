// The descriptors of all lists. A list that isn't built yet has the empty procedure, no orders and
// no stored fields: it answers its messages like a list without elements.
#include "frame/registry.h"

#include "frame/empty_list.h"
#include "frame/list_parts.h"
#include "platform/toolbench/list_orders.h"
#include "platform/toolbench/record_layout.h"

namespace {

using namespace OvEnumerations;

constexpr OVDataDict noFields[] = {{}};
constexpr DataListInfo memRptInfo(noFields, 248);
constexpr DataListInfo attributeDefInfo(noFields, 232);
constexpr DataListInfo workersCompInfo(noFields, 192);
constexpr DataListInfo billingRateInfo(noFields, 68);
constexpr DataListInfo priceRuleInfo(noFields, 1912);
constexpr DataListInfo categoryInfo(noFields, 832);

}  // namespace

// The descriptors live as long as the process.
#define LIST(Name, ...)                                             \
    static EdListTag& describe##Name = *new EdListTag(__VA_ARGS__); \
    EdListTag* Get##Name##ListPtr() { return &describe##Name; }     \
    EdListTag& Get##Name##ListRef() { return describe##Name; }
#define EMPTY nullptr, nullptr, nullptr, nullptr, nullptr, EmptyListProc

// clang-format off
//   name                 type                     views id  row   name  stored record      records  orders, procedure
LIST(Accnt,               EL_ACCNT,                1,    2,  128,  41,   &accntInfo,        100,     nullptr, AViewCompare, ANameCompare, ANumCompare, QualifiedAccntCompare, AccntProc)
LIST(Name,                EL_NAME,                 5,    1,  752,  41,   &nameInfo,         200,     nullptr, NameCompare, NameNameCompare, nullptr, QualifiedNameCompare, NameProc)
LIST(Item,                EL_ITEM,                 1,    3,  496,  39,   &itemInfo,         200,     nullptr, ItemCompare, ItemNameCompare, nullptr, QualifiedItemCompare, ItemProc)
LIST(Proj,                EL_CLASS,                1,    4,  64,   31,   &classInfo,        200,     nullptr, ProjViewCompare, ProjCompare, nullptr, QualifiedProjCompare, ClassProc)
LIST(Term,                EL_TERM,                 1,    5,  88,   31,   &termInfo,         20,      nullptr, TermCompare, nullptr, nullptr, TermCompare, TermsProc)
LIST(Ship,                EL_SHIP,                 1,    6,  48,   41,   &shipInfo,         15,      nullptr, ShipCompare, nullptr, nullptr, ShipCompare, ShipProc)
LIST(CType,               EL_CUSTOMER_TYPE,        1,    7,  64,   31,   &nameTypeInfo,     15,      nullptr, CTypeViewCompare, CTypeCompare, nullptr, QualifiedCTypeCompare, NTypeProc)
LIST(VType,               EL_VENDOR_TYPE,          1,    10, 64,   31,   &nameTypeInfo,     15,      nullptr, VTypeViewCompare, VTypeCompare, nullptr, QualifiedVTypeCompare, NTypeProc)
LIST(Memo,                EL_MEMO,                 1,    8,  136,  101,  &memoInfo,         15,      nullptr, MemoCompare, nullptr, nullptr, MemoCompare, MemoProc)
LIST(PayMeth,             EL_PAYMETH,              1,    9,  72,   31,   &payMethInfo,      15,      nullptr, PayMethViewCompare, PayMethCompare, nullptr, PayMethCompare, PayMethProc)
LIST(MTrans,              EL_MTRANS,               1,    11, 112,  31,   &mTransInfo,       64,      nullptr, MTransViewCompare, MTransCompare, nullptr, QualifiedMTransCompare, MTransProc)
LIST(MemRpt,              EL_MEMRPT,               1,    12, 128,  79,   &memRptInfo,       35,      EMPTY)
LIST(CustomStyle,         EL_CUSTOM_STYLE,         1,    15, 80,   31,   &styleInfo,        5,       nullptr, CustomStyleCompare, CustomStyleNameCompare, nullptr, CustomStyleCompare, CustomStyleProc)
LIST(PayItem,             EL_PAYITEM,              1,    16, 136,  31,   &payItemInfo,      200,     nullptr, PayItemViewCompare, PayItemNameCompare, nullptr, PayItemViewCompare, PayItemProc)
LIST(ToDo,                EL_TODO,                 1,    21, 80,   4095, &toDoInfo,         5,       nullptr, ToDoCompare, nullptr, nullptr, ToDoCompare, ToDoProc)
LIST(SalesRep,            EL_SALES_REP,            1,    35, 48,   5,    &salesRepInfo,     15,      nullptr, SalesRepCompare, nullptr, nullptr, SalesRepCompare, SalesRepProc)
LIST(PriceLevel,          EL_PRICE_LEVEL,          1,    41, 112,  31,   &priceLevelInfo,   20,      nullptr, PriceLevelCompare, PriceLevelNameCompare, nullptr, PriceLevelCompare, PriceLevelProc)
LIST(SalesTaxCode,        EL_SALES_TAX_CODE,       1,    42, 80,   4,    &salesTaxCodeInfo, 20,      nullptr, SalesTaxCodeViewCompare, SalesTaxCodeCompare, nullptr, SalesTaxCodeViewCompare, SalesTaxCodeProc)
LIST(AttributeDef,        EL_ATTRIBUTE_DEF,        1,    49, 160,  31,   &attributeDefInfo, 25,      EMPTY)
LIST(Vehicle,             EL_VEHICLE,              1,    54, 328,  31,   &vehicleInfo,      15,      nullptr, VehicleCompare, nullptr, nullptr, VehicleCompare, VehicleProc)
LIST(WorkersCompCode,     EL_WORKERS_COMP_CODE,    1,    55, 112,  13,   &workersCompInfo,  10,      EMPTY)
LIST(BillingRateLevel,    EL_BILLING_RATE_LEVEL,   1,    62, 80,   31,   &billingRateInfo,  20,      EMPTY)
LIST(PaymentTemplate,     EL_PAYMENT_TEMPLATE,     1,    63, 96,   50,   nullptr,           25,      EMPTY)
LIST(Unit,                EL_UNIT,                 1,    65, 200,  31,   nullptr,           50,      EMPTY)
LIST(PaySchedule,         EL_PAY_SCHEDULE,         1,    66, 104,  31,   nullptr,           10,      EMPTY)
LIST(Currency,            EL_CURRENCY,             1,    68, 184,  64,   &currencyInfo,     200,     nullptr, CurrencyCompare, nullptr, nullptr, CurrencyCompare, CurrencyProc)
LIST(ExchangeRateHistory, EL_EXCHANGE_RATE_HISTORY, 1,   69, 80,   21,   &exchangeRateInfo, 200,     nullptr, ExchangeRateHistoryCompare, nullptr, nullptr, ExchangeRateHistoryCompare, ExchangeRateHistoryProc)
LIST(ListReview,          EL_LIST_REVIEW,          1,    70, 4528, 63,   nullptr,           200,     EMPTY)
LIST(Site,                EL_SITE,                 1,    71, 240,  31,   nullptr,           200,     EMPTY)
LIST(ItemSite,            EL_ITEM_SITE,            1,    72, 272,  62,   nullptr,           200,     EMPTY)
LIST(PriceRule,           EL_PRICE_RULE,           1,    73, 264,  63,   &priceRuleInfo,    50,      EMPTY)
LIST(Category,            EL_CATEGORY,             1,    74, 48,   255,  &categoryInfo,     15,      EMPTY)
// clang-format on
