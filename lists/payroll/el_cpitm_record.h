// The record of a payroll item, and its row in the list cache.
#pragma once

#include <optional>
#include <vector>

#include "lists/payroll/made_in_transaction.h"
#include "lists/payroll/pay_item_types.h"
#include "lists/payroll/payee_edit.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list.h"
#include "platform/toolbench/states.h"
#include "platform/wagetools/payment_schedule.h"

enum LimitType : std::int32_t {
    limitNotSet = 0,
    limitAnnual = 1,
    limitMonthly = 2,
    limitNonAnnual = 3,
};

// The locality of a local tax that the tax tables don't know.
inline constexpr std::int16_t userDefinedLocality = 177;
// A rate or a multiplier that nobody has entered.
inline constexpr BalType noMultiplier{BalType::blank | BalType::neverSet | BalType::quantity, {}};

// An amount or a limit that doesn't apply, or that the tax tables are to give.
inline constexpr BalType noPayAmount{BalType::blank | BalType::neverSet, {}};
// With the sign that it has in the records.
BalType SignedFor(bool paidByEmployee, const BalType& amount);

// A rate that held until the date. An entry without a date is empty.
struct RateChangeTag {
    BalType rate;
    DateType32 sunsetDate;
};

// The members called `kept...` belong to other parts of the payroll: they are only stored.
struct PayItemFields {
    static constexpr int mostOldRates = 4;

    char name[32] = {};
    PayItemTypeType type = PAYITEM_SALARY;
    OvEnumerations::StateType state{};
    std::int16_t locality = 0;  // the tax law of a local tax
    std::uint16_t keptShort = 0;
    char stateID[21] = {};  // by which the agency knows the company
    W2TrackingTypeType w2Tracking = W2_NONE;
    bool adjustGross = false;
    bool futaCredit = false;
    OvEnumerations::SpecialPayItemType special{};
    bool isEmployeeRec = false;
    bool keptFlag = false;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    bool allocateCost = false;
    std::uint16_t payrollServiceID = 0;
    bool toSend = false;
    bool keptServiceFlag = false;
    // The day for which rate and limit were taken from the tax tables. Not stored.
    bool isRateSetUp = false;
    DateType32 rateSetUpDate;
    std::int16_t delCount = 0;
    std::int32_t transactionCount = 0;
    std::int32_t timeStamp = 0;
    char depositFrequency[41] = {};
    std::int32_t modTimeStamp = 0;
    std::int32_t keptNumber = 0;
    char keptTexts[2][21] = {};
    char keptLongText[51] = {};
    QtyHrsWorked quantityIsHrs = quantityIsNoHours;
    bool hadNonAnnualLimit = false;  // what older files have in place of the limit type
    LimitType limitType = limitNotSet;
    LiabilityPayment::PaymentScheduleType paymentSchedule{};
    std::int32_t paymentScheduleNum = 0;
    DateType32 paymentScheduleDate;
    std::int32_t detailType = 0;
    bool basedOnQuantity = false;

    // What the employee pays is negative.
    BalType defaultAmount;
    BalType limit;
    RateChangeTag oldRates[mostOldRates];  // the newest first
    BalType keptAmounts[2];
    BalType overtimeMultiplier = noMultiplier;
    BalType balance;

    // Record numbers in other lists.
    std::int32_t expenseAccount = 0;
    std::int32_t liabilityAccount = 0;
    std::int32_t taxAuthority = 0;
    std::int32_t paymentTemplate = 0;
};

// A tax, itself a payroll item, whose wages the item raises or lowers.
struct AffectedTax {
    std::int32_t tax = 0;
    bool operator==(const AffectedTax&) const = default;
};

// What is known of an item's edit. Not stored.
struct PayItemEdit {
    PayeeEdit payee;
    MadeInTransaction paymentTemplate, expenseAccount, liabilityAccount;
    // Entered since the last save, and so kept when the item becomes another kind.
    bool hasTracking = false, hasQuantity = false;
    bool operator==(const PayItemEdit&) const = default;
};

// All that decides the law of a tax. What else an item has means nothing for its type.
struct PayItemKind {
    PayItemTypeType type;
    OvEnumerations::SpecialPayItemType special;
    OvEnumerations::StateType state;
    bool isPaidByEmployee;
    std::int16_t locality;
    bool operator==(const PayItemKind&) const = default;
};

struct PayItemType : PayItemFields {
    using Plain = PayItemFields;

    PayItemKind GetKind() const;
    Payee GetPayee() const;
    void SetPayee(const Payee& payee);
    // One that its type needs.
    bool LacksAccount() const;

    PayItemType() = default;
    explicit PayItemType(FeatureType) {}
    bool operator==(const PayItemType& other) const;
    void Clear() { *this = PayItemType(); }
    const char* FirstChar() const { return reinterpret_cast<const char*>(this); }
    // Just behind the members that are neither amounts nor references.
    const char* LastChar() const { return reinterpret_cast<const char*>(&basedOnQuantity + 1); }

    // Makes the record what its type demands; see CCPayItem::FixDiskRecord.
    void Normalize(bool isNew, bool reset, bool force, bool noRateSetUp);
    // Takes rate and limit from the tax tables where they have them, and gives both their sign.
    void SetupRateAndLimit(DateType32 date);
    void InitAfterRead();
    // None without a template that has its own.
    std::optional<Payee> FindPayeeOfTemplate() const;

    std::vector<AffectedTax> affectedTaxes;
    PayItemEdit edit;
};

struct PayItemRow {
    EdListItemHdrTag header;
    char name[32];
    PayItemTypeType type;
    std::int32_t expenseAccount;
    std::int32_t liabilityAccount;
    OvEnumerations::StateType state;
    std::int16_t locality;
    std::int32_t paymentTemplate;
    W2TrackingTypeType w2Tracking;
    BalType balance;
    std::uint16_t payrollServiceID;
    QtyHrsWorked quantityIsHrs;
    std::uint32_t adjustGross : 1, : 10, isOnService : 1, isOnServiceKnown : 1, basedOnQuantity : 1,
        futaCredit : 1, : 1, special : 8, isEmployeeRec : 1, : 4, allocateCost : 1, toSend : 1;
    BalType overtimeMultiplier;
    LiabilityPayment::PaymentScheduleType paymentSchedule;
    std::int32_t paymentScheduleNum;
    DateType32 paymentScheduleDate;
};
static_assert(sizeof(PayItemRow) == 136);
