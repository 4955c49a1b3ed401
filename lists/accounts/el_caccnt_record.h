// The data of an account: its record, as the company file holds it, and its row in the list cache.
// The elements that the record embeds follow the element class, in el_caccnt.h.
#pragma once

#include <cstddef>
#include <cstdint>

#include "frame/record_operations.h"
#include "platform/bankwire/online_accounts.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/entrymill/account_types.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/register_color.h"

namespace OvEnumerations {

// The accounts that play a fixed role for the rest of the application.
enum SpecialAccountTypeType : std::int32_t {
    SPECIAL_NONE = 0,
    SPECIAL_OPENING_BALANCES = 1,
    SPECIAL_RECEIVABLE = 2,
    SPECIAL_PAYABLE = 3,
    SPECIAL_SALES_TAX = 4,
    SPECIAL_UNDEPOSITED = 5,
    SPECIAL_OPENING_INCOME = 6,
    SPECIAL_OPENING_EXPENSE = 7,
    SPECIAL_RETAINED_EARNINGS = 8,
    SPECIAL_PURCHASE_ORDERS = 10,
    SPECIAL_PAYROLL_LIABILITIES = 11,
    SPECIAL_PAYROLL_EXPENSES = 12,
    SPECIAL_ESTIMATES = 14,
    SPECIAL_INVENTORY = 15,
    SPECIAL_COST_OF_GOODS_SOLD = 16,
    SPECIAL_DIRECT_DEPOSITS = 18,
    SPECIAL_SALES_ORDERS = 20,
    SPECIAL_INVENTORY_OFFSET = 25,
};
enum SpecialActionType : std::int32_t { specialCreate = 0, specialFind = 1 };

}  // namespace OvEnumerations

using OvEnumerations::AccntTypeType;
using OvEnumerations::SpecialAccountTypeType;

enum PayrollEFPBankAccountType : std::uint32_t {};

// An opening balance that was never entered, which differs from one of 0.
inline constexpr BalType neverEntered{BalType::blank | BalType::neverSet, {}};

// The fields of an account's record that are no elements. The first 715 bytes are its plain part,
// which ends with what the online-banking library knows of the account.
struct AccntFields {
    AccntTypeType type = OvEnumerations::ACCNT_BANK;
    std::uint16_t reservedType = 0;
    char name[32] = {};
    char number[8] = {};
    char desc[201] = {};
    char bankNum[26] = {};
    std::uint8_t isReimb = 0;
    std::uint32_t reserved = 0;
    std::int16_t taxLineID = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    DateType32 balDate;
    std::uint8_t isSub = 0;
    std::uint8_t reserved285 = 0;
    GlueColorTag color = AccntTypeGetColor(OvEnumerations::ACCNT_BANK);
    std::uint8_t checkToSend = 0;
    char ccMemo[100] = {};
    std::uint8_t reserved393 = 0;
    DateType32 serviceChargeDate;
    std::uint16_t reserved398 = 0;
    float serviceChargeExchRate = 1;
    DateType32 interestDate;
    float interestExchRate = 1;
    DateType32 reconStmtDate;
    float adjustmentExchRate = 1;
    char lastHandDoc[21] = "0";
    char lastPrintDoc[21] = "0";
    DateType32 lastStmtDate;
    DateType32 lastMatchedTx;
    std::int8_t special = 0;
    std::uint8_t reserved471 = 0;
    std::int16_t subLevel = 0;
    char workPaperRef[33] = {};
    char routingNumber[10] = {};
    std::uint8_t reserved517[3] = {};
    PayrollEFPBankAccountType payrollEFPBankAccountType{};
    std::int16_t delCount = 0;
    std::uint8_t deleted = 0;
    std::uint8_t reserved527 = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::uint8_t onlineEnabled = 0;
    std::uint8_t showOnlineTab = 0;
    std::uint8_t reserved538[2] = {};
    std::uint16_t onlineCode = 0;
    char onlineText[20] = {};
    std::uint8_t onlineInfoRead = 0;
    std::uint8_t reserved563 = 0;
    std::uint32_t onlineBankID = 0;
    char onlineBankName[65] = {};
    char onlineRoutingNum[10] = {};
    char onlineAccntNum[33] = {};
    OVBAccountType onlineAccntType = onlineBank;
    char onlineSSN[33] = {};
    std::uint8_t onlineBanking = 0;
    std::uint8_t onlineBillPmt = 0;

    BalType balance = neverEntered;
    BalType endingBal;
    BalType serviceChargeAmount;
    BalType interestAmount;
    BalType reconStmtAmount = neverEntered;
    std::int32_t transactionCount = 0;
    std::uint8_t variableFieldsUpdated = 0;
    std::uint8_t internalFieldsUpdated = 0;
    BalType endingBalHome = neverEntered;
    std::uint8_t hasAttachments = 0;
};
static_assert(offsetof(AccntFields, desc) == 44 && offsetof(AccntFields, taxLineID) == 276 &&
              offsetof(AccntFields, color) == 286 && offsetof(AccntFields, lastHandDoc) == 420 &&
              offsetof(AccntFields, subLevel) == 472 && offsetof(AccntFields, timeStamp) == 528 &&
              offsetof(AccntFields, onlineInfoRead) == 562 &&
              offsetof(AccntFields, onlineSSN) == 680 && offsetof(AccntFields, balance) == 715 &&
              offsetof(AccntFields, transactionCount) == 760);

struct AccntRow {
    EdListItemHdrTag header;
    RowText<8> number;
    RowText<32> name;
    BalType endingBal;
    std::uint8_t reserved57;
    GlueColorTag color;
    std::int32_t reimbAccnt;
    std::int32_t classField;
    RowText<201> desc;
    RowText<26> bankNum;
    RowText<21> lastHandDoc;
    std::int16_t taxLineID;
    std::int16_t reserved98;
    std::int32_t currency;
    BalType endingBalHome;
    std::uint8_t hasAttachments;
    std::int16_t reserved114;
    std::int32_t dbModified;
    std::int32_t reserved120;
    std::uint32_t type : 5;
    std::uint32_t special : 5;
    std::uint32_t isReimb : 1;
    std::uint32_t onlineEnabled : 1;
    std::uint32_t checkToSend : 1;
};
static_assert(sizeof(AccntRow) == 128 && offsetof(AccntRow, currency) == 100);

struct AccntType;
template <>
struct PlainPart<AccntType> {
    using Type = AccntFields;
};
