// What the lists give to the frame. It is declared here and defined with the lists.
#pragma once

#include "platform/rollbook/list.h"
#include "platform/toolbench/record_layout.h"

// Each built list supplies its procedure and how its record is stored.
using ListProcedure = std::remove_pointer_t<EdListTag::Procedure>;
ListProcedure AccntProc;
ListProcedure ClassProc;
ListProcedure ItemProc;
ListProcedure CustomStyleProc;
ListProcedure CurrencyProc;
ListProcedure ExchangeRateHistoryProc;
ListProcedure MTransProc;
ListProcedure MemoProc;
ListProcedure NTypeProc;
ListProcedure NameProc;
ListProcedure PayItemProc;
ListProcedure PayMethProc;
ListProcedure PriceLevelProc;
ListProcedure SalesRepProc;
ListProcedure SalesTaxCodeProc;
ListProcedure ShipProc;
ListProcedure TermsProc;
ListProcedure ToDoProc;
extern const DataListInfo accntInfo;
ListProcedure VehicleProc;
extern const DataListInfo classInfo;
extern const DataListInfo itemInfo;
extern const DataListInfo currencyInfo;
extern const DataListInfo exchangeRateInfo;
extern const DataListInfo mTransInfo;
extern const DataListInfo memoInfo;
extern const DataListInfo nameInfo;
extern const DataListInfo nameTypeInfo;
extern const DataListInfo payItemInfo;
extern const DataListInfo payMethInfo;
extern const DataListInfo priceLevelInfo;
extern const DataListInfo salesRepInfo;
extern const DataListInfo salesTaxCodeInfo;
extern const DataListInfo shipInfo;
extern const DataListInfo styleInfo;
extern const DataListInfo termInfo;
extern const DataListInfo toDoInfo;
extern const DataListInfo vehicleInfo;

// By the day of which a to-do reminds.
int ToDoCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);

// The orders of the chart of accounts.
using ListOrder = std::remove_pointer_t<EdListTag::Compare>;
ListOrder AViewCompare, ANameCompare, ANumCompare, QualifiedAccntCompare;
// The orders of payroll items: by type and name, and by name alone.
int PayItemViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PayItemNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);

// What an item is called on sales forms: at most 4096 bytes, and cut to 22. Empty without an item.
void CopyItemDescription(int recNum, char* buffer);
void CopyItemShortDescription(int recNum, char* buffer);

// The picture of the button that shows how much of an item there is at each site.
void LoadAvailabilityButtonBitmap();
void FreeAvailabilityButtonBitmap();
