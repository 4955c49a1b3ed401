// What the engine asks the item list about an edit form: to set it up, to fit it to its item, and
// where the application can point in it.
#include "frame/refused_setters.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_form.h"
#include "lists/items/el_item_types.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/markup_calc.h"
#include "platform/formsmith/form_messages.h"
#include "platform/formsmith/screen_area.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/nudge.h"
#include "platform/rollbook/added_through_field.h"
#include "platform/rollbook/barcode_scans.h"
#include "platform/rollbook/item_messages.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace ItemForm;
using namespace OvEnumerations;
using Util::Ops::Verify;

namespace {

// The vendors that are tax agencies, or the others.
class TaxAgencyCustomFilter final : public FOEditFilter, public PreparesAdded {
  public:
    // InitForm removes the filter of an earlier set-up by this number before it adds a new one, so
    // the number must differ from that of any other filter on the same field.
    static constexpr short filterClass = 43;

    explicit TaxAgencyCustomFilter(bool agencies) : m_agencies(agencies) {}
    // The cast is unchecked, so the filter may only sit on a field whose list holds CName
    // elements. The flag is compared with zero first, so that any other value counts as an agency.
    bool Admits(const CAbstractEdListElement& name) const override {
        return (static_cast<const CName&>(name).GetIsTaxAgency() != 0) == m_agencies;
    }
    // A name added through the field gets the very flag that Admits asks for. Without it the field
    // would turn away the vendor that was just made in it.
    void Prepare(CAbstractEdListElement& name) const override {
        auto& vendor = static_cast<CName&>(name);
        TakenOrTold(vendor, {vendor.SetIsTaxAgency(m_agencies)});
    }
    short GetClass() const override { return filterClass; }

  private:
    const bool m_agencies;
};

// The item's own rules come first and the other modules are asked last, so IsApproved isn't called
// for a type that is fixed anyway. A finance charge always keeps its type. A new item may change
// it unless it is a fixed asset, and otherwise ItemTypeCanChange decides.
bool MayChooseType(CItem& item) {
    const ItemTypeType type = item.GetType();
    return !item.IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE) &&
           ((item.IsNew() && type != ITEM_FIXED_ASSET) || ItemTypeCanChange(type)) &&
           IsApproved(changeType, item);
}

void FitTypeField(FormWinTag* form, CItem& item) {
    // Where no types are offered, the field stays as enabled or disabled as it was.
    if (OfferItemTypes(form, item)) Enable(form, MayChooseType(item), typeField);
    // A copy keeps the type of its original.
    bool& keepsType = StateOf(form).keepsType;
    // The flag moves from the item to the state of the edit, because it is cleared on the item
    // below. When the title is set again, only the state still knows that the type is fixed.
    if (item.GetIsItemBeingDuplicated()) keepsType = true;
    // Comes after Enable, which may just have opened the field.
    if (keepsType) FormWinDisableObj(form, typeField);
    item.SetIsItemBeingDuplicated(false);
}

// The buttons close the gaps that those leave which the item doesn't have.
void RaiseButtons(FormWinTag* form, const CItem& item) {
    constexpr short lineHeight = 17;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    // A positive count moves the object up, a negative one down and 0 leaves it. The line height
    // is in form units and is turned into pixels here.
    const auto raise = [&](short object, int lines = 1) {
        FMOffsetObjRect(form, object, 0, -lines * FormPosition2PixelV(lineHeight, false));
    };
    // Tells whether the object is there and shown, since only then do the lines it went up count
    // for the button below it.
    const auto raiseShown = [&](short id, int lines = 1) {
        const FormObjTag* object = form->Find(id);
        if (object && object->shown) raise(id, lines);
        return object && object->shown;
    };
    const bool hasStock = item.IsInventoryOrAssembly();
    const bool isPlain = item.Has(ItemKind::plain);
    const bool isTracked =
        preferences.GetSerialNumberTracking() || preferences.GetLotNumberTracking();
    // Stock items go up one line where serial or lot numbers are tracked, and everything else goes
    // up two.
    int lines = hasStock && isTracked ? 1 : 2;

    int more = 0;  // for the button of the quantity discounts
    if (item.IsNotNew()) {
        for (const short button :
             std::initializer_list<short>{notesButton, customFieldsButton, spellingButton,
                                          serialNumbersButton, printButton, includesTaxBox}) {
            raiseShown(button);
        }
        if (item.Has(ItemKind::markup)) raiseShown(editMarkupButton);
        raise(inactiveBox);
        if (isPlain && !item.GetIsPassedThru()) more = 1;
    } else {
        if (item.GetType() == ITEM_ASSEMBLY) raiseShown(printButton);
        // With tracking on, a new stock item has 1 - 1 = 0 lines and its discount button stays in
        // place. Without tracking it goes up 2 - 1 = 1 line.
        if (hasStock || (isPlain && item.GetIsPassedThru())) more = -1;
    }
    // An existing plain item that isn't passed through has 2 lines and 1 more, so this button
    // rises by 3. The price rules button then rises by 3 too, or by 4 where the item shows no
    // discount fields. If the discount button is hidden, the extra line isn't counted.
    if (raiseShown(qtyDiscountButton, lines + more)) lines += more;
    raise(priceRulesButton, item.GetShowItemQtyDiscountFields() ? lines : lines + 1);
}

// What follows each layout of the form.
void FitButtons(FormWinTag* form, CItem& item) {
    CItemEditStateType& state = StateOf(form);
    // Has to be read before anything below touches the item, since setting the markup can by
    // itself make the edit look changed.
    const bool wasEdited = item.IsEditDataDirty(&state);
    // The moves in RaiseButtons are relative to the present places, so they are made once for each
    // state of an edit. A second run would push the buttons further up.
    if (!std::exchange(state.areButtonsPlaced, true)) {
        RaiseButtons(form, item);
        if (item.IsNew()) {
            const bool isAmount = item.GetCurrentMarkupType() == MarkupHelper::MarkupCalc::asAmount;
            TakenOrTold(item, {item.SetMarkup(isAmount ? BalType() : ItemAmounts::zeroPercent)},
                        form);
        }
    }
    item.ShowItemQtyDiscount(form);
    item.ShowItemMarkup(form, true);
    item.SetMarkupLbl(form);
    // Worked out on every call, not just the first: the button needs enhanced pricing, a saved
    // item and a type for which price rules are active.
    const bool hasRules = PrefGetPrefHandleRef()->GetEnhancedPricing() && item.IsNotNew() &&
                          CItem::IsPriceRuleActiveForThisItemType(item.GetType());
    Show(form, hasRules, priceRulesButton);
    // A markup that only follows from cost and price is no change that a person could lose.
    if (!wasEdited && item.IsEditDataDirty(&state)) item.FeatureSpecialSetup();
}

void InitForm(FormWinTag* form, CItem& item, short view) {
    // Must come first, as the next line uses the form's barcodes at once.
    FormWinAcceptBarcodes(form);
    const FormAssignedBarcode* scanned = FormBarcodes::Of(form)->GetAssignedBarcodeData();
    // A scanned code only fills an empty field of a new item, so it replaces neither a barcode
    // already entered nor that of a saved item.
    if (scanned && item.IsNew() && !*item.GetBarcode()) {
        TakenOrTold(item, {item.SetBarcodeAfterValidation(scanned->GetBarcode())}, form);
        FormWinRefreshObj(form, barcodeField);
    }
    // It lays the form out. When a form starts anew, nobody asks for its buttons afterwards.
    const bool hadButtons = StateOf(form).areButtonsPlaced;
    item.InitializeEditForm(form, view);
    // On the first set-up the buttons wait for ELMSG_PLACE_FORM_OBJECTS. The flag is read before
    // the layout because FitButtons sets it, and a later reading could not tell the two cases
    // apart.
    if (hadButtons) FitButtons(form, item);

    ShowDiscountTaxNote(form, item);
    if (SeedbankCachedValues::UsingExtendedTaxModel()) {
        // A form is set up anew for each of its items.
        FOEditRemoveFilter(form->Find(taxAgencyField), TaxAgencyCustomFilter::filterClass, 0, 0);
        FOEditAddFilter(form->Find(taxAgencyField), new TaxAgencyCustomFilter(true));
    }
    const bool hasStock =
        item.IsNotNew() && item.IsInventoryOrAssembly() && PrefGetPrefHandleRef()->GetInventory();
    FormWinSetObjTitle(form, notesButton, hasStock ? "New Note" : "No&tes");
}

void FollowInactiveFlag(const ItemCall& call) {
    CItem* item = FollowHiddenFlag(call);
    if (!item) return;
    // Setting the item inactive asks anew whether the box may be used in this view. Making it
    // active opens the box only for an item with a parent, and otherwise leaves it as it is.
    if (call.Number() == setInactive) {
        Enable(call.Form(), !item->InactiveEditCheckboxNotAllowed(call.view), inactiveBox);
    } else if (item->HasAParent()) {
        FormWinEnableObj(call.Form(), inactiveBox);
    }
    FormWinRefreshObj(call.Form(), inactiveBox);
}

// The current field must pass its own check before the code is looked at. The answer is false
// without an item, a text or barcodes on the form, or when either check fails.
bool TakeBarcode(FormWinTag* form, const char* text) {
    // Leaving the current field may ask a question, during which the scanner goes on.
    static bool isRunning = false;
    // Shared by all forms. A scan that arrives during another is answered as taken but dropped.
    if (std::exchange(isRunning, true)) return true;
    auto* item = static_cast<CItem*>(EdListGetFormElement(form));
    const bool isTaken = item && text && FormBarcodes::Of(form) && FormMgrValidateCurObj(form) &&
                         ItemValidateBarcodeField(form, item, text, true);
    // Reached whether or not the code was taken. A return placed between the two lines would block
    // every later scan.
    isRunning = false;
    return isTaken;
}

// The application has numbers of its own for what it points at.
void GetArea(const FormWinTag* form, std::int64_t pointedAt, RECT* area) {
    constexpr std::pair<int, Object> objects[] = {{1032, costOverrideField},
                                                  {1049, marginText},
                                                  {1050, reorderMaxField},
                                                  {1056, qtyDiscountButton}};
    const auto* found = std::ranges::find(objects, pointedAt, &std::pair<int, Object>::first);
    // For an unknown number, or the discount button without enhanced pricing, the caller's area
    // stays untouched.
    if (found == std::end(objects) ||
        (found->second == qtyDiscountButton && !PrefGetPrefHandleRef()->GetEnhancedPricing())) {
        return;
    }
    *area = {};
    if (const FormObjTag* object = form->Find(found->second)) {
        const FormRect& place = object->place;
        // One pixel here and two from InflateRect leave a margin of three on each side: an object
        // at left 10 with width 50 gives 9 to 61, then 7 to 63, before the shift to screen
        // coordinates.
        POINT first{place.left - 1, place.top - 1};
        POINT last{place.left + place.width + 1, place.top + place.height + 1};
        ClientToScreen(form, &first);
        ClientToScreen(form, &last);
        *area = {first.x, first.y, last.x, last.y};
    }
    InflateRect(area, 2, 2);
}

// Both tool tip messages ask this, so that a tip is announced for the same objects that get a
// text.
bool HasToolTip(std::int64_t object) {
    return object == expandPanelButton || object == collapsePanelButton;
}

}  // namespace

bool ItemForm::OfferItemTypes(FormWinTag* form, CItem& item) {
    // Without a list the form keeps the one it has. Otherwise the new list passes into the form's
    // ownership.
    auto types =
        ItemLoadTypePick(&item, item.IsInventoryOrAssembly(), item.GetFixedAssetInitMode());
    if (!types) return false;
    FormWinSetObjPickListHandle(form, typeField, std::move(types));
    return true;
}

// An empty result means that the message isn't handled here, which is not the same as the answer
// 0.
std::optional<std::int64_t> AnswerItemForm(const ItemCall& call) {
    switch (static_cast<int>(call.message)) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(BuildEditForm(call.list, call.view, call.EditData(),
                                          ListData::Pointer<FormWinTag>(call.lData2),
                                          call.lData3 != 0));
        case ELMSG_SET_FORM_TITLE: {
            SmallList::Answer(CItem::info, call);
            CItem& item = *call.Edited();
            FitTypeField(call.Form(), item);
            item.ChangeHiddenFieldUI(call.Form());
            Enable(call.Form(), !item.IsCostOverridden(), costField);
            if (item.IsNotNew()) item.ShowItemQtyDiscount(call.Form());
            return 0;
        }
        case ELMSG_INIT_EDIT_FORM:
            InitForm(call.Form(), *call.Edited(), call.view);
            return 0;
        case ELMSG_REPOSITION_FORM:
            call.Edited()->SetItemFormType(call.Form(), false);
            return 1;
        case ELMSG_PLACE_FORM_OBJECTS:
            FitButtons(call.Form(), *call.Edited());
            return 0;
        case ELMSG_FIT_FORM: {
            auto* hFormWin = ListData::Pointer<FormWinTag>(call.lData1);
            Verify(hFormWin, "hFormWin");
            if (hFormWin) FormMgrSetWindowSize(hFormWin);
            return 0;
        }
        case ELMSG_HIDDEN_FLAG_CHANGED:
            FollowInactiveFlag(call);
            return 0;
        case ELMSG_BARCODE_SCANNED:
            return TakeBarcode(ListData::Pointer<FormWinTag>(call.lData1),
                               ListData::Pointer<const char>(call.lData2));

        case ELMSG_DROP_FORM_SUBSCRIBER: {
            const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(call.Form()));
            // Only the subscriber goes, while the rest of the state remains. There may be no edit
            // or no state left, so both are tested.
            if (edit && edit->editState) {
                static_cast<CItemEditStateType*>(edit->editState)->subscriber.reset();
            }
            return 0;
        }
        case ELMSG_EDIT_FORM_DESTROYED: {
            CItem* pcItem = call.Edited();
            Verify(pcItem, "pcItem");
            // The watcher holds a bare pointer to this form and must not outlive it.
            if (pcItem) pcItem->RemovePrefWatcher();
            FormWinIgnoreBarcodes(call.Form());
            CNotify<CNotifyNudgeHighlighter>::NotifyAll({"AddItemFormClosed"});
            return 0;
        }

        case ELMSG_GET_FORM_HELP:
            // Only a fixed asset names a help topic of its own. For other types the string is left
            // alone and 0 is returned.
            if (call.Edited()->GetType() != ITEM_FIXED_ASSET) return 0;
            *call.String() = "HAP_FA_ITEMEDIT";
            return 1;
        case ELMSG_GET_DROP_WIDTH:
            return call.lData1 == unitSetField ? 160 : 0;
        case ELMSG_GET_DROP_COLUMN:
            if (call.lData1 == unitSetField) *ListData::Pointer<short>(call.lData2) = 100;
            return 0;
        case ELMSG_QUERY_HAS_TOOL_TIP:
            return HasToolTip(call.lData3);
        case ELMSG_GET_TOOL_TIP:
            if (auto* tip = ListData::Pointer<Util::TString>(call.lData2);
                tip && HasToolTip(call.lData3)) {
                constexpr int tips = 7600;
                *tip = Text(tips, call.lData3 == expandPanelButton ? 1 : 2).c_str();
            }
            return 1;

        case ELMSG_QUERY_FORM_HAS_AREA:
            *call.Byte() = call.Edited()->IsInventoryOrAssembly();
            return 0;
        case ELMSG_GET_FORM_AREA:
            GetArea(call.Form(), call.Number(), call.Area());
            return 0;
        case ELMSG_GET_FORM_AREA_KIND: {
            const auto* item = static_cast<const CItem*>(
                EdListGetFormElement(ListData::Pointer<FormWinTag>(call.lData3)));
            // The number is written for stock items only, so the caller's value stands for all
            // others.
            if (item && item->IsInventoryOrAssembly()) {
                *ListData::Pointer<std::int32_t>(call.lData1) = item->GetView();
            }
            return 0;
        }
        default:
            return {};
    }
}
