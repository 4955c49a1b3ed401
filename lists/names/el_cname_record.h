// The data of a name: its record, as the company file holds it, and its row in the list cache. The
// record as a whole, which embeds the parent, follows the element class in el_cname.h.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "frame/record_operations.h"
#include "lists/names/vendor_direct_deposit.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/address_parser.h"

namespace OvEnumerations {

enum NameTypeType : std::int32_t {
    NAME_CUSTOMER = 0,  // or a job
    NAME_VENDOR = 1,
    NAME_EMPLOYEE = 2,
    NAME_OTHER = 3,
    NAME_NONE = 255,
};

// How often tax is reported to an agency. The numbers from one period up to the next say in which
// months it ends.
enum ReportingPeriodType : std::int32_t {
    REPORTING_MONTHLY = 0,
    REPORTING_QUARTERLY = 1,
    REPORTING_ANNUAL = 15,
    REPORTING_BIMONTHLY = 16,
    REPORTING_BIANNUAL = 23,
};

// How a customer may pay invoices online.
enum ECustomerKwy : std::int32_t {
    KWY_COMPANY_DEFAULT = 0,
    KWY_BANK = 1,
    KWY_OFF = 2,
    KWY_BANK_OR_CARD = 3,
    KWY_CARD = 4,
};
enum EInvoicePaymentPrefOption : std::int32_t {};

enum EPreferredSendMethod : std::int32_t { SEND_EMAIL = 0, SEND_NONE = 2, SEND_MAIL = 3 };

}  // namespace OvEnumerations

// How a form was last sent to a customer.
enum HVKSendMethod : std::int32_t {
    sentByEmail = 0,
    sentByWebMail = 2,
    notSent = 3,
    sentByMail = 4,
};

// Each of the contact rows shows one of the labels, from 1 on, and the value kept for that label.
// These labels stand for a field of their own as well.
enum ContactLabel : std::int32_t {
    contactPhone = 1,
    contactMobile = 4,
    contactFax = 5,
    contactAltPhone = 6,
    contactEmail = 9,
    contactCCEmail = 10,
};
inline constexpr int contactLabelCount = 24, contactRowCount = 8;
constexpr bool IsContactLabel(int label) { return label >= 1 && label <= contactLabelCount; }

// The accounts with which a vendor's bills begin; 0 for none.
struct PrefillAccounts {
    static constexpr int count = 3;
    using Numbers = std::array<int, count>;

    Numbers accounts = {};
    Numbers written = {};  // as the file had them last
    bool isChanged = false;

    bool operator==(const PrefillAccounts&) const = default;
    // Accounts that were only read are no change of the record.
    void TakeOver(const PrefillAccounts&, const PrefillAccounts& newest) {
        if (!isChanged) *this = newest;
    }
};

struct NameFields {
    static constexpr std::int16_t noConsentSource = -1;

    char name[42] = {};
    char first[26] = {};
    char mi[6] = {};
    char last[26] = {};
    AddressBlock addr = {};
    // Only an employee's address is kept in parts; that of others is parsed.
    char city[32] = {};
    char state[22] = {};
    char zip[14] = {};
    char country[32] = {};
    char tel1[22] = {};
    char tel2[22] = {};
    char initials[4] = {};
    char faxNum[22] = {};
    char cellularNum[22] = {};
    char pagerNum[22] = {};
    char pagerPIN[11] = {};
    char contact1[42] = {};
    char contact2[42] = {};
    char taxID[16] = {};
    char resaleNum[16] = {};
    char note[73] = {};
    char nameOnCheck[42] = {};
    char noteOrAccNum[100] = {};
    char email[1024] = {};
    char ccEmail[1024] = {};
    DateType32 dob;

    std::uint8_t isTaxAgency = 0;
    std::uint8_t trackTaxOnSales = 0;
    std::uint8_t trackTaxOnPurchases = 0;
    std::uint8_t isTaxOnTax = 0;
    std::int16_t taxCountry = 0;
    std::int16_t taxReturnForm = 0;
    char taxAgencyNumber[21] = {};
    OvEnumerations::ReportingPeriodType reportingPeriod = OvEnumerations::REPORTING_QUARTERLY;
    OvEnumerations::ReportingPeriodType reportingPeriodEnds = OvEnumerations::REPORTING_QUARTERLY;

    char jobDescription[100] = {};
    std::int16_t jobStatus = 0;
    DateType32 jobStart;
    DateType32 jobProjectedEnd;
    DateType32 jobEnd;
    BalType creditLimit = noAmount;
    // What the name owes or is owed, in its own currency.
    BalType endingBal;
    BalType estimateTotal;
    std::int32_t jobValue = 0;
    char salutation[16] = {};
    char companyName[42] = {};
    char custFields[30][31] = {};

    OvEnumerations::NameTypeType type = OvEnumerations::NAME_CUSTOMER;
    std::int16_t subLevel = 0;
    std::uint8_t deleted = 0;
    std::uint8_t is1099Vendor = 0;
    std::uint8_t hasNotes = 0;
    std::uint8_t hidden = 0;
    std::uint8_t transmitMemo = 0;
    std::uint8_t hasUnbilledReimbursable = 0;
    std::uint8_t wasImported = 0;
    std::uint8_t toBeDeleted = 0;
    DateType32 firstOpenDate;
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    DateType32 workCompExpirationDate;
    DateType32 genLiabExpirationDate;
    DateType32 nonEmployeePayPeriodEndDate;
    BalType endingAltBal;
    BalType endingBalHome;
    DateType32 balDate;

    // Record numbers in other lists.
    std::int32_t customerType = 0;
    std::int32_t dummyRep = 0;
    std::int32_t taxItem = 0;
    std::int32_t terms = 0;
    std::int32_t nameClass = 0;
    std::int32_t jobType = 0;
    std::int32_t vendorType = 0;
    std::int32_t salesRep = 0;
    std::int32_t paymentMethod = 0;
    std::int32_t priceLevel = 0;
    std::int32_t billingRateLevel = 0;
    std::int32_t currency = 0;
    std::int32_t salesTaxCode = 0;
    std::int32_t taxOnSalesAccount = 0;
    std::int32_t taxOnPurchasesAccount = 0;

    HVKSendMethod lastSendMethod = notSent;
    std::int32_t transactionCount = 0;
    // What was changed since the record was read: any field of the user's, the contact rows and
    // card data, the two contacts, the internal fields.
    std::uint8_t variableFieldsUpdated = 0;
    std::uint8_t variableDataChanged = 0;
    std::uint8_t contact1Changed = 0;
    std::uint8_t contact2Changed = 0;
    std::uint8_t internalFieldsUpdated = 0;
    // How many things bind a job to the customer at its top.
    std::int32_t rootDependencyCount = 0;
    std::int32_t parentRootRecNum = 0;
    char listIdent[65] = {};
    char externalIdent[65] = {};
    VendorDirectDepositAccount directDeposit;
    // The id of a ship-to row.
    char defaultShipToId[18] = {};
    std::int16_t cardConsentSource = noConsentSource;
    std::uint8_t cardConsent = 0;
    std::uint8_t hasAttachments = 0;
    OvEnumerations::ECustomerKwy kwySettings = OvEnumerations::KWY_COMPANY_DEFAULT;
    std::int32_t kwyOption = 0;
    // By label less one, and by row.
    char contactValues[contactLabelCount][254] = {};
    std::int32_t contactLabels[contactRowCount] = {1, 2, 4, 5, 9, 10, 13, 21};
    char userTitle[42] = {};
};

// The application's libraries read rows at fixed places. The values that are just called a
// vendor's have a meaning only for those that load the cache in bulk.
struct NameListTag {
    EdListItemHdrTag header;
    std::uint32_t type : 3;
    std::uint32_t : 2;
    std::uint32_t hasNotes : 1;
    std::uint32_t jobStatus : 4;
    std::uint32_t : 1;
    std::uint32_t transmitMemo : 1;
    RowText<42> name;
    BalType endingBal;
    BalType estimateTotal;
    DateType32 lastDateWorked;
    RowText<16> taxID;
    std::int32_t customerType;
    std::int32_t vendorType;
    std::int32_t jobType;
    RowText<100> noteOrAccNum;
    std::int32_t salesTaxCode;
    std::int32_t taxItem;
    std::int32_t salesRep;
    std::int32_t terms;
    std::int32_t nameClass;
    BalType creditLimit;
    std::uint8_t wasImported;
    std::uint8_t is1099Vendor;
    RowText<16> resaleNum;
    RowText<42> nameOnCheck;
    RowText<100> jobDescription;
    DateType32 jobStart;
    DateType32 jobProjectedEnd;
    DateType32 jobEnd;
    std::int32_t paymentMethod;
    std::int32_t priceLevel;
    std::int32_t billingRateLevel;
    RowText<42> addr[addressLines];
    RowText<22> cellularNum;
    RowText<42> companyName;
    RowText<42> contact1;
    RowText<42> contact2;
    RowText<1024> email;
    RowText<1024> ccEmail;
    RowText<22> faxNum;
    RowText<26> first;
    RowText<26> last;
    RowText<6> mi;
    RowText<22> pagerNum;
    RowText<16> salutation;
    RowText<22> tel1;
    RowText<22> tel2;
    DateType32 releaseDate;
    DateType32 nonEmployeePayPeriodEndDate;
    std::uint8_t hasUnbilledReimbursable;
    std::uint8_t isTaxAgency;
    std::uint8_t trackTaxOnSales;
    std::uint8_t trackTaxOnPurchases;
    std::uint8_t isTaxOnTax;
    std::int16_t taxCountry;
    std::int16_t taxReturnForm;
    RowText<21> taxAgencyNumber;
    OvEnumerations::ReportingPeriodType reportingPeriod;
    OvEnumerations::ReportingPeriodType reportingPeriodEnds;
    std::int32_t taxOnSalesAccount;
    std::int32_t taxOnPurchasesAccount;
    const char* vendorText;
    std::uint8_t vendorFlag1;
    std::uint8_t vendorFlag3;
    char reserved394[30];
    std::uint8_t vendorFlag2;
    std::int32_t attributeRecNum;
    DateType32 hireDate;
    std::int32_t payPeriod;
    std::int16_t payrollServiceID;
    DateType32 workCompExpirationDate;
    DateType32 genLiabExpirationDate;
    std::int32_t dbModified;
    std::int32_t currency;
    BalType endingBalHome;
    RowText<65> externalIdent;
    std::uint8_t hasAttachments;
    OvEnumerations::ECustomerKwy kwySettings;
    std::int32_t kwyOption;
    std::int32_t contactLabels[contactRowCount];
    RowText<254> contactValues[contactLabelCount];
    RowText<42> userTitle;
    char reserved728[8];
    std::int16_t vendorValue;
    char reserved738[6];
    void* dictionaryCache;  // new members go before it
};
// What the dictionary keeps for an element hangs on the last member (CElComponent).
static_assert(offsetof(NameListTag, dictionaryCache) == sizeof(NameListTag) - sizeof(void*));
static_assert(sizeof(NameListTag) == 752 && offsetof(NameListTag, name) == 40 &&
              offsetof(NameListTag, taxID) == 72 && offsetof(NameListTag, creditLimit) == 124 &&
              offsetof(NameListTag, addr) == 184 && offsetof(NameListTag, taxCountry) == 350 &&
              offsetof(NameListTag, workCompExpirationDate) == 442 &&
              offsetof(NameListTag, currency) == 456 && offsetof(NameListTag, kwySettings) == 484 &&
              offsetof(NameListTag, contactValues) == 528 &&
              offsetof(NameListTag, userTitle) == 720);
static_assert(offsetof(NameListTag, lastDateWorked) == 66 &&
              offsetof(NameListTag, releaseDate) == 336 &&
              offsetof(NameListTag, vendorText) == 384 &&
              offsetof(NameListTag, vendorFlag2) == 424 && offsetof(NameListTag, hireDate) == 432 &&
              offsetof(NameListTag, vendorValue) == 736);

struct NameType;
template <>
struct PlainPart<NameType> {
    using Type = NameFields;
};
using RefCountedNameType = RefCountedRecord<NameType>;
