// The custom fields of names, as people see them: the table of a name's values in its edit form,
// and the dialog in which the company's thirty fields are defined.
#pragma once

#include <memory>

#include "lists/customfields/customfielddefs.h"
#include "platform/formsmith/table.h"

namespace NameCustomForm {
inline constexpr short definitions = 14599, definitionsTable = 14950;
enum Column : short {
    customersColumn = 14951,
    labelColumn = 14953,
    formatColumn = 14954,
    inTransactionsColumn = 14955,
    inListColumn = 14956,
    vendorsColumn = 14957,
    employeesColumn = 14958,
};
// Of the table in a name's form.
inline constexpr short valueColumn = 1, valueLabelColumn = 2;
}  // namespace NameCustomForm

// The definitions while they are being changed.
struct CustNameFieldEditTag {
    std::uint8_t isChanged = 0;
    std::uint8_t isUseChanged = 0;  // customers or vendors have got a field
    CustNameFieldElementTag fields[CustomField::ofNames];
};

void GetCustomNameFields(CustNameFieldEditTag* definitions);
// Stores all of them or none, and tells the open forms.
Util::Status SaveCustomNameFields(const CustNameFieldEditTag* pCNEdit);
std::unique_ptr<PickListTag> BuildFormatModelPickList(const CustNameFieldEditTag* definitions);
// From the edit form of a name, which gets its write lock first.
void LaunchDefineCustomFields(FormWinTag* form);

// A row of the table in a name's form: a field that names of its type use.
struct CFNameTableDataType {
    static std::int64_t CFNameTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                        std::int64_t lData2);

    int field = CustomFieldSlots::unused;
    Util::TString label;
    char value[CustomField::longestValue + 1] = {};
};
