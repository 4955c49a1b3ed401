// The former values of a record of the list review beside those that its element has now.
#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/el_clistreview.h"
#include "lists/customfields/el_listreview.h"
#include "lists/customfields/el_listreview_former.h"
#include "lists/customfields/qualified_name.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/tax_ids.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;
using Element = CAbstractEdListElement;

namespace {

constexpr long itemAmountFormat = 0x400, payrollAmountFormat = 0x408;

// A function of its own so that Reference can take it as a pointer, in the same place as
// QualifiedNameOf.
std::string PlainNameOf(const Element& element) { return element.GetName(); }

std::string AccountTypeName(int type) {
    // Types 0 to 15 have a text; 16 or -1 gives an empty one instead of reaching outside the
    // table.
    constexpr int types = 16;
    return type >= 0 && type < types ? Text(Strings::accountTypes, type) : "";
}

std::string ItemTypeName(int type) {
    // The bound is inclusive. An item type numbered after ITEM_SALES_TAX_GROUP shows as empty
    // until this line is changed.
    return type >= 0 && type <= ITEM_SALES_TAX_GROUP ? Text(Strings::itemTypes, type) : "";
}

// Each of its calls adds a line where a former value is recorded and differs from today's.
class Lines {
  public:
    // Keeps references only, so the review and the vector must outlive this object.
    Lines(const CListReview& review, std::vector<ModDetails>& details)
        : m_review(review), m_details(details) {}

    void Add(const char* label, const std::string& old, const std::string& now) {
        m_details.push_back({label, old.c_str(), now.c_str()});
    }
    // The record has room for only so much of a name, and leads to it by the names of the parents.
    // A name can have colons of its own.
    void Name(const char* label, const Element& element) {
        // The whole of today's name is compared with the end of the recorded one, since splitting
        // at colons would break a name that contains one. Recorded "Utilities:Gas" and today's
        // "Gas" add no line. The colon put before both makes a match start at a name's beginning:
        // "BigGas" doesn't pass for "Gas". Cutting today's name to 63 characters keeps a long name
        // from looking changed.
        const std::string recorded = m_review.GetElementName(), now = element.GetName();
        const std::size_t room = sizeof(ListReviewType::elementName) - 1;
        if (recorded.empty() || (':' + recorded).ends_with(':' + now.substr(0, room))) return;
        // Shows what follows the last colon. Without a colon rfind gives npos, and adding 1 wraps
        // to 0, so the whole name is shown.
        Add(label, recorded.substr(recorded.rfind(':') + 1), now);
    }
    // The numbers decide and not their texts, and textOf is called only when a line is due.
    void Number(const char* label, int old, int now, const auto& textOf) {
        if (old != NotRecorded::number && old != now) Add(label, textOf(old), textOf(now));
    }
    // The former number is looked up in the list of today's element. Both names are read now, so a
    // parent that was merely renamed adds no line, and a former parent appears under its present
    // name.
    void Reference(const char* label, int old, const Element& now,
                   std::string (*nameOf)(const Element&) = PlainNameOf) {
        Number(label, old, now.GetRecNum(), [&](int recNum) {
            return nameOf(*EdListInstantiateClass(now.GetList(), recNum, featurePlain));
        });
    }
    void Flag(const char* label, int old, bool now, const char* clear, const char* set) {
        // The record must hold the opposite of today's state. A value that wasn't recorded matches
        // neither state and adds nothing. With a recorded 1 for active and an element now hidden,
        // the line reads "Active", then "Inactive".
        if (old == RecordedFlag(!now)) Add(label, now ? clear : set, now ? set : clear);
    }
    void ActiveStatus(const Element& element) {
        Flag("Active Status", m_review.GetIsActive(), element.GetIsHidden(), "Active", "Inactive");
    }
    void Date(const char* label, DateType32 old, DateType32 now) {
        if (old == NotRecorded::date || old == now) return;
        Add(label, DateToString(old), DateToString(now));
    }
    void Rate(const char* label, const BalType& old, const BalType& now, long format) {
        // A blank former amount means that none was recorded; a former zero is a value like any
        // other.
        if (old.IsBlank() || old == now) return;
        Add(label, Money2Str(old, format), Money2Str(now, format));
    }
    // As money, unless the difference is less than a cent.
    void Amount(const char* label, const BalType& old, const BalType& now,
                long format = itemAmountFormat) {
        // With 10.00 and 12.50 both sides are shown in cents. With 10.001 and 10.004 the cents
        // agree, so the full values are passed on, or the line would show no difference. A blank
        // former value goes on unconverted, so that Rate still finds it blank.
        const bool showsAsMoney = !old.IsBlank() && Qnty2Bal(old) != Qnty2Bal(now);
        Rate(label, showsAsMoney ? Qnty2Bal(old) : old, showsAsMoney ? Qnty2Bal(now) : now, format);
    }

  private:
    const CListReview& m_review;
    std::vector<ModDetails>& m_details;
};

void GetAccountModDetails(const CListReview& old, Lines& lines) {
    const CAccnt account(old.GetEdlistId(), featurePlain);
    lines.Name("Account Name", account);
    // Account numbers are text with a marker of their own, so Number can't serve here and the two
    // tests are made by hand.
    if (const std::string number = old.GetAccountNum();
        number != NotRecorded::accountNumber && number != account.GetNumber()) {
        lines.Add("Account Number", number, account.GetNumber());
    }
    lines.Number("Account Type", old.GetAccountType(), account.GetAbstractType(), AccountTypeName);
    lines.ActiveStatus(account);
    lines.Reference("Parent", old.GetParentId(), account.GetParent());
    lines.Number("Tax-Line Mapping", old.GetTaxLineIdNum(), account.GetTaxLineID(),
                 [](int line) { return GetTaxIDPtr()->GetTaxString(static_cast<short>(line)); });
}

void GetItemModDetails(const CListReview& old, Lines& lines) {
    const CItem item(old.GetEdlistId(), featurePlain);
    // Taken from the type in the review record, not from the item's type today. It decides which
    // of the item's accounts the former asset account is set against.
    const bool isFixedAsset = old.GetListElementType() == ITEM_FIXED_ASSET;
    lines.ActiveStatus(item);
    lines.Reference("Agency", old.GetAgencyIdOrTaxAuthority(), item.GetTaxAgency());
    lines.Reference("Asset Account", old.GetAssetAccountId(),
                    isFixedAsset ? item.GetPostAccnt() : item.GetInvAccnt(), QualifiedNameOf);
    lines.Flag("Asset Status", old.GetIsNew(), item.GetIsAssetNew(), "Used", "New");
    lines.Reference("COGS/Expense Account", old.GetCogsAccountId(), item.GetCogsAccnt(),
                    QualifiedNameOf);
    lines.Reference("Expense/Income Account", old.GetIncomeAccountId(), item.GetPostAccnt(),
                    QualifiedNameOf);
    lines.Name("Item Name", item);
    lines.Number("Item Type", old.GetItemType(), item.GetType(), ItemTypeName);
    lines.Reference("Parent", old.GetParentId(), item.GetParent());
    lines.Amount("Purchase Cost", old.GetPurchaseCost(), item.GetGrossUnitCost());
    lines.Date("Purchase Date", old.GetPurchaseDate(), item.GetPurchaseDate());
    lines.Reference("Sales Tax Code", old.GetSalesTaxCodeId(), item.GetSalesTaxCode());
    // One field holds either a price or a percentage, and both are shown with the same amount
    // format.
    lines.Amount("Sales Cost/Percentage", old.GetSalesPricePct(), item.GetSalesPrice());
    lines.Date("Sales Date", old.GetSaleDate(), item.GetSaleDate());
    lines.Amount("Sales Expense", old.GetSalesExpenseAmt(), item.GetSaleExpense());
    lines.Reference("Unit of Measure", old.GetUnitSetId(), item.GetUnitSet());
}

void GetPayrollItemModDetails(const CListReview& old, Lines& lines) {
    const CCPayItem item(old.GetEdlistId(), featurePlain);
    lines.ActiveStatus(item);
    // Today's rate is the one in force on the system date, so the same record can give another
    // line on another day. Rate is used and not Amount, as a rate isn't to be cut to cents.
    lines.Rate("Default Rate", old.GetDefaultRatePct(), item.GetDefaultAmount(GetSystemDate()),
               payrollAmountFormat);
    lines.Amount("Limit Amount", old.GetLimitAmt(), item.GetLimit(), payrollAmountFormat);
    lines.Reference("Payroll Expense Account", old.GetExpenseAccountId(), item.GetExpenseAccount());
    lines.Reference("Payroll Liability Account", old.GetLiabilityAccountId(),
                    item.GetLiabilityAccount());
    lines.Name("Payroll Item Name", item);
    lines.Number("Payroll Item Type", old.GetPayrollItemType(), item.GetPayItemType(),
                 PayrollItemTypeName);
    lines.Reference("Tax Agency", old.GetAgencyIdOrTaxAuthority(), item.GetTaxAuthority());
    lines.Number(
        "Tax Tracking Type", old.GetTaxTrackingType(), item.GetW2Tracking(), [](int tracking) {
            return CW2TrackTypeList::GetW2NameForType(static_cast<W2TrackingTypeType>(tracking));
        });
    lines.Number(
        "Payment Schedule", old.GetPaymentSchedule(), item.GetPaymentSchedule(), [](int schedule) {
            return NameForPaymentScheduleType(LiabilityPayment::PaymentScheduleType{schedule});
        });
}

}  // namespace

// Picks the comparison by the element's list, because the id alone doesn't tell whether to open an
// account, an item or a payroll item.
void GetListReviewElementModDetails(const int& recNum, std::vector<ModDetails>& details) {
    const CListReview review(recNum, featurePlain);
    // The caller's vector may already hold lines, so growth is measured from here and not by
    // whether it is empty.
    const std::size_t before = details.size();
    Lines lines(review, details);
    switch (review.GetEdlistType()) {
        case EL_ACCNT:
            GetAccountModDetails(review, lines);
            break;
        case EL_ITEM:
            GetItemModDetails(review, lines);
            break;
        case EL_PAYITEM:
            GetPayrollItemModDetails(review, lines);
            break;
        default:
            // For any other list nothing is added, not even the closing line below.
            return;
    }
    // No recorded value differs from today's, so this one line stands in, with both values empty.
    if (details.size() == before) lines.Add("Changed & changed back", "", "");
}
