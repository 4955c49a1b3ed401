// The dialog that shows an address in its parts. It opens on request, and by itself when a person
// leaves an address whose place lacks its state or ZIP code.
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "platform/basekit/text.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/text_lines.h"

using namespace OvEnumerations;

namespace {

// Numbers shared by the two forms' bindings. Those without a value count on from cityField, so
// defaultBox is 2947; one inserted in between would shift the rest away from the forms' layout.
enum : short {
    billToForm = 2930,
    shipToForm = 2931,
    streetsField = 2932,
    cityField = 2937,
    stateField,
    zipField,
    countryField,
    noteField,
    showAgainBox,
    customerLabel,
    jobLabel,
    jobNameLabel,
    nameField,
    defaultBox,
};
using NameForm::billToLines;

// A single ampersand in a caption marks the next letter as a shortcut instead of being shown, so
// "Smith & Sons" is passed as "Smith && Sons".
std::string AsCaption(const char* text) {
    Util::TString caption = text;
    caption.ReplaceAll("&", "&&", Util::LetterCase::exact);
    return caption.c_str();
}

// The state and checks of the address dialog for both kinds of address. `owner` tells them apart:
// null means a billing address, which has no name or default box. The caller fills the fields
// before Run and reads them back after OK.
struct AddressDetailsData final : Dialog {
    bool Run(FormWinTag* parent) {
        // The separate street lines are joined for a single edit field; OnEntered splits them
        // again into details.editedStreets, so the two must be kept in step.
        streets =
            GlueTELinesToString(details.editedStreets, sizeof(AddressLine), addressLines).c_str();
        std::vector<FormBinding> bindings{{streetsField, &streets},
                                          {cityField, &details.city},
                                          {stateField, &details.state},
                                          {zipField, &details.zip},
                                          {countryField, &details.country},
                                          {noteField, &details.note},
                                          {showAgainBox, &details.showsDialog}};
        if (owner) bindings.insert(bindings.end(), {{nameField, &name}, {defaultBox, &isDefault}});
        return RunModal(GetOVListsInstance(), owner ? shipToForm : billToForm, parent, bindings) ==
               buttonOK;
    }

    void OnReady() override {
        constexpr int addTitle = 116;
        FormWinCenterWindow(m_form);
        // Puts the cursor where the parser was unsure; 0 means that all was clear and leaves the
        // form's own choice.
        if (const short first = GetUnclearField()) FormWinSelectObj(m_form, first, 0);
        if (!owner) return;
        if (isNew) FormWinSetTitle(m_form, Text(Strings::formTitles, addTitle).c_str());
        FormWinSetObjTitle(m_form, customerLabel,
                           AsCaption(owner->GetParentRoot().GetName()).c_str());
        FormWinSetObjTitle(m_form, jobNameLabel, AsCaption(owner->GetName()).c_str());
        Show(m_form, owner->HasAParent(), jobLabel, jobNameLabel);
        Show(m_form, owner->GetType() != NAME_VENDOR, defaultBox);
    }

    short GetUnclearField() const {
        switch (details.result) {
            case Result::ok:
                return 0;
            case AddressResult::noPlace:
            case AddressResult::noCity:
                return cityField;
            case AddressResult::noState:
                return stateField;
            // Whatever other result the parser gives, the person starts at the ZIP code.
            default:
                return zipField;
        }
    }

    bool OnEntered(short object, const void* value) override {
        constexpr int looksLikeZip = 1759, tooManyLines = 4165;
        const auto* text = static_cast<const char*>(value);
        int warning = 0;
        // strspn gives the position of the first character that isn't a digit, so the test holds
        // if the text ends there. "12345" in the note is turned down, while "123" is too short and
        // "12345 rear" has other characters.
        if (object == noteField && std::strlen(text) >= 4 &&
            !text[std::strspn(text, "0123456789")]) {
            warning = looksLikeZip;
        } else if (object == streetsField &&
                   !GlueTEStringToLines(static_cast<const std::string*>(value)->c_str(),
                                        details.editedStreets, sizeof(AddressLine), addressLines)) {
            warning = tooManyLines;
        }
        if (warning) OVWarnMsgO(warning);
        return !warning;
    }

    // Ticking the show-again box changes a preference and not the address, so it mustn't cause the
    // address to be stored.
    void OnChanged(short object) override { isChanged |= object != showAgainBox; }

    bool OnSave() override {
        constexpr int taken = 105, missing = 112;
        Address named;
        named.SetName(name);
        // An existing address may keep its name, even in other capitals, since the check for a new
        // name would find the address itself. An empty name always goes through the check.
        if (!owner || (*name && !isNew && Util::EqualIgnoringCase(name, nameBefore.c_str())) ||
            !Result::Failed(owner->ValidateShipToAddressForAdd(named))) {
            return true;
        }
        const int title = *name ? taken : missing;
        OVWarnMsgWithHelpO(
            Text(Strings::questions, title).c_str(),
            Text(Strings::questions, title + 1, name, owner->GetParentRoot().GetName()).c_str(),
            "");
        FormWinSelectObj(m_form, nameField, 0);
        return false;
    }

    AddressDetailType details;
    std::string streets;
    bool isChanged = false;
    // Of a ship-to address.
    const CName* owner = nullptr;
    // As long as the name in Address, 20 characters and the end, so a name accepted here isn't cut
    // later.
    char name[21] = {};
    std::string nameBefore;
    bool isDefault = false, isNew = false;
};

// Whether the person has just left the block after changing it.
bool IsDue(CNameEditStateType::AddressBlockState& block, std::span<const short> objects,
           short object) {
    // Where the person is now is noted on every call. The change mark is cleared only when all the
    // other conditions hold, as && stops early, so a change made inside the block isn't lost
    // before the person leaves it.
    const bool wasInside = std::exchange(block.isInside, std::ranges::count(objects, object) > 0);
    return wasInside && !block.isInside && !block.isProcessed &&
           std::exchange(block.isChanged, false);
}

}  // namespace

// True means that the dialog was accepted and whatever had to be stored was stored, even if
// nothing had changed. False covers a dialog that wasn't needed, was cancelled, or whose result
// couldn't be stored.
unsigned char CName::ProcessAddressDetailsInternal(FormWinTag* form, AddressDetailsOfType kind,
                                                   unsigned char force, Address* address) {
    constexpr int doesNotFit = 857;
    const bool isShipTo = kind == shipToDetails;
    if (isShipTo && !address) return false;
    AddressDetailsData dialog;
    AddressDetailType& details = dialog.details;
    const bool showsAgain = PrefGetPrefHandle()->GetShowAddressDetails();
    isShipTo ? AddressBlockParser(address->GetLines()).Parse(&details, showsAgain)
             : ParseAddr(&details, showsAgain);
    const Screen* screen = GetScreen();
    // Opened by itself, the dialog needs both a parse that asks for it and a screen with a person
    // at it. `force` skips both conditions.
    if (!force && !(details.showsDialog && screen && screen->IsPerson())) return false;
    // Parsing used this field for whether to open; from here it holds the state of the show-again
    // box. The copy taken next is what composing compares with, so it must be made before the
    // dialog edits anything.
    details.showsDialog = showsAgain;
    const AddressDetailType before = details;
    if (isShipTo) {
        dialog.owner = this;
        // Record numbers start at 1, so anything lower is a new address. It counts as changed from
        // the outset, so that OK stores it even if the person accepts the suggestions untouched.
        dialog.isNew = dialog.isChanged = address->GetRecNum() < 1;
        if (dialog.isNew)
            SuggestNewShipToAddressNameAndRecNumInternal(*address, !address->HasName(), true);
        // A new address comes up ticked as the default exactly when there is no default yet, which
        // is 0.
        dialog.isDefault = GetDefaultShipToAddress() == (dialog.isNew ? 0 : address->GetRecNum());
        dialog.nameBefore = address->GetName();
        StoreText(dialog.name, address->GetName());
    }
    // Cancelling also discards a change to the show-again box, because the preference is written
    // only after this.
    if (!dialog.Run(form)) return false;

    if (details.showsDialog != showsAgain) {
        PrefsChange([&](PrefsTag& preferences) {
            preferences.SetShowAddressDetails(!showsAgain);
        }).LogFailure();
    }
    if (!dialog.isChanged) return true;
    // Only a warning: the block as composed is still stored below.
    if (AddressBlockParser::ComposeAddressBlock(&details, &before) != Result::ok) {
        OVWarnMsgO(doesNotFit);
    }
    const Util::TString block =
        GlueTELinesToString(details.block, sizeof(AddressLine), addressLines);
    if (!isShipTo) return !Result::Failed(SetWholeAddr(block));

    address->SetName(dialog.name);
    for (unsigned short line = 0; line < addressLines; ++line) {
        address->SetLine(line, details.block[line]);
    }
    if (Result::Failed(dialog.isNew ? AddShipToAddress(*address) : ModShipToAddress(*address))) {
        return false;
    }
    SetWholeShipToOnUI(block);
    // Unticking the box clears the default only if this address held it; otherwise another
    // address's default is left alone.
    if (dialog.isDefault || IsShipToDefaultAt(address->GetRecNum())) {
        SetDefaultShipToAddress(dialog.isDefault ? address->GetRecNum() : 0);
    }
    return true;
}

unsigned char CName::MaybeParseAddress(FormWinTag* form, CNameEditStateType* state, short object) {
    if (IsEmployee() || object == buttonCancel || object == NameForm::billToButton ||
        object == ShipToForm::detailsButton) {
        return false;
    }
    auto& edited = state->edited;
    // Worked out before the shipping block is looked at, so that the billing block's record of
    // where the person is stays current even if this call returns early.
    const bool billToIsDue = IsDue(edited.billTo, billToLines, object);
    if (IsMultiCurrencySupported() && IsDue(edited.shipTo, ShipToForm::lines, object)) {
        const Address* selected = GetShipToAddress(GetSelectedShipTo());
        Address address = selected ? *selected : Address();
        if (!selected || !ProcessShipToAddressDetails(form, false, &address)) return false;
        Refresh(form, ShipToForm::lines);
        UpdateShipToComboBoxUI(form, address.GetRecNum(), address.GetName());
        UpdateShipToDefaultCheckboxUI(form);
        // Once marked as processed, IsDue no longer reports this block, so the dialog doesn't open
        // by itself again for the same text.
        return edited.shipTo.isProcessed = true;
    }
    if (!billToIsDue || !ProcessBillToAddressDetails(form, false)) return false;
    Refresh(form, billToLines);
    return edited.billTo.isProcessed = true;
}
