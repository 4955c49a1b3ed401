// The edit-list side of customer types and vendor types.
#include "lists/small/el_cntyp.h"
#include "platform/choicebook/prefs.h"

// Describes the lists of customer types and vendor types by two tables of settings and serves both
// from one procedure. NTypeProc tells them apart by the list pointer and hands the message on
// unchanged to TreeListProcedure, which gets the element class and a pair of preference accessors
// as template arguments. Nothing is kept here between calls.
const SmallListInfo CCustType::info = {
    .form = 1800,
    .nameField = NameTypeForm::nameField,
    .hiddenField = NameTypeForm::inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {NameTypeForm::inactiveBox}},
    .listTitle = 8,
    .newTitle = 5,
    .editTitle = 29,
    .columnTitles = {13, 14},
    .width = 0,
    .columnFields = {1, 26, 3, 6},
    .menu = 119,
    .listWindow = 15012,
    .filterChoices = 3014,
    .dictionary = 11,
    .component = 6,
    .elementLabel = 73,
    .dumpTag = "CustomTypeObject",
    .adding = SmallListInfo::asksAfter,
    .showsDataToApprovers = false,
};

// Both tables use the object numbers of NameTypeForm, so forms 1700 and 1800 must number their
// objects alike.
const SmallListInfo CVendorType::info = {
    .form = 1700,
    .nameField = NameTypeForm::nameField,
    .hiddenField = NameTypeForm::inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {NameTypeForm::inactiveBox}},
    .listTitle = 11,
    .newTitle = 8,
    .editTitle = 32,
    .columnTitles = {44, 48},
    .width = 0,
    .columnFields = {1, 27, 3, 6},
    .menu = 119,
    .listWindow = 15016,
    .filterChoices = 3015,
    .dictionary = 12,
    .component = 6,
    .elementLabel = 86,
    .dumpTag = "VendorTypeObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = false,
};

std::int64_t NTypeProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    // Whatever isn't the customer type list is taken for vendor types, with their preferences.
    if (list == GetCTypeListPtr()) {
        return TreeListProcedure<CCustType, &PrefsTag::GetCTypeList, &PrefsTag::SetCTypeList>(
            {list, view, message, lData1, lData2, lData3});
    }
    return TreeListProcedure<CVendorType, &PrefsTag::GetVTypeList, &PrefsTag::SetVTypeList>(
        {list, view, message, lData1, lData2, lData3});
}
