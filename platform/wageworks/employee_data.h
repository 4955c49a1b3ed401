// What payroll and human resources keep of an employee. The employee's name owns these values and
// stores them with its record; elements of lists are named by their record numbers.
//
// Each of the four records begins with a block of plain data of a fixed size.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"
#include "platform/rollbook/types.h"
#include "platform/toolbench/states.h"

namespace OvEnumerations {
enum OVPYesNoUnknownType : std::int32_t { OVP_UNKNOWN = 0, OVP_YES = 1, OVP_NO = 2 };
}

namespace EmployeeResult {
inline constexpr ResultCode depositIncomplete = Result::Code(0x80041334);
inline constexpr ResultCode localTaxInvalid = Result::Code(0x80041335);
inline constexpr ResultCode federalTaxInvalid = Result::Code(0x80041336);
inline constexpr ResultCode stateTaxInvalid = Result::Code(0x80041337);
// Or with more than 100%. Only the last account can do without an amount: it takes the rest.
inline constexpr ResultCode depositWithoutAmount = Result::Code(0x80041338);
inline constexpr ResultCode routingNumberInvalid = Result::Code(0x80041339);
inline constexpr ResultCode noSuchEntry = Result::Code(0x8004133C);
inline constexpr ResultCode compensationHistoryFull = Result::Code(0x8004133E);
inline constexpr ResultCode leaveHistoryFull = Result::Code(0x8004133F);
}  // namespace EmployeeResult

template <class Record, long size>
struct WithPlainBlock {
    unsigned char* FirstChar() const {
        return reinterpret_cast<unsigned char*>(
            const_cast<Record*>(static_cast<const Record*>(this)));
    }
    static constexpr long Size() { return size; }
    // Leaves what follows the block.
    void MemClear() { std::memset(FirstChar(), 0, size); }
    void Clear() { static_cast<Record&>(*this) = Record(); }
    bool operator==(const WithPlainBlock&) const = default;
};

#pragma pack(push, 1)
// A bank account into which an employee's pay goes.
struct DirDepAcctTag {
    static constexpr std::int16_t noType = -1, checking = 1, savings = 2;

    char bankName[32] = {};
    char routingNumber[10] = {};
    char accountNumber[26] = {};
    std::int16_t accountType = noType;
    BalType amount;

    char* FirstChar() { return bankName; }
    static constexpr int MemsetSize() { return 70; }
    void Clear() { *this = {}; }
    bool operator==(const DirDepAcctTag& other) const {
        return std::memcmp(this, &other, MemsetSize()) == 0 && amount == other.amount;
    }
};
#pragma pack(pop)
static_assert(sizeof(DirDepAcctTag) == 79 &&
              offsetof(DirDepAcctTag, amount) == DirDepAcctTag::MemsetSize());

// Earnings with their rate, or an addition, a deduction or a contribution.
struct CEmpPayItem {
    std::int32_t payItem = 0;
    BalType amount;
    BalType limit;

    void Reset() { *this = {}; }
    bool operator==(const CEmpPayItem&) const = default;
};

// A local tax.
struct CEmpLocalPayItem {
    std::int32_t payItem = 0;
    char misc[3][56] = {};
    char w2Name[32] = {};
    std::int16_t locality = 0;
    std::uint8_t flags = 0;
    std::int32_t taxVersion = 0;

    void Reset() { *this = {}; }
    bool operator==(const CEmpLocalPayItem&) const = default;
};

// Sick time or vacation. Times are in minutes.
struct PaidTimeOff {
    std::int32_t accrualType = 0;
    std::int32_t rate = 0;  // what is earned each time
    std::int32_t accrued = 0;
    std::int32_t limit = 0;
    std::int32_t used = 0;
    std::int32_t clearsEachYear = 0;

    bool operator==(const PaidTimeOff&) const = default;
};

struct EmpType : WithPlainBlock<EmpType, 338> {
    enum TimeCardState : std::uint8_t { timeCardsUnknown = 0, usesTimeCards = 1, noTimeCards = 2 };
    static constexpr int mostPayItems = 100, mostLocalItems = 12, mostDirectDeposits = 2;

    explicit EmpType(FeatureType = featurePlain) {}
    bool operator==(const EmpType&) const = default;
    // Gives the step each member that names an element, with that element's list. A payroll item
    // that is none afterwards loses its entry.
    void ForEachReference(
        const std::function<void(OvEnumerations::EdListTypeType list, std::int32_t& recNum)>& step);

    std::int32_t payPeriod = 0;
    std::int32_t employeeType = 0;
    std::int32_t gender = 0;
    DateType32 hireDate;
    DateType32 releaseDate;
    DateType32 lastCheckDate;
    std::int32_t lastCheckMaster = 0;
    OvEnumerations::StateType stateLived{};
    OvEnumerations::StateType stateWorked{};
    PaidTimeOff sick;
    PaidTimeOff vacation;
    std::int32_t stateTaxVersion = 0;
    std::int16_t fedFilingStatus = 0;
    std::int16_t fedAllowances = 0;
    std::int16_t stateFilingStatus = 0;
    std::int16_t stateAllowances = 0;
    std::int16_t payrollServiceID = 0;
    char stateMisc[3][56] = {};
    std::uint8_t isDeceased = 0;
    std::uint8_t timeCardEmployee = 0;
    TimeCardState timeCardState = timeCardsUnknown;
    std::uint8_t hasPensionPlan = 0;
    std::uint8_t subjectToFWH = 0;
    std::uint8_t subjectToSSEC = 0;
    std::uint8_t subjectToMCARE = 0;
    std::uint8_t subjectToFUTA = 0;
    std::uint8_t subjectToAEIC = 0;
    std::uint8_t subjectToSUI = 0;
    std::uint8_t subjectToSDI = 0;
    std::uint8_t toSend = 0;
    std::uint8_t useDirDep = 0;
    // What the rates have beyond whole minutes: it counts when they are for each hour.
    double sickRateRest = 0, vacationRateRest = 0;
    char reserved[42] = {};

    BalType salary;
    BalType fedExtra;
    BalType stateExtra;
    // What the employee has declared for the federal withholding, by the year.
    BalType fedDeductions, fedOtherIncome, fedDependents;
    std::int32_t sickAccruedThisYear = 0, sickMaxCarryOver = 0;  // in minutes
    std::int32_t empClass = 0;
    std::int32_t workersCompCode = 0;
    std::int32_t paySchedule = 0;
    std::vector<CEmpPayItem> customItems;
    std::vector<CEmpPayItem> earnings;
    std::vector<CEmpLocalPayItem> localItems;
    // By their place, from 0 on.
    std::map<int, DirDepAcctTag> directDeposits;
};
// The application reads the block at fixed places: a new member takes reserved ones.
static_assert(offsetof(EmpType, useDirDep) == 278 && offsetof(EmpType, salary) == EmpType::Size());

struct HREmpType : WithPlainBlock<HREmpType, 612> {
    using YesNo = OvEnumerations::OVPYesNoUnknownType;

    explicit HREmpType(FeatureType = featurePlain) {}
    bool operator==(const HREmpType&) const = default;

    DateType32 originalHireDate;
    DateType32 lastDateWorked;
    DateType32 lastDateOnBenefits;
    DateType32 adjustedServiceDate;
    DateType32 workAuthExpirationDate;
    DateType32 compEffectiveDate;
    char emergencyNames[2][42] = {};
    char emergencyPhones[2][22] = {};
    char terminationReason[32] = {};
    char terminationType[32] = {};
    char jobTitle[42] = {};
    char jobDescription[140] = {};
    char department[32] = {};
    char disabilityDescription[42] = {};
    char severanceNote[42] = {};
    char ethnicity[38] = {};
    YesNo recommendRehire{};
    YesNo protestUnemployment{};
    YesNo severancePaid{};
    YesNo keyEmployee{};
    YesNo citizen{};
    YesNo disabled{};
    YesNo veteran{};
    YesNo i9OnFile{};
    std::int32_t fullOrPartTime = 0;
    std::int32_t militaryStatus = 0;
    std::int32_t emergencyRelations[2] = {};
    std::int32_t maritalStatus = 0;
    YesNo exempt{};
    YesNo seasonal{};

    std::int32_t supervisor = 0;
    BalType targetBonus;
};
static_assert(offsetof(HREmpType, supervisor) == HREmpType::Size());

// The identifiers of the entries of a history begin here.
inline constexpr std::int32_t firstHistoryID = 100'000;

// What an employee earned under one payroll item for a time.
struct HRHistCompType : WithPlainBlock<HRHistCompType, 52> {
    static constexpr int most = 300;
    static constexpr ResultCode full = EmployeeResult::compensationHistoryFull;

    DateType32 effectiveDate;
    DateType32 endDate;
    char jobTitle[42] = {};
    char reserved[2] = {};

    std::int32_t id = 0;
    std::int32_t payItem = 0;
    BalType amount;

    bool operator==(const HRHistCompType&) const = default;
};
static_assert(offsetof(HRHistCompType, id) == HRHistCompType::Size());

struct HRHistLeaveType : WithPlainBlock<HRHistLeaveType, 104> {
    static constexpr int most = 50;
    static constexpr ResultCode full = EmployeeResult::leaveHistoryFull;

    DateType32 startDate;
    DateType32 expectedReturnDate;
    DateType32 returnDate;
    // The latest leave has the greatest.
    char orderingKey[19] = {};
    char reason[32] = {};
    char type[32] = {};
    char reserved[5] = {};
    OvEnumerations::OVPYesNoUnknownType paid{};

    std::int32_t id = 0;

    void CopyHRHistLeaveData(const HRHistLeaveType& from) { *this = from; }
    bool operator==(const HRHistLeaveType&) const = default;
};
static_assert(offsetof(HRHistLeaveType, id) == HRHistLeaveType::Size());

// Only an employee has the two blocks.
struct EmployeeData {
    std::optional<EmpType> payroll;
    std::optional<HREmpType> hr;
    std::vector<HRHistCompType> histComp;
    std::vector<HRHistLeaveType> histLeave;

    bool operator==(const EmployeeData&) const = default;
};

// -1 when the history has no entry with that identifier.
template <class Entry>
long FindInHistory(const std::vector<Entry>& history, long id) {
    for (long index = 0; id >= firstHistoryID && index < std::ssize(history); ++index) {
        if (history[index].id == id) return index;
    }
    return -1;
}

// Null for an empty history. Of two with the same key it is the later entry.
const HRHistLeaveType* FindLatestLeave(const std::vector<HRHistLeaveType>& history);

// Puts into the history that the employee earns from today on what the pay data say.
void NoteEarnings(EmployeeData& data);

// Where it is known whether the employee uses time cards, the flag that forms show follows it.
void InitEmpDataAfterRead(EmpType* payroll);
