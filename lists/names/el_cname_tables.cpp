// How a name is stored: the table of names, and those of the data that only employees have.
#include "lists/jobs/job_type_list.h"
#include "lists/names/el_cname.h"
#include "platform/rollbook/sub_table.h"
#include "platform/rowcellar/ship_to_rows.h"

using namespace OvEnumerations;

namespace {

// The word with the bits after the row's header.
constexpr std::int16_t rowBits = sizeof(EdListItemHdrTag);
// Masks within the one word at rowBits, which the layout below shares out with InRowBits. The type
// has the lowest three bits and so room for 0 to 7; the job status has bits 6 to 9 and room for 0
// to 15, a status of 3 standing as 0xC0. The masks must not overlap, or storing one value would
// change another, and a value that outgrows its bits needs a wider mask.
constexpr std::uint32_t typeBits = 0x7, hasNotesBit = 0x20, jobStatusBits = 0x3C0,
                        transmitMemoBit = 0x800;

using Record = NameType;
using Row = NameListTag;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto payItemColumns = JoinLines(
    SUB_COLUMN(CEmpPayItem, payItem, "payroll_item_id").Names(EL_PAYITEM),
    SUB_COLUMN(CEmpPayItem, amount, "amount"),
    SUB_COLUMN(CEmpPayItem, limit, "amount_limit"));
// This table and the next three are declared before payroll because it takes them in through
// SUB_ROWS_OF. They are keyed by "block", while the tables that the layout takes in directly are
// keyed by "name_id".
constexpr SubTable earnings("employee_earnings", "block", payItemColumns);
// It has the same columns as the earnings, so a change to payItemColumns changes both tables. No
// column tells the two kinds of rows apart; only the table does.
constexpr SubTable customItems("employee_other_items", "block", payItemColumns);

// The elements are of another type, CEmpLocalPayItem, so payItemColumns cannot serve here even
// though both begin with a payroll item. These rows carry no amount or limit, but a locality,
// flags and a tax version.
constexpr SubTable localItems("employee_local_taxes", "block",
    SUB_COLUMN(CEmpLocalPayItem, payItem, "payroll_item_id").Names(EL_PAYITEM),
    SUB_COLUMN(CEmpLocalPayItem, misc, "misc"),
    SUB_COLUMN(CEmpLocalPayItem, w2Name, "w2_name"),
    SUB_COLUMN(CEmpLocalPayItem, locality, "locality"),
    SUB_COLUMN(CEmpLocalPayItem, flags, "flags"),
    SUB_COLUMN(CEmpLocalPayItem, taxVersion, "tax_version"));

// The routing and account numbers are marked Secret here and again in the layout, where a name has
// one deposit account of its own. The two places do not share their columns, so a change to how
// such a number is kept has to be made in both.
constexpr SubTable directDeposits("employee_direct_deposits", "block",
    SUB_COLUMN(DirDepAcctTag, bankName, "bank_name"),
    SUB_COLUMN(DirDepAcctTag, routingNumber, "routing_number").Secret(),
    SUB_COLUMN(DirDepAcctTag, accountNumber, "account_number").Secret(),
    SUB_COLUMN(DirDepAcctTag, accountType, "account_type"),
    SUB_COLUMN(DirDepAcctTag, amount, "amount"));

// Fixes the structure to EmpType, so that a line below names only the member and its column. The
// member may be a path, as TIME_OFF makes use of with its kind.rate.
#define PAYROLL(member, column) SUB_COLUMN(EmpType, member, column)
// Makes seven columns from one member name. For sick, kind.rate becomes sick.rate and the column
// "sick" "_rate", which the compiler joins to "sick_rate". The rest of the rate is a member beside
// the structure, hence kind##RateRest, which gives sickRateRest. Renaming the member would
// therefore rename the stored columns too. The last line has no comma, as the place of use adds
// it.
#define TIME_OFF(kind) \
    PAYROLL(kind.accrualType, #kind "_accrual"), \
    PAYROLL(kind.rate, #kind "_rate"), \
    PAYROLL(kind##RateRest, #kind "_rate_rest"), \
    PAYROLL(kind.accrued, #kind "_accrued"), \
    PAYROLL(kind.limit, #kind "_limit"), \
    PAYROLL(kind.used, #kind "_used"), \
    PAYROLL(kind.clearsEachYear, #kind "_clears")
// One row belongs to a name, and the four lists at the end hang from it as rows of their own
// tables. Sick time has two columns beyond TIME_OFF, for the accrual of this year and the
// carry-over, which vacation lacks. A column that holds the number of a record in another list
// says which list by Names, as class_id does with EL_CLASS; a new reference needs the same, or
// nothing here tells it from a plain number.
constexpr SubTable payroll("employee_payroll", "name_id",
    PAYROLL(payPeriod, "pay_period"),
    PAYROLL(employeeType, "employee_type"),
    PAYROLL(gender, "gender"),
    PAYROLL(hireDate, "hired"),
    PAYROLL(releaseDate, "released"),
    PAYROLL(lastCheckDate, "last_check_date"),
    PAYROLL(lastCheckMaster, "last_check"),
    PAYROLL(stateLived, "state_lived"),
    PAYROLL(stateWorked, "state_worked"),
    TIME_OFF(sick),
    PAYROLL(sickAccruedThisYear, "sick_accrued_this_year"),
    PAYROLL(sickMaxCarryOver, "sick_carry_over"),
    TIME_OFF(vacation),
    PAYROLL(stateTaxVersion, "state_tax_version"),
    PAYROLL(fedFilingStatus, "federal_filing_status"),
    PAYROLL(fedAllowances, "federal_allowances"),
    PAYROLL(fedExtra, "federal_extra"),
    PAYROLL(fedDeductions, "federal_deductions"),
    PAYROLL(fedOtherIncome, "federal_other_income"),
    PAYROLL(fedDependents, "federal_dependents"),
    PAYROLL(stateFilingStatus, "state_filing_status"),
    PAYROLL(stateAllowances, "state_allowances"),
    PAYROLL(stateExtra, "state_extra"),
    PAYROLL(stateMisc, "state_misc"),
    PAYROLL(payrollServiceID, "service_id"),
    PAYROLL(isDeceased, "deceased"),
    PAYROLL(timeCardEmployee, "uses_time_data"),
    PAYROLL(timeCardState, "time_card_state"),
    PAYROLL(hasPensionPlan, "pension_plan"),
    PAYROLL(subjectToFWH, "subject_to_withholding"),
    PAYROLL(subjectToSSEC, "subject_to_social_security"),
    PAYROLL(subjectToMCARE, "subject_to_medicare"),
    PAYROLL(subjectToFUTA, "subject_to_futa"),
    PAYROLL(subjectToAEIC, "subject_to_aeic"),
    PAYROLL(subjectToSUI, "subject_to_sui"),
    PAYROLL(subjectToSDI, "subject_to_sdi"),
    PAYROLL(toSend, "to_send"),
    PAYROLL(useDirDep, "uses_direct_deposit"),
    PAYROLL(salary, "salary"),
    PAYROLL(empClass, "class_id").Names(EL_CLASS),
    PAYROLL(workersCompCode, "workers_comp_code_id").Names(EL_WORKERS_COMP_CODE),
    PAYROLL(paySchedule, "pay_schedule_id").Names(EL_PAY_SCHEDULE),
    SUB_ROWS_OF(EmpType, earnings, earnings),
    SUB_ROWS_OF(EmpType, customItems, customItems),
    SUB_ROWS_OF(EmpType, localItems, localItems),
    SUB_ROWS_OF(EmpType, directDeposits, directDeposits));

// The counterpart of PAYROLL for members of HREmpType. The two are not interchangeable, as each
// resolves its member in its own structure.
#define HR(member, column) SUB_COLUMN(HREmpType, member, column)
// The supervisor refers to EL_NAME, the very list that this data belongs to, so one name's row can
// point to another name. The columns job_title and job_description also occur in the table of
// names, where they come from userTitle and jobDescription of the record itself. They are separate
// values in separate tables, and changing one does not change the other.
constexpr SubTable humanResources("employee_hr", "name_id",
    HR(originalHireDate, "first_hired"),
    HR(lastDateWorked, "last_day_worked"),
    HR(lastDateOnBenefits, "last_day_on_benefits"),
    HR(adjustedServiceDate, "adjusted_service_date"),
    HR(workAuthExpirationDate, "work_authorization_expires"),
    HR(compEffectiveDate, "compensation_effective"),
    HR(emergencyNames, "emergency_name"),
    HR(emergencyPhones, "emergency_phone"),
    HR(emergencyRelations, "emergency_relation"),
    HR(terminationReason, "termination_reason"),
    HR(terminationType, "termination_type"),
    HR(jobTitle, "job_title"),
    HR(jobDescription, "job_description"),
    HR(department, "department"),
    HR(disabilityDescription, "disability"),
    HR(severanceNote, "severance_note"),
    HR(ethnicity, "ethnicity"),
    HR(recommendRehire, "recommend_rehire"),
    HR(protestUnemployment, "protest_unemployment"),
    HR(severancePaid, "severance_paid"),
    HR(keyEmployee, "key_employee"),
    HR(citizen, "citizen"),
    HR(disabled, "disabled"),
    HR(veteran, "veteran"),
    HR(i9OnFile, "i9_on_file"),
    HR(fullOrPartTime, "full_or_part_time"),
    HR(militaryStatus, "military_status"),
    HR(maritalStatus, "marital_status"),
    HR(exempt, "exempt"),
    HR(seasonal, "seasonal"),
    HR(supervisor, "supervisor_id").Names(EL_NAME),
    HR(targetBonus, "target_bonus"));

// These rows are keyed by name_id as well, but carry an id of their own, by which several rows of
// one employee can be told apart. The payroll item is a reference into EL_PAYITEM, as in the
// earnings.
constexpr SubTable compensations("employee_compensations", "name_id",
    SUB_COLUMN(HRHistCompType, id, "id"),
    SUB_COLUMN(HRHistCompType, effectiveDate, "effective"),
    SUB_COLUMN(HRHistCompType, endDate, "ended"),
    SUB_COLUMN(HRHistCompType, jobTitle, "job_title"),
    SUB_COLUMN(HRHistCompType, payItem, "payroll_item_id").Names(EL_PAYITEM),
    SUB_COLUMN(HRHistCompType, amount, "amount"));

// The expected and the actual return are separate columns, so a leave can keep both dates. No
// column marks the latest leave: latestLeave and leaveEdited are State members of the record in
// the layout and have no column here or there.
constexpr SubTable leaves("employee_leaves", "name_id",
    SUB_COLUMN(HRHistLeaveType, id, "id"),
    SUB_COLUMN(HRHistLeaveType, startDate, "started"),
    SUB_COLUMN(HRHistLeaveType, expectedReturnDate, "expected_return"),
    SUB_COLUMN(HRHistLeaveType, returnDate, "returned"),
    SUB_COLUMN(HRHistLeaveType, orderingKey, "ordering_key"),
    SUB_COLUMN(HRHistLeaveType, reason, "reason"),
    SUB_COLUMN(HRHistLeaveType, type, "type"),
    SUB_COLUMN(HRHistLeaveType, paid, "paid"));

// Ties the members of NameType to columns by name. MEMBER gives no column: shipTo, for one, has
// rows of its own that ReadShipToAddresses fetches. The employee data goes to the tables above
// through SUB_ROWS. Type, job status, notes and memo marks lie in the shared word of the row, so
// each needs its own mask. Balances and other totals are marked Internal, and tax, card and bank
// numbers Secret. The marks stand on each column separately, so a new member gets none of them
// from its neighbours.
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(type, "type").InRowBits(rowBits, typeBits),
    Engine::Parent(EL_NAME),
    Engine::SubLevel(),
    Engine::Usual(),
    COLUMN(parentRootRecNum, "root").Uncompared(),
    COLUMN(companyName, "company_name"),
    COLUMN(salutation, "salutation"),
    COLUMN(first, "first_name"),
    COLUMN(mi, "middle_name"),
    COLUMN(last, "last_name"),
    COLUMN(initials, "initials"),
    COLUMN(userTitle, "job_title"),
    COLUMN(dob, "born"),
    COLUMN(nameOnCheck, "name_on_check"),
    COLUMN(noteOrAccNum, "account_number"),
    COLUMN(custFields, "custom"),

    COLUMN(addr, "address"),
    COLUMN(city, "city"),
    COLUMN(state, "state"),
    COLUMN(zip, "zip"),
    COLUMN(country, "country"),
    COLUMN(note, "address_note"),
    COLUMN(defaultShipToId, "default_ship_to").Internal().Uncompared(),
    MEMBER(shipTo).Uncompared(),

    COLUMN(contact1, "contact"),
    COLUMN(contact2, "other_contact"),
    COLUMN(tel1, "phone"),
    COLUMN(tel2, "other_phone"),
    COLUMN(faxNum, "fax"),
    COLUMN(cellularNum, "mobile"),
    COLUMN(pagerNum, "pager"),
    COLUMN(pagerPIN, "pager_pin"),
    COLUMN(email, "email"),
    COLUMN(ccEmail, "cc_email"),
    COLUMN(contactLabels, "contact_label"),
    COLUMN(contactValues, "contact_value").Uncompared(),

    COLUMN(customerType, "customer_type_id").Names(EL_CUSTOMER_TYPE),
    COLUMN(vendorType, "vendor_type_id").Names(EL_VENDOR_TYPE),
    COLUMN(terms, "terms_id").Names(EL_TERM),
    COLUMN(nameClass, "class_id").Names(EL_CLASS),
    COLUMN(salesRep, "sales_rep_id").Names(EL_SALES_REP),
    COLUMN(dummyRep, "rep_name_id").Names(EL_NAME),
    COLUMN(paymentMethod, "payment_method_id").Names(EL_PAYMETH),
    COLUMN(priceLevel, "price_level_id").Names(EL_PRICE_LEVEL),
    COLUMN(billingRateLevel, "billing_rate_level_id").Names(EL_BILLING_RATE_LEVEL),
    COLUMN(currency, "currency_id").Names(EL_CURRENCY),
    COLUMN(creditLimit, "credit_limit"),
    MEMBER(balDate).Uncompared(),
    COLUMN(lastSendMethod, "send_method"),
    COLUMN(kwySettings, "online_payment"),
    COLUMN(kwyOption, "online_payment_option"),
    COLUMN(encryptedCardNumber, "card_number").Secret(),
    MEMBER(cardRecNum).Uncompared(),
    MEMBER(prefill).Uncompared(),
    COLUMN(cardConsent, "card_consent").Uncompared(),
    COLUMN(cardConsentSource, "card_consent_source").Uncompared(),

    COLUMN(jobType, "job_type_id").Names(EL_JOB_TYPE),
    COLUMN(jobStatus, "job_status").InRowBits(rowBits, jobStatusBits),
    COLUMN(jobStart, "job_start"),
    COLUMN(jobProjectedEnd, "job_projected_end"),
    COLUMN(jobEnd, "job_end"),
    COLUMN(jobDescription, "job_description"),
    COLUMN(jobValue, "job_value").Uncompared(),

    COLUMN(taxID, "tax_id").Secret(),
    COLUMN(resaleNum, "resale_number").Secret(),
    COLUMN(salesTaxCode, "sales_tax_code_id").Names(EL_SALES_TAX_CODE),
    COLUMN(taxItem, "tax_item_id").Names(EL_ITEM),
    COLUMN(taxCountry, "tax_country"),
    COLUMN(is1099Vendor, "is_1099"),
    COLUMN(isTaxAgency, "is_tax_agency"),
    COLUMN(trackTaxOnSales, "tracks_tax_on_sales"),
    COLUMN(trackTaxOnPurchases, "tracks_tax_on_purchases"),
    COLUMN(taxOnSalesAccount, "tax_on_sales_account_id").Names(EL_ACCNT),
    COLUMN(taxOnPurchasesAccount, "tax_on_purchases_account_id").Names(EL_ACCNT),
    COLUMN(isTaxOnTax, "is_tax_on_tax"),
    COLUMN(taxReturnForm, "tax_return_form"),
    COLUMN(taxAgencyNumber, "tax_agency_number").Secret(),
    COLUMN(reportingPeriod, "reporting_period"),
    COLUMN(reportingPeriodEnds, "reporting_period_ends"),

    COLUMN(workCompExpirationDate, "workers_comp_expires"),
    COLUMN(genLiabExpirationDate, "liability_insurance_expires"),
    COLUMN(nonEmployeePayPeriodEndDate, "pay_period_end"),
    COLUMN(directDeposit.useDirectDeposit, "uses_direct_deposit"),
    COLUMN(directDeposit.sendConfirmation, "deposit_confirmation"),
    COLUMN(directDeposit.payeeID, "deposit_payee_id"),
    COLUMN(directDeposit.paymentKey, "deposit_payment_key"),
    COLUMN(directDeposit.accountID, "deposit_account_id"),
    COLUMN(directDeposit.bankName, "deposit_bank_name"),
    COLUMN(directDeposit.routingNumber, "deposit_routing_number").Secret(),
    COLUMN(directDeposit.accountNumber, "deposit_account_number").Secret(),
    COLUMN(directDeposit.accountType, "deposit_account_type"),
    NeverStored(MEMBER(directDeposit.reserved)),

    SUB_ROWS(employee.payroll, payroll),
    SUB_ROWS(employee.hr, humanResources),
    SUB_ROWS(employee.histComp, compensations),
    SUB_ROWS(employee.histLeave, leaves),
    MEMBER(latestLeave).State(),
    MEMBER(leaveEdited).State(),

    COLUMN(hasNotes, "has_notes").InRowBits(rowBits, hasNotesBit),
    COLUMN(hasAttachments, "has_attachments"),
    COLUMN(wasImported, "imported"),
    COLUMN(listIdent, "list_id").Uncompared(),
    COLUMN(externalIdent, "external_id").Uncompared(),
    MEMBER(variableDataChanged).State(),
    MEMBER(contact1Changed).State(),
    MEMBER(contact2Changed).State(),

    COLUMN(endingBal, "balance").Internal(),
    COLUMN(endingBalHome, "home_balance").Internal(),
    COLUMN(endingAltBal, "alternate_balance").Internal(),
    COLUMN(estimateTotal, "estimate_total").Internal().Uncompared(),
    COLUMN(firstOpenDate, "first_open").Internal(),
    COLUMN(transmitMemo, "transmit_memo").InRowBits(rowBits, transmitMemoBit).Internal(),
    COLUMN(hasUnbilledReimbursable, "has_unbilled").Internal(),
    COLUMN(rootDependencyCount, "root_dependencies").Internal().Uncompared());
// clang-format on

}  // namespace

// The order refers to the columns "type" and "name" as the layout spells them, so renaming either
// there means changing this text too. Names are grouped by type first, and within a type "adams"
// and "Adams" rank as equal. Being constinit, the object is ready before any code runs, so other
// static objects can use it whatever the order of their setup.
constinit const DataListInfo nameInfo(layout, "type, name COLLATE NOCASE");

// Points to nameInfo instead of holding a copy, which works because both last as long as the
// program. The row size is taken from NameListTag and follows changes to it, whereas the name
// length is a plain number that has to be kept in step by hand. Ship-to rows can be updated
// without their name's record, as MoveDiskShipToDataTo does, so edits to them are looked for by a
// function of their own. The initializers have to keep the order in which the members are
// declared.
constinit const ListDescription nameList{
    .type = OvEnumerations::EL_NAME,
    .name = "Names",
    .table = "names",
    .views = 5,
    .id = 1,
    .rowSize = sizeof(NameListTag),
    .nameLength = 41,
    .records = 200,
    .layout = &nameInfo,
    .orders = {.view = NameCompare, .name = NameNameCompare, .qualified = QualifiedNameCompare},
    .procedure = NameProc,
    .findEditsBesideRecords = RowcellarShipToList::FindForeignEdits,
};
