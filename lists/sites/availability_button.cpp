// The ways to the availability dialog: its command, and the button in the quantity field of a line.
#include "lists/sites/availability_button.h"

#include <utility>

#include "lists/items/item_line_dialog.h"
#include "lists/sites/itemavailability.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/field_button.h"

namespace {
constexpr int buttonPicture = 1332;
// Owned by this file; null until it is loaded and again after it is freed.
HBITMAP picture = nullptr;
}  // namespace

void LoadAvailabilityButtonBitmap() {
    // Frees an earlier picture first, so that loading twice doesn't leak a bitmap handle.
    FreeAvailabilityButtonBitmap();
    picture = LoadBitmapA(GetOVWinInstance(), buttonPicture);
}

// The variable is null before the handle is deleted, so a second call can't delete the same bitmap
// again.
void FreeAvailabilityButtonBitmap() { DeleteObject(std::exchange(picture, nullptr)); }

namespace ItemAvailability {
namespace {

// The command, both ways of executing it and the button go through this one object, which keeps
// the names of the command and its arguments in one place.
constexpr ItemLineDialog dialog{.command = "ovw:item_availability_dialog",
                                .itemArgument = "RecordNumber1",
                                .unitArgument = "RecordNumber2",
                                .siteArgument = "RecordNumber3",
                                .buttonName = "ItemAvailability",
                                .show = ItemAvailabilityDialog::ShowDialog};

class ItemAvailabilityDialogCommand final : public OVCommand {
  public:
    ItemAvailabilityDialogCommand()
        : OVCommand(dialog.command, "Show the availability of an item.",
                    "recNum - item record number") {}

    // Quantity fields can be on modal forms, and the command has to run while one is open.
    bool IsExecutableFromModalState() const override { return true; }
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        dialog.Show(arguments);
        return Result::ok;
    }
};

class ItemAvailabilityInitMod final : CNotify<CNotifyInitMod> {
    // The command is added on this notification and not in a constructor, since the order in which
    // static objects of different source files are constructed isn't fixed.
    void OnNotify(const CNotifyInitMod*) override {
        OVCommands.Add(new ItemAvailabilityDialogCommand);
    }
} addCommand;

int OnAvailabilityButton(FieldButton* button, ButtonMsgTag message) {
    // Only a click does something; other messages are ignored.
    if (message == buttonClicked) ExecuteAvailabilityCommand(ButtonGetRefCon(button));
    return 0;
}

}  // namespace

void ExecuteAvailabilityCommand(const int& item, const int& unit, const int& site,
                                const DateType32& date) {
    dialog.Execute(item, unit, site, date);
}

void ExecuteAvailabilityCommand(FormObjTag* hFormObj) { dialog.Execute(hFormObj); }

// Brings the button of a quantity field into line with the item. Without the inventory preference
// the field is left as it is. An item that isn't kept in inventory loses the button, which an
// earlier item may have left there. Otherwise the button is set up with the item, unit, date and
// site of this call, so a caller has to call again when one of them changes.
void TurnOnOffQtyWAvlBtn(FormObjTag* hFormObj, const CItem& item, const CUnit& unit,
                         const DateType32& date, const CSite& site) {
    if (!Util::Ops::Verify(hFormObj, "hFormObj") ||
        !Util::Ops::Verify(FormObjIsQuantity(hFormObj),
                           "hFormObj->u.edit.fieldType == FIELD_QTYWBTN || "
                           "hFormObj->u.edit.fieldType == FIELD_QFQNTY")) {
        return;
    }
    if (!PrefGetPrefHandle() || !PrefGetPrefHandle()->GetInventory()) return;
    if (item.IsNotValid() || !item.IsInventoryOrAssembly()) return DestroyFieldButton(hFormObj, 1);
    FieldButton* button = CreateFieldButton(hFormObj, OnAvailabilityButton, picture);
    dialog.Give(*button, item, unit, date, site);
    // The type of onKey picks the overload that is stored here.
    button->onKey = ExecuteAvailabilityCommand;
}

}  // namespace ItemAvailability
