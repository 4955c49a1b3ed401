// The results by which the rules of accounts refuse a change.
#pragma once

#include <cstdint>

#include "platform/rollbook/element.h"

namespace AccntResult {
// Names the codes with which changes to accounts are refused, so that the rule that refuses and
// the code that words the refusal agree on a value. A rule such as CanMerge or ValidateIsHidden
// hands one back, and CAccnt::GetErrorStringForResult finds its text by a case of its switch or a
// row of its table. The values stand in rising order and must differ, since two equal ones
// couldn't both be cases of one switch or be told apart in a table. They are constexpr because
// case labels have to be constants.
inline constexpr ResultCode Code(std::uint32_t code) { return static_cast<ResultCode>(code); }
inline constexpr ResultCode dateIsClosed = Code(0x80040507);
inline constexpr ResultCode noOpeningBalanceAccount = Code(0x80040807);
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
inline constexpr ResultCode mergeNotAsked = Code(0x8004080E);
inline constexpr ResultCode specialIsSub = Code(0x80040810);
// Shares its text, entry 172, with typeOfParent, but sends the user to the name field.
inline constexpr ResultCode parentOfOtherType = Code(0x80040825);
inline constexpr ResultCode nameOfOtherType = Code(0x80040826);
inline constexpr ResultCode usedTypeNeedsSingleUser = Code(0x80040832);
// 0x80040838, in the gap before this value, is taken: the table of texts has a row for it.
inline constexpr ResultCode moveRefused = Code(0x80040843);
inline constexpr ResultCode nameInOtherCurrency = Code(0x80040844);
// ValidateIsHidden gives this only when the account is to be hidden; making a shared account
// visible again isn't refused with it.
inline constexpr ResultCode sharedAccountHidden = Code(0x8004085B);
inline constexpr ResultCode sharedAccountMerged = Code(0x8004085C);
inline constexpr ResultCode sharedAccountIsSub = Code(0x8004085D);
inline constexpr ResultCode prepaymentAccountMerged = Code(0x8004085E);
inline constexpr ResultCode numberMissing = Code(0x80040980);
inline constexpr ResultCode typeOfSpecial = Code(0x80040981);
inline constexpr ResultCode reimbMissing = Code(0x80040982);
// CanMerge answers with this too, when both accounts receive reimbursements.
inline constexpr ResultCode reimbShared = Code(0x80040983);
inline constexpr ResultCode undepositedMerged = Code(0x80040984);
inline constexpr ResultCode numberExists = Code(0x80040985);
inline constexpr ResultCode retainedEarningsTaxLine = Code(0x80040986);
inline constexpr ResultCode taxLineOfOtherType = Code(0x80040987);
inline constexpr ResultCode reimbNeedsSingleUser = Code(0x8004098B);
inline constexpr ResultCode noOpeningBalance = Code(0x8004098C);
inline constexpr ResultCode numberTooLong = Code(0x8004098D);
inline constexpr ResultCode typeToReceivableOrPayable = Code(0x8004098E);
inline constexpr ResultCode typeOfParent = Code(0x8004098F);
// 0x80040990, just before this value, has a text as well, so it isn't free for a new code.
inline constexpr ResultCode typeOfDiscountAccount = Code(0x80040991);
inline constexpr ResultCode bankNumTooLong = Code(0x80040992);
inline constexpr ResultCode descTooLong = Code(0x80040993);
inline constexpr ResultCode routingNumLength = Code(0x80040994);
inline constexpr ResultCode routingNumDigits = Code(0x80040995);
inline constexpr ResultCode onlineNumTooLong = Code(0x80040996);
inline constexpr ResultCode onlineNumSeparators = Code(0x80040997);
inline constexpr ResultCode onlineNumLengthOFX = Code(0x80040998);
inline constexpr ResultCode onlineNumLength = Code(0x80040999);
inline constexpr ResultCode taxIDTooLong = Code(0x8004099A);
// The text names the bank, so GetErrorStringForResult puts it together and the table has no row
// for it.
inline constexpr ResultCode taxIDIsFixed = Code(0x8004099B);
inline constexpr ResultCode taxIDForm = Code(0x8004099C);
inline constexpr ResultCode unsentOnline = Code(0x8004099D);
// The lock that online settings need has just been taken: the same change succeeds now.
inline constexpr ResultCode onlineLockTaken = Code(0x8004099E);
inline constexpr ResultCode typeFromReceivableOrPayable = Code(0x8004099F);
inline constexpr ResultCode reimbIsNoIncome = Code(0x80040A00);
inline constexpr ResultCode moved1099 = Code(0x80040A01);
inline constexpr ResultCode type1099 = Code(0x80040A02);
inline constexpr ResultCode onlineInfoMissing = Code(0x80040A03);
inline constexpr ResultCode onlineAccountInUse = Code(0x80040A04);
inline constexpr ResultCode taxIDOfOtherAccounts = Code(0x80040A05);
inline constexpr ResultCode subOfRetainedEarnings = Code(0x80040A07);
// 0x80040A08 and 0x80040A09 have rows in the table of texts, so a new code can't take them.
inline constexpr ResultCode tooDeep = Code(0x80040A0F);
inline constexpr ResultCode typeRefused = Code(0x80040A10);
inline constexpr ResultCode typeNeedsSingleUser = Code(0x80040A12);
inline constexpr ResultCode reorderNumberDigits = Code(0x80040A13);
// Depends on a preference: the default discount account is refused only while discounts are
// applied automatically in paying bills.
inline constexpr ResultCode discountAccountMerged = Code(0x80040A14);
inline constexpr ResultCode unsentTransactionsMerged = Code(0x80040A15);
// For an account whose online services are enabled. CanMerge tests bothOnlineMerged first, so that
// one wins when the target has online data too.
inline constexpr ResultCode onlineAccountMerged = Code(0x80040A16);
inline constexpr ResultCode bothOnlineMerged = Code(0x80040A17);
inline constexpr ResultCode purchaseAndSalesOrdersMerged = Code(0x80040A18);
inline constexpr ResultCode estimatesAndSalesOrdersMerged = Code(0x80040A19);
inline constexpr ResultCode purchaseOrdersAndEstimatesMerged = Code(0x80040A1A);
inline constexpr ResultCode payrollAccountMerged = Code(0x80040A1B);
inline constexpr ResultCode salesTaxAccountMerged = Code(0x80040A1C);
inline constexpr ResultCode merged1099 = Code(0x80040A1D);
inline constexpr ResultCode unmatchedDownloads = Code(0x80040A1E);
inline constexpr ResultCode workPaperRefTooLong = Code(0x80040A1F);
inline constexpr ResultCode noTaxCode = Code(0x80040A21);
inline constexpr ResultCode balanceOfUsed = Code(0x80040A24);
inline constexpr ResultCode balanceOfUndeposited = Code(0x80040A25);
inline constexpr ResultCode balanceOfSalesTax = Code(0x80040A26);
// Given for the estimates account, and only while time is tracked.
inline constexpr ResultCode timeTrackingAccountMerged = Code(0x80040A27);
inline constexpr ResultCode taxLineUnknown = Code(0x80040A2A);
inline constexpr ResultCode currencyOfParent = Code(0x80040A2B);
// Merge refuses with this as well, after it compares the account in memory with its stored record.
inline constexpr ResultCode currencyOfUsed = Code(0x80040A2C);
inline constexpr ResultCode noForeignCurrency = Code(0x80040A2D);
inline constexpr ResultCode inventoryOffsetMerged = Code(0x80040A2F);
inline constexpr ResultCode typeOfPrepaymentAccount = Code(0x80040A30);
}  // namespace AccntResult
