// The four tables of the item form. They keep nothing themselves: a row is read from the form's
// item whenever it is shown, and what a person enters goes to the item at once.
#pragma once

#include "lists/items/el_citem_table_row.h"
#include "platform/formsmith/table.h"

struct AssemblyColumn {
    enum : short { item, description, type, cost, quantity, unit, total };
};
struct GroupColumn {
    enum : short { item, description, quantity, unit };
};
struct TaxColumn {
    enum : short { item, rate, agency, description };
};
struct SubTotalColumn {
    enum : short { isOn, name, isMultiplied };
};

// What the tables answer beside the messages of table.h, for a screen that keeps rows of its own:
// a CItemTableType, or of the subtotal's table a CSubTotalEntryType. lData1 is the number of the
// row and lData2 that object.
enum ItemTableMessage : std::int32_t {
    tableLoadRow = 13,
    tableStoreRow = 22,
    tableGetDropWidth = 69,    // of the column lData2; 0 is that of the column
    tableGetColumnWidth = 71,  // of the column lData2, into the short lData1
    tableIsRowEmpty = 73,
    tableEditStarts = 95,  // 1 when the item's lock is refused
    tableNewRow = 98,
    tableFreeRow = 100,
    tableIsRowUnchanged = 105,
};

std::int64_t AssemblyEditItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                       std::int64_t lData2);
std::int64_t GroupItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                std::int64_t lData2);
std::int64_t TaxItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                              std::int64_t lData2);
std::int64_t SubTotalFieldsTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                     std::int64_t lData2);

// What can be entered in the row of this item.
void EnableAssemblyTableColumns(TeskTableTag* table, const CItem& component, const CUnit& unit);
void EnableGroupTableColumns(TeskTableTag* table, const CItem& member, const CUnit& unit);

// Lets a person edit the component in a row, which may be -1 for none.
void EditComponentInRow(TeskTableTag* table, int row);
// After the components have changed: where the cost is theirs, the price follows it.
void FollowCostOfComponents(FormWinTag* form);

// Whether the tax may go into the current row of the group.
unsigned char ValidateTaxTableField(TeskTableTag* table, const CItem* group, const CItem* candidate,
                                    unsigned char showMessages);
void TaxItemTableFieldChanged(TeskTableTag* table, const CItem& group, short column, int row);
// The lines below the table: the group's rate, and whether that has a tax on a tax in it.
std::int64_t TaxItemTableFooterProc(TeskTableTag* table, PopMsgTag message, std::int64_t rows);
void UpdateTaxGroupPiggybackLine(TeskTableTag* table, const CItem& group);
