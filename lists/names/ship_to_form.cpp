/*
 * Ties a name's ship-to addresses to the combo box, address lines and buttons that show them. The
 * text of the combo box decides which address is selected: GetSelectedShipTo looks up the number
 * by it, and the update methods enable their objects by that number, so they must run after the
 * text has changed. Typing a new name and copying the billing address both take the locks before
 * anything is changed. The last part compares the held addresses with the database and locks
 * relatives whose default address is at stake.
 */
#include "lists/names/ship_to_form.h"

#include <set>

#include "lists/names/el_cname.h"
#include "platform/basekit/text.h"
#include "platform/formsmith/screen.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/voucherforms/style_ui.h"

using namespace OvEnumerations;
using namespace ShipToForm;

namespace {

constexpr std::size_t longestName = 20;

// Compares pointers only, so it can be asked about a form that no longer exists.
bool IsOpen(FormWinTag* form) { return std::ranges::count(FormWinGetOpen(), form) > 0; }

void Follow(FormWinTag* form, bool enabled, const auto& objects) {
    if (!form) return;
    Enable(form, enabled, objects);
    Refresh(form, objects);
}

enum class Copy { overwrite, add, nothing };

// Cancel is the last button, so its index depends on the type. A customer gets replace, add and
// cancel, where 1 means add and 2 nothing; a vendor gets replace and cancel, where 1 already means
// nothing. Other types overwrite without a question.
Copy AskHowToCopy(NameTypeType type) {
    constexpr int texts = 4700, ofCustomer = 78, ofVendor = 231, replace = 24, addNew = 25;
    if (type != NAME_CUSTOMER && type != NAME_VENDOR) return Copy::overwrite;
    const int title = type == NAME_CUSTOMER ? ofCustomer : ofVendor;
    std::vector<std::string> buttons{ButtonText(replace), ButtonText(buttonCancel)};
    if (type == NAME_CUSTOMER) buttons.insert(buttons.begin() + 1, ButtonText(addNew));
    const std::size_t cancel = buttons.size() - 1;
    const std::size_t answer = ShowMessage(
        {ScreenMessage::question, Text(texts, title), Text(texts, title + 1), buttons, cancel, {}});
    return answer == 0 ? Copy::overwrite : answer < cancel ? Copy::add : Copy::nothing;
}

}  // namespace

// The combo box.

void CNameShipToComboBox::Init(const CName& name, const std::vector<Util::TString>* shown) {
    Clear();
    // Only a full set of lines is compared, and the first address that matches wins, even if a
    // later one has the same lines.
    bool isSought = shown && shown->size() == addressLines;
    auto at = name.GetShipToAddressHead();
    while (const Address* address = name.GetNextShipToAddress(at)) {
        AddItem(address->GetRecNum(), address->GetName());
        if (isSought && std::ranges::equal(*shown, address->GetLines(),
                                           [](const auto& a, const char* b) { return a == b; })) {
            SetCurrentSelectionText(address->GetName());
            isSought = false;
        }
    }
    SortAlphabetically(Util::LetterCase::exact);
}

bool CNameShipToComboBox::OnAddNewItem(char* text) {
    return m_name ? m_name->AddShipToAddress(text) : m_style && m_style->AddShipToAddress(text);
}

CNameShipToComboBox& CName::GetShipToComboBox() const {
    return m_shipToComboBox.Get(const_cast<CName*>(this));
}

long CName::GetSelectedShipTo() const {
    return GetShipToIndexFromName(GetComboBoxString().c_str());
}

// Gives null once the form is closed, although the pointer is still stored, so callers must be
// ready for that.
FormWinTag* CName::GetEditForm() const {
    FormWinTag* form = m_editForm.Get();
    return IsOpen(form) ? form : nullptr;
}

const Util::TString& CName::GetComboBoxString() const {
    return GetShipToComboBox().GetCurrentSelectionText();
}

// Does more than validate: a text that differs from an existing name only in case renames that
// address. Typing "DEPOT" while "Depot" is stored writes "DEPOT" to the address and to the item. A
// text that belongs to no address passes without any change.
ResultCode CName::ValidateComboBoxString(const Util::TString& text) {
    if (text.GetLength() > longestName) return Result::fail;
    if (text.IsEmpty()) {
        if (FormWinTag* form = GetEditForm()) FormWinRefreshObj(form, comboBox);
        return Result::ok;
    }
    CNameShipToComboBox& combo = GetShipToComboBox();
    long number = combo.OnSearch(text, searchExact);
    const bool isThere = Util::EqualIgnoringCase(GetShipToNameAt(number), text.c_str());
    if (!isThere || combo.GetItemText(number) == text) return Result::ok;
    if (!SetShipToNameAt(number, text.c_str(), false)) return ListResult::noWriteLock;
    combo.SetItemText(number, text);
    return Result::ok;
}

ResultCode CName::SetComboBoxString(const Util::TString& given, CBFunctor0 sender) {
    // It may be the combo box's own.
    const Util::TString text = given;
    const ResultCode verdict = ValidateComboBoxString(text);
    if (Result::Failed(verdict)) return verdict;
    CNameShipToComboBox& combo = GetShipToComboBox();
    combo.SetCurrentSelectionText(text);
    combo.OnSetCurrentSelectionId(combo.OnSearch(text, searchExact));
    // The sender is left out so that its own change doesn't come back to it.
    GetComboBoxStringNotificationList()->AdviseAllExcept(sender);
    return Result::ok;
}

// The block.

void CName::InitShipToData(FormWinTag* form) {
    if (!IsMultiCurrencySupported() || !ReadShipToAddresses() || !form) return;
    SetEditForm(form);
    GetShipToComboBox().Init(*this, nullptr);
    SetComboBoxString(GetShipToNameAt(GetDefaultShipToAddress()));
    GetShipToComboBox().SetInitialState();
    for (int line = 0; line < addressLines; ++line) SetShipToOnUI(line, GetDefaultShipTo(line));
    // Comes last, because the objects are enabled by the selection made above.
    FollowShipToSelection(form);
}

void CName::ReInitShipToData(FormWinTag* form) {
    // Built aside, so that the held addresses aren't replaced when this fails.
    ShipToAddresses newest;
    if (!IsMultiCurrencySupported() || !ReadFromDisk() ||
        !MakeShipToAddresses(FindRootRecNum(), newest)) {
        return;
    }
    Loaded()->shipTo = std::move(newest);
    InitShipToData(form);
    // What others have changed is no edit.
    if (auto* before = static_cast<CName*>(GetWritableOldEditData())) {
        before->ClearShipToAddresses();
    }
}

// A vendor's lines can be used without a selected address; those of other names need one.
void CName::UpdateShipToBlockUI(FormWinTag* form) {
    Follow(form, GetSelectedShipTo() >= 1 || GetType() == NAME_VENDOR, lines);
}

void CName::UpdateShipToDefaultCheckboxUI(FormWinTag* form) {
    Follow(form, GetSelectedShipTo() >= 1, defaultBox);
    SetDefaultShipToCheckBox(IsShipToDefaultAt(GetSelectedShipTo()));
}

void CName::UpdateShipToDeleteButtonUI(FormWinTag* form) {
    Follow(form, GetSelectedShipTo() >= 1, deleteButton);
}

void CName::UpdateShipToEditDetailsButtonUI(FormWinTag* form) {
    if (GetType() == NAME_CUSTOMER) Follow(form, GetSelectedShipTo() >= 1, detailsButton);
}

void CName::FollowShipToSelection(FormWinTag* form) {
    UpdateShipToBlockUI(form);
    UpdateShipToEditDetailsButtonUI(form);
    UpdateShipToDeleteButtonUI(form);
    UpdateShipToDefaultCheckboxUI(form);
}

// A number below 1 means there is no address to show, so the box goes back to its previous text.
// Otherwise the list is rebuilt only if the item's text differs from the name, as after a rename.
void CName::UpdateShipToComboBoxUI(FormWinTag* form, long number, const Util::TString& name) {
    CNameShipToComboBox& combo = GetShipToComboBox();
    if (number < 1) {
        SetComboBoxString(combo.GetPreviousSelectionText());
    } else if (combo.GetItemText(number) != name) {
        combo.Init(*this, nullptr);
        SetComboBoxString(name);
        if (form) FormWinRefreshObj(form, comboBox);
    }
}

// The addresses are kept for the root of the family, so the name's own lock isn't enough. The
// root's is asked for only once that one is held.
bool CName::LockShipToAddresses(FormWinTag* form) {
    LockReturnInfoType lock;
    return (IsWriteLocked() ||
            EdListElementAcquireLock(this, lockWrite, form, GetAbstractType(), nullptr)) &&
           AcquireWriteLockOnParentRootUI(form, lock, shipToDataInUse);
}

bool CName::AddShipToThroughDialog(FormWinTag* form, Address& address) {
    if (!ProcessShipToAddressDetails(form, true, &address)) return false;
    UpdateShipToComboBoxUI(form, address.GetRecNum(), address.GetName());
    FollowShipToSelection(form);
    return true;
}

bool CName::AddShipToAddress(char* text) {
    constexpr int title = 97, question = 98;
    FormWinTag* form = GetEditForm();
    if (std::strlen(text) > longestName) {
        EdListHandleReturn(ListResult::textTooLong, this, form);
        return false;
    }
    Address address;
    address.SetName(text);
    // The locks come before the question, so nobody confirms or fills in an address that can't be
    // written. An empty text goes straight to the dialog.
    const bool isAdded =
        LockShipToAddresses(form) &&
        (!*text || OVConfirmMsgO(Text(Strings::questions, title).c_str(),
                                 Text(Strings::questions, question, text).c_str())) &&
        AddShipToThroughDialog(form, address);
    if (isAdded) {
        // The caller's buffer receives the name the address ended up with, so it needs room for 20
        // characters and the terminating zero.
        StoreText(text, longestName + 1, address.GetName());
    } else if (form) {
        FormWinRefreshObj(form, comboBox);
    }
    return isAdded;
}

void CName::CopyBillingToShipping(FormWinTag* form, const char* ignoredLine) {
    if (AddrIsEmpty() || !LockShipToAddresses(form)) return;
    const Util::TString shown = GetWholeShipToOnUI();
    // Lines that are empty or show just the ignored text have nothing to lose, so they are
    // overwritten without a question.
    const bool isFree = shown.IsEmpty() || (ignoredLine && shown == ignoredLine);
    const Copy how = GetSelectedShipTo() < 1 ? Copy::add
                     : isFree                ? Copy::overwrite
                                             : AskHowToCopy(GetType());
    const Address* selected = GetShipToAddress(GetSelectedShipTo());
    if (how == Copy::nothing || (how == Copy::overwrite && !selected)) return;
    // Starting from the selected address keeps everything but its lines, so the change reaches the
    // same address.
    Address address = how == Copy::overwrite ? *selected : Address();
    for (unsigned short line = 0; line < addressLines; ++line) address.SetLine(line, GetAddr(line));
    if (how == Copy::add) {
        AddShipToThroughDialog(form, address);
    } else if (!Result::Failed(ModShipToAddress(address))) {
        SetWholeShipToOnUI(GetWholeAddr());
        UpdateShipToBlockUI(form);
    }
}

// Other users.

Util::Status CName::ShipToDataChangedOnDB(bool& changed) {
    changed = false;
    if (!ReadShipToAddresses()) return Refuse(Refusal::unreadable);
    const ShipToAddresses& held = Loaded()->shipTo;
    char latest[sizeof held.timeStamp];
    const Util::Status status = RowcellarShipToList::GetLatestDbModifiedTms(held.owner, latest);
    // The time stamps are compared as text, so they must sort in order of time. Equal stamps mean
    // no change.
    changed = status.Succeeded() && std::strcmp(held.timeStamp, latest) < 0;
    return status.GetCode() == Rowcellar::noSuchRow ? Util::Status() : status;
}

// Other names of the family may have as their default an address that is about to be changed or
// removed. They are locked here, all or none: one refusal gives back the locks already taken.
unsigned char CName::AcquireWriteLock4ShipToRelatedElement(FormWinTag* form,
                                                           LockReturnInfoType* info) {
    if (!IsWriteLocked() || !Loaded() || !Loaded()->shipTo.MustBeWritten()) return true;
    const ShipToAddresses& held = GetShipToAddresses();
    std::set<std::string> atStake;
    // An added address is new to the others, so none of them can have it as the default yet.
    for (const ShipToChange& change : held.GetRowChanges()) {
        if (!change.Adds()) atStake.insert(change.before.GetAbmId());
    }
    if (atStake.empty() || held.owner == 0) return true;

    std::vector<int> family = GetList()->GetCache()->GetDescendants(held.owner);
    family.push_back(held.owner);
    ReleaseShipToRelatedLocks();
    // Starts as granted, so that a family without such a default succeeds with no locks.
    LockReturnInfoType lock{LockReturnInfoType::granted};
    for (const int recNum : family) {
        if (recNum == GetRecNum()) continue;
        const CName other(recNum, featurePlain);
        if (!other.ReadFromDisk()) {
            // A relative that can't be read might use one of the addresses, so this counts as a
            // refusal. With this status no message about a lock is shown below.
            lock.status = LockReturnInfoType::none;
        } else if (atStake.contains(other.Loaded()->defaultShipToId)) {
            m_shipToRelatedLocks.Get().Add(&lock, GetList(), recNum);
        }
        if (lock.status != LockReturnInfoType::granted) break;
    }
    if (info) *info = lock;
    if (lock.status == LockReturnInfoType::granted) return true;
    ReleaseShipToRelatedLocks();
    if (form && lock.status != LockReturnInfoType::none) EdListTellWhyLocked(lock, GetList(), form);
    return false;
}

// Without an open form the user gets the warning, and the held addresses stay as they are.
void DelayedShipToDataChangedMsg::ProcessMsg() {
    constexpr int changed = 4162;
    if (!Util::Ops::Verify(m_name, "m_pName != NULL")) return;
    OVWarnMsgO(changed);
    // The name of a form that has been closed is gone with it.
    if (IsOpen(m_form)) m_name->ReInitShipToData(m_form);
}

void DelayedShipToDataInUseMsg::ProcessMsg() {
    constexpr int inUse = 4163;
    Util::TString text;
    text.FormatPositional(OVMessage(inUse).GetText().c_str(), m_name.c_str(), m_holder.c_str());
    OVWarnMsgO(text.c_str());
}
