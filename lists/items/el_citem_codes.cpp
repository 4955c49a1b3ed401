// What users are told when an item can't be saved or merged, and the field of the edit form that it
// is about.
#include "lists/customfields/customfieldsdatatype.h"
#include "lists/items/el_citem.h"
#include "platform/toolbench/single_user.h"

namespace {

using namespace ItemForm;
using namespace ItemResult;
using Strings::refusals, Strings::moreRefusals, Strings::furtherRefusals;

// Turns a result code into words for the user and into the form field to go to.
// GetErrorStringForResult asks its sources in a fixed order, and the first that knows the code
// wins: the base class and the list limit, the single-user features, the barcodes, the custom
// fields, and last the large table. A few codes of that table then get another field or a better
// text. On the way it uses up notes that the item keeps in m_edit, so asking twice about one code
// can give different answers.
constexpr short anyField = 0;
// These two have names because GetErrorStringForResult treats them apart; other codes without a
// name in ItemResult stand in the table as bare numbers.
constexpr ResultCode cantAddNow = ForeignResult(0x8004096A),
                     cantChangeNow = ForeignResult(0x8004096B);

// A row gives the result, the string list, the entry in it, and then, where there is one, the
// field and the help anchor. As the anchor comes after the field, a row with an anchor but no
// field has to write anyField.
constexpr ListResultText results[] = {
    {ForeignResult(0x80040703), refusals, 797, nameField, reviewCopyHelp},
    {ForeignResult(0x8004070C), moreRefusals, 1820, anyField, reviewCopyHelp},
    {ForeignResult(0x80040717), moreRefusals, 1849, anyField, "HAP_ACCT_COPY_VERSIONS_01"},
    {ListResult::nameEmpty, refusals, 200, nameField},
    {ListResult::nameExists, refusals, 81, nameField},
    {ListResult::noParent, refusals, 89, parentField},
    {ForeignResult(0x8004080B), refusals, 156, parentField},
    {parentIsBelow, refusals, 239, parentField},
    {ForeignResult(0x80040810), refusals, 269, isSubBox},
    {typeOfItemWithSubs, refusals, 379, nameField},
    {groupInGroup, refusals, 71},
    {memberTwice, refusals, 353},
    {ForeignResult(0x80040825), refusals, 172, nameField},
    {ForeignResult(0x80040826), refusals, 247, nameField},
    {ForeignResult(0x8004082E), refusals, 1585},
    {assetInGroup, refusals, 1618},
    {ForeignResult(0x80040833), refusals, 1622},
    {usedItemToInventory, furtherRefusals, 2896, typeField},
    {unknownReturnLine, furtherRefusals, 1941, taxLineField},
    {returnLineNotSelectable, furtherRefusals, 1942, taxLineField},
    {notATaxAgency, refusals, 1919, taxAgencyField},
    {valueWithoutQuantity, refusals, 180, qtyOnHandField},
    {quantityAndValueSigns, refusals, 336, qtyOnHandField},
    {wrongSign, refusals, 979, salesPriceField},
    {amountOutOfRange, refusals, 360, totalValueField},
    {accountMissing, refusals, 74, postAccntField},
    {expenseAccountMissing, refusals, 437, cogsAccntField},
    {depositAccountMissing, refusals, 617, depositAccntField},
    {incomeAccountMissing, refusals, 438, postAccntField},
    {assetAccountMissing, refusals, 439, invAccntField},
    {costAccountMissing, refusals, 436, cogsAccntField},
    {taxAgencyMissing, refusals, 173, taxAgencyField},
    {taxGroupEmpty, refusals, 349, taxMembersTable},
    {assetAccountType, refusals, 397, invAccntField},
    {expenseAccountType, refusals, 453, cogsAccntField},
    {incomeAccountChangeDeclined, furtherRefusals, 1771},
    {expenseAccountChangeDeclined, furtherRefusals, 1770},
    {depositToReceivable, refusals, 60, depositAccntField},
    {depositToUndeposited, refusals, 166, depositAccntField},
    {nameOfOtherType, refusals, 79, nameField},
    {nameOfSpecial, refusals, 342, nameField},
    {beforeCondenseDate, moreRefusals, 1227, openingDateField},
    {percentageNotAllowed, refusals, 430, salesPriceField},
    {rateNotPercentage, refusals, 76, salesPriceField},
    {incomeAccountType, refusals, 120, postAccntField},
    {costAccountType, refusals, 398, cogsAccntField},
    {tooDeep, refusals, 314, parentField},
    {componentContainsAssembly, refusals, 1359, nameField},
    {componentIsAssembly, refusals, 1360, nameField},
    {nameOfOtherAssembly, refusals, 1354, nameField},
    {ForeignResult(0x80040967), refusals, 1356, nameField},
    {tooManyComponents, refusals, 1358, nameField},
    {cantAddNow, refusals, 740},
    {cantChangeNow, refusals, 739},
    {typeChangeRefused, refusals, 302, typeField},
    {accountChangeRefused, refusals, 717},
    {assetCostNegative, refusals, 1432, salesPriceField},
    {soldBeforeBought, refusals, 1433, purchaseDateField},
    {textTooLong, refusals, 1434},
    {purchaseDescriptionMissing, refusals, 1435, assetPurchaseDescField},
    {purchaseDateMissing, refusals, 1436, purchaseDateField},
    {saleDescriptionMissing, refusals, 1437, assetSalesDescField},
    {saleDateMissing, refusals, 1446, saleDateField},
    {ForeignResult(0x8004097C), refusals, 1465},
    {assetNameExists, refusals, 1464, nameField},
    {mergeOfCondensed, refusals, 1228},
    {negativeTotalValue, refusals, 1607, totalValueField},
    {amountsCannotIncludeTax, furtherRefusals, 1939},
    {typeCannotIncludeTax, furtherRefusals, 1940},
    {mergeOfOtherTaxSide, furtherRefusals, 1954},
    {mergeOfOtherTaxSettings, refusals, 1955},
    {taxAgencyOfUsedItem, furtherRefusals, 1961},
    {mergeOfTaxGroup, furtherRefusals, 1962},
    {taxAgencyInOtherCurrency, furtherRefusals, 2076},
    {mergeOfSerialNumbers, refusals, 2781, nameField},
    {mergeOfOtherUnits, furtherRefusals, 3118, nameField},
    {taxAgencyChangeDeclined, furtherRefusals, 3117, taxAgencyField},
    {reorderPointTooHigh, furtherRefusals, 1780},
    {reorderQuantityTooLow, furtherRefusals, 1784},
    {negativeQuantityOnHand, furtherRefusals, 1785},
    {subtotalWithoutFields, furtherRefusals, 2915},
    {amountTooLarge, refusals, 139, totalValueField},
};

// Entries of this library's own string list; %s stands for the element that has the barcode.
constexpr std::pair<ResultCode, int> barcodeResults[] = {
    {barcodeInvalid, 10}, {barcodeOfOtherItem, 8}, {barcodeLooksGenerated, 9}, {barcodeInUse, 7}};

// These codes have no text of their own here. ASingleUserOnlyFeature words the message from the
// feature, so a new code of this kind needs a row here and not in the table above.
constexpr std::pair<ResultCode, ItemFeature::Feature> singleUserResults[] = {
    {costAccountNeedsSingleUser, ItemFeature::changeCostAccount},
    {incomeAccountNeedsSingleUser, ItemFeature::changeIncomeAccount},
    {assetAccountNeedsSingleUser, ItemFeature::changeAssetAccount},
    {passedThruNeedsSingleUser, ItemFeature::changePassedThru},
    {toInventoryNeedsSingleUser, ItemFeature::toInventory},
    {ForeignResult(0x8004093E), ItemFeature::changeUsedItem},
    {taxAgencyNeedsSingleUser, ItemFeature::changeTaxAgency},
};

// The codes of custom fields are consecutive, one for each field. The first is included, and first
// + TOT_ITEM_CUSTOM_FIELDS is already outside.
bool IsOfCustomField(ResultCode code, ResultCode first) {
    return code >= first && code < first + TOT_ITEM_CUSTOM_FIELDS;
}

}  // namespace

// The text buffer must have room for resultTextSize characters. True means that the code has been
// dealt with, and false that no source knew it.
bool CItem::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                    short& focusObject) {
    constexpr int listIsFull = 84, usedTaxNeedsAgency = 1457, ofItems = 5;
    // Cuts the words to the buffer and ends them: copy returns how many characters it wrote, at
    // most resultTextSize - 1, and the zero goes right behind them. Three characters put it at
    // text[3]. An earlier text is overwritten.
    const auto say = [&](const std::string& words) {
        text[words.copy(text, resultTextSize - 1)] = 0;
        return true;
    };
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
        GetErrorStringForListLimit(code, refusals, listIsFull, text)) {
        return true;
    }
    for (auto [result, feature] : singleUserResults) {
        if (result != code) continue;
        // The same code serves both kinds of account, so the item decides which feature is named.
        // The loop variable is a copy, and the table keeps its value.
        if (code == costAccountNeedsSingleUser && !Has(ItemKind::stock)) {
            feature = ItemFeature::changeExpenseAccount;
        }
        ASingleUserOnlyFeature::Explain(feature, text, resultTextSize);
        return true;
    }
    for (const auto& [result, entry] : barcodeResults) {
        if (result != code) continue;
        Util::TString words(GetOVListsInstance(), ItemForm::numberTexts, entry);
        // The name is taken out of m_edit as it is used, so a later message can't show the holder
        // of an earlier barcode. It is cleared for entries without a %s as well.
        words.ReplaceAll("%s", std::exchange(m_edit.barcodeHolder, {}).c_str(),
                         Util::LetterCase::exact);
        focusObject = barcodeField;
        return say(words.c_str());
    }
    // The flag counts for one call. True is returned without writing a text here, since the user
    // has been told already. The single-user and barcode codes are answered above and leave the
    // flag standing.
    if (std::exchange(m_edit.isToldWhy, false)) return true;
    char ofCustomField[CustomFieldsDataType::MAX_MESSAGE_SIZE] = "";
    if (IsOfCustomField(code, customFieldInvalid)) {
        CustomFieldsDataType::GetErrorInvalidMessage(ofItems, code, ofCustomField);
        return say(ofCustomField);
    }
    if (IsOfCustomField(code, customFieldMissing)) {
        CustomFieldsDataType::GetErrorRequiredMessage(true, ofItems, code, ofCustomField);
        return say(ofCustomField);
    }
    // From here on the row's text, field and anchor are in place, and the steps below replace just
    // what doesn't fit the case.
    if (!FindResultText(results, code, text, helpAnchor, focusObject)) return false;

    // The row points to the inventory account, but a fixed asset has its account in another field.
    if (code == assetAccountMissing && GetType() == OvEnumerations::ITEM_FIXED_ASSET) {
        focusObject = assetAccntField;
    }
    if (code == cantAddNow || code == cantChangeNow) focusObject = 0;
    // A sales tax that is already in use gets a different text for the same code; the field stays
    // that of the row.
    if (code == taxAgencyMissing && ElementHasTargets()) say(Text(refusals, usedTaxNeedsAgency));
    // That the books are closed says more than that nothing was saved.
    if (code == expenseAccountChangeDeclined && !LastFailure().empty()) say(LastFailure());
    if (code == beforeCondenseDate) {
        // The row's text is itself the pattern for the date. The result is built in a separate
        // string, because text is read here and overwritten only afterwards.
        Util::TString words;
        words.FormatPositional(
            text, DateToString(PrefGetPrefHandleRef()->GetLatestInvCondenseDate()).c_str());
        say(words.c_str());
    }
    return true;
}
