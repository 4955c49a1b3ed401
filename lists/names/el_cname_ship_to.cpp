// The ship-to addresses of a name, on their way from the rows of the company file and back.
#include "lists/names/el_cname.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/text_lines.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"

using namespace OvEnumerations;

namespace {

// Leaves all marks as they are, so that a write which is rolled back can be made again. The record
// is read anew when it has reached the file.
Util::Status WriteRows(ShipToAddresses& addresses, int owner) {
    // Rows stay with the name that they were read for.
    if (std::exchange(addresses.owner, owner) != owner) {
        addresses.removed.clear();
        for (auto& [number, address] : addresses.list) address.SetAbmId("");
    }
    Util::Status status;
    RowcellarShipToEditElement row;
    row.m_nameId = owner;
    for (const Address& address : addresses.removed) {
        if (status.Succeeded()) status = address.CopyDataTo(row);
        if (status.Succeeded()) status = row.Expire();
    }
    for (auto& [number, address] : addresses.list) {
        const bool isNew = !*address.GetAbmId();
        if (status.Failed() || (!isNew && !address.IsDirty())) continue;
        status = address.CopyDataTo(row);
        if (status.Succeeded()) status = isNew ? row.Add() : row.Update();
        address.SetAbmId(row.m_abmId);
        address.MarkDirty();
    }
    return status;
}

}  // namespace

// A vendor's default is its first address.
unsigned char NameType::ReadShipToAddresses(int owner) const {
    ShipToAddresses read;
    read.owner = owner;
    read.isRead = true;
    RowcellarShipToList rows;
    if (owner > 0) {
        // The stamp comes first: what changes in between makes the record out of date.
        const Util::Status stamped =
            RowcellarShipToList::GetLatestDbModifiedTms(owner, read.timeStamp);
        if (stamped.Failed() && stamped.GetCode() != Rowcellar::noSuchRow) return false;
        if (rows.Load(owner).Failed()) return false;
    }
    for (const RowcellarShipToEditElement& row : rows.GetRows()) {
        Address address;
        if (address.CopyDataFrom(row).Failed()) return false;
        if (address.IsEmpty()) continue;
        const int number = static_cast<int>(read.list.size()) + 1;
        address.SetRecNum(number);
        read.list[number] = address;
        if (type == NAME_VENDOR ? number == 1 : std::strcmp(row.m_abmId, defaultShipToId) == 0) {
            read.defaultNumber = number;
        }
    }
    shipTo = std::move(read);
    return true;
}

unsigned char NameType::CompareShipToAddresses(const NameType& other) const {
    if (!shipTo.isRead && !other.shipTo.isRead) {
        return std::strcmp(defaultShipToId, other.defaultShipToId) == 0;
    }
    if (!shipTo.isRead && !ReadShipToAddresses(other.shipTo.owner)) return false;
    if (!other.shipTo.isRead && !other.ReadShipToAddresses(shipTo.owner)) return false;
    ShipToAddresses others = other.shipTo;
    others.needsWriting = shipTo.needsWriting;
    return shipTo == others;
}

unsigned char CName::ReadShipToAddresses() const {
    const int root = FindRootRecNum();
    if (!ReadFromDisk()) return false;
    const ShipToAddresses& held = Loaded()->shipTo;
    return held.needsWriting || (held.isRead && held.owner == root) ||
           Loaded()->ReadShipToAddresses(root);
}

// Another job of the same customer may have changed the rows.
bool CName::IsRefDataOutOfDate(int kind) const {
    if (TreeElement::IsRefDataOutOfDate(kind)) return true;
    const ShipToAddresses& held = Loaded()->shipTo;
    // Once they have reached the file they are read from there; the record itself is as it was.
    const bool isStored = held.needsWriting && !IsDirty() && !ActiveDatabase().InTransaction();
    if (isStored) Loaded()->ClearShipToAddresses();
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
    if (!Loaded()->shipTo.needsWriting) return;
    const int root = FindRootRecNum();
    ShipToAddresses& held = Loaded()->shipTo;
    if (const Util::Status status = WriteRows(held, root); status.Failed()) {
        return ActiveDatabase().Doom(status);
    }
    const Address* chosen = held.Find(held.defaultNumber);
    const char* id = chosen ? chosen->GetAbmId() : "";
    if (std::strcmp(id, Loaded()->defaultShipToId) != 0) {
        Write(PLACE_OF(defaultShipToId).With(FieldPlace::unlocked), id);
    }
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
    const int root = FindRootRecNum();
    return Edit(
        [&](NameType& record) {
            if (!record.shipTo.isRead && !record.ReadShipToAddresses(root)) return;
            edit(record.shipTo);
            record.shipTo.needsWriting = true;
        },
        verdict);
}

ResultCode CName::AddShipToAddressHelper(const Address& given, bool asDefault) {
    if (!MayChange()) return ListResult::noWriteLock;
    Address address = given;
    long sameName = 0;
    const ResultCode verdict = ValidateAndFetchRecNumOfShipToAddress(address, sameName);
    if (sameName != 0 && asDefault) return SetDefaultShipToAddress(sameName);
    SuggestNewShipToAddressNameAndRecNumInternal(address, false, true);
    const auto number = static_cast<int>(address.GetRecNum());
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            address.SetAbmId("");
            addresses.list[number] = address;
            if (asDefault) addresses.defaultNumber = number;
        },
        verdict);
}

ResultCode CName::AddShipToAddress(const Address& address) {
    return AddShipToAddressHelper(address, false);
}

ResultCode CName::AddShipToAddressAsDefault(const Address& address) {
    return AddShipToAddressHelper(address, true);
}

// The address keeps its row, whichever one the caller's copy names.
ResultCode CName::ModShipToAddress(const Address& given) {
    Address address = given;
    address.MarkDirty();
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            Address& held = addresses.list[static_cast<int>(address.GetRecNum())];
            address.SetAbmId(held.GetAbmId());
            held = address;
        },
        ValidateShipToAddressForMod(address));
}

ResultCode CName::DeleteShipToAddress(long number) {
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            const auto gone = addresses.list.extract(static_cast<int>(number));
            if (gone && *gone.mapped().GetAbmId()) addresses.removed.push_back(gone.mapped());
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
