// The list side of payroll items: the filters of reports, the dictionary's texts, and what the list
// does when the library starts.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/dictionary.h"

class CCPayItem;
struct ListMessage;

namespace OvEnumerations {
// A filter's value is a criterion plus firstPayItemCrit, or a record number plus
// firstPayItemRecord.
enum PayItemCritTypeType : std::int32_t {
    PAYCRIT_COMPANY_ITEMS = 0,
    PAYCRIT_EMPLOYEE_ITEMS = 1,
    PAYCRIT_FEDERAL_TAXES = 2,
    PAYCRIT_STATE_TAXES = 3,
    PAYCRIT_OTHER_TAXES = 4,
    PAYCRIT_WITHHELD_TAXES = 5,
    PAYCRIT_NET_PAY = 6,
    PAYCRIT_ADJUSTED_GROSS = 7,
    PAYCRIT_GROSS_PAY = 8,
    PAYCRIT_TAXABLE_ADDITIONS = 9,
    PAYCRIT_TAXABLE_DEDUCTIONS = 10,
    PAYCRIT_OTHER_ADDITIONS = 11,
    PAYCRIT_OTHER_DEDUCTIONS = 12,
    PAYCRIT_SALARIES = 13,
    PAYCRIT_HOURLY_WAGES = 14,
    PAYCRIT_COMMISSIONS = 15,
    PAYCRIT_CONTRIBUTIONS = 18,
    PAYCRIT_EMPLOYEE_FEDERAL = 19,
    PAYCRIT_EMPLOYEE_WITHHOLDING = 20,
    PAYCRIT_EMPLOYEE_DISABILITY = 21,
    PAYCRIT_EMPLOYEE_UNEMPLOYMENT = 22,
    PAYCRIT_COMPANY_FEDERAL = 23,
    PAYCRIT_COMPANY_WITHHOLDING = 24,
    PAYCRIT_COMPANY_DISABILITY = 25,
    PAYCRIT_COMPANY_UNEMPLOYMENT = 26,
    PAYCRIT_EMPLOYEE_OTHER_TAXES = 27,
    PAYCRIT_COMPANY_OTHER_TAXES = 28,
    PAYCRIT_DIRECT_DEPOSIT = 29,
    PAYCRIT_ALL_BUT_DIRECT_DEPOSIT = 30,
    PAYCRIT_BONUSES = 31,
    PAYCRIT_COMPENSATION = 33,
};
}  // namespace OvEnumerations
inline constexpr int firstPayItemCrit = 4, firstPayItemRecord = 38;

bool OVPPayItemInCrit(const CCPayItem& item, OvEnumerations::PayItemCritTypeType criterion);
// Answers ELMSG_AND_CRITERIA and ELMSG_FILL_CRITERIA_BITS.
std::int64_t AnswerPayItemCriteria(const ListMessage& call);

class ElPayItemComponent final : public CElComponent {
  public:
    static constexpr short dictionary = 20, componentType = 2, fieldCount = 40;
    ElPayItemComponent();

    bool InitEntries() override;
    std::unique_ptr<PickListTag> GetPickList(short field) override;
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override;

  private:
    static void AppendAmount(const BalType& amount, long flags, DictDefFormatType format,
                             Bucket* bucket);
    // An entry of the library's own labels, for as long as the component lives.
    DictLabel Label(int entry);
    std::map<int, std::string> m_labels;
};

// Empty for what has no name.
std::string GetLocalityName(short locality);
std::string GetLimitTypeName(short limitType);
// Null without tax tables.
std::unique_ptr<PickListTag> BuildLocalityPickList(bool onlyWithoutItem);

// Runs a part of the guided set-up after the current operation. Make it with `new`.
class DelayedStartEasyPayrollItemSetup : public AppMsg {
  public:
    explicit DelayedStartEasyPayrollItemSetup(std::string flow) : m_flow(std::move(flow)) {}
    void ProcessMsg() override;

  private:
    std::string m_flow;
};

void StartPayItems();
void ShutDownPayItems();
