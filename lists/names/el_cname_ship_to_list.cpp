// The ship-to addresses of a name by their lines and names, and on their way to another name.
#include "lists/names/el_cname.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/toolbench/settings_file.h"

using namespace OvEnumerations;

namespace {

// Addresses that were read for another customer take the place of the held ones as new addresses:
// their rows stay with that customer.
void Replace(ShipToAddresses& held, const ShipToAddresses& given) {
    // Only the list is taken over. The owner, the default number and the needsWriting flag of the
    // held addresses stay as they are, so a caller that wants other values sets them itself.
    held.list = given.list;
    for (auto& [number, address] : held.list) {
        // An address keeps its ID only if both sides have the same owner and it has one. With
        // owners 12 and 12 an address that has an ID stays as it is; with owners 12 and 15 each
        // one becomes a copy.
        if (given.owner != held.owner || !*address.GetAbmId()) address.BecomeCopy();
    }
}

}  // namespace

// The caller's iterator is a number, not a position, so gaps do no harm. With addresses 2 and 5
// and a start of 0, the calls give 2 (at becomes 3), then 5 (at becomes 6), then null with at
// unchanged. The pointer leads into the held list and is good only as long as that entry is.
const Address* CName::GetNextShipToAddress(ShipToIterator& at) const {
    const auto& list = GetShipToAddresses().list;
    const auto next = list.lower_bound(at);
    if (next == list.end()) return nullptr;
    at = next->first + 1;
    return &next->second;
}

const AddressLine& CName::GetShipToAddressAt(long number, long line) const {
    // The result is a reference, so the empty address for an unknown number has to outlive the
    // call; a local one would leave the reference dangling.
    static const Address none;
    const Address* address = GetShipToAddress(number);
    return (address ? *address : none).GetLine(static_cast<unsigned short>(line));
}

const char* CName::GetShipToNameAt(long number) const {
    const Address* address = GetShipToAddress(number);
    return address ? address->GetName() : "";
}

unsigned char CName::IsShipToDefaultAt(long number) const {
    // The first test keeps a default number that has no address from counting, such as the 0 that
    // DeleteAllShipToAddresses leaves.
    return GetShipToAddress(number) && number == GetDefaultShipToAddress();
}

long CName::GetShipToIndexFromName(const char* name) const {
    for (const auto& [number, address] : GetShipToAddresses().list) {
        // An empty name finds nothing, even if a held address has no name. Case matters here, and
        // 0 means not found.
        if (*name && std::strcmp(name, address.GetName()) == 0) return number;
    }
    return 0;
}

long CName::ShipToAddressExist(const Address& sought, ShipToAddressCompareType how) const {
    for (const auto& [number, address] : GetShipToAddresses().list) {
        const bool name = address.HasNameOf(sought);
        const bool lines = address.HasLinesOf(sought);
        // compareAll needs name and lines to agree in the same address, the other two look at one
        // of them, and an unknown value matches nothing. The lowest matching number is returned.
        if (how == compareAll ? name && lines
                              : (how == compareName && name) || (how == compareLines && lines)) {
            return number;
        }
    }
    return 0;
}

ResultCode CName::ValidateAndFetchRecNumOfShipToAddress(const Address& address,
                                                        long& sameName) const {
    // Failure has two causes, which sameName tells apart: 0 means that the address has no name,
    // and another number is that of the held address with the same name.
    sameName = address.HasName() ? ShipToAddressExist(address, compareName) : 0;
    return address.HasName() && sameName == 0 ? Result::ok : Result::fail;
}

ResultCode CName::ValidateShipToAddressForAdd(const Address& address) const {
    long sameName = 0;
    return ValidateAndFetchRecNumOfShipToAddress(address, sameName);
}

ResultCode CName::ValidateShipToAddressForMod(const Address& address) const {
    return address.HasName() && GetShipToAddress(address.GetRecNum()) ? Result::ok : Result::fail;
}

// Nothing is reserved by this: the number and name are free only until another address is added,
// so the address should be added before more are suggested.
void CName::SuggestNewShipToAddressNameAndRecNumInternal(Address& address, bool name,
                                                         bool number) const {
    const ShipToAddresses& held = GetShipToAddresses();
    if (number) address.SetRecNum(held.FindFreeNumber());
    if (name) SuggestShipToName(held, address);
}

void CName::SuggestShipToName(const ShipToAddresses& all, Address& address) const {
    constexpr int baseNames = 14050, ofVendor = 6, ofOthers = 13;
    const bool isVendor = GetType() == NAME_VENDOR;
    const std::string base = Text(baseNames, isVendor ? ofVendor : ofOthers);
    // The first address of a vendor gets the bare base name; the others are numbered from 1.
    if (isVendor && all.list.empty()) return address.SetName(base.c_str());
    const auto beginsWithIt = [&](const auto& entry) {
        // Only as many characters as the candidate has are compared, so a longer name blocks it as
        // well: while an address ending in "10" is held, the same base with "1" counts as taken
        // and "2" is tried next.
        return Util::CompareStrings(entry.second.GetName(), address.GetName(),
                                    std::strlen(address.GetName()), Util::LetterCase::ignore) == 0;
    };
    int count = 0;
    do {
        address.SetName((base + " " + std::to_string(++count)).c_str());
    } while (std::ranges::any_of(all.list, beginsWithIt));
}

// An address from elsewhere whose name is taken gets that of the name itself.
ShipToAddresses::GiveName CName::GetShipToNamer() const {
    // The returned function holds on to this name, so it must not be used after the name is gone.
    return [this](const ShipToAddresses& all, Address& address) {
        const auto isTaken = [&] {
            return std::ranges::any_of(
                all.list, [&](const auto& entry) { return entry.second.HasNameOf(address); });
        };
        if (isTaken()) address.SetName(GetName());
        // The test reads the address by reference, so this second call judges the name that was
        // just given, not the one that the address came with.
        if (!address.HasName() || isTaken()) SuggestShipToName(all, address);
    };
}

// Changes.

ResultCode CName::SetShipToAddressAt(long number, long line, const FieldText<42>& text,
                                     CBFunctor0 sender) {
    constexpr ResultCode noSuchAddress = 1;
    if (!MayChange()) return ListResult::noWriteLock;
    const Address* held = GetShipToAddress(number);
    if (!held) return noSuchAddress;
    // The line is changed in a copy, so a refusal by either check below leaves the held address as
    // it was.
    Address address = *held;
    address.SetLine(static_cast<unsigned short>(line), text.c_str());
    ResultCode result = ValidateShipTo(line, text);
    if (!Result::Failed(result)) result = ModShipToAddress(address);
    // The sender is told only once the change is held. Each step runs only if the one before it
    // did not fail, and the first failure is what the caller gets.
    if (!Result::Failed(result)) TellOfShipToLine(line, sender);
    return result;
}

ResultCode CName::SetShipTo(long line, const FieldText<42>& text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // A default number without an address is treated like no default, and the code below makes a
    // new address.
    if (const long number = GetDefaultShipToAddress(); GetShipToAddress(number)) {
        return SetShipToAddressAt(number, line, text, sender);
    }
    ResultCode result = ValidateShipTo(line, text);
    // Clearing a line when there is no address succeeds without making an empty one, and the
    // sender is still told.
    if (!Result::Failed(result) && *text.c_str()) {
        Address address;
        address.SetLine(static_cast<unsigned short>(line), text.c_str());
        // The caller gave only a line, and ValidateShipToAddressForAdd fails an address that has
        // no name.
        SuggestNewShipToAddressNameAndRecNum(address);
        result = AddShipToAddressAsDefault(address);
    }
    if (!Result::Failed(result)) TellOfShipToLine(line, sender);
    return result;
}

// A number of -1 asks for a new address and is replaced by the number it got; on failure it stays
// -1. For a held address only the name changes, and asDefault plays no part.
unsigned char CName::SetShipToNameAt(long& number, const char* name, bool asDefault) {
    constexpr long newAddress = -1;
    Address address;
    if (number != newAddress) {
        if (!GetShipToAddress(number)) return false;
        address = *GetShipToAddress(number);
        address.SetName(name);
        return !Result::Failed(ModShipToAddress(address));
    }
    SuggestNewShipToAddressNameAndRecNum(address);
    // The given name has to come after the suggestion, which it replaces. An empty one leaves the
    // suggested name in place.
    if (*name) address.SetName(name);
    if (Result::Failed(AddShipToAddressHelper(address, asDefault))) return false;
    number = ShipToAddressExist(address, compareName);
    return true;
}

ResultCode CName::DeleteAllShipToAddresses() {
    return EditShipToAddresses(
        [](ShipToAddresses& addresses) {
            addresses.list.clear();
            // No address is left for the default to point to, so its number goes in the same edit.
            addresses.defaultNumber = 0;
        },
        Result::ok);
}

ResultCode CName::SetUpdateShipToAddresses(bool update) {
    return EditShipToAddresses([&](ShipToAddresses& addresses) { addresses.needsWriting = update; },
                               Result::ok);
}

bool CName::MergeShipTo(Address& address, bool asDefault) {
    // When name and lines are both held already, the caller's address becomes the held one, with
    // its number, and false says that nothing was added.
    if (const long same = ShipToAddressExist(address, compareAll)) {
        if (asDefault) SetDefaultShipToAddress(same);
        address = *GetShipToAddress(same);
        return false;
    }
    // An address with the same name but other lines gets here, and is renamed before it is added.
    GetShipToNamer()(GetShipToAddresses(), address);
    return !Result::Failed(AddShipToAddressHelper(address, asDefault));
}

// Copies.

void CName::ClearShipToAddresses() {
    // Without a loaded record there is nothing to clear, so none is made writable for it.
    if (NameType* record = Loaded() ? Writable() : nullptr) record->ClearShipToAddresses();
}

void NameType::CopyShipToAddresses(const NameType& from) {
    shipTo = from.shipTo;
    shipTo.BecomeCopy();
    StoreText(defaultShipToId, from.defaultShipToId);
}

void CName::CopyShipToAddresses(const CName& from) {
    KeepUnchangedRecord();
    // Both sides have to be read first, since Replace compares their owners and a list not yet
    // read has none to compare.
    if (!from.ReadShipToAddresses() || !ReadShipToAddresses() || !Writable()) return;
    NameType& record = *Loaded();
    // Addresses of this name's own root are taken whole, with the ID of the default; those of
    // another owner go through Replace and bring only the default number.
    if (from.Loaded()->shipTo.owner == FindRootRecNum()) {
        record.CopyShipToAddresses(*from.Loaded());
    } else {
        Replace(record.shipTo, from.Loaded()->shipTo);
        record.shipTo.defaultNumber = from.Loaded()->shipTo.defaultNumber;
    }
}

void CName::CopyShipToAddressesOnly(const CName& from) {
    KeepUnchangedRecord();
    if (!from.ReadShipToAddresses() || !ReadShipToAddresses() || !Writable()) return;
    // Unlike in CopyShipToAddresses, the default of this name is not touched.
    Replace(Loaded()->shipTo, from.Loaded()->shipTo);
}

ResultCode CName::CopyAllShipToAddressesFromRootParent(const CName& root) {
    if (root.IsNotValid()) return Result::fail;
    NameType read;
    const bool isRead = read.ReadShipToAddresses(root.GetRecNum());
    // The flag is read before the edit and put back within it, so copying the addresses does not
    // itself decide whether they are to be written.
    const bool update = GetUpdateShipToAddresses();
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            Replace(addresses, read.shipTo);
            addresses.defaultNumber = 0;
            addresses.needsWriting = update;
        },
        isRead ? Result::ok : Result::fail);
}

Util::Status CName::MoveDiskShipToDataTo(const CName& newRoot) const {
    if (newRoot.IsNotValid()) {
        return {-3, "newRootParent argument is not valid because the recNum is zero or less."};
    }
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) {
        return {transaction.GetStatus().GetCode(),
                "Failed to BeginTransaction in CName::MoveDiskShipToDataTo"};
    }
    RowcellarShipToList rows;
    Util::Status status = rows.Load(GetRecNum());
    for (RowcellarShipToEditElement& row : rows.GetRows()) {
        row.m_nameId = newRoot.GetRecNum();
        // After the first failure no more rows are updated, and that status is returned. Commit is
        // reached only when the load and all updates succeeded.
        if (status.Succeeded()) status = row.Update();
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

unsigned char CName::HasMailMergeData() const {
    const std::initializer_list<const char*> texts = {GetSalutation(), GetFirst(),    GetMi(),
                                                      GetLast(),       GetContact1(), GetContact2(),
                                                      GetCompanyName()};
    // Each text is judged by its first character, so the getters have to give an empty text, not
    // null, for a missing value.
    return std::ranges::any_of(texts, [](const char* text) { return *text; }) || !AddrIsEmpty() ||
           !ShipAddrIsEmpty();
}

void CName::FillShipToAddressesForTesting() {
    // Without the setting the count is 0, so no address is added and the default stays. A count of
    // 2 gives "1 Main St" and "2 Main St".
    const int count =
        UtilGetPrivateProfileInt("DEBUGGING", "NumberOfShipTo", 0, GetOVDebugIniFileName());
    for (int number = 1; number <= count; ++number) {
        Address address;
        address.SetName(("Ship To " + std::to_string(number)).c_str());
        address.SetLine(0, (std::to_string(number) + " Main St").c_str());
        address.SetLine(1, "Salem, OR 97301");
        AddShipToAddress(address);
    }
    if (count > 0) SetDefaultShipToAddress(1);
}
