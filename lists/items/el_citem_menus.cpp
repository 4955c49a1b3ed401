// What the menus and the buttons of the list window offer for the item that is selected there.
#include "frame/user_action.h"
#include "lists/items/el_citem.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/eventtally/functions.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/reportmill/report.h"
#include "platform/voucherforms/adjust_prices.h"

using namespace OvEnumerations;

namespace {

// The menus under the buttons of the list window.
enum WindowMenu : std::uint16_t {
    // SetPopMenuState compares these values with the context it is handed, so they must stay equal
    // to what the list window sends for each button.
    itemMenu = 100,
    activitiesMenu = 101,
    reportsMenu = 102,
    excelMenu = 115
};

// What only some items have in their menu.
struct Extra {
    int command;
    const char* text;
    const char* run = "";
};
constexpr Extra buildAssemblies{menuBuildAssembly, "Build Assemblies...", "ovw:buildAssembly"};
constexpr Extra availability{menuAvailability, "Current Availability",
                             "ovw:item_availability_dialog"};
constexpr Extra printFixedAsset{menuPrintFixedAsset, "Print Fixed Asset Item..."};
constexpr Extra writeChecks{menuCheck, "Write Checks", "ovw:check"};
constexpr Extra printAssembly{menuPrintAssembly, "Print Assembly Item..."};

// Brings one entry to the wanted state whatever the menu held before: absent if not offered,
// otherwise present and enabled. As the menu may still hold the entry from an earlier call, it is
// inserted when Find misses it; an existing entry keeps its place, and behind is then ignored.
void Offer(MenuInfo& menu, const Extra& extra, bool isOffered, int behind) {
    if (!isOffered) return menu.Remove(extra.command);
    if (!menu.Find(extra.command)) {
        menu.InsertMenuItemA(behind, extra.command, extra.text, MenuInfo::after);
    }
    // Looked up anew, because an entry inserted just above was not there for the first Find.
    MenuInfo::Item& item = *menu.Find(extra.command);
    item.run = extra.run;
    item.enabled = true;
}

void EnableCommands(HMENU menu, const CItem& item, bool offersUse) {
    // A braced list in a range loop needs one element type, which int{} gives it whatever types
    // the constants have.
    for (const int command : {int{menuEditManyItems}, int{menuNew}, int{menuNewFixedAsset}}) {
        GlueEnableMenuItem(menu, command);
    }
    // A new item has no record yet, so what works on a stored item stays untouched; the three
    // commands above need no selection.
    if (item.IsNew()) return;
    for (const int command : {menuEdit, menuDelete, menuUse, menuAttach, menuDuplicate}) {
        GlueEnableMenuItem(menu, command);
    }
    if (offersUse) GlueEnableMenuItem(menu, menuUseFromPopup);
    if (item.GetShowItemMarkupFields()) GlueEnableMenuItem(menu, menuEditMarkup);
    if (item.IsValidComponentTypeForAssembly()) GlueEnableMenuItem(menu, menuWhereUsed);
}

// Adds, moves or removes the entries that depend on the item's type and on the inventory
// preference. Without that preference, building and availability are left as they are.
void OfferExtras(MenuInfo& menu, const CItem& item, bool isActivities) {
    const bool hasInventory = PrefGetPrefHandleRef()->GetInventory();
    const bool isOwn = menu.m_ownMenu, isAssembly = item.GetType() == ITEM_ASSEMBLY;
    if (isActivities) {
        GlueEnableMenuItem(&menu, menuWhereUsed, item.IsValidComponentTypeForAssembly());
    }
    if (hasInventory) {
        // That of the fixed assets has checks instead.
        const bool isForAllItems = isActivities && !menu.Find(menuCheck);
        Offer(menu, buildAssemblies, (isOwn && isAssembly) || isForAllItems, menuAdjustPrices);
        if (isOwn && item.IsInventoryOrAssembly()) {
            Offer(menu, availability, true, menuReport);
        } else {
            // Offer never moves an entry. One that stands behind the report entry is therefore
            // taken out first, so that it can come back behind Build Assemblies.
            menu.Remove(availability.command);
            Offer(menu, availability, isForAllItems, menuBuildAssembly);
        }
    }
    if (!isOwn) return;
    const bool isAsset = item.GetType() == ITEM_FIXED_ASSET;
    Offer(menu, printFixedAsset, isAsset, menuReport);
    Offer(menu, writeChecks, isAsset && hasInventory, menuReport);
    Offer(menu, printAssembly, isAssembly && hasInventory, menuReport);
}

}  // namespace

void CItem::SetPopMenuState(SetMenuStateTag* state, short) {
    if (state->m_skip) return;
    const std::uint16_t place = state->m_context;
    const bool isOwn = state->m_info && state->m_info->m_ownMenu;
    const bool isOfWindow = isOwn || place == itemMenu || place == activitiesMenu ||
                            place == reportsMenu || place == excelMenu;
    // Tells whether a section has to be set up: for the item's own menu, when no menu is given,
    // for the button's menu, or for the matching menu of the menu bar.
    const auto isAbout = [&](WindowMenu menu, short inMenuBar) {
        return isOwn || !state->m_menu || place == menu || state->m_menuId == inMenuBar;
    };
    if (isAbout(itemMenu, MenuGetEditOffset())) {
        EnableCommands(isOfWindow ? state->m_menu : nullptr, *this, isOwn || place == itemMenu);
    }
    // OfferExtras works on the menu's description rather than its handle, so without one this
    // section is skipped.
    if (state->m_info && isAbout(activitiesMenu, MenuGetEditOffset())) {
        OfferExtras(*state->m_info, *this, place == activitiesMenu);
    }
    if (isAbout(reportsMenu, MenuGetReportsOffset())) {
        SetPopElfReportsMenuState(state, *this, IsNotNew() && Has(ItemKind::account));
    }
}

void CItem::UserAction(short action, FormWinTag*) {
    constexpr short adjustPrices = 0, showAttachments = 15053, showCategories = 15054;
    if (action == adjustPrices) {
        // Relies on the order of the item types: one that comes after ITEM_OTHER_CHARGE opens the
        // dialog with ITEM_SERVICE instead.
        DoAdjustPrices(GetType() <= ITEM_OTHER_CHARGE ? GetType() : ITEM_SERVICE);
    } else if (action == showAttachments) {
        CArguments arguments;
        arguments.PutString("ListType", "Items");
        arguments.PutEdListElem("RecordNumber", *this);
        arguments.PutString("Src", "Button");
        ExecuteCommandInCurrentContext("ovw:el_attachment?" + arguments.GetText()).LogFailure();
    } else if (action == showCategories) {
        OVCommands.Execute("ovw:category_domain").LogFailure();
        // The click is recorded even if the command failed, since that failure is just logged.
        LogUserActionTrackingEvent(TrackingServiceInterface::usage, "CATEGORIES",
                                   "GO_TO_CATEGORY_BUTTON", "Go to Category list button Clicked",
                                   "");
    }
}

unsigned char CItem::DoReport(unsigned char isOrvaReport, StandardReportType type) {
    constexpr short orvaReport = 23;
    // An invalid item is the one case that returns false; whether a report really opened is not
    // told to the caller.
    if (IsNotValid()) return false;
    if (isOrvaReport) {
        RptOrva(orvaReport, nullptr, GetList(), GetView(), this);
    } else {
        RptShowStdReport(type, 0);
    }
    return true;
}
