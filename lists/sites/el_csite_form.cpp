// The edit form of a site or bin, the dialog for the parts of its address, and its menu.
#include "lists/sites/el_csite.h"
#include "platform/formsmith/text_lines.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/site_filters.h"

using namespace SiteForm;

namespace {

// What a bin doesn't have.
constexpr short contactAndAddress[] = {
    contactLabel, phoneLabel, faxLabel,   emailLabel,  addressLabel,  addressFrame, contactField,
    phoneField,   faxField,   emailField, addressLink, addressButton, addressField};

void TitleInactiveBox(FormWinTag* form, bool isBin) {
    // The same string list holds, as its text 3, the refusal to delete or change a site that has
    // bins, so these numbers can't be reassigned freely.
    constexpr int titles = 10804, ofBin = 1, ofSite = 2;
    const Util::TString title(GetOVListsInstance(), titles, isBin ? ofBin : ofSite);
    FormWinSetObjTitle(form, inactiveBox, title.c_str());
}

namespace AddressForm {
constexpr short id = 2948;
enum Object : short {
    streets = 2932,
    city = 2937,
    state = 2938,
    zip = 2939,
    country = 2940,
    showAgain = 2942,
};
}  // namespace AddressForm

// The streets of an address as the one text that its dialog shows.
struct Streets {
    Util::TString Get() const {
        return GlueTELinesToString(lines, sizeof(AddressLine), addressLines);
    }
    ResultCode Set(const Util::TString& text, CBFunctor0) {
        // The text is split into a separate block first, so a refused one leaves the lines alone.
        // Lines that the new text doesn't have come out empty.
        AddressBlock entered = {};
        if (!GlueTEStringToLines(text, entered, sizeof(AddressLine), addressLines)) {
            return ListResult::textTooLong;
        }
        std::memcpy(lines, entered, sizeof entered);
        return Result::ok;
    }

    // A reference, so that Set writes straight into the details of the dialog. The block has to
    // outlive the form that is bound to it.
    AddressBlock& lines;
};

// The field in which the part is entered that the parser has missed; 0 when it has missed none.
short FieldToComplete(ResultCode missed) {
    constexpr ResultCode unclearCity = Result::Code(0x80041804),
                         unclearState = Result::Code(0x80041805);
    switch (missed) {
        case Result::ok:
            return 0;
        case AddressResult::noPlace:
        case AddressResult::noCity:
        case unclearCity:
            return AddressForm::city;
        case AddressResult::noState:
        case unclearState:
            return AddressForm::state;
        // Every other failure leads to the ZIP code, including a code that is added to the parser
        // without a case of its own here.
        default:
            return AddressForm::zip;
    }
}

constexpr short addressDoesNotFit = 857;

std::int64_t EditAddressFormProc(FormWinTag* form, FormEventType event, FormObjTag*, short object,
                                 std::int64_t, std::int64_t) {
    // ShowEditAddressDialog passes its details as the data of the form. The cast checks nothing,
    // so whoever opens the form has to pass this type.
    auto& details = *static_cast<AddressDetailType*>(FormWinGetDataHandle(form));
    switch (event) {
        case formDataChanged:
            // Relies on the parts being numbered from 2932 to 2940. The box showAgain, 2942, lies
            // outside, so ticking it alone doesn't mark the address as changed.
            if (object >= AddressForm::streets && object <= AddressForm::country)
                details.changed = 1;
            return 0;
        case subFormFirstField:
            return FieldToComplete(details.result);
        case formReady:
            FormWinCenterWindow(form);
            // The form asks itself through the message handled above. A missing state gives 2938
            // and that field is selected; 0 leaves the selection alone.
            if (const auto first = form->Send(subFormFirstField)) {
                FormWinSelectObj(form, static_cast<short>(first), 0);
            }
            return 0;
        default:
            return 0;
    }
}

}  // namespace

// The address field is bound to the whole text, so what is entered there goes through
// SetWholeShipAddress and can be refused as too long.
std::vector<FormBinding> CSite::GetBindings() {
    return {{nameField, ListNameBinder()},
            {isBinBox, IsSubSiteBinder()},
            {parentField, ParentBinder()},
            {descriptionField, DescriptionBinder()},
            {contactField, ContactBinder()},
            {phoneField, TelephoneBinder()},
            {faxField, FaxBinder()},
            {emailField, EmailBinder()},
            {addressField, WholeShipToAddressBinder()},
            {inactiveBox, IsHiddenBinder()}};
}

// A form that goes on to the next site comes here again.
void CSite::InitializeEditForm(FormWinTag* form, short view) {
    TreeElement::InitializeEditForm(form, view);
    FormObjTag* parents = FormWinGetObjHandle(form, parentField);
    // The filter of the previous site is removed first, or filters would pile up as the form moves
    // on. The new one admits only level 0, so a bin can't be chosen as a parent.
    FOEditRemoveFilter(parents, ElementFilter::ofLevel, 0, 0);
    FOEditAddFilter(parents, new SubLevelFilter(GetList(), 0));
    // Without bins both objects are switched off, and the steps below, which tell a bin from a
    // site, are left out.
    if (GetMaxSubLevel() == 0) return Enable(form, false, isBinBox, parentField);
    TitleInactiveBox(form, GetIsSubSite());
    HideShowInventorySiteFields(form);
}

ResultCode CSite::FieldDataChanged(FormWinTag* form, short field) {
    // Both methods read GetIsSubSite, so they count on the new value of the box being in the
    // element already.
    if (field == isBinBox) {
        HideShowInventorySiteFields(form);
        EnableDisableParentSiteFormObj(form);
    }
    return Result::ok;
}

void CSite::HideShowInventorySiteFields(FormWinTag* form) {
    Show(form, !GetIsSubSite(), contactAndAddress);
    FormMgrSetWindowSize(form);
}

void CSite::EnableDisableParentSiteFormObj(FormWinTag* form) {
    // The flag is looked at first, which spares the search of InUse for an element added from a
    // field.
    const bool mayMove = !m_isAddedFromField && !InUse(false);
    Enable(form, mayMove && GetMaxSubLevel() > 0, isBinBox);
    // The parent can be chosen only once the box says that this is a bin. For an unused site with
    // the box clear, the box is enabled and this field is not.
    Enable(form, mayMove && GetIsSubSite(), parentField);
    if (mayMove) TitleInactiveBox(form, GetIsSubSite());
}

void CSite::SetHiddenField(FormWinTag* form) {
    // A new element gets false here, and a stored one gets its own value back.
    SetIsHidden(IsNotNew() && GetIsHidden(), CBFunctor0());
    ChangeHiddenFieldUI(form);
}

ResultCode CSite::FormButtonClick(FormWinTag* form, short object, short) {
    // The order matters: the dialog opens only once the element is locked for writing, and a
    // refused lock ends the click without it.
    if (object == addressButton &&
        (IsWriteLocked() || EdListElementAcquireLock(this, lockWrite, form, 0, nullptr)) &&
        ShowEditAddressDialog(form, true)) {
        // The dialog stores single lines through SetShipAddr, which doesn't tell the listeners of
        // the whole text that this field shows, so it is redrawn here.
        FormWinRefreshObj(form, addressField);
    }
    return clickGoOn;
}

bool CSite::ShowEditAddressDialog(FormWinTag* form, bool force) {
    const bool showsAgain = PrefGetPrefHandle()->GetShowAddressDetails();
    AddressDetailType details;
    // The answer isn't needed, since the details carry both the result and whether the dialog is
    // called for.
    ParseAddr(&details, showsAgain);
    if (!force && !details.showsDialog) return false;
    // From here on the member has another use: it is the value of the box showAgain, no longer the
    // parser's wish. The copy below is taken after this, and before the person can edit anything.
    details.showsDialog = showsAgain;
    const AddressDetailType before = details;

    const Streets streets{details.editedStreets};
    short button = buttonCancel;
    FormWinCreate(GetOVListsInstance(), AddressForm::id, EditAddressFormProc, &details, 0, form, 0,
                  0, nullptr, true, &button,
                  {{AddressForm::streets, MakeBinder(&streets, &Streets::Set, &Streets::Get)},
                   {AddressForm::city, &AddressDetailType::city},
                   {AddressForm::state, &AddressDetailType::state},
                   {AddressForm::zip, &AddressDetailType::zip},
                   {AddressForm::country, &AddressDetailType::country},
                   {AddressForm::showAgain, &AddressDetailType::showsDialog}});
    // Leaving here also drops a change to the box showAgain, because the preference is written
    // only after OK.
    if (button != buttonOK) return false;

    // A failure to write the preference is only logged, and the address is still dealt with.
    PrefsChange([&](PrefsTag& preferences) {
        preferences.SetShowAddressDetails(details.showsDialog);
    }).LogFailure();
    // OK without a change counts as confirmed, and the stored lines keep their own division.
    if (!details.changed) return true;
    if (AddressBlockParser::ComposeAddressBlock(&details, &before) != Result::ok) {
        OVWarnMsgO(addressDoesNotFit);
    }
    for (int line = 0; line < addressLines; ++line) SetShipAddr(line, details.block[line]);
    return true;
}

bool CSite::SetupOrvaAdd(char* name, short view, std::int64_t value, EdListAddNewMiscData* extra) {
    if (!TreeElement::SetupOrvaAdd(name, view, value, extra)) return false;
    // Set only when the base class has accepted the addition. EnableDisableParentSiteFormObj then
    // keeps the place fixed.
    return m_isAddedFromField = true;
}

void CSite::SetPopMenuState(SetMenuStateTag* state, short) {
    if (state->m_skip) return;
    const bool isEditMenu = !state->m_menu || state->m_menuId == MenuGetEditOffset();
    // The commands belong to the pop-up menu of that context, and to the list's own menu.
    const auto enable = [&](SetMenuStateTag::Context context, std::initializer_list<int> commands) {
        // A command is switched on for its own context or the list's menu. When only the edit menu
        // is meant, no menu handle is passed on.
        const bool isTheirs = state->m_context == context || state->m_menuId == info.menu;
        if (!isTheirs && !isEditMenu) return;
        for (const int command : commands) {
            GlueEnableMenuItem(isTheirs ? state->m_menu : nullptr, command);
        }
    };
    constexpr auto edit = SetMenuStateTag::editPopup, reports = SetMenuStateTag::reportsPopup;
    // Without a valid element the commands that act on one are left as they were, while those for
    // a new element and for the reports are still enabled.
    if (IsValid()) {
        enable(edit, {menuEdit, menuDelete, menuUse, SiteMenu::makeDefault, menuDuplicate});
        if (state->m_context == edit) enable(edit, {menuUseFromPopup});
    }
    enable(edit, {menuNew});
    enable(reports, {SiteMenu::stockReport, SiteMenu::valueReport});
    // Only for level 0: with a bin selected, at level 1, the stock and value reports are enabled
    // but this command isn't.
    if (IsValid() && GetSubLevel() == 0) enable(reports, {SiteMenu::reorderPoints});
    SetPopElfReportsMenuState(state, *this, true);
}
