// The results by which the rules of names refuse a change. Those that all lists answer are
// ListResult; see also EmployeeResult, TaxNumberResult and AddressResult.
#pragma once

#include "platform/basekit/result.h"

namespace NameResult {
using Result::Code;

// A success: the user wants the 1099 vendor without a tax id.
inline constexpr ResultCode savedWithoutTaxID = Code(0x0004090F);

// From here on the top bit of the codes is set, which marks a failure; savedWithoutTaxID above has
// it clear. The codes stand in ascending order, which shows quickly whether a new value is already
// taken. Those used as cases in CName::GetErrorStringForResult must differ from each other.
inline constexpr ResultCode cardExpiration = Code(0x80040506);
inline constexpr ResultCode dateIsClosed = Code(0x80040507);
inline constexpr ResultCode relatedNameInUse = Code(0x80040802);
inline constexpr ResultCode relatedNameChanged = Code(0x80040803);
inline constexpr ResultCode relatedNameDeleted = Code(0x80040804);
inline constexpr ResultCode noOpeningBalanceAccount = Code(0x80040807);
// The message leads to the parent field, as that of tooDeep does.
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
inline constexpr ResultCode parentHasJobData = Code(0x8004080D);
inline constexpr ResultCode typeInServerMode = Code(0x80040811);
// Unlike ListResult::nameExists, this one gets a message even if no duplicate can be found; the
// message then quotes the name itself.
inline constexpr ResultCode nameTaken = Code(0x80040836);
inline constexpr ResultCode mergedCurrenciesDiffer = Code(0x80040844);
// This and the next two lead to nameField for every type of name, without the switch to the first
// name that employees get elsewhere.
inline constexpr ResultCode currencyOfParent = Code(0x80040846);
inline constexpr ResultCode currencyOfUsed = Code(0x80040847);
inline constexpr ResultCode noForeignCurrency = Code(0x80040849);
// Leads to the field in which the name begins: the first name for an employee, the full name for
// others.
inline constexpr ResultCode personNameTooLong = Code(0x80040900);
inline constexpr ResultCode ssnMalformed = Code(0x80040903);
inline constexpr ResultCode taxIDMissing = Code(0x80040904);
inline constexpr ResultCode serviceRefusesAddress = Code(0x80040905);
inline constexpr ResultCode zeroCreditLimit = Code(0x80040907);
inline constexpr ResultCode taxItemIsNoTax = Code(0x8004090B);
// Explained by ASingleUserOnlyFeature instead of the table of texts, like taxNeedsSingleUser.
inline constexpr ResultCode typeNeedsSingleUser = Code(0x8004090C);
// Its message contains the name of the root, so it is put together in
// CName::GetErrorStringForResult and has no entry in the table.
inline constexpr ResultCode dependsOnRoot = Code(0x8004090D);
// Has two texts: a sentence for a vendor that isn't being edited in a form, and the table's entry
// for the rest.
inline constexpr ResultCode creditLimitSign = Code(0x8004090E);
inline constexpr ResultCode tooDeep = Code(0x80040910);
inline constexpr ResultCode estimatesMerged = Code(0x80040911);
inline constexpr ResultCode onlinePaymentsMerged = Code(0x80040912);
inline constexpr ResultCode parentOfOtherType = Code(0x80040913);
inline constexpr ResultCode defaultShipToLost = Code(0x80040914);
inline constexpr ResultCode noTaxAccount = Code(0x80040916);
inline constexpr ResultCode reportingPeriodEnds = Code(0x80040917);
// Also the account of another agency.
inline constexpr ResultCode taxAccountNotTracked = Code(0x80040918);
inline constexpr ResultCode agencyOfTaxItem = Code(0x80040919);
// Unlike estimatesMerged and onlinePaymentsMerged, this one leads to a field, the one in which the
// name begins.
inline constexpr ResultCode taxAgencyMerged = Code(0x8004091A);
inline constexpr ResultCode taxNeedsSingleUser = Code(0x8004091B);
inline constexpr ResultCode noDataAccessKey = Code(0x8004091C);
inline constexpr ResultCode serviceRefusesSSN = Code(0x8004091D);
inline constexpr ResultCode priceLevelCurrency = Code(0x8004091E);
inline constexpr ResultCode cardCurrencyInvalid = Code(0x80040920);
inline constexpr ResultCode priceLevelWithPriceRules = Code(0x80040921);
inline constexpr ResultCode noCardConsent = Code(0x80040922);
// The lock that a change of an online payee needs has just been taken: the same change succeeds
// now.
inline constexpr ResultCode onlineLockTaken = Code(0x80040B60);
inline constexpr ResultCode noBalanceDate = Code(0x80041022);
inline constexpr ResultCode serviceKeepsName = Code(0x80041330);
inline constexpr ResultCode serviceKeepsSSN = Code(0x80041331);
inline constexpr ResultCode serviceRefusesState = Code(0x80041333);
inline constexpr ResultCode nameDiffersFromParts = Code(0x8004133B);
// Its text is in the payroll strings, apart from those of the other refused merges.
inline constexpr ResultCode paychecksMerged = Code(0x80041340);
inline constexpr ResultCode insuranceExpired = Code(0x80043310);
inline constexpr ResultCode foreignBalance = Code(0x80043517);
}  // namespace NameResult
