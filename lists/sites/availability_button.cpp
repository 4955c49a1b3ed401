// The ways to the availability dialog: its command, and the button in the quantity field of a line.
#include "lists/sites/availability_button.h"

#include <utility>

#include "lists/sites/itemavailability.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/field_button.h"
#include "platform/toolbench/dates.h"

namespace {
HBITMAP picture = nullptr;
}

void LoadAvailabilityButtonBitmap() {
    FreeAvailabilityButtonBitmap();
    picture = LoadBitmapA(GetOVWinInstance(), 1332);
}

void FreeAvailabilityButtonBitmap() { DeleteObject(std::exchange(picture, nullptr)); }

namespace ItemAvailability {
namespace {

constexpr char commandName[] = "ovw:item_availability_dialog";
constexpr char itemArgument[] = "RecordNumber1", unitArgument[] = "RecordNumber2",
               siteArgument[] = "RecordNumber3", dateArgument[] = "Date";

class ItemAvailabilityDialogCommand final : public OVCommand {
  public:
    ItemAvailabilityDialogCommand()
        : OVCommand(commandName, "Show the availability of an item.",
                    "recNum - item record number") {}

    bool IsExecutableFromModalState() const override { return true; }
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        if (!DBMgr::DBManager::GetActiveFileMgr()) {
            Util::Ops::Log(Util::Ops::hardError,
                           "A company file must be open to use this command.");
            return Result::ok;
        }
        CItem item(0, featurePlain);
        CUnit unit(0, featurePlain);
        CSite site(0, featurePlain);
        DateType32 date = GetSystemDate();
        arguments.GetEdListElem(itemArgument, item);
        arguments.GetEdListElem(unitArgument, unit);
        arguments.GetEdListElem(siteArgument, site);
        if (std::string day; arguments.GetString(dateArgument, day))
            StringToDate(day.c_str(), date);
        ItemAvailabilityDialog::ShowDialog(item, unit, date, site);
        return Result::ok;
    }
};

class ItemAvailabilityInitMod final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        OVCommands.Add(new ItemAvailabilityDialogCommand);
    }
} addCommand;

int OnAvailabilityButton(FieldButton* button, ButtonMsgTag message) {
    if (message == buttonClicked) ExecuteAvailabilityCommand(ButtonGetRefCon(button));
    return 0;
}

}  // namespace

void ExecuteAvailabilityCommand(const int& item, const int& unit, const int& site,
                                const DateType32& date) {
    CArguments arguments;
    arguments.PutString(itemArgument, std::to_string(item));
    arguments.PutString(unitArgument, std::to_string(unit));
    arguments.PutString(siteArgument, std::to_string(site));
    arguments.PutString(dateArgument, DateToString(date));
    OVCommands.Execute(commandName + ('?' + arguments.GetText())).LogFailure();
}

void ExecuteAvailabilityCommand(FormObjTag* hFormObj) {
    if (!Util::Ops::Verify(hFormObj, "hFormObj")) return;
    const FieldButton* button = FormObjGetFieldButton(hFormObj);
    if (!button) return;
    // A line without a date leaves the last part out.
    std::vector<Util::TString> parts;
    button->parameters.Split(",", parts);
    parts.resize(3);
    DateType32 date;
    StringToDate(parts[2].c_str(), date);
    ExecuteAvailabilityCommand(button->item, button->unit, std::atoi(parts[1].c_str()), date);
}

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
    button->item = item.GetRecNum();
    button->unit = unit.GetRecNum();
    button->parameters.Format("ItemAvailability,%d,%s", site.GetRecNum(),
                              DateToString(date).c_str());
    button->onKey = ExecuteAvailabilityCommand;
}

}  // namespace ItemAvailability
