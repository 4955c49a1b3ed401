// What is particular to vendors: the items that name them, the tax agencies among them, and the
// accounts with which their bills begin.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/name_form_objects.h"
#include "lists/small/el_cntyp.h"
#include "platform/bankwire/payees.h"
#include "platform/entrymill/balances.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/seedbank/seedbank_access.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/vendormatch/alternate_vendors.h"

using namespace OvEnumerations;
using namespace NameForm;

unsigned char IsOnlinePayee(const CName& name) { return IsPayeeOnline(name); }

unsigned char CName::IsUsedAsPrefVendor() const {
    return AnyNaming<CItem>(*this, [&](const CItem& item) {
        // The type is tested before the vendor is fetched, so an item above ITEM_OTHER_CHARGE or a
        // fixed asset does not count as a use, even if its record names this vendor.
        return item.GetType() <= ITEM_OTHER_CHARGE && item.GetType() != ITEM_FIXED_ASSET &&
               item.GetPrefVendor() == *this;
    });
}

unsigned char CName::IsUsedAsAltVendor() const {
    std::vector<int> items;
    // A lookup that fails counts as a use. Otherwise a caller could take a vendor whose items
    // could not be read for one that nothing refers to.
    return AlternateVendors::IfAlternateVendor(GetRecNum(), items).Failed() || !items.empty();
}

Util::TString CName::GetPayToTheOrderOfName() const {
    if (IsNotValid()) return "";
    // A vendor with no name on its check falls straight back to its list name; its first address
    // line is not tried. The other types take that address line first.
    const char* text = GetType() == NAME_VENDOR ? GetNameOnCheck() : GetAddr(0);
    return *text ? text : GetName();
}

void CName::OnVendorTypeChanged() {
    // The comparison is exact, including case. The mark is only set here, so changing to a
    // different type later leaves it standing.
    if (GetType() == NAME_VENDOR && std::strcmp(GetVendType().GetName(), "1099 contractor") == 0) {
        SetIs1099Vendor(true);
    }
}

// Tax agencies.

unsigned char CName::UpdateAccountTaxAgency(CAccnt& account, const CName& agency) {
    // The caller must already hold the internal lock on the account, as this method takes none
    // itself.
    if (!Util::Ops::Verify(account.IsInternalLocked(), "account.IsInternalLocked()")) return false;
    DBMgr::DMTransactionHelper transaction;
    account.InternalSetTaxAgency(agency);
    RecountNamesOf(account.GetRecNum());
    // Commit is reached only after WriteToDisk has succeeded. The recount above it belongs to the
    // same transaction, so it is not committed without the new agency.
    return account.WriteToDisk(writeInternalFields) && Succeeded(transaction.Commit());
}

void NameFormSteps::LoadReportingPeriodEndsPickListUI(FormWinTag* form) {
    constexpr std::pair<ReportingPeriodType, short> lists[] = {{REPORTING_BIMONTHLY, 1622},
                                                               {REPORTING_QUARTERLY, 1623},
                                                               {REPORTING_ANNUAL, 1624},
                                                               {REPORTING_BIANNUAL, 1625}};
    // Monthly has no row in the table, so it keeps this list, as does a period that matches none
    // of the four.
    short chosen = 1621;
    for (const auto& [period, list] : lists) {
        if (period == m_name.GetReportingPeriod()) chosen = list;
    }
    FormMgrSetObjPickListHandle(form, periodEndsField,
                                PickListIDLoadResource(GetOVListsInstance(), chosen));
}

void NameFormSteps::InitializeVendorTaxFields(FormWinTag* form) {
    enum : short {
        registrationLabel = 1053,
        canadianObject = 1108,
        frame = 1110,
        upperAnchor = 1113,
        lowerAnchor = 1114,
    };
    constexpr short taxAccountsView = 8;
    FormObjTag* tabs = FormWinGetObjHandle(form, vendorTabs);
    const PrefsTag& preferences = *PrefGetPrefHandle();
    // The page stays if the extended tax model and sales tax are both on, or if the name is
    // already an agency. An existing agency thus keeps its page even when sales tax is switched
    // off.
    if (!(SeedbankCachedValues::UsingExtendedTaxModel() && preferences.GetSalesTaxEnabled()) &&
        !m_name.GetIsTaxAgency()) {
        return FOTabRemoveTab(tabs, taxAgencyPage, 0);
    }
    // This counts through the object numbers 1110 to 1114, so the objects between frame and
    // lowerAnchor must stay numbered in one run. canadianObject, at 1108, lies outside it and is
    // shown further down.
    for (short object = frame; object <= lowerAnchor; ++object)
        FOTabShowObj(tabs, vendorTaxPage, object);
    Show(form, true, taxAgencyBox, agencyNumberField, periodField, periodEndsLabel, periodEndsField,
         salesTaxBox, salesAccountField, purchasesTaxBox, purchasesAccountField);
    LoadReportingPeriodEndsPickListUI(form);
    Enable(form, m_name.GetReportingPeriod() != REPORTING_MONTHLY, periodEndsLabel,
           periodEndsField);

    // Puts an object to the right of its anchor with a gap of 10 and stretches it to 8 short of
    // the frame's right edge. With an anchor at 20 that is 90 wide, and a frame at 10 that is 300
    // wide, the object starts at 120 and is 182 wide.
    const auto placeBeside = [&](short anchor, short object) {
        const FormObjTag *left = form->Find(anchor), *around = form->Find(frame);
        FormObjTag* moved = form->Find(object);
        if (!left || !around || !moved) return;
        // The whole place is copied first, so whatever is not adjusted below is the anchor's. The
        // width is worked out last because it needs the new left edge.
        moved->place = left->place;
        moved->place.left += left->place.width + 10;
        moved->place.width = around->place.left + around->place.width - 8 - moved->place.left;
    };
    placeBeside(upperAnchor, registrationLabel);
    placeBeside(lowerAnchor, vendorTaxIDField);
    // The unary plus turns the object numbers into plain ints, so that both entries fit the pair
    // type that the first one sets.
    for (const auto& [key, label] : {std::pair{"TaxAgencyNumberTerm", +agencyNumberField},
                                     {"TaxRegistrationNumberTerm", +registrationLabel}}) {
        if (Util::TString term; Seedbank::SeedbankAccess::LookupValue(key, term)) {
            FormWinSetObjTitle(form, label, term.c_str());
        }
        // Refreshed even when no term was found and the title stays, since registrationLabel has
        // been moved above.
        FormWinRefreshObj(form, label);
    }
    if (preferences.GetCountry() == countryCanada)
        FOTabShowObj(tabs, vendorTaxPage, canadianObject);
    for (const short account : {purchasesAccountField, salesAccountField}) {
        FOEditSetDefaultView(form->Find(account), taxAccountsView);
    }
    FOTabDisableTab(tabs, taxAgencyPage);
    // Each account field follows its own flag: a name that tracks tax on sales alone has
    // salesAccountField open and purchasesAccountField closed.
    Enable(form, m_name.GetTrackTaxOnPurchases(), purchasesAccountField);
    Enable(form, m_name.GetTrackTaxOnSales(), salesAccountField);
}

// Prefill accounts. The record holds them once somebody has asked for them.

namespace {

using Associations = NameAccountAssociationTable::TheTable;
// The association rows are keyed by the name type plus one. Loading, deleting and adding must use
// the same key, or the rows written would not be found again.
constexpr short vendorsView = NAME_VENDOR + 1;

// Hands the status back unchanged, so it can be wrapped around a call. The message is joined
// directly to the text, which therefore ends in a blank.
Util::Status Logged(const char* text, const Util::Status& status) {
    if (status.Failed()) Util::Ops::Log(Util::Ops::error, text + status.GetMessage());
    return status;
}

// Slots that the vendor has no account for stay as they are.
Util::Status ReadAccounts(int vendor, PrefillAccounts::Numbers& accounts) {
    Associations table;
    Util::Status status = Logged("Unable to load the NameAccountAssosiationTable for this vendor ",
                                 table.LoadByName(vendorsView, vendor, nullptr));
    // Further rows in the table are ignored, as they would run past the end of the array.
    const int count = std::min(table.NumberInCollection(), PrefillAccounts::count);
    // The loop ends at the first failure and leaves earlier slots filled, so callers must not use
    // the array unless the status is good.
    for (int slot = 0; slot < count && status.Succeeded(); ++slot) {
        NameAccountAssociationTable::AnElement row{};
        status = Logged("Unable to get element ", table.GetElement(slot, row));
        accounts[slot] = row.account;
    }
    return status;
}

// Replaces the vendor's whole set: its rows are deleted and the present ones added in one
// transaction. If a step fails, the commit is skipped and the first failure is returned.
Util::Status WriteAccounts(int vendor, const PrefillAccounts::Numbers& accounts) {
    DBMgr::DMTransactionHelper transaction;
    Associations table;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = table.DeleteByName(vendorsView, vendor, nullptr);
    for (int slot = 0; slot < PrefillAccounts::count && status.Succeeded(); ++slot) {
        // It may have been deleted since it was chosen.
        if (accounts[slot] == 0 || CAccnt(accounts[slot], featurePlain).GetDeleted()) continue;
        status = Logged("Unable to add an element to the NameAccountAssosiationTable ",
                        table.AddElement({vendorsView, vendor, accounts[slot], slot}, nullptr));
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

bool LoadPrefillAccountAssociations(const CName* name, CAccnt* const* accounts) {
    // Read into a local array first, so a failed read changes none of the caller's accounts.
    PrefillAccounts::Numbers stored{};
    if (ReadAccounts(name->GetRecNum(), stored).Failed()) return false;
    for (int slot = 0; slot < PrefillAccounts::count; ++slot) {
        // An empty slot does not clear the caller's account, which keeps the number it had. A null
        // pointer marks a slot that the caller does not want.
        if (stored[slot] != 0 && accounts[slot]) accounts[slot]->SetRecNum(stored[slot]);
    }
    return true;
}

bool LoadAccountAssociations(CName* name, CAccnt* const* accounts) {
    if (!LoadPrefillAccountAssociations(name, accounts)) return false;
    // What was just loaded matches the table, so SaveAccountAssociations must not take it for a
    // change and write it back.
    name->SetPrefillAccountsChanged(false);
    return true;
}

Util::Status SaveAccountAssociations(CName* name, CAccnt* const* accounts) {
    if (!name->PrefillAccountsChanged()) return {};
    PrefillAccounts::Numbers numbers{};
    for (int slot = 0; slot < PrefillAccounts::count; ++slot) {
        // A null pointer leaves 0 here. WriteAccounts adds no row for 0, so the account stored for
        // that slot is removed.
        if (accounts[slot]) numbers[slot] = accounts[slot]->GetRecNum();
    }
    const Util::Status status = WriteAccounts(name->GetRecNum(), numbers);
    // The mark stays after a failure, so that another save tries again.
    if (status.Succeeded()) name->SetPrefillAccountsChanged(false);
    return status;
}

PrefillAccounts* CName::ReadPrefillAccounts() const {
    if (!ReadFromDisk()) return nullptr;
    PrefillAccounts& held = Loaded()->prefill;
    // Changed accounts are not read again, or the stored rows would overwrite what was entered.
    // Unchanged ones are fetched anew on each call.
    if (!held.isChanged) {
        held.accounts = {};
        if (IsNotNew() && ReadAccounts(GetRecNum(), held.accounts).Failed()) return nullptr;
        // Keeps the accounts as stored, against which WriteAdditionalElementData tells new choices
        // from old ones.
        held.written = held.accounts;
    }
    return &held;
}

ResultCode CName::EditPrefillAccounts(const std::function<void(PrefillAccounts::Numbers&)>& edit) {
    const PrefillAccounts* held = ReadPrefillAccounts();
    if (!held) return Result::fail;
    // The edit works on a copy that carries the written accounts along, and the record takes it
    // over whole through Edit.
    PrefillAccounts changed = *held;
    // Set even if the edit alters nothing; SetPrefillAccountsChanged(true) relies on that with its
    // empty edit.
    changed.isChanged = true;
    edit(changed.accounts);
    return Edit([&](NameType& record) { record.prefill = changed; });
}

// The mark outlives a save, which may yet be rolled back.
bool CName::PrefillAccountsChanged() const {
    return Loaded() && Loaded()->prefill.isChanged && IsDirty();
}

void CName::SetPrefillAccountsChanged(bool changed) {
    if (changed) {
        EditPrefillAccounts([](auto&) {});
    } else if (Loaded()) {
        // Accounts that were entered but not written are given up with the mark, because the next
        // ReadPrefillAccounts fetches the stored ones over them.
        Loaded()->prefill.isChanged = false;
    }
}

ResultCode CName::VendorPrefillAccountUpdate(const int* accounts, int count) {
    // Dropping the mark first makes the edit start from the stored accounts and not from earlier
    // unsaved ones. With a count of 2, the first two slots are replaced and the others keep what
    // is stored.
    SetPrefillAccountsChanged(false);
    if (count > PrefillAccounts::count) return Result::invalidArgument;
    return EditPrefillAccounts(
        [&](auto& held) { std::copy_n(accounts, std::max(count, 0), held.begin()); });
}

const CAccnt& CName::GetPrefillAccount(int index) const {
    const PrefillAccounts* held = ReadPrefillAccounts();
    // A failed read gives the number 0, just as an empty slot does. The index is not checked, so
    // it must lie below PrefillAccounts::count.
    return m_prefillAccounts[index].Bind(held ? held->accounts[index] : 0, featurePlain);
}

ResultCode CName::SetPrefillAccount(int index, const CAccnt& account) {
    if (!MayChange()) return ListResult::noWriteLock;
    constexpr int inOtherCurrency = 2855;
    if (const ResultCode unsaved = MustBeWritten(account); Result::Failed(unsaved)) return unsaved;
    const CCurrency& currency = account.GetCurrency();
    // This only informs, and the account is set all the same. A vendor in euros brings no message
    // for an account in euros or in the home currency, but does for one in pounds.
    if (currency.IsValid() && currency != GetCurrency() && !currency.IsHomeCurrency()) {
        OVInfoMsgO(inOtherCurrency);
    }
    const int recNum = account.GetRecNum();
    return EditPrefillAccounts([&](auto& held) { held[index] = recNum; });
}

// Unlike FailSaveOn, a refusal here leaves a larger transaction alone.
bool CName::WriteAdditionalElementData(bool, void*) {
    if (!Succeeded(CheckAccountForDebts(*this))) return false;
    PrefillAccounts& held = Loaded()->prefill;
    if (GetType() != NAME_VENDOR || !held.isChanged) return true;
    // A name that an undo restores is not refused for a deleted account; WriteAccounts then simply
    // leaves that account out.
    for (int slot = 0; slot < PrefillAccounts::count && !EdListIsRestored(*this); ++slot) {
        // One that was there before went with its account.
        if (held.accounts[slot] == held.written[slot]) continue;
        if (const CAccnt account(held.accounts[slot], featurePlain); account.GetDeleted()) {
            return Succeeded(Refuse(Refusal::namesDeleted, account.GetName(), account.GetList()));
        }
    }
    if (!Succeeded(WriteAccounts(GetRecNum(), held.accounts))) return false;
    // isChanged stays set after the write, so a later save comes through here again and must
    // compare with what is stored by now.
    held.written = held.accounts;
    return true;
}
