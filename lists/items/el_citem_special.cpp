// Special items: those that the application needs once in each company, and makes when it first
// asks for them.
#include <optional>

#include "frame/free_name.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/item_roles.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/errors.h"

using namespace OvEnumerations;

namespace {

// String lists, by the special type.
constexpr int names = 3232, descriptions = 3242;
// A row has three bits for it.
constexpr int lastSpecial = 7;

// The first three special types each need a kind of their own, and every other one is made as a
// service item. A special type added later becomes a service unless it gets a case here.
ItemTypeType TypeOf(SpecialItemType special) {
    switch (special) {
        case SPECIAL_ITEM_GROUP:
            return ITEM_GROUP;
        case SPECIAL_ITEM_SUBTOTAL:
            return ITEM_SUBTOTAL;
        case SPECIAL_ITEM_FINANCE_CHARGE:
            return ITEM_OTHER_CHARGE;
        default:
            return ITEM_SERVICE;
    }
}

// Leaves the element without a record when there is none.
bool LocateSpecial(CItem& item, SpecialItemType special) {
    // FindSpecial's answer of zero means no such item, so the element ends up either on the item
    // found or without a record, never on the one it had before.
    item.SetRecNum(ItemRoles::FindSpecial(special));
    return item.GetRecNum() != 0;
}

// The SDK's caller is told which rule the barcode broke. A failure without a case here comes back
// as specialNotFound, with no message shown, since this path doesn't go through NotCreated.
CItem::FindSpecialItemReturnCode RefusalOfBarcode(ResultCode result) {
    switch (result) {
        case ItemResult::barcodeInvalid:
            return CItem::specialBarcodeInvalid;
        case ItemResult::barcodeOfOtherItem:
            return CItem::specialBarcodeOfOtherItem;
        case ItemResult::barcodeLooksGenerated:
            return CItem::specialBarcodeLooksGenerated;
        case ItemResult::barcodeInUse:
            return CItem::specialBarcodeInUse;
        default:
            return CItem::specialNotFound;
    }
}

// specialNotFound is also what a plain search without a match returns. A failed creation differs
// only in the message shown here, so call this where the user should hear of it.
CItem::FindSpecialItemReturnCode NotCreated() {
    constexpr int fatalErrors = 1348, noSpecialItem = 315;
    FatalErrorHandler(fatalErrors, noSpecialItem);
    return CItem::specialNotFound;
}

}  // namespace

// Creates the item when the company has none. The outcome of the search isn't passed on: after a
// refusal the record number is zero, and the caller has to look at that.
CItem::CItem(SpecialItemType special, FeatureType feature) : CItem(feature) {
    if (IsExclusiveMode() && !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
    FindSpecial(special, specialCreate);
    if (!CItem::SpecialSetup()) ValidateRecNum();
}

// The first look takes no lock, as the item mostly exists already. Only specialCreate goes on to
// lock the list; then comes a second look, because another user may have made the item in between.
// Without that second look, two users could each make one.
CItem::FindSpecialItemReturnCode CItem::FindSpecial(SpecialItemType special,
                                                    SpecialActionType action,
                                                    const Util::TString& externalIdent,
                                                    const Util::TString& barcode,
                                                    bool takesBarcode) {
    SetRecNum(0);
    if (!PrefGetPrefHandleRef() || special <= SPECIAL_ITEM_NONE || special > lastSpecial) {
        return specialNotFound;
    }
    if (LocateSpecial(*this, special)) return specialFound;
    // Nobody else may make it at the same time.
    std::optional<BlockingListLock> lock;
    if (action == specialCreate) lock.emplace(GetList());
    // Reached by a mere search and by a refused lock alike: both get a fresh list, so that an item
    // just made elsewhere is still found before giving up.
    if (!lock || !*lock) EdListRefreshList(GetList()).LogFailure();
    if (LocateSpecial(*this, special)) return specialFound;
    if (!lock) return specialNotFound;
    if (!*lock) return NotCreated();

    // A separate element is filled in, so that a refusal halfway leaves none of its values in this
    // one, which takes over just the record number.
    CItem made(newRecNum, featurePlain);
    const FindSpecialItemReturnCode result =
        made.CreateSpecial(special, externalIdent, barcode, takesBarcode);
    if (result == specialCreated) SetRecNum(made.GetRecNum());
    return result;
}

// Of a new element.
CItem::FindSpecialItemReturnCode CItem::CreateSpecial(SpecialItemType special,
                                                      const Util::TString& externalIdent,
                                                      const Util::TString& barcode,
                                                      bool takesBarcode) {
    // Cut to what the field holds without its terminator, so a longer identifier is shortened
    // rather than refused.
    const std::string ident(externalIdent.Mid(0, sizeof(Fields::externalIdent) - 1).c_str());
    if (!ident.empty() && Result::Failed(SetExternalIdent(ident.c_str())))
        return specialIdentExists;
    if (!barcode.IsEmpty()) {
        const ResultCode result = SetBarcodeForSDK(barcode.c_str(), takesBarcode);
        if (Result::Failed(result)) return RefusalOfBarcode(result);
    }
    // The identifier and barcode come first because their refusals return a reason without a fatal
    // error. From here on, failures are reported by NotCreated.
    if (!AllTaken(
            {SetName(FreeName<CItem>(Text(names, special), sizeof(ItemFields::name) - 1).c_str()),
             SetType(TypeOf(special)), SetLongDesc(Text(descriptions, special).c_str())})) {
        return NotCreated();
    }
    InternalSetSpecial(special);
    InternalSetQtyOnHand(ItemAmounts::noQuantity);
    if (special == SPECIAL_ITEM_FINANCE_CHARGE &&
        !AllTaken(
            {SetPostAccnt(CAccnt(CDynamicPrefs::GetFinChrgAccnt().GetRecNum(), featurePlain))})) {
        return NotCreated();
    }
    if (GetType() == ITEM_GROUP) SetPrintSubs(true);
    if (!Has(ItemKind::price)) {
        SetTaxable(false);
        SetProperSalesPrice(noAmount);
    }
    // The barcode is written after the item's own record, and if that leaves the element changed,
    // the record is written again. The first failing step skips the rest, the commit included.
    // Being a lambda, it also ends the transaction before NotCreated shows its message.
    const auto write = [&] {
        DBMgr::DMTransactionHelper transaction;
        return Succeeded(transaction.GetStatus()) && WriteToDisk() &&
               Succeeded(WriteBarcode(true)) && (!IsDirty() || WriteToDisk()) &&
               Succeeded(transaction.Commit());
    };
    return write() ? specialCreated : NotCreated();
}
