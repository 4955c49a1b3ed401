// What users are told when an account can't be saved, and the field of the edit form that it is
// about.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/single_user.h"

namespace {

using namespace AccntForm;
using namespace AccntResult;

constexpr short anyField = 0;

constexpr ListResultText results[] = {
    {ForeignResult(0x80040508), 2000, 1236},
    {ForeignResult(0x80040520), 2000, 51},
    {ForeignResult(0x80040700), 2000, 747},
    {ForeignResult(0x80040703), 2000, 797, anyField, reviewCopyHelp},
    {ForeignResult(0x80040704), 2000, 748, anyField, reviewCopyHelp},
    {ForeignResult(0x80040705), 2000, 731},
    {ForeignResult(0x8004070D), 2000, 749},
    {ForeignResult(0x8004070F), 2001, 1803, anyField, reviewCopyHelp},
    {ForeignResult(0x80040715), 2000, 1842, anyField, "HAP_AC_CLIENT_RESTRICT00"},
    {ListResult::nameEmpty, 2000, 72, nameField},
    {ListResult::nameExists, 2000, 81, nameField},
    {ListResult::noParent, 2000, 89, parentField},
    {parentIsBelow, 2000, 88, parentField},
    {specialIsSub, 2000, 269, parentField},
    {parentOfOtherType, 2000, 172, nameField},
    {nameOfOtherType, 2000, 247, nameField},
    {ForeignResult(0x80040838), 2001, 1801, anyField, "HAP_ACCT_REVIEW_COPY_MASTER_OPTIONS"},
    {nameInOtherCurrency, 2003, 2002, nameField},
    {sharedAccountHidden, 2003, 3011, inactiveBox},
    {sharedAccountMerged, 2003, 3021},
    {sharedAccountIsSub, 2003, 3025, parentField},
    {prepaymentAccountMerged, 2003, 3041},
    {numberMissing, 2000, 287, numberField},
    {typeOfSpecial, 2000, 75, typeField},
    {reimbMissing, 2000, 148, reimbField},
    {reimbShared, 2000, 159, reimbField},
    {undepositedMerged, 2000, 288, nameField},
    {numberExists, 2000, 144, numberField},
    {typeToReceivableOrPayable, 2000, 142},
    {typeOfParent, 2000, 172},
    {ForeignResult(0x80040990), 2000, 731},
    {typeOfDiscountAccount, 2000, 1185, anyField, "HAP_BROKEN_LINK"},
    {routingNumLength, 2000, 684},
    {routingNumDigits, 2000, 686},
    {onlineNumSeparators, 2000, 792},
    {onlineNumLengthOFX, 2000, 1073},
    {onlineNumLength, 2000, 685},
    {taxIDForm, 2000, 1074},
    {unsentOnline, 2000, 711},
    {onlineLockTaken, 2000, 961},
    {typeFromReceivableOrPayable, 2000, 142, typeField},
    {reimbIsNoIncome, 2000, 244, reimbField},
    {moved1099, 2000, 675},
    {type1099, 2000, 676},
    {onlineInfoMissing, 2000, 687},
    {onlineAccountInUse, 2000, 688},
    {subOfRetainedEarnings, 2000, 270, parentField},
    {ForeignResult(0x80040A08), 2000, 1234},
    {ForeignResult(0x80040A09), 2000, 1235},
    {tooDeep, 2000, 156, parentField},
    {typeRefused, 2000, 73, nameField},
    {reorderNumberDigits, 2003, 1231, reorderField},
    {discountAccountMerged, 2000, 1184, anyField, "TASK_BILLS_PREFS_AUTOAPPLY"},
    {unsentTransactionsMerged, 2000, 755},
    {onlineAccountMerged, 2000, 812},
    {bothOnlineMerged, 2000, 750},
    {purchaseAndSalesOrdersMerged, 2000, 1328},
    {estimatesAndSalesOrdersMerged, 2000, 1329},
    {purchaseOrdersAndEstimatesMerged, 2000, 443},
    {payrollAccountMerged, 2000, 859},
    {salesTaxAccountMerged, 2000, 838},
    {merged1099, 2000, 610},
    {unmatchedDownloads, 2000, 1626},
    {currencyOfParent, 2003, 2001},
    {currencyOfUsed, 2003, 2028},
    {inventoryOffsetMerged, 2003, 2895},
    {typeOfPrepaymentAccount, 2000, 3042, typeField},
};

}  // namespace

bool CAccnt::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                     short& focusObject) {
    constexpr int texts = 2000, listIsFull = 84, bankRefuses = 803;
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
        GetErrorStringForListLimit(code, texts, listIsFull, text)) {
        return true;
    }
    switch (code) {
        case AccntResult::reimbNeedsSingleUser:
            MU_SUOnlyMessage(ASingleUserOnlyFeature::changeReimbursement).ShowMessage();
            return true;
        case AccntResult::typeNeedsSingleUser:
            MU_SUOnlyMessage(ASingleUserOnlyFeature::switchBalanceSheetType).ShowMessage();
            return true;
        case AccntResult::refusedByBank: {
            char format[256];
            GetIndStringC(GetOVWinInstance(), texts, bankRefuses, format);
            Util::TString message;
            message.FormatPositional(format, GetOnlineBankName());
            StoreText(*reinterpret_cast<char(*)[256]>(text), message.c_str());
            return true;
        }
        default:
            return FindResultText(results, code, text, helpAnchor, focusObject);
    }
}
