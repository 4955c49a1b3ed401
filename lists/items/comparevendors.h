// How the application opens the dialog that compares the vendors of an item. Its command
// "ovw:compare_vendor_dialog" takes the arguments ItemData, UnitData, SiteData and Date, each of
// which may be missing.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/entrymill/view_types.h"

class CItem;
class CSite;
class CUnit;
class FormObjTag;

namespace CompareVendors {

// Runs the command with these record numbers.
void ExecuteCompareVendorDlgCommand(const int& item, const int& unit, const int& site,
                                    const DateType32& date);
// The same with what the button of a quantity field was given.
void ExecuteCompareVendorDlgCommand(FormObjTag* hFormObj);
// For the forms of transactions, whenever a line may have changed: on a purchase order, the
// quantity field of an inventory or non-inventory part has a button that opens the dialog.
void TurnOnOffRateBtn(FormObjTag* hFormObj, const CItem& item, const CUnit& unit,
                      const DateType32& date, const CSite& site, const TViewType& view);

}  // namespace CompareVendors
