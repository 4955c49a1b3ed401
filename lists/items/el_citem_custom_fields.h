// The custom fields of items, as people see them: the dialog with the values of one item, and
// behind it the one in which the company's fifteen fields are defined.
#pragma once

#include <memory>
#include <vector>

#include "lists/customfields/definitions_dialog.h"

class CItem;

namespace ItemCustomForm {
inline constexpr short values = 14680, definitions = 14600;
enum Object : short {
    firstValueField = 14681,
    defineButton = 14716,
    definitionsTable = 14900,
    useColumn = 14901,
    nameColumn = 14903,
    formatColumn = 14904,
    inTransactionsColumn = 14905,
    inListColumn = 14906,
};
using enum CustomField::Format;
}  // namespace ItemCustomForm

// The definitions while they are being changed.
struct CustItemFieldDfnTag {
    std::uint8_t isChanged = 0;
    std::uint8_t isUseChanged = 0;
    CustItemFieldElementTag fields[CustomField::ofItems];
};

void GetCustomItemFields(CustItemFieldDfnTag* definitions);
// Stores all of them or none, and tells the open forms.
Util::Status SaveCustomItemFields(const CustItemFieldDfnTag* pDfn);
// The formats that can be chosen, with those that the fields have brought along.
std::unique_ptr<PickListTag> BuildCustomFieldFormatPickList(const CustItemFieldDfnTag* definitions);

// A row of the table of definitions.
struct CFItemDefTableDataType {
    Util::TString name;
    std::uint8_t use = 0;
    std::int32_t format = ItemCustomForm::noFormat;
    std::uint8_t inTransactions = 0, inList = 0;  // required there

    // For the dialog of definitions.
    static std::int64_t CFItemDefTableProc(TeskTableTag* table, PopMsgTag message,
                                           std::int64_t lData1, std::int64_t lData2);
};
void BuildItemDefTableRows(std::vector<CFItemDefTableDataType>& rows,
                           CustItemFieldDfnTag* definitions);

// These two take the open dialog of an item's values. The first tells a person about the first
// value that a new item needs and lacks; the second lets them define the fields.
ResultCode CheckCustomFields(FormWinTag* dialog);
void DefineCustomItemFields(FormWinTag* dialog);
inline constexpr auto DefineItemCustomFields = DefineCustomItemFields;

inline constexpr FormProcedure ShowCustomFieldsProc = Dialog::Procedure;
inline constexpr FormProcedure DefineCustomItemFieldsProc = Dialog::Procedure;

// Gives the fields of that dialog their labels, and shows those that items use.
void CustomFieldsSetLabels(const EdListTag* list, FormWinTag* dialog);
void CustomFieldsShowLabels(const EdListTag* list, FormWinTag* dialog);
// The item of that dialog.
CItem& GetItemOfCustomFields(FormWinTag* dialog);
