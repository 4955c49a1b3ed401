// A name in a diagnostic dump. Tax, bank and card numbers show only their last digits.
#include <cmath>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/entryline/card_number.h"
#include "platform/extrapack/card_audit.h"
#include "platform/toolbench/currency_format.h"

namespace {

// Writes what a name holds as tagged values into one ElementDump and appends the result to a file.
// DumpData takes the common fields itself and hands addresses, card and payroll to helpers that
// add to the same dump, so the order of the calls is the order of the tags. A helper that opens a
// group must close it under the same name before it returns. Amounts of money pass through
// MoneyText, and sick time and vacation through Hours, which turns stored minutes into hours.
std::string MoneyText(const BalType& amount) { return Money2Str(amount, moneyForFiles); }

// Minutes become hours with the decimals of an amount of money: 90 minutes give 90 * unitsPerWhole
// / 60, one and a half wholes. The multiplication comes before the division and llround rounds to
// the nearest unit, so a fraction of a unit is not simply cut off. Zero has its own fixed text and
// does not reach MoneyText.
std::string Hours(double minutes) {
    if (minutes == 0) return "0.00";
    return MoneyText(BalType::FromUnits(std::llround(minutes * BalType::unitsPerWhole / 60), 0));
}

int GetDelCount(const CBillingRateLevel& level) {
    // A level that is not valid is not asked for its record. Without a record the count is 0, so a
    // name that has no billing rate level can still be dumped.
    const void* record = level.IsValid() ? level.GetDiskDataPtr() : nullptr;
    return record ? static_cast<const CBillingRateLevel::Record*>(record)->delCount : 0;
}

// Payroll keeps a pay item as a record number, so the element is first made from the pay item list
// for the dump to refer to.
void DumpPayItem(ElementDump& dump, const char* tag, int recNum) {
    dump.Reference(tag, *EdListInstantiateClass(GetPayItemListPtr(), recNum, featurePlain));
}

void DumpAddress(ElementDump& dump, const std::string& group, const std::string& lineTag,
                 const AddressDetailType& address) {
    // The address is written twice, first as the lines of its block and then in its parts. For the
    // group "BillingAddr" the lines stand in "BillingAddrBlock" and count from 0, as Addr0, while
    // the streets stand in "BillingAddr" and count from 1, as Street1.
    dump.Open(group + "Block");
    for (int line = 0; line < addressLines; ++line) {
        dump.Tag((lineTag + std::to_string(line)).c_str(), address.block[line]);
    }
    dump.Close(group + "Block").Open(group);
    for (int street = 0; street < std::ssize(address.streets); ++street) {
        dump.Tag(("Street" + std::to_string(street + 1)).c_str(), address.streets[street]);
    }
    dump.Tag("City", address.city)
        .Tag("State", address.state)
        .Tag("Zip", address.zip)
        .Tag("Country", address.country)
        .Tag("Note", address.note)
        .Close(group);
}

void DumpCard(ElementDump& dump, const CName& name) {
    // The number is masked before it goes into the dump, and only the masked text is kept in a
    // variable. The getter is given the audit code for a dump, so a replacement has to pass that
    // code as well.
    const Util::TString number = CARCreditCardPmtData::GetMaskedCreditCardNumber(
        name.GetViewableCreditCardNumberWithPabpEventCode(AuditEventExtension::dumped));
    dump.Tag("CreditCardNumber", number.c_str())
        .Tag("NameOnCard", name.GetNameOnCard().c_str())
        .Tag("CreditCardAddr", name.GetCreditCardAddress().c_str())
        .Tag("CreditCardZip", name.GetCreditCardZip().c_str())
        .Tag("CCExpirationYear", name.GetExpirationYear().c_str())
        .Tag("CCExpirationMonth", name.GetExpirationMon().c_str())
        .Tag("CommercialCardCustomerCode", name.GetCommercialCardCustomerCode().c_str());
}

void DumpPayItems(ElementDump& dump, const char* countTag, const char* group,
                  const std::vector<CEmpPayItem>& items) {
    // The count stands before the group and outside it, so an employee without such items still
    // shows a 0 and an empty group.
    dump.Tag(countTag, std::ssize(items)).Open(group);
    for (const CEmpPayItem& item : items) {
        DumpPayItem(dump, "EarningsPayItemRef", item.payItem);
        dump.Tag("amount", MoneyText(item.amount)).Tag("Limit", MoneyText(item.limit));
    }
    dump.Close(group);
}

void DumpPayroll(ElementDump& dump, const EmpType& payroll) {
    // The CClass is a temporary that lives until the end of this whole chain of calls. Its name is
    // therefore still there when Tag receives it; a pointer to the name that was kept for a later
    // statement would not be.
    dump.Tag("Salary", MoneyText(payroll.salary))
        .Tag("PayPeriod", payroll.payPeriod)
        .Tag("Class", CClass(payroll.empClass, featurePlain).GetName())
        .Tag("IsDeceased", payroll.isDeceased)
        .Tag("EmployeeType", payroll.employeeType)
        .Tag("EmployeeGender", payroll.gender);
    DumpPayItems(dump, "CustomItemsNumber", "CustomItems", payroll.customItems);
    DumpPayItems(dump, "EarningsNumber", "EarninsItems", payroll.earnings);
    dump.Tag("LocalItemsNumber", std::ssize(payroll.localItems)).Open("LocalItems");
    for (const CEmpLocalPayItem& item : payroll.localItems) {
        DumpPayItem(dump, "LocalPayItemRef", item.payItem);
        dump.Tag("LocalMisc1", item.misc[0])
            .Tag("LocalMisc2", item.misc[1])
            .Tag("LocalMisc3", item.misc[2])
            .Tag("Locality", item.locality)
            .Tag("w2LocalName", item.w2Name)
            .Tag("TaxVersion", item.taxVersion);
    }
    dump.Close("LocalItems")
        .Tag("lastCheckMaster", payroll.lastCheckMaster)
        .Tag("hireDate", payroll.hireDate)
        .Tag("releaseDate", payroll.releaseDate)
        .Tag("lastCheckDate", payroll.lastCheckDate)
        .Tag("FedFilingStatus", payroll.fedFilingStatus)
        .Tag("FedAllowances", payroll.fedAllowances)
        .Tag("FedExtra", MoneyText(payroll.fedExtra))
        .Tag("StateFilingStatus", payroll.stateFilingStatus)
        .Tag("StateAllowances", payroll.stateAllowances)
        .Tag("StateExtra", MoneyText(payroll.stateExtra))
        .Tag("StateMisc1", payroll.stateMisc[0])
        .Tag("StateMisc2", payroll.stateMisc[1])
        .Tag("StateMisc3", payroll.stateMisc[2])
        .Tag("StateTaxVersion", payroll.stateTaxVersion)
        .Tag("SubjectToFWH", payroll.subjectToFWH)
        .Tag("SubjectToSSEC", payroll.subjectToSSEC)
        .Tag("SubjectToMCARE", payroll.subjectToMCARE)
        .Tag("SubjectToFUTA", payroll.subjectToFUTA)
        .Tag("timeCardState", payroll.timeCardState)
        .Tag("ClearSick", payroll.sick.clearsEachYear)
        .Tag("ClearVac", payroll.vacation.clearsEachYear)
        .Tag("hasPensionPlan", payroll.hasPensionPlan)
        .Tag("SubjectToAEIC", payroll.subjectToAEIC)
        .Tag("toSend", payroll.toSend)
        .Tag("SubjectToSUI", payroll.subjectToSUI)
        .Tag("SubjectToSDI", payroll.subjectToSDI)
        .Tag("SickAccrualType", payroll.sick.accrualType)
        .Tag("VacAccrualType", payroll.vacation.accrualType)
        .Tag("PayrollServiceID", payroll.payrollServiceID)
        .Tag("NumDirectDeposits", std::ssize(payroll.directDeposits))
        .Open("DirectDeposit");
    // Each deposit is a pair of its place and its account. The routing and account numbers go
    // through Secret and not Tag, which keeps them from being shown in full; a new field with such
    // a number needs the same.
    for (const auto& [place, account] : payroll.directDeposits) {
        dump.Tag("DirectDepositAccount", place)
            .Tag("DirectDepositBankName", account.bankName)
            .Secret("RoutingNumber", account.routingNumber)
            .Secret("DepositAccountNumber", account.accountNumber)
            .Tag("DirectDepositAccntType", account.accountType)
            .Tag("DirectDepositValue", MoneyText(account.amount));
    }
    // The rates of sick time and vacation are each stored in two parts. They are added before the
    // conversion, so that rounding happens once, on the sum.
    dump.Close("DirectDeposit")
        .Tag("StateLived", StateNameFromStateType(payroll.stateLived))
        .Tag("StateWorked", StateNameFromStateType(payroll.stateWorked))
        .Tag("SickHrsRate", Hours(payroll.sick.rate + payroll.sickRateRest))
        .Tag("SickAccrued", Hours(payroll.sick.accrued))
        .Tag("SickLimit", Hours(payroll.sick.limit))
        .Tag("SickUsed", Hours(payroll.sick.used))
        .Tag("VacationHrsRate", Hours(payroll.vacation.rate + payroll.vacationRateRest))
        .Tag("VacationAccrued", Hours(payroll.vacation.accrued))
        .Tag("VacationLimit", Hours(payroll.vacation.limit))
        .Tag("VacationUsed", Hours(payroll.vacation.used));
}

}  // namespace

void CName::DumpData(const char* file) {
    ElementDump dump(info.dumpTag);
    dump.Tag("Name", GetName()).Tag("RecNum", GetRecNum());
    DumpPlace(dump);
    dump.State(*this)
        .Tag("Type", GetType())
        .Tag("Firstname", GetFirst())
        .Tag("MI", GetMi())
        .Tag("LastName", GetLast())
        .Tag("Salutation", GetSalutation())
        .Tag("Initials", GetInitials())
        .Tag("CompanyName", GetCompanyName())
        .Tag("Email", GetEmail())
        .Tag("Tel1", GetTel1())
        .Tag("Tel2", GetTel2())
        .Tag("FaxNum", GetFaxNum())
        .Tag("Contact1", GetContact1())
        .Tag("Contact2", GetContact2())
        .Tag("nameOnCheck", GetNameOnCheck());
    // One variable serves both addresses, so the billing address must be dumped before
    // ParseShipToAddr fills it again. An employee gets no shipping group at all.
    AddressDetailType address;
    ParseAddr(&address);
    DumpAddress(dump, "BillingAddr", "Addr", address);
    dump.Tag("HasAttachments", GetHasAttachments());
    if (!IsEmployee()) {
        ParseShipToAddr(&address);
        DumpAddress(dump, "ShippingAddr", "ShipToAddr", address);
    }
    // The level is needed three times below, for the reference, its name and its delCount, so it
    // is fetched once.
    const CBillingRateLevel& rates = GetBillingRateLevel();
    dump.Reference("TermsRef", GetTerms())
        .Reference("ClassRef", GetClassField())
        .Reference("CustomerTypeRef", GetCustType())
        .Reference("VendorTypeRef", GetVendType())
        .Tag("EndingBal", MoneyText(GetEndingBal()))
        .Tag("firstOpenDate", GetFirstOpenDate())
        .Reference("RepRef", GetRep())
        .Tag("LastSendMethod", GetPreferredSendMethod())
        .Reference("PriceLevelRef", GetPriceLevel())
        .Reference("BillingRateLevelRef", rates, rates.GetName(), GetDelCount(rates))
        .Reference("SalesTaxCodeRef", GetSalesTaxCode())
        .Reference("TaxItemRef", GetTaxItem())
        .Secret("ResaleNum", GetResaleNum())
        .Secret("TaxID", GetTaxID())
        .Tag("Note", GetNote())
        .Tag("Is1099Vendor", GetIs1099Vendor())
        .Tag("hasNotes", GetHasNotes())
        .Tag("IsImported", GetWasImported())
        .Tag("transmitMemo", GetTransmitMemo())
        .Tag("hasUnbilledReimbursable", GetHasUnbilledReimbursable())
        .Tag("WorkCompExpirationDate", GetWorkCompExpirationDate())
        .Tag("GenLiabExpirationDate", GetGenLiabExpirationDate())
        .Tag("noteOrAccNum", GetNoteOrAccNum())
        .Tag("CreditLimit", MoneyText(GetCreditLimit()))
        .Reference("PaymentMethodRef", GetPaymentMethod());
    DumpCard(dump, *this);
    dump.Tag("jobStatus", GetJobStatus())
        .Reference("JobRef", GetJobType())
        .Tag("jobDescription", GetJobDescription())
        .Tag("jobStart", GetJobStart())
        .Tag("jobProjectedEnd", GetJobProjectedEnd())
        .Tag("jobEnd", GetJobEnd())
        .Tag("estimateTotal", MoneyText(GetEstimateTotal()));
    // ReadEmployeeData gives null for a name that is no employee and also when either the payroll
    // or the HR block is absent. Past this test the payroll block is there to be dereferenced, but
    // an employee without the HR block gets no payroll tags.
    if (const EmployeeData* employee = ReadEmployeeData()) DumpPayroll(dump, *employee->payroll);
    dump.Open("CustomField");
    // The number of fields is taken from the declared array at compile time, so the loop follows a
    // change of its size. GetCustFieldData logs an index from customFieldCount upwards, so the two
    // sizes have to agree.
    for (int index = 0; index < int{std::extent_v<decltype(NameFields::custFields)>}; ++index) {
        dump.Tag(("CustomField" + std::to_string(index)).c_str(), GetCustFieldData(index));
    }
    // AppendTo ends the chain because the tags are gathered in the dump until then; whatever is
    // added after it would not be part of this call.
    dump.Close("CustomField").AppendTo(file);
}
