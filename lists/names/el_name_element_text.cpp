/*
 * Turns a name into a single text of joined columns for a list or report. GetNameElementText picks
 * a builder by the type of the name, and each builder returns its columns as a flat list, which
 * CatColumns joins. A column is known only by its position, so a value that is missing, switched
 * off or hidden from the user leaves an empty text and is never dropped. Balances and payroll data
 * depend on the rights of the user.
 */
#include "lists/names/el_name_element_text.h"

#include "lists/customfields/customfielddefs.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/basekit/column_texts.h"
#include "platform/hostframe/rights.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/time_type.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/filing_status.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

namespace {

using Columns = std::vector<std::string>;

// `more` must be another list than `columns`, as a vector can't insert a range of its own.
void Add(Columns& columns, const Columns& more) {
    columns.insert(columns.end(), more.begin(), more.end());
}

// A reference that leads nowhere gives an empty text, which keeps the column in place.
std::string NameOf(const CAbstractEdListElement& element) {
    return element.IsValid() ? element.GetName() : "";
}

// With those that it lies below.
std::string NameIn(EdListTag* list, int recNum) {
    // Record numbers start at 1 here: zero, a negative number or a missing list gives an empty
    // text without a lookup.
    const auto element =
        list && recNum > 0 ? EdListInstantiateClass(list, recNum, featurePlain) : nullptr;
    char name[1024];
    // The result becomes a string of its own before the buffer goes out of scope.
    return element ? element->GetQualifiedName(name) : "";
}

// What is owed to a vendor, and its limit, are negative in the books and read as positive.
std::string AmountText(const CName& name, const BalType& amount) {
    // A vendor's -120.00 reads as 120.00, while a customer's -120.00 keeps its sign. Zero is
    // passed on as it is.
    return Money2Str(name.GetType() == NAME_VENDOR && amount.IsNonZero() ? BalNegate(amount)
                                                                         : amount);
}

std::string BalanceText(const CName& name) {
    return PasswordShowBalances() ? AmountText(name, name.GetEndingBal()) : "";
}

// A label and a value for each of the first slots. A field without a value has no label either.
Columns CustomFields(const CName& name) {
    const CCustomFieldDefs definitions;
    const CustomFieldSlots slots = EdListGetCustomFieldSlots(name.GetList(), name.GetView());
    Columns columns;
    // Runs over all slots that can be shown, used or not, so the result is two columns for each of
    // them whatever the name has.
    for (int slot = 0; slot < CustomField::mostShown; ++slot) {
        const char* value = name.GetCustFieldData(slots.At(slot));
        Add(columns, {*value ? definitions.GetNameCustomDictLabel(slots.At(slot)) : "", value});
    }
    return columns;
}

// Six columns that customers, vendors and other names share. Employees arrange theirs differently.
Columns HowItIsReached(const CName& name) {
    return {name.GetCompanyName(), name.GetTel1(),     name.GetContact1(),
            name.GetFaxNum(),      name.GetContact2(), name.GetTel2()};
}

Columns OfCustomer(const CName& name) {
    // Three columns for either case. A customer fills the first only. A job leaves it empty and
    // gives its own name and then the full name of its parent: for "Deck" below "Kitchen", the
    // second is "Deck" and the third is "Kitchen" with what lies above it.
    Columns columns =
        name.GetSubLevel() < 1
            ? Columns{name.GetName(), "", ""}
            : Columns{"", name.GetName(), NameIn(name.GetList(), name.GetParent().GetRecNum())};
    Add(columns, HowItIsReached(name));
    // The two addresses alternate line by line: the first line of the one, the first of the other,
    // then the second lines.
    for (int line = 0; line < addressLines; ++line) {
        columns.push_back(name.GetAddr(line));
        columns.push_back(name.GetDefaultShipTo(line));
    }
    // With sales tax switched off the code's column stays, but empty, so that the rep doesn't move
    // into its place.
    const bool hasSalesTax = PrefGetPrefHandle()->GetSalesTaxEnabled();
    Add(columns,
        {BalanceText(name), NameOf(name.GetCustType()), AmountText(name, name.GetCreditLimit()),
         NameOf(name.GetTerms()), name.GetResaleNum(),
         hasSalesTax ? NameOf(name.GetSalesTaxCode()) : "", NameOf(name.GetRep())});
    Add(columns, CustomFields(name));
    return columns;
}

Columns OfVendor(const CName& name) {
    Columns columns{name.GetName()};
    Add(columns, HowItIsReached(name));
    // Address lines take every other column, with type, tax number, limit and balance between
    // them. Both amounts go through AmountText for the sign.
    Add(columns, {name.GetAddr(0), NameOf(name.GetVendType()), name.GetAddr(1), name.GetTaxID(),
                  name.GetAddr(2), AmountText(name, name.GetCreditLimit()), name.GetAddr(3),
                  BalanceText(name), name.GetAddr(4)});
    Add(columns, CustomFields(name));
    return columns;
}

Columns OfOtherName(const CName& name) {
    Columns columns{name.GetName()};
    Add(columns, HowItIsReached(name));
    for (int line = 0; line < addressLines; ++line) columns.push_back(name.GetAddr(line));
    return columns;
}

// Employees.

std::string PayText(const BalType& amount) {
    constexpr long asRate = 1024;
    return Money2Str(amount, asRate);
}

std::string YesOrNo(bool yes) { return yes ? "Y" : "N"; }

std::string PickText(HINSTANCE module, int pickList, int value) {
    char text[256];
    GetIndPkidStringC(module, pickList, value, text);
    return text;
}

// No state gives an empty text and isn't looked up in the pick list.
std::string StateText(StateType state) {
    return state == STATE_NONE ? "" : PickText(GetOVPInstance(), statePickList, state);
}

std::string TimeText(double minutes) { return TimeType{minutes}.GetDisplayableTime(); }

// Six columns. The rate is stored in two parts, which are added as minutes before they become
// text: 3 with a rest of 0.5 is shown as the time for 3.5 minutes.
Columns TimeOff(const PaidTimeOff& time, double rateRest) {
    // Each year, each paycheck, each hour.
    constexpr const char* accruals[] = {"", "Y", "P", "H"};
    // Stored types are checked before they serve as an index: 2 gives "P", while -1 or 4 gives an
    // empty text. The signed size makes the comparison with a negative number come out right.
    const bool isKnown = time.accrualType >= 0 && time.accrualType < std::ssize(accruals);
    return {TimeText(time.rate + rateRest),
            TimeText(time.accrued),
            TimeText(time.limit),
            TimeText(time.used),
            isKnown ? accruals[time.accrualType] : "",
            YesOrNo(time.clearsEachYear)};
}

// Of the first `count`, whether there are so many or not.
Columns PayItems(const std::vector<CEmpPayItem>& items, std::size_t count, bool withLimits) {
    Columns columns;
    for (const CEmpPayItem& item : items) {
        Add(columns, {NameIn(GetPayItemListPtr(), item.payItem), PayText(item.amount)});
        if (withLimits) columns.push_back(PayText(item.limit));
    }
    // Cuts off what is too much and fills up with empty texts. Two earnings make 4 columns and get
    // 12 empty ones to reach 16; ten items with limits make 30.
    columns.resize(count * (withLimits ? 3 : 2));
    return columns;
}

// Blanks set the groups apart.
Columns PayrollSummary(const EmpType& pay) {
    // The column count is fixed: 1 blank, 6 and 2 for sick time, 6 for vacation, 7 for the taxes,
    // 7 federal, 7 for the state, 16 for earnings, 2 blanks and 30 for other items, which makes
    // 84. Whoever adds a column here must also change columnsOfSummary in OfEmployee.
    constexpr std::size_t mostEarnings = 8, mostOtherItems = 10;
    Columns columns{" "};
    Add(columns, TimeOff(pay.sick, pay.sickRateRest));
    Add(columns, {TimeText(pay.sickAccruedThisYear), TimeText(pay.sickMaxCarryOver)});
    Add(columns, TimeOff(pay.vacation, pay.vacationRateRest));
    Add(columns,
        {" ", YesOrNo(pay.subjectToFUTA), YesOrNo(pay.subjectToSSEC), YesOrNo(pay.subjectToMCARE),
         YesOrNo(pay.subjectToSDI), YesOrNo(pay.subjectToSUI), YesOrNo(pay.subjectToAEIC)});
    Add(columns, {" ", std::to_string(pay.fedAllowances), PayText(pay.fedExtra),
                  GetFederalFilingStatus(pay.fedFilingStatus), PayText(pay.fedDeductions),
                  PayText(pay.fedOtherIncome), PayText(pay.fedDependents)});
    Add(columns, {std::to_string(pay.stateAllowances), PayText(pay.stateExtra),
                  OVPGetSWFillingStatus(pay.stateLived, pay.stateFilingStatus),
                  StateText(pay.stateLived), StateText(pay.stateWorked), " ", " "});
    Add(columns, PayItems(pay.earnings, mostEarnings, false));
    columns.insert(columns.end(), 2, " ");
    Add(columns, PayItems(pay.customItems, mostOtherItems, true));
    return columns;
}

Columns OfEmployee(const CName& name) {
    constexpr int employeeTypes = 1608, deceased = 59;
    // Must equal the number of columns that PayrollSummary returns.
    constexpr int columnsOfSummary = 84;
    const bool mayBeSeen = PasswordShowPayrollData();
    // The data is read only if the user may see it and payroll is in use. Otherwise `pay` stays
    // null, and all that comes from it is left empty.
    const EmployeeData* data =
        mayBeSeen && PayrollIsIntegrated() ? name.ReadEmployeeData() : nullptr;
    const EmpType* pay = data && data->payroll ? &*data->payroll : nullptr;

    std::string payClass, type, hired, released, salary;
    if (pay) {
        payClass = NameIn(GetProjListPtr(), pay->empClass);
        type = PickText(GetOVListsInstance(), employeeTypes, pay->employeeType);
        hired = DateToString(pay->hireDate);
        released = DateToString(pay->releaseDate);
        // Appended after the release date, so the assignment above has to come first.
        if (pay->isDeceased) released += "  " + Text(Strings::payrollLabels, deceased);
        // A salary of zero leaves the column empty instead of showing an amount.
        if (pay->salary.IsNonZero()) salary = PayText(pay->salary);
    }
    // Fourteen columns, with address lines and dates alternating. The tax number follows the right
    // to see payroll data even where payroll isn't in use.
    Columns columns{name.GetName(),  mayBeSeen ? name.GetTaxID() : "",
                    payClass,        type,
                    name.GetTel1(),  name.GetTel2(),
                    name.GetAddr(0), hired,
                    name.GetAddr(1), released,
                    name.GetAddr(2), salary,
                    name.GetAddr(3), name.GetAddr(4)};
    // Without payroll data the same 84 columns come out empty, so the custom fields start at the
    // 99th column either way.
    Add(columns, pay ? PayrollSummary(*pay) : Columns(columnsOfSummary));
    Add(columns, CustomFields(name));
    return columns;
}

}  // namespace

char* GetNameElementText(short view, const CName& name, std::int64_t lData2) {
    // The view of all names has just these two columns, whatever the type, so it is settled before
    // the type is looked at.
    if (view == 0) return CatColumns({name.GetName(), BalanceText(name)});
    switch (name.GetType()) {
        case NAME_CUSTOMER:
            return CatColumns(OfCustomer(name));
        case NAME_VENDOR:
            return CatColumns(OfVendor(name));
        case NAME_EMPLOYEE:
            // Only employees use lData2, and it may be null. The layout is marked when payroll is
            // in use, even if this user may not see the data, since the columns are there in any
            // case. Otherwise its kind is left as the caller set it.
            if (auto* layout = ListData::Pointer<NameTextLayout>(lData2);
                layout && PayrollIsIntegrated()) {
                layout->kind = NameTextLayout::withPayroll;
            }
            return CatColumns(OfEmployee(name));
        case NAME_OTHER:
            return CatColumns(OfOtherName(name));
        default:
            // A name of no known type has no text, and the caller gets null.
            return nullptr;
    }
}
