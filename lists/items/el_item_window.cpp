// The windows of the item list and of the fixed assets: their columns, what they follow while they
// are open, and the commands of their menu.
#include <map>

#include "frame/proxies.h"
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_commands.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_notifications.h"
#include "lists/items/el_item_paper.h"
#include "lists/items/pricemarkupdlg.h"
#include "lists/items/whereuseddlg.h"
#include "platform/attachdesk/attachments.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/eventtally/functions.h"
#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/dictionary_bitmaps.h"
#include "platform/hostframe/desktop.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/export.h"
#include "platform/rollbook/barcode_scans.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/voucherforms/adjust_prices.h"

using namespace OvEnumerations;
using Util::Ops::Verify;

namespace {

// The answers to ELMSG_GET_OBJECT_OF_FIELD for the attachments field and to ELMSG_GET_VIEW_WINDOW
// for the fixed assets.
constexpr short attachButton = 1115, fixedAssetWindow = 15027;

void Nudge(const char* event) { CNotify<CNotifyNudgeHighlighter>::NotifyAll({event}); }

// -- Columns

enum UnitMode { noUnits = 0, oneUnit = 1, severalUnits = 2 };

// Nothing for a mode that there isn't, which is logged.
std::optional<UnitMode> GetUnitMode(const PrefsTag& preferences) {
    const int mode = preferences.GetUoMFeature();
    // The number is checked before the cast. Without a mode FitColumns leaves the unit column as
    // it is, and IsFieldHidden hides none of the unit fields.
    if (mode >= noUnits && mode <= severalUnits) return static_cast<UnitMode>(mode);
    Util::Ops::Log(Util::Ops::hardError, "Invalid Unit of Measure mode " + std::to_string(mode));
    return {};
}

// Without the preferences from before, each of the columns is set.
void FitColumns(EdListWindow* window, const PrefsTag& now, const PrefsTag* before) {
    const auto fit = [&](ItemField::Field field, auto preference) {
        // A column is touched only when its own preference has changed. Otherwise a change of any
        // other preference would undo what a person has shown or hidden in the window.
        if (before && (before->*preference)() == (now.*preference)()) return;
        if ((now.*preference)()) {
            PopupShowColumn(window, field);
        } else {
            PopupHideColumn(window, field);
        }
    };
    fit(ItemField::qtyOnHand, &PrefsTag::GetInventory);
    fit(ItemField::qtyOnSalesOrder, &PrefsTag::GetSalesOrderEnableFlag);
    // The mode is a number here, so 0 hides the column and both 1 and 2 show it. A change from 1
    // to 2 shows it once more.
    if (GetUnitMode(now)) fit(ItemField::unit, &PrefsTag::GetUoMFeature);
}

// `use` says where the field would be shown, and `component` whose it is.
bool IsFieldHidden(std::int64_t field, std::int64_t use, std::int64_t component) {
    constexpr int inColumns = 2, inSearches = 3;
    const PrefsTag* pPreferences = PrefGetPrefHandleRef();
    // Price levels are decided by their component alone, before the use and the number of the
    // field are looked at.
    if (component == ItemField::priceLevels) {
        return pPreferences && !pPreferences->GetPriceLevelActive();
    }
    // The fields from unit to shippingUnit must stand together in the numbering of ItemField,
    // because they are tested as one range.
    if ((use != inColumns && use != inSearches) || field < ItemField::unit ||
        field > ItemField::shippingUnit) {
        return false;
    }
    Verify(pPreferences, "pPreferences");
    const std::optional<UnitMode> mode = pPreferences ? GetUnitMode(*pPreferences) : std::nullopt;
    // With one unit the unit itself stays and the others in the range are hidden; with several all
    // of them stay. Without preferences there is no mode, and nothing is hidden.
    return mode == noUnits || (mode == oneUnit && field != ItemField::unit);
}

std::int64_t CountRowLines(std::span<const std::int32_t> fields, std::int64_t baseHeight) {
    Verify(baseHeight > 0, "baseHeight > 0");
    // The height is tested again after Verify, because it divides below. Rows without a barcode
    // take one line.
    if (baseHeight < 1 || std::ranges::count(fields, ItemField::barcodeImage) == 0) return 1;
    const int height = DictionaryBarcodeBitmaps("OV:0123456").GetBitmapHeight(1);
    // Rounds up to whole lines: an image 25 high over lines of 10 gives (24 + 10) / 10 = 3, and
    // one 20 high gives 2.
    return std::max<std::int64_t>((height - 1 + baseHeight) / baseHeight, 1);
}

// -- What an open window follows

// The rows show the names of accounts.
class ElItemPopEdListChanged final : CNotify<CNotifyDataEdListElementForUI> {
  public:
    explicit ElItemPopEdListChanged(EdListWindow* window) : m_window(window) {}

  private:
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        // Of the kinds of change, those numbered after elementMerged are passed over, as are
        // changes in lists other than the accounts.
        if (change->m_kind <= elementMerged && change->m_list == GetAccntListPtr()) {
            PopupInval(m_window, 0);
        }
    }

    EdListWindow* const m_window;
};

class ElItemPopPrefsChanged final : CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit ElItemPopPrefsChanged(EdListWindow* window) : m_window(window) {}

  private:
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        // Without the old preferences the null goes on to FitColumns, which then sets all of its
        // columns.
        if (change->m_hNewPrefs) FitColumns(m_window, *change->m_hNewPrefs, change->m_hOldPrefs);
    }

    EdListWindow* const m_window;
};

// Keeps the type of the list and not the window, so it doesn't matter whether the window is still
// open when the message is processed.
class ItemPopUpFinishedMsg final : public AppMsg {
  public:
    explicit ItemPopUpFinishedMsg(EdListTypeType list) : m_list(list) {}
    void ProcessMsg() override {
        if (m_list == EL_ITEM) CNotify<CNotifyItemPopupCreated>::NotifyAll({});
    }

  private:
    const EdListTypeType m_list;
};

// What listens on behalf of one window. The accounts are followed from the start; WindowOpened
// adds the other two where they apply.
struct WindowSubscribers {
    explicit WindowSubscribers(EdListWindow* window) : accounts(window) {}

    ElItemPopEdListChanged accounts;
    std::optional<ElItemPopPrefsChanged> preferences;
    std::optional<PopupBarcodes> barcodes;
};
// The subscribers are built in place, and a std::map doesn't move its entries, so their addresses
// hold while other windows open and close.
std::map<const EdListWindow*, WindowSubscribers> subscribers;

void WindowOpened(EdListWindow* window) {
    // A window that is already known keeps its entry, and with it the account subscriber it has.
    WindowSubscribers& own = subscribers.try_emplace(window, window).first->second;
    // Fixed assets have none of the columns that follow the preferences.
    if (window->m_help != "HAP_FIXED_ASSET_LIST") {
        // The columns are set once in full here; from then on the subscriber handles just the
        // differences.
        FitColumns(window, *PrefGetPrefHandleRef(), nullptr);
        own.preferences.emplace(window);
    }
    if (!InRestoreDesktop()) new ItemPopUpFinishedMsg(window->m_list->m_type);
    DocManUtil::ShowOneTimeMessage();
    if (BarcodeReader::GetUseScannerPref()) own.barcodes.emplace(window, EL_ITEM);
}

void WindowClosed(const EdListWindow* window) {
    // The subscribers hold a bare pointer to the window, so they must go with it, or the next
    // change would reach a window that is closed.
    subscribers.erase(window);
    Nudge("ItemListClosed");
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (preferences && preferences->IsItemProfitabilityEnhancementEnabled()) {
        Nudge("ItemListClosedItemProf");
    }
}

// The handler leaves through AnswerItemWindow as a bare pointer, and nothing here keeps or deletes
// it.
ElfListSubformHandler* NewSearchHandler(short view) {
    if (view == fixedAssetView)
        LogTrackingEvent(TrackingServiceInterface::usage, "OpenedFixedAssetItemList");
    Nudge("WarehouseManagement");
    return new ListSearchSubformHandler(SearchField::items);
}

// -- The menu

// What needs no selected item; the item enables the rest.
void EnableMenu(const SetMenuStateTag& state) {
    MenuInfo* menu = state.m_info;
    // A menu that isn't the window's own is left alone, both its commands and its lines.
    if (!menu || !menu->m_ownMenu) return;
    for (const int command : std::initializer_list<int>{
             menuShowInactive, menuInvoice, menuSalesReceipt, menuAdjustPrices, menuPrintList,
             menuImportItems, menuExportItems}) {
        GlueEnableMenuItem(state.m_menu, command);
    }
    // A line parts the report from what stands before it, and no line follows another.
    constexpr int line = 0;
    if (menu->Find(menuReport)) menu->InsertMenuItemA(menuReport, line, nullptr, MenuInfo::before);
    // The line just inserted may stand behind another one. Of neighbouring lines the first stays,
    // so command, line, line, report becomes command, line, report. Equal neighbours that are no
    // lines are kept.
    const auto repeated = std::ranges::unique(menu->m_items, [](const auto& a, const auto& b) {
        return a.command == line && b.command == line;
    });
    menu->m_items.erase(repeated.begin(), repeated.end());
}

void AddItem(EdListTag* list, short view, FixedAssetMode mode) {
    // Nothing is opened when the item forms that are in the way could not be closed.
    if (CloseItemForms(mode)) new ActivateEditMsg(list, view, mode, nullptr, false);
}

void OpenSpreadsheet(const std::string& command, const CItem& item) {
    // Any type but the two named goes to the list of services, also when no item is selected. A
    // non-inventory item gives "ovw:rapiddataentry?listname=part".
    const char* name = item.GetType() == ITEM_INVENTORY       ? "inventory"
                       : item.GetType() == ITEM_NON_INVENTORY ? "part"
                                                              : "service";
    OVCommands.Execute(command + "?listname=" + name).LogFailure();
}

void Attach(CItem& item) {
    bool hasAttachments = item.GetHasAttachments();
    AttachDialogForm::Display(ContextItemInfo(item), hasAttachments);
    // The dialog reports through the variable. The item is locked and written only if its flag
    // differs from that, so looking at attachments alone changes nothing.
    if (hasAttachments != item.GetHasAttachments()) {
        item.LockAndChangeAttachmentStatus(hasAttachments);
    }
}

// An item that a form edits is saved with that form, and any other at once.
short EditMarkup(const CItem& selected, short view) {
    for (FormWinTag* form : EdListGetEditForms(selected.GetList())) {
        auto& edited = static_cast<CItem&>(*EdListGetFormElement(form));
        // A new item has no record to be recognized by, so it matches just the very object in the
        // form. A saved one matches any form that edits the same element.
        if (&edited != &selected && (selected.IsNew() || !(edited == selected))) continue;
        if (!edited.AcquireWriteLockForEditMarkup(form)) return buttonCancel;
        const short button = AskForMarkup(edited, form);
        // The label is set after either button. The lock isn't released on this path, since the
        // change still waits in the form.
        edited.SetMarkupLbl(form);
        return button;
    }
    // No form has the item, so it is edited in a copy of its own, which must be locked before the
    // dialog asks.
    CItem item(selected.GetRecNum(), featureSeparateEdit);
    if (item.IsNotValid() || !item.AcquireWriteLockForEditMarkup(nullptr)) return buttonCancel;
    short button = AskForMarkup(item, nullptr);
    if (button == buttonOK) {
        // The undo is made before the save, while the file still holds the former state. It is
        // remembered only if the save succeeds, so a failed one leaves no step to take back.
        auto undo = std::make_unique<ElementUndo>(item.GetList(), view, item.GetRecNum());
        if (const ResultCode saved = item.Save(); Result::Failed(saved)) {
            EdListHandleReturn(saved, &item, nullptr);
            // To the caller a failed save looks like a cancelled dialog.
            button = buttonCancel;
        } else {
            ElementUndo::Remember(std::move(undo));
        }
    }
    // Reached after OK, after a cancel and after a failed save, so the lock doesn't outlast the
    // command.
    item.ReleaseAllLocks();
    return button;
}

std::int64_t RunCommand(const ItemCall& call) {
    constexpr int printing = 6, exporting = 54, itemListing = 365;
    CItem none(featurePlain);
    // Without a selected item the commands work on an empty one. This keeps the reference valid,
    // and those that need a real item test it with IsValid.
    CItem& item = call.Element() ? *call.Element() : none;
    const auto mayPrint = [&] {
        return ListPermissionAvailable(call.list->m_type, call.view, printing, &item, true, 0);
    };
    switch (call.Command()->id) {
        case menuNew:
            // The mode follows the window in front, so the same command can add a fixed asset
            // there; the next command asks for one in any case.
            AddItem(call.list, call.view, GetFixedAssetModeOfFrontWindow());
            return 1;
        case menuNewFixedAsset:
            AddItem(call.list, call.view, onlyFixedAssets);
            return 1;
        case menuReport:
            return SmallList::Answer(CItem::info, call);
        case menuPrintAssembly:
            if (mayPrint()) PrintAssembly(item, nullptr);
            return 1;
        case menuPrintFixedAsset:
            if (mayPrint()) PopFixedAssetPrint(nullptr, item.GetRecNum());
            return 1;
        case menuImportItems:
            OpenSpreadsheet("ovw:import_rde_excel", item);
            return 0;
        case menuExportItems:
            if (FeaturePermissionAvailable(exporting, 0)) ExportStdReport(itemListing);
            return 0;
        case menuPasteItems:
        case menuEditManyItems:
            OpenSpreadsheet("ovw:rapiddataentry", item);
            return 0;
        case menuAdjustPrices:
            // The prices are adjusted for one type of goods. A selected item of another type, such
            // as a subtotal, starts with the services.
            DoAdjustPrices(DoItemTypesMatch(item.GetType(), ITEM_ANY_GOODS) ? item.GetType()
                                                                            : ITEM_SERVICE);
            return 1;
        case menuAttach:
            if (item.IsValid()) Attach(item);
            return 0;
        case menuEditMarkup:
            return EditMarkup(item, call.view);
        case menuWhereUsed:
            if (item.IsValid()) WhereUsedDlg().DoModal(item);
            return 0;
        default:
            return 0;
    }
}

}  // namespace

// An empty result means that the message isn't answered here, which is different from the answer
// 0.
std::optional<std::int64_t> AnswerItemWindow(const ItemCall& call) {
    switch (static_cast<int>(call.message)) {
        case ELMSG_GET_VIEW_WINDOW:
            return call.view == fixedAssetView ? fixedAssetWindow : 0;
        case ELMSG_LIST_WINDOW_OPENED:
            WindowOpened(call.Window());
            return 0;
        case ELMSG_LIST_WINDOW_CLOSED:
            WindowClosed(call.Window());
            return 0;
        case ELMSG_QUERY_LIST_EMPTY:
            return SmallList::Answer(CItem::info, call);
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() |= EdListWindow::ofMainLists | EdListWindow::ofItems;
            return 0;
        case ELMSG_GET_ELEMENT_FLAGS:
            // No report has anything to show of a group or a subtotal.
            if (const CItem& item = *call.Element(); item.IsNotNew()) {
                *call.Flags() &= ~EdListWindow::offersReports;
                // The flag is cleared first and then set again for the types that have reports, so
                // an earlier value doesn't show through. New items keep the flags they came with.
                if (item.GetType() != ITEM_GROUP && item.GetType() != ITEM_SUBTOTAL) {
                    *call.Flags() |= EdListWindow::offersReports;
                }
            }
            return 0;
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(NewSearchHandler(call.view));
        case ELMSG_QUERY_SEARCH_ENABLED:
            return call.lData1 == 1 && call.view != fixedAssetView;

        case ELMSG_GET_COLUMN_TITLE: {
            constexpr int separator = 15, beforeFurther = 24;
            // Column 15 is a dividing line. The first three numbers, 0 to 2, get no answer, and
            // the others take their text 24 places further on, so column 3 has text 27.
            if (call.Number() == separator) return call.AnswerText("-");
            if (call.Number() < 3) return {};
            return call.AnswerText(
                Text(Strings::columnTitles, beforeFurther + static_cast<int>(call.Number())));
        }
        case ELMSG_GET_OBJECT_OF_FIELD:
            return call.Number() == ItemField::hasAttachments ? attachButton : -1;
        case ELMSG_QUERY_FIELD_HIDDEN:
            return IsFieldHidden(call.lData1, call.lData2, call.lData3);
        case ELMSG_GET_ROW_LINES:
            // The fields come as an address and a count in the first two values, and the height of
            // a line in the third.
            return CountRowLines({ListData::Pointer<const std::int32_t>(call.lData1),
                                  static_cast<std::size_t>(call.lData2)},
                                 call.lData3);

        case ELMSG_ENABLE_MENU:
            EnableMenu(*call.Menu());
            return 0;
        case ELMSG_LIST_COMMAND:
            return RunCommand(call);
        case ELMSG_ADD_CONTEXT_COMMANDS:
            call.Commands()->Add(new ItemPrefBuildCommand);
            call.Commands()->Add(new ItemAvailabilityCommand);
            return 0;
        default:
            return {};
    }
}
