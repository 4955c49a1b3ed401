// Serial and lot numbers: which of them an item has in stock and in which bins, and the two dialogs
// in which a person sets the item's rules for them. The dialogs edit the item in place, and Cancel
// puts back what it had stored.
#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/serial_numbers.h"
#include "platform/formsmith/form.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/list_locks.h"

using namespace OvEnumerations;

namespace {

// ShowSerialNumberWin opens serialForm or lotForm, ShowSerialLotNumberNewWin one of the two with
// expiration; in both, the preference for serial number tracking decides between serials and lots.
enum SettingsForm : short {
    serialForm = 999,
    lotForm = 10803,
    lotAndExpirationForm = 10806,
    serialAndExpirationForm = 10807,
};

// The popups and mandatoryBox are the controls that ShowSerialNumberWin binds; those from
// activateBox on belong to ShowSerialLotNumberNewWin.
enum Control : short {
    blankPopup = 1054,
    duplicatePopup = 1055,
    notExistPopup = 1056,
    mandatoryBox = 1077,

    activateBox = 1078,
    numberRefused = 1080,
    numberWarned = 1081,
    numberAccepted = 1082,
    notExistWarned = 1083,
    expirationBox = 1085,
    expirationRefused = 1087,
    expirationWarned = 1088,
    duplicateRefused = 1092,
};
// These groups are greyed and freed as a whole through Enable. A control that is added to a form
// has to be entered in its group too, or it stays usable when the rest is disabled.
constexpr short emptyNumberGroup[] = {1079, numberRefused, numberWarned, numberAccepted, 1095};
constexpr short warningGroup[] = {1090, notExistWarned, 1084, 1091, duplicateRefused, 1093, 1094};
// A part of expirationGroup, which is disabled again after the whole group was enabled; the order
// of the two calls in EnableDisableExpirationDateFormObj matters for that reason.
constexpr short mandatoryExpiration[] = {expirationRefused, 1096};
constexpr short expirationGroup[] = {1086, expirationRefused, expirationWarned, 1089, 1096};

// Asks for the long text of an object, into the hintSize bytes at lData1.
constexpr FormEventType formGetLongText{155};
constexpr int longTexts = 32030;

// In characters, separators included. Only a first number that is longer by itself can exceed it.
constexpr std::size_t longestNumberList = 4095;

std::unique_ptr<PickListTag> PickListOf(std::vector<PickListTag::Entry> entries) {
    auto list = PickListNew();
    list->entries = std::move(entries);
    return list;
}

// A failure is logged and also left in status, since an empty result alone doesn't tell whether
// there are no numbers or they couldn't be read.
std::vector<SNForSale> AllNumbers(const CItem& item, Util::Status& status) {
    std::vector<SNForSale> rows;
    status = SerialNumberQueries::GetAllSNList(item, rows);
    if (status.Failed()) status.LogFailure();
    return rows;
}

}  // namespace

// -- What is in stock

bool CItem::IsSnLotNumberEnabledInPref() const { return Preferences().IsSerialLotNumberEnabled(); }

Util::TString CItem::GetSerialNumberOrLotString(int item, int site, ItemTypeType type) {
    if (!IsInventoryOrAssembly(type)) return {};
    const CSite place(site, featurePlain);
    std::vector<SNForSale> rows;
    SerialNumberQueries::GetAvailableSNList(ElementRef(EL_ITEM, item), place, place.HasAParent(),
                                            "%", rows)
        .LogFailure();
    // A serial number stands there as often as it is in stock, a lot number once.
    const auto times = [](const SNForSale& row) -> std::size_t {
        // Without serial number tracking the rows are lots, and each is listed once whatever its
        // quantity.
        if (!Preferences().GetSerialNumberTracking()) return 1;
        // The division drops a fraction, so 2.5 in stock lists the number twice. The cap keeps the
        // loop below short for a huge quantity: more copies than that could not fit into the text
        // anyway.
        return std::min<std::size_t>(row.quantity.GetUnits() / BalType::unitsPerWhole,
                                     longestNumberList + 1);
    };
    // Adds up the length as if a two-character separator followed every number, also the last.
    // Three numbers of 4 characters give 18, while the text has 16; hence the + 2 in the
    // comparison below. Only a list that would be too long with ", " gets the narrower ",".
    std::size_t length = 0;
    for (const SNForSale& row : rows) length += times(row) * row.number.size() + 2;
    const std::string separator = length > longestNumberList + 2 ? "," : ", ";
    std::string text;
    for (const SNForSale& row : rows) {
        for (std::size_t left = times(row); left > 0; --left) {
            const std::string next = text.empty() ? row.number : separator + row.number;
            // Stops before a number that wouldn't fit whole, so the list is never cut within a
            // number. The first one is taken whatever its length.
            if (!text.empty() && text.size() + next.size() > longestNumberList) return text.c_str();
            text += next;
        }
    }
    return text.c_str();
}

Util::TString CItem::GetRSBString(int item, int site, ItemTypeType type) {
    if (!IsInventoryOrAssembly(type) || !Preferences().GetRSB()) return {};
    const CSite place(site, featurePlain);
    // A site below another one is answered with its own name, without asking what is in stock
    // there.
    if (place.HasAParent()) return place.GetName();
    std::vector<QntyInRsbType> bins;
    SerialNumberQueries::GetRSBGivenItemAndSite(ElementRef(EL_ITEM, item), place, bins)
        .LogFailure();
    std::string text;
    for (const auto& [recNum, quantity] : bins) {
        // A bin whose quantity is zero or negative isn't named.
        if (quantity <= BalType()) continue;
        const CSite bin(recNum, featurePlain);
        char fullName[1024];
        if (!text.empty()) text += ", ";
        // Within one given site the short name is enough; without a valid site the bins may lie in
        // several, and the qualified name tells them apart.
        text += place.IsValid() ? bin.GetName() : bin.GetQualifiedName(fullName, true);
    }
    return text.c_str();
}

// Zero for a type that is neither inventory nor assembly. A failed query is only logged by
// AllNumbers, so the caller can't tell it from a small sum.
BalType CItem::GetSNItemQty() const {
    BalType sum = ItemAmounts::zeroQuantity;
    if (!IsInventoryOrAssembly()) return sum;
    Util::Status status;
    for (const SNForSale& row : AllNumbers(*this, status)) BalAddPtr(&sum, row.quantity);
    return sum;
}

// What can't be read may have some.
unsigned char CItem::HasSerialNumbers() const {
    Util::Status status;
    // AllNumbers has to stand to the left of the ||, because it sets the status that is tested on
    // the right. Types other than ITEM_INVENTORY, assemblies among them, give false without a
    // query.
    return GetType() == ITEM_INVENTORY && (!AllNumbers(*this, status).empty() || status.Failed());
}

// -- The choices

std::unique_ptr<PickListTag> CItem::BuildExpDateEnablePickList() {
    return BuildSerialNumberWarnRulePickList(serialYesOrNo);
}

std::unique_ptr<PickListTag> CItem::BuildSerialNumberWarnPickList(
    ItemSerialNumberWarningCategory category) {
    // Only the wording of the first entry depends on this. What is stored for it is
    // serialWarnAsCompany, so the text shows the company's setting as it was when the list was
    // built.
    const bool companyWarns =
        (category == serialIsBlank && Preferences().GetSerialNumberBlankWarn()) ||
        (category == serialIsDuplicate && Preferences().GetSerialNumberDuplicateWarn()) ||
        (category == serialDoesNotExist && Preferences().GetSerialNumberNotExistWarn());
    return PickListOf({{serialWarnAsCompany,
                        companyWarns ? "Use default (Warn me)" : "Use default (Don't warn me)"},
                       {serialDontWarn, "Don't warn me"},
                       {serialWarn, "Warn me"}});
}

// Unlike BuildSerialNumberWarnPickList, this offers no entry that defers to the company. A
// duplicate can be refused outright, a number that doesn't exist can only raise an alert.
std::unique_ptr<PickListTag> CItem::BuildSerialNumberWarnRulePickList(
    ItemSerialNumberWarningCategory category) {
    const PickListTag::Entry alert{serialWarn, "Alert me"}, quiet{serialDontWarn, "Don't alert me"};
    switch (category) {
        case serialIsBlank:
            return PickListOf({{emptySerialRefused, "Make it mandatory"},
                               {emptySerialWarned, "Alert me if empty"},
                               {emptySerialAccepted, "Don't alert me if empty"}});
        case serialIsDuplicate:
            return PickListOf({{serialRefuse, "Don't allow"}, alert, quiet});
        case serialDoesNotExist:
            return PickListOf({alert, quiet});
        case serialYesOrNo:
            return PickListOf({{1, "Yes"}, {0, "No"}});
    }
    return PickListNew();
}

// -- The dialogs

void CItem::ShowSerialNumberWin(FormWinTag* itemForm) {
    std::vector<FormBinding> bindings{
        {mandatoryBox, SerialLotNumberMandatoryBinder()},
        {blankPopup, SerialNumberBlankWarnBinder(), BuildSerialNumberWarnPickList(serialIsBlank)},
        {notExistPopup, SerialNumberNotExistWarnBinder(),
         BuildSerialNumberWarnPickList(serialDoesNotExist)}};
    // The same flag picks the form and decides whether the rule for duplicates is bound; both have
    // to change together.
    const bool hasSerials = Preferences().GetSerialNumberTracking();
    if (hasSerials) {
        bindings.emplace_back(duplicatePopup, SerialNumberDuplicateWarnBinder(),
                              BuildSerialNumberWarnPickList(serialIsDuplicate));
    }
    RunSerialNumberDialog(itemForm, hasSerials ? serialForm : lotForm, bindings);
}

void CItem::ShowSerialLotNumberNewWin(FormWinTag* itemForm) {
    // These bindings carry no pick lists, unlike the popups in ShowSerialNumberWin.
    std::vector<FormBinding> bindings{{activateBox, IsSerialLotNumberEnabledBinder()},
                                      {numberWarned, SerialNumberValueTypeBinder()},
                                      {notExistWarned, SerialNumberNotExistWarnTypeBinder()},
                                      {expirationBox, ExpirationDateStateBinder()},
                                      {expirationWarned, ExpDateBlankWarnBinder()}};
    const bool hasSerials = Preferences().GetSerialNumberTracking();
    if (hasSerials) bindings.emplace_back(duplicateRefused, SerialNumberDuplicateWarnTypeBinder());
    RunSerialNumberDialog(itemForm, hasSerials ? serialAndExpirationForm : lotAndExpirationForm,
                          bindings);
}

// The form's handlers write into the item while it is open. So the rules are read first and
// compared afterwards, and a difference is either kept under a write lock or put back.
void CItem::RunSerialNumberDialog(FormWinTag* itemForm, short formId,
                                  const std::vector<FormBinding>& bindings) {
    // As they are stored, so that what is left to the company stays so.
    const auto getRules = [&] {
        return std::tuple(GetSerialNumberNotExistWarn(), GetSerialLotNumberActualValue(),
                          GetSerialNumberBlankWarn(), Read(placeOfSnLotNumEnabled),
                          GetExpirationDateStateActualValue(),
                          Read(placeOfSerialNumberDuplicateWarn));
    };
    const auto before = getRules();
    // Starts as Cancel, so a form that closes without reporting a button counts as cancelled.
    short button = buttonCancel;
    FormWinCreate(GetOVListsInstance(), formId, SerialNumberWarningProc, nullptr, 0, itemForm, 0, 0,
                  this, true, &button, bindings);
    if (getRules() == before) return;
    if (button != buttonCancel) {
        // The lock has usually been taken at formEditStarts. It is asked for here when a rule was
        // changed without that event.
        if (IsWriteLocked()) return;
        EdListElementAcquireLock(this, lockWrite, itemForm, GetAbstractType(), nullptr);
    } else if (const ElementWriteLock lock(*this); lock) {
        // The names are bound by position and must follow the order of the tuple in getRules.
        const auto [notExist, mandatory, blank, enabled, expiration, duplicate] = before;
        SetSerialNumberNotExistWarn(notExist);
        SetSerialLotNumberMandatory(mandatory);
        SetSerialNumberBlankWarn(blank);
        SetSerialLotNumberEnabled(enabled);
        SetExpirationDateState(expiration);
        SetSerialNumberDuplicateWarn(duplicate);
    }
}

std::int64_t CItem::SerialNumberWarningProc(FormWinTag* form, FormEventType event,
                                            FormObjTag* object, short objectId, std::int64_t lData1,
                                            std::int64_t) {
    // The item is the one that RunSerialNumberDialog passed to FormWinCreate; events that come
    // without it are ignored.
    auto* item = static_cast<CItem*>(FormWinGetRefCon(form));
    if (!item) return 0;
    if (event == formGetLongText) {
        if (objectId == mandatoryBox && lData1) {
            GetIndStringC(GetOVListsInstance(), longTexts, 1, reinterpret_cast<char*>(lData1));
        }
        return objectId == mandatoryBox;
    }
    switch (event) {
        case formCreated:
            // The preference decides here and in OnButtonClick, not the number of the form. The
            // dialog that is opened therefore has to match it: ShowSerialLotNumberNewWin while the
            // expiration feature is on, ShowSerialNumberWin while it is off.
            if (Preferences().IsExpirationDateFeatureEnabled()) {
                item->InitializeNewSerialLotNumberForm(form);
            } else {
                item->OnCreate(form);
            }
            return 0;
        case formClicked:
            item->OnButtonClick(form, objectId, object && object->value != FormValue(0));
            return 0;
        case formReady:
            FormWinCenterWindow(form);
            Show(form, item->IsSnLotNumberEnabledInPref(), mandatoryBox);
            FormMgrSetObjToolTip(form, mandatoryBox,
                                 Util::TString(GetOVListsInstance(), longTexts, 1).c_str());
            return 0;
        case formEditStarts:
            // Gives 1 only if the item isn't locked yet and the lock can't be had; an item that is
            // already locked isn't locked again.
            return !item->IsWriteLocked() &&
                   !EdListElementAcquireLock(item, lockWrite, form, 0, nullptr);
        default:
            return 0;
    }
}

bool CItem::OnCreate(FormWinTag* form) {
    // The popups say what to do about a missing or doubtful number, and are disabled while a
    // number is mandatory. The item's own rule counts only while the feature is on in the
    // preferences.
    const bool isMandatory = IsSnLotNumberEnabledInPref() && IsSerialLotNumberMandatory();
    Enable(form, !isMandatory, blankPopup, duplicatePopup, notExistPopup);
    return true;
}

bool CItem::OnButtonClick(FormWinTag* form, short control, long checked) {
    if (control == mandatoryBox) {
        SetSerialLotNumberMandatory(checked ? serialMandatory : serialOptional);
        // Keeps the popups in the state that OnCreate gives them when the form opens.
        Enable(form, !checked, blankPopup, duplicatePopup, notExistPopup);
    }
    if (Preferences().IsExpirationDateFeatureEnabled()) {
        EnableDisableSerialLotNumberFormObj(form, control, checked);
    }
    return true;
}

// Switching tracking off resets all rules, switching expiration off only that of the date. The
// values go straight into the item, so the form is refreshed to show them.
void CItem::ResetToDefault(FormWinTag* form, short control) {
    if (control == activateBox) {
        SetSerialNumberValueType(emptySerialWarned);
        SetSerialNumberNotExistWarn(serialWarn);
        SetSerialNumberDuplicateWarn(serialRefuse);
    }
    if (control == activateBox || control == expirationBox) SetExpirationDateState(expirationOff);
    FormMgrRefresh(form, 0);
}

void CItem::InitializeNewSerialLotNumberForm(FormWinTag* form) {
    if (!IsSnLotNumberEnabledInPref()) {
        Enable(form, true, emptyNumberGroup, warningGroup, expirationBox, expirationGroup);
        return;
    }
    const bool isTracked = GetSerialLotNumberEnabled() == serialTracked;
    // Takes the same path as a click on the box. For an item that isn't tracked this already
    // writes the defaults into it on opening; the rules to go back to were read before the form
    // was created.
    EnableDisableSerialLotNumberFormObj(form, activateBox, isTracked);
    // Has to come after the call above, which enables warningGroup again.
    if (isTracked && IsSerialLotNumberMandatory()) InsistOnSerialNumbers(form);
}

// A number that has to be there has to be right, too.
void CItem::InsistOnSerialNumbers(FormWinTag* form) {
    Enable(form, false, warningGroup);
    SetSerialNumberDuplicateWarn(serialRefuse);
    SetSerialNumberNotExistWarn(serialWarn);
    FormMgrRefresh(form, 0);
}

void CItem::EnableDisableSerialLotNumberFormObj(FormWinTag* form, short control, long checked) {
    switch (control) {
        case activateBox:
            Enable(form, checked, emptyNumberGroup, warningGroup, expirationBox, expirationGroup);
            // Returns without the step for the date at the end, which would enable expirationBox
            // again by the preference alone.
            if (!checked) return ResetToDefault(form, activateBox);
            break;
        case numberRefused:
            InsistOnSerialNumbers(form);
            break;
        case numberWarned:
        case numberAccepted:
            // Only frees the choices; the rules that InsistOnSerialNumbers has set stay until the
            // person picks others.
            Enable(form, true, warningGroup);
            break;
        case expirationBox:
            // Starts with a warning, which the step for the date then relaxes if the rule for the
            // number is laxer. The cast to void gives both branches the same type.
            checked ? void(SetExpirationDateState(emptyExpirationWarned))
                    : ResetToDefault(form, expirationBox);
            break;
        default:
            // Other controls, such as mandatoryBox and the choices for the date, change nothing in
            // what is enabled.
            return;
    }
    EnableDisableExpirationDateFormObj(form);
}

// The rule for the date is never stricter than that for the number.
void CItem::EnableDisableExpirationDateFormObj(FormWinTag* form) {
    const bool isTracked = GetExpirationDateState() != expirationOff;
    Enable(form, Preferences().GetExpirationDateTracking(), expirationBox);
    Enable(form, isTracked, expirationGroup);
    const ItemSerialNumberValueType rule = GetSerialNumberValueType();
    // If an empty number is refused, every choice for the date stays open and nothing has to be
    // narrowed.
    if (isTracked && rule != emptySerialRefused) {
        const auto strictest =
            rule == emptySerialWarned ? emptyExpirationWarned : emptyExpirationAccepted;
        // Relies on the values rising from strict to lax. With emptySerialAccepted, a date rule of
        // emptyExpirationWarned is below emptyExpirationAccepted and is raised to it; one that is
        // already as lax is left alone.
        if (GetExpDateBlankWarn() < strictest) SetExpirationDateState(strictest);
        Enable(form, false, mandatoryExpiration);
        // With a warning for the number, the date may warn too; if an empty number is accepted,
        // this choice is closed along with the mandatory ones.
        Enable(form, rule == emptySerialWarned, expirationWarned);
    }
    FormMgrRefresh(form, 0);
}
