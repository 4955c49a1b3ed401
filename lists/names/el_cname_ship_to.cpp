// The ship-to addresses of a name, on their way from the rows of the company file and back.
#include "lists/names/el_cname.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/text_lines.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"

using namespace OvEnumerations;

namespace {

// A vendor's default is its first address. False when they can't be read.
bool Load(const NameType& record, int owner, ShipToAddresses& addresses) {
    addresses.owner = owner;
    addresses.isRead = true;
    RowcellarShipToList rows;
    if (owner > 0) {
        // The stamp comes first: what changes in between makes the record out of date.
        const Util::Status stamped =
            RowcellarShipToList::GetLatestDbModifiedTms(owner, addresses.timeStamp);
        if (stamped.Failed() && stamped.GetCode() != Rowcellar::noSuchRow) return false;
        if (rows.Load(owner).Failed()) return false;
    }
    for (const RowcellarShipToEditElement& row : rows.GetRows()) {
        Address address;
        if (address.CopyDataFrom(row).Failed()) return false;
        if (address.IsEmpty()) continue;
        const int number = static_cast<int>(addresses.list.size()) + 1;
        address.SetRecNum(number);
        addresses.list[number] = addresses.read[address.GetAbmId()] = address;
        if (record.type == NAME_VENDOR ? number == 1
                                       : std::strcmp(row.m_abmId, record.defaultShipToId) == 0) {
            addresses.defaultNumber = addresses.readDefault = number;
        }
    }
    return true;
}

// The row that it has or comes from stays with the address that the caller took it from.
Address AsNewOne(Address address) {
    address.TakeRowOf({});
    return address;
}

Util::Status WriteRows(const ShipToAddresses& addresses) {
    Util::Status status;
    RowcellarShipToEditElement row;
    row.m_nameId = addresses.owner;
    for (const ShipToChange& change : addresses.GetChanges()) {
        if (status.Failed() || !change.ChangesTexts()) continue;
        status = (change.Removes() ? change.before : change.now).CopyDataTo(row);
        if (status.Succeeded()) status = change.Removes() ? row.Expire() : row.Update();
    }
    return status;
}

}  // namespace

unsigned char NameType::ReadShipToAddresses(int owner) const {
    ShipToAddresses newest;
    if (!Load(*this, owner, newest)) return false;
    shipTo = std::move(newest);
    return true;
}

unsigned char NameType::CompareShipToAddresses(const NameType& other) const {
    if (!shipTo.isRead && !other.shipTo.isRead) {
        return std::strcmp(defaultShipToId, other.defaultShipToId) == 0;
    }
    if (!shipTo.isRead && !ReadShipToAddresses(other.shipTo.owner)) return false;
    if (!other.shipTo.isRead && !other.ReadShipToAddresses(shipTo.owner)) return false;
    return shipTo.IsLike(other.shipTo);
}

unsigned char CName::ReadShipToAddresses() const {
    const int root = FindRootRecNum();
    if (!ReadFromDisk()) return false;
    ShipToAddresses& held = Loaded()->shipTo;
    const bool isCurrent = held.isRead && (held.needsWriting || held.owner == root);
    if (isCurrent && !held.HasLostChanges()) return true;
    ShipToAddresses newest;
    if (!Load(*Loaded(), root, newest)) return false;
    newest.CarryOver(held);
    held = std::move(newest);
    return true;
}

// Another job of the same customer may have changed the rows.
bool CName::IsRefDataOutOfDate(int kind) const {
    if (TreeElement::IsRefDataOutOfDate(kind)) return true;
    const ShipToAddresses& held = Loaded()->shipTo;
    if (held.needsWriting || !held.isRead || held.owner <= 0) return false;
    // Rows that move to another name take their stamps along.
    char latest[sizeof held.timeStamp];
    const Util::Status status = RowcellarShipToList::GetLatestDbModifiedTms(held.owner, latest);
    return (status.Succeeded() || status.GetCode() == Rowcellar::noSuchRow) &&
           std::strcmp(held.timeStamp, latest) != 0;
}

void CName::WriteExtraData() {
    if (!Loaded()) return;
    FailSaveOn(WriteCardNumber());
    FailSaveOn(WriteShipToAddresses());
}

// Others may have changed the rows since they were read, so the changes are made in the newest
// ones. The record reads those again when somebody asks for them.
Util::Status CName::WriteShipToAddresses() {
    Loaded()->shipTo.former = nullptr;
    if (ShipToAddresses& held = Loaded()->shipTo; !held.MustBeWritten()) {
        // Changes that aren't to be written don't come with a later save either.
        if (!held.GetChanges().empty()) held.isRead = false;
        return {};
    }
    if (!ReadShipToAddresses()) return Refuse(Refusal::unreadable);
    const int root = FindRootRecNum();
    NameType& record = *Loaded();
    ShipToAddresses::Changes changes = record.shipTo.GetChanges();
    Util::Status status;
    for (ShipToChange& change : changes) {
        // Rows stay with the name that they were read for.
        if (record.shipTo.owner != root) {
            change.before.BecomeCopy();
            change.now.BecomeCopy();
        }
        char id[sizeof RowcellarShipToEditElement::m_abmId];
        if (change.Removes() || *change.now.GetAbmId()) continue;
        if (status.Succeeded()) status = Rowcellar::MakeRowId(id);
        if (status.Succeeded()) change.now.SetAbmId(id);
    }
    ShipToAddresses newest;
    if (status.Succeeded() && !Load(record, root, newest)) status = Refuse(Refusal::unreadable);
    if (status.Failed()) return status;
    newest.Apply(changes);
    auto written = std::move(record.shipTo.written);
    written.push_back({GetList()->GetCache()->Watch(GetRecNum()), std::move(changes)});
    record.ClearShipToAddresses();
    record.shipTo.written = std::move(written);

    status = WriteRows(newest);
    const Address* chosen = newest.Find(newest.defaultNumber);
    const char* id = chosen ? chosen->GetAbmId() : "";
    if (status.Succeeded() && std::strcmp(id, record.defaultShipToId) != 0) {
        Write(PLACE_OF(defaultShipToId).With(FieldPlace::unlocked), id);
    }
    return status;
}

const ShipToAddresses& CName::GetShipToAddresses() const {
    static const ShipToAddresses none;
    return ReadShipToAddresses() ? Loaded()->shipTo : none;
}

unsigned short CName::GetShipToAddressCount() const {
    return static_cast<unsigned short>(GetShipToAddresses().list.size());
}

const Address* CName::GetShipToAddress(long number) const {
    return GetShipToAddresses().Find(number);
}

long CName::GetDefaultShipToAddress() const { return GetShipToAddresses().defaultNumber; }

const AddressLine& CName::GetDefaultShipTo(long line) const {
    static const Address none;
    const Address* address = GetShipToAddress(GetDefaultShipToAddress());
    return (address ? *address : none).GetLine(static_cast<unsigned short>(line));
}

Util::TString CName::GetWholeShipTo() const {
    const Address* address = GetShipToAddress(GetDefaultShipToAddress());
    return address ? GlueTELinesToString(address->GetLines(), sizeof(AddressLine), addressLines)
                   : "";
}

ResultCode CName::EditShipToAddresses(const std::function<void(ShipToAddresses&)>& edit,
                                      ResultCode verdict) {
    if (!Result::Failed(verdict) && !ReadShipToAddresses()) verdict = Result::fail;
    return Edit(
        [&](NameType& record) {
            if (!ReadShipToAddresses()) return;
            record.shipTo.needsWriting = true;
            record.shipTo.former = nullptr;
            edit(record.shipTo);
        },
        verdict);
}

ResultCode CName::AddShipToAddressHelper(const Address& given, bool asDefault) {
    if (!MayChange()) return ListResult::noWriteLock;
    Address address = given;
    address.MarkDirty();
    long sameName = 0;
    const ResultCode verdict = ValidateAndFetchRecNumOfShipToAddress(address, sameName);
    if (sameName != 0 && asDefault) return SetDefaultShipToAddress(sameName);
    SuggestNewShipToAddressNameAndRecNumInternal(address, false, true);
    const auto number = static_cast<int>(address.GetRecNum());
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            addresses.list[number] = address;
            if (asDefault) addresses.defaultNumber = number;
        },
        verdict);
}

ResultCode CName::AddShipToAddress(const Address& address) {
    return AddShipToAddressHelper(AsNewOne(address), false);
}

ResultCode CName::AddShipToAddressAsDefault(const Address& address) {
    return AddShipToAddressHelper(AsNewOne(address), true);
}

// The address keeps its row, whichever one the caller's copy names.
ResultCode CName::ModShipToAddress(const Address& given) {
    Address address = given;
    address.MarkDirty();
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            Address& held = addresses.list[static_cast<int>(address.GetRecNum())];
            address.TakeRowOf(held);
            held = address;
        },
        ValidateShipToAddressForMod(address));
}

ResultCode CName::DeleteShipToAddress(long number) {
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            addresses.list.erase(static_cast<int>(number));
            // The next address gets the number, and isn't to become the default by that.
            if (addresses.defaultNumber == number) addresses.defaultNumber = 0;
        },
        GetShipToAddress(number) ? Result::ok : Result::invalidArgument);
}

ResultCode CName::ValidateDefaultShipToAddress(long number) {
    return number < 1 ? Result::fail : Result::ok;
}

ResultCode CName::SetDefaultShipToAddress(long number) {
    const ResultCode verdict = ValidateDefaultShipToAddress(number);
    const auto chosen = static_cast<std::int32_t>(Result::Failed(verdict) ? 0 : number);
    if (MayChange() && chosen == GetDefaultShipToAddress()) return verdict;
    const ResultCode edited = EditShipToAddresses(
        [&](ShipToAddresses& addresses) { addresses.defaultNumber = chosen; }, Result::ok);
    return Result::Failed(edited) ? edited : verdict;
}
