// Names as queries of the company file see them: the queries that are walked while the list is
// verified, what a row holds beyond the columns of its record, and rows that the data layer has
// read itself.
#include <set>

#include "frame/mod_times.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/catalogue.h"
#include "platform/rollbook/query_rows.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/query_values.h"
#include "platform/toolbench/stored_values.h"

using namespace OvEnumerations;

namespace {

// Fills the cached rows of the name list, and runs the queries behind the list's cursors and
// modification times. For a row read by the data layer, Populate has EdListFillRowFrom handle the
// header columns, then lets RowFiller copy the rest and takes the name's contacts from two
// iterators that it shares with later calls. Payroll and hiring values reach an employee's row in
// three ways: from that result row, from a loaded name in FillListRecord, or from
// employeeRowKeeper's own SQL. Views are numbered as the type of name plus one, while the column
// tables are indexed by the type itself.
constexpr int customerId = 0x460161, vendorId = 0xD60753, otherNameId = 0x890448;
// Of their balances.
constexpr int customerBalanceId = 0x410161, customerModified = 0x41017A;
constexpr int vendorBalanceId = 0xD20753, vendorModified = 0xD2017A;

// Names of different types share one table, so each source narrows it by type. Type 2, the
// employees, has no source here because OpenCursors walks no query for them.
const DQE::Source customers{"names", "type = 0"}, vendors{"names", "type = 1"},
    otherNames{"names", "type = 3"};
// Two ids can lead to the same column: customerId and customerBalanceId both read the recnum of
// customers, the first for the walk in OpenCursors and the second for QueryModTimes.
const DQE::ColumnDefinition columns[] = {
    {customerId, customers, "recnum"},         {vendorId, vendors, "recnum"},
    {otherNameId, otherNames, "recnum"},       {customerBalanceId, customers, "recnum"},
    {customerModified, customers, "modified"}, {vendorBalanceId, vendors, "recnum"},
    {vendorModified, vendors, "modified"}};

using ModTimes = ModTimeKeeper<NameListTag, GetNameListPtr>;
ModTimes modTimes;

// Only the views of customers and vendors lead to a query; for another view the answer is true
// without one. A recNum of 0 asks for the whole view, as UpdateListWithInternalDbModTime does.
bool QueryModTimes(short view, int recNum) {
    if (view == NAME_CUSTOMER + 1) {
        return ModTimes::Query(customerBalanceId, customerModified, recNum);
    }
    return view != NAME_VENDOR + 1 || ModTimes::Query(vendorBalanceId, vendorModified, recNum);
}

// The list cache reads no sub-rows, and so none of an employee's values.
class EmployeeRowKeeper final : CNotify<CNotifyDataOpenSystem>,
                                CNotify<CNotifyDataEdListElementForUI> {
    // Reads the values for record numbers first to last, both included, straight into the rows.
    // The left join keeps an employee who has payroll data but no HR data. One without a payroll
    // record gives no result, so that row stays as it was.
    static void Keep(int first, int last) {
        DBMgr::Statement values = DBMgr::Prepare(
            "SELECT p.name_id, released, hired, last_day_worked, pay_period, service_id"
            " FROM employee_payroll p LEFT JOIN employee_hr h ON h.name_id = p.name_id"
            " WHERE p.name_id BETWEEN ? AND ?",
            {first, last});
        while (values.Next()) {
            NameListTag& row = ModTimes::RowOf(static_cast<int>(values.GetInt(0)));
            row.releaseDate = GetDate(values, 1);
            row.hireDate = GetDate(values, 2);
            row.lastDateWorked = GetDate(values, 3);
            row.payPeriod = static_cast<std::int32_t>(values.GetInt(4));
            row.payrollServiceID = static_cast<std::int16_t>(values.GetInt(5));
        }
        // The loop ends on a failure just as it does after the last result, so the status has to
        // be asked for here. A failure is only logged, and rows filled before it keep their new
        // values.
        values.GetStatus().LogFailure();
    }
    // Record numbers start at 1, and the file count serves as the highest one.
    static void KeepAll() { Keep(1, GetNameListPtr()->GetFileCount()); }
    void OnNotify(const CNotifyDataOpenSystem*) override { KeepAll(); }
    // A change that names no element may concern any row, so all of them are read again. With an
    // element, only a foreign change leads to a read, and then of that one record.
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        if (change->m_list != GetNameListPtr()) return;
        if (!change->m_element) return KeepAll();
        if (change->m_isForeign)
            Keep(change->m_element->GetRecNum(), change->m_element->GetRecNum());
    }
} employeeRowKeeper;

// The columns of the data layer's queries for the list cache, by the type of name.
constexpr int none = HeaderColumns::none, asItIs = HeaderColumns::asItIs;
// One line for each type of name, in the order customer, vendor, employee, other, because Populate
// picks the line by the type's value. The same number means different things in different queries:
// column 12 is the creation time for a customer but the id for a vendor.
constexpr HeaderColumns headerColumns[] = {
    // id, parent, sub-level, deleted, to be deleted, inactive, created, modified
    {0, 10, 11, 4, 5, 6, 12, 8},
    {12, none, none, 2, 3, 4, 10, 5},
    {0, none, none, 3, 4, 5, 9, 6},
    {6, asItIs, none, 1, 2, 3, 10, 4},
};
// Indexed by type like headerColumns. The address texts follow one another from this column, as
// FillAddress relies on.
constexpr int firstAddressColumn[] = {41, 46, 22, 20};

// Keeps references to the row and to the result, so it must not outlive either; Populate uses it
// as a temporary inside the callback.
class RowFiller {
  public:
    RowFiller(NameListTag& row, const DQE::IDBResultSetRow& from, NameTypeType type)
        : m_row(row), m_from(from), m_type(type) {}

    void Fill(int recNum);

  private:
    // The member's type decides how the column is read. Amounts and dates arrive as text and are
    // parsed, and a std::uint8_t is read as a flag, so a small number kept in such a member would
    // lose its value here. Enumerations and other integers go through the last branch.
    template <class Member>
    void Take(Member& member, int column) const {
        if constexpr (isRowText<Member>) {
            member.Set(m_from.GetText(column).c_str());
        } else if constexpr (std::is_same_v<Member, BalType>) {
            member = DMBalType(m_from.GetText(column));
        } else if constexpr (std::is_same_v<Member, DateType32>) {
            member = DMDateType(m_from.GetText(column));
        } else if constexpr (std::is_same_v<Member, std::uint8_t>) {
            member = m_from.GetBoolean(column);
        } else {
            member = static_cast<Member>(m_from.GetInteger(column));
        }
    }
    template <class Member>
    void Take(Member& member, int customer, int vendor, int employee, int other) const {
        // The type is the index, so the arguments must stay in the order customer, vendor,
        // employee, other. With 20, 18, none, none for the credit limit, a vendor reads column 18,
        // while an employee reads nothing and the member keeps what it held.
        const int column = std::array{customer, vendor, employee, other}[m_type];
        if (column != none) Take(member, column);
    }
    void FillAddress();

    NameListTag& m_row;
    const DQE::IDBResultSetRow& m_from;
    const NameTypeType m_type;
};

void RowFiller::Fill(int recNum) {
    NameListTag& row = m_row;
    // These three pass through locals that start with the row's own values. Where the type has no
    // such column, the old value is therefore written back unchanged below, as happens to the job
    // status of a vendor.
    std::uint8_t hasNotes = row.hasNotes, transmitMemo = row.transmitMemo;
    std::int16_t jobStatus = row.jobStatus;
    // clang-format off
    //                                   customer vendor employee other
    Take(hasNotes,                         3,     1,     2,     0);
    Take(transmitMemo,                     13,    11,    none,  11);
    Take(jobStatus,                        7,     none,  none,  none);
    Take(row.name,                         9,     6,     7,     5);
    Take(row.endingBal,                    1,     0,     none,  none);
    Take(row.estimateTotal,                2,     none,  none,  none);
    Take(row.creditLimit,                  20,    18,    none,  none);
    Take(row.endingBalHome,                34,    38,    none,  none);
    Take(row.customerType,                 14,    none,  none,  none);
    Take(row.vendorType,                   none,  13,    none,  none);
    Take(row.jobType,                      15,    none,  none,  none);
    Take(row.salesTaxCode,                 16,    28,    none,  none);
    Take(row.taxItem,                      17,    none,  none,  none);
    Take(row.salesRep,                     18,    15,    none,  12);
    Take(row.terms,                        19,    17,    none,  none);
    Take(row.paymentMethod,                27,    none,  none,  none);
    Take(row.priceLevel,                   28,    none,  none,  none);
    Take(row.billingRateLevel,             none,  16,    1,     13);
    Take(row.nameClass,                    38,    45,    none,  none);
    Take(row.attributeRecNum,              32,    34,    18,    16);
    Take(row.currency,                     33,    37,    none,  8);
    Take(row.wasImported,                  21,    19,    none,  14);
    Take(row.is1099Vendor,                 none,  20,    none,  none);
    Take(row.hasUnbilledReimbursable,      30,    none,  none,  none);
    Take(row.isTaxAgency,                  none,  22,    none,  none);
    Take(row.isTaxOnTax,                   none,  23,    none,  none);
    Take(row.trackTaxOnSales,              none,  24,    none,  none);
    Take(row.trackTaxOnPurchases,          none,  25,    none,  none);
    Take(row.taxCountry,                   31,    29,    none,  none);
    Take(row.taxReturnForm,                none,  32,    none,  none);
    Take(row.reportingPeriod,              none,  30,    none,  none);
    Take(row.reportingPeriodEnds,          none,  31,    none,  none);
    Take(row.taxOnSalesAccount,            none,  26,    none,  none);
    Take(row.taxOnPurchasesAccount,        none,  27,    none,  none);
    Take(row.taxAgencyNumber,              none,  33,    none,  none);
    Take(row.nameOnCheck,                  none,  7,     8,     none);
    Take(row.resaleNum,                    22,    none,  none,  none);
    Take(row.jobDescription,               23,    none,  none,  none);
    Take(row.jobStart,                     24,    none,  none,  none);
    Take(row.jobProjectedEnd,              25,    none,  none,  none);
    Take(row.jobEnd,                       26,    none,  none,  none);
    Take(row.nonEmployeePayPeriodEndDate,  29,    21,    10,    15);
    Take(row.workCompExpirationDate,       none,  35,    none,  none);
    Take(row.genLiabExpirationDate,        none,  36,    none,  none);
    Take(row.externalIdent,                36,    40,    20,    18);
    Take(row.hasAttachments,               37,    44,    21,    19);
    Take(row.kwySettings,                  39,    none,  none,  none);
    Take(row.kwyOption,                    40,    none,  none,  none);
    Take(row.vendorFlag1,                  none,  68,    none,  none);
    Take(row.vendorFlag2,                  none,  69,    none,  none);
    Take(row.vendorFlag3,                  none,  70,    none,  none);
    Take(row.vendorValue,                  none,  74,    none,  none);
    // These four are employee values that employeeRowKeeper reads as well, so both paths must
    // agree on their meaning.
    Take(row.releaseDate,                  none,  none,  16,    none);
    Take(row.hireDate,                     none,  none,  12,    none);
    Take(row.payPeriod,                    none,  none,  13,    none);
    Take(row.payrollServiceID,             none,  none,  14,    none);
    // clang-format on
    row.type = m_type;
    row.hasNotes = hasNotes;
    row.transmitMemo = transmitMemo;
    row.jobStatus = jobStatus;

    // Columns for the cases below, which depend on the type or on another value. They count in the
    // same result as the table above, headerColumns and firstAddressColumn, so a column inserted
    // into a query moves numbers in several places.
    constexpr int vendorTaxID = 14, vendorText = 67, employeeTaxID = 11, hasHRData = 15,
                  lastDateWorked = 17, optionBankOrCard = 3;
    // Works on the two values just taken from columns 39 and 40, so it must come after them. A
    // customer with KWY_BANK and option 3 ends up as KWY_BANK_OR_CARD; with another option the
    // setting stays as read.
    if (m_type == NAME_CUSTOMER && row.kwySettings == KWY_BANK &&
        row.kwyOption == optionBankOrCard) {
        row.kwySettings = KWY_BANK_OR_CARD;
    } else if (m_type == NAME_VENDOR) {
        // No field of the record has this text, and so the list cache wouldn't free it.
        static std::set<std::string> texts;
        // The elements of a std::set don't move when others are inserted, so the pointer in the
        // row stays good as long as nothing is erased. Equal texts of several vendors share one
        // element.
        row.vendorText = texts.insert(m_from.GetText(vendorText)).first->c_str();
        row.taxID.Set(m_from.GetDecryptedText(vendorTaxID, recNum).c_str());
    } else if (m_type == NAME_EMPLOYEE) {
        row.taxID.Set(m_from.GetDecryptedText(employeeTaxID, recNum).c_str());
        // Without HR data the column isn't read, and the row keeps the last day worked that it
        // had.
        if (m_from.GetBoolean(hasHRData)) Take(row.lastDateWorked, lastDateWorked);
    }
    FillAddress();
}

// Reads consecutive columns, so the order of the members here has to match the order of the
// columns in all four queries. For a customer, the first address line is column 41 and the second
// is 42.
void RowFiller::FillAddress() {
    NameListTag& row = m_row;
    int column = firstAddressColumn[m_type];
    // A fold over the comma operator runs from left to right, which makes the column advance in
    // the order of the arguments.
    const auto takeNext = [&](auto&... texts) { (Take(texts, column++), ...); };
    for (auto& line : row.addr) takeNext(line);
    takeNext(row.cellularNum, row.companyName, row.contact1, row.contact2, row.email, row.ccEmail,
             row.faxNum, row.first, row.last, row.mi, row.pagerNum, row.salutation, row.tel1,
             row.tel2, row.noteOrAccNum);
    // Only types that support several currencies have this column. It is the last one read, so its
    // absence shifts nothing for the others.
    if (CName::IsMultiCurrencySupported(m_type)) takeNext(row.userTitle);
    // Emptied on each fill, because Populate calls the contact functions only for contacts that
    // exist, and a name that lost its contacts would otherwise keep the old ones.
    std::ranges::fill(row.contactLabels, 0);
    for (auto& value : row.contactValues) value.Set("");
}

Util::Status Populate(NameTypeType type, const DQE::IDBResultSetRow& from,
                      ContactsEDIterator* contacts, PrimarySecondaryContactsEDIterator* persons) {
    constexpr int nameOfContact = 3, nameOfPerson = 0;
    return EdListFillRowFrom(GetNameListPtr(), from, headerColumns[type], [&](int recNum) {
        NameListTag& row = ModTimes::RowOf(recNum);
        RowFiller(row, from, type).Fill(recNum);
        // Takes rows while they belong to this name and leaves the iterator on the first row of
        // another name, ready for a later call. With contacts of names 4, 4 and 7, the call for 4
        // takes two and the call for 7 takes the third. Names and contacts must therefore come in
        // the same order: a row whose name never turns up would hold back those behind it. A null
        // iterator is passed over.
        const auto takeOwn = [&](DQE::IDBResultSetIterator* rows, int nameColumn, auto take) {
            for (; rows && rows->Get() && rows->Get()->GetInteger(nameColumn) == recNum;
                 rows->Next()) {
                take(&row, *rows->Get());
            }
        };
        takeOwn(contacts, nameOfContact, CName::PopulateContactInfo);
        takeOwn(persons, nameOfPerson, CName::PopulatePrimarySecondaryContactsInfo);
    });
}

}  // namespace

// The four functions differ only in the type they pass on, which selects the columns for
// everything that Populate does.
#define POPULATE_CACHE(Kind, type)                                      \
    Util::Status CName::PopulateCacheFor##Kind##Record(                 \
        const DQE::IDBResultSetRow& from, ContactsEDIterator* contacts, \
        PrimarySecondaryContactsEDIterator* persons) {                  \
        return Populate(type, from, contacts, persons);                 \
    }
POPULATE_CACHE(Customer, NAME_CUSTOMER)
POPULATE_CACHE(Vendor, NAME_VENDOR)
POPULATE_CACHE(Employee, NAME_EMPLOYEE)
POPULATE_CACHE(OtherName, NAME_OTHER)

void CName::FillListRecord() const {
    TreeElement::FillListRecord();
    // A name that isn't loaded has no employee data to give, so the values below stay as they are
    // in the row.
    if (!Loaded()) return;
    // Stands in for an employee without payroll data, so that the row gets the default values
    // rather than keeping older ones.
    static const EmpType noPayroll;
    const EmployeeData& employee = Loaded()->employee;
    const EmpType& payroll = employee.payroll ? *employee.payroll : noPayroll;
    NameListTag& row = ModTimes::RowOf(GetRecNum());
    row.attributeRecNum = GetRecNum();
    row.lastDateWorked = employee.hr ? employee.hr->lastDateWorked : NullDate;
    row.releaseDate = payroll.releaseDate;
    row.hireDate = payroll.hireDate;
    row.payPeriod = payroll.payPeriod;
    row.payrollServiceID = payroll.payrollServiceID;
}

std::int64_t CName::GetInternalDbModTimeStamp() const { return GetRow()->dbModified; }

// Record number 0 is answered here, since QueryModTimes would take it as a request for the whole
// view.
bool CName::UpdateListElementWithInternalDbModTime(int recNum, short view) {
    return recNum == 0 || QueryModTimes(view, recNum);
}

bool CName::UpdateListWithInternalDbModTime(short view) { return QueryModTimes(view, 0); }

// Employees have no query.
Util::Status CName::OpenCursors() {
    EdListSetCursor(GetNameListPtr(), nullptr);
    for (const auto& [type, id] : {std::pair{NAME_CUSTOMER, customerId},
                                   {NAME_VENDOR, vendorId},
                                   {NAME_OTHER, otherNameId}}) {
        auto cursor = std::make_unique<EdListCursor>();
        // Selecting and sorting by the same id makes the walk return record numbers in their own
        // order.
        cursor->m_query.SetSelect(id);
        cursor->m_query.SetSort(id);
        // The first failure ends the work: this cursor is freed on return, and those of the types
        // before it have already been handed to the list.
        if (const Util::Status status = cursor->m_query.DoQuery(); status.Failed()) return status;
        EdListSetCursor(GetNameListPtr(), std::move(cursor), static_cast<short>(type + 1));
    }
    return {};
}

// The check admits the four types from customer to other, employees included. Any other value is
// logged and returned as a failure with the same text, without reaching the base class.
Util::Status CName::GetElementFromDQE() {
    constexpr char unknown[] = "Unknown NameType in GetElementFromDQE";
    const NameTypeType type = _GetType();
    if (type >= NAME_CUSTOMER && type <= NAME_OTHER) return TreeElement::GetElementFromDQE();
    Util::Ops::Log(Util::Ops::error, unknown);
    return {Result::fail, unknown};
}
