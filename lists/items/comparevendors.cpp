/*
 * Opens the vendor comparison in two ways, by a registered command and by a button on a quantity
 * field. Both rest on one constant description, which holds the command's name, its argument names
 * and the function that shows the dialog. TurnOnOffRateBtn gives the button the item, unit, date
 * and site of the line; a click or a key then hands the form object back to the same description.
 */
#include "lists/items/comparevendors.h"

#include "frame/module_pictures.h"
#include "lists/items/comparevendordlg.h"
#include "lists/items/item_line_dialog.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/field_button.h"

using namespace OvEnumerations;

namespace CompareVendors {
namespace {

constexpr ItemLineDialog dialog{.command = "ovw:compare_vendor_dialog",
                                .itemArgument = "ItemData",
                                .unitArgument = "UnitData",
                                .siteArgument = "SiteData",
                                .buttonName = "CompareVendors",
                                .show = CompareVendorsDialog::ShowDialog};

class CompareVendorsDialogCommand final : public OVCommand {
  public:
    CompareVendorsDialogCommand() : OVCommand(dialog.command, "", "") {}

    bool IsExecutableFromModalState() const override { return true; }
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        dialog.Show(arguments);
        return Result::ok;
    }
};

// Adds the command on the notification and not while static objects are being built, as their
// order across source files is not fixed and the command table might not be ready.
class CompareVendorsInitMod final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        OVCommands.Add(new CompareVendorsDialogCommand);
    }
} addCommand;

int RateButtonCallback(FieldButton* button, ButtonMsgTag message) {
    if (message == buttonClicked) ExecuteCompareVendorDlgCommand(ButtonGetRefCon(button));
    return 0;
}

}  // namespace

void ExecuteCompareVendorDlgCommand(const int& item, const int& unit, const int& site,
                                    const DateType32& date) {
    dialog.Execute(item, unit, site, date);
}

void ExecuteCompareVendorDlgCommand(FormObjTag* hFormObj) { dialog.Execute(hFormObj); }

void TurnOnOffRateBtn(FormObjTag* hFormObj, const CItem& item, const CUnit& unit,
                      const DateType32& date, const CSite& site, const TViewType& view) {
    if (!Util::Ops::Verify(hFormObj, "hFormObj") ||
        !Util::Ops::Verify(FormObjIsQuantity(hFormObj),
                           "hFormObj->u.edit.fieldType == FIELD_USERQNTY")) {
        return;
    }
    // With another view or the preference off, the field is left as it is, including a button it
    // may have. Removal happens only on a purchase order, when the line's item is of another type.
    if (view != TVIEW_PURCHORD || !PrefGetPrefHandleRef()->CanShowAlternateVendorsUI()) return;
    if (item.GetType() != ITEM_INVENTORY && item.GetType() != ITEM_NON_INVENTORY) {
        return DestroyFieldButton(hFormObj, 1);
    }
    FieldButton* button =
        CreateFieldButton(hFormObj, RateButtonCallback, GetCompareVendorsButtonBitmap());
    dialog.Give(*button, item, unit, date, site);
    // The type of onKey picks the overload, so a key does the same as a click.
    button->onKey = ExecuteCompareVendorDlgCommand;
}

}  // namespace CompareVendors
