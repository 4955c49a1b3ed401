// What users are told when a name can't be saved, and the field of the edit form that it is about.
#include "lists/customfields/customfieldsdatatype.h"
#include "lists/items/el_citem_codes.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "lists/names/name_form_objects.h"
#include "platform/toolbench/single_user.h"
#include "platform/toolbench/tax_numbers.h"

using namespace OvEnumerations;

namespace {

using namespace NameForm;
using namespace NameResult;

// Fills the field's place in entries that name no field but need the place after it for their
// help.
constexpr short anyField = 0;
// Stands for the field in which the name begins, which is another one for employees.
constexpr short ownName = -1;
constexpr short mergedCurrencyField = 136;

// Each entry joins a code to a group of strings and a number in it, with a field and a help anchor
// where there are any. The table is searched last, after the switch and the custom fields, so an
// entry whose code the switch also handles counts only when that case breaks out, as
// creditLimitSign does for names other than vendors.
constexpr ListResultText results[] = {
    {cardExpiration, Strings::refusals, 1222, cardExpirationField},
    {ForeignResult(0x80040700), Strings::refusals, 747},
    {ForeignResult(0x80040703), Strings::refusals, 797, anyField, reviewCopyHelp},
    {ForeignResult(0x80040704), Strings::refusals, 748, anyField, reviewCopyHelp},
    {ForeignResult(0x80040705), Strings::refusals, 731},
    {ForeignResult(0x8004070C), Strings::moreRefusals, 1820, anyField, reviewCopyHelp},
    {ListResult::nameEmpty, Strings::refusals, 72, ownName},
    {ListResult::noParent, Strings::refusals, 78, ownName},
    {parentIsBelow, Strings::refusals, 85, parentField},
    {parentHasJobData, Strings::refusals, 440},
    {mergedCurrenciesDiffer, Strings::furtherRefusals, 2002, mergedCurrencyField},
    {currencyOfParent, Strings::furtherRefusals, 2006, nameField},
    {currencyOfUsed, Strings::furtherRefusals, 2007, nameField},
    {noForeignCurrency, Strings::furtherRefusals, 2009, nameField},
    {foreignBalance, Strings::furtherRefusals, 2008},
    {personNameTooLong, Strings::refusals, 668, ownName},
    {ssnMalformed, Strings::refusals, 1089},
    {taxItemIsNoTax, Strings::refusals, 1089},
    {creditLimitSign, Strings::refusals, 1461, creditLimitField},
    {tooDeep, Strings::refusals, 155, parentField},
    {estimatesMerged, Strings::refusals, 433},
    {onlinePaymentsMerged, Strings::refusals, 546},
    {parentOfOtherType, Strings::furtherRefusals, 2500},
    {noTaxAccount, Strings::furtherRefusals, 1901},
    {reportingPeriodEnds, Strings::furtherRefusals, 1902},
    {taxAccountNotTracked, Strings::furtherRefusals, 1903},
    {agencyOfTaxItem, Strings::furtherRefusals, 1938},
    {taxAgencyMerged, Strings::refusals, 1953, ownName},
    {noDataAccessKey, Strings::refusals, 1716},
    {priceLevelCurrency, Strings::refusals, 1041},
    {ItemResult::taxAgencyInOtherCurrency, Strings::furtherRefusals, 2076},
    {noCardConsent, Strings::refusals, 2952},
    {paychecksMerged, Strings::payroll, 514},
    {TaxNumberResult::ssnDigits, Strings::refusals, 386},
    {TaxNumberResult::ssnArea, Strings::refusals, 387},
    {TaxNumberResult::ssnZeros, Strings::refusals, 388},
    {TaxNumberResult::businessNumber, Strings::refusals, 1425},
    {insuranceExpired, Strings::furtherRefusals, 1673},
};

// Each custom field has codes of its own.
bool IsOfCustomField(ResultCode code, ResultCode first) {
    // The range is half open: with a count of 3, first, first + 1 and first + 2 belong to it and
    // first + 3 doesn't.
    return code >= first && code < first + CName::customFieldCount;
}

// The entries that say in which list a name is taken.
struct DuplicateTexts {
    // Callers fill these by position: {1528, 1655, 1453} means 1528 for an employee, 1655 if both
    // names have the same type and 1453 if they differ.
    int ofEmployee, sameType, otherType;
};

// The type of the name being saved picks the wording, while the view of the duplicate picks the
// list title, so that the message says where the other name is.
std::string DescribeDuplicate(const CName& name, const CName& duplicate, const std::string& subject,
                              const DuplicateTexts& texts) {
    constexpr int adviceForOthers = 874, adviceForVendor = 875;
    char title[256] = "";
    name.GetList()->Send(ELMSG_GET_LIST_TITLE, duplicate.GetView(), title);
    const NameTypeType type = name.GetType();
    // An employee's text takes only the subject and the title. It depends on the type of this name
    // alone, whatever the duplicate is.
    if (type == NAME_EMPLOYEE) return Text(Strings::refusals, texts.ofEmployee, subject, title);
    // The advice is a text of its own, put in as the third part. With {1528, 1655, 1453}, a vendor
    // that meets a customer gets 1453 with advice 875, and a customer that meets a customer gets
    // 1655 with advice 874.
    return Text(Strings::refusals, duplicate.GetType() == type ? texts.sameType : texts.otherType,
                subject, title,
                Text(Strings::refusals, type == NAME_VENDOR ? adviceForVendor : adviceForOthers));
}

}  // namespace

// True means that the code is dealt with, false that none of the sources knows it. The first
// source that answers wins: the rules of all lists, the list limit, the switch, the custom fields,
// then the table.
bool CName::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                    short& focusObject) {
    constexpr int listIsFull = 82, boundToRoot = 1205, jobBoundToRoot = 1206;
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
        GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text)) {
        return true;
    }
    // An employee's name begins with the first name, so the focus goes there instead of to the
    // full name.
    const short ownNameField = IsEmployee() ? firstNameField : nameField;
    // Returns true so that a case can end with it. The text buffer must have room for
    // resultTextSize characters.
    const auto answer = [&](const std::string& message) {
        StoreText(text, resultTextSize, message.c_str());
        return true;
    };
    CName duplicate(featurePlain);
    switch (code) {
        // The duplicate is searched again to describe it. If none is found, the code still counts
        // as handled, but nothing is written to the text here.
        case ListResult::nameExists:
            return !FindDuplicateName(*this, &duplicate, nullptr) ||
                   answer(DescribeDuplicate(*this, duplicate,
                                            '"' + std::string(duplicate.GetName()) + '"',
                                            {1528, 1655, 1453}));
        // The search runs while the arguments are evaluated, and the duplicate is passed by
        // reference, so DescribeDuplicate sees what was found. Without a find, the message quotes
        // this name itself.
        case nameTaken:
            return answer(DescribeDuplicate(
                *this, duplicate,
                FindDuplicateName(*this, &duplicate, nullptr) ? duplicate.GetName() : GetName(),
                {954, 1654, 198}));
        // Only a vendor outside a form gets the sentence below. Others leave the switch and get
        // entry 1461 from the table, with the same field.
        case creditLimitSign:
            // A form shows the amount with the other sign.
            if (GetType() != NAME_VENDOR || GetEditForm()) break;
            focusObject = creditLimitField;
            return answer("The credit limit of a vendor is negative, like its balance.");
        case typeNeedsSingleUser:
            ASingleUserOnlyFeature::Explain(ASingleUserOnlyFeature::changeNameType, text,
                                            resultTextSize);
            return true;
        case taxNeedsSingleUser:
            ASingleUserOnlyFeature::Explain(ASingleUserOnlyFeature::changeTaxAgencySetup, text,
                                            resultTextSize);
            return true;
        // The message names the root of the old name if there is one, otherwise the root of this
        // name. The dependency count picks the wording: 1205 above zero, 1206 at zero.
        case dependsOnRoot: {
            const CName* old = GetOldName();
            focusObject = ownNameField;
            return answer(Text(Strings::moreRefusals,
                               GetRootDependencyCount() > 0 ? boundToRoot : jobBoundToRoot,
                               (old ? old : this)->GetParentRoot().GetName()));
        }
    }
    char custom[CustomFieldsDataType::MAX_MESSAGE_SIZE] = "";
    // Both ranges are tested before the table, which has no entries for them. The code goes on
    // whole, not as the index of a field.
    if (IsOfCustomField(code, CustomFieldResult::firstInvalidOfName)) {
        CustomFieldsDataType::GetErrorInvalidMessage(0, code, custom);
        return answer(custom);
    }
    if (IsOfCustomField(code, CustomFieldResult::firstRequiredOfName)) {
        CustomFieldsDataType::GetErrorRequiredMessage(true, 0, code, custom);
        return answer(custom);
    }
    if (!FindResultText(results, code, text, helpAnchor, focusObject)) return false;
    // The table is constant and can't know whether the name is an employee, so its marker -1
    // becomes a real field here. Without this step the caller would get -1 as the field to focus.
    if (focusObject == ownName) focusObject = ownNameField;
    return true;
}
