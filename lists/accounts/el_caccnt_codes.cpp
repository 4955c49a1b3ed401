// What users are told when an account can't be saved, and the field of the edit form that it is
// about.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/single_user.h"

namespace {

using namespace AccntForm;
using namespace AccntResult;

// Finds the words for a refused change to an account, along with a help anchor and the field to go
// to. The base class is asked first, then the check for a full list, and only then the switch, so
// an earlier answer hides a later one. The switch builds texts that depend on a feature or on the
// account itself; the other codes are looked up in the table. This constant fills the field column
// of a row that has a help anchor but points at no field.
constexpr short anyField = 0;

// A row holds the code, the string list and the entry in it, then, if wanted, the field and the
// help anchor. The anchor comes last, so a row that has one must give a field too, be it anyField.
// Rows with ForeignResult spell out a number that AccntResult has no name for. Codes may share an
// entry and differ in the field: 142 serves typeToReceivableOrPayable without one and
// typeFromReceivableOrPayable with the type field.
constexpr ListResultText results[] = {
    {ForeignResult(0x80040508), Strings::refusals, 1236},
    {ForeignResult(0x80040520), Strings::refusals, 51},
    {ForeignResult(0x80040700), Strings::refusals, 747},
    {ForeignResult(0x80040703), Strings::refusals, 797, anyField, reviewCopyHelp},
    {ForeignResult(0x80040704), Strings::refusals, 748, anyField, reviewCopyHelp},
    {ForeignResult(0x80040705), Strings::refusals, 731},
    {ForeignResult(0x8004070D), Strings::refusals, 749},
    {ForeignResult(0x8004070F), Strings::moreRefusals, 1803, anyField, reviewCopyHelp},
    {ForeignResult(0x80040715), Strings::refusals, 1842, anyField, "HAP_AC_CLIENT_RESTRICT00"},
    {ListResult::nameEmpty, Strings::refusals, 72, nameField},
    {ListResult::nameExists, Strings::refusals, 81, nameField},
    {ListResult::noParent, Strings::refusals, 89, parentField},
    {parentIsBelow, Strings::refusals, 88, parentField},
    {specialIsSub, Strings::refusals, 269, parentField},
    {parentOfOtherType, Strings::refusals, 172, nameField},
    {nameOfOtherType, Strings::refusals, 247, nameField},
    {ForeignResult(0x80040838), Strings::moreRefusals, 1801, anyField,
     "HAP_ACCT_REVIEW_COPY_MASTER_OPTIONS"},
    {nameInOtherCurrency, Strings::furtherRefusals, 2002, nameField},
    {sharedAccountHidden, Strings::furtherRefusals, 3011, inactiveBox},
    {sharedAccountMerged, Strings::furtherRefusals, 3021},
    {sharedAccountIsSub, Strings::furtherRefusals, 3025, parentField},
    {prepaymentAccountMerged, Strings::furtherRefusals, 3041},
    {numberMissing, Strings::refusals, 287, numberField},
    {typeOfSpecial, Strings::refusals, 75, typeField},
    {reimbMissing, Strings::refusals, 148, reimbField},
    {reimbShared, Strings::refusals, 159, reimbField},
    {undepositedMerged, Strings::refusals, 288, nameField},
    {numberExists, Strings::refusals, 144, numberField},
    {typeToReceivableOrPayable, Strings::refusals, 142},
    {typeOfParent, Strings::refusals, 172},
    {ForeignResult(0x80040990), Strings::refusals, 731},
    {typeOfDiscountAccount, Strings::refusals, 1185, anyField, "HAP_BROKEN_LINK"},
    {routingNumLength, Strings::refusals, 684},
    {routingNumDigits, Strings::refusals, 686},
    {onlineNumSeparators, Strings::refusals, 792},
    {onlineNumLengthOFX, Strings::refusals, 1073},
    {onlineNumLength, Strings::refusals, 685},
    {taxIDForm, Strings::refusals, 1074},
    {unsentOnline, Strings::refusals, 711},
    {onlineLockTaken, Strings::refusals, 961},
    {typeFromReceivableOrPayable, Strings::refusals, 142, typeField},
    {reimbIsNoIncome, Strings::refusals, 244, reimbField},
    {moved1099, Strings::refusals, 675},
    {type1099, Strings::refusals, 676},
    {onlineInfoMissing, Strings::refusals, 687},
    {onlineAccountInUse, Strings::refusals, 688},
    {subOfRetainedEarnings, Strings::refusals, 270, parentField},
    {ForeignResult(0x80040A08), Strings::refusals, 1234},
    {ForeignResult(0x80040A09), Strings::refusals, 1235},
    {tooDeep, Strings::refusals, 156, parentField},
    {typeRefused, Strings::refusals, 73, nameField},
    {reorderNumberDigits, Strings::furtherRefusals, 1231, reorderField},
    {discountAccountMerged, Strings::refusals, 1184, anyField, "TASK_BILLS_PREFS_AUTOAPPLY"},
    {unsentTransactionsMerged, Strings::refusals, 755},
    {onlineAccountMerged, Strings::refusals, 812},
    {bothOnlineMerged, Strings::refusals, 750},
    {purchaseAndSalesOrdersMerged, Strings::refusals, 1328},
    {estimatesAndSalesOrdersMerged, Strings::refusals, 1329},
    {purchaseOrdersAndEstimatesMerged, Strings::refusals, 443},
    {payrollAccountMerged, Strings::refusals, 859},
    {salesTaxAccountMerged, Strings::refusals, 838},
    {merged1099, Strings::refusals, 610},
    {unmatchedDownloads, Strings::refusals, 1626},
    {currencyOfParent, Strings::furtherRefusals, 2001},
    {currencyOfUsed, Strings::furtherRefusals, 2028},
    {inventoryOffsetMerged, Strings::furtherRefusals, 2895},
    {typeOfPrepaymentAccount, Strings::refusals, 3042, typeField},
};

}  // namespace

// The text buffer comes without a size, so callers must supply at least resultTextSize characters,
// the limit that the cases below write up to. The cases that build their own text set neither the
// help anchor nor the field.
bool CAccnt::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                     short& focusObject) {
    constexpr int listIsFull = 84, staysAtBank = 803, hasSubaccounts = 963;
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
        GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text)) {
        return true;
    }
    switch (code) {
        // Explain words this from the feature that needs the file for one user, so neither this
        // code nor typeNeedsSingleUser has a row in the table.
        case AccntResult::reimbNeedsSingleUser:
            ASingleUserOnlyFeature::Explain(ASingleUserOnlyFeature::changeReimbursement, text,
                                            resultTextSize);
            return true;
        case AccntResult::typeNeedsSingleUser:
            ASingleUserOnlyFeature::Explain(ASingleUserOnlyFeature::switchBalanceSheetType, text,
                                            resultTextSize);
            return true;
        case AccntResult::taxIDIsFixed: {
            char bank[sizeof(AccntFields::onlineBankName)];
            // The bank is read from this account's own online settings, so the method must be
            // called on the account that was refused, not on an empty one.
            PersistantIDToBankName(GetOnlineBankID(), bank);
            const std::string message = Text(Strings::refusals, staysAtBank, bank, bank);
            // copy returns how many characters it wrote and adds no terminator, so the zero goes
            // right behind them. A longer message is cut at resultTextSize - 1 characters, which
            // leaves the last place for the zero.
            text[message.copy(text, resultTextSize - 1)] = 0;
            return true;
        }
        case AccntResult::typeRefused:
            // With subaccounts the text is entry 963. Without them the case falls through to the
            // table, where the same code has entry 73 and the name field.
            if (HasChildren()) {
                GetIndStringC(GetOVWinInstance(), Strings::refusals, hasSubaccounts, text,
                              resultTextSize);
                return true;
            }
            [[fallthrough]];
        default:
            return FindResultText(results, code, text, helpAnchor, focusObject);
    }
}
